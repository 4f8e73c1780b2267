// The layered previews that the web has, and those that the download manager fetches from there.
// Song views share one, which sends a change message when a list of volumes has arrived. Message thread.
#pragma once

#include <netfetch/DQConnection.h>

class KvProductData;

class LayeredPreviews : public juce::ChangeBroadcaster, DQConnection::Listener
{
public:
    LayeredPreviews();
    ~LayeredPreviews() override;

    static juce::File getFile (const KvProductData&);                // where the song lies once it is downloaded
    static juce::String getAddress (const KvProductData&);

    // Of the song's volume. The line's list is fetched at the first question; until it is here, the answer is no.
    bool isAvailable (const KvProductData&);
    static void readVolumes (const juce::XmlElement&, std::map<int, bool>& available);

    bool DownloadLayerPreviews (const KvProductData&);               // false: it can't begin
    void cancel (const KvProductData&);
    std::optional<double> getProgress (const KvProductData&) const;  // none: it isn't on its way

    struct Watcher
    {
        virtual ~Watcher() = default;
        virtual void downloadEnded (const juce::File&) = 0;          // the file is there, or it no longer comes
    };

    juce::ListenerList<Watcher> watchers;

private:
    struct VolumeList;

    struct Request
    {
        juce::File file;
        bool wasListed = false;                                      // in the manager's queue
    };

    void listsChanged() override;
    void downloadCompleted (const DQConnection::Completion&) override;
    void downloadFailed (const juce::String&) override;

    std::map<juce::String, std::unique_ptr<VolumeList>> lists;       // by address
    std::map<juce::String, Request> asked;                           // likewise
};
