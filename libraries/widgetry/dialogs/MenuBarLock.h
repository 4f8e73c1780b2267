// Locks the menus for one modal run. They stay locked when they were before. Message thread.
#pragma once

#include <widgetry/ProgramState.h>

class MenuBarLock
{
public:
    MenuBarLock() : wasEnabled (ProgramState::get().menuBarEnabled)    { ProgramState::get().setMenuBarEnabled (false); }
    ~MenuBarLock()                                                     { ProgramState::get().setMenuBarEnabled (wasEnabled); }
    JUCE_DECLARE_NON_COPYABLE (MenuBarLock)

private:
    const bool wasEnabled;
};
