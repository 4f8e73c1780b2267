// The pictures of all glyphs that texts show: drafts that came with a typeface, and those that are rendered through the layers and
// effects of its look. Missing ones are rendered on all cores; listeners hear when some are finished.
//
// A picture belongs to what decides on it, not to a place in a text: the same letter is rendered once, unless an effect varies it
// from glyph to glyph.
#pragma once

#include <motionstage/text/glyphs/QFontFace.h>
#include <toolkit/MessageBroadcaster.h>

struct GlyphRequest
{
    std::shared_ptr<const QFontFace> face;
    int character = 0;                              // code point
    int glyphIndex = 0, wordIndex = 0;              // in the text, for effects that vary
    juce::String renderSizeSuffix;                  // "_512" for large text: the larger of the font's pictures
};

struct FinishedGlyph
{
    juce::int64 fontHash;                           // QFontFace::GetHashCodeForFont()
    int character;
};

class LYGlyphCache : public MessageBroadcaster<std::vector<FinishedGlyph>>, juce::Timer, juce::DeletedAtShutdown
{
public:
    static LYGlyphCache& GetInstance();             // made on first use; by the program at its start
    static void DestroyInstance();
    ~LYGlyphCache() override;

    // The rendered picture. Without an image when it isn't there yet: then it is being rendered.
    GlyphPicture GetImageFor (const GlyphRequest&);

    // The same, but waits, and helps to render meanwhile. Without an image when the glyph can't be rendered, and as soon as `halt` is
    // set or all rendering is halted.
    GlyphPicture WaitForImage (const GlyphRequest&, const std::atomic<bool>* halt = nullptr);

    // The font's small finished picture, if it has one.
    GlyphPicture GetDraftImageFor (const QFontFace&, int character);

    bool HasRenderedImage (const GlyphRequest&) const;
    bool HasFailed (const GlyphRequest&) const;     // tried in vain; it is tried again once its images are released

    // Of the face's present look, with what is still to be rendered for it.
    void ReleaseAllImagesFor (const QFontFace&, bool alsoDrafts);

    // How much memory the pictures may take. Those that were not asked for longest go first.
    void SetGlyphCacheSize (size_t bytes);
    size_t GetMemoryInUse() const;

    // While halted, glyphs are queued but not begun.
    void ShouldHaltRendering (bool);
    bool IsRenderingStopped() const;
    bool IsRenderingCompleted() const;

private:
    struct Pictures;

    LYGlyphCache();
    void timerCallback() override;                  // announces what was finished since the last one

    std::atomic<bool> isAnnouncing { false };       // the timer runs, or will at once
    std::unique_ptr<Pictures> pictures;
    std::unique_ptr<class LYRenderer> renderer;
};
