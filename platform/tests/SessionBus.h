// A message bus of this test's own, which the layer takes for the desktop's.
#pragma once

#include <testkit/TestKit.h>

struct SessionBus
{
    SessionBus()
    {
        process.start (juce::StringArray { "dbus-daemon", "--session", "--nofork", "--print-address=1" }, juce::ChildProcess::wantStdOut);

        for (char c; process.readProcessOutput (&c, 1) == 1 && c != '\n';)
            address += c;

        setenv ("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
    }

    ~SessionBus()
    {
        unsetenv ("DBUS_SESSION_BUS_ADDRESS");
        process.kill();
    }

    juce::ChildProcess process;
    std::string address;
};
