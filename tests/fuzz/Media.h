// Movies, sounds and pictures. Their decoders are libraries; what is looked for lies in the readers around them.
#pragma once

#include <fuzz/Readers.h>

bool readMovie (const Bytes&, const juce::File& folder);
std::vector<Bytes> sampleMovies (const juce::File& folder);

bool readPicture (const Bytes&, const juce::File& folder);
std::vector<Bytes> samplePictures (const juce::File& folder);

bool readFont (const Bytes&, const juce::File& folder);
