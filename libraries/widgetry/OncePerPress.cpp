#include <widgetry/OncePerPress.h>

using juce::KeyPress;

static bool isDeleteDown()
{
    return KeyPress::isKeyCurrentlyDown (KeyPress::deleteKey) || KeyPress::isKeyCurrentlyDown (KeyPress::backspaceKey)
        || KeyPress::isKeyCurrentlyDown (KeyPress::numberPadDelete);
}

// Sees the key go up, wherever the window has its focus then.
struct HeldDelete : juce::KeyListener
{
    bool keyPressed (const KeyPress&, juce::Component*) override    { return false; }

    bool keyStateChanged (bool, juce::Component*) override
    {
        isHeld = isHeld && isDeleteDown();
        return false;
    }

    bool isHeld = false;
};

void oncePerPress (juce::Component& place, const std::function<void()>& remove)
{
    static HeldDelete key;

    if (key.isHeld && isDeleteDown())
        return;

    place.getTopLevelComponent()->addKeyListener (&key);
    remove();
    key.isHeld = isDeleteDown();    // it may have been released in a question
}
