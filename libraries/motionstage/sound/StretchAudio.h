// Makes a sound last longer or shorter at the same pitch: short pieces of it are laid over each other where they resemble each
// other most. Works on a stream, so a sound's length costs no memory.
#pragma once

#include <toolkit/toolkit.h>

class StretchAudio
{
public:
    // Delivers the sound's next frames: one sample for each channel, interleaved.
    using Source = std::function<void (float* samples, int frames)>;

    // The ratio is that of the new length to the old one.
    StretchAudio (Source, int sampleRate, int channels, double ratio);

    void read (float* samples, int frames);
    void restart();                                     // the source was moved

private:
    void addPiece();
    bool isSilent (int64_t from, int64_t to);
    int64_t findPiece (int64_t natural, int64_t wanted, int reach);
    float likeness (const float* one, const float* other) const;
    const float* soundAt (int64_t frame);               // valid for a piece's length before and after it, until the next call

    const Source source;
    const int channels, half, search;                   // half a piece, and how far it may be moved, in frames
    const double step;                                  // in the sound, for half a piece of the result
    std::vector<float> rise;

    std::vector<float> sound;                           // the part of the source that is in use
    int64_t soundStart = 0;
    int64_t lastPiece = 0;                              // its middle
    double wantedPiece = 0;
    std::vector<float> falling;                         // the second half of the last piece
    std::vector<float> ready;
    size_t used = 0;                                    // of what is ready
};
