// Who holds Return for a moment, presses it twice or is typing hasn't read the question that has just come.
#pragma once

#include <toolkit/toolkit.h>

// Keeps such keys from answering the dialog as long as it takes to read it. Made when that has all its parts.
class EarlyAnswers : juce::KeyListener, juce::Timer
{
public:
    explicit EarlyAnswers (juce::Component& dialog);
    ~EarlyAnswers() override;

private:
    void listenTo (juce::Component&);

    bool keyPressed (const juce::KeyPress&, juce::Component*) override;
    bool keyStateChanged (bool, juce::Component*) override    { return isTimerRunning(); }    // some buttons ask which keys are down
    void timerCallback() override;

    std::vector<juce::Component::SafePointer<juce::Component>> places;
};
