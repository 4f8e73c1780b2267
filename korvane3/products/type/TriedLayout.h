// A layout in place of the text on the canvas, while the user looks whether he wants it. He can't work on it before it is his: there would
// be two texts then, of which he would lose one.
#pragma once

#include <korvane3/products/type/TextSettings.h>

class TriedLayout : public juce::Component
{
public:
    TriedLayout()                                          { setWantsKeyboardFocus (true); }

    void show (LettrifySettings*);                         // null: none
    bool isShown() const                                   { return layout != nullptr; }
    juce::String findProblem() const                       { return layout->findProblem(); }
    void showLateMedia();                                  // the picture behind it, or one of a letter

    std::function<void()> onRefusal;                       // of a click or a key that was meant for a text

    static double getZoomThatFits (const CgTextEditor&);

    bool keyPressed (const juce::KeyPress&) override;
    void mouseDown (const juce::MouseEvent&) override      { juce::NullCheckedInvocation::invoke (onRefusal); }
    void resized() override;

private:
    LettrifySettings* layout = nullptr;
};
