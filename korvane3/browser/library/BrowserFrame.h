// The frame around the items of a browser with filters, tabs and pages. It says which items of the list are in view, and how large;
// what shows them belongs to the page, which lends it. Derived ones say where the items come from.
#pragma once

#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/browser/library/FilterList.h>
#include <korvane3/browser/library/LibraryToolBar.h>
#include <korvane3/browser/library/TabsAndPages.h>
#include <korvane3/preferences/GeneralPreferences.h>

class K4BaseBrowserController : public juce::Component
{
public:
    K4BaseBrowserController();
    ~K4BaseBrowserController() override;

    // What a line says for itself. Null: it has no such browser. Without a type it is the line in view.
    static K4BaseProductBrowserController* GetProductSpecBrowserController (ProductTypes = kNoProductType);

    // The page in view shows its items here: in the grid, or in a list of all of them.
    void showItems (KvThumbnailViewport&, juce::Component& gridOrList);

    std::vector<int> GetSelectedFilterIndex() const          { return filterPanel.GetSelectedFilterIndex(); }    // ids; none: all items
    void chooseTab (int index)                               { holder.tabs.setCurrentTabIndex (index); }
    int GetCurrentTabIndex() const                           { return juce::jmax (0, holder.tabs.getCurrentTabIndex()); }
    juce::String getSpeed() const                            { return toolBar.getSpeed(); }
    K4FilterDataManager::Mode getFilterMode() const          { return toolBar.GetMode(); }
    virtual GeneralPreferences::ThumbnailView& getThumbnailView() const = 0;
    bool GetShowMatteBtnStatus() const                       { return toolBar.GetMatteButtonState(); }
    enum PreviewType : int { fastPreview = 1, standardPreview = 2 };
    PreviewType GetPreviewType() const                       { return (PreviewType) holder.bottomBar.previewType.getSelectedId(); }

    // The line has opened a folder, or left it: the items are listed anew, and then as far scrolled as they were before.
    void folderOpened();
    void folderLeft();
    void foldersShownAgain();                    // of the level whose items were shown together

    // Another browser, such as the community's, in place of filters and items. It stays its owner's. Null: these come back.
    void LoadBrowser (juce::Component*);

    bool saysWhyTabIsEmpty() const
    {
        return isShowing() && getTab() != nullptr && getTab()->nothingHere.isNotEmpty();
    }

    bool showsOtherBrowser() const                           { return otherBrowser != nullptr; }

    void resized() override;

protected:
    // Filters, tab or a switch of the tool bar: the items are listed anew, now or as soon as they are found.
    virtual void FilterSelectionChanged (std::function<void()> whenListed = {}) = 0;
    virtual K4BaseProductBrowserController* getLine() const = 0;    // whose filters, tabs and tool bar these are; null: nobody's
    virtual KvBatchItems* getItems() const = 0;              // null: none

    using Tab = K4BaseProductBrowserController::Tab;

    void loadFilters (K4BaseProductBrowserController&, bool isSameVolume);    // and tabs
    const Tab* getTab() const                                { return tabs.empty() ? nullptr : &tabs[(size_t) GetCurrentTabIndex()]; }
    void showPage (int number);
    void forgetScrollPositions()                             { openedFrom.clear(); toggledFrom.reset(); }
    juce::Rectangle<int> getPlaceOfItems() const             { return holder.getBounds(); }

private:
    struct Position { int scrolled = 0; std::vector<int> selection; };
    Position getPosition() const;
    void listAnewAt (const Position&);
    void refresh (K4BaseProductBrowserController*);
    void turnPage();
    void applySpeed();
    void applyToggle();
    void applySizes();
    void customize();

    K4ToolbarComponent toolBar;
    K4FilterListBoxHolder filterPanel;
    K4BrowserAndPageCompHolder holder;
    juce::StretchableLayoutManager columns;
    juce::StretchableLayoutResizerBar columnBar { &columns, 1, true };
    std::vector<Tab> tabs;
    SafePointer<KvThumbnailViewport> grid;
    SafePointer<juce::Component> otherBrowser;
    juce::Range<int> page;
    std::vector<Position> openedFrom;                        // one for each open folder
    std::optional<Position> toggledFrom;                     // until the box is clicked again
};
