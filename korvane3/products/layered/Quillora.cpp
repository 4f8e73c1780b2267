#include <korvane3/products/layered/Quillora.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/records/TzSettingsProductData.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/kit/BundleItems.h>
#include <korvane3/products/kit/ExternalEditor.h>
#include <kit/KvEventHandler.h>
#include <kit/web/KvPathsManager.h>

using juce::File;
using juce::String;

//---- Record

// The editing bundles have one size of each picture.
String KvQuilloraProductData::getFileStem() const    { return isProEditingLine (itemProductType) ? itemId : itemId.dropLastCharacters (6); }

void KvQuilloraProductData::getPreviewsInstallPath (String& path, PlayOption& play) const
{
    LineRecordOf::getPreviewsInstallPath (path, play);
    findPreviewsInBundle (*this, path, play);
}

String KvQuilloraProductData::getSourceSuffix() const
{
    if (isProEditingLine (itemProductType) && ! isFromContainer())
        return "png";

    return isFromContainer() ? sourceSuffix : KorvaneDB::getSourceFileTypeOnVolumeAndVersion (volumeName, volumeVersion);
}

File KvQuilloraProductData::getSourceFile (const String& root) const
{
    if (! File::isAbsolutePath (root))
        return {};

    if (! document)
        return File (root).getChildFile (parentId).getChildFile (itemId + "." + getSourceSuffix());

    return File (root).getChildFile (document->folder).getChildFile (getDocumentName());
}

String KvQuilloraProductData::getDocumentName() const
{
    return document->itemId.containsChar ('.') ? document->itemId : document->itemId + ".psd";
}

String KvQuilloraProductData::getDiscIDWithProductName() const
{
    const auto number = document && document->discId.isNotEmpty() ? NewKorvaneDB::GetSourceDiscNumOnDiscId (document->discId) : String();
    return number.isNotEmpty() ? volumeName + " Disc " + number : KvVideoProductData::getDiscIDWithProductName();
}

void KvQuilloraProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    KvVideoProductData::fillFromCatalog (category, row);
    categoryId = category.category1Id;
    categoryName = category.category1Name;
    resDpi = row.integer ("res_dpi");
    isFolder = row.text ("folderoption").equalsIgnoreCase ("yes");
    parentContentId = row.text ("parentcontentid");
    matteName = row.text ("matteName");
}

void KvQuilloraProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    KvVideoProductData::takePackageSettings (settings);

    for (const auto& part : settings.children)
    {
        if (part.fType == TzSettingsProductData::matte)
            matteName = part.id + "." + part.srcSFX;

        if (part.fType == TzSettingsProductData::document)
            document = KorvaneDB::LayeredSource { part.id + part.preSFX };
    }
}

template <typename Self, typename Archive>
void KvQuilloraProductData::fields (Self& record, Archive& archive)
{
    archive.above (3, [&] { archive (record.categoryId); });
    archive (record.frames, record.resolutionCode, record.parentId, record.type, record.contentIndex);

    if (record.productType == kInkforms)
        archive (record.matteName);

    archive.above (14, [&] { archive (record.low.zipFile, record.medium.zipFile, record.high.zipFile, record.layered.zipFile); });
    archive.above (16, [&]
    {
        archive (record.extension, record.layered.discId, record.layered.discNumber, record.high.discId, record.high.discNumber);
    });
    archive.above (21, [&] { archive (record.previewDiscId, record.previewDiscNumber); });
}

template void KvQuilloraProductData::fields (const KvQuilloraProductData&, RecordWriter&);
template void KvQuilloraProductData::fields (KvQuilloraProductData&, RecordReader&);

//---- Settings

static const SettingsRow defaults { .canvases = { { 5175, 3375, 30, 1, "" } }, .zoom = 6.25, .scaleType = kActualSize, .isStill = true };
static const SettingsLayout settingsLayout { .tagNumber = kQuillora, .accepted = { kQuillora, kInkforms, kChapelvine, kShapebench, kTextures, kQuilloraCollections },
                                             .version = 0, .miscMarker = 10 };
static constexpr OutputLayout outputLayout { .premultiply = false, .preset = false, .factoryFormat = kFormatPng };

KvQuilloraItemOutputSettings::KvQuilloraItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}
KvQuilloraSettings::KvQuilloraSettings() : LineSettingsOf (defaults, settingsLayout)    { zoomToFit = true; }    // pictures are of any size

void KvQuilloraSettings::applyDefaultSettings (ProductTypes line)
{
    LineSettings::applyDefaultSettings (line);
    static_cast<LayeredImageValues&> (*this) = {};
    useSourceResolution = true;    // a volume may hold pictures of any size

    if (line == kInkforms)
        composition->width = composition->height = 5000;
}

void KvQuilloraSettings::fitCanvas (const KvVideoProductData& picture)
{
    composition->width = picture.width;
    composition->height = picture.height;
}

void KvQuilloraSettings::applySettingsFromProductData (const KvProductData& data)
{
    LineSettings::applySettingsFromProductData (data);

    if (const auto* picture = dynamic_cast<const KvQuilloraProductData*> (&data))
    {
        dpi = picture->resDpi;
        renderInternalMatte = renderInternalMatte && picture->matteName.isNotEmpty();
    }
}

void KvQuilloraSettings::assignOwnValues (const LineSettings& other)
{
    if (const auto* same = dynamic_cast<const KvQuilloraSettings*> (&other))
        static_cast<LayeredImageValues&> (*this) = *same;
}

KvVideoItemSettings::LayerForm KvQuilloraSettings::getLayerForm() const
{
    constexpr int never = std::numeric_limits<int>::max();
    return { .mattes = false, .presetsSinceList = fileVersion > 1 ? 12 : never };
}

template <typename Self, typename Archive>
void KvQuilloraSettings::misc (Self& s, Archive& archive)
{
    archive (s.dpi, s.flipType);

    if (archive.isList)
        archive.above (12, [&] { archive (s.globalVideoSettings); });
    else
        archive.aboveLayout (1, [&] { archive (s.globalVideoSettings); });

    archive (s.copyPSD, s.renderInternalMatte);
}

void KvQuilloraSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }
void KvQuilloraSettings::readMisc (SettingsReader& read)            { misc (*this, read); }

bool KvQuilloraSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    auto* own = parent.createNewChildElement ("Quillora");
    own->setAttribute ("DPI", dpi);
    own->setAttribute ("CopyPSD", copyPSD ? 1 : 0);
    own->setAttribute ("RenderInternalMatte", renderInternalMatte ? 1 : 0);
    return LineSettings::writePrefernceXml (parent);
}

bool KvQuilloraSettings::readPrefernceXml (const juce::XmlElement& element, bool isItemSettings)
{
    if (const auto* own = element.getChildByName ("Quillora"))
    {
        dpi = own->getIntAttribute ("DPI", dpi);
        copyPSD = own->getBoolAttribute ("CopyPSD", copyPSD);
        renderInternalMatte = own->getBoolAttribute ("RenderInternalMatte", renderInternalMatte);
    }

    return LineSettings::readPrefernceXml (element, isItemSettings);
}

//---- Facade

// Only Chapelvine sorts its pictures into categories.
RowsBelowVolume KvQuilloraFacade::getRowsBelowVolumes() const
{
    return getProductType() == kChapelvine ? RowsBelowVolume::allAndCategories : RowsBelowVolume::none;
}

std::optional<KorvaneDB::Selection> KvQuilloraFacade::getSelection()    { return KorvaneDB::Selection { KvDataModel::getInstance()->getActiveCategory() }; }

static const char* const parentEntry = "..";

static std::unique_ptr<KvBatchItemDS> makeParentEntry (ProductTypes line)
{
    const auto name = ProductNames::getProductNameOnProductType (line);
    auto record = std::make_unique<KvQuilloraProductData> (line);
    record->setProductProperties (line, name, name);
    record->itemId = record->itemName = parentEntry;
    auto item = std::make_unique<KvBatchItemDS>();
    item->productData = std::move (record);
    return item;
}

std::unique_ptr<KvBatchItems> KvQuilloraFacade::getFolderContent (const String& folder)
{
    auto items = LineFacadeOf::getPlayItemList();

    for (int i = items != nullptr ? items->size() : 0; --i >= 0;)
        if (! dynamic_cast<const KvQuilloraProductData&> (*(*items)[i]->productData).parentContentId.equalsIgnoreCase (folder))
            items->remove (i);

    return items;
}

std::unique_ptr<KvBatchItems> KvQuilloraFacade::getFolderItems (const KvBatchItemDS& item)
{
    return item.productData->isFolder ? getFolderContent (item.productData->getItemID()) : nullptr;
}

std::unique_ptr<KvBatchItems> KvQuilloraFacade::getPlayItemList()
{
    const auto folder = KvDataModel::getInstance()->getActiveFolderItem();
    auto items = getFolderContent (folder);

    if (items != nullptr && folder.isNotEmpty())
        items->insert (0, makeParentEntry (getProductType()).release());

    return items;
}

juce::Image KvQuilloraFacade::getBrowserDragImage()
{
    const auto ofBundle = BundleItems::getDragImage();
    return ofBundle.isValid() ? ofBundle : LineFacadeOf::getBrowserDragImage();
}

PreviewFiles KvQuilloraFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto* record = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());
    return record != nullptr && record->isFolder ? PreviewFiles() : LineFacadeOf::previewFiles (item, folder);
}

String KvQuilloraFacade::previewAddress (KvBatchItemDS& item)
{
    const auto bundle = item.productData->itemProductType;

    if (! isProEditingLine (bundle))
        return LineFacadeOf::previewAddress (item);

    const auto& links = *KvPathsManager::getInstance();
    const auto& link = bundle == kMoodbench ? links.MOODBENCHQDPreviewsURL : links.CBKProQDPreviewsURL;
    return link.isNotEmpty() ? link + item.productData->getItemID() + ".jpg" : String();
}

bool KvQuilloraFacade::openItem (KvBatchItemDS& item)
{
    if (BundleItems::goBack (item))
        return true;

    const auto* record = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());
    const bool leads = record != nullptr && record->itemId == parentEntry;

    if (record == nullptr || ! (leads || record->isFolder))
        return false;

    KvDataModel::getInstance()->setActiveFolderItem (leads ? String() : record->itemId);
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);    // the item is gone after it
    return true;
}

// The document may lie on a disc of its own. That of a downloaded package lies there, as the picture does.
std::optional<String> KvQuilloraFacade::sourceRoot (KvBatchItemDS& item)
{
    auto* record = dynamic_cast<KvQuilloraProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvQuilloraSettings*> (item.itemSettings.get());

    if (record == nullptr)
        return {};

    if (! record->isFromContainer() || ! record->document)    // the package's settings name it
        record->document = settings != nullptr && settings->copyPSD ? KorvaneDB::getPsdLayerInfo (record->itemId, record->productName) : std::nullopt;

    return record->document && ! record->isFromContainer() ? std::optional<String> (Utilities::getRootDriveForDisc (record->document->discId)) : std::nullopt;
}

bool KvQuilloraFacade::openInEditor (const KvBatchItemDS& item)
{
    const auto* shown = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());

    if (shown == nullptr || shown->isFolder)
        return true;

    auto record = *shown;
    record.document = KorvaneDB::getPsdLayerInfo (record.itemId, record.productName);
    const auto find = [&] { return record.document ? record.getSourceFile (Utilities::getRootDriveForDisc (record.document->discId)) : juce::File(); };
    openInExternalEditor ({ .find = find, .disc = record.productName + " " + record.getDiscIDWithProductName() }, PreferredEditor::layered);
    return true;
}
