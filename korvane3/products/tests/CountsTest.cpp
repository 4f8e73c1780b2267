// Number sequences: their timeline, and what is seen and heard when.
#include "CategoryRoad.h"
#include "PanelControls.h"
#include "WizardRoad.h"
#include <korvane3/data/queries/ItemColumns.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/counts/Tickfall.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/remixer/panels/VideoSettingsPreset.h>
#include <testkit/Dialogs.h>
#include <kit/ProductNumbers.h>

using juce::File;
using Settings = KvTickfallSettings;

namespace
{
    // Throws std::bad_cast for an item of another kind, which fails the test at once.
    Settings& settingsOf (KvBatchItemDS& item)    { return dynamic_cast<Settings&> (*item.itemSettings); }

    struct Counts : LineRoad
    {
        static KvFacade& facade()    { return facadeOf (kKinetilesPro); }
    };

    // The count's grey is half the number of its frame. The wipe is red and the revealer green, both on the left only. Each sound has
    // one level.
    File makeDisc()
    {
        // Stands in for the installed volume, with small pictures and plain colours whose values
        // can be worked out for any frame.
        const auto disc = test::temporaryFolder().getChildFile ("disc"), sources = disc.getChildFile ("Source");
        // The clip counts down from 10 with 30 frames to a number: 10 has the frames 0 to 29, 9
        // has 30 to 59 and 8 has 60 to 89. The halves are whole numbers, so frames 88 and 89 are
        // both 44.
        writeMovie (sources.getChildFile ("Tickfalls/TF0101.mov"), 64, 36, 360, [] (int, int frame) { return grey (frame / 2); });
        writeMovie (sources.getChildFile ("Revealers/TF0102.mov"), 64, 36, 20, [] (int x, int) { return x < 32 ? 0xff00ff00 : 0; });
        writeMovie (sources.getChildFile ("Wipes_HD/TF0103.mov"), 64, 36, 20, [] (int x, int) { return x < 32 ? 0xffff0000 : 0; });
        sources.getChildFile ("NWX").createDirectory();

        // The levels are chosen so that sums tell which sounds overlap: 0.3 can only be "Close"
        // with "Ticks", and 0.6 only "Ticks" with "Open". Being constant, a level is also the peak
        // of any stretch of it.
        for (const auto& [name, level] : { std::pair ("Close", "0.1"), { "Ticks", "0.2" }, { "Open", "0.4" } })
            ffmpeg ({ "-f", "lavfi", "-i", juce::String ("aevalsrc=") + level + "|" + level + ":s=48000:d=1" },
                    sources.getChildFile (juce::String ("NWX/NWX_") + name + ".wav"));

        return disc;
    }
}

TEST_F (Counts, RunUpwardsWithEachSoundAtItsMove)
{
    const auto disc = makeDisc();

    // Rendering with and without fields, from a copied item and from one that went through a saved
    // list, must give the same movie.
    for (const auto fields : { NoField, LowerField })
        for (const bool isFromList : { false, true })
        {
            SCOPED_TRACE (testing::Message() << "fields " << fields << (isFromList ? ", from a list" : ""));
            auto item = firstOf (kKinetilesPro, "Tickfalls");
            auto& s = settingsOf (*item);
            s.SetStartCount (8);
            s.SetEndCount (10);
            s.SetInMove (Settings::wipeIn);
            s.SetOutMove (Settings::revealOut);
            useCanvas (s, 64, 36);
            engineOf (*item)._fieldOption = fields;
            // The item that s refers to is replaced here, so s must not be used below.
            item = isFromList ? saveAndLoad (*item) : item->createCopy();

            ASSERT_TRUE (item->productData->isValidPath (disc.getFullPathName()));
            ASSERT_EQ (render (facade(), *item, disc), "done");
            const auto movie = outputOf (*item);
            // The three numbers take 90 frames, 9 to 98. The moves reach 9 frames before them and
            // 10 after, which makes 109.
            ASSERT_EQ (media::MovieReader (movie).info().frames, 109);

            // The 8 ends with the clip's frame 89, the 10 begins with its first.
            for (const int y : { 18, 19 })
            {
                // Column 48 is in the right half, which the moves leave clear. Frame 9 shows the
                // clip's frame 89 and so (98 - 9) / 2 = 44, and frame 98 shows its first with 0:
                // the clip runs backwards to count upwards.
                for (const int frame : { 9, 50, 98 })
                    EXPECT_NEAR (pixelOf (movie, frame, 48, y).getRed(), (98 - frame) / 2, 0) << frame;

                EXPECT_TRUE (pixelOf (movie, 8, 48, y).isTransparent() && pixelOf (movie, 99, 48, y).isTransparent());
                // Column 16 is covered by the wipe's 20 frames, 0 to 19. In frame 20 the count is
                // seen there, with the clip's frame 98 - 20 = 78 and so grey 39.
                EXPECT_EQ (pixelOf (movie, 19, 16, y).getARGB(), 0xffff0000);
                EXPECT_EQ (pixelOf (movie, 20, 16, y).getARGB(), grey (39));
                EXPECT_EQ (pixelOf (movie, 88, 16, y).getARGB(), 0xff00ff00);
            }

            const auto sound = soundOf (movie);

            // At 0.1 s the first move is heard alone, at 0.5 s the ticks have joined it, and in
            // between the moves they are alone. At 3.1 s the last move sounds with them, and at
            // 3.4 s by itself.
            for (const auto& [second, level] : { std::pair (0.1, 0.1), { 0.5, 0.3 }, { 1.2, 0.2 }, { 2.8, 0.2 }, { 3.1, 0.6 },
                                                 { 3.4, 0.4 } })
                EXPECT_NEAR (peakOf (sound, second, second + 0.02), level, 0.02) << second;
        }
}

TEST_F (Counts, FindTheirPlaceInTheClip)
{
    struct Case { int start, end; Settings::InMove in; Settings::OutMove out; float stretch; int startTime, first, last, duration; };

    // The first case uses the whole clip: 368 - 9 + 1 = 360 frames. From 5 on, the five numbers 10
    // to 6 are skipped, which puts the clip's start at -5 * 30 = -150. Stretched to 200 percent
    // that is 300 frames, and with the wipe's lead doubled to 18 the start is 18 - 300 = -282.
    for (const auto& c : { Case { 10, Settings::base, Settings::revealIn, Settings::wipeOut, 100, 9, 9, 368, 379 },
                           Case { 5, 1, Settings::noInMove, Settings::noOutMove, 100, -150, 0, 149, 149 },
                           Case { 5, 1, Settings::wipeIn, Settings::wipeOut, 200, -282, 18, 316, 337 } })
    {
        const auto item = firstOf (kKinetilesPro, "Tickfalls");
        auto& s = settingsOf (*item);
        s.SetStartCount (c.start);
        s.SetEndCount (c.end);
        s.setStretch (c.stretch, nullptr);

        // The moves come from another item, as defaults do.
        const auto other = firstOf (kKinetilesPro, "Tickfalls");
        settingsOf (*other).SetInMove (c.in);
        settingsOf (*other).SetOutMove (c.out);
        // Takes over the moves of the other item, and the times must be worked out anew from them
        // with this item's own numbers and stretch.
        s.applySettingsToAll (*other, *item);

        const auto& count = s.layer (Settings::countLayer);
        EXPECT_EQ (std::tuple (count.startTime, count.inPoint, count.outPoint, (int) s.composition->duration),
                   std::tuple (c.startTime, c.first, c.last, c.duration));
        // Points are frame numbers from 0, so the last one is one less than the duration.
        EXPECT_EQ ((int) s.outPoint, c.duration - 1);
        EXPECT_EQ (s.layer (Settings::inLayer).visible, c.in != Settings::noInMove);
        EXPECT_EQ (s.isHeard (Settings::outLayer), c.out != Settings::noOutMove);
        EXPECT_EQ (s.previewState, 1);
    }
}

TEST_F (Counts, RestAtTheirFirstNumber)
{
    // A single number, as from 3 to 3, has the last move close behind it and so rests earlier than
    // one that is followed by others.
    for (const auto& [start, end, frame] : { std::tuple (5, 1, 37), { 3, 3, 28 }, { 2, 9, 37 } })
    {
        // It is uncovered, and what comes next isn't there yet.
        const auto item = firstOf (kKinetilesPro, "Tickfalls");
        EXPECT_FALSE (settingsOf (*item).countsOtherwise());
        settingsOf (*item).SetStartCount (start);
        settingsOf (*item).SetEndCount (end);
        EXPECT_EQ (settingsOf (*item).getFrameAtRest (*item->productData), frame) << start;
    }

    const auto wipe = firstOf (kKinetilesPro, "Wipes_HD");
    // A move without a count rests halfway through its 20 frames.
    EXPECT_EQ (settingsOf (*wipe).getFrameAtRest (*wipe->productData), 10);
}

TEST_F (Counts, AreNoPartOfAPresetWhichSaysSo)
{
    const auto item = firstOf (kKinetilesPro, "Tickfalls");
    KvGlobalVideoSettingsComp all;
    all.setItemBatchData (item.get());
    // Here the numbers are still the defaults and nothing is lost, so the first save brings no
    // message. Once the start is changed, the second one does.
    test::find<PresetChooser> (all)->onSaved();
    settingsOf (*item).SetStartCount (5);
    const test::ModalAnswers answers { { test::saying ("The preset has the canvas and the format, but not the numbers that it counts.") } };
    test::find<PresetChooser> (all)->onSaved();
}

// The catalog's document can name any item as the sound of another, and the item itself.
TEST_F (Counts, StayInListsWhateverIsNamedAsTheirSound)
{
    const auto itemNumber = [] (const char* category) { return firstOf (kKinetilesPro, category)->productData->itemIdentifier; };
    const int count = itemNumber ("Tickfalls");
    auto columns = ItemColumns::ofItem (count);
    const auto row = KorvaneDB::select (SqlStatement ("SELECT * FROM Products_Data_Table WHERE itemIdentifier = ?", count));
    // Kept to put the catalog back at the end.
    const auto before = row[0].text (ItemColumns::nameOf (columns.getKeys().indexOf ("audio_file")).c_str());

    // The second round names the item as its own sound. Loading it must come to an end and not
    // follow the reference for ever.
    for (const int named : { itemNumber ("Wipes_HD"), count })
    {
        ASSERT_TRUE (columns.setValue (count, "audio_file", juce::String (named)));
        EXPECT_EQ (saveAndLoad (*firstOf (kKinetilesPro, "Tickfalls"))->productData->getItemID(), "TF0101");
    }

    ASSERT_TRUE (columns.setValue (count, "audio_file", before));
}

TEST_F (Counts, AMoveIsAnItemByItself)
{
    // The moves can be added without a count, each with the height of its own format.
    for (const auto& [category, height] : { std::pair ("Revealers", 1080), { "Wipes_HD", 1080 }, { "Wipes_SD", 486 } })
    {
        SCOPED_TRACE (category);
        const auto item = saveAndLoad (*firstOf (kKinetilesPro, category));
        EXPECT_EQ (settingsOf (*item).composition->height, height);

        const auto found = findPreview (*item);
        // The preview has no sound file beside the movie, and that is not reported as a problem.
        EXPECT_TRUE (found.movie.existsAsFile() && found.sound == File() && found.problem.isEmpty());

        useCanvas (settingsOf (*item), 64, 36);
        ASSERT_EQ (render (facade(), *item, discOf (*item)), "done");
        EXPECT_EQ (media::MovieReader (outputOf (*item)).info().frames, 20);
        // Column 60 is clear in the first frame and covered by the middle of the move.
        EXPECT_TRUE (pixelOf (outputOf (*item), 0, 60).isTransparent() && pixelOf (outputOf (*item), 10, 60).isOpaque());
        EXPECT_GT (peakOf (soundOf (outputOf (*item)), 0, 0.5), 0.05f);
    }
}

TEST_F (Counts, StartTheWizardWithFieldsOnlyWhereTheCanvasHasThem)
{
    // Pictures of 1080 lines can be interlaced and keep their fields, but for 720 lines there is
    // no interlaced format.
    for (const auto& [height, fields] : { std::pair (1080, LowerField), { 720, NoField } })
    {
        const auto item = firstOf (kKinetilesPro, "Tickfalls");
        settingsOf (*item).composition->height = height;    // that of the user's defaults
        dropImpossibleOutput (*item);
        EXPECT_EQ (engineOf (*item)._fieldOption, fields) << height;
    }
}

TEST_F (Counts, AMissingMoveLeavesTheListReadable)
{
    const auto item = firstOf (kKinetilesPro, "Tickfalls");
    auto bare = std::make_unique<KvTickfallProductData> (kKinetilesPro);
    // Copies only the part that all videos have. What the line adds, such as the moves of the
    // count, stays as the constructor left it.
    static_cast<KvVideoProductData&> (*bare) = static_cast<const KvVideoProductData&> (*item->productData);
    bare->categoryId = "Tickfalls";
    item->productData = std::move (bare);

    const auto loaded = saveAndLoad (*item);
    useCanvas (settingsOf (*loaded), 64, 36);
    // The list could still be loaded, and only rendering reports what is missing, with the item's
    // name.
    EXPECT_EQ (render (facade(), *loaded, discOf (*loaded)),
               "Rendering failed. The catalog lacks a move of " + loaded->productData->getItemID() + ".");

    // Without moves nothing is missing any more, so the same item can be rendered.
    settingsOf (*loaded).SetInMove (Settings::noInMove);
    settingsOf (*loaded).SetOutMove (Settings::noOutMove);
    EXPECT_EQ (render (facade(), *loaded, discOf (*loaded)), "done");
}

TEST_F (Counts, TheSoundOfAMoveComesBackWithIt)
{
    const auto item = firstOf (kKinetilesPro, "Tickfalls"), wipe = firstOf (kKinetilesPro, "Wipes_SD");
    KvTickfallCountComponent count;
    KvTickfallNWXComponent sounds;
    // The sounds panel is told of changes in the count panel, which is how choosing "None" there
    // reaches the toggle here.
    count.addTarget (&sounds);
    count.setItemBatchData (item.get());
    sounds.setItemBatchData (item.get());
    const auto& toggle = named<juce::ToggleButton> (sounds, "In Move");
    EXPECT_EQ (named<juce::ComboBox> (count, "End Count").getNumItems(), 12);

    choose (count, "In Move", "None");
    EXPECT_FALSE (toggle.isEnabled() || toggle.getToggleState());
    // The toggle was switched off by the missing move and not by the user, so it comes back on by
    // itself.
    choose (count, "In Move", "Wipe");
    EXPECT_TRUE (toggle.isEnabled() && toggle.getToggleState());

    count.setItemBatchData (wipe.get());
    sounds.setItemBatchData (wipe.get());
    EXPECT_FALSE (count.shown);
    // A move by itself has no count to be heard with it, so switching off its sound makes the
    // whole item silent.
    named<juce::ToggleButton> (sounds, "Out Move").setToggleState (false, juce::sendNotification);
    EXPECT_TRUE (settingsOf (*wipe).disableAudio);
}

namespace { struct CountWizard : WizardRoad {}; }

TEST_F (CountWizard, LeadsToAFileAndKeepsDefaultsForItsKind)
{
    ASSERT_TRUE (installDemoVolumes());
    // Adds the first item of the category to the batch list and returns the settings of the item
    // in the list, not those of a copy.
    const auto add = [] (const char* category) -> Settings&
    {
        panel().addBatchItem (*listCategory (kKinetilesPro, category)->getFirst(), false, true);
        return settingsOf (*panel().getBatchListItems().back());
    };

    useCanvas (add ("Tickfalls"), 64, 36);
    KvStateManager::getInstance()->setActiveWindowState (kSettingsCard);

    test::ModalAnswers answers { { [] (juce::Component& window)
    {
        auto& wizard = dynamic_cast<WzrdDialog&> (window);
        const auto set = [&] (const char* name, bool isOn)
        {
            // Names such as "In Move" occur on more than one tab, so only a button that is showing
            // counts.
            auto* button = test::findComponent (wizard, [=] (auto& c) { return c.getName() == name && c.isShowing(); });
            dynamic_cast<juce::Button&> (*button).setToggleState (isOn, juce::sendNotification);
        };

        wizard.body.GoToTabNumber (1);
        choose (wizard, "Start Count", "8");
        choose (wizard, "End Count", "9");
        wizard.body.GoToTabNumber (2);
        set ("Wipe In", true);
        // On this tab the button drops the move itself. On the next one "In Move" only silences
        // the wipe, which is still seen.
        set ("Out Move", false);
        wizard.body.GoToTabNumber (3);
        set ("In Move", false);
        wizard.body.GoToTabNumber (4);
        wizard.body.GoToTabNumber (5);

        // The last tab sums up what was chosen on the others.
        for (const auto* text : { "Up, 8 to 9", "Wipe In", "None" })
            EXPECT_TRUE (shows (wizard, text)) << text;

        test::ModalAnswers::click ("Add to Batch List") (wizard);
    } } };
    send (Event::showWizard);

    ASSERT_EQ (panel().getBatchListCount(), 2);
    // A copy, so that the place to save to doesn't change in the batch list.
    auto item = panel().getBatchListItems().back()->createCopy();
    item->outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    ASSERT_EQ (LineRoad::render (Counts::facade(), *item, makeDisc()), "done");
    // From 8 to 9 the clip runs backwards from its frame 89, which is grey 44, on the right half.
    // The wipe still covers the left.
    EXPECT_EQ (pixelOf (outputOf (*item), 9, 48).getARGB(), grey (44));
    EXPECT_EQ (pixelOf (outputOf (*item), 9, 16).getARGB(), 0xffff0000);
    // The wipe would be heard here, and the ticks begin only after it.
    EXPECT_LT (peakOf (soundOf (outputOf (*item)), 0, 0.25), 0.01f);

    KvUserPreferences::getInstance()->setDefaultSettingsForProduct (*item);
    // The copy is let go before the program that it came from ends.
    item.reset();
    app->shutdown();
    start();
    const auto& later = add ("Tickfalls");
    // The moves and the silenced sound are kept as defaults, but not the numbers: the start is 10
    // again and not 8.
    EXPECT_EQ (std::tuple (later.inMove, later.outMove, later.startCount, later.isHeard (Settings::inLayer)),
               std::tuple (Settings::wipeIn, Settings::noOutMove, 10, false));
    // Another category has defaults of its own, so the small canvas of the count doesn't reach it.
    EXPECT_EQ (add ("Wipes_HD").composition->width, 1920);
}
