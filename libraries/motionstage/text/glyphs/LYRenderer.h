// Renders queued glyphs on all cores, those that were asked for first before the others.
#pragma once

#include <motionstage/text/glyphs/GlyphLook.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>

// What decides on a picture: the look or container that it comes from, the character, the look's variant, the size.
using GlyphKey = std::tuple<juce::int64, int, juce::int64, juce::String>;

struct GlyphJob
{
    GlyphKey key;
    GlyphRequest request;                           // without its face, so that nobody renders for one that is gone
    std::weak_ptr<GlyphLook> look;
    juce::int64 fontHash = 0;
};

class LYRenderer
{
public:
    // Hears of each glyph, on the thread that rendered it. Without a picture the glyph has failed, or its look is gone.
    using Finished = std::function<void (const GlyphJob&, GlyphPicture)>;

    explicit LYRenderer (Finished);
    ~LYRenderer();                                  // glyphs that aren't begun are dropped

    void CreateImageFor (GlyphJob);
    void ClearList (juce::int64 lookNumber);        // of what isn't begun

    // Renders that glyph on the calling thread, unless it was begun already.
    void helpWith (const GlyphKey&);

    void ShouldHaltRendering (bool);                // none is begun
    bool IsRenderingStopped() const                 { return halted; }
    bool isIdle() const;

private:
    void run();
    void render (const GlyphJob&);
    void unloadLooks();

    const Finished finished;
    std::atomic<bool> halted { false }, ending { false };

    mutable std::mutex mutex;                       // for the rest
    std::condition_variable changed;
    std::deque<GlyphJob> jobs;
    std::vector<std::weak_ptr<GlyphLook>> looksInUse;
    int jobsInWork = 0;
    std::vector<std::thread> threads;
};
