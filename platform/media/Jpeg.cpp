/*
 * Turns a JPEG in memory into an RGB image without alpha. Signature, header and limits are checked
 * before the image is made, so data that fails them costs no pixel memory. Data that is refused
 * gives a null image.
 */
#include <platform/media/Still.h>
#include <toolkit/ClaimedSize.h>
#include <turbojpeg.h>

juce::Image media::decodeJpeg (const void* data, size_t size)
{
    constexpr int largestSide = 16384;
    struct Close { void operator() (void* handle) const    { tjDestroy (handle); } };
    // Made at a thread's first call and destroyed when it ends, since one handle can't serve two
    // threads at once.
    static thread_local const std::unique_ptr<void, Close> ofThisThread (tjInitDecompress());
    auto* const decoder = ofThisThread.get();

    const auto* bytes = static_cast<const unsigned char*> (data);
    int width = 0, height = 0, subsampling = 0, colourSpace = 0;

    // The size test must precede the look at the first bytes, and the header call whatever uses
    // width and height.
    if (decoder == nullptr || size < 4 || bytes[0] != 0xff || bytes[1] != 0xd8
         || tjDecompressHeader3 (decoder, bytes, size, &width, &height, &subsampling, &colourSpace) != 0
         || colourSpace == TJCS_CMYK || colourSpace == TJCS_YCCK || std::max (width, height) > largestSide
         || ! isCrediblePicture (width, height, (int64_t) size) || hasTooManyPasses (bytes, size, (int64_t) width * height))
        return {};

    juce::Image image (juce::Image::RGB, width, height, false, juce::SoftwareImageType());
    const juce::Image::BitmapData pixels (image, juce::Image::BitmapData::writeOnly);
    // TJPF_BGR writes blue first; with another layout red and blue would change places.
    static_assert (juce::PixelRGB::indexB == 0 && juce::PixelRGB::indexR == 2);

    // A picture that is cut off shows what there is.
    if (tjDecompress2 (decoder, bytes, size, pixels.data, width, pixels.lineStride, height, TJPF_BGR, 0) != 0
         && tjGetErrorCode (decoder) == TJERR_FATAL)
        return {};

    return image;
}
