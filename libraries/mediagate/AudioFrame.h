// The sound of one video frame: interleaved little-endian samples, signed for 16 and 24 bits.
#pragma once

#include <toolkit/toolkit.h>

struct AudioFrame
{
    AudioFrame() = default;
    AudioFrame (int bitsPerSample, int numChannels, int numberOfSamples);      // silent

    int Size() const    { return _numberOfSamples * _bitsPerSample * _numChannels / 8; }
    void Clear();

    // Adds the samples of a frame in the same format, limited to the sample range.
    void Blend (const AudioFrame& other);

    std::vector<char> _buffer;
    int _bitsPerSample = 16;                        // 8, 16 or 24
    int _numChannels = 2;
    int _numberOfSamples = 0;                       // for each channel
};
