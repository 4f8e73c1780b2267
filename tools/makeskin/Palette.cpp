/*
 * Reads the table of the skin's colours and its font, refuses it when a text would be too faint on
 * its ground, and writes the settings out as XML. The constructor takes in the whole table before
 * a second pass checks the contrasts. After that nothing changes, and lookups only read the map.
 */
#include <makeskin/Palette.h>

// Indices into `row.cells`, so their order must match the column names given to readTable.
enum { kind, name, value, drawnOn };

static constexpr double lowestContrast = 4.5;

static juce::Colour parseColour (const TableRow& row)
{
    // Two spaces in a row make an empty token: "10  20 30" counts as four parts and is refused.
    const auto parts = juce::StringArray::fromTokens (row.cells[value], " ", "");

    if (parts.size() != 3)
        row.fail ("a colour is three numbers: " + row.cells[value]);

    return { (juce::uint8) parts[0].getIntValue(), (juce::uint8) parts[1].getIntValue(), (juce::uint8) parts[2].getIntValue() };
}

// Relative luminance and contrast as the accessibility guidelines define them.
static double luminance (juce::Colour colour)
{
    const auto linear = [] (double c) { return c <= 0.04045 ? c / 12.92 : std::pow ((c + 0.055) / 1.055, 2.4); };
    return 0.2126 * linear (colour.getFloatRed()) + 0.7152 * linear (colour.getFloatGreen()) + 0.0722 * linear (colour.getFloatBlue());
}

static double contrast (juce::Colour a, juce::Colour b)
{
    // The braces choose the overload of minmax that returns copies, where two plain arguments
    // would leave references to dead temporaries. Sorting makes the order of `a` and `b`
    // indifferent: black and white give 1.05 / 0.05 = 21 either way.
    const auto [dark, light] = std::minmax ({ luminance (a), luminance (b) });
    return (light + 0.05) / (dark + 0.05);
}

Palette::Palette (const juce::File& table)
{
    const auto rows = readTable (table, { "kind", "name", "value", "drawn_on" });

    for (auto& row : rows)
    {
        if (row.cells[kind] == "font")
            font = row.cells[value];
        else if (! colours.emplace (row.cells[name], parseColour (row)).second)
            row.fail (row.cells[name] + " stands here twice");

        if (row.cells[kind] != "art")
            settings.add (row.cells[name]);
    }

    // Only now, since a row may name a ground that stands further down.
    for (auto& row : rows)
        checkContrast (row);
}

void Palette::checkContrast (const TableRow& row) const
{
    // An empty cell leaves no grounds, and so nothing to check.
    auto grounds = juce::StringArray::fromTokens (row.cells[drawnOn], ",", "");
    grounds.trim();
    grounds.removeEmptyStrings();

    for (auto& ground : grounds)
    {
        if (! colours.contains (ground))
            row.fail ("unknown colour " + ground);

        const auto ratio = contrast (colours.at (row.cells[name]), colours.at (ground));

        if (ratio < lowestContrast)
            row.fail (row.cells[name] + " on " + ground + " has a contrast of " + juce::String (ratio, 2)
                       + ", less than " + juce::String (lowestContrast, 1));
    }
}

juce::Colour Palette::operator[] (const juce::String& wanted) const
{
    const auto found = colours.find (wanted);

    if (found == colours.end())
        throw std::runtime_error (("unknown colour " + wanted).toStdString());

    return found->second;
}

juce::Colour Palette::withState (const juce::String& wanted, const juce::String& state) const
{
    const auto found = colours.find (wanted + "." + state);
    return found != colours.end() ? found->second : (*this)[wanted];
}

std::unique_ptr<juce::XmlElement> Palette::toXml() const
{
    auto skin = std::make_unique<juce::XmlElement> ("Skin");
    auto* profile = skin->createNewChildElement ("Profile");

    for (auto& setting : settings)
    {
        auto* element = profile->createNewChildElement (setting);
        const auto colour = colours.find (setting);

        // Of the settings only the font has no entry in the map.
        if (colour == colours.end())
        {
            element->addTextElement (font);
            continue;
        }

        element->createNewChildElement ("Red")->addTextElement (juce::String (colour->second.getRed()));
        element->createNewChildElement ("Green")->addTextElement (juce::String (colour->second.getGreen()));
        element->createNewChildElement ("Blue")->addTextElement (juce::String (colour->second.getBlue()));
    }

    return skin;
}
