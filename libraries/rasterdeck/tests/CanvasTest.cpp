/*
 * Checks how a canvas handles its memory, its bounds, impossible sizes and its drawing calls. Most
 * pictures come from a helper that numbers the pixels, so a value found after a crop or copy tells
 * where it came from. Refused operations must leave size and pixels as they were.
 */
#include <platform/media/InTime.h>
#include <rasterdeck/Canvas.h>
#include <testkit/TestKit.h>

// The index sits in the low 24 bits under full alpha, so it stays unique up to 2^24 pixels.
static Canvas numbered (long width, long height)
{
    Canvas canvas (width, height);
    for (long i = 0; i < width * height; ++i)
        canvas._frameData[i] = 0xff000000 | (uint32_t) i;
    return canvas;
}

TEST (Canvas, keepsItsAllocationWhenTheFrameFits)
{
    Canvas borrowed (1000, 1);
    ASSERT_TRUE (borrowed.setFrameSize (40, 20));
    // Negative amounts crop: 5 columns go on the left and 5 on the right, and 40 becomes 30.
    EXPECT_TRUE (borrowed.growBounds (-5, 0, -5, 0));
    EXPECT_EQ (std::pair (borrowed.getWidth(), borrowed.getHeight()), std::pair (30L, 20L));
    EXPECT_EQ (borrowed._actualWidth * borrowed._actualHeight, 1000);

    // Neither does it shrink when it takes over a smaller picture, in whatever way.
    const auto* memory = borrowed.getFrameBuffer();
    borrowed = numbered (10, 10);
    borrowed = Canvas (numbered (5, 4));
    const auto pixels = numbered (9, 9);
    borrowed.fromRaw (pixels.getFrameBuffer(), 9, 9, 32);
    EXPECT_EQ (borrowed.getFrameBuffer(), memory);
    // 80 = 0x50 is the last of the 9 * 9 pixels, so the whole picture was copied.
    EXPECT_EQ (borrowed._frameData[80], 0xff000050);

    ASSERT_TRUE (borrowed.setFrameSize (300, 200));     // grows when it must
    std::fill_n (borrowed._frameData, 300 * 200, 7u);
    EXPECT_EQ (borrowed._actualWidth * borrowed._actualHeight, 60000);
}

TEST (Canvas, growsAndCropsItsBounds)
{
    auto canvas = numbered (100, 50);
    EXPECT_TRUE (canvas.growBounds (10, 10, 10, 10, false, 1, 100, 0xff000000));
    EXPECT_EQ (std::pair (canvas.getWidth(), canvas.getHeight()), std::pair (120L, 70L));
    // The new border is 0 in spite of the colour passed; the old picture now runs from (10, 10) to
    // (109, 59).
    EXPECT_EQ (canvas._frameData[9 * 120 + 10], 0u);
    EXPECT_EQ (canvas._frameData[10 * 120 + 10], 0xff000000);
    EXPECT_EQ (canvas._frameData[59 * 120 + 109], 0xff000000 | 4999);
    EXPECT_EQ (canvas._frameData[59 * 120 + 110], 0u);

    canvas = numbered (100, 50);
    // Cropping 60 from both sides of 100 columns leaves nothing.
    EXPECT_FALSE (canvas.growBounds (-60, 0, -60, 0));
    // The sum would be 199 columns, but 101 cropped on the left is more than the picture has.
    EXPECT_FALSE (canvas.growBounds (-101, 0, 200, 0));
    EXPECT_EQ (canvas._frameData[4999], 0xff000000 | 4999);
    EXPECT_TRUE (canvas.growBounds (-3, -2, 1, 1));
    // The first pixel left is the old (3, 2), which is 2 * 100 + 3 = 203. Index 97 lies in the
    // column added on the right.
    EXPECT_EQ (canvas._frameData[0], 0xff000000 | 203);
    EXPECT_EQ (canvas._frameData[97], 0u);

    // A window hasn't the time for gigabytes.
    const media::Patience patience (media::Patience::in (1000));
    // About 20098 * 20049 pixels of 4 bytes would be 1.6 GB. The last call below asks for only 4.3
    // million pixels and must still succeed.
    EXPECT_FALSE (canvas.growBounds (10000, 10000, 10000, 10000));
    canvas.resample (20000, 20000, FILTER_BILINEAR);
    EXPECT_EQ (std::pair (canvas.getWidth(), canvas.getHeight()), std::pair (98L, 49L));
    EXPECT_TRUE (canvas.growBounds (1000, 1000, 1000, 1000));
}

TEST (Canvas, isEmptyWithoutSizeOrMemory)
{
    // 2^40 * 2^40 overflows 64 bits; 2^29 * 2^29 doesn't, but can't be allocated.
    for (auto [width, height] : { std::pair (0L, 10L), { 10L, -1L }, { 1L << 40, 1L << 40 }, { 1L << 29, 1L << 29 } })
    {
        const Canvas canvas (width, height);
        EXPECT_EQ (canvas.getWidth() + canvas.getHeight() + canvas.getFrameSize(), 0);
    }
}

TEST (Canvas, drawsMasksAndGradients)
{
    Canvas canvas (20, 10);
    // Filled first, so that the 0 expected outside the rectangle shows that the mask replaces old
    // pixels.
    canvas.Fill (0xff123456);
    // A rectangle from (2, 1) to (10.5, 8); the last two numbers are no segment.
    canvas.createMask (std::array<float, 28> { 2, 1,  2, 1, 10.5f, 1, 10.5f, 1,  10.5f, 1, 10.5f, 8, 10.5f, 8,  10.5f, 8, 2, 8, 2, 8,  2, 8,
                                               2, 1, 2, 1,  5, 5 }.data(), 28);
    EXPECT_EQ (std::vector ({ canvas._frameData[0], canvas._frameData[22], canvas._frameData[7 * 20 + 9], canvas._frameData[8 * 20 + 9] }),
               std::vector<uint32_t> ({ 0, 0xff000000, 0xff000000, 0 }));
    // The right side at 10.5 covers half of column 10, hence half of 255.
    EXPECT_NEAR (canvas._frameData[4 * 20 + 10] >> 24, 128, 1);

    canvas.CreateGradient (juce::ColourGradient (juce::Colours::red, 0, 0, juce::Colours::transparentBlack, 20, 0, false));
    canvas.unPremultiply();
    // After the division by alpha, red is full again, whatever alpha the gradient gave this pixel.
    EXPECT_EQ (canvas._frameData[0] >> 16 & 0xff, 0xffu);
    EXPECT_GT (canvas._frameData[1] >> 24, canvas._frameData[18] >> 24);

    Canvas carried (4, 4, 24);      // another depth is only carried
    carried.Fill (7);
    EXPECT_EQ (carried._frameData[0], 0u);
    // 4 * 4 pixels of 3 bytes.
    EXPECT_EQ (carried.getFrameSize(), 48);
}
