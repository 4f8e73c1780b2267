// Fills the picture with a gradient of any number of colours, or makes it transparent by one: then the colours are grey, and their
// brightness is the alpha.
//
// Its attributes are a head, four for each colour, and the options. The gradient editor adds and removes colours in between.
#pragma once

#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class GradientEffect : public Effect
{
public:
    explicit GradientEffect (bool matte = false);

    void render (Canvas&, const FrameContext&) override;

    static constexpr int mostColours = 500;                 // each takes its time

    // Colour 0 is where the gradient starts, the last one where it ends; these two always stay. A new colour gets the given number
    // and lies halfway to the next one.
    int getNumberOfColours() const                          { return (attributes.size() - headSize - optionsSize) / stopSize; }
    void AddColourAttributeAt (int number);
    void RemoveColourAttributeAt (int number);
    void RemoveAddedAttributes();

    // The two ends lie at fractions of the picture; the others at a fraction (x) of the way between them.
    struct Stop { Attribute &colour, &opacity, &position; };

    Stop stopAt (int number) const;
    bool isBetween (int number) const                       { return number > 0 && number < getNumberOfColours() - 1; }
    juce::ColourGradient gradientIn (juce::Rectangle<int> area, const FrameContext&) const;

    // The smallest place of a colour behind this one; 1 when there is none.
    double GetNextProportionalValue (double place) const;

    juce::String GetUniqueEffectName() const override       { return isMatte() ? "GradientMatte" : "Gradient_Effect"; }
    juce::String GetEffectName() const override             { return GetUniqueEffectName(); }
    juce::String GetEffectNameForDisplay() const override   { return isMatte() ? "Gradient Alpha" : "Gradient Fill"; }

    void AttributeValueChanged (Attribute&) override;
    void Reset() override;
    bool LoadDataFromXml (const juce::XmlElement&) override;
    void UnloadResources() override                         { gradient = {}; }
    void PrepareForGlyph (const GlyphPlace&) override;

private:
    static constexpr int headSize = 2, stopSize = 4, optionsSize = 11;

    // Their places among the options.
    enum Option { gradientType, canvasWidth, canvasHeight, offsetX, offsetY, matteSwitch, advanced, invertMatte, allSolid, advancedEnd,
                  compositeSwitch };

    Attribute& option (Option o) const                      { return *attributes[attributes.size() - optionsSize + o]; }
    bool isMatte() const                                    { return option (matteSwitch).value.flag; }

    void addStop (int number, const juce::String& name, const char* positionName, juce::Colour, juce::Point<double> place);
    void copyStateTo (Effect&) const override;

    int nextName = 1;
    Canvas gradient;                                        // as drawn last, by this recipe
    juce::ColourGradient drawn;
};
