// Turns one kind of layer source into frames. An importer is opened once, belongs to the ImportManager, and is shared by every
// InputChannel on its source: frames may be asked for on several threads at once.
#pragma once

#include <mediagate/MediaAttribute.h>

class Canvas;
struct GlyphProperties;

struct FrameRequest
{
    long index = 0;                                 // may lie outside the media: importers map it into their range
    float scaleX = 1.0f, scaleY = 1.0f;             // at which the caller draws the picture
    const GlyphProperties* glyph = nullptr;         // the layer's own style, for glyph sources
};

class Importer
{
public:
    virtual ~Importer() = default;

    // Opens the media and fills in what the record leaves open. False: it can't be read.
    virtual bool initWithMedia (const MediaAttribute&) = 0;

    // The size at which frames are served from now on: pixels, or percent of the media's own size.
    virtual void setMovieBox (long width, long height, bool asPercent);

    // Fills the whole canvas, whatever its size; transparent when there is no picture.
    virtual void getFrameAtIndex (Canvas& out, const FrameRequest&) = 0;

    // The size of the canvas that a frame needs, and the size that the picture stands for.
    virtual long getTrimmedWidth() const            { return _mediaAttribute.width; }
    virtual long getTrimmedHeight() const           { return _mediaAttribute.height; }
    virtual long getActualTrimmedWidth() const      { return _mediaAttribute.width; }
    virtual long getActualTrimmedHeight() const     { return _mediaAttribute.height; }

    // The media's own size.
    int getOriginalWidth() const                    { return _originalWidth; }
    int getOriginalHeight() const                   { return _originalHeight; }

    // A movie of 30 frames a second that stands for a source of 60: every frame counts twice.
    bool ShouldEmulate60FPS() const                 { return _emulate60FPS; }

    virtual void SetDownSamplingFactor (float factor)   { _fDownSamplingFactor = factor; }
    virtual float GetDownSamplingFactor() const         { return _fDownSamplingFactor; }

    // Set by the owner when a kept picture must be made anew.
    virtual void SetCanvasState (bool isOutdated)   { _isCanvasOutdated = isOutdated; }
    bool GetCanvasState() const                     { return _isCanvasOutdated; }

    // Called by importers that finish a better picture later; on the message thread.
    void SetCallBackFunctionHandler (std::function<void()> rerender)    { _rerenderCallBack = std::move (rerender); }

    // Stops background work and lets go of what reading loaded.
    virtual void UnloadResources() {}

    MediaAttribute _mediaAttribute;                 // what the source is, as found

protected:
    // Keeps the size found by initWithMedia as the media's own.
    void setOriginalSize (int width, int height);

    int _originalWidth = 0, _originalHeight = 0;
    bool _emulate60FPS = false;
    std::atomic<float> _fDownSamplingFactor { 1.0f };
    std::atomic<bool> _isCanvasOutdated { false };
    std::function<void()> _rerenderCallBack;
};
