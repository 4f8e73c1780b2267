/*
 * Describes pictures with layers for three product lines: how they are stored, rendered and
 * browsed. A record is filled from the catalogue, a package's settings or a stored list, and its
 * optional document decides whether the source is the layered file or the flat picture. The
 * settings hold the wish for it in copyPSD. The facade joins the two: sourceRoot sets or clears
 * the document in the record, and getSourceFile goes by what it finds there. Folders are records
 * too, whose id the pictures within carry as parentContentId.
 */
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/packages/PackageSettings.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/records/TzSettingsProductData.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/BundleItems.h>
#include <korvane3/products/kit/ExternalEditor.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/remixer/panels/CanvasRows.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>

using juce::File;
using juce::String;

static const LineKeys catalogKeys
{
    { kQuillora, kInkforms, kChapelvine },
    { "folderoption", "parentcontentid", "psdFileName", "matteName", "res_dpi" }
};

static ProductLine pictures (ProductTypes type, const char* name, const char* dragImage, const char* treeLogo,
                             String KvPathsManager::* previews,
                             const char* layerPreviews, std::array<const char*, 3> laterKeys = {})
{
    return
    {
        .type = type, .facadeName = name, .create = newFacade<KvQuilloraFacade>, .kind = ItemKind::layeredPicture,
        .browse = { .holds = "Pictures with layers", .cellWidth = 102, .cellHeight = 86, .dragImage = dragImage, .treeLogo = treeLogo,
                    .wizard = { .item = "Open in External Editor..." }, .showsSearchResults = true },
        .preview = { .link = previews },
        .catalog = { .refersToItems = true, .foldersShareIndex = true, .laterKeys = laterKeys },
        .store = { .layerPreviews = layerPreviews },
        .logWord = "Quillora", .logWordOfFailures = "QD"
    };
}

static const ProductLine::Registration lines[]
{
    ProductLine::Registration { pictures (kQuillora, "Quillora", "qd_icon_verysml_star", "QD", &KvPathsManager::QuilloraPreviewsURL,
                                          "QDLayerPreviews", { "folderoption", "parentcontentid", "psdFileName" }) },
    ProductLine::Registration { pictures (kInkforms, "Ikf", "ikf_icon_verysml_star", "IKF", &KvPathsManager::IKFPreviewsURL,
                                          "IKFLayerPreviews") },
    ProductLine::Registration { pictures (kChapelvine, "Chapelvine", "cvn_icon_verysml_star", "CVN", &KvPathsManager::CVNPreviewsURL,
                                          "ChapelvineLayerPreviews") }
};

//---- Record

String KvQuilloraProductData::getSourceSuffix() const
{
    return isFromContainer() ? sourceSuffix
         : kindOf (itemProductType) == ItemKind::bundle ? "png"
         : KorvaneDB::getSourceFileTypeOnVolumeAndVersion (volumeName, volumeVersion);
}

String KvQuilloraProductData::getPreviewFileName() const     { return LayeredDocuments::nameOf (*this) + getPreviewSuffix(); }
String KvQuilloraProductData::getPreviewNameOnWeb() const    { return LayeredDocuments::nameOf (*this) + ".jpg"; }

File KvQuilloraProductData::getSourceFile (const String& root) const
{
    if (! File::isAbsolutePath (root))
        return {};

    // With document folder "Layers" and id "F12" the path is "Layers/F12.psd"; without a document,
    // parentId "Vol1", itemId "F12" and suffix "png" give "Vol1/F12.png". So whoever sets or
    // clears document also chooses which file is found here.
    const auto path = document ? document->folder + "/" + getDocumentName() : parentId + "/" + itemId + "." + getSourceSuffix();
    const auto found = findBrought (File (root), path);    // many discs are mounted with small letters only
    return found != File() ? found : missingBelow (File (root), path);
}

String KvQuilloraProductData::getDocumentName() const
{
    // May be called only while document is set. An id with a dot anywhere counts as a whole file
    // name: "F12.tif" stays, "F12" becomes "F12.psd".
    return document->itemId.containsChar ('.') ? document->itemId : document->itemId + ".psd";
}

bool KvQuilloraProductData::mayHaveDocument() const
{
    // Does not search for the document. For a picture outside a package, true means only that
    // there may be one; findDocument settles it.
    return isFromContainer() ? document.has_value() : kindOf (itemProductType) != ItemKind::bundle;
}

// A package names it in its settings, which a batch list doesn't keep.
std::optional<KorvaneDB::LayeredSource> KvQuilloraProductData::findDocument() const
{
    if (! isFromContainer())
        return KorvaneDB::getPsdLayerInfo (itemId, productName, volumeName);

    if (document)
        return document;

    // The method is const, so the settings are read into a scratch record, of which only the
    // document is used. If no settings are found, it stays empty.
    KvQuilloraProductData described (productType);

    if (const auto settings = findPackageSettings (KorvaneDB::findPackage (qffFileName), itemId))
        described.takePackageSettings (*settings);

    return described.document;
}

String KvQuilloraProductData::getDiscIDWithProductName() const
{
    // The layered document can lie on another disc than the picture, so its number goes first, as
    // in "Ferns Disc 2". Without a disc id, or a number for it, the picture's own disc is named.
    const auto number = document && document->discId.isNotEmpty() ? NewKorvaneDB::GetSourceDiscNumOnDiscId (document->discId) : String();
    return number.isNotEmpty() ? volumeName + " Disc " + number : RecordInCategory::getDiscIDWithProductName();
}

void KvQuilloraProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordInCategory::fillFromCatalog (category, row);
    resDpi = row.integer ("res_dpi");
    // Anything but "yes", in capitals or not, makes an ordinary picture. The itemId of a folder is
    // what keepContentOf compares with parentContentId.
    isFolder = row.text ("folderoption").equalsIgnoreCase ("yes");
    parentContentId = row.text ("parentcontentid");
    matteName = row.text ("matteName");
}

void KvQuilloraProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    RecordInCategory::takePackageSettings (settings);

    // If several children are of one type, the last wins. A matte's name is joined with a dot, a
    // document's is not; getDocumentName adds ".psd" when the result has none.
    for (const auto& part : settings.children)
    {
        if (part.fType == TzSettingsProductData::matte)
            matteName = part.id + "." + part.srcSFX;

        if (part.fType == TzSettingsProductData::document)
            document = KorvaneDB::LayeredSource { part.id + part.preSFX };
    }
}

// Reader and writer run through this one list, so the order of the calls is the stored format. A
// field that is moved, or added without a guard, would shift everything behind it in lists already
// stored.
template <typename Self, typename Archive>
void KvQuilloraProductData::fields (Self& record, Archive& archive)
{
    archive.above (3, [&] { archive (record.categoryId); });
    archive (record.frames, record.resolutionCode, record.parentId, record.type, record.contentIndex);

    // Taken for Inkforms alone, so productType must be right before a record is read, or all later
    // fields are read from the wrong place.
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
static const SettingsLayout settingsLayout { .tagNumber = kQuillora, .accepted = { kQuillora, kInkforms, kChapelvine, kShapebench,
                                                                                   kTextures, kQuilloraCollections },
                                             .version = 0, .miscMarker = 10 };
static constexpr OutputLayout outputLayout { .premultiply = false, .preset = false, .factoryFormat = kFormatPng, .factoryFields = NoField };

KvQuilloraItemOutputSettings::KvQuilloraItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}
KvQuilloraSettings::KvQuilloraSettings() : LineSettingsOf (defaults, settingsLayout)    { zoomToFit = true; }    // pictures are of any size

void KvQuilloraSettings::applyDefaultSettings (ProductTypes line)
{
    LineSettings::applyDefaultSettings (line);
    static_cast<LayeredImageValues&> (*this) = {};
    useSourceResolution = true;    // a volume may hold pictures of any size

    // Comes after the base call, so that the square canvas has the last word.
    if (line == kInkforms)
        composition->width = composition->height = 5000;
}

void KvQuilloraSettings::fitCanvas (const KvVideoProductData& picture)
{
    composition->width = picture.width;
    composition->height = picture.height;
}

// Without a preview the list that is stored names a picture, not a movie.
void KvQuilloraSettings::setPreviewPath (const KvProductData& data)
{
    LineSettings::setPreviewPath (data);

    if (auto* source = getSource (composition->GetLayerAt (0)); source != nullptr && ! isDownloaded)
        source->file = source->file.withFileExtension ("jpg");
}

void KvQuilloraSettings::applySettingsFromProductData (const KvProductData& data)
{
    LineSettings::applySettingsFromProductData (data);
    composition->duration = 0;

    if (const auto* picture = dynamic_cast<const KvQuilloraProductData*> (&data))
    {
        dpi = picture->resDpi;
        hasDocument = picture->mayHaveDocument();
        // Can only turn the wish off, never on; keepWhatIsNotOffered can bring the earlier choice
        // back.
        copyPSD = copyPSD && hasDocument;
    }
}

// Lists don't keep the size of the picture.
void KvQuilloraSettings::wasReadFromList (const KvProductData& data)
{
    // The size has to be filled in before the canvas is compared with it. The comparison in
    // readMisc had to do without it for a list, so its result is replaced here.
    if (const auto* picture = dynamic_cast<const KvVideoProductData*> (&data))
    {
        sourceWidth = picture->width;
        sourceHeight = picture->height;
        findWhetherCanvasFollows();
    }

    // The document of a package is missing from a stored list, and mayHaveDocument would say no
    // for it. It is therefore taken as possible until findDocument reads the package's settings.
    if (const auto* picture = dynamic_cast<const KvQuilloraProductData*> (&data))
        hasDocument = picture->isFromContainer() || picture->mayHaveDocument();
}

// Only some pictures come with a document.
void KvQuilloraSettings::keepWhatIsNotOffered (const KvItemSettings& before)
{
    // Where hasDocument is false, applySettingsFromProductData has switched copyPSD off. The
    // choice made before is put back, so it isn't lost for a later picture that has a document.
    if (const auto* same = dynamic_cast<const KvQuilloraSettings*> (&before); same != nullptr && ! hasDocument)
        copyPSD = same->copyPSD;
}

void KvQuilloraSettings::findWhetherCanvasFollows()
{
    // The flag is derived, and both sides must match: for a picture of 5175 by 3375, a canvas of
    // that size follows the source, one of 5000 by 3375 does not.
    useSourceResolution = composition->width == sourceWidth && composition->height == sourceHeight;
}

void KvQuilloraSettings::assignOwnValues (const LineSettings& other)
{
    if (const auto* same = dynamic_cast<const KvQuilloraSettings*> (&other))
        takeChoices (*same);
}

void KvQuilloraSettings::copyOwnValues (const LineSettings& other)
{
    // hasDocument is a fact about the picture and no choice, so it is copied here, apart from
    // takeChoices.
    if (const auto* same = dynamic_cast<const KvQuilloraSettings*> (&other))
        hasDocument = same->hasDocument;

    assignOwnValues (other);
}

KvVideoItemSettings::LayerForm KvQuilloraSettings::getLayerForm() const
{
    // No list version goes beyond the largest int, so with a fileVersion of 0 or 1 no presets are
    // expected. From 2 on the limit is 12, the number that misc passes to globalPreset as well.
    constexpr int never = std::numeric_limits<int>::max();
    return { .mattes = false, .presetsSinceList = fileVersion > 1 ? 12 : never };
}

// Writing and reading share this list, so its order is the order in the stored block.
template <typename Self, typename Archive>
void KvQuilloraSettings::misc (Self& s, Archive& archive)
{
    archive (s.dpi, s.flipType);
    MiscBlock::globalPreset (s, archive, 1, 12);
    archive (s.copyPSD, s.renderInternalMatte);
}

void KvQuilloraSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }

void KvQuilloraSettings::readMisc (SettingsReader& read)
{
    misc (*this, read);

    // Outside lists, the preset name CanvasRows::sourceResolution is a mark that the canvas
    // follows the picture; it is cleared and turned into the flag. In any other case the flag is
    // worked out from the sizes, which wasReadFromList does again for a list.
    if (read.isList || videoPreset != CanvasRows::sourceResolution)
        return findWhetherCanvasFollows();

    videoPreset.clear();
    ShouldUseSourceResolution (true);
}

bool KvQuilloraSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    auto* own = parent.createNewChildElement ("Quillora");
    own->setAttribute ("DPI", dpi);
    own->setAttribute ("CopyPSD", copyPSD ? 1 : 0);
    own->setAttribute ("RenderInternalMatte", renderInternalMatte ? 1 : 0);
    return LineSettings::writePrefernceXml (parent);
}

// Preferences without the element, or the attribute, are older than what it says.
bool KvQuilloraSettings::readPrefernceXml (const juce::XmlElement& element, bool isItemSettings)
{
    const auto* own = element.getChildByName ("Quillora");
    // Without the element the resolution is 300 and both switches are off; a missing attribute has
    // the same effect.
    dpi = own != nullptr ? own->getIntAttribute ("DPI", 300) : 300;
    copyPSD = own != nullptr && own->getBoolAttribute ("CopyPSD");
    renderInternalMatte = own != nullptr && own->getBoolAttribute ("RenderInternalMatte");
    return LineSettings::readPrefernceXml (element, isItemSettings);
}

bool KvQuilloraSettings::writeSettingXml (juce::XmlElement& parent) const
{
    auto* own = parent.createNewChildElement ("Quillora");
    own->setAttribute ("DPI", dpi);
    own->setAttribute ("CopyPSD", copyPSD ? 1 : 0);
    // Calls the preference writer of the base by its full name, because the override in this class
    // would add a second "Quillora" element.
    return LineSettings::writePrefernceXml (parent);
}

// What is rendered stays as it is.
bool KvQuilloraSettings::readSettingXml (const juce::XmlElement& element)
{
    const auto* own = element.getChildByName ("Quillora");
    dpi = own != nullptr ? own->getIntAttribute ("DPI", 300) : 300;
    // The qualified call matters: the override above would set copyPSD and renderInternalMatte
    // anew from the element.
    return LineSettings::readPrefernceXml (element, false);
}

//---- Facade

// Only Chapelvine sorts its pictures into categories.
RowsBelowVolume KvQuilloraFacade::getRowsBelowVolumes() const
{
    return getProductType() == kChapelvine ? RowsBelowVolume::allAndCategories : RowsBelowVolume::none;
}

std::optional<KorvaneDB::Selection> KvQuilloraFacade::getSelection()
{
    return KorvaneDB::Selection { KvDataModel::getInstance()->getActiveCategory() };
}

// Without a folder's name those that lie in none.
static std::unique_ptr<KvBatchItems> keepContentOf (const String& folder, std::unique_ptr<KvBatchItems> items)
{
    // Goes backwards so that a removal doesn't shift the items still to be checked; a null list is
    // returned as it came. Each record must be a KvQuilloraProductData, as the cast to a reference
    // throws otherwise.
    for (int i = items != nullptr ? items->size() : 0; --i >= 0;)
        if (! dynamic_cast<const KvQuilloraProductData&> (*(*items)[i]->productData).parentContentId.equalsIgnoreCase (folder))
            items->remove (i);

    return items;
}

std::unique_ptr<KvBatchItems> KvQuilloraFacade::getFolderItems (const KvBatchItemDS& item)
{
    const auto& folder = *item.productData;
    // The whole volume is listed, and all but the pictures that carry this folder's id are
    // dropped.
    return folder.isFolder ? keepContentOf (folder.getItemID(), getItemsOfVolume (folder.volumeName, folder.volumeVersion)) : nullptr;
}

std::unique_ptr<KvBatchItems> KvQuilloraFacade::getPlayItemList()
{
    const auto folder = KvDataModel::getInstance()->getActiveFolderItem();
    auto items = keepContentOf (folder, LineFacadeOf::getPlayItemList());

    if (items != nullptr && folder.isNotEmpty())
        items->insert (0, ParentEntry::make (getProductType(), std::make_unique<KvQuilloraProductData> (getProductType())).release());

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

// It gives the whole area to the picture, but shows only files.
bool KvQuilloraFacade::needsItemPlayer (const KvBatchItemDS& item)
{
    return getProductType() != kChapelvine && hasPreviewsHere (item);
}

String KvQuilloraFacade::previewAddress (KvBatchItemDS& item)
{
    const auto bundle = item.productData->itemProductType;

    if (kindOf (bundle) != ItemKind::bundle)
        return LineFacadeOf::previewAddress (item);

    const auto& links = *KvPathsManager::getInstance();
    // Bundles other than Moodbench share one link. An empty link gives an empty address, not a
    // bare file name.
    const auto& link = bundle == kMoodbench ? links.MOODBENCHQDPreviewsURL : links.CBKProQDPreviewsURL;
    return link.isNotEmpty() ? link + item.productData->getItemID() + ".jpg" : String();
}

bool KvQuilloraFacade::openItem (KvBatchItemDS& item)
{
    if (BundleItems::goBack (item))
        return true;

    const auto* record = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());
    // The entry that leads back opens the folder with the empty name, which is the top level; a
    // real folder opens under its own id. Anything else returns false and is left to the caller.
    const bool leads = record != nullptr && ParentEntry::is (*record);

    if (record == nullptr || ! (leads || record->isFolder))
        return false;

    showVolumeOfHit (*record);
    auto& model = *KvDataModel::getInstance();
    model.choose (model.getChoice().withFolder (leads ? String() : record->itemId));
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);    // the item is gone after it
    return true;
}

//---- Sources

// The document may lie on a disc of its own. That of a downloaded package lies there, as the picture does.
std::optional<String> KvQuilloraFacade::sourceRoot (KvBatchItemDS& item)
{
    auto* record = dynamic_cast<KvQuilloraProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvQuilloraSettings*> (item.itemSettings.get());

    if (record == nullptr)
        return {};

    const bool isWanted = settings != nullptr && settings->copyPSD;

    // A wanted document is looked up. An unwanted one is cleared, or getSourceFile would still go
    // to the layered file of an earlier rendering. In a package an unwanted one stays, because
    // findDocument returns a document that is already there without opening the package again.
    if (isWanted || ! record->isFromContainer())    // the settings of a package are read only once
        record->document = isWanted ? record->findDocument() : std::nullopt;

    return record->document && ! record->isFromContainer()
               ? std::optional (findDiscFor (*record, record->document->discId).getFullPathName()) : std::nullopt;
}

KvFacade::Disc KvQuilloraFacade::getNeededDisc (const KvBatchItemDS& item)
{
    const auto* record = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvQuilloraSettings*> (item.itemSettings.get());

    if (record == nullptr || record->isFromContainer() || settings == nullptr)
        return LineFacadeOf::getNeededDisc (item);

    auto wanted = *record;    // which may still know what it was last rendered from
    // The document comes from the present settings alone, and getDiscIDWithProductName then names
    // the disc that belongs to the id returned.
    wanted.document = settings->copyPSD ? record->findDocument() : std::nullopt;

    // No disc helps where there is no document; refusal has the message for this case.
    if (settings->copyPSD && ! wanted.document)
        return {};

    return { wanted.document ? wanted.document->discId : wanted.discId, wanted.getDiscIDWithProductName() };
}

String KvQuilloraFacade::refusal (const KvBatchItemDS& item)
{
    const auto* record = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvQuilloraSettings*> (item.itemSettings.get());
    const bool lacksDocument = record != nullptr && settings != nullptr && settings->copyPSD && ! record->findDocument();
    return lacksDocument ? "There is no layered document of " + record->itemId + ". Choose \"Render Flattened File\" for it." : String();
}

// All options of a picture, such as "Ferns_Option2", are layers of one document.
static String withoutOption (const String& document)
{
    // "Ferns_Option2" and "Ferns_Option2.psd" both become "Ferns.psd". A name without "option" or
    // without an underscore stays as it is, and getDocumentName adds the extension if there is
    // none.
    return document.containsIgnoreCase ("option") && document.containsChar ('_')
               ? document.upToLastOccurrenceOf ("_", false, false) + ".psd" : document;
}

bool KvQuilloraFacade::openInEditor (const KvBatchItemDS& item)
{
    const auto* shown = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());

    if (shown == nullptr || shown->isFolder)
        return true;

    // Works on a copy, because the document put in below would otherwise change which source the
    // shown record leads to.
    auto record = *shown;
    record.document = record.findDocument();

    if (! record.document)
    {
        openInExternalEditor (ItemFile::at ({}, "content for this item is not installed."), PreferredEditor::layered);
        return true;
    }

    record.document->itemId = withoutOption (record.document->itemId);
    // Looks for the drive anew at each call, so a disc inserted in the meantime counts. It refers
    // to the local record and may be called only until this method returns.
    const auto find = [&] { return record.getSourceFile (Utilities::getRootDriveForDisc (record.document->discId)); };
    openInExternalEditor ({ .find = find, .disc = record.productName + " " + record.getDiscIDWithProductName() }, PreferredEditor::layered);
    return true;
}
