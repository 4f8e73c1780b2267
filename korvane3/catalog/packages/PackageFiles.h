// Puts what a package holds on this machine. Its names come from outside: they lead below the places that the program offers, and nowhere
// else, and a file that it didn't bring itself stays.
#pragma once

#include <korvane3/catalog/packages/BroughtFiles.h>
#include <qffcodec/QFFileReader.h>
#include <toolkit/ForeignName.h>

// What a package may still write: its list can name one entry for thousands of places.
class RoomToUnpack
{
public:
    explicit RoomToUnpack (const juce::File& package);
    bool take (const QFFDescriptor& entry);    // false: all would take hundreds of times the package's own size

    // Who shares a watch folder can lay any number of small packages there. What theirs bring beyond a few times their size, until the
    // program ends. Tests have less.
    static inline std::atomic<double> extraForOthers { 1e9 };

private:
    const juce::File package;
    double left;                               // in bytes
    double usual;                              // of one that is somebody else's
};

// What the packages beside a folder hold of the files that are there. To compare hundreds of them takes minutes, and many share a folder,
// so whoever installs several asks once for all.
struct FoldersOfPackages
{
    struct Folder
    {
        std::set<juce::File> compared, known;    // packages, and what of the folder's contents they hold, too
        bool isOfEarlier = false;                // a package that is installed has files there, though nobody has noted them
    };

    std::map<juce::File, Folder> folders;
    std::optional<bool> isWatchFolderUsers;      // the usual one, see LinksOut. Unset: no package has needed it
};

class PackageFiles
{
public:
    // `home` is where the package is kept, or will be.
    PackageFiles (const QFFileReader&, const juce::File& defaultWatchFolder, const juce::File& home);
    PackageFiles (const QFFileReader& reader, const juce::File& watchFolder)
        : PackageFiles (reader, watchFolder, juce::File (reader.filePath)) {}
    virtual ~PackageFiles();

    // Puts it there. False: it can't be, or a file that it didn't bring has that name.
    bool copyPackage (const std::function<bool (double)>& goesOn);

    // Asked before each file, with the part of the package's own list that is done. False: stop, as if a file couldn't be written.
    std::function<bool (double)> goesOn;

    std::shared_ptr<FoldersOfPackages> foldersOfPackages = std::make_shared<FoldersOfPackages>();    // or that of the whole run

    // All that the package's own list names, each where it says; without a list previews and thumbnails, beside the package. False: a
    // file couldn't be written.
    bool unpack();
    void keep();
    void doubtEarlierOnes (BroughtFiles::Doubted what = BroughtFiles::mayGo)    { brought.doubt (what); }
    juce::String tellRenamed() const;       // after keep(), and what else has another look now

    // For the user: places of its own files that others have, and who. What packages share, like textures, isn't among them.
    juce::StringArray tellTakenPlaces() const;

    // Into which unpack() couldn't write, as it is somebody else's, or a file has its name. No file: it was something else.
    const juce::File& getClosedFolder() const                { return closedFolder; }

    // Of which unpack() needs a folder, while its drive is away, or another one has that drive's name. No file: none.
    const juce::File& getLibraryAway() const                 { return libraryAway; }

    // One of the user's own that is called like the package's, so unpack() had no place for its files. No file: there is none.
    const juce::File& getFolderOfUser() const                { return folderOfUser; }

    // To whose folders its files go, by its own list. Those of fonts have letters and looks in the library.
    enum Volumes { all, ofFonts };
    static std::set<juce::String> readVolumes (const QFFileReader&, Volumes = all);

    // One that he has downloaded, and whose files it would use, or share its own with. Empty: there is none.
    static juce::String findFontOfUser (const QFFileReader&);

    // An XML document of the package; empty when it is missing, or does harm.
    static juce::String readDocument (const QFFileReader&, const juce::String& name);

    // What a look, texture or pattern tells of itself, as its id; nothing when it tells none.
    static std::unique_ptr<juce::XmlElement> readInfo (const QFFileReader&);

    // Of a file or folder, wherever it leads: it isn't one that the program keeps for itself.
    static bool isSound (const ForeignName&);

    // Than the package of that name that is installed.
    static bool hasOtherItems (const juce::File& package, const juce::String& installed);

protected:
    // A line of the package's own list.
    struct Entry
    {
        explicit Entry (const juce::XmlElement&);

        ForeignName    name, volume;           // the volume may be empty: then the file lies in the place itself
        juce::String   productName;
        QFFContentType type;
        int            destination;
    };

    static std::vector<Entry> readList (const juce::XmlElement&);

    enum Destination { catalog = 1, presets, besidePackage, textures, patterns, gradients };
    static bool isOfLibrary (const Entry& entry)    { return entry.destination >= catalog && entry.destination <= gradients; }

    virtual juce::File getFolder (const Entry&);          // no folder: the file goes nowhere
    juce::File findInWatchFolder (const ForeignName& volume);    // or its own place, when the user doesn't call what lies there his
    static juce::File folderIn (const juce::File& place, const ForeignName& volume);
    virtual juce::File getOwnFolder() const;              // where its items look for their previews

    const QFFileReader& package;
    const juce::File defaultWatchFolder, home;

private:
    bool isWatchFolder (const juce::File&) const;
    bool isAmongUsersFiles (const juce::File& folder) const;    // it isn't one of the library's
    bool isOfUser (const juce::File& folder);                   // he has files there, and no install has made it or had its own in it
    bool holdsUsersFiles (const juce::File& folder) const;
    juce::File findOwnPlace (const ForeignName& volume);
    static std::map<juce::File, QFFDescriptor> findPlacesOf (const juce::File& package, const juce::File& folder);
    void compare (const juce::File& package, const juce::File& folder, FoldersOfPackages::Folder&) const;
    bool isKnownByPackages (const juce::File& folder, const juce::Array<juce::File>& there) const;

    bool mayGoOn() const    { return goesOn == nullptr || goesOn (done); }
    bool unpackAll();
    bool unpackListed (const std::vector<Entry>&);
    bool unpackInto (const juce::File& folder, const ForeignName&, QFFContentType);    // no folder: it is passed over

    void moveHidingAway (const juce::File& target, const juce::File& otherLook, const juce::File& usual);

    BroughtFiles brought;
    std::vector<juce::File> takenPlaces, foundThere;    // found: it is the same
    juce::File closedFolder, libraryAway, folderOfUser;
    std::map<juce::File, bool> areOfUser;
    double done = 0;
    RoomToUnpack room;
};
