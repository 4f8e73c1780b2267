// The kinds of files that a description can ask for.
#pragma once

#include <makemedia/Item.h>

// Writes one file of an item; `output` is the element that asks for it. Refuses a kind that doesn't exist.
void writeOutput (const juce::XmlElement& output, const Item&, const juce::File&);

std::vector<juce::uint32> drawPixels (const Item&, int width, int height);    // 0xAARRGGBB, straight
juce::MemoryBlock encodePicture (const juce::XmlElement& output, const Item&, bool jpeg);

// Makes the folder too.
void writeFile (const juce::File&, const juce::MemoryBlock&);
