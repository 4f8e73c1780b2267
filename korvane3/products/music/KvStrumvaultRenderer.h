// Converts a music track to the file that the user wants: from the sound file on its disc or, for volumes that came as such, from an
// audio CD. Runs on the render queue's thread.
#pragma once

#include <korvane3/batch/KvItemRenderer.h>

class KvAudioItemSettings;
class KvProductData;
class KvStrumvaultProductData;

class KvStrumvaultRenderer : public KvItemRenderer
{
public:
    bool renderItem (KvBatchItemDS&) override;
    juce::String GetOutputFilePath() override    { return outputPath; }

    static bool isOnAudioCd (const KvProductData&);

private:
    bool convert (const juce::File& source, const KvAudioItemSettings&, bool aiff);
    bool convertFromCd (const KvStrumvaultProductData&, const KvAudioItemSettings&, bool aiff);
    bool fail (const juce::String& reason);

    juce::String outputPath;
};
