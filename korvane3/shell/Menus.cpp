/*
 * Turns the target's list of commands into the menu bar's names and popup menus. The bar asks for
 * names, then for a menu by its position among them, so both walk the same list. Chosen items go
 * straight to the command manager.
 */
#include <korvane3/shell/Menus.h>

KvMenuBarModel::KvMenuBarModel (const KvApplicationCommandTarget& t, juce::ApplicationCommandManager& m) : target (t), manager (m)
{
    setApplicationCommandManagerToWatch (&manager);
}

juce::StringArray KvMenuBarModel::getMenuBarNames()
{
    juce::StringArray names;

    for (const auto& menu : target.getMenus())
        names.add (menu.name);

    return names;
}

juce::PopupMenu KvMenuBarModel::getMenuForIndex (int index, const juce::String&)
{
    const auto& menus = target.getMenus();
    // The check comes before the cast to size_t, and an index out of range gives an empty menu.
    return juce::isPositiveAndBelow (index, (int) menus.size()) ? build (menus[(size_t) index].commands) : juce::PopupMenu();
}

// "Ctrl+Shift+D", as other programs of the desktop write it.
static juce::String describe (const juce::KeyPress& key)
{
    // The toolkit writes "ctrl + shift + D". Split at "+", the parts keep their spaces, hence the
    // trimming.
    auto parts = juce::StringArray::fromTokens (key.getTextDescription(), "+", {});

    for (auto& part : parts)
        part = part.trim().substring (0, 1).toUpperCase() + part.trim().substring (1);

    return parts.joinIntoString ("+");
}

juce::PopupMenu KvMenuBarModel::build (const Commands& commands) const
{
    juce::PopupMenu menu;

    for (const auto& command : commands)
    {
        // Tested first, so a submenu needs no id. Otherwise id 0 means a separator, and a command
        // without a name is left out.
        if (! command.subMenu.empty())
        {
            const auto subMenu = build (command.subMenu);
            // A submenu in which nothing was left stays visible but greyed.
            menu.addSubMenu (command.name, subMenu, subMenu.getNumItems() > 0);
        }
        else if (command.id == 0)
            menu.addSeparator();
        else if (const auto name = command.getName(); name.isNotEmpty())
            menu.addItem (makeItem (command, name));
    }

    return menu;
}

juce::PopupMenu::Item KvMenuBarModel::makeItem (const Command& command, const juce::String& name) const
{
    juce::PopupMenu::Item item (name);
    item.itemID = command.id;
    item.commandManager = &manager;
    item.isEnabled = KvApplicationCommandTarget::canPerform (command);

    // A disabled item shows what it needs in place of its shortcut. Without such a text it keeps
    // the first of its keys.
    if (! item.isEnabled && command.whatItNeeds.isNotEmpty())
        item.shortcutKeyDescription = command.whatItNeeds;
    else if (! command.keys.empty())
        item.shortcutKeyDescription = describe (command.keys.front());

    return item;
}
