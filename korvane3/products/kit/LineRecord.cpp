/*
 * Works out where a record's preview and source files lie and keeps the category of records that
 * know theirs. Bundles extend the folder that the general search found, so that search must run
 * first.
 */
#include <korvane3/products/kit/LineRecord.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <platform/media/MediaNames.h>

juce::String LineRecord::getPreviewFileName() const
{
    const auto suffix = isFromContainer() ? juce::String() : getPreviewSuffix();
    // The suffix is compared without its dot and without regard to case. If ".mov" is among the
    // movie endings, item "A12" gives "A12.mov"; other suffixes, and items from packages, take the
    // base's name.
    const bool isOfMovie = juce::StringArray::fromTokens (media::movieEndings, ";", {}).contains (suffix.substring (1), true);
    return isOfMovie ? getItemID() + suffix : KvVideoProductData::getPreviewFileName();
}

bool LineRecord::isValidPath (const juce::String& root) const
{
    const auto source = getSourceFile();
    return findSourceFile (root, source.folder, source.name).existsAsFile();
}

void RecordInCategory::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    LineRecord::fillFromCatalog (category, row);
    categoryId = category.category1Id;
    categoryName = category.category1Name;
}

void RecordInCategory::getPreviewsInstallPath (juce::String& path, PlayOption& play) const
{
    LineRecord::getPreviewsInstallPath (path, play);
    findPreviewsInBundle (*this, path, play);
}

void findPreviewsInBundle (const KvVideoProductData& item, juce::String& path, PlayOption& play)
{
    if (kindOf (item.itemProductType) != ItemKind::bundle || item.isFromContainer())
        return;

    // The second release brought the previews of SD items.
    if (! juce::File::isAbsolutePath (path) && item.volumeVersion == "1.1" && item.getCategoryID() == "SD")
        MyProductsDB::getPreviewLocation (item.volumeName, "1.2", path, play);

    // "/p" with the category "SD" becomes "/p/SD/32bit_Previews"; an empty path stays empty, which
    // still means that nothing was found.
    if (path.isNotEmpty())
        path += "/" + item.getCategoryID() + "/32bit_Previews";
}
