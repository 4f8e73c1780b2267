#include <kit/database/KeptPresets.h>
#include <kit/database/Databasefunc.h>
#include <markupscan/ForeignXml.h>
#include <platform/desktop/Documents.h>

static constexpr const char* columns[] { "presetType", "presetName", "presetValue", "presetSubType" };

static juce::File keptFile()    { return Databasefunc::getCatalogFile().getSiblingFile ("Presets.list"); }

void KeptPresets::save()
{
    const auto rows = Databasefunc::Instance()->Select ("SELECT * FROM Presets_Table WHERE presetSource <> 0 ORDER BY rowid");

    if (rows.failed() || (rows.isEmpty() && ! keptFile().exists()))
        return;

    juce::XmlElement list ("presets");

    for (const auto row : rows)
    {
        auto* preset = list.createNewChildElement ("preset");

        for (auto* column : columns)
            preset->setAttribute (column, row.text (column));
    }

    try
    {
        if (const auto text = list.toString(); text != keptFile().loadFileAsString())
            desktop::replaceFile (keptFile(), text.toStdString());
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
    }
}

bool KeptPresets::restore()
{
    if (const auto list = keptFile().existsAsFile() ? xml::parseForeign (keptFile()) : nullptr)
        for (const auto* preset : list->getChildWithTagNameIterator ("preset"))
        {
            const auto value = [&] (int column) { return preset->getStringAttribute (columns[column]); };

            if (! Databasefunc::Instance()->InsertExec (SqlStatement (
                    "INSERT INTO Presets_Table (presetType, presetName, presetValue, presetSubType, presetSource) SELECT ?1, ?2, ?3, ?4, 1 WHERE NOT EXISTS "
                    "(SELECT 1 FROM Presets_Table WHERE presetType = ?1 AND presetName = ?2 AND presetSubType = ?4 AND presetSource <> 0)",
                    value (0), value (1), value (2), value (3))))
                return false;
        }

    return true;
}
