/*
 * Holds the record, the settings and the renderer of figure clips that exist in low, medium and
 * high resolution. The record reads its sizes and mattes from the catalog and finds its movies in
 * a folder for each resolution. The settings take the size of the default resolution but show the
 * low clip as the preview. That size is also how the resolution is recognised later, so it must
 * stay equal to one in the record. For rendering, the movie and its matte are looked up again
 * under the root path and bound to the visible layers.
 */
#include <korvane3/products/figures/Umbralets.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/figures/ResolutionDialog.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/kit/RecordPieces.h>
#include <korvane3/products/loops/LibraryColumns.h>
#include <kit/ProductNumbers.h>

using juce::File;
using juce::String;

static const LineKeys catalogKeys
{
    { kUmbralets },
    { "topFolder", "previewtype", "previewColourId", "Invert", "dpi", "lowResx", "lowResy", "midResx", "midResy", "matteName",
      "matteContentId", "canBeOpndWthExtr", "thirdPartyPlugInInfo", "HighDiscID", "HighDiscNum", "MediumSize", "HighSize" }
};

//---- Record

void KvUmbraletsProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    LineRecordOf::fillFromCatalog (category, row);
    matteSourceFolder = category.parentPeerId;
    previewType = row.integer ("previewtype");
    low = { row.integer ("lowResx"), row.integer ("lowResy") };
    medium = { row.integer ("midResx"), row.integer ("midResy") };
    highDiscID = row.text ("HighDiscID");
    highDiscNum = row.integer ("HighDiscNum");
    invert = row.text ("Invert").equalsIgnoreCase ("true");
    matteName = row.text ("matteName");
    matteContentId = row.text ("matteContentId");
    previewColourId = row.text ("previewColourId");
    // An empty value means yes. Only "0" or "false", in whatever case, turns it off.
    canBeOpndWthExtr = ! row.text ("canBeOpndWthExtr").equalsIgnoreCase ("false") && row.text ("canBeOpndWthExtr") != "0";
    trapCodeData = RecordPieces::fromCatalog (row.text ("thirdPartyPlugInInfo"));
    // Zero or less leaves the dpi that the record already has.
    dpi = row.integer ("dpi") > 0 ? row.integer ("dpi") : dpi;

    // Volumes are listed together, each with its own previews.
    option = category.option;
    // Despite its name this ends as the path of the preview file, not of a folder.
    catalogFolder = category.catalogFolder + "/" + getPreviewFileName();
}

String KvUmbraletsProductData::getAttributeText (const String& column) const
{
    return getLibraryText (*this, column).value_or (LineRecordOf::getAttributeText (column));
}

int KvUmbraletsProductData::GetPasteOtionFor (const KvProductData& other) const
{
    return other.productType == kUmbralets && itemProductType == kUmbralets ? 1 : 0;
}

std::optional<KvVideoProductData::SourceFile> KvUmbraletsProductData::getTrackMatte() const
{
    // Built from sourceFileName and the category's parentPeerId. matteName has no part in it.
    return sourceFileName.isNotEmpty() ? std::optional (SourceFile { matteSourceFolder, sourceFileName }) : std::nullopt;
}

// One list serves both reading and writing, so its order is the stored form. Moving, adding or
// dropping a line shifts what comes after it, and records that are already stored would be read
// into the wrong fields.
template <typename Self, typename Archive>
void KvUmbraletsProductData::fields (Self& r, Archive& archive)
{
    using namespace RecordPieces;
    int next = 0;
    // Each call takes the next slot, so values without a field of their own are written back as
    // they were read. There are six calls, and r.unknown must have room for them.
    const auto unknown = [&] { archive (r.unknown[next++]); };

    archive (r.categoryId);
    movieFields (r, archive);
    unknown();
    archive (r.sourceFileName, r.matteSourceFolder, r.previewType);
    unknown();
    flag (archive, r.invert);
    unknown();
    unknown();
    unknown();
    names (archive, r.trapCodeData);
    unknown();
    archive (r.matteName, r.previewColourId, r.matteContentId);
    flag (archive, r.canBeOpndWthExtr);
    archive (r.low.x, r.low.y, r.medium.x, r.medium.y, r.highDiscNum, r.highDiscID);
}

// The base calls it for both ways.
template void KvUmbraletsProductData::fields (const KvUmbraletsProductData&, RecordWriter&);
template void KvUmbraletsProductData::fields (KvUmbraletsProductData&, RecordReader&);

//---- Resolutions

String KvUmbraletsProductData::GetFolderNameOnInstallationType (InstallationType type)
{
    return type == kInstallLow ? "Low"
         : type == kInstallMedium ? "Medium"
         : type == kInstallHigh ? "High"
         : type == kInstallFull ? "Projects" : "";
}

juce::Point<int> KvUmbraletsProductData::getSize (InstallationType type) const
{
    const auto size = type == kInstallLow ? low : type == kInstallMedium ? medium : juce::Point<int>();
    // A size that is missing or only half given falls back to the record's own: medium at 1500 x 0
    // gives width x height, just as high does.
    return size.x > 0 && size.y > 0 ? size : juce::Point<int> (width, height);
}

InstallationType KvUmbraletsProductData::getResolutionOf (int sourceWidth, int sourceHeight) const
{
    const juce::Point<int> size (sourceWidth, sourceHeight);
    // The way back from getSize, by exact comparison. With medium at 1500 x 844, that size gives
    // medium, but 1498 x 844 gives high, as does each size that matches neither. If low and medium
    // are equal, low wins.
    return size == low ? kInstallLow : size == medium ? kInstallMedium : kInstallHigh;
}

// Some volumes have a folder for each category in it.
File KvUmbraletsProductData::findIn (const File& folder, const String& name) const
{
    if (folder == File() || name.isEmpty())
        return {};

    // For category "12" and "A.mov" this tries "12/A.mov" and then "A.mov". Without a category
    // both paths are the same.
    for (const auto& path : { categoryId.isNotEmpty() ? categoryId + "/" + name : name, name })
        if (const auto file = findBrought (folder, path); file.existsAsFile())
            return file;

    return {};
}

File KvUmbraletsProductData::getInstalledFolder() const
{
    String folder;
    auto play = kPreviewsOnWeb;
    getPreviewsInstallPath (folder, play);
    // JUCE expects an absolute path when a File is made from a string, so an empty or relative
    // answer becomes an empty File, which findIn turns down.
    return File::isAbsolutePath (folder) ? File (folder) : File();
}

File KvUmbraletsProductData::getInstalled (InstallationType type) const
{
    // Gives an empty File when the clip isn't there, so callers can go straight to existsAsFile.
    return findIn (findBelow (getInstalledFolder(), GetFolderNameOnInstallationType (type)), getItemID() + ".mov");
}

bool KvUmbraletsProductData::isValidPath (const String& folder) const
{
    return File::isAbsolutePath (folder) && findIn (File (folder), getItemID() + ".mov") != File();
}

//---- Settings

static const SettingsRow defaults { .canvases = { { 1920, 1080, 29.97, 1.0, "Source Resolution" } }, .audioPreset = "DV Quality",
                                    .scaleType = kAutoFitToCanvas, .layers = 0, .layersAlike = true };
static const SettingsLayout settingsLayout { .tagNumber = 10, .accepted = { kUmbralets },    // the line took the form over from Kinetiles
                                             .blocks = { Blocks::sharedSources, Blocks::composition, Blocks::trackMatte, Blocks::layers,
                                                         Blocks::misc },
                                             .xml = { .sound = XmlForm::beside, .audioIndex = true, .trackMatte = true } };
static constexpr OutputLayout outputLayout { .soundElement = true, .factoryFields = NoField, .factoryPreset = "Custom" };

KvUmbraletsItemOutputSettings::KvUmbraletsItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

KvUmbraletsSettings::KvUmbraletsSettings() : LineSettingsOf (defaults, settingsLayout)
{
    renderTrackMatte = useSourceResolution = true;
}

void KvUmbraletsSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* figure = dynamic_cast<const KvUmbraletsProductData*> (&data);

    if (figure == nullptr)
        return;

    // High stands in as long as no default has been chosen.
    const auto size = figure->getSize (getDefaultResolution().value_or (kInstallHigh));
    auto& c = *composition;
    // Goes before the lines below, which replace the canvas size and duration with those of the
    // clip. With medium at 1500 x 844, both the composition and the source size become 1500 x 844.
    fitCanvas (*figure);
    videoPreset = defaults.canvases.back().videoPreset;
    c.width = sourceWidth = size.x;
    c.height = sourceHeight = size.y;
    c.duration = originalDuration = getFrames (*figure);
    // Frames count from 0, so a clip of 300 frames ends at 299. The layer's outPoint follows the
    // same rule.
    outPoint = (float) c.duration - 1;

    auto* layer = c.AddLayer (-1, Layer::videoLayer);
    setScaleType (*layer, row.scaleType);
    giveNewSource (*layer, SOURCE_TYPE::movie);
    layer->outPoint = originalDuration - 1;
    layer->createUI = true;
    // Comes last, because it walks the layers, passes over those without a source and copies the
    // source size set above.
    setPreviewPath (data);
}

void KvUmbraletsSettings::setPreviewPath (const KvProductData& data)
{
    const auto* figure = dynamic_cast<const KvUmbraletsProductData*> (&data);

    if (figure == nullptr)
        return;

    const auto folder = figure->getInstalledFolder(),
        previews = findBelow (folder, KvUmbraletsProductData::GetFolderNameOnInstallationType (kInstallLow));
    // Set even when no layer has a source, as it depends on the record alone.
    trackMatteSupported = figure->getTrackMatte().has_value();

    for (auto* layer : composition->GetAllLayers())
    {
        showPreview (*layer, *figure, figure->getInstalled (kInstallLow), folder != File());
        auto* source = getSource (layer);

        if (source == nullptr)
            continue;

        source->alphaType = Premultiplied;
        // The low clip is what is shown, but the source carries the size of the chosen resolution.
        source->width = sourceWidth;
        source->height = sourceHeight;
        // Cleared first, so that a matte from an earlier call doesn't stay when the item isn't
        // downloaded.
        source->matteSource.reset();

        // Two files are offered for the matte: matteName from the low folder, and the preview file
        // from the installed folder. The second is an empty File unless there is a matteContentId.
        if (isDownloaded)
            giveMatte (*source, figure->previewColourId, { figure->findIn (previews, figure->matteName),
                                                           figure->matteContentId.isNotEmpty()
                                                               ? folder.getChildFile (figure->getPreviewFileName()) : File() });
    }
}

void KvUmbraletsSettings::writeMisc (SettingsWriter& write) const    { MiscBlock::elementWithMatte (*this, number, write); }
void KvUmbraletsSettings::readMisc (SettingsReader& read)            { MiscBlock::elementWithMatte (*this, number, read); }

//---- Renderer

bool KvUmbraletsRenderer::bindMedia (const KvVideoProductData& data, const KvVideoItemSettings& settings, Composition& copy)
{
    const auto& figure = static_cast<const KvUmbraletsProductData&> (data);
    const auto name = figure.getItemID() + ".mov";
    // For a figure from a container this always gives an empty File, so the movie is then bound by
    // its name alone, without a category folder.
    const auto find = [&] (const String& file) { return figure.isFromContainer() ? File() : figure.findIn (File (rootPath), file); };
    const auto movie = find (name);
    // findIn doesn't say where it found the movie, so its parent folder is compared with the root.
    // Under root "High", "High/12/A.mov" was found in the category's folder, and "High/A.mov"
    // wasn't.
    const bool isInCategory = movie != File() && movie.getParentDirectory() != File (rootPath);

    for (auto* layer : copy.GetAllLayers())
    {
        if (! layer->visible)
            continue;

        auto* source = bindMovie (*layer, figure, KvVideoProductData::SourceFile { isInCategory ? figure.categoryId : String(), name });

        // One visible layer without its movie fails the whole binding, while hidden layers are
        // passed over and can't fail it.
        if (source == nullptr)
            return false;

        // Unless both numbers are above zero, the source keeps the size it had after bindMovie.
        if (settings.sourceWidth > 0 && settings.sourceHeight > 0)
        {
            source->width = settings.sourceWidth;
            source->height = settings.sourceHeight;
        }

        // The item's own "_Matte.mov" is offered first and the record's matteName second, both
        // from the folder being rendered and not from the previews.
        if (! figure.isFromContainer())
            giveMatte (*source, figure.previewColourId, { find (figure.getItemID() + "_Matte.mov"), find (figure.matteName) });

        takeSpeed (*layer, settings);
    }

    return true;
}
