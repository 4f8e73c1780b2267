#include <platform/LeftBehind.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/System.h>

namespace desktop
{
    using juce::String;

    static String proxyInVariables (const String& scheme)
    {
        for (const auto& name : { scheme + "_proxy", String (scheme == "https" ? "HTTPS_PROXY" : ""), String ("all_proxy"),
                                  String ("ALL_PROXY") })
            if (const auto proxy = juce::SystemStats::getEnvironmentVariable (name, {}); proxy.isNotEmpty())
                return proxy;

        return {};
    }

    static String proxyOfDesktop (const String& site)
    {
        [[maybe_unused]] static const auto& bus = *new Owned<GDBusConnection> (sessionBus());    // the settings use it from now on
        const Owned<char*> found (g_proxy_resolver_lookup (g_proxy_resolver_get_default(), site.toRawUTF8(), nullptr, nullptr));
        const auto first = found != nullptr ? String::fromUTF8 (found.get()[0]) : String();
        return first.startsWith ("direct:") ? String() : first.replace ("socks5:", "socks5h:");    // which also looks up the names
    }

    String proxyFor (const String& address)
    {
        constexpr int patienceMs = 5000, pauseMs = 60000;
        static std::atomic<double> nextTime = 0;
        const auto scheme = address.upToFirstOccurrenceOf (":", false, false).toLowerCase();

        if (const auto named = proxyInVariables (scheme); named.isNotEmpty() || juce::Time::getMillisecondCounterHiRes() < nextTime)
            return named;

        const auto answer = std::make_shared<String>();
        const auto site = scheme + "://" + juce::URL (address).getDomain() + "/";    // names of files can have blanks

        if (LeftBehind::Work::begin ([=] { *answer = proxyOfDesktop (site); }, [] {}, false)->isOver (patienceMs))
            return *answer;

        nextTime = juce::Time::getMillisecondCounterHiRes() + pauseMs;
        return {};
    }
}
