// Work that waits for a drive: a server may take minutes for a document, or fall silent in the midst. The window doesn't stand still
// meanwhile, and the user can give up. Message thread.
#pragma once

#include <platform/LeftBehind.h>
#include <future>

namespace Utilities
{
    // False: he has given up. The window comes once that time has passed, or at once.
    constexpr int atOnce = 0, soonMs = 300;
    bool waitInWindow (const juce::String& message, const std::function<bool (int longestWaitMs)>& isDone, int passesBefore);

    // What can't be given up halfway. On any other thread than the message thread it is just done.
    void doInWindow (const juce::String& message, const std::function<void()>& work);

    // Nothing: he has given up. The work may go on for a while then, so it has all that it uses; `goesOn` tells it to end.
    template <typename Result>
    std::optional<Result> doUnlessGivenUp (const juce::String& message, std::function<Result (const std::function<bool()>& goesOn)> work,
                                           int passesBeforeWindow = soonMs)
    {
        const auto isGivenUp = std::make_shared<std::atomic<bool>> (false);
        const auto task = std::make_shared<std::packaged_task<Result()>> ([=] { return work ([=] { return ! *isGivenUp; }); });
        auto result = task->get_future();
        LeftBehind::Work::begin ([task] { (*task)(); }, nullptr, false);    // so that the program's end knows of it
        const auto isDone = [&] (int ms) { return result.wait_for (std::chrono::milliseconds (ms)) == std::future_status::ready; };

        if (waitInWindow (message, isDone, passesBeforeWindow))
            return result.get();

        *isGivenUp = true;
        return {};
    }
}
