/*
 * Offers two radio buttons, for streaming previews only or also keeping them, and a switch for
 * layered previews. The choice of streaming is stored in update(), but picking the first button
 * clears the download queue at once if the user agrees. The layer switch is stored with each
 * click.
 */
#include <korvane3/shell/preferences/KvPrefPreviewComponent.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr const char* texts[][2] =
{
    { "Stream Video Previews Directly from Web", "(Previews are not saved to local drive)" },
    { "Stream and Download Video Previews",      "(Previews will stream immediately and then downloaded to local drive)" }
};

KvPrefPreviewComponent::KvPrefPreviewComponent() : PreferencePanel (200)
{
    auto& skin = SkinSelector::getSkinInstance();
    addGroup ("Animation, Film and Video Previews", 20, 104);

    for (int i = 0; i < 2; ++i)
    {
        auto &choice = choices[i];
        auto &explanation = explanations[i];
        choice.setButtonText (texts[i][0]);
        choice.setRadioGroupId (3);
        choice.setBounds (indent, 32 + boxInset + 40 * i, 400, 22 - boxInset);
        addAndMakeVisible (choice);

        explanation.setText (texts[i][1], juce::dontSendNotification);
        explanation.setFont (skin.getFont (12));
        explanation.setColour (juce::Label::textColourId, skin.getSettingsHeaderTextColour());
        explanation.setBounds (indent + 20, 47 + 40 * i, 430, 20);
        addAndMakeVisible (explanation);
    }

    // The comparison serves as the index: streamAndKeep gives 1, any other stored value gives 0,
    // so one button is on from the start.
    choices[preferences().streamOption == streamAndKeep].setToggleState (true, juce::dontSendNotification);
    // JUCE also calls onClick of a radio button that another one of its group turns off, so the
    // state is checked: only turning this one on may end downloads.
    choices[0].onClick = [this] { if (choices[0].getToggleState()) endDownloads(); };

    // At once, too.
    addGroup ("Layerhum Layered Previews", 147, 49);
    auto& asks = addSwitch ("Always show Layerhum layered preview options in player panel.", preferences().layerOptionState, 162);
    asks.onClick = [this] { updateSwitches(); };
}

// At once: cancelling the dialog doesn't bring them back.
void KvPrefPreviewComponent::endDownloads()
{
    constexpr int yes = 1;

    // With an empty queue there is nothing to lose, and the choice stands without a question.
    if (K3MovieDownloadStack::GetInstance()->getNumRows() == 0)
        return;

    // Any answer but yes keeps the queue and turns the second button on again, which turns the
    // first off through their radio group.
    if (Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "Korvane is currently downloading previews from the web. Changing this preference will cancel "
                                           "all the downloads that are queued. Do you wish continue?", Utilities::kButtonsYesNo) == yes)
        K3MovieDownloadStack::GetInstance()->removeAll();
    else
        choices[1].setToggleState (true, juce::dontSendNotification);
}

void KvPrefPreviewComponent::update()    { preferences().streamOption = choices[1].getToggleState() ? streamAndKeep : stream; }
