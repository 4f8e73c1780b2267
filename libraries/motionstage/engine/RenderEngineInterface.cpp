/*
 * Holds the choice between software and hardware rendering, and reports on the graphics device.
 * The device is probed at the first call that needs it, and later calls build their record from
 * the same answer. Ending the session destroys the project but keeps both the mode and that
 * answer.
 */
#include <motionstage/engine/RenderEngineInterface.h>
#include <motionstage/scene/Project.h>
#include <platform/graphics/OffscreenGl.h>

// Atomic, so that one thread can read the mode while another sets it.
static std::atomic<bool> isSoftwareMode { false };

void RenderEngineInterface::SessionInitialize (bool softwareMode)   { isSoftwareMode = softwareMode; }
bool RenderEngineInterface::IsSoftwareMode()                        { return isSoftwareMode; }
void RenderEngineInterface::SessionDeInitialize()                   { Project::DestroyInstance(); }

static media::OffscreenGl::Probe probe()
{
    // A failure is logged and becomes an empty answer. As nothing is thrown, that answer is kept
    // too, and the probe isn't repeated.
    try
    {
        return media::OffscreenGl::probe();
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return {};
    }
}

OGLInfo RenderEngineInterface::GetCardInfo()    { return media::OffscreenGl::mayHaveCard() ? GetOpenGLInfo() : OGLInfo(); }

OGLInfo RenderEngineInterface::GetOpenGLInfo()
{
    static const auto device = probe();

    OGLInfo info;
    info.openGLAvailable = info.pbufferAvailable = device.accelerated;
    info.vendor = device.vendor;
    info.renderer = device.renderer;
    info.version = device.version;
    info.maxTextureSize = info.maxPBufferSize = device.maxTexture;

    // These chips promise more than they keep.
    if (info.renderer.containsIgnoreCase ("GMA"))
    {
        // This alone makes isFitForRendering() false.
        info.openGLAvailable = false;
        info.maxTextureSize = info.maxPBufferSize = 1024;
    }

    return info;
}
