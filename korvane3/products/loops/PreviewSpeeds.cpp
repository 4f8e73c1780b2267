/*
 * Keeps track of which preview speeds a clip offers and which one is selected. readFromCatalog
 * stores the offer as bits in the clip's statusInfo and picks the first selection; the browser
 * then lists the offered speeds as switches and changes the selection through use.
 * RecordWithSpeeds routes its "Speed" column here, and SettingsWithSpeeds shows the resulting
 * preview in the first layer.
 */
#include <korvane3/products/loops/PreviewSpeeds.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/loops/LibraryColumns.h>
#include <kit/ProductNumbers.h>
#include <platform/media/MediaNames.h>

static const LineKeys catalogKeys { { kClipvaultHD, kLayerbench }, { "numOfPreviews" } };

namespace
{
    struct Speed
    {
        const char *folder, *name, *icon, *chosenIcon;
        int bit;    // in the clip's status
    };
}

// Indexed by PreviewOptions, so the rows must stay in the order of that enum. An offer of 5 is 4 +
// 1: very slow and real-time, but not slow.
static constexpr Speed speeds[] { { "VerySlow_Previews", "Very Slow", "VerySlow_nor.png", "VerySlow_sel.png", 4 },
                                  { "Slow_Previews",     "Slow",      "Slow_nor.png",     "Slow_sel.png",     2 },
                                  { "RealTime_Previews", "Real-Time", "RealTime_nor.png", "RealTime_sel.png", 1 } };

juce::String PreviewSpeeds::getFolder() const                    { return speeds[juce::jlimit (0, 2, (int) selected)].folder; }

juce::String PreviewSpeeds::getCaption() const
{
    // Turns "Real-Time" into "Real Time"; the other names have no hyphen.
    return juce::String (speeds[juce::jlimit (0, 2, (int) selected)].name).replaceCharacter ('-', ' ');
}

bool PreviewSpeeds::isOffered (PreviewOptions option) const      { return (clip.statusInfo & speeds[option].bit) != 0; }

PreviewOptions PreviewSpeeds::getSlowest() const
{
    const auto offered = getOffered();
    // getOffered lists the slowest first, so the front is the answer. A clip that offers nothing
    // is treated as real-time.
    return offered.empty() ? realTimePreviews : offered.front();
}

void PreviewSpeeds::readFromCatalog (int offered)
{
    constexpr int realTimeWanted = 2;
    const bool prefersRealTime = KvUserPreferences::getInstance()->general().cvtHDSpeedOption == realTimeWanted;
    // Must be set before the selection, since isOffered reads it.
    clip.statusInfo = offered;
    // An offer of 7 selects real-time if the user prefers it, otherwise very slow. With 3 it is
    // real-time either way, because very slow is absent; 6 gives very slow. What remains, 2 or
    // even 0, ends at slow.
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

    // The index counts the offered speeds, not the enum: with an offer of 5, index 1 is real-time.
    // An index out of range and the speed already selected both return false and change nothing.
    if (! juce::isPositiveAndBelow (index, (int) offered.size()) || offered[(size_t) index] == selected)
        return false;

    // Has to change before the path below is rebuilt, because getFolder reads it.
    // "Slow_Previews/A.mov" then becomes "RealTime_Previews/A.mov" beside the old folder.
    selected = offered[(size_t) index];

    // A listed clip knows the file that it plays.
    if (juce::File::isAbsolutePath (clip.catalogFolder))
        if (const juce::File file (clip.catalogFolder); file.hasFileExtension (media::movieEndings))
            clip.catalogFolder = file.getParentDirectory().getSiblingFile (getFolder()).getChildFile (file.getFileName()).getFullPathName();

    return true;
}

//---- The record

juce::File RecordWithSpeeds::getFullPreviewIn (const juce::File& folder) const
{
    // Uses the folder of the slowest offered speed, not of the selected one. The leading colons
    // reach the table, which the member of the same name hides.
    return folder.getChildFile (::speeds[speeds.getSlowest()].folder).getChildFile (LoopRecord::getPreviewFileName());
}

void RecordWithSpeeds::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    LoopRecord::fillFromCatalog (category, row);
    speeds.readFromCatalog (row.integer ("numOfPreviews"));
}

juce::String RecordWithSpeeds::getAttributeText (const juce::String& column) const
{
    return getLibraryText (*this, column).value_or (LoopRecord::getAttributeText (column));
}

std::vector<KvProductData::Switch> RecordWithSpeeds::getSwitches (const juce::String& column) const
{
    return column == "Speed" ? speeds.getSwitches() : LoopRecord::getSwitches (column);
}

bool RecordWithSpeeds::useSwitch (const juce::String& column, int index)
{
    return column == "Speed" ? speeds.use (index) : LoopRecord::useSwitch (column, index);
}

//---- Its settings

void SettingsWithSpeeds::setPreviewPath (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const RecordWithSpeeds*> (&data);

    if (clip == nullptr)
        return;

    juce::String folder;
    auto option = kPreviewsOnWeb;
    clip->getPreviewsInstallPath (folder, option);
    // A folder that isn't an absolute path yields an empty file, while the last argument still
    // tells whether any folder was named.
    showPreview (*composition->GetLayerAt (0), *clip, juce::File::isAbsolutePath (folder) ? clip->getFullPreviewIn (folder) : juce::File(),
                 folder.isNotEmpty());
}
