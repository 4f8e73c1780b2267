// How the remix preview plays, and goes from frame to frame.
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/remixer/player/ReferencePictures.h>
#include <korvane3/remixer/player/RemixPreview.h>

using namespace SettingsMessage;

bool KvVideoPlayerComponent::canPlay() const       { return isLoaded() && ! videoSettings->isStill; }
// An empty timeline gives 0, not -1, so the result can serve as the upper limit of a range.
int KvVideoPlayerComponent::getLastFrame() const   { return std::max (0, timelineBar.getFrameCount() - 1); }

// What the user edits must stand while it plays.
static void enableBatchPanel (bool enabled)
{
    if (auto* panel = KvGuiManager::getInstance()->batchPanel.get())
        panel->setEnabled (enabled);
}

// Goes from elements to frames: the panels are locked, the layers looped, the renderer is shown in
// place of the canvas, and last it is started at the frame of the timeline. Pause() undoes these
// steps. An out point before the in point leaves nothing to play.
void KvVideoPlayerComponent::Play()
{
    if (! canPlay() || isMoviePlaying() || videoSettings->outPoint < videoSettings->inPoint)
        return;

    if (transformCanvas->isMaskMode())
        setMaskMode (false, true);

    if (! canPlay())    // the user was asked about the masks
        return;

    enableBatchPanel (false);
    menuBarLock = std::make_unique<MenuBarLock>();

    // Has to be in place before the renderer starts, or the first frames would be drawn with the
    // layers' whole length.
    if (videoSettings->loopLayers)
        loopedLayers = std::make_unique<LoopedLayers> (*videoSettings);

    playButton.setToggleState (true, juce::dontSendNotification);
    playButton.setTooltip ("Pause");
    look.setPlayButtonSelect (true);
    setElementMode (false);
    notifyTarget (framesShown);

    // The user may have moved the picture on the canvas; the renderer takes that over so that it
    // doesn't jump.
    const auto pan = transformCanvas->getPan().roundToInt();
    previewRenderer->SetPan (pan.x, pan.y);
    previewRenderer->SetPlayRange ((int) videoSettings->inPoint, (int) videoSettings->outPoint);
    previewRenderer->SetCurrentFrame (timelineBar.getCurrentFrameIndex());    // another one may be shown at rest
    previewRenderer->Play();
}

void KvVideoPlayerComponent::Pause()
{
    // elementMode, not the playing state, decides. A frame that timelineMoved() shows at rest is
    // therefore also left through here, and a second call does nothing.
    if (previewRenderer == nullptr || elementMode)
        return;

    previewRenderer->Pause();
    // The layers get their own ranges back before setElementMode() draws them below.
    loopedLayers = nullptr;
    menuBarLock = nullptr;
    enableBatchPanel (true);

    playButton.setToggleState (false, juce::dontSendNotification);
    playButton.setTooltip ("Play");
    look.setPlayButtonSelect (false);
    rateReadout.set ({}, {});
    setElementMode (true);
    notifyTarget (backToElements);
}

// On shows the canvas for editing, off the renderer with whole frames, and then neither tab is
// lit. The flag is set first because resized() goes by it when it shows one and hides the other.
void KvVideoPlayerComponent::setElementMode (bool on)
{
    elementMode = on;
    remixerTabButton.setToggleState (on && ! transformCanvas->isMaskMode(), juce::dontSendNotification);
    maskModeTabButton.setToggleState (on && transformCanvas->isMaskMode(), juce::dontSendNotification);
    resized();

    if (on)
        updateTransformationCanvas (timelineBar.getCurrentFrameIndex());
}

void KvVideoPlayerComponent::mouseDown (const juce::MouseEvent& event)
{
    // The player listens to the whole desktop, so the click can come from outside it. A control
    // can also get it through one of its children.
    const auto isPart = [&] (const juce::Component& control) { return &control == event.eventComponent
                                                                || control.isParentOf (event.eventComponent); };

    // The controls named here work while frames are shown. A click elsewhere goes back to the
    // elements.
    if (! elementMode && ! isPart (playButton) && ! isPart (timelineBar) && ! isPart (muteButton) && ! isPart (volumeSlider))
        Pause();
}

//---- Frames

void KvVideoPlayerComponent::updateTransformationCanvas (int frame)
{
    // What is pending would just draw the same once more.
    cancelPendingUpdate();

    if (! isLoaded())
        return;

    // Frame 0 is replaced by the item's frame at rest. The timeline stays at 0, which is why
    // Play() sets the renderer's frame from the timeline.
    if (frame == 0)
        frame = videoSettings->getFrameAtRest (*currentItem->productData);

    previewRenderer->SetCurrentFrame (frame);
    transformCanvas->UpdateTransformationCanvas (frame);
}

void KvVideoPlayerComponent::handleAsyncUpdate()
{
    // Elements are drawn for the timeline's frame, a frame at rest is rendered again. While it
    // plays nothing is done, as the next frame comes anyway.
    if (elementMode)
        updateTransformationCanvas (timelineBar.getCurrentFrameIndex());
    else if (isLoaded() && ! isMoviePlaying())
        renderFrame (previewRenderer->GetCurrentframe());
}

// As the file will have it
void KvVideoPlayerComponent::renderFrame (int frame)
{
    // Both ends belong to the work area. Beyond them the layers are drawn with their whole length.
    const bool isRendered = frame >= (int) videoSettings->inPoint && frame <= (int) videoSettings->outPoint;
    // Never read, but it must live until RenderFrame() has returned.
    const auto looped = videoSettings->loopLayers && isRendered ? std::make_unique<LoopedLayers> (*videoSettings) : nullptr;
    previewRenderer->RenderFrame (frame);
}

void KvVideoPlayerComponent::showFrame (int frame)
{
    if (canPlay())
        setMaskMode (false, true);

    // Asked again as in Play(): leaving mask mode can put a question to the user, and the item may
    // be gone afterwards.
    if (! canPlay())
        return;

    if (isMoviePlaying())
        Pause();

    // Callers may overshoot: ten frames back from frame 5 is -5 and becomes 0.
    frame = juce::jlimit (0, getLastFrame(), frame);
    timelineBar.setValue (frame);
    showTimes();

    if (elementMode)
        updateTransformationCanvas (frame);
    else
        renderFrame (frame);
}

static juce::String getNameOf (const KvBatchItemDS* item)
{
    if (item == nullptr || item->productData == nullptr)
        return {};

    const auto given = getGivenName (*item);
    return item->productData->getItemID() + (given.isNotEmpty() ? " (" + given + ")" : juce::String());
}

void KvVideoPlayerComponent::showTimes()
{
    // Without an item the rate is 0, and getFrameTime() then gives zeros.
    const auto fps = videoSettings != nullptr ? videoSettings->composition->fps : 0.0;
    const int frame = std::min (timelineBar.getCurrentFrameIndex(), getLastFrame());
    nameReadout.setValue (getNameOf (currentItem));
    playingReadout.setValue (getFrameTime (frame, fps));
    // The total counts frames rather than naming the last: 300 frames at 30 per second are
    // 00:10:00, though the last one is 299.
    totalReadout.setValue (getFrameTime (timelineBar.getFrameCount(), fps));
    frameReadout.setValue (juce::String (frame) + "/" + juce::String (getLastFrame()));

    // paint() writes the last frame's number there. While it plays, that isn't drawn anew for each
    // frame.
    if (! isMoviePlaying())
        repaint (getLocalBounds().withTop (timelineBar.getBottom()));
}

// The number of frames goes first, since getLastFrame() below reads it from the timeline. A loaded
// item keeps its place as far as the new length allows, another starts at its in point.
void KvVideoPlayerComponent::takeLength()
{
    timelineBar.setFrameCount ((int) videoSettings->composition->duration);
    timelineBar.setCurrentInOutPoints ((int) videoSettings->inPoint, (int) videoSettings->outPoint);
    timelineBar.setValue (isLoaded() ? std::min (timelineBar.getCurrentFrameIndex(), getLastFrame()) : (int) videoSettings->inPoint);
    showTimes();
}

void KvVideoPlayerComponent::RenderingStatus (int nextFrame, float framesPerSecond)
{
    timelineBar.setValue (nextFrame);
    showTimes();

    // The rate is shown for frames that come from memory, or when none are kept there. Otherwise
    // the progress is counted from the in point: with 50 to 150, frame 80 reads 30/100.
    if (previewRenderer->isFetchingFramesfromRam() || ! previewRenderer->IsRamPreviewsEnabled())
        rateReadout.set ("Playing at :", juce::String (framesPerSecond, 1) + " fps");
    else
        rateReadout.set ("Loading frames to RAM :", juce::String (nextFrame - (int) videoSettings->inPoint) + "/"
                                                        + juce::String ((int) videoSettings->outPoint - (int) videoSettings->inPoint));
}

void KvVideoPlayerComponent::RenderingAudioStatus (int percent)
{
    // Shown from 1 to 99 percent. RemoveOpenGLComponent() passes -1 to hide it.
    audioReadout.setValue (juce::String (percent) + "%");
    audioReadout.setVisible (percent > 0 && percent < 100);
    timelineBar.repaint();
}

// The frame is shown as it will be rendered, until the user goes on elsewhere.
void KvVideoPlayerComponent::timelineMoved()
{
    if (! canPlay())
        return;

    // Read first and set again below, so that it holds whatever pausing and leaving mask mode do
    // to the timeline.
    const int frame = timelineBar.getCurrentFrameIndex();

    if (isMoviePlaying())
        Pause();

    // Pause() has just turned the elements on, so this runs after playing too. During further
    // moves the frames are already shown, and it is skipped.
    if (elementMode)
    {
        if (transformCanvas->isMaskMode())
            setMaskMode (false, true);

        const auto pan = transformCanvas->getPan().roundToInt();
        previewRenderer->SetPan (pan.x, pan.y);
        setElementMode (false);
        notifyTarget (framesShown);
    }

    timelineBar.setValue (frame);
    renderFrame (frame);
    showTimes();
}

void KvVideoPlayerComponent::workAreaMoved()
{
    if (! isLoaded())
        return;

    if (isMoviePlaying())
        Pause();

    const auto area = timelineBar.getCurrentInOutPoints();
    videoSettings->inPoint = (float) area.getStart();
    // The end is kept within the last frame.
    videoSettings->outPoint = (float) std::min (area.getEnd(), getLastFrame());

    // LoopedLayers hands the layers the work area together with the dissolve, so moving an end
    // matters to the dissolved frames.
    if (videoSettings->hasCrossDissolve && videoSettings->crossDissolveNumFrames > 0)
        previewRenderer->InitializeRamPreviews();

    markEdited();
    notifyTarget (workAreaChanged);
}

void KvVideoPlayerComponent::markEdited()
{
    currentItem->edited = currentItem->imageChanged = true;
    KvStateManager::getInstance()->setBatchAltered (true);
    SendUpdateThumbnail();
}

//---- Keys

// A tap plays or pauses; while it is held the mouse moves the picture.
void KvVideoPlayerComponent::spaceKey (bool isDown)
{
    constexpr int longestTap = 250;

    // A held key repeats its command; the repeats change nothing and end here.
    if (! isLoaded() || isDown == spaceIsHeld)
        return;

    spaceIsHeld = isDown;

    // The release after this finds neither a timer nor a kept pan mode, so it doesn't start
    // playing again.
    if (isDown && isMoviePlaying())
    {
        Pause();
    }
    else if (isDown)
    {
        startTimer (longestTap);
    }
    else if (isTimerRunning())
    {
        // Released before the 250 ms were over: it was a tap.
        stopTimer();
        Play();
    }
    else if (const auto before = std::exchange (panModeBeforeSpace, {}))
    {
        transformCanvas->SetPanMode (*before);
    }
}

void KvVideoPlayerComponent::timerCallback()
{
    // A timer goes on until it is stopped. That it no longer runs also tells spaceKey() that the
    // key was held, not tapped.
    stopTimer();

    if (! isLoaded())
        return;

    // Kept so that the release brings back the mode the user had, even if that was panning.
    panModeBeforeSpace = transformCanvas->isPanMode();
    transformCanvas->SetPanMode (true);
}

void KvVideoPlayerComponent::globalMenuEvents (int command, const Invocation& invocation)
{
    // The one command here that needs the release of its key as well, to tell a tap from holding.
    if (command == ePlayPause)
        return spaceKey (invocation.isKeyDown);

    if (! isLoaded())
        return;

    // The steps below may lead past either end, as showFrame() limits them.
    const int frame = timelineBar.getCurrentFrameIndex();

    switch (command)
    {
        case eShowFirstFrame:            return showFrame (0);
        case eShowLastFrame:             return showFrame (getLastFrame());
        case eIncrement10FramesAhead:    return showFrame (frame + 10);
        case eIncrement10FramesPrior:    return showFrame (frame - 10);
        case eNudgesOneFrameAhead:       return showFrame (frame + 1);
        case eNudgesOneFramePrior:       return showFrame (frame - 1);
        case eZoomIn:                    return transformCanvas->updateCurrentZoomValue (false);
        case eZoomOut:                   return transformCanvas->updateCurrentZoomValue (true);
        case eScale:                     return setTool (RemixerModelUI::scaleMode);
        case eRotate:                    return setTool (RemixerModelUI::rotateMode);
        case eToggleMasks:               return transformCanvas->toggleMasks();

        case eZoomToFit:
            videoSettings->zoomToFit = true;
            return applyZoom();

        case eToggleMaskMode:
            if (isMoviePlaying())
                Pause();

            return setMaskMode (! transformCanvas->isMaskMode(), true);

        // These are of the canvas.
        case eTogglePan:
            if (elementMode)
                transformCanvas->TogglePanMode();
            return;

        case eSwapCheckerboardandReferenceImages:
            if (elementMode)
                swapBackground();
            return;
    }
}
