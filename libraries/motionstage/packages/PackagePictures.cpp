/*
 * Converts between canvases, whose colours are independent of alpha, and JUCE's ARGB images, whose
 * colours are multiplied by it. An empty canvas becomes an invalid image and the other way round,
 * so a failure passes through both.
 */
#include <motionstage/packages/PackagePictures.h>

juce::Image PackagePictures::imageOf (const Canvas& canvas)
{
    const auto width = (int) canvas.getWidth(), height = (int) canvas.getHeight();

    if (width < 1 || height < 1)
        return {};

    // Not cleared, as each pixel is written below.
    juce::Image image (juce::Image::ARGB, width, height, false, juce::SoftwareImageType());
    const juce::Image::BitmapData bitmap (image, juce::Image::BitmapData::writeOnly);
    auto* pixels = reinterpret_cast<uint32_t*> (bitmap.data);
    // One run for all rows works because a software image with four bytes per pixel has no padding
    // between its rows.
    std::copy_n (canvas.getFrameBuffer(), (size_t) width * (size_t) height, pixels);
    CanvasFunctions::PremultiplyData (pixels, width, height);
    return image;
}

Canvas PackagePictures::canvasOf (const juce::Image& picture)
{
    if (! picture.isValid())
        return {};

    // Drawing into ARGB first gives four bytes per pixel whatever format the picture has. The
    // image is cleared because drawing blends with what is there.
    juce::Image image (juce::Image::ARGB, picture.getWidth(), picture.getHeight(), true, juce::SoftwareImageType());
    juce::Graphics (image).drawImageAt (picture, 0, 0);
    const juce::Image::BitmapData bitmap (image, juce::Image::BitmapData::readOnly);
    Canvas canvas (reinterpret_cast<const uint32_t*> (bitmap.data), image.getWidth(), image.getHeight());
    canvas.unPremultiply();
    return canvas;
}
