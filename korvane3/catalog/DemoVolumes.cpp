#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/CatalogThread.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Folders.h>

using juce::File;

File getDemoDiscs()    { return desktop::Folders::resources (desktop::Program::korvane).getSiblingFile ("Volumes"); }

bool installDemoVolumes()
{
    std::vector<CatalogManagerData> jobs;
    auto discs = getDemoDiscs().findChildFiles (File::findDirectories, false);
    discs.sort();

    for (const auto& disc : discs)
        if (auto volume = describeVolume (findCatalogDocument (disc, disc.getFileName())); volume && ! volume->hasMasterDisc)    // of a collection he chooses
        {
            volume->isDownloadableProduct = true;    // the folder is known, so no disc is looked for
            volume->discRootPath = disc.getFullPathName();
            jobs.push_back (PopulateCatalogManagerData (*volume, Utilities::getDefaultKorvane3CatalogPath()));
        }

    KvDataModel::getInstance()->SetPreviewsTypeToInstall (1);    // songs with all their tracks
    CatalogThread installer;
    CatalogThread::Jobs queue;

    for (auto& job : jobs)
        queue.push_back (&job);

    installer.populateDataList (queue);
    installer.run();    // on this thread

    if (installer.getNotice().isNotEmpty())
        juce::Logger::writeToLog (installer.getNotice());

    return std::all_of (jobs.begin(), jobs.end(), [] (auto& job) { return job.completed; });
}

// The first start. A catalog that was made anew later gets its volumes back from their saved documents.
static bool isFirstStart = false;

static const ProgramStep showingSomething { ProgramStep::beforeWindow, []
{
    const auto savedDocuments = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("UpdatesXML");

    if (! savedDocuments.exists() && ! KorvaneDB::exists (SqlStatement ("SELECT 1 FROM All_Products_Table LIMIT 1")))
        isFirstStart = installDemoVolumes();
} };

// Pictures greet the user, not an empty window.
static const ProgramStep openingTheFirstVolume { ProgramStep::windowShown, []
{
    const auto line = ProductNames::getProductNameOnProductType (kSwoopets);
    const auto volumes = isFirstStart ? KorvaneDB::getInstalledVolumes (line) : std::vector<VolumeInfo>();

    if (volumes.empty())
        return;

    ProductDetail greeting;
    greeting.productName = line;
    greeting.volumeName = volumes.front().volumeName;
    RefreshKorvaneOnInstallation (greeting);
} };
