// The blend modes that effects offer by the names of the compositing application.
#pragma once

#include <motionstage/scene/Layer.h>

struct BlendChoice
{
    // Normal for the ones that exist only there, and for those that cut the picture instead of colouring it.
    static BlendMode mode (const juce::String& name)
    {
        const auto found = Layer::GetBlendModeFromStr (name);
        return found <= BlendLuminosity ? found : BlendNormal;
    }
};
