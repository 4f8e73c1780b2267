/*
 * Draws the chosen picture, shrunk where needed to fit inside its margins, or a framed square with
 * a hint while the image is invalid.
 */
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
    // The square keeps a margin on both axes: 200 by 75 pixels give min (180, 65) = 65, and so a
    // font of 65 / 5 = 13. A side of 30 would give 6, which is raised to 9.
    const int side = std::min (getWidth() - 20, getHeight() - 10);
    const auto square = getLocalBounds().withSizeKeepingCentre (side, side);
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (square);
    g.setColour (juce::Colours::black);
    g.drawRect (square);

    g.setFont (skin.getFont (juce::jlimit (9.0f, 13.0f, (float) side / 5)));    // on several lines where it is small
    g.setColour (skin.getSettingsHeadingSelectedTextColour().withAlpha (0.7f));
    g.drawFittedText ("Choose an item to preview", square.reduced (2), juce::Justification::centred, 3, 1.0f);
}
