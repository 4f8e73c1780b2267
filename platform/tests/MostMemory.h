// How much memory this program has had at once since it was asked the last time.
#pragma once

#include <platform/media/ReadingProcess.h>
#include <testkit/TestKit.h>
#include <fstream>

namespace test
{
    inline size_t getMostMemory()
    {
        const auto status = juce::File ("/proc/self/status").loadFileAsString();
        std::ofstream ("/proc/self/clear_refs") << 5;
        return (size_t) status.fromFirstOccurrenceOf ("VmHWM:", false, false).getLargeIntValue() << 10;
    }

    // Of work that should need little.
    inline void expectFewMegabytes (const std::function<void()>& work)
    {
        media::ReadingProcess::isWanted = false;    // or that one would have it
        getMostMemory();
        const auto before = getMostMemory();
        work();
        EXPECT_LT (getMostMemory(), before + (100 << 20));
        media::ReadingProcess::isWanted = true;
    }
}
