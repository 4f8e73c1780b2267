/*
 * Adds its own messages to the toolkit's slider: drag steps carry the chosen flag, while the end
 * of a drag and a key that changed the value carry true.
 */
#include <widgetry/values/KvSlider.h>
#include <widgetry/skin/SkinLookAndFeel.h>

KvSlider::KvSlider (const juce::String& name) : Slider (name)
{
    setScrollWheelEnabled (false);
    setWantsKeyboardFocus (true);
}

void KvSlider::mouseDrag (const juce::MouseEvent& e)
{
    Slider::mouseDrag (e);

    if (isEnabled())
        sendSynchronousChangeMessage ({ sendMessageOnDragging });
}

void KvSlider::mouseUp (const juce::MouseEvent& e)
{
    // A listener may delete the slider during the message, so the base class is called only if it
    // still exists.
    const SafePointer<KvSlider> stillThere (this);

    if (isEnabled())
        sendSynchronousChangeMessage ({ true });

    if (stillThere != nullptr)
        Slider::mouseUp (e);
}

bool KvSlider::keyPressed (const juce::KeyPress& key)
{
    const auto before = getValue();
    const bool isUsed = Slider::keyPressed (key);

    if (getValue() != before)
        sendSynchronousChangeMessage ({ true });

    return isUsed;
}

void KvSlider::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& wheel)    { Component::mouseWheelMove (e, wheel); }
