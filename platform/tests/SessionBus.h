// A message bus of this test's own, which the layer takes for the desktop's.
#pragma once

#include <testkit/TestKit.h>

struct SessionBus
{
    SessionBus()
    {
        // It starts no services by itself: a keyring's question would wait for ever for somebody to answer it.
        const auto settings = test::temporaryFolder().getChildFile ("bus.xml");
        settings.replaceWithText ("<busconfig><type>session</type><listen>unix:tmpdir=/tmp</listen><auth>EXTERNAL</auth><policy context=\"default\">"
                                  "<allow send_destination=\"*\" eavesdrop=\"true\"/><allow eavesdrop=\"true\"/><allow own=\"*\"/></policy></busconfig>");
        process.start (juce::StringArray { "dbus-daemon", "--config-file=" + settings.getFullPathName(), "--nofork", "--print-address=1" },
                       juce::ChildProcess::wantStdOut);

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
