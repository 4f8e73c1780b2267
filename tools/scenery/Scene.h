// A picture described by its layers, from the ground up, at any moment of its loop:
//
//   <scene>
//     <gradient colours="0b1e3c 14507c"/>
//     <bokeh colours="ffb070" count="20"/>
//   </scene>
//
// The kinds of layers and their attributes stand in Layers.cpp. Whatever moves makes whole turns, so a movie of a scene
// loops without a seam.
#pragma once

#include <scenery/Canvas.h>

namespace scenery
{
    class Scene
    {
    public:
        // Refuses layers and attributes that don't exist.
        explicit Scene (const juce::XmlElement& description);

        juce::Image draw (int width, int height, double moment = 0, double pixelRatio = 1) const;

        // One layer alone, for documents that keep them apart.
        int numLayers() const    { return layers.getNumChildElements(); }
        juce::String layerName (int index) const;
        juce::Image drawLayer (int index, int width, int height) const;

    private:
        void paint (Canvas&, int from, int to, double moment) const;

        juce::XmlElement layers;
        int numStanding = 0;                            // of the lowest layers, which are the same at every moment
        mutable std::unique_ptr<Canvas> ground;         // what they show, for the next frame of a movie
    };
}
