// Draws one character, or a circle, in the style that comes with each frame request: layers may share the source and still look
// different.
#pragma once

#include <mediagate/Importer.h>

class GlyphImporter : public Importer
{
public:
    bool initWithMedia (const MediaAttribute&) override;
    void setMovieBox (long, long, bool) override {}
    void getFrameAtIndex (Canvas& out, const FrameRequest&) override;

    // Nothing would be seen.
    static bool ShouldReturnBlankCanvas (const GlyphProperties&);

private:
    juce::Path shapeOf (const GlyphProperties&, int width, int height);

    std::mutex mutex;
    juce::Typeface::Ptr typeface;                   // our own: JUCE loads glyphs into shared ones without a lock
    juce::String typefaceName, typefaceStyle;
};
