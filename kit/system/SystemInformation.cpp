#include <kit/system/SystemInformation.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/System.h>

namespace Utilities
{
    bool isConnectedToInternet()    { return desktop::isOnline (installation::probedHost()); }

    int GetCDDBForAudioCD()
    {
        for (auto& drive : desktop::AudioCd::drives())
            if (const auto cd = desktop::AudioCd::open (drive); cd != nullptr && cd->discId() != 0)
                return int (cd->discId());

        return 0;
    }
}
