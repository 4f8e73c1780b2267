// Reads frames of one source for one owner (a layer, or an effect): turns composition frame numbers into source frames, with
// speed, stretch, frame blending and a cross-dissolve that hides the seam of a loop. Used by one thread at a time.
#pragma once

#include <mediagate/Importer.h>

enum MovieSpeed : int { MovieSpeedVerySlow = 1, MovieSpeedSlow, MovieSpeedNormal, MovieSpeedFast, MovieSpeedVeryFast };

// How a layer plays its source. Frame numbers are the composition's. A single picture needs none of it: Initiallize ({}).
struct PlaybackSettings
{
    long startFrame = 0;                            // where source frame 0 is shown
    long inPoint = 0, outPoint = 0;                 // first and last frame of the used range
    MovieSpeed speed = MovieSpeedNormal;
    float stretch = 100.0f;                         // percent; with normal speed, any value but 100 stretches freely
    bool frameBlending = false;
    bool crossDissolve = false;
    long dissolveFrames = 0;
    bool loopable = true;                           // the dissolve wraps around the source's end
    bool countsFields = false;                      // all frame numbers are those of fields: an interlaced output is rendered
};

struct FrameTiming;

class InputChannel
{
public:
    InputChannel();
    ~InputChannel();

    void setImporter (std::shared_ptr<Importer>);
    Importer* GetImporter() const                   { return importer.get(); }

    // The matte channel's luminance becomes the alpha of this channel's frames. It follows this channel's settings and sizes.
    void setMatteImporter (std::unique_ptr<InputChannel>);

    // No frame is read before this. Costs nothing, so call it whenever a setting may have changed.
    void Initiallize (const PlaybackSettings&);

    // Custom stretch: the composition runs at the source's rate, so frames are read by the stretch alone, whatever the speed.
    void SetUseCustomStretch (bool);
    bool ShouldUseCustomStretch() const             { return customStretch; }

    // When greater than 0, this frame is shown all the time; counted from the start frame.
    void SetFreezeFrameNum (long frame)             { freezeFrame = frame; }
    long GetFreezeFrameNum() const                  { return freezeFrame; }

    // The style in which a glyph source is drawn; must outlive its use.
    void SetGlyphProperties (const GlyphProperties* properties)     { glyphProperties = properties; }

    // The size at which the owner treats the source.
    void SetPseudoDimensions (int width, int height);
    juce::Point<int> GetPseudoDimensions() const    { return pseudoSize; }

    // The size at which frames are served: see Importer::setMovieBox.
    void setResolution (long width, long height, bool asPercent);
    long getTrimmedWidth() const                    { return importer == nullptr ? 0 : importer->getTrimmedWidth(); }
    long getTrimmedHeight() const                   { return importer == nullptr ? 0 : importer->getTrimmedHeight(); }

    // How many composition frames the source lasts at these settings.
    long GetTotalFrmesForOutput() const;

    // The picture for a composition frame, into a canvas of the trimmed size. The scale is the one at which it will be drawn.
    void getFrameAtIndex (Canvas& out, long frame, float scaleX = 1.0f, float scaleY = 1.0f);

private:
    struct Dissolve                                 // the frame to mix in, and how much of the frame itself stays
    {
        long partner;
        int percentKept;
    };

    template <typename Change> void changeChain (Change&&);
    FrameTiming timing() const;
    std::optional<Dissolve> dissolveAt (long position) const;
    void drawFrame (Canvas& out, long position, FrameRequest);
    void applyMatte (Canvas& out, long position, const FrameRequest&);

    std::shared_ptr<Importer> importer;
    std::unique_ptr<InputChannel> matteChannel;
    std::unique_ptr<Canvas> matteFrame, blendedFrame, dissolvedFrame;       // kept: new memory costs more than the mixing
    const GlyphProperties* glyphProperties = nullptr;

    PlaybackSettings settings;
    bool initialised = false;
    bool customStretch = false;
    long freezeFrame = -1;
    juce::Point<int> pseudoSize;
};
