/*
 * Checks blending from single pixels up to whole documents against fixed colours. The first tests
 * call the row functions of the blend modes directly; the next ones build small documents and
 * compare what composite() makes of clipping, adjustments, masks and effects. The last ones cover
 * what is built on it: the rendering thread, thumbnails, layer settings and caches. Most pictures
 * are a few pixels large, so that the wanted values can be worked out by hand.
 */
#include "Documents.h"
#include <platform/media/Still.h>
#include <qdfcore/Compositor.h>
#include <qdfcore/uncalled/JP2KCache.h>
#include <qdfcore/QDBlendFunctions.h>
#include <qdfcore/QDFImageObject.h>
#include <qdfcore/QDImageUtils.h>
#include <qdfcore/QDRenderEngine.h>
#include <qdfcore/uncalled/LayerSettings.h>
#include <testkit/TestKit.h>

using namespace test;

namespace
{
    // Null becomes an empty vector, so a missing picture compares as unequal to the wanted pixels
    // instead of crashing the comparison.
    std::vector<uint32_t> words (const LayerPixels& picture)
    {
        return picture != nullptr ? std::vector<uint32_t> (picture->data(), picture->data() + picture->size()) : std::vector<uint32_t>();
    }

    std::vector<uint32_t> composited (int width, int height, std::vector<LayerData> layers)
    {
        return words (composite (*document (width, height, std::move (layers))));
    }
}

// Opaque (200, 100, 61) below (40, 180, 160), by the formulas as they are written down.
TEST (BlendModes, MakeTheColoursOfTheirFormulas)
{
    using namespace QDBlendFunctions;
    // Wanted colours leave out the alpha. Multiply, for one, has 200 * 40 / 255 = 31, 100 * 180 /
    // 255 = 70 and 61 * 160 / 255 = 38, cut off to whole numbers: 0x1f4626. Darken takes the
    // smaller of each pair, 0x28643d.
    const struct { const char* name; BlendRow blend; uint32_t wanted; } cases[] =
    {
        { "Normal", Normal, 0x28b4a0 }, { "Dissolve", Dissolve, 0x28b4a0 }, { "Darken", Darken, 0x28643d },
        { "Multiply", Multiply, 0x1f4626 }, { "ColorBurn", ColorBurn, 0x002300 }, { "LinearBurn", LinearBurn, 0x001800 },
        { "Lighten", Lighten, 0xc8b4a0 }, { "Screen", Screen, 0xd1d2b8 }, { "ColorDodge", ColorDodge, 0xeeffa4 },
        { "LinearDodge", LinearDodge, 0xf0ffdd }, { "Overlay", Overlay, 0xa28c4c }, { "SoftLight", SoftLight, 0xaa7c48 },
        { "HardLight", HardLight, 0x3ea570 }, { "VividLight", VividLight, 0x00ffa0 }, { "LinearLight", LinearLight, 0xb8ffa2 },
        { "PinLight", PinLight, 0x506941 }, { "Difference", Difference, 0xa05063 }, { "Exclusion", Exclusion, 0xb28c91 },
        { "Average", Average, 0x788c6e }, { "Negation", Negation, 0xf0e6dd }, { "InverseColorBurn", InverseColorBurn, 0x003f00 },
        { "InverseColorDodge", InverseColorDodge, 0xbaffd3 }, { "SoftDodge", SoftDodge, 0x779f52 }, { "SoftBurn", SoftBurn, 0x5d9169 },
        { "Reflect", Reflect, 0xba8527 }, { "Glow", Glow, 0x1dd183 }, { "Freeze", Freeze, 0xb47a14 },
        { "Heat", Heat, 0x18c76c }, { "Add", Add, 0xf0ffdd }, { "Subtract", Subtract, 0x001800 },
        { "Interpolation", Interpolation, 0x7a926a }, { "Stamp", Stamp, 0x18cc7d }, { "Hue", Hue, 0x3dc7b4 },
        { "Saturation", Saturation, 0xd15f33 }, { "Color", Color, 0x33d1bb }, { "Luminasity", Luminasity, 0xab5330 },
        { "Red", Red, 0x28643d }, { "Green", Green, 0xc8b43d }, { "Blue", Blue, 0xc864a0 }
    };

    for (auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        uint32_t below[19];      // more than a vector holds
        std::fill (std::begin (below), std::end (below), 0xffc8643d);
        const std::vector<uint32_t> above (19, 0xff28b4a0);
        // The result replaces the lower row, so that row is filled anew for each mode.
        c.blend (below, above.data(), 19, 255);
        EXPECT_EQ (below[0] & 0xffffff, c.wanted) << std::hex << below[0];
        // 19 is no multiple of a vector's 4, 8 or 16 pixels, so the last pixel belongs to a
        // remainder and must still come out like the first.
        EXPECT_EQ (below[18], below[0]);
        EXPECT_EQ (below[0] >> 24, 255u);
    }
}

TEST (BlendModes, FollowTheTransparencyOfBothPictures)
{
    // In the first case the alphas 100 and 200 make 100 + 200 - 100 * 200 / 255 = 222, or 0xde.
    // Opacity 128 first lowers the 200 to 100, which gives 161, or 0xa1. Where nothing lies below,
    // the upper colour stays as it is, since there is nothing to multiply with. Dissolve has a
    // threshold: alpha 0x80 still mixes, while 0x7f leaves the lower pixel untouched.
    const struct { QDBlendFunctions::BlendRow blend; uint32_t below, above; int opacity; uint32_t wanted; } cases[] =
    {
        { QDBlendFunctions::Multiply,   0x64c8643d, 0xc828b4a0, 255, 0xde34856b },
        { QDBlendFunctions::Multiply,   0x64c8643d, 0xc828b4a0, 128, 0xa1627a5c },
        { QDBlendFunctions::Multiply,   0xffc8643d, 0xc828b4a0, 128, 0xff855833 },
        { QDBlendFunctions::Multiply,   0x00c8643d, 0xc828b4a0, 128, 0x6428b4a0 },    // alone, but as faint as it should be
        { QDBlendFunctions::Multiply,   0x64c8643d, 0x0028b4a0, 255, 0x64c8643d },
        { QDBlendFunctions::VividLight, 0xffc8643d, 0xc828b4a0, 255, 0xff2bc20d },
        { QDBlendFunctions::Dissolve,   0xffc8643d, 0x8028b4a0, 255, 0xff778c6e },    // mixed by its alpha, as the other modes
        { QDBlendFunctions::Dissolve,   0xffc8643d, 0x7f28b4a0, 255, 0xffc8643d },
        { QDBlendFunctions::Normal,     0xff000000, 0xffffffff, 128, 0xff7f7f7f }
    };

    for (auto& c : cases)
    {
        // A copy, because the blend function writes its result over the lower pixel.
        auto pixel = c.below;
        c.blend (&pixel, &c.above, 1, c.opacity);
        EXPECT_EQ (pixel, c.wanted) << std::hex << c.above << " over " << c.below << " is " << pixel;
    }
}

//---- Whole documents

TEST (Composite, ClipsLayersAndLeavesOutHiddenOnes)
{
    auto beyond = plainLayer ({ -1, 1, 3, 5 }, 0xff0000ff), hidden = plainLayer ({ 0, 0, 3, 2 }, 0xffff0000);
    // Three columns from x = -1 and five rows from y = 1, of which the picture has room for two
    // pixels: the second and third of the first row. The others have values of their own, so a
    // wrong offset would show.
    beyond.setImageData (pixels ({ 1, 0xff000002, 0xff000003, 4, 0xff000005, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15 }));
    hidden.SetVisible (false);
    // The last layer lies wholly outside, and the hidden one would cover everything in red.
    EXPECT_EQ (composited (3, 2, { plainLayer ({ 0, 0, 3, 2 }, 0xff00ff00), beyond, hidden, plainLayer ({ 7, 7, 2, 2 }, 0xffffffff) }),
               (std::vector<uint32_t> { 0xff00ff00, 0xff00ff00, 0xff00ff00, 0xff000002, 0xff000003, 0xff00ff00 }));
}

// Each adjustment over (200, 100, 61).
TEST (Composite, AdjustsWhatLiesBelow)
{
    // Inverting gives 255 - 200 = 55, or 0x37. Brightness is added before contrast pulls towards
    // 128: (200 + 10 - 128) / 2 + 128 = 169, or 0xa9. The levels of a channel come before those of
    // all three: red 200 is stretched to 255, then lowered to 128. In the mixer, green gets 200
    // percent of red 200 and stops at 255. The lightness is about 125, and the threshold gives
    // white only above its level, so 124 and 125 differ.
    const struct { const char* name; LayerData layer; uint32_t wanted;
    } cases[] = { { "invert", adjustment (LayerData::LAYER_INVERT), 0xff379bc2 },
                  { "solid colour",
                    adjustment (LayerData::LAYER_SOLIDCOLOR,
                                [] (auto& l)
                                {
                                    l.solidColorR = 250;
                                    l.solidColorG = 1;
                                    l.solidColorB = 2;
                                }),
                    0xfffa0102 },
                  { "brightness",
                    adjustment (LayerData::LAYER_BANDC,
                                [] (auto& l)
                                {
                                    l.bright = 10;
                                    l.contrast = -50;
                                }),
                    0xffa97764 },
                  { "levels",
                    adjustment (LayerData::LAYER_LEVELS,
                                [] (auto& l)
                                {
                                    l.redLevels.inputWhite = 200;
                                    l.blueLevels.outputBlack = 100;
                                    l.rgbLevels.outputWhite = 128;
                                }),
                    0xff803245 },
                  { "mixer",
                    adjustment (LayerData::LAYER_CHANNELMIXER,
                                [] (auto& l)
                                {
                                    l.mixerRed.green = 50;
                                    l.mixerGreen.red = 200;
                                    l.mixerBlue.constant = 40;
                                }),
                    0xff32ff66 },
                  { "grey mixer",
                    adjustment (LayerData::LAYER_CHANNELMIXER,
                                [] (auto& l)
                                {
                                    l.mixerRed.green = 50;
                                    l.isMonochrome = true;
                                }),
                    0xff323232 },
                  { "threshold below", adjustment (LayerData::LAYER_THRESHOLD, [] (auto& l) { l.thresholdLevel = 124; }), 0xffffffff },
                  { "threshold above", adjustment (LayerData::LAYER_THRESHOLD, [] (auto& l) { l.thresholdLevel = 125; }), 0xff000000 },
                  { "hue", adjustment (LayerData::LAYER_HSV, [] (auto& l) { l.h = 120; }), 0xff3dc864 },
                  { "lightness", adjustment (LayerData::LAYER_HSV, [] (auto& l) { l.v = -50; }), 0xff64321f },
                  { "one hue",
                    adjustment (LayerData::LAYER_HSV,
                                [] (auto& l)
                                {
                                    l.isHSVColorized = true;
                                    l.h = 240;
                                    l.s = 25;
                                }),
                    0xff717195 } };

    for (auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        // The ground covers just the first of the two pixels, so the second shows what an
        // adjustment does over nothing.
        const auto result = composited (2, 1, { plainLayer ({ 0, 0, 1, 1 }, 0xffc8643d), c.layer });
        EXPECT_EQ (result[0], c.wanted) << std::hex << result[0];
        // A solid colour fills empty places too; the other adjustments leave them transparent.
        EXPECT_EQ (result[1] >> 24, c.layer.kind == LayerData::LAYER_SOLIDCOLOR ? 255u : 0u);

        // A mask and the opacity hold for adjustments too.
        auto masked = c.layer;
        // The mask is 0 at the one pixel there is, so the ground must come through unchanged.
        masked.masks.push_back ({ { 0, 0, 1, 1 }, 255, 0, { 0 } });
        EXPECT_EQ (composited (1, 1, { plainLayer ({ 0, 0, 1, 1 }, 0xffc8643d), masked })[0], 0xffc8643d);
    }

    auto faint = adjustment (LayerData::LAYER_SOLIDCOLOR);
    // 51 of 255 is a fifth, so white loses about that much to the black: 205, or 0xcd.
    faint.opacity = 51;
    EXPECT_EQ (composited (1, 1, { plainLayer ({ 0, 0, 1, 1 }, 0xffffffff), faint })[0], 0xffcdcdcd);

    // Half an inversion is grey, and what is half transparent remains so.
    auto half = adjustment (LayerData::LAYER_INVERT);
    // White moves half the way to black, 0x7f, while the alpha of 0x80 isn't touched.
    half.opacity = 128;
    EXPECT_EQ (composited (1, 1, { plainLayer ({ 0, 0, 1, 1 }, 0x80ffffff), half })[0], 0x807f7f7f);
}

TEST (Composite, AppliesMasksAndTheirColourAround)
{
    auto layer = plainLayer ({ 0, 0, 4, 1 }, 0x60ffffff);
    // The mask begins at x = 1, so x = 0 gets the default colour, 0 here, and vanishes. At x = 2
    // the alpha is 0x60 * 0x20 / 255 = 12, or 0x0c; at x = 3 the mask is 255 and keeps 0x60.
    layer.masks.push_back ({ { 1, 0, 3, 1 }, 0, 0, { 0, 0x20, 0xff } });
    EXPECT_EQ (composited (4, 1, { layer }), (std::vector<uint32_t> { 0, 0, 0x0cffffff, 0x60ffffff }));

    // With a default of 255 the pixel at x = 0 comes back. The second mask works on top of the
    // first: at x = 3 it leaves 0x60 * 0x10 / 255 = 6, and elsewhere its default changes nothing.
    layer.masks[0].defaultColour = 255;
    layer.masks.push_back ({ { 3, 0, 1, 1 }, 255, 0, { 0x10 } });
    EXPECT_EQ (composited (4, 1, { layer }), (std::vector<uint32_t> { 0x60ffffff, 0, 0x0cffffff, 0x06ffffff }));

    layer.masks[0].flags = layer.masks[1].flags = 2;      // switched off
    EXPECT_EQ (composited (4, 1, { layer }), std::vector<uint32_t> (4, 0x60ffffff));
}

// A shadow lies around the layer's own pixels, an overlay only on them.
TEST (Composite, ShowsEffectsOfLayers)
{
    LayerData title;
    title.kind = LayerData::LAYER_EFFECT;
    title.bounds = { 0, 0, 4, 1 };
    // The layer's own pixels are the white child, which reaches x = 0 and 1 of the picture. The
    // shadow covers x = 1 to 3 and the overlay all four.
    title.children = { plainLayer ({ 1, 0, 3, 1 }, 0xff000000), plainLayer ({ -1, 0, 3, 1 }, 0xffffffff),
                       plainLayer ({ 0, 0, 4, 1 }, 0xffff0000) };
    title.children[0].kind = LayerData::DROP_SHADOW;
    title.children[2].kind = LayerData::COLOR_OVERLAY;
    const auto ground = plainLayer ({ 0, 0, 4, 1 }, 0xff00ff00);
    // The overlay turns the two white pixels red but leaves the shadow beside them black, although
    // it lies over both.
    EXPECT_EQ (composited (4, 1, { ground, title }), (std::vector<uint32_t> { 0xffff0000, 0xffff0000, 0xff000000, 0xff000000 }));

    // At half opacity, once.
    title.children[2].opacity = 128;
    // Half red over white is 0xff7f7f. An overlay blended twice would leave less green and blue
    // than that.
    EXPECT_EQ (composited (4, 1, { ground, title })[0], 0xffff7f7f);

    title.children[2].SetVisible (false);
    EXPECT_EQ (composited (4, 1, { ground, title }), (std::vector<uint32_t> { 0xffffffff, 0xffffffff, 0xff000000, 0xff000000 }));
}

// Whether or not the effect reaches them, and over anything.
TEST (Composite, KeepsTheSoftEdgesOfLayersWithInnerEffects)
{
    LayerData glass;
    glass.kind = LayerData::LAYER_EFFECT;
    glass.bounds = { 0, 0, 2, 1 };
    glass.children = { plainLayer ({ 0, 0, 2, 1 }, 0x200000ff) };

    // Two wholly transparent effects surround the opaque one, and must neither hide it nor change
    // the layer's alpha.
    for (auto colour : { 0x00ff0000u, 0xffff0000u, 0x00ff0000u })
    {
        glass.children.push_back (plainLayer ({ 0, 0, 1, 1 }, colour));
        glass.children.back().kind = LayerData::INNER_SHADOW;
    }

    // The effect covers the first pixel: it takes the red colour and keeps the faint alpha of
    // 0x20. The second shows the layer as it is.
    EXPECT_EQ (composited (2, 1, { glass }), (std::vector<uint32_t> { 0x20ff0000, 0x200000ff }));
    const auto ground = plainLayer ({ 0, 0, 2, 1 }, 0xff000000);
    // Over black the alpha becomes brightness: full blue at 0x20 gives 0x20 at the second pixel.
    EXPECT_EQ (composited (2, 1, { ground, glass }), (std::vector<uint32_t> { 0xff20001b, 0xff000020 }));
}

TEST (Composite, RunsOnAThreadOverACheckerboard)
{
    // An empty layer below checks that one without pixels does no harm; the pixel in the last
    // corner checks the far end of a picture whose sides are no multiples of eight.
    auto image = document (17, 9, { LayerData(), plainLayer ({ 16, 8, 1, 1 }, 0xff123456) });
    std::atomic<bool> done { false };
    // Declared after the document and the flag, so it is destroyed first: if the wait fails, its
    // thread ends before what it uses is gone.
    QDRenderEngine engine;
    engine.start (*image, [&] { done = true; });
    ASSERT_TRUE (pumpUntil ([&] { return done.load(); }));
    engine.stop();

    const auto result = words (image->flatImage);
    constexpr auto white = 0xffffffff, grey = 0xffa0a0a0;
    // The pattern is checked where it changes. Across, column 0 is grey, columns 1 and 8 are white
    // and column 9 is grey again; down, row 8 has the opposite of row 0.
    EXPECT_EQ (result[0], grey);
    EXPECT_EQ (result[1], white);
    EXPECT_EQ (result[8], white);
    EXPECT_EQ (result[9], grey);
    EXPECT_EQ (result[8 * 17], white);
    EXPECT_EQ (result.back(), 0xff123456);
}

// They take no room in a document, so it can have any number of them, and the window waits for the end of a picture that is given up.
TEST (Composite, EndsInTheMidstOfAdjustmentsAndMasks)
{
    LayerMask mask;
    // Without an area or values the mask is 255 everywhere, so a hundred of them change nothing
    // but take a hundred steps.
    mask.defaultColour = 255;
    auto masked = plainLayer ({ 0, 0, 1, 1 }, 0xff123456);
    masked.masks.assign (100, mask);

    for (const auto& layers : { std::vector (100, adjustment (LayerData::LAYER_INVERT)), std::vector { masked } })
    {
        const auto image = document (1, 1, layers);
        std::atomic<int> questions { 0 };
        EXPECT_NE (composite (*image), nullptr);
        // The 50th question is answered with no. Counting exactly 50 shows both that it is asked
        // often enough within a hundred steps and that nothing asks again after a refusal.
        EXPECT_EQ (composite (*image, { .checkerboard = false, .beforeBlend = {}, .goOn = [&] { return ++questions < 50; } }), nullptr);
        EXPECT_EQ (questions, 50);
    }
}

TEST (Thumbnails, ShowTheLayersWithoutTheCheckerboard)
{
    // The left half stays empty and the right half is red, so in a thumbnail of 98 columns the
    // border lies at column 49.
    auto image = document (200, 200, { plainLayer ({ 100, 0, 100, 200 }, 0xffc02010) });
    std::atomic<bool> done { false };
    QDRenderEngine engine;
    engine.exportPath = temporaryFolder().getChildFile ("small.jpg");
    engine.start (*image, [&] { done = true; });
    // The thumbnail is written before the callback is called, so the file can be read once the
    // flag is set.
    ASSERT_TRUE (pumpUntil ([&] { return done.load(); }));

    const auto small = media::readStill (engine.exportPath);
    ASSERT_EQ (std::pair (small.width, small.height), std::pair (98, 62));
    // Column 5 lies in the empty half and must be black; the checkerboard would give at least 0xa0
    // here. The tolerance of 4 is for the losses of JPEG.
    EXPECT_LT (juce::Colour (small.pixels[5]).getRed(), 4);
    EXPECT_NEAR (juce::Colour (small.pixels[90]).getRed(), 0xc0, 4);

    const uint32_t two[] { 0x00ff0001, 0xff000a00 };
    // Alpha doesn't count: red is (255 + 0 + 1) / 2 = 128, green (0 + 10 + 1) / 2 = 5 and blue (1
    // + 0 + 1) / 2 = 1, where the added 1 is half the count.
    EXPECT_EQ (QDImageUtils::CalAverageColor (two, 2, 1).getARGB(), 0xff800501);
}

TEST (LayerSettings, AreTakenBackByTheirOwnDocumentOnly)
{
    auto image = document (1, 1, { plainLayer ({ 1, 1 }, 0xff804020), plainLayer ({ 1, 1 }, 0xff808080) });
    const auto before = exportLayerSettings (*image);

    // One setting for a document of two layers doesn't fit and must be ignored as a whole, so
    // layer 0 stays visible.
    importLayerSetting (*image, { { .visibility = false } });
    EXPECT_TRUE (image->isLayerVisible (0));

    importLayerSetting (*image, { {}, { .blendMode = LayerData::MODE_DARKEN, .qualityLevel = 40 } });
    // Darken keeps the smaller value of each channel, which is the lower layer's colour
    // throughout; with the old settings the upper layer covers it again.
    EXPECT_EQ (words (composite (*image))[0], 0xff804020);
    EXPECT_EQ (exportLayerSettings (*image)[1].qualityLevel, 40);

    importLayerSetting (*image, before);
    EXPECT_EQ (words (composite (*image))[0], 0xff808080);
}

TEST (LayerCaches, ShowWhatAQualityLevelLeaves)
{
    auto image = document (64, 64, { plainLayer ({ 64, 64 }, 0) });
    FrameMemory noise (64 * 64);
    // Noise is hard to compress, so a low quality is sure to change it. The fixed seed makes the
    // same picture in each run, and the alpha is forced to opaque.
    std::generate_n (noise.data(), noise.size(),
                     [random = juce::Random (1)]() mutable { return 0xff000000 | (uint32_t) random.nextInt(); });
    image->layers[0].setImageData (std::move (noise));
    const auto original = words (composite (*image));

    LayerCaches caches (*image);
    caches.enableCacheMode();
    // Until a lower quality is set, the cached layers must give exactly the same picture.
    EXPECT_EQ (words (composite (*image)), original);

    setCompressionToAll (*image, 20);
    // Enabled again after the change of quality, so that the caches are made with the new level.
    caches.enableCacheMode();
    EXPECT_NE (words (composite (*image)), original);

    caches.disableCacheMode();
    // The changed pixels were only a stand in for the layer's own, which must return without loss.
    EXPECT_EQ (words (composite (*image)), original);

    auto cache = std::make_unique<JP2KCache>();
    // The path is kept, as it is needed after the cache itself is gone.
    const auto file = cache->getFile();
    EXPECT_EQ (cache->getData(), nullptr);
    cache->setData (image->layers[0].getImageData(), 64, 64, 100);
    // Setting the data doesn't leave a file yet; it is there once the data has been asked for, and
    // goes with the cache.
    EXPECT_FALSE (file.exists());
    EXPECT_EQ (words (cache->getData()), original);
    EXPECT_TRUE (file.exists());
    cache = nullptr;
    EXPECT_FALSE (file.exists());
}
