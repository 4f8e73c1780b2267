/*
 * Adds captioned detail rows under an attribute's own row. A derived class registers them with
 * addDetail; the fold button then changes what getComponentHeight reports and announces it, and
 * whoever lays the row out gives it the new height.
 */
#include <korvane3/remixer/effects/attributes/FoldingAttributeRow.h>

static constexpr int rowStep = AttributeRow::rowHeight + 1;

FoldingAttributeRow::FoldingAttributeRow (Attribute& a, bool isOpen) : AttributeRow (a)
{
    foldButton.setToggleState (isOpen, juce::dontSendNotification);
    foldButton.onClick = [this]
    {
        if (uiState != nullptr)
            uiState->SetUIStateInfo (K4UIStateInfo::panelOpen, foldButton.isOpen());

        tellHeightChanged();
    };
    addAndMakeVisible (foldButton);
}

void FoldingAttributeRow::addDetail (const char* caption, juce::Component& control, int width)
{
    // Only the caption is owned here; the control stays the caller's and must live as long as the
    // row is laid out.
    details.push_back ({ std::make_unique<SkinCaption> (caption), &control, width });
    addAndMakeVisible (*details.back().caption);
    addControl (control);
}

int FoldingAttributeRow::getComponentHeight() const    { return rowHeight + (foldButton.isOpen() ? (int) details.size() * rowStep : 0); }

void FoldingAttributeRow::setUIStateInfo (K4UIStateInfo& state)
{
    uiState = &state;
    foldButton.setToggleState (state.restore (K4UIStateInfo::panelOpen, foldButton.isOpen()), juce::dontSendNotification);
}

void FoldingAttributeRow::paint (juce::Graphics& g)
{
    AttributeRow::paint (g);

    // Folded, the height is rowHeight and no line is drawn.
    for (int y = rowHeight; y < getHeight(); y += rowStep)
        g.fillRect (0, y, getWidth(), 1);
}

void FoldingAttributeRow::placeControls (juce::Rectangle<int> column)
{
    constexpr int arrow = 10, indent = 34;
    const int middle = getWidth() / 2, captionLeft = startPosition + arrow + gap + indent;
    foldButton.setBounds (startPosition, 0, arrow, rowHeight);
    nameLabel.setBounds (nameLabel.getBounds().withLeft (foldButton.getRight() + gap));

    // Details are placed even while folded, when they fall below the bottom edge and are clipped.
    // The first lands at rowHeight + 3, two pixels under its line.
    for (int y = 2; auto& detail : details)
    {
        y += rowStep;
        detail.caption->setBounds (captionLeft, y, juce::jmax (0, middle - captionLeft), controlHeight);
        detail.control->setBounds (column.getX(), y, detail.width > 0 ? detail.width : column.getWidth(), controlHeight);
    }
}
