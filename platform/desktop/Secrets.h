// Sign-in details in the desktop's keyring. Without one they are kept until the program ends, and never written to a file.
// Any thread; storing into a locked keyring waits for the user.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    struct Secrets    // an empty text means: no such item
    {
        static void set (const juce::String& service, const juce::String& account, const juce::String& text);
        static juce::String get (const juce::String& service, const juce::String& account);
        static void erase (const juce::String& service, const juce::String& account);
    };
}
