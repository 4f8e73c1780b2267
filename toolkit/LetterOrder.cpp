/*
 * Works out where each letter of a text is seen when parts of it run leftwards. One pass of
 * FriBidi over the whole text fills an Order; the text functions cut strings out of it, and
 * LineOrder turns it into a left and a right edge for each letter, which caret, mouse, selection
 * and drawing all go by. Two kinds of index must be kept apart: places count from left to right,
 * letters in the order of writing, and Order::letters leads from a place to its letter.
 */
#include <toolkit/toolkit.h>
#include <toolkit/LetterOrder.h>
#include <fribidi.h>

using juce::Range;
using juce::String;

// The scripts from right to left begin with Hebrew, U+0590, and those of one plane end with U+08FF.
bool mayRunLeftwards (const String& text)
{
    // Only lead bytes can have these values in UTF-8, so no decoding is needed: U+05D0 is d7 90.
    // Lead byte d6 begins at U+0580, so a few letters before Hebrew answer true as well, which
    // costs only a needless pass. After e0, byte[1] is at worst the closing zero.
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
            // One entry for each code point, as String::length() counts them. The callers match
            // pieces and fonts to letters by that count.
            for (auto at = text.getCharPointer(); ! at.isEmpty();)
                written.push_back ((FriBidiChar) at.getAndAdvance());

            // A name could turn round the question in which it stands.
            std::ranges::replace_if (written, [] (auto letter) { return letter == FRIBIDI_CHAR_LRO || letter == FRIBIDI_CHAR_RLO; },
                                     FRIBIDI_CHAR_LRM);
            // Gives the output its size.
            seen = written;
            letters.resize (written.size());
            std::iota (letters.begin(), letters.end(), 0);
            levels.resize (written.size());
            FriBidiParType direction = FRIBIDI_PAR_LTR;    // as the sentences and file types around a name

            // The null is for the map from letter to place, which nobody here needs. FriBidi
            // returns 0 when it fails, and the letters are then shown as they were written.
            if (fribidi_log2vis (written.data(), (FriBidiStrIndex) written.size(), &direction, seen.data(), nullptr, letters.data(),
                                 levels.data()) == 0)
                seen = written;
        }

        // Of two letters that became one, the other isn't seen.
        String getSeen (std::size_t first, std::size_t end) const
        {
            std::vector<juce::juce_wchar> joined;
            std::copy_if (seen.begin() + (std::ptrdiff_t) first, seen.begin() + (std::ptrdiff_t) end, std::back_inserter (joined),
                          [] (auto letter) { return letter != FRIBIDI_CHAR_FILL; });
            // CharPointer_UTF32 reads up to a zero.
            joined.push_back (0);
            return String (juce::CharPointer_UTF32 (joined.data()));
        }

        std::vector<FriBidiChar> written, seen;
        std::vector<FriBidiStrIndex> letters;    // of each place from left to right, the letter that stands there
        std::vector<FriBidiLevel> levels;        // of each letter: odd ones run leftwards
    };
}

String inVisualOrder (const String& text)
{
    constexpr int mostSeen = 100'000;    // far more than fits into a window

    // A text never has more letters than bytes, so the letters are counted only when the bytes
    // exceed the limit: 60,000 Hebrew letters take 120,000 bytes and aren't cut. The shortened
    // text fails the second test, which ends the recursion.
    if (text.getNumBytesAsUTF8() > (std::size_t) mostSeen && text.length() > mostSeen)
        return inVisualOrder (text.substring (0, mostSeen));

    if (! mayRunLeftwards (text))
        return text;

    const Order order (text);
    return order.getSeen (0, order.seen.size());
}

// The pieces are ordered as one text, since neighbours influence each other. With a Latin letter,
// two Hebrew ones and a Latin one as four pieces, the result has the numbers 0, 2, 1, 3. A piece
// whose letters are seen apart comes more than once, an empty one not at all.
std::vector<std::pair<int, String>> inVisualOrder (const juce::StringArray& pieces)
{
    const Order order (pieces.joinIntoString ({}));
    std::vector<int> pieceOf;
    std::vector<std::pair<int, String>> result;

    for (int i = 0; i < pieces.size(); ++i)
        pieceOf.insert (pieceOf.end(), (std::size_t) pieces[i].length(), i);

    const auto pieceAt = [&] (std::size_t place) { return pieceOf[(std::size_t) order.letters[place]]; };

    // Each round takes the longest run of places whose letters belong to the same piece.
    for (std::size_t first = 0, end = 0; first < order.seen.size(); first = end)
    {
        while (end < order.seen.size() && pieceAt (end) == pieceAt (first))
            ++end;

        result.push_back ({ pieceAt (first), order.getSeen (first, end) });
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

    // Goes by places, so that x grows from left to right, but fills in the entry of the letter
    // that stands there. With x = 10 and widths of 6 and 8, the edges are 10 to 16 and 16 to 24.
    for (std::size_t place = 0; place < line.size(); ++place)
    {
        const auto number = (std::size_t) order.letters[place];
        auto& letter = line[number];
        letter.runsLeftwards = (order.levels[number] & 1) != 0;
        // Control characters such as a line's end show nothing and take no width; neither does a
        // letter that has merged into another.
        letter.seen = order.written[number] >= ' ' ? order.getSeen (place, place + 1) : String();
        letter.left = x;
        letter.right = x += letter.font.getStringWidthFloat (letter.seen);
    }

    // The end of the line is no letter that the caret could stand before.
    while (! line.empty() && order.written[line.size() - 1] < ' ')
        line.pop_back();
}

// From numbers in the text to indices in `line`, cut to what the line has: with first = 40 and
// five letters, 38 to 43 becomes 0 to 3.
Range<int> LineOrder::here (Range<int> letters) const    { return (letters - first).getIntersectionWith ({ 0, (int) line.size() }); }

float LineOrder::getCaret (int letter) const
{
    // Whoever writes leftwards comes from the right, so the place before such a letter is its
    // right edge. Numbers before the line count as its first letter.
    if (const auto i = (std::size_t) std::max (0, letter - first); i < line.size())
        return line[i].runsLeftwards ? line[i].right : line[i].left;

    return line.empty() ? 0 : line.back().runsLeftwards ? line.back().left : line.back().right;
}

int LineOrder::getLetterAt (float x) const
{
    int nearest = first;

    // Compares caret places, not letters, and includes the one behind the last letter. In a letter
    // from 10 to 16 that runs rightwards, x = 14 is nearer to 16 and gives the next one. Of equal
    // distances the earlier letter wins.
    for (int i = first; i <= first + (int) line.size(); ++i)
        if (std::abs (getCaret (i) - x) < std::abs (getCaret (nearest) - x))
            nearest = i;

    return nearest;
}

Range<float> LineOrder::getExtent (Range<int> letters) const
{
    Range<float> extent;

    // Letters without width are left out. The result is a single range, so where the chosen
    // letters are seen apart, it also covers what lies between them.
    for (int i = here (letters).getStart(); i < here (letters).getEnd(); ++i)
        if (const Range<float> letter { line[(std::size_t) i].left, line[(std::size_t) i].right }; ! letter.isEmpty())
            extent = extent.isEmpty() ? letter : extent.getUnionWith (letter);

    return extent;
}

juce::GlyphArrangement LineOrder::arrange (Range<int> letters, float baseline) const
{
    juce::GlyphArrangement glyphs;

    // In the order of writing, each glyph at its own left edge. A letter that shows nothing gets a
    // space, or the glyphs' numbers would no longer agree with the letters'.
    for (int i = here (letters).getStart(); i < here (letters).getEnd(); ++i)
        if (const auto& letter = line[(std::size_t) i]; true)
            glyphs.addLineOfText (letter.font, letter.seen.isNotEmpty() ? letter.seen : String (" "), letter.left, baseline);

    return glyphs;
}
