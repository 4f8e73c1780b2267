// Shows terms that the user must accept before he can go on.
#pragma once

#include <toolkit/toolkit.h>

namespace RUiAlertWindowManager
{
    // True: he has ticked "I Agree" and pressed "Continue". The header stands above the terms, the footer below.
    bool ShowAgreement (const juce::String& title, const juce::String& header, const juce::String& footer, const juce::String& terms);
}
