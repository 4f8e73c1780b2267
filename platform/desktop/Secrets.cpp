/*
 * Stores texts under a service and an account through libsecret, and in a map of this process when
 * that fails. `set` tries the keyring first, while `get` looks into the map first, so what is
 * there hides what the keyring has. That is why a successful `set` and each `erase` clear the
 * map's entry too. Errors aren't passed to the caller: the first one is logged.
 */
#include <platform/desktop/Secrets.h>
#include <platform/desktop/GLib.h>
#include <libsecret/secret.h>

namespace desktop
{
    using juce::String;

    // Items are found by this name and these attributes. With others, those that are already
    // stored would no longer be found.
    static const SecretSchema schema
    {
        "com.tessary.Korvane3", SECRET_SCHEMA_NONE,
        { { "service", SECRET_SCHEMA_ATTRIBUTE_STRING }, { "account", SECRET_SCHEMA_ATTRIBUTE_STRING } }
    };

    // What no keyring took.
    class UntilTheProgramEnds
    {
    public:
        void set (const String& service, const String& account, const String& text)
        {
            const std::scoped_lock lock (mutex);
            items[{ service, account }] = text;
        }

        std::optional<String> get (const String& service, const String& account)
        {
            // What is returned is a copy, so nothing refers to the map after the lock is gone.
            const std::scoped_lock lock (mutex);
            const auto found = items.find ({ service, account });
            return found == items.end() ? std::nullopt : std::optional (found->second);
        }

        void erase (const String& service, const String& account)
        {
            const std::scoped_lock lock (mutex);
            items.erase ({ service, account });
        }

    private:
        std::mutex mutex;
        std::map<std::pair<String, String>, String> items;
    };

    static UntilTheProgramEnds& kept()
    {
        static UntilTheProgramEnds items;
        return items;
    }

    static void logOnce (const CallError& error)
    {
        static std::atomic<bool> logged { false };

        // The order of the conditions keeps the flag unused until there is an error. `exchange`
        // lets one thread log when several fail at once.
        if (error.happened() && ! logged.exchange (true))
            juce::Logger::writeToLog ("Sign-in details are kept for this run only: " + error.text());
    }

    // No call gets a GCancellable: cancelling while the keyring shows its own dialog leaves the call hanging.
    void Secrets::set (const String& service, const String& account, const String& text)
    {
        if (text.isEmpty())
            return erase (service, account);

        const auto bus = sessionBus();
        CallError error;

        // The attributes come in pairs that have to fit the schema, and a null ends them.
        if (secret_password_store_sync (&schema, SECRET_COLLECTION_DEFAULT, ("Korvane 3: " + account).toRawUTF8(), text.toRawUTF8(),
                                        nullptr, error,
                                        "service", service.toRawUTF8(), "account", account.toRawUTF8(), nullptr))
            return kept().erase (service, account);

        logOnce (error);
        // The keyring may still hold an older text for this account. Until the program ends `get`
        // returns this one instead.
        kept().set (service, account, text);
    }

    String Secrets::get (const String& service, const String& account)
    {
        if (const auto text = kept().get (service, account))
            return *text;

        const auto bus = sessionBus();
        CallError error;
        char* found = secret_password_lookup_sync (&schema, nullptr, error, "service", service.toRawUTF8(), "account",
                                                   account.toRawUTF8(), nullptr);
        // Copied before libsecret wipes and frees its own. Null stands for no such item as well as
        // for a failure; both give an empty text, but only a failure has something to log.
        const String text = found == nullptr ? String() : String::fromUTF8 (found);
        secret_password_free (found);
        logOnce (error);
        return text;
    }

    void Secrets::erase (const String& service, const String& account)
    {
        // Comes first, so the text is gone from here even if the keyring fails.
        kept().erase (service, account);
        const auto bus = sessionBus();
        CallError error;
        secret_password_clear_sync (&schema, nullptr, error, "service", service.toRawUTF8(), "account", account.toRawUTF8(), nullptr);
        logOnce (error);
    }
}
