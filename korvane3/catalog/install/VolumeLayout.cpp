/*
 * Tells which folders of a product line's discs are installed, and whether its songs come layered.
 * of() searches a constant table by line and falls back to a plain layout; hasLayeredSongs()
 * decides by line and, for one line, by version too.
 */
#include <korvane3/catalog/install/VolumeLayout.h>

const VolumeLayout& VolumeLayout::of (ProductTypes line)
{
    static constexpr Folder songBooks { "Korvane3/Chordleaf", "Chordleaf" };
    // Returned for lines that the table doesn't list. Its own line is kNoProductType, so callers
    // can't read back the line they asked for.
    static constexpr VolumeLayout usual { kNoProductType };
    // Static, so the returned reference stays valid. Values go by the order of the fields, and
    // those left out take the header's defaults.
    static constexpr VolumeLayout layouts[] =
    {
        { kNoisewell,           nullptr, {}, nullptr, true },
        { kLayerhum,            nullptr, {}, nullptr, true },
        { kStrumvault,          nullptr, {}, nullptr, true },
        { kQuillora,            nullptr, {}, "QDLayerPreviews" },
        { kInkforms,            nullptr, {}, "IKFLayerPreviews" },
        { kCutbenchPro,         nullptr, {}, "CBKProLayerPreviews" },
        { kPsalmhum,            nullptr, { { songBooks } }, nullptr, true },
        { kMoodbench,           nullptr, {}, "CBKThemeLayerPreviews" },
        { kChapelvine,          nullptr, {}, "ChapelvineLayerPreviews" },
        { kCutoutia,            "Low" },
        { kAnimbench,           nullptr, { { { "AEProjects", "AEProjects" }, { "Vectors", "Vectors" } } } },
        { kGrainbench,          "Standard" },
        { kTunecrate,           nullptr, { { songBooks } }, nullptr, true },
        { kShapebench,          "Low", { { { "Korvane3", "" }, { "Vectors", "Vectors" } } } },
        { kTextures,            "Low", { { { "Korvane3", "" } } } },
        { kQuilloraCollections, "Low", { { { "Korvane3", "" } } } },
        { kUmbralets,           "Low", { { { "Korvane3/Previews", "Previews" }, { "Projects", "Projects" } } } }
    };

    const auto* found = std::find_if (std::begin (layouts), std::end (layouts), [=] (const auto& l) { return l.line == line; });
    return found != std::end (layouts) ? *found : usual;
}

bool VolumeLayout::hasLayeredSongs (ProductTypes line, const juce::String& version)
{
    // getIntValue() reads the leading whole number: "2" counts as layered, "1.5" gives 1 and
    // doesn't.
    return line == kPsalmhum || line == kTunecrate || (line == kLayerhum && version.getIntValue() > 1);
}
