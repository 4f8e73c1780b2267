// A cell of Animbench: sets look like folders, and marks say what an element comes with and how it moves.
#pragma once

#include <korvane3/products/kit/FolderCell.h>

class KvAbkCell : public FolderCell
{
public:
    using FolderCell::FolderCell;

    juce::String getCaption() const override;
    std::vector<Mark> getMarks() const override;
    juce::Colour getCellColour() const override;
};
