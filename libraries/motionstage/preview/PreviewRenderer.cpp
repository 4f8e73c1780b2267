/*
 * Loads a composition, draws its frames and plays them from a timer. LoadComposition opens the
 * sources before it makes the drawer. GetRenderedCanvas draws into the one shared canvas,
 * showFrame passes the result to the view, and timerCallback does so frame by frame, or takes the
 * frame from ramPreview where it is kept. Whatever ends the playing goes through halt, and
 * unloading drops the drawer and the sound before it closes the sources they were made for.
 */
#include <mediagate/StillConversion.h>
#include <motionstage/preview/PreviewRenderer.h>
#include <motionstage/importers/CompositionImporter.h>
#include <motionstage/render/SoftwareDrawer.h>
#include <motionstage/scene/LateSources.h>

// What comes later is drawn then.
static media::Patience::Moment endOfWaiting()
{
    constexpr int noticedMs = 300;
    return media::Patience::ofWindow (noticedMs);
}

PreviewRenderer::PreviewRenderer()
{
    media::lateMedia.addChangeListener (this);
    setOpaque (true);
    addAndMakeVisible (view);
    SetOnScreenClearColour (juce::Colours::black);
}

PreviewRenderer::~PreviewRenderer()
{
    media::lateMedia.removeChangeListener (this);
    // This still calls renderProgress, for instance KeptFramesForgotten, so that object must
    // outlive the component or be unset before.
    UnloadComposition();
}

//---- The composition

bool PreviewRenderer::LoadComposition (Composition* newComposition)
{
    // Comes before the check, so a null composition or one without a size leaves the preview empty
    // rather than showing the last one.
    UnloadComposition();

    if (newComposition == nullptr || newComposition->width <= 0 || newComposition->height <= 0)
        return false;

    // Layers whose media are missing stay empty: the others can be edited all the same.
    const media::Patience forAll (endOfWaiting());
    openSources (*newComposition);
    composition = newComposition;
    pixels.reset();

    if (! setDrawer (divisor))
    {
        UnloadComposition();
        return false;
    }

    lastFrame = getFrameCount() - 1;
    InitializeRamPreviews();
    listenToSources();
    return showFrame (0);
}

bool PreviewRenderer::setDrawer (float newDivisor)
{
    // The drawer and drawnDivisor change together. When none can be made, the old drawer stays
    // with the divisor it was made for, so ApplyCompositeEffects still gets the right one.
    if (auto next = makeDrawer ({ .fov = fov, .divisor = newDivisor, .readsAtShownSize = true }))
    {
        drawer = std::move (next);
        drawnDivisor = newDivisor;
        return true;
    }

    return false;
}

// Importers outlive this component when others read them too.
void PreviewRenderer::listenToSources()
{
    for (auto* layer : composition->GetAllNormalLayers())
        if (auto* channel = layer->GetInputChannel(); channel != nullptr && channel->GetImporter() != nullptr)
            channel->GetImporter()->SetCallBackFunctionHandler ([self = juce::Component::SafePointer<PreviewRenderer> (this)]
            {
                if (self != nullptr && self->composition != nullptr && self->renderProgress != nullptr)
                    self->renderProgress->RepaintCanvas();
            });
}

// Opens again just the layers that use the late source. Nothing is drawn here: RepaintCanvas
// leaves it to the owner to ask for the frame.
void PreviewRenderer::changeListenerCallback (const media::LateMedia& late)
{
    if (composition == nullptr)
        return;

    const media::Patience forAll (endOfWaiting());
    const CompositionImporter::EachOnce together;

    for (auto* layer : composition->GetAllNormalLayers())
        if (isOfSource (late, layer->GetSourceId()))
            openSource (*layer);

    listenToSources();

    if (renderProgress != nullptr)
        renderProgress->RepaintCanvas();
}

std::unique_ptr<FrameDrawer> PreviewRenderer::makeDrawer (const LayerDrawer::Settings& settings)
{
    return std::make_unique<SoftwareDrawer> (*composition, settings);
}

// A loaded composition has at least one frame, even with a duration of 0, so the last frame never
// falls below 0.
int PreviewRenderer::getFrameCount() const      { return composition == nullptr ? 0 : std::max (1, (int) composition->duration); }

bool PreviewRenderer::UnloadComposition()
{
    halt();
    // Both were made from the composition, so they go while its sources are still open.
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
    // Unloading sets the member to null, hence the copy. A reload also goes back to frame 0 and to
    // the whole length as the range, and so does a new resolution.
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

    const media::Patience forAll (endOfWaiting());

    try
    {
        // During playback this is left out, as Play has done it before the first frame.
        if (! playing)
            CompositionImporter::followEdits (*composition);

        pixels.draw ([&] (int step)
        {
            // The step multiplies the user's divisor: 2 with a step of 2 draws at a quarter of the
            // width and height. A new drawer is made just when that product changes.
            if (const auto wanted = divisor * (float) step; wanted != drawnDivisor)
                setDrawer (wanted);

            drawer->draw (frame, canvas);
            ApplyCompositeEffects (*composition, canvas, drawnDivisor);
        });

        canBeFiner = pixels.refine();

        // The owner is asked to draw the frame again with more pixels. While playing, the timer
        // decides that itself.
        if (canBeFiner && ! playing && renderProgress != nullptr)
            renderProgress->RepaintCanvas();

        return &canvas;
    }
    catch (const std::exception& error)
    {
        juce::Logger::writeToLog ("The preview can't draw frame " + juce::String (frame) + ": " + error.what());
        // Cleared first, because setDrawer would keep the old one if no new one can be made. If it
        // stays null, later calls return null at the top.
        drawer = nullptr;    // it has other layers of the frame under way
        setDrawer (drawnDivisor);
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

    CompositionImporter::followEdits (*composition);

    // An edit may have changed the length.
    lastFrame = std::min (lastFrame, getFrameCount() - 1);
    // With a range of 50 to 99 and a composition cut to 40 frames, both ends become 39, and that
    // one frame is played.
    firstFrame = std::min (firstFrame, lastFrame);

    // The status has an entry for each frame, so after a change of length the kept frames are
    // given up.
    if ((int) GetRamPreviewFrameStatus().size() != getFrameCount())
        InitializeRamPreviews();

    playing = true;
    currentFrame = currentFrame < firstFrame || currentFrame > lastFrame ? firstFrame : currentFrame;
    findLoopFrame();

    // Layers may have been switched on or off since the last time.
    const auto& audio = composition->GetAllAudioLayers();
    const bool isHeard = std::any_of (audio.begin(), audio.end(), [] (auto* layer) { return layer->visible; });
    sound = isHeard ? std::make_unique<PreviewSound> (*composition) : nullptr;
    SetVolume (volume);

    nextFrameDue = measuredSince = juce::Time::getMillisecondCounterHiRes();
    measuredFrames = 0;

    if (renderProgress != nullptr)
        renderProgress->StartedRendering();

    // The first frame is drawn by the timer too, not in here.
    startTimer (1);
}

// Goes back from the current frame for as long as the frame before is kept. With 12 to 19 kept and
// playing from 20, the loop begins at 12; if 19 isn't kept, it begins at 20.
void PreviewRenderer::findLoopFrame()
{
    for (loopFrame = currentFrame; loopFrame > firstFrame && ramPreview.HasFrame (loopFrame - 1);)
        --loopFrame;

    ramPreview.SetRange (firstFrame, lastFrame, loopFrame);
}

// The sound object stays until Play replaces it or the composition is unloaded. CompletedRendering
// isn't sent here but by Pause, so RenderFrame ends the playing without it.
void PreviewRenderer::halt()
{
    playing = isFetching = false;
    stopTimer();

    if (sound != nullptr)
        sound->stop();

    setAudioStatus (-1);
}

void PreviewRenderer::setAudioStatus (int percent)
{
    // Called for each frame that is played with sound, but passed on just when the value changes.
    if (std::exchange (audioStatus, percent) != percent && renderProgress != nullptr)
        renderProgress->RenderingAudioStatus (percent);
}

void PreviewRenderer::Pause()
{
    halt();

    if (renderProgress != nullptr)
        renderProgress->CompletedRendering();
}

void PreviewRenderer::Stop()
{
    // Set before Pause, so that CompletedRendering already finds the first frame as the current
    // one. That frame isn't drawn.
    currentFrame = firstFrame;
    Pause();
}

void PreviewRenderer::SetPlayRange (int first, int last)
{
    // For 100 frames, -5 to 500 becomes 0 to 99. With nothing loaded the last frame becomes -1, so
    // the call is ignored.
    last = std::min (last, getFrameCount() - 1);
    first = std::max (first, 0);

    if (last < first)
        return;

    firstFrame = first;
    lastFrame = last;

    if (currentFrame < first || currentFrame > last)
        currentFrame = first;

    findLoopFrame();
}

void PreviewRenderer::SetVolume (float newVolume)
{
    volume = newVolume;

    if (sound != nullptr)
        sound->SetVolume (volume);
}

void PreviewRenderer::timerCallback()
{
    constexpr int soonMs = 20;
    const auto started = juce::Time::getMillisecondCounterHiRes();

    // Once there is no room for more, those that are kept go round.
    if (! ramPreview.HasFrame (currentFrame) && ramPreview.HasFrame (loopFrame) && ! ramPreview.hasRoomFor (currentFrame))
        currentFrame = loopFrame;

    // Taken before drawing: if the count differs afterwards, media came too late for this frame.
    // It is then neither kept nor passed over, but tried again after 20 ms. The same goes for a
    // frame that can still get finer while frames are being kept, so coarse ones don't get into
    // ramPreview.
    const auto timesLate = media::timesLate.load();
    const auto kept = ramPreview.FetchFrame (currentFrame);
    isFetching = kept.isValid();

    if (isFetching)
        view.setFrame (kept);
    else if (! showFrame (currentFrame))
        return Pause();
    else if (timesLate != media::timesLate || (canBeFiner && keepsFrames))
        return startTimer (soonMs);    // the window goes on until its pictures have come
    else if (keepsFrames)
        ramPreview.AddFrame (view.getFrame(), currentFrame);

    // While frames are drawn to be kept it is silent: they come too slowly.
    if (sound != nullptr)
    {
        isFetching || ! keepsFrames ? sound->playFrom (currentFrame) : sound->stop();
        setAudioStatus (sound->GetAudioStatus());
    }

    // From here on currentFrame is the next frame to show, which is also what RenderingStatus
    // reports.
    currentFrame = currentFrame < lastFrame ? currentFrame + 1 : firstFrame;
    measureRate();

    // Timers come late, so a frame is due by the one before it, not by now. Drawing takes two fifths of the time: panels and menus
    // need the rest.
    const auto now = juce::Time::getMillisecondCounterHiRes();
    // At 25 frames per second a frame is due 40 ms after the last. If drawing took 10 ms, the
    // pause after it would be 15 and the 40 ms decide; if it took 30, the pause is 45 and the
    // cycle 75. A kept frame is due now at the earliest, so lost time isn't made up in a rush.
    nextFrameDue = std::max (nextFrameDue + 1000.0 / std::max (1.0, composition->fps), isFetching ? now : now + 1.5 * (now - started));
    startTimer (std::max (1, juce::roundToInt (nextFrameDue - now)));

    if (renderProgress != nullptr)
        renderProgress->RenderingStatus (currentFrame, measuredRate);
}

// Averages over ten frames: ten in 400 ms give 25 per second. In between, the last value stands,
// at first the one from the playing before.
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
    // InitializeRamPreviews can turn keepsFrames off again, so the caller should ask
    // IsRamPreviewsEnabled for the outcome.
    if (std::exchange (keepsFrames, shouldKeep) != shouldKeep)
        InitializeRamPreviews();
}

void PreviewRenderer::UseDiscforRamPreviewing (bool onDisc)
{
    if (std::exchange (ramPreview.usesDisc, onDisc) != onDisc)
        InitializeRamPreviews();
}

void PreviewRenderer::SetRamPreviewLimit (int64_t bytes)
{
    ramPreview.memoryLimit = bytes;
    InitializeRamPreviews();
}

void PreviewRenderer::InitializeRamPreviews()
{
    isFetching = false;

    if (composition == nullptr || ! keepsFrames)
    {
        ramPreview.PurgeAllFrames();
    }
    else
    {
        const auto size = LayerDrawer::getFrameSize (*composition, divisor);
        // When Initialize refuses, keeping is switched off. A new limit or a change between memory
        // and disc doesn't turn it on again: that takes EnableRamPreivews.
        keepsFrames = ramPreview.Initialize (size.x, size.y, getFrameCount());
    }

    if (renderProgress != nullptr)
        renderProgress->KeptFramesForgotten();
}

//---- View

void PreviewRenderer::SetZoom (float newZoom)                           { zoom = newZoom; updateView(); }
void PreviewRenderer::SetPan (int x, int y)                             { pan = { x, y }; updateView(); }
void PreviewRenderer::ShouldCorrectPixelAspectRatio (bool on)           { correctsPixelAspect = on; updateView(); }

void PreviewRenderer::SetCheckerBoardState (bool on)
{
    view.changeLook ([&] (auto& look) { look.hasCheckerBoard = on; });
    updateView();
}

void PreviewRenderer::SetOnScreenClearColour (juce::Colour colour)
{
    // The view is an opaque component and has to cover all its pixels, so the colour's own alpha
    // is dropped.
    view.changeLook ([&] (auto& look) { look.around = colour.withAlpha (1.0f); });
}

void PreviewRenderer::resized()
{
    view.setBounds (getLocalBounds());
    updateView();
}

// Places the frame around the middle of the component. A width of 720 at zoom 0.5 and a pixel
// aspect of 1.5 is shown 540 wide. The vertical pan is negated because the component's y grows
// downwards. With nothing loaded the bounds stay empty, and no frame is drawn.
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
