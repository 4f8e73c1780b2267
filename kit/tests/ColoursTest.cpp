/*
 * Tests how a colour is chosen: in the selector and its HTML field, in the chooser dialog with its
 * presets, with the eye dropper, and by dropping one swatch on another. A dialog blocks the test
 * that opens it, so the answers are prepared first and are used one after the other as windows
 * open. The chooser tests store presets and therefore begin with a new catalog each. Much of the
 * work is posted as messages, which the tests let run before they compare.
 */
#include <kit/colours/ColorChooserDialog.h>
#include <kit/colours/ColourPicker.h>
#include <kit/colours/EyeDropperDialog.h>
#include <kit/colours/ReadDesktopPixels.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/PresetsDB.h>
#include <kit/presets/LoadPresetsButton.h>
#include <kit/presets/SavePresetDialog.h>
#include <testkit/TestKit.h>

using juce::Colour;
using juce::KeyPress;
using test::ModalAnswers;

static const Colour red (255, 0, 0), orange (255, 128, 0), grey (128, 128, 128);

// The key goes straight to the component, whatever has the focus. What the component posts in
// response has been handled when this returns.
static void pressKey (juce::Component& c, int key)
{
    c.keyPressed (KeyPress (key));
    test::pumpPosted();
}

struct ColourSelectorTest : testing::Test
{
    ColourSelectorTest()
    {
        window.addAndMakeVisible (selector);
        window.setBounds (100, 100, 240, 240);
        window.addToDesktop (0);
        window.setVisible (true);
        selector.setCurrentColour (orange, true);
    }

    void pressAt (int x, int y)    { test::clickAt (selector, x, y); }

    juce::Component window;
    CGColourSelector selector;
    // The field is looked up inside the selector, so this member has to stay declared after it.
    KvTextEditor& html { *test::find<KvTextEditor> (selector) };
};

TEST_F (ColourSelectorTest, choosesInTheSquareAndTheStrip)
{
    pressAt (2, 6);                                  // in the margin of the square: its corner
    EXPECT_EQ (selector.getCurrentColour(), juce::Colours::white);
    // Orange has full saturation and brightness, which is the opposite upper corner of the square.
    pressAt (180, 6);
    EXPECT_EQ (selector.getCurrentColour(), orange); // the hue isn't lost on the way over white
    // The strip changes the hue alone. Its upper end makes orange red, with saturation and
    // brightness kept.
    pressAt (200, 6);
    EXPECT_EQ (selector.getCurrentColour(), red);
    EXPECT_EQ (html.getText(), "ff0000");
}

TEST_F (ColourSelectorTest, takesTheHtmlColour)
{
    juce::String keys;
    selector.onReturnKey = [&] { keys << "return "; };
    selector.onEscapeKey = [&] { keys << "escape "; };

    // Three digits are doubled one by one, so "AbC" means aabbcc. An empty text leaves the colour
    // as it was, and Return is still passed on.
    for (auto& [text, expected] : { std::pair { "00ff7f", Colour (0, 255, 127) }, { "AbC", Colour (0xaa, 0xbb, 0xcc) },
                                    { "", Colour (0xaa, 0xbb, 0xcc) } })
    {
        html.setText (text, false);
        pressKey (html, KeyPress::returnKey);
        EXPECT_EQ (selector.getCurrentColour(), expected);
    }

    // Escape drops what was typed but not taken, and the field shows the current colour again.
    html.setText ("123456", false);
    pressKey (html, KeyPress::escapeKey);
    EXPECT_EQ (html.getText(), "aabbcc");
    EXPECT_EQ (keys, "return return return escape ");
}

struct ColourChooserTest : testing::Test
{
    ColourChooserTest()
    {
        // Closed first, so that no connection keeps the deleted file open and the new catalog is
        // the one in use.
        Databasefunc::DestroyInstance();
        Databasefunc::getCatalogFile().deleteFile();
        EXPECT_TRUE (Databasefunc::CreateCatalog());
    }

    ~ColourChooserTest() override    { Databasefunc::DestroyInstance(); }

    static CGColourSelector& selectorOf (juce::Component& dialog)    { return *test::find<CGColourSelector> (dialog); }

    // Lets posted messages run, so that the dialog has dealt with one colour before a test sets
    // the next.
    static void set (juce::Component& dialog, Colour colour)
    {
        selectorOf (dialog).setCurrentColour (colour, false);
        test::pumpPosted();
    }

    juce::StringArray shown;
    ColorChooserDialog::Preview preview = [this] (Colour c) { shown.add (c.toDisplayString (true)); };
};

TEST_F (ColourChooserTest, previewsAndTakesItBack)
{
    ColorChooserDialog dialog (red.withAlpha (0.0f), preview);      // a swatch without a colour
    ModalAnswers answers ({ [&] (juce::Component& window)
    {
        set (window, grey);
        test::find<juce::ToggleButton> (window)->setToggleState (true, juce::sendNotificationSync);
        set (window, orange);
        set (window, red);
        set (window, orange);
        ModalAnswers::click ("Cancel") (window);
    } });
    EXPECT_FALSE (dialog.showColorDialog());
    // Grey appears once, although it was set before the button was switched on. The three colours
    // set afterwards follow, and Cancel ends with the first colour, its zero alpha included.
    EXPECT_EQ (shown.joinIntoString (" "), "FF808080 FFFF8000 FFFF0000 FFFF8000 00FF0000");
}

TEST_F (ColourChooserTest, beginsInItsFirstNumberWhereEscapeCloses)
{
    ColorChooserDialog dialog (red);
    ModalAnswers answers ({ [] (juce::Component& window)
    {
        juce::Component* number = nullptr;
        // The label may open its editor only after the window has appeared, so the answer waits
        // for that.
        ASSERT_TRUE (test::pumpUntil ([&]
        {
            number = test::findComponent (window, [] (auto& c) { auto* label = dynamic_cast<juce::Label*> (&c);
                                                                 return label != nullptr && label->isBeingEdited(); });
            return number != nullptr;
        }));
        // The key is given to the label's inner editor, so it has to find its way from there to
        // the dialog.
        dynamic_cast<juce::Label&> (*number).getCurrentTextEditor()->keyPressed (juce::KeyPress (juce::KeyPress::escapeKey));
    } });
    EXPECT_FALSE (dialog.showColorDialog());
}

TEST_F (ColourChooserTest, takesWhatIsTypedWhenOkIsClicked)
{
    ColorChooserDialog dialog (red);
    ModalAnswers answers ({ [] (juce::Component& window)
    {
        auto* html = test::findComponent (window, [] (auto& c) { return c.getName() == "HTML Color"; });
        // With false the editor tells nobody of its new text, so OK has to fetch it from the
        // field.
        dynamic_cast<KvTextEditor&> (*html).setText ("ff8000", false);
        ModalAnswers::click ("OK") (window);
    } });
    EXPECT_EQ (dialog.showColorDialog(), orange);
}

TEST_F (ColourChooserTest, storesAndLoadsPresets)
{
    ColorChooserDialog dialog (red);
    // The answers are for the chooser, the save dialog and the menu, in the order in which these
    // open. The first one is still running, inside pumpUntil, while the other two are given.
    ModalAnswers answers ({ [&] (juce::Component& window)
    {
        auto& presets = *test::find<LoadPresetsButton> (window);
        auto* html = test::findComponent (window, [] (auto& c) { return c.getName() == "HTML Color"; });
        dynamic_cast<KvTextEditor&> (*html).setText ("ff8000", false);    // still being typed
        ModalAnswers::click ("Save Preset") (window);
        EXPECT_TRUE (test::pumpUntil ([&] { return presets.getCurrentText() == "Sunset"; }));
        set (window, grey);
        // Grey isn't the colour of the preset, so the button no longer shows its name.
        EXPECT_EQ (presets.getCurrentText(), "Load Preset");
        presets.triggerClick();
        EXPECT_TRUE (test::pumpUntil ([&] { return presets.getCurrentText() == "Sunset"; }));
        ModalAnswers::click ("OK") (window);
    },
    [] (juce::Component& window)
    {
        test::find<juce::TextEditor> (window)->setText ("Sunset");
        ModalAnswers::click ("OK") (window);
    },
    [] (juce::Component& menu)
    {
        pressKey (menu, KeyPress::downKey);
        pressKey (menu, KeyPress::returnKey);
    } });
    EXPECT_EQ (dialog.showColorDialog(), orange);
    // The stored text is "-32768", which is 0xffff8000 as a signed number.
    EXPECT_EQ (PresetsDB::getPresetRecord ("Color Picker").front().presetValue, juce::String ((int) orange.getARGB()));
}

TEST_F (ColourChooserTest, presetsNeedANameOfTheirOwn)
{
    PresetsDB::addPresetRecord ({ "Audio", "", "Mine" });
    PresetsDB::addPresetRecord ({ "Video", "", "Yours" });

    // Blank names are refused, and so are "custom" and the names of the same type, in any letter
    // case. "Yours" is free here because it belongs to another type.
    for (auto& [name, isFree] : { std::pair { "", false }, { "  ", false }, { "CUSTOM", false }, { "Mine", false }, { "mine", false },
                                  { "Yours", true } })
    {
        SavePresetDialog dialog ("Audio", name);
        std::vector<ModalAnswers::Answer> steps { ModalAnswers::click ("OK") };

        if (! isFree)
            steps.push_back ([&] (juce::Component& message)
            {
                ModalAnswers::click ("OK") (message);
                // The refused dialog stays open behind the message. Its exit is posted, so that it
                // comes after the click on OK has been dealt with.
                juce::MessageManager::callAsync ([&] { dialog.exitModalState (0); });
            });

        ModalAnswers answers (steps);
        EXPECT_EQ (dialog.run(), isFree ? 1 : 0) << name;
    }
}

TEST_F (ColourChooserTest, presetsAreNamedInAnyLanguage)
{
    SavePresetDialog dialog ("Audio", {});
    auto& name = *test::find<juce::TextEditor> (dialog);
    // The tab, the comma, the soft hyphen and the zero-width space disappear, while foreign
    // letters, the curved apostrophe and the dash stay.
    name.insertTextAtCaret (juce::String::fromUTF8 ("Für\tAnna’s été, 中 –\u00a0№1\u00ad\u200b"));
    EXPECT_EQ (dialog.getPresetName(), juce::String::fromUTF8 ("FürAnna’s été 中 – №1"));
    // The name has 20 characters by now, so only five of these thirty find room.
    name.insertTextAtCaret (juce::String::repeatedString ("x", 30));
    EXPECT_EQ (dialog.getPresetName().length(), 25);
}

// Makes the inherited member accessible here. It is the one function that all windows share, so a
// test that replaces it has to put it back.
struct RealMouse : juce::ComponentPeer
{
    using ComponentPeer::getNativeRealtimeModifiers;
};

TEST (EyeDropper, takesTheColourOfTheNextClick)
{
    struct Patch : juce::Component
    {
        void paint (juce::Graphics& g) override    { g.fillAll (orange); }
    } patch;
    patch.setOpaque (true);
    patch.setBounds (300, 300, 60, 60);
    patch.addToDesktop (0);
    patch.setVisible (true);
    // The patch counts only when it has reached the screen; its centre is at 330, 330, where the
    // mouse is put later.
    EXPECT_TRUE (test::pumpUntil ([&] { return ReadDesktopPixels ({ 330, 330 }) == orange; }));

    KvColorPicker picker (red, true);
    picker.addToDesktop (0);
    picker.setTopLeftPosition (100, 100);
    picker.setVisible (true);
    juce::Desktop::setMousePosition ({ 330, 330 });

    int asked = 0;
    ModalAnswers answers ({ [&] (juce::Component&)         // each new window sets how the mouse is asked
    {
        RealMouse::getNativeRealtimeModifiers = [&]
        {
            // The button is down at the third question only, which makes one press and one
            // release.
            return juce::ModifierKeys (++asked == 3 ? juce::ModifierKeys::leftButtonModifier : 0);
        };
    } });
    test::find<KvImageToggleButton> (picker)->triggerClick();
    EXPECT_TRUE (test::pumpUntil ([&] { return picker.getColour() == orange; }));
    // The function refers to a local counter, so it mustn't outlast the test.
    RealMouse::getNativeRealtimeModifiers = nullptr;
    EXPECT_FALSE (test::find<KvImageToggleButton> (picker)->getToggleState());
}

TEST (ColourSwatch, swapsOrCopiesWhenDropped)
{
    RGBColorPickerButton a (red), b (orange);
    // The description and the source component are all that the target learns about the drag.
    const juce::DragAndDropTarget::SourceDetails drag ("Color flip flop swatch dragged", &a, {});
    EXPECT_FALSE (b.isInterestedInDragSource (drag));
    b.SetDraggable (true);
    EXPECT_TRUE (b.isInterestedInDragSource (drag));
    b.itemDropped (drag);
    EXPECT_EQ (a.getColour(), orange);
    EXPECT_EQ (b.getColour(), red);

    // The swap has left orange in the first swatch. With Shift it is copied, so both end up
    // orange.
    juce::ModifierKeys::currentModifiers = juce::ModifierKeys (juce::ModifierKeys::shiftModifier);
    b.itemDropped (drag);
    // The modifiers are global, and later tests would find Shift still held.
    juce::ModifierKeys::currentModifiers = {};
    EXPECT_EQ (a.getColour(), orange);
    EXPECT_EQ (b.getColour(), orange);
}
