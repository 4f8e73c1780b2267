// The value of a keyframe or of an effect's parameter. Which members count follows from its type.
#pragma once

#include <toolkit/toolkit.h>

#include <concepts>

struct KeyColour
{
    uint8_t red = 0, green = 0, blue = 0, alpha = 0;

    KeyColour() = default;
    KeyColour (uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : red (r), green (g), blue (b), alpha (a) {}
    KeyColour (juce::Colour c) : KeyColour (c.getRed(), c.getGreen(), c.getBlue(), c.getAlpha()) {}
    operator juce::Colour() const { return { red, green, blue, alpha }; }
    bool operator== (const KeyColour&) const = default;

    juce::String GetStringValue() const;                    // "255,128,0,255"
    static KeyColour fromString (const juce::String&, int firstNumber = 0);     // numbers that the text lacks are 0
};

// The numbers count in stored presets of the editors. A note in brackets says which members of KeyValueObj hold the value.
enum ATTRIBUTE_TYPE
{
    ATTR_GROUP = 0,             // a heading when it has a name, the end of a group when it has none
    ATTR_CHECKBOX = 1,          // (flag)
    ATTR_SLIDER = 2,            // (x)
    ATTR_POINT = 3,             // (x, y)
    ATTR_POINT_3D = 4,          // (x, y, z)
    ATTR_COLOR = 5,             // (colour)
    ATTR_CUSTOM = 6,            // edited by a control of its own, which keeps the value
    ATTR_POPUP = 7,             // (x: the chosen entry, from 1)
    ATTR_LAYER = 8,             // (x: the layer's position, from 1; 0 for none)
    ATTR_TOGGLED_SLIDER = 9,    // (flag, x)
    ATTR_EDGE = 10,             // (flag, x, colorize, colour)
    ATTR_TEXT = 11,             // (text)
    ATTR_LINKED_PAIR = 12,      // (flag: both change together; x, y)
    ATTR_RANDOM_RANGE = 13,     // (x: minimum, y: maximum, z: seed)
    ATTR_CURVES = 14,           // as ATTR_CUSTOM
    ATTR_SPLINE = 15,           // (text: the points of a curve; empty when it is straight)
    ATTR_COLOR_STOP = 16,       // (colour, flag: a solid band)
    ATTR_FILE = 17              // (text)
};

struct KeyValueObj
{
    double x = 0, y = 0, z = 0;
    bool flag = false;
    bool colorize = false;
    KeyColour colour;
    juce::String text;

    KeyValueObj() = default;
    KeyValueObj (std::same_as<bool> auto on, double first = 0, double second = 0)    : x (first), y (second), flag (on) {}
    KeyValueObj (KeyColour c, bool on = false)                                       : flag (on), colour (c) {}
    KeyValueObj (juce::Colour c, bool on = false)                                    : flag (on), colour (c) {}
    KeyValueObj (const juce::String& t)                                              : text (t) {}
    KeyValueObj (const char* t)                                                      : text (juce::String::fromUTF8 (t)) {}

    template <typename Number> requires (std::is_arithmetic_v<Number> && ! std::same_as<Number, bool>)
    KeyValueObj (Number first, double second = 0, double third = 0)                  : x ((double) first), y (second), z (third) {}

    bool operator== (const KeyValueObj&) const = default;

    // The value as text, as it stands in project files. Empty for types without a value, and for those that take several
    // attributes: three-dimensional points, random ranges and colour stops.
    juce::String toText (ATTRIBUTE_TYPE) const;
    void fromText (ATTRIBUTE_TYPE, const juce::String&);    // what the text lacks stays as it is

    // The value in the attributes of an element: "value", or "x", "y", "z" and the like.
    void writeTo (juce::XmlElement&, ATTRIBUTE_TYPE) const;
    void readFrom (const juce::XmlElement&, ATTRIBUTE_TYPE);
};
