// Pictures that a stranger may have made, to be looked at in a window.
#pragma once

#include <toolkit/ClaimedSize.h>
#include <toolkit/toolkit.h>

// From whatever the toolkit reads pictures from. Invalid as well when it is larger than any preview.
juce::Image loadForeignPicture (auto&&... source)
{
    const PictureLimit limit (PictureLimit::ofPreview);
    return juce::ImageFileFormat::loadFrom (source...);
}
