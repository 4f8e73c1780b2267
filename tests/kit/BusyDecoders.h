// While it lives, no other file is decoded for a window, as all that may be at once take minutes.
#pragma once

#include <platform/LeftBehind.h>
#include <testkit/TestKit.h>
#include <toolkit/FreeMemory.h>

namespace test
{
    class BusyDecoders
    {
    public:
        BusyDecoders()
        {
            const auto isFull = [this] { return begun == most || (begun >= few && ! hasMemoryFor ((size_t) begun << 30)); };

            for (int i = 0; i < most; ++i)
                LeftBehind::Work::begin ([this] { ++begun; mayEnd.wait(); ++ended; }, [] {})->isOver (0);

            EXPECT_TRUE (pumpUntil (isFull));
        }

        ~BusyDecoders()
        {
            mayEnd.signal();
            EXPECT_TRUE (pumpUntil ([&] { return ended == most; }));
        }

    private:
        static constexpr int few = 4, most = 16;    // whatever memory there is; where there is enough
        juce::WaitableEvent mayEnd { true };
        std::atomic<int> begun { 0 }, ended { 0 };
    };
}
