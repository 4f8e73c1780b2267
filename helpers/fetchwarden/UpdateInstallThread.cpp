/*
 * Installs downloaded archives by running their scripts, with changes to the installation made in
 * a copy that is exchanged for it near the end. install() creates the record before any work, so
 * that its existence tells the next start of an attempt and its content tells of success. Archives
 * of the program run together as one script, those of products and skins one after the other.
 * Programs that the scripts want to start are collected on the way, and launch() starts them
 * afterwards.
 */
#include <fetchwarden/DownloadsFolder.h>
#include <fetchwarden/UpdateInstallThread.h>
#include <kit/system/CatalogScripts.h>
#include <kit/system/UpdateFiles.h>
#include <markuporders/VersionOrder.h>
#include <markuporders/XMLLogger.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Signature.h>

using desktop::Installation;
using desktop::NextInstallation;
using desktop::Program;
using desktop::Programs;
using juce::File;
using juce::String;

DMInstallUpdatesThread::DMInstallUpdatesThread (DMXmlCommands& c, const String& offeredVersion, const PatchLevel& listed)
    : ScriptJob ("Install Updates", c), commands (c), isOfProgram (true), offered (offeredVersion), patch (listed),
      record (UpdateFiles::downloads().getChildFile ("Install.state"))
{
    window.setLeftMessage ("Updating Korvane...", 0);
}

DMInstallUpdatesThread::DMInstallUpdatesThread (DMXmlCommands& c)
    : ScriptJob ("Install Product Updates", c), commands (c), isOfProgram (false), patch ({}, 0),
      record (UpdateFiles::downloads().getChildFile ("Products.state"))
{
    window.setLeftMessage ("Updating Korvane...", 0);
}

bool DMInstallUpdatesThread::install()
{
    // An earlier attempt is judged and not repeated: it went well if the record names the present
    // installation.
    if (hasBegun())
        return record.loadFileAsString() == String (Installation::identity());

    // When a version or a patch is expected, a lack of archives doesn't pass as nothing to do. The
    // work then goes on and finds that the version is wrong.
    if (offered.isEmpty() && patch.patch == 0 && ! isNeeded())
        return true;

    record.create();    // until now the next start can begin anew
    return runInWindow();
}

static bool refuse (const String& reason)
{
    XMLLogger::writeFailure (reason);
    return false;
}

juce::Array<File> DMInstallUpdatesThread::findFolders() const
{
    const auto downloads = UpdateFiles::downloads();

    if (isOfProgram)
        return { downloads.getChildFile ("Software") };

    return { downloads.getChildFile ("Product"), downloads.getChildFile ("Skin") };
}

juce::Array<File> DMInstallUpdatesThread::findArchives() const
{
    juce::Array<File> archives;

    for (auto& folder : findFolders())
        archives.addArray (DownloadsFolder::sortedChildren (folder, File::findFiles, "*.zip"));

    return archives;
}

bool DMInstallUpdatesThread::areAuthentic() const
{
    for (auto& folder : findFolders())
        if (const auto forged = DownloadsFolder::findNotAuthentic (folder); ! forged.isEmpty())
            return refuse ("Not signed by the maker: " + forged.getFirst().getFullPathName());

    return true;
}

bool DMInstallUpdatesThread::loadScripts (const juce::Array<File>& archives)
{
    // Unloading comes first, as the job for products calls this once for each archive and would
    // run the earlier scripts again.
    runner.UnloadXmlFile();
    commands.catalogScripts.clear();

    for (auto& archive : archives)
    {
        // The four characters are ".zip": A.zip is unpacked into A, and its script is then
        // A/A/Run.xml. An archive without a script is accepted.
        const File unpacked (archive.getFullPathName().dropLastCharacters (4));
        const auto script = File (unpacked.getFullPathName() + "/" + unpacked.getFileName() + "/Run.xml");

        if (! FileManager::UnzipFile (archive, unpacked) || (script.exists() && ! runner.LoadXmlFile (script)))
            return refuse ("Can't read " + archive.getFullPathName());

        for (auto& catalogScript : unpacked.findChildFiles (File::findFiles, true, CatalogScripts::fileName, File::FollowSymlinks::no))
            commands.catalogScripts.add (desktop::digestOf (catalogScript));
    }

    return true;
}

// An old archive is signed just as well as the one that the list spoke of.
bool DMInstallUpdatesThread::isRightVersion (const String& brought) const
{
    // If 3.5 was offered, an archive that brings 3.4 is refused. Without an offer 3.3 is refused
    // on top of 3.4, while an equal version passes, as a patch may leave it unchanged.
    if ((offered.isNotEmpty() && VersionOrder (brought) != VersionOrder (offered))
         || VersionOrder (brought) < VersionOrder (Installation::version()))
        return refuse ("The update brings version " + brought);

    return true;
}

bool DMInstallUpdatesThread::work()
{
    if (isOfProgram)
    {
        // This concerns a patch alone, as an offered version makes it false. An outdated patch
        // counts as success, since nothing is left to do.
        const auto isOutdated = [this] { return offered.isEmpty() && Patches::isOutdated (patch); };
        return isOutdated() || (areAuthentic() && loadScripts (findArchives()) && runScripts (true))
            || isOutdated();    // a colleague who shares the installation may be quicker
    }

    if (! areAuthentic())
        return false;

    const auto archives = findArchives();
    bool isWhole = true;

    // The calls stand before the last isWhole, so each archive is tried. If the second of three
    // fails, the third is still installed, but the record stays empty.
    for (auto& archive : archives)    // one that fails keeps none of the others out
        isWhole = loadScripts ({ archive }) && runScripts (isWhole && archive == archives.getLast()) && isWhole;

    return isWhole;
}

bool DMInstallUpdatesThread::runScripts (bool areLastOfWholeInstall)
{
    // Updates of products don't touch the installation, and work where it can't be replaced.
    std::optional<NextInstallation> next;
    // The copy is made when somebody first asks for it, and shared from then on. If nobody does,
    // there is nothing to exchange.
    const auto getCopy = [&] { return (next ? *next : next.emplace (NextInstallation::asCopy)).folder; };
    // The function refers to local variables, so it has to be taken back when this method ends.
    const juce::ScopedValueSetter<std::function<File()>> toCopy (commands.getInstallation, getCopy);

    // A program that is started now would find the old installation, and the marker.
    const juce::ScopedValueSetter<std::vector<ItemData>*> later (runner.postponedLaunches, &launches);

    if (! runner.RunXmlFile())
        return false;

    // The installation itself still has its old version here, so a copy is asked for its own.
    if (! isRightVersion (next ? Installation::versionIn (next->folder) : Installation::version()))
    {
        Patches::noteRefused();
        return false;
    }

    if (next && ! Installation::canStartIn (next->folder))
        return refuse ("Can't start the programs of the update on this machine.");

    const auto before = Installation::version();

    // Written after the scripts, so that a record they bring can't replace the number. This makes
    // a copy if there is none yet.
    if (patch.patch > 0)    // not each brings a record, and the build writes it without a number
        PatchLevel::write (getCopy().getChildFile (Installation::patchRecord().getFileName()), before, patch.patch);

    CatalogScripts::expect (commands.catalogScripts, patch.patch > 0 ? before : offered, patch.patch);

    // Somebody may have started it at another screen, where it doesn't end for this. It would go on with the files of another version.
    if (next && ! Programs::hasEnded (Program::korvane, 30))
        return refuse ("Korvane 3 is currently running. Please quit Korvane 3 and retry.");

    // Filled before the exchange, so that being killed right after it can't leave a new
    // installation with an empty record. If the exchange fails, the name doesn't match the present
    // installation and the next start sees the failure.
    if (areLastOfWholeInstall)
        desktop::replaceFile (record, String (next ? next->identity() : Installation::identity()).toStdString());

    try
    {
        if (next)
            next->exchange();
    }
    catch (const desktop::Error& error)
    {
        return refuse (String::fromUTF8 (error.what()));
    }

    isHandedOver = runner.isLaunchHandedOver();
    return true;
}

void DMInstallUpdatesThread::launch()
{
    // By now runScripts() has restored postponedLaunches, so this run isn't collected into the
    // same list again.
    runner.items = launches;
    isHandedOver = runner.RunXmlFile();
}
