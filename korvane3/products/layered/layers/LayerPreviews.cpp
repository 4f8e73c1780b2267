/*
 * Builds the small pictures by sampling a document that is already loaded. makeLayerPreviews()
 * walks the layers from the lowest listed one up, has makePreview() shrink the pixels that
 * getPixelLayer() finds, and lets layers without a picture of their own repeat the one below. The
 * result has one entry per layer, so a layer's number is also the number of its picture.
 */
#include <korvane3/products/layered/layers/LayerPreviews.h>

static constexpr int width = 38, height = 26;

// The reference points into the layer that is passed, so it is valid no longer than that one.
// Without a normal child the layer stands for itself.
const LayerData& getPixelLayer (const LayerData& layer)
{
    for (const auto& child : layer.children)
        if (child.kind == LayerData::LAYER_NORMAL)
            return child;

    return layer;
}

// Each pixel is the mean of several that lie evenly in the part of the document that it stands for.
static juce::Image makePreview (const ImageReader& document, const LayerData& layer)
{
    constexpr int samples = 4, checkerSize = 4;
    constexpr juce::uint8 light = 255, dark = 160;
    juce::Image image (juce::Image::RGB, width, height, false);
    const juce::Image::BitmapData out (image, juce::Image::BitmapData::writeOnly);
    const auto pixels = layer.getImageData();

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
        {
            const float behind = (x / checkerSize + y / checkerSize) % 2 == 0 ? light : dark;
            float red = 0, green = 0, blue = 0;

            for (int i = 0; i < samples * samples; ++i)
            {
                // In a document 1520 pixels wide, x = 1 and i = 6 give 1520 * (4 + 2) / 152 = 60.
                // The factor ends at 151 of 152, so no sample falls beyond the edge.
                const juce::Point<int> at (document.width * (x * samples + i % samples) / (width * samples),
                                           document.height * (y * samples + i / samples) / (height * samples));
                const auto inside = at - layer.bounds.getPosition();
                const bool isHit = pixels != nullptr && layer.bounds.contains (at);
                const juce::Colour colour (isHit ? pixels->data()[(size_t) inside.y * (size_t) layer.bounds.getWidth() + (size_t) inside.x]
                                                 : 0);
                const auto alpha = colour.getFloatAlpha();
                // Red 200 with an alpha of 0.2 over 160 adds 40 + 128 = 168. A sample that misses
                // the layer adds the checkerboard alone.
                red   += colour.getRed() * alpha   + behind * (1 - alpha);
                green += colour.getGreen() * alpha + behind * (1 - alpha);
                blue  += colour.getBlue() * alpha  + behind * (1 - alpha);
            }

            const auto mean = [] (float sum) { return (juce::uint8) juce::roundToInt (sum / (samples * samples)); };
            out.setPixelColour (x, y, { mean (red), mean (green), mean (blue) });
        }

    return image;
}

std::vector<juce::Image> makeLayerPreviews (const ImageReader& document)
{
    // Empty images keep the numbering: of 1003 layers the lowest 3 get one, and the loop starts at
    // layer 3.
    std::vector<juce::Image> previews ((size_t) std::max (0, document.getLayerCount() - mostLayersListed));    // nobody sees these

    for (const auto& layer : std::span (document.layers).subspan (previews.size()))
        if (layer.kind == LayerData::LAYER_NORMAL || layer.kind == LayerData::LAYER_EFFECT)
            previews.push_back (makePreview (document, getPixelLayer (layer)));
        else
            previews.push_back (layer.isAdjustment() || previews.empty() ? juce::Image() : previews.back());

    return previews;
}
