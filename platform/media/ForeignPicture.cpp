/*
 * Turns picture files, streams and blocks of memory into images, decoding in another process where
 * one can be begun and in this one otherwise. A WantedPictures request carries the function that
 * finds the encoded bytes, the limits and up to 128 entries, and decodeAll answers it on either
 * side. Results come back through the process's room, descriptions first and pixels after them, so
 * decodeFor and askForAll must agree on that layout. A picture that can't be had is a null image
 * in its place, and an Error caught on the way makes the whole request null.
 */
#include <platform/media/ForeignPicture.h>
#include <platform/media/LocalFile.h>
#include <platform/media/ReadingProcess.h>
#include <platform/media/Still.h>
#include <toolkit/WorkPool.h>

using juce::Image;

namespace media
{
    static constexpr int largestFile = 128 << 20, mostAtOnce = 128;

    struct WantedPictures
    {
        FindPictures find;
        int64_t mostPixels;       // of each as it is stored
        int largestSide;          // to which it is scaled down
        // How many of the entries count, from the first on. It also sets the number of results,
        // and must not exceed mostAtOnce.
        int number = 1;
        std::array<int, mostAtOnce> entries {};
    };

    // As it stands by default it describes a null image, which has no pixels in the room.
    struct DescribedPicture
    {
        int format = Image::UnknownFormat, width = 0, height = 0;
    };

    // A FindPictures for a file that is itself one picture, so the entries don't matter. A file
    // that is too large leaves its block empty instead of cut short.
    static std::vector<juce::MemoryBlock> readWhole (juce::InputStream& file, std::span<const int>)
    {
        std::vector<juce::MemoryBlock> one (1);

        // A stream that doesn't know its length says -1 and passes, so the read has the limit as
        // well.
        if (file.getTotalLength() <= largestFile)
            file.readIntoMemoryBlock (one[0], largestFile);

        return one;
    }

    static Image decode (const juce::MemoryBlock& file, const WantedPictures& wanted)
    {
        // The limit belongs to a thread, and this runs on those of the pool, so it is set here
        // from the request and not by the caller.
        const PictureLimit limit (wanted.mostPixels);
        auto image = decodeJpeg (file.getData(), file.getSize());

        if (image.isNull())
            image = juce::ImageFileFormat::loadFrom (file.getData(), file.getSize());

        // For 512, a picture of 4000 by 3000 has the scale 0.128 and becomes 512 by 384. One of
        // 10000 by 1 would round to a height of 0, hence the lower bound of 1. A null image
        // divides by zero, which is harmless in floating point, and is returned before the scale
        // is looked at.
        const double scale = (double) wanted.largestSide / std::max (image.getWidth(), image.getHeight());
        return image.isNull() || scale >= 1 ? image : image.rescaled (std::max (1, juce::roundToInt (image.getWidth() * scale)),
                                                                      std::max (1, juce::roundToInt (image.getHeight() * scale)));
    }

    static std::vector<Image> decodeAll (juce::InputStream& file, const WantedPictures& wanted)
    {
        // The same stream serves several requests, and the last one may have left it anywhere.
        file.setPosition (0);
        const auto found = wanted.find (file, std::span (wanted.entries).first ((size_t) wanted.number));
        std::vector<Image> images ((size_t) wanted.number);
        // The finder may return fewer blocks than were wanted, and the images without one stay
        // null. Each call writes only to its own element, so no lock is needed.
        WorkPool::run (std::min (wanted.number, (int) found.size()), [&] (int i) { images[(size_t) i] = decode (found[(size_t) i], wanted); });
        return images;
    }

    // Without gaps, one row behind the other
    static size_t bytesOf (const Image::BitmapData& pixels)
    {
        return (size_t) pixels.width * (size_t) pixels.height * (size_t) pixels.pixelStride;
    }

    // Rows of a bitmap can have padding between them, but those in the room have none. With 3
    // pixels of 4 bytes, rows lie at 0, 12 and 24 there, whatever the line stride. Writer and
    // reader both go through here, which keeps their offsets equal.
    template <typename Copy>
    static void forEachRow (const Image::BitmapData& pixels, const Copy& copy)
    {
        const auto bytes = (size_t) pixels.width * (size_t) pixels.pixelStride;

        for (int y = 0; y < pixels.height; ++y)
            copy (pixels.getLinePointer (y), (size_t) y * bytes, bytes);
    }

    // The descriptions come first, then the pixels of all.
    static void decodeFor (const ReadingProcess::Program& program)
    {
        const auto file = program.getFile();
        program.serve<WantedPictures> ([&] (const WantedPictures& wanted)
        {
            constexpr double longest = 5;    // the window may wait

            if (wanted.number == 1)
                ReadingProcess::beginStep (longest);

            const auto images = decodeAll (*file, wanted);
            std::vector<DescribedPicture> about;
            // Where the next pixels go. Three descriptions of 12 bytes put the first at 36, and if
            // it takes 400 bytes, the second begins at 436.
            auto place = images.size() * sizeof (DescribedPicture);

            for (const auto& image : images)
            {
                about.push_back ({ image.getFormat(), image.getWidth(), image.getHeight() });

                if (image.isNull())
                    continue;

                const Image::BitmapData pixels (image, Image::BitmapData::readOnly);
                // The room is asked for with its new total size, up to the end of this picture,
                // before anything is copied there.
                auto* const room = program.getRoom (place + bytesOf (pixels)) + place;
                forEachRow (pixels, [&] (auto* row, size_t at, size_t bytes) { std::memcpy (room + at, row, bytes); });
                place += bytesOf (pixels);
            }

            // Only now are the descriptions complete. They go to the start, which was kept free
            // for them.
            std::memcpy (program.getRoom (place), about.data(), about.size() * sizeof (DescribedPicture));
            return true;
        });
    }

    static std::vector<Image> askForAll (ReadingProcess& process, const WantedPictures& wanted)
    {
        process.ask<bool> (wanted);
        std::vector<Image> images ((size_t) wanted.number);
        std::vector<DescribedPicture> about (images.size());
        auto place = about.size() * sizeof (DescribedPicture);
        // The checks below work on this copy, so what has been checked is also what is used.
        std::memcpy (about.data(), process.getRoom (place), place);
        const PictureLimit limit (wanted.mostPixels);

        for (size_t i = 0; i < images.size(); ++i)
        {
            // A null picture has UnknownFormat, which is below RGB. It is passed over without
            // moving the place, just as the writer did.
            const auto [format, width, height] = about[i];

            // Whatever the picture has made of its reader
            if (format < Image::RGB || format > Image::SingleChannel || std::max (width, height) > wanted.largestSide
                 || ! isCrediblePicture (width, height, -1))
                continue;

            // Not cleared first, since the rows that are copied in cover it completely.
            images[i] = Image ((Image::PixelFormat) format, width, height, false, juce::SoftwareImageType());
            const Image::BitmapData pixels (images[i], Image::BitmapData::writeOnly);
            const auto* const room = process.getRoom (place + bytesOf (pixels)) + place;
            forEachRow (pixels, [&] (auto* row, size_t at, size_t bytes) { std::memcpy (row, room + at, bytes); });
            place += bytesOf (pixels);
        }

        return images;
    }

    // Returns as many images as were wanted even after an Error, so callers may take the first
    // without looking.
    static std::vector<Image> load (juce::InputStream& file, const WantedPictures& wanted)
    {
        try
        {
            const auto process = ReadingProcess::begin (decodeFor, file);
            return process != nullptr ? askForAll (*process, wanted) : decodeAll (file, wanted);
        }
        catch (const Error&)
        {
            return std::vector<Image> ((size_t) wanted.number);
        }
    }

    static Image load (const juce::File& file, int64_t mostPixels, int largestSide)
    {
        const auto input = LocalFile::open (file);
        return input != nullptr ? load (*input, { readWhole, mostPixels, largestSide })[0] : Image();
    }

    // No width or height exceeds it, so the scale is never below 1 and the picture keeps its size.
    static constexpr int anySide = std::numeric_limits<int>::max();

    Image loadForeignPicture (const juce::File& file)         { return load (file, PictureLimit::get(), anySide); }
    Image loadSmallForeignPicture (const juce::File& file)    { return load (file, PictureLimit::get(), 512); }

    Image loadForeignPicture (const void* data, size_t bytes)
    {
        // The stream refers to the caller's bytes without copying them, which is enough as it ends
        // with this call.
        juce::MemoryInputStream file (data, bytes, false);
        return load (file, { readWhole, PictureLimit::get(), anySide })[0];
    }

    Image loadForeignPicture (juce::InputStream& input)
    {
        juce::MemoryBlock bytes;
        input.readIntoMemoryBlock (bytes, largestFile);
        return loadForeignPicture (bytes.getData(), bytes.getSize());
    }

    //---- Thumbnails

    static constexpr int largestSideOfCell = 1024;

    Image loadThumbnail (const juce::File& file)
    {
        // Judged by the size on disc, before the file is opened.
        return file.getSize() <= largestThumbnail ? load (file, PictureLimit::ofThumbnail, largestSideOfCell) : Image();
    }

    std::vector<Image> loadThumbnails (const juce::File& file, std::span<const int> entries, FindPictures find)
    {
        std::vector<Image> images;

        if (const auto input = LocalFile::open (file))
            for (size_t first = 0; first < entries.size(); first += mostAtOnce)
            {
                // Of 300 entries, the parts have 128, 128 and 44.
                const auto part = entries.subspan (first, std::min<size_t> (mostAtOnce, entries.size() - first));
                WantedPictures wanted { find, PictureLimit::ofThumbnail, largestSideOfCell, (int) part.size() };
                std::copy (part.begin(), part.end(), wanted.entries.begin());
                std::ranges::move (load (*input, wanted), std::back_inserter (images));
            }

        // A file that can't be opened has added nothing, and gets its null images here. The result
        // thus always matches the entries one to one.
        images.resize (entries.size());
        return images;
    }
}
