// A number of a formatting panel.
#pragma once

#include <widgetry/values/KvDraggableLabel.h>

// Reports a new value through onChange by listening to its own change messages. Range and drag
// ratio are fixed when it is built, and show() is how a panel puts a number in.
class ValueField : public KvDraggableLabel, juce::ChangeListener
{
public:
    ValueField (const juce::String& name, double lowest, double highest, double first = 0, int dragRatio = 1, const char* tip = "")
        : KvDraggableLabel (name, first), explanation (tip)
    {
        setMinimum (lowest);
        setMaximum (highest);
        SetDragRatio (dragRatio);
        addChangeListener (this);
    }

    // Blank: the selected letters differ in it.
    void show (double shown, bool blank = false)
    {
        // The value is set even when the field ends up blank, and before the text is emptied, so
        // that the number does not show again.
        setValue (shown);

        if (blank)
            setText ({}, juce::dontSendNotification);
    }

    std::function<void()> onChange;    // by the user

    juce::String getTooltip() override    { return explanation; }

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { juce::NullCheckedInvocation::invoke (onChange); }

    const juce::String explanation;
};
