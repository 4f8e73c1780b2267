#include <markuporders/XMLLogger.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/Folders.h>

void XMLLogger::write (const juce::String& line)
{
    static std::mutex lock;
    static bool isBegun = false;
    const std::scoped_lock guard (lock);
    const auto file = desktop::Folders::maker().getChildFile ("Shared").getChildFile (LOGFILENAME);

    if (! std::exchange (isBegun, true) && file.create())
        file.replaceWithText ("Starting Logger\n" + juce::Time::getCurrentTime().toString (true, true) + "\n", false, false, "\n");

    desktop::append (file, line + "\n");
}

static std::mutex reasonLock;
static juce::String reason;

void XMLLogger::writeFailure (const juce::String& line)
{
    write (line);
    juce::Logger::writeToLog (line);
    const std::scoped_lock guard (reasonLock);

    if (! line.startsWith ("Status Of "))    // which follows from it
        reason = line;
}

juce::String XMLLogger::getReason()
{
    const std::scoped_lock guard (reasonLock);
    return reason;
}

void XMLLogger::beginJob()
{
    const std::scoped_lock guard (reasonLock);
    reason = {};
}
