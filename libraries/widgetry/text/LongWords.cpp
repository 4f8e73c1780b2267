#include <widgetry/text/LongWords.h>

juce::String withLongWordsDivided (const juce::String& text)
{
    constexpr int shortWord = 100, mostLetters = 1 << 18;    // some hundred pages
    constexpr int64_t mostWork = 2'000'000;    // which grows with the square of a word's length
    juce::MemoryOutputStream divided;
    int64_t work = 0;
    int wordLength = 0, letters = 0;
    auto at = text.getCharPointer();

    for (; ! at.isEmpty() && letters < mostLetters; ++letters)
    {
        const auto letter = at.getAndAdvance();
        wordLength = juce::CharacterFunctions::isWhitespace (letter) ? 0 : wordLength + 1;

        if (wordLength > shortWord && (work += wordLength) > mostWork)
        {
            divided << '\n';
            wordLength = 1;
        }

        divided.appendUTF8Char (letter);
    }

    if (! at.isEmpty())    // the user may be about to agree to it
        divided << "\n\n[The text goes on, but is too long to be shown here.]";

    return divided.toUTF8();
}
