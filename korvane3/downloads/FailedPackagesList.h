// Packages that could not be installed, one a row. The folder in front of each shows it in the file manager.
#pragma once

#include <toolkit/toolkit.h>

class TzDTableListBoxModel : public juce::TableListBoxModel
{
public:
    explicit TzDTableListBoxModel (std::vector<juce::File> files) : packages (std::move (files)) {}

    void addColumns (juce::TableHeaderComponent&) const;

    int getNumRows() override                       { return (int) packages.size(); }
    void paintRowBackground (juce::Graphics&, int row, int width, int height, bool isSelected) override;
    void paintCell (juce::Graphics&, int row, int column, int width, int height, bool isSelected) override;
    juce::Component* refreshComponentForCell (int row, int column, bool isSelected, juce::Component* existing) override;
    juce::String getCellTooltip (int row, int column) override;

private:
    enum Column : int { folder = 1, path };

    const std::vector<juce::File> packages;
};
