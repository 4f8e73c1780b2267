/*
 * Stores a font's family and style as XML attributes and puts the font together again from them.
 * Name and the two flags are always written, the others only when they are needed, and read takes
 * a missing one as an empty string. Both directions share the attribute names, so a changed name
 * would leave the values in stored projects unfound.
 */
#include <mediagate/StoredTypeface.h>
#include <platform/desktop/VeryFont.h>

using desktop::VeryFont;
using juce::Font;

static constexpr auto name = "TypefaceName", bold = "Bold", italic = "Italicised", otherStyle = "TypefaceStyle";
static constexpr auto contents = "TypefaceContents", standIn = "TypefaceStandIn";

static juce::String styleOf (bool isBold, bool isItalic)
{
    return Font (1.0f, (isBold ? Font::bold : 0) | (isItalic ? Font::italic : 0)).getTypefaceStyle();
}

void StoredTypeface::write (const Font& drawn, juce::XmlElement& element)
{
    const Font font (drawn.getTypefaceName(), VeryFont::styleOf (drawn), drawn.getHeight());
    element.setAttribute (name, font.getTypefaceName());
    element.setAttribute (bold, font.isBold() ? 1 : 0);
    element.setAttribute (italic, font.isItalic() ? 1 : 0);

    // A "Light" font has neither flag, and these alone would give "Regular", so the full style is
    // stored as well.
    if (const auto style = font.getTypefaceStyle(); style != styleOf (font.isBold(), font.isItalic()))
        element.setAttribute (otherStyle, style);

    if (const auto style = VeryFont::drawnStyleOf (drawn); style != font.getTypefaceStyle())
        element.setAttribute (standIn, style);

    if (const auto ofVolume = VeryFont::contentsOf (drawn); ofVolume.isNotEmpty())
        element.setAttribute (contents, ofVolume);
}

void StoredTypeface::read (Font& font, const juce::XmlElement& element)
{
    if (const auto family = element.getStringAttribute (name); family.isNotEmpty())
        font.setTypefaceName (family);

    const auto style = element.getStringAttribute (otherStyle);
    font.setTypefaceStyle (style.isNotEmpty() ? style : styleOf (element.getBoolAttribute (bold), element.getBoolAttribute (italic)));
    font = VeryFont::with (VeryFont::drawnIn (font, element.getStringAttribute (standIn)), element.getStringAttribute (contents));
}
