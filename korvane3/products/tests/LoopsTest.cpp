#include "LineRoad.h"
#include <korvane3/products/loops/Kinetiles.h>
#include <korvane3/products/loops/Layerbench.h>

using Loops = LineRoad;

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
    EXPECT_FALSE (clip.useSwitch ("Speed", 0));
    EXPECT_TRUE (clip.useSwitch ("Speed", 1));
    EXPECT_TRUE (clip.catalogFolder.endsWith ("RealTime_Previews/LB0101.mov")) << clip.catalogFolder;
    EXPECT_TRUE (clip.useSwitch ("Speed", 0));
    EXPECT_TRUE (clip.catalogFolder.endsWith ("Slow_Previews/LB0101.mov")) << clip.catalogFolder;
    EXPECT_TRUE (juce::File (clip.catalogFolder).existsAsFile());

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
    const auto* source = Project::GetInstance().GetSourceWithId (settings.composition->GetLayerAt (0)->GetSourceId());
    ASSERT_NE (source->matteSource, nullptr);
    EXPECT_TRUE (source->matteSource->file.getFullPathName().endsWith ("Slow_Previews/LB0101_Matte.mov"));

    struct { AlphaRenderTypes type; const char *picture, *other; } cases[] { { kAlphaSeparate, "LB0101.mov", "LB0101_alpha.mov" }, { kNoAlpha, "LB0101.mov", nullptr },
                                                                              { kAlphaOnly, "LB0101_alpha.mov", nullptr } };
    const auto disc = discOf (item);

    for (const auto& c : cases)
    {
        auto& choice = dynamic_cast<KvLBKSettings&> (*item.itemSettings);
        choice.outPoint = 2;
        choice.ChangeAlphaRenderType (c.type);
        item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
        item.outputSettings->saveName = "LB0101";
        EXPECT_EQ (render (facade, item, disc), "done");

        const juce::File folder (item.outputSettings->saveLocation);
        EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFiles), c.other != nullptr ? 2 : 1) << c.type;
        EXPECT_TRUE (folder.getChildFile (c.picture).existsAsFile()) << c.type;

        const auto matte = disc.getChildFile ("Source/LB0101_Matte.mov");

        if (c.type != kNoAlpha)    // the corner is outside every spark
            EXPECT_EQ (colourAt (folder.getChildFile (c.other != nullptr ? c.other : c.picture), 3, 3, 720, (int) media::MovieReader (folder.getChildFile (c.picture)).info().height) == 0,
                       colourAt (matte, 3, 3) == 0);
    }
}

TEST_F (Loops, ElementsWriteTheMovieOfTheirMatte)
{
    KorvaneDB::SetProductKeys (kKinetiles, { "id", "name", "type", "description", "frames", "originalfps", "resx", "resy", "resolution", "contentType", "matteName" });
    const auto source = getDemoDiscs().getChildFile ("DEMO_LBK_D01");
    const auto volume = addVolume (kKinetiles, "Sparks", "1", kVolumeOwned, { { "volumeType", "Frames" } });
    const auto clips = addCategory (volume, "Light", { { "parentId", "Source" }, { "parentPeerId", "Source" }, { "discId", "DEMO_LBK_D01" } });
    addItem (clips, { "LB0101", "Sparks", "1", "", "45", "29.97", "720", "486", "ntsc", "1", "LB0101_Matte.mov" });

    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kKinetiles);
    const auto items = list (facade, "Sparks", "1");
    ASSERT_EQ (items->size(), 1);
    auto& item = *items->getFirst();
    addSettings (facade, item);
    auto& settings = dynamic_cast<KvKtlSettings&> (*item.itemSettings);
    EXPECT_TRUE (settings.trackMatteSupported);
    settings.renderTrackMatte = true;
    settings.outPoint = 2;
    EXPECT_EQ (render (facade, item, source), "done");

    const juce::File written (facade.getItemRenderer()->GetOutputFilePath());
    EXPECT_EQ (written.getFileName(), "LB0101.mov");
    EXPECT_EQ (media::MovieReader (written.getSiblingFile ("LB0101_matte.mov")).info().frames, 3);
}
