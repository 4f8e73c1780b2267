// The frame around the settings tabs of a line: a bar with those that are shown, and below it the panels of the active one.
#pragma once

#include <korvane3/remixer/tabs/KvSettingsTabController.h>

class KvSettingsTabComponent : public juce::Component, juce::ChangeListener
{
public:
    explicit KvSettingsTabComponent (KvSettingsTabController&);    // which outlives it
    ~KvSettingsTabComponent() override;

    KvSettingsTabController& controller;

    void resized() override;

private:
    void showTabs();
    void changeListenerCallback (juce::ChangeBroadcaster*) override;    // a tab was clicked

    std::vector<int> tabsInBar;
    juce::TabbedButtonBar bar { juce::TabbedButtonBar::TabsAtTop };
    juce::Component content { "Tab Content" };
    juce::Viewport viewport;
};
