// Shows what a layer is made of, and lets the user rename it. It changes nothing itself.
#pragma once

#include <korvane3/editor/dialogs/ThumbnailDialog.h>

class Layer;

class LayerPropertiesHolder : public ThumbnailDialog
{
public:
    LayerPropertiesHolder (const Layer*, const juce::Image& thumbnail);     // null: the composite layer

    juce::String GetGroupName() const;      // the name as it was, when none is typed

private:
    const juce::String oldName;
    juce::Label nameLabel { "Layer Display Name", oldName };
};
