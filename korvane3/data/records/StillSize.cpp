/*
 * Takes the scale of a still's first layer as its size and changes it in one of two ways. An
 * arranged still is multiplied together with its canvas, so its layout stays; any other gets
 * canvas and scale anew from the size of the source.
 */
#include <korvane3/data/records/StillSize.h>
#include <korvane3/data/records/KvVideoItemSettings.h>

// The larger side counts, by magnitude, so a mirrored layer with -0.5 still has the size 0.5.
static double getScale (const Layer& layer)
{
    const auto& scale = layer.transformation.scale.value;
    return std::max (std::abs (scale.x), std::abs (scale.y));
}

static bool isWholePicture (const Layer& layer)
{
    // With the scale set to 1 in a copy, the test for defaults judges just position, rotation and
    // the rest; the scale has conditions of its own.
    auto unscaled = layer.transformation;
    const auto& scale = layer.transformation.scale.value;
    unscaled.scale.value = { 1, 1, 1 };
    return unscaled.HasDefaultTransformations() && unscaled.opacity.value >= 100 && juce::approximatelyEqual (scale.x, scale.y)
        && scale.x > 0 && layer.GetAllMasks().isEmpty() && layer.GetAllEffects().isEmpty();
}

bool isArranged (const KvVideoItemSettings& still)
{
    const auto& canvas = *still.composition;
    // A source of 1001 pixels at 0.5 is 500.5 wide and fills a canvas of 501. The lower bound of 1
    // matches that in resize().
    const auto isFilled = [] (int size, double picture) { return std::abs (size - std::max (1.0, picture)) <= 1; };    // it may be rounded

    return std::ranges::any_of (canvas.GetAllLayers(), [&] (const Layer* layer)
    {
        return ! (isWholePicture (*layer) && isFilled (canvas.width, still.sourceWidth * getScale (*layer))
                  && isFilled (canvas.height, still.sourceHeight * getScale (*layer)));
    });
}

double getPartOfSource (const KvVideoItemSettings& still)
{
    const auto* first = still.composition->GetLayerAt (0);
    return first != nullptr ? getScale (*first) : 1;
}

static void resize (Composition& canvas, double width, double height)
{
    canvas.width = std::max (1, juce::roundToInt (width));
    canvas.height = std::max (1, juce::roundToInt (height));
}

void showWholePicture (KvVideoItemSettings& still, double part)
{
    resize (*still.composition, still.sourceWidth * part, still.sourceHeight * part);

    for (auto* layer : still.composition->GetAllLayers())
        layer->transformation.scale.value = { part, part, part };
}

void resizeStill (KvVideoItemSettings& still, double part)
{
    const auto before = getPartOfSource (still);

    // A size of 0 has no factor that leads to another, so such a still is laid out anew.
    if (! isArranged (still) || before <= 0)
        return showWholePicture (still, part);

    auto& canvas = *still.composition;
    // From 0.25 to 0.5 the factor is 2: canvas, scales and positions double.
    const auto factor = part / before;
    resize (canvas, canvas.width * factor, canvas.height * factor);

    for (auto* layer : canvas.GetAllLayers())
        for (auto* values : { &layer->transformation.scale, &layer->transformation.position })
            values->change ([factor] (auto& value) { value = { value.x * factor, value.y * factor, value.z * factor }; });
}
