/*
 * Looks up a font's family name in its own name table when the library's version has question
 * marks in it. Records for Microsoft and Apple Unicode are read as pairs of bytes, and the first
 * that gives a valid, non-empty text wins.
 */
#include <toolkit/FontNames.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_SFNT_NAMES_H
#include FT_TRUETYPE_IDS_H

static juce::String readPairs (const FT_SfntName& name)
{
    constexpr FT_UInt longest = 512;    // no menu shows such a name
    std::vector<juce::CharPointer_UTF16::CharType> letters;

    // High byte first: 0x30, 0x42 become 0x3042. An odd last byte is left out.
    for (FT_UInt i = 0; i + 1 < std::min (name.string_len, longest); i += 2)
        letters.push_back (juce::CharPointer_UTF16::CharType (name.string[i] << 8 | name.string[i + 1]));

    letters.push_back (0);
    const bool isValid = juce::CharPointer_UTF16::isValidString (letters.data(), int (letters.size() * sizeof (letters[0])));
    return isValid ? juce::String (juce::CharPointer_UTF16 (letters.data())) : juce::String();
}

juce::String familyNameOf (FT_FaceRec_* face)
{
    const juce::String usual (face->family_name);

    if (! usual.containsChar ('?'))
        return usual;

    constexpr FT_ULong most = 1 << 20;    // bytes: a stranger's font can name the same long text again and again, and each is kept
    FT_ULong read = 0;

    // The whole table is searched for the typographic family before the plain one gets its turn.
    // `read` runs on through both searches, so they share one limit.
    for (const auto id : { TT_NAME_ID_TYPOGRAPHIC_FAMILY, TT_NAME_ID_FONT_FAMILY })
    {
        FT_SfntName name {};

        for (FT_UInt i = 0; i < FT_Get_Sfnt_Name_Count (face) && read < most && FT_Get_Sfnt_Name (face, i, &name) == 0; ++i, read += name.string_len)
            if (name.name_id == id && (name.platform_id == TT_PLATFORM_MICROSOFT || name.platform_id == TT_PLATFORM_APPLE_UNICODE))
                if (const auto family = readPairs (name).trim(); family.isNotEmpty())
                    return family;
    }

    return usual;
}
