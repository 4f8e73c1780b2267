// The rows of the product tree above the volumes: its hidden root, the sections ("Animations"), groups of lines, and the lines.
// A line's facade adds the rows below the line's own when that is opened.
#pragma once

#include <korvane3/browser/tree/TreeRow.h>

class MainGroupTreeItemComp;

class KvProductTreeItem : public KvTreeViewItem
{
public:
    // Rows that stand for no line, by their product type
    static constexpr auto rootRow    = (ProductTypes) 16;
    static constexpr auto groupRow   = (ProductTypes) ProductTabInfo::productGroup;
    static constexpr auto sectionRow = (ProductTypes) ProductTabInfo::section;
    static constexpr auto sectionRoot = (ProductTypes) -2;     // hidden, of the tree within a section

    KvProductTreeItem (ProductTypes, ProductTabInfo*);

    // One row for each node below this one's that the program offers, as it was opened and selected before.
    void addProductRows (ProductTabInfo& parent);
    void CloseAllTheMainProductTab();                       // all rows below it

    MainGroupTreeItemComp* getSection() const               { return section; }    // null: the row is none, or not made yet

    bool mightContainSubItems() const override              { return productType != sectionRow; }
    juce::String getUniqueName() const override             { return getTabInfo() != nullptr ? getTabInfo()->displayName : juce::String(); }
    juce::String getTooltip() const override;
    void paintItem (juce::Graphics&, int width, int height) override;
    void itemClicked (const juce::MouseEvent&) override;
    void itemDoubleClicked (const juce::MouseEvent&) override {}
    void itemOpennessChanged (bool isNowOpen) override;
    void itemSelectionChanged (bool isNowSelected) override;

protected:
    int getShownHeight() const override;
    std::unique_ptr<juce::Component> createItemComponent() override;

private:
    void addRootRows();

    MainGroupTreeItemComp* section = nullptr;               // owned by the base
};
