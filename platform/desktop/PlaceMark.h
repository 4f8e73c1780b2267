// Two sticks of one name can have each other's place after the next start, and many drives have no number. So a job that copies something
// to a new place, and is noted with its paths, marks that place: by an empty, hidden file whose name nobody else has. When the job was cut
// off, the next start removes nothing in either place unless that file is there.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    class PlaceMark
    {
    public:
        static constexpr auto kind = "mark";    // of the job's note that says of which job, and where

        PlaceMark (const juce::String& ofJob, const juce::File& folder) : job (ofJob)    { lay (job, folder); }
        ~PlaceMark()                                                                     { remove (job); }
        JUCE_DECLARE_NON_COPYABLE (PlaceMark)

        // In the folder, or in the next one above that exists, and on the drive when this returns
        static void lay (const juce::String& job, const juce::File& folder);

        // For the next start, of a job that was cut off
        static bool isThere (const juce::String& job);
        static bool isElsewhere (const juce::String& job);    // false, too, when it was never laid
        static void remove (const juce::String& job);

    private:
        const juce::String job;
    };
}
