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

    return ! isOwn;
}

juce::String desktop::markOfMachine()    { return juce::String::toHexString (juce::SystemStats::getComputerName().hashCode64()); }

bool desktop::isOfThisMachine (const juce::String& mark)    { return mark == markOfMachine() || ! isHomeShared(); }

const std::string& desktop::thisBoot()
{
    static const auto& id = *new std::string ([]
    {
        std::string text;
        std::ifstream ("/proc/sys/kernel/random/boot_id") >> text;
        return text;
    }());
    return id;
}
