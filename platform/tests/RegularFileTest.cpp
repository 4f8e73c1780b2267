#include <platform/desktop/Archive.h>
#include <platform/desktop/Documents.h>
#include <platform/media/Movie.h>
#include <platform/media/Still.h>
#include <testkit/TestKit.h>
#include <sys/stat.h>
#include <unistd.h>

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
}
