// A stick that is pulled out as soon as the program says that it is done: it has only what the program has waited for.
#pragma once

#include <toolkit/toolkit.h>
#include <mutex>
#include <unistd.h>

namespace test
{
    inline juce::File stick;    // or any folder
    inline std::map<juce::File, juce::uint64> namesOnStick;
    inline std::mutex oneAtStick;

    inline bool isOnPulledStick (juce::File file)
    {
        const std::scoped_lock lock (oneAtStick);

        for (; file.isAChildOf (stick); file = file.getParentDirectory())
            if (const auto known = namesOnStick.find (file); known == namesOnStick.end() || known->second != file.getFileIdentifier())
                return false;

        return file == stick;
    }
}

// In place of the system's own
extern "C" __attribute__ ((weak)) int fsync (int handle)
{
    const std::scoped_lock lock (test::oneAtStick);

    if (const auto place = juce::File ("/proc/self/fd/" + juce::String (handle)).getLinkedTarget();
        test::stick != juce::File() && (place == test::stick || place.isAChildOf (test::stick)))
        for (const auto& named : place.findChildFiles (juce::File::findFilesAndDirectories, false))
            test::namesOnStick[named] = named.getFileIdentifier();

    return fdatasync (handle);
}
