// Several machines may share a home, and each has processes and drives of its own: what is noted of them there has a mark of the machine.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    juce::String markOfMachine();

    // Networks give a computer other names, so a home on a drive of its own has only marks of this one.
    bool isOfThisMachine (const juce::String& mark);

    const std::string& thisSystem();    // as it was installed: it keeps this number, whatever the computer is called

    const std::string& thisBoot();    // each start of a computer has another one
}
