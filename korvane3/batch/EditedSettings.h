// The item whose settings the settings card shows: what the card's panels show is not yet in the item.
#pragma once

#include <functional>

bool hasSettingsCard();
void takeEditedSettings();    // before the item is copied, stored or rendered
void keepOpenedItems();       // those that are open above the list's item: "Cancel" goes back to what they are now
bool isItemBeingTyped();      // what will be taken then may be new

// Set while a part of the card has a "Cancel" of its own, which doesn't go back past a save either.
inline std::function<void()> savedWhileEditing;
