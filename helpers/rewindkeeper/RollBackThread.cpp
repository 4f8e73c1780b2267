#include <rewindkeeper/RollBackThread.h>
#include <markuporders/XMLLogger.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Signature.h>
#include <sys/stat.h>

using juce::String;

// An archive doesn't tell who may read what: until all is in its place, only the user may.
namespace
{
    struct PrivateFiles
    {
        ~PrivateFiles()    { umask (before); }

        const mode_t before = umask (077);
    };
}

K3RollBackThread::K3RollBackThread (K3XmlCommands& c) : ScriptJob ("Roll Back", c), commands (c)
{
    window.setLeftMessage ("Performing Rollback...", 0);
}

// What it lacks would come from the installed version. A backup of an earlier version doesn't tell its size, or its digest.
static bool isBackUpWhole()
{
    const auto script = xml::parseForeign (UpdateFiles::rollBackScript());
    const auto archive = UpdateFiles::backUpArchive();
    const auto isAsNoted = [&] (const char* mark, const String& now) { return xml::attribute (*script, mark, now) == now; };
    return script != nullptr && isAsNoted (UpdateFiles::backUpSize, String (archive.getSize()))
        && isAsNoted (UpdateFiles::backUpDigest, desktop::digestOf (archive));
}

// As the shipped script has it: the archive's own entries go into the installation's folder.
static bool onlyPutsBack (const ItemData& item)
{
    return item.is (FileOperations::UnZipFile) && item.name == UpdateFiles::backUpFolder().getFileName() && item.srcLocation == "7"
        && item.toFolder.isEmpty() && std::ranges::all_of (item._subItems, [] (auto& copy)
    {
        return copy.is (FileOperations::Copy) && copy.srcLocation == "6" && copy.destLocation == "4" && copy.toFolder.isEmpty()
            && ! copy.name.containsChar ('/') && ! copy.name.containsOnly (".") && copy._subItems.empty();
    });
}

bool K3RollBackThread::work()
{
    if (! isBackUpWhole())
        return XMLLogger::writeFailure ("Something has changed the backup since it was made."), false;

    if (! UpdateFiles::haveRoom ({ desktop::Folders::maker(), desktop::Folders::installation() }))    // it is unpacked in the first
        return XMLLogger::writeFailure (UpdateFiles::noRoom), false;

    const PrivateFiles unpacked;
    const desktop::BegunJob begun (UpdateFiles::begunRollBack, {});
    desktop::NextInstallation restored (desktop::NextInstallation::empty);
    const desktop::WorkFolder place (UpdateFiles::backUpArchive());    // not K3BackUp: there the user may have unpacked it himself
    commands.installation = restored.folder;
    commands.unpacked = place.get();

    if (! place.isThere() || ! runner.LoadXmlFile (UpdateFiles::rollBackScript()))
        return false;

    std::erase_if (runner.items, [] (auto& item)
    {
        return item.is (FileOperations::Delete)
            && (item.name == UpdateFiles::backUpArchive().getFileName() || item.name == UpdateFiles::backUpFolder().getFileName());
    });

    if (! UpdateFiles::isBackUpNoted() && ! std::ranges::all_of (runner.items, onlyPutsBack))
        return XMLLogger::writeFailure ("The backup's script would do more than restore it."), false;

    for (auto& item : runner.items)
        if (item.is (FileOperations::UnZipFile))
            item.destLocation = String (K3XmlCommands::placeOfUnpacked);

    if (! runner.RunXmlFile())
        return false;

    UpdateFiles::exchange (restored);
    return true;
}
