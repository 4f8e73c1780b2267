/*
 * Checks how a list of keyframes yields the value of a frame, how keys survive the way to XML and
 * back, and how a Transformation uses them. The interpolators get a whole list and a frame, so the
 * tests build lists with key() and ask for frames between, before and after the keys. The last
 * tests convert a Transformation to other units and back and read its values by frame.
 */
#include <testkit/TestKit.h>
#include <motionstage/animation/Interpolators.h>
#include <motionstage/scene/Composition.h>

namespace
{
    CGKeyFrame key (int time, const KeyValueObj& value, ATTRIBUTE_TYPE type = ATTR_POINT_3D, bool hasSpatial = false)
    {
        CGKeyFrame keyFrame (type, hasSpatial);
        keyFrame.time = time;
        keyFrame.value = value;
        return keyFrame;
    }

    juce::String text (const juce::XmlElement& element)
    {
        return element.toString (juce::XmlElement::TextFormat().singleLine().withoutHeader());
    }
}

TEST (KeyFrames, LinearAndHeldValues)
{
    const KeyFrames numbers { key (0, 0.0), key (10, 100.0) };

    // Frame 7 gives 0 + 100 * 7 / 10 = 70; frames outside the list take the value of the nearest
    // key.
    for (auto [frame, expected] : { std::pair { -3, 0.0 }, { 0, 0.0 }, { 5, 50.0 }, { 7, 70.0 }, { 10, 100.0 }, { 12, 100.0 } })
        EXPECT_EQ (LinearInterpolator::GetKeyframeAt (numbers, frame).x, expected) << frame;

    const KeyFrames colours { key (0, KeyColour (0, 0, 0, 0)), key (2, KeyColour (255, 255, 255, 255)) };
    // Half way from 0 to 255 is 127.5, which is cut off, not rounded up.
    EXPECT_EQ (LinearInterpolator::GetKeyframeAt (colours, 1).colour, KeyColour (127, 127, 127, 127));

    const KeyFrames switches { key (0, true), key (10, false), key (20, true) };

    // A key counts from its own frame on: 9 still has the first flag, 10 has the second.
    for (auto [frame, expected] : { std::pair { -1, true }, { 9, true }, { 10, false }, { 15, false }, { 20, true }, { 30, true } })
        EXPECT_EQ (HoldInterpolator::GetKeyframeAt (switches, frame).flag, expected) << frame;
}

TEST (KeyFrames, PositionsTravelAlongThePath)
{
    KeyFrames keys { key (0, { 0, 0, 0 }), key (10, { 100, 200, 0 }), key (20, { 100, 0, 0 }) };

    // Without handles and speeds the way is straight and the pace even.
    for (int frame = -1; frame <= 10; ++frame)
    {
        const auto at = BezierInterpolator::GetKeyframeAt (keys, frame);
        EXPECT_NEAR (at.x, std::max (0, frame) * 10, 1e-6);
        EXPECT_NEAR (at.y, std::max (0, frame) * 20, 1e-6);
    }

    EXPECT_EQ (BezierInterpolator::GetKeyframeAt (keys, 25).y, 0);

    // Influences without speeds: slow at both ends, symmetrical.
    keys[0].outInfluence = keys[1].inInfluence = 33.3;
    // Frames 2 and 8 are equally far from the middle, so with equal influences their x add up to
    // 100. An even pace would give 20 at frame 2.
    const auto early = BezierInterpolator::GetKeyframeAt (keys, 2).x, late = BezierInterpolator::GetKeyframeAt (keys, 8).x;
    EXPECT_LT (early, 15);
    EXPECT_NEAR (early + late, 100, 1e-6);
    EXPECT_NEAR (BezierInterpolator::GetKeyframeAt (keys, 5).x, 50, 1e-6);

    // Leaving with the speed of the whole way keeps the pace even again.
    keys[0].outSpeed = keys[1].inSpeed = std::hypot (100, 200) / 10;
    EXPECT_NEAR (BezierInterpolator::GetKeyframeAt (keys, 2).x, 20, 1e-6);

    // A quarter of a circle, near enough: half way on, the point is on the diagonal.
    const double handle = 55.228;
    KeyFrames arc { key (0, { 100, 0, 0 }, ATTR_POINT_3D, true), key (10, { 0, 100, 0 }, ATTR_POINT_3D, true) };
    arc[0].spatial->out = { 100, handle, 0 };
    arc[1].spatial->in = { handle, 100, 0 };
    const auto middle = BezierInterpolator::GetKeyframeAt (arc, 5);
    EXPECT_NEAR (middle.x, 70.71, 0.03);
    EXPECT_NEAR (middle.x, middle.y, 1e-6);

    // By the length of the way: after a fifth of the time, a fifth of the angle.
    const auto fifth = BezierInterpolator::GetKeyframeAt (arc, 2);
    // Taking 0.2 as the curve's parameter would give an angle of about 0.3215 instead of 0.3142
    // and miss the tolerance.
    EXPECT_NEAR (std::atan2 (fifth.y, fifth.x), juce::MathConstants<double>::halfPi / 5, 0.001);

    // Nowhere to go
    const KeyFrames still { key (0, { 5, 5, 5 }), key (10, { 5, 5, 5 }) };
    // The path has length zero; dividing by it could give NaN, which equals nothing.
    EXPECT_EQ (BezierInterpolator::GetKeyframeAt (still, 3), KeyValueObj (5, 5, 5));
}

TEST (KeyFrames, ElementsComeBackEqual)
{
    auto full = key (7, { 0.1, -2.0e-7, 1e12 }, ATTR_POINT_3D, true);
    // The two flags differ, so that mixing them up would show, and a third shows whether digits
    // get lost.
    full.spatial = { { 1, 2, 3 }, { 4, 5, 1.0 / 3 }, true, false };
    full.keyIn = CGKeyFrame::LINEAR;
    full.keyOut = CGKeyFrame::HOLD;
    full.inSpeed = 12.5;
    full.outInfluence = 33.333333333333336;
    full.temporalAutoBezier = true;

    for (auto& original : { full, key (1, 0.1, ATTR_SLIDER), key (2, true, ATTR_CHECKBOX), key (3, { -1.5, 2.25 }, ATTR_POINT),
                            key (4, KeyColour (1, 2, 3, 4), ATTR_COLOR), key (5, { true, 1.5, 2.5 }, ATTR_LINKED_PAIR),
                                key (6, "a & b", ATTR_FILE) })
    {
        // The copy is told the type and whether there is a spatial part, so the equality doesn't
        // prove that the element carries them.
        CGKeyFrame copy (original.type, original.spatial.has_value());
        EXPECT_TRUE (copy.LoadFromXml (*original.GetXml()));
        EXPECT_EQ (copy, original) << text (*original.GetXml());
    }
}

// A stranger's list can have as many, and is written down with each change.
TEST (KeyFrames, HundredsOfThousandsAreWrittenAtOnce)
{
    KeyFrames keys;

    for (int time = 0; time < 200'000; ++time)
        keys.push_back (key (time, 0.0, ATTR_SLIDER));

    juce::XmlElement element ("QUANTITY");
    // Appending to a juce::XmlElement walks past all its children, so adding 200,000 keys that way
    // would take time that grows with the square of their number.
    writeKeyFrames (element, keys);
    const auto read = readKeyFrames (element, ATTR_SLIDER);
    EXPECT_EQ (read.size(), keys.size());
    // Adding each child in front would be quick but turn the order round, so the first must still
    // have time 0.
    EXPECT_EQ (element.getFirstChildElement()->getFirstChildElement()->getIntAttribute ("time"), 0);
}

TEST (KeyFrames, ReadsWhatOlderAndDamagedProjectsHold)
{
    // The key comes by value with its type already set and goes back filled. The text has to be
    // well formed, as the parsed result is dereferenced unchecked.
    const auto read = [] (const char* xml, CGKeyFrame keyFrame)
    {
        EXPECT_TRUE (keyFrame.LoadFromXml (*juce::parseXML (xml))) << xml;
        return keyFrame;
    };

    EXPECT_EQ (read ("<FRAME time='3' value='' R='10' G='20' B='30'/>", CGKeyFrame (ATTR_COLOR)).value.colour, KeyColour (10, 20, 30, 0));

    const auto bare = read ("<KEYFRAME time='3' keyout='Sideways' continuous='1'/>", CGKeyFrame());
    EXPECT_EQ (bare.keyOut, CGKeyFrame::BEZIER);
    EXPECT_EQ (bare.inSpeed, -1);
    EXPECT_TRUE (bare.temporalContinuous);

    CGKeyFrame untouched;
    EXPECT_FALSE (untouched.LoadFromXml (*juce::parseXML ("<KEY time='9'/>")));
    // A refused element leaves no trace: time 9 was not taken over.
    EXPECT_EQ (untouched, CGKeyFrame());

    // Out of order, two at one frame, numbers out of this world
    const auto quantity = juce::parseXML ("<POSITION><KEYFRAMES><KEYFRAME time='2000000000' x='1e999'/><KEYFRAME time='5' x='1'/><OTHER/>"
                                          "<KEYFRAME time='-2000000000' x='nan'/><KEYFRAME time='5' x='2'/></KEYFRAMES></POSITION>");
    const auto keys = readKeyFrames (*quantity, ATTR_POINT_3D);
    // Sorted by time, without the foreign element, and with one key at frame 5, where the later
    // entry wins.
    ASSERT_EQ (keys.size(), 3u);
    EXPECT_EQ (keys[1].value.x, 2);
    EXPECT_TRUE (std::isfinite (BezierInterpolator::GetKeyframeAt (keys, 6).x));
    EXPECT_TRUE (std::isfinite (LinearInterpolator::GetKeyframeAt (keys, 1000000).x));
}

TEST (Transformations, UnitsOfFilesAndOfTheEngine)
{
    Composition composition (1);
    composition.width = 720;
    composition.height = 480;

    Transformation t;
    t.position.value = { 0, 0, 100 };
    t.anchor.value = { 360, 240, 0 };
    t.scale.value = { 100, 50, 7 };
    t.rotationZ.value = 90;
    t.position.addKeyFrame (key (0, { 0, 0, 100 }, ATTR_POINT_3D, true));
    t.scale.keyFrames = { key (0, { 100, 100, 100 }) };
    const auto original = t;

    t.ConvertValuesToOpenGL (composition, 0.9);
    // The origin moves from the top left corner to the centre, and y and z turn round: 0 - 360 =
    // -360, 240 - 0 = 240, 100 becomes -100.
    EXPECT_EQ (t.position.value, (Vector3<double> { -360, 240, -100 }));
    // Handles are points too, so they move with the origin.
    EXPECT_EQ (t.position.keyFrames[0].spatial->in, (Vector3<double> { -360, 240, 0 }));
    EXPECT_EQ (t.anchor.value, Vector3<double>());
    EXPECT_NEAR (t.scale.value.x, 0.9, 1e-12);
    // The given 0.9 multiplies x of the plain value but divides that of the keys: 1 / 0.9 =
    // 1.1111.
    EXPECT_NEAR (t.scale.keyFrames[0].value.x, 1.1111, 1e-4);
    EXPECT_EQ (t.scale.value.y, 0.5);
    EXPECT_NEAR (t.rotationZ.value, juce::MathConstants<double>::halfPi, 1e-12);

    t.ConvertValuesToAfterFX (composition, 0.9);
    EXPECT_EQ (t, original);
}

TEST (Transformations, ValuesOfAFrame)
{
    Transformation t;
    EXPECT_TRUE (t.HasDefaultTransformations());
    t.opacity.addKeyFrame (key (10, 0.0, ATTR_SLIDER));
    t.opacity.addKeyFrame (key (20, 100.0, ATTR_SLIDER));
    // The plain value is that of the first key, not of the one added last.
    EXPECT_EQ (t.opacity.value, 0);

    for (auto [frame, expected] : { std::pair { 5, 0 }, { 15, 50 }, { 17, 70 }, { 25, 100 } })
        EXPECT_EQ (t.GetOpacityAtFrame (frame), expected) << frame;

    // Given frame by frame: times don't count, and the last value holds.
    t.position.isPerFrame = true;
    EXPECT_EQ (t.position.at (3), Vector3<double>());
    // Both keys have time 0, so only their index can tell them apart; frames beyond the ends take
    // the first or last.
    t.position.keyFrames = { key (0, 1.0), key (0, 2.0) };

    for (auto [frame, expected] : { std::pair { -1, 1 }, { 0, 1 }, { 1, 2 }, { 99, 2 } })
        EXPECT_EQ (t.position.at (frame).x, expected) << frame;

    const auto loaded = Transformation::GetTransformation (*t.GetXml());
    ASSERT_TRUE (loaded);
    EXPECT_EQ (*loaded, t);
    EXPECT_FALSE (loaded->anchor.isPerFrame);

    auto incomplete = t.GetXml();
    incomplete->removeChildElement (incomplete->getChildByName ("OPACITY"), true);
    // One missing property is enough to refuse the whole element.
    EXPECT_FALSE (Transformation::GetTransformation (*incomplete));

    t = {};
    t.position.value.x = 0.001;
    EXPECT_FALSE (t.HasDefaultTransformations());
}
