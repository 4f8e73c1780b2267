/*
 * Checks how effects are found by name, stored as XML, read back, copied and evaluated between
 * keyframes. An effect or layer is usually written to an element, read into a fresh object and
 * compared by its text or by the number of effects that are left. Several tests feed in what a
 * damaged project or somebody else's look may hold, and expect the user's own effects to survive
 * it. The TestEffect registered here is what most of them work with, and it has to be registered
 * before a layer can read it back.
 */
#include <testkit/TestKit.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/effects/UnknownEffect.h>
#include <motionstage/scene/Composition.h>
#include <motionstage/scene/MostLayers.h>
#include "TestEffect.h"

namespace
{
    // Lives as long as the program, so the tests find TestEffect by its own name and by the one
    // that older projects may hold.
    const Effect::Registration<TestEffect> registration { "Former Name" };

    // Compares whole effects by what would be stored. The same number goes in each time, so it
    // can't cause a difference.
    juce::String text (const Effect& effect)    { return effect.getXmlElement (1)->toString(); }

    // The type is that of the attribute that gets the keyframe, and the time is a frame, as in
    // FrameContext.
    CGKeyFrame key (int time, const KeyValueObj& value, ATTRIBUTE_TYPE type)
    {
        CGKeyFrame keyFrame (type);
        keyFrame.time = time;
        keyFrame.value = value;
        return keyFrame;
    }
}

TEST (Effects, AreFoundByName)
{
    for (auto* name : { "Test Effect", "Former Name" })
        EXPECT_EQ (Effect::getEffectByName (name)->GetUniqueEffectName(), "Test Effect");

    // Upper and lower case matter. A name nobody knows gives null here, while reading a layer
    // keeps an entry for it, as the next test shows.
    for (auto* name : { "test effect", "CC Light Sweep", "" })
        EXPECT_EQ (Effect::getEffectByName (name), nullptr) << name;
}

// The plug-in of an unknown effect may come back.
TEST (Effects, ThatNobodyKnowsAreWrittenBackAndDrawNothing)
{
    // The apostrophe, the additional element and its text are things that no known attribute
    // stands for; they must come back all the same.
    const auto stored = juce::parseXML (R"(<EFFECTS><EFFECT id="1" uniqname="Fog" name="Mist" numAttributes="1" isEnabled="1">
        <ATTRIBUTES><DENSITY value="it's 4"/></ATTRIBUTES><Own a="b">text</Own></EFFECT></EFFECTS>)");
    Layer layer;
    layer.readEffects (*stored);
    ASSERT_EQ (layer.GetNumberOfEffects(), 1);

    uint32_t pixel = 0x12345678;
    layer.GetEffectAt (0)->render (&pixel, 1, 1);
    EXPECT_EQ (pixel, 0x12345678u);

    // Written from a copy, so the stored XML has to survive copying as well as reading. The
    // comparison also minds the order of attributes.
    const Layer copy (layer);
    juce::XmlElement parent ("LAYER");
    copy.writeEffects (parent);
    EXPECT_TRUE (parent.getFirstChildElement()->isEquivalentTo (stored.get(), false)) << parent.toString();

    // With a stranger's the user's list could grow until nobody can open it again.
    for (const bool isDeep : { true, false })
    {
        auto* element = stored->getFirstChildElement();

        // The first round nests 90 elements and leaves the text short. The second puts 2,097,152
        // quotation marks into the effect's own element, and each of them takes several characters
        // once escaped.
        for (int i = 0; isDeep && i < 90; ++i)
            element = element->createNewChildElement ("deeper");

        element->setAttribute ("text", isDeep ? juce::String() : juce::String::repeatedString ("\"", 2 << 20));
        Layer read;
        read.readEffects (*stored);
        juce::XmlElement written ("LAYER");
        read.writeEffects (written);
        // The effect keeps its place in the list, but its excessive content isn't written again.
        EXPECT_EQ (read.GetNumberOfEffects(), 1);
        EXPECT_LT (written.toString().length(), 1000) << isDeep;
        // Takes the nesting away, so that the second round is about length alone.
        stored->getFirstChildElement()->deleteAllChildElements();
    }
}

// A look brings as many as are taken from others, and the user adds one of his own.
TEST (Effects, OfTheUserStayBesideThoseOfAFullLook)
{
    Layer look;

    // Ends with one effect more than the limit. Only that last one is enabled, which marks it as
    // the user's own in the checks below.
    while (look.GetNumberOfEffects() <= mostEffectsOfALayer)
    {
        look.AddEffect (std::make_unique<TestEffect>());
        look.GetEffectAt (look.GetNumberOfEffects() - 1)->enabled = look.GetNumberOfEffects() > mostEffectsOfALayer;
    }

    juce::XmlElement parent ("LAYER");
    look.writeEffects (parent);

    for (const bool isOfUser : { true, false })
    {
        // Must exist while the layer is read, as it says whose parts are being counted.
        const CountedParts parts (isOfUser);
        Layer read;
        read.readEffects (*parent.getFirstChildElement());
        // For the user all effects stay. Otherwise the number is cut to the limit, yet the last
        // one is still the enabled one: one of the others has to go, not the end of the list.
        ASSERT_EQ (read.GetNumberOfEffects(), mostEffectsOfALayer + (isOfUser ? 1 : 0));
        EXPECT_TRUE (read.GetEffectAt (read.GetNumberOfEffects() - 1)->enabled);
    }
}

// They lie hidden in a stranger's layer, which the user has copied, and take hardly any room in his list.
TEST (Effects, OfTheUserStayBehindAnyNumberOfUnknownOnes)
{
    juce::XmlElement saved ("EFFECTS");
    auto* hidden = saved.createNewChildElement ("EFFECT");
    hidden->setAttribute ("uniqname", "ADBE Invert");
    auto* composition = hidden->createNewChildElement ("COMPOSITION");

    // 900 layers, each with as many unknown effects as a layer may have, all inside one known
    // effect.
    for (int i = 0; i < 900; ++i)
    {
        auto* layer = composition->createNewChildElement ("LAYER");
        layer->setAttribute ("sourceid", 1);
        auto* effects = layer->createNewChildElement ("EFFECTS");

        for (int k = 0; k < mostEffectsOfALayer; ++k)
            effects->createNewChildElement ("EFFECT")->setAttribute ("uniqname", "Fog");
    }

    // The user's effect comes last, so it would be the one missing if the hidden ones used up the
    // count. The parent element takes over the released one.
    saved.addChildElement (TestEffect().getXmlElement (2).release());
    const CountedParts parts (true);
    Layer read;
    read.readEffects (saved);
    // The inverting effect and the user's own.
    EXPECT_EQ (read.GetNumberOfEffects(), 2);
}

// Each is small enough, but a look can have any number of them.
TEST (Effects, ThatNobodyKnowsLeaveTheUsersTextReadable)
{
    juce::XmlElement text ("TEXT");
    text.setAttribute ("words", "To Anna");
    auto* effects = text.createNewChildElement ("LAYER")->createNewChildElement ("EFFECTS");
    effects->addChildElement (TestEffect().getXmlElement (1).release());

    // Text of ordinary size comes back unchanged, character by character.
    EXPECT_EQ (textToReadAgain (text), text.toString());

    for (int i = 0; i < 12; ++i)
    {
        auto* fog = effects->createNewChildElement ("EFFECT");
        fog->setAttribute ("uniqname", "Fog");
        // Twelve of these make 10.8 million characters even before each is escaped.
        fog->setAttribute ("text", juce::String::repeatedString (">", 900000));
    }

    // The shortened text must pass the same parser that reads files from elsewhere.
    const auto read = xml::parseForeign (textToReadAgain (text));
    ASSERT_NE (read, nullptr);
    EXPECT_EQ (read->getStringAttribute ("words"), "To Anna");
    const auto* left = read->getChildByName ("LAYER")->getChildByName ("EFFECTS");
    // One known effect and twelve unknown ones: all elements keep their places and the last still
    // has its name, while the known one is complete.
    ASSERT_EQ (left->getNumChildElements(), 13);
    EXPECT_TRUE (left->getFirstChildElement()->isEquivalentTo (effects->getFirstChildElement(), false));
    EXPECT_EQ (left->getChildElement (12)->getStringAttribute ("uniqname"), "Fog");
}

TEST (Effects, FilesAndCopiesHoldEverything)
{
    TestEffect effect;
    effect.enabled = false;
    // As a double this sum differs from 0.3 in its last digits, which are easily lost on the way
    // through text.
    effect.amount.SetValue (0.1 + 0.2);
    effect.edge.value.colorize = true;
    effect.edge.value.colour = { 9, 8, 7, 6 };
    effect.amount.keyframes = { key (0, 0.0, ATTR_SLIDER), key (10, 1.0, ATTR_SLIDER) };
    effect.amounts = { 42 };
    effect.SetEffectComposition (std::make_unique<Composition> (5));
    effect.GetEffectComposition()->AddCompLayer()->name = "Inner";

    TestEffect loaded;
    loaded.amount.keyframes = { key (3, 0.0, ATTR_SLIDER) };        // a preset replaces what was there
    EXPECT_TRUE (loaded.LoadDataFromXml (*effect.getXmlElement (1)));
    EXPECT_EQ (text (loaded), text (effect));
    EXPECT_EQ (loaded.edge.value, effect.edge.value);
    // Never set in this test, so it is the value TestEffect starts with. Its "<" has to be escaped
    // in the file.
    EXPECT_EQ (loaded.path.value, KeyValueObj ("a < b"));

    const auto copy = effect.CreateCopy();
    // Without the inner compositions on either side, the texts compare everything else.
    effect.SetEffectComposition (nullptr);
    copy->SetEffectComposition (nullptr);
    EXPECT_EQ (text (*copy), text (effect));
    EXPECT_EQ (static_cast<TestEffect&> (*copy).amounts, effect.amounts);

    // The copy's attributes belong to the copy.
    copy->getAttributeAt (1)->SetValue (3);
    // Each effect remembers which of its attributes changed last. If the copied attributes still
    // reported to the original, the pointer would turn up there.
    EXPECT_EQ (static_cast<TestEffect&> (*copy).lastChanged, copy->getAttributeAt (1));
    EXPECT_NE (effect.lastChanged, copy->getAttributeAt (1));

    // Taken over twice, as a backup is: the keyframes don't add up.
    EXPECT_TRUE (copy->UpdateEffectAttributes (effect));
    EXPECT_TRUE (copy->UpdateEffectAttributes (effect));
    // Two as in the source, not four after two updates.
    EXPECT_EQ (copy->getAttributeAt (1)->keyframes.size(), 2u);
    // An effect doesn't accept itself as the source.
    EXPECT_FALSE (effect.UpdateEffectAttributes (effect));
}

TEST (Effects, LoadsWhatOlderAndDamagedProjectsHold)
{
    TestEffect effect;
    const auto before = text (effect);
    // An element of another name is refused before anything is changed.
    EXPECT_FALSE (effect.LoadDataFromXml (*juce::parseXML ("<LAYER/>")));
    EXPECT_EQ (text (effect), before);

    // A former name of an attribute, limits that it no longer has, and more attributes than there are
    const auto xml = juce::parseXML ("<EFFECT><ATTRIBUTES><ATTRIBUTE name='Color' value='1,2'/><ATTRIBUTE name='Value' value='7' "
                                     "maxvalue=''/><X/><X/><X/><X/><X/><X/><X/><X/><X/><X/><X/><X/></ATTRIBUTES></EFFECT>");
    // The surplus elements don't make loading fail. There is no isEnabled in this text, and the
    // effect ends up disabled.
    EXPECT_TRUE (effect.LoadDataFromXml (*xml));
    EXPECT_FALSE (effect.enabled);
    EXPECT_EQ (effect.fill.name, "Colour");
    // "1,2" has only two parts; the others become 0, alpha included.
    EXPECT_EQ (effect.fill.value.colour, KeyColour (1, 2, 0, 0));
    EXPECT_EQ (effect.amount.value.x, 7);
    // The empty maxvalue doesn't turn into a limit of 0.
    EXPECT_EQ (effect.amount.GetMaximumValue().x, 10);
    EXPECT_EQ (effect.place.GetMaximumValue().x, -1);
    EXPECT_EQ (effect.kind.value.x, 2);
}

TEST (Effects, ValuesOfAFrame)
{
    TestEffect effect;
    effect.amount.keyframes = { key (0, 0.0, ATTR_SLIDER), key (10, 1.0, ATTR_SLIDER) };
    effect.fill.keyframes = { key (0, KeyColour (0, 0, 0, 0), ATTR_COLOR), key (10, KeyColour (200, 100, 50, 0), ATTR_COLOR) };
    effect.kind.keyframes = { key (0, 1, ATTR_POPUP), key (10, 3, ATTR_POPUP) };

    const FrameContext fifth { 5 };
    // Frame 5 lies halfway between the keyframes at 0 and 10, so 0 to 1 gives 0.5 and red 0 to 200
    // gives 100. The colour comes out opaque although both keyframes have alpha 0.
    EXPECT_EQ (effect.amount.number (fifth), 0.5);
    EXPECT_EQ (effect.fill.colour (fifth), KeyColour (100, 50, 25, 255));
    // Choices aren't blended: halfway from 1 to 3 the first one still holds, not 2.
    EXPECT_EQ (effect.kind.chosenText (fifth), "One");
    // Without keyframes the attribute's own value applies to every frame.
    EXPECT_EQ (effect.place.point (fifth), juce::Point<double> (1, 2));

    effect.Reset();
    EXPECT_EQ (effect.amount.value.x, 5);
    effect.path.SetValue ("kept");
    effect.Reset();
    // Reset puts numbers back but leaves this text to the user.
    EXPECT_EQ (effect.path.value.text, "kept");

    // Pictures that belong to others
    std::vector<uint32_t> pixels (6, 0);
    static_cast<Effect&> (effect).render (pixels.data(), 3, 2, fifth);
    // 0x64, 0x32 and 0x19 are 100, 50 and 25, the fill colour of frame 5. The keyframes have thus
    // outlived both calls of Reset.
    EXPECT_EQ (pixels, std::vector<uint32_t> (6, 0xff643219));
}

TEST (Effects, InvertChannels)
{
    // Attribute 0 chooses the channel, attribute 1 is the percentage of the original that is laid
    // over the result.
    const auto inverted = [] (int channel, double original)
    {
        const auto effect = Effect::getEffectByName ("ADBE Invert");
        effect->getAttributeAt (0)->SetValue (channel);
        effect->getAttributeAt (1)->SetValue (original);

        uint32_t pixel = 0xff0a141e;
        effect->render (&pixel, 1, 1);
        return pixel;
    };

    // The colours 10, 20 and 30 become 245, 235 and 225, and alpha stays.
    EXPECT_EQ (inverted (1, 0), 0xfff5ebe1);
    // Only alpha is inverted, from 255 to 0; the colours beneath it remain.
    EXPECT_EQ (inverted (5, 0), 0x000a141eu);
    EXPECT_EQ (inverted (0, 0), 0xff0a141e);
    EXPECT_EQ (inverted (1, 100), 0xff0a141e);
}
