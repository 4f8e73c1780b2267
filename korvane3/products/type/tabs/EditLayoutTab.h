// The tab "Edit Layout": canvas and output under bars that fold them up, and the buttons with which all of a text is opened and saved.
#pragma once

#include <korvane3/frame/SettingsPanels.h>
#include <korvane3/remixer/FoldingBar.h>
#include <korvane3/remixer/PanelMessages.h>
#include <widgetry/buttons/KvImageButton.h>

class LYFontLayoutComponent : public juce::Component, public KvSettingsNotifier
{
public:
    LYFontLayoutComponent (KvSettingsComponent& canvas, KvSettingsComponent& output);    // both outlive it

    std::function<void()> onOpen;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Section
    {
        KvRemixerSettingsButton bar;
        KvSettingsComponent& panel;
    };

    Section sections[2];
    juce::Component column;
    juce::Viewport viewport;
    KvImageButton openButton { "Open" }, saveAsNewButton { "Save as new Layout" }, saveButton { "Save" };
};
