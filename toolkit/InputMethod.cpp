#include <toolkit/InputMethod.h>
#include <X11/XKBlib.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <clocale>
#include <cstring>
#include <dlfcn.h>
#include <langinfo.h>
#include <map>
#include <thread>

using juce::String;

// The toolkit loads the library only when there is a display to open, and so does this.
struct XInput
{
    template <typename Function>
    static Function* find (void* library, Function*, const char* name)    { return reinterpret_cast<Function*> (dlsym (library, name)); }

    void* const library = dlopen ("libX11.so.6", RTLD_NOW);
    decltype (::XOpenIM)* openIM                       = find (library, &::XOpenIM, "XOpenIM");
    decltype (::XCloseIM)* closeIM                     = find (library, &::XCloseIM, "XCloseIM");
    decltype (::XSetIMValues)* setIMValues             = find (library, &::XSetIMValues, "XSetIMValues");
    decltype (::XSetLocaleModifiers)* setModifiers     = find (library, &::XSetLocaleModifiers, "XSetLocaleModifiers");
    decltype (::XCreateIC)* createIC                   = find (library, &::XCreateIC, "XCreateIC");
    decltype (::XDestroyIC)* destroyIC                 = find (library, &::XDestroyIC, "XDestroyIC");
    decltype (::XSetICFocus)* setICFocus               = find (library, &::XSetICFocus, "XSetICFocus");
    decltype (::XUnsetICFocus)* unsetICFocus           = find (library, &::XUnsetICFocus, "XUnsetICFocus");
    decltype (::XSetICValues)* setICValues             = find (library, &::XSetICValues, "XSetICValues");
    decltype (::XVaCreateNestedList)* makeList         = find (library, &::XVaCreateNestedList, "XVaCreateNestedList");
    decltype (::XFree)* free                           = find (library, &::XFree, "XFree");
    decltype (::XCreateFontSet)* createFontSet         = find (library, &::XCreateFontSet, "XCreateFontSet");
    decltype (::XFreeFontSet)* freeFontSet             = find (library, &::XFreeFontSet, "XFreeFontSet");
    decltype (::XDisplayOfIM)* displayOf               = find (library, &::XDisplayOfIM, "XDisplayOfIM");
    decltype (::XFreeStringList)* freeTexts            = find (library, &::XFreeStringList, "XFreeStringList");
    decltype (::XFilterEvent)* filterEvent             = find (library, &::XFilterEvent, "XFilterEvent");
    decltype (::Xutf8LookupString)* lookupLetters      = find (library, &::Xutf8LookupString, "Xutf8LookupString");
    decltype (::XLookupString)* lookupKey              = find (library, &::XLookupString, "XLookupString");
    decltype (::XOpenDisplay)* openDisplay             = find (library, &::XOpenDisplay, "XOpenDisplay");
    decltype (::XCloseDisplay)* closeDisplay           = find (library, &::XCloseDisplay, "XCloseDisplay");
    decltype (::XInternAtom)* internAtom               = find (library, &::XInternAtom, "XInternAtom");
    decltype (::XSendEvent)* sendEvent                 = find (library, &::XSendEvent, "XSendEvent");
    decltype (::XDefaultRootWindow)* rootWindow        = find (library, &::XDefaultRootWindow, "XDefaultRootWindow");
    decltype (::XCreateSimpleWindow)* createWindow     = find (library, &::XCreateSimpleWindow, "XCreateSimpleWindow");
    decltype (::XConvertSelection)* askSelection       = find (library, &::XConvertSelection, "XConvertSelection");
    decltype (::XkbSetDetectableAutoRepeat)* leaveOutReleases = find (library, &::XkbSetDetectableAutoRepeat, "XkbSetDetectableAutoRepeat");
    decltype (::XCheckTypedWindowEvent)* checkEvent    = find (library, &::XCheckTypedWindowEvent, "XCheckTypedWindowEvent");

    XIM method = nullptr;
    XFontSet fonts = nullptr;                  // without one the library doesn't say where letters are typed; the method has its own
    XPoint place { 0, 0 };
    std::map<Window, juce::Point<int>> toldPlaces;
    juce::uint32 lastKey = 0;                  // and when
    bool isUsers = false;                      // else only accents join their letter
    bool isUsersUseless = false;               // it didn't answer to a key, or doesn't know the locale, and isn't called again
    std::atomic<bool> isCalled { false };      // the user's, by a thread that waits for its answer
    std::atomic<bool> hasAnswered { false };
    std::map<Window, XIC> contexts;    // of the windows that had the focus
};

static XInput& x()
{
    static auto& input = *new XInput();    // windows can close after the static objects
    return input;
}

constexpr int patienceMs = 3000;

static XIC contextOf (Window window)
{
    const auto found = x().contexts.find (window);
    return found == x().contexts.end() ? nullptr : found->second;
}

// The user's input method may end before the program, and takes its contexts along.
static void methodEnded (XIM, XPointer, XPointer)
{
    x().method = nullptr;
    x().isUsers = false;
    x().contexts.clear();
}

// Points to a text that isn't there, which ends the library's wait as a failure.
static void answerInItsPlace (Window window)
{
    if (auto* display = x().openDisplay (nullptr))
    {
        XEvent event {};
        event.xclient.type = ClientMessage;
        event.xclient.window = window;
        event.xclient.message_type = x().internAtom (display, "_XIM_PROTOCOL", False);
        event.xclient.format = 32;
        event.xclient.data.l[0] = 1;
        event.xclient.data.l[1] = (long) x().internAtom (display, "NO_ANSWER", False);
        x().sendEvent (display, window, False, NoEventMask, &event);
        x().closeDisplay (display);
    }
}

// The library waits for ever for what the user's input method says, and the program with it. One that has crashed or hangs is given up.
template <typename Call>
static void ask (Window window, Call call)
{
    juce::WaitableEvent answered (true);
    std::atomic<bool> isSilent { false };
    std::thread patience ([&]
    {
        while (! answered.wait (patienceMs))
        {
            isSilent = true;
            answerInItsPlace (window);
        }
    });

    call();
    answered.signal();
    patience.join();

    if (isSilent)
    {
        x().isUsersUseless = true;
        methodEnded (nullptr, nullptr, nullptr);
    }
}

static bool answers (const String& server)
{
    auto* display = x().openDisplay (nullptr);

    if (display == nullptr)
        return false;

    const auto window = x().createWindow (display, x().rootWindow (display), 0, 0, 1, 1, 0, 0, 0);
    const auto question = x().internAtom (display, "LOCALES", False);
    x().askSelection (display, x().internAtom (display, server.toRawUTF8(), False), question, question, window, CurrentTime);

    XEvent answer {};
    bool isAnswered = false;

    for (const auto start = juce::Time::getMillisecondCounter(); ! isAnswered && juce::Time::getMillisecondCounter() - start < patienceMs;)
    {
        isAnswered = x().checkEvent (display, window, SelectionNotify, &answer) == True;

        if (! isAnswered)
            juce::Thread::sleep (5);
    }

    x().closeDisplay (display);
    return isAnswered && answer.xselection.property != None;    // None: it isn't there
}

// To connect to one that hangs would take for ever, too. So it is called first, and used when it has answered.
static void callUsersMethod()
{
    const auto name = String::fromUTF8 (std::getenv ("XMODIFIERS")).fromFirstOccurrenceOf ("@im=", false, false)
                                                                   .upToFirstOccurrenceOf ("@", false, false);

    if (name.isNotEmpty() && name != "none" && ! x().isUsersUseless && ! x().isCalled.exchange (true))
        std::thread ([server = "@server=" + name]
        {
            x().hasAnswered = answers (server);
            x().isCalled = false;
        }).detach();
}

// The library takes the fonts' locale from this moment, too.
static void findFonts (Display* display)
{
    char** lacking = nullptr;
    int numLacking = 0;
    char* substitute = nullptr;
    x().fonts = x().createFontSet (display, "fixed", &lacking, &numLacking, &substitute);

    if (lacking != nullptr)
        x().freeTexts (lacking);
}

// The library takes the locale of this moment. Only UTF-8 has all letters, and each system knows "C.UTF-8", whatever is set up.
static XIM openMethod (Display* display)
{
    const std::string before = setlocale (LC_CTYPE, nullptr);

    if (setlocale (LC_CTYPE, "") == nullptr || std::strcmp (nl_langinfo (CODESET), "UTF-8") != 0)
        setlocale (LC_CTYPE, "C.UTF-8");

    XIM method = nullptr;
    x().isUsers = false;

    if (x().hasAnswered.exchange (false))
    {
        if (x().setModifiers ("") != nullptr)
            method = x().openIM (display, nullptr, nullptr, nullptr);

        x().isUsers = method != nullptr;

        if (x().isUsers && x().fonts == nullptr)
            findFonts (display);

        x().isUsersUseless = method == nullptr;
    }

    if (method == nullptr && x().setModifiers ("@im=none") != nullptr)
        method = x().openIM (display, nullptr, nullptr, nullptr);

    setlocale (LC_CTYPE, before.c_str());

    if (method != nullptr)
    {
        XIMCallback ended { nullptr, (XIMProc) methodEnded };
        x().setIMValues (method, XNDestroyCallback, &ended, nullptr);
    }

    return method;
}

// Null: the method shows its list where it likes.
static XIC createContextAtCaret (Window window)
{
    if (! x().isUsers || x().fonts == nullptr)
        return nullptr;

    auto* place = x().makeList (0, XNSpotLocation, &x().place, XNFontSet, x().fonts, nullptr);
    const auto context = x().createIC (x().method, XNInputStyle, XIMPreeditPosition | XIMStatusNothing, XNClientWindow, window,
                                       XNFocusWindow, window, XNPreeditAttributes, place, nullptr);
    x().free (place);
    x().toldPlaces[window] = { x().place.x, x().place.y };
    return context;
}

void InputMethod::typesAt (juce::Point<int> belowCaret)
{
    x().place = { (short) belowCaret.x, (short) belowCaret.y };
}

// It is answered, and letters that come meanwhile would change places: so not while somebody types fast.
static void tellPlace (Window window)
{
    constexpr juce::uint32 pauseMs = 100;
    const auto now = juce::Time::getMillisecondCounter();
    const bool isPause = now - std::exchange (x().lastKey, now) >= pauseMs;
    const juce::Point<int> wanted (x().place.x, x().place.y);

    if (const auto context = contextOf (window); context != nullptr && isPause && x().isUsers && x().fonts != nullptr
         && std::exchange (x().toldPlaces[window], wanted) != wanted)
    {
        auto* place = x().makeList (0, XNSpotLocation, &x().place, nullptr);
        x().setICValues (context, XNPreeditAttributes, place, nullptr);
        x().free (place);
    }
}

void InputMethod::focusGained (void* display, unsigned long window)
{
    // A key that is held goes up and down in between, which only the display can tell from another press on a busy machine.
    x().leaveOutReleases (static_cast<Display*> (display), True, nullptr);

    if (x().hasAnswered && ! x().isUsers)
        displayCloses();

    if (x().method == nullptr)
        x().method = openMethod (static_cast<Display*> (display));

    if (! x().isUsers)
        callUsersMethod();

    if (x().method == nullptr)
        return;

    auto& context = x().contexts[window];

    if (context == nullptr)
        ask (window, [&]
        {
            context = createContextAtCaret (window);

            if (context == nullptr)
                context = x().createIC (x().method, XNInputStyle, XIMPreeditNothing | XIMStatusNothing, XNClientWindow, window,
                                        XNFocusWindow, window, nullptr);
        });

    if (const auto created = contextOf (window))
        x().setICFocus (created);
}

void InputMethod::focusLost (unsigned long window)
{
    if (auto context = contextOf (window))
        x().unsetICFocus (context);
}

void InputMethod::windowCloses (unsigned long window)
{
    if (auto context = contextOf (window))
        ask (window, [&] { x().destroyIC (context); });

    x().contexts.erase (window);
    x().toldPlaces.erase (window);
}

void InputMethod::displayCloses()
{
    while (! x().contexts.empty())
        windowCloses (x().contexts.begin()->first);

    auto* fonts = std::exchange (x().fonts, nullptr);

    if (auto method = std::exchange (x().method, nullptr))
    {
        if (fonts != nullptr)
            x().freeFontSet (x().displayOf (method), fonts);

        x().closeIM (method);
    }
}

bool InputMethod::takes (void* event)
{
    auto& its = *static_cast<XEvent*> (event);
    const auto filter = [&] { return x().filterEvent (&its, None) == True; };

    if (its.type == KeyPress && (x().method == nullptr || (x().hasAnswered && ! x().isUsers)))
        focusGained (its.xany.display, its.xany.window);    // the user's has come, or has ended

    if (x().method == nullptr || (its.type != KeyPress && its.type != KeyRelease))
        return x().method != nullptr && filter();

    bool isTaken = false;
    ask (its.xany.window, [&]
    {
        if (its.type == KeyPress)
            tellPlace (its.xany.window);

        isTaken = filter();
    });

    if (x().method == nullptr)
        focusGained (its.xany.display, its.xany.window);    // accents at least

    return isTaken;
}

// Without an input method a key still writes the letter that it is named after.
static String letterNamedBy (KeySym symbol)
{
    constexpr KeySym unicode = 0x01000000;
    const bool isLatin = (symbol >= 0x20 && symbol < 0x7f) || (symbol >= 0xa0 && symbol <= 0xff);
    return isLatin || (symbol & 0xff000000) == unicode ? String::charToString ((juce::juce_wchar) (symbol & 0xffffff)) : String();
}

String InputMethod::lettersOf (void* keyEvent, unsigned long& symbol)
{
    auto* event = static_cast<XKeyEvent*> (keyEvent);
    const auto context = contextOf (event->window);
    std::string letters (64, '\0');
    symbol = NoSymbol;

    if (context == nullptr)
    {
        const int length = x().lookupKey (event, letters.data(), (int) letters.size(), &symbol, nullptr);
        const bool isControl = length == 1 && (letters[0] < ' ' || letters[0] == 0x7f) && letters[0] >= 0;
        return isControl ? String::charToString ((juce::juce_wchar) letters[0]) : letterNamedBy (symbol);
    }

    Status status = 0;
    auto length = x().lookupLetters (context, event, letters.data(), (int) letters.size(), &symbol, &status);

    if (status == XBufferOverflow)
    {
        letters.resize ((size_t) length);
        length = x().lookupLetters (context, event, letters.data(), length, &symbol, &status);
    }

    return status == XLookupChars || status == XLookupBoth ? String::fromUTF8 (letters.data(), length) : String();
}
