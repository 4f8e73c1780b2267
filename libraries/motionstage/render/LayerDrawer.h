// What all drawers have in common: they render the layers' pictures, those of the next frames while one is drawn, and pair them with
// their mattes. How the pictures become a frame is up to the kinds of drawers.
#pragma once

#include <motionstage/render/FrameDrawer.h>
#include <motionstage/render/WorkerThreadPool.h>
#include <platform/media/InTime.h>
#include <rasterdeck/WarpedPicture.h>

class LayerDrawer : public FrameDrawer
{
public:
    struct Settings
    {
        // The frames that will be drawn, one after the other. Without them any can be drawn, and none is begun ahead.
        int firstFrame = 0, endFrame = 0;

        float fov = 30.2f;
        FREE_IMAGE_FILTER filter = FILTER_BILINEAR;
        float divisor = 1;                              // 2 draws at half the composition's size

        // For previews: a layer is read, and its effects work, at about the size at which it is seen.
        bool readsAtShownSize = false;

        // For documents with many large pictures: a source is open only while its layers are rendered.
        bool closesSources = false;

        // Slower, with the least memory: effects can make a picture many times as large as the frame.
        bool drawsOneAtATime = false;

        // Called now and then with the share of the frame's layers that is drawn. False ends the drawing.
        std::function<bool (float)> progress;
    };

    void draw (int frame, Canvas&) final;

    static juce::Point<int> getFrameSize (const Composition&, float divisor);

protected:
    struct ShownLayer
    {
        LayerPicture picture;
        int opacity;                                    // percent
        std::unique_ptr<ShownLayer> matte;
    };

    LayerDrawer (Composition&, const Settings&);

    // Called at least once for a frame, with its next layers from the bottom up. The first time the canvas holds anything.
    virtual void layOver (Canvas&, std::vector<ShownLayer>, bool isFirst) = 0;
    virtual void completeFrame (Canvas&) {}

    // Otherwise a matte is a layer like any other.
    virtual bool appliesMattes() const                  { return true; }

    // Where the camera sees a picture's corners; nothing when one lies behind it.
    std::optional<WarpedPicture::Corners> cornersOf (const LayerPicture&) const;

    // The same view for a graphics device: projection × model-view, column by column.
    std::array<float, 16> matrixFor (const LayerPicture&) const;

    uint32_t getBackground() const;                     // the composition's colour, transparent

    Composition& composition;
    const Settings settings;
    const int width, height;

private:
    void submit (int frame);
    void submitAhead();
    ShownLayer takeLayer();
    void read (LayerPicture&) const;
    void finish (LayerPicture&) const;
    int getReduction (const LayerPicture&) const;

    double getFocus (double pi) const;
    double getCameraDistance (const LayerPicture&) const;
    std::optional<WarpedPicture::Corners> seenFrom (double distance, const RemixerModel::Points&) const;

    const int picturesAtOnce;
    int nextFrame;
    std::deque<size_t> submitted;                       // how many pictures each frame has
    std::atomic<media::Patience::Moment> waitsUntil { media::Patience::endless };    // whoever draws the frame
    std::function<bool()> endsWhen;                                                    // he needs it no more
    WorkerThreadPool pool;
};
