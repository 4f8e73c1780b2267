// The item whose settings the settings card shows: what the card's panels show is not yet in the item.
#pragma once

bool hasSettingsCard();
void takeEditedSettings();    // before the item is copied, stored or rendered
void keepOpenedItems();       // those that are open above the list's item: "Cancel" goes back to what they are now
bool isItemBeingTyped();      // what will be taken then may be new
