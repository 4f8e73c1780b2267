/*
 * Reads and changes presets in the catalog, and answers whether a name is taken. A successful
 * change goes through keepCopy, which has the copy beside the catalog renewed and then tells the
 * listeners; only adding a built-in preset skips this. Values are mended by repaired on the way
 * out, while the table keeps them as stored. Updating and deleting need the row number that
 * getPresetRecord fills in.
 */
#include <kit/database/CatalogDatabase.h>
#include <kit/database/KeptPresets.h>
#include <kit/database/PresetsDB.h>
#include <markupscan/ForeignXml.h>

using juce::String;

static constexpr const char* table = "Presets_Table";

juce::ChangeBroadcaster& PresetsDB::changes()
{
    static juce::ChangeBroadcaster broadcaster;
    return broadcaster;
}

// Hands the result through; whether the copy could be written isn't reported. Listeners are told
// later on the message thread, not within this call.
static bool keepCopy (bool hasChanged)
{
    if (hasChanged)
    {
        KeptPresets::save();
        PresetsDB::changes().sendChangeMessage();
    }

    return hasChanged;
}

// An attribute's value ends at a quote that the next attribute or the end of the element follows.
static bool endsValue (std::string_view behindQuote)
{
    const auto start = std::min (behindQuote.find_first_not_of (" \t\r\n"), behindQuote.size());
    const auto next = behindQuote.substr (start);
    const auto name = next.substr (0, next.find ('='));

    // The space before the next attribute counts. In b='it's' c='d' the quote after "it" has no
    // space behind it and belongs to the value, while the one after "s" is followed by a space and
    // c=', and ends it.
    return next.starts_with (">") || next.starts_with ("/>") || next.starts_with ("?>")
        || (start > 0 && next.substr (name.size()).starts_with ("='") && name.find_first_of (" \t\r\n'") == name.npos);
}

// Earlier versions stored each double quote as an apostrophe, which ruined documents that have another one in a value.
static String repaired (const String& value)
{
    if (! value.startsWithChar ('<') || value.containsChar ('"'))
        return value;

    auto text = value.toStdString();
    bool isInValue = false, isDamaged = false;

    // Byte by byte: in UTF-8 no part of a longer character looks like an apostrophe or an equals
    // sign.
    for (size_t i = 1; i < text.size(); ++i)
        if (text[i] == '\'')
        {
            const bool isQuote = isInValue ? endsValue (std::string_view (text).substr (i + 1)) : text[i - 1] == '=';
            isDamaged = isDamaged || (isInValue && ! isQuote);

            if (isQuote)
            {
                text[i] = '"';
                isInValue = ! isInValue;
            }
        }

    // The new text is used only if an apostrophe stood inside a value: b='it's' becomes b="it's".
    // Otherwise the apostrophes are proper XML quotes, and the value stays as it was.
    return isDamaged ? String::fromUTF8 (text.data(), (int) text.size()) : value;
}

std::vector<PresetsData> PresetsDB::getPresetRecord (const String& type, const String& subType)
{
    SqlStatement statement ("SELECT rowid AS row, * FROM Presets_Table WHERE presetType = ?", type);

    if (subType.isNotEmpty())
        statement.text (" AND presetSubType = ").value (subType);

    std::vector<PresetsData> presets;

    for (const auto row : Databasefunc::Instance()->Select (statement.text (" ORDER BY rowid")))
        presets.push_back ({ row.text ("presetType"), repaired (row.text ("presetValue")), row.text ("presetName"),
                             row.integer ("presetSource"), row.text ("presetSubType"), row.longInteger ("row") });

    return presets;
}

juce::StringArray PresetsDB::getPresetTypes()
{
    juce::StringArray types;

    // min (rowid) puts a type where its first row stands: rows of types B, A, B give B, A.
    for (const auto row :
         Databasefunc::Instance()->Select ("SELECT presetType FROM Presets_Table GROUP BY presetType ORDER BY min (rowid)"))
        types.add (row.text (0));

    return types;
}

bool PresetsDB::addPresetRecord (const PresetsData& preset)
{
    // Checked in the form in which getPresetRecord will return it, though stored as given.
    if (preset.presetValue.startsWithChar ('<') && xml::findHarm (repaired (preset.presetValue).toRawUTF8()) != nullptr)
        return false;    // the user would take it for saved

    const bool isStored = Databasefunc::Instance()->Insert (table, { { "presetType", preset.presetType },
                                                                     { "presetValue", preset.presetValue },
                                                                     { "presetName", preset.presetName },
                                                                     { "presetSource", preset.presetSource },
                                                                     { "presetSubType", preset.presetSubType } });

    return preset.presetSource == 0 ? isStored : keepCopy (isStored);    // built-in ones come before a new catalog has the user's back
}

// A catalog that was made anew meanwhile may have another preset in this row.
static Conditions only (const PresetsData& preset)
{
    // The conditions are joined by "and", the default connector, so a row that now holds another
    // preset stays untouched.
    return { { "rowid", preset.row }, { "presetType", preset.presetType }, { "presetName", preset.presetName } };
}

bool PresetsDB::updatePresetRecord (const PresetsData& preset, const String& newName)
{
    return keepCopy (Databasefunc::Instance()->UpdateRecordW (table, { { "presetName", newName } }, only (preset)));
}

bool PresetsDB::deletePresetRecord (const PresetsData& preset)
{
    return keepCopy (Databasefunc::Instance()->Delete (table, only (preset)));
}

//---- Names

static std::map<String, juce::StringArray>& otherEntries()
{
    // Made at the first call, so that OtherEntries objects can add names even while static objects
    // are being built.
    static std::map<String, juce::StringArray> byType;
    return byType;
}

PresetsDB::OtherEntries::OtherEntries (const String& type, const juce::StringArray& names)    { otherEntries()[type].addArray (names); }

// Ignores case and the spaces around the wanted name, and looks at the type's presets of every
// subtype. A preset being renamed doesn't block itself: "warm" may become "Warm".
bool PresetsDB::isNameTaken (const String& type, const String& name, const PresetsData* renamed)
{
    const auto wanted = name.trim();
    const auto presets = getPresetRecord (type);
    const auto others = otherEntries().find (type);

    return wanted.equalsIgnoreCase ("Custom") || (others != otherEntries().end() && others->second.contains (wanted, true))
        || std::any_of (presets.begin(), presets.end(), [&] (auto& preset)
           {
               return (renamed == nullptr || preset.row != renamed->row) && preset.presetName.trim().equalsIgnoreCase (wanted);
           });
}
