#include <platform/media/Still.h>
#include <platform/tests/Pictures.h>
#include <testkit/TestKit.h>

TEST (Still, everyTypeComesBack)
{
    struct Case { media::FourCC type; int loss; bool alpha, profile; };
    const Case cases[] = { { 'PNGf', 0, true, true }, { 'JPEG', 6, false, true }, { 'TPIC', 0, true, false },
                           { 'TIFF', 0, true, true }, { '8BPS', 0, true, true }, { 'BMPf', 0, true, false } };
    auto picture = test::numbered (77, 61, 35);
    const auto folder = test::temporaryFolder();

    for (auto& c : cases)
        for (int depth : { 24, 32 })
        {
            SCOPED_TRACE (media::toString (c.type).toStdString() + " " + std::to_string (depth));
            const auto file = folder.getChildFile (media::toString (c.type));
            media::StillOptions options;
            options.depth = depth;
            media::writeStill (file, c.type, picture.view(), options, 300, test::colourProfile());

            auto still = media::readStill (file);
            const bool alpha = c.alpha && depth == 32;
            EXPECT_EQ (still.depth, alpha ? 32 : 24);
            test::Picture got (still.width, still.height);
            got.words = still.pixels;
            ASSERT_EQ (got.words.size(), picture.words.size());
            EXPECT_LE (test::difference (got, picture, alpha), c.loss);
            EXPECT_EQ (test::numberOf (got), 77);
            EXPECT_EQ (still.iccProfile.getSize(), c.profile ? test::colourProfile().getSize() : 0);
        }
}

// Old presets carry rubbish in these fields, and profiles come from any file.
TEST (Still, oddOptionsDoNotSpoilThePicture)
{
    auto picture = test::numbered (5, 32, 32);
    const auto file = test::temporaryFolder().getChildFile ("Still.png");
    media::StillOptions options;
    options.quality = 1633903461;
    options.depth = 7;
    media::writeStill (file, 'PNGf', picture.view(), options, 72, { "no profile", 10 });
    EXPECT_EQ (media::readStill (file).pixels, picture.words);
}

TEST (Still, damagedFilesEndInAnError)
{
    const auto folder = test::temporaryFolder();
    auto picture = test::numbered (5, 200, 100);

    for (media::FourCC type : { 'PNGf', 'JPEG', 'TPIC', 'TIFF', '8BPS', 'BMPf' })
    {
        SCOPED_TRACE (media::toString (type).toStdString());
        const auto file = folder.getChildFile ("Still");
        media::writeStill (file, type, picture.view(), {});
        juce::MemoryBlock whole;
        file.loadFileAsData (whole);

        for (int percent : { 0, 1, 20, 60, 95 })
        {
            juce::MemoryInputStream cut (whole.getData(), whole.getSize() * (size_t) percent / 100, false);
            EXPECT_THROW (media::readStill (cut), media::Error) << percent << " %";
        }
    }

    juce::MemoryInputStream text ("This is no picture, whatever its name says.", 40, false);
    EXPECT_THROW (media::readStill (text), media::Error);
    EXPECT_THROW (media::readStill (folder.getChildFile ("missing.png")), media::Error);
    EXPECT_THROW (media::writeStill (folder.getChildFile ("missing/Still.png"), 'PNGf', picture.view(), {}), media::Error);
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 1);
}

TEST (Still, jpeg2000KeepsEveryByteAtFullQuality)
{
    for (auto [width, height] : { std::pair (200, 120), std::pair (7, 3), std::pair (1, 1) })
    {
        auto picture = test::numbered (9, width, height);
        test::Picture got (width, height);
        const auto exact = media::encodeJp2 (picture.view(), 100);
        media::decodeJp2 (exact.getData(), exact.getSize(), got.view());
        EXPECT_EQ (got.words, picture.words) << width << " x " << height;

        EXPECT_THROW (media::decodeJp2 (exact.getData(), exact.getSize() / 2, got.view()), media::Error);
        EXPECT_THROW (media::decodeJp2 (exact.getData(), 0, got.view()), media::Error);
    }

    auto picture = test::numbered (9, 200, 120);
    test::Picture got (200, 120);
    const auto lossy = media::encodeJp2 (picture.view(), 80);
    EXPECT_LT (lossy.getSize(), media::encodeJp2 (picture.view(), 100).getSize());
    media::decodeJp2 (lossy.getData(), lossy.getSize(), got.view());
    EXPECT_LE (test::difference (got, picture, true), 12);
    EXPECT_GT (media::encodeJpeg (picture.view(), 90).getSize(), media::encodeJpeg (picture.view(), 20).getSize());
}
