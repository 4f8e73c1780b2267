#include <kit/files/DocumentAtHand.h>
#include <kit/dialogs/PatientWork.h>
#include <platform/MadeFiles.h>
#include <platform/TransferLimit.h>
#include <platform/desktop/Answers.h>

using juce::File;

struct DocumentAtHand::Copy
{
    const desktop::WorkFolder folder;
    const File file = folder.get().getChildFile ("Document");
};

static bool copyTo (const File& target, const File& source, const std::function<bool()>& goesOn)
{
    juce::FileInputStream in (source);
    juce::FileOutputStream out (target);
    const auto length = in.openedOk() ? in.getTotalLength() : -1;
    std::vector<char> block (1 << 16);
    juce::int64 size = 0;

    while (size <= length && out.openedOk() && goesOn())    // somebody may add to it for ever
    {
        const int read = in.read (block.data(), int (block.size()));

        if (read <= 0)
            break;

        if (! out.write (block.data(), size_t (read)))
            return false;

        size += read;
    }

    out.flush();
    return size == length && out.getStatus().wasOk();
}

DocumentAtHand::DocumentAtHand (const File& document, const File& opened, std::shared_ptr<const void> keeper) : contents (opened)
{
    if (! desktop::hasServer (document))
        return;

    copy = std::make_shared<Copy>();
    const auto size = document.getSize();

    if (! copy->folder.isThere() || TransferLimit::upTo (size).fittingOnDriveOf (copy->file, TransferLimit::leftByFew).bytes < size)
        return;

    const auto isFetched = Utilities::doUnlessGivenUp<bool> ("Opening " + document.getFileName(), [=, place = copy] (auto& goesOn)
    {
        std::ignore = keeper;
        return copyTo (place->file, opened, goesOn);
    });

    hasUserEnough = ! isFetched;

    if (isFetched.value_or (false))    // or else reading it tells why
        contents = copy->file;
}
