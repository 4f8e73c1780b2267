// The pictures of shared presets: fetched when they are first wanted, a few at a time, and kept in a folder. Message thread.
#pragma once

#include <linkpipe/NAURLDownload.h>

class PresetImages
{
public:
    explicit PresetImages (const juce::String& cacheFolderName);

    juce::File fileOf (const juce::String& address) const;    // where it is or will be; none for what can't be fetched

    // True when it is there. Else it is fetched, the last one wanted first; one that didn't come isn't asked for again,
    // or only once where the server was slow.
    bool want (const juce::String& address);
    void fetchAnew (const juce::String& address);    // what is there stays until then
    void tryFailedAgain()                            { std::erase_if (failed, [this] (auto& one) { return ! running.contains (one); }); }

    std::function<void (const juce::String& address)> onArrived;

private:
    void fetchNext();
    void makeRoom();
    void ended (const juce::String& address);

    const juce::File folder;
    std::optional<juce::int64> size;    // of the folder, once it was counted
    std::map<int, juce::String> wanted;     // the newest last, the slow ones first
    std::map<juce::String, int> waiting;    // the same by address, as all of a list can be
    int timesWanted = 0;
    std::set<juce::String> failed;
    std::shared_ptr<bool> life = std::make_shared<bool>();
    std::map<juce::String, std::unique_ptr<NAURLDownload>> running;
};
