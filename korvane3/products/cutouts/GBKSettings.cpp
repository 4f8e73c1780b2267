/*
 * Keeps a texture or a blend of textures: its canvas, its layers and, in the map "textures", the
 * catalog record that belongs to each source id. The map is filled from a catalog item, from a
 * preset document or from other settings. setPreviewPath() then gives each source a preview or a
 * red placeholder. For the full pictures, GetCopyInfo() lists the packages that have to be fetched
 * and sets up the folder in which findPackage() looks first, and useWholePictures() puts them into
 * the sources. Whatever replaces the composition has to refill the map, as its keys are the ids of
 * that composition's sources.
 */
#include <korvane3/products/cutouts/GBKSettings.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/queries/VolumesAskedOnce.h>
#include <korvane3/data/records/LargestCanvas.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <mediagate/ImportManager.h>
#include <motionstage/effects/UnknownEffect.h>
#include <motionstage/scene/MostLayers.h>
#include <platform/FileMode.h>

using juce::File;
using juce::String;
using juce::XmlElement;

static const SettingsRow defaults { .canvases = { { 2500, 2500, 29.97, 1, "" } }, .isStill = true };
static const SettingsLayout settingsLayout { .tagNumber = kGrainbench, .accepted = { kGrainbench }, .version = 3 };

static constexpr int usualResolution = 300;

GBKSettings::GBKSettings() : LineSettingsOf (defaults, settingsLayout)    { resolution = usualResolution; }

//---- Canvas

void GBKSettings::applyDefaultSettings (ProductTypes line)
{
    PackagedStillSettings::applyDefaultSettings (line);
    // Set after the base class has applied its defaults, so that this value is the one that
    // remains.
    resolution = usualResolution;
}

void GBKSettings::CopyCanvasValues (const GBKSettings& other)
{
    composition->width = other.composition->width;
    composition->height = other.composition->height;
    // Assigns only the StillCanvasValues part of the object. Layers, textures and preset data stay
    // those of this item.
    static_cast<StillCanvasValues&> (*this) = other;
}

// A blend has been composed for its own canvas.
bool GBKSettings::applyDefaultSettingsFromPreference (const ItemProductSettings& preferences)
{
    const auto* chosen = dynamic_cast<const GBKSettings*> (preferences.itemSettings.get());

    // False means that nothing was taken over. That holds for a blend, for preferences of another
    // kind and for the preferences' own settings.
    if (isPresetLoaded || chosen == nullptr || chosen == this)
        return false;

    CopyCanvasValues (*chosen);
    ScaleLayers();
    return true;
}

void GBKSettings::applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target)
{
    const auto* other = dynamic_cast<const GBKSettings*> (source.itemSettings.get());

    if (other == nullptr)
        return;

    // As soon as one side is a blend, the target keeps its own layers. It takes the canvas and the
    // output values without the name, and its layers are scaled to the new size.
    if (isPresetLoaded || other->isPresetLoaded)
    {
        CopyCanvasValues (*other);
        ScaleLayers();
        target.setOutputValuesFromObjectNotName (source);
    }
    else
        PackagedStillSettings::applySettingsToAll (source, target);
}

//---- Textures

const GbkProductData* GBKSettings::getTexture (const Layer& layer) const
{
    // The pointer leads into the map and is good until its entry is removed or the map is
    // refilled. Null means that the layer shows something other than a known texture.
    const auto found = textures.find (layer.GetSourceId());
    return found != textures.end() ? &found->second : nullptr;
}

// Several layers can share a source, so the one shown largest decides how big a picture is needed.
// Mirrored layers have a negative scale, hence the absolute values. With visible layers at 0.4 and
// -1.5 and a hidden one at 3, the result is 1.5; without a visible one it is 0.
double GBKSettings::getScaleOf (const Layer& shown) const
{
    double largest = 0;

    for (const auto* layer : composition->GetLayersWithSourceId (shown.GetSourceId()))
        if (const auto scale = layer->transformation.scale.value; layer->visible)
            largest = std::max ({ largest, std::abs (scale.x), std::abs (scale.y) });

    return largest;
}

File GBKSettings::findPackage (const Layer& layer) const
{
    const auto* texture = getTexture (layer);

    if (texture == nullptr)
        return {};

    // A copy fetched for this item goes before the installed package. Without a folder or a copy
    // in it, the scale decides which package is looked for.
    const auto copy = folderOfCopies != nullptr ? folderOfCopies->getChildFile (texture->getPreviewFileName()) : File();
    return copy.existsAsFile() ? copy : texture->findPackage (getScaleOf (layer));
}

// Exchanges the previews for the pictures of visible layers. The package that suits the scale is
// tried first, then the one found without a scale. If neither can be shown, the source keeps what
// it has.
void GBKSettings::useWholePictures()
{
    for (const auto* layer : composition->GetAllLayers())
        if (const auto* texture = layer->visible ? getTexture (*layer) : nullptr)
            if (auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId()))
                if (TextureImporter (findPackage (*layer)).showPicture (*source)
                     || TextureImporter (texture->findPackage()).showPicture (*source))
                {
                    source->alphaType = Straight;
                    ImportManager::GetInstance().DeleteImporter (source->id);    // which may have read the small one
                }
}

std::vector<const GbkProductData*> GBKSettings::getMissing() const
{
    std::vector<const GbkProductData*> missing;

    // Entries are compared by their address in the map, so a texture used by three layers of one
    // source is listed once. Hidden layers and textures from a container ask for nothing.
    for (const auto* layer : composition->GetAllLayers())
        if (const auto* texture = getTexture (*layer); layer->visible && texture != nullptr
             && std::count (missing.begin(), missing.end(), texture) == 0
             && ! texture->isFromContainer()
             && texture->findPackage (getScaleOf (*layer)) == File())
            missing.push_back (texture);

    return missing;
}

std::vector<CopyFileInfo> GBKSettings::GetCopyInfo (const KvProductData&)
{
    std::vector<CopyFileInfo> files;
    // Lets go of the folder of an earlier call. If nothing is missing now, none is made and
    // findPackage() goes straight to the installed packages.
    folderOfCopies.reset();

    for (const auto* texture : getMissing())
    {
        double scale = 0;

        // It doesn't matter which of the layers comes last here: getScaleOf() gives the same value
        // for all layers of a source.
        for (const auto* layer : composition->GetAllLayers())
            scale = getTexture (*layer) == texture ? getScaleOf (*layer) : scale;

        // Made for the first missing texture and used for all that follow.
        folderOfCopies = folderOfCopies != nullptr ? folderOfCopies : makeFolderForNow();
        files.push_back ({ texture->discId, texture->getFolderFor (scale) + "/" + texture->getPreviewFileName(),
                           "Please Insert " + texture->productName + " " + texture->getDiscIDWithProductName(), *folderOfCopies });
    }

    return files;
}

// Fills the source with plain red for as long as its package can't be shown.
static void showPlaceholder (Source& source)
{
    source.type = SOURCE_TYPE::solid;
    source.usesContainerEntry = false;
    source.solidColor = juce::Colours::red;
}

// One that the catalog doesn't know keeps its place, and is asked for when the blend is rendered.
static GbkProductData findTexture (const String& volume, const String& version, const String& id, const String& uniqueId)
{
    const auto here = VolumesAskedOnce::findVersion (volume, version);

    // Only the first record found counts, and only if it is a texture record. Otherwise the
    // substitute below is returned.
    if (const auto known = NewKorvaneDB::GetContents (kGrainbench, volume, here, {}, {}, id); known != nullptr && ! known->isEmpty())
        if (const auto* texture = dynamic_cast<const GbkProductData*> (known->getFirst()->productData.get()))
            return *texture;

    // Carries everything by which the texture can be looked up again: volume, version, item and
    // unique id. setPreviewPath() repeats the search for records without a width.
    GbkProductData unknown (kGrainbench);
    const auto line = ProductNames::getProductNameOnProductType (kGrainbench);
    unknown.setProductProperties (kGrainbench, line, line);
    unknown.setVolumeProperties (volume, volume, version);
    unknown.itemId = unknown.itemName = id;
    unknown.fileUniqueId = uniqueId;
    return unknown;
}

// Somebody else's blend can have the id of a texture that the user has made.
static String findAllowedId (const XmlElement& texture)
{
    const auto id = texture.getStringAttribute ("UniqueID");
    const File package (LookOfOthers::isRead() ? K4LibraryManager::textures().GetFileWithUniqueId (id) : String());
    // Only a package that is found while LookOfOthers is read can cost the texture its id. In all
    // other cases the id is returned unchanged.
    return package != File() && LibraryFills::isPrivate (package, id) ? String() : id;
}

void GBKSettings::setPreviewPath (const KvProductData&)
{
    const int change = libraryChanges;
    // Remembers the state of the library at which the catalog was last asked. Calls that follow
    // without a change find the same number and spare themselves the search.
    const bool mayBeKnownNow = std::exchange (askedAfterChange, change) != change;    // a volume may have been installed since

    for (auto& [id, texture] : textures)
    {
        auto* source = Project::GetInstance().GetSourceWithId (id);

        if (source == nullptr)
            continue;

        if (texture.width <= 0 && mayBeKnownNow)
            if (const auto known = findTexture (texture.volumeName, texture.volumeVersion, texture.itemId, texture.fileUniqueId); known.width > 0)
            {
                // The catalog's record replaces the whole entry, so the contents noted in the
                // document are saved from the old one and put back.
                const auto contents = std::exchange (texture, known).contents;
                texture.contents = contents;
            }

        juce::String folder;
        auto option = kPreviewsOnWeb;
        texture.getPreviewsInstallPath (folder, option);
        const auto package = texture.findPackage();
        const bool isShown = TextureImporter (package).showSettingsPreview (*source);
        // 1 stands for a preview that is shown, 2 for one that isn't although previews are
        // reported as installed, 0 for the rest.
        previewState = isShown ? 1 : option == kPreviewsInstalled ? 2 : 0;
        isDownloaded = isShown;

        if (! isShown)
        {
            showPlaceholder (*source);
            texture.contents = LookOfOthers::isRead() ? String() : texture.contents;    // what was shared has changed for that
        }
        else if (const auto contents = K4LibraryManager::textures().contentsOf (package); contents.isNotEmpty())
            texture.contents = contents;

        // Of the essential textures, only files ending in .cgi have their colours multiplied by
        // alpha. Taking them for straight would darken soft edges.
        const bool isMultiplied = texture.volumeName == essentialTextures
                               && source->containerEntry.fileToAccess.endsWithIgnoreCase (".cgi");
        source->alphaType = isMultiplied ? Premultiplied : Straight;
        // An unknown texture may come without a size; at least 1 keeps the source from being
        // empty.
        source->width = std::max (1, texture.width);
        source->height = std::max (1, texture.height);
        source->actualWidth = isShown ? -1 : source->width;
        source->actualHeight = isShown ? -1 : source->height;
        source->duration = 1;
        source->fps = source->nativeFps = 60;
        source->aspectRatio = 1;
        source->fielding = NoField;
    }
}

void GBKSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* record = dynamic_cast<const GbkProductData*> (&data);

    if (record == nullptr)
        return;

    if (record->kind == GbkProductData::texture)
    {
        PackagedStillSettings::applySettingsFromProductData (data);
        // Needs the layer that the base class has set up, as the id of its source becomes the key.
        // The assignment also drops all entries of an earlier item.
        textures = { { composition->GetLayerAt (0)->GetSourceId(), *record } };
        composition->GetLayerAt (0)->name = record->itemId;
        setPreviewPath (data);
        return;
    }

    const TextureImporter package (record->findPackage());

    // A package without a document leaves the composition as it is, but the item still counts as a
    // blend from here on.
    if (const auto preset = package.getDocument (gPresetXmlName))
    {
        const bool isAmongOwn = (record->statusInfo == GbkProductData::my || record->statusInfo == GbkProductData::draft)
                             && desktop::FileMode (File (package.GetTzXFilePath())).isOfUser();    // several people may share them
        const bool wasDownloaded = NewKorvaneDB::wasDownloaded (package.GetUniqueIdForTzX(), "tzGrainblend");    // and sorted by the user
        // Has to live until the end of this block: LoadPresetXml() and the functions it calls ask
        // LookOfOthers::isRead() to decide how strictly they treat the document. A blend of the
        // user's own that wasn't downloaded is read as such.
        const LookOfOthers reading (File (package.GetTzXFilePath()), ! isAmongOwn || wasDownloaded);
        LoadPresetXml (*preset);
        LibraryFills::keepToLibrary (*composition);
    }

    isPresetLoaded = true;
    composition->pixelAspect = 1;
    composition->duration = 1;
    // Read after the document, because a record without a size falls back on the canvas that was
    // just loaded.
    sourceWidth = record->width > 0 ? record->width : composition->width;
    sourceHeight = record->height > 0 ? record->height : composition->height;
    outPoint = 0;
    originalDuration = 1;
}

// Copies have sources of their own, in the same order.
void GBKSettings::copyOwnValues (const LineSettings& other)
{
    // Has to come first, since the loop below relies on the layers that it copies.
    PackagedStillSettings::copyOwnValues (other);
    const auto& same = dynamic_cast<const GBKSettings&> (other);
    textures.clear();

    // Records are carried over by the position of the layer, as the ids differ. If layer 0 has
    // source 7 there and source 12 here, the record kept under 7 is entered under 12.
    for (int i = 0; i < composition->GetAllLayers().size(); ++i)
        if (const auto* texture = same.getTexture (*same.composition->GetLayerAt (i)))
            textures.insert_or_assign (composition->GetLayerAt (i)->GetSourceId(), *texture);

    folderOfCopies = same.folderOfCopies;
    askedAfterChange = same.askedAfterChange;
    isPresetLoaded = same.isPresetLoaded;
    presetData = same.presetData;
}

//---- Blends

static constexpr auto contentsNoted = "Contents";

std::unique_ptr<XmlElement> GBKSettings::GetXmlElementFor() const
{
    // This method is const, so the XML is made from a copy of the preset data.
    auto values = presetData;
    auto preset = values.GetGBKPresetXml (composition.get(), nullptr, nullptr, false, false);
    addCanvas (*preset);
    // Two lists that belong together by position: the description of a texture and the source it
    // is for. With sources 4 and 9, the first item has the link 0 to 4 and the second the link 1
    // to 9. LoadPresetXml() depends on this order.
    auto& structure = *preset->createNewChildElement ("SOURCE_INFO_STRUCTURE");
    auto& items = *structure.createNewChildElement ("INFO_STRUCTURE");
    auto& links = *structure.createNewChildElement ("LINK_INFO");

    for (int index = 0; const auto& [source, texture] : textures)
    {
        const TextureImporter package (texture.findPackage());
        auto& item = *items.createNewChildElement ("Info");
        item.setAttribute ("productType", texture.productType);
        item.setAttribute ("volumeName", texture.volumeName);
        item.setAttribute ("volumeVersion", texture.volumeVersion);
        item.setAttribute ("volumeNumber", texture.volumeNumber);
        // A file name, not the bare id; LoadPresetXml() cuts it off at the first dot.
        item.setAttribute ("ItemId", texture.getPreviewFileName());
        // A texture whose package can't be opened keeps the id it was known by, so saving doesn't
        // lose it.
        item.setAttribute ("UniqueID", package.isOpen() ? package.GetUniqueIdForTzX() : texture.fileUniqueId);
        item.setAttribute ("TextureVersion", package.GetTzXVersion());

        if (texture.contents.isNotEmpty())
            item.setAttribute (contentsNoted, texture.contents);

        auto& link = *links.createNewChildElement ("Info");
        link.setAttribute ("index", index++);
        link.setAttribute ("sourceId", source);
    }

    return preset;
}

void GBKSettings::LoadPresetXml (const XmlElement& preset)
{
    if (! preset.hasTagName ("PRESET"))
        return;

    const CountedParts allTogether (! LookOfOthers::isRead());
    auto& project = Project::GetInstance();
    std::vector<Source*> sources;
    PresetParts parts { .sources = &sources };
    // Leads from the source ids in the document to those that the sources have received in this
    // project.
    const auto newIds = presetData.LoadPresetXml (&preset, parts);

    if (parts.composition == nullptr)
        return;

    // The old sources can only be found through the old layers, so they go before the composition
    // is replaced.
    for (const auto* layer : composition->GetAllLayers())
        project.DeleteSource (project.GetSourceWithId (layer->GetSourceId()));

    composition.reset (parts.composition);

    // Writes the loaded blend out once more, as saving would, and tests the result before the
    // blend is accepted.
    if (LookOfOthers::isRead()
         && ! LYPresetData::canBeKept (*LYPresetData (presetData).GetGBKPresetXml (composition.get(), nullptr, nullptr, false, false)))
    {
        juce::Logger::writeToLog ("A blend has so many effects that lists with it could not be opened again. It is not used");
        // The empty composition gets its one layer below, and the sources of the rejected blend
        // are deleted there because no layer uses them.
        composition.reset (project.AddComposition());
        presetData = {};
    }

    if (composition->GetAllLayers().isEmpty())    // a damaged file; whoever works with the settings counts on one
        composition->AddLayer (-1, Layer::videoLayer);

    composition->width = juce::jlimit (1, longestSideOfCanvas, composition->width);
    composition->height = juce::jlimit (1, longestSideOfCanvas, composition->height);
    composition->duration = 1;
    // A Canvas element in the document overrides the size limited above.
    readCanvas (preset);
    textures.clear();

    for (auto* layer : composition->GetAllLayers())
    {
        layer->userData = std::make_unique<LayerUserData>();
        layer->startTime = layer->inPoint = layer->outPoint = 0;
    }

    // Sources that came with the document but are shown by no layer would otherwise stay in the
    // project.
    for (auto* source : sources)
        if (composition->GetLayersWithSourceId (source->id).empty())
            project.DeleteSource (source);

    const auto* structure = preset.getChildByName ("SOURCE_INFO_STRUCTURE");
    const auto* items = structure != nullptr ? structure->getChildByName ("INFO_STRUCTURE") : nullptr;
    const auto* links = structure != nullptr ? structure->getChildByName ("LINK_INFO") : nullptr;

    if (items == nullptr || links == nullptr)
        return;

    // From the position of an item to the source id stored with it. An item thus finds its source
    // in two steps: the second has index 1, its link says 9, and if newIds leads from 9 to 23, its
    // record is entered under 23.
    std::map<int, int> storedIds;

    for (const auto* link : links->getChildIterator())
        if (link->getTagName().equalsIgnoreCase ("Info"))
            storedIds[link->getIntAttribute ("index")] = link->getIntAttribute ("sourceId");

    std::map<int, const XmlElement*> named;    // the catalog is asked once for each, however many lines there are
    // Noted before the search, so that setPreviewPath() at the end doesn't ask again for those
    // just found to be unknown.
    askedAfterChange = libraryChanges;

    // The position advances with every child, even one that is skipped, or the items after it
    // would get the wrong links. If several items lead to one source, the last one counts.
    for (int i = 0; const auto* item : items->getChildIterator())
        if (const auto id = newIds.find (storedIds[i++]); item->hasTagName ("Info") && id != newIds.end())
            named[id->second] = item;

    for (const auto& [id, item] : named)
        if (! composition->GetLayersWithSourceId (id).empty())
        {
            auto texture = findTexture (item->getStringAttribute ("volumeName"), item->getStringAttribute ("volumeVersion"),
                                        item->getStringAttribute ("ItemId").upToFirstOccurrenceOf (".", false, false),
                                        findAllowedId (*item));
            texture.contents = item->getStringAttribute (contentsNoted).substring (0, LibraryHandler::lengthOfContents);
            textures.insert_or_assign (id, texture);
        }

    // The record is only there to satisfy the signature; setPreviewPath() works from the map.
    setPreviewPath (GbkProductData (kGrainbench));
}

juce::StringArray GBKSettings::GetAllTextureUIds() const
{
    juce::StringArray ids;

    // Textures whose package can't be opened are left out, so the list can be shorter than the
    // map.
    for (const auto& [source, texture] : textures)
        if (const TextureImporter package (texture.findPackage()); package.isOpen())
            ids.add (package.GetUniqueIdForTzX());

    return ids;
}

// The number of a volume, its version and the texture's own number, as the service reads them.
void GBKSettings::SetVolumeDependencyDescription (juce::StringArray& codes) const
{
    for (const auto& [source, texture] : textures)
    {
        const auto volume = texture.volumeName.upToFirstOccurrenceOf (" ", false, false).fromFirstOccurrenceOf ("V", false, false);
        const bool isLongVersion = texture.volumeVersion.length() == 2;
        // A volume of two digits and a version of one are filled up with a zero, and a longer
        // version takes a digit from the number. Volume "V12", version "1" and number 4711 give
        // DSGBK, 012, 01, 0000004711 and 00; with version "10" it is 012, 10, 000004711 and 00.
        // The cast keeps a negative number from bringing in a minus sign.
        codes.addIfNotAlreadyThere ("DSGBK" + (volume.length() == 2 ? "0" + volume : volume) + (isLongVersion ? String() : String ("0"))
                                    + texture.volumeVersion
                                    + String ((juce::uint32) texture.contentUniqueId).paddedLeft ('0', isLongVersion ? 9 : 10) + "00",
                                     true);
    }
}

//---- Stored

void GBKSettings::addCanvas (XmlElement& parent) const
{
    auto* canvas = parent.createNewChildElement ("Canvas");
    canvas->setAttribute ("Width", composition->width);
    canvas->setAttribute ("Height", composition->height);
    canvas->setAttribute ("Resolution", resolution);
    canvas->setAttribute ("RUnit", resolutionUnit);
    canvas->setAttribute ("CUnit", canvasUnit);
    canvas->setAttribute ("PresetName", presetName);
}

void GBKSettings::readCanvas (const XmlElement& parent)
{
    const auto* canvas = parent.getChildByName ("Canvas");

    if (canvas == nullptr)
        return;

    // Without the attribute the value is 0, which becomes 1, so a canvas is never without an area.
    composition->width = juce::jlimit (1, longestSideOfCanvas, canvas->getIntAttribute ("Width"));
    composition->height = juce::jlimit (1, longestSideOfCanvas, canvas->getIntAttribute ("Height"));
    // From here on, a missing attribute leaves the present value in place.
    resolution = canvas->getIntAttribute ("Resolution", resolution);
    resolutionUnit = (ResolutionUnit) canvas->getIntAttribute ("RUnit", resolutionUnit);
    canvasUnit = (SizeUnit) canvas->getIntAttribute ("CUnit", canvasUnit);
    presetName = canvas->getStringAttribute ("PresetName", presetName);
}

XmlElement GBKSettings::SaveSettingsAsLikeXML (bool full) const
{
    XmlElement root ("GBKSettings");
    addCanvas (root);

    if (full)
    {
        // The root takes ownership of both elements, hence release().
        root.addChildElement (presetData.parents.GetXml().release());
        root.addChildElement (GetXmlElementFor().release());
    }

    return root;
}

void GBKSettings::ReadSettingsValueAndUpdate (const XmlElement& root, bool full)
{
    if (root.getChildByName ("Canvas") == nullptr)
        return;

    if (full)
    {
        presetData.parents.LoadFromXml (root.getChildByName ("PARENTINFO"));

        if (const auto* preset = root.getChildByName ("PRESET"))
            LoadPresetXml (*preset);
    }

    // Comes last on purpose: LoadPresetXml() replaces the composition and with it the size, and
    // the canvas stored for the item has to win.
    readCanvas (root);
}

// The short form names the kind of item it is for and needs a record in "item"; the full form does
// without one. The order of the values is the one in which readSettingsFromFile() takes them.
bool GBKSettings::writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* item) const
{
    RecordWriter write (out);

    if (full)
        write (String ("SETT"), layout.tagNumber);
    else
        write (String ("NSET"), KvDataModel::GetCurrentVideoSettingsFileVersion(), item->itemProductType, item->productType,
               item->volumeName, item->getCategoryID());

    write (layout.version);
    // Text that couldn't be parsed when it was read goes back as it was, so saving the list again
    // doesn't destroy it.
    refused.isNotEmpty() ? write (refused) : write.document (textToReadAgain (SaveSettingsAsLikeXML (full)));
    return true;
}

bool GBKSettings::readSettingsFromFile (juce::InputStream& in, String&, bool full, ProductTypes)
{
    RecordReader read (in, 0);
    const auto tag = read.next<String>();

    // The short form is accepted only when short settings are wanted, while the full one serves
    // both. Its two leading values are skipped here, so that the next number is the product line
    // in either form.
    if (tag == "NSET" && ! full)
    {
        read.dropped (0);
        read.dropped (0);
    }
    else if (tag != "SETT")
        return false;

    if (read.next<int>() != layout.tagNumber)
        return false;

    if (tag == "NSET")
    {
        read.dropped (String());
        read.dropped (String());
    }

    read.dropped (0);

    const auto text = read.next<String>();
    const auto root = xml::parseOwn (text);
    // Kept only for full settings. After a successful reading it is empty again, and writing uses
    // the current values.
    refused = full && root == nullptr ? text : String();

    if (root != nullptr && root->hasTagName ("GBKSettings"))
        ReadSettingsValueAndUpdate (*root, full);

    // Also true when the text was of no use: the record has been read to its end and the stream
    // stands at what follows.
    return true;
}

// A list doesn't say what kind of item it is, and old ones lack the layers.
void GBKSettings::wasReadFromList (const KvProductData& data)
{
    const auto* record = dynamic_cast<const GbkProductData*> (&data);

    if (record == nullptr)
        return;

    isPresetLoaded = record->kind == GbkProductData::blend;
    sourceWidth = record->width > 0 ? record->width : composition->width;
    sourceHeight = record->height > 0 ? record->height : composition->height;

    if (textures.empty())
    {
        // Applying the record overwrites the canvas read from the list. It is set aside first, put
        // back afterwards, and the layers are then fitted to it.
        const auto canvas = SaveSettingsAsLikeXML (false);
        applySettingsFromProductData (data);
        ReadSettingsValueAndUpdate (canvas, false);
        ScaleLayers();
    }
    else if (! isPresetLoaded)
    {
        // A texture that filled its canvas goes on doing so, unless the user has placed it.
        auto& layer = *composition->GetLayerAt (0);
        // The only way to learn whether the stored scale is the filling one is to let the layer
        // fill the canvas and compare. If that gives 0.5 and 0.5 was stored, it was filled; with
        // 0.6 stored it wasn't. The stored scale is put back in both cases.
        const auto stored = layer.transformation.scale.value;
        // A layer that was moved or turned counts as placed, even if its scale happens to fill the
        // canvas.
        const bool isPlaced = layer.transformation.position.value != Vector3<double>() || layer.transformation.rotationZ.value != 0;
        ScaleComposition (layer, kAutoScaleToCanvas);
        const bool isFilled = std::abs (layer.transformation.scale.value.x - stored.x) < 0.001
                           && std::abs (layer.transformation.scale.value.y - stored.y) < 0.001;
        layer.transformation.scale.value = stored;

        if (isFilled && ! isPlaced)
            setScaleType (layer, kAutoScaleToCanvas);
    }
}
