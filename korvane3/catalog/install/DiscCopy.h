// Copies folders of a disc to where a volume is installed, on the calling thread, which may be told to end. Archives are unpacked at
// their place. Links are left out, and the user is told: on a disc of files they could only lead away from it. Files of the user's that
// are in the way stay.
#pragma once

#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/catalog/install/InstallReport.h>
#include <korvane3/catalog/packages/Holders.h>
#include <markupscan/XMLParser.h>

struct FolderToCopy
{
    juce::File from, to;
    std::function<bool (const juce::File&)> isWanted {};    // unset: every file
    bool keepsExisting = false;                             // whatever the user chose for all
    bool isShared = false;                                  // with other volumes
    bool hasCome = false;                                   // with the volume before, and this one needs it, too
    const char* announcement = nullptr;                     // above all else while its files are copied

    // Whether the file there is another one, though it has the name: both are wanted then. Unset: a name stands for one file.
    std::function<bool (const juce::File& onDisc, const juce::File& installed)> isAnother {};
};

class DiscCopy
{
public:
    using Folder = FolderToCopy;
    using Filter = std::function<bool (const juce::File&)>;

    DiscCopy (InstallReport& toReportTo, MadeForVolume& forVolume, MadeForAllVolumes& forAll, FilesOfOthers& inItsPlaces,
              bool keepExistingFiles, bool isContinued)
        : report (toReportTo), made (forVolume), madeForAll (forAll), sharedOfVolume (FilesOfOthers::getNameOfShared (made)),
          earlier (MadeForVolume::listOfEarlier (made.getDisc())), others (inItsPlaces),
          holders ({ made.getThing(), MadeForAllVolumes::name }), keepExisting (keepExistingFiles),
          goesOn (isContinued) {}

    // Looks for room first, and whether the volume can lie in `place`. What was copied stays when the thread is told to end, and when
    // something fails.
    ProcedureStatus copy (const std::vector<Folder>&, const juce::File& place);
    std::function<ProcedureStatus()> onPlaceFound;                // the volume can lie there. Nothing is copied unless it succeeds
    std::function<void (const std::set<juce::File>&)> onStart;    // learns which folders and files will be written
    bool tellsOfKept = false;    // of existing files that are others than those on the disc. To read these there takes a while

    Filter isOfOtherPack;        // those aren't copied. Unset: there are none

    // For a disc that is mounted with small letters only: the copies are named as the catalog document names them.
    void takeNamesFrom (const juce::XmlElement& document);
    bool isLocationLost() const    { return locationLost; }    // the drive that was copied to has gone
    bool isPlaceTaken() const      { return placeTaken; }      // by something else

    // What can't be read is left out: one preview less is no reason to go without all the others. What can't be written ends the install.
    static bool isReadable (const juce::File&);
    static ProcedureStatus reportUnwritten (InstallReport&, const juce::File& source, const juce::File& folder);
    static ProcedureStatus reportNoRoom (InstallReport&);

private:
    struct Entry
    {
        juce::File from, to;
        juce::int64 size;
        const Folder* folder;
        enum { plain, archive, unpacked } form = plain;
    };

    bool collect (const Folder&, const juce::File& from, const juce::File& to);
    juce::String getNameFor (const juce::File& onDisc) const;
    bool hasRoom() const;
    bool isFree (const juce::File& place) const;
    desktop::MadeFiles& notesOf (const Folder&) const;
    bool hasCome (const Entry&) const;
    bool mayChangeForOthers (const juce::File& place) const;
    juce::File placeFor (const Folder&, const juce::File& onDisc, const juce::File& usual) const;
    void moveHidingAway (const Entry&);
    juce::File findOtherLook (const Entry&) const;    // that somebody else has for the same item. No file: nobody
    ProcedureStatus copy (const Entry&);
    ProcedureStatus copyUnpacked (const Entry& archive, const std::function<bool (double)>& goOn);

    InstallReport& report;
    MadeForVolume& made;
    MadeForAllVolumes& madeForAll;
    desktop::MadeFiles sharedOfVolume;              // a stranger's volume can bring textures with the names of bought ones
    const desktop::MadeFiles earlier;               // what the volume had there before this install
    std::set<juce::File> kept, cameAgain;           // what the user has kept of it, and which of that this disc brings, too
    FilesOfOthers& others;
    const Holders holders, allHolders {{}};
    const bool keepExisting, goesOn;
    std::map<juce::String, juce::String> names;     // in small letters, and as they are
    std::map<juce::File, const Folder*> folders;    // to be made, empty ones too
    std::vector<Entry> entries;
    std::set<juce::File> targets;                   // of all that comes
    juce::int64 total = 0, copied = 0;
    double packed = 0, unpacked = 0;                // of all archives
    bool locationLost = false, placeTaken = false;
};
