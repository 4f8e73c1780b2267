// One entry of the queue, and its transfer. Message thread.
#pragma once

#include <linkpipe/NAURLDownload.h>
#include <linkpipe/queue/QueueProtocol.h>

class DownloadItem : public DownloadDescription
{
public:
    // Nothing is started yet. `onEnded` is called on the transfer's thread.
    DownloadItem (const DownloadDescription&, std::function<void()> onEnded);

    void SetDownloadItemState (DownloadItemState);    // drives the transfer; ignored outside the queue
    void goOn();                                // a few times a second: one that was resumed waits for its former transfer
    bool mayCome() const;
    bool stops();                               // within moments. If not, its drive takes nothing, and nobody may wait for it
    void end();                                 // waits for the transfer; any thread. Of a cancelled one nothing stays
    void SetDownloadType (DownloadType);
    void findFreeName (const std::function<bool (const juce::String& name)>& isTakenInQueue);    // before it comes there

    bool isComplete() const                     { return hasComeBefore || transfer.GetProgress() >= 1; }
    bool wasCompleteBefore() const;
    void noteComplete()                         { hasComeBefore = true; }    // at the end of the former run, which told nobody
    bool isThere() const                        { return transfer.GetFile().existsAsFile(); }
    bool isLost() const;                        // it has been downloaded, and is gone
    bool lacksFolder() const;
    bool lacksRoom() const;
    bool isHeldUp() const;                      // its drive doesn't answer, and the transfer may wait for that
    DownloadErrorType GetErrorStatus() const;
    bool isSilent() const;                      // its server was reached, and has sent nothing for a minute
    juce::String tellTrouble() const;           // for the user, once there is an error

    void learn();                               // from the transfer: the size, and the name that the file got
    juce::String getProgressRecord() const;

private:
    void begin();

    NAURLDownload transfer;
    bool isTransferring = false, isFolderAway = false, isDue = false, hasComeBefore = false;
    std::optional<juce::Time> startTime;
    juce::int64 noticed = 0;
    int timesGrown = 0;
};
