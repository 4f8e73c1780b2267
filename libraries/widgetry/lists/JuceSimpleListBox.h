// A JuceListBox whose rows are painted by paintListBoxItem(), and can be clicked, dragged and have tool tips.
#pragma once

#include <widgetry/lists/JuceListBox.h>

class JuceSimpleListBox : public JuceListBox
{
public:
    using JuceListBox::JuceListBox;

protected:
    void paintListBoxItem (int row, juce::Graphics&, int width, int height, bool isSelected) override = 0;
    virtual juce::String getTooltipAt (int row, juce::Point<int> placeInRow)    { return getTooltipForRow (row); }
    virtual bool isLinkAt (int row, juce::Point<int> placeInRow)                { return false; }       // shows the pointing hand

private:
    class RowComponent;
    std::unique_ptr<juce::Component> createRowComponent() override;
    void updateRowComponent (juce::Component&, int row, bool isSelected) override;
};
