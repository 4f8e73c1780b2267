#include <korvane3/remixer/effects/RowPanel.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>

RowPanel::RowPanel (const juce::String& title, SkinColour titleColour, SkinColour header) : titleLabel (title, titleColour),
    headerColour (header)
{
    foldButton.onClick = [this]
    {
        if (uiState != nullptr)
            uiState->SetUIStateInfo (K4UIStateInfo::panelOpen, foldButton.isOpen());

        notifyTarget (SettingsMessage::panelHeightChanged);
    };

    table.setInterceptsMouseClicks (false, true);    // a click beside the controls is the panel's
    addAndMakeVisible (foldButton);
    addAndMakeVisible (titleLabel);
    addAndMakeVisible (table);
}

void RowPanel::addToHeader (juce::Component& control)
{
    headerControls.push_back (&control);
    addAndMakeVisible (control);
}

void RowPanel::setControlsEnabled (bool enabled)
{
    table.setEnabled (enabled);

    for (auto* control : headerControls)
        control->setEnabled (enabled);
}

int RowPanel::calculateHeight() const    { return headerHeight + (foldButton.isOpen() ? table.getNeededHeight() : 0); }

void RowPanel::SetHeaderXPosition (int x)
{
    headerX = x;
    resized();
}

void RowPanel::setUIStateInfo (K4UIStateInfo& state)
{
    uiState = &state;
    foldButton.setToggleState (state.restore (K4UIStateInfo::panelOpen, foldButton.isOpen()), juce::dontSendNotification);
}

// Delete that was meant for a control must not reach what the window would delete.
bool RowPanel::keyPressed (const juce::KeyPress& key)    { return key == juce::KeyPress::deleteKey; }

void RowPanel::resized()
{
    foldButton.setBounds (headerX, 0, 10, headerHeight);
    titleLabel.setBounds (foldButton.getRight() + 2, 2, juce::jmax (0, getWidth() / 2 - foldButton.getRight() - 2),
                          SettingsTable::controlHeight);
    placeHeader (getLocalBounds().withHeight (headerHeight).withTrimmedLeft (AttributeRow::controlsLeft (getWidth())).withTrimmedRight (5));
    table.setIndent (headerX + 10);
    table.setBounds (0, headerHeight + 1, getWidth(), table.getNeededHeight());
}

void RowPanel::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getColour (headerColour));
    g.fillRect (0, 0, getWidth(), headerHeight);
    g.setColour (skin.getLinesDrawnColour());
    g.fillRect (0, headerHeight, getWidth(), 1);
}
