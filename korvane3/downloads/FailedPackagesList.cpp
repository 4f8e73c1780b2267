/*
 * Fills a table whose first column holds a button for each package and whose second is painted as
 * text. The table asks for cells by row and column; paintCell leaves the button column alone, and
 * refreshComponentForCell makes components for that column only. Both check the row against the
 * list before they read it.
 */
#include <korvane3/downloads/FailedPackagesList.h>
#include <platform/desktop/Documents.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/PathText.h>

void TzDTableListBoxModel::addColumns (juce::TableHeaderComponent& header) const
{
    header.addColumn ({}, folder, 30, 30, 30);
    header.addColumn ("Corrupted Files", path, 360);
    header.setStretchToFitActive (true);
}

void TzDTableListBoxModel::paintRowBackground (juce::Graphics& g, int, int, int, bool)
{
    g.fillAll (SkinSelector::getSkinInstance().getBrowserBackgroundColour());
}

void TzDTableListBoxModel::paintCell (juce::Graphics& g, int row, int column, int width, int height, bool)
{
    if (! juce::isPositiveAndBelow (row, getNumRows()) || column == folder)
        return;

    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (13));
    // The text starts 4 pixels in and is shortened to leave 4 at the end: a cell 360 wide gives
    // the path 352.
    g.drawText (shortenPath (packages[(size_t) row].getFullPathName(), g.getCurrentFont(), width - 8), 4, 0, width - 4, height,
                juce::Justification::centredLeft);
}

juce::Component* TzDTableListBoxModel::refreshComponentForCell (int row, int column, bool, juce::Component* existing)
{
    // The table hands over the old component, which is deleted on every way out. A new button is
    // made each time, as the old one may belong to another row's package.
    const std::unique_ptr<juce::Component> old (existing);

    if (column != folder || ! juce::isPositiveAndBelow (row, getNumRows()))
        return nullptr;

    auto button = std::make_unique<KvImageToggleButton> ("Show");
    button->setImages ({ "Browse_button_normal.png"_skin, "Browse_button_over.png"_skin });
    button->setClickingTogglesState (false);
    button->setTooltip (getCellTooltip (row, column));
    button->onClick = [package = packages[(size_t) row]] { desktop::reveal (package); };
    return button.release();
}

juce::String TzDTableListBoxModel::getCellTooltip (int row, int column)
{
    return column == folder ? "Show in the file manager"
         : juce::isPositiveAndBelow (row, getNumRows()) ? packages[(size_t) row].getFullPathName() : juce::String();
}
