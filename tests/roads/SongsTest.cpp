// Songs in the whole program: from the tree to the mixer, the batch list and their files; from the web; and by filters.
#include "Roads.h"
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/browser/library/FilterCategories.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/browser/list/DetailedList.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <korvane3/products/songs/SongSettingsPage.h>
#include <kit/web/WebLinks.h>
#include <standin/StandIn.h>
#include <testkit/Dialogs.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    using Sound = juce::AudioBuffer<float>;

    // The format is found by the file's content and ending, and the manager can go once the reader
    // exists. A file that is absent or of no known format gives null, which callers check.
    std::unique_ptr<juce::AudioFormatReader> openSound (const File& file)
    {
        juce::AudioFormatManager formats;
        formats.registerBasicFormats();
        return std::unique_ptr<juce::AudioFormatReader> (formats.createReaderFor (file));
    }

    // Between the file and the sum of some tracks of a song, which are decoded without the program's mixer.
    float difference (const File& file, const File& song, std::initializer_list<int> tracks, bool isOld = false)
    {
        // The parser reads the song's own table of tracks, so the sum below is made apart from the
        // code that rendered the file.
        LHMFileParser parser;
        const auto written = openSound (file);

        // A result of 1 is full scale and fails against the tolerance below, so an unreadable
        // song, a missing file or a wrong length needs no report of its own. The null check stands
        // before the length, which is read through the pointer.
        if (! parser.LoadFile (song, isOld) || written == nullptr || written->lengthInSamples != parser.sampleCount)
            return 1;

        // The second buffer is copied from the first just to get the same size. The first starts
        // as the written file and becomes what is left of it.
        Sound rest (2, (int) parser.sampleCount), one (rest);
        written->read (&rest, 0, rest.getNumSamples(), 0, true, true);

        for (const int track : tracks)
        {
            // The stream is released from its owner because createReaderFor takes it over, and
            // with true deletes it even if no reader comes of it.
            auto* stream = parser.openTrack (track, std::make_shared<juce::FileInputStream> (song)).release();
            const std::unique_ptr<juce::AudioFormatReader> reader (juce::FlacAudioFormat().createReaderFor (stream, true));
            reader->read (&one, 0, one.getNumSamples(), 0, true, true);

            // Each track is taken away with a gain of -1. If the file is the sum of tracks 3, 4
            // and 5, nearly nothing remains after the third pass; a track too many, too few or at
            // another level stays in the rest.
            for (int side = 0; side < 2; ++side)
                rest.addFrom (side, 0, one, side, 0, rest.getNumSamples(), -1);
        }

        // The largest absolute sample of both sides, so one wrong sample is enough to fail.
        return rest.getMagnitude (0, rest.getNumSamples());
    }

    // One step of a 16 bit sample is 1/32768, about 0.0000305. The tolerance is a tenth more than
    // that, about 0.0000336.
    constexpr float rounding = 1.1f / 32768;

    // Finds a component that has the wanted type, is on screen, and either bears the name exactly
    // or is a button whose text begins with it. "Download layered" thus finds a button with a
    // longer text. Hidden components don't count, so null also tells that something is not offered
    // at present.
    template <typename Type>
    Type* shown (juce::Component& parent, const String& name)
    {
        return dynamic_cast<Type*> (test::findComponent (parent, [&] (juce::Component& c)
        {
            auto* button = dynamic_cast<juce::Button*> (&c);
            return dynamic_cast<Type*> (&c) != nullptr && c.isShowing()
                && (c.getName() == name || (button != nullptr && button->getButtonText().startsWith (name)));
        }));
    }

    // A failed ASSERT leaves just this function, not the test that called it, so the test goes on
    // without the click.
    void click (juce::Component& parent, const char* name)
    {
        auto* button = shown<juce::Button> (parent, name);
        ASSERT_TRUE (button != nullptr && button->isEnabled()) << name;
        // triggerClick posts a message instead of calling the listeners, so the messages must be
        // pumped before the caller can look at the effect.
        button->triggerClick();
        test::pumpPosted();
    }

    struct Songs : Roads
    {
        Songs()
        {
            // The size is fixed because a later test changes the height to 780 and counts on that
            // being a real resize.
            window().setSize (1200, 800);
            KvUserPreferences::getInstance()->general().autoPlay = false;
        }

        // The preferences are one shared object that outlives the test, so what the constructor
        // turned off is turned on again here.
        ~Songs() override                      { KvUserPreferences::getInstance()->general().autoPlay = true; }

        static KvBrowserUI& page()             { return *KvGuiManager::GetCurrentBrowserUI(); }
        // The cast is to a reference, so it throws if the current player is not one for songs.
        // Tests call this anew instead of keeping the result, as the page may change its player.
        static LhmComponent& player()          { return dynamic_cast<LhmComponent&> (*page().getPlayer()); }
        static DetailViewComponent& list()     { return KvGuiManager::getPanel<DetailViewComponent>(); }
        static KvBatchComponent& batch()       { return *KvBatchComponent::getPanel(); }
        static File disc (const char* path)    { return getDemoDiscs().getChildFile (path); }

        // Walks down from the root, each name being chosen below the row before it: "Strumvault
        // Demo", then "Calm" inside it. Once a row is null the other names are skipped, and the
        // checks that follow in the test have to notice it.
        static void goTo (std::initializer_list<const char*> rows)
        {
            KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

            for (auto* name : rows)
                row = row != nullptr ? choose (*row, name) : nullptr;
        }

        // The names come in the order of the rows, so comparing the whole text checks the order
        // and the number of rows too.
        static String names()
        {
            juce::StringArray all;

            for (int row = 0; row < list().getNumOfItems(); ++row)
                all.add (list().getDataForItem (row)->productData->getAttributeText ("Song Name"));

            return all.joinIntoString (", ");
        }

        // Opens the batch item at this index, which must exist, and returns its settings page. The
        // page is found by product type, not by item: two items of one type share it, and a
        // reference from edit (0) shows the other item after edit (1).
        static KvSettingsUI& edit (int index)
        {
            // The event is sent just when the settings card is not up yet, so further calls move
            // from item to item without closing it.
            if (KvStateManager::getInstance()->getActiveWindowState() != kSettingsCard)
                send (Event::editBatchItem);

            // The selection is emptied first so that the chosen cell is the one item being edited.
            batch().DeSelectAllBatchItems();
            auto& grid = *test::find<BatchItemGrid> (batch());
            grid.selectCell (grid.getCell (index));
            test::pumpPosted();
            return *KvFacadeFactory::getInstance()
                        ->getFacadeByType (batch().getBatchListItems()[(size_t) index]->productData->productType)
                        ->getSettingsUI();
        }

        // Renders the whole batch list into a new temporary folder and returns that folder. File
        // names are left as the items have them.
        static File renderAll()
        {
            const auto folder = test::temporaryFolder();
            batch().setOutputLocationToAllItems (folder.getFullPathName());
            // The answers must be in place before the event is sent, because the dialogs open
            // while it is handled. They are expected in this order: progress, then completion.
            ModalAnswers answers { { test::rendering, test::renderComplete } };
            send (Event::renderAll);
            return folder;
        }
    };

    // The server is in a base that stands before Songs, so it is built first and destroyed last.
    // As a member of the fixture it would be gone before the program's own teardown in Songs.
    struct Web { standin::StandIn server; };

    // The volume's previews are on the web, and there the song has its layered one.
    struct SongsOnTheWeb : Web, Songs
    {
        SongsOnTheWeb()
        {
            // Server and links must be ready before the previews are switched to the web and the
            // volume is chosen, since from then on the addresses may be asked for.
            server.serve ("/layered/volumes.xml", R"(<list><VOLUME a="1" b="false"/><more><volume n="1" has="true"/></more></list>)");
            server.serveFolder ("/layered//Layered Previews/", disc ("DEMO_PHM_D01/Korvane3/Layered Previews"));
            links.PHMAvailableLayeredPreviewsXmlUrl = server.address ("/layered/");
            links.PHMLayeredWebPreviewsFileName = "volumes.xml";
            EXPECT_TRUE (previewFrom (kPreviewsOnWeb, CreateProductDetailData ("Psalmhum Demo", "1")));
            goTo ({ "Psalmhum Demo" });
            // playItem returns false because the player offers a choice instead of playing. Every
            // test of this fixture starts from there, with the download already marked.
            EXPECT_FALSE (player().playItem (list().getDataForItem (0)));
            EXPECT_TRUE (test::pumpUntil ([] { auto* choice = shown<juce::Button> (player(), "Download layered"); return choice != nullptr
                                                && choice->getToggleState(); }));
        }

        ~SongsOnTheWeb() override
        {
            using namespace desktop;
            // The links are in a shared object too, so both are emptied, the right one first, or
            // later tests would ask a server that has ended.
            links.PHMAvailableLayeredPreviewsXmlUrl = links.PHMLayeredWebPreviewsFileName = {};
            DQConnection::DeleteInstance();
            // The download program is another process. It is asked again at each look until nobody
            // is left to ask and it no longer runs; its queue file is deleted after that, so that
            // no entry reaches the next test.
            EXPECT_TRUE (until ([] { return ! Programs::askToEnd (desktop::Program::downloads)
                                      && ! Programs::isRunning (desktop::Program::downloads); }));
            Folders::settings().getChildFile ("DownloadQueue.xml").deleteFile();

            // A download that is stopped may just have ended.
            K3MovieDownloadStack::getDownloadFolder().getChildFile ("PH0101_Main.lhm").deleteFile();
        }

        // Generous, as another process and a download may be waited for. Checks that something
        // does not happen use pumpUntil with a short limit instead.
        static bool until (const std::function<bool()>& condition)    { return test::pumpUntil (condition, 90000); }

        KvPathsManager& links = *KvPathsManager::getInstance();
        // Used as the key for requests and faults, so it must match the served folder's path
        // exactly, doubled slash included.
        const String song = "/layered//Layered Previews/PH0101_Main.lhm";
    };
}

TEST_F (Songs, AreRenderedAsTheyWereMixedInTheBrowser)
{
    goTo ({ "Layerhum Demo" });
    ASSERT_TRUE (player().playItem (list().getDataForItem (0)) && player().showsTracks());
    click (player(), "ON");
    // Indices start at 0, so this is the second entry. The synchronous notification lets the
    // player react before the next line.
    shown<juce::ComboBox> (player(), "Optional track Combo")->setSelectedItemIndex (1, juce::sendNotificationSync);
    EXPECT_TRUE (player().isMoviePlaying());
    // The song was playing, and the height goes from 800 to 780. The same size would cause no
    // resize and so no pause.
    window().setSize (1200, 780);
    EXPECT_TRUE (player().isMoviePaused());
    click (player(), "ClickTrack");
    EXPECT_EQ (shown<juce::Label> (player(), "TotalTime")->getText(), "00:18:00");
    click (player(), "Add To Batch List");
    test::picture (window(), "songs-mixer");

    // The list is saved, emptied and loaded again, so all that follows works on settings that went
    // through the file.
    auto file = test::temporaryFolder().getChildFile ("Song.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (file);
    send (Event::saveBatchList);
    batch().removeAllBatchItems();
    // The path is handed over by its address, so the string must live until the call returns.
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &file);
    ASSERT_EQ (batch().getBatchListCount(), 1);

    // The click track that is heard is the one that is written.
    auto& settings = edit (0);
    auto& editor = dynamic_cast<LhmComponent&> (*settings.getPreviewComponent()->getPlayer());
    auto& mix = dynamic_cast<KvLayerhumSettings&> (*batch().getBatchListItems()[0]->itemSettings);
    auto& toolbar = *test::find<SongToolbar> (editor);
    test::picture (window(), "songs-settings");
    EXPECT_TRUE (toolbar.clickTrack.getToggleState());

    // The button is on at first, so false and then true are both real changes. It ends on, which
    // the separate click file below needs.
    for (const bool expected : { false, true })
    {
        toolbar.clickTrack.setToggleState (expected, juce::sendNotification);
        EXPECT_EQ (mix.exportClickTrack, expected);
    }

    // Set behind the page's back, then the output is switched there and back. The choice has to
    // survive both switches.
    mix.exportAllOptionalTracks = true;

    for (const auto* files : { "One File Per Layer", "One File" })
    {
        click (*settings.getOutputComponent(), files);
        EXPECT_TRUE (mix.exportAllOptionalTracks) << "for the way back";
    }

    send (Event::confirmBatchEdit);
    const auto folder = renderAll(), source = disc ("DEMO_LHM_D01/LH4101_Main.lhm");
    // The click track has a file of its own. If it were mixed into the main file as well, it would
    // remain here after tracks 3, 4 and 5 are taken away.
    EXPECT_LE (difference (folder.getChildFile ("LH4101_Main.wav"), source, { 3, 4, 5 }), rounding);
    EXPECT_LE (difference (folder.getChildFile ("LH4101_Main_00_Click.wav"), source, { 6 }), rounding);

    const auto written = openSound (folder.getChildFile ("LH4101_Main.wav"));
    ASSERT_NE (written, nullptr);
    // The fields are joined by "#", and an empty one keeps its place: "##" shows that the fourth
    // has no text.
    EXPECT_EQ (written->metadataValues[juce::WavAudioFormat::bwavDescription], "Demo Ensemble#A. Marlow#Synthesised##Demo Music");
    EXPECT_EQ (written->metadataValues[juce::WavAudioFormat::bwavTimeReference], "0");
}

TEST_F (Songs, OfTheFirstVolumesShowTheirTracksFromTheDisc)
{
    goTo ({ "Vol 1: Demo Stacks" });
    ASSERT_TRUE (player().playItem (list().getDataForItem (0)));
    // These songs open in the plain view, so the tracks must be asked for before a track can be
    // switched on.
    EXPECT_FALSE (player().showsTracks());
    test::picture (window(), "songs-normal");
    click (player(), "LayeredView");
    ASSERT_TRUE (player().showsTracks());
    click (player(), "ON");
    click (player(), "Add To Batch List");
    test::picture (window(), "songs-old");
    // The rendered file has to equal track 2 alone. The last argument is passed on to the parser,
    // for songs of the old kind.
    EXPECT_LE (difference (renderAll().getChildFile ("LH0101_Main.wav"), disc ("DEMO_LHM_D02/LH0101_Main.lhm"), { 2 }, true), rounding);
}

TEST_F (Songs, PlayOnWhenATrackIsTakenBack)
{
    goTo ({ "Vol 1: Demo Stacks" });
    batch().AddItemsToBatchList ({ list().getDataForItem (0) });
    auto& editor = dynamic_cast<LhmComponent&> (*edit (0).getPreviewComponent()->getPlayer());
    click (editor, "LayeredView");
    ASSERT_TRUE (editor.showsTracks());
    editor.startPlaying();
    click (editor, "ON");
    // Taken after the click, so a different digest below means that undoing really changed the
    // item. View and playback are then checked on the same editor.
    const auto chosen = getDigest (*batch().getBatchListItems()[0]);
    undoSettings (false);
    EXPECT_NE (getDigest (*batch().getBatchListItems()[0]), chosen);
    EXPECT_TRUE (editor.showsTracks());
    EXPECT_TRUE (editor.isMoviePlaying());
}

TEST_F (SongsOnTheWeb, AreDownloadedAfterACancelAndAnErrorPage)
{
    const auto file = LayeredPreviews::getFile (*list().getDataForItem (0)->productData);
    test::picture (window(), "songs-choice");
    // The reply is held so that the download cannot finish before Cancel is clicked. The fault is
    // cleared afterwards, or the next tries would hang on it.
    server.setFault (song, { .holdAt = 20000 });
    click (player(), "Next");
    ASSERT_TRUE (until ([&] { return ! server.requests (song).empty(); }));
    test::picture (window(), "songs-download");
    click (player(), "Cancel");
    server.setFault (song, {});
    // The whole folder has to be without files, so a partial file under some other name would be
    // found too.
    EXPECT_TRUE (until ([&] { return file.getParentDirectory().getNumberOfChildFiles (File::findFiles) == 0; }));

    // The download manager knows an error page; only the player knows a song.
    for (const auto& reply : { std::pair { "<html>Not here</html>", "disconnected from the download server" },
                               { "No song", "not able to access" } })
    {
        // Reset for each reply, so a message from the first round cannot pass for one in the
        // second.
        bool wasTold = false;
        ModalAnswers answers { { [&] (juce::Component& dialog) { wasTold = true; test::saying (reply.second) (dialog); } } };
        server.serve (song, reply.first);
        click (player(), "Next");
        ASSERT_TRUE (until ([&] { return wasTold; }));
        // Lets what was posted when the dialog closed run before the file is looked for.
        test::pumpPosted();
        EXPECT_FALSE (file.exists());
    }

    juce::MemoryBlock data;
    ASSERT_TRUE (disc ("DEMO_PHM_D01/Korvane3/Layered Previews/PH0101_Main.lhm").loadFileAsData (data));
    // Built from both ends of the data, because a song contains zero bytes and a plain C string
    // would stop at the first.
    server.serve (song, std::string (data.begin(), data.end()));
    click (player(), "Next");
    ASSERT_TRUE (until ([] { return player().showsTracks(); }));

    // The descant goes with the organ: its second take is blank.
    shown<juce::ComboBox> (player(), "Optional track Combo")->setSelectedItemIndex (1, juce::sendNotificationSync);
    auto& layers = *test::find<LhmLayerViewComp> (player());
    layers.SetHighlightedStackID (0);
    EXPECT_EQ (layers.choice.song.getTakeName (layers.choice.getTake (1)), "Blank");
    EXPECT_TRUE (player().isMoviePlaying());
    test::picture (window(), "songs-linked");

    // A copy, so that the new volume name does not touch the item in the list. Number and song
    // stay the same, and the volume's name alone must lead to another file.
    auto another = dynamic_cast<const KvLayerhumProductData&> (*list().getDataForItem (0)->productData);
    another.volumeName = "Another: Hymns";
    EXPECT_NE (LayeredPreviews::getFile (another), file) << "its song of that number would come over this one";

    // The player lets go of the file first, since an open file cannot be deleted on every
    // platform. The volumes are installed again only if the deletion worked.
    player().unloadMovie();
    EXPECT_TRUE (file.deleteFile() && installDemoVolumes());
}

TEST_F (SongsOnTheWeb, AskAServerThatOnlyExcusesItselfOnceForEachChoice)
{
    const String volumes = "/layered/later.xml";
    const auto choose = [&] { EXPECT_FALSE (player().playItem (list().getDataForItem (0))); };
    server.serve (volumes, "Please sign in.");
    links.PHMLayeredWebPreviewsFileName = "later.xml";
    choose();
    EXPECT_TRUE (until ([&] { return ! server.requests (volumes).empty(); }));
    // Waits for a second request and expects that none comes. The count stays at 1 here and must
    // reach 2 after the next choice.
    EXPECT_FALSE (test::pumpUntil ([&] { return server.requests (volumes).size() > 1; }, 500));

    choose();
    EXPECT_TRUE (until ([&] { return server.requests (volumes).size() > 1; })) << "or the song would stay without its tracks";
    player().unloadMovie();
    EXPECT_TRUE (installDemoVolumes());
}

TEST_F (SongsOnTheWeb, AreOfferedAgainWhenTheirDownloadIsTakenOffTheQueue)
{
    auto& queue = DQConnection::GetInstance();
    const auto address = LayeredPreviews::getAddress (*list().getDataForItem (0)->productData);
    // A held reply keeps the download in the queue long enough to be found there and stopped.
    server.setFault (song, { .holdAt = 20000 });
    click (player(), "Next");
    ASSERT_TRUE (until ([&] { return queue.findInQueue (address) != nullptr; }));
    EXPECT_EQ (shown<juce::Button> (player(), "Next"), nullptr);

    queue.RequestStopDownload (address);
    // Looked at without pumping messages, so the offer has to be back by the time the stop request
    // returns.
    EXPECT_NE (shown<juce::Button> (player(), "Next"), nullptr);
    server.setFault (song, {});
    player().unloadMovie();
    EXPECT_TRUE (installDemoVolumes());
}

TEST_F (SongsOnTheWeb, AreInstalledFromTheirDisc)
{
    click (player(), "Install all");
    click (player(), "Next");
    EXPECT_TRUE (player().showsTracks());
    EXPECT_EQ (list().getDataForItem (0)->productData->option, kPreviewsInstalled);
    // The earlier checks would also pass with a song from the web; the empty list of requests
    // shows that the disc was used.
    EXPECT_TRUE (server.requests (song).empty());
}

TEST_F (SongsOnTheWeb, ComeFromWhereTheUserChoseBeforeIfHeWantsNoQuestion)
{
    auto& preferences = KvUserPreferences::getInstance()->general();
    // The setter puts the old value back on every way out of the test, a failed ASSERT included.
    const juce::ScopedValueSetter<bool> asks (preferences.layerOptionState, false);
    preferences.layerOption = LayerDownloadController::playFromDisc;
    player().playItem (list().getDataForItem (0));
    EXPECT_TRUE (until ([] { return player().showsTracks(); }));
    EXPECT_TRUE (server.requests (song).empty());
    player().unloadMovie();
    EXPECT_TRUE (installDemoVolumes());
}

TEST_F (SongsOnTheWeb, HaveABrightFolderWhenAnyOfTheirVersionsCanBeHeard)
{
    const juce::ScopedValueSetter<String> link (links.TCPreviewsURL, server.address ("/previews/"));
    // One version is named, the Sting, yet the row for the whole set is expected to be bright
    // along with it.
    server.serve ("/previews/Tunecrate Demo.xml", R"(<all><Content id="TC0101_Sting"/></all>)");
    ASSERT_TRUE (previewFrom (kPreviewsOnWeb, CreateProductDetailData ("Tunecrate Demo", "1")));
    goTo ({ "Tunecrate" });

    // Joins the names of all items that have a preview. It is asked repeatedly, as availability
    // arrives after the page is shown.
    const auto bright = []
    {
        juce::StringArray found;

        for (auto* item : *KvDataModel::getInstance()->getPlayItemsList())
            if (item->productData->previewAvailable)
                found.add (item->productData->getAttributeText ("Song Name"));

        return found.joinIntoString (", ");
    };

    EXPECT_TRUE (test::pumpUntil ([&] { return bright() == "Paper Kites, Paper Kites (Sting)"; })) << bright();
    EXPECT_TRUE (installDemoVolumes());
}

TEST_F (Songs, OfTunecrateAreBrowsedByFiltersAndInFolders)
{
    goTo ({ "Venomhum" });
    EXPECT_EQ (names(), "Undertow (Full)");
    goTo ({ "Tunecrate" });
    EXPECT_TRUE (names().contains ("Low Tide (Full)") && list().getNumOfItems() == 2) << names();

    auto& tree = *test::find<RUITreeView> (page());
    // Called on the spot to get the third entry below the first filter. The filter is opened
    // before its children are asked for, as they may not exist while it is closed; a missing one
    // gives null.
    auto* folk = [&]
    {
        auto* genre = test::find<KvMyTreeView> (tree)->getRootItem()->getSubItem (0);
        genre->setOpen (true);
        return genre->getSubItem (2);
    }();
    ASSERT_NE (folk, nullptr);
    folk->returnKeyPressed();
    ASSERT_TRUE (test::pumpUntil ([] { return names() == "Paper Kites"; })) << names();

    list().selectRow (0);
    // The right key opens the set: one row becomes four, the set itself and its three versions.
    // Adding the selected set then brings three items into the batch list, none for the set's own
    // row.
    list().keyPressed (juce::KeyPress (juce::KeyPress::rightKey));
    EXPECT_EQ (names(), "Paper Kites, Paper Kites (Full), Paper Kites (Short), Paper Kites (Sting)");
    batch().AddItemsToBatchList (list().getSelectedItemsData());
    ASSERT_EQ (batch().getBatchListCount(), 3);

    list().selectRow (2);
    click (page(), "Show sets as folders");
    EXPECT_TRUE (test::pumpUntil ([] { return ! K4BrowserController::GetInstance()->isLoading(); }));
    EXPECT_EQ (list().getNumOfItems(), 3);
    // Without the set's row, "Paper Kites (Short)" moves from row 2 to row 1, and back to 2 when
    // folders return. The selection follows the song, not the row number.
    EXPECT_EQ (list().getSelectedRow(), 1);
    click (page(), "Show sets as folders");
    EXPECT_TRUE (test::pumpUntil ([] { return ! K4BrowserController::GetInstance()->isLoading(); }));
    EXPECT_EQ (list().getSelectedRow(), 2);
    EXPECT_TRUE (player().playItem (list().getDataForItem (2)) && player().showsTracks());
    test::picture (window(), "songs-tunecrate");

    // None was heard before it came into the list, and the sources have no spare track.
    EXPECT_LE (difference (renderAll().getChildFile ("TC0101_Sting.wav"), disc ("DEMO_TCR_D01/Source/TC0101_Sting.lhm"), { 0, 1, 2 }),
               rounding);
    EXPECT_EQ (edit (0).getEffectsComponent()->getSettingsComponentHeight() / SettingsTable::rowHeight, 3);
    send (Event::confirmBatchEdit);
}

TEST_F (Songs, AreNotChangedByASavedPreset)
{
    goTo ({ "Strumvault Demo", "Calm" });
    // The same song twice gives two items that share one settings page, so a change can be looked
    // at from the other item.
    batch().AddItemsToBatchList ({ list().getDataForItem (0), list().getDataForItem (0) });
    auto& page = edit (0);
    auto& presets = *test::find<PresetChooser> (*page.getGloabalAudioSettingsComponent());
    {
        const auto chooseFirst = [] (juce::Component& menu)
        {
            menu.keyPressed (juce::KeyPress (juce::KeyPress::downKey));
            menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        };
        const auto giveName = [] (juce::Component& dialog)
        {
            test::find<juce::TextEditor> (dialog)->setText ("Mine");
            ModalAnswers::click ("OK") (dialog);
        };
        // Answers are used in this order: the menu's first entry, then the dialog for the name.
        // The block ends their life before the checks begin.
        const ModalAnswers answers { { chooseFirst, giveName } };
        test::find<MenuButton> (presets)->onClick();
    }
    EXPECT_EQ (presets.getPreset(), "Mine");
    edit (1);
    EXPECT_TRUE (getOtherChangedItems().empty()) << "Cancel would ask for it";

    edit (0);
    auto& rate = *shown<juce::ComboBox> (*page.getSettingsComponent(), "rate");
    const int before = rate.getSelectedId();
    // Takes whichever rate is not set now, 44100 for 48000 and otherwise 48000, because choosing
    // the present one would send no change.
    rate.setSelectedId (before == 48000 ? 44100 : 48000, juce::sendNotificationSync);
    EXPECT_EQ (presets.getPreset(), "Custom");
    // Item 0 has to be left first, as the function counts changed items other than the open one.
    // It is opened again before the undo so that the shared page shows its values.
    edit (1);
    EXPECT_EQ (getOtherChangedItems().size(), 1u);
    edit (0);
    undoSettings (false);
    EXPECT_EQ (presets.getPreset(), "Mine");
    EXPECT_EQ (rate.getSelectedId(), before);
    send (Event::confirmBatchEdit);
}

TEST_F (Songs, AndOtherSoundsAreListedBelowTheWayOutOfTheirFolder)
{
    goTo ({ "Strumvault Demo", "Calm" });
    auto& items = *KvDataModel::getInstance()->getPlayItemsList();
    // The copy is added at the end. Finding it in row 0 after loading shows that the list put it
    // there.
    items.add (items[0]->createCopy())->productData->setItemID ("..");
    page().eventOccurred (KvBrowserUI::loadItems, 0);
    EXPECT_EQ (list().getDataForItem (0)->productData->getItemID(), "..");
}

TEST_F (Songs, GiveTheirPresetsToMusicTracks)
{
    goTo ({ "Layerhum Demo" });
    batch().AddItemsToBatchList ({ list().getDataForItem (0) });
    goTo ({ "Strumvault Demo", "Calm" });
    batch().AddItemsToBatchList ({ list().getDataForItem (0) });

    auto& ofSong = edit (0);
    shown<juce::ComboBox> (*ofSong.getSettingsComponent(), "rate")->setSelectedId (48000, juce::sendNotificationSync);
    shown<juce::ComboBox> (*ofSong.getSettingsComponent(), "frame")->setSelectedId (24, juce::sendNotificationSync);
    shown<juce::ComboBox> (*ofSong.getOutputComponent(), "saveAsCombo")->setSelectedId (kFormatAiff, juce::sendNotificationSync);
    auto& mix = dynamic_cast<KvLayerhumSettings&> (*batch().getBatchListItems()[0]->itemSettings);
    auto& presetsOfSongs = *test::find<PresetChooser> (*ofSong.getGloabalAudioSettingsComponent());
    // The value is stored while the click track is on, then the setting is turned off. Only the
    // preset can have turned it on again for the check below.
    mix.exportClickTrack = true;
    const PresetsData preset { "Audio Settings", presetsOfSongs.getValue(), "Film" };
    ASSERT_TRUE (PresetsDB::addPresetRecord (preset));
    mix.exportClickTrack = false;
    ASSERT_TRUE (presetsOfSongs.onChoose (preset));
    EXPECT_TRUE (mix.exportClickTrack);

    auto& ofTrack = edit (1);
    auto& track = *batch().getBatchListItems()[1];
    auto& chooser = *test::find<PresetChooser> (*ofTrack.getGloabalAudioSettingsComponent());
    // The very preset that was stored from a song is now given to an item of another type, which
    // has no click track setting to take from it.
    ASSERT_TRUE (chooser.isShowing() && chooser.onChoose (preset));
    chooser.setPreset ("Film");
    auto& channels = *shown<juce::ComboBox> (*ofTrack.getSettingsComponent(), "channel");
    EXPECT_EQ (shown<juce::ComboBox> (*ofTrack.getSettingsComponent(), "rate")->getSelectedId(), 48000);
    EXPECT_EQ (chooser.getPreset(), "Film");
    channels.setSelectedId (1, juce::sendNotificationSync);
    EXPECT_EQ (chooser.getPreset(), "Custom");

    send (Event::confirmBatchEdit);
    // The track was never set to AIFF, 48000 or 24 bits itself. Extension, rate and depth of the
    // written file must all have come with the preset.
    const auto written = openSound (renderAll().getChildFile (track.outputSettings->saveName + ".aiff"));
    ASSERT_NE (written, nullptr);
    EXPECT_EQ (std::tuple (written->sampleRate, written->bitsPerSample), std::tuple (48000.0, 24u));
}
