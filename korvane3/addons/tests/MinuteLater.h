// What is written anew a minute later has another time, by which the program knows its files. Tests don't wait for that.
#pragma once

#include <kit/files/FileTime.h>
#include <platform/ZeroEnded.h>
#include <platform/desktop/Folders.h>

inline void makeMinuteOlder (const std::vector<juce::File>& places)
{
    using juce::File;
    constexpr juce::int64 minute = 60;

    for (const auto& list : desktop::Folders::maker().getChildFile ("Made").findChildFiles (File::findFiles, false))
    {
        auto lines = desktop::readZeroEnded (list);

        for (int i = 1; i < lines.size(); ++i)
            if (auto parts = juce::StringArray::fromTokens (lines[i], " ", {}); parts[0].getLargeIntValue() >= 0)
            {
                parts.set (1, juce::String (parts[1].getLargeIntValue() - minute));
                lines.set (i, parts.joinIntoString (" "));
            }

        const auto text = desktop::joinZeroEnded (lines);
        list.replaceWithData (text.data(), text.size());
    }

    for (const auto& place : places)
        for (const auto& file : place.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
            if (auto time = file.isSymbolicLink() ? std::nullopt : Utilities::getTimeOf (file))
            {
                time->tv_sec -= minute;
                Utilities::giveTime (file, *time);
            }
}
