// The buttons on the cell of a TrueType font: one shows it, and one installs it for the user's other programs while they lack it.
#pragma once

#include <widgetry/grid/RUiThumbnailCell.h>

void addFontMarks (std::vector<RUiThumbnailCell::Mark>&, const juce::File& font, const juce::String& name);    // no file: none
