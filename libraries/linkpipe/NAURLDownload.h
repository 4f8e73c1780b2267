// Fetches one address into "<name>_part", which an interrupted download continues from, or "<name>_part2" when a colleague has that. Only a
// whole file takes the final name.
// Controlled by one thread; pausing, cancelling and the queries are for any.
#pragma once

#include <platform/TransferLimit.h>

enum DownloadErrorType
{
    keNoError,
    keInternetDown,    // no answer, or nothing for a minute
    keFailed           // an error page, a file cut short, a full disc
};

class NAURLDownload
{
public:
    // Synchronous: the transfer runs in StartDownload and ResumeDownload, and the caller renames GetPartialFile() when it is complete.
    NAURLDownload (const juce::String& url, bool synchronous, TransferLimit);
    ~NAURLDownload();    // stops, and keeps what has arrived; allowed in the completion callback

    // overwrite false: StartDownload appends the whole file to what the partial file holds.
    void SetDownloadDestination (const juce::String& folder, const juce::String& fileName, bool overwrite = true,
                                 bool callbackRequired = true);
    void SetAdditionalData (const juce::String& actualFileName, int index, float ratings);
    void SetProgressVariable (std::atomic<double>& variable)    { (progressVariable = &variable)->store (0); }
    void SetFileSize (juce::int64 bytes)                        { size = announced = bytes; }    // until the server tells

    // A minute without data only shows as an error, until more arrive: whoever watches the download decides. For the others it can
    // end by itself after so many seconds.
    void SetPatience (int seconds)                              { patience = seconds; }

    // Gives the whole file the name that it was to have, or another; none: it can't. On the transfer's thread. By default it replaces
    // what has that name.
    std::function<juce::File (const juce::File& whole, const juce::File& wanted)> giveName;

    // What is shorter than it was told to be can be another edition, or half a file. Asked where the server doesn't say which, on the
    // transfer's thread. By default it counts as whole.
    std::function<bool (const juce::File& arrived)> looksWhole;

    // On the transfer's thread, however an asynchronous transfer has ended.
    void RegisterCallBacks (std::function<void (NAURLDownload&)> callback)    { onEnded = std::move (callback); }

    void StartDownload();
    void PauseDownload()    { shouldStop = true; }
    bool isRunning() const    { return isUnderWay; }    // also when paused, until its drive has taken what came. Others wait for that
    bool stopsWithin (int ms);                          // pauses it
    void ResumeDownload();    // nothing without a partial file. Starts anew when the server's file has changed
    bool findPart();          // that an earlier one has left. Not while it runs
    void CancelDownload();    // removes the partial file; counts as complete

    bool CheckWhetherDownloadIsComplete() const    { return isComplete || isCancelled; }
    DownloadErrorType GetErrorType() const         { return error; }
    double GetProgress() const                     { return progress; }    // 1 only when complete
    double GetTimeRemaining() const                { return secondsLeft; }
    juce::int64 GetFileSize() const                { return size; }        // 0: not known
    juce::int64 GetDownloadSize() const            { return size; }
    juce::int64 GetDownloadedSize() const          { return downloaded; }

    bool GetDownloadType() const                   { return isSynchronous; }
    bool isCallBackRequired() const                { return needsCallback; }
    int GetIndex() const                           { return index; }
    float GetRatings() const                       { return ratings; }
    juce::String GetActualFileName() const         { return actualFileName; }
    juce::String GetDestinationPath() const        { return folder; }
    juce::String GetFileName() const               { return fileName; }

    // Both are File() while the destination is no folder and a plain name. When it is complete, the file may have got another.
    juce::File GetFile() const                     { return isComplete ? arrived : besideFile ({}); }
    juce::File GetPartialFile() const              { return besideFile (endingOfPart (numberOfPart)); }

private:
    enum class Outcome { complete, pieceArrived, stopped, startAnew, noAnswer, failed };

    void start (bool resume);
    void waitForTransfer();
    void DoDownload (bool resume);
    Outcome transfer (int part, juce::int64 offset, bool append);
    bool takeName();
    void setProgress (double);
    void choosePart();
    void removePartialFile();
    juce::File besideFile (const juce::String& ending) const;
    juce::File getVersionFile() const    { return besideFile (endingOfPart (numberOfPart) + ".version"); }    // as the server calls its file
    static juce::String endingOfPart (int number)    { return "_part" + (number > 1 ? juce::String (number) : juce::String()); }

    const juce::String url;
    const bool isSynchronous;
    const TransferLimit limit;
    juce::String folder, fileName, actualFileName;
    juce::File arrived;    // read only when it is complete
    bool shouldOverwrite = true, needsCallback = true;
    std::atomic<int> numberOfPart = 1;
    int index = 0, patience = 0;
    float ratings = 0;
    std::function<void (NAURLDownload&)> onEnded;
    std::atomic<double>* progressVariable = nullptr;

    juce::int64 announced = 0;    // by whoever knows of the file; set before it starts
    std::atomic<juce::int64> size = 0, downloaded = 0;
    std::atomic<double> progress = 0, secondsLeft = 0;
    std::atomic<bool> shouldStop = false, isCancelled = false, isComplete = false, isUnderWay = false;
    bool isPacked = false;    // on its server
    std::atomic<DownloadErrorType> error = keNoError;
    std::mutex transferring, threadLock;
    std::thread thread;
};
