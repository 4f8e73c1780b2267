// The application log, `logfile.txt` in the shared folder. Ask for the instance, then write with juce::Logger::writeToLog.
#pragma once

#include <toolkit/toolkit.h>

class KvLogger
{
public:
    // Made on first use, when it also becomes the toolkit's current logger. Later calls change nothing.
    static juce::FileLogger& getInstance();
    static void destroyInstance();

    static constexpr juce::int64 keptFromEarlierRuns = 1 << 20;    // bytes; what is older is cut off at the next start

private:
    class ApplicationLog;
    static ApplicationLog* loggerInstance;
};
