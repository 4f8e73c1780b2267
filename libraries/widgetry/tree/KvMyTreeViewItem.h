// A row of a tree, with the rows below it. Derived classes say what it shows and what a click on it does.
#pragma once

#include <toolkit/toolkit.h>

class KvMyTreeView;

class KvMyTreeViewItem
{
public:
    KvMyTreeViewItem() = default;
    virtual ~KvMyTreeViewItem();

    //---- What a row says about itself

    virtual bool mightContainSubItems() const = 0;                 // shows the box that opens and closes it
    // The row's name among its siblings. Rows without one don't remember that they are open.
    virtual juce::String getUniqueName() const                     { return {}; }
    virtual int getItemWidth() const                               { return -1; }    // -1: as wide as the view
    virtual int getItemHeight() const                              { return 20; }    // 0 hides the row
    virtual int getIndentX() const;                                                  // where its content begins

    virtual juce::String getTooltip() const                        { return {}; }

    virtual void paintItem (juce::Graphics&, int width, int height) {}
    virtual void paintUnderMouse (juce::Graphics&, int width, int height);           // over that, unless it is selected
    virtual void itemClicked (const juce::MouseEvent&) {}          // relative to the row's content
    virtual void itemDoubleClicked (const juce::MouseEvent&);      // opens or closes it
    virtual void returnKeyPressed()                                { setOpen (! isOpen()); }
    virtual void itemOpennessChanged (bool isNowOpen) {}
    virtual void itemSelectionChanged (bool isNowSelected) {}
    virtual void lookAndFeelChangedForItem() {}

    // Stands in the row instead of its painting. Made at the latest when the row comes into view, it lives as long as the item.
    juce::Component* getItemComponent();

    //---- The rows below it

    template <typename Item>
    Item& addSubItem (std::unique_ptr<Item> item, int index = -1)  // -1: below the others
    {
        auto& added = *item;
        insert (std::move (item), index);
        return added;
    }

    std::unique_ptr<KvMyTreeViewItem> removeSubItem (int index);   // null when there is none
    void clearSubItems();

    int getNumSubItems() const                                     { return (int) subItems.size(); }
    KvMyTreeViewItem* getSubItem (int index) const;                // null when there is none
    KvMyTreeViewItem* getParentItem() const                        { return parentItem; }
    KvMyTreeViewItem& getTopLevelItem();
    KvMyTreeView* getOwnerView() const                             { return ownerView; }
    bool isLastOfSiblings() const;
    void treeHasChanged();                                         // a height or width is another than before

    //---- State

    bool isOpen() const;
    void setOpen (bool);
    bool isSelected() const                                        { return selected; }
    void setSelected (bool shouldBeSelected, bool deselectOtherItemsFirst);
    void setLinesDrawnForSubItems (bool b)                         { drawLinesInside = b; }

    // For derived classes whose sub-items begin elsewhere.
    int getStartXForSubitem() const                                { return startXForSubitem; }
    void setStartXForSubitem (int x)                               { startXForSubitem = x; }

    // Which rows are open, from here down; null when nobody decided it.
    std::unique_ptr<juce::XmlElement> createXmlOpenness() const;
    void restoreFromXml (const juce::XmlElement&);

    // Raised while the mouse selects a row.
    static inline bool selectingByMouse = false;

protected:
    virtual std::unique_ptr<juce::Component> createItemComponent()    { return nullptr; }

private:
    friend class KvMyTreeView;
    friend class KvMyTreeViewContentComponent;

    void insert (std::unique_ptr<KvMyTreeViewItem>, int index);
    void setOwnerView (KvMyTreeView*);
    int updatePositions (int top);                                 // returns the width that it and the rows below it need
    int getBottom() const                                          { return y + totalHeight; }
    KvMyTreeViewItem* findItemAt (int yToFind);
    KvMyTreeViewItem* getNextVisibleItem() const;
    void visit (const std::function<void (KvMyTreeViewItem&)>&);   // this one and all below it

    KvMyTreeView* ownerView = nullptr;
    KvMyTreeViewItem* parentItem = nullptr;
    std::vector<std::unique_ptr<KvMyTreeViewItem>> subItems;
    std::unique_ptr<juce::Component> component;
    int y = 0, itemHeight = 0, totalHeight = 0;                    // of the last layout; the total is with the open rows below it
    int startXForSubitem = 0;
    std::optional<bool> openness;                                  // none: as the view's other rows
    bool selected = false, drawLinesInside = true;

    JUCE_DECLARE_WEAK_REFERENCEABLE (KvMyTreeViewItem)
    JUCE_DECLARE_NON_COPYABLE (KvMyTreeViewItem)
};
