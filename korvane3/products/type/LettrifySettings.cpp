#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/products/type/LettrifyProductData.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/text/glyphs/TypeFaceCache.h>
#include <platform/desktop/Fonts.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFileReader.h>

using juce::File;
using juce::String;
using juce::XmlElement;

LettrifySettings::LettrifySettings()
{
    createComposition();
    isStill = zoomToFit = true;
    showSpeed = showFrameBlending = showCrossDissolve = false;
    editor.setMultiLine (true, true);
    editor.setReturnKeyStartsNewLine (true);
    editor.SetBackgroundStatus (colourBackground);
    editor.SetBackGroundColour (juce::Colours::black);
    applyDefaultSettings (kTzFonts);
}

LettrifySettings::~LettrifySettings()    { deleteSources(); }

void LettrifySettings::deleteSources()
{
    for (auto* source : std::exchange (sources, {}))
        Project::GetInstance().DeleteSource (source);
}

//---- Letters

void LettrifySettings::loadFace()
{
    const bool hasPictures = kind == typeface && glyphPictures != File();
    const auto shared = hasPictures ? TypeFaceCache::GetFromFile (glyphPictures) : TypeFaceCache::GetFromFont (font.withHeight (typefaceHeight));

    if (shared == nullptr)
    {
        juce::Logger::writeToLog ("No letters in " + (hasPictures ? glyphPictures.getFullPathName() : font.getTypefaceName()));
        return;
    }

    face = std::make_shared<QFontFace> (*shared);

    if (hasPictures)
    {
        face->SetLayerPreviewPath (sharpPictures.getFullPathName());
        face->SetDraftPreviewPath (drafts.getFullPathName());
    }

    face->SetComposition (composition->GetAllLayers().isEmpty() ? nullptr : composition.get());

    constexpr float initialHeight = 200;
    CgFont cgFont (face);
    cgFont.setHeight (initialHeight);
    editor.applyFontToAllText (font.withHeight (initialHeight), cgFont, ! editor.isEmpty());
}

// White letters, to which the user adds effects.
void LettrifySettings::makePlainLook()
{
    kind = systemFont;
    auto* source = sources.emplace_back (Project::GetInstance().AddSource (SOURCE_TYPE::glyphText));
    auto& layer = *composition->AddLayer (source->id, Layer::plainLayer);
    layer.name = "Letters";
    layer.glyphProperties._FillStyle._cColour = juce::Colours::white;
    layer.glyphProperties._sStrokeStyle._bIsEnabled = false;
    setFont (font);
}

void LettrifySettings::setFont (const juce::Font& chosen)
{
    font = chosen;
    kind = systemFont;

    for (auto* source : sources)
        source->font = font;

    for (auto* layer : composition->GetAllLayers())
        layer->glyphProperties._fFont = font;

    loadFace();
}

void LettrifySettings::refreshLetters()
{
    if (face != nullptr)
        face->SetComposition (composition->GetAllLayers().isEmpty() ? nullptr : composition.get());

    editor.EffectValueChanged();
}

juce::Image LettrifySettings::drawThumbnail (int size) const
{
    CgTextEditor small (editor);
    small.SetZoomValue ((float) size / (float) std::max (editor.getCanvasWidth(), editor.getCanvasHeight()));
    const auto letters = small.GetRenderedImageWithZoom (false);

    if (! letters.isValid())
        return {};

    juce::Image picture (juce::Image::ARGB, letters.getWidth(), letters.getHeight(), true);
    juce::Graphics g (picture);
    small.getBackground().paint (g, picture.getBounds(), small.GetZoomValue());
    g.setOpacity (1);
    g.drawImageAt (letters, 0, 0);
    return picture;
}

int LettrifySettings::getGlyphSize() const    { return face != nullptr ? face->getData().unitsPerEm : 0; }

//---- Presets

static const char* const projectTag = "REMIX_PROJ";
static const char* const textEffectsTag = "COMPOSITELAYER";

std::unique_ptr<XmlElement> LettrifySettings::getPreset() const
{
    auto preset = std::make_unique<XmlElement> (presetTag);
    auto* project = preset->createNewChildElement (projectTag);
    auto* list = project->createNewChildElement ("SOURCES");

    for (const auto* source : sources)
        if (auto element = source->GetXml())
            list->addChildElement (element.release());

    project->addChildElement (composition->GetXml().release());

    if (const auto count = editor.GetNoOfEffects(); count > 0)
    {
        auto* effects = preset->createNewChildElement (textEffectsTag)->createNewChildElement ("EFFECTS");

        for (int i = 0; i < count; ++i)
            effects->addChildElement (editor.GetEffectAt (i)->getXmlElement (i + 1).release());
    }

    for (const auto& part : otherPartsOfPreset)
        preset->addChildElement (new XmlElement (part));

    return preset;
}

void LettrifySettings::takePreset (const XmlElement& preset)
{
    deleteSources();
    otherPartsOfPreset.clear();
    editor.ClearEffects();

    for (const auto* child : preset.getChildIterator())
    {
        if (child->hasTagName (projectTag))
        {
            auto loaded = Project::GetInstance().LoadFromXml (child);
            sources = std::move (loaded.sources);

            if (loaded.composition != nullptr)
                composition.reset (loaded.composition);
        }
        else if (child->hasTagName (textEffectsTag))
        {
            if (const auto* list = child->getChildByName ("EFFECTS"))
                for (const auto* element : list->getChildIterator())
                    if (auto effect = Effect::getEffectByName (element->getStringAttribute ("uniqname")); effect != nullptr && effect->LoadDataFromXml (*element))
                        editor.AddEffect (std::move (effect), editor.GetNoOfEffects());
        }
        else
        {
            otherPartsOfPreset.push_back (*child);
        }
    }

    if (kind == systemFont && ! sources.empty())
        font = sources.front()->font;
}

bool LettrifySettings::loadPreset (const File& package)
{
    QFFileReader reader;

    if (! reader.LoadFile (package.getFullPathName()))
        return false;

    const auto entry = reader.Describe ("Preset.xml", QFFContentType::xml);

    if (! entry)
        return false;

    EntryStream stream (*entry);
    const auto preset = stream.openedOk() ? xml::parseForeign (stream.readEntireStreamAsString()) : nullptr;

    if (preset == nullptr || ! preset->hasTagName (presetTag))
        return false;

    kind = package.hasFileExtension ("myfont") ? systemFont : typeface;
    takePreset (*preset);
    loadFace();
    return true;
}

//---- Items

void LettrifySettings::setPreviewPath (const KvProductData& data)
{
    const auto* record = dynamic_cast<const LettrifyProductData*> (&data);

    if (record == nullptr)
        return;

    String folder;
    auto option = kPreviewsOnWeb;
    record->getPreviewsInstallPath (folder, option);
    const bool isInstalled = File::isAbsolutePath (folder);
    const auto fileIn = [&] (const String& name) { return isInstalled && name.isNotEmpty() ? File (folder).getChildFile (name) : File(); };
    previewState = kind == systemFont || isInstalled ? 1 : 0;

    if (const auto pictures = fileIn (record->PHFFileName); kind == typeface && pictures != glyphPictures)
    {
        glyphPictures = pictures;
        sharpPictures = fileIn ("LPreview.tzf");
        drafts = fileIn ("DPreview.tzf");
        loadFace();
    }
}

// Until the program ends the font can be chosen like those that are installed.
static juce::Font activate (const File& file)
{
    juce::MemoryBlock data;
    const auto typeface = file.loadFileAsData (data) ? juce::Typeface::createSystemTypefaceFor (data.getData(), data.getSize()) : nullptr;

    if (typeface == nullptr || desktop::Fonts::activate (file) == 0)
    {
        juce::Logger::writeToLog ("Can't use the font " + file.getFullPathName());
        return {};
    }

    return { typeface->getName(), typeface->getStyle(), LettrifySettings::typefaceHeight };
}

void LettrifySettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* record = dynamic_cast<const LettrifyProductData*> (&data);

    if (record == nullptr)
        return;

    if (record->isTrueTypeFont())
    {
        font = activate (record->fontFile);
        makePlainLook();
    }
    else if (! loadPreset (record->getPreset()))
    {
        juce::Logger::writeToLog ("No preset for " + record->itemId);
        makePlainLook();
    }

    setPreviewPath (data);

    if (editor.getText().trim().isEmpty())
    {
        const auto name = record->volumeDisplayName.isNotEmpty() ? record->volumeDisplayName : record->volumeName;
        editor.setText (name.fromFirstOccurrenceOf (":", false, false).trim().isNotEmpty() ? name.fromFirstOccurrenceOf (":", false, false).trim() : name);
    }
}

std::unique_ptr<KvItemSettings> LettrifySettings::createCopy() const
{
    auto copy = std::make_unique<LettrifySettings>();
    *copy = static_cast<const KvItemSettings&> (*this);
    return copy;
}

KvItemSettings& LettrifySettings::operator= (const KvItemSettings& other)
{
    const auto* same = dynamic_cast<const LettrifySettings*> (&other);

    if (same == nullptr || same == this)
        return *this;

    static_cast<VideoItemValues&> (*this) = *same;
    resolution = same->resolution;
    canvasPreset = same->canvasPreset;
    sizeUnit = same->sizeUnit;
    resolutionUnit = same->resolutionUnit;
    backgroundScaling = same->backgroundScaling;
    otherParts = same->otherParts;
    kind = same->kind;
    glyphPictures = same->glyphPictures;
    sharpPictures = same->sharpPictures;
    drafts = same->drafts;
    editor = same->editor;
    takePreset (*same->getPreset());
    font = same->font;
    loadFace();
    return *this;
}

//---- Defaults

void LettrifySettings::applyDefaultSettings (ProductTypes)
{
    constexpr int side = 1000;
    resolution = 72;
    canvasPreset = "Default";
    editor.SetCanvasSize (side, side, false);
    editor.ResetBoundingBoxToFitCanvas (false);
    editor.setIndents (40, 40, 10, false);
}

bool LettrifySettings::applyDefaultSettingsFromPreference (const ItemProductSettings& defaults)
{
    const auto* stored = dynamic_cast<const LettrifySettings*> (defaults.itemSettings.get());
    return stored != nullptr && stored != this && LoadFromXml (stored->GetXml (false).get(), false);
}
