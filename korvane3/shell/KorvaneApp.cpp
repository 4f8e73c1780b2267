#include <korvane3/shell/KorvaneApp.h>
#include <kit/database/Databasefunc.h>
#include <platform/Programs.h>

struct MainWindow : juce::DocumentWindow
{
    MainWindow() : DocumentWindow ("Korvane 3", juce::Colour (0xff2b2b2b), allButtons)
    {
        setUsingNativeTitleBar (true);
        setResizable (true, false);
        setResizeLimits (852, 600, 32000, 32000);
        centreWithSize (1100, 720);
        setVisible (true);
    }

    void closeButtonPressed() override    { juce::JUCEApplication::getInstance()->systemRequestedQuit(); }
};

KorvaneApp::KorvaneApp() = default;
KorvaneApp::~KorvaneApp() = default;

void KorvaneApp::initialise (const juce::String&)
{
    Databasefunc::CreateCatalog();
    window = std::make_unique<MainWindow>();
    desktop::SingleInstance::onLaunch ([this] (const juce::String& arguments) { anotherInstanceStarted (arguments); });
}

void KorvaneApp::shutdown()    { window.reset(); }

void KorvaneApp::anotherInstanceStarted (const juce::String&)
{
    window->setMinimised (false);
    window->toFront (true);
}
