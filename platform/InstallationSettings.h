// What an installation sets for itself: addresses of the maker's services, keys and names. No other file holds an address.
// As delivered, hosts are neutral and lead nowhere; an empty text turns off what needs it.
//
// Installation.xml in the installation's folder (or the file that KORVANE_SETTINGS names) replaces any of them:
//
//     <Installation><webServiceHost>service.example.org:8443</webServiceHost></Installation>
#pragma once

#include <toolkit/toolkit.h>

namespace installation
{
    // Any thread. The file is read once, when the first setting is asked for.
    struct Setting
    {
        const char* name;
        const char* asDelivered;

        juce::String operator()() const;
        void set (const juce::String&) const;    // for this process only
    };

    void readSettingsAgain();

    // The maker's web service: presets, sign-in, comments. A host may carry a port.
    inline constexpr Setting webServiceHost { "webServiceHost", "service.korvane.invalid" };

    // A file of certificates that the service's is checked against; empty: those of the system.
    inline constexpr Setting trustedCertificates { "trustedCertificates", "" };

    // Whether the machine is online is decided by looking up this host.
    inline constexpr Setting probedHost { "probedHost", "www.korvane.invalid" };

    // The document that lists all web links: its address, which goes before Paths.xml, and its host when neither names one.
    inline constexpr Setting linksDocument { "linksDocument", "" };
    inline constexpr Setting linksHost     { "linksHost", "downloads.korvane.invalid" };

    // Pages that the user's browser opens.
    inline constexpr Setting makerSite         { "makerSite", "www.korvane.invalid" };
    inline constexpr Setting storeHost         { "storeHost", "store.korvane.invalid" };
    inline constexpr Setting downloadsPage     { "downloadsPage", "http://store.korvane.invalid/downloads" };
    inline constexpr Setting registrationPage  { "registrationPage", "http://store.korvane.invalid/register" };
    inline constexpr Setting passwordResetPage { "passwordResetPage", "http://store.korvane.invalid/password" };

    // Base address of the project files of downloadable presets.
    inline constexpr Setting projectFiles { "projectFiles", "http://downloads.korvane.invalid/projects/" };

    // Named at the head of a crash report.
    inline constexpr Setting reportAddress { "reportAddress", "support@korvane.invalid" };

    // Turns on the preset-authoring mode; empty: never.
    inline constexpr Setting presetAuthoringPassword { "presetAuthoringPassword", "" };

    // Public key of the maker's updates and packages, 64 hexadecimal digits; empty: no download counts as authentic.
    inline constexpr Setting signingIdentity { "signingIdentity", "" };

    // Enciphers the beginning of the maker's patches; its first four characters count. It proves nothing: the signature does.
    inline constexpr Setting patchPackageKey { "patchPackageKey", "KVPAT-0000000000" };

    // Catalog name of the texture volume whose previews carry straight alpha.
    inline constexpr const char* textureVolume = "Grainbench:1";

    // Every program and library must hold the same two, or containers written by one can't be read by another.
    inline constexpr const char* containerProductId = "58203917465820391746582039";
    inline constexpr const char* containerPassPhrase =
        "gMwxo0Qpssguu9RCCP4BitXrUKXIVd1YjwTaYGIFo1QzCwazopt4w67tr6kMvlK9"
        "jWGAFOLudPdQDNnqHrnzV7t5vOipIqBzAUd8D3YMObQfdUn1Q4j3frEP5k5XMafW"
        "SNW0d74XeDunxqR6JFsbPCPvdsL1us2V5AV0aIfPFqG1wYarFYQ0K8F8lRUuvpfW"
        "2YT8bxGj1p2zFSgompLIJqDdCU3Z5cjLOoRT9U3UNrFGjusVJIUmB5YPz12fY5a";
}
