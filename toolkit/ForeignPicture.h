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

// As large as a cell of a list shows it, also on a fine screen: lists keep thousands.
inline juce::Image loadSmallForeignPicture (const juce::File& file)
{
    constexpr int largestSide = 512;
    const auto image = loadForeignPicture (file);
    const double scale = (double) largestSide / std::max (image.getWidth(), image.getHeight());
    return image.isNull() || scale >= 1 ? image : image.rescaled (std::max (1, juce::roundToInt (image.getWidth() * scale)),
                                                                  std::max (1, juce::roundToInt (image.getHeight() * scale)));
}
