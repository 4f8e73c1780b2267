/*
 * Checks how sounds are decoded, jumped through, converted and written, mostly with a tone whose
 * pitch keeps rising, so that a wrong place shows in the samples. The tests write that tone, let
 * ffmpeg turn it into other files, and compare what SoundReader delivers with a read in one go
 * from the start, with ffmpeg's own decoding, or with lengths that follow from the commands. A
 * reader keeps its place and its format from call to call, so a second reading of the same stretch
 * needs a seek first. The ffmpeg program has to be found by its bare name.
 */
#include <platform/media/Movie.h>
#include <platform/tests/MostMemory.h>
#include <platform/tests/Sounds.h>
#include <testkit/FullDrive.h>
#include <testkit/TestKit.h>

using media::SoundReader;

// Rises slowly, so that each place has a sound of its own: a tone whose pitch and level change all the time.
static juce::File writeTone (int rate, int channels, double seconds)
{
    const auto file = test::temporaryFolder().getChildFile ("Tone.wav");
    auto* stream = file.createOutputStream().release();
    // A writer that was created owns the stream and deletes it, hence the release above. It also
    // completes the header of the file when it is destroyed, which happens on return, before a
    // caller can open the file.
    const std::unique_ptr<juce::AudioFormatWriter> writer (juce::WavAudioFormat().createWriterFor (stream, rate, (unsigned) channels,
                                                                                                   16, {}, 0));
    juce::AudioBuffer<float> buffer (channels, (int) (seconds * rate));

    // The phase grows by about 0.02 + 2e-7 * i per sample: at 44100 Hz that is 140 Hz at the start
    // and 450 Hz after five seconds. With peaks near 0.8 * 32767 = 26214, neighbouring samples
    // differ by up to 524 at the start and about 1680 at the end.
    for (int i = 0; i < buffer.getNumSamples(); ++i)
        for (int c = 0; c < channels; ++c)
            buffer.setSample (c, i, (float) (0.8 * std::sin (i * (0.02 + i * 1e-7))));

    writer->writeFromAudioSampleBuffer (buffer, 0, buffer.getNumSamples());
    return file;
}

// Jumps first and then reads, so the result doesn't depend on where the reader stood. The samples
// are counted per channel, and the vector holds them interleaved: 1000 samples of two channels
// give 2000 values.
static std::vector<juce::int16> readFrom (SoundReader& sound, double seconds, int samples, int channels)
{
    std::vector<juce::int16> result ((size_t) (samples * channels));
    sound.seek (seconds);
    EXPECT_EQ (sound.read (result.data(), samples), samples);
    return result;
}

TEST (SoundReader, startsExactlyWhereItIsTold)
{
    constexpr int rate = 44100, total = 5 * rate;
    const auto tone = writeTone (rate, 1, 5);

    // The first is the tone itself, which exists already and needs no ffmpeg. For the others the
    // ending selects the format, and the options force a low bit rate or a codec that the ending
    // alone wouldn't give.
    const std::pair<const char*, const char*> kinds[]
    {
        { "Tone.wav", "" }, { "Tone.mp3", "" }, { "Tone.ogg", "" }, { "Tone.flac", "" }, { "Tone.m4a", "" }, { "Tone.aiff", "" },
        { "Thin.mp3", "-b:a 32k" }, { "Ms.wav", "-c:a adpcm_ms" }, { "Ima.wav", "-c:a adpcm_ima_wav" }
    };

    for (auto [name, options] : kinds)
    {
        SCOPED_TRACE (name);
        const auto file = tone.getSiblingFile (name);

        if (! file.exists())
        {
            juce::ChildProcess program;
            juce::StringArray command { "ffmpeg", "-v", "error", "-i", tone.getFullPathName() };
            command.addTokens (options, false);
            command.add (file.getFullPathName());
            ASSERT_TRUE (program.start (command));
            // The file is complete only once ffmpeg has ended, so the reader must not be opened
            // before.
            program.waitForProcessToFinish (20000);
        }

        SoundReader sound (file);
        EXPECT_EQ (sound.sampleRate(), rate);
        EXPECT_EQ (sound.channels(), 1);
        EXPECT_NEAR (sound.seconds(), 5, 0.1);
        // The reference for the jumps is the same file, read once from the start, and not the
        // tone: lossy codecs change the samples, but a jump must still give what reading on would
        // have given. This has to come before the first seek, while the reader stands at zero.
        std::vector<juce::int16> whole (total);
        ASSERT_EQ (sound.read (whole.data(), total), total);

        // Goes forwards and backwards, and to the very start. The last place, 4.5 s, ends at
        // sample 198450 + 2000, well inside the 220500 that were read.
        for (double at : { 3.0, 0.1, 4.5, 0.0, 2.2 })
        {
            const auto part = readFrom (sound, at, 2000, 1);
            const auto* expected = whole.data() + std::llround (at * rate);
            int largest = 0;

            for (int i = 0; i < 2000; ++i)
                largest = std::max (largest, std::abs (part[(size_t) i] - expected[i]));

            EXPECT_LE (largest, 40) << "at " << at;        // a shift by one sample would show as several hundred
        }
    }
}

// A recorder that begins late, and misses a moment, leaves gaps. Read in one go, everything stands where a jump finds it.
TEST (SoundReader, keepsTheGapsOfAMovie)
{
    const auto tone = writeTone (44100, 1, 3), gaps = tone.getSiblingFile ("Gaps.m4a");
    juce::ChildProcess program;
    // Shifts the times of the encoded packets without touching their contents. From packet 50 on
    // they come 20000 samples later, a gap of 0.45 s that begins near 50 * 1024 / 44100 = 1.16 s.
    // Without an edit list the times of the packets themselves count. The comma is escaped, as a
    // bare one would end the filter.
    ASSERT_TRUE (program.start (juce::StringArray { "ffmpeg", "-v", "error", "-i", tone.getFullPathName(), "-c:a", "aac",
                                                    "-use_editlist", "0",
                                                    "-bsf:a", "setts=ts=TS+1024+20000*gte(N\\,50)", gaps.getFullPathName() }));
    // Returns when ffmpeg has ended, so the file is complete after it. With "-v error" ffmpeg
    // prints nothing unless something went wrong.
    EXPECT_EQ (program.readAllProcessOutput(), "");
    SoundReader sound (gaps);
    std::vector<juce::int16> whole (2 * 44100);
    ASSERT_EQ (sound.read (whole.data(), (int) whole.size()), (int) whole.size());

    // One place before the gap, one inside it and one behind it. A reader that closed the gap in
    // one of the two ways of reading would be 20000 samples off at 1.7 s.
    for (double at : { 1.0, 1.3, 1.7 })
    {
        const auto part = readFrom (sound, at, 2000, 1);
        EXPECT_TRUE (std::equal (part.begin(), part.end(), whole.begin() + std::llround (at * 44100),
                                 [] (int a, int b) { return std::abs (a - b) <= 40; })) << at;
    }
}

// The options stand behind the input, so they apply to the output, though they may name a further
// input. They are split at spaces without regard to quotes, so a filter expression must not
// contain spaces. Returns after ffmpeg has ended, and a failure is recorded without stopping the
// test.
static void ffmpeg (const juce::String& options, const juce::File& from, const juce::File& to)
{
    juce::StringArray command { "ffmpeg", "-v", "error", "-i", from.getFullPathName() };
    command.addTokens (options, false);
    command.add (to.getFullPathName());
    juce::ChildProcess program;
    EXPECT_TRUE (program.start (command));
    EXPECT_EQ (program.readAllProcessOutput(), "");
}

// Recorders round the times of their packets, leave moments out and begin anew too early. Beside it lies what ffmpeg decodes, which
// strings the packets together as they come.
TEST (SoundReader, hearsAllOfARecordingWhateverTheTimesOfItsPackets)
{
    struct Change { int at, samples; };    // silence put in, or what overlaps left out

    const struct
    {
        // The times are an expression for ffmpeg's setts filter, where N is the number of the
        // packet, counted from zero, and the unit is one sample.
        const char *name, *codec, *times;
        std::vector<Change> changes;
    }
    // "rounded" runs 64 samples early per packet and catches up at every eighth: 8 * 960 + 512 = 8
    // * 1024, so nothing may be inserted or dropped. The gap in "rounded gap" begins at packet 48,
    // a multiple of eight, where the rounding has evened out. In "early start" packet 1 begins at
    // 256 instead of 1024, so 768 samples overlap. In "one astray" packet 50 alone is 700 late and
    // the next is on time again, which makes no gap.
    recordings[]
    {
        { "steady",      "aac",             "N*1024",                                           {} },
        { "rounded",     "aac",             "960*N+512*floor(N/8)",                             {} },
        { "milliseconds", "aac",            "48*floor(N*1024/48)",                              {} },
        { "early start", "aac",             "N*1024-768*gte(N\\,1)",                            { { 1024, -768 } } },
        { "gap",         "aac",             "N*1024+9000*gte(N\\,50)",                          { { 50 * 1024, 9000 } } },
        { "long gap",    "aac",             "N*1024+120000*gte(N\\,50)",                        { { 50 * 1024, 120000 } } },
        { "rounded gap", "aac",             "960*N+512*floor(N/8)+9000*gte(N\\,48)",            { { 48 * 1024, 9000 } } },
        { "overlap",     "aac",             "N*1024-900*gte(N\\,50)",                           { { 50 * 1024, -900 } } },
        { "one astray",  "aac",             "N*1024+700*eq(N\\,50)",                            {} },
        { "short parts", "eac3 -b:a 4000k", "N*256",                                            {} }
    };

    const auto tone = writeTone (48000, 1, 4);

    for (auto& recording : recordings)
    {
        SCOPED_TRACE (recording.name);
        const auto file = tone.getSiblingFile (juce::String (recording.name) + ".mp4"), decoded = file.withFileExtension ("raw");
        ffmpeg ("-use_editlist 0 -c:a " + juce::String (recording.codec) + " -bsf:a setts=ts=" + recording.times, tone, file);
        // Raw samples without a header, so the size in bytes divided by two is the number of
        // samples of this single channel.
        ffmpeg ("-f s16le", file, decoded);

        juce::MemoryBlock bytes;
        ASSERT_TRUE (decoded.loadFileAsData (bytes));
        std::vector<juce::int16> expected (bytes.getSize() / 2);
        bytes.copyTo (expected.data(), 0, bytes.getSize());

        // Turns ffmpeg's uninterrupted sound into what should be heard. For { 1024, -768 } the
        // samples from 1024 up to 1024 + 768 = 1792 go. The places refer to the unchanged sound,
        // which works because no recording has more than one change.
        for (auto [at, samples] : recording.changes)
            if (samples > 0)
                expected.insert (expected.begin() + at, (size_t) samples, 0);
            else
                expected.erase (expected.begin() + at, expected.begin() + at - samples);

        SoundReader sound (file);
        // Room for one second more than expected, so that a sound that comes out too long shows in
        // the size instead of being cut off by the buffer.
        std::vector<juce::int16> heard (expected.size() + 48000);
        heard.resize ((size_t) sound.read (heard.data(), (int) heard.size()));
        EXPECT_EQ (heard.size(), expected.size());
        // Finds the first sample that is off by more than a rounding step. If there is none, that
        // is the end, and the check below compares it with the full length; otherwise its message
        // tells where the two part.
        const auto differs = std::mismatch (heard.begin(), heard.end(), expected.begin(), expected.end(),
                                            [] (int a, int b) { return std::abs (a - b) <= 1; }).first;
        EXPECT_EQ (differs - heard.begin(), (int) expected.size());
    }
}

// As broadcasts do, and sounds that were put together.
TEST (SoundReader, goesOnWhereTheChannelsOrTheRateChange)
{
    constexpr int rate = 48000, half = rate / 2;
    const auto tone = writeTone (rate, 1, 1), joined = tone.getSiblingFile ("Joined.mp3");
    const char* const parts[] { "-ac 2", "-ac 1", "-ac 2 -ar 44100" };

    for (auto* options : parts)
    {
        const auto part = tone.getSiblingFile ("Part.mp3");
        // The same name is used for the three parts, so ffmpeg must be allowed to overwrite it.
        // Without the information frame and the tag a part consists of sound frames alone, and the
        // joined file has nothing at its start that describes just the first part.
        ffmpeg (juce::String ("-y -write_xing 0 -id3v2_version 0 ") + options, tone, part);
        juce::MemoryBlock bytes;
        ASSERT_TRUE (part.loadFileAsData (bytes) && joined.appendData (bytes.getData(), bytes.getSize()));
    }

    // Its pitch tells whether a part runs at its own speed.
    const auto countWaves = [] (const std::vector<juce::int16>& samples)
    {
        int waves = 0;

        for (size_t i = 1; i < samples.size(); ++i)
            waves += samples[i - 1] < 0 && samples[i] >= 0;

        return waves;
    };

    SoundReader original (tone), sound (joined);
    // One format for the whole file, whatever its parts have: 48000 Hz, 16 bits, one channel.
    // Without the conversion the counts below couldn't be compared.
    sound.setFormat (rate, 16, 1, true, false);
    std::vector<juce::int16> whole (4 * rate);
    const int length = sound.read (whole.data(), (int) whole.size());
    EXPECT_NEAR (length, 3 * rate, rate / 5);
    // The middle half second of the tone has about 95 waves. The part at 44100 Hz, played at 48000
    // without conversion, would have about 8 more in the same number of samples, and 3 are
    // tolerated.
    const int expected = countWaves (readFrom (original, 0.25, half, 1));

    for (int i = 0; i < 3; ++i)
    {
        // The middles of the three parts lie at one, three and five sixths: for 144000 samples at
        // 24000, 72000 and 120000. A quarter of a second to either side keeps clear of the joins.
        const auto middle = whole.begin() + length / 6 * (2 * i + 1);
        EXPECT_NEAR (countWaves ({ middle - half / 2, middle + half / 2 }), expected, 3) << parts[i];
    }
}

TEST (SoundReader, leavesOutATrackThatIsSwitchedOff)
{
    const auto tone = writeTone (48000, 1, 1), movie = tone.getSiblingFile ("Tracks.m4a");
    // Takes the tone in twice. The first track is made silent and loses its default mark, the
    // second one is audible and has it.
    ffmpeg ("-map 0 -map 0 -filter:a:0 volume=0 -disposition:a:0 0 -disposition:a:1 default", tone, movie);
    SoundReader sound (movie);
    const auto heard = readFrom (sound, 0.5, 2000, 1);
    // The tone peaks near 26200. The silent track would give about zero, and an average of both
    // about 13100, so 20000 tells them from the right track.
    EXPECT_GT (*std::max_element (heard.begin(), heard.end()), 20000);
}

TEST (SoundReader, convertsToTheFormatAskedFor)
{
    const auto tone = writeTone (48000, 1, 1);
    SoundReader sound (tone);
    std::vector<juce::int16> mono (24000);
    ASSERT_EQ (sound.read (mono.data(), 24000), 24000);

    // The last two arguments are whether samples are signed and whether their high byte comes
    // first, as the checks below show. The format changes on an open reader, and a seek follows
    // each time, so that the same first half second is read again.
    sound.setFormat (48000, 16, 2, true, false);
    const auto stereo = readFrom (sound, 0, 24000, 2);

    sound.setFormat (48000, 24, 1, true, false);
    std::vector<juce::uint8> fine (24000 * 3), coarse (24000), swapped (48000);
    sound.seek (0);
    sound.read (fine.data(), 24000);
    sound.setFormat (48000, 8, 1, false, false);
    sound.seek (0);
    sound.read (coarse.data(), 24000);
    sound.setFormat (48000, 16, 1, true, true);
    sound.seek (0);
    sound.read (swapped.data(), 24000);

    for (size_t i = 0; i < 24000; i += 97)
    {
        EXPECT_EQ (stereo[2 * i], mono[i]);                // not 3 dB lower
        EXPECT_EQ (stereo[2 * i + 1], mono[i]);
        // Of the three bytes the lowest comes first and is left out here; the upper two must be
        // the 16-bit sample unchanged.
        EXPECT_EQ ((juce::int16) (fine[3 * i + 1] | fine[3 * i + 2] << 8), mono[i]);
        // Unsigned bytes have their zero at 128. A sample of 200 is 0.78 steps and must give 129,
        // which is 0.22 off; cut off, it would give 128, which is 0.78 off.
        EXPECT_NEAR (coarse[i] - 128, mono[i] / 256.0, 0.51);    // rounded, not cut off
        EXPECT_EQ ((juce::int16) (swapped[2 * i + 1] | swapped[2 * i] << 8), mono[i]);
    }

    // Another rate keeps the length; at the end fewer samples come.
    sound.setFormat (22050, 16, 2, true, false);
    sound.seek (0);
    std::vector<juce::int16> rest (2 * 30000);
    // One second is left, so 22050 of the 30000 samples come. Once the end is reached, a read
    // gives 0 and doesn't throw.
    EXPECT_NEAR (sound.read (rest.data(), 30000), 22050, 2);
    EXPECT_EQ (sound.read (rest.data(), 100), 0);
}

TEST (SoundReader, writesWavAndAiff)
{
    const auto tone = writeTone (44100, 2, 1);

    for (bool aiff : { false, true })
        for (int bits : { 8, 16, 24 })
        {
            const auto file = tone.getSiblingFile ("Converted");
            test::convertSound (tone, file, aiff, 44100, bits, 2);
            // Both readers begin anew in each round, as the same file is written again with
            // another format.
            SoundReader original (tone), copy (file);
            EXPECT_EQ (copy.bitsPerSample(), bits);
            EXPECT_NEAR (copy.seconds(), 1, 0.001);
            const auto a = readFrom (original, 0.5, 1000, 2), b = readFrom (copy, 0.5, 1000, 2);

            // 16 and 24 bits hold the 16-bit tone exactly. With 8 bits one step is 256, so 400
            // leaves room for about one and a half.
            for (size_t i = 0; i < a.size(); ++i)
                EXPECT_NEAR (a[i], b[i], bits == 8 ? 400 : 0);
        }

    // convertSound opens its source before its destination, so a missing source must not leave an
    // empty file behind. The second call fails because the folder doesn't exist.
    EXPECT_THROW (test::convertSound (tone.getSiblingFile ("missing"), tone.getSiblingFile ("new"), false, 44100, 16, 2), media::Error);
    EXPECT_THROW (test::convertSound (tone, tone.getSiblingFile ("missing/new"), false, 44100, 16, 2), media::Error);
    EXPECT_FALSE (tone.getSiblingFile ("new").exists());
}

// Also when only the last bytes don't fit, which waited for their drive.
TEST (SoundReader, tellsWhyASoundCannotBeWritten)
{
    const auto file = test::temporaryFolder().getChildFile ("Sound");
    const std::vector<char> silence (200000);

    for (const bool aiff : { false, true })
        for (const int samples : { 300, 50000 })
        {
            // Made before the writer and destroyed after it, so the drive is still full when the
            // writer is closed or cleans up after an error.
            const FullDrive drive;

            try
            {
                media::SoundWriter writer (file, aiff, 44100, 16, 2);
                // 300 samples are 1200 bytes, 50000 are the whole 200000 bytes of the silence. The
                // error may come from write or from close, so both stand in the try block.
                writer.write (silence.data(), samples);
                writer.close();
                ADD_FAILURE() << samples;
            }
            catch (const media::Error& error)
            {
                EXPECT_EQ (error.text(), "The disc takes no file of this size.") << samples;
            }
        }

    // A failed writer must take its unfinished file away again.
    EXPECT_FALSE (file.exists());
}

TEST (SoundReader, refusesARateThatNoRecordingHas)
{
    const auto file = writeTone (44100, 1, 0.1);
    juce::MemoryBlock data;
    ASSERT_TRUE (file.loadFileAsData (data));
    // Counted from the name of the chunk: four bytes for the name, four for its length, two for
    // the kind of coding and two for the channels come before the rate.
    constexpr size_t rateInFormat = 12;
    const auto place = std::string_view (data.begin(), data.getSize()).find ("fmt ") + rateInFormat;

    for (const auto& [rate, isRead] : { std::pair (2, false), { 8000, true }, { 384000, true }, { 700000000, false } })
    {
        data.copyFrom (&rate, (int) place, sizeof (rate));
        EXPECT_TRUE (file.replaceWithData (data.getData(), data.getSize()));

        // The braces below matter: with parentheses that statement would declare a new variable
        // called "file" instead of opening the file.
        if (isRead)
            EXPECT_EQ (SoundReader (file).sampleRate(), rate);
        else
            EXPECT_THROW (SoundReader { file }, media::Error) << rate;
    }
}

// By their bytes, as recorders of a broadcast do it. Each part counts its time from zero, and may have tables of its own.
TEST (SoundReader, readsOggFilesThatWereJoined)
{
    constexpr int rate = 44100, total = 5 * rate;
    const auto tone = writeTone (rate, 1, 3), first = tone.getSiblingFile ("First.ogg"), second = tone.getSiblingFile ("Second.ogg");
    ffmpeg ("-q:a 8", tone, first);
    // Two seconds at another quality than the first part, so that the decoder can't carry on with
    // the setup of the first.
    ffmpeg ("-t 2 -q:a 1", tone, second);
    juce::MemoryBlock rest;
    ASSERT_TRUE (second.loadFileAsData (rest) && first.appendData (rest.getData(), rest.getSize()));

    SoundReader sound (first);
    EXPECT_NEAR (sound.seconds(), 5, 0.1);
    // A tenth of a second less than the five, so that the read can be filled even if the joined
    // file is slightly shorter.
    std::vector<juce::int16> whole (total - rate / 10);
    ASSERT_EQ (sound.read (whole.data(), (int) whole.size()), (int) whole.size());

    // From the second part into the first, then just behind the join and back to the start. For
    // 4.0 the reader must find what the second part itself calls 1.0.
    for (double at : { 4.0, 1.0, 3.2, 0.0 })
    {
        const auto part = readFrom (sound, at, 2000, 1);
        EXPECT_TRUE (std::equal (part.begin(), part.end(), whole.begin() + std::llround (at * rate),
                                 [] (int a, int b) { return std::abs (a - b) <= 40; })) << at;
    }
}

TEST (SoundReader, keepsNoPackedTextsOfATag)
{
    // 9 is the sum of two flags of an ID3 frame: 8 for packed contents and 1 for a length that
    // stands in front of them.
    constexpr int length = 64 << 20, packedWithLength = 9;
    const auto number = [] (int value)
    {
        // Four bytes with seven bits each, the highest first, as ID3 writes sizes: 300 becomes 0,
        // 0, 2, 44.
        return std::string { char (value >> 21 & 127), char (value >> 14 & 127), char (value >> 7 & 127), char (value & 127) };
    };
    juce::MemoryOutputStream packed, file;
    // The compressor is a temporary, so it is destroyed at the end of this statement and passes on
    // its last bytes. Only then is the size of what it packed final.
    juce::GZIPCompressorOutputStream (packed, 9).writeRepeatedByte (3, length);
    std::string texts;

    // The size of a frame includes the four bytes of the unpacked length, hence the 4. Each text
    // would unpack to 64 MB, the three to 192 MB.
    for (const std::string name : { "TIT2", "TPE1", "TALB" })
        texts += name + number ((int) packed.getDataSize() + 4) + '\0' + char (packedWithLength) + number (length)
                     + std::string (static_cast<const char*> (packed.getData()), packed.getDataSize());

    const auto tone = writeTone (44100, 1, 0.5), song = tone.getSiblingFile ("Song.wav");
    juce::MemoryBlock sound;
    ASSERT_TRUE (tone.loadFileAsData (sound));
    // The length of 6 is given because the text contains zeros, at which the string would
    // otherwise end.
    const auto tag = std::string ("ID3\4\0\0", 6) + number ((int) texts.size()) + texts;
    file.write (tag.data(), tag.size());
    file << sound;
    ASSERT_TRUE (song.replaceWithData (file.getData(), file.getDataSize()));

    test::expectFewMegabytes ([&] { EXPECT_NEAR (SoundReader (song).seconds(), 0.5, 0.01); });
}

// The library takes a minute and gigabytes for that, as it keeps all of the silence.
TEST (SoundReader, isSilentBeforeALateSoundWithoutFillingTheMemory)
{
    const auto tone = writeTone (48000, 1, 1), file = tone.getSiblingFile ("Late.mov");
    // The tone becomes 19000 samples at 1900000 Hz, which is 0.01 s, and is moved back by 119 s.
    // The silence before it would take 119 * 1900000 * 2 bytes, about 450 MB, if it were stored at
    // that rate. The small film begins at zero.
    ffmpeg ("-f lavfi -i color=s=16x16:d=1:r=5 -c:v mjpeg -c:a pcm_s16le -af aresample=1900000,atrim=end_sample=19000,asetpts=PTS+119/TB",
            tone, file);

    test::expectFewMegabytes ([&]
    {
        SoundReader sound (file);
        EXPECT_NEAR (sound.seconds(), 119.01, 0.001);
        sound.setFormat (8000, 16, 1, true, false);
        // Slightly more than the 952080 samples expected, and at this rate less than 2 MB, so the
        // test's own buffer stays small.
        std::vector<juce::int16> heard (120 * 8000);
        EXPECT_NEAR (sound.read (heard.data(), (int) heard.size()), 119.01 * 8000, 10);
    });
}
