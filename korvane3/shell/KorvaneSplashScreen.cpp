/*
 * Draws the same picture in two roles, which isAboutBox tells apart. While it is false, the owner
 * shows the window and lets messages run until paint() has set isPainted, and clicks and keys do
 * nothing. Once clickShow() has set it, a modal loop runs until mouseUp() or keyPressed() ends it.
 */
#include <korvane3/shell/KorvaneSplashScreen.h>
#include <korvane3/shell/ProgramVersion.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

KorvaneSplashScreen::KorvaneSplashScreen() : Component ("Korvane3.0")
{
    const juce::Image picture = "splash_scr.png"_skin;
    setOpaque (! picture.hasAlphaChannel());
    centreWithSize (picture.getWidth(), picture.getHeight());
}

void KorvaneSplashScreen::show()
{
    addToDesktop (0);
    setVisible (true);
}

void KorvaneSplashScreen::waitUntilPainted()
{
    const auto start = juce::Time::getMillisecondCounter();

    // paint() gets its turn from the messages dispatched here. If the display doesn't answer, the
    // start goes on after about 50 ms.
    while (! isPainted && juce::Time::getMillisecondCounter() - start < 50)
        juce::MessageManager::getInstance()->runDispatchLoopUntil (1);
}

int KorvaneSplashScreen::clickShow()
{
    const MenuBarLock lock;
    // Set before the window appears, or the first paint() would add "Initializing...".
    // runModalLoop() makes the window visible.
    isAboutBox = true;
    addToDesktop (0);
    return runModalLoop();
}

void KorvaneSplashScreen::paint (juce::Graphics& g)
{
    g.drawImageAt ("splash_scr.png"_skin, 0, 0);

    constexpr int left = 271;
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (juce::Colours::black);
    g.setFont (skin.getFont (11, juce::Font::bold));
    g.drawSingleLineText ("Version " + ProgramVersion::getText(), left, 291);
    g.setFont (skin.getFont (11));

    if (! isAboutBox)
        g.drawSingleLineText ("Initializing...", left, 305);

    isPainted = true;
}

void KorvaneSplashScreen::mouseUp (const juce::MouseEvent&)
{
    if (isAboutBox)
        exitModalState (0);
}

bool KorvaneSplashScreen::keyPressed (const juce::KeyPress& key)
{
    if (! isAboutBox || (key != juce::KeyPress::escapeKey && key != juce::KeyPress::returnKey))
        return false;

    exitModalState (0);
    return true;
}
