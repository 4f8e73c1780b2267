// Editions of a volume have one name and number, and so one place for their thumbnails and layers. What the user's own has there waits
// beside it while another edition is installed, and comes back with it.
#pragma once

#include <toolkit/toolkit.h>

namespace EditionPictures
{
    // For NotedWrites::makeWay: to where those of the edition go that the user has now. What is nobody's goes to the trash.
    bool makeWay (const juce::File& written, const juce::File& target, const juce::String& volume, const juce::String& newDiscId);

    void bringBack (const juce::String& volume);    // of the edition that the user has now
}
