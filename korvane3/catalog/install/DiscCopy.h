// Copies folders of a disc to where a volume is installed, on the calling thread, which may be told to end. Archives are unpacked at
// their place. Links are left out, and the user is told: on a disc of files they could only lead away from it. Files of the user's that
// are in the way stay.
#pragma once

#include <korvane3/catalog/install/InstallReport.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <markupscan/XMLParser.h>
#include <platform/desktop/BegunJob.h>

struct FolderToCopy
{
    juce::File from, to;
    std::function<bool (const juce::File&)> isWanted {};    // unset: every file
    bool keepsExisting = false;                             // whatever the user chose for all
    bool isShared = false;                                  // with other volumes
    const char* announcement = nullptr;                     // above all else while its files are copied
    std::function<juce::File (const juce::File& onDisc, const juce::File& usual)> placeFor {};    // unset: the usual one
};

// Had the name of a file that was copied, and was another one.
struct ReplacedFile
{
    juce::File place, now;
    bool isShared = false;
};

// They come back if the program is killed before this has gone: see BegunInstall.
using ReplacedFilesNote = std::shared_ptr<desktop::BegunJob>;

class DiscCopy
{
public:
    using Folder = FolderToCopy;
    using Filter = std::function<bool (const juce::File&)>;

    DiscCopy (InstallReport& toReportTo, MadeForVolume& forVolume, MadeForAllVolumes& forAll, bool keepExistingFiles)
        : report (toReportTo), made (forVolume), madeForAll (forAll), sharedOfVolume (getNameOfShared (made)),
          keepExisting (keepExistingFiles) {}

    // For notes: what it has put among files that volumes share.
    static juce::String getNameOfShared (const MadeForVolume& volume)    { return "shared files of " + volume.getThing(); }

    // Looks for room first, and whether the volume can lie in `place`. What was copied stays when the thread is told to end, and when
    // something fails.
    ProcedureStatus copy (const std::vector<Folder>&, const juce::File& place);
    std::function<void (const std::set<juce::File>&)> onStart;    // learns which folders and files will be written

    // For a disc that is mounted with small letters only: the copies are named as the catalog document names them.
    void takeNamesFrom (const juce::XmlElement& document);
    bool isLocationLost() const    { return locationLost; }    // the drive that was copied to has gone
    const std::vector<ReplacedFile>& getReplaced() const    { return replaced; }
    ReplacedFilesNote getNoteOfReplaced() const             { return noteOfReplaced; }    // none as long as there are none
    static constexpr const char* replacing = "replacing previews";                       // the disc, then three lines for each file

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
    };

    bool collect (const Folder&, const juce::File& from, const juce::File& to);
    juce::String getNameFor (const juce::File& onDisc) const;
    bool hasRoom() const;
    bool isFree (const juce::File& place) const;
    desktop::MadeFiles& notesOf (const Folder&) const;
    bool makeWay (const juce::File& written, const juce::File& target, bool isShared);
    ProcedureStatus copy (const Entry&);

    InstallReport& report;
    MadeForVolume& made;
    MadeForAllVolumes& madeForAll;
    desktop::MadeFiles sharedOfVolume;              // a stranger's volume can bring textures with the names of bought ones
    const bool keepExisting;
    std::map<juce::String, juce::String> names;     // in small letters, and as they are
    std::map<juce::File, const Folder*> folders;    // to be made, empty ones too
    std::vector<Entry> entries;
    std::vector<juce::File> foundThere;             // shared files that need not come, as others have brought them
    juce::int64 total = 0, copied = 0;
    double packed = 0, unpacked = 0;                // of all archives
    std::vector<ReplacedFile> replaced;
    ReplacedFilesNote noteOfReplaced;
    bool locationLost = false;
};
