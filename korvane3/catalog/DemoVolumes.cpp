#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/ProgramFolders.h>
#include <platform/Sync.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;

File getDemoDiscs()    { return desktop::Folders::resources (desktop::Program::korvane).getSiblingFile ("Volumes"); }

// Names the discs that a first start has yet to install. It is there from before the first one until after the last.
static File listOfWaitingDiscs()    { return Utilities::getCatalogLocation().getChildFile ("FirstStart.txt"); }

static void noteWaiting (const juce::StringArray& discs)
{
    try
    {
        if (discs.isEmpty())
            listOfWaitingDiscs().deleteFile();
        else
            desktop::replaceFile (listOfWaitingDiscs(), discs.joinIntoString ("\n").toStdString());
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
    }
}

// A drive may take seconds for the files of all volumes. Until it has them, the discs count as waiting.
namespace
{
    struct DriveWait : juce::Thread
    {
        DriveWait (std::set<File> newFiles, juce::StringArray waitingDiscs) : Thread ("Drive"), files (std::move (newFiles)),
            discs (std::move (waitingDiscs))
        {
            startThread();
        }

        ~DriveWait() override    { stopThread (-1); }

        void run() override
        {
            desktop::SyncedTogether::waitFor (files);
            noteWaiting (discs);
        }

        const std::set<File> files;
        const juce::StringArray discs;
    };

    std::unique_ptr<DriveWait> driveWait;
    const ProgramStep ending { ProgramStep::stopWork, [] { driveWait.reset(); } };
}

static juce::String notice;    // of the last install, for the user

static bool install (juce::Array<File> discs)
{
    std::vector<CatalogManagerData> jobs;
    std::vector<ProductDetail> collections;
    std::set<juce::String> lines;
    discs.sort();

    const auto add = [&] (ProductDetail& volume, const juce::String& disc, const ProductDetail* collection = nullptr)
    {
        volume.isDownloadableProduct = true;    // the folder is known, so no disc is looked for
        volume.discRootPath = disc;
        jobs.push_back (PopulateCatalogManagerData (volume, Utilities::getDefaultKorvane3CatalogPath(), collection));
    };

    for (const auto& disc : discs)
        if (auto volume = describeVolume (findCatalogDocument (disc, disc.getFileName())))
        {
            volume->discRootPath = disc.getFullPathName();

            if (volume->hasMasterDisc)
            {
                volume->previewDiscId = disc.getFileName();
                collections.push_back (std::move (*volume));
                continue;
            }

            lines.insert (volume->productName);
            add (*volume, volume->discRootPath);
        }

    // Of a collection the user chooses, unless its line has nothing else to show.
    for (auto& collection : collections)
        if (! lines.contains (collection.productName))
            for (auto& volume : collection.children)
                add (volume, collection.discRootPath, &collection);

    KvDataModel::getInstance()->SetPreviewsTypeToInstall (1);    // songs with all their tracks
    CatalogThread installer;
    CatalogThread::Jobs queue;

    for (auto& job : jobs)
        queue.push_back (&job);

    const auto waiting = [&]
    {
        juce::StringArray names;

        for (const auto& job : jobs)
            if (! job.completed)
                names.add (File (job.packageFile).getFileName());

        return names;
    };

    noteWaiting (waiting());
    installer.populateDataList (queue);

    {
        desktop::SyncedTogether together;
        installer.run();    // on this thread
        driveWait = std::make_unique<DriveWait> (together.release(), waiting());
    }

    SavedOwnership::save();
    notice = installer.getNotice();

    if (notice.isNotEmpty())
        juce::Logger::writeToLog (notice);

    return waiting().isEmpty();
}

bool installDemoVolumes()
{
    const bool isComplete = install (getDemoDiscs().findChildFiles (File::findDirectories, false));
    driveWait.reset();
    return isComplete;
}

static bool isFirstStart = false;

// A catalog that was made anew later gets its volumes back from their saved documents.
static const ProgramStep showingSomething { ProgramStep::beforeWindow, []
{
    const auto savedDocuments = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("UpdatesXML");
    const auto waiting = juce::StringArray::fromLines (listOfWaitingDiscs().loadFileAsString());
    auto discs = getDemoDiscs().findChildFiles (File::findDirectories, false);

    if (desktop::isThere (savedDocuments) || KorvaneDB::exists (SqlStatement ("SELECT 1 FROM All_Products_Table LIMIT 1")))
        discs.removeIf ([&] (const File& disc) { return ! waiting.contains (disc.getFileName()); });

    isFirstStart = ! discs.isEmpty();

    if (! isFirstStart)
        return;

    // Items are rendered from the discs, and a trial with a root of its own looks only there.
    if (const auto roots = desktop::Folders::volumeRoots(); ! roots.contains (getDemoDiscs()) && ! roots.getFirst().exists())
        getDemoDiscs().createSymbolicLink (roots.getFirst(), false);

    if (! install (discs))
        notice = "Not all of the volumes that come with Korvane 3 could be installed. The next start installs the rest.\n\n" + notice;

    if (notice.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, notice);
} };

// Pictures greet the user, not an empty window.
static const ProgramStep openingTheFirstVolume { ProgramStep::windowShown, []
{
    const auto line = ProductNames::getProductNameOnProductType (LineRoles::greeting);
    const auto volumes = isFirstStart ? KorvaneDB::getInstalledVolumes (line) : std::vector<VolumeInfo>();

    if (volumes.empty())
        return;

    ProductDetail greeting;
    greeting.productName = line;
    greeting.volumeName = volumes.front().volumeName;
    RefreshKorvaneOnInstallation (greeting);
} };
