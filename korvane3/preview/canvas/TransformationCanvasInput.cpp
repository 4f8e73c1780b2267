// What the mouse and the keyboard do on the canvas.
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preview/canvas/TransformationCanvas.h>
#include <widgetry/OncePerPress.h>

// A picture that takes longer comes when the mouse is released.
static constexpr double longestDrawingInDrag = 30;    // milliseconds

bool TransformationCanvas::ignoresMouse() const
{
    return composition == nullptr || pixelAspectPreview || (handleDisplay == noOutlines && ! panMode);
}

// Needs a composition: the mouse handlers get here after ignoresMouse() has ruled out null. A
// model whose layer is gone can't be edited, and a hidden layer can only while it is the one at
// currentLayerIndex.
bool TransformationCanvas::isEditable (const RemixerModelUI& model) const
{
    const auto* layer = composition->GetLayerWithUniqueID (model.layerId);
    return layer != nullptr && (layer->visible || layer->index == currentLayerIndex);
}

RemixerModelUI* TransformationCanvas::editedModel() const
{
    if (maskMode)
        return currentMaskModel();

    auto* model = selectedModel();
    return model != nullptr && isEditable (*model) ? model : nullptr;
}

//---- Mouse

// Another mask or layer under the mouse, which becomes the current one.
RemixerModelUI* TransformationCanvas::pick (const juce::MouseEvent& event)
{
    if (maskMode)
    {
        if (const auto* shapes = masks())
            for (int i = 0; i < shapes->size(); ++i)
                if ((*shapes)[i]->isInsideRemixer (event.position))
                {
                    currentMask = i;
                    sendSynchronousChangeMessage ({ TCanvasMsg::maskSelected, i });
                    return currentMaskModel();
                }

        return nullptr;
    }

    // The topmost layer comes first, so where layers overlap the upper one is hit. Those that
    // can't be edited let the click through.
    for (const auto& model : layerModels)
        if (isEditable (*model) && model->isInsideRemixer (event.position))
        {
            // The id is copied and the model looked up again at the end, so nothing depends on the
            // loop's reference once the selection and the listeners have run.
            const auto id = model->layerId;
            SelectLayerRemixerWithID (id);
            sendSynchronousChangeMessage ({ TCanvasMsg::layerSelected, 0, id });
            return selectedModel();
        }

    return nullptr;
}

void TransformationCanvas::mouseDown (const juce::MouseEvent& event)
{
    // Reset even for a press that is then ignored, or mouseUp() could act on what an earlier press
    // left. Pan mode needs lastMouse, too, as the start of its first step.
    pressHitModel = wasDragged = false;
    lastMouse = event.position;

    if (ignoresMouse() || panMode)
        return;

    auto* model = editedModel();

    // What is edited already comes first: it can be grabbed from just outside its shape, or where
    // it lies below others, without losing the selection. Others have to be hit inside.
    if (model == nullptr || ! (model->isInRemixerProximity (event.position) || model->isInsideRemixer (event.position)))
        model = pick (event);

    if (model == nullptr)
        return;

    pressHitModel = model->mouseDown (event);
    repaint();
}

// What was done by hand no longer follows the size of the canvas.
static void unfit (Layer& layer)
{
    if (auto* data = LayerUserData::of (layer))
    {
        data->scaleType = kActualSize;
        data->transformationPresetName = "Custom";
    }
}

void TransformationCanvas::mouseDrag (const juce::MouseEvent& event)
{
    if (ignoresMouse())
        return;

    // Who clicks in a hurry shakes the mouse by a pixel or two. Who presses for longer moves the layer by as much.
    wasDragged = wasDragged || (event.mouseWasDraggedSinceMouseDown() && event.getDistanceFromDragStart() >= 1);
    // Taken before the returns below, so that each step is counted once and none is lost.
    const auto step = event.position - std::exchange (lastMouse, event.position);

    // The window counts downwards and pan upwards: from (100, 80) to (103, 76) the step is (3,
    // -4), and pan grows by (3, 4).
    if (panMode)
        return setPan (pan + juce::Point<float> (step.x, -step.y));

    auto* model = editedModel();

    if (! pressHitModel || ! wasDragged || model == nullptr)
        return;

    // Once where the outline was and once where it is now; without the first a trail would stay on
    // the screen.
    repaintOutline (*model);
    model->mouseDrag (event);
    repaintOutline (*model);

    // JUCE sends no mouseMove() while a button is down, so the cursor has to be brought up to date
    // here.
    if (event.mods.isCommandDown())
        showCursor (event);

    // Neither pointer is null here: in mask mode the model came out of masks(), which needs a
    // selected layer with user data.
    if (maskMode)
        Utilities::applyMask (*selectedLayer(), *masks());
    else
    {
        // During a drag the model leads and the layer follows; nudge() works the other way round.
        auto& transformation = selectedLayer()->transformation;
        transformation.position.value = model->translation.as<double>();
        transformation.scale.value = model->scale.as<double>();
        transformation.rotationZ.value = model->rotation;
        unfit (*selectedLayer());
    }

    if (drawingTime < longestDrawingInDrag)
        drawFrameSoon();

    if (! maskMode)
        sendSynchronousChangeMessage ({ TCanvasMsg::layerDragged, 0, selectedId });
}

void TransformationCanvas::mouseUp (const juce::MouseEvent& event)
{
    if (ignoresMouse())
        return;

    auto* model = editedModel();
    const bool hasEdited = std::exchange (pressHitModel, false) && model != nullptr;

    if (hasEdited)
        model->mouseUp (event);

    if (! wasDragged)
        return;

    // In pan mode mouseDown() returns before a model can be hit, so the end of a pan is reported
    // here.
    if (! hasEdited)
        return sendSynchronousChangeMessage ({ TCanvasMsg::panned });

    if (maskMode)
    {
        // Set before the synchronous messages, so that listeners see it. applyMask() then cuts all
        // layers, where the steps of the drag cut the selected one.
        masksChanged = true;
        sendSynchronousChangeMessage ({ TCanvasMsg::maskSelected, currentMask });
        return applyMask();
    }

    UpdateTransformationCanvas (shownFrame);
    sendSynchronousChangeMessage ({ TCanvasMsg::layerTransformed, 0, selectedId });
}

void TransformationCanvas::mouseMove (const juce::MouseEvent& event)
{
    if (! ignoresMouse() && ! panMode)
        showCursor (event);
}

void TransformationCanvas::showCursor (const juce::MouseEvent& event)
{
    const auto* model = editedModel();

    switch (model != nullptr ? model->GetCursorType (event) : RemixerModelUI::normalCursor)
    {
        case RemixerModelUI::rotateCursor:             return setMouseCursor (rotateCursor);
        case RemixerModelUI::leftRightCursor:          return setMouseCursor (leftRightCursor);
        case RemixerModelUI::upDownCursor:             return setMouseCursor (juce::MouseCursor::UpDownResizeCursor);
        case RemixerModelUI::fallingDiagonalCursor:    return setMouseCursor (juce::MouseCursor::TopLeftCornerResizeCursor);
        case RemixerModelUI::risingDiagonalCursor:     return setMouseCursor (juce::MouseCursor::TopRightCornerResizeCursor);
        default:                                       return setMouseCursor (juce::MouseCursor::NormalCursor);
    }
}

// With the command key the wheel zooms, and what lies under the mouse stays there.
void TransformationCanvas::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (! event.mods.isCommandDown() || wheel.deltaY == 0)
        return juce::Component::mouseWheelMove (event, wheel);

    // Kept because the next call changes it. Should zoom stay the same, the factor below is 1 and
    // pan doesn't move.
    const auto former = zoom;
    updateCurrentZoomValue (wheel.deltaY < 0);

    const auto fromMiddle = event.position - getLocalBounds().getCentre().toFloat();
    const juce::Point<float> mouse (fromMiddle.x, -fromMiddle.y);
    // Along one axis: with the mouse at 200, pan 50 and zoom going from 0.5 to 1, pan becomes 200
    // - 150 * 2 = -100. The point under the mouse was 150 / 0.5 = 300 from the middle of the
    // picture and is now 300 / 1, the same.
    setPan (mouse - (mouse - pan) * (float) (zoom / former));
    sendSynchronousChangeMessage ({ TCanvasMsg::panned });
}

//---- Keyboard

// The window hears the keys that nothing else in it wants.
void TransformationCanvas::parentHierarchyChanged()
{
    // getTopLevelComponent() returns the canvas itself when it has no parent, and that is no
    // window to listen to.
    auto* window = getParentComponent() != nullptr ? getTopLevelComponent() : nullptr;

    if (window == keySource)
        return;

    // The SafePointer turns null when the window is deleted, so the listener is taken only from
    // one that still exists.
    if (keySource != nullptr)
        keySource->removeKeyListener (this);

    if (window != nullptr)
        window->addKeyListener (this);

    keySource = window;
}

bool TransformationCanvas::keyPressed (const juce::KeyPress& key, juce::Component*)
{
    if (composition == nullptr || ! isShowing() || KvStateManager::getInstance()->getActiveWindowState() != kSettingsCard)
        return false;

    const auto mods = key.getModifiers();

    // Comes before the test of the focus, so it works from a field or a button, too. The outlines
    // go from all to none to the selected one and back to all.
    if (mods.isCommandDown() && mods.isShiftDown() && juce::CharacterFunctions::toLowerCase ((juce::juce_wchar) key.getKeyCode()) == 'h')
    {
        handleDisplay = (HandleDisplay) ((handleDisplay + 1) % 3);
        repaint();
        return true;
    }

    // With Return a field gives the keyboard to nobody. Who corrects what he typed there, or is at a button, doesn't mean the picture.
    const auto* inUse = getCurrentlyFocusedComponent();

    if (inUse == nullptr || dynamic_cast<const juce::Label*> (inUse) != nullptr || dynamic_cast<const juce::Button*> (inUse) != nullptr)
        return false;

    return nudge (key) || sendKey (key);
}

// By one pixel of the window, or by ten.
bool TransformationCanvas::nudge (const juce::KeyPress& key)
{
    static const std::map<int, juce::Point<double>> directions
    {
        { juce::KeyPress::leftKey, { -1, 0 } }, { juce::KeyPress::rightKey, { 1, 0 } }, { juce::KeyPress::upKey, { 0, 1 } },
        { juce::KeyPress::downKey, { 0, -1 } }
    };

    const auto direction = directions.find (key.getKeyCode());
    auto* layer = selectedLayer();

    // In mask mode the arrows are left alone, since they would move the layer and not the mask.
    if (direction == directions.end() || key.getModifiers().isCommandDown() || layer == nullptr || maskMode)
        return false;

    // A pixel of the window is 1 / zoom in the composition: at zoom 0.5 an arrow moves the layer
    // by 2, with Shift by 20. Up is positive.
    const auto step = direction->second * ((key.getModifiers().isShiftDown() ? 10 : 1) / zoom);
    auto& position = layer->transformation.position.value;
    position = position + Vector3<double> { step.x, step.y, 0 };
    unfit (*layer);

    updateFromVideoSetting (selectedId);
    drawFrameSoon();

    // The next click may show another item.
    sendSynchronousChangeMessage ({ TCanvasMsg::layerTransformed, TCanvasMsg::byKey, selectedId });
    return true;
}

// Keys whose work the panels do.
bool TransformationCanvas::sendKey (const juce::KeyPress& key)
{
    const auto mods = key.getModifiers();
    const int code = key.getKeyCode();
    const bool plain = ! mods.isCommandDown() && ! mods.isShiftDown();
    const bool deletes = plain && (code == juce::KeyPress::deleteKey || code == juce::KeyPress::backspaceKey);

    // Taken even when there is no current mask: a Delete that went on from here would ask for the
    // layer to be removed.
    if (deletes && maskMode)
    {
        if (currentMaskModel() != nullptr)
            oncePerPress (*this, [this]
            {
                // Synchronous, so that a listener that removes the mask has done so before the
                // layers are cut by those that are left.
                sendSynchronousChangeMessage ({ TCanvasMsg::deleteMask, currentMask });
                applyMask();
            });

        return true;
    }

    std::optional<TCanvasMsg::Code> request;

    if (deletes)                                                        request = TCanvasMsg::deleteLayer;
    else if (mods.isCommandDown() && ! mods.isShiftDown()
              && (code == 'd' || code == 'D'))                          request = TCanvasMsg::duplicateLayer;
    else if (mods.isShiftDown() && code == '}')     request = mods.isAltDown() ? TCanvasMsg::layerToTop : TCanvasMsg::layerUp;
    else if (mods.isShiftDown() && code == '{')     request = mods.isAltDown() ? TCanvasMsg::layerToBottom : TCanvasMsg::layerDown;

    if (! request || selectedLayer() == nullptr)
        return false;

    // A key that is held down comes again and again. Duplicating and moving up or down repeat with
    // it; deleting goes through oncePerPress().
    const auto send = [&] { sendChangeMessage ({ *request, 0, selectedId }); };
    *request == TCanvasMsg::deleteLayer ? oncePerPress (*this, send) : send();
    return true;
}
