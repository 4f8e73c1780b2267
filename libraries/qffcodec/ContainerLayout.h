// The bytes of a container file. Reader and writer know them only through these records:
//
//     "QFFH" header | "QFFM" number of entries, size of all data | "QFFI" one record an entry | "QFFD" data of all entries
//     and perhaps "QFFU", free bytes behind the last entry that no index or checksum covers
//
// Each block starts with its tag and the 64-bit count of the bytes that follow. Numbers are little-endian.
#pragma once

#include <toolkit/toolkit.h>

enum class QFFContentType { source = 1, preview = 2, thumbnail = 3, xml = 4, unknowncontent = 5 };

enum class TzDownloadType { unknown = 0, freecontent = 1, tzexclusive = 2, freeplugin = 4, pluginexclusive = 8 };

// An entry, as the index tells of it.
struct QFFFileContentDescription
{
    juce::String name;                              // may hold folders, separated by "\"
    QFFContentType contentType = QFFContentType::unknowncontent;
    bool isEncrypted = false;
    juce::uint64 begin = 0, end = 0;                // of the data in the file, the second just past it

    static constexpr int recordSize = 152, maxNameBytes = 128;

    void write (juce::OutputStream&) const;
    static QFFFileContentDescription read (const char* record);
};

struct ContainerHeader
{
    juce::uint32 indexChecksum = 0;                 // from `summedFrom` up to the first byte of entry data
    juce::uint32 dataChecksum = 0;                  // from `summedFrom` up to the end of the last entry
    juce::uint32 version = 2;
    TzDownloadType downloadType = TzDownloadType::unknown;
    bool textsAreEnciphered = false;
    juce::MemoryBlock fileName, productId;          // as stored

    static constexpr int size = 348, summedFrom = 20, maxFileNameBytes = 256, maxProductIdBytes = 64;

    void write (juce::OutputStream&) const;         // with the block's head
    static ContainerHeader read (const char* payload);
};

namespace ContainerBlock
{
    constexpr int headSize = 12, metadataSize = 16;

    void writeHead (juce::OutputStream&, const char* tag, juce::uint64 size);

    // True when the stream, which is `length` bytes long, goes on with this tag and a block that fits into the rest of it.
    bool readHead (juce::InputStream&, juce::int64 length, const char* tag, juce::int64& size);
}
