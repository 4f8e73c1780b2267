// Edits one layer by itself, for a panel beside a canvas: how it stands in its composition, and how it lies over the others.
#pragma once

#include <korvane3/remixer/effects/LayerTransformations.h>
#include <korvane3/remixer/layers/LayerBlendRow.h>

class Layer;

class TransformationPanel : public juce::Component, public KvSettingsNotifier, KvSettingsTarget
{
public:
    TransformationPanel();

    void SetData (Layer*, Composition*);            // both outlive the panel, or the next call; null: nothing is edited
    void updateTransformation();                    // after the layer was moved elsewhere

    void resized() override;

private:
    enum Part { scale, position, rotation, flip, numParts };

    void reset (Part);
    void SetBlendMode (BlendMode);
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
    void Notify (VIDEOSETTINGS_MSG);

    Layer* layer = nullptr;
    Composition* composition = nullptr;
    LayerBlendRow blendRow;
    std::unique_ptr<KvTransformationsComponent> values;
    std::array<std::unique_ptr<KvImageToggleButton>, numParts> resetButtons;
};
