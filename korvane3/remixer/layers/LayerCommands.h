// What the menu and the keys of a layer's row do with the selected layers.
#pragma once

#include <toolkit/toolkit.h>

class KvLayerComponent;

namespace LayerCommands
{
    void showMenu (KvLayerComponent&);
    bool perform (KvLayerComponent&, const juce::KeyPress&);    // false for other keys
}
