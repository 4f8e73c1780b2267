// Packages in watch folders: found, declined, moved and lost; and the kinds of content that they hold.
#include "Roads.h"
#include <korvane3/browser/SearchField.h>
#include <korvane3/browser/grid/SelectionAndPlayer.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/downloads/CopyProgressDialog.h>
#include <korvane3/downloads/WatchFolderDownloads.h>
#include <kit/dialogs/CustomDialog.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/downloads/WatchFolderWindows.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/preview/PlayerSliders.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/downloads/TzDownloadPlayer.h>
#include <korvane3/products/downloads/TzLettrifyPreviewComp.h>
#include <korvane3/products/layered/layers/LayerListRow.h>
#include <korvane3/products/songs/SongTrackRow.h>
#include <korvane3/products/type/FontThumbnails.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/shell/preferences/MoveToNewLocComponent.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <testkit/Dialogs.h>
#include <widgetry/grid/RUiBrowserListBox.h>
#include <csignal>
#include <fcntl.h>
#include <unistd.h>

using juce::File;
using juce::String;
using test::itEndsByItself;
using test::ModalAnswers;
using test::saying;

namespace
{
    // Gives each test a watch folder and a default folder of its own, both temporary, and an empty
    // catalog of downloads. Tests write small packages into the watch folder and then scan it. The
    // destructor puts the usual default folder back.
    struct WatchFolders : Roads
    {
        WatchFolders()
        {
            window().setSize (1200, 800);
            // What an earlier test left has to go before the new folder is added, since forgetting
            // removes the watch folders, too.
            forgetDownloads (test::temporaryFolder());
            preferences().AddWatchFolder (watched);
        }

        ~WatchFolders()
        {
            // This clears the catalog once more, and the usual folder becomes the default again in
            // place of the temporary one.
            forgetDownloads (usualFolder);

            // The next start must not ask about packages of other tests.
            for (const auto& package : usualFolder.findChildFiles (File::findFiles, false))
                KorvaneDB::noteAsOffered (package);
        }

        // Catalog and preferences outlive a test.
        static void forgetDownloads (const File& defaultFolder)
        {
            for (const auto& folder : preferences().GetAllWatchFolders())
                preferences().RemoveWatchFolder (folder);

            // The default folder is replaced rather than removed, so there is one at any time.
            preferences().replaceWatchFolder (preferences().getDefaultWatchFolder(), defaultFolder);
            preferences().installsNewPackages = false;
            // The query hands over the names of whatever is in the catalog, so nothing of it stays
            // installed.
            KorvaneDB::UnInstallDownloadedContents (KorvaneDB::textsOf ("SELECT qff_file_name FROM Tz_Download_Contents"));
        }

        static TzDPreferences& preferences()    { return *TzDPreferences::GetInstance(); }
        static KvItemPreview& items()           { return *KvGuiManager::GetCurrentBrowserUI()->getItemPreview(); }
        static KvBatchComponent& batch()        { return *KvBatchComponent::getPanel(); }

        // The names come in the order of the browser, and the tests compare that order as well.
        static String listed()
        {
            juce::StringArray names;

            for (int i = 0; i < items().getNumOfItems(); ++i)
                names.add (items().getDataForItem (i)->productData->getItemName());

            return names.joinIntoString (", ");
        }

        // Its one item is called after it.
        File write (const String& name, const String& more = {}, TzDownloadType kind = TzDownloadType::freecontent) const
        {
            QFFFileWriter writer;
            const auto file = watched.getChildFile (name + ".tzd");
            EXPECT_TRUE (writer.LoadUserData ({}, file.getFullPathName(), gPresetProductID, kind, qffpassword));

            // The stream copies the text. It is read only when the file is written, after the
            // temporary string with the XML is gone.
            const auto add = [&] (const String& text, const char* entry, QFFContentType type)
            {
                writer.AddData (std::make_unique<juce::MemoryInputStream> (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), entry, type);
            };

            // The movie is no real one: it holds just the name of the package. A test can thus
            // read from an unpacked preview which package it came from.
            add (name, "a.mov", QFFContentType::preview);
            // Further items or folders are put in after the first item, so a package can be given
            // any content and a different size.
            add ("<browser><content id='A' displayname='" + name + "' type2='Swoopets' previewfilename='a.mov'/>" + more + "</browser>",
                 "Browser.xml", QFFContentType::xml);
            EXPECT_TRUE (writer.WriteFile());
            return file;
        }

        File installSample (const char* path) const
        {
            const auto sample = getDemoDiscs().getSiblingFile ("Samples").getChildFile (path),
                package = watched.getChildFile (sample.getFileName());
            EXPECT_TRUE (sample.copyFileTo (package));
            // This scan shows two dialogs that close by themselves. Any other dialog would mean
            // that the sample wasn't installed smoothly.
            const ModalAnswers user ({ itEndsByItself, itEndsByItself });
            send (Event::scanDownloads);
            return package;
        }

        static void scanAsAtTheStart (std::vector<ModalAnswers::Answer> answers)
        {
            // The answers must live until the thread has ended, because the quiet scan goes on
            // after the event was sent and may ask its question late.
            const ModalAnswers user (std::move (answers));
            send (Event::scanDownloadsQuietly);
            EXPECT_TRUE (test::pumpUntil ([] { return ! NewDownloads::getInstance()->GetIsThreadIsRunning(); }, 120000));
        }

        static ModalAnswers::Answer typing (const String& path)
        {
            // The path is copied into the answer, which runs long after this function has
            // returned. It is typed first, as the check of the message also closes the dialog with
            // "OK".
            return [path] (juce::Component& dialog)
            {
                test::find<juce::TextEditor> (dialog)->setText (path);
                saying ("unable to locate", "OK", "relink") (dialog);
            };
        }

        static ModalAnswers::Answer choosing (const File& file)
        {
            return [file] (juce::Component& dialog)
            {
                auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
                // The folder has to be set before the name, which is looked up in it.
                browser.setRoot (file.getParentDirectory());
                browser.setFileName (file.getFileName());
                dialog.exitModalState (1);
            };
        }

        static File renderAll()
        {
            const auto folder = test::temporaryFolder();

            // Each item is sent to the same new folder, so the caller can search one place for
            // what was rendered.
            for (auto* item : batch().getBatchListItems())
                item->outputSettings->saveLocation = folder.getFullPathName();

            const ModalAnswers user ({ test::rendering, test::renderComplete });
            send (Event::renderAll);
            return folder;
        }

        // Both are set before the body of the constructor runs. The second therefore still gets
        // the usual folder, although the constructor then replaces it.
        const File watched = test::temporaryFolder(), usualFolder = preferences().getDefaultWatchFolder();
    };
}

TEST_F (WatchFolders, OfferWhatIsNewOnceAndAllAgainWhenTheCatalogIsLost)
{
    write ("One");
    // The copy is the same package under another name, as a browser saves a second download. It
    // must not count as new beside the first.
    write ("Two").copyFileTo (watched.getChildFile ("Two (1).tzd"));
    // Here only the file with the number is there. It is installed all the same, and further down
    // the catalog knows it as "X.tzd".
    write ("X").moveFileTo (watched.getChildFile ("X (1).tzd"));
    // This package has a folder within one of the same ID, and a preview whose path leads out of
    // its own place. It also lies under another name than its item has.
    write ("Hostile", "<folder id='F'><folder id='F'><content id='B' previewfilename='../../b'/></folder></folder>")
        .moveFileTo (watched.getChildFile ("Gift.tzd"));

    // Five files lie in the folder, but "Two (1).tzd" is the same as "Two.tzd", which leaves four.
    scanAsAtTheStart ({ saying ("found 4 new", "No", "downloads-found") });
    // The answer "No" is remembered, so the next quiet scan asks nothing.
    scanAsAtTheStart ({});
    EXPECT_EQ (KorvaneDB::GetTotalTzDownloadItemsFromDB(), 0);

    {
        // A scan that the user asks for offers the declined packages again. The three good ones
        // are installed, and the fourth is turned down with a message.
        const ModalAnswers user ({ itEndsByItself, itEndsByItself, saying ("invalid Tz Download file") });
        send (Event::scanDownloads);
    }

    ASSERT_EQ (listed(), "One, Two, X");

    for (int i = 0; i < 3; ++i)
        EXPECT_EQ (findPreview (*items().getDataForItem (i)).movie.loadFileAsString(),
                   items().getDataForItem (i)->productData->getItemName());

    EXPECT_TRUE (watched.getChildFile ("Gift.tzd").deleteFile());
    // Nothing may be left of the package that was turned down, neither under the name of its file
    // nor under that of its item.
    EXPECT_EQ (watched.findChildFiles (File::findFilesAndDirectories, false, "Gift*;Hostile*").size(), 0);

    {
        const ModalAnswers user ({ itEndsByItself, saying ("No new downloaded items", "Cancel", "downloads-none") });
        send (Event::scanDownloads);
    }

    // What was uninstalled stays so, until there is a new catalog.
    ASSERT_TRUE (KorvaneDB::UnInstallDownloadedContents ({ "One.tzd", "Two.tzd", "X.tzd" }));
    // Being uninstalled doesn't make a package new again, as it is still noted as offered.
    scanAsAtTheStart ({});
    EXPECT_EQ (KorvaneDB::GetTotalTzDownloadItemsFromDB(), 0);
    // Emptying this table stands for the loss of the catalog. The packages in the folder then
    // count as new again.
    ASSERT_TRUE (KorvaneDB::execute ("DELETE FROM Tz_Offered_Packages"));
    scanAsAtTheStart ({});    // the question's box was ticked
    EXPECT_EQ (listed(), "One, Two, X");
}

// What they bring would come to the former place, where nothing lists it.
TEST_F (WatchFolders, TheLibraryStaysInItsPlaceWhileDownloadsAreInstalled)
{
    // The install waits for a file of the user's that is on loan, as for another computer.
    const auto own = watched.getChildFile ("Slow/a.mov"), other = test::temporaryFolder();
    write ("Slow");
    // The file lies where the package's preview is to be unpacked, and with the same content. The
    // installer has to open it and so runs into the lease.
    ASSERT_TRUE (own.create() && own.replaceWithText ("Slow"));
    // The descriptor is closed in programs that are started meanwhile. A lease ends only when no
    // copy of its descriptor is open any more.
    const int onLoan = open (own.getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC);
    // The system sends SIGIO to the holder of a lease when somebody else opens the file. Without a
    // handler that signal would end the whole test program.
    const auto before = signal (SIGIO, [] (int) {});

    if (fcntl (onLoan, F_SETLEASE, F_WRLCK) != 0)
        GTEST_SKIP() << "This drive lends no files.";

    preferences().installsNewPackages = true;
    send (Event::scanDownloadsQuietly);
    // As soon as another opens the file the lease is reported as the kind it has to become, no
    // longer as a write lease. From then on the installer is known to be waiting in the middle of
    // its work.
    ASSERT_TRUE (test::pumpUntil ([&] { return fcntl (onLoan, F_GETLEASE) != F_WRLCK; }));
    {
        // The new place is chosen while the install hangs. The message that something is being
        // installed comes up on top of the preferences, and these are closed with "Cancel" after
        // it.
        const ModalAnswers user ({ [&] (juce::Component& dialog)
        {
            test::find<MoveToNewLocComponent> (dialog)->onChoice (other);
            ModalAnswers::click ("Cancel") (dialog);
        }, saying ("being installed") });
        int catalogPage = 3;
        KvEventHandler::getInstance()->handleEvent (Event::showPreferences, &catalogPage);
    }
    EXPECT_EQ (other.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
    // Closing the file gives the lease back, and the install goes on.
    close (onLoan);
    EXPECT_TRUE (test::pumpUntil ([] { return ! NewDownloads::getInstance()->GetIsThreadIsRunning(); }, 120000));
    // The former handler returns only now, when the lease is gone and no such signal is due any
    // more.
    signal (SIGIO, before);
    EXPECT_EQ (listed(), "Slow");
}

TEST_F (WatchFolders, AreAddedMovedAndRemoved)
{
    // The file is registered under the name of a download, which must follow it when its folder is
    // moved.
    DownloadedFile::adopt ("shop/One", write ("One"));
    preferences().installsNewPackages = true;
    scanAsAtTheStart ({});
    // A file of the user's own lies in the folder that was unpacked from the package. Moving must
    // leave it where it is.
    watched.getChildFile ("One/notes/mine").create();
    const auto added = test::temporaryFolder(), moved = test::temporaryFolder(), taken = test::temporaryFolder();
    // A file of the same name is already there, so the first attempt to move the folder has to be
    // refused.
    taken.getChildFile ("One.tzd").create();

    // Answers the window by choosing a row and pressing a button. The row is selected first, since
    // the button works on the selected one.
    const auto with = [] (int row, const char* button) -> ModalAnswers::Answer
    {
        return [=] (juce::Component& dialog)
        {
            test::find<juce::TableListBox> (dialog)->selectRow (row);
            test::picture (dialog, "watch-folders");
            ModalAnswers::click (button) (dialog);
        };
    };

    // Row 0 is the default folder, row 1 the watched one, and "Add..." appends row 2. The watched
    // folder is moved after one refusal. "Make Default" brings the added folder to the top, and
    // row 2 is then the former default, which is removed.
    const ModalAnswers user ({ with (0, "Add..."), choosing (added), with (1, "Move..."), choosing (taken),
                               saying ("One.tzd is in the way"),
                               with (1, "Move..."), choosing (moved), saying ("There are still files in " + watched.getFullPathName()),
                               with (2, "Make Default"), with (2, "Remove"), with (0, "Close") });
    showWatchFolders();
    // The default comes first: the folder that was added, then the one that was moved.
    EXPECT_EQ (preferences().GetAllWatchFolders(), (std::vector { added, moved }));
    EXPECT_EQ (watched.findChildFiles (File::findFiles, true), juce::Array { watched.getChildFile ("One/notes/mine") });
    // The package and the preview unpacked from it have both come along.
    EXPECT_EQ (moved.findChildFiles (File::findFiles, true).size(), 2);
    EXPECT_EQ (DownloadedFile::find ("shop/One"), moved.getChildFile ("One.tzd"));
    ASSERT_EQ (listed(), "One");
    EXPECT_EQ (findPreview (*items().getDataForItem (0)).movie, moved.getChildFile ("One/a.mov"));
}

TEST_F (WatchFolders, APackageTakesNoOthersPlaceUnasked)
{
    const auto stranger = test::temporaryFolder().getChildFile ("Free.tzd"),
        bought = preferences().getDefaultWatchFolder().getChildFile ("Lanterns.tzd");
    // Both packages are written under the same name, so the first has to be moved away before the
    // second is written. The first has one item more and thus another size.
    ASSERT_TRUE (write ("Lanterns", "<content id='B' displayname='B' type2='Swoopets'/>").moveFileTo (stranger)
                  && write ("Lanterns").moveFileTo (bought));
    const auto size = bought.getSize();
    TzDPreferences::getFile().deleteFile();

    // The package goes by the name "Lanterns.tzd", although its file is called Free.tzd, so
    // copying it runs into the one that was bought. "No" has to leave that one as it is.
    const ModalAnswers user ({ itEndsByItself, ModalAnswers::click ("Copy"), saying ("There is another", "No") });
    EXPECT_FALSE (TzDownloadInstaller::Install (stranger));
    EXPECT_TRUE (TzDPreferences::getFile().existsAsFile());    // whatever becomes of this session
    // The two differ in size, so an equal size shows that the file wasn't replaced.
    EXPECT_EQ (bought.getSize(), size);
    EXPECT_FALSE (KorvaneDB::IsDownloadedContentExistsInDB (bought.getFileName()));
}

// Below the empty folder where it is usually mounted a package would be hidden as soon as the drive is back.
TEST_F (WatchFolders, OfAMissingDriveTakeNoPackage)
{
    // The folder stands for the place where a drive is mounted. It is there but empty, and the
    // "Downloads" folder on it is not.
    const auto drive = test::temporaryFolder(), package = test::temporaryFolder().getChildFile ("One.tzd");
    ASSERT_TRUE (write ("One").moveFileTo (package));
    preferences().replaceWatchFolder (preferences().getDefaultWatchFolder(), drive.getChildFile ("Downloads"));
    // The missing folder is written to the file and the preferences are dropped, so that they are
    // read anew as in a fresh start.
    ASSERT_TRUE (preferences().WritePreferenceToXML (TzDPreferences::getFile()));
    TzDPreferences::DeleteInstance();    // the next start reads them

    const ModalAnswers user ({ itEndsByItself, ModalAnswers::click ("Move"), saying ("can't be reached. Please connect the drive") });
    EXPECT_FALSE (TzDownloadInstaller::Install (package));
    EXPECT_TRUE (package.existsAsFile());
    // Not even the missing watch folder may be created below the mount point, and the package
    // stays where it was.
    EXPECT_EQ (drive.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}

// A scan passes over what was offered before, which it knows by name, size and second: that of another test can be as large.
TEST_F (WatchFolders, APackageTakesTheItemsOfItsNamesakeOnlyWhenAsked)
{
    const auto aside = test::temporaryFolder().getChildFile ("Sole.tzd"),
        namesake = preferences().getDefaultWatchFolder().getChildFile ("Sole.tzd");
    // The larger package is put aside first, because the next one is written to the same file.
    ASSERT_TRUE (write ("Sole", "<content id='B' displayname='Other' type2='Swoopets'/>").moveFileTo (aside)
                  && write ("Sole").existsAsFile());
    preferences().installsNewPackages = true;
    scanAsAtTheStart ({});
    // It comes into the default folder only after the scan, which would otherwise have found both.
    ASSERT_TRUE (aside.moveFileTo (namesake));

    const ModalAnswers user ({ itEndsByItself, saying ("Another \"Sole.tzd\" is installed from " + watched.getFullPathName(), "No") });
    TzDownloadInstaller::Install (namesake);
    // With the items of the namesake the list would also have "Other".
    EXPECT_EQ (listed(), "Sole");
}

TEST_F (WatchFolders, ItemsOfAPackageThatWasMovedAwayRenderOnceItIsLocated)
{
    const auto package = installSample ("Items/Studio Sampler.tzd"),
        elsewhere = preferences().getDefaultWatchFolder().getChildFile (package.getFileName());
    ASSERT_TRUE (package.moveFileTo (elsewhere));
    // A file full of zeros takes the package's place, with its name and its size but another time.
    // Name and size alone must not be enough to take it for the package.
    ASSERT_TRUE (package.replaceWithData (std::vector<char> ((size_t) elsewhere.getSize()).data(), (size_t) elsewhere.getSize())
                  && package.setLastModificationTime (juce::Time (1'600'000'000'000))) << "another one";
    items().selectAllItems();

    {
        // Several items are added that come from one package. The question is asked a single time,
        // and "Cancel" holds for the rest of them.
        const ModalAnswers user ({ saying ("unable to locate", "Cancel") });    // once for all
        send (Event::addToBatch);
    }

    test::pumpPosted();

    {
        // Neither an empty path nor one that leads to no file locates the package, so both calls
        // fail.
        const ModalAnswers user ({ typing ({}), typing ("/no/such.tzd"), saying ("could not be found") });
        EXPECT_FALSE (TzDownloadInstaller::RelocateQFF (package));
        EXPECT_FALSE (TzDownloadInstaller::RelocateQFF (package));
    }

    {
        const auto browsing = [] (juce::Component& dialog)
        {
            // "Browse..." puts the chosen path into the text field, and that change presses "OK".
            // The handler has to be in place before the button is clicked.
            test::find<juce::TextEditor> (dialog)->onTextChange = [&dialog] { ModalAnswers::click ("OK") (dialog); };
            ModalAnswers::click ("Browse...") (dialog);
        };

        const ModalAnswers user ({ browsing, choosing (elsewhere), itEndsByItself, itEndsByItself });
        send (Event::addToBatch);
    }

    // The sample has four items, and now that the package is found each of them gets into the
    // list.
    ASSERT_EQ (batch().getBatchListItems().size(), 4u);
    EXPECT_EQ (batch().getBatchListItems()[0]->productData->getNumberOfSounds(), 2);
    const auto folder = renderAll();

    // The items are of different kinds, so the located package has to yield movies, sounds,
    // documents and pictures.
    for (auto* kind : { "DL0501*.mov", "*.wav", "*.psd", "*.png" })
        EXPECT_GE (folder.findChildFiles (File::findFiles, true, kind).size(), 1) << kind;

    batch().removeAllBatchItems();
}

TEST_F (WatchFolders, ACustomDialogMakesRoomForItsPartsAndKeepsOneRadioButtonOn)
{
    TzCustomDialog dialog (TzDialogNotification, false);
    juce::Image red (juce::Image::RGB, 4, 2, false);
    red.clear (red.getBounds(), juce::Colours::red);
    // The picture is 4 by 2 pixels and its area 200 by 100, so it fills the area without a border.
    dialog.SetCustomImage (red, { 50, 20, 200, 100 });
    // The text gets the height of a single line but needs more, so the parts below it have to move
    // down.
    dialog.setMessageOnUserChoice ("A text below the picture, too long for a single line of it.", 50, 140, 200, 14, 1);
    dialog.addLabel ("Keep:", { 50, 170, 60, 20 }, juce::Justification::left, 13);
    auto& one = dialog.addCheckButton ("One", { 110, 170, 70, 20 }, TzCustomDialog::kRadioToggle);
    auto& both = dialog.addCheckButton ("Both", { 180, 170, 70, 20 }, TzCustomDialog::kRadioToggle);
    auto& always = dialog.addCheckButton ("Always", { 110, 195, 90, 20 }, TzCustomDialog::kCheckToggle);
    const auto& ok = dialog.body.addButton ("OK", 1);

    // The buttons are switched on one after the other. "Both" comes last and must switch "One"
    // off, while "Always" belongs to no such pair and stays on.
    for (auto* button : { &always, &one, &both })
        button->setToggleState (true, juce::dontSendNotification);

    const ModalAnswers user ({ saying ("below the picture", "OK", "custom-dialog") });
    // A height of 100 is asked for, but the parts reach down to 215 even without the longer text.
    // The dialog has to grow, with its button below them.
    EXPECT_EQ (dialog.run (300, 100), 1);
    EXPECT_TRUE (always.getToggleState() && both.getToggleState() && ! one.getToggleState());
    EXPECT_GT (ok.getY(), always.getBottom());
    // This point is the middle of the picture: 50 + 200 / 2 across and 20 + 100 / 2 down.
    EXPECT_EQ (dialog.body.createComponentSnapshot (dialog.body.getLocalBounds()).getPixelAt (150, 70), juce::Colours::red);
}

TEST_F (WatchFolders, SongsPlayWithTheirTracksAndDocumentsShowTheirLayers)
{
    installSample ("Items/Studio Sampler.tzd");
    ASSERT_EQ (listed(), "Northern Lights, Harbour Morning, Desert Dusk, Pear");
    EXPECT_TRUE (findPreview (*items().getDataForItem (0)).loops);
    EXPECT_EQ (findPreview (*items().getDataForItem (0)).sound.getFileName(), "DL0501_1.ogg");

    TzDownloadPlayer player;
    player.setSize (800, 300);
    player.setVisible (true);
    ASSERT_TRUE (player.playItem (items().getDataForItem (1)));
    player.startPlaying();
    EXPECT_TRUE (player.isMoviePlaying());
    // The component for tracks is there only if the player took the item for a song.
    EXPECT_NE (test::find<LhmTrackComponent> (player), nullptr);
    test::picture (player, "downloaded-song");

    ASSERT_TRUE (player.playItem (items().getDataForItem (2)));
    // The document follows the song in the same player, so the sound must have stopped.
    EXPECT_FALSE (player.isMoviePlaying());
    // The rows of the layers appear some time after the item was opened, so they are waited for.
    EXPECT_TRUE (test::pumpUntil ([&] { return test::find<TreeItemComponent> (player) != nullptr; }, 60000));
    test::picture (player, "downloaded-layers");

    EXPECT_TRUE (player.playItem (items().getDataForItem (3)));
}

TEST_F (WatchFolders, AFontVolumeListsAndTypes)
{
    installSample ("Font/Harbour.tzd");
    ASSERT_EQ (listed(), "Harbour");

    {
        TzDownloadPlayer player;
        player.setSize (800, 300);
        player.setVisible (true);
        ASSERT_TRUE (player.playItem (items().getDataForItem (0)));
        auto* font = test::find<TzLettrifyPreviewComp> (player);
        ASSERT_NE (font, nullptr);
        test::picture (player, "downloaded-font");

        const auto first = font->getImage();
        auto& posterSwitch = *test::find<juce::ToggleButton> (*font);

        // The first switch must show another picture, and the second must bring the first one
        // back. Images are compared by the pixel data that they share, not by their content, so it
        // has to be the very same picture.
        for (const bool isAsAtFirst : { false, true })
        {
            posterSwitch.setToggleState (! posterSwitch.getToggleState(), juce::sendNotificationSync);
            EXPECT_EQ (font->getImage() == first, isAsAtFirst);
            // The choice is kept for the whole program, not just in this component.
            EXPECT_EQ (KvStateManager::getInstance()->GetShowPosterButtonState(), posterSwitch.getToggleState());
        }
    }

    // The volume is one item in the browser, but several fonts go into the list.
    batch().AddItemsToBatchList ({ items().getDataForItem (0) });    // all its fonts
    // The pictures are compared as PNG bytes here, since comparing the images themselves would
    // only tell whether they share their data.
    const auto pictureOf = [] (int i)
    {
        auto& item = *batch().getBatchListItems().at ((size_t) i);
        item.getBatchImages()->loadImages (item);
        juce::MemoryOutputStream picture;
        EXPECT_TRUE (juce::PNGImageFormat().writeImageToStream (item.getBatchImages()->image, picture));
        return picture.getMemoryBlock();
    };
    EXPECT_FALSE (pictureOf (0) == pictureOf (1));    // no placeholders
    batch().removeAllBatchItems();

    // The tree has to be built again before the new volume can be found in it.
    send (Event::reloadProductTree);
    ASSERT_NE (choose (*KvDataModel::getInstance()->getRootItem(), "Harbour"), nullptr);
    ASSERT_TRUE (listed().startsWith ("Lighthouse") && listed().contains ("Brass Bell")) << listed();

    batch().AddItemsToBatchList ({ items().getDataForItem (0) });
    dynamic_cast<LettrifySettings&> (*batch().getBatchListItems().at (0)->itemSettings).editor.setText ("Ahoy");
    // The watch folder moves after the text was put into the list, so rendering has to find the
    // letters at their new place.
    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (watched, test::temporaryFolder().getChildFile ("moved")));
    const auto picture = juce::ImageFileFormat::loadFrom (renderAll().findChildFiles (File::findFiles, true, "*.png").getFirst());
    int red = 0;

    // Every second pixel in both directions is enough, which is a quarter of them. The limit of
    // 200 below thus stands for about 800 red pixels.
    for (int y = 0; y < picture.getHeight(); y += 2)
        for (int x = 0; x < picture.getWidth(); x += 2)
            if (const auto colour = picture.getPixelAt (x, y); colour.isOpaque() && colour.getRed() > colour.getGreen() + 100)
                ++red;

    EXPECT_GT (red, 200);

    // On another machine the name can stand for other letters.
    auto list = test::temporaryFolder().getChildFile ("Ahoy.k3b").getFullPathName();
    // The list is given its file beforehand, and the same path is loaded again further down.
    KvDataModel::getInstance()->setBatchListName (list);
    send (Event::saveBatchList);
    const auto package = InstalledPackage ("Harbour.tzd").place;
    const auto digest = InstalledPackage::getDigests()["Harbour.tzd"];
    // The catalog now has another digest for the package than the saved list. That is what a
    // different edition under the same name looks like.
    ASSERT_TRUE (digest.isNotEmpty() && InstalledPackage::note ("Harbour.tzd", package, "other"));

    {
        const ModalAnswers answers { { test::saying ("was saved with other editions of these") } };
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
    }

    // The true digest is put back, as the catalog outlives the test.
    InstalledPackage::note ("Harbour.tzd", package, digest);
    batch().removeAllBatchItems();
    KvDataModel::getInstance()->setBatchListName ({});
}

TEST_F (WatchFolders, ThatAreMovedLeaveAllThatIsNoPackage)
{
    // Neither "a" nor "b" exists yet, so the move has to create both.
    const auto inner = watched.getChildFile ("inner"), moved = test::temporaryFolder().getChildFile ("a/b");

    // The folder of a package is named after it without the extension. For "..tzd" and "...tzd"
    // that gives "." and "..", which mean the inner folder itself and the one around it. Taking
    // those along would also move the letter and the file beside.
    for (auto* name : { "beside", "inner/letter.txt", "inner/..tzd", "inner/...tzd", "inner/One.tzd" })
        ASSERT_TRUE (watched.getChildFile (name).create());

    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (inner, moved));
    EXPECT_EQ (moved.findChildFiles (File::findFilesAndDirectories, true), juce::Array { moved.getChildFile ("One.tzd") });
    EXPECT_TRUE (watched.getChildFile ("beside").exists() && inner.getChildFile ("letter.txt").exists());
}

TEST_F (WatchFolders, TreesAndListsOfFilesAreCopiedAndMovedWhole)
{
    const auto from = watched.getChildFile ("from"), to = watched.getChildFile ("to"), flat = watched.getChildFile ("flat");
    // The "./" in front keeps juce from reading the "~" as the start of an absolute path.
    ASSERT_TRUE (from.getChildFile ("a/b/plain").create() && from.getChildFile ("./~odd.txt").create()
                  && from.getChildFile ("empty").createDirectory());
    from.getChildFile ("a/b/plain").replaceWithText ("text");

    const ModalAnswers user ({ itEndsByItself, itEndsByItself, saying ("The Source Directory is not valid") });
    // The source is gone after this call, so it is a move. The empty folder must arrive as well,
    // though there is no file in it to copy.
    EXPECT_TRUE (CopyProgressDialog::CopyFolder (from, to, true, false));
    EXPECT_TRUE (! from.exists() && to.getChildFile ("empty").isDirectory() && to.getChildFile ("./~odd.txt").existsAsFile());
    // One of the two files is missing, which makes the result false. The other is copied
    // nevertheless.
    EXPECT_FALSE (CopyProgressDialog::CopyFilesToFolder ({ from.getChildFile ("gone"), to.getChildFile ("a/b/plain") }, flat,
                                                         false, false));
    EXPECT_EQ (flat.getChildFile ("plain").loadFileAsString(), "text");
    // The source was moved away above, so this call ends with the message instead of a progress
    // dialog.
    EXPECT_FALSE (CopyProgressDialog::CopyFolder (from, to, false, false));
}

TEST_F (WatchFolders, PlugInsAreListedInTheirOwnLine)
{
    // The folder "Lights" holds the one item that belongs to plug-ins. The first item of the
    // package is of another type, so it shows that kinds aren't mixed up in the list below.
    write ("Glow", "<folder id='Lights' type2='PlugIns' VID='Lights' VName='Lights' Version='1' PID='27'>"
                   "<content id='G' displayname='Getting Started' type2='PlugIns' VID='Lights' VName='Lights' Version='1' "
                   "PID='27'/></folder>", TzDownloadType::freeplugin);
    // The plug-in has the name of the package. Its identifier 7 is what the click at the end has
    // to deliver.
    ASSERT_TRUE (PlugInInfoDB::AddPlugInData ({ .identifier = 7, .name = "Glow" }));
    preferences().installsNewPackages = true;
    scanAsAtTheStart ({});
    EXPECT_EQ (listed(), "");
    EXPECT_FALSE (KvGuiManager::GetCurrentBrowserUI()->getPlayer()->isVisible());

    auto& root = *KvDataModel::getInstance()->getRootItem();
    ASSERT_NE (choose (root, "Download Queue"), nullptr);
    // Searching and view options are off in the queue and on again as soon as a line with items is
    // chosen.
    EXPECT_FALSE (KvGuiManager::getPanel<KvSearchComponent>().isEnabled());
    EXPECT_FALSE (KvGuiManager::getInstance()->viewOptionsButton.isEnabled());

    ASSERT_NE (choose (root, "Lights"), nullptr);
    EXPECT_TRUE (KvGuiManager::getPanel<KvSearchComponent>().isEnabled());
    EXPECT_EQ (listed(), "Getting Started");
    test::picture (window(), "plug-ins");

    juce::StringArray guides;
    // The action listens as long as it exists and notes which guide is asked for, instead of a
    // window being opened.
    const EventActions shown { { Event::showPlugInGuide, [&] (EventData plugIn) { guides.add (*plugIn.as<String>()); } } };
    auto* cell = test::find<RUiThumbnailCell> (*KvGuiManager::GetCurrentBrowserUI());
    ASSERT_NE (cell, nullptr);
    // Pressing and releasing at the same point makes a click on the cell.
    cell->mouseDown (test::mouseAt (*cell, 40, 40));
    cell->mouseUp (test::mouseAt (*cell, 40, 40));
    EXPECT_EQ (guides, juce::StringArray ("7"));
}

TEST_F (WatchFolders, OwnLooksOfAFontAreRenamedAndDeletedInTheirCells)
{
    installSample ("Font/Harbour.tzd");
    const auto standard = presetFolderOf ("Harbour"), own = standard.getSiblingFile ("My/Mine.tzfont");
    // A copy of one of the volume's own looks serves as the user's, in the folder "My" beside the
    // standard one. Creating the file first makes that folder, too.
    ASSERT_TRUE (own.create() && PresetUtilities::findPackages (standard, "tzfont").at (0).copyFileTo (own));
    send (Event::reloadProductTree);
    ASSERT_NE (choose (*KvDataModel::getInstance()->getRootItem(), "Harbour"), nullptr);
    // The names are split at the commas alone, so each but the first keeps the space before it.
    // That is why the name searched for starts with one.
    const int place = juce::StringArray::fromTokens (listed(), ",", "").indexOf (" My Tz Fonts");
    KvDataModel::getInstance()->getCurrentFacade()->openItem (*items().getDataForItem (place));
    // The first of the two is "..", which leads back up. The look is therefore in cell 1, the one
    // that is clicked below.
    ASSERT_EQ (items().getNumOfItems(), 2);

    // Opens the menu of the look with the right button and goes up from its end, so 1 means the
    // last entry and 2 the one above it. The last one renames, the other deletes. Counting from
    // below doesn't depend on how many entries come first.
    const auto chooseFromBelow = [] (int steps, std::vector<ModalAnswers::Answer> answers)
    {
        // The menu opens before any dialog that its entry leads to, so its answer goes to the
        // front.
        answers.insert (answers.begin(), [steps] (juce::Component& menu)
        {
            for (int i = 0; i < steps; ++i)
                menu.keyPressed (juce::KeyPress (juce::KeyPress::upKey));

            menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        });

        const ModalAnswers user (std::move (answers));
        auto& cell = *test::find<RUiBrowserListBox> (*KvGuiManager::GetCurrentBrowserUI())->findCell (1);
        cell.mouseDown (test::mouseAt (cell, 40, 40, juce::ModifierKeys::rightButtonModifier));
        test::pumpPosted();
    };

    chooseFromBelow (1, {});
    juce::TextEditor* editor = nullptr;    // opens once the menu has given the keyboard back
    const auto findEditor = [&] { return (editor = test::find<juce::TextEditor> (*KvGuiManager::GetCurrentBrowserUI())) != nullptr; };
    ASSERT_TRUE (test::pumpUntil (findEditor));
    editor->setText ("Buoy");
    editor->onReturnKey();
    EXPECT_TRUE (test::pumpUntil ([] { return listed() == ".., Buoy"; })) << listed();
    // There is still a single file, so the look was renamed and not copied.
    EXPECT_EQ (own.getParentDirectory().getNumberOfChildFiles (File::findFiles), 1);

    chooseFromBelow (2, { saying ("sure you want to delete", "Yes") });
    EXPECT_FALSE (own.exists());
    EXPECT_EQ (listed(), "..");
}

TEST_F (WatchFolders, AMovieCountsThirtiethsAndHasAVolumeOnlyWithASound)
{
    installSample ("Items/Studio Sampler.tzd");
    auto& player = *KvGuiManager::GetCurrentBrowserUI()->getPlayer();
    auto* movie = items().getDataForItem (0);    // of a second and a half

    for (const int sound : { (int) KvProductData::noSound, 2 })
    {
        // The same movie is shown without a sound and with its second one, and the volume slider
        // may work only in the latter case.
        movie->productData->setSoundChoice (sound);
        KvGuiManager::getPanel<KvThumbnailViewController>().setCurrentItem (movie, false);
        EXPECT_EQ (test::find<VolumeSlider> (player)->isEnabled(), sound == 2);
    }

    // The last two digits count thirtieths of a second: a second and a half is one second and 0.5
    // * 30 = 15 of them.
    const auto saysItsLength = [] (juce::Component& part) { auto* label = dynamic_cast<juce::Label*> (&part); return label != nullptr
                                                             && label->getText() == "00:01:15"; };
    EXPECT_TRUE (test::pumpUntil ([&] { return test::findComponent (player, saysItsLength) != nullptr; }, 60000));
}
