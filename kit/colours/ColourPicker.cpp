/*
 * Joins a swatch and an eye dropper button into one control, in which the swatch alone holds the
 * colour. The swatch's own changes are passed on by the change listener, while a colour picked
 * from the screen is first set silently and then announced from here.
 */
#include <kit/colours/ColourPicker.h>
#include <kit/colours/EyeDropperDialog.h>

KvColorPicker::KvColorPicker (juce::Colour colour, bool preview) : swatchButton (colour, preview)
{
    swatchButton.addChangeListener (this);
    addAndMakeVisible (swatchButton);

    eyeDropperButton.setImages ({ "but_picker_nor.png"_skin, "but_picker_over.png"_skin }, { "but_picker_over.png"_skin });
    eyeDropperButton.setTooltip ("Eye Dropper");
    eyeDropperButton.onClick = [this] { showEyeDropper(); };
    addAndMakeVisible (eyeDropperButton);
    setSize (width, height);
}

void KvColorPicker::resized()
{
    swatchButton.setBounds (0, 0, 26, 14);
    eyeDropperButton.setBounds (30, 0, 16, 14);
}

// The button is lit as long as the eye dropper runs.
void KvColorPicker::showEyeDropper()
{
    // This component may be deleted while pick() waits in its modal loop, so no member may be
    // touched before the check.
    const SafePointer<KvColorPicker> stillThere (this);
    const auto colour = EyeDropperDialog (getColour(), *this).pick();

    if (stillThere == nullptr)
        return;

    eyeDropperButton.setToggleState (false, juce::dontSendNotification);

    if (colour && *colour != getColour())
    {
        setColour (*colour);
        sendSynchronousChangeMessage();
    }
}
