#include <platform/FullDriveWatch.h>

std::atomic<int> desktop::FullDriveWatch::sightings { 0 };

bool desktop::FullDriveWatch::isFull (const juce::File& folder)
{
    constexpr juce::int64 asGoodAsNone = 1 << 20;    // file systems refuse a little early
    return folder.getVolumeTotalSize() > 0 && folder.getBytesFreeOnVolume() < asGoodAsNone;    // some drives don't tell
}

void desktop::FullDriveWatch::lookAt (const juce::File& folder)
{
    if (isFull (folder))
        ++sightings;
}
