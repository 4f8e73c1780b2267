/*
 * Plays movies that the tests write themselves, and compares what the player shows and plays with
 * what was written. Each frame carries its number in the picture and, as a level, in its block of
 * sound, so shownNumber tells what is seen and Device::level what is heard. Device is a thread
 * that draws blocks from the SoundOutput shared with the players. Nearly all waiting goes through
 * pumpUntil, which asks a condition again and again, because the player opens, plays and closes in
 * the background. Streams that stall or never end are steered through static atomics, and the last
 * two tests point ALSA at settings of their own for as long as they run.
 */
#include <platform/LeftBehind.h>
#include <platform/media/Movie.h>
#include <platform/media/MoviePlayer.h>
#include <platform/media/SoundOutput.h>
#include <platform/media/Still.h>
#include <platform/tests/Pictures.h>
#include <platform/tests/Sounds.h>
#include <testkit/TestKit.h>
#include <fcntl.h>
#include <sys/stat.h>

using media::MoviePlayer;
using test::pumpUntil;

// Numbered frames, 25 a second; the sound's level tells the second.
static juce::File makeMovie (int width, int height, int frames, media::FourCC codec)
{
    // At 25 frames a second and 48000 samples a second a frame lasts 1920 samples, the size of the
    // block written after each picture.
    media::MovieWriter::Format format;
    format.codec.codec = codec;
    format.codec.depth = 24;
    format.width = width;
    format.height = height;
    format.frameRate = 25;
    format.sampleRate = 48000;

    const auto file = test::temporaryFolder().getChildFile ("Movie.mov");
    media::MovieWriter writer (file, format);

    for (int i = 0; i < frames; ++i)
    {
        // Both channels lie interleaved in the block. Frame 0 has level 100, not 0, so that
        // silence can be told from the first frame; frame 4 has 500. The level must fit 16 bits,
        // which it does for up to 327 frames.
        const std::vector<juce::int16> block (2 * 1920, (juce::int16) ((i + 1) * 100));
        writer.addFrame (test::numbered (i, width, height).view());
        writer.addSound (block.data(), 1920);
    }

    // The file can't be opened as a movie before this, so it has to happen before the name is
    // handed out.
    writer.close();
    return file;
}

static int shownNumber (MoviePlayer& player)
{
    // Reads the number from what the component paints, not from the decoder, so a frame counts
    // only once it would be seen. The player needs a size before this is called.
    const auto image = player.createComponentSnapshot (player.getLocalBounds());
    test::Picture picture (image.getWidth(), image.getHeight());

    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            picture.at (x, y) = image.getPixelAt (x, y).getARGB();

    return test::numberOf (picture);
}

// Stands for the sound device, which a build machine lacks: asks for a block whenever one would have been played.
struct Device : juce::Thread
{
    // The output is prepared before the thread starts, as the thread asks for a block at once. On
    // the way out the order is reversed: stopThread (-1) waits without limit, so that the output
    // isn't released while a block is being filled.
    Device() : Thread ("Device")    { output->prepareToPlay (480, 48000); startThread(); }
    ~Device() override              { stopThread (-1); output->releaseResources(); }

    void run() override
    {
        juce::AudioBuffer<float> block (2, 480);
        const auto start = juce::Time::getMillisecondCounterHiRes();

        for (int i = 0; ! threadShouldExit(); ++i)
        {
            // The block is 480 samples at 48000 a second, thus 10 ms of sound.
            output->getNextAudioBlock (juce::AudioSourceChannelInfo (block));
            // The last sample of the block stands for all of it. Multiplying by 32768 gives back
            // the 16-bit value from the file, so a block of frame 4 reads as 500 at full volume.
            level = juce::roundToInt (block.getSample (0, 479) * 32768);
            // The time for the next block is counted from the start and not from the last block,
            // so that late wake-ups don't add up. At speed 0.7 a block is due every 14.3 ms
            // instead of every 10. A thread that is behind still sleeps 1 ms.
            sleep (std::max (1, int (start + (i + 1) * 10 / speed - juce::Time::getMillisecondCounterHiRes())));
        }
    }

    juce::SharedResourcePointer<media::SoundOutput> output;
    std::atomic<int> level { 0 };
    std::atomic<double> speed { 1 };
};

// After one second of real time the slow device has played 0.7 seconds, which is frame 17.
// Pictures that went by the computer's clock would be at frame 25 by then, far more than the two
// frames allowed here.
TEST (MoviePlayer, picturesFollowTheSound)
{
    Device device;
    device.speed = 0.7;          // a device whose clock is far off shows who follows whom
    MoviePlayer player;
    player.setSize (64, 48);
    ASSERT_TRUE (player.loadMovie (makeMovie (64, 48, 100, 'rle ')));
    EXPECT_TRUE (pumpUntil ([&] { return player.getMovieDuration() > 0; }));    // a busy machine takes its time
    EXPECT_NEAR (player.getMovieDuration(), 4, 0.01);
    player.play();

    int compared = 0, apart = 0;
    EXPECT_TRUE (pumpUntil ([&]
    {
        // Before the first block with sound there is nothing to compare.
        if (device.level > 0)
        {
            // Undoes the level of makeMovie: 500 / 100 - 1 is frame 4.
            const int heard = device.level / 100 - 1, seen = shownNumber (player);
            apart += std::abs (heard - seen) > 2;
            ++compared;
        }

        return player.getPosition() > 1.5;
    }));
    // Without enough comparisons the next check would mean nothing.
    EXPECT_GT (compared, 10);
    EXPECT_LT (apart, compared / 4);      // a busy machine shows some pictures late

    // Only about 1.5 of the 4 seconds have been played, and no written block is silent, so a level
    // of 0 comes from the volume.
    player.setMovieVolume (0);
    EXPECT_TRUE (pumpUntil ([&] { return device.level == 0; }));
}

// Ten frames last 0.4 seconds. No Device runs here, so the player has to get on without anyone
// asking for its sound.
TEST (MoviePlayer, positionsLoopsAndTheEnd)
{
    MoviePlayer player;
    player.setSize (64, 48);
    ASSERT_TRUE (player.loadMovie (makeMovie (64, 48, 10, 'png ')));
    EXPECT_FALSE (player.isPlaying());
    EXPECT_TRUE (pumpUntil ([&] { return shownNumber (player) == 0; }));

    // 0.3 * 25 is 7.5, the middle of frame 7, so rounding can't lead to a neighbour.
    player.setPosition (0.3);
    EXPECT_TRUE (pumpUntil ([&] { return shownNumber (player) == 7; }));
    player.play();
    // Without looping it stops by itself, and then stays at the very end with the last picture
    // showing.
    EXPECT_TRUE (pumpUntil ([&] { return ! player.isPlaying(); }));
    EXPECT_DOUBLE_EQ (player.getPosition(), player.getMovieDuration());
    EXPECT_TRUE (pumpUntil ([&] { return shownNumber (player) == 9; }));

    player.setLooping (true);
    player.play();
    // This is 10 ms before the end, so a position below 0.2 shows that it began again, and it must
    // still count as playing.
    player.setPosition (0.39);
    EXPECT_TRUE (pumpUntil ([&] { return player.getPosition() < 0.2; }));
    EXPECT_TRUE (player.isPlaying());

    player.stop();
    // The position has to stand still from the moment stop() returns; the two values are compared
    // exactly.
    const auto stopped = player.getPosition();
    EXPECT_FALSE (player.isPlaying());
    juce::Thread::sleep (30);
    EXPECT_EQ (player.getPosition(), stopped);

    player.closeMovie();
    EXPECT_FALSE (player.isMovieOpen());
    EXPECT_EQ (player.getMovieDuration(), 0);
}

// Other work on the message thread goes on while a large movie plays.
TEST (MoviePlayer, theWindowBreathesDuringLargeMovies)
{
    // Two seconds of H.264 in full HD, which the player also has to scale down to its own 1280 x
    // 720.
    const auto file = makeMovie (1920, 1080, 50, 'avc1');
    juce::Component window;
    window.setSize (1280, 720);
    MoviePlayer player;
    window.addAndMakeVisible (player);
    player.setSize (1280, 720);
    window.addToDesktop (0);
    window.setVisible (true);
    ASSERT_TRUE (player.loadMovie (file));
    player.play();

    double last = juce::Time::getMillisecondCounterHiRes();
    std::vector<double> gaps;
    EXPECT_TRUE (pumpUntil ([&]
    {
        const auto now = juce::Time::getMillisecondCounterHiRes();
        // The condition runs on the message thread, so the time between two calls is how long that
        // thread was busy with something else. std::exchange hands out the last time while it
        // stores the new one.
        gaps.push_back (now - std::exchange (last, now));
        return ! player.isPlaying();
    }));

    // Single hitches are the build machine's.
    std::sort (gaps.begin(), gaps.end());
    // Of 200 sorted gaps this takes number 190, so nine may be longer. The limit of 40 ms is the
    // length of one frame. The list is never empty here, since the condition was called at least
    // once.
    EXPECT_LT (gaps[gaps.size() * 95 / 100], 40);
    EXPECT_TRUE (pumpUntil ([&] { return shownNumber (player) == 49; }));
}

// For some movies a large picture is decoded before they are open.
TEST (MoviePlayer, theWindowWaitsForNothingThatTakesLong)
{
    // Static, because a local class can't reach the other variables of the function, and because
    // the stream belongs to the player once it is handed over.
    static std::atomic<bool> isHeld;

    struct Held : juce::FileInputStream
    {
        using FileInputStream::FileInputStream;

        int read (void* to, int wanted) override
        {
            // Every read stands still while this is set, so the movie can't be opened any further.
            while (isHeld)
                juce::Thread::sleep (1);

            return FileInputStream::read (to, wanted);
        }
    };

    const auto file = makeMovie (16, 16, 25, 'rle ');
    MoviePlayer player;

    // First the movie is closed while its read is stuck, then it is kept until it has opened. The
    // first round ends only when nothing is left behind, which the second one relies on.
    for (const bool isLeft : { true, false })
    {
        // Must be set before loading, or the first reads could get through.
        isHeld = true;
        EXPECT_TRUE (player.loadSound (std::make_unique<Held> (file)));
        // loadSound has already said yes though nothing could be read yet. A length of 0 is how
        // the player shows that it is still opening.
        EXPECT_EQ (player.getMovieDuration(), 0);

        if (isLeft)
            player.closeMovie();

        EXPECT_EQ (player.isMovieOpen(), ! isLeft);
        // A closed movie whose read hasn't come back is kept by LeftBehind, so that closeMovie
        // needn't wait for it. It goes away once the read returns.
        EXPECT_EQ (LeftBehind::isAny(), isLeft);
        isHeld = false;
        EXPECT_TRUE (pumpUntil ([&] { return isLeft ? ! LeftBehind::isAny() : player.getMovieDuration() > 0; }));
    }
}

// The drive of a preview falls silent while it plays.
TEST (MoviePlayer, aSilentDriveHoldsUpNeitherTheWindowNorOtherSounds)
{
    // isAwaited tells that a read has arrived during the silence, so the test knows that the
    // player is really stuck in one.
    static std::atomic<bool> isSilent, isAwaited;

    struct Drive : juce::FileInputStream
    {
        using FileInputStream::FileInputStream;

        int read (void* to, int wanted) override
        {
            while (isSilent)
            {
                isAwaited = true;
                juce::Thread::sleep (1);
            }

            return FileInputStream::read (to, wanted);
        }
    };

    // Ten seconds, so that there is still something to read when the drive falls silent.
    const auto file = makeMovie (16, 16, 250, 'rle ');
    Device device;
    MoviePlayer silent, other;
    isSilent = isAwaited = false;
    EXPECT_TRUE (silent.loadSound (std::make_unique<Drive> (file)));
    EXPECT_TRUE (pumpUntil ([&] { return silent.getMovieDuration() > 0; }));
    silent.play();
    EXPECT_TRUE (pumpUntil ([&] { return device.level > 0; }));
    isSilent = true;
    EXPECT_TRUE (pumpUntil ([] { return isAwaited.load(); }));

    // Were the window to wait for the drive, it would wait for this.
    juce::WaitableEvent isOver;
    // If closeMovie waited for the drive, it would come back after ten seconds with isSilent
    // cleared, and the next check would fail instead of the test hanging for ever. The thread
    // joins when it goes out of scope, before the event it waits for.
    const std::jthread drive ([&] { isOver.wait (10000); isSilent = false; });
    silent.closeMovie();
    EXPECT_TRUE (isSilent);
    EXPECT_TRUE (pumpUntil ([&] { return device.level == 0; }));

    ASSERT_TRUE (other.loadMovie (file));
    other.play();
    // Also ends when the drive has been released for being late; the line after it tells which of
    // the two it was.
    EXPECT_TRUE (pumpUntil ([&] { return device.level > 0 || ! isSilent; }));
    EXPECT_TRUE (isSilent);
    isOver.signal();
    // The read that was stuck ends only after the signal, and then the closed movie can go.
    EXPECT_TRUE (pumpUntil ([] { return ! LeftBehind::isAny(); }));
}

// A decoder can't make anything of it. The media library would keep all of it in memory until the process is ended.
TEST (MoviePlayer, endsASoundThatGoesOnAsJunk)
{
    static std::atomic<juce::int64> numRead;
    numRead = 0;

    struct Junk : juce::FileInputStream
    {
        using FileInputStream::FileInputStream;

        // Claims a tebibyte and never admits to an end, so neither length nor end of file can stop
        // a reader.
        juce::int64 getTotalLength() override    { return juce::int64 (1) << 40; }
        bool isExhausted() override              { return false; }

        int read (void* to, int wanted) override
        {
            // The real bytes of the file come first, so the sound can be opened. From then on
            // every read is filled with junk, which is counted.
            if (const int got = FileInputStream::read (to, wanted); got > 0)
                return got;

            numRead += wanted;
            std::fill_n (static_cast<char*> (to), wanted, 'x');
            return wanted;
        }
    };

    const auto file = test::temporaryFolder().getChildFile ("Junk.flac");
    // In the head of a FLAC file the lower 32 bits of the number of samples begin at byte 22, the
    // highest byte first.
    constexpr int rate = 44100, lengthInHead = 22;

    {
        // The writer completes the file when it is destroyed, hence the block around it: the head
        // may be changed only afterwards. It also takes over the released stream.
        const std::unique_ptr<juce::AudioFormatWriter> writer (
            juce::FlacAudioFormat().createWriterFor (file.createOutputStream().release(), rate, 1, 16, {}, 0));
        juce::AudioBuffer<float> silence (1, 5000);
        silence.clear();
        writer->writeFromAudioSampleBuffer (silence, 0, silence.getNumSamples());
    }

    {
        // JUCE opens an existing file for appending, so the position has to be set back. The head
        // then promises 1000 seconds where only 5000 samples follow, and the decoder goes on
        // looking for the rest.
        juce::FileOutputStream out (file);
        EXPECT_TRUE (out.setPosition (lengthInHead) && out.writeIntBigEndian (1000 * rate));
    }

    MoviePlayer player;
    EXPECT_TRUE (player.loadSound (std::make_unique<Junk> (file)));
    EXPECT_TRUE (pumpUntil ([&] { return player.getMovieDuration() > 0; }));
    player.closeMovie();
    EXPECT_TRUE (pumpUntil ([] { return ! LeftBehind::isAny(); }));
    // Compared only when nothing is left behind and the count is final. Half a gibibyte is far
    // below what the stream would deliver.
    EXPECT_LT (numRead, 1 << 29);
}

TEST (MoviePlayer, stillsLeaveNoErrorsInTheLog)
{
    struct Lines : juce::Logger
    {
        Lines()                                             { setCurrentLogger (this); }
        ~Lines() override                                   { setCurrentLogger (previous); }
        void logMessage (const juce::String& line) override { text << line << "\n"; }

        // Initialised before the body of the constructor runs, so it holds the logger that was
        // there before this one.
        juce::Logger* const previous = getCurrentLogger();
        juce::String text;
    };

    const auto file = test::temporaryFolder().getChildFile ("Still.jpg");
    auto picture = test::numbered (42, 64, 48);
    media::writeStill (file, 'JPEG', picture.view(), {});
    // Comes after the still is written, so that only what the player logs is collected.
    Lines log;
    media::MoviePlayer player;
    EXPECT_TRUE (player.loadMovie (file));
    EXPECT_EQ (log.text, "");
}

TEST (MoviePlayer, opensStillsAndSoundsAndNothingElse)
{
    const auto folder = test::temporaryFolder();
    auto picture = test::numbered (42, 64, 48);
    media::writeStill (folder.getChildFile ("Still.png"), 'PNGf', picture.view(), {});
    // The ending alone promises a movie, the contents don't.
    folder.getChildFile ("Text.mov").replaceWithText ("no movie");

    MoviePlayer player;
    player.setSize (64, 48);
    int width = 0, height = 0;
    ASSERT_TRUE (player.loadMovie (folder.getChildFile ("Still.png")));
    player.getMovieNormalSize (width, height);
    EXPECT_EQ (width, 64);
    EXPECT_GT (player.getMovieDuration(), 0);
    EXPECT_TRUE (pumpUntil ([&] { return shownNumber (player) == 42; }));

    const auto sound = folder.getChildFile ("Sound.wav");
    test::convertSound (makeMovie (16, 16, 25, 'png '), sound, false, 22050, 16, 1);
    ASSERT_TRUE (player.loadMovie (sound));
    EXPECT_NEAR (player.getMovieDuration(), 1, 0.01);
    player.getMovieNormalSize (width, height);
    // The width was 64 from the still, so the 0 shows that a sound sets it too.
    EXPECT_EQ (width, 0);

    // The sound was open until now. A load that fails leaves nothing open, not even what was there
    // before.
    EXPECT_FALSE (player.loadMovie (folder.getChildFile ("Text.mov")));
    EXPECT_FALSE (player.isMovieOpen());
    EXPECT_FALSE (player.loadMovie (folder.getChildFile ("missing.mov")));
}

// A server that answers with a movie, then one that never answers.
TEST (MoviePlayer, playsFromTheWebAndClosesAtOnce)
{
    juce::MemoryBlock movie;
    makeMovie (64, 48, 25, 'avc1').loadFileAsData (movie);
    juce::StreamingSocket server;
    // Port 0 lets the system pick a free one, which then goes into the address.
    ASSERT_TRUE (server.createListener (0, "127.0.0.1"));
    const juce::URL address ("http://127.0.0.1:" + juce::String (server.getBoundPort()) + "/Movie.mov");

    std::thread answer ([&]
    {
        const std::unique_ptr<juce::StreamingSocket> client (server.waitForNextConnection());
        char request[4096];
        client->waitUntilReady (true, 5000);
        // The request is taken off the socket but not looked at; whatever was asked, the movie is
        // the answer.
        client->read (request, sizeof (request), false);
        const auto head = "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string (movie.getSize()) + "\r\nConnection: close\r\n\r\n";
        client->write (head.data(), (int) head.size());

        // A write may take only a part, or give -1. Then sent stays where it is and the same bytes
        // are tried again.
        for (int sent = 0, n; sent < (int) movie.getSize(); sent += std::max (0, n))
        {
            client->waitUntilReady (false, 1000);
            n = client->write ((const char*) movie.getData() + sent, (int) movie.getSize() - sent);
        }
    });

    MoviePlayer player;
    player.setSize (64, 48);
    ASSERT_TRUE (player.loadMovieFromURL (address));
    EXPECT_TRUE (player.isMovieOpen());
    // It counts as open at once, but has no length before the data has arrived.
    EXPECT_EQ (player.getMovieDuration(), 0);
    EXPECT_TRUE (player.streamPending);
    EXPECT_TRUE (pumpUntil ([&] { return player.streamReady; }));
    answer.join();
    EXPECT_FALSE (player.streamPending);
    // Nobody called play(): a movie from the web starts by itself.
    EXPECT_TRUE (pumpUntil ([&] { return player.getPosition() > 0.1; }));

    ASSERT_TRUE (player.loadMovieFromURL (address));        // accepted by the system, but nobody answers
    juce::Thread::sleep (50);
    const auto start = juce::Time::getMillisecondCounter();
    player.closeMovie();
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 1000u);

    // Now the connection is refused. Loading still begins with a yes, and the player closes the
    // movie itself when it learns of it.
    server.close();
    ASSERT_TRUE (player.loadMovieFromURL (address));
    EXPECT_TRUE (pumpUntil ([&] { return ! player.isMovieOpen(); }));
    EXPECT_FALSE (player.loadMovieFromURL (juce::URL ("file:///etc/passwd")));
}

// A device of ALSA that plays into nothing.
TEST (SoundOutput, LeavesTheDeviceToOthersWhenNothingIsLoaded)
{
    // ALSA reads its settings from the file that ALSA_CONFIG_PATH names. The hint makes the device
    // show up when devices are listed.
    const auto settings = test::temporaryFolder().getChildFile ("asound.conf");
    settings.replaceWithText ("pcm.!default { type null hint { show on description \"Nothing\" } }\nctl.!default { type null }\n");
    setenv ("ALSA_CONFIG_PATH", settings.getFullPathName().toRawUTF8(), 1);

    juce::SharedResourcePointer<media::SoundOutput> output;
    MoviePlayer player;

    // Held through both rounds, the same output has to let go of its device and then take it
    // again.
    for (int i = 0; i < 2; ++i)
    {
        ASSERT_TRUE (player.loadMovie (makeMovie (64, 48, 10, 'png ')));
        player.setLooping (true);
        player.play();
        EXPECT_TRUE (pumpUntil ([&] { return output->isRunning(); }));
        player.closeMovie();
        EXPECT_TRUE (pumpUntil ([&] { return ! output->isRunning(); }));
    }

    unsetenv ("ALSA_CONFIG_PATH");
}

// A sound server that hangs: the device plays into a pipe that nobody reads.
TEST (SoundOutput, NobodyWaitsForADeviceThatHangs)
{
    const auto folder = test::temporaryFolder();
    const auto settings = folder.getChildFile ("asound.conf"), pipe = folder.getChildFile ("pipe");
    // Opening a pipe to write waits until somebody reads from it, and a full pipe takes nothing
    // more. So the device gets stuck without giving an error.
    ASSERT_EQ (mkfifo (pipe.getFullPathName().toRawUTF8(), 0600), 0);
    settings.replaceWithText ("pcm.!default { type file slave.pcm { type null } file \"" + pipe.getFullPathName()
                              + "\" hint { show on description \"Hangs\" } }\nctl.!default { type null }\n");
    setenv ("ALSA_CONFIG_PATH", settings.getFullPathName().toRawUTF8(), 1);

    const auto file = makeMovie (64, 48, 250, 'png ');
    const auto start = juce::Time::getMillisecondCounter();
    // Optional, so that the player can be destroyed while the pipe is still being read.
    std::optional<MoviePlayer> player (std::in_place);
    player->setSize (64, 48);
    ASSERT_TRUE (player->loadMovie (file));
    player->play();
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 500u);
    // With no device running the pictures go on by themselves.
    EXPECT_TRUE (pumpUntil ([&] { return player->getPosition() > 1; }));

    // It answers after all, and the sound joins the pictures.
    std::optional<juce::SharedResourcePointer<media::SoundOutput>> output (std::in_place);
    EXPECT_FALSE ((*output)->isRunning());
    // Opened for both directions, the pipe is there at once, without waiting for the other side,
    // and never reports an end. With nothing to read, read gives -1 and the thread sleeps a
    // little.
    const int reader = open (pipe.getFullPathName().toRawUTF8(), O_RDWR | O_NONBLOCK);
    std::atomic<bool> reads { true };
    std::thread server ([&]
    {
        for (std::vector<char> heard (1 << 16); reads;)
            if (read (reader, heard.data(), heard.size()) < 0)
                juce::Thread::sleep (1);
    });
    EXPECT_TRUE (pumpUntil ([&] { return (*output)->isRunning(); }));
    // The sound joins where the pictures are, and doesn't take them back to the beginning.
    EXPECT_GT (player->getPosition(), 1);

    // Player and output have to go while the pipe is still read, or closing the device could hang
    // again. Only then may the thread end and the pipe be closed.
    player.reset();
    output.reset();
    reads = false;
    server.join();
    close (reader);
    unsetenv ("ALSA_CONFIG_PATH");
}
