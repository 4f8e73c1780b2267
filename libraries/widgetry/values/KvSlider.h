// A slider that tells about each step of a drag, its end and every arrow key, and leaves the mouse wheel to the list around it.
#pragma once

#include <toolkit/MessageBroadcaster.h>

struct ValueChangeMessage
{
    bool notifyListeners = false;         // false: a step on the way
};

class KvSlider : public juce::Slider, public MessageBroadcaster<ValueChangeMessage>
{
public:
    explicit KvSlider (const juce::String& name);

    void ShouldSendMessageOnDragging (bool should)    { sendMessageOnDragging = should; }     // for steps on the way too

    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    bool sendMessageOnDragging = false;
};
