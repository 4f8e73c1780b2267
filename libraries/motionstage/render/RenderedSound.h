// The sound of a render, block by block beside the frames: in the movie, or in a file of its own.
#pragma once

#include <mediagate/OutputChannel.h>
#include <motionstage/sound/OutputAudioMixer.h>
#include <platform/media/Movie.h>

class Composition;

class RenderedSound
{
public:
    // Says in the settings whether and where there is sound, and takes back what movies can't hold.
    static void prepare (const Composition&, OutputSettings&);

    // Where sound gets its own file: beside the output, with this ending, under a name that isn't taken.
    static const char* getEnding (const OutputSettings&);
    static juce::File getFreeFile (const OutputSettings&);

    // Throws media::Error, like the other operations, when a file of its own can't be written.
    RenderedSound (const Composition&, const OutputSettings&, int firstFrame, bool countsFields);

    void writeFrame (int frame, OutputChannel& movie);
    void close();

private:
    const int firstFrame, step;                         // of two fields only the first brings sound
    std::unique_ptr<OutputAudioMixer> mixer;            // none: no sound
    std::unique_ptr<media::SoundWriter> file;           // none: in the movie
};
