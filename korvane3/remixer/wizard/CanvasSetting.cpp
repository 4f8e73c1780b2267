/*
 * Lets the user edit the canvas of a wizard's item through rows of controls, with an optional box
 * that takes the size from the source instead. The rows and the box change the item's settings,
 * and refresh() reads both back from there. The box locks the rows while it's on.
 */
#include <korvane3/remixer/wizard/CanvasSetting.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>

static constexpr int boxHeight = 22;

CanvasSetting::CanvasSetting (KvBatchItemDS& item, const juce::String& nameOfLine, bool offersBox)
    : WizardPanel ("Canvas Settings", "Choose/Edit Canvas dimensions for your " + nameOfLine),
      video (dynamic_cast<KvVideoItemSettings&> (*item.itemSettings)), offersSourceResolution (offersBox)
{
    foldBelowFirstRow();
    setControlsLeft (124);
    rows.setItem (&item);
    rows.onChange = [this] (CanvasRows::Change)
    {
        juce::Logger::writeToLog ("\t CANVAS VIDEO PRESET  =  " + video.videoPreset);
        onChange();
    };

    sourceResolution.onClick = [this]
    {
        if (sourceResolution.getToggleState())
            rows.useSourceResolution();
        else
            rows.leaveSourceResolution();

        // Locks or frees the rows according to what the item now holds.
        refresh();
    };

    addChildComponent (sourceResolution);
    sourceResolution.setVisible (offersSourceResolution);
}

int CanvasSetting::getNeededHeight() const    { return WizardPanel::getNeededHeight() + (offersSourceResolution ? boxHeight : 0); }

void CanvasSetting::refresh()
{
    rows.update();
    // Without the box the rows stay usable even if the item has the flag set, as the user couldn't
    // clear it here.
    rows.setEnabled (! (offersSourceResolution && video.useSourceResolution), true);
    sourceResolution.setToggleState (video.useSourceResolution, juce::dontSendNotification);
}

// The box is seen while the rows are folded too: it says why the presets can't be chosen.
void CanvasSetting::resized()
{
    WizardPanel::resized();

    if (offersSourceResolution)
    {
        auto area = table.getBounds();
        // The strip comes off the table's bottom after the base class's layout: a table 100 high
        // keeps 78. getNeededHeight() asks for the same 22 more.
        sourceResolution.setBounds (area.removeFromBottom (boxHeight));
        table.setSize (area.getWidth(), area.getHeight());
    }
}
