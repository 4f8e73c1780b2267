// Stands for an editing program that is handed documents: it writes down its arguments and ends.
#pragma once

#include <toolkit/toolkit.h>

namespace standin
{
    class HostApplication
    {
    public:
        explicit HostApplication (const juce::File& whereToPutIt);
        static juce::File newFolder();    // for programs: none is started among the temporary files

        const juce::File file;
        std::vector<juce::StringArray> launches() const;    // the arguments of each, so far, oldest first
    };
}
