/*
 * Checks that pictures survive being written and read in each supported format, and that damaged
 * or absurd files end in media::Error without using up the memory. Many tests build a file byte by
 * byte, with small functions that put headers, tables and contents together, and pass it to
 * readBytes, which reads it from memory; others write with media::writeStill and alter the result.
 * Offsets and lengths in these bytes depend on each other, so a field that is added or removed
 * shifts the numbers behind it. Pixels are compared as 32-bit words with alpha in the top byte,
 * then red, green and blue.
 */
#include <platform/media/Jp2Header.h>
#include <platform/media/Movie.h>
#include <platform/media/PhotoRemarks.h>
#include <platform/media/Still.h>
#include <platform/tests/MostMemory.h>
#include <platform/tests/Pictures.h>
#include <testkit/TestKit.h>
#include <malloc.h>

TEST (Still, everyTypeComesBack)
{
    // The loss is the largest difference that a type may bring in, zero where it must be exact.
    // The two flags tell whether an alpha and a colour profile come back.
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
            // An alpha comes back only if the type can hold one and 32 bits were asked for;
            // otherwise the picture has to come back with a depth of 24.
            const bool alpha = c.alpha && depth == 32;
            EXPECT_EQ (still.depth, alpha ? 32 : 24);
            test::Picture got (still.width, still.height);
            got.words = still.pixels;
            ASSERT_EQ (got.words.size(), picture.words.size());

            // Mixed with white, faint pixels lose some of their colour, and clear ones all.
            const bool isOverWhite = alpha && c.type == '8BPS';

            // The first column gets the bits of the original put back in, so that clear pixels
            // whose colour is gone don't count as a difference. For other types the loop doesn't
            // run.
            for (int y = 0; isOverWhite && y < got.height; ++y)
                got.at (0, y) |= picture.at (0, y);

            EXPECT_LE (test::difference (got, picture, alpha), c.loss + (isOverWhite ? 8 : 0));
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
    // Far outside any useful range, just as a depth of 7 is. The picture must still be written
    // exactly.
    options.quality = 1633903461;
    options.depth = 7;

    auto ofInks = test::colourProfile();
    // Bytes 16 to 19 of a profile name its colour space. This one is for four inks, so it doesn't
    // fit the picture and has to be dropped, as must the ten bytes that are no profile.
    std::memcpy ((char*) ofInks.getData() + 16, "CMYK", 4);

    for (auto& profile : { juce::MemoryBlock ("no profile", 10), ofInks })
    {
        media::writeStill (file, 'PNGf', picture.view(), options, 72, profile);
        EXPECT_EQ (media::readStill (file).pixels, picture.words);
        EXPECT_TRUE (media::readStill (file).iccProfile.isEmpty());
    }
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
            // The stream reads from the block without copying it, so the block has to outlive it.
            // 0 % is an empty file, and 95 % has its header and most of its contents, but no end.
            juce::MemoryInputStream cut (whole.getData(), whole.getSize() * (size_t) percent / 100, false);
            EXPECT_THROW (media::readStill (cut), media::Error) << percent << " %";
        }
    }

    juce::MemoryInputStream text ("This is no picture, whatever its name says.", 40, false);
    EXPECT_THROW (media::readStill (text), media::Error);
    EXPECT_THROW (media::readStill (folder.getChildFile ("missing.png")), media::Error);
    EXPECT_THROW (media::writeStill (folder.getChildFile ("missing/Still.png"), 'PNGf', picture.view(), {}), media::Error);
    // The one entry is "Still" from the loop. Neither the missing source nor the failed write may
    // have left a file or a folder.
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 1);
}

TEST (Still, jpeg2000KeepsEveryByteAtFullQuality)
{
    // The small sizes have fewer points than a usual block, and a single one can't be halved any
    // further.
    for (auto [width, height] : { std::pair (200, 120), std::pair (7, 3), std::pair (1, 1) })
    {
        auto picture = test::numbered (9, width, height);
        test::Picture got (width, height);
        const auto exact = media::encodeJp2 (picture.view(), 100);
        media::decodeJp2 (exact.getData(), exact.getSize(), got.view());
        EXPECT_EQ (got.words, picture.words) << width << " x " << height;

        // The buffer has the right size here, so the error has to come from the missing data.
        EXPECT_THROW (media::decodeJp2 (exact.getData(), exact.getSize() / 2, got.view()), media::Error);
        EXPECT_THROW (media::decodeJp2 (exact.getData(), 0, got.view()), media::Error);
    }

    auto picture = test::numbered (9, 200, 120);
    test::Picture got (200, 120);
    const auto lossy = media::encodeJp2 (picture.view(), 80);
    EXPECT_LT (lossy.getSize(), media::encodeJp2 (picture.view(), 100).getSize());
    media::decodeJp2 (lossy.getData(), lossy.getSize(), got.view());
    // Lossy, but close: at 80 the file must be smaller than at 100 and no pixel may be off by more
    // than 12.
    EXPECT_LE (test::difference (got, picture, true), 12);
    EXPECT_GT (media::encodeJpeg (picture.view(), 90).getSize(), media::encodeJpeg (picture.view(), 20).getSize());
}

using namespace std::string_literals;

// A picture of a few hundred bytes could fill any memory.
TEST (Still, jpeg2000MayNotClaimAbsurdlyManyParts)
{
    auto picture = test::numbered (9, 300, 200);
    const auto whole = media::encodeJp2 (picture.view(), 100);
    EXPECT_TRUE (media::hasCredibleJp2Header (whole.getData(), whole.getSize(), 300, 200));
    EXPECT_FALSE (media::hasCredibleJp2Header (whole.getData(), whole.getSize(), 300, 201));

    const std::string bytes (whole.begin(), whole.end());
    // The markers of the two header segments, for the sizes and for the coding. The offsets below
    // count from the first byte of each marker.
    const auto sizes = bytes.find ("\xff\x51"), coding = bytes.find ("\xff\x52");
    // Puts other bytes in a copy, so that every change is judged on its own against an otherwise
    // good file.
    const auto changed = [&] (size_t at, size_t length, const std::string& put)
    {
        const auto copy = std::string (bytes).replace (at, length, put);
        return media::hasCredibleJp2Header (copy.data(), copy.size(), 300, 200);
    };

    // Width and height of a tile. With 64 by 64 the picture has 5 * 4 = 20 of them, which is
    // accepted; with 1 by 1 it would have 60000.
    EXPECT_TRUE (changed (sizes + 22, 8, "\0\0\0\x40\0\0\0\x40"s));       // tiles
    EXPECT_FALSE (changed (sizes + 22, 8, "\0\0\0\1\0\0\0\1"s));
    // 256 components instead of a few.
    EXPECT_FALSE (changed (sizes + 38, 2, "\1\0"s));                         // components
    EXPECT_FALSE (changed (coding + 6, 2, "\xff\xff"s));                     // layers
    // The two bytes are exponents to which two is added, so zeros mean 2 to the power of 2, which
    // is 4.
    EXPECT_FALSE (changed (coding + 10, 2, "\0\0"s));                        // blocks of four pixels square
    // Eleven bytes take the place of ten: the first one announces that sizes of precincts follow,
    // and the last is such a size, an exponent of zero.
    EXPECT_FALSE (changed (coding + 4, 10, "\1\0\0\1\0\0\4\4\0\1\0"s));     // precincts of one pixel
}

// The stream doesn't copy the bytes, which is fine as they outlive the call.
static media::Still readBytes (const std::string& bytes)
{
    juce::MemoryInputStream in (bytes.data(), bytes.size(), false);
    return media::readStill (in);
}

// Goes through a file, as writeStill needs one. The bytes are returned as a string so that tests
// can insert, append and search.
static std::string bytesOf (media::FourCC type, const media::Pixels& pixels)
{
    const auto file = test::temporaryFolder().getChildFile ("Still");
    media::writeStill (file, type, pixels, {});
    juce::MemoryBlock data;
    file.loadFileAsData (data);
    return { data.begin(), data.end() };
}

// Of 512 points square, without contents
static std::string emptyJp2 (char sizeOfPrecincts)
{
    const auto side = "\0\0\2\0"s, colour = "\7\1\1"s, none = "\0\0\0\0"s;
    return "\xff\x4f\xff\x51\0\x32\0\0"s + side + side + none + none + side + side + none + none
         + "\0\4"s + colour + colour + colour + colour
         + "\xff\x52\0\x0e\1\0\0\1\0\1\4\4\0\1"s + sizeOfPrecincts + sizeOfPrecincts + "\xff\x5c\0\7\x40\x40\x40\x40\x40"s
         + "\xff\x90\0\x0a\0\0\0\0\0\x0f\0\1\xff\x93\0\xff\xd9"s;
}

TEST (Still, jpeg2000OfOtherProgramsMayNotEither)
{
    EXPECT_EQ (readBytes (emptyJp2 ('\x88')).width, 512);    // 256 points square
    EXPECT_THROW (readBytes (emptyJp2 ('\x11')), media::Error);

    // Decoders find another picture than the harmless one when the file doesn't begin as usual, or a box is longer than its header.
    const auto box = [] (const std::string& type, const std::string& contents, int excess = 0)
    {
        return "\0\0"s + (char) ((contents.size() + 8 + excess) >> 8) + (char) (contents.size() + 8 + excess) + type + contents;
    };

    const auto harmful = emptyJp2 ('\x11'), harmless = box ("jp2c", emptyJp2 ('\x88')), usual = box ("jP  ", "\r\n\x87\n");
    // After the usual beginning, a box of type "free" is skipped, whatever is inside. The same box
    // behind a wrong signature gets the file refused, since a decoder might search for the first
    // picture by its marker.
    EXPECT_EQ (readBytes (usual + box ("free", harmful) + harmless).width, 512);
    EXPECT_THROW (readBytes (box ("jP  ", "none") + box ("free", harmful) + harmless), media::Error);
    const auto hidden = box ("jp2c", harmful);
    // The inner box claims to reach over the hidden picture, while the outer one ends before it.
    // Whoever follows the inner length sees the harmless picture, whoever follows the outer one
    // finds the harmful one, so the file is refused.
    EXPECT_THROW (readBytes (usual + box ("jp2h", box ("free", {}, (int) hidden.size())) + hidden + harmless), media::Error);

    auto picture = test::numbered (9, 300, 200);
    const auto whole = media::encodeJp2 (picture.view(), 100);
    EXPECT_EQ (readBytes ({ whole.begin(), whole.end() }).width, 300);
}

TEST (Still, jpeg2000InMoviesMayNotEither)
{
    const auto folder = test::temporaryFolder(), picture = folder.getChildFile ("a.j2k"), movie = folder.getChildFile ("a.mov");
    const auto bytes = emptyJp2 ('\x11');
    ASSERT_TRUE (picture.replaceWithData (bytes.data(), bytes.size()));
    juce::ChildProcess program;
    // Copies the picture into the movie undecoded, so the precincts arrive there unchanged.
    const juce::StringArray command { "ffmpeg", "-v", "error", "-f", "j2k_pipe", "-i", picture.getFullPathName(), "-c", "copy",
                                      movie.getFullPathName() };
    ASSERT_TRUE (program.start (command) && program.waitForProcessToFinish (600000));

    test::expectFewMegabytes ([&]
    {
        media::MovieReader reader (movie);
        test::Picture got (512, 512);
        // The size is known from opening the movie. The error may come only when the frame is
        // asked for, and before memory is taken for the precincts.
        EXPECT_EQ (reader.info().width, 512);
        EXPECT_THROW (reader.frame (0, got.view()), media::Error);
    });
}

TEST (Still, jpegInMoviesHasNoHundredsOfPassesUnderAnyName)
{
    const auto folder = test::temporaryFolder(), picture = folder.getChildFile ("a.jpg"), movie = folder.getChildFile ("a.avi");
    juce::MemoryOutputStream out;
    juce::JPEGImageFormat().writeImageToStream (juce::Image (juce::Image::RGB, 16, 16, true), out);
    // Leaves out the end marker, the last two bytes, so that further passes can follow. A pass
    // runs from the first marker of that kind to the end, so appending it repeats the same scan.
    const std::string file (static_cast<const char*> (out.getData()), out.getDataSize() - 2), pass = file.substr (file.find ("\xff\xda"));

    for (const int passes : { 50, 100 })
    {
        auto longer = file;

        // Starts at 1, as the file contains one pass already. The end marker comes back after the
        // loop.
        for (int i = 1; i < passes; ++i)
            longer += pass;

        longer += "\xff\xd9";
        ASSERT_TRUE (picture.replaceWithData (longer.data(), longer.size()));
        juce::ChildProcess program;
        ASSERT_TRUE (program.start (juce::StringArray { "ffmpeg", "-v", "error", "-y", "-i", picture.getFullPathName(), "-c", "copy",
                                                        movie.getFullPathName() }) && program.waitForProcessToFinish (600000));
        juce::MemoryBlock bytes;
        ASSERT_TRUE (movie.loadFileAsData (bytes));

        // Renames the codec inside the movie from one round to the next, so each search looks for
        // the name that the round before put in; the first replaces MJPG with itself. The names
        // have four letters each, so nothing moves in the file.
        for (std::string before = "MJPG"; const std::string name : { "MJPG", "MJLS", "TDSC" })
        {
            // Copying returns the place behind the new name, where the search goes on, until no
            // place is left.
            for (auto at = bytes.begin(); (at = std::search (at, bytes.end(), before.begin(), before.end())) != bytes.end();)
                at = std::copy (name.begin(), name.end(), at);

            before = name;
            ASSERT_TRUE (movie.replaceWithData (bytes.getData(), bytes.getSize()));

            if (name == "TDSC")    // has them packed once more
            {
                // Refused on opening, with 50 passes too. Braces are needed, as parentheses would
                // declare a variable called "movie".
                EXPECT_THROW (media::MovieReader { movie }, media::Error);
                continue;
            }

            media::MovieReader reader (movie);
            test::Picture got (16, 16);
            const auto read = [&] { reader.frame (0, got.view()); };

            // The limit lies somewhere from 50 to below 100 passes, and it must hold for both
            // names that can be opened.
            if (passes == 50)
                EXPECT_NO_THROW (read()) << name;
            else
                EXPECT_THROW (read(), media::Error) << name;
        }
    }
}

// Each tag with its type, its count and its value, and what lies behind them
static std::string tiffOf (const std::vector<std::array<int, 4>>& tags, const std::string& rest)
{
    juce::MemoryOutputStream file;
    // Four bytes, the last of which is the zero that ends the string.
    file.write ("II*", 4);
    file.writeInt (8);
    file.writeShort ((short) tags.size());

    for (const auto& [tag, type, count, value] : tags)
    {
        file.writeShort ((short) tag);
        file.writeShort ((short) type);
        file.writeInt (count);
        file.writeInt (value);
    }

    file.writeInt (0);
    file.write (rest.data(), rest.size());
    return { static_cast<const char*> (file.getData()), file.getDataSize() };
}

// Of grey tiles that are all the same bytes, one below the other
static std::string tiffOfTiles (int width, int height, int side)
{
    juce::MemoryOutputStream rest, tile;
    juce::GZIPCompressorOutputStream (tile, 9).writeRepeatedByte (0, (size_t) side * (size_t) side);
    // At least two tiles, because a list with a single entry would stand in the tag itself instead
    // of behind the table, and the offset would be taken for the entry. The two lists of four-byte
    // numbers follow the tags, then the tile.
    const int number = std::max (2, (height + side - 1) / side), places = 8 + 2 + 12 * 10 + 4, lengths = places + 4 * number;

    for (const int value : { lengths + 4 * number, (int) tile.getDataSize() })
        for (int i = 0; i < number; ++i)
            rest.writeInt (value);

    rest << tile.getMemoryBlock();
    return tiffOf ({ { 256, 4, 1, width }, { 257, 4, 1, height }, { 258, 3, 1, 8 }, { 259, 3, 1, 8 }, { 262, 3, 1, 1 }, { 277, 3, 1, 1 },
                     { 322, 4, 1, side }, { 323, 4, 1, side }, { 324, 4, number, places }, { 325, 4, number, lengths } },
                   { static_cast<const char*> (rest.getData()), rest.getDataSize() });
}

TEST (Still, tiffMayNotHaveTilesFarLargerThanItself)
{
    EXPECT_EQ (readBytes (tiffOfTiles (16, 512, 256)).width, 16);
    // Needs just one tile, but one of 9600 * 9600 bytes, about 92 MB, for a picture of 16 by 16.
    EXPECT_THROW (readBytes (tiffOfTiles (16, 16, 9600)), media::Error);
    EXPECT_THROW (readBytes (tiffOfTiles (16, 100000, 8000)), media::Error);    // each is harmless, but not all of them
}

TEST (Still, tiffMayNotReadTheSameBytesForEachRow)
{
    // Makes each row a strip of its own, and lets all 100000 strips point to the same bytes. With
    // 16 bytes per strip this is an ordinary picture; with 10000, the strips would add up to 1 GB,
    // though the file has less than 1 MB.
    const auto withRowsOf = [] (int bytes)
    {
        constexpr int width = 16, height = 100000, numTags = 9, places = 8 + 2 + 12 * numTags + 4, lengths = places + 4 * height;
        juce::MemoryOutputStream rest;

        for (const int value : { lengths + 4 * height, bytes })
            for (int i = 0; i < height; ++i)
                rest.writeInt (value);

        rest.writeRepeatedByte (99, 10000);
        return tiffOf ({ { 256, 4, 1, width }, { 257, 4, 1, height }, { 258, 3, 1, 8 }, { 259, 3, 1, 1 }, { 262, 3, 1, 1 },
                         { 273, 4, height, places }, { 277, 3, 1, 1 }, { 278, 4, 1, 1 }, { 279, 4, height, lengths } },
                       { static_cast<const char*> (rest.getData()), rest.getDataSize() });
    };
    // The grey value 99 is 0x63, here in three colours and opaque.
    EXPECT_EQ (readBytes (withRowsOf (16)).pixels.back(), 0xff636363);
    EXPECT_THROW (readBytes (withRowsOf (10000)), media::Error);
}

TEST (Still, tiffMayNotRepeatItsRemarks)
{
   #if __has_feature (address_sanitizer) || __has_feature (thread_sanitizer)
    GTEST_SKIP() << "The sanitizer has a heap of its own.";
   #endif

    // The picture's nine tags and a thousand others share the place behind the table. Read one by
    // one, the thousand would take about 1000 MB from a file of little more than one.
    constexpr int width = 16, ownTags = 9, remarks = 1000, first = 40000, size = 1 << 20, place = 8 + 2 + 12 * (ownTags + remarks) + 4;
    std::vector<std::array<int, 4>> tags { { 256, 4, 1, width }, { 257, 4, 1, width }, { 258, 3, 1, 8 }, { 259, 3, 1, 1 }, { 262, 3, 1, 1 },
                                           { 273, 4, 1, place }, { 277, 3, 1, 1 }, { 278, 4, 1, width }, { 279, 4, 1, width * width } };

    // The numbers run on from 40000, so the tags stay in ascending order and none collides with
    // those of the picture.
    for (int i = 0; i < remarks; ++i)
        tags.push_back ({ first + i, 1, size, place });    // each the same megabyte

    const auto file = tiffOf (tags, std::string (size, 99));
    test::expectFewMegabytes ([&] { EXPECT_EQ (readBytes (file).pixels.back(), 0xff636363); });
}

TEST (Still, tiffMayNotHoldAPictureThatIsLargerThanAllMemory)
{
    using namespace std::string_literals;
    // The tags below speak of 64 by 64 points, so a check of the tags alone can't refuse this
    // file; the packed data has to be looked at as well.
    const auto packed = "\0\0\1\0\xff\xff\xff\xff\xff\xff\xff\xfe\xff\xff\xff\xfe\x08\0\0\x08\0\0\xff\2"s;    // by JBIG
    EXPECT_THROW (readBytes (tiffOf ({ { 256, 4, 1, 64 }, { 257, 4, 1, 64 }, { 258, 3, 1, 1 }, { 259, 3, 1, 34661 }, { 262, 3, 1, 1 },
                                       { 266, 3, 1, 2 }, { 273, 4, 1, 8 + 2 + 12 * 10 + 4 }, { 277, 3, 1, 1 }, { 278, 4, 1, 64 },
                                       { 279, 4, 1, (int) packed.size() } }, packed)), media::Error);
}

TEST (Still, photoshopFilesLoseTheirWhiteOrAreRefused)
{
    // One pixel of blue at half opacity, or several
    const auto psd = [] (char version, char hasFlattened, const std::string& layers, const std::string& pixel = "\x7f\x7f\xff\x80")
    {
        return "8BPS\0"s + version + "\0\0\0\0\0\0" "\0\4" "\0\0\0\1" "\0\0\0"s + (char) (pixel.size() / 4) + "\0\x08" "\0\3" "\0\0\0\0"s
             + "\0\0\0\x12" "8BIM\x04\x21\0\0" "\0\0\0\x05" "\0\0\0\1"s + hasFlattened + "\0"s
             + "\0\0\0\6" "\0\0\0\2"s + layers + "\0\0"s + pixel;
    };

    // At an alpha of 128, white adds 255 - 128 = 127 to each colour. Taking that away turns 7f 7f
    // ff into 0 0 ff, pure blue.
    EXPECT_EQ (readBytes (psd (1, 1, "\xff\xff")).pixels[0], 0x800000ff);
    EXPECT_EQ (readBytes (psd (1, 1, "\0\1"s)).pixels[0], 0x807f7fff);          // only a spare channel
    // Over white no colour could be below 127 here, so 0x20 proves that nothing was mixed in, and
    // the colours stay.
    EXPECT_EQ (readBytes (psd (1, 1, "\xff\xff", "\x20\x60\xff\x80")).pixels[0], 0x802060ff);       // announced, but not mixed
    // Two pixels. Clear black isn't what white would leave, but it says nothing about the pixel
    // beside it, which must still lose its white.
    EXPECT_EQ (readBytes (psd (1, 1, "\xff\xff", "\x7f\0\x7f\0\xff\0\x80\0"s)).pixels[0], 0x800000ff);   // beside a clear one that is black
    // Without the flattened picture there is nothing that could be shown, and version 2 is refused
    // as well.
    EXPECT_THROW (readBytes (psd (1, 0, "\xff\xff")), media::Error);
    EXPECT_THROW (readBytes (psd (2, 1, "\xff\xff")), media::Error);

    // Behind four bytes of name, two of version, six zeros and two for the channels. 16384 by
    // 16384 points with four bytes each would be 1 GB.
    constexpr size_t placeOfSize = 14;
    auto claimsGigabytes = psd (1, 1, "\xff\xff").replace (placeOfSize, 8, "\0\0\x40\0\0\0\x40\0"s);
    test::expectFewMegabytes ([&] { EXPECT_THROW (readBytes (claimsGigabytes), media::Error); });

    juce::uint32 blue = 0x800000ff;
    const auto written = bytesOf ('8BPS', { &blue, 1, 1 });
    // Each plane is packed as a zero, which means one byte follows, and that byte. The colours
    // have been mixed with white, and reading restores the blue exactly.
    EXPECT_TRUE (written.ends_with ("\0\x7f\0\x7f\0\xff\0\x80"s));
    EXPECT_EQ (readBytes (written).pixels[0], blue);
}

// Two by one, grey or of four inks, with an alpha
static std::string greyTiff (char orientation, char bits = 8, char kindOfAlpha = 2, const std::string& samples = "\x64\x80\xc8\xff",
                             bool hasInks = false)
{
    const auto table = (char) (8 + samples.size());
    std::string file = "II*\0"s + table + "\0\0\0"s + samples + "\x0a\0"s;

    const char colours = hasInks ? 5 : 1, perPixel = hasInks ? 5 : 2;

    // Each entry is twelve bytes: the tag, type 3 for a 16-bit number, a count of one and the
    // value. For the last tag, 2 means that colours are stored as they are, and 1 that they were
    // multiplied by the alpha.
    for (auto [tag, value] : { std::pair<int, char> { 256, 2 }, { 257, 1 }, { 258, bits }, { 262, colours }, { 273, 8 },
                               { 274, orientation }, { 277, perPixel }, { 278, 1 }, { 279, (char) samples.size() }, { 338, kindOfAlpha } })
        file += std::string { (char) tag, (char) (tag >> 8), 3, 0, 1, 0, 0, 0, value, 0, 0, 0 };

    return file + "\0\0\0\0"s;
}

// The same, but each of the five samples in a strip of its own
static std::string planarTiff (char bits, const std::string& samples)
{
    const char ofStrip = (char) (samples.size() / 5), offsets = (char) (8 + samples.size()), table = (char) (offsets + 20);
    std::string file = "II*\0"s + table + "\0\0\0"s + samples, sizes;

    for (char i = 0; i < 5; ++i)
    {
        file += { (char) (8 + i * ofStrip), 0 };
        sizes += { ofStrip, 0 };
    }

    file += sizes + "\x0b\0"s;

    for (auto [tag, number, value] : { std::tuple<int, char, char> { 256, 1, 2 }, { 257, 1, 1 }, { 258, 1, bits }, { 262, 1, 5 },
                                       { 273, 5, offsets }, { 274, 1, 1 }, { 277, 1, 5 }, { 278, 1, 1 }, { 279, 5, (char) (offsets + 10) },
                                       { 284, 1, 2 }, { 338, 1, 2 } })
        file += std::string { (char) tag, (char) (tag >> 8), 3, 0, number, 0, 0, 0, value, 0, 0, 0 };

    return file + "\0\0\0\0"s;
}

TEST (Still, greyKeepsItsAlpha)
{
    const std::vector<juce::uint32> expected { 0x80646464, 0xffc8c8c8 };
    EXPECT_EQ (readBytes (greyTiff (1)).pixels, expected);
    EXPECT_EQ (readBytes (greyTiff (1, 16, 2, "\x64\x64\x80\x80\xc8\xc8\xff\xff")).pixels, expected);
    // 0x32 is 50, and 50 * 255 / 128 gives 100, which is 0x64 again.
    EXPECT_EQ (readBytes (greyTiff (1, 8, 1, "\x32\x80\xc8\xff")).pixels, expected);       // multiplied by it

    // Cyan, magenta, yellow and black
    const std::vector<juce::uint32> inks { 0x8000ffff, 0xff7f3f00 };
    // The second pixel has inks 0, 80, ff and 80. Red becomes 255 * 127 / 255 = 127, green 127 *
    // 127 / 255 = 63 and blue 0, hence 7f3f00. The lines below must give the same with 16 bits and
    // with separate planes.
    EXPECT_EQ (readBytes (greyTiff (1, 8, 2, "\xff\0\0\0\x80\0\x80\xff\x80\xff"s, true)).pixels, inks);
    EXPECT_EQ (readBytes (greyTiff (1, 16, 2, "\xff\xff\0\0\0\0\0\0\x80\x80\0\0\x80\x80\xff\xff\x80\x80\xff\xff"s, true)).pixels, inks);
    EXPECT_EQ (readBytes (planarTiff (8, "\xff\0\0\x80\0\xff\0\x80\x80\xff"s)).pixels, inks);
    EXPECT_EQ (readBytes (planarTiff (16, "\xff\xff\0\0\0\0\x80\x80\0\0\xff\xff\0\0\x80\x80\x80\x80\xff\xff"s)).pixels, inks);
    EXPECT_EQ (readBytes ("\0\0\3\0\0\0\0\0\0\0\0\0\2\0\1\0\x10\x28" "\x64\x80\xc8\xff"s).pixels, expected);
}

// Half white, half black, and one of the two is clear
TEST (Still, fewGreysKeepTheirAlpha)
{
    // The clear grey is given in the picture's own depth, so it is 0 for black, and 1, 3 or 15 for
    // white with 1, 2 or 4 bits.
    for (const auto& [bits, clear] : { std::pair<char, char> (1, 0), { 1, 1 }, { 2, 0 }, { 2, 3 }, { 4, 0 }, { 4, 15 } })
    {
        SCOPED_TRACE (testing::Message() << (int) bits << " bits, clear " << (int) clear);
        const auto none = "\0\0\0\0"s;    // for the checksums, which nobody compares
        // The picture is one row that fits into a single byte, 0xf0, so it is 8 / bits points wide
        // and the first half of its bits are ones. With 2 bits that is 3, 3, 0, 0. The data is
        // stored unpacked, and the zero before the row says that no filter was used.
        const auto still = readBytes ("\x89PNG\r\n\x1a\n"
                                      "\0\0\0\x0d"
                                      "IHDR"
                                      "\0\0\0"s
                                      + (char) (8 / bits)
                                      + "\0\0\0\1"s + bits
                                      + "\0\0\0\0"s
                                      + none
                                      + "\0\0\0\2"
                                        "tRNS"
                                        "\0"s
                                      + clear + none
                                      + "\0\0\0\x0d"
                                        "IDAT"
                                        "\x78\x01"
                                        "\1\2\0\xfd\xff"
                                        "\0\xf0"
                                        "\0\xf2\0\xf1"s
                                      + none
                                      + "\0\0\0\0"
                                        "IEND"s
                                      + none);
        ASSERT_EQ (still.depth, 32);
        // The clear colour keeps its value and loses its alpha: white becomes 0x00ffffff, black
        // becomes 0. The other colour stays opaque.
        EXPECT_EQ (still.pixels[0], clear != 0 ? 0xffffff : 0xffffffff);
        EXPECT_EQ (still.pixels.back(), clear != 0 ? 0xff000000 : 0);
    }
}

// What a writer steps over comes from memory that held something else.
TEST (Still, theSamePictureGivesTheSameBytes)
{
    // The widths give rows of 4 to 44 bytes, so padding that depends on the length of a row comes
    // up as well.
    for (int width = 1; width < 12; ++width)
    {
        std::vector<juce::uint32> pixels ((size_t) (width * 3), 0xff336699);
        pixels[0] = 0x80010203;
        const media::Pixels picture { pixels.data(), width, 3 };
        std::set<std::string> files;

        for (const int filling : { 0x11, 0x48, 0xb7 })
        {
            // Makes the allocator fill new memory with a pattern that depends on this number. A
            // byte that gets into the file without having been set then differs between the three
            // rounds.
            mallopt (M_PERTURB, filling);
            files.insert (bytesOf ('TIFF', picture));
        }

        EXPECT_EQ (files.size(), 1u) << width;
    }

    // The setting holds for the whole process, so it is taken back for the tests that follow.
    mallopt (M_PERTURB, 0);
}

// Red above blue, with colours of half the size: other programs have 200, 172, 89 and 61 around the edge.
TEST (Still, coloursLieWhereTheirPixelsDo)
{
    const auto file = test::temporaryFolder().getChildFile ("edge.jpg");
    juce::ChildProcess program;
    // Two areas of 64 by 32 are stacked, so row 31 is the last red one and row 32 the first blue
    // one. The chosen pixel format stores colour at half the size in both directions.
    ASSERT_TRUE (program.start (juce::StringArray { "ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=0xc80000:s=64x32,format=rgb24",
                                                    "-f", "lavfi", "-i", "color=0x0000c8:s=64x32,format=rgb24",
                                                    "-filter_complex", "vstack,format=yuvj420p", "-frames:v", "1", "-q:v", "1",
                                                    file.getFullPathName() }));
    EXPECT_EQ (program.readAllProcessOutput(), "");
    const auto still = media::readStill (file);
    const auto redAt = [&] (int y) { return (int) (still.pixels[(size_t) (y * 64 + 30)] >> 16 & 255); };
    // Rows 20 and 40 are far enough from the edge to show the plain red and blue. If the colours
    // spread evenly to both sides, the sum at the edge stays the same; shifted colours would raise
    // or lower it.
    EXPECT_NEAR (redAt (31) + redAt (32), redAt (20) + redAt (40), 6);    // as much is lost above as comes below
}

TEST (Still, photographsStandUpright)
{
    // Where the stored top left corner belongs
    const std::pair<bool, bool> rightAndBottom[] { { 0, 0 }, { 1, 0 }, { 1, 1 }, { 0, 1 }, { 0, 0 }, { 1, 0 }, { 1, 1 }, { 0, 1 } };
    test::Picture picture (32, 16);

    // A white square of 8 by 8 in the stored top left corner, on black, so that its place after
    // turning tells the orientation.
    for (int i = 0; i < 32 * 16; ++i)
        picture.words[(size_t) i] = i % 32 < 8 && i / 32 < 8 ? 0xffffffff : 0xff000000;

    for (char orientation = 1; orientation <= 8; ++orientation)
    {
        // A small table with one entry, the orientation, with the high byte first. It is 26 bytes
        // long, from which the lengths below follow: 0x1a for PNG, and 2 + 6 + 26 = 0x22 for JPEG.
        const auto exif = "MM\0*\0\0\0\x08" "\0\1" "\x01\x12\0\3\0\0\0\1\0"s + orientation + "\0\0" "\0\0\0\0"s;
        const auto [right, bottom] = rightAndBottom[orientation - 1];

        // JPEG wants the segment right behind its two-byte start marker. In PNG it goes behind the
        // signature and the header chunk, 8 + 25 = 33 bytes.
        for (const auto& file : { bytesOf ('JPEG', picture.view()).insert (2, "\xff\xe1\0\x22" "Exif\0\0"s + exif),
                                  bytesOf ('PNGf', picture.view()).insert (33, "\0\0\0\x1a" "eXIf"s + exif + "\0\0\0\0"s) })
        {
            const auto still = readBytes (file);
            ASSERT_EQ (still.width, orientation < 5 ? 32 : 16);
            EXPECT_GT (still.pixels[(size_t) ((bottom ? still.height - 1 : 0) * still.width + (right ? still.width - 1 : 0))] & 255, 200u)
                << (int) orientation;
        }

        const auto tiff = readBytes (greyTiff (orientation));
        EXPECT_EQ (tiff.width, orientation < 5 ? 2 : 1);
        // The stored first pixel is the half clear one. Two by one, it moves only to the right;
        // one by two, only to the bottom.
        EXPECT_EQ (tiff.pixels[(orientation < 5 ? right : bottom) ? 1 : 0], 0x80646464) << (int) orientation;
    }
}

TEST (Still, ofAPhotographIsSharedWithoutWhatElseItTells)
{
    test::Picture picture (32, 16);

    for (int i = 0; i < 32 * 16; ++i)
        picture.words[(size_t) i] = i % 32 < 8 ? 0xffffffff : 0xff203040;

    // Orientation 6, followed by the private text, which no entry points to. The picture must keep
    // the first and lose the second.
    const auto exif = "MM\0*\0\0\0\x08" "\0\1" "\x01\x12\0\3\0\0\0\1\0\6\0\0" "\0\0\0\0" "At home"s;

    // The text is put where pictures carry such things: in the orientation's own segment, in a
    // comment, in data of an editor and behind the end. The lengths include it, so readers accept
    // the files.
    for (const auto& file : { bytesOf ('JPEG', picture.view()).insert (2, "\xff\xe1\0\x29" "Exif\0\0"s + exif + "\xff\xfe\0\x09" "At home"s
                                                                           + "\xff\xed\0\x10" "Adobe_2At home"s)
                                  + "At home, not cropped",
                              bytesOf ('PNGf', picture.view()).insert (33, "\0\0\0\x21" "eXIf"s + exif + "\0\0\0\0"s
                                                                             + "\0\0\0\x07" "tEXtAt home\0\0\0\0"s
                                                                             + "\0\0\0\x07" "laYRAt home\0\0\0\0"s) })
    {
        const auto block = media::withoutRemarks ({ file.data(), file.size() });
        const std::string alone (block.begin(), block.getSize());
        const auto before = readBytes (file), now = readBytes (alone);
        EXPECT_EQ (alone.find ("At home"), std::string::npos);
        // The stored picture is 16 high, so 32 shows that the orientation survived while its
        // surroundings went.
        EXPECT_TRUE (now.height == 32 && now.pixels == before.pixels);
    }

    for (const media::FourCC type : { '8BPS', 'TIFF', 'BMPf', 'TPIC' })
    {
        const auto file = bytesOf (type, picture.view()) + "At home, in a layer that is hidden";
        const auto block = media::withoutRemarks ({ file.data(), file.size() });
        const std::string alone (block.begin(), block.getSize());
        EXPECT_EQ (alone.find ("At home"), std::string::npos);
        EXPECT_EQ (readBytes (alone).pixels, readBytes (file).pixels);
        // 40 bytes are too few for these pictures. The result is then empty, and not the input
        // passed through.
        EXPECT_TRUE (media::withoutRemarks ({ file.data(), 40 }).isEmpty());
    }
}

// The compressor is destroyed at the end of its statement, which passes on the last bytes before
// the block is taken.
static juce::MemoryBlock deflated (const void* data, size_t size)
{
    juce::MemoryOutputStream out;
    juce::GZIPCompressorOutputStream (out, 9).write (data, size);
    return out.getMemoryBlock();
}

TEST (Still, leavesOutWhatOnlyFillsTheMemory)
{
    auto picture = test::numbered (5, 32, 32);
    const auto file = test::temporaryFolder().getChildFile ("Still.png");
    media::writeStill (file, 'PNGf', picture.view(), {});
    juce::MemoryBlock png;
    file.loadFileAsData (png);

    // One size below and one above the 8 MB that the last check takes as the limit for a profile.
    // Zeros pack so well that the file stays small in both cases.
    for (const size_t profileSize : { 3 << 20, 20 << 20 })
    {
        const std::vector<char> zeros (profileSize);
        const auto packed = deflated (zeros.data(), zeros.size());
        juce::MemoryOutputStream changed;
        constexpr size_t headEnd = 33;
        changed.write (png.getData(), headEnd);

        // A packed text and the same profile twice, put behind the header chunk. The two profiles
        // must not add up.
        for (const juce::String type : { "zTXt", "iCCP", "iCCP" })
        {
            // The 3 counts the name "a", the zero that ends it and the byte for the kind of
            // packing. The four zeros at the end take the place of a checksum.
            changed.writeIntBigEndian ((int) packed.getSize() + 3);
            changed << type << "a";
            changed.writeShort (0);
            changed << packed;
            changed.writeInt (0);
        }

        changed.write ((const char*) png.getData() + headEnd, png.getSize() - headEnd);
        juce::MemoryInputStream in (changed.getData(), changed.getDataSize(), false);
        const auto still = media::readStill (in);
        EXPECT_EQ (still.pixels, picture.words);
        // A profile that is too large is left out, but the picture is still read.
        EXPECT_EQ (still.iccProfile.getSize(), profileSize < (8 << 20) ? profileSize : 0);
    }
}

// Files of the system say that they are empty.
TEST (Still, readsNoFurtherThanTheFileSays)
{
    // Claims to be empty but delivers zeros without end, and doesn't report that it is exhausted.
    // After 100 MB it throws something other than media::Error, so a reader that goes on fails the
    // test instead of hanging it.
    struct Endless : juce::InputStream
    {
        int read (void* to, int bytes) override
        {
            std::memset (to, 0, (size_t) bytes);
            position += bytes;

            if (position > (100 << 20))
                throw std::runtime_error ("read on and on");

            return bytes;
        }

        juce::int64 getTotalLength() override      { return 0; }
        juce::int64 getPosition() override         { return position; }
        bool setPosition (juce::int64) override    { return false; }
        bool isExhausted() override                { return false; }
        juce::int64 position = 0;
    } endless;

    EXPECT_THROW (media::readStill (endless), media::Error);
}

// The system would promise the same memory to each.
TEST (Still, readsLargeFilesOneAfterTheOther)
{
    // Claims 600 MB without having them: the first read gives the start of a PNG, which gets the
    // file past a check of its type, and the second one ends it.
    struct Large : juce::InputStream
    {
        explicit Large (std::atomic<int>& read, std::atomic<int>& together) : numRead (read), mostTogether (together) {}

        juce::int64 getTotalLength() override       { return 600 << 20; }
        juce::int64 getPosition() override          { return position; }
        bool isExhausted() override                 { return position > 0; }
        bool setPosition (juce::int64) override     { return false; }

        int read (void* to, int wanted) override
        {
            constexpr std::string_view start ("\x89PNG\r\n\x1a\n");

            if (position == 0)
            {
                std::memset (to, 0, (size_t) wanted);
                start.copy (static_cast<char*> (to), (size_t) wanted);
                position = wanted;
                return wanted;
            }

            // Counts how many threads are here at once. The pause is long enough for others to
            // arrive if nothing holds them back. The first read isn't counted, as looking at the
            // start may happen side by side.
            mostTogether = std::max<int> (mostTogether, ++numRead);
            juce::Thread::sleep (100);
            --numRead;
            // Nothing more comes, so the file is cut off and readStill must end in an error.
            return 0;
        }

        std::atomic<int>& numRead;
        std::atomic<int>& mostTogether;
        juce::int64 position = 0;
    };

    // Shared by the four files through references, so they have to outlive the threads, which are
    // joined before the result is checked.
    std::atomic<int> numRead { 0 }, mostTogether { 0 };
    const auto read = [&]
    {
        Large file (numRead, mostTogether);
        EXPECT_THROW (media::readStill (file), media::Error);
    };
    std::vector<std::thread> threads;

    for (int i = 0; i < 4; ++i)
        threads.emplace_back (read);

    for (auto& thread : threads)
        thread.join();

    // Exactly one, which also proves that the second read was reached. Together, the four would
    // ask for 2400 MB.
    EXPECT_EQ (mostTogether, 1);
}
