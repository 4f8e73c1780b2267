#include <korvane3/products/loops/PreviewSpeeds.h>
#include <korvane3/preferences/KvUserPreferences.h>

namespace
{
    struct Speed
    {
        const char *folder, *name, *icon, *chosenIcon;
        int bit;    // in the clip's status
    };
}

static constexpr Speed speeds[] { { "VerySlow_Previews", "Very Slow", "VerySlow_nor.png", "VerySlow_sel.png", 4 },
                                  { "Slow_Previews",     "Slow",      "Slow_nor.png",     "Slow_sel.png",     2 },
                                  { "RealTime_Previews", "Real-Time", "RealTime_nor.png", "RealTime_sel.png", 1 } };

juce::String PreviewSpeeds::getFolder() const                    { return speeds[juce::jlimit (0, 2, (int) selected)].folder; }
juce::String PreviewSpeeds::getCaption() const                   { return juce::String (speeds[juce::jlimit (0, 2, (int) selected)].name).replaceCharacter ('-', ' '); }
bool PreviewSpeeds::isOffered (PreviewOptions option) const      { return (clip.statusInfo & speeds[option].bit) != 0; }

PreviewOptions PreviewSpeeds::getSlowest() const
{
    const auto offered = getOffered();
    return offered.empty() ? realTimePreviews : offered.front();
}

void PreviewSpeeds::readFromCatalog (int offered)
{
    constexpr int realTimeWanted = 2;
    const bool prefersRealTime = KvUserPreferences::getInstance()->general().cvtHDSpeedOption == realTimeWanted;
    clip.statusInfo = offered;
    selected = isOffered (realTimePreviews) && (prefersRealTime || ! isOffered (verySlowPreviews)) ? realTimePreviews
             : isOffered (verySlowPreviews) ? verySlowPreviews : slowPreviews;
}

std::vector<PreviewOptions> PreviewSpeeds::getOffered() const
{
    std::vector<PreviewOptions> offered;

    for (auto option : { verySlowPreviews, slowPreviews, realTimePreviews })
        if (isOffered (option))
            offered.push_back (option);

    return offered;
}

std::vector<KvProductData::Switch> PreviewSpeeds::getSwitches() const
{
    std::vector<KvProductData::Switch> switches;

    for (const auto option : getOffered())
        switches.push_back ({ option == selected ? speeds[option].chosenIcon : speeds[option].icon, speeds[option].name });

    return switches;
}

bool PreviewSpeeds::use (int index)
{
    const auto offered = getOffered();

    if (! juce::isPositiveAndBelow (index, (int) offered.size()) || offered[(size_t) index] == selected)
        return false;

    selected = offered[(size_t) index];

    // A listed clip knows the file that it plays.
    if (const auto& file = clip.catalogFolder; juce::File::isAbsolutePath (file) && file.endsWith (".mov"))
        clip.catalogFolder = juce::File (file).getParentDirectory().getSiblingFile (getFolder()).getChildFile (juce::File (file).getFileName()).getFullPathName();

    return true;
}
