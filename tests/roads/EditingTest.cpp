// Items of the batch list are edited: what the user changes is seen in the preview, stays in the item, and is rendered.
#include "Roads.h"
#include <korvane3/batch/BatchButtons.h>
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/CopiedAttributes.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/OutputLocationDialog.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/canvas/TransformationCanvas.h>
#include <korvane3/products/tests/CategoryRoad.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/products/type/TextSettingsPage.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/products/type/chooser/FontChooser.h>
#include <korvane3/remixer/CopiedEffects.h>
#include <korvane3/remixer/FoldingBar.h>
#include <korvane3/remixer/SettingsPanel.h>
#include <korvane3/remixer/effects/EffectPanel.h>
#include <korvane3/remixer/effects/uncalled/TransformationPanel.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <korvane3/remixer/player/RemixPreview.h>
#include <kit/ProductNumbers.h>
#include <motionstage/preview/HWPreviewRenderer.h>
#include <motionstage/scene/Project.h>
#include <platform/graphics/OffscreenGl.h>
#include <platform/media/InTime.h>
#include <platform/media/Movie.h>
#include <testkit/Dialogs.h>
#include <widgetry/values/KvDraggableLabel.h>

using test::ModalAnswers;

namespace
{
    // Each test starts on the browser card, with the clips of "Swoopets Demo" in the batch list
    // and the first one selected. Nothing is edited yet: a test sends editBatchItem itself, so
    // that it can prepare items before. The helpers act as a user does, by clicks, keys and
    // fields, and look up panel, player and items on each call. That matters because cards, layers
    // and settings may be exchanged by an undo or another item, and a reference kept from before
    // may then be stale.
    struct Editing : Roads
    {
        Editing()
        {
            window().setSize (1300, 850);
            // Each step feeds the next one: the chosen volume fills the browser, the selection
            // there is what addToBatch takes, and only then is there a first item to select in the
            // list.
            choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Swoopets Demo");
            KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->selectAllItems();
            send (Event::addToBatch);
            panel().selectFirstItemInList();
        }

        static KvBatchComponent& panel()                    { return *KvBatchComponent::getPanel(); }
        // The index isn't checked and has to be below getBatchListCount(). It is a place in the
        // list, so it means another item as soon as one before it is removed.
        static KvBatchItemDS& item (int index)              { return *panel().getBatchListItems()[(size_t) index]; }
        // The cast throws if the item has settings of another kind, which ends the test there and
        // not with wrong values later.
        static KvVideoItemSettings& settings (int index)    { return dynamic_cast<KvVideoItemSettings&> (*item (index).itemSettings); }
        static void clickTwice (juce::Point<int>, int msBetween = 700);
        static const juce::Component& getButton (const char* name);
        static int opacity (int index)                      { return settings (index).composition->GetLayerAt (0)->getOpacityForFrame (0); }
        static KvVideoPlayerComponent& player()             { return *test::find<KvVideoPlayerComponent> (window()); }

        // Name, type and visibility are tested together for each component. So the search goes on
        // past one of the same name that has another type or lies on a page that isn't shown. Null
        // if there is none: a page has to be opened before its fields can be found.
        template <typename Type>
        static Type* named (const char* name)
        {
            return dynamic_cast<Type*> (test::findComponent (window(), [=] (juce::Component& c)
            {
                return c.getName() == name && c.isShowing() && dynamic_cast<Type*> (&c) != nullptr;
            }));
        }

        // One with an entry, a loop and an exit, in place of the items that are there.
        static void editElement()
        {
            panel().SelectAllBatchItems();
            panel().removeAllBatchItems();
            choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Animbench Demo");
            KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->selectAllItems();
            send (Event::addToBatch);
            panel().selectFirstItemInList();
            send (Event::editBatchItem);
            // The tests that use this go on with settings (1), an element with three layers, one
            // for each part.
            chooseInList (1);
        }

        // Behind the clips. Its place in the list.
        int addText()
        {
            choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Tz Fonts Demo");
            panel().AddItemsToBatchList ({ KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getDataForItem (0) });
            // New items come at the end: behind three clips the text is item 3. The number holds
            // as long as nothing before it is removed. The browser shows the volume with the fonts
            // from here on.
            return panel().getBatchListCount() - 1;
        }

        // The cell is found by its item, not by its place on the screen, and clicked with the
        // mouse. If it is missing, ASSERT leaves this function alone and the test goes on. Two
        // calls in quick succession can count as a double click, which opens the item for editing.
        static void chooseInList (int index)
        {
            const auto cell = test::findComponent (panel(), [=] (juce::Component& c)
            {
                auto* itemCell = dynamic_cast<KvBatchItemCell*> (&c);
                return itemCell != nullptr && itemCell->item.get() == &item (index);
            });
            ASSERT_NE (cell, nullptr);
            test::clickAt (*cell, 20, 20);
        }

        static CgTextEditor& lettersOf (int index)    { return dynamic_cast<LettrifySettings&> (*item (index).itemSettings).editor; }

        // A step of its own.
        static void typeInto (int index, const char* words)
        {
            // Without a new transaction the words could join those typed before, and one "Undo"
            // would take back both. The posted messages are handled at the end because the editor
            // tells of a change a moment later.
            lettersOf (index).newTransaction();
            lettersOf (index).insertTextAtCursor (words);
            test::pumpPosted();
        }

        // As the user types it.
        static void enter (const char* field, const char* text)
        {
            // The value goes the way of the keyboard: the field opens its editor, gets the text
            // and closes it. False means that the text is taken and not discarded. What the field
            // posts is handled before this returns, so the item has the value by then.
            auto* label = named<KvDraggableLabel> (field);
            ASSERT_NE (label, nullptr) << field;
            label->showEditor();
            label->getCurrentTextEditor()->setText (text);
            label->hideEditor (false);
            test::pumpPosted();
        }

        // With the default modifier press ('z') is "Undo" and press ('y') "Redo". Arrows, Delete
        // and Return need 0 in its place. The key enters at the window, so whatever has the
        // keyboard focus gets it first.
        static void press (int key, int modifiers = juce::ModifierKeys::commandModifier)
        {
            window().getPeer()->handleKeyPress (juce::KeyPress (key, modifiers, 0));
        }

        // One call begins mask mode and the next one ends it. Adding a mask begins it as well. If
        // masks were changed, the end asks whether to keep them, so ModalAnswers have to be there
        // before the call.
        static void toggleMaskMode()
        {
            player().globalMenuEvents (eToggleMaskMode, juce::ApplicationCommandTarget::InvocationInfo (eToggleMaskMode));
        }

        // The folder of what was rendered.
        static void leaveClosed (juce::Component& dialog)
        {
            test::find<juce::ToggleButton> (dialog)->setToggleState (false, juce::sendNotification);
            ModalAnswers::click ("OK") (dialog);
        }

        // The canvas is painted into an image and the pixel in its middle is taken. EXPECT and not
        // ASSERT, since a function that returns a value can't use the latter.
        static juce::Colour centreOfPreview()
        {
            auto& canvas = *test::find<TransformationCanvas> (player());
            EXPECT_TRUE (canvas.isShowing());
            return test::picture (canvas).getPixelAt (canvas.getWidth() / 2, canvas.getHeight() / 2);
        }
    };
}

TEST_F (Editing, IsSeenAtOnceAndRendered)
{
    send (Event::editBatchItem);
    // Any colour means that the clip is there: the checkerboard behind it is grey and has a
    // saturation of 0.
    EXPECT_TRUE (test::pumpUntil ([] { return centreOfPreview().getSaturation() > 0.2f; })) << "on a busy machine a moment later";
    enter ("Opacity", "0");
    EXPECT_EQ (centreOfPreview().getSaturation(), 0) << "the checkerboard shines through";
    enter ("Opacity", "40");
    EXPECT_TRUE (item (0).edited);

    send (Event::confirmBatchEdit);
    EXPECT_EQ (KvStateManager::getInstance()->getActiveWindowState(), kBrowserCard);
    EXPECT_EQ (opacity (0), 40);
    EXPECT_EQ (opacity (1), 100);

    const auto folder = test::temporaryFolder();
    item (0).outputSettings->saveLocation = folder.getFullPathName();

    {
        ModalAnswers answers { { [] (auto&) {},    // the progress, which goes on by itself
                                 leaveClosed } };
        // "OK" has led back to the browser, where the selection decides what is rendered. Only
        // item 0 has the temporary folder.
        panel().selectFirstItemInList();
        send (Event::renderSelected);
    }

    media::MovieReader movie (folder.getChildFile ("DB0101.mov"));
    std::vector<juce::uint32> picture (720 * 480);
    ASSERT_TRUE (movie.frame (10, { picture.data(), 720, 480 }));
    // Alpha is the highest byte of a pixel, and 40 percent of 255 are 102. The index is row 240,
    // column 360, the middle of the picture. The tolerance leaves room for rounding on the way
    // through the film.
    EXPECT_NEAR ((int) (picture[240 * 720 + 360] >> 24), 102, 2);
}

// Else the items could not be recognised while they render.
TEST_F (Editing, DiscsAreShownOnlyWhenOneIsWanted)
{
    // The disc is a link among the volumes. To delete it is like taking the disc out, and the
    // folder it leads to stays as it is.
    const auto drive = desktop::Folders::volumeRoots()[0].getChildFile ("DEMO_SWP_D01");
    item (0).outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    panel().selectFirstItemInList();

    // The disc has to be there in the first round. In the second one the left side of the
    // condition is false, and only then is the link deleted.
    for (const bool isThere : { true, false })
    {
        ASSERT_TRUE (isThere || drive.deleteFile());
        // This is the answer to the first dialog and so looks at the list while the rendering is
        // under way. It leaves the dialog alone. The list shows discs just when the one it needs
        // is missing.
        const auto look = [=] (auto&)
        {
            EXPECT_EQ (KvStateManager::getInstance()->currentBatchViewType == KvBatchComponent::disc, ! isThere);
        };
        ModalAnswers answers { { look, isThere ? test::renderComplete : test::saying ("Please Insert Swoopets", "Cancel") } };
        send (Event::renderSelected);
    }

    // The link lies outside the temporary folders, and whatever runs next needs the disc again.
    // True replaces a link that is there.
    getDemoDiscs().getChildFile ("DEMO_SWP_D01").createSymbolicLink (drive, true);
}

TEST_F (Editing, LeavesToSoftwareWhatIsTooLargeForTheCard)
{
    // The old mode comes back at the end of the test. The manager is deleted after the mode was
    // set, so that the next one starts with it.
    const juce::ScopedValueSetter onCard (KvUserPreferences::getInstance()->general().renderMode, GeneralPreferences::hardwareRenderer);
    OGLManager::deleteInstance();    // as after a relaunch
    const auto isOnCard = [] { return test::find<HWPreviewRenderer> (player()) != nullptr; };

    send (Event::editBatchItem);
    EXPECT_TRUE (isOnCard());
    enter ("Opacity", "0");          // so that a layer below the clip shows
    send (Event::confirmBatchEdit);

    auto& composition = *settings (0).composition;
    auto& band = *Project::GetInstance().AddSource (SOURCE_TYPE::solid);
    // Just above what the card can take in one texture: where the limit is 16384, the band is
    // 16386 wide. The limit is asked for and not written down, since it differs from card to card.
    band.width = media::OffscreenGl::probe().maxTexture + 2;
    band.height = 64;
    band.solidColor = juce::Colours::red;
    // Both ends are set to 2, that of the new layer and that of the item, so only three frames are
    // rendered. The layer goes in without any message to the player, hence the item was left
    // before and is opened again after it.
    composition.AddLayer (band.id, Layer::plainLayer)->outPoint = settings (0).outPoint = 2;

    send (Event::editBatchItem);
    EXPECT_FALSE (isOnCard());
    // The clip above has an opacity of 0 by now, so nothing but the band can give this pure red.
    // It is 64 rows high and lies in the middle.
    EXPECT_EQ (centreOfPreview(), juce::Colours::red);
    send (Event::confirmBatchEdit);

    const auto folder = test::temporaryFolder();
    item (0).outputSettings->saveLocation = folder.getFullPathName();

    {
        ModalAnswers answers { { test::rendering, test::renderComplete } };
        panel().selectFirstItemInList();
        send (Event::renderSelected);
    }

    media::MovieReader movie (folder.getChildFile ("DB0101.mov"));
    std::vector<juce::uint32> picture (720 * 480);
    ASSERT_TRUE (movie.frame (1, { picture.data(), 720, 480 }));
    // Opaque red, exactly. The film has to show the band as the preview did, though it doesn't fit
    // on the card.
    EXPECT_EQ (picture[240 * 720 + 360], 0xffff0000);
}

TEST_F (Editing, KeepsTheItemThatWasLeftAndForgetsWhatIsCancelled)
{
    send (Event::editBatchItem);
    enter ("Opacity", "30");

    // Going to another item is enough to keep what was changed; no "OK" is needed. The two values
    // differ so that a mix-up of the items would be seen.
    chooseInList (1);
    enter ("Opacity", "60");
    EXPECT_EQ (opacity (0), 30);
    EXPECT_EQ (opacity (1), 60);

    // Back to the browser and here again.
    send (Event::showBrowser);
    EXPECT_EQ (opacity (1), 60);

    // A deleted item takes nothing with it.
    send (Event::showRemixer);
    panel().SelectAllBatchItems();
    panel().removeAllBatchItems();
    // The items are gone while the card showed one of them. Nothing may be left that still owns
    // the drawing surface.
    EXPECT_EQ (OGLManager::getInstance()->getOwner(), nullptr);
}

TEST_F (Editing, DragsALayerOnTheCanvasAndPutsItBackWithAKey)
{
    send (Event::editBatchItem);
    // Drags from the middle by a distance in pixels of the screen. The zoom is returned because
    // the layer's position is in units of the composition: at a zoom of 0.5 a drag by 20 pixels
    // means 40 units.
    const auto drag = [] (int x, int y)
    {
        auto& canvas = *test::find<TransformationCanvas> (player());
        const auto middle = canvas.getLocalBounds().getCentre();
        test::dragTo (canvas, middle, middle.translated (x, y));
        return canvas.getZoom();
    };
    // The layer is looked up on each call, since an undo may put another object in its place.
    const auto layer = [] () -> const Layer& { return *settings (0).composition->GetLayerAt (0); };
    const auto place = [&] { return layer().transformation.position.value; };
    const auto* undo = named<juce::Button> ("Undo");
    ASSERT_FALSE (undo->isEnabled());
    const auto zoom = drag (40, 20);
    // The y axis of the composition points upwards and that of the screen downwards, hence the
    // minus.
    EXPECT_NEAR (place().y, -20 / zoom, 0.1);
    EXPECT_EQ (LayerUserData::of (layer())->scaleType, kActualSize);
    EXPECT_TRUE (test::pumpUntil ([&] { return undo->isEnabled(); }));
    send (Event::editDefaultSettings);    // as after a dialog, or when something was installed
    const auto dragged = place();
    test::find<TransformationCanvas> (player())->grabKeyboardFocus();

    // Settings are noted after each arrow, which would give three steps if they weren't joined.
    // The single press ('z') further down has to lead back to where the drag ended.
    for (int i = 0; i < 3; ++i)           // a row of these is one step
    {
        press (juce::KeyPress::leftKey, 0);
        noteSettings();
    }

    // The "Undo" in mask mode belongs to masks. There are none, so it does nothing, and the layer
    // keeps the place the arrows gave it.
    toggleMaskMode();
    press ('z');
    toggleMaskMode();
    EXPECT_LT (place().x, dragged.x) << "of a slip with a mask";
    press ('z');
    EXPECT_EQ (place(), dragged);
    // The first one takes back the drag. The second one finds nothing left and must do no harm.
    press ('z');
    press ('z');
    EXPECT_EQ (place().y, 0);
    EXPECT_EQ (LayerUserData::of (layer())->scaleType, kAutoScaleToCanvas) << "it follows the canvas again";
    press ('y');
    EXPECT_EQ (place(), dragged);
    // A new change after a "Redo" ends the row of steps: the arrow keys, which could still have
    // been redone, are dropped.
    drag (-10, 0);
    const auto last = place();
    press ('y');                          // nothing to redo after it
    EXPECT_EQ (place(), last);
}

TEST_F (Editing, UndoBringsBackWhatAPresetReplaced)
{
    send (Event::editBatchItem);
    auto& canvas = *test::find<TransformationCanvas> (player());
    // The XML has position, scale, rotation and opacity in one text, so a single comparison shows
    // whether anything of the transformation was left out.
    const auto look = [] { return settings (0).composition->GetLayerAt (0)->transformation.GetXml()->toString(); };
    const auto middle = canvas.getLocalBounds().getCentre();
    test::dragTo (canvas, middle, middle.translated (40, 20));
    enter ("Rotation", "12");
    enter ("Opacity", "70");
    const auto before = look();
    // Ends the step of the typed values, so that the preset gets one of its own. The first "Undo"
    // then has to bring back all that the preset replaced at once.
    noteSettings();

    named<juce::ComboBox> ("Transformation Preset")->setText ("Auto Fit to Canvas", juce::sendNotificationSync);
    const auto fitted = look();
    EXPECT_NE (fitted, before);
    press ('z');
    EXPECT_EQ (look(), before);
    EXPECT_EQ (named<KvDraggableLabel> ("Opacity")->getText(), "70.0");
    press ('y');
    EXPECT_EQ (look(), fitted);
    EXPECT_EQ (LayerUserData::of (*settings (0).composition->GetLayerAt (0))->scaleType, kAutoFitToCanvas) << "it follows the canvas again";
}

TEST_F (Editing, UndoBringsBackWhatWasReplacedFromAnotherItem)
{
    // The question before edited settings are replaced is switched off for this test, since nobody
    // is there to answer it. The old value comes back at the end.
    const juce::ScopedValueSetter unasked (KvUserPreferences::getInstance()->general().notifyOnReplaceEditedSettings, false);
    send (Event::editBatchItem);
    const auto name = item (1).outputSettings->saveName;
    auto& cell = dynamic_cast<KvBatchItemCell&> (test::find<BatchItemGrid> (panel())->getCell (1));
    cell.editName();
    test::find<juce::TextEditor> (cell)->setText ("Mine");
    test::find<juce::TextEditor> (cell)->onReturnKey();
    test::pumpPosted();
    EXPECT_EQ (item (1).outputSettings->saveName, "Mine");
    // The name was changed in the list while item 0 was on the card. The step belongs to item 1
    // all the same, and the key reaches it once that item is chosen.
    chooseInList (1);
    press ('z');
    EXPECT_EQ (item (1).outputSettings->saveName, name);
    enter ("Opacity", "60");
    chooseInList (0);
    enter ("Opacity", "30");
    // Item 1 gets the 30 of item 0 over its own 60. Its steps then lead from 30 to 60 and on to
    // 100, and those of item 0 from 30 to 100. Each item has its own row of steps.
    send (Event::applySettingsToAll);
    EXPECT_EQ (opacity (1), 30);
    chooseInList (1);
    press ('z');
    EXPECT_EQ (opacity (1), 60);
    press ('z');
    EXPECT_EQ (opacity (1), 100);
    chooseInList (0);
    press ('z');
    EXPECT_EQ (opacity (0), 100);
}

// Nobody is asked there, either.
TEST_F (Editing, UndoBringsBackTheOutputOfATextWithItsWords)
{
    const int text = addText(), other = addText();
    // Output and words are read through the item on each call, because pasting and loading may
    // exchange the settings as a whole.
    const auto output = [&] () -> auto& { return dynamic_cast<LettrifyItemOutputSettings&> (*item (text).outputSettings); };
    const auto words = [&] { return dynamic_cast<LettrifySettings&> (*item (text).itemSettings).editor.getText(); };
    // The tuple holds copies, so what it returned before a change can be compared with what is
    // there afterwards.
    const auto look = [&] { return std::tuple (output().outputFormat, output().psdRenderingType, output().saveLocation, words()); };
    // The other text gets a folder that the first one doesn't have. Pasting or loading its
    // settings is then sure to change something that can be seen.
    item (other).outputSettings->saveLocation = "/elsewhere";
    output().setFormat (kFormatLayeredDocument);
    output().psdRenderingType = 1;
    send (Event::editBatchItem);
    chooseInList (other);
    const auto file = test::temporaryFolder().getChildFile ("Text.k3s");
    // Saves or loads through the file dialog. The root is set first because the name is one within
    // it. Loading has one dialog, while saving a text has a second one with a notice, and an
    // answer too many or too few would upset the order.
    const auto useFile = [&] (Event::Id event, const char* button)
    {
        std::vector<ModalAnswers::Answer> given { [&] (juce::Component& dialog)
        {
            auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
            browser.setRoot (file.getParentDirectory());
            browser.setFileName (file.getFileName());
            ModalAnswers::click (button) (dialog);
        } };

        if (event == Event::saveSettings)    // it hasn't all of a text, and says so
            given.push_back (ModalAnswers::click ("OK"));

        const ModalAnswers answers (std::move (given));
        send (event);
    };
    useFile (Event::saveSettings, "Save");
    // The other text is still on the card, so its settings are what is copied. Only then is the
    // first one chosen to receive them.
    send (Event::copySettings);
    chooseInList (text);
    const auto own = look();

    // Paste, load and a new format replace the output in three different ways. Each round ends
    // with an "Undo", so that the next one starts from the same state.
    for (const std::function<void()>& replace : std::initializer_list<std::function<void()>>
         { [] { send (Event::pasteSettings); },
           [&] { useFile (Event::loadSettings, "Open"); },
           [] { named<juce::ComboBox> ("Format Combo")->setSelectedId (kFormatJpeg, juce::sendNotificationSync); } })
    {
        replace();
        test::pumpPosted();
        const auto replaced = look();
        EXPECT_NE (replaced, own);
        press ('z');
        EXPECT_EQ (look(), own);
        press ('y');
        EXPECT_EQ (look(), replaced);
        press ('z');
        EXPECT_EQ (look(), own);
        // The format box is found only while its page is shown. It has to have followed the undo,
        // not just the settings behind it.
        dynamic_cast<LettrifySettingsUI&> (*KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->getSettingsUI())
            .controller.selectTab (KvLettrifySettingsTabModel::editLayout);
        EXPECT_EQ (named<juce::ComboBox> ("Format Combo")->getSelectedId(), kFormatLayeredDocument);
    }
}

// Whatever gave them. Else the key would take back what was done to its words before.
TEST_F (Editing, UndoBringsBackNameFolderAndUnitsOfAText)
{
    const int text = addText();
    auto& output = dynamic_cast<LettrifyItemOutputSettings&> (*item (text).outputSettings);
    auto& letters = dynamic_cast<LettrifySettings&> (*item (text).itemSettings);
    const auto look = [&]
    {
        return std::tuple (output.saveName, output.saveLocation, output.autoName, output.categorizeGroups, letters.sizeUnit);
    };
    const auto folder = test::temporaryFolder();
    const juce::ScopedValueSetter editorOfLayers (KvUserPreferences::getInstance()->general().photoshopPath, folder.getFullPathName());
    // All of this is set before "Edit". It is the state the steps begin with and isn't a step
    // itself.
    output.setFormat (kFormatLayeredDocument);
    output.autoName = false;
    output.saveName = "Mine";
    send (Event::editBatchItem);
    chooseInList (text);
    auto& page = dynamic_cast<LettrifySettingsUI&> (*KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->getSettingsUI());
    page.controller.selectTab (KvLettrifySettingsTabModel::editLayout);

    const auto type = [] (const char* field, const juce::String& words)
    {
        auto& label = *named<juce::Label> (field);
        label.showEditor();
        label.getCurrentTextEditor()->setText (words);
        label.hideEditor (false);
    };
    // The tick boxes are found by a part of their tooltip. triggerClick() only posts the click, so
    // nothing has changed before the messages are handled in the loop below.
    const auto click = [&] (const char* tip)
    {
        dynamic_cast<juce::Button&> (*test::findComponent (page.tabs.output, [=] (juce::Component& c)
        {
            auto* button = dynamic_cast<juce::ToggleButton*> (&c);
            return button != nullptr && button->getTooltip().contains (tip);
        })).triggerClick();
    };
    const auto rename = [&]
    {
        auto& cell = dynamic_cast<KvBatchItemCell&> (test::find<BatchItemGrid> (panel())->getCell (text));
        cell.editName();
        test::find<juce::TextEditor> (cell)->setText ("In the list");
        test::find<juce::TextEditor> (cell)->onReturnKey();
    };
    // The box for units is known by its second entry, at index 1. The page is searched each time.
    const auto unit = [&] () -> juce::ComboBox&
    {
        return dynamic_cast<juce::ComboBox&> (*test::findComponent (page.tabs.canvas, [] (juce::Component& c)
        {
            auto* box = dynamic_cast<juce::ComboBox*> (&c);
            return box != nullptr && box->getItemText (1) == "inches";
        }));
    };
    // An earlier step with words of its own. If one of the changes below made no step, "Undo"
    // would take these words away instead, and the last comparison of the test would show it.
    letters.editor.newTransaction();
    letters.editor.insertTextAtCursor ("abc");
    test::pumpPosted();
    const auto words = letters.editor.getText();
    const auto own = look();

    // Seven ways to change the output or the unit: typed, clicked, renamed in the list, set for
    // all items, chosen in a box. Each is done, taken back, done again and taken back once more,
    // so the next one starts from the same values. The index tells in a failure which one it was.
    for (int i = 0; const std::function<void()>& change : std::initializer_list<std::function<void()>>
         { [&] { type ("saveName", "Typed"); }, [&] { type ("saveLocation", folder.getFullPathName()); }, [&] { click ("named after"); },
           [&] { click ("Photoshop"); }, rename, [] { panel().setOutputLocationToAllItems ("/elsewhere"); },
           [&] { unit().setSelectedId (2, juce::sendNotificationSync); } })
    {
        change();
        test::pumpPosted();
        const auto changed = look();
        EXPECT_NE (changed, own) << i;
        press ('z');
        test::pumpPosted();
        EXPECT_EQ (look(), own) << i;
        press ('y');
        test::pumpPosted();
        EXPECT_EQ (look(), changed) << i;
        press ('z');
        test::pumpPosted();
        EXPECT_EQ (look(), own) << i;
        // The fields on the card have to follow, too. The values in the item alone could be right
        // while the page still shows the new ones.
        EXPECT_EQ (named<juce::Label> ("saveName")->getText(), "Mine") << i;
        EXPECT_EQ (unit().getText(), "pixels") << i;
        ++i;
    }

    EXPECT_EQ (letters.editor.getText(), words);
}

// It is no step before it has ended, and the layers were changed earlier.
TEST_F (Editing, UndoTakesBackWhatIsTriedOnATextBeforeItsLayers)
{
    const int text = addText();
    send (Event::editBatchItem);
    chooseInList (text);
    auto& letters = dynamic_cast<LettrifySettings&> (*item (text).itemSettings);
    auto& layer = *letters.composition->GetLayerAt (0);
    const auto order = [&] { return letters.editor.GetTextElement()->toString(); };
    // The change of the layer is a finished step. What a panel tries afterwards is newer but not
    // finished, and "Undo" has to take it back first nevertheless.
    MvcCommonFunctions::ChangeLayer (letters.GetMvcModel(), layer, [&] { layer.name = "Mine"; });
    const auto before = order();

    const auto type = [] (const char* field, const char* value)
    {
        auto& label = *named<juce::Label> (field);
        label.showEditor();
        label.getCurrentTextEditor()->setText (value);
        label.hideEditor (false);
    };

    // Three panels with a way to try something in each: a button, a value that is typed, a tick
    // box. The panel is opened by its name in the round below.
    for (const auto& [panelName, tryIt] : std::initializer_list<std::pair<const char*, std::function<void()>>>
         { { "Over Under", [] { named<juce::Button> ("Reverse")->triggerClick(); } }, { "Power Scale", [&] { type ("ScaleDL", "50"); } },
           { "Jumble", [] { named<juce::ToggleButton> ("Font Size")->triggerClick(); } } })
    {
        named<juce::Button> (panelName)->triggerClick();
        test::pumpPosted();
        tryIt();
        // Handled twice: the first time brings the click or the value, the second time what was
        // posted in answer to it.
        test::pumpPosted();
        test::pumpPosted();
        const auto tried = order();
        EXPECT_NE (tried, before) << panelName;
        press ('z');
        EXPECT_EQ (order(), before) << panelName;
        EXPECT_EQ (layer.name, "Mine") << panelName;
        press ('y');
        EXPECT_EQ (order(), tried) << panelName;
        // The trial is gone again before the next panel is opened, so each round begins with the
        // same order.
        press ('z');
    }

    // After all trials the layer's name is the next step that can be taken back, which shows that
    // the trials have left no steps behind.
    press ('z');
    EXPECT_NE (layer.name, "Mine");
}

TEST_F (Editing, GoesOnWithTheItemWhoseMenuSaysSo)
{
    send (Event::editBatchItem);
    const auto cell = test::findComponent (panel(), [] (juce::Component& c)
    {
        auto* itemCell = dynamic_cast<KvBatchItemCell*> (&c);
        return itemCell != nullptr && itemCell->item.get() == &item (1);
    });
    ASSERT_NE (cell, nullptr);
    // The answer works on the menu itself: one arrow down and Return choose its first entry. The
    // menu opens by a right click on a cell that is neither selected nor on the card.
    const ModalAnswers answers { { [] (auto& menu)
    {
        for (const int key : { juce::KeyPress::downKey, juce::KeyPress::returnKey })
            menu.keyPressed (juce::KeyPress (key));
    } } };
    cell->mouseDown (test::mouseAt (*cell, 20, 20, juce::ModifierKeys::rightButtonModifier));
    test::pumpPosted();
    EXPECT_TRUE (isOnSettingsCard());
    EXPECT_EQ (panel().editedItem, &item (1));
}

TEST_F (Editing, AFontThatIsOnlyTriedIsInTheFileAndNotInTheTextAfterwards)
{
    const int text = addText();
    send (Event::editBatchItem);
    chooseInList (text);
    // Renders the text into a new folder and returns a checksum of the file. If there is not
    // exactly one file, the result is empty. Hence the check below that neither is empty: two
    // failures would look alike.
    const auto render = [&]
    {
        const auto folder = test::temporaryFolder();
        item (text).outputSettings->saveLocation = folder.getFullPathName();
        const ModalAnswers answers { { [] (auto&) {}, leaveClosed } };
        send (Event::renderSelected);
        const auto files = folder.findChildFiles (juce::File::findFiles, false);
        return files.size() == 1 ? juce::MD5 (files[0]).toHexString() : juce::String();
    };
    const auto own = render();
    KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser = true;

    named<juce::Button> ("Browse")->triggerClick();
    test::pumpPosted();
    // There can be more than one chooser in the window. The one that was opened by "Browse" is the
    // one that is shown.
    const auto isShown = [] (auto& c) { return c.isShowing() && dynamic_cast<FontChooser*> (&c) != nullptr; };
    auto& fonts = dynamic_cast<FontChooser&> (*test::findComponent (window(), isShown));
    const auto& offered = *fonts.getModel().getItems();
    // The place in the model is also the place in the grid, so the distance from the beginning can
    // be used to select and to click.
    const auto neon = std::find_if (offered.begin(), offered.end(), [&] (auto* each) { return each->productData->itemName == "Neon"; });
    ASSERT_NE (neon, offered.end());
    auto& grid = *test::find<RUiBrowserListBox> (fonts);
    grid.selectItem ((int) (neon - offered.begin()));
    grid.choose ((int) (neon - offered.begin()), RUiBrowserListBox::Choice::byClick);
    test::pumpPosted();
    const auto tried = render();
    EXPECT_TRUE (own.isNotEmpty() && tried.isNotEmpty());
    EXPECT_NE (tried, own);
    EXPECT_EQ (item (text).productData->itemName, "Brick");
    // The same checksum as at first, so nothing of the tried font is left in the text. The item
    // kept its own font even while the other one was rendered.
    EXPECT_EQ (render(), own);
}

// No question stands before it there.
TEST_F (Editing, UndoBringsBackWhatIsTakenFromAnEffect)
{
    send (Event::editBatchItem);
    // The panel and its layer are looked up each time, since an undo can build them anew.
    const auto layer = [] () -> KvLayerComponent& { return *test::find<KvLayerComponent> (window()); };
    const auto look = [&] { return layer().getLayer().GetEffectAt (0)->getXmlElement (0)->toString(); };
    const auto settle = []
    {
        test::pumpPosted();
        noteSettings();
    };
    // "Undo" and then a comparison. The number of effects is asserted first because look() needs
    // one to be there. If it fails, ASSERT leaves this lambda, and the loop goes on with the next
    // case.
    const auto takeBack = [&] (const juce::String& before, const juce::String& what)
    {
        press ('z');
        ASSERT_EQ (layer().getLayer().GetNumberOfEffects(), 1) << what;
        EXPECT_EQ (look(), before) << what;
    };
    const auto offered = AddEffectMenu::create (AddEffectMenu::tile);

    // True makes the iterator enter submenus as well. Headings and separators have no ID, and some
    // IDs stand for no effect; both give null and are passed over.
    for (juce::PopupMenu::MenuItemIterator entry (offered, true); entry.next();)
    {
        const int chosen = entry.getItem().itemID;
        auto effect = chosen > 0 ? AddEffectMenu::getEffect (chosen) : nullptr;

        if (effect == nullptr)
            continue;

        const auto name = entry.getItem().text;
        layer().effects.addEffect (std::move (effect));
        layer().notifyTarget (SettingsMessage::effectAdded);
        settle();

        // Changes a parameter whatever its kind, by changing number, flag and colour together. A
        // number goes to its minimum, or up by one if it is there already or has none: with a
        // minimum of 0, 5 becomes 0 and 0 becomes 1.
        const auto change = [&] (int i)
        {
            auto& parameter = *layer().getLayer().GetEffectAt (0)->getAttributeAt (i);
            auto value = parameter.value;
            value.x = parameter.minimum && value.x != parameter.minimum->x ? parameter.minimum->x : value.x + 1;
            value.flag = ! value.flag;
            value.colour = juce::Colours::teal;
            parameter.SetValue (value);
            layer().notifyTarget (SettingsMessage::effectChanged);
            settle();
        };
        const auto first = look();
        const int number = layer().getLayer().GetEffectAt (0)->getNumberOfAttribute();

        // A change that can't be seen in the XML makes no step to take back. "Undo" would then
        // remove the effect that was just added, so it is pressed only after a difference.
        for (int i = 0; i < number; ++i)
            if (change (i); look() != first)
                takeBack (first, name + ", parameter " + juce::String (i));

        // Now all parameters are changed at once and the effect is switched off. What "Reset" or
        // "Delete" takes away is then different from the defaults in every way that can be
        // compared.
        for (int i = 0; i < number; ++i)
            change (i);

        layer().getLayer().GetEffectAt (0)->enabled = false;
        layer().notifyTarget (SettingsMessage::effectChanged);
        settle();
        const auto changed = look();

        // The number is how often the arrow is pressed before Return: twice for the reset, three
        // times for the removal. Both are followed by an "Undo", so the second one finds the
        // changed effect again.
        for (int key = 2; key <= 3; ++key)    // "Reset Effect" and "Delete Effect" stand below "Save Preset"
        {
            const ModalAnswers answers { { [key] (juce::Component& menu)
            {
                for (int i = 0; i < key; ++i)
                    menu.keyPressed (juce::KeyPress (juce::KeyPress::downKey));

                menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
            } } };
            dynamic_cast<juce::Button&> (*test::findComponent (*layer().effects.getPanels()[0], [] (auto& c)
            {
                return c.getName() == "Presets PopUpBtn";
            })).onClick();
            settle();

            // For an effect without values the reset changes nothing, and "Undo" would reach an
            // older step. So it is taken back only if the effect has gone or looks different.
            if (layer().effects.isEmpty() || look() != changed)    // some have no values
                takeBack (changed, name);
        }

        // The third way to lose an effect: it is selected in the panel and cleared. "Undo" has to
        // bring it back with its values here as well.
        layer().getLayer().GetEffectAt (0)->selected = true;
        layer().effects.handleNotification (SettingsMessage::clearEffects, {});
        EXPECT_TRUE (layer().effects.isEmpty());
        takeBack (changed, name);
        // Leaves the layer empty, so that the next effect is number 0 again.
        layer().effects.deleteAllEffects();
        settle();
    }
}

TEST_F (Editing, CountsAnItemAsItWasWhoseChangesAreTakenBack)
{
    send (Event::editBatchItem);
    enter ("Opacity", "60");
    enter ("Rotation", "12");
    // Zooming is no change of the item. If it made a step, the two keys below would not be enough
    // to take back rotation and opacity.
    player().globalMenuEvents (eZoomIn, juce::ApplicationCommandTarget::InvocationInfo (eZoomIn));
    noteSettings();
    EXPECT_TRUE (item (0).edited);
    press ('z');
    press ('z');
    EXPECT_EQ (opacity (0), 100);
    // All values are those from before "Edit", so the mark goes, and it comes back with "Redo".
    EXPECT_FALSE (item (0).edited);
    press ('y');
    EXPECT_TRUE (item (0).edited);
    press ('z');
    chooseInList (1);
    EXPECT_FALSE (item (0).edited);
    EXPECT_TRUE (getOtherChangedItems().empty()) << "Cancel would ask for it";

    // Not once the other values were saved.
    chooseInList (0);
    press ('y');
    // The present values, with an opacity of 60, now count as the kept ones. "Undo" leads to 100,
    // which is a change from here on, and "Redo" back to 60, which is none. The mark at the item
    // stays all the same, because 60 isn't what it had at first.
    goOnEditing (ItemsBefore::now());
    press ('z');
    EXPECT_TRUE (item (0).edited);
    chooseInList (1);
    EXPECT_EQ (getOtherChangedItems(), std::vector { &item (0) });
    chooseInList (0);
    press ('y');
    chooseInList (1);
    EXPECT_TRUE (item (0).edited);
    EXPECT_TRUE (getOtherChangedItems().empty());
}

// "Paste Attributes" replaces at once, and who looks what has become of his text goes back with "Cancel".
TEST_F (Editing, CancelLeavesTextsTheStepsFromBeforeEdit)
{
    const int text = addText(), kept = addText();
    const auto editorOf = [] (int index) -> CgTextEditor& { return dynamic_cast<LettrifySettings&> (settings (index)).editor; };
    const auto sizeOf = [&] (int index, int letter) { return editorOf (index).GetCgFontAt (letter).getHeight(); };
    // Only the first letter gets the size 40, so a text that was replaced as a whole can be told
    // from one that wasn't. Letters count from 1 in sizeOf, while the selection begins at 0.
    const auto makeFirstSmall = [&] (int index)
    {
        editorOf (index).setHighlightedRegion (0, 1);
        editorOf (index).SetFontSizeForSelectedText (40, 1, false, false);
        KvStateManager::getInstance()->setBatchAltered (true);    // as by the canvas
    };
    makeFirstSmall (text);
    chooseInList (kept);
    send (Event::copySettings);
    chooseInList (text);
    send (Event::pasteSettings);
    // The pasted text has the same size throughout, so the small letter has gone. To bring it back
    // is the step from before "Edit" that "Cancel" has to leave.
    ASSERT_EQ (sizeOf (text, 1), sizeOf (text, 2));

    send (Event::editBatchItem);
    chooseInList (kept);
    makeFirstSmall (kept);
    chooseInList (text);
    editorOf (text).SetEditorMode (CgTextEditor::movingBox);    // by a click beside its box
    test::pumpPosted();
    {
        // "Yes" keeps the changes of the other item, whose first letter is small by now. The text
        // on the card is the one that is cancelled.
        const ModalAnswers answers { { ModalAnswers::click ("Yes") } };
        send (Event::cancelBatchEdit);
    }

    for (const int index : { text, kept })
    {
        // One step back for each. For the first text that is the paste, so its small letter
        // returns. For the kept one it is the small letter itself, which goes. Only the first
        // therefore has 40 afterwards.
        ASSERT_TRUE (editorOf (index).doUndoRedo (false));
        EXPECT_EQ (sizeOf (index, 1) == 40, index == text);
    }
}

TEST_F (Editing, UndoLeavesADragAndWhatLiesBehindThePicture)
{
    send (Event::editBatchItem);
    const auto background = settings (0).canvasBackground;
    enter ("Opacity", "60");
    // The key changes what lies behind the picture. That makes no step: the next "Undo" has to
    // take back the opacity and leave the background.
    press ('/');
    const auto chosen = settings (0).canvasBackground;
    EXPECT_NE (chosen, background);
    {
        // The mouse button counts as held within this block. "Undo" then does nothing, and it
        // works again as soon as the old modifiers are back.
        const juce::ScopedValueSetter held (juce::ModifierKeys::currentModifiers, juce::ModifierKeys (juce::ModifierKeys::leftButtonModifier));
        undoSettings (false);
        EXPECT_EQ (opacity (0), 60) << "the drag would go on with other layers";
    }
    press ('z');
    EXPECT_EQ (opacity (0), 100);
    EXPECT_EQ (settings (0).canvasBackground, chosen);
    press ('z');
    EXPECT_EQ (settings (0).canvasBackground, chosen);

    // The mark is cleared first, so that it can come only from the background. White goes into the
    // composition itself, hence it is something to save.
    KvStateManager::getInstance()->setBatchAltered (false);
    test::find<KvRemixerBottomToolBar> (window())->setCanvasBGStatus (kCanvasBgWhite, false);
    EXPECT_EQ (settings (0).composition->bgColor, juce::Colours::white);
    EXPECT_TRUE (KvStateManager::getInstance()->isBatchAltered()) << "a film without transparency has it";
}

// "Undo" waits for the end of mask mode, and then takes back one edit after the other. What lies behind the picture is none.
TEST_F (Editing, UndoTakesBackTheLastEditOfMasks)
{
    send (Event::editBatchItem);
    auto& masks = test::find<KvLayerComponent> (window())->masks;
    const auto* undo = test::findComponent (player(), [] (auto& c) { return c.getName() == "Undo"; });
    ASSERT_FALSE (undo->isEnabled());
    // The wait lets the first mask become a step of its own before the second one is added. The
    // key between them changes the background and must not be counted.
    masks.addMask();
    EXPECT_TRUE (test::pumpUntil ([&] { return undo->isEnabled(); }));
    press ('/');
    masks.addMask();
    {
        const ModalAnswers answers { { ModalAnswers::click ("OK") } };
        toggleMaskMode();
    }
    const auto getNumMasks = [] { return settings (0).composition->GetLayerAt (0)->GetAllMasks().size(); };

    // Two masks, then one, then none: each "Undo" takes back one edit, though both were made in
    // the same stay in mask mode.
    for (int number = 2; number >= 0; --number)
    {
        EXPECT_EQ (getNumMasks(), number);
        press ('z');
    }
}

// An install can end meanwhile, and shows the item anew.
TEST_F (Editing, UndoAndRedoLeaveTheLayersAsTheyAreWhileNothingPlays)
{
    // While a work area with looped layers plays, the layer begins at frame 30 and not at 0. Steps
    // must not be made of that passing state, or an undo would leave the layer shifted.
    settings (0).loopLayers = true;
    settings (0).inPoint = 30;
    settings (0).outPoint = 40;
    send (Event::editBatchItem);
    const auto start = [] { return settings (0).composition->GetLayerAt (0)->inPoint; };
    ASSERT_EQ (start(), 0);
    enter ("Opacity", "60");
    player().Play();
    ASSERT_EQ (start(), 30);
    // Shows the item anew while it plays, when the shifted layer could be taken for what the user
    // has set.
    send (Event::editDefaultSettings);
    press ('z');
    EXPECT_EQ (opacity (0), 100);
    press ('y');
    EXPECT_EQ (opacity (0), 60);
    EXPECT_EQ (start(), 0);

    // Nor do they come from what a key takes away.
    auto& layer = *test::find<KvLayerComponent> (window());
    layer.effects.addEffect (AddEffectMenu::getEffect (1));
    layer.notifyTarget (SettingsMessage::effectAdded);
    layer.getLayer().GetEffectAt (0)->selected = true;
    // The effect is removed while the item plays. The step has to have the effect but the start
    // from before: one "Undo" brings back the effect, and the layer begins at 0.
    player().Play();
    layer.effects.handleNotification (SettingsMessage::clearEffects, {});
    press ('z');
    EXPECT_EQ (settings (0).composition->GetLayerAt (0)->GetNumberOfEffects(), 1);
    EXPECT_EQ (start(), 0);
}

TEST_F (Editing, TheOnlyItemThatIsMarkedIsTheOneOnTheCard)
{
    const int last = addText();
    auto& list = *test::find<BatchItemGrid> (panel());
    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    // Adds the cell to the selection. With two selected the card stays at item 0. When that one is
    // deselected, item 1 is the only one left and comes onto the card.
    list.selectCell (list.getCell (1));
    EXPECT_EQ (panel().editedItem, &item (0)) << "while others are chosen as well";
    list.deselectCell (list.getCell (0));
    EXPECT_EQ (panel().editedItem, &item (1));

    // Removing others leaves it there.
    chooseInList (last);
    // The pointer is taken while the index is right. The two removed items lie before the text, so
    // its place changes: with last = 3 there are four items, and two are left. The text has to be
    // on the card still.
    const auto* text = &item (last);
    list.selectCellsWithIndices ({ 0, 1 });
    list.deselectCell (list.getCell (last));
    send (Event::deleteBatchItems);
    EXPECT_EQ (panel().getBatchListCount(), last - 1);
    EXPECT_EQ (panel().editedItem, text);
}

TEST_F (Editing, FoldersOfOtherItemsAreReplacedOnlyIfTheUserWantsIt)
{
    send (Event::editBatchItem);
    const auto usual = item (0).outputSettings->saveLocation;
    item (0).outputSettings->saveLocation = "/Films";
    send (Event::applyOutputLocationToAll);    // unasked: the others have the usual one
    EXPECT_EQ (item (1).outputSettings->saveLocation, "/Films");

    item (0).outputSettings->saveLocation = "/Clips";
    send (Event::applyOutputLocationToAll);    // unasked: he gave them that one in the same way
    EXPECT_EQ (item (1).outputSettings->saveLocation, "/Clips");

    item (0).outputSettings->saveLocation = usual;
    // Written straight into the item, so it counts as the user's own folder and not as one that
    // came from "apply to all". Now the question has to appear.
    item (1).outputSettings->saveLocation = "/Films";
    const auto answer = [] (const char* button)
    {
        return [=] (juce::Component& dialog)
        {
            EXPECT_EQ (test::find<juce::ToggleButton> (dialog), nullptr) << "it would switch off the question about all settings, too";
            ModalAnswers::click (button) (dialog);
        };
    };
    const ModalAnswers answers { { answer ("Cancel"), answer ("OK") } };

    // The first round answers "Cancel", and the item keeps its folder. The second one answers
    // "OK", and it gets the usual one from item 0.
    for (const auto& wanted : { juce::String ("/Films"), usual })
    {
        send (Event::applyOutputLocationToAll);
        EXPECT_EQ (item (1).outputSettings->saveLocation, wanted);
    }
}

// They come together when the machine is busy.
TEST_F (Editing, CountsKeysJustBeforeAClickOnTheNextItem)
{
    const int text = addText();
    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    // No messages are handled between the key and the click, so they come together. The arrow has
    // to move the layer of the first clip and not be lost or go to the text.
    window().getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::leftKey));
    chooseInList (text);
    test::pumpPosted();
    window().getPeer()->handleKeyPress (juce::KeyPress ('q', juce::ModifierKeys::noModifiers, 'q'));
    chooseInList (1);
    // The name follows the words of the text. It has the "q" at once, although the editor had no
    // time to tell of it before the next item was chosen.
    EXPECT_TRUE (item (text).outputSettings->saveName.endsWith ("q")) << item (text).outputSettings->saveName;

    const ModalAnswers answers { { test::saying ("other items", "Yes") } };
    send (Event::cancelBatchEdit);
    // "Yes" keeps the other items, so the arrow's move to the left and the typed letter are both
    // still there after the card was left.
    EXPECT_LT (settings (0).composition->GetLayerAt (0)->transformation.position.value.x, 0);
    EXPECT_TRUE (dynamic_cast<LettrifySettings&> (*item (text).itemSettings).editor.getText().endsWith ("q"));
}

// The layer panel shows the first part for all of them.
TEST_F (Editing, ReachesAllPartsOfAnElementWhoseEntryIsOff)
{
    editElement();

    const auto& layers = settings (1).composition->GetAllLayers();
    ASSERT_EQ (layers.size(), 3);
    auto* entry = dynamic_cast<juce::Button*> (test::findComponent (window(),
                                                                    [] (auto& c) { return c.getTitle() == "Entry" && c.isShowing()
                                                                                    && dynamic_cast<juce::Button*> (&c) != nullptr; }));
    ASSERT_NE (entry, nullptr);
    entry->triggerClick();
    // The first of the three layers has to be out of sight before the effect is pasted. Otherwise
    // this would not try the case in which the panel's layer is switched off.
    ASSERT_TRUE (test::pumpUntil ([&] { return ! layers[0]->visible; }));

    const auto invert = Effect::getEffectByName ("ADBE Invert");
    LYClipBoard::getInstance()->CopyEffects ({ invert.get() });
    auto& layerPanel = *test::find<KvLayerComponent> (window());
    layerPanel.effects.handleNotification (SettingsMessage::pasteEffects, {});
    layerPanel.masks.addMask();

    {
        ModalAnswers answers { { ModalAnswers::click ("OK") } };
        toggleMaskMode();
    }

    // The panel shows one layer, yet effect and mask have to arrive in each of the three, also in
    // the hidden one.
    for (auto* layer : layers)
    {
        EXPECT_EQ (layer->GetNumberOfEffects(), 1) << layer->index;
        EXPECT_EQ (layer->GetAllMasks().size(), 1) << layer->index;
    }
}

TEST_F (Editing, ShowsEachPartOfAnElementWhileItsMasksAreDrawn)
{
    // The player normally shows what it has after a while. With sixty times the patience it waits
    // for the complete picture, so that two pictures can be compared.
    const juce::ScopedValueSetter<int> complete { media::Patience::timesLonger, 60 };    // on a busy machine, too
    editElement();

    auto& canvas = *test::find<TransformationCanvas> (player());

    for (const auto* part : settings (1).composition->GetAllLayers())
    {
        // The frame in the middle of a part, where this part is the one that is seen. From 0 to 59
        // that is frame 29, since the division leaves out the half.
        canvas.UpdateTransformationCanvas ((part->inPoint + part->outPoint) / 2);
        const auto seen = centreOfPreview();
        toggleMaskMode();
        // Mask mode has to show the same part. If it showed the first one for all, the green in
        // the middle would differ by more than the tolerance.
        EXPECT_NEAR (centreOfPreview().getGreen(), seen.getGreen(), 2) << part->index;
        toggleMaskMode();
    }
}

TEST_F (Editing, MasksThatWereSavedStayWhenLaterOnesAreGivenUp)
{
    send (Event::editBatchItem);
    auto& masks = test::find<KvLayerComponent> (window())->masks;
    masks.addMask();
    KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("Masks.k3b").getFullPathName());
    // Saving happens in mask mode and makes the first mask the state to which "Cancel" leads back.
    // So only the second one is given up.
    send (Event::saveBatchList);
    masks.addMask();

    ModalAnswers answers { { ModalAnswers::click ("Cancel") } };
    player().globalMenuEvents (eToggleMaskMode, juce::ApplicationCommandTarget::InvocationInfo (eToggleMaskMode));
    EXPECT_EQ (settings (0).composition->GetLayerAt (0)->GetAllMasks().size(), 1);
}

// Sliders and colours change their item first, and the list hears of it with one of the next messages.
TEST_F (Editing, UndoKnowsWhatTheListHearsOfLater)
{
    constexpr int someLooksMs = 200;
    send (Event::editBatchItem);
    enter ("Opacity", "60");
    press ('z');
    // The value changes without a message, as with a slider. The time in between gives the program
    // the chance to look at the item before it is told. Afterwards the step must still lead from
    // 100 to 40: "Redo" gives 40 and no longer the 60 that was taken back before.
    settings (0).composition->GetLayerAt (0)->transformation.opacity.value = 40;
    test::pumpUntil ([] { return false; }, someLooksMs);
    KvStateManager::getInstance()->setBatchAltered (true);
    press ('z');
    EXPECT_EQ (opacity (0), 100);
    press ('y');
    EXPECT_EQ (opacity (0), 40);
}

TEST_F (Editing, UndoBringsBackMasksThatWereGivenUp)
{
    send (Event::editBatchItem);
    enter ("Opacity", "60");
    // Ends the step of the opacity before the mask is added, so that the two can be taken back one
    // by one.
    noteSettings();
    test::find<KvLayerComponent> (window())->masks.addMask();

    ModalAnswers answers { { ModalAnswers::click ("Cancel") } };
    toggleMaskMode();
    const auto getNumMasks = [] { return settings (0).composition->GetLayerAt (0)->GetAllMasks().size(); };
    // "Cancel" has removed the mask, and that is a step as well. The first "Undo" brings the mask
    // back and the second one takes away its addition, while the opacity stays.
    EXPECT_EQ (getNumMasks(), 0);
    press ('z');
    EXPECT_EQ (getNumMasks(), 1);
    press ('z');
    EXPECT_EQ (getNumMasks(), 0);
    EXPECT_EQ (opacity (0), 60);
}

// Who holds the keys for too long and goes on then would lose what he had kept long before.
TEST_F (Editing, UndoBringsBackWhatWasKeptAlsoWhenTooMuchWasTakenBack)
{
    send (Event::editBatchItem);

    for (const auto* percent : { "60", "40" })
    {
        enter ("Opacity", percent);
        noteSettings();
    }

    send (Event::cancelBatchEdit);    // by a slip
    send (Event::editBatchItem);
    // The cancelled 40 comes back with one step, and "OK" keeps it this time. That makes it the
    // state which must not be lost below.
    press ('z');
    EXPECT_EQ (opacity (0), 40);
    send (Event::confirmBatchEdit);
    send (Event::editBatchItem);

    // More presses than there are steps. They end at 100, and those without a step do nothing.
    for (int i = 0; i < 5; ++i)
        press ('z');

    EXPECT_EQ (opacity (0), 100);
    // A new value would normally drop all that could be redone, and with it the kept 40. Instead
    // the 40 becomes an earlier step: from 90 "Undo" leads to 100, where the user had gone on, and
    // then to 40.
    enter ("Opacity", "90");

    press ('z');
    EXPECT_EQ (opacity (0), 100);
    press ('z');
    EXPECT_EQ (opacity (0), 40);
}

// Who looks for it holds the keys for too long, and goes on then.
TEST_F (Editing, UndoBringsBackWhatWasCancelledOrLeftAlsoWhenTooMuchWasTakenBack)
{
    const auto cancelBySlip = []
    {
        send (Event::cancelBatchEdit);
        send (Event::editBatchItem);
    };
    const auto lookAtAnother = []
    {
        chooseInList (0);
        chooseInList (1);
    };

    // Two ways to leave an item: item 0 is cancelled by mistake and opened again, item 1 is left
    // for another one and chosen again. In both cases the 40 has to be found after too many steps
    // back.
    for (const auto& [item, leave] : std::initializer_list<std::pair<int, std::function<void()>>> { { 0, cancelBySlip },
                                                                                                    { 1, lookAtAnother } })
    {
        SCOPED_TRACE (item);
        chooseInList (item);
        send (Event::editBatchItem);

        for (const auto* percent : { "60", "40" })
        {
            enter ("Opacity", percent);
            noteSettings();
        }

        leave();

        for (int i = 0; i < 5; ++i)
            press ('z');

        EXPECT_EQ (opacity (item), 100);
        enter ("Opacity", "90");

        // First the 100 at which the new value was typed, then the 40 that was there before the
        // keys were held.
        for (const int value : { 100, 40 })
        {
            press ('z');
            EXPECT_EQ (opacity (item), value);
        }

        send (Event::confirmBatchEdit);
    }
}

TEST_F (Editing, UndoBringsBackAMaskThatWasRemovedInMaskMode)
{
    send (Event::editBatchItem);
    auto& masks = test::find<KvLayerComponent> (window())->masks;
    masks.addMask();
    masks.addMask();
    auto& canvas = *test::find<TransformationCanvas> (window());
    canvas.grabKeyboardFocus();
    // The delete key goes to whatever has the keyboard, so the canvas must have it before the key
    // is pressed.
    ASSERT_TRUE (test::pumpUntil ([&] { return canvas.hasKeyboardFocus (false); }));
    press (juce::KeyPress::deleteKey, 0);
    const auto getNumMasks = [] { return settings (0).composition->GetLayerAt (0)->GetAllMasks().size(); };
    EXPECT_EQ (getNumMasks(), 1);

    ModalAnswers answers { { ModalAnswers::click ("OK") } };
    toggleMaskMode();
    press ('z');
    // The removal is one step. The two masks were added without any pause between them and count
    // as one step together, so the next "Undo" leads from 2 to 0.
    EXPECT_EQ (getNumMasks(), 2);
    press ('z');
    EXPECT_EQ (getNumMasks(), 0);
}

TEST_F (Editing, MasksStayWhenTheSessionEndsBeforeTheUserSaysWhetherToKeepThem)
{
    // In this style the child process starts the test program anew and runs this test from its
    // beginning, and isn't a mere copy of a process with several threads.
    GTEST_FLAG_SET (death_test_style, "threadsafe");
    send (Event::editBatchItem);
    test::find<KvLayerComponent> (window())->masks.addMask();
    desktop::SingleInstance::release();    // the process that ends starts the program once more
    // The block runs in the child alone. Its answer to the question is to stop the message loop,
    // as at the end of a session. The number of masks becomes the exit code, so 1 means that the
    // mask has stayed. _Exit ends the child at once, without any clean-up that could change the
    // result.
    EXPECT_EXIT (
    {
        ModalAnswers answers ({ [] (juce::Component&) { juce::MessageManager::getInstance()->stopDispatchLoop(); } });
        toggleMaskMode();
        std::_Exit (settings (0).composition->GetLayerAt (0)->GetAllMasks().size());
    }, testing::ExitedWithCode (1), "");
}

TEST_F (Editing, ShowsTheChosenLayerInPanelsBesideTheCanvas)
{
    // Tells which layer a panel was made for. It holds a reference to the pointer in the test, so
    // the model is taken away again at the end, while that pointer still exists.
    struct Options : LayerOptions
    {
        explicit Options (Layer*& l) : layer (l) {}
        void CreateUI (Layer& chosen) override    { layer = &chosen; }
        Layer*& layer;
    };

    send (Event::editBatchItem);
    auto& composition = *settings (0).composition;
    auto& layer = *composition.GetLayerAt (0);
    Layer* chosen = nullptr;
    player().SetModel ([&] { return std::make_unique<Options> (chosen); });
    EXPECT_EQ (chosen, nullptr);
    // Nothing was chosen as long as the panel was hidden. When it is shown, it is made for the
    // layer in work.
    player().ShowTransformationPanel (true);
    EXPECT_EQ (chosen, &layer);

    TransformationPanel panel;
    panel.SetData (&layer, &composition);
    // The player keeps a pointer to a panel that lives in this test. It has to be detached before
    // the panel goes, which happens below.
    player().attachTransformationPanel (&panel);
    const auto& position = layer.transformation.position.value;
    // Collects the texts of all labels. The search is used as a walk: the condition returns false
    // each time, so it goes through every component and finds none.
    const auto values = [&]
    {
        juce::String all;
        test::findComponent (panel, [&] (auto& c)
        {
            if (auto* label = dynamic_cast<juce::Label*> (&c))
                all << label->getText() << " ";

            return false;
        });
        return all;
    };
    const auto before = values();
    auto& canvas = *test::find<TransformationCanvas> (player());
    const auto middle = canvas.getLocalBounds().getCentre();
    test::dragTo (canvas, middle, middle.translated (40, 20));
    EXPECT_NE (position.x, 0);
    EXPECT_NE (values(), before);

    // The drag has set the mark. It is cleared by hand, so that only the reset can set it again.
    item (0).edited = false;
    dynamic_cast<juce::Button*> (test::findComponent (panel, [] (auto& c) { return c.getName() == "ResetPosition"; }))->onClick();
    EXPECT_EQ (position.x, 0);
    EXPECT_TRUE (item (0).edited);
    player().attachTransformationPanel (nullptr);
    player().SetModel (nullptr);
}

TEST_F (Editing, CanBeCancelled)
{
    send (Event::editBatchItem);
    enter ("Opacity", "30");
    send (Event::cancelBatchEdit);
    EXPECT_EQ (opacity (0), 100);
    EXPECT_EQ (KvStateManager::getInstance()->getActiveWindowState(), kBrowserCard);
}

// The button lies beside "OK".
TEST_F (Editing, UndoBringsBackWhatCancelTookWhenTheItemIsEditedAgain)
{
    send (Event::editBatchItem);
    enter ("Rotation", "12");
    const auto angle = [] { return settings (0).composition->GetLayerAt (0)->transformation.rotationZ.value; };
    const auto turned = angle();
    // The first item keeps its angle, and the second one is changed in three steps: opacity 60, a
    // mask, opacity 40. noteSettings() separates them.
    chooseInList (1);
    enter ("Opacity", "60");
    noteSettings();
    test::find<KvLayerComponent> (window())->masks.addMask();
    noteSettings();
    enter ("Opacity", "40");
    {
        const ModalAnswers keepsTheOther { { ModalAnswers::click ("Yes") } };
        send (Event::cancelBatchEdit);
    }

    send (Event::editBatchItem);
    EXPECT_EQ (opacity (1), 100);

    struct Step { int key, value, numMasks; };

    // The cancel is the last step of the row. Going back gives 40 with the mask, 60 with it, 60
    // without it, and 100. Going forward passes the same states and ends with the cancel again, at
    // 100 without a mask.
    for (const auto& [key, value, numMasks] : std::initializer_list<Step>
         { { 'z', 40, 1 }, { 'z', 60, 1 }, { 'z', 60, 0 }, { 'z', 100, 0 }, { 'y', 60, 0 }, { 'y', 60, 1 }, { 'y', 40, 1 }, { 'y', 100, 0 } })
    {
        press (key);
        EXPECT_EQ (opacity (1), value);
        EXPECT_EQ (settings (1).composition->GetLayerAt (0)->GetAllMasks().size(), numMasks);
    }

    chooseInList (0);
    EXPECT_EQ (angle(), turned) << "it was kept";
    // The item that was kept has its own steps, and they go back to the angle from before "Edit".
    press ('z');
    EXPECT_EQ (angle(), 0);
}

// Who hits "Load Settings..." instead of "Save Settings..." may not notice before the next "Edit".
TEST_F (Editing, UndoAndRedoOutlastOk)
{
    send (Event::editBatchItem);
    enter ("Opacity", "60");
    noteSettings();
    enter ("Opacity", "40");
    noteSettings();
    // One step is taken back before "OK", so the item is kept at 60 with 40 still to be redone.
    // Both directions have to survive.
    press ('z');
    send (Event::confirmBatchEdit);
    EXPECT_EQ (opacity (0), 60);

    send (Event::editBatchItem);
    // Nothing was changed since "Edit", so this cancel must neither add a step nor drop the
    // "Redo".
    send (Event::cancelBatchEdit);    // only looked at
    send (Event::editBatchItem);

    for (const auto& [key, value] : { std::pair ('y', 40), { 'z', 60 }, { 'z', 100 } })
    {
        press (key);
        EXPECT_EQ (opacity (0), value);
    }
}

// Keys that are meant for something else move the layer once more.
TEST_F (Editing, UndoBringsBackWhereArrowKeysHadLeftALayer)
{
    const auto place = [] { return settings (0).composition->GetLayerAt (0)->transformation.position.value; };
    // The canvas needs the keyboard for the arrow to move the layer. Several arrows in a row are
    // joined into one step, which is what matters below.
    const auto pressArrow = []
    {
        test::find<TransformationCanvas> (player())->grabKeyboardFocus();
        press (juce::KeyPress::leftKey, 0);
        noteSettings();
    };
    const auto editAgain = []
    {
        send (Event::confirmBatchEdit);
        send (Event::editBatchItem);
    };
    const auto save = []
    {
        KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("List.k3b").getFullPathName());
        send (Event::saveBatchList);
    };
    send (Event::editBatchItem);

    // "OK" with a new "Edit" and saving each end the row of arrows. The third arrow is then a step
    // of its own, and "Undo" leads back to the kept place and not to where the row began.
    for (const auto& keep : std::initializer_list<std::function<void()>> { editAgain, save })
    {
        pressArrow();
        pressArrow();
        const auto kept = place();
        keep();
        pressArrow();
        EXPECT_NE (place(), kept);
        press ('z');
        EXPECT_EQ (place(), kept);
    }
}

// A list can come from yesterday, with all that was set then.
TEST_F (Editing, UndoBringsBackWhatWasPastedOverBeforeEdit)
{
    // Set straight into the item, as if it had come with the list. There is no step for it, so the
    // paste itself has to remember the 60 it replaces.
    settings (1).composition->GetLayerAt (0)->transformation.opacity.value = 60;
    // The first item is still selected, and its opacity of 100 is what is copied.
    send (Event::copySettings);
    chooseInList (1);
    send (Event::pasteSettings);
    EXPECT_EQ (opacity (1), 100);
    send (Event::editBatchItem);
    press ('z');
    EXPECT_EQ (opacity (1), 60);
}

// Its layers have their steps from the first time on that it is opened.
TEST_F (Editing, UndoBringsBackEffectsOfATextThatWerePastedOverBeforeItWasEverOpened)
{
    const int text = addText(), other = addText();
    auto& layer = *dynamic_cast<LettrifySettings&> (*item (text).itemSettings).composition->GetLayerAt (0);
    // The effect is added without any step and the text has never been on the card. Pasting the
    // effects of the other text then removes it, and that removal must be there to take back when
    // the text is first opened.
    layer.AddEffect (Effect::getEffectByName ("ADBE Invert"));
    const int number = layer.GetNumberOfEffects();
    chooseInList (other);
    send (Event::copySettings);
    chooseInList (text);

    // Only the part for effects is pasted, so words and layout can't be the cause of what "Undo"
    // finds.
    for (auto& part : KvCopyPasteAttributes::getParts())
        if (juce::String (part.caption) == "Effects")
            KvCopyPasteAttributes::getInstance().pasteParts ({ part });

    EXPECT_LT (layer.GetNumberOfEffects(), number);
    send (Event::editBatchItem);
    press ('z');
    EXPECT_EQ (layer.GetNumberOfEffects(), number);
}

TEST_F (Editing, UndoBringsBackWhatWasPastedOverAlsoWhenTooMuchWasTakenBack)
{
    settings (0).composition->GetLayerAt (0)->transformation.opacity.value = 80;
    send (Event::copySettings);
    chooseInList (1);
    send (Event::editBatchItem);
    enter ("Opacity", "60");
    send (Event::confirmBatchEdit);
    // Pasted while the item isn't on the card, after it was kept at 60. The row is now 100, 60,
    // 80.
    send (Event::pasteSettings);
    EXPECT_EQ (opacity (1), 80);

    send (Event::editBatchItem);
    press ('z');
    press ('z');
    EXPECT_EQ (opacity (1), 100);
    enter ("Opacity", "90");

    // Two steps back led from 80 over 60 to 100, where 90 was typed. The way back is remembered as
    // well: from 90 "Undo" goes to 100, then through 60 to 80, so neither the kept nor the pasted
    // value is lost.
    for (const int value : { 100, 60, 80 })
    {
        press ('z');
        EXPECT_EQ (opacity (1), value);
    }
}

// Whatever was edited and cancelled in between.
TEST_F (Editing, UndoBringsBackWhatWasPastedOverWhenOthersWereCancelledSince)
{
    settings (1).composition->GetLayerAt (0)->transformation.opacity.value = 60;
    send (Event::copySettings);
    chooseInList (1);
    send (Event::pasteSettings);
    chooseInList (0);
    // Another item is edited and cancelled in between. The step of the paste belongs to item 1 and
    // must not be touched by it.
    send (Event::editBatchItem);
    send (Event::cancelBatchEdit);
    chooseInList (1);
    send (Event::editBatchItem);

    for (const auto& [key, value] : { std::pair ('z', 60), { 'y', 100 } })
    {
        press (key);
        EXPECT_EQ (opacity (1), value);
    }
}

TEST_F (Editing, UndoBringsBackATextThatWasCancelled)
{
    const int text = addText(), other = addText();
    const auto editorOf = [] (int index) -> CgTextEditor& { return dynamic_cast<LettrifySettings&> (settings (index)).editor; };
    const auto words = [&] { return editorOf (text).getText(); };
    const auto sizeOfFirst = [&] { return editorOf (text).GetCgFontAt (1).getHeight(); };
    const auto before = words();
    const auto usualSize = sizeOfFirst();
    // A change made before "Edit" as a step of the text. The end of the test looks for it again,
    // after the text was cancelled twice.
    dynamic_cast<LettrifySettings&> (settings (text)).changeUndoably ([&]
    {
        editorOf (text).setHighlightedRegion (0, 1);
        editorOf (text).SetFontSizeForSelectedText (40, 1, false, false);
    });

    for (const int index : { text, other })    // one after the other: the first one isn't forgotten
    {
        chooseInList (index);
        send (Event::editBatchItem);
        editorOf (index).setHighlightedRegion (0, editorOf (index).getTotalNumChars());
        editorOf (index).insertTextAtCursor ("Sale");
        editorOf (index).newTransaction();
        // "Sale" has four letters, so this selects the whole text and "x" replaces it. The new
        // transaction before it keeps the two changes apart.
        editorOf (index).setHighlightedRegion (0, 4);
        editorOf (index).insertTextAtCursor ("x");    // not on purpose
        send (Event::cancelBatchEdit);
        // Both rounds look at the first text. In the second round it is the other one that is
        // cancelled, and the first has to stay as it was.
        EXPECT_EQ (words(), before);
    }

    chooseInList (text);
    send (Event::editBatchItem);
    EXPECT_EQ (words(), before);
    // The cancel itself is a step: the first "Undo" brings back the "x", the second one "Sale",
    // and two "Redo" lead to the words from before again.
    press ('z');
    EXPECT_EQ (words(), "x");
    press ('z');
    EXPECT_EQ (words(), "Sale");
    press ('y');
    press ('y');
    EXPECT_EQ (words(), before);

    // Whoever cancels once more hasn't asked for it.
    send (Event::cancelBatchEdit);
    EXPECT_EQ (words(), before);

    // Nor has he given up what was done before "Edit".
    send (Event::editBatchItem);

    // At most five presses, and it ends as soon as the usual size is back. How many steps lie
    // between isn't laid down, only that the one from before "Edit" can be reached.
    for (int steps = 5; --steps >= 0 && sizeOfFirst() != usualSize;)
        press ('z');

    EXPECT_EQ (sizeOfFirst(), usualSize);
}

// As when it gets other attributes while another item is edited.
TEST_F (Editing, UndoBringsBackATextThatWasCancelledAndThenOnceMoreWithoutBeingOpened)
{
    const int text = addText(), other = addText();
    // Changes the text by its index, whether it is on the card or not. The list is told by hand
    // that something was changed.
    const auto type = [&] (const char* words)
    {
        typeInto (text, words);
        KvStateManager::getInstance()->setBatchAltered (true);
    };
    chooseInList (text);
    send (Event::editBatchItem);
    type ("Sale");
    send (Event::cancelBatchEdit);
    chooseInList (other);
    send (Event::editBatchItem);
    // Goes into the first text while the other one is on the card. "No" then gives up the changes
    // of all other items, so the text loses its words a second time without having been opened.
    type ("Now");
    const ModalAnswers answers { { test::saying ("other items", "No") } };
    send (Event::cancelBatchEdit);

    chooseInList (text);
    send (Event::editBatchItem);
    juce::StringArray seen;

    // What was read after each step is collected, since neither the number of steps nor their
    // order matters. Both lost texts have to turn up among the four.
    for (int i = 0; i < 4; ++i)
    {
        press ('z');
        seen.add (lettersOf (text).getText());
    }

    for (const auto* words : { "Now", "Sale" })
        EXPECT_TRUE (seen.joinIntoString (", ").contains (words)) << seen.joinIntoString (", ");
}

TEST_F (Editing, UndoBringsBackATextThatWasKeptAlsoWhenTooMuchWasTakenBack)
{
    int text = 0;
    // Text and layer are looked up by the index on each call. The variable gets another value in
    // each round, and all the lambdas here refer to it.
    const auto editor = [&]() -> CgTextEditor& { return dynamic_cast<LettrifySettings&> (*item (text).itemSettings).editor; };
    const auto type = [&] (const char* words)
    {
        juce::Thread::sleep (5);    // steps have times
        editor().newTransaction();
        editor().insertTextAtCursor (words);
        test::pumpPosted();
        juce::Thread::sleep (5);
    };
    const auto editAgain = []
    {
        send (Event::confirmBatchEdit);
        send (Event::editBatchItem);
    };
    // Tries the font and applies the trial, which changes the item in another way than typing
    // does. It tries the item's own font, so none has to be looked for.
    const auto takeAnotherFont = [&]
    {
        auto& model = LYLayerHolderModel::get();
        ASSERT_TRUE (model.tryFont (dynamic_cast<LettrifyProductData&> (*item (text).productData), applyBoth));
        model.applyTrial();
    };

    const auto layer = [&]() -> Layer& { return *dynamic_cast<LettrifySettings&> (*item (text).itemSettings).composition->GetLayerAt (0); };
    const auto typeLetter = [&] { type ("x"); };

    const auto lookAtAnother = [&]
    {
        chooseInList (text - 1);
        chooseInList (text);
    };

    // Saving goes on in the background. The wait makes sure that the list no longer counts as
    // being saved when the steps are taken back.
    const auto save = []
    {
        KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("List.k3b").getFullPathName());
        send (Event::saveBatchList);
        EXPECT_TRUE (test::pumpUntil ([] { return ! panel().isSavedWhileEditing; }));
    };

    // How the text is left, what is done before the steps back, and how the user goes on after
    // them. An empty function means that nothing is done there.
    struct Way { std::function<void()> leave, beforeUndo, goOn; };

    for (int number = 0; const auto& [leave, beforeUndo, goOn] : std::initializer_list<Way>
         { { editAgain, {}, {} }, { editAgain, {}, typeLetter }, { lookAtAnother, {}, typeLetter }, { save, {}, typeLetter },
           { editAgain, {}, [&] { editAgain(); typeLetter(); } }, { editAgain, {}, takeAnotherFont },
           { editAgain, takeAnotherFont, typeLetter } })
    {
        SCOPED_TRACE (number++);
        // Each round has a text of its own, so no steps of the round before can help it.
        text = addText();
        chooseInList (text);

        if (KvStateManager::getInstance()->getActiveWindowState() != kSettingsCard)    // on a quick machine the last click makes it a double one
            send (Event::editBatchItem);

        // The name of the layer is changed as the first step, before any words. So it is seen
        // whether layers and words are brought back together.
        MvcCommonFunctions::ChangeLayer (dynamic_cast<LettrifySettings&> (*item (text).itemSettings).GetMvcModel(), layer(),
                                         [&] { layer().name = "Mine"; });
        type ("Sale");
        type (" today");
        leave();
        const auto kept = editor().getText();
        juce::NullCheckedInvocation::invoke (beforeUndo);

        // Enough to take back both words and the layer's name, which the two checks below confirm.
        for (int i = 0; i < 4; ++i)
            press ('z');

        EXPECT_FALSE (editor().getText().contains ("Sale"));
        EXPECT_NE (layer().name, "Mine");
        juce::NullCheckedInvocation::invoke (goOn);

        const auto isBack = [&] { return editor().getText() == kept && layer().name == "Mine"; };

        // If the user did nothing after the steps back, "Redo" has to lead to the kept text. If he
        // went on, "Redo" is gone and further "Undo" has to find it. The loop ends as soon as
        // words and layer are both back.
        for (int i = 0; i < 4 && ! isBack(); ++i)
            press (goOn != nullptr ? 'z' : 'y');

        EXPECT_TRUE (isBack()) << editor().getText() << ", " << layer().name;
        send (Event::confirmBatchEdit);
    }
}

// He has thought better of the last words, and kept the text without them.
TEST_F (Editing, UndoBringsBackATextThatWasKeptAfterSomeOfItWasTakenBack)
{
    const int text = addText();
    const auto editor = [&]() -> CgTextEditor& { return lettersOf (text); };
    const auto type = [&] (const char* words) { typeInto (text, words); };
    chooseInList (text);
    send (Event::editBatchItem);

    for (const auto* words : { "Sale", " today", " only" })
        type (words);

    // All three words are kept first and " only" is taken back. The second round keeps "Sale
    // today" and takes back the other two. So the text that has to be found was once the result of
    // an "Undo".
    for (const int steps : { 1, 2 })
    {
        send (Event::confirmBatchEdit);
        send (Event::editBatchItem);

        for (int i = 0; i < steps; ++i)
            press ('z');
    }

    EXPECT_FALSE (editor().getText().contains ("Sale"));
    type ("x");
    juce::StringArray seen;

    for (int i = 0; i < 6; ++i)
    {
        press ('z');
        // Only what begins with "Sale" is compared, since other words may stand before it.
        // contains() looks for a whole entry, so "Sale today only" would not do.
        seen.add (editor().getText().fromFirstOccurrenceOf ("Sale", true, false));
    }

    EXPECT_TRUE (seen.contains ("Sale today")) << seen.joinIntoString (", ");
}

// What he did after he had taken another font went with the steps from before, and no "Redo" had it any more.
TEST_F (Editing, UndoBringsBackATextInAnotherFontThatWasCancelledOrKeptWhenTooMuchWasTakenBack)
{
    // The same work is once cancelled and once kept with "OK", each time with a new text.
    for (const bool cancels : { true, false })
    {
        SCOPED_TRACE (cancels);
        const int text = addText();
        const auto editor = [&]() -> CgTextEditor& { return lettersOf (text); };
        const auto type = [&] (const char* words) { typeInto (text, words); };

        chooseInList (text);

        if (KvStateManager::getInstance()->getActiveWindowState() != kSettingsCard)    // on a quick machine the last click makes it a double one
            send (Event::editBatchItem);

        type ("Sale");
        const auto kept = editor().getText();
        send (Event::confirmBatchEdit);
        send (Event::editBatchItem);
        auto& model = LYLayerHolderModel::get();
        ASSERT_TRUE (model.tryFont (dynamic_cast<LettrifyProductData&> (*item (text).productData), applyBoth));
        // After this the steps from before belong to a text in another font. The words typed next
        // lie on the far side of that change.
        model.applyTrial();
        type (" today");
        const auto work = editor().getText();

        if (! cancels)
        {
            send (Event::confirmBatchEdit);
            send (Event::editBatchItem);
        }

        for (int i = 0; i < 4; ++i)
            press ('z');

        EXPECT_FALSE (editor().getText().contains ("Sale"));

        if (cancels)
        {
            // The cancel leads back to what the last "OK" kept, the "Sale" without " today". The
            // later work has to be among the steps when the item is opened again.
            send (Event::cancelBatchEdit);
            EXPECT_EQ (editor().getText(), kept);
            send (Event::editBatchItem);
        }
        else
            type ("x");

        // The way to the lost work may have up to six steps. Comparing before each press keeps the
        // loop from going past it.
        for (int i = 0; i < 6 && editor().getText() != work; ++i)
            press ('z');

        EXPECT_EQ (editor().getText(), work);
        send (Event::confirmBatchEdit);
    }
}

// The power may fail at any time.
TEST_F (Editing, StaysCancelledWhenTheProgramIsKilled)
{
    // Reads the opacity of the first item from the list that is put by in case the program ends.
    // -1 stands for a file that is missing, can't be read or has no items, so that a caller can go
    // on waiting while it is being written.
    const auto putBy = []
    {
        juce::FileInputStream in (desktop::Folders::settings().getChildFile ("Unsaved Batch List.k3b"));
        KvBatchItems items;

        if (! in.openedOk() || ! KvBatchItemDS::readBatchFromFile (items, in) || items.isEmpty())
            return -1;

        return dynamic_cast<KvVideoItemSettings&> (*items[0]->itemSettings).composition->GetLayerAt (0)->getOpacityForFrame (0);
    };

    send (Event::editBatchItem);
    enter ("Opacity", "30");
    EXPECT_TRUE (test::pumpUntil ([&] { return putBy() == 30; }, 20000));
    // The file has the 30 at this time. It has to be written again after the cancel, or the next
    // start would bring back what the user gave up.
    send (Event::cancelBatchEdit);
    EXPECT_TRUE (test::pumpUntil ([&] { return putBy() == 100; }, 20000));
}

TEST_F (Editing, IsCancelledForOtherItemsOnlyIfTheUserWantsIt)
{
    for (const auto* answer : { "No", "Yes" })
    {
        panel().selectFirstItemInList();
        send (Event::editBatchItem);
        // Item 2 is opened without a change, which must not count in the question. Then item 0
        // gets 30, and item 1, the one on the card, gets 40.
        chooseInList (2);    // only looked at
        chooseInList (0);
        enter ("Opacity", "30");
        chooseInList (1);
        enter ("Opacity", "40");

        // "Cancel" at the first question ends nothing: the card stays and item 1 has its 40. The
        // second question gets the answer of this round.
        ModalAnswers answers { { test::saying ("other items", "Cancel"), test::saying ("other items", answer) } };
        send (Event::cancelBatchEdit);
        EXPECT_EQ (opacity (1), 40) << "the user goes on";
        send (Event::cancelBatchEdit);
        // Item 1 is cancelled with either answer, as it was on the card. The answer decides about
        // item 0 alone: "Yes" keeps its 30, "No" gives it 100 again.
        EXPECT_EQ (opacity (0), juce::String (answer) == "Yes" ? 30 : 100);
        EXPECT_EQ (opacity (1), 100);

        panel().selectFirstItemInList();
        // Puts item 0 back to 100 in case it was kept at 30, so that both rounds begin alike.
        send (Event::editBatchItem);
        enter ("Opacity", "100");
        send (Event::confirmBatchEdit);
    }

    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    chooseInList (2);
    chooseInList (1);
    // No answers are given because no question is expected: the items were only looked at.
    const ModalAnswers noQuestion { {} };
    send (Event::cancelBatchEdit);
}

TEST_F (Editing, IsCancelledForItemsThatGotTheSameSettingsOnlyIfTheUserWantsIt)
{
    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    enter ("Opacity", "30");
    // The others get the 30 as well and count as changed. When item 1 is cancelled, it goes back
    // to 100, and "Yes" keeps the 30 in items 0 and 2.
    send (Event::applySettingsToAll);
    chooseInList (1);
    enter ("Opacity", "40");

    const ModalAnswers answers { { test::saying ("other items", "Yes") } };
    send (Event::cancelBatchEdit);
    EXPECT_EQ (opacity (0), 30);
    EXPECT_EQ (opacity (1), 100);
    EXPECT_EQ (opacity (2), 30);
}

TEST_F (Editing, IsCancelledForItemsThatWereRenamedOrChangedDuringASaveOnlyIfTheUserWantsIt)
{
    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    auto& other = static_cast<KvBatchItemCell&> (test::find<BatchItemGrid> (panel())->getCell (1));
    other.editName();
    // The editor of the name is still open when "Cancel" is chosen. The name has to be taken from
    // it first, since the question already names the item by it.
    test::find<juce::TextEditor> (other)->setText ("Header");

    {
        const ModalAnswers answers { { test::saying ("Header", "Yes") } };
        send (Event::cancelBatchEdit);
    }

    EXPECT_EQ (item (1).outputSettings->saveName, "Header");

    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    // 2000 by 1500 pixels with four bytes each are 12 million bytes, so the file takes a while and
    // the change below is made before it is finished.
    item (0).getBatchImages()->image = juce::Image (juce::Image::ARGB, 2000, 1500, true);    // a long list is written while the user goes on
    KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("Long.k3b").getFullPathName());
    send (Event::saveBatchList);
    chooseInList (1);
    // The save had begun before this, so the file doesn't have the 40. The item must not count as
    // saved, and the question has to name it.
    enter ("Opacity", "40");
    chooseInList (0);
    const ModalAnswers answers { { test::saying ("Header", "Yes") } };
    send (Event::cancelBatchEdit);
    EXPECT_EQ (opacity (1), 40);
}

TEST_F (Editing, LeavesNoTraceInTheListWhenItIsCancelled)
{
    panel().loadThumbnails();
    const auto pixel = [] { return item (1).getBatchImages()->image.getPixelAt (10, 10); };
    const auto before = pixel();

    send (Event::editBatchItem);
    enter ("Opacity", "0");
    // Changes the thumbnail of item 1 although that one isn't on the card. The pixel is compared
    // before and after, so it has to change here and to come back with the cancel.
    send (Event::applySettingsToAll);
    EXPECT_NE (pixel(), before);

    const ModalAnswers answers { { test::saying ("other items", "No") } };
    send (Event::cancelBatchEdit);
    EXPECT_EQ (opacity (1), 100);
    EXPECT_EQ (pixel(), before);
}

TEST_F (Editing, GoesBackToWhatWasSaved)
{
    KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("List.k3b").getFullPathName());
    send (Event::editBatchItem);
    enter ("Opacity", "30");
    // Moves the state to which "Cancel" leads: the 30 is in the file now, so only the 60 is given
    // up, and the item doesn't go back to 100.
    send (Event::saveBatchList);
    EXPECT_FALSE (KvStateManager::getInstance()->isBatchAltered());
    enter ("Opacity", "60");
    send (Event::cancelBatchEdit);
    EXPECT_EQ (opacity (0), 30);
}

TEST_F (Editing, LeavesNothingToSaveOfWhatIsTakenBack)
{
    const int text = addText();
    KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("List.k3b").getFullPathName());
    send (Event::saveBatchList);
    // Edits an item, takes it back if wanted, leaves in the given way and returns whether the list
    // still has something to save. It relies on a list that was saved or left as saved by the call
    // before.
    const auto isAlteredAfter = [&] (int index, bool isTakenBack, Event::Id way)
    {
        panel().selectOnly ({ &item (index) });
        send (Event::editBatchItem);
        index == text ? typeInto (text, "a") : enter ("Opacity", "30");
        noteSettings();
        EXPECT_TRUE (KvStateManager::getInstance()->isBatchAltered());

        if (isTakenBack)
            press ('z');

        send (way);
        return KvStateManager::getInstance()->isBatchAltered();
    };

    // A clip and a text, each cancelled, taken back before "OK", and taken back before another
    // "Edit". In all cases the list equals its file again.
    for (const int index : { 0, text })
    {
        EXPECT_FALSE (isAlteredAfter (index, false, Event::cancelBatchEdit)) << index;
        EXPECT_FALSE (isAlteredAfter (index, true, Event::confirmBatchEdit)) << index;
        EXPECT_FALSE (isAlteredAfter (index, true, Event::editBatchItem)) << index;
    }

    // The order of these two matters. The first keeps a change with "OK", so the list differs from
    // its file. The second one cancels its own change, and the list still has to count as altered
    // because of the first.
    EXPECT_TRUE (isAlteredAfter (0, false, Event::confirmBatchEdit));
    EXPECT_TRUE (isAlteredAfter (text, false, Event::cancelBatchEdit)) << "what was done before isn't saved";
}

// Nobody waits for the file of a large one.
TEST_F (Editing, AListThatIsBeingWrittenDoesNotCountAsSaved)
{
    // 5 << 20 are 5242880 characters. They make the file slow to write, so that the keys below
    // come before it is finished.
    settings (1).videoPreset = juce::String::repeatedString ("x", 5 << 20);
    KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("List.k3b").getFullPathName());
    // This first save is waited for. The second one then differs from it only by the opacity of
    // 30.
    send (Event::saveBatchList);
    ASSERT_TRUE (finishSavingBatchList());
    send (Event::editBatchItem);
    enter ("Opacity", "30");
    noteSettings();
    send (Event::saveBatchList);
    // The item is back at 100 while the file is being written with 30. When it is finished, list
    // and file differ, although the item looks untouched.
    press ('z');
    send (Event::confirmBatchEdit);
    EXPECT_TRUE (KvStateManager::getInstance()->isBatchAltered()) << "the file has what he has taken back";
    EXPECT_TRUE (finishSavingBatchList());

    // Nothing can be created there, so the save fails. The item is opened before the failure is
    // known, and its cancel must not lead to a list that counts as saved.
    KvDataModel::getInstance()->setBatchListName ("/proc/List.k3b");    // which takes none
    send (Event::saveBatchList);
    send (Event::editBatchItem);
    {
        const ModalAnswers answers ({ test::saying ("could not be saved") });
        EXPECT_FALSE (finishSavingBatchList());
    }
    send (Event::cancelBatchEdit);
    EXPECT_TRUE (KvStateManager::getInstance()->isBatchAltered()) << "no file has it";
}

TEST_F (Editing, GivesUpOnlyMasksThatWereChangedSinceTheSave)
{
    KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("List.k3b").getFullPathName());
    send (Event::editBatchItem);
    auto& canvas = *test::find<TransformationCanvas> (player());
    const auto mask = [&] { return LayerUserData::of (*settings (0).composition->GetLayerAt (0))->maskModels[0]; };
    // Moves the mask as a drag on the canvas would: the model gets the place, the canvas is told
    // that masks were changed, and then applies them to the layer.
    const auto moveMask = [&] (float x)
    {
        mask()->translation.x = x;
        canvas.masksChanged = true;
        canvas.applyMask();
    };

    toggleMaskMode();
    canvas.AddMask (std::make_unique<RemixerModelUI>());
    moveMask (50);
    // The mask is at 50 in the file. Moving it to 90 is the only thing that "Cancel" may give up,
    // so the mask itself has to stay.
    send (Event::saveBatchList);
    moveMask (90);

    {
        ModalAnswers answers { { ModalAnswers::click ("Cancel") } };
        toggleMaskMode();
    }

    ASSERT_NE (mask(), nullptr);
    EXPECT_EQ (mask()->translation.x, 50);
}

TEST_F (Editing, IsSeenInTheListWhenItComesBackUnsaved)
{
    // The picture is turned into PNG data because two images can't be compared by their pixels
    // directly. loadImages() is called each time to get the present state.
    const auto thumbnail = [] (int index)
    {
        item (index).getBatchImages()->loadImages (item (index));
        juce::MemoryOutputStream pixels;
        juce::PNGImageFormat().writeImageToStream (item (index).getBatchImages()->image, pixels);
        return pixels.getMemoryBlock();
    };

    const int text = addText();
    const auto clipBefore = thumbnail (0), textBefore = thumbnail (text);

    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    enter ("Opacity", "30");
    chooseInList (text);
    dynamic_cast<LettrifySettings&> (*item (text).itemSettings).editor.setText ("Sale");
    rescueBatchList();    // as when the session ends
    // Starts the program anew with nothing done in between. All references from before are
    // worthless then; text is only an index and still fits.
    restart ([] {});
    ASSERT_EQ (panel().getBatchListCount(), text + 1);
    ASSERT_EQ (opacity (0), 30);
    // Compared with the pictures from before the change, and waited for, since they may be drawn
    // only after the start. The text is tried beside the clip because its picture comes about in
    // another way.
    EXPECT_TRUE (test::pumpUntil ([&] { return thumbnail (0) != clipBefore && thumbnail (text) != textBefore; }));
}

// Earlier versions let the user switch the question off.
TEST_F (Editing, ComesBackWhenTheProgramHasEndedWithoutAQuestion)
{
    // Returns a reference, looked up on each call, so that it can be set and also reaches the
    // preferences that are in use after the restart.
    const auto asks = []() -> bool& { return KvUserPreferences::getInstance()->general().notifyToSaveBatchOnAppExit; };
    asks() = false;
    send (Event::closeMainWindow);
    EXPECT_EQ (ends, 1);
    rescueBatchList();    // as at the program's end
    restart ([] {});
    EXPECT_GT (panel().getBatchListCount(), 0);
    // The preference would otherwise stay off for whatever comes later.
    asks() = true;
}

// Only "Undo" would bring it back, and that ends with the program. Under a tried font he goes on with his words.
TEST_F (Editing, KeepsTheUsersTextWhenItIsSavedOrTheProgramEndsWhileItTriesAnother)
{
    const auto wordsOf = [] (const KvBatchItemDS& of) -> auto& { return dynamic_cast<LettrifySettings&> (*of.itemSettings).editor; };
    // Font and words in one text, such as "Brick: Sale", so that one comparison notices if either
    // belongs to a trial.
    const auto stateOf = [&] (const KvBatchItemDS& of) { return of.productData->itemName + ": " + wordsOf (of).getText(); };
    const int text = addText();
    // The same from the list that is put by in the settings folder. Empty if there is no readable
    // file yet, so it can be asked again and again.
    const auto putBy = [&]
    {
        juce::FileInputStream in (desktop::Folders::settings().getChildFile ("Unsaved Batch List.k3b"));
        KvBatchItems items;
        return in.openedOk() && KvBatchItemDS::readBatchFromFile (items, in) ? stateOf (*items[text]) : juce::String();
    };

    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    chooseInList (text);
    wordsOf (item (text)).setText ("Sale");
    const auto font = item (text).productData->itemName;
    auto& card = dynamic_cast<LettrifySettingsUI&> (*KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts)->getSettingsUI());

    const auto pick = [] (juce::Component& page, int place, RUiBrowserListBox::Choice how)
    {
        auto& grid = *test::find<RUiBrowserListBox> (page);
        grid.selectItem (place);
        grid.choose (place, how);
    };
    const auto tryLayout = [&]
    {
        card.controller.ShowTabWithIndex (KvLettrifySettingsTabModel::openLayout);

        // With a single entry the page still shows the folder, which a double click opens. In
        // later calls it is open already, and that step has to be left out.
        if (test::find<FontChooser> (card.tabs.layouts)->getModel().getItems()->size() == 1)
            pick (card.tabs.layouts, 0, RUiBrowserListBox::Choice::byDoubleClick);    // their folder, which stays open

        pick (card.tabs.layouts, 1, RUiBrowserListBox::Choice::byClick);
        ASSERT_TRUE (card.tabs.layouts.isOnlyTrying());
    };
    const auto tryFont = [&]
    {
        card.controller.selectTab (KvLettrifySettingsTabModel::browse);
        const auto& fonts = *test::find<FontChooser> (card.tabs.fonts)->getModel().getItems();
        const auto other = std::find_if (fonts.begin(), fonts.end(), [] (auto* each) { return each->productData->itemName == "Neon"; });
        ASSERT_NE (other, fonts.end());
        pick (card.tabs.fonts, (int) (other - fonts.begin()), RUiBrowserListBox::Choice::byClick);
        ASSERT_EQ (item (text).productData->itemName, "Neon");
        // 100 is beyond the end of these words, so the letter goes behind the last one: "Sale"
        // becomes "Sales" and, the next time, "Saless".
        wordsOf (item (text)).setCaretPosition (100);
        wordsOf (item (text)).insertTextAtCursor ("s");
        test::pumpPosted();    // the editor tells of it a moment later
    };

    KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("List.k3b").getFullPathName());

    // Saving ends a trial. Words that came with a tried layout are given up, so "Sale" remains.
    // Letters typed under a tried font are the user's own and stay, while the font goes back to
    // the one before.
    for (const auto& [tryIt, words] : { std::pair<std::function<void()>, const char*> (tryLayout, "Sale"), { tryFont, "Sales" } })
    {
        tryIt();
        send (Event::saveBatchList);
        EXPECT_EQ (stateOf (item (text)), font + ": " + words);
    }

    tryLayout();
    send (Event::duplicateBatchItem);
    EXPECT_EQ (stateOf (item (text)), font + ": Sales");
    EXPECT_EQ (stateOf (item (text + 1)), font + ": Sales") << "he wants a copy of it before he opens the layout";

    tryLayout();
    // Choosing another item ends the trial of the layout, too. The copy made above lies right
    // behind the text, at text + 1.
    chooseInList (text + 1);
    ASSERT_EQ (KvStateManager::getInstance()->currentBatchItem, &item (text + 1));
    EXPECT_EQ (stateOf (item (text)), font + ": Sales") << "he looks at another item";
    chooseInList (text);
    ASSERT_EQ (KvStateManager::getInstance()->currentBatchItem, &item (text));

    tryFont();
    // The list is put by now and then while the font is still being tried. Its file must have the
    // user's font with the new letter, as nothing could correct it after the program was killed.
    EXPECT_TRUE (test::pumpUntil ([&] { return putBy() == font + ": Saless"; }, 20000)) << "it may be killed";
    rescueBatchList();
    restart ([] {});
    // The duplicate makes one item more than at first: with the text at index 3 there are five.
    ASSERT_EQ (panel().getBatchListCount(), text + 2);
    EXPECT_EQ (stateOf (item (text)), font + ": Saless");
}

TEST_F (Editing, GoesOnWithTheItemThatIsDoubleClicked)
{
    for (const int index : { 1, 0 })    // from the browser, then from the settings card
    {
        const auto cell = test::findComponent (panel(), [=] (juce::Component& c)
        {
            auto* itemCell = dynamic_cast<KvBatchItemCell*> (&c);
            return itemCell != nullptr && itemCell->item.get() == &item (index);
        });
        ASSERT_NE (cell, nullptr);
        test::clickAt (*cell, 20, 20);
        // The click before it selects the cell as the first half of a double click does. From the
        // browser this opens the card, from the card it changes the item.
        dynamic_cast<KvBatchItemCell&> (*cell).onDoubleClick();
        EXPECT_EQ (KvStateManager::getInstance()->getActiveWindowState(), kSettingsCard);
        EXPECT_EQ (KvStateManager::getInstance()->currentBatchItem, &item (index));
    }
}

TEST_F (Editing, GoesByTheItemInViewWhateverIsSelected)
{
    send (Event::editBatchItem);
    enter ("Opacity", "30");
    // Nothing is selected any more, but item 0 is still on the card, and its settings are the ones
    // that go to the others.
    panel().DeSelectAllBatchItems();
    panel().loadThumbnails();
    const auto pixel = [] { return item (1).getBatchImages()->image.getPixelAt (10, 10); };
    const auto before = pixel();
    // With this off the settings go to the items but not into their pictures. So the opacity
    // changes while the pixel stays.
    const juce::ScopedValueSetter asInTheCatalog (KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon, false);
    send (Event::applySettingsToAll);
    EXPECT_EQ (opacity (1), 30);
    EXPECT_EQ (pixel(), before);
}

// However the user leaves a field: none of these waits until the field hears that it lost the keyboard.
TEST_F (Editing, CountsWhatIsBeingTyped)
{
    const auto list = test::temporaryFolder().getChildFile ("List.k3b");
    KvDataModel::getInstance()->setBatchListName (list.getFullPathName());
    const juce::KeyPress save ('s', juce::ModifierKeys::commandModifier, 0);
    // Each entry leaves while an editor is still open, without Return and without a click
    // elsewhere. Where a dialog follows, its answer is given in the same place and is gone when
    // the step has ended.
    const struct { const char* name; std::function<void()> leave; } ways[]
    {
        { "another item", [] { chooseInList (1); } },
        { "the key that saves", [=] { window().getPeer()->handleKeyPress (save); } },
        { "OK", [] { send (Event::confirmBatchEdit); } },
        { "Edit", [] { send (Event::editBatchItem); } },
        { "a volume that was installed meanwhile", [] { refreshAfterCatalogChange(); } },
        { "another folder", [] { const ModalAnswers answers { { ModalAnswers::click ("Apply") } }; send (Event::chooseOutputLocation); } },
        { "the end", [] { const ModalAnswers answers { { ModalAnswers::click ("Cancel") } }; send (Event::closeMainWindow); } }
    };

    // Waits until the editor has the keyboard, as it does when a user types, and sets the text
    // without finishing it. The entry from the table then has to do that.
    const auto type = [] (juce::TextEditor* editor, const char* text)
    {
        ASSERT_NE (editor, nullptr);
        ASSERT_TRUE (test::pumpUntil ([=] { return editor->hasKeyboardFocus (false); }));
        editor->setText (text);
    };

    // Saves the list, so each round starts with nothing unsaved and what is typed is the only
    // change.
    const auto editFirstItem = []
    {
        send (Event::showBrowser);
        panel().selectFirstItemInList();
        send (Event::editBatchItem);
        send (Event::saveBatchList);
        window().toFront (true);
    };

    // Each round has another value, from 21 on, so that a value left from the round before can't
    // be taken for the new one. For the aspect it is divided by 20: 21 gives 1.05.
    for (int value = 20; const auto& way : ways)
    {
        SCOPED_TRACE (way.name);
        editFirstItem();
        auto* field = named<KvDraggableLabel> ("Opacity");
        test::clickAt (*field, 5, 5);
        type (field->getCurrentTextEditor(), juce::String (++value).toRawUTF8());
        way.leave();
        EXPECT_EQ (opacity (0), value);

        if (&way == std::end (ways) - 1)    // while a box with a list is edited, the program stays
            break;

        // It tells of its text later than a field, and the next item must not get it.
        editFirstItem();
        auto* box = test::find<juce::Label> (*named<juce::ComboBox> ("Aspect"));
        box->showEditor();
        type (box->getCurrentTextEditor(), juce::String (value / 20.0).toRawUTF8());
        way.leave();
        EXPECT_EQ (settings (0).composition->pixelAspect, value / 20.0);
        // What the box still has to tell arrives now, perhaps with item 1 on the card. That item
        // must not get a preset of its own from it.
        test::pumpPosted();
        EXPECT_NE (settings (1).videoPreset, "Custom");
    }

    const auto readBack = [&]
    {
        KvBatchItems items;
        juce::FileInputStream in (list);
        EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (items, in));
        return items[0]->outputSettings->saveName;
    };

    send (Event::showBrowser);
    panel().selectFirstItemInList();
    send (Event::saveBatchList);
    panel().keyPressed (juce::KeyPress (juce::KeyPress::F2Key));
    type (test::find<juce::TextEditor> (panel()), "Opening");
    // The key is pressed while the name is being edited in the list. The name is then read from
    // the file and not from the item, since the point is what was saved.
    window().getPeer()->handleKeyPress (save);
    EXPECT_EQ (readBack(), "Opening");
    test::pumpPosted();    // the editor goes

    panel().keyPressed (juce::KeyPress (juce::KeyPress::F2Key));
    type (test::find<juce::TextEditor> (panel()), "Closing");
    send (Event::editBatchItem);
    // The name was given in the list before the card was opened, so it isn't among the things that
    // "Cancel" gives up.
    send (Event::cancelBatchEdit);    // which gives up what was changed on the card
    EXPECT_EQ (item (0).outputSettings->saveName, "Closing");
}

TEST_F (Editing, WhoHasNamedATextGoesOnTypingInIt)
{
    const int text = addText();
    send (Event::editBatchItem);
    chooseInList (text);
    lettersOf (text).grabKeyboardFocus();
    // The key opens the editor of the name in the list, although the text on the card has the
    // keyboard. After Return the focus has to go back there and not stay in the list.
    window().getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::F2Key));
    auto* name = test::find<juce::TextEditor> (panel());
    name->insertTextAtCaret ("Sign");
    name->keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
    test::pumpPosted();
    EXPECT_EQ (item (text).outputSettings->saveName, "Sign");
    EXPECT_TRUE (lettersOf (text).hasKeyboardFocus (true));
}

// On a busy machine the window gets the keyboard only after the dialog has asked for it.
TEST_F (Editing, TakesAFolderThatIsTypedAtOnce)
{
    // The dialog is made and its messages are handled before it has a window, so a request for the
    // keyboard comes too early. When the window gets the focus later, the field for the folder has
    // to have it nevertheless.
    KvChooseLocationContentComp dialog (panel());
    test::pumpPosted();
    dialog.addToDesktop (0);
    dialog.setVisible (true);
    dialog.getPeer()->grabFocus();
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        const auto* folder = test::find<juce::TextEditor> (dialog);
        return folder != nullptr && folder->hasKeyboardFocus (false);
    }));
}

// The user clicks again because the card takes long to close. The system takes clicks that are so far apart for single ones.
void Editing::clickTwice (juce::Point<int> place, int msBetween)
{
    using juce::ModifierKeys;
    // A press less than a second after the one before could count as its second click. The first
    // press is dated back by msBetween, so the loop waits until the last one is older than both
    // together: with 700 that is 1700 milliseconds.
    constexpr int longestDoubleClick = 1000;

    // A click of the test before would make the first one a second one.
    while (juce::Time::getCurrentTime() - juce::RelativeTime::milliseconds (msBetween + longestDoubleClick)
            < juce::Desktop::getInstance().getMainMouseSource().getLastMouseDownTime())
        juce::Thread::sleep (10);

    // Both clicks are sent at once with different times, the first one msBetween earlier. What the
    // first one causes is handled before the second arrives, so that one meets the card as it is
    // by then.
    for (const auto time : { juce::Time::currentTimeMillis() - msBetween, juce::Time::currentTimeMillis() })
    {
        // Moved there, pressed, released. The place is given on the screen and has to be turned
        // into one within the window.
        for (const auto pressed : { ModifierKeys(), ModifierKeys (ModifierKeys::leftButtonModifier), ModifierKeys() })
            window().getPeer()->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse,
                                                  (place - window().getScreenPosition()).toFloat(), pressed, 0, 0, time);

        test::pumpPosted();
    }
}

const juce::Component& Editing::getButton (const char* name)
{
    return *test::findComponent (*test::find<BatchButtons> (panel()), [name] (auto& c) { return c.getName() == name; });
}

// Other buttons stand there after the first one.
TEST_F (Editing, EndsWithASecondClickThatRemovesNothing)
{
    const int items = panel().getBatchListCount();
    send (Event::editBatchItem);
    test::pumpPosted();
    const auto& remove = getButton ("Remove");
    // Taken while the card is open: the height of "OK" and the column of "Remove". The first click
    // ends the card, and then "Remove" lies under the mouse, as the check below confirms. The
    // second click must not set it off.
    const juce::Point place (remove.getScreenBounds().getCentreX(), getButton ("OK").getScreenBounds().getCentreY());
    clickTwice (place);
    EXPECT_FALSE (isOnSettingsCard());
    EXPECT_TRUE (remove.getScreenBounds().contains (place));
    EXPECT_EQ (panel().getBatchListCount(), items);
}

// The first click leads back from the texture to the text that has it.
TEST_F (Editing, IsNotCancelledByASecondClickForWhatTheItemHolds)
{
    send (Event::editBatchItem);
    enter ("Opacity", "30");
    // Stands for a texture that a text holds. It isn't in the list and belongs to this test, so it
    // has to live until the card has let go of it.
    const std::unique_ptr<KvBatchItemDS> texture (item (1).createCopy());
    KvEventHandler::getInstance()->handleEvent (Event::editChildItem, texture.get());
    test::pumpPosted();
    // The first click ends the work on the texture. "Cancel" is still there, now for the item
    // itself, and the second click must not reach it: the 30 would be lost.
    clickTwice (getButton ("Cancel").getScreenBounds().getCentre());
    EXPECT_FALSE (KvStateManager::getInstance()->childEdit);
    EXPECT_TRUE (isOnSettingsCard());
    EXPECT_EQ (opacity (0), 30);
}

// It lies where another one lay that has gone.
TEST_F (Editing, ATextureOfATextHasNoStepsOfAnother)
{
    const int text = addText();
    send (Event::editBatchItem);
    chooseInList (text);
    const std::unique_ptr<KvBatchItemDS> texture (item (1).createCopy());
    const auto rotation = [&]() -> double&
    {
        return dynamic_cast<KvVideoItemSettings&> (*texture->itemSettings).composition->GetLayerAt (0)->transformation.rotationZ.value;
    };

    // The same object is used twice, so the second texture lies at the address of the first. Its
    // angle starts at 2, and "Undo" must leave that alone and not bring 1 or 1.5 from the round
    // before. Only the change to 2.5 is a step.
    for (const double turned : { 1, 2 })
    {
        rotation() = turned;
        KvEventHandler::getInstance()->handleEvent (Event::editChildItem, texture.get());
        undoSettings (false);
        EXPECT_EQ (rotation(), turned);
        rotation() = turned + 0.5;
        KvStateManager::getInstance()->setBatchAltered (true);
        undoSettings (false);
        EXPECT_EQ (rotation(), turned);
        undoSettings (true);
        send (Event::confirmBatchEdit);
    }
}

TEST_F (Editing, LosesOneItemToADoubleClick)
{
    const int items = panel().getBatchListCount();
    test::pumpPosted();
    // 150 milliseconds is a true double click. After the first click the next item has moved up
    // and the button is still there, but only one item may go.
    clickTwice (getButton ("Remove").getScreenBounds().getCentre(), 150);
    EXPECT_EQ (panel().getBatchListCount(), items - 1);
}

// The key repeats itself, and nothing brings back what it has taken away.
TEST_F (Editing, LosesOneItemOrMaskToADeleteKeyThatIsHeld)
{
    // The key is held for a second by xdotool, so that the system itself repeats it, as with a
    // real keyboard. The window must have the focus, since the keys go to whichever has it. The
    // messages run on while the tool works.
    const auto holdDelete = [] (juce::Component& place)
    {
        place.grabKeyboardFocus();
        EXPECT_TRUE (test::pumpUntil ([&] { return place.getPeer()->isFocused(); }));
        juce::ChildProcess keyboard;
        keyboard.start ("xdotool keydown Delete sleep 1 keyup Delete");
        EXPECT_TRUE (test::pumpUntil ([&] { return ! keyboard.isRunning(); }, 5000));
        test::pumpPosted();
    };

    const int items = panel().getBatchListCount();
    // Two items are removed below, and one has to be left for the mask part.
    ASSERT_GE (items, 3);

    for (int removed : { 1, 2 })    // another press counts
    {
        holdDelete (panel());
        EXPECT_EQ (panel().getBatchListCount(), items - removed);
    }

    send (Event::editBatchItem);
    toggleMaskMode();
    auto& masks = test::find<KvLayerComponent> (window())->masks;

    for (int i = 0; i < 3; ++i)
        masks.addMask();

    // One of three masks goes, however often the key repeats.
    holdDelete (*test::find<TransformationCanvas> (window()));
    EXPECT_EQ (settings (0).composition->GetLayerAt (0)->GetAllMasks().size(), 2);
}

// Mask mode has no undo.
TEST_F (Editing, KeepsTheMaskWhenTypedTextIsCorrectedAfterReturn)
{
    send (Event::editBatchItem);
    toggleMaskMode();
    test::find<KvLayerComponent> (window())->masks.addMask();
    auto& canvas = *test::find<TransformationCanvas> (window());
    canvas.grabKeyboardFocus();
    ASSERT_TRUE (test::pumpUntil ([&] { return canvas.hasKeyboardFocus (false); }));

    auto& field = *named<KvMyLabel> ("saveName");
    // Takes the place of the helper of the same name within this test: no modifier, and the
    // messages are handled after each key.
    const auto press = [&] (int key)
    {
        window().getPeer()->handleKeyPress (juce::KeyPress (key));
        test::pumpPosted();
    };
    field.edit();
    test::pumpPosted();
    field.getCurrentTextEditor()->setText ("Opening 22");
    press (juce::KeyPress::returnKey);
    ASSERT_FALSE (field.isBeingEdited());

    const auto& masks = settings (0).composition->GetLayerAt (0)->GetAllMasks();
    // The name field has been closed by Return, so this key has nothing to correct. It must not go
    // on to the canvas, which had the keyboard before and would delete the mask.
    press (juce::KeyPress::backspaceKey);
    EXPECT_EQ (masks.size(), 1);

    // The counterpart: when the canvas is given the keyboard on purpose, the same key does delete
    // the mask. So the key as such still works.
    canvas.grabKeyboardFocus();
    press (juce::KeyPress::backspaceKey);
    EXPECT_EQ (masks.size(), 0);
}

TEST_F (Editing, LeavesThePictureWhereItIsWhenKeysScrollTheSettings)
{
    // So low that the settings don't fit and arrow keys have something to scroll.
    window().setSize (1300, 400);
    send (Event::editBatchItem);
    auto* box = test::findComponent (*test::find<KvSettingsView> (window()), [] (juce::Component& c)
    {
        return dynamic_cast<juce::ToggleButton*> (&c) != nullptr && c.isShowing() && c.isEnabled();
    });
    ASSERT_NE (box, nullptr);
    box->grabKeyboardFocus();
    ASSERT_TRUE (test::pumpUntil ([&] { return box->hasKeyboardFocus (false); }));

    const auto& position = settings (0).composition->GetLayerAt (0)->transformation.position.value;
    const auto before = position.y;

    // Up and down aren't balanced, with three against one. If the arrows reached the canvas, the
    // layer would end at another height.
    for (const int key : { juce::KeyPress::upKey, juce::KeyPress::downKey, juce::KeyPress::upKey, juce::KeyPress::upKey })
        window().getPeer()->handleKeyPress (juce::KeyPress (key));

    EXPECT_EQ (position.y, before);
}

TEST_F (Editing, KeysThatFollowANewValueChangeNothingElse)
{
    send (Event::editBatchItem);
    // The canvas has the keyboard before the field is opened. After Return it could get it back,
    // and the arrow that follows would move the layer.
    test::find<TransformationCanvas> (window())->grabKeyboardFocus();
    auto& opacityField = *named<KvDraggableLabel> ("Opacity");
    opacityField.edit();
    opacityField.getCurrentTextEditor()->setText ("60");
    press (juce::KeyPress::returnKey, 0);
    test::pumpPosted();
    const auto x = settings (0).composition->GetLayerAt (0)->transformation.position.value.x;
    press (juce::KeyPress::leftKey, 0);
    EXPECT_EQ (settings (0).composition->GetLayerAt (0)->transformation.position.value.x, x);

    auto& box = dynamic_cast<juce::ToggleButton&> (*test::findComponent (window(), [] (juce::Component& c)
    {
        return c.getTitle() == "Render Alpha Separately" && c.isShowing();
    }));
    test::clickAt (box, 5, 5);
    EXPECT_TRUE (box.getToggleState());
    // The box has the keyboard after the click. Return must not act on it like another click and
    // take the tick away.
    press (juce::KeyPress::returnKey, 0);
    test::pumpPosted();
    EXPECT_TRUE (box.getToggleState()) << "he has only agreed";
}

// A click on its picture takes the keys to the list, and the user goes on writing.
TEST_F (Editing, AsksBeforeTheItemInWorkIsRemoved)
{
    const int items = panel().getBatchListCount();
    send (Event::editBatchItem);
    panel().editedItem->edited = false;    // in this session: it was customised before the list was opened
    // The question comes although the mark was cleared above. "Cancel" leaves all items there, and
    // "OK" removes the one in work, after which the card goes on with another.
    ModalAnswers answers { { ModalAnswers::click ("Cancel"), ModalAnswers::click ("OK") } };

    for (int left : { items, items - 1 })
    {
        panel().keyPressed (juce::KeyPress (juce::KeyPress::deleteKey));
        EXPECT_EQ (panel().getBatchListCount(), left);
    }

    EXPECT_TRUE (isOnSettingsCard());

    // A slip in what he typed, seen too late: the list has the keys by now.
    send (Event::confirmBatchEdit);
    // On the browser the backspace key removes nothing from the list, and no question is expected
    // for it either.
    panel().keyPressed (juce::KeyPress (juce::KeyPress::backspaceKey));
    EXPECT_EQ (panel().getBatchListCount(), items - 1);
}

TEST_F (Editing, ShowsANewNameInBothPlaces)
{
    send (Event::editBatchItem);
    const auto isCell = [] (juce::Component& c) { return dynamic_cast<KvBatchItemCell*> (&c) != nullptr; };
    auto& cell = dynamic_cast<KvBatchItemCell&> (*test::findComponent (panel(), isCell));
    // The name is set in the item and the cell only tells that it has changed. The card has to
    // read it anew, as it has a field of its own for it.
    item (0).outputSettings->saveName = "Opening";
    cell.onRename();
    EXPECT_NE (test::findComponent (window(), [] (juce::Component& c)
    {
        auto* label = dynamic_cast<juce::Label*> (&c);
        return label != nullptr && label->getText() == "Opening";
    }), nullptr);
}

TEST_F (Editing, PlaysTheWorkArea)
{
    settings (0).inPoint = 30;
    settings (0).outPoint = 40;
    send (Event::editBatchItem);
    auto& timeline = *test::find<TimelineBar> (player());
    EXPECT_EQ (timeline.getCurrentFrameIndex(), 30);

    player().Play();
    EXPECT_FALSE (panel().isEnabled());
    std::set<int> frames;
    // From 30 to 40 with both ends are eleven frames. Eleven different ones, none below 30 and
    // none above 40, mean that the whole area was played and nothing else.
    EXPECT_TRUE (test::pumpUntil ([&] { frames.insert (timeline.getCurrentFrameIndex()); return frames.size() >= 11; }));
    EXPECT_GE (*frames.begin(), 30);
    EXPECT_LE (*frames.rbegin(), 40);

    // Others have a transport, too.
    auto& bar = *test::find<KvRemixerBottomToolBar> (player());
    bar.sendSynchronousChangeMessage ({ ToolBarMessage::playOrPause });
    // -1 stands for the end. From there the step of -3 is measured, so the test needn't know which
    // frame is the last one.
    bar.sendSynchronousChangeMessage ({ ToolBarMessage::jump, {}, -1 });
    const int last = timeline.getCurrentFrameIndex();
    bar.sendSynchronousChangeMessage ({ ToolBarMessage::stepFrames, {}, -3 });
    EXPECT_EQ (timeline.getCurrentFrameIndex(), last - 3);
    bar.sendSynchronousChangeMessage ({ ToolBarMessage::playOrPause });
    EXPECT_TRUE (player().isMoviePlaying());

    // It hears its keys, and a click anywhere else ends it.
    window().getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::homeKey));
    EXPECT_FALSE (player().isMoviePlaying());
    // The key leads to the very first frame, not to the 30 at which the work area begins.
    EXPECT_EQ (timeline.getCurrentFrameIndex(), 0);
    player().Play();
    window().getPeer()->handleKeyPress (juce::KeyPress ('/', juce::ModifierKeys::commandModifier, '/'));
    EXPECT_TRUE (player().isMoviePlaying()) << "it only concerns the canvas";
    test::clickAt (*named<KvRemixerSettingsButton> ("Canvas"), 5, 5);
    EXPECT_FALSE (player().isMoviePlaying());
    EXPECT_TRUE (panel().isEnabled());
    EXPECT_TRUE (ProgramState::get().isMenuBarEnabled());
    // Playing had shifted the layer to the work area. When it ends, the layer has to begin at 0
    // again.
    EXPECT_EQ (settings (0).composition->GetLayerAt (0)->inPoint, 0);
}

TEST_F (Editing, IsQuietBehindADialogWhateverTheBrowserShows)
{
    // The browser is set to another product than that of the clip. Whatever stops the player has
    // to go by the item on the card.
    KvDataModel::getInstance()->setCurrentViewedProduct (kLayerhum);
    send (Event::editBatchItem);
    player().Play();
    const FakeWindow dialog ("Preferences", true);
    EXPECT_FALSE (player().isMoviePlaying());
}

// Clips that begin with nothing show another frame while they rest.
TEST_F (Editing, PlaysFromTheBeginningWhateverIsShownThere)
{
    // The item is held here and only lent to the list's panel, which gets a plain pointer.
    const auto count = firstOf (kKinetilesPro, "Tickfalls");
    panel().AddItemsToBatchList ({ count.get() });
    chooseInList (panel().getBatchListItems().size() - 1);
    const auto& item = *panel().getBatchListItems().back();
    const int shown = dynamic_cast<const KvVideoItemSettings&> (*item.itemSettings).getFrameAtRest (*item.productData);
    send (Event::editBatchItem);
    auto& timeline = *test::find<TimelineBar> (player());
    // Begins with the frame that is shown at rest. The frames that are played are added to it, and
    // a set keeps them in order, so its first one tells whether 0 was played.
    std::set<int> frames { timeline.getCurrentFrameIndex() };
    player().Play();
    EXPECT_TRUE (test::pumpUntil ([&] { frames.insert (timeline.getCurrentFrameIndex()); return frames.size() > 3; }));
    EXPECT_EQ (*frames.begin(), 0);
    // The second frame has to lie before the one at rest as well. Otherwise the player could have
    // shown 0 once and then gone on from where it rested.
    EXPECT_LT (*std::next (frames.begin()), shown);    // a busy machine leaves out some
    player().Pause();
}
