/*
 * Tests how presets of other users get into the database. Broadcast messages are handed straight
 * to the recorder's callback: a download names a package file whose description is read, a share
 * brings its properties along. The rows are then read back by id and counted.
 */
#include <korvane3/browser/library/PresetRecords.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <qffcodec/QFFFileWriter.h>
#include <qffcodec/QFFUserDataCreator.h>

using PresetsOfOthers = TestCatalog;
using Message = RUiBroadcastMessage;

// Joined by single spaces, so an empty field shows as two in a row, as in "Bark  Uploaded".
static std::string recordOf (const char* uid)
{
    auto columns = NewKorvaneDB::GetPresetInfo ({ uid })[uid];
    return (columns["name"] + " " + columns["keys"] + " " + columns["type1"] + " " + columns["type2"] + " "
            + columns["uploadStatus"]).toStdString();
}

// The record's "tzGrainblend" can only come from this file's extension, as the description doesn't
// mention it.
static juce::String makePackage (const juce::String& description)
{
    const auto file = test::temporaryFolder().getChildFile ("Moss.tzGrainblend");
    QFFFileWriter writer;
    EXPECT_TRUE (writer.LoadUserData ({}, file.getFullPathName(), "30", {}, {}));
    // 9 is the length of "<Preset/>" in bytes.
    writer.AddData (std::make_unique<juce::MemoryInputStream> ("<Preset/>", 9, true), "Preset.xml", QFFContentType::xml);
    EXPECT_TRUE (writer.WriteFile());
    // The description is added to the finished file, so this must come after `WriteFile`.
    EXPECT_TRUE (QFFUserDataCreator::AddUserData (file, std::make_unique<juce::MemoryInputStream> (description.toRawUTF8(),
                                                                                                   description.getNumBytesAsUTF8(), true)));
    return file.getFullPathName();
}

TEST_F (PresetsOfOthers, AreRecordedWhenTheyComeAndWhenTheyAreShared)
{
    PresetRecords records;
    const auto package = makePackage ("<Info presetName='Moss' keywords='green' UniqueID='7'/>");

    for (int i = 0; i < 2; ++i)    // once more replaces the record
        records.changeListenerCallback ({ .id = Message::presetDownloaded, .text = package });

    EXPECT_EQ (recordOf ("7"), "Moss green Downloaded tzGrainblend 1");
    // Two messages with the same id leave one row.
    EXPECT_EQ (KorvaneDB::integerOf ("SELECT count (*) FROM K4_Preset_Table"), 1);

    Message shared { .id = Message::presetUploadStatus, .isDone = true };
    shared.preset.set ("UID", "8");
    shared.preset.set ("name", "Bark");
    shared.preset.set ("type2", "tzGrainblend");
    records.changeListenerCallback (shared);
    // Sharing that is done gives status 2, a download 1.
    EXPECT_EQ (recordOf ("8"), "Bark  Uploaded tzGrainblend 2");
    // The same id again, now not done: the row is changed to "Upload" and 0 rather than doubled.
    shared.isDone = false;
    records.changeListenerCallback (shared);
    EXPECT_EQ (recordOf ("8"), "Bark  Upload tzGrainblend 0");

    // What says nothing of itself leaves the others alone.
    for (auto* description : { "<Info/>", "<Other UniqueID='9'/>", "no XML" })
        records.changeListenerCallback ({ .id = Message::presetDownloaded, .text = makePackage (description) });

    // A package that doesn't exist must add nothing either; the two rows are still those of "7"
    // and "8".
    records.changeListenerCallback ({ .id = Message::presetDownloaded, .text = "/nowhere.tzGrainblend" });
    EXPECT_EQ (KorvaneDB::integerOf ("SELECT count (*) FROM K4_Preset_Table"), 2);
}
