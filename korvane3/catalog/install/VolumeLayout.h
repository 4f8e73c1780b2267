// Which folders of a volume's disc are installed, for the lines that have more than a folder of previews. What isn't on the disc is
// passed over.
#pragma once

#include <kit/ProductTypes.h>

struct VolumeLayout
{
    struct Folder
    {
        const char* onDisc;
        const char* installed;    // below the volume's folder; empty: that folder itself
    };

    ProductTypes line;
    const char* previews = nullptr;                 // on the disc and installed; null: as the catalog says
    std::array<Folder, 3> others {};                // also copied
    const char* layerPreviews = nullptr;            // folder of the catalog that holds them for all volumes of the line
    bool hasPictures = false;                       // the line's fixed pictures come with the previews

    static const VolumeLayout& of (ProductTypes);

    // Songs of several tracks: their discs hold previews with all tracks merged, and layered ones.
    static bool hasLayeredSongs (ProductTypes, const juce::String& version);
};
