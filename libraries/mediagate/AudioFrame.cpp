/*
 * Sizes, silences and mixes interleaved sound. Blend picks the sample width once; addLimited then
 * decodes a pair of samples to int, adds them, limits the sum and stores it in the first frame's
 * buffer.
 */
#include <mediagate/AudioFrame.h>

AudioFrame::AudioFrame (int bits, int channels, int samples)
    : _bitsPerSample (bits), _numChannels (channels), _numberOfSamples (samples)
{
    _buffer.resize ((size_t) Size());
}

void AudioFrame::Clear()
{
    std::fill (_buffer.begin(), _buffer.end(), (char) 0);
}

template <int bytes>
static int load (const char* sample)
{
    if constexpr (bytes == 1)       return (signed char) *sample;
    else if constexpr (bytes == 2)  return (short) juce::ByteOrder::littleEndianShort (sample);
    else                            return juce::ByteOrder::littleEndian24Bit (sample);
}

template <int bytes>
static void addLimited (char* samples, const char* other, size_t size)
{
    constexpr int highest = (1 << (8 * bytes - 1)) - 1;

    // A sample that the size cuts off at the end stays as it was.
    for (size_t i = 0; i + bytes <= size; i += bytes)
    {
        // Limiting before storing keeps loud sums from changing sign: at 16 bits, 30000 + 10000
        // becomes 32767, not -25536.
        const auto sum = std::clamp (load<bytes> (samples + i) + load<bytes> (other + i), -highest - 1, highest);

        for (int byte = 0; byte < bytes; ++byte)
            samples[i + (size_t) byte] = (char) (sum >> 8 * byte);
    }
}

void AudioFrame::Blend (const AudioFrame& other)
{
    jassert (other._bitsPerSample == _bitsPerSample && other._numChannels == _numChannels);
    // The rest of a longer frame keeps its sound.
    const auto size = std::min (_buffer.size(), other._buffer.size());

    switch (_bitsPerSample)
    {
        case 8:     return addLimited<1> (_buffer.data(), other._buffer.data(), size);
        case 16:    return addLimited<2> (_buffer.data(), other._buffer.data(), size);
        case 24:    return addLimited<3> (_buffer.data(), other._buffer.data(), size);
    }
}
