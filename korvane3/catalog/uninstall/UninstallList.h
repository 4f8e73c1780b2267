// What was installed from packages, not from discs: downloads and projects, or plug-ins. The user ticks some, and they are removed.
// Message thread.
#pragma once

#include <korvane3/catalog/packages/PlugInManager.h>
#include <kit/ProductTypes.h>

juce::String completePackageUninstalls();    // that a crash cut short, while the program starts. The text is for the user, and mostly empty

class KvUninstallListModel
{
public:
    enum ItemType { download, project, plugIn };

    struct ItemInfo
    {
        // The item's package, or the folder of a project.
        juce::File getFile() const    { return juce::File (location + "/" + (itemType == plugIn ? getPackageName() : name)); }

        juce::String getPackageName() const
        {
            return itemType == project ? name + ".tzproject" : itemType == plugIn ? record.getPackageName() : name;
        }

        juce::String name, location { "---" }, contentType { "---" }, size, version;
        juce::int64 bytes = 0;
        ItemType itemType = download;
        PlugInInfoDB::PlugInData record;      // of a plug-in
        bool isCategory = false, expanded = false, ticked = false;
        std::vector<ItemInfo> children;
    };

    // kTzDownloads: with the projects. kPlugIns: without a row for their category. Any other: projects only.
    explicit KvUninstallListModel (ProductTypes mode);

    const ProductTypes mode;

    std::vector<ItemInfo*> getRows();         // categories, and the items of the open ones
    std::vector<const ItemInfo*> getTicked() const;
    void tick (const ItemInfo&, bool);        // wherever it is listed

    bool isAnyTickedInBatchList() const;

    // Both answer the names of those that could not be removed. Files go only with what has left the catalog.
    juce::StringArray DeleteFromKorvane (bool fromComputerToo) const;
    juce::StringArray DeletePlugIns() const;

private:
    void addCategory (const juce::String& name, bool isOpen, std::vector<ItemInfo> items);

    std::vector<ItemInfo> categories;
};
