/*
 * Sets up and draws the bar with the size slider and the box for the kind of preview, both placed
 * from the right edge.
 */
#include <korvane3/browser/library/ThumbnailSizeSlider.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

BottomComp::BottomComp()
{
    size.setRange (65, 1000, 1);
    // Puts 250 at the middle, so half of the track serves 65 to 250. It is computed from the
    // range, which must be set before.
    size.setSkewFactorFromMidPoint (250);
    addAndMakeVisible (size);

    previewType.addItemList ({ "Fast Preview", "Standard Preview" }, 1);
    previewType.setSelectedId (2, juce::dontSendNotification);
    // Hidden until someone shows it.
    addChildComponent (previewType);
}

void BottomComp::resized()
{
    size.setBounds (getWidth() - 160, 7, 110, 12);
    previewType.setBounds (getWidth() - 326, 5, 135, 17);
}

void BottomComp::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getRemixer_ToolbarBg());
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.fillRect (getLocalBounds().removeFromTop (1));

    g.setOpacity (1);
    g.drawImageAt ("Thumb_size_sml.png"_skin, size.getX() - 19, 6);
    g.drawImageAt ("Thumb_size_big.png"_skin, size.getRight() + 5, 5);
}
