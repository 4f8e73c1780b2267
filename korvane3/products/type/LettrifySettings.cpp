#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/data/KvBatchItemDS.h>
#include <korvane3/data/KvDataModel.h>
#include <korvane3/data/RecordStream.h>
#include <korvane3/products/type/LettrifyProductData.h>
#include <motionstage/maths/NumberText.h>
#include <motionstage/text/glyphs/TypeFaceCache.h>
#include <platform/Fonts.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFileReader.h>

using juce::File;
using juce::String;
using juce::XmlElement;

static constexpr float typefaceHeight = 2048;           // at which letters are drawn, before they are scaled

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

static const char* const presetTag = "PRESET";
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
    const auto preset = stream.openedOk() ? juce::parseXML (stream.readEntireStreamAsString()) : nullptr;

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

    return { typeface->getName(), typeface->getStyle(), typefaceHeight };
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

//---- The element "LettrifySettings"

static void setNumber (XmlElement& element, const char* name, double value)       { element.setAttribute (name, NumberText::of ((float) value)); }
static double getNumber (const XmlElement& element, const char* name)             { return NumberText::attribute (element, name); }

std::unique_ptr<XmlElement> LettrifySettings::GetXml (bool full) const
{
    auto root = std::make_unique<XmlElement> ("LettrifySettings");
    root->setAttribute ("SubProductType", kind);

    auto& canvas = *root->createNewChildElement ("Canvas");
    canvas.setAttribute ("Width", editor.getCanvasWidth());
    canvas.setAttribute ("Height", editor.getCanvasHeight());
    canvas.setAttribute ("Resolution", resolution);
    canvas.setAttribute ("RUnit", resolutionUnit);
    canvas.setAttribute ("CUnit", sizeUnit);
    canvas.setAttribute ("PresetName", canvasPreset);

    float left, right, top;
    editor.GetIndents (left, right, top);
    setNumber (canvas, "LIndent", left);
    setNumber (canvas, "RIndent", right);
    setNumber (canvas, "TIndent", top);

    auto& format = *root->createNewChildElement ("Font");
    const auto current = editor.GetCgFont();

    if (full)
    {
        format.setAttribute ("PositionX", (int) editor.GetBoundingBoxX());
        format.setAttribute ("PositionY", (int) editor.GetBoundingBoxY());
        format.setAttribute ("SelectedFont", font.getTypefaceName());
        root->addChildElement (getPreset().release());
        root->addChildElement (editor.SaveBatchList().release());
    }
    else
    {
        const auto scale = getGlyphSize() > 0 ? current.getHeight() * 100.0 / getGlyphSize() : 0;
        setNumber (format, "Tracking", current.getTrackingFactor());
        setNumber (format, "Leading", current.getLeadingFactor());
        setNumber (format, "ScaleX", scale * current.getHorizontalScale());
        setNumber (format, "ScaleY", scale);
    }

    root->addChildElement (editor.GetTextElement().release());
    auto& background = *root->createNewChildElement ("EditorBackgroundInfo");

    if (full)
    {
        background.setAttribute ("ScalingOption", backgroundScaling);
        background.setAttribute ("TileBackgroundImage", editor.getBackground().isTiled ? 1 : 0);
        background.setAttribute ("BackgroundImageFilePath", editor.GetBackgroundImagePath());
        root->setAttribute ("CustomBGColour", editor.GetBackGroundColour().toString());

        for (const auto& part : otherParts)
            root->addChildElement (new XmlElement (part));
    }

    return root;
}

void LettrifySettings::readFormat (const XmlElement& format)
{
    const auto scaleX = getNumber (format, "ScaleX"), scaleY = getNumber (format, "ScaleY");
    editor.SetTracking ((float) getNumber (format, "Tracking"), false, false);
    editor.SetLeading ((float) getNumber (format, "Leading"), false, false);

    if (getGlyphSize() > 0 && scaleX > 0 && scaleY > 0)
        editor.SetFontSize ((float) (scaleY * getGlyphSize() / 100), (float) (scaleX / scaleY), false);
}

bool LettrifySettings::LoadFromXml (const XmlElement* root, bool full)
{
    if (root == nullptr || ! root->hasTagName ("LettrifySettings"))
        return false;

    if (const auto* canvas = root->getChildByName ("Canvas"))
    {
        constexpr int largest = 30000;
        const auto side = [&] (const char* name) { return juce::jlimit (1, largest, canvas->getIntAttribute (name, 1)); };
        resolution = juce::jlimit (1, 2400, canvas->getIntAttribute ("Resolution", 72));
        canvasPreset = canvas->getStringAttribute ("PresetName");
        sizeUnit = canvas->getIntAttribute ("CUnit", 1);
        resolutionUnit = canvas->getIntAttribute ("RUnit", 10);
        editor.setIndents ((float) getNumber (*canvas, "LIndent"), (float) getNumber (*canvas, "RIndent"), (float) getNumber (*canvas, "TIndent"), false);
        editor.SetCanvasSize (side ("Width"), side ("Height"), false);

        if (! full)
            editor.ResetBoundingBoxToFitCanvas (false);
    }

    const auto* text = root->getChildByName ("Sections");

    if (! full)
    {
        if (const auto* format = root->getChildByName ("Font"))
            readFormat (*format);

        if (text != nullptr && text->getNumChildElements() > 0)    // defaults without words leave those of the item
            editor.SetTextFromTextElement (text);

        return true;
    }

    kind = root->getIntAttribute ("SubProductType") == systemFont ? systemFont : typeface;

    if (const auto* preset = root->getChildByName (presetTag))
        takePreset (*preset);

    if (const auto* format = root->getChildByName ("Font"); format != nullptr && kind == systemFont && sources.empty())
        font = juce::Font (format->getStringAttribute ("SelectedFont"), typefaceHeight, juce::Font::plain);

    if (! editor.LoadBatchList (root->getChildByName ("EditorSettings")))
        juce::Logger::writeToLog ("A text's canvas settings are missing");

    editor.SetTextFromTextElement (text);

    if (const auto* background = root->getChildByName ("EditorBackgroundInfo"))
    {
        editor.SetBackgroundImagePath (background->getStringAttribute ("BackgroundImageFilePath"));
        editor.SetTilingOnForBGImage (background->getBoolAttribute ("TileBackgroundImage"));
        backgroundScaling = background->getIntAttribute ("ScalingOption", 1);
    }

    static const juce::StringArray known { "Canvas", "Font", presetTag, "EditorSettings", "Sections", "EditorBackgroundInfo" };
    otherParts.clear();

    for (const auto* child : root->getChildIterator())
        if (! known.contains (child->getTagName()))
            otherParts.push_back (*child);

    loadFace();
    return true;
}

bool LettrifySettings::writePrefernceXml (XmlElement& parent) const
{
    parent.addChildElement (GetXml (false).release());
    return true;
}

bool LettrifySettings::readPrefernceXml (const XmlElement& parent, bool)
{
    const auto* stored = parent.getChildByName ("LettrifySettings");
    return stored == nullptr || LoadFromXml (stored, false);
}

//---- Blocks of batch lists and settings files

bool LettrifySettings::writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* item) const
{
    RecordWriter write (out);

    if (full)
        write (String ("SETT"), (int) kTzFonts);
    else if (item != nullptr)
        write (String ("NSET"), KvDataModel::GetCurrentVideoSettingsFileVersion(), (int) item->itemProductType, (int) kTzFonts, item->volumeName, item->getCategoryID());
    else
        return false;

    write (String ("MISC"), GetXml (full)->toString());
    return true;
}

bool LettrifySettings::readSettingsFromFile (juce::InputStream& in, String&, bool full, ProductTypes)
{
    RecordReader read (in, KvBatchItemDS::GetBatchListVersion());
    const auto tag = read.next<String>();

    if (tag == "NSET" && ! full)
    {
        read.dropped (0);
        read.dropped (0);

        if (read.next<int>() != kTzFonts)
            return false;

        read.dropped (String());
        read.dropped (String());
    }
    else if (tag != "SETT" || read.next<int>() != kTzFonts)
    {
        return false;
    }

    return read.next<String>() == "MISC" && LoadFromXml (juce::parseXML (read.next<String>()).get(), full);
}
