// Renders a text as a picture, or as a document with layers.
#pragma once

#include <korvane3/batch/GrowingOutput.h>
#include <korvane3/batch/KvItemRenderer.h>
#include <korvane3/data/records/KvOutputSettings.h>
#include <motionstage/text/output/CgTextRenderer.h>

class LettrifyProductData;
class LettrifySettings;

class LettrifyRenderer : public KvItemRenderer, juce::Timer
{
public:
    bool renderItem (KvBatchItemDS&) override;
    void CancelledRendering() override                 { renderer.StopRendering(); }
    juce::String GetOutputFilePath() override          { return outputPath; }

    static juce::String suffixOf (outputFormat);       // ".png"

    // With textures at their full size, and patterns that are scaled smoothly. Of a text that is a copy for the output: its blends change.
    static std::unique_ptr<Composition> lookForOutput (const LettrifySettings&);
    static CgTextEditor editorForOutput (const LettrifySettings&);    // the same for the effects on the whole text

    // The container of the glyph pictures that output of this size is made of; none for installed fonts.
    static juce::File findPictures (const LettrifySettings&, const LettrifyProductData&, const juce::String& root);

    // By which the picture editor puts the layers between two markers into a group.
    static bool WriteScriptFile (const juce::File& script, const juce::File& document);

private:
    void choosePictures (CgTextEditor&, const LettrifySettings&, const LettrifyProductData&);
    void timerCallback() override;
    bool render (KvBatchItemDS&);
    bool fail (const juce::String& reason);

    CgTextRenderer renderer;
    std::atomic<double> progress { 0 };
    juce::String outputPath;
    GrowingOutput growing;
};
