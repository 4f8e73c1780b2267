#include <platform/FullDriveWatch.h>

std::atomic<int> desktop::FullDriveWatch::sightings { 0 };

void desktop::FullDriveWatch::lookAt (const juce::File& folder)
{
    constexpr juce::int64 asGoodAsNone = 1 << 20;    // file systems refuse a little early

    if (folder.getVolumeTotalSize() > 0 && folder.getBytesFreeOnVolume() < asGoodAsNone)
        ++sightings;
}
