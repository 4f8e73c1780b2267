// The program's look: the skin's controls, and its windows, menu bar and tabs.
#pragma once

#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinLookAndFeel.h>

// The main window's name; only its title bar carries the logo.
inline constexpr const char* MainDialogWindow = "Korvane 3";

// A document window with a title bar of its own.
class SkinnedTitleBar
{
public:
    virtual ~SkinnedTitleBar() = default;
    virtual SkinStrip getTitleBarImages() const = 0;
};

class KvLookAndFeel : public SkinLookAndFeel
{
public:
    static constexpr int titleBarHeight = 28;

    // The strip of the skin with the title in its middle, between the room for buttons at either end.
    static void drawTitleBar (juce::Graphics&, juce::Rectangle<int> bar, const juce::String& title, const SkinStrip&, bool withLogo,
                              int roomForButtons = 70);

    static void drawDialogFrame (juce::Graphics&, juce::Rectangle<int> content);    // around what is below the title

    void drawMenuBarBackground (juce::Graphics&, int, int, bool, juce::MenuBarComponent&) override {}
    int getDefaultMenuBarHeight() override;
    int getMenuBarItemWidth (juce::MenuBarComponent&, int itemIndex, const juce::String& text) override;
    void drawMenuBarItem (juce::Graphics&, int width, int height, int itemIndex, const juce::String& text, bool isOver, bool isOpen, bool,
                          juce::MenuBarComponent&) override;

    int getTabButtonOverlap (int) override        { return 0; }
    int getTabButtonSpaceAroundImage() override   { return 0; }
    int getTabButtonBestWidth (juce::TabBarButton&, int depth) override;
    void drawTabButton (juce::TabBarButton&, juce::Graphics&, bool isOver, bool isDown) override;
    void drawTabAreaBehindFrontButton (juce::TabbedButtonBar&, juce::Graphics&, int width, int height) override;
    juce::Button* createTabBarExtrasButton() override;

    void drawDocumentWindowTitleBar (juce::DocumentWindow&, juce::Graphics&, int width, int height, int, int, const juce::Image*,
                                     bool) override;
    juce::Button* createDocumentWindowButton (int type) override;
    void positionDocumentWindowButtons (juce::DocumentWindow&, int, int, int, int, juce::Button* minimise, juce::Button* maximise,
                                        juce::Button* close,
                                        bool) override;
    void drawResizableFrame (juce::Graphics&, int width, int height, const juce::BorderSize<int>&) override;
    void drawStretchableLayoutResizerBar (juce::Graphics&, int width, int height, bool isVertical, bool isOver, bool isDragging) override;

    void paintToolbarBackground (juce::Graphics&, int, int, juce::Toolbar&) override {}
    void paintToolbarButtonBackground (juce::Graphics&, int, int, bool, bool, juce::ToolbarItemComponent&) override {}
    juce::Button* createToolbarMissingItemsButton (juce::Toolbar&) override    { return createTabBarExtrasButton(); }
};
