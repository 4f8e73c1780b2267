/*
 * Takes everything out of a picture file that isn't needed to show it. Where the format allows,
 * withoutRemarks copies the wanted segments of a JPEG or chunks of a PNG byte for byte, so the
 * pixels aren't coded again. Formats that may hold more in any place are decoded and written as a
 * new PNG. The orientation is read from the whole file beforehand, because the remark it stands in
 * is dropped; a tiny EXIF block with that one number takes its place.
 */
#include <platform/media/PhotoRemarks.h>
#include <platform/media/InTime.h>
#include <platform/media/Orientation.h>
#include <platform/media/PngWriter.h>
#include <platform/media/StillFormats.h>

namespace media
{
    using Bytes = std::string_view;
    using namespace std::string_literals;

    static std::string bigEndian (juce::uint32 number)
    {
        const auto swapped = juce::ByteOrder::swapIfLittleEndian (number);
        return { reinterpret_cast<const char*> (&swapped), sizeof (swapped) };
    }

    // A TIFF file of one number.
    static std::string exifOf (Orientation orientation)
    {
        // Big-endian header, one entry with tag 0x112 holding a 16-bit number, and no further
        // directory: 8 + 2 + 12 + 4 = 26 bytes. The s suffix keeps the zeros within the text.
        return "MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0"s + char (orientation.number) + "\0\0\0\0\0\0"s;
    }

    //---- JPEG: segments, and between them the pixels, in which 0xff begins one only before certain bytes

    static size_t nextMarker (Bytes file, size_t at)
    {
        for (; at + 1 < file.size(); ++at)
            if (const auto next = juce::uint8 (file[at + 1]);
                file[at] == '\xff' && next != 0 && next != 0xff && (next < 0xd0 || next > 0xd7))
                return at;

        return file.size();
    }

    static bool belongsToPicture (juce::uint8 marker, Bytes contents)
    {
        // A JFIF header with 14 bytes of contents has no room for a thumbnail; a longer one is
        // left out as a whole.
        constexpr size_t withoutThumbnail = 14;
        constexpr juce::uint8 colours = 0xee;    // others of that name hold captions and thumbnails
        const bool isRemark = marker == 0xfe || (marker >= 0xe0 && marker <= 0xef);
        return ! isRemark || (marker == colours && contents.starts_with ("Adobe")) || contents.starts_with ("ICC_PROFILE")
            || (contents.starts_with ("JFIF") && contents.size() == withoutThumbnail);
    }

    static std::string jpegAlone (Bytes file, Orientation orientation)
    {
        constexpr juce::uint8 end = 0xd9, pixels = 0xda;
        std::string alone (file.substr (0, 2));

        // The length 0x22 is 34: 2 for itself, 6 for the name and 26 for the TIFF data. The
        // literal is split before Exif, as its E would count as another hexadecimal digit.
        if (! orientation.isUpright())
            alone += "\xff\xe1\0\x22" "Exif\0\0"s + exifOf (orientation);

        for (size_t at = nextMarker (file, 2); at + 4 <= file.size(); at = nextMarker (file, at))
        {
            const auto marker = juce::uint8 (file[at + 1]);

            if (marker == end)
                break;

            // The stored length counts its own two bytes but not the two of the marker.
            const auto length = 2 + size_t (juce::ByteOrder::bigEndianShort (file.data() + at + 2));
            // Coded pixels follow the header of their segment without a length, so they reach up
            // to the next marker. A progressive file has several such stretches, and each is
            // copied with its header.
            const auto next = marker == pixels ? nextMarker (file, at + length) : std::min (file.size(), at + length);

            if (belongsToPicture (marker, file.substr (at + 4, std::max<size_t> (length, 4) - 4)))
                alone += file.substr (at, next - at);

            at = next;
        }

        // The end is written here even if the file broke off before it. Whatever followed the end
        // marker, such as a second picture, is gone.
        return alone + "\xff\xd9";
    }

    //---- PNG: chunks, each with its length before it and a checksum behind it

    static std::string chunkOf (const std::string& typeAndContents)
    {
        // The CRC-32 that PNG asks for, bit by bit. It covers type and contents but not the
        // length.
        juce::uint32 sum = ~0u;

        for (const char c : typeAndContents)
        {
            sum ^= juce::uint8 (c);

            for (int bit = 0; bit < 8; ++bit)
                sum = sum >> 1 ^ ((sum & 1) != 0 ? 0xedb88320 : 0);
        }

        return bigEndian (juce::uint32 (typeAndContents.size() - 4)) + typeAndContents + bigEndian (~sum);
    }

    // Programs keep layers and earlier versions in chunks of their own.
    static bool belongsToPng (Bytes type)
    {
        // PNG marks the chunks a reader must understand with a capital first letter. Of the
        // others, those about colour, transparency and pixel size stay, while texts, times and the
        // old eXIf go.
        const auto isNeeded = type[0] >= 'A' && type[0] <= 'Z';
        return isNeeded || Bytes ("cHRM gAMA iCCP sBIT sRGB cICP mDCV cLLI bKGD hIST tRNS pHYs sPLT").find (type) != Bytes::npos;
    }

    static std::string pngAlone (Bytes file, Orientation orientation)
    {
        constexpr size_t signature = 8, frame = 12;
        std::string alone (file.substr (0, signature));

        for (size_t at = signature; at + frame <= file.size();)
        {
            // The 12 bytes of frame are length, type and checksum, so a chunk without contents
            // still moves the loop on.
            const auto size = frame + juce::ByteOrder::bigEndianInt (file.data() + at);
            const auto type = file.substr (at + 4, 4);

            // The exchange leaves an upright orientation behind, so a second IDAT doesn't get
            // another eXIf.
            if (type == "IDAT" && ! orientation.isUpright())    // once, before the pixels
                alone += chunkOf ("eXIf" + exifOf (std::exchange (orientation, {})));

            if (belongsToPng (type))
                alone += file.substr (at, size);

            if (type == "IEND")
                break;

            at += size;
        }

        return alone;
    }

    //---- Other files have layers, earlier versions and remarks anywhere

    static bool mayHoldMore (Bytes file)
    {
        // Beginnings with zeros in them need their length given, or they would end at the first
        // zero.
        static constexpr Bytes beginnings[] { "8BPS", { "II*\0", 4 }, { "MM\0*", 4 }, "GIF8", { "\0\0\0\x0cjP  ", 8 },
                                              "\xff\x4f\xff\x51", "BM" };
        // The name WEBP stands behind the 4 bytes of RIFF and 4 of size. The minimum keeps substr
        // from throwing on a shorter file.
        return std::ranges::any_of (beginnings, [&] (auto beginning) { return file.starts_with (beginning); }) || isTarga (file)
            || (file.starts_with ("RIFF") && file.substr (std::min<size_t> (8, file.size())).starts_with ("WEBP"));
    }

    static juce::MemoryBlock drawAnew (const juce::MemoryBlock& file)
    {
        // An unreadable file gives an empty block rather than the original, which could still hold
        // what was to be removed.
        try
        {
            const Patience patience (Patience::endless);
            juce::MemoryInputStream in (file, false);
            auto still = readStill (in);
            return encodePng (still.view(), still.depth, 72, {});
        }
        catch (const Error& error)
        {
            juce::Logger::writeToLog (error.text());
            return {};
        }
    }

    juce::MemoryBlock withoutRemarks (const juce::MemoryBlock& file)
    {
        const Bytes bytes (file.begin(), file.getSize());

        if (mayHoldMore (bytes))
            return drawAnew (file);

        const auto orientation = Orientation::ofPhotograph (file);
        const auto alone = bytes.starts_with ("\xff\xd8") ? jpegAlone (bytes, orientation)
                         : bytes.starts_with ("\x89PNG") ? pngAlone (bytes, orientation) : std::string (bytes);
        return { alone.data(), alone.size() };
    }
}
