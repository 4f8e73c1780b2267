// The panels of the settings card change the item that they show, and nothing by showing it.
#include "PanelControls.h"
#include "TestLines.h"
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/products/backgrounds/SwoopetsHD.h>
#include <korvane3/products/kit/AudioSettingsPage.h>
#include <korvane3/remixer/panels/ClipOutputPanel.h>
#include <korvane3/remixer/panels/ClipSettingsPanel.h>
#include <korvane3/remixer/panels/VideoSettingsPreset.h>
#include <korvane3/remixer/wizard/CanvasSetting.h>
#include <kit/ProductNumbers.h>
#include <kit/database/PresetsDB.h>
#include <widgetry/SkinTooltipWindow.h>

using juce::ComboBox;
using juce::KeyPress;
using test::ModalAnswers;

namespace
{
    // Goes down a menu and takes the entry there.
    ModalAnswers::Answer takeEntry (int number)
    {
        // The number counts presses of the down key before return: 1 takes the first entry of a
        // menu where nothing is highlighted yet, 0 takes whatever is highlighted already, as after
        // the right key has opened a submenu.
        return [=] (juce::Component& menu)
        {
            for (int i = 0; i < number; ++i)
                menu.keyPressed (KeyPress (KeyPress::downKey));

            menu.keyPressed (KeyPress (KeyPress::returnKey));
        };
    }

    // Fixture with one video item that both panels show. The panels are targets of each other, and
    // the fixture is a further target of the settings, so it records what they send. The item is
    // declared before the panels, because they hold a plain pointer to it and must be destroyed
    // first.
    struct Panels : TestLines, KvSettingsTarget
    {
        Panels()
        {
            PresetsDB::addPresetRecord ({ "Video Canvas", "720,486,0.9,29.97", "NTSC", 0 });
            // The value holds the field option, the kind of alpha (2 is premultiplied), the format
            // and then the string of the engine's settings, in the order in which
            // AnOutputPresetIsShownByItsValues puts one together.
            PresetsDB::addPresetRecord ({ "Video Output",
                                          "3,2,9,0$3$720$486$399$29.969999$1$0$0$1347307366$#####$0$97$0$1633903461$21$1633903461$32$",
                                              "Pictures", 0 });
            item = make (kSwoopetsHD);
            video().hasSoundEffect = true;
            settings.setItemBatchData (item.get());
            output.setItemBatchData (item.get());
            // The targets are joined after both panels have their item, so what a panel sends
            // while it is filled finds no receiver yet.
            settings.addTarget (&output);
            output.addTarget (&settings);
            settings.addTarget (this);
        }

        // With it in the catalog, the program of a later test would take its own presets for written.
        ~Panels() override    { PresetsDB::deletePresetRecord (PresetsDB::getPresetRecord ("Video Output").back()); }

        // Builds an item in the order its parts depend on each other: first the record with the
        // measures of the clip, then the item settings and output settings, which the facade fits
        // to that record. Tests also call it for other products.
        static std::unique_ptr<KvBatchItemDS> make (ProductTypes type)
        {
            auto made = std::make_unique<KvBatchItemDS>();
            auto& facade = facadeOf (type);
            made->productData = facade.newRecord();
            made->productData->itemId = "Clip";

            // A record that isn't one of a video gives null here and stays as newRecord made it.
            // The 300 frames at 29.97 are the ten seconds on which the times in the tests below
            // rest.
            if (auto* clip = dynamic_cast<KvVideoProductData*> (made->productData.get()))
            {
                clip->width = 1920;
                clip->height = 1080;
                clip->frames = 300;
                clip->originalFps = 29.97;
            }

            made->itemSettings = facade.getDefaultItemSettingsForUserPrefs();
            facade.getItemSettingsForBatch (*made->productData, *made->itemSettings);
            made->outputSettings = facade.getOutputSettingsForBatch (*made->productData);
            made->outputSettings->applyDefaultOutputSettings();
            // The flag lives in a singleton that outlasts the test, so it is cleared as the last
            // step. From here on isAltered() tells of the panels and the test, not of the
            // building; a further call of make() clears it again.
            KvStateManager::getInstance()->setBatchAltered (false);
            return made;
        }

        // Keeps each code in the order of arrival. The value is read for durationChanged alone,
        // and one without a value counts as 0.
        void handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&) override
        {
            messages.push_back (code);

            if (code == SettingsMessage::durationChanged)
                ratio = data.valueOr (0.0f);
        }

        // Both casts go to references, so an item of another kind throws std::bad_cast instead of
        // giving a null pointer.
        KvVideoItemSettings& video()       { return dynamic_cast<KvVideoItemSettings&> (*item->itemSettings); }
        KvVideoOutputSettings& written()   { return dynamic_cast<KvVideoOutputSettings&> (*item->outputSettings); }
        // Reads the composition, not the labels, so a test can tell a change of the item from a
        // change of the display.
        juce::Point<int> canvas()          { return { video().composition->width, video().composition->height }; }
        static bool isAltered()            { return KvStateManager::getInstance()->isBatchAltered(); }

        std::unique_ptr<KvBatchItemDS> item;
        KvVideoRemixerSettings settings;
        KvVideoRemixerOutput output;
        std::vector<int> messages;
        // New length divided by the old one, as last reported: from 300 to 600 frames it is 2.
        float ratio = 0;
    };
}

TEST_F (Panels, ShowAnItemWithoutChangingIt)
{
    // The constructor has already filled the panels, so this string can only reveal changes by
    // messages that are still posted. The altered flag was cleared before the filling and covers
    // both.
    const auto engine = written().engineSettings->SaveSettingsAsStr();
    test::pumpPosted();
    EXPECT_FALSE (isAltered());
    EXPECT_FALSE (item->edited);
    EXPECT_EQ (written().engineSettings->SaveSettingsAsStr(), engine);
    EXPECT_EQ (shown (settings, "Canvas Width"), "1920");
    // 300 frames count as 10 seconds and 00 ticks, since 29.97 is counted with 30 ticks to the
    // second.
    EXPECT_EQ (shown (settings, "Duration seconds") + ":" + shown (settings, "Duration ticks"), "10:00");

    // While rendering runs, neither panel may write to the item: the width of 400 and the other
    // format are both dropped.
    settings.RenderingProcessStarted();
    output.RenderingProcessStarted();
    type (settings, "Canvas Width", "400");
    choose (output, "saveAsCombo", "PNG Sequence");
    EXPECT_EQ (canvas(), juce::Point (1920, 1080));
    EXPECT_EQ (written().outputFormat, kFormatQuickTime);
}

TEST_F (Panels, AFormatHasItsOptionsAgainAfterALookAtAnother)
{
    // Looks the codec up anew at each call, because a change of format may give the item other
    // engine settings and a kept reference would then point to the old ones.
    const auto codec = [&]() -> media::MovieCodec& { return dynamic_cast<QuickTimeOutputSettings&> (*written().engineSettings)._mec; };
    codec().quality = 700;
    written().engineSettings->_shouldPremultiply = true;
    // The item is taken out and put back while the other format is chosen, so the options of the
    // first one must outlast the panel's hold on the item.
    choose (output, "saveAsCombo", "JPEG Sequence");
    output.setItemBatchData (nullptr);    // with "OK"
    output.setItemBatchData (item.get());
    choose (output, "saveAsCombo", "QuickTime Movie");
    EXPECT_EQ (codec().quality, 700);
    EXPECT_TRUE (written().engineSettings->_shouldPremultiply);
}

TEST_F (Panels, TheCanvasKeepsItsProportionsAndLimits)
{
    // Each row starts from the canvas that the row before it left. Results are cut, not rounded:
    // 1000 * 9 / 16 is 562.5 and gives 562. The ratio stays the original 16:9, as 1080 * 1000 /
    // 562 would give 1921 instead of 1920. A height of 4096 would need a width of 7281, so the
    // width stops at 4096 and pulls the height to 2304. A height of 0 becomes 20, and 20 * 16 / 9
    // is cut to 35.
    struct { const char *field, *text; int width, height; } edits[]
    {
        { "Canvas Width", "1280", 1280, 720 }, { "Canvas Width", "1000", 1000, 562 }, { "Canvas Height", "1080", 1920, 1080 },
        { "Canvas Width", "5000", 4096, 2304 }, { "Canvas Height", "4096", 4096, 2304 }, { "Canvas Height", "0", 35, 20 }
    };

    for (auto& edit : edits)
    {
        type (settings, edit.field, edit.text);
        EXPECT_EQ (canvas(), juce::Point (edit.width, edit.height)) << edit.field << edit.text;
        EXPECT_EQ (shown (settings, "Canvas Width"), juce::String (edit.width));
    }

    EXPECT_EQ (video().videoPreset, "Custom");
    EXPECT_TRUE (item->imageChanged && isAltered());

    // Without the proportions the width changes alone, and the height of 20 is left from the last
    // row of the table.
    named<juce::Button> (settings, "Canvas Aspect").setToggleState (false, now);
    type (settings, "Canvas Width", "500");
    EXPECT_EQ (canvas(), juce::Point (500, 20));

    // A narrow one is as wide as before when its height comes back.
    type (settings, "Canvas Width", "160");
    type (settings, "Canvas Height", "600");
    // The ratio to keep is that of this moment, 160 to 600. A height of 610 gives a width of 162;
    // going back from that rounded width would end at 159, so the ratio itself has to be
    // remembered.
    named<juce::Button> (settings, "Canvas Aspect").setToggleState (true, now);

    for (const auto* height : { "610", "600" })
        type (settings, "Canvas Height", height);

    EXPECT_EQ (canvas(), juce::Point (160, 600));

    choose (settings, "FPS", "25");
    EXPECT_EQ (video().composition->fps, 25);

    // A number above the range is cut to 2, a comma counts as a decimal point, and text that is no
    // number leaves the 1.42 from the row before.
    for (const auto& [typed, aspect] : { std::pair ("3", 2.0), { "1,42", 1.42 }, { "NTSC", 1.42 } })
    {
        named<ComboBox> (settings, "Aspect").setText (typed, now);
        EXPECT_EQ (video().composition->pixelAspect, aspect);
    }

    // Also when an item takes these settings
    video().useSourceResolution = true;
    // The flag for the source's resolution is set at this point, yet the aspect typed by hand must
    // still be there after the settings have passed between the item and its copy.
    named<ComboBox> (settings, "Aspect").setText ("0.9", now);
    const auto given = item->createCopy();
    item->itemSettings->applySettingsToAll (*given, *item);
    EXPECT_EQ (video().composition->pixelAspect, 0.9);
}

TEST_F (Panels, OldFormatsRefuseACanvas)
{
    // Set on the record itself, past the panel, so the test depends on nothing but the check of
    // the canvas.
    written().outputFormat = kFormatWindowsMedia;
    // The answer has to be in place before the edit, which brings up a message. After it both the
    // item and the label are back at the old width.
    ModalAnswers answers { { ModalAnswers::click ("OK") } };
    type (settings, "Canvas Width", "3000");
    EXPECT_EQ (canvas(), juce::Point (1920, 1080));
    EXPECT_EQ (shown (settings, "Canvas Width"), "1920");
}

TEST_F (Panels, TimesStayTheSameFrames)
{
    for (const auto* rate : { "15", "23.976", "24", "25", "29.97", "30" })
    {
        choose (settings, "FPS", rate);
        type (settings, "Start ticks", "10");
        // The text that is shown gets typed in again and must lead to the same frame. If the two
        // conversions rounded differently, an edit that changes nothing would move the start,
        // above all at rates such as 23.976.
        const auto first = video().inPoint;
        const auto text = shown (settings, "Start ticks");
        type (settings, "Start ticks", text.toRawUTF8());
        EXPECT_EQ (video().inPoint, first) << rate;
        EXPECT_EQ (text, "10");
    }

    type (settings, "Start ticks", "0");
    // The rate is 30 after the loop. 75 seconds would be 2250 frames, but a cross dissolve may
    // take half of the length at most, here 150 of 300.
    type (settings, "Cross Dissolve seconds", "75");
    EXPECT_EQ (video().crossDissolveNumFrames, 150);
    // Two seconds are 60 frames, and the out point is the last frame that belongs to the part, so
    // 59. The dissolve shrinks to 30 frames, one second.
    type (settings, "Duration seconds", "2");
    EXPECT_EQ (video().outPoint, 59);
    EXPECT_EQ (video().crossDissolveNumFrames, 30);
    EXPECT_EQ (shown (settings, "Cross Dissolve seconds"), "01");
    // 5 minutes and 2 seconds go beyond the clip and are cut to its 300 frames. The dissolve grows
    // back to 150, so the length that was asked for must be remembered apart from the one in use.
    type (settings, "Duration minutes", "5");
    EXPECT_EQ (video().outPoint, 299);
    EXPECT_EQ (video().crossDissolveNumFrames, 150) << "it was only too long for a moment";

    choose (settings, "FPS", "25");
    type (settings, "Cross Dissolve seconds", "75");
    EXPECT_EQ (video().crossDissolveNumFrames, 150);
    choose (settings, "FPS", "30");
    choose (settings, "FPS", "25");
    EXPECT_EQ (video().crossDissolveNumFrames, 150) << "another rate was only tried";
}

TEST_F (Panels, TabLeadsOnThroughATime)
{
    settings.setVisible (true);
    // A key press goes through the window's peer, which exists only once the panel is on the
    // desktop.
    settings.addToDesktop (0);
    auto& seconds = named<KvMyLabel> (settings, "Duration seconds");
    seconds.edit();
    seconds.getCurrentTextEditor()->setText ("2");
    settings.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::tabKey));
    // The label may end its editing by a later message, so the loop pumps until it does, for 5000
    // ms at most. Then the next label must be in editing, and the typed 2 seconds must have
    // arrived as 60 frames.
    EXPECT_TRUE (test::pumpUntil ([&] { return ! seconds.isBeingEdited(); }, 5000));
    EXPECT_TRUE (named<KvMyLabel> (settings, "Duration ticks").isBeingEdited());
    EXPECT_EQ (video().outPoint, 59);
}

TEST_F (Panels, ADurationBeyondTheClipIsAnswered)
{
    SkinTooltipWindow tips;
    settings.setSize (300, 400);
    settings.addToDesktop (0);
    settings.setVisible (true);
    type (settings, "Duration seconds", "5");
    EXPECT_FALSE (tips.isVisible());
    // Five seconds lie within the clip and bring no tip. Twenty don't: the tip appears and the
    // label shows the whole clip's 10 seconds, not the 5 from before.
    type (settings, "Duration seconds", "20");
    EXPECT_TRUE (tips.isVisible());
    EXPECT_EQ (shown (settings, "Duration seconds"), "10");
}

TEST_F (Panels, SpeedChangesTheLength)
{
    // Slow takes each frame twice, so 300 frames become 600 and the last one is 599. Frame
    // blending goes on with it and off again at normal speed.
    choose (settings, "Speed", "Slow");
    EXPECT_EQ (video().composition->duration, 600);
    EXPECT_EQ (video().outPoint, 599);
    EXPECT_EQ (ratio, 2);
    EXPECT_TRUE (video().hasFrameBlending);
    choose (settings, "Speed", "Normal");
    EXPECT_FALSE (video().hasFrameBlending);

    // These values are written past the panel, so the item is handed over again for the panel to
    // read them.
    video().inPoint = 31;
    video().outPoint = 148;
    video().hasCrossDissolve = true;
    video().crossDissolveNumFrames = 50;
    settings.setItemBatchData (item.get());

    // At Slow, frame 31 begins at 62 and frame 148 ends at 148 * 2 + 1 = 297. At Very Fast, 31 / 3
    // and 148 / 3 are cut to 10 and 49. Going back from those would give 30 and 149, so the return
    // to 31 and 148 needs the original points. The dissolve of 50 is cut to 20, half of the 40
    // frames left at Very Fast, and is 50 again afterwards.
    for (const auto& [speed, first, last] : { std::tuple ("Slow", 62, 297), { "Normal", 31, 148 }, { "Very Fast", 10, 49 },
                                                 { "Normal", 31, 148 } })
    {
        choose (settings, "Speed", speed);
        EXPECT_EQ (std::pair (video().inPoint, video().outPoint), std::pair ((float) first, (float) last)) << "the same part of the clip";
        EXPECT_EQ (video().crossDissolveNumFrames, std::min (50, (last - first + 1) / 2));
        settings.setItemBatchData (item.get());    // after "OK" in between
    }
}

TEST_F (Panels, APresetOfTheFormatSaysThatItLacksThePlaceOfAPicture)
{
    KvGlobalVideoSettingsComp all;
    // Calls the handler for a saved preset directly, without the menu and the dialog for the name.
    const auto saved = [&] (KvBatchItemDS& of)
    {
        all.setItemBatchData (&of);
        test::find<PresetChooser> (all)->onSaved();
    };

    // No answer is laid ready for these, since a preset made from a product's default settings
    // should be saved without a message.
    for (const auto line : { kSwoopetsHD, kKinetiles, kAnimbench, kKinetilesPro, kSlidewisps, kLayerbench, kUmbralets, kSwoopets,
                             kCutbench })
        saved (*make (line));

    auto& place = video().composition->GetLayerAt (0)->transformation;
    LayerUserData::of (*video().composition->GetLayerAt (0))->scaleType = kActualSize;    // as it is after an edit by hand

    for (auto* value : { &place.scale.value.x, &place.position.value.y })
    {
        // The setter puts the old value back at the end of each pass, so scale and position are
        // tried one at a time and each has to bring up the message by itself.
        const juce::ScopedValueSetter<double> changed (*value, 0.4);
        const ModalAnswers answers { { ModalAnswers::click ("OK") } };
        saved (*item);
    }
}

TEST_F (Panels, TheSoundEffectIsChosenAndStaysSo)
{
    // The product's record gets a sound, and the component then has something to offer and is
    // shown.
    dynamic_cast<KvSwoopetsHDProductData&> (*item->productData).sounds.add ("5");
    KvNoisewellComponent sounds;
    sounds.addTarget (&output);
    sounds.setItemBatchData (item.get());
    EXPECT_TRUE (sounds.shown);
    EXPECT_EQ (sounds.getSettingsComponentHeight(), 40);

    auto& none = dynamic_cast<juce::Button&> (*test::findComponent (sounds, [] (auto& c) { return c.getTitle() == "None"; }));
    none.setToggleState (true, now);
    none.onClick();
    // The choice reaches the layer of the composition and, through the target, the output panel,
    // whose track options have no use without sound.
    EXPECT_FALSE (video().composition->GetAudioLayerAt (0)->visible);
    EXPECT_FALSE (named<ComboBox> (output, "trackOptionsCombo").isEnabled());

    juce::MemoryOutputStream stored;
    juce::String message;
    video().writeSettingsToFile (stored, true, nullptr);
    // The stream doesn't copy the data, so the output it reads from has to stay alive and
    // unchanged until the reading is done.
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    const auto reopened = video().createItemSettingsObject();
    // Stops the test on failure, as the settings checked next would not have been filled.
    ASSERT_TRUE (reopened->readSettingsFromFile (in, message, true, kSwoopetsHD));
    EXPECT_TRUE (dynamic_cast<KvVideoItemSettings&> (*reopened).disableAudio);
}

TEST_F (Panels, FormatsDecideAboutSoundAndAlpha)
{
    // A movie can't hold this rate, so the sound goes to a file of its own and the entry for sound
    // in the movie is disabled. The earlier choice returns with 48 KHz.
    choose (settings, "Sample Rate", "96 KHz");
    EXPECT_EQ (video().audioSampleRate, 96000);
    EXPECT_EQ (written().getTrackOptions(), kSoundSeparate);
    EXPECT_FALSE (named<ComboBox> (output, "trackOptionsCombo").isItemEnabled (kSoundInMovie));

    choose (settings, "Sample Rate", "48 KHz");
    EXPECT_EQ (written().getTrackOptions(), kSoundInMovie) << "it was only tried";
    // The field option goes along to the next format. JPEG then premultiplies and locks the choice
    // of alpha, while PNG opens it again and starts with straight alpha.
    choose (output, "fieldOptionsCombo", "Upper (Odd)");
    choose (output, "saveAsCombo", "JPEG Sequence");
    EXPECT_EQ (written().getTrackOptions(), kSoundSeparate);
    EXPECT_EQ (written().engineSettings->_fieldOption, UpperField);
    EXPECT_TRUE (written().engineSettings->_shouldPremultiply);
    EXPECT_FALSE (named<ComboBox> (output, "AplhaTypeCombo").isEnabled());

    choose (output, "saveAsCombo", "PNG Sequence");
    EXPECT_FALSE (written().engineSettings->_shouldPremultiply);
    EXPECT_EQ (written().presetName, "Custom");

    // Chosen for PNG, and QuickTime is premultiplied too when it returns, although the item was
    // handed over again in between.
    choose (output, "AplhaTypeCombo", "Pre-multiplied");
    output.setItemBatchData (item.get());    // after "OK" in between
    choose (output, "saveAsCombo", "QuickTime Movie");
    EXPECT_TRUE (written().engineSettings->_shouldPremultiply);
    EXPECT_EQ (written().getTrackOptions(), kSoundInMovie);
    video().hasSoundEffect = false;
    choose (output, "saveAsCombo", "PNG Sequence");
    EXPECT_EQ (written().getTrackOptions(), kSoundInMovie) << "others may get it, which have a sound";
}

TEST_F (Panels, APresetIsKeptThoughItsItemIsLeftWhileItGetsItsName)
{
    settings.setSize (300, 400);
    settings.addToDesktop (0);
    settings.setVisible (true);
    // Takes the item out of the panel while the dialog for the name is open, and confirms the name
    // only then. Saving must not depend on the item still being shown.
    const auto leave = [this] (juce::Component& dialog)
    {
        settings.setItemBatchData (nullptr);
        ModalAnswers::click ("OK") (dialog);
    };
    const ModalAnswers answers { { takeEntry (1), leave } };
    test::find<KvImageToggleButton> (*test::find<PresetChooser> (settings))->onClick();
    EXPECT_TRUE (PresetsDB::getPresetRecord ("Video Canvas").back().presetName.startsWith ("Custom-"));
}

TEST_F (Panels, PresetsAreChosenKeptAndDeleted)
{
    auto& presets = *test::find<PresetChooser> (settings);
    auto& box = *test::find<LoadPresetsButton> (presets);
    const auto click = [] (juce::Button& button) { button.onClick(); };
    settings.setSize (300, 400);
    settings.addToDesktop (0);
    settings.setVisible (true);

    {
        // The answers are used up in their order, and the block ends them before the next set is
        // laid ready.
        ModalAnswers answers { { takeEntry (1) } };
        click (box);
    }
    EXPECT_EQ (canvas(), juce::Point (720, 486));
    EXPECT_EQ (video().composition->pixelAspect, 0.9);
    EXPECT_EQ (video().videoPreset, "NTSC");
    // The preset's proportions now hold: 1280 * 486 / 720 is 864.
    type (settings, "Canvas Width", "1280");
    EXPECT_EQ (canvas().y, 864);
    video().useSourceResolution = true;

    auto& menu = *test::find<KvImageToggleButton> (presets);
    {
        // First the menu's entry that keeps the settings, then the dialog with the name it
        // proposes. That name is made of size and rate; the value has width, height, pixel aspect
        // and rate.
        ModalAnswers answers { { takeEntry (1), ModalAnswers::click ("OK") } };
        click (menu);
    }
    const auto kept = PresetsDB::getPresetRecord ("Video Canvas").back();
    EXPECT_EQ (kept.presetName, "Custom-1280 x 864 (29.97)");
    EXPECT_EQ (kept.presetValue, "1280,864,0.9,29.97");
    EXPECT_EQ (video().videoPreset, kept.presetName);
    EXPECT_FALSE (video().useSourceResolution) << "other items that take these settings have the size of the preset";

    // Goes down to the second entry and opens its submenu. The takeEntry (0) that follows needs no
    // down key there, and "Yes" confirms the deletion. The item that bore the preset's name falls
    // back to "Custom".
    const auto deleteFirst = [] (juce::Component& m)
    {
        m.keyPressed (KeyPress (KeyPress::downKey));
        m.keyPressed (KeyPress (KeyPress::downKey));
        m.keyPressed (KeyPress (KeyPress::rightKey));
    };
    ModalAnswers answers { { deleteFirst, takeEntry (0), ModalAnswers::click ("Yes") } };
    click (menu);
    EXPECT_EQ (PresetsDB::getPresetRecord ("Video Canvas").size(), 1u);
    EXPECT_EQ (video().videoPreset, "Custom");

    // A preset may exceed the 4096 at which a typed width is cut.
    EXPECT_TRUE (presets.onChoose ({ "Video Canvas", "12000,3000,1,29.97", "Panorama" }));
    EXPECT_EQ (canvas(), juce::Point (12000, 3000));
}

TEST_F (Panels, AProgressiveCanvasHasNoFields)
{
    auto& presets = *test::find<PresetChooser> (settings);
    ASSERT_TRUE (presets.onChoose ({ "Video Canvas", "1920,1080,1,29.97", "1080" }));
    EXPECT_EQ (written().engineSettings->_fieldOption, LowerField);
    // A height of 720 is progressive, so the field option is cleared in the item and in the output
    // panel, whose box has to follow.
    ASSERT_TRUE (presets.onChoose ({ "Video Canvas", "1280,720,1,29.97", "720" }));
    EXPECT_EQ (written().engineSettings->_fieldOption, NoField);
    EXPECT_EQ (named<juce::ComboBox> (output, "fieldOptionsCombo").getText(), "None (Progressive)");

    // The ratio is 16:9, so this width brings the height back to 1080 and the fields with it.
    type (settings, "Canvas Width", "1920");    // only tried: the other one has them again
    EXPECT_EQ (written().engineSettings->_fieldOption, LowerField);
    EXPECT_EQ (named<juce::ComboBox> (output, "fieldOptionsCombo").getText(), "Lower (Even)");
    ASSERT_TRUE (presets.onChoose ({ "Video Canvas", "1280,720,1,29.97", "720" }));

    // The leading 3 asks for the lower field. On 720 lines the canvas wins and there is none; on
    // 1080 lines the same preset gets its way.
    const PresetsData withFields { "Video Output", "3,1,9,0", "Pictures" };
    ASSERT_TRUE (test::find<PresetChooser> (output)->onChoose (withFields));
    EXPECT_EQ (written().engineSettings->_fieldOption, NoField);
    ASSERT_TRUE (presets.onChoose ({ "Video Canvas", "1920,1080,1,29.97", "1080" }));
    ASSERT_TRUE (test::find<PresetChooser> (output)->onChoose (withFields));
    EXPECT_EQ (written().engineSettings->_fieldOption, LowerField);
}

TEST_F (Panels, TheSourcesResolutionHasItsRateAgainAfterALookAtAPreset)
{
    auto& presets = *test::find<PresetChooser> (settings);
    // The source's preset has an empty value, as its size comes from the item. The rate of 30 was
    // chosen by hand under it and must come back after PAL has set 25.
    const PresetsData source { "Video Canvas", {}, "Source Resolution" }, pal { "Video Canvas", "720,576,1.067,25", "PAL" };
    ASSERT_TRUE (presets.onChoose (source));
    choose (settings, "FPS", "30");
    ASSERT_TRUE (presets.onChoose (source) && presets.onChoose (pal) && presets.onChoose (source));
    EXPECT_EQ (video().composition->fps, 30);

    ASSERT_TRUE (presets.onChoose (pal));
    // A rate chosen by hand under PAL replaces the remembered one, so the source's resolution
    // keeps 24 and doesn't return to 30.
    choose (settings, "FPS", "24");    // this one he wants
    ASSERT_TRUE (presets.onChoose (source));
    EXPECT_EQ (video().composition->fps, 24);
}

// The defaults of a wizard give others this canvas, not that of their source.
TEST_F (Panels, ACanvasThatFollowsItsSourceNoLongerDoesNotSaySo)
{
    CanvasSetting wizard (*item, "Clips", true);
    wizard.onChange = [] {};
    auto& follows = *test::find<CheckButton> (wizard);

    for (const auto* name : { "Source Resolution", "Custom" })
    {
        // triggerClick() only posts the click, so the messages are pumped before the item is
        // checked. The first click turns the following on, the second off; the size is the same
        // both times and just the name differs.
        follows.triggerClick();
        test::pumpPosted();
        EXPECT_EQ (video().videoPreset, name);
        EXPECT_EQ (canvas(), juce::Point (1920, 1080));
    }
}

// Its own format would put the kind of alpha back.
TEST_F (Panels, AnOutputPresetSetsFormatAndAlpha)
{
    output.setSize (300, 400);
    output.addToDesktop (0);
    output.setVisible (true);
    // Takes the fixture's "Pictures". Its leading 3, 2 and 9 arrive as the lower field,
    // premultiplied alpha and PNG.
    ModalAnswers answers { { takeEntry (1) } };
    test::find<LoadPresetsButton> (output)->onClick();
    EXPECT_EQ (written().outputFormat, kFormatPng);
    EXPECT_EQ (written().engineSettings->_fieldOption, LowerField);
    EXPECT_TRUE (written().engineSettings->_shouldPremultiply);
    EXPECT_EQ (written().presetName, "Pictures");
}

TEST_F (Panels, AnOutputPresetLeavesTheSoundAsItIs)
{
    const auto ofSilentClip = "3,1,4," + QuickTimeOutputSettings().SaveSettingsAsStr();
    // Track options and audio format are set by hand first, so a preset that wrote its own sound
    // into the item would show.
    written().SetTrackOptions (kSoundSeparate);
    written().SetAudioFormat (OutputFormatAIFF);
    ASSERT_TRUE (test::find<PresetChooser> (output)->onChoose ({ "Video Output", ofSilentClip, "Mine" }));
    EXPECT_EQ (written().getTrackOptions(), kSoundSeparate);
    EXPECT_EQ (written().getAudioFormat(), OutputFormatAIFF);
}

// In the preferences; or it was deleted, and saved anew with other values.
TEST_F (Panels, AnOutputPresetIsShownByItsValues)
{
    const auto* shown = test::find<LoadPresetsButton> (output);
    const auto& engine = *written().engineSettings;
    const auto value = juce::String (engine._fieldOption) + "," + (engine._shouldPremultiply ? "2," : "1,")
                         + juce::String (written().outputFormat) + "," + engine.SaveSettingsAsStr();
    written().presetName = "Mine";
    // Adds the preset, shows the item anew, reads the name and removes the preset again. The
    // removal takes the last record, which is the one just added.
    const auto isShownAs = [&] (const PresetsData& preset)
    {
        EXPECT_TRUE (PresetsDB::addPresetRecord (preset));
        output.setItemBatchData (item.get());
        const auto text = shown->getCurrentText();
        EXPECT_TRUE (PresetsDB::deletePresetRecord (PresetsDB::getPresetRecord ("Video Output").back()));
        return text;
    };

    // The item bears the name "Mine" in all three cases. With equal values the name of the stored
    // preset is shown, even if it is another one; with format 9 instead of the item's own, the
    // equal name doesn't help and "Custom" appears.
    EXPECT_EQ (isShownAs ({ "Video Output", value, "Mine" }), "Mine");
    EXPECT_EQ (isShownAs ({ "Video Output", value, "Renamed" }), "Renamed");
    EXPECT_EQ (isShownAs ({ "Video Output", value.replace ("," + juce::String (written().outputFormat) + ",", ",9,"), "Mine" }), "Custom");
}

TEST_F (Panels, MusicHasAnEngineARateAndAFormat)
{
    const auto song = make (kStrumvault);
    auto& page = *facadeOf (kStrumvault).getSettingsUI();
    auto& sound = dynamic_cast<KvAudioItemSettings&> (*song->itemSettings);
    auto& panel = *page.getSettingsComponent();
    panel.setItemBatchData (song.get());
    page.getOutputComponent()->setItemBatchData (song.get());
    EXPECT_EQ (named<ComboBox> (panel, "render").getNumItems(), 1);

    choose (panel, "rate", "44.1 kHz");
    choose (panel, "channel", "Mono");
    choose (*page.getOutputComponent(), "saveAsCombo", "aiff");
    EXPECT_EQ (sound.sampleRate, 44100u);
    EXPECT_EQ (sound.numOfChannels, 1);
    EXPECT_EQ (sound.bitDepth, 16);
    EXPECT_EQ (song->outputSettings->outputFormat, kFormatAiff);

    // The page isn't owned by the test while the song ends with it, so both components have to let
    // go of the song first.
    panel.setItemBatchData (nullptr);
    page.getOutputComponent()->setItemBatchData (nullptr);

    KvAudioRemixerSettings effects (kNoisewell);    // whose second engine lacks the highest rates
    effects.setItemBatchData (song.get());
    // Changing to the engine that lacks this rate must not leave 96000 in the item; it falls to
    // 64000 and the box lists the ten rates that remain.
    choose (effects, "rate", "96 kHz");
    choose (effects, "render", "QuickTime");
    EXPECT_EQ (sound.sampleRate, 64000u);
    EXPECT_EQ (named<ComboBox> (effects, "rate").getNumItems(), 10);
}

// Photos lie on pages, where premultiplied edges are dark, and their card shows no choice for it.
TEST_F (Panels, APresetOfAClipLeavesTheAlphaOfAPictureStraight)
{
    KvGlobalVideoSettingsComp all;
    all.setItemBatchData (item.get());
    auto& chooser = *test::find<PresetChooser> (all);
    written().setFormat (kFormatPng);
    written().engineSettings->_shouldPremultiply = true;
    // The value is read from the item while its alpha is premultiplied.
    const PresetsData ofClip { "Video Settings", chooser.getValue(), "On black" };

    for (const bool isStill : { true, false })
    {
        video().isStill = isStill;
        // Cleared in each pass, so that true in the second one can only come from the preset.
        written().engineSettings->_shouldPremultiply = false;
        ASSERT_TRUE (chooser.onChoose (ofClip));
        EXPECT_EQ (written().engineSettings->_shouldPremultiply, ! isStill);
    }
}

TEST_F (Panels, KeepAllSettingsAsOnePreset)
{
    KvGlobalVideoSettingsComp all;
    all.setItemBatchData (item.get());
    // Joined both ways: edits in the settings reach the row with the preset, and a chosen preset
    // reaches both panels.
    settings.addTarget (&all);
    all.addTarget (&settings);
    all.addTarget (&output);
    auto& chooser = *test::find<PresetChooser> (all);

    type (settings, "Canvas Width", "1280");
    choose (output, "saveAsCombo", "PNG Sequence");
    video().alphaRenderTypeChoice = video().hasMatte = true;
    video().ChangeAlphaRenderType (kNoAlpha);
    // A snapshot of 1280 x 720, PNG and no alpha. All three are changed below before it is chosen,
    // so each has to come back from the preset.
    const PresetsData kept { "Video Settings", chooser.getValue(), "Small pictures" };

    type (settings, "Canvas Width", "640");
    choose (output, "saveAsCombo", "QuickTime Movie");
    video().ChangeAlphaRenderType (kAlphaEmbedded);
    ASSERT_TRUE (chooser.onChoose (kept));
    EXPECT_EQ (canvas(), juce::Point (1280, 720));
    EXPECT_EQ (video().alphaRenderType, kNoAlpha);

    video().alphaRenderTypeChoice = false;
    // True just while the value is read, then false again, so the check after choosing proves that
    // the preset carries it.
    video().renderAlphaSeparately = true;
    const PresetsData withAlpha { "Video Settings", chooser.getValue(), "With alpha" };
    video().renderAlphaSeparately = false;
    ASSERT_TRUE (chooser.onChoose (withAlpha));
    EXPECT_TRUE (video().renderAlphaSeparately);
    EXPECT_EQ (written().outputFormat, kFormatPng);
    EXPECT_EQ (shown (settings, "Canvas Width"), "1280");

    written().setFormat (kFormatQuickTime);
    written().SetTrackOptions (kSoundInMovie);
    ASSERT_TRUE (chooser.onChoose (kept));
    EXPECT_EQ (written().getTrackOptions(), kSoundSeparate) << "the preset is that of a silent clip, and pictures hold no sound";

    // The item bears the old name, while the catalog has the same values as "Renamed"; the values
    // decide what is shown.
    video().globalVideoSettings = kept.presetName;
    ASSERT_TRUE (PresetsDB::addPresetRecord ({ kept.presetType, chooser.getValue(), "Renamed" }));
    all.setItemBatchData (item.get());
    EXPECT_EQ (chooser.getPreset(), "Renamed") << "in the preferences";

    for (const int width : { 640, 1280 })    // where the row doesn't hear of it, as in a wizard or by settings that are pasted
    {
        // Written past the panels, so no message is sent, and the row can notice the new width
        // only when it gets the item again.
        video().composition->width = width;
        all.setItemBatchData (item.get());
        EXPECT_EQ (chooser.getPreset(), width == 640 ? "Custom" : "Renamed") << "it is named only while the item has its values";
    }

    ASSERT_TRUE (PresetsDB::deletePresetRecord (PresetsDB::getPresetRecord (kept.presetType).back()));
    type (settings, "Canvas Width", "640");
    EXPECT_EQ (video().globalVideoSettings, "Custom") << "it isn't the preset any more";

    {
        // A value that can't be read brings up a message, onChoose returns false, and the canvas
        // stays as it was.
        ModalAnswers answers { { ModalAnswers::click ("OK") } };
        EXPECT_FALSE (chooser.onChoose ({ "Video Settings", "no document", "Damaged" }));
    }

    EXPECT_EQ (canvas().x, 640);

    // "Source Resolution" is that of the item which takes the preset.
    video().videoPreset = "Source Resolution";
    // With this name the preset stands for following the source, so it gives 720 x 486 once the
    // source has that size, not the width of 640 from the time it was made.
    const PresetsData ofSource { "Video Settings", chooser.getValue(), "As it comes" };
    video().sourceWidth = 720;
    video().sourceHeight = 486;
    ASSERT_TRUE (chooser.onChoose (ofSource));
    EXPECT_EQ (canvas(), juce::Point (720, 486));
    EXPECT_TRUE (video().useSourceResolution);

    // A photo has no other pixels than square ones.
    video().composition->pixelAspect = 0.9;
    // Read while the item has 0.9; the item is then made a still with 1, which the preset must
    // leave alone.
    const PresetsData ofMovie { "Video Settings", chooser.getValue(), "NTSC" };
    video().composition->pixelAspect = 1;
    video().isStill = true;
    ASSERT_TRUE (chooser.onChoose (ofMovie));
    EXPECT_EQ (video().composition->pixelAspect, 1);

    // But it can be larger than any film.
    video().videoPreset = "Custom";
    std::tie (video().composition->width, video().composition->height) = std::pair (12000, 3000);
    const PresetsData ofPanorama { "Video Settings", chooser.getValue(), "Panorama" };
    // Made smaller in between, so the 12000 x 3000 can only come from the preset.
    std::tie (video().composition->width, video().composition->height) = std::pair (1000, 250);
    ASSERT_TRUE (chooser.onChoose (ofPanorama));
    EXPECT_EQ (canvas(), juce::Point (12000, 3000));
}
