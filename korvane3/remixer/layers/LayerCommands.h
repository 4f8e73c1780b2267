// What the menu and the keys of a layer's row do with the selected layers.
#pragma once

#include <toolkit/toolkit.h>

class KvLayerComponent;

namespace LayerCommands
{
    // The layer editor has these commands, too.
    enum Shared { duplicateLayers, deleteLayers, renameLayer, copyEffects, pasteEffects, clearEffects };

    struct Name
    {
        const char* caption;
        juce::KeyPress key;
        const char* keyText;            // empty without a key
    };

    const Name& nameOf (Shared);
    bool confirmClearEffects (const juce::String& layerName);

    void showMenu (KvLayerComponent&);
    bool perform (KvLayerComponent&, const juce::KeyPress&);    // false for other keys
}
