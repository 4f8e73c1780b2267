/*
 * Keeps a layer's pixels shared and read-only, and translates blend modes to and from their keys
 * by one table.
 */
#include <qdfcore/LayerData.h>

void LayerData::setImageData (FrameMemory&& newPixels)
{
    // An empty buffer becomes null, so callers need one test for "no pixels".
    setImageData (newPixels.size() > 0 ? std::make_shared<const FrameMemory> (std::move (newPixels)) : nullptr);
}

void LayerData::setKind (LayerKind newKind)
{
    kind = newKind;

    if (kind == LAYER_STARTGROUP || kind == LAYER_ENDGROUP)
        userData = { "8BIMlnsr\0\0\0\4lset", 16 };
}

// In the order of the modes
static constexpr const char* blendKeys[] = { "norm", "diss", "dark", "mul ", "idiv", "lbrn", "lite", "scrn", "div ", "lddg", "over",
                                             "sLit", "hLit", "vLit", "lLit", "pLit", "diff", "smud", "hue ", "sat ", "colr", "lum " };
// The modes start at 1, so the last one equals their number.
static_assert (std::size (blendKeys) == LayerData::MODE_LUMINOSITY);

const char* LayerData::getBlendString (BlendMode mode)
{
    // MODE_DARKEN is 3, so index 2 gives "dark"; MODE_NONE falls to index 0, "norm".
    return blendKeys[mode >= MODE_NORMAL && mode <= MODE_LUMINOSITY ? mode - MODE_NORMAL : 0];
}

LayerData::BlendMode LayerData::getBlendMode (std::string_view key)
{
    const auto found = std::find (std::begin (blendKeys), std::end (blendKeys), key);
    return found != std::end (blendKeys) ? (BlendMode) (MODE_NORMAL + (found - std::begin (blendKeys))) : MODE_NORMAL;
}
