#include <widgetry/text/PathText.h>

juce::String shortenPath (const juce::String& text, const juce::Font& font, int width)
{
    if (! juce::File::isAbsolutePath (text) || font.getStringWidth (text) <= width)
        return text;

    constexpr int mostLetters = 1000;    // for each of them all are measured, and a stranger's text may begin like a path
    const auto dots = juce::String::charToString (0x2026);
    auto end = text.getLastCharacters (mostLetters);

    while (end.length() > 1 && font.getStringWidth (dots + end) > width)
        end = end.substring (1);

    return dots + end;
}
