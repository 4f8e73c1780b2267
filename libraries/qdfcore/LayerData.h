// One layer of a document: its pixels or its adjustment, and how it is laid over those below it.
#pragma once

#include <toolkit/FrameMemory.h>

// Words 0xAARRGGBB with straight alpha, rows without gaps. Shared by all who show them, so nobody changes them.
using LayerPixels = std::shared_ptr<const FrameMemory>;

struct Levels_Input
{
    int inputBlack = 0, inputWhite = 255;
    float gamma = 1;
    int outputBlack = 0, outputWhite = 255;
};

// Percent of each channel, and of white.
struct ChannelMixer_Input
{
    int red = 0, green = 0, blue = 0, constant = 0;
};

struct LayerMask
{
    uint8_t at (int x, int y) const
    {
        return bounds.contains (x, y) ? values[(size_t) (y - bounds.getY()) * (size_t) bounds.getWidth() + (size_t) (x - bounds.getX())]
                                      : defaultColour;
    }

    juce::Rectangle<int> bounds;
    uint8_t defaultColour = 0;         // outside the bounds
    uint8_t flags = 0;
    std::vector<uint8_t> values;       // one for each pixel of the bounds; 255 shows the layer
};

class LayerData
{
public:
    enum BlendMode
    {
        MODE_NONE = -1, MODE_NORMAL = 1, MODE_DISSOLVE, MODE_DARKEN, MODE_MULTIPLY, MODE_COLORBURN, MODE_LINEARBURN, MODE_LIGHTEN,
            MODE_SCREEN,
        MODE_COLORDODGE, MODE_LINEARDODGE, MODE_OVERLAY, MODE_SOFTLIGHT, MODE_HARDLIGHT, MODE_VIVIDLIGHT, MODE_LINEARLIGHT, MODE_PINLIGHT,
        MODE_DIFFERENCE, MODE_EXCLUSION, MODE_HUE, MODE_SATURATION, MODE_COLOR, MODE_LUMINOSITY
    };

    enum LayerKind
    {
        NONE = -1, LAYER_NORMAL, LAYER_HSV, LAYER_INVERT, LAYER_SOLIDCOLOR, LAYER_BANDC, LAYER_LEVELS, LAYER_CHANNELMIXER, LAYER_THRESHOLD,
        LAYER_EFFECT,                  // shows its children
        DROP_SHADOW, INNER_SHADOW, OUTER_GLOW, INNER_GLOW, BEVEL_EMBOSS, SATIN, COLOR_OVERLAY, GRADIENT_OVERLAY, PATTERN_OVERLAY, STROKE,
        LAYER_STARTGROUP, LAYER_ENDGROUP
    };

    // How a document of our own format stores the pixels.
    enum CompressionKind { LZW = 1, JPEG, JPEG2000 };

    bool isVisible() const                   { return (flags & hidden) == 0; }
    void SetVisible (bool visible)           { flags = (uint8_t) (visible ? flags & ~hidden : flags | hidden); }
    void setKind (LayerKind);                // with the data by which other programs know groups
    bool isAdjustment() const                { return kind >= LAYER_HSV && kind <= LAYER_THRESHOLD; }

    void setImageData (LayerPixels newPixels)    { pixels = std::move (newPixels); }
    void setImageData (FrameMemory&&);
    LayerPixels getImageData() const             { return pixels; }      // null when there are none, or a damaged file lost them

    // The four characters by which files name a mode. Unknown ones stand for normal.
    static const char* getBlendString (BlendMode);
    static BlendMode getBlendMode (std::string_view key);

    juce::String name;
    juce::Rectangle<int> bounds;             // in the document; may reach beyond its edges
    BlendMode blendMode = MODE_NORMAL;
    uint8_t opacity = 255, clipping = 0, flags = 0;
    LayerKind kind = LAYER_NORMAL;
    std::vector<LayerMask> masks;
    std::vector<LayerData> children;         // of a layer with effects: the effects and its own pixels, the lowest first
    juce::MemoryBlock userData;              // what other programs have stored with the layer, carried along

    CompressionKind compression = JPEG2000;
    int qualityLevel = 100;                  // 0 to 100, which loses nothing

    // What an adjustment of each kind does.
    bool isHSVColorized = false;
    int h = 0, s = 0, v = 0;
    uint8_t solidColorR = 0, solidColorG = 0, solidColorB = 0;
    int bright = 0, contrast = 0;
    Levels_Input rgbLevels, redLevels, greenLevels, blueLevels;
    ChannelMixer_Input mixerRed, mixerGreen, mixerBlue;
    bool isMonochrome = false;               // all channels get the red one's mixture
    int thresholdLevel = 0;

private:
    static constexpr int hidden = 2;

    LayerPixels pixels;
};
