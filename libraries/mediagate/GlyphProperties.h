// How a glyph layer looks: its character, font, fill and outline.
#pragma once

#include <toolkit/toolkit.h>

struct FillProperties
{
    bool _bIsEnabled = true;
    juce::Colour _cColour { 0xff000000 };
};

struct StrokeProperties
{
    bool _bIsEnabled = true;
    juce::Colour _cColour { 0xffff0000 };
    juce::PathStrokeType _strokeType { 1.0f };
    bool _bDashStroke = false;
    std::vector<float> _fDashedLength;              // dash, gap, dash ...
    bool _bStencilStroke = false;                   // the outline is cut out of the fill
    float _fMultiplyFactor = 1.0f;                  // scales thickness and dashes
};

struct GlyphProperties
{
    // Element "GlyphProperties" of stored projects. The character and the multiply factor aren't part of it.
    std::unique_ptr<juce::XmlElement> GetXml() const;

    // Takes over what the element holds. True only when both fill and stroke were there.
    bool LoadFromXml (const juce::XmlElement*);

    FillProperties _FillStyle;
    StrokeProperties _sStrokeStyle;
    juce::String _cCharToRender;
    juce::Font _fFont;
    bool _bIsCircle = false;                        // in place of a character; stored as a font without a typeface name
};
