#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/ProgramState.h>

KvImageToggleButton::KvImageToggleButton (const juce::String& name) : Button (name)
{
    setClickingTogglesState (true);
    setWantsKeyboardFocus (false);
}

void KvImageToggleButton::setImages (const ButtonPictures& off, const ButtonPictures& on)
{
    offPictures = off;
    onPictures = on;
    repaint();
}

void KvImageToggleButton::setBackgroundColours (juce::Colour off, juce::Colour on)
{
    offBackground = off;
    onBackground = on;
    repaint();
}

static juce::Image firstOf (std::initializer_list<const ButtonPicture*> pictures)
{
    for (auto* picture : pictures)
        if (auto image = picture->get(); image.isValid())
            return image;

    return {};
}

juce::Image KvImageToggleButton::getNormalImage() const
{
    return getToggleState() ? firstOf ({ &onPictures.normal, &offPictures.normal }) : offPictures.normal.get();
}

juce::Image KvImageToggleButton::getOverImage() const
{
    return getToggleState() ? firstOf ({ &onPictures.over, &onPictures.normal, &offPictures.over, &offPictures.normal })
                            : firstOf ({ &offPictures.over, &offPictures.normal });
}

juce::Image KvImageToggleButton::getDownImage() const
{
    if (getToggleState())
        if (auto image = firstOf ({ &onPictures.down, &onPictures.over, &onPictures.normal }); image.isValid())
            return image;

    return firstOf ({ &offPictures.down, &offPictures.over, &offPictures.normal });
}

juce::Image KvImageToggleButton::getCurrentImage() const
{
    return isDown() ? getDownImage() : isOver() || hasKeyboardFocus (false) ? getOverImage() : getNormalImage();
}

void KvImageToggleButton::switchOff()
{
    setToggleState (false, juce::dontSendNotification);
    setState (buttonNormal);
}

juce::String KvImageToggleButton::getTooltip()
{
    return isEnabled() && ProgramState::get().showTooltips ? Button::getTooltip() : juce::String();
}

void KvImageToggleButton::paintButton (juce::Graphics& g, bool, bool)
{
    g.fillAll (getBackgroundColour());
    auto image = isEnabled() ? getCurrentImage() : (getToggleState() ? onPictures : offPictures).disabled.get();
    g.setOpacity (1.0f);

    if (image.isNull())
    {
        image = getNormalImage();
        g.setOpacity (isEnabled() ? 1.0f : 0.2f);
    }

    if (image.isValid())
        g.drawImageAt (image, (getWidth() - image.getWidth()) >> 1, (getHeight() - image.getHeight()) >> 1);
}
