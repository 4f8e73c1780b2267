/*
 * Makes the pictures for a drag, either by writing a count onto a skin picture or by taking a
 * snapshot of part of a component at half its opacity.
 */
#include <widgetry/lists/DragImage.h>
#include <widgetry/skin/SkinSelector.h>

juce::ScaledImage DragImage::ofNumber (const juce::Image& picture, int number)
{
    // Images share their pixels when they are copied. Without a copy of its own the number would
    // stay in the caller's picture.
    auto image = picture.createCopy();
    juce::Graphics g (image);
    g.setColour (SkinSelector::getSkinInstance().getNoOfDragItemsColour());
    const juce::Font usual (11.0f, juce::Font::bold);
    const juce::Rectangle<int> place (26, 20, 21, 8);
    // A number wider than the 21 pixels of its place is set at height 9 instead of 11.
    g.setFont (usual.getStringWidth (juce::String (number)) > place.getWidth() ? usual.withHeight (9.0f) : usual);
    g.drawText (juce::String (number), place, juce::Justification::centred, false);
    return juce::ScaledImage (image);
}

juce::ScaledImage DragImage::ofStrip (juce::Component& component, juce::Rectangle<int> strip)
{
    auto image = component.createComponentSnapshot (strip);
    image.multiplyAllAlphas (0.5f);
    return juce::ScaledImage (image);
}
