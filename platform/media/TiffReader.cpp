#include <platform/media/Orientation.h>
#include <platform/media/StillFormats.h>
#include <toolkit/MemoryBudget.h>
#include <tiffio.h>

namespace media
{
    // The file in memory, as the library wants to see it.
    static TIFF* open (juce::MemoryInputStream& in)
    {
        const auto read = [] (thandle_t h, void* to, tmsize_t size) -> tmsize_t
        {
            return ((juce::MemoryInputStream*) h)->read (to, (size_t) size);
        };

        const auto write = [] (thandle_t, void*, tmsize_t) -> tmsize_t { return 0; };
        const auto close = [] (thandle_t) { return 0; };
        const auto size = [] (thandle_t h) { return (toff_t) ((juce::MemoryInputStream*) h)->getTotalLength(); };

        const auto seek = [] (thandle_t h, toff_t offset, int from)
        {
            auto& stream = *(juce::MemoryInputStream*) h;
            stream.setPosition ((juce::int64) offset
                                + (from == SEEK_CUR ? stream.getPosition() : from == SEEK_END ? stream.getTotalLength() : 0));
            return (toff_t) stream.getPosition();
        };

        // The library keeps what each tag has. Thousands of them can have the same megabytes; where rows lie takes four times its room.
        constexpr size_t harmless = 32 << 20;
        const MemoryBudget most (harmless + 4 * in.getDataSize());
        return TIFFClientOpen ("", "rm", &in, read, write, seek, close, size, nullptr, nullptr);
    }

    static juce::uint32 unmultiplied (juce::uint32 colour, juce::uint32 alpha)
    {
        return alpha == 0 ? 0 : std::min (255u, (colour * 255 + alpha / 2) / alpha);
    }

    // How the samples of most files lie: those of a pixel together, or each kind in a plane of its own; the alpha last.
    struct PlainSamples
    {
        int colours, bytes;                 // 1, 3 or 4 inks, and 1 or 2
        bool hasAlpha, isMultiplied, isPlanar;
    };

    // Hands out rows with the samples of a pixel together.
    class SampleRows
    {
    public:
        SampleRows (TIFF* t, const Still& still, const PlainSamples& kind)
            : tiff (t), lineSize ((size_t) TIFFScanlineSize (t)), height ((size_t) still.height), width ((size_t) still.width),
              bytes ((size_t) kind.bytes), perPixel ((size_t) (kind.colours + kind.hasAlpha)),
              row (std::max (lineSize, width * perPixel * bytes))
        {
            const auto inPlanes = kind.isPlanar ? perPixel * height * lineSize : 0;
            needMemoryFor (inPlanes);
            planes.resize (inPlanes);
            isSound = lineSize >= width * bytes * (kind.isPlanar ? 1 : perPixel);

            // One after the other, as they were packed
            for (size_t i = 0; isSound && ! planes.empty() && i < perPixel * height; ++i)
                isSound = TIFFReadScanline (tiff, planes.data() + i * lineSize, (juce::uint32) (i % height), (uint16_t) (i / height)) == 1;
        }

        const uint8_t* read (int y)         // null: it can't be read
        {
            if (! isSound || (planes.empty() && TIFFReadScanline (tiff, row.data(), (juce::uint32) y, 0) != 1))
                return nullptr;

            for (size_t s = 0; ! planes.empty() && s < perPixel; ++s)
                for (size_t x = 0; x < width; ++x)
                    std::copy_n (planes.data() + (s * height + (size_t) y) * lineSize + x * bytes, bytes,
                                 row.data() + (x * perPixel + s) * bytes);

            return row.data();
        }

    private:
        TIFF* const tiff;
        const size_t lineSize, height, width, bytes, perPixel;
        std::vector<uint8_t> row, planes;
        bool isSound = false;
    };

    // The library's own conversion would multiply the colours by their alpha. Greys of 16 bits and inks would lose it.
    static bool readPlainRows (TIFF* tiff, Still& still, const PlainSamples& kind)
    {
        const auto perPixel = (size_t) (kind.colours + kind.hasAlpha), width = (size_t) still.width;
        SampleRows rows (tiff, still, kind);
        const uint8_t* row = nullptr;

        const auto sample = [&] (size_t i)
        {
            if (kind.bytes == 1)
                return (juce::uint32) row[i];

            uint16_t wide;
            std::memcpy (&wide, row + 2 * i, sizeof (wide));
            return (wide * 255u + 32767) / 65535;
        };

        for (int y = 0; y < still.height; ++y)
        {
            if (row = rows.read (y); row == nullptr)
                return false;

            auto* to = still.pixels.data() + (size_t) y * width;

            for (size_t first = 0; first < width * perPixel; first += perPixel)
            {
                const auto alpha = kind.hasAlpha ? sample (first + perPixel - 1) : 255u;
                const auto colour = [&] (size_t c) { return kind.isMultiplied ? unmultiplied (sample (first + c), alpha)
                                                                              : sample (first + c); };
                const auto light = [&, paper = kind.colours == 4 ? 255 - colour (3) : 0] (size_t c)
                {
                    return kind.colours == 4 ? paper * (255 - colour (c)) / 255 : colour (c);
                };
                const auto red = light (0);
                *to++ = alpha << 24 | red << 16 | (kind.colours == 1 ? red << 8 | red : light (1) << 8 | light (2));
            }
        }

        return true;
    }

    // Asked for the file's own orientation, the library leaves the rows as they are: it can mirror them, but not turn them.
    static bool readAny (TIFF* tiff, Still& still, int orientation, bool comesStraight)
    {
        if (! TIFFReadRGBAImageOriented (tiff, (uint32_t) still.width, (uint32_t) still.height, still.pixels.data(), orientation, 1))
            return false;

        for (auto& p : still.pixels)
        {
            const auto alpha = TIFFGetA (p);
            const auto colour = [&] (juce::uint32 c) { return comesStraight ? c : unmultiplied (c, alpha); };
            p = alpha << 24 | colour (TIFFGetR (p)) << 16 | colour (TIFFGetG (p)) << 8 | colour (TIFFGetB (p));
        }

        return true;
    }

    // The library reads and unpacks whole tiles or strips, however little of them lies in the picture, and all can be the same few bytes.
    static void needMemoryForPieces (TIFF* tiff, juce::int64 numPixels, size_t fileSize)
    {
        constexpr juce::int64 harmless = 64 << 20, soonUnpacked = 512 << 20, mostOfPixel = 64;    // bytes
        const auto piece = (juce::int64) (TIFFIsTiled (tiff) ? TIFFTileSize64 (tiff) : TIFFStripSize64 (tiff));
        const auto number = TIFFIsTiled (tiff) ? TIFFNumberOfTiles (tiff) : TIFFNumberOfStrips (tiff);

        double packed = 0;

        for (juce::uint32 i = 0; i < number; ++i)
            packed += (double) TIFFGetStrileByteCount (tiff, i);

        if (piece < 0 || piece > harmless + numPixels * mostOfPixel
             || (double) piece * number > (double) (soonUnpacked + numPixels * mostOfPixel)
             || packed > (double) soonUnpacked + 2 * (double) fileSize)
            throw damagedPicture ("its parts are far larger than itself.");

        needMemoryFor ((size_t) piece);
    }

    Still readTiff (const juce::MemoryBlock& file)
    {
        juce::MemoryInputStream in (file, false);
        const std::unique_ptr<TIFF, decltype (&TIFFClose)> tiff (open (in), TIFFClose);

        if (tiff == nullptr)
            throw damagedPicture ("it is no whole TIFF file.");

        uint32_t width = 0, height = 0;
        uint16_t bits = 1, samples = 1, planes = PLANARCONFIG_CONTIG, colours = 0, inks = INKSET_CMYK, orientation = ORIENTATION_TOPLEFT,
                 numExtra = 0, sampleFormat = SAMPLEFORMAT_UINT, packing = COMPRESSION_NONE;
        uint16_t* extra = nullptr;
        TIFFGetField (tiff.get(), TIFFTAG_IMAGEWIDTH, &width);
        TIFFGetField (tiff.get(), TIFFTAG_IMAGELENGTH, &height);
        TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_BITSPERSAMPLE, &bits);
        TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_SAMPLESPERPIXEL, &samples);
        TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_PLANARCONFIG, &planes);
        TIFFGetField (tiff.get(), TIFFTAG_PHOTOMETRIC, &colours);
        TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_ORIENTATION, &orientation);
        TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_SAMPLEFORMAT, &sampleFormat);
        TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_EXTRASAMPLES, &numExtra, &extra);
        TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_INKSET, &inks);
        TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_COMPRESSION, &packing);

        // What is packed by JBIG tells a size of its own, and the library's helper ends the program when there is no memory for that.
        if (packing == COMPRESSION_JBIG)
            throw damagedPicture ("it is packed in a way that is not supported.");

        auto still = emptyStill (width, height);
        needMemoryForPieces (tiff.get(), (juce::int64) still.pixels.size(), file.getSize());
        still.depth = numExtra > 0 ? 32 : 24;
        const bool hasInks = colours == PHOTOMETRIC_SEPARATED && inks == INKSET_CMYK;
        const int numColours = hasInks ? 4 : colours == PHOTOMETRIC_RGB ? 3 : 1;
        const bool isMultiplied = numExtra > 0 && extra[0] == EXTRASAMPLE_ASSOCALPHA;
        const bool hasPlainColours = hasInks || colours == PHOTOMETRIC_RGB || colours == PHOTOMETRIC_MINISBLACK;
        const bool plain = (bits == 8 || bits == 16) && hasPlainColours && samples == numColours + numExtra && numExtra <= 1
                            && sampleFormat == SAMPLEFORMAT_UINT && ! TIFFIsTiled (tiff.get());

        // Nor does the library's conversion multiply greys.
        const bool straightGrey = colours <= PHOTOMETRIC_MINISBLACK && planes == PLANARCONFIG_CONTIG && numExtra > 0 && ! isMultiplied;

        const PlainSamples kind { numColours, bits / 8, numExtra > 0, isMultiplied, planes == PLANARCONFIG_SEPARATE };

        if (! (plain ? readPlainRows (tiff.get(), still, kind)
                     : readAny (tiff.get(), still, orientation, straightGrey)))
            throw damagedPicture ("it is cut off, or of a kind that is not supported.");

        uint32_t profileSize = 0;
        void* profile = nullptr;

        if (TIFFGetField (tiff.get(), TIFFTAG_ICCPROFILE, &profileSize, &profile))
            still.iccProfile.append (profile, profileSize);

        Orientation { orientation }.apply (still);
        return still;
    }
}
