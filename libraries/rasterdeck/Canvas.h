// The frame buffer in which every picture travels through the render engine, with the pixel kernels as its operations.
#pragma once

#include <rasterdeck/CanvasFunctions.h>
#include <toolkit/FrameMemory.h>

// A canvas can be larger than the frame in it: the allocation is a number of pixels, not a shape, and rows are always
// `_frameWidth` words long. Operations that change the frame's size keep the allocation when the new frame fits.
class Canvas
{
public:
    Canvas() = default;
    Canvas (long width, long height, short bitsPerPixel = 32);      // zero-filled; 0 x 0 when there is no such memory
    Canvas (const uint32_t* pixels, int width, int height, short bitsPerPixel = 32);
    Canvas (const Canvas&);
    Canvas (Canvas&&) noexcept;
    Canvas& operator= (const Canvas&);
    Canvas& operator= (Canvas&&) noexcept;

    long getWidth() const                { return _frameWidth; }
    long getHeight() const               { return _frameHeight; }
    uint32_t* getFrameBuffer() const     { return _frameData; }
    long getFrameSize() const            { return _frameSize; }     // bytes

    // Makes room for a frame of another size. Its pixels are whatever the memory held. False, unchanged, without memory.
    bool setFrameSize (long width, long height);

    void fromRaw (const uint32_t* pixels, long width, long height, short depth);
    bool growBounds (long left, long top, long right, long bottom, bool drawBorder = false, int borderWidth = 0,
                     int borderOpacity = 0, uint32_t borderColour = 0);     // false, unchanged, when nothing would be left
    void scale (long width, long height, bool inPlace = true);             // to the nearest pixels
    void resample (long width, long height, FREE_IMAGE_FILTER);             // smoothly

    // Any other kernel of CanvasFunctions on the whole frame: canvas.run (CanvasFunctions::FlipVertical_32_LE).
    template <typename Kernel, typename... Arguments>
    void run (Kernel kernel, Arguments&&... arguments)
    {
        if (_bytesPerPixel == 4)
            kernel (_frameData, _frameWidth, _frameHeight, std::forward<Arguments> (arguments)...);
    }

    void Fill (uint32_t word);
    void createMask (const float* points, int count);       // start point, then six floats for each cubic segment
    void CreateGradient (const juce::ColourGradient&);      // premultiplied

    // Nothing in the program calls this.
    void Bevel (uint32_t* pixels, long width, long height, uint32_t shadowColour, unsigned char shadowOpacity, uint32_t highlightColour,
                unsigned char highlightOpacity, const LevelsData& first, const LevelsData& second, double angleX, double angleY,
                int bevelHeight,
                bool effectOnly, CompositeOperator shadowOperator, CompositeOperator highlightOperator, bool shadowOn, bool highlightOn) {}

    // A source of another size keeps it: top-left corners together.
    void SetBlendMode (BlendMode);
    void Blend (const Canvas* source, int opacity);
    void BlendNormal (const Canvas* source, int opacity);
    void BlendNormalWithOpacity (int ownOpacity, const Canvas* other, int otherOpacity);    // mixes two frames

    void setOpacity (unsigned char);
    void changeOpacity (unsigned char);
    void Premultiply();
    void unPremultiply();
    void straightAlpha();       // clears the colours of transparent pixels
    void clearRGB();            // the alpha as an opaque grey picture
    void removeColorMatting (unsigned char red, unsigned char green, unsigned char blue);
    void applyMask (const uint32_t* mask, MaskMode, int opacity, bool first, bool inverted);
    void setMatte (const Canvas* matte, ChannelType source, bool invert, bool premultiply, bool composite, Channel target,
                   bool centre, long x, long y, long matteX, long matteY);
    void setChannels (SetChannelArg&);
    void shiftChannels (ChannelType forAlpha, ChannelType forRed, ChannelType forGreen, ChannelType forBlue);

    void offset (long dx, long dy);
    void displacementMap (const Canvas* map, ChannelType horizontal, int hMax, ChannelType vertical, int vMax, bool wrap);

    void adjustBrightnessContrast (short brightness, short contrast, Channel);
    void hsvColorize (long hue, long saturation, long lightness, bool colorize, ChannelControl);
    void invert (Channel);
    void colorize (unsigned char red, unsigned char green, unsigned char blue);
    void tint (const uint32_t* table, int amount);
    void ccToner (const uint32_t* table);
    void ColourReplace (uint32_t colour);

    void fastBlur (bool repeatEdgePixels, int horizontalRadius, int verticalRadius);
    void UnsharpenMask (uint32_t* target, unsigned long width, unsigned long height, double radius, int threshold, int amount);
    void dropShadow (DropShadowArg&);
    void innerShadow (DropShadowArg&);

    uint32_t* _frameData = nullptr;
    long _frameWidth = 0, _frameHeight = 0;         // the frame in use
    long _actualWidth = 0, _actualHeight = 0;       // the allocation
    long _numPixels = 0, _frameSize = 0;            // of the frame; the size in bytes
    short _bytesPerPixel = 4;                       // 3 for a depth other than 32: such a frame is only carried

private:
    void swap (Canvas&);
    void useFrame (long width, long height);

    FrameMemory memory;
    blendFunction blend = BlendFunctions::Blend_Normal_32_LE;
};
