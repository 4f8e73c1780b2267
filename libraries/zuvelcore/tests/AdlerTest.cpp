/*
 * Checks the checksum functions against known sums, against a plain calculation of the same sum
 * and against a file written for the test. The helper starts from 1, as a new checksum must.
 */
#include <testkit/TestKit.h>
#include <zuvelcore/Adler.h>

static uint32_t adler (const std::string& text)
{
    return AdlerUpdate (1, reinterpret_cast<const unsigned char*> (text.data()), text.size());
}

TEST (Adler, KnownSumsAndJoinedRanges)
{
    EXPECT_EQ (adler (""), 0x00000001u);
    // By hand: the low half is 1 + 97 + 98 + 99 = 295 = 0x127, and the high half adds up its
    // steps, 98 + 196 + 295 = 589 = 0x24D.
    EXPECT_EQ (adler ("abc"), 0x024D0127u);
    EXPECT_EQ (adler ("Wikipedia"), 0x11E60398u);
    EXPECT_EQ (adler (std::string (5552, '\xff')), 0xF18F9B8Cu);
    EXPECT_EQ (AdlerUpdate (0x024D0127, nullptr, 0), 0x024D0127u);

    // Long enough for several reductions, with every remainder of a block on both sides of the split.
    std::string text (20011, 0);
    // Squares leave 0, 1, 2 or 4 when divided by 7, so the bytes lie between 251 and 255 and the
    // sums grow about as fast as they can.
    for (size_t i = 0; i < text.size(); ++i)
        text[i] = (char) (255 - i * i % 7);

    uint32_t a = 1, b = 0;
    for (unsigned char c : text)
        b = (b + (a = (a + c) % 65521)) % 65521;

    EXPECT_EQ (adler (text), b << 16 | a);

    for (size_t split : { size_t (0), size_t (1), size_t (31), size_t (5553), text.size() - 1, text.size() })
        EXPECT_EQ (AdlerCombine (adler (text.substr (0, split)), adler (text.substr (split)), text.size() - split), adler (text)) << split;
}

TEST (Adler, FileRanges)
{
    const auto file = test::temporaryFolder().getChildFile ("data");
    std::string text (3 << 20, 'x');
    // The one different byte shows whether the range was read from the right offset; among equal
    // bytes a shifted range would have the same sum.
    text[1 << 20] = 'y';
    ASSERT_TRUE (file.replaceWithData (text.data(), text.size()));
    const auto path = file.getFullPathName();

    uint32_t sum = 0;
    EXPECT_TRUE (AdlerOfFileRange (path.toRawUTF8(), 5, text.size(), sum));
    EXPECT_EQ (sum, adler (text.substr (5)));

    // A value that no call here would produce by starting anew: it has to outlast the three
    // failures.
    sum = 7;
    EXPECT_FALSE (AdlerOfFileRange (path.toRawUTF8(), 0, text.size() + 1, sum));
    EXPECT_FALSE (AdlerOfFileRange (path.toRawUTF8(), 9, 8, sum));
    EXPECT_FALSE (AdlerOfFileRange ((path + "-missing").toRawUTF8(), 0, 1, sum));
    EXPECT_EQ (sum, 7u);
}
