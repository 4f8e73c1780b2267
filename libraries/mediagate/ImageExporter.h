// Writes each frame as a still picture whose name ends with its number.
#pragma once

#include <mediagate/Exporter.h>

class ImageExporter : public Exporter
{
public:
    explicit ImageExporter (const ImageSequenceOutputSettings&);

    // After this time the user sees the pictures, and they stay when he cancels the render.
    static juce::uint32 hiddenForMs;

    juce::File fileOf (int frame) const;
    static juce::String suffixOf (ImageSequenceType);
    void close() override;      // fails when one has gone meanwhile

private:
    void write (const media::Pixels&) override;
    void comeInSight();

    const ImageSequenceType type;
    const media::StillOptions options;
    const int dpi, digits;
    const juce::MemoryBlock colourProfile;
    juce::File start;           // the files' common path, up to the number
    const int first;
    int next = first;
    bool isInSight = false;
    juce::uint32 begun = juce::Time::getMillisecondCounter();
};
