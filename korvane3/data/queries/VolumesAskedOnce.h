// While one exists, its thread asks the catalog only once whether it has a volume, and which fonts: the items of a list mostly share a few,
// and a list can have thousands.
#pragma once

#include <korvane3/data/queries/TrueTypeFonts.h>

class VolumesAskedOnce
{
public:
    VolumesAskedOnce() : before (std::exchange (current, this)) {}
    ~VolumesAskedOnce()    { current = before; }
    JUCE_DECLARE_NON_COPYABLE (VolumesAskedOnce)

    static bool isVolumeOfDisc (const juce::String& volume, const juce::String& discId);    // in any version
    static juce::String findVersion (const juce::String& volume, const juce::String& version);    // that one, or else what the user has

    using FontsById = std::map<juce::String, std::vector<TrueTypeFont>>;
    static std::shared_ptr<const FontsById> getTrueTypeFonts();

private:
    static thread_local VolumesAskedOnce* current;
    VolumesAskedOnce* const before;
    std::map<std::pair<juce::String, juce::String>, bool> ofDiscs;
    std::map<std::pair<juce::String, juce::String>, juce::String> versions;
    std::shared_ptr<const FontsById> fonts;
};
