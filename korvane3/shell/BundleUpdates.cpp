#include <korvane3/shell/BundleUpdates.h>
#include <kit/system/UpdateFiles.h>
#include <platform/MadeFiles.h>
#include <platform/TransferLimit.h>
#include <markuporders/VersionOrder.h>
#include <markupscan/XmlNames.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/SignedList.h>
#include <toolkit/ForeignName.h>

using desktop::SignedList;
using juce::File;
using juce::String;

static constexpr int updatedFromWeb = 2;

static File getWorkingFolder()                    { return desktop::Folders::maker().getChildFile ("UPDATES"); }
static String archiveName (const String& item)    { return item.replace (".app", ".zip", true); }

// Of an update that arrived and didn't get into use: this system may lack what the new programs need, or the archive be another than the
// list says. Or the line is too slow for it. To fetch it again at each start wouldn't help, and keeps the updates manager from being asked.
static File getNoteOfFailure()    { return desktop::Folders::maker().getChildFile ("FailedUpdate"); }

static bool hasFailedLately()
{
    return std::abs ((juce::Time::getCurrentTime() - getNoteOfFailure().getLastModificationTime()).inWeeks()) < 1;
}

KvKorvaneWebUpdates::KvKorvaneWebUpdates (const String& updatesAddress, std::atomic<int>& state)
    : Thread ("Web updates"), address (updatesAddress.trimCharactersAtEnd ("/") + "/"), webUpdateState (state)
{
    webUpdateState = -1;
    startThread (Priority::low);
}

void KvKorvaneWebUpdates::stop()
{
    signalThreadShouldExit();
    files.CancelDownload();
    stopThread (-1);
}

// For what arrives, and for the copy, which stays while the user works. He needs as much for himself, and doesn't know of them.
static bool hasPlentyOfRoom()
{
    const auto home = desktop::Folders::maker(), installation = desktop::Folders::installation();
    return UpdateFiles::haveRoom ({ home, home, installation, installation });
}

void KvKorvaneWebUpdates::run()
{
    auto updates = desktop::Installation::canBeReplaced() && ! hasFailedLately() ? CheckForUpdate() : std::vector<itemData>();

    if (! updates.empty() && ! hasPlentyOfRoom())    // the updates manager tells him of the new version
        updates.clear();

    if (! updates.empty())
    {
        constexpr juce::uint32 longMs = 60000;
        const auto begun = juce::Time::getMillisecondCounter();
        webUpdateState = 0;
        std::erase_if (updates, [this] (auto& item) { return ! DownloadUpdate (item); });
        const bool isLineSlow = updates.empty() && juce::Time::getMillisecondCounter() - begun > longMs;
        InstallUpdates (updates);

        // The note goes once the copy is in its place. A session can end with the display, and its programs may not start.
        const bool wasTried = ! installed.empty();

        if (isLineSlow || wasTried || (! threadShouldExit() && getWorkingFolder().getNumberOfChildFiles (File::findFiles, "*.zip") > 0))
            getNoteOfFailure().replaceWithText ({});
    }

    desktop::removePrivateFolder (getWorkingFolder());
    webUpdateState = 1;
}

// Until it is here the user can't ask for updates himself, and what has come is lost when the program ends. So what takes longer is left to the
// updates manager, which tells him of it.
bool KvKorvaneWebUpdates::fetch (const String& name, const File& file, TransferLimit limit)
{
    constexpr int longest = 600, patience = 20;    // seconds
    std::atomic<double> progress = 0;
    limit.seconds = juce::jmin (limit.seconds, longest);
    return files.DownloadURL (address + name.replace (" ", "%20"), file, progress, limit, -1, patience) && desktop::isAuthentic (file);
}

static constexpr const char* mainProgram = "2";

static bool isWanted (const KorvaneUpdatesDB::itemData& installed, const VersionOrder& offered)
{
    return offered > VersionOrder (installed.version)
        && (installed.number != mainProgram || offered > VersionOrder (UpdateFiles::versionLeft().loadFileAsString()));
}

std::vector<KorvaneUpdatesDB::itemData> KvKorvaneWebUpdates::CheckForUpdate()
{
    const auto copy = getWorkingFolder().getChildFile ("Korvane3.xml");
    const auto list = fetch (copy.getFileName(), copy, TransferLimit::list()) ? SignedList::read (copy, SignedList::bundles) : nullptr;
    std::vector<itemData> updates;

    if (list == nullptr)
        return updates;

    for (auto& bundle : KorvaneUpdatesDB::GetItemDetailsFromDb())
    {
        auto* offer = list->getFirstChildElement();

        while (offer != nullptr && ! xml::attribute (*offer, "number").equalsIgnoreCase (bundle.number))
            offer = offer->getNextElement();

        // A catalog can be damaged, or be another's.
        if (offer != nullptr && ForeignName (bundle.name).isUsable() && xml::intAttribute (*offer, "type") == updatedFromWeb
             && isWanted (bundle, VersionOrder (xml::attribute (*offer, "version"))))
            updates.push_back ({ bundle.number, bundle.name, xml::attribute (*offer, "version"),
                                 xml::attribute (*offer, "size").getLargeIntValue(), updatedFromWeb });
    }

    return updates;
}

bool KvKorvaneWebUpdates::DownloadUpdate (const itemData& item)
{
    const auto archive = getWorkingFolder().getChildFile (archiveName (item.name));
    return fetch (archiveName (item.name), archive, TransferLimit::fileOf (item.size)) && archive.getSize() == item.size;
}

// An archive is looked at by itself first, so that a bad one leaves nothing in the copy.
void KvKorvaneWebUpdates::InstallUpdates (const std::vector<itemData>& updates)
{
    const auto unpacked = getWorkingFolder().getChildFile ("unpacked");
    const auto goesOn = [this] { return ! threadShouldExit(); };

    try
    {
        for (auto& item : updates)
        {
            const auto archive = getWorkingFolder().getChildFile (archiveName (item.name));

            if (! desktop::removePrivateFolder (unpacked)
                || ! FileManager::UnzipFile (archive, unpacked, [&] (double) { return goesOn(); })
                || VersionOrder (unpacked.getChildFile (item.name + "/Contents/Resources/version.txt").loadFileAsString())
                       != VersionOrder (item.version))
                continue;

            for (auto& program : unpacked.getChildFile (item.name + "/Contents/MacOS").findChildFiles (File::findFiles, false))
                program.setExecutePermission (true);

            const auto copy = (next ? *next : next.emplace (desktop::NextInstallation::asCopy, goesOn)).folder;

            // A colleague who shares the installation may have brought it further meanwhile.
            if (item.number == mainProgram && VersionOrder (desktop::Installation::versionIn (copy)) >= VersionOrder (item.version))
                continue;

            desktop::copy (unpacked, copy);
            installed.push_back (item);
        }

        isReady = ! installed.empty() && desktop::Installation::canStartIn (next->folder);
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        next.reset();
    }
}

bool KvKorvaneWebUpdates::UpdateDBVersionAndExchange()
{
    using desktop::Program;

    // What runs would go on with the files of another version. And the user may be choosing this one just now, with a backup.
    if (! isReady.exchange (false) || desktop::Programs::isRunning (Program::rollBack) || desktop::Programs::isRunning (Program::updates))
        return false;

    try
    {
        next->exchange();
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return false;
    }

    getNoteOfFailure().deleteFile();

    for (auto& item : installed)
        KorvaneUpdatesDB::UpdateDB (item.number, item.version);

    return true;
}
