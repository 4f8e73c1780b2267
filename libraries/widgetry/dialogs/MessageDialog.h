// Asks or tells the user something.
#pragma once

#include <widgetry/dialogs/TzDialog.h>

namespace Utilities
{
    // Beware: what a caption answers differs from set to set.
    enum ButtonsType
    {
        kButtonsOK,                         // OK 0
        kButtonsOKCancel,                   // OK 1, Cancel 0
        kButtonsYesNo,                      // Yes 1, No 0
        kButtonsYesNoCancel,                // Yes 0, No 1, Cancel 2
        kButtonsOKDontShow,                 // OK 1                           from here on with the check box "Do not show
        kButtonsOKCancelDontShow,           // OK 1, Cancel 0                 this message again."
        kButtonsYesNoDontShow,              // Yes 1, No 0
        kButtonsYesNoCheck,                 // Yes 1, No 0                    the caller's own check box
        kButtonsYesNoCancelDontShow,        // Yes 1, No 2, Cancel 0
        kButtonsRenderAnywayCancel,         // Render Anyway 1, Cancel 0      without a check box
        kButtonsContinueReinstallCancel,    // Continue Installation 1, Reinstall 2, Cancel 0
        kButtonsNextCancel,                 // Next 1, Cancel 0
        kButtonsRetryCancel,                // Retry 1, Cancel 0
        kButtonsYesNoClicked,               // Yes 1, No 0                    Return means "No": "Yes" may replace files, or give them away
        kButtonsYesNoCancelClicked          // Yes 1, No 2, Cancel 0          the same
    };

    // Any thread: a worker waits for the answer, and takes that of Escape when it is told to end meanwhile.
    int showErrorMessageDialog (const juce::String& title, const juce::String& message, ButtonsType = kButtonsOK,
                                bool* checkBoxState = nullptr, const juce::String& checkBoxCaption = {}, int width = -1, int height = -1);

    // Message thread: what went well or is good to know, without the warning sign of the other messages.
    void tellSuccess (const juce::String& message);

    // Message thread: the same for a dialog to which the caller has added a picture, a link or a list of its own.
    int showMessageIn (TzDialog&, const juce::String& message, ButtonsType = kButtonsOK);
}
