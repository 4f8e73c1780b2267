// What the program must know of a product line before it asks the line's facade. Each line describes itself in its own folder, and
// what it doesn't say is as with a plain line:
//
//     static const ProductLine::Registration line { { .type = kLivewalls, .name = "Livewalls", .facadeName = "Livewalls", ... } };
//
// Shared code asks what a line does, never which line it is.
#pragma once

#include <kit/ProductTypes.h>
#include <widgetry/grid/ThumbnailView.h>
#include <widgetry/skin/SkinImage.h>

class CatalogRow;
class KvBatchItemDS;
class KvFacade;
class KvPathsManager;
class KvProductData;
class VolumeInstall;
struct CategoryInformation;
struct FolderToCopy;
struct InstallChoices;

// What the line's items are.
enum class ItemKind
{
    picture,          // movies and stills
    sound,
    song,             // of several tracks
    layeredPicture,
    project,          // for other applications
    bundle            // items of other lines, sold together
};

// How the browser shows the line's items.
enum class LineView
{
    chosen,                // as the user chose: in place at first
    thumbnailsAtFirst,     // as the user chose, thumbnails at first
    inPlace,
    list,
    thumbnails,
    asDownloads            // as the user chose for downloaded content
};

// Whether a preview that plays in its cell begins again.
enum class CellLoop { unlessSound, always, never };

inline constexpr int never = std::numeric_limits<int>::max();    // as the first volume or version for which something holds

struct WizardNames
{
    const char* item = nullptr;                    // entry in the menu of an item: a wizard, or an editor (KvFacade::openInEditor)
    const char* command = nullptr;                 // entry of the menu bar, and its number there
    int         commandNumber = 0;
    const char* submenu = nullptr;                 // that holds this entry
    const char* kindOfItem = nullptr;              // "a song": while none is selected, the entry asks for one
    const char* download = nullptr;                // entry in the menu of a download; null: after the product's name
    bool (*isFor) (const KvProductData&) = nullptr;    // null: for each item
};

struct BrowseTraits
{
    const char*  holds = "";                       // what its items are, for those who don't know the line's name
    const char*  section = nullptr;                // of the tree; null: browser/tree/ProductTabs has the line's place
    int          cellWidth = 0, cellHeight = 0;    // of the thumbnail grid; width 0: the line's own rule
    const char*  dragImage = nullptr;              // "Folder/" in front: not the facade's folder
    const char*  treeLogo = nullptr;
    LineView     view = LineView::chosen;
    bool         libraryBrowser = false;           // the browser of filters and pages shows the items
    WizardNames  wizard {};
    bool         showsSearchResults = false;       // on its own page; other lines' are shown as one of the user's lists
    std::unique_ptr<juce::OwnedArray<KvBatchItemDS>> (*search) (const juce::String& text) = nullptr;    // null: by the catalog's keywords
    std::optional<ThumbnailView> thumbnails {};    // of the library browser, until the user changes them
    std::vector<const char*> columns {};           // that its list shows at first
    bool         notSearched = false;
    bool         shownByArrowKey = false;          // on the page of the selected item, not only by a click
    bool         neverPlays = false;               // a click only makes the item the current one
    bool         keepsPage = false;                // when another volume is chosen
    bool         lampTellsOfSource = false;        // and not of the preview
    bool         plainFolders = false;             // volumes open like folders, with a single click
    const char*  soundCategory = nullptr;          // whose items are always listed
    bool (*canBeAdded) (const KvProductData&) = nullptr;    // to the batch list, as the browser stands; null: each item
};

struct PreviewTraits
{
    juce::String KvPathsManager::* link = nullptr; // of the folder with the previews on the web
    bool         ownAddress = false;               // KvFacade::previewAddress tells it without a link
    std::vector<int> notOnWeb {};                  // volumes whose previews are only on disc
    bool         sound = false;                    // the player's volume control works
    bool         startsEmpty = false;              // the first frame of its clips shows little or nothing, so their middle stands for them
    CellLoop     cellLoop = CellLoop::unlessSound;
    bool         soundNeedsMovie = false;          // attached sounds can be heard only beside an installed preview
    bool         twoMovies = false;                // one of them the matte

    bool isOnWeb (int volume) const
    {
        return (link != nullptr || ownAddress) && std::find (notOnWeb.begin(), notOnWeb.end(), volume) == notOnWeb.end();
    }
};

// How the line's catalog documents and rows differ from those of all others.
struct CatalogTraits
{
    enum class Form { usual, fonts, sets, packages };

    Form         form = Form::usual;
    int          formFrom = 0;                     // the first volume that has it
    bool         refersToItems = false;            // names of sounds, wipes and documents become the numbers of their items
    const char*  refersOnlyIn = nullptr;           // volumes of that type; null: in all
    bool         keepsSourceSize = false;          // in a column of its own too
    bool         namesAuthors = false;             // who can be searched for like keywords
    bool         foldersShareIndex = false;        // a folder has the thumbnail of its first item
    bool         matchesAnimations = false;        // its sounds were made for animations, which documents name
    const char  *soundKey = nullptr, *palOffsetKey = nullptr;    // of a sound that another volume attaches
    std::array<const char*, 3> laterKeys {};       // that older documents lack
    int          trackRecordsSince = never;        // version of the volumes whose songs describe each track
    bool         filterTree = false;               // documents bring one for their items
    bool         foldersAreFilters = false;        // an item's first filters are the path to its folder
    bool         hasStills = false;                // among its movies
    bool         numbersDiscs = false;             // ids of preview discs tell their numbers, across volumes
    int          previewTypeOfHits = 0;            // until their details come; else no tab of the library would show them
    bool (*isListed) (const CategoryInformation&, const CatalogRow&) = nullptr;    // null: each item is
    std::unique_ptr<juce::OwnedArray<KvBatchItemDS>> (*listVolume) (const juce::String& volume, const juce::String& version,
                                                                   const std::vector<int>& filters) = nullptr;    // null: as each volume
};

struct InstallTraits
{
    int          wizardFrom = 0;                   // the first volume whose install asks what the user wants; 0: only collections do
    bool         progressPage = false;             // progress is shown on a page like the wizard's, also where nothing is asked
    bool         posterFillsPage = false;          // there, whatever its size
    InstallChoices (*choices)() = nullptr;         // null: those of a plain line
    bool         fixedPlace = false;               // the user doesn't choose where previews go
    bool         ownedWithPreviews = false;        // who says that he owns a volume can't have its previews from the web
    bool         growsByPacks = false;             // a downloaded volume
    bool         manyDiscs = false;                // so many that an install can be paused
    std::optional<SkinImage> banner {};            // beside the wizard's pages, for volumes without an own one
    const char*  volumeWord = "Volume";
    bool         sizeOfTracks = false;             // a disc tells the size of its previews by their tracks
    bool         toApplication = false;            // projects can go to the folder in which their application looks
    bool         movieHeaders = false;             // that come beside the package

    // On the install's thread
    std::vector<FolderToCopy> (*findExtras) (const VolumeInstall&) = nullptr;    // that a volume brings besides its previews
    void (*afterCopying) (const VolumeInstall&) = nullptr;

    bool (*isWhole) (const juce::String& volume) = nullptr;                      // an installed volume; null: always
    juce::File (*extrasOf) (const juce::String& volume) = nullptr;               // what goes with it when it is given up; File(): nothing
    std::optional<int> (*findPreviewsType) (const juce::File& folder, const juce::String& volume) = nullptr;    // of previews found again
};

// Which folders of a volume's disc are installed. What isn't on the disc is passed over.
struct StoreTraits
{
    struct Folder
    {
        const char* onDisc = nullptr;
        const char* installed = "";                // below the volume's folder; empty: that folder itself
        int from = 0;                              // the InstallationType that brings it
    };

    const char*  previews = nullptr;               // on the disc and installed; null: as the catalog says
    std::array<Folder, 3> others {};               // also copied
    const char*  layerPreviews = nullptr;          // folder of the catalog that holds them for all volumes of the line
    bool         hasPictures = false;              // the line's fixed pictures come with the previews
    juce::String (*nameInPictures) (const juce::String& volume, int number) = nullptr;    // of a volume whose songs have some; null: none
    int          layeredSince = never;             // version of the volumes whose songs have previews by track
    bool         hasMergedPreviews = false;        // too
    bool         inCollections = false;            // a disc of several volumes has a folder "Previews" for each
    juce::File (*ownFolder) (const juce::String& volume) = nullptr;     // of previews that don't lie in the catalog
    juce::File (*partFolder) (const juce::String& volume) = nullptr;    // of further preview discs; null: as the disc says
    bool         partsInOneFolder = false;         // that of the volume
    bool         hasProjects = false;              // among its previews

    // Others have discs of their own for them.
    bool bringsMediumQuality() const
    {
        return std::any_of (others.begin(), others.end(), [] (auto& folder) { return folder.from != 0; });
    }

    bool hasLayers (const juce::String& version) const    { return version.getIntValue() >= layeredSince; }
};

struct SettingsTraits
{
    const char  *settings = "Canvas", *layers = "Layer", *counting = "Tickfall Options";    // headings on the settings card
    int          effects = 0;                      // more of AddEffectMenu's choice
    bool         editsItem = false;                // the user can change the item itself, not only its copy in the batch list
    bool         playerFirst = false;
    bool         soundsInSomeVolumes = false;      // others attach sounds to every item
    bool         withoutQuickTime = false;
    bool         hasDocuments = false;             // that a quick export can write beside the picture
    const char*  sharedWith = nullptr;             // lines with the same word here take each other's settings
    bool         byCategory = false;               // categories have no settings in common
    bool         defaultsNameCategory = false;
};

struct ProductLine
{
    ProductTypes   type = kNoProductType;
    const char*    name = nullptr;                 // as the user sees it; null: kit/ProductTypes knows it
    const char*    facadeName = "";                // also the line's folder in a skin
    std::unique_ptr<KvFacade> (*create) (const ProductLine&) = nullptr;
    ItemKind       kind = ItemKind::picture;
    BrowseTraits   browse {};
    PreviewTraits  preview {};
    CatalogTraits  catalog {};
    InstallTraits  install {};
    StoreTraits    store {};
    SettingsTraits settings {};
    const char*    logWord = nullptr;              // for the line in the log of a render; null: its name
    const char*    logWordOfFailures = nullptr;    // null: the same

    bool isSound() const    { return kind == ItemKind::sound || kind == ItemKind::song; }    // there is nothing to see

    static const ProductLine& of (ProductTypes);   // any thread. A plain line for a number without a row
    static const ProductLine& named (const juce::String& displayName);
    static std::vector<ProductLine> all();         // that are part of the program, by number

    struct Registration
    {
        explicit Registration (const ProductLine&);
    };

private:
    friend class KvFacadeFactory;
    static std::map<ProductTypes, ProductLine>& inUse();    // which have facades
};

inline ItemKind kindOf (ProductTypes type)    { return ProductLine::of (type).kind; }
