// A message bus of this test's own, which the layer takes for the desktop's.
#pragma once

#include <testkit/TestKit.h>

struct SessionBus
{
    SessionBus()
    {
        // It starts no services by itself: a keyring's question would wait for ever for somebody to answer it.
        const auto settings = test::temporaryFolder().getChildFile ("bus.xml");
        settings.replaceWithText ("<busconfig><type>session</type><listen>unix:tmpdir=/tmp</listen><auth>EXTERNAL</auth><policy "
                                  "context=\"default\">"
                                  "<allow send_destination=\"*\" eavesdrop=\"true\"/><allow eavesdrop=\"true\"/><allow "
                                  "own=\"*\"/></policy></busconfig>");
        process.start (juce::StringArray { "dbus-daemon", "--config-file=" + settings.getFullPathName(), "--nofork", "--print-address=1" },
                       juce::ChildProcess::wantStdOut);

        for (char c; process.readProcessOutput (&c, 1) == 1 && c != '\n';)
            address += c;

        setenv ("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
    }

    /** An unlocked keyring. Its program returns a moment before it answers, and who asks in between finds none. */
    void startKeyring()
    {
        for (const juce::StringArray& command : { juce::StringArray { "sh", "-c",
                                                                      "printf x | gnome-keyring-daemon --unlock --components=secrets" },
                                                  juce::StringArray { "gdbus", "wait", "--session", "--timeout", "30",
                                                                      "org.freedesktop.secrets" } })
        {
            juce::ChildProcess step;
            step.start (command);
            ASSERT_TRUE (step.waitForProcessToFinish (40000));
            ASSERT_EQ (step.getExitCode(), 0u);
        }
    }

    ~SessionBus()
    {
        setenv ("DBUS_SESSION_BUS_ADDRESS", noBus, 1);
        process.kill();
    }

    static constexpr auto noBus = "disabled:";    // without an address one would be started for the display
    juce::ChildProcess process;
    std::string address;
};
