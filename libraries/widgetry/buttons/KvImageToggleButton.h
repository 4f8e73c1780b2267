// A button that is a picture, or two that take turns: window buttons, tool bars, marks in lists.
#pragma once

#include <widgetry/skin/SkinImage.h>

// From the skin, so that it follows a change of skin, or any other.
class ButtonPicture
{
public:
    ButtonPicture() = default;
    ButtonPicture (SkinImage image) : skinned (image) {}
    ButtonPicture (juce::Image image) : other (std::move (image)) {}

    juce::Image get() const    { return other.isValid() ? other : skinned.get(); }

private:
    SkinImage skinned;
    juce::Image other;
};

// What is left out looks like the one before it; a disabled button without a picture of its own is faded.
struct ButtonPictures
{
    ButtonPicture normal, over, down, disabled;
};

class KvImageToggleButton : public juce::Button
{
public:
    explicit KvImageToggleButton (const juce::String& name);

    // A button that never shows another face needs only the first.
    void setImages (const ButtonPictures& off, const ButtonPictures& on = {});
    void setBackgroundColours (juce::Colour off, juce::Colour on);
    juce::Colour getBackgroundColour() const    { return getToggleState() ? onBackground : offBackground; }

    juce::Image getNormalImage() const;
    juce::Image getOverImage() const;
    juce::Image getDownImage() const;
    juce::Image getCurrentImage() const;

    // What the click has opened is closed: the button goes out, though the mouse may have left it unseen.
    void switchOff();

    juce::String getTooltip() override;
    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;

private:
    ButtonPictures offPictures, onPictures;
    juce::Colour offBackground, onBackground;
};

// A mark that explains something and can be clicked.
class KvToolTipBtn : public KvImageToggleButton
{
public:
    explicit KvToolTipBtn (const juce::String& name) : KvImageToggleButton (name)
    {
        setMouseCursor (juce::MouseCursor::PointingHandCursor);
    }
};
