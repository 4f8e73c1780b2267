// Who clicks twice on a button can have another one under the pointer the second time, as the first click has changed what is shown. He
// may do so slowly, while the window is busy: a click counts once he could see the change for a moment. Keys count at once.
#pragma once

#include <toolkit/toolkit.h>

class UnseenChange
{
public:
    explicit UnseenChange (juce::uint32 momentInMs) : moment (momentInMs) {}

    void begin (juce::Component& changed)
    {
        pressBefore = getLastPress();
        seen.reset();
        changed.repaint();
    }

    void painted()    { seen = seen.value_or (juce::Time::getMillisecondCounter()); }    // that component

    // Whether the click that is handled now is meant for what is shown.
    bool isClickMeant() const
    {
        return getLastPress() == pressBefore || (seen.has_value() && juce::Time::getMillisecondCounter() - *seen > moment);
    }

private:
    // Such times can only be compared with each other: their clock stands still while the computer sleeps.
    static juce::Time getLastPress()    { return juce::Desktop::getInstance().getMainMouseSource().getLastMouseDownTime(); }

    const juce::uint32 moment;
    juce::Time pressBefore;
    std::optional<juce::uint32> seen;
};
