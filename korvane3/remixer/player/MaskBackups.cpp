/*
 * Keeps copies of the mask models by layer id and builds new models from them in restore(). The
 * callback that take() sets holds the composition by reference, so clear() has to run before that
 * goes. isTaken keeps clear() from dropping a callback this object didn't set.
 */
#include <korvane3/remixer/player/MaskBackups.h>
#include <korvane3/batch/EditedSettings.h>

void MaskBackups::take (const Composition& composition)
{
    clear();

    for (auto* layer : composition.GetAllLayers())
        if (const auto* data = LayerUserData::of (*layer))
            for (auto* model : data->maskModels)
                models[layer->uniqueId].push_back (*model);

    savedWhileEditing = [this, &composition] { take (composition); };
    isTaken = true;
}

void MaskBackups::clear()
{
    models.clear();

    if (std::exchange (isTaken, false))
        savedWhileEditing = nullptr;
}

void MaskBackups::restore (Composition& composition)
{
    for (auto* layer : composition.GetAllLayers())
    {
        auto* data = LayerUserData::of (*layer);

        if (data == nullptr)
            continue;

        // A layer that had no masks finds an empty list below, so it ends with none.
        layer->DeleteAllMask();
        data->maskModels.clear();

        for (auto& model : models[layer->uniqueId])
            data->maskModels.add (new RemixerModelUI (model))->maskIndex = -1;
    }

    clear();
}
