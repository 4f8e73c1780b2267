/*
 * Listens at the dialog and at every part inside it, and swallows the answering keys while its
 * timer runs. The first tick comes after 400 ms; if such a key is still down then, it looks again
 * every 10 ms, and once all are up the timer stops and keys pass.
 */
#include <widgetry/dialogs/EarlyAnswers.h>

using juce::KeyPress;

static constexpr int timeToRead = 400, untilReleased = 10;    // milliseconds

static std::array<int, 3> answers()    { return { KeyPress::returnKey, KeyPress::escapeKey, KeyPress::spaceKey }; }

EarlyAnswers::EarlyAnswers (juce::Component& dialog)
{
    listenTo (dialog);
    startTimer (timeToRead);
}

EarlyAnswers::~EarlyAnswers()
{
    // A part that was deleted meanwhile has left a null pointer.
    for (auto& place : places)
        if (place != nullptr)
            place->removeKeyListener (this);
}

void EarlyAnswers::listenTo (juce::Component& place)
{
    place.addKeyListener (this);
    places.emplace_back (&place);

    // The part with the focus gets a key before its parents do, so listening at the dialog alone
    // would be too late.
    for (auto* part : place.getChildren())
        listenTo (*part);
}

bool EarlyAnswers::keyPressed (const KeyPress& key, juce::Component* place)
{
    const bool isText = key == KeyPress::spaceKey && dynamic_cast<juce::TextEditor*> (place) != nullptr;
    return isTimerRunning() && ! isText && std::ranges::any_of (answers(), [&] (int answer) { return key == answer; });
}

// The window before this one may have heard of the release, so the keys are asked.
void EarlyAnswers::timerCallback()
{
    constexpr int enterOfNumberPad = 0x1000008d;    // the toolkit has no name for it

    if (std::ranges::any_of (answers(), KeyPress::isKeyCurrentlyDown) || KeyPress::isKeyCurrentlyDown (enterOfNumberPad))
        startTimer (untilReleased);
    else
        stopTimer();
}
