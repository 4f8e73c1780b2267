// Settings whose picture isn't drawn by rendering their composition draw it themselves.
#pragma once

#include <toolkit/toolkit.h>

struct DrawnItem
{
    virtual ~DrawnItem() = default;

    virtual juce::Image drawThumbnail (int size) const = 0;    // its longer side; invalid: there is nothing to show
    virtual void forEachOtherPicture (const std::function<void (const juce::File&)>&) const {}    // than the composition has
};
