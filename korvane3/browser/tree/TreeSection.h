// A section of the product tree: its heading, and while it is open a tree of its own with the section's lines.
#pragma once

#include <korvane3/browser/tree/ProductTree.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>

class MainGroupTreeItemComp : public juce::Component
{
public:
    static constexpr int headingHeight = 35;

    explicit MainGroupTreeItemComp (KvProductTreeItem& row);

    KvProductTreeItem* GetRootItem()    { return &rootItem; }
    KvProductTreeItem& getRow()         { return row; }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    KvProductTreeItem& row;
    KvProductTreeItem rootItem;
    KvVolumeTreeView tree;
};
