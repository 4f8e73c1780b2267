// Draws the frames of a composition on the processor alone. While one is drawn, the pictures for the next ones are rendered.
#pragma once

#include <motionstage/render/FrameDrawer.h>
#include <motionstage/render/WorkerThreadPool.h>
#include <rasterdeck/WarpedPicture.h>

class AggDrawer : public FrameDrawer
{
public:
    struct Settings
    {
        // The frames that will be drawn, one after the other. Without them any can be drawn, and none is begun ahead.
        int firstFrame = 0, endFrame = 0;

        float fov = 30.2f;
        FREE_IMAGE_FILTER filter = FILTER_BILINEAR;
        float divisor = 1;                              // 2 draws at half the composition's size

        // For documents with many large pictures: a source is open only while its layers are rendered.
        bool closesSources = false;

        // Called now and then with the share of the frame's layers that is drawn. False ends the drawing.
        std::function<bool (float)> progress;
    };

    AggDrawer (Composition&, const Settings&);

    void draw (int frame, Canvas&) override;

private:
    struct Drawing;

    void submit (int frame);
    void submitAhead();
    void read (LayerPicture&) const;
    void finish (LayerPicture&) const;
    std::unique_ptr<Drawing> takeDrawing();
    WarpedPicture::Corners cornersOf (const LayerPicture&) const;
    void layOver (Canvas&, const std::vector<std::unique_ptr<Drawing>>&, bool isFirst) const;

    Composition& composition;
    const Settings settings;
    const int width, height;
    const int picturesAtOnce;
    int nextFrame;
    std::deque<size_t> submitted;                       // how many pictures each frame has
    WorkerThreadPool pool;
};
