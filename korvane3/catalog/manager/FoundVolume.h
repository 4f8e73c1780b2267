// A volume of the catalog whose previews were found in a folder, by a repair, a restore or a migration. Any thread.
#pragma once

#include <toolkit/toolkit.h>

struct FoundVolume
{
    // Nothing: the catalog doesn't know the disc, or the program can't use this edition.
    static std::optional<FoundVolume> withDisc (const juce::String& previewDiscId);

    // Makes it the user's, with what the folder holds of it. Without `withLayerPreviews` a volume of layered images counts as lacking them.
    bool ownIn (const juce::File& folder, bool withLayerPreviews = true) const;

    juce::String previewDiscId, product, name, version;
};
