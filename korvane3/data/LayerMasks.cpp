/*
 * Turns the shapes on an item's visible layers into masks of one target layer. applyMask() finds
 * that layer and its source, whose size pathOf() needs to place the corners in pixels. A shape
 * keeps the index of its mask, so a later call updates that mask instead of adding another.
 */
#include <korvane3/data/LayerMasks.h>
#include <korvane3/data/KvProductData.h>
#include <korvane3/data/LayerUserData.h>
#include <motionstage/scene/Project.h>

// The shape's corners, from the centre and y upwards, as a closed path in pixels of the source. Where a corner stands three times,
// its sides are straight.
static std::vector<float> pathOf (const RemixerModelUI& shape, const Source& source)
{
    const auto corners = shape.getPointList();
    const auto centreX = (float) (source.width / 2), centreY = (float) (source.height / 2);
    std::vector<float> path;

    // Thirteen points: one to start and three for each of the four sides. The indexes reach 8, so
    // the shape must have at least nine points.
    for (const int corner : { 0, 0, 2, 2, 2, 8, 8, 8, 6, 6, 6, 0, 0 })
    {
        // In a source of 1920 x 1080, the corner (-100, 50) becomes (860, 490).
        path.push_back (centreX + corners[(size_t) corner].x);
        path.push_back (centreY - corners[(size_t) corner].y);
    }

    return path;
}

void Utilities::applyMask (Composition& composition, const KvProductData& item)
{
    auto* target = composition.GetLayerAt (item.productType == kSlidewisps ? 2 : 0);
    const auto* source = target != nullptr ? Project::GetInstance().GetSourceWithId (target->GetSourceId()) : nullptr;

    if (source == nullptr)
        return;

    for (auto* layer : composition.GetAllLayers())
        if (auto* data = LayerUserData::of (*layer); data != nullptr && layer->visible)
            for (auto* shape : data->maskModels)
            {
                // A negative index means that the shape has no mask yet.
                if (shape->maskIndex < 0)
                    shape->maskIndex = target->AddMask (std::make_unique<Mask>());

                auto* mask = target->GetMaskAt (shape->maskIndex);

                if (mask == nullptr)
                    return;

                mask->points = pathOf (*shape, *source);
                mask->inverted = shape->maskInverted;
                mask->mode = (MaskMode) shape->maskMode;
                // Feathering is a percentage of the shape's initial size, not its present one: 10
                // at an initial width of 200 gives 20.
                mask->featherX = shape->maskFeatherX / 100 * (float) shape->getInitialWidth();
                mask->featherY = shape->maskFeatherY / 100 * (float) shape->getInitialHeight();
                mask->opacity = (int) shape->maskOpacity;
            }
}
