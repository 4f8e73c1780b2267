// A product line that was just added. It is Livewalls under another number and name, and can do all that Livewalls can, though nothing
// in the program knows it. The library is older than the line.
#include "Roads.h"
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/install/VolumeInstall.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/media/Movie.h>

using juce::File;
using juce::String;

static constexpr ProductTypes kNewwalls { 99 };

// This runs during static initialisation, before any test starts. The row is a copy, so Livewalls
// keeps its own entry, and everything but type and name is taken over from it.
static const ProductLine::Registration line { []
{
    auto row = ProductLine::of (kLivewalls);
    row.type = kNewwalls;
    row.name = "Newwalls";
    return row;
}() };

// Livewalls' demo volume, as one of the new line. Its maker's movies end in .mp4.
static void makeDisc()
{
    const auto disc = desktop::Folders::volumeRoots()[0].getChildFile ("DEMO_NWL_D01"), previews = disc.getChildFile ("Korvane3");
    EXPECT_TRUE (getDemoDiscs().getChildFile ("DEMO_LWL_D01").copyDirectoryTo (disc));
    const auto document = previews.getChildFile ("DEMO_LWL_D01.xml");
    auto text = document.loadFileAsString();

    // The pairs are applied one after another to the whole text, so that the document speaks of
    // the folder and files as they are named below: DEMO_LWL_D01 becomes DEMO_NWL_D01, and LW0101
    // becomes NW0101.
    for (const auto& [old, own] : { std::pair ("Livewalls", "Newwalls"), { "LWL", "NWL" }, { "LW0", "NW0" },
                                    { "preview_suffix=\".mov\"", "preview_suffix=\".mp4\"" } })
        text = text.replace (old, own);

    // The document is renamed only if its new text could be written.
    EXPECT_TRUE (document.replaceWithText (text) && document.moveFileTo (previews.getChildFile ("DEMO_NWL_D01.xml")));

    // Only names change, the contents stay as they are: LW0101.mov becomes NW0101.mp4. The search
    // does not go into subfolders.
    for (auto* folder : { "Korvane3", "Source" })
        for (const auto& movie : disc.getChildFile (folder).findChildFiles (File::findFiles, false, "*.mov"))
            EXPECT_TRUE (movie.moveFileTo (movie.getSiblingFile (movie.getFileName().replace ("LW", "NW")).withFileExtension ("mp4")));
}

TEST_F (Roads, ANewLineGoesFromItsDiscToTheFinishedMovie)
{
    makeDisc();
    const auto volumes = KvAutomaticInstall::installFromDisc();
    // Looked up by name, as the search for discs may return other volumes as well.
    const auto volume = std::find_if (volumes.begin(), volumes.end(), [] (auto& v) { return v.productName == "Newwalls"; });
    ASSERT_NE (volume, volumes.end());

    {
        // The dialog must show some text before it is closed with result 0.
        test::ModalAnswers answers { { [] (juce::Component& terms)
        {
            EXPECT_TRUE (test::find<juce::TextEditor> (terms)->getText().isNotEmpty());
            terms.exitModalState (0);
        } } };
        ShowLicenceDialog (*volume);
    }

    auto job = PopulateCatalogManagerData (*volume, Utilities::getDefaultKorvane3CatalogPath());
    job.jobKind = kJobInstallWithCatalog;
    InstallReport report;
    ASSERT_EQ (VolumeInstall (job, report, {}).run(), ProcedureStatus::Success);
    send (Event::reloadProductTree);

    // Below Livewalls in the tree, with its volume
    auto* row = choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Newwalls Demo");
    ASSERT_NE (row, nullptr);
    auto* items = KvDataModel::getInstance()->getPlayItemsList();
    // The null check comes first, so a missing list fails the assertion and does not crash in
    // size().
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
    // The card was opened only to see that the new line has one. Cancelling leaves the item as it
    // was added, which the file name and length below rely on.
    send (Event::cancelBatchEdit);

    auto list = test::temporaryFolder().getChildFile ("New.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (list);
    send (Event::saveBatchList);
    // The list is emptied first, so that the one item counted afterwards can only have come from
    // the file.
    panel.removeAllBatchItems();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
    ASSERT_EQ (panel.getBatchListCount(), 1);

    const auto folder = test::temporaryFolder();
    panel.setOutputLocationToAllItems (folder.getFullPathName());

    {
        test::ModalAnswers answers { { test::rendering, test::renderComplete } };
        send (Event::renderAll);
    }

    // The source movie ends in .mp4, but the rendered one is expected as .mov. The search includes
    // subfolders and must still find a single movie.
    const auto movies = folder.findChildFiles (File::findFiles, true, "*.mov");
    ASSERT_EQ (movies.size(), 1);
    EXPECT_EQ (movies[0].getFileName(), "NW0101.mov");
    EXPECT_EQ (media::MovieReader (movies[0]).info().frames, 60);

    // It comes back after the catalog was lost.
    panel.removeAllBatchItems();
    // The catalog is overwritten with plain text and not deleted, so the program starts with a
    // file that is there but is no catalog. The new line then has to be found again without being
    // installed by the test.
    restart ([]
    {
        Databasefunc::getCatalogFile().replaceWithText ("no catalog");
        removePackages();
    }, { test::ModalAnswers::click ("OK"), watch });
    EXPECT_NE (choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Newwalls Demo"), nullptr);
}
