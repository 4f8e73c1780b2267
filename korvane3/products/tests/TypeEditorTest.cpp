/*
 * Drives the type editor as a user would and checks that what it shows, draws, saves and undoes
 * stays in agreement. The fixture lists demo items, keeps the first under edit in a panel and
 * leaves the second as a source to paste or load from. Tests act through an EditorDriver or call
 * the settings directly, then compare exact pixels, stored XML or the texts of controls. One test
 * mixes seeded random edits with undo and redo, and another changes the controls of each effect in
 * a list and compares them with a saved and loaded copy. Models reached through get() are shared,
 * so a test that hands them an item takes it back before the fixture goes.
 */
#include "LineRoad.h"
#include <korvane3/editor/LayerEditorPanel.h>
#include <korvane3/editor/actions/EditorLayerCommands.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/editor/tests/EditorDriver.h>
#include <korvane3/editor/widgets/EffectWidget.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/products/type/FontLayout.h>
#include <korvane3/products/type/TzFonts.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/remixer/layers/InnerParameters.h>
#include <kit/ProductNumbers.h>
#include <kit/colours/ColourPicker.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/Fill.h>
#include <testkit/Dialogs.h>

using juce::KeyPress;
using juce::ModifierKeys;

// Tests rely on two prepared items: item, which is the first and is shown in the panel, and
// (*items)[1], which they change freely as the other side of a paste or load.
struct TypeEditor : LineRoad
{
    TypeEditor()
    {
        for (int typeface : { 0, 1 })    // the list has folders too
            addSettings (facade, *(*items)[typeface]);

        panel.setSize (340, 900);
        panel.setItemBatchData (&item);
    }

    // The cast is to a reference, so settings of another kind throw std::bad_cast here and do not
    // go on as a null pointer.
    static LettrifySettings& textOf (const KvBatchItemDS& of)    { return dynamic_cast<LettrifySettings&> (*of.itemSettings); }
    LettrifySettings& text() const    { return textOf (item); }
    // Built anew on each call from the current model and view component. Where a test discards the
    // model or gives the panel another item, ask again and do not keep an earlier driver.
    EditorDriver user() const         { return { text().GetMvcModel(), *panel.GetViewComponent() }; }
    // The state that undo tests compare, as one string, so a difference in any stored attribute
    // counts. The XML is a temporary that lives until the end of the statement, long enough for
    // toString to copy from it.
    juce::String stored() const       { return text().GetXml (true)->getChildByName ("PRESET")->toString(); }

    // Counts exact matches only. Blended pixels at smooth edges are left out, so a count is
    // somewhat below the area that the eye sees.
    static int count (const juce::Image& picture, juce::Colour colour)
    {
        int found = 0;

        for (int y = 0; y < picture.getHeight(); ++y)
            for (int x = 0; x < picture.getWidth(); ++x)
                found += picture.getPixelAt (x, y) == colour;

        return found;
    }

    // The letters are refreshed first so that the picture includes edits made just before. The
    // progress value is there because the renderer wants one, and nobody reads it.
    static juce::Image canvasOf (LettrifySettings& shown)
    {
        std::atomic<double> progress { 0 };
        shown.refreshLetters();
        return shown.editor.GetRenderedImage (progress, false, false);
    }

    static int countBlue (LettrifySettings& shown)    { return count (canvasOf (shown), juce::Colours::blue); }

    // Goes through the item renderer and its output file, unlike canvasOf, which draws in memory.
    // The path is asked of the renderer right after rendering, since it belongs to the renderer
    // and not to the item.
    juce::Image fileOf (KvBatchItemDS& rendered) const
    {
        EXPECT_TRUE (facade.getItemRenderer()->renderItem (rendered));
        return juce::ImageFileFormat::loadFrom (juce::File (facade.getItemRenderer()->GetOutputFilePath()));
    }

    // Setting the colour and sending the change synchronously lets the listeners run before this
    // returns. Settling afterwards lets work that they have queued finish, so the caller can read
    // the result at once.
    void choose (juce::Colour colour, Combination& row, const char* parameter) const
    {
        auto& picker = user().control<KvColorPicker> (row, parameter);
        picker.setColour (colour);
        picker.sendSynchronousChangeMessage();
        user().settle();
    }

    // Makes at most one edit and may make none, so callers have to look at the history to learn
    // whether something happened.
    void editAtRandom (juce::Random&);

    // The order of these members matters: the list is made from the facade, and item refers into
    // the list. The panel comes last, so it is destroyed first, while the item that it shows still
    // exists.
    KvFacade& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts);
    const std::unique_ptr<KvBatchItems> items = list (facade, "Tz Fonts Demo", "1");
    KvBatchItemDS& item = *(*items)[0];
    LYMvcComponent panel;
};

TEST_F (TypeEditor, LettersGetABlueDashedStrokeAndKeepIt)
{
    const auto user = this->user();
    const int numLayers = (int) user.model.getLayers().size();
    // The new stroke layer becomes layer 0 and the layer that was there moves to 1, which is why
    // the rows below are fetched by those indexes only after this.
    ASSERT_TRUE (user.choose (user.menuOf (*user.model.GetCompositeLayerMainCombination(), "ExtraOptionsBtn"), "Stroke Only"));
    ASSERT_EQ ((int) user.model.getLayers().size(), numLayers + 1);
    EXPECT_TRUE (item.edited);
    user.openAll();

    auto& row = user.rowOf (user.layer (0));
    choose (juce::Colours::blue, row, "Stroke Color");
    user.set (user.control<KvDraggableSlider> (row, "Stroke Width"), 40);
    const int whole = countBlue (text());
    EXPECT_GT (whole, 1000);

    user.press (user.control<juce::Button> (row, "Dashed Stroke"));
    user.set (user.control<KvDraggableSlider> (row, "Gap Length"), 100);
    user.set (user.control<KvDraggableSlider> (row, "Dash Length"), 100);
    // Dashes and gaps of equal length leave roughly half of the stroke. The limits are wide
    // because corners and short outlines shift that: of 10000 whole pixels, more than 2000 and
    // fewer than 7500 must remain.
    const int dashed = countBlue (text());
    EXPECT_GT (dashed, whole / 5);
    EXPECT_LT (dashed, whole * 3 / 4);

    auto& below = user.rowOf (user.layer (1));
    choose (juce::Colours::lime, below, "Fill Color");
    // Taken before saving and used as the measure for both items, so the loaded one is compared
    // with what was on screen and not merely with itself.
    const auto canvas = canvasOf (text());
    const auto loaded = saveAndLoad (item);

    for (const auto colour : { juce::Colours::blue, juce::Colours::lime })
    {
        const int shown = count (canvas, colour);
        EXPECT_GT (shown, 1000);
        EXPECT_EQ (count (canvasOf (textOf (*loaded)), colour), shown);

        // In memory the loaded copy must match to the pixel, but files get a tolerance of a fifth:
        // for 5000 shown pixels, 4000 to 6000 will do.
        for (auto* rendered : { &item, loaded.get() })
            EXPECT_NEAR (count (fileOf (*rendered), colour), shown, shown / 5);    // files are sharpened
    }

    // Thumbnails may arrive after the edit, so this runs the message loop until the colour
    // appears. One pixel is enough, as a thumbnail is small and most of its edges are blended.
    const auto thumbnailHas = [] (Combination& of, juce::Colour colour)
    {
        return test::pumpUntil ([&] { return count (RowParts::thumbnailOf (of).image, colour) > 0; });
    };

    EXPECT_TRUE (thumbnailHas (row, juce::Colours::blue));
    EXPECT_TRUE (thumbnailHas (below, juce::Colours::lime));
    test::picture (panel, "editor-custom-font");
}

// Families have more than regular and bold.
TEST_F (TypeEditor, LettersKeepTheWeightOfTheirFont)
{
    // The loops do not stop at a match, so the last light style found is used. A family with a
    // single style is passed over, since it has no other weight to compare with, and a machine
    // without a suitable font fails at the assertion.
    std::optional<juce::Font> light;

    for (const auto& family : juce::Font::findAllTypefaceNames())
        for (const auto& style : juce::Font::findAllTypefaceStyles (family))
            if (style.containsIgnoreCase ("Light") && juce::Font::findAllTypefaceStyles (family).size() > 1)
                light = juce::Font (family, style, LettrifySettings::typefaceHeight);

    ASSERT_TRUE (light.has_value());
    // Compares encoded pictures byte by byte. Equal pixels give equal bytes here, since the same
    // encoder writes each of them.
    const auto pixelsOf = [] (const KvBatchItemDS& drawn)
    {
        juce::MemoryOutputStream pixels;
        juce::PNGImageFormat().writeImageToStream (canvasOf (textOf (drawn)), pixels);
        return pixels.getMemoryBlock();
    };

    // JUCE ignores a style whose flags are already set, and a light font counts as plain. Going
    // through bold first forces the change to the regular face of the same family, so only the
    // weight differs between the two pictures.
    text().setFont (light->withStyle (juce::Font::bold).withStyle (juce::Font::plain));
    const auto regular = pixelsOf (item);
    text().setFont (*light);
    const auto drawn = pixelsOf (item);
    // Has to hold for the next two checks to mean anything: if light and regular looked alike, a
    // copy that lost the weight would pass unnoticed.
    EXPECT_NE (drawn, regular);
    EXPECT_EQ (pixelsOf (*item.createCopy()), drawn);
    EXPECT_EQ (pixelsOf (*saveAndLoad (item)), drawn);
}

TEST_F (TypeEditor, DeletedWordsComeBackInATypefaceThatWasChosenSince)
{
    auto& editor = text().editor;
    editor.setText ("Gala evening");
    // Separates the text from the cut, so that one undo brings the words back without also taking
    // away the text that was set before.
    editor.newTransaction();
    // A start and a length: 4 + 8 is 12, the end of the text, so the cut takes the space and the
    // second word and leaves the first four letters.
    editor.setHighlightedRegion (4, 8);
    editor.cut();
    ASSERT_EQ (editor.getText(), "Gala");
    text().setFont (juce::Font ("Liberation Sans", LettrifySettings::typefaceHeight, juce::Font::plain));

    for (const auto* words : { "Gala evening", "Gala" })
    {
        // The argument is true for redo. In the first pass the text is the short one, which gives
        // false and undoes the cut; in the second it is the long one, which gives true and cuts
        // again.
        EXPECT_TRUE (editor.doUndoRedo (editor.getText() != "Gala"));
        EXPECT_EQ (editor.getText(), words);
        EXPECT_EQ (editor.getFont().getTypefaceName(), "Liberation Sans");

        for (const auto& section : editor.GetSections())
        {
            EXPECT_EQ (section->getFont().getTypefaceName(), "Liberation Sans");
            // The name alone could match while the restored section still held another face, so
            // the faces themselves are compared too.
            EXPECT_EQ (section->getCgFont().GetFontFace(), editor.GetCgFont().GetFontFace());
        }
    }
}

// With each layer hidden and hidden ones discarded, nothing remains to write. The expected result
// is an empty File and a message, which the prepared answer deals with so that the test does not
// wait at a dialog.
TEST_F (TypeEditor, NothingIsSavedWhenAllLayersWouldBeDiscarded)
{
    for (auto* layer : text().composition->GetAllLayers())
        layer->visible = false;

    auto& model = LYLayerHolderModel::get();
    model.SetBatchItem (&item);
    const test::ModalAnswers told ({ test::saying ("nothing to save") });
    EXPECT_EQ (model.SavePreset ({ .name = "Empty", .discardHiddenLayers = true }, false), juce::File());
    // The model is shared and outlives this test, while the item goes with the fixture.
    model.SetBatchItem (nullptr);
}

// Every choice comes from the given generator, so one seed repeats the same series of edits as
// long as the menus and rows are the same. Rows are opened and collected afresh on each call,
// because earlier edits and undo steps may have replaced them.
void TypeEditor::editAtRandom (juce::Random& random)
{
    const auto user = this->user();
    // Needs a container that is not empty, and returns a copy of the element. Callers check for
    // emptiness first wherever a list can be empty.
    const auto pick = [&] (const auto& from) { return from[(size_t) random.nextInt ((int) from.size())]; };
    user.openAll();

    auto& main = *user.model.GetMainCombination (layerTreeView);
    auto& above = *user.model.GetCompositeLayerMainCombination();
    const auto layers = user.rowsIn (main, "Layer"), effects = user.rowsIn (main, "Effect");

    // Below two layers the only edit is to add one, so the cases further down have a layer to move
    // or combine with another.
    if (layers.size() < 2)
        return (void) user.choose (user.menuOf (above, "ExtraOptionsBtn"), "Fill Only");

    auto& layer = *pick (layers);

    // The second click extends the selection with shift or toggles with command. Both picks come
    // from the same list, so it can also hit the layer that was just clicked.
    const auto selectSeveral = [&]
    {
        user.click (layer);
        user.click (*pick (layers), pick (std::array { ModifierKeys::shiftModifier, ModifierKeys::commandModifier }));
    };

    // The null pointer argument only names the type to look for. The search covers either the
    // chosen layer or one random effect and collects controls that are enabled; the result is null
    // if there are none, which each caller checks.
    const auto controlOf = [&]<typename Control> (Control*)
    {
        std::vector<Control*> found;

        for (auto* row : user.rowsIn (random.nextBool() && ! effects.empty() ? *pick (effects) : layer))
            for (auto& widget : row->GetCombinationForColumn (0))
                if (auto* editor = widget->GetCustomComponent())
                    if (auto* control = test::find<Control> (*editor); control != nullptr && control->isEnabled())
                        found.push_back (control);

        return found.empty() ? nullptr : pick (found);
    };

    // Kinds 12 to 17 need an effect to work on. Without one they all turn into kind 0, which adds
    // an effect, so a composition without effects gets some quickly: 8 of 18 draws lead there
    // instead of 2.
    switch (const int kind = random.nextInt (18); effects.empty() && kind >= 12 ? 0 : kind)
    {
        case 0: case 1:
        {
            const auto menu = user.menuOf (random.nextInt (4) == 0 ? main : layer, "AddFXBtn");

            // An entry without a caption is passed over, and then this call makes no edit. An
            // entry with a submenu is not run itself; one of its children is.
            if (const auto entry = pick (menu); entry.caption.isNotEmpty())
                (entry.subMenu.empty() ? entry : pick (entry.subMenu)).run();
            return;
        }

        case 2:
            selectSeveral();
            // Deletes only when there are at least four layers, and otherwise presses the D
            // shortcut, so that deletions do not soon empty the composition.
            return (void) user.key (layers.size() > 3 ? KeyPress (KeyPress::deleteKey) : KeyPress ('d', ModifierKeys::commandModifier, 0));

        case 3:
            selectSeveral();
            return user.drop (layer, *pick (layers));

        case 4:     return user.press (user.control<juce::Button> (layer, "OnOffButton"));
        case 5:     return user.control<juce::Label> (layer, "LayerName").setText (juce::String (random.nextInt (99)),
                                                                                   juce::sendNotificationSync);
        // The last id stands twice in the list, which gives it two chances in five.
        case 6:     return user.control<juce::ComboBox> (layer, "ModeComboBox").setSelectedId (pick (std::array { 1, 4, 25, 26, 26 }),
                                                                                               juce::sendNotificationSync);

        case 7: case 10:
            // Sends one to three values before settling, as a drag does: nextInt (3) gives 0 to 2,
            // and the loop also runs for zero. The history has to cope with several changes in
            // quick succession.
            if (auto* slider = controlOf ((KvDraggableSlider*) nullptr))
                for (int dragged = random.nextInt (3); dragged >= 0; --dragged)
                {
                    slider->setValue (random.nextInt (30));
                    slider->sendSynchronousChangeMessage();
                }
            return user.settle();

        case 8:
            if (auto* box = controlOf ((juce::ToggleButton*) nullptr))
                user.press (*box);
            return;

        case 9:
            if (auto* box = controlOf ((juce::ComboBox*) nullptr))
                box->setSelectedItemIndex (random.nextInt (box->getNumItems()), juce::sendNotificationSync);
            return user.settle();

        case 11:
            if (auto* picker = controlOf ((KvColorPicker*) nullptr))
            {
                // These are hue, saturation, brightness and alpha, so only the hue varies and the
                // colour is opaque and vivid.
                picker->setColour (juce::Colour (random.nextFloat(), 1.0f, 1.0f, 1.0f));
                picker->sendSynchronousChangeMessage();
            }
            return user.settle();

        // Source and target are picked separately, so an effect may also be dropped on itself.
        case 12:    return user.drop (*pick (effects), random.nextBool() ? layer : *pick (effects));
        case 13:    return user.drop (*pick (effects), *above.GetCombinationList().back());
        case 14:    return user.press (user.control<juce::Button> (*pick (effects), "OnOffButton"));
        case 15:    return (void) user.choose (user.menuOf (*pick (effects), "PresetBtn"), "Reset Effect");
        case 16:    return (void) user.choose (user.menuOf (*pick (effects), "PresetBtn"), "Delete Effect");

        default:
            // The copy has to come before the layers are selected, because both shortcuts act on
            // the current selection: first the effect, then the layers that receive it.
            user.click (*pick (effects));
            user.key ({ 'c', ModifierKeys::commandModifier, 0 });
            selectSeveral();
            user.key ({ 'v', ModifierKeys::commandModifier, 0 });
    }
}

// Keeps its own record beside the history: states[k] is the stored text after k steps, and now is
// the number of steps that are done. After each action the stored text must equal states[now],
// whichever way it was reached.
TEST_F (TypeEditor, EveryEditIsUndoneAndRedone)
{
    // A fixed seed, so that a failing step, whose number is printed, can be reached again.
    juce::Random random (33);
    auto& history = item.GetUndoManager();

    std::vector<juce::String> states { stored() };
    size_t now = 0;

    for (const auto& font : { juce::Font::getDefaultSerifFontName(), juce::Font::getDefaultMonospacedFontName() })
    {
        for (int step = 0; step < 150; ++step)
        {
            // One draw in six asks for undo and one for redo. If there is nothing to undo or redo,
            // the step falls through to an edit.
            if (const int way = random.nextInt (6); way == 0 && now > 0)
            {
                ASSERT_TRUE (history.undo());
                ASSERT_EQ (stored(), states[--now]) << step;
            }
            else if (way == 1 && now + 1 < states.size())
            {
                ASSERT_TRUE (history.redo());
                ASSERT_EQ (stored(), states[++now]) << step;
            }
            else if (editAtRandom (random); (size_t) history.getUndoDescriptions().size() > now)
            {
                // A new edit ends the redo branch. With 8 states and now at 5, this keeps states 0
                // to 5, and the push makes the new one number 6.
                states.resize (++now);
                states.push_back (stored());
            }

            ASSERT_EQ (stored(), states[now]) << step;
        }

        // The default names in JUCE are placeholders, not names of real families, so the name is
        // taken from the typeface that they resolve to.
        text().setFont (juce::Font (juce::Font (font, 20, juce::Font::plain).getTypefacePtr()->getName(), 20, juce::Font::plain));
        // Setting a font must be exactly one step, however many layers and letters it touches.
        ASSERT_EQ ((size_t) history.getUndoDescriptions().size(), now + 1);
        states.resize (++now);
        states.push_back (stored());
        EXPECT_NE (states[now], states[now - 1]);
    }

    // Guards against a run in which most draws did nothing, which would leave the long walk back
    // and forth below with little to prove.
    ASSERT_GT (now, 80u);

    while (history.undo())
        ASSERT_EQ (stored(), states[--now]);

    // The history has to run out exactly at the first state: neither earlier with steps missing,
    // nor later.
    ASSERT_EQ (now, 0u);

    while (history.redo())
        ASSERT_EQ (stored(), states[++now]);

    ASSERT_EQ (now + 1, states.size());
}

TEST_F (TypeEditor, AnItemKeepsItsHistoryUntilItsLookIsReplaced)
{
    const auto before = stored();
    user().click (user().rowOf (user().layer (0)));
    user().key (KeyPress (KeyPress::deleteKey));

    // Shows the other item and comes back, so the undo below works only if the history belongs to
    // the item and not to the panel.
    panel.setItemBatchData ((*items)[1]);
    panel.setItemBatchData (&item);
    EXPECT_TRUE (item.GetUndoManager().undo());
    EXPECT_EQ (stored(), before);

    *item.itemSettings = *(*items)[1]->itemSettings;
    // The undo above left a step that could be redone. It refers to the look that was just
    // replaced, so it must go with it.
    EXPECT_FALSE (item.GetUndoManager().canRedo());
    test::picture (panel);
    // The rows are built again after the settings were replaced, so their holder can only be asked
    // for once they are there.
    ASSERT_TRUE (test::pumpUntil ([&] { return panel.GetViewComponent()->hasRows(); }));
    EXPECT_NE (panel.GetViewComponent()->getHolderOf (user().rowOf (user().layer (0))), nullptr);
}

TEST_F (TypeEditor, WordsThatAFileOfSettingsReplacesComeBackByUndo)
{
    auto& other = textOf (*(*items)[1]);
    other.editor.setText ("Sale");
    other.editor.SetCanvasSize (640, 360, false);
    juce::MemoryOutputStream file;
    ASSERT_TRUE (other.writeSettingsToFile (file, false, (*items)[1]->productData.get()));

    text().editor.setText ("Grand opening");
    // The file is read into a copy, so the edited item changes only in takeFromFile, and a single
    // undo can bring back both the words and the canvas.
    const auto loaded = item.createCopy();
    juce::MemoryInputStream in (file.getMemoryBlock());
    juce::String message;
    ASSERT_TRUE (loaded->itemSettings->readSettingsFromFile (in, message, false, kTzFonts));
    text().takeFromFile (*loaded->itemSettings);
    EXPECT_EQ (text().editor.getCanvasWidth(), 640);
    EXPECT_EQ (text().editor.getText(), "Sale");
    // False means undo here, and the old canvas of 1000 has to return together with the words.
    EXPECT_TRUE (text().editor.doUndoRedo (false));
    EXPECT_EQ (text().editor.getText(), "Grand opening");
    EXPECT_EQ (text().editor.getCanvasWidth(), 1000);
}

TEST_F (TypeEditor, UndoTakesPastedAttributesBackAndNotTheWordsBefore)
{
    auto& other = textOf (*(*items)[1]);
    auto& editor = text().editor;
    other.editor.SetCanvasSize (640, 360, false);
    other.editor.SetFontSize (90, 1, false);
    editor.setText ("Grand ");
    // The text has six characters, so the caret stands at its end and the inserted word follows
    // the space.
    editor.setCaretPosition (6);

    // These are pointers to member functions, so the same checks run for three ways of pasting.
    // Each pass ends where it began, with the words before and the canvas at 1000, which the next
    // pass relies on.
    for (const auto paste : { &PasteRules::pasteSettings, &PasteRules::pasteCanvasSize, &PasteRules::pasteTransformations })
    {
        const auto format = editor.GetCgFontAt (1);
        const auto canvas = editor.getCanvasWidth();
        editor.insertTextAtCursor ("opening");
        EXPECT_TRUE ((text().*paste) (*(*items)[1]->itemSettings));
        // Proves that the paste did something, since the undo below would otherwise show nothing.
        // Which of the two changes depends on the way of pasting, so either is enough.
        EXPECT_TRUE (editor.getCanvasWidth() != canvas || ! (editor.GetCgFontAt (1) == format));

        // Typing and pasting follow each other without newTransaction in between. The first undo
        // may take only the paste, and the second only the typed word.
        EXPECT_TRUE (editor.doUndoRedo (false));
        EXPECT_EQ (editor.getCanvasWidth(), 1000);
        EXPECT_TRUE (editor.GetCgFontAt (1) == format);
        EXPECT_EQ (editor.getText(), "Grand opening");

        EXPECT_TRUE (editor.doUndoRedo (false));
        EXPECT_EQ (editor.getText(), "Grand ");
    }
}

TEST_F (TypeEditor, WordsStayOnTheCanvasThatIsPastedOrLoaded)
{
    auto& other = textOf (*(*items)[1]);
    auto& editor = text().editor;
    const juce::Rectangle<float> placed (100, 50, 300, 200), whole (1000, 1000);
    // This box reaches past the right edge of its canvas, from 500 to 1500. It must not turn up in
    // the edited item, whose own box has to stay while the canvases are of one size.
    other.editor.placeBox ({ 500, 0, 1000, 1000 });

    for (const auto& box : { placed, whole })
    {
        editor.placeBox (box);
        text().pasteCanvasSize (other);
        EXPECT_EQ (editor.getBox(), box) << "both canvases are as large";
    }

    other.editor.SetCanvasSize (640, 360, false);
    const juce::Rectangle<float> canvas (640, 360);
    text().pasteCanvasSize (other);
    // The loop left the box filling the old canvas, so it must now fill the new one, which is 640
    // by 360.
    EXPECT_EQ (editor.getBox(), canvas);

    LettrifySettings next;
    next.editor.SetCanvasSize (1000, 1000, false);
    // Starts at 800, far below the bottom of a canvas 360 high, so keeping it unchanged while
    // loading would put the words out of sight.
    next.editor.placeBox ({ 0, 800, 1000, 200 });
    ASSERT_TRUE (next.LoadFromXml (other.GetXml (false).get(), false));
    EXPECT_TRUE (canvas.contains (next.editor.getBox()));
}

TEST_F (TypeEditor, EffectsThatPastedOnesReplaceComeBackByUndo)
{
    textOf (*(*items)[1]).editor.AddEffect (Effect::getEffectByName ("ADBE Drop Shadow"), 0);
    auto& layer = *text().composition->GetLayerAt (0);
    const auto invert = Effect::getEffectByName ("ADBE Invert");
    ASSERT_TRUE (MvcCommonFunctions::InsertEffects (text().GetMvcModel(), { &layer }, { invert.get() }));
    // Taken after the effect was inserted, so the one undo below must bring back that effect and
    // not the state before it.
    const auto before = stored();

    text().pasteEffects (*(*items)[1]->itemSettings);
    const auto after = stored();
    EXPECT_NE (after, before);
    EXPECT_TRUE (item.GetUndoManager().undo());
    EXPECT_EQ (stored(), before);
    EXPECT_TRUE (item.GetUndoManager().redo());
    EXPECT_EQ (stored(), after);
}

TEST_F (TypeEditor, AShadowThatHasGrownFitsTheLettersThatItIsGivenTo)
{
    // The canvas starts at 1000, so 4000 with the layout scaled makes letters and shadows four
    // times as large.
    const auto grow = [] (LettrifySettings& grown) { grown.setCanvas ({ .width = 4000, .height = 4000, .scaleLayout = true }); };
    const auto onText = [] (LettrifySettings& owner) { return owner.editor.GetEffectAt (owner.editor.GetNoOfEffects() - 1)->scale; };
    auto& other = textOf (*(*items)[1]);
    text().editor.AddEffect (Effect::getEffectByName ("ADBE Drop Shadow"), 0);
    grow (text());
    ASSERT_FLOAT_EQ (onText (text()), 4);

    // Selects either the text as a whole or only the first layer, and returns the model so that
    // the call can stand as the argument of a command. Copy and paste act on this selection.
    const auto select = [] (LettrifySettings& owner, bool all) -> auto&
    {
        auto& model = owner.GetMvcModel();
        model.selectOnly (all ? model.getCompositeLayer() : *owner.composition->GetLayerAt (0));
        return model;
    };

    EditorLayerCommands::copyEffects (select (text(), true)).run();
    EditorLayerCommands::pasteEffects (select (text(), true)).run();
    EXPECT_FLOAT_EQ (onText (text()), 4);
    EditorLayerCommands::pasteEffects (select (other, true)).run();
    // The letters here are a quarter as large as those that the shadow came from, so 4 * 1000 /
    // 4000 gives 1. The tolerance allows for sizes that do not divide evenly.
    EXPECT_NEAR (onText (other), 1, 0.02);
    EditorLayerCommands::pasteEffects (select (other, false)).run();
    EXPECT_EQ (other.composition->GetLayerAt (0)->GetAllEffects().getLast()->scale, 1);
    other.pasteEffects (text());
    EXPECT_NEAR (onText (other), 1, 0.02);

    grow (other);
    EditorLayerCommands::pasteEffects (select (other, true)).run();
    EXPECT_NEAR (onText (other), 4, 0.02);

    auto& model = LYLayerHolderModel::get();
    model.SetBatchItem (&item);
    const auto font = model.SavePreset ({ .name = "Grown" }, false), layout = model.SavePreset ({ .name = "Grown" }, true);
    model.SetBatchItem (nullptr);
    // A copy of the record, so pointing it at the saved font does not change the item itself.
    auto record = static_cast<const LettrifyProductData&> (*item.productData);
    record.package = font;
    LettrifySettings later;
    ASSERT_TRUE (later.loadPreset (record, applyBoth));
    // The font alone brings no letters of the large size, so its shadow is back at 1, while the
    // layout below keeps the factor 4 along with its letters.
    EXPECT_EQ (onText (later), 1);
    EXPECT_FLOAT_EQ (onText (textOf (*FontLayout::load (layout))), 4) << "which has its letters, too";
}

TEST_F (TypeEditor, AShadowKeepsItsProportionToLettersOfAnotherSizeThatAreLoadedOrPasted)
{
    // The shadow is added when the canvas is already 4000, so 1 is its scale for large letters.
    // Shrinking to 1000 makes it 1000 / 4000, or 0.25.
    const auto scale = [&] (int side) { text().setCanvas ({ .width = side, .height = side, .scaleLayout = true }); };
    const auto grown = [&] { return text().editor.GetEffectAt (0)->scale; };
    scale (4000);
    text().editor.AddEffect (Effect::getEffectByName ("ADBE Drop Shadow"), 0);
    LettrifySettings large;
    ASSERT_TRUE (large.LoadFromXml (text().GetXml (false).get(), false));

    const std::pair<const char*, std::function<void()>> ways[]
    {
        { "load", [&] { text().takeFromFile (large); } },
        { "paste", [&] { text().pasteSettings (large); } }
    };

    // The first way ends with a redo, which leaves large letters and a scale of 1. That is also
    // what the second way needs at its start.
    for (const auto& [name, take] : ways)
    {
        SCOPED_TRACE (name);
        take();
        EXPECT_NEAR (grown(), 1, 0.01) << "of the same size";
        scale (1000);
        EXPECT_NEAR (grown(), 0.25, 0.01);
        take();
        EXPECT_NEAR (grown(), 1, 0.01);
        text().editor.doUndoRedo (false);
        EXPECT_NEAR (grown(), 0.25, 0.01);
        text().editor.doUndoRedo (true);
        EXPECT_NEAR (grown(), 1, 0.01);
    }
}

TEST_F (TypeEditor, NothingIsLeftOfACanvasThatWasScaledAndTakenBack)
{
    text().editor.AddEffect (Effect::getEffectByName ("ADBE Drop Shadow"), 0);
    const auto before = stored();

    // Runs from 1100 to 5860 in 29 sizes, with factors such as 1.27 that floats cannot hold
    // exactly. Undoing by dividing would leave small remainders, and the comparison of the stored
    // texts would find them.
    for (int side = 1100; side < 6000; side += 170)
    {
        text().setCanvas ({ .width = side, .height = side, .scaleLayout = true });
        text().editor.doUndoRedo (false);
        ASSERT_EQ (stored(), before) << side;
    }
}

// Whoever downloads it as a shared font is asked for them.
TEST_F (TypeEditor, OnlyTheBlendsThatAreDrawnNeedVolumes)
{
    StarterLibrary::install();
    facadeOf (kGrainbench);
    auto& layer = *text().composition->GetLayerAt (0);
    layer.AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"));
    auto& effect = *layer.GetAllEffects().getLast();
    const auto deepGlow = PresetUtilities::GetPathOnExtension ("Grainblend").getChildFile ("Standard/Deep Glow.tzGrainblend");
    text().sourceInfo.set (effect, Grainblends::GetBatchItemFromGrainblend (deepGlow));

    const auto needed = [this]
    {
        juce::StringArray volumes;
        text().SetVolumeDependencyDescription (volumes);
        return volumes.size();
    };
    EXPECT_GT (needed(), 0);
    // Only the texture changes; nothing here removes the entry in sourceInfo. The count must
    // therefore depend on what the fill draws and not on what was once noted for it.
    Fill::of (&effect)->texture->SetSourceComposition (nullptr);    // as another texture does
    EXPECT_EQ (needed(), 0);
}

TEST_F (TypeEditor, PastedAttributesLeaveTheWords)
{
    auto& other = textOf (*(*items)[1]);
    other.editor.setText ("Theirs");
    other.editor.SetCanvasSize (640, 360, false);
    other.editor.SetFontSize (other.editor.GetCgFont().getHeight() * 2, 1, false);
    other.editor.SetBaseLine (12, false, false);
    other.editor.SetTracking (0.5f, false, false);
    other.CustomBGColour = juce::Colours::red;
    other.composition->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("ADBE Invert"));
    other.editor.AddEffect (Effect::getEffectByName ("ADBE Drop Shadow"), 0);

    StarterLibrary::install();
    facadeOf (kGrainbench);
    auto fill = Effect::getEffectByName ("CG_ImageFillEffect");
    const auto deepGlow = PresetUtilities::GetPathOnExtension ("Grainblend").getChildFile ("Standard/Deep Glow.tzGrainblend");
    other.sourceInfo.set (*fill, Grainblends::GetBatchItemFromGrainblend (deepGlow));
    ASSERT_TRUE (other.sourceInfo.HasSourceInfo (fill.get()));
    // Moving the pointer leaves the effect at the same address, so the source noted for it just
    // above still belongs to it in the layer.
    other.composition->GetLayerAt (0)->AddEffect (std::move (fill));
    text().editor.setText ("Mine");
    user().openAll();

    constexpr float side = 30, above = 25;
    other.editor.setIndents (side, side, above, false);
    // Left and right are the same on both sides, so 0 against 25 above is the only difference in
    // the indents that the paste can carry over.
    text().editor.setIndents (side, side, 0, false);
    text().pasteSettings (other);
    text().pasteEffects (other);
    EXPECT_EQ (text().editor.getText(), "Mine");
    EXPECT_EQ (text().editor.getCanvasWidth(), 640);
    EXPECT_EQ (text().editor.GetNoOfEffects(), 1);

    // The first and the last letter of the four, so a paste that reached only part of the word
    // would fail.
    for (const int index : { 0, 3 })
    {
        const auto word = text().editor.GetCgFontAt (index), copied = other.editor.GetCgFont();
        EXPECT_EQ (word.GetBaselineY(), copied.GetBaselineY());
        EXPECT_EQ (word.getTrackingFactor(), copied.getTrackingFactor());
        // Heights are compared in proportion to the glyph size of each side, because the two
        // typefaces may be drawn on different sizes.
        EXPECT_NEAR (word.getHeight() / (float) text().getGlyphSize(), copied.getHeight() / (float) other.getGlyphSize(), 0.001);
    }

    EXPECT_EQ (text().CustomBGColour, juce::Colours::red);
    EXPECT_EQ (text().editor.getTextOrigin(), other.editor.getTextOrigin()) << "also when only the margin above differs";

    ASSERT_TRUE (test::pumpUntil ([&] { return panel.GetViewComponent()->hasRows(); }));
    user().openAll();
    EXPECT_EQ ((int) user().rowsIn (user().rowOf (user().layer (0)), "Effect").size(),
               other.composition->GetLayerAt (0)->GetNumberOfEffects());
    // The fill was added last, so its copy is the last effect here, and it must have brought its
    // source along.
    EXPECT_TRUE (text().sourceInfo.HasSourceInfo (text().composition->GetLayerAt (0)->GetAllEffects().getLast()));
}

namespace
{
    // Goes through the tree depth first and does not descend into a control that it has found, so
    // the inner parts of a slider or box are not listed again. The order follows the tree, which
    // lets callers match controls by index.
    void collectControls (juce::Component& parent, std::vector<juce::Component*>& found)
    {
        if (dynamic_cast<EffectEditor*> (&parent) != nullptr)    // its buttons ask for files
        {
            for (auto* child : parent.getChildren())
                if (dynamic_cast<juce::Slider*> (child) != nullptr)
                    found.push_back (child);

            return;
        }

        // The null pointers only carry types. The fold tries each cast and stops at the first that
        // fits.
        const auto isAny = [&]<typename... Types> (Types*...) { return ((dynamic_cast<Types*> (&parent) != nullptr) || ...); };

        if (isAny ((KvDraggableSlider*) nullptr, (KvDraggableLabel*) nullptr, (juce::ToggleButton*) nullptr, (juce::ComboBox*) nullptr,
                   (KvColorPicker*) nullptr))
            return found.push_back (&parent);

        for (auto* child : parent.getChildren())
            collectControls (*child, found);
    }

    // With the name of each.
    std::vector<std::pair<juce::String, juce::Component*>> controlsIn (const EditorDriver& user, Combination& top)
    {
        std::vector<std::pair<juce::String, juce::Component*>> all;

        for (auto* row : EditorDriver::rowsIn (top))
            for (auto& widget : row->GetCombinationForColumn (0))
                if (auto* holder = user.view.getHolderOf (*row))
                {
                    std::vector<juce::Component*> found;

                    if (auto* editor = holder->GetComponentForUID (widget->GetWidgetUniqueId()))
                        collectControls (*editor, found);

                    for (auto* control : found)
                        all.emplace_back (widget->name, control);
                }

        return all;
    }

    // Numbers are rounded to three places, so smaller changes do not show. A plain slider is read
    // at its lower thumb, the one that change() moves, and anything left over must be a button or
    // the cast throws.
    juce::String valueOf (juce::Component& control)
    {
        if (auto* slider = dynamic_cast<KvDraggableSlider*> (&control))    return juce::String (slider->getValue(), 3);
        if (auto* number = dynamic_cast<KvDraggableLabel*> (&control))     return juce::String (number->getValue(), 3);
        if (auto* picker = dynamic_cast<KvColorPicker*> (&control))        return picker->getColour().toString();
        if (auto* box = dynamic_cast<juce::ComboBox*> (&control))          return box->getText();
        if (auto* range = dynamic_cast<juce::Slider*> (&control))          return juce::String (range->getMinValue(), 3);
        return dynamic_cast<juce::Button&> (control).getToggleState() ? "on" : "off";
    }

    // As the user does it: a number close by, another colour, the next entry, the other state.
    void change (juce::Component& control)
    {
        // Stays in range and still moves. With a range of 0 to 100, 30 becomes 65, halfway to the
        // top, while 100 has no room and becomes 50. A number with a very distant maximum just
        // grows by 20.
        const auto step = [] (double value, auto& number)
        {
            const auto room = number.getMaximum() - value;
            return room > 10000 ? value + 20 : room > 0.1 ? value + room / 2 : (value + number.getMinimum()) / 2;
        };

        if (auto* slider = dynamic_cast<KvDraggableSlider*> (&control))
        {
            slider->setValue (step (slider->getValue(), slider->getLabel()));
            slider->sendSynchronousChangeMessage();
        }
        else if (auto* number = dynamic_cast<KvDraggableLabel*> (&control))
        {
            number->setValue (step (number->getValue(), *number));
            number->sendSynchronousChangeMessage();
        }
        else if (auto* picker = dynamic_cast<KvColorPicker*> (&control))
        {
            picker->setColour (picker->getColour() == juce::Colours::peru ? juce::Colours::teal : juce::Colours::peru);
            picker->sendSynchronousChangeMessage();
        }
        else if (auto* box = dynamic_cast<juce::ComboBox*> (&control))
        {
            // Looks for the next enabled entry and wraps around: with four entries and the last
            // selected, it tries 0, 1 and 2. No selection counts as entry 0. If no other entry is
            // enabled, the box stays as it is.
            for (int i = 1, first = std::max (0, box->getSelectedItemIndex()); i < box->getNumItems(); ++i)
                if (const int next = (first + i) % box->getNumItems(); box->isItemEnabled (box->getItemId (next)))
                {
                    box->setSelectedItemIndex (next, juce::sendNotificationSync);
                    break;
                }
        }
        else if (auto* range = dynamic_cast<juce::Slider*> (&control))
        {
            range->setMinValue (range->getMinValue() + 40, juce::sendNotificationSync);
        }
        else
        {
            // triggerClick only posts the click in JUCE, so the state changes in the settling
            // below and not here.
            dynamic_cast<juce::Button&> (control).triggerClick();
        }

        EditorDriver::settle();
    }

    // What all rows show, also those of the layer itself.
    juce::StringArray valuesIn (const EditorDriver& user, Combination& top)
    {
        juce::StringArray values;

        for (auto* row : EditorDriver::rowsIn (top))
            for (auto& widget : row->GetCombinationForColumn (0))
                values.add (widget->name + ": " + widget->text + " " + widget->comboText + " " + juce::String (widget->value)
                            + (widget->toggleState ? " on" : ""));

        for (auto& [name, control] : controlsIn (user, top))
            values.add (name + ": " + valueOf (*control));

        return values;
    }

    // Exact to the pixel. The bounds are compared first, as positions outside an image would read
    // as transparent and could hide a difference in size.
    bool isSame (const juce::Image& a, const juce::Image& b)
    {
        if (a.getBounds() != b.getBounds())
            return false;

        for (int y = 0; y < a.getHeight(); ++y)
            for (int x = 0; x < a.getWidth(); ++x)
                if (a.getPixelAt (x, y) != b.getPixelAt (x, y))
                    return false;

        return true;
    }
}

// All layers would be copied for the picture of each, while the window waits.
TEST_F (TypeEditor, AThousandLayersOfAStrangerAreShownAtOnce)
{
    // The panel lets go of the item and the model is discarded before layers go straight into the
    // composition, so neither has to follow a thousand insertions.
    panel.setItemBatchData (nullptr);
    text().discardModel();
    const auto& first = *text().composition->GetLayerAt (0);

    for (int i = 0; i < 1000; ++i)
    {
        auto layer = std::make_unique<Layer> (first);
        layer->SetSourceId (first.GetSourceId());

        for (int k = 0; k < 20; ++k)
            layer->AddEffect (Effect::getEffectByName ("ADBE Invert"));

        // Each copy goes in at 1 and pushes the earlier ones down, so the first copy ends at index
        // 1000, the row whose thumbnail is awaited below.
        text().composition->InsertLayerAt (std::move (layer), 1);
    }

    panel.setItemBatchData (&item);
    EXPECT_TRUE (test::pumpUntil ([&] { return RowParts::thumbnailOf (user().rowOf (user().layer (1000))).imageValid; }));
}

TEST_F (TypeEditor, EachControlIsDrawnAndKeptInAList)
{
    StarterLibrary::install();
    facadeOf (kGrainbench);
    text().editor.SetCanvasSize (240, 160, false);
    text().editor.SetFontSize (120, 1, false);
    text().editor.setText ("Hi");
    panel.setSize (340, 8000);    // only rows in view have controls
    ASSERT_TRUE (user().choose (user().menuOf (*user().model.GetCompositeLayerMainCombination(), "ExtraOptionsBtn"), "Stroke Only"));
    auto& row = user().rowOf (user().layer (0));

    const auto pictures = [&] (KvBatchItemDS& of) { return std::array { canvasOf (textOf (of)), fileOf (of) }; };

    // Saves the item, shows the loaded copy in a second panel and compares what both display, then
    // draws both. The new pictures must differ from those before the change, unless isDrawn is
    // false, and must equal those of the copy.
    const auto expectDrawnAndKept = [&] (const std::array<juce::Image, 2>& before, bool isDrawn = true)
    {
        const auto loaded = saveAndLoad (item);
        LYMvcComponent other;
        other.setSize (340, 8000);
        other.setItemBatchData (loaded.get());
        const EditorDriver there { textOf (*loaded).GetMvcModel(), *other.GetViewComponent() };
        there.openAll();
        EXPECT_EQ (valuesIn (there, there.rowOf (there.layer (0))).joinIntoString ("\n"), valuesIn (user(), row).joinIntoString ("\n"));

        const auto now = pictures (item), after = pictures (*loaded);

        for (const size_t i : { 0, 1 })
        {
            EXPECT_NE (isSame (now[i], before[i]), isDrawn);
            EXPECT_TRUE (isSame (now[i], after[i]));
        }
    };

    const auto changeAll = [&] (Combination& top)
    {
        // The controls are collected again for each index, because a change can rebuild the rows
        // or alter their number, and pointers from before could then be invalid.
        for (size_t i = 0; i < controlsIn (user(), top).size(); ++i)
            if (const auto [name, control] = controlsIn (user(), top)[i]; control->isEnabled() && name != "Stroke")    // it is on
            {
                const auto value = valueOf (*control);
                change (*control);
                const auto after = controlsIn (user(), top);
                // The control is found again by its index. If the change left fewer controls,
                // there is nothing to compare and the check passes.
                EXPECT_TRUE (i >= after.size() || valueOf (*after[i].second) != value) << name;
            }
    };

    const auto plain = pictures (item);
    user().openAll();
    changeAll (row);
    expectDrawnAndKept (plain);

    const auto oak = PresetUtilities::GetPathOnExtension (".tzTexture").getChildFile ("Standard/Oak.tzTexture");
    ASSERT_TRUE (oak.existsAsFile());

    // The first ones can be added by hand; fonts of glyph pictures bring the others.
    for (const auto* name : { "ADBE Fast Blur", "ADBE Brightness _ Contrast 2", "ADBE HUE SATURATION", "ADBE Invert",
                              "Colorize V2", "ADBE Tint V2", "CC Toner V2", "ADBE Fill", "ADBE Drop Shadow", "ADBE Offset", "CG_Tile",
                              "CG_ImageFillEffect", "Gradient_Effect", "Color Flip Flop", "Texture Flip Flop",
                              "ADBE Pro Levels", "Curves", "CG_TypeliftEffect", "Power Bevel" })
    {
        SCOPED_TRACE (name);
        // Taken for each effect anew, so the comparison shows what this effect does and not what
        // the changes to the stroke did.
        const auto before = pictures (item);
        const auto effect = Effect::getEffectByName (name);
        hideInnerParameters (*effect);

        // The menu is tried first, as a user would do it. An effect that it does not offer is
        // inserted through the model instead.
        ASSERT_TRUE (user().choose (user().menuOf (row, "AddFXBtn"), name)
                     || MvcCommonFunctions::InsertEffects (user().model, { &user().layer (0) }, { effect.get() }));

        // Gives each fill of the new effect a texture from the library, so that its controls have
        // something to act on when they are drawn.
        for (auto& fill : Fill::allOf (*user().layer (0).GetAllEffects().getLast()))
            LibraryFills::choose (fill, oak);

        user().openAll();
        changeAll (*user().rowsIn (row, "Effect").back());
        expectDrawnAndKept (before, effect->GetUniqueEffectName() != "Power Bevel");    // which only other programs draw
        // Takes the effect off again so that the next one is tested without it; the last effect
        // row is the one that was just added.
        ASSERT_TRUE (user().choose (user().menuOf (*user().rowsIn (row, "Effect").back(), "PresetBtn"), "Delete Effect"));
    }
}
