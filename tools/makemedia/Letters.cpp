/*
 * Builds one composition in the shared project from the described layers, then has the type
 * engine's editor draw words with it or save it as a preset package, a font layout or sample data.
 * The constructor adds the layers and the later calls only read them. Each drawing or saving call
 * sets up an editor of its own with `prepare`, puts the words in, then renders or saves. The
 * project is a single instance that the destructor destroys, so two of these objects must not be
 * alive at once: they would share layers, and the first to go would take them from the other.
 */
#include <makemedia/Letters.h>
#include <makemedia/Library.h>
#include <makemedia/Outputs.h>
#include <motionstage/packages/FontPackage.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/TypeFaceCache.h>

using juce::File;
using juce::String;
using juce::XmlElement;

static constexpr float typefaceHeight = 2048;               // at which letters are drawn, before they are scaled

[[noreturn]] static void fail (const String& what)    { throw std::runtime_error (what.toStdString()); }

// The values are vars so that numbers and text can stand in one list; all are stored as text. The
// parent owns the new element, and the returned reference lets calls be nested, the inner one
// making the parent for the outer.
static XmlElement& add (XmlElement& parent, const char* tag, std::initializer_list<std::pair<const char*, juce::var>> attributes = {})
{
    auto& element = *parent.createNewChildElement (tag);

    for (const auto& [name, value] : attributes)
        element.setAttribute (name, value.toString());

    return element;
}

// A `font` attribute wins over the volume's glyph pictures. `font` reads `pictures`, which works
// only because the header declares `pictures` first and members are set in that order.
Letters::Letters (const XmlElement& letters, const GlyphFont* ofVolume)
    : pictures (letters.hasAttribute ("font") ? nullptr : ofVolume),
      font (pictures != nullptr ? pictures->outlines : juce::Font (letters.getStringAttribute ("font"), typefaceHeight, juce::Font::bold))
{
    composition = project.AddComposition();

    for (const auto* layer : letters.getChildWithTagNameIterator ("layer"))
        addLayer (*layer);
}

void Letters::addLayer (const XmlElement& description)
{
    const auto part = description.getStringAttribute ("part");
    // Layers that name the same part share one source, so a Gold and a Silver layer of the part
    // Face show the same glyphs and differ in their fill and effects. Layers without a part have
    // the empty name in common and so share a source too.
    const auto all = project.GetAllSources();
    const auto known = std::find_if (all.begin(), all.end(), [&] (auto* source) { return source->sourceName == part; });
    auto* source = known != all.end() ? *known : project.AddSource (pictures != nullptr ? SOURCE_TYPE::image : SOURCE_TYPE::glyphText);
    source->sourceName = source->fileNameToAppend = part;
    source->font = font;

    if (pictures != nullptr)
        source->alphaType = Straight;

    auto& layer = *composition->AddLayer (source->id, Layer::plainLayer);
    layer.name = description.getStringAttribute ("name", part.isNotEmpty() ? part : "Letters");
    layer.glyphProperties._fFont = font;
    layer.glyphProperties._FillStyle._cColour = juce::Colour::fromString (description.getStringAttribute ("fill", "ffffffff"));
    layer.glyphProperties._sStrokeStyle._bIsEnabled = false;

    if (description.getBoolAttribute ("alternate"))
    {
        layer.visible = false;

        // A set is the range of a shown layer and the alternates right after it. With a shown
        // layer at index 4 and alternates at 5 and 6, the first starts [4, 5) and stretches it to
        // [4, 6); the second finds the end at its own index and stretches it to [4, 7). getPreset
        // writes that as LayerIndex 4 with 3 alternates. A plain layer in between makes the end
        // differ, and a new set begins.
        if (alternates.empty() || alternates.back().getEnd() != layer.index)
            alternates.emplace_back (layer.index - 1, layer.index);

        alternates.back().setEnd (layer.index + 1);
    }

    for (const auto* element : description.getChildWithTagNameIterator ("effect"))
        layer.AddEffect (Library::makeEffect (*element));
}

//---- Samples

void Letters::prepare (CgTextEditor& editor) const
{
    // The face is copied, so that this composition and its settings stay off the one that the
    // cache hands to others.
    const auto face = std::make_shared<QFontFace> (*(pictures != nullptr ? TypeFaceCache::GetFromFile (pictures->face)
                                                                         : TypeFaceCache::GetFromFont (font)));
    face->SetComposition (composition);
    face->SetRenderResolution (2);

    if (pictures != nullptr)
        face->SetLayerPreviewPath (pictures->previews.getChildFile ("LPreview.tzf").getFullPathName());

    editor.glyphWishes.renderSizeSuffix = pictures != nullptr ? "_512" : "";
    editor.glyphWishes.interpolation = (ImageInterPolation) 5;
    // writeLayout parts its lines with "\n", which needs an editor of several lines.
    editor.setMultiLine (true, true);
    editor.setReturnKeyStartsNewLine (true);
    editor.SetBackgroundStatus (colourBackground);
    editor.SetBackGroundColour (juce::Colour (0xff2a2e33));
    editor.applyFontToAllText (font, CgFont (face), true);
}

static juce::Image render (const CgTextEditor& editor)
{
    std::atomic<double> progress { 0 };
    const auto picture = editor.GetRenderedImage (progress, false, true);

    // A valid picture is not enough: a single failed glyph also throws, so no package gets a
    // sample that lacks letters.
    if (! picture.isValid() || editor.HasFailedGlyphs())
        fail ("the letters can't be drawn");

    return picture;
}

juce::Image Letters::draw (int width, int height, const String& words) const
{
    CgTextEditor editor;
    prepare (editor);
    FontPackage::layOutSample (editor, words, width, height);
    return render (editor);
}

static void write (const File& file, const XmlElement& document)
{
    // `text` has to outlive the raw pointer taken from it. The byte count leaves out the closing
    // zero, so the file ends with the XML itself.
    const auto text = document.toString();
    writeFile (file, { text.toRawUTF8(), text.getNumBytesAsUTF8() });
}

void Letters::writeStandardData (const File& file, const String& words) const
{
    CgTextEditor editor;
    prepare (editor);
    FontPackage::layOutSample (editor, words, 480, 360);

    XmlElement document ("StandardData");
    // `release` hands the element over to the document, which deletes it.
    document.addChildElement (editor.SaveBatchList().release());
    document.addChildElement (editor.GetTextElement().release());
    write (file, document);
}

//---- Packages

std::unique_ptr<XmlElement> Letters::getPreset() const
{
    // Serves writePreset as a document of its own and writeLayout as a part of its settings. After
    // the project come the sets of alternates, then the packages from which the effects take their
    // fills.
    auto preset = std::make_unique<XmlElement> ("PRESET");
    preset->addChildElement (project.GetXmlElement().release());
    auto& sets = add (add (*preset, "AlternateInfo"), "AlternateSets");

    for (const auto& set : alternates)
        add (sets, "Set", { { "LayerIndex", set.getStart() }, { "NoOfAlternates", set.getLength() }, { "ActiveLayer", 0 },
                            { "GroupName", "" }, { "GroupId", -1 } });

    auto& files = add (*preset, "ADDITIONAL_FILE_INFO");
    auto& textures = add (add (add (files, "TEXTUREINFO"), "EFFECT_LINK_INFO"), "CompositionDetails");
    auto& patterns = add (add (add (files, "PATTERNINFO"), "EFFECT_LINK_INFO"), "CompositionDetails");

    for (const auto* layer : composition->GetAllLayers())
        for (auto* effect : layer->GetAllEffects())
            if (const auto fills = Fill::allOf (*effect); ! fills.empty())
            {
                // Where the effect has a fill of its own, the package's id stands on the Info
                // element and the swatch's id stays empty. Otherwise it is the other way round:
                // three textures of a flip-flop give three SwatchInfo elements with an id each, in
                // the order of `fills`. The whole effect goes into one list, chosen by its first
                // fill.
                const auto own = Fill::of (effect);
                auto& info = add (fills[0].isPattern() ? patterns : textures, "Info",
                                  { { "layerIndex", layer->index }, { "effectIndex", layer->GetEffectIndex (effect) },
                                  { "effectUniqueName", effect->GetUniqueEffectName() },
                                  { "uniqueId", own ? Library::idOf (*own) : String() } });

                for (auto& swatches = add (info, "TextureFLipFLopInfo"); const auto& fill : fills)
                    add (swatches, "SwatchInfo", { { "Unique_id", own ? String() : Library::idOf (fill) } });
            }

    return preset;
}

void Letters::writePreset (const File& file, const XmlElement& content, const String& volume) const
{
    PackageWriter package ("demo-" + content.getStringAttribute ("id") + "_");
    package.addDocument ("Preset.xml", *getPreset());

    // Both pictures are drawn while this list is built, so letters that can't be drawn throw
    // before `package.write` is reached. The standard picture shows the default words, the poster
    // the content's name.
    FontPackage { .volumeName = volume, .volumeVersion = "1", .name = content.getStringAttribute ("name"),
                  .description = content.getStringAttribute ("description"),
                  .typeface = font.getTypefaceName(), .standard = draw (480, 360),
                  .poster = draw (960, 400, content.getStringAttribute ("name")) }
        .fill (package, file.getFileName(), false);

    if (! package.write (file))
        fail ("the preset can't be written");
}

// The record of an item of the user's own fonts, as batch lists of version 23 have it.
static void writeRecord (juce::OutputStream& out, const String& name)
{
    // The record carries no names or lengths of its fields, so only their order and type tell them
    // apart. An empty string still writes its closing zero byte; leaving one out would shift all
    // that follows.
    constexpr int typeLine = 24, isLayout = 8;
    const auto texts = [&] (std::initializer_list<String> all) { for (auto& text : all) out.writeString (text); };
    const auto numbers = [&] (std::initializer_list<int> all)  { for (auto number : all) out.writeIntBigEndian (number); };

    numbers ({ typeLine, 1 });
    texts ({ "Tz Fonts", "Tz Fonts", "My Fonts", "My Fonts", "1", name, name });
    numbers ({ 0 });
    texts ({ "" });                         // disc
    numbers ({ 0 });
    texts ({ "", "", "" });
    numbers ({ 0, 0, typeLine });
    texts ({ "" });                         // type
    numbers ({ 0, 0, 0 });
    texts ({ "", "", "" });                 // of a download
    // writeInt puts the low byte first, unlike the numbers around it: 8 goes out as 08 00 00 00,
    // where `numbers` would write 00 00 00 08.
    out.writeInt (isLayout);
    out.writeBool (false);
    texts ({ "", "", "", "" });             // of a font of glyph pictures
    numbers ({ 0 });
    texts ({ "", "" });
}

void Letters::writeLayout (const File& file, const XmlElement& layout) const
{
    const auto name = layout.getStringAttribute ("name");
    const int width = layout.getIntAttribute ("width"), height = layout.getIntAttribute ("height");
    CgTextEditor editor;
    prepare (editor);
    editor.SetCanvasSize (width, height, false);
    editor.ResetBoundingBoxToFitCanvas (false);
    editor.setIndents (40, 40, (float) layout.getIntAttribute ("top"), false);
    editor.SetJustification (juce::Justification::centred, false);

    for (const auto* line : layout.getChildWithTagNameIterator ("line"))
    {
        editor.SetFontSize ((float) line->getDoubleAttribute ("size"), 1, false);
        editor.SetTracking ((float) line->getDoubleAttribute ("tracking"), false, false);
        // getNextElement finds a sibling of any tag, so the lines have to be the last children,
        // with <letters> before them. Then the last line goes in without a break after it.
        editor.insertTextAtCursor (line->getAllSubText() + (line->getNextElement() != nullptr ? "\n" : ""));
    }

    XmlElement settings ("LettrifySettings"), output ("LettrifyOutput");
    settings.setAttribute ("SubProductType", 1);
    add (settings, "Canvas",
         { { "Width", width }, { "Height", height }, { "Resolution", 72 }, { "RUnit", 10 }, { "CUnit", 1 }, { "PresetName", "Default" } });
    add (settings, "Font", { { "SelectedFont", font.getTypefaceName() } });

    // Elements in braces are evaluated from left to right, which fixes the order of the children.
    // `settings` takes ownership of all three.
    for (auto* part : { getPreset().release(), editor.SaveBatchList().release(), editor.GetTextElement().release() })
        settings.addChildElement (part);

    for (const auto& [attribute, value] : std::initializer_list<std::pair<const char*, int>> {
             { "Format", 9 }, { "OutPutType", 1 }, { "PsdRenderingType", 2 }, { "PreserveSubLayers", 1 }, { "RenderVisibleLayersOnly", 1 },
                 { "ImageQuality", 2 }, { "AutoName", 1 } })
        output.setAttribute (attribute, value);

    output.setAttribute ("FileName", name);

    // Marks and contents take turns in this stream: the record follows the first number, the
    // settings follow "MISC" and the output settings follow their title.
    juce::MemoryOutputStream out;
    out.writeString ("FONT_LAYOUT");
    out.writeIntBigEndian (23);
    writeRecord (out, name);
    out.writeString ("SETT");
    out.writeIntBigEndian (24);

    for (const auto& text : { String ("MISC"), settings.toString(), String ("OUTPUT SETTINGS"), output.toString() })
        out.writeString (text);

    // A layout named "Big Sale" gets the id "starter-big-sale_", the same in every build as long
    // as the name stays.
    PackageWriter package ("starter-" + name.toLowerCase().replaceCharacter (' ', '-') + "_");
    package.add ("FontLayout.txt", QFFContentType::xml, out.getMemoryBlock());
    FontPackage { .volumeName = "My Fonts", .volumeVersion = "1", .name = name, .typeface = font.getTypefaceName(),
                  .standard = render (editor) }.fill (package, file.getFileName(), true);

    if (! package.write (file))
        fail ("the layout can't be written");
}
