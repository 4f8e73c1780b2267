/*
 * Finds, through fontconfig, an installed typeface for a letter beyond ASCII. getTypefaceWith()
 * asks Substitutes::find(), which first waits for the list of fonts and then, under one lock,
 * answers from what it remembers. A new letter goes to choose(): it tries the typefaces already
 * chosen, then whether any font has the letter, and sorts the fonts only after that. One
 * Substitutes, made at the first need and deleted at JUCE's shutdown, holds all of this.
 */
#include <toolkit/toolkit.h>
#include <toolkit/OwnLetters.h>
#include <toolkit/Scripts.h>
#include <fontconfig/fontconfig.h>
#include <future>
#include <thread>

namespace
{
    // The function is part of the type, so such a pointer needs no room for it; unique_ptr doesn't
    // call it for null.
    template <typename Type, void (*destroy) (Type*)>
    struct Destroy
    {
        void operator() (Type* object) const    { destroy (object); }
    };

    using Config = std::unique_ptr<FcConfig, Destroy<FcConfig, FcConfigDestroy>>;
    using Pattern = std::unique_ptr<FcPattern, Destroy<FcPattern, FcPatternDestroy>>;
    using FontSet = std::unique_ptr<FcFontSet, Destroy<FcFontSet, FcFontSetDestroy>>;
    using Letters = std::unique_ptr<FcCharSet, Destroy<FcCharSet, FcCharSetDestroy>>;

    juce::String textOf (FcPattern* font, const char* key)
    {
        FcChar8* value;
        return FcPatternGetString (font, key, 0, &value) == FcResultMatch ? juce::String::fromUTF8 (reinterpret_cast<const char*> (value))
                                                                          : juce::String();
    }

    // What it returns belongs to the font: don't destroy it, and copy it to keep it longer.
    FcCharSet* lettersOf (FcPattern* font)    // none: it isn't made of outlines
    {
        FcCharSet* letters;
        FcBool isOutline = FcFalse;
        return FcPatternGetCharSet (font, FC_CHARSET, 0, &letters) == FcResultMatch
                && FcPatternGetBool (font, FC_OUTLINE, 0, &isOutline) == FcResultMatch && isOutline ? letters : nullptr;
    }

    // The system opens each font that it has no list of yet, and one on a server may never be sent. Until it has them all, none stands in.
    bool areFontsListed()
    {
        constexpr std::chrono::seconds longestWait (10), none (0);
        static const auto listing = []
        {
            // Unlike one from std::async, this task's future doesn't wait in its destructor, so
            // the program can end while FcInit still runs.
            std::packaged_task<FcBool()> task (FcInit);
            auto result = task.get_future().share();
            std::thread (std::move (task)).detach();    // it may work for longer than the program lives
            return result;
        }();
        // Only the first call waits up to ten seconds, and threads that come meanwhile wait with
        // it. After that, a call just looks whether the list is there.
        static const bool wereSoon = listing.wait_for (longestWait) == std::future_status::ready;
        return wereSoon || listing.wait_for (none) == std::future_status::ready;
    }

    // Typefaces must not outlive the toolkit.
    class Substitutes : juce::DeletedAtShutdown
    {
    public:
        static juce::Typeface::Ptr find (juce::juce_wchar letter)
        {
            static std::mutex mutex;

            // Nothing is remembered here, so the letter can be looked for again once the list is
            // there.
            if (! areFontsListed())
                return {};

            const std::scoped_lock lock (mutex);

            if (all == nullptr)
                all = new Substitutes;

            // A null is remembered, too: a letter that no font has is searched for once.
            const auto [known, isNew] = all->byLetter.try_emplace (letter);

            if (isNew)
                known->second = all->choose (letter);

            return known->second;
        }

    private:
        ~Substitutes() override    { all = nullptr; }

        // To sort the fonts for a letter takes a millisecond, and a name from outside can have thousands of letters that none has.
        bool isInAnyFont (juce::juce_wchar letter)
        {
            const Config config (FcConfigReference (nullptr));    // another thread may list them anew meanwhile
            std::vector<std::span<FcPattern*>> sets;
            std::size_t number = 0;

            for (const auto kind : { FcSetSystem, FcSetApplication })
                if (const auto* set = FcConfigGetFonts (config.get(), kind))
                    number += sets.emplace_back (set->fonts, std::size_t (set->nfont)).size();

            // The union of letters is made anew only when the number of fonts differs, as it does
            // from 0 at the first call.
            if (std::exchange (numFonts, number) != number)    // some come while the program runs
            {
                const auto names = juce::Font::findAllTypefaceNames();
                const std::set<juce::String> families (names.begin(), names.end());
                available.reset (FcCharSetCreate());

                // Families that JUCE doesn't list are left out, since open() would refuse them.
                for (const auto& fonts : sets)
                    for (auto* font : fonts)
                        if (const auto* letters = lettersOf (font); letters != nullptr && families.contains (textOf (font, FC_FAMILY)))
                            FcCharSetMerge (available.get(), letters, nullptr);
            }

            return FcCharSetHasChar (available.get(), letter);
        }

        juce::Typeface::Ptr choose (juce::juce_wchar letter)
        {
            // The typeface picked for one Greek letter serves the next one, if it has that,
            // without another sort.
            for (auto& [letters, typeface] : chosen)    // so that a name is in one typeface
                if (FcCharSetHasChar (letters.get(), letter))
                    return typeface;

            if (! isInAnyFont (letter))
                return {};

            const Pattern wanted (FcNameParse (reinterpret_cast<const FcChar8*> ("sans:outline=true")));
            const Letters letters (FcCharSetCreate());
            FcCharSetAddChar (letters.get(), letter);
            FcPatternAddCharSet (wanted.get(), FC_CHARSET, letters.get());
            // FcFontSort wants both substitutions done before it, here on a pattern that already
            // names the letter.
            FcConfigSubstitute (nullptr, wanted.get(), FcMatchPattern);
            FcDefaultSubstitute (wanted.get());
            FcResult result;
            const FontSet fonts (FcFontSort (nullptr, wanted.get(), FcFalse, nullptr, &result));

            for (int i = 0; fonts != nullptr && i < fonts->nfont; ++i)
            {
                auto* font = fonts->fonts[i];

                // The sort goes by likeness, so even the first font may lack the letter, and one
                // that can't be opened gives way to the next. Its letters are copied because the
                // sorted set goes away at the return.
                if (auto* itsLetters = lettersOf (font); itsLetters != nullptr && FcCharSetHasChar (itsLetters, letter))
                    if (auto typeface = open (font))
                        return chosen.emplace_back (Letters (FcCharSetCopy (itsLetters)), std::move (typeface)).second;
            }

            return {};
        }

        static juce::Typeface::Ptr open (FcPattern* font)
        {
            const auto family = textOf (font, FC_FAMILY);
            return juce::Font::findAllTypefaceNames().contains (family)
                       ? juce::Typeface::createSystemTypefaceFor ({ family, textOf (font, FC_STYLE), 10.0f }) : nullptr;
        }

        std::vector<std::pair<Letters, juce::Typeface::Ptr>> chosen;
        std::map<juce::juce_wchar, juce::Typeface::Ptr> byLetter;
        Letters available;                   // in all fonts together
        std::size_t numFonts = 0;
        static inline Substitutes* all = nullptr;
    };
}

juce::Typeface::Ptr getTypefaceWith (juce::juce_wchar letter)
{
    return letter > 0x7f && ! OwnLetters::areWanted() ? Substitutes::find (letter) : nullptr;
}
