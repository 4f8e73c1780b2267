/*
 * Turns raw pixels into a complete picture file in memory and then hands the bytes over to be
 * written to disk. writeStill looks up the four-letter type, settles depth, quality and profile,
 * and picks one of three encoders: one for PNG, one for PSD with 32 bits, and FreeImage for the
 * rest. On the FreeImage route bitmapOf makes the library's bitmap and save lets the library write
 * it into a growing vector. encodeJpeg takes that route too, but returns the bytes without making
 * a file.
 */
#include <platform/UnfinishedFile.h>
#include <platform/media/FFmpeg.h>
#include <platform/media/PngWriter.h>
#include <platform/media/PsdWriter.h>
#include <platform/media/Still.h>
#include <FreeImage.h>

namespace media
{
    namespace
    {
        struct Unload
        {
            void operator() (FIBITMAP* b) const    { FreeImage_Unload (b); }
        };

        using Bitmap = std::unique_ptr<FIBITMAP, Unload>;

        struct Type
        {
            FourCC code;
            FREE_IMAGE_FORMAT format;
            int flags, usualDepth;
            bool alpha;
        };

        const Type types[] =
        {
            { 'PNGf', FIF_PNG,   PNG_DEFAULT,          32, true },
            { 'JPEG', FIF_JPEG,  JPEG_SUBSAMPLING_444, 24, false },
            { 'TPIC', FIF_TARGA, TARGA_DEFAULT,        32, true },
            { 'TIFF', FIF_TIFF,  TIFF_LZW,             32, true },
            { '8BPS', FIF_PSD,   PSD_DEFAULT,          32, true },
            { 'BMPf', FIF_BMP,   BMP_DEFAULT,          24, true },
        };

        // The reference points into the constant table, so callers can keep it. An unknown code
        // throws, which ends writeStill before it encodes anything.
        const Type& typeOf (FourCC code)
        {
            for (auto& t : types)
                if (t.code == code)
                    return t;

            throw Error (Error::unsupported, "Pictures of the type '" + toString (code) + "' cannot be written.");
        }

        // Writers step over bytes that nobody will read. In the library's own memory they would hold whatever lay there before.
        struct ClearedFile
        {
            std::vector<BYTE> bytes;
            // A seek can put it past the end of bytes; read then finds nothing left, and write
            // fills the gap.
            size_t place = 0;

            static ClearedFile& of (fi_handle file)    { return *static_cast<ClearedFile*> (file); }

            static unsigned read (void* dest, unsigned size, unsigned count, fi_handle handle)
            {
                auto& file = of (handle);
                // A place past the end counts as the end, or the difference would wrap around
                // below zero. Items are handed out whole: of 10 bytes with the place at 2, 8 are
                // left, so a request for 3 items of 4 bytes gets 2.
                const auto left = file.bytes.size() - std::min (file.place, file.bytes.size());
                const auto items = size > 0 ? (unsigned) std::min<size_t> (count, left / size) : 0;
                std::copy_n (file.bytes.begin() + (std::ptrdiff_t) (file.bytes.size() - left), (size_t) items * size, static_cast<BYTE*> (dest));
                file.place += (size_t) items * size;
                return items;
            }

            static unsigned write (void* source, unsigned size, unsigned count, fi_handle handle)
            {
                auto& file = of (handle);
                const auto length = (size_t) size * count;

                // New bytes from resize are zero, which clears a gap left by seeking ahead: 4
                // bytes written at place 10 into a file of 6 make it 14 long, with zeros from 6 to
                // 9.
                if (file.bytes.size() < file.place + length)
                    file.bytes.resize (file.place + length);

                std::copy_n (static_cast<const BYTE*> (source), length, file.bytes.begin() + (std::ptrdiff_t) file.place);
                file.place += length;
                return count;
            }

            static int seek (fi_handle handle, long offset, int origin)
            {
                auto& file = of (handle);
                const auto from = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? (long) file.place : (long) file.bytes.size();

                if (from + offset < 0)
                    return -1;

                file.place = (size_t) (from + offset);
                return 0;
            }

            static long tell (fi_handle handle)    { return (long) of (handle).place; }
        };

        juce::MemoryBlock save (const Bitmap& bitmap, FREE_IMAGE_FORMAT format, int flags)
        {
            ClearedFile file;
            FreeImageIO access { ClearedFile::read, ClearedFile::write, ClearedFile::seek, ClearedFile::tell };

            if (! FreeImage_SaveToHandle (format, bitmap.get(), &access, &file, flags))
                throw Error (Error::failed, "The picture cannot be written.");

            return { file.bytes.data(), file.bytes.size() };
        }
    }

    //==============================================================================================================
    int stillDepth (FourCC code, const StillOptions& options)
    {
        const auto& type = typeOf (code);
        // A JPEG gets 24 whatever was asked for. A PNG gets 24 on request, but 32 if the options
        // say 0 or 16.
        return type.alpha && (options.depth == 24 || options.depth == 32) ? options.depth : type.usualDepth;
    }

    static Bitmap bitmapOf (const Pixels& pixels, int depth)
    {
        // The first TRUE makes the library copy the pixels, so the bitmap doesn't depend on the
        // caller's memory. The last one says that the top row comes first.
        Bitmap bitmap (FreeImage_ConvertFromRawBitsEx (TRUE, (BYTE*) pixels.data, FIT_BITMAP, pixels.width, pixels.height,
                                                       pixels.width * 4, 32,
                                                       FI_RGBA_RED_MASK, FI_RGBA_GREEN_MASK, FI_RGBA_BLUE_MASK, TRUE));

        // The conversion makes a second bitmap, and reset frees the first one afterwards. If it
        // fails, bitmap becomes null, so the check below covers both steps.
        if (bitmap != nullptr && depth == 24)
            bitmap.reset (FreeImage_ConvertTo24Bits (bitmap.get()));

        if (bitmap == nullptr)
            throw Error (Error::noMemory, "There is not enough memory for the picture.");

        return bitmap;
    }

    static juce::MemoryBlock encode (const Type& type, const Pixels& pixels, int depth, int quality, int dpi,
                                     const juce::MemoryBlock& profile)
    {
        const auto bitmap = bitmapOf (pixels, depth);
        // At 72 dpi this is 72 / 0.0254 = 2834.6, rounded to 2835.
        const auto dotsPerMetre = (unsigned) juce::roundToInt (dpi / 0.0254);
        FreeImage_SetDotsPerMeterX (bitmap.get(), dotsPerMetre);
        FreeImage_SetDotsPerMeterY (bitmap.get(), dotsPerMetre);

        if (! profile.isEmpty())
            FreeImage_CreateICCProfile (bitmap.get(), const_cast<void*> (profile.getData()), (long) profile.getSize());

        // FreeImage takes the JPEG quality in the low bits of the flags, where other formats have
        // options of their own.
        return save (bitmap, type.format, type.flags | (type.format == FIF_JPEG ? quality : 0));
    }

    // Programs refuse pictures with a false one. That of a source with four inks or with greys would be one, too.
    static bool isProfileForRgb (const juce::MemoryBlock& profile)
    {
        constexpr size_t headerSize = 128, coloursAt = 16, markAt = 36;
        // The size is checked first because the comparisons reach up to byte 40. An empty profile
        // fails here too.
        return profile.getSize() > headerSize && std::memcmp (profile.begin() + markAt, "acsp", 4) == 0
            && std::memcmp (profile.begin() + coloursAt, "RGB ", 4) == 0;
    }

    void writeStill (const juce::File& file, FourCC code, const Pixels& pixels, const StillOptions& options, int dpi,
                     const juce::MemoryBlock& iccProfile)
    {
        const auto& type = typeOf (code);
        const int depth = stillDepth (code, options);
        // Brings 0 to 1024 down to 1 to 100: 512 gives 50, while 5 gives 0 and is raised to 1, as
        // FreeImage takes 0 for its default quality.
        const int quality = options.quality >= 0 && options.quality <= 1024 ? std::max (1, options.quality * 100 / 1024) : 90;
        const auto profile = isProfileForRgb (iccProfile) ? iccProfile : juce::MemoryBlock();

        const auto encoded = type.format == FIF_PNG ? encodePng (pixels, depth, dpi, profile)
                           : type.format == FIF_PSD && depth == 32 ? encodeTransparentPsd (pixels, dpi, profile)
                                                                   : encode (type, pixels, depth, quality, dpi, profile);

        // The encoding is finished by now, so a picture that can't be encoded leaves the file on
        // disk as it was.
        if (! desktop::UnfinishedFile::write (file, encoded.getData(), encoded.getSize()))
            throw ffmpeg::errorFor (AVERROR (errno), file.getFullPathName() + " cannot be written");
    }

    // Here quality already counts to 100, and values outside are clamped: 150 becomes 100, where
    // writeStill would fall back on 90.
    juce::MemoryBlock encodeJpeg (const Pixels& pixels, int quality)
    {
        return save (bitmapOf (pixels, 24), FIF_JPEG, juce::jlimit (1, 100, quality) | JPEG_SUBSAMPLING_444);
    }
}
