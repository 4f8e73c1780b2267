/*
 * Works the editor's widgets with made-up mouse and control events and checks the values that
 * arrive in the effect. For each test, show() builds a composition with one layer and one effect,
 * makes the model and the view from it, and returns the widget together with the effect in the
 * layer. Changes go through the controller, so many tests then undo them step by step, which also
 * shows that a mere click leaves no step behind.
 */
#include "EditorDriver.h"
#include <korvane3/editor/uncalled/K4CtaMvcModel.h>
#include <korvane3/editor/widgets/BevelCurves.h>
#include <korvane3/editor/widgets/ColourFlipFlop.h>
#include <korvane3/editor/widgets/CurvesWidget.h>
#include <korvane3/editor/widgets/FillChooser.h>
#include <korvane3/editor/widgets/GradientWidget.h>
#include <korvane3/editor/widgets/LevelsWidget.h>
#include <korvane3/editor/widgets/LightDirection.h>
#include <korvane3/editor/widgets/TextureFlipFlop.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/scene/Project.h>
#include <testkit/BusyDecoders.h>

namespace
{
    struct Widgets : testing::Test
    {
        ~Widgets() override
        {
            // The view was made from the model, so it goes first, and the project is destroyed
            // only when neither is left to use it.
            view = nullptr;
            model = nullptr;
            Project::DestroyInstance();
        }

        // In an editor of one layer that has only this effect.
        template <typename Widget, typename Kind = Effect>
        std::pair<Widget&, Kind&> show (const char* effectName)
        {
            auto& layer = *composition.AddLayer (-1, Layer::plainLayer);
            layer.AddEffect (Effect::getEffectByName (effectName));
            model = std::make_unique<K4CtaMvcModel> (controller, composition);
            view = controller.GetUIForModel (*model, layerTreeView);
            view->setSize (340, 700);
            // The widget can only be found once it exists, so the rows are opened before the
            // search below.
            EditorDriver { *model, *view }.openAll();
            EditorDriver::settle();
            test::picture (*view, juce::String ("editor-") + effectName);
            // The effect is taken back from the layer, so a test sees the object that the editor
            // changes. A wrong Kind throws here.
            return { *test::find<Widget> (*view), dynamic_cast<Kind&> (*layer.GetEffectAt (0)) };
        }

        static void drag (juce::Component& c, juce::Point<float> from, juce::Point<float> to)
        {
            c.mouseDown (test::mouseAt (c, from.x, from.y));
            // The starting point goes along with the move, so the component can tell a drag from a
            // click by the distance.
            c.mouseDrag (test::mouseAt (c, to.x, to.y, juce::ModifierKeys::leftButtonModifier, 1, from));
            EditorDriver::settle();
        }

        template <typename Control>
        static Control& named (juce::Component& root, const char* name)
        {
            // Both name and type must match, so a component of another kind with the same name is
            // passed over.
            return dynamic_cast<Control&> (*test::findComponent (root, [=] (auto& c) { return c.getName() == name
                                                                                        && dynamic_cast<Control*> (&c); }));
        }

        // Members are destroyed from the last to the first, so the view and the model go before
        // the controller and the composition they use.
        Composition composition { 1 };
        Controller controller;
        std::unique_ptr<K4CompositionModel> model;
        std::unique_ptr<ViewRenderer> view;
    };
}

TEST_F (Widgets, AGradientGetsAColourWithRowsOfItsOwn)
{
    auto [widget, gradient] = show<KvGradientCustomComponent, GradientEffect> ("Gradient_Effect");
    const int height = view->getNeededHeight();
    EditorDriver::press (named<juce::Button> (widget, "Swatch Add Button"));
    ASSERT_EQ (gradient.getNumberOfColours(), 3);
    // The new colour's rows take 40 pixels, and undoing it has to give them back.
    EXPECT_EQ (view->getNeededHeight(), height + 40);

    drag (widget, widget.getPlaceOf (1), widget.getPlaceOf (1).translated (30, 45));
    EXPECT_NEAR (gradient.stopAt (1).position.value.x, 0.75, 0.01);

    const auto place = widget.getPlaceOf (2);
    const auto press = test::mouseAt (widget, place.x, place.y);
    widget.mouseDown (press);
    // Two pixels each way are too little for a drag, so the stop must stay where it is.
    widget.mouseDrag (press.withNewPosition (place.translated (-2, -2)));    // only a click
    EXPECT_EQ (widget.getPlaceOf (2), place);

    // The first undo takes back the drag and the second the new colour; the click in between has
    // left no step.
    controller.PerformUndo();
    EXPECT_EQ (gradient.stopAt (1).position.value.x, 0.5);
    controller.PerformUndo();
    EXPECT_EQ (view->getNeededHeight(), height);
}

TEST_F (Widgets, AFlipFlopKeepsATypedOrderAndShufflesItsSwatches)
{
    auto [widget, flipFlop] = show<KvColorFlipFlopAttributeComponent, ColourFlipFlopEffect> ("Color Flip Flop");
    auto& type = named<juce::ComboBox> (widget, "Flip Flop Type");
    type.setText ("12", juce::sendNotificationSync);
    EditorDriver::settle();
    EXPECT_EQ (flipFlop.getFlipFlopType(), "12");
    // The typed order is also one of the listed ones, so the box selects that entry.
    EXPECT_EQ (type.getSelectedId(), 5);

    type.setSelectedId (9, juce::sendNotificationSync);
    EditorDriver::settle();
    // The order is shuffled, so only its length can be foretold.
    EXPECT_EQ (flipFlop.getFlipFlopType().length(), 9);
    controller.PerformUndo();
    EXPECT_EQ (type.getText(), "12");
}

TEST_F (Widgets, TexturesSwapPlaces)
{
    auto [widget, flipFlop] = show<KvTextureFlipFlopAttributeComponent, TextureFlipFlopEffect> ("Texture Flip Flop");
    TextureSwatches::assign (flipFlop, 4, test::temporaryFolder().getChildFile ("Slate.tzTexture"));
    // The first swatch found is number 0, and it is told that number 4 was dropped on it. As 0 was
    // empty, the texture moves there and 4 becomes empty.
    test::find<TextureSwatchComp> (widget)->onDrop (4, false);
    EditorDriver::settle();
    EXPECT_NE (flipFlop.GetTextureFillEffectAtSwatch (0), nullptr);
    EXPECT_EQ (flipFlop.GetTextureFillEffectAtSwatch (4), nullptr);

    controller.PerformUndo();
    EXPECT_EQ (flipFlop.GetTextureFillEffectAtSwatch (0), nullptr);
    EXPECT_NE (flipFlop.GetTextureFillEffectAtSwatch (4), nullptr);
}

// A camera's takes longer to read than the window can wait.
TEST_F (Widgets, APhotographIsShownAsSoonAsItIsRead)
{
    juce::Image photo (juce::Image::RGB, 40, 40, false);
    photo.clear (photo.getBounds(), juce::Colours::red);
    auto [widget, fill] = show<LYCustomPatternComp, ImageFillEffect> ("CG_ImageFillEffect");
    // The widget is a structured binding, which not all compilers let a lambda capture by default,
    // so it gets a name of its own.
    const auto getShown = [&, &shown = widget]
    {
        return shown.createComponentSnapshot (shown.getLocalBounds()).getPixelAt (shown.getWidth() * 3 / 4, 62);
    };

    {
        // With the decoders kept busy and no patience at all, the picture cannot be ready when the
        // window first asks, so it has to be drawn without it.
        const test::BusyDecoders others;
        const media::Patience patience (media::Patience::in (0));
        named<juce::Label> (widget, "Custom File Label").setText (test::savePicture (photo, "Photo").getFullPathName(),
                                                                  juce::sendNotificationSync);
        EditorDriver::settle();
        EXPECT_NE (getShown(), juce::Colours::red);
    }

    // The decoders are free again, and the picture must appear without any further input.
    EXPECT_TRUE (test::pumpUntil ([&] { return getShown() == juce::Colours::red; }));
}

TEST_F (Widgets, TheTrackballGivesBothAngles)
{
    auto [holder, bevel] = show<TrackballComponentHolder> ("Power Bevel");
    auto& ball = *test::find<TrackballComponent> (holder);
    // From the centre at (17, 17) the mouse ends 8 to the right and 7 up: the direction is atan (7
    // / 8), about 41 degrees. The distance is 10.6, and with a radius of 17 the height is acos
    // (10.6 / 17), about 51 degrees.
    drag (ball, { 17, 17 }, { 25, 10 });
    EXPECT_EQ (holder.getAttribute().value, KeyValueObj (41, 51));
    // Straight down is 270 degrees, and 23 pixels lie beyond the radius, so the height stops at 0.
    drag (ball, { 17, 17 }, { 17, 40 });
    EXPECT_EQ (holder.getAttribute().value, KeyValueObj (270, 0));
}

TEST_F (Widgets, TheGammaStaysWhenTheWhitePointMoves)
{
    auto [widget, levels] = show<KvLevelCustomComponent> ("ADBE Easy Levels");
    auto& input = *test::find<juce::Slider> (widget);
    input.setMaxValue (200, juce::sendNotificationSync);
    EXPECT_EQ (levels.getAttributeAt (3)->value.x, 200);
    // The middle thumb follows the white point to half of 200, so that the gamma it stands for
    // stays the same.
    EXPECT_NEAR (input.getValue(), 100, 0.01);
    // With the middle thumb at the black end, the gamma stops at its limit of 10.
    input.setValue (0, juce::sendNotificationSync);
    EXPECT_NEAR (levels.getAttributeAt (4)->value.x, 10, 0.01);
}

TEST_F (Widgets, ACurveGoesThroughItsPoints)
{
    auto [widget, curves] = show<VororoSplineHolderComp, CurvesEffect> ("Curves");
    auto& strip = *test::find<VororoSplineStripComp> (widget);
    // A reference, so the checks below read the table as it is after each edit.
    const auto& levels = curves.GetCurve (RGB).table.outputval;
    const auto corner = strip.getSquare().getPosition().toFloat();
    // The strip has one pixel per level and y runs downwards, so the drag takes hold of the line
    // at 128, 255 - 127 = 128, and leaves a point at 100, 255 - 55 = 200. The ends stay at 0 and
    // 255.
    drag (strip, corner.translated (128, 127), corner.translated (100, 55));
    EXPECT_EQ (levels[0], 0);
    EXPECT_EQ (levels[100], 200);
    EXPECT_EQ (levels[255], 255);

    // Five pixels from the point is near enough to take hold of it, and a move of one pixel is not
    // yet a drag, so the point stays.
    const auto press = test::mouseAt (strip, corner.x + 105, corner.y + 60);
    strip.mouseDown (press);
    strip.mouseDrag (press.withNewPosition (press.position.translated (1, 0)));    // only a click
    EXPECT_EQ (levels[100], 200);

    controller.PerformUndo();
    // One undo gives the straight line back, so the click was not recorded.
    EXPECT_EQ (levels[100], 100);
}

TEST_F (Widgets, ABevelKeepsItsCurves)
{
    auto [widget, bevel] = show<DoubleSplineComp> ("Power Bevel");
    auto& combined = *test::find<juce::ToggleButton> (widget);
    // Looked up anew each time, as the toggle changes which strips are visible. The result is null
    // when there is none of that size.
    const auto stripOf = [&widget = widget] (int side)
    {
        return dynamic_cast<VororoSplineStripComp*> (test::findComponent (widget, [=] (auto& c)
        {
            const auto* strip = dynamic_cast<VororoSplineStripComp*> (&c);
            return strip != nullptr && strip->isVisible() && strip->side == side;
        }));
    };

    EXPECT_TRUE (combined.getToggleState());
    const auto corner = stripOf (255)->getSquare().getPosition().toFloat();
    drag (*stripOf (255), corner.translated (128, 127), corner.translated (100, 55));

    combined.triggerClick();
    EditorDriver::settle();
    EXPECT_EQ (stripOf (255), nullptr);
    const auto small = stripOf (128)->getSquare().getPosition().toFloat();
    // These strips are half as large: (50, 28) is level 100, (128 - 28) * 2 = 200, the point made
    // above. It is dragged to (128 - 100) * 2 = 56, which only the shadow's text may show.
    drag (*stripOf (128), small.translated (50, 28), small.translated (50, 100));    // the shadow's, which comes first

    const auto copy = Effect::getEffectByName ("Power Bevel");
    // The curves are read from a copy loaded from XML, so they must survive saving too.
    ASSERT_TRUE (copy->LoadDataFromXml (*bevel.getXmlElement (0)));
    EXPECT_EQ (copy->getAttributeAt (12)->value.text, "0,0,100,200,255,255");
    EXPECT_EQ (copy->getAttributeAt (13)->value.text, "0,0,100,56,255,255");

    // The steps come back in reverse: the shadow's drag, then the separation, and with the third
    // undo the first drag.
    controller.PerformUndo();
    controller.PerformUndo();
    EXPECT_TRUE (combined.getToggleState());
    EXPECT_NE (stripOf (255), nullptr);
    controller.PerformUndo();
    EXPECT_EQ (bevel.getAttributeAt (12)->value.text, "");

    // A stranger's has no end.
    bevel.getAttributeAt (12)->SetValue (juce::String::repeatedString ("1,2,", 2000000));
    // The text has 8 million characters, and the widget still has to draw itself.
    EXPECT_TRUE (test::picture (widget).isValid());
}
