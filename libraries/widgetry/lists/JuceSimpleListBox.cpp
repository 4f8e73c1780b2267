/*
 * Supplies rows that pass painting, tool tips, links and clicks on to the list. A press on an
 * unselected row selects it at once; on a selected one the selection waits for mouseUp(), and is
 * dropped if a drag has begun by then. A disabled list gets neither clicks nor drags from its
 * rows.
 */
#include <widgetry/lists/JuceSimpleListBox.h>

class JuceSimpleListBox::RowComponent : public juce::Component, public juce::TooltipClient
{
public:
    explicit RowComponent (JuceSimpleListBox& l) : list (l)    { setRepaintsOnMouseActivity (true); }

    // The list reuses a component for other rows as it scrolls, so the number is valid only until
    // the next update.
    void update (int newRow, bool isNowSelected)
    {
        row = newRow;
        isSelected = isNowSelected;
        repaint();
    }

    void paint (juce::Graphics& g) override
    {
        list.paintListBoxItem (row, g, getWidth(), getHeight(), isSelected);

        if (isMouseOver() && ! isSelected && list.isEnabled())
            g.fillAll (juce::Colours::white.withAlpha (0.05f));
    }

    juce::String getTooltip() override    { return list.getTooltipAt (row, getMouseXYRelative()); }

    void mouseMove (const juce::MouseEvent& e) override
    {
        // Set again at each move, since a link may fill only part of the row.
        setMouseCursor (list.isLinkAt (row, e.getPosition()) ? juce::MouseCursor::PointingHandCursor : juce::MouseCursor::NormalCursor);
    }

    // A press on a selected row may begin a drag of all of them, so it selects only when it's let go. A menu is for all of them, too.
    void mouseDown (const juce::MouseEvent& e) override
    {
        isDragging = false;
        // With rows 2 to 4 selected, a plain press on 3 waits, while a press for the menu is
        // reported at once and leaves all three selected.
        isClickToCome = isSelected && ! e.mods.isPopupMenu();

        if (! isSelected)
            click (e, false);
        else if (! isClickToCome && list.isEnabled())
            list.listBoxItemClicked (row, e);
    }

    void mouseDrag (const juce::MouseEvent& e) override
    {
        const auto rows = list.getSelectedRows();

        // Drag events keep coming while the mouse moves; isDragging lets one press start one drag.
        if (isDragging || rows.isEmpty() || ! list.isEnabled() || ! e.mouseWasDraggedSinceMouseDown())
            return;

        const auto description = list.getDragSourceDescription (rows);
        auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this);

        // An empty description means that these rows can't be dragged. isDragging stays false, so
        // letting go still counts as a click.
        if (description.toString().isEmpty() || container == nullptr)
            return;

        isDragging = true;
        int x = 0, y = 0;
        const auto image = list.createSnapshotOfRows (rows, x, y);
        // Where the picture lies as seen from the mouse. With its corner at (0, 40) in the list
        // and the mouse at (30, 50) this is (-30, -10), and the rows don't jump when the drag
        // starts.
        const auto offset = juce::Point<int> (x, y) - e.getEventRelativeTo (&list).getPosition();
        // The list is named as the source, not this component, which may stand for another row
        // before the drop.
        container->startDragging (description, &list, image, false, &offset, &e.source);
    }

    void mouseUp (const juce::MouseEvent& e) override
    {
        if (isClickToCome && ! isDragging)
            click (e, true);
    }

    void mouseDoubleClick (const juce::MouseEvent& e) override
    {
        if (list.isEnabled())
            list.listBoxItemDoubleClicked (row, e);
    }

private:
    void click (const juce::MouseEvent& e, bool isMouseUp)
    {
        if (! list.isEnabled())
            return;

        const SafePointer<juce::Component> stillThere (this);         // the selection may change the rows
        // update() may give this component another number during the selection, so the one that
        // was clicked is kept.
        const int clicked = row;
        // On release a plain click on one of several selected rows narrows the selection to it: of
        // 2 to 4, only 3 stays.
        list.selectRowsBasedOnModifierKeys (row, e.mods, isMouseUp);

        // This call comes last because it may delete the list, and this row with it.
        if (stillThere != nullptr)
            list.listBoxItemClicked (clicked, e);
    }

    JuceSimpleListBox& list;
    int row = -1;
    bool isSelected = false, isDragging = false, isClickToCome = false;
};

std::unique_ptr<juce::Component> JuceSimpleListBox::createRowComponent()    { return std::make_unique<RowComponent> (*this); }

void JuceSimpleListBox::updateRowComponent (juce::Component& component, int row, bool isSelected)
{
    // The cast holds because the rows of this list come from createRowComponent() above.
    static_cast<RowComponent&> (component).update (row, isSelected);
}
