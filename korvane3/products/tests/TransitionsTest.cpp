// Sliding transitions, from the catalog to the files that an editor lays over two clips.
#include "CategoryRoad.h"
#include "WizardRoad.h"
#include <korvane3/batch/CheckBeforeRender.h>
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <motionstage/render/MovieRenderers.h>

using juce::File;
using Settings = KvSlidewispsSettings;

namespace
{
    // The cast to a reference throws std::bad_cast when the item carries settings of another kind,
    // so a wrong item ends the test there. An item fresh from listCategory is given its settings
    // by addSettings before this is called.
    Settings& settingsOf (KvBatchItemDS& item)    { return dynamic_cast<Settings&> (*item.itemSettings); }
    // Takes one of the positions Settings::transition, Settings::outgoing or Settings::incoming.
    // The layer still belongs to the composition, so the reference must not be kept beyond it.
    Layer& layerOf (KvBatchItemDS& item, int place)    { return *settingsOf (item).composition->GetLayerAt (place); }

    // Adds up the differences of red, green and blue, which gives 0 for equal colours and at most
    // 3 * 255 = 765. Alpha is left out, so a test that cares for transparency has to ask isOpaque
    // or isTransparent as well.
    int distance (juce::Colour a, juce::Colour b)
    {
        return std::abs (a.getRed() - b.getRed()) + std::abs (a.getGreen() - b.getGreen()) + std::abs (a.getBlue() - b.getBlue());
    }

    struct Transitions : LineRoad
    {
        static KvFacade& facade()                         { return facadeOf (kSlidewisps); }
        // Renders with the sources of the item's own disc. Tests that delete or damage a source
        // call render with the folder of a copy instead, so that the disc the others use stays
        // whole.
        static juce::String run (KvBatchItemDS& item)     { return render (facade(), item, discOf (item)); }

        // What the settings card shows.
        static File preview (KvBatchItemDS& item)
        {
            auto& composition = *settingsOf (item).composition;
            // The preview gets a copy of the output settings. Its name, missing sound, missing
            // fields and frame rate would otherwise stay in the item and show up in a later
            // render.
            const auto output = engineOf (item).CreateCopy();
            output->_outputFileName = outputOf (item, "_preview").getFullPathName();
            output->_fieldOption = NoField;
            output->_hasAudio = false;
            output->_fps = 29.97f;

            const auto renderer = MovieRenderer::create ((MovieRenderer::Mode) KvUserPreferences::getInstance()->general().renderMode);
            // The three calls are joined by && so that rendering starts only after the composition
            // was loaded and its range accepted. If one of them refuses, the expectation fails
            // here and not as a puzzling pixel later.
            EXPECT_TRUE (renderer->LoadComposition (&composition) && renderer->SetRenderingRange (0, (int) composition.duration)
                          && renderer->StartRendering (*output));
            // StartRendering returns before the film is done, so the messages are pumped until the
            // renderer is idle, for at most 60000 ms. Renderer and output are locals of this
            // function and have to live until then.
            EXPECT_TRUE (test::pumpUntil ([&] { return ! renderer->isRendering(); }, 60000));
            return output->_outputFileName;
        }
    };
}

TEST_F (Transitions, AreListedWithTheirSoundsAndPreviews)
{
    const auto clips = listCategory (kSlidewisps, "HD");
    ASSERT_EQ (clips->size(), 2);
    auto* pageOfClips = facade().getBrowserUI();

    // The choice counts from 1, and 3 stands for no sound at all, hence the empty name. The first
    // element spells out std::pair because the type of the braced ones after it is taken from
    // there.
    for (const auto& [choice, sound] : { std::pair (1, "NWX_Rise.ogg"), { 2, "NWX_Ping.ogg" }, { 3, "" } })
    {
        clips->getFirst()->productData->setSoundChoice (choice);
        const auto found = findPreview (*clips->getFirst());
        // The problem is glued to the file name so that a failure prints the reason. With no
        // problem the sum is the bare name, and both are checked in one comparison.
        EXPECT_EQ (found.movie.getFileName() + found.problem, "SW0101HD.mov");
        EXPECT_EQ (found.sound.getFileName(), sound);
        EXPECT_FALSE (found.loops);
    }

    // A sound by itself is a sound effect.
    const auto sounds = listCategory (kSlidewisps, "NWX");
    ASSERT_EQ (sounds->size(), 3);
    // The facade's browser page follows the last listing. The page of the clips was fetched before
    // this listing of sounds, and the two must differ.
    EXPECT_NE (facade().getBrowserUI(), pageOfClips);
    EXPECT_EQ (sounds->getFirst()->productData->productType, kNoisewell);
    EXPECT_EQ (findPreview (*sounds->getFirst()).movie.getFileName(), "NWX_Rise.ogg");
    EXPECT_TRUE (sounds->getFirst()->productData->isValidPath (discOf (*sounds->getFirst()).getFullPathName()));
    EXPECT_EQ (listCategory (kSlidewisps, ""), nullptr);
}

TEST_F (Transitions, ADoubleAlphaWipeIsPreviewedOverAAndB)
{
    // As the program's first start does
    ASSERT_TRUE (Utilities::getCurrentWorkingDirectory().getChildFile ("Shared/Product_Specific/Slidewisps")
                     .copyDirectoryTo (File (Utilities::getProductSpecificFolder()).getChildFile ("Slidewisps")));

    for (const bool isFromList : { false, true })
    {
        auto item = firstOf (kSlidewisps, "HD");
        // The first pass takes the item as it was made, the second sends it through a saved list.
        // The preview state, which is asked for below, thus has to be found again from what a list
        // stores.
        item = isFromList ? saveAndLoad (*item) : std::move (item);
        settingsOf (*item).setPreviewPath (*item->productData);
        ASSERT_EQ (settingsOf (*item).previewState, 1);
        useCanvas (settingsOf (*item), 320, 180);

        const auto movie = preview (*item);
        // Frame -1 is the last one. At the same spot the first frame shows A and the last one B,
        // and they have to differ by more than 40, or the tolerance of 10 in the next two checks
        // could not tell them apart.
        ASSERT_GT (distance (pixelOf (movie, 0, 30), pixelOf (movie, -1, 30)), 40);
        EXPECT_LT (distance (pixelOf (movie, 15, 30), pixelOf (movie, -1, 30)), 10);     // B behind the ribbon
        EXPECT_LT (distance (pixelOf (movie, 15, 290), pixelOf (movie, 0, 290)), 10);    // A ahead of it
        EXPECT_TRUE (pixelOf (movie, 15, 290).isOpaque());
        EXPECT_GT (pixelOf (movie, 15, 160).getRed(), 200);
    }
}

TEST_F (Transitions, ThumbnailsShowTheTransitionAlone)
{
    for (const auto* category : { "HD", "SD" })    // a double alpha wipe, and one that covers the screen
    {
        const auto item = firstOf (kSlidewisps, category);
        // Turning the layer moves it off the corner at (1, 1). A clip that was laid behind it
        // would then be seen there, even with the wipe that covers the whole screen when it lies
        // straight.
        layerOf (*item, Settings::transition).transformation.rotationZ.value = 45;
        item->imageChanged = true;
        updateThumbnail (*item);
        const auto& picture = item->getBatchImages()->image;
        EXPECT_FALSE (item->imageChanged);
        EXPECT_LT (picture.getPixelAt (1, 1).getBrightness(), 0.1f) << category;    // and neither A nor B behind it
        // The dark corner alone would also pass with an empty picture, so the middle has to show
        // something.
        EXPECT_GT (picture.getPixelAt (picture.getWidth() / 2, picture.getHeight() / 2).getBrightness(), 0.2f) << category;
    }
}

TEST_F (Transitions, AFullScreenWipeCutsWhereItCoversTheScreen)
{
    struct Case { double fps; float stretch; int cut, last; };

    // The clip has 120 frames and covers the screen at the 50th. At 29.97 fps the cut is 50 - 1 =
    // 49 and the last frame 119, counted from 0. At 60 fps the clip lasts two seconds, which are
    // 60 frames here, so both halve to 24 and 59. Stretched to 200 % they become 99 and 239.
    for (const auto& c : { Case { 29.97, 100, 49, 119 }, Case { 60, 100, 24, 59 }, Case { 29.97, 200, 99, 239 } })
    {
        const auto item = listCategory (kSlidewisps, "SD")->getFirst()->createCopy();
        // These numbers have to be in the clip before addSettings makes the composition. The later
        // setStretch is given no product data, so it could not learn them from there.
        auto& clip = dynamic_cast<KvSlidewispsProductData&> (*item->productData);
        clip.frames = 120;
        clip.fullScreenFrame = 50;
        clip.originalFps = c.fps;
        addSettings (facade(), *item);
        settingsOf (*item).setStretch (c.stretch, nullptr);

        const auto loaded = saveAndLoad (*item);
        EXPECT_EQ (settingsOf (*loaded).composition->height, 480);
        // A ends on the very frame on which B begins. Comparing the three points as one tuple
        // shows at once whether a gap, an overlap or a wrong length is to blame.
        EXPECT_EQ (std::tuple (layerOf (*loaded, Settings::outgoing).outPoint, layerOf (*loaded, Settings::incoming).inPoint,
                               layerOf (*loaded, Settings::incoming).outPoint),
                   std::tuple (c.cut, c.cut, c.last));
    }
}

TEST_F (Transitions, PictureAlphaAndMatteAreMaskedAlikeAndMakeACleanCut)
{
    const auto edited = firstOf (kSlidewisps, "HD", 2);
    useCanvas (settingsOf (*edited), 160, 90);
    settingsOf (*edited).renderAlphaSeparately = true;
    engineOf (*edited)._fieldOption = NoField;
    // The mask has the height of the middle lines.
    LayerUserData::of (layerOf (*edited, Settings::transition))->maskModels.add (new RemixerModelUI())->setBounds (2400, 540);

    const auto item = saveAndLoad (*edited);
    ASSERT_EQ (run (*item), "done");
    const auto picture = outputOf (*item), alpha = outputOf (*item, "_alpha"), matte = outputOf (*item, "_matte");

    for (const auto& file : { picture, alpha, matte })
        ASSERT_EQ (media::MovieReader (file).info().frames, 30) << file.getFileName();

    EXPECT_GT (pixelOf (picture, 15, 80).getRed(), 200);
    EXPECT_EQ (pixelOf (picture, 15, 80, 5).getRed(), 0);
    EXPECT_EQ (std::pair (pixelOf (alpha, 15, 80).getRed(), pixelOf (alpha, 15, 80, 5).getRed()),
               (std::pair<juce::uint8, juce::uint8> (255, 0)));
    // At frame 15 the right side still belongs to A and the left side to B. The matte is white at
    // x = 150 and black at x = 10, so white stands for A.
    EXPECT_GT (pixelOf (matte, 15, 150).getRed(), 240);
    EXPECT_LT (pixelOf (matte, 15, 150, 5).getRed(), 15);
    EXPECT_LT (pixelOf (matte, 15, 10).getRed(), 15);

    const auto sound = soundOf (picture);    // the second one begins half way
    EXPECT_LT (peakOf (sound, 0, 0.4), 0.01f);
    EXPECT_GT (peakOf (sound, 0.5, 0.8), 0.05f);

    const auto cut = picture.getSiblingFile ("cut.mov");
    // Does what an editor does with the three files. A plain green clip stands for A and a plain
    // blue one for B; the matte picks green where it is white and blue where it is black. The
    // picture is then laid over that wherever its alpha is white. The result is stored without
    // loss, so the colours can be compared.
    ffmpeg ({ "-i", picture.getFullPathName(), "-i", matte.getFullPathName(), "-i", alpha.getFullPathName(), "-filter_complex",
              "[1:v]format=gbrp,split=3[m][x][y];[x]lutrgb=r=0:g=255:b=0[a];[y]lutrgb=r=0:g=0:b=255[b];[b][a][m]maskedmerge[clips];"
              "[0:v]format=gbrp[picture];[2:v]format=gbrp[alpha];[clips][picture][alpha]maskedmerge",
              "-an", "-c:v", "qtrle" }, cut);

    // The ribbon is red: wherever the two clips would meet, it lies over the seam.
    media::MovieReader reader (cut);
    test::Picture frame (160, 90);

    for (int i = 0; i < 30; ++i)
    {
        ASSERT_TRUE (reader.frame (i, frame.view()));
        juce::String line;

        for (int x = 0; x < 160; ++x)
        {
            const juce::Colour c (frame.at (x, 45));
            // Red is asked first, so a soft edge in which the ribbon mixes with a clip still
            // counts as ribbon. Without red, the stronger of green and blue tells the clip.
            const juce::String part = c.getRed() > 20 ? "-" : c.getGreen() > c.getBlue() ? "A" : "B";

            // Repeated parts are dropped, so 60 blue, 40 red and 60 green pixels give "B-A". If
            // the clips met without the ribbon between them, the line would hold "BA" or "AB",
            // neither of which occurs in "B-A".
            if (! line.endsWith (part))
                line << part;
        }

        EXPECT_TRUE (i == 0 ? line == "A" : i == 15 ? line == "B-A" : i == 29 ? line == "B" : juce::String ("B-A").contains (line))
            << i << ": " << line;
    }
}

// Each field has the grey of its number; those of a progressive clip come in pairs.
static void writeNumberedFields (const File& file, int frames, media::Fields order)
{
    media::MovieWriter::Format format;
    // The animation codec, whose four characters include the blank at the end. It loses nothing,
    // so the greys that number the fields come back as they were written.
    format.codec.codec = juce::ByteOrder::bigEndianInt ("rle ");
    format.width = 64;
    format.height = 36;
    format.frameRate = 29.97f;
    format.fields = order;
    media::MovieWriter writer (file, format);
    test::Picture picture (format.width, format.height);

    for (int frame = 0; frame < frames; ++frame)
    {
        for (int y = 0; y < format.height; ++y)
        {
            const int field = order == media::Fields::none ? 0 : order == media::Fields::upper ? y % 2 : 1 - y % 2;

            // The step of 4 leaves room for small errors, and the reader divides by 4 again. Field
            // 1 of frame 7 is number 15 and gets grey 60. The 30 frames used below end at 4 * 59 =
            // 236, which still fits into 8 bits; more than 32 frames would not.
            for (int x = 0; x < format.width; ++x)
                picture.at (x, y) = grey (4 * (2 * frame + field));
        }
        writer.addFrame (picture.view());
    }

    writer.close();
}

TEST_F (Transitions, AreWholeEvenAndInTimeWithTheirSoundAtEachSpeed)
{
    constexpr int frames = 30;
    const auto item = firstOf (kSlidewisps, "HD");
    auto& settings = settingsOf (*item);
    const auto disc = test::temporaryFolder().getChildFile ("disc");
    discOf (*item).copyDirectoryTo (disc);
    // The tone is silent for its first half second, so its start can be found again after
    // stretching. The comma inside gte needs its backslash, or ffmpeg would take it for the end of
    // a filter.
    ffmpeg ({ "-f", "lavfi", "-i", "aevalsrc=0.5*sin(2000*t)*gte(t\\,0.5):s=48000:d=1.1" }, disc.getChildFile ("Source/NWX/NWX_Rise.wav"));
    // Blended frames would have a grey between two numbers, and the number read below would be
    // wrong. The separate matte and alpha are not looked at here and would just cost time in 3 * 3
    // * 6 = 54 renders.
    settings.renderTrackMatte = settings.renderAlphaSeparately = settings.hasFrameBlending = false;
    SpeedValues speeds;
    settings.SetSpeedValues (*item->productData, speeds);

    for (const auto source : { media::Fields::none, media::Fields::upper, media::Fields::lower })
    {
        writeNumberedFields (disc.getChildFile ("Source/HD/SW0101HD.mov"), frames, source);

        for (const auto order : { NoField, UpperField, LowerField })
            for (const float stretch : { 300.0f, 200.0f, 100.0f, 50.0f, 33.33f, 75.0f })
            {
                SCOPED_TRACE (testing::Message() << "source " << (int) source << ", fields " << order << ", " << stretch << " %");
                settings.setStretch (stretch, item->productData.get());
                useCanvas (settings, 64, 36);
                engineOf (*item)._fieldOption = order;
                item->outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
                ASSERT_EQ (render (facade(), *item, disc), "done");

                media::MovieReader movie (outputOf (*item));
                // The stretch is a percentage of the length: 30 frames at 300 % are 90, and at
                // 33.33 % they are 9.999, which rounds to 10.
                ASSERT_EQ (movie.info().frames, juce::roundToInt (frames * stretch / 100));
                EXPECT_EQ ((int) movie.info().fields, (int) order);
                test::Picture picture (64, 36);

                // Without fields a frame shows one of the source, whatever that has.
                const bool hasBoth = order != NoField && source != media::Fields::none;

                for (int frame = 0; frame < movie.info().frames; ++frame)
                {
                    ASSERT_TRUE (movie.frame (frame, picture.view()));

                    for (const int field : { 0, 1 })
                    {
                        const int shown = juce::Colour (picture.at (32, 16 + (order == LowerField ? 1 - field : field))).getRed() / 4;
                        const double due = (2 * frame + (order != NoField ? field : 0)) * 100 / stretch;
                        // Example: at 200 %, field 1 of frame 10 is due at (20 + 1) * 100 / 200 =
                        // 10.5, so 10 and 11 are both near enough. Where source or film has no
                        // fields, the numbers move in steps of 2, hence the wider tolerance.
                        EXPECT_NEAR (shown, due, hasBoth ? 1 : 2) << "frame " << frame << ", field " << field;
                    }
                }

                const auto sound = soundOf (outputOf (*item));
                // The silence is stretched with the picture: at 200 % the tone begins after one
                // second, at 50 % after a quarter. The checks keep a few hundredths of a second
                // away from that edge.
                const double begin = 0.5 * stretch / 100;
                EXPECT_LT (peakOf (sound, 0, begin - 0.04), 0.02f);
                EXPECT_GT (peakOf (sound, begin + 0.02, begin + 0.04), 0.3f);
                EXPECT_NEAR ((double) sound.size() / 8000, movie.info().frames / 29.97, 0.04);
            }
    }

    // It is no loop: nothing of the first frame comes back in the last.
    settings.setStretch (200, item->productData.get());
    useCanvas (settings, 64, 36);
    settings.hasFrameBlending = true;
    engineOf (*item)._fieldOption = NoField;
    item->outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    ASSERT_EQ (render (facade(), *item, disc), "done");
    // With 30 frames the last numbers are 58 and 59, and more than 57 is asked for. If blending at
    // the end mixed in the first frame, whose grey is near 0, the number would drop to about half.
    EXPECT_GT (pixelOf (outputOf (*item), -1, 32).getRed() / 4, 2 * frames - 3);
}

TEST_F (Transitions, OnlyWhatIsRenderedNeedsItsSource)
{
    const auto item = firstOf (kSlidewisps, "HD", 2);
    const auto disc = test::temporaryFolder().getChildFile ("disc");
    discOf (*item).copyDirectoryTo (disc);
    useCanvas (settingsOf (*item), 64, 36);

    disc.getChildFile ("Source/NWX/NWX_Rise.wav").deleteFile();
    settingsOf (*item).renderAnimation = false;
    EXPECT_EQ (render (facade(), *item, disc), "done");
    EXPECT_TRUE (outputOf (*item, "_matte").exists() && ! outputOf (*item).exists());
    // When the animation is left out, the path that the renderer reports is that of the matte, as
    // no other file was written.
    EXPECT_EQ (juce::File (facade().getItemRenderer()->GetOutputFilePath()), outputOf (*item, "_matte"));

    disc.getChildFile ("Source/NWX/NWX_Ping.wav").deleteFile();
    settingsOf (*item).renderAnimation = true;
    EXPECT_EQ (render (facade(), *item, disc), "Rendering failed. Its source NWX_Ping.wav is missing.");

    // The sound comes back first, so that the next failure can come from the film alone. That film
    // exists but cannot be read, which has to give another reason than a missing file.
    discOf (*item).getChildFile ("Source/NWX/NWX_Ping.wav").copyFileTo (disc.getChildFile ("Source/NWX/NWX_Ping.wav"));
    const auto movie = disc.getChildFile ("Source/HD/" + item->productData->getItemID() + ".mov");
    ASSERT_TRUE (movie.existsAsFile() && movie.replaceWithText ("no movie"));
    const auto reason = render (facade(), *item, disc);
    EXPECT_TRUE (reason.startsWith ("Rendering failed. " + movie.getFileName() + ": The file is no movie or sound that can be read"))
        << reason;
}

// Else the transition would be silent, or its matte black, and nobody told.
TEST_F (Transitions, DamagedSoundsAndMattesAreNoticed)
{
    const auto item = firstOf (kSlidewisps, "HD", 2);
    const auto disc = test::temporaryFolder().getChildFile ("disc");
    discOf (*item).copyDirectoryTo (disc);
    useCanvas (settingsOf (*item), 64, 36);

    const auto matte = disc.getChildFile ("Source/HD/SW0101HD_Matte.mov");
    ASSERT_TRUE (matte.existsAsFile() && matte.replaceWithText ("no movie"));
    // A matte that can't be read does not stop the render. The film is made, the notice names the
    // matte, and no matte file is left behind. The damaged sound further down does stop it.
    EXPECT_EQ (render (facade(), *item, disc), "done");
    EXPECT_TRUE (facade().getItemRenderer()->getNotice().contains ("SW0101HD_Matte.mov: The file is no movie"))
        << facade().getItemRenderer()->getNotice();
    EXPECT_TRUE (outputOf (*item).exists() && ! outputOf (*item, "_matte").exists());

    settingsOf (*item).renderTrackMatte = false;
    ASSERT_TRUE (disc.getChildFile ("Source/NWX/NWX_Ping.wav").replaceWithText ("no sound"));
    const auto reason = render (facade(), *item, disc);
    EXPECT_TRUE (reason.startsWith ("Rendering failed. NWX_Ping.wav: The file is no movie or sound that can be read")) << reason;
}

// Else an editor lays the old matte over the new film.
TEST_F (Transitions, AllFilesOfARenderHaveOneNumber)
{
    const auto item = firstOf (kSlidewisps, "HD", 2);
    useCanvas (settingsOf (*item), 64, 36);
    settingsOf (*item).renderAlphaSeparately = engineOf (*item)._separateAudio = true;
    const auto name = item->outputSettings->saveName;
    const File folder (item->outputSettings->saveLocation);

    for (auto* ending : { "_matte.mov", "_alpha.mov", ".wav" })
    {
        // The folder is emptied and then holds one file from an earlier render. In each pass
        // another ending takes the number, while the name of the film itself is still free.
        ASSERT_TRUE (folder.deleteRecursively() && folder.getChildFile (name + ending).create());
        item->outputSettings->saveName = name;
        EXPECT_EQ (run (*item), "done");

        // Since one of the names is taken, the whole set moves on to "_1", the film included. The
        // old file has to be there untouched as the fifth. Both lists are sorted because a folder
        // is listed in no fixed order.
        juce::StringArray written, expected { name + ending, name + "_1.mov", name + "_1_matte.mov", name + "_1_alpha.mov", name + "_1.wav" };

        for (const auto& file : folder.findChildFiles (File::findFilesAndDirectories, false))
            written.add (file.getFileName());

        written.sort (false);
        expected.sort (false);
        EXPECT_EQ (written.joinIntoString (" "), expected.joinIntoString (" "));
    }
}

TEST_F (Transitions, OneOfATemplateFindsItsFilesWhereThatIsInstalled)
{
    const auto item = firstOf (kSlidewisps, "HD");
    auto& clip = dynamic_cast<KvSlidewispsProductData&> (*item->productData);
    juce::String previews;
    auto option = kPreviewsOnWeb;
    clip.getPreviewsInstallPath (previews, option);

    const auto installed = File (previews).getChildFile ("Opener");
    // This folder lies among the installed previews, not in the temporary folder, so the guard
    // removes it also when an ASSERT leaves the test early.
    const juce::ScopeGuard tidying { [&] { installed.deleteRecursively(); } };
    ASSERT_TRUE (discOf (*item).copyDirectoryTo (installed));
    // The sound is moved from its usual folder to the top of the installed one. The render below
    // must find it there, and its peak shows that it did.
    ASSERT_TRUE (installed.getChildFile ("Source/NWX/NWX_Rise.wav").moveFileTo (installed.getChildFile ("NWX_Rise.wav")));
    clip.itemProductType = kQuickdeckAE;
    clip.sourceInstallPath = installed.getFileName();
    EXPECT_EQ (clip.getPreviewOfSoundIn (installed, 1), installed.getChildFile ("Previews/NWX_Ping_Preview.ogg"));
    ASSERT_EQ (facade().sourceRoot (*item).value_or (""), installed.getFullPathName());

    useCanvas (settingsOf (*item), 64, 36);
    ASSERT_EQ (render (facade(), *item, installed), "done");
    EXPECT_GT (peakOf (soundOf (outputOf (*item)), 0, 1), 0.05f);
}

TEST_F (Transitions, CanvasAndClipAreFittedToEachOther)
{
    const auto item = firstOf (kSlidewisps, "HD");
    auto& settings = settingsOf (*item);
    useCanvas (settings, 960, 1080);
    // 960 is half of the 1920 of the clip, so the vertical scale is about a half, too, although
    // the height of 1080 alone would need no scaling.
    settings.fitSourceToComposition();
    EXPECT_NEAR (layerOf (*item, Settings::transition).transformation.scale.value.y, 0.5035, 0.0001);

    settings.fitCompositionToSource();
    EXPECT_EQ (settings.composition->width, 1920);
}

TEST_F (Transitions, FormatsWithoutAnEncoderAreRefused)
{
    const auto item = firstOf (kSlidewisps, "SD");
    dynamic_cast<QuickTimeOutputSettings&> (engineOf (*item))._mec.codec = juce::ByteOrder::bigEndianInt ("SVQ3");
    constexpr auto noEncoder = "Rendering failed. This movie's codec 'SVQ3' cannot be written here. Choose another under Format Options.";
    EXPECT_EQ (findOutputTrouble (*item), noEncoder);       // before anything starts
    EXPECT_EQ (run (*item), noEncoder);
    EXPECT_FALSE (outputOf (*item).exists());

    dynamic_cast<QuickTimeOutputSettings&> (engineOf (*item))._mec.codec = 'avc1';
    useCanvas (settingsOf (*item), 333, 186);
    EXPECT_EQ (findOutputTrouble (*item), "Rendering failed. H.264 needs an even width and height.");
    useCanvas (settingsOf (*item), 334, 186);
    EXPECT_EQ (findOutputTrouble (*item), "");

    EXPECT_EQ (facade().refusal (*item), "");
    item->outputSettings->outputFormat = kFormatWindowsMedia;
    EXPECT_TRUE (facade().refusal (*item).contains ("Windows Media"));
}

TEST_F (Transitions, AFileOfSettingsKeepsTheKindOfTheItem)
{
    const auto single = listCategory (kSlidewisps, "HD")->getLast()->createCopy(), twofold = firstOf (kSlidewisps, "HD"),
        small = firstOf (kSlidewisps, "SD");
    addSettings (facade(), *single);
    useCanvas (settingsOf (*single), 640, 360);
    juce::MemoryOutputStream file;
    settingsOf (*single).writeSettingsToFile (file, false, single->productData.get());

    const auto loadOnto = [&] (KvBatchItemDS& item)
    {
        juce::MemoryInputStream in (file.getMemoryBlock());
        juce::String message;
        return settingsOf (item).readSettingsFromFile (in, message, false, kSlidewisps) ? "read" : message;
    };

    EXPECT_EQ (loadOnto (*small), "You cannot load a Slidewisps-HD settings for Slidewisps-SD. Kindly select a valid settings file.");
    EXPECT_EQ (loadOnto (*twofold), "read");
    EXPECT_EQ (settingsOf (*twofold).composition->width, 640);
    // The file comes from a clip without a matte. Loading takes over the canvas of 640, but the
    // item stays a double alpha wipe: A keeps its matte and runs through to frame 29 instead of
    // ending at a cut.
    EXPECT_TRUE (settingsOf (*twofold).trackMatteSupported && layerOf (*twofold, Settings::outgoing).isTrackMatte);
    EXPECT_EQ (layerOf (*twofold, Settings::outgoing).outPoint, 29);

    const auto element = settingsOf (*twofold).createCopyForCBK (kKinetiles);
    const auto& composition = *dynamic_cast<KvVideoItemSettings&> (*element).composition;
    EXPECT_EQ (std::tuple (composition.GetAllLayers().size(), composition.width, composition.duration), std::tuple (1, 640, 30.0));
}

TEST_F (Transitions, OldFilesOfElementsFitThoseOfABundle)
{
    const auto item = firstOf (kSlidewisps, "HD");

    const auto load = [&] (int fileOf, ProductTypes madeFor) { return loadOldSettings (settingsOf (*item), fileOf, madeFor); };

    EXPECT_FALSE (load (kCutbench, kSlidewisps));
    EXPECT_FALSE (load (kSlidewisps, kKinetiles));
    // Both refused files must leave the item alone. Without this check the width of 640 below
    // could have come from one of them.
    EXPECT_NE (settingsOf (*item).composition->width, 640);
    EXPECT_TRUE (load (kCutbench, kCutbenchPro));
    EXPECT_EQ (settingsOf (*item).composition->width, 640);
}

// Progressive films would have fields, and wipes no transparency.
TEST_F (Transitions, AndOthersHaveADefaultFormatForEachKind)
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto items = list (facadeOf (kLivewalls), "Livewalls Demo", "1");
    std::pair<std::unique_ptr<KvBatchItemDS>, std::unique_ptr<KvBatchItemDS>> cases[]
    {
        { firstOf (kSlidewisps, "HD"), firstOf (kSlidewisps, "SD") },
        { firstOf (kKinetilesPro, "Tickfalls"), firstOf (kKinetilesPro, "Wipes_SD") },
        { items->getFirst()->createCopy(), items->getLast()->createCopy() }
    };

    for (auto& [first, other] : cases)
    {
        const auto line = first->productData->productType;
        SCOPED_TRACE (line);
        const auto formatFor = [&] (const KvBatchItemDS& item)
        {
            return preferences.getDefaultSettingsForProduct (line, item)->outputSettings->outputFormat;
        };
        addSettings (facadeOf (line), *first);
        dynamic_cast<KvVideoOutputSettings&> (*first->outputSettings).setFormat (kFormatJpeg);
        preferences.setDefaultSettingsForProduct (*first);
        // The format that was stored for the first kind must not reach the other kind of the same
        // line. The same is asked again after the preferences were read back, as memory and file
        // could differ.
        EXPECT_EQ (formatFor (*other), kFormatQuickTime);
        ASSERT_TRUE (preferences.loadPreferencesFromXmlFile (KvUserPreferences::preferenceFile()));
        EXPECT_EQ (formatFor (*other), kFormatQuickTime);
        EXPECT_EQ (formatFor (*first), kFormatJpeg);
    }

    KvUserPreferences::preferenceFile().deleteFile();
}

namespace { struct TransitionWizard : WizardRoad {}; }

TEST_F (TransitionWizard, LeadsToAFileAndKeepsDefaultsForItsResolution)
{
    ASSERT_TRUE (installDemoVolumes());
    // Returns the entry at the end of the batch list, not a copy. The reference holds as long as
    // that entry stays in the list.
    const auto add = [] (const char* category) -> KvBatchItemDS&
    {
        panel().addBatchItem (*listCategory (kSlidewisps, category)->getFirst(), false, true);
        return *panel().getBatchListItems().back();
    };

    useCanvas (settingsOf (add ("HD")), 160, 90);
    KvStateManager::getInstance()->setActiveWindowState (kSettingsCard);

    // The answers have to be in place before showWizard is sent, because the window is modal and
    // the call returns only once it is closed.
    test::ModalAnswers answers { { [] (juce::Component& window)
    {
        auto& wizard = dynamic_cast<WzrdDialog&> (window);
        wizard.body.GoToTabNumber (1);
        dynamic_cast<juce::Button&> (*test::findComponent (wizard, [] (auto& c) { return c.getName() == "NWX 2"; }))
            .setToggleState (true, juce::sendNotification);
        wizard.body.GoToTabNumber (2);
        wizard.body.GoToTabNumber (3);
        EXPECT_TRUE (shows (wizard, "NWX 2"));
        test::ModalAnswers::click ("Add to Batch List") (wizard);
    } } };
    send (Event::showWizard);

    ASSERT_EQ (panel().getBatchListCount(), 2);
    auto item = panel().getBatchListItems().back()->createCopy();
    item->outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    ASSERT_EQ (Transitions::run (*item), "done");
    EXPECT_TRUE (pixelOf (outputOf (*item), 0, 80).isTransparent());    // no A
    EXPECT_TRUE (pixelOf (outputOf (*item), 15, 80).isOpaque());
    EXPECT_LT (peakOf (soundOf (outputOf (*item)), 0, 0.4), 0.01f);
    EXPECT_TRUE (outputOf (*item, "_matte").existsAsFile());

    KvUserPreferences::getInstance()->setDefaultSettingsForProduct (*item);
    EXPECT_TRUE (KvUserPreferences::preferenceFile().loadFileAsString().contains ("audioIndex=\"2\""));    // counted from 1
    // The copy has to go before the program shuts down. After the new start the defaults can only
    // come from the file that was written.
    item.reset();
    app->shutdown();
    start();
    EXPECT_EQ (settingsOf (add ("HD")).composition->width, 160);
    // Audio layers count from 0, so layer 1 is the second sound, which the file stores as
    // audioIndex 2.
    EXPECT_TRUE (settingsOf (add ("HD")).composition->GetAudioLayerAt (1)->visible);
    EXPECT_EQ (settingsOf (add ("SD")).composition->width, 720);

    // Of a double alpha wipe the matte alone may be rendered. One that covers the screen offers no such choice, and leaves it to the others.
    auto& wipe = add ("HD");
    settingsOf (wipe).renderAnimation = false;
    panel().addBatchItem (*listCategory (kSlidewisps, "HD")->getLast(), false, true);

    // The order matters: the double alpha wipe stores its choice first, then the clip that has no
    // such choice stores its own settings. The choice of the first must survive that.
    for (auto* each : { &wipe, panel().getBatchListItems().back() })
        KvUserPreferences::getInstance()->setDefaultSettingsForProduct (*each);

    EXPECT_FALSE (settingsOf (add ("HD")).renderAnimation);
}
