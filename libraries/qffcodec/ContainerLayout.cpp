/*
 * Turns index entries, the container header and the heads of blocks into bytes and back. Writing
 * relies on the order of the calls, reading on fixed offsets, so a change to one needs the same
 * change to the other. Texts sit in fields of fixed length, filled up with zeros, which keeps the
 * offsets behind them constant.
 */
#include <qffcodec/ContainerLayout.h>

using juce::ByteOrder;

static void writePadded (juce::OutputStream& out, const void* data, size_t size, size_t fieldSize)
{
    // The caller must see to this: the sizes are unsigned, and a longer text would make the count
    // of zeros below wrap around.
    jassert (size <= fieldSize);

    if (size > 0)
        out.write (data, size);

    out.writeRepeatedByte (0, fieldSize - size);
}

void QFFFileContentDescription::write (juce::OutputStream& out) const
{
    // The record adds up to recordSize: 128 bytes of name, two numbers of 4 and two of 8 make 152.
    writePadded (out, name.toRawUTF8(), name.getNumBytesAsUTF8(), maxNameBytes);
    out.writeInt ((int) contentType);
    out.writeInt (isEncrypted ? 1 : 0);
    out.writeInt64 ((juce::int64) begin);
    out.writeInt64 ((juce::int64) end);
}

QFFFileContentDescription QFFFileContentDescription::read (const char* record)
{
    // A name that fills all 128 bytes has no zero behind it, hence the bounded search for its end.
    const std::string stored (record, strnlen (record, maxNameBytes));
    const auto type = ByteOrder::littleEndianInt (record + 128);

    QFFFileContentDescription entry;

    // What isn't UTF-8 must still have a name of its own, or it could never be looked up.
    if (juce::CharPointer_UTF8::isValidString (stored.c_str(), (int) stored.size()))
        entry.name = juce::String::fromUTF8 (stored.c_str());
    else
        for (unsigned char c : stored)
            entry.name += (juce::juce_wchar) c;

    // Numbers outside 1 to 4, such as 0 or 9, become unknowncontent, so the enum never holds a
    // value without a name.
    entry.contentType = type >= 1 && type <= 4 ? QFFContentType (type) : QFFContentType::unknowncontent;
    entry.isEncrypted = ByteOrder::littleEndianInt (record + 132) != 0;
    entry.begin = ByteOrder::littleEndianInt64 (record + 136);
    entry.end = ByteOrder::littleEndianInt64 (record + 144);
    return entry;
}

void ContainerHeader::write (juce::OutputStream& out) const
{
    ContainerBlock::writeHead (out, "QFFH", size);
    // The checksums come first: with the 12 bytes of the block's head they end at byte 20, which
    // is `summedFrom`, so no sum covers itself.
    out.writeInt ((int) indexChecksum);
    out.writeInt ((int) dataChecksum);
    out.writeInt ((int) version);
    out.writeInt ((int) downloadType);
    out.writeInt (textsAreEnciphered ? 1 : 0);

    // Five numbers take 20 bytes, the file name 4 + 256 and the product id 4 + 64: 348 in all,
    // with the product id's count at 280, where `read` looks for it.
    out.writeInt ((int) fileName.getSize());
    writePadded (out, fileName.getData(), fileName.getSize(), maxFileNameBytes);
    out.writeInt ((int) productId.getSize());
    writePadded (out, productId.getData(), productId.getSize(), maxProductIdBytes);
}

// The payload must hold all 348 bytes, without the block's head.
ContainerHeader ContainerHeader::read (const char* payload)
{
    // A count that its field can't hold says nothing about the bytes.
    const auto text = [] (const char* field, int fieldSize)
    {
        const auto count = ByteOrder::littleEndianInt (field);
        // The count is compared unsigned, so a stored -1 is too large rather than negative.
        return count <= (juce::uint32) fieldSize ? juce::MemoryBlock (field + 4, count) : juce::MemoryBlock();
    };

    ContainerHeader header;
    header.indexChecksum = ByteOrder::littleEndianInt (payload);
    header.dataChecksum = ByteOrder::littleEndianInt (payload + 4);
    header.version = ByteOrder::littleEndianInt (payload + 8);
    header.downloadType = TzDownloadType (ByteOrder::littleEndianInt (payload + 12));
    header.textsAreEnciphered = ByteOrder::littleEndianInt (payload + 16) != 0;
    header.fileName = text (payload + 20, maxFileNameBytes);
    header.productId = text (payload + 280, maxProductIdBytes);
    return header;
}

void ContainerBlock::writeHead (juce::OutputStream& out, const char* tag, juce::uint64 size)
{
    out.write (tag, 4);
    out.writeInt64 ((juce::int64) size);
}

// After success the stream stands at the first byte of the payload. After a failure `size` is
// untouched but the stream may have moved, so a caller that wants to try another tag must go back
// first.
bool ContainerBlock::readHead (juce::InputStream& in, juce::int64 length, const char* tag, juce::int64& size)
{
    char head[headSize];

    if (in.read (head, headSize) != headSize || std::memcmp (head, tag, 4) != 0)
        return false;

    const auto stored = ByteOrder::littleEndianInt64 (head + 4);

    // The position is already behind the head: in a stream of 1000 bytes with the head at 0, a
    // size of 988 fits and 989 doesn't. The unsigned comparison also refuses sizes with the top
    // bit set.
    if (stored > (juce::uint64) std::max<juce::int64> (0, length - in.getPosition()))
        return false;

    size = (juce::int64) stored;
    return true;
}
