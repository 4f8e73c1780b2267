// The item whose settings the settings card shows: what the card's panels show is not yet in the item.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

bool hasSettingsCard();
void takeEditedSettings();    // before the item is copied, stored or rendered
void endTrial();              // before the list is saved: what the user has only looked at doesn't stay in place of his own

// Before the program ends or another list comes, and "Undo" goes with this one. The user may have worked on a look or layout that he only
// tries: what the item was before is his, too, and comes back for the list that is stored. Null: there is nothing of the kind.
std::unique_ptr<KvBatchItemDS> takeLastSettings();

bool isItemBeingTyped();      // what will be taken then may be new

// The items of the list, to which "Cancel" goes back. Copies have other ids, so digests tell which items were changed since.
struct ItemsBefore
{
    static ItemsBefore now();

    KvBatchItems copies;
    std::map<int, size_t> digests;                     // of what a file would have, by the items' numbers
    unsigned changes = 0;                              // of the list, by then
};

// While the card is open the user may go from item to item, or change several at once.
void beginEditing();
void goOnEditing (ItemsBefore);                        // after they were saved
void noteEdited();                                     // that the item in view isn't what it was, for who removes it later
void findPreviewsOfList();                             // that came or went: the items count as they were
std::vector<KvBatchItemDS*> getOtherChangedItems();    // all but the one in view
