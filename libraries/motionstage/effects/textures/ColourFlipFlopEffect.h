// Colours the glyphs of a text from nine swatches.
#pragma once

#include <motionstage/effects/textures/FlipFlopEffect.h>

// These numbers are written to files, so existing values have to stay as they are.
enum class EnumColorFlipFlopEffect { simpleColorize = 1, fill };
using EnumColorFlipFlopOrder = EnumFlipFlopOrder;

class ColourFlipFlopEffect : public FlipFlopEffect
{
public:
    ColourFlipFlopEffect();

    void render (Canvas&, const FrameContext&) override;

    EnumColorFlipFlopEffect getFlipFlopEffect() const           { return kind; }
    void setFlipFlopEffect (EnumColorFlipFlopEffect k)          { kind = k; }

    // The index has to be from 0 to 8, as it isn't checked here; render() tests currentSwatch
    // before it calls this. The setter does its own check.
    juce::Colour getSwatchColor (int index) const               { return swatches[(size_t) index]; }
    void setSwatchColor (int index, juce::Colour);              // nothing for an index without a swatch

    void Reset() override;
    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override;
    bool LoadDataFromXml (const juce::XmlElement&) override;

private:
    void copyStateTo (Effect&) const override;

    EnumColorFlipFlopEffect kind = EnumColorFlipFlopEffect::simpleColorize;
    // A fully transparent swatch means no colouring: render() leaves such a glyph as it is.
    std::array<juce::Colour, numberOfSwatches> swatches;
};
