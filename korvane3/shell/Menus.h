// Puts the commands into menus. A menu is built each time it opens, so it shows what can be done at that moment.
#pragma once

#include <korvane3/shell/CommandTarget.h>

class KvMenuBarModel : public juce::MenuBarModel
{
public:
    KvMenuBarModel (const KvApplicationCommandTarget&, juce::ApplicationCommandManager&);

    juce::StringArray getMenuBarNames() override;
    juce::PopupMenu getMenuForIndex (int index, const juce::String& name) override;
    void menuItemSelected (int, int) override {}    // the command manager knows

private:
    juce::PopupMenu build (const Commands&) const;
    juce::PopupMenu::Item makeItem (const Command&, const juce::String& name) const;

    const KvApplicationCommandTarget& target;
    juce::ApplicationCommandManager& manager;
};
