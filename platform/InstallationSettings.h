// What an installation sets for itself: addresses of the maker's services, keys and names. No other file holds an address.
// As delivered, hosts are neutral and lead nowhere; an empty text turns off what needs it.
#pragma once

namespace installation
{
    // The maker's web service: presets, sign-in, comments.
    inline constexpr const char* webServiceHost = "service.korvane.invalid";

    // Whether the machine is online is decided by looking up this host.
    inline constexpr const char* probedHost = "www.korvane.invalid";

    // The document that lists all web links, when Paths.xml names none.
    inline constexpr const char* linksHost = "downloads.korvane.invalid";

    // Pages that the user's browser opens.
    inline constexpr const char* makerSite           = "www.korvane.invalid";
    inline constexpr const char* storeHost           = "store.korvane.invalid";
    inline constexpr const char* downloadsPage       = "http://store.korvane.invalid/downloads";
    inline constexpr const char* registrationPage    = "http://store.korvane.invalid/register";
    inline constexpr const char* passwordResetPage   = "http://store.korvane.invalid/password";

    // Base address of the project files of downloadable presets.
    inline constexpr const char* projectFiles = "http://downloads.korvane.invalid/projects/";

    // Named at the head of a crash report.
    inline constexpr const char* reportAddress = "support@korvane.invalid";

    // Turns on the preset-authoring mode; empty: never. Not constant, for tests.
    inline const char* presetAuthoringPassword = "";

    // Public key of the maker's updates and packages, 64 hexadecimal digits; empty: no download counts as authentic. Not
    // constant, so that tests can sign with a key of their own.
    inline const char* signingIdentity = "";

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
