// Writes a movie with the compression of its settings and, when they ask for it, a sound track.
#pragma once

#include <mediagate/Exporter.h>

class QuickTimeICMExporter : public Exporter
{
public:
    explicit QuickTimeICMExporter (const QuickTimeOutputSettings&);

    // Why no movie of this size can be written with these settings, for the user; empty: it can.
    static juce::String findTrouble (const QuickTimeOutputSettings&, int width, int height);

    bool takesSound() const override    { return sampleRate > 0; }
    double writeAudioFrame (const AudioFrame&) override;
    void close() override;

private:
    void write (const media::Pixels&) override;

    media::MovieWriter movie;
    const int sampleRate;        // 0: no sound track
};
