// What the download manager and its clients say to each other. A packet is its code, a number that nobody reads, the length of
// the rest, for some codes a count, and a text of fields that line feeds end.
#pragma once

#include <toolkit/toolkit.h>

struct DMMessage
{
    enum Code : int
    {
        queueList = 105, pause, resume, swap, start, stop, error, enlist, stopReports, progress, downloadedList, availableList,
        moveToQueue, moveToDownloaded, quit, enlistAnew, complete, setLimit, enlistAsAvailable
    };

    static constexpr const char* InternetConnectionIssue = "Your machine is not connected to internet. Please check your connection and "
                                                           "retry.";
    static constexpr const char* ServerDisconnected = "Korvane disconnected from the download server.";

    int code = 0;
    juce::String text;
    std::optional<int> count;

    // Line feeds inside a field become blanks: they would shift the others.
    static juce::String join (const juce::StringArray& fields);
    juce::StringArray getFields() const    { return juce::StringArray::fromTokens (text, "\n", {}); }

    // No more than the text has, whatever the count says.
    std::vector<juce::StringArray> getRecords (int fieldsOfEach) const;

    juce::MemoryBlock CreateMessagePacket() const;
    static DMMessage readRequest (const juce::MemoryBlock&);    // a text of more than 10240 bytes is refused: code 0
    static DMMessage readReply (const juce::MemoryBlock&);
};

// One download, as the lists and DownloadQueue.xml describe it. Its address is its key.
struct DownloadDescription
{
    enum DownloadItemState : int { keStart, keResume, kePause, keCancel, keQueued };
    enum DownloadType : int      { keNormalDownload, kePriorityDownload, keDownloaded, keAvailableForDownload };
    enum PurchaseType : int      { keFree, kePurchased };

    juce::String displayName, name, url, destination;
    juce::int64 size = 0;
    juce::String reservedText;
    DownloadItemState state = kePause;
    DownloadType type = keNormalDownload;
    double downloadSeconds = 0;
    PurchaseType purchaseType = keFree;
    juce::String extraData;

    static constexpr int numFields = 11;
    juce::String GetItemDescription() const;
    static DownloadDescription fromFields (const juce::StringArray&);

    bool isInQueue() const    { return type == keNormalDownload || type == kePriorityDownload; }
    bool isActive() const     { return isInQueue() && (state == keStart || state == keResume); }

    static juce::String keyOf (const juce::String& address)    { return address.replace (" ", "%20"); }
};
