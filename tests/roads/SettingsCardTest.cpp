// Every control of the settings card, in each kind of its pages: what the user sets there stays with the item in a stored list, and
// Cancel leaves no trace of it.
#include "SettingsCard.h"
#include <korvane3/batch/BatchItemGrid.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/LayeredImageValues.h>
#include <korvane3/remixer/panels/GlobalSettingsRow.h>
#include <kit/wizard/WzrdDialog.h>
#include <motionstage/effects/Effect.h>
#include <testkit/Dialogs.h>

using juce::String;

namespace
{
    // Opens items from each kind of settings page, changes their controls one after another, and
    // compares the texts of all visible controls before and after. Each row of the table is a path
    // through the tree to such an item. The tests differ in the way that the values take: a batch
    // list, undo and redo, a settings file, a preset, the defaults or a wizard. They share one
    // batch list, so items are confirmed and removed before the next page is opened. Those that
    // store defaults also put the old preferences back.
    const std::vector<const char*> pages[]
    {
        { "Swoopets Demo" }, { "Layerbench Demo" }, { "Animbench Demo" }, { "Cutbench Demo", "Sets", "Starlight" }, { "Layerhum Demo" },
        { "Chapelvine Demo", "Show All" }, { "Grainbench Demo" }, { "Tickfalls Demo", "Tickfalls" }, { "Slidewisps Demo", "HD" }
    };

    struct EachControl : SettingsCard
    {
        // Titles and order are part of the result, so a control that appears, vanishes or moves
        // counts as a difference, not only another value.
        static juce::StringArray getValues()
        {
            juce::StringArray values;

            for (auto* control : getControls())
                values.add (control->getTitle() + ": " + valueOf (*control));

            return values;
        }

        // Hidden controls aren't found. Of several with the same title the first one is taken, and
        // null means that the page has none.
        static juce::Component* findControl (const String& title)
        {
            for (auto* control : getControls())
                if (control->getTitle() == title)
                    return control;

            return nullptr;
        }

        static void show (int place)
        {
            panel().selectAlone (static_cast<KvBatchItemCell&> (test::find<BatchItemGrid> (panel())->getCell (place)));
            test::pumpPosted();
        }

        // Counterpart of change, which sets a given value. A button is clicked only when its state
        // differs, as a click would otherwise turn it away from the value that is wanted.
        static void takeBack (juce::Component& control, const String& value)
        {
            if (auto* box = dynamic_cast<juce::ComboBox*> (&control))
                box->setText (value, juce::sendNotificationSync);
            else if (auto* field = dynamic_cast<juce::Label*> (&control))
            {
                field->showEditor();
                field->getCurrentTextEditor()->setText (value);
                field->hideEditor (false);
            }
            else if (valueOf (control) != value)
                dynamic_cast<juce::Button&> (control).triggerClick();

            test::pumpPosted();
            test::pumpPosted();
        }

        // One control may bring or hide others. Each change has to be saved, and to be asked for by "Cancel".
        static void changeEverything()
        {
            auto& state = *KvStateManager::getInstance();

            // The controls are collected anew for each step, since the number and the places may
            // have changed with the last one. The index therefore stands for a place in the
            // present card, not for a certain control.
            for (size_t i = 0; i < getControls().size(); ++i)
                if (auto& control = *getControls()[i]; control.isEnabled()
                     && ! juce::StringArray { "Output Location", "Location", "Mask mode" }.contains (control.getTitle()))
                {
                    // The title is kept first, because the change may rebuild the card and take
                    // the control away.
                    const auto title = control.getTitle();
                    const auto before = getValues();
                    // The mark is cleared before each control, so that every one has to set it by
                    // itself and can't rely on an earlier one.
                    state.setBatchAltered (false);
                    change (control);
                    // A control that had nothing else to offer, such as a box with one entry,
                    // leaves all values alone and needn't set the mark.
                    EXPECT_TRUE (state.isBatchAltered() || getValues() == before) << title;
                }

            // The last control may have changed nothing and left the mark cleared, although those
            // before it did change the item.
            state.setBatchAltered (true);
        }
    };
}

TEST_F (EachControl, KeepsItsValueInAListAndNoneAfterCancel)
{
    auto list = test::temporaryFolder().getChildFile ("List.k3b").getFullPathName();

    for (const auto& rows : pages)
    {
        SCOPED_TRACE (rows.front());
        auto* item = findItem (rows);
        ASSERT_NE (item, nullptr);
        panel().AddItemsToBatchList ({ item });

        editItem();
        const auto before = getValues();
        changeEverything();
        const auto changed = getValues();
        // If the changes had no effect, the comparison after Cancel would prove nothing.
        EXPECT_NE (changed, before);
        send (Event::cancelBatchEdit);
        editItem();
        // The lists are joined into one text, so that a failure shows the lines that differ.
        EXPECT_EQ (getValues().joinIntoString ("\n"), before.joinIntoString ("\n"));

        // Cancel has brought the first values back, so the same changes are made once more, this
        // time to be confirmed.
        changeEverything();
        const auto kept = getValues();
        send (Event::confirmBatchEdit);
        EXPECT_TRUE (panel().getBatchListItems()[0]->edited) << "nobody would be asked before it is removed";
        // The list gets its file name beforehand, as saving is done without an answer ready for a
        // file dialog.
        KvDataModel::getInstance()->setBatchListName (list);
        send (Event::saveBatchList);
        // The list is emptied before it is loaded, so the values compared below can only come from
        // the file.
        panel().removeAllBatchItems();
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
        editItem();
        EXPECT_EQ (getValues().joinIntoString ("\n"), kept.joinIntoString ("\n"));

        send (Event::confirmBatchEdit);
        panel().removeAllBatchItems();
        send (Event::showBrowser);
    }
}

// Step by step, in one order for all of them.
TEST_F (EachControl, ComesBackWithUndoAndGoesForthWithRedo)
{
    std::vector<std::vector<const char*>> allPages (std::begin (pages), std::end (pages));
    allPages.push_back ({ "Noisewell Demo", "Musical", "Chimes" });
    const auto look = [] { return getValues().joinIntoString ("\n"); };

    for (const auto& rows : allPages)
    {
        SCOPED_TRACE (rows.front());
        panel().AddItemsToBatchList ({ findItem (rows) });
        editItem();
        // This list is one longer than that of the titles: entry i is the card before change i,
        // and entry i + 1 the card after it.
        std::vector<String> looks { look() };
        juce::StringArray changed;

        // Thirty visible changes are enough for a page. A control without a visible effect doesn't
        // count towards them.
        for (size_t i = 0; i < getControls().size() && changed.size() < 30; ++i)
            if (auto& control = *getControls()[i]; control.isEnabled()
                 && ! juce::StringArray { "Output Location", "Location", "Mask mode" }.contains (control.getTitle()))
            {
                const auto title = control.getTitle();
                change (control);
                // The settings are noted after each control, as the way back expects one step for
                // each visible change.
                noteSettings();

                // Only a card that looks different is kept, so that each key press below can be
                // compared with a state of its own.
                if (const auto next = look(); next != looks.back())
                {
                    looks.push_back (next);
                    changed.add (title);
                }
            }

        ASSERT_GE (changed.size(), 3);
        const auto press = [] (char key)
        {
            // The key goes in through the window's peer, the way of a real key press, so the
            // shortcut itself is tested as well.
            window().getPeer()->handleKeyPress (juce::KeyPress (key, juce::ModifierKeys::commandModifier, 0));
            test::pumpPosted();
        };

        // After three changes the undo has to show entries 2, 1 and 0. An assertion ends the test
        // at the first wrong one, since all later steps would be off too.
        for (int i = changed.size(); --i >= 0;)
        {
            press ('z');
            ASSERT_EQ (look(), looks[(size_t) i]) << "before " << changed[i];
        }

        // The redo runs the other way and begins with entry 1, because entry 0 is what the last
        // undo left on the card.
        for (int i = 0; i < changed.size(); ++i)
        {
            press ('y');
            ASSERT_EQ (look(), looks[(size_t) i + 1]) << "after " << changed[i];
        }

        send (Event::confirmBatchEdit);
        panel().removeAllBatchItems();
        send (Event::showBrowser);
    }
}

// Name, timing, tracks and the choice of parts and mattes stay the item's own.
TEST_F (EachControl, KeepsItsValueInASettingsFile)
{
    const juce::StringArray own { "Name", "File Name", "Start ticks", "Duration seconds", "Duration ticks", "Speed", "Start Count",
                                  "End Count", "Entry", "Loop", "Bells", "Harp", "Strings", "Bass" };
    const auto getShared = [&]
    {
        auto values = getValues();

        // The loop runs backwards, so that a removal doesn't shift lines that are yet to be looked
        // at.
        for (int i = values.size(); --i >= 0;)
            if (own.contains (values[i].upToFirstOccurrenceOf (":", false, false)))
                values.remove (i);

        return values.joinIntoString ("\n");
    };
    const auto file = test::temporaryFolder().getChildFile ("Look.k3s");
    // This lambda hides the inherited send and adds the answers that saving or loading needs.
    // Events without a file dialog are sent with Program::send below.
    const auto send = [&] (Event::Id event, const char* button)
    {
        std::vector<test::ModalAnswers::Answer> given { [&] (juce::Component& dialog)
        {
            auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
            browser.setRoot (file.getParentDirectory());
            browser.setFileName (file.getFileName());
            test::ModalAnswers::click (button) (dialog);
        } };

        // When a song is saved, the user is told that its tracks aren't in the file, so one more
        // answer has to be ready.
        if (event == Event::saveSettings && kindOf (panel().getBatchListItems()[0]->productData->productType) == ItemKind::song)
            given.push_back (test::saying ("not which tracks"));

        const auto* video = dynamic_cast<const KvVideoItemSettings*> (panel().getBatchListItems()[0]->itemSettings.get());

        // The message for a clip is expected only if it has something that the file leaves out:
        // another speed, a dissolve, other counts or a shorter range. The last frame is the
        // duration less one, so for 90 frames an out point of 89 is the whole clip and 88 is a
        // shorter one.
        if (event == Event::saveSettings && video != nullptr
             && ((video->showSpeed && video->stretch != 100) || video->crossDissolveNumFrames > 0 || video->countsOtherwise()
                  || video->inPoint > 0 || video->outPoint < video->composition->duration - 1))
            given.push_back (test::saying ("keeps everything"));

        const test::ModalAnswers answers (std::move (given));
        Program::send (event);
    };

    for (const auto& rows : pages)
    {
        SCOPED_TRACE (rows.front());
        panel().AddItemsToBatchList ({ findItem (rows) });
        editItem();
        changeEverything();
        const auto kept = getShared();
        send (Event::saveSettings, "Save");
        Program::send (Event::confirmBatchEdit);
        panel().removeAllBatchItems();

        // The item is added anew from the tree, so the values that were changed above can reach it
        // only through the file.
        panel().AddItemsToBatchList ({ findItem (rows) });
        editItem();
        auto* name = dynamic_cast<juce::Label*> (findControl (findControl ("File Name") != nullptr ? "File Name" : "Name"));
        ASSERT_NE (name, nullptr);
        auto before = getValues();
        // The expected state after the undo already has the new name, because that was typed
        // before the file was loaded.
        before.set (before.indexOf (name->getTitle() + ": " + name->getText()), name->getTitle() + ": Mine");
        name->showEditor();
        // The editor is left open on purpose: hideEditor isn't called, so loading has to take over
        // the unfinished name by itself.
        name->getCurrentTextEditor()->setText ("Mine");
        send (Event::loadSettings, "Open");
        EXPECT_EQ (getShared(), kept);
        EXPECT_EQ (panel().getBatchListItems()[0]->outputSettings->saveName, "Mine") << "it was being typed";

        // Nobody was asked.
        undoSettings (false);
        // One step takes back all that the file brought, but not the name that was typed before.
        EXPECT_EQ (getValues().joinIntoString ("\n"), before.joinIntoString ("\n"));
        // With true the step goes forward again, to the values of the file.
        undoSettings (true);
        EXPECT_EQ (getShared(), kept);
        Program::send (Event::confirmBatchEdit);
        panel().removeAllBatchItems();
        Program::send (Event::showBrowser);
        // The next page saves under the same name, and no answer is ready for a question about an
        // existing file.
        file.deleteFile();
    }
}

// The length of a clip and its sounds follow the rate.
TEST_F (EachControl, ShowsTheSameByAPresetAsByHand)
{
    for (const auto& rows : pages)
    {
        SCOPED_TRACE (rows.front());
        // Clears away the item of the round before and opens a fresh one. It also does so at the
        // start of a page, which is why an early continue below may leave its item in the list.
        const auto editNewItem = [&]
        {
            Program::send (Event::confirmBatchEdit);
            panel().removeAllBatchItems();
            Program::send (Event::showBrowser);
            panel().AddItemsToBatchList ({ findItem (rows) });
            editItem();
        };
        editNewItem();
        auto* rate = dynamic_cast<juce::ComboBox*> (findControl ("Frame Rate"));

        if (rate == nullptr)
            continue;    // it doesn't move

        // The notification is sent at once, so that whatever follows the rate is worked out before
        // the values are read.
        rate->setText ("15", juce::sendNotificationSync);
        test::pumpPosted();
        const auto byHand = getValues().joinIntoString ("\n");
        const auto preset = test::find<PresetChooser> (window())->getValue();

        editNewItem();
        // A new item must not have this look already, or the preset could do nothing and still
        // pass. The old pointer to the rate box isn't used any more, as the card has been opened
        // again.
        EXPECT_NE (getValues().joinIntoString ("\n"), byHand);
        // A choice is made of the type, the values and the name of a preset, as in the records of
        // PresetsDB.
        EXPECT_TRUE (test::find<PresetChooser> (window())->onChoose ({ "Video Settings", preset, "Slow" }));
        test::pumpPosted();
        EXPECT_EQ (getValues().joinIntoString ("\n"), byHand);
    }

    Program::send (Event::confirmBatchEdit);
    panel().removeAllBatchItems();
    Program::send (Event::showBrowser);
}

// The names of presets for a part of them are no values. What the format's own dialog sets also tells whether there is sound.
TEST_F (EachControl, TakesTheNameOfAPresetFromAnItemThatHasOtherValues)
{
    // Drops the names from every part below the first element and gives the rest back as text, so
    // two presets can be compared by their values alone. It needs readable XML with such an
    // element, as neither is checked.
    const auto valuesIn = [] (const String& preset)
    {
        auto document = juce::parseXML (preset);

        for (auto* part : document->getFirstChildElement()->getChildIterator())
            for (auto* name : { "CanvasPreset", "OutputPreset", "AudioPreset", "CodecSettings" })
                part->removeAttribute (name);

        return document->toString();
    };

    auto list = test::temporaryFolder().getChildFile ("List.k3b").getFullPathName();
    // The chooser is sought inside the row for the global settings, so that another one in the
    // window isn't taken for it.
    const auto getChooser = []() -> PresetChooser& { return *test::find<PresetChooser> (*test::find<GlobalSettingsRow> (window())); };

    for (const auto& rows : pages)
    {
        SCOPED_TRACE (rows.front());

        if (String (rows.front()) == "Grainbench Demo")    // textures have none
            continue;

        panel().AddItemsToBatchList ({ findItem (rows) });
        editItem();
        const auto* settings = panel().getBatchListItems()[0]->itemSettings.get();
        // Presets are stored by type, so it has to fit the item's settings. Whatever is neither a
        // layered picture nor a clip is treated as sound.
        const auto* type = dynamic_cast<const LayeredImageValues*> (settings) != nullptr ? "Graphic Settings"
                         : dynamic_cast<const KvVideoItemSettings*> (settings) != nullptr ? "Video Settings" : "Audio Settings";
        int numChanged = 0;
        String kept;
        // Stores the present values under a name and tells the chooser that this name is now set,
        // as if the user had saved the preset himself.
        const auto keepAsPreset = [&]
        {
            kept = getChooser().getValue();
            ASSERT_TRUE (PresetsDB::addPresetRecord ({ type, kept, "Look" }));
            test::pumpPosted();
            getChooser().setPreset ("Look");
            getChooser().onNameChange();
            EXPECT_EQ (getChooser().getPreset(), "Look");
        };
        // Deletes the newest record of the type, so each call has to follow one of keepAsPreset
        // with no other record added in between.
        const auto forget = [&] { EXPECT_TRUE (PresetsDB::deletePresetRecord (PresetsDB::getPresetRecord (type).back())); };

        for (size_t i = 0; i < getControls().size(); ++i)
            if (auto& control = *getControls()[i]; control.isEnabled()
                 && ! juce::StringArray { "Output Location", "Location", "Mask mode" }.contains (control.getTitle()))
            {
                const auto title = control.getTitle();
                keepAsPreset();
                const auto before = getValues().joinIntoString ("\n");
                change (control);

                if (getChooser().getPreset() == "Custom")    // what it belongs to brings all of it back
                {
                    const auto changed = getValues().joinIntoString ("\n");
                    // Choosing the preset again has to undo the change along with everything that
                    // it moved in other controls.
                    EXPECT_TRUE (getChooser().onChoose ({ type, kept, "Look" }));
                    getChooser().setPreset ("Look");
                    getChooser().onNameChange();
                    test::pumpPosted();
                    EXPECT_EQ (getValues().joinIntoString ("\n"), before) << title;
                    // The control is fetched again by its place, since the choice may have rebuilt
                    // the card. The same change from the same start has to lead to the same
                    // values.
                    change (*getControls()[i]);
                    EXPECT_EQ (getValues().joinIntoString ("\n"), changed) << title;
                }

                const bool isChanged = valuesIn (getChooser().getValue()) != valuesIn (kept);
                numChanged += isChanged ? 1 : 0;
                // The demand goes one way: other values must lose the name, but "Custom" without a
                // difference in the values compared here is accepted too.
                EXPECT_TRUE (! isChanged || getChooser().getPreset() == "Custom") << title;
                // Confirming and opening the item again makes the card find the name anew from
                // what the item has stored.
                send (Event::confirmBatchEdit);
                editItem();
                EXPECT_TRUE (! isChanged || getChooser().getPreset() == "Custom") << title << ", when the item is shown again";
                forget();
            }

        // If no control had changed the preset's values, the checks above would have passed
        // without testing anything.
        EXPECT_GT (numChanged, 0);
        // Now the name itself goes through a saved list. The record has to exist until the item is
        // shown again, so it is deleted only after that check.
        keepAsPreset();
        send (Event::confirmBatchEdit);
        KvDataModel::getInstance()->setBatchListName (list);
        send (Event::saveBatchList);
        panel().removeAllBatchItems();
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
        editItem();
        EXPECT_EQ (getChooser().getPreset(), "Look");
        forget();
        send (Event::confirmBatchEdit);
        panel().removeAllBatchItems();
        send (Event::showBrowser);
    }
}

// Who tries another value by mistake, and takes it back, doesn't look at what changed along. Only times and formats are set anew for good.
TEST_F (EachControl, LeavesTheOthersWhenAnotherValueIsOnlyTried)
{
    const juce::StringArray setAnew { "Start minutes", "Start seconds", "Start ticks", "Duration minutes", "Duration seconds",
                                      "Duration ticks", "Cross Dissolve minutes", "Cross Dissolve seconds", "Cross Dissolve ticks", "Speed",
                                      "Start Count", "End Count", "In Move", "Out Move", "Entry", "Loop", "Exit", "Format",
                                      "Copy Layered Psd", "Render Flattened File", "Output Location", "Location", "Mask mode" };
    std::vector<std::vector<const char*>> allPages (std::begin (pages), std::end (pages));
    allPages.push_back ({ "Noisewell Demo", "Musical", "Chimes" });

    for (const auto& rows : allPages)
    {
        SCOPED_TRACE (rows.front());
        panel().AddItemsToBatchList ({ findItem (rows) });
        editItem();

        if (String (rows.front()) != "Noisewell Demo")    // it begins with the highest rate
            changeEverything();

        // A control without a title can't be compared with the exceptions, so it is left out.
        for (size_t i = 0; i < getControls().size(); ++i)
            if (auto& control = *getControls()[i]; control.isEnabled() && control.getTitle().isNotEmpty()
                 && ! setAnew.contains (control.getTitle()))
            {
                SCOPED_TRACE (control.getTitle());
                // The value is kept as text before the control changes, since takeBack sets it by
                // that text.
                const auto own = valueOf (control);
                const auto before = getValues().joinIntoString ("\n");
                change (control);
                // The control is looked up once more by its place, as the first change may have
                // replaced it.
                takeBack (*getControls()[i], own);
                // All values are compared, not just the one taken back, so a neighbour that was
                // adjusted on the way and stayed so is noticed.
                EXPECT_EQ (getValues().joinIntoString ("\n"), before);
            }

        send (Event::confirmBatchEdit);
        panel().removeAllBatchItems();
        send (Event::showBrowser);
    }
}

// The agreeing user has to exist before the event is sent and until it has been handled, so that
// the dialogs which it brings are answered.
static void saveAsDefaults()
{
    const test::Agreeing user;    // he is told what they lack
    Program::send (Event::storeDefaultSettings);
}

// As a new item gets them, in the same session and in the next one.
TEST_F (EachControl, KeepsItsValueInTheDefaults)
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto file = KvUserPreferences::preferenceFile();
    // The preferences are written first, so that the text read from the file is the present state,
    // which is put back at the end.
    ASSERT_TRUE (preferences.WritePreferencesToFile());
    const auto before = file.loadFileAsString();

    for (const auto& rows : pages)
    {
        SCOPED_TRACE (rows.front());

        // The card's values aren't all that the defaults hold. For a clip, the blend mode, the
        // visibility and the effects of its first layer are added to the text.
        const auto lookOfNewItem = [&]
        {
            panel().AddItemsToBatchList ({ findItem (rows) });
            editItem();
            auto look = getValues();

            if (const auto* video = dynamic_cast<const KvVideoItemSettings*> (panel().getBatchListItems()[0]->itemSettings.get()))
            {
                const auto& layer = *video->composition->GetLayerAt (0);
                look.add (Layer::GetStringForBlendMode (layer.blendMode) + (layer.visible ? " seen" : " hidden"));

                for (const auto* effect : layer.GetAllEffects())
                    look.add (effect->getXmlElement (1)->toString());
            }

            return look.joinIntoString ("\n");
        };
        const auto discard = []
        {
            send (Event::confirmBatchEdit);
            panel().removeAllBatchItems();
            send (Event::showBrowser);
        };

        // This call is here to add and open the item. Its result isn't needed.
        lookOfNewItem();
        changeEverything();

        // These three are set in the data directly, since the loop over the card's controls
        // doesn't reach them.
        if (auto* video = dynamic_cast<KvVideoItemSettings*> (panel().getBatchListItems()[0]->itemSettings.get()))
        {
            auto& layer = *video->composition->GetLayerAt (0);
            layer.AddEffect (Effect::getEffectByName ("ADBE Invert"));
            layer.blendMode = BlendMultiply;
            layer.visible = false;
        }

        saveAsDefaults();
        discard();
        // This look comes from the preferences in memory, as in the same session.
        const auto kept = lookOfNewItem();
        discard();
        // Reading the file again stands for the next session. A value that is kept in memory but
        // not written, or not read back, makes the two looks differ.
        ASSERT_TRUE (preferences.loadPreferencesFromXmlFile (file));
        EXPECT_EQ (lookOfNewItem(), kept);
        discard();
    }

    // The file is restored before it is loaded, so that file and memory both hold the old defaults
    // again.
    file.replaceWithText (before);
    preferences.loadPreferencesFromXmlFile (file);
}

namespace
{
    struct Listening : test::Agreeing
    {
        void timerCallback() override
        {
            // The texts are searched before the base class acts, since its answer may close the
            // dialog.
            if (auto* dialog = juce::Component::getCurrentlyModalComponent())
                test::findComponent (*dialog, [this] (auto& c)
                {
                    // Once set, the mark stays, even if further dialogs follow without such words.
                    // The search gets false for each component and so goes through the whole
                    // dialog.
                    isToldOfRest = isToldOfRest || c.getDescription().contains ("but not");
                    return false;
                });

            Agreeing::timerCallback();
        }

        bool isToldOfRest = false;
    };
}

// Else he sees it after the render.
TEST_F (EachControl, IsGivenToOtherItemsUnlessTheUserIsToldThatItIsNot)
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto file = KvUserPreferences::preferenceFile();
    ASSERT_TRUE (preferences.WritePreferencesToFile());
    const auto before = file.loadFileAsString();
    const juce::StringArray ofItem { "Output Location", "Location", "Mask mode", "Name", "File Name" };

    for (const auto& rows : pages)
    {
        SCOPED_TRACE (rows.front());
        // The test keeps a copy of its own, which it can add again and again whatever the browser
        // shows by then.
        const auto listed = findItem (rows)->createCopy();

        // How many controls there are is known only when the card is open. The count of 1 lets the
        // first round begin, and each round then sets the real number.
        for (size_t i = 0, count = 1; i < count; ++i)
        {
            // The first item is the one that is edited. The second shows what other items get from
            // it.
            panel().AddItemsToBatchList ({ listed.get(), listed.get() });
            editItem();
            count = getControls().size();
            auto& control = *getControls()[i];
            const auto title = control.getTitle();
            const auto usual = getValues();

            if (control.isEnabled() && ! ofItem.contains (title))
                change (control);

            auto changed = getValues();

            // What remains are the lines with a new value, including those of controls that
            // changed along. From "Loop: off" before and "Loop: on" now, only "Loop: on" is left.
            for (const auto& value : usual)
                changed.removeString (value);

            const auto expectThoseIn = [&] (const juce::StringArray& values, const char* way)
            {
                for (const auto& value : changed)
                    EXPECT_TRUE (values.contains (value)) << way << ": " << title << " changed, and " << value << " isn't given";
            };

            if (! changed.isEmpty())
            {
                {
                    // The block gives this listener an end before the next one begins, so a
                    // warning about the defaults doesn't excuse what is lacking when the settings
                    // go to all items.
                    const Listening user;
                    send (Event::storeDefaultSettings);
                    panel().AddItemsToBatchList ({ listed.get() });
                    // The item added after the defaults were stored is the third, at place 2, and
                    // has to show them.
                    show (2);

                    if (! user.isToldOfRest)
                        expectThoseIn (getValues(), "as defaults");
                }
                // The edited item has to be selected again, as its settings are the ones to be
                // given to all.
                show (0);
                const Listening user;
                send (Event::applySettingsToAll);
                show (1);

                if (! user.isToldOfRest)
                    expectThoseIn (getValues(), "to all");
            }

            send (Event::confirmBatchEdit);
            panel().removeAllBatchItems();
            send (Event::showBrowser);
            // The next control needs an item with the usual values, so the old defaults come back
            // after each round and not just at the end.
            ASSERT_TRUE (file.replaceWithText (before) && preferences.loadPreferencesFromXmlFile (file));
        }
    }
}

// Whoever only looks through a wizard and adds its item keeps the defaults that he saved before.
TEST_F (EachControl, KeepsItsValueInTheDefaultsThroughAWizard)
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto file = KvUserPreferences::preferenceFile();
    ASSERT_TRUE (preferences.WritePreferencesToFile());
    const auto before = file.loadFileAsString();
    const std::vector<const char*> linesWithWizard[]
    {
        { "Swoopets Demo" }, { "Swoopets HD Demo" }, { "Cutbench Demo", "Sets", "Starlight" }, { "Clipvault Demo" },
        { "Tickfalls Demo", "Tickfalls" }, { "Slidewisps Demo", "HD" }, { "Strumvault Demo", "Calm" },
        { "Noisewell Demo", "Musical", "Chimes" }
    };

    for (const auto& rows : linesWithWizard)
    {
        SCOPED_TRACE (rows.front());

        // Opens a fresh item and gives its look. Whatever was being edited is confirmed and
        // removed first, so the list holds this one item afterwards.
        const auto editNewItem = [&]
        {
            send (Event::confirmBatchEdit);
            panel().removeAllBatchItems();
            send (Event::showBrowser);
            panel().AddItemsToBatchList ({ findItem (rows) });
            editItem();
            return getValues().joinIntoString ("\n");
        };

        const auto usual = editNewItem();
        changeEverything();
        saveAsDefaults();
        const auto kept = editNewItem();
        // The saved defaults must differ from the usual ones, or a wizard that reset them wouldn't
        // be noticed.
        EXPECT_NE (kept, usual);

        test::ModalAnswers answers ({ [] (juce::Component& window)
        {
            auto& wizard = dynamic_cast<WzrdDialog&> (window);

            // Each further page is shown once and nothing is changed on it, as merely showing a
            // page might write values into the settings.
            for (int page = 1; page < wizard.body.tabs.getNumTabs(); ++page)
                wizard.body.GoToTabNumber (page);

            test::ModalAnswers::click ("Add to Batch List") (wizard);
        } });
        send (Event::showWizard);
        // One item was there from editNewItem, and the wizard has added the second.
        EXPECT_EQ (panel().getBatchListCount(), 2);
        // A new item made after the wizard still has to begin with the defaults saved before it.
        EXPECT_EQ (editNewItem(), kept);
    }

    send (Event::confirmBatchEdit);
    panel().removeAllBatchItems();
    send (Event::showBrowser);
    file.replaceWithText (before);
    preferences.loadPreferencesFromXmlFile (file);
}
