#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include <juce_gui_basics/juce_gui_basics.h>
#include <toolkit/ClickOrder.h>
#include <poll.h>

static juce::int64 rounds = 0, roundOfAnswer = 0;    // of messages and events

// The wheel has buttons, too.
static bool isClick (const XEvent& event)    { return event.xbutton.button <= Button3; }

// In the first round after an answer the messages arrive, and a dialog gives it back at the end of that.
bool ClickOrder::mustWait (const void* event)
{
    const auto& next = *static_cast<const XEvent*> (event);
    return next.type == ButtonPress && isClick (next) && rounds < roundOfAnswer + 2;
}

void ClickOrder::wasHandled (const void* event)
{
    const auto& last = *static_cast<const XEvent*> (event);

    if (last.type == KeyRelease || (last.type == ButtonRelease && isClick (last)))
        roundOfAnswer = rounds;
}

// Events that wait in the X library's own queue, because a call for something else has read them from the connection.
static bool hasReadEvents (int connection)
{
    const auto* system = juce::XWindowSystem::getInstanceWithoutCreating();
    auto* display = system != nullptr ? system->getDisplay() : nullptr;

    if (display == nullptr)
        return false;

    auto* x = juce::X11Symbols::getInstance();

    if (x->xConnectionNumber (display) != connection)
        return false;

    const juce::XWindowSystemUtilities::ScopedXLock lock;
    return x->xEventsQueued (display, QueuedAlready) > 0;
}

// JUCE only listens to the connection. After each window that closes, such events would wait for the next movement of the mouse,
// among them the request to paint what it had covered. With this answer JUCE fetches them.
extern "C" int toolkit_poll (pollfd* files, nfds_t count, int timeout)
{
    rounds += timeout == 0;

    auto* const end = files + count;
    auto* const waiting = std::find_if (files, end, [] (const pollfd& file) { return hasReadEvents (file.fd); });
    const int ready = poll (files, count, waiting != end ? 0 : timeout);

    if (waiting == end || ready < 0 || std::exchange (waiting->revents, waiting->revents | POLLIN) != 0)
        return ready;

    return ready + 1;
}
