// The preferences' page "General": what the program does, on a few panels behind tabs.
#pragma once

#include <korvane3/shell/preferences/KvPreferenceDialog.h>
#include <korvane3/shell/preferences/PreferencePanel.h>

class KvPrefGeneralComponent : public KvPrefBaseComponent
{
public:
    KvPrefGeneralComponent();

    void okPressed() override;
    void cancelPressed() override;

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    void show (int index);

    struct Tab
    {
        std::unique_ptr<KvImageButton> button;
        std::unique_ptr<PreferencePanel> panel;
    };

    std::vector<Tab> tabs;
    int shown = 0;
    juce::Viewport viewport;
};
