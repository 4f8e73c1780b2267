// The catalog's records of font, texture and other preset packages that the user made, downloaded, uploaded or installed, and
// what the tools for them ask about fonts. Any thread; what isn't found is empty, 0 or false.
#pragma once

#include <kit/database/PresetsDB.h>

namespace NewKorvaneDB
{
    // Columns of a package's record
    inline constexpr auto Column_Id     = "UID";
    inline constexpr auto Column_Name   = "name";
    inline constexpr auto Column_Desc   = "Desc";
    inline constexpr auto Column_keys   = "keys";
    inline constexpr auto Column_type1  = "type1";           // "Local", "Downloaded", "Upload", "Uploading", "Uploaded" or "Installed"
    inline constexpr auto Column_type2  = "type2";           // the kind of preset
    inline constexpr auto Column_status = "uploadStatus";    // 1: uploaded
    inline constexpr auto Column_author = "author";
    inline constexpr auto Column_cTime  = "cTime";

    // Values by column. An update changes only these columns of the record; otherwise they make the package's whole record, in
    // place of one that it has. False: nothing was written.
    using PresetInfo = std::map<juce::String, juce::String>;
    bool UpdatePresetInfo (const PresetInfo&, bool update);

    // Handles for tests: nothing in the program calls these.
    bool RemovePresetInfo (const juce::StringArray& uids);
    std::map<juce::String, juce::StringPairArray> GetPresetInfo (const juce::StringArray& uids);    // the filled columns by id

    int CheckFontStatus (const juce::String& uid);                          // the upload status, also of what was downloaded
    bool wasMadeHere (const juce::String& uid);
    bool wasSharedFromHere (const juce::String& uid);
    bool isRecorded (const juce::String& uid);
    bool wasDownloaded (const juce::String& uid, const juce::String& kind);    // whoever shares a package can give it any id

    // Fonts
    std::vector<PresetsData> GetFontItems (const juce::String& category, const juce::String& volume);    // "Show All": the volumes

    // The filled columns of an item's row
    juce::StringPairArray GetContentsForItemId (const juce::String& itemId, const juce::String& discId);
}
