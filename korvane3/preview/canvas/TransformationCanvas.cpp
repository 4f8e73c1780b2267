/*
 * Shows a frame of a composition with the outlines and handles of its layers above it, or in mask
 * mode the selected layer alone with its masks. Models stand for the layers on screen:
 * updateFromVideoSetting() fills them from the composition, and updateView() gives them, the masks
 * and the backdrop one common transform to the window. drawFrame() makes the picture and hands it
 * to the backdrop, either at once or later through a timer. The selection is kept as a layer's id,
 * so it survives the rebuilding of the models.
 */
#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/preview/canvas/TransformationCanvas.h>
#include <mediagate/StillConversion.h>
#include <motionstage/scene/Project.h>
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/SkinImage.h>

static Source* sourceOf (const Layer& layer)    { return Project::GetInstance().GetSourceWithId (layer.GetSourceId()); }

TransformationCanvas::TransformationCanvas()
    : rotateCursor (makeSkinCursor ("cursor_rotate.png"_skin, { 8, 8 })),
    leftRightCursor (makeSkinCursor ("cursor_leftRightResizer.png"_skin, { 10, 4 }))
{
    setOpaque (true);
    setWantsKeyboardFocus (true);
    addAndMakeVisible (backdrop);
}

TransformationCanvas::~TransformationCanvas()
{
    // The source of the keys would otherwise go on calling a deleted listener.
    if (keySource != nullptr)
        keySource->removeKeyListener (this);
}

//---- The composition

void TransformationCanvas::setVideoItemSettings (Composition* newComposition, PreviewRenderer* renderer)
{
    composition = newComposition;
    previewRenderer = renderer;
    // The models go first, because updateFromVideoSetting() would reuse those with a matching id.
    layerModels.clear();
    layerPixels.reset();
    selectedId = juce::Uuid::null();
    currentMask = -1;
    maskMode = false;
    shownFrame = 0;
    backdrop.setFrame ({});
    updateFromVideoSetting();
    cutLayers();

    // Comes after the models are made: a layer without one can't be selected, and the selection
    // would stay empty.
    if (const auto* first = composition != nullptr ? composition->GetLayerAt (currentLayerIndex) : nullptr)
        SelectLayerRemixerWithID (first->uniqueId);

    updateView();
}

void TransformationCanvas::placeModel (RemixerModelUI& model, const Layer& layer)
{
    // The width is in square pixels: 720 with an aspect ratio of 1.5 becomes 1080. Without a
    // source the model keeps its former bounds.
    if (const auto* source = sourceOf (layer))
        model.setBounds ((int) (source->width * source->aspectRatio), source->height);

    model.setAspectCorrection ((float) composition->pixelAspect);
    const auto &position = layer.transformation.position.value, &scale = layer.transformation.scale.value;
    model.scaleRemixer ((float) scale.x, (float) scale.y);
    model.rotateAxis ((float) layer.transformation.rotationZ.value);
    model.translateRemixer ((float) position.x, (float) position.y, (float) position.z);
}

void TransformationCanvas::updateFromVideoSetting (const juce::Uuid& layerId)
{
    auto* model = GetLayerRemixerWithID (layerId);

    if (const auto* layer = composition != nullptr ? composition->GetLayerWithUniqueID (layerId) : nullptr; layer != nullptr
         && model != nullptr)
    {
        // Repaints twice, since the outline leaves one place and appears in another.
        repaintOutline (*model);
        placeModel (*model, *layer);
        repaintOutline (*model);
    }
}

// Layers may have been added, moved or deleted. The others keep their models, of which the mouse may hold one.
void TransformationCanvas::updateFromVideoSetting()
{
    auto former = std::exchange (layerModels, {});

    if (composition != nullptr)
        for (auto* layer : composition->GetAllLayers())
        {
            // Such layers get no model, so they can't be selected, and positions among the models
            // can differ from positions among the layers.
            if (! layer->createUI || sourceOf (*layer) == nullptr)
                continue;

            // A model that was moved out leaves a null pointer in `former`, hence the check.
            // Moving the pointer keeps the model's address, so whoever holds it isn't disturbed.
            const auto kept = std::find_if (former.begin(), former.end(),
                                            [&] (auto& m) { return m != nullptr && m->layerId == layer->uniqueId; });
            auto& model = layerModels.emplace_back (kept != former.end() ? std::move (*kept) : std::make_unique<RemixerModelUI>());

            if (kept == former.end())
            {
                model->layerId = layer->uniqueId;
                // Kept models already have the tool from setMode(); a new one must be told.
                model->mode = mode;
            }

            placeModel (*model, *layer);
        }

    // The selected layer may be the one that was deleted, or may have lost its source.
    if (selectedModel() == nullptr)
        selectedId = juce::Uuid::null();

    updateView();
}

void TransformationCanvas::CanvasSizeChanged()
{
    if (composition == nullptr)
        return;

    updateView();
    UpdateTransformationCanvas (shownFrame);
}

void TransformationCanvas::PixelAspectChanged()
{
    updateFromVideoSetting();
    CanvasSizeChanged();
}

//---- Selection

RemixerModelUI* TransformationCanvas::GetLayerRemixerWithID (const juce::Uuid& id) const
{
    const auto found = std::find_if (layerModels.begin(), layerModels.end(), [&] (auto& model) { return model->layerId == id; });
    return found != layerModels.end() ? found->get() : nullptr;
}

void TransformationCanvas::SelectLayerRemixerWithID (const juce::Uuid& id)
{
    // An id without a model clears the selection.
    const auto former = std::exchange (selectedId, GetLayerRemixerWithID (id) != nullptr ? id : juce::Uuid::null());

    // Another layer starts with its last mask: of three masks that is index 2, and with none the
    // result is -1. Selecting the same layer again keeps a mask that is still there.
    if (selectedId != former || currentMaskModel() == nullptr)
        currentMask = masks() != nullptr ? (int) masks()->size() - 1 : -1;

    updateView();

    // The picture depends on the selection only in mask mode, where it shows that layer alone.
    if (maskMode && selectedId != former)
        UpdateTransformationCanvas (shownFrame);
}

juce::Uuid TransformationCanvas::GetSelectedLayer() const    { return selectedId; }

int TransformationCanvas::getSelectedPosition() const
{
    // The position counts models, not layers: if the second of three layers has no model, the
    // third has position 1. selectLayerAt() takes the same count.
    const auto found = std::find_if (layerModels.begin(), layerModels.end(), [&] (auto& model) { return model->layerId == selectedId; });
    return found != layerModels.end() ? (int) (found - layerModels.begin()) : -1;
}

void TransformationCanvas::selectLayerAt (int position)
{
    if (juce::isPositiveAndBelow (position, (int) layerModels.size()))
        SelectLayerRemixerWithID (layerModels[(size_t) position]->layerId);
}

Layer* TransformationCanvas::selectedLayer() const
{
    return composition != nullptr && selectedModel() != nullptr ? composition->GetLayerWithUniqueID (selectedId) : nullptr;
}

//---- Tools

void TransformationCanvas::setMode (RemixerModelUI::TransformationMode newMode)
{
    mode = newMode;

    for (auto& model : layerModels)
        model->mode = mode;

    // Masks are models of their own, apart from those of the layers, and need the tool as well.
    if (auto* shapes = masks())
        for (auto* shape : *shapes)
            shape->mode = mode;

    if (mode == RemixerModelUI::rotateMode)    sendSynchronousChangeMessage ({ TCanvasMsg::rotateChosen });
    if (mode == RemixerModelUI::scaleMode)     sendSynchronousChangeMessage ({ TCanvasMsg::scaleChosen });

    // Choosing a tool ends panning, and listeners hear of it through TogglePanMode(). In mask mode
    // panning stays on.
    if (panMode && ! maskMode)
        TogglePanMode();
}

void TransformationCanvas::SetPanMode (bool on)
{
    // Tells no listeners, unlike TogglePanMode(), so a caller that sets the mode from outside gets
    // no message back.
    panMode = on;
    setMouseCursor (on ? juce::MouseCursor::DraggingHandCursor : juce::MouseCursor::NormalCursor);
}

void TransformationCanvas::TogglePanMode()
{
    SetPanMode (! panMode);
    sendSynchronousChangeMessage ({ panMode ? TCanvasMsg::panOn : TCanvasMsg::panOff });
}

void TransformationCanvas::resetEverything()
{
    auto* layer = selectedLayer();

    if (layer == nullptr)
        return;

    auto& t = layer->transformation;
    t.position.value = {};
    // Only the flat part of the scale is reset; its depth keeps its value. The position loses all
    // three coordinates.
    t.scale.value = { 1, 1, t.scale.value.z };
    t.rotationZ.value = 0;
    setMaskMode (false);
    updateFromVideoSetting (selectedId);
}

//---- View

void TransformationCanvas::setZoom (double factor)
{
    zoom = factor;
    updateView();
}

void TransformationCanvas::updateCurrentZoomValue (bool smaller)
{
    // The steps come in percent while `zoom` is a factor: 50 becomes 0.5.
    setZoom ((smaller ? KvDataModel::getNextZoomInValue (zoom) : KvDataModel::getNextZoomOutValue (zoom)) / 100);
    sendSynchronousChangeMessage ({ TCanvasMsg::zoomed });
}

void TransformationCanvas::setPan (juce::Point<float> newPan)
{
    pan = newPan;
    updateView();
}

void TransformationCanvas::setPixelAspectPreview (bool on)
{
    pixelAspectPreview = on;
    updateView();
}

void TransformationCanvas::SetCheckerBoardState (bool on)
{
    backdrop.changeLook ([&] (auto& look) { look.hasCheckerBoard = on; });
}

// Made opaque because the backdrop fills its whole area with this colour and nothing behind it is
// drawn.
void TransformationCanvas::SetOnScreenClearColour (juce::Colour colour)
{
    backdrop.changeLook ([&] (auto& look) { look.around = colour.withAlpha (1.0f); });
}

juce::Point<int> TransformationCanvas::getShownSize() const
{
    if (composition == nullptr)
        return {};

    // The masks lie on the source's own pixels, so its size counts here. With no selected layer,
    // or no source for it, the composition's size is used.
    if (maskMode)
        if (const auto* layer = selectedLayer())
            if (const auto* source = sourceOf (*layer))
                return { source->width, source->height };

    return { composition->width, composition->height };
}

// The space of the models has its origin in the middle, and y upwards.
void TransformationCanvas::updateView()
{
    const auto widening = pixelAspectPreview && composition != nullptr ? (float) composition->pixelAspect : 1.0f;
    const auto scale = (float) zoom;
    // The negative scale turns y over, and so pan.y is negated, too: a positive one moves the
    // picture up. With zoom 0.5, no pan and no widening, the point (100, 50) lands at (450, 275)
    // in a window of 800 x 600.
    const auto toWindow = juce::AffineTransform::scale (scale * widening, -scale)
                              .translated (getLocalBounds().toFloat().getCentre() + juce::Point<float> (pan.x, -pan.y));

    for (auto& model : layerModels)
        model->toWindow = toWindow;

    if (auto* shapes = masks())
        for (auto* shape : *shapes)
            shape->toWindow = toWindow;

    const auto size = getShownSize().toFloat();
    backdrop.changeLook ([&] (auto& look)
    {
        // Uses the same transform as the models, so picture and outlines can't drift apart. 1920 x
        // 1080 at zoom 0.5 covers 960 x 540 around the middle of the window, moved by the pan.
        look.bounds = juce::Rectangle<float> (size.x, size.y).withCentre ({}).transformedBy (toWindow);

        if (composition != nullptr)
            look.behind = composition->bgColor;
    });

    repaint();
}

void TransformationCanvas::resized()
{
    // The centre of the window is part of the transform, so each new size needs a new view.
    backdrop.setBounds (getLocalBounds());
    updateView();
}

//---- Drawing

void TransformationCanvas::UpdateTransformationCanvas (int frame)
{
    // Remembered because later drawings, such as those after a change of size or selection, ask
    // for the same frame.
    shownFrame = frame;
    drawFrame();

    // While the user scrubs, every frame asked for is seen.
    if (auto* peer = getPeer())
        peer->performAnyPendingRepaintsNow();
}

// An element's entry, loop and exit have the same masks. Only one of them is selected, and each has its own frames.
static Layer& partShownAt (int frame, Layer& selected, const Composition& composition)
{
    // Both ends belong to the part: with 10 and 20, frames 10 and 20 are still shown.
    const auto isShown = [frame] (const Layer& part) { return part.visible && part.inPoint <= frame && frame <= part.outPoint; };

    // Falls back only to parts without a model, the first shown one in the order of the layers. If
    // there is none, the selected layer is drawn after all.
    if (! isShown (selected))
        for (auto* part : composition.GetAllLayers())
            if (! part->createUI && isShown (*part))
                return *part;

    return selected;
}

// Photos can have far more pixels than the window, and each drawing goes over all of them.
void TransformationCanvas::drawLayer (Layer& layer)
{
    constexpr juce::int64 mostPixels = 1 << 24;
    const juce::Point whole (layer.getWidth(), layer.getHeight());
    const auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId());
    const bool mayBeReduced = source != nullptr && source->type == SOURCE_TYPE::image && source->matteSource == nullptr;
    auto shown = whole;

    // Halves until the limit of 16,777,216 pixels is kept: 8000 x 6000 has 48 million, 4000 x 3000
    // has 12 million and stays. The product is taken in 64 bits, as it can overflow an int.
    // Anything but a still without a matte keeps its full size.
    while (mayBeReduced && (juce::int64) shown.x * shown.y > mostPixels)
        shown /= 2;

    layerPixels.draw ([&] (int step)
    {
        // Reported like any other lack of memory: drawFrame() catches it and the former picture
        // stays.
        if (! layerPicture.setFrameSize (shown.x, shown.y))
            throw std::bad_alloc();

        const auto scale = layer.ReadFrame (layerPicture, shownFrame, composition);
        // A step of 4 turns 4000 x 3000 into 1000 x 750. At least one pixel is left, as a side of
        // 3 would otherwise become 0.
        const auto drawn = juce::Point (std::max (1, shown.x / step), std::max (1, shown.y / step));

        if (step > 1)
            layerPicture.resample (drawn.x, drawn.y, FILTER_BILINEAR);

        // The scale grows by what was taken away: for a layer of 8000 x 6000 drawn at 1000 x 750
        // the factor is 8 in both directions.
        layer.FinishFrame (layerPicture, shownFrame, composition, scale * (whole.toFloat() / drawn.toFloat()));
    });

    // While the picture can still become finer, another drawing is put on the timer, so the mouse
    // isn't held up by the full one.
    if (layerPixels.refine())
        drawFrameSoon();
}

void TransformationCanvas::drawFrame()
{
    // This drawing also answers a request that is still waiting, so the timer would only repeat
    // it.
    stopTimer();

    if (composition == nullptr || previewRenderer == nullptr)
        return;

    constexpr int noticedMs = 300;
    const media::Patience patience (media::Patience::ofWindow (noticedMs));    // what comes later is drawn then
    const auto started = juce::Time::getMillisecondCounterHiRes();

    try
    {
        if (auto* selected = selectedLayer(); maskMode && selected != nullptr)
        {
            // The part's own frames are drawn, though the masks and the selection stay those of
            // the selected layer.
            drawLayer (partShownAt (shownFrame, *selected, *composition));
            backdrop.setFrame (Utility::toImage (layerPicture));
        }
        else if (const auto* picture = previewRenderer->GetRenderedCanvas (shownFrame))
            backdrop.setFrame (Utility::toImage (*picture));
    }
    catch (const std::bad_alloc&)    // large pictures are refused when memory is short. The former one stays
    {
        juce::Logger::writeToLog ("There is not enough memory for the preview.");
    }

    // A moving average with a quarter of the weight on the new value: after 20 ms, a frame of 100
    // ms gives 40 ms.
    drawingTime += (juce::Time::getMillisecondCounterHiRes() - started - drawingTime) * 0.25;    // one slow frame says little
}

// Pictures take half of the time at most: the outlines follow the mouse, and what comes meanwhile needs only one picture.
void TransformationCanvas::drawFrameSoon()
{
    // A timer that runs isn't started again, or a steady stream of requests would put the drawing
    // off for ever.
    if (! isTimerRunning())
        startTimer (std::max (1, juce::roundToInt (drawingTime)));
}

static juce::Point<float> shownAt (const RemixerModelUI& model, const Vector3<float>& point)
{
    // A list can put a layer anywhere, and the toolkit draws in whole numbers.
    const auto at = juce::Point<float> (point.x, point.y).transformedBy (model.toWindow);
    // fmax and fmin return the number when the other value is NaN, so even a broken position gives
    // finite coordinates, here -30000.
    const auto near = [] (float value) { return std::fmin (std::fmax (value, -3e4f), 3e4f); };
    return { near (at.x), near (at.y) };
}

static juce::Path outlineOf (const RemixerModelUI& model)
{
    const auto points = model.getPointList();
    juce::Path outline;
    outline.startNewSubPath (shownAt (model, points[0]));

    // Starting from 0, this order goes round the edge. 6 before 8 would cross through the middle.
    for (const size_t corner : { 2, 8, 6 })
        outline.lineTo (shownAt (model, points[corner]));

    outline.closeSubPath();
    return outline;
}

void TransformationCanvas::repaintOutline (const RemixerModelUI& model)
{
    // A handle in mask mode is 7 pixels wide with an edge of 1, so it reaches 4.5 pixels past its
    // point. Less than 5 would leave traces when the outline moves.
    constexpr int handleReach = 5;
    repaint (outlineOf (model).getBounds().getSmallestIntegerContainer().expanded (handleReach));
}

static void drawOutline (juce::Graphics& g, const RemixerModelUI& model, juce::Colour colour, float width = 1.5f)
{
    g.setColour (colour);
    g.strokePath (outlineOf (model), juce::PathStrokeType (width));
}

template <typename Draw>
static void forEachHandle (const RemixerModelUI& model, Draw&& draw)
{
    const auto points = model.getPointList();

    for (size_t i = 0; i < points.size(); ++i)
        if (i != 4)
            draw (shownAt (model, points[i]));
}

// Drawn over the children because the backdrop is a child that fills the canvas; anything from
// paint() would lie hidden beneath it.
void TransformationCanvas::paintOverChildren (juce::Graphics& g)
{
    if (composition == nullptr)
        return;

    if (maskMode)
    {
        // A dark edge makes them seen on white, too.
        const auto edge = juce::Colours::black.withAlpha (0.5f);

        if (const auto* shapes = masks())
            for (const auto* shape : *shapes)
            {
                // The wide line goes first: 3.5 under 1.5 leaves one pixel of dark on both sides.
                drawOutline (g, *shape, edge, 3.5f);
                drawOutline (g, *shape, shape == currentMaskModel() ? juce::Colours::white : juce::Colours::yellow);
            }

        if (const auto* current = currentMaskModel())
            forEachHandle (*current, [&] (auto at)
            {
                // Whole pixels keep the small squares sharp. The dark square is filled first, one
                // pixel larger, and the yellow frame is drawn upon it.
                const auto place = juce::Rectangle<int> (7, 7).withCentre (at.roundToInt());
                g.setColour (edge);
                g.fillRect (place.expanded (1));
                g.setColour (juce::Colours::yellow);
                g.drawRect (place);
            });

        // The outlines of the layers don't belong in this view, which shows one layer in its own
        // pixels.
        return;
    }

    if (handleDisplay == allOutlines)
        for (const auto& model : layerModels)
            if (const auto* layer = composition->GetLayerWithUniqueID (model->layerId); layer != nullptr && layer->visible)
                drawOutline (g, *model, juce::Colours::grey);

    // Drawn after the others, so the selected outline and its handles lie on top where layers
    // overlap.
    if (const auto* selected = selectedModel(); handleDisplay != noOutlines && selected != nullptr && isEditable (*selected))
    {
        drawOutline (g, *selected, juce::Colours::grey);

        // With the pixel aspect preview on, the outline remains but its handles aren't drawn.
        if (! pixelAspectPreview)
        {
            // Fetched once for all the handles, whose size follows the picture and not the zoom.
            const juce::Image handle = "remixerdot.png"_skin;
            g.setColour (juce::Colours::black.withAlpha (0.7f));

            forEachHandle (*selected, [&] (auto at)
            {
                const auto place = handle.getBounds().withCentre (at.roundToInt());
                g.drawRect (place);    // to be seen on white, too
                g.drawImageAt (handle, place.getX(), place.getY());
            });
        }
    }
}
