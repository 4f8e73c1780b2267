#include <widgetry/lists/DragImage.h>
#include <widgetry/skin/SkinSelector.h>

juce::ScaledImage DragImage::ofNumber (const juce::Image& picture, int number)
{
    auto image = picture.createCopy();
    juce::Graphics g (image);
    g.setColour (SkinSelector::getSkinInstance().getNoOfDragItemsColour());
    g.setFont (juce::Font (11.0f, juce::Font::bold));
    g.drawText (juce::String (number), 26, 20, 21, 8, juce::Justification::centred, false);
    return juce::ScaledImage (image);
}

juce::ScaledImage DragImage::ofStrip (juce::Component& component, juce::Rectangle<int> strip)
{
    auto image = component.createComponentSnapshot (strip);
    image.multiplyAllAlphas (0.5f);
    return juce::ScaledImage (image);
}
