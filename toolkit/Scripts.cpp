#include <toolkit/toolkit.h>
#include <toolkit/OwnLetters.h>
#include <toolkit/Scripts.h>
#include <fontconfig/fontconfig.h>

namespace
{
    template <typename Type, void (*destroy) (Type*)>
    struct Destroy
    {
        void operator() (Type* object) const    { destroy (object); }
    };

    using Pattern = std::unique_ptr<FcPattern, Destroy<FcPattern, FcPatternDestroy>>;
    using FontSet = std::unique_ptr<FcFontSet, Destroy<FcFontSet, FcFontSetDestroy>>;
    using Letters = std::unique_ptr<FcCharSet, Destroy<FcCharSet, FcCharSetDestroy>>;

    // Typefaces must not outlive the toolkit.
    class Substitutes : juce::DeletedAtShutdown
    {
    public:
        static juce::Typeface::Ptr find (juce::juce_wchar letter)
        {
            static std::mutex mutex;
            const std::scoped_lock lock (mutex);

            if (all == nullptr)
                all = new Substitutes;

            const auto [known, isNew] = all->byLetter.try_emplace (letter);

            if (isNew)
                known->second = all->choose (letter);

            return known->second;
        }

    private:
        ~Substitutes() override    { all = nullptr; }

        juce::Typeface::Ptr choose (juce::juce_wchar letter)
        {
            for (auto& [letters, typeface] : chosen)    // so that a name is in one typeface
                if (FcCharSetHasChar (letters.get(), letter))
                    return typeface;

            const Pattern wanted (FcNameParse (reinterpret_cast<const FcChar8*> ("sans:outline=true")));
            const Letters letters (FcCharSetCreate());
            FcCharSetAddChar (letters.get(), letter);
            FcPatternAddCharSet (wanted.get(), FC_CHARSET, letters.get());
            FcConfigSubstitute (nullptr, wanted.get(), FcMatchPattern);
            FcDefaultSubstitute (wanted.get());
            FcResult result;
            const FontSet fonts (FcFontSort (nullptr, wanted.get(), FcFalse, nullptr, &result));

            for (int i = 0; fonts != nullptr && i < fonts->nfont; ++i)
            {
                auto* font = fonts->fonts[i];
                FcCharSet* available;
                FcBool isOutline = FcFalse;

                if (FcPatternGetCharSet (font, FC_CHARSET, 0, &available) == FcResultMatch && FcCharSetHasChar (available, letter)
                     && FcPatternGetBool (font, FC_OUTLINE, 0, &isOutline) == FcResultMatch && isOutline)
                    if (auto typeface = open (font))
                        return chosen.emplace_back (Letters (FcCharSetCopy (available)), std::move (typeface)).second;
            }

            return {};
        }

        static juce::Typeface::Ptr open (FcPattern* font)
        {
            const auto text = [font] (const char* key)
            {
                FcChar8* value;
                return FcPatternGetString (font, key, 0, &value) == FcResultMatch
                           ? juce::String::fromUTF8 (reinterpret_cast<const char*> (value)) : juce::String();
            };

            const auto family = text (FC_FAMILY);
            return juce::Font::findAllTypefaceNames().contains (family)
                       ? juce::Typeface::createSystemTypefaceFor ({ family, text (FC_STYLE), 10.0f }) : nullptr;
        }

        std::vector<std::pair<Letters, juce::Typeface::Ptr>> chosen;
        std::map<juce::juce_wchar, juce::Typeface::Ptr> byLetter;
        static inline Substitutes* all = nullptr;
    };
}

juce::Typeface::Ptr getTypefaceWith (juce::juce_wchar letter)
{
    return letter > 0x7f && ! OwnLetters::areWanted() ? Substitutes::find (letter) : nullptr;
}
