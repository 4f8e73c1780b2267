/*
 * Runs a box with two pages: three options with a Next button, or a progress bar with a Cancel
 * button. showChoice and showDownload prepare a page, then showPage swaps the visible parts and
 * starts or stops the timer. Which page is up is kept nowhere but in the visibility of the cancel
 * button, which showsDownload reads for paint. The timer copies getProgress into the number that
 * the bar draws, so getProgress must be set before showDownload is called.
 */
#include <korvane3/products/songs/TrackDownloadBox.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int inset = 6, side = 20, top = 16, messageHeight = 22;

LayerDownloadController::LayerDownloadController() : Component ("Audio Enhancement")
{
    constexpr int radioGroup = 25;
    choices[0].setButtonText ("Download layered preview for this song");
    choices[1].setButtonText ("Play layered previews directly from product DVD");

    for (size_t i = 0; i < std::size (choices); ++i)
    {
        choices[i].setRadioGroupId (radioGroup);
        // A button that its radio group has just switched off leaves wanted as it is.
        choices[i].onClick = [this, i] { wanted = choices[i].getToggleState() ? i : wanted; };
        addChildComponent (choices[i]);
    }

    next.onClick = [this]
    {
        const auto chosen = std::find_if (std::begin (choices), std::end (choices), [] (auto& choice) { return choice.getToggleState(); });
        // The place of the button picks the option, so options and choices must keep the same
        // order: the third button gives installFromDisc. showChoice has switched one of them on
        // before Next can be seen.
        onNext (options[chosen - std::begin (choices)]);
    };
    cancel.onClick = [this] { onCancel(); };
    bar.setPercentageDisplay (false);

    for (auto* part : std::initializer_list<juce::Component*> { &next, &cancel, &bar })
        addChildComponent (part);
}

void LayerDownloadController::showChoice (const Offer& offer)
{
    choices[0].setEnabled (offer.canDownload);
    choices[2].setEnabled (offer.canInstall);
    choices[2].setButtonText (juce::String ("Install all layered previews from product DVD")
                              + (offer.namesFirstVolume ? "\n(Available only for volume 41 and above)" : ""));
    // The second choice is the fallback, as no offer disables it. If the user wanted the third and
    // this song can't have it, the second is switched on but wanted stays 2, so the third returns
    // with the next song that offers it.
    choices[choices[wanted].isEnabled() ? wanted : 1].setToggleState (true, juce::dontSendNotification);
    showPage (false);
}

void LayerDownloadController::showDownload()
{
    // Called once by hand, so the bar opens with the present progress and not with that of an
    // earlier download.
    timerCallback();
    showPage (true);
}

void LayerDownloadController::showPage (bool ofDownload)
{
    for (auto& choice : choices)
        choice.setVisible (! ofDownload);

    next.setVisible (! ofDownload);
    cancel.setVisible (ofDownload);
    bar.setVisible (ofDownload);
    ofDownload ? startTimerHz (10) : stopTimer();
    // The layout depends on the text of the choices, which showChoice may have changed without any
    // change of size.
    resized();
    repaint();
}

void LayerDownloadController::resized()
{
    // At the usual size 380 x 124 pixels remain here. The button takes 25 of the height, and the
    // choices need 24 + 24 + 36 = 84 of the other 99.
    auto area = getLocalBounds().reduced (side, 0).withTrimmedTop (top + messageHeight).withTrimmedBottom (inset + 10);
    next.setBounds (area.removeFromBottom (25).withSizeKeepingCentre (100, 25));
    cancel.setBounds (next.getBounds());
    bar.setBounds (area.withSizeKeepingCentre (area.getWidth(), 16));

    for (auto& choice : choices)
        choice.setBounds (area.removeFromTop (choice.getButtonText().containsChar ('\n') ? 36 : 24));
}

void LayerDownloadController::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto frame = getLocalBounds().reduced (inset);
    g.setColour (skin.getBatchPanelBackgroundColour());
    g.fillRect (frame);
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (frame);

    g.setColour (skin.getPlayerTextColour());
    g.setFont (skin.getFont (13));
    g.drawFittedText (showsDownload() ? "Downloading layered preview file:"
                                      : "To interact with the layers please select one of the following options:",
                      getLocalBounds().reduced (side, 0).withTrimmedTop (top).withHeight (messageHeight), juce::Justification::topLeft,
                      1, 0.8f);
}
