// Asks how the library browser lays out the thumbnails of the line in view.
#pragma once

#include <korvane3/preferences/GeneralPreferences.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/values/KvDraggableLabel.h>

class RUiBrowserCustomizationDialog : public DialogContent
{
public:
    using View = GeneralPreferences::ThumbnailView;

    explicit RUiBrowserCustomizationDialog (const View&);
    static std::optional<View> show (const View&);    // modal; nothing when it was cancelled

    View getView() const;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void enableNumbers();

    const View before;
    CheckButton sizeFixed { "Set Thumbnail Size to" }, countFixed { "No. of Thumbnails" };
    KvDraggableLabel size, cells, gap;
    CheckButton names { "Display File Name" }, iconsOnMouseOver { "Show icons only on mouse over" };
};
