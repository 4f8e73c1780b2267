/*
 * Turns numbers into text with std::to_chars and reads them back with std::from_chars, neither of
 * which looks at the locale, so a decimal point stays a point on every machine. Writing goes
 * through textOf for one number and join for a list; reading goes through parse, on which
 * attribute builds. Colours are written as a list too, but are read as whole numbers by a way of
 * their own.
 */
#include <motionstage/maths/NumberText.h>

#include <charconv>

namespace
{
    // A template, so that a float is written with the digits a float needs: 0.1f becomes "0.1",
    // where a detour through double would give "0.10000000149011612".
    template <typename Number>
    juce::String textOf (Number number)
    {
        char text[400];     // the smallest and the largest double have some 330 digits
        // Without a precision, to_chars writes the fewest digits that read back as the same value.
        // Infinity and not-a-number are written as 0, since parse would stop at them.
        const auto end = std::to_chars (text, text + sizeof (text), std::isfinite (number) ? number : Number(),
                                        std::chars_format::fixed).ptr;
        return juce::String::fromUTF8 (text, (int) (end - text));
    }

    template <typename Numbers>
    juce::String join (const Numbers& numbers, int leastDecimals = 0)
    {
        juce::StringArray texts;

        for (auto number : numbers)
        {
            const auto text = textOf (number);
            const auto decimals = text.fromFirstOccurrenceOf (".", false, false);
            // With six decimals 12 has no point, so its decimals are empty and it becomes
            // "12.000000"; 0.12345678 already has eight and keeps them.
            texts.add (leastDecimals == 0
                           ? text : text.upToFirstOccurrenceOf (".", false, false) + "." + decimals.paddedRight ('0', leastDecimals));
        }

        return texts.joinIntoString (",");
    }
}

juce::String NumberText::of (double number)                             { return textOf (number); }
juce::String NumberText::list (std::initializer_list<double> numbers)   { return join (numbers); }
juce::String NumberText::reals (std::initializer_list<double> numbers)  { return join (numbers, 6); }
juce::String NumberText::list (const std::vector<float>& numbers)       { return join (numbers); }

std::vector<double> NumberText::parse (const juce::String& text)
{
    std::vector<double> numbers;

    for (auto& piece : juce::StringArray::fromTokens (text, ",", {}))
    {
        // from_chars takes a minus, but neither a leading plus nor blanks.
        const auto digits = piece.trim().trimCharactersAtStart ("+").toStdString();
        double number = 0;

        // An empty piece stops the reading as well: "1,,2" gives only 1. So does a number beyond a
        // double's range, such as "1e999". What follows a number within its piece is ignored:
        // "3px" gives 3.
        if (std::from_chars (digits.data(), digits.data() + digits.size(), number).ec != std::errc() || ! std::isfinite (number))
            break;

        numbers.push_back (number);
    }

    return numbers;
}

double NumberText::attribute (const juce::XmlElement& element, const char* name, double missing)
{
    const auto numbers = parse (element.getStringAttribute (name));
    return numbers.empty() ? missing : numbers.front();
}

juce::String NumberText::ofColour (juce::Colour c)
{
    return list ({ (double) c.getRed(), (double) c.getGreen(), (double) c.getBlue() });
}

juce::Colour NumberText::parseColour (const juce::String& text)
{
    // An index behind the last piece yields an empty string, whose value is 0; "255,128" therefore
    // has no blue.
    const auto parts = juce::StringArray::fromTokens (text, ",", {});
    return { (uint8_t) parts[0].getIntValue(), (uint8_t) parts[1].getIntValue(), (uint8_t) parts[2].getIntValue() };
}
