// A volume of the catalog whose previews were found in a folder, by a repair, a restore or a migration. Any thread.
#pragma once

#include <korvane3/catalog/manager/VolumeCheckList.h>
#include <korvane3/catalog/refill/SavedVolumes.h>

struct FoundVolume
{
    // Nothing: the catalog doesn't know the disc, or the program can't use this edition.
    static std::optional<FoundVolume> withDisc (const juce::String& previewDiscId);
    static std::optional<FoundVolume> in (const SavedDocument&);    // which the catalog lacks as yet

    // Makes it the user's, with what the folder holds of it. Without `withLayerPreviews` a volume of layered images counts as lacking them.
    bool ownIn (const juce::File& folder, bool withLayerPreviews = true) const;

    bool ownAgain (PlayOption) const;    // one that played from the web or a disc

    // For a list of those that were found in `folder`. The catalog has one volume of a name, in one place, so this may be instead of
    // another edition, a backup instead of the original, or a stranger's instead of a bought one: the entry says so, and isn't ticked.
    static VolumeCheckList::Entry toChoose (const juce::String& name, const juce::String& previewDiscId, const juce::File& folder,
                                            const juce::String& size = {});

    juce::String previewDiscId, product, name, version;
};
