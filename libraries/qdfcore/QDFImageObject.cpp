/*
 * Holds an opened document with one attribute record per layer, and blends its layers into a flat
 * picture on request. The setters change a layer or its record and mark the picture as dirty;
 * getImage() composites when that mark is set and otherwise hands out the stored picture. While
 * blending, tinted() supplies each layer's pixels, with background, tint or fill applied to a
 * copy. The exports use the same path, changing the document for a moment and putting it back.
 */
#include <platform/media/OpenedMovie.h>
#include <qdfcore/Compositor.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/QDFImageObject.h>
#include <rasterdeck/CanvasFunctions.h>
#include <toolkit/Pixels.h>

bool QDFImageObject::openFile (const juce::File& file)
{
    // Closing comes first, so a failed opening leaves no document rather than the earlier one.
    closeFile();
    image = ImageReader::forFile (file);

    if (image == nullptr || image->loadFile (file) != 0 || image->layers.empty())
    {
        image.reset();
        return false;
    }

    // One record per layer: an index that is valid here is valid in the document too, and the
    // other methods rely on that.
    layerAttributes.resize (image->layers.size());

    for (int i : { 1, 2, 5 })      // those that documents for recolouring keep for it
    {
        const auto* layer = image->getLayerDataAtIndex (i);
        const auto pixels = layer != nullptr ? layer->getImageData() : nullptr;

        if (pixels == nullptr || pixels->size() == 0)
            continue;

        // Forcing the alpha to 255 compares the colour alone: a first pixel of 0x00ffffff counts
        // as white. The match is exact, so 0xfefefe is already COLORIZE.
        const auto first = juce::Colour (pixels->data()[0]).withAlpha ((juce::uint8) 255);
        auto& attribs = layerAttributes[(size_t) i];
        attribs.type = first == juce::Colours::white ? LIGHT : first == juce::Colours::black ? DARK : COLORIZE;

        if (attribs.type == COLORIZE)
            attribs.colour = first;
    }

    return true;
}

// The background and the fill switch aren't reset, so they also hold for the next document.
void QDFImageObject::closeFile()
{
    image.reset();
    layerAttributes.clear();
    dirty = true;
}

// A window may wait for it. Documents in use take a moment, but one can have any number of adjustments: that isn't shown.
LayerPixels QDFImageObject::getImage()
{
    constexpr juce::uint32 longestMs = 5000;
    const auto begun = juce::Time::getMillisecondCounter();
    const auto goOn = [=, shouldEnd = media::readersEndWhen]
    {
        // Blending is given up when five seconds have passed and readersEndWhen, if set, says so;
        // without that function it runs to its end. The unsigned difference stays right when the
        // millisecond counter wraps around.
        return juce::Time::getMillisecondCounter() - begun < longestMs || shouldEnd == nullptr || ! shouldEnd();
    };

    // The mark is cleared before blending. A picture that was given up is therefore null, and
    // remains so until a change sets the mark again.
    if (image != nullptr && std::exchange (dirty, false))
        image->flatImage = composite (*image, { .checkerboard = false,
                                                .beforeBlend = [this] (int i, const LayerData& layer) { return tinted (i, layer); },
                                                .goOn = goOn });

    return image != nullptr ? image->flatImage : nullptr;
}

// With other weights than the effect of that name.
static uint32_t colorized (uint32_t pixel, uint32_t colour)
{
    // The lightness, 0 to 255, decides between darkening and lightening the tint. For a channel of
    // 200, lightness 64 gives 200 * 64 >> 7 = 100, and lightness 192 gives 255 - (55 * 63 >> 7) =
    // 228. Lightness 0 is black and 255 is white, and no result leaves its eight bits.
    const auto light = (30 * (pixel >> 16 & 255) + 59 * (pixel >> 8 & 255) + 11 * (pixel & 255)) / 100;
    const auto channel = [=] (int shift)
    {
        const auto c = colour >> shift & 255;
        return (light < 128 ? c * light >> 7 : 255 - ((255 - c) * (255 - light) >> 7)) << shift;
    };

    return (pixel & 0xff000000) | channel (16) | channel (8) | channel (0);
}

LayerPixels QDFImageObject::tinted (int i, const LayerData& layer) const
{
    const auto& attribs = layerAttributes[(size_t) i];
    auto pixels = i == 0 && background != nullptr ? background : layer.getImageData();

    if (! attribs.shouldRender || pixels == nullptr)
        return nullptr;

    if (! attribs.shouldColorize)
        return pixels;

    // The pixels are shared with the layer or the background, so the tint goes into a copy and can
    // be taken away later.
    auto copy = FrameMemory::copy (pixels->data(), pixels->size());
    const auto colour = attribs.colour;

    // A fill keeps just the alpha: 0x80123456 filled with 0x102030 becomes 0x80102030.
    if (fills)
        eachPixel (copy.data(), (long) copy.size(), 1, [rgb = colour.getARGB() & 0xffffff] (uint32_t p) { return (p & 0xff000000) | rgb; });
    else
        eachPixel (copy.data(), (long) copy.size(), 1, [rgb = colour.getARGB()] (uint32_t p) { return colorized (p, rgb); });

    return std::make_shared<const FrameMemory> (std::move (copy));
}

//---- Layers

const QDFImageObject::LayerAttribs* QDFImageObject::getLayerAttributes (int layer) const
{
    // Without a document the vector is empty, so any index gives null. Callers that test for null
    // need no test of the image as well.
    return juce::isPositiveAndBelow (layer, (int) layerAttributes.size()) ? &layerAttributes[(size_t) layer] : nullptr;
}

void QDFImageObject::switchLayerVisibility (int layer, bool visible)
{
    // The document's method takes no wanted state, so it is called only when the present one
    // differs.
    if (getLayerAttributes (layer) != nullptr && isLayerVisible (layer) != visible)
    {
        image->changeLayerVisibility (layer);
        dirty = true;
    }
}

void QDFImageObject::changeLayerOpacity (int layer, double percent)
{
    if (getLayerAttributes (layer) == nullptr)
        return;

    // The fraction is cut off: 50 percent is stored as 127, and getLayerOpacity() then returns
    // about 49.8.
    image->getLayerDataAtIndex (layer)->opacity = (uint8_t) (std::clamp (percent, 0.0, 100.0) / 100 * 255);
    dirty = true;
}

double QDFImageObject::getLayerOpacity (int layer) const
{
    return getLayerAttributes (layer) != nullptr ? image->getLayerDataAtIndex (layer)->opacity / 255.0 * 100 : 0;
}

void QDFImageObject::setRender (int layer, bool render)
{
    if (auto* attribs = attributes (layer))
    {
        attribs->shouldRender = render;
        dirty = true;
    }
}

void QDFImageObject::colorizeLayer (int layer, juce::uint8 red, juce::uint8 green, juce::uint8 blue)
{
    if (auto* attribs = attributes (layer))
    {
        attribs->shouldColorize = true;
        attribs->colour = { red, green, blue };
        dirty = true;
    }
}

void QDFImageObject::removeColorize (int layer)
{
    if (auto* attribs = attributes (layer))
    {
        attribs->shouldColorize = false;
        dirty = true;
    }
}

void QDFImageObject::doFill (bool fillsWithColour)
{
    fills = fillsWithColour;
    dirty = true;
}

void QDFImageObject::setBackgroundImage (LayerPixels newBackground)
{
    background = std::move (newBackground);
    dirty = true;
}

//---- Files

static bool writeStill (const juce::File& file, media::FourCC type, const media::Pixels& pixels)
{
    try
    {
        media::writeStill (file, type, pixels, {});
        return true;
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return false;
    }
}

bool QDFImageObject::exportPNG (const juce::File& file)
{
    if (image == nullptr)
        return false;

    // Record 0 exists, as openFile() refuses documents without layers.
    const bool wasRendered = layerAttributes[0].shouldRender;
    setRender (0, false);
    const auto picture = getImage();
    // Setting it back marks the picture as dirty again, so the next getImage() doesn't return the
    // one without the lowest layer.
    setRender (0, wasRendered);
    return picture != nullptr && writeStill (file, 'PNGf', { picture->data(), image->width, image->height });
}

bool QDFImageObject::exportQDF (const juce::File& file, const juce::File& thumbnail, int thumbnailWidth, int thumbnailHeight)
{
    const auto picture = getImage();

    if (picture == nullptr)
        return false;

    // The document keeps its own pixels, so that the tint can still be taken away.
    auto own = image->layers;

    // Tints are made from the saved layers and put into the document for the time of writing.
    // Layers with empty bounds have nothing to tint.
    for (int i = 0; i < image->getLayerCount(); ++i)
        if (layerAttributes[(size_t) i].shouldColorize && ! own[(size_t) i].bounds.isEmpty())
            image->layers[(size_t) i].setImageData (tinted (i, own[(size_t) i]));

    const bool written = QDFWriter (false).exportImage (*image, file);
    image->layers = std::move (own);

    const auto small = CanvasFunctions::Rescale (picture->data(), image->width, image->height, thumbnailWidth, thumbnailHeight,
                                                 FILTER_BOX, 4);
    // The thumbnail is written only after the document was, and is stretched to the given size.
    return written && small != nullptr && writeStill (thumbnail, 'JPEG', { small.get(), thumbnailWidth, thumbnailHeight });
}
