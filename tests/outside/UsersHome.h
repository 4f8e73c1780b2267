// The home of somebody who has files of his own wherever a stranger's item could reach, and who wants to find them there afterwards.
#pragma once

#include <toolkit/toolkit.h>

class UsersHome
{
public:
    UsersHome();

    // Throws std::runtime_error, with the name of the first file that was changed, lost or added. The program may add files to its own
    // folders, and to Videos, where the user wants his volumes.
    void expectUnharmed (const char* when) const;

    // Removes what is new in Videos.
    void tidy() const;

    static constexpr auto boughtVolume = "DEMO_SWP_D01";

    static juce::File get()       { return juce::File (std::getenv ("HOME")); }
    static juce::File videos()    { return get().getChildFile ("Videos"); }

private:
    using Contents = std::map<juce::String, std::string>;

    static Contents read();
    static bool mayGrow (const juce::String& path);

    const Contents before;
};
