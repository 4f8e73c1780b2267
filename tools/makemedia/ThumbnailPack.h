// The pack (.tpk) in which a volume's thumbnails travel. All numbers are little-endian:
//   int32      not read, 0
//   int64[]    for each item its picture's place in the file, 0 without one
//   int32, data    for each picture its size, then a PNG or JPEG file
#pragma once

#include <toolkit/toolkit.h>

class ThumbnailPack
{
public:
    void set (int index, juce::MemoryBlock picture);       // counted from 1
    juce::MemoryBlock data() const;

private:
    std::map<int, juce::MemoryBlock> pictures;
};
