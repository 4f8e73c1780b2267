// Work that can't be stopped where it is: a decoder may need minutes for one large picture. Whoever needs it no more leaves it behind, with
// all that it uses.
#pragma once

#include <toolkit/toolkit.h>

namespace LeftBehind
{
    // Asks it to end, waits for a moment, and deletes it then or later. Message thread.
    void end (std::unique_ptr<juce::Thread>);

    // For such a thread, before it begins: each that was left can hold a gigabyte, so there are never many. False: it is to end.
    bool awaitRoom (const juce::Thread& next);

    // Begun on a thread that belongs to nobody, for whoever waits for it for a while. Any thread.
    class Work
    {
    public:
        // What was left behind calls `whenLate` as it ends. Where it matters more than memory, it needn't wait for room.
        static std::shared_ptr<Work> begin (std::function<void()> work, std::function<void()> whenLate, bool awaitsRoom = true);

        // Waits no longer than that, nor once `isEnough` says so. False: it is left behind.
        bool isOver (int patienceMs, const std::function<bool()>& isEnough = nullptr);

    private:
        bool isRunning = false, isLeft = false, hasEnded = false;
    };

    bool isAny (int patienceMs = 0);    // that still works then. Message thread

    // A call of a library's can't be ended either, and a file made to do harm may keep it busy for hours. False: it has worked for so many
    // seconds of a processor, however slow a drive is, or the calling thread is to end, and is left behind. `left` counts those that still
    // work: a disc can bring thousands of such files, so whoever begins one asks before. Any thread.
    constexpr int mostLeft = 3;
    bool isDoneWithin (double seconds, std::atomic<int>& left, std::function<void()> work);

    // What it makes, or nothing when it is left behind, with all that it uses. Throws what the work throws.
    template <typename Result>
    std::optional<Result> makeWithin (double seconds, std::atomic<int>& left, std::function<Result()> work)
    {
        struct Outcome
        {
            std::optional<Result> result;
            std::exception_ptr failure;
        };
        const auto outcome = std::make_shared<Outcome>();
        const bool isDone = isDoneWithin (seconds, left, [outcome, work = std::move (work)]
        {
            try
            {
                outcome->result = work();
            }
            catch (...)
            {
                outcome->failure = std::current_exception();
            }
        });

        if (isDone && outcome->failure != nullptr)
            std::rethrow_exception (outcome->failure);

        return isDone ? std::move (outcome->result) : std::nullopt;
    }
}
