#include <korvane3/catalog/import/ImportRules.h>

const ImportRules& ImportRules::of (ProductTypes line)
{
    static constexpr ImportRules usual { kNoProductType };
    static constexpr ImportRules rules[] =
    {
        { kLayerhum,     keepsSourceSize | namesAuthors },
        { kSwoopetsHD,   0, 11, 12, { "audio_file", "audio_offset_for_PAL" } },
        { kQuillora,     refersToItems | foldersShareIndex, 0, 0, { "folderoption", "parentcontentid", "psdFileName" } },
        { kSlidewisps,   refersToItems | keepsSourceSize, 0, 0, { "matteName" } },
        { kCutbench,     0, 11, 12 },
        { kKinetiles,    0, 16, 17, { "audio_file", "audio_offset_for_PAL" } },
        { kKinetilesPro, refersToItems },
        { kInkforms,     refersToItems | foldersShareIndex },
        { kCutbenchPro,  0, 13 },
        { kPsalmhum,     keepsSourceSize | namesAuthors },
        { kMoodbench,    refersToItems, 13 },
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

    return kNoProductType;
}
