/*
 * Drives the panels for effects, masks and layer transformations through their controls, and
 * checks the values that come out and the messages that are sent. An edit reaches the value at
 * once, while some messages are posted and arrive only when the test pumps them. So the tests
 * empty the list of heard messages between steps. Menus and questions are answered by functions
 * that are lined up before the click which opens them.
 */
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/remixer/effects/EffectPanel.h>
#include <korvane3/remixer/effects/EffectPresets.h>
#include <korvane3/remixer/effects/MaskPanel.h>
#include <korvane3/remixer/effects/LayerTransformations.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/remixer/layers/InnerParameters.h>
#include <kit/colours/ColourPicker.h>
#include <motionstage/effects/Effect.h>
#include <motionstage/scene/Composition.h>
#include <qffcodec/QFFileReader.h>
#include <rasterdeck/Canvas.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/values/KvDraggableSlider.h>
#include <testkit/TestKit.h>

using juce::String;

namespace
{
    // A parameter of every kind that has an editor.
    struct EveryKind : Effect
    {
        EveryKind() : Effect ({ "Every Kind", "Every_Kind", "Every Kind" }) {}
        void render (Canvas&, const FrameContext&) override {}

        // Each of these adds a parameter to the effect and keeps a reference to it, so the order
        // of the members is that of the parameters. A new one in between can move the places by
        // which tests ask for editors.
        Attribute& amount = slider ("Amount", 5, 0, 10).withStep (0.1);
        Attribute& turn = angle ("Angle", 90);
        Attribute& kind = popup ("Kind", 1, { "One", "", "Three" });
        Attribute& isStrong = checkbox ("Strong", true);
        Attribute& fill = colour ("Colour", juce::Colours::orange);
        Attribute& place = point ("Place", 100, 200);
        // Linked at 2 to 1, which the test of proportions counts on.
        Attribute& size = add ("Size", ATTR_LINKED_PAIR, { true, 200, 100 });
        Attribute& glow = add ("Glow", ATTR_EDGE, { true, 40 }).withLimits (0, 100);
        Attribute& line = add ("Line", ATTR_TOGGLED_SLIDER, { false, 40 }).withLimits (0, 100);
        Attribute& file = add ("Picture", ATTR_TEXT, "/tmp/leaves.png");
        Attribute& range = add ("Range", ATTR_RANDOM_RANGE, { 10, 50, 20 });
        // The three numbers are the low end, the bright end and the gamma.
        Attribute& levels = add ("Levels", ATTR_RANDOM_RANGE, { 0, 255, 1 }).withUnits (AttributeUnits::level);
        Attribute& stop = add ("Stop", ATTR_COLOR_STOP, { juce::Colours::teal, true });
        Attribute& histogram = add ("Histogram", ATTR_CUSTOM);
        Attribute& secret = slider ("Secret", 1, 0, 2).hidden();
        Attribute& border = checkbox ("Border", true).startingGroup();
        Attribute& width = slider ("Width", 3, 0, 9);
        Attribute& borderColour = colour ("Border Colour", juce::Colours::white).disabled();
        // Ends the group that "Border" starts: folding hides "Width" and "Border Colour", but not
        // "Blend".
        Attribute& endOfGroup = group();
        Attribute& blend = percentage ("Blend", 100);
    };

    struct Heard : KvSettingsTarget
    {
        void handleNotification (VIDEOSETTINGS_MSG code, EventData, bool&) override    { codes.push_back (code); }
        // Hands over the codes and leaves none, so that each check sees only what came since the
        // last one.
        std::vector<int> take()    { return std::exchange (codes, {}); }

        std::vector<int> codes;
    };

    struct EffectPanels : testing::Test
    {
        EffectPanels()     { juce::LookAndFeel::setDefaultLookAndFeel (&look); }
        // The look is a member and goes right after this body, so it must not stay the default any
        // longer.
        ~EffectPanels()    { juce::LookAndFeel::setDefaultLookAndFeel (nullptr); }

        template <typename Panel>
        void show (Panel& panel, const String& picture)
        {
            panel.addTarget (&heard);
            // The height depends on the panel's rows, and without a size the controls would have
            // no positions for the tests that use the mouse.
            panel.setSize (320, panel.calculateHeight());
            test::picture (panel, picture);
        }

        // The control of a kind that belongs to the editor of that name.
        template <typename Control>
        static Control& controlOf (KvEffectComponent& panel, const String& name)
        {
            // Several editors hold controls of the same type, so the search first finds the editor
            // by its parameter's name and then looks only inside it.
            auto* editor = test::findComponent (panel, [&] (auto& c)
            {
                auto* e = dynamic_cast<KvAttributeComponent*> (&c);
                return e != nullptr && e->getAttribute().name == name;
            });
            return *test::find<Control> (*editor);
        }

        template <typename Control>
        static Control& find (juce::Component& panel, const String& name)
        {
            // Goes by the name of the control itself, not by that of a parameter as controlOf()
            // does. The type has to fit too.
            return *dynamic_cast<Control*> (test::findComponent (panel, [&] (auto& c) { return c.getName() == name
                                                                                         && dynamic_cast<Control*> (&c) != nullptr; }));
        }

        static void edit (juce::Component& panel, const String& name, double value)
        {
            auto& number = find<KvDraggableLabel> (panel, name);
            number.setValue (value);
            // Sent at once; an ordinary change message would wait for the message loop, and the
            // checks that follow would come too early.
            number.sendSynchronousChangeMessage();
        }

        KvLookAndFeel look;
        // Belongs to the fixture and so outlives the panels, which are local to the tests and have
        // it as their target.
        Heard heard;
    };
}

TEST_F (EffectPanels, OfferAnEditorForEveryKindOfParameter)
{
    EveryKind effect;
    KvEffectComponent panel (effect, 2);
    show (panel, "effect-panel");

    auto& slider = controlOf<KvDraggableSlider> (panel, "Amount");
    auto& choice = controlOf<juce::ComboBox> (panel, "Kind");
    auto& box = controlOf<juce::ToggleButton> (panel, "Strong");
    auto& colour = controlOf<KvColorPicker> (panel, "Colour");

    slider.setValue (7.5);
    slider.sendSynchronousChangeMessage();
    // A popup's value is the id of the chosen entry, which counts from 1.
    choice.setSelectedId (3, juce::sendNotificationSync);
    box.setToggleState (false, juce::sendNotificationSync);
    colour.setColour (juce::Colours::green);
    colour.sendSynchronousChangeMessage();

    EXPECT_EQ (effect.amount.value, KeyValueObj (7.5));
    EXPECT_EQ (effect.kind.value, KeyValueObj (3));
    EXPECT_EQ (effect.isStrong.value, KeyValueObj (false));
    EXPECT_EQ (effect.fill.value, KeyValueObj (juce::Colours::green));

    // What others change is shown, and changes nothing.
    test::pumpPosted();
    // The edits above have posted messages. They are delivered and dropped here, or they would be
    // taken for an answer to what follows.
    heard.take();
    effect.amount.SetValue (2);
    effect.kind.SetValue (1);
    panel.UpdateEffectUI (false);
    EXPECT_EQ (slider.getValue(), 2);
    EXPECT_EQ (choice.getText(), "One");
    // Without pumping, an empty list would prove nothing, as a message could still be waiting.
    test::pumpPosted();
    EXPECT_TRUE (heard.take().empty());
}

TEST_F (EffectPanels, AskHowATextureMakesTransparentOnlyWhereItDoes)
{
    for (const auto& [name, isMatte] : { std::pair ("CG_ImageFillEffect", false), { "TextureMatteEffect", true } })
    {
        const auto effect = Effect::getEffectByName (name);
        hideInnerParameters (*effect);
        KvEffectComponent panel (*effect, 0);
        int found = 0;

        // Ends at the first place without an editor. The count is then compared with a bool:
        // exactly one editor of that name for the matte, none for the fill.
        for (int i = 0; const auto* editor = panel.GetAttributeComponentAtIndex (i); ++i)
            found += editor->getAttribute().name == "Matte Type";

        EXPECT_EQ (found, isMatte) << name;
    }
}

TEST_F (EffectPanels, KeepPartsOfAValueThatArentEdited)
{
    EveryKind effect;
    KvEffectComponent panel (effect, 0);

    auto& picker = controlOf<KvColorPicker> (panel, "Glow");
    picker.setColour (juce::Colours::red);
    picker.sendSynchronousChangeMessage();
    EXPECT_EQ (effect.glow.value.x, 40);
    EXPECT_TRUE (effect.glow.value.flag);
    EXPECT_TRUE (effect.glow.value.colorize);       // a picked colour is to be seen
    EXPECT_EQ (effect.glow.value.colour, KeyColour (juce::Colours::red));

    // In proportion, within the limits.
    auto& size = controlOf<NumberPair> (panel, "Size");
    // 300 is one and a half times 200, so the linked 100 becomes 150.
    edit (size, "Position X", 300);
    EXPECT_EQ (effect.size.value, KeyValueObj (true, 300, 150));
    // Nothing can be scaled up from a width of 0, yet the 100 that follows must still find the 2
    // to 1 and give 50.
    edit (size, "Position X", 0);
    edit (size, "Position X", 100);
    EXPECT_EQ (effect.size.value, KeyValueObj (true, 100, 50));
}

TEST_F (EffectPanels, KeepTheGammaWhenTheEndsOfLevelsMove)
{
    EveryKind effect;
    KvEffectComponent panel (effect, 0);
    // Gives the slider its size, from which the drag below works out where to press.
    show (panel, "effect-panel");
    auto& slider = controlOf<KvSlider> (panel, "Levels");
    const auto drag = [&] (double from, double to)
    {
        // Turns a value into a point at half the slider's height, so that the drags can be written
        // as values.
        const auto at = [&] (double value) { return juce::Point<float> (slider.getPositionOfValue (value),
                                                                        (float) slider.getHeight() / 2); };
        slider.mouseDown (test::mouseAt (slider, at (from).x, at (from).y));
        slider.mouseDrag (test::mouseAt (slider, at (to).x, at (to).y, juce::ModifierKeys::leftButtonModifier, 1, at (from)));
        slider.mouseUp (test::mouseAt (slider, at (to).x, at (to).y, juce::ModifierKeys::leftButtonModifier, 1, at (from)));
    };
    // The slider runs against the levels: the bright end of 255 lies at 0, and dragging it to 55
    // leaves 255 - 55 = 200. The low end and the gamma must not move with it.
    drag (0, 55);                                       // the bright end
    EXPECT_NEAR (effect.levels.value.y, 200, 4);
    EXPECT_EQ (effect.levels.value.x, 0);
    EXPECT_EQ (effect.levels.value.z, 1);

    edit (panel, "Mid", 2);
    EXPECT_EQ (effect.levels.value.z, 2);
    edit (panel, "Low", 230);                           // not above the bright end
    // The typed low end wins over the bright one, which stood near 200 and is pushed to 232, two
    // above it. The gamma of 2 stays.
    EXPECT_EQ (effect.levels.value, KeyValueObj (230, 232, 2));
}

TEST_F (EffectPanels, TellOnceOfChangesInARow)
{
    using namespace SettingsMessage;
    EveryKind effect;
    KvEffectComponent panel (effect, 0);
    panel.addTarget (&heard);
    auto& slider = controlOf<KvDraggableSlider> (panel, "Amount");

    const auto drag = [&]
    {
        for (double value : { 1.0, 2.0, 3.0 })
        {
            slider.setValue (value);
            slider.sendSynchronousChangeMessage();
        }

        // The three changes are sent before anything posted is delivered, which gives the panel
        // the chance to put them into one message.
        test::pumpPosted();
        return heard.take();
    };
    EXPECT_EQ (drag(), (std::vector<int> { effectClicked, effectChanged }));
    // The value still changes while the effect is off, but the panel then tells of an edited layer
    // instead of a changed effect.
    effect.enabled = false;
    EXPECT_EQ (drag(), (std::vector<int> { effectClicked, layerEdited }));
}

TEST_F (EffectPanels, AskForTheirRemovalOnlyWhenDeleteIsMeantForThem)
{
    EveryKind effect;
    KvEffectComponent panel (effect, 0);
    show (panel, "effect-panel");
    // Keys reach a component only through the window it lies in, and only a visible one can take
    // the focus.
    panel.addToDesktop (0);
    panel.setVisible (true);

    const auto press = [&] (juce::Component& focused)
    {
        focused.grabKeyboardFocus();
        // The window system may grant the focus later, so the key has to wait for it.
        EXPECT_TRUE (test::pumpUntil ([&] { return focused.hasKeyboardFocus (false); }));
        // Goes in through the window as a real key does: first to the focused component, then up
        // through its parents.
        panel.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::deleteKey));
        return heard.take();
    };
    // With the focus in a slider, Delete is meant for that, although the key passes through the
    // same panel.
    EXPECT_TRUE (press (controlOf<KvSlider> (panel, "Amount")).empty());
    EXPECT_EQ (press (panel), std::vector<int> { SettingsMessage::clearEffects });
}

TEST_F (EffectPanels, AskBeforeTheirValuesAreGivenUp)
{
    // A fixture can't be made without a test body. An empty one lets it stand here as an object,
    // beside the fixture that this test already has.
    struct : TestCatalog { void TestBody() override {} } catalog;
    const auto effect = Effect::getEffectByName ("ADBE Drop Shadow");
    // The whole effect as text, so that one comparison covers all its values.
    const auto getValues = [&] { return effect->getXmlElement (0)->toString(); };
    const auto usual = getValues();
    KvEffectComponent panel (*effect, 0);
    const auto reset = [&] (std::vector<test::ModalAnswers::Answer> answers)
    {
        // The menu opens before any question, so its answer goes in front of those that were
        // passed in.
        answers.insert (answers.begin(), [] (juce::Component& menu)
        {
            for (const int key : { juce::KeyPress::downKey, juce::KeyPress::downKey, juce::KeyPress::returnKey })    // below "Save Preset"
                menu.keyPressed (juce::KeyPress (key));
        });
        // Has to live through the click below, as the menu and the question open during it.
        const test::ModalAnswers all (std::move (answers));
        find<juce::Button> (panel, "Presets PopUpBtn").onClick();
        return getValues();
    };
    EXPECT_EQ (reset ({}), usual) << "there is nothing to lose";

    panel.GetAttributeComponentAtIndex (4)->getAttribute().SetValue (30.0);
    const auto changed = getValues();
    // Were 30 the usual distance, the checks below would pass without anything to lose.
    EXPECT_NE (changed, usual);
    EXPECT_EQ (reset ({ test::ModalAnswers::click ("Cancel") }), changed);
    EXPECT_EQ (reset ({ test::ModalAnswers::click ("OK") }), usual);
}

// Presets can be tried one after the other, though.
TEST_F (EffectPanels, AskBeforeAPresetReplacesWhatNoneHas)
{
    struct : TestCatalog { void TestBody() override {} } catalog;
    const auto effect = Effect::getEffectByName ("ADBE Drop Shadow");
    KvEffectComponent panel (*effect, 0);
    auto& distance = panel.GetAttributeComponentAtIndex (4)->getAttribute();

    // Leaves the effect at 40, which the second preset holds, so the first load gives up nothing
    // that isn't stored.
    for (const double value : { 30.0, 40.0 })
    {
        distance.SetValue (value);
        PresetsDB::addPresetRecord ({ .presetType = EffectPresets::nameOf (*effect), .presetValue = effect->getXmlElement (0)->toString(),
                                      .presetName = juce::String (value) });
    }

    const auto loadFirst = [&] (std::vector<test::ModalAnswers::Answer> answers)
    {
        answers.insert (answers.begin(), [] (juce::Component& menu)
        {
            for (const int key : { juce::KeyPress::downKey, juce::KeyPress::rightKey })
                menu.keyPressed (juce::KeyPress (key));

            // The right arrow has opened a submenu, which is a window of its own and the last on
            // the desktop. Return has to go to that one, not to the menu that was passed in.
            auto& desktop = juce::Desktop::getInstance();
            desktop.getComponent (desktop.getNumComponents() - 1)->keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        });
        const test::ModalAnswers all (std::move (answers));
        find<juce::Button> (panel, "Presets PopUpBtn").onClick();
        return distance.value.x;
    };
    // No answer for a question is lined up, since none is expected.
    EXPECT_EQ (loadFirst ({}), 30);

    // No preset has 50, so this value would be lost: "Cancel" keeps it, and "OK" loads the 30 of
    // the first preset.
    distance.SetValue (50.0);
    EXPECT_EQ (loadFirst ({ test::ModalAnswers::click ("Cancel") }), 50);
    EXPECT_EQ (loadFirst ({ test::ModalAnswers::click ("OK") }), 30);
}

TEST_F (EffectPanels, FoldGroupsAndRememberIt)
{
    EveryKind effect;
    K4UIStateInfo state;
    int opened = 0;
    {
        // This panel is gone when the second is made, so the fold must have been kept outside it.
        KvEffectComponent panel (effect, 0);
        panel.setUIStateInfo (state);
        panel.addTarget (&heard);
        opened = panel.calculateHeight();

        // Fifteen parameters are declared before "Border", yet its editor is at 14: places of
        // editors and of parameters can't be exchanged.
        auto* border = panel.GetAttributeComponentAtIndex (14);
        ASSERT_NE (border, nullptr);
        EXPECT_EQ (border->getAttribute().name, "Border");
        EXPECT_FALSE (controlOf<KvColorPicker> (panel, "Border Colour").isEnabled());
        test::find<FoldButton> (*border)->setToggleState (false, juce::sendNotificationSync);
        // Two rows of 20 are hidden, "Width" and "Border Colour"; the row with the fold button
        // stays.
        EXPECT_EQ (panel.calculateHeight(), opened - 2 * 20);
        EXPECT_EQ (heard.take(), std::vector<int> { SettingsMessage::panelHeightChanged });
    }
    KvEffectComponent again (effect, 0);
    again.setUIStateInfo (state);
    EXPECT_EQ (again.calculateHeight(), opened - 2 * 20);
}

TEST_F (EffectPanels, OfMasksEditTheShapeOnTheCanvas)
{
    using namespace SettingsMessage;
    RemixerModelUI model;
    model.setBounds (100, 100);
    KvMaskModeComponent panel (0, model, 720, 480);
    show (panel, "mask-panel");

    edit (panel, "ScaleX", 150);
    edit (panel, "PositionX", 400);
    edit (panel, "PositionY", 200);
    edit (panel, "Rotation", 90);
    EXPECT_EQ (heard.take(), (std::vector<int> { maskChanged, maskChanged, maskChanged, maskChanged }));

    // Only ScaleX was typed, but both directions follow it.
    EXPECT_NEAR (model.scale.y, 1.5f, 1e-4);
    // The panel counts pixels from the upper left corner, the model from the middle and upwards.
    // On 720 x 480, 400 - 360 gives 40 to the right, and 240 - 200 gives 40 up.
    EXPECT_NEAR (model.translation.x, 40, 1e-3);
    EXPECT_NEAR (model.translation.y, 40, 1e-3);
    const auto corner = model.getPointList()[0];        // upper left, a quarter turn on
    // Half of 100 at 150 percent is 75. A quarter turn moves a corner of the square onto another,
    // so only its distance from the centre is compared, not the side it lies on.
    EXPECT_NEAR (std::abs (corner.x - 40), 75, 0.01);
    EXPECT_NEAR (std::abs (corner.y - 40), 75, 0.01);

    // On the canvas it can be turned either way.
    model.rotation = -0.5f;
    panel.update();
    // -0.5 radians are -28.6 degrees, which are shown as the same turn between 0 and 360: 331.
    EXPECT_EQ (find<KvDraggableLabel> (panel, "Rotation").getText(), "331");
}

TEST_F (EffectPanels, OfMasksAskBeforeTheirValuesAreGivenUp)
{
    RemixerModelUI model;
    KvMaskModeComponent panel (0, model, 720, 480);
    show (panel, "mask-panel");
    const auto choose = [&] (int entry, std::vector<test::ModalAnswers::Answer> answers)
    {
        answers.insert (answers.begin(), [entry] (juce::Component& menu)
        {
            // `entry` is the number of presses of the down key, so 1 is the first entry of the
            // menu.
            for (int i = 0; i < entry; ++i)
                menu.keyPressed (juce::KeyPress (juce::KeyPress::downKey));

            menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        });
        const test::ModalAnswers all (std::move (answers));
        find<juce::Button> (panel, "Presets PopUpBtn").onClick();
        return heard.take();
    };
    constexpr int reset = 1, remove = 2;
    const std::vector<int> removal { SettingsMessage::maskRemoved };
    EXPECT_EQ (choose (remove, {}), removal) << "there is nothing to lose";

    edit (panel, "Rotation", 90);
    // Drops the message of the edit itself, or the checks after "Cancel" would find it.
    heard.take();

    for (const int entry : { reset, remove })
        EXPECT_TRUE (choose (entry, { test::ModalAnswers::click ("Cancel") }).empty());

    EXPECT_NE (model.rotation, 0);
    EXPECT_EQ (choose (remove, { test::ModalAnswers::click ("OK") }), removal);
    choose (reset, { test::ModalAnswers::click ("OK") });
    EXPECT_EQ (model.rotation, 0);
}

namespace
{
    struct TransformationPanel : EffectPanels
    {
        TransformationPanel()
        {
            composition.width = 1920;
            composition.height = 1080;
            // A negative width stands for a layer that is flipped horizontally, here at 150
            // percent across and 200 down.
            transformation.scale.value = { -1.5, 2, 1 };
        }

        Composition composition { 1 };
        Transformation transformation;
    };
}

TEST_F (TransformationPanel, EditsTheLayerInPixelsFromTheCorner)
{
    using namespace SettingsMessage;
    KvTransformationsComponent panel (composition, transformation, "Custom");
    show (panel, "transformations-panel");
    EXPECT_EQ (find<juce::ComboBox> (panel, "Flip").getText(), "Horizontal");

    edit (panel, "PositionX", -1920.5);
    // Half pixels and positions outside the canvas are kept as they are typed.
    EXPECT_EQ (find<KvDraggableLabel> (panel, "PositionX").getText(), "-1920.5");
    EXPECT_EQ (find<KvDraggableLabel> (panel, "Opacity").getText(), "100.0");
    test::picture (panel, "transformations-panel");
    edit (panel, "PositionX", 960);
    edit (panel, "Opacity", 55.5);
    // Compared with the stored opacity rather than with 55.5, since the field has to show what the
    // layer really got.
    EXPECT_EQ (find<KvDraggableLabel> (panel, "Opacity").getText(), juce::String ((double) transformation.opacity.value, 1));
    heard.take();

    edit (panel, "ScaleX", 300);
    edit (panel, "PositionY", 0);
    edit (panel, "Rotation", 90);
    EXPECT_EQ (heard.take(), (std::vector<int> { horizontalScaleChanged, positionChanged, rotationChanged }));
    // The field shows the size without the flip: 300 percent becomes -3, and the height doubles
    // with the width, from 2 to 4.
    EXPECT_EQ (transformation.scale.value, (Vector3<double> { -3, 4, 1 }));
    // 960 is the middle of 1920 and so 0 for the layer. The upper edge lies 540 above the middle,
    // half of 1080.
    EXPECT_EQ (transformation.position.value, (Vector3<double> { 0, 540, 0 }));
    EXPECT_DOUBLE_EQ (transformation.rotationZ.value, juce::MathConstants<double>::halfPi);

    // This entry flips both ways; only the signs change, and the sizes of 3 and 4 stay.
    find<juce::ComboBox> (panel, "Flip").setSelectedId (4, juce::sendNotificationSync);
    EXPECT_EQ (transformation.scale.value, (Vector3<double> { -3, -4, 1 }));
}

TEST_F (TransformationPanel, AppliesAndStoresPresets)
{
    struct : TestCatalog { void TestBody() override {} } catalog;
    KvTransformationsComponent panel (composition, transformation, "Custom");
    auto& presets = find<juce::ComboBox> (panel, "Transformation Preset");

    // Only the size is left to whoever owns the canvas.
    transformation.rotationZ.value = 1;
    presets.setSelectedId (kScaleToWidth, juce::sendNotificationSync);
    // The flip goes along with the rotation, while the amounts of 1.5 and 2 stay.
    EXPECT_EQ (transformation.scale.value, (Vector3<double> { 1.5, 2, 1 }));
    EXPECT_EQ (transformation.rotationZ.value, 0);
    EXPECT_EQ (presets.getText(), "Scale to Width");
    // The name goes by the values: 10 isn't where the preset puts the layer, but 960, the middle
    // of 1920, is, and with it the name comes back.
    edit (panel, "PositionX", 10);
    EXPECT_EQ (presets.getText(), "Custom");
    edit (panel, "PositionX", 960);
    EXPECT_EQ (presets.getText(), "Scale to Width") << "it was only tried";
    // Moves the layer off the middle again, so that what is stored below differs from the preset
    // it began with.
    edit (panel, "PositionX", 10);

    const auto stored = transformation;
    {
        // The first answer takes the first entry of the menu; the second types the name into the
        // dialog that this opens, and confirms it.
        test::ModalAnswers answers ({ [] (juce::Component& menu) { menu.keyPressed (juce::KeyPress (juce::KeyPress::downKey));
                                                                   menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey)); },
                                      [] (juce::Component& dialog) { test::find<juce::TextEditor> (dialog)->setText ("Corner");
                                                                     test::ModalAnswers::click ("OK") (dialog); } });
        find<juce::Button> (panel, "Preset Batch Button").onClick();
    }
    EXPECT_EQ (presets.getText(), "Corner");

    // Back to the usual values, so that the name given to the second panel no longer fits the
    // layer and the preset has something to restore.
    transformation = {};
    KvTransformationsComponent other (composition, transformation, "Corner");
    auto& choices = find<juce::ComboBox> (other, "Transformation Preset");
    EXPECT_EQ (choices.getText(), "Custom") << "an earlier preset of that name had other values";
    // Choosing the name, unlike being given it when the panel is made, applies the stored values.
    choices.setText ("Corner", juce::sendNotificationSync);
    EXPECT_EQ (transformation, stored);
    EXPECT_EQ (choices.getText(), "Corner");

    PresetsDB::updatePresetRecord (PresetsDB::getPresetRecord ("Transformation").front(), "Edge");
    // The panel learns of the new name through the message loop, without having been touched.
    EXPECT_TRUE (test::pumpUntil ([&] { return choices.getText() == "Edge"; })) << "it was renamed";
}

TEST_F (EffectPanels, ShowSharesWithTwoPlaces)
{
    auto levels = Effect::getEffectByName ("ADBE Pro Levels");
    KvEffectComponent panel (*levels, 0);

    for (int i = 0; i < levels->getNumberOfAttribute(); ++i)
        if (levels->getAttributeAt (i)->name == "Input White")
        {
            // The editors of this effect are one place behind its parameters.
            auto* number = test::find<KvDraggableLabel> (*panel.GetAttributeComponentAtIndex (i - 1));
            ASSERT_NE (number, nullptr);
            number->setValue (0.85);
            EXPECT_EQ (number->getText(), "0.85");
        }
}

TEST_F (EffectPanels, StoreAnEffectInTheLibrary)
{
    auto typelift = Effect::getEffectByName ("CG_TypeliftEffect");
    auto& effect = *typelift;
    // A value to recognise in the file later on.
    effect.getAttributeAt (0)->SetValue (12);
    KvEffectComponent panel (effect, 0);
    show (panel, "typelift-panel");
    EXPECT_TRUE (find<juce::Button> (panel, "Save effect").isVisible());

    const auto package = test::temporaryFolder().getChildFile ("Typelift/Carved.tztypelift");
    ASSERT_TRUE (EffectLibrary::SaveEffectToLibrary (effect, package));

    QFFileReader reader;
    ASSERT_TRUE (reader.LoadFile (package.getFullPathName()));
    EXPECT_TRUE (reader.ValidateCheckSum (true));
    juce::StringArray names;

    for (auto& entry : reader.getContentDescription())
        names.add (entry.name);

    // The order counts too: the effect's document comes first, then the two pictures.
    EXPECT_EQ (names.joinIntoString (" "), "TypeliftEffect.xml Thumbnail.jpg Preview.jpg");

    const auto textAt = [] (std::unique_ptr<juce::InputStream> stream, auto begin, auto end)
    {
        juce::MemoryBlock bytes;
        // The stream holds the whole package, and `begin` and `end` are positions in it, so only
        // the bytes between them are read and parsed.
        stream->setPosition ((juce::int64) begin);
        stream->readIntoMemoryBlock (bytes, (ssize_t) (end - begin));
        return juce::parseXML (bytes.toString());
    };
    unsigned long long begin = 0, end = 0;
    auto type = QFFContentType::xml;
    // Fills in `begin`, `end` and `type` for the entry, which the next line needs.
    auto stream = reader.GetDataFileOffset ("TypeliftEffect.xml", begin, end, type, false);
    const auto document = textAt (std::move (stream), begin, end);
    // A new effect of the same kind, so that the 12 can only have come from the package.
    auto copy = Effect::getEffectByName ("CG_TypeliftEffect");
    EXPECT_TRUE (copy->LoadDataFromXml (*document->getChildByName ("EFFECT")));
    EXPECT_EQ (copy->getAttributeAt (0)->value.x, 12);

    // Sets `begin` and `end` anew, now for the description of the package itself, which carries
    // its file name.
    stream = reader.GetUserData (begin, end);
    EXPECT_EQ (textAt (std::move (stream), begin, end)->getStringAttribute ("FileName"), "Carved.tztypelift");
}
