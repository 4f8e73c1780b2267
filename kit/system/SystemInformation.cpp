#include <kit/system/SystemInformation.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/System.h>

namespace Utilities
{
    bool isConnectedToInternet()    { return desktop::isOnline (installation::probedHost()); }
}
