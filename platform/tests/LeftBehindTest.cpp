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

TEST (TransferLimit, LeavesRoomOnTheDrive)
{
    const auto folder = test::temporaryFolder();
    const auto free = folder.getBytesFreeOnVolume();
    EXPECT_LT (TransferLimit::fileOf (1ll << 40).fittingOnDriveOf (folder).bytes, free);
    EXPECT_EQ (TransferLimit::list().fittingOnDriveOf (folder).bytes, TransferLimit::list().bytes);
}
