// Whether one of the maker's preset authors is at work, who sees what isn't ready for others. It stays so until the program ends.
#pragma once

#include <toolkit/toolkit.h>
#include <platform/InstallationSettings.h>

class SavePresetLogin
{
public:
    static SavePresetLogin& getInstance()
    {
        static SavePresetLogin login;
        return login;
    }

    // Whether an author is at work now. Never, in an installation without a password.
    bool Login (const juce::String& name, const juce::String& password)
    {
        if (name.isNotEmpty() && password.isNotEmpty() && password == installation::presetAuthoringPassword())
            loggedIn = true;

        return loggedIn;
    }

    bool isLoggedIn() const    { return loggedIn; }     // any thread

    // Texts are made of the largest pictures, whatever their size.
    bool needsFullSize() const { return loggedIn && rendersFullSize; }
    std::atomic<bool> rendersFullSize { false };

private:
    std::atomic<bool> loggedIn { false };
};
