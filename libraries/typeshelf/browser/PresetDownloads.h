// Fetches shared presets through the download manager: first the textures and patterns that one needs and the user lacks, then
// the preset, so that none is ever there without them. Message thread.
#pragma once

#include <netfetch/DQConnection.h>
#include <netfetch/FontPresetManager.h>
#include <netfetch/ServiceWorker.h>

class PresetDownloads : DQConnection::Listener
{
public:
    struct Order
    {
        juce::String uniqueId, name, url;
        juce::File folder;
        juce::File dependencyFolder;    // none: what it needs isn't asked for
        bool isRepeated = false;        // the service doesn't count it
    };

    PresetDownloads()             { DQConnection::GetInstance().addListener (this); }
    ~PresetDownloads() override   { DQConnection::removeListener (this); }

    void start (const Order&);          // or goes on with one that was paused
    bool isUnderWay (const juce::String& uniqueId) const;
    std::optional<double> getProgress (const juce::String& uniqueId) const;    // none while it waits for what it needs

    static juce::File fileOf (const juce::String& url, const juce::File& folder);    // once it has arrived: without ".zip"

    // Gives what has arrived that name. An earlier preset from there makes way, but not a texture or pattern: saved work may draw it.
    // No file: it can't be moved there.
    static juce::File giveName (const juce::String& url, const juce::File& arrived);

    // Of a texture or pattern. When a preset is fetched again, so are those that came from here, too.
    std::function<bool (const juce::String& uniqueId, bool isRepeated)> isInstalled = [] (auto&, bool) { return false; };
    // What is fetched again from there, for when the program ends before it comes. No id: it has come, or won't.
    std::function<void (const juce::String& url, const juce::String& uniqueId)> noteRepeated = [] (auto&, auto&) {};
    // Whether the package is whole and has that id. Otherwise it is thrown away. Any thread: it may have gigabytes.
    std::function<bool (const juce::File&, const juce::String& uniqueId)> isSound = [] (auto&, auto&) { return true; };
    std::function<void (const juce::File&, bool isRepeated)> onArrived;
    std::function<void()> onChanged;

private:
    struct Pending
    {
        Order order;
        enum { asking, dependencies, itself } stage = asking;
        std::map<juce::String, juce::String> awaited;    // unique ids, by address
        std::vector<FontPresetManager::FileInfo> missing;    // what it needs, too, and what comes after those
        juce::int64 bytes = 0;                           // of what has arrived for it
    };

    using Infos = std::optional<std::vector<FontPresetManager::FileInfo>>;

    void fetchDependencies (const juce::String& uniqueId, juce::StringArray ids);
    void takeDependencies (const juce::String& uniqueId, const Infos&);
    void fetchNext (Pending&);
    void fetchItself (Pending&);
    void enlist (Pending&, const FontPresetManager::FileInfo&, const juce::File& folder);
    bool isQueued (const juce::String& url) const;
    void fail (const juce::String& uniqueId);

    void takeArrived (const DQConnection::Completion&, bool isWhole);

    void listsChanged() override;
    void downloadCompleted (const DQConnection::Completion&) override;
    void downloadFailed (const juce::String&) override;

    std::map<juce::String, Pending> pending;    // by unique id
    std::set<juce::String> notListedYet;        // addresses that are on their way to the queue
    std::set<juce::String> beingRead;           // have arrived, and may be damaged
    ServiceWorker worker, reader;
};
