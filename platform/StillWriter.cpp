/*
 * Encodes pixels as a picture file or as a JPEG in memory, using FreeImage. The four-character
 * code picks a row of the type table, which decides format, flags and depth. The pixels are copied
 * into a bitmap and encoded in memory first, and only a complete result goes to the disk, so a
 * failed encoding leaves an existing file alone. What the library complains about is gathered for
 * each thread and ends up in the error's text.
 */
#include <platform/FFmpeg.h>
#include <platform/Still.h>
#include <platform/UnfinishedFile.h>
#include <FreeImage.h>
#include <tiffio.h>

namespace media
{
    namespace
    {
        struct Unload
        {
            void operator() (FIBITMAP* b) const    { FreeImage_Unload (b); }
            void operator() (FIMEMORY* m) const    { FreeImage_CloseMemory (m); }
        };

        using Bitmap = std::unique_ptr<FIBITMAP, Unload>;
        using Memory = std::unique_ptr<FIMEMORY, Unload>;

        // `usualDepth` counts when the options ask for neither 24 nor 32 bits; without `alpha` it
        // counts whatever they ask.
        struct Type
        {
            FourCC code;
            FREE_IMAGE_FORMAT format;
            int flags, usualDepth;
            bool alpha;
        };

        const Type types[] =
        {
            { 'PNGf', FIF_PNG,   PNG_Z_BEST_SPEED,    32, true },
            { 'JPEG', FIF_JPEG,  JPEG_SUBSAMPLING_444, 24, false },
            { 'TPIC', FIF_TARGA, TARGA_DEFAULT,       32, true },
            { 'TIFF', FIF_TIFF,  TIFF_LZW,            32, true },
            { '8BPS', FIF_PSD,   PSD_DEFAULT,         32, true },
            { 'BMPf', FIF_BMP,   BMP_DEFAULT,         24, true },
        };

        const Type& typeOf (FourCC code)
        {
            for (auto& t : types)
                if (t.code == code)
                    return t;

            throw Error (Error::unsupported, "Pictures of the type '" + toString (code) + "' cannot be written.");
        }

        thread_local juce::String complaint;     // of the library, about the picture that this thread is writing

        void start()
        {
            // The handlers hold for the whole process, so they are set once, even if several
            // threads arrive together. Each message still lands in the text of the thread that
            // caused it.
            static const bool started = []
            {
                FreeImage_SetOutputMessage ([] (FREE_IMAGE_FORMAT, const char* m) { complaint << m << " "; });
                TIFFSetErrorHandler (nullptr);      // for each file some forty lines about tags that it doesn't know
                return true;
            }();
            juce::ignoreUnused (started);
        }

        juce::MemoryBlock contents (FIMEMORY* memory)
        {
            BYTE* data = nullptr;
            DWORD size = 0;
            // The bytes still belong to the stream and go with it, hence the copy.
            FreeImage_AcquireMemory (memory, &data, &size);
            return { data, size };
        }
    }

    //==============================================================================================================
    int stillDepth (FourCC code, const StillOptions& options)
    {
        // JPEG stays at 24 even if 32 is asked for; 'BMPf' gives 32 when asked, and 24 for a depth
        // of 0.
        const auto& type = typeOf (code);
        return type.alpha && (options.depth == 24 || options.depth == 32) ? options.depth : type.usualDepth;
    }

    static Bitmap bitmapOf (const Pixels& pixels, int depth)
    {
        // Rows must follow each other without gaps, the top one first. The library makes a copy,
        // so the caller's pixels stay untouched despite the cast.
        Bitmap bitmap (FreeImage_ConvertFromRawBitsEx (TRUE, (BYTE*) pixels.data, FIT_BITMAP, pixels.width, pixels.height, pixels.width * 4, 32,
                                                       FI_RGBA_RED_MASK, FI_RGBA_GREEN_MASK, FI_RGBA_BLUE_MASK, TRUE));

        if (bitmap != nullptr && depth == 24)
            bitmap.reset (FreeImage_ConvertTo24Bits (bitmap.get()));

        if (bitmap == nullptr)
            throw Error (Error::noMemory, "There is not enough memory for the picture.");

        return bitmap;
    }

    void writeStill (const juce::File& file, FourCC code, const Pixels& pixels, const StillOptions& options, int dpi, const juce::MemoryBlock& profile)
    {
        start();
        // Otherwise an earlier picture's messages on this thread would turn up in this one's
        // error.
        complaint.clear();
        const auto& type = typeOf (code);
        const auto bitmap = bitmapOf (pixels, stillDepth (code, options));
        // 300 dpi become 11811 dots per metre.
        const auto dotsPerMetre = (unsigned) juce::roundToInt (dpi / 0.0254);
        FreeImage_SetDotsPerMeterX (bitmap.get(), dotsPerMetre);
        FreeImage_SetDotsPerMeterY (bitmap.get(), dotsPerMetre);

        if (! profile.isEmpty())
            FreeImage_CreateICCProfile (bitmap.get(), const_cast<void*> (profile.getData()), (long) profile.getSize());

        // From 0 to 1024 down to 1 to 100: 512 gives 50, and 5 would give 0, which the library
        // takes as its own default, so it is raised to 1. Anything outside the range gives 90.
        const int quality = options.quality >= 0 && options.quality <= 1024 ? std::max (1, options.quality * 100 / 1024) : 90;
        // The same low bits mean other things to other formats, such as the compression level of a
        // PNG.
        const int flags = type.flags | (type.format == FIF_JPEG ? quality : 0);
        Memory memory (FreeImage_OpenMemory());
        bool written = FreeImage_SaveToMemory (type.format, bitmap.get(), memory.get(), flags);

        // A writer that doesn't like the profile writes nothing.
        if (! written && ! profile.isEmpty())
        {
            FreeImage_DestroyICCProfile (bitmap.get());
            // A fresh stream, so that nothing of the failed attempt can stand before the picture.
            memory.reset (FreeImage_OpenMemory());
            written = FreeImage_SaveToMemory (type.format, bitmap.get(), memory.get(), flags);
        }

        // `data` points into `memory`, which has to live until the file is written.
        BYTE* data = nullptr;
        DWORD size = 0;

        if (! written || ! FreeImage_AcquireMemory (memory.get(), &data, &size))
            throw Error (Error::failed, "The picture cannot be written: " + complaint.trim());

        if (! desktop::UnfinishedFile::write (file, data, size))
            throw ffmpeg::errorFor (AVERROR (errno), file.getFullPathName() + " cannot be written");
    }

    // Here the quality is already in percent, unlike in the options of `writeStill`, and is
    // limited to 1 to 100.
    juce::MemoryBlock encodeJpeg (const Pixels& pixels, int quality)
    {
        const auto bitmap = bitmapOf (pixels, 24);
        const Memory memory (FreeImage_OpenMemory());

        if (! FreeImage_SaveToMemory (FIF_JPEG, bitmap.get(), memory.get(), juce::jlimit (1, 100, quality) | JPEG_SUBSAMPLING_444))
            throw Error (Error::failed, "The picture cannot be compressed.");

        return contents (memory.get());
    }
}
