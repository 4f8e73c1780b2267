// One document with layers, for those who show it: layers can be switched, faded and tinted, and the picture follows.
#pragma once

#include <qdfcore/ImageReader.h>

class QDFImageObject
{
public:
    // False: the file is missing, damaged or no document with layers, and none is open.
    bool openFile (const juce::File&);
    void closeFile();

    const ImageReader* getQDF() const               { return image.get(); }

    // The picture as it is now, as large as the document; null without one. Takes long after a change.
    LayerPixels getImage();

    // All of these do nothing for a layer that isn't there.
    void switchLayerVisibility (int layer, bool visible);
    bool isLayerVisible (int layer) const           { return image != nullptr && image->isLayerVisible (layer); }
    void changeLayerOpacity (int layer, double percent);
    double getLayerOpacity (int layer) const;       // percent
    void setRender (int layer, bool render);        // apart from its visibility
    void colorizeLayer (int layer, juce::uint8 red, juce::uint8 green, juce::uint8 blue);
    void removeColorize (int layer);
    void doFill (bool fillsWithColour);             // instead of tinting. Nothing in the program calls this.

    // Shown in place of the lowest layer, and as large as that. Null: the layer itself. Nothing in the program calls this.
    void setBackgroundImage (LayerPixels);

    // What products let the user recolour: whether a layer begins white, black or in a colour of its own.
    enum LayerAttribTypes { LIGHT, DARK, COLORIZE };
    struct LayerAttribs
    {
        LayerAttribTypes type = LIGHT;
        juce::Colour colour { 127, 127, 127 };      // of the tint, or the layer's own
        bool shouldColorize = false, shouldRender = true;
    };
    const LayerAttribs* getLayerAttributes (int layer) const;

    // Nothing in the program calls these.
    bool exportPNG (const juce::File&);             // without the lowest layer
    bool exportQDF (const juce::File&, const juce::File& thumbnail, int thumbnailWidth, int thumbnailHeight);    // tinted as it is shown

private:
    LayerAttribs* attributes (int layer)            { return const_cast<LayerAttribs*> (getLayerAttributes (layer)); }
    LayerPixels tinted (int layer, const LayerData&) const;

    std::unique_ptr<ImageReader> image;
    std::vector<LayerAttribs> layerAttributes;
    LayerPixels background;
    bool dirty = true, fills = false;
};
