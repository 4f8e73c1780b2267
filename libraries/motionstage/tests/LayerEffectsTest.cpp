// Effects that take pixels from another layer of the composition.
#include <motionstage/scene/Project.h>
#include "EffectTable.h"

namespace
{
    using namespace test;

    // The effect lies on the first layer; the second one is smaller and of one colour.
    class LayerEffects : public testing::Test
    {
    protected:
        // The order matters: the first solid becomes layer index 0, which carries the effects, and
        // the second is the one that settings call layer 2. Its colour 0xc86432 has red 200, green
        // 100 and blue 50, the numbers expected below.
        LayerEffects()
        {
            addSolid (width, height, juce::Colour (0xff102030));
            addSolid (5, 3, juce::Colour (0xffc86432));
        }

        // Each test starts with a fresh project. The composition is a member and so is destroyed
        // only after this body, when the project is already gone.
        ~LayerEffects() override    { Project::DestroyInstance(); }

        void addSolid (int w, int h, juce::Colour colour)
        {
            auto& solid = *Project::GetInstance().AddSource (SOURCE_TYPE::solid);
            solid.width = w;
            solid.height = h;
            solid.solidColor = colour;
            composition.AddLayer (solid.id, Layer::plainLayer);
        }

        // Puts a single effect on the first layer and runs it on a copy of the test picture. The
        // layer's own colour is not drawn first, so it shows up only if the effect itself fetches
        // it.
        Picture rendered (const char* name, const Settings& settings)
        {
            auto& layer = *composition.GetLayerAt (0);
            layer.DeleteAllEffect();
            // The context below names the composition but no layer, so the effect has to belong to
            // one before it is rendered.
            layer.AddEffect (makeEffect (name, settings));
            Canvas canvas (original().data(), width, height);
            layer.GetEffectAt (0)->render (canvas, { .composition = &composition });
            // The size is asked for after rendering: if an effect enlarged the canvas, the
            // comparison would fail by length.
            return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + canvas.getWidth() * canvas.getHeight());
        }

        // What f makes of the pixels under the second layer, and g of the others.
        template <typename Inside, typename Outside>
        static Picture expected (Inside f, Outside g)
        {
            auto picture = original();

            for (int i = 0; i < width * height; ++i)
            {
                const int x = i % width, y = i / width;
                auto& p = picture[(size_t) i];
                // The smaller layer lies in the centre of 11 by 7 pixels: (11 - 5) / 2 = 3 and (7
                // - 3) / 2 = 2 are its first column and row, 8 and 5 the first ones past it.
                p = x >= 3 && x < 8 && y >= 2 && y < 5 ? f (p) : g (p);
            }

            return picture;
        }

        static uint32_t same (uint32_t p)       { return p; }
        // Takes away the alpha alone; the colour stays in the pixel, so the comparison also covers
        // colours that can't be seen.
        static uint32_t clear (uint32_t p)      { return p & 0xffffff; }

        // Bytes count from the lowest: 0 is blue, 1 green, 2 red, 3 alpha. For example set<3, 200>
        // clears 0xff000000 and puts in 0xc8000000.
        template <int byte, uint32_t value>
        static uint32_t set (uint32_t p)        { return (p & ~(0xffu << 8 * byte)) | value << 8 * byte; }

        Composition composition { 1 };
    };
}

TEST_F (LayerEffects, SetMatte)
{
    EXPECT_EQ (rendered ("ADBE Set Matte2", {}), original());
    // There is no layer 9, so nothing changes.
    EXPECT_EQ (rendered ("ADBE Set Matte2", { { "Take Matte From Layer", 9 }, { "Use For Matte", 1 } }), original());
    // Red of the other layer, 200, replaces the alpha; where that layer doesn't reach, the alpha
    // becomes 0.
    EXPECT_EQ (rendered ("ADBE Set Matte2", { { "Take Matte From Layer", 2 }, { "Use For Matte", 1 } }), expected (set<3, 200>, clear));
    EXPECT_EQ (rendered ("ADBE Set Matte2", { { "Take Matte From Layer", 2 }, { "Use For Matte", 9 }, { "Invert Matte", true } }),
               expected (clear, same));
    // With the size option the matte is stretched over the whole picture, so its green of 100
    // applies outside as well.
    EXPECT_EQ (rendered ("ADBE Set Matte2", { { "Take Matte From Layer", 2 }, { "Use For Matte", 2 }, { "If Layer Sizes Differ", true } }),
               expected (set<3, 100>, set<3, 100>));
}

TEST_F (LayerEffects, SetChannels)
{
    EXPECT_EQ (rendered ("ADBE Set Channels", {}), original());
    // Red takes the other layer's green, 100, and becomes 0 beside that layer, while the remaining
    // channels stay.
    EXPECT_EQ (rendered ("ADBE Set Channels", { { "Source Layer 1", 2 }, { "Set Red To Source 1's", 2 } }),
               expected (set<2, 100>, set<2, 0>));
    // Blue becomes 50 and alpha 0. Both sources are stretched, hence the same formula inside and
    // outside.
    EXPECT_EQ (rendered ("ADBE Set Channels", { { "Source Layer 3", 2 }, { "Set Blue To Source 3's", 3 },
                                                { "Source Layer 4", 2 }, { "Set Alpha To Source 4's", 10 },
                                                { "If Layer Sizes Differ", true } }),
               expected ([] (uint32_t p) { return (p & 0xffff00) | 50; }, [] (uint32_t p) { return (p & 0xffff00) | 50; }));
}

TEST_F (LayerEffects, ShiftChannels)
{
    // Numbers differ from those of the matte: here 1 is alpha, 2 red, 3 green and 4 blue. The
    // second case thus swaps red and blue, 0x80102030 becoming 0x80302010. In the third, alpha is
    // full, blue takes the old alpha, and red and green end at 0, which gives 0xff000080.
    const EffectCase cases[]
    {
        { "ADBE Shift Channels", {}, eachPixel ([] (uint32_t) { return 0; }) },
        { "ADBE Shift Channels", { { "Take Alpha From", 1 }, { "Take Red From", 4 }, { "Take Green From", 3 }, { "Take Blue From", 2 } },
          eachPixel ([] (uint32_t p) { return (p & 0xff00ff00) | (p & 255) << 16 | (p >> 16 & 255); }) },
        { "ADBE Shift Channels", { { "Take Alpha From", 9 }, { "Take Red From", 6 }, { "Take Green From", 10 }, { "Take Blue From", 1 } },
          eachPixel ([] (uint32_t p) { return 0xff000000 | p >> 24; }) },
    };
    expectFormulas (cases);
}

TEST_F (LayerEffects, CompositesWithTheirOwnSource)
{
    // Builds the reference with the canvas's own blending, using the colour of the first layer as
    // the source.
    const auto over = [] (BlendMode mode, int percent)
    {
        Canvas canvas (original().data(), width, height), source (width, height);
        source.Fill (0xff102030);
        canvas.SetBlendMode (mode);
        canvas.Blend (&source, percent);
        return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + width * height);
    };

    EXPECT_EQ (rendered ("CC Composite", {}), original());
    EXPECT_EQ (rendered ("CC Composite", { { "Opacity", 60 }, { "Composite Original", 6 } }), over (BlendMultiply, 60));
    EXPECT_EQ (rendered ("CC Composite", { { "Opacity", 100 }, { "Composite Original", 35 } }), over (BlendNormal, 100));
}

TEST_F (LayerEffects, CompositeKeepsItsPlaceInAMargin)
{
    auto& layer = *composition.GetLayerAt (0);
    layer.AddEffect (makeEffect ("CC Composite", { { "Opacity", 100 }, { "Composite Original", 3 } }));
    Canvas canvas (original().data(), width, height);
    // After this the picture starts at column 2 and row 2 of a canvas that is four pixels wider
    // and higher.
    canvas.growBounds (2, 2, 2, 2);
    layer.GetEffectAt (0)->render (canvas, { .composition = &composition });

    EXPECT_EQ (canvas.getFrameBuffer()[0] >> 24, 0u);
    // The last pixel of the picture, at column 2 + width - 1 and row 2 + height - 1. The source
    // must reach it but leave the margin transparent.
    EXPECT_EQ (canvas.getFrameBuffer()[(height + 1) * (width + 4) + width + 1], 0xff102030);
}

// A preview draws the layer smaller: 5 by 3 instead of 11 by 7.
TEST_F (LayerEffects, SeeOtherLayersAtTheSizeOfTheirOwn)
{
    const auto reduced = [this] (const char* name, const Settings& settings)
    {
        auto& layer = *composition.GetLayerAt (0);
        layer.DeleteAllEffect();
        layer.AddEffect (makeEffect (name, settings));
        Canvas canvas (5, 3);
        canvas.Fill (0xff808080);
        // The scale is 11 / 5 = 2.2 pixels of the composition for one of the canvas; 7 / 2.2 gives
        // the 3 rows.
        layer.GetEffectAt (0)->render (canvas, { .scale = width / 5.0f, .composition = &composition });
        return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + canvas.getWidth() * canvas.getHeight());
    };

    EXPECT_EQ (reduced ("CC Composite", { { "Opacity", 100 }, { "Composite Original", 3 } }), Picture (15, 0xff102030));

    // The other one has 2 by 1 pixels then.
    const auto matted = reduced ("ADBE Set Matte2", { { "Take Matte From Layer", 2 }, { "Use For Matte", 4 } });
    // 5 / 2.2 and 3 / 2.2 are cut to 2 and 1, so just two pixels keep their alpha.
    EXPECT_EQ (std::ranges::count (matted, 0xff808080), 2);
    // Index 7 is column 2 of row 1, the middle of the small canvas.
    EXPECT_EQ (matted[7], 0xff808080);
}

TEST_F (LayerEffects, Blend)
{
    const auto alphaTimes = [] (int value)
    {
        // Whole numbers round down: an alpha of 255 with 127 gives 255 * 127 / 256 = 126.
        return [value] (uint32_t p) { return (p & 0xffffff) | (p >> 24) * (uint32_t) value / 256 << 24; };
    };

    EXPECT_EQ (rendered ("ADBE Blend", { { "Blend With Original", 1 } }), original());
    // No other layer is chosen, so the picture fades towards nothing; a half of 255 is cut to 127.
    EXPECT_EQ (rendered ("ADBE Blend", { { "Blend With Original", 0.5 } }), expected (alphaTimes (127), alphaTimes (127)));

    const auto other = [] (uint32_t) { return 0xffc86432; };
    // Without a share for the original, the other layer replaces it entirely, and beside that
    // layer nothing remains.
    EXPECT_EQ (rendered ("ADBE Blend", { { "Blend With Layer", 2 } }), expected (other, [] (uint32_t) { return 0u; }));
    EXPECT_EQ (rendered ("ADBE Blend", { { "Blend With Layer", 2 }, { "If Layer Sizes Differ", 2 } }), expected (other, other));
    EXPECT_EQ (rendered ("ADBE Blend", { { "Blend With Layer", 7 } }), original());
}

TEST_F (LayerEffects, DisplacementMap)
{
    const auto moved = [] (int dx, int dy)
    {
        Canvas canvas (original().data(), width, height);
        canvas.offset (dx, dy);
        return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + width * height);
    };

    EXPECT_EQ (rendered ("ADBE Displacement Map", {}), original());
    // Without a map the whole picture moves by the maximum. It wraps round, so -width - 2 comes
    // out the same as -2.
    EXPECT_EQ (rendered ("ADBE Displacement Map", { { "Max Horizontal Displacement", -width - 2 }, { "Max Vertical Displacement", 3 } }),
               moved (-2, 3));

    Canvas canvas (original().data(), width, height), map (5, 3);
    map.Fill (0xffc86432);
    // The map is filled like the second layer and has its size, so the canvas does directly what
    // the effect must do through the composition.
    canvas.displacementMap (&map, RedChannel, 4, FullBlackChannel, 2, true);
    EXPECT_EQ (rendered ("ADBE Displacement Map", { { "Displacement Map Layer", 2 }, { "Max Horizontal Displacement", 4 },
                                                    { "Use For Horizontal Displacement", 1 },
                                                    { "Max Vertical Displacement", 2 }, { "Use For Vertical Displacement", 11 },
                                                      { "Edge Behavior", true } }),
               Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + width * height));
}

TEST (LayerEffectsWithoutLayers, LeaveAFinishedFrameAlone)
{
    for (auto& [name, settings] : { std::pair<const char*, Settings> { "ADBE Blend", {} },
                                    { "ADBE Displacement Map", { { "Max Horizontal Displacement", 3 } } } })
    {
        auto picture = original();
        // This way of rendering passes bare pixels and no composition. The displacement of 3 would
        // move the picture if there were one.
        makeEffect (name, settings)->render (picture.data(), width, height);
        EXPECT_EQ (picture, original()) << name;
    }
}

// Most of those that only files bring start at zero, where they would make the layer vanish.
TEST (ResettingEffects, KeepsTheValuesOfThoseWithoutUsefulDefaults)
{
    for (auto [name, keeps] : { std::pair { "ADBE Shift Channels", true }, { "ADBE Alpha Levels2", true }, { "ADBE Pro Levels", true },
                                { "CC Threshold RGB", true }, { "ADBE Fast Blur", false }, { "ADBE Invert", false } })
    {
        const auto effect = Effect::getEffectByName (name);
        // Picks a value to change: the first attribute can be a group, so there, and in long
        // lists, the one at index 3 is taken.
        auto& set = *effect->getAttributeAt (effect->getAttributeAt (0)->type == ATTR_GROUP || effect->getNumberOfAttribute() > 10 ? 3 : 0);
        set.SetValue (3);
        effect->Reset();
        // The 3 set before is still there only if Reset left the value alone.
        EXPECT_EQ (set.number ({}) == 3, keeps) << name;
    }
}
