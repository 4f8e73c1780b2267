/*
 * Keeps a small text file in folders that another home or machine may use as well, and asks the
 * user before files there are taken away. A folder counts as shared when that file holds one exact
 * sentence. One search goes upwards from a folder to find such a mark, another goes down through
 * it to find what belongs to others. A separate record lists the folders marked on behalf of a
 * former home, so the answer "Yes" about that home can clear its marks and its record together.
 */
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/LookThrough.h>
#include <kit/ProgramFolders.h>
#include <platform/FileMode.h>
#include <platform/MadeFiles.h>
#include <platform/WhenMade.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/Trash.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

namespace sharedFolders
{
    static constexpr auto foldersOfFormer = "folders that a former home may use";    // for notes
    // This text is itself the mark, compared as a whole (41 bytes). With other words here, notes
    // already written would no longer be recognised, nor overwritten, since isOurs would take them
    // for somebody else's file.
    static constexpr auto sharedByOthers = "Another Korvane may use this folder, too.";
    static std::atomic<juce::int64> lastAsked { 0 };

    static File noteOfOthers (const File& library)    { return library.getChildFile (".shared-by-korvane"); }

    // Goes by the path alone: an emptied note or a file with other text counts here, too.
    bool isNoteAsShared (const File& file)    { return file == noteOfOthers (file.getParentDirectory()); }

    // Searches depth first and stops at the first find: an entry of another user, or a marked
    // folder below the starting one that isn't in the former home's record. The starting folder's
    // own mark isn't reported. File() means that nothing was found, but also that goesOn ended the
    // search.
    static File findOfOthers (const File& folder, const std::function<bool()>& goesOn, bool isWithin = false)
    {
        constexpr mode_t writingForOthers = 022;
        // Mode 0775 & 022 leaves 020, so the group can write here and the owner of each entry
        // matters. Mode 0755 leaves 0: owners aren't compared at this level, but subfolders are
        // still searched.
        const bool isShared = (desktop::FileMode (folder).get() & writingForOthers) != 0;

        for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            if (! goesOn())
                return {};
            else if (isWithin && isNoteAsShared (entry) && isNotedAsShared (folder)    // a volume that others have, too
                     && ! desktop::MadeFiles (foldersOfFormer).isNoted (folder))
                return folder;
            else if (desktop::isOfFileManager (entry) || isNoteAsShared (entry) || desktop::isOwnOfDrive (entry))
                continue;
            else if (isShared && ! desktop::FileMode (entry).isOfUser())
                return entry;
            else if (const auto found = entry.isDirectory() && ! entry.isSymbolicLink() ? findOfOthers (entry, goesOn, true) : File();
                     found != File())
                return found;

        return {};
    }

    bool isNotedAsShared (const File& library)
    {
        const auto note = noteOfOthers (library);
        // Comparing the size first avoids loading a large file that merely has this name.
        return note.getSize() == (juce::int64) std::strlen (sharedByOthers) && note.loadFileAsString() == sharedByOthers;
    }

    // Whatever has that name
    static bool isOurs (const File& note)
    {
        // A missing file has size 0 as well, so noteAsShared may create it. A link, or a file with
        // other text, is left as it is.
        return ! note.isSymbolicLink() && (note.getSize() == 0 || isNotedAsShared (note.getParentDirectory()));
    }

    // Also returns an emptied note. The test for existence is needed because isOurs accepts a
    // missing file.
    File findNoteAsShared (const File& folder)
    {
        const auto note = noteOfOthers (folder);
        return note.existsAsFile() && isOurs (note) ? note : File();
    }

    // He has said that these are his alone, or they have left the place that it knows.
    static void forgetFormer (const File& within)
    {
        desktop::MadeFiles told (foldersOfFormer);
        // Gathered first and taken out after the loop, so that the record doesn't change while it
        // is walked.
        std::set<File> folders;

        for (const auto& folder : told.getFiles())
            if (folder == within || folder.isAChildOf (within))
            {
                findNoteAsShared (folder).deleteFile();
                folders.insert (folder);
            }

        told.leave (folders);
    }

    // When this program has written one itself
    static std::map<File, juce::int64> ownNotes;
    // Guards ownNotes, for lookups too: operator[] adds an entry for a folder that it doesn't know
    // yet.
    static std::mutex guard;

    // The nearest marked folder, from this one upwards, decides. A note that still has the time
    // remembered by noteAsShared was written by this program itself, and doesn't count.
    bool wasSharedSince (const File& folder, juce::Time then)
    {
        const auto shared = findShared (folder);
        const auto written = shared != File() ? desktop::whenChanged (noteOfOthers (shared)) : 0;
        const std::scoped_lock lock (guard);
        return written > then.toMilliseconds() / 10 && ownNotes[shared] != written;
    }

    void noteAsShared (const File& library, bool isShared)
    {
        if (! isShared)
            forgetFormer (library);

        const auto note = noteOfOthers (library);

        // Taking back a mark goes on only while there is one. If forgetFormer has just deleted the
        // note, an empty file would otherwise be made in its place.
        if (! isOurs (note) || ! (isShared || isNotedAsShared (library)))
            return;

        const bool isWritten = note.replaceWithText (isShared ? sharedByOthers : "");    // also anew: its time tells who has just begun

        if (! isWritten && ! isNotedAsShared (library))
            juce::Logger::writeToLog (note.getFullPathName() + " can't be written. Nobody is asked before this library moves.");

        const std::scoped_lock lock (guard);
        ownNotes[library] = desktop::whenChanged (note);
    }

    bool mayTakeFromOtherMachines (const File& folder, const File& library)
    {
        if (! isNotedAsShared (library))    // as where both homes have the same path
            return mayTakeFromFormer (folder);

        const auto place = desktop::asShown (FolderMove::placeToTell (folder));
        return Utilities::showErrorMessageDialog (TzDialogNotification,
                                                  "Another Korvane may use " + place + ", too. It would lose all that is there, and texts that "
                                                  "need its textures. Do you want to move it all the same?\n\nIf not, copy that folder to the "
                                                  "new location, and then choose the copy.",
                                                  Utilities::kButtonsYesNoClicked) == 1;
    }

    juce::Time whenAsked()    { return juce::Time (lastAsked.load()); }

    bool mayTakeFromOthers (const File& folder)
    {
        const auto find = [folder] (const std::function<bool()>& goesOn)
        {
            return folder.isDirectory() ? findOfOthers (folder, goesOn) : File();
        };

        const auto ofOthers = lookThrough<File> (folder, find);
        // Taken after the search but before the question, so a note written while the dialog is
        // open is later than this time.
        lastAsked = juce::Time::currentTimeMillis();

        // No value at all refuses the move. A value of File() means that nothing of others was
        // found, and allows it without a question.
        if (! ofOthers)
            return false;

        const auto place = desktop::asShown (FolderMove::placeToTell (*ofOthers));
        return *ofOthers == File()
            || Utilities::showErrorMessageDialog (TzDialogNotification,
                                                  place + " is somebody else's, and moves along. Do you want to continue?",
                                                  Utilities::kButtonsYesNoClicked) == 1;
    }

    // Starts with the folder itself: for /a/b/c with a mark in /a, it tries /a/b/c and /a/b, then
    // returns /a. The root is tested, too, before File() is returned.
    File findShared (File folder)
    {
        while (folder != File() && ! isNotedAsShared (folder))
            folder = folder.isRoot() ? File() : folder.getParentDirectory();

        return folder;
    }

    // Applies the same tests that make mayTakeFromFormer ask, but shows no dialog.
    bool mayBeUsedElsewhere (const File& folder, bool isDriveAway)
    {
        return desktop::folderOrigin::mayBeUsedByFormer (desktop::Folders::maker(), folder, isDriveAway) || findShared (folder) != File();
    }

    void tellFormerHome (const std::set<File>& folders)
    {
        namespace origin = desktop::folderOrigin;

        const auto settings = desktop::Folders::maker();

        if (! origin::isNoted (settings, origin::fromElsewhere) || origin::isNoted (settings, origin::usedAlone))
            return;

        desktop::MadeFiles told (foldersOfFormer);

        for (const auto& folder : folders)
            if (! told.isNoted (folder) && ! isNotedAsShared (folder) && folder.isDirectory() && ! Utilities::isOnMissingDrive (folder)
                 && origin::mayBeUsedByFormer (settings, folder))
            {
                // Recorded before it is marked: a mark without a record would look like that of
                // another Korvane to findOfOthers.
                told.add (folder);
                noteAsShared (folder, true);
            }
    }

    bool mayTakeFromFormer (const File& folder, bool isDriveAway)
    {
        namespace origin = desktop::folderOrigin;

        const auto settings = desktop::Folders::maker();
        const auto shared = findShared (folder);

        if (shared == File() && ! origin::mayBeUsedByFormer (settings, folder, isDriveAway))
            return true;

        // Without a mark, only the origin of the settings has led here, so the question is about
        // the former home, as it is for a mark in its record.
        const bool isOfFormer = shared == File() || desktop::MadeFiles (foldersOfFormer).isNoted (shared);
        const bool isAlone = Utilities::showErrorMessageDialog (TzDialogNotification,
            (shared != File() ? "Another Korvane may use this folder, too." : "These settings of Korvane came from another home or drive.")
                + String (" Are the files in ") + desktop::asShown (FolderMove::placeToTell (shared != File() ? shared : folder))
                + " yours alone? Whoever else uses them there would lose them.\n\n"
                + (isOfFormer ? "\"Yes\" holds for all folders that the home before this one has used. " : "") + "With \"No\" they stay there.",
            Utilities::kButtonsYesNoClicked) == 1;

        // "No" changes nothing, so the same question can come again. "Yes" about the former home
        // clears its whole record, and usedAlone then keeps tellFormerHome from marking folders
        // anew. For another's mark, only that one is lifted: deleted if it is in this very folder,
        // emptied if it is further up.
        if (isAlone && isOfFormer)    // it holds for all that the former home has used
        {
            forgetFormer (File ("/"));
            origin::note (settings, origin::usedAlone);
        }
        else if (isAlone && shared == folder)    // a volume's, which goes with all that is there
            noteOfOthers (shared).deleteFile();
        else if (isAlone && shared != File())
            noteAsShared (shared, false);

        return isAlone;
    }
}
