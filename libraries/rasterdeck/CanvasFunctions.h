// The pixel kernels of the render engine. Pixels are words 0xAARRGGBB, rows from the top without gaps, colours straight (not
// premultiplied) unless a line says otherwise. A kernel works in place, does nothing for a null buffer or a size below 1,
// keeps the alpha when it changes colours and the reverse, and may run on several threads at once on different buffers.
// Percentages are limited to 0..100.
#pragma once

#include <FreeImage.h>
#include <rasterdeck/Arguments.h>
#include <rasterdeck/BlendFunctions.h>

namespace CanvasFunctions
{
    // Blending
    void Blend_32_LE (uint32_t* destination, long width, long height, const uint32_t* source, int opacity, blendFunction,
                      long sourceWidth, long sourceHeight, long x, long y, juce::Thread*);
    // `out` is a reference and needs an existing variable of the type that Canvas keeps in
    // `blend`.
    blendFunction SetBlendMode_32_LE (BlendMode, blendFunction& out);       // normal for a mode without a function of its own
    void GetBlendString (BlendMode, juce::String& out);                     // the mode's entry point in the graphics card's program

    // Alpha. Premultiplying keeps opaque pixels exactly; alpha 0 becomes the word 0 both ways.
    void PremultiplyData (uint32_t* pixels, long width, long height);
    // A premultiplied colour is scaled by alpha / 255: 200 at alpha 128 is stored as 100, and 100
    // turns back into about 199, so a round trip loses detail, more so at low alpha.
    // BoxFilter::blur expects the premultiplied form for words, unlike the kernels here that take
    // straight colours.
    void UnPremultiply (uint32_t* pixels, long width, long height);
    // Takes a number of pixels instead of a width and a height. It doesn't suit Canvas::run, which
    // passes both: the height would land in `value`.
    void ChangeOpacity_32_LE (uint32_t* pixels, unsigned long count, unsigned char value);
    void RemoveColorMatting_32_LE (uint32_t* pixels, long width, long height, unsigned char red, unsigned char green, unsigned char blue);
    void ByteSwap (uint32_t* pixels, int width, int height);

    // Reading
    bool IsTransparent (const uint32_t* pixels, long width, long height);   // all opaque black counts as transparent
    // The results come back through the four references. Canvas::run forwards them as references
    // too, but doesn't call the kernel for a frame that isn't 32 bits deep, so give the variables
    // a value beforehand.
    void GetVisibleBounds (const uint32_t* pixels, long width, long height, long& x, long& y, long& visibleWidth, long& visibleHeight);
    // Call it directly with the frame's buffer: Canvas::run returns nothing, so the counts would
    // be lost.
    std::array<int, 256> GenerateHistogram (const uint32_t* pixels, long width, long height, Channel);

    // Mattes and channels
    void ShiftChannels_32_LE (uint32_t* pixels, long width, long height,
                              ChannelType forAlpha, ChannelType forRed, ChannelType forGreen, ChannelType forBlue);
    // The matte brings its own size and may differ from the frame. Three bools follow one another,
    // and the compiler won't notice if they are swapped: invert, premultiply, composite.
    void SetMatte_32_LE (uint32_t* pixels, long width, long height, const uint32_t* matte, long matteWidth, long matteHeight,
                         ChannelType source, bool invert, bool premultiply, bool composite, Channel target,
                         bool centre, long x, long y, long matteX, long matteY);
    // The argument is a reference that isn't const, so it has to be a named variable; a temporary
    // won't compile. The same goes for the other kernels that take such a struct.
    void SetChannels_32_LE (uint32_t* pixels, long width, long height, SetChannelArg&);
    void SetMatteAlphaInverted (uint32_t* pixels, long width, long height, const uint32_t* matte, long matteWidth, long matteHeight,
                                int opacity);
    // No size is passed for the matte, so it must have the width and height of the frame.
    // ApplyMask_32_LE expects the same of its mask.
    void TrackMatte_32_LE (uint32_t* pixels, long width, long height, const uint32_t* matte, BlendMode trackMatteMode, int opacity);
    void ApplyMask_32_LE (uint32_t* pixels, long width, long height, const uint32_t* maskPixels, MaskMode, int opacity, bool first,
                          bool inverted);

    // Scaling and geometry
    void ScaleNN_32_LE (const uint32_t* pixels, long width, long height, long newWidth, long newHeight, uint32_t* target);
    void Resample_32_LE (const uint32_t* pixels, long width, long height, long newWidth, long newHeight, FREE_IMAGE_FILTER,
                         uint32_t* target);
    // The caller owns the returned array, which is freed with the pointer. As the name has two
    // overloads, it can't be handed to Canvas::run without a cast that picks one.
    std::unique_ptr<uint32_t[]> Rescale (const uint32_t* pixels, int width, int height, int newWidth, int newHeight,
                                         FREE_IMAGE_FILTER, int bytesPerPixel);
    juce::Image Rescale (const juce::Image&, int width, int height, FREE_IMAGE_FILTER);
    // The target comes first here and the source after it, the reverse of the scaling kernels
    // above.
    void Tile (uint32_t* target, long width, long height, const uint32_t* tile, long tileWidth, long tileHeight);
    void Offset_32_LE (uint32_t* pixels, long width, long height, long dx, long dy);
    void FlipHorizontal_32_LE (uint32_t* pixels, long width, long height);
    void FlipVertical_32_LE (uint32_t* pixels, long width, long height);
    // The tile sizes are percentages, so values above 100 count as 100.
    void MotionTile_32_LE (uint32_t* pixels, long width, long height, long x, long y, int tileWidthPercent, int tileHeightPercent);
    void Mirror_32_LE (uint32_t* pixels, long width, long height, long x, long y, float angle);
    // Each axis has its own channel of the map and its own maximum, and the map its own size.
    void DisplacementMap_32_LE (uint32_t* pixels, long width, long height, const uint32_t* map, long mapWidth, long mapHeight,
                                ChannelType horizontal, int hMax, ChannelType vertical, int vMax, bool wrap);

    // Colour adjustments
    void AdjustBrightnessContrast_32_LE (uint32_t* pixels, long width, long height, short brightness, short contrast, Channel);
    // The table carries no length. An 8-bit channel can index entries 0 to 255, so it takes 256
    // bytes, as does the output table; both must be filled before Levels_32_LE reads them.
    void CreateInputGradient_32_LE (unsigned char* table, unsigned short black, unsigned short white, float gamma);
    void CreateOutputGradient_32_LE (unsigned char* table, unsigned short outBlack, unsigned short outWhite);
    void Levels_32_LE (uint32_t* pixels, long width, long height, const unsigned char* input, const unsigned char* output, Channel);
    // The size is unsigned here: a negative long would arrive as a huge number, so it has to be
    // checked before the call.
    void ApplyCurvedLevels (uint32_t* pixels, unsigned long width, unsigned long height, const LevelsData&, Channel);
    void LevelChannelInImage (uint32_t* pixels, long width, long height, Channel, double input, double output);
    // Inverting turns a value v into 255 - v, 200 into 55, so a second call with the same channel
    // restores the picture.
    void Invert_32_LE (uint32_t* pixels, long width, long height, Channel);
    void Threshold_32_LE (uint32_t* pixels, long width, long height, ThresholdArg&);
    void ChannelMixer_32_LE (uint32_t* pixels, long width, long height, ChannelMixerArg&);
    void Colorize_32_LE (uint32_t* pixels, long width, long height, unsigned char red, unsigned char green, unsigned char blue);
    void ColorizeWithAlpha_32_LE (uint32_t* pixels, long width, long height, const uint32_t* layer, long layerWidth, long layerHeight,
                                  long left, long top, unsigned char red, unsigned char green, unsigned char blue);
    // Shadow comes before highlight here, while CreateColorBufferForCCToner takes the highlight
    // first and the shadow last. The amount isn't part of the table, so one table serves
    // Tint_32_LE at different strengths.
    void CreateColorBufferForTint (uint32_t* table, uint32_t shadow, uint32_t highlight);                       // 256 entries
    void Tint_32_LE (uint32_t* pixels, long width, long height, const uint32_t* table, int amount);
    void CreateColorBufferForCCToner (uint32_t* table, uint32_t highlight, uint32_t midtone, uint32_t shadow);  // 256 entries
    void CCToner_32_LE (uint32_t* pixels, long width, long height, const uint32_t* table);
    // Another kernel that counts pixels: through Canvas::run the height would be taken for the
    // colour.
    void ColourReplace_32_LE (uint32_t* pixels, unsigned long count, uint32_t colour);
    void CreateColorBalanceLookUpTable_32_LE (ColorBalanceTableArg&);
    // Wants three separate tables, one for each colour, with an entry for each of the 256 values
    // of a channel.
    void ColorBalance_32_LE (uint32_t* pixels, long width, long height, const unsigned char* red, const unsigned char* green,
                             const unsigned char* blue, bool preserveLuminosity);
    void HSVColorize_32_LE (uint32_t* pixels, long width, long height, long hue, long saturation, long lightness, bool colorize,
                            ChannelControl);

    // Blurs and sharpening
    void BoxBlur_32_LE (uint32_t* pixels, long width, long height, bool repeatEdgePixels, int horizontalRadius, int verticalRadius);
    // Has the same parameters as BoxBlur_32_LE, so the two can be exchanged in a call.
    void FastBlur_32_LE (uint32_t* pixels, long width, long height, bool repeatEdgePixels, int horizontalRadius, int verticalRadius);
    void AlphaBlur_32_LE (uint32_t* pixels, long width, long height, int rx, int ry);
    void ChannelBlur_32_LE (uint32_t* pixels, long width, long height, ChannelBlurArg&);
    // Unsharp masking adds to a pixel part of its difference from a blurred copy: 120 over a blur
    // of 100 becomes 130 at half strength. The source comes first here, and the target has a size
    // of its own.
    void UnsharpenMask (const uint32_t* source, unsigned long width, unsigned long height, uint32_t* target, unsigned long targetWidth,
                        unsigned long targetHeight, double radius, int threshold, int amount);

    // Shadows, glows, emboss and mosaic
    void DropShadow_32_LE (uint32_t* pixels, long width, long height, DropShadowArg&);
    // Shares DropShadowArg with the drop shadow, so a change to that struct reaches both kernels.
    void InnerShadow_32_LE (uint32_t* pixels, long width, long height, DropShadowArg&);
    void AlphaGlow_32_LE (uint32_t* pixels, long width, long height, GlowArg&);
    void ColorGlow_32_LE (uint32_t* pixels, long width, long height, GlowArg&);
    // The three glows share GlowArg in the same way.
    void ColorGlowAB_32_LE (uint32_t* pixels, long width, long height, GlowArg&);
    void Emboss_32_LE (uint32_t* pixels, long width, long height, long dx, long dy, short contrast);
    void Mosaic_32_LE (uint32_t* pixels, long width, long height, int horizontalBlocks, int verticalBlocks, bool sharpColors);

    // Generators
    void LinearColorRamp_32_LE (uint32_t* pixels, long width, long height, uint32_t start, uint32_t end, float angle, int offsetX,
                                long length);
    void RadialColorRamp_32_LE (uint32_t* pixels, long width, long height, uint32_t start, uint32_t end, int cx, int cy, int radius);
    void CheckerBoard_32_LE (uint32_t* pixels, long width, long height, CheckerBoardArg&);
    void Grid_32_LE (uint32_t* pixels, long width, long height, GridArg&);
    void PatternFillEffect (uint32_t* pixels, long width, long height, const uint32_t* pattern, long patternWidth, long patternHeight,
                            PatternFillArg&, float scale, bool resampleFirst, FREE_IMAGE_FILTER);
    void CropAndStroke (uint32_t* pixels, long width, long height, CropAndStrokeArg&);

    // Wipes and dissolve: they lower the alpha.
    void LinearWipe_32_LE (uint32_t* pixels, long width, long height, float angle, int completion, int featherX, int featherY);
    // `completion` is a float here but an int in the other two wipes: 12.5 is kept here and cut to
    // 12 there.
    void RadialWipe_32_LE (uint32_t* pixels, long width, long height, long cx, long cy, float completion, int feather, WipeDirection);
    // `order` belongs to the caller and isn't changed, so one table can serve the steps of a
    // dissolve while `completion` moves on.
    void BlockDissolve_32_LE (uint32_t* pixels, long width, long height, const int32_t* order, int completion, long blockWidth,
                              long blockHeight,
                              int feather, bool soft);
}
