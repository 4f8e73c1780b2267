// What remains of a character of a text when it is deleted while its picture is still being made. Placed glyphs, render jobs and
// temporary files refer to the handle, never to the character; every operation is safe on any thread.
#pragma once

#include <toolkit/toolkit.h>

class SectionHandle
{
public:
    const int64_t number = nextNumber();            // never used twice while the program runs

    juce::Image GetRenderedImage() const;           // the character's own picture, once it has been rendered
    bool SetRenderedImage (const juce::Image&);     // false, with nothing kept, once the character is gone

    void close();                                   // the character is gone
    bool isClosed() const;

private:
    static int64_t nextNumber();

    mutable std::mutex mutex;
    juce::Image renderedImage;
    bool closed = false;
};

using SectionRef = std::shared_ptr<SectionHandle>;

// How a text wants the pictures of its glyphs. It goes with every request by value, as requests may outlive the text.
struct GlyphWishes
{
    const void* editor = nullptr;                   // whose glyph it is; only to be compared
    bool usePreviewToDraw = true;                   // rendered pictures; otherwise drafts are enough
    bool skipDraftImages = false;                   // no drafts while waiting
    bool useSectionImages = false;                  // only the character's own picture will do
    juce::String renderSizeSuffix;                  // "_512" for large text
    std::shared_ptr<const std::atomic<bool>> haltRendering;     // while it is set, nobody waits for pictures
};
