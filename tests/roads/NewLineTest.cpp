// A product line that was just added. It is Livewalls under another number and name, and can do all that Livewalls can, though nothing
// in the program knows it.
#include "Roads.h"
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/install/VolumeInstall.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <kit/ProgramFolders.h>
#include <platform/media/Movie.h>

using juce::File;
using juce::String;

static constexpr ProductTypes kNewwalls { 99 };

static const ProductLine::Registration line { []
{
    auto row = ProductLine::of (kLivewalls);
    row.type = kNewwalls;
    row.name = "Newwalls";
    return row;
}() };

// Livewalls' demo volume, as one of the new line.
static File makeDisc()
{
    const auto disc = desktop::Folders::volumeRoots()[0].getChildFile ("DEMO_NWL_D01"), previews = disc.getChildFile ("Korvane3");
    EXPECT_TRUE (getDemoDiscs().getChildFile ("DEMO_LWL_D01").copyDirectoryTo (disc));
    const auto document = previews.getChildFile ("DEMO_LWL_D01.xml");
    EXPECT_TRUE (document.replaceWithText (document.loadFileAsString().replace ("Livewalls",
                                                                                "Newwalls").replace ("LWL", "NWL").replace ("LW0", "NW0")));
    EXPECT_TRUE (document.moveFileTo (previews.getChildFile ("DEMO_NWL_D01.xml")));

    for (auto* folder : { "Korvane3", "Source" })
        for (const auto& movie : disc.getChildFile (folder).findChildFiles (File::findFiles, false, "*.mov"))
            EXPECT_TRUE (movie.moveFileTo (movie.getSiblingFile (movie.getFileName().replace ("LW", "NW"))));

    return disc;
}

TEST_F (Roads, ANewLineGoesFromItsDiscToTheFinishedMovie)
{
    const auto disc = makeDisc();
    auto job = PopulateCatalogManagerData (*describeVolume (disc.getChildFile ("Korvane3/DEMO_NWL_D01.xml")),
                                           Utilities::getDefaultKorvane3CatalogPath());
    job.jobKind = kJobInstallWithCatalog;
    InstallReport report;
    ASSERT_EQ (VolumeInstall (job, report, {}).run(), ProcedureStatus::Success);
    KorvaneDB::setProductStateOnProductCategory ("Newwalls", kSomethingInstalled);
    send (Event::reloadProductTree);

    // Below Livewalls in the tree, with its volume
    auto* row = choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Newwalls Demo");
    ASSERT_NE (row, nullptr);
    auto* items = KvDataModel::getInstance()->getPlayItemsList();
    ASSERT_TRUE (items != nullptr && items->size() == 2);
    auto& item = *items->getFirst();
    EXPECT_EQ (item.productData->productType, kNewwalls);
    EXPECT_EQ (item.productData->getItemName(), "Blue Hour");
    EXPECT_TRUE (File (item.productData->catalogFolder).existsAsFile());

    // Edited, rendered, and the same after a list was saved and loaded
    auto& panel = *KvBatchComponent::getPanel();
    panel.AddItemsToBatchList ({ &item });
    send (Event::editBatchItem);
    EXPECT_NE (panel.editedItem, nullptr);
    send (Event::cancelBatchEdit);

    auto list = test::temporaryFolder().getChildFile ("New.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (list);
    send (Event::saveBatchList);
    panel.removeAllBatchItems();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
    ASSERT_EQ (panel.getBatchListCount(), 1);

    const auto folder = test::temporaryFolder();
    panel.setOutputLocationToAllItems (folder.getFullPathName());
    test::ModalAnswers answers { { test::rendering, test::renderComplete } };
    send (Event::renderAll);
    const auto movies = folder.findChildFiles (File::findFiles, true, "*.mov");
    ASSERT_EQ (movies.size(), 1);
    EXPECT_EQ (movies[0].getFileName(), "NW0101.mov");
    EXPECT_EQ (media::MovieReader (movies[0]).info().frames, 60);
}
