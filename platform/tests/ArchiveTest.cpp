#include <platform/LeftBehind.h>
#include <platform/desktop/Archive.h>
#include <testkit/TestKit.h>
#include <testkit/FullDrive.h>
#include <sys/stat.h>
#include <zip.h>

using desktop::Archive;
using juce::File;
using juce::String;

struct ArchiveTest : testing::Test
{
    struct Entry
    {
        const char* name;
        std::string text = "text";
        mode_t mode = S_IFREG | 0644;
    };

    static File archiveOf (const std::vector<Entry>& entries, zip_int32_t method = ZIP_CM_DEFAULT)
    {
        const auto file = test::temporaryFolder().getChildFile ("a.zip");
        auto* zip = zip_open (file.getFullPathName().toRawUTF8(), ZIP_CREATE, nullptr);

        for (auto& entry : entries)
        {
            auto* source = zip_source_buffer (zip, entry.text.data(), entry.text.size(), 0);
            const auto index = zip_uint64_t (zip_file_add (zip, entry.name, source, ZIP_FL_ENC_UTF_8));
            zip_file_set_external_attributes (zip, index, 0, ZIP_OPSYS_UNIX, zip_uint32_t (entry.mode) << 16);
            zip_set_file_compression (zip, index, method, 0);
        }

        EXPECT_EQ (zip_close (zip), 0);
        return file;
    }

    static int filesBelow (const File& folder)
    {
        return folder.findChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles, true).size()
             + folder.findChildFiles (File::findFiles, true, ".*").size();
    }

    const File home = test::temporaryFolder();
    const File target = home.getChildFile ("target");
};

TEST_F (ArchiveTest, whatIsPackedComesBack)
{
    const auto source = home.getChildFile (String::fromUTF8 ("Größe 1"));
    source.getChildFile ("empty").createDirectory();
    source.getChildFile ("tool").replaceWithText ("#!/bin/sh");
    chmod (source.getChildFile ("tool").getFullPathName().toRawUTF8(), 0755);
    source.getChildFile (String::fromUTF8 ("in/ключ.txt")).create();
    source.getChildFile (String::fromUTF8 ("in/ключ.txt")).replaceWithText ("first");

    const File odd (source.getFullPathName() + "/in/a\\..\\b");
    odd.create();

    const auto zip = home.getChildFile ("all.zip");
    ASSERT_TRUE (Archive::pack (source, zip));
    EXPECT_EQ (Archive::unpackedSize (zip), 14);
    std::vector<double> fractions;
    ASSERT_TRUE (Archive::unpack (zip, target, false, [&] (double f) { fractions.push_back (f); return true; }));

    const auto unpacked = target.getChildFile (source.getFileName());
    EXPECT_TRUE (unpacked.getChildFile ("empty").isDirectory());
    EXPECT_TRUE (File (unpacked.getFullPathName() + "/in/" + odd.getFileName()).existsAsFile());
    EXPECT_EQ (access (unpacked.getChildFile ("tool").getFullPathName().toRawUTF8(), X_OK), 0);
    const auto text = unpacked.getChildFile (String::fromUTF8 ("in/ключ.txt"));
    EXPECT_EQ (text.loadFileAsString(), "first");
    EXPECT_TRUE (std::is_sorted (fractions.begin(), fractions.end()));
    EXPECT_EQ (fractions.back(), 1.0);

    text.replaceWithText ("changed");
    Archive::unpack (zip, target, true);
    EXPECT_EQ (text.loadFileAsString(), "changed");
    Archive::unpack (zip, target, false);
    EXPECT_EQ (text.loadFileAsString(), "first");

    const auto single = home.getChildFile ("single");
    Archive::unpackEntry (zip, source.getFileName() + "/tool", single);
    EXPECT_EQ (filesBelow (single), 2);
    EXPECT_THROW (Archive::unpackEntry (zip, "tool", single), desktop::Error);
}

TEST_F (ArchiveTest, isReadByThoseWhoMayReadAllThatItHolds)
{
    const auto source = home.getChildFile ("source"), zip = home.getChildFile ("all.zip");
    const auto folder = source.getChildFile ("notes"), settings = folder.getChildFile ("settings");
    ASSERT_TRUE (source.getChildFile ("readme").create() && settings.create());
    struct stat info {};

    for (const auto& [ofFolder, ofFile, expected] : { std::tuple (0755, 0644, 0644u), { 0755, 0600, 0600u }, { 0700, 0644, 0600u } })
    {
        chmod (folder.getFullPathName().toRawUTF8(), mode_t (ofFolder));
        chmod (settings.getFullPathName().toRawUTF8(), mode_t (ofFile));
        zip.deleteFile();
        ASSERT_TRUE (Archive::pack (source, zip));
        EXPECT_TRUE (stat (zip.getFullPathName().toRawUTF8(), &info) == 0);
        EXPECT_EQ (info.st_mode & 0777, expected);
        EXPECT_TRUE (Archive::unpack (zip, target, false));
    }
}

TEST_F (ArchiveTest, thatWouldFillTheDriveIsRefused)
{
    const auto zip = archiveOf ({ { "film.mov", std::string (70 << 20, 0) } });
    EXPECT_THROW (Archive::unpack (zip, target, false), desktop::Error);
    EXPECT_THROW (Archive::unpackEntry (zip, "film.mov", target), desktop::Error);
    EXPECT_EQ (filesBelow (target), 0);
}

TEST_F (ArchiveTest, nothingIsWrittenOutsideTheFolder)
{
    const auto victim = home.getChildFile ("victim");

    for (auto name : { String ("../victim"), String ("in/../../victim"), String ("..\\victim"), victim.getFullPathName() })
    {
        const auto zip = archiveOf ({ { "good" }, { name.toRawUTF8() } });
        EXPECT_THROW (Archive::unpack (zip, target, false), desktop::Error) << name;
        EXPECT_EQ (filesBelow (target), 0) << name;
        EXPECT_THROW (Archive::unpackEntry (zip, name, target), desktop::Error) << name;
    }

    // A link out of the folder and a file through it; a name that a shell takes for the user's home; a device.
    const auto outside = home.getChildFile ("outside");
    outside.createDirectory();
    Archive::unpack (archiveOf ({ { "link", outside.getFullPathName().toStdString(), S_IFLNK | 0777 }, { "link/file" }, { "~/file" },
                                  { "null", "", S_IFCHR | 0666 }, { "__MACOSX/file" } }), target, false);

    EXPECT_EQ (filesBelow (outside), 0);
    EXPECT_TRUE (target.getChildFile ("link/file").existsAsFile());
    EXPECT_TRUE (File (target.getFullPathName() + "/~/file").existsAsFile());
    EXPECT_EQ (filesBelow (target), 4);
    EXPECT_FALSE (victim.exists());
}

TEST_F (ArchiveTest, programsOfStrangersAreLeftOut)
{
    const desktop::OnlyDocuments written;
    const auto zip = archiveOf ({ { "tool.py" }, { "Title.aep", "MZ" }, { "film.mov" }, { "New.aep", "RIFX" },
                                  { "-9Tn.mov" }, { "-rf/" }, { "-rf/film.mov" },
                                  { ".x/" }, { ".x/a.xml" }, { "Films/.y/film.mov" }, { "./Films/film.mov" } });
    EXPECT_TRUE (Archive::unpack (zip, target, false));
    EXPECT_TRUE (target.getChildFile ("film.mov").existsAsFile() && target.getChildFile ("New.aep").existsAsFile());
    EXPECT_TRUE (target.getChildFile ("Films/film.mov").existsAsFile() && ! target.getChildFile ("Films/.y").exists());
    EXPECT_TRUE (filesBelow (target) == 4 && ! target.getChildFile ("-rf").exists() && ! target.getChildFile (".x").exists());
}

TEST_F (ArchiveTest, aDamagedArchiveNeverLeavesHalfAFile)
{
    const std::string text (300000, 'x');
    const auto zip = archiveOf ({ { "file", text } }, ZIP_CM_STORE);
    juce::MemoryBlock bytes;
    zip.loadFileAsData (bytes);
    target.getChildFile ("file").create();
    target.getChildFile ("file").replaceWithText ("old");

    auto flipped = bytes;
    flipped[200000] ^= 1;
    juce::MemoryBlock cut (bytes.getData(), bytes.getSize() / 2);

    for (auto* damaged : { &flipped, &cut })
    {
        zip.replaceWithData (damaged->getData(), damaged->getSize());
        EXPECT_THROW (Archive::unpack (zip, target, false), desktop::Error);
        EXPECT_EQ (target.getChildFile ("file").loadFileAsString(), "old");
        EXPECT_EQ (filesBelow (target), 1);
    }
}

TEST_F (ArchiveTest, aFullDriveLeavesNoHalfFile)
{
    const auto zip = archiveOf ({ { "small" }, { "large", std::string (100000, 'x') } });
    const auto large = home.getChildFile ("large");
    juce::Random random (1);

    {
        juce::FileOutputStream out (large);

        for (int i = 0; i < 5000; ++i)
            out.writeInt (random.nextInt());
    }

    {
        const FullDrive full;
        EXPECT_THROW (Archive::unpack (zip, target, false), desktop::Error);
        EXPECT_THROW (Archive::pack (large, home.getChildFile ("packed.zip")), desktop::Error);
    }

    EXPECT_EQ (filesBelow (target), 1);
    EXPECT_EQ (filesBelow (home), 3);    // large, the target and its small file
}

TEST_F (ArchiveTest, stopsWhenAsked)
{
    const std::string text (1000000, 'x');
    const auto zip = archiveOf ({ { "1", text }, { "2", text } });
    EXPECT_FALSE (Archive::unpack (zip, target, false, [] (double fraction) { return fraction < 0.7; }));
    EXPECT_EQ (filesBelow (target), 1);

    const auto packed = home.getChildFile ("packed.zip");
    EXPECT_FALSE (Archive::pack (target, packed, [] (double fraction) { return fraction < 0.5; }));
    EXPECT_EQ (filesBelow (home), 2);    // target and its file
}

TEST_F (ArchiveTest, aFileThatIsLargerThanItSaysIsRefused)
{
    const auto zip = archiveOf ({ { "a.txt", std::string (300'000, 'a') } });
    juce::MemoryBlock bytes;
    zip.loadFileAsData (bytes);
    const auto entry = std::string_view (bytes.begin(), bytes.getSize()).find ("PK\1\2");
    constexpr int size = 24;
    bytes.copyFrom ("\n\0\0", (int) entry + size, 4);
    zip.replaceWithData (bytes.getData(), bytes.getSize());

    EXPECT_EQ (Archive::unpackedSize (zip), 10);
    EXPECT_THROW (Archive::unpack (zip, target, false), desktop::Error);
    EXPECT_EQ (filesBelow (target), 0);
}

// The library's table of names has the first 32 bits of these in one place.
static File archiveOfNamesInOnePlace (int number)
{
    constexpr int pairs = 20, version = 20, sizeOfHead = 30, longHead = 44;
    constexpr juce::uint32 begin = 0x04034b50, entry = 0x02014b50, end = 0x06054b50, longEnd = 0x06064b50, placeOfLongEnd = 0x07064b50;
    juce::MemoryOutputStream out, list;
    const auto nameOf = [] (int which)
    {
        std::string name;

        for (int pair = 0; pair < pairs; ++pair)
            name += (which >> pair & 1) != 0 ? "Ez" : "FY";

        return name;
    };

    for (int i = 0; i < number; ++i)
    {
        list.writeInt ((int) entry);
        list.writeShort (version);

        for (auto* to : { &out, &list })
        {
            if (to == &out)
                to->writeInt ((int) begin);

            to->writeShort (version);
            to->writeRepeatedByte (0, sizeOfHead - 10);
            to->writeShort (2 * pairs);
            to->writeShort (0);
        }

        list.writeRepeatedByte (0, 10);
        list.writeInt (i * (sizeOfHead + 2 * pairs));
        const auto name = nameOf (i);
        out.write (name.data(), name.size());
        list.write (name.data(), name.size());
    }

    const auto start = (juce::int64) out.getDataSize(), size = (juce::int64) list.getDataSize();
    out << list.getMemoryBlock();
    const auto place = (juce::int64) out.getDataSize();
    out.writeInt ((int) longEnd);
    out.writeInt64 (longHead);
    out.writeInt (version | version << 16);
    out.writeInt64 (0);

    for (const juce::int64 value : { (juce::int64) number, (juce::int64) number, size, start })
        out.writeInt64 (value);

    out.writeInt ((int) placeOfLongEnd);
    out.writeInt (0);
    out.writeInt64 (place);
    out.writeInt (1);
    out.writeInt ((int) end);
    out.writeInt (0);
    out.writeRepeatedByte (0xff, 12);
    out.writeShort (0);
    const auto file = test::temporaryFolder().getChildFile ("names.zip");
    file.replaceWithData (out.getData(), out.getDataSize());
    return file;
}

TEST_F (ArchiveTest, whoseNamesTakeHoursToReadIsRefused)
{
    EXPECT_EQ (Archive::unpackedSize (archiveOfNamesInOnePlace (100)), 0);
    const juce::ScopedValueSetter shorter (Archive::longestOpening, 0.05);
    EXPECT_THROW (Archive::unpackedSize (archiveOfNamesInOnePlace (25'000)), desktop::Error);
    EXPECT_TRUE (test::pumpUntil ([] { return ! LeftBehind::isAny(); }));
}
