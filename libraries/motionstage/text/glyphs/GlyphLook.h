// How the glyphs of a face are drawn: as the font's own pictures, or through the layers and effects of a composition. A look never
// changes, so all threads draw by it at once; a face that is changed gets another one.
#pragma once

#include <motionstage/scene/Composition.h>
#include <motionstage/scene/Source.h>
#include <motionstage/text/glyphs/ContainerPictures.h>

struct GlyphRequest;
class FlipFlopEffect;
class GlyphPainter;

struct GlyphSettings
{
    std::shared_ptr<const QFontData> font;
    std::shared_ptr<const Composition> composition;
    std::shared_ptr<const std::vector<std::unique_ptr<Composition>>> textures;     // that its texture fills show
    std::shared_ptr<const std::map<int, SourceSettings>> sources;                   // of its layers, by their ids
    std::shared_ptr<const ContainerPictures> pictures;
    QFontFace::ImageTypeToRender imageType = QFontFace::previewImages;
    int renderResolution = 1;

    // What an image of this resolution is smaller by than the character's box.
    int getDivisor() const          { return renderResolution == 1 ? 8 : renderResolution == 2 ? 4 : 1; }

    QFFContentType getEntryType() const
    {
        return imageType == QFontFace::sourceImages ? QFFContentType::source : QFFContentType::preview;
    }

    void SetComposition (const Composition*);       // takes copies of all that belongs to it

    // Of all layers, or of one: a stranger's look can have a thousand, which are drawn one by one.
    static std::unique_ptr<Composition> copyWithTextures (const Composition&, const Layer* only = nullptr);

    // The entries in which a container may have the part of a character's picture that belongs to a source.
    static juce::StringArray namesOf (const QCharacter&, const SourceSettings&, const juce::String& renderSizeSuffix = {});
};

class GlyphLook
{
public:
    explicit GlyphLook (const GlyphSettings&);
    ~GlyphLook();

    // Glyphs of one character look alike when they have the same variant: effects may give each glyph or word a colour of its own.
    juce::int64 GetVariant (int glyphIndex, int wordIndex) const;

    // On the calling thread; without an image when that can't be drawn.
    GlyphPicture RenderCharacter (const GlyphRequest&);

    // Lets go of textures and the like that drawing has loaded.
    void UnloadResources();

    // Where a texture begins on a glyph: at random, but always the same. In pixels of the pictures that are drawn.
    juce::Point<double> GetTextureOffset (const QCharacter&, const juce::String& renderSizeSuffix) const;

    const GlyphSettings settings;
    const juce::int64 number = QFontData::newNumber();

private:
    struct TextureOffsets;

    std::vector<const FlipFlopEffect*> variations;      // of the composition: a look can have thousands of other effects

    std::unique_ptr<GlyphPainter> takePainter (const std::function<void (GlyphPainter&)>& loadTextures);

    std::mutex mutex;
    std::vector<std::unique_ptr<GlyphPainter>> idlePainters;
    std::mutex loading;
    std::unique_ptr<const GlyphPainter> firstPainter;

    mutable std::once_flag offsetsAreMade;
    mutable std::unique_ptr<const TextureOffsets> offsets;
};
