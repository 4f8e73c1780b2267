/*
 * Tells this computer, its installed system and its current start apart from others, for notes
 * kept in a home that several may share.
 */
#include <platform/desktop/Machines.h>
#include <platform/FileMode.h>
#include <platform/desktop/Folders.h>
#include <fcntl.h>
#include <fstream>
#include <unistd.h>

static bool isHomeShared()
{
    const int home = open (desktop::Folders::maker().getFullPathName().toRawUTF8(), O_PATH | O_CLOEXEC);
    const bool isOwn = home >= 0 && desktop::keepsOwners (home);    // no server does

    if (home >= 0)
        close (home);

    // A folder that can't be opened counts as shared, so other marks stay foreign.
    return ! isOwn;
}

juce::String desktop::markOfMachine()    { return juce::String::toHexString (juce::SystemStats::getComputerName().hashCode64()); }

// The drive is asked only when the marks differ.
bool desktop::isOfThisMachine (const juce::String& mark)    { return mark == markOfMachine() || ! isHomeShared(); }

static std::string readNumber (const char* file)
{
    std::string text;
    // Stops at white space, so no line end gets in; an unreadable file gives an empty text.
    std::ifstream (file) >> text;
    return text;
}

const std::string& desktop::thisSystem()
{
    static const auto& id = *new std::string (readNumber ("/etc/machine-id"));
    return id;
}

const std::string& desktop::thisBoot()
{
    static const auto& id = *new std::string (readNumber ("/proc/sys/kernel/random/boot_id"));
    return id;
}
