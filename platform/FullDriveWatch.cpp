/*
 * Counts, for the whole program, how often a drive was found full, so that a watch can compare the
 * count with the one at its start. lookAt and wouldEndIn raise the shared counter; isFull and
 * driveOf just look.
 */
#include <platform/FullDriveWatch.h>
#include <sys/stat.h>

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

dev_t desktop::FullDriveWatch::driveOf (juce::File folder)
{
    struct stat info {};

    while (stat (folder.getFullPathName().toRawUTF8(), &info) != 0 && ! folder.isRoot())
        folder = folder.getParentDirectory();

    return info.st_dev;
}

bool desktop::FullDriveWatch::wouldEndIn (const juce::File& folder, juce::int64 size)
{
    // Counts just on the drive for temporary files: with 150 MB free there, a file of 60 MB would
    // leave 90, less than the 100 needed. Elsewhere the answer is no.
    const bool isFull = folder.getVolumeTotalSize() > 0 && folder.getBytesFreeOnVolume() - size < neededToStart
                     && driveOf (folder) == driveOf (juce::File::getSpecialLocation (juce::File::tempDirectory));
    sightings += isFull ? 1 : 0;
    return isFull;
}
