// Reads the sound of a file or of a container entry, one video frame's worth at a time, in the format that the output wants.
#pragma once

#include <mediagate/AudioFrame.h>
#include <qffcodec/QFFDescriptor.h>

namespace media { class SoundReader; }

class QT7SoundImporter
{
public:
    QT7SoundImporter();
    ~QT7SoundImporter();

    // False when there is no sound to read.
    bool OpenSoundFile (const juce::String& path);
    bool OpenSoundFile (const QFFDescriptor&);
    void CloseSoundFile();                          // Nothing in the program calls this.

    double GetMovieLength() const;                  // seconds; 0 while no sound is open

    // Why it couldn't be opened, or read to its end; empty: it could.
    const juce::String& GetProblem() const          { return problem; }

    // Of the sound itself; 0 while none is open. Nothing in the program calls these.
    int GetOriginalSampleRate() const;
    int GetOriginalNumberOfChannels() const;
    int GetOriginalBitsPerSample() const;

    // The format of what GetNextSample delivers.
    void SetResamplingParmas (int sampleRate, int bitsPerSample, int numChannels, bool isSigned, bool isBigEndian);

    void SeekToFrame (long frame, float framesPerSecond);

    // Fills the frame. False, with silence, once the sound has ended. Nothing in the program calls this.
    bool GetNextSample (AudioFrame&);

    // The same with what is left of the sound, then silence: how many samples came.
    int GetSamples (AudioFrame&);

private:
    std::unique_ptr<media::SoundReader> sound;
    juce::String problem;
};
