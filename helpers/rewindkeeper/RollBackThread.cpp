#include <rewindkeeper/RollBackThread.h>
#include <markuporders/XMLLogger.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Installation.h>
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

// What it lacks would come from the installed version. A backup of an earlier version doesn't tell its size.
static bool isBackUpWhole()
{
    const auto script = xml::parseForeign (UpdateFiles::rollBackScript());
    const auto size = String (UpdateFiles::backUpArchive().getSize());
    return script != nullptr && xml::attribute (*script, UpdateFiles::backUpSize, size) == size;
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
    commands.installation = restored.folder;

    // With a folder of its name left over, the archive would be unpacked one level too deep.
    if (! UpdateFiles::clearBackUpFolder() || ! runner.LoadXmlFile (UpdateFiles::rollBackScript()))
        return false;

    std::erase_if (runner.items,
                   [] (auto& item) { return item.is (FileOperations::Delete) && item.name == UpdateFiles::backUpArchive().getFileName(); });
    const bool isWhole = runner.RunXmlFile();
    FileManager::Delete (UpdateFiles::backUpFolder());

    if (! isWhole)
        return false;

    UpdateFiles::exchange (restored);
    return true;
}
