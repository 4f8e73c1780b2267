// Readers that make items of the batch list, or settings for them.
#pragma once

#include <fuzz/Readers.h>

bool readBatchList (const Bytes&, const juce::File&);
bool renderBatchList (const Bytes&, const juce::File&);
bool readSettings (const Bytes&, const juce::File&);
bool readPreset (const Bytes&, const juce::File&);
bool readPreferences (const Bytes&, const juce::File&);
bool readPackage (const Bytes&, const juce::File&);

std::vector<Bytes> sampleBatchLists (const juce::File&);
std::vector<Bytes> sampleSettings (const juce::File&);
std::vector<Bytes> samplePresets (const juce::File&);
std::vector<Bytes> samplePreferences (const juce::File&);
std::vector<Bytes> samplePackages (const juce::File&);

void makeDemoItems();       // one of each demo volume
void releaseDemoItems();
