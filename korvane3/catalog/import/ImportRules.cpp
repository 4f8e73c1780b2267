/*
 * Tells what is special about the import of a product line. of() looks the line up in a fixed
 * table, and lineOfDocument() finds the line that a document's product id names. The rules are
 * static, so the references that of() returns stay valid.
 */
#include <korvane3/catalog/import/ImportRules.h>

const ImportRules& ImportRules::of (ProductTypes line)
{
    static constexpr auto sound = "audio_file", palOffset = "audio_offset_for_PAL";
    // For lines that are not in the table: no traits, and null for all keys. Its `line` is
    // kNoProductType, not the one that was asked for.
    static constexpr ImportRules usual { kNoProductType };
    // What an entry leaves out is 0 or null, also inside laterKeys: { sound, palOffset } has a
    // null pointer as its third.
    static constexpr ImportRules rules[] =
    {
        { kLayerhum,     keepsSourceSize | namesAuthors },
        { kSwoopetsHD,   0, sound, palOffset, { sound, palOffset } },
        { kQuillora,     refersToItems | foldersShareIndex, nullptr, nullptr, { "folderoption", "parentcontentid", "psdFileName" } },
        { kSlidewisps,   refersToItems | keepsSourceSize, nullptr, nullptr, { "matteName" } },
        { kCutbench,     0, sound, palOffset },
        { kKinetiles,    0, sound, palOffset, { sound, palOffset } },
        { kKinetilesPro, refersToItems },
        { kInkforms,     refersToItems | foldersShareIndex },
        { kCutbenchPro,  0, "audio_file1" },
        { kPsalmhum,     keepsSourceSize | namesAuthors },
        { kMoodbench,    refersToItems, "audio_file1" },
        { kLayerbench,   keepsSourceSize },
        { kChapelvine,   refersToItems | foldersShareIndex },
        { kClipvaultHD,  keepsSourceSize },
        { kAnimbench,    keepsSourceSize },
        { kGrainbench,   keepsSourceSize },
        { kTunecrate,    keepsSourceSize | namesAuthors },
        { kShapebench,   refersToItems },
        { kUmbralets,    keepsSourceSize }
    };

    const auto* found = std::find_if (std::begin (rules), std::end (rules), [=] (const auto& r) { return r.line == line; });
    return found != std::end (rules) ? *found : usual;
}

ProductTypes ImportRules::lineOfDocument (const juce::String& productId)
{
    for (const auto type : ProductNames::all())
        if (ProductNames::getProductNameOnProductType (type).equalsIgnoreCase (productId))
            return type;

    // With this, of() gives the usual rules.
    return kNoProductType;
}
