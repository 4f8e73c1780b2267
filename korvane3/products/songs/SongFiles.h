// Files of a song beside its preview, wherever they are: installed, fetched from the web, or on the product's disc.
#pragma once

#include <toolkit/toolkit.h>

class KvLayerhumProductData;

// The song with all its tracks. No file: it isn't there.
juce::File findLayeredSong (const KvLayerhumProductData&);
juce::File findInstalledLayeredSong (const KvLayerhumProductData&);

// The first volumes keep the waveforms of a disc's songs in one file. For each row as many heights as it has, in pixels; nothing
// without that file.
std::vector<std::vector<float>> readOldWaveforms (const KvLayerhumProductData&);
std::vector<std::vector<float>> readOldWaveforms (juce::InputStream&, const KvLayerhumProductData&);
