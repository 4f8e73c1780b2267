// What the program has in view: the browser's selection, the lists it shows, the versions of files being read, and a few
// caches. Message thread, but for the content keys.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/BrowserChoice.h>
#include <korvane3/data/state/ProductTabInfo.h>

class K4BaseBrowserController;
class KvFacade;
class KvProductTreeItem;

class KvDataModel : public juce::DeletedAtShutdown, public ProductNames
{
public:
    static KvDataModel* getInstance();
    ~KvDataModel() override;

    // The product in view. During a search it is the user's lists while those show the result, and the one before the search
    // afterwards.
    void setCurrentViewedProduct (ProductTypes);
    ProductTypes getCurrentViewedProduct() const;
    KvFacade* getCurrentFacade() const;                                   // null: no product yet
    ProductTypes getActualProductType() const                             { return actualProductType; }    // whose items are listed
    void setActualProductType (ProductTypes type)                         { actualProductType = type; }

    // What is chosen in that line. A search, and the items of another line in a bundle, are shown without another choice.
    const BrowserChoice& getChoice() const                                { return choice; }
    void choose (BrowserChoice other)                                     { choice = std::move (other); }
    void choose (ProductTypes, BrowserChoice);                            // in this line
    void forgetChoice()                                                   { choose ({}); }
    const juce::String& getActiveVolume() const                           { return choice.volume; }
    const juce::String& getActiveVolumeVersion() const                    { return choice.version; }
    int  getActiveVolumeNumber() const                                    { return choice.volumeNumber; }
    const juce::String& getActiveCategory() const                         { return choice.category; }
    const juce::String& getActiveSubCategory() const                      { return choice.subCategory; }
    const juce::String& getActiveSubSubCategory() const                   { return choice.subSubCategory; }
    const juce::String& getActiveFolderItem() const                       { return choice.folder; }
    int  GetActiveProductGrpId() const                                    { return choice.group; }

    // The kind of content that a bundle's page has opened, in whatever is chosen. Empty: none
    const juce::String& getSubContentCategoryName() const                 { return subContentCategoryName; }
    void setSubContentCategoryName (const juce::String& name)             { subContentCategoryName = name; }

    // Places of the selected items
    void clearIndex()                                                     { selectedIndexes.clear(); }
    void setIndexNumbers (int index);                                     // adds it unless it is there
    void replaceIndexNumbers (std::vector<int> indexes)                   { selectedIndexes = std::move (indexes); }
    const std::vector<int>& getIndexNumbers() const                       { return selectedIndexes; }

    // What the browser shows; null or empty when nothing. A replaced list of items lives until the next one is replaced, as
    // cells may still point into it.
    void setPlayItemsList (std::unique_ptr<KvBatchItems>);
    KvBatchItems* getPlayItemsList() const                                { return playItems.get(); }
    void setFolderItemsList (std::vector<folderDataJuceStr> list)         { folderItems = std::move (list); }
    const std::vector<folderDataJuceStr>& getFolderItemsList() const      { return folderItems; }
    bool showsVolumesAsFolders() const;                                   // of a bundle's collection; none of them is chosen yet

    // At shutdown, before the render engine and the product lines go: their settings and records need both.
    void releaseItems();

    // From the catalog
    std::vector<VolumeInfo> getVolumeList (ProductTypes, bool masterDiscs = false, int group = 0) const;
    std::vector<categoryDataJuceStr> getCategoryList (const juce::String& volume, const juce::String& version) const;
    std::vector<categoryDataJuceStr> getSubCategoryList (const juce::String& volume, const juce::String& version,
                                                         const juce::String& category) const;
    std::vector<categoryDataJuceStr> getSubSubCategoryList (const juce::String& volume, const juce::String& version,
                                                            const juce::String& category, const juce::String& subCategory) const;
    std::vector<folderDataJuceStr> getFolderList (const juce::String& volume, const juce::String& version,
                                                  const juce::String& category) const;
    juce::String patchWork (const juce::String& volumeName) const;        // the name of a volume's folder

    // The batch list as it was before an edit, and back
    KvBatchItems copyBatchItems() const;
    void storeBatchItemsCopy (KvBatchItems copies)                        { storedBatchItems.swapWith (copies); }
    void storeBatchItemsCopy()                                            { storeBatchItemsCopy (copyBatchItems()); }
    void updateBatchWithOldValues (const std::set<KvBatchItemDS*>& staying = {},          // as they are now
                                   const std::set<KvBatchItemDS*>& unchanged = {});       // which keep their settings, with their steps
    bool areBatchItemsThoseOfCopy() const;                                // in the same order, whatever was set for them
    void clearBatchItemsCopy()                                            { storedBatchItems.clear(); }
    // The list's full path. Empty: it was never saved or loaded.
    const juce::String& getBatchListName() const                          { return batchListName; }
    void setBatchListName (const juce::String& path)                      { batchListName = path; }

    static constexpr int GetCurrentVideoSettingsFileVersion()             { return 3; }    // in which settings are written

    // Steps of the canvas zoom, in percent. The names are those of the wheel, not of the picture: "in" gives the smaller value.
    static double getNextZoomInValue (double zoom);
    static double getNextZoomOutValue (double zoom);

    // Installs
    std::vector<ProductDetail>& GetInstallSessionInfo()                   { return pausedInstalls; }
    int  GetPreviewsTypeToInstall() const                                 { return previewsToInstall; }    // the installers' code
    void SetPreviewsTypeToInstall (int type)                              { previewsToInstall = type; }

    // The window
    double GetTreePanelWidth() const                                      { return treePanelWidth; }
    void   SetTreePanelWidth (double width)                               { treePanelWidth = width; }
    double GetBatchPanelWidth() const                                     { return batchPanelWidth; }
    void   SetBatchPanelWidth (double width)                              { batchPanelWidth = width; }
    juce::String getUserSettDBFilePath() const;
    void   setUserSettDBFilePath (const juce::String& folder);
    KvProductTreeItem* getRootItem() const                                { return rootItem; }             // not owned
    void   setRootItem (KvProductTreeItem* item)                          { rootItem = item; }

    // The controller of the browser that is shown. The browser sets how to reach its three.
    enum class BrowserView { thumbnails, detailed, settings };
    K4BaseBrowserController* GetBrowserController() const;
    std::function<K4BaseBrowserController* (BrowserView)> browserController;
    std::function<std::vector<int>()> selectedFilters;                    // of that browser; set by it
    std::function<void (KvBatchItems*)> libraryItemsChanged;              // a library line has a new list of items
    std::function<std::vector<KvBatchItemDS*>()> batchItems;              // set by the batch panel: its items in order

    // Nodes of the product tree. The model owns the tree below rootTabInfo; the others point into it.
    std::unique_ptr<ProductTabInfo> rootTabInfo;
    ProductTabInfo* GetCategorizeOffRootInfo();                           // the root while the tree isn't categorised
    ProductTabInfo* selectedTabInfo = nullptr;                            // of the row selected last, or of the volume it lies in
    ProductTabInfo* shyProductTabInfo = nullptr;                          // the product in view
    ProductTabInfo* shyRootTabInfo = nullptr;                             // whose branch shy mode shows; null: shy mode is off
    ProductTabInfo* shyRequestTabInfo = nullptr;                          // selectedTabInfo when the shy button was pressed

private:
    KvDataModel() = default;

    ProductTypes viewedProduct = kNoProductType, actualProductType = kNoProductType;
    bool searchShowsLists = false;
    KvFacade* currentFacade = nullptr;

    BrowserChoice choice;
    juce::String subContentCategoryName, batchListName;
    int previewsToInstall = 0;
    double treePanelWidth = 0, batchPanelWidth = 0;
    std::vector<int> selectedIndexes;

    std::unique_ptr<KvBatchItems> playItems, playItemsBefore;
    std::vector<folderDataJuceStr> folderItems;
    KvBatchItems storedBatchItems;
    std::vector<ProductDetail> pausedInstalls;

    std::unique_ptr<ProductTabInfo> categorizeOffRoot;
    KvProductTreeItem* rootItem = nullptr;

    static KvDataModel* instance;
};
