/*
 * Opens a stream of encoded pictures and hands them out by number. Behind the header lies a table
 * with the begin and end of each picture; `open` checks all of it before it returns an object, so
 * `read` can rely on the ranges. Pictures are deciphered singly, as they are read.
 */
#include <qffcodec/Ciphers.h>
#include <qffcodec/FrameStream.h>

using juce::ByteOrder;
using juce::int64;

namespace
{
    constexpr juce::uint32 fileType = 'Cgm ', codecWithAlpha = 'JPga';
    constexpr int recordSize = 16;
}

// EntryStream asks this too, of an entry's first 64 bytes, to tell whether the entry as a whole is
// enciphered.
bool FrameStream::recognises (const char* data, int size)
{
    return size >= minBytesToRecognise && ByteOrder::littleEndianInt (data) == headerSize
        && ByteOrder::littleEndianInt (data + 4) == fileType;
}

std::unique_ptr<FrameStream> FrameStream::open (std::unique_ptr<juce::InputStream> in, bool isEnciphered)
{
    char header[headerSize], record[recordSize];

    if (in == nullptr || in->read (header, headerSize) != headerSize || ! recognises (header, headerSize))
        return nullptr;

    std::unique_ptr<FrameStream> result (new FrameStream);
    result->width = (int) ByteOrder::littleEndianInt (header + 12);
    result->height = (int) ByteOrder::littleEndianInt (header + 16);
    result->withAlpha = ByteOrder::littleEndianInt (header + 32) == codecWithAlpha;
    result->enciphered = isEnciphered;

    const auto length = (juce::uint64) in->getTotalLength();
    const juce::uint64 picturesPerFrame = result->withAlpha ? 2 : 1;
    const auto numFrames = ByteOrder::littleEndianInt64 (header + 36);

    // Dividing avoids the overflow that multiplying a huge frame count could cause, and limits the
    // table to what the stream can hold: 1000 bytes behind the header have room for 62 records,
    // which is 31 frames with alpha.
    if (result->width <= 0 || result->height <= 0 || numFrames == 0 || numFrames > (length - headerSize) / recordSize / picturesPerFrame)
        return nullptr;

    for (juce::uint64 i = 0; i < numFrames * picturesPerFrame; ++i)
    {
        if (in->read (record, recordSize) != recordSize)
            return nullptr;

        const auto begin = ByteOrder::littleEndianInt64 (record), end = ByteOrder::littleEndianInt64 (record + 8);

        // Empty and reversed ranges are refused. As `end` is at most the stream's length, both
        // numbers also fit into the signed type below.
        if (begin >= end || end > length)
            return nullptr;

        result->pictures.emplace_back ((int64) begin, (int64) end);
    }

    result->stream = std::move (in);
    return result;
}

// The number counts records of the table, of which a frame with alpha has two. It isn't checked
// here, so the caller must keep it from 0 to below their count.
juce::MemoryBlock FrameStream::read (int64 picture)
{
    const auto range = pictures[(size_t) picture];
    juce::MemoryBlock data;

    // A picture that can't be read whole comes back as an empty block, which no valid record can
    // give, since its range isn't empty.
    if (! stream->setPosition (range.getStart()) || (int64) stream->readIntoMemoryBlock (data, range.getLength()) != range.getLength())
        return {};

    // The cipher sees the picture's full size, so one of up to 64 bytes passes unchanged.
    if (enciphered)
        DecryptFrame (static_cast<char*> (data.getData()), data.getSize());

    return data;
}
