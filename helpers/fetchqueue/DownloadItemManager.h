// All that is to be downloaded, was downloaded or is on offer, in one order. It decides which transfers run, and keeps the list in
// DownloadQueue.xml. Keys that name nothing change nothing. Message thread.
#pragma once

#include <fetchqueue/DownloadItem.h>

class DownloadItemManager
{
public:
    explicit DownloadItemManager (std::function<void()> onTransferEnded);    // which is called on its thread
    ~DownloadItemManager()    { SaveDownloadsXML(); }

    static juce::File getFile();
    void SaveDownloadsXML();
    juce::File takeDamagedList()    { return std::exchange (damagedList, {}); }    // where it is kept; none: it could be read, or was told

    void AddItem (DownloadDescription, int requestCode);
    void StartDownload (const juce::String& key);
    void StopDownload (const juce::String& key);
    void ResumeDownload (const juce::String& key);
    void CancelDownload (const juce::String& key);
    void MoveToDownloadQueue (const juce::String& key);
    void MoveToDownloadedQueue (const juce::String& key);
    void SwapItems (const juce::String& key1, const juce::String& key2);
    void PauseAllDownloads();
    void pauseThoseThat (bool (DownloadItem::*haveTrouble)() const);
    void SetMaxNoOfDownloads (int);
    void DownloadItems();    // lets as many run as may

    DMMessage getList (DMMessage::Code);    // the queue, its progress, the downloaded or the available ones
    const DownloadItem* CheckForDownloadCompletion() const;
    const DownloadItem* CheckErrorStatus() const;
    bool mayAnyCome() const;
    void goOn();    // a few times a second

private:
    using Items = std::vector<std::unique_ptr<DownloadItem>>;

    void LoadDownloadsXML();
    void findOthersItems();
    void dropOldOffers();
    void ChangeDownloadPriority();
    int GetCurrentNoOfDownloads() const;
    Items::iterator SearchItem (const juce::String& key);
    void remove (Items::iterator);
    DownloadItem* find (const juce::String& key);
    void findFreeName (DownloadItem&) const;

    const std::function<void()> onTransferEnded;
    Items items;
    int maxNoOfDownloads = 3;
    juce::File damagedList;
    bool isListAway = false;           // a link leads nowhere in its place
    juce::String lastSeen;             // what tells whether another computer has written the list since
    std::set<juce::String> ownKeys;    // of all that has been in this one's list
    std::vector<juce::String> othersItems;
};
