/*
 * Adds kept volumes to a log in the maker's folder, with a note on whether the program version in
 * the backup could use them. GetBackUpVersion() decides whether anything is written: without a
 * backup that is complete and names its version, the log stays untouched.
 */
#include <korvane3/catalog/restore/ProductLog.h>
#include <korvane3/catalog/restore/SavedVolumes.h>
#include <korvane3/data/state/BuildVersion.h>
#include <markupscan/ForeignXml.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>

using juce::File;
using juce::String;

String Utilities::GetBackUpVersion()
{
    const auto description = desktop::Folders::maker().getChildFile ("RollBack.xml");
    const auto backup = description.existsAsFile() && description.getSiblingFile ("K3BackUp.zip").existsAsFile() ? xml::parseForeign (description) : nullptr;
    return backup != nullptr ? backup->getStringAttribute ("BackUpVersion") : String();
}

void Utilities::WriteToPBLogFile (const File& keptDocument)
{
    const auto file = desktop::Folders::maker().getChildFile ("PBLog.xml");
    // The log must exist already; it is not begun here.
    const auto backupVersion = file.existsAsFile() ? GetBackUpVersion() : String();

    if (backupVersion.isEmpty())
        return;

    const SavedDocument document (keptDocument);

    if (document.baseVersion.isEmpty())
        return;

    // A log that can't be parsed is replaced by a new one, which then has only this entry.
    auto log = xml::parseForeign (file);

    if (log == nullptr)
        log = std::make_unique<juce::XmlElement> ("Log");

    auto* entry = log->createNewChildElement ("Product");
    entry->setAttribute ("fileName", keptDocument.getFileName());
    // Measured against the version in the backup, not the running one; stored as 1 or 0.
    entry->setAttribute ("isSupported", (int) IsVersionCompatible (document.baseVersion, backupVersion));
    entry->setAttribute ("displayName", document.product + " : " + document.volume);

    try
    {
        desktop::replaceFile (file, log->toString().toStdString());
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
    }
}
