/*
 * Tests the scene model: the order and ownership of layers and effects, what copies take along,
 * selection, names of blend modes, and the places of corners, cameras and lights. Most tests build
 * a small composition or layer in memory, change it and read it back by index, id or name. The
 * last ones go from a transform or a piece of XML to the numbers that come out of it.
 */
#include <testkit/TestKit.h>
#include <motionstage/scene/Composition.h>
#include <motionstage/scene/LightLayer.h>

namespace
{
    // Returns the names in the order of the layers and checks on the way that the index stored in
    // a layer is its place in the list. The size of result before the push is that place.
    std::vector<juce::String> names (const Composition& composition)
    {
        std::vector<juce::String> result;

        for (auto* layer : composition.GetAllLayers())
        {
            EXPECT_EQ (layer->index, (int) result.size());
            result.push_back (layer->name);
        }

        return result;
    }

    // Lets the tests see whether a copied layer gets user data of its own: the copy is made
    // through the base class, which doesn't know this type.
    struct TestData : K3UserData
    {
        std::unique_ptr<K3UserData> CreateCopy() const override     { return std::make_unique<TestData> (*this); }
        int number = 0;
    };
}

TEST (Compositions, KeepTheOrderOfLayers)
{
    using Names = std::vector<juce::String>;
    Composition composition (5);
    EXPECT_EQ (composition.name, "Comp5");

    for (auto* name : { "A", "B", "C" })
        composition.AddLayer (1, Layer::videoLayer)->name = name;

    // Light layers can't be made this way; the caller gets null and the list stays as it is.
    EXPECT_EQ (composition.AddLayer (1, Layer::lightLayer), nullptr);

    // The target is the place the layer has afterwards: A goes from 0 to 2, and B and C move up.
    composition.MoveLayer (0, 2);
    EXPECT_EQ (names (composition), (Names { "B", "C", "A" }));

    auto taken = composition.TakeLayer (0);
    EXPECT_EQ (names (composition), (Names { "C", "A" }));

    // An index without a layer does nothing here. When inserting, one past the end means the end,
    // so 99 puts B last, but a negative one is refused.
    composition.DeleteLayer (7);
    EXPECT_TRUE (composition.InsertLayerAt (std::move (taken), 99));
    EXPECT_FALSE (composition.InsertLayerAt (std::make_unique<Layer>(), -1));
    EXPECT_EQ (names (composition), (Names { "C", "A", "B" }));
    EXPECT_EQ (composition.GetLayerAt (3), nullptr);
    EXPECT_EQ (composition.GetLayerWithIndex (1)->name, "A");
    EXPECT_EQ (composition.GetLayerWithUniqueID (composition.GetLayerAt (2)->uniqueId)->name, "B");
}

TEST (Compositions, CopiesHoldPicturesAndSound)
{
    Composition composition (5);
    composition.InsertLayerAt (std::make_unique<CGCamera>(), 0);
    composition.InsertLayerAt (std::make_unique<LightLayer>(), 0);
    composition.AddAudioLayer (3);
    composition.GetCompositeLayer()->AddEffect (Effect::getEffectByName ("Test Effect"));

    auto& layer = *composition.AddLayer (8, Layer::plainLayer);
    layer.name = "Picture";
    layer.AddEffect (Effect::getEffectByName ("Test Effect"));
    layer.AddMask (std::make_unique<Mask>());
    layer.userData = std::make_unique<TestData>();
    layer.transformation.opacity.value = 40;

    Composition copy (6);
    copy.AddLayer (1, Layer::plainLayer);
    // Assignment replaces the layers that copy had but leaves its id at 6. The effects of the
    // whole composition and the audio layer come along; of the other layers only the picture does,
    // not the camera or the light.
    copy = composition;
    EXPECT_EQ (copy.id, 6);
    EXPECT_EQ (copy.GetAllCompositeEffects().size(), 1);
    EXPECT_EQ (copy.GetAudioLayerAt (0)->layerType, Layer::audioLayer);
    ASSERT_EQ (copy.GetAllLayers().size(), 1);

    const auto& copied = *copy.GetLayerAt (0);
    EXPECT_EQ (copied.GetSourceId(), 8);
    EXPECT_EQ (copied.transformation.opacity.value, 40);
    EXPECT_EQ (copied.GetNumberOfEffects(), 1);
    // Assignment leaves out the masks, whereas CreateCopy and the copy constructor of Layer, both
    // tested below, keep them.
    EXPECT_EQ (copied.GetAllMasks().size(), 0);
    EXPECT_NE (copied.userData, nullptr);
    EXPECT_NE (copied.userData, layer.userData);
    // User data and unique id have to differ, or a change or a search in one composition would hit
    // the layer of the other.
    EXPECT_NE (copied.uniqueId, layer.uniqueId);

    EXPECT_EQ (composition.CreateCopy()->GetLayerAt (0)->GetAllMasks().size(), 1);

    const Layer single (layer);
    // A layer copied on its own loses its link to the source, unlike one copied with its
    // composition, which still has 8.
    EXPECT_EQ (single.GetSourceId(), -1);
    EXPECT_EQ (single.GetAllMasks().size(), 1);
}

TEST (Compositions, DeselectingALayerDeselectsItsEffects)
{
    Composition composition (1);
    composition.AddLayer (1, Layer::plainLayer);
    composition.AddLayer (2, Layer::plainLayer)->AddEffect (Effect::getEffectByName ("Test Effect"));
    auto& effect = *composition.GetLayerAt (1)->GetEffectAt (0);

    composition.SelectAllLayers();
    effect.selected = true;
    // Selecting by source replaces the selection of all layers. The effect sits on the second
    // layer, which loses its selection, so the effect's own flag has to go as well.
    composition.SelectLayerWithSourceId (1);
    EXPECT_EQ (composition.GetSelectedLayers(), std::vector<Layer*> { composition.GetLayerAt (0) });
    EXPECT_FALSE (effect.selected);
}

TEST (Layers, EffectsInTheirOrder)
{
    Layer layer;

    for (int i = 0; i < 3; ++i)
        layer.AddEffect (Effect::getEffectByName ("Test Effect"));

    auto* first = layer.GetEffectAt (0);
    // Null is ignored. The count at the end shows it: three effects, one put in front and one
    // taken out leave three.
    layer.AddEffect (nullptr);
    layer.AddEffect (Effect::getEffectByName ("Test Effect"), 0);
    EXPECT_EQ (layer.GetEffectIndex (first), 1);
    layer.MoveEffect (1, 3);
    EXPECT_EQ (layer.GetEffectIndex (first), 3);
    EXPECT_EQ (layer.TakeEffect (3).get(), first);
    EXPECT_EQ (layer.GetNumberOfEffects(), 3);
}

TEST (Layers, NamesOfBlendModes)
{
    // Names are understood with and without spaces, but upper and lower case matter, and an
    // unknown or empty name means normal.
    for (auto [name, mode] : { std::pair { "SoftLight", BlendSoftLight }, { "Soft Light", BlendSoftLight }, { "soft light", BlendNormal },
                               { "", BlendNormal },
                               { "Dummy Normal", BlendNormal }, { "PinLight", BlendPinLight }, { "Pin Light", BlendPinLight },
                               { "Cut Through Below", CutThroughBelow }, { "StencilLuma", BlendStencilLuma } })
        EXPECT_EQ (Layer::GetBlendModeFromStr (name), mode) << name;

    EXPECT_EQ (Layer::GetStringForBlendMode (BlendPinLight), "PinLight");
    // Not every mode survives the way through its name: this one is read back as CutThroughBelow.
    // Modes of the wrong kind get the neutral name, "Normal" or "None".
    EXPECT_EQ (Layer::GetStringForBlendMode (BlendDummyNormal), "Cut Through Below");
    EXPECT_EQ (Layer::GetStringForBlendMode (TrackMatteLuma), "Normal");
    EXPECT_EQ (Layer::GetAllBlendModeNames().size(), 26);
    EXPECT_EQ (Layer::GetAllBlendModeNames()[16], "Pin Light");
    EXPECT_EQ (Layer::GetStringForTrackMatteMode (BlendNormal), "None");
    EXPECT_EQ (Layer::GetTrackMatteModeFromStr ("TrackMatteLumaInverted"), TrackMatteLumaInverted);
}

TEST (Layers, PlaceOfTheCorners)
{
    const auto corner = [] (const RemixerModel& model, RemixerModel::GridPoint p)
    {
        const auto at = model.getPointList()[p];
        return juce::Point<int> (juce::roundToInt (at.x), juce::roundToInt (at.y));
    };

    using Point = juce::Point<int>;
    RemixerModel model (100, 50);
    // The model has its origin in the middle and y pointing up, while transforms have y pointing
    // down; hence position 20 becomes -20 below.
    EXPECT_EQ (corner (model, RemixerModel::topLeft), Point (-50, 25));
    EXPECT_EQ (corner (model, RemixerModel::bottomRight), Point (50, -25));

    Transform t;
    t.position = { 10, 20, 0 };
    model.setTransform (t);
    EXPECT_EQ (corner (model, RemixerModel::centre), Point (10, -20));

    // Turned around the anchor, which stays; then all of it on a frame of half the size, with narrow pixels
    t = {};
    t.anchor = { 50, -25, 0 };
    t.rotation.z = juce::MathConstants<float>::halfPi;
    model.setTransform (t);
    EXPECT_EQ (corner (model, RemixerModel::topRight), Point (50, 25));
    // The top left corner lies 100 to the left of the anchor at (50, 25); a quarter turn puts it
    // 100 below, at 25 - 100 = -75.
    EXPECT_EQ (corner (model, RemixerModel::topLeft), Point (50, -75));
    model.setTransform (t, 0.5f, 0.5);
    // Half of (50, -75) is (25, -37.5). Dividing x by the pixel width of 0.5 brings it back to 50,
    // and y is rounded to -38.
    EXPECT_EQ (corner (model, RemixerModel::topLeft), Point (50, -38));
}

TEST (Cameras, PlaceOfAFrame)
{
    const auto camera = CGCamera::LoadFromXml (*juce::parseXML ("<CAMERA><POSITION x='1' y='2' z='3'/><ROTATION_X value='90'/><ROTATION_Y "
                                                                "value='90'/></CAMERA>"));
    const auto at = camera->getTransformationForFrame (0);
    // The z axis is turned around on loading, and so is the rotation about x, but not the one
    // about y.
    EXPECT_EQ (at.eye, (Vector3<float> { 1, 2, -3 }));
    // The tolerance is tight enough to tell 1.5714 from half of pi, 1.5708, so a change in how
    // degrees are converted shows up here.
    EXPECT_NEAR (at.rotation.x, -1.5714f, 1e-4);
    EXPECT_NEAR (at.rotation.y, 1.5714f, 1e-4);
    EXPECT_EQ (at.zoom, 1);

    const auto light = LightLayer::LoadFromXml (*juce::parseXML ("<LIGHT light_type='Spot'><CONE_ANGLE value='60'/><COLOR R='255' G='128' "
                                                                 "B='0' A='255'/></LIGHT>"));
    EXPECT_EQ (light->lightType, LightLayer::spot);
    // The file holds the full angle of the cone, the layer half of it.
    EXPECT_EQ (light->coneAngle.value, 30);
    EXPECT_EQ (light->colour.value, KeyColour (255, 128, 0, 255));
    EXPECT_EQ (CGCamera::LoadFromXml (*juce::parseXML ("<LIGHT/>")), nullptr);
}
