#include <kit/database/CatalogDatabase.h>
#include <kit/database/KeptPresets.h>
#include <kit/database/PresetsDB.h>

using juce::String;

static constexpr const char* table = "Presets_Table";

static bool keepCopy (bool hasChanged)
{
    if (hasChanged)
        KeptPresets::save();

    return hasChanged;
}

std::vector<PresetsData> PresetsDB::getPresetRecord (const String& type, const String& subType)
{
    SqlStatement statement ("SELECT * FROM Presets_Table WHERE presetType = ?", type);

    if (subType.isNotEmpty())
        statement.text (" AND presetSubType = ").value (subType);

    std::vector<PresetsData> presets;

    for (const auto row : Databasefunc::Instance()->Select (statement.text (" ORDER BY rowid")))
        presets.push_back ({ row.text ("presetType"), row.text ("presetValue"), row.text ("presetName"), row.integer ("presetSource"),
                             row.text ("presetSubType") });

    return presets;
}

juce::StringArray PresetsDB::getPresetTypes()
{
    juce::StringArray types;

    for (const auto row :
         Databasefunc::Instance()->Select ("SELECT presetType FROM Presets_Table GROUP BY presetType ORDER BY min (rowid)"))
        types.add (row.text (0));

    return types;
}

bool PresetsDB::addPresetRecord (const PresetsData& preset)
{
    const auto stored = [] (const String& text) { return text.replaceCharacter ('"', '\''); };

    const bool isStored = Databasefunc::Instance()->Insert (table, { { "presetType", stored (preset.presetType) },
                                                                     { "presetValue", stored (preset.presetValue) },
                                                                     { "presetName", stored (preset.presetName) },
                                                                     { "presetSource", preset.presetSource },
                                                                     { "presetSubType", stored (preset.presetSubType) } });

    return preset.presetSource == 0 ? isStored : keepCopy (isStored);    // built-in ones come before a new catalog has the user's back
}

bool PresetsDB::updatePresetRecord (const String& type, const String& oldName, const String& newName)
{
    return keepCopy (Databasefunc::Instance()->UpdateRecordW (table, { { "presetName", newName } },
                                                              { { "presetType", type }, { "presetName", oldName } }));
}

bool PresetsDB::deletePresetRecord (const String& type, const String& name)
{
    return keepCopy (Databasefunc::Instance()->Delete (table, { { "presetType", type }, { "presetName", name } }));
}
