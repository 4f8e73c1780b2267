#include <toolkit/toolkit.h>
#include <toolkit/OwnLetters.h>
#include <toolkit/Scripts.h>
#include <fontconfig/fontconfig.h>
#include <fribidi.h>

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
                return FcPatternGetString (font, key, 0, &value) == FcResultMatch ? juce::String::fromUTF8 (reinterpret_cast<const char*> (value)) : juce::String();
            };

            const auto family = text (FC_FAMILY);
            return juce::Font::findAllTypefaceNames().contains (family) ? juce::Typeface::createSystemTypefaceFor ({ family, text (FC_STYLE), 10.0f }) : nullptr;
        }

        std::vector<std::pair<Letters, juce::Typeface::Ptr>> chosen;
        std::map<juce::juce_wchar, juce::Typeface::Ptr> byLetter;
        static inline Substitutes* all = nullptr;
    };

    // The scripts from right to left begin with Hebrew, U+0590, and those of one plane end with U+08FF.
    bool mayRunLeftwards (const char* text)
    {
        for (auto* byte = reinterpret_cast<const unsigned char*> (text); *byte != 0; ++byte)
            if ((*byte >= 0xd6 && *byte <= 0xdf) || (*byte == 0xe0 && byte[1] < 0xa4))
                return true;

        return false;
    }
}

juce::Typeface::Ptr getTypefaceWith (juce::juce_wchar letter)
{
    return letter > 0x7f && ! OwnLetters::areWanted() ? Substitutes::find (letter) : nullptr;
}

juce::String inVisualOrder (const juce::String& text)
{
    if (! mayRunLeftwards (text.toRawUTF8()))
        return text;

    std::vector<FriBidiChar> written, seen;

    for (auto at = text.getCharPointer(); ! at.isEmpty();)
        written.push_back ((FriBidiChar) at.getAndAdvance());

    seen.resize (written.size() + 1);
    FriBidiParType direction = FRIBIDI_PAR_LTR;    // as the sentences and file types around a name

    if (fribidi_log2vis (written.data(), (FriBidiStrIndex) written.size(), &direction, seen.data(), nullptr, nullptr, nullptr) == 0)
        return text;

    juce::String result;

    for (std::size_t i = 0; i < written.size(); ++i)
        if (seen[i] != FRIBIDI_CHAR_FILL)          // of two letters that became one
            result += (juce::juce_wchar) seen[i];

    return result;
}
