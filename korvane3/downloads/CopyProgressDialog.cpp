/*
 * Copies or moves files on a worker thread while the caller waits at a progress window. The other
 * jobs check their input, pair each source with its target and hand the pairs to CopyFiles, which
 * runs a CopyThread over them. The worker calls place for one pair after another and counts those
 * that arrived. A job succeeds only if that count equals the length of the list, and a file that
 * fails doesn't stop the ones after it.
 */
#include <korvane3/downloads/CopyProgressDialog.h>
#include <kit/files/FileTime.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/FileTags.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

namespace
{
    // Holds the list by reference, so the list must outlive the thread. fileBar is computed from
    // it and has to be declared after it.
    struct CopyThread : KvThread
    {
        CopyThread (const CopyProgressDialog::Pairs& toCopy, bool isMove, bool canBeCancelled, desktop::MadeFiles* listOfNewFiles)
            : KvThread ("Copy Thread"), files (toCopy), moves (isMove), newFiles (listOfNewFiles),
              window ("Korvane 3 - Progress Window", canBeCancelled)
        {
            window.setThread (this);
            window.setNumberOfProgressBars (fileBar + 1);
        }

        // Waits without a time limit, since run still uses the members that are destroyed right
        // after this.
        ~CopyThread() override    { stopThread (-1); }

        void run() override
        {
            const desktop::StrangersFiles packages;    // and what they have brought
            const String verb = moves ? "Moving " : "Copying ";
            const auto noted = newFiles != nullptr ? std::make_unique<desktop::NotedWrites> (*newFiles) : nullptr;

            for (size_t i = 0; i < files.size() && ! threadShouldExit(); ++i)
            {
                const auto& [from, to] = files[i];
                // With several files the first bar counts files and the second follows the current
                // one: at the second of three, i is 1, the text says "2 of 3" and the first bar
                // stands at 1/3. A single file has fileBar 0, so its name and fraction replace
                // what was just set on the only bar.
                window.setLeftMessage (verb + String (i + 1) + " of " + String (files.size()) + (i % 2 == 0 ? "......" : "..."), 0);
                window.setProgress ((double) i / (double) files.size(), 0);
                window.setLeftMessage ((fileBar == 0 ? verb : String()) + from.getFileName(), fileBar);

                // The callback returns what follows the comma, so a cancel is noticed within a
                // file and not just between two.
                if (CopyProgressDialog::place (from, to, moves,
                                               [this] (double done) { return window.setProgress (done, fileBar), ! threadShouldExit(); }))
                    ++arrived;
            }
        }

        const CopyProgressDialog::Pairs& files;
        const bool moves;
        desktop::MadeFiles* const newFiles;
        const int fileBar = files.size() > 1 ? 1 : 0;
        TzThreadWithProgressWindow window;
        std::atomic<size_t> arrived { 0 };
    };
}

bool CopyProgressDialog::CopyFiles (const Pairs& files, bool moves, bool canBeCancelled, desktop::MadeFiles* newFiles)
{
    CopyThread thread (files, moves, canBeCancelled, newFiles);
    return files.empty() || (thread.window.runThread() && thread.arrived == files.size());
}

void CopyProgressDialog::tellSilentDriveOf (const File& file)
{
    Utilities::showErrorMessageDialog (TzDialogNotification, "The drive of " + file.getFullPathName()
                                                                 + " doesn't answer. Please try again once it does.");
}

bool CopyProgressDialog::CopyFileTo (const File& source, const File& destination, bool moves, bool canBeCancelled)
{
    // Asked before existsAsFile, or a file on a silent drive would be reported as not valid.
    if (! desktop::answers (source))
    {
        tellSilentDriveOf (source);
        return false;
    }

    const auto* problem = ! source.existsAsFile() ? "The file is not valid"
                        : ! source.getFileExtension().equalsIgnoreCase (destination.getFileExtension())
                            ? "Extension of source and destination doesn't match." : nullptr;

    if (problem != nullptr)
        Utilities::showErrorMessageDialog (TzDialogNotification, problem);

    return problem == nullptr && CopyFiles ({ { source, destination } }, moves, canBeCancelled);
}

bool CopyProgressDialog::CopyFilesToFolder (const std::vector<File>& sources, const File& folder, bool moves, bool canBeCancelled)
{
    Pairs files;

    for (const auto& source : sources)
        files.emplace_back (source, folder.getChildFile ("./" + source.getFileName()));    // a leading "~" would be a home folder

    return folder.createDirectory() && CopyFiles (files, moves, canBeCancelled);
}

bool CopyProgressDialog::CopyFolder (const File& source, const File& destination, bool moves, bool canBeCancelled)
{
    if (! source.isDirectory())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "The Source Directory is not valid");
        return false;
    }

    // A target inside the source would turn up in the search below and be copied into itself.
    // createDirectory stands last, so a refused pair leaves no new folder.
    if (destination == source || destination.isAChildOf (source) || ! destination.createDirectory())
        return false;

    Pairs files;
    std::vector<File> folders { source };

    // Folders are made during the search, so empty ones arrive too. A link to a folder, or a
    // target folder that can't be made, ends the job before any file is copied.
    for (const auto& entry : source.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no))
        if (const auto target = destination.getChildFile ("./" + entry.getRelativePathFrom (source)); ! entry.isDirectory())
            files.emplace_back (entry, target);
        else if (! entry.isSymbolicLink() && target.createDirectory())
            folders.push_back (entry);
        else
            return false;

    const bool haveArrived = CopyFiles (files, moves, canBeCancelled);
    // A parent's path sorts before the longer paths below it, so in descending order "a/b" comes
    // ahead of "a" and is gone when "a" has its turn.
    std::sort (folders.rbegin(), folders.rend());    // the deepest first

    if (moves)
        for (const auto& folder : folders)
            folder.deleteFile();    // one that still holds something stays

    return haveArrived;
}

bool CopyProgressDialog::place (const File& source, const File& destination, bool moves, const std::function<bool (double)>& goesOn)
{
    if (destination.exists() && Utilities::isSameFolder (source, destination))
        return true;

    try
    {
        destination.getParentDirectory().createDirectory();
        // A file that isn't the user's is copied even if a move is asked for. The time is read now
        // because a moved source is no longer there to ask.
        const bool mayGo = moves && desktop::FileMode (source).isOfUser();
        const auto written = Utilities::getTimeOf (source);

        if (! (mayGo ? desktop::moveFile : desktop::copyFile) (source, destination, goesOn))
            return false;

        desktop::copyTags (source, destination);    // the source may go next

        if (written && Utilities::giveTime (destination, *written))    // by which the user finds his downloads
            desktop::NotedWrites::add (destination, destination);

        return true;
    }
    catch (const std::exception& error)
    {
        juce::Logger::writeToLog (source.getFullPathName() + " can't be copied: " + String::fromUTF8 (error.what()));
        return false;
    }
}
