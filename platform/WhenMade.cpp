/*
 * Asks statx for one time of a file and turns it into hundredths of a second, or 0 when the call
 * fails or the drive leaves that time out.
 */
#include <platform/WhenMade.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <sys/stat.h>

template <unsigned wanted, auto member>
static juce::int64 read (const juce::File& file)
{
    struct statx info {};
    const auto ask = [] (const char* path, struct statx& told) { return statx (AT_FDCWD, path, 0, wanted, &told); };
    const bool isKnown = askWithinReach<struct statx> (file.getFullPathName().toRawUTF8(), info, ask) == 0 && (info.stx_mask & wanted) != 0;
    const auto& time = info.*member;
    // 5 s and 129,999,999 ns make 512: what is finer than a unit is cut off.
    return isKnown ? time.tv_sec * 100 + time.tv_nsec / 10'000'000 : 0;
}

juce::int64 desktop::whenMade (const juce::File& file)       { return read<STATX_BTIME, &statx::stx_btime> (file); }
juce::int64 desktop::whenChanged (const juce::File& file)    { return read<STATX_CTIME, &statx::stx_ctime> (file); }

// The system takes some of these times from a slower clock, so one unit tells nothing.
static constexpr juce::int64 msPerUnit = 10;
// A unit is taken off first: 1000 is after 9989 ms, but not after 9990. An unknown time, 0,
// becomes -10 ms and so isn't after any moment since 1970.
static bool isAfter (juce::int64 time, juce::Time then)    { return (time - 1) * msPerUnit > then.toMilliseconds(); }

juce::Time desktop::whenWritten (const juce::File& file)
{
    return juce::Time (read<STATX_MTIME, &statx::stx_mtime> (file) * msPerUnit);
}

bool desktop::wasMadeSince (const juce::File& file, juce::Time then)       { return isAfter (whenMade (file), then); }
bool desktop::hasChangedSince (const juce::File& file, juce::Time then)    { return isAfter (whenChanged (file), then); }
