// Draws a picture, a text mostly, as a solid body: depth behind the shape, a bevelled face, highlight and shadow.
#pragma once

#include <toolkit/toolkit.h>
#include <rasterdeck/Enumerations.h>

struct StructTypeliftConfigParams_tag
{
    uint32_t* pixels = nullptr;             // replaced by the result
    long width = 0, height = 0;
    const uint32_t* texture = nullptr;      // of the same size, or none

    int depth = 0;                          // pixels
    float angle = 0;                        // where the body recedes to: degrees, 0 up, clockwise
    int opacity = 100;                      // percent, of the depth

    // Numbered as the effect's menus are. Damaged presets hold other numbers, too.
    enum Fill : int { fillsDepth = 1, fillsFaceAndDepth };
    enum FillType : int { solid = 1, repeatedEdge, textured };

    Fill fill = fillsDepth;
    FillType fillType = solid;
    uint32_t fillColour = 0xff000000;

    bool shade = false, highlightOn = false, shadowOn = false;
    bool effectOnly = false;                // only the highlight and the shadow
    bool depthOnly = false;                 // without the face

    uint32_t highlightColour = 0xffffffff, shadowColour = 0xff000000;
    int highlightOpacity = 100, shadowOpacity = 100;
    double highlightLevels[3] { 0, 255, 1 }, shadowLevels[3] { 0, 255, 1 };     // input black, input white, gamma
    CompositeOperator highlightOperator = OverCompositeOp, shadowOperator = OverCompositeOp;

    float lightZ = 0, lightY = 0;           // the light's direction: degrees in the plane of the picture, and above it
    int bevelHeight = 1;                    // pixels, at least 1

    juce::Thread* thread = nullptr;         // may be asked to stop
};

struct Typelift
{
    // False, with the pixels unchanged, for a size that isn't one or when the thread is asked to stop.
    static bool PerformTypelift (const StructTypeliftConfigParams_tag&);
};
