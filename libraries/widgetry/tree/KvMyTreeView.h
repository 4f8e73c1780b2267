// Shows rows that open and close in a scrolling area. One row is selected at a time, by mouse or keyboard. Only rows in view are
// painted or have a visible component.
#pragma once

#include <widgetry/tree/KvMyTreeViewItem.h>

class KvMyTreeView : public juce::Component, juce::AsyncUpdater
{
public:
    KvMyTreeView();
    ~KvMyTreeView() override;

    void setRootItem (KvMyTreeViewItem*);              // not owned
    KvMyTreeViewItem* getRootItem() const              { return rootItem; }
    void setRootItemVisible (bool);                    // hidden, it is always open
    void setDefaultOpenness (bool);                    // of rows that nobody opened or closed
    bool areItemsOpenByDefault() const                 { return defaultOpenness; }
    void setIndentWidth (int);                         // of each level; 0 leaves no room for lines and boxes
    int getIndentWidth() const                         { return indentWidth; }
    void setBackgroundColour (juce::Colour);
    void setKeepsRoomForScrollBar (bool);              // so that rows are equally wide with and without it

    int getNumSelectedItems() const                    { return (int) getSelectedItems().size(); }
    KvMyTreeViewItem* getSelectedItem (int index) const;
    void clearSelectedItems();

    void moveSelectedRow (int delta);
    void scrollToKeepItemVisible (KvMyTreeViewItem*);
    juce::Rectangle<int> getPlaceInView (const KvMyTreeViewItem&) const;
    juce::Viewport& getViewport()                      { return viewport; }

    // Which rows are open, and perhaps how far it is scrolled; null when there is nothing to tell. Nothing in the program calls these.
    std::unique_ptr<juce::XmlElement> getOpennessState (bool alsoIncludeScrollPosition) const;
    void restoreOpennessState (const juce::XmlElement&);

    // Lays the rows out anew, once for all changes until then.
    void itemsChanged();

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override;
    void enablementChanged() override                  { repaint(); }
    void focusGained (FocusChangeType) override        { repaint(); }
    void focusLost (FocusChangeType) override          { repaint(); }
    bool keyPressed (const juce::KeyPress&) override;

private:
    friend class KvMyTreeViewContentComponent;
    struct TreeViewport : juce::Viewport
    {
        explicit TreeViewport (KvMyTreeView& v) : view (v) {}
        bool keyPressed (const juce::KeyPress&) override                  { return false; }     // they move the selection
        void visibleAreaChanged (const juce::Rectangle<int>&) override    { view.placeComponents(); }
        KvMyTreeView& view;
    };

    void handleAsyncUpdate() override                  { updateLayout(); }
    void updateLayout();
    void placeComponents();
    void reopenRoot();
    std::vector<KvMyTreeViewItem*> getVisibleRows() const;
    std::vector<KvMyTreeViewItem*> getSelectedItems() const;
    juce::Rectangle<int> getPlaceOf (const KvMyTreeViewItem&) const;      // of its content, in the scrolled area

    std::unique_ptr<juce::Component> content;
    TreeViewport viewport { *this };
    KvMyTreeViewItem* rootItem = nullptr;
    int indentWidth = 0;
    juce::Colour backgroundColour;
    bool defaultOpenness = false, rootItemVisible = true, needsLayout = true, keepsRoomForScrollBar = false;
};
