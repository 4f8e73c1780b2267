// Draws the picture, a text mostly, as a solid body: depth behind the shape, a bevelled face, highlight and shadow. A texture fill of
// its own makes the body's texture; the attributes of that fill stand among its own.
#pragma once

#include <motionstage/effects/textures/ImageFillEffect.h>

class TypeliftEffect : public Effect
{
public:
    TypeliftEffect();
    ~TypeliftEffect() override;

    void render (Canvas&, const FrameContext&) override;
    void UnloadResources() override                 { texture.UnloadResources(); }
    void PrepareForGlyph (const GlyphPlace& glyph) override     { texture.PrepareForGlyph (glyph); }

    ImageFillEffect& GetTextureFillEffect()         { return texture; }

    // The effects on the texture, which are no attributes, are kept as a texture fill keeps them.
    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override;
    bool LoadDataFromXml (const juce::XmlElement&) override;

protected:
    void copyStateTo (Effect&) const override;

private:
    // The light that falls on one side of the body, and the shadow on the other.
    struct Tone { Attribute &isOn, &colour, &mode, &levels, &opacity; };

    Tone tone (const char* name, const char* colourName, const char* levelsName, juce::Colour, int mode);
    Attribute& addTexture();

    ImageFillEffect texture;

    Attribute& depth = slider ("Depth", 0, 1, 100).withoutKeyframes().keptOnReset();
    Attribute& direction = angle ("Angle", 0).keptOnReset();
    Attribute& opacity = slider ("Opacity", 0, 0, 100).withoutKeyframes().keptOnReset();
    Attribute& fill = popup ("Fill", 1, { "Depth only", "Face and depth" }).withoutKeyframes();
    Attribute& fillType = popup ("Fill type", 1, { "Solid", "Repeat edge pixels", "Texture" }).withoutKeyframes();
    Attribute& textureOptions = addTexture();
    Attribute& fillColour = colour ("Fill Color", {}).keptOnReset();
    Attribute& shade = checkbox ("Shade", false).startingGroup().keptOnReset();
    const Tone highlight = tone ("Highlight", "HighLight Color", "HighLight Levels", juce::Colours::white, 9);
    const Tone shadow = tone ("Shadow", "Shadow Color", "Shadow Levels", juce::Colours::black, 4);
    Attribute& light = point ("Shadow Angles", 0, 0).withLimits (0, { 100, 0 }).withUnits (AttributeUnits::light);
    Attribute& bevelHeight = slider ("Bevel Height", 20, 1, 150).withUnits (AttributeUnits::percent);
    Attribute& effectOnly = checkbox ("Effect Only", false).withoutKeyframes();
    Attribute& shadeEnd = group();
    Attribute& depthOnly = checkbox ("Depth Only", false).keptOnReset();
};
