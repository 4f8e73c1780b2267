// Settings travel from item to item: by file, to all of a kind, and back when the user thinks better of it.
#include "PulledStick.h"
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/CopiedAttributes.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/records/NamedAfterText.h>
#include <korvane3/data/records/StillSize.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <kit/ProductNumbers.h>
#include <platform/LeftBehind.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/Dialogs.h>
#include <testkit/SlowServer.h>
#include <widgetry/dialogs/TzDialog.h>
#include <filesystem>

using juce::String;
using test::ModalAnswers;

namespace
{
    // As the first base of SettingsOfItems this is built before Program, so the product lines are
    // already set when Program's constructor runs.
    struct Lines
    {
        Lines()     { KvFacadeFactory::setLines (ProductLine::all()); }
    };

    // Each test starts with three items in the batch, and the tests name them by position: 0 and 1
    // are of the same line, kSwoopets, and 2 is of another, kLivewalls. So 0 usually gives its
    // settings, 1 is the one that may take them, and 2 the one that must not.
    struct SettingsOfItems : Lines, Program
    {
        SettingsOfItems()
        {
            for (const auto type : { kSwoopets, kSwoopets, kLivewalls })
            {
                KvBatchItemDS item;
                item.productData = KvFacadeFactory::getInstance()->getFacadeByType (type)->newRecord();
                item.productData->productType = item.productData->itemProductType = type;
                item.productData->itemId = "Clip";
                // The record carries no settings of its own here, and the second argument is
                // false. Where a test brings settings along, it passes true.
                panel().addBatchItem (item, false, true);
            }
        }

        static KvBatchComponent& panel()                  { return *KvBatchComponent::getPanel(); }

        // The index is the position in the batch list. The settings are looked up on each call, so
        // after an event this gives the item's current ones. The cast is to a reference and throws
        // if the item has settings of another type.
        static KvVideoItemSettings& settings (int item)
        {
            return dynamic_cast<KvVideoItemSettings&> (*panel().getBatchListItems()[(size_t) item]->itemSettings);
        }

        // The size has to be in the record before the item is added, because the tests expect
        // canvases that follow the size of their source.
        static void addPicture (ProductTypes line, int width, int height)
        {
            KvBatchItemDS item;
            item.productData = KvFacadeFactory::getInstance()->getFacadeByType (line)->newRecord();
            item.productData->productType = item.productData->itemProductType = line;
            auto& picture = dynamic_cast<KvVideoProductData&> (*item.productData);
            picture.width = width;
            picture.height = height;
            panel().addBatchItem (item, false, true);
        }

        static void select (int item)
        {
            // Nothing may stay selected from an earlier call, since the events that the tests send
            // work on the selected item.
            panel().DeSelectAllBatchItems();
            test::find<ComponentMatrix> (panel())->selectCellsWithIndices ({ item });
        }

        // Makes an answer that runs later, when the file dialog is open. File and button are
        // therefore captured by value. Of the button's text only the pointer is copied, so it must
        // be a string that lasts, such as a literal.
        static ModalAnswers::Answer choose (const juce::File& file, const char* button)
        {
            return [=] (juce::Component& dialog)
            {
                auto* browser = test::find<juce::FileBrowserComponent> (dialog);
                browser->setRoot (file.getParentDirectory());
                browser->setFileName (file.getFileName());
                ModalAnswers::click (button) (dialog);
            };
        }
    };
}

TEST_F (SettingsOfItems, AFileGivesThemToItemsOfTheSameKind)
{
    const auto file = test::temporaryFolder().getChildFile ("Alpha 1.5.k3s");
    select (0);
    settings (0).renderAlphaSeparately = true;
    {
        // The name is given without its extension, as "Alpha 1.5". The program has to append .k3s
        // to it: if it took ".5" for an extension and replaced that, the file would be called
        // "Alpha 1.k3s" and the check below would fail.
        ModalAnswers answers { { choose (file.withFileExtension ({}), "Save") } };
        send (Event::saveSettings);
    }
    ASSERT_TRUE (file.existsAsFile());

    select (1);
    {
        ModalAnswers answers { { choose (file, "Open") } };
        send (Event::loadSettings);
    }
    EXPECT_TRUE (settings (1).renderAlphaSeparately);

    {
        ModalAnswers answers { { choose (file.getSiblingFile ("Mine.k3b"), "Save") } };    // as lists are called
        send (Event::saveSettings);
    }
    // Here the extension is replaced, not kept with another one behind it: "Mine.k3b" becomes
    // "Mine.k3s".
    EXPECT_TRUE (file.getSiblingFile ("Mine.k3s").existsAsFile());

    // The file was saved from a kSwoopets item and this one is of kLivewalls. A second dialog
    // follows the choice of the file, and after its OK the item still has its own value.
    select (2);
    ModalAnswers answers { { choose (file, "Open"), ModalAnswers::click ("OK") } };
    send (Event::loadSettings);
    EXPECT_FALSE (settings (2).renderAlphaSeparately);
}

// By a stick that was pulled out too early, or a download that broke off.
TEST_F (SettingsOfItems, ADamagedFileGivesNone)
{
    const auto file = test::temporaryFolder().getChildFile ("Title.k3s");
    select (0);
    settings (0).renderAlphaSeparately = true;
    {
        ModalAnswers answers { { choose (file, "Save") } };
        send (Event::saveSettings);
    }
    juce::MemoryBlock whole;
    ASSERT_TRUE (file.loadFileAsData (whole));
    select (1);

    // Each round cuts the file anew from the whole data, so the cuts don't add up. The product is
    // rounded down: of 1000 bytes, 0.99 leaves the first 990. The late cuts matter most, as nearly
    // everything can still be read by then.
    for (const auto part : { 0.2, 0.5, 0.9, 0.99 })
    {
        ASSERT_TRUE (file.replaceWithData (whole.getData(), (size_t) (part * (double) whole.getSize())));
        // The digest is taken before and after loading, so an item that took the readable first
        // part of the file and then stopped would be noticed.
        const auto before = getDigest (*panel().getBatchListItems()[1]);
        ModalAnswers answers { { choose (file, "Open"), test::saying ("damaged or incomplete") } };
        send (Event::loadSettings);
        EXPECT_EQ (getDigest (*panel().getBatchListItems()[1]), before) << part;
    }

    // A few wrong bytes
    const std::string_view text ((const char*) whole.getData(), whole.getSize());
    // If the word were missing, npos would turn into a negative offset in the cast below, and
    // other bytes than the intended ones would be overwritten.
    ASSERT_NE (text.find ("OUTPUT"), text.npos);
    // Six bytes replace six, so the file keeps its length. The damage can be told by the content
    // alone, not by a missing end.
    whole.copyFrom ("XXXXXX", (int) text.find ("OUTPUT"), 6);
    ASSERT_TRUE (file.replaceWithData (whole.getData(), whole.getSize()));
    ModalAnswers answers { { choose (file, "Open"), test::saying ("damaged or incomplete") } };
    send (Event::loadSettings);
}

// The user gives up waiting, confirms the message, and the event returns while the server still
// hangs. The write is left behind and finishes once the server answers.
TEST_F (SettingsOfItems, AServerThatDoesntWriteThemHoldsNobodyUp)
{
    const auto file = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("Title.k3s");
    select (0);
    test::isServerSlow = true;
    {
        ModalAnswers answers { { choose (file, "Save"), ModalAnswers::GivingUp(), ModalAnswers::click ("OK") } };
        send (Event::saveSettings);
    }
    // Still slow at this point, so the event can't have come back because the server had answered.
    EXPECT_TRUE (test::isServerSlow);
    test::isServerSlow = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return file.existsAsFile(); }));
    // The mounted drive is shared by the whole test program and must not stay for the tests that
    // follow.
    test::mountedDrive = juce::File();
}

TEST_F (SettingsOfItems, OutlastAStickThatIsPulledOutAtOnce)
{
    // While this is in scope, the fsync of PulledStick.h watches the temporary folder as the
    // stick. The setter puts the former value back at the end, even if a check ends the test
    // early.
    const juce::ScopedValueSetter<juce::File> stick (test::stick, test::temporaryFolder());
    const auto file = test::stick.getChildFile ("For a colleague.k3s");
    select (0);
    ModalAnswers answers { { choose (file, "Save") } };
    send (Event::saveSettings);
    // True only if the folder was synced after the file had got its final name. Syncing the file
    // itself notes no name, since a file has no children to list. The identifier has to match as
    // well, so a file that was put in place after the last sync of the folder does not count.
    EXPECT_TRUE (test::isOnPulledStick (file));
}

// He has given up to save them, and then their server answers after all.
TEST_F (SettingsOfItems, ThatComeLateToAFileReplaceNothingNewer)
{
    const auto folder = test::mountNetworkDrive (test::temporaryFolder()), since = test::temporaryFolder().getChildFile ("since");
    const auto ofColleague = folder.getChildFile ("Title.k3s"), own = folder.getChildFile ("Own.k3s");
    ASSERT_TRUE (since.replaceWithText ("a colleague's"));
    select (0);
    test::isServerSlow = true;

    // Three saves are given up one after the other and all wait for the server: one to the
    // colleague's file and two to the same own file.
    for (const auto& file : { ofColleague, own, own })
    {
        ModalAnswers answers { { choose (file, "Save"), ModalAnswers::GivingUp(), ModalAnswers::click ("OK") } };
        send (Event::saveSettings);
        // Set after each save, so it holds for the next one. After the colleague's file it is
        // false, which the first save to own gets; then it is true, which the second gets. The two
        // waiting saves to own thus differ, and the later one must win.
        settings (0).renderAlphaSeparately = file == own;
    }

    // Has to happen while the server is still slow. Then the colleague's file is newer than the
    // save that waits, and that save must not replace it. After the server's answer the order
    // would be the reverse and the test would show nothing.
    std::filesystem::rename (since.getFullPathName().toStdString(), ofColleague.getFullPathName().toStdString());
    test::isServerSlow = false;
    // Waits until no write is left behind, as the files can be judged only then.
    ASSERT_TRUE (test::pumpUntil ([] { return ! LeftBehind::isAny(); }));
    EXPECT_EQ (ofColleague.loadFileAsString(), "a colleague's");

    // Loaded into the other item, whose own value was not set to true, so a true can come only
    // from the second save to own.
    select (1);
    ModalAnswers answers { { choose (own, "Open") } };
    send (Event::loadSettings);
    EXPECT_TRUE (settings (1).renderAlphaSeparately);
    test::mountedDrive = juce::File();
}

TEST_F (SettingsOfItems, AFileReplacesWhatTheUserHasSetOnlyIfHeWantsIt)
{
    const auto file = test::temporaryFolder().getChildFile ("Title.k3s");
    select (0);
    {
        ModalAnswers answers { { choose (file, "Save") } };
        send (Event::saveSettings);
    }
    // Answers the file dialog first and then the given ones, and tells whether the false in the
    // file has taken the place of the true that the user set.
    const auto load = [&] (std::vector<ModalAnswers::Answer> answers)
    {
        answers.insert (answers.begin(), choose (file, "Open"));
        const ModalAnswers all (std::move (answers));
        send (Event::loadSettings);
        return ! settings (0).renderAlphaSeparately;
    };
    settings (0).renderAlphaSeparately = true;
    // The test changes the setting directly and not through the panel, so it marks the item as
    // edited itself. This is what makes the program ask before it replaces anything.
    panel().getBatchListItems()[0]->edited = true;
    EXPECT_FALSE (load ({ ModalAnswers::click ("Cancel") }));
    EXPECT_TRUE (load ({ ModalAnswers::click ("OK") }));
    // No answer is given beyond the choice of the file, because the load before this one has left
    // nothing of the user's to ask about.
    EXPECT_TRUE (load ({})) << "nothing is his own any more";
}

TEST_F (SettingsOfItems, AFileLeavesSoundsAndTextsTheirNames)
{
    for (const auto line : { kNoisewell, kLayerhum, kTzFonts })
    {
        // The number of the line is part of the name, so each line has a file of its own. With a
        // shared one, the second line would find it there and load where it should save.
        const auto file = test::temporaryFolder().getChildFile ("Rain " + String ((int) line) + ".k3s");

        for (const auto* name : { "Rain", "Wind" })
        {
            KvBatchItemDS item;
            item.productData = KvFacadeFactory::getInstance()->getFacadeByType (line)->newRecord();
            item.productData->productType = item.productData->itemProductType = line;
            const auto* defaults = KvUserPreferences::getInstance()->getDefaultSettingsForProduct (line, item);
            // Copies, because the name is changed below and the defaults in the preferences must
            // stay as they are.
            item.itemSettings = defaults->itemSettings->createCopy();
            item.outputSettings = defaults->outputSettings->createCopy();
            panel().addBatchItem (item, true, true);
            auto& output = *panel().getBatchListItems().back()->outputSettings;
            // "Rain" finds no file and saves it; "Wind" finds the one that "Rain" has saved and
            // loads it.
            const bool isFirst = ! file.existsAsFile();
            output.saveName = name;

            // Not all lines have this. It is on in the file and off in the item that loads it, so
            // a value taken over from the file would show.
            if (auto* naming = dynamic_cast<NamedAfterText*> (&output))
                naming->autoName = isFirst;

            select ((int) panel().getBatchListItems().size() - 1);
            std::vector<ModalAnswers::Answer> given { isFirst ? choose (file.withFileExtension ({}), "Save") : choose (file, "Open") };

            // Saving says what the file can't hold for these two lines. For kNoisewell no such
            // message is foreseen.
            if (isFirst && line == kTzFonts)
                given.push_back (test::saying ("not the layers and effects"));
            else if (isFirst && line == kLayerhum)
                given.push_back (test::saying ("not which tracks"));

            ModalAnswers answers (given);
            send (isFirst ? Event::saveSettings : Event::loadSettings);
        }

        const auto& output = *panel().getBatchListItems().back()->outputSettings;
        const auto* naming = dynamic_cast<const NamedAfterText*> (&output);
        EXPECT_EQ (output.saveName, "Wind");
        // The cast gives null for a line whose output isn't named after a text, and there is
        // nothing to check then.
        EXPECT_TRUE (naming == nullptr || ! naming->autoName);
    }
}

TEST_F (SettingsOfItems, AFileThatLacksTheMasksOfAPictureSaysSo)
{
    const auto save = [] (std::vector<ModalAnswers::Answer> messages)
    {
        messages.insert (messages.begin(), choose (test::temporaryFolder().getChildFile ("Title.k3s"), "Save"));
        const ModalAnswers answers (std::move (messages));
        send (Event::saveSettings);
    };
    select (0);
    // First without masks and with no message foreseen, so that the message below comes from the
    // mask that is added in between.
    save ({});
    LayerUserData::of (*settings (0).composition->GetLayerAt (0))->maskModels.add (new RemixerModelUI());
    save ({ test::saying ("not the masks") });
}

TEST_F (SettingsOfItems, AllItemsOfTheLineTakeThemAndOtherLinesDoNot)
{
    select (0);
    settings (0).renderAlphaSeparately = settings (0).useSourceResolution = true;
    settings (0).composition->pixelAspect = 1.42;
    panel().getActiveBatchItem()->outputSettings->saveLocation = "/Movies";
    // The two events reach differently far. Settings go to the items of the same line, so item 1
    // takes them and item 2 doesn't; the output location goes to item 2 as well.
    send (Event::applySettingsToAll);
    send (Event::applyOutputLocationToAll);
    EXPECT_EQ (settings (0).composition->pixelAspect, 1.42) << "it takes nothing from itself";
    EXPECT_TRUE (settings (1).renderAlphaSeparately);
    EXPECT_FALSE (settings (2).renderAlphaSeparately);
    EXPECT_EQ (panel().getBatchListItems()[2]->outputSettings->saveLocation, "/Movies");
}

// It is slow still, and would judder without.
TEST_F (SettingsOfItems, LeaveASlowClipItsBlending)
{
    const auto file = test::temporaryFolder().getChildFile ("Title.k3s");
    // Makes item 1 slow and blended again before each event, so that no result depends on the
    // event before. Tells whether the blending is still there afterwards.
    const auto isBlendedAfter = [] (Event::Id event, std::vector<ModalAnswers::Answer> given)
    {
        settings (1).stretch = 200;
        settings (1).hasFrameBlending = true;
        const ModalAnswers answers (std::move (given));
        send (event);
        return settings (1).hasFrameBlending;
    };
    select (0);
    // Item 0 is selected and not slowed down. Saving and copying must leave item 1 alone, and they
    // also provide the file and the clipboard that are loaded and pasted into it below.
    EXPECT_TRUE (isBlendedAfter (Event::saveSettings, { choose (file, "Save") }));
    EXPECT_TRUE (isBlendedAfter (Event::copySettings, {}));
    EXPECT_TRUE (isBlendedAfter (Event::applySettingsToAll, {}));

    select (1);
    EXPECT_TRUE (isBlendedAfter (Event::pasteSettings, {}));
    EXPECT_TRUE (isBlendedAfter (Event::loadSettings, { choose (file, "Open") }));

    select (0);
    // Now both items have a stretch of 200. Item 0 is without blending at that same speed, so this
    // is a setting like others and item 1 takes it.
    settings (0).stretch = 200;
    EXPECT_FALSE (isBlendedAfter (Event::applySettingsToAll, { test::saying ("the speed") })) << "the other one is as slow";
}

TEST_F (SettingsOfItems, OfAClipWithoutSoundAndMatteLeaveOthersTheirs)
{
    // Gathers what concerns sound and matte, so that one comparison covers all of it.
    const auto describe = [] (const KvBatchItemDS& item)
    {
        const auto& clip = dynamic_cast<const KvVideoItemSettings&> (*item.itemSettings);
        const auto& output = dynamic_cast<const KvVideoOutputSettings&> (*item.outputSettings);
        return std::tuple (clip.audioSampleRate, clip.audioNumChannels, clip.renderTrackMatte, output.getTrackOptions(), output.getAudioFormat());
    };
    const std::tuple chosen (44100, (int16_t) 1, true, kSoundSeparate, kFormatAiff);
    auto& heard = *panel().getBatchListItems()[1];
    // Item 1 is made a clip that has both sound and a matte, with choices that item 0 has no say
    // in.
    settings (1).hasSoundEffect = settings (1).trackMatteSupported = settings (1).renderTrackMatte = true;
    settings (1).audioSampleRate = 44100;
    settings (1).audioNumChannels = 1;
    dynamic_cast<KvVideoOutputSettings&> (*heard.outputSettings).SetAudioFormat (kFormatAiff);
    dynamic_cast<KvVideoOutputSettings&> (*heard.outputSettings).SetTrackOptions (kSoundSeparate);
    select (1);
    // Stored from item 1 first. The defaults stored from item 0 afterwards must change the flip
    // and still keep these choices.
    send (Event::storeDefaultSettings);

    select (0);
    // The flip is what both items have. It shows that settings did arrive, so the sound and matte
    // were not kept merely because nothing was transferred.
    settings (0).flipType = 2;
    send (Event::storeDefaultSettings);
    send (Event::applySettingsToAll);
    EXPECT_EQ (describe (heard), chosen);
    EXPECT_EQ (settings (1).flipType, 2);

    send (Event::copySettings);
    select (1);
    send (Event::pasteSettings);
    EXPECT_EQ (describe (heard), chosen);

    // A new item of the same clip starts from the stored defaults. It must get sound and matte
    // from what item 1 stored and the flip from item 0. It is the fourth item, hence index 3
    // below.
    KvBatchItemDS next;
    next.productData = heard.productData->createCopy();
    panel().addBatchItem (next, false, true);
    EXPECT_EQ (describe (*panel().getBatchListItems().back()), chosen);
    EXPECT_EQ (settings (3).flipType, 2);
}

TEST_F (SettingsOfItems, AreReplacedForAllOnlyIfTheUserWantsIt)
{
    select (0);
    settings (0).renderAlphaSeparately = true;
    panel().getBatchListItems()[1]->edited = true;
    // Three answers for four events. Cancel and OK belong to the loop; the third event must not
    // ask, and the last Cancel is for the fourth. If the third did ask, it would use up that
    // Cancel and item 1 would keep its true.
    const ModalAnswers answers ({ ModalAnswers::click ("Cancel"), ModalAnswers::click ("OK"), ModalAnswers::click ("Cancel") });

    for (const bool isWanted : { false, true })
    {
        send (Event::applySettingsToAll);
        EXPECT_EQ (settings (1).renderAlphaSeparately, isWanted);
    }

    settings (0).renderAlphaSeparately = false;
    send (Event::applySettingsToAll);    // unasked: the other one has nothing but what it got
    EXPECT_FALSE (settings (1).renderAlphaSeparately);

    // Changed without marking the item as edited: that it differs from what it was given must be
    // enough for the program to ask. Without the question, both items would end up equal.
    settings (1).useSourceResolution = ! settings (1).useSourceResolution;
    send (Event::applySettingsToAll);
    EXPECT_NE (settings (0).useSourceResolution, settings (1).useSourceResolution);
}

TEST_F (SettingsOfItems, AreCopiedAndPastedIntoItemsOfTheLine)
{
    select (0);
    settings (0).renderAlphaSeparately = true;
    settings (0).composition->width = 400;
    panel().getActiveBatchItem()->outputSettings->saveLocation = "/Movies";
    send (Event::copySettings);

    const auto& clipboard = KvCopyPasteAttributes::getInstance();
    const auto items = panel().getBatchListItems();
    EXPECT_TRUE (clipboard.canPastePartsInto (*items[1]));
    EXPECT_FALSE (clipboard.canPasteInto (*items[2]));

    // The name belongs to the item and must survive the paste, unlike the save location, which is
    // taken over.
    items[1]->outputSettings->saveName = "Mine";
    select (1);
    {
        // All but the canvas
        ModalAnswers answers { { [] (juce::Component& dialog)
        {
            // The first toggle in the dialog is the one for the canvas; the others stay as they
            // are.
            test::find<juce::ToggleButton> (dialog)->setToggleState (false, juce::dontSendNotification);
            ModalAnswers::click ("OK") (dialog);
        } } };
        send (Event::pasteCustomAttributes);
    }
    EXPECT_NE (settings (1).composition->width, 400);
    EXPECT_EQ (items[1]->outputSettings->saveLocation, "/Movies");
    EXPECT_EQ (items[1]->outputSettings->saveName, "Mine");
    EXPECT_TRUE (settings (1).renderAlphaSeparately);
    // Put back, so that the full paste below has something to change. That one includes the canvas
    // too.
    settings (1).renderAlphaSeparately = false;

    send (Event::pasteSettings);
    EXPECT_EQ (settings (1).composition->width, 400);
    EXPECT_TRUE (settings (1).renderAlphaSeparately);

    select (2);
    {
        ModalAnswers answers { { ModalAnswers::click ("OK") } };
        send (Event::pasteSettings);
    }
    EXPECT_FALSE (settings (2).renderAlphaSeparately);

    // Each part that doesn't fit is named.
    juce::StringArray refusals;
    const auto note = [&] (juce::Component& dialog)
    {
        // The text is read before the click, which closes the dialog.
        refusals.add (dynamic_cast<TzDialog&> (dialog).body.getDescription());
        ModalAnswers::click ("OK") (dialog);
    };
    // The first OK is for the dialog with the parts. Then four refusals follow, one for each part,
    // as item 2 is still selected and belongs to another line.
    ModalAnswers answers { { ModalAnswers::click ("OK"), note, note, note, note } };
    send (Event::pasteCustomAttributes);
    EXPECT_EQ (refusals.joinIntoString (" "),
               "Cannot Paste CanvasSize. Cannot Paste Transformations Settings. Cannot Paste Effects. Cannot Paste Render Settings.");
}

TEST_F (SettingsOfItems, StillRenderSomethingWhenTheOtherOffersLess)
{
    select (0);
    send (Event::copySettings);
    auto& wipe = settings (1);
    // Item 1 offers three things to render and has just one of them on, the separate alpha. Item 0
    // has that off. Taken over literally, this would leave all three off and nothing to render, so
    // the animation has to be switched on instead.
    wipe.renderAnimationShown = wipe.trackMatteSupported = wipe.renderAlphaSeparately = true;
    wipe.renderAnimation = wipe.renderTrackMatte = false;
    select (1);
    KvCopyPasteAttributes::getInstance().pasteParts ({ KvCopyPasteAttributes::getParts().back() });
    EXPECT_FALSE (wipe.renderAlphaSeparately);
    EXPECT_TRUE (wipe.renderAnimation);
}

TEST_F (SettingsOfItems, KeepAPastedCanvasSizeWhenTheyFollowedTheirSource)
{
    const auto pasteCanvasSize = [&] (int from, int to)
    {
        select (from);
        send (Event::copySettings);
        select (to);
        ModalAnswers answers { { ModalAnswers::click ("OK") } };
        send (Event::pasteCustomAttributes);
    };
    settings (0).composition->width = 1920;
    settings (0).videoPreset = "1920 X 1080 NTSC";
    settings (0).useSourceResolution = false;
    settings (1).composition->fps = settings (0).composition->fps;
    settings (1).useSourceResolution = true;
    // Item 1 followed its source until now. It must stop doing so with the paste, or its canvas
    // would go by the source again and not by the pasted 1920.
    pasteCanvasSize (0, 1);
    EXPECT_EQ (settings (1).composition->width, 1920);
    EXPECT_EQ (settings (1).videoPreset, "1920 X 1080 NTSC");
    EXPECT_FALSE (settings (1).useSourceResolution);

    // Now the giver follows its own source. Its size isn't that of item 1's source, so the
    // preset's name would be wrong there and becomes "Custom".
    settings (0).useSourceResolution = true;
    settings (0).videoPreset = "Source Resolution";
    pasteCanvasSize (0, 1);
    EXPECT_EQ (settings (1).videoPreset, "Custom");
    EXPECT_FALSE (settings (1).useSourceResolution);
}

TEST_F (SettingsOfItems, PasteThatAClipFitsItsCanvasWhateverItsSize)
{
    for (const int item : { 0, 1 })
    {
        auto& source = *Project::GetInstance().GetSourceWithId (settings (item).composition->GetLayerAt (0)->GetSourceId());
        // The canvas is 100 by 100. The source of item 0 is as large, which makes a scale of 1;
        // that of item 1 is twice as large and needs 100 / 200 = 0.5. What is pasted must be the
        // way of fitting, not the giver's number.
        source.width = source.height = item == 0 ? 100 : 200;
        source.aspectRatio = 1;
    }

    auto& given = settings (0);
    given.composition->width = given.composition->height = 100;
    given.composition->pixelAspect = 1;
    KvVideoItemSettings::setScaleType (*given.composition->GetLayerAt (0), kAutoFitToCanvas);
    given.ScaleLayers();

    select (0);
    send (Event::copySettings);
    select (1);
    ModalAnswers answers { { ModalAnswers::click ("OK") } };
    send (Event::pasteCustomAttributes);
    EXPECT_EQ (settings (1).composition->GetLayerAt (0)->transformation.scale.value.x, 0.5);
}

// Panoramas and posters have more pixels on a side than any film.
TEST_F (SettingsOfItems, OfAListLeaveAPictureAsLargeAsItsSource)
{
    // The items of the fixture are no pictures, and the sizes below are checked for the whole
    // list.
    panel().removeAllBatchItems();
    constexpr int width = 12000, height = 3000;

    for (const auto line : { kQuillora, kChapelvine, kCutoutia })
    {
        KvBatchItemDS item;
        item.productData = KvFacadeFactory::getInstance()->getFacadeByType (line)->newRecord();
        item.productData->productType = item.productData->itemProductType = line;
        auto& picture = dynamic_cast<KvVideoProductData&> (*item.productData);
        picture.setVolumeProperties ("Swoopets Demo", "Swoopets Demo", "2");    // one that is installed
        picture.width = width;
        picture.height = height;
        panel().addBatchItem (item, false, true);
    }

    const auto sizeOf = [] (const KvBatchItemDS& item)
    {
        const auto& canvas = *dynamic_cast<const KvVideoItemSettings&> (*item.itemSettings).composition;
        return juce::Point (canvas.width, canvas.height);
    };

    juce::MemoryOutputStream list;
    ASSERT_TRUE (StoredBatchList (panel().getBatchListItems()).writeTo (list));
    juce::MemoryInputStream in (list.getMemoryBlock(), true);
    KvBatchItems read;
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (read, in));
    // The loop below uses one index for both lists, so they must be equally long.
    ASSERT_EQ (read.size(), panel().getBatchListCount());

    for (int i = 0; i < read.size(); ++i)
    {
        // First the item as it was added, then the same one after writing and reading: neither
        // step may limit the canvas to the size of a film.
        EXPECT_EQ (sizeOf (*panel().getBatchListItems()[(size_t) i]), juce::Point (width, height));
        EXPECT_EQ (sizeOf (*read[i]), juce::Point (width, height)) << read[i]->productData->productType;
    }
}

TEST_F (SettingsOfItems, OfAFileMakeAPictureAsLargeAsItsSourceAgain)
{
    for (const auto line : { kQuillora, kChapelvine, kCutoutia, kGrainbench })
    {
        panel().removeAllBatchItems();
        addPicture (line, 12000, 3000);
        select (0);

        const auto file = test::temporaryFolder().getChildFile ("Panorama.k3s");
        auto& canvas = *settings (0).composition;
        std::tie (canvas.width, canvas.height) = std::pair (12000, 3000);
        {
            ModalAnswers answers { { choose (file, "Save") } };
            send (Event::saveSettings);
        }
        // Another size of the same shape, 4 to 1 as before, so that the large size afterwards can
        // come only from loading.
        std::tie (canvas.width, canvas.height) = std::pair (1000, 250);
        {
            ModalAnswers answers { { choose (file, "Open") } };
            send (Event::loadSettings);
        }
        // Asked for anew, since loading may have replaced the settings that canvas belongs to.
        const auto& loaded = *settings (0).composition;
        EXPECT_EQ (juce::Point (loaded.width, loaded.height), juce::Point (12000, 3000)) << line;
    }
}

TEST_F (SettingsOfItems, OfAFileLeaveAPictureOfAnotherShapeWhole)
{
    const auto file = test::temporaryFolder().getChildFile ("Soft.k3s");
    // Saves from item 0, loads into item 1 and returns the canvas that item 1 has then.
    const auto load = [&]
    {
        for (const bool saves : { true, false })
        {
            select (saves ? 0 : 1);
            ModalAnswers answers { { choose (file, saves ? "Save" : "Open") } };
            send (saves ? Event::saveSettings : Event::loadSettings);
        }

        // Removed, so that the next save starts without an existing file of that name.
        EXPECT_TRUE (file.deleteFile());
        return juce::Point (settings (1).composition->width, settings (1).composition->height);
    };

    for (const auto line : { kQuillora, kInkforms, kChapelvine, kCutoutia })
    {
        panel().removeAllBatchItems();
        addPicture (line, 3000, 2000);
        addPicture (line, 1000, 1200);
        // Both follow their sources. The 3000 by 2000 of item 0 would cut or pad the upright
        // picture of item 1, which therefore keeps its own 1000 by 1200.
        EXPECT_EQ (load(), juce::Point (1000, 1200)) << line;
        EXPECT_FALSE (isArranged (settings (1))) << line;

        // A canvas that was chosen is part of the settings.
        settings (0).useSourceResolution = false;
        std::tie (settings (0).composition->width, settings (0).composition->height) = std::pair (900, 900);
        EXPECT_EQ (load(), juce::Point (900, 900)) << line;
    }

    // Works on the items of the last line in the loop. Half of item 1's own picture is 500 by 600;
    // half of item 0's would be 1500 by 1000, and the 900 by 900 from before must be gone as well.
    showWholePicture (settings (0), 0.5);
    EXPECT_EQ (load(), juce::Point (500, 600));
}

TEST_F (SettingsOfItems, AnOpenedChildIsPutBackWhenItsChangesAreDiscarded)
{
    auto& child = *panel().getBatchListItems()[1];
    // Another item is opened first, so what is kept for putting back must be that of the item
    // opened last.
    KvEventHandler::getInstance()->handleEvent (Event::editChildItem, panel().getBatchListItems()[0]);
    KvEventHandler::getInstance()->handleEvent (Event::editChildItem, &child);
    EXPECT_TRUE (KvStateManager::getInstance()->childEdit);

    settings (1).renderAlphaSeparately = true;
    send (Event::discardChildItem);
    EXPECT_FALSE (settings (1).renderAlphaSeparately);
    EXPECT_FALSE (KvStateManager::getInstance()->childEdit);
}

TEST_F (SettingsOfItems, OfATransitionSuitThoseThatCameWithATemplate)
{
    // They become items 3 and 4. Both have the product type kSlidewisps and differ in
    // itemProductType alone, which must not keep the settings of one from being pasted into the
    // other.
    for (const auto source : { kSlidewisps, kQuickdeckAE })
    {
        KvBatchItemDS item;
        item.productData = KvFacadeFactory::getInstance()->getFacadeByType (kSlidewisps)->newRecord();
        item.productData->productType = kSlidewisps;
        item.productData->itemProductType = source;
        panel().addBatchItem (item, false, true);
    }

    select (3);
    send (Event::copySettings);
    EXPECT_TRUE (KvCopyPasteAttributes::getInstance().canPasteInto (*panel().getBatchListItems()[4]));
}
