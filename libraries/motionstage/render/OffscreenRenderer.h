// Draws the frames of a composition without showing them. Thumbnails and nested compositions use it; the software renderer is one.
#pragma once

#include <motionstage/scene/Composition.h>

class OffscreenRenderer
{
public:
    virtual ~OffscreenRenderer() = default;

    // The composition must live as long as it is loaded. False when it can't be drawn.
    virtual bool LoadComposition (Composition*) = 0;

    // 2 draws at half the composition's size.
    virtual bool SetOffScreenResolution (float divisor) = 0;

    // Valid until the next call; null when it can't be drawn.
    virtual const Canvas* GetRenderedCanvas (long frame) = 0;

    // A thumbnail, by whatever `draw` does with a renderer. Invalid when that fails: files of others claim sizes for which no memory is
    // enough, and nothing else depends on it.
    template <typename Draw>
    static juce::Image drawThumbnail (Draw&& draw)
    {
        try
        {
            return draw();
        }
        catch (const std::exception& failure)
        {
            juce::Logger::writeToLog ("A thumbnail cannot be drawn: " + juce::String (failure.what()));
            return {};
        }
    }

    // Makes the renderer for nested compositions. Set by that renderer's own source.
    static std::unique_ptr<OffscreenRenderer> (*create)();
};
