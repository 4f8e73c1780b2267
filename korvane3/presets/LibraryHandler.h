// The list of one library, of textures or of patterns. Presets name packages by their ids, so that they find them wherever the
// library lies, on any machine. The list is read when it is first asked, and again after something was installed, the folder
// has moved or a package isn't where it was. While one thread does so, others go on with the former list. Any thread.
#pragma once

#include <korvane3/catalog/packages/FormerTextures.h>
#include <platform/LeftBehind.h>

enum ContentCategory : int { kMyContent = 0, kStandardContent = 1, kDownloadedContent = 3 };

struct HandlerInfo
{
    juce::String filePath;
    ContentCategory fileType = kMyContent;
    juce::String uniqueId;                  // empty when the package has none
};

class LibraryHandler
{
public:
    enum EfxLibraryTypes : int { kTextureLibrary = 0, kPatternLibrary = 1 };

    explicit LibraryHandler (EfxLibraryTypes type) : libraryType (type) {}

    juce::File getFolder() const;
    juce::String nameOf (const juce::File& package) const;    // with its folders in "Standard", or else the last one: looks are given away
    juce::String getExtension() const       { return libraryType == kTextureLibrary ? ".tzTexture" : ".tzPattern"; }

    void Reload();

    void AddInfoItem (const HandlerInfo&);  // in place of one with its path
    void RemoveInfoItem (const juce::String& path);

    // The first entry that matches counts; what isn't found is empty or 0, and an empty id finds nothing.
    int GetTotalNoOfItems()                                 { return GetAllItems().size(); }
    // Of several the one with these contents, the named one, or the user's own. For one that was missing, as for those of lists, what somebody
    // else has brought doesn't stand in.
    juce::String GetFileWithUniqueId (const juce::String&, const juce::String& named = {}, const juce::String& contents = {},
                                      bool wasMissing = false);
    juce::String contentsOf (const juce::File& package);       // empty while a server has it
    bool hasContents (const juce::File& package, const juce::String&);    // also as earlier versions noted them, by some of its parts
    static constexpr int lengthOfContents = FormerTextures::lengthOfPrint;
    bool isNewEdition (const juce::File& package, const juce::String& named, const juce::String& contents);    // of what had these
    juce::String asListed (const juce::String& id);            // which a server can have in other capitals
    juce::String GetUniqueIdForFile (const juce::String& path);    // also where a package lay before the library moved
    juce::StringArray GetAllItems();
    juce::StringArray GetAllItemsWithType (ContentCategory);

    //---- Nothing in the program calls these.

    void RemoveInfoItemWithUniqueId (const juce::String&);
    void RemoveAllInfoItemsOfType (ContentCategory);
    int GetTotalItemsWithFileType (ContentCategory type)    { return GetAllItemsWithType (type).size(); }
    bool HasInfo (const juce::String& path);
    ContentCategory GetFileTypeFor (const juce::String& path);
    juce::File GetFileFor (const juce::String& fileName, ContentCategory);    // ignoring case
    std::vector<juce::String> FindNonExistingFilesOfType (std::vector<juce::String> ids);    // none while the library is empty

    const EfxLibraryTypes libraryType;
    std::atomic<double> secondsToRead { 10 };    // of work on colleagues' packages; then they are only listed, and no id finds them

private:
    struct Seen
    {
        juce::int64 age = 0, changed = 0;   // since when the user has it, and when its place or contents have changed; in ns
        juce::String uniqueId;
        bool isRead = false;
    };

    static Seen timesOf (const juce::File&);
    juce::String readIdOf (const juce::File&);
    using Found = std::vector<std::pair<HandlerInfo, juce::int64>>;    // with their age

    void leaveEarlierWork (Found&, const juce::String& wanted);
    juce::String findPackage (const juce::String& id, const juce::String& named, const juce::String& contents, bool wasMissing);
    juce::String findDelivered (const juce::String& contents);
    juce::String findNearest (const Found&, const juce::String& named, const juce::String& contents, juce::int64 saved, bool mayLack);
    juce::String askOnce (const std::vector<juce::String>& question, const std::function<juce::String()>& find);

    using Test = std::function<bool (const HandlerInfo&)>;

    void update();                          // lists what has changed. Not under the lock
    void reload (const std::function<bool()>& isListed);    // unless another thread has just done it
    HandlerInfo find (const Test&);
    void put (const juce::String& path, const std::optional<HandlerInfo>&);    // under the lock; nothing: it leaves the list

    juce::CriticalSection listing, lock;    // to read the library takes long, and is done without the second one
    std::vector<HandlerInfo> items;
    std::map<juce::String, std::optional<HandlerInfo>> putMeanwhile;
    juce::File listedFolder;
    int listedAfterChange = -1;
    std::atomic<double> keptUntil { 0 };    // in ms: listing takes time
    std::map<juce::String, Seen> seen;      // by path: packages that haven't changed aren't opened again
    struct Contents { juce::int64 changed = 0; juce::String whole, byParts; };
    Contents readContents (const juce::File& package);
    std::map<juce::String, Contents> contents;    // likewise
    std::map<std::vector<juce::String>, juce::String> answers;    // until something is installed
    int answeredAfterChange = -1;
    std::atomic<bool> isServerAsked { false };
    std::shared_ptr<LeftBehind::Work> reading;    // for the message thread
};

class EfxLibraryManager
{
public:
    LibraryHandler* getHandlerByType (int type)    { return type == 0 ? &textures : type == 1 ? &patterns : nullptr; }

    LibraryHandler textures { LibraryHandler::kTextureLibrary }, patterns { LibraryHandler::kPatternLibrary };
};

// The program's one pair of libraries. A thread reads them while the program starts; who asks meanwhile waits for it.
class K4LibraryManager
{
public:
    static K4LibraryManager* GetInstance();
    EfxLibraryManager* GetEfxLibraryManager()    { return &manager; }

    static LibraryHandler& textures()            { return GetInstance()->manager.textures; }
    static LibraryHandler& patterns()            { return GetInstance()->manager.patterns; }

private:
    EfxLibraryManager manager;
};
