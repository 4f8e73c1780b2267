/*
 * Copies a layer's user data with masks of its own; without the self-check, clear() would empty
 * the source.
 */
#include <korvane3/data/records/LayerUserData.h>

LayerUserData& LayerUserData::operator= (const LayerUserData& other)
{
    if (this != &other)
    {
        scaleType = other.scaleType;
        transformationPresetName = other.transformationPresetName;
        maskModels.clear();
        maskModels.addCopiesOf (other.maskModels);
    }

    return *this;
}
