/*
 * Takes the settings of two kinds of lines through everything that stores or copies them: list
 * records, settings files, preferences, copies and assignment. Typed tests run the same steps for
 * a silent line and for one with sound, and compare what was written with what a second object
 * writes after reading it. Layers refer to sources by ids that the shared Project gives out, so
 * these are made equal before bytes are compared, and the Project is destroyed after each test.
 * The last tests look at the refusal of foreign records, the header of a settings file and the
 * pairs of default settings for each variant.
 */
#include <korvane3/data/tests/StoredSettings.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/products/kit/DefaultPairs.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <kit/ProductNumbers.h>
#include <testkit/TestKit.h>

namespace
{
    // The two kinds of rows: a silent line with variants, and one with sound and a matte whose values stand in another order.
    const SettingsRow silentRow { .canvases = { { 720, 480, 29.97, 0.9, "SD preset", "SD" }, { 1920, 1080, 29.97, 1, "HD preset", "HD" } },
                                  .shrinksPal = true };
    const SettingsRow soundRow { .canvases = { { 720, 486, 29.97, 0.9, "SD preset" } }, .audioPreset = "DV", .zoom = 25, .sounds = 1 };
    const SettingsLayout silentLayout { .tagNumber = 43, .accepted = { kLivewalls, kSnapreel }, .variantWord = "Livewalls-" };
    // The bounds 13 and 4 for the sound are the same that misc() passes below. The layout's own
    // version, 5, lies above the 4.
    const SettingsLayout soundLayout { .tagNumber = 10, .accepted = { kKinetiles }, .version = 5,
                                       .blocks = { Blocks::sources, Blocks::soundSources, Blocks::composition, Blocks::trackMatte,
                                                   Blocks::layers, Blocks::soundLayers, Blocks::misc },
                                       .soundsSinceList = 13, .soundsSinceLayout = 4, .xml = { .sound = XmlForm::inside } };

    struct SilentSettings : LineSettingsOf<SilentSettings>
    {
        // "HD" is the second canvas of the row and the variant that Clip names. The using
        // declaration opens the variant to the tests, one of which turns it into "SD".
        SilentSettings() : LineSettingsOf (silentRow, silentLayout) { variant = "HD"; }
        using LineSettings::variant;
    };

    struct SoundSettings : LineSettingsOf<SoundSettings>
    {
        SoundSettings() : LineSettingsOf (soundRow, soundLayout) {}

        // One function for both directions, so the order of the fields can't differ between
        // writing and reading. Settings is const when writing, and the archive decides whether a
        // value is stored or set.
        template <typename Settings, typename Archive>
        static void misc (Settings& s, Archive& archive)
        {
            MiscBlock::timing (s, archive);
            MiscBlock::canvas (s, archive);
            MiscBlock::output (s, archive);
            // The sound fields need both conditions, a list above 13 and a layout above 4; in
            // older records they are passed over.
            archive.above (13, [&] { archive.aboveLayout (4, [&] { MiscBlock::sound (s, archive); }); });
        }

        void writeMisc (SettingsWriter& write) const override    { misc (*this, write); }
        void readMisc (SettingsReader& read) override            { misc (*this, read); }
    };

    struct Clip : TestProductData
    {
        using TestProductData::TestProductData;
        juce::String getVariant() const override    { return "HD"; }
    };

    // The defaults give a clip of 720 x 486 with 301 frames at 29.97. Tests change the height or
    // the speed to reach the conversions that depend on them.
    Clip clip (int height = 486, double fps = 29.97)
    {
        Clip data (kLivewalls);
        data.setProductProperties (kLivewalls, "Livewalls", "Livewalls");
        data.setItemID ("clip");
        data.width = 720;
        data.height = height;
        data.frames = 301;
        data.originalFps = fps;
        return data;
    }

    // The product data come before the single values, because they set the length and the
    // composition whose first layer is moved in the last line.
    void customise (LineSettings& settings)
    {
        settings.applyDefaultSettings (kLivewalls);
        settings.applySettingsFromProductData (clip());
        settings.inPoint = 5;
        settings.stretch = 150;
        settings.flipType = 3;
        settings.renderAlphaSeparately = true;
        settings.renderTrackMatte = true;
        settings.globalVideoSettings = "global";
        settings.audioSampleRate = 96000;
        settings.composition->GetLayerAt (0)->transformation.position.value = { 10, 20, 30 };
    }

    juce::MemoryBlock stored (const LineSettings& settings, bool full)
    {
        juce::MemoryOutputStream out;
        auto item = clip();
        // A settings file is written for an item, whose product must be among those the layout
        // accepts: kKinetiles for the line with sound, kLivewalls for the silent one. A list
        // record gets no item.
        item.productType = dynamic_cast<const SoundSettings*> (&settings) != nullptr ? kKinetiles : kLivewalls;
        EXPECT_TRUE (settings.writeSettingsToFile (out, full, full ? nullptr : &item));
        return out.getMemoryBlock();
    }

    // The ids of sources belong to one run, so a record that was read differs in them.
    void takeSourceIds (LineSettings& settings, const LineSettings& from)
    {
        // Layers are matched by their position, so `from` needs at least as many as `settings`.
        // The sound layers are counted on their own.
        for (int i = 0; i < settings.composition->GetAllLayers().size(); ++i)
            settings.composition->GetLayerAt (i)->SetSourceId (from.composition->GetLayerAt (i)->GetSourceId());

        for (int i = 0; i < settings.composition->GetAllAudioLayers().size(); ++i)
            settings.composition->GetAudioLayerAt (i)->SetSourceId (from.composition->GetAudioLayerAt (i)->GetSourceId());
    }

    struct SettingsTest : testing::Test
    {
        // Runs after the settings in the test's body are gone, so they can still reach the Project
        // while they are destroyed.
        ~SettingsTest() override    { Project::DestroyInstance(); }
    };

    template <typename Settings>
    struct LineSettingsTest : SettingsTest {};
}

using Kinds = testing::Types<SilentSettings, SoundSettings>;
// Each typed test below runs once for either kind.
TYPED_TEST_SUITE (LineSettingsTest, Kinds);

TYPED_TEST (LineSettingsTest, ComeBackFromListsFilesAndPreferences)
{
    TypeParam written;
    customise (written);

    {
        TypeParam read;
        juce::String message;
        const auto list = stored (written, true);
        juce::MemoryInputStream in (list, false);
        ASSERT_TRUE (read.readSettingsFromFile (in, message, true, kLivewalls));
        EXPECT_TRUE (in.isExhausted());
        // The id in the layer that was read must lead to a source in the Project; a number merely
        // copied from the record wouldn't do.
        EXPECT_EQ (Project::GetInstance().GetSourceWithId (read.composition->GetLayerAt (0)->GetSourceId())->solidColor,
                   juce::Colours::red);
        takeSourceIds (read, written);
        EXPECT_EQ (stored (read, true), list);
    }

    {
        TypeParam read;    // of another item, whose range and speed stay
        juce::String message;
        const auto file = stored (written, false);
        juce::MemoryInputStream stream (file, false);
        RecordInput in (stream, 5);    // no matter: it isn't a list
        ASSERT_TRUE (read.readSettingsFromFile (in, message, false, kLivewalls));
        EXPECT_TRUE (in.isExhausted());
        // The file was written with an in point of 5 and a stretch of 150, but this object keeps
        // its 0 and 100, while choices such as the separate alpha do arrive.
        EXPECT_EQ (read.inPoint, 0);
        EXPECT_EQ (read.stretch, 100);
        EXPECT_TRUE (read.renderAlphaSeparately);
        EXPECT_EQ (read.composition->GetLayerAt (0)->transformation.position.value.y, 20);
        // Speed and length belong to the item and were not taken from the file. They are made
        // equal by hand, so that the comparison of bytes is about everything else.
        read.stretch = written.stretch;
        read.composition->duration = written.composition->duration;
        read.composition->GetLayerAt (0)->stretch = written.composition->GetLayerAt (0)->stretch;
        takeSourceIds (read, written);
        EXPECT_EQ (stored (read, false), file);
    }

    {
        TypeParam read;
        juce::XmlElement defaults ("DefaultSettings"), again ("DefaultSettings");
        written.writePrefernceXml (defaults);
        ASSERT_TRUE (read.readPrefernceXml (defaults, false));
        takeSourceIds (read, written);
        read.writePrefernceXml (again);
        EXPECT_TRUE (again.isEquivalentTo (&defaults, false)) << again.toString() << defaults.toString();
    }

    // Cut off or damaged anywhere, a block is no danger.
    const auto list = stored (written, true);

    // Each third position serves twice. At 6, one reader gets only bytes 0 to 5, the other the
    // whole list with byte 6 inverted; at 0, the first gets an empty stream. The results are not
    // checked, since a changed byte can still be a valid value: what counts is that each call
    // returns.
    for (size_t position = 0; position < list.getSize(); position += 3)
    {
        TypeParam partial, wrong;
        juce::String message;
        auto damaged = list;
        // Inverting all eight bits makes sure that the byte really changes, whatever it was.
        damaged[position] = (char) (damaged[position] ^ 0xff);
        juce::MemoryInputStream in (list.getData(), position, false), damagedIn (damaged, false);
        partial.readSettingsFromFile (in, message, true, kLivewalls);
        wrong.readSettingsFromFile (damagedIn, message, true, kLivewalls);
    }
}

TYPED_TEST (LineSettingsTest, CopiesStandAlone)
{
    // Held by a pointer, so that the original can be destroyed in the middle of the test.
    auto original = std::make_unique<TypeParam>();
    customise (*original);
    original->composition->GetLayerAt (0)->AddMask (std::make_unique<Mask>());
    const auto list = stored (*original, true);

    auto copied = original->createCopy();
    auto& copy = dynamic_cast<TypeParam&> (*copied);
    EXPECT_EQ (copy.composition->GetLayerAt (0)->GetAllMasks().size(), 1);
    // A copy has sources of its own. With the same id, both would depend on one source in the
    // Project.
    EXPECT_NE (copy.composition->GetLayerAt (0)->GetSourceId(), original->composition->GetLayerAt (0)->GetSourceId());
    takeSourceIds (copy, *original);
    EXPECT_EQ (stored (copy, true), list);

    const auto second = original->createCopy();
    // Counted when both copies exist. Destroying the original must then take away exactly one
    // composition, its own.
    const auto compositions = Project::GetInstance().GetAllComposition().size();
    original.reset();
    EXPECT_EQ (Project::GetInstance().GetAllComposition().size(), compositions - 1);
    // Only the sizes are compared, as the source ids of this copy are its own and the original is
    // no longer there to take them from.
    EXPECT_EQ (stored (dynamic_cast<TypeParam&> (*second), true).getSize(), list.getSize());
}

TEST_F (SettingsTest, TakeTheChoicesOfAnotherItemButKeepTheirOwnLength)
{
    SilentSettings target, source;
    SoundSettings foreign;
    customise (source);
    // 301 frames at 60 become 150 at 30, the odd one being dropped. Frames count from 0, so the
    // last is 149.
    target.applySettingsFromProductData (clip (486, 60));    // plays at 30: half the frames
    EXPECT_EQ (target.composition->duration, 150);
    EXPECT_EQ (target.outPoint, 149);

    // Assigned through the base class, where the kind is known only at run time. Settings of
    // another kind leave the flip at 1; those of the same kind bring their 3.
    KvItemSettings& settings = target;
    settings = foreign;
    EXPECT_EQ (target.flipType, 1);
    settings = source;
    EXPECT_EQ (target.flipType, 3);
    // The source was made from a clip that isn't halved, yet the target and its layer keep the 150
    // frames of their own clip, while the position of 10 is taken over.
    EXPECT_EQ (target.composition->duration, 150);
    EXPECT_EQ (target.composition->GetLayerAt (0)->outPoint, 149);
    EXPECT_EQ (target.composition->GetLayerAt (0)->transformation.position.value.x, 10);

    target.applySettingsFromProductData (clip (576));
    // 486 / 576 is 0.84375, rounded here to three places: a clip of PAL height is shrunk.
    EXPECT_EQ (target.composition->GetLayerAt (0)->transformation.scale.value.x, 0.844);
}

TEST_F (SettingsTest, RefuseWhatWasMadeForOthers)
{
    SilentSettings hd, sd;
    SoundSettings other;
    sd.variant = "SD";
    juce::String message;

    // Each call says kLivewalls, so the outcome depends on the settings that read and on the
    // block. All calls share one message, which must still be empty when the first two have been
    // refused.
    const auto read = [&] (LineSettings& settings, const juce::MemoryBlock& block, bool full)
    {
        juce::MemoryInputStream in (block, false);
        return settings.readSettingsFromFile (in, message, full, kLivewalls);
    };

    // This layout has another tag and accepts kKinetiles only, so the record is refused in both
    // forms, and without a word to the user.
    EXPECT_FALSE (read (other, stored (hd, true), true));
    EXPECT_FALSE (read (other, stored (hd, false), false));
    EXPECT_EQ (message, "");
    // Here the kind fits and only the variant differs, which the user is told. It must come before
    // the list below, for that one turns sd into "HD".
    EXPECT_FALSE (read (sd, stored (hd, false), false));
    EXPECT_EQ (message, "You cannot load a Livewalls-HD settings for Livewalls-SD. Kindly select a valid settings file.");
    EXPECT_TRUE (read (sd, stored (hd, true), true));    // a list says what its item is
    EXPECT_EQ (sd.variant, "HD");
}

TEST_F (SettingsTest, AFileSaysWhomItIsFor)
{
    KvBatchItemDS item;
    auto data = clip();
    data.setVolumeProperties ("Volume", "Volume", "2");
    item.productData = data.createCopy();
    item.itemSettings = std::make_unique<SilentSettings>();
    item.outputSettings = std::make_unique<TestOutputSettings>();
    const auto file = test::temporaryFolder().getChildFile ("item.k3s");
    ASSERT_TRUE (test::writeSettingsFile (item, file));

    juce::FileInputStream in (file);
    const auto header = SettingsFileHeader::read (in);
    ASSERT_TRUE (header && header->isCurrentForm);
    EXPECT_EQ (header->type, kLivewalls);
    EXPECT_EQ (header->volume, "Volume");

    juce::String message;
    SilentSettings settings;
    TestOutputSettings output;
    // The header has been read to learn the type, but the settings read it again themselves and
    // need the file from its start.
    in.setPosition (0);
    EXPECT_TRUE (settings.readSettingsFromFile (in, message, false, header->type));
    // The output settings follow directly in the same stream, so this works only after the item's
    // settings have been read to their end.
    EXPECT_TRUE (output.readOutputSettingsFromFile (in, false, header->type));
    EXPECT_TRUE (in.isExhausted());

    // Three bytes with the closing zero, which are no header: the result must be empty.
    juce::MemoryInputStream foreign ("PK", 3, false);
    EXPECT_FALSE (SettingsFileHeader::read (foreign));
}

TEST (DefaultPairs, GiveEachItemItsKind)
{
    const auto make = [] (int value) { auto s = std::make_unique<TestItemSettings>(); s->value = value; return s; };
    DefaultPairs written, read;
    written.add ("SD", make (1));
    written.add ("HD", make (2), std::make_unique<TestOutputSettings>());
    // The pairs that read start at 0, so each other value found later must have come through the
    // XML.
    read.add ("SD", make (0));
    read.add ("HD", make (0), std::make_unique<TestOutputSettings>());

    auto item = makeItem ("item");
    item->outputSettings->saveLocation = "/renders";
    // The variant is found in spite of the small letters. The item's values replace the 2 of the
    // "HD" pair, and "SD" keeps its 1.
    written.takeFrom (*item, "hd");

    juce::XmlElement defaults ("DefaultSettings");
    // Written into a child element, but read from its parent: readFrom() looks for
    // "AdditionalSettings" itself.
    written.writeTo (*defaults.createNewChildElement ("AdditionalSettings"));
    read.readFrom (defaults);

    ItemProductSettings record;
    read.giveTo (record, "HD");
    // 42 is the value of the item made above, neither the 2 nor the 0 that the pairs began with.
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*record.itemSettings).value, 42);
    EXPECT_EQ (record.outputSettings->saveLocation, "/renders");
    read.giveTo (record, "SD");
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*record.itemSettings).value, 1);
    // No pair has this name, so the record keeps what "SD" gave it before.
    read.giveTo (record, "4K");
    EXPECT_EQ (dynamic_cast<TestItemSettings&> (*record.itemSettings).value, 1);
}
