#include <widgetry/text/LongText.h>

juce::String asMuchAsCanBeShown (const juce::String& text)
{
    constexpr int mostLetters = 1 << 18;    // some hundred pages
    const auto beginning = text.substring (0, mostLetters);

    // The user may be about to agree to it.
    return beginning.length() == text.length() ? text : beginning + "\n\n[The text goes on, but is too long to be shown here.]";
}
