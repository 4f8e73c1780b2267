/*
 * Builds the rows of a layout browser from what lies on disk when it is asked. What reload() lists
 * depends on the selection and, among the folders, on which one is open. ShowItemOnSelection() and
 * open() change these and reload at once, which replaces the whole list, so an index or reference
 * taken from getEntries() before is out of date afterwards. SetActiveTypeFace() only stores the
 * name, which counts from the next reload().
 */
#include <korvane3/products/cutouts/uncalled/CTALayoutsModel.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>

using juce::File;

static constexpr auto extension = "tzlayout";

// Of each maker who has some, the user first.
std::vector<CTALayoutsModel::Entry> CTALayoutsModel::listCategories()
{
    std::vector<Entry> found;

    for (auto* name : { "My", "Downloaded", "Community" })
        for (const auto& folder : PresetUtilities::findFolders (CutoutiaProductData::GetCTALayoutsPath()))
            if (folder.getFileName().equalsIgnoreCase (name) && ! PresetUtilities::findPackages (folder, extension, true).empty())
                found.push_back ({ name + juce::String (" Layouts"), folder, true });

    return found;
}

void CTALayoutsModel::listFolder (const File& folder)
{
    entries = { { "..", folder.getParentDirectory(), false, true } };

    for (const auto& package : PresetUtilities::findPackages (folder, extension))
        entries.push_back ({ package.getFileNameWithoutExtension(), package });

    for (const auto& below : PresetUtilities::findFolders (folder))
        entries.push_back ({ below.getFileName(), below, true });
}

bool CTALayoutsModel::isWanted (const File& package) const
{
    return shown == all || PresetUtilities::GetTypefaceForFont (package).equalsIgnoreCase (typeface);
}

void CTALayoutsModel::ShowItemOnSelection (Selection selection)
{
    shown = selection;
    // Forgotten, so that a return to the folders starts at the categories again.
    openFolder = File();
    reload();
}

void CTALayoutsModel::reload()
{
    entries.clear();

    if (shown != folders)
    {
        for (const auto& category : listCategories())
            for (const auto& package : PresetUtilities::findPackages (category.file, extension, true))
                if (isWanted (package))
                    entries.push_back ({ package.getFileNameWithoutExtension(), package });
    }
    else if (openFolder.isDirectory())
        listFolder (openFolder);
    else
        entries = listCategories();
}

bool CTALayoutsModel::open (size_t index)
{
    const auto entry = entries.at (index);

    if (! entry.isFolder && ! entry.isWayBack)
        return false;

    // The parent of a category is the root of the layouts, which is stored as no folder so that
    // reload() lists the categories. From root/My/A, ".." leads to root/My; from there it leads to
    // the root, and so to File().
    openFolder = entry.file != CutoutiaProductData::GetCTALayoutsPath() ? entry.file : File();
    reload();
    return true;
}
