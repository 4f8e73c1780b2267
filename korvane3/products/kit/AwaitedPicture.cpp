/*
 * Shows a picture that takes time to make. await sets the bar to zero and shows it, and show hides
 * it and stores the image. paint draws a valid image alone; otherwise it draws a dark field with
 * an icon, and adds the text and percentage only while the bar is visible.
 */
#include <korvane3/products/kit/AwaitedPicture.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

AwaitedPicture::AwaitedPicture()
{
    progressBar.setPercentageDisplay (false);
    addChildComponent (progressBar);
}

// An earlier image isn't cleared: it stays in view, with the bar over it as a child component,
// until show replaces it.
void AwaitedPicture::await()
{
    progress = 0;
    progressBar.setVisible (true);
}

// An invalid image is allowed and brings back the field with the icon, without the progress text.
void AwaitedPicture::show (const juce::Image& image)
{
    shownImage = image;
    progressBar.setVisible (false);
    repaint();
}

// The bar takes six tenths of the width: 180 by 20, centred, in a component 300 wide.
void AwaitedPicture::resized()    { progressBar.setBounds (getLocalBounds().withSizeKeepingCentre (getWidth() * 6 / 10, 20)); }

void AwaitedPicture::paint (juce::Graphics& g)
{
    const juce::RectanglePlacement fit = juce::RectanglePlacement::centred;
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getPlayerBackgroundColour());

    if (shownImage.isValid())
        return g.drawImage (shownImage, getLocalBounds().reduced (10).toFloat(), fit);

    const auto field = getLocalBounds().reduced (10);
    const auto middle = (float) (getWidth() / 2), height = (float) getHeight();
    g.setGradientFill ({ juce::Colours::black, middle, height * 0.6f, juce::Colours::darkblue.darker (0.7f), middle, height, false });
    g.fillRect (field);
    g.setColour (juce::Colours::black);
    g.drawRect (field, 2);
    g.setOpacity (1);

    // The icon and the texts are placed from the bar's bounds, so they move with it.
    const auto bar = progressBar.getBounds();
    g.drawImage ("Trash_big.png"_skin, getLocalBounds().reduced (10).withTop (bar.getBottom() + 10).toFloat(), fit);

    if (! progressBar.isVisible())
        return;

    g.setColour (skin.getBrowserThumbnailTextNormalColour());
    g.setFont (skin.getFont (13));
    g.drawText ("Rendering", bar.translated (0, -20), juce::Justification::centredLeft);
    // progress runs as a fraction, and the cast cuts the rest off: 0.256 is shown as 25%.
    g.drawText (juce::String ((int) (100 * progress)) + "%", bar.getRight() + 10, bar.getY(), 50, 20, juce::Justification::centredLeft);
}
