// Completes the hits of a search after they are shown: reads what the catalog holds of them and has each redrawn. Each start
// makes one pass through the list in view; whoever replaces that list stops the pass first.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <tuple>

class SearchThread : public juce::Thread, public juce::DeletedAtShutdown
{
public:
    static SearchThread* getInstance();    // any thread
    static void destroyInstance();
    ~SearchThread() override;

    void run() override;
    void completeFirst (const KvBatchItemDS&);    // the user sees it now
    static void completeNow (const std::vector<KvBatchItemDS*>&);    // the user takes them before their turn. Message thread

private:
    // An item of the list, as it was when the pass began. It may be gone since.
    struct Hit
    {
        KvBatchItemDS* item;
        int itemIdentifier;
    };

    SearchThread() : Thread ("Search") {}

    std::vector<const KvBatchItemDS*> takeSeen();
    std::vector<Hit> getHits (const std::vector<const KvBatchItemDS*>* wanted);    // those that are still there, or all
    static std::vector<size_t> findPlaces (const std::vector<const KvBatchItemDS*>&, const std::vector<Hit>&);
    bool complete (std::span<const Hit>);
    KvBatchItemDS* find (const Hit&);
    void announce (int index);

    KvBatchItems* list = nullptr;
    int place = 0;                                    // in the list, of the hit expected next

    struct Previews
    {
        juce::String folder, suffix;
        PlayOption option = kPreviewsOnWeb;
    };

    // The keys are volume, version and category.
    using PreviewsOfCategories = std::map<std::tuple<juce::String, juce::String, juce::String>, Previews>;
    static void findPreview (KvBatchItemDS&, PreviewsOfCategories&);

    struct Details;

    PreviewsOfCategories previews;

    std::mutex lock;                                  // for what follows
    std::vector<const KvBatchItemDS*> seen;           // only compared: they may be gone
};
