/*
 * Tries a connection to the X server that DISPLAY names, then closes it.
 */
#include <platform/System.h>
#include <X11/Xlib.h>

namespace desktop
{
    bool hasDisplay()
    {
        auto* display = XOpenDisplay (nullptr);

        if (display == nullptr)
            return false;

        XCloseDisplay (display);
        return true;
    }
}
