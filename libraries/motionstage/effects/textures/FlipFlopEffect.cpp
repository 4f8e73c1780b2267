/*
 * Works out which swatch each glyph or word gets from a text of digits, the type, which is
 * repeated for as long as the text goes on. The type can be a default, one of three that users
 * change in turn, or one drawn from a seed. Derived classes extend the state, and rely on the
 * child elements that getXmlElement() creates here.
 */
#include <motionstage/effects/textures/FlipFlopEffect.h>
#include <rasterdeck/CgRandom.h>

FlipFlopEffect::FlipFlopEffect (const Names& names, const char* p) : Effect (names), prefix (p)
{
    add (names.unique, ATTR_CUSTOM);
}

// Runs of three, four and five swatches. Each text holds whole runs only, so starting again from
// its beginning shows no break.
juce::StringArray FlipFlopEffect::getDefaultFlipFlopTypeArr()
{
    return { "123123123123123123123", "12341234123412341234", "12345123451234512345" };
}

// Replaces the three user types in turn. lastUserType starts at -1, so successive calls return 5,
// 6, 7 and then 5 again.
int FlipFlopEffect::updUserDefFlipFlopTypeArr (const juce::String& newType)
{
    lastUserType = (lastUserType + 1) % 3;
    userTypes.set (lastUserType, newType);
    type = newType;
    return lastUserType + 5;
}

void FlipFlopEffect::RandFlipFlopType (int newSeed)
{
    // The seed is multiplied as an unsigned number, which wraps round without harm for large or
    // negative seeds.
    seed = newSeed;
    CgRandom random;
    random.seedgen ((uint32_t) seed * 125748u);

    // Saved texts depend on these numbers, the unused ones included.
    for (int i = 0; i < 20; ++i)
        random.uniform (0, numberOfSwatches);

    type.clear();

    // A digit that is already there is drawn again, and each retry uses up a number of the
    // sequence. Another way of shuffling would give saved seeds a different order.
    while (type.length() < numberOfSwatches)
        if (const auto digit = juce::String (random.uniform (0, numberOfSwatches) + 1); ! type.contains (digit))
            type << digit;
}

// With the type "123", glyph 4 takes the character at 4 % 3 = 1, the "2", and so swatch 1. An
// empty type is caught before the division by its length, and a character that isn't a digit
// counts as 0 and gives -1.
int FlipFlopEffect::getSwatchFor (int glyphIndex, int wordIndex) const
{
    const auto index = order == EnumFlipFlopOrder::perGlyph ? glyphIndex : wordIndex;
    return type.isEmpty() ? -1 : type.substring (index % type.length()).substring (0, 1).getIntValue() - 1;
}

// The user's own types, and the place of the last one changed, are kept.
void FlipFlopEffect::Reset()
{
    order = EnumFlipFlopOrder::perGlyph;
    type = getDefaultFlipFlopTypeArr()[0];
    isRandomized = false;
    seed = 1;
}

void FlipFlopEffect::copyStateTo (Effect& copy) const
{
    auto& other = static_cast<FlipFlopEffect&> (copy);
    other.order = order;
    other.type = type;
    other.userTypes = userTypes;
    other.lastUserType = lastUserType;
    other.isRandomized = isRandomized;
    other.seed = seed;
}

//---- Files

std::unique_ptr<juce::XmlElement> FlipFlopEffect::getXmlElement (int id) const
{
    auto element = Effect::getXmlElement (id);
    element->deleteAllChildElements();          // the attribute has no value

    auto* params = element->createNewChildElement ("FlipFlopParams");
    params->setAttribute (prefix + "Order", (int) order);
    params->setAttribute (prefix + "Type", type);
    params->setAttribute (prefix + "TypeRandomized", isRandomized ? 1 : 0);
    params->setAttribute (prefix + "TypeRandomValue", seed);

    auto* types = element->createNewChildElement ("UserDefFlipFlopType");
    types->setAttribute ("NumTypes", userTypes.size());

    // Left out as long as no type has been changed; loading reads the missing attribute as -1.
    if (lastUserType >= 0)
        types->setAttribute ("LastChanged", lastUserType);

    for (auto& userType : userTypes)
        types->createNewChildElement ("Value")->setAttribute ("value", userType);

    return element;
}

bool FlipFlopEffect::LoadDataFromXml (const juce::XmlElement& element)
{
    // The one reason to fail. Where a child element is missing, its values stay as they were.
    if (! element.hasTagName ("EFFECT"))
        return false;

    enabled = element.getBoolAttribute ("isEnabled");

    if (const auto* params = element.getChildByName ("FlipFlopParams"))
    {
        order = (EnumFlipFlopOrder) params->getIntAttribute (prefix + "Order");
        constexpr int longestType = 1000;    // it is gone through for each letter
        type = params->getStringAttribute (prefix + "Type").substring (0, longestType);
        isRandomized = params->getIntAttribute (prefix + "TypeRandomized") != 0;
        seed = params->getIntAttribute (prefix + "TypeRandomValue");
    }

    if (const auto* types = element.getChildByName ("UserDefFlipFlopType"))
    {
        userTypes.clear();

        for (auto* value : types->getChildIterator())
            userTypes.add (value->getStringAttribute ("value"));

        // Keeps the place within the list just read: -1 to 2 for three types, and only -1 for an
        // empty list.
        lastUserType = juce::jlimit (-1, userTypes.size() - 1, types->getIntAttribute ("LastChanged", -1));
    }

    return true;
}
