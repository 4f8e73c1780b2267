/*
 * Checks which source frames an InputChannel asks its importer for and how it mixes them, without
 * any media files. A fake importer paints the frame number as grey and notes each request, so a
 * result can be worked out by hand: a mix of frames 20 and 21 reads between 20 and 21. A channel
 * gets its importer first, then its settings through Initiallize, and is then asked for output
 * frames. The last test turns to the ImportManager and to who keeps an importer alive.
 */
#include <mediagate/ImportManager.h>
#include <mediagate/InputChannel.h>
#include <mediagate/SolidImporter.h>
#include <rasterdeck/Canvas.h>
#include <testkit/TestKit.h>

namespace
{
    // Frame i is opaque grey of the value i.
    class NumberedFrames : public Importer
    {
    public:
        // Sets the attributes that would otherwise come from opening a file, so the importer is
        // ready without initWithMedia.
        explicit NumberedFrames (int numFrames, int width = 4, int height = 4)
        {
            _mediaAttribute.duration = numFrames;
            _mediaAttribute.fps = 29.97f;
            _mediaAttribute.mediaType = ImporterMediaTypeMovie;
            setOriginalSize (width, height);
        }

        bool initWithMedia (const MediaAttribute&) override    { return true; }

        void getFrameAtIndex (Canvas& out, const FrameRequest& request) override
        {
            asked.push_back (request.index);
            // The number wraps at 256, so greys tell frames apart only in clips of up to 256
            // frames.
            out.Fill (0xff000000 | (uint32_t) (request.index & 255) * 0x010101);
        }

        // Requests in the order they came. The list is not emptied, so it covers the whole life of
        // the object.
        std::vector<long> asked;
    };

    struct Fixture
    {
        explicit Fixture (const PlaybackSettings& settings, int numFrames = 100) : frames (std::make_shared<NumberedFrames> (numFrames))
        {
            channel.setImporter (frames);
            channel.Initiallize (settings);
        }

        // Reads the last of the 16 pixels and also expects it to be opaque, so a mix that loses
        // alpha fails here.
        int greyAt (long frame)
        {
            Canvas out (4, 4, (short) 32);
            channel.getFrameAtIndex (out, frame);
            EXPECT_EQ (out.getFrameBuffer()[15] >> 24, 255u) << frame;
            return (int) (out.getFrameBuffer()[15] & 255);
        }

        std::shared_ptr<NumberedFrames> frames;
        InputChannel channel;
    };
}

TEST (InputChannel, FramesFreezeAndFields)
{
    Fixture f ({ .startFrame = 10, .inPoint = 10, .outPoint = 109 });
    Canvas untouched (4, 4, (short) 32);
    // A channel without an importer has to bear being asked for a frame.
    InputChannel().getFrameAtIndex (untouched, 3);

    for (const long frame : { 50, 10, 109, 11 })
        EXPECT_EQ (f.greyAt (frame), frame - 10);

    // 0 means no freezing, so frame 50 goes on showing 50 - 10 = 40. A freeze at 7 names a source
    // frame, without the shift by the start.
    f.channel.SetFreezeFrameNum (0);
    EXPECT_EQ (f.greyAt (50), 40);
    f.channel.SetFreezeFrameNum (7);
    EXPECT_EQ (f.greyAt (50), 7);
    f.channel.SetFreezeFrameNum (-1);

    f.channel.Initiallize ({ .startFrame = 10, .inPoint = 10, .outPoint = 109, .countsFields = true });
    // Two fields make one frame: (50 - 10) / 2 = 20.
    EXPECT_EQ (f.greyAt (50), 20);
}

// The last used frame of a loop is followed by the first, so it must show what lies before the first.
TEST (InputChannel, DissolveHidesTheSeam)
{
    Fixture f ({});
    // Frames 0 to 89 are used, and the 10 after them are left for the dissolve. Over frames 80 to
    // 89 the picture moves from frame f to frame f + 10, so 89 shows 99, the frame that comes
    // before 0 when the source loops.
    PlaybackSettings settings { .outPoint = 89, .crossDissolve = true, .dissolveFrames = 10 };
    f.channel.Initiallize (settings);
    EXPECT_EQ (f.greyAt (79), 79);
    EXPECT_EQ (f.greyAt (80), 80);
    EXPECT_EQ (f.greyAt (89), 99);
    // Frame 85 is 5 of 9 steps in, about 56 percent, so 85 and 95 mix to about 90.
    EXPECT_NEAR (f.greyAt (85), (85 * 44 + 95 * 56) / 100, 1);

    // No room: all frames are in use.
    settings.outPoint = 99;
    f.channel.Initiallize (settings);
    EXPECT_EQ (f.greyAt (99), 99);

    // It moves with the layer.
    settings.startFrame = settings.inPoint = 100;
    settings.outPoint = 189;
    f.channel.Initiallize (settings);
    EXPECT_EQ (f.greyAt (189), 99);

    // Slower: the same seam, twice as far.
    settings.speed = MovieSpeedSlow;
    // Frames 100 to 279 are 180, which at half speed are the same 90 source frames.
    settings.outPoint = 279;
    f.channel.Initiallize (settings);
    EXPECT_EQ (f.greyAt (279), 99);
}

TEST (InputChannel, DissolveOfAClipThatDoesNotLoop)
{
    // Nothing lies before frame 0, so the start is mixed with what follows the end. The distance
    // is the used length, 50: frame 0 shows 50, frame 5 is halfway through the 11 frames, and from
    // frame 10 on the clip is itself.
    Fixture atStart ({ .inPoint = 0, .outPoint = 49, .crossDissolve = true, .dissolveFrames = 11, .loopable = false });
    EXPECT_EQ (atStart.greyAt (0), 50);
    EXPECT_EQ (atStart.greyAt (5), (5 + 55) / 2);
    EXPECT_EQ (atStart.greyAt (10), 10);
    EXPECT_EQ (atStart.greyAt (49), 49);

    // Here nothing lies after the end, so the end is mixed with what comes before the start: 99
    // shows 49, and 94 is half 94 and half 44.
    Fixture atEnd ({ .inPoint = 50, .outPoint = 99, .crossDissolve = true, .dissolveFrames = 11, .loopable = false });
    EXPECT_EQ (atEnd.greyAt (50), 50);
    EXPECT_EQ (atEnd.greyAt (94), (94 + 44) / 2);
    EXPECT_EQ (atEnd.greyAt (99), 49);
}

TEST (InputChannel, BlendsNeighbours)
{
    Fixture f ({ .speed = MovieSpeedSlow, .frameBlending = true });
    EXPECT_EQ (f.greyAt (41), 21);      // 20 and 21, half each, rounded
    EXPECT_EQ (f.greyAt (40), 20);
    // Frame 40 falls on 20 exactly, yet 19 and 21 are read too. An even mix of them leaves the
    // grey at 20, so only this list shows it.
    EXPECT_EQ (f.frames->asked, (std::vector<long> { 20, 21, 19, 20, 21 }));
}

TEST (InputChannel, MatteChainFollows)
{
    Fixture f ({ .outPoint = 99 });
    auto matte = std::make_unique<InputChannel>();
    auto matteFrames = std::make_shared<NumberedFrames> (100, 2, 2);
    matte->setImporter (matteFrames);
    f.channel.setMatteImporter (std::move (matte));
    // The settings reach the matte as well: at double speed frame 30 asks it for its frame 60,
    // whose grey 60, 0x3c, becomes the alpha.
    f.channel.Initiallize ({ .outPoint = 99, .speed = MovieSpeedFast });

    Canvas out (4, 4, (short) 32);
    f.channel.getFrameAtIndex (out, 30);
    EXPECT_EQ (matteFrames->asked, std::vector<long> { 60 });
    EXPECT_EQ (out.getFrameBuffer()[5], 0x3cffffffu);       // centred, and the colours un-premultiplied: 60 x 255 / 60
    // The matte is 2 x 2 in the middle of 4 x 4, so it covers pixels 5, 6, 9 and 10. Pixel 0 lies
    // outside and is empty.
    EXPECT_EQ (out.getFrameBuffer()[0], 0u);

    f.channel.setResolution (50, 50, true);
    EXPECT_EQ (f.channel.getTrimmedWidth(), 2);
    EXPECT_EQ (matteFrames->getTrimmedWidth(), 1);

    // One colour is itself; only movies bring a background along.
    auto solid = std::make_shared<SolidImporter>();
    MediaAttribute red;
    red.mediaType = ImporterMediaTypeSolid;
    red.solidColor = juce::Colour (0xff640000);
    ASSERT_TRUE (solid->initWithMedia (red));
    f.channel.setImporter (solid);
    // The matte was halved with the channel, so both go back to full size before the picture is
    // taken.
    f.channel.setResolution (100, 100, true);
    f.channel.getFrameAtIndex (out, 30);
    EXPECT_EQ (out.getFrameBuffer()[5], 0x3c640000u);
}

TEST (ImportManager, SharesImporters)
{
    // Starts with an empty manager, whatever earlier tests have put in.
    ImportManager::DestroyInstance();
    auto& manager = ImportManager::GetInstance();

    MediaAttribute source;
    // The answer is null, but the source has been given its number, which is 1 or more.
    EXPECT_EQ (manager.GetImporter (source), nullptr);
    const int id = source.sourceId;
    EXPECT_GE (id, 1);

    auto frames = std::make_shared<NumberedFrames> (3);
    std::weak_ptr<Importer> alive = frames;
    EXPECT_EQ (manager.AddImporter (0, frames), nullptr);
    EXPECT_EQ (manager.AddImporter (id, frames), frames);
    // The number is taken, so the importer already there is returned and the new one is not used.
    EXPECT_EQ (manager.AddImporter (id, std::make_shared<NumberedFrames> (5)), frames);
    frames.reset();

    auto channel = manager.GetImporter (source);
    ASSERT_NE (channel, nullptr);
    channel->Initiallize ({});

    // A render that unloads its sources must not pull them away from others.
    manager.DeleteImporter (id);
    EXPECT_FALSE (manager.HasImporter (id));
    EXPECT_EQ (manager.GetImporter (id), nullptr);
    Canvas out (4, 4, (short) 32);
    channel->getFrameAtIndex (out, 2);
    EXPECT_EQ (out.getFrameBuffer()[0], 0xff020202u);
    // The test gave up its own pointer and the manager has dropped the source, so the channel is
    // the last owner and the importer has to go with it.
    channel.reset();
    EXPECT_TRUE (alive.expired());

    ImportManager::DestroyInstance();
    MediaAttribute next;
    manager.GetImporter (next);
    EXPECT_EQ (next.sourceId, id + 1);
}
