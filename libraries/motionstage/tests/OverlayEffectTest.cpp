#include <qdfcore/ImageWriter.h>
#include <qdfcore/tests/Documents.h>
#include "EffectTable.h"

namespace
{
    using namespace test;

    // A background, and five parts of one colour each, side by side in columns.
    juce::File overlay()
    {
        std::vector<LayerData> layers { plainLayer ({ 10, 2 }, 0xff808080) };

        for (int i = 1; i <= 5; ++i)
            layers.push_back (plainLayer ({ 2 * i - 2, 0, 2, 2 }, 0xff000000 | 0x202020u * (uint32_t) i));

        layers[3].opacity = 51;
        const auto file = temporaryFolder().getChildFile ("overlay.psd");
        EXPECT_TRUE (PSDWriter().exportImage (*document (10, 2, std::move (layers)), file));
        return file;
    }

    // The colours of a white row under the columns
    std::vector<uint32_t> columns (Effect& effect)
    {
        std::vector<uint32_t> row (11, 0xffffffff), found;
        effect.render (row.data(), 11, 1);

        for (size_t x = 0; x < 11; x += 2)
            found.push_back (row[x] & 0xffffff);

        return found;
    }
}

TEST (OverlayEffect, ShowsThePartsAsTheyAreSet)
{
    const auto effect = Effect::getEffectByName ("Tz_Overlay");
    const auto white = std::vector<uint32_t> (6, 0xffffff);
    EXPECT_EQ (columns (*effect), white);
    attributeOf (*effect, "Change Overlay").SetValue ("/there/is/no.psd");
    EXPECT_EQ (columns (*effect), white);

    // A new document brings its opacities along.
    attributeOf (*effect, "Change Overlay").SetValue (overlay().getFullPathName());
    EXPECT_NEAR (attributeOf (*effect, "Inner Glass").value.x, 20, 0.1);
    EXPECT_EQ (columns (*effect), (std::vector<uint32_t> { 0x202020, 0x404040, 0xdfdfdf, 0x808080, 0xa0a0a0, 0xffffff }));

    // Half as large where the layer is drawn at half its size
    std::vector<uint32_t> small (6, 0xffffffff);
    Canvas canvas (small.data(), 6, 1);
    effect->render (canvas, { .scale = 2 });
    EXPECT_NEAR (canvas.getFrameBuffer()[0] & 255, 0x20, 16);
    EXPECT_NEAR (canvas.getFrameBuffer()[4] & 255, 0xa0, 16);
    EXPECT_EQ (canvas.getFrameBuffer()[5], 0xffffffff);

    attributeOf (*effect, "Inner Cut").SetValue ({ false, 100 });
    attributeOf (*effect, "Outer Glass").SetValue ({ true, 0 });
    KeyValueObj red (juce::Colours::red, true);
    red.x = 100;
    red.colorize = true;
    attributeOf (*effect, "Outer Cut").SetValue (red);
    const std::vector<uint32_t> wanted { 0xffffff, 0xffffff, 0xdfdfdf, 0xffffff, 0xa0a0a0, 0xffffff };
    EXPECT_EQ (columns (*effect), wanted);

    // Copies and files show the same, and a tinted cut colours what lies below it.
    const auto loaded = Effect::getEffectByName ("Tz_Overlay"), copy = effect->CreateCopy();
    EXPECT_TRUE (loaded->LoadDataFromXml (*effect->getXmlElement (1)));

    for (auto* other : { copy.get(), loaded.get() })
    {
        EXPECT_EQ (columns (*other), wanted);
        std::vector<uint32_t> grey (11, 0xff606060);
        other->render (grey.data(), 11, 1);
        EXPECT_EQ (grey[2] & 0xffff, 0u);
        EXPECT_GT (grey[2] >> 16 & 255, 100u);
    }
}
