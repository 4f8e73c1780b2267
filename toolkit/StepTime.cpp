/*
 * Hands out step times that rise strictly, across threads, whatever the clock says.
 */
#include <toolkit/StepTime.h>
#include <algorithm>
#include <atomic>
#include <chrono>

int64_t nextStepTime (int64_t clock)
{
    static std::atomic<int64_t> last { 0 };
    auto before = last.load();

    // A failed exchange reloads `before`. Last 100, clock 90: gives 101.
    while (! last.compare_exchange_weak (before, std::max (clock, before + 1))) {}

    return std::max (clock, before + 1);
}

int64_t nextStepTime()
{
    using namespace std::chrono;
    return nextStepTime (duration_cast<milliseconds> (system_clock::now().time_since_epoch()).count());
}
