// The texture library with two tabs: in one a fill gets a single texture, in the other a blend of several.
#pragma once

#include <korvane3/editor/library/LibraryTab.h>

class LYTextureLibrary : public juce::Component, juce::ChangeListener
{
public:
    LYTextureLibrary();

    void RefreshComponent (Effect& textureFill, SourceInfoGroup& blendsOfText);    // begins a visit
    int GetCurrentTabIndex() const    { return tabs.getCurrentTabIndex(); }

    GenericSettingsTabBrowserComp page;

    void resized() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { currentTabChanged(); }
    void currentTabChanged();

    Effect* effect = nullptr;
    juce::TabbedButtonBar tabs { juce::TabbedButtonBar::TabsAtTop };
};
