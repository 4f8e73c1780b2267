#include <korvane3/products/type/LettrifyRenderer.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/products/type/LettrifyItemOutputSettings.h>
#include <korvane3/products/type/LettrifySettings.h>
#include <mediagate/OutputSettings.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>

using juce::File;
using juce::String;

static String suffixOf (outputFormat format)
{
    switch (format)
    {
        case kFormatJpeg:               return ".jpg";
        case kFormatTarga:              return ".tga";
        case kFormatTiff:               return ".tif";
        case kFormatBmp:                return ".bmp";
        case kFormatPhotoshop:
        case kFormatLayeredDocument:    return ".psd";
        default:                        return ".png";
    }
}

bool LettrifyRenderer::renderItem (KvBatchItemDS& item)
{
    auto* text = dynamic_cast<LettrifySettings*> (item.itemSettings.get());
    auto* output = dynamic_cast<LettrifyItemOutputSettings*> (item.outputSettings.get());

    if (text == nullptr || output == nullptr)
    {
        juce::Logger::writeToLog ("Dynamic cast to one of LettrifySettings or LettrifyItemOutputSettings failed");
        return false;
    }

    const auto suffix = suffixOf (output->outputFormat);
    outputPath = getUniqueOutputFilename (File (output->saveLocation).getChildFile (output->saveName).getFullPathName(), suffix);
    const File file (outputPath);

    auto& editor = text->editor;
    const auto [amount, radius, threshold] = LettrifyItemOutputSettings::GetSharpenValues (output->imageQuality);
    editor.sharpenOutput = output->imageQuality != ImageQuality::smooth;
    editor.sharpenSettings = { (double) radius, threshold, juce::roundToInt (amount * 100) };

    LYGlyphCache::GetInstance().ShouldHaltRendering (false);
    renderer.SetTextEditor (&editor);
    renderer.layerPreviewPath = text->getLetterPictures().getFullPathName();
    renderer.splitMode = (CgTextRenderer::SplitMode) output->psdRenderingType;
    renderer.perLayer = output->preserveSubLayers;
    renderer.visibleLayersOnly = output->renderVisibleLayersOnly;
    renderer.groupLayers = output->categorizeGroups;

    progress = 0;
    startTimer (50);
    bool isDone;

    if (output->outputFormat == kFormatLayeredDocument)
    {
        isDone = renderer.RenderAsLayeredPSD (file, text->resolution, progress);
    }
    else
    {
        const auto settings = output->engineSettings->CreateCopy();
        settings->_outputFileName = file.withFileExtension ({}).getFullPathName();

        if (auto* still = dynamic_cast<ImageSequenceOutputSettings*> (settings.get()))
            still->_dpi = text->resolution;

        isDone = renderer.StartRendering (*settings, progress);
    }

    stopTimer();
    renderer.SetTextEditor (nullptr);

    if (isDone)
    {
        reportProgress (1);
        output->saveName = file.getFileNameWithoutExtension();
    }

    return isDone;
}

void LettrifyRenderer::timerCallback()
{
    reportProgress (progress);

    if (thread != nullptr && thread->threadShouldExit())
        renderer.StopRendering();
}
