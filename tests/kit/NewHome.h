// Each test is a new user's, whatever others have left in his folders or noted there.
#pragma once

#include <toolkit/toolkit.h>

namespace test
{
    struct NewHome
    {
        NewHome()
        {
            using juce::File;
            const auto home = File::getSpecialLocation (File::userHomeDirectory);
            const auto root = juce::SystemStats::getEnvironmentVariable ("KORVANE_ROOT", {});

            if (root.isEmpty() || ! home.isAChildOf (File (root)))    // a real one
                throw std::runtime_error ("tests/kit/with-display gives the tests a home of their own");

            for (const auto& left : home.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
                if (left.getFileName() != ".cache")    // with the tests' own folders
                    left.deleteRecursively();
        }
    };
}
