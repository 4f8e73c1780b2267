// A parameter with further rows below its name, which fold away: each a caption and a control.
#pragma once

#include <korvane3/remixer/effects/PanelButtons.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>

class FoldingAttributeRow : public AttributeRow
{
public:
    FoldingAttributeRow (Attribute&, bool isOpen);

    int getComponentHeight() const override;
    void setUIStateInfo (K4UIStateInfo&) override;
    void paint (juce::Graphics&) override;

protected:
    void addDetail (const char* caption, juce::Component& control, int width = 0);    // without a width it fills the column
    void placeControls (juce::Rectangle<int> column) override;

    static constexpr int gap = 3;

private:
    struct Detail
    {
        std::unique_ptr<SkinCaption> caption;
        juce::Component* control;
        int width;
    };

    FoldButton foldButton { "toggleAttributes" };
    std::vector<Detail> details;
    K4UIStateInfo* uiState = nullptr;
};
