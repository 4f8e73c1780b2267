// The pictures of shared presets: fetched when they are first wanted, a few at a time, and kept in a folder. Message thread.
#pragma once

#include <linkpipe/NAURLDownload.h>

class PresetImages
{
public:
    explicit PresetImages (const juce::String& cacheFolderName);

    juce::File fileOf (const juce::String& address) const;    // where it is or will be; none for what can't be fetched

    // True when it is there. Else it is fetched, the last one wanted first; one that didn't come isn't asked for again.
    bool want (const juce::String& address);
    void fetchAnew (const juce::String& address);    // what is there stays until then
    void tryFailedAgain()                         { failed.clear(); }

    std::function<void (const juce::String& address)> onArrived;

private:
    void fetchNext();
    void makeRoom();
    void ended (const juce::String& address);

    const juce::File folder;
    std::optional<juce::int64> size;    // of the folder, once it was counted
    juce::StringArray wanted;
    std::set<juce::String> waiting, failed;    // waiting: the same as wanted, as all of a list can be
    std::shared_ptr<bool> life = std::make_shared<bool>();
    std::map<juce::String, std::unique_ptr<NAURLDownload>> running;
};
