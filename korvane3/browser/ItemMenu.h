// What the browser's views share when the user acts on an item: its menu, and the picture under the mouse while several are dragged.
// A menu is a table of entries. These are the ones that every line has; products/kit/FileMenuEntries.h has those that lead to files.
//
//     return { addToBatch ("Add To Batch"), reveal ("Reveal In Finder", { movie }), editors ("Open In External Editor", animations, { movie
//     }),
//              withoutButton (info ("Info")) };
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

struct MenuContext
{
    int  numSelected = 1;
    bool isAtButton = false;    // of a cell; otherwise at the mouse

    bool isForOne() const    { return numSelected < 2; }
};

using MenuEntry = std::function<void (juce::PopupMenu&, const MenuContext&)>;
using MenuTable = std::vector<MenuEntry>;

// An action runs after the menu has closed, when the item may be gone: it keeps copies.
namespace MenuEntries
{
    using Action = std::function<void()>;

    // Adds all items that are selected.
    MenuEntry addToBatch (const juce::String& name = "Add Item(s) to Batch", Action before = {}, bool isEnabled = true);
    MenuEntry info (const juce::String& name = "Info...");                                           // grey for several
    MenuEntry action (const juce::String& name, Action, bool isEnabled = true);
    MenuEntry actionForOne (const juce::String& name, Action, bool isEnabled = true);                // grey for several
    MenuEntry subMenuForOne (const juce::String& name, MenuTable, bool isEnabled = true);            // likewise
    MenuEntry separator();

    MenuEntry onlyForOne (MenuEntry);       // left out for several
    MenuEntry withoutButton (MenuEntry);    // left out at a button

    // The usual menu begins with the entry that adds to the batch list.
    MenuTable usual (const KvBatchItemDS*, const juce::String& viewName = "KvThumbnailPreviewCell");
}

juce::PopupMenu makeMenu (const MenuTable&, const MenuContext&);

// Modal: the line's own menu, or the usual one. Null: a folder. The view's name goes to the log.
void showItemMenu (const KvBatchItemDS*, int numSelected, const juce::String& viewName);

juce::ScaledImage makeDragImage (const KvBatchItemDS& first, int number);
