// One parameter of an effect: what the editors show, what the effect's formula reads, and what project files keep.
#pragma once

#include <motionstage/animation/CGKeyFrame.h>

class Effect;
struct FrameContext;

enum class AttributeUnits { none, degrees, percent, pixels, level, light };

class Attribute
{
public:
    Attribute() : Attribute (nullptr) {}
    explicit Attribute (Effect* effect) : owner (effect) {}

    // The value at a frame, for formulas. Each belongs to a type, or a few: a flag, a number, the number of the chosen entry (from
    // 1; 0 for none), a point, a colour.
    bool isOn (const FrameContext& frame) const;
    double number (const FrameContext& frame) const;
    int choice (const FrameContext& frame) const;
    juce::Point<double> point (const FrameContext& frame) const;
    KeyColour colour (const FrameContext& frame) const;
    uint32_t pixel (const FrameContext& frame) const;       // the colour as a word of the canvas

    // The text of the chosen entry; empty when there is none.
    juce::String chosenText (const FrameContext& frame) const;

    KeyValueObj GetValueAtFrame (int frame) const;

    // Without regard to the limits. The effect is told.
    void SetValue (const KeyValueObj&);

    // Without a limit: -1.
    KeyValueObj GetMinimumValue() const         { return minimum.value_or (-1); }
    KeyValueObj GetMaximumValue() const         { return maximum.value_or (-1); }

    // The element "ATTRIBUTE". What the effect itself says (type, units, which limits there are) isn't read back.
    std::unique_ptr<juce::XmlElement> GetXml (int id) const;
    void LoadDataFromXml (const juce::XmlElement&);

    // For the descriptions of effects: what differs from the usual.
    Attribute& withLimits (const KeyValueObj& lowest, const KeyValueObj& highest);
    Attribute& withStep (double);
    Attribute& withUnits (AttributeUnits);
    Attribute& withoutKeyframes();
    Attribute& startingGroup();
    Attribute& disabled();
    Attribute& hidden();
    Attribute& keptOnReset();

    juce::String name;
    ATTRIBUTE_TYPE type = ATTR_GROUP;
    KeyValueObj value;                          // when there are fewer than two keyframes
    KeyFrames keyframes;
    KeyValueObj initialValue;                   // after a reset
    bool resets = true;

    std::optional<KeyValueObj> minimum, maximum;
    double step = 0;                            // of the editors' sliders
    AttributeUnits units = AttributeUnits::none;
    juce::StringArray choices;                  // an empty one is a separator
    bool canKeyframe = false;
    bool isGroupStart = false;
    bool enabled = true;
    bool shown = true;                          // false: no control in the general effect panel

    bool changed = false;                       // set with every value; effects that keep something made from it clear it

    // The effect that is told of new values. It isn't copied: an attribute stays with its effect when another is assigned to it.
    class Owner
    {
    public:
        Owner (Effect* e) : effect (e) {}
        Owner (const Owner&) {}
        Owner& operator= (const Owner&)         { return *this; }
        operator Effect*() const                { return effect; }
        Effect* operator->() const              { return effect; }

    private:
        Effect* effect = nullptr;
    };

    Owner owner;
};
