/*
 * Tiles a small pattern picture over a frame and stencils the canvas with the result. Two steps
 * lead there: loadPattern() reads the pattern, then drawTiles() lays out the copies in a picture
 * of their own, which render() puts on the canvas. Both keep their result in members and do the
 * work again only when the values it was made from differ. The pattern has to be loaded before the
 * tiles, and a new pattern voids the tiles drawn from the old one. UnloadResources() empties both,
 * so the next render starts from nothing.
 */
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/effects/textures/PatternFillEffect.h>
#include <motionstage/packages/Fill.h>
#include <platform/media/OpenedMovie.h>

static const Effect::Registration<PatternFillEffect> patternFill;

PatternFillEffect::Varied PatternFillEffect::varied (Attribute& value, const KeyValueObj& initial, double lowest, double highest,
                                                     AttributeUnits units)
{
    // The value was added by the caller and now heads a group with its switch and limits; the
    // nameless group() below closes it. The limits start disabled because the switch starts off.
    value.withoutKeyframes().startingGroup();
    auto& isRandom = checkbox ("Randomize", false).withoutKeyframes();
    auto& limits = add ("Minmax", ATTR_RANDOM_RANGE, initial).withLimits (lowest, highest).withUnits (units).withoutKeyframes().disabled();
    group();
    return { value, isRandom, limits };
}

void PatternFillEffect::AttributeValueChanged (Attribute& changed)
{
    // Attributes are told apart by address, so this works only with the effect's own attributes
    // and not with copies of them.
    for (auto* varied : { &offset, &rotation, &scale })
        if (&changed == &varied->isRandom)
            varied->limits.enabled = changed.value.flag;
}

void PatternFillEffect::UnloadResources()
{
    pattern = {};
    loadedFrom.clear();
    tiles = {};
    drawnFor.clear();
}

bool PatternFillEffect::loadPattern()
{
    const juce::StringArray wanted { path.value.text, fileName.value.text };

    // A pattern that couldn't be read has no width, so it is tried again at the next render even
    // if path and name are the same.
    if (wanted != loadedFrom || pattern.getWidth() < 1)
    {
        loadedFrom = wanted;
        pattern.setFrameSize (0, 0);
        drawnFor.clear();

        // An empty name or a relative path reads nothing. The width stays 0, loadPattern() returns
        // false and render() leaves the canvas as it is.
        if (wanted[1].isNotEmpty() && juce::File::isAbsolutePath (wanted[0]))
        {
            const juce::File place (wanted[0]);

            // A package is a single file and the pattern an entry in it; in the other case the
            // path is a folder with the pattern as a plain file.
            if (place.existsAsFile() && place.hasFileExtension ("tzPattern"))
                FillPicture::readEntry (place, wanted[1], QFFContentType::source, pattern);
            else
                FillPicture::readFile (Fill::plainFile (wanted[0], wanted[1]), pattern);
        }
    }

    return pattern.getWidth() > 0;
}

// Takes long, and the pattern doesn't move.
void PatternFillEffect::drawTiles (long w, long h, const FrameContext& frame)
{
    std::vector<KeyValueObj> values;

    // All attributes go into the comparison, so a change to one that doesn't affect the tiles
    // still has them drawn again.
    for (auto* attribute : attributes)
        values.push_back (attribute->value);

    if (tiles.getWidth() == w && tiles.getHeight() == h && drawnAt == frame.scale && drawnFor == values)
        return;

    // Larger numbers than the editors offer would keep it busy for ever.
    const auto within = [] (double bound, double value) { return (float) juce::jlimit (-bound, bound, value); };
    const auto of = [&] (const Attribute& attribute) { return juce::Point (within (100, attribute.value.x),
                                                                           within (100, attribute.value.y)); };
    // Percentages become factors here: a cell of 10 gives 0.1, a scale of 250 is first cut to 100
    // and gives 1. Spacing and offset stay in pixels.
    const auto gap = of (spacing), cellSize = of (cell) / 100.0f, factor = of (scale.value) / 100.0f, moved = of (offset.value);
    const auto sizes = of (scale.limits) / 100.0f, places = of (offset.limits);
    const auto& angles = rotation.limits.value;

    // The ratio of the two scale factors is 0 when the second is 0, to avoid the division. A scale
    // of 50 by 25 gives 0.5, 0.25 and a ratio of 2.
    PatternFillArg arg { cellSize.x, cellSize.y, gap.x, gap.y,
                         scale.value.isOn (frame), factor.y == 0 ? 0 : factor.x / factor.y, factor.x, factor.y,
                         scale.isRandom.isOn (frame), (float) scale.limits.value.z / 100, sizes.x, sizes.y,
                         (float) rotation.value.number (frame), rotation.isRandom.isOn (frame),
                         (float) angles.z, within (360, angles.x), within (360, angles.y),
                         moved.x, moved.y, offset.isRandom.isOn (frame), (float) offset.limits.value.z, places.x, places.y };

    tiles.setFrameSize (w, h);
    tiles.Fill (0);
    tiles.run (CanvasFunctions::PatternFillEffect, pattern.getFrameBuffer(), pattern.getWidth(), pattern.getHeight(), arg,
               frame.scale == 0 ? 1 : frame.scale, resampleFirst.isOn (frame),
               (FREE_IMAGE_FILTER) std::min<int> (filter.choice (frame), FILTER_LANCZOS3));

    // An empty list never equals the attribute values, so tiles drawn while the readers were
    // ending are drawn again next time.
    drawnFor = media::shouldReadersEnd() ? std::vector<KeyValueObj>() : values;    // some may be missing
    drawnAt = frame.scale;
}

void PatternFillEffect::render (Canvas& canvas, const FrameContext& frame)
{
    if (! loadPattern())
        return;

    // As large as the picture unless it has a size of its own; then in the middle.
    const auto w = width.number (frame), h = height.number (frame);

    // Both sizes must be above 0 to count. They start at -1, so the canvas decides until
    // PrepareForGlyph() sets them.
    if (w > 0 && h > 0)
        drawTiles ((long) frame.onCanvas (std::min (w, 10000.0)), (long) frame.onCanvas (std::min (h, 10000.0)), frame);
    else
        drawTiles (canvas.getWidth(), canvas.getHeight(), frame);

    // A size below one pixel on the canvas is cut to 0 and leaves nothing to fill with.
    if (tiles.getWidth() < 1)
        return;

    // The copy has to be taken before the stencil changes the canvas; without compositing an empty
    // one will do.
    auto original = composite.isOn (frame) ? canvas : Canvas();
    // Half the difference centres the tiles, and may be negative: tiles 2560 wide on a canvas of
    // 1000 start at -780 and stick out equally on both sides.
    canvas.run (BlendFunctions::Blend_Stencil_Alpha_32_LE, tiles.getFrameBuffer(), 100, tiles.getWidth(), tiles.getHeight(),
                (canvas.getWidth() - tiles.getWidth()) / 2, (canvas.getHeight() - tiles.getHeight()) / 2, nullptr);

    if (composite.isOn (frame))
    {
        original.BlendNormal (&canvas, 100);
        canvas = std::move (original);
    }
}
