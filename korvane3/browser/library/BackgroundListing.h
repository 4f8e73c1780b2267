// Finds the items that a library browser is to show next, so that it can be used meanwhile. Only the newest request is answered. Message
// thread, except that a request looks for its items on another.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

// A line whose items are found that way.
class ListsInBackground
{
public:
    using Items = std::unique_ptr<KvBatchItems>;

    virtual ~ListsInBackground() = default;
    virtual std::function<Items()> getListing() = 0;    // of what is in view; for any thread
    virtual void takeListing (Items) = 0;               // it is asked for them next. Null: they are no longer needed
};

class LoadCtaThread : juce::Thread, juce::AsyncUpdater
{
public:
    using Items = ListsInBackground::Items;

    LoadCtaThread() : Thread ("LoadCTA") {}
    ~LoadCtaThread() override;

    void load (std::function<Items()> find, std::function<void (Items)> show);
    void forget();                                      // the requests there are
    bool isLoading() const    { return next || (running && ! isForgotten); }

private:
    struct Request
    {
        std::function<Items()> find;
        std::function<void (Items)> show;
    };

    void start (Request);
    void run() override;
    void handleAsyncUpdate() override;

    std::optional<Request> running, next;
    bool isForgotten = false;                           // the one that runs
    Items found;
};
