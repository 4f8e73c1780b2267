// What a line that sorts its items into a tree of categories shows on the left of the library browser, in place of the list of filters.
#pragma once

#include <toolkit/toolkit.h>

class FilterTree : public juce::Component
{
public:
    virtual void load() = 0;                                          // for the volume in view; whatever can stay chosen does
    virtual std::vector<int> GetSelectedFilterIndex() const = 0;      // ids; none: all items are shown

    std::function<void()> onChange;                                   // set by the browser, which then asks the line for its items again
};
