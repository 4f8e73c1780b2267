#include <korvane3/downloads/TzDTableListBoxModel.h>
#include <platform/desktop/Documents.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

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
    if (! juce::isPositiveAndBelow (row, getNumRows()))
        return;

    if (column == folder)
    {
        const juce::Image icon = "Browse_button_normal.png"_skin;
        g.drawImageAt (icon, (width - icon.getWidth()) / 2, (height - icon.getHeight()) / 2);
        return;
    }

    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (13));
    g.drawText (packages[(size_t) row].getFullPathName(), 4, 0, width - 4, height, juce::Justification::centredLeft);
}

void TzDTableListBoxModel::cellClicked (int row, int column, const juce::MouseEvent&)
{
    if (column == folder && juce::isPositiveAndBelow (row, getNumRows()))
        desktop::reveal (packages[(size_t) row]);
}

juce::String TzDTableListBoxModel::getCellTooltip (int row, int column)
{
    return column == folder ? "Show in the file manager" : juce::isPositiveAndBelow (row, getNumRows()) ? packages[(size_t) row].getFullPathName() : juce::String();
}
