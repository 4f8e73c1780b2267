// Batch lists as other versions of the program wrote them, put together value by value without the program's own writers.
#include "LineRoad.h"
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/counts/Tickfall.h>
#include <korvane3/products/elements/Cutbench.h>
#include <korvane3/products/figures/Umbralets.h>
#include <korvane3/products/loops/Kinetiles.h>
#include <korvane3/products/loops/Layerbench.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/ProductNumbers.h>

namespace
{
    // Wrappers that choose byte order or width by type alone. A plain 3 goes out as 00 00 00 03,
    // Little { 3 } as 03 00 00 00, and Short { 16 } as the two bytes 00 10.
    struct Little { int value; };
    struct Short  { short value; };

    // Nothing in the bytes says where a value begins, so the order and the C++ types of the
    // arguments are the file layout. One value too many or too few shifts all that follows.
    struct Bytes
    {
        // The fold over the comma operator adds the values from left to right. The static type
        // picks the overload: 0 takes four bytes, 0.0 eight, 0.0f four and false one, so writing 0
        // for 0.0 would break a list.
        template <typename... Values>
        Bytes& operator() (Values... values)    { (add (values), ...); return *this; }

        void add (int value)                    { out.writeIntBigEndian (value); }
        void add (Little number)                { out.writeInt (number.value); }
        void add (Short number)                 { out.writeShortBigEndian (number.value); }
        void add (bool value)                   { out.writeByte (value); }
        void add (float value)                  { out.writeFloat (value); }
        void add (double value)                 { out.writeDouble (value); }
        // The closing zero is written too, so "Web" takes four bytes. Without this overload a text
        // would turn into a bool and leave a single byte.
        void add (const char* text)             { out.write (text, std::strlen (text) + 1); }

        // The head of items other than transitions and counts, which write their own. The type
        // number goes in twice, at the front and after the picture size, and line and volume are
        // each doubled.
        void record (int type, const char* line, const char* volume, const char* id)
        {
            (*this) (type, 1, line, line, volume, volume, "1", id, "Name", 7, "DISC", 1, "", "", "Korvane3/", 720, 486, type, "1", 1, 0, 0,
                     "", "", "", Little { 3 }, false);
        }

        // The one block not put together by hand: a fresh LineBatchImages writes itself, so these
        // bytes follow the program's own layout.
        void thumbnail()
        {
            LineBatchImages none;
            none.writeBatchImagesToFile (out);
        }

        void media (int type = 1)               { (*this) (type, 0, "/nowhere.mov", 720, 486, -1.0, 29.97, 45.0, 1.0, 0); }
        void source (const char* tag, int type) { (*this) (tag, 8, 1, 4, 99).media (type); }
        // The parameter makes a double of what is passed, so composition (23) writes eight bytes;
        // the same 23 given to the call operator would write four.
        void composition (double frames)        { (*this) ("COMP", "Custom", 28, 720, 486, 0, "", frames, 1.0, 29.97); }
        Bytes& place()                          { return (*this) (0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.5, 0.5, 1.0, 0.0, 0.0, 0.0, 100); }
        void look()                             { place() ("MASKS", 4, 0, "EFFECTS", 0); }
        // Sound layers use this row as well. The transition test spells it out instead, because
        // there the first flag after the stretch differs between the two sounds.
        void flags (float stretch)              { (*this) (stretch, true, false, true, false, false, 0, false, 0, false); }

        // Out is the last frame shown, so 0, 0, 14 covers 15 frames. The number of layers isn't
        // written here; callers put it in front. Version 5 lists lack the five values between
        // flags and look, so their layers are written without this helper.
        void layer (int start, int in, int out, float stretch = 100)
        {
            (*this) ("LAYER", "", 276, 99, "", start, in, out).flags (stretch);
            (*this) (false, false, Little { 0 }, "Custom", 1).look();
        }

        // Callers pass the index of the last frame, one less than the length given to composition:
        // 54 frames go with 53.
        void timing (float last, float stretch) { (*this) ("MISC", 26, 0.0f, last, 0.0f, 1, stretch, false, 0, false, 45); }

        juce::MemoryOutputStream out;
    };

    // The unknown effect stands first wherever both are written, so the tile effect is found only
    // if the reader gets past the other. Of the tile's three attributes the first two have no
    // value and the third has 4.
    constexpr auto
        unknownEffect = R"(<EFFECT id="1" uniqname="Nobody's" name="Nobody's" numAttributes="0" isEnabled="1"><ATTRIBUTES/></EFFECT>)",
        tiles =
            R"(<EFFECT id="2" uniqname="CG_Tile" name="Tile" numAttributes="3" isEnabled="1"><ATTRIBUTES><ATTRIBUTE id="1"/><ATTRIBUTE id="2"/>)"
            R"(<ATTRIBUTE id="3" name="Flip" type="" isGroupStart="0" IsEnabled="1" value="4"/></ATTRIBUTES></EFFECT>)";

    void expectTiles (const Layer& layer)
    {
        ASSERT_EQ (layer.GetNumberOfEffects(), 2);
        EXPECT_EQ (layer.GetEffectAt (0)->GetUniqueEffectName(), "Nobody's") << "it is written back";
        EXPECT_EQ (layer.GetEffectAt (1)->getAttributeAt (2)->value.x, 4);
    }

    constexpr auto movie = "0$1$720$486$399$29.969999$1$0$0$543517810$8192$262144$0$1391992064$0$0$-32768$65536$65536$";

    struct HandMadeLists : LineRoad
    {
        // The stream looks into the list's bytes without copying them, so the list must outlive
        // it, as it does here. A failed read is recorded but the items are still returned, so
        // callers assert their number before they index.
        static KvBatchItems read (const Bytes& list)
        {
            KvBatchItems items;
            juce::MemoryInputStream in (list.out.getData(), list.out.getDataSize(), false);
            EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (items, in));
            return items;
        }

        // A cast to a reference throws when the item has another kind of output settings, so the
        // test fails at once instead of going through a null pointer. The item must have output
        // settings and outlive the result.
        static KvVideoOutputSettings& outputOf (KvBatchItemDS& item)
        {
            return dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings);
        }
    };
}

// Downloads, trainings and plug-ins are shown, and never rendered.
TEST_F (HandMadeLists, OfLinesThatHaveNoSettingsAreRefused)
{
    // Each number fills both type places of the record, and nothing else differs between the three
    // lists.
    for (const int line : { 19, 20, 27 })
    {
        Bytes b;
        b ("BAC1", 23, 1);
        b.record (line, "Tz Downloads", "Tz Downloads", "A");
        KvBatchItems items;
        juce::MemoryInputStream in (b.out.getData(), b.out.getDataSize(), false);
        EXPECT_FALSE (KvBatchItemDS::readBatchFromFile (items, in)) << line;
    }
}

// Five items of different lines lie back to back with nothing between them, so a value too many or
// too few read in one upsets those behind it. Each runs the same course: record, its own details,
// thumbnail, sources and layers, timing, settings, then output settings.
TEST_F (HandMadeLists, OfTodayAreReadToTheirLastItem)
{
    Bytes b;
    b ("BAC1", 23, 5);

    b.record (23, "Layerbench", "Layerbench Demo", "LB0101");
    b (45, 29, 1, "Source", 1, 1, "LB0101_Matte.mov", "Light", "", "").thumbnail();
    b ("SETT", 23, 4, 1).source ("SOURCES", 1);
    b (true).media();
    b.composition (23);
    b (1, "LAYER", "", 276, 99, "", 0, 0, 22).flags (50);
    b (false, false, Little { 0 }, "Custom", 1).place() ("MASKS", 148, 2);
    // The values differ so that a mix-up shows: size 200 by 100, inverted, mode 3, feathers 5 and
    // 6, opacity 70, scales 0.5 and 2, rotation 0.25, shift 10 and -20.
    b (72, 200, 100, true, 3, 5.0f, 6.0f, 70.0f, 0.5f, 2.0f, 0.25f, 10.0f, -20.0f, 0.0f);
    b (72, 30, 40, false, 2, 0.0f, 0.0f, 100.0f, 1.0f, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f);
    b ("EFFECTS", 2, unknownEffect, tiles);
    b.timing (22, 50);
    // Width and height have the high byte first here, while the other four items of this list
    // write them as Little.
    b ("Custom", 720, 486, false, false, 1, true, false, false, true, 4, "Mine", "");
    b ("OUTPUT SETTINGS", "/", "sparks", 4, 0, 1, false, "Custom", movie);

    b.record (29, "Animbench", "Animbench Demo", "AB0203");
    b ("Rings", 25, 29, 1, "Rings", 1, 6, 0, "", "", 1, 0, 0, 1, 0, 5, 9999, 0, 0, 0, 1, "Sparkle", 5, 0, 0, "", "", "", 1).thumbnail();
    b ("SETT", 10, 4, "SOURCES", 1, 99).media();
    b ("").composition (54);
    // Three layers fill the 54 frames end to end: 0 to 14, 15 to 43 and 44 to 53, or 15 + 29 + 10.
    // The middle one starts at -14, and 14 is expected as its freezeFrame.
    b (0, 3).layer (0, 0, 14);
    b.layer (-14, 15, 43);
    b.layer (44, 44, 53);
    b.timing (53, 100);
    b (0, "Custom", Little { 720 }, Little { 486 }, false, false, 1.0f, true, false, false, "");
    b ("OUTPUT SETTINGS", "/", "bloom", 4, 0, 1, false, "Custom", movie);

    b.record (10, "Kinetiles", "Kinetiles Demo", "KT0101");
    b ("Frames", 20, 29, 1, "Frames", 1, 1, 0, "KT0101_Matte.mov", "Mattes", "NWX PRODUCT DATA", 0).thumbnail();
    b ("SETT", 10, 5).source ("SOURCES", 1);
    b (1).source ("AUDIOSOURCES", 4);
    b.composition (20);
    b (1, 1).layer (0, 0, 19);
    // A sound layer has neither place nor masks nor effects here; in the lists of transitions look
    // follows it.
    b (1, "AUDIOLAYER", 276, 99, "", 0, 0, 19).flags (100);
    b.timing (19, 100);
    b ("Custom", Little { 720 }, Little { 486 }, false, true, "", "CD Quality", 44100, Short { 16 }, Short { 2 }, false);
    b ("OUTPUT SETTINGS", "/", "panel", 4, 0, 1, false, "Custom", movie, 2, 2);

    b.record (8, "Cutbench", "Cutbench Demo", "CB0103");
    b ("Sets", 30, 29, 1, "Starlight", 1, 3, "NWX PRODUCT DATA", 0).thumbnail();
    b ("SETT", 8, 5).source ("SOURCES", 1);
    b (1).source ("AUDIOSOURCES", 4);
    b.composition (30);
    b (1).layer (0, 0, 29);
    b (1, "AUDIOLAYER", 276, 99, "", 0, 0, 29).flags (100);
    b.timing (29, 100);
    b ("Custom", Little { 720 }, Little { 486 }, false, true, "", "CD Quality", 44100, Short { 16 }, Short { 2 }, false);
    b ("OUTPUT SETTINGS", "/", "star", 4, 0, 1, false, "Custom", movie, 2, 2);

    b.record (40, "Umbralets", "Umbralets Demo", "UM0102");
    // The 9 after Sparkle has to end up in unknown[5]. Of the two sizes near the end, 480 by 270
    // and 960 by 540, the second is the one expected as medium.
    b ("Figures", 24, 29, 3, "", 1, 2, 0, "", "", 1, 0, 0, 0, 0, 0, 1, "Sparkle", 9, "UM0102_Matte.mov", "", "", 1, 480, 270, 960, 540, 1,
       "DISC").thumbnail();
    b ("SETT", 10, 4, "SOURCES", 1, 99).media();
    b.composition (24);
    b (1, 1).layer (0, 0, 23);
    b.timing (23, 100);
    b (1, "Custom", Little { 960 }, Little { 540 }, false, false, 1.0f, true, "");
    b ("OUTPUT SETTINGS", "/", "leap", 4, 0, 1, false, "Custom", movie);

    const auto items = read (b);
    ASSERT_EQ (items.size(), 5);

    const auto& sparks = dynamic_cast<KvLBKSettings&> (*items[0]->itemSettings);
    EXPECT_EQ (sparks.previewSpeed, slowPreviews);
    EXPECT_EQ (sparks.alphaRenderType, kAlphaOnly);
    EXPECT_EQ (sparks.globalVideoSettings, "Mine");
    expectTiles (*sparks.composition->GetLayerAt (0));
    const auto& masks = LayerUserData::of (*sparks.composition->GetLayerAt (0))->maskModels;
    ASSERT_EQ (masks.size(), 2);
    const auto& mask = *masks[0];
    EXPECT_EQ (std::tuple (mask.getInitialWidth(), mask.getInitialHeight(), mask.maskInverted, mask.maskMode),
               std::tuple (200, 100, true, 3));
    EXPECT_EQ (std::tuple (mask.maskFeatherX, mask.maskFeatherY, mask.maskOpacity), std::tuple (5.0f, 6.0f, 70.0f));
    EXPECT_EQ (std::tuple (mask.scale.x, mask.scale.y, mask.rotation, mask.translation.x, mask.translation.y),
               std::tuple (0.5f, 2.0f, 0.25f, 10.0f, -20.0f));
    EXPECT_EQ (masks[1]->getInitialHeight(), 40);

    const auto& bloom = *dynamic_cast<KvAbkSettings&> (*items[1]->itemSettings).composition;
    ASSERT_EQ (bloom.GetAllLayers().size(), 3);
    EXPECT_EQ (bloom.GetLayerAt (1)->freezeFrame, 14);
    EXPECT_EQ (items[1]->outputSettings->saveName, "bloom");

    EXPECT_EQ (dynamic_cast<KvKtlSettings&> (*items[2]->itemSettings).audioSampleRate, 44100);
    EXPECT_EQ (outputOf (*items[2]).getTrackOptions(), kSoundSeparate);
    EXPECT_EQ (outputOf (*items[2]).engineSettings->_outputAudioFormat, OutputFormatAIFF);

    EXPECT_TRUE (dynamic_cast<KvCbkSettings&> (*items[3]->itemSettings).renderAlphaSeparately);
    EXPECT_EQ (outputOf (*items[3]).getAudioFormat(), kFormatAiff);

    // The last item is checked after a further trip through saveAndLoad, so its details, the
    // unknown number among them, must survive that as well.
    const auto leap = saveAndLoad (*items[4]);
    const auto& figure = dynamic_cast<KvUmbraletsProductData&> (*leap->productData);
    EXPECT_EQ (figure.medium, juce::Point<int> (960, 540));
    EXPECT_EQ (figure.unknown[5], 9);
    EXPECT_EQ (dynamic_cast<KvUmbraletsSettings&> (*leap->itemSettings).sourceHeight, 540);
}

// A settings file gives its look to an item, which keeps its name and its length.
TEST_F (HandMadeLists, SettingsFilesAreLaidOutAlike)
{
    Bytes b;
    // Written in full because composition has a fixed size and rate. The 777 stands where the
    // length goes and must not be taken over: the item keeps its own duration, while 960 by 540
    // and 25 frames a second replace its values.
    b ("NSET", 3, 8, 8, "Cutbench Demo", "Sets", 1, 5, "COMP", "Web", 28, 960, 540, 0x00102030, "", 777.0, 1.0, 25.0);
    b (1, "LAYER", "", 276, "", 0, 0, 9).flags (50);
    b (true, false, Little { 0 }, "Mine", 2).place() ("EFFECTS", 2, unknownEffect, tiles);
    b (1, "AUDIOLAYER", 276, 99, "", 0).flags (100);
    b ("MISC", 0, 3, 100.0f, true, "Web", false, true, "Look", "CD Quality", 22050, Short { 16 }, Short { 1 });
    b ("OUTPUT SETTINGS", "/elsewhere", 4, 0, 2, true, movie, 2, 2);

    auto& model = *KvDataModel::getInstance();
    // The model is one shared instance, so the choice is made for this listing and dropped right
    // after it; otherwise it would still stand for whatever uses the model next.
    model.choose ({ .category = "Sets", .folder = "Starlight" });
    const auto listed = list (facadeOf (kCutbench), "Cutbench Demo", "3");
    model.forgetChoice();
    auto& item = *listed->getFirst();
    addSettings (facadeOf (kCutbench), item);
    auto& settings = dynamic_cast<KvCbkSettings&> (*item.itemSettings);
    const auto length = settings.composition->duration;
    const auto name = item.outputSettings->saveName;

    // Both readers share one stream: the output settings begin where the item settings end. The &&
    // keeps that order and skips the second reader when the first fails, and isExhausted then
    // shows that no byte was left over.
    juce::MemoryInputStream in (b.out.getData(), b.out.getDataSize(), false);
    juce::String message;
    EXPECT_TRUE (settings.readSettingsFromFile (in, message, false, kCutbench)
                  && outputOf (item).readOutputSettingsFromFile (in, false, kCutbench)) << message;
    EXPECT_TRUE (in.isExhausted());

    const auto& canvas = *settings.composition;
    EXPECT_EQ (std::tuple (canvas.width, canvas.height, canvas.fps, canvas.duration), std::tuple (960, 540, 25.0, length));
    expectTiles (*canvas.GetLayerAt (0));
    EXPECT_EQ (std::tuple (settings.flipType, settings.renderAlphaSeparately, settings.audioSampleRate), std::tuple (3, true, 22050));
    EXPECT_EQ (settings.globalVideoSettings, "Look");
    EXPECT_EQ (item.outputSettings->saveName, name);
    EXPECT_EQ (std::tuple (item.outputSettings->outputFormat, outputOf (item).getAudioFormat(), outputOf (item).getTrackOptions()),
               std::tuple (kFormatQuickTime, kFormatAiff, kSoundSeparate));
}

// An element between the blocks that a transition has besides.
static void addOldElement (Bytes& b, int madeFor, const char* volume, const char* version, const char* disc, const char* folder,
                           const char* id, const char* matte, const char* line)
{
    // The 7 makes the item a transition, and madeFor says which line the element belongs to: 10
    // comes out as kKinetiles, 8 and 14 both as kCutbench.
    b (7, 1, madeFor, "Slidewisps", "Slidewisps", volume, volume, version, disc, 1);
    b (folder, "Frames", "Frames", "Korvane3/", id, "Name", "", 1, 1, 720, 486, 20, 29, 0, matte, "Mattes", 1, 3, "1", 1, 0);
    b (1, "", "Musical", "Musical", "Korvane3", "NW0102", "Good News", "0.04", "", true, "DEMO_NWX_D01", 1, "Chimes", "Chimes", "", "",
       "Noisewell Demo", "1", "1", 1);
    b ("1", 1, 0, "", ".mov", ".mov", line).thumbnail();
    b ("SETT", 7, 4, "SD");

    for (int i = 0; i < 4; ++i)
        b.source ("SOURCES", 1);

    b (2).source ("AUDIOSOURCES", 4);
    b.source ("AUDIOSOURCES", 4);
    b.composition (20);
    b (4);

    // The out points run 19, 18, 17, 16, so the test can tell which layer was kept: layer 0 must
    // end at 19, like the first one written.
    for (int i = 0; i < 4; ++i)
        b.layer (0, 0, 19 - i);

    b (2);

    for (int i = 0; i < 2; ++i)
    {
        b ("AUDIOLAYER", 276, 99, "", 0, 0, 19).flags (100);
        b.look();
    }

    b.timing (19, 100);
    b (5, "Custom", "CD Quality", 44100, Short { 16 }, Short { 2 }, Little { 1 }, "Custom", Little { 720 }, Little { 486 }, false);
    b (false, false, true, true, Little { 1 }, true, "Mine", 0);
    b ("OUTPUT SETTINGS", "/", id, 4, 2, true, 2, "Custom", 2, false, movie);
}

TEST_F (HandMadeLists, OfOldKeepElementsAsTransitions)
{
    Bytes b;
    b ("BAC1", 13, 3);
    addOldElement (b, 10, "Kinetiles Demo", "1", "DEMO_KTL_D01", "Frames", "KT0101", "KT0101_Matte.mov", "KTL");
    addOldElement (b, 8, "Cutbench Demo", "3", "DEMO_CBK_D01", "Starlight", "CB0103", "", "CBK");
    addOldElement (b, 14, "Cutbench Celebration", "1", "DEMO_CBP_C01", "Source_HD", "CP0101", "", "CBK");

    const auto items = read (b);
    ASSERT_EQ (items.size(), 3);
    const auto& record = dynamic_cast<KvKtlProductData&> (*items[0]->productData);
    EXPECT_EQ (record.getTrackMatte()->folder, "Mattes");
    // The link puts the demo disc where a mounted volume would be. It must exist before gather
    // looks for the sounds, which the && ensures.
    SoundCopies copies;
    const auto drive = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_NWX_D01");
    EXPECT_TRUE (getDemoDiscs().getChildFile (drive.getFileName()).createSymbolicLink (drive, true) && copies.gather (items));
    EXPECT_TRUE (drive.deleteFile());    // the link: a later test would copy the disc onto itself

    for (int i = 0; i < items.size(); ++i)
    {
        auto& item = *items[i];
        const auto line = i == 0 ? kKinetiles : kCutbench;
        EXPECT_EQ (item.productData->productType, line);
        EXPECT_EQ (item.productData->getSound (0)->getSourceOnDisc(), "Musical/Chimes/NW0102.wav");

        auto& settings = dynamic_cast<KvVideoItemSettings&> (*item.itemSettings);
        EXPECT_EQ (settings.composition->GetLayerAt (0)->outPoint, 19);
        EXPECT_TRUE (settings.hasSoundEffect && settings.renderAlphaSeparately && ! settings.renderTrackMatte);
        EXPECT_EQ (settings.globalVideoSettings, "Mine");
        EXPECT_EQ (outputOf (item).getAudioFormat(), kFormatAiff);
        EXPECT_EQ (outputOf (item).engineSettings->_fieldOption, UpperField);

        item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
        EXPECT_EQ (render (facadeOf (line), item, discOf (item)), "done");
        // The three files are picture, alpha and sound.
        EXPECT_EQ (juce::File (item.outputSettings->saveLocation).getNumberOfChildFiles (juce::File::findFiles), 3);
    }
}

// Lists up to version 5 have three layers in a transition, the second of which is the movie, and say less of everything.
TEST_F (HandMadeLists, OfTheOldestAndOfTodayKeepTransitions)
{
    for (const int version : { 5, 23 })
    {
        SCOPED_TRACE (version);
        // Each isNew below marks values that differ between the two layouts. Nothing in the bytes
        // announces them, so the reader has to go by the version at the front.
        const bool isNew = version > 5;
        const int layers = isNew ? 4 : 3;
        Bytes b;
        b ("BAC1", version, 1);

        b (7, 1, 7, "Slidewisps", "Slidewisps", "Slidewisps Demo", "Slidewisps Demo", "1", "DEMO_SLW_D01", 1);
        b ("Source/SD", "SD", "SD", "Korvane3/SD", "SW0103SD", "Green Iris", "", 1, 3, 720, 486, 30, 29, 15, "", "", 2, 0, 0,
           "Full Screen Wipe");
        if (isNew) b (1, 1);
        b (2);

        for (const char* sound : { "NWX_Rise", "NWX_Ping" })
        {
            b ("Source/NWX", "NWX", "Noisewell", "Korvane3/NWX", sound, "Name", "0.0167", "", false, "1");
            if (isNew) b (1);
        }

        b ("Full Screen Wipe");
        if (isNew) b (1, 0, "", "", "", "");
        b.thumbnail();

        b ("SETT", 7, 3, "SD");
        // The last source alone has type 2: 1, 1, 2 in the old list and 1, 1, 1, 2 in the new.
        for (int i = 0; i < layers; ++i)
            b.source ("SOURCES", i + 1 == layers ? 2 : 1);
        b (2).source ("AUDIOSOURCES", 4);
        b.source ("AUDIOSOURCES", 4);
        b.composition (30);
        b (layers);

        for (int i = 0; i < layers; ++i)
        {
            // The movie is layer 1 in the old list and layer 0 in the new, yet the test finds it
            // at 0 both times, so reading has to move it.
            b ("LAYER", "", 276, 99, i == (isNew ? 0 : 1) ? "movie" : "", 0, 0, 29).flags (100);
            if (isNew) b (false, false, Little { 0 }, "Custom", 1);
            b.look();
        }

        b (2);

        for (const bool isHeard : { false, true })
        {
            b ("AUDIOLAYER", 276, 99, "", 0, 0, 29, 100.0f, isHeard, false, false, false, false, 0, false, 0, false);
            b.look();
        }

        b.timing (29, 100);
        b (15, "Custom", "CD Quality", 44100, Short { 16 }, Short { 2 }, Little { 0 }, "Custom", Little { 720 }, Little { 486 }, false);
        isNew ? b (false, false, false, true, Little { 1 }, true, "Mine") : b ("");
        b (0);
        b ("OUTPUT SETTINGS", "/", "iris", 4, 1, true, 1, "Custom", 1, false, movie);

        const auto items = read (b);
        ASSERT_EQ (items.size(), 1);
        auto& item = *items[0];
        auto& settings = dynamic_cast<KvSlidewispsSettings&> (*item.itemSettings);
        EXPECT_EQ (settings.composition->GetLayerAt (0)->name, "movie");
        EXPECT_EQ (std::pair (settings.globalVideoSettings, settings.renderAlphaSeparately),
                   isNew ? std::pair (juce::String ("Mine"), true) : std::pair (juce::String(), false));
        // Each layer was written with an in point of 0, so the 14 must be worked out in reading;
        // it is one less than the 15 in the record and in the settings.
        EXPECT_EQ (settings.composition->GetLayerAt (KvSlidewispsSettings::incoming)->inPoint, 14);

        item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
        EXPECT_EQ (render (facadeOf (kSlidewisps), item, discOf (item)), "done");
        EXPECT_EQ (media::MovieReader (juce::File (item.outputSettings->saveLocation).getChildFile ("iris.mov")).info().frames, 30);
    }
}

TEST_F (HandMadeLists, OfTheOldestAndOfTodayKeepCounts)
{
    for (const int version : { 5, 23 })
    {
        SCOPED_TRACE (version);
        const bool isNew = version > 5;
        Bytes b;
        // Adds one clip with its sound. The comparison kind == 0 is a bool of one byte, true for
        // the first clip alone, whereas kind itself, later in the row, takes four.
        const auto clip = [&] (const char* id, const char* category, int kind, const char* sound)
        {
            constexpr auto volume = "Tickfalls Demo";
            b (11, 1, "Kinetiles Pro", "Kinetiles Pro", volume, volume, "1", id, "Name");
            if (isNew) b (7);
            b ("DEMO_TKF_D01", 1, "", "", "Korvane3/", 1920, 1080, 11, "1");
            if (isNew) b (1, 0, 0, "", "", "", Little { 3 }, false);
            b (kind == 0, Short { 10 }, Short { 0 }, Short { 15 }, 15, 0, 0, 0, 0, 1, category, category, "Source", kind, 0, 14);
            b (1, 1, "Noisewell", "Noisewell", 1, volume, volume, "1", sound, "Name", "DEMO_TKF_D01", 1, "0.1", "", "", "NWX", "Noisewell",
               "", "", "", "", "1");
            if (isNew) b (1, 0, "", "", "");
        };

        // The count is 1 though three clips follow: together they are one item, with one thumbnail
        // behind the last of them.
        b ("BAC1", version, 1);
        clip ("TF0101", "Tickfalls", 0, "NWX_Ticks");
        clip ("TF0102", "Revealers", 1, "NWX_Open");
        clip ("TF0103", "Wipes_HD", 2, "NWX_Close");
        b.thumbnail();

        b ("SETT", 11, 2, "Tickfalls", 0);
        for (int i = 0; i < 3; ++i)
            b.source ("SOURCES", 1);
        b (3);
        for (int i = 0; i < 3; ++i)
            b.source ("AUDIOSOURCES", 4);
        b.composition (100);
        b (3);

        for (int i = 0; i < 3; ++i)
        {
            b ("LAYER", "", 276, 99, "", 0, 0, 29).flags (100);
            if (isNew) b (false, false, Little { 0 }, "Custom", 1);
            b.look();
        }

        b (3);
        for (int i = 0; i < 3; ++i)
            b ("AUDIOLAYER", 276, 99, "", 0, 0, 29).flags (100);

        b.timing (99, 100);
        // The 5 is read back as startCount. The picture size in the next row is a pair of plain
        // ints, high byte first, and not Little as in the transitions.
        b ("Custom", 2, 0, 5, 3, 10, 0, 180, 30, 30, 29.97, 29.97, 29.97, 0, 14, 15, 15, 15, 1);
        b ("CD Quality", 44100, Short { 16 }, Short { 2 }, 1920, 1080, false);
        isNew ? b (true, "Mine") : b ("");
        b ("OUTPUT SETTINGS", "/", "count", 1, true, 1, 4, 0, 1, false, "Custom", movie);

        const auto items = read (b);
        ASSERT_EQ (items.size(), 1);
        auto& item = *items[0];
        auto& settings = dynamic_cast<KvTickfallSettings&> (*item.itemSettings);
        EXPECT_EQ (std::tuple (settings.startCount, settings.inMove, settings.outMove),
                   std::tuple (5, KvTickfallSettings::revealIn, KvTickfallSettings::noOutMove));
        EXPECT_EQ (settings.globalVideoSettings, isNew ? "Mine" : "");

        item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
        EXPECT_EQ (render (facadeOf (kKinetilesPro), item, discOf (item)), "done");
    }
}
