// The item whose settings the settings card shows: what the card's panels show is not yet in the item.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvStateManager.h>

bool hasSettingsCard();
bool leaveSettingsPage (KvStateManager::PageLeft);    // that is open on the card. False: there is none
void takeEditedSettings();    // before the item is copied, stored or rendered

// The same before the list is saved or left: what the user has only tried is given up, and doesn't replace what he has made.
void takeWithoutTrial();

// The same when he goes on with something else: a font, layout or texture that he only looks at doesn't replace his own, and isn't copied
// for it.
void takeWithoutPreview();

// The same before the list is rendered: the file shows what the user sees. When that is a font or texture that he only looks at, this is the
// edited item with it; else null.
std::unique_ptr<KvBatchItemDS> takeBeforeRendering();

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
void endEditing();                                     // the list or the browser goes on
juce::Time whenEditingBegan();
void goOnEditing (ItemsBefore);                        // after they were saved
void noteEdited();                                     // that the item in view isn't what it was, for who removes it later
void findPreviewsOfList();                             // that came or went: the items count as they were
void findPreviewOf (KvBatchItemDS&);                   // likewise, for its thumbnail
std::vector<KvBatchItemDS*> getOtherChangedItems();    // all but the one in view
bool areItemsChanged();
bool wasListSaved();                                   // with "Edit", or since, and no item has come, gone or moved from then on

// Before items are changed that may not be on the card: "Undo" brings that back there, also when they are edited only later.
void keepSettingsOf (const std::vector<KvBatchItemDS*>&);

// By "Cancel", all but these. Its button lies beside "OK": who edits an item again has with "Undo" what was taken.
void putItemsBack (const std::set<KvBatchItemDS*>& staying, const std::function<void()>& leaveCard);
std::unique_ptr<KvBatchItemDS> takeCancelledText (const KvBatchItemDS&);    // texts have a history of their own. The earliest; null: none

// Its letters draw the composition of a texture that was opened out of a text, and "Undo" gives that another one.
inline std::function<void (KvBatchItemDS& text)> drawTexturesAnew;

bool wasChildGivenUp();                                // the last item that was opened out of a text, which takes it back
void continueStepsOf (const KvBatchItemDS& child);     // by a copy, which is opened next in its place

// Before an item takes those of a file, and afterwards: who tries one file after the other loses nothing of his own.
bool mayReplaceSettings (const KvBatchItemDS&, const juce::File&);
void noteSettingsGiven (const KvBatchItemDS&);
void noteLocationGivenToAll();
