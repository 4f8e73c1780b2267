// The layouts as thumbnails, below a box that says which of them are shown. A double click opens a folder.
#pragma once

#include <korvane3/products/cutouts/uncalled/CTALayoutsModel.h>
#include <widgetry/grid/RUiBrowserListBox.h>

class CTALayoutsChooser : public juce::Component
{
public:
    CTALayoutsChooser();

    void SetActiveTypeFace (const juce::String&);
    void RefreshComponent();
    bool ShouldPreserveFont() const                          { return preserveFont.getToggleState(); }

    std::function<void (const juce::File&)> onPicked;        // no file: a folder, or the box beside it was clicked

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void show();
    void chosen (int index, RUiBrowserListBox::Choice);

    CTALayoutsModel model;
    RUiBrowserListBox grid;
    juce::ComboBox lister { "Font Lister" };
    juce::ToggleButton preserveFont { "Preserve Used Font" };
};
