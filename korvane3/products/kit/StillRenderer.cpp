/*
 * Exports a picture item as one pass of the engine and moves the single file it writes to the save
 * location. makePasses keeps the item's scaling for makeRenderer and starts the list of endings
 * that makePass adds to, so it has to run before both. The function stored in each pass finishes
 * the work: it finds the written file in a temporary folder, settles a free name and removes the
 * folder. bindStill is the other half and gives a layer its picture.
 */
#include <korvane3/products/kit/StillRenderer.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <kit/files/FreeFileNames.h>
#include <motionstage/render/AggGraphicsRenderer.h>

using juce::File;

bool StillRenderer::bindStill (Layer& layer, const KvVideoProductData& picture, const juce::String& name)
{
    return findMedia (bindStill (layer, picture), picture, rootPath, picture.parentId, name);
}

Source& StillRenderer::bindStill (Layer& layer, const KvVideoProductData& picture)
{
    auto& source = addSource (layer, SOURCE_TYPE::image);
    source.actualWidth = source.actualHeight = -1;    // of the file, not of its preview
    // Size comes from the product data, so a layer can be laid out before the file itself has been
    // read.
    source.width = picture.width;
    source.height = picture.height;
    source.duration = 1;
    source.fielding = NoField;
    source.aspectRatio = 1;
    layer.SetSourceId (source.id);
    layer.startTime = layer.inPoint = layer.outPoint = 0;
    return source;
}

std::unique_ptr<OutputRenderer> StillRenderer::makeRenderer() const
{
    auto renderer = std::make_unique<AggGraphicsRenderer>();

    // Without StillOutputValues the renderer keeps its own scaling. A sharpening of 0 turns the
    // mask off.
    if (scaling)
    {
        renderer->SetScalingType (scaling->scalingQuality);
        renderer->ApplySharpenMask (scaling->getSharpening() > 0);
        renderer->SetSharpenEffectValue (StillOutputValues::sharpenRadius, StillOutputValues::sharpenThreshold, scaling->getSharpening());
    }

    return renderer;
}

juce::String StillRenderer::getReasonOf (RenderStatusCode failure) const
{
    return failure == RenderSourceFailed ? "Rendering failed since it cann't load the source file." : PassRenderer::getReasonOf (failure);
}

std::vector<PassRenderer::Pass> StillRenderer::makePasses (const KvVideoProductData& picture, const KvVideoItemSettings& settings,
                                                           KvVideoOutputSettings& output)
{
    const auto* values = dynamic_cast<const StillOutputValues*> (&output);
    const auto* canvas = dynamic_cast<const StillCanvasValues*> (&settings);
    auto* sequence = dynamic_cast<ImageSequenceOutputSettings*> (output.engineSettings.get());
    // A copy, set anew for each item: one whose output has no such values drops those of the item
    // before.
    scaling = values != nullptr ? std::optional (*values) : std::nullopt;

    // Has to come before makePass, which copies the engine settings. A resolution of 0 or less
    // leaves their dpi alone.
    if (canvas != nullptr && canvas->resolution > 0 && sequence != nullptr)
        sequence->_dpi = canvas->resolution;

    outputPath = {};
    // A new list, not a cleared one, as passes made earlier may still hold the old list.
    endings = std::make_shared<juce::StringArray>();
    std::vector<Pass> passes;
    passes.push_back (makePass (picture.getItemID(), output, {}));
    return passes;
}

// The exporter numbers its files, as those of a sequence, and puts them into a folder.
PassRenderer::Pass StillRenderer::makePass (const juce::String& label, const KvVideoOutputSettings& output, const juce::String& ending)
{
    const File location (output.saveLocation);
    // Each ending gets a folder of its own: the name Sky with the ending _a gives .Sky_a.
    const auto folder = location.getChildFile ("." + output.saveName + ending);
    auto settings = output.engineSettings->CreateCopy();
    settings->_outputFileName = folder.getFullPathName();
    settings->_bShouldCreateDirectoryAndExport = true;
    settings->_renderAlphaSeparately = settings->_renderOnlyAlpha = false;
    endings->add (ending);

    // The list of endings is shared, so the first pass also sees those that are added after it.
    return { label, std::move (settings), {}, [=, name = output.saveName, all = endings] (GrowingOutput& growing, juce::String& path)
    {
        const auto written = growing.startOf (folder).findChildFiles (File::findFiles, false);

        // None or several files count as a failure, and the folder stays.
        if (written.size() != 1)
            return false;

        const auto extension = written[0].getFileExtension();

        // An empty path means that no name is settled yet. The one found here is free with each
        // ending, and a later pass that gets this path takes it over.
        if (path.isEmpty())
        {
            juce::StringArray together;

            for (const auto& each : *all)
                together.add (each + extension);

            path = Utilities::getFreeNameFor (together, location.getChildFile (name).getFullPathName()) + extension;
        }

        const auto target = location.getChildFile (File (path).getFileNameWithoutExtension() + ending + extension);
        // The move comes first: a folder that still holds a file can't be relied on to be deleted.
        return written[0].moveFileTo (growing.startOf (target)) && growing.startOf (folder).deleteFile();
    } };
}
