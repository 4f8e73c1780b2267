/*
 * Swallows a second click by laying an invisible component over the place of the mouse for the
 * time of a double click. When a menu or dialog closes, coverBelow finds the window under it and
 * covers that; swallowOn covers a dialog that has just come.
 */
#include <widgetry/skin/SecondClick.h>

// Half the side of the shield, and the distance from the last press at which the mouse no longer
// counts as being there.
static constexpr int reach = 8;

// Lies unseen where the mouse is, as long as a click can still be the second one.
static void cover (juce::Component& window, juce::Point<int> place)
{
    constexpr int untilClicksHaveCome = 50;    // also those that waited while the choice was carried out
    const auto shield = std::make_shared<juce::Component>();
    shield->setAlwaysOnTop (true);
    shield->setMouseClickGrabsKeyboardFocus (false);
    shield->setBounds (juce::Rectangle<int> (2 * reach, 2 * reach).withCentre (place));
    window.addAndMakeVisible (*shield);
    // The lambdas own the shield. When the second one is destroyed the shield goes too, and leaves
    // its window by itself.
    juce::Timer::callAfterDelay (juce::MouseEvent::getDoubleClickTimeout(), [shield]
    {
        juce::Timer::callAfterDelay (untilClicksHaveCome, [shield] {});
    });
}

// The menu's shadow takes no clicks.
static bool takesClicks (const juce::Component& window)
{
    bool does = false, doItsParts = false;
    window.getInterceptsMouseClicks (does, doItsParts);
    return window.isVisible() && does;
}

// The desktop lists its windows from back to front, so the search from the end meets the uppermost
// first.
static juce::Component* findWindowBelow (const juce::Component& closing, juce::Point<int> place)
{
    auto& desktop = juce::Desktop::getInstance();

    for (int i = desktop.getNumComponents(); --i >= 0;)
        if (auto* window = desktop.getComponent (i); window != &closing && takesClicks (*window) && window->getScreenBounds().contains (place))
            return window;

    return nullptr;
}

static juce::Point<int> placeOfMouse()    { return juce::Desktop::getInstance().getMainMouseSource().getScreenPosition().roundToInt(); }

static void coverBelow (const juce::Component& closing)
{
    const auto mouse = placeOfMouse();
    auto* below = closing.isVisible() && closing.getScreenBounds().contains (mouse) ? findWindowBelow (closing, mouse) : nullptr;

    if (below != nullptr)
        cover (*below, below->getLocalPoint (nullptr, mouse));
}

// One that is only dismissed is hidden before.
struct ChosenFrom : juce::ComponentListener
{
    void componentBeingDeleted (juce::Component& menu) override    { coverBelow (menu); }
};

void SecondClick::swallowAfter (juce::Component& menu)
{
    // One listener without state serves all menus, and being static it outlives them.
    static ChosenFrom listener;
    menu.addComponentListener (&listener);
}

// Keys close and open dialogs, too.
static bool isWhereItPressed()
{
    const auto press = juce::Desktop::getInstance().getMainMouseSource().getLastMouseDownPosition();
    return press.roundToInt().getDistanceFrom (placeOfMouse()) < reach;
}

void SecondClick::swallowBelow (const juce::Component& dialog)
{
    if (isWhereItPressed())
        coverBelow (dialog);
}

void SecondClick::swallowOn (juce::Component& dialog)
{
    if (isWhereItPressed() && dialog.getScreenBounds().contains (placeOfMouse()))
        cover (dialog, dialog.getLocalPoint (nullptr, placeOfMouse()));
}
