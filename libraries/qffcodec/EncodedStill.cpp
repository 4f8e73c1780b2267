/*
 * Reads and writes a still as a fixed header, a short info block, the alpha data and the colour
 * data. The header holds the offset and size of both parts; `read` follows them, while `write`
 * computes them from the sizes of the blocks. Offsets count from the first byte of the still.
 */
#include <qffcodec/EncodedStill.h>

using juce::ByteOrder;
using juce::int64;

namespace
{
    constexpr int headerSize = 70, infoHeaderSize = 12;
    constexpr short signature = (short) 0xFEAC;

    bool readPart (juce::InputStream& in, const char* offsetAndSize, juce::MemoryBlock& data)
    {
        // Widened to 64 bits before they are added: in 32 bits, 0xFFFFFFF0 + 0x20 would wrap to
        // 0x10 and pass the test against the length.
        const int64 offset = ByteOrder::littleEndianInt (offsetAndSize), size = ByteOrder::littleEndianInt (offsetAndSize + 4);
        return size > 0 && offset + size <= in.getTotalLength() && in.setPosition (offset)
            && (int64) in.readIntoMemoryBlock (data, size) == size;
    }
}

std::optional<EncodedStill> EncodedStill::read (juce::InputStream& in)
{
    char header[headerSize];

    if (in.read (header, headerSize) != headerSize)
        return {};

    EncodedStill still;
    still.type = Type (ByteOrder::littleEndianInt (header + 10));
    still.width = (int) ByteOrder::littleEndianInt (header + 22);
    still.height = (int) ByteOrder::littleEndianInt (header + 26);
    still.hasAlpha = ByteOrder::littleEndianInt (header + 30) == 32;
    still.colour = ByteOrder::littleEndianInt (header + 66);

    // The size is tested before any part is read, and multiplied in 64 bits: 65536 by 65536 would
    // be 0 in 32. Alpha is required just when the header announces it, colours unless the type is
    // a solid colour.
    if (still.width <= 0 || still.height <= 0 || (int64) still.width * still.height > maxPixels
         || (still.type != Type::files && still.type != Type::solidColour && still.type != Type::pixels)
         || (still.hasAlpha && ! readPart (in, header + 46, still.alpha))
         || (still.type != Type::solidColour && ! readPart (in, header + 58, still.colours)))
        return {};

    return still;
}

bool EncodedStill::write (juce::OutputStream& out) const
{
    constexpr int alphaOffset = headerSize + infoHeaderSize;
    const auto alphaSize = (int) alpha.getSize();

    bool written = out.writeShort (signature);

    // The order is the layout: behind the 2 bytes of the signature, 17 numbers of 4 bytes make 70.
    // The type, third in the list, is thus at 10, and the width, sixth, at 22.
    for (const int number : { headerSize, 0, (int) type, 0, 0, width, height, hasAlpha ? 32 : 24, 72, infoHeaderSize,
                              (int) 'PNGf', alphaOffset, alphaSize, (int) 'JPEG', alphaOffset + alphaSize, (int) colours.getSize(),
                                  (int) colour })
        written = out.writeInt (number) && written;

    // These 12 bytes fill the gap up to alphaOffset, 82. An alpha of 1000 bytes then puts the
    // colours at 1082.
    written = out.writeInt ((int) 'info') && out.writeInt (infoHeaderSize) && out.writeInt (0) && written;

    // Alpha goes first, as the offsets above say. An earlier failure is kept, whatever later
    // writes return.
    for (auto* part : { &alpha, &colours })
        written = (part->isEmpty() || out.write (part->getData(), part->getSize())) && written;

    return written;
}
