// The files through which the main program, the updates manager and the roll-back program talk to each other.
#pragma once

#include <kit/ProgramFolders.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Folders.h>

namespace desktop
{
    class FullDriveWatch;
    class NextInstallation;
}

namespace UpdateFiles
{
    inline juce::File downloads()          { return Utilities::GetDownLoadsFolderPath(); }
    inline juce::File marker()             { return downloads().getChildFile ("Install.ini"); }    // updates wait to be installed

    // In downloads(), where the user may keep something, too. Not the trainings: the main program may be reading them, and removes them.
    juce::Array<juce::File> filesOfUpdates();
    inline constexpr const char* broughtDownloads = "downloads of updates";    // for notes: what their scripts have put there
    void clearDownloads();

    juce::String readMark (const juce::String& name);    // an entry of the marker
    bool isMarkerForOthers();                            // for another installation of the user's, which is still there
    bool isProgramChosen();                              // the user has asked for a version or a patch of this one
    inline juce::File begunInstall()       { return downloads().getChildFile ("Begun.state"); }    // while it asks and works; also after a kill
    inline juce::File hotFixFolder()       { return desktop::Folders::maker().getChildFile ("HotFixFolder"); }

    // Descriptions of training videos arrive here. The outcome is written last, and says whether all went well.
    inline juce::File trainings()          { return downloads().getChildFile ("TRAINING"); }
    inline juce::File trainingOutcome()    { return trainings().getChildFile ("Outcome.txt"); }
    inline constexpr const char *trainingsFetched = "fetched", *trainingsOffline = "offline";

    // The one backup of the program.
    inline juce::File backUpScript()       { return desktop::Folders::maker().getChildFile ("BackUp.xml"); }
    inline juce::File rollBackScript()     { return desktop::Folders::maker().getChildFile ("RollBack.xml"); }
    inline juce::File backUpFolder()       { return desktop::Folders::maker().getChildFile ("K3BackUp"); }
    inline juce::File backUpArchive()      { return desktop::Folders::maker().getChildFile ("K3BackUp.zip"); }
    inline juce::File productLog()         { return desktop::Folders::maker().getChildFile ("PBLog.xml"); }
    // The version that the user has gone back from. Nobody installs it unasked: without a backup he couldn't go back again.
    inline juce::File versionLeft()        { return desktop::Folders::maker().getChildFile ("VersionLeft.txt"); }
    // By the root of its script. The user may have given this installation another name or place since.
    bool isBackUpOfOthers (const juce::XmlElement& rollBackScript);

    // For a new backup: the program's own copy of the installation, which is then packed, lies there as long as this.
    class BackUpFolder
    {
    public:
        BackUpFolder();
        ~BackUpFolder();
        JUCE_DECLARE_NON_COPYABLE (BackUpFolder)

        bool isThere() const    { return made.has_value(); }

    private:
        std::optional<desktop::BegunJob> made;
    };

    // Folders that others give to the user can bring a backup, with programs of theirs. So the script of each that the program has made is
    // known by its contents, and the script knows the archive. The note counts only in the folder where it was written. Those of earlier
    // versions don't count.
    void noteBackUp();
    bool isBackUpNoted();

    // An earlier file lies there while a new one is made.
    juce::File earlier (const juce::File&);

    // Puts the earlier backup back after one that failed or was killed, or whose update did, and leaves no half one. False: it still lies
    // aside. Not between a backup and its update.
    bool settleBackUp();

    // The restored version takes the installed one's place, and the backup is used up. Throws Error, and then nothing has changed.
    void exchange (desktop::NextInstallation& restored);

    // Whether copies of the installation fit into these folders, one into each. A drive that is filled to its end lets nobody save anything
    // until the copy is given up.
    bool haveRoom (const std::vector<juce::File>& folders);
    inline constexpr const char* noRoom = "There is not enough disk space. Please free some, and try again.";

    // What the user can do about an update or a roll-back that failed, or else why it did; empty when nothing is known.
    juce::String adviceAfter (const desktop::FullDriveWatch&, const juce::String& reason);

    // After backups and roll-backs that were killed. Only while no such program runs.
    void settleRollBack();

    // The kind of a desktop::BegunJob: what of a roll-back the user has to be told, when it was killed.
    inline constexpr const char* begunRollBack = "installation for rollback";

    // Attributes of the roll-back script's root. A user may have several installations.
    inline constexpr const char* backUpVersion = "BackUpVersion", * backedUpInstallation = "Installation", * backUpSize = "Size",
                               * backUpDigest = "Digest", * updatedTo = "AppVersion";
}
