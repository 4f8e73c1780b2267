// Runs one disabled test of this program in a process of its own.
#pragma once

#include <testkit/TestKit.h>

struct OtherProcess
{
    explicit OtherProcess (const juce::String& test)
    {
        process.start (juce::StringArray { juce::File::getSpecialLocation (juce::File::currentExecutableFile).getFullPathName(),
                                           "--gtest_also_run_disabled_tests", "--gtest_filter=" + test });
    }

    ~OtherProcess()
    {
        EXPECT_TRUE (process.waitForProcessToFinish (600000));
        EXPECT_EQ (process.getExitCode(), 0u) << process.readAllProcessOutput();
    }

    juce::ChildProcess process;
};
