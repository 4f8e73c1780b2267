// What the main window holds below its title bar: the menus with the account area, the cards, and the status bar.
#pragma once

#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/shell/AccountArea.h>
#include <korvane3/shell/MenuBar.h>
#include <widgetry/layout/KvCardLayout.h>

class KvContentComponent : public juce::Component
{
public:
    explicit KvContentComponent (juce::MenuBarModel&);

    void showCard (Cards card)             { cards.showCard (card); }
    KvCardLayout& getCardLayout()          { return cards; }

    bool openMenuBy (const juce::KeyPress&);        // F10, or Alt with the first letter of a menu

    void RefreshComponentData();           // after the customer signed in or out

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    KvMenuBarComponent menuBar;
    AccountArea accountArea;
    KvCardLayout cards;
};
