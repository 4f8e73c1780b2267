/*
 * Makes a list box its own model and fills it with row components from the derived class, which
 * are created once and then updated for whatever row they stand for. Lines, the veil of a disabled
 * list and the focus outline are painted over the rows. Keys are looked at here before the base
 * class gets them.
 */
#include <widgetry/lists/JuceListBox.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

JuceListBox::JuceListBox (const juce::String& name) : ListBox (name, this) {}

juce::Component* JuceListBox::refreshComponentForRow (int row, bool isSelected, juce::Component* existing)
{
    // The list hands over the old component and takes back what is returned. One that is no longer
    // needed, past the last row, is deleted on return.
    std::unique_ptr<juce::Component> component (existing);

    if (row >= getNumRows())
        return nullptr;

    if (component == nullptr)
        component = createRowComponent();

    if (isSelected)
        rowLeftLast = row;

    updateRowComponent (*component, row, isSelected);
    return component.release();
}

void JuceListBox::paintOverChildren (juce::Graphics& g)
{
    const auto& view = *getViewport();
    const auto rows = view.getBounds().withSize (view.getMaximumVisibleWidth(), view.getMaximumVisibleHeight());

    if (header != nullptr)
    {
        // The clip to the rows must end with this block, because the veil below covers the whole
        // list.
        const juce::Graphics::ScopedSaveState saved (g);
        g.reduceClipRegion (rows);
        g.setColour (SkinSelector::getSkinInstance().getBrowserBarLinesColour());

        for (int i = 0; i < header->getNumColumns(); ++i)
            g.fillRect (header->getX() + header->getSplitterXPos (i) + 1, rows.getY(), 1, rows.getHeight());
    }

    if (! isEnabled())
        g.fillAll (findColour (backgroundColourId).withMultipliedAlpha (0.6f));

    ListBox::paintOverChildren (g);
    drawFocusOutline (g, *this, rows);
}

bool JuceListBox::keyPressed (const juce::KeyPress& key)
{
    if (key.isKeyCode (juce::KeyPress::spaceKey) && getLastRowSelected() >= 0)
    {
        spaceBarKeyPressed (getLastRowSelected());
        return true;
    }

    const bool isArrow = key.isKeyCode (juce::KeyPress::upKey) || key.isKeyCode (juce::KeyPress::downKey);

    // With nothing selected an arrow key only restores a selection and doesn't move on. If row 7
    // was the last and 5 rows are left, row 4 is selected.
    if (isArrow && getNumSelectedRows() == 0 && rowLeftLast >= 0 && getNumRows() > 0)
    {
        selectRow (juce::jmin (rowLeftLast, getNumRows() - 1));
        return true;
    }

    return ListBox::keyPressed (key);
}
