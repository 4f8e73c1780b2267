/*
 * Stores a thumbnail as a tag, its width, height and pixel format, and then its bare pixel rows,
 * or as a single empty string when there is no image. The writer and the reader have to keep the
 * same order of fields. Reading fills a local image first, so a block that breaks off halfway
 * leaves the member as it was.
 */
#include <korvane3/data/records/KvBatchImages.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/RecordStream.h>
#include <korvane3/data/state/ProductLine.h>

static constexpr const char* blockTag = "BATCH_IMAGES";
static constexpr int largestSide = 16384;

// Bytes of a pixel by juce::Image::PixelFormat, whose numbers the file has.
static int bytesPerPixel (int format)
{
    switch (format)
    {
        case juce::Image::RGB:              return 3;
        case juce::Image::ARGB:             return 4;
        case juce::Image::SingleChannel:    return 1;
        default:                            return 0;
    }
}

// Those that are in view are loaded at once, and the others when they are seen.
void KvBatchImages::updateLookAndFeel (KvBatchItemDS& item)
{
    // Only the image is dropped here; a container state other than 0 keeps it.
    if (item.productData != nullptr && item.productData->containerState == 0)
        releaseImages();
}

bool KvBatchImages::writeImage (const juce::Image& image, juce::OutputStream& out)
{
    if (image.isNull())
        return out.writeString ({});

    const auto plain = juce::SoftwareImageType().convert (image);
    const juce::Image::BitmapData pixels (plain, juce::Image::BitmapData::readOnly);
    // The row length is counted from the pixels, since a line in memory may be padded: 100 RGB
    // pixels give 300 bytes, whatever the line stride is.
    const auto rowBytes = (size_t) pixels.width * (size_t) bytesPerPixel (pixels.pixelFormat);

    RecordWriter write (out);
    write (juce::String (blockTag), pixels.width, pixels.height, (int) pixels.pixelFormat);

    for (int y = 0; y < pixels.height; ++y)
        if (! out.write (pixels.getLinePointer (y), rowBytes))
            return false;

    return true;
}

bool KvBatchImages::readBatchImagesFromFile (juce::InputStream& in)
{
    RecordReader read (in, 0);
    const auto tag = read.next<juce::String>();

    if (tag.isEmpty())
    {
        image = {};
        return true;
    }

    const auto width = read.next<int>(), height = read.next<int>(), format = read.next<int>();
    const auto rowBytes = (juce::int64) width * bytesPerPixel (format);

    // An unknown format gives rowBytes 0 and fails here. Sizes and remaining bytes are checked
    // before the image is made, so damaged numbers can't ask for a huge one.
    if (tag != blockTag || width < 1 || height < 1 || width > largestSide || height > largestSide
         || rowBytes == 0 || in.getNumBytesRemaining() < rowBytes * height)
        return false;

    const juce::Image stored ((juce::Image::PixelFormat) format, width, height, false, juce::SoftwareImageType());
    const juce::Image::BitmapData pixels (stored, juce::Image::BitmapData::writeOnly);

    for (int y = 0; y < height; ++y)
        if (in.read (pixels.getLinePointer (y), (int) rowBytes) != rowBytes)
            return false;

    image = stored;
    return true;
}

juce::Image KvBatchImages::convert24To32 (const juce::Image& source)
{
    if (source.isNull())
        return {};

    // The new image isn't cleared, so the black fill has to come before the drawing; it also shows
    // through where the source is transparent.
    juce::Image opaque (juce::Image::ARGB, source.getWidth(), source.getHeight(), false);
    juce::Graphics g (opaque);
    g.fillAll (juce::Colours::black);
    g.drawImageAt (source, 0, 0);
    return opaque;
}
