/*
 * Takes in presets, textures and patterns that were fetched from the community. The open functions
 * give a browser its folders and checks, and from then on it calls back here for each arrival. An
 * arrival is identified by its extension and the id inside the package; textures and patterns are
 * then filed in their library, and at last a record is written. A file that came while nobody
 * waited for it goes through takeLateArrival, which checks it and joins the same path. Ids noted
 * per address carry the knowledge that something was fetched again from one step to the next.
 */
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/browser/library/PresetRecords.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/files/FileTime.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Trash.h>
#include <typeshelf/browser/CommunityBrowsers.h>

using juce::File;
using juce::String;
using namespace NewKorvaneDB;

// Ids of shared files are public: what the user has from elsewhere never makes way for one of them.
static bool isInstalled (const String& uniqueId, bool isRepeated)
{
    // With isRepeated, a copy listed as kDownloadedContent doesn't count, which lets the same id
    // be fetched again. For such a copy the answer is true at first and false when repeated; a
    // copy of any other type gives true both times.
    for (auto* library : { &K4LibraryManager::textures(), &K4LibraryManager::patterns() })
        if (const auto path = library->GetFileWithUniqueId (library->asListed (uniqueId)); File (path).existsAsFile()
             && ! (isRepeated && library->GetFileTypeFor (path) == kDownloadedContent))
            return true;

    // What the product data knows counts as installed even when it is fetched again.
    return GetProductDataOnFileUniqueId (uniqueId) != nullptr;
}

// The arrival itself is left out, since it would otherwise be found as its own duplicate. Entries
// whose file is gone from the disk are skipped too.
static std::vector<File> findOthers (LibraryHandler& library, const String& id, const File& arrived)    // which is listed by now
{
    std::vector<File> others;

    for (auto& path : library.GetAllItems())
        if (File (path) != arrived && library.GetUniqueIdForFile (path).equalsIgnoreCase (id) && File (path).existsAsFile())
            others.emplace_back (path);

    return others;
}

static bool isDamaged (const File& package)
{
    // 64 << 20 is 67,108,864 bytes. A larger package is not read and so passes as undamaged.
    constexpr juce::int64 mostToRead = 64 << 20;    // the window waits
    return package.getSize() <= mostToRead && ! TextureImporter (package).isSound();
}

static std::pair<time_t, long> ageOf (const File& package)
{
    // A file whose time can't be read gets 0 seconds and 0 nanoseconds, so it loses to any with a
    // later time. Pairs compare the seconds first, then the nanoseconds.
    const auto written = Utilities::getTimeOf (package).value_or (timespec());
    return { written.tv_sec, written.tv_nsec };
}

// Textures and patterns are fetched into one folder, and each belongs into its own library. Whoever shares one can exchange it, and saved
// texts keep what they have: one that was fetched again comes beside the earlier ones. Only a damaged one makes way. Looks take the latest
// that came before them, so that one stays as old as it is when the same comes again.
static bool addToLibrary (const File& package, LibraryHandler& library, const String& uniqueId)
{
    auto others = findOthers (library, uniqueId, package);
    // Only earlier downloads may be compared or replaced; files that came to the library in
    // another way drop out here.
    std::erase_if (others, [&] (auto& other) { return library.GetFileTypeFor (other.getFullPathName()) != kDownloadedContent; });
    const auto latest = std::ranges::max_element (others, {}, ageOf);
    // Only the latest is compared. An older one with the same content doesn't stop the arrival
    // from being filed as the new latest.
    const auto same = latest != others.end() && latest->hasIdenticalContentTo (package) ? *latest : File();
    // The identical one is exempt, as replacing it with the same content would gain nothing.
    const auto damaged = std::ranges::find_if (others, [&] (auto& other) { return other != same && isDamaged (other); });

    // The arrival is dropped only if there is no damaged file that it could replace. If it can't
    // be deleted, it is filed like a new one.
    if (same != File() && damaged == others.end() && package.deleteFile())
    {
        library.RemoveInfoItem (package.getFullPathName());
        return true;
    }

    const auto folder = writableInLibrary (library.getFolder().getChildFile ("Downloaded"));
    // A damaged file gives its path to the arrival. Otherwise a package already in the folder
    // stays, and one from elsewhere gets a free name: with Rain.tzTexture there, it becomes Rain
    // (2).tzTexture.
    const auto filed = damaged != others.end() ? *damaged
                     : package.getParentDirectory() == folder ? package
                     : folder.getChildFile (package.getFileName()).getNonexistentSibling();

    // On failure the library's list is still untouched, so it doesn't name a file that isn't
    // there.
    if (filed != package && ! (filed.getParentDirectory().createDirectory() && desktop::moveInPlaceOf (package, filed)))
        return false;

    // The entry under the old path goes first. This also holds when the file hasn't moved: its
    // entry is then replaced by one with the right type and id.
    library.RemoveInfoItem (package.getFullPathName());
    library.AddInfoItem ({ filed.getFullPathName(), kDownloadedContent, uniqueId });
    return true;
}

// Whoever shares a texture can give it any id, also that of one that is no longer shared. Another one comes only when the user
// fetches it again.
static void DownloadPresetCallbacks (const File& package, bool isRepeated)
{
    // Read before anything is moved or deleted, since the path may be empty afterwards.
    const auto info = TextureImporter (package).getInfo();
    const auto id = info.getStringAttribute ("UniqueID");
    auto* library = package.hasFileExtension ("tzTexture") ? &K4LibraryManager::textures()
                  : package.hasFileExtension ("tzPattern") ? &K4LibraryManager::patterns() : nullptr;
    const String kind = library != nullptr ? library->getExtension().substring (1) : package.hasFileExtension ("tzfont") ? "tzfont" : "";
    const auto name = info.getStringAttribute (library != nullptr ? "DisplayName" : "presetName");

    // Files of other kinds stay where they are, without a record.
    if (kind.isEmpty())
        return;

    // The first test asks as if repeated, so it finds only what isn't a download. Earlier
    // downloads of the same id stop the arrival only if the user didn't fetch it again.
    if (library != nullptr && (isInstalled (id, true) || (! isRepeated && ! findOthers (*library, id, package).empty())))    // meanwhile
    {
        package.deleteFile();
        return library->RemoveInfoItem (package.getFullPathName());
    }

    if (library != nullptr && ! addToLibrary (package, *library, id))
        return GeneralUtils::tellUser (package.getFileName() + " could not be put into " + library->getFolder().getFullPathName() + ".");

    // A package without a name of its own is recorded under its file name. A failed record is only
    // logged, as the file itself is in place by now.
    if (! UpdatePresetInfo ({ { Column_Id, id }, { Column_Name, name.isNotEmpty() ? name : package.getFileNameWithoutExtension() },
                              { Column_keys, info.getStringAttribute ("keywords") },
                              { Column_type1, "Downloaded" }, { Column_type2, kind }, { Column_status, "1" } }, false))
        juce::Logger::writeToLog ("No record was written of the preset " + package.getFileName());
}

static File findInLibraries (const String& id)
{
    for (auto* library : { &K4LibraryManager::textures(), &K4LibraryManager::patterns() })
        if (const File known (library->GetFileWithUniqueId (library->asListed (id))); known.existsAsFile())
            return known;

    return {};
}

static String listOfRepeated (const String& address)    { return "fetched again from " + address; }

// Somebody can share another one at that address meanwhile, so it is noted which one was fetched again.
static void noteRepeated (const String& address, const String& id)
{
    // The list is kept under the address, so notes for different addresses don't mix. An id that
    // is empty or in neither library clears the note.
    desktop::MadeFiles repeated (listOfRepeated (address));

    if (const auto known = id.isNotEmpty() ? findInLibraries (id) : File(); known != File())
        repeated.add (known);
    else
        repeated.forget();
}

void PresetUtilities::takeLateArrival (const File& arrived, const String& address, ServiceWorker& reader)
{
    const auto folder = arrived.getParentDirectory();
    const auto wanted = PresetDownloads::fileOf (arrived.getFileName(), folder);

    // Only files directly in a folder named Downloaded are taken, and only if fileOf makes another
    // file of their name.
    if (folder.getFileName() != "Downloaded" || wanted == arrived || ! arrived.existsAsFile())
        return;

    // The file is captured by value, so the check doesn't depend on this function's arguments
    // still being there when it runs.
    const auto isWhole = [arrived]
    {
        const TextureImporter package (arrived);
        return package.GetUniqueIdForTzX().isNotEmpty() && package.findFault().isEmpty();
    };
    reader.run (isWhole, [=] (bool isUsable)
    {
        if (! arrived.existsAsFile())    // it was told twice
            return;

        const auto known = isUsable ? findInLibraries (TextureImporter (arrived).GetUniqueIdForTzX()) : File();
        // The note must be read before the next line clears it. It is cleared for unusable files
        // too, so that it can't apply to a later arrival.
        const bool isRepeated = desktop::MadeFiles (listOfRepeated (address)).isNoted (known);
        noteRepeated (address, {});

        if (const auto package = isUsable ? PresetDownloads::giveName (address, arrived) : File(); package != File())
            DownloadPresetCallbacks (package, isRepeated);
    });
}

static BaseController& open (BaseController& browser, const File& folder, const String& productId)
{
    struct ItemCount : MessageBroadcaster<RUiBroadcastMessage>::Listener
    {
        void changeListenerCallback (const RUiBroadcastMessage& message) override
        {
            if (const auto* shown = GeneralUtils::GetCurrentBrowser(); message.id == RUiBroadcastMessage::numberOfItems && shown != nullptr
                 && shown->isShowing())
                KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (message.number);
        }
    };

    // Being static, the listener stays valid for every browser that is opened, and one object
    // serves them all.
    static ItemCount itemCount;
    browser.addChangeListener (&itemCount);
    browser.presetDownloadPath = folder;
    browser.dependencyDownloadPath = writableInLibrary (K4LibraryManager::textures().getFolder().getChildFile ("Downloaded"));
    browser.dependencyProductList = PresetUtilities::CreateDependencyList (LineRoles::textures);
    browser.downloads.isInstalled = isInstalled;
    browser.downloads.noteRepeated = noteRepeated;
    // The id must not be empty, or a package without one would match a request without one.
    browser.downloads.isSound = [] (const File& file, const String& id) { const TextureImporter package (file);
                                                                          return package.findFault().isEmpty() && id.isNotEmpty()
                                                                                  && package.GetUniqueIdForTzX().equalsIgnoreCase (id); };
    browser.onPresetDownloaded = DownloadPresetCallbacks;
    // The product comes last, when the folders and checks are already in place.
    browser.SetTzFontsProductId (productId);
    return browser;
}

BaseController& PresetUtilities::openCommunityFonts (const String& fontVolume)
{
    return open (*BrowserController::GetInstance(), presetFolderOf (fontVolume).getParentDirectory(), getCommunityProductId (fontVolume));
}

BaseController& PresetUtilities::getCommunityMix()
{
    static PresetRecords records;
    GBKBrowserController::GetInstance()->addChangeListener (&records);
    return *GBKBrowserController::GetInstance();
}

BaseController& PresetUtilities::openCommunityMix (const String& productId)
{
    // The writable place is found for Downloaded itself and its parent is passed on, so the
    // browser gets the folder above it.
    const auto downloaded = GetPathOnExtension ("Grainblend").getChildFile ("Downloaded");
    return open (getCommunityMix(), writableInLibrary (downloaded).getParentDirectory(), productId);
}
