/*
 * Takes film loops and elements of the demo volumes from the catalog to rendered movies and checks
 * speed, matte, alpha, frame rate and edges. Most tests go the same way: list() gives the items,
 * addSettings() makes one ready, the test changes its settings, and render() writes files whose
 * names, number and pixels are compared. Settings have to be added before they are cast or
 * rendered. Where exact pixels count, the test writes a small source movie with known colours into
 * a disc folder of its own. Fresh output folders let a test count just the files of one render.
 */
#include "LineRoad.h"
#include <korvane3/products/loops/Kinetiles.h>
#include <korvane3/products/loops/Layerbench.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <kit/ProductNumbers.h>

using Loops = LineRoad;

// Reads the first frame and drops the alpha, so that black gives 0 whether it is opaque or not.
// The size has to be given by the caller when the movie is not 720 x 486.
static juce::uint32 colourAt (const juce::File& movie, int x, int y, int width = 720, int height = 486)
{
    media::MovieReader reader (movie);
    test::Picture picture (width, height);
    EXPECT_TRUE (reader.frame (0, picture.view())) << movie.getFullPathName();
    return picture.at (x, y) & 0xffffff;
}

TEST_F (Loops, PlayAtTheSpeedThatIsChosen)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kLayerbench);
    const auto items = list (facade, "Layerbench Demo", "1");
    ASSERT_EQ (items->size(), 2);
    auto& clip = dynamic_cast<KvLBKProductData&> (*items->getFirst()->productData);

    EXPECT_EQ (clip.getSwitches ("Speed").size(), 2u);    // the first is "Slow", as the tool bar has it at first
    EXPECT_TRUE (clip.catalogFolder.endsWith ("Slow_Previews/LB0101.mov")) << clip.catalogFolder;
    // Choosing what is already chosen has to succeed as well, and must not count as a failed
    // switch.
    EXPECT_TRUE (clip.useSwitch ("Speed", 0));    // the chosen one plays again
    EXPECT_TRUE (clip.useSwitch ("Speed", 1));
    EXPECT_TRUE (clip.catalogFolder.endsWith ("RealTime_Previews/LB0101.mov")) << clip.catalogFolder;
    EXPECT_TRUE (clip.useSwitch ("Speed", 0));
    EXPECT_TRUE (clip.catalogFolder.endsWith ("Slow_Previews/LB0101.mov")) << clip.catalogFolder;
    EXPECT_TRUE (juce::File (clip.catalogFolder).existsAsFile());

    // The last item has a single speed and no matte, so it offers one entry for "Speed" and none
    // for "Matte".
    EXPECT_EQ (items->getLast()->productData->getSwitches ("Speed").size(), 1u);
    EXPECT_EQ (items->getLast()->productData->getSwitches ("Matte").size(), 0u);
}

TEST_F (Loops, AreCutByTheirMatte)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kLayerbench);
    const auto items = list (facade, "Layerbench Demo", "1");
    auto& item = *items->getFirst();
    addSettings (facade, item);

    // Batch lists keep the choice and the matte.
    juce::MemoryOutputStream stored;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (*items, stored));    // the other item has no settings yet, and is left out
    const auto& settings = dynamic_cast<KvLBKSettings&> (*item.itemSettings);
    // The layer holds just an id, and the project holds the source. Its matte has to come from the
    // same preview folder as the picture, here the slow one.
    const auto* source = Project::GetInstance().GetSourceWithId (settings.composition->GetLayerAt (0)->GetSourceId());
    ASSERT_NE (source->matteSource, nullptr);
    EXPECT_TRUE (source->matteSource->file.getFullPathName().endsWith ("Slow_Previews/LB0101_Matte.mov"));

    // A separate alpha gives two files, no alpha gives the picture alone, and alpha only gives one
    // file whose name ends in _alpha.
    struct { AlphaRenderTypes type; const char *picture,
             *other; } cases[] { { kAlphaSeparate, "LB0101.mov", "LB0101_alpha.mov" }, { kNoAlpha, "LB0101.mov", nullptr },
                                  { kAlphaOnly, "LB0101_alpha.mov", nullptr } };
    const auto disc = discOf (item);

    for (const auto& c : cases)
    {
        auto& choice = dynamic_cast<KvLBKSettings&> (*item.itemSettings);
        // Ending at frame 2 keeps the three renders short.
        choice.outPoint = 2;
        EXPECT_TRUE (choice.hasMatte);
        choice.ChangeAlphaRenderType (c.type);
        // A new folder for each case, so that the count below does not include files of the case
        // before.
        item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
        item.outputSettings->saveName = "LB0101";
        EXPECT_EQ (render (facade, item, disc), "done");

        const juce::File folder (item.outputSettings->saveLocation);
        EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFiles), c.other != nullptr ? 2 : 1) << c.type;
        EXPECT_TRUE (folder.getChildFile (c.picture).existsAsFile()) << c.type;

        const auto matte = disc.getChildFile ("Source/LB0101_Matte.mov");

        // Without alpha there is nothing to compare. Otherwise the alpha is in the second file if
        // there is one, or else in the picture. Just black or not black is compared, so small
        // changes from writing the movie do not matter. The height is read from the rendered
        // movie, as it can differ from that of the source.
        if (c.type != kNoAlpha)    // the corner is outside every spark
            EXPECT_EQ (colourAt (folder.getChildFile (c.other != nullptr ? c.other : c.picture), 3, 3, 720,
                                 (int) media::MovieReader (folder.getChildFile (c.picture)).info().height) == 0,
                       colourAt (matte, 3, 3) == 0);
    }
}

TEST_F (Loops, KeepTheirSpeedWhenTheyTakeOtherSettings)
{
    auto& facade = facadeOf (kLayerbench);
    const auto items = list (facade, "Layerbench Demo", "1");
    auto &slow = *items->getFirst(), &other = *items->getLast();
    addSettings (facade, slow);
    addSettings (facade, other);
    EXPECT_EQ (slow.productData->getDiscIDWithProductName(), "Demo Disc 1");

    auto& settings = dynamic_cast<KvLBKSettings&> (*slow.itemSettings);
    // Half of 75 is 37.5, which becomes 38 whole frames for the slow speed.
    EXPECT_EQ (settings.composition->duration, 38);    // of 75 frames, before any panel has shown it
    settings.ChangeAlphaRenderType (kAlphaSeparate);
    // The choice for the alpha goes over to the other item, but the speed does not: that item
    // keeps real time, and its layer keeps the stretch that belongs to its own settings.
    other.itemSettings->applySettingsToAll (slow, other);

    const auto& taker = dynamic_cast<KvLBKSettings&> (*other.itemSettings);
    EXPECT_TRUE (taker.renderAlphaSeparately);
    EXPECT_EQ (taker.previewSpeed, realTimePreviews);
    EXPECT_EQ (taker.composition->GetLayerAt (0)->stretch, taker.stretch);

    const auto loaded = saveAndLoad (slow);
    auto& again = dynamic_cast<KvLBKSettings&> (*loaded->itemSettings);
    EXPECT_EQ (again.previewSpeed, slowPreviews);
    again.ChangeAlphaRenderType (kAlphaOnly);

    const juce::File folder (loaded->outputSettings->saveLocation);
    // Alpha only must leave a picture that is already there alone. The folder therefore ends with
    // two files: this one and the new LB0101_alpha.mov.
    ASSERT_TRUE (folder.getChildFile ("LB0101.mov").create().wasOk());    // the picture, for which the user wants it now
    EXPECT_EQ (render (facade, *loaded, discOf (slow)), "done");
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFiles), 2);
    // The 38 frames show that the slow speed came through saving and loading into the render.
    EXPECT_EQ (media::MovieReader (folder.getChildFile ("LB0101_alpha.mov")).info().frames, 38);
}

TEST_F (Loops, DefaultsAndFilesSayWhatIsDoneWithTheMatte)
{
    auto& facade = facadeOf (kLayerbench);
    const auto items = list (facade, "Layerbench Demo", "1");
    auto& chosen = *items->getFirst();
    addSettings (facade, chosen);
    const auto other = chosen.createCopy();
    auto& settings = dynamic_cast<KvLBKSettings&> (*chosen.itemSettings);
    auto& taker = dynamic_cast<KvLBKSettings&> (*other->itemSettings);

    // Both ways of keeping the choice are tried, first the default settings and then a settings
    // file. Before each, the taker is set to kAlphaEmbedded, which is neither of the wanted
    // values, so a step that hands nothing over is noticed.
    for (const auto wanted : { kNoAlpha, kAlphaOnly })
    {
        juce::XmlElement stored ("DefaultSettings");
        settings.ChangeAlphaRenderType (wanted);
        settings.writePrefernceXml (stored);
        ItemProductSettings defaults;
        defaults.itemSettings = std::make_unique<KvLBKSettings>();
        ASSERT_TRUE (defaults.itemSettings->readPrefernceXml (stored, false));
        taker.ChangeAlphaRenderType (kAlphaEmbedded);
        taker.applyDefaultSettingsFromPreference (defaults);
        EXPECT_EQ (taker.alphaRenderType, wanted);

        juce::MemoryOutputStream file;
        ASSERT_TRUE (settings.writeSettingsToFile (file, false, chosen.productData.get()));
        juce::MemoryInputStream in (file.getData(), file.getDataSize(), false);
        const auto loaded = taker.createCopy();
        juce::String message;
        // Reset after the copy was made, so that the taker can get the wanted value back just from
        // takeFromFile().
        taker.ChangeAlphaRenderType (kAlphaEmbedded);
        ASSERT_TRUE (loaded->readSettingsFromFile (in, message, false, kLayerbench));
        taker.takeFromFile (*loaded);
        EXPECT_EQ (taker.alphaRenderType, wanted);
    }
}

TEST_F (Loops, StayInRealTimeOnACanvasWithAnotherRate)
{
    auto& facade = facadeOf (kLayerbench);
    const auto items = list (facade, "Layerbench Demo", "1");
    auto &model = *items->getFirst(), &item = *items->getLast();
    addSettings (facade, model);
    addSettings (facade, item);

    const auto& clip = dynamic_cast<KvVideoProductData&> (*item.productData);
    auto& settings = dynamic_cast<KvLBKSettings&> (*item.itemSettings);
    const auto& canvas = *settings.composition;
    // Taken by value before the settings are applied, because canvas refers to the composition
    // whose rate is about to change.
    const auto rate = canvas.fps;
    settings.inPoint = 5;
    settings.outPoint = 9;
    dynamic_cast<KvLBKSettings&> (*model.itemSettings).composition->fps = 24;
    item.itemSettings->applySettingsToAll (model, item);

    EXPECT_EQ (canvas.fps, 24);
    // The clip has to last as long as before. A clip of 60 frames at 30 per second, for example,
    // takes 2 seconds, which is 48 frames at 24.
    EXPECT_NEAR (canvas.duration, 24 * clip.frames / clip.originalFps, 0.5);
    EXPECT_NEAR (settings.inPoint, 5 * 24 / rate, 1) << "the same part of the clip";
    // outPoint is the last frame that is included, so the end of the part is one further. At a
    // rate of 30, the end 10 would become 8 and outPoint 7.
    EXPECT_NEAR (settings.outPoint + 1, 10 * 24 / rate, 1);
}

TEST_F (Loops, ReachTheirLastPictureAtEverySpeed)
{
    auto& facade = facadeOf (kLayerbench);
    const auto items = list (facade, "Layerbench Demo", "1");
    auto& item = *items->getFirst();
    addSettings (facade, item);

    auto& settings = dynamic_cast<KvLBKSettings&> (*item.itemSettings);
    const auto disc = test::temporaryFolder();
    // Frame n has the grey 3 * n, so the brightness of a rendered picture tells which source frame
    // it shows. The last one, 74, gives 222, which still fits into a byte.
    writeMovie (disc.getChildFile ("Source/LB0101.mov"), 720, 486, 75, [] (int, int frame) { return grey (3 * frame); });
    // The disc made here has no matte, so the render must not ask for one.
    settings.ChangeAlphaRenderType (kNoAlpha);

    for (const auto speed : { slowPreviews, verySlowPreviews })
    {
        settings.previewSpeed = speed;
        // applySpeed() has to run before the range is set, as inPoint is counted back from the
        // outPoint that fits the new speed. Just the last two frames are rendered.
        settings.applySpeed();
        settings.inPoint = settings.outPoint - 1;
        ASSERT_EQ (render (facade, item, disc), "done");
        // Frame 73 would give 219, which is 3 away and outside the tolerance of 2, so stopping one
        // frame early fails. The path is asked of the renderer, as both speeds write to the same
        // output folder.
        EXPECT_NEAR (pixelOf (juce::File (facade.getItemRenderer()->GetOutputFilePath()), -1, 300).getRed(), 3 * 74, 2) << speed;
    }
}

TEST_F (Loops, ElementsWritePictureAlphaAndMatte)
{
    auto& facade = facadeOf (kKinetiles);
    const auto items = list (facade, "Kinetiles Demo", "1");
    ASSERT_EQ (items->size(), 2);
    auto& item = *items->getFirst();
    addSettings (facade, item);

    auto& settings = dynamic_cast<KvKtlSettings&> (*item.itemSettings);
    EXPECT_EQ (settings.previewState, 1);    // in the folder of its source
    EXPECT_TRUE (settings.trackMatteSupported && settings.hasSoundEffect);
    // The render has to work in fields here, or the check of the last matte frame would not cover
    // them.
    ASSERT_NE (dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings).engineSettings->_fieldOption, NoField);
    settings.renderAlphaSeparately = true;
    // The disc made below holds no sound, so the audio layer is switched off.
    settings.composition->GetAudioLayerAt (0)->visible = false;
    settings.outPoint = 5;

    // The catalog writes the names in another case.
    const auto disc = test::temporaryFolder();
    // Half transparent grey: the colour 0x64 is 100 and the alpha 0x80 is 128, the values expected
    // in the picture and in the alpha file.
    writeMovie (disc.getChildFile ("frames/kt0101.MOV"), 720, 486, 20, [] (int, int) { return 0x80646464u; });
    writeMovie (disc.getChildFile ("Mattes/KT0101_Matte.mov"), 720, 486, 20, [] (int, int frame) { return grey (200 + 2 * frame); });
    EXPECT_TRUE (item.productData->isValidPath (disc.getFullPathName()));
    EXPECT_EQ (render (facade, item, disc), "done");

    const juce::File folder (item.outputSettings->saveLocation);
    EXPECT_NEAR (pixelOf (folder.getChildFile ("KT0101.mov"), -1, 300).getRed(), 100, 2);
    EXPECT_NEAR (pixelOf (folder.getChildFile ("KT0101_alpha.mov"), -1, 300).getRed(), 128, 2);
    // The render ends at frame 5, whose matte is 200 + 2 * 5 = 210. Frames 4 and 6 would give 208
    // and 212, both outside the tolerance of 1.
    EXPECT_NEAR (pixelOf (folder.getChildFile ("KT0101_matte.mov"), -1, 300).getRed(), 210, 1);

    // It has no alpha itself.
    settings.composition->GetLayerAt (0)->transformation.opacity.value = 50;
    item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    EXPECT_EQ (render (facade, item, disc), "done");
    // The opacity of the layer works on the matte too: 50 percent of 210 is 105.
    EXPECT_NEAR (pixelOf (juce::File (item.outputSettings->saveLocation).getChildFile ("KT0101_matte.mov"), -1, 300).getRed(), 105, 2);

    disc.getChildFile ("Mattes").deleteRecursively();
    item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    // A missing matte does not stop the render. Picture and alpha are still written, and the
    // renderer names the missing file in its notice.
    EXPECT_EQ (render (facade, item, disc), "done");
    EXPECT_EQ (juce::File (item.outputSettings->saveLocation).getNumberOfChildFiles (juce::File::findFiles), 2);
    EXPECT_TRUE (facade.getItemRenderer()->getNotice().contains ("KT0101_Matte.mov is missing")) << facade.getItemRenderer()->getNotice();

    // The size of a PAL source comes with the shape of its pixels.
    addSettings (facade, *items->getLast());
    const auto& pal = *dynamic_cast<KvKtlSettings&> (*items->getLast()->itemSettings).composition;
    EXPECT_EQ (pal.height, 576);
    // A scale of 1 means that the width is not stretched a second time for the shape of the
    // pixels.
    EXPECT_DOUBLE_EQ (pal.GetLayerAt (0)->transformation.scale.value.x, 1);
}

TEST_F (Loops, KeepTheirHalfTransparentColoursAndTheirEdges)
{
    struct { ProductTypes line; const char *volume, *version; int height; } cases[] { { kSwoopets, "Swoopets Overlays Demo", "2", 486 },
                                                                                      { kClipvault, "Clipvault Demo", "1", 480 } };

    for (const auto& c : cases)
    {
        auto& facade = facadeOf (c.line);
        const auto items = list (facade, c.volume, c.version);
        auto& item = *items->getLast();
        addSettings (facade, item);
        // Just the first frame is rendered, which is the one that the checks read.
        dynamic_cast<KvVideoItemSettings&> (*item.itemSettings).outPoint = 0;

        const auto disc = test::temporaryFolder();
        // The outer 8 columns on each side are opaque red, and the rest is grey 100 with alpha
        // 128. Columns 2 and 717 lie in the red and 360 in the grey, so cropping, scaling or a
        // colour multiplied by its alpha shows up below.
        writeMovie (disc.getChildFile ("Source/" + item.productData->getItemID() + ".mov"), 720, c.height, 2,
                    [] (int x, int) { return x < 8 || x >= 712 ? 0xffff0000u : 0x80646464u; });
        ASSERT_EQ (render (facade, item, disc), "done");

        const juce::File movie (facade.getItemRenderer()->GetOutputFilePath());
        EXPECT_NEAR (pixelOf (movie, 0, 360).getRed(), 100, 2) << c.volume;
        EXPECT_NEAR (pixelOf (movie, 0, 360).getAlpha(), 128, 1) << c.volume;
        EXPECT_EQ (pixelOf (movie, 0, 2), juce::Colours::red) << c.volume;
        EXPECT_EQ (pixelOf (movie, 0, 717), juce::Colours::red) << c.volume;
    }
}

TEST_F (Loops, DefaultsOfElementsKeepTheChoiceOfTheMatte)
{
    KvKtlSettings chosen, read;
    chosen.renderTrackMatte = false;
    chosen.audioIndex = 0;
    juce::XmlElement stored ("DefaultSettings");
    chosen.writePrefernceXml (stored);
    // Pins the element and attribute names exactly as they are stored, since reading depends on
    // the same spelling.
    EXPECT_TRUE (stored.toString().contains ("<AUDIOLAYER souceId="));

    // Read into settings that have no product or composition from the test, so the two values have
    // to come through the stored element.
    ASSERT_TRUE (read.readPrefernceXml (stored, false));
    EXPECT_FALSE (read.renderTrackMatte);
    EXPECT_EQ (read.audioIndex, 0);
}
