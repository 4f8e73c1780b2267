#include <toolkit/toolkit.h>
#include <toolkit/LetterOrder.h>
#include <fribidi.h>

using juce::Range;
using juce::String;

// The scripts from right to left begin with Hebrew, U+0590, and those of one plane end with U+08FF.
bool mayRunLeftwards (const String& text)
{
    for (auto* byte = reinterpret_cast<const unsigned char*> (text.toRawUTF8()); *byte != 0; ++byte)
        if ((*byte >= 0xd6 && *byte <= 0xdf) || (*byte == 0xe0 && byte[1] < 0xa4))
            return true;

    return false;
}

namespace
{
    struct Order
    {
        explicit Order (const String& text)
        {
            for (auto at = text.getCharPointer(); ! at.isEmpty();)
                written.push_back ((FriBidiChar) at.getAndAdvance());

            seen = written;
            letters.resize (written.size());
            std::iota (letters.begin(), letters.end(), 0);
            levels.resize (written.size());
            FriBidiParType direction = FRIBIDI_PAR_LTR;    // as the sentences and file types around a name

            if (fribidi_log2vis (written.data(), (FriBidiStrIndex) written.size(), &direction, seen.data(), nullptr, letters.data(),
                                 levels.data()) == 0)
                seen = written;
        }

        // Of two letters that became one, the other isn't seen.
        String getSeen (std::size_t place) const
        {
            return seen[place] != FRIBIDI_CHAR_FILL ? String::charToString ((juce::juce_wchar) seen[place]) : String();
        }

        std::vector<FriBidiChar> written, seen;
        std::vector<FriBidiStrIndex> letters;    // of each place from left to right, the letter that stands there
        std::vector<FriBidiLevel> levels;        // of each letter: odd ones run leftwards
    };
}

String inVisualOrder (const String& text)
{
    if (! mayRunLeftwards (text))
        return text;

    const Order order (text);
    String result;

    for (std::size_t place = 0; place < order.seen.size(); ++place)
        result += order.getSeen (place);

    return result;
}

std::vector<std::pair<int, String>> inVisualOrder (const juce::StringArray& pieces)
{
    const Order order (pieces.joinIntoString ({}));
    std::vector<int> pieceOf;
    std::vector<std::pair<int, String>> result;

    for (int i = 0; i < pieces.size(); ++i)
        pieceOf.insert (pieceOf.end(), (std::size_t) pieces[i].length(), i);

    for (std::size_t place = 0; place < order.seen.size(); ++place)
    {
        const int piece = pieceOf[(std::size_t) order.letters[place]];

        if (result.empty() || result.back().first != piece)
            result.push_back ({ piece, {} });

        result.back().second += order.getSeen (place);
    }

    return result;
}

//---- A line that is edited

LineOrder::LineOrder (int firstLetter, float x, const std::vector<std::pair<String, juce::Font>>& pieces) : first (firstLetter)
{
    String text;

    for (auto& [piece, font] : pieces)
    {
        text += piece;
        line.insert (line.end(), (std::size_t) piece.length(), { font });
    }

    const Order order (text);

    for (std::size_t place = 0; place < line.size(); ++place)
    {
        const auto number = (std::size_t) order.letters[place];
        auto& letter = line[number];
        letter.runsLeftwards = (order.levels[number] & 1) != 0;
        letter.seen = order.written[number] >= ' ' ? order.getSeen (place) : String();
        letter.left = x;
        letter.right = x += letter.font.getStringWidthFloat (letter.seen);
    }

    // The end of the line is no letter that the caret could stand before.
    while (! line.empty() && order.written[line.size() - 1] < ' ')
        line.pop_back();
}

Range<int> LineOrder::here (Range<int> letters) const    { return (letters - first).getIntersectionWith ({ 0, (int) line.size() }); }

float LineOrder::getCaret (int letter) const
{
    if (const auto i = (std::size_t) std::max (0, letter - first); i < line.size())
        return line[i].runsLeftwards ? line[i].right : line[i].left;

    return line.empty() ? 0 : line.back().runsLeftwards ? line.back().left : line.back().right;
}

int LineOrder::getLetterAt (float x) const
{
    int nearest = first;

    for (int i = first; i <= first + (int) line.size(); ++i)
        if (std::abs (getCaret (i) - x) < std::abs (getCaret (nearest) - x))
            nearest = i;

    return nearest;
}

Range<float> LineOrder::getExtent (Range<int> letters) const
{
    Range<float> extent;

    for (int i = here (letters).getStart(); i < here (letters).getEnd(); ++i)
        if (const Range<float> letter { line[(std::size_t) i].left, line[(std::size_t) i].right }; ! letter.isEmpty())
            extent = extent.isEmpty() ? letter : extent.getUnionWith (letter);

    return extent;
}

juce::GlyphArrangement LineOrder::arrange (Range<int> letters, float baseline) const
{
    juce::GlyphArrangement glyphs;

    for (int i = here (letters).getStart(); i < here (letters).getEnd(); ++i)
        if (const auto& letter = line[(std::size_t) i]; true)
            glyphs.addLineOfText (letter.font, letter.seen.isNotEmpty() ? letter.seen : String (" "), letter.left, baseline);

    return glyphs;
}
