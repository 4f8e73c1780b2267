#include <korvane3/products/kit/StillRenderer.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <motionstage/render/AggGraphicsRenderer.h>

using juce::File;

bool StillRenderer::bindStill (Layer& layer, const KvVideoProductData& picture, const juce::String& name)
{
    auto& source = addSource (layer, SOURCE_TYPE::image);

    if (! findMedia (source, picture, rootPath, picture.parentId, name))
        return false;

    source.actualWidth = source.actualHeight = -1;    // of the file, not of its preview
    source.width = picture.width;
    source.height = picture.height;
    source.duration = 1;
    source.fielding = NoField;
    layer.SetSourceId (source.id);
    layer.startTime = layer.inPoint = layer.outPoint = 0;
    return true;
}

std::unique_ptr<OutputRenderer> StillRenderer::makeRenderer() const    { return std::make_unique<AggGraphicsRenderer>(); }

juce::String StillRenderer::getReasonOf (RenderStatusCode failure) const
{
    return failure == RenderSourceFailed ? "Rendering failed since it cann't load the source file." : PassRenderer::getReasonOf (failure);
}

std::vector<PassRenderer::Pass> StillRenderer::makePasses (const KvVideoProductData& picture, const KvVideoItemSettings&, KvVideoOutputSettings& output)
{
    outputPath = {};
    std::vector<Pass> passes;
    passes.push_back (makePass (picture.getItemID(), output, output.saveName));
    return passes;
}

// The exporter numbers its files, as those of a sequence, and puts them into a folder.
PassRenderer::Pass StillRenderer::makePass (const juce::String& label, const KvVideoOutputSettings& output, const juce::String& name)
{
    const File location (output.saveLocation);
    const auto folder = location.getNonexistentChildFile ("." + name, {});
    auto settings = output.engineSettings->CreateCopy();
    settings->_outputFileName = folder.getFullPathName();
    settings->_bShouldCreateDirectoryAndExport = true;
    settings->_renderAlphaSeparately = settings->_renderOnlyAlpha = false;

    return { label, std::move (settings), {}, [=]
    {
        const auto written = folder.findChildFiles (File::findFiles, false);

        if (written.size() != 1)
            return false;

        const auto target = getUniqueOutputFilename (location.getChildFile (name).getFullPathName(), written[0].getFileExtension());
        outputPath = outputPath.isEmpty() ? target : outputPath;
        return written[0].moveFileTo (File (target)) && folder.deleteFile();
    } };
}
