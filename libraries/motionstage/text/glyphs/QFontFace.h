// A typeface of the type engine. Its characters are pictures: those that came with an animated typeface in content containers, or
// those that are made of an installed font's outlines. A composition, if it has one, gives every glyph its look.
//
// Copies are cheap and share the characters. Texts of different looks have faces of their own.
#pragma once

#include <toolkit/toolkit.h>

class Canvas;
class Composition;
class ContainerPictures;
class GlyphLook;
class QFFileReader;
struct GlyphSettings;

// Where a character's picture stands, in pixels of that picture.
struct QCharacter
{
    int id = 0;                                     // the code point
    juce::String imageName;                         // the picture's entry in the containers; none for installed fonts
    juce::Rectangle<int> box;                       // the picture's size, at full resolution
    int ppmSize = 0;                                // height of the font there
    int baseX = 0, baseY = 0;                       // where the pen stands
    int deltaX = 0, deltaY = 0;                     // from there to the next character
};

// A finished glyph: the part of its picture that can be seen.
struct GlyphPicture
{
    juce::Image image;                              // premultiplied; invalid without a picture
    juce::Point<int> position;                      // of that part in the whole picture
    juce::Point<int> wholeSize;

    // Straight alpha.
    static GlyphPicture from (Canvas);

    // From the image's pixels to those of the character's box.
    juce::AffineTransform toBoxOf (const QCharacter& c) const
    {
        return juce::AffineTransform::translation (position.toFloat())
                   .scaled ((float) c.box.getWidth() / (float) wholeSize.x, (float) c.box.getHeight() / (float) wholeSize.y);
    }
};

// What a face knows of its characters. Nothing changes once it is loaded, so all threads may read it.
struct QFontData
{
    juce::String fullName, version;
    juce::String filePath;                          // empty for installed fonts
    juce::int64 hashCode = 0;
    int unitsPerEm = 0;
    float ascent = 0, descent = 0;
    int maxBaselineDescenderDifference = 0;         // the farthest that a picture reaches below the descent
    std::map<int, QCharacter> characters;           // by code point; of an installed font only the usual ones

    // Null for a character that the font lacks. Those of an installed font are made when they are asked for.
    const QCharacter* find (int code) const;

    juce::Point<int> getMaximumSize() const;        // of the pictures

    // Null when the file is missing or isn't a description of glyph pictures.
    static std::shared_ptr<const QFontData> fromFile (const juce::File&);

    // At the font's height.
    static std::shared_ptr<const QFontData> fromFont (const juce::Font&);

    // By which the caches know a face.
    static juce::int64 hashOf (const juce::File&);
    static juce::int64 hashOf (const juce::Font&);

    // For whatever pictures are kept of: no number is used twice.
    static juce::int64 newNumber();

private:
    std::optional<juce::Font> installed;
    mutable std::mutex mutex;
    mutable std::map<int, std::optional<QCharacter>> asked;
};

class QFontFace
{
public:
    enum ImageTypeToRender { previewImages = 1, sourceImages = 2 };

    explicit QFontFace (std::shared_ptr<const QFontData>);
    QFontFace (const QFontFace&);

    bool operator== (const QFontFace&) const;       // whatever their looks
    bool operator!= (const QFontFace& other) const              { return ! operator== (other); }

    const QFontData& getData() const                            { return *data; }
    juce::int64 GetHashCodeForFont() const                      { return data->hashCode; }
    const QCharacter* GetGlyphFor (juce::juce_wchar) const;           // null for a character that the face doesn't have
    juce::String GetAllValidCharacters() const;                 // those that are listed, in their order, then a blank and a line feed
    juce::String findLacking (const juce::String& text) const;  // what of it can't be drawn

    //---- How glyphs are drawn

    // Copied, with what its layers show. Who changes it or its effects sets it again. Null for the font's own pictures.
    void SetComposition (const Composition*);

    // The container with the pictures from which glyphs are rendered.
    void SetLayerPreviewPath (const juce::String&);

    void SetImageTypeToBeRendered (ImageTypeToRender);          // source images are drawn at full size
    void SetRenderResolution (int level);                       // 1: an eighth of the full size, 2: a quarter, 3: full

    // All this, as it is now. Pictures are rendered for it, and kept as long as a face has it.
    std::shared_ptr<GlyphLook> GetLook() const;

    // Null when the container is missing or damaged.
    std::shared_ptr<const QFFileReader> GetPreviewFileReader() const;

    //---- Drafts: small finished pictures, to be shown until a glyph is rendered

    void SetDraftPreviewPath (const juce::String& container);
    std::shared_ptr<const ContainerPictures> GetDrafts() const;

private:
    void change (const std::function<void (GlyphSettings&)>&);

    const std::shared_ptr<const QFontData> data;
    mutable std::mutex mutex;                       // for the rest
    std::shared_ptr<GlyphLook> look;
    std::shared_ptr<const ContainerPictures> drafts;
};
