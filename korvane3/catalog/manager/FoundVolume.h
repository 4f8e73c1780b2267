// A volume of the catalog whose previews were found in a folder, by a repair, a restore or a migration. Any thread.
#pragma once

#include <korvane3/catalog/manager/VolumeCheckList.h>

struct FoundVolume
{
    // Nothing: the catalog doesn't know the disc, or the program can't use this edition.
    static std::optional<FoundVolume> withDisc (const juce::String& previewDiscId);
    static std::optional<FoundVolume> unlessUnsupported (const FoundVolume&);

    // Makes it the user's, with what the folder holds of it. Without `withLayerPreviews` a volume of layered images counts as lacking them.
    bool ownIn (const juce::File& folder, bool withLayerPreviews = true) const;

    // For a list of those that were found. The catalog has one volume of a name, so this may be in place of another edition, or a
    // stranger's in place of a bought one: the entry says so, and isn't ticked.
    static VolumeCheckList::Entry toChoose (const juce::String& name, const juce::String& previewDiscId, const juce::String& size = {});

    juce::String previewDiscId, product, name, version;
};
