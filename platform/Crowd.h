// In a shared folder one file can have hundreds of thousands of names, which somebody has laid there within seconds. To look into each would
// keep the program busy for minutes.
#pragma once

#include <platform/WorkTime.h>
#include <toolkit/toolkit.h>

namespace desktop
{
    // A file of his that others can write may have got further names from them.
    bool isNamedByUser (const juce::File&);

    // Of very many files, those of other users count only up to a number that no library has.
    void leaveOutCrowd (std::vector<juce::File>&);

    // To look into each of many packages: those of others for some seconds only, since one can take long to read.
    class TimeForOthers
    {
    public:
        bool isLeftFor (const juce::File& file) const    { return secondsOfWork() - began < longest || isNamedByUser (file); }

    private:
        static constexpr double longest = 5;
        const double began = secondsOfWork();
    };
}
