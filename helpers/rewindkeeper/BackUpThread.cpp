/*
 * Makes a backup by running the backup script, then rewrites that script into the one that undoes
 * it. work() first sets an earlier backup aside, then lets backUp() do the job, and on failure
 * removes the new archive so that the earlier one can return. The archive must be complete before
 * the roll-back script is written, because the script records its size and digest.
 */
#include <rewindkeeper/BackUpThread.h>
#include <markuporders/XMLLogger.h>
#include <markupscan/ForeignXml.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Signature.h>

using juce::String;

K3BackUpThread::K3BackUpThread (K3XmlCommands& commands, const String& installed, const String& coming)
    : ScriptJob ("Back up", commands), backUpVersion (installed), newVersion (coming)
{
    window.setLeftMessage ("Performing Backup...", 0);
    window.setStatusBarText (
        "Note: This backup can only be restored using the Tessary Rollback Utility located in Korvane 3 Program folder");
}

bool K3BackUpThread::work()
{
    using UpdateFiles::earlier;
    const auto archive = UpdateFiles::backUpArchive(), script = UpdateFiles::rollBackScript(), log = UpdateFiles::productLog();

    if (! UpdateFiles::settleBackUp())
        return false;

    // Archive and script are of use only as a pair; what is left of half a pair is deleted below.
    const bool hasEarlier = archive.existsAsFile() && script.existsAsFile();

    // The script is copied but the archive is moved: if the move fails, the earlier pair still
    // stands under its own names.
    if (hasEarlier ? ! (FileManager::Copy (script, earlier (script)) && FileManager::Move (archive, earlier (archive)))
                   : ! (FileManager::Delete (script) && FileManager::Delete (archive)))
        return false;

    // A failed copy of the log doesn't stop the backup, which can be restored without it.
    if (hasEarlier && log.existsAsFile())
        FileManager::Copy (log, earlier (log));

    if (backUp())    // the update can still fail. Then the next start takes the earlier one back
        return true;

    // The new archive has to go first, so that settling finds the new backup incomplete and puts
    // the earlier one back.
    FileManager::Delete (archive);
    UpdateFiles::settleBackUp();
    return false;
}

bool K3BackUpThread::backUp()
{
    const auto script = xml::parseForeign (UpdateFiles::backUpScript());
    // Taken before anything is copied, to be compared after the run.
    const auto installation = desktop::Installation::identity();

    if (const auto place = desktop::Folders::maker(); ! UpdateFiles::haveRoom ({ place, place }))    // a copy, which is then packed
        return XMLLogger::writeFailure (UpdateFiles::noRoom), false;

    const UpdateFiles::BackUpFolder folder;

    // The runner loads the file for itself. The script parsed above takes no part in the run and
    // is turned round afterwards.
    if (script == nullptr || ! folder.isThere() || ! runner.LoadXmlFile (UpdateFiles::backUpScript())
         || ! runner.RunXmlFile()
         || ! UpdateFiles::backUpArchive().existsAsFile())
        return false;

    // It would hold something of both versions.
    if (desktop::Installation::identity() != installation)
        return XMLLogger::writeFailure ("A colleague has updated Korvane 3 meanwhile."), false;

    CreateRollBackXml (*script);

    if (script->getStringAttribute (UpdateFiles::backUpDigest).isEmpty()    // the archive can't be read
         || ! desktop::UnfinishedFile::write (UpdateFiles::rollBackScript(), *script))
        return false;

    // Noted only once archive and script are both written. For a backup that isn't noted, the
    // roll-back asks the user an extra question.
    UpdateFiles::noteBackUp();

    // An empty list takes the place of the old one, whose products belong to the earlier backup.
    if (! desktop::UnfinishedFile::write (UpdateFiles::productLog(), juce::XmlElement ("products")))    // the backup is of use without it
        juce::Logger::writeToLog ("Can't write " + UpdateFiles::productLog().getFullPathName());

    return true;
}

void K3BackUpThread::CreateRollBackXml (juce::XmlElement& script) const
{
    script.setAttribute (UpdateFiles::backUpVersion, backUpVersion);
    script.setAttribute (UpdateFiles::updatedTo, newVersion);
    script.setAttribute (UpdateFiles::backedUpInstallation, desktop::Folders::installation().getFullPathName());
    // K3RollBackThread compares size and digest with the archive before it unpacks anything, and
    // refuses when either differs.
    script.setAttribute (UpdateFiles::backUpSize, String (UpdateFiles::backUpArchive().getSize()));
    script.setAttribute (UpdateFiles::backUpDigest, desktop::digestOf (UpdateFiles::backUpArchive()));
    script.setAttribute ("Id", juce::Uuid().toString());    // an earlier one of the same version isn't taken for it

    if (script.getNumChildElements() == 0)
        return;

    // The first item is dropped, not turned round, so the roll-back has no counterpart to it.
    script.removeChildElement (script.getFirstChildElement(), true);
    String archiveName;

    for (auto* item : script.getChildIterator())
    {
        // Items with another operation stay in the script as they are.
        if (item->getStringAttribute (Koperation) != String ((int) FileOperations::ZipFile))
            continue;

        archiveName = item->getStringAttribute (Kname);
        item->setAttribute (Koperation, (int) FileOperations::UnZipFile);

        for (auto* copy : item->getChildIterator())
        {
            // Both are read before either is written. A copy from 4 (the installation) to 6 (the
            // backup's folder) becomes one from 6 to 4, which is what onlyPutsBack expects.
            const auto source = copy->getStringAttribute (KsrcLocation), dest = copy->getStringAttribute (KdestLocation);
            copy->setAttribute (KsrcLocation, dest);
            copy->setAttribute (KdestLocation, source);
        }
    }

    auto* last = script.createNewChildElement ("item");
    last->setAttribute (Kname, archiveName + ".zip");
    // 7 is the folder that K3XmlCommands gives for the archive. K3RollBackThread takes this item
    // out of its run when it names the backup archive.
    last->setAttribute (KsrcLocation, 7);
    last->setAttribute (Koperation, (int) FileOperations::Delete);
}
