#include <platform/FileMode.h>
#include <platform/desktop/Folders.h>
#include <testkit/TestKit.h>
#include <sys/stat.h>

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

TEST (Folders, areTheUsersAloneWhenTheyAreNew)
{
    const auto before = juce::SystemStats::getEnvironmentVariable ("XDG_CONFIG_HOME", {});
    const auto config = test::temporaryFolder().getChildFile ("new/.config");
    setenv ("XDG_CONFIG_HOME", config.getFullPathName().toRawUTF8(), 1);
    const auto settings = desktop::Folders::settings();
    before.isEmpty() ? unsetenv ("XDG_CONFIG_HOME") : setenv ("XDG_CONFIG_HOME", before.toRawUTF8(), 1);

    for (const auto& folder : { config, settings })
    {
        struct stat info {};
        EXPECT_TRUE (stat (folder.getFullPathName().toRawUTF8(), &info) == 0 && (info.st_mode & 0777) == 0700) << folder.getFullPathName();
    }
}

// As an earlier version made them for members of a group that share their files.
TEST (Folders, areClosedToThoseWhoCouldWriteThere)
{
    using desktop::FileMode;
    using desktop::Folders;
    const auto list = Folders::maker().getChildFile ("Made/list"), settings = Folders::settings().getParentDirectory();
    const auto cache = juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile (".cache");
    const auto temporary = [] { return juce::File::getSpecialLocation (juce::File::tempDirectory); };
    ASSERT_TRUE (list.create() && cache.createDirectory());

    for (const auto& file : { Folders::maker(), list.getParentDirectory(), list, settings, cache })
        ASSERT_TRUE (FileMode (file).set (0777));

    const auto mask = umask (002);
    Folders::initialise();
    umask (mask);

    for (const auto& folder : { Folders::maker(), settings })    // what is written there from now on is open to the group
        EXPECT_EQ (FileMode (folder).get(), 0705u) << folder.getFullPathName();

    for (const auto& file : { list.getParentDirectory(), list })
        EXPECT_EQ (FileMode (file).get(), 0755u) << file.getFullPathName();

    EXPECT_FALSE (temporary().isAChildOf (cache));    // others could put a folder of theirs in its place
    EXPECT_EQ (FileMode (temporary()).get(), 0700u);

    EXPECT_TRUE (FileMode (cache).set (0700) && FileMode (Folders::maker()).set (0700) && list.getParentDirectory().deleteRecursively());
    Folders::initialise();
}

TEST (Folders, CanBeWrittenToAfterTheHomeWasCopiedFromADisc)
{
    const auto settings = desktop::Folders::settings(), list = settings.getChildFile ("Older/list.k3b");
    ASSERT_TRUE (list.create().wasOk() && settings.setReadOnly (true, true));
    desktop::Folders::initialise();

    for (const auto& own : { settings, list.getParentDirectory(), list })
        EXPECT_NE (desktop::FileMode (own).get() & S_IWUSR, 0u) << own.getFullPathName();

    EXPECT_TRUE (list.getParentDirectory().deleteRecursively());
}
