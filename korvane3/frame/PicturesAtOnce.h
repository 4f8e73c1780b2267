// Pictures for which the window waits, and of which a stranger's list can name thousands. Until the window gets to its next event each file
// is read once, and all together have so many seconds of work. What comes later has no picture.
#pragma once

#include <platform/WorkTime.h>
#include <toolkit/toolkit.h>

class PicturesAtOnce
{
public:
    explicit PicturesAtOnce (double seconds) : longestWork (seconds) {}    // static: it outlasts the event

    juce::Image get (const juce::File& file, const std::function<juce::Image()>& load)
    {
        if (known.empty())
            juce::MessageManager::callAsync ([this] { known.clear(); secondsSpent = 0; });

        const auto [picture, isNew] = known.try_emplace (file);

        if (isNew && secondsSpent < longestWork)
        {
            const auto start = desktop::secondsOfWork();
            picture->second = load();
            secondsSpent += desktop::secondsOfWork() - start;
        }

        return picture->second;
    }

private:
    const double longestWork;
    double secondsSpent = 0;
    std::map<juce::File, juce::Image> known;
};
