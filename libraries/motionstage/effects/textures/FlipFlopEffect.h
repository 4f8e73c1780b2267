// What gives each glyph or word of a text a swatch of its own: nine swatches, and a text of digits that says in which order they
// come, again and again. The text engine draws glyph by glyph and chooses the swatch for each; a layer without one stays as it is.
#pragma once

#include <motionstage/effects/Effect.h>

enum class EnumFlipFlopOrder { perWord = 1, perGlyph };

class FlipFlopEffect : public Effect
{
public:
    static constexpr int numberOfSwatches = 9;

    EnumFlipFlopOrder getFlipFlopOrder() const              { return order; }
    void setFlipFlopOrder (EnumFlipFlopOrder o)             { order = o; }
    juce::String getFlipFlopType() const                    { return type; }
    void setFlipFlopType (const juce::String& digits)       { type = digits; }

    // The types that the editor offers: three that stay, and three that users change in turn.
    static juce::StringArray getDefaultFlipFlopTypeArr();
    juce::StringArray getUserDefFlipFlopTypeArr() const     { return userTypes; }
    int updUserDefFlipFlopTypeArr (const juce::String& type);       // uses it; returns its number in the editor's list, 5 to 7

    // A type with all swatches in the order that belongs to the seed.
    void RandFlipFlopType (int seed);
    int GetFlipFlopTypeRandVal() const                      { return seed; }
    bool isEffectRandomized() const                         { return isRandomized; }
    void SetEffectRandomized (bool randomized)              { isRandomized = randomized; }

    // The swatch that a glyph gets, from 0; -1 for none. Both places count from 0.
    int getSwatchFor (int glyphIndex, int wordIndex) const;

    void PrepareForGlyph (const GlyphPlace& glyph) override     { currentSwatch = getSwatchFor (glyph.glyphIndex, glyph.wordIndex); }

    void Reset() override;
    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override;
    bool LoadDataFromXml (const juce::XmlElement&) override;

    int currentSwatch = -1;                                 // none

protected:
    // The name begins the attributes in files.
    FlipFlopEffect (const Names&, const char* prefix);

    void copyStateTo (Effect&) const override;

    const juce::String prefix;

private:
    EnumFlipFlopOrder order = EnumFlipFlopOrder::perGlyph;
    juce::String type { getDefaultFlipFlopTypeArr()[0] };
    juce::StringArray userTypes { "726845314792548254685", "576324578236547125812", "142531425314253142537" };
    int lastUserType = -1;
    bool isRandomized = false;
    int seed = 1;
};
