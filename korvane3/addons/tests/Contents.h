// What somebody finds in folders, by path. Tests that install in whatever order compare it with what was there before.
#pragma once

#include <toolkit/toolkit.h>

using Contents = std::map<juce::String, juce::String>;

inline bool isIn (const Contents& contents, const juce::String& what)
{
    return std::ranges::any_of (contents, [&] (auto& one) { return one.second == what; });
}

inline bool isThere (const Contents& contents, const juce::String& path, const juce::String& what)
{
    const auto found = contents.find (path);
    return found != contents.end() && found->second == what;
}
