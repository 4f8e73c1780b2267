#include <X11/Xlib.h>
#include <dlfcn.h>
#include <cstring>
#include <utility>

static int (*restack) (Display*, Window*, int) = nullptr;

// JUCE hands over the window that is to go behind before the one in front of it, but X takes the first for the one in front. So a
// click beside two dialogs hid the one that waited for an answer behind the other.
static void restackInOrder (Display* display, Window* windows, int)    // JUCE calls it as a function without a result
{
    std::swap (windows[0], windows[1]);
    restack (display, windows, 2);
}

// JUCE looks the functions of the X library up by their names.
extern "C" void* toolkit_dlsym (void* library, const char* name)
{
    auto* found = dlsym (library, name);

    if (found == nullptr || std::strcmp (name, "XRestackWindows") != 0)
        return found;

    restack = reinterpret_cast<decltype (restack)> (found);
    return reinterpret_cast<void*> (restackInOrder);
}
