#include <korvane3/products/elements/CutbenchPro.h>
#include <korvane3/browser/ItemLamp.h>
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <korvane3/browser/tree/KvProductTreeItem.h>
#include <korvane3/catalog/install/InstalledContent.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/MyProductsDB.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ShownItems.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/elements/Cutbench.h>
#include <korvane3/products/kit/BundleItems.h>
#include <korvane3/products/kit/FolderCell.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/loops/Kinetiles.h>
#include <korvane3/products/music/Noisewell.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/web/KvPathsManager.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>
#include <widgetry/grid/CellGrid.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

static const ProductLine::Registration cutbenchPro
{ {
    .type = kCutbenchPro, .facadeName = "Cutbench Pro", .create = newFacade<KvCbkProFacade>, .kind = ItemKind::bundle,
    .browse = { .dragImage = "cbk_icon_verysml_star", .treeLogo = "CBK_ToolBox" },
    .preview = { .ownAddress = true, .sound = true, .startsEmpty = true },
    .catalog = { .soundKey = "audio_file1", .hasStills = true },
    .store = { .layerPreviews = "CBKProLayerPreviews" }
} };

static const ProductLine::Registration moodbench
{ {
    .type = kMoodbench, .facadeName = "Moodbench", .create = newFacade<KvCbkProFacade>, .kind = ItemKind::bundle,
    .browse = { .dragImage = "cbk_icon_verysml_star", .treeLogo = "CBK_theme" },
    .preview = { .ownAddress = true, .sound = true, .startsEmpty = true },
    .catalog = { .refersToItems = true, .soundKey = "audio_file1", .hasStills = true },
    .store = { .layerPreviews = "CBKThemeLayerPreviews" }
} };

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }

//---- Record

static constexpr int doubleAlpha = -1;    // in place of the frame in which a transition covers the screen

ProductTypes KvCbkProProductData::getContentLine() const
{
    static constexpr std::pair<const char*,
        ProductTypes> codes[] { { "Cbk", kCutbench }, { "Ktl", kKinetiles }, { "Slidewisps", kSlidewisps },
                                { "Quillora", kQuillora }, { "Nwx", kNoisewell } };

    for (const auto& [code, line] : codes)
        if (contentCategory.equalsIgnoreCase (code))
            return line;

    return kNoProductType;
}

// The sounds of some content can be heard only beside a preview that is here.
std::vector<KvProductData::Switch> KvCbkProProductData::getSwitches (const String& column) const
{
    auto switches = RecordWithSounds::getSwitches (column);

    if (switches.empty() || ! ProductLine::of (getContentLine()).preview.soundNeedsMovie)
        return switches;

    const auto lamp = ItemLamp::of (*this, ItemLamp::inList);

    for (auto& shown : switches)
        shown.isDimmed = shown.isDimmed || (lamp != eActive && lamp != eAmber);

    return switches;
}

void KvCbkProProductData::setItemType (const String&)
{
    if (fullScreenFrame == doubleAlpha)
    {
        itemType = "Double Alpha Wipe";
        alphaType = 2;
    }
}

void KvCbkProProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordWithSounds::fillFromCatalog (category, row);
    contentCategory = row.text ("contentCategory");
    subcontentCategory = row.text ("subcontentCategory");
    matteName = row.text ("matteName");
    suffix = row.text ("preview_suffix");
    resDpi = row.integer ("res_dpi");
    fullScreenFrame = row.integer ("full_screen_frame");
    setItemType ({});
}

void KvCbkProProductData::writeProductDataToFile (juce::OutputStream& out) const    { LineRecordOf::writeProductDataToFile (out); }

// A disc may be sold under both names.
String KvCbkProProductData::getDiscIDWithProductName() const
{
    const auto second = KorvaneDB::GetMultiProductLineVolume (discId);
    return second ? volumeName + " or Moodbench " + second->volumeDisplayName + " " + getDiscIDInDisplayFormat()
                  : RecordWithSounds::getDiscIDWithProductName();
}

String KvCbkProProductData::getPreviewFileName() const
{
    return isStill() ? RecordWithSounds::getPreviewFileName() : getItemID() + (suffix.isNotEmpty() ? suffix : String (".mov"));
}

// Transitions may have previews that show them between two clips.
File KvCbkProProductData::getPreviewIn (const File& folder) const
{
    if (getContentLine() == kSlidewisps)
        if (const auto own = folder.getParentDirectory().getSiblingFile ("Browser").getChildFile (getPreviewFileName()); own.existsAsFile())
            return own;

    return RecordWithSounds::getPreviewIn (folder);
}

String KvCbkProProductData::getPreviewsPathInDisc() const
{
    return File::addTrailingSeparator (previewPathOnDisc) + categoryId + "/32bit_Previews/" + getPreviewFileName();
}

//---- Settings of items that old lists hold

static const SettingsRow defaults { .canvases = { { 720, 486, 29.97, 0.9, "720 X 486 NTSC (29.97)(0.9)" } }, .zoom = 50,
                                    .scaleType = kActualSize,
                                    .shrinksPal = true, .takesRate = false };
static const SettingsLayout settingsLayout { .tagNumber = kCutbench, .accepted = { kCutbenchPro, kMoodbench }, .version = 3 };
static constexpr OutputLayout outputLayout {};

KvCbkProSettings::KvCbkProSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvCbkProItemOutputSettings::KvCbkProItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

template <typename Settings, typename Archive>
static void misc (Settings& settings, Archive& archive)
{
    MiscBlock::timing (settings, archive);
    archive.aboveLayout (1, [&] { archive (settings.videoPreset); });

    if (archive.isList)
        archive.above (11, [&] { archive (settings.globalVideoSettings); });
    else
        archive.aboveLayout (2, [&] { archive (settings.globalVideoSettings); });
}

void KvCbkProSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }
void KvCbkProSettings::readMisc (SettingsReader& read)            { misc (*this, read); }

std::unique_ptr<KvItemSettings> KvCbkProSettings::createCopyForCBK (ProductTypes line) const
{
    return line == kSlidewisps ? KvSlidewispsSettings::makeFrom (*this) : nullptr;
}

std::unique_ptr<KvOutputSettings> KvCbkProItemOutputSettings::createCopyForCBK (ProductTypes line) const
{
    return line == kSlidewisps ? KvSlidewispsItemOutputSettings::makeFrom (*this) : nullptr;
}

bool KvCbkProRenderer::renderItem (KvBatchItemDS&)
{
    if (auto* window = std::exchange (progressWindow, nullptr))
        window->continueRenderingProcess (true, {});

    return false;
}

//---- Pictures

juce::Image KvCbkProBatchImages::findImage (const KvProductData& data) const
{
    const auto* item = dynamic_cast<const KvVideoProductData*> (&data);
    const auto pack = File (Utilities::getProductSpecificFolder())
                          .getChildFile ("Cutbench")
                          .getChildFile (String (KorvaneDB::getVolNumberOnVolume (data.volumeName)) + ".tpk");
    return item != nullptr ? ThumbnailPack (pack).getImage (item->contentIndex - 1) : juce::Image();
}

std::vector<LineCell::Mark> KvCbkProThumbnailCell::getMarks() const
{
    const auto* element = dynamic_cast<const KvCbkProProductData*> (getRecord());
    std::vector<Mark> marks;

    if (element != nullptr && element->getContentLine() == kSlidewisps)
        marks.push_back (element->fullScreenFrame == doubleAlpha ? Mark { "alpha_double_icon.png"_skin, "Double Alpha Wipe", {} }
                                                                 : Mark { "alpha_single_icon.png"_skin, "Full Screen Wipe", {} });

    addSwitches (marks, "Noisewell", marks.empty());
    return marks;
}

//---- Tree

enum Group : int { onMasterDiscs = 1, singles = 2, themes = 4 };

void KvCbkProFacade::addTreeItems (KvProductTreeItem& row)
{
    const auto tab = row.getTabInfo() != nullptr ? row.getTabInfo()->displayName : String();
    VolumeStyle style;
    style.group = getProductType() == kMoodbench ? themes : tab == "Cutbench" ? VolumeStyle::masterDiscs : tab == "Cutbench Pro - Singles"
                      ? singles : onMasterDiscs;
    style.belowMasterDiscs = style.group == onMasterDiscs;
    style.category = style.group == VolumeStyle::masterDiscs ? "HD" : nullptr;
    style.iconLeft = { 71 };
    style.nameLeft = style.group == VolumeStyle::masterDiscs ? 22 : 31;
    style.rowHeight = getProductType() == kMoodbench ? 17 : 19;
    style.categoriesAreFolders = true;

    // Which way the page shows what is in a category, it says itself. With the keyboard one kind of content is looked through in all of
    // them.
    style.event = [this]
    {
        getBrowserUI();
        const auto category = model().getActiveCategory(), kind = model().getSubContentCategoryName();
        const bool isGathered = state().getCategorizeContentOptionForCbkPro()
                             && (category.equalsIgnoreCase ("HD") || category.equalsIgnoreCase ("SD"));

        if (isGathered && kind.isNotEmpty() && ! KvMyTreeViewItem::selectingByMouse)
            return listContent (kind);

        model().setSubContentCategoryName ({});
        return isGathered ? Event::folderChosen : Event::categoryChosen;
    };

    const auto below = style.group == VolumeStyle::masterDiscs ? RowsBelowVolume::none : RowsBelowVolume::categories;
    VolumeRow::addRows (row, getProductType(), below, style);
}

//---- What is listed

void KvCbkProFacade::setCellSettings (ListSettings& grid)
{
    const auto* items = model().getPlayItemsList();

    if (constexpr int folders = 2; items == nullptr || items->isEmpty() || state().GetBrowserViewItem() == folders)
        return;

    grid.cellWidth = model().getActiveCategory() == "SD" ? 164 : 217;
    grid.cellHeight = 144;
}

// One that is sold under both names is catalogued under the other.
std::unique_ptr<KvBatchItems> KvCbkProFacade::listVolume (const String& volume, const String& version, const juce::StringArray& categories)
{
    const auto line = ProductNames::getProductTypeOnProductName (KorvaneDB::getProdDetailOnVolume (volume, version).category);
    auto items = std::make_unique<KvBatchItems>();

    for (const auto& category : categories)
    {
        auto listed = KorvaneDB::getContents (line, volume, version, { category });

        for (auto*& item : *listed)
            items->add (std::exchange (item, nullptr));
    }

    UpdatePreviewInstallPathOnVolume (volume, version, *items);
    return items;
}

// Each category has a folder of its own for its previews.
void KvCbkProFacade::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    LineFacadeOf::UpdatePreviewInstallPathOnVolume (volume, version, items);
    std::map<String, std::pair<String, PlayOption>> places;

    for (auto* item : items)
        if (item->productData != nullptr && ! item->productData->isFromContainer())
        {
            const auto [place, isNew] = places.try_emplace (item->productData->getCategoryID(), String(), kPreviewsOnWeb);
            auto& [folder, option] = place->second;

            if (isNew)
                item->productData->getPreviewsInstallPath (folder, option);

            Utilities::doesContentsExists (*item, folder, option);
        }
}

std::unique_ptr<KvBatchItems> KvCbkProFacade::getPlayItemList()
{
    const auto volume = model().getActiveVolume(), version = model().getActiveVolumeVersion(), category = model().getActiveCategory();
    model().setActualProductType (getProductType());

    if (volume.isEmpty() || version.isEmpty() || (category.isEmpty() && ! KvCbkProBrowserUI::isOnMasterDisc()))
        return {};

    auto items = listVolume (volume, version, category.isNotEmpty() ? juce::StringArray (category) : juce::StringArray ("HD", "SD"));

    if (const auto shown = model().getSubContentCategoryName(); shown.isNotEmpty() && state().getCategorizeContentOptionForCbkPro())
        for (int i = items->size(); --i >= 0;)
            if (! dynamic_cast<const KvCbkProProductData&> (*(*items)[i]->productData).subcontentCategory.equalsIgnoreCase (shown))
                items->remove (i);

    return items;
}

static std::vector<folderDataJuceStr> listVolumesOfMasterDisc()
{
    const auto discs = KorvaneDB::GetMasterDiscVolumesOnProductGroupId (model().getActiveVolume(), VolumeStyle::masterDiscs);
    auto owned = discs;
    MyProductsDB::isMyProduct (owned);
    std::vector<folderDataJuceStr> folders;

    for (const auto& volume : KorvaneDB::GetVolumeInfoOnPreviewDiscIds (KvUserPreferences::getInstance()->general().showAllProducts
                                                                            ? discs : owned))
        folders.push_back ({ volume.volumeName, volume.volumeDisplayName, volume.volumeNumber, volume.version, true,
                             owned.contains (volume.previewDiscId) });

    return folders;
}

std::vector<folderDataJuceStr> KvCbkProFacade::getFolderSetList (bool areVolumes)
{
    model().setActualProductType (getProductType());
    model().setSubContentCategoryName ({});
    static_cast<KvCbkProBrowserUI&> (*getBrowserUI()).setShowsVolumes (areVolumes);

    if (areVolumes)
        return listVolumesOfMasterDisc();

    const auto items = getPlayItemList();
    std::vector<folderDataJuceStr> folders;

    if (items == nullptr || ! state().getCategorizeContentOptionForCbkPro())
        return folders;

    for (const auto* item : *items)
    {
        const auto& element = dynamic_cast<const KvCbkProProductData&> (*item->productData);
        const auto isThere = [&] (const auto& folder) { return folder.name.equalsIgnoreCase (element.subcontentCategory); };

        if (std::none_of (folders.begin(), folders.end(), isThere))
            folders.push_back ({ element.subcontentCategory, element.subcontentCategory, element.contentIndex, element.volumeVersion });
    }

    return folders;
}

// A folder shows the first picture that is in it.
std::unique_ptr<juce::Component> KvCbkProFacade::newFolderCell (const folderDataJuceStr& folder)
{
    auto record = std::make_unique<KvCbkProProductData> (getProductType());
    const auto volume = folder.isVolumeEntry ? folder.name : model().getActiveVolume();
    record->setVolumeProperties (volume, volume, folder.version);
    record->volumeNumber = folder.isVolumeEntry ? folder.number : KorvaneDB::getVolNumberOnVolume (volume);

    if (const auto line = ProductNames::getProductTypeOnProductName (KorvaneDB::getProdDetailOnVolume (volume, folder.version).category);
        kindOf (line) == ItemKind::bundle)
        record->itemProductType = line;

    const ThumbnailPlace picture { record->getThumbnailPack(), folder.isVolumeEntry ? 0 : folder.number - 1 };
    return std::make_unique<FolderSetCell> (std::move (record), folder, picture);
}

void KvCbkProFacade::openFolder (const folderDataJuceStr& folder)
{
    if (! folder.isVolumeEntry)
        return openContent (folder.name);

    model().clearIndex();
    model().setActiveVolume (folder.name);
    model().setActiveVolumeVersion (folder.version);
    model().setActiveVolumeNumber (folder.number);
    KvEventHandler::getInstance()->handleEvent (Event::folderChosen);
}

std::unique_ptr<KvBatchItems> KvCbkProFacade::getItemsOfFolder (const folderDataJuceStr& folder)
{
    if (folder.isVolumeEntry)
        return listVolume (folder.name, folder.version, { "SD", "HD" });

    model().setSubContentCategoryName (folder.name);
    auto items = getPlayItemList();
    model().setSubContentCategoryName ({});
    return items;
}

void KvCbkProFacade::openContent (const String& subcontentCategory)
{
    KvEventHandler::getInstance()->handleEvent (listContent (subcontentCategory));
}

Event::Id KvCbkProFacade::listContent (const String& subcontentCategory)
{
    const auto line = subcontentCategory == "Quillora" ? kQuillora : subcontentCategory == "Noisewell" ? kNoisewell : kNoProductType;
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (line);
    model().setSubContentCategoryName (subcontentCategory);
    model().clearIndex();

    if (facade == nullptr)
        return Event::categoryChosen;

    const auto items = getPlayItemList();
    auto shown = std::make_unique<KvBatchItems>();
    shown->add (BundleItems::makeWayBack (*facade, getProductType()).release());

    for (const auto* item : *items)
        if (auto converted = convert (*item, line))
        {
            Utilities::doesContentsExists (*converted);
            shown->add (converted.release());
        }

    if (auto* inView = getItemsInView())    // it points to items that go now
        inView->clearBrowser();

    constexpr int listsItems = 1;
    state().SetBrowserViewItem (listsItems);
    model().setFolderItemsList ({});
    model().setCurrentViewedProduct (line);
    model().setPlayItemsList (std::move (shown));
    return Event::showItemsAnew;
}

//---- As items of the lines that have such content

static std::unique_ptr<KvNoisewellProductData> makeSound (const KvCbkProProductData& from)
{
    auto sound = std::make_unique<KvNoisewellProductData> (kNoisewell);
    sound->KvProductData::operator= (from);
    sound->category1Id = from.categoryId;
    sound->category1Name = from.categoryName;
    sound->parentId = from.parentId;
    return sound;
}

static void takeSounds (PairedSounds& sounds, const KvCbkProProductData& from, int most)
{
    sounds.choice = from.sounds.choice == KvProductData::noSound ? from.sounds.choice : std::min (from.sounds.choice, most);
    sounds.offsetsForPal = from.sounds.offsetsForPal;

    for (int i = 0; i < std::min (most, from.getNumberOfSounds()); ++i)
    {
        const auto* sound = from.getSound (i);
        const auto* ofBundle = dynamic_cast<const KvCbkProProductData*> (sound);
        sounds.add (ofBundle != nullptr ? makeSound (*ofBundle) : sound != nullptr ? sound->createCopy() : nullptr);
    }
}

template <typename Record>
static std::unique_ptr<Record> makeRecord (const KvCbkProProductData& from, ProductTypes line)
{
    auto record = std::make_unique<Record> (line);
    static_cast<KvVideoProductData&> (*record) = static_cast<const KvVideoProductData&> (from);
    record->categoryId = from.categoryId;
    record->categoryName = from.categoryName;

    if (line != kSlidewisps)    // there an item goes by its id
        record->itemName = {};

    if constexpr (requires { record->sounds; })
        takeSounds (record->sounds, from, line == kSlidewisps ? 2 : 1);

    return record;
}

static std::unique_ptr<KvProductData> makeRecordOf (ProductTypes line, const KvCbkProProductData& from)
{
    switch (line)
    {
        case kCutbench:
            return makeRecord<KvCbkProductData> (from, line);
        case kNoisewell:
            return makeSound (from);
        case kKinetiles:
        {
            auto element = makeRecord<KvKtlProductData> (from, line);
            element->matteName = from.matteName;
            return element;
        }
        case kSlidewisps:
        {
            auto transition = makeRecord<KvSlidewispsProductData> (from, line);
            transition->fullScreenFrame = std::max (0, from.fullScreenFrame);
            transition->matte.name = from.matteName;
            transition->originLineCode = from.contentCategory;
            transition->setItemType (from.itemType);
            return transition;
        }
        case kQuillora:
        {
            auto picture = makeRecord<KvQuilloraProductData> (from, line);
            picture->previewSuffix = ".jpg";
            picture->resDpi = from.resDpi;
            picture->matteName = from.matteName;
            return picture;
        }
        default:
            return {};
    }
}

std::unique_ptr<KvBatchItemDS> KvCbkProFacade::convert (const KvBatchItemDS& item, ProductTypes line)
{
    const auto* element = dynamic_cast<const KvCbkProProductData*> (item.productData.get());
    auto record = element != nullptr ? makeRecordOf (line, *element) : nullptr;

    if (record == nullptr)
        return {};

    const auto name = ProductNames::getProductNameOnProductType (element->productType);
    record->setProductProperties (line, name, name);
    auto converted = std::make_unique<KvBatchItemDS>();
    converted->productData = std::move (record);
    return converted;
}

std::unique_ptr<KvBatchItemDS> KvCbkProFacade::forBatchList (std::unique_ptr<KvBatchItemDS> item)
{
    const auto* element = dynamic_cast<const KvCbkProProductData*> (item->productData.get());
    return element != nullptr ? convert (*item, element->getContentLine()) : nullptr;
}

// The sounds of a clip lie beside it.
PreviewFiles KvCbkProFacade::previewFilesOnDisc (KvBatchItemDS& item, const String& root)
{
    auto files = LineFacadeOf::previewFilesOnDisc (item, root);

    if (const auto* sound = item.productData->getSound (item.productData->getSoundChoice() - 1))
        files.audioFile = File (files.movieFile).getSiblingFile (sound->getItemID() + ".ogg").getFullPathName();

    return files;
}

String KvCbkProFacade::previewAddress (KvBatchItemDS& item)
{
    const auto* element = dynamic_cast<const KvCbkProProductData*> (item.productData.get());

    if (element == nullptr)
        return {};

    const auto& links = *KvPathsManager::getInstance();
    const bool isTheme = getProductType() == kMoodbench, isSecond = element->getSoundChoice() == 2;
    constexpr int lastVolumeInQuickTime = 204;
    const auto movie = element->getItemID() + (isTheme || element->volumeNumber <= lastVolumeInQuickTime ? ".mov" : ".mp4");

    const auto of = [] (const String& link, const String& file) { return link.isNotEmpty() ? link + file : String(); };

    switch (element->getContentLine())
    {
        case kQuillora:     return of (isTheme ? links.MOODBENCHQDPreviewsURL : links.CBKProQDPreviewsURL, element->getItemID() + ".jpg");
        case kSlidewisps:   return of (isSecond ? (isTheme ? links.MOODBENCHNWX2PreviewsURL : links.CBKProNWX2PreviewsURL)
                                                : (isTheme ? links.MOODBENCHNWX1PreviewsURL : links.CBKProNWX1PreviewsURL), movie);
        default:            return of (isTheme ? links.MOODBENCHPreviewsURL : links.CBKProPreviewsURL, movie);
    }
}
