// The renderers of movies and picture sequences, one for each render mode. They differ in their drawers.
#pragma once

#include <motionstage/render/OutputRenderer.h>

namespace media { class OffscreenGl; }

class MovieRenderer : public OutputRenderer
{
public:
    // The numbers are those of the user's preference. Any other is the last.
    enum Mode : int { hardware, software, workerThread, antiGrain };
    static std::unique_ptr<MovieRenderer> create (Mode);

    // Opens the sources of all layers that can be seen; false when one can't be read.
    bool LoadComposition (Composition*) override;
    bool UnloadComposition() override;

    virtual juce::String getName() const = 0;           // for the log

protected:
    template <typename Drawer, typename... Arguments>
    std::unique_ptr<FrameDrawer> make (int firstFrame, int endFrame, Arguments&&...);
};

class HWOutputRenderer : public MovieRenderer
{
public:
    ~HWOutputRenderer() override                        { StopRendering(); }

    // Also false when the graphics device can't take the composition: the software renderer can.
    bool LoadComposition (Composition*) override;
    bool UnloadComposition() override;
    juce::String getName() const override               { return "Hardware"; }

private:
    std::unique_ptr<FrameDrawer> makeDrawer (int firstFrame, int endFrame) override;
    bool writesBackground() const override              { return true; }

    std::shared_ptr<media::OffscreenGl> device;
};

class SWOutputRenderer : public MovieRenderer
{
public:
    ~SWOutputRenderer() override                        { StopRendering(); }
    juce::String getName() const override               { return "Software"; }

private:
    bool writesBackground() const override              { return true; }
    std::unique_ptr<FrameDrawer> makeDrawer (int firstFrame, int endFrame) override;
};

class QTMovieRenderer : public MovieRenderer
{
public:
    ~QTMovieRenderer() override                         { StopRendering(); }
    juce::String getName() const override               { return "QT"; }

private:
    std::unique_ptr<FrameDrawer> makeDrawer (int firstFrame, int endFrame) override;
    void finish (Canvas&) const override {}             // neither effects on the whole frame nor sharpening
};

class AggRenderer : public MovieRenderer
{
public:
    ~AggRenderer() override                             { StopRendering(); }
    juce::String getName() const override               { return "Anti Grain"; }

private:
    std::unique_ptr<FrameDrawer> makeDrawer (int firstFrame, int endFrame) override;
};
