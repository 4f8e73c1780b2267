// How a program's dialogs look and behave. The main program's are the rule; a companion says at its start what is different there.
// Message thread.
#pragma once

#include <toolkit/toolkit.h>

struct DialogStyle
{
    bool staysInFront = false;                 // nobody would look for them behind the main window
    bool titleStandsLeft = false;              // in the title bar, above a line
    bool progressCanBeMinimised = false;

    juce::Point<int> picture { 19, 17 };
    int messageHeight = 145, progressWidth = 400;
    int barBesidePicture = 115;
    int textTop = 19, textWithoutPicture = 109;
    float fontHeight = 13;
    int buttonsHigher = 0;                     // than the main program's
    int besideLongCaption = 0;                 // how much wider a button is than a caption that needs more; 0: as little as looks right

    // Those of the companions are a little smaller.
    static DialogStyle ofCompanion()
    {
        return { .picture = { 15, 8 }, .messageHeight = 140, .progressWidth = 390, .barBesidePicture = 105,
                 .buttonsHigher = 1, .besideLongCaption = 40 };
    }

    static DialogStyle& get()
    {
        static DialogStyle style;
        return style;
    }
};
