/*
 * Answers what the browser, the batch list and the preferences ask of a product line, from the
 * values in its row and the classes that the derived facade binds. Items of a volume come from the
 * database or the library browser and, except those of TzD volumes, pass through
 * UpdatePreviewInstallPathOnVolume, which gives them their preview paths. Items of a stored list
 * are rebuilt from a stream whose blocks must be read in one fixed order. Lines with several
 * canvases keep additional defaults, which are made from the row, then read from XML, and handed
 * to or taken from items by variant.
 */
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/products/kit/DefaultPairs.h>
#include <korvane3/products/kit/FolderCell.h>
#include <korvane3/products/kit/LineSettings.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/desktop/Answers.h>
#include <widgetry/grid/CellGrid.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

//---- Browser

void LineFacade::setCellSettings (ListSettings& grid)
{
    // The width alone decides: at zero the grid keeps both of its own sizes, so a row that sets a
    // width must set a height too.
    if (line.browse.cellWidth > 0)
    {
        grid.cellWidth = line.browse.cellWidth;
        grid.cellHeight = line.browse.cellHeight;
    }
}

void LineFacade::addTreeItems (KvProductTreeItem& row)
{
    VolumeRow::addRows (row, getProductType(), getRowsBelowVolumes(), getVolumeStyle());
}

// A name may bring the folder of another line.
static juce::Image pictureOf (const char* name, const String& folder)
{
    if (name == nullptr)
        return {};

    const String path (name);
    // "other/logo" gives "logo.png" in the folder "other", while a plain "logo" gives "logo.png"
    // in the folder passed in. The split is at the last slash, so "a/b/logo" looks in "a/b".
    return skinImage (path.fromLastOccurrenceOf ("/", false, false) + ".png",
                      path.contains ("/") ? path.upToLastOccurrenceOf ("/", false, false) : folder);
}

juce::Image LineFacade::loadProductItemImages (const ProductTabInfo&)    { return pictureOf (line.browse.treeLogo, getFacadeName()); }
juce::Image LineFacade::getBrowserDragImage()                             { return pictureOf (line.browse.dragImage, getFacadeName()); }

std::unique_ptr<KvBatchItems> LineFacade::getPlayItemList()
{
    const auto& model = *KvDataModel::getInstance();
    const auto volume = model.getActiveVolume(), version = model.getActiveVolumeVersion();

    if (volume.isEmpty() || version.isEmpty())
        return {};

    // A chosen folder narrows the list only in lines that show folders. This path doesn't go
    // through getItemsOfVolume, so it sets the preview paths itself, and getSelection isn't asked.
    if (const auto folder = model.getActiveFolderItem(); folder.isNotEmpty() && hasFolders())
    {
        auto items = KorvaneDB::getContentsOnFolderSet (getProductType(), volume, version, model.getActiveCategory(), folder);
        UpdatePreviewInstallPathOnVolume (volume, version, *items);
        return items;
    }

    return getItemsOfVolume (volume, version);
}

std::unique_ptr<KvBatchItems> LineFacade::getItemsOfVolume (const String& volume, const String& version)
{
    if (! line.browse.libraryBrowser && KorvaneDB::IsTzDVolume (volume, version))    // the tables of discs may still have what it replaced
        return KorvaneDB::GetTzDContentsOnVolume (KorvaneDB::contentTypes, {}, volume, version);

    const auto selection = getSelection();

    // No selection means that the line lists nothing now, and the result is null. A Selection made
    // with its defaults, as the base class returns, lists all.
    if (! selection)
        return {};

    // With the library browser the controller makes the list, and neither the volume nor the
    // content of the selection goes into it. They still matter here: a missing selection has
    // already stopped above, and the volume is used for the previews below.
    auto items = line.browse.libraryBrowser ? K4BrowserController::GetInstance()->listItems (getProductType())
                                            : KorvaneDB::getContents (getProductType(), volume, version, *selection);

    if (items != nullptr)
        UpdatePreviewInstallPathOnVolume (volume, version, *items);

    return items;
}

// Acts only while a search is on: it ends the search and makes the volume and version of the hit
// the chosen ones. False means that nothing was changed.
bool LineFacade::showVolumeOfHit (const KvProductData& folder)
{
    auto& state = *KvStateManager::getInstance();

    if (! state.isSearchOn())
        return false;

    state.setSearchOn (false);
    KvDataModel::getInstance()->choose (getProductType(), { .volume = folder.volumeName, .version = folder.volumeVersion });
    return true;
}

//---- Folders of items, on the disc as in the browser

bool LineFacade::hasFolders() const
{
    const auto rows = getRowsBelowVolumes();
    return rows == RowsBelowVolume::folders || rows == RowsBelowVolume::foldersInCategories;
}

std::vector<folderDataJuceStr> LineFacade::getFolderSetList (bool)
{
    const auto& model = *KvDataModel::getInstance();
    return hasFolders() ? KorvaneDB::getFolderSet (model.getActiveVolume(), model.getActiveVolumeVersion(), model.getActiveCategory())
                        : std::vector<folderDataJuceStr>();
}

std::unique_ptr<juce::Component> LineFacade::newFolderCell (const folderDataJuceStr& folder)
{
    if (! hasFolders())
        return {};

    const auto& model = *KvDataModel::getInstance();
    const auto pack = NumberedPictures::find (ProductNames::getProductNameOnProductType (getProductType()), model.getActiveVolume(),
                                              KorvaneDB::getVolNumberOnVolume (model.getActiveVolume()),
                                              Utilities::asFileName (getPackOfFolders() + ".tpk"));
    // Folders count from one and their pictures from zero: folder 1 takes picture 0 of the pack.
    return std::make_unique<FolderSetCell> (newRecord(), folder, ThumbnailPlace { pack, folder.number - 1 });
}

void LineFacade::openFolder (const folderDataJuceStr& folder)    { VolumeRow::chooseFolder (folder.name); }

// Content that was downloaded lies beside its package, or in a folder of the catalog.
static void findPreviews (const String& volume, const String& version, const KvProductData& item, String& folder, PlayOption& option)
{
    // The general answer comes first and is then replaced for two kinds of item. One from a
    // package has its previews in a folder named as the package without its ending, so "/a/Pack.x"
    // leads to "/a/Pack". This is tested before the volume, so a package wins over the catalog
    // folder.
    MyProductsDB::findPreviews (volume, version, folder, option);

    if (item.isFromContainer())
    {
        folder = KorvaneDB::findPackage (item.qffFileName).withFileExtension ({}).getFullPathName();
        option = kPreviewsInstalled;
    }
    else if (KorvaneDB::IsTzDVolume (volume, version))
    {
        folder = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (volume).getFullPathName();
        option = kPreviewsInstalled;
    }
}

bool LineFacade::hasPreviewsHere (const KvBatchItemDS& item)
{
    String folder;
    // Starts as "on the web", so a record that leaves the option alone counts as having no
    // previews here. The item must have a record.
    auto option = kPreviewsOnWeb;
    item.productData->getPreviewsInstallPath (folder, option);
    return option == kPreviewsInstalled || option == kPreviewsOnDisc;
}

PreviewFiles LineFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto* clip = dynamic_cast<const KvVideoProductData*> (item.productData.get());
    auto files = KvFacade::previewFiles (item, folder);

    // An empty or relative folder names no place on this machine, so the base's answer stands.
    if (clip == nullptr || ! File::isAbsolutePath (folder))
        return files;

    // To take a path apart is slow, and a volume may have 50,000 items: two paths that read alike are the same.
    const File place (folder);

    // The record's own place wins only if it is more than the usual name in the folder. With the
    // folder "/p" and the name "a.mov", "/p/a.mov" keeps the base's answer and "/p/sub/a.mov"
    // replaces it. The texts are compared first, so the child path is built only when they differ.
    if (const auto own = clip->getPreviewIn (place);
        own.getFullPathName() != files.movieFile && own != place.getChildFile (clip->getPreviewFileName()))
        files.movieFile = own.getFullPathName();

    return files;
}

void LineFacade::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    const auto isItem = [] (const KvBatchItemDS* item) { return item->productData != nullptr && ! ParentEntry::is (*item->productData); };
    const auto first = std::find_if (items.begin(), items.end(), isItem);

    // Entries without a record and parent entries can't tell where previews are. A list of nothing
    // else returns here, with neither paths nor keywords set.
    if (first == items.end())
        return;

    struct Place { String folder; PlayOption option = kPreviewsOnWeb; bool answers = true; };
    std::map<String, Place> places;    // by package; the catalog's items have none
    const auto suffix = (*first)->productData->getPreviewSuffix();

    for (auto* item : items)
        if (item->productData != nullptr)
        {
            // A volume of sounds may have items of the catalog beside those of packages.
            const auto& deciding = ProductLine::of (getProductType()).isSound() ? *item->productData : *(*first)->productData;
            // The search for a folder runs once for each key, not once for each item. In a line of
            // sounds each package has its key and the catalog's items share the empty one. In
            // other lines the first real item decides for all, so the map gets a single entry.
            const auto [place, isNew] = places.try_emplace (deciding.isFromContainer() ? deciding.qffFileName : String());
            auto& [folder, option, answers] = place->second;

            if (isNew)
            {
                findPreviews (volume, version, deciding, folder, option);
                // Asked once for each place, and only of absolute paths; an empty or relative
                // folder counts as answering.
                answers = ! File::isAbsolutePath (folder) || desktop::answers (File (folder));
            }

            item->productData->option = option;

            // Set before previewFiles is called below, because the name of a preview may be built
            // from the suffix. Items from packages keep their own.
            if (! item->productData->isFromContainer())
                item->productData->previewSuffix = suffix;

            // If the place doesn't answer, the base's version is called by its full name, which
            // passes over the record's own place. Despite its name, catalogFolder receives the
            // path of the movie file. Without a folder it stays as it was.
            if (folder.isNotEmpty())
                item->productData->catalogFolder = (answers ? previewFiles (*item, folder) : KvFacade::previewFiles (*item, folder)).movieFile;
        }

    KorvaneDB::setKeywords (items, volume, version);
}

//---- Items

std::unique_ptr<KvOutputSettings> LineFacade::getOutputSettingsForBatch (const KvProductData& data)
{
    auto settings = newOutputSettings();
    settings->saveName = nameOfOutput (data);
    return settings;
}

void LineFacade::getItemSettingsForBatch (const KvProductData& data, KvItemSettings& settings)
{
    settings.applySettingsFromProductData (data);
}

// Lists have whole numbers only. Those that remain of the rates of film and television belong to no clip.
static void restoreFrameRate (KvProductData& item)
{
    // A stored 23 becomes 23.976, 29 becomes 29.97 and 59 becomes 59.94. Rates such as 24, 25 or
    // 30 match none of these and stay.
    if (auto* clip = dynamic_cast<KvVideoProductData*> (&item))
        for (const double rate : { 23.976, 29.97, 59.94 })
            if (clip->originalFps == std::floor (rate))
                clip->originalFps = rate;
}

std::unique_ptr<KvBatchItemDS> LineFacade::getBatchFromFile (juce::InputStream& in, ProductTypes type)
{
    auto item = std::make_unique<KvBatchItemDS>();
    item->itemSettings = newSettings();
    String message;

    // Tested before anything is read, so the stream hasn't moved when null is returned.
    if (item->itemSettings == nullptr)    // nothing of this line is rendered
        return {};

    // A block that can't be read leaves its defaults. The last one tells whether the reader still stands where it should.
    item->productData = newRecord();
    item->productData->productType = getProductType();
    bool isWhole = readStoredRecord (*item->productData, in, type);
    restoreFrameRate (*item->productData);

    // The pictures stand in the stream only if the record says so. The record must therefore be
    // read first, and pictures that are there must be read, or the settings would begin at the
    // wrong place.
    if (item->productData->hasStoredPicture())
    {
        item->setBatchImages (getBatchImages());
        item->getBatchImages()->readBatchImagesFromFile (in);
    }

    // The call stands to the left of && so that the settings are read even after a damaged record;
    // otherwise the output settings would be read from the wrong place.
    isWhole = item->itemSettings->readSettingsFromFile (in, message, true, item->productData->itemProductType) && isWhole;
    item->outputSettings = newOutputSettings();

    // Output settings that fail drop the item in every line. Damage in the earlier blocks drops it
    // only where dropsDamagedItems says so.
    if (! item->outputSettings->readOutputSettingsFromFile (in, true, type) || (! isWhole && dropsDamagedItems()))
        return {};

    item->itemSettings->wasReadFromList (*item->productData);
    return item;
}

int LineFacade::prepareThumbnail (const KvBatchItemDS& item, Composition&)
{
    // The cast isn't checked: a line whose settings don't derive from KvVideoItemSettings must
    // override this method.
    return static_cast<const KvVideoItemSettings&> (*item.itemSettings).getFrameAtRest (*item.productData);
}

//---- The user's defaults

std::unique_ptr<KvItemSettings> LineFacade::getDefaultItemSettingsForUserPrefs()
{
    auto settings = newSettings();
    settings->applyDefaultSettings (getProductType());
    return settings;
}

std::unique_ptr<KvOutputSettings> LineFacade::getDefaultOutputSettingsForUserPrefs()
{
    auto settings = newOutputSettings();
    settings->applyDefaultOutputSettings();
    return settings;
}

static juce::String variantOf (const KvBatchItemDS& item)
{
    // The variant is the key to the sets in DefaultPairs. Records that aren't of video give an
    // empty one.
    const auto* record = dynamic_cast<const KvVideoProductData*> (item.productData.get());
    return record != nullptr ? record->getVariant() : String();
}

static void writeStills (KvOutputSettings& output)
{
    // A line with still canvases must have KvVideoOutputSettings, since this cast to a reference
    // throws std::bad_cast for others.
    auto& video = dynamic_cast<KvVideoOutputSettings&> (output);
    video.setFormat (kFormatPng);
    video.engineSettings->_fieldOption = NoField;
}

// A line with several canvases keeps a set of defaults for each.
std::unique_ptr<AdditionalSettings> LineFacade::getDefaultAdditionalSettingsForUserPrefs()
{
    const auto defaults = getDefaultItemSettingsForUserPrefs();
    const auto* settings = dynamic_cast<const LineSettings*> (defaults.get());

    // With fewer than two canvases the ordinary defaults are enough, and null tells that there are
    // no additional ones.
    if (settings == nullptr || settings->row.canvases.size() < 2)
        return {};

    auto pairs = std::make_unique<DefaultPairs>();

    for (const auto& canvas : settings->row.canvases)
    {
        // Without a variant there is no key under which a set could be found again.
        if (canvas.variant == nullptr)
            continue;

        // Made anew for each canvas, because the pairs take over both objects and applyCanvas
        // changes the set.
        auto set = getDefaultItemSettingsForUserPrefs();
        auto output = getDefaultOutputSettingsForUserPrefs();
        dynamic_cast<LineSettings&> (*set).applyCanvas (canvas);

        if (canvas.isStill)
            writeStills (*output);

        pairs->add (canvas.variant, std::move (set), std::move (output), canvas.element);
    }

    return pairs;
}

std::unique_ptr<AdditionalSettings> LineFacade::getAdditionalSettingForUserPrefs (const juce::XmlElement& defaultSettings)
{
    auto settings = getDefaultAdditionalSettingsForUserPrefs();

    // The sets already hold the line's defaults when the stored values are read into them. A line
    // without additional defaults returns null and leaves the XML unread.
    if (auto* pairs = dynamic_cast<DefaultPairs*> (settings.get()))
        pairs->readFrom (defaultSettings);

    return settings;
}

bool LineFacade::writeAdditionalSettingsForUserPref (juce::XmlElement& element, const AdditionalSettings& settings)
{
    const auto* pairs = dynamic_cast<const DefaultPairs*> (&settings);

    if (pairs != nullptr)
        pairs->writeTo (element);

    // False means that the settings were of another class and nothing was written.
    return pairs != nullptr;
}

void LineFacade::prepareDefaultSettingsForUse (ItemProductSettings& defaults, const KvBatchItemDS& item)
{
    // Hands the set of the item's variant to the defaults before they are used;
    // updateAdditionalDefaultSettings goes the other way, from the item into the pairs. Without
    // pairs both do nothing.
    if (auto* pairs = dynamic_cast<DefaultPairs*> (defaults.additionalSettings.get()))
        pairs->giveTo (defaults, variantOf (item));
}

void LineFacade::updateAdditionalDefaultSettings (ItemProductSettings& defaults, KvBatchItemDS& item)
{
    if (auto* pairs = dynamic_cast<DefaultPairs*> (defaults.additionalSettings.get()))
        pairs->takeFrom (item, variantOf (item));
}
