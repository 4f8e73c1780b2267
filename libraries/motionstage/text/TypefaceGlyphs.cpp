/*
 * Measures characters and fetches outlines from typefaces opened for this code alone, one for each
 * pair of name and style. Each public function makes a Locked, which takes the one mutex, finds or
 * opens the typeface and keeps the lock until the result is copied out. Advances are remembered
 * with their typeface. The mutex isn't recursive, so a thread that holds a Locked must not make a
 * second one.
 */
#include <motionstage/text/TypefaceGlyphs.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/VeryFont.h>
#include <toolkit/OwnLetters.h>

namespace
{
    struct OwnTypeface
    {
        juce::Typeface::Ptr typeface;
        std::unordered_map<uint64_t, float> advances;       // by character and successor
        bool isStandIn = false;                             // another one of the same name
        int madeAfterChange = 0;
        juce::uint32 madeAt = 0;
    };

    // Typefaces must not outlive the toolkit.
    struct Typefaces : juce::DeletedAtShutdown
    {
        // The reference leads to the static pointer in find(): deletion at shutdown resets it, so
        // a later call makes a new map instead of using the dead one.
        explicit Typefaces (Typefaces*& p) : pointer (p) {}
        ~Typefaces() override    { pointer = nullptr; }

        std::map<std::pair<juce::String, juce::String>, OwnTypeface> byName;
        Typefaces*& pointer;
    };

    // Holds the lock for as long as the typeface is used.
    class Locked
    {
    public:
        explicit Locked (const juce::Font& font) : lock (mutex()), own (find (font)) {}
        OwnTypeface* operator->() const    { return &own; }

    private:
        static std::mutex& mutex()
        {
            static std::mutex lock;
            return lock;
        }

        static OwnTypeface& find (const juce::Font& font)
        {
            static Typefaces* all = nullptr;

            if (all == nullptr)
                all = new Typefaces (all);

            auto& found = all->byName[{ font.getTypefaceName(), font.getTypefaceStyle() }];

            // A substitute serves until the font is installed, or switched on again in another program.
            constexpr juce::uint32 pauseMs = 1000;
            const auto isOutdated = [&]
            {
                // Needs an open typeface, hence the null check before the call. The unsigned
                // difference of the times stays right when the millisecond counter wraps around.
                const bool isSubstitute = found.typeface->getName() != font.getTypefaceName();
                return ((isSubstitute || found.isStandIn) && found.madeAfterChange != desktop::Fonts::getNumberOfChanges())
                    || (isSubstitute && juce::Time::getMillisecondCounter() - found.madeAt > pauseMs);
            };

            if (found.typeface == nullptr || isOutdated())
            {
                const bool isStandIn = desktop::VeryFont::isMissing (font);    // before, as it may come at any moment
                // The remembered advances go too, as they belong to the typeface that is replaced.
                found = { desktop::VeryFont::open (font), {}, isStandIn, desktop::Fonts::getNumberOfChanges(),
                          juce::Time::getMillisecondCounter() };
            }

            return found;
        }

        // The order of the members matters: the lock is taken before find() touches the map, and
        // released after ownLetters has ended.
        std::scoped_lock<std::mutex> lock;
        OwnTypeface& own;
        const OwnLetters ownLetters;    // what a font lacks is said, not replaced
    };
}

static float advanceIn (OwnTypeface& own, juce::juce_wchar character, juce::juce_wchar next)
{
    // The character fills the upper 32 bits and its successor the lower ones, so "AV" and "VA"
    // have separate entries.
    const auto [known, isNew] = own.advances.try_emplace ((uint64_t) character << 32 | (uint32_t) next, 0.0f);

    if (isNew)
    {
        juce::Array<int> glyphs;
        juce::Array<float> offsets;
        own.typeface->getGlyphPositions (juce::String::charToString (character)
                                         + (next == 0 ? juce::String() : juce::String::charToString (next)), glyphs, offsets);

        constexpr float widest = 100;    // also of a damaged font
        // The second offset is where the successor begins, so kerning towards it is included. A
        // NaN fails the comparison and gives 0 as well.
        known->second = offsets.size() > 1 && std::abs (offsets[1]) <= widest ? offsets[1] : 0.0f;
    }

    return known->second;
}

float TypefaceGlyphs::getAdvance (const juce::Font& font, juce::juce_wchar character, juce::juce_wchar next)
{
    const Locked own (font);
    return advanceIn (*own.operator->(), character, next);
}

float TypefaceGlyphs::getAscent (const juce::Font& font)
{
    constexpr float usual = 0.8f;
    const auto ascent = Locked (font)->typeface->getAscent();
    return std::isfinite (ascent) ? ascent : usual;    // a damaged font has no height
}

juce::Path TypefaceGlyphs::getOutline (const juce::Font& font, juce::juce_wchar character)
{
    juce::Path outline;
    Locked (font)->typeface->getOutlineForGlyph ((int) character, outline);
    return outline;
}

float TypefaceGlyphs::getStringWidth (const juce::Font& font, const juce::String& text)
{
    const Locked own (font);
    float width = 0;

    for (auto at = text.getCharPointer(); ! at.isEmpty();)
    {
        const auto character = at.getAndAdvance();
        // At the last character *at is the terminating 0, which means no successor. Advances of
        // 0.5 and 0.6 with a kerning of 0.1 make 1.3, at height 20 and scale 1 thus 26 pixels.
        width += advanceIn (*own.operator->(), character, *at) + font.getExtraKerningFactor();
    }

    return width * font.getHeight() * font.getHorizontalScale();
}
