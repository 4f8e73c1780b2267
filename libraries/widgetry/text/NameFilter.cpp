/*
 * Filters what is typed or pasted letter by letter, so that a long text is cut where the room ends
 * and unwanted letters drop out singly. Special blanks become plain spaces first, and only then is
 * it decided whether the letter is taken.
 */
#include <widgetry/text/NameFilter.h>

using Letter = juce::juce_wchar;
using Letters = std::initializer_list<std::pair<Letter, Letter>>;

static bool isAmong (Letters ranges, Letter letter)
{
    return std::any_of (ranges.begin(), ranges.end(), [=] (auto& range) { return letter >= range.first && letter <= range.second; });
}

// Two names would look the same. What is pasted from documents has dashes and quotes of the same block, and blanks that don't end a line.
static bool isBlank (Letter letter)
{
    return isAmong ({ { 0xa0, 0xa0 }, { 0x2000, 0x200a }, { 0x202f, 0x202f }, { 0x205f, 0x205f }, { 0x3000, 0x3000 } }, letter);
}

static bool isInvisible (Letter letter)
{
    return isAmong ({ { 0x80, 0x9f }, { 0xad, 0xad }, { 0x200b, 0x200f }, { 0x2028, 0x202e }, { 0x2060, 0x206f }, { 0xfeff, 0xfeff } },
                    letter);
}

juce::String NameFilter::filterNewText (juce::TextEditor& editor, const juce::String& typed)
{
    juce::MemoryOutputStream taken;
    // Selected text is about to be replaced, so it doesn't count: with a longest of 25 and 20
    // letters, 5 of them selected, there is room for 10.
    int room = longest - (editor.getTotalNumChars() - editor.getHighlightedRegion().getLength());

    for (auto rest = typed.getCharPointer(); room > 0 && ! rest.isEmpty();)
    {
        const auto each = rest.getAndAdvance();
        const Letter letter = isBlank (each) ? Letter (' ') : each;
        const bool isAscii = letter < 0x80;

        // A line break or tab is ASCII too, so it passes only if it is among the signs.
        if (isAscii ? juce::CharacterFunctions::isLetterOrDigit ((char) letter) || signs.containsChar (letter) : ! isInvisible (letter))
        {
            taken.appendUTF8Char (letter);
            --room;
        }
    }

    return taken.toUTF8();
}
