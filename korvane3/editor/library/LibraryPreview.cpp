#include <korvane3/editor/library/LibraryPreview.h>
#include <widgetry/skin/SkinSelector.h>

void LYPreviewComponent::SetPreviewImage (const juce::Image& newImage)
{
    image = newImage;
    repaint();
}

void LYPreviewComponent::paint (juce::Graphics& g)
{
    if (image.isValid())
        return g.drawImage (image, getLocalBounds().reduced (15, 10).toFloat(),
                            juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);

    auto& skin = SkinSelector::getSkinInstance();
    const int side = std::min (getWidth() - 20, getHeight() - 10);
    const auto square = getLocalBounds().withSizeKeepingCentre (side, side);
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (square);
    g.setColour (juce::Colours::black);
    g.drawRect (square);

    const juce::String prompt ("Choose an item to preview");
    auto font = skin.getFont (13);

    while (font.getStringWidth (prompt) > side && font.getHeight() > 9)
        font.setHeight (font.getHeight() - 1);

    g.setFont (font);
    g.setColour (skin.getSettingsHeadingSelectedTextColour().withAlpha (0.7f));
    g.drawText (prompt, square.withSizeKeepingCentre (side, 20), juce::Justification::centred);
}
