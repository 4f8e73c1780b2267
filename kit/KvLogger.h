// The application log, `logfile.txt` in the shared folder. A line that comes again at once is only counted.
// Ask for the instance, then write with juce::Logger::writeToLog.
#pragma once

#include <toolkit/toolkit.h>

class KvLogger
{
public:
    // Made on first use, when it also becomes the toolkit's current logger. Later calls change nothing.
    static juce::FileLogger& getInstance();
    static void destroyInstance();

    // In bytes. What is older is cut off at the next start, and as soon as this run has written as much.
    static constexpr juce::int64 keptFromEarlierRuns = 1 << 20;

private:
    class ApplicationLog;
    static ApplicationLog* loggerInstance;
};
