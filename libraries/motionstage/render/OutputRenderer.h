// Writes a composition to a file, on a thread of its own: the loop over the frames, their sound, and the news for listeners. How a
// frame is drawn is up to the kinds of renderers.
//
// Load a composition, set the range, start. After the last news of a render it can be started again; deleting the renderer ends it.
#pragma once

#include <mediagate/OutputSettings.h>
#include <motionstage/render/FrameDrawer.h>
#include <motionstage/render/GraphicsRender.h>
#include <motionstage/render/RenderStatus.h>
#include <toolkit/MessageBroadcaster.h>

class OutputChannel;
class RenderedSound;

class OutputRenderer : public GraphicsRender, public MessageBroadcaster<RenderStatus>
{
public:
    ~OutputRenderer() override;                         // sends RendererReleased

    // `end` is the frame after the last one. Refused when it lies before the start, and during a render.
    bool SetRenderingRange (int start, int end);

    // The settings must outlive the render, and tell what went wrong. What follows from the composition, and what the format can't
    // do, is set here. False without a composition.
    bool StartRendering (OutputSettings&);

    // Ends a render with the frame in work. The frames so far remain, and listeners don't hear of the end.
    void StopRendering();
    bool isRendering() const                            { return rendering; }

    // An unsharp mask on every finished frame
    void ApplySharpenMask (bool on)                     { appliesSharpen = on; }
    bool ShouldApplySharpenMask() const                 { return appliesSharpen; }
    void SetSharpenEffectValue (double radius, int threshold, int amount);
    void GetSharpenEffectValue (double& radius, int& threshold, int& amount) const;

protected:
    // Draws frames of the range one after the other, on one thread. Each kind calls StopRendering() in its destructor.
    virtual std::unique_ptr<FrameDrawer> makeDrawer (int firstFrame, int endFrame) = 0;

    virtual void finish (Canvas&) const;                // the effects on the whole frame, and the sharpening
    virtual bool writesBackground() const               { return false; }      // as the colour of transparent pixels; otherwise black

    bool shouldEnd() const                              { return ending; }
    bool isShortOfMemory() const                        { return hadNoMemory; }     // so one picture after the other is drawn
    void reportProgress (int frame, float progress);    // listeners hear of it now and then

private:
    void run();
    RenderStatusCode render();
    void writeFrames (OutputChannel&, RenderedSound&);
    void draw (std::unique_ptr<FrameDrawer>&, int number, Canvas&);
    juce::MemoryBlock findColourProfile() const;

    OutputSettings* outputSettings = nullptr;
    int renderStart = 0, renderEnd = 0;
    bool countsFields = false, hadNoMemory = false;
    std::thread thread;
    std::atomic<bool> rendering { false }, ending { false };
    uint32_t lastReport = 0;

    bool appliesSharpen = false;
    double sharpenRadius = 0;
    int sharpenThreshold = 0, sharpenAmount = 0;
};
