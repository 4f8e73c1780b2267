#include <platform/media/HarmlessPicture.h>
#include <platform/media/Jp2Header.h>
#include <toolkit/ClaimedSize.h>

namespace media
{
    constexpr size_t largestProfile = 8 << 20, mostOfPackedByte = 1032;

    // The chunk begins with the profile's name and the number of its compression.
    static bool isSmallProfile (std::string_view chunk)
    {
        if (chunk.size() <= largestProfile / mostOfPackedByte)
            return true;

        const auto start = std::min (chunk.size(), chunk.find ('\0') + 2);
        juce::MemoryInputStream packed (chunk.data() + start, chunk.size() - start, false);
        juce::GZIPDecompressorInputStream in (&packed, false);
        in.skipNextBytes (largestProfile + 1);
        return in.getPosition() <= (juce::int64) largestProfile;
    }

    // Texts and profiles are unpacked to whatever length they have. Nobody reads the texts.
    static void hidePackedExtras (uint8_t* png, size_t size)
    {
        bool hasProfile = false;

        for (size_t at = 8; at + 12 <= size;)
        {
            const size_t length = juce::ByteOrder::bigEndianInt (png + at);
            const std::string_view type (reinterpret_cast<const char*> (png) + at + 4, 4);

            if (length > size - at - 12)
                return;

            const bool isProfile = type == "iCCP";
            const bool isWanted = ! isProfile || (! std::exchange (hasProfile, true) && isSmallProfile ({ type.data() + 4, length }));

            if (type == "zTXt" || type == "iTXt" || ! isWanted)
                std::memcpy (png + at + 4, "noNe", 4);      // a kind that decoders don't know, and may leave out

            at += 12 + length;
        }
    }

    bool makeHarmless (AVCodecID codec, uint8_t* picture, size_t size)
    {
        if (codec == AV_CODEC_ID_PNG || codec == AV_CODEC_ID_APNG)
            hidePackedExtras (picture, size);

        return codec == AV_CODEC_ID_MJPEG      ? ! hasTooManyPasses (picture, size)
             : codec == AV_CODEC_ID_JPEG2000   ? hasCredibleJp2Parts (picture, size) : true;
    }
}
