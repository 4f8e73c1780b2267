// Tells afterwards whether a job failed for want of room. The drive can't be asked then: the half file has made room again.
#pragma once

#include <toolkit/toolkit.h>
#include <sys/types.h>

namespace desktop
{
    class FullDriveWatch
    {
    public:
        // Since it was made, a file was given up on a full drive; by any thread, as jobs have helpers.
        bool hasRunFull() const    { return sightings != sightingsBefore; }

        static bool isFull (const juce::File& folder);    // the drive that it is on, now
        static dev_t driveOf (juce::File folder);         // or of the nearest one around it that is there

        // For whoever gives up a file in this folder, before he removes it.
        static void lookAt (const juce::File& folder);

        // The program doesn't start without so many bytes on the drive for temporary files, and then he can't make room in it. For what
        // others have made: it can grow to any size. True counts as a full drive.
        static constexpr juce::int64 neededToStart = 100 * 1024 * 1024;
        static bool wouldEndIn (const juce::File& folder, juce::int64 size);

    private:
        static std::atomic<int> sightings;
        int sightingsBefore = sightings;
    };
}
