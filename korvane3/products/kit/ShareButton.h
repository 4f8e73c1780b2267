// The button on a preset of the user's own with which he shares it: it opens the form for what others are to read, and shows how far the
// upload is.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/presets/LYPresetData.h>
#include <widgetry/grid/RUiThumbnailCell.h>

struct ShareButton
{
    using Ended = PresetUtilities::UploadEnded;

    juce::String kind, duringUpload;                                 // in texts: "Font" and "Uploading Font.."
    juce::String folderOfAgreement;                                  // the line's, among its texts
    juce::File package;
    // Reads the item in the package, which knows the volumes that are needed. Null: it can't be read.
    std::function<std::unique_ptr<KvBatchItemDS>()> getItem;
    std::function<bool (const LYPresetData& edited, const juce::String& volumes, Ended)> upload;

    // Of a cell in that grid, which shows the state anew.
    RUiThumbnailCell::Mark getMark (const juce::String& uniqueId, juce::Component* grid) const;

private:
    void askAndUpload (const std::function<void()>& showState) const;
};
