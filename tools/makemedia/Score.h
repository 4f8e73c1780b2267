// A short piece of music, written as notes and played by a few computed instruments:
//
//   <score tempo="72" seconds="12">
//     <harp notes="C4 E4 G4 C5:2 -"/>
//     <pad notes="C3+G3+E4:4" volume="0.5"/>
//   </score>
//
// A note may last several beats (C5:2) and sound with others (C3+G3); "-" is a pause. With countin="4" a song of several tracks gets
// a metronome, which begins that many beats before the music.
#pragma once

#include <toolkit/toolkit.h>

class Score
{
public:
    static constexpr int sampleRate = 44100;

    explicit Score (const juce::XmlElement& description);

    // Two channels. The last eighth fades out.
    juce::AudioBuffer<float> play() const;

    // Each part alone, as loud as in the whole, under its "title". A metronome is the last one.
    struct Track
    {
        juce::String name;
        juce::AudioBuffer<float> sound;
    };

    std::vector<Track> playTracks() const;
    int getCountIn() const;                        // in samples

private:
    juce::AudioBuffer<float> play (const std::vector<const juce::XmlElement*>& parts) const;
    double getBeat() const                         { return 60.0 * sampleRate / description.getDoubleAttribute ("tempo", 80); }
    const juce::XmlElement description;
};
