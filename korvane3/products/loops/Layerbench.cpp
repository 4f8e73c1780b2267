#include <korvane3/products/loops/Layerbench.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <kit/ProgramFolders.h>

using juce::Colour;
using juce::String;

static const SettingsRow defaults { .canvases = { { 720, 486, 30, 1.0, "Source Resolution" } }, .zoom = 25, .halvedAt60 = false };
static const SettingsLayout settingsLayout { .tagNumber = kLayerbench, .accepted = { kLayerbench }, .mattes = true };
static constexpr OutputLayout outputLayout { .presetAgain = true };

//---- Record

void KvLBKProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordWithSpeeds::fillFromCatalog (category, row);
    matteName = row.text ("matteName");
    removeColorMateId = row.text ("removeColorMateId");
    sourceColourId = row.text ("sourceColourId");
    duration = row.text ("duration");

    if (const auto colour = row.text ("previewColourId"); colour.isNotEmpty())
        previewColour = Colour::fromString (colour).withAlpha (1.0f);
}

std::vector<KvProductData::Switch> KvLBKProductData::getSwitches (const String& column) const
{
    return column != "Matte" ? RecordWithSpeeds::getSwitches (column) : HasMatte() ? std::vector<Switch> { { "Matte_enabled.png", "Matte Channel", ! matteEnabled } }
                                                                                   : std::vector<Switch>();
}

bool KvLBKProductData::useSwitch (const String& column, int index)
{
    if (column != "Matte" || ! HasMatte())
        return RecordWithSpeeds::useSwitch (column, index);

    matteEnabled = ! matteEnabled;
    return true;
}

bool KvLBKBrowserController::BrowserControlMatteButtonClick (KvBatchItems& items, bool isOn)
{
    for (auto* item : items)
        if (auto* clip = dynamic_cast<KvLBKProductData*> (item->productData.get()))
            clip->matteEnabled = isOn;

    return false;
}

//---- Settings

KvLBKSettings::KvLBKSettings() : LineSettingsOf (defaults, settingsLayout)
{
    alphaRenderTypeChoice = true;
    showFrameBlending = showSpeed = showCrossDissolve = false;
    useSourceResolution = true;
}

Source* KvLBKSettings::getSource() const
{
    const auto* layer = composition->GetLayerAt (0);
    return layer != nullptr ? Project::GetInstance().GetSourceWithId (layer->GetSourceId()) : nullptr;
}

void KvLBKSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const KvLBKProductData*> (&data);

    if (clip == nullptr)
        return;

    trackMatteSupported = clip->HasMatte() || clip->sourceColourId.isNotEmpty();
    premultiplyColour = clip->removeColorMateId;
    previewSpeed = clip->GetSelectedPreviewOption();
    LineSettingsOf::applySettingsFromProductData (data);
    ChangeAlphaRenderType (clip->matteEnabled ? kAlphaEmbedded : kNoAlpha);
}

// What the source's matte does with it.
void KvLBKSettings::ChangeAlphaRenderType (AlphaRenderTypes type)
{
    if (type < kAlphaEmbedded || type > kAlphaOnly || (type == kAlphaOnly && ! trackMatteSupported))
        return;

    enum { nothing, replaces, cuts };
    KvVideoItemSettings::ChangeAlphaRenderType (type);

    if (auto* source = getSource())
        source->sourceOption = type == kAlphaOnly ? replaces : type == kNoAlpha ? nothing : cuts;
}

// The slowest previews show every frame, whatever speed is chosen.
void KvLBKSettings::setPreviewPath (const KvProductData& data)
{
    const auto* record = dynamic_cast<const KvLBKProductData*> (&data);
    auto* source = getSource();

    if (record == nullptr || source == nullptr)
        return;

    KvLBKProductData clip (*record);
    clip.SetSelectedPreviewOption (clip.speeds.getSlowest());
    LineSettingsOf::setPreviewPath (clip);

    if (premultiplyColour.isNotEmpty())
        source->preMulColor = Colour::fromString (premultiplyColour);

    source->matteSource.reset();

    if (clip.sourceColourId.isNotEmpty())
    {
        source->matteSource = std::make_unique<Source> (*source);
        source->type = SOURCE_TYPE::solid;
        source->solidColor = Colour::fromString (clip.sourceColourId);
    }
    else if (clip.HasMatte())
    {
        const auto preview = source->file.getSiblingFile (clip.getItemID() + "_Matte.mov");
        source->matteSource = std::make_unique<Source> (*source);

        if (isDownloaded && preview.existsAsFile())
            source->matteSource->file = preview;
        else
            source->matteSource->type = SOURCE_TYPE::solid, source->matteSource->solidColor = juce::Colours::white;
    }
}

void KvLBKSettings::setStretch (float percent, const KvProductData* data)
{
    LineSettingsOf::setStretch (percent, data);
    disableAudio = percent != 100 || composition->fps == 15.0;
}

void KvLBKSettings::takeOwnValues (const LineSettings& other)
{
    const auto& same = static_cast<const KvLBKSettings&> (other);
    showFrameBlending = same.showFrameBlending;
    alphaRenderTypeChoice = same.alphaRenderTypeChoice;
    showSpeed = same.showSpeed;
}

template <typename Self, typename Archive>
void KvLBKSettings::misc (Self& s, Archive& archive)
{
    MiscBlock::timing (s, archive);
    archive (s.videoPreset);
    archive.inList ([&] { archive (s.sourceWidth, s.sourceHeight); });
    archive (s.useSourceResolution, s.renderAlphaSeparately);
    archive.inList ([&] { archive (s.previewSpeed, s.alphaRenderTypeChoice, s.showFrameBlending, s.showSpeed, s.trackMatteSupported, s.alphaRenderType); });

    if (archive.isList)
    {
        archive.above (11, [&] { archive (s.globalVideoSettings); });
        archive.above (19, [&] { archive (s.premultiplyColour); });
    }
    else
    {
        archive.aboveLayout (3, [&] { archive (s.globalVideoSettings); });
    }
}

void KvLBKSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }

void KvLBKSettings::readMisc (SettingsReader& read)
{
    misc (*this, read);

    if (auto* source = getSource(); source != nullptr && premultiplyColour.isNotEmpty())
        source->preMulColor = Colour::fromString (premultiplyColour);

    ChangeAlphaRenderType (alphaRenderType);
}

KvLBKItemOutputSettings::KvLBKItemOutputSettings() : LineOutputSettingsOf (outputLayout)    { engineSettings->_fieldOption = NoField; }

//---- Rendering

bool KvLBKRenderer::bindMedia (const KvVideoProductData& data, const KvVideoItemSettings& settings, Composition& copy)
{
    const auto& clip = static_cast<const KvLBKProductData&> (data);
    auto* layer = copy.GetLayerAt (0);

    if (layer == nullptr || ! bindMovie (*layer, clip, settings, clip.getItemID() + ".mov", clip.parentId))
        return false;

    auto& source = *Project::GetInstance().GetSourceWithId (layer->GetSourceId());
    source.matteSource.reset();

    if (settings.alphaRenderType == kNoAlpha)
        return true;

    if (clip.sourceColourId.isNotEmpty())
    {
        source.matteSource = std::make_unique<Source> (source);
        source.type = SOURCE_TYPE::solid;
        source.solidColor = Colour::fromString (clip.sourceColourId);
    }
    else if (clip.HasMatte())
    {
        source.matteSource = std::make_unique<Source> (source);
        return findMedia (*source.matteSource, clip, rootPath, clip.parentId, clip.matteName);
    }

    return true;
}

// The matte alone is the only output then, and named as if it stood beside the picture.
std::vector<PassRenderer::Pass> KvLBKRenderer::makePasses (const KvVideoProductData& clip, const KvVideoItemSettings& settings, KvVideoOutputSettings& output)
{
    auto passes = PassRenderer::makePasses (clip, settings, output);

    if (settings.alphaRenderType == kAlphaOnly)
    {
        auto& matte = *passes.front().settings;
        const auto path = juce::File (output.saveLocation).getChildFile (output.saveName + "_alpha").getFullPathName();
        outputPath = matte._outputFormat == OutputFormatImageSequence ? getUniqueOutputFolderName (path) : getUniqueOutputFilename (path, ".mov");
        matte._outputFileName = outputPath;
        passes.resize (1);
    }

    return passes;
}

bool KvLBKRenderer::SetFieldOption (double frameRate, float speedPercent, FieldOptions& fields)
{
    const bool changed = PassRenderer::SetFieldOption (frameRate, speedPercent, fields);

    if (speedPercent != 100)
        return changed;

    fields = NoField;
    return true;
}
