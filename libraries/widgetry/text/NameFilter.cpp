#include <widgetry/text/NameFilter.h>

juce::String NameFilter::filterNewText (juce::TextEditor& editor, const juce::String& typed)
{
    juce::String taken;

    for (auto letter : typed)
    {
        const bool isInvisible = letter <= 0xa0 || (letter >= 0x2000 && letter < 0x2070) || letter == 0x3000 || letter == 0xfeff;
        const bool isAscii = letter < 0x80;

        if (isAscii ? juce::CharacterFunctions::isLetterOrDigit ((char) letter) || signs.containsChar (letter) : ! isInvisible)
            taken += letter;
    }

    return taken.substring (0, longest - (editor.getTotalNumChars() - editor.getHighlightedRegion().getLength()));
}
