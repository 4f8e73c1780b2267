// Covers the picture's shape with a texture: a picture file, an entry of a texture package, or a composition. Effects of the
// effect's own composition work on the texture first.
#pragma once

#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class ImageFillEffect : public Effect
{
public:
    ImageFillEffect() : ImageFillEffect (Names { "CG_ImageFillEffect", "CG_ImageFillEffect", "Texture Fill" }) {}

    void render (Canvas&, const FrameContext&) override;

    // The folder or the package that holds the texture.
    void SetPreviewLocation (const juce::String& location)      { path.value.text = location; }
    juce::String GetPreviewLocation() const                     { return path.value.text; }
    void SetTextureName (const juce::String& name)              { fileName.value.text = name; }

    // Leaves only those attributes in the general panel that users set for a texture.
    virtual void ShowTextureControls();

    // Its first frame is the texture. It must live as long as the effect renders; null for a file again.
    void SetSourceComposition (Composition*);
    Composition* GetSourceComposition() const                   { return sourceComposition; }

    // For a copy that is as its original: it needn't read the texture again, nor apply the effects on it.
    void ShareTextureOf (const ImageFillEffect& original);

    // As letters get it now; null without one.
    std::shared_ptr<const Canvas> getTexture();

    // Whether an effect on the texture has changed since it was made.
    bool HasToRenderCanvasAgain() const;

    void AttributeValueChanged (Attribute&) override;
    void UnloadResources() override;
    void PrepareForGlyph (const GlyphPlace&) override;
    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override;
    bool LoadDataFromXml (const juce::XmlElement&) override;

protected:
    explicit ImageFillEffect (const Names&);

    // Draws the texture into the shape; false, with the picture unchanged, when there is none.
    bool fillShape (Canvas&, const FrameContext&, juce::Point<double> shift);

private:
    struct Texture
    {
        juce::StringArray file;                 // path, name
        bool isPreview = false;
        Composition* composition = nullptr;
        int compositionDivisor = 0;             // its frame is drawn at the size that is needed
        float effectsScale = 0;                 // of the effects on it

        bool operator== (const Texture&) const = default;
    };

    bool loadTexture (const FrameContext&);
    static void readTexture (const Texture&, Canvas&);
    void applyOwnEffects (Canvas&, const FrameContext&);
    void scaleTexture (const FrameContext&);

    Attribute& number (const char* name, double initial, AttributeUnits units)
    {
        return add (name, ATTR_SLIDER, initial).withUnits (units).withoutKeyframes();
    }

    Attribute& picker = add ("Pattern Preview", ATTR_CUSTOM).withoutKeyframes();
    Attribute& size = slider ("Scale Texture", 100, 1, 250).withUnits (AttributeUnits::percent).withoutKeyframes();
    Attribute& tile = checkbox ("Tile", true).withoutKeyframes();
    Attribute& randomVertical = checkbox ("Random Vertical", false).withoutKeyframes();
    Attribute& randomHorizontal = checkbox ("Random Horizontal", false).withoutKeyframes();
    Attribute& composite = checkbox ("Composite with original", false).withoutKeyframes().startingGroup();
    Attribute& compositeRange = percentage ("Composite range", 100).disabled();
    Attribute& compositeMode = popup ("Blend Composite", 1, blendModes()).withoutKeyframes().disabled();
    Attribute& compositeEnd = group();
    Attribute& path = add ("Folder or TzD path", ATTR_TEXT).withoutKeyframes().keptOnReset();
    Attribute& isPreview = checkbox ("QFF Content Type", true).withoutKeyframes();
    Attribute& randomX = slider ("RandomX", 0, 0, 5000).withUnits (AttributeUnits::pixels).withoutKeyframes();
    Attribute& randomY = slider ("RandomY", 0, 0, 5000).withUnits (AttributeUnits::pixels).withoutKeyframes();
    Attribute& fileName = add ("Custom Pattern File", ATTR_FILE).withoutKeyframes().keptOnReset();
    Attribute& customSize = number ("Rescale value for custom image", 12.5, AttributeUnits::percent);       // only kept
    Attribute& tileWidth = number ("TileWidth", -1, AttributeUnits::pixels).hidden();                       // up to 0: that of the picture
    Attribute& tileHeight = number ("TileHeight", -1, AttributeUnits::pixels).hidden();
    Attribute& placement = popup ("Place Texture", 1, { "Center", "Align to base" }).withUnits (AttributeUnits::pixels).withoutKeyframes();
    Attribute& baseLine = slider ("BaseYPosition", 10000, 0, 10000).withUnits (AttributeUnits::pixels).withoutKeyframes().keptOnReset();

protected:
    Attribute& matteType = popup ("Matte Type", 1, { "Alpha", "Luma", "Alpha Inverted", "Luma Inverted" }).withoutKeyframes();
    Attribute& offset = point ("Offset", 0, 0).withLimits ({ -200, -200 }, { 200, 200 });

private:
    static juce::StringArray blendModes();

    Composition* sourceComposition = nullptr;

    Texture loaded;                             // what `texture` shows
    std::vector<const Effect*> appliedEffects;  // to it
    std::shared_ptr<const Canvas> texture, scaled;      // null without a picture
    float scaledFor = -1;                       // the scale and the size in percent that `scaled` was made for
    double scaledTo = 0;
    long fewerBy = 1;                           // it has every n-th pixel of a row: a window has no time for hundreds of megapixels
};
