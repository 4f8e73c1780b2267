// A user in a hurry does anything with the items of his list, in any order, and holds the keys for too long. What he finished last stays
// within reach of "Undo" and "Redo", other items stay as they are, and so do his fonts and layouts, and his lists have what he sees.
#include "SettingsCard.h"
#include <korvane3/batch/BatchItemGrid.h>
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/CopiedAttributes.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/preview/canvas/TransformationCanvas.h>
#include <korvane3/products/type/TextSettingsPage.h>
#include <korvane3/products/type/tabs/TextureEditing.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <kit/ProductNumbers.h>
#include <motionstage/packages/Fill.h>
#include <widgetry/values/KvDraggableLabel.h>
#include <iostream>
#include <random>

using juce::String;
using Tabs = KvLettrifySettingsTabModel;

namespace
{
    // "Cancel" asks what shall become of other items: he keeps them. Nor does he look at what was rendered. What he saves gets the next name.
    struct Agrees : juce::Timer
    {
        // A dialog can come up in the middle of a step, which then does not go on until it is
        // answered. The timer runs in the message loop and so gets its turn there too.
        Agrees()    { startTimer (1); }

        void timerCallback() override
        {
            auto* dialog = juce::Component::getCurrentlyModalComponent();

            // The name has to be in the field before "Save" is pressed further down. Taking it out
            // of presetName also tells savePreset that a dialog has asked for it.
            if (dialog != nullptr && dialog != answered && presetName.isNotEmpty())
                if (auto* name = findNamed<juce::TextEditor> (*dialog, "FontName"))
                    name->setText (std::exchange (presetName, {}));

            // The first of these texts that the dialog has is pressed, and answered then keeps the
            // others from being tried. As triggerClick works later, the same dialog can still be
            // in front at the next tick and must not be pressed again.
            for (const auto* answer : { "Yes", "OK", "Save" })
                if (dialog != nullptr && dialog != answered && press (*dialog, answer))
                    answered = dialog;
        }

        template <typename Type>
        static Type* findNamed (juce::Component& in, const char* name)
        {
            // Both are compared, as a component of another type may have the same name. The result
            // is null if nothing fits, so dialogs without such a field are left alone.
            return dynamic_cast<Type*> (test::findComponent (in, [=] (auto& c) { return c.getName() == name
                                                                                     && dynamic_cast<Type*> (&c) != nullptr; }));
        }

        static bool press (juce::Component& dialog, const String& answer)
        {
            auto* button = dynamic_cast<juce::Button*> (test::findComponent (dialog, [&] (juce::Component& c)
            {
                auto* each = dynamic_cast<juce::Button*> (&c);
                return each != nullptr && each->getButtonText() == answer;
            }));

            // Only a dialog that has the wanted button has its switch turned off, and that before
            // the click. The notification lets the dialog hear of it.
            if (auto* showsFiles = button != nullptr ? test::find<juce::ToggleButton> (dialog) : nullptr)
                showsFiles->setToggleState (false, juce::sendNotification);

            if (button != nullptr)
                button->triggerClick();

            return button != nullptr;
        }

        // Becomes null when the dialog is deleted. With a plain pointer, a later dialog at the
        // same address would pass for one that has its answer.
        juce::Component::SafePointer<juce::Component> answered;
        // What he types into the next dialog that asks for a name. Empty means that none is
        // expected.
        String presetName;
    };

    // Walks at random through the batch list and the settings card. The state of an item is put
    // into words by lookOf, and the checks compare such texts. A step notes in changed what it may
    // alter, and stepAndLookAtOthers compares the rest. With finish a step records what must stay
    // within reach, and lookForAll holds down "Undo" and then "Redo" to find it. So something that
    // lookOf leaves out can go wrong without being noticed, and a step that alters another item
    // has to say so.
    struct HurriedWork : SettingsCard
    {
        HurriedWork()
        {
            for (const auto* volume : { "Swoopets Demo", "Tz Fonts Demo" })
            {
                // Needs the name of the class in front, as the choose for menu commands further
                // down hides the one of Roads.
                Roads::choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), volume);
                auto& shown = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();
                panel().AddItemsToBatchList ({ shown.getDataForItem (0), shown.getDataForItem (1) });
            }

            // What a walk renders goes into the temporary folder and not to where the settings
            // would put it.
            for (auto* each : panel().getBatchListItems())
                each->outputSettings->saveLocation = folder.getFullPathName();

            // With its name set, the list can be saved without asking for one, and save() reads
            // back the same file.
            KvDataModel::getInstance()->setBatchListName (list.getFullPathName());
            send (Event::saveBatchList);
        }

        // The random numbers, the notes of the steps and the finished states begin anew with each
        // walk. The list with its items and the counter serial go on from the walk before.
        void walk (int seed)
        {
            // Expectations that hold add nothing to this count, so a higher number than before
            // means that a step went wrong. The walk then stops, and the notes end with the step
            // at fault.
            const auto numFailures = [] { return testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count(); };
            const int before = numFailures();
            random.seed ((unsigned) seed);
            steps.clear();
            finished.clear();

            for (int i = 0; i < 40 && numFailures() == before; ++i)
                stepAndLookAtOthers();

            if (numFailures() == before)
                lookForAll();

            EXPECT_EQ (numFailures(), before) << "in walk " << seed << "\n" << steps.joinIntoString ("\n");
        }

        //---- What he sees

        static KvBatchItemDS& item (int index)    { return *panel().getBatchListItems()[(size_t) index]; }
        // To be called only while the panel has an item in work, as the pointer is not checked.
        static KvBatchItemDS& edited()            { return *panel().editedItem; }

        // Null for a clip. This is how the two kinds of items are told apart all through the walk.
        static LettrifySettings* findText (const KvBatchItemDS& of)    { return dynamic_cast<LettrifySettings*> (of.itemSettings.get()); }

        static int widthOf (const KvBatchItemDS& picture)
        {
            return dynamic_cast<KvVideoItemSettings&> (*picture.itemSettings).composition->width;
        }

        // Puts the state of an item into one line. XML goes in as a short digest, so that a
        // failure stays readable. For a text, what precedes wordsBegin belongs to its layers and
        // the rest to its words, a division that partOf relies on.
        static String lookOf (const KvBatchItemDS& of)
        {
            const auto digestOf = [] (const juce::XmlElement& xml) { return String::toHexString (xml.toString().hashCode()); };
            auto* text = findText (of);
            auto& layer = *dynamic_cast<KvVideoItemSettings&> (*of.itemSettings).composition->GetLayerAt (0);
            String look;
            look << layer.name;

            // An image fill is described by its texture: by the width if the texture has an item
            // of its own, else by the number of its effects. Such a fill is taken to occur in
            // texts alone, since text is used here unchecked.
            for (auto* effect : layer.GetAllEffects())
                if (effect->GetUniqueEffectName() != imageFill)
                    look << ", effect " << digestOf (*effect->getXmlElement (0));
                else if (const auto* texture = text->sourceInfo.GetItemFor (effect))
                    look << ", texture " << widthOf (*texture) << " wide";
                else
                    look << ", texture with " << effect->GetEffectComposition()->GetLayerAt (0)->GetNumberOfEffects() << " effects";

            // A clip gets no wordsBegin, so its whole look counts as layers. Position and angle
            // are cut to one decimal, which keeps tiny differences in them from counting as
            // changes.
            if (text == nullptr)
                return look << " opacity " << layer.getOpacityForFrame (0) << " x " << String (layer.transformation.position.value.x, 1)
                            << " angle " << String (layer.transformation.rotationZ.value, 1) << " masks "
                            << LayerUserData::of (layer)->maskModels.size() << " as " << of.outputSettings->saveName;

            const auto& font = of.productData->itemName;
            // The font stands on both sides of the mark, as in "…, Riviera / Riviera, abc, …". A
            // look at either half then shows with which font it was made.
            return look << ", " << font << wordsBegin << font << ", " << text->editor.getText() << ", letters "
                        << digestOf (*text->editor.GetTextElement()) << ", canvas " << text->editor.getCanvasWidth();
        }

        static std::map<int, String> looks()    // by the items' numbers, which grow with each item
        {
            // Known by number, an item can be found again after others were moved, added or
            // deleted. Where the order itself matters, looksInOrder is used.
            std::map<int, String> all;

            for (const auto* each : panel().getBatchListItems())
                all[each->itemNumber] = lookOf (*each);

            return all;
        }

        static std::vector<String> looksInOrder()
        {
            std::vector<String> all;

            for (const auto* each : panel().getBatchListItems())
                all.push_back (lookOf (*each));

            return all;
        }

        //---- What he has finished. Words and layers of a text come back each by themselves

        enum Part : int { layers, words };    // all of a clip are its layers

        static String partOf (const String& look, int part)
        {
            // "A, Gala / Gala, abc" gives "A, Gala" for the layers and " / Gala, abc" for the
            // words. Without the mark the first is the whole text and the second is empty, as with
            // a clip.
            return part == layers ? look.upToFirstOccurrenceOf (wordsBegin, false, false)
                                  : look.fromFirstOccurrenceOf (wordsBegin, true, false);
        }

        // Notes the present look of an item as something he must be able to get back. It has to be
        // called while the item still has that look, so before a step that replaces it. With no
        // parts it notes nothing.
        void finish (KvBatchItemDS& done, const char* how, std::initializer_list<Part> parts = { layers, words })
        {
            constexpr int most = 6;
            auto& all = finished[done.itemNumber];

            for (const auto part : parts)
            {
                const auto look = partOf (lookOf (done), part);
                // A look that comes up again moves to the end and counts as new, with no changes
                // since. Thus each stands there once.
                std::erase_if (all, [&] (auto& known) { return known.look == look; });
                all.push_back ({ look, how });
            }

            // Just the six newest are kept. As a call normally adds two parts, that is about the
            // last three occasions.
            if (all.size() > most)
                all.erase (all.begin(), all.end() - most);
        }

        // Opens the selected item afresh, so that its history has to outlast the leaving of the
        // card. It then goes back as far as it can and forward again, collecting the looks on the
        // way. A finished part may have turned up in any of them, since layers and words are
        // compared separately.
        void lookForAll()
        {
            // A step of the history may change nothing that lookOf shows, so the end is assumed
            // only after four keys without a difference. A state is no longer demanded after 15
            // changes, half of the steps kept, as one change can take more than one step.
            constexpr int mostKeys = 120, standsStill = 4, longAgo = 15;    // 30 steps are kept

            if (isOnSettingsCard())
                leave (Event::confirmBatchEdit);

            edit();
            juce::StringArray seen { lookOf (edited()) };
            std::set<String> parts;

            for (const char key : { 'z', 'y' })
                for (int same = 0, i = 0; same < standsStill && i < mostKeys; ++i)
                {
                    // A look is compared with the last one seen before it is added. From A, the
                    // looks B, B, B, B, B bring same from 0 up to 4, and the loop ends.
                    press (key);
                    same = lookOf (edited()) == seen[seen.size() - 1] ? same + 1 : 0;
                    seen.add (lookOf (edited()));
                }

            for (const auto& look : seen)
                for (const int part : { layers, words })
                    parts.insert (partOf (look, part));

            note ("takes back all, and brings it back");

            // An item for which nothing was finished gets an empty list here, and nothing is
            // checked.
            for (const auto& [look, how, changesSince] : finished[edited().itemNumber])
                EXPECT_TRUE (changesSince >= longAgo || parts.contains (look))
                    << how << " " << changesSince << " changes ago: " << look << "\nThere are:\n" << seen.joinIntoString ("\n");
        }

        //---- What he does

        int roll (int n)      { return (int) (random() % (unsigned) n); }
        // Needs at least one item in the list. changeList sees to that, as it does not go below
        // four.
        int anyItem()         { return roll (panel().getBatchListCount()); }

        void note (const String& what)
        {
            static const bool shows = juce::SystemStats::getEnvironmentVariable ("SHOW", {}).isNotEmpty();
            // The look is added while an item is on the card, so that the notes of a failed walk
            // show after which step it changed.
            steps.add (what + (isOnSettingsCard() ? ": " + lookOf (edited()) : String()));

            if (shows)
                std::cerr << steps[steps.size() - 1] << std::endl;
        }

        static void press (char key)
        {
            // A text field with the focus would take the key for its own history. Sent through the
            // window like a real one, the key then reaches the command of the program.
            juce::Component::unfocusAllComponents();
            window().getPeer()->handleKeyPress (juce::KeyPress (key, juce::ModifierKeys::commandModifier, 0));
            test::pumpPosted();
        }

        static void click (int index)
        {
            panel().selectAlone (static_cast<KvBatchItemCell&> (test::find<BatchItemGrid> (panel())->getCell (index)));
            test::pumpPosted();
        }

        template <typename Control>
        static Control* find (juce::Component& in, const String& name)
        {
            // Controls are known by name or by title, and hidden ones are passed over, since pages
            // that are not in front can hold a control of the same name.
            return dynamic_cast<Control*> (test::findComponent (in, [&] (juce::Component& c)
            {
                return (c.getName() == name || c.getTitle() == name) && c.isShowing() && dynamic_cast<Control*> (&c) != nullptr;
            }));
        }

        static void click (juce::Component& in, const char* button)
        {
            auto* found = find<juce::Button> (in, button);
            ASSERT_NE (found, nullptr) << button;
            found->triggerClick();
            // triggerClick itself is posted, and what the button does may post something in turn.
            // Hence the messages are handled twice.
            test::pumpPosted();
            test::pumpPosted();
        }

        static void enter (juce::Component& in, const char* field, int value)
        {
            auto* label = find<KvDraggableLabel> (in, field);
            ASSERT_NE (label, nullptr) << field;
            label->showEditor();
            label->getCurrentTextEditor()->setText (String (value));
            // With false the typed text is taken over, as if he had pressed Return. With true it
            // would be thrown away.
            label->hideEditor (false);
            test::pumpPosted();
        }

        void stepAndLookAtOthers()
        {
            // Called before and after the step, because the step may go from one item to another,
            // and both may have changed then.
            const auto noteEdited = [this] { if (isOnSettingsCard()) changed.insert (edited().itemNumber); };
            const auto before = looks();
            const auto presetsBefore = presets();
            changed.clear();
            changedPreset = juce::File();
            noteEdited();
            isOnSettingsCard() ? stepOnCard() : stepInList();
            noteEdited();

            // Items that the step has added are passed over, as there is nothing to compare them
            // with. Deleted ones do not turn up here at all.
            for (const auto& [number, look] : looks())
                if (before.contains (number) && ! changed.contains (number))
                    EXPECT_EQ (look, before.at (number)) << "nobody has changed it";

            auto expected = presetsBefore, found = presets();
            // The preset that this step was about is taken out of both maps: a new one is missing
            // from the first, a deleted one from the second. If changedPreset is empty, nothing is
            // taken out.
            expected.erase (changedPreset);
            found.erase (changedPreset);
            EXPECT_EQ (found, expected) << "nobody has changed them";
        }

        //---- His fonts and layouts

        static std::vector<juce::File> findPresets()
        {
            std::vector<juce::File> all;

            for (const auto& folder : { PresetUtilities::GetFolderOfLooks ("V002: Gala", "My"),
                                        PresetUtilities::GetFontLayoutDirectory().getChildFile ("My") })
                for (const auto& package : PresetUtilities::findPackages (folder, "tzfont;tzlayout"))
                    all.push_back (package);

            return all;
        }

        static std::map<juce::File, String> presets()
        {
            std::map<juce::File, String> all;

            // The shown name and a digest of the whole file together betray a rename as well as a
            // change of the contents.
            for (const auto& package : findPresets())
                all[package] = PresetUtilities::getShownName (package) + " " + juce::MD5 (package).toHexString();

            return all;
        }

        String anyName()
        {
            // These are meant to collide: some differ only in upper and lower case, one has a
            // space at its end, and one has an apostrophe. Callers trim the name before they
            // compare it.
            constexpr const char* names[] { "Gold", "GOLD", "Silver", "Anna's", "gold " };
            return names[roll ((int) std::size (names))];
        }

        void savePreset()
        {
            auto& model = LYLayerHolderModel::get();
            // Only a layout can be saved again under its old name, so one save in four is of that
            // kind, one in four is a new layout, and half are fonts.
            const bool isLayout = roll (2) == 0, isSavedAgain = isLayout && roll (2) == 0;
            // A copy, taken before saving, as saving may give the text another layout.
            const auto own = text().layout;
            agrees.presetName = anyName();
            const auto name = agrees.presetName.trim();
            const auto folder = model.getFolderFor (isLayout);
            const auto replaced = PresetUtilities::findByShownName (folder, name, model.getExtensionFor (isLayout));
            const auto before = findPresets();
            bool goesOn = true;
            card().controller.handleNotification (! isLayout ? SettingsMessage::saveAsNewFont
                                                  : isSavedAgain ? SettingsMessage::saveLayout : SettingsMessage::saveAsNewLayout,
                                                  {}, goesOn);
            // Agrees empties the name when it types it. If it is still there, the layout was saved
            // without a question, and the file that changed is the one the text had before.
            const bool isOverItself = agrees.presetName.isNotEmpty();    // nobody has asked for one
            agrees.presetName.clear();
            changedPreset = isOverItself ? own.file : PresetUtilities::findByShownName (folder, name, model.getExtensionFor (isLayout));
            EXPECT_NE (changedPreset, juce::File());
            // If a preset with this name existed, it must have been replaced in its own file, not
            // joined by a second one with the same name.
            EXPECT_TRUE (replaced == juce::File() || isOverItself || replaced == changedPreset);
            steps.add ("  as " + changedPreset.getFullPathName());
        }

        // Deletes or renames a preset behind the back of the items, which may be using it. Their
        // looks must not change by that. A name that refuseName objects to is left alone, and
        // without presets there is nothing to do.
        void sortPresets()
        {
            const auto all = findPresets();

            if (all.empty())
                return;

            changedPreset = all[(size_t) roll ((int) all.size())];

            if (const auto name = anyName().trim(); roll (2) == 0)
                EXPECT_TRUE (changedPreset.deleteFile());
            else if (PresetUtilities::refuseName (changedPreset, name).isEmpty())
                EXPECT_TRUE (PresetUtilities::ChangeInfo (changedPreset, [&] (auto& info) { info.setAttribute ("presetName", name); }));
        }

        // Of 50 rolls, 18 change the item, 6 hold "Undo" and 2 "Redo", 4 go to another item, 4
        // leave the card, and 2 each cancel, save and look for all that was finished. Another 7
        // interrupt the work, and 3 change the list.
        void stepOnCard()
        {
            const int what = roll (50);

            if (what < 18)
                change();
            else if (what < 26)
                holdKey (what < 24 ? 'z' : 'y', 1 + roll (8));
            else if (what < 30)
                goTo (anyItem());
            else if (what < 34)
                leave (what < 32 ? Event::confirmBatchEdit : Event::editBatchItem);
            else if (what < 36)
                cancel();
            else if (what < 38)
                save();
            else if (what < 40)
                lookForAll();
            else if (what < 47)
                interrupt();
            else
            {
                const int index = anyItem();
                // The commands for the list act on what is selected, so the item must be the one
                // in work before changeList reckons with its index.
                goTo (index);
                changeList (index);
            }
        }

        void stepInList()
        {
            const int what = roll (8), index = anyItem();
            // The commands sent from the list have no index of their own and take the selected
            // item. Six rolls in eight open it, one changes the list, and one pastes.
            click (index);

            if (what > 1)
                edit();
            else if (what == 1)
                changeList (index);
            else
                pasteOnto (index);
        }

        void edit()
        {
            // Taken before the card opens, as this is the state that "Cancel" has to bring back.
            atEdit = looks();
            send (Event::editBatchItem);
            test::pumpPosted();
            note ("Edit");
        }

        void pasteOnto (int index)    // a clip has nothing for a text
        {
            click (anyItem());
            send (Event::copySettings);
            click (index);
            // The old look has to be noted before the paste replaces it. It must still be within
            // reach by "Undo" later.
            finish (item (index), "pasted over");
            changed.insert (item (index).itemNumber);
            paste();
            note ("Paste Attributes onto " + String (index));
        }

        void paste()
        {
            const auto parts = KvCopyPasteAttributes::getParts();

            // With three parts the roll is one of six: 0 to 2 paste that part alone, and 3 to 5
            // send the command that pastes everything.
            if (const int part = roll (2 * (int) parts.size()); part < (int) parts.size())
                KvCopyPasteAttributes::getInstance().pasteParts ({ parts[(size_t) part] });
            else
                send (Event::pasteSettings);

            test::pumpPosted();
        }

        // Works out by hand what order of looks the command should give and compares it at the
        // end. A roll to duplicate at seven items, or to delete at four, ends the session instead,
        // for which the order stays as it is.
        void changeList (int index)
        {
            constexpr int fewest = 4, most = 7;
            auto expected = looksInOrder();
            const auto look = expected[(size_t) index];
            const int count = (int) expected.size(), what = roll (5);

            if (what == 0 && count < most)
            {
                expected.push_back (look);
                send (Event::duplicateBatchItem);
            }
            else if (what == 1 && count > fewest)
            {
                expected.erase (expected.begin() + index);
                send (Event::deleteBatchItems);
            }
            else if (what == 2)
            {
                auto& grid = *test::find<BatchItemGrid> (panel());
                const int place = roll (count + 1);
                // With A, B, C, D, moving index 1 to place 3 gives A, B, C, B, D and, without
                // index 1, A, C, B, D. Moving it to place 0 gives B, A, B, C, D, where the old one
                // has slipped to index 2, hence the 1 that is added.
                expected.insert (expected.begin() + place, look);
                expected.erase (expected.begin() + index + (place <= index ? 1 : 0));

                // The list hears of the move only if moveCells has really moved something.
                // Dropping a cell where it was is no change.
                if (grid.moveCells ({ &grid.getCell (index) }, place))
                    grid.onMove();
            }
            else if (what == 3)
            {
                auto path = list.getFullPathName();
                // Saving first makes the file equal to what is shown, so loading it must not
                // change a look. The states for "Cancel" are then taken anew from the items as
                // loaded.
                save();
                KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
                atEdit = looks();
            }
            else
                endSession();

            test::pumpPosted();
            note ("list " + String (what) + " with " + String (index));
            EXPECT_EQ (looksInOrder(), expected);
        }

        void endSession()
        {
            // What he did on the card has to be in its item before anyone asks whether the list
            // has changed or writes it down.
            takeEditedSettings();

            if (! KvStateManager::getInstance()->isBatchAltered())    // he opens its file himself
                return;

            const auto expected = looksInOrder();
            // The list is put aside as at the end of a session, and after the restart it must come
            // back with the same looks in the same order.
            rescueBatchList();
            restart ([] {});
            note ("the session ends");
            EXPECT_EQ (looksInOrder(), expected);
        }

        // Saves the list and reads the file back with the program's own reader. What is stored
        // must look like what is shown, including the item on the card.
        void save()
        {
            send (Event::saveBatchList);
            // Has to come before the file is opened, as it would otherwise be read half written.
            EXPECT_TRUE (finishSavingBatchList());
            note ("saves");
            // From here on "Cancel" goes back to what was saved, not to the state when the card
            // was opened.
            atEdit = looks();

            if (isOnSettingsCard())
                finish (edited(), "saved");

            juce::FileInputStream in (list);
            KvBatchItems stored;
            ASSERT_TRUE (in.openedOk() && KvBatchItemDS::readBatchFromFile (stored, in));
            // The loop below goes through both lists with the same index, so a different length
            // has to end it here.
            ASSERT_EQ (stored.size(), panel().getBatchListCount());

            for (int i = 0; i < stored.size(); ++i)
                EXPECT_EQ (lookOf (*stored[i]), lookOf (item (i))) << "in the file";
        }

        void holdKey (char key, int times)
        {
            for (int i = 0; i < times; ++i)
                press (key);

            note (String (times) + " times " + (key == 'z' ? "Undo" : "Redo"));
        }

        void goTo (int index)
        {
            // Kept as a reference, since edited() means another item after the click. Its settings
            // are taken over and noted while it is still the one in work.
            auto& left = edited();

            if (&left == &item (index))
                return;

            takeEditedSettings();
            finish (left, "left for another");
            click (index);
            note ("item " + String (index));
        }

        void leave (Event::Id how)
        {
            auto& done = edited();
            takeEditedSettings();
            finish (done, "kept");
            // Read after the settings were taken over, so closing the card has nothing more to add
            // and must not alter the look.
            const auto look = lookOf (done);
            send (how);
            test::pumpPosted();
            note (how == Event::confirmBatchEdit ? "OK" : "Edit, which leaves the card");
            EXPECT_EQ (lookOf (done), look);
        }

        void cancel()
        {
            auto& taken = edited();
            // Even work that was given up has to stay within reach, so it is noted before "Cancel"
            // throws it away.
            finish (taken, "cancelled");
            send (Event::cancelBatchEdit);
            test::pumpPosted();
            note ("Cancel");

            if (! isOnSettingsCard() && atEdit.contains (taken.itemNumber))    // else it has left a page of a text, or leaves a new copy
                EXPECT_EQ (lookOf (taken), atEdit.at (taken.itemNumber));
        }

        // None of this changes the item in work, or takes a step from it.
        void interrupt()
        {
            // Each way takes him away from the card or does something beside it, and those that
            // switch to another view also switch back. Afterwards the same item has to be in work
            // and look the same.
            const std::pair<const char*, std::function<void()>> ways[]
            {
                { "an install", [] { refreshAfterCatalogChange(); } },
                { "a look at the browser", [] { send (Event::showBrowser); test::pumpPosted(); send (Event::showRemixer); } },
                { "a look at the discs", [] { panel().discViewClicked(); test::pumpPosted(); panel().largeViewClicked(); } },
                { "Render", [] { send (Event::renderSelected); } },
                { "Zoom", [] { choose (eZoomIn); } },
                { "Play", [] { choose (ePlayPause); } }
            };
            const auto& [what, happens] = ways[roll ((int) std::size (ways))];
            auto& shown = edited();
            takeEditedSettings();
            const auto look = lookOf (shown);
            happens();
            test::pumpPosted();
            note (what);
            EXPECT_EQ (&edited(), &shown);
            EXPECT_EQ (lookOf (shown), look);
        }

        void change()
        {
            // The number is kept, as a step may leave another item in work. The state is compared
            // by it below.
            const int number = edited().itemNumber;
            const auto look = lookOf (edited());

            if (roll (12) == 0)
            {
                paste();
                note ("Paste Attributes");
            }
            else
                findText (edited()) != nullptr ? changeText() : changeClip();

            test::pumpPosted();
            noteSettings();

            // A step can come to nothing, such as typing without an editor. Only a real difference
            // in the look makes the finished states of this item older, because lookForAll allows
            // for changes and not for attempts.
            if (looks()[number] != look)
                for (auto& each : finished[number])
                    ++each.changesSince;
        }

        static void choose (int command)
        {
            getActivePlayer()->globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (command));
        }

        void rename (int index)
        {
            auto& cell = static_cast<KvBatchItemCell&> (test::find<BatchItemGrid> (panel())->getCell (index));
            // The cell may belong to another item than the one in work. So its old state is noted,
            // and it is entered as changed, before the new name goes in.
            finish (*cell.item, "renamed");
            changed.insert (cell.item->itemNumber);
            cell.editName();
            test::find<juce::TextEditor> (cell)->setText ("Name " + String (++serial));
            test::find<juce::TextEditor> (cell)->onReturnKey();
        }

        void changeClip()
        {
            auto& panelOfLayer = *test::find<KvLayerComponent> (settingsView());
            // The entries run at once, in this call, and may therefore refer to the local
            // panelOfLayer.
            const std::pair<const char*, std::function<void()>> ways[]
            {
                { "opacity", [this] { enter (window(), "Opacity", ++serial % 90 + 5); } },
                { "angle", [this] { enter (window(), "Rotation", ++serial % 90 + 5); } },
                { "an arrow key", []
                    {
                        // The key goes to the window, which hands it to whatever has the focus. So
                        // the canvas has to get that first.
                        test::find<TransformationCanvas> (*getActivePlayer())->grabKeyboardFocus();
                        window().getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::leftKey));
                    } },
                { "an effect", [&]
                    {
                        panelOfLayer.effects.addEffect (Effect::getEffectByName ("ADBE Invert"));
                        // addEffect is followed by the message that the panel's target has to get
                        // to learn of the new effect.
                        panelOfLayer.notifyTarget (SettingsMessage::effectAdded);
                    } },
                { "no effects", [&] { panelOfLayer.effects.deleteAllEffects(); } },
                { "a mask", [&]
                    {
                        panelOfLayer.masks.addMask();
                        choose (eToggleMaskMode);    // he is asked whether to keep it
                    } },
                { "a name", [this] { rename (anyItem()); } },
                { "the same for all", [this]
                    {
                        for (auto* other : panel().getItemsLike (edited()))
                            if (changed.insert (other->itemNumber).second)
                                finish (*other, "replaced by another's settings");

                        send (Event::applySettingsToAll);
                    } }
            };
            const auto& [what, happens] = ways[roll ((int) std::size (ways))];
            happens();
            note (what);
        }

        //---- Texts

        static LettrifySettings& text()          { return *findText (edited()); }
        static Layer& layer()                    { return *text().composition->GetLayerAt (0); }
        static KvSettingsView& settingsView()    { return *test::find<KvSettingsView> (window()); }

        static LettrifySettingsUI& card()
        {
            return dynamic_cast<LettrifySettingsUI&> (*KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->getSettingsUI());
        }

        void type()
        {
            auto& editor = text().editor;

            // Without a visible editor in its text mode, the letter would go nowhere. The step
            // then does nothing and leaves no note.
            if (! editor.isShowing() || ! editor.getWantsKeyboardFocus() || editor.GetEditorMode() != CgTextEditor::textEditing)
                return;

            // Makes each letter a step of its own for "Undo" instead of joining it to the one
            // before.
            editor.newTransaction();
            editor.insertTextAtCursor (String::charToString ((juce::juce_wchar) ('a' + ++serial % 26)));
            test::pumpPosted();
            steps.add ("  types");
        }

        // He may go on typing first. "Cancel" counts as finished, as its button lies beside the other one.
        void end (juce::Component& page, const char* apply, std::initializer_list<Part> work)
        {
            if (roll (3) == 0)
                type();

            // The tab can be changed only while the main tabs are shown. Then, one time in four,
            // he walks off and leaves the page without "Apply" or "Cancel".
            if (card().tabs.showsMainTabs() && roll (4) == 0)
                return card().controller.selectTab (Tabs::editFont);    // without an answer

            const bool applies = roll (2) == 0;
            steps.add (applies ? "  keeps it" : "  gives up " + lookOf (edited()));

            if (! applies)
                finish (edited(), "given up", work);

            click (page, applies ? apply : "Cancel");
        }

        void tryOne (juce::Component& page, int place, const char* apply)
        {
            using enum RUiBrowserListBox::Choice;
            auto& grid = *test::find<RUiBrowserListBox> (page);

            // With just one entry the list shows a folder, and a double click opens it. Next time
            // it is still open and holds several, so this is passed over.
            if (test::find<FontChooser> (page)->getModel().getItems()->size() == 1)    // the folder of all, which stays open
                grid.choose (0, byDoubleClick);

            grid.selectItem (place);
            grid.choose (place, byClick);
            end (page, apply, {});    // it can be taken again
        }

        // Opens one of three panels and changes something in it. One time in three he leaves it
        // open, and a later call that no longer finds the button it wants ends the open one first.
        void formatInPanel()
        {
            auto& formatter = *test::find<TextFormatter> (*card().preview.getPlayer());
            constexpr const char* panels[] { "Over Under", "Jumble", "Power Scale" };
            const auto* opened = panels[roll ((int) std::size (panels))];

            if (find<juce::Button> (formatter, opened) == nullptr)    // another one stands open
                return end (formatter, "Apply", { words });

            click (formatter, opened);

            // The pointers can be compared, as opened was itself taken from this array.
            if (opened == panels[2])
                enter (formatter, "ScaleDL", 40 + roll (50));
            else
                click (formatter, opened == panels[0] ? "Reverse" : "Font Size");

            if (roll (3) > 0)
                end (formatter, "Apply", { words });
        }

        void scaleCanvas()
        {
            card().controller.selectTab (Tabs::editLayout);
            click (settingsView(), "Spanwick");
            // The widths run from 400 to 890 in steps of ten.
            enter (settingsView(), "Width", 400 + 10 * roll (50));
            end (settingsView(), "Apply", { words });
        }

        // Gives the image fill of the layer, and puts one in if there is none. The second call
        // then finds it in the layer itself, so the result does not refer to the local fill, which
        // is gone when this returns.
        Effect& texture()
        {
            for (auto* effect : layer().GetAllEffects())
                if (effect->GetUniqueEffectName() == imageFill)
                    return *effect;

            const auto fill = Effect::getEffectByName (imageFill);
            const auto textures = PresetUtilities::GetPathOnExtension (".tzTexture").getChildFile ("Standard/Grainbench Demo");
            Fill::of (fill.get())->set (textures.getChildFile ("GB0101.tzTexture").getFullPathName(), {});
            MvcCommonFunctions::InsertEffects (text().GetMvcModel(), { &layer() }, { fill.get() });
            test::pumpPosted();
            return texture();
        }

        void changeTexture()
        {
            EffectLibraryRequest request { nullptr, &texture() };
            bool goesOn = true;
            // The request names the fill whose texture is meant, and this message opens the page
            // for it. So the panel can be looked up only afterwards, or it would be that of
            // another page.
            card().controller.handleNotification (SettingsMessage::addEffectToTexture, &request, goesOn);
            auto& panelOfTexture = *test::find<KvLayerComponent> (settingsView());
            panelOfTexture.effects.addEffect (Effect::getEffectByName ("ADBE Invert"));
            panelOfTexture.notifyTarget (SettingsMessage::effectAdded);
            test::pumpPosted();
            end (settingsView(), "Apply", { layers });
        }

        // As an item of its own
        void editTexture()
        {
            auto& effect = texture();
            TextureEditing::start (effect, text());
            // While this is set the card works on the texture as a child of the text, and commands
            // such as OK or "Cancel" concern the texture first.
            ASSERT_TRUE (KvStateManager::getInstance()->childEdit);
            // The width shows up in lookOf as "texture 107 wide", and as serial grows it is
            // another one each time.
            dynamic_cast<KvVideoItemSettings&> (*text().sourceInfo.GetItemFor (&effect)->itemSettings).composition->width = 100 + ++serial;
            // The width was set directly, past the controls that would report it. Without this the
            // list would count as unchanged, and endSession would return before testing anything.
            KvStateManager::getInstance()->setBatchAltered (true);

            if (roll (3) == 0)
                holdKey ('z', 1 + roll (2));

            // He leaves the texture in one of six ways: by "Cancel", by the button that closes the
            // card, for another item, by saving, by ending the session, or not at all. For
            // "Cancel" the look is noted first.
            const std::function<void()> ways[]
            {
                [this] { finish (edited(), "a texture that was cancelled", { layers }); send (Event::cancelBatchEdit); },
                [this] { leave (Event::editBatchItem); }, [this] { goTo (anyItem()); }, [this] { save(); }, [this] { endSession(); }, [] {}
            };
            ways[roll ((int) std::size (ways))]();

            // Some of these ways leave the texture open. It is closed here, so that the next step
            // begins with a whole item.
            if (KvStateManager::getInstance()->childEdit && isOnSettingsCard())
                leave (Event::confirmBatchEdit);
        }

        void changeText()
        {
            const std::pair<const char*, std::function<void()>> ways[]
            {
                { "a font", [this] { card().controller.selectTab (Tabs::browse); tryOne (card().tabs.fonts, roll (4), "Apply"); } },
                { "a layout", [this]
                    {
                        card().controller.ShowTabWithIndex (Tabs::openLayout);
                        tryOne (card().tabs.layouts, 1 + roll (3), "Open");
                    } },
                { "a panel", [this] { formatInPanel(); } },
                { "a canvas", [this] { scaleCanvas(); } },
                { "an effect on the texture", [this] { changeTexture(); } },
                { "a texture", [this] { editTexture(); } },
                { "a preset", [this] { savePreset(); } },
                { "presets that he sorts", [this] { sortPresets(); } },
                { "a layer", [this]
                    {
                        MvcCommonFunctions::ChangeLayer (text().GetMvcModel(), layer(), [this] { layer().name = String (++serial); });
                    } }
            };
            // There are nine ways, so the roll is one of 18: 0 to 8 choose a way, and 9 to 17 type
            // a letter. Typing makes its own note.
            const int what = roll (2 * (int) std::size (ways));

            if (what >= (int) std::size (ways))
                return type();

            // The note comes after the change, so that it shows the look that the change has led
            // to.
            ways[what].second();
            note (ways[what].first);
        }

        // The first occurrence of the mark divides a look, so it must not be part of the name of a
        // layer or a font that is used here.
        static constexpr auto imageFill = "CG_ImageFillEffect", wordsBegin = " / ";

        // A part of a look that has to be found again. how goes into the message of a failure, and
        // changesSince starts at 0, as finish gives only the first two.
        struct Finished
        {
            String look, how;
            int changesSince = 0;
        };

        // list is made from folder, so folder has to be declared before it.
        const juce::File folder = test::temporaryFolder(), list = folder.getChildFile ("List.k3b");
        // Its timer starts when the fixture is built, so dialogs are answered from the constructor
        // on.
        Agrees agrees;
        std::mt19937 random;
        juce::StringArray steps;
        std::map<int, std::vector<Finished>> finished;    // by the items' numbers
        std::map<int, String> atEdit;                     // or when he saved
        // Cleared at the start of each step. An item that is missing here although the step alters
        // it makes stepAndLookAtOthers fail.
        std::set<int> changed;                            // that he means to change with this step
        juce::File changedPreset;                         // likewise
        // Goes on growing through all walks and is not reset, which keeps names such as "Name 12"
        // from coming twice.
        int serial = 0;
    };
}

// WALKS=1000 looks for more, beginning with the walk FIRST. SHOW=1 tells all steps.
TEST_F (HurriedWork, StaysWithinReachInWhateverOrderThingsAreDone)
{
    // A variable that is not set gives 0, which becomes 2 walks here and the first walk 1 below.
    // FIRST=17 by itself therefore runs the walks 17 and 18.
    const int walks = juce::jmax (2, juce::SystemStats::getEnvironmentVariable ("WALKS", {}).getIntValue());
    const int first = juce::jmax (1, juce::SystemStats::getEnvironmentVariable ("FIRST", {}).getIntValue());

    for (int seed = first; seed < first + walks; ++seed)
        walk (seed);
}
