/*
 * Renders one item as a series of passes: the picture, then its alpha, then its matte, as far as
 * they are asked for. load binds the media to a copy of the item's composition, makes the passes
 * and loads the renderer; prepareItem may do this ahead, otherwise renderItem does it. From then
 * on changeListenerCallback drives the work and leads to passIsDone or passFailed, while the
 * written files are dealt with in a thread that a timer watches. Success, failure and cancelling
 * all lead through end, which empties the shared state for the next item.
 */
#include <korvane3/products/kit/PassRenderer.h>
#include <korvane3/batch/RendersLeftBehind.h>
#include <korvane3/batch/SoundCopies.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/MediaFaults.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/kit/SoundForm.h>
#include <kit/files/FreeFileNames.h>
#include <motionstage/render/MovieRenderers.h>
#include <motionstage/render/RenderedSound.h>
#include <motionstage/scene/Project.h>
#include <platform/desktop/Answers.h>
#include <platform/media/InTime.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

// explain compares a failure with this very text to see whether it says anything, so a general
// failure has to be given as this constant.
static constexpr auto unexpectedError = "Rendering failed due to an unexpected error.";

static void log (const String& line)    { juce::Logger::writeToLog (line); }

// A reason that is known takes the place of an unexpected error, and follows anything else.
static String explain (const String& failure, const String& reason)
{
    // The unexpected error with the reason "X is missing." gives "Rendering failed. X is missing."
    // From any other failure the full stop is cut off and put back with a space, so that there is
    // exactly one between the two sentences.
    return reason.isEmpty()
               ? failure : (failure == unexpectedError ? String ("Rendering failed") : failure.trimCharactersAtEnd (".")) + ". " + reason;
}

namespace
{
    struct Repeated : juce::Timer
    {
        explicit Repeated (std::function<void()> whatToDo) : act (std::move (whatToDo)) {}
        void timerCallback() override    { act(); }

        const std::function<void()> act;
    };

    // It may outlast the renderer, so it has all that it uses.
    struct Ending : juce::Thread
    {
        // The thread starts in the body, when all members have their values. It works on its own
        // members for the output and the path, so the renderer can give up its own meanwhile.
        Ending (std::function<bool (GrowingOutput&, String&)> whatToDo, const GrowingOutput& output, const String& outputPath)
            : Thread ("End of a render"), act (std::move (whatToDo)), growing (output), path (outputPath)
        {
            startThread();
        }

        // A negative time means waiting without limit: whoever destroys this stands still until
        // the step has returned.
        ~Ending() override     { stopThread (-1); }
        void run() override    { isDone = act (growing, path); }

        const std::function<bool (GrowingOutput&, String&)> act;
        GrowingOutput growing;
        String path;
        bool isDone = false;
    };
}

// watchDrive starts the timer anew at each status, so showWhatItWaitsFor runs only after two
// seconds without one, and then every two seconds until the next.
static constexpr int longSilenceMs = 2000;

PassRenderer::PassRenderer() : silence (std::make_unique<Repeated> ([this] { showWhatItWaitsFor(); })) {}
PassRenderer::~PassRenderer()    { end(); }

void PassRenderer::prepareItem (KvBatchItemDS& item)
{
    if (! isDrawn (item))
        return;

    // While this is set, CancelledRendering leaves everything alone; otherwise it would take the
    // work away while it is being loaded. An item that was turned away above is loaded by
    // renderItem instead.
    isPreparing = true;
    takeWork();    // of an item that was cancelled while it was prepared
    loadForRender (item);
    isPreparing = false;
}

void PassRenderer::loadForRender (KvBatchItemDS& item)
{
    notice = {};
    const media::Patience patience (media::Patience::endless);

    const auto type = item.productData != nullptr ? item.productData->productType : kNoProductType;
    const auto& line = ProductLine::of (type);
    logWord = line.logWord != nullptr ? line.logWord : ProductNames::getProductNameOnProductType (type);
    logWordOfFailures = line.logWordOfFailures != nullptr ? line.logWordOfFailures : logWord;

    try
    {
        // isLoaded has three states: empty before an attempt, then true or false for its outcome.
        // An exception counts as a refusal, with its text as the reason.
        isLoaded = load (item);
    }
    catch (const std::exception& error)
    {
        isLoaded = refuse (String::fromUTF8 (error.what()));
    }
}

bool PassRenderer::renderItem (KvBatchItemDS& item)
{
    if (! isLoaded)    // there is no queue
    {
        end();
        loadForRender (item);
    }

    // Taking the outcome out leaves isLoaded empty, so that a later item can't start on the
    // strength of this one.
    if (! *std::exchange (isLoaded, {}))
    {
        log ("loadEngineData failed for " + logWord);
        // A refusal comes first, then what the sources show, then the notice of a matte that was
        // left out. All of it has to be read before finish, which empties refusal and sources on
        // its way through end.
        const auto problem = refusal.isNotEmpty() ? refusal : MediaFaults::findProblem (sources);
        finish (false, explain (getReasonOfFailedLoad(), problem.isEmpty() ? std::exchange (notice, {}) : problem));
        return false;
    }

    log ("loadEngineData returned success for " + logWord);

    if (progressWindow != nullptr)
        progressWindow->restoreWindow();

    renderer->addChangeListener (this);
    startPass();
    return true;
}

//---- Media

Source& PassRenderer::addSource (const Layer& layer, SOURCE_TYPE type)
{
    // The layer's source is copied and not changed, so what the preview shows stays as it is. The
    // project takes the new source; a pointer to it goes into sources, from which the reason of a
    // failure, the fields and the end of the work are served.
    auto& project = Project::GetInstance();
    const auto* preview = project.GetSourceWithId (layer.GetSourceId());
    auto source = preview != nullptr ? std::make_unique<Source> (*preview) : std::make_unique<Source> (type);
    source->type = type;
    source->usesContainerEntry = false;    // that was the preview's, or any that a list names
    return *sources.emplace_back (project.AddSource (std::move (source)));
}

int PassRenderer::bindAhead (int position, const std::function<void (Layer&)>& bind) const
{
    const auto& layer = *composition->GetLayerAt (position);
    // Only the id of the source that bind makes is wanted. The layer in the composition keeps its
    // own source until the pass that needs the other one begins.
    Layer copy (layer);
    copy.SetSourceId (layer.GetSourceId());
    bind (copy);
    return copy.GetSourceId();
}

Source* PassRenderer::bindMovie (Layer& layer, const KvVideoProductData& clip, std::optional<KvVideoProductData::SourceFile> other)
{
    const auto file = other.value_or (clip.getSourceFile());
    auto& source = addSource (layer, SOURCE_TYPE::movie);

    // On failure the layer keeps its old source, but the new one is already in sources, where
    // findProblem can see what is missing.
    if (! findMedia (source, clip, rootPath, file.folder, file.name))
        return nullptr;

    // The source may be a copy of the preview's, so the values that describe its movie are
    // replaced by those of the record, and its matte is dropped.
    source.actualWidth = source.actualHeight = -1;
    source.width = clip.width;
    source.height = clip.height;
    source.nativeFps = source.fps = (float) clip.originalFps;
    source.duration = clip.frames;
    source.fielding = NoField;
    source.aspectRatio = clip.getPixelAspect();
    source.alphaType = Straight;    // only previews are premultiplied
    source.matteSource.reset();
    layer.SetSourceId (source.id);
    return &source;
}

void PassRenderer::takeSpeed (Layer& layer, const KvVideoItemSettings& settings)
{
    layer.stretch = settings.stretch;
    layer.crossDissolve = settings.hasCrossDissolve;
    layer.crossDissolveFrames = settings.crossDissolveNumFrames;
    layer.frameBlending = settings.hasFrameBlending;
}

void PassRenderer::takeWorkArea (Layer& layer, const KvVideoItemSettings& settings)
{
    layer.startTime = 0;
    layer.inPoint = (int) settings.inPoint;
    layer.outPoint = (int) settings.outPoint;
}

bool PassRenderer::bindSound (Layer& layer, const KvProductData& clip, int index)
{
    const auto* sound = clip.getSound (index);
    // A layer without a sound is hidden and counts as bound. With one sound for two layers the
    // second gets null and is hidden, and the render goes on. False is left for a sound that
    // exists but whose file isn't found.
    layer.visible = layer.visible && sound != nullptr;

    if (! layer.visible)
        return true;

    auto& source = addSource (layer, SOURCE_TYPE::sound);
    layer.SetSourceId (source.id);
    layer.loopableMovie = false;

    // A package without its sound still has the picture.
    if (sound->isFromContainer())
    {
        layer.visible = findMedia (source, *sound, rootPath, {}, sound->getItemID() + ".wav");
        return true;
    }

    if (clip.hasSoundsOnOwnDisc())
        return findMedia (source, *sound, rootPath, {}, sound->getSourceOnDisc());

    source.file = SoundCopies::getCopyOf (*sound);

    if (! source.file.existsAsFile())
        log (source.file.getFullPathName() + " file doesn't exist");

    return source.file.existsAsFile();
}

bool PassRenderer::bindSounds (const KvProductData& clip, Composition& copy)
{
    int index = 0;
    const auto& sounds = copy.GetAllAudioLayers();
    // The index goes up with each layer: the first gets sound 0, the next sound 1. The first
    // failure ends the loop and makes load fail.
    return std::all_of (sounds.begin(), sounds.end(), [&] (Layer* sound) { return bindSound (*sound, clip, index++); });
}

bool PassRenderer::bindMedia (const KvVideoProductData& clip, const KvVideoItemSettings& settings, Composition& copy)
{
    auto* layer = copy.GetLayerAt (0);

    if (layer == nullptr || bindMovie (*layer, clip) == nullptr)
        return false;

    takeWorkArea (*layer, settings);
    takeSpeed (*layer, settings);
    return bindSounds (clip, copy);
}

// With fields, everything that counts frames counts twice as many.
static void countFields (Composition& composition)
{
    for (auto* layers : { &composition.GetAllLayers(), &composition.GetAllAudioLayers() })
        for (auto* layer : *layers)
        {
            // Frame n becomes the fields 2n and 2n + 1. An in point of 10 becomes 20, but an out
            // point of 20 becomes 41, because the last frame is shown with both of its fields. A
            // freeze frame of 0 or less stays as it is.
            layer->startTime *= 2;
            layer->inPoint *= 2;
            layer->outPoint = 2 * layer->outPoint + 1;
            layer->crossDissolveFrames *= 2;
            layer->freezeFrame = layer->freezeFrame > 0 ? 2 * layer->freezeFrame : layer->freezeFrame;
        }
}

// Each field of an interlaced clip is shown at its time, whatever the order of the output and wherever the clip stands.
void PassRenderer::separateFields()
{
    for (auto* source : sources)
        for (auto* clip = source; clip != nullptr; clip = clip->matteSource.get())
            if (clip->type == SOURCE_TYPE::movie)
                clip->fielding = findFields (*clip);
}

// Each pass asks again, and then the window waits.
FieldOptions PassRenderer::findFields (const SourceSettings& clip)
{
    // Entries of one package share its path, so the place where they begin is added to tell them
    // apart; a plain file gets 0.
    const auto name = clip.file.getFullPathName() + "/" + String (clip.usesContainerEntry ? clip.containerEntry.begin : 0);
    const auto known = knownFields.find (name);
    return known != knownFields.end() ? known->second : knownFields[name] = MediaFaults::findFields (clip);
}

// What begins with an empty picture is none.
bool PassRenderer::isLoop (const KvVideoProductData& clip) const    { return ! ProductLine::of (clip.productType).preview.startsEmpty; }

//---- Passes

static bool isSequence (const KvVideoOutputSettings& output)
{
    return output.engineSettings->_outputFormat == OutputFormatImageSequence;
}

String PassRenderer::getFreePath (const KvVideoOutputSettings& output, const String& name) const
{
    const auto path = File (output.saveLocation).getChildFile (name).getFullPathName();
    return isSequence (output) ? getUniqueOutputFolderName (path) : getUniqueOutputFilename (path, ".mov");
}

// What lies beside the picture has its number, or would be taken for that of an earlier one.
String PassRenderer::getCommonName (const KvVideoProductData& clip, const KvVideoItemSettings& settings,
                                    const KvVideoOutputSettings& output) const
{
    const String movie (isSequence (output) ? "" : ".mov");    // or a folder, which has the pictures of the alpha, too
    // A film "clip" with a separate alpha needs "clip.mov" and "clip_alpha.mov", so one name is
    // sought for all endings together. A sequence asks for its folder alone, with an empty ending.
    juce::StringArray endings (movie);

    if (settings.renderAlphaSeparately && ! isSequence (output))
        endings.add ("_alpha" + movie);

    if (settings.renderTrackMatte && clip.getTrackMatte())
        endings.add ("_matte" + movie);

    // Works on a copy, so that a question about names leaves the settings of the output as they
    // are.
    const auto engine = output.engineSettings->CreateCopy();
    RenderedSound::prepare (*composition, *engine);

    if (engine->_separateAudio)
        endings.add (RenderedSound::getEnding (*engine));

    return Utilities::getFreeNameFor (endings, File (output.saveLocation).getChildFile (output.saveName).getFullPathName())
        .fromLastOccurrenceOf ("/", false, false);
}

// Each pass gets its own copy of the engine's settings, as each sets its own flags and file name.
// The common name has to be settled first, because the paths of the picture, the alpha and the
// matte are built from saveName; the change stays in the item's output.
std::vector<PassRenderer::Pass> PassRenderer::makePasses (const KvVideoProductData& clip, const KvVideoItemSettings& settings,
                                                          KvVideoOutputSettings& output)
{
    // Without the picture they can only belong to an earlier one.
    if (settings.renderAnimation || isSequence (output))
        output.saveName = getCommonName (clip, settings, output);

    outputPath = getFreePath (output, output.saveName);
    const auto alphaName = output.saveName + "_alpha";
    const auto alphaPath = isSequence (output) ? File (outputPath).getChildFile (alphaName).getFullPathName()
                                               : getFreePath (output, alphaName);

    log ((isSequence (output) ? "Image Sequence output format is set for " : "Quick Time output format is set for ") + logWord
         + " rendering");
    log ("alphaMoviePath is " + alphaPath);
    std::vector<Pass> result;

    if (settings.renderAnimation)
    {
        auto picture = output.engineSettings->CreateCopy();
        picture->_outputFileName = outputPath;
        picture->_renderAlphaSeparately = settings.renderAlphaSeparately;
        picture->_renderOnlyAlpha = false;
        result.push_back ({ clip.getItemID(), std::move (picture), {} });
    }

    if (settings.renderAlphaSeparately)
    {
        auto alpha = output.engineSettings->CreateCopy();
        alpha->_outputFileName = alphaPath;
        alpha->_renderOnlyAlpha = true;
        alpha->_hasAudio = false;
        alpha->_bShouldCreateDirectoryAndExport = result.empty();    // a sequence lies beside the picture's
        // The passes share one composition, so what is deleted for this one is gone for those
        // after it, too. The picture, which needs the sounds, therefore has to come first.
        result.push_back ({ clip.getItemID() + "_alpha", std::move (alpha), [] (Composition& c) { c.DeleteAllAudioLayers(); } });
    }

    if (settings.renderTrackMatte)
        addMattePass (result, clip, output);

    // outputPath is what messages and the log speak of, so it has to name the first file that is
    // really made.
    if (! result.empty())    // perhaps without the picture
        outputPath = result.front().settings->_outputFileName;

    return result;
}

// The movie of the matte is written beside the picture, as the item shows it but without its effects.
void PassRenderer::addMattePass (std::vector<Pass>& result, const KvVideoProductData& clip, const KvVideoOutputSettings& output)
{
    const auto file = clip.getTrackMatte();

    if (! file || composition->GetLayerAt (getLayerOfMatte()) == nullptr)
        return;

    SourceSettings source;
    const bool isMissing = ! findMedia (source, clip, rootPath, file->folder, file->name);

    // A matte that is missing or can't be opened costs only its own pass. If no other pass is
    // left, load fails, and renderItem can give the notice as the reason.
    if (const auto fault = isMissing ? String() : MediaFaults::ofMovie (source); isMissing || fault.isNotEmpty())
    {
        notice = "The matte of " + clip.getItemID() + " was not rendered"
               + (isMissing ? " because its source " + file->name + " is missing." : ". " + fault);
        log (notice);
        return;
    }

    // The source is made while loading, because load asks for its input channel ahead of the
    // render. The pass carries the id and puts it into the composition when its turn comes.
    const auto movie = bindAhead (getLayerOfMatte(), [&] (Layer& layer) { bindMovie (layer, clip, file); });
    auto matte = output.engineSettings->CreateCopy();
    matte->_outputFileName = getFreePath (output, output.saveName + "_matte");
    matte->_renderAlphaSeparately = matte->_renderOnlyAlpha = matte->_hasAudio = false;
    matte->SetDepth (24);
    matte->_shouldPremultiply = true;    // soft edges are grey then, and not white

    result.push_back ({ clip.getItemID() + "_Matte", std::move (matte), [this, movie] (Composition& c)
    {
        auto& shown = *c.GetLayerAt (getLayerOfMatte());
        c.DeleteAllAudioLayers();

        for (auto* layer : c.GetAllLayers())
            layer->visible = layer == &shown;

        shown.DeleteAllEffect();
        shown.SetSourceId (movie);
    }, {}, movie });
}

static bool isOfLibrary (const Source& source)
{
    // The chain of mattes is followed to its end: one matte from elsewhere makes the whole source
    // foreign. A source without a file passes, as it names none.
    return (source.file == File() || isInstalled (source.file)) && (source.matteSource == nullptr || isOfLibrary (*source.matteSource));
}

// Effects take pictures of layers that aren't shown, too. Nobody has looked for those, and a stranger's list can name any file of the user's.
void PassRenderer::dropForeignSources()
{
    for (const auto* layers : { &composition->GetAllLayers(), &composition->GetAllAudioLayers() })
        for (auto* layer : *layers)
            if (auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId());
                source != nullptr && std::ranges::find (sources, source) == sources.end() && ! isOfLibrary (*source))
            {
                // addSource copies the old source of the layer, so file and matte have to be
                // cleared from the copy. The layer itself stays, so that the positions of the
                // others still hold.
                auto& none = addSource (*layer, source->type);
                none.file = File();
                none.matteSource.reset();
                layer->SetSourceId (none.id);
            }
}

bool PassRenderer::load (KvBatchItemDS& item)
{
    const auto* clip = dynamic_cast<const KvVideoProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());
    auto* output = dynamic_cast<KvVideoOutputSettings*> (item.outputSettings.get());

    if (clip == nullptr || settings == nullptr || settings->composition == nullptr || output == nullptr)
    {
        log ("Dynamic cast to one of KvVideoItemSettings or KvVideoOutputSettings or KvVideoProductData failed");
        return false;
    }

    // Binding and the passes change, hide and delete layers, so they work on a copy and the item
    // keeps its own composition.
    composition = settings->composition->CreateCopy();

    if (! bindMedia (*clip, *settings, *composition))
        return false;

    // Has to follow bindMedia: what was found for this item is in sources by now and is left
    // alone.
    dropForeignSources();

    // The user may join the ends of any clip.
    if (! isLoop (*clip))
        for (auto* layer : composition->GetAllLayers())
            layer->loopableMovie = layer->loopableMovie && layer->crossDissolve;

    Utilities::applyMask (*composition, *clip);
    const auto given = getGivenName (item);
    passes = makePasses (*clip, *settings, *output);

    // From here on the engine writes to the file that growing names, while outputPath keeps the
    // one that was chosen.
    for (auto& pass : passes)
        pass.settings->_outputFileName = growing.startOf (File (pass.settings->_outputFileName)).getFullPathName();

    // With the ID 7001 and the given name Intro, the label 7001_alpha becomes Intro_alpha; only
    // the beginning is replaced.
    if (given.isNotEmpty())
        for (auto& pass : passes)
            if (pass.label.startsWith (clip->getItemID()))
                pass.label = given + pass.label.substring (clip->getItemID().length());

    if (passes.empty())    // the one file that was asked for can't be made
        return false;

    // The passes of the alpha and the matte have no sound, so without the picture a sound that
    // can't be read is no reason to refuse. Hidden layers are passed over.
    if (settings->renderAnimation)
        for (const auto* sound : composition->GetAllAudioLayers())
            if (const auto* source = Project::GetInstance().GetSourceWithId (sound->GetSourceId()); sound->visible && source != nullptr)
                if (const auto fault = MediaFaults::ofSound (*source); fault.isNotEmpty())
                    return refuse (fault);

    auto fields = output->engineSettings->_fieldOption;
    SetFieldOption (clip->originalFps, settings->stretch, fields);

    const auto sound = SoundForm::usable (settings->audioSampleRate, settings->audioBitsPerChannel, settings->audioNumChannels);

    for (auto& pass : passes)
    {
        pass.settings->_fieldOption = fields;
        pass.settings->_fps = (float) composition->fps;
        pass.settings->_sampleRate = sound.rate;
        pass.settings->_bitsPerSample = sound.bits;
        pass.settings->_numberOfChannels = sound.channels;
        pass.settings->_bufferSize = 10;
    }

    auto [start, stop] = getFrames (*settings);

    // Composition and range have to be doubled together. Frames 10 to 20 come from getFrames as 10
    // and 21 and become 20 and 42, which covers the fields 20 to 41.
    if (fields != NoField)
    {
        separateFields();
        countFields (*composition);
        start *= 2;
        stop *= 2;
    }

    // The window is in use when a later pass begins.
    for (auto& pass : passes)
        if (pass.ownSource != -1)
            Project::GetInstance().GetInputChannelWithSourceId (pass.ownSource);

    return loadComposition (start, stop);
}

bool PassRenderer::loadComposition (int start, int stop)
{
    renderer = makeRenderer();
    bool isLoaded = renderer->LoadComposition (composition.get());

    // Only a hardware renderer gets a second try, in software; for others the first failure is
    // final. This isLoaded is a local one: the member is set in loadForRender, from what load
    // returns.
    if (! isLoaded && dynamic_cast<HWOutputRenderer*> (renderer.get()) != nullptr)
    {
        log ("Hardware renderer failed to load composition for " + logWord);
        renderer = std::make_unique<SWOutputRenderer>();
        log ("Software renderer created after hardware renderer failed for " + logWord);
        isLoaded = renderer->LoadComposition (composition.get());
    }

    if (! isLoaded)
        log ("Software renderer failed to load composition for " + logWord);

    return isLoaded && renderer->SetRenderingRange (start, stop);
}

std::pair<int, int> PassRenderer::getFrames (const KvVideoItemSettings& settings) const
{
    // With a duration of 100 the last frame is 99, so an out point of 150 gives a stop of 100, one
    // past the last frame. A duration of 0 still gives frame 0 as the last, since jlimit needs an
    // upper limit that isn't below the lower.
    const auto last = std::max (0, (int) std::ceil (settings.composition->duration) - 1);    // a list may name any other
    return { juce::jlimit (0, last, (int) settings.inPoint), juce::jlimit (0, last, (int) settings.outPoint) + 1 };
}

std::unique_ptr<OutputRenderer> PassRenderer::makeRenderer() const
{
    auto made = MovieRenderer::create ((MovieRenderer::Mode) KvUserPreferences::getInstance()->getRenderModeInUse());
    juce::Logger::writeToLog (made->getName() + " Renderer created");
    return made;
}

String PassRenderer::getReasonOfFailedLoad() const    { return unexpectedError; }

String PassRenderer::getReasonOf (RenderStatusCode failure) const
{
    return failure == RenderNoDiscSpace ? "Rendering failed due to low disk space." : unexpectedError;
}

void PassRenderer::startPass()
{
    auto& pass = passes[passesDone];

    // The composition has to be changed before the engine starts on it. Its layers may show other
    // sources afterwards, which is why the fields are set again.
    if (pass.prepare != nullptr)
    {
        const media::Patience patience (media::Patience::endless);
        pass.prepare (*composition);

        if (pass.settings->_fieldOption != NoField)
            separateFields();
    }

    if (passesDone > 0)
        showStep ("Rendering " + pass.label);

    renderer->StartRendering (*pass.settings);
    watchDrive();
}

void PassRenderer::watchDrive()    { silence->startTimer (longSilenceMs); }

void PassRenderer::showStep (const String& text)
{
    // The window is told only when the text differs, as this is called for each frame that is
    // written. shownStep changes even without a window.
    if (std::exchange (shownStep, text) != text && progressWindow != nullptr)
        progressWindow->setLeftMessage (text, 1);
}

void PassRenderer::showWhatItWaitsFor()
{
    const String waiting = "Waiting for the drive of ";

    // When the drive answers again, the second branch takes the waiting text away; any other text
    // is left as it is.
    if (const auto folder = growing.getFolder(); ! desktop::answers (folder))
        showStep (waiting + folder.getFileName());
    else if (shownStep.startsWith (waiting))
        showStep ("Rendering " + File (outputPath).getFileNameWithoutExtension());
}

void PassRenderer::changeListenerCallback (const RenderStatus& status)
{
    // Any status is a sign of life, also one whose code isn't dealt with below.
    watchDrive();

    if (status.code == RenderFrameWritten || status.code == RenderAudioStretching)
    {
        showStep ((status.code == RenderFrameWritten ? "Rendering " : "Processing Audio for ") + passes[passesDone].label);
        // Passes count as equal shares: halfway through the second of two gives (1 + 0.5) / 2 =
        // 0.75.
        reportProgress (((double) passesDone + status.progress) / (double) passes.size());
    }
    else if (status.code < 0)
    {
        log ("Rendering Failed for " + logWordOfFailures
             + (status.code == RenderNoDiscSpace ? " : Low Disk Space" : " : Unexpected Error"));
        const auto& written = *passes[passesDone].settings;
        // The engine's message is added only where it says more: not for a full disk, which has
        // its own sentence, nor when the engine has noted no error.
        const bool isSaid = status.code == RenderNoDiscSpace || written._error == EX_NO_ERROR;
        passFailed (explain (getReasonOf (status.code), isSaid ? String() : written._errorMsg));
    }
    else if (status.code == RenderCompleted)
    {
        log (logWord + " Rendering Completed");

        // A pass may bring a last step of its own. It runs in the thread, and its result decides
        // whether the pass counts as done or failed.
        if (const auto& complete = passes[passesDone].complete)
            endWriting (complete, [this] (bool isDone) { passIsDone (isDone); });
        else
            passIsDone (true);
    }
}

static constexpr auto othersStay = " What was complete before stays.";

void PassRenderer::passIsDone (bool success)
{
    if (! success)
        return passFailed (unexpectedError);

    // Read before passesDone goes up, because after that the index belongs to the next pass, or to
    // none after the last.
    const bool isFilm = passes[passesDone].settings->_outputFormat != OutputFormatImageSequence;

    if (++passesDone == passes.size())
        return finish (true);

    // What this pass has written is settled in the thread before the next one starts; if that
    // fails, the remaining passes are dropped.
    endWriting ([isFilm] (GrowingOutput& output, String& path)
    {
        return isFilm ? output.nameThoseWritten (path)
                      : (output.noteWhole(), true);    // the next pictures may join those of this sequence
    }, [this] (bool isNamed)
    {
        isNamed ? startPass() : leave (false, outputPath + " cannot be written.");
    });
}

// Of a sequence each picture is whole.
void PassRenderer::passFailed (const String& reason)
{
    if (passes[passesDone].settings->_outputFormat != OutputFormatImageSequence)
        return finish (false, passesDone > 0 ? reason + othersStay : reason);

    // A status that came while the engine is being stopped would lead back into the passes, so the
    // listener goes first. The thread holds a reference to the renderer, which has to outlive it;
    // takeWork therefore hands on both together.
    renderer->removeChangeListener (this);
    endWriting ([&engine = *renderer] (GrowingOutput& output, String& path)
    {
        engine.StopRendering();    // or it may go on writing
        return output.nameThoseWritten (path);
    }, [this, told = growing.correct (reason) + growing.tellWhereTheyWent()] (bool areThere)
    {
        leave (false, areThere ? told + othersStay : told);
    });
}

//---- The end

bool PassRenderer::refuse (const String& reason)
{
    log (reason);
    // renderItem puts this ahead of whatever findProblem says. takeWork clears it, so it holds for
    // one item.
    refusal = reason;
    return false;
}

// step runs in a thread, so that a slow drive doesn't block the window; goOn runs afterwards in
// the callback of the timer, with what step returned. The silence is timed meanwhile, so a drive
// that doesn't answer is shown here as well.
void PassRenderer::endWriting (EndOfWriting step, std::function<void (bool)> goOn)
{
    constexpr int lookAgainAfterMs = 10;
    copying = std::make_unique<Ending> (std::move (step), growing, outputPath);
    ending = std::make_unique<Repeated> ([this, next = std::move (goOn)]
    {
        if (copying->isThreadRunning())
            return;

        const auto act = next;    // which may end this timer
        // Result and path are taken out before the thread object goes. It has to go before act,
        // which may begin another step and fill copying again. After act nothing of the lambda may
        // be used.
        const auto& written = dynamic_cast<const Ending&> (*copying);
        const bool isDone = written.isDone;
        outputPath = written.path;
        copying.reset();
        ending->stopTimer();
        act (isDone);
    });
    ending->startTimer (lookAgainAfterMs);
    watchDrive();
}

void PassRenderer::finish (bool success, const String& reason)
{
    // A failure has nothing to complete. The reason passes through growing first, because leave
    // empties that.
    if (! success)
        return leave (false, growing.correct (reason));

    endWriting ([] (GrowingOutput& output, String& path) { return output.complete (path); }, [this] (bool isComplete)
    {
        leave (isComplete, isComplete ? String() : outputPath + " cannot be written.");
    });
}

void PassRenderer::leave (bool success, const String& told)
{
    // The window hears of the result last, when the state of this item is already gone. Taking its
    // pointer out keeps a second call from reporting again. outputPath outlives end, so the log
    // can still name it.
    end();
    log (success ? outputPath + " is rendered" : told);

    if (auto* window = std::exchange (progressWindow, nullptr))
        window->continueRenderingProcess (success, told);
}

void PassRenderer::CancelledRendering()
{
    if (isPreparing)    // the queue calls again once its thread has ended
        return;

    // end clears the state but not notice, which is then set anew; an empty file means that there
    // is nothing to tell.
    const auto silent = end();
    notice = silent == File() ? String() : describeSilence (silent);
}

File PassRenderer::end()
{
    // Timers and listener go before the work is taken, so that no callback meets emptied members.
    // ending is stopped but not destroyed, because leave can get here from within its callback.
    silence->stopTimer();

    if (ending != nullptr)
        ending->stopTimer();

    if (renderer != nullptr)
        renderer->removeChangeListener (this);

    return RenderInWork::end (takeWork());
}

RenderInWork PassRenderer::takeWork()
{
    RenderInWork work;
    // The settings of the running pass are saved from the clearing of passes below, as the engine
    // was started with them. After the last pass passesDone equals the size, and there are none to
    // take.
    work.settings = passesDone < passes.size() ? std::move (passes[passesDone].settings) : nullptr;
    work.composition = std::move (composition);
    work.renderer = std::move (renderer);
    // The thread travels with the renderer and the output it works for. Whoever destroys the
    // result waits for it, as the destructor of Ending does.
    work.copying = std::move (copying);
    work.sources = std::exchange (sources, {});
    work.growing = std::exchange (growing, {});

    passes.clear();
    passesDone = 0;
    shownStep = refusal = {};
    isLoaded = {};
    knownFields.clear();
    return work;
}
