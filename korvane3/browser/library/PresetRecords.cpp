/*
 * Turns messages from the browser of shared presets into catalog records. A download is described
 * by its package file, an upload by the values that came with the message; both end in keep(),
 * which writes the record or logs that it did not. A number of items is merely handed to the
 * status bar.
 */
#include <korvane3/browser/library/PresetRecords.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/frame/CardPanels.h>
#include <qffcodec/QFFileReader.h>

using namespace NewKorvaneDB;

// A record without an id would take the place of all others without one.
static void keep (PresetInfo preset)
{
    // The empty id is tested first, so that no write is even tried; a write that fails ends in the
    // same log entry.
    if (preset[Column_Id].isEmpty() || ! UpdatePresetInfo (preset, false))
        juce::Logger::writeToLog ("No record was written of the preset " + preset[Column_Name]);
}

static void keepDownloaded (const juce::String& package)
{
    QFFileReader reader;
    // Null when the package cannot be loaded. The values below are then empty, and so is the id,
    // which makes keep() log the preset instead of writing it.
    const auto description = reader.LoadFile (package) ? PackageFiles::readInfo (reader) : nullptr;
    const auto valueOf = [&] (const char* name) { return description != nullptr ? description->getStringAttribute (name)
                                                                                : juce::String(); };

    keep ({ { Column_Id, valueOf ("UniqueID") }, { Column_Name, valueOf ("presetName") }, { Column_keys, valueOf ("keywords") },
            { Column_type1, "Downloaded" }, { Column_type2, "tzGrainblend" }, { Column_status, "1" } });
}

static void keepUploadStatus (const juce::StringPairArray& known, bool isShared)
{
    PresetInfo preset { { Column_type1, isShared ? "Uploaded" : "Upload" }, { Column_status, isShared ? "2" : "0" } };

    // Type and status are not copied, as they were set above from isShared. A value that is not
    // known is copied as empty text.
    for (const auto* column : { Column_Id, Column_Name, Column_Desc, Column_keys, Column_type2 })
        preset[column] = known[column];

    keep (preset);
}

void PresetRecords::changeListenerCallback (const RUiBroadcastMessage& message)
{
    switch (message.id)
    {
        case RUiBroadcastMessage::presetDownloaded:      return keepDownloaded (message.text);
        case RUiBroadcastMessage::presetUploadStatus:    return keepUploadStatus (message.preset, message.isDone);
        case RUiBroadcastMessage::numberOfItems: return KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (message.number);
    }
}
