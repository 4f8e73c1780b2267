// Installs downloaded packages, one after the other, while a progress window runs it.
#pragma once

#include <widgetry/dialogs/KvThread.h>

class TzThreadWithProgressWindow;

class TzDownloadInstallerThread : public KvThread
{
public:
    explicit TzDownloadInstallerThread (std::vector<juce::File> packages);
    ~TzDownloadInstallerThread() override                                { stopThread (-1); }

    void setProgressBarHandler (TzThreadWithProgressWindow* newWindow)   { window = newWindow; }    // not owned; null: nobody looks on
    void run() override;

    // Once it has ended. After a cancel some packages are in none.
    const std::vector<juce::File>& getInstalled() const                  { return installed; }
    const std::vector<juce::File>& getFailed() const                     { return failed; }    // they are damaged
    const std::vector<juce::File>& getWithoutRoom() const                { return withoutRoom; }

private:
    bool install (const juce::File& package) const;

    const std::vector<juce::File> packages;
    const juce::File defaultWatchFolder;
    std::vector<juce::File> installed, failed, withoutRoom;
    TzThreadWithProgressWindow* window = nullptr;
};
