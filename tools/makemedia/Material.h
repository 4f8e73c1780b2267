// A square picture that goes on without a seam where copies of it lie side by side.
//
//     <texture name="Oak" kind="wood" colours="6b4423 b98a55" depth="0.3"/>     colours: from the lowest places to the highest
//     <pattern name="Dots" path="..."/>                                         white on nothing; the path as in SVG, on 100 x 100
#pragma once

#include <toolkit/toolkit.h>

juce::Image drawMaterial (const juce::XmlElement&);
juce::Image drawPattern (const juce::XmlElement&);
