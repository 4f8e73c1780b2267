/*
 * Translates between a line's number, display name and folder name by searching one table from the
 * top. The table is filled on first use, and ProductNames::add() can extend it before main(). An
 * unknown value gives an empty string or kNoProductType, which callers have to expect.
 */
#include <kit/ProductNumbers.h>

namespace
{
    struct LineNames
    {
        ProductTypes type;
        juce::String displayName;
        // Must stay below displayName, since members are initialised in the order of their
        // declaration. A row with two entries takes its display name as folder name: "Quillora"
        // lies in "Quillora", but "Swoopets HD" names "SwoopetsHD" itself.
        juce::String folderName = displayName;
    };
}

static std::vector<LineNames>& lines()
{
    // Rows stand in rising order of their numbers. add() relies on that to find its place, and
    // all() passes the order on.
    static std::vector<LineNames> table
    {
        { kNoisewell, "Noisewell" },
        { kLayerhum, "Layerhum" },
        { kStrumvault, "Strumvault" },
        { kSwoopets, "Swoopets" },
        { kSwoopetsHD, "Swoopets HD", "SwoopetsHD" },
        { kQuillora, "Quillora" },
        { kSlidewisps, "Slidewisps" },
        { kCutbench, "Cutbench" },
        { kClipvault, "Clipvault" },
        { kKinetiles, "Kinetiles", "Ktl" },
        { kKinetilesPro, "Kinetiles Pro", "KtlPro" },
        { kInkforms, "Inkforms", "Ikf" },
        { kSnapreel, "Snapreel" },
        { kCutbenchPro, "Cutbench Pro", "CutbenchPro" },
        { kMyLists, "MyLists" },
        { kPsalmhum, "Psalmhum" },
        { kTzDownloads, "TzDownloads" },
        { kTzTraining, "TzTraining" },
        { kMoodbench, "Moodbench" },
        { kLayerbench, "Layerbench" },
        { kTzFonts, "Tz Fonts", "TzFonts" },
        { kChapelvine, "Chapelvine" },
        { kClipvaultHD, "Clipvault HD", "ClipvaultHD" },
        { kPlugIns, "PlugIns" },
        { kCutoutia, "Cutoutia" },
        { kAnimbench, "Animbench" },
        { kGrainbench, "Grainbench" },
        { kMattehall, "Mattehall" },
        { kQuickdeck, "Quickdeck" },
        { kTunecrate, "Tunecrate" },
        { kShapebench, "Shapebench" },
        { kTextures, "Textures" },
        { kQuilloraCollections, "Quillora Collections" },
        { kQuickdeckAE, "Quickdeck for AE" },
        { kQuickdeckMotion, "Quickdeck for Motion" },
        { kUmbralets, "Umbralets" },
        { kQuickdeckVegas, "Quickdeck for Sony Vegas Pro" },
        { kQuickdeckPremiere, "Quickdeck for Adobe Premiere Pro" }
    };
    return table;
}

juce::String ProductNames::getProductNameOnProductType (ProductTypes type)
{
    for (auto& line : lines())
        if (line.type == type)
            return line.displayName;

    return {};
}

ProductTypes ProductNames::getProductTypeOnProductName (const juce::String& displayName)
{
    for (auto& line : lines())
        if (line.displayName == displayName)
            return line.type;

    return kNoProductType;
}

juce::String ProductNames::getProductSpecificFolderNameOnProduct (const juce::String& displayName)
{
    // The fonts line also answers to its folder name, so "Tz Fonts" and "TzFonts" both give
    // "TzFonts". For other lines only the display name counts: "Ktl" finds nothing.
    for (auto& line : lines())
        if (line.displayName == displayName || (line.type == kTzFonts && line.folderName == displayName))
            return line.folderName;

    return {};
}

std::vector<ProductTypes> ProductNames::all()
{
    std::vector<ProductTypes> types;

    for (auto& line : lines())
        types.push_back (line.type);

    return types;
}

void ProductNames::add (ProductTypes type, const juce::String& displayName)
{
    auto& table = lines();
    jassert (std::none_of (table.begin(), table.end(), [&] (auto& line) { return line.type == type || line.displayName == displayName; }));
    // Goes in before the first higher number: 39 would land between 38 and 40, and 43 at the end.
    // Inserting can move the rows and nothing locks the table, so no other thread may be searching
    // it meanwhile.
    table.insert (std::find_if (table.begin(), table.end(), [=] (auto& line) { return line.type > type; }), { type, displayName });
}
