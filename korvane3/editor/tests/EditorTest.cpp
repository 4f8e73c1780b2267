#include "EditorDriver.h"
#include <korvane3/editor/LayerOptionsMvcComponent.h>
#include <korvane3/editor/model/MvcCommonFunctions.h>
#include <korvane3/editor/model/ProductModels.h>
#include <korvane3/editor/rows/HeaderRows.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/remixer/effects/KvTransformationsComponent.h>
#include <motionstage/scene/Project.h>

using juce::KeyPress;
using juce::ModifierKeys;

namespace
{
    struct MovableLayers : K4CtaMvcModel
    {
        using K4CtaMvcModel::K4CtaMvcModel;
        bool ShouldShowTransformation() const override    { return true; }
    };

    // Red layers called A, B, C and D, each with a blur and an inversion that is off.
    struct Editor : testing::Test
    {
        Editor()
        {
            composition.width = 720;
            composition.height = 480;
            composition.duration = composition.fps = 25;
            auto* source = Project::GetInstance().AddSource (SOURCE_TYPE::solid);
            source->width = 720;
            source->height = 480;
            source->solidColor = juce::Colours::red;

            for (const auto* name : { "A", "B", "C", "D" })
            {
                auto& layer = *composition.AddLayer (source->id, Layer::plainLayer);
                layer.name = name;
                layer.outPoint = 24;
                layer.AddEffect (Effect::getEffectByName ("ADBE Fast Blur"));
                layer.AddEffect (Effect::getEffectByName ("ADBE Invert"));
                layer.GetEffectAt (1)->enabled = false;
            }

            model = std::make_unique<MovableLayers> (controller, composition);
            view = controller.GetUIForModel (*model, layerTreeView);
            view->setSize (340, 900);
        }

        ~Editor() override
        {
            view = nullptr;
            model = nullptr;
            composition.DeleteAllLayers();
            Project::DestroyInstance();
        }

        EditorDriver user() const    { return { *model, *view }; }
        Combination& row (int index) const    { return user().rowOf (user().layer (index)); }

        // As the rows show them.
        juce::String names() const
        {
            juce::String all;

            for (auto* each : EditorDriver::rowsIn (*model->GetMainCombination (layerTreeView), "Layer"))
                all << EditorDriver::findWidget (*each, "LayerName").second->text << (each->IsCombinationSelected() ? "*" : "");

            return all;
        }

        Composition composition { 1 };
        Controller controller;
        std::unique_ptr<K4CompositionModel> model;
        std::unique_ptr<ViewRenderer> view;
    };
}

TEST_F (Editor, LayersAreSelectedMovedAndDeletedAndComeBackAsTheyWere)
{
    user().click (row (0));
    user().click (row (2), ModifierKeys::shiftModifier);
    user().click (row (1), ModifierKeys::commandModifier);
    EXPECT_EQ (names(), "A*BC*D");

    user().drop (row (0), row (3));
    EXPECT_EQ (names(), "BDA*C*");

    const auto* deleted = &user().layer (2);
    EXPECT_TRUE (user().key (KeyPress (KeyPress::deleteKey)));
    EXPECT_EQ (names(), "BD");
    EXPECT_FALSE (user().key (KeyPress ('x')));

    controller.PerformUndo();
    EXPECT_EQ (&user().layer (2), deleted);
    controller.PerformUndo();
    EXPECT_EQ (names(), "ABCD");
    EXPECT_FALSE (controller.PerformUndo());
}

TEST_F (Editor, DeleteTakesTheSelectedEffectAndADropCopiesOne)
{
    user().openAll();
    const auto effectRow = [&] (int layer, size_t index) -> Combination& { return *EditorDriver::rowsIn (row (layer), "Effect").at (index); };

    user().drop (effectRow (0, 1), effectRow (1, 0));
    ASSERT_EQ (user().layer (1).GetNumberOfEffects(), 3);
    EXPECT_EQ (user().layer (1).GetEffectAt (0)->GetUniqueEffectName(), "ADBE Invert");
    EXPECT_EQ (EditorDriver::findWidget (row (1), "ExpandButton").second->comboText, "3 Effect(s) applied");

    user().click (effectRow (0, 0));
    user().key (KeyPress (KeyPress::deleteKey));
    EXPECT_EQ (names(), "A*BCD");
    EXPECT_EQ (EditorDriver::rowsIn (row (0), "Effect").size(), 1u);
    test::picture (*view, "editor-cut-outs");
}

TEST_F (Editor, AllStepsOfADragAreOneStepOfTheHistory)
{
    auto& layer = user().layer (0);
    auto& radius = *layer.GetEffectAt (0)->getAttributeAt (0);
    const auto before = radius.value;

    for (const int value : { 11, 12, 13 })
    {
        MvcCommonFunctions::BeginChange (*model, layer, 1, EditedValues::ofEffect (*layer.GetEffectAt (0)));
        radius.SetValue (value);
        MvcCommonFunctions::ChangeMade (*model, layer, 1, value == 13);
    }

    controller.PerformUndo();
    EXPECT_EQ (radius.value, before);
    EXPECT_FALSE (controller.PerformUndo());
    controller.PerformRedo();
    EXPECT_EQ (radius.value.x, 13);
}

TEST_F (Editor, AFlipShowsInTheOptionsAndIsUndone)
{
    user().openAll();
    LayerOptionsMvcComponent options;
    options.setSize (200, 310);
    options.CreateUI (*model, user().layer (1));
    auto& shownFlip = *EditorDriver::findWidget (*model->GetMainCombination (layerOptionsView), "FlipCombo").second;

    auto& panel = user().control<KvTransformationsComponent> (row (1), "Transformation");
    dynamic_cast<juce::ComboBox&> (*test::findComponent (panel, [] (auto& c) { return c.getName() == "Flip" && dynamic_cast<juce::ComboBox*> (&c); }))
        .setSelectedItemIndex (1, juce::sendNotificationSync);
    EXPECT_LT (user().layer (1).transformation.scale.value.x, 0);
    EXPECT_EQ (shownFlip.value, 2);

    controller.PerformUndo();
    EXPECT_GT (user().layer (1).transformation.scale.value.x, 0);
    EXPECT_EQ (shownFlip.value, 1);
}

TEST_F (Editor, ALayerThatIsChosenElsewhereIsSelected)
{
    controller.PerformActionOnUI ({ .changeKind = CompositionMainHeaderCombination::layerWasSelected, .uuid = user().layer (2).uniqueId });
    EXPECT_EQ (names(), "ABC*D");
}

TEST_F (Editor, ThumbnailsFollowTheEffects)
{
    const auto middleIs = [&] (juce::Colour colour)
    {
        return test::pumpUntil ([&] { const auto& picture = RowParts::thumbnailOf (row (0)).image; return picture.isValid() && picture.getPixelAt (80, 60) == colour; });
    };

    EXPECT_TRUE (middleIs (juce::Colours::red));
    user().openAll();
    EditorDriver::press (user().control<juce::Button> (*EditorDriver::rowsIn (row (0), "Effect").at (1), "OnOffButton"));
    EXPECT_TRUE (middleIs (juce::Colours::cyan));
}
