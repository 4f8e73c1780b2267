// Brings the small pictures of cells in view from their packs or files, decoded on a thread of its own. What was shown lately is
// kept. Message thread.
#pragma once

#include <toolkit/toolkit.h>

// Where a cell's picture lies.
struct ThumbnailPlace
{
    juce::File file;
    int entry = -1;                               // of the pack, from 0; -1: the file is the picture

    // On any thread, and on several at once. Those that are wanted of one file come together.
    using Reader = std::vector<juce::Image> (*) (const juce::File&, const std::vector<int>& entries);
    Reader read = nullptr;                        // null: a PNG, JPEG or GIF

    bool isSomewhere() const                      { return file != juce::File(); }
    std::pair<juce::String, int> getKey() const   { return { file.getFullPathName(), entry }; }
};

class ThumbnailLoader : juce::Thread, juce::AsyncUpdater, public juce::DeletedAtShutdown
{
public:
    JUCE_DECLARE_SINGLETON (ThumbnailLoader, false)

    struct Receiver
    {
        virtual ~Receiver() = default;
        virtual void thumbnailLoaded (const juce::Image&) = 0;    // an invalid one: there is none
        JUCE_DECLARE_WEAK_REFERENCEABLE (Receiver)
    };

    // Answers at once when the picture is known. The newest requests come first: the user is there.
    void request (const ThumbnailPlace&, Receiver&);
    void cancel (Receiver&);

    void forget (const juce::File&);              // it was written anew
    void forgetAll();                             // volumes were installed or removed

private:
    ThumbnailLoader();
    ~ThumbnailLoader() override;

    using Key = std::pair<juce::String, int>;
    struct Job { ThumbnailPlace place; juce::Image image; bool isThere = false; };

    void run() override;
    void handleAsyncUpdate() override;
    static void decode (std::vector<Job>&);
    void keep (const Key&, const juce::Image&);

    // Message thread
    std::multimap<Key, juce::WeakReference<Receiver>> waiting;
    std::map<Key, juce::Image> known;
    std::deque<Key> oldestFirst;                  // of the known ones
    size_t bytesKept = 0;

    std::mutex lock;                              // for what follows
    std::vector<Job> wanted, done;
};
