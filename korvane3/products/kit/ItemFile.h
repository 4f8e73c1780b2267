// A file of an item that the user wants to see in another program, and how to get at it: its disc may have to be inserted, or it isn't
// installed.
#pragma once

#include <toolkit/toolkit.h>

struct ItemFile
{
    std::function<juce::File()> find;    // one that doesn't exist: it isn't there
    juce::String disc;                   // is asked for then, until the user gives up; empty: he is told `missing`
    juce::String missing = "content for this item is not installed.";
    juce::String label;                  // in a menu of several
    bool isInstalled = true;
    bool isUnpacked = false;             // that takes a while, so `find` runs on a thread

    static ItemFile at (const juce::File& file, const juce::String& missing)
    {
        return { .find = [file] { return file; }, .missing = missing };
    }

    juce::File locate() const;           // no file: the user knows why
};
