// The picture with the maker's name and the version: while the program starts, and as the about box.
#pragma once

#include <widgetry/skin/SkinImage.h>

class KorvaneSplashScreen : public juce::Component
{
public:
    KorvaneSplashScreen();

    void show();                 // until it is deleted
    void waitUntilPainted();     // a moment: the display has to answer
    int clickShow();             // as the about box, until the user clicks or presses a key

    void paint (juce::Graphics&) override;
    void mouseUp (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    bool isAboutBox = false, isPainted = false;
};
