#include <platform/desktop/VeryFont.h>
#include <platform/desktop/Signature.h>
#include <toolkit/FontFile.h>

namespace desktop
{
    using juce::File;
    using juce::Font;
    using juce::String;

    static constexpr auto beforeContents = " #", beforeStandIn = " <- ";
    static constexpr int lengthOfContents = 16;

    static bool areContents (const String& text)
    {
        return text.length() == lengthOfContents && text.containsOnly ("0123456789abcdef");
    }

    static int findContents (const String& style)
    {
        const int at = std::max (0, style.length() - lengthOfContents);
        return style.substring (0, at).endsWith (beforeContents) && areContents (style.substring (at)) ? at : -1;
    }

    static String withoutContents (const Font& font)
    {
        const auto style = font.getTypefaceStyle();
        const int at = findContents (style);
        return at < 0 ? style : style.substring (0, at - String (beforeContents).length());
    }

    Font VeryFont::with (Font font, const String& contents)    // which a stored text can say as it likes
    {
        const auto style = withoutContents (font);
        font.setTypefaceStyle (areContents (contents) ? style + beforeContents + contents : style);
        return font;
    }

    Font VeryFont::drawnIn (Font font, const String& style)
    {
        font.setTypefaceStyle (styleOf (font) + (style.isEmpty() || style == styleOf (font) ? String() : beforeStandIn + style));
        return font;
    }

    String VeryFont::contentsOf (const Font& font)
    {
        const auto style = font.getTypefaceStyle();
        const int at = findContents (style);
        return at < 0 ? String() : style.substring (at);
    }

    String VeryFont::styleOf (const Font& font)
    {
        return withoutContents (font).upToFirstOccurrenceOf (beforeStandIn, false, false);
    }

    String VeryFont::drawnStyleOf (const Font& font)
    {
        const auto style = withoutContents (font);
        return style.contains (beforeStandIn) ? style.fromFirstOccurrenceOf (beforeStandIn, false, false) : style;
    }

    String VeryFont::describe (const File& font)    { return digestOf (font).substring (0, lengthOfContents); }

    struct FontsAtHand
    {
        struct Known
        {
            explicit Known (const File& f) : file (f), size (f.getSize()), changed (f.getLastModificationTime()) {}

            // The user can install another one in its place.
            bool isStillThere() const    { return size > 0 && file.getSize() == size && file.getLastModificationTime() == changed; }

            File file;
            juce::int64 size;
            juce::Time changed;
        };

        std::mutex lock;
        std::map<String, Known> files;    // by their contents

        static FontsAtHand& get()
        {
            static auto& all = *new FontsAtHand();    // to the very end
            return all;
        }
    };

    static File find (const String& contents)
    {
        auto& all = FontsAtHand::get();
        const std::scoped_lock hold (all.lock);
        const auto found = all.files.find (contents);
        return found != all.files.end() && found->second.isStillThere() ? found->second.file : File();
    }

    void VeryFont::add (const String& contents, const File& font)
    {
        auto& all = FontsAtHand::get();
        const std::scoped_lock hold (all.lock);
        all.files.insert_or_assign (contents, FontsAtHand::Known (font));
    }

    bool VeryFont::isAtHand (const String& contents)    { return find (contents) != File(); }

    bool VeryFont::isThere (const Font& font)      { return isAtHand (contentsOf (font)); }
    bool VeryFont::isMissing (const Font& font)    { return contentsOf (font).isNotEmpty() && ! isThere (font); }

    juce::Typeface::Ptr VeryFont::open (const Font& font)
    {
        if (const auto file = find (contentsOf (font)); file != File())
            if (const auto own = juce::openTypeface (file); own->getName().isNotEmpty())
                return own;

        return juce::Typeface::createSystemTypefaceFor (Font (font.getTypefaceName(), drawnStyleOf (font), font.getHeight()));
    }
}
