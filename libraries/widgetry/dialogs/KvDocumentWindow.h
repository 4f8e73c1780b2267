// A window with the skin's title bar that the user can keep open beside the main one.
#pragma once

#include <widgetry/skin/KvLookAndFeel.h>

class KvDocumentWindow : public juce::DocumentWindow, public SkinnedTitleBar
{
public:
    KvDocumentWindow (const juce::String& title, juce::Colour background, int buttons) : DocumentWindow (title, background, buttons)
    {
        setTitleBarHeight (KvLookAndFeel::titleBarHeight);
        setDropShadowEnabled (false);
    }

    juce::BorderSize<int> getContentComponentBorder() override    { return { KvLookAndFeel::titleBarHeight, 1, 1, 1 }; }
    void closeButtonPressed() override                            { exitModalState (0); }
};
