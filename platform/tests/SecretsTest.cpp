#include <platform/desktop/Secrets.h>
#include "SessionBus.h"

using desktop::Secrets;
using juce::String;

static void storeReadAndErase()
{
    const auto text = String::fromUTF8 ("pässwort ✓");
    EXPECT_EQ (Secrets::get ("web", "me@example.invalid"), "");
    Secrets::set ("web", "me@example.invalid", "old");
    Secrets::set ("web", "me@example.invalid", text);
    EXPECT_EQ (Secrets::get ("web", "me@example.invalid"), text);
    EXPECT_EQ (Secrets::get ("web", "you@example.invalid"), "");
    Secrets::erase ("web", "me@example.invalid");
    EXPECT_EQ (Secrets::get ("web", "me@example.invalid"), "");
}

TEST (Secrets, lastForThisRunWithoutAKeyring)
{
    storeReadAndErase();
}

TEST (Secrets, areKeptInTheKeyring)
{
    const SessionBus bus;
    juce::ChildProcess keyring;
    keyring.start (juce::StringArray { "sh", "-c", "printf x | gnome-keyring-daemon --unlock --components=secrets" });
    ASSERT_TRUE (keyring.waitForProcessToFinish (30000));

    // It answers a moment later. Whoever asks before makes the bus start another one, locked, which waits for somebody to unlock it.
    juce::ChildProcess arrival;
    arrival.start (juce::StringArray { "gdbus", "wait", "--session", "--timeout", "30", "org.freedesktop.secrets" });
    ASSERT_TRUE (arrival.waitForProcessToFinish (40000) && arrival.getExitCode() == 0);
    storeReadAndErase();

    Secrets::set ("web", "keyring", "text");
    const auto files = juce::File::getSpecialLocation (juce::File::userHomeDirectory).findChildFiles (juce::File::findFiles, true, "*.keyring");
    EXPECT_GT (files.size(), 0);
}
