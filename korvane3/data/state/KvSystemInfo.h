// What a bug report says about the machine. It names neither the user nor any of his files.
#pragma once

#include <toolkit/toolkit.h>

class KvSystemInfo
{
public:
    static KvSystemInfo& getInstance();

    // Collects the values and keeps them in a text file of the shared folder. Takes a moment: the graphics device is asked.
    void populateSystemInfo();
    const juce::String& getSystemInfo() const    { return report; }    // empty before the first collection

private:
    juce::String report;
};
