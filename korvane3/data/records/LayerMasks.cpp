#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/data/records/LayerUserData.h>
#include <motionstage/scene/Project.h>

// The shape's corners, from the centre and y upwards, as a closed path in pixels of the source. Where a corner stands three times,
// its sides are straight.
static std::vector<float> pathOf (const RemixerModelUI& shape, const Source& source)
{
    const auto corners = shape.getPointList();
    const auto centreX = (float) (source.width / 2), centreY = (float) (source.height / 2);
    std::vector<float> path;

    for (const int corner : { 0, 0, 2, 2, 2, 8, 8, 8, 6, 6, 6, 0, 0 })
    {
        path.push_back (centreX + corners[(size_t) corner].x);
        path.push_back (centreY - corners[(size_t) corner].y);
    }

    return path;
}

void Utilities::applyMask (Layer& layer, const juce::OwnedArray<RemixerModelUI>& shapes)
{
    const auto* source = shapes.isEmpty() ? nullptr : Project::GetInstance().GetSourceWithId (layer.GetSourceId());

    if (source == nullptr)
        return;

    for (auto* shape : shapes)
    {
        if (layer.GetMaskAt (shape->maskIndex) == nullptr)    // a new shape, or one that was copied without the layer's masks
            shape->maskIndex = layer.AddMask (std::make_unique<Mask>());

        auto& mask = *layer.GetMaskAt (shape->maskIndex);
        mask.points = pathOf (*shape, *source);
        mask.inverted = shape->maskInverted;
        mask.mode = (MaskMode) shape->maskMode;
        mask.featherX = shape->maskFeatherX / 100 * shape->GetWidth();
        mask.featherY = shape->maskFeatherY / 100 * shape->GetHeight();
        mask.opacity = (int) shape->maskOpacity;
    }
}

void Utilities::applyMask (Composition& composition, const KvProductData&)
{
    for (auto* layer : composition.GetAllLayers())
        if (auto* data = LayerUserData::of (*layer); data != nullptr && layer->visible)
            applyMask (*layer, data->maskModels);
}
