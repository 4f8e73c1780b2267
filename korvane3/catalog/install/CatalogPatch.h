// A catalog patch: one compressed file with what completes an installed volume. That of a layered-image volume carries the layers that
// can be looked at without the volume's sources.
#pragma once

#include <toolkit/toolkit.h>

struct KvApplyPatch
{
    // Where files come from or go to. What has no folder is left out.
    struct Folders
    {
        juce::File volumeXml;            // when a patch is made: the file itself
        juce::File thumbnails, layeredDocuments, volumeImages;
    };

    // Nothing in the program calls this.
    static bool CreatePatch (const juce::File& patch, const Folders& from);

    static std::set<juce::File> findFilesOf (const juce::File& patch, const Folders& to);    // that would be written
    static juce::int64 getUnpackedSize (const juce::File& patch, const Folders& to);         // theirs

    // False: the patch is damaged, or a file can't be written. Whole files that came before stay. What isn't wanted is left out.
    using Filter = std::function<bool (const juce::File& target)>;
    static bool ExtractPatch (const juce::File& patch, const Folders& to, const Filter& isWanted = nullptr);
};
