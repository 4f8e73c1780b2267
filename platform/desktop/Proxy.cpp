/*
 * Finds the proxy for an address and hands that function to the toolkit when the program's statics
 * are set up. Variables of the environment come first. Without them a thread of its own asks the
 * desktop, and the caller waits for it for a limited time. No answer and no proxy look the same to
 * the caller: an empty text.
 */
#include <platform/desktop/GLib.h>
#include <platform/desktop/System.h>
#include <toolkit/WebProxy.h>

namespace desktop
{
    using juce::String;

    static String proxyInVariables (const String& scheme)
    {
        // For "https" that is https_proxy, HTTPS_PROXY, all_proxy, ALL_PROXY. For "http" the
        // capital HTTP_PROXY isn't asked. An empty variable is passed over like one that isn't
        // set.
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
        // GLib lists proxies in the order in which to try them, and only the first is used.
        const auto first = found != nullptr ? String::fromUTF8 (found.get()[0]) : String();
        return first.startsWith ("direct:") ? String() : first.replace ("socks5:", "socks5h:");    // which also looks up the names
    }

    namespace
    {
        struct Question
        {
            // Stays signalled once it is set, so that later calls of `askDesktop` see it too.
            juce::WaitableEvent isAnswered { true };
            String proxy;
        };

        struct Unanswered
        {
            std::mutex lock;
            std::shared_ptr<Question> question;
        };
    }

    // A company's settings can lie on a server that says nothing. Then nobody else asks until it does.
    static String askDesktop (const String& site)
    {
        constexpr int patienceMs = 5000;
        static auto& last = *new Unanswered();    // a thread may wait for longer than the program lives

        // The lock ends with this `if`, so nobody holds it during the long wait below.
        if (const std::scoped_lock hold (last.lock); last.question != nullptr && ! last.question->isAnswered.wait (0))
            return {};

        const auto question = std::make_shared<Question>();

        // The thread has its own share of the question, which therefore outlives a caller that
        // gave up. `proxy` is written before the signal and read after it, and needs no lock.
        std::thread ([=]
        {
            question->proxy = proxyOfDesktop (site);
            question->isAnswered.signal();
        }).detach();

        if (question->isAnswered.wait (patienceMs))
            return question->proxy;

        const std::scoped_lock hold (last.lock);
        // Later callers return at once until this is answered. The late answer itself isn't used:
        // the next caller asks again.
        last.question = question;
        return {};
    }

    String proxyFor (const String& address)
    {
        const auto scheme = address.upToFirstOccurrenceOf (":", false, false).toLowerCase();
        const auto named = proxyInVariables (scheme);
        return named.isNotEmpty() ? named : askDesktop (scheme + "://" + juce::URL (address).getDomain() + "/");    // files can have blanks
    }

    static const bool isKnownToToolkit = (proxyQuestion = proxyFor, true);
}
