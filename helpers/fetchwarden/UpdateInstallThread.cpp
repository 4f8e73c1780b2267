#include <fetchwarden/DownloadsFolder.h>
#include <fetchwarden/UpdateInstallThread.h>
#include <kit/system/CatalogScripts.h>
#include <kit/system/UpdateFiles.h>
#include <markuporders/VersionOrder.h>
#include <markuporders/XMLLogger.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Signature.h>

using desktop::Installation;
using desktop::NextInstallation;
using juce::File;
using juce::String;

// Empty at first; then it names the folder that is the installation once the install has succeeded.
static File getRecord()    { return UpdateFiles::downloads().getChildFile ("Install.state"); }

DMInstallUpdatesThread::Record DMInstallUpdatesThread::readRecord()
{
    return ! getRecord().exists() ? notBegun
         : getRecord().loadFileAsString() == String (Installation::identity()) ? installed : interrupted;
}

void DMInstallUpdatesThread::recordBegin()    { getRecord().create(); }

DMInstallUpdatesThread::DMInstallUpdatesThread (DMXmlCommands& c, const String& offeredVersion, const PatchLevel& listed)
    : ScriptJob ("Install Updates", c), commands (c), offered (offeredVersion), patch (listed)
{
    window.setLeftMessage ("Updating Korvane...", 0);
}

static bool refuse (const String& reason)
{
    XMLLogger::writeFailure (reason);
    return false;
}

static File unpackedFolder (const File& archive)    { return File (archive.getFullPathName().dropLastCharacters (4)); }

bool DMInstallUpdatesThread::loadScripts()
{
    auto folders = DownloadsFolder::sortedChildren (UpdateFiles::downloads(), File::findDirectories, "*");
    folders.removeAllInstancesOf (UpdateFiles::trainings());
    std::stable_partition (folders.begin(), folders.end(), [] (auto& folder) { return folder.getFileName() == "Software"; });
    juce::Array<File> archives;

    for (auto& folder : folders)
    {
        const auto own = DownloadsFolder::sortedChildren (folder, File::findFiles, "*.zip");

        for (auto& archive : own)    // an earlier try may have unpacked it, and its script isn't signed by itself
            if (! desktop::removePrivateFolder (unpackedFolder (archive)))
                return refuse ("Can't remove " + unpackedFolder (archive).getFullPathName());

        if (const auto forged = DownloadsFolder::findNotAuthentic (folder); ! forged.isEmpty())
            return refuse ("Not signed by the maker: " + forged.getFirst().getFullPathName());

        archives.addArray (own);
    }

    for (auto& archive : archives)
    {
        const auto unpacked = unpackedFolder (archive);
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
    if ((offered.isNotEmpty() && VersionOrder (brought) != VersionOrder (offered))
         || VersionOrder (brought) < VersionOrder (Installation::version()))
        return refuse ("The update brings version " + brought);

    return true;
}

bool DMInstallUpdatesThread::work()
{
    runner.UnloadXmlFile();
    commands.catalogScripts.clear();
    const auto isOutdated = [this] { return offered.isEmpty() && Patches::isOutdated (patch); };
    return isOutdated() || (loadScripts() && runScripts()) || isOutdated();    // a colleague who shares the installation may be quicker
}

bool DMInstallUpdatesThread::runScripts()
{
    // Updates of products don't touch the installation, and work where it can't be replaced.
    std::optional<NextInstallation> next;
    const auto getCopy = [&] { return (next ? *next : next.emplace (NextInstallation::asCopy)).folder; };
    const juce::ScopedValueSetter<std::function<File()>> toCopy (commands.getInstallation, getCopy);

    // A program that is started now would find the old installation, and the marker.
    const juce::ScopedValueSetter<std::vector<ItemData>*> later (runner.postponedLaunches, &launches);

    if (! runner.RunXmlFile())
        return false;

    if (! isRightVersion (next ? Installation::versionIn (next->folder) : Installation::version()))
    {
        Patches::noteRefused();
        return false;
    }

    const auto before = Installation::version();

    if (patch.patch > 0)    // not each brings a record, and the build writes it without a number
        PatchLevel::write (getCopy().getChildFile (Installation::patchRecord().getFileName()), before, patch.patch);

    CatalogScripts::expect (commands.catalogScripts, patch.patch > 0 ? before : offered, patch.patch);

    desktop::replaceFile (getRecord(), String (next ? next->identity() : Installation::identity()).toStdString());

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
    runner.items = launches;
    isHandedOver = runner.RunXmlFile();
}
