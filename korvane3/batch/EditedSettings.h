// The item whose settings the settings card shows: what the card's panels show is not yet in the item.
#pragma once

#include <vector>

class KvBatchItemDS;

bool hasSettingsCard();
void takeEditedSettings();    // before the item is copied, stored or rendered
void keepOpenedItems();       // those that are open above the list's item: "Cancel" goes back to what they are now
bool isItemBeingTyped();      // what will be taken then may be new

// While the card is open the user may go from item to item of the list, or change several at once.
void beginEditing();
void noteChanged (const KvBatchItemDS&);               // without being shown
std::vector<KvBatchItemDS*> getOtherChangedItems();    // all but the one that it shows
