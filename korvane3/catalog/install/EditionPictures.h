// Editions of a volume have one name and number, and so one place for their thumbnails and layers. What the user's own has there waits
// beside it while another edition is installed, and comes back with it.
#pragma once

#include <korvane3/catalog/install/MadeForVolume.h>

namespace EditionPictures
{
    // For NotedWrites::makeWay: to where those of the edition go that the user has now. For all others `makeWayOtherwise` is asked.
    bool makeWay (const juce::File& written, const juce::File& target, const juce::String& volume, const juce::String& newDiscId,
                  const std::function<bool (const juce::File&, const juce::File&)>& makeWayOtherwise = MadeForVolume::makeWay);

    // The user's edition has come again with these. Older ones that wait for it go to the trash: true, if there are any.
    bool removeOlder (const juce::String& volume, const std::set<juce::File>& pictures);

    void bringBack (const juce::String& volume);    // of the edition that the user has now
}
