// While one lives, its thread's messages that need no answer wait. Who does something to many items at once, of which hundreds may lack the
// same, hears of them in one message at the end.
#pragma once

#include <toolkit/toolkit.h>

class MessagesTogether
{
public:
    MessagesTogether();
    ~MessagesTogether();
    JUCE_DECLARE_NON_COPYABLE (MessagesTogether)

    static bool take (const juce::String& message);    // false: none lives
    static bool areWaiting();                          // one does: nobody reads a message yet

private:
    MessagesTogether* const outer;
    juce::StringArray messages;
    std::set<juce::String> known;
};
