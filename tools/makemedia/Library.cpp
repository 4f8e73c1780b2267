/*
 * Turns the elements of a <presets> document into package files under one target folder. `make`
 * sets `folder` first, since all paths start from it, and then handles the elements in document
 * order. That order matters: makeEffect opens the packages of its fills on disk, so textures and
 * patterns have to be listed before the effects and letters that use them. Blends and layouts with
 * words work in the one shared Project, and each leaves nothing in it for the next. The id of a
 * package follows from its file name, so a preset can refer to a fill's package by computing the
 * id again.
 */
#include <makemedia/Library.h>
#include <makemedia/Letters.h>
#include <makemedia/Material.h>
#include <makemedia/Outputs.h>
#include <motionstage/effects/levels/CurvesEffect.h>
#include <motionstage/effects/levels/LevelsEffect.h>
#include <motionstage/effects/textures/ColourFlipFlopEffect.h>
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/effects/textures/GradientEffect.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/packages/EffectPackage.h>
#include <motionstage/packages/PackagePictures.h>
#include <motionstage/packages/TexturePackage.h>
#include <motionstage/scene/Project.h>
#include <scenery/Scene.h>

using juce::File;
using juce::String;
using juce::StringArray;
using juce::XmlElement;

[[noreturn]] static void fail (const String& what)    { throw std::runtime_error (what.toStdString()); }

// The same in every build, so that the user's presets go on finding them.
static String idFor (const File& package)
{
    // "Old Oak.tzTexture" becomes "starter-old-oak-tztexture_". The extension keeps a texture and
    // a pattern of the same name apart, but the folder doesn't count. Any change here breaks the
    // links from presets that users have saved.
    return "starter-" + package.getFileName().toLowerCase().replaceCharacters (" .", "--") + "_";
}

static File packageOf (const String& name, bool isPattern)
{
    // Used both to write a package and to find it again as a fill, so the two can't drift apart.
    // `folder` has to be set before.
    return Library::folder.getChildFile (isPattern ? "Patterns/Standard/" + name + ".tzPattern"
                                                   : "Textures/Standard/" + name + ".tzTexture");
}

// Computes the id again from the file name instead of reading it from the package, so it has to go
// through the same idFor that the writers use.
String Library::idOf (const Fill& fill)    { return fill.isFromPackage() ? idFor (fill.getFile()) : String(); }

//---- Effects

static void set (Effect& effect, const XmlElement& value)
{
    // The attribute writes itself as XML, its value is replaced there and it reads itself back. So
    // each type of attribute parses its own text, and whatever else it stores stays as it was. The
    // first attribute of that name is taken; an unknown name throws.
    for (int i = 0; i < effect.getNumberOfAttribute(); ++i)
        if (auto& attribute = *effect.getAttributeAt (i); attribute.name == value.getStringAttribute ("name"))
        {
            const auto element = attribute.GetXml (i + 1);
            element->setAttribute ("value", value.getStringAttribute ("value"));
            return attribute.LoadDataFromXml (*element);
        }

    fail (effect.GetEffectName() + " has no " + value.getStringAttribute ("name"));
}

static juce::Colour colourIn (const String& word)
{
    // Takes "0.4:f08060" as well as "f08060": without a colon the whole word is returned. The "ff"
    // in front makes the colour opaque.
    return juce::Colour::fromString ("ff" + word.fromLastOccurrenceOf (":", false, false));
}

static void setColours (GradientEffect& gradient, const StringArray& colours)
{
    // Each colour takes four attributes, starting at the third, with its place two after the
    // colour itself. A gradient starts with two colours, so only those between the ends are added.
    // For "203060 0.4:f08060 ffe0a0" one is added, the colours go to attributes 2, 6 and 10, and
    // 0.4 goes to attribute 8. Colours without a place keep the one they have.
    constexpr int firstColour = 2, perColour = 4, position = 2;

    for (int i = 1; i < colours.size() - 1; ++i)
        gradient.AddColourAttributeAt (i);

    for (int i = 0; i < colours.size(); ++i)
    {
        gradient.getAttributeAt (firstColour + perColour * i)->SetValue (colourIn (colours[i]));

        if (colours[i].containsChar (':'))
        {
            auto& place = *gradient.getAttributeAt (firstColour + perColour * i + position);
            place.SetValue (colours[i].upToFirstOccurrenceOf (":", false, false).getDoubleValue());
        }
    }
}

static void takeTurns (FlipFlopEffect& flipFlop, int swatches)
{
    // Spells the order in which the letters take the swatches, in up to 20 digits: three swatches
    // give "123" six times, two give "12" ten times. The count must be from 1 to 9, as it is a
    // divisor and there are nine digits.
    flipFlop.updUserDefFlipFlopTypeArr (String::repeatedString (String ("123456789").substring (0, swatches), 20 / swatches));
}

static void bend (CurvesEffect::Curve& curve, const StringArray& rises)
{
    // The quarter tones go in before the last point, which keeps the points sorted. "-12 0 12"
    // gives (64, 52), (128, 128) and (192, 204). A rise that is left out reads as empty text and
    // counts as 0.
    curve.points = { { 0, 0 }, { 255, 255 } };

    for (int i = 0; i < 3; ++i)
        curve.points.insert (curve.points.end() - 1, { 64.0 * (i + 1), 64.0 * (i + 1) + rises[i].getDoubleValue() });

    // The one polynomial through the five points
    for (int level = 0; level < 256; ++level)
    {
        // Each point adds its y times a factor that is 1 at its own x and 0 at the x of the
        // others. At level 64 only the second point is left, so the sum is its y, 52 in the
        // example above. No two points may have the same x, or a division by zero follows.
        double sum = 0;

        for (const auto& point : curve.points)
            sum += std::accumulate (curve.points.begin(), curve.points.end(), point.y,
                                    [&] (double y, auto& other) { return other.x == point.x
                                                                      ? y : y * (level - other.x) / (point.x - other.x); });

        // Between the points the polynomial can swing below 0 or above 255, so it is limited
        // before it is rounded.
        curve.table.outputval[level] = std::round (juce::jlimit (0.0, 255.0, sum));
    }
}

// The order of the steps counts. Swatches get their fill effects before Fill::allOf collects the
// fills, the <set> values come after colours and fills and so overrule them, and the levels are
// updated when all values are in. Also called by Letters for the effects of its layers.
std::unique_ptr<Effect> Library::makeEffect (const XmlElement& description)
{
    auto effect = Effect::getEffectByName (description.getStringAttribute ("name"));

    if (effect == nullptr)
        fail ("there is no effect " + description.getStringAttribute ("name"));

    const auto colours = StringArray::fromTokens (description.getStringAttribute ("colours"), false);
    // Only commas part the names, so a name may contain spaces; those around it are trimmed when
    // it is looked up.
    const auto names = StringArray::fromTokens (description.getStringAttribute ("fills"), ",", {});

    if (auto* gradient = dynamic_cast<GradientEffect*> (effect.get()))
        setColours (*gradient, colours);

    if (auto* flipFlop = dynamic_cast<ColourFlipFlopEffect*> (effect.get()))
    {
        takeTurns (*flipFlop, colours.size());
        flipFlop->setFlipFlopEffect (EnumColorFlipFlopEffect::fill);

        // All swatches get a colour, also those beyond the given ones, by starting over: two
        // colours go A, B, A, B and so on.
        for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
            flipFlop->setSwatchColor (i, colourIn (colours[i % colours.size()]));
    }

    if (auto* flipFlop = dynamic_cast<TextureFlipFlopEffect*> (effect.get()))
    {
        takeTurns (*flipFlop, names.size());

        // Each swatch needs an image fill of its own here, or there would be nothing for `fills`
        // below to find.
        for (int i = 0; i < names.size(); ++i)
            flipFlop->SetTextureFillEffectAtSwatch (std::make_unique<ImageFillEffect>(), i);
    }

    if (auto* curves = dynamic_cast<CurvesEffect*> (effect.get()))
        for (const auto& [name, channel] : { std::pair ("curve", RGB), std::pair ("red", Red), std::pair ("green", Green),
                                             std::pair ("blue", Blue) })
            if (description.hasAttribute (name))
                bend (curves->GetCurve (channel), StringArray::fromTokens (description.getStringAttribute (name), false));

    const auto fills = Fill::allOf (*effect);

    for (int i = 0; i < names.size(); ++i)
    {
        // `at` throws if more names are given than the effect has fills. The fill itself decides
        // whether the name is looked up among the patterns or the textures.
        const auto& fill = fills.at ((size_t) i);
        const auto package = packageOf (names[i].trim(), fill.isPattern());
        QFFileReader reader;

        if (! reader.LoadFile (package.getFullPathName()))
            fail ("the library has no " + names[i]);

        // A pattern is named by the first source file in its package, a texture by the fixed name
        // of its small picture.
        fill.set (package.getFullPathName(), fill.isPattern() ? reader.GetSourceFileNames().at (0) : String (Fill::smallPicture));

        if (! fill.isPattern())
            fill.texture->ShowTextureControls();
    }

    for (const auto* value : description.getChildWithTagNameIterator ("set"))
        set (*effect, *value);

    // The values were loaded one by one through their attributes, so the channels are brought up
    // to date once at the end.
    if (auto* levels = dynamic_cast<LevelsEffect*> (effect.get()))
        levels->UpdateChannelsVal();

    return effect;
}

//---- Packages

static void makePicture (const XmlElement& description)
{
    const bool isPattern = description.hasTagName ("pattern");
    const auto name = description.getStringAttribute ("name");
    // The picture is put next to the package under the same name, because TexturePackage takes it
    // as a file. It is gone again when the package is done.
    const auto package = packageOf (name, isPattern), picture = package.withFileExtension (isPattern ? "png" : "jpg");

    juce::MemoryOutputStream data;
    juce::JPEGImageFormat jpeg;
    jpeg.setQuality (0.88f);
    // Patterns need PNG, as their ground is transparent; materials are opaque and go into a JPEG.
    const bool isEncoded = isPattern ? juce::PNGImageFormat().writeImageToStream (drawPattern (description), data)
                                     : jpeg.writeImageToStream (drawMaterial (description), data);
    writeFile (picture, data.getMemoryBlock());

    constexpr int onAllSides = 4;
    PackageWriter writer (idFor (package));

    // The checks stop at the first that fails, so the picture is deleted only after the package
    // has been written.
    if (! isEncoded || ! TexturePackage { .displayName = name, .keyWords = description.getStringAttribute ("keywords"),
                                          .seamless = onAllSides }.fill (writer, picture)
         || ! writer.write (package) || ! picture.deleteFile())
        fail (name + " can't be written");
}

static juce::Image thumbnailOf (const Fill& fill)
{
    // Handed to EffectPackage as a function. It reads from the fill's package on disk.
    Canvas picture;
    FillPicture::readEntry (fill.getFile(), { "Thumbnail.jpg" }, QFFContentType::thumbnail, picture);
    return PackagePictures::imageOf (picture);
}

// Colours above, a ramp of greys below.
static juce::Image drawTestBars()
{
    constexpr int side = 400, bars = 8;
    juce::Image picture (juce::Image::ARGB, side, side, false, juce::SoftwareImageType());
    juce::Graphics g (picture);
    // The ramp first covers the whole picture, which is why the image needn't be cleared; the
    // bars, each 50 wide, are then painted over the upper half.
    g.setGradientFill (juce::ColourGradient::horizontal (juce::Colours::black, 0, juce::Colours::white, side));
    g.fillAll();

    for (int i = 0; i < bars; ++i)
    {
        g.setColour (juce::Colour::fromHSV ((float) i / bars, 0.55f, 0.7f, 1));
        g.fillRect (i * side / bars, 0, side / bars, side / 2);
    }

    return picture;
}

static void makePreset (const XmlElement& description)
{
    const auto effect = Library::makeEffect (description);
    const auto* kind = EffectPackage::kindOf (*effect);
    const auto package = Library::folder.getChildFile (description.getStringAttribute ("preset")
                                                       + (kind != nullptr ? kind->extension : ""));
    PackageWriter writer (idFor (package));

    // The same idOf that Letters uses for its presets, so both refer to a texture by the same id.
    if (! EffectPackage { Library::idOf, thumbnailOf, drawTestBars() }.fill (writer, *effect, package.getFileName())
         || ! writer.write (package))
        fail (package.getFileName() + " can't be written");
}

//---- Blends and layouts of stills

static void writeStill (PackageWriter& writer, const File& package, const juce::Image& picture)
{
    // The height follows the proportions: 480 by 360 becomes 160 by 120.
    writer.addPicture ("Thumbnail.jpg", QFFContentType::thumbnail, picture.rescaled (160, 160 * picture.getHeight() / picture.getWidth()));
    writer.addPicture ("Preview.jpg", QFFContentType::preview, picture);

    if (! writer.write (package))
        fail (package.getFileName() + " can't be written");
}

static XmlElement& addInfo (XmlElement& list, std::initializer_list<std::pair<const char*, juce::var>> attributes)
{
    auto& info = *list.createNewChildElement ("Info");

    for (const auto& [name, value] : attributes)
        info.setAttribute (name, value.toString());

    return info;
}

static void makeBlend (const XmlElement& description)
{
    const auto name = description.getStringAttribute ("name");
    const int size = description.getIntAttribute ("width"), pictureSize = 320;
    auto& project = Project::GetInstance();
    auto& composition = *project.AddComposition();
    composition.width = composition.height = size;
    composition.duration = 1;
    composition.fps = 30;

    XmlElement preset ("PRESET");
    auto& structure = *preset.createNewChildElement ("SOURCE_INFO_STRUCTURE");
    auto& items = *structure.createNewChildElement ("INFO_STRUCTURE");
    auto& links = *structure.createNewChildElement ("LINK_INFO");
    juce::Image picture (juce::Image::RGB, pictureSize, pictureSize, true, juce::SoftwareImageType());
    int index = 0;

    for (const auto* layer : description.getChildWithTagNameIterator ("layer"))
    {
        auto& source = *project.AddSource (SOURCE_TYPE::image);
        source.width = source.height = layer->getIntAttribute ("size");
        auto& shown = *composition.AddLayer (source.id, Layer::videoLayer);
        // Each texture is stretched to fill the square blend: one of 1000 in a blend of 1500 gets
        // the scale 1.5. `size` has to be given for each layer, as it is the divisor.
        const double scale = (double) size / source.width;
        shown.name = layer->getStringAttribute ("texture");
        shown.transformation.opacity.value = layer->getIntAttribute ("opacity", 100);
        shown.transformation.scale.value = { scale, scale, scale };
        addInfo (items, { { "productType", 30 }, { "volumeName", layer->getStringAttribute ("volume") }, { "volumeVersion", "1" },
                          { "volumeNumber", 1 },
                          { "ItemId", shown.name + ".tzTexture" }, { "UniqueID", layer->getStringAttribute ("id") + "_" },
                          { "TextureVersion", 1 } });
        // Ties a layer's place, counted from the top, to the id that the project gave its source.
        addInfo (links, { { "index", index++ }, { "sourceId", source.id } });
    }

    // Drawn from the last layer to the first, so that the first ends up on top. The index serves
    // both the composition and the children of the description, so a blend may have no children
    // other than its layers.
    for (int i = index; --i >= 0;)
    {
        const auto* layer = composition.GetLayerAt (i);
        juce::Graphics g (picture);
        g.setOpacity ((float) layer->transformation.opacity.value / 100);
        g.drawImageAt (scenery::Scene (*description.getChildElement (i)->getChildByName ("scene")).draw (pictureSize, pictureSize), 0, 0);
    }

    // The project is saved once all layers are in, and put before the structure that was built
    // meanwhile. Only then is it emptied; otherwise the next blend would save these layers as
    // well.
    preset.prependChildElement (project.GetXmlElement().release());
    project.DeleteAllComposition();
    project.DeleteAllSources();

    const auto package = Library::folder.getChildFile ("Grainblend/Standard/" + name + ".tzGrainblend");
    PackageWriter writer (idFor (package));
    writer.addDocument ("Preset.xml", preset);

    for (const auto& [attribute, value] : std::initializer_list<std::pair<const char*, juce::var>> {
             { "productType", 30 }, { "volumeName", "Grainblend" }, { "volumeVersion", "1" }, { "presetName", name },
                 { "SourceWidth", size }, { "SourceHeight", size },
             { "description", description.getStringAttribute ("description") }, { "keywords", description.getStringAttribute ("keywords") },
             { "HasAlpha", 0 }, { "Seamless", 0 } })
        writer.info.setAttribute (attribute, value.toString());

    writeStill (writer, package, picture);
}

static void makePictureLayout (const XmlElement& description)
{
    const auto package = Library::folder.getChildFile ("Shared/CTA Layouts/Community/" + description.getStringAttribute ("name")
                                                       + ".tzlayout");
    PackageWriter writer (idFor (package));
    writer.info.setAttribute ("presetName", package.getFileNameWithoutExtension());
    writer.info.setAttribute ("TypeFace", description.getStringAttribute ("typeface"));
    writeStill (writer, package, scenery::Scene (*description.getChildByName ("scene")).draw (480, 360));
}

void Library::make (const XmlElement& presets, const File& target)
{
    // Before anything else, since packageOf and the makers below start their paths from it.
    folder = target;

    for (const auto* description : presets.getChildIterator())
    {
        // Asked first, so an element with <letters> is a layout whatever its tag. The Letters
        // object lives only for this statement and takes the shared project with it, so a blend
        // that follows starts with a new one.
        if (const auto* letters = description->getChildByName ("letters"))
            Letters (*letters, nullptr).writeLayout (folder.getChildFile ("Shared/Font Layouts/Standard/"
                                                                          + description->getStringAttribute ("name") + ".tzlayout"),
                                                                              *description);
        else if (description->hasTagName ("effect"))
            makePreset (*description);
        else if (description->hasTagName ("blend"))
            makeBlend (*description);
        else if (description->hasTagName ("picture-layout"))
            makePictureLayout (*description);
        else
            makePicture (*description);
    }
}
