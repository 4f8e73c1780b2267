// The panel of a wizard with the canvas of its item.
#pragma once

#include <korvane3/remixer/panels/CanvasRows.h>
#include <korvane3/remixer/wizard/WizardPanel.h>
#include <widgetry/buttons/CheckButton.h>

class CanvasSetting : public WizardPanel
{
public:
    CanvasSetting (KvBatchItemDS&, const juce::String& nameOfLine, bool offersSourceResolution = false);

    int getNeededHeight() const override;
    void refresh() override;
    void resized() override;

private:
    // Part of the item given to the constructor, not a copy.
    KvVideoItemSettings& video;
    // Decides three things: whether the box is seen, whether its height is added, and whether the
    // item's flag may lock the rows.
    const bool offersSourceResolution;
    CanvasRows rows { table, true };
    CheckButton sourceResolution { "Always Use Source Resolution" };
};
