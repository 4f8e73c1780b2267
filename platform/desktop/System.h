// Facts about the machine, its network and its session. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    bool hasDisplay();                                 // false: no window can be opened
    void endWithDisplay();                             // from now on the process ends at once when that goes
    bool isOnline (const juce::String& host);          // its name is known and a way leads there; nothing is sent

    // By which an address is reached, as the user's variables say or, without them, his desktop's settings. Empty: there is none. May take
    // seconds, as a company's settings can lie on a server.
    juce::String proxyFor (const juce::String& address);

    juce::StringArray machineAddresses();              // of its network cards, as decimal numbers, the built-in ones first; "0": none

    // What the screen shows there, in physical pixels; none outside of the screen.
    std::optional<juce::Colour> screenPixel (juce::Point<int>);

    // From now on a crash leaves its call stack in `file`, headed by these texts. Nothing is sent.
    void startCrashReports (const juce::File& file, const juce::String& company, const juce::String& address);
}
