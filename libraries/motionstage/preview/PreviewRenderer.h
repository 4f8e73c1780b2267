// Shows a composition while the user edits it, and plays it with its sound. Message thread only: so no frame is drawn while an editor
// changes the layers.
//
// Frames that were played once can be kept ("RAM preview"), so that the next time they come in real time.
#pragma once

#include <motionstage/preview/FrameBackdrop.h>
#include <motionstage/preview/PreviewSound.h>
#include <motionstage/preview/RAMPreviewManager.h>
#include <motionstage/render/FewerPixels.h>
#include <motionstage/render/GraphicsRender.h>
#include <motionstage/render/LayerDrawer.h>
#include <platform/media/InTime.h>

// Who shows the preview's state.
class RenderProgress
{
public:
    virtual ~RenderProgress() = default;

    virtual void StartedRendering() {}
    virtual void CompletedRendering() {}                                        // paused or stopped
    virtual void RenderingStatus (int nextFrame, float framesPerSecond) = 0;    // after each frame while playing
    virtual void RenderingAudioStatus (int /*percent*/) {}                      // while playing; see GetAudioStatus
    virtual void KeptFramesForgotten() {}                                       // see PreviewRenderer::GetRamPreviewFrameStatus
    virtual void RepaintCanvas() {}                                             // a source has better pictures than those shown
};

class PreviewRenderer : public juce::Component, public GraphicsRender, juce::Timer, MessageBroadcaster<media::LateMedia>::Listener
{
public:
    PreviewRenderer();
    ~PreviewRenderer() override;

    // Shows frame 0; the whole composition is the range to play. The composition must live as long as it is loaded.
    bool LoadComposition (Composition*) override;
    bool UnloadComposition() override;
    bool ReloadComposition();

    // 2 draws at half the composition's size, which is shown as large as before.
    void SetOffScreenResolution (float divisor);

    //---- Playing. Each frame is shown: where drawing takes longer than the composition's rate allows, it plays slower.

    void Play();
    void Pause();
    void Stop();                                            // and back to the start of the range
    bool isPlaying() const                                  { return playing; }
    void SetPlayRange (int first, int last);                // ignored when it is empty
    void SetVolume (float);                                 // 0 to 1
    // How far the sound is prepared, in percent. -1: no preparation goes on.
    int  GetAudioStatus() const                             { return audioStatus; }
    int  GetCurrentframe() const                            { return currentFrame; }

    void RenderFrame (int frame);                           // ends the playing, and shows the frame
    void SetCurrentFrame (int frame)                        { currentFrame = frame; }           // without drawing it
    void RepaintCurrentFrame()                              { RenderFrame (currentFrame); }     // after a change of the layers

    // The frame alone, without a change of what is shown. Valid until the next call; null when it can't be drawn.
    const Canvas* GetRenderedCanvas (int frame);

    //---- Kept frames

    void EnableRamPreivews (bool);
    void UseDiscforRamPreviewing (bool);
    void SetRamPreviewLimit (int64_t bytes);                // in memory
    bool IsRamPreviewsEnabled() const                       { return keepsFrames; }     // also off when the disc has no room
    void InitializeRamPreviews();                           // forgets all: the composition has changed
    bool isFetchingFramesfromRam() const                    { return isFetching; }
    const std::vector<bool>& GetRamPreviewFrameStatus() const       { return ramPreview.GetFrameStatus(); }     // which frames are kept

    //---- View

    void SetZoom (float);
    void SetPan (int x, int y);                             // pixels to the right and upwards
    void SetCheckerBoardState (bool);                       // behind transparent pixels; otherwise the composition's background
    void SetOnScreenClearColour (juce::Colour);             // around the frame
    void ShouldCorrectPixelAspectRatio (bool);              // shown as wide as on a television, not as stored
    bool GetShouldCorrectPixelAspectRatio() const           { return correctsPixelAspect; }

    void resized() override;

    RenderProgress* renderProgress = nullptr;

protected:
    // In software, unless a subclass has something better. Null when the composition can't be drawn.
    virtual std::unique_ptr<FrameDrawer> makeDrawer (const LayerDrawer::Settings&);

private:
    void timerCallback() override;
    void changeListenerCallback (const media::LateMedia&) override;
    void listenToSources();
    int getFrameCount() const;
    bool setDrawer (float newDivisor);
    void findLoopFrame();
    bool showFrame (int frame);
    void halt();
    void measureRate();
    void setAudioStatus (int percent);
    void updateView();

    std::unique_ptr<FrameDrawer> drawer;
    float divisor = 1, drawnDivisor = 1;                    // larger while the frames take too long
    FewerPixels pixels;
    bool canBeFiner = false;                                // the frame that was drawn last
    Canvas canvas;
    FrameBackdrop view;

    int currentFrame = 0, firstFrame = 0, lastFrame = 0;
    bool playing = false;
    std::unique_ptr<PreviewSound> sound;
    float volume = 1;
    int audioStatus = -1;
    double nextFrameDue = 0, measuredSince = 0;
    int measuredFrames = 0;
    float measuredRate = 0;

    bool keepsFrames = false, isFetching = false;
    RAMPreviewManager ramPreview;
    int loopFrame = 0;                                      // where the kept frames begin that lead to the one where playing began

    float zoom = 0.5f;
    juce::Point<int> pan;
    bool correctsPixelAspect = false;
};

using SWPreviewRenderer = PreviewRenderer;
