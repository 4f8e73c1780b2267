/*
 * Plays the other program in a drag, over a second connection to the same X display. One test
 * offers files and reads the addresses that a receiver would get; the other sends the messages of
 * a drag with text and reads the window's reply. Both sides live in one thread, so while one waits
 * for an answer, test::pumpUntil has to let JUCE handle its events, or none would come.
 */
#include <testkit/TestKit.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>

using juce::File;
using juce::String;

// What another program is given when files are dropped on it.
static String askedByAnotherProgram()
{
    const std::unique_ptr<Display, decltype (&XCloseDisplay)> display (XOpenDisplay (nullptr), &XCloseDisplay);
    const auto atom = [&] (const char* name) { return XInternAtom (display.get(), name, False); };
    const auto window = XCreateSimpleWindow (display.get(), DefaultRootWindow (display.get()), 0, 0, 1, 1, 0, 0, 0);
    XConvertSelection (display.get(), atom ("XdndSelection"), atom ("text/uri-list"), atom ("dropped"), window, CurrentTime);
    // Xlib collects requests, and the wait below doesn't send them by itself on this connection.
    XFlush (display.get());

    XEvent answer {};
    test::pumpUntil ([&] { return XCheckTypedWindowEvent (display.get(), window, SelectionNotify, &answer) != 0; });

    // If no property was written, length stays 0 and data null, and the text is empty.
    Atom type = 0;
    int bits = 0;
    unsigned long length = 0, left = 0;
    unsigned char* data = nullptr;
    XGetWindowProperty (display.get(), window, atom ("dropped"), 0, 9999, False, AnyPropertyType, &type, &bits, &length, &left, &data);
    const auto text = String::fromUTF8 (reinterpret_cast<const char*> (data), (int) length);

    if (data != nullptr)
        XFree (data);

    return text;
}

// Programs read what they get as an address, in which "%2E" is a dot and "?" ends the path.
TEST (DraggedFiles, arriveUnderTheirOwnNames)
{
    juce::Component window;
    window.setBounds (0, 0, 200, 200);
    window.addToDesktop (0);
    window.setVisible (true);

    const juce::StringArray files { "/home/me/Wool 100%.jpg", "/home/me/%2E%2E%2Fletter?.jpg", String::fromUTF8 ("/home/me/Größe #1.png") };
    // Tried again until JUCE accepts the drag, as the new window may not be ready at once.
    ASSERT_TRUE (test::pumpUntil ([&] { return juce::DragAndDropContainer::performExternalDragDropOfFiles (files, false, &window); }));
    // The percent sign is encoded as well, so a "%2E" in a name becomes "%252E" and is read back
    // as the same three characters, not as a dot. Letters beyond ASCII are encoded byte by byte
    // from UTF-8: "ö" gives "%C3%B6". Lines are parted by a carriage return and a line feed, with
    // none after the last.
    EXPECT_EQ (askedByAnotherProgram(), "file:///home/me/Wool%20100%25.jpg\r\n"
                                        "file:///home/me/%252E%252E%252Fletter%3F.jpg\r\n"
                                        "file:///home/me/Gr%C3%B6%C3%9Fe%20%231.png");
}

// Who drags words over the window proposes to move them, and deletes those that are taken.
TEST (DraggedFiles, areOnlyTakenWhereSomethingWantsThem)
{
    juce::Component window;
    window.setBounds (0, 0, 200, 200);
    window.addToDesktop (0);
    window.setVisible (true);

    const std::unique_ptr<Display, decltype (&XCloseDisplay)> display (XOpenDisplay (nullptr), &XCloseDisplay);
    const auto atom = [&] (const char* name) { return (long) XInternAtom (display.get(), name, False); };
    const auto source = XCreateSimpleWindow (display.get(), DefaultRootWindow (display.get()), 0, 0, 1, 1, 0, 0, 0);
    const auto target = (Window) window.getPeer()->getNativeHandle();

    // The first of the five values names the sender, to whom the answer goes. The other four
    // depend on the message.
    const auto send = [&] (const char* message, std::array<long, 4> values)
    {
        XEvent event {};
        event.xclient.type = ClientMessage;
        event.xclient.window = target;
        event.xclient.message_type = (Atom) atom (message);
        event.xclient.format = 32;
        event.xclient.data.l[0] = (long) source;
        std::ranges::copy (values, event.xclient.data.l + 1);
        XSendEvent (display.get(), target, False, NoEventMask, &event);
        XFlush (display.get());
    };

    // The highest byte holds the version of the protocol, 3. The lowest bit is clear, which says
    // that the types named here are all there are.
    send ("XdndEnter", { 3 << 24, atom ("text/plain"), 0, 0 });
    // The place on the screen is packed as x in the upper 16 bits and y in the lower, here 50 and
    // 50, within the window.
    send ("XdndPosition", { 0, 50 << 16 | 50, CurrentTime, atom ("XdndActionMove") });
    XEvent answer {};
    ASSERT_TRUE (test::pumpUntil ([&] { return XCheckTypedWindowEvent (display.get(), source, ClientMessage, &answer) != 0; }, 5000));
    EXPECT_EQ ((long) answer.xclient.message_type, atom ("XdndStatus"));
    // The lowest bit says whether a drop would be taken. This window has nothing that wants one,
    // so it must be 0.
    EXPECT_EQ (answer.xclient.data.l[1] & 1, 0);
}
