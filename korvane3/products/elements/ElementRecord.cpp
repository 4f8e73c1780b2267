/*
 * Finds the preview picture and the source media of an editing element, and tells whether that
 * source can be used. A still is expected to have a picture as its source and a moving element a
 * .mov, so the validity check runs the source search first and then compares the suffix it ended
 * on with the kind. Catalog rows can replace the frame size.
 */
#include <korvane3/products/elements/ElementRecord.h>
#include <korvane3/products/kit/MediaLocator.h>

using juce::File;
using juce::String;

// One picture serves the photo in both standards.
String ElementRecord::getPreviewFileName() const
{
    return isStill() ? getItemID().replace ("_PAL_", "_") + ".jpg" : RecordInCategory::getPreviewFileName();
}

File ElementRecord::getPreviewIn (const File& folder) const
{
    if (isStill())
        for (const auto* suffix : { ".mov", ".jpg" })
            if (const auto own = folder.getChildFile (getItemID() + suffix); own.existsAsFile())
                return own;

    return RecordInCategory::getPreviewIn (folder);
}

KvVideoProductData::SourceFile ElementRecord::findSource (const String& root) const
{
    auto file = getSourceFile();

    // The first suffix found under root stays in file.name. When none is found it ends as .png, so
    // a caller must look for the file again. For an element from a container, .mov is taken
    // without a look at the disk.
    for (const auto* suffix : { ".mov", ".tga", ".png" })
        if (file.name = getItemID() + suffix; isFromContainer() || findSourceFile (root, file.folder, file.name).existsAsFile())
            break;

    return file;
}

bool ElementRecord::isValidPath (const String& root) const
{
    const auto source = findSource (root);
    // With != a .mov passes only for a moving element, and a .tga or .png only for a still.
    return source.name.endsWith (".mov") != isStill() && findSourceFile (root, source.folder, source.name).existsAsFile();
}

// The word for a resolution only fills in what the element doesn't say.
void ElementRecord::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordInCategory::fillFromCatalog (category, row);

    if (const int given = row.integer ("resx"); given != 0)
        width = given;

    if (const int given = row.integer ("resy"); given != 0)
        height = given;
}

std::span<const KvVideoProductData::Resolution> ElementRecord::resolutions() const
{
    static constexpr Resolution known[] { { "ntsc", 720, 486, 1 }, { "pal", 720, 576, 2 } };
    return known;
}
