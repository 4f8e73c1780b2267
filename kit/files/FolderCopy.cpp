#include <kit/files/FolderCopy.h>
#include <kit/files/FileTime.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/FileTags.h>
#include <platform/FullDriveWatch.h>
#include <platform/InPlace.h>
#include <platform/NotedWrites.h>
#include <platform/Sync.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Trash.h>
#include <toolkit/WellFormedText.h>
#include <filesystem>

using juce::File;

FolderCopy::Status FolderCopy::run (const File& source, const File& destination, bool checkSpace)
{
    if (! source.isDirectory() || Utilities::liesWithin (destination, source))
        return failed;

    if (Utilities::isSameFolder (source, destination))
        return done;

    auto ofDrive = source.findChildFiles (File::findDirectories, false);
    ofDrive.removeIf ([] (auto& entry) { return ! desktop::isOwnOfDrive (entry); });

    for (auto& entry : juce::RangedDirectoryIterator (source, true, "*", File::findFiles, File::FollowSymlinks::no))
    {
        if (thread.threadShouldExit())
            return stopped;

        if (std::ranges::any_of (ofDrive, [file = entry.getFile()] (auto& folder) { return file.isAChildOf (folder); }))
            continue;

        const auto size = entry.getFileSize();
        const auto there = destination.getChildFile (entry.getFile().getRelativePathFrom (source));
        totalBytes += size;
        neededBytes += there.existsAsFile() && there.getSize() == size ? 0 : size;
    }

    if (checkSpace && requiredMegabytes() >= destination.getBytesFreeOnVolume() >> 20)
        return noSpace;

    const desktop::FullDriveWatch drive;
    desktop::SyncedTogether together;
    auto status = copyFolder (source, destination);

    if (status == failed && drive.hasRunFull())    // others write there, too
        status = noSpace;

    isUnsafe = status == done && ! together.wait();

    if (isUnsafe)
        status = failed;
    else if (status == done && thread.threadShouldExit())    // the drive may have taken long
        status = stopped;

    if (status != done)
        takeBack();

    return status;
}

juce::String FolderCopy::sayInTheWay (const File& file)
{
    return file.getFullPathName() + " is in the way, and isn't replaced. Please give it another name, or choose another location.";
}

juce::String FolderCopy::tellWhyFailed() const
{
    if (isUnsafe)
        return "The drive of the destination folder reports errors.";

    if (twin != File())
        return "On the new drive " + twin.getFullPathName() + " would have the same name as another file beside it. Please rename one of "
               "them.";

    if (mustStay)
        return sayInTheWay (inTheWay);

    if (isNameUnknown)
        return refused.getFullPathName() + " can't be copied: its name isn't in UTF-8, but written as on older systems. Please rename it "
               "in your file manager.";

    return refused == File() ? juce::String()
                             : refused.getFullPathName() + " could not be copied. It may not be readable, or "
                                 + (inTheWay != File() ? inTheWay.getFullPathName() + " is in the way."
                                                       : juce::String ("the new drive takes no such name, or no file of that size."));
}

// Folders go only when they are empty then: others may have put something there meanwhile.
void FolderCopy::takeBack() const
{
    for (auto entry = made.rbegin(); entry != made.rend(); ++entry)
        if (const auto& [file, size, written] = *entry;
            ! file.existsAsFile() || (file.getSize() == size && file.getLastModificationTime() == written))
            desktop::inPlace::remove (file);
}

// In a library that several people share: a closed folder, or a download that another one has begun, for instance. It stays where it is.
static bool isKeptByOther (const File& file)
{
    const desktop::FileMode mode (file);
    return mode.isFile() ? ! mode.isOfUser() && ! file.hasReadAccess() : mode.isFolder() && desktop::isClosed (file);
}

FolderCopy::Status FolderCopy::copyFolder (const File& source, const File& destination)
{
    const bool isNew = ! destination.exists();
    const desktop::inPlace::CopiedFolder folder (source, made.empty());

    if (! folder.isThere())
    {
        refused = desktop::inPlace::asNamed (source);
        return failed;
    }

    if (from == File())
        from = folder.getPlace();

    if (isNew)
        made.push_back ({ destination });
    else if (destination.isDirectory())
        desktop::makeWritable (destination, false);

    try
    {
        desktop::createFolderLike (source, destination);
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
        refused = made.size() > 1 ? desktop::inPlace::asNamed (source) : File();    // otherwise it takes nothing at all
        return failed;
    }

    if (isNew)
        desktop::copyTags (source, destination);

    for (auto& entry : folder.getContents())
    {
        if ((entry.isSymbolicLink() && (! takesLinks || desktop::inPlace::isStrangersLink (entry))) || isKeptByOther (entry)
             || desktop::isOwnOfDrive (source.getChildFile (entry.getFileName())))
            continue;

        const auto target = destination.getChildFile (entry.getFileName());

        if (desktop::OnlyDocuments::isAny()
             && (desktop::isOrderInSight (target) || (! entry.isDirectory() && ! desktop::isDocument (target, entry))))
        {
            juce::Logger::writeToLog (desktop::inPlace::asNamed (entry).getFullPathName() + " is of no kind that volumes bring");
            continue;
        }

        if (isNew && (target.exists() || target.isSymbolicLink()))    // the drive takes "Wall.png" and "wall.png" for one
        {
            twin = desktop::inPlace::asNamed (entry);
            return failed;
        }

        // A link that leads back to the original is no copy of it.
        if (target.isSymbolicLink() && ! entry.isSymbolicLink() && Utilities::isSameFolder (entry, target))
            return failed;

        const auto status = thread.threadShouldExit()                              ? stopped
                          : entry.isDirectory() && ! entry.isSymbolicLink()        ? copyFolder (entry, target)
                                                                                   : copyFile (entry, target);
        if (status != done)
            return status;
    }

    return done;
}

// Also false when the user has stopped it: a film takes minutes to read from a stick.
static bool isSame (const File& file, const File& other, const std::function<bool (double)>& goOn)
{
    constexpr int blockSize = 1 << 20;
    juce::FileInputStream in (file), otherIn (other);
    std::vector<char> block (blockSize), otherBlock (blockSize);

    if (! in.openedOk() || ! otherIn.openedOk() || in.getTotalLength() != otherIn.getTotalLength())
        return false;

    while (! in.isExhausted())
    {
        const int number = in.read (block.data(), blockSize);

        if (number <= 0 || otherIn.read (otherBlock.data(), number) != number
             || std::memcmp (block.data(), otherBlock.data(), (size_t) number) != 0
             || ! goOn (double (in.getPosition()) / double (in.getTotalLength())))
            return false;
    }

    return true;
}

// It has no such name: its own came from an old archive or system.
static bool isListedInUtf8 (const File& file)
{
    std::error_code error;

    for (std::filesystem::directory_iterator entry (file.getParentDirectory().getFullPathName().toStdString(), error), end;
         ! error && entry != end; entry.increment (error))
        if (mendUtf8 (entry->path().filename().string()) == file.getFileName().toStdString())
            return true;

    return false;
}

// To a file that is copied, too. False: it is none, or the drive takes none, and needs the file twice.
static bool isCopiedAsLink (const File& source, const File& destination, const File& folder)
{
    try
    {
        if (source.isSymbolicLink())
            desktop::copyLink (source, destination, folder);

        return source.isSymbolicLink();
    }
    catch (const desktop::Error&)
    {
        return false;
    }
}

FolderCopy::Status FolderCopy::copyFile (const File& source, const File& destination)
{
    const auto size = source.getSize();
    const auto written = Utilities::getTimeOf (source);    // what is saved there meanwhile is newer
    const bool leadsOut = source.isSymbolicLink() && ! Utilities::liesWithin (source, from);
    const bool isNew = ! destination.exists() && ! destination.isSymbolicLink();

    double furthest = 0;    // it may be compared first, and copied then

    const auto goOn = [&] (double fraction)
    {
        furthest = std::max (furthest, fraction);
        report (totalBytes > 0 ? juce::jmin (1.0, (double (copiedBytes) + furthest * double (size)) / double (totalBytes)) : 1.0);
        return ! thread.threadShouldExit();
    };

    if (! isNew && ! destination.isSymbolicLink() && destination.getSize() == size && isSame (source, destination, goOn))
    {
        copiedBytes += size;
        return done;
    }

    if (thread.threadShouldExit())
        return stopped;

    try
    {
        // In a stranger's folder it can lead to any file of the user's, whose copy would pass as one of what was copied.
        if (leadsOut || ! source.existsAsFile())
            desktop::copyLink (source, destination, from);
        else if (! isCopiedAsLink (source, destination, from)
                  && ! desktop::copyWithTime (source, destination, goOn))    // whoever notes it knows it by that
            return stopped;

        desktop::copyTags (source, destination);

        if (written && Utilities::giveTime (destination, *written))    // the user finds his films by it
            desktop::NotedWrites::add (destination, destination);
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));

        if (leadsOut || (source.isSymbolicLink() && ! source.exists()))    // many sticks take none, and all else can still go there
            return done;

        refused = desktop::inPlace::asNamed (source);
        inTheWay = isNew ? File() : destination;
        mustStay = ! isNew && ! desktop::NotedWrites::mayWrite (destination);
        isNameUnknown = ! source.exists() && isListedInUtf8 (source);
        return failed;
    }

    if (isNew)
        made.push_back ({ destination, destination.getSize(), destination.getLastModificationTime() });

    copiedBytes += size;
    return done;
}
