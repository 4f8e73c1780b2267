// Shows a model's rows as a scrolling tree, with some fixed rows above it, and takes what is done in them to the controller.
#pragma once

#include <triadframe/Controller.h>
#include <triadframe/view/MVCTreeItem.h>

class ViewRenderer : public juce::Component, public K4Observer, juce::AsyncUpdater
{
public:
    ViewRenderer (Combination* mainRow, Combination* compositeLayerRow, Controller&, MvcViewType);
    ~ViewRenderer() override;

    const MvcViewType viewType;

    void UpdateObserver (const K4UIActionInfo&) override;
    void releaseRows();                             // it stays empty
    bool hasRows() const                            { return mainRow != nullptr; }    // for tests
    int getNeededHeight() const;                    // at which nothing scrolls

    std::function<void()> onHeightChange;
    std::function<void()> onRowsReleased;           // in the middle of the model's change: no time to ask it anything

    MVCTreeView& getTree()                          { return tree; }
    CombinationHolderComp* getHolderOf (const Combination&);    // for tests; null for a row of another view

    //---- For the rows
    bool DoActionForWidget (K4TimeLineUIMessage);
    void PerformUIOperation (const CombinationInfo&);
    bool keyPressedOn (Combination&, const juce::KeyPress&, bool hasFocusItself);
    void rowClicked (const Combination&);           // the keys go on from there
    void setOpen (Combination&, bool);
    void takeKeys (bool withDelete);                // unless a row has them. Delete may be meant for the control that was used
    bool isTakingKey() const                        { return takesKey; }

    void resized() override;

private:
    struct Tree : MVCTreeView
    {
        explicit Tree (ViewRenderer& v) : view (v) {}
        bool keyPressed (const juce::KeyPress&) override;
        void focusLost (FocusChangeType) override;
        ViewRenderer& view;
        bool takesDelete = true;
    };

    void RecreateTreeView();
    void RefreshCombination (juce::int64 rowId);
    void showRow (juce::int64 rowId);
    void handleAsyncUpdate() override               { droppedItems.clear(); droppedHolders.clear(); }

    juce::WeakReference<Controller> controller;
    Combination::Ptr mainRow;
    Tree tree { *this };
    std::unique_ptr<MVCTreeItem> rootItem;
    std::vector<std::unique_ptr<CombinationHolderComp>> headerHolders;

    // A row may go because of its own message, which is still under way.
    MVCTreeItem::Dropped droppedItems;
    std::vector<std::unique_ptr<CombinationHolderComp>> droppedHolders;

    int lastHeight = 0;
    bool takesKey = false;
};
