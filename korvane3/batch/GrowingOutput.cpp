#include <korvane3/batch/GrowingOutput.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/files/FreeFileNames.h>
#include <platform/FileMode.h>
#include <platform/Leftovers.h>
#include <platform/PicturesInSight.h>
#include <platform/Sync.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <thread>

using juce::File;
using juce::String;

// Stands for a folder that couldn't be made: nothing can be written below it.
static const File nowhere ("/dev/null");

File GrowingOutput::startOf (const File& output)
{
    if (work == nullptr)
    {
        folder = output.getParentDirectory();
        work = { new desktop::WorkFolder (output), [around = folder] (auto* made)
        {
            const auto place = made->get();
            delete made;
            desktop::picturesInSight::forget (place);

            if (around.isDirectory())    // else its drive was pulled out, with what is whole
                desktop::Leftovers::forget (place);
        } };

        if (work->isThere())    // a program that is killed leaves what is whole
            desktop::Leftovers::note (work->get(), desktop::Leftovers::films);
    }

    // Where no folder can be made no file can either, and that shows when it is written. But a drive that was out of reach for a moment may
    // have another's file of this name.
    if (! work->isThere() && folder.isDirectory() && ! output.exists())
        return output;

    return (work->isThere() ? work->get() : nowhere).getChildFile (output.getRelativePathFrom (folder));
}

// Then threads are told to end, too, but nobody has cancelled what they have just completed.
static bool isSessionOver()
{
    const auto* messages = juce::MessageManager::getInstanceWithoutCreating();
    return messages == nullptr || messages->hasStopMessageBeenSent();
}

static bool hasReachedDrive (const File& folder)
{
    const auto all = folder.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no);
    std::set<File> written (all.begin(), all.end());
    written.insert ({ folder, folder.getParentDirectory() });
    const auto goesOnAfter = [] (const File& file) { return desktop::writeOut (file) || isSessionOver(); };
    return std::all_of (all.begin(), all.end(), goesOnAfter) && desktop::SyncedTogether::waitFor (written);
}

bool hasReachedStick (const File& folder)    { return ! desktop::isOnStick (folder) || hasReachedDrive (folder); }

static String nextFreeName (const File& wanted, bool isFolder)
{
    if (isFolder)
        return Utilities::getUniqueOutputFolderName (wanted.getFullPathName());

    const auto extension = wanted.getFileExtension();
    auto path = wanted.getFullPathName().dropLastCharacters (extension.length());
    Utilities::getUniqueOutputFilename (path, extension);
    return path;
}

// No file: it can't be moved.
static File giveName (const File& written, const File& wanted)
{
    auto name = wanted;

    while (! desktop::renameUnlessTaken (written, name))
    {
        if (errno != EEXIST)
            return {};

        name = File (nextFreeName (wanted, written.isDirectory()));
    }

    return name;
}

// Then it counts as left by a program that was killed.
static void leaveToNextStart (std::shared_ptr<desktop::WorkFolder> work)
{
    static std::mutex oneAtATime;
    static auto& left = *new std::vector<std::shared_ptr<desktop::WorkFolder>>();    // to the very end
    const std::scoped_lock lock (oneAtATime);
    left.push_back (std::move (work));
}

void GrowingOutput::noteWhole()
{
    for (const auto& file : work->getContents())
        if (file.existsAsFile())
            whole->insert (file);
}

void GrowingOutput::nameSequences()
{
    for (const auto& file : work->getContents())
        if (file.existsAsFile() && ! whole->contains (file))
            file.deleteFile();

    String anyOfThem;
    nameThoseWritten (anyOfThem);
}

void GrowingOutput::nameSoundOfThoseInSight()
{
    if (! desktop::picturesInSight::from (work->get()).empty())
        for (const auto& file : *whole)
            giveName (file, folder.getChildFile (file.getFileName()));
}

bool GrowingOutput::nameThoseWritten (String& output)
{
    constexpr int visibleFiles = File::findFiles | File::ignoreHiddenFiles;    // others are half a file, of a render that has failed
    const bool isAllSeen = ! desktop::isClosed (work->get());    // else its drive isn't ready
    auto all = work->getContents();
    all.removeIf ([] (auto& file)
    {
        return file.getFileName().startsWithChar ('.')
            || (file.isDirectory() && file.getNumberOfChildFiles (visibleFiles) == 0 && ! desktop::isClosed (file));
    });
    const auto inSight = desktop::picturesInSight::from (work->get());
    const bool isComplete = isAllSeen && (! all.isEmpty() || ! inSight.empty());
    bool areAllNamed = true, areOnDrive = ! desktop::isOnStick (folder) || hasReachedDrive (work->get());

    const auto tell = [&] (const File& wanted, const File& named)
    {
        if (File (output) == wanted || File (output).isAChildOf (wanted))
            output = named.getFullPathName() + output.substring (wanted.getFullPathName().length());
    };

    for (const auto& [name, place] : inSight)
    {
        areOnDrive = areOnDrive && hasReachedStick (place);
        tell (folder.getChildFile (name), place);
    }

    if (! areOnDrive)
    {
        discard();
        return false;
    }

    // The user may have given it another name meanwhile, or thrown it away, as it looks empty until now.
    if (! all.isEmpty())
        folder.createDirectory();

    for (const auto& written : all)
    {
        const auto wanted = folder.getChildFile (written.getFileName()), named = giveName (written, wanted);
        areAllNamed = areAllNamed && named != File();

        if (named != File())    // else it tells what can't be written
            tell (wanted, named);
    }

    if (isComplete && areAllNamed && (! desktop::isOnStick (folder) || desktop::sync (folder)))
        return true;

    areAllNamed && isAllSeen ? discard() : leaveToNextStart (std::exchange (work, nullptr));    // a full network drive takes none
    return false;
}

String GrowingOutput::tellWhereTheyWent() const
{
    return work == nullptr || ! work->isThere() || work->isInPlace() || ! desktop::picturesInSight::from (work->get()).empty()
               ? String() : " If you have moved " + folder.getFullPathName() + " to another drive, what was complete is there, in the hidden "
                            "folder " + work->get().getFileName() + ".";
}

String GrowingOutput::correct (const String& message) const
{
    if (work == nullptr)
        return message;

    return message.replace ((work->isThere() ? work->get() : nowhere).getFullPathName(), folder.getFullPathName());
}

//---- After a render that was cut off the user may have moved the folder, which looks empty, before the program starts again.

static std::vector<File> findDrives()
{
    std::vector<File> drives { File::getSpecialLocation (File::userHomeDirectory) };

    for (const auto& root : desktop::Folders::volumeRoots())
        for (const auto& drive : root.findChildFiles (File::findDirectories, false))
            if (desktop::mountPoint (drive) == drive)
                drives.push_back (drive);

    return drives;
}

static std::unique_ptr<std::jthread> search;
static const ProgramStep ending { ProgramStep::stopWork, [] { search.reset(); } };
static const ProgramStep searching { ProgramStep::windowShown, []
{
    search = std::make_unique<std::jthread> ([] (const std::stop_token& end)
    {
        desktop::Leftovers::giveFromMovedFolders (findDrives(), [&] { return ! end.stop_requested(); });
    });
} };
