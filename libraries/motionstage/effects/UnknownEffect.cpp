/*
 * Reads effects from XML and keeps those with an unknown name as the element they came in. Both
 * reading functions ask makeKnown for an effect; where it finds none, load puts an UnknownEffect
 * in its place, which answers for its names from the stored element and writes that back with a
 * new id and enabled state. What exceeds the limits of canKeep is cut down to its names by nameOf.
 * For whole documents, textToReadAgain does such cutting only if the finished text fails its
 * check.
 */
#include <motionstage/effects/UnknownEffect.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/scene/MostLayers.h>

static constexpr auto ownName = "Unknown Effect";

// How much of one is left to keep. A stranger's could make a list so large or deep that nobody can open it again.
static bool canKeep (const juce::XmlElement& element, int levels, juce::int64& bytes)
{
    constexpr int mostAttributes = 250;

    // The budget is shared by the whole tree through the reference, while the levels only fall
    // with depth. Lengths are counted in characters.
    for (int i = 0; i < element.getNumAttributes(); ++i)
        bytes -= juce::int64 (element.getAttributeName (i).length()) + element.getAttributeValue (i).length();

    bytes -= element.isTextElement() ? element.getText().length() : element.getTagName().length();

    // Tested before the children are visited, which bounds the recursion. Starting with 40 levels,
    // the effect itself is the first and an element on the 41st is refused.
    if (levels <= 0 || bytes < 0 || element.getNumAttributes() > mostAttributes)
        return false;

    for (const auto* child : element.getChildIterator())
        if (! canKeep (*child, levels - 1, bytes))
            return false;

    return true;
}

// The new element has a bounded size whatever came in: two names of at most 100 characters each,
// and no children.
static juce::XmlElement nameOf (const juce::XmlElement& element)
{
    constexpr int longest = 100;
    juce::XmlElement named ("EFFECT");

    for (auto* name : { "uniqname", "name" })
        named.setAttribute (name, element.getStringAttribute (name).substring (0, longest));

    juce::Logger::writeToLog ("Too large to be kept: the effect " + named.getStringAttribute ("name"));
    return named;
}

class UnknownEffect : public Effect
{
public:
    UnknownEffect() : Effect ({ ownName, ownName, ownName }) {}

    void render (Canvas&, const FrameContext&) override {}

    // The name from the file comes first, so that the effect is saved under it and found again
    // once a class has it. The own name serves while nothing has been loaded or the attribute is
    // absent.
    juce::String GetUniqueEffectName() const override       { return stored.getStringAttribute ("uniqname", ownName); }
    juce::String GetEffectName() const override             { return stored.getStringAttribute ("name", ownName); }
    juce::String GetEffectNameForDisplay() const override   { return GetEffectName() + " (not installed)"; }

    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override
    {
        auto element = std::make_unique<juce::XmlElement> (stored);
        element->setAttribute ("id", id);
        element->setAttribute ("isEnabled", enabled ? 1 : 0);
        return element;
    }

    bool LoadDataFromXml (const juce::XmlElement& element) override
    {
        if (! element.hasTagName ("EFFECT"))
            return false;

        constexpr int mostLevels = 40;
        juce::int64 mostBytes = 1 << 20;
        stored = canKeep (element, mostLevels, mostBytes) ? element : nameOf (element);
        enabled = element.getBoolAttribute ("isEnabled");
        return true;
    }

private:
    // The cast holds because CreateCopy makes the copy by the name given to the constructor, which
    // is registered for this class. There are no attributes, so the element is all that has to be
    // carried over.
    void copyStateTo (Effect& copy) const override          { static_cast<UnknownEffect&> (copy).stored = stored; }

    juce::XmlElement stored { "EFFECT" };
};

// Needed for CreateCopy, which makes its object by a registered name.
static const Effect::Registration<UnknownEffect> unknown;

static std::unique_ptr<Effect> makeKnown (const juce::XmlElement& element)
{
    return Effect::getEffectByName (element.getStringAttribute ("uniqname"));
}

static std::unique_ptr<Effect> load (std::unique_ptr<Effect> effect, const juce::XmlElement& element)
{
    if (effect == nullptr)
        effect = std::make_unique<UnknownEffect>();

    // Null when the element isn't an "EFFECT", which the callers pass on or leave out.
    return effect->LoadDataFromXml (element) ? std::move (effect) : nullptr;
}

std::unique_ptr<Effect> readEffect (const juce::XmlElement& element)    { return load (makeKnown (element), element); }

std::vector<std::unique_ptr<Effect>> readEffects (const juce::XmlElement& list, int present)
{
    const int most = std::max (0, CountedParts::withAdded (mostEffectsOfALayer) - present);
    // How many have to go, negative if there is room to spare. With room for 5 and 8 saved, the
    // first 3 that are off are skipped; if only 1 is off, 7 remain and the size test below stops
    // at 5.
    int surplus = list.getNumChildElements() - most;
    std::vector<std::unique_ptr<Effect>> effects;

    // The size is tested before takeOne, so nothing is counted for an effect that has no room in
    // the list.
    for (const auto* saved : list.getChildIterator())
        if (surplus > 0 && ! saved->getBoolAttribute ("isEnabled"))
            --surplus;
        else if (auto known = makeKnown (*saved); (int) effects.size() < most && CountedParts::takeOne (known == nullptr))
            if (auto effect = load (std::move (known), *saved))
                effects.push_back (std::move (effect));

    return effects;
}

static void leaveOnlyNames (juce::XmlElement& element)
{
    // Known effects are searched as well, since a composition inside one can hold unknown ones. An
    // unknown one is replaced whole, so there is nothing left in it to search.
    for (auto* child : element.getChildIterator())
        if (child->hasTagName ("EFFECT") && Effect::getEffectByName (child->getStringAttribute ("uniqname")) == nullptr)
        {
            auto named = nameOf (*child);

            // nameOf keeps only the names, so the id and the enabled state are carried over here.
            for (auto* kept : { "id", "isEnabled" })
                named.setAttribute (kept, child->getStringAttribute (kept));

            *child = named;
        }
        else
        {
            leaveOnlyNames (*child);
        }
}

juce::String textToReadAgain (juce::XmlElement document)
{
    // The document is a copy of the caller's, which keeps its full effects even if they are cut
    // here.
    const auto text = document.toString();

    if (xml::findHarm (text.toRawUTF8()) == nullptr)
        return text;

    leaveOnlyNames (document);
    return document.toString();
}
