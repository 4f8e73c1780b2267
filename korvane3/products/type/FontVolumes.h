// What volumes of fonts bring besides their previews: the font, presets for the editor, and textures that all of them share.
#pragma once

#include <korvane3/catalog/install/VolumeInstall.h>

namespace FontVolumes
{
    std::vector<FolderToCopy> findExtras (const VolumeInstall&);
    void installFont (const VolumeInstall&);
    bool isWhole (const juce::String& volume);
}
