// A closed shape that cuts the alpha of a layer. The masks of a layer are combined in their order.
#pragma once

#include <rasterdeck/Canvas.h>

class Mask
{
public:
    // The element "MASK". An element of another name changes nothing.
    std::unique_ptr<juce::XmlElement> GetXmlElement (int id) const;
    void LoadFromXml (const juce::XmlElement&);

    // Adds the mask to `masks` of a script for the compositing application.
    void writeJsx (juce::OutputStream&) const;

    static juce::String GetStringForMaskMode (MaskMode);
    static MaskMode GetMaskModeFromStr (const juce::String&);       // none for an unknown name

    // Combines the mask into the alpha of the canvas. Each pixel of it stands for scaleX x scaleY pixels of the layer at full size.
    void render (Canvas&, bool isFirst, float scaleX, float scaleY);

    juce::String name;
    juce::Colour colour;                    // in which editors draw the path
    MaskMode mode = MaskModeAdd;
    bool inverted = false;
    bool locked = false;
    bool rotoBezier = false;
    juce::String motionBlur;                // "Same As Layer", "on", or off

    // In pixels of the layer at full size, y downwards: the start point, then for each segment two control points and its end.
    // The last segment ends at the start.
    std::vector<float> points;
    double featherX = 0, featherY = 0;
    int opacity = 0;                        // percent
    double expansion = 0;                   // only kept

private:
    // The shape drawn and softened, kept from frame to frame.
    struct Drawing
    {
        std::vector<float> points;
        int blurX = 0, blurY = 0;
        long width = 0, height = 0;

        bool operator== (const Drawing&) const = default;
    };

    Drawing drawn;
    Canvas picture;
};

// Cuts the canvas with all masks of a layer. `coverage` is for combining them; its memory is worth keeping for the next frame.
void ApplyMasksToCanvas (Canvas&, const juce::OwnedArray<Mask>&, float scaleX, float scaleY, Canvas& coverage);
