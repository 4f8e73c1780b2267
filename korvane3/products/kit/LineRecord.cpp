#include <korvane3/products/kit/LineRecord.h>
#include <korvane3/products/kit/MediaLocator.h>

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

    if (isProEditingLine (itemProductType) && ! isFromContainer() && path.isNotEmpty())
        path += "/" + categoryId + "/32bit_Previews";
}
