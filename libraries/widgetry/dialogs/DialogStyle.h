// How a program's dialogs look and behave. The main program's are the rule; a companion says at its start what is different there.
// Message thread.
#pragma once

#include <toolkit/toolkit.h>

struct DialogStyle
{
    bool staysInFront = false;       // nobody would look for them behind the main window
    bool titleStandsLeft = false;    // in the title bar, above a line

    static DialogStyle& get()
    {
        static DialogStyle style;
        return style;
    }
};
