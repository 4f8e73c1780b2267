/*
 * Draws skin pictures from a larger copy where the screen has more pixels than points. The copy
 * hangs on the picture as a property: loadSkinPicture() notes a file name, makeSmaller() stores
 * the pixels, and getFiner() turns a name into pixels when they are first needed. FineContext puts
 * the copy in place of the picture and scales it to the same size, so the code that draws needn't
 * know of it.
 */
#include <widgetry/skin/FinePictures.h>

using juce::AffineTransform;
using juce::File;
using juce::Image;

static const juce::Identifier finer ("finer");    // a property of pictures: the file of the larger copy, and once it was drawn that copy

Image loadSkinPicture (const File& file)
{
    const auto image = juce::ImageFileFormat::loadFrom (file);

    if (auto* properties = image.getProperties())
        properties->set (finer, file.getSiblingFile (file.getFileNameWithoutExtension() + "@2x"
                                                     + file.getFileExtension()).getFullPathName());

    return image;
}

// One step to less than half of the size would leave out pixels. A very long picture keeps a row.
Image resized (Image image, int width, int height)
{
    width = std::max (1, width);
    height = std::max (1, height);

    // From 1000 to 100 wide, with the height in proportion, this goes over 500 and 250 to 125, and
    // the last step does the rest. It stops as soon as either side is near enough.
    while (image.getWidth() > 2 * width && image.getHeight() > 2 * height)
        image = image.rescaled (image.getWidth() / 2, image.getHeight() / 2, juce::Graphics::highResamplingQuality);

    return image.rescaled (width, height, juce::Graphics::highResamplingQuality);
}

Image makeSmaller (const Image& image, int width, int height)
{
    const auto smaller = resized (image, width, height);

    // The copy is made from the large original, not from the small result: 300 shrunk to 100 gets
    // one of 200. At an unchanged size JUCE returns the same image, and the width test leaves its
    // property alone.
    if (auto* properties = smaller.getProperties(); properties != nullptr && image.getWidth() > smaller.getWidth())
        properties->set (finer, juce::var (resized (image, 2 * width, 2 * height).getPixelData()));

    return smaller;
}

// Null when there is none.
static Image getFiner (const Image& image)
{
    // Properties belong to the pixels, so every Image that shares them finds the same copy.
    auto* properties = image.getProperties();
    auto* copy = properties != nullptr ? properties->getVarPointer (finer) : nullptr;

    if (copy == nullptr)
        return {};

    // The name is overwritten in place, so the file is read once. If that fails a null object is
    // stored, and later calls give a null image without trying again.
    if (copy->isString())
        *copy = juce::var (juce::ImageFileFormat::loadFrom (File (copy->toString())).getPixelData());

    return Image (juce::ImagePixelData::Ptr (dynamic_cast<juce::ImagePixelData*> (copy->getObject())));
}

juce::MouseCursor makeSkinCursor (const Image& picture, juce::Point<int> hotSpot)
{
    const auto copy = getFiner (picture);
    // The scale of 2 says that the copy has two pixels to a point, so the cursor looks no larger.
    return copy.isValid() ? juce::MouseCursor (juce::ScaledImage (copy, 2), hotSpot) : juce::MouseCursor (picture, hotSpot.x, hotSpot.y);
}

namespace
{
    class FineContext : public juce::LowLevelGraphicsSoftwareRenderer
    {
    public:
        using LowLevelGraphicsSoftwareRenderer::LowLevelGraphicsSoftwareRenderer;

        void drawImage (const Image& image, const AffineTransform& transform) override
        {
            const auto copy = choose (image);
            // First to the size of the picture, then what the caller asked for. The other order
            // would also shrink the caller's offset.
            LowLevelGraphicsSoftwareRenderer::drawImage (copy, toSizeOf (image, copy).followedBy (transform));
        }

        void setFill (const juce::FillType& fill) override
        {
            if (! fill.isTiledImage())
                return LowLevelGraphicsSoftwareRenderer::setFill (fill);

            // A tiled picture arrives as a fill and not through drawImage(), so it is exchanged
            // here. The caller's fill stays as it was.
            auto finerFill = fill;
            finerFill.image = choose (fill.image);
            finerFill.transform = toSizeOf (fill.image, finerFill.image).followedBy (fill.transform);
            LowLevelGraphicsSoftwareRenderer::setFill (finerFill);
        }

    private:
        Image choose (const Image& image)
        {
            // Up to 1.01 the picture itself is used, so a scale that is 1 but for rounding doesn't
            // cause a larger file to be loaded.
            const auto copy = getPhysicalPixelScaleFactor() > 1.01f ? getFiner (image) : Image();
            return copy.isValid() ? copy : image;
        }

        static AffineTransform toSizeOf (const Image& image, const Image& copy)
        {
            // Reckoned from the real sizes, so a copy that isn't exactly twice as large fits, too:
            // 15 over 31 instead of a half. Without the casts the division would give 0.
            return AffineTransform::scale ((float) image.getWidth() / (float) copy.getWidth(),
                                           (float) image.getHeight() / (float) copy.getHeight());
        }
    };
}

std::unique_ptr<juce::LowLevelGraphicsContext> createFineGraphicsContext (const Image& target, juce::Point<int> origin,
                                                                          const juce::RectangleList<int>& clip)
{
    return std::make_unique<FineContext> (target, origin, clip);
}
