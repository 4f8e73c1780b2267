// Asks the web away from the message thread, and brings the answer back to it. A member of whoever asks, and the last one: when
// it goes, requests are broken off and no answer arrives any more.
#pragma once

#include <toolkit/toolkit.h>

class ServiceWorker
{
public:
    explicit ServiceWorker (int requestsAtOnce = 1) : numThreads (requestsAtOnce) {}
    ~ServiceWorker()    { cancelAll (-1); }

    // `ask` runs on another thread and takes along copies of all that it needs. `take` gets its result.
    template <typename Ask, typename Take>
    void run (Ask ask, Take take)
    {
        if (pool == nullptr)
            pool = std::make_unique<juce::ThreadPool> (numThreads);

        pool->addJob (std::function<void()> ([ask, take, wanted = std::weak_ptr (life)]
        {
            juce::MessageManager::callAsync ([take, wanted, answer = ask()]
            {
                if (! wanted.expired())
                    take (answer);
            });
        }));
    }

    void cancelAll (int waitMs = 0)
    {
        life = std::make_shared<bool>();

        if (pool != nullptr)
            pool->removeAllJobs (true, waitMs);
    }

private:
    const int numThreads;
    std::shared_ptr<bool> life = std::make_shared<bool>();
    std::unique_ptr<juce::ThreadPool> pool;
};
