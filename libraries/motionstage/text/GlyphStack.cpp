/*
 * Decides which glyph lies over which by numbering the sections from 0 at the bottom, with -1 for
 * those outside the stack. Most operations collect pointers to the numbered sections, put them in
 * the wanted order and write their places back. The sections themselves stay in text order.
 * Whether a section belongs is judged by its first character alone, so each should hold one.
 */
#include <motionstage/text/GlyphStack.h>
#include <rasterdeck/CgRandom.h>

using Glyphs = std::vector<CgUniformTextSection*>;

static Glyphs inTextOrder (const TextSections& sections)
{
    Glyphs glyphs;

    for (const auto& section : sections)
        if (section->glyphOrder >= 0)
            glyphs.push_back (section.get());

    return glyphs;
}

static Glyphs fromBottomUp (const TextSections& sections)
{
    auto glyphs = inTextOrder (sections);
    // A stable sort lets sections with equal numbers keep their text order.
    std::stable_sort (glyphs.begin(), glyphs.end(), [] (auto* a, auto* b) { return a->glyphOrder < b->glyphOrder; });
    return glyphs;
}

static void number (const Glyphs& glyphs)
{
    for (size_t i = 0; i < glyphs.size(); ++i)
        glyphs[i]->glyphOrder = (int) i;
}

bool GlyphStack::takesPart (juce::juce_wchar character)
{
    return character != '\n' && character != '\r' && character != ' ';
}

int GlyphStack::getHighest (const TextSections& sections)
{
    // An empty stack gives -1, so the result plus 1 is the next free place.
    int highest = -1;

    for (const auto& section : sections)
        highest = std::max (highest, section->glyphOrder);

    return highest;
}

void GlyphStack::numberInTextOrder (TextSections& sections)
{
    int next = 0;

    for (auto& section : sections)
        section->glyphOrder = takesPart (section->getAllText()[0]) ? next++ : -1;
}

// Orders 5, 2, 2 become 2, 0, 1: duplicates are separated and the gap goes.
void GlyphStack::closeGaps (TextSections& sections)    { number (fromBottomUp (sections)); }

bool GlyphStack::isComplete (const TextSections& sections)
{
    const auto glyphs = fromBottomUp (sections);

    // Once sorted, a gap or a duplicate shows as a number that differs from its index.
    for (size_t i = 0; i < glyphs.size(); ++i)
        if (glyphs[i]->glyphOrder != (int) i)
            return false;

    return std::all_of (sections.begin(), sections.end(), [] (const auto& section)
                        { return takesPart (section->getAllText()[0]) == (section->glyphOrder >= 0); });
}

void GlyphStack::rearrange (TextSections& sections, bool ascending)
{
    auto glyphs = inTextOrder (sections);

    // Ascending puts the first glyph of the text at the bottom, descending puts it on top.
    if (! ascending)
        std::reverse (glyphs.begin(), glyphs.end());

    number (glyphs);
}

void GlyphStack::alternate (TextSections& sections)
{
    auto glyphs = inTextOrder (sections);

    // Swaps neighbours in the text, so five glyphs get 1, 0, 3, 2, 4; an odd last one keeps its
    // place.
    for (size_t i = 0; i + 1 < glyphs.size(); i += 2)
        std::swap (glyphs[i], glyphs[i + 1]);

    number (glyphs);
}

void GlyphStack::reverse (TextSections& sections)
{
    // Starts from the present stack, not the text, so a custom order is turned upside down.
    auto glyphs = fromBottomUp (sections);
    std::reverse (glyphs.begin(), glyphs.end());
    number (glyphs);
}

void GlyphStack::shuffle (TextSections& sections, int seed)
{
    const auto glyphs = inTextOrder (sections);
    const auto count = (unsigned) glyphs.size();
    std::vector<bool> taken (count);

    CgRandom random;
    // The unsigned product wraps around, so large and negative seeds are allowed.
    random.seedgen ((uint32_t) seed * 125748u);

    // These draws are thrown away, yet they move the generator on: another number of them would
    // change the order a seed gives.
    for (int i = 0; i < 20; ++i)
        random.uniform (0, count);

    for (auto* glyph : glyphs)
    {
        auto order = random.uniform (0, count);

        // Draws again until a free place turns up. There are as many places as glyphs, so one is
        // left for each.
        while (taken[order])
            order = random.uniform (0, count);

        taken[order] = true;
        glyph->glyphOrder = (int) order;
    }
}

//---- Moving some

struct Parted
{
    Glyphs moved, others;       // from the bottom up
};

static Parted part (const TextSections& sections, juce::Range<int> range)
{
    // The range counts sections in text order while the glyphs come sorted by height, so the
    // chosen ones are looked up by pointer.
    std::set<const CgUniformTextSection*> chosen;

    for (int i = std::max (0, range.getStart()); i < std::min (range.getEnd(), (int) sections.size()); ++i)
        chosen.insert (sections[(size_t) i].get());

    Parted parted;

    for (auto* glyph : fromBottomUp (sections))
        (chosen.count (glyph) > 0 ? parted.moved : parted.others).push_back (glyph);

    return parted;
}

static void insertAt (Parted& parted, int lowest)
{
    // `lowest` is the place that the bottom moved glyph gets, as exactly that many others lie
    // beneath it. Too low or too high ends at the bottom or top.
    const auto at = juce::jlimit (0, (int) parted.others.size(), lowest);
    parted.others.insert (parted.others.begin() + at, parted.moved.begin(), parted.moved.end());
    number (parted.others);
}

void GlyphStack::moveUp (TextSections& sections, juce::Range<int> range, std::optional<int> highest)
{
    // With 1 and 3 chosen out of six, the top one goes to 4, so the block starts at 4 + 1 - 2 = 3
    // and fills 3 and 4.
    if (auto parted = part (sections, range); ! parted.moved.empty())
        insertAt (parted, highest.value_or (parted.moved.back()->glyphOrder + 1) + 1 - (int) parted.moved.size());
}

void GlyphStack::moveDown (TextSections& sections, juce::Range<int> range, std::optional<int> lowest)
{
    if (auto parted = part (sections, range); ! parted.moved.empty())
        insertAt (parted, lowest.value_or (parted.moved.front()->glyphOrder - 1));
}
