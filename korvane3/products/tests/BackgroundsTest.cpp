// The road of an animated background: from its installed volume to the finished movie.
#include "LineRoad.h"
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <korvane3/remixer/player/LoopedLayers.h>
#include <kit/ProductNumbers.h>
#include <mediagate/ImageExporter.h>
#include <motionstage/render/MovieRenderers.h>
#include <platform/desktop/Discs.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>

using Backgrounds = LineRoad;

// One item takes the whole way here: listed, its picture loaded, given settings, rendered and read
// back. The later renders go to the same folder, so their names depend on the files that the
// earlier ones left there.
TEST_F (Backgrounds, FromTheVolumeToTheMovie)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kSwoopets);
    const auto items = list (facade, "Swoopets Demo", "2");
    ASSERT_EQ (items->size(), 3);

    auto& item = *items->getUnchecked (1);
    const auto& data = *item.productData;
    EXPECT_EQ (data.getItemID(), "DB0102");
    EXPECT_EQ (data.keywords, "loop, silk, lights, warm, orange, warm drift");
    EXPECT_TRUE (juce::File (data.catalogFolder).existsAsFile()) << data.catalogFolder;

    item.getBatchImages()->loadImages (item);
    EXPECT_EQ (item.getBatchImages()->image.getBounds().toString(), "0 0 118 88");

    addSettings (facade, item);
    auto& settings = dynamic_cast<KvVideoItemSettings&> (*item.itemSettings);
    // The transparency becomes a second movie beside the first, with "_alpha" after the same name.
    settings.renderAlphaSeparately = true;
    EXPECT_EQ (render (facade, item, discOf (item)), "done");

    const juce::File written (facade.getItemRenderer()->GetOutputFilePath());
    // The clip on the disc is opened too, so that the finished pictures can be held against it.
    media::MovieReader movie (written), alpha (written.getSiblingFile ("DB0102_alpha.mov")),
        source (discOf (item).getChildFile ("Source/DB0102.mov"));

    for (auto* each : { &movie, &alpha })
    {
        EXPECT_EQ (each->info().width, 720);
        EXPECT_EQ (each->info().height, 480);
        EXPECT_EQ (each->info().frames, 90);
        EXPECT_NEAR (each->info().frameRate, 29.97, 0.001);
    }

    // The canvas cuts three rows off at the top and at the bottom. The clip is opaque.
    for (const int frame : { 0, 45, 89 })
    {
        // The source has 486 rows and the movie 480, so three are cut off at each end: (486 - 480)
        // / 2 = 3. Row 0 of the movie is row 3 of the clip.
        test::Picture picture (720, 480), opacity (720, 480), original (720, 486);
        ASSERT_TRUE (movie.frame (frame, picture.view()) && alpha.frame (frame, opacity.view()) && source.frame (frame, original.view()));
        double difference = 0;

        // The green channel is enough to find a shifted row or a wrong frame. Each value is cast
        // to int before the subtraction, since unsigned ones would wrap round below zero.
        for (int y = 0; y < 480; ++y)
            for (int x = 0; x < 720; ++x)
                difference += std::abs ((int) (picture.at (x, y) >> 8 & 255) - (int) (original.at (x, y + 3) >> 8 & 255));

        // The mean may differ by less than one step of 255, which leaves room for rounding in the
        // colours.
        EXPECT_LT (difference / (720 * 480), 1) << frame;
        EXPECT_EQ (opacity.at (360, 240), 0xffffffff) << frame;
    }

    // The item is as it was, and can be rendered again, under another name.
    EXPECT_EQ (settings.composition->GetLayerAt (0)->outPoint, 89);
    settings.renderAlphaSeparately = false;
    // The out point is the last frame shown, not the one after it: 0 to 9 makes the 10 frames
    // expected below.
    settings.outPoint = 9;
    EXPECT_EQ (render (facade, item, discOf (item)), "done");
    const juce::File second (facade.getItemRenderer()->GetOutputFilePath());
    EXPECT_EQ (second.getFileName(), "DB0102_1.mov");
    EXPECT_EQ (media::MovieReader (second).info().frames, 10);

    // DB0102.mov and DB0102_1.mov are both taken by now, though DB0102_1_alpha.mov is free. A
    // number counts as free only if it is so for the film and its matte, so both become number 2.
    item.outputSettings->saveName = "DB0102";
    settings.renderAlphaSeparately = true;
    EXPECT_EQ (render (facade, item, discOf (item)), "done");
    EXPECT_TRUE (written.getSiblingFile ("DB0102_2.mov").exists() && written.getSiblingFile ("DB0102_2_alpha.mov").exists())
        << "seen to belong together";

    // With the animation off, only the matte is rendered. It takes the name DB0102_1 as given,
    // although a film of that name exists, because the matte belongs to that film.
    settings.renderAnimation = false;    // the transparency of an earlier film
    item.outputSettings->saveName = "DB0102_1";
    EXPECT_EQ (render (facade, item, discOf (item)), "done");
    EXPECT_TRUE (written.getSiblingFile ("DB0102_1_alpha.mov").exists());
    // This goes back on before the last render, which has to look for the clip itself.
    settings.renderAnimation = true;

    // Another disc doesn't have the clip.
    EXPECT_EQ (render (facade, item, written.getParentDirectory()), "Rendering failed. Its source DB0102.mov is missing.");
}

// A film can take hours, and its matte is as large. Of a sequence each picture counts.
TEST_F (Backgrounds, KeepWhatIsWholeWhenTheDriveRunsFull)
{
    // A queue that fills the drive at a chosen moment of the render. It hangs on the messages that
    // the renderer sends its progress handler, so no timing is needed.
    struct FillingQueue : Queue
    {
        void setLeftMessage (const juce::String& text, int) override
        {
            // The left message names what is being written. An ending of "_alpha" means that the
            // film is done and its matte has begun.
            if (text.endsWith ("_alpha"))
                full.emplace();
        }

        void setProgress (double value, int) override
        {
            // Of 90 pictures some 18 are written at 0.2, well above the 10 that the test asks for.
            // Progress is reported again and again, and without the check of full each further
            // call would replace the FullDrive.
            if (isSequence && value > 0.2 && ! full)
                full.emplace();
        }

        bool isSequence = false;
        // Empty until the drive is filled. It goes with its queue at the end of a pass, so the
        // next pass begins without it.
        std::optional<FullDrive> full;
    };

    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kSwoopets);
    const auto items = list (facade, "Swoopets Demo", "2");
    auto& item = *items->getFirst();
    addSettings (facade, item);
    const auto folder = test::temporaryFolder().getChildFile ("films");
    ASSERT_TRUE (folder.createDirectory());
    auto& output = dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings);
    output.saveLocation = folder.getFullPathName();

    // The first pass is a film with a matte, the second a sequence of pictures without one. Both
    // save into the same folder, which is counted after the loop.
    for (const bool isSequence : { false, true })
    {
        SCOPED_TRACE (isSequence);
        FillingQueue queue;
        queue.isSequence = isSequence;
        // The dot in the film's name is there on purpose: ".5" must not be taken for an extension
        // and replaced by ".mov".
        output.saveName = isSequence ? "Frames" : "Sale 12.5";
        output.setFormat (isSequence ? kFormatPng : kFormatQuickTime);
        dynamic_cast<KvVideoItemSettings&> (*item.itemSettings).renderAlphaSeparately = ! isSequence;
        auto& renderer = *facade.getItemRenderer();
        renderer.setProgressBarHandler (&queue);
        renderer.setRootPathOnly (discOf (item).getFullPathName());
        ASSERT_TRUE (renderer.renderItem (item));
        EXPECT_TRUE (test::pumpUntil ([&] { return queue.outcome.isNotEmpty(); }));
        // If full is still empty, the render ended without having met the full drive, and its
        // outcome would prove nothing.
        EXPECT_TRUE (queue.full && queue.outcome.endsWith (" What was complete before stays.")) << queue.outcome;
    }

    // The two are the film and the folder of pictures. The matte that was cut short is gone.
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 2);
    EXPECT_EQ (media::MovieReader (folder.getChildFile ("Sale 12.5.mov")).info().frames, 90);
    const auto pictures = folder.getChildFile ("Frames").findChildFiles (juce::File::findFiles, false);
    EXPECT_GT (pictures.size(), 10);

    // A picture that was half written when the space ran out would fail to load here.
    for (const auto& picture : pictures)
        EXPECT_TRUE (juce::ImageFileFormat::loadFrom (picture).isValid()) << picture.getFileName();
}

// After a while the user sees them, and each is whole: "Cancel" takes none away.
TEST_F (Backgrounds, OfALongSequenceStayWhenItIsCancelled)
{
    // The exporter hides its pictures for a time. Zero shows them at once, so the test needn't
    // render for long, and the setter puts the old value back when the test ends.
    const juce::ScopedValueSetter<juce::uint32> isLong (ImageExporter::hiddenForMs, 0);
    auto& facade = facadeOf (kSwoopets);
    auto& renderer = *facade.getItemRenderer();
    const auto items = list (facade, "Swoopets Demo", "2");
    auto& item = *items->getFirst();
    addSettings (facade, item);
    const auto folder = test::temporaryFolder().getChildFile ("films"), frames = folder.getChildFile ("Frames");
    ASSERT_TRUE (folder.createDirectory());
    auto& output = dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings);
    auto& settings = dynamic_cast<KvVideoItemSettings&> (*item.itemSettings);
    output.saveLocation = folder.getFullPathName();
    output.saveName = "Frames";
    output.setFormat (kFormatPng);
    settings.renderAlphaSeparately = true;

    Queue queue;
    renderer.setProgressBarHandler (&queue);
    renderer.setRootPathOnly (discOf (item).getFullPathName());
    ASSERT_TRUE (renderer.renderItem (item));
    // The cancel must come after some pictures can be seen and before the sequence is finished, so
    // the test waits for the sixth file.
    EXPECT_TRUE (test::pumpUntil ([&] { return frames.getNumberOfChildFiles (juce::File::findFiles) > 5; }));
    renderer.CancelledRendering();
    EXPECT_GT (frames.getNumberOfChildFiles (juce::File::findFiles), 5);
    // One entry means the folder of pictures alone: nothing temporary and no separate folder for
    // the alphas is left beside it.
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 1);

    // The same name once more. The cancelled folder still holds pictures, so the new sequence must
    // go to Frames_1 and not mix with them.
    output.saveName = "Frames";
    settings.outPoint = 9;
    EXPECT_EQ (render (facade, item, discOf (item)), "done");
    EXPECT_EQ (renderer.GetOutputFilePath(), folder.getChildFile ("Frames_1").getFullPathName());
    // Ten frames, 0 to 9, with a picture and an alpha for each make 20 files.
    EXPECT_EQ (folder.getChildFile ("Frames_1").getNumberOfChildFiles (juce::File::findFiles), 20) << "with their alphas";
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 2);
}

// Only backgrounds go round: a short cut that is slowed down has nothing of its first picture in its last one.
TEST_F (Backgrounds, ALoopGoesOnWhereItBeginsAndACutEnds)
{
    constexpr int frames = 10;

    // The same clip is made for both lines, so a difference in the last picture can come only from
    // the line.
    for (const auto& [line, volume] : { std::pair (kSwoopets, "Swoopets Demo"), { kSnapreel, "Snapreel Demo" } })
    {
        SCOPED_TRACE (volume);
        auto& facade = facadeOf (line);
        // The record is changed below, so the test works on a copy of the listed item.
        const auto item = list (facade, volume, "2")->getFirst()->createCopy();
        auto& clip = dynamic_cast<KvVideoProductData&> (*item->productData);
        // The length is set before addSettings, so that the settings are made for a clip of ten
        // frames.
        clip.frames = frames;
        addSettings (facade, *item);
        auto& settings = dynamic_cast<KvVideoItemSettings&> (*item->itemSettings);
        // At 200 percent the 10 frames fill 20, and the last of them falls halfway between source
        // frame 9 and the one that follows it.
        settings.setStretch (200, &clip);
        settings.hasFrameBlending = true;

        const auto disc = test::temporaryFolder().getChildFile ("disc");
        const auto [folder, name] = clip.getSourceFile();
        // Frame 0 is light and the others are black, so light in the last picture can come only
        // from the first.
        writeMovie (disc.getChildFile (folder).getChildFile (name), clip.width, clip.height, frames,
                    [] (int, int frame) { return grey (frame == 0 ? 250 : 0); });
        ASSERT_EQ (render (facade, *item, disc), "done");
        // A loop goes on with frame 0, so its last picture is the mean of 0 and 250, which is 125.
        // After a cut nothing follows, and it stays at 0. Two steps are left for rounding.
        EXPECT_NEAR (pixelOf (facade.getItemRenderer()->GetOutputFilePath(), -1, 100).getRed(), line == kSwoopets ? 125 : 0, 2);
    }
}

// LoopedLayers changes the layers of a composition for as long as it plays them. An item saved in
// that state must still load with its clip whole.
TEST_F (Backgrounds, AreWholeAgainWhenTheSessionEndedWhileTheyPlayed)
{
    const auto item = list (facadeOf (kSwoopets), "Swoopets Demo", "2")->getFirst()->createCopy();
    addSettings (facadeOf (kSwoopets), *item);
    auto& played = dynamic_cast<KvVideoItemSettings&> (*item->itemSettings);
    played.inPoint = 30;
    played.outPoint = 59;
    played.hasCrossDissolve = true;

    // The item is saved and loaded while playing is alive. The layers are put back only after the
    // return value has been made, so the stored text comes from the time of playing.
    const auto loaded = [&]
    {
        const LoopedLayers playing (played);
        return saveAndLoad (*item);
    }();
    const auto& settings = dynamic_cast<const KvVideoItemSettings&> (*loaded->itemSettings);
    const auto& clip = *settings.composition->GetLayerAt (0);
    // The chosen range of 30 to 59 belongs to the settings and is kept, while the layer has its
    // full 0 to 89 again.
    EXPECT_EQ (settings.inPoint, 30);
    EXPECT_EQ (clip.inPoint, 0);
    EXPECT_EQ (clip.outPoint, 89);
    EXPECT_FALSE (clip.crossDissolve);
}

// Its clips may have a sound effect of another line, which the queue has copied from its disc.
TEST_F (Backgrounds, HighDefinitionClipsBringTheirSound)
{
    // The keys name the columns in the order in which the rows below give their values. A row for
    // the clips therefore has eleven values, the last of them for audio_file.
    KorvaneDB::SetProductKeys (kNoisewell, { "id", "name", "contentType", "song_length" });
    KorvaneDB::SetProductKeys (kSwoopetsHD, { "id", "name", "type", "description", "frames", "originalfps", "resx", "resy", "resolution",
                                              "contentType", "audio_file" });
    const auto effects = addCategory (addVolume (kNoisewell, "Noisewell II"), "Air", { { "discId", "NWX_D01" } });
    // What addItem returns is the number by which a clip's row refers to its sound.
    const auto wind = addItem (effects, { "WIND", "Wind", "1", "0.1" });
    const auto clips = addCategory (addVolume (kSwoopetsHD, "Clouds"), "Loops", { { "parentId", "Source" }, { "discId", "DEMO_LWL_D01" } });
    addItem (clips, { "LW0101", "Blue Hour", "1", "", "60", "29.97", "", "", "hd", "1", juce::String (wind) });
    addItem (clips, { "LW0102", "Soft Linen", "1", "", "60", "29.97", "720", "486", "", "1", "" });
    const auto breeze = addItem (addCategory (addVolume (kNoisewell, "Noisewell V"), "Air", { { "discId", "NWX_D05" } }),
                                 { "WIND", "Breeze", "1", "0.1" });    // called like the other
    // This clip has the same id as the first one, and its sound is also called WIND, but from
    // another volume and disc. Neither id tells them apart.
    addItem (clips, { "LW0101", "Windy Hour", "1", "", "60", "29.97", "", "", "hd", "1", juce::String (breeze) });

    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kSwoopetsHD);
    auto items = list (facade, "Clouds", "1");
    ASSERT_EQ (items->size(), 3);

    for (auto* item : *items)
        addSettings (facade, *item);

    const auto* sound = items->getFirst()->productData->getSound (0);
    ASSERT_NE (sound, nullptr);
    EXPECT_EQ (sound->getItemID(), "WIND");

    // Gives the copy's place for a sound with another id and disc, all else being equal.
    const auto copyOf = [&] (const char* item, const char* disc)
    {
        const auto other = sound->createCopy();
        other->itemId = item;
        other->discId = disc;
        return SoundCopies::getCopyOf (*other);
    };
    // Joined without a separator, both pairs would read WINDNWX_D01 and share one copy.
    EXPECT_NE (copyOf ("WIND", "NWX_D01"), copyOf ("WINDNWX", "_D01"));
    EXPECT_EQ (items->getUnchecked (1)->productData->getNumberOfSounds(), 0);

    // Batch lists keep the sound and the length.
    juce::MemoryOutputStream stored;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (*items, stored));
    // The stream reads from the memory of stored without copying it, so stored must live as long
    // as the stream, which is read a second time near the end.
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    KvBatchItems read;
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (read, in));
    ASSERT_EQ (read.size(), 3);
    // 60 frames at 29.97 a second last two seconds.
    EXPECT_EQ (read.getFirst()->productData->getSongLengthInDisplayFormat(), "00:02:00");
    sound = read.getFirst()->productData->getSound (0);
    ASSERT_NE (sound, nullptr);

    SoundCopies copies;
    // It is held by a pointer so that it can end before copies does, while the copies are still
    // needed.
    auto leftBehind = std::make_unique<SoundCopies>();    // of a render before, which ends while this one works
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("NWX_D01");
    {
        // One answer serves both calls of gather: the first makes the disc appear, and the second
        // finds it there. The file holds 96000 stereo samples at 48000 a second, hence two
        // seconds.
        test::ModalAnswers answers { { [&] (auto& dialog)    // the queue asks for the disc
        {
            EXPECT_TRUE (disc.getChildFile ("Air").createDirectory());
            const std::vector<juce::int16> samples (2 * 96000, 1234);
            media::SoundWriter writer (disc.getChildFile ("Air/WIND.wav"), false, 48000, 16, 2);
            writer.write (samples.data(), 96000);
            writer.close();
            test::ModalAnswers::click ("Ok") (dialog);
        } } };
        EXPECT_TRUE (leftBehind->gather (read) && copies.gather (read));
    }
    // The disc of Noisewell V isn't provided. That doesn't stop the queue: gather still returns
    // true, and a notice names what is lacking.
    EXPECT_TRUE (leftBehind->getNotices().joinIntoString ({}).startsWith ("Sound effects of Noisewell V Disc "));
    // The end of the older object must not take away the files that copies has gathered. With the
    // disc deleted as well, the renders below can have the sound only from there.
    leftBehind.reset();
    disc.deleteRecursively();    // it may leave the drive

    for (auto* item : read)
    {
        item->outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
        auto& settings = dynamic_cast<KvVideoItemSettings&> (*item->itemSettings);
        settings.outPoint = 9;
        settings.audioSampleRate = 2'000'000;    // a stranger's list can name any numbers: a block of these has more bits than can be counted
        settings.audioBitsPerChannel = 32181;
        EXPECT_EQ (render (facade, *item, getDemoDiscs().getChildFile ("DEMO_LWL_D01")), "done");
        const media::MovieReader movie (juce::File (facade.getItemRenderer()->GetOutputFilePath()));
        // All three come out in high definition, also the one whose row says 720 by 486.
        EXPECT_EQ (movie.info().width, 1920);
        EXPECT_EQ (movie.info().frames, 10);
        // The second clip has no sound, and that of the third was not to be had. The third must
        // stay silent and not take the other WIND.
        EXPECT_EQ (movie.info().hasSound, item == read.getFirst());
    }

    // Any volume can say that its sounds lie on a drive of the user's.
    const juce::File drive ("/dev/shm");
    KvBatchItems again;
    // The stream was read to its end before, so it goes back to the start and gives a second list
    // that has not been gathered.
    ASSERT_TRUE (in.setPosition (0) && KvBatchItemDS::readBatchFromFile (again, in));

    // The case needs a folder that is a mount point of its own. The check comes before the link is
    // made, so a skipped test leaves none behind.
    if (desktop::mountPoint (drive) != drive)
        GTEST_SKIP() << "No second drive";

    // The link stands where the disc was, so the name of the disc now leads to another drive. The
    // user denies that it is the disc, and gather must go on without its sounds.
    ASSERT_TRUE (drive.createSymbolicLink (disc, true));
    const test::ModalAnswers user ({ test::saying ("you have a drive of that name", "No") });
    EXPECT_TRUE (SoundCopies().gather (again));
    EXPECT_TRUE (disc.deleteFile());
}

// What one more line needs: its record, its rows and its volume.
TEST_F (Backgrounds, ASecondLineRendersInBothOfItsResolutions)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kLivewalls);
    const auto items = list (facade, "Livewalls Demo", "1");
    ASSERT_EQ (items->size(), 2);

    // The sizes are in the order of the list: first the high definition item, then the standard
    // one.
    struct { int width, height; } expected[] { { 1920, 1080 }, { 720, 480 } };

    for (int i = 0; i < 2; ++i)
    {
        auto& item = *items->getUnchecked (i);
        addSettings (facade, item);
        // The second item gets an out point 30 frames past its end. The movie must stop with the
        // clip, so both have 60 frames.
        dynamic_cast<KvVideoItemSettings&> (*item.itemSettings).outPoint += (float) i * 30;    // a list can name frames that aren't there
        EXPECT_EQ (render (facade, item, discOf (item)), "done");
        const media::MovieReader movie (juce::File (facade.getItemRenderer()->GetOutputFilePath()));
        EXPECT_EQ (movie.info().width, expected[i].width);
        EXPECT_EQ (movie.info().height, expected[i].height);
        EXPECT_EQ (movie.info().frames, 60);
    }

    // A cancelled render leaves nothing behind.
    auto& item = *items->getFirst();
    auto& renderer = *facade.getItemRenderer();
    Queue queue;
    renderer.setProgressBarHandler (&queue);
    renderer.setRootPathOnly (discOf (item).getFullPathName());
    item.outputSettings->saveName = "cancelled";
    const auto output = juce::File (item.outputSettings->saveLocation).getChildFile ("cancelled.mov");
    ASSERT_TRUE (renderer.renderItem (item));
    // Progress above zero means that frames are being written, so the cancel has something to take
    // away.
    EXPECT_TRUE (test::pumpUntil ([&] { return queue.progress > 0; }));
    renderer.CancelledRendering();
    // The pattern also finds a file with a number, a suffix or another extension after the name.
    EXPECT_EQ (output.getParentDirectory().getNumberOfChildFiles (juce::File::findFilesAndDirectories, "cancelled*"), 0);
    // The user knows that he cancelled, so the queue is told no outcome.
    EXPECT_EQ (queue.outcome, "");
}

// Who keeps two computers alike may have the program open on both.
TEST_F (Backgrounds, AddedHereLeaveTheDefaultsThatAnotherComputerHasSaved)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kLivewalls);
    const auto items = list (facade, "Livewalls Demo", "1");
    ASSERT_EQ (items->size(), 2);
    auto &hd = *items->getFirst(), &sd = *items->getLast();
    addSettings (facade, hd);
    const auto widthOf = [] (const ItemProductSettings& defaults)
    {
        return dynamic_cast<KvVideoItemSettings&> (*defaults.itemSettings).composition->width;
    };

    auto& preferences = *KvUserPreferences::getInstance();
    const auto file = KvUserPreferences::preferenceFile();
    // 1234 is no width in use, so it can be found in the text of the file without touching another
    // value.
    dynamic_cast<KvVideoItemSettings&> (*hd.itemSettings).composition->width = 1234;
    preferences.setDefaultSettingsForProduct (hd);
    // This plays the other computer: the file now says 1235, while the preferences in memory still
    // hold 1234.
    ASSERT_TRUE (file.replaceWithText (file.loadFileAsString().replace ("\"1234\"", "\"1235\"")));

    // The two resolutions have defaults of their own, so the standard item gets 720 and not the
    // width just set for high definition.
    EXPECT_EQ (widthOf (*preferences.getDefaultSettingsForProduct (kLivewalls, sd)), 720);
    // Writing must not put the 1234 from memory over the newer value in the file. Loading
    // afterwards shows what was really written.
    ASSERT_TRUE (preferences.WritePreferencesToFile() && preferences.loadPreferencesFromXmlFile (file));
    EXPECT_EQ (widthOf (*preferences.getDefaultSettingsForProduct (kLivewalls, hd)), 1235);
    // Later tests would otherwise start with the width of 1235.
    file.deleteFile();
}

// After some frames the drive takes no more.
struct RendererOnNetworkDrive : PassRenderer
{
    struct Engine : SWOutputRenderer
    {
        // The render thread calls finish and counts in frames. It has to stop here, before this
        // part of the object is gone; in the base destructor it would be too late.
        ~Engine() override    { StopRendering(); }

        void finish (Canvas& frame) const override
        {
            // The fifth frame silences the drive. The comparison is with 5 exactly, so once the
            // test lets the drive answer again, the sixth and later frames don't silence it anew.
            test::isDriveSilent = test::isDriveSilent || ++frames == 5;
            test::waitForDrive();
            SWOutputRenderer::finish (frame);
        }

        // The count changes inside finish, which is const.
        mutable int frames = 0;
    };

    std::unique_ptr<OutputRenderer> makeRenderer() const override    { return std::make_unique<Engine>(); }
};

TEST_F (Backgrounds, ACancelledRenderEndsWithoutTheUserWhenItsDriveAnswersAgain)
{
    // Keeps the latest message, by which the test knows what the renderer is waiting for. It is
    // declared outside the inner block and so outlives the renderer that reports to it.
    struct : Queue
    {
        void setLeftMessage (const juce::String& text, int) override    { step = text; }
        juce::String step;
    } queue;

    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kSwoopets);
    const auto items = list (facade, "Swoopets Demo", "2");
    auto& item = *items->getFirst();
    addSettings (facade, item);
    const auto drive = test::temporaryFolder().getChildFile ("Network drive");
    ASSERT_TRUE (drive.createDirectory());
    item.outputSettings->saveLocation = drive.getFullPathName();
    // The number of sources before the render. Coming back to it later proves that the render has
    // let go of its own.
    const auto sources = Project::GetInstance().GetAllSources().size();

    {
        // The renderer is destroyed at the end of this block while its drive is still silent.
        // Neither the cancel nor the destructor may wait for the drive, or the test would hang
        // here.
        RendererOnNetworkDrive renderer;
        renderer.setProgressBarHandler (&queue);
        renderer.setRootPathOnly (discOf (item).getFullPathName());
        ASSERT_TRUE (renderer.renderItem (item));
        EXPECT_TRUE (test::pumpUntil ([&] { return queue.step.startsWith ("Waiting for the drive of "); }));
        renderer.CancelledRendering();
        EXPECT_TRUE (renderer.getNotice().contains ("Network drive doesn't answer.")) << renderer.getNotice();
    }

    EXPECT_GT (Project::GetInstance().GetAllSources().size(), sources);    // its thread uses them still
    // With the drive back, the thread that was left behind must end by itself, give up its sources
    // and remove its unfinished file.
    test::isDriveSilent = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return Project::GetInstance().GetAllSources().size() == sources; }));
    EXPECT_EQ (drive.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);
    EXPECT_EQ (queue.outcome, "");
}

// The window is free meanwhile, whatever the media are.
TEST_F (Backgrounds, TheQueuesThreadOpensTheMediaOfARender)
{
    // Counts how often the media are opened and can hold the opening for as long as the test
    // wants.
    struct Renderer : PassRenderer
    {
        bool bindMedia (const KvVideoProductData& clip, const KvVideoItemSettings& settings, Composition& copy) override
        {
            // The count goes up before the waiting starts, so the test can tell that the thread is
            // inside this method.
            for (++timesOpened; isSlow;)
                juce::Thread::sleep (1);

            return PassRenderer::bindMedia (clip, settings, copy);
        }

        // Both are atomic because the preparing thread and the test's own thread use them at the
        // same time.
        std::atomic<int> timesOpened { 0 };
        std::atomic<bool> isSlow { false };
    };

    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kSwoopets);
    const auto items = list (facade, "Swoopets Demo", "2");
    auto& item = *items->getFirst();
    addSettings (facade, item);
    const auto sources = Project::GetInstance().GetAllSources().size();
    std::ignore = KvUserPreferences::getInstance();    // as the program has made them
    Queue queue;
    Renderer renderer;
    renderer.setProgressBarHandler (&queue);
    renderer.setRootPathOnly (discOf (item).getFullPathName());

    // The preparation is finished before renderItem is called. The count of 1 after the render
    // shows that the prepared media were used and not opened again.
    std::thread ([&] { renderer.prepareItem (item); }).join();
    EXPECT_TRUE (renderer.renderItem (item));
    EXPECT_TRUE (test::pumpUntil ([&] { return queue.outcome == "done"; }, 60000));
    EXPECT_EQ (renderer.timesOpened, 1);

    // Cancelled while they are opened, and again once the thread has ended
    renderer.isSlow = true;
    std::thread thread ([&] { renderer.prepareItem (item); });
    // From here on the thread is held in bindMedia. The cancel must return without waiting for it,
    // since isSlow is cleared only afterwards.
    EXPECT_TRUE (test::pumpUntil ([&] { return renderer.timesOpened == 2; }));
    renderer.CancelledRendering();
    renderer.isSlow = false;
    thread.join();
    // The second cancel finds the thread ended, and must release whatever it still prepared after
    // the first one.
    renderer.CancelledRendering();
    EXPECT_EQ (Project::GetInstance().GetAllSources().size(), sources);
    // The one file is the movie of the first render; the cancelled preparation added none.
    EXPECT_EQ (juce::File (item.outputSettings->saveLocation).getNumberOfChildFiles (juce::File::findFilesAndDirectories), 1);
}

// The upper field comes first. A bar moves by four pixels from field to field.
static void writeInterlaced (const juce::File& file, int width, int height, int frames)
{
    media::MovieWriter::Format format;
    // Run-length coding keeps the edges of the bar and the single rows as they are drawn.
    format.codec.codec = juce::ByteOrder::bigEndianInt ("rle ");
    format.width = width;
    format.height = height;
    format.frameRate = 29.97f;
    format.fields = media::Fields::upper;
    media::MovieWriter writer (file, format);

    for (int frame = 0; frame < frames; ++frame)
    {
        test::Picture picture (width, height);

        // Even rows are the first field and odd rows the second. In frame 5 the bar covers x 40 to
        // 43 on even rows, as 2 * 5 = 10, and x 44 to 47 on odd ones.
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                picture.at (x, y) = grey (x / 4 == 2 * frame + y % 2 ? 255 : 0);

        writer.addFrame (picture.view());
    }

    // The movie has to be complete before a render opens it.
    writer.close();
}

// The cut of three rows turns the fields round: row 200 of the output lies over row 203 of the
// clip, which is of the second field. For an output with the upper field first, copying rows would
// therefore show the later moment first.
TEST_F (Backgrounds, FieldsOfAClipAreShownInTheirTimeWhateverTheOrderOfTheOutput)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kSwoopets);
    const auto items = list (facade, "Swoopets Demo", "2");
    auto& item = *items->getUnchecked (1);
    const auto disc = test::temporaryFolder().getChildFile ("disc");
    ASSERT_TRUE (disc.getChildFile ("Source").createDirectory());
    writeInterlaced (disc.getChildFile ("Source/DB0102.mov"), 720, 486, 10);
    addSettings (facade, item);
    // The item's record speaks of a longer clip, so the range is cut to the ten frames that were
    // written.
    dynamic_cast<KvVideoItemSettings&> (*item.itemSettings).outPoint = 9;

    for (const auto order : { UpperField, LowerField })
    {
        dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings).engineSettings->_fieldOption = order;
        ASSERT_EQ (render (facade, item, disc), "done");
        const juce::File written (facade.getItemRenderer()->GetOutputFilePath());
        media::MovieReader movie (written);
        EXPECT_EQ (movie.info().fields, order == UpperField ? media::Fields::upper : media::Fields::lower);
        ASSERT_EQ (movie.info().frames, 10);

        for (const int frame : { 0, 5, 9 })
            for (const int field : { 0, 1 })
            {
                // For the upper field first, field 0 is looked for in row 200 and field 1 in row
                // 201; for the lower first it is the other way round. Frame 5, field 1 gives 4 *
                // 11 + 1 = 45, the second pixel of its bar.
                const int row = 200 + (order == UpperField ? field : 1 - field), bar = 4 * (2 * frame + field) + 1;
                EXPECT_GT (pixelOf (written, frame, bar, row).getRed(), 250) << order << " " << frame << " " << field;
                // Four pixels on is the place of the next field's bar. Light there would mean that
                // two moments were mixed or swapped.
                EXPECT_LT (pixelOf (written, frame, bar + 4, row).getRed(), 5);
            }
    }
}
