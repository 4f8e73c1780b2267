// Fetches the lists of what the web offers, and drops from them all that is no update for this installation.
#pragma once

#include <fetchwarden/UpdateJob.h>

class DMUpdatesSniffer
{
public:
    explicit DMUpdatesSniffer (DMUpdatesDataManager& job) : data (job), runner (job.xmlCommands) {}

    // True when items are left. The download status tells a failure from there being nothing new.
    bool CheckForUpdates();      // a patch alone, or else software, products and skins
    bool CheckForTrainings();

private:
    enum Verdict { stays, goes, endsCheck };

    bool isConnected();
    bool hasServer (const juce::String& link);
    bool fetchList (const juce::String& address, const juce::File& copy, const juce::String& kind);
    void load (const juce::File& list);

    bool CheckForPatch (const juce::String& location);
    Verdict judge (ItemData);
    Verdict judgeSoftware (const ItemData&);
    void announce (const ItemData&);

    DMUpdatesDataManager& data;
    XmlCommands& runner;
    bool canBeInstalled = true;    // what the list of updates names
    std::vector<ItemData> failedPatch;    // offered when there is nothing else, as it would keep that out
};
