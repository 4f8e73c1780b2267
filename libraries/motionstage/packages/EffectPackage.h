// What a package of an effect preset holds: a document with the effect's parameters, and pictures of what it does. Any thread.
#pragma once

#include <motionstage/packages/Fill.h>
#include <qffcodec/PackageWriter.h>

struct EffectPackage
{
    struct Kind
    {
        enum Sample { colours, textures, gradient, disc, smallDisc, bars };

        const char* effectName;
        const char* extension;              // with its dot
        const char* document;
        const char* root;                   // of the document
        Sample sample;
    };

    // Null for an effect without a library of presets. Names are compared ignoring case.
    static const Kind* kindOf (const juce::String& uniqueEffectName);
    static const Kind* kindOf (const Effect& effect)    { return kindOf (effect.GetUniqueEffectName()); }

    // What only the one who has the libraries and the skin knows
    std::function<juce::String (const Fill&)> idOf;                 // of its package; empty without one
    std::function<juce::Image (const Fill&)> thumbnailOf;
    juce::Image testBars;                                           // on which levels and curves are shown
    bool isOfMaker = false;
    std::function<void (juce::XmlElement& document)> addMore;       // to what the effect itself stores; may be empty

    // False for an effect without a library, or when its sample can't be drawn.
    bool fill (PackageWriter&, const Effect&, const juce::String& fileName) const;

    juce::Image GetPreviewImage (const Effect&) const;
    static juce::Image genColorFFThumbNailImage (const Effect&);
    static juce::Image GetGradientPreviewImage (const Effect&, int width, int height);    // bare: neither a matte nor composited
};
