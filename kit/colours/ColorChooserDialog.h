// Lets the user choose a colour, or one of the stored ones, and store it. With a preview its owner can show the colour while it
// is edited.
#pragma once

#include <kit/colours/ColourSelector.h>
#include <kit/presets/LoadPresetsButton.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/FakeWindow.h>

class ColorChooserDialogContent;

class ColorChooserDialog : public FakeWindow
{
public:
    using Preview = std::function<void (juce::Colour)>;
    explicit ColorChooserDialog (juce::Colour, Preview = nullptr);
    ~ColorChooserDialog() override;

    // None when the user cancelled; the preview has been told the first colour again then.
    std::optional<juce::Colour> showColorDialog();

    // Whether the user wants to see the preview; at first not.
    void setPreviewing (bool);
    bool isPreviewing() const;

private:
    ColorChooserDialogContent& body;
};
