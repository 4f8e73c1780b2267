// The menus, on the strip below the main window's title bar.
#pragma once

#include <toolkit/toolkit.h>
#include <widgetry/skin/SkinDrawing.h>

class KvMenuBarComponent : public juce::MenuBarComponent
{
public:
    explicit KvMenuBarComponent (juce::MenuBarModel& menus) : MenuBarComponent (&menus) {}

    void paint (juce::Graphics& g) override
    {
        drawTiled (g, "menu_tile_bg.png"_skin, getLocalBounds());
        MenuBarComponent::paint (g);
    }

    // They do when a window that waited for an answer has gone. Nobody told the bar that the mouse had left meanwhile.
    void menuBarItemsChanged (juce::MenuBarModel* menus) override
    {
        MenuBarComponent::menuBarItemsChanged (menus);

        if (menus != nullptr)
            handleCommandMessage (0);    // looks where the mouse is
    }
};
