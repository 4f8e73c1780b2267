#include <korvane3/remixer/effects/KvEffectComponent.h>
#include <korvane3/remixer/effects/KvMaskModeComponent.h>
#include <korvane3/remixer/effects/KvTransformationsComponent.h>
#include <kit/colours/KvColorPicker.h>
#include <kit/skin/KvLookAndFeel.h>
#include <motionstage/effects/Effect.h>
#include <motionstage/scene/Composition.h>
#include <rasterdeck/Canvas.h>
#include <testkit/TestKit.h>
#include <widgetry/values/KvDraggableSlider.h>

using juce::String;

namespace
{
    // A parameter of every kind that has an editor.
    struct EveryKind : Effect
    {
        EveryKind() : Effect ({ "Every Kind", "Every_Kind", "Every Kind" }) {}
        void render (Canvas&, const FrameContext&) override {}

        Attribute& amount = slider ("Amount", 5, 0, 10).withStep (0.1);
        Attribute& turn = angle ("Angle", 90);
        Attribute& kind = popup ("Kind", 1, { "One", "", "Three" });
        Attribute& isStrong = checkbox ("Strong", true);
        Attribute& fill = colour ("Colour", juce::Colours::orange);
        Attribute& place = point ("Place", 100, 200);
        Attribute& size = add ("Size", ATTR_LINKED_PAIR, { true, 200, 100 });
        Attribute& glow = add ("Glow", ATTR_EDGE, { true, 40 }).withLimits (0, 100);
        Attribute& line = add ("Line", ATTR_TOGGLED_SLIDER, { false, 40 }).withLimits (0, 100);
        Attribute& file = add ("Picture", ATTR_TEXT, "/tmp/leaves.png");
        Attribute& range = add ("Range", ATTR_RANDOM_RANGE, { 10, 50, 20 });
        Attribute& stop = add ("Stop", ATTR_COLOR_STOP, { juce::Colours::teal, true });
        Attribute& histogram = add ("Histogram", ATTR_CUSTOM);
        Attribute& secret = slider ("Secret", 1, 0, 2).hidden();
        Attribute& border = checkbox ("Border", true).startingGroup();
        Attribute& width = slider ("Width", 3, 0, 9);
        Attribute& borderColour = colour ("Border Colour", juce::Colours::white).disabled();
        Attribute& endOfGroup = group();
        Attribute& blend = percentage ("Blend", 100);
    };

    struct Heard : KvSettingsTarget
    {
        void handleNotification (VIDEOSETTINGS_MSG code, EventData, bool&) override    { codes.push_back (code); }
        std::vector<int> take()    { return std::exchange (codes, {}); }

        std::vector<int> codes;
    };

    struct EffectPanels : testing::Test
    {
        EffectPanels()     { juce::LookAndFeel::setDefaultLookAndFeel (&look); }
        ~EffectPanels()    { juce::LookAndFeel::setDefaultLookAndFeel (nullptr); }

        template <typename Panel>
        void show (Panel& panel, const String& picture)
        {
            panel.addTarget (&heard);
            panel.setSize (320, panel.calculateHeight());
            test::picture (panel, picture);
        }

        // The control of a kind that belongs to the editor of that name.
        template <typename Control>
        static Control& controlOf (KvEffectComponent& panel, const String& name)
        {
            auto* editor = test::findComponent (panel, [&] (auto& c)
            {
                auto* e = dynamic_cast<KvAttributeComponent*> (&c);
                return e != nullptr && e->getAttribute().name == name;
            });
            return *test::find<Control> (*editor);
        }

        KvLookAndFeel look;
        Heard heard;
    };
}

TEST_F (EffectPanels, OfferAnEditorForEveryKindOfParameter)
{
    EveryKind effect;
    KvEffectComponent panel (effect, 0);
    show (panel, "effect-panel");
}

TEST_F (EffectPanels, OfMasksAndTransformations)
{
    RemixerModelUI model;
    KvMaskModeComponent mask (0, model, 720, 480);
    show (mask, "mask-panel");

    Composition composition (1);
    composition.width = 1920;
    composition.height = 1080;
    Transformation transformation;
    KvTransformationsComponent panel (composition, transformation, "Custom");
    show (panel, "transformations-panel");
}
