// The skin's vector icons: strokes and shapes on a grid of 24 by 24, drawn crisply at any size.
//
// One icon a line: its name, then tokens.
//   w1.8 line width   h0.4 opacity   k dark colour from here on
//   P open line   F filled polygon   (points x,y)        Q quadratic curve (3 points)
//   C circle   D disc (x,y,r)        A arc (x,y,r,from,to in degrees, clockwise from the top)
//   R rectangle   B filled rectangle (x,y,w,h[,corner])  T text (x,y,height,text)
#pragma once

#include <makeskin/Palette.h>

class Icons
{
public:
    explicit Icons (const juce::File& list);

    void draw (juce::Graphics&, const juce::String& name, juce::Rectangle<float> area, juce::Colour, const Palette&) const;

private:
    std::map<juce::String, juce::StringArray> icons;
};
