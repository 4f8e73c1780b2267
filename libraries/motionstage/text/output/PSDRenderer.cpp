/*
 * Collects layers in memory and hands them to PSDWriter in SaveToFile. Every picture goes through
 * straightPixels, which copies it as straight alpha, so callers may reuse their images at once.
 * Layers are kept in the order in which they are added, and each holds only the visible part of
 * its picture, with its place on the canvas.
 */
#include <motionstage/scene/Layer.h>
#include <motionstage/text/output/PSDRenderer.h>
#include <qdfcore/ImageWriter.h>
#include <rasterdeck/CanvasFunctions.h>

static LayerData::BlendMode documentMode (const juce::String& name)
{
    static constexpr std::pair<BlendMode, LayerData::BlendMode> modes[]
    {
        { BlendDissolve, LayerData::MODE_DISSOLVE },        { BlendDarken, LayerData::MODE_DARKEN },
            { BlendMultiply, LayerData::MODE_MULTIPLY },
        { BlendLinearBurn, LayerData::MODE_LINEARBURN },    { BlendColorBurn, LayerData::MODE_COLORBURN },
        { BlendAdd, LayerData::MODE_SCREEN },
        { BlendLighten, LayerData::MODE_LIGHTEN },          { BlendScreen, LayerData::MODE_SCREEN },
        { BlendLinearDodge, LayerData::MODE_LINEARDODGE },
        { BlendColorDodge, LayerData::MODE_COLORDODGE },    { BlendOverlay, LayerData::MODE_OVERLAY },
        { BlendSoftLight, LayerData::MODE_SOFTLIGHT },
        { BlendHardLight, LayerData::MODE_HARDLIGHT },      { BlendLinearLight, LayerData::MODE_LINEARLIGHT },
        { BlendVividLight, LayerData::MODE_VIVIDLIGHT },
        { BlendPinLight, LayerData::MODE_PINLIGHT },        { BlendDifference, LayerData::MODE_DIFFERENCE },
        { BlendExclusion, LayerData::MODE_EXCLUSION },
        { BlendHue, LayerData::MODE_HUE },                  { BlendSaturation, LayerData::MODE_SATURATION },
        { BlendColor, LayerData::MODE_COLOR },
        { BlendLuminosity, LayerData::MODE_LUMINOSITY }
    };

    const auto mode = Layer::GetBlendModeFromStr (name);
    const auto found = std::find_if (std::begin (modes), std::end (modes), [=] (auto& pair) { return pair.first == mode; });
    // Modes that aren't in the table become normal. BlendAdd shares the screen mode with
    // BlendScreen.
    return found == std::end (modes) ? LayerData::MODE_NORMAL : found->second;
}

// The area must lie within the image: clipping would make the rows shorter, while the memory is
// still measured by the area.
static FrameMemory straightPixels (const juce::Image& image, juce::Rectangle<int> area)
{
    const juce::Image::BitmapData data (image.getClippedImage (area), juce::Image::BitmapData::readOnly);
    const auto number = (size_t) area.getWidth() * (size_t) area.getHeight();
    auto pixels = FrameMemory::scratch (number);

    // The memory may be smaller than requested, and the copying below would run past its end.
    if (pixels.size() < number)
        throw std::bad_alloc();

    // Row by row, because a clipped image keeps the line distance of the whole one, while the copy
    // has no gaps. A row of 10 pixels takes 40 bytes.
    for (int y = 0; y < data.height; ++y)
        std::memcpy (pixels.data() + (size_t) y * (size_t) data.width, data.getLinePointer (y), (size_t) data.width * sizeof (uint32_t));

    CanvasFunctions::UnPremultiply (pixels.data(), data.width, data.height);
    return pixels;
}

PSDRenderer::PSDRenderer (int width, int height, int dpi)
{
    document.width = width;
    document.height = height;
    document.dpi = dpi;
}

void PSDRenderer::AddLayer (const juce::Image& image, const juce::String& blendName, int opacityPercent, bool visible,
                            const juce::String& name)
{
    long x = 0, y = 0, width = 0, height = 0;

    {
        const juce::Image::BitmapData data (image, juce::Image::BitmapData::readOnly);
        CanvasFunctions::GetVisibleBounds ((const uint32_t*) data.data, data.width, data.height, x, y, width, height);
    }

    auto& layer = document.layers.emplace_back();
    layer.name = name;
    layer.bounds = { (int) x, (int) y, (int) width, (int) height };
    layer.blendMode = documentMode (blendName);
    // 40 percent becomes 102 and 100 becomes 255. The limit comes first, as 120 percent would give
    // 306, too much for a byte.
    layer.opacity = (uint8_t) juce::roundToInt (juce::jlimit (0, 100, opacityPercent) * 2.55);
    layer.SetVisible (visible);
    // Uses the bounds set above, so pixels and place belong together.
    layer.setImageData (straightPixels (image, layer.bounds));
}

void PSDRenderer::AddDummyLayer (const juce::String& name)
{
    // Fully transparent, so only the name matters.
    constexpr int size = 20;
    AddLayer (juce::Image (juce::Image::ARGB, size, size, true, juce::SoftwareImageType()), {}, 100, true, name);
}

void PSDRenderer::SetFlatImage (const juce::Image& image)
{
    // Checked in debug builds only, so the caller has to keep to the size of the document.
    jassert (image.getWidth() == document.width && image.getHeight() == document.height);
    document.flatImage = std::make_shared<const FrameMemory> (straightPixels (image, image.getBounds()));
}

bool PSDRenderer::SaveToFile (const juce::File& file, juce::String* problem) const
{
    PSDWriter writer;
    const bool isWritten = writer.exportImage (document, file);

    // Also set after a success, replacing whatever the string held.
    if (problem != nullptr)
        *problem = writer.getProblem();

    return isWritten;
}
