// Has the updates manager fetch the descriptions of new and changed training videos, and takes them into the catalog.
#pragma once

#include <korvane3/downloads/BackgroundSearch.h>

class TzTrainingUpdates : public BackgroundScan, juce::DeletedAtShutdown
{
public:
    TzTrainingUpdates() : BackgroundScan ("Check for New Updates") {}
    ~TzTrainingUpdates() override    { StopThread(); clearSingletonInstance(); }
    JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL (TzTrainingUpdates)

    void PerformTzScanAndInstall() override;
};

void openTrainingPage (const juce::String& address);    // in the user's web browser. What is no address is passed over
