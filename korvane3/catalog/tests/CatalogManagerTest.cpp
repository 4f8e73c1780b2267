#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/manager/ThumbnailCheck.h>
#include <korvane3/catalog/manager/VolumeCheckList.h>
#include <korvane3/catalog/manager/VolumePlacesTable.h>
#include <korvane3/catalog/restore/RestoreInstalledProducts.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <markupscan/XMLParser.h>
#include <platform/desktop/Folders.h>
#include <testkit/Dialogs.h>
#include <widgetry/buttons/KvCustomButton.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <unistd.h>

using test::ModalAnswers;

static bool isDriveFull = false;

extern "C" int statfs (const char* path, struct statfs* drive) noexcept
{
    const auto result = (int) syscall (SYS_statfs, path, drive);
    drive->f_bavail = isDriveFull ? 0 : drive->f_bavail;
    return result;
}

struct CatalogManager : Install
{
    CatalogManager()                                  { EXPECT_TRUE (installDemoVolumes()); }

    static void send (Event::Id event)                { KvEventHandler::getInstance()->handleEvent (event); }
    static bool isOwned (const char* volume)          { return MyProductsDB::getMyProduct (volume).has_value(); }

    // The box of a volume in a list.
    static void tick (juce::Component& window, const char* volume)
    {
        const auto isItsBox = [=] (juce::Component& c) { auto* box = dynamic_cast<juce::Button*> (&c); return box != nullptr
                                                          && box->getButtonText() == volume; };
        auto* rows = test::find<juce::Viewport> (window);
        test::pumpPosted();

        // Only the rows in view have one.
        for (int y = 0; rows != nullptr && y < rows->getViewedComponent()->getHeight()
              && test::findComponent (window, isItsBox) == nullptr; y += 50)
        {
            rows->setViewPosition (0, y);
            test::pumpPosted();
        }

        ModalAnswers::click (volume) (window);
        test::pumpPosted();
    }
};

TEST_F (CatalogManager, TellsVolumesOfTheSameNameApart)
{
    // The tree shows the second one of each pair like the first one.
    execute ("UPDATE All_Products_Table SET volumeName = 'Swoopets Demo', version = '9' WHERE volumeName = 'Chapelvine Demo'");
    execute ("UPDATE All_Products_Table SET volumeDisplayName = 'Strumvault Demo' WHERE volumeName = 'Tunecrate Demo'");

    execute ("UPDATE All_Products_Table SET volumeDisplayName = ? WHERE volumeName = 'Clipvault Demo'",
             String::fromUTF8 ("Livewalls Dem\xd0\xbe"));    // with a Cyrillic letter

    for (const auto* name : { "Swoopets Demo (DEMO_SWP_D01)", "Strumvault Demo (DEMO_SVT_D01)", "Strumvault Demo (DEMO_TCR_D01)",
                              "Livewalls Demo (DEMO_LWL_D01)" })
    {
        ModalAnswers answers ({ [=] (juce::Component& window)
        {
            tick (window, name);
            ModalAnswers::click ("Cancel") (window);
        } });
        send (Event::uninstallProducts);
    }
}

TEST_F (CatalogManager, LeavesThePreviewsWhereAFullDriveCannotNoteTheUninstall)
{
    const juce::ScopedValueSetter<bool> full (isDriveFull, true);
    ModalAnswers answers ({ [] (juce::Component& window)
    {
        tick (window, "Swoopets Demo");
        ModalAnswers::click ("Uninstall") (window);
    }, ModalAnswers::click ("Yes"), test::saying ("where the uninstall has to be noted") });
    send (Event::uninstallProducts);
    EXPECT_TRUE (isOwned ("Swoopets Demo") && installed ("DEMO_SWP_D01").isDirectory());
}

TEST_F (CatalogManager, UninstallsAndRestoresTheChosenVolumes)
{
    const auto click = ModalAnswers::click;
    const auto sounds = installed ("DEMO_SVT_D01"), movies = installed ("DEMO_SWP_D01");

    {
        ModalAnswers answers ({ [&] (juce::Component& window)
        {
            tick (window, "Strumvault Demo");
            test::picture (window, "uninstall");
            click ("Uninstall") (window);
        }, click ("Yes"), watch, click ("OK") });
        send (Event::uninstallProducts);
        EXPECT_FALSE (isOwned ("Strumvault Demo"));
        EXPECT_TRUE (isOwned ("Swoopets Demo"));
        EXPECT_FALSE (sounds.exists());
    }
    {
        // The previews of this one stay, so that it can be found again.
        ModalAnswers answers ({ [&] (juce::Component& window)
        {
            tick (window, "Swoopets Demo");
            click ("Delete the previews also") (window);
            click ("Uninstall") (window);
        } });
        send (Event::uninstallProducts);
        EXPECT_FALSE (isOwned ("Swoopets Demo"));
        EXPECT_TRUE (movies.isDirectory());
    }

    execute ("UPDATE All_Products_Table SET productInfo = 0, catalogFolder = ''");
    write (sounds.getChildFile ("film.mov"), "the user's");    // so the folder is there, but no preview

    // Who edits an item meanwhile gets its preview back.
    auto& state = *KvStateManager::getInstance();
    int timesShown = 0;
    const EventActions settings { { Event::editDefaultSettings, [&] { ++timesShown; } } };
    const juce::ScopeGuard backToBrowser { [&]
    {
        state.setActiveWindowState (kBrowserCard);
        state.SetReloadTreePanel (false);
        state.currentBatchItem = nullptr;
    } };
    state.setActiveWindowState (kSettingsCard);
    KvBatchItemDS edited;
    edited.productData = std::make_unique<TestProductData>();
    edited.productData->setVolumeProperties ("Swoopets Demo", {}, "2");
    state.currentBatchItem = &edited;
    state.setSelectedProductItem ("another");

    ModalAnswers answers ({ [&] (juce::Component& window)
    {
        tick (window, "Chapelvine Demo");    // not this one
        const auto& list = *test::find<VolumeCheckList> (window);
        const auto isListed = [&] (const char* volume)
        {
            return std::any_of (list.getEntries().begin(), list.getEntries().end(), [=] (auto& entry) { return entry.name == volume; });
        };
        EXPECT_TRUE (isListed ("Swoopets Demo") && isListed ("Tz Fonts Demo") && isListed ("V002: Gala"));
        EXPECT_FALSE (isListed ("Strumvault Demo"));
        test::picture (window, "restore");
        click ("OK") (window);
    }, watch, [&] (juce::Component& window)
    {
        test::picture (window, "restored");
        click ("OK") (window);
    } });
    send (Event::restoreInstalledProducts);
    EXPECT_TRUE (isOwned ("Swoopets Demo"));
    EXPECT_FALSE (isOwned ("Chapelvine Demo"));
    EXPECT_FALSE (isOwned ("Strumvault Demo"));
    EXPECT_TRUE (isOwned ("Tz Fonts Demo"));
    EXPECT_EQ (timesShown, 1);
    EXPECT_TRUE (state.IsReloadTreePanel());
    EXPECT_EQ (state.getSelectedProductItem(), "Swoopets Demo");    // the tree goes back to its volume

    ProductDetail collection;
    collection.hasMasterDisc = true;

    for (auto* name : { "Chapelvine Demo", "Swoopets Demo", "Strumvault Demo" })
    {
        auto& volume = collection.children.emplace_back();
        volume.volumeName = name;
        volume.selected = true;
    }

    for (const bool isEditing : { true, false })
    {
        state.setActiveWindowState (isEditing ? kSettingsCard : kBrowserCard);
        RefreshKorvaneOnInstallation (collection);
        EXPECT_EQ (state.getSelectedProductItem(), isEditing ? "Swoopets Demo" : "Chapelvine Demo");
    }
}

// He looks there for one volume that he has lost. The others would play from the stick, and be gone with it.
TEST_F (CatalogManager, OffersNoBackupInPlaceOfWhatTheUserHas)
{
    const auto isTicked = [] (const File& folder) { return FoundVolume::toChoose ("Swoopets Demo", "DEMO_SWP_D01", folder).isTicked; };
    const auto original = installed ("DEMO_SWP_D01");
    EXPECT_FALSE (isTicked (test::temporaryFolder().getChildFile ("DEMO_SWP_D01")));
    EXPECT_TRUE (isTicked (original));
    EXPECT_TRUE (original.deleteRecursively());
    EXPECT_TRUE (isTicked (test::temporaryFolder().getChildFile ("DEMO_SWP_D01")));
}

TEST_F (CatalogManager, ChangesWhereVolumesPlayFrom)
{
    ModalAnswers answers ({ [] (juce::Component& window)
    {
        test::pumpPosted();
        test::picture (window, "catalog-manager");
        auto& table = *test::find<juce::TableListBox> (window);
        const auto cell = table.getCellPosition (4, 0, true);
        juce::MessageManager::callAsync ([&table, cell] { test::clickAt (table, cell.getCentreX(), cell.getCentreY()); });
    }, [] (juce::Component& menu)
    {
        for (int i = 0; i < 3; ++i)
            menu.keyPressed (juce::KeyPress (juce::KeyPress::downKey));

        auto* window = juce::ModalComponentManager::getInstance()->getModalComponent (1);
        juce::Timer::callAfterDelay (50, [=] { ModalAnswers::click ("OK") (*window); });
        menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
    }, watch });
    const auto first = MyProductsDB::getMyProducts().front();
    send (Event::installProducts);
    EXPECT_EQ (MyProductsDB::getMyProduct (first.volumeName)->option, kPreviewsOnWeb);
    EXPECT_EQ (MyProductsDB::getMyProduct (first.volumeName)->catalogFolder, "");
}

TEST_F (CatalogManager, ShowsWhatHasChangedWhenTheDiscOfAnInstallIsMissing)
{
    auto volumes = MyProductsDB::getMyProducts();
    std::erase_if (volumes, [] (auto& volume) { return volume.isDownloaded; });
    const auto asksForNoFolder = [] (const MyProductData& volume)
    {
        return InstallChoices::areOffered (CreateProductDetailData (volume.volumeName, volume.version));
    };
    const auto found = std::find_if (volumes.begin() + 1, volumes.end(), asksForNoFolder);
    ASSERT_NE (found, volumes.end());
    const int missing = (int) (found - volumes.begin());
    execute ("UPDATE All_Products_Table SET previewDiscId = 'GONE_D01', option = ?, catalogFolder = '' WHERE volumeName = ?",
             (int) kPreviewsOnWeb, found->volumeName);

    // Its previews lay on a drive that may be gone for good.
    MadeForVolume::noteHidden ("GONE_D01", desktop::Folders::volumeRoots()[0].getChildFile ("Gone/GONE_D01"));
    EXPECT_NE (MadeForVolume::findHidden ("GONE_D01"), File());

    constexpr int playFrom = 4;
    juce::Component* manager = nullptr;
    const auto press = [&] (int column, int row)
    {
        juce::Timer::callAfterDelay (50, [&manager, column, row]
        {
            auto& table = *test::find<juce::TableListBox> (*manager);
            table.scrollToEnsureRowIsOnscreen (row);
            const auto cell = table.getCellPosition (column, row, true);
            test::clickAt (table, cell.getCentreX(), cell.getCentreY());
        });
    };
    const auto choose = [] (juce::Component& menu, int entry)
    {
        for (int i = 0; i < entry; ++i)
            menu.keyPressed (juce::KeyPress (juce::KeyPress::downKey));

        menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
    };

    ModalAnswers answers ({ [&] (juce::Component& window) { test::pumpPosted(); manager = &window; press (playFrom, 0); },
                            [&] (juce::Component& menu) { press (playFrom, missing); choose (menu, 3); },    // "Internet"
                            [&] (juce::Component& menu) { choose (menu, 1); },                               // "Local Drive"
                            [&] (juce::Component& menu)
                            {
                                juce::Timer::callAfterDelay (50, [&] { ModalAnswers::click ("OK") (*manager); });
                                choose (menu, 1);                                                            // "Install From Disc"
                            }, watch, ModalAnswers::click ("Cancel") });
    auto& state = *KvStateManager::getInstance();
    state.setSelectedProductItem ("another");
    send (Event::installProducts);
    EXPECT_EQ (MyProductsDB::getMyProduct (volumes.front().volumeName)->option, kPreviewsOnWeb);
    EXPECT_EQ (state.getSelectedProductItem(), volumes.front().volumeName);
}

TEST (ThumbnailCheck, FindsWhatIsMissing)
{
    const auto folder = test::temporaryFolder();
    folder.getChildFile ("Swoopets/1.tpk").create();
    const auto list = juce::parseXML ("<all><Swoopets n='4' files='1.tpk , 2.tpk,,2.tpk,5.tpk'/><Cutbench n='1' files='../../x'/></all>");
    const auto missing = TpkCheckingThread::findMissing (*list, folder);
    EXPECT_EQ (missing.total, 5);
    EXPECT_EQ (missing.count, 2);
    EXPECT_EQ (missing.folders, (std::map<String, String> { { "Swoopets/2.tpk", "Swoopets" } }));
}
