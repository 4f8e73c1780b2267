// The middle panel of the settings card: a frame around the preview of the item that is edited. The preview belongs to the item's
// product line.
#pragma once

#include <korvane3/browser/PanelFrame.h>
#include <korvane3/frame/KvSettingsUI.h>

class KvRemixerPreview : public MiddlePane
{
public:
    KvRemixerPreview() : MiddlePane (kSettingsPanel) {}

    void updatePreview (KvBatchItemDS*);    // null: the player lets go of its item
    void unloadMovie();

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    juce::Component::SafePointer<KvPreviewComponent> preview;
    juce::Rectangle<int> titleStrip;
};
