// Locks the menus for one modal run. They are free when all locks have ended, in whatever order: a dialog may open while a clip plays,
// and a click in it stops the clip. Message thread.
#pragma once

#include <widgetry/ProgramState.h>

class MenuBarLock
{
public:
    MenuBarLock()     { change (1); }
    ~MenuBarLock()    { change (-1); }
    JUCE_DECLARE_NON_COPYABLE (MenuBarLock)

private:
    static void change (int locks)
    {
        auto& state = ProgramState::get();
        const bool wasEnabled = state.isMenuBarEnabled();
        state.menuBarLocks += locks;

        if (state.isMenuBarEnabled() != wasEnabled && state.menuBarLockChanged != nullptr)
            state.menuBarLockChanged();
    }
};
