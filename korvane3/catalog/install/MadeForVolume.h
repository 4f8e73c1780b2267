// What installs have put on this machine for one volume, wherever it lies. What the user put beside it, or in its place, isn't among it.
#pragma once

#include <platform/MadeFiles.h>

class MadeForVolume : public desktop::MadeFiles
{
public:
    explicit MadeForVolume (const juce::String& previewDiscId);

    // Whether the volume can lie in this folder: it is free, was made for it, or belongs to the program's own catalog.
    bool mayLieIn (const juce::File& folder) const;

    static juce::String sayTaken (const juce::File& folder);

    // With an earlier version previews could lie anywhere, and be the user's own clips, which have the same names. What is called like
    // previews there goes to the trash. Empty, or what to tell him.
    juce::String clearDoubtful (const juce::File& folder) const;

    // Previews that no install has put there, but the user: for Assign Folder, and when lost volumes are found.
    static bool arePreviewsIn (const juce::File& folder, const juce::String& previewDiscId);
    static void noteAsUsers (const juce::File& folder, const juce::String& previewDiscId);

    // With its sources, or the user's copy of one. Earlier versions let volumes lie there.
    static bool isDisc (const juce::File& folder);

private:
    void addFromBefore();

    const juce::String disc;
};

// Thumbnails, textures and the like, which volumes share. They stay when one of them goes.
struct MadeForAllVolumes : desktop::MadeFiles
{
    MadeForAllVolumes() : MadeFiles ("all volumes") {}
};
