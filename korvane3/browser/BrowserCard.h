// The card of the main window on which the user browses the catalog: product tree, items, and batch list side by side.
#pragma once

#include <korvane3/browser/BrowserPanel.h>
#include <korvane3/browser/ProductTreePanel.h>
#include <widgetry/layout/KvCardLayout.h>
#include <widgetry/layout/KvStretchableLayoutResizerBar.h>
#include <widgetry/lists/KeyboardKeepingDragContainer.h>

class KvBrowserCard : public KvCard, public KeyboardKeepingDragContainer
{
public:
    KvBrowserCard();
    ~KvBrowserCard() override;

    void cardShown() override;
    void cardUnload() override                  { rightView.cleanUp(); }
    void eventOccurred (int event) override;

    void resized() override;

private:
    bool shouldDropFilesWhenDraggedExternally (const juce::DragAndDropTarget::SourceDetails&, juce::StringArray& files,
                                               bool& canMoveFiles) override;
    void clearBrowser();
    void showPage (bool folderSelected);

    KvBrowserLeftView leftView;
    KvBrowserRightView rightView;
    KvStretchableLayoutResizerBar treeResizerBar, batchResizerBar;
};
