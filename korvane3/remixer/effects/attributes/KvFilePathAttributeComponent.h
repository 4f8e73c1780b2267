// Edits a parameter that names a file.
#pragma once

#include <korvane3/remixer/effects/attributes/AttributeRow.h>
#include <widgetry/buttons/KvImageToggleButton.h>

// Pairs a browse button with a caption: the button opens a file chooser, whose result goes into
// the attribute and onto the caption.
class KvFilePathAttributeComponent : public AttributeRow
{
public:
    explicit KvFilePathAttributeComponent (Attribute&);

    void loadDataFromEngine() override;

private:
    void choose();
    void placeControls (juce::Rectangle<int>) override;

    KvImageToggleButton browseButton { "Select Overlay" };
    SkinCaption fileLabel { {} };
};
