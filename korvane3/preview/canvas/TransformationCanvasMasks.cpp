// Editing the masks of the selected layer.
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/preview/canvas/TransformationCanvas.h>
#include <motionstage/scene/Project.h>

// The models belong to the layer's user data and not to the canvas. The pointer is fetched afresh
// for each use, since the selection may change.
juce::OwnedArray<RemixerModelUI>* TransformationCanvas::masks() const
{
    const auto* layer = selectedLayer();
    auto* data = layer != nullptr ? LayerUserData::of (*layer) : nullptr;
    return data != nullptr ? &data->maskModels : nullptr;
}

RemixerModelUI* TransformationCanvas::currentMaskModel() const
{
    const auto* shapes = masks();
    // currentMask is -1 for none, and OwnedArray returns null for an index out of range.
    return shapes != nullptr ? (*shapes)[currentMask] : nullptr;
}

void TransformationCanvas::setMaskMode (bool on)
{
    // Turning the mode on again keeps the mask that is current.
    if (on && ! maskMode)
        currentMask = masks() != nullptr && ! masks()->isEmpty() ? 0 : -1;

    maskMode = on;
    updateView();
    UpdateTransformationCanvas (shownFrame);
}

void TransformationCanvas::AddMask (std::unique_ptr<RemixerModelUI> shape)
{
    auto* shapes = masks();

    if (! maskMode || shape == nullptr || shapes == nullptr)
        return;

    const auto size = getShownSize();
    shape->setBounds (size.x, size.y);
    shape->mode = mode;
    // Read before the shape is added, so it is the new one's index: with two masks there it
    // becomes 2.
    currentMask = shapes->size();
    shapes->add (shape.release());
    masksChanged = true;
    applyMask();
}

bool TransformationCanvas::setCurrentMaskRemixer (int index)
{
    const auto* shapes = masks();

    if (shapes == nullptr || ! juce::isPositiveAndBelow (index, shapes->size()))
        return false;

    currentMask = index;
    repaint();
    return true;
}

void TransformationCanvas::toggleMasks()
{
    // After the last comes the first, and from -1 it goes to 0.
    if (const auto* shapes = masks(); shapes != nullptr && ! shapes->isEmpty())
        setCurrentMaskRemixer ((currentMask + 1) % shapes->size());
}

void TransformationCanvas::deleteMasks()
{
    const auto* deleted = currentMaskModel();

    if (deleted == nullptr)
        return;

    auto& shapes = *masks();
    // Copied now, as remove() deletes the model.
    const int maskIndex = deleted->maskIndex;
    shapes.remove (currentMask);

    if (maskIndex >= 0)
    {
        // The masks behind the deleted one close the gap, and the models' numbers have to follow:
        // of 0, 1 and 2, deleting 1 turns the 2 into 1.
        selectedLayer()->DeleteMask (maskIndex);

        for (auto* shape : shapes)
            if (shape->maskIndex > maskIndex)
                --shape->maskIndex;
    }

    // The last one becomes current, or -1 when none is left. The layers aren't cut here; that
    // takes applyMask(), which sendKey() calls after its message.
    currentMask = shapes.size() - 1;
    masksChanged = true;
    repaint();
}

void TransformationCanvas::deleteAllMasks()
{
    auto* shapes = masks();

    if (shapes == nullptr)
        return;

    shapes->clear();
    selectedLayer()->DeleteAllMask();
    currentMask = -1;
    masksChanged = true;
    repaint();
}

void TransformationCanvas::cutLayers()
{
    if (composition != nullptr)
        for (auto* layer : composition->GetAllLayers())
            if (const auto* data = LayerUserData::of (*layer))
                Utilities::applyMask (*layer, data->maskModels);
}

void TransformationCanvas::applyMask()
{
    if (composition == nullptr || composition->GetAllLayers().isEmpty())
        return;

    // The message comes last, so that listeners find the layers cut and the view up to date.
    cutLayers();
    updateView();    // there may be new shapes
    sendSynchronousChangeMessage ({ TCanvasMsg::masksApplied });
}
