/*
 * Tests the toolkit and the JUCE classes it relies on with unusual input: links that lead nowhere
 * or in circles, damaged or boastful media files, huge texts, and message loops within message
 * loops. Most inputs are built in memory or in temporary folders, often by writing a sound file
 * and then changing a few bytes. Tests of speed allow many seconds, so that they fail only when
 * the work grows far faster than the input. Those that change the state of the whole process put
 * it back before they check anything. Windows and messages need the test helpers to run the
 * message loop.
 */
#include <testkit/TestKit.h>
#include <toolkit/ClaimedSize.h>
#include <toolkit/LetterOrder.h>
#include <toolkit/MessageBroadcaster.h>
#include <toolkit/ObjectMemory.h>
#include <toolkit/StepHistory.h>
#include <csignal>
#include <sys/resource.h>
#include <unistd.h>

namespace juce { bool dispatchNextMessageOnSystemQueue (bool returnIfNoPendingMessages); }

TEST (Toolkit, knowsTheRunningProgram)
{
    // The name of the test program is part of this check, so renaming the program means changing
    // it here too.
    EXPECT_TRUE (juce::File::getSpecialLocation (juce::File::currentExecutableFile).getFileName().startsWith ("toolkit_tests"));
}

// The drive with what they stand for may be away.
TEST (Toolkit, findsNoFreeNameWhereALinkLies)
{
    // Both names are taken by links whose target is missing. A check that follows links would call
    // them free, and a file written there would land at the target, so the first free name is the
    // third.
    const auto folder = test::temporaryFolder(), link = folder.getChildFile ("Film.mov"), other = folder.getChildFile ("Film(2).mov");
    ASSERT_TRUE (juce::File::createSymbolicLink (link, "/Volumes/away/Film.mov", false)
                  && juce::File::createSymbolicLink (other, "/Volumes/away/Film.mov", false));
    EXPECT_EQ (link.getNonexistentSibling().getFileName(), "Film(3).mov");
}

// The proc file system reports no blocks at all, so a plain count of the free ones would be 0 and
// look like a full drive.
TEST (Toolkit, hasRoomOnDrivesWithoutASize)    { EXPECT_GT (juce::File ("/proc").getBytesFreeOnVolume(), 0); }

TEST (Toolkit, replacesAFileByAWholeOneOrNone)
{
    const auto folder = test::temporaryFolder(), film = folder.getChildFile ("film"), mine = folder.getChildFile ("mine");
    ASSERT_TRUE (mine.replaceWithText ("mine") && film.replaceWithText (juce::String::repeatedString ("film", 1000)));

    rlimit before {};
    ASSERT_EQ (getrlimit (RLIMIT_FSIZE, &before), 0);
    // Without this, the signal for a file that grows too large would end the process instead of
    // letting the write fail.
    auto* const former = std::signal (SIGXFSZ, SIG_IGN);
    // Stands for a drive that fills up: the film has 4000 bytes, and writing stops at 100. The
    // hard limit stays as it was, since a process without privileges could not raise it again.
    const rlimit full { 100, before.rlim_max };
    ASSERT_EQ (setrlimit (RLIMIT_FSIZE, &full), 0);
    const bool isCopied = film.copyFileTo (mine);
    // Put back before the checks, or the limit would also hold for anything written after them.
    setrlimit (RLIMIT_FSIZE, &before);
    std::signal (SIGXFSZ, former);

    EXPECT_FALSE (isCopied);
    EXPECT_EQ (mine.loadFileAsString(), "mine");
    // The film and the old file, so the failed copy has left no unfinished one beside them.
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFiles), 2);

    // The order matters: the comparison needs both files, and the move then takes the film away,
    // which leaves one file.
    EXPECT_TRUE (film.copyFileTo (mine) && mine.hasIdenticalContentTo (film) && film.moveFileTo (mine));
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFiles), 1);
}

// A single link goes round twenty times until the system has enough. With four in the folder that would never end.
TEST (Toolkit, looksOnceIntoAFolderToWhichALinkLeadsBack)
{
    using juce::File;
    // The link "more" leads to "elsewhere", which leads back to the folder, so the circle has two
    // links and neither names its own folder directly.
    const auto folder = test::temporaryFolder(), elsewhere = test::temporaryFolder().getChildFile ("elsewhere");
    ASSERT_TRUE (folder.getChildFile ("texture").create() && folder.createSymbolicLink (elsewhere, true)
                 && elsewhere.createSymbolicLink (folder.getChildFile ("more"), true));
    // The file itself, and at most once more by way of the links.
    EXPECT_LE (folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::noCycles).size(), 2);

    const auto others = test::temporaryFolder();    // the user's own links lead where he wants
    ASSERT_TRUE (others.getChildFile ("texture").create() && others.createSymbolicLink (folder.getChildFile ("others"), true));
    EXPECT_TRUE (folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::noCycles)
                     .contains (folder.getChildFile ("others/texture")));
}

// A picture cut off anywhere, or with one wrong byte, ends in an image or none, never in the end of the program.
TEST (Toolkit, survivesDamagedPictures)
{
    // Random pixels hardly compress, which leaves long files with many places to cut and to
    // damage. The seed is fixed, so a failure comes back in the next run.
    juce::Image image (juce::Image::RGB, 60, 40, true);
    juce::Random random (7);
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 60; ++x)
            image.setPixelAt (x, y, juce::Colour ((juce::uint32) random.nextInt() | 0xff000000u));

    juce::PNGImageFormat png;
    juce::JPEGImageFormat jpeg;

    for (auto* format : std::initializer_list<juce::ImageFileFormat*> { &png, &jpeg })
    {
        juce::MemoryOutputStream out;
        ASSERT_TRUE (format->writeImageToStream (image, out));
        // The whole file has to load first, or the damaged ones might be turned away for another
        // reason.
        EXPECT_EQ (juce::ImageFileFormat::loadFrom (out.getData(), out.getDataSize()).getBounds(), image.getBounds());

        // The results are not looked at here or below, since a damaged file may still give a
        // picture. The test is passed when each call returns.
        for (size_t length = 0; length < out.getDataSize(); length += 7)
            juce::ImageFileFormat::loadFrom (out.getData(), length);

        // Starts behind the eight bytes of the PNG signature, as a change there would only make
        // the format unknown. Inverting all bits makes sure that the byte differs.
        for (size_t at = 8; at < out.getDataSize(); at += 11)
        {
            juce::MemoryBlock damaged (out.getData(), out.getDataSize());
            damaged[at] = (char) ~damaged[at];
            juce::ImageFileFormat::loadFrom (damaged.getData(), damaged.getSize());
        }
    }
}

TEST (Toolkit, takesNoPictureLargerThanItsReaderAllows)
{
    juce::PNGImageFormat png;
    juce::JPEGImageFormat jpeg;

    for (auto* format : std::initializer_list<juce::ImageFileFormat*> { &png, &jpeg })
    {
        juce::MemoryOutputStream out;
        ASSERT_TRUE (format->writeImageToStream (juce::Image (juce::Image::RGB, 60, 40, true), out));

        const auto isTaken = [&] (int64_t pixels)
        {
            // Limits hold while they are in scope, and the result is worked out before they end.
            // The second one is made within the first and must not widen it, so 2400 pixels pass
            // at a limit of 2400 and fail at 2399.
            const PictureLimit limit (pixels), wider (PictureLimit::ofPreview);
            return juce::ImageFileFormat::loadFrom (out.getData(), out.getDataSize()).isValid();
        };
        EXPECT_TRUE (isTaken (60 * 40));
        EXPECT_FALSE (isTaken (60 * 40 - 1));
    }
}

TEST (Toolkit, readsNoPictureWithoutAnEnd)
{
    // Claims 2^40 bytes and never says that it is exhausted. It begins like a JPEG and goes on
    // with zeros, so a reader that searches for the next marker finds none and has to give up by
    // itself.
    struct Endless : juce::InputStream
    {
        juce::int64 getTotalLength() override               { return juce::int64 (1) << 40; }
        juce::int64 getPosition() override                  { return position; }
        bool isExhausted() override                         { return false; }
        bool setPosition (juce::int64 p) override           { position = p; return true; }

        int read (void* to, int wanted) override
        {
            constexpr std::string_view start ("\xff\xd8\xff\xe0");
            std::memset (to, 0, (size_t) wanted);

            // Copying from a position beyond the start would throw, so the later reads keep just
            // the zeros.
            if (position < (juce::int64) start.size())
                start.copy (static_cast<char*> (to), (size_t) wanted, (size_t) position);

            position += wanted;
            return position > most ? 0 : wanted;    // or this test would fill the memory itself
        }

        const juce::int64 most = juce::int64 (1) << 30;
        juce::int64 position = 0;
    } file;

    EXPECT_FALSE (juce::ImageFileFormat::loadFrom (file).isValid());
    // The position grows by what was asked for, so staying below the most shows that the reader
    // stopped of its own accord and not because the stream gave nothing more.
    EXPECT_LT (file.position, file.most);
}

TEST (Toolkit, takesNoPictureOfHundredsOfPasses)
{
    juce::MemoryOutputStream out;
    juce::JPEGImageFormat().writeImageToStream (juce::Image (juce::Image::RGB, 16, 16, true), out);
    const std::string file (static_cast<const char*> (out.getData()), out.getDataSize());
    // One pass with its head, from the first start-of-scan marker up to the end marker, which
    // takes the last two bytes.
    const auto pass = file.substr (file.find ("\xff\xda"), file.size() - 2 - file.find ("\xff\xda"));

    for (const int passes : { 50, 100 })
    {
        auto longer = file.substr (0, file.size() - 2);

        // Begins at 1 because the file already holds one pass.
        for (int i = 1; i < passes; ++i)
            longer += pass;

        longer += "\xff\xd9";
        EXPECT_EQ (juce::ImageFileFormat::loadFrom (longer.data(), longer.size()).isValid(), passes == 50);
    }
}

// The CRC-32 that PNG puts behind each chunk, worked out bit by bit. It covers the type and the
// data of the chunk but not its length. A wrong sum could get the chunk skipped before its text is
// unpacked, and the test would then show nothing.
static juce::uint32 checksumOf (std::string_view chunk)
{
    juce::uint32 sum = ~0u;

    for (const char c : chunk)
    {
        // The cast keeps bytes from 0x80 on from being extended with ones where char is signed.
        sum ^= juce::uint8 (c);

        for (int bit = 0; bit < 8; ++bit)
            sum = sum >> 1 ^ ((sum & 1) != 0 ? 0xedb88320 : 0);
    }

    return ~sum;
}

TEST (Toolkit, unpacksNoTextsInPictures)
{
   #if __has_feature (address_sanitizer) || __has_feature (thread_sanitizer)
    GTEST_SKIP() << "The sanitizer has a heap of its own, and keeps freed memory to watch it.";
   #endif

    struct Watched : juce::MemoryInputStream
    {
        using MemoryInputStream::MemoryInputStream;

        // Notes the memory in use each time the decoder asks for more bytes, so what it has
        // gathered from earlier chunks is seen while it still holds it.
        int read (void* to, int bytes) override
        {
            most = std::max (most, getMemoryInUse());
            return MemoryInputStream::read (to, bytes);
        }

        size_t most = 0;
    };

    // The first 33 bytes are the signature with 8 and the header chunk with 25. The header has to
    // stay first, so the texts go in right behind it.
    constexpr int numTexts = 20, headEnd = 33;
    constexpr size_t megabyte = 1 << 20, ofText = 7 * megabyte;
    juce::MemoryOutputStream png, text, changed;
    ASSERT_TRUE (juce::PNGImageFormat().writeImageToStream (juce::Image (juce::Image::RGB, 60, 40, true), png));
    // The type, the one-letter keyword "a" with its end, and 0 for the method of compression. The
    // length has to be given because the text contains zeros.
    text.write ("zTXta\0\0", 7);
    // The compressor is a temporary, so it has finished its stream by the end of this statement
    // and the size of the text is final.
    juce::GZIPCompressorOutputStream (text, 9).writeRepeatedByte ('a', ofText);
    changed.write (png.getData(), headEnd);

    for (int i = 0; i < numTexts; ++i)
    {
        // The length in a chunk counts the data without the four letters of the type.
        changed.writeIntBigEndian ((int) text.getDataSize() - 4);
        changed.write (text.getData(), text.getDataSize());
        changed.writeIntBigEndian ((int) checksumOf ({ static_cast<const char*> (text.getData()), text.getDataSize() }));
    }

    changed.write (static_cast<const char*> (png.getData()) + headEnd, png.getDataSize() - headEnd);
    const auto before = getMemoryInUse();
    Watched in (changed.getData(), changed.getDataSize(), false);
    EXPECT_TRUE (juce::ImageFileFormat::loadFrom (in).isValid());
    // Twenty texts of 7 megabytes would take 140 if they were unpacked and held.
    EXPECT_LT (in.most, before + 50 * megabyte);
}

// Each letter that was added to a text once went over all before it.
TEST (Toolkit, ordersLongTextsAtOnce)
{
    // Two million letters. The pair comes back the other way round at the start, because what is
    // read from right to left begins, as seen, with its end.
    const auto text = juce::String::repeatedString (juce::String::fromUTF8 ("\xd7\x90\xd7\x91"), 1'000'000);
    const auto start = juce::Time::getMillisecondCounter();
    EXPECT_TRUE (inVisualOrder (text).startsWith (juce::String::fromUTF8 ("\xd7\x91\xd7\x90")));
    EXPECT_EQ (inVisualOrder (juce::StringArray (text)).size(), 1u);
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 20'000u);
}

// Messages arrive one by one and in order, not gathered into one. A message that is still waiting
// when its broadcaster goes must not arrive, so the count stays at 2 after the third. The listener
// is declared first and outlives the broadcaster.
TEST (MessageBroadcaster, deliversEveryRecordAndNothingAfterItsEnd)
{
    struct Listener : MessageBroadcaster<juce::String>::Listener
    {
        void changeListenerCallback (const juce::String& text) override    { received.add (text); }
        juce::StringArray received;
    } listener;

    auto broadcaster = std::make_unique<MessageBroadcaster<juce::String>>();
    broadcaster->addChangeListener (&listener);
    broadcaster->sendChangeMessage ("one");
    broadcaster->sendChangeMessage ("two");
    test::pumpPosted();
    EXPECT_EQ (listener.received.joinIntoString (" "), "one two");

    broadcaster->sendChangeMessage ("three");
    broadcaster.reset();
    test::pumpPosted();
    EXPECT_EQ (listener.received.size(), 2);
}

namespace
{
    // Returns from its constructor only once it was painted, or after a failed expectation. All
    // windows have the same bounds, so each new one covers the one before. The tests set the count
    // to 0 and wait for it to rise.
    struct Window : juce::Component
    {
        Window()
        {
            setOpaque (true);
            setBounds (50, 50, 200, 200);
            addToDesktop (0);
            setVisible (true);
            EXPECT_TRUE (test::pumpUntil ([this] { return paints > 0; }));
        }

        void paint (juce::Graphics& g) override    { g.fillAll (juce::Colours::grey); ++paints; }
        int paints = 0;
    };
}

TEST (Windows, arePaintedWhereAnotherOneHasClosed)
{
    Window below;
    auto above = std::make_unique<Window>();
    // The condition never holds, so this just runs messages for 300 ms. Paints that still come
    // from opening the windows are over before the count starts.
    test::pumpUntil ([] { return false; }, 300);
    below.paints = 0;
    above.reset();
    EXPECT_TRUE (test::pumpUntil ([&] { return below.paints > 0; }, 2000));
}

TEST (Windows, goBehindTheOneThatIsNamed)
{
    Window below, above;
    test::pumpUntil ([] { return false; }, 300);
    below.paints = 0;
    above.toBehind (&below);
    above.getPeer()->isFocused();    // a question makes the X library send what it has gathered
    EXPECT_TRUE (test::pumpUntil ([&] { return below.paints > 0; }, 2000));
}

// The X server reads their pictures from memory that they share. The system lists each with its mode, and the process that made it.
TEST (Windows, showNothingToOtherUsersAndLeaveNothingBehind)
{
    const Window window;
    int numShared = 0;

    // The fifth column is the process that made the segment and the third its mode. The line of
    // headings is passed over, since its word there reads as 0, which is no process id of ours.
    for (const auto& line : juce::StringArray::fromLines (juce::File ("/proc/sysvipc/shm").loadFileAsString()))
    {
        auto columns = juce::StringArray::fromTokens (line, false);
        // The columns are padded with spaces, which would otherwise shift the numbers of the
        // columns.
        columns.removeEmptyStrings();

        if (columns[4].getIntValue() != getpid())
            continue;

        ++numShared;
        EXPECT_EQ (columns[2], "1600");    // for the user alone, and gone with the last who uses it
    }

    if (numShared == 0)
        GTEST_SKIP() << "The display shares no memory.";
}

TEST (Toolkit, readsBytesThatAreNotUtf8AsLatin1)
{
    // Sequences that are valid stay as they are, and each other byte becomes one Latin-1 letter,
    // so e9 turns into c3 a9. The pair c0 af is an overlong form of a slash, which UTF-8 forbids,
    // so it has to become two letters and no separator.
    const std::pair<std::string, std::string> cases[]
    {
        { "caf\xe9.txt", "caf\xc3\xa9.txt" },
        { "\xc7\xe0\xe3\xf0\xf3\xe7\xea\xe8", "\xc3\x87\xc3\xa0\xc3\xa3\xc3\xb0\xc3\xb3\xc3\xa7\xc3\xaa\xc3\xa8" },
        { "\xae\xae\xc0\xaf", "\xc2\xae\xc2\xae\xc3\x80\xc2\xaf" },                                  // no "../"
        { "\xc3\xa9\xf0\x9f\x8e\xac\xe2\x82", "\xc3\xa9\xf0\x9f\x8e\xac\xc3\xa2\xc2\x82" }          // cut off
    };

    for (const auto& [bytes, expected] : cases)
    {
        const auto folder = test::temporaryFolder();
        // Made, and later removed, through the C library with the raw bytes, since the path of a
        // juce::File would already have been converted.
        const auto path = folder.getFullPathName().toStdString() + "/" + bytes;
        std::fclose (std::fopen (path.c_str(), "w"));
        const auto listed = folder.findChildFiles (juce::File::findFiles, false)[0].getFileName();
        std::remove (path.c_str());

        // Five ways from bytes to text, from a listed name to appending, which all have to agree.
        for (const auto& text : { listed, juce::String::fromUTF8 (bytes.c_str()), juce::String::fromUTF8 (bytes.data(), (int) bytes.size()),
                                  juce::String (bytes), juce::String() += bytes.c_str() })
            EXPECT_EQ (text.toStdString(), expected);
    }
}

TEST (Toolkit, believesNoPictureThatIsLargerThanItsBytes)
{
    // Writes a file whose screen and colour table stay the same, while the side and the code
    // length come from the caller. The picture data are two bytes, however large the picture
    // claims to be.
    const auto gif = [] (int side, char codeLength)
    {
        juce::MemoryOutputStream out;
        out.write ("GIF89a\1\0\1\0\x80\0\0\xff\0\0\0\0\0,\0\0\0\0", 24);    // red and black
        out.writeShort ((short) side);
        out.writeShort ((short) side);
        out.writeByte (0);
        out.writeByte (codeLength);
        out.write ("\2\x44\1\0;", 5);
        return juce::ImageFileFormat::loadFrom (out.getData(), out.getDataSize());
    };

    EXPECT_EQ (gif (1, 2).getPixelAt (0, 0), juce::Colours::red);
    // 81 million pixels from two bytes of data.
    EXPECT_FALSE (gif (9000, 2).isValid());
    EXPECT_EQ (gif (1, 24).getPixelAt (0, 0), juce::Colours::black);    // its table would overflow

    juce::MemoryOutputStream out;
    juce::JPEGImageFormat().writeImageToStream (juce::Image (juce::Image::RGB, 8, 8, true), out);
    auto jpeg = std::string ((const char*) out.getData(), out.getDataSize());
    // Five bytes behind the start of the frame marker come the height and the width, two bytes
    // each with the high one first. 0x2328 is 9000, in place of 8.
    jpeg.replace (jpeg.find ("\xff\xc0") + 5, 4, "\x23\x28\x23\x28");
    EXPECT_FALSE (juce::ImageFileFormat::loadFrom (jpeg.data(), jpeg.size()).isValid());
}

// The loop around a dialog must come up for air when the dialog's own loop has ended, or it overlooks a quit.
TEST (Toolkit, countsAMessageThatRanALoopOfItsOwn)
{
    bool hasRun = false;
    // Empties the queue, so the message posted next is the one that the single call below takes.
    test::pumpPosted();
    // The inner loop runs until nothing is waiting. The outer call then finds an empty queue, but
    // must still return true for the message it ran.
    juce::MessageManager::callAsync ([&] { while (juce::dispatchNextMessageOnSystemQueue (true)) {} hasRun = true; });
    EXPECT_TRUE (juce::dispatchNextMessageOnSystemQueue (true));
    EXPECT_TRUE (hasRun);
}

TEST (Toolkit, callsNothingThatALoopWithinHasUnregistered)
{
    // Both pipes hold a byte that is never read, so both handles are ready at once and stay ready.
    // Only unregistering them ends the calls.
    int first[2], second[2], times = 0;
    ASSERT_TRUE (pipe (first) == 0 && pipe (second) == 0 && write (first[1], "x", 1) == 1 && write (second[1], "x", 1) == 1);

    // The loop in here runs the second callback, which unregisters itself. The outer loop may
    // already have noted that handle as ready and must look again before it calls, or the count
    // would be 2.
    juce::LinuxEventLoop::registerFdCallback (first[0], [] (int handle)
    {
        juce::LinuxEventLoop::unregisterFdCallback (handle);
        while (juce::dispatchNextMessageOnSystemQueue (true)) {}
    });
    juce::LinuxEventLoop::registerFdCallback (second[0], [&] (int handle)
    {
        juce::LinuxEventLoop::unregisterFdCallback (handle);
        ++times;
    });
    test::pumpUntil ([&] { return times > 0; });
    EXPECT_EQ (times, 1);

    for (const int handle : { first[0], first[1], second[0], second[1] })
        close (handle);
}

TEST (Toolkit, xmlInstructionsCanStandBeforeText)
{
    // The instruction comes after white space and directly before the text, which must survive
    // without it.
    const auto xml = juce::parseXML ("<a>\n <?note one?>text<b/><?note two?></a>");
    ASSERT_NE (xml, nullptr);
    EXPECT_EQ (xml->getAllSubText().trim(), "text");
    EXPECT_NE (xml->getChildByName ("b"), nullptr);
    // An instruction without an end makes the whole document fail, although the text before it
    // could be read.
    EXPECT_EQ (juce::parseXML ("<a>\n <?note one?>text<?note"), nullptr);
}

TEST (Toolkit, xmlEndsAtItsFirstError)
{
    // Each has more content behind its error. In the first that is an unknown entity, whose
    // message would replace the earlier one if the parser went on.
    for (const char* text : { "<a><b c \"><d/>&unknown;</a>", "<a><b c=d><e/></b></a>", "<a>text<?><b><c/></b></a>" })
    {
        juce::XmlDocument document { juce::String (text) };
        // Parsing happens in this call, so it has to come before the question for the error.
        EXPECT_EQ (document.getDocumentElement(), nullptr) << text;
        EXPECT_NE (document.getLastParseError(), "unknown entity") << text;
    }
}

TEST (Toolkit, xmlCanBeNestedOnlySoDeeply)
{
    // A parser that calls itself for each level would use up the stack at 200000, so it has to
    // refuse in time and still take the 500 that a real document might have.
    const auto nested = [] (int levels) { return juce::parseXML (juce::String::repeatedString ("<a>", levels)
                                                                 + juce::String::repeatedString ("</a>", levels)); };
    EXPECT_NE (nested (500), nullptr);
    EXPECT_EQ (nested (200000), nullptr);
}

TEST (Toolkit, xmlWithManyEscapedLettersIsReadAtOnce)
{
    // Processor time, which does not grow while other programs keep the machine busy. The division
    // drops the fraction, so the time has to stay below ten full seconds.
    const auto start = std::clock();
    const auto xml = juce::parseXML ("<a b='x " + juce::String::repeatedString ("&#1588;&amp;", 500000) + "' c='&lt;'/>");
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 10);
    ASSERT_NE (xml, nullptr);
    // Each repetition gives two letters, so 2 * 500000 and the "x " before them make 1000002.
    EXPECT_EQ (xml->getStringAttribute ("b").length(), 1000002);
    EXPECT_TRUE (xml->getStringAttribute ("b").startsWith (juce::CharPointer_UTF8 ("x \xd8\xb4&")) && xml->getStringAttribute ("c") == "<");
}

TEST (Toolkit, xmlWithManyNamesIsReadAtOnce)
{
    constexpr int number = 300000;
    juce::MemoryOutputStream text;
    text << "<all>";

    // The numbers go down from 299999 and are padded to six digits, so the order of the texts is
    // that of the numbers. For a sorted list of names, putting each at the front is the slowest
    // case.
    for (int i = number; --i >= 0;)    // each belongs before all that are known
        text << "<n" << juce::String (i).paddedLeft ('0', 6) << "/>";

    text << "</all>";
    const auto start = std::clock();
    const auto xml = juce::parseXML (text.toString());
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 10);
    ASSERT_NE (xml, nullptr);
    EXPECT_EQ (xml->getNumChildElements(), number);
    // Compares addresses, not letters: equal names have to share one stored text, which is what
    // makes comparing them cheap.
    EXPECT_EQ (xml->getFirstChildElement()->getTagName().getCharPointer(), juce::Identifier ("n299999").getCharPointer());    // one text
}

TEST (Toolkit, longListsAreTidiedAtOnce)
{
    // The counts below start from 6 + 3 * 300000 = 900006 texts. Dropping the 300001 that are
    // empty leaves 600005, and dropping as many blank ones leaves 300004. Then the second "b"
    // goes, and without regard to case also the "a" behind the "A".
    juce::StringArray texts { "b", "", " ", "A", "a", "b" };

    for (int i = 0; i < 300000; ++i)
        texts.addArray ({ "", juce::String (i), " " });

    const auto start = std::clock();
    texts.removeEmptyStrings (false);
    EXPECT_EQ (texts.size(), 600005);
    texts.removeEmptyStrings();
    EXPECT_EQ (texts.size(), 300004);
    texts.removeDuplicates (false);
    EXPECT_EQ (texts.size(), 300003);
    texts.removeDuplicates (true);
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 10);
    // Asks for more than there are behind the fourth, and the range has to end with the list.
    texts.removeRange (4, texts.size());
    EXPECT_EQ (texts, (juce::StringArray { "b", "A", "0", "1" }));
}

TEST (Toolkit, replacesInLongTextsAtOnce)
{
    const auto start = std::clock();
    EXPECT_EQ (juce::String::repeatedString ("&x", 1000000).replace ("&", "and").length(), 4000000);
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 10);

    // What was put in is not searched again: "aaa" gives "a" for its first two letters and keeps
    // the third, which makes "aa". An empty search text changes nothing. Cases that leave out the
    // last field respect case.
    const struct { const char *text, *from, *to, *result; bool ignoreCase; } cases[]
    {
        { "aaa", "aa", "a", "aa" }, { "abab", "ab", "", "" }, { "abc", "", "x", "abc" }, { "abc", "d", "x", "abc" }, { "", "a", "b", "" },
        { "Ab aB", "AB", "\xc3\xa9", "\xc3\xa9 \xc3\xa9", true }, { "\xc3\xa9-\xc3\xa9", "-", "\xc3\xa9", "\xc3\xa9\xc3\xa9\xc3\xa9" }
    };

    for (const auto& c : cases)
        EXPECT_EQ (juce::String::fromUTF8 (c.text).replace (juce::String::fromUTF8 (c.from), juce::String::fromUTF8 (c.to), c.ignoreCase),
                   juce::String::fromUTF8 (c.result)) << c.text;
}

TEST (Toolkit, comparesPatternsOfManyStarsAtOnce)
{
    // A star may stand for nothing, but a question mark needs one letter, so "a*?c" fits "abc" and
    // not "ac". In "*aab" the star has to give way until the end fits.
    const struct { const char *pattern, *text; bool fits; } cases[]
    {
        { "*", "", true }, { "*.mov", "a.b.MOV", true }, { "*.mov", "a.movie", false }, { "a*b*c", "aXbYbZc", true }, { "a*b*c", "acb", false },
        { "a*?c", "abc", true }, { "a*?c", "ac", false }, { "*aab", "aaaab", true }, { "a*", "ba", false }, { "?", "", false }, { "", "", true }
    };

    for (const auto& c : cases)
        EXPECT_EQ (juce::String (c.text).matchesWildcard (c.pattern, true), c.fits) << c.pattern << " " << c.text;

    const auto repeated = [] (const char* text) { return juce::String::repeatedString (text, 200); };
    // 150 times "a*" and then a "b" that the 200 letters do not contain. Trying each way to share
    // them out among the stars would grow beyond all bounds.
    EXPECT_FALSE (repeated ("a").matchesWildcard (repeated ("a*").dropLastCharacters (100) + "b", true));    // took for ever
}

// Documents can name any. No system has paths as long.
TEST (Toolkit, takesEndlessPathsForMissingFiles)
{
    using juce::File, juce::String;
    const auto home = File::getSpecialLocation (File::userHomeDirectory);

    // Half a million repetitions of a plain name, a dot, a way down and up again, and a way up
    // beyond the root. Each has to be taken as a file that is missing and cannot be made.
    for (const auto* part : { "/a", "/.", "/a/..", "/../b" })
    {
        const File file (String::repeatedString (part, 500'000) + "/c");
        EXPECT_FALSE (file.isAChildOf (home) || file.exists() || file.create().wasOk()) << part;
    }

    // 4000 letters still fit below the 4096 that Linux allows, so this path must come back
    // unchanged.
    const auto longest = String::repeatedString ("/a", 2000);
    EXPECT_EQ (File (longest).getFullPathName(), longest);
}

// Its head says stereo, its blocks have one channel each.
TEST (Toolkit, readsSoundWithFewerChannelsThanClaimed)
{
    juce::AudioBuffer<float> sound (1, 20000);
    for (int i = 0; i < sound.getNumSamples(); ++i)
        sound.setSample (0, i, (float) (i % 100) / 100);

    juce::MemoryBlock file;
    // The writer is a temporary, and destroying it at the end of the statement completes the file
    // before a byte of it is changed.
    std::unique_ptr<juce::AudioFormatWriter> (juce::FlacAudioFormat().createWriterFor (new juce::MemoryOutputStream (file, false), 44100,
                                                                                       1, 16, {}, 0))
        ->writeFromAudioSampleBuffer (sound, 0, sound.getNumSamples());
    // In this byte of the stream information lies the number of channels less one. Setting its
    // lowest bit turns 0 into 1, which means two channels.
    file[20] = (char) (file[20] | 2);

    const std::unique_ptr<juce::AudioFormatReader> reader (
        juce::FlacAudioFormat().createReaderFor (new juce::MemoryInputStream (file, false), true));
    ASSERT_NE (reader, nullptr);
    ASSERT_EQ (reader->numChannels, 2u);
    juce::AudioBuffer<float> read (2, 100);
    reader->read (&read, 0, 100, 12000, true, true);

    // Sample 12050 was written as 50 / 100 = 0.5. Both channels must have it, the claimed one as
    // well.
    for (int channel = 0; channel < 2; ++channel)
        EXPECT_NEAR (read.getSample (channel, 50), 0.5f, 0.001f) << channel;
}

TEST (Toolkit, readsSoundWhoseChannelsGetFewer)
{
    juce::MemoryBlock file;

    // Two complete streams, one behind the other in one file, with 100 channels and then with one.
    for (const unsigned channels : { 100u, 1u })
    {
        juce::AudioBuffer<float> silence ((int) channels, 10000);
        silence.clear();
        juce::MemoryBlock sound;
        std::unique_ptr<juce::AudioFormatWriter> (juce::OggVorbisAudioFormat().createWriterFor (new juce::MemoryOutputStream (sound, false),
                                                                                                44100, channels, 16, {}, 0))
            ->writeFromAudioSampleBuffer (silence, 0, silence.getNumSamples());
        file.append (sound.getData(), sound.getSize());
    }

    const std::unique_ptr<juce::AudioFormatReader> reader (
        juce::OggVorbisAudioFormat().createReaderFor (new juce::MemoryInputStream (file, false), true));
    ASSERT_NE (reader, nullptr);
    ASSERT_EQ (reader->numChannels, 100u);
    ASSERT_EQ (reader->lengthInSamples, 20000);
    juce::AudioBuffer<float> read (2, 20000);
    // Reads across sample 10000, where the second stream begins and 98 channels more than the
    // buffer has shrink to a single one.
    EXPECT_TRUE (reader->read (&read, 0, 20000, 0, true, true));
}

TEST (Toolkit, readsNoSoundWhoseTablesFillTheMemory)
{
    const auto isRead = [] (const juce::MemoryBlock& file)
    {
        auto stream = std::make_unique<juce::MemoryInputStream> (file, false);
        // The reader owns the stream, and the last argument has it deleted when no reader can be
        // made, so releasing it here leaks nothing in either case.
        return std::unique_ptr<juce::AudioFormatReader> (juce::OggVorbisAudioFormat().createReaderFor (stream.release(), true)) != nullptr;
    };

    // What our own encoder writes at each quality has to stay readable, so a limit on the tables
    // cannot be drawn too tightly.
    for (int quality = 0; quality < juce::OggVorbisAudioFormat().getQualityOptions().size(); ++quality)
    {
        juce::MemoryBlock file;
        {
            // The inner scope ends the writer, which completes the file before it is read.
            const std::unique_ptr<juce::AudioFormatWriter> writer (juce::OggVorbisAudioFormat().createWriterFor (
                new juce::MemoryOutputStream (file, false), 44100, 2, 16, {}, quality));
            writer->writeFromAudioSampleBuffer (juce::AudioBuffer<float> (2, 1000), 0, 1000);
        }
        EXPECT_TRUE (isRead (file)) << quality;
    }

    const std::pair<const char*, const char*> files[]
    {
        { "four tables of 65535 x 255 numbers",
          "H4sIAAAAAAACA/NPTw9mYGKAAkYo/UQvI5pRjrEsvygpsxgkwOSyBir1BaJmB6M/SCcDsk4QPrKn5AajADNCJ1gSUy3IysdqwoqMTawQtcxO"
          "zmH/Gf7/Z4hlaPhfD1dLuSgQCDAwKEBYTAwPGBnQANR1L5gRrgMxD8iwBTOKMGABmOpZgPiyq8MK7OoB1lzhSGQBAAA=" },
        { "one table, of which 64 others are made",
          "H4sIAAAAAAACA/NPTw9mYGKAAkYo/UQvI5pRjrEsvygpsxgkwOSyBir1BaJmB6M/SCcDsk4QPrKn5AajADNCJ1gSUy3IymD5g63s/8FgAStU"
          "h5NzGAuDwE825T2ODk+4gYoEGBgWyIO1MTE8YGRQYGbAAA0MDBUMDCcwJRgUGBjkGBiMsMhwMDSwMzTwYJEZtWbUmlFrRq0ZtWaEWwMBDpC6"
          "6wUzou4CMQ/IsAUzimDTAFG/gB+hngWISxeaFONTr6GMUM8KxNqpV/zxqW+wQ6hnA+Lq77fXY1cPAE9ucXLiBwAA" },
        { "255 channels with blocks of 8192 samples",
          "H4sIAAAAAAACA/NPTw9mYGKAAkYofaatYA2jHGNZflFSZjFI4L/LGqjUF4iau4z+IJ0MyDpB+MiekhuMAswInWBJTLUgK0OfvnzEaMIKVevk"
          "HMYIEm6EKoE4SoGBQY4B4UAU814wI8wDMQ/IsAUzijBgARD1C/gR6lmAuHShSTF29QCKlMyLFgEAAA==" }
    };

    for (const auto& [what, packed] : files)
    {
        juce::MemoryOutputStream zip;
        juce::Base64::convertFromBase64 (zip, packed);
        juce::MemoryInputStream in (zip.getData(), zip.getDataSize(), false);
        juce::GZIPDecompressorInputStream unpacked (&in, false, juce::GZIPDecompressorInputStream::gzipFormat);
        juce::MemoryBlock file;
        unpacked.readIntoMemoryBlock (file);
        // An empty file would be refused as well, so this makes sure that the unpacking worked and
        // the refusal below means something.
        EXPECT_GT (file.getSize(), 200u) << what;
        EXPECT_FALSE (isRead (file)) << what;
    }
}

TEST (Toolkit, countsThePassesOfAPictureWhereverTheyLie)
{
    using namespace std::string_literals;
    // The suffix keeps the zeros inside, where a plain literal would end at the first. The length
    // field of 8 counts itself and the six bytes behind it.
    const auto pass = "\xff\xda\0\x08\1\1\0\0\x3f\0"s;
    const auto hasTooMany = [&] (const std::string& before, int number, int64_t pixels = 0)
    {
        auto file = "\xff\xd8" + before;

        for (int i = 0; i < number; ++i)
            file += pass;

        return hasTooManyPasses (file.data(), file.size(), pixels);
    };

    // The two parts claim 65535 bytes, more than the 1000 that a hundred passes take, so skipping
    // them by their length would miss every pass.
    for (const auto& before : { ""s, "\xff\xf1\xff\xff"s, "\xff\xdb\xff\xff"s })    // an unknown part, and a table, that seem to hold them
    {
        EXPECT_FALSE (hasTooMany (before, 50));
        EXPECT_TRUE (hasTooMany (before, 100));
    }

    // The same 50 passes are fine for a thumbnail and too many for a preview, since the number
    // allowed depends on the pixels.
    EXPECT_FALSE (hasTooMany ({}, 50, PictureLimit::ofThumbnail));
    EXPECT_FALSE (hasTooMany ({}, 18, PictureLimit::ofPreview));
    EXPECT_TRUE (hasTooMany ({}, 50, PictureLimit::ofPreview));
}

TEST (Toolkit, keepsTheOrderOfStepsWhenTheClockIsSetBack)
{
    struct Step : juce::UndoableAction
    {
        bool perform() override    { return true; }
        bool undo() override       { return true; }
    };

    constexpr int hour = 3'600'000;
    // Takes a time one hour ahead, which makes the real clock look as if it had been set back. The
    // history is never told of it, so the order has to come from what nextStepTime remembers.
    const juce::Time before (nextStepTime (juce::Time::currentTimeMillis() + hour));
    StepHistory history;
    history.perform (new Step);
    EXPECT_GT (history.getTimeOfUndoTransaction(), before);
    // Nothing was undone here, and the time for redoing must still lie behind that of the step.
    EXPECT_GT (history.getTimeOfRedoTransaction(), history.getTimeOfUndoTransaction());
}
