// Texts that run from right to left, as Arabic and Hebrew do: in which order their letters are seen, and where each one stands.
#pragma once

bool mayRunLeftwards (const juce::String&);

// The letters from left to right as they are to be seen, those of Arabic in the forms that join. Every other text stays as it is.
juce::String inVisualOrder (const juce::String&);

// The same for a line of several pieces: the piece's number and what is seen of it, from left to right.
std::vector<std::pair<int, juce::String>> inVisualOrder (const juce::StringArray& pieces);

// A line of a text that is edited, letter by letter in the order in which it is written. Places count from the text's left edge, letters
// from its beginning.
class LineOrder
{
public:
    LineOrder (int firstLetter, float x, const std::vector<std::pair<juce::String, juce::Font>>& pieces);

    float getCaret (int letter) const;                              // before this letter, or behind the last one
    int getLetterAt (float x) const;
    juce::Range<float> getExtent (juce::Range<int> letters) const;
    juce::GlyphArrangement arrange (juce::Range<int> letters, float baseline) const;    // a glyph for each

private:
    struct Letter
    {
        juce::Font font;
        juce::String seen;
        float left = 0, right = 0;
        bool runsLeftwards = false;
    };

    juce::Range<int> here (juce::Range<int> letters) const;

    const int first;
    std::vector<Letter> line;
};
