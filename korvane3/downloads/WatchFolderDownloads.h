// Finds and installs the packages that have come into the watch folders, while the user works.
#pragma once

#include <korvane3/downloads/BackgroundSearch.h>

class NewDownloads : public BackgroundScan, juce::DeletedAtShutdown
{
public:
    NewDownloads() : BackgroundScan ("Scan Watch Folders") {}
    ~NewDownloads() override                   { StopThread(); clearSingletonInstance(); }
    JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL (NewDownloads)

    // Unasked it looks only at files that the user hasn't heard of, and asks before it installs.
    void ScanAndInstall (bool isAskedFor);
    void PerformTzScanAndInstall() override    { ScanAndInstall (true); }

    bool areInstalled() const;    // now: what they bring comes into the library, which has to stay in its place

private:
    void InstallWithoutModal (const std::vector<juce::File>&);
};
