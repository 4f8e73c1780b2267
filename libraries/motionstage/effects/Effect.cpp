/*
 * Keeps an effect's parameters in one ordered list and does with it what the kinds of effects
 * share: building, resetting, copying and storing it as XML. Constructors of subclasses fill the
 * list through add and its variants, and UpdateEffectAttributes and LoadDataFromXml match
 * attributes by their position in it, not by name. Registration objects put a maker for their
 * class into a static list; the first call of getEffectByName turns that into a map, from which
 * CreateCopy too gets its new object. Rendering into a plain array goes through a Canvas and the
 * subclass's own render.
 */
#include <motionstage/effects/Effect.h>
#include <motionstage/scene/Project.h>
#include <rasterdeck/Canvas.h>

Effect::Effect (const Names& n) : names (n) {}
Effect::~Effect() = default;

//---- Parameters

Attribute& Effect::add (const char* name, ATTRIBUTE_TYPE type, const KeyValueObj& initial)
{
    // The list owns the attribute and holds a pointer to it, so the reference stays valid while
    // the list grows. Subclasses rely on that: they keep these references as members.
    auto& attribute = *attributes.add (new Attribute (this));
    attribute.name = name;
    attribute.type = type;
    attribute.value = attribute.initialValue = initial;
    attribute.step = 1;
    attribute.canKeyframe = true;
    return attribute;
}

Attribute& Effect::slider (const char* name, double initial, double lowest, double highest)
{
    return add (name, ATTR_SLIDER, initial).withLimits (lowest, highest);
}

Attribute& Effect::percentage (const char* name, double initial)
{
    return slider (name, initial, 0, 100).withUnits (AttributeUnits::percent);
}

Attribute& Effect::angle (const char* name, double initial)
{
    return add (name, ATTR_SLIDER, initial).withUnits (AttributeUnits::degrees);
}

Attribute& Effect::checkbox (const char* name, bool initial)        { return add (name, ATTR_CHECKBOX, initial).withLimits (false, true); }
Attribute& Effect::colour (const char* name, juce::Colour initial)  { return add (name, ATTR_COLOR, initial); }
Attribute& Effect::point (const char* name, double x, double y)     { return add (name, ATTR_POINT, { x, y }); }
Attribute& Effect::group (const char* name)                         { return add (name, ATTR_GROUP).withStep (0).withoutKeyframes(); }

Attribute& Effect::popup (const char* name, int initial, const juce::StringArray& choices)
{
    // Choices are numbered from 1: three of them give the limits 1 and 3.
    auto& attribute = add (name, ATTR_POPUP, initial).withLimits (1, choices.size());
    attribute.choices = choices;
    return attribute;
}

void Effect::SetAttrValue (Attribute& attribute, const KeyValueObj& value)
{
    attribute.SetValue (value);
}

bool Effect::UpdateEffectAttributes (const Effect& other)
{
    // The number of attributes is all that is compared, so the caller must pass an effect of the
    // same kind. Passing the effect itself gives false too.
    if (&other == this || other.attributes.size() != attributes.size())
        return false;

    for (int i = 0; i < attributes.size(); ++i)
    {
        *attributes[i] = *other.attributes[i];
        // Comes after the assignment, so that it holds whatever the other attribute's own flag
        // was.
        attributes[i]->changed = true;
    }

    return true;
}

void Effect::Reset()
{
    const auto hasValue = [] (ATTRIBUTE_TYPE type) { return type != ATTR_GROUP && type != ATTR_CUSTOM && type != ATTR_CURVES
                                                      && type != ATTR_SPLINE; };

    // Some show attributes of another effect, which resets them itself.
    for (auto* attribute : attributes)
        if (attribute->resets && attribute->owner == this && hasValue (attribute->type))
            attribute->SetValue (attribute->initialValue);
}

//---- Pixels

void Effect::render (uint32_t* pixels, int width, int height, FrameContext frame)
{
    Canvas canvas (pixels, width, height);
    // The result has to fit the caller's array, so the effect is told that it can't enlarge the
    // picture.
    frame.sizeIsFixed = true;
    // Makes lengths grow with the effect's scale, because onCanvas divides by this value: with a
    // frame scale of 1 and an effect scale of 2 it becomes 0.5, and a length of 10 covers 20
    // pixels. The frame is a copy, so the caller's stays as it was.
    frame.scale /= scale;
    render (canvas, frame);

    // Exactly width times height pixels are copied, so a canvas that has another size by now is
    // not copied back.
    if (canvas.getWidth() == width && canvas.getHeight() == height)
        std::copy_n (canvas.getFrameBuffer(), (size_t) width * (size_t) height, pixels);
}

void Effect::compositeWithOriginal (Canvas& canvas, double percent, const std::function<void()>& work)
{
    // Less than one percent would be cut to 0 below, so the copy of the picture is spared.
    if (percent < 1)
        return work();

    // Has to be taken before the work, which changes the canvas in place.
    const Canvas original (canvas);
    work();
    canvas.BlendNormal (&original, (int) percent);
}

//---- Names and copies

namespace
{
    struct Registered
    {
        std::unique_ptr<Effect> (*make)();
        const char* oldName;
    };

    // Filled while the libraries load, so it holds no effects and no texts yet.
    std::vector<Registered>& registeredEffects()
    {
        // Created on the first call, so Registration objects in other source files can add to it
        // in whatever order the static objects are constructed.
        static std::vector<Registered> effects;
        return effects;
    }
}

void Effect::registerEffect (Maker make, const char* oldName)
{
    registeredEffects().push_back ({ make, oldName });
}

std::unique_ptr<Effect> Effect::getEffectByName (const juce::String& uniqueName)
{
    // Built once, on the first call. A class that registers after that is not found, so libraries
    // with effects have to be loaded before the first lookup.
    static const auto makers = []
    {
        std::map<juce::String, Maker> byName;

        for (auto& effect : registeredEffects())
        {
            // The name is known only to an instance, so one is made to read it and destroyed at
            // once. If two classes register the same name, the later one replaces the earlier.
            byName[effect.make()->names.unique] = effect.make;

            if (effect.oldName != nullptr)
                byName[effect.oldName] = effect.make;
        }

        return byName;
    }();

    const auto found = makers.find (uniqueName);
    return found == makers.end() ? nullptr : found->second();
}

std::unique_ptr<Effect> Effect::CreateCopy() const
{
    // Uses the name given to the constructor, not GetUniqueEffectName, which a subclass may answer
    // differently: UnknownEffect returns the name from its file, under which no class can be
    // found.
    auto copy = getEffectByName (names.unique);

    if (copy == nullptr)
    {
        jassertfalse;       // the effect's class has no Registration
        return nullptr;
    }

    copyStateTo (*copy);
    copy->UpdateEffectAttributes (*this);
    copy->enabled = enabled;
    copy->selected = selected;
    copy->scale = scale;

    // Each effect is the sole owner of its composition, so the copy needs an object of its own.
    if (composition != nullptr)
        copy->SetEffectComposition (std::make_unique<Composition> (*composition));

    return copy;
}

void Effect::SetEffectComposition (std::unique_ptr<Composition> newComposition)
{
    composition = std::move (newComposition);
}

//---- Files

std::unique_ptr<juce::XmlElement> Effect::getXmlElement (int id) const
{
    auto element = std::make_unique<juce::XmlElement> ("EFFECT");
    element->setAttribute ("id", id);
    element->setAttribute ("uniqname", GetUniqueEffectName());
    element->setAttribute ("name", GetEffectName());
    element->setAttribute ("numAttributes", attributes.size());
    element->setAttribute ("isEnabled", enabled ? 1 : 0);

    // "Undo" comes back to it but for the last digits.
    if (const auto rounded = std::round (scale * 1e5) / 1e5; rounded != 1)
        element->setAttribute (scaleOfText, rounded);

    // Must stay the first child: LoadDataFromXml takes the first child element as the list of
    // attributes, whatever its name. The composition is therefore added after it.
    auto* list = element->createNewChildElement ("ATTRIBUTES");

    for (int i = 0; i < attributes.size(); ++i)
        list->addChildElement (attributes[i]->GetXml (i + 1).release());

    if (composition != nullptr)
        element->addChildElement (composition->GetXml().release());

    return element;
}

bool Effect::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("EFFECT"))
        return false;

    // An element without this attribute switches the effect off, since false is the default.
    enabled = element.getBoolAttribute ("isEnabled");
    // The lower limit also keeps the scale from being 0, by which render divides.
    scale = juce::jlimit (0.001f, 1000.0f, (float) element.getDoubleAttribute (scaleOfText, scale));    // presets have none

    // Goes only as far as both lists reach. Attributes that an older file doesn't have keep their
    // present values, and surplus elements are ignored.
    if (auto* list = element.getFirstChildElement())
        for (int i = 0; i < std::min (attributes.size(), list->getNumChildElements()); ++i)
        {
            // Names have changed since older projects were written; the effect's own ones are shown.
            const auto name = attributes[i]->name;
            attributes[i]->LoadDataFromXml (*list->getChildElement (i));
            attributes[i]->name = name;
        }

    if (auto* layers = element.getChildByName ("COMPOSITION"))
    {
        composition = std::make_unique<Composition> (Project::GetInstance().GetNewCompositionId());
        composition->LoadFromXml (*layers);
    }

    return true;
}
