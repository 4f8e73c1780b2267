#include <platform/media/ForeignPicture.h>
#include <platform/media/LocalFile.h>
#include <platform/media/ReadingProcess.h>
#include <platform/media/Still.h>

using juce::Image;

namespace media
{
    struct DescribedPicture
    {
        int format = Image::UnknownFormat, width = 0, height = 0;
    };

    static Image decode (const juce::MemoryBlock& file)
    {
        const auto image = decodeJpeg (file.getData(), file.getSize());
        return image.isValid() ? image : juce::ImageFileFormat::loadFrom (file.getData(), file.getSize());
    }

    // From pixels that lie without gaps, or to them.
    template <typename Copy>
    static void forEachRow (const Image::BitmapData& pixels, const Copy& copy)
    {
        const auto bytes = (size_t) pixels.width * (size_t) pixels.pixelStride;

        for (int y = 0; y < pixels.height; ++y)
            copy (pixels.getLinePointer (y), (size_t) y * bytes, bytes);
    }

    static size_t bytesOf (const Image::BitmapData& pixels)
    {
        return (size_t) pixels.width * (size_t) pixels.height * (size_t) pixels.pixelStride;
    }

    static void decodeFor (const ReadingProcess::Program& program)
    {
        const auto file = program.readFile();
        program.serve<int64_t> ([&] (int64_t mostPixels)
        {
            const PictureLimit limit (mostPixels);
            const auto image = decode (file);

            if (image.isNull())
                return DescribedPicture();

            const Image::BitmapData pixels (image, Image::BitmapData::readOnly);
            auto* const room = program.getRoom (bytesOf (pixels));
            forEachRow (pixels, [&] (auto* row, size_t place, size_t bytes) { std::memcpy (room + place, row, bytes); });
            return DescribedPicture { image.getFormat(), image.getWidth(), image.getHeight() };
        });
    }

    static Image askForPicture (ReadingProcess& process)
    {
        const auto [format, width, height] = process.ask<DescribedPicture> (PictureLimit::get());

        // Whatever the picture has made of its reader
        if (format < Image::RGB || format > Image::SingleChannel || ! isCrediblePicture (width, height, -1))
            return {};

        Image image ((Image::PixelFormat) format, width, height, false, juce::SoftwareImageType());
        const Image::BitmapData pixels (image, Image::BitmapData::writeOnly);
        const auto* const room = process.getRoom (bytesOf (pixels));
        forEachRow (pixels, [&] (auto* row, size_t place, size_t bytes) { std::memcpy (row, room + place, bytes); });
        return image;
    }

    static constexpr int largestFile = 128 << 20;

    static Image load (juce::InputStream& file)
    {
        if (file.getTotalLength() > largestFile)
            return {};

        try
        {
            if (const auto process = ReadingProcess::begin (decodeFor, file))
                return askForPicture (*process);
        }
        catch (const Error&)
        {
            return {};
        }

        juce::MemoryBlock bytes;
        file.setPosition (0);
        file.readIntoMemoryBlock (bytes, largestFile);
        return decode (bytes);
    }

    Image loadForeignPicture (const juce::File& file)
    {
        const auto input = LocalFile::open (file);
        return input != nullptr ? load (*input) : Image();
    }

    Image loadForeignPicture (juce::InputStream& input)
    {
        juce::MemoryBlock bytes;
        input.readIntoMemoryBlock (bytes, largestFile);
        return loadForeignPicture (bytes.getData(), bytes.getSize());
    }

    Image loadForeignPicture (const void* data, size_t bytes)
    {
        juce::MemoryInputStream file (data, bytes, false);
        return load (file);
    }

    Image loadSmallForeignPicture (const juce::File& file)
    {
        constexpr int largestSide = 512;
        const auto image = loadForeignPicture (file);
        const double scale = (double) largestSide / std::max (image.getWidth(), image.getHeight());
        return image.isNull() || scale >= 1 ? image : image.rescaled (std::max (1, juce::roundToInt (image.getWidth() * scale)),
                                                                      std::max (1, juce::roundToInt (image.getHeight() * scale)));
    }
}
