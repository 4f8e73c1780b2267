#include <platform/desktop/Archive.h>
#include <platform/desktop/Documents.h>
#include <platform/media/Movie.h>
#include <platform/media/Still.h>
#include <testkit/TestKit.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

// Somebody makes this file longer as soon as it was looked at that often.
static std::string growing;
static int looksUntilThen = 0;

extern "C" int stat64 (const char* path, struct stat64* info) noexcept
{
    const int result = fstatat64 (AT_FDCWD, path, info, 0);

    if (path == growing && --looksUntilThen == 0)
        std::ignore = truncate (path, 100 << 20);

    return result;
}

// Nobody writes to it: whoever waited for that would wait for ever.
TEST (RegularFile, ANamedPipeIsRefusedAtOnce)
{
    const auto folder = test::temporaryFolder(), pipe = folder.getChildFile ("pipe");
    ASSERT_EQ (mkfifo (pipe.getFullPathName().toRawUTF8(), 0600), 0);

    EXPECT_TRUE (juce::FileInputStream (pipe).failedToOpen());
    EXPECT_EQ (pipe.loadFileAsString(), "");
    EXPECT_EQ (juce::MemoryMappedFile (pipe, juce::MemoryMappedFile::readOnly).getData(), nullptr);
    EXPECT_THROW (media::readStill (pipe), media::Error);
    EXPECT_THROW (media::MovieReader { pipe }, media::Error);
    EXPECT_THROW (media::SoundReader { pipe }, media::Error);
    EXPECT_THROW (desktop::copy (pipe, folder.getChildFile ("copy")), desktop::Error);
    EXPECT_THROW (desktop::Archive::unpack (pipe, folder, true), desktop::Error);
    EXPECT_THROW (desktop::Archive::pack (folder, folder.getSiblingFile ("packed.zip")), desktop::Error);
    EXPECT_FALSE (folder.getChildFile ("copy").exists());
}

TEST (RegularFile, ThatNeverEndsIsRefusedAtOnce)
{
    const juce::File endless ("/proc/self/pagemap"), copy = test::temporaryFolder().getChildFile ("copy");
    juce::MemoryBlock data;
    EXPECT_FALSE (endless.loadFileAsData (data));
    EXPECT_FALSE (endless.copyFileTo (copy));
    EXPECT_THROW (desktop::copy (endless, copy), desktop::Error);
    EXPECT_NE (juce::File ("/proc/self/status").loadFileAsString(), "");
}

// Somebody who shares a folder can make one that is larger than any memory, and takes no room.
TEST (RegularFile, IsLoadedAsAWholeOnlyWhenItFits)
{
    const auto file = test::temporaryFolder().getChildFile ("list");
    juce::MemoryBlock data;
    ASSERT_TRUE (file.create() && truncate (file.getFullPathName().toRawUTF8(), 1ll << 40) == 0);
    EXPECT_EQ (file.loadFileAsString(), "");
    EXPECT_FALSE (file.loadFileAsData (data));

    // To read it takes minutes, and there can be thousands.
    EXPECT_TRUE (juce::FileInputStream (file).failedToOpen());
    EXPECT_THROW (desktop::copy (file, file.getSiblingFile ("copy")), desktop::Error);
}

// He can also let it grow a moment after its length was asked for.
TEST (RegularFile, ThatGrowsMeanwhileIsLoadedAsItWas)
{
    const auto file = test::temporaryFolder().getChildFile ("list");
    juce::MemoryBlock data;
    ASSERT_TRUE (file.replaceWithText ("short"));
    growing = file.getFullPathName().toStdString();
    looksUntilThen = 2;    // the first one is whether it is there
    file.loadFileAsData (data);
    growing.clear();
    EXPECT_GT (file.getSize(), 5);
    EXPECT_EQ (data.getSize(), 5u);
}

TEST (RegularFile, ThatGrowsMeanwhileIsCopiedAsItWas)
{
    const auto file = test::temporaryFolder().getChildFile ("font"), copy = file.getSiblingFile ("copy");
    const auto path = file.getFullPathName();
    ASSERT_TRUE (file.replaceWithText ("short"));
    growing = path.toStdString();
    looksUntilThen = 1;
    EXPECT_TRUE (file.copyFileTo (copy));
    growing.clear();
    EXPECT_EQ (copy.getSize(), 5);

    for (const auto* text : { "short", "" })
    {
        ASSERT_TRUE (file.deleteFile() && file.create() && file.replaceWithText (text));
        int steps = 0;
        EXPECT_TRUE (desktop::copyFile (file, copy, [&] (double) { return truncate (path.toRawUTF8(), 1ll << 40) == 0 && ++steps < 10; }));
        EXPECT_EQ (copy.getSize(), juce::int64 (strlen (text)));
    }
}
