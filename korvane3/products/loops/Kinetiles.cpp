#include <korvane3/products/loops/Kinetiles.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/products/kit/MiscBlock.h>

static const SettingsRow defaults { .canvases = { { 720, 486, 29.97, 0.9, "Source Resolution" } }, .audioPreset = "DV Quality", .zoom = 50,
                                    .scaleType = kAutoFitToCanvas, .sounds = 1, .takesRate = false };
static const SettingsLayout settingsLayout { .tagNumber = kKinetiles, .accepted = { kKinetiles }, .version = 5, .soundsSinceList = KvKtlProductData::lastListWithoutSounds,
                                             .soundsSinceLayout = 4, .trackMatte = true };
static constexpr OutputLayout outputLayout { .presetAgain = true, .soundsSinceList = KvKtlProductData::lastListWithoutSounds };

//---- Record

void KvKtlProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordWithSounds::fillFromCatalog (category, row);
    matteName = row.text ("matteName");
    parentPeerId = category.parentPeerId;
}

void KvKtlProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    RecordWithSounds::takePackageSettings (settings);

    for (const auto& part : settings.children)
        if (part.fType == TzSettingsProductData::matte)
            matteName = part.id + "." + part.srcSFX;
}

std::span<const KvVideoProductData::Resolution> KvKtlProductData::resolutions() const
{
    static constexpr Resolution known[] { { "ntsc", 720, 486, 1 }, { "pal", 720, 576, 2 } };
    return known;
}

static bool isConverted (const KvProductData& data)    { return data.itemProductType == kCutbenchPro || data.itemProductType == kMoodbench; }

static bool hasFramesBesideClips (const KvProductData& data)
{
    return KorvaneDB::getKTLVolumeType (data.volumeName, data.volumeVersion).equalsIgnoreCase ("Frames");
}

bool KvKtlProductData::hasMatteMovie() const    { return matteName.isNotEmpty() && (isFromContainer() || isConverted (*this) || hasFramesBesideClips (*this)); }
juce::String KvKtlProductData::getMatteFolder() const    { return isConverted (*this) ? parentId : parentPeerId; }

//---- Settings

KvKtlSettings::KvKtlSettings() : LineSettingsOf (defaults, settingsLayout)
{
    crossDissolveEditable = false;
    renderTrackMatte = true;
    useSourceResolution = true;
}

void KvKtlSettings::setPreviewPath (const KvProductData& data)
{
    LineSettings::setPreviewPath (data);
    const auto* clip = dynamic_cast<const KvKtlProductData*> (&data);
    trackMatteSupported = clip != nullptr && clip->hasMatteMovie();
}

void KvKtlSettings::takeOwnValues (const LineSettings& other)    { renderTrackMatte = other.renderTrackMatte; }

template <typename Settings, typename Archive>
static void misc (Settings& settings, Archive& archive)
{
    MiscBlock::timing (settings, archive);
    MiscBlock::canvas (settings, archive);
    MiscBlock::output (settings, archive);
    archive.above (KvKtlProductData::lastListWithoutSounds, [&]
    {
        archive.aboveLayout (4, [&]
        {
            MiscBlock::sound (settings, archive);
            archive.inList ([&] { archive (settings.hasSoundEffect); });
        });
    });
}

void KvKtlSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }
void KvKtlSettings::readMisc (SettingsReader& read)            { misc (*this, read); }

KvKtlItemOutputSettings::KvKtlItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

//---- Rendering

// The movie of the matte is written beside the picture, as the item shows it but without its effects.
std::vector<PassRenderer::Pass> KvKtlRenderer::makePasses (const KvVideoProductData& clip, const KvVideoItemSettings& settings, KvVideoOutputSettings& output)
{
    auto passes = PassRenderer::makePasses (clip, settings, output);
    const auto& element = static_cast<const KvKtlProductData&> (clip);

    if (! settings.renderTrackMatte || ! element.hasMatteMovie())
        return passes;

    auto matte = output.engineSettings->CreateCopy();
    const bool isSequence = matte->_outputFormat == OutputFormatImageSequence;
    const auto path = juce::File (output.saveLocation).getChildFile (output.saveName + "_matte").getFullPathName();
    matte->_outputFileName = isSequence ? getUniqueOutputFolderName (path) : getUniqueOutputFilename (path, ".mov");
    matte->_renderAlphaSeparately = matte->_renderOnlyAlpha = matte->_hasAudio = false;
    matte->SetDepth (24);

    passes.push_back ({ element.matteName.upToFirstOccurrenceOf (".", false, false), std::move (matte), [this, &element, &settings] (Composition& c)
    {
        c.DeleteAllAudioLayers();
        auto& layer = *c.GetLayerAt (0);
        layer.DeleteAllEffect();
        bindMovie (layer, element, settings, element.matteName, element.getMatteFolder());
    } });
    return passes;
}

//---- Browser

KvKtlBrowserUI::KvKtlBrowserUI() : GridPage (usualColumns ({ { "Noisewell", 50 } })) {}

// Volumes with numbered frames keep their previews in the folders of the sources.
PreviewFiles KvKtlFacade::previewFiles (KvBatchItemDS& item, const juce::String& folder)
{
    const auto& clip = static_cast<const KvKtlProductData&> (*item.productData);
    const auto inFolder = folder + "/" + clip.parentId + "/" + clip.getPreviewFileName();
    return clip.parentId.isNotEmpty() && juce::File::isAbsolutePath (inFolder) && juce::File (inFolder).existsAsFile() ? PreviewFiles { inFolder, {} }
                                                                                                                      : KvFacade::previewFiles (item, folder);
}
