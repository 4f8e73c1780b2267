/*
 * Tests the layer editor as a whole: model, view and controller over a composition of four layers,
 * driven mostly through EditorDriver. The tests check the layers as well as the rows, often by the
 * string that names() makes, and several walk back through the undo history. The fixture fills the
 * composition before it makes the model and then the view, and takes them down in the opposite
 * order.
 */
#include "EditorDriver.h"
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/rows/HeaderRows.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/editor/rows/SourceRows.h>
#include <kit/colours/ColourPicker.h>
#include <korvane3/editor/uncalled/K4CtaMvcModel.h>
#include <korvane3/editor/uncalled/LayerOptionsPanel.h>
#include <korvane3/remixer/effects/EffectPresets.h>
#include <korvane3/remixer/effects/LayerTransformations.h>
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

            // All four layers share one source. Effect 0 is the blur and effect 1 the inversion;
            // the tests rely on that order.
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
            // The view goes before the model and both before the layers, so that neither is left
            // referring to something that is gone.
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

            // A star follows each selected name: "A*BC*D" means that A and C are selected, in the
            // order of the rows.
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
    // The plain click takes A, the shift click extends that to A, B and C, and the command click
    // takes B out again.
    user().click (row (0));
    user().click (row (2), ModifierKeys::shiftModifier);
    user().click (row (1), ModifierKeys::commandModifier);
    EXPECT_EQ (names(), "A*BC*D");

    // Dragging one selected row takes the other one along: A and C land behind D in their old
    // order.
    user().drop (row (0), row (3));
    EXPECT_EQ (names(), "BDA*C*");

    const auto* deleted = &user().layer (2);
    EXPECT_TRUE (user().key (KeyPress (KeyPress::deleteKey)));
    EXPECT_EQ (names(), "BD");
    EXPECT_FALSE (user().key (KeyPress ('x')));

    user().key ({ 'n', ModifierKeys::commandModifier | ModifierKeys::shiftModifier | ModifierKeys::altModifier, 0 });
    EXPECT_EQ (names().length(), 3);
    controller.PerformUndo();

    // Undo brings back the deleted layer itself and not a copy, hence the comparison of addresses.
    // The next undo takes back the drop, and then nothing is left: the clicks were no steps of the
    // history.
    controller.PerformUndo();
    EXPECT_EQ (&user().layer (2), deleted);
    controller.PerformUndo();
    EXPECT_EQ (names(), "ABCD");
    EXPECT_FALSE (controller.PerformUndo());
}

// A range begins where the last row was selected that still is.
TEST_F (Editor, RangesAndTheCompositeLayerFollowTheClicks)
{
    const auto ctrl = ModifierKeys::commandModifier, shift = ModifierKeys::shiftModifier;
    user().click (row (0));
    user().click (row (1), ctrl);
    user().click (row (2), ctrl);
    // The second click on C deselects it, so the range starts at B. It replaces the selection,
    // which is why A loses its star. The next range starts at B as well, now upwards to A.
    user().click (row (2), ctrl);
    user().click (row (3), shift);
    EXPECT_EQ (names(), "AB*C*D*");
    user().click (row (0), shift);
    EXPECT_EQ (names(), "A*B*CD");

    auto& composite = model->getCompositeLayer();
    // Clicking the composite layer clears the selection of the others even with the modifier. A
    // second click deselects the composite layer too.
    user().click (user().rowOf (composite), ctrl);
    EXPECT_EQ (names(), "ABCD");
    EXPECT_TRUE (composite.selected);
    user().click (user().rowOf (composite), ctrl);
    EXPECT_FALSE (composite.selected);
}

// "Delete" would take what was selected.
TEST_F (Editor, AWidgetThatWasOnlyLaidOutSelectsNothing)
{
    user().openAll();
    user().click (row (3));
    const auto& parameters = *EditorDriver::rowsIn (row (0), "Effect").at (0)->GetCombinationAtIndex (0);
    const auto id = parameters.GetCombinationForColumn (0)[0]->GetWidgetUniqueId();

    // The widget belongs to A while D is selected. A change of height leaves that alone; an edit
    // moves the selection to A.
    controller.PerformActionForWidget ({ .messageType = MessageType::heightChanged, .widgetId = id });
    EXPECT_EQ (names(), "ABCD*");
    controller.PerformActionForWidget ({ .messageType = MessageType::effectChanged, .widgetId = id });
    EXPECT_EQ (names(), "A*BCD");
}

TEST_F (Editor, ShowsAnEffectWhosePlugInWasRemoved)
{
    // No effect is known as "Fog", so the row shows the stored name instead. readEffects adds to
    // the effects that are there, so the new one has the old count as its index.
    const auto stored = juce::parseXML ("<EFFECTS><EFFECT uniqname='Fog' name='Mist' isEnabled='1'/></EFFECTS>");
    const int number = user().layer (0).GetNumberOfEffects();
    user().layer (0).readEffects (*stored);
    user().openAll();
    ASSERT_EQ ((int) EditorDriver::rowsIn (row (0), "Effect").size(), number + 1);
    EXPECT_NO_THROW (EditorDriver::findWidget (row (0), "Mist (not installed)"));
    EXPECT_FALSE (EffectPresets::canSave (*user().layer (0).GetAllEffects()[number]));
}

TEST_F (Editor, OnlyMattesOfCutsFollowTheOrder)
{
    auto& own = user().layer (3);
    own.isTrackMatte = true;
    own.trackMatte = TrackMatteLuma;
    // Cutting through gives the layer below, B, an inverted alpha matte. The matte of D was set
    // directly and has to survive all of this.
    MvcCommonFunctions::ChangeLayer (*model, user().layer (0), [&] { user().layer (0).blendMode = CutThroughBelow; });
    auto& cut = user().layer (1);
    EXPECT_EQ (cut.trackMatte, TrackMatteAlphaInverted);

    user().drop (row (0), row (1));     // now it cuts C
    // `cut` still refers to B, which now lies above A. Its matte is cleared, and C at index 2 gets
    // one.
    EXPECT_EQ (std::pair (cut.trackMatte, cut.isTrackMatte), std::pair (NoTrackMatte, false));
    EXPECT_EQ (user().layer (2).trackMatte, TrackMatteAlphaInverted);
    EXPECT_EQ (std::pair (own.trackMatte, own.isTrackMatte), std::pair (TrackMatteLuma, true));
}

TEST_F (Editor, DeleteTakesTheSelectedEffectAndADropCopiesOne)
{
    user().openAll();
    const auto effectRow = [&] (int layer, size_t index) -> Combination&
    {
        return *EditorDriver::rowsIn (row (layer), "Effect").at (index);
    };

    // The inversion of A is copied in front of B's blur, so B has three effects and A keeps its
    // two.
    user().drop (effectRow (0, 1), effectRow (1, 0));
    ASSERT_EQ (user().layer (1).GetNumberOfEffects(), 3);
    EXPECT_EQ (user().layer (1).GetEffectAt (0)->GetUniqueEffectName(), "ADBE Invert");
    EXPECT_EQ (EditorDriver::findWidget (row (1), "ExpandButton").second->comboText, "3 Effect(s) applied");

    // The effect was clicked last, so Delete takes that and leaves layer A, which is selected and
    // has one effect row left.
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
        // Only the step to 13 is marked as the last, so one undo leads back past 12 and 11 to the
        // first radius, and one redo leads to 13 at once.
        MvcCommonFunctions::BeginChange (*model, layer, 1, { EditedValues::ofEffect (*layer.GetEffectAt (0)) });
        radius.SetValue (value);
        MvcCommonFunctions::ChangeMade (*model, layer, 1, value == 13);
    }

    controller.PerformUndo();
    EXPECT_EQ (radius.value, before);
    EXPECT_FALSE (controller.PerformUndo());
    controller.PerformRedo();
    EXPECT_EQ (radius.value.x, 13);
}

// Whatever was done, the way back ends at the first state and the way forth at the last one.
TEST_F (Editor, ALongHistoryLeadsBackAndForth)
{
    // A fixed seed repeats the same choices at each run, so a failure can be reproduced.
    juce::Random random (7);
    const auto stored = [&] { return composition.GetXml()->toString(); };
    const auto any = [&] { return (int) random.nextInt (composition.GetAllLayers().size()); };
    std::vector<juce::String> states { stored() };

    // Exchanging two equal effects is a step, too.
    const auto note = [&] (std::vector<juce::String>& all)
    {
        // A state equal to the one before it is dropped, during the edits and on the way back
        // alike, or the lists couldn't be compared.
        if (const auto now = stored(); now != all.back())
            all.push_back (now);
    };

    const std::function<void()> edits[]
    {
        [&] { user().key (KeyPress ('d', ModifierKeys::commandModifier, 0)); },
        [&] { if (composition.GetAllLayers().size() > 2) user().key (KeyPress (KeyPress::deleteKey)); },
        [&] { user().drop (row (any()), row (any())); },
        [&]
        {
            auto& layer = user().layer (any());
            MvcCommonFunctions::ChangeLayer (*model, layer,
                                             [&] { layer.blendMode = layer.blendMode == CutThroughBelow ? BlendNormal : CutThroughBelow; });
        },
        [&] { auto& layer = user().layer (any()); MvcCommonFunctions::ChangeLayer (*model, layer,
                                                                                   [&] { layer.visible = ! layer.visible; }); },
        [&]
        {
            auto &from = user().layer (any()), &to = user().layer (any());

            if (from.GetNumberOfEffects() > 0)
                MvcCommonFunctions::InsertEffects (*model, { &to }, { from.GetEffectAt (0) }, to.GetEffectAt (random.nextInt (3)));
        },
        [&] { MvcCommonFunctions::DeleteEffects (*model, { &user().layer (any()) }, random.nextBool()); },
        [&]
        {
            auto& layer = user().layer (any());

            // The first effect is moved to the last one, so there have to be two.
            if (const int number = layer.GetNumberOfEffects(); number > 1)
                MvcCommonFunctions::MoveEffects (*model, layer, { layer.GetEffectAt (0) }, *layer.GetEffectAt (number - 1));
        },
        [&]
        {
            auto& layer = user().layer (any());

            if (auto* effect = layer.GetEffectAt (0))
                MvcCommonFunctions::ChangeEffect (*model, layer, *effect,
                                                  [&] { effect->getAttributeAt (0)->SetValue (random.nextInt (3)); });
        }
    };

    for (int i = 0; i < 400; ++i)
    {
        // About one click in three has the command modifier, so that more than one row can be
        // selected when an edit runs.
        user().click (row (any()), random.nextInt (3) == 0 ? ModifierKeys::commandModifier : 0);
        edits[random.nextInt (std::size (edits))]();

        note (states);
    }

    // Fails a run in which too few edits changed anything for the comparison below to mean much.
    ASSERT_GT (states.size(), 100u);

    for (auto go : { &Controller::PerformUndo, &Controller::PerformRedo })
    {
        std::vector<juce::String> seen { stored() };

        while ((controller.*go)())
            note (seen);

        // Undoing passes the states from the last to the first, so the list is turned round before
        // it is compared. The second turn restores the order of the edits, which is that of
        // redoing.
        std::reverse (states.begin(), states.end());
        EXPECT_TRUE (seen == states);
    }
}

TEST_F (Editor, AFlipShowsInTheOptionsAndIsUndone)
{
    user().openAll();
    LayerOptionsMvcComponent options (*model);
    options.setSize (200, 310);
    options.CreateUI (user().layer (1));
    auto& shownFlip = *EditorDriver::findWidget (*model->GetMainCombination (layerOptionsView), "FlipCombo").second;

    auto& panel = user().control<KvTransformationsComponent> (row (1), "Transformation");
    // Item index 1 is value 2 in the options, where the values count from 1. The flip makes the
    // horizontal scale negative, and undoing it makes it positive again.
    dynamic_cast<juce::ComboBox&> (*test::findComponent (panel, [] (auto& c) { return c.getName() == "Flip"
                                                                                && dynamic_cast<juce::ComboBox*> (&c); }))
        .setSelectedItemIndex (1, juce::sendNotificationSync);
    EXPECT_LT (user().layer (1).transformation.scale.value.x, 0);
    EXPECT_EQ (shownFlip.value, 2);

    controller.PerformUndo();
    EXPECT_GT (user().layer (1).transformation.scale.value.x, 0);
    EXPECT_EQ (shownFlip.value, 1);
}

TEST_F (Editor, ASolidShowsItsColourAndItsSize)
{
    auto& row = model->GetMainCombination (layerTreeView)
                    ->AddCombination (SourceRows::GetSolidLayerAttributes (*Project::GetInstance().GetAllSources()[0]));
    // The rows were added directly to the tree's main row, so the view is told to build its tree
    // again before its holders are used.
    controller.PerformActionOnUI ({ ActionForUI::recreateTree });
    test::picture (*view, "solid-source");

    EXPECT_EQ (test::find<KvColorPicker> (*view->getHolderOf (row))->getColour(), juce::Colours::red);

    // Nested row 0 is the width and 1 the height; the number is the first widget of column 1.
    for (const auto& [index, size] : { std::pair (0, "720"), std::pair (1, "480") })
        EXPECT_EQ (row.GetCombinationAtIndex (index)->GetCombinationForColumn (1)[0]->text, size);
}

TEST_F (Editor, ALayerThatIsChosenElsewhereIsSelected)
{
    controller.PerformActionOnUI ({ .changeKind = CompositionMainHeaderCombination::layerWasSelected, .uuid = user().layer (2).uniqueId });
    EXPECT_EQ (names(), "ABC*D");
}

TEST_F (Editor, ThumbnailsFollowTheEffects)
{
    // The picture may be made later than the edit, so its colour is awaited and an invalid image
    // counts as not yet there.
    const auto middleIs = [&] (juce::Colour colour)
    {
        return test::pumpUntil ([&] { const auto& picture = RowParts::thumbnailOf (row (0)).image; return picture.isValid()
                                       && picture.getPixelAt (80, 60) == colour; });
    };

    EXPECT_TRUE (middleIs (juce::Colours::red));
    user().openAll();
    EditorDriver::press (user().control<juce::Button> (*EditorDriver::rowsIn (row (0), "Effect").at (1), "OnOffButton"));
    // Inverting red, 255, 0, 0, gives 0, 255, 255, which is cyan. The blur makes no difference in
    // the middle of an even colour.
    EXPECT_TRUE (middleIs (juce::Colours::cyan));
}
