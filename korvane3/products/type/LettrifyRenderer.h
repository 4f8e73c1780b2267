// Renders a text as a picture, or as a document with layers.
#pragma once

#include <korvane3/batch/KvItemRenderer.h>
#include <motionstage/text/output/CgTextRenderer.h>

class LettrifyRenderer : public KvItemRenderer, juce::Timer
{
public:
    bool renderItem (KvBatchItemDS&) override;
    void CancelledRendering() override                 { renderer.StopRendering(); }
    juce::String GetOutputFilePath() override          { return outputPath; }

private:
    void timerCallback() override;

    CgTextRenderer renderer;
    std::atomic<double> progress { 0 };
    juce::String outputPath;
};
