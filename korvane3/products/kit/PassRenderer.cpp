#include <korvane3/products/kit/PassRenderer.h>
#include <korvane3/batch/SoundCopies.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <motionstage/render/MovieRenderers.h>
#include <motionstage/scene/Project.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

static constexpr auto unexpectedError = "Rendering failed due to an unexpected error.";

PassRenderer::PassRenderer() = default;
PassRenderer::~PassRenderer()    { end(); }

bool PassRenderer::renderItem (KvBatchItemDS& item)
{
    end();

    if (! load (item))
    {
        finish (false, unexpectedError);
        return false;
    }

    startPass();
    return true;
}

//---- Media

Source& PassRenderer::addSource (const Layer& layer, SOURCE_TYPE type)
{
    auto& project = Project::GetInstance();
    const auto* preview = project.GetSourceWithId (layer.GetSourceId());
    auto source = preview != nullptr ? std::make_unique<Source> (*preview) : std::make_unique<Source> (type);
    source->type = type;
    return *sources.emplace_back (project.AddSource (std::move (source)));
}

bool PassRenderer::bindMovie (Layer& layer, const KvVideoProductData& clip, const KvVideoItemSettings& settings, const String& name, const String& folder)
{
    auto& source = addSource (layer, SOURCE_TYPE::movie);

    if (! findMedia (source, clip, rootPath, folder, name))
        return false;

    source.width = clip.width;
    source.height = clip.height;
    source.nativeFps = source.fps = (float) clip.originalFps;
    source.duration = clip.frames;
    source.fielding = NoField;
    source.aspectRatio = getPixelAspect (clip);

    layer.SetSourceId (source.id);
    layer.startTime = 0;
    layer.inPoint = (int) settings.inPoint;
    layer.outPoint = (int) settings.outPoint;
    layer.stretch = settings.stretch;
    layer.crossDissolve = settings.hasCrossDissolve;
    layer.crossDissolveFrames = settings.crossDissolveNumFrames;
    layer.frameBlending = settings.hasFrameBlending;
    return true;
}

bool PassRenderer::bindSound (Layer& layer, const KvProductData& clip)
{
    const auto* sound = clip.getSound (0);
    layer.visible = layer.visible && sound != nullptr;

    if (! layer.visible)
        return true;

    auto& source = addSource (layer, SOURCE_TYPE::sound);
    layer.SetSourceId (source.id);
    layer.loopableMovie = false;

    if (! sound->isFromContainer())
    {
        source.file = SoundCopies::getCopyOf (*sound);
        return source.file.existsAsFile();
    }

    // A package without its sound still has the picture.
    layer.visible = findMedia (source, *sound, rootPath, {}, sound->getItemID() + ".wav");
    return true;
}

bool PassRenderer::bindMedia (const KvVideoProductData& clip, const KvVideoItemSettings& settings, Composition& copy)
{
    auto* layer = copy.GetLayerAt (0);
    auto* sound = copy.GetAudioLayerAt (0);
    return layer != nullptr && bindMovie (*layer, clip, settings, clip.getItemID() + ".mov", clip.parentId) && (sound == nullptr || bindSound (*sound, clip));
}

// With fields, everything that counts frames counts twice as many.
static void countFields (Composition& composition)
{
    for (auto* layers : { &composition.GetAllLayers(), &composition.GetAllAudioLayers() })
        for (auto* layer : *layers)
        {
            layer->startTime *= 2;
            layer->inPoint *= 2;
            layer->outPoint = 2 * layer->outPoint + 1;
            layer->crossDissolveFrames *= 2;
        }
}

//---- Passes

std::vector<PassRenderer::Pass> PassRenderer::makePasses (const KvVideoProductData& clip, const KvVideoItemSettings& settings, KvVideoOutputSettings& output)
{
    const bool isSequence = output.engineSettings->_outputFormat == OutputFormatImageSequence;
    const auto path = File (output.saveLocation).getChildFile (output.saveName).getFullPathName();
    auto alphaPath = path + "_alpha";

    if (isSequence)
    {
        outputPath = getUniqueOutputFolderName (path);
        alphaPath = File (outputPath).getChildFile (output.saveName + "_alpha").getFullPathName();
    }
    else
    {
        alphaPath = getUniqueOutputFilename (alphaPath, ".mov");
        outputPath = getUniqueOutputFilename (path, ".mov");
    }

    output.saveName = isSequence ? File (outputPath).getFileName() : File (outputPath).getFileNameWithoutExtension();

    std::vector<Pass> result;
    auto picture = output.engineSettings->CreateCopy();
    picture->_outputFileName = outputPath;
    picture->_renderAlphaSeparately = settings.renderAlphaSeparately;
    picture->_renderOnlyAlpha = false;
    result.push_back ({ clip.getItemID(), std::move (picture), {} });

    if (settings.renderAlphaSeparately)
    {
        auto alpha = output.engineSettings->CreateCopy();
        alpha->_outputFileName = alphaPath;
        alpha->_renderOnlyAlpha = true;
        alpha->_bShouldCreateDirectoryAndExport = false;    // a sequence lies beside the picture's
        result.push_back ({ clip.getItemID() + "_alpha", std::move (alpha), [] (Composition& c) { c.DeleteAllAudioLayers(); } });
    }

    return result;
}

bool PassRenderer::load (KvBatchItemDS& item)
{
    const auto* clip = dynamic_cast<const KvVideoProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());
    auto* output = dynamic_cast<KvVideoOutputSettings*> (item.outputSettings.get());

    if (clip == nullptr || settings == nullptr || settings->composition == nullptr || output == nullptr)
    {
        juce::Logger::writeToLog ("An item can't be rendered: its record or its settings are of another line");
        return false;
    }

    composition = settings->composition->CreateCopy();

    if (! bindMedia (*clip, *settings, *composition))
        return false;

    Utilities::applyMask (*composition, *clip);
    passes = makePasses (*clip, *settings, *output);

    auto fields = output->engineSettings->_fieldOption;
    SetFieldOption (clip->originalFps, settings->stretch, fields);

    for (auto& pass : passes)
    {
        pass.settings->_fieldOption = fields;
        pass.settings->_fps = (float) composition->fps;
        pass.settings->_sampleRate = settings->audioSampleRate;
        pass.settings->_bitsPerSample = settings->audioBitsPerChannel;
        pass.settings->_numberOfChannels = settings->audioNumChannels;
        pass.settings->_bufferSize = 10;
    }

    auto [start, stop] = getFrames (*settings);

    if (fields != NoField)
    {
        countFields (*composition);
        start *= 2;
        stop *= 2;
    }

    const auto& name = clip->getItemID();
    renderer = makeRenderer();
    bool isLoaded = renderer->LoadComposition (composition.get());

    if (! isLoaded && dynamic_cast<HWOutputRenderer*> (renderer.get()) != nullptr)
    {
        juce::Logger::writeToLog ("Hardware renderer failed to load composition for " + name);
        renderer = std::make_unique<SWOutputRenderer>();
        juce::Logger::writeToLog ("Software renderer created after hardware renderer failed for " + name);
        isLoaded = renderer->LoadComposition (composition.get());
    }

    if (! isLoaded)
        juce::Logger::writeToLog ("Software renderer failed to load composition for " + name);

    renderer->addChangeListener (this);
    return isLoaded && renderer->SetRenderingRange (start, stop);
}

std::pair<int, int> PassRenderer::getFrames (const KvVideoItemSettings& settings) const    { return { (int) settings.inPoint, (int) settings.outPoint + 1 }; }

std::unique_ptr<OutputRenderer> PassRenderer::makeRenderer() const
{
    auto made = MovieRenderer::create ((MovieRenderer::Mode) KvUserPreferences::getInstance()->general().renderMode);
    juce::Logger::writeToLog (made->getName() + " Renderer created");
    return made;
}

String PassRenderer::getReasonOf (RenderStatusCode failure) const
{
    return failure == RenderNoDiscSpace ? "Rendering failed due to low disk space." : unexpectedError;
}

void PassRenderer::startPass()
{
    auto& pass = passes[passesDone];

    if (pass.prepare != nullptr)
        pass.prepare (*composition);

    if (passesDone > 0 && progressWindow != nullptr)
        progressWindow->setLeftMessage ("Rendering " + pass.label, 1);

    if (const File output (pass.settings->_outputFileName); ! output.exists())
        newOutputs.push_back (output);

    renderer->StartRendering (*pass.settings);
}

void PassRenderer::changeListenerCallback (const RenderStatus& status)
{
    if (status.code == RenderFrameWritten)
        reportProgress (((double) passesDone + status.progress) / (double) passes.size());
    else if (status.code < 0)
        finish (false, getReasonOf (status.code));
    else if (status.code == RenderCompleted && passes[passesDone].complete != nullptr && ! passes[passesDone].complete())
        finish (false, unexpectedError);
    else if (status.code == RenderCompleted && ++passesDone < passes.size())
        startPass();
    else if (status.code == RenderCompleted)
        finish (true);
}

//---- The end

void PassRenderer::finish (bool success, const String& reason)
{
    end (! success);
    juce::Logger::writeToLog (success ? outputPath + " is rendered" : reason);

    if (auto* window = std::exchange (progressWindow, nullptr))
        window->continueRenderingProcess (success, reason);
}

void PassRenderer::end (bool discardsOutput)
{
    if (renderer != nullptr)
        renderer->removeChangeListener (this);

    renderer.reset();
    composition.reset();

    for (const auto& output : std::exchange (newOutputs, {}))
        if (discardsOutput)    // half a movie would pass for a whole one
            output.deleteRecursively();

    passes.clear();
    passesDone = 0;

    for (auto* source : std::exchange (sources, {}))
        Project::GetInstance().DeleteSource (source);
}
