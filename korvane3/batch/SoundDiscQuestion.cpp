/*
 * Lays out a dialog with a message, a box that switches the question off for one volume, and four
 * buttons whose Answer is what the modal loop gives to askForDisc().
 */
#include <korvane3/batch/SoundDiscQuestion.h>
#include <widgetry/skin/SkinSelector.h>

using juce::KeyPress;
using juce::String;

static constexpr int textLeft = 109;

NwxNotifyComp::NwxNotifyComp (const String& m, const String& volume)
    : DialogContent ("Insert Disc"), message (m), dontAskAgain ("Skip this notification for " + volume)
{
    aboutVolume.setTooltip ("This content can be rendered with a matching sound\neffect from " + volume
                            + ".Select one of the options\nbelow if you do not want to use " + volume + ".");
    aboutNotice.setTooltip ("If you install " + volume
                            + " in future you can have this dialog \nprompt appear again by enabling \"Prompt Insert Disc for Notification "
                            "\nfor matching audio from volume\"in Preferences > General > Dialog.");

    for (auto* button : { &aboutVolume, &aboutNotice })
    {
        button->setImages ({ "info_tooltip_nor.png"_skin, "info_tooltip_over.png"_skin });
        addAndMakeVisible (*button);
    }

    addAndMakeVisible (dontAskAgain);
    auto& ok = addButton ("Ok", discIsIn, KeyPress (KeyPress::returnKey));
    // GetCheckButtonState() is true while the box is not ticked. Ticking it therefore disables
    // "Ok", and leaves skipping or cancelling to a user who wants no more questions.
    dontAskAgain.onClick = [this, &ok] { ok.setEnabled (GetCheckButtonState()); };

    addButton ("Skip", skipSound);
    addButton ("SkipAll", skipAllSounds);
    addButton ("Cancel", cancel, KeyPress (KeyPress::escapeKey));
}

void NwxNotifyComp::resized()
{
    DialogContent::resized();
    dontAskAgain.setBounds (textLeft - 4, getHeight() - 77, 230, 20);

    const auto size = aboutVolume.getNormalImage().getBounds();
    // The image starts at 0, 0, so its bounds serve as the button's size and just need moving.
    aboutVolume.setBounds (size.withPosition (getWidth() - 95, 20));
    // Centred on the height of the box: an image 16 high beside a box of 20 sits 2 lower than its
    // top.
    aboutNotice.setBounds (size.withPosition (dontAskAgain.getRight() + 10,
                                              dontAskAgain.getY() + (dontAskAgain.getHeight() - size.getHeight()) / 2));
}

void NwxNotifyComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    // The base paints first, so that icon and text lie over what it draws.
    DialogContent::paint (g);
    g.drawImageAt ("icon_render.png"_skin, 15, 20);
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (13));
    // The 30 is the baseline of the first line, not its top. Longer messages wrap at 230, the
    // width of the box below.
    g.drawMultiLineText (message, textLeft, 30, 230);
}
