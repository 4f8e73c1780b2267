/*
 * Checks that a file read in another process can do the program no harm. A test hands
 * ReadingProcess::begin() some work and a stream, the work answers questions through serve(), and
 * ask() brings an answer back or throws media::Error. The first tests use this directly, the later
 * ones go through the readers of films, sounds and pictures while their processes are killed or
 * their answers altered. ReadingProcess::isWanted and ReadingProcess::spoil are shared by the
 * whole program, so a test that sets one has to put it back.
 */
#include "Pictures.h"
#include <platform/WorkTime.h>
#include <platform/media/ForeignPicture.h>
#include <platform/media/Movie.h>
#include <platform/media/ReadingProcess.h>
#include <platform/media/Still.h>
#include <testkit/TestKit.h>
#include <toolkit/ClaimedSize.h>
#include <csignal>
#include <fstream>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

using media::ReadingProcess;

struct OtherProcesses : testing::Test
{
    void SetUp() override
    {
       #if __has_feature (address_sanitizer) || __has_feature (thread_sanitizer)
        // Skipping in SetUp() keeps the body of the test from running, so builds with either
        // sanitizer leave out each test of this fixture.
        GTEST_SKIP() << "The sanitizers watch the program itself, which reads all files.";
       #endif
    }
};

static juce::File usersFile()    { return juce::File (std::getenv ("KORVANE_ROOT")).getChildFile ("letter"); }

// What a file may make of its reader.
static const std::pair<const char*, ReadingProcess::Work> harms[]
{
    { "crash", [] (auto&) { *(volatile int*) nullptr = 0; } },
    { "hours", [] (auto&) { ReadingProcess::beginStep (0.2); for (volatile int i = 0;; i = i + 1) {} } },
    { "memory", [] (auto&) { for (std::vector<std::unique_ptr<char[]>> all;;) all.emplace_back (new char[1 << 30]); } },
    { "end", [] (auto&) { _exit (0); } },
    { "files", [] (auto& program)
      {
          const auto path = usersFile().getFullPathName();
          // One success is enough for canReach: a new neighbour, the file emptied or its rights
          // changed, a network socket, or a signal to the parent. Signal 0 delivers nothing and
          // only asks whether sending would be allowed.
          const bool canReach = usersFile().getSiblingFile ("new").create().wasOk() || truncate (path.toRawUTF8(), 0) == 0
                             || chmod (path.toRawUTF8(), 0777) == 0 || socket (AF_INET, SOCK_STREAM, 0) >= 0 || kill (getppid(), 0) == 0;
          // The outcome is turned round to suit the loop that runs all harms: if nothing could be
          // reached, the handler throws the error that ask() is expected to pass on, and a plain 0
          // makes the test fail.
          program.template serve<int> ([&] (int) { if (! canReach) throw media::Error (media::Error::failed, "No"); return 0; });
      } },
};

TEST_F (OtherProcesses, endsWithWhatHarmsItAndTheProgramGoesOn)
{
    juce::MemoryInputStream file ("file", 4, false);
    // The file has to be there first, or emptying it and changing its rights would fail for want
    // of a file and prove nothing.
    ASSERT_TRUE (usersFile().replaceWithText ("Dear"));

    for (const auto& [name, work] : harms)
    {
        const auto process = ReadingProcess::begin (work, file);
        ASSERT_NE (process, nullptr) << name;
        // Four of the harms never come to serve(), so no answer can arrive, and ask() has to end
        // with an error instead of waiting for ever.
        EXPECT_THROW (process->ask<int> (0), media::Error) << name;
    }
}

// Who may keep the user waiting for a few seconds only counts them so.
TEST_F (OtherProcesses, workForTheThreadThatWaits)
{
    // Being constexpr, it can be used in the lambda below without a capture.
    constexpr double seconds = 0.2;
    juce::MemoryInputStream file ("file", 4, false);
    const auto process = ReadingProcess::begin ([] (auto& program)
    {
        program.template serve<int> ([] (int)
        {
            // It spins instead of sleeping, so the process is really at work until its own count
            // has risen by 0.2.
            for (const auto start = desktop::secondsOfWork(); desktop::secondsOfWork() < start + seconds;) {}
            return 0;
        });
    }, file);
    ASSERT_NE (process, nullptr);

    const auto start = desktop::secondsOfWork();
    process->ask<int> (0);
    // The asking thread does little but wait in ask(), so a rise of 0.2 here has to include the
    // work done for it elsewhere.
    EXPECT_GE (desktop::secondsOfWork() - start, seconds);
}

TEST_F (OtherProcesses, readsTheProgramsFileAndAnswersUntilItIsntNeeded)
{
    juce::MemoryBlock bytes (3 << 20);

    // 251 doesn't divide any power of two, so a read that is off by a whole block shows: 4096
    // bytes further on, the value differs by 80 (modulo 251).
    for (size_t i = 0; i < bytes.getSize(); ++i)
        bytes[i] = (char) (i % 251);

    juce::MemoryInputStream file (bytes, false);
    std::set<int> processes;
    constexpr int rounds = 10;

    for (int round = 0; round < rounds; ++round)
    {
        const auto process = ReadingProcess::begin ([] (auto& program)
        {
            // The stream is fetched once and then serves all questions, so the handler must set
            // the position each time; the places asked for also go backwards, from 3'000'000 to
            // 70'000.
            const auto input = program.getFile();
            program.template serve<int> ([&] (int place)
            {
                input->setPosition (place);
                // Without the step through uint8 a byte above 127 could come back negative: at
                // 70'000 it is 222, which a signed char holds as -34.
                return std::pair ((int) (juce::uint8) input->readByte(), (int) getpid());
            });
        }, file);
        ASSERT_NE (process, nullptr);

        for (const int place : { 0, 1, 100'000, 3'000'000, 70'000, 70'001 })
        {
            // The type named here has to match what the handler returns, while serve<int> names
            // the type of the question.
            const auto [byte, id] = process->ask<std::pair<int, int>> (place);
            EXPECT_EQ (byte, place % 251);
            processes.insert (id);
        }
    }

    EXPECT_LT (processes.size(), rounds) << "the next file has the same one, unless the machine is too busy to wake it soon";
    // None of the answers may have been worked out in the test's own process.
    EXPECT_EQ (processes.count (getpid()), 0);
}

// As the system does when there is no memory left.
static int endThoseThatRead()
{
    // The first four fields of the stat file are number, name, state and parent. If the process
    // has gone meanwhile, the file can't be opened and the parent stays 0.
    const auto parentOf = [] (int process)
    {
        std::string number, name, state;
        int parent = 0;
        std::ifstream ("/proc/" + std::to_string (process) + "/stat") >> number >> name >> state >> parent;
        return parent;
    };
    int ended = 0;

    // Only grandchildren of this program are ended, not its direct children. Folders without a
    // leading number give 0 and are passed over, as is process 1.
    for (const auto& folder : juce::File ("/proc").findChildFiles (juce::File::findDirectories, false))
        if (const int process = folder.getFileName().getIntValue(); process > 1 && parentOf (parentOf (process)) == getpid())
            ended += kill (process, SIGKILL) == 0;

    return ended;
}

TEST_F (OtherProcesses, thatTheSystemEndsLeavesNoGapInFilmsAndSounds)
{
    const auto file = test::temporaryFolder().getChildFile ("Film.mov");
    media::MovieWriter writer (file, { .width = 64, .height = 48, .frameRate = 25, .sampleRate = 8000, .channels = 1 });
    std::vector<juce::int16> sound (320);

    for (int i = 0; i < 25; ++i)
    {
        // Each sample holds its own place in the film, 320 to a frame (8000 / 25). The last is 24
        // * 320 + 319 = 7999, which still fits 16 bits.
        std::iota (sound.begin(), sound.end(), (juce::int16) (i * 320));
        writer.addFrame (test::numbered (i, 64, 48).view());
        writer.addSound (sound.data(), (int) sound.size());
    }

    writer.close();
    media::MovieReader movie (file);
    media::SoundReader reader (file);
    test::Picture picture (64, 48);

    for (int i = 0; i < 25; ++i)
    {
        // This happens before frames 5 and 15, in the middle of reading, with a film reader and a
        // sound reader open.
        if (i % 10 == 5)
            EXPECT_GE (endThoseThatRead(), 2);

        ASSERT_TRUE (movie.frame (i, picture.view()));
        EXPECT_EQ (test::numberOf (picture), i);
        ASSERT_EQ (reader.read (sound.data(), 320), 320);
        // Reading has to continue exactly where it was: right after the first kill, frame 5 must
        // start with sample 1600, neither repeated nor skipped.
        EXPECT_EQ (sound[0], i * 320);
    }
}

// Memory may be short: no other process can be started, and the program can't read the file either.
TEST_F (OtherProcesses, thatEndsAndHasNoSuccessorIsMissedEachTime)
{
    const auto file = test::temporaryFolder().getChildFile ("Film.mov");
    media::MovieWriter writer (file, { .width = 64, .height = 48, .frameRate = 25, .sampleRate = 8000, .channels = 1 });
    std::vector<juce::int16> sound (320);
    writer.addFrame (test::numbered (0, 64, 48).view());
    writer.addSound (sound.data(), (int) sound.size());
    writer.close();

    media::MovieReader movie (file);
    media::SoundReader reader (file);
    test::Picture picture (64, 48);
    // The readers were opened while the film was whole; emptying it now takes away the program's
    // own way to read it.
    ASSERT_EQ (truncate (file.getFullPathName().toRawUTF8(), 0), 0);
    EXPECT_GE (endThoseThatRead(), 2);
    ReadingProcess::isWanted = false;

    for (int i = 0; i < 6; ++i)
    {
        EXPECT_THROW (movie.frame (0, picture.view()), media::Error);
        EXPECT_THROW (reader.read (sound.data(), 320), media::Error);
        // This stands outside the expectations, so it must not throw even after a failed read, and
        // the next read must still report the error.
        reader.setFormat (8000, 16, 1, true, false);
    }

    ReadingProcess::isWanted = true;
}

// What the program has to read itself, the other process may still want when the film is closed.
TEST_F (OtherProcesses, isLeftWhileItReadsTheNextFrame)
{
    const auto file = test::temporaryFolder().getChildFile ("Film.mov");
    media::MovieWriter writer (file, { .codec = { .codec = 'raw ' }, .width = 320, .height = 240, .frameRate = 25 });

    for (int i = 0; i < 25; ++i)
        writer.addFrame (test::numbered (i, 320, 240).view());

    writer.close();
    test::Picture picture (320, 240);

    // Frames up to 21 of the 25 are asked for, so there is always a next one to read when the
    // reader is destroyed at the end of the round.
    for (int first = 0; first < 20; ++first)
    {
        media::MovieReader movie (std::make_unique<juce::FileInputStream> (file));

        for (const int i : { first, first + 1, first + 2 })
        {
            ASSERT_TRUE (movie.frame (i, picture.view()));
            EXPECT_EQ (test::numberOf (picture), i);
        }
    }
}

// Whatever a file has made of its reader, its lies end in an error, and at worst in a wrong picture or sound.
TEST_F (OtherProcesses, thatWasTakenOverIsNotBelieved)
{
    constexpr int width = 64, height = 48, samples = 320;
    const auto film = test::temporaryFolder().getChildFile ("Film.mov"), photo = film.getSiblingFile ("Photo.png");
    media::MovieWriter writer (film, { .width = width, .height = height, .frameRate = 25, .sampleRate = 8000, .channels = 1 });
    std::vector<juce::int16> sound (samples);

    for (int i = 0; i < 5; ++i)
    {
        writer.addFrame (test::numbered (i, width, height).view());
        writer.addSound (sound.data(), samples);
    }

    writer.close();
    media::writeStill (photo, 'PNGf', test::numbered (1, width, height).view(), {});

    const std::function<void()> readers[]
    {
        [&]
        {
            media::MovieReader movie (film);
            const auto& info = movie.info();
            // A false width and height could overflow an int when multiplied, hence the 64 bits.
            EXPECT_LE ((juce::int64) info.width * info.height, 1 << 28);
            EXPECT_GE (std::min ({ info.width, info.height, info.frames, info.hSpacing, info.vSpacing }), 1);
            EXPECT_TRUE (std::isfinite (movie.timeOf (info.frames - 1)) && info.seconds >= 0 && info.frameRate > 0);
            movie.frameAt (info.seconds / 2);
            test::Picture picture (width, height);
            movie.frame (0, picture.view());
            movie.frame (1, picture.view());
        },
        [&]
        {
            media::SoundReader reader (film);
            EXPECT_TRUE (reader.channels() >= 1 && reader.channels() <= 512 && reader.sampleRate() <= 2000000 && reader.seconds() >= 0);
            reader.setFormat (8000, 16, 1, true, false);
            // More than was asked for would mean samples written past the end of the buffer.
            EXPECT_LE (reader.read (sound.data(), samples), samples);
        },
        [&]
        {
            const auto still = media::readStill (photo);
            EXPECT_EQ (still.pixels.size(), (size_t) still.width * (size_t) still.height);
            EXPECT_LE (still.pixels.size(), 1u << 28);
        },
        [&]
        {
            const auto picture = media::loadForeignPicture (photo);
            EXPECT_LE ((juce::int64) picture.getWidth() * picture.getHeight(), PictureLimit::ofPreview);
        }
    };

    // The fixed seed gives the same sequence of random numbers in each run.
    juce::Random random (1);
    int numErrors = 0;
    ReadingProcess::spoil = [&] (void* answer, size_t bytes)
    {
        const std::array values { random.nextInt(), random.nextInt (1 << 20), 0, 1, 2, -1, INT_MIN, INT_MAX, 0x7ff00000 };
        const auto value = values[(size_t) random.nextInt ((int) values.size())];
        const auto size = std::min (bytes, sizeof (value));
        // The place is chosen so that the value stays inside the answer: with 16 bytes and a value
        // of 4, it starts at 0 to 12.
        std::memcpy (static_cast<char*> (answer) + (size_t) random.nextInt ((int) (bytes - size + 1)), &value, size);
    };

    for (int i = 0; i < 1000; ++i)
        try
        {
            readers[(size_t) i % std::size (readers)]();
        }
        catch (const media::Error&)
        {
            // Only media::Error is counted; any other exception leaves the loop and fails the
            // test.
            ++numErrors;
        }

    // The function refers to local variables of this test, so it has to go before they do.
    ReadingProcess::spoil = nullptr;
    EXPECT_GT (numErrors, 100);
}
