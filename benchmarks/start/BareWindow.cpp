// The smallest program with a window: what no start can be quicker than.
#include <toolkit/toolkit.h>

// Opens one grey JUCE window with all title bar buttons, centred at 1230 by 974, and puts nothing
// into it. The window is made in initialise and destroyed in shutdown, as JUCE wants no window
// left after that.
struct BareWindow : juce::JUCEApplication
{
    const juce::String getApplicationName() override       { return "Bare window"; }
    const juce::String getApplicationVersion() override    { return "1"; }
    void shutdown() override                               { window.reset(); }

    void initialise (const juce::String&) override
    {
        window = std::make_unique<juce::DocumentWindow> ("Bare window", juce::Colours::grey, juce::DocumentWindow::allButtons);
        window->centreWithSize (1230, 974);
        window->setVisible (true);
    }

    std::unique_ptr<juce::DocumentWindow> window;
};

START_JUCE_APPLICATION (BareWindow)
