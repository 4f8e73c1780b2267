/*
 * Keeps the list of downloads, keyed by address, whose order is also their priority.
 * ChangeDownloadPriority marks the first maxNoOfDownloads entries of the queue as priority ones,
 * and DownloadItems gives free places to waiting entries from the top down, so operations that may
 * free a place call it at their end. The constructor loads the list from its XML file. Saving
 * first looks for what another computer has written there since, and writes that back beside its
 * own. An item that is cancelled or replaced goes through leave, so that a drive that doesn't
 * answer can't hold up the rest.
 */
#include <fetchqueue/DownloadItemManager.h>
#include <kit/files/SettingsDocument.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <markupscan/KeptDocument.h>
#include <platform/DamagedFile.h>
#include <platform/FileMode.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlacesOfUser.h>
#include <iostream>
#include <thread>

using juce::String;
using enum DownloadDescription::DownloadItemState;
using enum DownloadDescription::DownloadType;

// The callback has to be stored before the list is loaded, as each loaded item is given a copy of
// it.
DownloadItemManager::DownloadItemManager (std::function<void()> onEnded) : onTransferEnded (std::move (onEnded))    { LoadDownloadsXML(); }

juce::File DownloadItemManager::getFile()    { return desktop::Folders::settings().getChildFile ("DownloadQueue.xml"); }

// An entry is stored with the same fields as a message, so one of code 0 is made just to take them
// apart.
static DownloadDescription describedBy (const String& text)
{
    return DownloadDescription::fromFields (DMMessage { 0, text }.getFields());
}

// With the time beside the size, a list that was rewritten at the same length is noticed, too.
static String stateOf (const juce::File& file)
{
    return String (file.getSize()) + " " + String (file.getLastModificationTime().toMilliseconds());
}

// Who keeps two computers alike can download on both. What the other one has in the list stays there, and is its work.
void DownloadItemManager::findOthersItems()
{
    // The new state is noted at once, so a change from outside is read a single time, even if it
    // turns out unreadable.
    if (const auto now = stateOf (getFile()); std::exchange (lastSeen, now) == now)
        return;

    const auto root = getFile().getSize() > 0 ? readSettingsDocument (getFile()) : nullptr;

    if (root == nullptr)    // it is written anew, with all that is known
        return;

    // Cleared only now that there is a document, so what was known of the other computer outlives
    // a file that can't be read.
    othersItems.clear();

    for (const auto* element : root->getChildIterator())
        othersItems.push_back (element->getAttributeValue (0));
}

void DownloadItemManager::SaveDownloadsXML()
{
    // Nothing here takes an address out of ownKeys again. An item that was removed from the list
    // is therefore not mistaken for the other computer's while the file still names it.
    for (const auto& item : items)
        ownKeys.insert (item->url);

    // Loading adds what isn't known yet and notes the file's state, so findOthersItems doesn't
    // take these entries for another's right after.
    if (isListAway && getFile().exists())    // its drive is back
        LoadDownloadsXML();

    findOthersItems();
    std::erase_if (othersItems, [&] (auto& text) { return ownKeys.contains (describedBy (text).url); });    // it may have got them since
    dropOldOffers();    // not with each new one: hundreds come in a row
    constexpr std::size_t mostOfShared = 2 << 20;    // bytes, as of offers. Those that don't fit can be fetched again
    std::size_t shared = 0;
    juce::XmlElement root ("DownloadQueue");
    desktop::PlacesOfUser::noteHomeIn (root);

    // From the newest to the oldest, so the oldest shared ones are left out once the limit is
    // passed; purchases are written in any case. Each element is put in front of the former, which
    // restores the order: of A, B, C, first C is written, then B before it, then A.
    for (auto place = items.rbegin(); place != items.rend(); ++place)
    {
        auto& item = **place;
        // The description is made from the item's fields, so the size and the final name are
        // fetched from the transfer first.
        item.learn();
        const auto description = item.GetItemDescription();
        shared += item.purchaseType == DownloadDescription::keFree ? description.getNumBytesAsUTF8() : 0;

        if (item.purchaseType == DownloadDescription::kePurchased || shared <= mostOfShared)
        {
            auto* element = new juce::XmlElement ("item");
            element->setAttribute ("description", description);
            root.prependChildElement (element);
        }
    }

    for (const auto& description : othersItems)
        root.createNewChildElement ("item")->setAttribute ("description", description);

    // It tells where the user's purchases can be fetched, and stays as closed as it was.
    if (! getFile().isSymbolicLink() && ! getFile().exists() && getFile().create())
        desktop::FileMode (getFile()).set (0600);

    // After a success the state of the file is noted, or the next save would read its own writing
    // as a change from outside.
    if (! xml::writeListAmongSettings (getFile(), std::move (root)))
        std::cerr << "fetchqueue can't write " << getFile().getFullPathName() << std::endl;
    else
        lastSeen = stateOf (getFile());
}

// Runs at the start, and again when the list's drive has come back. The second time it merges:
// items that are here already stay as they are, and new ones are added behind them.
void DownloadItemManager::LoadDownloadsXML()
{
    const auto file = getFile();
    // A link whose target is missing: the list lies on a drive that isn't connected now.
    isListAway = file.isSymbolicLink() && ! file.exists();
    const bool isEmpty = file.getSize() == 0 && ! desktop::lastSettings (file).exists();    // there was no room when it was made

    // The handler refers to local variables, so it is taken away again right after the reading.
    desktop::onSetAside ([&] (auto& damaged, auto& kept) { damagedList = damaged == file ? kept : damagedList; });
    const auto root = isEmpty ? nullptr : readSettingsDocument (file);
    desktop::onSetAside ({});

    if (root != nullptr)
    {
        for (auto* element : root->getChildIterator())
        {
            const auto description = describedBy (element->getAttributeValue (0));

            if (! ownKeys.insert (description.url).second)    // it has come while the list was away, or two computers have written it
                continue;

            auto& item = *items.emplace_back (std::make_unique<DownloadItem> (description, onTransferEnded));

            // It was whole already when the former run ended. In the queue it is marked so, and
            // CheckForDownloadCompletion will find it; elsewhere it just moves to the downloaded
            // ones.
            if (item.wasCompleteBefore())
                item.isInQueue() ? item.noteComplete() : item.SetDownloadType (keDownloaded);

            // Making an item starts nothing. Handing it the state it was stored with sets its
            // transfer going, if that state is an active one and the file isn't complete.
            item.SetDownloadItemState (item.state);
        }
    }

    lastSeen = stateOf (file);
    DownloadItems();
}

DownloadItemManager::Items::iterator DownloadItemManager::SearchItem (const String& key)
{
    return std::ranges::find (items, key, [] (auto& item) { return item->url; });
}

// The list holds pointers, so the result stays valid when the list grows or is reordered, but not
// when the item is removed or replaced.
DownloadItem* DownloadItemManager::find (const String& key)
{
    const auto place = SearchItem (key);
    return place == items.end() ? nullptr : place->get();
}

// All others would wait with it for its drive.
static void leave (std::unique_ptr<DownloadItem> item)
{
    // stops waits for two seconds at most, and not at all for the transfer when the drive doesn't
    // answer. In that case the thread becomes the owner of the item.
    if (item->stops())
        item->end();
    else
        std::thread ([item = std::move (item)] { item->end(); }).detach();    // which deletes it, too
}

void DownloadItemManager::remove (Items::iterator place)
{
    // Taken out of the list first, so the list is in order already while leave may wait.
    auto item = std::move (*place);
    items.erase (place);
    leave (std::move (item));
}

int DownloadItemManager::GetCurrentNoOfDownloads() const
{
    return int (std::ranges::count_if (items, [] (auto& item) { return item->isActive(); }));
}

// A shop can name them at any length, and anew at each scan. Their file would become too large to be read again, and the user's queue with
// it, so the oldest ones make way.
void DownloadItemManager::dropOldOffers()
{
    constexpr std::size_t most = 2 << 20;    // bytes: thousands of usual ones
    std::size_t size = 0;

    // Goes from the newest offer to the oldest and adds up their sizes. At 300 bytes each, 6,990
    // offers stay, and the older ones go. Items of other types are neither counted nor erased.
    for (auto place = items.end(); place != items.begin();)
        if (auto& item = **--place; item.type == keAvailableForDownload && (size += item.GetItemDescription().getNumBytesAsUTF8()) > most)
            place = items.erase (place);
}

void DownloadItemManager::AddItem (DownloadDescription description, int requestCode)
{
    const bool replaces = requestCode == DMMessage::enlistAnew;
    bool wasInQueue = false;

    if (const auto known = SearchItem (description.url); known != items.end())
    {
        // A known address is left alone, unless the request is to enlist it anew or its downloaded
        // file is gone.
        if (! replaces && ! (*known)->isLost())
            return;

        wasInQueue = (*known)->isInQueue() && (*known)->destination == description.destination;
        description.name = wasInQueue ? (*known)->name : description.name;    // and goes on with what has arrived
        remove (known);
    }

    auto& item = *items.emplace_back (std::make_unique<DownloadItem> (description, onTransferEnded));

    // One that was in the queue for the same folder keeps its name. Its own partial file would
    // count as taken here, and the download would begin again under another name.
    if (item.isInQueue() && ! wasInQueue)
        findFreeName (item);

    // A replaced one waits for a place, which DownloadItems may give it below. Others start at
    // once, and the next DownloadItems puts back those beyond the limit.
    item.SetDownloadItemState (replaces ? keQueued : keStart);

    if (replaces)
        DownloadItems();
}

// Addresses can end in the same name. One that waits has no file yet, and the two would go on with each other's.
void DownloadItemManager::findFreeName (DownloadItem& item) const
{
    item.findFreeName ([&] (auto& name)
    {
        // The item is in the list itself by now, and must not find its own name taken.
        return std::ranges::any_of (items, [&] (auto& other) { return other.get() != &item && other->isInQueue() && other->name == name
                                                                    && other->destination == item.destination; });
    });
}

void DownloadItemManager::StartDownload (const String& key)
{
    if (auto* item = find (key))
        item->SetDownloadItemState (keStart);
}

void DownloadItemManager::StopDownload (const String& key)
{
    if (auto* item = find (key))
    {
        item->SetDownloadItemState (kePause);
        DownloadItems();
    }
}

void DownloadItemManager::ResumeDownload (const String& key)
{
    auto* item = find (key);

    if (item == nullptr || item->isActive())
        return;

    // The types have to be up to date, as the next line decides by them.
    ChangeDownloadPriority();
    // A priority item resumes even when all places are taken. With a limit of 2, A paused, and B
    // and C active, resuming A makes three; DownloadItems then counts from the top and puts C back
    // among the waiting.
    item->SetDownloadItemState (item->type == kePriorityDownload || GetCurrentNoOfDownloads() < maxNoOfDownloads ? keResume : keQueued);

    if (item->type == kePriorityDownload)
        DownloadItems();
}

// What is being fetched again is there until the new one has come.
static std::optional<DownloadDescription> findEarlier (const DownloadItem& item)
{
    const bool isPurchase = item.isInQueue() && item.purchaseType == DownloadDescription::kePurchased;
    const auto file = isPurchase ? DownloadedFile::find (item.url) : juce::File();

    if (file == juce::File())
        return {};

    // Copies only the description, not the transfer; the file that was found then gives it name
    // and folder.
    DownloadDescription earlier (item);
    earlier.type = keDownloaded;
    earlier.name = file.getFileName();
    earlier.destination = file.getParentDirectory().getFullPathName();
    return earlier;
}

void DownloadItemManager::CancelDownload (const String& key)
{
    const auto place = SearchItem (key);

    if (place == items.end())
        return;

    // Looked up before the item is given up, as it is gone afterwards. The cancelled state tells
    // end to delete what has arrived.
    const auto earlier = findEarlier (**place);
    (*place)->SetDownloadItemState (keCancel);

    // The earlier download takes the same place in the list, now as a downloaded one.
    if (earlier)
        leave (std::exchange (*place, std::make_unique<DownloadItem> (*earlier, onTransferEnded)));
    else
        remove (place);

    DownloadItems();
}

void DownloadItemManager::MoveToDownloadQueue (const String& key)
{
    const auto place = SearchItem (key);

    if (place == items.end())
        return;

    // The old item would go on counting as complete, so a new one is made from its description.
    if ((*place)->type == keDownloaded)    // it is fetched anew
        leave (std::exchange (*place, std::make_unique<DownloadItem> (DownloadDescription (**place), onTransferEnded)));

    // The name is settled while the item is still outside the queue. The type then comes before
    // the state, since a state is ignored outside the queue.
    if (! (*place)->isInQueue())
        findFreeName (**place);

    (*place)->SetDownloadType (kePriorityDownload);
    (*place)->SetDownloadItemState (keStart);
}

void DownloadItemManager::MoveToDownloadedQueue (const String& key)
{
    if (auto* item = find (key))
        item->SetDownloadType (keDownloaded);
}

void DownloadItemManager::SwapItems (const String& key1, const String& key2)
{
    const auto first = SearchItem (key1), second = SearchItem (key2);

    if (first == items.end() || second == items.end())
        return;

    // Only the pointers change places; the types then follow from the new order. With a limit of
    // 1, A active and B waiting, a swap makes B the priority item, which starts, and A a normal
    // one, which goes back to waiting.
    std::iter_swap (first, second);
    ChangeDownloadPriority();

    for (auto& item : items)
    {
        if (item->type == kePriorityDownload && item->state == keQueued)
            item->SetDownloadItemState (keStart);
        else if (item->type == keNormalDownload && item->isActive())
            item->SetDownloadItemState (keQueued);
    }

    DownloadItems();    // a paused one that has moved up leaves its place to the next
}

void DownloadItemManager::PauseAllDownloads()
{
    for (auto& item : items)
        item->SetDownloadItemState (kePause);
}

// What is smaller goes on, and so does what comes to another folder.
void DownloadItemManager::pauseThoseThat (bool (DownloadItem::*haveTrouble)() const)
{
    // Whether the drive answers is asked before the trouble itself, as looking for a folder or for
    // room could wait for that drive.
    for (auto& item : items)
        if (item->isInQueue() && item->state != kePause && ! item->isHeldUp() && (*item.*haveTrouble)())
            item->SetDownloadItemState (kePause);
}

void DownloadItemManager::SetMaxNoOfDownloads (int limit)
{
    // A limit of 0 leaves the former one as it is.
    if (limit == 0)
        return;

    maxNoOfDownloads = limit;
    ChangeDownloadPriority();
    DownloadItems();
}

void DownloadItemManager::DownloadItems()
{
    // While the limit is negative, nothing is started or put back here.
    if (maxNoOfDownloads < 0)
        return;

    // Only waiting items use up what is free: with a limit of 3 and one active, the first two that
    // wait are started. Active ones are counted from the top, so those furthest down go back when
    // there are too many.
    int free = maxNoOfDownloads - GetCurrentNoOfDownloads(), running = 0;

    for (auto& item : items)
    {
        if (item->isInQueue() && item->state == keQueued && free-- > 0)
            item->SetDownloadItemState (keStart);

        if (item->isActive() && ++running > maxNoOfDownloads)
            item->SetDownloadItemState (keQueued);
    }
}

void DownloadItemManager::ChangeDownloadPriority()
{
    int count = 0;

    // With a limit of 3, the first three in the queue become priority items and the fourth a
    // normal one.
    for (auto& item : items)
        if (item->isInQueue())
            item->SetDownloadType (count++ < maxNoOfDownloads ? kePriorityDownload : keNormalDownload);
}

DMMessage DownloadItemManager::getList (DMMessage::Code code)
{
    constexpr std::size_t longest = 8 << 20;    // clients leave at a longer message
    juce::StringArray records;
    std::size_t size = 0;

    for (auto& item : items)
    {
        // A purchase that is being fetched again appears twice: here with its earlier file, and in
        // the queue with its new transfer.
        const auto earlier = code == DMMessage::downloadedList ? findEarlier (*item) : std::nullopt;

        // Codes other than those of the downloaded and the available list, progress among them,
        // tell of the queue.
        if (code == DMMessage::downloadedList ? item->type == keDownloaded || earlier
            : code == DMMessage::availableList ? item->type == keAvailableForDownload : item->isInQueue())
        {
            item->learn();
            const auto record = code == DMMessage::progress ? item->getProgressRecord() : (earlier ? *earlier : *item).GetItemDescription();

            // Counted before it is added, so the message stays within the limit and ends with a
            // whole record; the rest is left out.
            if ((size += record.getNumBytesAsUTF8()) > longest)
                break;

            records.add (record);
        }
    }

    return { code, records.joinIntoString ({}), records.size() };
}

const DownloadItem* DownloadItemManager::CheckForDownloadCompletion() const
{
    // Gives the first one only. It is found again at the next call until it has left the queue.
    const auto found = std::ranges::find_if (items, [] (auto& item) { return item->isInQueue() && item->isComplete(); });
    return found == items.end() ? nullptr : found->get();
}

const DownloadItem* DownloadItemManager::CheckErrorStatus() const
{
    // Only active items report an error, so one that has been paused for it is passed over next
    // time.
    const auto found = std::ranges::find_if (items, [] (auto& item) { return item->GetErrorStatus() != keNoError; });
    return found == items.end() ? nullptr : found->get();
}

void DownloadItemManager::goOn()
{
    for (auto& item : items)
        item->goOn();
}

bool DownloadItemManager::mayAnyCome() const
{
    // Active items with an error don't count, so this can be false while some are still active.
    return std::ranges::any_of (items, [] (auto& item) { return item->mayCome(); });
}
