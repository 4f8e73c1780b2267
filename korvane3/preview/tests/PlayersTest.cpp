#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/products/downloads/TzDownloadPlayer.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/InPlacePlayer.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <korvane3/preview/SoundListPlayer.h>
#include <korvane3/preview/BrowserPlayer.h>
#include <korvane3/preview/LinePlayers.h>
#include <kit/ProductNumbers.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <testkit/Dialogs.h>
#include <testkit/WebServer.h>

using juce::File;
using test::pumpUntil;

namespace
{
    // An item whose preview is any file. Its line plays it from there.
    struct PreviewData : TestProductData
    {
        // The ID is the file name without its extension, so a test picks an item's treatment by
        // naming its file: font.mov becomes "font", which PreviewLine sends to the item player.
        PreviewData (ProductTypes line, const File& f) : TestProductData (line), file (f)
        {
            setItemID (f.getFileNameWithoutExtension());
        }

        // Hands out the path whether or not the file exists; option, which a test may change after
        // making the item, tells the player where to look.
        void getPreviewsInstallPath (juce::String& path, PlayOption& play) const override
        {
            path = file.getFullPathName();
            play = option;
        }

        File file;
    };

    struct PreviewLine : TestFacade
    {
        using TestFacade::TestFacade;

        // The factory gets this function in the constructor of Players and makes the facades by
        // itself, so tests hold no facade of their own.
        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<PreviewLine> (line.type, line.facadeName);
        }

        PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& path) override                { return { path, soundFile }; }
        juce::String previewAddress (KvBatchItemDS&) override                                        { return address; }

        // Goes by the ID alone, so the file needs neither to exist nor to hold a font.
        bool needsItemPlayer (const KvBatchItemDS& item) override
        {
            return item.productData->getItemID() == "font";
        }

        // Static because tests reach the facades through the class alone. All lines share these
        // values, and they outlive a test unless something puts them back.
        static inline juce::String address, soundFile;
    };

    // Stands for the player of multitrack songs.
    struct Song : PlayedMedia
    {
        bool isOpen() const override             { return true; }
        // Jumps straight to 1 and stays there, so a test can wait for the slider to show exactly
        // that value without a running clock.
        void play() override                     { position = 1; }
        void stop() override {}
        void setPosition (double p) override     { position = p; }
        double getPosition() const override      { return position; }
        double getDuration() const override      { return 90.5; }
        void setVolume (float) override {}
        double position = 0;
    };

    // Accepts any item. Once started it reports playing for good, since nothing here sets plays
    // back to false.
    struct FontPlayer : KvPlayer
    {
        bool playItem (KvBatchItemDS*) override  { return true; }
        bool setItem (KvBatchItemDS*) override   { return true; }
        bool isMoviePlaying() override           { return plays; }
        void startPlaying() override             { plays = true; }
        bool plays = false;
    };

    struct Players : testing::Test
    {
        // The player is a member and so exists before this body sets the lines; it can only look
        // up facades for items played later. Old facades are dropped first, so none from an
        // earlier test is used.
        Players()
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kSwoopets, PreviewLine::create), lineWith (kStrumvault, PreviewLine::create),
                                         lineWith (kTzDownloads, PreviewLine::create) });
            player.setSize (600, 400);
        }

        // Runs before the player is destroyed, so the player has to close without its facades.
        // LinePlayers is emptied because tests put their own functions there; a leftover openSong
        // would break the check that nobody plays a song yet.
        ~Players() override
        {
            KvFacadeFactory::deleteInstance();
            LinePlayers::get() = {};
        }

        // Makes an installed preview; tests for disc or web change option afterwards. The caller
        // owns the item, and a test that passes item (...).get() loses it at the end of that
        // statement.
        static std::unique_ptr<KvBatchItemDS> item (const File& file, ProductTypes line = kSwoopets)
        {
            auto made = std::make_unique<KvBatchItemDS>();
            made->productData = std::make_unique<PreviewData> (line, file);
            made->productData->productType = line;
            made->productData->option = kPreviewsInstalled;
            return made;
        }

        static File demo (const char* path)    { return getDemoDiscs().getChildFile (path); }

        // Finds the position slider by its component name, at any call anew. A slider of another
        // type would make the cast throw.
        juce::Slider& positions (juce::Component& of)
        {
            return dynamic_cast<juce::Slider&> (*test::findComponent (of, [] (auto& c) { return c.getName() == "RemixerMovie"; }));
        }

        // Counts direct children only. For /proc/self/task that is the number of threads, for
        // /proc/self/fd the number of open descriptors, including the one used for the listing
        // itself.
        static int countEntries (const char* folder)
        {
            return File (folder).getNumberOfChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles);
        }

        const File movie = demo ("DEMO_SWP_D01/Korvane3/DB0101.mov"), sound = demo ("DEMO_SVT_D01/Korvane3/Calm/DS_0101.ogg"),
                   still = demo ("DEMO_CVN_D01/Korvane3/CV0101.jpg");

        KvVideoPlayerProxy player;
    };
}

TEST_F (Players, ShowWhatIsSelectedAndPlayIt)
{
    // The slider value to wait for and whether pixels are expected. A still has no running time,
    // so its 0 is reached at once.
    struct Selected { File file; double reached; bool hasPicture; };

    for (const auto& s : { Selected { movie, 0.2, true }, Selected { sound, 0.2, false }, Selected { still, 0, true } })
    {
        // Looks at the middle of the 600 x 400 player. A sound has no picture to wait for and
        // counts as shown straight away.
        const auto isShown = [&] { return ! s.hasPicture || test::picture (player).getPixelAt (300, 200).isOpaque(); };
        const auto start = juce::Time::getMillisecondCounterHiRes();
        // The item is gone after this statement, so startPlaying has to work with what playItem
        // took from it.
        ASSERT_TRUE (player.playItem (item (s.file).get()));
        player.startPlaying();
        EXPECT_EQ (player.isMoviePlaying(), s.file != still);    // lists mark what plays
        EXPECT_TRUE (pumpUntil (isShown));
        RecordProperty (s.file.getFileNameWithoutExtension().toStdString() + " ms",
                        (int) (juce::Time::getMillisecondCounterHiRes() - start));
        EXPECT_TRUE (pumpUntil ([&] { return positions (player).getValue() >= s.reached; }));
        test::picture (player, "Player " + s.file.getFileNameWithoutExtension());
    }
}

TEST_F (Players, ThePlayButtonShowsWhetherSomethingPlays)
{
    auto& button = dynamic_cast<juce::Button&> (*test::findComponent (player, [] (auto& c) { return c.getName() == "Play"; }));
    // triggerClick only posts the click, so the loop runs for 50 ms to let it arrive before the
    // state is read.
    const auto click = [&] { button.triggerClick(); juce::MessageManager::getInstance()->runDispatchLoopUntil (50); };
    click();
    EXPECT_FALSE (button.getToggleState()) << "nothing is loaded";

    ASSERT_TRUE (player.playItem (item (movie).get()));
    click();
    EXPECT_TRUE (button.getToggleState() && player.isMoviePlaying());
    click();
    EXPECT_FALSE (button.getToggleState() || player.isMoviePlaying());
}

TEST_F (Players, SeekWhereTheUserClicks)
{
    juce::Component window;
    window.setSize (600, 400);
    // The window doesn't own the player. As a local it is destroyed first and lets go of its
    // child, which the fixture destroys later.
    window.addAndMakeVisible (player);
    window.addToDesktop (0);
    window.setVisible (true);

    ASSERT_TRUE (player.playItem (item (movie).get()));
    player.startPlaying();
    auto& slider = positions (player);
    // Half the width stands for half the length: about 1.5 of the movie's 3 seconds. The movie
    // runs on while the value is read, hence the tolerance of 0.1.
    test::clickAt (slider, slider.getWidth() / 2, 8);
    EXPECT_NEAR (slider.getValue(), slider.getMaximum() / 2, 0.1);
    EXPECT_TRUE (player.isMoviePlaying());
    // Passing 0.7 of the length and then being below 0.3 shows that playback went over the end and
    // round, since nothing here seeks in between.
    EXPECT_TRUE (pumpUntil ([&] { return slider.getValue() > slider.getMaximum() * 0.7; }));
    EXPECT_TRUE (pumpUntil ([&] { return slider.getValue() < slider.getMaximum() * 0.3; }));    // from the start again

    // Paused, the position stays where the click puts it, so the last pixel can be compared with
    // the maximum exactly. A running movie would start over from there.
    player.pausePlaying();
    test::clickAt (slider, slider.getWidth() - 1, 8);
    EXPECT_EQ (slider.getValue(), slider.getMaximum());
    EXPECT_TRUE (player.isMoviePaused());
}

TEST_F (Players, SoundsEndAndStartWhereTheSelectionRests)
{
    KvPlayerComponent sounds ("AudioPlayer");
    sounds.setSize (600, KvPlayerComponent::height);
    ASSERT_TRUE (sounds.playItem (item (sound, kStrumvault).get()));
    // A sound is not started by the selection itself. It begins a little later without a call of
    // startPlaying, so quick steps through a list needn't sound.
    EXPECT_TRUE (sounds.isMovieStopped());
    EXPECT_TRUE (pumpUntil ([&] { return sounds.isMoviePlaying(); }));

    auto& slider = positions (sounds);
    // Seeks to 0.2 before the end to keep the wait short. Unlike the movie, a sound stops there
    // and its slider returns to 0.
    slider.setValue (slider.getMaximum() - 0.2, juce::sendNotificationSync);
    test::picture (sounds, "Sound player");
    EXPECT_TRUE (pumpUntil ([&] { return sounds.isMovieStopped(); }));
    EXPECT_EQ (slider.getValue(), 0);
}

TEST_F (Players, SayWhatIsWrongAndPlayTheNextItem)
{
    const auto damaged = test::temporaryFolder().getChildFile ("damaged.mov");
    damaged.replaceWithText ("no movie");

    // The file exists but holds text, so it is found and then fails to open. Starting afterwards
    // must not bring anything to life.
    EXPECT_FALSE (player.playItem (item (damaged).get()));
    player.startPlaying();
    EXPECT_FALSE (player.isMoviePlaying());

    auto onMissingDisc = item (movie);
    onMissingDisc->productData->option = kPreviewsOnDisc;
    onMissingDisc->productData->volumeName = "Clouds";

    // Makes an answer that saves a picture of the dialog and then presses OK. The text is the
    // picture's name and isn't searched for in the dialog.
    const auto expect = [] (const char* text)
    {
        return [=] (juce::Component& dialog)
        {
            test::savePicture (test::picture (dialog), text);
            test::ModalAnswers::click ("OK") (dialog);
        };
    };

    auto uninstalled = item (movie);
    uninstalled->productData->option = kPreviewsOnWeb;
    juce::Component cell;
    InPlacePlayer inPlace;

    // One answer for each of the three refusals below, in the same order: a file that isn't there,
    // a disc that isn't there, and a web preview asked for in a cell.
    test::ModalAnswers answers ({ expect ("missing"), expect ("no disc"), test::saying ("aren't installed") });
    EXPECT_FALSE (player.playItem (item (damaged.getSiblingFile ("gone.mov")).get()));
    // The notice is posted, so it has to be shown and answered here before the next refusal brings
    // its own.
    test::pumpPosted();
    EXPECT_FALSE (player.playItem (onMissingDisc.get()));
    test::pumpPosted();
    EXPECT_FALSE (inPlace.play (*uninstalled, cell, { 10, 10, 100, 60 }));

    // Three failures in a row must leave the player able to open a good item.
    ASSERT_TRUE (player.playItem (item (movie).get()));
    player.startPlaying();
    EXPECT_TRUE (player.isMoviePlaying());
}

TEST_F (Players, TellOfAMissingSoundBeforeADownloadPlaysWithoutIt)
{
    // Puts a path without a file into the shared field and restores the old value at the end of
    // the test.
    const juce::ScopedValueSetter<juce::String> missing (PreviewLine::soundFile,
                                                         test::temporaryFolder().getChildFile ("gone.mp3").getFullPathName());
    const auto video = item (movie, kTzDownloads);
    // Two answers, one for the large player and one for the cell.
    test::ModalAnswers answers ({ test::saying ("not found"), test::saying ("not found") });

    // The movie itself is there, so selecting it succeeds. The first start gives way to the
    // notice, and only the second one plays the movie without its sound.
    ASSERT_TRUE (player.playItem (video.get()));
    player.startPlaying();    // as a list does with what is chosen
    test::pumpPosted();
    EXPECT_FALSE (player.isMoviePlaying());
    player.startPlaying();
    EXPECT_TRUE (player.isMoviePlaying());

    juce::Component cell;
    InPlacePlayer inPlace;
    // The cell player tells of the same gap with the second answer, and doesn't play.
    EXPECT_FALSE (inPlace.play (*video, cell, { 10, 10, 100, 60 }));
}

TEST_F (Players, StreamWhatIsNotOnThisMachineAndKeepItWhenAsked)
{
    std::atomic<int> status { 200 };
    File served = movie;
    // Status and file are captured by reference, so writing to them below changes what later
    // requests get.
    const test::WebServer server ([&] (auto&) { return test::WebServer::Answer { .status = status, .file = served }; });
    PreviewLine::address = server.address ("DB0101.mov");
    auto& streamOption = KvUserPreferences::getInstance()->general().streamOption;
    const juce::ScopedValueSetter<int> keep (streamOption, 2);

    auto onWeb = item (movie);
    onWeb->productData->option = kPreviewsOnWeb;
    ASSERT_TRUE (player.playItem (onWeb.get()));
    // Selecting a web item alone starts nothing; the position moves only after startPlaying.
    EXPECT_TRUE (player.isMovieStopped());
    player.startPlaying();
    EXPECT_TRUE (pumpUntil ([&] { return positions (player).getValue() > 0.1; }));
    EXPECT_NEAR (positions (player).getMaximum(), 3, 0.1);

    const auto kept = K3MovieDownloadStack::getKeptFile (*onWeb->productData);
    // An empty download list means the copy is complete. Comparing earlier could meet half a file.
    ASSERT_TRUE (pumpUntil ([] { return K3MovieDownloadStack::GetInstance()->getNumRows() == 0; }));
    EXPECT_TRUE (kept.hasIdenticalContentTo (movie));
    // The server refuses from here on, so the next playItem can succeed only with the kept copy.
    status = 404;
    ASSERT_TRUE (player.playItem (onWeb.get()));    // from here, now
    EXPECT_GT (positions (player).getMaximum(), 2);

    // With neither copy nor server nothing is left to play. The result of playItem isn't checked,
    // as the failure may show only after the start; the test waits for playing to end.
    kept.deleteFile();
    player.playItem (onWeb.get());
    player.startPlaying();
    EXPECT_TRUE (pumpUntil ([&] { return ! player.isMoviePlaying(); }));

    // Sounds and pictures likewise
    for (const auto& [other, line] : { std::pair (sound, kStrumvault), std::pair (still, kSwoopets) })
    {
        // The movie's part, and each round of this loop, ends with 404, so the server has to be
        // set to deliver again.
        status = 200;
        served = other;
        PreviewLine::address = server.address (other.getFileName());
        auto otherOnWeb = item (other, line);
        otherOnWeb->productData->option = kPreviewsOnWeb;
        ASSERT_TRUE (player.playItem (otherOnWeb.get())) << other.getFileName();
        ASSERT_TRUE (pumpUntil ([] { return K3MovieDownloadStack::GetInstance()->getNumRows() == 0; }));
        // As with the movie, the second selection has only the kept copy to open.
        status = 404;
        EXPECT_TRUE (player.playItem (otherOnWeb.get())) << other.getFileName();
    }

    // Removed while the server is still up, since that goes only at the end of the scope. No
    // downloads pass on to later tests.
    delete K3MovieDownloadStack::GetInstance();
}

TEST_F (Players, ShowThePictureOfASharedPresetInPlaceOfTheItem)
{
    LinePlayers::get().newItemPlayer = [] { return std::make_unique<TzDownloadPlayer>(); };
    const auto file = test::temporaryFolder().getChildFile ("preset.png");
    juce::Image green (juce::Image::RGB, 200, 200, false);
    green.clear (green.getBounds(), juce::Colours::lime);
    // The stream lives until the end of this statement, so the file is written and closed before
    // the player reads it. PNG loses nothing, which allows the exact comparison of lime below.
    juce::PNGImageFormat().writeImageToStream (green, *file.createOutputStream());

    ASSERT_TRUE (player.playItem (item (movie).get()));
    player.startPlaying();
    // Takes the place of a running movie, which must stop rather than play on behind the picture.
    player.LoadTzPlayerForCommunityBrowser (file);
    EXPECT_FALSE (player.isMoviePlaying());
    EXPECT_EQ (test::picture (player).getPixelAt (300, 200), juce::Colours::lime);

    // A picture that doesn't exist yet must clear the former one, or the user would see the wrong
    // preset.
    player.LoadTzPlayerForCommunityBrowser (file.getSiblingFile ("not yet here.png"));
    EXPECT_NE (test::picture (player).getPixelAt (300, 200), juce::Colours::lime);
}

TEST_F (Players, LinesBringPlayersOfTheirOwn)
{
    const auto text = [&] (const char* part)
    {
        return test::findComponent (player,
                                    [=] (auto& c)
                                    {
                                        auto* label = dynamic_cast<juce::Label*> (&c);
                                        return label != nullptr && label->getText() == part;
                                    });
    };
    const auto folder = test::temporaryFolder();
    const auto song = folder.getChildFile ("song.lhm"), font = folder.getChildFile ("font.mov");
    // Creates an empty file, enough to be found; the openSong given below ignores its content. The
    // test writes no font.mov at all, as FontPlayer takes any item.
    song.create();

    EXPECT_FALSE (player.playItem (item (song).get()));    // nobody plays it yet
    LinePlayers::get().openSong = [] (const File&, KvBatchItemDS&) { return std::make_unique<Song>(); };
    ASSERT_TRUE (player.playItem (item (song).get()));
    player.startPlaying();
    // Song's length of 90.5 splits into 1 times 60, then 30, and a half that shows as 30 of 60.
    EXPECT_NE (text ("01:30:30"), nullptr);
    EXPECT_TRUE (pumpUntil ([&] { return positions (player).getValue() == 1; }));
    // Songs use the player's own slider, in contrast to the item player below, which covers the
    // whole area and leaves the slider no room.
    EXPECT_FALSE (positions (player).getBounds().isEmpty());

    juce::Component cell;    // of a grid, where songs stand among other items
    InPlacePlayer inPlace;
    EXPECT_TRUE (inPlace.play (*item (song), cell, { 10, 10, 100, 60 }));

    LinePlayers::get().newItemPlayer = [] { return std::make_unique<FontPlayer>(); };
    ASSERT_TRUE (player.playItem (item (font).get()));
    player.startPlaying();
    EXPECT_TRUE (player.isMoviePlaying());
    EXPECT_EQ (player.GetTzDPlayer()->getBounds(), player.getLocalBounds());
    EXPECT_TRUE (positions (player).getBounds().isEmpty());

    ASSERT_TRUE (player.playItem (item (movie).get()));
    // FontPlayer still claims to play, as nothing resets it. The answer must therefore come from
    // the newly selected movie, and the item player has to be hidden.
    EXPECT_FALSE (player.isMoviePlaying());
    EXPECT_FALSE (player.GetTzDPlayer()->isVisible());
}

TEST_F (Players, CellsPlayOneAtATimeAsLongAsTheyAreSeen)
{
    // Locals go in reverse order: the in-place player first, while its cells still exist, and the
    // window last.
    juce::Component window, first, second;
    InPlacePlayer inPlace;

    for (auto* cell : { &first, &second })
        window.addAndMakeVisible (cell);

    window.setSize (400, 200);
    // A component counts as showing only if its top parent is on the desktop, so the cells need a
    // real window here.
    window.addToDesktop (0);
    window.setVisible (true);

    ASSERT_TRUE (inPlace.play (*item (movie), first, { 10, 10, 100, 60 }));
    // Playing in the second cell takes the player away from the first. Hiding that cell, or
    // opening a modal dialog further down, then ends playback without a call from the test.
    ASSERT_TRUE (inPlace.play (*item (movie), second, { 10, 10, 100, 60 }));
    EXPECT_TRUE (inPlace.isIn (second));
    second.setVisible (false);
    EXPECT_TRUE (pumpUntil ([&] { return ! inPlace.isIn (second); }));

    ASSERT_TRUE (inPlace.play (*item (movie), first, { 10, 10, 100, 60 }));
    FakeWindow dialog ("Preferences", true);
    dialog.enterModalState();
    EXPECT_TRUE (pumpUntil ([&] { return ! inPlace.isIn (first); }));
}

TEST_F (Players, HundredQuickSelectionsLeaveNothingOpen)
{
    const auto select = [&] (const File& file)
    {
        // A failed assertion leaves only this lambda, so the loop below would go on to the next
        // selection.
        ASSERT_TRUE (player.playItem (item (file).get()));
        player.startPlaying();
        test::pumpPosted();
    };

    // The first load may start threads and open files that stay for the life of the process. One
    // round before counting keeps them out of the comparison.
    select (movie);
    player.unloadMovie();
    const int threads = countEntries ("/proc/self/task"), files = countEntries ("/proc/self/fd");

    for (int i = 0; i < 100; ++i)
        select (i % 3 == 0 ? movie : i % 3 == 1 ? sound : still);

    // The loop ends with i = 99, which is a movie again, so one is still open until this call.
    player.unloadMovie();
    EXPECT_TRUE (pumpUntil ([&] { return countEntries ("/proc/self/task") <= threads; })) << "those that have ended go in a moment";
    EXPECT_LE (countEntries ("/proc/self/fd"), files);
}

TEST_F (Players, NoticesStayAwayOnceTheUserHasHadEnough)
{
    auto& preferences = KvUserPreferences::getInstance()->general();

    for (auto notice : { &GeneralPreferences::notifyOnPreviewsNotInstall, &GeneralPreferences::notifyWhenNotConnectedToInternet })
    {
        PreviewSource source;
        source.problem = "There is none.";
        source.wantsToKnow = notice;
        // There is one answer for two problems. It ticks the box and confirms; the second
        // tellProblem must then open no dialog.
        test::ModalAnswers answers { { [] (juce::Component& dialog)
        {
            test::find<juce::ToggleButton> (dialog)->setToggleState (true, juce::sendNotification);
            test::ModalAnswers::click ("OK") (dialog);
        } } };
        tellProblem (source);
        tellProblem (source);
        EXPECT_FALSE (preferences.*notice);
        // The preferences are shared, so the notice is switched on again for later tests.
        preferences.*notice = true;
    }
}
