#include <kit/system/SystemInformation.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/System.h>

using juce::String;

// As the library for requests reads it: "http://user:password@host:port/", of which only the host has to be there.
static String hostOfProxy()
{
    for (const auto* scheme : { "https://", "http://" })
        if (const auto proxy = desktop::proxyFor (scheme + installation::probedHost()).trimCharactersAtEnd ("/"); proxy.isNotEmpty())
            return proxy.fromLastOccurrenceOf ("/", false, false).fromLastOccurrenceOf ("@", false, false)
                       .upToLastOccurrenceOf (":", false, false).removeCharacters ("[]");

    return {};
}

namespace Utilities
{
    // Where only a proxy leads out, the machine itself needn't know any names of the internet.
    bool isConnectedToInternet()
    {
        const auto proxy = hostOfProxy();
        return desktop::isOnline (proxy.isNotEmpty() ? proxy : installation::probedHost());
    }
}
