/*
 * Takes a stored settings text apart from its end, because the name at its start may hold the
 * separator too.
 */
#include <mediagate/SettingsText.h>

static bool isNumber (const juce::String& s)
{
    return s.isNotEmpty() && s.containsOnly ("0123456789.-");
}

juce::StringArray SettingsText::split (const juce::String& text, std::initializer_list<int> valuesAfterName, int textAt)
{
    constexpr int highestFormat = 6;      // the value behind the name
    auto parts = juce::StringArray::fromTokens (text, "$", {});

    // The closing "$" leaves an empty last token, which would shift each count from the end by
    // one.
    if (text.endsWithChar ('$'))
        parts.remove (parts.size() - 1);

    for (const int number : valuesAfterName)
    {
        const int inName = parts.size() - number;
        // With 2 values after the name, "a$b$3$7$" gives inName 2: the format 3 lies in 1 to 6, so
        // the name is "a$b".
        bool fits = inName > 0 && juce::isPositiveAndBelow (parts[inName].getIntValue() - 1, highestFormat);

        for (int i = 0; i < number && fits; ++i)
            fits = i + 1 == textAt || isNumber (parts[inName + i]);

        if (! fits)
            continue;

        juce::StringArray values (parts.joinIntoString ("$", 0, inName));

        for (int i = inName; i < parts.size(); ++i)
            values.add (parts[i]);

        return values;
    }

    return {};
}
