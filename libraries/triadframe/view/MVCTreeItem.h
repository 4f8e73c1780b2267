// A row in the scrolling tree. Its holder is made when it first comes into view, and stays as long as the row does.
#pragma once

#include <triadframe/view/CombinationHolderComp.h>
#include <widgetry/tree/KvMyTreeView.h>

using MVCTreeView = KvMyTreeView;
using MVCTreeViewItem = KvMyTreeViewItem;

class MVCTreeItem : public MVCTreeViewItem
{
public:
    using Dropped = std::vector<std::unique_ptr<MVCTreeViewItem>>;

    MVCTreeItem (Combination&, ViewRenderer&);

    // Makes its sub-items those of the row's children, and shows all as they are now. Items of rows that are still there stay.
    void addItems (Dropped&);
    MVCTreeItem* GetItem (juce::int64 rowId);       // this one, or one below it
    void UpdateUI();

    bool mightContainSubItems() const override      { return true; }
    int getItemHeight() const override              { return row->GetHeight(); }
    int getIndentX() const override                 { return 0; }
    void itemOpennessChanged (bool) override;
    void itemSelectionChanged (bool) override;

private:
    std::unique_ptr<juce::Component> createItemComponent() override;
    MVCTreeItem& subItem (int index) const          { return static_cast<MVCTreeItem&> (*getSubItem (index)); }

    const Combination::Ptr row;
    ViewRenderer& view;
    CombinationHolderComp* holder = nullptr;
};
