// The patch (.pth) with which a volume's layered documents are installed, small ones to look at. It is one compressed row of chunks:
//   char[4]      "QDF "
//   char[255]    the length of the file's name, then the name
//   int64        the size of the document, little-endian, then the document
#pragma once

#include <toolkit/toolkit.h>

class LayerPatch
{
public:
    void add (const juce::File& document);
    juce::MemoryBlock data() const;

private:
    std::map<juce::String, juce::MemoryBlock> documents;
};
