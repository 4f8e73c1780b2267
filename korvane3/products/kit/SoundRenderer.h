// What the renderers of the lines that sell sound share: the file's name, its conversion, and what the user is told when that fails.
// Runs on the render queue's thread.
#pragma once

#include <korvane3/batch/GrowingOutput.h>
#include <korvane3/batch/KvItemRenderer.h>
#include <platform/media/Movie.h>

class KvAudioItemSettings;
class KvOutputSettings;

class SoundRenderer : public KvItemRenderer
{
public:
    bool renderItem (KvBatchItemDS&) override;
    juce::String GetOutputFilePath() override    { return outputPath; }

    static inline double longestSound = 6 * 60 * 60;    // in seconds. Tests have less

protected:
    // Finds the item's source and converts it. False: cancelled, or failed with a reason. What `media` throws is told to the user.
    virtual bool renderSound (KvBatchItemDS&, const KvAudioItemSettings&) = 0;

    // To a free name in the item's folder. `sourceRate` counts, whatever the header of the file says; 0: the header's.
    bool convert (const juce::File& source, const KvBatchItemDS&, const KvAudioItemSettings&, int sourceRate = 0);

    // Nothing is left of a cancelled file.
    bool convert (media::SoundReader&, const juce::File& target, const KvAudioItemSettings&, int sourceRate = 0,
                  juce::Range<double> progress = { 0, 1 });

    // Below the folder of the sources, whatever the case of its letters. One that isn't there is named by what can't be opened.
    juce::File findSource (const juce::String& path) const;

    // Takes the source out of a downloaded package. Fails for other items.
    bool unpackSource (const juce::String& name, const juce::File& target, bool ofAnyType = false);
    static juce::String getExtension (const KvOutputSettings&);
    bool fail (const juce::String& reason);

    juce::String outputPath;
    GrowingOutput growing;                  // has the files until the item is done
    std::optional<juce::String> credits;    // for the header of the WAV files that are written

private:
    double secondsWritten = 0;              // in all files of the item
};

inline constexpr auto renderingFailed = "Rendering failed due to an unexpected error.";
inline constexpr auto cannotWrite = "Not enough disc space or You do not have permission to write.";
