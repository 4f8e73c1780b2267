/*
 * Writes small containers, reads them back and compares contents, byte offsets and checksums.
 * Tests with the fixture get a temporary folder and one container path in it, which the writer
 * fills and a reader then opens. The layout is pinned down by numbers: the 4 bytes of the small
 * container's only entry lie at 564 to 568, and the damage tests patch fields at fixed offsets
 * before them. A writer puts its file in place only with WriteFile, so this must come before any
 * LoadFile of the reader. Failures are tested for what they leave behind as well as for their
 * result.
 */
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <qffcodec/QFFUserDataCreator.h>
#include <qffcodec/QFFileReader.h>
#include <testkit/TestKit.h>

using juce::File;
using juce::String;

namespace
{
    // The stream keeps its own copy, because callers pass temporary strings that are gone before
    // the writer reads.
    std::unique_ptr<juce::InputStream> streamOf (const std::string& text)
    {
        return std::make_unique<juce::MemoryInputStream> (text.data(), text.size(), true);
    }

    std::string contentOf (const File& file)
    {
        juce::MemoryBlock data;
        file.loadFileAsData (data);
        return { static_cast<const char*> (data.getData()), data.getSize() };
    }

    // Counts upwards and starts again at 0 after 256 bytes, so that a shifted or swapped piece
    // shows in a comparison.
    std::string patternOf (size_t size)
    {
        std::string text (size, 0);
        for (size_t i = 0; i < size; ++i)
            text[i] = (char) i;
        return text;
    }

    // `folder` must stay declared before `container`, which is initialised from it.
    class ContainerTest : public testing::Test
    {
    protected:
        // One 4-byte entry: 568 bytes.
        File writeSmall()
        {
            QFFFileWriter writer;
            EXPECT_TRUE (writer.LoadUserData ({}, path(), "1", TzDownloadType::freecontent, {}));
            writer.AddData (streamOf ("<a/>"), "Preset.xml", QFFContentType::xml);
            EXPECT_TRUE (writer.WriteFile());
            return container;
        }

        String path() const    { return container.getFullPathName(); }

        const File folder = test::temporaryFolder();
        const File container = folder.getChildFile ("Draft.tzfont");
    };
}

TEST (Ciphers, OneBlockOfAnEntryAndWholeTexts)
{
    // Of 65 bytes, only the four at 0 and the four at 32 change. Deciphering brings them back.
    auto data = patternOf (65);
    EncryptFrame (data.data(), data.size());
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (data.data()), 0x8BFF5EA5u);
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (data.data() + 32), 0x9034A98Fu);
    EXPECT_EQ (data.substr (4, 28) + data.substr (36), patternOf (65).substr (4, 28) + patternOf (65).substr (36));
    DecryptFrame (data.data(), data.size());
    EXPECT_EQ (data, patternOf (65));

    // With one byte less the data passes through unchanged, which is why WrittenEntriesComeBack
    // has entries of 64 and of 65 bytes.
    EncryptFrame (data.data(), 64);
    EXPECT_EQ (data, patternOf (65));

    const auto text = EncryptText ("Pack.tzd", qffpassword);
    ASSERT_EQ (text.getSize(), 8u);
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (text.getData()), 0x04E8D978u);
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (&text[4]), 0xAE1539A7u);

    // Eight characters but ten bytes in UTF-8, so a length counted in characters would cut the
    // name. A wrong password gives an empty string, not garbage.
    const auto name = String::fromUTF8 ("Gr\xc3\xbc\xc3\x9f.tzd");
    const auto stored = EncryptText (name, "secret");
    EXPECT_EQ (DecryptText (stored.getData(), stored.getSize(), "secret"), name);
    EXPECT_EQ (DecryptText (stored.getData(), stored.getSize(), "secret!"), String());
}

TEST_F (ContainerTest, LayoutAndChecksums)
{
    writeSmall();
    QFFileReader reader;
    ASSERT_TRUE (reader.LoadFile (path()));
    EXPECT_EQ (container.getSize(), 568);

    const auto bytes = contentOf (container);
    // The two stored checksums, as fixed numbers: a change to the writer and the reader alike
    // would pass the validation below, but not this.
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (bytes.data() + 12), 0x35870E26u);
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (bytes.data() + 16), 0x70CE0F30u);
    EXPECT_TRUE (reader.ValidateCheckSum (false));
    EXPECT_TRUE (reader.ValidateCheckSum (true));
    EXPECT_EQ (reader.GetFileName ({}), "Draft.tzfont");
    // The container was written without a password, so the one given here makes no difference.
    EXPECT_EQ (QFFileReader::GetQFFFileName (path(), "ignored"), "Draft.tzfont");
    EXPECT_EQ (reader.GetTzDownloadType(), TzDownloadType::freecontent);
    EXPECT_EQ (reader.GetVersionNumber(), 2);

    // 7 and 9 are markers: the entry is xml, so the search for a source fails and must leave them
    // alone. The later search for any type ignores case and replaces all three arguments.
    unsigned long long begin = 7, end = 9;
    auto type = QFFContentType::source;
    EXPECT_FALSE (reader.GetQFFDataFileOffset ("Preset.xml", begin, end, type, false));
    EXPECT_EQ (reader.GetDataFileOffset ("Preset.xml", begin, end, type, false)->getPosition(), 0);
    EXPECT_EQ (std::pair (begin, end), std::pair (7ull, 9ull));
    EXPECT_EQ (reader.GetDataFileOffset ("PRESET.XML", begin, end, type, true)->readString(), "<a/>");
    EXPECT_EQ (std::tuple (begin, end, type), std::tuple (564ull, 568ull, QFFContentType::xml));

    // The argument is the reader's own field. LoadFile takes it by value, so changing filePath
    // while loading can't change the path being loaded.
    EXPECT_TRUE (reader.LoadFile (reader.filePath));
    reader.UnloadFile();
    EXPECT_EQ (reader.GetDataFileOffset ("Preset.xml", begin, end, type, true), nullptr);
    EXPECT_FALSE (reader.ValidateCheckSum (true));
}

TEST_F (ContainerTest, UserDataBehindTheEntries)
{
    writeSmall();
    QFFileReader reader;
    unsigned long long start = 0, end = 0;

    ASSERT_TRUE (reader.LoadFile (path()));
    EXPECT_NE (reader.GetUserData (start, end), nullptr);
    // No user data yet: the range is empty, but it doesn't start at 0.
    EXPECT_EQ (std::pair (start, end), std::pair (12ull, 12ull));

    // The longest comes first, so the file grows once, to 580 + 100 = 680 bytes, and keeps that
    // size. The user data start 12 bytes behind the old end at 568.
    for (const int size : { 100, 50, 0 })
    {
        // Adding user data must cope with a write-protected container.
        container.setReadOnly (true);
        ASSERT_TRUE (QFFUserDataCreator::AddUserData (container, streamOf (std::string ((size_t) size, (char) size))));
        EXPECT_EQ (container.getSize(), 680);       // what a longer one left behind isn't read

        // The reader isn't loaded again: ReadUserData alone has to notice the new length. The
        // checksum of the whole stays right, so user data don't count towards it.
        reader.ReadUserData();
        const auto stream = reader.GetUserData (start, end);
        EXPECT_EQ (std::pair (start, end), std::pair (580ull, 580ull + (unsigned) size));
        EXPECT_TRUE (size == 0 || stream->readByte() == size);
        EXPECT_TRUE (reader.ValidateCheckSum (true));
    }

    // It would be refused when the package is opened.
    EXPECT_FALSE (QFFUserDataCreator::AddUserData (container, streamOf (std::string (QFFUserDataCreator::largest + 1, 'x'))));
    EXPECT_EQ (container.getSize(), 680);

    // A file that is no container is refused and keeps its content.
    const auto other = folder.getChildFile ("other");
    other.replaceWithText ("no container");
    EXPECT_FALSE (QFFUserDataCreator::AddUserData (other, streamOf ("x")));
    EXPECT_EQ (other.loadFileAsString(), "no container");
}

TEST_F (ContainerTest, DamageIsReported)
{
    const auto sound = contentOf (writeSmall());

    // Copies the lowest `size` bytes of the number over a field, which relies on a little-endian
    // machine. The sound bytes stay as they are for the next case.
    const auto with = [&] (size_t offset, juce::uint64 number, size_t size)
    {
        auto bytes = sound;
        std::memcpy (&bytes[offset], &number, size);
        return bytes;
    };

    // Each case breaks one thing. A begin of 563 lies one byte before the data, an end of 563 lies
    // before the begin of 564, 1 << 63 is negative once read as signed, and a data length of 5
    // contradicts the 4 bytes there. In the file cut to 567 bytes the entry ends one byte behind
    // the file's end.
    const std::pair<const char*, std::string> damaged[]
    {
        { "cut", sound.substr (0, 567) }, { "cut in the index", sound.substr (0, 450) }, { "empty", {} },
        { "header too short", with (4, 347, 8) }, { "header too long", with (4, ~0ull, 8) },
        { "entry count", with (372, 2, 4) }, { "record size", with (376, 151, 4) }, { "total size", with (380, 5, 8) },
        { "index length", with (392, ~0ull, 8) }, { "begin", with (536, 563, 8) }, { "end", with (544, 1ull << 63, 8) },
        { "end before begin", with (544, 563, 8) }, { "data length", with (556, 5, 8) }
    };

    QFFileReader reader;

    for (auto& [name, bytes] : damaged)
    {
        ASSERT_TRUE (container.replaceWithData (bytes.data(), bytes.size()));
        EXPECT_FALSE (reader.LoadFile (path())) << name;
        EXPECT_TRUE (reader.getContentDescription().empty()) << name;
    }

    EXPECT_FALSE (reader.LoadFile (folder.getFullPathName()));
    EXPECT_FALSE (reader.LoadFile (path() + "missing"));

    // Changes the first byte of the entry's content. Loading doesn't compare the checksum of the
    // data, so the container still opens; only the check of the whole finds it.
    const auto changed = with (564, 'b', 1);
    container.replaceWithData (changed.data(), changed.size());
    EXPECT_TRUE (reader.LoadFile (path()));
    EXPECT_TRUE (reader.ValidateCheckSum (false));
    EXPECT_FALSE (reader.ValidateCheckSum (true));

    // A later version with more in its header: not for this program, but it must be able to tell.
    auto later = sound;
    later.insert (360, "more");
    // The header's length grows from 348 to 352, which is 0x160: the second byte stays 1 and the
    // lowest becomes 96. The four inserted bytes also move the entry, so its begin and end grow by
    // 4, and the fields that hold them now lie 4 bytes further on.
    later[4] = (char) (348 + 4 - 256);
    later[20] = 3;
    later[536 + 4] += 4;
    later[544 + 4] += 4;
    container.replaceWithData (later.data(), later.size());
    EXPECT_TRUE (reader.LoadFile (path()));
    EXPECT_EQ (reader.GetVersionNumber(), 3);
}

TEST_F (ContainerTest, WrittenEntriesComeBack)
{
    const auto sources = folder.getChildFile ("SOURCES");
    sources.createDirectory();
    sources.getChildFile ("Clip.mov").replaceWithText ("clip");
    // 128 characters are the longest name the writer takes; FailedWritingKeepsTheEarlierFile tries
    // 129. The length 8 is given because the literal contains null bytes, at which it would end
    // otherwise.
    const std::string longName (128, 'n'), frameStream = std::string ("\xb0\0\0\0 mgC", 8) + patternOf (100);

    QFFFileWriter writer;
    writer.SetEnciphering (QFFContentType::preview, true);
    ASSERT_TRUE (writer.LoadUserData ({ sources.getChildFile ("Clip.mov").getFullPathName() }, path(), gPresetProductID,
                                      TzDownloadType::tzexclusive, qffpassword));

    // The previews are to be enciphered, but their size, first bytes or name decide what happens
    // to them. The two entries called "same" differ in type and folder, so a lookup must heed the
    // type.
    const std::tuple<String, QFFContentType, std::string> added[]
    {
        { "empty", QFFContentType::xml, "" },
        { "64", QFFContentType::preview, patternOf (64) },
        { "65", QFFContentType::preview, patternOf (65) },
        { "3M", QFFContentType::preview, patternOf (3 << 20) },
        { "stream", QFFContentType::preview, frameStream },
        { "Still.CGI", QFFContentType::preview, patternOf (99) },
        { "Xml\\same", QFFContentType::xml, "first" },
        { "same", QFFContentType::thumbnail, "second" },
        { longName, QFFContentType::unknowncontent, "long" }
    };

    for (auto& [name, type, data] : added)
        writer.AddData (streamOf (data), name, type);

    ASSERT_TRUE (writer.WriteFile());
    writer.Unload();

    QFFileReader reader;
    ASSERT_TRUE (reader.LoadFile (path()));
    EXPECT_TRUE (reader.ValidateCheckSum (false));
    EXPECT_TRUE (reader.ValidateCheckSum (true));
    EXPECT_EQ (reader.GetFileName (qffpassword), "Draft.tzfont");
    EXPECT_EQ (reader.GetFileName ("wrong"), String());
    EXPECT_EQ (reader.GetSourceFileNames(), std::vector<String> { "Clip.mov" });
    // The 3 MiB preview makes 3072 KiB. The other previews and the thumbnail add 64 + 65 + 108 +
    // 99 + 6 = 342 bytes, which are rounded away.
    EXPECT_EQ (reader.GetPreviewFileSize(), 3 * 1024);

    const auto stored = contentOf (container);

    for (auto& [name, type, data] : added)
    {
        const auto target = folder.getChildFile ("out/" + name.fromLastOccurrenceOf ("\\", false, false));
        const auto entry = reader.Describe (target.getFileName(), type);
        ASSERT_TRUE (entry) << name;
        // Only the previews of 65 bytes and 3 MiB are stored changed. The 64 bytes are too short,
        // and the frame stream stays plain although it is marked as encrypted, as the next check
        // shows.
        EXPECT_EQ (stored.substr ((size_t) entry->begin, (size_t) (entry->end - entry->begin)) != data, name == "65" || name == "3M")
            << name;
        EXPECT_EQ (entry->isEncrypted, type == QFFContentType::preview && name != "Still.CGI") << name;

        EXPECT_TRUE (reader.ExtractDataFiletoLocation (target.getFileName(), folder.getChildFile ("out").getFullPathName(), type, true));
        EXPECT_EQ (contentOf (target), data) << name;
    }

    EXPECT_TRUE (reader.ExtractXmlFilesToLocation (folder.getChildFile ("xmls").getFullPathName(), true));
    // "empty" and "same"; the thumbnail of that name isn't xml.
    EXPECT_EQ (folder.getChildFile ("xmls").getNumberOfChildFiles (File::findFiles), 2);
}

TEST_F (ContainerTest, ExtractionKeepsWhatIsThere)
{
    QFFFileWriter writer;
    ASSERT_TRUE (writer.LoadUserData ({}, path(), {}, TzDownloadType::unknown, {}));

    // Each of the first four names would lead out of the folder or is empty after its last
    // backslash. Only "good" may be written.
    for (auto* name : { "../x", "..", "Folder\\..", "Folder\\", "good" })
        writer.AddData (streamOf (patternOf (100000)), name, QFFContentType::source);

    ASSERT_TRUE (writer.WriteFile());

    QFFileReader reader;
    ASSERT_TRUE (reader.LoadFile (path()));
    const auto out = folder.getChildFile ("a/b");
    EXPECT_FALSE (reader.ExtractSourceFilesToLocation (out.getFullPathName(), true));
    // "../x" would have ended up here, in the parent of the target folder.
    EXPECT_EQ (out.getParentDirectory().getNumberOfChildFiles (File::findFiles, "*"), 0);
    EXPECT_EQ (out.getNumberOfChildFiles (File::findFiles, "*"), 1);

    const auto good = out.getChildFile ("good");
    good.replaceWithText ("old");
    std::atomic<double> progress { 0 };
    std::atomic<bool> cancel { true };
    EXPECT_TRUE (reader.ExtractFileToLocation ("good", good.getFullPathName(), QFFContentType::source, false));
    // Cancelled from the start: the old text must survive although overwriting is allowed. The
    // line before shows that without `overwrite` an existing file is a success.
    EXPECT_FALSE (reader.ExtractFileToLocation ("good", good.getFullPathName(), QFFContentType::source, progress, cancel, true));
    EXPECT_EQ (good.loadFileAsString(), "old");

    cancel = false;
    EXPECT_TRUE (reader.ExtractFileToLocation ("good", good.getFullPathName(), QFFContentType::source, progress, cancel, true));
    EXPECT_EQ (contentOf (good), patternOf (100000));
    EXPECT_NEAR (progress, 1.0, 1e-9);
    EXPECT_EQ (out.getNumberOfChildFiles (File::findFiles, "*"), 1);        // nothing unfinished is left
}

TEST_F (ContainerTest, FailedWritingKeepsTheEarlierFile)
{
    const auto earlier = contentOf (writeSmall());
    QFFFileWriter writer;

    // One writer serves all attempts, so Unload must also clear what a failed one left. The last
    // attempt of the test shows that it can still write.
    const auto attempt = [&] (const std::vector<String>& files, const String& name, std::unique_ptr<juce::InputStream> stream)
    {
        EXPECT_TRUE (writer.LoadUserData (files, path(), {}, TzDownloadType::unknown, {}));
        writer.AddData (std::move (stream), name, QFFContentType::xml);
        const bool written = writer.WriteFile();
        writer.Unload();
        return written;
    };

    EXPECT_FALSE (attempt ({ path() + "missing" }, "a", streamOf ("a")));
    EXPECT_FALSE (attempt ({}, String::repeatedString ("n", 129), streamOf ("a")));
    EXPECT_FALSE (attempt ({}, "a", nullptr));
    EXPECT_EQ (contentOf (container), earlier);
    // The container is the only file, so no failed attempt left an unfinished one.
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 1);

    EXPECT_FALSE (writer.LoadUserData ({}, folder.getChildFile ("missing/a.tzd").getFullPathName(), {}, TzDownloadType::unknown, {}));
    EXPECT_TRUE (attempt ({}, "a", streamOf ("a")));
}

// A list in a package may ask for each of its entries.
TEST_F (ContainerTest, EntriesAreFoundAmongThousands)
{
    constexpr int number = 30000;
    const auto nameOf = [] (int i)    { return "Folder\\A file with a long name " + String (i) + ".mov"; };
    {
        // The inner scope ends the writer before the reader opens its file.
        QFFFileWriter writer;
        ASSERT_TRUE (writer.LoadUserData ({}, path(), "1", TzDownloadType::freecontent, {}));

        for (int i = 0; i < number; ++i)
            writer.AddData (streamOf (""), nameOf (i), QFFContentType::source);

        writer.AddData (streamOf ("preview"), nameOf (5), QFFContentType::preview);
        // The last name again, in capitals and with 6 bytes. The first entry must win, so the loop
        // below still expects a size of 0.
        writer.AddData (streamOf ("second"), nameOf (number - 1).toUpperCase(), QFFContentType::source);
        ASSERT_TRUE (writer.WriteFile());
    }

    QFFileReader reader;
    ASSERT_TRUE (reader.LoadFile (path()));
    // Gives -1 for a missing entry, to tell it from an empty one.
    const auto sizeOf = [&] (int i, QFFContentType type)
    {
        const auto place = reader.Describe (nameOf (i).fromFirstOccurrenceOf ("\\", false, false), type);
        return place ? (int) (place->end - place->begin) : -1;
    };
    // Processor time, so a busy machine doesn't spoil the measurement much. Comparing names one
    // after the other would take about 30000 * 30000 / 2 = 450 million comparisons.
    const auto start = std::clock();

    for (int i = 0; i < number; ++i)
        ASSERT_EQ (sizeOf (i, QFFContentType::source), 0);

    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 5);
    EXPECT_EQ (sizeOf (5, QFFContentType::preview), 7);
    EXPECT_EQ (sizeOf (6, QFFContentType::preview), -1);
}
