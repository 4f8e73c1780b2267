// The two ends of the render engine's life, and what the machine's graphics device is good for.
#pragma once

#include <toolkit/toolkit.h>

struct OGLInfo
{
    bool openGLAvailable = false;               // a card that can be trusted, not a substitute in software
    bool pbufferAvailable = false;              // it draws off screen
    juce::String vendor, renderer, version;
    int maxTextureSize = 0, maxPBufferSize = 0;

    // Whether layers can be drawn on it. The software renderers serve otherwise.
    bool isFitForRendering() const
    {
        return openGLAvailable && pbufferAvailable && maxTextureSize >= 1024 && maxPBufferSize >= 1024;
    }
};

namespace RenderEngineInterface
{
    // Says which renderers are to be used from now on.
    void SessionInitialize (bool softwareMode);
    bool IsSoftwareMode();

    // Lets go of the project and of all open media. Renderers must be gone.
    void SessionDeInitialize();

    // The device is asked once. Without any the record stays empty.
    OGLInfo GetOpenGLInfo();

    // The same, but empty at once on a machine without a card: loading the software device to ask it takes a while.
    OGLInfo GetCardInfo();
}
