/*
 * Drives the uninstall windows of downloads, products and plug-ins with prepared answers, and
 * checks which rows, files and trash entries are left afterwards. The fixture lays packages as
 * catalog rows with a file each, and send raises an event whose windows take the answers one after
 * the other, so their order must match the dialogs. What a package has brought is noted with
 * BroughtFiles, and the tests compare those notes with what else lies in the same folders. A last
 * test, without the fixture, checks how a map file assigns items to discs.
 */
#include <korvane3/catalog/ContentOnOtherDiscs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <platform/desktop/FontInstall.h>
#include <testkit/Dialogs.h>
#include <testkit/NamedDrive.h>

using test::ModalAnswers;

struct Uninstall : Install
{
    // Adds a row that counts as installed and a small file of the same name in the fixture's
    // folder. The returned file lets a test check later whether the package itself has gone.
    File addPackage (const String& name, const char* category = "Swoopets", int product = 0) const
    {
        addRow ("Tz_Download_Contents",
                { { "itemId", name }, { "qff_file_name", name }, { "source_folder_path", folder.getFullPathName() }, { "type1", "2" },
                  { "type2", category }, { "PID", product }, { "isInstalled", "1" } });
        write (folder.getChildFile (name), "package");
        return folder.getChildFile (name);
    }

    static void choose (juce::Component& window, const char* caption)
    {
        // The click may only post a message, so the queue is pumped before the next step relies on
        // the choice.
        ModalAnswers::click (caption) (window);
        test::pumpPosted();
    }

    // Picks one option of a confirmation and presses OK. The picture is named after the first
    // three letters of the answer: "Remove ..." gives uninstall-Rem, and "Yes, ..." gives
    // uninstall-Yes.
    static ModalAnswers::Answer confirm (const char* answer)
    {
        return [=] (juce::Component& dialog)
        {
            choose (dialog, answer);
            test::picture (dialog, "uninstall-" + String (answer).substring (0, 3));
            ModalAnswers::click ("OK") (dialog);
        };
    }

    // Opens the categories, ticks, and presses "Uninstall".
    static ModalAnswers::Answer uninstall (juce::StringArray names, int categories)
    {
        return [=] (juce::Component& window)
        {
            auto& table = *test::find<juce::TableListBox> (window);

            // The last category opens first. Opening one adds rows below it, which would shift the
            // numbers of the categories that are still to be opened.
            for (int row = categories; --row >= 0;)
                table.getModel()->cellClicked (row, 1, test::mouseAt (table, 0, 0));

            // Boxes are found by their title. A name without a box is passed over silently, so the
            // checks after the uninstall have to show that the ticks took effect.
            for (const auto& name : names)
                if (auto* box = dynamic_cast<juce::Button*> (test::findComponent (window, [&] (auto& c) { return c.getTitle() == name; })))
                    box->setToggleState (true, juce::sendNotificationSync);

            test::picture (window, "uninstall-packages");
            ModalAnswers::click ("Uninstall") (window);
        };
    }

    // The window stays after a refusal.
    static void acceptAndClose (juce::Component& message)
    {
        // Index 0 is the message in front and 1 the window behind it. That one is told to end
        // first, or else it would still wait for an answer once the message is closed.
        juce::ModalComponentManager::getInstance()->getModalComponent (1)->exitModalState (0);
        ModalAnswers::click ("OK") (message);
    }

    static void send (Event::Id event, std::vector<ModalAnswers::Answer> given, String line = {})
    {
        // The answers must live until handleEvent returns, as the dialogs run inside it. The event
        // data points to the parameter line, which lives as long.
        ModalAnswers answers (std::move (given));
        KvEventHandler::getInstance()->handleEvent (event, line.isEmpty() ? EventData() : EventData (&line));
    }

    static String packages()
    {
        return textsOf (SqlStatement ("SELECT qff_file_name FROM Tz_Download_Contents ORDER BY 1")).joinIntoString (" ");
    }

    const File folder = test::temporaryFolder();
    const EventActions tree { { Event::reloadProductTree, [] {} }, { Event::redrawProductTree, [] {} },
                              { Event::refreshDownloads, [] {} } };
};

TEST_F (Uninstall, WaitsForTheBatchListAndBothConfirmations)
{
    const auto shores = addPackage ("Shores.tzd"), kept = addPackage ("Kept.tzd"), sly = addPackage ("UpdatesXML.tzd");
    addPackage ("Titles.tzproject", "Quickdeck", kQuickdeckAE);
    KorvaneDB::noteAsOffered (shores);    // as an install does. In the others' places lies something else by now

    for (const auto& file : { installed ("Shores/a.mov"), installed ("UpdatesXML/A.txt"), folder.getChildFile ("Titles/Thumbnails/a"),
                              folder.getChildFile ("Shores/own") })
        write (file, "file");

    // Each walk starts at a file and notes it and the folders above it, up to but without the
    // root. For Shores/a.mov that gives a.mov and Shores, for Titles the thumbnail, Thumbnails and
    // Titles.
    for (const auto& [package, brought] : { std::pair (shores, installed ("Shores/a.mov")),
                                            { folder.getChildFile ("Titles.tzproject"), folder.getChildFile ("Titles/Thumbnails/a") } })
    {
        BroughtFiles files (package);

        for (auto file = brought; file != folder && file != installed ({}); file = file.getParentDirectory())
            files.add (file);

        files.keep();
    }

    {
        KvBatchItemDS item;
        item.productData = std::make_unique<TzDownloadProductData>();
        item.productData->qffFileName = "shores.TZD";
        // While the setter lives, the batch list holds an item that differs from Shores.tzd only
        // in its case. The uninstall is refused as a whole: Kept.tzd stays, too, though it isn't
        // in the list. The old list returns with the end of the block.
        const juce::ScopedValueSetter<decltype (KvDataModel::batchItems)> batch (KvDataModel::getInstance()->batchItems,
                                                                                 [&] { return std::vector { &item }; });
        send (Event::uninstallDownloads, { uninstall ({ "Kept.tzd", "Shores.tzd" }, 2), acceptAndClose });
        EXPECT_EQ (packages(), "Kept.tzd Shores.tzd Titles.tzproject UpdatesXML.tzd");
    }

    const auto withFiles = confirm ("Remove items from the Korvane and delete the files from my computer");
    // The second question, about the files, is answered with "No" at first.
    send (Event::uninstallProducts, { uninstall ({ "Kept.tzd" }, 2), withFiles, ModalAnswers::click ("OK") });
    EXPECT_EQ (packages(), "Shores.tzd Titles.tzproject UpdatesXML.tzd");
    EXPECT_TRUE (kept.existsAsFile());

    // What they have placed for a host lies on a drive that isn't connected.
    const auto host = folder.getChildFile ("Host"), drive = test::temporaryFolder().getChildFile ("drive");
    write (drive.getChildFile ("a.motn"), "template");
    // The link goes from the host's folder to the drive, so moving the drive away leaves a link
    // that leads nowhere.
    ASSERT_TRUE (drive.createSymbolicLink (host, false));
    {
        BroughtFiles files (folder.getChildFile ("Titles.tzproject"));
        files.add (host.getChildFile ("a.motn"));
        files.keep();
    }
    ASSERT_TRUE (drive.moveFileTo (drive.getSiblingFile ("away")));
    // Everything is confirmed here, and the refusal comes only when the host's folder can't be
    // reached. The row of Titles has to survive that, so that the uninstall can be repeated.
    send (Event::uninstallDownloads, { uninstall ({ "Titles" }, 2), withFiles, confirm ("Yes, delete the selected items from my computer"),
                                       [&] (auto& message)
                                       {
                                           juce::ModalComponentManager::getInstance()->getModalComponent (1)->exitModalState (0);
                                           test::saying (host.getFullPathName() + " can't be reached") (message);
                                       } });
    EXPECT_EQ (packages(), "Shores.tzd Titles.tzproject UpdatesXML.tzd");
    ASSERT_TRUE (drive.getSiblingFile ("away").moveFileTo (drive));

    // With the drive back the same uninstall goes through. The closing message names the folder
    // Shores, in which the file "own" was never noted as brought.
    send (Event::uninstallDownloads, { uninstall ({ "Shores.tzd", "UpdatesXML.tzd", "Titles" }, 2), withFiles,
                                       confirm ("Yes, delete the selected items from my computer"), watch,
                                       test::saying (folder.getChildFile ("Shores").getFullPathName() + " that may be yours") });
    EXPECT_EQ (packages(), "");

    for (const auto& file : { shores, sly, installed ("Shores"), folder.getChildFile ("Titles") })
        EXPECT_FALSE (file.exists()) << file.getFullPathName();

    const auto trash = getTrash();

    for (auto* name : { "Shores.tzd", "UpdatesXML.tzd", "Shores/a.mov", "Titles" })
        EXPECT_TRUE (trash.getChildFile ("files").getChildFile (name).exists()) << name;

    trash.deleteRecursively();

    // The package UpdatesXML.tzd is called like a folder of the catalog. Its file A.txt was never
    // noted for the package, so the name alone must not take it.
    EXPECT_TRUE (installed ("UpdatesXML/A.txt").existsAsFile());
    EXPECT_TRUE (folder.getChildFile ("Shores/own").existsAsFile());
}

TEST_F (Uninstall, TellsWhereTheUsersLooksOfAFontStay)
{
    const auto look = presetFolderOf ("Harbour").getSiblingFile ("My/Sunset.tzfont");
    write (look, "the user's");

    for (const auto* name : { "Harbour.tzd", "More.tzd" })
    {
        addPackage (name, "Tz Fonts");
        // Both packages get the volume id Harbour. The first uninstall therefore says nothing of
        // the looks, and only the second, which takes the last package of that font, tells where
        // they stay.
        execute ("UPDATE Tz_Download_Contents SET VID = 'Harbour' WHERE qff_file_name = ?", String (name));
    }

    const auto withoutFiles = confirm ("Remove items from the Korvane");
    send (Event::uninstallDownloads, { uninstall ({ "More.tzd" }, 2), withoutFiles });
    send (Event::uninstallDownloads, { uninstall ({ "Harbour.tzd" }, 2), withoutFiles,
                                       test::saying (look.getParentDirectory().getParentDirectory().getFullPathName()) });
    EXPECT_EQ (packages(), "");
    EXPECT_TRUE (look.deleteFile());
}

// Earlier versions didn't note whose they are.
TEST_F (Uninstall, TellsWhichFontsStayInstalledForAllPrograms)
{
    const auto font = desktop::Fonts::folder().getChildFile ("Harbour.ttf");
    addPackage ("Harbour.tzd");
    write (installed ("Harbour/Harbour.ttf"), "letters");
    // The installed font has the same contents as the package's, but no note says who put it
    // there. So it stays, and the message names it.
    write (font, "letters");
    send (Event::uninstallDownloads, { uninstall ({ "Harbour.tzd" }, 2),
                                       confirm ("Remove items from the Korvane and delete the files from my computer"),
                                       confirm ("Yes, delete the selected items from my computer"), watch,
                                       test::saying ("as they may be your own:\n" + font.getFullPathName()) });
    EXPECT_TRUE (font.deleteFile());
}

TEST_F (Uninstall, WaitsForTheDriveOfAPackage)
{
    ASSERT_TRUE (addPackage ("Far.tzd").deleteFile());    // only the folder is left in which the drive was mounted
    send (Event::uninstallDownloads, { uninstall ({ "Far.tzd" }, 2),
                                       confirm ("Remove items from the Korvane and delete the files from my computer"),
                                       confirm ("Yes, delete the selected items from my computer"), acceptAndClose });
    EXPECT_EQ (packages(), "Far.tzd");
}

// Where the backup of the library's drive is connected, which has its name.
TEST_F (Uninstall, TakesNoTexturesFromABackup)
{
    const auto uninstallWithFiles = [this]
    {
        send (Event::uninstallDownloads, { uninstall ({ "Harbour.tzd" }, 2),
                                           confirm ("Remove items from the Korvane and delete the files from my computer"),
                                           confirm ("Yes, delete the selected items from my computer"), acceptAndClose });
    };
    const auto usual = getTextureFolder(), package = addPackage ("Harbour.tzd");
    test::NamedDrive drive ("DATA");
    const auto library = drive.folder.getChildFile ("Textures"), texture = library.getChildFile ("Standard/Oak.tzTexture");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    write (texture, "bought");
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName()));
    {
        // The texture is noted while the right drive is connected. After the exchange a drive of
        // the same name holds a texture in the same place, and the path alone would match.
        BroughtFiles files (package);
        files.add (texture);
        files.keep();
    }
    drive.exchange();
    uninstallWithFiles();
    EXPECT_EQ (packages(), "Harbour.tzd");
    EXPECT_TRUE (texture.existsAsFile());

    // With the first drive back the notes apply again, and the texture goes.
    drive.exchange (drive.first);
    EXPECT_TRUE (BroughtFiles (package).removeAll() && ! texture.exists());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()));

    // He has moved a folder of the catalog to that drive, and put a link in its place.
    const auto link = installed ("Films"), film = drive.folder.getChildFile ("Films/a.mov");
    write (film, "bought");
    ASSERT_TRUE (link.getParentDirectory().createDirectory() && film.getParentDirectory().createSymbolicLink (link, false));
    // The drive behind the link is noted as in use, so that the exchange below can be noticed for
    // a path that lies in the catalog itself.
    desktop::noteDriveOf (link, desktop::Drive::inUse);
    {
        BroughtFiles files (package);
        files.add (link.getChildFile ("a.mov"));
        files.keep();
    }
    drive.exchange();
    uninstallWithFiles();
    EXPECT_EQ (packages(), "Harbour.tzd");
    EXPECT_TRUE (film.existsAsFile());
    desktop::noteDriveOf (link, desktop::Drive::noLonger);
    EXPECT_TRUE (BroughtFiles (package).removeAll() && link.deleteFile());
}

// Two makers may call the volumes of their templates alike.
TEST_F (Uninstall, LeavesFiltersThatOtherTemplatesNeed)
{
    for (const auto& [package, version] : { std::pair ("Bought", "1"), { "Free", "2" } })
        addVolume (kQuickdeckAE, "Titles", version, kVolumeOwned, { { "previewDiscId", package } });

    addRow ("ctaFilter", { { "filterId", 1 }, { "filterName", "Wide" }, { "volumeName", "Titles" }, { "productName", "Quickdeck for AE" } });

    // Free goes first, while Bought still has a volume called Titles, so the filter must remain.
    // Bought is the last one of that name, and the filter goes with it.
    for (const auto& [package, isLast] : { std::pair ("Free", false), { "Bought", true } })
    {
        EXPECT_TRUE (UnInstallDownloadedContent (String (package) + ".tzproject"));
        EXPECT_NE (exists ("SELECT 1 FROM ctaFilter WHERE volumeName = ?", "Titles"), isLast);
    }

    // Volumes share a filter, which names them all, and a stranger's is called like that.
    for (const auto* volume : { "Titles", "Films", "Titles, Films" })
        addVolume (kQuickdeckAE, volume, "1", kVolumeOwned, { { "previewDiscId", volume } });

    // The text can be read as the volumes Titles and Films, or as one volume that is called
    // "Titles, Films". Removing the latter must leave the filter, as the other two still need it.
    addRow ("ctaFilter", { { "filterId", 2 }, { "filterName", "Wide" }, { "volumeName", "Titles, Films" },
                           { "productName", "Quickdeck for AE" } });
    EXPECT_TRUE (UnInstallDownloadedContent ("Titles, Films.tzproject"));
    EXPECT_TRUE (exists ("SELECT 1 FROM ctaFilter WHERE filterId = 2"));
}

TEST_F (Uninstall, SortsWithinEachCategory)
{
    write (addPackage ("Part 10.tzd"), String::repeatedString ("x", 900));
    write (addPackage ("Part 9.tzd"), String::repeatedString ("x", 2000));
    addPackage ("Waves.tzd");
    addPackage ("Alps.tzproject", "Quickdeck", kQuickdeckAE);

    send (Event::uninstallDownloads, { [] (juce::Component& window)
    {
        auto& table = *test::find<juce::TableListBox> (window);

        // The lower category opens first, so that its row number is still 1.
        for (const int category : { 1, 0 })
            table.getModel()->cellClicked (category, 1, test::mouseAt (table, 0, 0));

        // Category rows have no title and show as empty entries, hence the leading and the double
        // bar. Names sort by number, so Part 9 comes before Part 10. Column 4 goes by size, from
        // large to small: 2000, 900, and 7 for the text "package".
        for (const auto& [column, isForwards, expected] : { std::tuple (1, true, "|Part 9.tzd|Part 10.tzd|Waves.tzd||Alps"),
                                                            { 1, false, "|Waves.tzd|Part 10.tzd|Part 9.tzd||Alps" },
                                                            { 4, false, "|Part 9.tzd|Part 10.tzd|Waves.tzd||Alps" } })
        {
            table.getHeader().setSortColumnId (column, isForwards);
            test::pumpPosted();
            juce::StringArray names;

            for (int row = 0; row < table.getNumRows(); ++row)
            {
                const auto* cell = table.getCellComponent (1, row);
                names.add (cell != nullptr && cell->getNumChildComponents() > 0 ? cell->getChildComponent (0)->getTitle() : String());
            }

            EXPECT_EQ (names.joinIntoString ("|"), expected);
        }

        ModalAnswers::click ("Cancel") (window);
    } });
}

TEST_F (Uninstall, TakesOfAPlugInOnlyWhatIsItsOwn)
{
    const auto usual = File (Utilities::getSkinSpecificFolder()).getChildFile ("PlugIns/Glow");
    write (usual.getChildFile ("Glow.tzplugin"), "package");
    write (folder.getChildFile ("letter.txt"), "the user's");
    const auto package = addPackage ("Blur.tzplugin");

    // Glow has no path and lies in the usual folder, which goes as a whole. Blur names the test
    // folder as its path, where a letter lies, too, so only its package may go. Kept isn't ticked,
    // and its row stays.
    for (const auto& [id, name, path] : { std::tuple (1, "Glow", String()), { 2, "Blur", folder.getFullPathName() },
                                          { 3, "Kept", String() } })
        addRow ("Plug_In_Table", { { "PlugInId", id }, { "PlugInName", name }, { "PlugInVersion", "1.0" }, { "PlugInPath", path } });

    send (Event::uninstallDownloads, { uninstall ({ "Glow.tzplugin", "Blur.tzplugin" }, 0), ModalAnswers::click ("Yes"), watch,
                                       ModalAnswers::click ("OK") }, "PlugIns");
    EXPECT_EQ (textsOf (SqlStatement ("SELECT PlugInName FROM Plug_In_Table")).joinIntoString (" ") + packages(), "Kept");
    EXPECT_FALSE (usual.exists() || package.exists());
    EXPECT_TRUE (folder.getChildFile ("letter.txt").existsAsFile());
}

TEST (ContentDiscMap, MovesItemsToTheDiscsThatHaveThem)
{
    const auto file = test::temporaryFolder().getChildFile ("map.xml");
    file.replaceWithText ("<map><contentInfo contentId='a' discId='D1'/><more><CONTENTINFO ContentID=' A ' DISCID=' D2 "
                          "'/></more><contentInfo contentId='B'/></map>");
    KvBatchItems items;

    for (auto* id : { "A", "B", "C" })
    {
        auto& record = *(items.add (new KvBatchItemDS())->productData = std::make_unique<TzDownloadProductData>());
        record.setItemID (id);
        record.discId = "own";
    }

    KvContentDiscMap (file).SetAppropDiscIdForCntnt (items);
    // A is in the map twice, and the later entry wins, though its names differ in case and its
    // values have spaces around them. B has no disc there, and C isn't in the map: both keep
    // "own".
    EXPECT_EQ (items[0]->productData->discId + items[1]->productData->discId + items[2]->productData->discId, "D2ownown");
}
