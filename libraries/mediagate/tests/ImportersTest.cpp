/*
 * Writes small stills, movies and containers into a temporary folder, opens them with the
 * importers and compares sizes, frame counts and single pixels. Grey levels carry the frame
 * number, so one pixel tells which frame was delivered. The usual path is that a helper writes the
 * file, a MediaAttribute names it or points into a container, initWithMedia opens it and
 * getFrameAtIndex fills a canvas. Some tests add threads, impatient callers or busy decoders, and
 * wait for decoding that was left behind before they end. The folder is shared, so a file name
 * must not be used by two tests.
 */
#include <mediagate/CGImageImporter.h>
#include <mediagate/CGMImporter.h>
#include <mediagate/FieldInterpolation.h>
#include <mediagate/ImageImporter.h>
#include <mediagate/ImportManager.h>
#include <mediagate/QuickTimeImporter.h>
#include <mediagate/uncalled/ImageSequenceImporter.h>
#include <platform/media/InTime.h>
#include <platform/media/Movie.h>
#include <platform/media/OpenedMovie.h>
#include <platform/media/Still.h>
#include <qffcodec/CgImageEncoder.h>
#include <qffcodec/EncodedStill.h>
#include <qffcodec/FrameStream.h>
#include <qffcodec/QFFFileWriter.h>
#include <qffcodec/QFFileReader.h>
#include <rasterdeck/Canvas.h>
#include <testkit/BusyDecoders.h>
#include <future>

using juce::File;

namespace
{
    // The folder is made at the first call and stays the same for the whole run, whichever test
    // comes first.
    const File& folder()
    {
        static const File made = test::temporaryFolder();
        return made;
    }

    // A short pixel list is filled up with its last value, so a single value gives a picture of
    // one colour. The list must not be empty, because back() needs an element.
    File writePng (const juce::String& name, int width, int height, std::vector<uint32_t> pixels)
    {
        const auto file = folder().getChildFile (name);
        pixels.resize ((size_t) (width * height), pixels.back());
        media::writeStill (file, 'PNGf', { pixels.data(), width, height }, {});
        return file;
    }

    MediaAttribute attributeFor (const File& file, ImporterMediaType type)
    {
        MediaAttribute source;
        source.filePath = file.getFullPathName();
        source.mediaType = type;
        return source;
    }

    // Frame i shows grey 4 x i; with fields, rows 0, 2, 4 ... are 2 brighter.
    File writeMovie (const juce::String& name, int numFrames, bool withFields = false)
    {
        const auto file = folder().getChildFile (name);
        media::MovieWriter::Format format;
        // PNG loses nothing, which is why the movie tests can compare greys exactly.
        format.codec.codec = 'png ';
        format.width = 8;
        format.height = 6;
        format.frameRate = 29.97f;
        media::MovieWriter writer (file, format);

        for (uint32_t i = 0; i < (uint32_t) numFrames; ++i)
        {
            std::vector<uint32_t> frame (8 * 6);

            // p / 8 is the row, and the factor 0x010101 puts the same value into red, green and
            // blue. Row 0 of frame 3 with fields gets 4 x 3 + 2 = 14, so 0xff0e0e0e. The sum must
            // stay below 256 or it would spill into the next channel, which holds for up to 64
            // frames.
            for (size_t p = 0; p < frame.size(); ++p)
                frame[p] = 0xff000000 | (4 * i + (withFields && p / 8 % 2 == 0 ? 2 : 0)) * 0x010101;

            writer.addFrame ({ frame.data(), 8, 6 });
        }

        writer.close();
        return file;
    }

    // The canvas has the trimmed size, so after setMovieBox the pixel number counts within the
    // smaller picture. The fill tells an untouched canvas, whose low byte reads 0x78 or 120, from
    // one that was drawn black and reads 0.
    uint32_t pixelOf (Importer& importer, long index, size_t pixel = 0)
    {
        Canvas out (importer.getTrimmedWidth(), importer.getTrimmedHeight(), (short) 32);
        out.Fill (0x12345678);
        importer.getFrameAtIndex (out, { .index = index });
        return out.getFrameBuffer()[pixel];
    }

    // Red, green and blue are equal in the test movies, so the lowest byte is enough.
    int greyOf (Importer& importer, long index)    { return (int) (pixelOf (importer, index) & 255); }

    // Packs the data into a container of its own, opens that again and returns a copy of the
    // entry's descriptor. The container stays on disk, since the importers read through the
    // descriptor later, and a fresh file name for each call keeps earlier descriptors valid. The
    // result of Describe is dereferenced unchecked, so name and content type must be those given
    // to AddData.
    QFFDescriptor inContainer (std::unique_ptr<juce::InputStream> data, const juce::String& name, bool enciphered)
    {
        const auto container = folder().getNonexistentChildFile ("package", ".tzd");
        QFFFileWriter writer;
        writer.SetEnciphering (QFFContentType::source, enciphered);
        EXPECT_TRUE (writer.LoadUserData ({}, container.getFullPathName(), {}, TzDownloadType::freecontent, {}));
        writer.AddData (std::move (data), name, QFFContentType::source);
        EXPECT_TRUE (writer.WriteFile());

        QFFileReader reader;
        EXPECT_TRUE (reader.LoadFile (container.getFullPathName()));
        return *reader.Describe (name, QFFContentType::source);
    }
}

TEST (ImageImporter, SizesAndAlpha)
{
    const auto file = writePng ("a.png", 101, 33, { 0x80404040 });

    // Straight and NoAlpha hand the pixel on as it is, Ignored makes it opaque. Premultiplied
    // divides the colours by the alpha: 0x40 is 64, and 64 x 255 / 128 = 127.5, rounded to 0x80.
    for (const auto& [alpha, expected] : { std::pair (Straight, 0x80404040u), std::pair (NoAlpha, 0x80404040u),
                                          std::pair (Ignored, 0xff404040u), std::pair (Premultiplied, 0x80808080u) })
    {
        auto source = attributeFor (file, ImporterMediaTypeImage);
        source.alphaType = alpha;
        ImageImporter image;
        ASSERT_TRUE (image.initWithMedia (source));
        EXPECT_EQ (std::pair (image.getOriginalWidth(), image.getOriginalHeight()), std::pair (101, 33));
        EXPECT_EQ (image._mediaAttribute._bitdepth, 32);
        EXPECT_EQ (pixelOf (image, 5), expected);

        // Percent are always of the whole picture.
        for (int i = 0; i < 2; ++i)
        {
            // Half of 101 x 33 is 50.5 x 16.5, rounded up to 51 x 17. The second round would give
            // about half of that again if the box were applied to the size already trimmed. The
            // last pixel is checked because 51 x 2 reaches beyond column 101, and nothing from
            // outside may be mixed in there.
            image.setMovieBox (50, 50, true);
            EXPECT_EQ (std::pair (image.getTrimmedWidth(), image.getTrimmedHeight()), std::pair (51l, 17l));
            EXPECT_EQ (pixelOf (image, 0, 51 * 17 - 1), expected);
        }

        image.setMovieBox (100, 100, true);
        EXPECT_EQ (image.getTrimmedWidth(), 101);
    }

    ImageImporter image;
    // What the file holds must fit the media type asked for, so a PNG is refused as a movie
    // although it can be read.
    EXPECT_FALSE (image.initWithMedia (attributeFor (file, ImporterMediaTypeMovie)));
    EXPECT_FALSE (image.initWithMedia (attributeFor (folder().getChildFile ("missing.png"), ImporterMediaTypeImage)));

    // The path is empty here, so the picture can come only through the descriptor. The same
    // importer has just refused two sources and must still take a good one.
    auto source = attributeFor ({}, ImporterMediaTypeImage);
    source._usesQFFDescriptor = true;
    source._qffDesc = inContainer (file.createInputStream(), "a.png", true);
    EXPECT_TRUE (source._qffDesc.isEncrypted);
    EXPECT_TRUE (image.initWithMedia (source));
    EXPECT_EQ (pixelOf (image, 0), 0x80404040u);
}

TEST (CGImageImporter, EncodedStillsAndDamage)
{
    // One red at three strengths of alpha, mirrored in the second row, so that swapped rows or
    // columns show up.
    std::vector<uint32_t> pixels { 0x00ff0000, 0x80ff0000, 0xffff0000, 0xffff0000, 0x80ff0000, 0x00ff0000 };
    juce::MemoryOutputStream encoded;
    ASSERT_TRUE (CgImageEncoder (pixels.data(), 3, 2, 32).EncodeCgImage (&encoded, 1000));

    MediaAttribute source;
    source._usesQFFDescriptor = true;
    source._qffDesc = inContainer (std::make_unique<juce::MemoryInputStream> (encoded.getMemoryBlock(), true), "source.cgi", true);

    CGImageImporter still;
    ASSERT_TRUE (still.initWithMedia (source));
    EXPECT_EQ (std::pair (still.getTrimmedWidth(), still.getTrimmedHeight()), std::pair (3l, 2l));

    // Alpha has to come back exactly, while red may be off by 6. Red is expected near 255 even
    // where alpha is 0, so the colours must not come back multiplied by alpha.
    for (size_t i = 0; i < 6; ++i)
    {
        EXPECT_EQ (pixelOf (still, 0, i) >> 24, pixels[i] >> 24) << i;
        EXPECT_NEAR ((int) (pixelOf (still, 0, i) >> 16 & 255), 255, 6) << i;
    }

    // A solid colour needs no colour picture.
    const auto file = folder().getChildFile ("solid.cgi");
    const auto tryStill = [&] (const EncodedStill& record)
    {
        // A FileOutputStream goes on at the end of an existing file, so without the deletion the
        // importer would find the record of the previous call first.
        file.deleteFile();
        juce::FileOutputStream out (file);
        EXPECT_TRUE (record.write (out));
        // The stream is still open while the importer reads the file, so its buffer has to be
        // written out now.
        out.flush();
        return still.initWithMedia (attributeFor (file, ImporterMediaTypeImage));
    };

    EncodedStill solid;
    solid.type = EncodedStill::Type::solidColour;
    solid.width = solid.height = 2;
    solid.colour = 0xff102030;
    EXPECT_TRUE (tryStill (solid));
    EXPECT_EQ (pixelOf (still, 0, 3), 0xff102030u);

    // The first three pairs spoil the width and the last two only the type. With a height of 2, a
    // width of 1 << 30 makes 2^31 pixels, one more than an int can hold, so the size has to be
    // checked before it is multiplied.
    for (const auto& [width, type] : { std::pair (0, 4), std::pair (-2, 4), std::pair (1 << 30, 4), std::pair (2, 5), std::pair (2, 3) })
    {
        solid.width = width;
        solid.type = EncodedStill::Type (type);
        EXPECT_FALSE (tryStill (solid)) << width << " " << type;
    }

    // An earlier end cuts off the tail of the entry, and a still that is cut short must be
    // refused, not shown in part.
    source._qffDesc.end -= 10;
    EXPECT_FALSE (still.initWithMedia (source));
}

// The first ten frames, then one in every five: 16 over the time of 36.
TEST (QuickTimeImporter, FramesOfDifferentLengthsAreSeenAtTheirTimes)
{
    const auto even = writeMovie ("even.mov", 40), uneven = folder().getChildFile ("uneven.mov");
    // This needs ffmpeg on the search path. The filter keeps frames 0 to 9 and then 10, 15, 20,
    // 25, 30 and 35, and vfr leaves the gaps in time instead of filling them with repeats.
    juce::ChildProcess program;
    ASSERT_TRUE (program.start (juce::StringArray { "ffmpeg", "-v", "error", "-i", even.getFullPathName(), "-vf",
                                                    "select=lt(n\\,10)+not(mod(n\\,5))", "-vsync", "vfr",
                                                    "-c:v", "png", uneven.getFullPathName() }));
    // Reading the output also waits for the program to end, so the file is complete afterwards.
    // With "-v error" an empty text means that nothing went wrong.
    EXPECT_EQ (program.readAllProcessOutput(), "");

    QuickTimeImporter movie;
    ASSERT_TRUE (movie.initWithMedia (attributeFor (uneven, ImporterMediaTypeMovie)));
    EXPECT_EQ (movie._mediaAttribute.duration, 16);         // counts and lengths stay

    // The pairs fit 16 positions spread evenly from frame 0 to frame 35. Position 2 falls on 2 x
    // 35 / 15 = 4.67, nearest to 5. Position 6 falls on 14, where frame 10 is still showing
    // because the next one kept is 15. Position 2 comes last to have a jump back as well.
    for (auto [position, shown] : { std::pair (0, 0), { 1, 2 }, { 4, 9 }, { 5, 10 }, { 6, 10 }, { 7, 15 }, { 14, 30 }, { 15, 35 }, { 2, 5 } })
        EXPECT_EQ (greyOf (movie, position), 4 * shown) << position;
}

TEST (QuickTimeImporter, AnyFrameInAnyOrder)
{
    const auto file = writeMovie ("ten.mov", 10);
    QuickTimeImporter movie;
    ASSERT_TRUE (movie.initWithMedia (attributeFor (file, ImporterMediaTypeMovie)));
    EXPECT_EQ (movie._mediaAttribute.duration, 10);
    // 29.970001f is the next float above 29.97f, so the rate that comes back differs from the
    // written one in its last bit.
    EXPECT_EQ (movie._mediaAttribute.nativeRate, 29.970001f);
    EXPECT_EQ (std::pair (movie.getTrimmedWidth(), movie.getTrimmedHeight()), std::pair (8l, 6l));

    // Steps back, jumps and steps forward are mixed. Index 23 wraps round to frame 3 and gives 12,
    // but -1 does not wrap to frame 9: it gives 0 and not 36.
    for (const long index : { 9, 8, 7, 0, 3, 4, 23, 9, -1 })
        EXPECT_EQ (greyOf (movie, index), index < 0 ? 0 : index % 10 * 4) << index;

    movie.setMovieBox (50, 50, true);
    EXPECT_EQ (movie.getTrimmedWidth(), 4);
    EXPECT_EQ (greyOf (movie, 5), 20);
    movie.setMovieBox (100, 100, true);
    EXPECT_EQ (movie.getTrimmedWidth(), 8);

    // The catalog may count more frames than there are.
    auto longer = attributeFor (file, ImporterMediaTypeMovie);
    longer.duration = 12;
    longer.loop = 2;
    ASSERT_TRUE (movie.initWithMedia (longer));
    // The loop has the 12 frames of the catalog, not the 10 of the file. Index 11 lies past the
    // last real frame and holds frame 9, grey 36, while 13 is 13 - 12 = 1, grey 4.
    EXPECT_EQ (greyOf (movie, 11), 36);
    EXPECT_EQ (greyOf (movie, 13), 4);

    // The content decides and not the extension: this is a PNG with the name of a movie.
    EXPECT_FALSE (movie.initWithMedia (attributeFor (writePng ("no movie.mov", 4, 4, { 0 }), ImporterMediaTypeMovie)));
}

TEST (QuickTimeImporter, StandsForSixtyFramesASecond)
{
    auto source = attributeFor (writeMovie ("preview.mov", 10), ImporterMediaTypeMovie);

    // The doubled length comes out whether the catalog gives it as 20 or leaves it at -1.
    for (const int duration : { 20, -1 })
    {
        source.duration = duration;
        source.fps = 60.0f;
        QuickTimeImporter movie;
        ASSERT_TRUE (movie.initWithMedia (source));
        EXPECT_TRUE (movie.ShouldEmulate60FPS());
        EXPECT_EQ (movie._mediaAttribute.duration, 20);
        // Only the reported length is doubled. Requests still count the 10 real frames: 9 is frame
        // 9 with grey 36, and 12 wraps to frame 2 with grey 8. An index that was halved would give
        // 16 and 24.
        EXPECT_EQ (greyOf (movie, 9), 36);
        EXPECT_EQ (greyOf (movie, 12), 8);
    }

    source.fps = 25.0f;
    QuickTimeImporter movie;
    ASSERT_TRUE (movie.initWithMedia (source));
    EXPECT_FALSE (movie.ShouldEmulate60FPS());
}

TEST (QuickTimeImporter, FieldsInTheirOrder)
{
    auto source = attributeFor (writeMovie ("fields.mov", 5, true), ImporterMediaTypeMovie);

    for (const auto order : { LowerField, UpperField })
    {
        source.fieldSeparation = order;
        QuickTimeImporter movie;
        ASSERT_TRUE (movie.initWithMedia (source));
        EXPECT_EQ (movie._mediaAttribute.duration, 10);

        // Each of the 5 frames gives two fields, so 13 wraps to field 3, the second one of frame
        // 1.
        for (const long field : { 7, 6, 0, 1, 13 })
        {
            // The upper field comes first with UpperField and second with LowerField, and its rows
            // are the ones that are 2 brighter. Field 7 belongs to frame 3, so it reads 12 with
            // UpperField and 14 with LowerField.
            const bool isUpper = (field % 2 == 0) == (order == UpperField);
            EXPECT_EQ (greyOf (movie, field), field % 10 / 2 * 4 + (isUpper ? 2 : 0)) << order << " " << field;
            // Pixel 47 lies in row 5 and pixel 0 in row 0, which belong to different fields. They
            // are equal only if the rows of the other field have been filled from the one shown.
            EXPECT_EQ (pixelOf (movie, field, 47) & 255, pixelOf (movie, field) & 255);
        }
    }

    // The lower field keeps rows 1 and 3. Row 0 has no neighbour above and copies row 1, and row 2
    // is the mean of rows 1 and 3 in each channel: (0xff + 0x01) / 2 = 0x80, and (0 + 1) / 2
    // becomes 0.
    uint32_t rows[] { 0x10203040, 0xff0000ff, 0, 0x01010101 };
    Canvas canvas (rows, 1, 4, (short) 32);
    LowerFieldedInterpolate (canvas);
    EXPECT_EQ (std::vector<uint32_t> (canvas.getFrameBuffer(), canvas.getFrameBuffer() + 4),
               (std::vector<uint32_t> { 0xff0000ff, 0xff0000ff, 0x80000080, 0x01010101 }));
    // The rows are loaded again because the first call changed the canvas. Now rows 0 and 2 stay,
    // row 1 becomes their mean, half of 0x10203040, and row 3 copies row 2.
    canvas.fromRaw (rows, 1, 4, 32);
    UpperFieldedInterpolate (canvas);
    EXPECT_EQ (std::vector<uint32_t> (canvas.getFrameBuffer(), canvas.getFrameBuffer() + 4),
               (std::vector<uint32_t> { 0x10203040, 0x08101820, 0, 0 }));
}

TEST (CGMImporter, FrameStreamsAndMoviesInContainers)
{
    const auto file = writeMovie ("packed.mov", 10);
    juce::MemoryOutputStream encoded;
    ASSERT_TRUE (EncodeCGMMovie (file.getFullPathName(), &encoded, 1024, true));

    MediaAttribute source;
    source.mediaType = ImporterMediaTypeMovie;
    source._usesQFFDescriptor = true;

    // Both rounds use the name "Clip.mov", once for a frame stream and once for the movie itself,
    // so the name cannot tell the importer which of the two it has.
    for (const bool isStream : { true, false })
    {
        source._qffDesc = inContainer (isStream ? std::make_unique<juce::MemoryInputStream> (encoded.getMemoryBlock(), true)
                                                : std::unique_ptr<juce::InputStream> (file.createInputStream()), "Clip.mov", true);
        CGMImporter movie;
        ASSERT_TRUE (movie.initWithMedia (source));
        EXPECT_EQ (movie._mediaAttribute.duration, 10);

        // The two kinds differ at -1: a stream shows its last frame, 36, and a movie shows 0.
        // Index 12 wraps to frame 2 in both.
        for (const long index : { 9, 2, 5, 12, -1 })
            EXPECT_NEAR (greyOf (movie, index), index < 0 ? (isStream ? 36 : 0) : index % 10 * 4, 1) << index;

        EXPECT_EQ (pixelOf (movie, 0) >> 24, 255u);

        if (! isStream)
            continue;

        // The cut is made in a copy of the attribute, so that the descriptor in source stays
        // whole.
        auto cut = source;
        cut._qffDesc.end -= 1000;
        EXPECT_FALSE (movie.initWithMedia (cut));

        // A size that no picture has
        juce::MemoryBlock huge (encoded.getData(), encoded.getDataSize());
        huge[15] = huge[19] = 0x7f;
        // The damaged stream is packed afresh, so the container around it is sound and the
        // importer itself has to notice the size.
        source._qffDesc = inContainer (std::make_unique<juce::MemoryInputStream> (huge, true), "Clip.mov", true);
        EXPECT_FALSE (movie.initWithMedia (source));
    }
}

// A window goes on with the picture before.
TEST (QuickTimeImporter, ASlowFrameIsShownWhenItHasCome)
{
    const auto movie = std::make_shared<QuickTimeImporter>();
    ASSERT_TRUE (movie->initWithMedia (attributeFor (writeMovie ("slow.mov", 30), ImporterMediaTypeMovie)));
    // From here to the end of the test this thread does not wait for a frame. The movie is opened
    // before that, and frame 1 is pumped for until it has come, so there is a known picture to go
    // on with.
    const media::Patience patience (media::Patience::in (0));
    EXPECT_TRUE (test::pumpUntil ([&] { return greyOf (*movie, 1) == 4; }));

    {
        const test::BusyDecoders others;
        // While the other decoders are busy, requests for frames 2 and 3 return at once with grey
        // 4, the picture of frame 1.
        EXPECT_EQ (greyOf (*movie, 2), 4);
        EXPECT_EQ (greyOf (*movie, 3), 4);
    }

    // Besides frame 3 this waits until no decoding is left behind, so that none runs on into the
    // next test.
    EXPECT_TRUE (test::pumpUntil ([&] { return greyOf (*movie, 3) == 12 && ! LeftBehind::isAny(); }));
}

// Thumbnails of the editor's rows show the same movie as its preview.
TEST (QuickTimeImporter, AThreadThatWaitsForASlowFrameHoldsUpNoWindow)
{
    // Holds each read inside readFrame until the test allows it to go on, which makes a frame as
    // slow as the test needs. The count tells that a read has begun.
    struct Slow : QuickTimeImporter
    {
        bool readFrame (Canvas& out, long frame) override
        {
            numRead += 1;
            mayGoOn.wait();
            return QuickTimeImporter::readFrame (out, frame);
        }

        std::atomic<int> numRead { 0 };
        // True makes the event stay signalled, so one signal frees all reads that wait and those
        // that come later.
        juce::WaitableEvent mayGoOn { true };
    };

    const auto movie = std::make_shared<Slow>();
    ASSERT_TRUE (movie->initWithMedia (attributeFor (writeMovie ("shared.mov", 30), ImporterMediaTypeMovie)));
    int grey = -1;
    std::thread thumbnail ([&]
    {
        // The condition stays false, so this thread is not told to give up and waits for its
        // frame.
        media::readersEndWhen = [] { return false; };
        grey = greyOf (*movie, 5);
    });
    // The window must ask only when the other thread is already stuck in its read, or the two
    // would not meet.
    EXPECT_TRUE (test::pumpUntil ([&] { return movie->numRead == 1; }));

    const media::Patience patience (media::Patience::in (0));
    juce::WaitableEvent isShown;
    bool hasWaited = false;
    // If the window were held up after all, this thread would give up after 10 seconds and free
    // the reads. The test then fails through hasWaited instead of hanging.
    std::thread decoder ([&]
    {
        hasWaited = ! isShown.wait (10000);
        movie->mayGoOn.signal();
    });
    // No picture has been shown before, so there is none to go on with and the canvas comes back
    // as 0.
    EXPECT_EQ (greyOf (*movie, 7), 0);
    isShown.signal();
    // hasWaited and grey are plain variables written by the threads, so they may be read only
    // after the joins.
    decoder.join();
    thumbnail.join();
    EXPECT_FALSE (hasWaited);
    EXPECT_EQ (grey, 20);

    // A layer that mixes frames, or two layers: what took long is there for both.
    EXPECT_TRUE (test::pumpUntil ([&] { return greyOf (*movie, 7) == 28 && ! LeftBehind::isAny(); }));
}

// The message thread waits for it, as when the user chooses the next thumbnail.
TEST (InTime, AThreadThatIsToldToEndLeavesItsDecoderBehind)
{
    std::atomic<bool> isUnwanted { false }, hasBegun { false }, mayEnd { false };
    std::shared_ptr<int> whole;
    std::shared_ptr<juce::Font> ended;    // nobody asks for it again, and it must be gone before the toolkit is
    // An optional, so that the busy decoders can be released at a chosen point before the end of
    // the test.
    std::optional<test::BusyDecoders> others (std::in_place);

    std::thread thread ([&]
    {
        media::readersEndWhen = [&] { return isUnwanted.load(); };
        whole = media::inTime<int> ("Whole", [] { juce::Thread::sleep (50); return std::make_shared<int> (1); });
        // This work goes on until mayEnd is set, and reports through hasBegun that it is running.
        // It refers to locals of the test, so it must be over before they go.
        ended = media::inTime<juce::Font> ("Endless", [&]
        {
            for (hasBegun = true; ! mayEnd;)
                juce::Thread::sleep (1);

            return std::make_shared<juce::Font> (12.0f);
        });
    });

    EXPECT_TRUE (test::pumpUntil ([&] { return hasBegun.load(); }));
    // Set only after the second piece of work has begun. The first has been delivered by then, so
    // the wish to end meets a decoder in the middle of its work.
    isUnwanted = true;
    // The thread can be joined although its decoder still runs, because mayEnd is not yet set.
    // That is why ended is null while whole has its value.
    thread.join();
    others.reset();
    EXPECT_NE (whole, nullptr) << "it waits as long as it takes, whoever else decodes";
    EXPECT_EQ (ended, nullptr);
    mayEnd = true;
    EXPECT_TRUE (test::pumpUntil ([] { return ! LeftBehind::isAny(); }));
}

TEST (QuickTimeImporter, ServesSeveralThreads)
{
    auto movie = std::make_shared<QuickTimeImporter>();
    ASSERT_TRUE (movie->initWithMedia (attributeFor (writeMovie ("threads.mov", 30), ImporterMediaTypeMovie)));
    std::atomic<int> wrong { 0 };
    std::vector<std::thread> threads;

    for (long t = 0; t < 4; ++t)
        threads.emplace_back ([&, t]
        {
            // 7 and 30 have no common divisor, so 60 steps take each thread through all 30 frames
            // twice, in jumps. The offset t x 11 starts the threads at different frames: thread 1
            // reads 11, 18, 25, 2 and so on.
            for (long i = 0; i < 60; ++i)
                if (const long frame = (i * 7 + t * 11) % 30; greyOf (*movie, frame) != frame * 4)
                    ++wrong;
        });

    for (auto& thread : threads)
        thread.join();

    EXPECT_EQ (wrong, 0);
}

// Whatever was asked for before: the same frame is the same picture.
TEST (InputChannel, OrderDoesNotMatter)
{
    auto movie = std::make_shared<QuickTimeImporter>();
    ASSERT_TRUE (movie->initWithMedia (attributeFor (writeMovie ("order.mov", 30), ImporterMediaTypeMovie)));

    for (const auto speed : { MovieSpeedVerySlow, MovieSpeedSlow, MovieSpeedNormal, MovieSpeedFast, MovieSpeedVeryFast })
        for (const float stretch : { 100.0f, 83.33f })
        {
            PlaybackSettings settings { .speed = speed, .stretch = stretch, .frameBlending = true, .crossDissolve = true,
                                        .dissolveFrames = 4 };
            std::map<long, std::vector<uint32_t>> pictures;

            const auto read = [&] (InputChannel& channel, long frame)
            {
                Canvas out (8, 6, (short) 32);
                channel.getFrameAtIndex (out, frame);
                return std::vector<uint32_t> (out.getFrameBuffer(), out.getFrameBuffer() + 48);
            };

            InputChannel channel;
            channel.setImporter (movie);
            channel.Initiallize (settings);
            // The number of output frames depends on speed and stretch, so the channel is set up
            // once to learn it and again with the end in place. outPoint is itself still used, so
            // total - 5 leaves 4 frames over, as many as the dissolve takes.
            settings.outPoint = channel.GetTotalFrmesForOutput() - 5;
            channel.Initiallize (settings);

            for (long frame = 0; frame <= settings.outPoint; ++frame)
                pictures[frame] = read (channel, frame);

            // A second channel on the same importer starts without the history of the first and is
            // then read backwards and in jumps. Anything it kept from an earlier frame that leaked
            // into a picture would show as a difference.
            InputChannel other;
            other.setImporter (movie);
            other.Initiallize (settings);

            for (long frame = settings.outPoint; frame >= 0; --frame)
                EXPECT_EQ (read (other, frame), pictures[frame]) << "backwards, speed " << speed << ", frame " << frame;

            for (long i = 0; i <= settings.outPoint; ++i)
            {
                // 7919 is prime, so each frame comes up once unless the number of frames is a
                // multiple of it.
                const long frame = i * 7919 % (settings.outPoint + 1);
                EXPECT_EQ (read (other, frame), pictures[frame]) << "at random, speed " << speed << ", frame " << frame;
            }
        }
}

TEST (ImageSequenceImporter, NumberedFiles)
{
    writePng ("shot_00007.png", 2, 1, { 0xff010203 });
    writePng ("shot_123.png", 3, 1, { 0xff040506 });
    const auto prefix = folder().getChildFile ("shot").getFullPathName();

    ImageSequenceImporter sequence;
    sequence.initialize (prefix, 200);
    const auto* canvas = sequence.importFrameAtIndex (7);
    ASSERT_NE (canvas, nullptr);
    EXPECT_EQ (canvas->getFrameBuffer()[1], 0xff010203u);
    // A number without a file gives null and not the picture read before.
    EXPECT_EQ (sequence.importFrameAtIndex (8), nullptr);

    // The first call found number 7 as 00007, padded to five digits. Set up with 2, the sequence
    // finds 123 under its own three digits.
    sequence.initialize (prefix, 200, 2);
    ASSERT_NE (canvas = sequence.importFrameAtIndex (123), nullptr);
    EXPECT_EQ (canvas->getWidth(), 3);
}

TEST (ImportManager, ReplacesTheFileOfASource)
{
    auto& manager = ImportManager::GetInstance();
    const auto movie = writeMovie ("new.MOV", 3), image = writePng ("new.PNG", 5, 5, { 0xffffffff });
    // There is nothing to replace yet under this number, and a replacement does not add a source.
    EXPECT_FALSE (manager.ReplaceImporter (50, movie.getFullPathName()));

    manager.AddImporter (50, std::make_shared<ImageImporter>());
    EXPECT_TRUE (manager.ReplaceImporter (50, movie.getFullPathName()));
    EXPECT_EQ (manager.GetImporter (50)->getTrimmedWidth(), 8);
    // A replacement that fails leaves the movie in place, so the width is still 8.
    EXPECT_FALSE (manager.ReplaceImporter (50, folder().getChildFile ("missing.mov").getFullPathName()));
    EXPECT_FALSE (manager.ReplaceImporter (50, folder().getChildFile ("text.txt").getFullPathName()));
    EXPECT_EQ (manager.GetImporter (50)->getTrimmedWidth(), 8);
    EXPECT_TRUE (manager.ReplaceImporter (50, image.getFullPathName()));
    EXPECT_EQ (manager.GetImporter (50)->getTrimmedWidth(), 5);
    // The manager is shared by the whole program, so source 50 would otherwise be met by later
    // tests.
    ImportManager::DestroyInstance();
}
