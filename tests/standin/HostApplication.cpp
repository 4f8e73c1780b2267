#include <standin/HostApplication.h>

namespace standin
{
    // Arguments end with the unit separator and launches with the record separator: names may hold line breaks.
    HostApplication::HostApplication (const juce::File& whereToPutIt) : file (whereToPutIt)
    {
        file.create();
        file.replaceWithText ("#!/bin/sh\nall=\nfor a; do all=\"$all$a\037\"; done\nprintf '%s\036' \"$all\" >> \"$0.launches\"\n", false,
                              false, "\n");
        file.setExecutePermission (true);
    }

    juce::File HostApplication::newFolder()
    {
        const auto folder = juce::File::getSpecialLocation (juce::File::userHomeDirectory).getNonexistentChildFile ("Programs", {});
        folder.createDirectory();
        return folder;
    }

    static juce::StringArray endedBy (const char* mark, const juce::String& text)
    {
        auto parts = juce::StringArray::fromTokens (text, mark, {});
        parts.remove (parts.size() - 1);
        return parts;
    }

    std::vector<juce::StringArray> HostApplication::launches() const
    {
        std::vector<juce::StringArray> all;

        for (auto& launch : endedBy ("\036", juce::File (file.getFullPathName() + ".launches").loadFileAsString()))
            all.push_back (endedBy ("\037", launch));

        return all;
    }
}
