/*
 * Checks what video settings store and work out: stream blocks, preferences, layer scaling,
 * stretch and masks. VideoSettings builds a composition whose layers each have a source of their
 * own in the shared Project, customise gives the first layer values that stand out, and blocks
 * writes both stream blocks, composition before layers, the order in which the tests read them
 * back. Comparing the bytes of two such writes covers the stored fields without naming them.
 * Project outlives a single settings object, so the fixture destroys it after each test.
 */
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/data/records/RecordStream.h>
#include <kit/ProductNumbers.h>
#include <motionstage/scene/MostLayers.h>
#include <testkit/TestKit.h>

namespace
{
    struct Glow : Effect
    {
        Glow() : Effect ({ "TEST Glow", "Glow" }) {}
        void render (Canvas&, const FrameContext&) override {}

        // A reference to the attribute that slider makes, so customise can set it directly. It
        // starts at 10, and the 20 and 30 used there can't be mistaken for that.
        Attribute& amount = slider ("Amount", 10, 0, 100);
    };

    // Holds as many parts as it may.
    struct Greedy : Effect
    {
        Greedy() : Effect ({ "TEST Greedy", "Greedy" }) {}
        void render (Canvas&, const FrameContext&) override {}

        bool LoadDataFromXml (const juce::XmlElement&) override
        {
            // The cap ends the loop even if takeOne never refused. The test expects 169,999, one
            // less, which proves that the refusal came first.
            while (parts < 170'000 && CountedParts::takeOne())
                ++parts;

            return true;
        }

        int parts = 0;
    };

    // Registered under their names before the tests run, so that reading a block can make these
    // effects again.
    const Effect::Registration<Glow> glow;
    const Effect::Registration<Greedy> greedy;

    // Fills in abstract functions with answers that do nothing; the tests use what is inherited
    // from KvVideoItemSettings.
    struct VideoSettings : KvVideoItemSettings
    {
        explicit VideoSettings (int layers = 1)
        {
            // Layers are added to the composition, so it has to be there first.
            createComposition();

            // Each layer gets a new source, so tests can size them one by one, and a
            // LayerUserData, which data() counts on.
            for (int i = 0; i < layers; ++i)
                composition->AddLayer (Project::GetInstance().AddSource (SOURCE_TYPE::movie)->id, Layer::videoLayer)
                    ->userData = std::make_unique<LayerUserData>();
        }

        Layer& layer (int i = 0)                  { return *composition->GetLayerAt (i); }
        LayerUserData& data (int i = 0)           { return *LayerUserData::of (layer (i)); }
        Source& source (int i = 0)                { return *Project::GetInstance().GetSourceWithId (layer (i).GetSourceId()); }

        KvItemSettings& operator= (const KvItemSettings&) override                          { return *this; }
        std::unique_ptr<KvItemSettings> createCopy() const override                         { return {}; }
        std::unique_ptr<KvItemSettings> createItemSettingsObject() const override           { return {}; }
        void applyDefaultSettings (ProductTypes) override {}
        bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override       { return false; }
        void applySettingsToAll (KvBatchItemDS&, KvBatchItemDS&) override {}
        bool writeSettingsToFile (juce::OutputStream&, bool, const KvProductData*) const override                       { return false; }
        bool readSettingsFromFile (juce::InputStream&, juce::String&, bool, ProductTypes) override                      { return false; }
    };

    struct VideoSettingsTest : testing::Test
    {
        // Runs after the test's own settings are gone, so none of their layers is left to look for
        // its source.
        ~VideoSettingsTest() override    { Project::DestroyInstance(); }
    };

    // Everything that the stored blocks hold, with no value at its start.
    void customise (VideoSettings& settings)
    {
        auto& c = *settings.composition;
        settings.videoPreset = "preset";
        settings.globalVideoSettings = "global";
        c.name = "canvas";
        c.width = 1920;
        c.height = 1080;
        c.bgColor = juce::Colour (0x80102030);
        c.duration = 90.5;
        c.pixelAspect = 0.9;
        c.fps = 29.97;

        auto& layer = settings.layer();
        // The literal is split because the c of "che" is a hex digit and would be read as part of
        // the escape before it.
        layer.name = juce::String::fromUTF8 ("Fl\xc3\xa4" "che");
        layer.inPoint = 3;
        layer.outPoint = 88;
        layer.stretch = 150;
        layer.blendMode = BlendScreen;
        layer.trackMatte = TrackMatteLuma;
        layer.reverse = true;
        layer.transformation.position.value = { 1, -2, 3 };
        layer.transformation.scale.value = { 0.5, 0.25, 1 };
        layer.transformation.rotationZ.value = 0.75;
        layer.transformation.opacity.value = 60;
        settings.data().scaleType = kAutoFitToCanvas;
        settings.data().transformationPresetName = "Mine";

        auto* mask = settings.data().maskModels.add (new RemixerModelUI());
        // setBounds comes first: it brings the shape back to its plain state, so later on it would
        // undo the rest.
        mask->setBounds (300, 200);
        mask->scaleRemixer (2, 0.5f);
        mask->rotateAxis (0.5f);
        mask->translateRemixer (10, -20);
        mask->maskMode = 3;
        mask->maskFeatherX = 4;

        // As many shapes as a layer may have, so a reader that stops one too early would show.
        while (settings.data().maskModels.size() < mostMasksOfALayer)
            settings.data().maskModels.add (new RemixerModelUI())->setBounds (300, 200);

        // Two of one kind with different amounts, so both the count and the order can be checked.
        for (const int amount : { 20, 30 })
        {
            auto effect = std::make_unique<Glow>();
            effect->amount.SetValue (KeyValueObj (amount));
            layer.AddEffect (std::move (effect));
        }
    }

    juce::MemoryBlock blocks (const VideoSettings& settings, bool full)
    {
        juce::MemoryOutputStream out;
        EXPECT_TRUE (settings.writeCompositionData (out, full) && settings.writeLayerData (out, full));
        return out.getMemoryBlock();
    }
}

TEST_F (VideoSettingsTest, BlocksComeBackAsTheyWereWritten)
{
    VideoSettings written;
    customise (written);

    for (const bool full : { true, false })
    {
        VideoSettings read;
        const auto stored = blocks (written, full);
        // With false the stream makes no copy, so stored has to live as long as it does.
        juce::MemoryInputStream in (stored, false);
        const auto ownSource = read.layer().GetSourceId();
        read.readCompositionData (in, full);
        // The layer is handed its own source, which it must keep instead of the one named in the
        // block.
        read.readLayerData (in, full, { { ownSource }, {} });

        EXPECT_TRUE (in.isExhausted());
        EXPECT_EQ (read.composition->duration, full ? 90.5 : 0.0);    // an item keeps its own length and speed
        EXPECT_EQ (read.layer().stretch, full ? 150.0f : 100.0f);
        EXPECT_EQ (read.layer().GetSourceId(), ownSource);

        // What the short form leaves out is all that may differ.
        read.composition->duration = 90.5;
        read.layer().stretch = 150;
        read.layer().SetSourceId (written.layer().GetSourceId());

        // The short form stores no masks, so they are copied before the full blocks are compared.
        if (! full)
            read.data().maskModels.addCopiesOf (written.data().maskModels);

        EXPECT_EQ (blocks (read, true), blocks (written, true));
        EXPECT_EQ (read.data().maskModels[0]->getPointList(), written.data().maskModels[0]->getPointList());
    }
}

TEST_F (VideoSettingsTest, ForeignBlocksLoseOnlyThemselves)
{
    // fewer has no layer for the one in the block, yet it has to read that block to its end.
    VideoSettings written, fewer (0), read;
    customise (written);
    auto bytes = blocks (written, true);

    // The first effect is one that this program doesn't have.
    const std::string name = "TEST Glow";
    auto* data = static_cast<char*> (bytes.getData());
    // One letter will be replaced by another, so the lengths in the block stay right and only the
    // name becomes unknown.
    const auto first = std::search (data, data + bytes.getSize(), name.begin(), name.end());
    ASSERT_NE (first, data + bytes.getSize());
    *first = 'X';

    for (auto* settings : { &read, &fewer })
    {
        juce::MemoryInputStream in (bytes, false);
        settings->readCompositionData (in, true);
        settings->readLayerData (in, true, {});
        EXPECT_TRUE (in.isExhausted());
    }

    ASSERT_EQ (read.layer().GetNumberOfEffects(), 2);
    EXPECT_EQ (read.layer().GetEffectAt (0)->GetUniqueEffectName(), "XEST Glow") << "it is written back";
    // The second effect comes through whole: an unknown one before it must not shift what follows.
    EXPECT_EQ (read.layer().GetEffectAt (1)->getAttributeAt (0)->value.x, 30);

    // A cut-off or damaged block ends, whatever its counts say.
    for (size_t size = 0; size < bytes.getSize(); size += 7)
    {
        // Nothing is expected of the values; it is enough that reading returns. Steps of 7 cut
        // 4-byte numbers at different bytes: 0, 7, 14 and 21 leave 0, 3, 2 and 1 over.
        VideoSettings partial;
        juce::MemoryInputStream in (bytes.getData(), size, false);
        partial.readCompositionData (in, true);
        partial.readLayerData (in, true, {});
    }
}

// A list of a stranger can nest any number of them in the texture of one effect.
TEST_F (VideoSettingsTest, AnItemHasNoMorePartsThanADocument)
{
    VideoSettings written, read;
    // This effect takes no parts itself, as only LoadDataFromXml does; the one that is made in
    // reading takes them.
    written.layer().AddEffect (std::make_unique<Greedy>());
    const auto bytes = blocks (written, true);
    juce::MemoryInputStream in (bytes, false);
    read.readCompositionData (in, true);
    read.readLayerData (in, true, {});
    EXPECT_EQ (dynamic_cast<Greedy&> (*read.layer().GetEffectAt (0)).parts, 169'999);
}

TEST_F (VideoSettingsTest, ListsOfVersionFiveLackTheLaterFields)
{
    VideoSettings written, read;
    juce::MemoryOutputStream out;
    RecordWriter write (out);
    // Written by hand to get the old form. The types of the values count as much as their order.
    write (1, juce::String ("LAYER"), juce::String(), 276, 0, juce::String ("name"), 0, 1, 2, 100.0f, true, false, true, false, false, 1,
           false, 0, true);

    for (int i = 0; i < 9; ++i)
        write ((double) i);

    // 0.5 and 70 have to turn up as rotationZ and opacity, which they do only if the fields before
    // them were read in step.
    write (0.0, 0.0, 0.5, 70, juce::String ("MASKS"), 4, 0, juce::String ("EFFECTS"), 0);
    // With true the stream keeps its own copy, which it needs because getMemoryBlock gives a
    // temporary.
    juce::MemoryInputStream list (out.getMemoryBlock(), true);
    // The 5 tells the reader which form to expect; asking for one field more would shift the rest
    // or run past the end.
    RecordInput in (list, 5);
    read.readLayerData (in, true, {});

    EXPECT_TRUE (in.isExhausted());
    EXPECT_EQ (read.layer().transformation.rotationZ.value, 0.5);
    EXPECT_EQ (read.layer().transformation.opacity.value, 70);
}

TEST_F (VideoSettingsTest, PreferencesGiveEachLayerItsOwnValues)
{
    VideoSettings written (2), read (3);
    customise (written);
    written.data (1).transformationPresetName = "Second";
    written.layer (1).transformation.opacity.value = 5;

    juce::XmlElement parent ("DefaultSettings");
    ASSERT_TRUE (written.writePrefernceXml (parent));
    // Goes through text and back, so numbers and names must survive that form, too.
    ASSERT_TRUE (read.readPrefernceXml (*juce::parseXML (parent.toString()), false));

    EXPECT_EQ (read.videoPreset, "preset");
    EXPECT_EQ (read.composition->fps, 29.97);
    // customise sets an alpha of 0x80; the preferences bring the colour back opaque.
    EXPECT_EQ (read.composition->bgColor, juce::Colour (0xff102030));
    EXPECT_EQ (read.layer (0).transformation, written.layer (0).transformation);
    EXPECT_EQ (read.data (1).transformationPresetName, "Second");
    EXPECT_EQ (read.layer (2).transformation.opacity.value, 5);    // beyond the last: the last one's
    EXPECT_FALSE (read.readPrefernceXml (juce::XmlElement ("DefaultSettings"), false));
}

TEST_F (VideoSettingsTest, LayersFitTheirCanvas)
{
    struct Case { SCALE_TYPE type; double x, y; };
    VideoSettings settings;
    settings.source().width = 1920;
    settings.source().height = 1080;
    settings.composition->width = 720;
    settings.composition->height = 486;
    settings.composition->pixelAspect = 0.9;
    // 720 pixels of 0.9 are 648 wide, so toWidth is 648 / 1920 = 0.3375 and toHeight 486 / 1080 =
    // 0.45.
    const double toWidth = 720 * 0.9 / 1920, toHeight = 486.0 / 1080;

    // The smaller factor shows the whole picture (1080 * 0.3375 = 364.5 of 486 high), the larger
    // fills the canvas (1920 * 0.45 = 864 over 648 wide). Only kStretchToFit uses both and so
    // changes the proportions.
    for (const auto& c : { Case { kScaleToWidth, toWidth, toWidth }, Case { kAutoFitToCanvas, toWidth, toWidth },
                           Case { kAutoScaleToCanvas, toHeight, toHeight }, Case { kStretchToFit, toWidth, toHeight } })
    {
        settings.data().scaleType = c.type;
        settings.ScaleLayers();
        EXPECT_DOUBLE_EQ (settings.layer().transformation.scale.value.x, c.x) << c.type;
        EXPECT_DOUBLE_EQ (settings.layer().transformation.scale.value.y, c.y) << c.type;
    }

    settings.originalDuration = 90;
    // 200 percent turns 90 frames into 180, and the last of them is number 179, as they count from
    // 0.
    settings.setStretch (200, nullptr);
    EXPECT_EQ (settings.composition->duration, 180);
    EXPECT_EQ (settings.outPoint, 179);
    EXPECT_EQ (settings.layer().outPoint, 179);
}

TEST_F (VideoSettingsTest, ShapesCutTheirOwnLayer)
{
    VideoSettings settings (2);
    struct : KvVideoProductData { std::unique_ptr<KvProductData> createCopy() const override { return {}; } } item;
    item.productType = kSwoopets;

    for (int i = 0; i < 2; ++i)
    {
        settings.source (i).width = settings.source (i).height = 100 * (i + 1);
        auto& shape = *settings.data (i).maskModels.add (new RemixerModelUI());
        // 50 x 50 around the middle of the source, 100 x 50 once scaled. In a source of 100 it
        // starts at (50 - 50, 50 - 25) = (0, 25), in one of 200 at (100 - 50, 100 - 25) = (50,
        // 75).
        shape.setBounds (50, 50);
        shape.scaleRemixer (2, 1);
        shape.maskFeatherX = 10;
        shape.maskIndex = 3;    // of the item that it was copied from
    }

    for (int round = 0; round < 2; ++round)    // the second time they only change
        Utilities::applyMask (*settings.composition, item);

    for (int i = 0; i < 2; ++i)
    {
        // One mask for each layer, although maskIndex said 3 and applyMask ran twice.
        ASSERT_EQ (settings.layer (i).GetAllMasks().size(), 1);
        const auto& mask = *settings.layer (i).GetMaskAt (0);
        EXPECT_EQ (mask.points[0], 50 * i);
        EXPECT_EQ (mask.points[1], 50 * i + 25);
        EXPECT_EQ (mask.featherX, 10);
    }
}
