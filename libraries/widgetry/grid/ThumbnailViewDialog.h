// Asks how a browser lays out its thumbnails.
#pragma once

#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/grid/ThumbnailView.h>
#include <widgetry/values/KvDraggableLabel.h>

// The controls are the only state that changes: nothing is written back to the caller's view, and
// getView() works out a new one at each call.
class RUiBrowserCustomizationDialog : public DialogContent
{
public:
    using View = ThumbnailView;

    explicit RUiBrowserCustomizationDialog (const View&, bool offersIconsOnMouseOver = true);
    static std::optional<View> show (const View&, bool offersIconsOnMouseOver = true);    // modal; nothing when it was cancelled

    View getView() const;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    // Has to run after each change of the radio buttons, also one made without notification.
    void enableNumbers();

    // A copy, so the caller's view needn't outlive the dialog.
    const View before;
    FormCheckButton sizeFixed { "Set Thumbnail Size to" }, countFixed { "No. of Thumbnails" };
    KvDraggableLabel size, cells, gap;
    FormCheckButton names { "Display File Name" }, iconsOnMouseOver { "Show icons only on mouse over" };
};
