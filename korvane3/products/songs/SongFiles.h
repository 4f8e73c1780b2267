// Files of a song beside its preview, wherever they are: installed, fetched from the web, or on the product's disc.
#pragma once

#include <korvane3/products/songs/TrackWaveform.h>

class KvLayerhumProductData;

// The song with all its tracks. No file: it isn't there.
juce::File findLayeredSong (const KvLayerhumProductData&);
juce::File findInstalledLayeredSong (const KvLayerhumProductData&);

// The first volumes keep the waveforms of a disc's songs in one file. Nothing without that file.
using OldWaveforms = std::vector<std::vector<SoundSwing>>;    // for each row
OldWaveforms readOldWaveforms (const KvLayerhumProductData&);
OldWaveforms readOldWaveforms (juce::InputStream&, const KvLayerhumProductData&);
