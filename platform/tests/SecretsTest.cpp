/*
 * Checks that Secrets returns the text last set for a pair of names, and an empty one for an
 * unknown or erased pair. The same steps run without a keyring and with one on a SessionBus.
 */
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
    SessionBus bus;
    ASSERT_NO_FATAL_FAILURE (bus.startKeyring());
    storeReadAndErase();

    // The steps above have erased their entry, so another one is left for the keyring to write to
    // disk.
    Secrets::set ("web", "keyring", "text");
    const auto files = juce::File::getSpecialLocation (juce::File::userHomeDirectory)
                           .findChildFiles (juce::File::findFiles, true, "*.keyring", juce::File::FollowSymlinks::no);
    EXPECT_GT (files.size(), 0);
}
