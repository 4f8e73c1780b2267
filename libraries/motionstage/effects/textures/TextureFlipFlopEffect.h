// Fills the glyphs of a text from nine textures.
#pragma once

#include <motionstage/effects/textures/FlipFlopEffect.h>
#include <motionstage/effects/textures/ImageFillEffect.h>

using EnumTextureFlipFlopOrder = EnumFlipFlopOrder;

class TextureFlipFlopEffect : public FlipFlopEffect
{
public:
    TextureFlipFlopEffect() : FlipFlopEffect ({ "Texture Flip Flop", "Texture Flip Flop", "Texture Flip Flop" }, "TextureFlipFlop") {}

    void render (Canvas&, const FrameContext&) override;

    // Null for an empty swatch, and for an index without one.
    ImageFillEffect* GetTextureFillEffectAtSwatch (int index) const;
    void SetTextureFillEffectAtSwatch (std::unique_ptr<ImageFillEffect>, int index);

    void UnloadResources() override;
    void PrepareForGlyph (const GlyphPlace&) override;
    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override;
    bool LoadDataFromXml (const juce::XmlElement&) override;

private:
    void copyStateTo (Effect&) const override;

    std::array<std::unique_ptr<ImageFillEffect>, numberOfSwatches> fills;
};
