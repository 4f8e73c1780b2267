// Tabs that are as wide as their names, where those of the settings share their panel's width. Some names bring a picture.
#pragma once

#include <toolkit/toolkit.h>

class NamedTab : public juce::TabBarButton
{
public:
    using TabBarButton::TabBarButton;

    int width = 0;    // or else that of its name

    int getBestTabLength (int depth) override;
    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;

private:
    juce::Image getIcon() const;
};

class NamedTabBar : public juce::TabbedButtonBar
{
public:
    static constexpr int height = 26;

    NamedTabBar() : TabbedButtonBar (TabsAtTop) {}

private:
    juce::TabBarButton* createTabButton (const juce::String& name, int) override    { return new NamedTab (name, *this); }
};
