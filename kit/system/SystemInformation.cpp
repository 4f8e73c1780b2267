#include <kit/system/SystemInformation.h>
#include <platform/Discs.h>
#include <platform/InstallationSettings.h>
#include <platform/OffscreenGl.h>
#include <platform/System.h>

namespace Utilities
{
    cardInfo getOpenGLInfo()
    {
        const auto probe = media::OffscreenGl::probe();
        cardInfo info;
        info.oglAvailable = info.pbufferAvailable = probe.version.isNotEmpty();
        info.vendor = probe.vendor;
        info.renderer = probe.renderer;
        info.version = probe.version;

        // These chips report more than they can draw in reasonable time.
        const int limit = probe.renderer.containsIgnoreCase ("GMA") ? 1024 : probe.maxTexture;
        info.maxTextureSize = limit;
        info.maxPBufferSize = juce::jmin (4096, limit);
        return info;
    }

    bool isConnectedToInternet()    { return desktop::isOnline (installation::probedHost); }

    int GetCDDBForAudioCD()
    {
        for (auto& drive : desktop::AudioCd::drives())
            if (const auto cd = desktop::AudioCd::open (drive); cd != nullptr && cd->discId() != 0)
                return int (cd->discId());

        return 0;
    }
}
