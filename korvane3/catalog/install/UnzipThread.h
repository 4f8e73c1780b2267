// Unpacks a queue of archives into one folder while its owner reads how far it is. An archive is deleted once it is unpacked.
#pragma once

#include <kit/files/Unzip_MAC.h>

class UnzipThread : public juce::Thread
{
public:
    enum Status { idle, stopping, queued, unzipping, cancelled, finished };

    explicit UnzipThread (const juce::String& name) : Thread (name) {}
    ~UnzipThread() override;

    // All archives go to the folder that was named last.
    void AddIntoStrArr (const juce::File& archive, const juce::File& destination);
    int  GetStrArrSze() const;
    void SetSkipFlag (bool keepExistingFiles)    { keepExisting = keepExistingFiles; }

    void run() override;

    // Gives up the archive that is being unpacked, not those behind it; for that, tell the thread to exit.
    void UnzipThreadShouldExit();

    Status       getStatus() const               { return status; }
    double       getProgress() const             { return progress; }    // of the current archive
    juce::File   getCurrentArchive() const;
    bool         IsUnZipSuccess() const          { return success; }     // none of the last run has failed

private:
    juce::File next();

    mutable std::mutex lock;                  // for the next four
    std::vector<juce::File> archives;
    juce::File destination, current;
    Unzip_MAC unzipper;

    std::atomic<Status> status { idle };
    std::atomic<double> progress { 0 };
    std::atomic<bool> keepExisting { false }, success { true };
};
