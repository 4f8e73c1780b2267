/*
 * Tests what happens to font packages when they are copied, renamed and deleted, and what the
 * catalog, the browser and the batch list then say of them. Several tests build a
 * KvPrefTzFontComponent without the dialog around it, open a folder with onOpenFolder, select rows
 * and click a button by its text. The effects of such a click are looked for after
 * test::pumpPosted, then in the package files, the names of the table or the items of the browser.
 * Copies land in a folder "My" beside that of the disc, so the tests count files there or clear it
 * again. Two tests do without the page: one asks FontLists directly, the other renders a text as a
 * layered document.
 */
#include "Roads.h"
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/FontLists.h>
#include <korvane3/products/type/FontRecord.h>
#include <korvane3/products/type/TextOutputSettings.h>
#include <korvane3/shell/preferences/KvPrefTzFontComponent.h>
#include <kit/ProductNumbers.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/ProgramsInSettings.h>
#include <standin/HostApplication.h>
#include <testkit/Dialogs.h>

// Two copies of "Riviera" are made, the second becomes "Seaside" and then "Coast", and a copy of
// that makes three packages. Deleting these together with "Riviera" must leave the folder empty
// and the disc's own font in place. The count of 2 further down holds only if the folder was empty
// at the start.
TEST_F (Roads, FontsAreDuplicatedRenamedAndDeletedInThePreferences)
{
    const auto own = presetFolderOf ("V002: Gala").getSiblingFile ("My");
    KvPrefTzFontComponent page;
    page.setSize (550, 340);
    auto& fonts = *test::find<TzFontsTable> (page);
    auto& table = *test::find<juce::TableListBox> (page);

    // A name that is not in the table has the index -1, which selects no row, so the number of
    // selected rows falls short and the button is not clicked. The ASSERT leaves just this lambda,
    // and the test itself goes on.
    const auto useOn = [&] (const juce::StringArray& names, const char* button)
    {
        table.deselectAllRows();

        for (const auto& name : names)
            table.selectRow (fonts.getNames().indexOf (name), false, false);

        ASSERT_EQ (table.getNumSelectedRows(), names.size());
        test::ModalAnswers::click (button) (page);
        test::pumpPosted();
    };

    fonts.onOpenFolder ("Tz Fonts Demo");    // of installed fonts, whose packages have another extension
    EXPECT_TRUE (fonts.getNames().contains ("Brick"));

    fonts.onOpenFolder ("V002: Gala");
    useOn ({ "Riviera" }, "Duplicate");
    useOn ({ "Riviera" }, "Duplicate");
    ASSERT_EQ (own.getNumberOfChildFiles (juce::File::findFiles), 2);

    useOn ({ "copy(1) of Riviera" }, "Rename");
    // The reference is used again for the second rename, so the page has to keep this one editor
    // between them.
    auto& editor = *test::find<juce::TextEditor> (page);
    editor.setText ("Seaside");
    editor.onReturnKey();
    test::picture (page, "preferences-fonts");

    // A rename changes "presetName" inside the package, so both are still found here, and the
    // second one is the renamed. The two come from the same font and yet must have different ids.
    const auto packages = PresetUtilities::findPackages (own, gTzPExtn);
    const TextureImporter first (packages[0]), renamed (packages[1]);
    EXPECT_EQ (renamed.getInfo().getStringAttribute ("presetName"), "Seaside");
    EXPECT_EQ (renamed.findFault(), "");
    EXPECT_NE (renamed.GetUniqueIdForTzX(), first.GetUniqueIdForTzX());

    // Only the package still has the old name.
    LettrifyProductData record;
    // The id comes from the name of the file and the name from what is shown. The proposed name
    // for the output has to follow the latter.
    record.itemId = packages[1].getFileNameWithoutExtension();
    record.itemName = "Seaside";
    EXPECT_EQ (KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->getOutputSettingsForBatch (record)->saveName, "Seaside");

    useOn ({ "Seaside" }, "Rename");
    editor.setText ("Coast");
    // The name has to be taken over before the copy is made, or the copy would be called after
    // "Seaside".
    test::ModalAnswers::click ("Duplicate") (page);    // while the name is being typed
    test::pumpPosted();
    EXPECT_TRUE (fonts.getNames().contains ("Coast") && fonts.getNames().contains ("copy of Coast"));

    {
        // The dialogs are listed in the order in which the steps bring them up: one for the rename
        // that is refused, then two for the deletion, as "Riviera" must stay while the others may
        // go once he has confirmed it.
        const test::ModalAnswers told ({ test::saying ("Cannot rename Predefined"), test::saying ("Cannot delete Predefined"),
                                         test::saying ("about to delete") });
        useOn ({ "Riviera" }, "Rename");
        useOn ({ "Riviera", "Coast", "copy of Coast", "copy of Riviera" }, "Delete");
    }

    EXPECT_EQ (own.getNumberOfChildFiles (juce::File::findFiles), 0);
    EXPECT_TRUE (fonts.getSelected().empty() && fonts.getNames().contains ("Riviera"));
}

// A free sampler came first, and names the bought look as its own.
TEST_F (Roads, ACopiedFontHasTheLettersOfThePackageThatBroughtIt)
{
    // The file is called like the itemId in the rows below, "Sunset", which ties the package to
    // them.
    const auto looks = presetFolderOf ("Harbour"), look = looks.getChildFile ("Sunset.tzfont");
    // The record of the files that "Harbour.tzd" brought. It decides between the two rows, since
    // both name the same look and that of the sampler comes first.
    desktop::MadeFiles brought ("package Harbour.tzd");
    // Runs even if an ASSERT ends the test early. The parent folder also holds "My", so the copy
    // goes with it. The guard is declared after what it refers to and therefore runs before those
    // are destroyed.
    const juce::ScopeGuard tidying { [&]
    {
        brought.remove();
        looks.getParentDirectory().deleteRecursively();
        KorvaneDB::execute ("DELETE FROM Tz_Download_Contents WHERE VID = 'Harbour'");
    } };

    // The two rows differ in nothing but the package, and "Sampler.tzd" is inserted first. Taking
    // the first row that fits would give the wrong origin.
    for (const juce::String package : { "Sampler.tzd", "Harbour.tzd" })
        ASSERT_TRUE (KorvaneDB::execute ("INSERT INTO Tz_Download_Contents (itemIdentifier, itemId, displayName, contentType, type2, VID, "
                                         "VDName, Version, PID, isHavingChildItems, qff_file_name) VALUES (900001, 'Sunset', 'Sunset', "
                                         "'tzfont', 'Tz Fonts', 'Harbour', 'Harbour', '1', 24, 0, ?)", package));

    const auto anyLook = PresetUtilities::findPackages (presetFolderOf ("V002: Gala"), gTzPExtn, true).at (0);
    ASSERT_TRUE (looks.createDirectory() && anyLook.copyFileTo (look));
    brought.add (look);

    KvPrefTzFontComponent page;
    test::find<TzFontsTable> (page)->onOpenFolder ("Harbour");
    // The folder holds just the one look that was copied into it, so row 0 is "Sunset".
    test::find<juce::TableListBox> (page)->selectRow (0);
    test::ModalAnswers::click ("Duplicate") (page);
    test::pumpPosted();
    const auto copies = PresetUtilities::findPackages (looks.getSiblingFile ("My"), gTzPExtn);
    ASSERT_EQ (copies.size(), 1u);
    EXPECT_EQ (TextureImporter (copies[0]).getInfo().getStringAttribute (originOfLetters), "Harbour.tzd");
}

// Puts an id full of asterisks into the catalog and a file with a long name into the folder of the
// fonts. The page has to list the id as it stands, and in reasonable time.
TEST_F (Roads, TheIdsOfADiscsFontsAreNamesAndNoPatterns)
{
    const auto folder = presetFolderOf ("V002: Gala");
    const auto font = PresetUtilities::findPackages (folder, gTzPExtn, true).at (0);
    // The stars could share out the 200 letters of the file below in a vast number of ways, and as
    // that name has no "b" after them, none of them would ever fit.
    const juce::String id (juce::String::repeatedString ("a*", 30) + "b");    // to compare it as a pattern takes for ever
    const auto other = font.getSiblingFile (juce::String::repeatedString ("a", 200) + gTzPExtn);
    const juce::ScopeGuard removing { [&] { other.deleteFile(); } };
    ASSERT_TRUE (font.copyFileTo (other));
    // The row is copied from that of a font on the disc, so the new id belongs to the same
    // contents and is listed in the same folder.
    ASSERT_TRUE (KorvaneDB::execute ("INSERT INTO Products_Data_Table (contentIdentifier, itemIdentifier, field1, field4, field7) SELECT "
                                     "contentIdentifier, 999999, ?, field4, field7 FROM Products_Data_Table WHERE field1 = ?", id,
                                     font.getFileNameWithoutExtension()));
    KvPrefTzFontComponent page;
    auto& fonts = *test::find<TzFontsTable> (page);
    fonts.onOpenFolder ("V002: Gala");
    EXPECT_TRUE (fonts.getNames().contains (id));
}

// A menu asks what a chosen folder holds. A disc may have one within the other, without an end.
TEST_F (Roads, FoldersOfFontsAreFollowedOnlySoFar)
{
    // Builds a chain in which f1 holds f2, f2 holds f3 and so on up to f40001, and puts the one
    // font into f2. Following the chain to its end with a call for each folder would go some
    // 40,000 calls deep. The search must give up long before and still find the font near the top.
    constexpr int number = 40'000;
    const auto font = PresetUtilities::findPackages (presetFolderOf ("V002: Gala"), gTzPExtn, true).at (0).getFileNameWithoutExtension();
    // The beginning of both statements, which counts n from 1 to number. Each of them adds its
    // text to a copy, so the number is bound in both and this one stays as it is.
    const auto count = SqlStatement ("WITH RECURSIVE c (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM c WHERE n < ?) ", number);
    ASSERT_TRUE (KorvaneDB::execute (SqlStatement (count).text ("INSERT INTO Products_Data_Table (contentIdentifier, itemIdentifier, field1, "
                                                                "field4, field7) SELECT contentIdentifier, 1000000 + n, 'f' || n, field4, 1 "
                                                                "FROM c JOIN Products_Data_Table ON field1 = ?", font))
                  && KorvaneDB::execute (SqlStatement (count).text ("INSERT INTO Folder_Contents (itemId, childItemId) SELECT 'f' || n, "
                                                                    "'f' || (n + 1) FROM c UNION ALL SELECT 'f2', ?", font)));
    LettrifyProductData folder;
    folder.volumeName = "V002: Gala";
    folder.volumeVersion = "1";
    folder.itemId = "f1";
    folder.isFolder = true;
    const auto found = FontLists::GetItemsBelow (folder);
    ASSERT_EQ (found->size(), 1);
    EXPECT_EQ ((*found)[0]->productData->itemId, font);
}

// A copy of "Brick" lies open on the settings card while the page renames it to "Tiles". After
// both are closed the browser must list the new name. Then it is renamed in the browser to
// "Slate", which the open page does not hear of, so at the end it is still deleted there as
// "Tiles".
TEST_F (Roads, AFontRenamedWhileATextIsEditedIsListedByItsNewName)
{
    // Looks through the list that the browser shows at the moment and gives null if the name is
    // not there. It is asked anew after each change and its result is not kept.
    const auto findItem = [] (const juce::String& name) -> KvBatchItemDS*
    {
        for (auto* item : *KvDataModel::getInstance()->getPlayItemsList())
            if (item->productData->itemName == name)
                return item;

        return nullptr;
    };
    KvPrefTzFontComponent page;
    page.setSize (550, 340);
    auto& fonts = *test::find<TzFontsTable> (page);
    const auto useOn = [&] (const juce::String& name, const char* button)
    {
        test::find<juce::TableListBox> (page)->selectRow (fonts.getNames().indexOf (name));
        test::ModalAnswers::click (button) (page);
        test::pumpPosted();
    };

    choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Tz Fonts Demo");
    fonts.onOpenFolder ("Tz Fonts Demo");
    useOn ("Brick", "Duplicate");
    KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->openItem (*findItem ("My Tz Fonts"));
    ASSERT_NE (findItem ("copy of Brick"), nullptr);

    auto& panel = *KvBatchComponent::getPanel();
    panel.AddItemsToBatchList ({ findItem ("copy of Brick") });
    panel.selectFirstItemInList();
    send (Event::editBatchItem);
    test::pumpPosted();

    useOn ("copy of Brick", "Rename");
    test::find<juce::TextEditor> (page)->setText ("Tiles");
    test::find<juce::TextEditor> (page)->onReturnKey();
    page.okPressed();
    send (Event::confirmBatchEdit);
    test::pumpPosted();
    EXPECT_NE (findItem ("Tiles"), nullptr);

    // In the browser the next keys are for the same one.
    auto& grid = dynamic_cast<KvThumbnailViewport&> (*getItemsInView());
    grid.selectItem (1);
    // In a menu where nothing is marked yet, the up key goes to the last entry, and Return takes
    // it. Here that has to be the entry that opens an editor for the name.
    const auto chooseLast = [] (juce::Component& menu)
    {
        for (const int key : { juce::KeyPress::upKey, juce::KeyPress::returnKey })
            menu.keyPressed (juce::KeyPress (key));
    };
    // The first answer is for the menu of the cell, the second for the deletion at the end of the
    // test, so the object has to live until then.
    const test::ModalAnswers answers ({ chooseLast, test::saying ("about to delete") });
    auto& cell = dynamic_cast<RUiThumbnailCell&> (*grid.findCell (1));
    cell.showMenu();
    // The menu is answered later, from the message loop, so the editor does not exist yet when
    // showMenu returns.
    ASSERT_TRUE (test::pumpUntil ([&] { return test::find<juce::TextEditor> (cell) != nullptr; }));
    auto& editor = *test::find<juce::TextEditor> (cell);
    editor.setText ("Slate");
    editor.onReturnKey();
    EXPECT_TRUE (test::pumpUntil ([&] { return findItem ("Slate") != nullptr; }));
    EXPECT_EQ (grid.getSelection(), std::vector { 1 });

    // The list has an item made from this font, so it is emptied before the font is deleted.
    panel.removeAllBatchItems();
    useOn ("Tiles", "Delete");    // as it was when this page was read
}

// Renders the same text twice. As long as nobody has agreed to the editor, the document is
// written, the dialog tells that its layers are not grouped, and the editor is not started. After
// agreeTo it is started with a script that names the document.
TEST_F (Roads, LayersOfTextsAreGroupedByTheEditorOfThePreferences)
{
    const auto folder = test::temporaryFolder();
    const standin::HostApplication editor { standin::HostApplication::newFolder().getChildFile ("editor") };
    // Puts the former path back when the test ends, however it ends, as the preferences outlive
    // it.
    const juce::ScopedValueSetter<juce::String> chosen (KvUserPreferences::getInstance()->general().photoshopPath,
                                                        editor.file.getFullPathName());
    window().setSize (1300, 850);
    choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Tz Fonts Demo");
    auto& panel = *KvBatchComponent::getPanel();
    panel.AddItemsToBatchList ({ KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getDataForItem (0) });

    auto& output = dynamic_cast<LettrifyItemOutputSettings&> (*panel.getBatchListItems().back()->outputSettings);
    output.setFormat (kFormatLayeredDocument);
    output.categorizeGroups = true;
    output.saveLocation = folder.getFullPathName();
    output.saveName = "Grouped";

    // Somebody else's settings have named it, and nobody may sit here to be asked.
    ASSERT_TRUE (desktop::programsInSettings::noteFromElsewhere ({ editor.file.getFullPathName() }));

    {
        test::ModalAnswers answers { { test::rendering, [] (juce::Component& dialog)
        {
            const auto tells = [] (auto& c) { return c.getDescription().contains ("Layers of texts are not grouped"); };
            EXPECT_NE (test::findComponent (dialog, tells), nullptr);
            test::renderComplete (dialog);
        } } };
        send (Event::renderAll);
    }

    // Deleting the file shows that the first run wrote it, and makes room for the second. Nothing
    // may have been started by then.
    EXPECT_TRUE (folder.getChildFile ("Grouped.psd").deleteFile() && editor.launches().empty());
    ASSERT_TRUE (desktop::programsInSettings::agreeTo (editor.file));

    {
        test::ModalAnswers answers { { test::rendering, test::renderComplete } };
        send (Event::renderAll);
    }

    // The editor notes its launch in its own time, so it is waited for. The script is the first
    // argument of the first launch.
    ASSERT_TRUE (test::pumpUntil ([&] { return ! editor.launches().empty(); }));
    const juce::File script (editor.launches()[0][0]);
    EXPECT_TRUE (script.loadFileAsString().contains (folder.getChildFile ("Grouped.psd").getFullPathName()));
    script.deleteFile();
}
