// On a screen with more pixels for each point the skin's pictures are drawn from copies of twice their size, which lie beside
// them: "knob@2x.png" for "knob.png". Everyone else keeps dealing with the picture of the usual size.
#pragma once

#include <toolkit/toolkit.h>

juce::Image loadSkinPicture (const juce::File&);
juce::Image resized (juce::Image, int width, int height);               // any picture, smoothly however much smaller
juce::Image makeSmaller (const juce::Image&, int width, int height);    // the same, with such a copy
juce::MouseCursor makeSkinCursor (const juce::Image& picture, juce::Point<int> hotSpot);

// For LookAndFeel::createGraphicsContext.
std::unique_ptr<juce::LowLevelGraphicsContext> createFineGraphicsContext (const juce::Image& target, juce::Point<int> origin,
                                                                          const juce::RectangleList<int>& clip);
