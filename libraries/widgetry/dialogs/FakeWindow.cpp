#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/ProgramState.h>
#include <widgetry/dialogs/DialogStyle.h>
#include <widgetry/dialogs/EarlyAnswers.h>
#include <widgetry/dialogs/StandAside.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/SecondClick.h>
#include <widgetry/skin/SkinSelector.h>

juce::Rectangle<int> Utilities::getXY (int width, int height)
{
    auto& displays = juce::Desktop::getInstance().getDisplays();
    const auto* mainWindow = juce::TopLevelWindow::getTopLevelWindow (0);
    const bool hasPlace = mainWindow != nullptr && mainWindow->isShowing();
    const auto* display = hasPlace ? displays.getDisplayForRect (mainWindow->getScreenBounds()) : displays.getPrimaryDisplay();
    const auto monitor = display != nullptr ? display->userArea : juce::Rectangle<int> (width, height);

    if (StandAside::number > 0)
        return monitor.reduced (24).removeFromBottom (height).removeFromRight (width);

    return monitor.withSizeKeepingCentre (juce::jmin (width, monitor.getWidth()), juce::jmin (height, monitor.getHeight()));
}

// The dialog that still waits for an answer, or else the main window.
static juce::Component* getWindowInUse()
{
    auto* dialog = juce::Component::getCurrentlyModalComponent();
    return dialog != nullptr ? dialog : juce::TopLevelWindow::getTopLevelWindow (0);
}

FakeWindow::FakeWindow (const juce::String& title, bool hasCloseButton) : Component (title)
{
    setOpaque (true);
    setAlwaysOnTop (DialogStyle::get().staysInFront);
    staysReachable.setMinimumOnscreenAmounts (0xffffff, 60, KvLookAndFeel::titleBarHeight, 60);

    if (hasCloseButton)
    {
        closeButton.reset (getLookAndFeel().createDocumentWindowButton (juce::DocumentWindow::closeButton));
        addAndMakeVisible (*closeButton);
        closeButton->onClick = [this] { closeButtonPressed(); };
    }

    addToDesktop (juce::ComponentPeer::windowHasDropShadow | (ProgramState::get().hasMainWindow
                                                                  ? 0 : juce::ComponentPeer::windowAppearsOnTaskbar));

    if (ProgramState::get().quietMainWindow)
        ProgramState::get().quietMainWindow();
}

FakeWindow::~FakeWindow()
{
    SecondClick::swallowBelow (*this);
    const bool hadKeyboard = getPeer() != nullptr && getPeer()->isFocused();
    removeFromDesktop();

    // Not every desktop gives the keyboard to the window below, and the next click would only wake that one.
    if (auto* below = hadKeyboard ? getWindowInUse() : nullptr; below != nullptr && below->getPeer() != nullptr)
        below->getPeer()->grabFocus();
}

void FakeWindow::addMinimiseButton()
{
    minimiseButton.reset (getLookAndFeel().createDocumentWindowButton (juce::DocumentWindow::minimiseButton));
    minimiseButton->setTopLeftPosition (11, 8);
    minimiseButton->setWantsKeyboardFocus (false);
    minimiseButton->onClick = [this] { getPeer()->setMinimised (true); };
    addAndMakeVisible (*minimiseButton);
}

void FakeWindow::takeContent (std::unique_ptr<juce::Component> newContent)
{
    content = std::move (newContent);

    if (content != nullptr)
    {
        addAndMakeVisible (*content);
        resized();

        if (isShowing())
            content->grabKeyboardFocus();
    }
}

int FakeWindow::runModalLoop()
{
    const EarlyAnswers early (*this);
    return Component::runModalLoop();
}

void FakeWindow::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto bar = getLocalBounds().removeFromTop (KvLookAndFeel::titleBarHeight);
    const SkinStrip strip { "top_left.png"_skin, "top_tile.png"_skin, "top_right.png"_skin };
    g.fillAll (skin.getDialogboxBackgroundColour());

    if (! DialogStyle::get().titleStandsLeft)
        return KvLookAndFeel::drawTitleBar (g, bar, getName(), strip, false, closeButton != nullptr || minimiseButton != nullptr ? 30 : 8);

    strip.drawAcross (g, bar);
    g.setColour (juce::Colours::white);
    g.fillRect (bar.withTop (bar.getBottom() - 1));
    g.setFont (skin.getFont (14.0f));

    for (const int shadow : { 1, 0 })
    {
        g.setColour (skin.getColour (shadow != 0 ? SkinColour::MainWindowTitleTextBgColour : SkinColour::MainWindowTitleTextColour));
        g.drawText (getName(), bar.translated (11 + shadow, 1 + shadow), juce::Justification::centredLeft, false);
    }
}

void FakeWindow::resized()
{
    if (content != nullptr)
        content->setBounds (getLocalBounds().withTrimmedTop (KvLookAndFeel::titleBarHeight));

    if (closeButton != nullptr)
        closeButton->setTopLeftPosition (10, 8);
}

// The window manager shows a window a moment after it is told to, on a busy machine a long one. Some then leave the keyboard to the one
// behind it. Later on it is taken only from there, as the user may be elsewhere.
static void takeKeyboardSoon (juce::Component::SafePointer<FakeWindow> window, int attempts)
{
    constexpr int afterAWhile = 90;
    juce::Timer::callAfterDelay (30, [window, attempts]
    {
        if (attempts == 0 || window == nullptr || ! window->isShowing() || window->isCurrentlyBlockedByAnotherModalComponent()
             || window->getPeer()->isFocused() || (attempts < afterAWhile && ! juce::Process::isForegroundProcess()))
            return;

        window->getPeer()->grabFocus();
        takeKeyboardSoon (window, attempts - 1);
    });
}

void FakeWindow::visibilityChanged()
{
    if (isVisible())
        SecondClick::swallowOn (*this);

    if (isVisible() && StandAside::number == 0)
        takeKeyboardSoon (this, 100);
}

// By the window manager: means the same as Escape where the content knows that key.
void FakeWindow::userTriedToCloseWindow()
{
    if (content == nullptr || ! content->keyPressed (juce::KeyPress (juce::KeyPress::escapeKey)))
        closeButtonPressed();
}

// Whatever the content leaves to the window drags it, so in practice the title bar.
void FakeWindow::mouseDown (const juce::MouseEvent& e)
{
    place.letGo();
    dragger.startDraggingComponent (this, e);
}

void FakeWindow::mouseDrag (const juce::MouseEvent& e)    { dragger.dragComponent (this, e, &staysReachable); }

// The space bar presses the button that has the focus; the toolkit leaves it to the window. And the window itself has the keyboard
// once a field that was edited has closed.
bool FakeWindow::keyPressed (const juce::KeyPress& key)
{
    if (content != nullptr && ! content->hasKeyboardFocus (true))
    {
        if (! key.isKeyCode (juce::KeyPress::tabKey))
            return content->keyPressed (key);

        content->grabKeyboardFocus();
        return true;
    }

    if (auto* button = dynamic_cast<juce::Button*> (getCurrentlyFocusedComponent()); button != nullptr && key == juce::KeyPress::spaceKey)
    {
        button->triggerClick();
        return true;
    }

    return false;
}
