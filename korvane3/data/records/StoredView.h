// Settings that store how the user looks at their item, too, write the rest here: who only looks at it hasn't changed it.
#pragma once

#include <toolkit/toolkit.h>

struct StoredView
{
    virtual ~StoredView() = default;

    virtual void writeWithoutView (juce::OutputStream&) const = 0;
};
