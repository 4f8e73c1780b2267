/*
 * Packs a picture file as a texture: two pictures to look at, a small one for the canvas, the
 * source itself and a description. The file is both decoded, for making the other pictures and
 * measuring, and loaded as bytes, which go in as they are unless a PNG gets smaller in another
 * format. An entry's ending chooses its encoder, so names and data must be changed together. A
 * failed encoding shows as an empty block, which fill gathers into its result.
 */
#include <motionstage/packages/TexturePackage.h>
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/packages/PackagePictures.h>
#include <platform/media/PhotoRemarks.h>
#include <platform/media/Still.h>
#include <qffcodec/CgImageEncoder.h>

using juce::MemoryBlock;
using juce::String;

static Canvas scaled (Canvas picture, long width, long height, FREE_IMAGE_FILTER filter)
{
    // The picture is a copy, so the caller's keeps its size. No side gets shorter than one pixel.
    picture.resample (std::max (1L, width), std::max (1L, height), filter);
    return picture;
}

// Small pictures are enlarged. What is transparent becomes black.
static Canvas toLookAt (const Canvas& picture, float widest, float highest, FREE_IMAGE_FILTER filter)
{
    const auto width = (float) picture.getWidth(), height = (float) picture.getHeight();
    // The tighter side decides: 100 x 50 in 160 x 120 allows 1.6 across and 2.4 down, and becomes
    // 160 x 80.
    const auto scale = std::min (highest / height, widest / width);
    auto fitted = scaled (picture, (long) (width * scale), (long) (height * scale), filter);
    fitted.Premultiply();
    return fitted;
}

// Any ending but .cgi and .png means JPEG. The quality is on the scale of CgImageEncoder, from
// which the JPEG's percentage is derived; a PNG ignores it.
MemoryBlock TexturePackage::encode (const Canvas& picture, const String& name, int quality)
{
    juce::MemoryOutputStream data;

    if (name.endsWithIgnoreCase (".cgi"))
        return CgImageEncoder (picture.getFrameBuffer(), picture.getWidth(), picture.getHeight(), 32).EncodeCgImage (&data, quality)
                   ? data.getMemoryBlock() : MemoryBlock();

    if (name.endsWithIgnoreCase (".png"))
        return juce::PNGImageFormat().writeImageToStream (PackagePictures::imageOf (picture), data) ? data.getMemoryBlock() : MemoryBlock();

    // Errors end here as an empty block, so that callers have one sign of failure for all three
    // formats.
    try
    {
        return media::encodeJpeg ({ picture.getFrameBuffer(), (int) picture.getWidth(), (int) picture.getHeight() },
                                  CgImageEncoder::jpegPercent (quality));
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return {};
    }
}

// By the colour type in its header; one with a palette or a key colour can be transparent all the same.
static bool hasAlphaChannel (const MemoryBlock& png, const Canvas& picture)
{
    constexpr size_t colourType = 25;
    constexpr int withAlpha = 4;
    const std::span pixels (picture.getFrameBuffer(), (size_t) (picture.getWidth() * picture.getHeight()));
    // Byte 25 follows 8 bytes of signature, 8 of chunk length and type, 8 of width and height and
    // one of bit depth. Types 4 and 6 have the bit, so such a PNG counts even when all its pixels
    // are opaque. Only without the bit are the pixels searched.
    return (png.getSize() > colourType && (png[colourType] & withAlpha) != 0)
        || std::any_of (pixels.begin(), pixels.end(), [] (auto p) { return p >> 24 != 0xff; });
}

// Readers take what stands behind the last backslash for an entry's name, and refuse some others. An index has no room for long ones, as
// photos from the web and pictures of generators have them.
static String entryNameFor (const juce::File& picture)
{
    const auto name = picture.getFileName().replaceCharacter ('\\', '-');
    const bool fits = name.getNumBytesAsUTF8() <= QFFFileContentDescription::maxNameBytes;
    // The replacement keeps the ending, by which fill later chooses the small picture's format.
    return fits && QFFileReader::IsSafeFileName (name) ? name : "source" + picture.getFileExtension();
}

bool TexturePackage::fill (PackageWriter& package, const juce::File& file) const
{
    Canvas picture;
    MemoryBlock source;

    // Up to here the package is untouched, so this failure leaves nothing in it.
    if (! FillPicture::readFile (file, picture) || picture.getWidth() < 1 || ! file.loadFileAsData (source))
        return false;

    source = media::withoutRemarks (source);    // packages are shared
    bool isEncoded = true;
    const auto add = [&] (const String& name, QFFContentType type, MemoryBlock data)
    {
        // One failure is remembered and the rest is still added. When fill returns false, the
        // package can therefore hold entries, one of them empty.
        isEncoded &= ! data.isEmpty();
        package.add (name, type, std::move (data));
    };

    onProgress (0.1);
    add ("Thumbnail.jpg", QFFContentType::thumbnail, encode (toLookAt (picture, 160, 120, FILTER_BILINEAR), ".jpg"));
    onProgress (0.2);
    add ("Preview.jpg", QFFContentType::preview, encode (toLookAt (picture, 500, 326, FILTER_LANCZOS3), ".jpg"));
    onProgress (0.4);

    // Goes by the first bytes, not by the name: a PNG called "wood.jpg" is entered as "wood.png".
    // A file that was encoded beforehand stays as it is.
    const bool isPng = ! preEncoded && std::string_view (source.begin(), source.getSize()).starts_with ("\x89PNG");
    auto name = entryNameFor (isPng ? file.withFileExtension ("png") : file);

    if (isPng)
    {
        // Asked while source still holds the PNG, whose header it reads.
        const bool hasAlpha = hasAlphaChannel (source, picture);
        const auto otherName = name.upToLastOccurrenceOf (".", false, false) + (hasAlpha ? ".cgi" : ".jpg");

        // "wood.png" becomes "wood.cgi" with alpha and "wood.jpg" without, if that is no larger
        // than the PNG. A failure here is no failure of the package, as the PNG simply stays.
        if (auto smaller = encode (picture, otherName, hasAlpha ? 1000 : 850); ! smaller.isEmpty() && smaller.getSize() <= source.getSize())
        {
            source = std::move (smaller);
            name = otherName;
        }
    }

    onProgress (0.6);
    // A quarter of each side, but at least one pixel: 1000 x 2 gives 250 x 1.
    const auto previewWidth = std::max (1L, picture.getWidth() / 4), previewHeight = std::max (1L, picture.getHeight() / 4);

    // When the given preview can't be read, one is made from the picture as for other files.
    if (MemoryBlock given; preEncoded && settingsPreview.loadFileAsData (given))
        add ("SettingsPreview" + settingsPreview.getFileExtension(), QFFContentType::preview, std::move (given));
    else
    {
        // The canvas looks for these three, and shows nothing without one.
        const auto ending = name.fromLastOccurrenceOf (".", true, false).toLowerCase();
        // Follows the final name of the source, so it must come after the choice above. A source
        // ending in ".tif" gets "SettingsPreview.jpg".
        const auto small = "SettingsPreview" + (ending == ".cgi" || ending == ".png" ? ending : String (".jpg"));
        add (small, QFFContentType::preview, encode (scaled (picture, previewWidth, previewHeight, FILTER_LANCZOS3), small));
    }

    // The bytes are moved away, so nothing below may read source; sizes and alpha come from the
    // decoded picture.
    add (name, QFFContentType::source, std::move (source));
    onProgress (0.75);

    auto& info = package.info;
    info.setAttribute ("FileName", name);
    info.setAttribute ("DisplayName", displayName);
    info.setAttribute ("KeyWords", keyWords);
    info.setAttribute ("Comments", comments);
    info.setAttribute ("Version", 1);
    info.setAttribute ("Seamless", seamless);
    // Judged by the decoded picture, unlike the choice of format above: an opaque PNG with an
    // alpha channel counted as having alpha there.
    info.setAttribute ("HasAlpha",
                       CanvasFunctions::IsTransparent (picture.getFrameBuffer(), picture.getWidth(), picture.getHeight()) ? 1 : 0);
    info.setAttribute ("SourceWidth", (int) picture.getWidth());
    info.setAttribute ("SourceHeight", (int) picture.getHeight());
    // These are the computed sizes, also when a given preview was added.
    info.setAttribute ("PreviewWidth", (int) previewWidth);
    info.setAttribute ("PreviewHeight", (int) previewHeight);
    package.productId = productId;
    return isEncoded;
}
