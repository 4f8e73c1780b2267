// Installs one package while a page of the wizard looks on. All of it is there afterwards, or nothing.
#pragma once

#include <korvane3/addons/AddOnPackage.h>

class PlugInInstallThread : public juce::Thread
{
public:
    // Of templates: where they go, and whether what lies there stays.
    struct Place
    {
        juce::File folder;
        bool keepExisting = false, toHostFolders = false;
        InstallationType option = kInstallFull;
    };

    PlugInInstallThread (const AddOnPackage&, Place);
    ~PlugInInstallThread() override                 { cancel(); }

    void run() override;

    // Message thread
    void cancel();                                  // returns once it has ended
    double getProgress() const                      { return progress; }

    // A disc that it waits for, or an empty text.
    enum DiscState { cancelled, isInserted, skipped };
    juce::String getDiscRequest() const;
    juce::String getWantedDisc() const;             // its name
    void answer (DiscState);

    // Once it has ended
    bool hasInstalled() const                       { return isInstalled; }
    juce::String getMessage() const;                // for the user; may be empty

    // For the install itself, on this thread
    const AddOnPackage& package;
    const Place place;
    const juce::File watchFolder;
    std::atomic<double> progress { 0 };
    std::atomic<bool> isCancelled { false };
    juce::String message, renamed;                  // renamed: what he had changed
    juce::File failedPart;                          // lies beside the package, and may be anybody's
    static constexpr const char* locationNotFound = "The specified install location cannot be found. The installation will be terminated.";
    bool isStopped() const                          { return isCancelled || threadShouldExit(); }
    // Asks for the disc until it is there, or the user has enough.
    juce::File findDisc (const juce::String& discId, const juce::String& request, DiscState&);

private:
    bool InstallPlugIn();
    DiscState ask (const juce::String& discId, const juce::String& request);

    bool isInstalled = false;
    mutable juce::CriticalSection lock;
    juce::String discRequest, wantedDisc;
    DiscState discState = cancelled;
};
