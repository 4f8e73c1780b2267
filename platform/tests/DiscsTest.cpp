#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Machines.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/FullDrive.h>
#include <testkit/TestKit.h>

using desktop::AudioCd;

TEST (Discs, anAudioCdIsReadFromItsImage)
{
    constexpr int blockSize = 2352, samplesPerBlock = 588, blocks = 45000;
    const auto folder = desktop::Folders::volumeRoots()[0];
    const auto cue = folder.getChildFile ("cd.cue");

    {
        juce::FileOutputStream bin (folder.getChildFile ("cd.bin"));    // sparse: silence but for one sample
        bin.setPosition (15000 * blockSize + 4 * 1000 + 2);
        bin.writeShort (-1234);
        bin.setPosition (juce::int64 (blocks) * blockSize - 1);
        bin.writeByte (0);
    }

    cue.replaceWithText ("FILE \"cd.bin\" BINARY\n"
                         "  TRACK 01 AUDIO\n    INDEX 01 00:00:00\n"
                         "  TRACK 02 AUDIO\n    INDEX 01 03:20:00\n"
                         "  TRACK 03 AUDIO\n    INDEX 01 06:40:00\n", false, false, "\n");

    ASSERT_TRUE (AudioCd::drives().contains (cue.getFullPathName()));
    const auto cd = AudioCd::open (cue.getFullPathName());
    ASSERT_NE (cd, nullptr);
    EXPECT_EQ (cd->getNumTracks(), 3);
    EXPECT_EQ (cd->getPositionOfTrackStart (1), 15000 * samplesPerBlock);
    EXPECT_EQ (cd->lengthInSamples, juce::int64 (blocks) * samplesPerBlock);
    EXPECT_EQ (cd->discId(), (2u + 4u + 6u) << 24 | 600u << 8 | 3u);    // tracks start 2, 202 and 402 seconds after the lead-in began

    juce::AudioBuffer<float> sound (2, 2000);
    cd->read (&sound, 0, 2000, cd->getPositionOfTrackStart (1), true, true);
    EXPECT_FLOAT_EQ (sound.getSample (1, 1000), -1234 / 32768.0f);
    EXPECT_EQ (sound.getMagnitude (0, 0, 2000), 0.0f);

    EXPECT_EQ (AudioCd::open (folder.getChildFile ("missing.cue").getFullPathName()), nullptr);

    // The library would write beyond its table.
    cue.replaceWithText ("FILE \"cd.bin\" BINARY\n" + juce::String::repeatedString ("  TRACK 01 AUDIO\n    INDEX 01 00:00:00\n", 1000),
                         false, false, "\n");
    EXPECT_EQ (AudioCd::open (cue.getFullPathName()), nullptr);

    // And before it.
    for (const int number : { 3, 99 })
    {
        cue.replaceWithText ("FILE \"cd.bin\" BINARY\n  TRACK " + juce::String (number) + " AUDIO\n    INDEX 01 00:00:00\n");
        EXPECT_EQ (AudioCd::open (cue.getFullPathName()), nullptr);
    }

    folder.getChildFile ("cd.bin").deleteFile();
    cue.deleteFile();
}

TEST (Discs, theDiscIdIsMadeFromWholeSeconds)
{
    EXPECT_EQ (desktop::cddb_discid ({ 0, 15000, 30000 }, 45000), 0x06025803u);
    EXPECT_EQ (desktop::cddb_discid ({}, 100), 0u);
}

TEST (Discs, haveTheNameOfTheirFolder)
{
    const auto disc = desktop::Folders::volumeRoots()[0].getChildFile ("KTL 1");
    EXPECT_EQ (desktop::volumeName (disc), "KTL 1");
    EXPECT_EQ (desktop::volumeName (disc.getChildFile ("Korvane3/x.mov")), "KTL 1");

    const auto link = test::temporaryFolder().getChildFile ("link");
    juce::File ("/proc/self").createSymbolicLink (link, true);
    EXPECT_EQ (desktop::volumeName (link), "proc");
    link.deleteFile();    // who looks for files in the home would go round in it
    desktop::ejectDisc (disc);
}

TEST (Discs, thatAreMissingLeaveAnEmptyFolder)
{
    const auto folder = test::temporaryFolder(), drive = folder.getChildFile ("My drive"), list = folder.getChildFile ("fstab");
    drive.createDirectory();
    list.replaceWithText ("UUID=1 none swap sw 0 0\nUUID=2 " + drive.getFullPathName().replace (" ", "\\040")
                          + " ext4 nofail 0 2\nproc /proc proc defaults 0 0\n", false, false, "\n");

    EXPECT_TRUE (desktop::isUnmounted (drive, list));
    EXPECT_TRUE (desktop::isUnmounted (drive.getChildFile ("Films/a.mov"), list));
    EXPECT_FALSE (desktop::isUnmounted (folder, list));
    EXPECT_FALSE (desktop::isUnmounted (juce::File ("/proc/self"), list));
    drive.getChildFile ("in use").create();
    EXPECT_FALSE (desktop::isUnmounted (drive, list));

    // It is there, and only wasn't mounted.
    const juce::ScopedValueSetter<juce::File> numbers (desktop::linksToDrives(), folder.getChildFile ("by-uuid"));
    ASSERT_TRUE (desktop::linksToDrives().getChildFile ("2").create());
    EXPECT_TRUE (desktop::isUnmounted (drive, list));
}

// A folder at which a drive was mounted has files of its own since, and the home is full.
TEST (Discs, thatAreMissingStayKnownWhenOneIsForgotten)
{
    const auto folder = test::temporaryFolder().getChildFile ("places"), former = folder.getChildFile ("former"),
               list = desktop::Folders::maker().getChildFile ("Drives-" + desktop::markOfMachine());
    const auto before = list.loadFileAsString();
    const auto today = juce::String (juce::Time::currentTimeMillis() / (24 * 60 * 60 * 1000));
    juce::String text;

    for (int i = 0; i < 50; ++i)
        text << "none " << folder.getChildFile ("drive " + juce::String (i)).getFullPathName().replace (" ", "\\040") << " none none " << today
             << " 0\n";

    const auto last = folder.getChildFile ("drive 49");
    ASSERT_TRUE (last.createDirectory() && former.getChildFile ("film.mov").create());
    ASSERT_TRUE (list.replaceWithText ("none " + former.getFullPathName() + " none none " + today + " 0\n" + text, false, false, "\n"));

    {
        const FullDrive full;
        EXPECT_FALSE (desktop::isUnmounted (former));
    }

    EXPECT_TRUE (desktop::isUnmounted (last));
    EXPECT_FALSE (desktop::isUnmounted (former));
    EXPECT_TRUE (former.deleteRecursively() && former.createDirectory());
    EXPECT_FALSE (desktop::isUnmounted (former)) << "it was forgotten";
    EXPECT_TRUE (desktop::isUnmounted (last));
    list.replaceWithText (before, false, false, "\n");
    folder.deleteRecursively();
}

// A drive of the user's has films of his own.
TEST (Discs, areNotAllThatHasTheirForm)
{
    const juce::ScopedValueSetter<juce::File> mounted (test::mountedDrive, test::temporaryFolder());
    const juce::ScopedValueSetter<juce::String> device (test::deviceOfMounted, {}), form (test::formOfMounted, {});

    const struct { const char *device, *form; bool isDisc; } cases[]
    {
        { "/dev/sr0", "udf", true }, { "/dev/loop3", "udf", true }, { "/dev/loop3", "iso9660", true }, { "/dev/sdb1", "udf", false },
        { "/dev/loop3", "ext4", false }
    };

    for (const auto& c : cases)
    {
        test::deviceOfMounted = c.device;
        test::formOfMounted = c.form;
        EXPECT_EQ (desktop::isDisc (test::mountedDrive), c.isDisc) << c.device << " " << c.form;
    }
}
