// How the program is shown: panes, cards, views, and what the parts of the window tell each other about them.
#pragma once

#include <kit/ProductTypes.h>

class KvBatchItemDS;

enum Cards : int
{
    kBrowserCard  = 0,
    kSettingsCard = 1
};

class KvStateManager : public juce::DeletedAtShutdown
{
public:
    static KvStateManager* getInstance();
    ~KvStateManager() override;

    // Panes and cards
    bool isProductShown() const                         { return productShown; }         // the tree
    void setProductShown (bool shown)                   { productShown = shown; }
    bool isBatchShown() const                           { return batchShown; }
    void setBatchShown (bool shown)                     { batchShown = shown; }
    bool isSettingsShown() const                        { return settingsShown; }
    void setSettingsShown (bool shown)                  { settingsShown = shown; }
    bool isShyModeOn() const                            { return shyMode; }              // the tree shows one branch only
    void setShyModeStatus (bool on)                     { shyMode = on; }
    bool IsCategorizedTreeShown() const                 { return categorizedTree; }
    void SetCategorizeTreeStatus (bool on)              { categorizedTree = on; }
    Cards getActiveWindowState() const                  { return activeCard; }
    void setActiveWindowState (Cards card)              { activeCard = card; }
    bool GetShowPosterButtonState() const               { return posterButton; }
    void SetShowPosterButtonState (bool shown)          { posterButton = shown; }

    // Browser. Views: 0 plays in place, 1 is the detailed list, 2 thumbnails.
    int  getViewType() const;                           // of the product in view
    int  getStoredViewType() const                      { return viewType; }             // whatever product is in view
    void setViewType (int type)                         { viewType = type; }
    juce::String previousSearch;                        // its words, until something else is chosen
    bool isSearchOn() const                             { return searchOn; }             // a search result is shown
    void setSearchOn (bool on)                          { searchOn = on; }
    bool doesBrowserHaveItems() const                   { return browserHasItems; }
    void setBrowserHaveItems (bool has)                 { browserHasItems = has; }
    int  GetBrowserViewItem() const                     { return browserViewItem; }      // 1 items, 2 folders
    void SetBrowserViewItem (int item)                  { browserViewItem = item; }
    bool getCategorizeContentOptionForCbkPro() const    { return categorizeContent; }    // group items of these lines
    void setCategorizeContentOptionForCbkPro (bool on)  { categorizeContent = on; }
    bool getProductSelectionChanged() const             { return productSelectionChanged; }    // the browser card must follow
    void setProductSelectionChanged (bool changed)      { productSelectionChanged = changed; }
    bool IsReloadTreePanel() const                      { return reloadTreePanel; }      // when the browser card is next shown
    void SetReloadTreePanel (bool reload)               { reloadTreePanel = reload; }

    // Batch list
    bool isBatchAltered() const                         { return batchAltered; }         // since it was loaded or saved
    void setBatchAltered (bool altered)                 { batchAltered = altered; batchChanges += altered; }
    unsigned getBatchChanges() const                    { return batchChanges; }         // how often that was said
    bool hasBatchBeenSaved() const                      { return batchSaved; }
    void setBatchBeenSaved (bool saved)                 { batchSaved = saved; }
    bool isBatchItemSelected() const                    { return batchItemSelected; }
    void setBatchItemSelected (bool selected)           { batchItemSelected = selected; }
    bool doesBatchHaveItems() const                     { return batchHasItems; }
    void setBatchHaveItems (bool);                      // an empty list takes its items from the settings card

    // After an install: the product, and the tree's entry to select
    ProductTypes getInstallProductType() const                          { return installedProduct; }    // 0: none
    void setInstallProductTpye (ProductTypes type)                      { installedProduct = type; }
    const juce::String& getSelectedProductDisplayName() const           { return selectedProductName; }
    void setSelectedProductDisplayName (const juce::String& name)       { selectedProductName = name; }
    const juce::String& getSelectedProductItem() const                  { return selectedProductItem; }
    void setSelectedProductItem (const juce::String& item)              { selectedProductItem = item; }

    std::atomic<int> webUpdateState { 1 };      // -1 the check at start-up runs, 0 updates are being installed, 1 over
    bool internetReachable = true;
    bool savePreferences = false;               // when the program ends; only once they were read
    bool programmaticSelection = false;         // the program selects by itself, and tree items load the browser in any case
    bool childEdit = false;
    bool hasNewPresets = false;                 // that the list in view doesn't know: the user saved them while he edited an item
    bool productLEDChanged = false;             // the dialog of a product's light was confirmed
    bool detailedViewSwitchPending = false;     // the detail view shows the first frame once and clears it
    bool nwxTwoInstalled = false, nwxThreeInstalled = false, nwxFourInstalled = false;    // volumes of Noisewell
    bool zanShiftMode = false;                  // the wizard was opened from an entry for plug-ins
    int  currentBatchViewType = 0;              // 0 large, 1 small, 2 detail, 3 discs
    KvBatchItemDS* currentBatchItem = nullptr;  // whose settings are shown; not owned

    // Set by the settings card: its panels let go of their item.
    std::function<void()> unbindSettingsPanels;

    // Likewise: what they show goes into their item.
    std::function<void()> storeSettingsPanels;

    // Likewise: a page that lies over them closes, as by its own "Cancel". Before the list is saved or left that is only one on which the
    // user tries what others have made. False: there is none.
    enum class PageLeft { byCancel, byOk, beforeSaving, goingOn };
    std::function<bool (PageLeft)> leaveSettingsPage;

    // Likewise: the item in work without what is only tried on it, for who can't close the page. Null: nothing is.
    std::function<std::unique_ptr<KvBatchItemDS>()> copyWithoutTrial;

private:
    KvStateManager() = default;

    bool productShown = true, batchShown = true, settingsShown = true, shyMode = false, categorizedTree = true, posterButton = false;
    bool searchOn = false, browserHasItems = false, categorizeContent = false;
    bool productSelectionChanged = false, reloadTreePanel = false;
    bool batchAltered = false, batchSaved = false, batchItemSelected = false, batchHasItems = false;
    unsigned batchChanges = 0;
    Cards activeCard = kBrowserCard;
    int viewType = 0, browserViewItem = 1;
    ProductTypes installedProduct = kNoProductType;
    juce::String selectedProductName, selectedProductItem;

    static KvStateManager* instance;
};
