// A file in memory, read from its start, numbers with their highest byte first. Files may be damaged, or made to do harm: whatever their
// lengths and counts say, no read leaves the file.
#pragma once

#include <toolkit/toolkit.h>

struct DamagedDocument
{
    int result = -1;      // of loading the file
};

class DocumentBytes
{
public:
    DocumentBytes (const void* bytes, size_t number) : start (static_cast<const uint8_t*> (bytes)), count (number) {}

    const uint8_t* data() const    { return start; }
    size_t size() const            { return count; }

    DocumentBytes take (size_t number)
    {
        if (number > count)
            throw DamagedDocument();

        const DocumentBytes taken (start, number);
        start += number;
        count -= number;
        return taken;
    }

    std::string_view text (size_t length)    { return { (const char*) take (length).start, length }; }
    juce::MemoryBlock rest()                 { const auto all = take (count); return { all.start, all.count }; }

    uint8_t byte()      { return *take (1).start; }
    uint16_t uint16()   { return juce::ByteOrder::bigEndianShort (take (2).start); }
    uint32_t uint32()   { return juce::ByteOrder::bigEndianInt (take (4).start); }
    int int16()         { return (int16_t) uint16(); }
    int int32()         { return (int) uint32(); }

private:
    const uint8_t* start;
    size_t count;
};
