#include <kit/ProductTypes.h>

namespace
{
    struct LineNames
    {
        ProductTypes type;
        juce::String displayName;
        juce::String folderName = displayName;
    };
}

static const std::vector<LineNames>& lines()
{
    static const std::vector<LineNames> table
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
        { kQuickdeckPremiere, "Quickdeck for Adobe Premiere Pro" },
        { kLivewalls, "Livewalls" }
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
    for (auto& line : lines())
        if (line.displayName == displayName || (line.type == kTzFonts && line.folderName == displayName))
            return line.folderName;

    return {};
}

const std::vector<ProductTypes>& ProductNames::all()
{
    static const auto types = []
    {
        std::vector<ProductTypes> result;

        for (auto& line : lines())
            result.push_back (line.type);

        return result;
    }();
    return types;
}

template <typename... Types>
static bool isOneOf (ProductTypes type, Types... types)    { return ((type == types) || ...); }

bool isAudioLine (ProductTypes type)             { return type == kNoisewell || type == kStrumvault || isMultitrackSongLine (type); }
bool isMultitrackSongLine (ProductTypes type)    { return isOneOf (type, kLayerhum, kPsalmhum, kTunecrate); }
bool isTemplateLine (ProductTypes type)          { return isOneOf (type, kQuickdeck, kQuickdeckAE, kQuickdeckMotion, kQuickdeckVegas, kQuickdeckPremiere); }
bool isLayeredImageLine (ProductTypes type)      { return isOneOf (type, kQuillora, kInkforms, kChapelvine, kShapebench, kTextures, kQuilloraCollections); }
bool isProEditingLine (ProductTypes type)        { return isOneOf (type, kCutbenchPro, kMoodbench); }
