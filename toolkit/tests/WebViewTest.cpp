/*
 * Puts a real browser view on the desktop, loads small hostile or demanding pages into it and
 * checks what they can't do to the program, the user and the machine. A page reports by fetching
 * paths from a WebServer within the test, and the view notes in two lists which addresses it was
 * asked about and which ones were offered for a new window. The tests wait for such signs with
 * pumpUntil, so a forbidden thing is mostly looked for after a sign that the page has tried it.
 * Real clicks come from xdotool at fixed places of the screen, so the tests need an X display on
 * which nothing covers the upper left corner.
 */
#include <testkit/TestKit.h>
#include <testkit/WebServer.h>
#include <toolkit/ReadPages.h>
#include <csignal>
#include <dlfcn.h>
#include <fstream>
#include <X11/Xatom.h>
#include <X11/Xlib.h>

namespace juce { bool juce_handleXEmbedEvent (ComponentPeer*, void*); }

using juce::File;
using juce::String;

// An assignment can't stand by itself outside a function, so it hides in the initialiser of a
// constant that nobody reads. It lets scripts run in the views of these tests, unless a test sets
// the flag again.
[[maybe_unused]] static const bool doScriptsRun = ! (arePagesOnlyRead = false);

// A view with a window of its own that notes what the engine tells it.
struct WebView : juce::WebBrowserComponent
{
    WebView()
    {
        // The place matters: the clicks at 100 100 and 100 50 have to fall within these 200 x 200
        // pixels at the corner of the screen.
        setBounds (0, 0, 200, 200);
        addToDesktop (0);
        setVisible (true);
    }

    bool pageAboutToLoad (const String& url) override            { asked.add (url); return ! url.startsWith ("http://elsewhere"); }
    // Opens nothing; a test sees from the list what a program would have been offered.
    void newWindowAttemptingToLoad (const String& url) override  { opened.add (url); }

    // Both keep the order of arrival and hold repeated addresses again, so their sizes count the
    // calls.
    juce::StringArray asked, opened;
};

// Finds the process that the view has started. The kernel lists children under the thread that
// made them, and the thread whose number equals getpid() is the main one, so a view has to be made
// there. The result is 0 if there is no child; callers must rule that out before they call kill,
// since 0 would signal the test's own process group.
static int processOfTheView()
{
    int process = 0;
    std::ifstream all ("/proc/self/task/" + std::to_string (getpid()) + "/children");

    // A list of "812 815" gives 815. The result changes only after a number was read, so the
    // failed attempt at the end leaves it alone.
    for (int next = 0; all >> next;)    // the newest is the last one
        process = next;

    return process;
}

// Closes the view once while its page keeps asking, and once after its process was killed.
TEST (WebView, closesAtOnceWhateverItsProcessDoes)
{
    for (const bool isDead : { false, true })
    {
        auto view = std::make_unique<WebView>();
        // The timer sends the frame to a new address again and again, and each time the view is
        // asked.
        view->goToURL ("data:text/html,<iframe name=a></iframe><script>setInterval (() => a.location = 'about:blank', 0)</script>");
        ASSERT_TRUE (test::pumpUntil ([&] { return view->asked.size() > 5; }));    // a page that asks without an end
        const int process = processOfTheView();
        ASSERT_GT (process, 0);
        // RTLD_NOLOAD loads nothing: it gives a handle only if the library is in this process
        // already, so a null pointer means that the engine lives elsewhere.
        EXPECT_EQ (dlopen ("libwebkit2gtk-4.0.so", RTLD_LAZY | RTLD_NOLOAD), nullptr) << "its threads would run in this process, too";

        if (isDead)
        {
            // After the pause the next address goes to a process that has ended, so closing must
            // also cope with a connection that nobody reads.
            kill (process, SIGKILL);
            juce::Thread::sleep (100);
            view->goToURL ("about:blank");
        }

        const auto start = juce::Time::getMillisecondCounter();
        view.reset();
        EXPECT_LT (juce::Time::getMillisecondCounter() - start, 3000u);    // on a busy machine
        // Signal 0 sends nothing and only asks whether the process exists. One that has ended
        // exists until its parent collects its status, so this also shows that the view leaves no
        // such remains behind.
        EXPECT_NE (kill (process, 0), 0);
    }
}

// What the engine's window tells arrives as a message of its own, and the view may be gone by then.
TEST (WebView, mayGoRightAfterItWasMoved)
{
    // The first window plays the engine's, the second is the program's window around the view.
    juce::Component engine, frame;

    for (auto* window : { &engine, &frame })
    {
        window->setBounds (0, 0, 99, 99);
        window->addToDesktop (0);
    }

    // The event is made by hand and given straight to the handler, so the view can be destroyed
    // before any message that follows from it is dispatched.
    XEvent moved {};
    moved.type = ConfigureNotify;
    moved.xany.window = (Window) engine.getWindowHandle();
    auto view = std::make_unique<juce::XEmbedComponent> (moved.xany.window);
    frame.addAndMakeVisible (*view);
    // True means that the event was taken as one for this view's window. Without that, the rest
    // would test nothing.
    EXPECT_TRUE (juce::juce_handleXEmbedEvent (nullptr, &moved));
    view.reset();

    // Strings of many sizes fill the memory that the view has just given back. A late message that
    // still used the view would then find letters instead of its old contents.
    std::vector<std::string> others;

    for (std::size_t size = 8; size < 4000; ++size)    // which take its memory
        others.emplace_back (size, 'x');

    // Here a message left over from the event would run. Nothing is compared afterwards: the test
    // passes if this doesn't crash. The strings must still be alive at this point.
    test::pumpPosted();
}

// It reads nothing while its page keeps it busy, and hundreds of answers may be on their way.
TEST (WebView, holdsNobodyUpWhenItsProcessDoesntRead)
{
    WebView view;
    const int process = processOfTheView();
    ASSERT_GT (process, 0);
    // A stopped process still exists and keeps its connections open, but reads nothing from them.
    kill (process, SIGSTOP);

    // The helper waits for at most 200 x 100 ms, which is 20 seconds, and then kills the process.
    // If a call below is stuck in writing, that ends it, so a failure shows as wasHeldUp and not
    // as a test that hangs.
    std::atomic<bool> isOver { false }, wasHeldUp { false };
    std::thread help ([&]
    {
        for (int tenths = 0; tenths < 200 && ! isOver; ++tenths)
            juce::Thread::sleep (100);

        // Noted before the kill, because the kill itself could free the caller and let it set
        // isOver.
        wasHeldUp = ! isOver;
        kill (process, SIGKILL);
    });

    // No messages are dispatched in between, so the calls themselves have to return although
    // nobody reads.
    for (int i = 0; i < 2000; ++i)
        view.goToURL ("about:blank");

    // Set before the join, or the helper would wait out its 20 seconds and report a delay that
    // never was. The join in turn makes sure that wasHeldUp has its final value when it is
    // checked.
    isOver = true;
    help.join();
    EXPECT_FALSE (wasHeldUp);
}

// Loads the same page once only to be read and once with scripts.
TEST (WebView, nothingRunsInAPageThatIsOnlyRead)
{
    // Made first and so destroyed last, it gives the later tests their usual setting back however
    // this one ends.
    const juce::ScopeGuard usual { [] { arePagesOnlyRead = false; } };
    const test::WebServer server ([] (auto&)
    {
        // The engine shows the contents of noscript only where scripts are off. So "/read" proves
        // that they were off and "/run" that they were on, while "/shown" comes in both cases.
        return test::WebServer::Answer { "<!doctype html><script>fetch ('/run')</script><img src=/shown><noscript><img src=/read></noscript>" };
    });

    // The order matters: one server notes the requests of both rounds, and a "/run" from a round
    // with scripts would still be there when the other one is checked.
    for (const bool isOnlyRead : { true, false })
    {
        // The flag is set before the view is made, and each round has a view of its own.
        arePagesOnlyRead = isOnlyRead;
        WebView view;
        view.goToURL (server.address ("page"));
        EXPECT_TRUE (test::pumpUntil ([&] { return server.wasAsked ("/shown") && server.wasAsked (isOnlyRead ? "/read" : "/run"); }));
        EXPECT_EQ (server.wasAsked ("/run"), ! isOnlyRead);
    }
}

// A link with a download name is clicked by the page's own script, and the name is that of a file
// the user already has.
TEST (WebView, aPageWritesNoFileAndOpensNothing)
{
    const auto mine = File (String (std::getenv ("HOME"))).getChildFile ("report.pdf");
    // This replaces a report.pdf in the home folder, and the end of the test deletes it, so the
    // tests should run with a home folder of their own.
    mine.replaceWithText ("mine");
    const test::WebServer server ([] (auto& request)
    {
        // The script clicks after 100 ms and goes to the refused address after 1000 ms. When the
        // view is asked about the latter, the download has had most of a second to do its harm.
        return test::WebServer::Answer { request.path == "/file" ? "stranger's"
            : "<!doctype html><a id=a href=/file download=report.pdf>x</a><script>setTimeout (() => a.click(), 100);"
              "setTimeout (() => location = 'http://elsewhere.invalid/', 1000)</script>" };
    });

    WebView view;
    view.goToURL (server.address ("page"));
    ASSERT_TRUE (test::pumpUntil ([&] { return view.asked.contains ("http://elsewhere.invalid/"); }));
    // The download's address went through pageAboutToLoad and was let in, so it isn't a refusal
    // there that keeps the file as it was.
    EXPECT_TRUE (view.asked.contains (server.address ("file")));
    EXPECT_EQ (mine.loadFileAsString(), "mine");
    EXPECT_EQ (view.opened.size(), 0);    // nobody has clicked
    mine.deleteFile();
}

// A page that the view refuses isn't lost if the user asked for it: the address comes to
// newWindowAttemptingToLoad instead.
TEST (WebView, aClickedLinkThatIsNotLetInIsOffered)
{
    WebView view;
    // The link covers the whole page, so the click can't miss it.
    view.goToURL ("data:text/html,<a href='http://elsewhere.invalid/' style='position:fixed;inset:0'>x</a>");
    ASSERT_TRUE (test::pumpUntil ([&] { return view.asked.size() == 2; }));

    // Clicks again and again until the address is offered. A failing xdotool ends the wait as
    // well, so a machine without it doesn't use up the whole time.
    ASSERT_TRUE (test::pumpUntil ([&]    // the page takes a moment to be there
    {
        test::pumpPosted();
        return view.opened.contains ("http://elsewhere.invalid/") || std::system ("xdotool mousemove 100 100 click 1 sleep 0.2") != 0;
    }));
    // Asked again, since the wait above also counts as fulfilled when xdotool fails.
    EXPECT_TRUE (view.opened.contains ("http://elsewhere.invalid/"));
}

// One click of the user lets one address out, even if the page tries to use it for more.
TEST (WebView, aClickFollowsOneLink)
{
    std::atomic<bool> hasTried { false };
    const test::WebServer server ([&] (auto& request)
    {
        // The old value is kept with "or", so that later requests for other paths don't clear it.
        hasTried = hasTried || request.path == "/tried";
        // The handler removes itself, so further clicks add nothing. It goes to address 1 within
        // the click, tries 2 and 3 once "/a" is answered, and reports "/tried" half a second
        // later.
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><script>onclick = () => { onclick = null; location = 'http://elsewhere.invalid/1'; fetch ('/a').then (() => {"
              "location = 'http://elsewhere.invalid/2'; open ('http://elsewhere.invalid/3'); setTimeout (() => fetch ('/tried'), 500) }) }"
              "</script>" };
    });

    WebView view;
    view.goToURL (server.address ("page"));
    ASSERT_TRUE (test::pumpUntil ([&]
    {
        test::pumpPosted();
        return ! view.opened.isEmpty() || std::system ("xdotool mousemove 100 100 click 1 sleep 0.2") != 0;
    }));
    // Only now have the further attempts been made; to compare the list earlier would prove
    // nothing about them.
    ASSERT_TRUE (test::pumpUntil ([&] { return hasTried.load(); }));
    test::pumpPosted();
    // Comparing the joined list finds a second address and also the first one offered twice.
    EXPECT_EQ (view.opened.joinIntoString (" "), "http://elsewhere.invalid/1");
}

TEST (WebView, aPageOpensNoWindowForColours)
{
    std::atomic<bool> isClicked { false };
    const test::WebServer server ([&] (auto& request)
    {
        isClicked = isClicked || request.path == "/clicked";
        // The script opens the colour field from within a real click, when a page may do more than
        // usual. Its own click comes to the same handler with the field as target; without the
        // comparison it would call itself without an end.
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><input type=color id=c><script>document.onclick = e => { if (e.target != c) { c.click(); fetch ('/clicked') } }"
              "</script>" };
    });

    WebView view;
    view.goToURL (server.address ("page"));
    ASSERT_TRUE (test::pumpUntil ([&]
    {
        test::pumpPosted();
        return isClicked || std::system ("xdotool mousemove 100 100 click 1 sleep 0.2") != 0;
    }));
    // The search fails if no window has this title, and the status is that of the last command.
    // The second before it gives a window time to appear.
    EXPECT_NE (std::system ("sleep 1; xdotool search --name 'Select Color'"), 0);
}

// The window of its question would take the keyboard, and get what the user types elsewhere.
TEST (WebView, aPageAsksTheUserNothing)
{
    // The calls to alert, confirm and prompt hold a script up until they are answered. "/silent"
    // is fetched only if all three return and the last two give no consent.
    const test::WebServer server ([] (auto& request)
    {
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><script>onbeforeunload = e => { e.preventDefault(); return 'stay' }; onclick = () => fetch ('/clicked');"
              "alert ('a'); fetch (confirm ('b') || prompt ('c') ? '/answered' : '/silent')</script>" };
    });

    WebView view;
    view.goToURL (server.address ("page"));
    ASSERT_TRUE (test::pumpUntil ([&] { return server.wasAsked ("/silent"); }));
    ASSERT_TRUE (test::pumpUntil ([&]    // only a page that was touched may hold the next one up
    {
        test::pumpPosted();
        return server.wasAsked ("/clicked") || std::system ("xdotool mousemove 100 100 click 1 sleep 0.2") != 0;
    }));
    // The handler for leaving asks to stay. That the server is asked for the next page shows that
    // nobody was questioned and that the page couldn't hold it up.
    view.goToURL (server.address ("next"));
    EXPECT_TRUE (test::pumpUntil ([&] { return server.wasAsked ("/next"); }));
}

// It would hold the mouse and the keyboard of the whole desktop.
TEST (WebView, aPageOpensNoMenuByItself)
{
    std::atomic<bool> hasTried { false };
    const test::WebServer server ([&] (auto& request)
    {
        hasTried = hasTried || request.path == "/tried";
        // The list covers the page, and every 200 ms the script pretends that the mouse was
        // pressed on it. A fetch follows each attempt, so hasTried means that at least one was
        // made.
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><select id=s style='position:fixed;inset:0'><option>a<option>b</select><script>setInterval (() => {"
              "s.dispatchEvent (new MouseEvent ('mousedown', { bubbles: true, view: window })); fetch ('/tried') }, 200)</script>" };
    });

    // To the X server, a second connection is another client, so it also notices what this
    // program's own windows hold.
    const std::unique_ptr<Display, decltype (&XCloseDisplay)> display (XOpenDisplay (nullptr), XCloseDisplay);
    // Tries to take the mouse. AlreadyGrabbed means that another client has it, as an open menu
    // does.
    const auto isMouseHeld = [&]
    {
        const bool isHeld = XGrabPointer (display.get(), DefaultRootWindow (display.get()), False, 0, GrabModeAsync, GrabModeAsync, None, None,
                                          CurrentTime) == AlreadyGrabbed;
        // If the attempt succeeded, the test itself holds the mouse now. It has to let go, and
        // XSync makes sure that the server has carried this out before the pause in which others
        // may take it.
        XUngrabPointer (display.get(), CurrentTime);
        XSync (display.get(), False);
        juce::Thread::sleep (20);
        return isHeld;
    };

    WebView view;
    view.goToURL (server.address ("page"));
    ASSERT_TRUE (test::pumpUntil ([&] { return hasTried.load(); }));
    EXPECT_FALSE (test::pumpUntil (isMouseHeld, 2000));
    // The counterpart: a real click opens the menu, and isMouseHeld is able to see it.
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        test::pumpPosted();
        return isMouseHeld() || std::system ("xdotool mousemove 100 100 click 1 sleep 0.2") != 0;
    })) << "the user may";
}

// What lies in another program's window can wish for it at any time.
TEST (WebView, nothingGetsTheKeyboardBehindADialog)
{
    juce::Component frame;
    frame.setBounds (0, 0, 200, 200);
    frame.addToDesktop (0);
    frame.setVisible (true);
    juce::XEmbedComponent view;
    juce::TextEditor password;
    frame.addAndMakeVisible (view);
    frame.addAndMakeVisible (password);

    const std::unique_ptr<Display, decltype (&XCloseDisplay)> display (XOpenDisplay (nullptr), XCloseDisplay);
    // Plays a foreign window that asks for the keyboard by the XEmbed protocol. Atoms are the same
    // for all clients of an X server, so the one from this connection fits the toolkit's handler
    // too.
    const auto wish = [&, protocol = XInternAtom (display.get(), "_XEMBED", False)]
    {
        constexpr long requestFocus = 3;
        XEvent event {};
        event.type = ClientMessage;
        // A client sends its wishes to the window it lies in, so the host's window is named here.
        // The protocol has the kind of message in the second number, and the time in the first,
        // which stays 0.
        event.xclient.window = view.getHostWindowID();
        event.xclient.message_type = protocol;
        event.xclient.format = 32;
        event.xclient.data.l[1] = requestFocus;
        return juce::juce_handleXEmbedEvent (nullptr, &event);
    };

    // First without a dialog, to show that the wish is granted then; otherwise the refusal below
    // would mean nothing.
    ASSERT_TRUE (test::pumpUntil ([&] { return wish() && view.hasKeyboardFocus (false); }));
    password.enterModalState();
    // The window system may grant the focus late, so it is asked for again until it has come.
    ASSERT_TRUE (test::pumpUntil ([&] { password.grabKeyboardFocus(); return password.hasKeyboardFocus (false); }));
    // The message is still recognised and used up; only the focus stays with the password.
    EXPECT_TRUE (wish());
    EXPECT_FALSE (view.hasKeyboardFocus (false));
    password.exitModalState();
}

// The page takes 400 MB, well above the limit that the test sets for it, and has to end.
TEST (WebView, aPageTakesNotAllOfTheMemory)
{
    std::atomic<int> told { 0 };
    const test::WebServer server ([&] (auto& request)
    {
        told += request.path == "/there";
        // Writing one byte in every 4096 makes the system really provide the memory; merely
        // reserving it would cost next to nothing.
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><script>let taken; setInterval (() => fetch ('/there'), 100); setTimeout (() => {"
              "taken = new Uint8Array (4e8); for (let i = 0; i < 4e8; i += 4096) taken[i] = 1 }, 500)</script>" };
    });

    // Set only around the making and loading of the view, so that views of other tests don't get
    // this limit.
    setenv ("WEB_PAGE_MEMORY", "150", 1);
    WebView view;
    view.goToURL (server.address ("page"));
    unsetenv ("WEB_PAGE_MEMORY");
    ASSERT_TRUE (test::pumpUntil ([&] { return told > 0; }));

    // The page reports every 100 ms. A whole second without a report means that it no longer runs.
    EXPECT_TRUE (test::pumpUntil ([&]    // it has ended
    {
        const int before = told;
        juce::Thread::sleep (1000);
        return told == before;
    }));
}

// The view's own process keeps what they store with their addresses. Where they come faster than theirs makes room, that one ends first.
TEST (WebView, manyPagesTakeNotAllOfTheMemory)
{
    std::atomic<int> numPages { 0 };
    std::atomic<juce::uint32> lastAt { 0 };
    const test::WebServer server ([&] (auto&)
    {
        ++numPages;
        lastAt = juce::Time::getMillisecondCounter();
        // Each page leaves about 10 MB in its history entry and goes on to another page that does
        // the same. The random numbers make states and addresses differ. No single page is large;
        // their sum is.
        return test::WebServer::Answer { "<!doctype html><script>onload = () => setTimeout (() => { history.replaceState ("
                                         "'x'.repeat (1e7) + Math.random(), ''); location = '/' + Math.random() })</script>" };
    });

    setenv ("WEB_PAGE_MEMORY", "150", 1);
    WebView view;
    view.goToURL (server.address ("page"));
    unsetenv ("WEB_PAGE_MEMORY");
    ASSERT_TRUE (test::pumpUntil ([&] { return numPages > 1; }));
    // Done when no page has come for five seconds. This may take many pages, hence the much longer
    // limit.
    EXPECT_TRUE (test::pumpUntil ([&] { return juce::Time::getMillisecondCounter() > lastAt + 5000; }, 120000));    // no more come
}

// The engine lays it out in one step, and doesn't come to look at its memory.
TEST (WebView, aDrawingThatRepeatsItselfTakesNotAllOfTheMemory)
{
    // Each group draws the one before it ten times: a1 has 10 rectangles, a2 has 100 and a11 has
    // 10 to the power of 11, from a text of a few kilobytes.
    String page ("<!doctype html><svg><g id=a0><rect width=3 height=3 /></g>");

    for (int i = 1; i < 12; ++i)
        page << "<g id=a" << i << ">" << String::repeatedString ("<use href='#a" + String (i - 1) + "' />", 10) << "</g>";

    const test::WebServer server ([&] (auto& request) { return test::WebServer::Answer { request.path == "/page" ? page.toStdString() : "" }; });
    setenv ("WEB_PAGE_MEMORY", "150", 1);
    WebView view;
    view.goToURL (server.address ("page"));
    unsetenv ("WEB_PAGE_MEMORY");

    File large;
    // The process that lays out the page is a child of the view's process. Any of the latter's
    // threads may have started it, so the lists of all of them are searched.
    const File threads ("/proc/" + String (processOfTheView()) + "/task");
    ASSERT_TRUE (test::pumpUntil ([&]
    {
        // The second number in statm is the memory in use, in pages: with 4096 bytes each, 50000
        // are about 205 MB. A process that ends during the search gives an empty text, which
        // counts as 0.
        for (const auto& thread : threads.findChildFiles (File::findDirectories, false))
            for (const auto& process : juce::StringArray::fromTokens (thread.getChildFile ("children").loadFileAsString(), false))
                if (const File found ("/proc/" + process); juce::StringArray::fromTokens (found.getChildFile ("statm").loadFileAsString(), false)[1]
                                                               .getIntValue() > 50000)    // pages
                    large = found;

        return large != File();
    }));
    // The link to the program vanishes when a process ends, while its folder can stay until the
    // parent has collected the status.
    EXPECT_TRUE (test::pumpUntil ([&] { return ! large.getChildFile ("exe").exists(); }));
}

// The engine would write them to the drive as they come, without an end.
TEST (WebView, aPageHasNoFilms)
{
    const test::WebServer server ([] (auto& request)
    {
        // Without support for films and sound, these elements have no play function, and the
        // script reports "/silent". With it, preload=auto would also fetch the files.
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><video id=a preload=auto src=/film></video><audio id=b preload=auto src=/song></audio><script>"
              "fetch (a.play || b.play ? '/plays' : '/silent')</script>" };
    });

    WebView view;
    view.goToURL (server.address ("page"));
    // Waits for either answer, so that a wrong one fails at once and not after the full time.
    ASSERT_TRUE (test::pumpUntil ([&] { return server.wasAsked ("/plays") || server.wasAsked ("/silent"); }));
    EXPECT_TRUE (server.wasAsked ("/silent"));
    EXPECT_FALSE (server.wasAsked ("/film") || server.wasAsked ("/song"));
}

// What it keeps in the graphics card's memory has no limit, and long calculations there hold up the desktop.
TEST (WebView, aPageHasNoGraphicsCard)
{
    const test::WebServer server ([] (auto& request)
    {
        // One answer for both: "/none" comes only if there is neither a WebGL context nor an
        // AudioContext.
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><canvas id=c></canvas><script>fetch (c.getContext ('webgl') || window.AudioContext ? '/card' : '/none')</script>" };
    });

    WebView view;
    view.goToURL (server.address ("page"));
    ASSERT_TRUE (test::pumpUntil ([&] { return server.wasAsked ("/card") || server.wasAsked ("/none"); }));
    EXPECT_TRUE (server.wasAsked ("/none"));
}

// Its process keeps each question until it is answered, with an address of any length.
TEST (WebView, aPageAsksForFewAddressesAtOnce)
{
    // They pass the turn between page and test: the page is loaded (isReady), the test no longer
    // dispatches messages (isBusy), and the page has set its addresses (hasAsked).
    std::atomic<bool> isReady { false }, isBusy { false }, hasAsked { false };
    const test::WebServer server ([&] (auto& request)
    {
        isReady = isReady || request.path == "/begin";
        hasAsked = hasAsked || request.path == "/asked";

        // The answer to "/begin" is held back until the test is busy. Only then do the 250 frames
        // get their addresses, so all their questions meet a program that doesn't answer.
        while (request.path == "/begin" && ! isBusy)
            juce::Thread::sleep (1);

        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><script>const frames = []; for (let i = 0; i < 250; ++i) frames.push (document.documentElement.appendChild"
              " (document.createElement ('iframe'))); fetch ('/begin').then (() => { frames.forEach ((f, i) => f.src ="
              " 'http://elsewhere/' + i); setTimeout (() => fetch ('/asked'), 1000) })</script>" };
    });

    WebView view;
    view.goToURL (server.address ("page"));
    // Quiet means that no further question came within 500 ms. The count is taken anew at each
    // call.
    const auto isQuiet = [&] { return ! test::pumpUntil ([&, before = view.asked.size()] { return view.asked.size() > before; }, 500); };
    const bool hasBegun = test::pumpUntil ([&] { return isReady && isQuiet(); });    // the frames' own empty pages take places until then
    // Set even if the start has failed, because the server's handler waits for it without a limit.
    isBusy = true;

    // Sleeps instead of pumping, for at most 600 x 100 ms, which is a minute, so that no question
    // is answered meanwhile.
    for (int tenths = 0; hasBegun && tenths < 600 && ! hasAsked; ++tenths)    // the program has other things to do
        juce::Thread::sleep (100);

    ASSERT_TRUE (hasAsked);
    const auto countAsked = [&] { return std::ranges::count_if (view.asked, [] (auto& url) { return url.startsWith ("http://elsewhere/"); }); };
    // Some questions must arrive, or the upper limit below would also hold for a page that never
    // asked.
    ASSERT_TRUE (test::pumpUntil ([&] { return countAsked() > 0; }));
    // Of the 250 addresses, at most 100 may reach the view, also when it has a further second for
    // them.
    EXPECT_FALSE (test::pumpUntil ([&] { return countAsked() > 100; }, 1000));
}

// A terminal would run what a middle click inserts.
TEST (WebView, aPageSelectsNothingForTheDesktop)
{
    std::atomic<bool> isClicked { false }, hasSelected { false };
    const test::WebServer server ([&] (auto& request)
    {
        isClicked = isClicked || request.path == "/clicked";
        hasSelected = hasSelected || request.path == "/selected";
        // Each click starts the two seconds anew, so the script selects its text only when the
        // clicks are over and the test has taken the selection for itself.
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><p id=p style='position:fixed;inset:0;margin:0;font-size:99px'>theirs</p><script>let soon;"
              "const select = () => { getSelection().selectAllChildren (p); fetch ('/selected') };"
              "onclick = () => { clearTimeout (soon); soon = setTimeout (select, 2000); fetch ('/clicked') }</script>" };
    });

    const std::unique_ptr<Display, decltype (&XCloseDisplay)> display (XOpenDisplay (nullptr), XCloseDisplay);
    // The X server gives a selection to a window, so the test needs one. It is never shown.
    const auto mine = XCreateSimpleWindow (display.get(), DefaultRootWindow (display.get()), 0, 0, 1, 1, 0, 0, 0);
    const auto isMine = [&] { return XGetSelectionOwner (display.get(), XA_PRIMARY) == mine; };

    WebView view;
    view.goToURL (server.address ("page"));
    // Repeats the action until its effect is there. If the action fails, the wait ends too, and
    // the second isDone() then tells the two cases apart.
    const auto pumpAndDo = [&] (const char* action, auto&& isDone)    // the page takes a moment to be there
    {
        return test::pumpUntil ([&] { test::pumpPosted(); return isDone() || std::system (action) != 0; }) && isDone();
    };
    ASSERT_TRUE (pumpAndDo ("xdotool mousemove 100 50 click 1 sleep 0.5", [&] { return isClicked.load(); }));

    // From here on, any change of owner means that somebody else has selected something.
    XSetSelectionOwner (display.get(), XA_PRIMARY, mine, CurrentTime);
    ASSERT_TRUE (isMine());
    ASSERT_TRUE (test::pumpUntil ([&] { return hasSelected.load(); }));
    EXPECT_FALSE (test::pumpUntil ([&] { return ! isMine(); }, 1000));
    // A double click of the user selects a word and may take the selection over. The mouse still
    // is where the first action left it.
    EXPECT_TRUE (pumpAndDo ("xdotool click --repeat 2 --delay 50 1 sleep 0.5", [&] { return ! isMine(); })) << "the user may";
}

TEST (WebView, aPageAsksForNoEndlessAddress)
{
    WebView view;
    // In the address, %2B stands for the plus sign of the script. The first frame gets an address
    // of over a million characters, the second a short one that tells when both were handled.
    view.goToURL ("data:text/html,<iframe id=a></iframe><iframe id=b></iframe><script>a.src = 'http://elsewhere/' %2B 'x'.repeat (1e6);"
                  "b.src = 'http://elsewhere/b'</script>");
    ASSERT_TRUE (test::pumpUntil ([&] { return view.asked.contains ("http://elsewhere/b"); }));
    EXPECT_TRUE (std::ranges::all_of (view.asked, [] (auto& url) { return url.length() < 100000; }));
    EXPECT_TRUE (view.asked.contains (""));
}

// The database has to work for the page, but without leaving files in the user's home.
TEST (WebView, aPageGetsNoPasswordNoPointerAndNoPlaceOnTheDrive)
{
    const test::WebServer server ([] (auto& request)
    {
        // A click asks for the mouse pointer, and exactly one of the two events tells how that
        // went. "/stored" comes only after the database was opened and its store made.
        return test::WebServer::Answer { request.path != "/page" ? ""
            : "<!doctype html><body style='position:fixed;inset:0' onclick='document.body.requestPointerLock()'><script>"
              "document.onpointerlockchange = () => fetch ('/held');"
              "document.onpointerlockerror = () => fetch ('/free');"
              "const wish = indexedDB.open ('a'); wish.onupgradeneeded = () => wish.result.createObjectStore ('b');"
              "wish.onsuccess = () => fetch ('/stored')</script>" };
    });

    WebView view;
    view.goToURL (server.address ("page"));
    ASSERT_TRUE (test::pumpUntil ([&] { return server.wasAsked ("/stored"); }));
    // Either answer ends the clicking; which one it was is checked below.
    ASSERT_TRUE (test::pumpUntil ([&]
    {
        test::pumpPosted();
        return server.wasAsked ("/free") || server.wasAsked ("/held") || std::system ("xdotool mousemove 100 100 click 1 sleep 0.2") != 0;
    }));
    EXPECT_TRUE (server.wasAsked ("/free"));

    // Searched with all folders below, since the engine chooses where it would put its databases.
    const File home (String (std::getenv ("HOME")));
    EXPECT_EQ (home.getChildFile (".local/share").findChildFiles (File::findFiles, true, "IndexedDB*").size(), 0);
}
