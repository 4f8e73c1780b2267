/*
 * Draws, copies, clears, blends and reads small pictures through OffscreenGl and compares the
 * words that come back with words worked out beforehand. The targets drawn and composite carry the
 * data: a layer lands in drawn, is copied or blended into composite, and is read back into a
 * test::Picture. Colours are 0xAARRGGBB and aren't multiplied by their alpha, so even the colour
 * under an alpha of zero is compared.
 */
#include <platform/graphics/BlendPrograms.h>
#include <platform/graphics/OffscreenGl.h>
#include <platform/tests/Pictures.h>
#include <testkit/TestKit.h>

using media::OffscreenGl;

// One unit is one pixel, the origin lies in the middle.
static std::array<float, 16> flat (int width, int height)
{
    // Half the frame maps to 1, the edge of clip space: at a width of 322, x = 161 gives 161 * 2 /
    // 322 = 1.
    return { 2.0f / (float) width, 0, 0, 0,   0, 2.0f / (float) height, 0, 0,   0, 0, -1, 0,   0, 0, 0, 1 };
}

static OffscreenGl::Corners corners (float halfWidth, float halfHeight)
{
    return { { { -halfWidth, halfHeight, 0 }, { halfWidth, halfHeight, 0 }, { halfWidth, -halfHeight, 0 },
               { -halfWidth, -halfHeight, 0 } } };
}

TEST (OffscreenGl, anUnscaledLayerKeepsEveryByte)
{
    // The alpha climbs from 0 at the left to 255 after a quarter of the width, so the first column
    // has colours under no alpha that must survive too. The odd height puts the edges at 90.5.
    auto layer = test::numbered (83, 322, 181);
    test::Picture got (322, 181);

    for (int samples : { 0, 32 })
        for (auto device : { OffscreenGl::Device::best, OffscreenGl::Device::software })
        {
            OffscreenGl gl (322, 181, device, samples);
            gl.draw (OffscreenGl::drawn, layer.view(), corners (161, 90.5f), flat (322, 181).data(), 1);
            // The copy has to come before the clear: composite must still hold the layer when
            // drawn has already changed.
            gl.copy (OffscreenGl::drawn, OffscreenGl::composite);
            gl.clear (OffscreenGl::drawn, 0x80402010);

            // Objects may move between threads.
            std::thread ([&] { gl.read (OffscreenGl::composite, got.view()); }).join();
            EXPECT_EQ (got.words, layer.words);
            gl.read (OffscreenGl::drawn, got.view());
            EXPECT_EQ (got.words.front(), 0x80402010);
        }
}

// Half a pixel beyond the edge: half transparent, but the colour of the layer.
TEST (OffscreenGl, softEdgesKeepTheColour)
{
    // The layer covers 21 pixels around the middle at 20, so its left edge lies at 20 - 10.5 =
    // 9.5. Pixel 9 is half covered and gets an alpha near 128, pixel 8 stays empty.
    test::Picture layer (20, 20), got (40, 40);
    std::fill (layer.words.begin(), layer.words.end(), 0xffc08040);
    OffscreenGl gl (40, 40, OffscreenGl::Device::software, 4);
    gl.draw (OffscreenGl::drawn, layer.view(), corners (10.5f, 10.5f), flat (40, 40).data(), 1);
    gl.read (OffscreenGl::drawn, got.view());
    EXPECT_EQ (got.at (20, 20), 0xffc08040);
    EXPECT_EQ (got.at (9, 20) & 0xffffff, 0xc08040);
    EXPECT_NEAR (int (got.at (9, 20) >> 24), 128, 1);
    EXPECT_EQ (got.at (8, 20), 0);
}

TEST (OffscreenGl, blendsByTheNamedProgram)
{
    // The opacity is in percent: white at 50 over black gives 0x80. With preserve the background
    // keeps its alpha.
    struct Case { const char* name; juce::uint32 background, layer; int opacity; bool preserve; juce::uint32 expected; };
    const Case cases[] =
    {
        { "BlendNormal",             0xff102030, 0xff405060, 100, false, 0xff405060 },
        { "BlendNormal",             0xff000000, 0xffffffff, 50,  false, 0xff808080 },
        { "BlendNormal",             0x00000000, 0x80112233, 100, false, 0x80112233 },
        { "BlendNormal",             0x40102030, 0x00ffffff, 100, false, 0x40102030 },
        { "BlendNormal",             0x80000000, 0x80ffffff, 100, true,  0x80808080 },     // the alpha stays, the colour mixes
        { "BlendAlphaAdd",           0xb3000000, 0x99ffffff, 100, false, 0xff999999 },
        { "BlendMultiply",           0xff808080, 0xff808080, 100, false, 0xff404040 },
        { "BlendPinLight",           0xffb3b3b3, 0xffcccccc, 100, false, 0xff999999 },
        { "BlendPinLight",           0xffb3b3b3, 0xff4d4d4d, 100, false, 0xff9a9a9a },
        { "BlendPinLight",           0xff7f7f7f, 0xff4d4d4d, 100, false, 0xff7f7f7f },
        { "TrackMatteAlpha",         0xc0112233, 0x00ffffff, 100, false, 0x00112233 },
        { "TrackMatteAlphaInverted", 0xc0112233, 0x00ffffff, 100, false, 0xc0112233 },
        { "TrackMatteLuma",          0xff112233, 0xff00ff00, 100, false, 0x96112233 },
    };

    OffscreenGl gl (4, 4, OffscreenGl::Device::software, 0);
    test::Picture got (4, 4);

    for (auto& c : cases)
    {
        // Blending writes its result into composite, so both targets are filled anew for each
        // case.
        gl.clear (OffscreenGl::composite, c.background);
        gl.clear (OffscreenGl::drawn, c.layer);
        ASSERT_TRUE (gl.blend (OffscreenGl::composite, OffscreenGl::drawn, c.name, c.opacity, c.preserve)) << c.name;
        gl.read (OffscreenGl::composite, got.view());

        // Each channel may be off by one, since results such as 255 / 2 can round either way.
        // Multiply gives 128 * 128 / 255 = 64, which is 0x40; the luma of pure green is about
        // 0.59, which leaves an alpha of 150, or 0x96.
        for (int shift = 0; shift < 32; shift += 8)
            EXPECT_NEAR (int (got.words[5] >> shift & 255), int (c.expected >> shift & 255), 1)
                << c.name << std::hex << " " << got.words[5];
    }

    // A transparent layer changes nothing, whatever the mode; and each program compiles.
    for (auto& name : media::blendProgramNames())
    {
        gl.clear (OffscreenGl::composite, 0x80204060);
        gl.clear (OffscreenGl::drawn, 0x00ffffff);
        ASSERT_TRUE (gl.blend (OffscreenGl::composite, OffscreenGl::drawn, name, 100, false)) << name;
        gl.read (OffscreenGl::composite, got.view());
        // These modes use the layer as a mask for the background's alpha. An empty mask takes the
        // alpha away but leaves the colour, and an inverted one keeps both.
        const bool cutsAway = name.startsWith ("TrackMatte") || name.startsWith ("BlendStencil");
        EXPECT_EQ (got.words[5], cutsAway && ! name.endsWith ("Inverted") ? 0x00204060 : 0x80204060) << name;
    }

    // A name outside the list is answered with false, not with an exception.
    EXPECT_FALSE (gl.blend (OffscreenGl::composite, OffscreenGl::drawn, "BlendHue", 100, false));
}

TEST (OffscreenGl, refusesFramesThatTheDeviceCannotHold)
{
    // Only the width goes one beyond the limit; a height of 4 keeps the frame small.
    const auto probe = OffscreenGl::probe();
    EXPECT_GE (probe.maxTexture, 4096);
    EXPECT_FALSE (probe.renderer.isEmpty());
    EXPECT_THROW (OffscreenGl (probe.maxTexture + 1, 4, OffscreenGl::Device::best, 0), media::Error);
}
