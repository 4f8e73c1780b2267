/*
 * Merges the fonts of downloaded packages with those in the catalogs of font volumes, and finds
 * one of them by id and volume. GetContentsForTTFItems makes the list, downloads first;
 * getTrueTypeFonts groups it by id, and findTrueTypeFont picks from one such group. The order of
 * the list carries through to that choice, so a change to it can change which font is found.
 */
#include <korvane3/data/queries/CatalogRow.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/TrueTypeFonts.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/queries/VolumesAskedOnce.h>

static std::vector<TrueTypeFont> downloadedFonts()
{
    std::vector<TrueTypeFont> fonts;

    for (const auto row : KorvaneDB::select ("SELECT * FROM Tz_Download_Contents WHERE contentType IN ('ttf', 'TTF') ORDER BY rowid"))
    {
        auto& font = fonts.emplace_back();
        font.itemId = font.name = row.text ("displayName");
        font.volumeName = row.text ("VID");
        font.version = row.text ("Version");
        // With "/Fonts" and a package "Script.v2.zip" this ends as "/Fonts/Script.v2": only the
        // last dot and what follows it are cut off.
        font.sourceFolder = row.text ("source_folder_path");

        // What a package unpacks lies beside it, in a folder of its name.
        if (const auto package = row.text ("qff_file_name"); package.isNotEmpty())
            font.sourceFolder << "/" << package.upToLastOccurrenceOf (".", false, false);

        font.previewFile = row.text ("preview_file_name");
        font.additionalFiles = KorvaneDB::getFilesOfDownload (row.text ("itemId"), row.text ("qff_file_name"));
        font.isDownloaded = true;
    }

    return fonts;
}

static std::vector<TrueTypeFont> fontsOfVolumes()
{
    std::vector<TrueTypeFont> fonts;
    CatalogItems items;

    for (const auto& volume : KorvaneDB::GetAllTzFontVolumes())
        items.readEachCategory (KorvaneDB::PopulateCategoryInformation (volume.volumeName, volume.version, {}));

    for (size_t i = 0; i < items.size(); ++i)
        if (const auto item = items[i]; item.text ("contentType").equalsIgnoreCase ("ttf"))
        {
            const auto& volume = items.categoryOf (i);
            // Filled by position, so the values must keep to the order of TrueTypeFont's fields;
            // isDownloaded stays false.
            fonts.push_back ({ item.text ("id"), item.text ("name"), volume.volumeName, volume.version, volume.catalogFolder,
                               volume.volumeName + "_TTF.png", item.additionalFiles() });
        }

    return fonts;
}

std::vector<TrueTypeFont> KorvaneDB::GetContentsForTTFItems()
{
    std::vector<TrueTypeFont> fonts;
    const auto ofVolumes = fontsOfVolumes();
    // "Script" and "SCRIPT" of one volume make the same key; the volume's name is taken as it is
    // spelled.
    const auto keyOf = [] (auto& font) { return std::pair (font.volumeName, font.itemId.toLowerCase()); };
    using Key = std::pair<juce::String, juce::String>;
    std::set<Key> installed, known;
    std::set<std::pair<juce::String, Key>> inPackages;

    for (const auto& font : ofVolumes)
        if (font.sourceFolder.isNotEmpty())
            installed.insert (keyOf (font));

    // A download gives way to a volume with a folder that has the same key. Otherwise it is
    // dropped only if its own folder has already given that key, so the same font from two folders
    // stays twice.
    for (const auto& font : downloadedFonts())    // any package may say that it is of a volume that the user has, or will have
        if (! installed.contains (keyOf (font)) && inPackages.emplace (font.sourceFolder, keyOf (font)).second)
        {
            known.insert (keyOf (font));
            fonts.push_back (font);
        }

    // A download's key can only be met here for a volume without a folder; the download then
    // stands for both.
    for (const auto& font : ofVolumes)
        if (known.insert (keyOf (font)).second)
            fonts.push_back (font);

    return fonts;
}

std::shared_ptr<const VolumesAskedOnce::FontsById> VolumesAskedOnce::getTrueTypeFonts()
{
    if (current != nullptr && current->fonts != nullptr)
        return current->fonts;

    auto all = std::make_shared<FontsById>();

    for (auto& font : KorvaneDB::GetContentsForTTFItems())
        (*all)[font.itemId].push_back (font);

    // Without a current object nothing is kept: the map lives as long as the caller's pointer, and
    // the next call reads the catalog again.
    if (current != nullptr)
        current->fonts = all;

    return all;
}

std::optional<TrueTypeFont> KorvaneDB::findTrueTypeFont (const juce::String& itemId, const juce::String& volume)
{
    const auto all = VolumesAskedOnce::getTrueTypeFonts();
    const auto ofId = all->find (itemId);
    // Pairs compare from the left, so having a folder outweighs being of the wanted volume: (true,
    // false) beats (false, true).
    const auto rank = [&] (auto& font) { return std::pair (font.sourceFolder.isNotEmpty(), font.volumeName == volume); };

    // Of equals the first one
    return ofId == all->end() ? std::nullopt : std::optional (*std::ranges::max_element (ofId->second, {}, rank));
}
