// The arguments of kernels that take more than a few. The caller fills all fields; pointers are only borrowed for the call.
#pragma once

#include <toolkit/toolkit.h>
#include <rasterdeck/Enumerations.h>

struct ChannelBlurArg
{
    int32_t hAlphaAmount, vAlphaAmount, hRedAmount, vRedAmount, hGreenAmount, vGreenAmount, hBlueAmount, vBlueAmount;
    bool repeatEdgePixels;
};

// Percentages: how much of each old channel goes into each new one.
struct ChannelMixerArg
{
    int32_t RedRed, RedGreen, RedBlue, RedConst;
    int32_t GreenRed, GreenGreen, GreenBlue, GreenConst;
    int32_t BlueRed, BlueGreen, BlueBlue, BlueConst;
    bool monochrome;
};

struct ColorBalanceTableArg
{
    unsigned char* redLookUpTable;          // 256 entries each, filled by the call
    unsigned char* greenLookUpTable;
    unsigned char* blueLookUpTable;
    int32_t shadowRedBalance, shadowGreenBalance, shadowBlueBalance;
    int32_t midtoneRedBalance, midtoneGreenBalance, midtoneBlueBalance;
    int32_t highlightRedBalance, highlightGreenBalance, highlightBlueBalance;
};

struct DropShadowArg
{
    float angle;                            // degrees, 0 up, clockwise
    int32_t distance, radius;
    uint32_t color;
    uint8_t opacity;                        // percent
    bool shadowOnly, knocksOutDropShadow;
};

struct GlowArg
{
    float glowThreshold, glowIntensity;
    int32_t glowRadius;
    uint8_t redColorA, greenColorA, blueColorA, redColorB, greenColorB, blueColorB;
    bool originalColor;
    CompositeOriginal compositeOriginal;
    Dimension dimension;
};

// A curve through points (inputval[i], outputval[i]).
struct LevelsData
{
    double inputval[256], outputval[256];
};

struct SetChannelArg
{
    bool setAlphaChannel;   ChannelType channelForAlpha;    uint32_t* layerAlphaImage;  int32_t layerAlphaWidth, layerAlphaHeight;
    bool setRedChannel;     ChannelType channelForRed;      uint32_t* layerRedImage;    int32_t layerRedWidth, layerRedHeight;
    bool setGreenChannel;   ChannelType channelForGreen;    uint32_t* layerGreenImage;  int32_t layerGreenWidth, layerGreenHeight;
    bool setBlueChannel;    ChannelType channelForBlue;     uint32_t* layerBlueImage;   int32_t layerBlueWidth, layerBlueHeight;
};

struct ThresholdArg
{
    bool modifyForAlpha, modifyForRed, modifyForGreen, modifyForBlue, modifyForLuminance;
    float alphaThreshold, redThreshold, greenThreshold, blueThreshold, luminanceThreshold;
};

struct CheckerBoardArg
{
    int32_t anchorX, anchorY, gridWidth, gridHeight, featherWidth, featherHeight;
    uint32_t colorA, colorB;
    int8_t opacity;
};

struct GridArg
{
    int32_t anchorX, anchorY, gridWidth, gridHeight, featherWidth, featherHeight;
    int32_t border;
    uint32_t color;
    int8_t opacity;
    bool invertGrid;
};

struct PatternFillArg
{
    float _tileSizeX, _tileSizeY, _spaceX, _spaceY;

    bool _aspect;                           // the height follows the width by this ratio
    float _aspectratio, _scaleX, _scaleY;
    bool _scaleRandom;
    float _rndSeedScale, _minScale, _maxScale;

    float _rotation;
    bool _rotationRandom;
    float _rndSeedRotate, _minRotate, _maxRotate;

    float _offsetX, _offsetY;
    bool _offsetRandom;
    float _rndSeedOffset, _minOffset, _maxOffset;
};

struct CropAndStrokeArg
{
    float startX, startY, endX, endY, panX, panY;
    int32_t compositeMode;                  // the content over the stroke, under it, or left out: as CompositeOriginal
    uint8_t strokeRed, strokeGreen, strokeBlue;
    float strokeOpacity;                    // percent
    int32_t thickness;
    bool strokeEnabled;
    int32_t blendWithOriginal;              // percent
};
