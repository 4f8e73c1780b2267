/*
 * Reads a texture, runs the effect's own effects on it, scales it and lays it through the alpha of
 * the picture. Three results are kept: `loaded` tells what was read, `texture` is the picture
 * after the effects, `scaled` the same at the size to draw. render() calls fillShape(), which
 * calls loadTexture(), and that redoes just the steps whose input has changed. A wanted texture
 * has two strings in `file`, so an emptied `loaded` matches none and forces a new reading. Copies
 * can share the finished pictures, as these are constant.
 */
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/Fill.h>
#include <motionstage/render/OffscreenRenderer.h>
#include <motionstage/scene/Project.h>
#include <platform/media/InTime.h>
#include <platform/media/OpenedMovie.h>
#include <rasterdeck/GrownSize.h>

static const Effect::Registration<ImageFillEffect> imageFill;

// The one layer of its own composition holds the effects on the texture.
ImageFillEffect::ImageFillEffect (const Names& names) : Effect (names)
{
    constexpr int noSource = 0;                 // a layer with -1 isn't read back
    SetEffectComposition (std::make_unique<Composition> (Project::GetInstance().GetNewCompositionId()));
    GetEffectComposition()->AddLayer (noSource, Layer::plainLayer);
}

juce::StringArray ImageFillEffect::blendModes()
{
    auto names = Layer::GetAllBlendModeNames();

    // The popup counts within this shortened list, so its numbers aren't those of the layer's
    // modes. That is why render() goes by the chosen name.
    for (auto* unusable : { "Dummy Normal", "SilhouetteAlpha", "Cut Through Below" })
        names.removeString (unusable, true);

    return names;
}

void ImageFillEffect::AttributeValueChanged (Attribute& changed)
{
    if (&changed == &composite)
        compositeRange.enabled = compositeMode.enabled = changed.value.flag;
}

void ImageFillEffect::SetSourceComposition (Composition* source)
{
    sourceComposition = source;
    loaded = {};                                // the composition may be the same with other layers
}

// The texture runs on behind the glyph, so that what stands on one line has it at the same height.
void ImageFillEffect::PrepareForGlyph (const GlyphPlace& glyph)
{
    constexpr double tiledSize = 2500;
    randomX.value = glyph.textureOffset.x;
    randomY.value = glyph.textureOffset.y;
    // A fixed size gives all glyphs the same tile. Without tiling, fillShape() goes by the
    // texture's own size and ignores these.
    tileWidth.value = tileHeight.value = tile.value.flag ? tiledSize : -1;

    if (placement.choice ({}) == 2)
        baseLine.value = glyph.baseLine;
}

void ImageFillEffect::UnloadResources()
{
    loaded = {};
    texture = scaled = nullptr;
}

void ImageFillEffect::ShowTextureControls()
{
    for (auto* attribute : { &path, &isPreview, &randomX, &randomY, &fileName, &customSize, &compositeRange, &compositeMode, &baseLine,
                             &matteType })
        attribute->hidden();

    composite.isGroupStart = false;

    if (const auto* own = GetEffectComposition())
        for (auto* layer : own->GetAllLayers())
            layer->createUI = false;
}

//---- The texture

static std::vector<Effect*> effectsOn (const Composition* composition)
{
    std::vector<Effect*> effects;

    if (composition != nullptr)
        for (auto* layer : composition->GetAllLayers())
            for (auto* effect : layer->GetAllEffects())
                if (effect->enabled)
                    effects.push_back (effect);

    return effects;
}

static bool hasChanged (const Effect* effect)
{
    for (int i = 0; i < effect->getNumberOfAttribute(); ++i)
        if (effect->getAttributeAt (i)->changed)
            return true;

    return false;
}

bool ImageFillEffect::HasToRenderCanvasAgain() const
{
    // The lengths are compared, too, so an effect that was added, removed, disabled or moved
    // counts as a change. The kept pointers are compared but not followed, so they may outlive
    // their effects.
    const auto effects = effectsOn (GetEffectComposition());
    return ! std::equal (effects.begin(), effects.end(), appliedEffects.begin(), appliedEffects.end())
        || std::any_of (effects.begin(), effects.end(), hasChanged);
}

void ImageFillEffect::ShareTextureOf (const ImageFillEffect& original)
{
    SetSourceComposition (original.sourceComposition);

    // The copy then has an empty `loaded` and reads the texture itself when it first draws.
    if (original.texture == nullptr || original.HasToRenderCanvasAgain())
        return;

    loaded = original.loaded;
    texture = original.texture;
    scaled = original.scaled;
    scaledFor = original.scaledFor;
    scaledTo = original.scaledTo;
    fewerBy = original.fewerBy;
    // The copy has effects of its own. With the original's pointers here, HasToRenderCanvasAgain()
    // would report a change and the texture would be read again.
    const auto own = effectsOn (GetEffectComposition());
    appliedEffects.assign (own.begin(), own.end());
}

void ImageFillEffect::applyOwnEffects (Canvas& picture, const FrameContext& frame)
{
    appliedEffects.clear();

    for (auto* effect : effectsOn (GetEffectComposition()))
    {
        // The applied effects are then fewer than the enabled ones, which makes
        // HasToRenderCanvasAgain() true.
        if (media::shouldReadersEnd())    // the next picture gets them
            return;

        effect->render (picture, { .frame = frame.frame, .scale = frame.scale, .sizeIsFixed = true });
        appliedEffects.push_back (effect);

        // These changes are in the picture now. Left set, the flags would have the texture read
        // again for each frame.
        for (int i = 0; i < effect->getNumberOfAttribute(); ++i)
            effect->getAttributeAt (i)->changed = false;
    }
}

static void readFirstFrame (const Composition& source, int divisor, Canvas& out)
{
    // Declared before the renderer that works on it, so that it is destroyed after it. When a step
    // fails, `out` stays as it was.
    const auto composition = source.CreateCopy();
    const auto renderer = OffscreenRenderer::create == nullptr ? nullptr : OffscreenRenderer::create();

    if (renderer != nullptr && renderer->LoadComposition (composition.get()) && renderer->SetOffScreenResolution ((float) divisor))
        if (const auto* frame = renderer->GetRenderedCanvas (0))
            out = *frame;
}

void ImageFillEffect::readTexture (const Texture& wanted, Canvas& picture)
{
    if (wanted.composition != nullptr)
        return readFirstFrame (*wanted.composition, wanted.compositionDivisor, picture);

    const juce::String name = wanted.file[1];

    if (name.isEmpty() || ! juce::File::isAbsolutePath (wanted.file[0]))
        return;

    if (Fill::isPackage (wanted.file[0]))    // other containers have pictures, too
    {
        // Packages hold their previews in one of these formats, under the name of the texture.
        const auto base = name.upToLastOccurrenceOf (".", false, false);
        // The preview of "wood.tif" is looked for as wood.png, wood.jpg and wood.cgi. A plain file
        // is reduced to a quarter instead, 1000 x 600 to 250 x 150, because scaleTexture()
        // multiplies the size of previews by 4.
        const auto names = wanted.isPreview ? juce::StringArray { base + ".png", base + ".jpg", base + ".cgi" } : juce::StringArray (name);
        FillPicture::readEntry (juce::File (wanted.file[0]), names, wanted.isPreview ? QFFContentType::preview : QFFContentType::source, picture);
    }
    else if (FillPicture::readFile (Fill::plainFile (wanted.file[0], name), picture) && wanted.isPreview)
        picture.resample (std::max (1L, picture.getWidth() / 4), std::max (1L, picture.getHeight() / 4), FILTER_BILINEAR);
}

bool ImageFillEffect::loadTexture (const FrameContext& frame)
{
    const auto divisor = std::max (1, juce::roundToInt (frame.scale));
    // The scale enters just where the read pixels depend on it: as a rounded divisor for a
    // composition, and for effects. For a plain file without effects both are 0, so a new scale
    // leads to new scaling, not to new reading.
    const Texture wanted { { path.value.text, fileName.value.text }, isPreview.value.flag, sourceComposition,
                           sourceComposition == nullptr ? 0 : divisor,
                           effectsOn (GetEffectComposition()).empty() ? 0 : frame.scale };

    // A texture that couldn't be read is null, so it is looked for again at the next call.
    if (wanted != loaded || texture == nullptr || HasToRenderCanvasAgain())
    {
        const auto timesLate = media::timesLate.load();
        Canvas picture;
        readTexture (wanted, picture);
        applyOwnEffects (picture, frame);
        texture = picture.getWidth() > 0 ? std::make_shared<const Canvas> (std::move (picture)) : nullptr;
        loaded = wanted;

        // A render must not take one that lacks a part. Who waits for all parts isn't late when others are.
        if ((timesLate != media::timesLate && ! media::Patience::isEndless()) || media::shouldReadersEnd())
            loaded.file.clear();

        // The new texture may be wanted at the same scale as the one before, whose `scaled` must
        // not stay in use.
        scaledFor = -1;
    }

    if (texture == nullptr)
        return false;

    // A reduced picture is made again once patience is endless, in case mayBecome() then allows
    // more pixels.
    if (scaledFor != frame.scale || scaledTo != size.value.x || (fewerBy > 1 && media::Patience::isEndless()))
        scaleTexture (frame);

    return true;
}

std::shared_ptr<const Canvas> ImageFillEffect::getTexture()    { return loadTexture ({}) ? texture : nullptr; }

void ImageFillEffect::scaleTexture (const FrameContext& frame)
{
    // Previews are kept at a quarter of the texture's size.
    const auto from = juce::Point (texture->getWidth(), texture->getHeight()).toDouble() * (loaded.isPreview ? 4 : 1);
    // A composition's frame may have been drawn smaller, so its full size is asked of the
    // composition, not of the texture.
    const auto whole = sourceComposition != nullptr ? juce::Point (sourceComposition->width, sourceComposition->height).toDouble() : from;
    const auto percent = juce::jlimit (1.0, 250.0, size.value.x);
    const auto length = [&] (double full) { return std::max (1L, (long) (frame.onCanvas (full) * percent / 100)); };

    auto picture = *texture;
    auto width = length (whole.x), height = length (whole.y);

    // If 8000 x 6000 is refused, 4000 x 3000 is tried with a fewerBy of 2, and so on. fillShape()
    // multiplies by it to get the full size back.
    for (fewerBy = 1; ! mayBecome (picture, width, height); fewerBy *= 2)
    {
        width = std::max (1L, width / 2);
        height = std::max (1L, height / 2);
    }

    picture.resample (width, height, loaded.isPreview ? FILTER_BILINEAR : FILTER_LANCZOS3);
    scaled = std::make_shared<const Canvas> (std::move (picture));
    scaledFor = frame.scale;
    // This is the value before the limits, since loadTexture() compares with that. At 300, a
    // stored 250 would differ each time and cause scaling at each call.
    scaledTo = size.value.x;
}

//---- Pixels

bool ImageFillEffect::fillShape (Canvas& canvas, const FrameContext& frame, juce::Point<double> shift)
{
    if (! loadTexture (frame))
        return false;

    if (randomHorizontal.isOn (frame))
        shift.x += randomX.number (frame);

    if (randomVertical.isOn (frame))
        shift.y += randomY.number (frame);

    // The whole texture, of which the picture may show only a part.
    const auto length = [&] (const Attribute& tiled, long own, long whole)
    {
        // Without tiling the texture's own size counts. With it, a size above 0 is converted to
        // canvas pixels, and others mean the size of the picture.
        const auto wanted = tiled.number (frame);
        return (int) juce::jlimit (0.0, 1.0e6, (double) (! tile.isOn (frame) ? own : wanted > 0 ? (long) frame.onCanvas (wanted) : whole));
    };
    const auto width = length (tileWidth, scaled->getWidth() * fewerBy, canvas.getWidth()),
        height = length (tileHeight, scaled->getHeight() * fewerBy, canvas.getHeight());
    const auto x = ((int) canvas.getWidth() - width) / 2;
    // Choice 2 puts the lower edge on the base line: at 400 with a height of 2500, y is -2100.
    const auto y = placement.choice (frame) == 2 ? (int) frame.onCanvas (baseLine.number (frame)) - height
                                                 : ((int) canvas.getHeight() - height) / 2;
    const juce::Rectangle all ((int) canvas.getWidth(), (int) canvas.getHeight());
    const auto visible = tile.isOn (frame) ? all : all.getIntersection ({ x, y, width, height });    // letters may be wider than the tiles

    auto moved = *scaled;
    // The tiles begin at the visible part, so its position is taken off, and they are in reduced
    // pixels, hence the division. In a picture 400 wide, a tile of 2500 starts at (400 - 2500) / 2
    // = -1050, which is -525 with a fewerBy of 2.
    moved.offset (((long) shift.x + x - visible.getX()) / fewerBy, ((long) shift.y + y - visible.getY()) / fewerBy);

    Canvas tiles;

    // With nothing visible the result is still true, as there is a texture. The maximum is for a
    // single pixel, which would become 0 when divided.
    if (visible.isEmpty()
         || ! tiles.setFrameSize (std::max (1L, visible.getWidth() / fewerBy), std::max (1L, visible.getHeight() / fewerBy)))
        return true;

    tiles.run (CanvasFunctions::Tile, moved.getFrameBuffer(), moved.getWidth(), moved.getHeight());

    if (fewerBy > 1)    // the canvas itself may be a poster of more pixels than a window enlarges others to
    {
        // The reduced tiles move to `fewer`, and a canvas of the full visible size takes their
        // place. Resampling to that size also restores what the division cut off: 401 pixels
        // became 200 and are 401 again.
        const auto fewer = std::exchange (tiles, Canvas (visible.getWidth(), visible.getHeight(), (short) 32));
        CanvasFunctions::Resample_32_LE (fewer.getFrameBuffer(), fewer.getWidth(), fewer.getHeight(), tiles.getWidth(), tiles.getHeight(),
                                         FILTER_BILINEAR, tiles.getFrameBuffer());
    }

    canvas.run (BlendFunctions::Blend_Stencil_Alpha_32_LE, tiles.getFrameBuffer(), 100, tiles.getWidth(), tiles.getHeight(),
                (long) visible.getX(), (long) visible.getY(), nullptr);
    return true;
}

void ImageFillEffect::render (Canvas& canvas, const FrameContext& frame)
{
    const auto percent = (int) compositeRange.number (frame);
    const auto* own = GetEffectComposition();
    // At 0 percent the texture is shown as with the switch off, not the original.
    const bool composites = composite.isOn (frame) && percent != 0 && own != nullptr && own->GetLayerAt (0) != nullptr;
    auto original = composites ? canvas : Canvas();
    const auto moved = offset.point (frame);

    if (fillShape (canvas, frame, { frame.onCanvas (moved.x), frame.onCanvas (moved.y) }) && composites)
    {
        original.SetBlendMode (Layer::GetBlendModeFromStr (compositeMode.chosenText (frame)));
        original.Blend (&canvas, percent);
        canvas = std::move (original);
    }
}

//---- Files

// The usual form has no composition. It is written only when effects on the texture would be lost without it.
std::unique_ptr<juce::XmlElement> ImageFillEffect::getXmlElement (int id) const
{
    auto element = Effect::getXmlElement (id);
    const auto* own = GetEffectComposition();

    // Without this element, LoadDataFromXml() leaves the composition in place that the constructor
    // made.
    if (own == nullptr || std::ranges::none_of (own->GetAllNormalLayers(), [] (auto* layer) { return layer->GetNumberOfEffects() > 0; }))
        element->deleteAllChildElementsWithTagName ("COMPOSITION");

    return element;
}

bool ImageFillEffect::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("EFFECT"))
        return false;

    // In older files other attributes stand at some of the places. The effects on the texture can be textures with effects again: they
    // aren't copied with each.
    juce::XmlElement matching ("EFFECT");
    matching.setAttribute ("isEnabled", element.getStringAttribute ("isEnabled"));

    if (const auto* stored = element.getFirstChildElement(); stored != nullptr && ! stored->hasTagName ("COMPOSITION"))
    {
        // A copy, since tags are renamed in it. `matching` owns it once it is added.
        auto* list = new juce::XmlElement (*stored);
        matching.addChildElement (list);

        // Values belong to attributes by place. An entry with a different name gets another tag,
        // so that it isn't taken for the attribute at its place.
        for (int i = 0; i < std::min (attributes.size(), list->getNumChildElements()); ++i)
            if (list->getChildElement (i)->getStringAttribute ("name") != attributes[i]->name)
                list->getChildElement (i)->setTagName ("OTHER");
    }

    Effect::LoadDataFromXml (matching);

    if (const auto* layers = element.getChildByName ("COMPOSITION"))
    {
        // Replaces the constructor's composition, so that its plain layer doesn't stay beside
        // those of the file.
        SetEffectComposition (std::make_unique<Composition> (Project::GetInstance().GetNewCompositionId()));
        GetEffectComposition()->LoadFromXml (*layers);
    }

    return true;
}
