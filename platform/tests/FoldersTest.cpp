#include <platform/desktop/Folders.h>
#include <testkit/TestKit.h>

// A test must never reach the user's own files.
TEST (Folders, stayBelowTheTestRoot)
{
    const juce::File root (juce::String::fromUTF8 (std::getenv ("KORVANE_ROOT")));

    for (auto& folder : { desktop::Folders::settings(), desktop::Folders::support(), desktop::Folders::maker(),
                          juce::File::getSpecialLocation (juce::File::tempDirectory),
                          juce::File::getSpecialLocation (juce::File::userHomeDirectory) })
    {
        EXPECT_TRUE (folder.isAChildOf (root)) << folder.getFullPathName();
        EXPECT_TRUE (folder.isDirectory()) << folder.getFullPathName();
    }

    ASSERT_EQ (desktop::Folders::volumeRoots().size(), 1);
    EXPECT_TRUE (desktop::Folders::volumeRoots()[0].isAChildOf (root));
}
