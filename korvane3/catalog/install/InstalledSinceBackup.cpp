/*
 * Adds an installed volume to the log that the roll-back program reads, with a mark whether the
 * backed-up version can use it. Nothing is written unless the log file exists, the backup's
 * version is known and the kept document names a base version.
 */
#include <korvane3/catalog/install/InstalledSinceBackup.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/state/BuildVersion.h>
#include <kit/system/UpdateFiles.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/KeptDocument.h>
#include <markupscan/XmlNames.h>

using juce::File;
using juce::String;

String Utilities::GetBackUpVersion()
{
    const bool isThere = UpdateFiles::rollBackScript().existsAsFile() && UpdateFiles::backUpArchive().existsAsFile();
    const auto script = isThere ? xml::parseForeign (UpdateFiles::rollBackScript()) : nullptr;
    // Empty as well when the script can't be parsed or the backup belongs to another installation.
    return script != nullptr && ! UpdateFiles::isBackUpOfOthers (*script) ? xml::attribute (*script, UpdateFiles::backUpVersion) : String();
}

void Utilities::WriteToPBLogFile (const File& keptDocument)
{
    const auto file = UpdateFiles::productLog();
    const auto backupVersion = file.existsAsFile() ? GetBackUpVersion() : String();

    if (backupVersion.isEmpty())
        return;

    const SavedDocument document (keptDocument);

    if (document.baseVersion.isEmpty())
        return;

    auto log = xml::readKept (file);

    // A log that can't be read is begun anew, and its earlier entries are lost with the next
    // write.
    if (log == nullptr)
        log = std::make_unique<juce::XmlElement> ("Log");

    auto* entry = log->getChildByAttribute ("fileName", keptDocument.getFileName());    // a restore imports it once more
    constexpr int mostWithOthers = 2000;    // any number of theirs can come, and each writes all of them anew

    // With 2000 entries a new volume is still added if it is only the user's, and one already
    // listed is still updated.
    if (entry == nullptr && ! document.isOnlyUsers() && log->getNumChildElements() >= mostWithOthers)
        return;

    if (entry == nullptr)
        entry = log->createNewChildElement ("Product");

    entry->setAttribute ("fileName", keptDocument.getFileName());
    entry->setAttribute ("isSupported", (int) IsVersionCompatible (document.baseVersion, backupVersion));
    entry->setAttribute ("displayName", document.product + " : " + document.volume);

    xml::writeKeptList (file, std::move (*log));
}
