// The filters of a line by category. A click ticks a filter, or opens and closes a category; one on a category within another ticks
// "All" in it.
#pragma once

#include <korvane3/browser/library/FilterTree.h>
#include <korvane3/catalog/TickedFilters.h>
#include <widgetry/tree/KvMyTreeView.h>

class RUITreeViewItem : public KvMyTreeViewItem
{
public:
    explicit RUITreeViewItem (FilterTreeDataModel&);

    bool mightContainSubItems() const override                    { return ! filter.isLeaf(); }
    juce::String getUniqueName() const override                   { return filter.GetDisplayName(); }
    int getItemHeight() const override                            { return 15; }
    void paintItem (juce::Graphics&, int width, int height) override;
    void paintUnderMouse (juce::Graphics&, int width, int height) override;
    void itemClicked (const juce::MouseEvent&) override;
    void itemDoubleClicked (const juce::MouseEvent&) override     {}    // two clicks
    void itemOpennessChanged (bool isNowOpen) override            { filter.isOpen = isNowOpen; }
    void returnKeyPressed() override;

private:
    bool isTopCategory() const    { return ! filter.isLeaf() && getParentItem()->getParentItem() == nullptr; }
    FilterTreeDataModel* getTickedByClick() const;                // null: the row only opens and closes

    FilterTreeDataModel& filter;
};

class RUITreeView : public FilterTree, juce::AsyncUpdater
{
public:
    explicit RUITreeView (std::shared_ptr<CTAFilterData>);    // a line may go before the browser does
    ~RUITreeView() override;

    void load() override;
    std::vector<int> GetSelectedFilterIndex() const override      { return filters->GetSelectedFilterIds(); }

    void tick (FilterTreeDataModel&);
    void showMenu (const FilterTreeDataModel*);    // resets all filters, or those of its category. Null: below the rows

    void resized() override                                       { view.setBounds (getLocalBounds()); }
    void paintOverChildren (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    void untick (int category);
    void changed();
    void handleAsyncUpdate() override;        // for quick clicks the items are listed once

    const std::shared_ptr<CTAFilterData> filters;
    KvMyTreeView view;
    bool rowHasMenu = false;                  // for a press that comes here next
    std::unique_ptr<KvMyTreeViewItem> root;
};
