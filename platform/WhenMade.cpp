#include <platform/WhenMade.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <sys/stat.h>

juce::int64 desktop::whenMade (const juce::File& file)
{
    struct statx info {};
    const auto ask = [] (const char* path, struct statx& told) { return statx (AT_FDCWD, path, 0, STATX_BTIME, &told); };
    const bool isKnown = askWithinReach<struct statx> (file.getFullPathName().toRawUTF8(), info, ask) == 0
                      && (info.stx_mask & STATX_BTIME) != 0;
    return isKnown ? info.stx_btime.tv_sec * 100 + info.stx_btime.tv_nsec / 10'000'000 : 0;
}
