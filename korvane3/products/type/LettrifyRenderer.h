// Renders a text as a picture, or as a document with layers.
#pragma once

#include <korvane3/batch/KvItemRenderer.h>
#include <motionstage/text/output/CgTextRenderer.h>

class LettrifyProductData;
class LettrifySettings;

class LettrifyRenderer : public KvItemRenderer, juce::Timer
{
public:
    bool renderItem (KvBatchItemDS&) override;
    void CancelledRendering() override                 { renderer.StopRendering(); }
    juce::String GetOutputFilePath() override          { return outputPath; }

    // By which the picture editor puts the layers between two markers into a group.
    static bool WriteScriptFile (const juce::File& script, const juce::File& document);

private:
    void choosePictures (CgTextEditor&, const LettrifySettings&, const LettrifyProductData&);
    void timerCallback() override;

    CgTextRenderer renderer;
    std::atomic<double> progress { 0 };
    juce::String outputPath;
};
