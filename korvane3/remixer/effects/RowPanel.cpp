#include <korvane3/remixer/effects/RowPanel.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>

static constexpr int rowStep = RowPanel::headerHeight + 1, controlHeight = AttributeRow::controlHeight;

RowPanel::RowPanel (const juce::String& title, SkinColour titleColour, SkinColour header) : titleLabel (title, titleColour), headerColour (header)
{
    foldButton.onClick = [this]
    {
        if (uiState != nullptr)
            uiState->SetUIStateInfo (K4UIStateInfo::panelOpen, foldButton.isOpen());

        notifyTarget (SettingsMessage::panelHeightChanged);
    };

    addAndMakeVisible (foldButton);
    addAndMakeVisible (titleLabel);
}

void RowPanel::addRow (const char* caption, juce::Component& control, int width)
{
    rows.push_back ({ std::make_unique<SkinCaption> (caption), &control, width });
    addAndMakeVisible (*rows.back().caption);
    addAndMakeVisible (control);
}

void RowPanel::addToHeader (juce::Component& control)
{
    headerControls.push_back (&control);
    addAndMakeVisible (control);
}

void RowPanel::setControlsEnabled (bool enabled)
{
    for (auto& row : rows)
        row.control->setEnabled (enabled);

    for (auto* control : headerControls)
        control->setEnabled (enabled);
}

int RowPanel::calculateHeight() const    { return headerHeight + (foldButton.isOpen() ? (int) rows.size() * rowStep : 0); }

void RowPanel::SetHeaderXPosition (int x)
{
    headerX = x;
    resized();
}

void RowPanel::SetIndent (int width)
{
    indent = width;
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
    const int controlsLeft = AttributeRow::controlsLeft (getWidth()), middle = getWidth() / 2;
    foldButton.setBounds (headerX, 0, 10, headerHeight);
    titleLabel.setBounds (foldButton.getRight() + 2, 2, juce::jmax (0, middle - foldButton.getRight() - 2), controlHeight);
    placeHeader (getLocalBounds().withHeight (headerHeight).withTrimmedLeft (controlsLeft).withTrimmedRight (5));

    for (int y = 2; auto& row : rows)
    {
        y += rowStep;
        const int left = headerX + indent, width = row.width > 0 ? row.width : getWidth() - controlsLeft - 5;
        row.caption->setBounds (left, y, juce::jmax (0, middle - left), controlHeight);
        row.control->setBounds (controlsLeft, y, width, controlHeight);
    }
}

void RowPanel::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getColour (headerColour));
    g.fillRect (0, 0, getWidth(), headerHeight);
    g.setColour (skin.getLinesDrawnColour());

    if (foldButton.isOpen())
        g.fillRect (getWidth() / 2, headerHeight, 1, getHeight() - headerHeight);

    for (int y = headerHeight; y < getHeight(); y += rowStep)
        g.fillRect (0, y, getWidth(), 1);
}
