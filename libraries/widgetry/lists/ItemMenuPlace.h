// Where the menu of an item opens: at the mouse, or at the item itself when the keyboard asks for it; and what is typed after it. Message
// thread.
#pragma once

#include <toolkit/toolkit.h>

namespace ItemMenuPlace
{
    // As in other programs.
    inline bool isAskedForBy (const juce::KeyPress& key)
    {
        return key == juce::KeyPress (juce::KeyPress::F10Key, juce::ModifierKeys::shiftModifier, 0);
    }

    inline std::optional<juce::Rectangle<int>> ofItem;    // on the screen, while the key is dealt with

    template <typename ShowMenu>
    void openAt (const juce::Component& component, juce::Rectangle<int> item, ShowMenu showMenu)
    {
        const juce::ScopedValueSetter<std::optional<juce::Rectangle<int>>> place (ofItem, component.localAreaToGlobal (item));
        showMenu();
    }

    // Modal, but the menu bar stays free: the click on it that closes this menu opens that one at once.
    inline int show (juce::PopupMenu& menu)    { return ofItem ? menu.showAt (*ofItem) : menu.show(); }

    // For a command that opens an editor. The window takes its old focus back shortly after a menu has closed: the editor would lose it.
    template <typename Owner, typename OpenEditor>
    void whenClosed (Owner& owner, OpenEditor openEditor)
    {
        constexpr int untilFocusIsBack = 100;
        juce::Timer::callAfterDelay (untilFocusIsBack, [stillThere = juce::Component::SafePointer<Owner> (&owner), openEditor]
        {
            if (stillThere != nullptr)
                openEditor (*stillThere);
        });
    }
}
