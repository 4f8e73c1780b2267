// The command log, XmlCmdLog.txt in the shared folder: a line for each operation since the program started. Any thread.
#pragma once

#include <toolkit/toolkit.h>

struct XMLLogger
{
    static constexpr const char* LOGFILENAME = "XmlCmdLog.txt";
    static void write (const juce::String& line);
};
