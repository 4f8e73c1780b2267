#include <mediagate/Utility.h>
#include <motionstage/preview/PreviewRenderer.h>

PreviewRenderer::PreviewRenderer()
{
    setOpaque (true);
    addAndMakeVisible (view);
    SetOnScreenClearColour (juce::Colours::black);
}

PreviewRenderer::~PreviewRenderer()     { UnloadComposition(); }

//---- The composition

bool PreviewRenderer::LoadComposition (Composition* newComposition)
{
    UnloadComposition();

    if (newComposition == nullptr || newComposition->width <= 0 || newComposition->height <= 0)
        return false;

    // Layers whose media are missing stay empty: the others can be edited all the same.
    openSources (*newComposition);
    composition = newComposition;
    drawer = std::make_unique<AggDrawer> (*composition, AggDrawer::Settings { .fov = fov, .filter = scalingType, .divisor = divisor });
    lastFrame = std::max (0, (int) composition->duration - 1);
    InitializeRamPreviews();

    // Importers outlive this component when others read them too.
    for (auto* layer : composition->GetAllNormalLayers())
        if (auto* channel = layer->GetInputChannel(); channel != nullptr && channel->GetImporter() != nullptr)
            channel->GetImporter()->SetCallBackFunctionHandler ([self = juce::Component::SafePointer<PreviewRenderer> (this)]
            {
                if (self != nullptr && self->composition != nullptr && self->renderProgress != nullptr)
                    self->renderProgress->RepaintCanvas();
            });

    return showFrame (0);
}

bool PreviewRenderer::UnloadComposition()
{
    halt();
    drawer = nullptr;
    sound = nullptr;

    if (composition != nullptr)
        for (auto* layer : composition->GetAllLayers())
            closeSource (*layer);

    composition = nullptr;
    currentFrame = firstFrame = lastFrame = 0;
    view.setFrame ({});
    updateView();
    InitializeRamPreviews();
    return true;
}

bool PreviewRenderer::ReloadComposition()
{
    auto* const loaded = composition;
    return LoadComposition (loaded);
}

void PreviewRenderer::SetOffScreenResolution (float newDivisor)
{
    divisor = std::max (1.0f, newDivisor);

    if (composition != nullptr)
        ReloadComposition();
}

//---- Frames

const Canvas* PreviewRenderer::GetRenderedCanvas (int frame)
{
    if (drawer == nullptr)
        return nullptr;

    try
    {
        drawer->draw (frame, canvas);
        ApplyCompositeEffects (*composition, canvas, divisor);
        return &canvas;
    }
    catch (const std::exception& error)
    {
        juce::Logger::writeToLog ("The preview can't draw frame " + juce::String (frame) + ": " + error.what());
        return nullptr;
    }
}

bool PreviewRenderer::showFrame (int frame)
{
    const auto* drawn = GetRenderedCanvas (frame);

    if (drawn == nullptr)
        return false;

    view.setFrame (Utility::toImage (*drawn));
    updateView();
    return true;
}

void PreviewRenderer::RenderFrame (int frame)
{
    halt();
    currentFrame = frame;
    showFrame (frame);
}

//---- Playing

void PreviewRenderer::Play()
{
    if (composition == nullptr || playing)
        return;

    playing = true;
    currentFrame = currentFrame < firstFrame || currentFrame > lastFrame ? firstFrame : currentFrame;

    for (loopFrame = currentFrame; loopFrame > firstFrame && frameStatus[(size_t) loopFrame - 1];)
        --loopFrame;

    // Layers may have been switched on or off since the last time.
    const auto& audio = composition->GetAllAudioLayers();
    const bool isHeard = std::any_of (audio.begin(), audio.end(), [] (auto* layer) { return layer->visible; });
    sound = isHeard ? std::make_unique<PreviewSound> (*composition) : nullptr;
    SetVolume (volume);

    measuredSince = juce::Time::getMillisecondCounterHiRes();
    measuredFrames = 0;

    if (renderProgress != nullptr)
        renderProgress->StartedRendering();

    startTimer (1);
}

void PreviewRenderer::halt()
{
    playing = isFetching = false;
    stopTimer();

    if (sound != nullptr)
        sound->stop();
}

void PreviewRenderer::Pause()
{
    halt();

    if (renderProgress != nullptr)
        renderProgress->CompletedRendering();
}

void PreviewRenderer::Stop()
{
    currentFrame = firstFrame;
    Pause();
}

void PreviewRenderer::SetPlayRange (int first, int last)
{
    last = std::min (last, (int) frameStatus.size() - 1);
    first = std::max (first, 0);

    if (last < first)
        return;

    firstFrame = first;
    lastFrame = last;

    if (currentFrame < first || currentFrame > last)
        currentFrame = first;

    loopFrame = juce::jlimit (first, last, loopFrame);
}

void PreviewRenderer::SetVolume (float newVolume)
{
    volume = newVolume;

    if (sound != nullptr)
        sound->SetVolume (volume);
}

void PreviewRenderer::timerCallback()
{
    // A quarter of the memory for kept frames leaves enough for the layers' media.
    static const auto mostBytes = (int64_t) juce::SystemStats::getMemorySizeInMegabytes() * 1024 * 1024 / 4;

    const auto started = juce::Time::getMillisecondCounterHiRes();

    // Once there is no room for more, those that are kept go round.
    if (keepsFrames && keptBytes >= mostBytes && ! frameStatus[(size_t) currentFrame] && frameStatus[(size_t) loopFrame])
        currentFrame = loopFrame;

    const auto frame = (size_t) currentFrame;
    isFetching = keepsFrames && frameStatus[frame];

    if (isFetching)
    {
        view.setFrame (keptFrames[frame]);
    }
    else if (! showFrame (currentFrame))
        return Pause();
    else if (keepsFrames && keptBytes < mostBytes)
    {
        keptFrames[frame] = view.getFrame();
        frameStatus[frame] = true;
        keptBytes += (int64_t) keptFrames[frame].getWidth() * keptFrames[frame].getHeight() * 4;
    }

    // While frames are drawn to be kept it is silent: they come too slowly.
    if (sound != nullptr)
        isFetching || ! keepsFrames ? sound->playFrom (currentFrame) : sound->stop();

    currentFrame = currentFrame < lastFrame ? currentFrame + 1 : firstFrame;
    measureRate();

    // Drawing leaves a third of the time to the rest of the program.
    const auto taken = juce::Time::getMillisecondCounterHiRes() - started;
    const auto interval = std::max (1000.0 / std::max (1.0, composition->fps), isFetching ? 0.0 : taken * 1.5);
    startTimer (std::max (1, juce::roundToInt (interval - taken)));

    if (renderProgress != nullptr)
        renderProgress->RenderingStatus (currentFrame, measuredRate);
}

void PreviewRenderer::measureRate()
{
    if (++measuredFrames < 10)
        return;

    const auto now = juce::Time::getMillisecondCounterHiRes();
    measuredRate = (float) (measuredFrames * 1000 / std::max (1.0, now - measuredSince));
    measuredSince = now;
    measuredFrames = 0;

    if (measuredRate > 29 && measuredRate < 31)
        measuredRate = 30;
}

//---- Kept frames

void PreviewRenderer::EnableRamPreivews (bool shouldKeep)
{
    keepsFrames = shouldKeep;
    InitializeRamPreviews();
}

void PreviewRenderer::InitializeRamPreviews()
{
    const auto count = composition == nullptr ? 0 : (size_t) std::max (1, (int) composition->duration);
    keptFrames.assign (count, {});
    frameStatus.assign (count, false);
    keptBytes = 0;
    isFetching = false;
}

//---- View

void PreviewRenderer::SetZoom (float newZoom)                           { zoom = newZoom; updateView(); }
void PreviewRenderer::SetPan (int x, int y)                             { pan = { x, y }; updateView(); }
void PreviewRenderer::ShouldCorrectPixelAspectRatio (bool on)           { correctsPixelAspect = on; updateView(); }
void PreviewRenderer::SetCheckerBoardState (bool on)                    { view.changeLook ([&] (auto& look) { look.hasCheckerBoard = on; }); updateView(); }
void PreviewRenderer::SetOnScreenClearColour (juce::Colour colour)      { view.changeLook ([&] (auto& look) { look.around = colour.withAlpha (1.0f); }); }

void PreviewRenderer::resized()
{
    view.setBounds (getLocalBounds());
    updateView();
}

void PreviewRenderer::updateView()
{
    view.changeLook ([this] (auto& look)
    {
        look.bounds = {};

        if (composition == nullptr)
            return;

        const auto width = (float) composition->width * zoom * (correctsPixelAspect ? (float) composition->pixelAspect : 1.0f);
        look.bounds = juce::Rectangle<float> (width, (float) composition->height * zoom)
                          .withCentre (getLocalBounds().toFloat().getCentre().translated ((float) pan.x, (float) -pan.y));
        look.behind = composition->bgColor;
    });
}
