// A text in the settings card, worked through its tabs, its formatters and the windows that save it.
#include "PanelControls.h"
#include "PictureFonts.h"
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/editor/library/SavePanel.h>
#include <korvane3/editor/tests/EditorDriver.h>
#include <korvane3/editor/widgets/FillChooser.h>
#include <korvane3/products/cutouts/uncalled/CTASaveComp.h>
#include <korvane3/remixer/SettingsPanel.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <platform/desktop/VeryFont.h>
#include <qffcodec/PackageWriter.h>
#include <qffcodec/QFFileReader.h>
#include <testkit/BusyDecoders.h>
#include <testkit/Dialogs.h>
#include <testkit/NewFont.h>
#include <toolkit/StepTime.h>
#include <widgetry/text/TypedText.h>

using Answers = test::ModalAnswers;
using Tabs = KvLettrifySettingsTabModel;
using PageLeft = KvStateManager::PageLeft;

namespace
{
    // Holds one text at a time and shows it in the card and in the preview. The tests go through
    // buttons, fields and list cells by name and then compare pictures of the canvas, so they
    // notice a change of looks whichever part of the program caused it.
    struct TypeCard : PictureFonts
    {
        // The card and the preview hold plain pointers to the item. They have to let go of it
        // before the members are destroyed, and the preview lives on in the facade.
        ~TypeCard() override    { edit (nullptr); }

        // The new item goes to the card and the preview first, and the assignment to the member
        // then frees the old one. The other way round both would point to a deleted item for a
        // moment. Null is allowed and empties them.
        void edit (std::unique_ptr<KvBatchItemDS> next)
        {
            view.setSize (420, 800);
            page.preview.setSize (800, 700);
            view.setBatchSettings (next.get());
            page.preview.setActiveItem (next.get());
            item = std::move (next);
            test::pumpPosted();
        }

        static void press (juce::Component& panel, const char* button)
        {
            // A button is found by its name or by its title, as some show an icon and no words. If
            // none fits, the failed ASSERT leaves just this function, and the test itself goes on.
            auto* found = test::findComponent (panel, [&] (auto& c) { return dynamic_cast<juce::Button*> (&c) != nullptr
                                                                       && (c.getName() == button || c.getTitle() == button); });
            ASSERT_NE (found, nullptr) << button;
            // triggerClick merely posts the click. The first pump carries it out, the second
            // delivers the messages which the click has posted in turn.
            static_cast<juce::Button*> (found)->triggerClick();
            test::pumpPosted();
            test::pumpPosted();
        }

        static void set (juce::Component& panel, const char* field, double value)
        {
            auto& number = named<KvDraggableLabel> (panel, field);
            number.setValue (value);
            // Setting the value alone tells nobody in time. The message is sent at once, so the
            // text has changed when this returns.
            number.sendSynchronousChangeMessage();
        }

        void pick (const char* name, RUiBrowserListBox::Choice how = RUiBrowserListBox::Choice::byClick)
        {
            // Looks in the list that the chooser shows at the moment. A font in another library,
            // or in a folder that is not open, is not found, so the right page and list have to be
            // open before.
            const auto& items = *test::find<FontChooser> (view)->getModel().getItems();
            const auto found = std::find_if (items.begin(), items.end(), [&] (auto* each) { return each->productData->itemName == name; });
            ASSERT_NE (found, items.end()) << name;
            chooseCell ((int) (found - items.begin()), how);
        }

        void chooseCell (int index, RUiBrowserListBox::Choice how = RUiBrowserListBox::Choice::byClick)
        {
            auto& grid = *test::find<RUiBrowserListBox> (view);
            // The cell is framed first and then chosen, as with a mouse. A right click frames a
            // cell without choosing it, and a test below relies on that difference.
            grid.selectItem (index);
            grid.choose (index, how);
        }

        String activeTab() const             { return page.tabs.GetTabName (page.tabs.getShown().active); }
        Image canvas() const                 { return onCanvas (*item); }
        CgTextEditor& editor() const         { return textOf (*item).editor; }
        EditorDriver rows() const            { return { textOf (*item).GetMvcModel(), *page.tabs.fontEditor.GetViewComponent() }; }

        LYCustomPatternComp& fillWidget()
        {
            view.setSize (420, 4000);    // only rows in view have widgets
            // The rows have to be unfolded as well as in view, and the widget may appear only
            // after some messages, hence the waiting below. A failure throws, because a function
            // that returns a reference can't use ASSERT.
            rows().openAll();
            test::picture (view, "type-edit-font");

            if (! test::pumpUntil ([&] { return test::find<LYCustomPatternComp> (view) != nullptr; }))
                throw std::runtime_error ("no fill is shown");

            return *test::find<LYCustomPatternComp> (view);
        }

        static Answers::Answer naming (const char* name, const char* pictureName = "")
        {
            // The pointers are captured by value, so the names have to outlive the answer, which
            // string literals do. The window is photographed after the name was typed and before
            // "Save" closes it.
            return [=] (juce::Component& window)
            {
                named<juce::TextEditor> (window, "FontName").setText (name);
                test::picture (window, pictureName);
                Answers::click ("Save") (window);
            };
        }

        // The order of these members counts: the player is taken from the page and the formatter
        // from the player. All three belong to the facade and are merely borrowed here.
        LettrifySettingsUI& page = dynamic_cast<LettrifySettingsUI&> (*facade.getSettingsUI());
        LettrifyPlayerComponent& player = *page.preview.getPlayer();
        TextFormatter& formatter = *test::find<TextFormatter> (player);
        KvSettingsView view;
        std::unique_ptr<KvBatchItemDS> item;
    };
}

TEST_F (TypeCard, WhoTypesWhileHeTriesAFontGoesOnInTheSamePlaceAfterCancel)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    // The caret stands behind "Hi". "gh" is typed while Riviera is tried, and Cancel takes back
    // the font but neither these letters nor the place of the caret, so "er" completes "Higher".
    editor().setCaretPosition (2);
    page.controller.selectTab (Tabs::browse);
    pick ("Riviera");
    editor().insertTextAtCursor ("gh");
    press (view, "Cancel");
    editor().insertTextAtCursor ("er");
    EXPECT_EQ (editor().getText(), "Higher");
}

TEST_F (TypeCard, BrowsePreviewsEachWayOfApplyingAndCancelRestores)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    // The expected picture is taken from a text that was made with Riviera from the start. A font
    // that is merely tried has to look exactly the same.
    const auto before = canvas(), riviera = onCanvas (*take (gala, { "Riviera" }, "Hi"));
    EXPECT_EQ (activeTab(), "Edit Font");

    for (const auto* way : { "Apply Look Only", "Apply Font Only", "Apply Both" })
    {
        SCOPED_TRACE (way);
        const bool takesLook = String (way) != "Apply Font Only";
        page.controller.selectTab (Tabs::browse);
        pick ("Glacier");    // in the way before, which must leave nothing behind
        pick ("Riviera");
        // The way is changed while Riviera is already being tried, so the trial has to be done
        // over in the new way. Glacier was tried just before in the old way, and no trace of it
        // may be left.
        choose (view, "Apply Type Combo", way);
        // "Apply Font Only" keeps the look, so the picture stays as it was while the name becomes
        // Riviera. "Apply Look Only" does the opposite: the picture changes and the name stays
        // Premiere.
        EXPECT_EQ (difference (takesLook ? riviera : before, canvas()), 0);
        EXPECT_EQ (item->productData->itemName, String (way) == "Apply Look Only" ? "Premiere" : "Riviera");

        press (view, "Cancel");
        EXPECT_EQ (difference (before, canvas()), 0);
        EXPECT_EQ (item->productData->itemName, "Premiere");
        EXPECT_EQ (activeTab(), "Edit Font");
    }

    page.controller.selectTab (Tabs::browse);
    // With the preview switched off, a click changes nothing on the canvas. "Apply" still has to
    // take the font that was clicked.
    press (view, "Preview in Edit Window");
    pick ("Riviera");
    EXPECT_EQ (difference (before, canvas()), 0);
    press (view, "Apply");
    EXPECT_EQ (difference (riviera, canvas()), 0);
    EXPECT_TRUE (page.tabs.fontEditor.GetViewComponent()->hasRows());
}

// It frames the font as well, and "Apply" gave the one that was clicked before.
TEST_F (TypeCard, ARightClickPreviewsAFont)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    page.controller.selectTab (Tabs::browse);
    pick ("Riviera");
    auto& grid = *test::find<RUiBrowserListBox> (view);
    const int riviera = grid.getSelection().front();
    pick ("Glacier");
    // This frames Riviera again, while Glacier is still the one being tried. Opening the menu has
    // to make the framed font the tried one, or "Apply" would take Glacier.
    grid.selectItem (riviera);
    dynamic_cast<RUiThumbnailCell&> (*grid.findCell (riviera)).showMenu();
    press (view, "Apply");
    EXPECT_EQ (item->productData->itemName, "Riviera");
}

TEST_F (TypeCard, AFontThatWasAppliedIsUndoneAndRedone)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    const auto choose = [&] (int command) { player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0)); };
    std::vector<std::pair<String, Image>> looks { { "Premiere", canvas() } };

    for (const auto* name : { "Riviera", "Glacier" })
    {
        page.controller.selectTab (Tabs::browse);
        pick (name);
        press (view, "Apply");
        looks.emplace_back (name, canvas());
    }

    // Index 0 is Premiere, 1 Riviera and 2 Glacier. The third undo and the third redo find nothing
    // more to do and must leave the text at the end it has reached.
    for (const auto& [command, look] : { std::pair { eUndo, 1 }, { eUndo, 0 }, { eUndo, 0 }, { eRedo, 1 }, { eRedo, 2 }, { eRedo, 2 } })
    {
        // Taking the item out of the card and putting it back must not cost it its history. This
        // is done before each command.
        for (auto* next : { (KvBatchItemDS*) nullptr, item.get() })    // as after a render
        {
            view.setBatchSettings (next);
            page.preview.setActiveItem (next);
        }

        choose (command);
        EXPECT_EQ (item->productData->itemName, looks[(size_t) look].first);
        EXPECT_EQ (difference (looks[(size_t) look].second, canvas()), 0);
    }
}

TEST_F (TypeCard, TheFormatOfTheFileOutlastsAFontThatIsTakenBack)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    page.controller.selectTab (Tabs::browse);
    pick ("Riviera");
    press (view, "Apply");
    auto& output = dynamic_cast<LettrifyItemOutputSettings&> (*item->outputSettings);
    // The format is set without a step of its own. Undo and redo of the font exchange much of the
    // item but must leave this alone, and the reference taken above must stay valid through both.
    output.outputFormat = kFormatJpeg;

    for (const auto command : { eUndo, eRedo })
    {
        player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0));
        EXPECT_EQ (item->productData->itemName, command == eUndo ? "Premiere" : "Riviera");
        EXPECT_EQ (output.outputFormat, kFormatJpeg);
    }
}

namespace
{
    struct OpenPages : TypeCard
    {
        // Only what is on a screen can be typed into.
        OpenPages()
        {
            for (auto* shown : std::initializer_list<juce::Component*> { &view, &page.preview })
                shown->addToDesktop (0);

            view.setVisible (true);
            page.preview.setVisible (true);
        }

        // The card is a member and leaves the desktop when it is destroyed. The preview belongs to
        // the facade and would stay on the desktop after the test.
        ~OpenPages() override    { page.preview.removeFromDesktop(); }

        static void typeInto (juce::Component& panel, const char* field, const char* value)
        {
            typeInto (named<juce::Label> (panel, field), value);
        }

        static void typeInto (juce::Label& label, const char* value)
        {
            // The field is left open, with its new text not yet taken in, as when somebody types
            // and then clicks elsewhere. The current editor exists only after showEditor.
            label.showEditor();
            label.getCurrentTextEditor()->setText (value);
        }

        void openFor (VIDEOSETTINGS_MSG page_, const char* effect)
        {
            auto& layer = *textOf (*item).composition->GetLayerAt (0);

            // Searches the lowest layer for the effect and opens the page with it, as the button
            // of its row does. The test fails when the layer has no such effect, since the page
            // would otherwise have nothing to work on.
            for (auto* each : layer.GetAllEffects())
                if (each->GetUniqueEffectName() == effect)
                {
                    EffectLibraryRequest request { nullptr, each };
                    bool goesOn = true;
                    page.controller.handleNotification (page_, &request, goesOn);
                    return;
                }

            FAIL() << effect;
        }

        void openLayouts()
        {
            page.controller.selectTab (Tabs::editLayout);
            press (view, "Open");

            // On the first visit the list holds just the folder, which a double click opens. It
            // stays open for later visits, so the step is left out then.
            if (test::find<FontChooser> (view)->getModel().getItems()->size() == 1)
                pick ("Standard Layouts", RUiBrowserListBox::Choice::byDoubleClick);

            // A single click only tries the layout. The text is replaced when "Open" is pressed,
            // which is left to the caller.
            pick ("Grand Opening");
        }

        void changeCanvas()
        {
            // Changes the place of the text and the colour behind it, two things that belong to
            // the canvas and not to a font. A trial that ends has to leave both as they are here.
            editor().SetBoundsForBoundingBox (changedBox.getX(), changedBox.getY(), changedBox.getWidth(), changedBox.getHeight(), true, true);
            editor().SetBackGroundColour (juce::Colours::green);
        }

        const juce::Rectangle<float> changedBox { 30, 20, 400, 300 };

        // Without its way out.
        const std::vector<std::pair<const char*, std::function<void()>>> pages
        {
            { "Edit Font", [this]
                {
                    page.controller.selectTab (Tabs::editFont);    // the item may lie where another one did, which was left elsewhere
                    fillWidget();
                    // "40" stays in the open field. Whatever leaves this page has to take it into
                    // the text first, or the number is lost.
                    typeInto (rows().control<KvDraggableLabel> (rows().rowOf (rows().layer (0)), "Scale Texture"), "40");
                } },
            { "Edit Font, after a click elsewhere", [this]
                {
                    page.controller.selectTab (Tabs::editFont);
                    fillWidget();
                    auto& field = rows().control<KvDraggableLabel> (rows().rowOf (rows().layer (0)), "Scale Texture");
                    typeInto (field, "40");
                    // The argument false means that the typed text is kept when the field closes.
                    // This is the same page as before, but with the number already handed over.
                    field.hideEditor (false);
                } },
            { "Edit Layout", [this] { page.controller.selectTab (Tabs::editLayout); typeInto (view, "Width", "500"); } },
            { "Browse", [this] { page.controller.selectTab (Tabs::browse); pick ("Timber"); } },
            { "Open Layout", [this] { openLayouts(); } },
            { "Texture Library", [this] { openFor (SettingsMessage::openTextureLibrary, "CG_ImageFillEffect"); chooseCell (2); } },
            { "Power Scale", [this]
                {
                    page.controller.selectTab (Tabs::editLayout);
                    press (view, "Spanwick");
                    typeInto (view, "Width", "400");
                } },
            { "Add Effect to Texture", [this]
                {
                    openFor (SettingsMessage::addEffectToTexture, "CG_ImageFillEffect");
                    auto& layer = *test::find<KvLayerComponent> (view);
                    // The effect is added to the list on the page, and the message then tells the
                    // page of it, as the widget itself would. Without the message the canvas would
                    // not follow.
                    layer.effects.addEffect (Effect::getEffectByName ("ADBE Invert"));
                    layer.notifyTarget (SettingsMessage::effectAdded);
                } },
            { "Power Scale of the letters", [this] { press (formatter, "Power Scale"); typeInto (formatter, "ScaleDL", "50"); } },
            { "Jumble", [this] { press (formatter, "Jumble"); set (formatter, "RotationMax", 40); press (formatter.jumble, "Rotation"); } }
        };

        // As the commands of the batch list do it.
        void store()
        {
            // Typed text that still stands in an open field of the preview is taken in first,
            // since storing would miss it. The fields of the card have to be dealt with by
            // storeSettings, which gets no such help here.
            TypedText::takeIn (page.preview);
            view.storeSettings();
        }

        void show (KvBatchItemDS* next)
        {
            // Unlike edit, this leaves the ownership where it is, so the test can show an item,
            // put it away and show it again. The caller has to keep it alive meanwhile.
            view.setBatchSettings (next);
            page.preview.setActiveItem (next);
        }
    };
}

TEST_F (OpenPages, LayersAndAnAppliedFontAreUndoneFromWithinTheText)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    page.controller.selectTab (Tabs::browse);
    pick ("Riviera");
    press (view, "Apply");
    auto& layer = *textOf (*item).composition->GetLayerAt (0);
    page.controller.selectTab (Tabs::editFont);
    editor().insertTextAtCursor ("ll");
    // Words and layers keep separate histories, and the time of a step decides which of them is
    // undone first. Two steps in the same millisecond would have no clear order.
    juce::Thread::sleep (5);    // steps have times
    rows().press (rows().control<juce::Button> (rows().rowOf (layer), "OnOffButton"));
    ASSERT_FALSE (layer.visible);
    editor().grabKeyboardFocus();
    ASSERT_TRUE (editor().hasKeyboardFocus (true));

    // The key goes to the text editor itself. It must still reach steps that are not words: first
    // the layer comes back, then "Hill" becomes "Hi", then the font returns to Premiere.
    const auto undo = [&] { editor().keyPressed (juce::KeyPress ('z', juce::ModifierKeys::commandModifier, 0)); };
    undo();
    EXPECT_TRUE (layer.visible);
    EXPECT_EQ (editor().getText(), "Hill") << "that was earlier";
    undo();
    EXPECT_EQ (editor().getText(), "Hi");
    undo();
    EXPECT_EQ (item->productData->itemName, "Premiere");
}

// A click on the canvas takes the selection at once, and a field tells of its end only later.
TEST_F (OpenPages, ANumberCountsForTheLettersThatWereSelectedWhenItWasTyped)
{
    edit (take (gala, { "Premiere" }, "Hello"));
    editor().setHighlightedRegion (0, 5);
    test::clickAt (formatter.tracking, 5, 5);
    test::pumpPosted();
    // The number stands in the open field and is not yet taken in. The click on the canvas then
    // clears the selection before the field reports its end.
    formatter.tracking.getCurrentTextEditor()->setText ("30");
    test::clickAt (editor(), editor().getWidth() / 2, editor().getHeight() / 2);
    test::pumpPosted();
    EXPECT_TRUE (editor().getSelection().isEmpty());
    // 30 in the field means a factor of 0.3. It has to reach the five letters that were selected
    // at the time of typing, although nothing is selected any more.
    EXPECT_NEAR (editor().GetCgFontAt (2).getTrackingFactor(), 0.3, 0.001);
}

// Whether that was to the letters, the font, the canvas or what lies behind them.
TEST_F (OpenPages, TakeBackTheLastStepFirst)
{
    edit (take (gala, { "Riviera" }, "Hi"));
    const auto layer = [&]() -> auto& { return *textOf (*item).composition->GetLayerAt (0); };
    // Collects one value from each of the places in which a step below can leave its mark: the
    // font, a layer, the width of the canvas, the resolution and the colour behind the text.
    const auto state = [&]
    {
        return std::tuple (item->productData->itemName, layer().visible, editor().getCanvasWidth(), textOf (*item).resolution,
                           editor().GetBackGroundColour());
    };
    std::vector states { state() };
    const auto typed = [&] (const char* field, const char* value)
    {
        page.controller.selectTab (Tabs::editLayout);
        typeInto (view, field, value);
        store();
    };

    for (const auto& step : std::initializer_list<std::function<void()>> {
             [&] { typed ("Width", "700"); },
             [&]
             {
                 page.controller.selectTab (Tabs::browse);
                 pick ("Premiere");
                 press (view, "Apply");
             },
             [&] { typed ("Width", "500"); },
             [&]
             {
                 page.controller.selectTab (Tabs::editFont);
                 rows().press (rows().control<juce::Button> (rows().rowOf (layer()), "OnOffButton"));
             },
             [&] { typed ("Resolution", "300"); },
             [&] { player.globalMenuEvents (eSwapCheckerboardandReferenceImages, juce::ApplicationCommandTarget::InvocationInfo (0)); } })
    {
        juce::Thread::sleep (5);    // steps have times
        step();
        test::pumpPosted();
        // A step that changes nothing would make the later comparison worthless, as its state
        // could not be told from the one before.
        ASSERT_NE (state(), states.back());
        states.push_back (state());
    }

    // Six steps give seven states, numbered 0 to 6. The test stands at 6, so undo leads through 5
    // down to 0 and redo through 1 up to 6.
    for (const auto& [command, order] : { std::pair { eUndo, std::vector { 5, 4, 3, 2, 1, 0 } }, { eRedo, std::vector { 1, 2, 3, 4, 5, 6 } } })
        for (const int expected : order)
        {
            editor().giveAwayKeyboardFocus();
            player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0));
            test::pumpPosted();
            EXPECT_EQ (state(), states[(size_t) expected]);
        }
}

// Words, layers and applied fonts have histories of their own. "Redo" brought back what the user had taken back before he went on.
TEST_F (OpenPages, WhatWasTakenBackBeforeALaterStepStaysAway)
{
    const auto choose = [&] (int command)
    {
        // Spaces the commands as well as the steps by some milliseconds, so that no two of them
        // share a time.
        juce::Thread::sleep (5);    // steps have times
        editor().giveAwayKeyboardFocus();
        player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0));
        test::pumpPosted();
    };
    const auto state = [&]
    {
        return std::tuple (editor().getText(), textOf (*item).composition->GetLayerAt (0)->visible, item->productData->itemName);
    };
    const std::function<void()> steps[]
    {
        // The new transaction makes "ll" a step of its own. Otherwise it could join what was typed
        // before.
        [&] { editor().newTransaction(); editor().insertTextAtCursor ("ll"); },
        [&]
        {
            page.controller.selectTab (Tabs::editFont);
            rows().press (rows().control<juce::Button> (rows().rowOf (*textOf (*item).composition->GetLayerAt (0)), "OnOffButton"));
        },
        [&]
        {
            page.controller.selectTab (Tabs::browse);
            pick ("Riviera");
            press (view, "Apply");
        }
    };

    for (const int first : { 0, 1, 2 })
        for (const int second : { 0, 1, 2 })
        {
            // The trace number names the pair: 12 is the layer followed by the font, 20 the font
            // followed by the words. All nine pairs are tried, also those of one history with
            // itself.
            SCOPED_TRACE (first * 10 + second);
            edit (take (gala, { "Premiere" }, "Hi"));
            const auto start = state();
            steps[first]();
            EXPECT_NE (state(), start);
            choose (eUndo);
            EXPECT_EQ (state(), start);
            steps[second]();
            const auto end = state();

            // The first redo finds nothing, because the second step has replaced what was taken
            // back. After that there is exactly one step to go back and forth: undo gives the
            // start, redo the end, another redo changes nothing.
            for (const auto& [command, expected] : { std::pair { eRedo, end }, { eUndo, start }, { eRedo, end }, { eRedo, end },
                                                     { eUndo, start } })
            {
                choose (command);
                EXPECT_EQ (state(), expected);
            }
        }
}

// What the text shows, and what is being typed, stays with it; only "Cancel" gives it up.
TEST_F (OpenPages, KeepWhatTheyShowHoweverTheyAreLeft)
{
    auto& data = *KvDataModel::getInstance();
    // The batch list is made to consist of the item of this test, and the old function returns at
    // the end of the scope. The lambda asks for the item on each call, so it follows the new item
    // which edit brings in each pass.
    const juce::ScopedValueSetter batch (data.batchItems, decltype (data.batchItems) ([&] { return std::vector { item.get() }; }));
    const auto other = PictureFonts::take (gala, { "Glacier" }, "Ho");

    const std::pair<const char*, std::function<void()>> ways[]
    {
        { "OK",           [&] { store(); show (nullptr); } },
        { "Render",       [&] { store(); page.preview.RenderingProcessStarted(); view.setBatchSettings (nullptr); } },
        { "Save",         [&] { store(); } },
        { "another item", [&] { store(); show (other.get()); } },
        { "Cancel",       [&] { store(); show (nullptr); data.updateBatchWithOldValues(); } }
    };

    for (const auto& [name, open] : pages)
        for (const auto& [way, leave] : ways)
        {
            SCOPED_TRACE (String (name) + ", " + way);
            edit (PictureFonts::take (gala, { "Workshop", "Foundry" }, "Hi"));
            // "Cancel" restores the batch from this copy, so it has to be taken before the page is
            // opened. It is dropped again at the end of the pass, or the next one would go back to
            // a text of this one.
            data.storeBatchItemsCopy();
            const auto before = canvas();
            open();
            leave();
            test::pumpPosted();

            const auto after = canvas();
            // Both directions are checked at once: after "Cancel" the picture has to be the old
            // one, and after the other four ways it has to differ.
            EXPECT_EQ (difference (before, after) > 0, way != String ("Cancel"));
            // The item is saved and read back. A page that changed the canvas without storing its
            // work would pass the check above and fail here.
            EXPECT_EQ (difference (after, onCanvas (*reopened (*item))), 0) << "the canvas shows what is stored";
            data.clearBatchItemsCopy();
        }

    show (nullptr);
}

// Who could write in a layout that he only looks at would have two texts, and lose one of them.
TEST_F (OpenPages, TakeNothingForALayoutThatIsNotOpenYet)
{
    const auto choose = [&] (int command) { player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0)); };
    auto& tried = *test::find<TriedLayout> (player);
    auto& notice = named<juce::Label> (player, "Problem");

    // The flag tells whether the way opens the layout, and so replaces the text, or merely puts it
    // away. "OK below the list" counts as opening, though the button "Open" was never pressed.
    const std::tuple<const char*, std::function<void()>, bool> ways[]
    {
        { "Preview in Edit Window", [&] { press (view, "Preview in Edit Window"); }, false },
        { "Undo",                   [&] { choose (eUndo); }, false },
        { "Cancel",                 [&] { press (view, "Cancel"); }, false },
        { "saving",                 [&] { view.leaveOpenPage (PageLeft::beforeSaving); }, false },
        { "Open",                   [&] { press (view, "Open"); }, true },
        { "OK below the list",      [&] { store(); }, true }
    };

    for (const auto& [way, leave, opens] : ways)
    {
        SCOPED_TRACE (way);
        edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
        editor().insertTextAtCursor ("gh");
        item->outputSettings->saveLocation = "/posters";
        const auto own = canvas();
        const auto wasEdited = item->edited;
        editor().grabKeyboardFocus();
        openLayouts();
        ASSERT_TRUE (tried.isVisible());
        EXPECT_TRUE (notice.getText().contains ("\"Open\""));
        EXPECT_FALSE (formatter.isEnabled());
        // While a layout is shown, the own editor is taken out of the window altogether, and not
        // just covered. No key or click can then reach it by mistake.
        EXPECT_EQ (editor().getParentComponent(), nullptr);

        const auto calm = notice.findColour (juce::Label::textColourId);
        tried.grabKeyboardFocus();
        EXPECT_TRUE (tried.hasKeyboardFocus (false));
        // The key is reported as used, so it goes nowhere else, and the notice changes its colour
        // to point at "Open". Neither the canvas nor the mark of an edited item may change by this
        // or by the command that follows.
        EXPECT_TRUE (tried.keyPressed (juce::KeyPress ('A', {}, 'A')));
        EXPECT_NE (notice.findColour (juce::Label::textColourId), calm);
        choose (eSwapCheckerboardandReferenceImages);
        EXPECT_EQ (difference (own, canvas()), 0);
        EXPECT_EQ (item->edited, wasEdited);

        leave();
        EXPECT_FALSE (tried.isVisible());
        EXPECT_TRUE (editor().isShowing());
        EXPECT_EQ (editor().getText() == "High", ! opens);
        EXPECT_EQ (item->outputSettings->saveLocation, "/posters");

        // Opening is one step: a single undo brings back the own text with its looks. In the other
        // ways nothing was replaced, and undoing here would already take "gh".
        if (opens)
            choose (eUndo);

        EXPECT_EQ (difference (own, canvas()), 0);
        // The name of the file follows the words of the text, so after the return to "High" it has
        // to be "High" again and not the words of the layout.
        EXPECT_EQ (item->outputSettings->saveName, "High");
        choose (eUndo);
        EXPECT_EQ (editor().getText(), "Hi") << "it has its history";
        show (nullptr);
        // The first way switches the preview off, and this setting belongs to the user and not to
        // the item. The next pass needs it on, or the layout would not be shown.
        KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser = true;
    }
}

TEST_F (OpenPages, ShowTheLatePictureBehindALayoutThatIsTried)
{
    // Stands in for the editor's cached picture. It draws nothing and just notes when the editor
    // asks to be drawn again, which can't be read from the editor itself.
    struct Drawn : juce::CachedComponentImage
    {
        explicit Drawn (bool& a) : isAskedFor (a) {}
        void paint (juce::Graphics&) override                         {}
        // The assignment sets the flag and is the return value as well. With true, JUCE goes on
        // and repaints as usual.
        bool invalidateAll() override                                 { return isAskedFor = true; }
        bool invalidate (const juce::Rectangle<int>&) override        { return isAskedFor = true; }
        void releaseResources() override                              {}

        bool& isAskedFor;
    };

    edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
    openLayouts();
    auto& tried = model.getTriedLayout()->editor;
    tried.SetBackgroundStatus (imageBackground);
    tried.SetBackgroundImagePath (test::savePicture (Image (Image::RGB, 40, 30, true), "Paper").getFullPathName());
    test::pumpPosted();

    bool isDrawnAgain = false;
    tried.setCachedComponentImage (new Drawn (isDrawnAgain));
    // Tells that some late picture has arrived, as the decoder would. The text in the preview is
    // the tried layout at this moment, so the message has to get through to that one, too.
    media::lateMedia.sendChangeMessage ({});
    EXPECT_TRUE (test::pumpUntil ([&] { return isDrawnAgain; }));
    EXPECT_TRUE (tried.getBackground().image.isValid());
    tried.setCachedComponentImage (nullptr);
    press (view, "Cancel");
    show (nullptr);
}

// Who tries one after the other keeps more of them than of the steps before, and wants his own text back all the same.
TEST_F (OpenPages, UndoLeadsBackToTheOwnTextThroughAnyNumberOfFontsAndLayouts)
{
    const auto undo = [&] { player.globalMenuEvents (eUndo, juce::ApplicationCommandTarget::InvocationInfo (0)); };
    const auto applyFont = [&] (const char* name)
    {
        page.controller.selectTab (Tabs::browse);
        pick (name, RUiBrowserListBox::Choice::byDoubleClick);
    };
    const auto openLayout = [&]
    {
        openLayouts();
        press (view, "Open");
    };

    for (const bool areLayouts : { false, true })
    {
        edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
        editor().insertTextAtCursor ("gh");
        const auto own = canvas();
        applyFont ("Riviera");
        editor().insertTextAtCursor ("er");
        const auto worked = canvas();

        // Eight rounds of two make 16 fonts or layouts, more than the history has to keep. Two
        // different fonts take turns, so each step is a real change.
        for (int i = 0; i < 8; ++i)
            if (areLayouts)
            {
                openLayout();
                openLayout();
            }
            else
            {
                applyFont ("Glacier");
                applyFont ("Carnival");
            }

        int steps = 0;

        // Undo is repeated until the picture from before the rounds appears, for at most 20 times,
        // so a history that never gets there fails instead of running on. How many steps are
        // dropped is left open, but more than five have to be kept.
        for (; steps < 20 && difference (worked, canvas()) > 0; ++steps)
            undo();

        EXPECT_EQ (difference (worked, canvas()), 0);
        EXPECT_GT (steps, 5);
        EXPECT_EQ (editor().getText(), "Higher");
        // The first undo takes "er", the second the font Riviera. That leaves "High" with its
        // first looks, and one more undo leads to "Hi".
        undo();
        undo();
        EXPECT_EQ (editor().getText(), "High");
        EXPECT_EQ (difference (own, canvas()), 0);
        undo();
        EXPECT_EQ (editor().getText(), "Hi");
        show (nullptr);
    }
}

TEST_F (OpenPages, WhatIsTypedAfterALayoutWasOpenedFollowsItsWords)
{
    edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
    openLayouts();
    press (view, "Open");
    const auto words = editor().getText();
    ASSERT_TRUE (words.isNotEmpty() && words != "Hi");
    editor().insertTextAtCursor ("ab");
    // After opening, the caret has to stand at the end of the layout's words. A caret left at its
    // old place would put "ab" in the middle.
    EXPECT_EQ (editor().getText(), words + "ab");
}

// Otherwise he finds it in print. Another font, which has them, doesn't bring them back.
TEST_F (OpenPages, LettersThatAPastedTextHasLostStayNamed)
{
    edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
    const auto notice = [&] { test::pumpPosted(); return named<juce::Label> (player, "Problem").getText(); };
    const auto euro = String::charToString (0x20ac);
    editor().insertTextAtCursor (euro);
    EXPECT_TRUE (notice().contains (euro));
    // The single sign was typed and did nothing, which the user has seen. The next letter that
    // works therefore clears the notice.
    editor().insertTextAtCursor ("g");
    EXPECT_EQ (notice(), "") << "he has seen that the key does nothing";

    editor().newTransaction();
    // Two characters at once count as pasted. The "5" arrives and the other sign is lost, which is
    // easily overlooked, so the notice has to stay when "h" is typed and when another font is
    // applied.
    editor().insertTextAtCursor ("5" + euro);
    editor().newTransaction();
    editor().insertTextAtCursor ("h");
    EXPECT_TRUE (notice().contains ("without the character " + euro)) << notice();
    page.controller.selectTab (Tabs::browse);
    pick ("Riviera", RUiBrowserListBox::Choice::byDoubleClick);
    EXPECT_TRUE (notice().contains (euro)) << notice();

    // Takes back the font, the "h" and the "5", in that order. With the pasted text gone, the
    // notice has no reason left.
    for (int i = 0; i < 3; ++i)
        player.globalMenuEvents (eUndo, juce::ApplicationCommandTarget::InvocationInfo (0));

    EXPECT_EQ (editor().getText(), "Hig");
    EXPECT_EQ (notice(), "");
}

// Of a machine that has another system beside this one it is set right soon after the start.
TEST_F (OpenPages, RedoBringsWorkBackThoughTheClockWasSetBack)
{
    constexpr int hour = 3'600'000;
    const auto choose = [&] (int command) { player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0)); };
    edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
    // Hands out a step time one hour ahead. For the steps that follow, the real clock then lies
    // behind the last step, just as if it had been set back.
    nextStepTime (juce::Time::currentTimeMillis() + hour);
    editor().insertTextAtCursor ("gh");
    page.controller.selectTab (Tabs::browse);
    pick ("Riviera", RUiBrowserListBox::Choice::byDoubleClick);
    editor().newTransaction();
    editor().insertTextAtCursor ("er");
    const auto work = canvas();

    // Two undos take "er" and the font. If the order came from the bare clock, the steps would be
    // mixed up and two redos would not lead to the same picture.
    for (int i = 0; i < 2; ++i)
        choose (eUndo);

    EXPECT_EQ (item->productData->itemName, "Premiere");

    for (int i = 0; i < 2; ++i)
        choose (eRedo);

    EXPECT_EQ (difference (work, canvas()), 0);
}

TEST_F (OpenPages, UndoTakesBackAFontThatIsTriedFirst)
{
    edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
    const auto first = canvas();
    page.controller.selectTab (Tabs::browse);
    pick ("Riviera");
    press (view, "Apply");
    const auto own = canvas();
    page.controller.selectTab (Tabs::browse);
    pick ("Glacier");
    const auto tried = canvas();

    // Redo during a trial finds nothing and must not end it. Undo takes the trial, not the font
    // that was applied before, and redo brings the trial back. Only a second undo in a row reaches
    // the applied font.
    for (const auto& [command, expected] : { std::pair (eRedo, &tried), { eUndo, &own }, { eRedo, &tried }, { eUndo, &own },
                                                 { eUndo, &first } })
    {
        player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0));
        EXPECT_EQ (difference (*expected, canvas()), 0);
    }
}

// They have another history meanwhile, in which only the last of them are steps.
TEST_F (OpenPages, UndoGoesBackThroughAllWordsWhileTheyAreFormatted)
{
    // This lambda hides the function of the same name that presses buttons, which is why that one
    // is called with its class below.
    const auto press = [&] (PlayerCommand command) { player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0)); };
    const auto type = [&] (const char* words)
    {
        juce::Thread::sleep (5);    // steps have times
        editor().newTransaction();
        editor().insertTextAtCursor (words);
        return editor().getText();
    };

    for (const auto* panel : { "Over Under", "Jumble", "Power Scale" })
    {
        SCOPED_TRACE (panel);
        edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
        openLayouts();
        OpenPages::press (view, "Open");
        // The parts of one declaration are carried out from left to right, so the words of the
        // layout are read before "A" is typed.
        const auto layout = editor().getText(), first = type ("A");
        OpenPages::press (formatter, panel);
        const auto second = type ("B");

        // "B" was typed while the panel was open, "A" and the layout's words came before. Undo has
        // to cross that border without a break, and redo has to cross it in the other direction.
        for (const auto& [command, expected] : { std::pair (eUndo, &first), { eUndo, &layout }, { eRedo, &first }, { eRedo, &second } })
        {
            press (command);
            EXPECT_EQ (editor().getText(), *expected);
        }

        show (nullptr);
    }

    // Who leaves a panel open, and types on, has tried nothing.
    for (const auto* panel : { "Over Under", "Jumble" })
    {
        SCOPED_TRACE (panel);
        edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
        OpenPages::press (formatter, panel);
        const auto first = type ("A");
        type ("B");
        // Ends the formatting without "Apply" or "Cancel". As nothing was tried on the panel, "A"
        // and "B" must remain two steps, so one undo takes just the "B".
        player.endAdvancedFormatting();
        press (eUndo);
        EXPECT_EQ (editor().getText(), first);
        show (nullptr);
    }
}

// They are a single step with it, or of the text that comes back.
TEST_F (OpenPages, UndoBringsBackWordsThatWereTypedDuringATrialAlsoWhenTooMuchWasTakenBack)
{
    const auto undo = [&] { player.globalMenuEvents (eUndo, juce::ApplicationCommandTarget::InvocationInfo (0)); };
    const auto tryFont = [&] { page.controller.selectTab (Tabs::browse); pick ("Riviera"); };
    const auto jumble = [&] { press (formatter, "Jumble"); set (formatter, "RotationMax", 40); press (formatter.jumble, "Rotation"); };

    // Each entry has a name, the trial, and a way that takes back the trial together with the "gh"
    // typed during it. In the third one "Cancel" alone does both.
    const std::tuple<const char*, std::function<void()>, std::function<void()>> trials[]
    {
        { "a font", tryFont, [&] { press (view, "Cancel"); undo(); } },
        { "a jumble that was applied", jumble, [&] { press (formatter.jumble, "Apply"); undo(); } },
        { "a jumble that was cancelled", jumble, [&] { press (formatter.jumble, "Cancel"); } }
    };

    for (const auto& [name, tryIt, takeTooMuchBack] : trials)
    {
        SCOPED_TRACE (name);
        edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
        tryIt();
        editor().setCaretPosition (2);
        editor().insertTextAtCursor ("gh");
        takeTooMuchBack();
        EXPECT_EQ (editor().getText(), "Hi");
        // A new letter normally ends what redo has. What was taken back by mistake therefore has
        // to be reachable by undo from here on.
        editor().newTransaction();
        editor().insertTextAtCursor ("s");

        // How many steps lie between is left open, but five have to be enough. The loop stops at
        // once when "High" appears, since a further undo would lead past it.
        for (int step = 0; step < 5 && editor().getText() != "High"; ++step)
            undo();

        EXPECT_EQ (editor().getText(), "High");
        show (nullptr);
    }
}

TEST_F (OpenPages, KeepWhatWasChangedBesideATriedFont)
{
    const std::pair<const char*, std::function<void()>> ways[]
    {
        { "Preview in Edit Window", [&] { press (view, "Preview in Edit Window"); } },
        { "Cancel",                 [&] { press (view, "Cancel"); } },
        { "saving",                 [&] { view.leaveOpenPage (PageLeft::beforeSaving); } }
    };

    for (const auto& [way, leave] : ways)
    {
        SCOPED_TRACE (way);
        edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
        page.controller.selectTab (Tabs::browse);
        pick ("Riviera");
        // The words, the box, the colour and the file name are all changed during the trial. They
        // are the user's work and have to stay when the tried font goes.
        editor().insertTextAtCursor ("gh");
        changeCanvas();
        auto& output = dynamic_cast<LettrifyItemOutputSettings&> (*item->outputSettings);
        output.saveName = "Flyer";
        output.autoName = false;
        EXPECT_EQ (item->productData->itemName, "Riviera");
        // Gives a copy as it would be after the end of the trial, without ending it. It must agree
        // with what the real end leaves, so both go through the same checks. Once no trial is
        // open, the function returns null.
        const auto putBy = view.copyWithoutTrial();    // when the program can't end the trial
        ASSERT_NE (putBy, nullptr);
        leave();
        EXPECT_EQ (view.copyWithoutTrial(), nullptr);

        for (const auto* each : { item.get(), putBy.get() })
        {
            const auto& kept = textOf (*each).editor;
            EXPECT_EQ (each->productData->itemName, "Premiere");
            EXPECT_EQ (kept.getText(), "High");
            EXPECT_EQ (kept.getBox(), changedBox);
            EXPECT_EQ (kept.GetBackGroundColour(), juce::Colours::green);
            EXPECT_EQ (each->outputSettings->saveName, "Flyer");
        }

        EXPECT_FALSE (output.autoName);
        show (nullptr);
        KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser = true;
    }
}

// Its second click takes back the whole text, and comes at once when the first one seems to have done nothing.
TEST_F (OpenPages, TakeBackWhatIsTriedWhenCancelBelowTheBatchListIsTaken)
{
    for (const auto& [name, open] : pages)
    {
        SCOPED_TRACE (name);
        edit (PictureFonts::take (gala, { "Workshop", "Foundry" }, "Hi"));
        const auto before = canvas();
        open();

        if (String (name).startsWith ("Edit"))    // it has no "Cancel" of its own
            continue;

        // True means that something was taken back. The second call must return false, because its
        // caller would otherwise believe that there was still a page to leave.
        EXPECT_TRUE (view.leaveOpenPage());
        test::pumpPosted();
        EXPECT_EQ (difference (before, canvas()), 0);
        EXPECT_FALSE (view.leaveOpenPage());
    }
}

// "Cancel" lies beside "Apply", and the next letter ended the "Redo" that had what it took.
TEST_F (OpenPages, UndoBringsBackWhatWasCancelledAlsoWhenTheUserHasGoneOn)
{
    const auto cancelPanel = [&]
    {
        // The formatter has several such panels, and just the visible one is open. Searching
        // within it matters, as other parts have a "Cancel" of their own.
        const auto isOpen = [] (auto& c) { return dynamic_cast<AdvancedPanel*> (&c) != nullptr && c.isVisible(); };
        press (*test::findComponent (formatter, isOpen), "Cancel");
    };
    const auto cancelPage = [&] { press (view, "Cancel"); };

    const std::tuple<const char*, std::function<void()>, std::function<void()>> trials[]
    {
        { "Add Effect to Texture", [&]
            {
                openFor (SettingsMessage::addEffectToTexture, "CG_ImageFillEffect");
                auto& layer = *test::find<KvLayerComponent> (view);
                layer.effects.addEffect (Effect::getEffectByName ("ADBE Invert"));
                layer.notifyTarget (SettingsMessage::effectAdded);
            }, cancelPage },
        { "Power Scale", [&]
            {
                page.controller.selectTab (Tabs::editLayout);
                press (view, "Spanwick");
                type (view, "Width", "400");
            }, cancelPage },
        { "Power Scale of the letters", [&] { press (formatter, "Power Scale"); set (formatter, "ScaleDL", 50); }, cancelPanel },
        { "Jumble", [&] { press (formatter, "Jumble"); set (formatter, "RotationMax", 40); press (formatter.jumble, "Rotation"); }, cancelPanel }
    };

    for (const auto& [name, tryIt, cancel] : trials)
    {
        SCOPED_TRACE (name);
        edit (PictureFonts::take (gala, { "Workshop", "Foundry" }, "Hi"));
        const auto before = canvas();
        tryIt();
        test::pumpPosted();
        const auto tried = canvas();
        EXPECT_GT (difference (before, tried), 0);
        cancel();
        test::pumpPosted();
        EXPECT_EQ (difference (before, canvas()), 0);
        // The new letter starts a step of its own and ends what redo had. The first undo then
        // takes this "s", the second the "Cancel", which brings the trial back.
        editor().newTransaction();
        editor().insertTextAtCursor ("s");

        for (int step = 0; step < 2; ++step)
        {
            player.globalMenuEvents (eUndo, juce::ApplicationCommandTarget::InvocationInfo (0));
            test::pumpPosted();
        }

        EXPECT_EQ (difference (tried, canvas()), 0);
        show (nullptr);
    }
}

// He wants his own text back, and would lose all of it.
TEST_F (OpenPages, CancelTakesBackWhatStayedThoughItWasNeverApplied)
{
    const auto tryFont = [&] { page.controller.selectTab (Tabs::browse); pick ("Riviera"); };
    const auto clickTab = [&] { page.controller.selectTab (Tabs::editFont); };
    // Rendering stores the text and then shows it again. A trial thus stays in the text although
    // nobody pressed "Apply", and "Cancel" has to remember that.
    const auto render = [&] { store(); page.preview.RenderingProcessStarted(); show (item.get()); };
    const auto tryGradient = [&] { openFor (SettingsMessage::browseEffectLibrary, "Gradient_Effect"); chooseCell (1); };
    const auto jumble = [&] { press (formatter, "Jumble"); set (formatter, "RotationMax", 40); press (formatter.jumble, "Rotation"); };
    const auto nameFile = [&]
    {
        for (auto* name : { "Fly", "Flyer" })
        {
            juce::Thread::sleep (5);    // steps have times
            // The rules note the output settings at the start, and the guard finishes the step
            // when the scope ends, after the name was changed. Each of the two names is thus one
            // step.
            const juce::ScopeGuard step { PasteRules::keepOutputOf (*item) };
            item->outputSettings->saveName = name;
            dynamic_cast<NamedAfterText&> (*item->outputSettings).autoName = false;
        }
    };

    // The flag tells whether "Cancel" still has something to take back. It is true while the trial
    // merely stayed, also when the file was named since, and false once the user applied it,
    // opened it or went on writing.
    const std::tuple<const char*, std::function<void()>, bool> ways[]
    {
        { "a name for the file after a font", [&] { tryFont(); clickTab(); nameFile(); }, true },
        { "a name for the file after a jumble", [&] { juce::Thread::sleep (5); jumble(); render(); nameFile(); }, true },
        { "another tab after a font", [&] { tryFont(); clickTab(); }, true },
        { "a layout that was rendered", [&] { openLayouts(); render(); }, true },
        { "a gradient that was applied", [&] { tryGradient(); press (view, "Apply"); }, false },
        { "a jumble that was applied", [&] { jumble(); press (formatter.jumble, "Apply"); }, false },
        { "a font that was applied", [&] { tryFont(); press (view, "Apply"); }, false },
        { "a layout that was opened", [&] { openLayouts(); press (view, "Open"); }, false },
        { "work on it since", [&] { tryFont(); clickTab(); juce::Thread::sleep (5); editor().insertTextAtCursor ("er"); }, false }
    };

    for (const auto& [way, leave, takesBack] : ways)
    {
        SCOPED_TRACE (way);
        edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
        editor().insertTextAtCursor ("gh");
        const auto own = canvas();
        leave();
        test::pumpPosted();
        EXPECT_GT (difference (own, canvas()), 0);
        EXPECT_EQ (view.leaveOpenPage(), takesBack);
        test::pumpPosted();
        EXPECT_EQ (difference (own, canvas()) == 0, takesBack);
        // The name of the file is work of the user's own. It has to stay even where "Cancel" takes
        // the trial that came before it.
        EXPECT_EQ (item->outputSettings->saveName == "Flyer", String (way).startsWith ("a name"));
        EXPECT_FALSE (view.leaveOpenPage());
    }
}

TEST_F (OpenPages, CancelTakesBackWhatStayedWhenTheUserLookedAtAnotherItem)
{
    const auto other = PictureFonts::take (gala, { "Glacier" }, "Ho");

    for (const auto& [name, open] : pages)
    {
        // Pages that are tabs open again together with the text, so they are no trial that was
        // left behind. The others close when another item is shown.
        if (String (name).startsWith ("Edit") || name == String ("Browse"))    // the text opens on them again, as they are tabs
            continue;

        SCOPED_TRACE (name);
        edit (PictureFonts::take (gala, { "Workshop", "Foundry" }, "Hi"));
        editor().insertTextAtCursor ("gh");
        const auto own = canvas();
        juce::Thread::sleep (5);    // steps have times
        open();
        store();
        show (other.get());
        test::pumpPosted();
        // The item comes back with the trial still in it. The page on which it was made is gone,
        // so "Cancel" can rely only on what was kept with the text.
        show (item.get());
        EXPECT_GT (difference (own, canvas()), 0);

        EXPECT_TRUE (view.leaveOpenPage());
        test::pumpPosted();
        EXPECT_EQ (difference (own, canvas()), 0);
        EXPECT_FALSE (view.leaveOpenPage());
    }
}

TEST_F (OpenPages, ALayoutThatWasNeverOpenedDoesNotReplaceTheTextByOk)
{
    edit (PictureFonts::take (gala, { "Premiere" }, "Hi"));
    const auto own = canvas();
    openLayouts();
    // Says that the page is left by "OK", which puts the tried layout away and reports nothing to
    // take back. The same store without this call does open the layout, as another test here
    // shows.
    EXPECT_FALSE (view.leaveOpenPage (PageLeft::byOk));
    store();
    show (nullptr);
    EXPECT_EQ (difference (own, onCanvas (*item)), 0);
}

// As when the list is saved while the user looks for another one.
TEST_F (OpenPages, WhatIsOnlyTriedDoesNotReplaceWhatTheUserHas)
{
    const std::tuple<const char*, std::function<void()>, std::function<void()>> trials[]
    {
        { "Premiere", [&] { openFor (SettingsMessage::browseEffectLibrary, "Gradient_Effect"); }, [&] { chooseCell (1); } },
        { "Foundry", [&] { openFor (SettingsMessage::openTextureLibrary, "CG_ImageFillEffect"); }, [&] { chooseCell (2); } },
        { "Premiere", [&] { page.controller.selectTab (Tabs::browse); }, [&] { pick ("Riviera"); } }
    };

    for (const auto how : { PageLeft::beforeSaving, PageLeft::goingOn })
        for (const auto& [font, open, tryIt] : trials)
        {
            // Foundry lies in the folder Workshop and so needs a path of two names, while Premiere
            // lies at the top. The fonts are chosen for the effect that the page needs.
            edit (font == String ("Foundry") ? take (gala, { "Workshop", font }, "Hi") : take (gala, { font }, "Hi"));
            const auto before = canvas();
            open();
            SCOPED_TRACE (activeTab());
            // The page is open but nothing was tried yet, so there is nothing to end, and the page
            // stays for the trial that follows.
            EXPECT_FALSE (view.leaveOpenPage (how));
            tryIt();
            test::pumpPosted();

            // When the program can't end the trial.
            EXPECT_GT (difference (before, canvas()), 0);
            // The copy is saved and read back, which proves that it is complete. The lines around
            // it show that making it leaves the trial on the canvas alone.
            EXPECT_EQ (difference (before, onCanvas (*reopened (*view.copyWithoutTrial()))), 0);
            EXPECT_GT (difference (before, canvas()), 0);

            EXPECT_TRUE (view.leaveOpenPage (how));
            test::pumpPosted();
            EXPECT_EQ (difference (before, canvas()), 0);
            EXPECT_TRUE (page.tabs.showsMainTabs());
        }

    // A size is no look that he compares, whatever preset it comes from.
    page.controller.selectTab (Tabs::editLayout);
    press (view, "Spanwick");
    typeInto (view, "Width", "400");
    EXPECT_FALSE (view.leaveOpenPage (PageLeft::beforeSaving));
    store();
    EXPECT_EQ (editor().getCanvasWidth(), 400);
    type (view, "Width", "300");
    auto& presets = *test::find<PresetChooser> (page.tabs.getPage (SettingsMessage::scaleCanvas));
    // Choosing a preset fills in a size, just as typing does. Neither is a trial of looks, so
    // saving does not end it and the width of 300 stays.
    presets.onChoose ({ CanvasComponent::presetType, presets.getValue(), "Poster" });
    EXPECT_FALSE (view.leaveOpenPage (PageLeft::beforeSaving));
    EXPECT_EQ (editor().getCanvasWidth(), 300);
}

// He may have set each letter by itself, also with keys, which tell no panel.
TEST_F (OpenPages, WhatIsOnlyTriedOnLettersIsNotSavedUnlessTheUserHasWorkedBesideIt)
{
    using Key = juce::KeyPress;
    constexpr auto ctrl = juce::ModifierKeys::ctrlModifier, alt = juce::ModifierKeys::altModifier, shift = juce::ModifierKeys::shiftModifier;
    const auto jumble = [&] { press (formatter, "Jumble"); set (formatter, "RotationMax", 40); press (formatter.jumble, "Rotation"); };
    const auto reverse = [&] { press (formatter, "Over Under"); press (formatter, "Reverse"); };
    const auto scale = [&] { press (formatter, "Power Scale"); set (formatter, "ScaleDL", 50); };
    // Changes the space at the caret by a key alone. No panel is told of this, so the program has
    // to find out by itself that the letters were worked on.
    const auto kern = [&] { editor().setCaretPosition (2); editor().keyPressed (Key (Key::rightKey, ctrl | alt, 0)); };

    const auto nameFile = [&]
    {
        const juce::ScopeGuard step { PasteRules::keepOutputOf (*item) };
        item->outputSettings->saveName = "Flyer";
        dynamic_cast<NamedAfterText&> (*item->outputSettings).autoName = false;
    };

    // The flag tells whether the trial stays when the list is saved. Words, alignment and kerning
    // build on the tried letters and would be lost with them. A file name does not, so the trial
    // may go.
    const std::tuple<const char*, std::function<void()>, std::function<void()>, bool> ways[]
    {
        { "nothing else", jumble, [] {}, false },
        { "a name for the file", jumble, nameFile, false },
        { "words", jumble, [&] { editor().insertTextAtCursor ("Ho"); }, true },
        { "alignment", jumble, [&] { editor().keyPressed (Key ('r', ctrl | shift, 0)); }, true },
        { "kerning", reverse, kern, true },
        { "kerning before the next try", reverse, [&] { kern(); press (formatter, "Reverse"); }, true },
        { "kerning of scaled letters", scale, kern, true }
    };

    for (const auto& [way, tryIt, work, stays] : ways)
    {
        SCOPED_TRACE (way);
        edit (PictureFonts::take (gala, { "Riviera" }, "Hello"));
        const auto before = canvas();
        tryIt();
        work();
        test::pumpPosted();
        const auto tried = canvas();
        EXPECT_GT (difference (before, tried), 0);

        // When the program can't end the trial, as in a crash.
        const auto putBy = view.copyWithoutTrial();
        // There is no copy without the trial when the user has worked on top of it. Null then
        // means that the text is to be saved as it is.
        EXPECT_EQ (putBy == nullptr, stays);
        EXPECT_EQ (putBy != nullptr ? difference (before, onCanvas (*reopened (*putBy))) : 0, 0);
        EXPECT_EQ (difference (tried, canvas()), 0);

        EXPECT_FALSE (view.leaveOpenPage (PageLeft::beforeSaving));
        EXPECT_EQ (difference (before, canvas()) > 0, stays);

        // Saving has taken the trial off the canvas, but redo still has it. After that both kinds
        // of ways must show the picture that was tried.
        if (! stays)    // the user may have thought better of it
            player.globalMenuEvents (eRedo, juce::ApplicationCommandTarget::InvocationInfo (0));

        EXPECT_EQ (difference (tried, canvas()), 0);
    }
}

// Who lays one letter over another builds on the order that he had. "Reverse" replaces it.
TEST_F (TypeCard, LettersThatWereMovedOneByOneStayAtTheEnd)
{
    // "Move to Back" acts on the one selected letter and counts as work, so it stays. "Reverse"
    // sets the order of the whole text and is a trial, so it goes.
    for (const auto& [button, stays] : { std::pair ("Move to Back", true), { "Reverse", false } })
    {
        edit (take (gala, { "Riviera" }, "Hello"));
        editor().setHighlightedRegion (0, 5);
        set (formatter, "Tracking", -30);    // so that the letters overlap
        const auto before = rendered (*item);
        press (formatter, "Over Under");
        // Selects the third letter alone, counted from 0. Letters overlap because of the tracking
        // of -30, so a new order shows in the picture.
        editor().setHighlightedRegion (2, 1);
        press (formatter, button);
        EXPECT_GT (difference (before, rendered (*item)), 0);
        view.leaveOpenPage (PageLeft::beforeSaving);
        EXPECT_EQ (difference (before, rendered (*item)) > 0, stays);
    }
}

TEST_F (TypeCard, CancelOfTheCardBringsTheOldFontBack)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    const auto before = canvas();
    auto& data = *KvDataModel::getInstance();
    const juce::ScopedValueSetter batch (data.batchItems, decltype (data.batchItems) ([&] { return std::vector { item.get() }; }));
    data.storeBatchItemsCopy();

    page.controller.selectTab (Tabs::browse);
    choose (view, "Font Lister", "Tz Fonts Demo");
    pick ("Porcelain");
    press (view, "Apply");
    EXPECT_TRUE (textOf (*item).isSystemFont());

    // The card and the preview have to let go of the item before the old values return, as pages
    // still open would otherwise work on settings that are being replaced.
    view.setBatchSettings (nullptr);
    page.preview.setActiveItem (nullptr);
    data.updateBatchWithOldValues();
    data.clearBatchItemsCopy();
    // An empty refusal means that the item can be rendered. It could still be refused if the
    // installed font of the other library had left something behind.
    EXPECT_EQ (facade.refusal (*item), "");
    EXPECT_EQ (difference (before, canvas()), 0);
}

TEST_F (TypeCard, ALayoutIsOpenedInATabOfItsOwn)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    const auto before = canvas();
    page.controller.selectTab (Tabs::editLayout);

    for (const bool opens : { false, true })
    {
        press (view, "Open");
        EXPECT_EQ (page.tabs.getShown().tabs.size(), 1u);

        if (! opens)    // the folder stays open for the next visit
            pick ("Standard Layouts", RUiBrowserListBox::Choice::byDoubleClick);

        pick ("Grand Opening");
        press (view, opens ? "Open" : "Cancel");
        EXPECT_EQ (activeTab(), "Edit Layout");
        // The layout is 1600 wide and the own text 1000. The field has to follow whether the
        // layout was opened or put away.
        EXPECT_EQ (shown (view, "Width"), opens ? "1600" : "1000");
        EXPECT_EQ (difference (before, canvas()) == 0, ! opens);
    }
}

TEST_F (TypeCard, AVisitToALibraryIsOneStepOfTheHistory)
{
    edit (take (gala, { "Workshop", "Foundry" }, "Hi"));
    const auto before = canvas();

    for (const bool applies : { false, true })
    {
        press (fillWidget(), "Browse Library...");
        ASSERT_EQ (activeTab(), "Texture Library");

        // Two textures are tried in one visit. After "Apply" this makes a single step, and after
        // "Cancel" none, so undo never leads to a texture that was merely looked at.
        for (const int texture : { 1, 2 })
            chooseCell (texture);

        test::pumpPosted();
        EXPECT_GT (difference (before, canvas()), 1);
        press (view, applies ? "Apply" : "Cancel");
        EXPECT_EQ (activeTab(), "Edit Font");
        EXPECT_EQ (difference (before, canvas()) > 0, applies);
        EXPECT_EQ (item->GetUndoManager().getUndoDescriptions().size(), applies ? 1 : 0);
    }

    item->GetUndoManager().undo();
    test::pumpPosted();
    EXPECT_EQ (difference (before, canvas()), 0);
}

// It took words that stood behind the texture, and what followed on the page kept them away.
TEST_F (TypeCard, UndoOnThePageOfATextureLeavesTheWordsFromBefore)
{
    const auto undo = [&] { player.globalMenuEvents (eUndo, juce::ApplicationCommandTarget::InvocationInfo (0)); };
    edit (take (gala, { "Workshop", "Foundry" }, "Hi"));
    editor().setCaretPosition (2);
    editor().insertTextAtCursor ("gh");
    juce::Thread::sleep (5);    // steps have times
    EffectLibraryRequest request { nullptr, textOf (*item).composition->GetLayerAt (0)->GetEffectAt (0) };
    bool goesOn = true;
    page.controller.handleNotification (SettingsMessage::addEffectToTexture, &request, goesOn);
    // "gh" was typed before the page was opened. Undo finds no step that belongs to this page and
    // must not reach behind it, or the words would change beneath the trial.
    undo();
    EXPECT_EQ (editor().getText(), "High");

    editor().newTransaction();
    editor().insertTextAtCursor ("er");
    // With the preview off the text is hidden, so undo must not change words that can't be seen.
    // Pressing the button again shows the text, and the same undo then takes "er".
    press (view, "Preview in Edit Window");
    undo();
    EXPECT_EQ (editor().getText(), "Higher") << "it can't be seen";
    press (view, "Preview in Edit Window");
    undo();
    EXPECT_EQ (editor().getText(), "High");

    // After the page is closed, the words from before are within reach again, and undo takes the
    // "gh".
    press (view, "Apply");
    undo();
    EXPECT_EQ (editor().getText(), "Hi");
}

TEST_F (TypeCard, UndoFindsTexturesWhoseLibraryHasMoved)
{
    edit (take (gala, { "Workshop", "Foundry" }, "Hi"));
    const auto before = canvas();
    const auto place = getTextureFolder(), newPlace = test::temporaryFolder().getChildFile ("Moved textures");

    const auto move = [&] (const File& from, const File& to)
    {
        EXPECT_TRUE (from.moveFileTo (to) && Utilities::WritePathsToPreferences (Utilities::kTexturePath, to.getFullPathName()));
        // The counter tells caches of the library that their paths are out of date. It has to go
        // up after the preference was written, or they would read the old place again.
        ++libraryChanges;
        textOf (*item).setPreviewPath (*item->productData);
    };

    const std::function<void()> steps[]
    {
        [&] { press (fillWidget(), "Browse Library..."); chooseCell (2); },
        [&] { page.controller.selectTab (Tabs::browse); pick ("Timber"); }
    };

    for (auto& step : steps)
    {
        step();
        press (view, "Apply");
        EXPECT_GT (difference (before, canvas()), 1);

        move (place, newPlace);
        // The steps were recorded while the textures lay in the old folder. Undo has to look for
        // them in the new one, or the old texture would be missing from the picture.
        player.globalMenuEvents (eUndo, juce::ApplicationCommandTarget::InvocationInfo (0));
        test::pumpPosted();
        EXPECT_EQ (difference (before, canvas()), 0) << &step - steps;
        // The folder goes back for the next step and for other tests. The same function is used,
        // so preference and counter follow once more.
        move (newPlace, place);
    }
}

namespace
{
    constexpr auto openProbe = (VIDEOSETTINGS_MSG) 1999;

    // Works on an effect of its own, as the pages do that keep their changes back until "Apply".
    struct ProbePage : SettingsPage
    {
        String getTitle() const override            { return "Probe"; }
        // The page takes a copy and leaves the effect of the text alone. It holds the copy until
        // ResetBatchItemData drops it, which is how the test sees whether the page is still open.
        void RefreshComponent (KvBatchItemDS&, const EffectLibraryRequest& request) override    { own = request.effect->CreateCopy(); }
        void ResetBatchItemData() override          { own.reset(); }
        void openedEffectChanged() override         { ++changes; }

        std::unique_ptr<Effect> own;
        int changes = 0;
    };

    // A constant of the namespace, so the page is registered before the first test runs and can be
    // opened by its message like the built-in ones.
    const SettingsPage::Registration<ProbePage> probe { openProbe };
}

TEST_F (TypeCard, APageCanOpenAnotherAndGetsItsEffectBack)
{
    edit (take (gala, { "Workshop", "Foundry" }, "Hi"));
    const auto before = canvas();
    EffectLibraryRequest request { nullptr, textOf (*item).composition->GetLayerAt (0)->GetEffectAt (0) };
    bool goesOn = true;
    page.controller.handleNotification (openProbe, &request, goesOn);
    EXPECT_FALSE (goesOn);

    auto& lower = *test::find<ProbePage> (view);
    // The library is opened on the copy that the lower page owns, not on the effect of the text.
    // The copy thus has to stay alive while the upper page is open.
    request.effect = lower.own.get();
    lower.notifyTarget (SettingsMessage::openTextureLibrary, &request);
    ASSERT_EQ (activeTab(), "Texture Library");
    chooseCell (1);
    test::pumpPosted();
    // The lower page hears of a change that was made on the upper one, while the canvas stays as
    // it was, since the copy is not part of the text.
    EXPECT_GT (lower.changes, 0);
    EXPECT_EQ (difference (before, canvas()), 0);

    press (view, "Apply");
    EXPECT_EQ (activeTab(), "Probe");
    EXPECT_NE (lower.own, nullptr);
    // The first call leaves the lower page and drops its copy, the second finds nothing open. No
    // step is recorded, as the text itself never changed.
    EXPECT_TRUE (view.leaveOpenPage());    // as by "Cancel" below the batch list, which would else take back the whole text
    EXPECT_FALSE (view.leaveOpenPage());
    EXPECT_EQ (activeTab(), "Edit Font");
    EXPECT_EQ (lower.own, nullptr);
    EXPECT_TRUE (item->GetUndoManager().getUndoDescriptions().isEmpty());
}

// "Cancel" lies beside "Apply": "Redo" has what it took.
TEST_F (TypeCard, ATextureGetsEffectsOfItsOwn)
{
    edit (take (gala, { "Workshop", "Foundry" }, "Hi"));
    const auto before = canvas();
    EffectLibraryRequest request { nullptr, textOf (*item).composition->GetLayerAt (0)->GetEffectAt (0) };
    const auto choose = [&] (int command)
    {
        player.globalMenuEvents (command, juce::ApplicationCommandTarget::InvocationInfo (0));
        test::pumpPosted();
    };

    for (const bool applies : { false, true })
    {
        bool goesOn = true;
        page.controller.handleNotification (SettingsMessage::addEffectToTexture, &request, goesOn);
        auto& layer = *test::find<KvLayerComponent> (view);
        layer.effects.addEffect (Effect::getEffectByName ("ADBE Invert"));
        layer.notifyTarget (SettingsMessage::effectAdded);
        test::pumpPosted();
        const auto inverted = canvas();
        EXPECT_GT (difference (before, inverted), 1);

        press (view, "Preview in Edit Window");
        EXPECT_FALSE (editor().isVisible());
        test::picture (view, "type-texture-effects");
        press (view, applies ? "Apply" : "Cancel");
        EXPECT_TRUE (editor().isVisible());
        EXPECT_EQ (difference (before, canvas()) > 0, applies);

        // After "Cancel" one redo brings the trial back, after "Apply" it is there already. From
        // here on both passes are alike: the picture shows the effect, and one undo removes it.
        if (! applies)
            choose (eRedo);

        EXPECT_EQ (difference (inverted, canvas()), 0);
        choose (eUndo);
        EXPECT_EQ (difference (before, canvas()), 0);
    }

    // Who only looks keeps what "Redo" had.
    bool goesOn = true;
    page.controller.handleNotification (SettingsMessage::addEffectToTexture, &request, goesOn);
    // The page is opened and left without a change. That must not count as a step, or the redo
    // which is left from the loop would be lost.
    press (view, "Cancel");
    choose (eRedo);
    EXPECT_GT (difference (before, canvas()), 1);
}

TEST_F (TypeCard, TexturesOfAFlipFlopComeBackAfterCancel)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    auto& layer = *textOf (*item).composition->GetLayerAt (0);
    layer.AddEffect (Effect::getEffectByName ("Texture Flip Flop"), 0);
    const auto& flipFlop = static_cast<TextureFlipFlopEffect&> (*layer.GetEffectAt (0));
    // The last value is the swatch, and the first of them is meant. The library puts its texture
    // there and not into a fill of the layer.
    EffectLibraryRequest request { nullptr, layer.GetEffectAt (0), 0 };

    // The first pass tries the texture with the preview on, the second with it off. In both,
    // "Cancel" has to empty the swatch and redo has to fill it.
    for (const bool showsAtOnce : { true, false })
    {
        bool goesOn = true;
        page.controller.handleNotification (SettingsMessage::assignTextures, &request, goesOn);

        if (! showsAtOnce)
            press (view, "Preview in Edit Window");

        chooseCell (1);
        press (view, "Cancel");
        EXPECT_EQ (flipFlop.GetTextureFillEffectAtSwatch (0), nullptr);
        item->GetUndoManager().redo();
        EXPECT_NE (flipFlop.GetTextureFillEffectAtSwatch (0), nullptr);
        // Empties the swatch again for the next pass, which also expects it empty after "Cancel".
        item->GetUndoManager().undo();
    }

    KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser = true;
}

TEST_F (TypeCard, TheCanvasIsScaledOnAPageOfItsOwn)
{
    edit (take (gala, { "Riviera" }, "Hi"));
    const auto before = canvas();
    page.controller.selectTab (Tabs::editLayout);

    for (const bool applies : { false, true })
    {
        press (view, "Spanwick");
        EXPECT_EQ (activeTab(), "Power Scale");
        EXPECT_FALSE (formatter.isEnabled());

        // Two widths are tried one after the other. The second has to start from the original
        // canvas, and "Cancel" has to lead back to 1000 and not to 2000.
        for (const auto* width : { "2000", "500" })
            type (view, "Width", width);

        EXPECT_EQ (editor().getCanvasWidth(), 500);
        EXPECT_FALSE (editor().IsBBoxVisible());
        EXPECT_FALSE (editor().hasKeyboardFocus (true)) << "what is typed belongs to the page";
        test::picture (view, "type-power-scale");
        press (view, applies ? "Apply" : "Cancel");
        EXPECT_EQ (activeTab(), "Edit Layout");
        EXPECT_EQ (shown (view, "Width"), applies ? "500" : "1000");
        EXPECT_EQ (difference (before, canvas()) == 0, ! applies);
        EXPECT_TRUE (formatter.isEnabled());

        // What was cancelled stays within reach of redo, which gives 500 again. The undo after it
        // restores 1000, so the second pass starts from the same canvas as the first.
        if (! applies)
            for (const bool redoes : { true, false })
            {
                editor().doUndoRedo (redoes);
                EXPECT_EQ (editor().getCanvasWidth(), redoes ? 500 : 1000);
            }
    }
}

TEST_F (TypeCard, WhatIsTriedIsKeptByApplyAndUndoneByCancel)
{
    // Most of these try more than once before the panel is closed. "Cancel" has to take the whole
    // visit back in one go, and not just the last try.
    const std::pair<const char*, std::function<void()>> trials[]
    {
        { "Power Scale", [&] { set (formatter, "ScaleDL", 37); set (formatter, "ScaleDL", 70); } },
        { "Jumble",      [&]
                         {
                             set (formatter, "RotationMax", 40);
                             press (formatter.jumble, "Rotation");
                             press (formatter.jumble, "Font Size");
                         } },
        { "Over Under",  [&] { press (formatter, "Reverse"); } }
    };

    for (const auto& [name, tryIt] : trials)
    {
        SCOPED_TRACE (name);
        edit (take (gala, { "Riviera" }, "Hello"));
        editor().setHighlightedRegion (0, 5);
        // Over Under changes which letter lies on top. That is invisible while the letters stand
        // apart, so the test would see no difference.
        set (formatter, "Tracking", -30);    // so that the letters overlap
        const auto before = rendered (*item);

        for (const bool applies : { false, true })
        {
            press (formatter, name);
            auto& panel = *test::findComponent (formatter,
                                                [] (auto& c) { return dynamic_cast<AdvancedPanel*> (&c) != nullptr && c.isVisible(); });
            tryIt();
            test::picture (formatter, String ("type-") + name);
            const auto tried = rendered (*item);
            EXPECT_GT (difference (before, tried), 1);

            press (panel, applies ? "Apply" : "Cancel");
            EXPECT_FALSE (panel.isVisible());
            EXPECT_EQ (difference (before, rendered (*item)) > 0, applies);

            if (! applies)
                for (const bool redoes : { true, false })
                {
                    // True stands for redo. It has to bring back exactly what was tried, and the
                    // undo after it has to leave the text ready for the pass with "Apply".
                    editor().doUndoRedo (redoes);
                    EXPECT_EQ (difference (redoes ? tried : before, rendered (*item)), 0);
                }
        }
    }
}

TEST_F (TypeCard, CancelAlsoTakesBackATrialInWhichTheUserWorked)
{
    for (const bool types : { false, true })
    {
        edit (take (gala, { "Riviera" }, "Hello"));
        const auto before = rendered (*item);

        press (formatter, "Jumble");
        set (formatter, "RotationMax", 40);
        press (formatter.jumble, "Rotation");
        editor().setCaretPosition (5);
        // One pass writes a letter, the other moves a margin, both while the jumble is open.
        // "Cancel" takes this work too, and redo then has the trial and the work together.
        types ? editor().insertTextAtCursor ("!") : set (formatter, "Margin Left", 200);
        const auto after = rendered (*item);
        press (formatter.jumble, "Cancel");
        EXPECT_EQ (editor().getText(), "Hello");
        EXPECT_EQ (difference (before, rendered (*item)), 0);

        editor().doUndoRedo (true);
        EXPECT_EQ (difference (after, rendered (*item)), 0);
    }
}

// The text on which a font is tried is a copy, which must not be left in the midst of it.
TEST_F (TypeCard, ATriedFontEndsTheScalingOfLetters)
{
    edit (take (gala, { "Premiere" }, "Hi"));
    page.controller.selectTab (Tabs::browse);
    press (formatter, "Power Scale");
    // The mode belongs to the editor and not to its letters. If the copy on which Riviera is tried
    // took it over, the user would be left in a scaling that no open panel could end.
    ASSERT_EQ (editor().GetEditorMode(), CgTextEditor::scalingBox);
    pick ("Riviera");
    EXPECT_EQ (editor().GetEditorMode(), CgTextEditor::textEditing);
}

// Else the canvas would show another font than what is rendered.
TEST_F (TypeCard, CancelOfATrialKeepsTheFontThatWasTakenBackMeanwhile)
{
    const String usual ("Liberation Sans");
    auto next = take (gala, { "Riviera" }, "Hello");
    textOf (*next).setFont (juce::Font (usual, 40, juce::Font::plain));
    edit (std::move (next));
    page.controller.selectTab (Tabs::editLayout);
    auto& font = named<juce::ComboBox> (view, "Font");

    for (const bool applies : { false, true })
    {
        font.setText ("DejaVu Sans", juce::sendNotificationSync);
        press (formatter, "Jumble");
        set (formatter, "RotationMax", 40);
        press (formatter.jumble, "Rotation");
        editor().giveAwayKeyboardFocus();

        // The jumble came after the change of the font, so the first undo takes the jumble and
        // leaves DejaVu Sans. The second takes the font.
        for (const auto* expected : { "DejaVu Sans", "Liberation Sans" })    // the jumble was later
        {
            player.globalMenuEvents (eUndo, juce::ApplicationCommandTarget::InvocationInfo (0));
            EXPECT_EQ (font.getText(), expected);
        }

        press (formatter.jumble, applies ? "Apply" : "Cancel");
        // The panel remembers the letters from before the jumble, which were in DejaVu Sans.
        // Neither button may bring that font back, since it was undone while the panel was open.
        EXPECT_EQ (editor().GetCopyOfTextData().front()->getFont().getTypefaceName(), usual);
    }
}

// A family without "Regular" once came slanted.
TEST_F (TypeCard, TheChosenFontKeepsWeightAndSlantUnderTheNamesOfItsFamily)
{
    if (juce::Font::findAllTypefaceStyles ("URW Bookman").size() < 4)
        GTEST_SKIP() << "URW Bookman isn't installed";

    // This family calls its plain weight "Light" and its bold one "Demi". Going there has to find
    // the style that is meant, and going back has to return to the name with which the text began.
    for (const auto& [before, style] : { std::pair ("Regular", "Light"), { "Bold", "Demi" }, { "Italic", "Light Italic" } })
    {
        auto next = take (gala, { "Riviera" }, "Hello");
        textOf (*next).setFont (juce::Font ("Liberation Sans", before, 40));
        edit (std::move (next));
        page.controller.selectTab (Tabs::editLayout);

        for (const auto& [family, expected] : { std::pair ("URW Bookman", style), { "Liberation Sans", before } })
        {
            named<juce::ComboBox> (view, "Font").setText (family, juce::sendNotificationSync);
            EXPECT_EQ (textOf (*item).getFont().getTypefaceName(), family);
            EXPECT_EQ (textOf (*item).getFont().getTypefaceStyle(), expected);
        }
    }
}

// Each trial starts on a text with steps behind it and, after an undo, before it.
TEST_F (TypeCard, TrialsThatAreCancelledLeaveTheTextAsItWas)
{
    edit (take (gala, { "Premiere" }, "Big Top"));
    // The seed is fixed, so a failure comes again in the same round, whose number is printed.
    juce::Random random (20261227);

    const auto pickOne = [&] (auto... choices)
    {
        const std::array all { choices... };
        return all[(size_t) random.nextInt ((int) all.size())];
    };

    const auto words = [&] { return editor().GetTextElement()->toString(); };
    const auto looks = [&] { return textOf (*item).getPreset()->toString(); };
    const auto firstWords = words(), firstLook = looks();

    const auto everything = [&]
    {
        const auto settings = textOf (*item).GetXml (true);
        // The attribute can change between two reads without anything being edited, so it would
        // make equal texts look different.
        settings->getChildByName ("EditorSettings")->removeAttribute ("EditorBools");    // which tell of the blinking caret
        return settings->toString();
    };

    const auto cancelPanel = [&]
    {
        const auto isOpen = [] (auto& c) { return dynamic_cast<AdvancedPanel*> (&c) != nullptr && c.isVisible(); };
        press (*test::findComponent (formatter, isOpen), "Cancel");
    };

    const std::function<void()> trials[]
    {
        [&]
        {
            page.controller.selectTab (Tabs::browse);
            choose (view, "Apply Type Combo", pickOne ("Apply Look Only", "Apply Font Only", "Apply Both"));
            pick (pickOne ("Glacier", "Riviera", "Carnival"));
            press (view, "Cancel");
        },
        [&]
        {
            page.controller.selectTab (Tabs::editLayout);
            press (view, "Open");

            if (test::find<FontChooser> (view)->getModel().getItems()->size() == 1)
                pick ("Standard Layouts", RUiBrowserListBox::Choice::byDoubleClick);

            pick ("Grand Opening");
            press (view, "Cancel");
            // Goes back to the tab with the layer rows, since the main loop presses a button in
            // one of them every 40 rounds.
            page.controller.selectTab (Tabs::editFont);
        },
        [&]
        {
            press (formatter, "Jumble");
            set (formatter, "RotationMax", random.nextInt (90));
            press (formatter.jumble, pickOne ("Rotation", "Font Size", "Baseline"));
            cancelPanel();
        },
        [&]
        {
            press (formatter, "Power Scale");
            set (formatter, "ScaleDL", 40 + random.nextInt (100));
            cancelPanel();
        },
        [&]
        {
            press (formatter, "Over Under");
            press (formatter, pickOne ("Reverse", "Move to Back"));
            cancelPanel();
        }
    };

    const std::function<void()> edits[]
    {
        [&]
        {
            // nextInt gives values below its argument, so the 1 is added to let the caret also
            // stand behind the last letter.
            editor().setCaretPosition (random.nextInt (editor().getTotalNumChars() + 1));
            editor().insertTextAtCursor (pickOne ("a", "b ", "C"));
        },
        [&] { editor().setHighlightedRegion (0, random.nextInt (5)); editor().SetTracking (random.nextFloat(), false, true); },
        [&] { editor().setHighlightedRegion (random.nextInt (5), 1); editor().insertTextAtCursor ({}); },
        [&] { editor().doUndoRedo (false); }
    };

    for (int number = 0; number < 200; ++number)
    {
        editor().newTransaction();
        edits[random.nextInt ((int) std::size (edits))]();

        // Hides or shows the layer in rounds 0, 40, 80, 120 and 160. This puts steps of the other
        // history between those of the words.
        if (number % 40 == 0)
            rows().press (rows().control<juce::Button> (rows().rowOf (rows().layer (0)), "OnOffButton"));

        test::pumpPosted();
        // The picture of the state is taken after pending messages were delivered. Otherwise the
        // trial would be blamed for a change which the edit had posted.
        const auto before = everything();
        const auto caret = editor().getCaretPosition();
        trials[random.nextInt ((int) std::size (trials))]();
        ASSERT_EQ (everything(), before) << number;
        ASSERT_EQ (editor().getCaretPosition(), caret) << number;
    }

    editor().newTransaction();
    edits[0]();    // what was cancelled last would come back
    const auto lastWords = words(), lastLook = looks();

    for (const bool redoes : { false, true })
    {
        for (int step = 0; step < 1000; ++step)    // what was cancelled is among them
            editor().doUndoRedo (redoes);

        // The words have their own history, which the loop above has run through. What the layers
        // and fonts recorded is taken back or redone here, until the manager reports that nothing
        // is left.
        while (redoes ? item->GetUndoManager().redo() : item->GetUndoManager().undo()) {}

        EXPECT_EQ (words(), redoes ? lastWords : firstWords);
        EXPECT_EQ (looks(), redoes ? lastLook : firstLook);
    }
}

TEST_F (TypeCard, MarginsMoveTheTextUntilTheyAreReset)
{
    edit (take (gala, { "Riviera" }, "Hi"));
    const auto before = rendered (*item);
    set (formatter, "Margin Left", 200);
    EXPECT_GT (difference (before, rendered (*item)), 20);
    // The same margin has a second field in the tool bar. It has to show the new number although
    // the other one was used.
    EXPECT_EQ (test::find<ToolBarTextFormatter> (player)->leftMargin.getValue(), 200);

    press (formatter, "ResetMargin");
    EXPECT_EQ (difference (before, rendered (*item)), 0);

    editor().setIndents (60, 40, 90, true);    // as on a canvas that was scaled
    // Only the left indent is replaced. The right one of 40 and the top one of 90 have to stay,
    // even though they differ from the left.
    set (formatter, "Margin Left", 50);
    float left = 0, right = 0, top = 0;
    editor().GetIndents (left, right, top);
    EXPECT_EQ (std::tuple (left, right, top), std::tuple (50, 40, 90));
}

TEST_F (TypeCard, FormattersShowWhatTheSelectionShares)
{
    edit (take (gala, { "Riviera" }, "abc"));
    editor().setHighlightedRegion (0, 1);
    set (formatter, "Baseline", 5);
    set (formatter, "ScaleX", 10);
    // Asks for the letter before position 1, which is the selected "a". A baseline of 5 is 5 % of
    // the glyph size, and it is negative because y grows downwards and the letter moves up.
    EXPECT_NEAR (editor().GetCgFontAt (1).GetBaselineY(), -0.05 * textOf (*item).getGlyphSize(), 0.01);
    EXPECT_NEAR (editor().GetCgFontAt (1).getHeight(), 0.13 * textOf (*item).getGlyphSize(), 0.01);
    // The field named ScaleX changes the height of the letter here. The horizontal scale stays 1,
    // so the letter grows in proportion.
    EXPECT_EQ (editor().GetCgFontAt (1).getHorizontalScale(), 1);

    editor().setHighlightedRegion (0, 3);
    test::pumpPosted();
    // The three letters now differ in their baseline, so the field is empty rather than showing
    // the value of one of them. Their tracking is the same and is shown. Kerning can't be set
    // while several letters are selected.
    EXPECT_EQ (formatter.baseline.getText(), "");
    EXPECT_EQ (formatter.tracking.getText(), "0.0");
    EXPECT_FALSE (formatter.kerning.isEnabled());

    press (player, "Text Edit Mode");
    EXPECT_EQ (editor().GetEditorMode(), CgTextEditor::movingBox);
    EXPECT_FALSE (formatter.tracking.isEnabled());
    // The justification belongs to the whole text, so its button has to work also in the mode in
    // which single letters can't be formatted.
    press (player, "Right Justification");
    EXPECT_EQ (editor().GetJustification(), juce::Justification (juce::Justification::right));
}

TEST_F (TypeCard, ACanvasThatIsHalvedWithLinkedSidesKeepsTheTextWhole)
{
    edit (take (gala, { "Riviera" }, "Big Top Tonight"));
    const auto whole = canvas();
    const auto expected = whole.rescaled (500, 500, juce::Graphics::highResamplingQuality);
    // An exclamation mark is written and cut out again before scaling. It exists in the history
    // alone and has to come through the scaling there.
    editor().setCaretPosition (15);
    editor().insertTextAtCursor ("!");
    editor().newTransaction();
    editor().setHighlightedRegion (15, 1);
    editor().cut();
    page.controller.selectTab (Tabs::editLayout);
    press (view, "Constrain Proportions");
    type (view, "Width", "500");

    EXPECT_FALSE (editor().textOverflows());
    // Letters drawn at half the size never match a picture that was scaled down pixel by pixel, so
    // a small difference is allowed.
    EXPECT_LT (difference (expected, canvas()), 30);
    EXPECT_EQ (textOf (*item).canvasPreset, "Custom");

    // Its size comes back before the letters that were deleted earlier.
    EXPECT_TRUE (editor().doUndoRedo (false));
    test::pumpPosted();
    EXPECT_EQ (difference (whole, canvas()), 0);
    EXPECT_EQ (shown (view, "Width"), "1000");
    EXPECT_TRUE (editor().doUndoRedo (false));
    EXPECT_EQ (editor().getText(), "Big Top Tonight!");
    // Position 16 lies behind the "!" that has come back. It has to be as high as the first
    // letter, and not keep the size for the halved canvas.
    EXPECT_EQ (editor().GetCgFontAt (16).getHeight(), editor().GetCgFontAt (1).getHeight());
}

// Its package also shows the look alone, for machines without the font.
TEST_F (TypeCard, ALookOfAnInstalledFontIsSavedWithAllItsPictures)
{
    edit (take ("Tz Fonts Demo", { "Porcelain" }, "Hi"));
    // One answer is used for each window, in the order in which they open. The second window is
    // the progress, so any question in between would meet the wrong answer and fail.
    const Answers user ({ naming ("Teacup"), [] (juce::Component& progress) { EXPECT_EQ (progress.getName(), "Korvane 3 - Progress"); } });
    press (view, "Save As New Font");

    const auto saved = juce::File (std::getenv ("KORVANE_ROOT")).findChildFiles (juce::File::findFiles, true, "Teacup.myfont");
    ASSERT_EQ (saved.size(), 1);
    QFFileReader package;
    ASSERT_TRUE (package.LoadFile (saved[0].getFullPathName()));
    // A text that draws an installed font has to bring this picture with it, because a machine
    // without the font could not draw it anew.
    EXPECT_TRUE (package.Describe ("FlatPreview.jpg", QFFContentType::preview).has_value());
}

// A list that a stranger sent can name any picture of the user's. Those of a layer that stands back, or of an effect on the whole text, may
// go up to the community without ever having been seen.
TEST_F (TypeCard, NoPictureIsPackedUnseen)
{
    const auto picture = test::savePicture (Image (Image::RGB, 64, 64, true), "Passport");

    for (const bool isOnWholeText : { true, false })
    {
        auto next = take (gala, { "Palazzo" }, "Hi");
        auto& text = textOf (*next);
        auto& alternative = *text.composition->GetLayerAt (1);
        // The test depends on a second layer that stands back for the first one. If the font
        // changed and had none, the picture would be in plain sight and the test would prove
        // nothing.
        ASSERT_TRUE (text.alternateSets.GetNumOfAlternateLayerFor (0) == 2 && ! alternative.visible);
        auto effect = Effect::getEffectByName ("Pattern Fill");
        Fill::of (effect.get())->set (picture.getParentDirectory().getFullPathName(), picture.getFileName());
        isOnWholeText ? text.editor.AddEffect (std::move (effect), 0) : alternative.AddEffect (std::move (effect));
        edit (std::move (next));

        bool isShown = false;
        const Answers user ({ [] (juce::Component& window)
        {
            // With this pressed, layers that stand back are packed as well, so a picture in one of
            // them has to be shown to the user first.
            press (window, "Discard Hidden Layers");
            naming ("Sunshade") (window);
        }, [&] (juce::Component& window)
        {
            // A second window that offers the name "Passport" is the one that shows the picture.
            // It does not appear if the picture is packed without a word.
            isShown = named<juce::TextEditor> (window, "FontName").getText() == "Passport";
            // Index 0 is the window on top, 1 the one below it. The lower one is looked up before
            // the upper one closes, as the numbers shift then.
            auto* windowBelow = juce::Component::getCurrentlyModalComponent (1);
            Answers::click ("Cancel") (window);
            Answers::click ("Cancel") (*windowBelow);
        } });
        press (view, "Save As New Font");
        EXPECT_TRUE (isShown) << isOnWholeText;
    }
}

TEST_F (TypeCard, ALookWithAPictureOfOnesOwnIsSavedThroughTheWindows)
{
    edit (take (gala, { "Workshop", "Foundry" }, "Hi"));
    Image own (Image::RGB, 64, 64, true);
    own.clear ({ 32, 64 }, juce::Colours::blue);
    const auto picture = test::savePicture (own, "Oak");    // the name of a texture of the library

    type (fillWidget(), "Custom File Label", picture.getFullPathName().toRawUTF8());
    test::pumpPosted();

    const auto afterwards = [] (Answers::Answer first, const char* name) -> Answers::Answer
    {
        return [=] (juce::Component& message)
        {
            // The message lies over the window that caused it. The window is found first, then the
            // message is answered, and then the window gets a better name.
            auto* window = juce::Component::getCurrentlyModalComponent (1);
            first (message);
            naming (name) (*window);
        };
    };

    const auto isDrawn = [] (juce::Component& progress) { EXPECT_EQ (progress.getName(), "Korvane 3 - Progress"); };

    // Its drive goes while the user thinks of a name.
    {
        const auto away = picture.getSiblingFile ("Away.png");
        const Answers user ({ naming ("Sunshade"), [&] (juce::Component& window)
                              {
                                  // The file disappears after its window has opened and before the
                                  // name is confirmed. The save has to report this, and the file
                                  // is moved back below for the next attempt.
                                  EXPECT_TRUE (picture.moveFileTo (away));
                                  naming ("Ash") (window);
                              }, test::saying ("The preset cannot be saved. The picture "), Answers::click ("Cancel") });
        press (view, "Save As New Font");
        ASSERT_TRUE (away.moveFileTo (picture));
    }

    {
        // The answers follow the windows: a blank name is refused, then "Sunshade" is accepted;
        // for the picture "Oak" is refused because the library has it, then "Canvas Bands" is
        // accepted; the progress comes last.
        const Answers user ({ naming (" ", "type-save-font"), afterwards (test::saying ("Please enter a valid Font Name."), "Sunshade"),
                              naming ("Oak", "type-save-texture"),
                              afterwards (test::saying ("Name 'Oak' already exists"), "Canvas Bands"), isDrawn });
        press (view, "Save As New Font");
    }

    page.controller.selectTab (Tabs::editLayout);
    {
        const Answers user ({ naming ("Kiosk", "type-save-layout"), isDrawn });
        press (view, "Save");
    }

    const auto original = rendered (*item);
    // After the save the text itself uses the picture in the library, under its new name. The
    // user's own file is no longer needed for it.
    EXPECT_EQ (Fill::allOf (*textOf (*item).composition).at (0).getFile().getFileNameWithoutExtension(), "Canvas Bands");
    EXPECT_EQ (difference (original, rendered (*take (gala, { "My Tz Fonts", "Sunshade" }, "Hi"))), 0);
    EXPECT_EQ (difference (original, rendered (*reopened (*take ("Font Layouts", { "My Layouts", "Kiosk" })))), 0);

    // Without a question this time
    editor().setText ("Ho");
    press (view, "Save");
    EXPECT_EQ (textOf (*take ("Font Layouts", { "My Layouts", "Kiosk" })).editor.getText(), "Ho");
    // The picture was added to the library that the other tests use, too. It is removed so that
    // they don't find one more.
    Fill::allOf (*textOf (*item).composition).at (0).getFile().deleteFile();
}

TEST_F (TypeCard, AnswersOutlastASaveThatFails)
{
    auto next = take (gala, { "Workshop", "Foundry" }, "Hi");
    // Refers to the fill inside the text and not to a copy of its path. It is asked again after
    // the save and then names the file in the library.
    const auto fill = Fill::allOf (*textOf (*next).composition).at (0);
    const auto picture = test::savePicture (Image (Image::RGB, 64, 64, true), "Bark");
    fill.set (picture.getParentDirectory().getFullPathName(), picture.getFileName());

    for (auto* layer : textOf (*next).composition->GetAllLayers())
        layer->visible = false;

    edit (std::move (next));
    KvStateManager::getInstance()->setBatchAltered (false);

    const auto saveWithOtherLayers = [] (juce::Component& window)
    {
        press (window, "Discard Hidden Layers");
        Answers::click ("Save") (window);
    };
    // "Discard Hidden Layers" is pressed on each of the two visits, so the second save takes the
    // opposite choice. The name of the picture is asked for just once, as the answer from the
    // failed save is still known.
    const Answers user ({ [&] (auto& window) { named<juce::TextEditor> (window, "FontName").setText ("Sunshade"); saveWithOtherLayers (window); },
                          naming ("Bark of an oak"), test::saying ("No layer of the letters is visible"), saveWithOtherLayers,
                          [] (juce::Component& progress) { EXPECT_EQ (progress.getName(), "Korvane 3 - Progress"); } });
    press (view, "Save As New Font");
    EXPECT_NO_THROW (find (gala, { "My Tz Fonts", "Sunshade" }));
    EXPECT_EQ (PresetUtilities::getShownName (fill.getFile()), "Bark of an oak");
    EXPECT_TRUE (KvStateManager::getInstance()->isBatchAltered()) << "a saved list names the picture";
    fill.getFile().deleteFile();
}

// The clock of the mouse stands still while the computer sleeps.
static void clickAfterSleep (juce::Component& button)
{
    // The event goes to the window's peer, as one from the system would, so its place has to be
    // converted from the button to the window.
    auto& peer = *button.getPeer();
    const auto place = peer.globalToLocal (button.localPointToGlobal (juce::Point (9.0f, 9.0f)));
    const auto time = (juce::Time::getCurrentTime() - juce::RelativeTime::hours (8)).toMilliseconds();

    // The mouse arrives without a button, presses the left one and lets it go. All three events
    // carry a time eight hours in the past.
    for (const int buttons : { 0, (int) juce::ModifierKeys::leftButtonModifier, 0 })
        peer.handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse, place, buttons, 0, 0, time);
}

TEST_F (TypeCard, ASecondClickOnSaveDoesNotPassByTheUsersPicture)
{
    edit (take (gala, { "Workshop", "Foundry" }, "Hi"));
    type (fillWidget(), "Custom File Label", test::savePicture (Image (Image::RGB, 64, 64, true), "Own").getFullPathName().toRawUTF8());
    test::pumpPosted();

    bool isSeen = false;
    const Answers user ({ naming ("Twice"), [&] (auto& window)
                          {
                              // The window for the picture opens where the first one stood, and
                              // the second half of a double click hits the same spot. It has to be
                              // ignored, as the user has not seen this window yet.
                              test::clickAt (named<juce::Button> (window, "Save"), 9, 9);
                              isSeen = window.isCurrentlyModal();

                              if (! isSeen)
                                  return;

                              auto* first = juce::Component::getCurrentlyModalComponent (1);
                              // A later click has to work even though its time lies before the
                              // opening of the window. It is repeated until the window has been
                              // visible long enough to accept it.
                              EXPECT_TRUE (test::pumpUntil ([&]
                              {
                                  clickAfterSleep (named<juce::Button> (window, "Cancel"));
                                  return ! window.isCurrentlyModal (false);
                              }));
                              window.exitModalState (0);    // if it didn't, the test ends all the same

                              for (int i = 0; i < 2; ++i)    // to that one the last click is new, too
                                  Answers::click ("Cancel") (*first);
                          } });
    press (view, "Save As New Font");
    EXPECT_TRUE (isSeen);
}

TEST_F (TypeCard, WhatWasTypedForPicturesOutlastsACancel)
{
    std::vector pictures { EffectSaveInfo::of (juce::File ("/a/Oak.png")), EffectSaveInfo::of (juce::File ("/a/Elm.png")) };
    const Answers user ({ [] (juce::Component& window)
                          {
                              auto& name = named<juce::TextEditor> (window, "FontName");
                              name.setText ("Boards");
                              EXPECT_TRUE (test::pumpUntil ([&]
                              {
                                  // Calls the handler directly and repeats it until the second
                                  // picture is shown, because the button does nothing while the
                                  // window is new.
                                  named<juce::Button> (window, "Save").onClick();    // "Next", once the window was seen
                                  return name.getText() == "Elm";
                              }));
                              name.setText ("Planks");
                              window.exitModalState (0);
                          } });
    // False tells that the user left without saving. Both names are in the list all the same: the
    // one that was confirmed by "Next" and the one that just stood in the field.
    EXPECT_FALSE (SavePanel::describeTextures (pictures, {}));
    EXPECT_EQ (pictures[0].name, "Boards");
    EXPECT_EQ (pictures[1].name, "Planks");
}

TEST_F (TypeCard, ACopyReplacesTheLayoutOfItsOriginalOnlyWhenTheUserWantsThat)
{
    const auto wordsOf = [&] (const char* layout) { return textOf (*take ("Font Layouts", { "My Layouts", layout })).editor.getText(); };
    const auto isDrawn = [] (juce::Component& progress) { EXPECT_EQ (progress.getName(), "Korvane 3 - Progress"); };
    edit (take (gala, { "Riviera" }, "One"));
    page.controller.selectTab (Tabs::editLayout);
    {
        const Answers user ({ naming ("Poster"), isDrawn });
        press (view, "Save");
    }

    const auto original = item->createCopy();
    // The copy still knows the layout of its original, but it is another text. Saving it must
    // therefore ask before "Poster" is replaced, and "No" leads to a name of its own.
    edit (item->createCopy());
    page.controller.selectTab (Tabs::editLayout);
    editor().setText ("Two");
    {
        const Answers user ({ test::saying ("Do you want to replace the layout 'Poster'", "No"), naming ("Flyer"), isDrawn });
        press (view, "Save");
    }
    EXPECT_EQ (wordsOf ("Poster"), "One");
    EXPECT_EQ (wordsOf ("Flyer"), "Two");

    edit (original->createCopy());
    page.controller.selectTab (Tabs::editLayout);
    editor().setText ("Three");
    {
        const Answers user ({ test::saying ("Do you want to replace the layout 'Poster'", "Yes"), isDrawn });
        press (view, "Save");
    }
    EXPECT_EQ (wordsOf ("Poster"), "Three");

    // The same text again. Another computer has brought a newer version of the layout.
    const auto package = textOf (*item).layout.file;
    // The file is now newer than what this text knows of it. The question has to come once more,
    // and after "Yes" the text knows the new version, so the last save asks nothing.
    ASSERT_TRUE (package.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::minutes (1)));
    editor().setText ("Four");
    {
        const Answers user ({ test::saying ("Do you want to replace the layout 'Poster'", "Yes"), isDrawn });
        press (view, "Save");
    }
    {
        const Answers user ({ isDrawn });
        press (view, "Save");
    }
    EXPECT_EQ (wordsOf ("Poster"), "Four");
}

TEST_F (TypeCard, AfterUndoOfTheWordsOfALayoutItIsReplacedOnlyWhenTheUserWantsThat)
{
    const auto isDrawn = [] (juce::Component& progress) { EXPECT_EQ (progress.getName(), "Korvane 3 - Progress"); };
    edit (take (gala, { "Riviera" }, "One"));
    page.controller.selectTab (Tabs::editLayout);

    for (const auto* name : { "Invitation", "Thanks" })
    {
        editor().setText (name);
        const Answers user ({ naming (name), isDrawn });
        press (view, "Save as new Layout");
    }

    // The words go back to "Invitation", while the text is still bound to "Thanks", the layout
    // that was saved last. A plain save would put the wrong words there, so it has to ask.
    editor().onUndo (false);
    editor().setText ("Invitation!");
    const Answers user ({ test::saying ("Do you want to replace the layout 'Thanks'", "No"), naming ("Third"), isDrawn });
    press (view, "Save");
    EXPECT_EQ (textOf (*take ("Font Layouts", { "My Layouts", "Thanks" })).editor.getText(), "Thanks");
}

TEST_F (TypeCard, SavingReplacesNeitherAProtectedLayoutUnaskedNorTheUsersLink)
{
    const auto wordsOf = [&] (const char* layout) { return textOf (*take ("Font Layouts", { "My Layouts", layout })).editor.getText(); };
    const auto isDrawn = [] (juce::Component& progress) { EXPECT_EQ (progress.getName(), "Korvane 3 - Progress"); };
    const auto save = [&] (std::vector<Answers::Answer> answers, const char* words)
    {
        editor().setText (words);
        const Answers user (std::move (answers));
        press (view, "Save");
    };
    edit (take (gala, { "Riviera" }, "One"));
    page.controller.selectTab (Tabs::editLayout);
    save ({ naming ("Poster"), isDrawn }, "One");
    ASSERT_TRUE (textOf (*item).layout.file.setReadOnly (true));
    save ({ test::saying ("The layout 'Poster' is protected against changes"), naming ("Poster"),
            [] (juce::Component& question)
            {
                // The window for the name lies below the question. It is fetched before "No"
                // closes the question and then gets another name.
                auto& window = *juce::Component::getCurrentlyModalComponent (1);
                test::saying ("This Layout already exist and is protected against changes", "No") (question);
                naming ("Flyer") (window);
            }, isDrawn }, "Two");
    EXPECT_EQ (wordsOf ("Poster"), "One");
    EXPECT_EQ (wordsOf ("Flyer"), "Two");

    const auto flyer = textOf (*item).layout.file, synced = test::temporaryFolder().getChildFile ("Flyer.tzlayout");
    // The layout is moved elsewhere and a link takes its place, as programs do that keep folders
    // in step. Saving has to write to the target and leave the link.
    ASSERT_TRUE (flyer.moveFileTo (synced) && synced.createSymbolicLink (flyer, false));
    save ({ isDrawn }, "Three");
    EXPECT_TRUE (PresetUtilities::ChangeInfo (flyer, [] (auto& info) { info.setAttribute ("description", "for May"); }));
    EXPECT_TRUE (flyer.isSymbolicLink());
    EXPECT_EQ (wordsOf ("Flyer"), "Three");
    // Reads the target directly. The description has to be in there, which shows that the change
    // of the details went through the link as well.
    EXPECT_EQ (TextureImporter (synced).getInfo().getStringAttribute ("description"), "for May");

    // An archive has exchanged the link. Whoever reads only the layout's name takes the other one for it.
    const auto other = synced.getSiblingFile ("Other.tzlayout");
    const auto place = "leads to " + other.getFullPathName();
    // The link now leads to a second copy with an old date. The name is the same but the target is
    // not, so the question has to say where the link leads before anything is overwritten.
    ASSERT_TRUE (synced.copyFileTo (other) && other.setLastModificationTime (juce::Time (2020, 1, 1, 0, 0)) && flyer.deleteFile()
                 && other.createSymbolicLink (flyer, false));
    save ({ test::saying (place, "No"), naming ("Flyer"), test::saying (place, "Yes"), isDrawn }, "Of another place");
    EXPECT_EQ (wordsOf ("Flyer"), "Of another place");
    EXPECT_TRUE (flyer.isSymbolicLink());

    // The drive is away.
    ASSERT_TRUE (other.moveFileTo (other.getSiblingFile ("away")));
    // The target was renamed, so the link leads nowhere. The save must not turn the link into a
    // plain file; it reports that the target can't be found.
    save ({ naming ("Flyer"), test::saying ("This Layout already exist", "Yes"), test::saying ("which can't be found"),
            Answers::click ("Cancel") }, "Four");
    EXPECT_TRUE (flyer.isSymbolicLink());

    // He has put a bought one among his own.
    const auto bought = PresetUtilities::GetFontLayoutDirectory().getChildFile ("Standard/Grand Opening.tzlayout");
    ASSERT_TRUE (bought.existsAsFile() && flyer.deleteFile() && bought.createSymbolicLink (flyer, false));
    // The link leads to a layout that came with the program. The place for saving is then the link
    // itself, so a save does not reach the file behind it.
    EXPECT_EQ (PresetUtilities::placeOfOwn (flyer), flyer);
}

TEST_F (TypeCard, TheWindowOfOtherLinesAsksBeforeALookIsReplaced)
{
    const auto look = take (gala, { "Workshop", "Foundry" });
    const auto folder = test::temporaryFolder();
    folder.getChildFile ("Dusk.tzLooks").create();
    const auto picture = test::savePicture (Image (Image::RGB, 64, 64, true), "Beach");
    Fill::allOf (*textOf (*look).composition).at (0).set (picture.getParentDirectory().getFullPathName(), picture.getFileName());

    CTASaveDialog window ("Korvane 3", "Save as new Look Preset");
    auto& panel = window.setContentComponent (std::make_unique<CTASaveComp> (*look, SavePanel::SaveFont, Image()));
    panel.SetDestinationDirectory (folder);

    // After "No" he needn't describe his picture again.
    const auto refuse = [&] (juce::Component& question)
    {
        // The condition is never true, so this simply waits a second. A question that has just
        // opened would not take the key yet.
        test::pumpUntil ([] { return false; }, 1000);    // it is read
        // The return key takes the default button, which has to be "No" where something would be
        // replaced. The window is then saved once more with the same name.
        question.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::returnKey));
        Answers::click ("Save") (window);
    };
    // After the refusal the window for the picture opens again. There "Save" alone is enough,
    // since "Sand" is still filled in, and "Yes" ends the second question.
    const Answers user ({ naming ("Dusk"), naming ("Sand"), refuse, Answers::click ("Save"), test::saying ("This Look already exist", "Yes") });
    EXPECT_TRUE (window.run());
    EXPECT_EQ (panel.getPresetName(), "Dusk");
    EXPECT_EQ (panel.textureInfos.at (0).name, "Sand");
}

// Looks for a visible label whose text begins with the given words. The beginning is enough, so a
// notice may go on with advice, and hidden labels with old words don't count.
static bool isNoticed (LettrifyPlayerComponent& player, const juce::String& start)
{
    return test::findComponent (player, [&] (auto& c)
    {
        auto* label = dynamic_cast<juce::Label*> (&c);
        return label != nullptr && label->isVisible() && label->getText().startsWith (start);
    }) != nullptr;
}

TEST_F (TypeCard, AStyleThatThisMachineLacksIsNoticed)
{
    // The font is made known to this process alone and is not installed. It has just one style, so
    // its "Bold" is missing.
    juce::Typeface::scanFolderForFonts (test::newFont ("Korvane Uprights").getParentDirectory());

    for (const auto& [family, style, isThere] : { std::tuple { "Liberation Sans", "Bold", true }, { "Liberation Sans", "Light", false },
                                                  { "DejaVu Sans Mono", "Regular", true }, { "Korvane Uprights", "Bold", false } })
    {
        auto next = take (gala, { "Riviera" }, "Hi");
        textOf (*next).setFont (juce::Font (family, style, 40));
        edit (std::move (next));
        // Exactly one of the two has to hold: the style is there, or the notice is shown. Unequal
        // is therefore right for both kinds of rows.
        EXPECT_NE (isNoticed (player, String (family) + " has no " + String (style).quoted() + " on this machine."), isThere) << family;
    }
}

TEST_F (TypeCard, TextsKeepTheLettersThatStandInForAStyleThatComesLater)
{
    constexpr auto family = "Korvane Twofaced";
    ASSERT_TRUE (FontHandler (test::newFont (family)).InstallFont());
    auto next = take ("Tz Fonts Demo", { "Brick" }, "Hello"), ofLook = next->createCopy();
    // Only the plain style of the family is installed, so other letters stand in for "Bold". The
    // package that is written from this text keeps that, and the second text gets it by loading
    // the look.
    textOf (*next).setFont (juce::Font (family, "Bold", 40));
    LettrifyProductData look;
    look.package = test::temporaryFolder().getChildFile ("Kiosk.myfont");
    PackageWriter package;
    package.addDocument (gPresetXmlName, *textOf (*next).getPreset());
    ASSERT_TRUE (package.write (look.package) && textOf (*ofLook).loadPreset (look, applyBoth));

    textOf (*next).setFont (juce::Font ("Liberation Sans", "Bold", 40));
    edit (std::move (next));
    page.controller.selectTab (Tabs::editLayout);
    const auto choose = [&] (const char* name) { named<juce::ComboBox> (view, "Font").setText (name, juce::sendNotificationSync); };
    // The outline of one letter serves as a fingerprint. The name of the style would not do, as it
    // is "Bold" for the real letters and for those that stand in.
    const auto shapeIn = [] (const KvBatchItemDS& text)
    {
        juce::Path letter;
        desktop::VeryFont::open (textOf (text).getFont())->getOutlineForGlyph ('e', letter);
        return letter.toString();
    };

    choose (family);
    const auto shape = shapeIn (*item);
    // From now on the real bold letters exist. Both texts, and what is read back from them, still
    // have to draw the old outline, or a finished design would change by itself.
    ASSERT_TRUE (FontHandler (test::newFont (family, "-Bold")).InstallFont());

    for (const auto* text : { item.get(), ofLook.get() })
    {
        EXPECT_EQ (shapeIn (*text), shape);
        EXPECT_EQ (shapeIn (*reopened (*text)), shape);
    }

    edit (reopened (*item));
    page.controller.selectTab (Tabs::editLayout);
    EXPECT_TRUE (isNoticed (player, "This text was written without \"Bold\""));

    // Choosing the family again is a wish for the present letters. The style was remembered as
    // "Bold" the whole time, so the text gets the real ones and the notice goes.
    for (const auto* chosen : { "Liberation Sans", family })    // the letters are still meant to be bold
    {
        choose (chosen);
        EXPECT_EQ (textOf (*item).getFont().getTypefaceStyle(), "Bold") << chosen;
    }

    EXPECT_NE (shapeIn (*item), shape);
    test::pumpPosted();
    EXPECT_FALSE (isNoticed (player, "This text was written without"));
}

TEST_F (TypeCard, AMissingPictureBehindTheTextIsNoticed)
{
    auto next = take (gala, { "Riviera" }, "Hi");
    textOf (*next).editor.SetBackgroundImagePath (test::temporaryFolder().getChildFile ("Paper.png").getFullPathName());
    textOf (*next).editor.SetBackgroundStatus (imageBackground);
    edit (std::move (next));
    EXPECT_TRUE (isNoticed (player, "The picture behind the text, Paper.png, is missing"));
}

TEST_F (TypeCard, ALatePictureBehindTheTextIsNotCalledMissing)
{
    const auto picture = test::savePicture (Image (Image::RGB, 40, 30, true), "Paper");
    auto next = take (gala, { "Riviera" }, "Hi");
    textOf (*next).editor.SetBackgroundStatus (imageBackground);
    textOf (*next).editor.SetBackgroundImagePath (picture.getFullPathName());

    {
        // The decoders are kept busy and the patience is set to 0, so the picture can't be ready
        // when the text opens. Both end with this scope, and the picture then arrives.
        const test::BusyDecoders others;
        const media::Patience patience (media::Patience::in (0));
        edit (std::move (next));
        EXPECT_TRUE (isNoticed (player, "The picture behind the text, Paper.png, is being read."));
    }

    // The notice has to vanish by itself once the picture was read, whether it said that it was
    // being read or that it was missing.
    EXPECT_TRUE (test::pumpUntil ([&] { return ! isNoticed (player, "The picture behind"); }));
}

TEST_F (TypeCard, APictureThatIsEditedInAnotherProgramIsShownAnew)
{
    const auto save = [] (juce::Colour colour, const char* name)
    {
        Image picture (Image::RGB, 40, 30, false);
        picture.clear (picture.getBounds(), colour);
        const auto file = test::savePicture (picture, name);
        // The age in hours is the red value: 255 for the red picture and 0 for the blue one. The
        // two versions thus never share a time, even if they are written within the same second.
        EXPECT_TRUE (file.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::hours (colour.getRed())));
        return file;
    };

    const auto photo = save (juce::Colours::red, "Photo"), behind = save (juce::Colours::red, "Behind");
    auto next = take (gala, { "Workshop", "Foundry" }, "Hi");
    Fill::allOf (*textOf (*next).composition).at (0).set (photo.getParentDirectory().getFullPathName(), photo.getFileName());
    textOf (*next).editor.SetBackgroundStatus (imageBackground);
    textOf (*next).editor.SetBackgroundImagePath (behind.getFullPathName());
    edit (std::move (next));
    const auto before = canvas();
    // Stands for the return to the program, when files are looked at again. The files have not
    // changed yet, so the picture has to stay as it is.
    player.globalFocusChanged (nullptr);
    EXPECT_EQ (difference (before, canvas()), 0);

    save (juce::Colours::blue, "Photo");
    save (juce::Colours::blue, "Behind");
    player.globalFocusChanged (nullptr);
    EXPECT_GT (difference (before, canvas()), 0);
    EXPECT_EQ (editor().getBackground().image.getPixelAt (5, 5), juce::Colours::blue);

    // While another text was edited
    const auto blue = canvas();
    const auto other = take (gala, { "Riviera" }, "Other");
    const auto show = [&] (KvBatchItemDS& shown)
    {
        view.setBatchSettings (&shown);
        page.preview.setActiveItem (&shown);
        test::pumpPosted();
    };
    show (*other);
    // The red version is older than the blue one by its time. A check that merely asked for newer
    // files would miss it, so a different time has to be enough.
    save (juce::Colours::red, "Photo");
    save (juce::Colours::red, "Behind");
    player.globalFocusChanged (nullptr);
    // The item was not shown when its files changed. It has to notice this on its return, and it
    // then looks as it did at the beginning.
    show (*item);
    EXPECT_GT (difference (blue, canvas()), 0);
    EXPECT_EQ (difference (before, canvas()), 0);
}

TEST_F (TypeCard, TexturesThatTheUserSortsMeanwhileStayInHisTexts)
{
    edit (take (gala, { "Workshop", "Foundry" }, "Hi"));
    press (fillWidget(), "Browse Library...");
    chooseCell (2);
    press (view, "Apply");
    const auto before = canvas();
    const auto fill = Fill::allOf (*textOf (*item).composition).at (0);
    const auto place = fill.getFile(), sorted = place.getSiblingFile ("Sorted").getChildFile (place.getFileName());
    ASSERT_TRUE (fill.isFromPackage() && sorted.getParentDirectory().createDirectory() && place.moveFileTo (sorted));

    // The search for a moved texture may need some time, so the program is told again and again
    // that its window came back until the fill knows the new place.
    EXPECT_TRUE (test::pumpUntil ([&] { player.globalFocusChanged (nullptr); return fill.getFile() == sorted; }));
    EXPECT_EQ (difference (before, canvas()), 0);
    EXPECT_FALSE (LibraryFills::isMissing (fill));
    // deleteFile removes a folder only when it is empty, so this also shows that the texture has
    // left it. The library is then as the other tests expect it.
    EXPECT_TRUE (sorted.moveFileTo (place) && sorted.getParentDirectory().deleteFile());
    ++libraryChanges;
}

// A whole book may be in the clipboard, of which the canvas shows only the first lines.
TEST_F (TypeCard, ATextTakesOnlyAsManyLettersAsCanBeReadBack)
{
    edit (take (gala, { "Riviera" }, "Hi"));
    auto& text = textOf (*item);
    // "Oh ah " has six characters and is repeated 50000 / 5 = 10000 times, which makes 60000. The
    // text already has two, and what goes beyond 50000 is cut off.
    text.editor.insertTextAtCursor (juce::String::repeatedString ("Oh ah ", LettrifySettings::mostLetters / 5));
    test::pumpPosted();
    EXPECT_EQ (text.editor.getTotalNumChars(), LettrifySettings::mostLetters);
    EXPECT_TRUE (isNoticed (player, "A text has room for 50000 letters."));

    juce::MemoryOutputStream list;
    ASSERT_TRUE (text.writeSettingsToFile (list, true, nullptr));
    juce::MemoryInputStream in (list.getMemoryBlock(), true);
    LettrifySettings read;
    juce::String message;
    EXPECT_TRUE (read.readSettingsFromFile (in, message, true, kTzFonts));
    // The two texts are compared to a plain true or false. With EXPECT_EQ a failure would print
    // 50000 letters twice.
    EXPECT_TRUE (read.editor.getText() == text.editor.getText());
}

TEST_F (TypeCard, ALongWordThatIsPartedIsNoticed)
{
    const auto isNoticed = [&] (const juce::String& text)
    {
        auto next = take (gala, { "Riviera" }, "Hi");
        textOf (*next).editor.setText (text);
        edit (std::move (next));
        // The two colons lead to the function outside, which this lambda hides. Without them the
        // lambda would name itself.
        return ::isNoticed (player, "A word is too long for its line.");
    };

    EXPECT_FALSE (isNoticed ("Oh ah oh ah oh ah oh ah oh ah oh ah"));
    EXPECT_TRUE (isNoticed ("Ohahohahohahohahohahohahohahohahohah"));
    // Forty characters without a blank are longer than a line, too, but this script may be parted
    // between any two of them, so no notice is due.
    EXPECT_FALSE (isNoticed (juce::String::repeatedString (juce::CharPointer_UTF8 ("\xe3\x81\x82"), 40)));    // Japanese has no blanks
}
