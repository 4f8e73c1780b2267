// Collects pictures as the layers of a Photoshop document.
#pragma once

#include <qdfcore/PSDImage.h>

class PSDRenderer
{
public:
    PSDRenderer (int width, int height, int dpi);

    // Over those before it. The picture is as large as the document; what can't be seen of it is left out. Blend modes have the names
    // that layers of compositions know.
    void AddLayer (const juce::Image&, const juce::String& blendName, int opacityPercent, bool visible, const juce::String& name);

    void AddDummyLayer (const juce::String& name);          // a small transparent one: scripts look for the name
    void SetFlatImage (const juce::Image&);                 // what programs show that don't know layers

    bool SaveToFile (const juce::File&, juce::String* problem = nullptr) const;

private:
    PSDImage document;
};
