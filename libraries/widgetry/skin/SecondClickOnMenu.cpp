#include <widgetry/skin/SecondClickOnMenu.h>

// Lies unseen where the mouse is, as long as a click can still be the second one.
static void cover (juce::Component& window, juce::Point<int> place)
{
    constexpr int reach = 8, untilClicksHaveCome = 50;    // also those that waited while the choice was carried out
    const auto shield = std::make_shared<juce::Component>();
    shield->setAlwaysOnTop (true);
    shield->setMouseClickGrabsKeyboardFocus (false);
    shield->setBounds (juce::Rectangle<int> (2 * reach, 2 * reach).withCentre (place));
    window.addAndMakeVisible (*shield);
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

static juce::Component* findWindowBelow (const juce::Component& menu, juce::Point<int> place)
{
    auto& desktop = juce::Desktop::getInstance();

    for (int i = desktop.getNumComponents(); --i >= 0;)
        if (auto* window = desktop.getComponent (i); window != &menu && takesClicks (*window) && window->getScreenBounds().contains (place))
            return window;

    return nullptr;
}

// One that is only dismissed is hidden before.
struct ChosenFrom : juce::ComponentListener
{
    void componentBeingDeleted (juce::Component& menu) override
    {
        const auto mouse = juce::Desktop::getInstance().getMainMouseSource().getScreenPosition().roundToInt();
        auto* below = menu.isVisible() && menu.getScreenBounds().contains (mouse) ? findWindowBelow (menu, mouse) : nullptr;

        if (below != nullptr)
            cover (*below, below->getLocalPoint (nullptr, mouse));
    }
};

void swallowSecondClickOn (juce::Component& menu)
{
    static ChosenFrom listener;
    menu.addComponentListener (&listener);
}
