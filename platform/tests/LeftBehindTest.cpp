#include <platform/LeftBehind.h>
#include <platform/TransferLimit.h>
#include <testkit/TestKit.h>

TEST (LeftBehind, KeepsAThreadUntilItHasEnded)
{
    static std::atomic<bool> mayEnd, isGone;

    struct Decoder : juce::Thread
    {
        Decoder() : Thread ("Decoder")    { startThread(); }
        ~Decoder() override               { stopThread (-1); isGone = true; }

        void run() override
        {
            while (! mayEnd)
                sleep (1);
        }
    };

    for (const bool isBusy : { false, true })
    {
        isGone = false;
        mayEnd = ! isBusy;
        LeftBehind::end (std::make_unique<Decoder>());
        EXPECT_NE (isGone, isBusy);
        EXPECT_EQ (LeftBehind::isAny(), isBusy);
        mayEnd = true;
        EXPECT_TRUE (test::pumpUntil ([] { return isGone.load(); }));
        EXPECT_FALSE (LeftBehind::isAny());
    }
}

TEST (LeftBehind, LetsNewWorkWaitAndNobodyElse)
{
    static std::atomic<bool> mayEnd;
    static std::atomic<int> numAtWork;
    mayEnd = false;
    numAtWork = 0;

    struct Decoder : juce::Thread
    {
        Decoder() : Thread ("Decoder")    { startThread(); }
        ~Decoder() override               { stopThread (-1); }

        void run() override
        {
            if (! LeftBehind::waitForRoom())
                return;

            ++numAtWork;

            while (! mayEnd)
                sleep (1);
        }
    };

    constexpr int most = 4;

    for (int i = 1; i <= most + 2; ++i)
    {
        auto decoder = std::make_unique<Decoder>();
        EXPECT_TRUE (test::pumpUntil ([&] { return numAtWork == std::min (i, most); }));
        LeftBehind::end (std::move (decoder));
    }

    EXPECT_EQ (numAtWork, most);
    mayEnd = true;
    EXPECT_TRUE (test::pumpUntil ([] { return ! LeftBehind::isAny(); }));
}

TEST (TransferLimit, LeavesRoomOnTheDrive)
{
    const auto folder = test::temporaryFolder();
    const auto free = folder.getBytesFreeOnVolume();
    EXPECT_LT (TransferLimit::fileOf (1ll << 40).fittingOnDriveOf (folder).bytes, free);
    EXPECT_EQ (TransferLimit::list().fittingOnDriveOf (folder).bytes, TransferLimit::list().bytes);
}
