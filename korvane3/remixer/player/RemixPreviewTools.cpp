// What the canvas, the tool bars and the panels of the settings card do with the remix preview.
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/remixer/player/RemixPreview.h>
#include <widgetry/dialogs/MessageDialog.h>

using namespace SettingsMessage;

//---- Tools

void KvVideoPlayerComponent::setTool (RemixerModelUI::TransformationMode mode)
{
    // Pan mode can only be toggled, so it is tested first; without the test, choosing a tool would
    // switch panning on when it was off.
    if (transformCanvas->isPanMode())
        transformCanvas->TogglePanMode();

    transformCanvas->setMode (mode);
}

// While masks are edited, one doesn't see where the layers go.
bool KvVideoPlayerComponent::isWithinStep() const    { return isLoaded() && (loopedLayers != nullptr || transformCanvas->isMaskMode()); }

juce::Uuid KvVideoPlayerComponent::getNudgedLayer() const
{
    // A nudge counts only while the list's number of changes is the one noted in layerTransformed.
    // Noted at 12, the layer is returned while the count is 12; at 13 the result is the null id.
    return KvStateManager::getInstance()->getBatchChanges() == changesByNudge ? nudgedLayer : juce::Uuid::null();
}

// Buttons of the layer tools and of the mask tools lead to the same canvas modes. A name that
// isn't listed does nothing.
void KvVideoPlayerComponent::topToolUsed (const juce::String& tool)
{
    if (tool == "Undo" || tool == "Redo")
        undoSettings (tool == "Redo");
    else if (tool == "maskButton")
        setMaskMode (true, true);
    else if (tool == "Rotate" || tool == "rotateMaskButton")
        setTool (RemixerModelUI::rotateMode);
    else if (tool == "Scale" || tool == "scaleMaskButton")
        setTool (RemixerModelUI::scaleMode);
    else if (tool == "moveButton" || tool == "moveMaskButton")
        setTool (RemixerModelUI::moveMode);
}

void KvVideoPlayerComponent::changeListenerCallback (const ToolBarMessage& message)
{
    // Tool bars can send while no item or renderer is there, and the cases below use both without
    // further tests.
    if (! isLoaded())
        return;

    switch (message.code)
    {
        case ToolBarMessage::buttonClicked:        return topToolUsed (message.control);
        case ToolBarMessage::backgroundChosen:     return chooseBackground (bottomToolBar.GetCurrentCanvasBGStatus());

        case ToolBarMessage::panDoubleClicked:
            fitToWindow();
            return applyZoom();

        case ToolBarMessage::fitChosen:
            // This asks for fitting through the item's settings, where setZoom ends it once the
            // user picks a factor.
            videoSettings->zoomToFit = true;
            return applyZoom();

        case ToolBarMessage::controlUsed:
            if (message.control == "Pan Button")
                transformCanvas->TogglePanMode();
            else if (message.control == "Zoom Percentage")
                setZoom (bottomToolBar.getZoomPercent() / 100);
            else
            {
                // The canvas holds the state that is switched. Canvas and renderer get the same
                // value, or the layers and the rendered picture would differ in shape.
                const bool on = ! transformCanvas->isPixelAspectPreview();
                transformCanvas->setPixelAspectPreview (on);
                previewRenderer->ShouldCorrectPixelAspectRatio (on);
            }
            return;

        case ToolBarMessage::playOrPause:          return isMoviePlaying() ? Pause() : Play();
        // Steps count from the timeline's frame: at frame 40, a message with -1 asks for frame 39.
        case ToolBarMessage::stepFrames:           return showFrame (timelineBar.getCurrentFrameIndex() + message.frames);
        // Here -1 stands for the last frame and other values for the first, unlike the relative
        // steps above.
        case ToolBarMessage::jump:                 return showFrame (message.frames == -1 ? getLastFrame() : 0);

        case ToolBarMessage::previewQuality:
        case ToolBarMessage::previewResolution:    return;    // of players that draw text
    }
}

//---- The canvas

void KvVideoPlayerComponent::changeListenerCallback (const TCanvasMsg& message)
{
    if (! isLoaded())
        return;

    // A copy, since notifyTarget is given its address and the message is const. It lives until
    // this call returns, so a receiver must not keep the pointer.
    auto id = message.layerId;

    switch (message.code)
    {
        case TCanvasMsg::masksApplied:
            videoSettings->MasksChanged();
            compositionChanged();
            return;

        // During a drag just the settings are told. Marking the item, telling the panels and
        // dropping the kept frames wait for layerTransformed.
        case TCanvasMsg::layerDragged:
            videoSettings->TransformationChanged();
            return;

        case TCanvasMsg::layerTransformed:
            videoSettings->TransformationChanged();
            markEdited();
            notifyTarget (transformationEdited, &id);
            UpdateTransformationToPanel();
            compositionChanged();
            nudgedLayer = message.value == TCanvasMsg::byKey ? id : juce::Uuid::null();
            // Read after the steps above, so that changes counted by them don't make this nudge
            // look outdated in getNudgedLayer.
            changesByNudge = KvStateManager::getInstance()->getBatchChanges();
            return;

        case TCanvasMsg::rotateChosen:     return topToolBar.toggleButtonState (true, false);
        case TCanvasMsg::scaleChosen:      return topToolBar.toggleButtonState (false, true);
        case TCanvasMsg::panOff:
            bottomToolBar.togglePanButtonState (false);
            // Panning had released both buttons, so they are set again from the canvas's mode. In
            // move mode both stay up.
            return topToolBar.toggleButtonState (transformCanvas->getMode() == RemixerModelUI::rotateMode,
                                                 transformCanvas->getMode() == RemixerModelUI::scaleMode);

        case TCanvasMsg::panOn:
            bottomToolBar.togglePanButtonState (true);
            return topToolBar.toggleButtonState (false, false);

        case TCanvasMsg::panned:
        {
            // The settings keep whole pixels: a pan of 12.6 is stored as 13.
            const auto pan = transformCanvas->getPan().roundToInt();
            videoSettings->panX = pan.x;
            videoSettings->panY = pan.y;
            return;
        }

        case TCanvasMsg::zoomed:           return setZoom (transformCanvas->getZoom());

        case TCanvasMsg::layerSelected:
            notifyTarget (layerChosenOnCanvas, &id);
            notifyTarget (SettingsMessage::layerSelected, &id);    // its panel comes to the front
            UpdateTransformationPanel();
            return;

        // In this message and the next, the value is the index of a mask, and that is sent on
        // instead of the layer's id.
        case TCanvasMsg::deleteMask:
        {
            int index = message.value;
            notifyTarget (maskRemoved, &index);
            return;
        }

        case TCanvasMsg::maskSelected:
        {
            int index = message.value;
            notifyTarget (maskTouched, &index);
            return;
        }

        // The layer list carries them out.
        case TCanvasMsg::deleteLayer:
        case TCanvasMsg::duplicateLayer:
        case TCanvasMsg::layerToTop:
        case TCanvasMsg::layerToBottom:
        case TCanvasMsg::layerUp:
        case TCanvasMsg::layerDown:
            // The code is passed on by its number, so these six must have equal values in both
            // enumerations. Renumbering one alone would make the layer list carry out another
            // command.
            notifyTarget ((VIDEOSETTINGS_MSG) (int) message.code, &id);
            return;
    }
}

//---- Masks

void KvVideoPlayerComponent::setMaskMode (bool on, bool notify)
{
    // Asking for the mode that is already on must do nothing: a second backup would overwrite the
    // first with edited masks, and Cancel could no longer bring back the old ones.
    if (! isLoaded() || transformCanvas->isMaskMode() == on)
        return;

    if (on)
        maskBackups.take (*videoSettings->composition);
    else if (transformCanvas->masksChanged)
    {
        // A reference, so the assignment below changes the user's preference itself.
        auto& shouldAsk = KvUserPreferences::getInstance()->general().notifyOnApplyMask;
        bool isTicked = false;
        // The tests run from left to right: with asking switched off no dialog appears and the
        // changes are kept. Cancel gives them up, except when the program is already quitting.
        const bool keep = ! shouldAsk
                       || Utilities::showErrorMessageDialog (TzDialogConfirmation, "Do you wish to apply the changes done in mask mode?",
                                                             Utilities::kButtonsOKCancelDontShow, &isTicked) != 0
                       || juce::MessageManager::getInstance()->hasStopMessageBeenSent();    // nobody has given them up
        // This can only switch asking off. The tick counts with either answer, and from then on
        // changes are kept without a question.
        shouldAsk = shouldAsk && ! isTicked;

        // The item or the renderer may have gone while the dialog was open, and the lines below
        // use both.
        if (! isLoaded())
            return;

        if (! keep)
        {
            transformCanvas->applyMask();
            markEdited();
            // The order matters: the edited masks are applied and noted before the backup replaces
            // them. Noted after the restoring, the step would hold the old masks and the edits
            // would be lost.
            noteSettings();    // Escape was perhaps meant for the question alone: "Undo" has them
            maskBackups.restore (*videoSettings->composition);
        }

        transformCanvas->applyMask();
        markEdited();
        notifyTarget (keep ? maskChanged : masksRestored);
    }

    // Dropped only after a possible restore above; the next start of mask mode takes new ones.
    if (! on)
        maskBackups.clear();

    // Reset in both directions, so that leaving without a further change asks nothing.
    transformCanvas->masksChanged = false;
    transformCanvas->setMaskMode (on);
    remixerTabButton.setToggleState (! on, juce::dontSendNotification);
    maskModeTabButton.setToggleState (on, juce::dontSendNotification);
    topToolBar.shouldSupportUndoRedo (! on);
    applyZoom();

    // The caller passes false when the order came from a panel, so that it isn't sent back as
    // news.
    if (notify)
        notifyTarget (on ? maskModeStarted : maskModeEnded);
}

// What is saved becomes the state that Cancel returns to. Masks edited, saved and edited again
// lose just the second edit, and leaving right after saving asks nothing.
void KvVideoPlayerComponent::noteSaved()
{
    if (! isLoaded() || ! transformCanvas->isMaskMode())
        return;

    maskBackups.take (*videoSettings->composition);
    transformCanvas->masksChanged = false;
}

//---- What the panels tell

// Kept frames show it as it was; and only as many are played as the list of them has places.
void KvVideoPlayerComponent::compositionChanged()
{
    previewRenderer->InitializeRamPreviews();
    triggerAsyncUpdate();
}

// Brings the canvas, the timeline and the renderer in line with settings that a panel has already
// changed. The last argument is left as it is, so this never stops a message from going on.
void KvVideoPlayerComponent::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&)
{
    // This must come before the test of isLoaded: an item with settings but no renderer fails that
    // one too, and its length would then not be taken.
    if (isPreviewMissing())
        return takeLength();

    if (! isLoaded())
        return;

    auto& canvas = *transformCanvas;
    const auto& composition = *videoSettings->composition;
    // With a layer's id in the data just that layer is rebuilt, otherwise all are.
    const auto rebuildLayers = [&]
    {
        if (const auto* id = data.as<juce::Uuid>())
            canvas.updateFromVideoSetting (*id);
        else
            canvas.updateFromVideoSetting();
    };

    switch (code)
    {
        case backToElements:
            return Pause();

        case effectAdded:
        case effectChanged:
            canvas.updateFromVideoSetting();      // the list of layers tells of new ones in this way, too
            UpdateTransformationToPanel();
            markEdited();
            return compositionChanged();

        case opacityChanged:
        case transformationPreset:
        case transformationEdited:
        case layerEditedOnCanvas:
        case rotationChanged:
        case horizontalScaleChanged:
        case verticalScaleChanged:
        case positionChanged:
            rebuildLayers();
            markEdited();
            return compositionChanged();

        case compositionReset:
            canvas.updateFromVideoSetting();
            canvas.resetEverything();
            markEdited();
            return compositionChanged();

        case canvasSizeChanged:
        case videoFormatChanged:
        case outputFormatChanged:
        case pixelAspectChanged:
            applyResolution();
            canvas.CanvasSizeChanged();
            canvas.PixelAspectChanged();
            canvas.updateFromVideoSetting();

            // Frames count from 0, so the index must stay below the duration. If 300 frames become
            // 150, frame 200 goes back to 0 while frame 100 stays.
            if (timelineBar.getCurrentFrameIndex() >= (int) composition.duration)    // fewer frames a second
                timelineBar.setValue (0);

            takeLength();
            resized();
            return compositionChanged();

        case workAreaChanged:
            timelineBar.setCurrentInOutPoints ((int) videoSettings->inPoint, (int) videoSettings->outPoint);

            // The work area's ends matter to the kept frames only through a cross dissolve.
            // Without one they stay usable and aren't thrown away.
            if (videoSettings->hasCrossDissolve && videoSettings->crossDissolveNumFrames > 0)
                compositionChanged();
            return;

        case crossDissolveChanged:
            return compositionChanged();

        case durationChanged:
        {
            // Data, if there is some, is the factor by which the length changed: frame 100 with
            // 0.5 becomes 50. Without data the work area's start is shown. This is worked out
            // before takeLength touches the timeline.
            const int frame = data.isEmpty() ? (int) videoSettings->inPoint
                                             : (int) ((float) timelineBar.getCurrentFrameIndex() * data.valueOr (1.0f));
            openShownLayers (composition);
            takeLength();
            // The limit is the new last frame, hence after takeLength: a result of 300 with a last
            // frame of 299 shows 299.
            timelineBar.setValue (std::min (frame, getLastFrame()));
            showTimes();
            return compositionChanged();
        }

        case audioOptionChanged:
        case soundEffectSwitched:
            return showTimes();    // the sound itself is made anew whenever it plays

        case maskModeStarted:
        case maskModeEnded:
            return setMaskMode (code == maskModeStarted, false);

        case maskAdded:
            // The mode starts first, so the backup is taken before the canvas gets the mask. If it
            // is already on, the earlier backup stays.
            setMaskMode (true, true);

            // The model is moved out of the sender's pointer, so nobody may count on finding it
            // there afterwards.
            if (auto* model = data.as<std::unique_ptr<RemixerModelUI>>())
                canvas.AddMask (std::move (*model));
            return compositionChanged();

        case maskTouched:
            canvas.setCurrentMaskRemixer (data.valueOr (-1));
            // Touching a mask counts as a change, so leaving mask mode will ask.
            canvas.masksChanged = true;
            return;

        case maskRemoved:
            // deleteMasks takes no index, so the mask must first be made the current one. If that
            // fails, as it may for the -1 of a message without an index, nothing is deleted.
            if (canvas.setCurrentMaskRemixer (data.valueOr (-1)))
                canvas.deleteMasks();
            return compositionChanged();

        case maskChanged:
            canvas.applyMask();
            // Outside mask mode there is no backup and no question on leaving, so the flag stays
            // off there.
            canvas.masksChanged = canvas.isMaskMode();
            return compositionChanged();

        case allMasksRemoved:
            canvas.deleteAllMasks();
            return compositionChanged();

        case aspectPreviewSwitched:
            return previewRenderer->ShouldCorrectPixelAspectRatio (data.valueOr (false));

        case SettingsMessage::swapBackground:
            return swapBackground();

        case SettingsMessage::layerSelected:
            if (const auto* id = data.as<juce::Uuid>())
            {
                canvas.SelectLayerRemixerWithID (*id);
                UpdateTransformationPanel();
            }
            return;

        default:
            return;
    }
}
