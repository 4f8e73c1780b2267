/*
 * Turns values into text and XML attributes and back, with the type deciding which members take
 * part. Most types go through one text in the attribute "value", so writing to an element builds
 * on the conversion to text, and reading on the conversion from it. Points in space, random ranges
 * and colour stops have attributes of their own and bypass the text. The type isn't stored with
 * the value, so a reader must pass the same one as the writer, and the order of the numbers must
 * agree on both sides.
 */
#include <motionstage/animation/KeyValueObj.h>
#include <motionstage/maths/NumberText.h>

juce::String KeyColour::GetStringValue() const
{
    return NumberText::list ({ (double) red, (double) green, (double) blue, (double) alpha });
}

KeyColour KeyColour::fromString (const juce::String& text, int firstNumber)
{
    const auto parts = juce::StringArray::fromTokens (text, ",", {});
    // An index past the last part gives an empty string and so 0. The cast keeps the low eight
    // bits: 256 becomes 0.
    const auto byte = [&] (int i) { return (uint8_t) parts[firstNumber + i].getIntValue(); };
    return { byte (0), byte (1), byte (2), byte (3) };
}

juce::String KeyValueObj::toText (ATTRIBUTE_TYPE type) const
{
    const double on = flag ? 1 : 0;

    switch (type)
    {
        case ATTR_SLIDER:
        case ATTR_POPUP:
        case ATTR_LAYER:            return NumberText::of (x);
        case ATTR_CHECKBOX:         return NumberText::of (on);
        case ATTR_POINT:            return NumberText::reals ({ x, y });
        case ATTR_COLOR:            return colour.GetStringValue();
        case ATTR_TOGGLED_SLIDER:   return NumberText::of (on) + "," + NumberText::reals ({ x });
        // The order is flag, x, colorize, then the colour, whose four numbers start at index 3;
        // `fromText` counts on that.
        case ATTR_EDGE:             return NumberText::of (on) + "," + NumberText::reals ({ x }) + (colorize ? ",1," : ",0,")
            + colour.GetStringValue();
        case ATTR_LINKED_PAIR:      return NumberText::of (on) + "," + NumberText::reals ({ x, y });
        case ATTR_TEXT:
        case ATTR_SPLINE:
        case ATTR_FILE:             return text;
        default:                    return {};
    }
}

void KeyValueObj::fromText (ATTRIBUTE_TYPE type, const juce::String& source)
{
    // Free text is taken whole before anything is parsed, so commas and digits in it survive.
    if (type == ATTR_TEXT || type == ATTR_SPLINE || type == ATTR_FILE)
    {
        text = source;
        return;
    }

    const auto numbers = NumberText::parse (source);
    // The cast to the member's own type makes a flag true for any number but 0.
    const auto read = [&] (size_t i, auto& member) { if (i < numbers.size()) member = (std::decay_t<decltype (member)>) numbers[i]; };

    switch (type)
    {
        case ATTR_SLIDER:
        case ATTR_POPUP:
        // Unlike the pairs below, text without a number resets x to 0 instead of leaving it.
        case ATTR_LAYER:            x = numbers.empty() ? 0 : numbers[0]; break;
        // Both spellings are understood: the word is tried first, and a number, if one was parsed,
        // overrides it.
        case ATTR_CHECKBOX:         flag = source.trim().equalsIgnoreCase ("true"); read (0, flag); break;
        case ATTR_POINT:            read (0, x); read (1, y); break;
        case ATTR_COLOR:            colour = KeyColour::fromString (source); break;
        case ATTR_TOGGLED_SLIDER:   read (0, flag); read (1, x); break;
        case ATTR_LINKED_PAIR:      read (0, flag); read (1, x); read (2, y); break;
        case ATTR_EDGE:
            read (0, flag);
            read (1, x);
            read (2, colorize);
            // The colour is replaced as a whole, so components that the text lacks become 0 and
            // don't keep their old values.
            colour = KeyColour::fromString (source, 3);
            break;
        default:                    break;
    }
}

void KeyValueObj::writeTo (juce::XmlElement& element, ATTRIBUTE_TYPE type) const
{
    // The names stand in the order x, y, z of the members. `readFrom` must list them in the same
    // order, or a range's maximum and seed would change places.
    const auto write = [&] (std::array<const char*, 3> names)
    {
        element.setAttribute (names[0], NumberText::of (x));
        element.setAttribute (names[1], NumberText::of (y));
        element.setAttribute (names[2], NumberText::of (z));
    };

    switch (type)
    {
        case ATTR_POINT_3D:         write ({ "x", "y", "z" }); break;
        case ATTR_RANDOM_RANGE:     write ({ "min", "max", "seed" }); break;
        case ATTR_COLOR_STOP:
            element.setAttribute ("Color", colour.GetStringValue());
            element.setAttribute ("enabled", flag ? 1 : 0);
            break;
        default:                    element.setAttribute ("value", toText (type)); break;
    }
}

void KeyValueObj::readFrom (const juce::XmlElement& element, ATTRIBUTE_TYPE type)
{
    const auto read = [&] (std::array<const char*, 3> names)
    {
        x = NumberText::attribute (element, names[0]);
        y = NumberText::attribute (element, names[1]);
        z = NumberText::attribute (element, names[2]);
    };

    switch (type)
    {
        case ATTR_POINT_3D:         read ({ "x", "y", "z" }); break;
        case ATTR_RANDOM_RANGE:     read ({ "min", "max", "seed" }); break;
        case ATTR_COLOR_STOP:
            colour = KeyColour::fromString (element.getStringAttribute ("Color"));
            // A colour stop without this attribute is read as false.
            flag = element.getBoolAttribute ("enabled");
            break;
        default:
            fromText (type, element.getStringAttribute ("value"));

            // Keyframes and lights of older projects have their colours in attributes of their own.
            if (type == ATTR_COLOR && element.getStringAttribute ("value").isEmpty())
                colour = { (uint8_t) element.getIntAttribute ("R"), (uint8_t) element.getIntAttribute ("G"),
                           (uint8_t) element.getIntAttribute ("B"), (uint8_t) element.getIntAttribute ("A") };
            break;
    }
}
