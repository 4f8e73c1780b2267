#include "LineRoad.h"
#include <korvane3/editor/LYMvcComponent.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/editor/tests/EditorDriver.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/products/type/TzFonts.h>
#include <kit/ProductNumbers.h>
#include <kit/colours/KvColorPicker.h>

using juce::KeyPress;
using juce::ModifierKeys;

struct TypeEditor : LineRoad
{
    TypeEditor()
    {
        for (int typeface : { 0, 1 })    // the list has folders too
            addSettings (facade, *(*items)[typeface]);

        panel.setSize (340, 900);
        panel.setItemBatchData (&item);
    }

    static LettrifySettings& textOf (const KvBatchItemDS& of)    { return dynamic_cast<LettrifySettings&> (*of.itemSettings); }
    LettrifySettings& text() const    { return textOf (item); }
    EditorDriver user() const         { return { text().GetMvcModel(), *panel.GetViewComponent() }; }
    juce::String stored() const       { return text().GetXml (true)->getChildByName ("PRESET")->toString(); }

    static int count (const juce::Image& picture, juce::Colour colour)
    {
        int found = 0;

        for (int y = 0; y < picture.getHeight(); ++y)
            for (int x = 0; x < picture.getWidth(); ++x)
                found += picture.getPixelAt (x, y) == colour;

        return found;
    }

    static juce::Image canvasOf (LettrifySettings& shown)
    {
        std::atomic<double> progress { 0 };
        shown.refreshLetters();
        return shown.editor.GetRenderedImage (progress, false, false);
    }

    static int countBlue (LettrifySettings& shown)    { return count (canvasOf (shown), juce::Colours::blue); }

    juce::Image fileOf (KvBatchItemDS& rendered) const
    {
        EXPECT_TRUE (facade.getItemRenderer()->renderItem (rendered));
        return juce::ImageFileFormat::loadFrom (juce::File (facade.getItemRenderer()->GetOutputFilePath()));
    }

    void choose (juce::Colour colour, Combination& row, const char* parameter) const
    {
        auto& picker = user().control<KvColorPicker> (row, parameter);
        picker.setColour (colour);
        picker.sendSynchronousChangeMessage();
        user().settle();
    }

    void editAtRandom (juce::Random&);

    KvFacade& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts);
    const std::unique_ptr<KvBatchItems> items = list (facade, "Tz Fonts Demo", "1");
    KvBatchItemDS& item = *(*items)[0];
    LYMvcComponent panel;
};

TEST_F (TypeEditor, LettersGetABlueDashedStrokeAndKeepIt)
{
    const auto user = this->user();
    const int numLayers = (int) user.model.getLayers().size();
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
    const int dashed = countBlue (text());
    EXPECT_GT (dashed, whole / 5);
    EXPECT_LT (dashed, whole * 3 / 4);

    auto& below = user.rowOf (user.layer (1));
    choose (juce::Colours::lime, below, "Fill Color");
    const auto canvas = canvasOf (text());
    const auto loaded = saveAndLoad (item);

    for (const auto colour : { juce::Colours::blue, juce::Colours::lime })
    {
        const int shown = count (canvas, colour);
        EXPECT_GT (shown, 1000);
        EXPECT_EQ (count (canvasOf (textOf (*loaded)), colour), shown);

        for (auto* rendered : { &item, loaded.get() })
            EXPECT_NEAR (count (fileOf (*rendered), colour), shown, shown / 5);    // files are sharpened
    }

    const auto thumbnailHas = [] (Combination& of, juce::Colour colour)
    {
        return test::pumpUntil ([&] { return count (RowParts::thumbnailOf (of).image, colour) > 0; });
    };

    EXPECT_TRUE (thumbnailHas (row, juce::Colours::blue));
    EXPECT_TRUE (thumbnailHas (below, juce::Colours::lime));
    test::picture (panel, "editor-custom-font");
}

void TypeEditor::editAtRandom (juce::Random& random)
{
    const auto user = this->user();
    const auto pick = [&] (const auto& from) { return from[(size_t) random.nextInt ((int) from.size())]; };
    user.openAll();

    auto& main = *user.model.GetMainCombination (layerTreeView);
    auto& above = *user.model.GetCompositeLayerMainCombination();
    const auto layers = user.rowsIn (main, "Layer"), effects = user.rowsIn (main, "Effect");

    if (layers.size() < 2)
        return (void) user.choose (user.menuOf (above, "ExtraOptionsBtn"), "Fill Only");

    auto& layer = *pick (layers);

    const auto selectSeveral = [&]
    {
        user.click (layer);
        user.click (*pick (layers), pick (std::array { ModifierKeys::shiftModifier, ModifierKeys::commandModifier }));
    };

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

    switch (const int kind = random.nextInt (18); effects.empty() && kind >= 12 ? 0 : kind)
    {
        case 0: case 1:
        {
            const auto menu = user.menuOf (random.nextInt (4) == 0 ? main : layer, "AddFXBtn");

            if (const auto entry = pick (menu); entry.caption.isNotEmpty())
                (entry.subMenu.empty() ? entry : pick (entry.subMenu)).run();
            return;
        }

        case 2:
            selectSeveral();
            return (void) user.key (layers.size() > 3 ? KeyPress (KeyPress::deleteKey) : KeyPress ('d', ModifierKeys::commandModifier, 0));

        case 3:
            selectSeveral();
            return user.drop (layer, *pick (layers));

        case 4:     return user.press (user.control<juce::Button> (layer, "OnOffButton"));
        case 5:     return user.control<juce::Label> (layer, "LayerName").setText (juce::String (random.nextInt (99)),
                                                                                   juce::sendNotificationSync);
        case 6:     return user.control<juce::ComboBox> (layer, "ModeComboBox").setSelectedId (pick (std::array { 1, 4, 25, 26, 26 }),
                                                                                               juce::sendNotificationSync);

        case 7: case 10:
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
                picker->setColour (juce::Colour (random.nextFloat(), 1.0f, 1.0f, 1.0f));
                picker->sendSynchronousChangeMessage();
            }
            return user.settle();

        case 12:    return user.drop (*pick (effects), random.nextBool() ? layer : *pick (effects));
        case 13:    return user.drop (*pick (effects), *above.GetCombinationList().back());
        case 14:    return user.press (user.control<juce::Button> (*pick (effects), "OnOffButton"));
        case 15:    return (void) user.choose (user.menuOf (*pick (effects), "PresetBtn"), "Reset Effect");
        case 16:    return (void) user.choose (user.menuOf (*pick (effects), "PresetBtn"), "Delete Effect");

        default:
            user.click (*pick (effects));
            user.key ({ 'c', ModifierKeys::commandModifier, 0 });
            selectSeveral();
            user.key ({ 'v', ModifierKeys::commandModifier, 0 });
    }
}

TEST_F (TypeEditor, EveryEditIsUndoneAndRedone)
{
    juce::Random random (33);
    auto& history = item.GetUndoManager();

    std::vector<juce::String> states { stored() };
    size_t now = 0;

    for (const auto& font : { juce::Font::getDefaultSerifFontName(), juce::Font::getDefaultMonospacedFontName() })
    {
        for (int step = 0; step < 150; ++step)
        {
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
                states.resize (++now);
                states.push_back (stored());
            }

            ASSERT_EQ (stored(), states[now]) << step;
        }

        text().setFont (juce::Font (juce::Font (font, 20, juce::Font::plain).getTypefacePtr()->getName(), 20, juce::Font::plain));
        ASSERT_EQ ((size_t) history.getUndoDescriptions().size(), now + 1);
        states.resize (++now);
        states.push_back (stored());
        EXPECT_NE (states[now], states[now - 1]);
    }

    ASSERT_GT (now, 80u);

    while (history.undo())
        ASSERT_EQ (stored(), states[--now]);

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

    panel.setItemBatchData ((*items)[1]);
    panel.setItemBatchData (&item);
    EXPECT_TRUE (item.GetUndoManager().undo());
    EXPECT_EQ (stored(), before);

    *item.itemSettings = *(*items)[1]->itemSettings;
    EXPECT_FALSE (item.GetUndoManager().canRedo());
    test::picture (panel);
    ASSERT_TRUE (test::pumpUntil ([&] { return panel.GetViewComponent()->hasRows(); }));
    EXPECT_NE (panel.GetViewComponent()->getHolderOf (user().rowOf (user().layer (0))), nullptr);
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

    StarterLibrary::install();
    facadeOf (kGrainbench);
    auto fill = Effect::getEffectByName ("CG_ImageFillEffect");
    other.sourceInfo.set (*fill, Grainblends::GetBatchItemFromGrainblend (
                                     PresetUtilities::GetPathOnExtension ("Grainblend").getChildFile ("Standard/Deep Glow.tzGrainblend")));
    ASSERT_TRUE (other.sourceInfo.HasSourceInfo (fill.get()));
    other.composition->GetLayerAt (0)->AddEffect (std::move (fill));
    text().editor.setText ("Mine");
    user().openAll();

    text().pasteSettings (other);
    text().pasteEffects (other);
    EXPECT_EQ (text().editor.getText(), "Mine");
    EXPECT_EQ (text().editor.getCanvasWidth(), 640);

    for (const int index : { 0, 3 })
    {
        const auto word = text().editor.GetCgFontAt (index), copied = other.editor.GetCgFont();
        EXPECT_EQ (word.GetBaselineY(), copied.GetBaselineY());
        EXPECT_EQ (word.getTrackingFactor(), copied.getTrackingFactor());
        EXPECT_NEAR (word.getHeight() / (float) text().getGlyphSize(), copied.getHeight() / (float) other.getGlyphSize(), 0.001);
    }

    EXPECT_EQ (text().CustomBGColour, juce::Colours::red);

    ASSERT_TRUE (test::pumpUntil ([&] { return panel.GetViewComponent()->hasRows(); }));
    user().openAll();
    EXPECT_EQ ((int) user().rowsIn (user().rowOf (user().layer (0)), "Effect").size(),
               other.composition->GetLayerAt (0)->GetNumberOfEffects());
    EXPECT_TRUE (text().sourceInfo.HasSourceInfo (text().composition->GetLayerAt (0)->GetAllEffects().getLast()));
}
