/*
 * Decides whether a document can be read where it is or has to be copied first. A local file that
 * only the user or root can change is used directly; otherwise a thread fetches a copy while the
 * user may give up.
 */
#include <kit/files/DocumentAtHand.h>
#include <kit/dialogs/PatientWork.h>
#include <platform/MadeFiles.h>
#include <platform/TransferLimit.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <sys/stat.h>
#include <unistd.h>

using juce::File;

struct DocumentAtHand::Copy
{
    const desktop::WorkFolder folder;
    // Depends on `folder`, so it has to be declared after it.
    const File file = folder.get().getChildFile ("Document");
};

// It is read more than once. Meanwhile they could write something else into it, or give its name to another file.
static bool canOthersChange (const File& document)
{
    const auto isTheirs = [] (const File& place)
    {
        struct stat info {};
        // A place that can't be examined counts as theirs. The user's own file with mode 0644
        // doesn't, but with 0664 it does.
        return stat (place.getFullPathName().toRawUTF8(), &info) != 0 || (info.st_uid != geteuid() && info.st_uid != 0)
            || (info.st_mode & (S_IWGRP | S_IWOTH)) != 0;    // colleagues can share the user's own group
    };
    return isTheirs (document) || isTheirs (document.getParentDirectory());
}

DocumentAtHand::DocumentAtHand (const File& document, const File& opened, std::shared_ptr<const void> keeper) : contents (opened)
{
    if (! desktop::hasServer (document) && ! canOthersChange (document))
        return;

    copy = std::make_shared<Copy>();
    const auto size = document.getSize();

    if (! copy->folder.isThere() || TransferLimit::upTo (size).fittingOnDriveOf (copy->file, TransferLimit::leftByFew).bytes < size)
        return;

    const auto isFetched = Utilities::doUnlessGivenUp<bool> ("Opening " + document.getFileName(), [=, place = copy] (auto& goesOn)
    {
        // Naming it makes the lambda capture it, so the document stays open even if the user gives
        // up and the thread runs on. `place` keeps the copy's folder in the same way.
        std::ignore = keeper;

        try
        {
            return desktop::copyFile (opened, place->file, [&] (double) { return goesOn(); });
        }
        catch (const desktop::Error&)
        {
            return false;
        }
    });

    // No value means given up; false means that the copying failed, and `contents` stays the
    // opened path.
    hasUserEnough = ! isFetched;

    if (isFetched.value_or (false))    // or else reading it tells why
        contents = copy->file;
}
