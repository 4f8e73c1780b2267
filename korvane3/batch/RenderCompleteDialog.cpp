/*
 * Shows a message with a box that is ticked at first, and returns whether the user confirmed with
 * the tick still set.
 */
#include <korvane3/batch/RenderCompleteDialog.h>
#include <widgetry/dialogs/TzDialog.h>

// Escape only closes it.
class RenderCompleteDialog : public TzDialog
{
public:
    RenderCompleteDialog() : TzDialog (InfoDialog) {}

    bool keyPressed (const juce::KeyPress& key) override
    {
        if (key != juce::KeyPress::escapeKey)
            return TzDialog::keyPressed (key);

        // 0 makes the answer false, whatever the tick says.
        exitModalState (0);
        return true;
    }
};

bool showRenderCompleteDialog (const juce::String& text, const juce::String& folderText)
{
    RenderCompleteDialog dialog;
    dialog.body.textColour = SkinColour::SettingsHeaderTextColour;
    dialog.body.setMessage (text);
    dialog.body.addCheckButton (folderText, true);
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    // The dialog lives on the stack, so its tick can still be read after run has returned.
    return dialog.run (390, 140) != 0 && dialog.body.getCheckButtonStatus();
}
