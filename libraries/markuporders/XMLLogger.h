// The command log, XmlCmdLog.txt in the shared folder: a line for each operation since the program started. What went wrong is in the
// program's log too, which outlives the next start. Any thread.
#pragma once

#include <toolkit/toolkit.h>

struct XMLLogger
{
    static constexpr const char* LOGFILENAME = "XmlCmdLog.txt";
    static void write (const juce::String& line);
    static void writeFailure (const juce::String& line);

    // What went wrong last in this job, in words for the user; empty: nothing did.
    static juce::String getReason();
    static void beginJob();
};
