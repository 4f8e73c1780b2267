/*
 * Builds the table of glyph boxes, baselines and advances that a typeface is measured by. fromFile
 * reads it from an XML description of glyph pictures; fromFont derives it from the outlines of an
 * installed font. Both end by working out how far glyphs reach below the descender. find() then
 * answers for single characters: from the table alone for a file, but for an installed font by
 * testing the typeface and remembering the answer.
 */
#include <motionstage/text/TypefaceGlyphs.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/text/glyphs/QFontFace.h>

// Made from the path, not the contents: a copy elsewhere has another hash.
juce::int64 QFontData::hashOf (const juce::File& file)      { return file.getFullPathName().hashCode64(); }

juce::int64 QFontData::hashOf (const juce::Font& font)
{
    return (font.getTypefaceName() + "/" + font.getTypefaceStyle()).hashCode64();
}

juce::int64 QFontData::newNumber()
{
    static std::atomic<juce::int64> last { 0 };
    // The first number is 1. The counter is atomic, so threads can't get the same one.
    return ++last;
}

juce::Point<int> QFontData::getMaximumSize() const
{
    juce::Point<int> size;

    // Width and height may come from different glyphs: 40 by 10 and 20 by 50 give 40 by 50.
    for (auto& [code, character] : characters)
        size = { std::max (size.x, character.box.getWidth()), std::max (size.y, character.box.getHeight()) };

    return size;
}

static int findDescenderDifference (const QFontData& font)
{
    int largest = 0;

    for (auto& [code, character] : font.characters)
        largest = std::max (largest, (int) ((float) character.box.getHeight() - font.descent - (float) character.baseY));

    return largest;
}

static constexpr int largestPicture = 1 << 15;    // of a glyph, on each side

//---- Descriptions of glyph pictures

namespace
{
    // Thrown by the helpers below and caught in fromFile, which drops the half-read font.
    struct DamagedFont {};

    const juce::XmlElement& childOf (const juce::XmlElement& element, const char* name)
    {
        const auto* child = element.getChildByName (name);
        // Throwing instead of returning null lets calls be nested without a test at each level.
        // The reference lives as long as the parsed document.
        return child != nullptr ? *child : throw DamagedFont();
    }

    int sizeIn (const juce::XmlElement& element, const char* name)
    {
        const auto value = element.getIntAttribute (name);
        // A missing attribute reads as 0 and passes. 32768 is still accepted, 32769 is not.
        return std::abs (value) <= largestPicture ? value : throw DamagedFont();
    }

    QCharacter readGlyph (const juce::XmlElement& glyph)
    {
        const auto& shape = childOf (childOf (glyph, "image"), "shape");
        const auto &box = childOf (shape, "bbox"), &base = childOf (shape, "base"), &delta = childOf (shape, "delta");

        QCharacter character;
        // "pictures/a%20b.png" becomes "a b.png".
        character.imageName = shape.getStringAttribute ("system").fromLastOccurrenceOf ("/", false, false).replace ("%20", " ");
        character.ppmSize = sizeIn (childOf (shape, "ppm"), "int");
        // The position may be negative; a negative width or height becomes 0.
        character.box = { sizeIn (box, "x"), sizeIn (box, "y"), std::max (0, sizeIn (box, "width")), std::max (0, sizeIn (box, "height")) };
        character.baseX = sizeIn (base, "x");
        character.baseY = sizeIn (base, "y");
        character.deltaX = sizeIn (delta, "x");
        character.deltaY = sizeIn (delta, "y");
        return character;
    }

    void readFont (const juce::XmlElement& root, QFontData& font)
    {
        // The header may be missing, but if it is there, each of these five entries must be.
        if (const auto* header = root.getChildByName ("header"))
        {
            font.unitsPerEm = childOf (*header, "upm").getAllSubText().getIntValue();
            font.fullName = childOf (*header, "full_name").getAllSubText();
            font.version = childOf (*header, "version").getAllSubText();
            font.ascent = childOf (*header, "ascender").getAllSubText().getFloatValue();
            font.descent = childOf (*header, "descender").getAllSubText().getFloatValue();
        }

        // Glyphs name themselves by id, so the table from id to code point has to be complete
        // before they are read.
        std::map<juce::String, int> codes;

        for (auto* entry : childOf (childOf (root, "globals"), "unicode_mapping").getChildIterator())
            codes[entry->getStringAttribute ("id")] = entry->getIntAttribute ("unc");

        for (auto* glyph : childOf (root, "glyphs").getChildIterator())
        {
            auto character = readGlyph (*glyph);
            const auto code = codes.find (glyph->getStringAttribute ("id"));
            // Glyphs without a mapping share code 0. For any code that comes twice, the last glyph
            // replaces the earlier ones.
            character.id = code == codes.end() ? 0 : code->second;
            font.characters[character.id] = character;
        }
    }
}

std::shared_ptr<const QFontData> QFontData::fromFile (const juce::File& file)
{
    const auto root = xml::parseForeign (file);

    if (root == nullptr)
        return nullptr;

    auto font = std::make_shared<QFontData>();
    font->filePath = file.getFullPathName();
    font->hashCode = hashOf (file);

    try
    {
        readFont (*root, *font);
    }
    catch (DamagedFont)
    {
        juce::Logger::writeToLog ("Not a font of glyph pictures: " + font->filePath);
        return nullptr;
    }

    // Needs both the glyphs and the descent, so it follows readFont.
    font->maxBaselineDescenderDifference = findDescenderDifference (*font);
    return font;
}

//---- Installed fonts

// By which lines and textures are measured, and which are offered: ASCII and the letters and signs of the western languages.
static juce::String installedCharacters()
{
    juce::String text;

    // Starts after the blank, which has no outline and would not count as a letter.
    for (juce::juce_wchar c = '!'; c <= '~'; ++c)
        text += c;

    return text + juce::String::fromUTF8 ("\xc2\x80¢£¤¥©®ÀÁÂÄÅÆÇÈÉÊËÍÎÏÑÓÔÖØÙÚÛÜßàáäåæçèéêëíîïñóôö÷øùúûü‘’“”");
}

// Glyphs are drawn a third larger than the font. Nothing, if one has no size that a picture can have: letters of damaged fonts, and of some
// strangers', are thousands of times larger than the font says.
static juce::Rectangle<float> boundsOf (const juce::Font& installed, const juce::Path& outline)
{
    constexpr float largestArea = 20;    // in squares as high as the font; the widest signs of Arabic need twelve
    // The area is tested before scaling: an outline of 4 by 3 has 12 and passes, one of 5 by 5 has
    // 25 and gives an empty rectangle. At height 100, an outline of 0.5 by 0.7 is drawn 65 by 91.
    const auto own = outline.getBounds(), bounds = own * (1.3f * installed.getHeight());
    const auto isSmall = [] (float length) { return std::abs (length) <= (float) largestPicture; };
    return isSmall (bounds.getX()) && isSmall (bounds.getY()) && isSmall (bounds.getRight()) && isSmall (bounds.getBottom())
               && own.getWidth() * own.getHeight() <= largestArea ? bounds : juce::Rectangle<float>();
}

// In the middle of a picture with room for effects around them.
static QCharacter outlined (const juce::Font& installed, juce::juce_wchar code)
{
    // A quarter of the height is left free on each side. With height 100 and bounds at (5, -70) of
    // 60 by 80, the box is 110 by 130 and the base (20, 95), which puts the outline's corner at
    // (25, 25). The advance is the right edge, 65.
    const auto height = (int) installed.getHeight(), half = height / 2, quarter = half / 2;
    const auto bounds = boundsOf (installed, TypefaceGlyphs::getOutline (installed, code));

    QCharacter character;
    character.id = (int) code;
    character.ppmSize = height;
    character.box = { (int) ((float) quarter + bounds.getX()), 0, (int) ((float) half + bounds.getWidth()),
                      (int) ((float) half + bounds.getHeight()) };
    character.baseX = (int) ((float) quarter - bounds.getX());
    character.baseY = (int) ((float) quarter - bounds.getY());
    character.deltaX = (int) bounds.getRight();
    return character;
}

// A typeface shows one and the same sign for whatever it lacks.
static bool hasLetter (const juce::Font& installed, juce::juce_wchar code)
{
    // Unicode assigns no character to 0xffff, so its outline is the sign that stands for missing
    // ones. A code that gives the same outline, or an empty one, counts as lacking.
    constexpr juce::juce_wchar noCharacter = 0xffff;
    const auto outline = TypefaceGlyphs::getOutline (installed, code);
    return ! boundsOf (installed, outline).isEmpty() && outline != TypefaceGlyphs::getOutline (installed, noCharacter);
}

const QCharacter* QFontData::find (int code) const
{
    const auto listed = characters.find (code);

    // A font from a file has no outlines to test, so its table decides.
    if (! installed)
        return listed != characters.end() ? &listed->second : nullptr;

    const std::scoped_lock lock (mutex);
    const auto [found, isNew] = asked.try_emplace (code);

    // Listed characters are tested as well, since fromFont fills the table without asking whether
    // the typeface has them. A refusal stays behind as an empty entry, so the outlines are fetched
    // and compared once for each code.
    if (isNew && hasLetter (*installed, (juce::juce_wchar) code))
        found->second = listed != characters.end() ? listed->second : outlined (*installed, (juce::juce_wchar) code);

    return found->second ? &*found->second : nullptr;
}

std::shared_ptr<const QFontData> QFontData::fromFont (const juce::Font& installed)
{
    auto font = std::make_shared<QFontData>();
    const auto height = (int) installed.getHeight();
    font->installed = installed;
    font->unitsPerEm = height;
    font->fullName = installed.getTypefaceName();
    font->version = "1.0";
    font->hashCode = hashOf (installed);

    for (auto c : installedCharacters())
        font->characters[(int) c] = outlined (installed, c);

    // Provisional, a fifth of the height, for the next line to measure with. The final descent is
    // set after it, so moving these lines would change the result.
    font->descent = (float) (0.2 * height);
    font->maxBaselineDescenderDifference = findDescenderDifference (*font);
    font->ascent = TypefaceGlyphs::getAscent (installed) * installed.getHeight();
    // Ascent and descent add up to the font's height.
    font->descent = installed.getHeight() - font->ascent;
    return font;
}
