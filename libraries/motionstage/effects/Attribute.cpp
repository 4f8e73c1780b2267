/*
 * Gives formulas the value of an effect's parameter at a frame, and saves and loads the parameter.
 * The typed readers all go through one lookup, which takes the constant value until there are two
 * keyframes and then picks an interpolator by type. Numbers are limited on the way out and stay
 * unlimited in storage. Setting a value marks the attribute as changed and tells the owning
 * effect. Loading relies on the type and limits that the effect has already set up, so the
 * description must come first.
 */
#include <motionstage/effects/Attribute.h>
#include <motionstage/effects/Effect.h>
#include <motionstage/animation/Interpolators.h>

bool Attribute::isOn (const FrameContext& frame) const                      { return GetValueAtFrame (frame.frame).flag; }
// Files can hold any number, and formulas count in whole pixels. No slider goes farther than this.
static double withinReach (double number)                                   { return std::fmin (std::fmax (number, -32767.0), 32767.0); }

// A value that is not a number comes out as -32767, because fmax and fmin prefer the operand that
// is one.
double Attribute::number (const FrameContext& frame) const                  { return withinReach (GetValueAtFrame (frame.frame).x); }
// Negative numbers become 0, which means no entry, and fractions are dropped: 2.9 chooses entry 2.
int Attribute::choice (const FrameContext& frame) const                     { return (int) juce::jlimit (0.0, 1.0e6, number (frame)); }
KeyColour Attribute::colour (const FrameContext& frame) const               { return GetValueAtFrame (frame.frame).colour; }
uint32_t Attribute::pixel (const FrameContext& frame) const                 { return juce::Colour (colour (frame)).getARGB(); }
// Entries count from 1 and the array from 0. Choice 0 asks for index -1, for which a StringArray
// returns an empty string.
juce::String Attribute::chosenText (const FrameContext& frame) const        { return choices[choice (frame) - 1]; }

juce::Point<double> Attribute::point (const FrameContext& frame) const
{
    const auto at = GetValueAtFrame (frame.frame);
    return { withinReach (at.x), withinReach (at.y) };
}

KeyValueObj Attribute::GetValueAtFrame (int frame) const
{
    // A single keyframe has no effect here: the constant value wins over it.
    if (keyframes.size() < 2)
        return value;

    switch (type)
    {
        case ATTR_SLIDER:
        case ATTR_POINT:
        case ATTR_POINT_3D:     return LinearInterpolator::GetKeyframeAt (keyframes, frame);
        case ATTR_CHECKBOX:
        case ATTR_POPUP:
        // Holding avoids entries that nobody chose: a blend from 1 to 4 would pass through 2 and
        // 3.
        case ATTR_LAYER:        return HoldInterpolator::GetKeyframeAt (keyframes, frame);
        default:                return value;

        case ATTR_COLOR:
        {
            // With alpha 0 in keyframes at 0 and 10, frame 5 gets alpha 255, while frames 0 and 10
            // and those outside keep 0.
            auto at = LinearInterpolator::GetKeyframeAt (keyframes, frame);

            // Keyframes may lack an alpha; the colours between them are opaque.
            if (frame > keyframes.front().time && frame < keyframes.back().time
                 && std::none_of (keyframes.begin(), keyframes.end(), [=] (auto& key) { return key.time == frame; }))
                at.colour.alpha = 255;

            return at;
        }
    }
}

void Attribute::SetValue (const KeyValueObj& newValue)
{
    changed = true;
    // The value is stored before the effect is called, so the effect already finds the new one.
    // The keyframes stay as they are.
    value = newValue;

    if (owner != nullptr)
        owner->AttributeValueChanged (*this);
}

Attribute& Attribute::withLimits (const KeyValueObj& lowest, const KeyValueObj& highest)
{
    minimum = lowest;
    maximum = highest;
    return *this;
}

Attribute& Attribute::withStep (double size)                { step = size; return *this; }
Attribute& Attribute::withUnits (AttributeUnits unit)       { units = unit; return *this; }
Attribute& Attribute::withoutKeyframes()                    { canKeyframe = false; return *this; }
Attribute& Attribute::startingGroup()                       { isGroupStart = true; return *this; }
Attribute& Attribute::disabled()                            { enabled = false; return *this; }
Attribute& Attribute::hidden()                              { shown = false; return *this; }
Attribute& Attribute::keptOnReset()                         { resets = false; return *this; }

// Indexed by `AttributeUnits`, so the order must follow that enumeration.
static constexpr const char* unitNames[] = { "", "degrees", "percent", "pixels", "level", "light" };

std::unique_ptr<juce::XmlElement> Attribute::GetXml (int id) const
{
    auto element = std::make_unique<juce::XmlElement> ("ATTRIBUTE");
    element->setAttribute ("id", id);
    element->setAttribute ("name", name);
    element->setAttribute ("type", "");
    element->setAttribute ("isGroupStart", isGroupStart ? 1 : 0);
    element->setAttribute ("IsEnabled", enabled ? 1 : 0);
    value.writeTo (*element, type);

    const auto writeLimit = [&] (const char* has, const char* attribute, const std::optional<KeyValueObj>& limit)
    {
        element->setAttribute (has, limit ? "true" : "false");
        // A range has no text form, so its limits are written as the single number x. A limit that
        // isn't set leaves an empty attribute.
        element->setAttribute (attribute, limit ? limit->toText (type == ATTR_RANDOM_RANGE ? ATTR_SLIDER : type) : juce::String());
    };

    writeLimit ("hasmin", "minvalue", minimum);
    writeLimit ("hasmax", "maxvalue", maximum);
    element->setAttribute ("units", unitNames[(int) units]);
    element->setAttribute ("canExpression", "false");
    element->setAttribute ("cankeyframe", canKeyframe ? "true" : "false");
    element->setAttribute ("numKeys", (int) keyframes.size());

    if (canKeyframe)
        writeKeyFrames (*element, keyframes);

    return element;
}

void Attribute::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("ATTRIBUTE"))
        return;

    isGroupStart = element.getBoolAttribute ("isGroupStart");
    enabled = element.getBoolAttribute ("IsEnabled", true);
    name = element.getStringAttribute ("name");
    // This writes to the member directly: unlike `SetValue`, it neither sets `changed` nor tells
    // the effect. The type comes from the attribute itself, not from the element.
    value.readFrom (element, type);

    for (auto [limit, attribute] : { std::pair { &minimum, "minvalue" }, std::pair { &maximum, "maxvalue" } })
        if (*limit && element.getStringAttribute (attribute).isNotEmpty() && type != ATTR_RANDOM_RANGE)
            (*limit)->fromText (type, element.getStringAttribute (attribute));

    // This replaces the old list and brings the new one into order of time, which the
    // interpolators' search depends on.
    keyframes = readKeyFrames (element, type);
}
