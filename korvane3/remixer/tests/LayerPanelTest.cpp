/*
 * Presses reset buttons of a TransformationPanel and checks that the edits land in the layer at
 * once and that a listening target gets each message code with that layer's id. The mode combo box
 * is then switched to a matte mode and back, which sets and clears the matte flag of the other
 * layer. At the end a button is pressed while the panel has no layer.
 */
#include <korvane3/remixer/effects/uncalled/TransformationPanel.h>
#include <motionstage/scene/Composition.h>
#include <testkit/TestKit.h>

using namespace SettingsMessage;

namespace
{
    struct Heard : KvSettingsTarget
    {
        void handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&) override
        {
            // Data that holds no Uuid is noted as the null id, so the message still shows up in
            // the comparison.
            codes.push_back ({ code, data.valueOr (juce::Uuid::null()) });
        }

        std::vector<std::pair<int, juce::Uuid>> codes;
    };

    template <typename Control>
    Control& named (juce::Component& root, const char* name)
    {
        return dynamic_cast<Control&> (*test::findComponent (root, [=] (auto& c) { return c.getName() == name
                                                                                    && dynamic_cast<Control*> (&c) != nullptr; }));
    }
}

TEST (PanelOfOneLayer, WritesAtOnceAndTellsWhichLayerItWas)
{
    Composition composition (1);
    composition.width = 1920;
    composition.height = 1080;
    auto &top = *composition.AddLayer (-1, Layer::plainLayer), &below = *composition.AddLayer (-1, Layer::plainLayer);
    auto& edited = *composition.GetLayerAt (0);
    // The test does not rely on the end at which AddLayer (-1) inserts: layer 0 is edited, and the
    // other one is watched for its matte flag.
    auto& next = &edited == &top ? below : top;
    edited.transformation.scale.value = { -0.5, 0.8, 1 };
    edited.transformation.position.value = { 100, 50, 0 };

    Heard heard;
    TransformationPanel panel;
    panel.setSize (300, 260);
    panel.addTarget (&heard);
    panel.SetData (&edited, &composition);

    named<juce::Button> (panel, "ResetPosition").onClick();
    EXPECT_EQ (edited.transformation.position.value, (Vector3<double> { 0, 0, 0 }));
    // A scale of -0.5 by 0.8 becomes -1 by 1: the size is reset, but the mirroring, held in the
    // sign, stays until ResetFlip.
    named<juce::Button> (panel, "ResetScale").onClick();
    EXPECT_EQ (edited.transformation.scale.value, (Vector3<double> { -1, 1, 1 }));
    named<juce::Button> (panel, "ResetFlip").onClick();
    EXPECT_EQ (edited.transformation.scale.value, (Vector3<double> { 1, 1, 1 }));
    EXPECT_EQ (heard.codes,
               (decltype (heard.codes) { { transformationEdited, edited.uniqueId }, { horizontalScaleChanged, edited.uniqueId },
                                         { verticalScaleChanged, edited.uniqueId } }));

    auto& mode = named<juce::ComboBox> (panel, "Mode Combo");
    mode.setText ("Cut Through Below", juce::sendNotificationSync);
    EXPECT_TRUE (next.isTrackMatte);
    mode.setText ("Normal", juce::sendNotificationSync);
    EXPECT_FALSE (next.isTrackMatte);
    test::picture (panel, "panel-of-one-layer");

    panel.SetData (nullptr, nullptr);
    named<juce::Button> (panel, "ResetRotation").onClick();
}
