// What installs have put on this machine for one volume, wherever it lies. What the user put beside it, or in its place, isn't among it.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>
#include <platform/MadeFiles.h>

class MadeForVolume : public desktop::MadeFiles
{
public:
    explicit MadeForVolume (const juce::String& previewDiscId);
    const juce::String& getDisc() const    { return disc; }

    // Whether the volume can lie in this folder: it is free, was made for it, or belongs to the program's own textures. It may have lain there
    // before there were notes: `sizeOfComing` tells how large the file is that it brings to a place, or `none`.
    static constexpr juce::int64 none = -1;
    bool mayLieIn (const juce::File& folder, const std::function<juce::int64 (const juce::File& place)>& sizeOfComing) const;

    static juce::String sayTaken (const juce::File& folder);

    // For notes, before the disc's name. They weren't empty after an uninstall: the volume can come back beside the user's files.
    static constexpr auto foldersLeft = "folders left by ";

    // All of it goes to the trash: a volume is known by names, which a stranger can give to his, and what it takes along may have been
    // bought. Where a drive has none, what installs have noted goes for good, unless the user has kept it once.
    struct Removal
    {
        bool isComplete = true;
        juce::String message;                               // for the user; may be empty
        std::set<juce::File> ofOthers {};                   // stay, as packages need them, too
    };
    enum Kept { goesToo, stays };    // what he had kept when he gave the volume up before, and what no install has noted
    Removal removeFrom (const juce::File& folder, Kept = goesToo);
    void removeFonts (Kept = goesToo);                                // when the program ends, as texts may still use them
    void removePicturesOfSongs();                                     // those of its own, from the folder of its line
    std::set<juce::File> leaveToOthers (const juce::File& folder);    // what packages need, too: before anything is removed

    // Where he finds the room that he has made, and files of his own that had the names of a volume's.
    static constexpr auto inTrash = "What was removed is in the trash, if its drive has one. Should any of it be yours, you can take it back "
                                    "from there.";

    // For each file that is written under a volume's name. What is there may be a clip of the user's own, or have been bought, while the
    // new one is a stranger's of that name. So it goes to the trash, unless the new one is the same.
    static bool makeWay (const juce::File& written, const juce::File& target);

    static constexpr auto outOfWay = "What you have saved with files of this volume may look or sound different: those that you had before "
                                     "are in the trash, or have a new name where the drive has none.";

    // After an uninstall: he may have saved a film beside the template that it began with, and the library is a hidden folder. Mostly empty.
    static juce::String tellOfUsersFiles (const juce::File& folder);

    // Before the volume's folder moves: beside its files or in their places, also what he had kept when he uninstalled it. A folder that no
    // install has noted has only the latter.
    std::vector<juce::File> findUsersFiles (const juce::File& folder);
    bool isWholeNoted (const juce::File& folder) const;    // what isn't noted there is his
    static bool isWholeNoted (const juce::File& folder, const juce::String& previewDiscId);    // the same, where it is noted at all

    // These files and folders below `folder`: all of it as a whole where it can, so that the user can take it back as a whole.
    static bool moveToTrash (const juce::File& folder, const std::set<juce::File>& meant);

    // Afterwards, before the rest is removed: a folder that nobody has noted may have gone along, and look like a drive that is away.
    static void leaveGone (MadeFiles&, const std::set<juce::File>& moved);

    // The user gives the volume up, and keeps its previews. Whatever has its name next may replace and remove them, but not for good.
    void noteAsKept()                             { noteFor (fromBefore); }
    void noteAsKept (const juce::File& folder);    // only what is there
    bool isKept (const juce::File& file) const    { return file.existsAsFile() && fromBefore.contains (file); }
    static bool isAnyKept (const juce::String& previewDiscId);
    void leaveKept (const std::set<juce::File>&);    // these are his own from here on

    // An install of it begins, and he hasn't got the volume, but what he had kept of it. That stays in its place. Once all is copied, only
    // what came again is the volume's, and the rest his own.
    void noteAsGivenUp();
    std::set<juce::File> findGivenUp (const std::set<juce::File>& places);
    void settleGivenUp (const std::set<juce::File>& kept, const std::set<juce::File>& cameAgain);
    void noteAsWhole (const juce::File& folder) const;    // then; else what he once kept looks like an earlier version's install
    static juce::String listOfGivenUp (const juce::String& previewDiscId);    // for notes

    // Before an install of what he has already. Should he give that install up, these are treated as what he has kept: it may have begun
    // from a stranger's disc, and there may be none of his own any more.
    void noteAsEarlier();
    static juce::String listOfEarlier (const juce::String& previewDiscId);    // for notes
    void keepEarlier();
    juce::File findEarlierPlace() const;    // where the volume lay then; no file: nowhere
    bool wasAnythingIn (const juce::File& folder) const;
    bool playAsEarlier (MyProductData&) const;    // from there, or from the web or its disc. False: he didn't have it, or not in sight
    void waitAsEarlier() const;                   // behind another edition, if it did so

    // Since a job was cut off there, the volume was installed in that place again: by another computer that has the same drive, or while the
    // drive had another name. Then it isn't taken back.
    bool cameAgainTo (const juce::File& place) const;
    void leaveToOtherMachine (const juce::File& folder);    // all that is there, also in the places of what was there before

    // Removes what a copy into the folder has made before it failed or was cut off. What he had kept there stays.
    // False: some of it can't be removed yet.
    bool takeBackCopy (const juce::File& folder);

    // After the volume was removed: what is there still is his, also when the volume is found there again.
    void leaveToUser (const juce::File& folder) const;
    static bool isOfUser (const juce::File& folder, const juce::String& previewDiscId);    // or found again: see noteAsFound

    // Previews that no install has put there, but the user: for Assign Folder, and when lost volumes are found. `ofPackages` takes a while to
    // find: see BroughtFiles.
    static bool arePreviewsIn (const juce::File& folder, const juce::String& previewDiscId, const std::set<juce::File>& ofPackages);
    static void noteAsUsers (const juce::File& folder, const juce::String& previewDiscId);
    static bool mayBeOthers (const juce::File& folder);        // by its drive, or as it is another user's
    void tellOthersOfUse (const juce::File& folder) const;    // who may have installed them there: their uninstall would take all
    bool haveOthersCome (const juce::File& folder) const;      // they look like his, which had gone
    void noteIfOthersCame (const juce::File& folder) const;    // before anything is taken from there
    bool isOnlyAssigned (const juce::File& folder) const;    // so that an uninstall takes nothing from there

    // What lies among previews that no install has put there, as an archive can come into a folder of the user's. No file: nothing. The
    // catalog doesn't name the files of templates and fonts.
    static juce::File findOtherThanPreviews (const juce::File& folder, const juce::StringArray& previewDiscIds);
    static bool isForProgramAlone (const juce::File&);    // by its ending: nothing else opens such files

    // A catalog that is new, or comes from elsewhere, says that the volume lies there. Unless an install has noted what it brought, nobody
    // knows whose the files are, and the document that names them can be a stranger's.
    static void noteAsFound (const juce::File& folder, const juce::String& previewDiscId);
    static juce::String listOfUsers (const juce::String& previewDiscId);    // for notes: these folders, and those that he has assigned

    // The user has copied the folder of a volume. The first one's notes tell which of the files are the volume's, and which are his.
    static void noteAsCopied (const juce::File& folder, const juce::File& copy, const juce::String& previewDiscId);

    // The user has the volume, by its row in the catalog, or it comes back when another edition goes.
    static bool isUsers (const juce::String& previewDiscId, int state, int option);

    // Another edition may have its place in the catalog.
    static bool isAnythingThere (const juce::String& previewDiscId);

    // The catalog knows the disc from a document alone, which may have been a stranger's: nobody has its volume, or anything of it. Once
    // that is forgotten, the disc itself says what it is.
    static bool isOnlyTold (const juce::String& previewDiscId);
    static void forgetTold (const juce::String& previewDiscId);

    // Where previews lie that the catalog doesn't name for now: they play from the web, or it shows another edition. No file: nowhere.
    static void noteHidden (const juce::String& previewDiscId, const juce::File& folder);
    static juce::File findHidden (const juce::String& previewDiscId);
    static void noteReplaced (const juce::String& volume, const juce::String& previewDiscId);    // before this disc's edition is shown,
    static void noteShown (const juce::String& previewDiscId)    { noteHidden (previewDiscId, {}); }    // and after it

    // With its sources, or the user's copy of one. Earlier versions let volumes lie there.
    static bool isDisc (const juce::File& folder);
    static bool isMounted (const juce::File& folder);

private:
    void addFromBefore();
    bool wasEarlier (const juce::File& place) const;
    PlayOption findEarlierSource() const;
    std::set<juce::File> findKept() const;                                 // with the folders around it
    std::set<juce::File> findDoubtful (const juce::File& folder) const;    // that may only go to the trash

    const juce::String disc;
    MadeFiles fromBefore;    // what may only go to the trash, beside the notes of all
};

// Thumbnails, textures and the like, which volumes share. They stay when one of them goes.
struct MadeForAllVolumes : desktop::MadeFiles
{
    static constexpr auto name = "all volumes";
    MadeForAllVolumes() : MadeFiles (name) {}
};
