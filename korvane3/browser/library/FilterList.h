// The left side of the library browser: the filters of the volume in view as a list, of which one is chosen or several are ticked, or
// the tree of categories that the line has instead.
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>

class K4FilterListBoxHolder : public juce::Component, juce::ListBoxModel
{
public:
    K4FilterListBoxHolder();
    ~K4FilterListBoxHolder() override;

    void load (K4BaseProductBrowserController&, bool keepsChoice);
    bool hasFilters() const                            { return tree != nullptr || filters.GetNumberOfFilters() > 0; }
    void SetMode (K4FilterDataManager::Mode);          // what is chosen in both stays so; otherwise it is the first filter
    K4FilterDataManager::Mode GetMode() const          { return filters.GetMode(); }

    std::vector<int> GetSelectedFilterIndex() const
    {
        return tree != nullptr ? tree->GetSelectedFilterIndex() : filters.GetSelectedFilterIndex();
    }

    std::function<void()> onChange;

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void mouseEnter (const juce::MouseEvent&) override { repaint(); }
    void mouseExit (const juce::MouseEvent&) override  { repaint(); }
    void resized() override;
    void lookAndFeelChanged() override                 { list.repaint(); }

private:
    int getNumRows() override                          { return filters.GetNumberOfFilters() + rowsAbove(); }
    void paintListBoxItem (int row, juce::Graphics&, int width, int height, bool isSelected) override;
    void listBoxItemClicked (int row, const juce::MouseEvent&) override;
    void selectedRowsChanged (int lastRow) override;
    void returnKeyPressed (int row) override           { if (! followArrow (row)) tick (row); }

    bool isInCategoryMode() const                      { return filters.GetMode() == K4FilterDataManager::kCategoryMode; }
    int rowsAbove() const                              { return isInCategoryMode() ? 1 : 0; }    // the one that shows everything
    void showSelection();
    void tick (int row);
    bool isArrow (int row) const;
    bool followArrow (int row);                        // false: the row has none
    void showMenu();
    void changed();

    K4FilterDataManager filters;
    std::unique_ptr<FilterTree> tree;
    K4BaseProductBrowserController* owner = nullptr;   // of the filters
    juce::String showAllName;
    juce::ListBox list { "filterListBox", this };
};
