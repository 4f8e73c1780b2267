// The rows that a line adds to the product tree: its volumes and, where the line shows them, the categories or folders below.
#pragma once

#include <korvane3/browser/tree/TreeRow.h>
#include <korvane3/data/queries/CatalogRecords.h>
#include <kit/Events.h>

class KvProductTreeItem;

enum class RowsBelowVolume
{
    none,
    categories,
    volumeAndCategories,    // the volume itself lists all that is in them
    allAndCategories,       // headed by "Show All"
    categoryLevels,         // with the categories that lie in them; the innermost ones are listed
    folders,                // of volumes without categories; otherwise these. A volume shows its folders beside the tree too
    foldersInCategories     // the same, and those of one category below it
};

struct VolumeStyle
{
    bool isAmber = false;                                // the light of a volume that the user has
    bool marksInstalledSources = false;                  // with an amber light
    const char* source = nullptr;                        // the file that must be there for that; null: any in the folder "Source"
    bool changesOwnership = true;                        // by a click on the light
    int  group = 0;                                      // of the line's volumes that are shown; 0: all
    bool belowMasterDiscs = false;                       // the volumes stand below the disc that they came on
    const char* folderCategory = nullptr;                // whose folders have rows
    const char* category = nullptr;                      // that a click on a volume lists
    std::array<int, 3> iconLeft { 17, 34, 51 };          // of the rows below a volume, by their level
    int tabLeft = 0, nameLeft = 22;                      // of volumes, in their row: the picture with the arrow, and the name on it
    int rowHeight = 17;                                  // of the rows below them
    bool categoriesAreFolders = false;                   // by their pictures; but for that of the sounds
    std::function<bool (const VolumeInfo&)> shows;       // empty: all
    std::function<Event::Id()> event;                    // with which a row lists its items; empty: as a category

    static constexpr int masterDiscs = 8;                // a group whose rows are the discs: their volumes are folders beside the tree
};

class VolumeRow : public KvTreeViewItem
{
public:
    VolumeRow (ProductTypes line, const VolumeInfo&, RowsBelowVolume, const VolumeStyle& = {});

    // One row for each volume that the user wants to see, as they were opened and selected before.
    static void addRows (KvProductTreeItem& productRow, ProductTypes line, RowsBelowVolume, const VolumeStyle& = {});
    static void chooseFolder (const juce::String& name);      // of the row whose folders are in view
    static bool chooseVolume (const juce::String& name);      // beside the row that is in view. False: there is no such row

    bool mightContainSubItems() const override;
    juce::String getUniqueName() const override;
    int  getIndentX() const override                          { return isTab() ? 5 : style.iconLeft[(size_t) getLevel() - 1]; }
    juce::String getTooltip() const override;                 // what the light says
    void paintItem (juce::Graphics&, int width, int height) override;
    void itemClicked (const juce::MouseEvent&) override;
    void returnKeyPressed() override;
    void itemDoubleClicked (const juce::MouseEvent&) override {}    // the first click has opened or closed it
    void itemSelectionChanged (bool isNowSelected) override;
    void itemOpennessChanged (bool isNowOpen) override;

protected:
    int getShownHeight() const override;

private:
    VolumeRow (const VolumeRow& parent, TreeItemType, const categoryDataJuceStr&);
    VolumeRow (ProductTypes line, const std::vector<VolumeInfo>& ofMasterDisc, RowsBelowVolume, const VolumeStyle&);
    static void addRows (KvMyTreeViewItem& parent, ProductTabInfo*, ProductTypes line, const std::vector<VolumeInfo>&, RowsBelowVolume,
                         const VolumeStyle&);

    static constexpr auto showAll = "Show All";
    static bool& showsAllProducts();                          // whether the user wants to see volumes that he doesn't have
    static bool hasOwnedVolume (const juce::String& masterDisc);
    static VolumeRow* findListed (KvMyTreeViewItem& top);
    int getLevel() const;
    juce::String getCategory() const;                         // as the catalog knows it: "Show All" is none
    bool isListed() const;
    bool showsFolders() const;                                // instead of items
    bool hasInstalledSources() const;
    void list();
    void addSubRows (TreeItemType, const std::vector<categoryDataJuceStr>&);
    bool isVolume() const                                     { return volumeVersion.isNotEmpty(); }    // not a list of the line's own
    bool isTab() const                                        { return treeItemType == kVolumeRow || treeItemType == kMasterDiscRow; }
    bool isOwned() const;
    juce::Rectangle<int> getLight() const;                    // says whether the user owns the volume, and changes it
    void lightClicked();
    void paintMasterDisc (juce::Graphics&, int height);
    void paintVolume (juce::Graphics&);
    void paintSubRow (juce::Graphics&, int width, int height);

    const RowsBelowVolume below;
    const VolumeStyle style;
    const juce::String name, shownName;
    const std::vector<VolumeInfo> volumes;                    // of a master disc
    bool isPackageMissing = false;                            // that was downloaded
};
