// Shows one row: builds its widgets, lays them out and paints it. What the user does goes to the view. In a form there is none, and
// clicks beside the widgets go to what lies below.
#pragma once

#include <triadframe/view/K4ResizerBar.h>
#include <triadframe/view/RowWidgets.h>

class ViewRenderer;

class CombinationHolderComp : public juce::Component, public juce::DragAndDropTarget
{
public:
    CombinationHolderComp (Combination&, ViewRenderer*);
    ~CombinationHolderComp() override;

    Combination& GetCombination() const     { return *row; }
    void UpdateWidgetsFromData();           // in place
    juce::Component* GetComponentForUID (juce::int64 widgetId) const;
    void select (juce::ModifierKeys, bool keepsSelection);      // as a click does
    void setHighlighted (bool);             // the keys of the tree have come here

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override      { UpdateWidgetsFromData(); }
    bool keyPressed (const juce::KeyPress&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDragEnter (const SourceDetails&) override;
    void itemDragExit (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

private:
    struct Built
    {
        WidgetProperties& properties;
        int column;
        RowWidget widget;
    };

    void layOutColumn (int column, juce::Rectangle<int> area);
    void addResizerBar();
    bool send (juce::int64 id, K4TimeLineUIMessage);

    const Combination::Ptr row;
    ViewRenderer* const view;
    std::vector<Built> widgets;
    std::unique_ptr<K4ResizerBar> resizerBar;
    int heightAtDragStart = 0;
    bool isDragging = false, isDropTarget = false, isHighlighted = false;
};
