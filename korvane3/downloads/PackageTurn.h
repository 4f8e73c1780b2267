// A scan and the user can want the same package at one time, and neither would know the files that the other one has just written. So the
// second one waits, and looks then what the first one has done. Any thread.
#pragma once

#include <toolkit/toolkit.h>

class PackageTurn
{
public:
    // `tellWaiting` is called when somebody else has it. It ends without the turn once `goesOn` says no.
    PackageTurn (const juce::File& package, const std::function<bool()>& goesOn, const std::function<void()>& tellWaiting);
    ~PackageTurn();
    JUCE_DECLARE_NON_COPYABLE (PackageTurn)

    // Whoever installs a package gives it its own name again. Others may have heard of it by the one that a browser gave it.
    static void noteRenamed (const juce::File& from, const juce::File& to);
    static juce::File findNow (const juce::File&);

    // It is installed, but the user hasn't been shown it yet.
    static void noteNew (const juce::File&);
    static void noteShown (const std::vector<juce::File>&);
    static bool isNew (const juce::File&);

private:
    const juce::File package;
    bool isMine = false;
};
