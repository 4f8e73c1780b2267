// While it lives, no other file is decoded for a window, as four that take minutes are being decoded.
#pragma once

#include <platform/LeftBehind.h>
#include <testkit/TestKit.h>

namespace test
{
    class BusyDecoders
    {
    public:
        BusyDecoders()
        {
            constexpr int most = 4;

            for (int i = 0; i < most; ++i)
                LeftBehind::Work::begin ([this] { ++begun; mayEnd.wait(); ++ended; }, [] {})->isOver (0);

            EXPECT_TRUE (pumpUntil ([&] { return begun == most; }));
        }

        ~BusyDecoders()
        {
            mayEnd.signal();
            EXPECT_TRUE (pumpUntil ([&] { return ended == begun; }));
        }

    private:
        juce::WaitableEvent mayEnd { true };
        std::atomic<int> begun { 0 }, ended { 0 };
    };
}
