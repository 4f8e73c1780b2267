/*
 * Keeps what stills in packages have in common: canvas settings, output settings, and the pictures
 * that batches and cells show for them. The settings are filled from a product record or a
 * preference, and the XML methods leave the common part to the base class and add the values of
 * StillCanvasValues or StillOutputValues. Output values also pass through a binary writer and
 * reader. Each pair of write and read must agree on names and order, so a new value has to be
 * added to both sides.
 */
#include <korvane3/products/cutouts/PackagedStills.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/records/StillSize.h>
#include <korvane3/presets/TextureImporter.h>
#include <platform/Leftovers.h>
#include <platform/MadeFiles.h>

using juce::File;
using juce::String;

std::shared_ptr<File> makeFolderForNow()
{
    const auto folder = File::createTempFile ({});
    // Noted before it is created, so the folder is never on disk without Leftovers having been
    // told of it.
    desktop::Leftovers::note (folder);
    folder.createDirectory();
    return { new File (folder), [] (const File* old)
    {
        // The same rule at the end: the folder is removed first and the note after it, so a
        // program that stops between the two still has the note.
        desktop::removePrivateFolder (*old);
        desktop::Leftovers::forget (*old);
        delete old;
    } };
}

//---- Settings

PackagedStillSettings::PackagedStillSettings (const SettingsRow& settingsRow,
                                              const SettingsLayout& settingsLayout) : LineSettings (settingsRow, settingsLayout)
{
    // An inherited member cannot stand in the initialiser list, so it is set here, once the bases
    // are built.
    isStill = true;
}

void PackagedStillSettings::applyDefaultSettings (ProductTypes line)
{
    LineSettings::applyDefaultSettings (line);
    // Assigning a fresh StillCanvasValues resets that whole part at once; a field added there
    // later needs no change here.
    static_cast<StillCanvasValues&> (*this) = {};
}

// The canvas takes the size of the picture pixel for pixel: a record of 1200 by 800 gives a
// composition of 1200 by 800 with square pixels.
void PackagedStillSettings::fitCanvas (const KvVideoProductData& picture)
{
    composition->width = picture.width;
    composition->height = picture.height;
    composition->pixelAspect = 1;
}

void PackagedStillSettings::applySettingsFromProductData (const KvProductData& data)
{
    // Comes before the loop, so that names and loop flags which the base may set on the layers are
    // replaced below and not the other way round.
    LineSettings::applySettingsFromProductData (data);

    for (auto* layer : composition->GetAllLayers())
    {
        layer->name = juce::String (layer->index);
        layer->loopableMovie = false;
    }

    // A record without a usable density counts as 300: resDpi 72 stays 72, while 0 or -1 becomes
    // 300. For data that is no PackagedStill the resolution stays as it was.
    if (const auto* picture = dynamic_cast<const PackagedStill*> (&data))
        resolution = picture->resDpi > 0 ? picture->resDpi : 300;
}

// The defaults say how large a picture becomes, not how large its canvas is.
bool PackagedStillSettings::applyDefaultSettingsFromPreference (const ItemProductSettings& preferences)
{
    const auto* chosen = dynamic_cast<const PackagedStillSettings*> (preferences.itemSettings.get());

    // Missing settings, those of another kind and this object itself are turned down before
    // anything has changed.
    if (chosen == nullptr || chosen == this)
        return false;

    showWholePicture (*this, getPartOfSource (*chosen));

    // A preference whose resolution is 0 or less does not replace the one taken from the record;
    // the two units below are copied in any case.
    if (chosen->resolution > 0)
        resolution = chosen->resolution;

    canvasUnit = chosen->canvasUnit;
    resolutionUnit = chosen->resolutionUnit;
    return true;
}

void PackagedStillSettings::setPreviewPath (const KvProductData& data)
{
    LineSettings::setPreviewPath (data);
    // Comes after the base call, since openPackage reads the file from the source of the first
    // layer.
    openPackage();
}

void PackagedStillSettings::openPackage()
{
    // Needs a composition with at least one layer, as the layer is used without a check. A source
    // that is not found, or is not an image, is left alone.
    if (auto* source = Project::GetInstance().GetSourceWithId (composition->GetLayerAt (0)->GetSourceId()); source != nullptr
         && source->type == SOURCE_TYPE::image)
        TextureImporter (source->file).showPicture (*source);
}

void PackagedStillSettings::assignOwnValues (const LineSettings& other)
{
    // Settings of another line carry no such values; then the present ones stay.
    if (const auto* same = dynamic_cast<const PackagedStillSettings*> (&other))
        static_cast<StillCanvasValues&> (*this) = *same;
}

bool PackagedStillSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    // The own values go into a child element, while the base writes to the parent itself, so the
    // two do not mix their attributes.
    auto* own = parent.createNewChildElement ("Canvas");
    own->setAttribute ("Resolution", resolution);
    own->setAttribute ("RUnit", resolutionUnit);
    own->setAttribute ("CUnit", canvasUnit);
    own->setAttribute ("PresetName", presetName);
    return LineSettings::writePrefernceXml (parent);
}

bool PackagedStillSettings::readPrefernceXml (const juce::XmlElement& element, bool isItemSettings)
{
    if (const auto* own = element.getChildByName ("Canvas"))
    {
        // Each attribute has the present value as its default, so one that is missing changes
        // nothing. The names must match those in writePrefernceXml.
        resolution = own->getIntAttribute ("Resolution", resolution);
        resolutionUnit = (ResolutionUnit) own->getIntAttribute ("RUnit", resolutionUnit);
        canvasUnit = (SizeUnit) own->getIntAttribute ("CUnit", canvasUnit);
        presetName = own->getStringAttribute ("PresetName", presetName);
    }

    return LineSettings::readPrefernceXml (element, isItemSettings);
}

//---- Output

static constexpr OutputLayout outputLayout { .factoryFormat = kFormatPng, .factoryFields = NoField };

PackagedStillOutput::PackagedStillOutput() : LineOutputSettings (outputLayout) {}

PackagedStillOutput& PackagedStillOutput::operator= (const KvOutputSettings& other)
{
    KvVideoOutputSettings::operator= (other);

    // Asks for StillOutputValues and not for this class, so any output settings that carry these
    // values can hand them over.
    if (const auto* same = dynamic_cast<const StillOutputValues*> (&other))
        static_cast<StillOutputValues&> (*this) = *same;

    return *this;
}

void PackagedStillOutput::writeOwnValues (SettingsWriter& write) const
{
    // readOwnValues takes the values in this same order; a change here has to be made there too.
    write (scalingQuality, imageQuality);
    write.littleEndian (renderType);
}

// Only a number from FILTER_BOX to FILTER_LANCZOS3 becomes that filter; one outside, such as -1,
// ends as FILTER_LANCZOS3.
static FREE_IMAGE_FILTER asFilter (int stored)
{
    return stored >= FILTER_BOX && stored <= FILTER_LANCZOS3 ? (FREE_IMAGE_FILTER) stored : FILTER_LANCZOS3;
}

void PackagedStillOutput::readOwnValues (SettingsReader& read)
{
    // Read into a plain int, so that a stored number out of range meets asFilter before it can
    // become a filter.
    int filter = scalingQuality;
    read (filter, imageQuality);
    scalingQuality = asFilter (filter);
    // renderType keeps its present value when the reader does not run this step.
    read.above (17, [&] { read.littleEndian (renderType); });
}

// Other versions write the documents folder for none. One that the user has chosen ends in a slash.
static String folderToStore (const String& own, const String& usual)
{
    return own.isEmpty() ? usual : own == usual ? File::addTrailingSeparator (own) : own;
}

// Undoes folderToStore. With "/docs" as the usual folder, none is stored as "/docs" and comes back
// as none; a chosen "/docs" is stored as "/docs/" and comes back as "/docs"; "/art" stays "/art"
// both ways.
static String folderFrom (const String& stored, const String& usual)
{
    return stored == usual ? String() : stored == File::addTrailingSeparator (usual) ? usual : stored;
}

bool PackagedStillOutput::writePrefernceOutputXml (juce::XmlElement& parent) const
{
    // The base has to come first: the element that gets the attributes below is looked up in the
    // parent after it and used without a check.
    if (! LineOutputSettings::writePrefernceOutputXml (parent))
        return false;

    auto* element = parent.getChildByName ("outputSettings");
    element->setAttribute ("ScalingQuality", scalingQuality);
    element->setAttribute ("ImageQuality", imageQuality);
    element->setAttribute ("RenderType", renderType);
    element->setAttribute ("PsdSaveLocation", folderToStore (documentLocation, documentsFolder()));
    element->setAttribute ("AISaveLocation", folderToStore (vectorLocation, documentsFolder()));
    return true;
}

bool PackagedStillOutput::readPrefernceOutputXml (const juce::XmlElement& parent)
{
    if (const auto* element = parent.getChildByName ("outputSettings"))
    {
        scalingQuality = asFilter (element->getIntAttribute ("ScalingQuality", scalingQuality));
        imageQuality = (Quality) element->getIntAttribute ("ImageQuality", imageQuality);
        renderType = element->getIntAttribute ("RenderType", renderType);
        // Unlike the values above, a folder whose attribute is missing does not keep its present
        // value: the empty text passes through folderFrom and means none.
        documentLocation = folderFrom (element->getStringAttribute ("PsdSaveLocation"), documentsFolder());
        vectorLocation = folderFrom (element->getStringAttribute ("AISaveLocation"), documentsFolder());
    }

    return LineOutputSettings::readPrefernceOutputXml (parent);
}

//---- Thumbnails

juce::Image PackagedStillImages::findImage (const KvProductData& picture) const
{
    String folder;
    auto option = kPreviewsOnWeb;
    picture.getPreviewsInstallPath (folder, option);
    // A path that is not absolute gives an empty image, and nothing is searched on disk.
    return File::isAbsolutePath (folder)
               ? TextureImporter (findBelow (File (folder), picture.getPreviewFileName())).GetThumbnailImageForTzX() : juce::Image();
}

ThumbnailPlace PackagedStillCell::findThumbnail()
{
    const auto& package = item->productData->catalogFolder;
    // File expects an absolute path, so any other text gives an empty place and not a file in the
    // working directory.
    return File::isAbsolutePath (package) ? ThumbnailPlace { File (package) } : ThumbnailPlace();
}

String PackagedStillCell::getCaption() const
{
    const auto name = item->productData->getItemName();
    return name.isNotEmpty() ? name : FolderCell::getCaption();
}

void PackagedStillCell::paintBehind (juce::Graphics& g)
{
    // Folders keep the look of FolderCell. Behind a still the picture box is filled black, which
    // shows wherever the picture is transparent or leaves the box uncovered.
    if (isFolder())
        return FolderCell::paintBehind (g);

    g.setColour (juce::Colours::black);
    g.fillRect (getPictureBox());
}
