#include <korvane3/batch/RenderCompleteDialog.h>
#include <widgetry/dialogs/TzDialog.h>

bool showRenderCompleteDialog (const juce::String& text, const juce::String& folderText)
{
    TzDialog dialog (InfoDialog);
    dialog.body.setMessage (text);
    dialog.body.addCheckButton (folderText, true);
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
    return dialog.run() != 0 && dialog.body.getCheckButtonStatus();    // 0: the program ended
}
