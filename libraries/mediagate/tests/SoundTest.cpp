/*
 * Checks the mixing of AudioFrame and the reading of QT7SoundImporter against samples whose values
 * are known beforehand. The importer gets a WAV file in which each sample holds its own index, so
 * the first sample of a frame tells where in the file it was read. One importer serves all steps
 * in turn, so their order matters: each goes on from the file, the format and the position the
 * step before has left.
 */
#include <mediagate/QT7SoundImporter.h>
#include <testkit/TestKit.h>

// Writes the samples with the lowest byte first, whatever the machine: 300 in 16 bits becomes 2c
// 01. Negative ones come out as two's complement. The frame must have room for all of them.
static void set (AudioFrame& frame, std::vector<int> samples)
{
    const auto bytes = (size_t) frame._bitsPerSample / 8;

    for (size_t i = 0; i < samples.size(); ++i)
        for (size_t byte = 0; byte < bytes; ++byte)
            frame._buffer[i * bytes + byte] = (char) (samples[i] >> 8 * byte);
}

TEST (AudioFrame, AddsWithinTheSampleRange)
{
    // Bits, two summands and their sum. The first two sums of each row reach or pass the ends of
    // the range and must stop there instead of wrapping: 30000 + 10000 gives 32767. The third
    // stays inside and must be exact.
    const std::tuple<int, std::vector<int>, std::vector<int>, std::vector<int>> cases[]
    {
        { 8,  { 100, -100, 5 },              { 100, -100, -7 },  { 127, -128, -2 } },
        { 16, { 30000, -30000, 300 },        { 10000, -9000, -1 }, { 32767, -32768, 299 } },
        { 24, { 8388607, -8388608, 70000 },  { 1, -1, -1 },      { 8388607, -8388608, 69999 } }
    };

    for (auto& [bits, first, second, sum] : cases)
    {
        AudioFrame a (bits, 1, 3), b (bits, 1, 3), expected (bits, 1, 3);
        EXPECT_EQ (a.Size(), bits / 8 * 3);
        set (a, first);
        set (b, second);
        set (expected, sum);
        // The sum lands in `a`; comparing whole buffers also covers the byte order.
        a.Blend (b);
        EXPECT_EQ (a._buffer, expected._buffer) << bits;
    }
}

TEST (QT7SoundImporter, ReadsFrameByFrame)
{
    const auto file = test::temporaryFolder().getChildFile ("ramp.wav");

    {
        // Sample i has the value i.
        std::unique_ptr<juce::AudioFormatWriter> writer (juce::WavAudioFormat().createWriterFor (file.createOutputStream().release(), 24000,
                                                                                                 1, 16, {}, 0));
        juce::AudioBuffer<float> buffer (1, 24000);
        for (int i = 0; i < 24000; ++i)
            buffer.setSample (0, i, (float) i / 32768.0f);
        // The writer goes with the end of this block, and only then is the file complete for
        // reading.
        ASSERT_TRUE (writer->writeFromAudioSampleBuffer (buffer, 0, 24000));
    }

    QT7SoundImporter sound;
    AudioFrame frame (16, 1, 1000);
    // Before a file is open there is nothing to read, and the call has to say so.
    EXPECT_FALSE (sound.GetNextSample (frame));
    ASSERT_TRUE (sound.OpenSoundFile (file.getFullPathName()));
    EXPECT_EQ (sound.GetOriginalSampleRate(), 24000);
    EXPECT_EQ (sound.GetOriginalNumberOfChannels(), 1);
    EXPECT_EQ (sound.GetMovieLength(), 1.0);

    const auto firstSample = [&] { return juce::ByteOrder::littleEndianShort (frame._buffer.data()); };
    // The same rate, depth and channels as in the file, so that the values come through unchanged.
    sound.SetResamplingParmas (24000, 16, 1, true, false);
    ASSERT_TRUE (sound.GetNextSample (frame));
    ASSERT_TRUE (sound.GetNextSample (frame));
    // Each frame holds 1000 samples, so the second one starts at sample 1000.
    EXPECT_EQ (firstSample(), 1000);

    // Frame 12 at 24 frames a second is at 0.5 s, which is sample 12000.
    sound.SeekToFrame (12, 24.0f);
    ASSERT_TRUE (sound.GetNextSample (frame));
    EXPECT_EQ (firstSample(), 12000);

    // The last, partly filled frame is silent.
    sound.SeekToFrame (47, 48.0f);
    // Frame 47 of 48 begins at sample 23500, which leaves 500 for a frame of 1000. The call fails,
    // and no half of the sound stays in the buffer.
    ASSERT_FALSE (sound.GetNextSample (frame));
    EXPECT_EQ (frame._buffer, AudioFrame (16, 1, 1000)._buffer);

    // An entry of a container, read in place.
    QFFDescriptor entry;
    const auto container = file.getSiblingFile ("container");
    juce::MemoryBlock data;
    file.loadFileAsData (data);
    container.replaceWithText ("head");
    container.appendData (data.getData(), data.getSize());
    container.appendText ("tail");
    entry.fileName = container.getFullPathName();
    // `begin` is the length of "head", and `end` lies just behind the last byte of the entry. The
    // length of 1.0 shows that neither neighbour is taken for sound.
    entry.begin = 4;
    entry.end = 4 + (juce::int64) data.getSize();
    ASSERT_TRUE (sound.OpenSoundFile (entry));
    EXPECT_EQ (sound.GetMovieLength(), 1.0);

    EXPECT_FALSE (sound.OpenSoundFile (file.getSiblingFile ("missing.wav").getFullPathName()));
    // A failed opening also forgets the file that was open before.
    EXPECT_EQ (sound.GetOriginalSampleRate(), 0);
}
