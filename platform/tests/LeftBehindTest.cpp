/*
 * Ends threads through LeftBehind and checks that their objects live until run has returned, that
 * a newcomer waits while many are left, and that a library call is given up when its time is over.
 * Static atomics steer the threads: mayEnd lets the busy loops return, isGone is set by a
 * destructor, and hasBegun holds the answer that the waiting thread got. The last test checks the
 * room that a transfer must leave on the drive.
 */
#include <platform/LeftBehind.h>
#include <platform/TransferLimit.h>
#include <testkit/TestKit.h>

static std::atomic<bool> mayEnd, isGone, hasBegun;

namespace
{
    struct Decoder : juce::Thread
    {
        Decoder() : Thread ("Decoder")    { startThread(); }
        // Waits without a limit, so isGone can't be set before run has returned.
        ~Decoder() override               { stopThread (-1); isGone = true; }

        void run() override
        {
            while (! mayEnd)
                sleep (1);
        }
    };

    struct Next : juce::Thread
    {
        Next() : Thread ("Next")    { startThread(); }
        ~Next() override            { stopThread (-1); }
        void run() override         { hasBegun = LeftBehind::awaitRoom (*this); }
    };
}

TEST (LeftBehind, KeepsAThreadUntilItHasEnded)
{
    for (const bool isBusy : { false, true })
    {
        isGone = false;
        mayEnd = ! isBusy;
        auto decoder = std::make_unique<Decoder>();
        EXPECT_TRUE (isBusy || decoder->waitForThreadToExit (-1));
        LeftBehind::end (std::move (decoder));
        // An idle decoder has ended before it is handed over, so it is gone when end returns. A
        // busy one is still there and counted.
        EXPECT_NE (isGone, isBusy);
        EXPECT_EQ (LeftBehind::isAny(), isBusy);
        mayEnd = true;
        EXPECT_TRUE (test::pumpUntil ([] { return isGone.load(); }));
        EXPECT_FALSE (LeftBehind::isAny());
    }
}

// Each holds a large picture. The window goes on, and only the next picture waits.
TEST (LeftBehind, LetsNoMoreBeginThanTheMemoryTakes)
{
    mayEnd = hasBegun = false;

    for (int i = 0; i < 16; ++i)
        LeftBehind::end (std::make_unique<Decoder>());

    const Next next;
    test::pumpPosted();
    EXPECT_FALSE (hasBegun);
    mayEnd = true;
    EXPECT_TRUE (test::pumpUntil ([] { return hasBegun.load() && ! LeftBehind::isAny(); }));
}

TEST (LeftBehind, GivesUpWhatALibraryDoesForTooLong)
{
    static std::atomic<int> left { 0 };
    EXPECT_EQ (LeftBehind::makeWithin<int> (60, left, [] { return 7; }), 7);
    EXPECT_THROW (LeftBehind::makeWithin<int> (60, left, []() -> int { throw std::runtime_error ("damaged"); }), std::runtime_error);

    mayEnd = false;
    EXPECT_FALSE (LeftBehind::makeWithin<int> (0.01, left, [] { while (! mayEnd) {} return 0; }));
    // The call that was given up still runs, and counts as one until mayEnd lets it return.
    EXPECT_EQ (left, 1);
    mayEnd = true;
    EXPECT_TRUE (test::pumpUntil ([] { return left == 0 && ! LeftBehind::isAny(); }));
}

TEST (TransferLimit, LeavesRoomOnTheDrive)
{
    const auto folder = test::temporaryFolder();
    const auto free = folder.getBytesFreeOnVolume();
    EXPECT_LT (TransferLimit::fileOf (1ll << 40).fittingOnDriveOf (folder).bytes, free);
    EXPECT_EQ (TransferLimit::list().fittingOnDriveOf (folder).bytes, TransferLimit::list().bytes);
}
