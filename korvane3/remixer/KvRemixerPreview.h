// The middle panel of the settings card: a frame around the preview of the item that is edited. The preview belongs to the item's
// product line. When a panel beside it is hidden, it shows that panel's title strip.
#pragma once

#include <korvane3/browser/KvBrowserHeader.h>
#include <korvane3/remixer/KvSettingsUI.h>

class KvRemixerPreview : public juce::Component
{
public:
    KvRemixerPreview();

    void updatePreview (KvBatchItemDS*);    // null: the player lets go of its item
    void unloadMovie();

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    juce::Component::SafePointer<KvPreviewComponent> preview;
    KvBrowserHeader settingsHeader { kSettingsPanel }, batchHeader { kBatchPanel };    // of panels that are hidden
};
