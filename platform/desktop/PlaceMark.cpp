#include <platform/desktop/PlaceMark.h>
#include <platform/InPlace.h>
#include <platform/Leftovers.h>
#include <platform/Sync.h>
#include <platform/desktop/BegunJob.h>
#include <fcntl.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    void PlaceMark::lay (const String& job, const File& place)
    {
        auto folder = place;

        while (! folder.isDirectory() && ! folder.isRoot())
            folder = folder.getParentDirectory();

        remove (job);
        const auto file = folder.getChildFile (Leftovers::nameOfUnfinished ("place"));
        BegunJob::leave (kind, { job, file.getFullPathName() });

        if (const int made = inPlace::open (file, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600); made >= 0)
        {
            fsync (made);
            close (made);
            sync (folder);
        }
        else
            juce::Logger::writeToLog ("Can't mark " + folder.getFullPathName() + ": " + String (strerror (errno)));
    }

    static bool isNoted (const String& job, bool isThere)
    {
        bool isFound = false;

        BegunJob::settle (PlaceMark::kind, [&] (auto& note)
        {
            isFound = isFound || (note[0] == job && File (note[1]).existsAsFile() == isThere);
            return false;
        });

        return isFound;
    }

    bool PlaceMark::isThere (const String& job)        { return isNoted (job, true); }
    bool PlaceMark::isElsewhere (const String& job)    { return isNoted (job, false); }

    void PlaceMark::remove (const String& job)
    {
        BegunJob::settle (kind, [&] (auto& note)
        {
            if (note[0] == job)
                inPlace::remove (File (note[1]));    // no other file has this name

            return note[0] == job;
        });
    }
}
