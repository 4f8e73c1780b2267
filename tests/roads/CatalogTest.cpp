// The library outlives what happens to the catalog's file and to a first start, and takes in downloaded songs.
#include "Roads.h"
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/restore/RestoreInstalledProducts.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preview/BrowserPlayer.h>
#include <korvane3/preview/PreviewSource.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/PresetsDB.h>
#include <platform/desktop/Archive.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <storevigil/CatalogIntegrity.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    // Puts the user's catalog through damage, replacement, loss, moves, uninstalling and a failed
    // first start, and checks that volumes, items and presets come through. The helpers turn the
    // state into text that can be compared: owned() gives the records, itemsOfVolumes() the listed
    // items with their previews, and plays() tries a real movie. A test takes such a text first,
    // does its harm, often within restart(), and compares again. The tests work on the catalog at
    // its default place, so one that alters it has to put back what the others start from.
    struct Library : Roads
    {
        // One line for each volume, in the order of the database, so a changed order counts as a
        // difference too. A volume X with option 2 in the folder /a gives "X 2/a".
        static String owned()
        {
            String all;

            for (const auto& volume : MyProductsDB::getMyProducts())
                all << volume.volumeName << " " << (int) volume.option << volume.catalogFolder << "\n";

            return all;
        }

        // The volume has to be recorded, since the result of the lookup is dereferenced at once.
        // Only its first item is tried, and a volume that lists nothing counts as one that doesn't
        // play.
        static bool plays (const String& name)
        {
            const auto volume = *MyProductsDB::getMyProduct (name);
            const auto line = CreateProductDetailData (name, volume.version).productName;
            const auto items = KorvaneDB::getContents (ProductNames::getProductTypeOnProductName (line), name, volume.version);
            KvVideoPlayerProxy player;
            player.setSize (600, 400);
            const bool isPlaying = ! items->isEmpty() && player.playItem (items->getFirst());
            player.unloadMovie();
            return isPlaying;
        }

        // What the browser lists of each of the user's volumes, with the files that play.
        static std::map<String, String> itemsOfVolumes()
        {
            std::map<String, String> volumes;

            for (const auto& volume : MyProductsDB::getMyProducts())
            {
                const auto line = ProductNames::getProductTypeOnProductName (volume.productName);
                const auto items = KorvaneDB::getContents (line, volume.volumeName, volume.version);

                // A volume without items gets no entry, as the map is only written to in here. The
                // size of the result therefore tells how many volumes list something.
                for (auto* item : *items)
                {
                    // Only the name of the file goes into the text, not its folder, so the text
                    // stays the same when a volume moves. Whether the file is there is noted
                    // beside it.
                    const auto preview = findPreview (*item).movie;
                    volumes[volume.volumeName] << item->productData->getItemID() << " " << item->productData->getItemName() << " "
                                               << preview.getFileName() << (preview.existsAsFile() ? "\n" : " is missing\n");
                }
            }

            return volumes;
        }

        bool isSound() const    { return diagnostics::CatalogIntegrity (catalog).scan().state == diagnostics::Findings::sound; }

        const File catalogFolder { Utilities::getDefaultKorvane3CatalogPath() }, catalog = Databasefunc::getCatalogFile();
    };
}

TEST_F (Library, IsBackAfterItsCatalogWasDamaged)
{
    const auto before = owned();
    // Quotes of both kinds, a tab, line breaks and an entity: what is brought back has to match to
    // the character, so escaping that isn't undone would show.
    const String value = "<a b=\"\t1\" c='it'>\n  &amp;\n</a>";
    EXPECT_TRUE (isSound());

    const char* const kinds[] { "Video Settings", "Graphic Settings", "Video Canvas", "Video Output", "Audio", "Audio Settings",
                                "TzFonts  Canvas", "Transformation", "Color Picker", "Texture Fill" };

    // Leaves out the presets whose source is 0, so that the positions used below count only the
    // others. It asks the database anew at each call.
    const auto ofUser = [] (const char* kind)
    {
        auto presets = PresetsDB::getPresetRecord (kind);
        std::erase_if (presets, [] (auto& preset) { return preset.presetSource == 0; });
        return presets;
    };

    for (auto* kind : kinds)
    {
        for (auto* name : { "First name", "Thrown away" })
            PresetsDB::addPresetRecord ({ kind, value, name, 1, "sub" });

        // The steps rely on the order of the records. "First name, Thrown away" becomes "Mine,
        // Thrown away"; the freed name is then used again, which gives "Mine, Thrown away, First
        // name"; and position 1 is deleted, which leaves "Mine, First name". So a renamed, a
        // reused and a deleted preset all have to be remembered as they were last, not as they
        // were first saved.
        PresetsDB::updatePresetRecord (ofUser (kind)[0], "Mine");
        PresetsDB::addPresetRecord ({ kind, "another", "First name" });
        PresetsDB::deletePresetRecord (ofUser (kind)[1]);
    }

    NewKorvaneDB::UpdatePresetInfo ({ { "UID", "own-font" }, { "name", "Moss.tzfont" }, { "Desc", value }, { "type1", "Local" } }, false);

    // Two dialogs are answered in this order: the notice of the damage, which is pictured and
    // confirmed, and then the one that is left to watch.
    restart ([&] { catalog.replaceWithText ("no catalog"); }, { [] (juce::Component& notice)
    {
        test::picture (notice, "catalog-damaged");
        ModalAnswers::click ("OK") (notice);
    }, watch });

    EXPECT_EQ (owned(), before);
    EXPECT_NE (findRow (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Swoopets Demo"), nullptr);

    for (auto* volume : { "Swoopets Demo", "Strumvault Demo", "Layerhum Demo", "Chapelvine Demo" })
        EXPECT_TRUE (plays (volume)) << volume;

    EXPECT_TRUE (isSound());
    test::pumpPosted();

    for (auto* kind : kinds)
    {
        const auto presets = ofUser (kind);
        // The size is asserted, since the next lines read positions 0 and 1. A third record would
        // mean that the deleted preset had come back.
        ASSERT_EQ (presets.size(), 2u) << kind;
        EXPECT_EQ (presets[0].presetName + presets[0].presetValue + presets[0].presetSubType, "Mine" + value + "sub") << kind;
        EXPECT_EQ (presets[1].presetName + presets[1].presetValue, "First nameanother") << kind;
        // Takes the presets out again, so that they don't turn up in tests that run later.
        std::for_each (presets.begin(), presets.end(), PresetsDB::deletePresetRecord);
    }

    const auto font = NewKorvaneDB::GetPresetInfo ({ "own-font" })["own-font"];
    EXPECT_EQ (font["name"] + font["Desc"] + font["type1"], "Moss.tzfont" + value + "Local");
    NewKorvaneDB::RemovePresetInfo ({ "own-font" });
}

// What was saved since the backup stays, whether that comes before a start or while the program is open.
TEST_F (Library, KeepsPresetsThatABackupOfItsCatalogLacks)
{
    const auto backup = test::temporaryFolder().getChildFile ("Backup.db");
    const auto names = []
    {
        juce::StringArray all;

        for (const auto& preset : PresetsDB::getPresetRecord ("Transformation"))
            all.add (preset.presetName);

        // Sorted, because a preset that was brought back may stand elsewhere in the database than
        // before.
        all.sort (false);
        return all.joinIntoString (", ");
    };
    const auto save = [] (const char* name) { EXPECT_TRUE (PresetsDB::addPresetRecord ({ "Transformation", "<a/>", name })); };

    save ("Before");
    ASSERT_TRUE (Databasefunc::CopyDatabase (catalog, backup));
    save ("Since");
    // The backup was made between the two presets, so it holds "Before" but not "Since". Putting
    // it in place of the catalog takes "Since" out of the file, and the start has to bring it
    // back.
    restart ([&] { EXPECT_TRUE (backup.copyFileTo (catalog)); });
    EXPECT_EQ (names(), "Before, Since");

    // Now the program stays open. The copy is finished beside the catalog before it is moved
    // there, so a half-written file never stands in the catalog's place. It lacks "Since" once
    // more, and "Later" is saved only after the exchange.
    const auto copy = catalog.getSiblingFile ("Copy.db");
    ASSERT_TRUE (backup.copyFileTo (copy) && copy.moveFileTo (catalog));
    save ("Later");
    EXPECT_EQ (names(), "Before, Later, Since");

    for (const auto& preset : PresetsDB::getPresetRecord ("Transformation"))
        EXPECT_TRUE (PresetsDB::deletePresetRecord (preset));

    // What brings lost presets back must not do so with those the user deleted, hence one more
    // start after the deletion.
    restart ([] {});
    EXPECT_EQ (names(), "");
}

// An item in the batch list holds the path of its preview in its own project. The test moves the
// volume's folder and looks whether that path follows.
TEST_F (Library, TakesTheBatchListAlongWhenAVolumeMoves)
{
    auto& panel = *KvBatchComponent::getPanel();
    panel.AddItemsToBatchList ({ KorvaneDB::getContents (kSwoopets, "Swoopets Demo", "2")->getFirst() });
    // A reference into the item in the list, so it holds only until the list is emptied at the
    // end. The cast throws if the item has settings of another kind.
    const auto& settings = dynamic_cast<const KvVideoItemSettings&> (*panel.getBatchListItems().front()->itemSettings);
    const auto preview = [&] { return Project::GetInstance().GetSourceWithId (settings.composition->GetLayerAt (0)->GetSourceId())->file; };

    auto volume = *MyProductsDB::getMyProduct ("Swoopets Demo");
    const File before (volume.catalogFolder), after = test::temporaryFolder().getChildFile (before.getFileName());
    ASSERT_TRUE (preview().isAChildOf (before));

    // There and back again: the second round returns the folder and its record to where they were,
    // so nothing has to be restored afterwards.
    for (const auto& [from, to] : { std::pair (before, after), std::pair (after, before) })
    {
        desktop::move (from, to);
        // The files are moved first and the record follows, so by the time of the refresh the
        // recorded folder exists.
        volume.catalogFolder = to.getFullPathName();
        MyProductsDB::updateMyProduct (volume);
        refreshAfterCatalogChange();
        EXPECT_TRUE (preview().isAChildOf (to) && preview().existsAsFile());
    }

    panel.removeAllBatchItems();
}

// Takes the volumes through five stages, each starting from what the last one left: moved, lost
// with the database, given up and found again, uninstalled, and installed anew. The items listed
// at the start are the measure throughout.
TEST_F (Library, KeepsTheItemsOfEachLineWhateverHappensToTheirVolumes)
{
    const auto before = itemsOfVolumes();
    const auto volumes = MyProductsDB::getMyProducts();
    const auto elsewhere = test::temporaryFolder();
    EXPECT_EQ (before.size(), volumes.size());

    // Moved
    std::vector<CatalogManagerData> jobs;

    for (const auto& volume : volumes)
        if (File (volume.catalogFolder).isAChildOf (catalogFolder))    // a few have a place of their own
            jobs.push_back ({ .productRecord = volume, .installPath = elsewhere.getFullPathName(), .jobKind = kJobMove });

    CatalogThread mover;
    // The queue points into the list of jobs, so that list must be complete before this and must
    // not grow while the queue is in use.
    CatalogThread::Jobs queue;

    for (auto& job : jobs)
        queue.push_back (&job);

    mover.populateDataList (queue);
    // Called directly and not started as a thread, so the moves are over when it returns and the
    // jobs can be noted.
    mover.run();
    noteCompletedJobs (jobs);
    EXPECT_EQ (mover.getNotice(), "");
    EXPECT_EQ (itemsOfVolumes(), before);

    // Lost with the database
    restart ([&] { catalog.deleteFile(); }, { watch });
    EXPECT_EQ (itemsOfVolumes(), before);

    // Given up, and found again
    for (const auto& volume : volumes)
        giveUpProduct (volume.volumeName, volume.version, false);

    EXPECT_TRUE (itemsOfVolumes().empty());

    {
        // Only the volumes that were moved lie in this folder. Those with a place of their own
        // stay away, which is why as many are expected back as there were jobs.
        ModalAnswers answers ({ watch });
        repairCatalog (elsewhere, {});
    }

    auto left = itemsOfVolumes();

    for (const auto& [name, items] : left)
        EXPECT_EQ (items, before.at (name)) << name;

    EXPECT_EQ (left.size(), jobs.size());

    // Uninstalled, one after the other
    const auto uninstall = [&] (const MyProductData& volume)
    {
        // Worked out before the uninstalling, which may remove the very folders that are asked for
        // here. The dialog is expected only where the folder bears the id of the disc or the line
        // has extras on disk; otherwise the list of answers is empty.
        const auto extrasOf = ProductLine::named (volume.productName).install.extrasOf;
        const bool hasFiles = File (volume.catalogFolder).getFileName() == volume.previewDiscId
                           || (extrasOf != nullptr && extrasOf (volume.volumeName).isDirectory());
        ModalAnswers answers (std::vector<ModalAnswers::Answer> (hasFiles ? 1 : 0, watch));
        giveUpProduct (volume.volumeName, volume.version, true);
        // The volume is struck from what is expected, so the comparison also shows whether
        // uninstalling one has touched the items of another.
        left.erase (volume.volumeName);
        EXPECT_EQ (itemsOfVolumes(), left) << volume.volumeName;
    };

    for (const auto& job : jobs)
        uninstall (job.productRecord);

    EXPECT_EQ (elsewhere.getNumberOfChildFiles (File::findFilesAndDirectories), 0);

    // Those with a place of their own come back from their disc.
    EXPECT_TRUE (installDemoVolumes());
    left = itemsOfVolumes();
    EXPECT_EQ (left, before);

    // The volumes that had a job have been uninstalled above; this is the turn of the others,
    // which are back from their disc.
    for (const auto& volume : volumes)
        if (std::none_of (jobs.begin(), jobs.end(), [&] (auto& job) { return job.productRecord.volumeName == volume.volumeName; }))
            uninstall (volume);

    restart ([&]    // as other tests expect it
    {
        catalog.deleteFile();
        catalogFolder.deleteRecursively();
    });
}

TEST_F (Library, IsCompletedAfterAFirstStartThatFailed)
{
    // A plain file where the folder of a volume would go, so that this one volume can't be
    // installed. It is created after the catalog's folder was deleted, and create() makes the
    // missing parent folder again.
    const auto obstacle = catalogFolder.getChildFile ("DEMO_NWX_D01");

    restart ([&]
    {
        catalog.deleteFile();
        catalogFolder.deleteRecursively();
        obstacle.create();
    }, { ModalAnswers::click ("OK") });

    EXPECT_FALSE (owned().contains ("Noisewell Demo"));
    // Given up by the user between the two starts. The second start has to add the volume that
    // failed, but not bring this one back, so it can't simply install whatever is missing.
    giveUpProduct ("Chapelvine Demo", "1", false);

    restart ([&] { obstacle.deleteFile(); });
    EXPECT_TRUE (plays ("Noisewell Demo") && plays ("Swoopets Demo"));
    EXPECT_FALSE (owned().contains ("Chapelvine Demo"));
    // Brings back the volume that was given up, for the tests that follow.
    EXPECT_TRUE (installDemoVolumes());
}

TEST_F (Library, TakesInDownloadedSongs)
{
    // A download is made out of a demo disc and split over two archives: the previews and the
    // description go into the first, the source file into the second.
    const auto made = test::temporaryFolder(), demo = getDemoDiscs().getChildFile ("DEMO_LHM_D01"),
        package = made.getChildFile ("Songs.tzmusic");
    desktop::copy (demo.getChildFile ("Korvane3/Layered Previews"), made.getChildFile ("TC_D01/Korvane3/Layered Previews"));
    desktop::copyFile (demo.getChildFile ("LH4101_Main.lhm"), made.getChildFile ("Part2/Korvane3/Source/LH4101_Main.lhm"), {});
    // The order of the replacements counts. "Layerhum Demo" has to go before "Layerhum", or the
    // volume would be called "Tunecrate Demo" and "Downloaded Songs" would never be found.
    made.getChildFile ("TC_D01/Korvane3/TC_D01.xml").replaceWithText (demo.getChildFile ("Korvane3/DEMO_LHM_D01.xml").loadFileAsString()
        .replace ("DEMO_LHM_D01", "TC_D01").replace ("Layerhum Demo", "Downloaded Songs").replace ("Layerhum", "Tunecrate")
        .replace ("<product ", "<product IsDownloadableProduct=\"1\" "));

    QFFFileWriter writer;
    ASSERT_TRUE (writer.LoadUserData ({}, package.getFullPathName(), gPresetProductID, TzDownloadType::tzexclusive, qffpassword));

    for (const String part : { "TC_D01", "Part2" })
    {
        desktop::Archive::pack (made.getChildFile (part), made.getChildFile (part + ".zip"));
        writer.AddData (made.getChildFile (part + ".zip").createInputStream(), part + ".zip", QFFContentType::source);
    }

    ASSERT_TRUE (writer.WriteFile());

    {
        // Five answers for five dialogs in turn, the terms being the second and the wizard the
        // third. The block ends their validity before the results are checked.
        ModalAnswers answers ({ watch, [] (juce::Component& terms)
        {
            test::find<juce::ToggleButton> (terms)->triggerClick();
            ModalAnswers::click ("Continue") (terms);
        }, [] (juce::Component& wizard)
        {
            test::picture (wizard, "install-download");
            ModalAnswers::click ("Install") (wizard);
        }, watch, watch });
        OpenedDocument::open (package.getFullPathName());
    }

    ASSERT_TRUE (owned().contains ("Downloaded Songs"));
    EXPECT_TRUE (plays ("Downloaded Songs"));
    // This file came in the second archive, under Part2, and has to end up in the folder of the
    // volume from the first.
    EXPECT_TRUE (catalogFolder.getChildFile ("TC_D01/Source/LH4101_Main.lhm").existsAsFile());
    EXPECT_FALSE (made.getChildFile ("Korvane-Songs").exists());

    restart ([&]    // as other tests expect it
    {
        catalog.deleteFile();
        catalogFolder.deleteRecursively();
        removePackages();
    });
}
