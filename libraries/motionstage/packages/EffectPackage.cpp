/*
 * Draws what an effect preset does and packs it with the effect's parameters. The effect's unique
 * name picks a row of the table, and that row decides the names in the package, the sample to draw
 * and which pictures go in. Effects are rendered on copies, so the caller's effect keeps its
 * values. The preview is drawn first, and nothing is added to the package when that fails. The
 * callbacks supply what only the owner of the libraries knows.
 */
#include <motionstage/packages/EffectPackage.h>
#include <motionstage/effects/textures/ColourFlipFlopEffect.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/packages/PackagePictures.h>

using juce::Colour;
using juce::Image;
using Kind = EffectPackage::Kind;

// Rows are found by the effect's name alone. Roots and document names repeat, as with
// "BevelEffect" and "GradEffect.xml", so neither tells two kinds apart.
static constexpr Kind kinds[]
{
    { "Color Flip Flop",   ".tzcolorff",  "ColorFFEffect.xml",   "ColorFlipFlopEffect", Kind::colours },
    { "Texture Flip Flop", ".tzTexff",    "TextureFFEffect.xml", "TextureFlipFlop",     Kind::textures },
    { "Gradient_Effect",   ".tzgradient", "GradEffect.xml",      "GradientEffect",      Kind::gradient },
    { "GradientMatte",     ".tzgramatte", "GradEffect.xml",      "GradientMatte",       Kind::gradient },
    { "Power Bevel",       ".tzbevel",    "BevelEffect.xml",     "BevelEffect",         Kind::disc },
    { "Power Stroke",      ".tzstroke",   "StrokeEffect.xml",    "BevelEffect",         Kind::disc },
    { "ADBE Easy Levels",  ".tzlevel",    "LevelEffect.xml",     "LevelEffect",         Kind::bars },
    { "Curves",            ".tzcurves",   "CurvesEffect.xml",    "LevelEffect",         Kind::bars },
    { "CG_TypeliftEffect", ".tztypelift", "TypeliftEffect.xml",  "Typelift",            Kind::smallDisc }
};

const Kind* EffectPackage::kindOf (const juce::String& name)
{
    for (const auto& kind : kinds)
        if (name.equalsIgnoreCase (kind.effectName))
            return &kind;

    // The name asked for here stands in the table, so the call goes just one level deeper.
    return name.equalsIgnoreCase ("Levels") ? kindOf ("ADBE Easy Levels") : nullptr;    // as users know it
}

//---- Samples

static constexpr int sampleSize = 400;
static const Colour emptySwatch (33, 33, 33);

static Image newImage (Image::PixelFormat format, int size)    { return { format, size, size, true, juce::SoftwareImageType() }; }

// Sets each attribute that bears one of the names. A name the effect lacks is passed over without
// a sign, so a misspelt one has no effect.
static void setByName (Effect& effect, std::initializer_list<const char*> names, const KeyValueObj& value)
{
    for (int i = 0; i < effect.getNumberOfAttribute(); ++i)
        for (const auto* name : names)
            if (auto* attribute = effect.getAttributeAt (i); attribute->name == name)
                attribute->SetValue (value);
}

// In a text the gradient has the size and the place of the last glyph.
static void fitToPicture (Effect& gradient)
{
    setByName (gradient, { "Offset X", "Offset Y" }, 0);
    setByName (gradient, { "Canvas Width", "Canvas Height" }, -1);
}

// Draws into the canvas it was given, which callers hand over as a temporary or by moving. An
// empty canvas, as from invalid test bars, is not rendered and comes back as an invalid image, by
// which fill knows that the sample failed.
static Image rendered (Effect& effect, Canvas picture, float scale)
{
    if (picture.getWidth() > 0)
        effect.render (picture.getFrameBuffer(), (int) picture.getWidth(), (int) picture.getHeight(), { .scale = scale });

    return PackagePictures::imageOf (picture);
}

// A texture that was edited for its text belongs to the picture.
static std::unique_ptr<Effect> copyOf (const Effect& effect)
{
    auto copy = effect.CreateCopy();

    // Both fills are looked up the same way, so where the copy has a texture the original has one,
    // too. A pattern has none and needs nothing shared. The const_cast is there because Fill::of
    // takes a pointer it could write through; the original's fill is only read here.
    if (const auto fill = Fill::of (copy.get()), original = Fill::of (const_cast<Effect*> (&effect)); fill && fill->texture != nullptr)
        fill->texture->ShareTextureOf (*original->texture);

    return copy;
}

static Canvas greyDisc (float diameter)
{
    // The picture starts transparent. A disc of 300 in a picture of 400 leaves 50 pixels on each
    // side, one of 200 leaves 100.
    auto picture = newImage (Image::ARGB, sampleSize);
    juce::Graphics g (picture);
    g.setColour (juce::Colours::grey);
    g.fillEllipse (picture.getBounds().toFloat().withSizeKeepingCentre (diameter, diameter));
    return PackagePictures::canvasOf (picture);
}

Image EffectPackage::GetGradientPreviewImage (const Effect& effect, int width, int height)
{
    // The settings below go to a copy, as the caller's gradient may well be a matte or composited.
    const auto bare = effect.CreateCopy();
    fitToPicture (*bare);
    setByName (*bare, { "Composite with original", "Invert Matte", "Matte" }, false);
    Canvas ground (width, height);
    ground.Fill (Colour (82, 87, 97).getARGB());
    return rendered (*bare, std::move (ground), 1);
}

Image EffectPackage::genColorFFThumbNailImage (const Effect& effect)
{
    // The cast to a reference throws std::bad_cast for another type of effect, so this must be
    // called for a colour flip-flop only.
    const auto& flipFlop = dynamic_cast<const ColourFlipFlopEffect&> (effect);
    auto picture = newImage (Image::RGB, 120);
    juce::Graphics g (picture);
    g.setColour ({ 65, 69, 81 });
    g.drawRect (picture.getBounds());

    for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
    {
        g.setColour (i <= flipFlop.getFlipFlopType().length() ? flipFlop.getSwatchColor (i) : emptySwatch);
        // Three swatches to a row, 38 pixels wide with one between them. Swatch 5 stands at x = 2
        // + 39 * 2 = 80 and y = 2 + 39 = 41; its right edge at 118 leaves two pixels of the 120.
        g.fillRect (2 + 39 * (i % 3), 2 + 39 * (i / 3), 38, 38);
    }

    return picture;
}

static std::optional<Fill> swatchOf (const Effect& flipFlop, int index)
{
    return Fill::of (dynamic_cast<const TextureFlipFlopEffect&> (flipFlop).GetTextureFillEffectAtSwatch (index));
}

Image EffectPackage::GetPreviewImage (const Effect& effect) const
{
    constexpr float ofGlyph = 5;            // a sample is a fifth of a glyph's size
    const auto* kind = kindOf (effect);

    if (kind == nullptr)
        return {};

    switch (kind->sample)
    {
        case Kind::colours:      return genColorFFThumbNailImage (effect);
        case Kind::gradient:     return GetGradientPreviewImage (effect, sampleSize, sampleSize);
        case Kind::disc:         return rendered (*effect.CreateCopy(), greyDisc (300), ofGlyph);
        case Kind::smallDisc:    return rendered (*copyOf (effect), greyDisc (200), ofGlyph);
        case Kind::bars:         return rendered (*effect.CreateCopy(), PackagePictures::canvasOf (testBars), ofGlyph);
        // Swatches are put together from thumbnails below, without rendering the effect.
        case Kind::textures:     break;
    }

    auto picture = newImage (Image::RGB, 326);
    juce::Graphics g (picture);
    g.fillAll (emptySwatch);
    g.setColour (juce::Colours::black);

    for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
    {
        // Squares of 100 with gaps of 6 and a margin of 7: swatch 5 stands at x = 2 * 106 + 7 =
        // 219 and y = 113, and its right edge at 319 leaves 7 of the 326.
        const juce::Rectangle<float> square ((float) (i % 3 * 106 + 7), (float) (i / 3 * 106 + 7), 100, 100);
        g.fillRect (square);

        // A swatch without a fill stays a black square. For this kind thumbnailOf must be set,
        // since an empty std::function throws when it is called.
        if (const auto swatch = swatchOf (effect, i))
            g.drawImage (thumbnailOf (*swatch), square);
    }

    return picture;
}

//---- The package

bool EffectPackage::fill (PackageWriter& package, const Effect& original, const juce::String& fileName) const
{
    const auto* kind = kindOf (original);
    const auto preview = GetPreviewImage (original);

    // This also covers an effect without a kind, for which the preview is invalid. It must stay
    // ahead of the first use of kind, which is null then.
    if (! preview.isValid())
        return false;

    // The document is written from a copy, because the scale and a gradient's place are changed
    // for it.
    const auto effect = original.CreateCopy();
    effect->scale = 1;    // a text's own
    juce::XmlElement document (kind->root);

    if (kind->sample == Kind::gradient)
        fitToPicture (*effect);

    // Only for an effect with a fill of its own. As with the swatches below, idOf must be set by
    // then; a picture that is in no package gets an empty id.
    if (const auto texture = Fill::of (effect.get()))
        document.setAttribute ("Unique_id", idOf (*texture));

    if (kind->sample == Kind::textures)
    {
        auto* list = document.createNewChildElement ("SwatchArrSourceInfo");

        // Every swatch gets an element, also one without a fill, whose id is empty. The list
        // therefore has the same length for each preset.
        for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
        {
            const auto swatch = swatchOf (*effect, i);
            auto* element = list->createNewChildElement ("SwatchSourceInfo");
            element->setAttribute ("Swatch_index", i);
            element->setAttribute ("Unique_id", swatch ? idOf (*swatch) : juce::String());
        }
    }

    // The document takes ownership of the element, hence the release.
    document.addChildElement (effect->getXmlElement (0).release());

    // Comes after the effect's own element, so that the callback finds it in the document and can
    // add to it.
    if (addMore != nullptr)
        addMore (document);

    package.addDocument (kind->document, document);

    // Flip-flops get a thumbnail of 120 pixels, all other kinds one of 69. It is made from a
    // canvas of its own, as the preview is still needed at full size below.
    const int small = kind->sample == Kind::colours || kind->sample == Kind::textures ? 120 : 69;
    auto thumbnail = PackagePictures::canvasOf (preview);
    thumbnail.resample (small, small, FILTER_LANCZOS3);
    package.addPicture ("Thumbnail.jpg", QFFContentType::thumbnail, PackagePictures::imageOf (thumbnail));

    if (isOfMaker)
        package.addAuthorsMark();

    // Colour flip-flops and gradients are packed with the thumbnail alone.
    if (kind->sample != Kind::colours && kind->sample != Kind::gradient)
        package.addPicture ("Preview.jpg", QFFContentType::preview, preview);

    package.info.setAttribute ("FileName", fileName);
    return true;
}
