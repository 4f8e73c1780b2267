// Gradients, patterns, textures, and what draws with them.
#include <motionstage/effects/levels/CurvesEffect.h>
#include <motionstage/effects/textures/ColourFlipFlopEffect.h>
#include <motionstage/effects/textures/GradientEffect.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/effects/textures/TypeliftEffect.h>
#include <motionstage/scene/Composition.h>
#include <motionstage/scene/MostLayers.h>
#include <platform/media/InTime.h>
#include <platform/media/OpenedMovie.h>
#include <qffcodec/QFFFileWriter.h>
#include <rasterdeck/Typelift.h>
#include <toolkit/MemoryBudget.h>
#include "EffectTable.h"

namespace
{
    using namespace test;

    // A picture of 4 x 4 in quarters: red, lime, blue, and one that can't be seen.
    const juce::File& quarters()
    {
        // Written on the first call and then shared by the tests of this process.
        static const auto file = []
        {
            juce::Image image (juce::Image::ARGB, 4, 4, true);
            image.clear ({ 0, 0, 2, 2 }, juce::Colours::red);
            image.clear ({ 2, 0, 2, 2 }, juce::Colours::lime);
            image.clear ({ 0, 2, 2, 2 }, juce::Colours::blue);

            const auto made = temporaryFolder().getChildFile ("quarters.png");
            // The stream is closed when the lambda returns, so the file is complete before its
            // path gets to a reader.
            juce::FileOutputStream out (made);
            juce::PNGImageFormat().writeImageToStream (image, out);
            return made;
        }();

        return file;
    }

    uint32_t quarterAt (int x, int y)
    {
        // Repeats the picture to both sides. The remainder of a negative number is negative in
        // C++, hence the added 4: x = -3 gives -3 + 4 = 1, the left half, and x = -1 gives 3, the
        // right one.
        const auto right = ((x % 4) + 4) % 4 >= 2, below = ((y % 4) + 4) % 4 >= 2;
        return below ? (right ? 0 : 0xff0000ff) : right ? 0xff00ff00 : 0xffff0000;
    }

    Settings texture (const Settings& more = {})
    {
        Settings settings { { "Folder or TzD path", quarters().getParentDirectory().getFullPathName() },
                            { "Custom Pattern File", quarters().getFileName() },
                            { "QFF Content Type", false } };
        settings.insert (settings.end(), more.begin(), more.end());
        return settings;
    }

    // The shape keeps the lower of the two alphas; what a texture at (left, top) doesn't cover stays.
    template <typename Colour>
    Formula stamped (juce::Rectangle<int> covered, Colour colourAt)
    {
        // Captures by value, since the formula is called after the arguments of stamped are gone.
        return [=] (Picture p)
        {
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    if (covered.contains (x, y))
                    {
                        auto& pixel = p[(size_t) (y * width + x)];
                        const uint32_t colour = colourAt (x, y);
                        // For example, red 0xffff0000 on 0x80ffffff gives 0x80ff0000. Where either
                        // alpha is 0 the whole pixel becomes 0, with no colour left in it.
                        const auto alpha = std::min (colour >> 24, pixel >> 24);
                        pixel = alpha == 0 ? 0 : (colour & 0xffffff) | alpha << 24;
                    }

            return p;
        };
    }

    const juce::Rectangle<int> whole (width, height);

    Formula gradient (juce::ColourGradient colours)
    {
        return kernel ([=] (Canvas& canvas)
        {
            // The gradient is drawn on a canvas of its own and made straight again before the
            // stencil blend puts it on the letters.
            Canvas fill (width, height);
            fill.CreateGradient (colours);
            fill.unPremultiply();
            canvas.run (BlendFunctions::Blend_Stencil_Alpha_32_LE, fill.getFrameBuffer(), 100, 0L, 0L, 0L, 0L, nullptr);
        });
    }

    // The parameter is a copy that serves as a picture of 1 x 1, drawn on in place.
    uint32_t pixelOf (Effect& effect, uint32_t pixel)
    {
        effect.render (&pixel, 1, 1);
        return pixel;
    }
}

TEST (EffectFormulas, Textures)
{
    // The colours that a gradient starts and ends with when nothing is set. The case with Invert
    // Matte relies on them too: its red start turns into cyan, and mint into 255 minus each part,
    // (180, 5, 75).
    const juce::Colour sand (245, 240, 180), mint (75, 250, 180);
    // For a texture whose corner lies at (3, 1): that pixel asks for (0, 0), which is red.
    const auto third = [] (int x, int y) { return quarterAt (x - 3, y - 1); };

    // Pairs an effect and its settings with a formula that works out the same picture in another
    // way. Cases without settings show what an effect does by itself, which for those that need a
    // texture is nothing.
    const EffectCase cases[]
    {
        { "Gradient_Effect", {}, gradient ({ sand, width / 2.0f, 0, mint, width / 2.0f, height, false }) },
        { "Gradient_Effect", { { "Gradient Type", 2 }, { "Start", KeyValueObj (juce::Colours::red) }, { "Invert Matte", true },
          { "Canvas Width", width } },
          gradient ({ juce::Colours::cyan, width / 2.0f, 0, juce::Colour (180, 5, 75), width / 2.0f, height, true }) },
        { "Gradient_Effect", { { "Set all as Solid Bands", true }, { "Composite with original", true } }, [=] (const Picture& p)
          {
              Canvas canvas (p.data(), width, height);
              // With two colours in solid bands the first one fills the whole picture, so the end
              // colour doesn't show. The band takes the alpha of the letters and is then blended
              // over them, because the original is kept beneath.
              const Canvas band (stamped (whole, [=] (int, int) { return sand.getARGB(); }) (p).data(), width, height);
              canvas.BlendNormal (&band, 100);
              return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + p.size());
          } },
        { "GradientMatte", { { "Start", KeyValueObj (juce::Colours::white) }, { "End", KeyValueObj (juce::Colours::white) } },
          unchanged, 1 },
        { "GradientMatte", { { "Start", KeyValueObj (juce::Colours::red) }, { "End", KeyValueObj (juce::Colours::red) } },
          eachPixel ([] (uint32_t p) { return (p & 0xffffff) | 76 * (p >> 24) / 255 << 24; }), 1 },

        { "Pattern Fill", {}, unchanged },
        { "CG_ImageFillEffect", {}, unchanged },
        { "CG_ImageFillEffect", texture(), stamped (whole, quarterAt) },
        { "CG_ImageFillEffect", texture ({ { "Tile", false } }), stamped ({ 3, 1, 4, 4 }, third) },
        { "CG_ImageFillEffect", texture ({ { "Tile", false }, { "Place Texture", 2 }, { "BaseYPosition", 7 } }),
          stamped ({ 3, 3, 4, 4 }, [] (int x, int y) { return quarterAt (x - 3, y - 3); }) },
        { "CG_ImageFillEffect", texture ({ { "Offset", { 1, 0 } }, { "Random Vertical", true }, { "RandomY", 2 } }),
          stamped (whole, [] (int x, int y) { return quarterAt (x - 1, y - 2); }) },

        { "TextureMatteEffect", {}, unchanged },
        { "TextureMatteEffect", texture(), [] (Picture p)
          {
              // Just the alpha goes where the texture can't be seen; the colour bits beneath stay,
              // and the comparison includes them.
              for (int i = 0; i < width * height; ++i)
                  if (quarterAt (i % width, i / width) == 0)
                      p[(size_t) i] &= 0xffffff;
              return p;
          } },
        { "TextureMatteEffect", texture ({ { "Matte Type", 2 } }), [] (Picture p)
          {
              for (int i = 0; i < width * height; ++i)
              {
                  // Here the brightness of the texture becomes the alpha: 0.299 * 255 is 76 for
                  // red, 0.587 * 255 is 149 for lime and 0.114 * 255 is 29 for blue. Pixels up to
                  // 0xffffff have no alpha and must not get one, so they count as uncovered.
                  const auto q = p[(size_t) i] > 0xffffff ? quarterAt (i % width, i / width) : 0;
                  p[(size_t) i] = (p[(size_t) i] & 0xffffff) | (q == 0xffff0000 ? 76u : q == 0xff00ff00 ? 149u : q != 0 ? 29u : 0u) << 24;
              }
              return p;
          } },

        { "Color Flip Flop", {}, unchanged },
        { "Texture Flip Flop", {}, unchanged },

        { "CG_TypeliftEffect", {}, unchanged, 1 },
        { "CG_TypeliftEffect",
          { { "Depth", 2 }, { "Angle", 90 }, { "Opacity", 100 }, { "Fill Color", juce::Colours::red }, { "Depth Only", true } },
          kernel ([] (Canvas& canvas)
          {
              // Calls the drawing code directly with the values from the settings above, so this
              // case checks that the effect hands them on, not how the depth looks.
              StructTypeliftConfigParams_tag body;
              body.pixels = canvas.getFrameBuffer();
              body.width = width;
              body.height = height;
              body.depth = 2;
              body.angle = 90;
              body.fillColour = 0xffff0000;
              body.depthOnly = true;
              Typelift::PerformTypelift (body);
          }) },
        { "CG_TypeliftEffect", texture ({ { "Fill", 2 }, { "Fill type", 3 } }), eachPixel ([i = 0] (uint32_t p) mutable
          {
              // The function is given a colour but no place, so it counts the pixels itself. That
              // needs them to come row by row from the top left.
              const auto colour = quarterAt (i % width, i / width);
              ++i;
              return (p & 0xff000000) | (p < 0x1000000 ? 0 : colour & 0xffffff);
          }), 1 },

        { "Curves", {}, unchanged },
        { "Curves", { { "Input", 255 }, { "Output", 0 } }, eachPixel ([] (uint32_t p) { return p ^ 0xffffff; }) },
    };
    expectFormulas (cases);
}

TEST (GradientEffect, ColoursInBetween)
{
    GradientEffect effect;
    EXPECT_EQ (effect.getNumberOfAttribute(), 21);
    effect.AddColourAttributeAt (1);
    effect.AddColourAttributeAt (2);
    // A colour takes four attributes, so two more make 21 + 8 = 29. The first one in between
    // begins at 6 and has its position two further on, at 8.
    ASSERT_EQ (effect.getNumberOfAttribute(), 29);
    EXPECT_EQ (effect.getAttributeAt (6)->name, "Color 1");
    // Halfway between the neighbours: (245 + 75) / 2 = 160, (240 + 250) / 2 = 245, and 180 in
    // both.
    EXPECT_EQ (effect.getAttributeAt (6)->value.colour, KeyColour (160, 245, 180));
    EXPECT_EQ (effect.getAttributeAt (8)->value.x, 0.5);
    // Counted from the back, as the end colour moves with the number of colours: its own four
    // attributes and the eleven behind them make 15.
    EXPECT_EQ (effect.getAttributeAt (29 - 15)->name, "End");

    // A colour that is no band ends "all".
    attributeOf (effect, "Set all as Solid Bands").SetValue (true);
    EXPECT_TRUE (effect.getAttributeAt (6)->value.flag);
    effect.getAttributeAt (6)->SetValue (KeyValueObj (juce::Colours::red));
    EXPECT_FALSE (attributeOf (effect, "Set all as Solid Bands").value.flag);

    // Counts from the start colour, so 1 is "Color 1", and "Color 2" moves up into its place.
    effect.RemoveColourAttributeAt (1);
    EXPECT_EQ (effect.getAttributeAt (6)->name, "Color 2");
    // The start colour can't be removed: three colours are left before and after this call.
    effect.RemoveColourAttributeAt (0);
    EXPECT_EQ (effect.getNumberOfColours(), 3);
    effect.Reset();
    EXPECT_EQ (effect.getNumberOfColours(), 2);

    // A picture of another size gets a gradient of its own.
    for (int size : { 2, 20 })
    {
        std::vector<uint32_t> pixels ((size_t) (size * size), 0xff000000);
        // The cast is needed because the render that GradientEffect declares hides the one of
        // Effect that takes plain pixels.
        static_cast<Effect&> (effect).render (pixels.data(), size, size);
        EXPECT_NE (pixels.back(), 0xff000000);
    }
}

TEST (GradientEffect, OfAStrangerHasNoMoreColoursThanCanBeDrawn)
{
    const auto element = juce::parseXML ("<EFFECT><ATTRIBUTES>" + juce::String::repeatedString ("<A/>", 150000) + "</ATTRIBUTES></EFFECT>");
    GradientEffect effect;
    // A wide limit, which a slow machine keeps but loading whose time grows with the square of the
    // number of attributes may not.
    const auto start = juce::Time::getMillisecondCounter();
    EXPECT_TRUE (effect.LoadDataFromXml (*element));
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 10000u);
    EXPECT_EQ (effect.getNumberOfColours(), 500);
}

TEST (GradientEffect, ReadsOlderFiles)
{
    const auto attribute = [] (const char* name, const char* more) { return "<ATTRIBUTE name='" + juce::String (name) + "' "
                                                                     + more + "/>"; };
    const auto stop = [&] (const char* colour, const char* place)
    {
        // The last attribute has no name, but fills up the four places of a colour, so that the
        // next one begins where it is expected.
        return attribute ("Color", colour) + attribute ("Opacity", "value='80'") + attribute ("Position", place) + attribute ("", "");
    };
    const auto xml = juce::parseXML ("<EFFECT isEnabled='1'><ATTRIBUTES>" + attribute ("Simple Gradient", "")
                                     + stop ("value='1,2,3,255'", "value='0,0'")
                                     + stop ("value='4,5,6,255'", "value='0.3,0'") + stop ("value='7,8,9,255'", "value='1,1'")
                                     + attribute ("Gradient Type", "value='9'") + attribute ("Canvas Width", "value='50'")
                                     + attribute ("Canvas Height", "value='-1'") + attribute ("Offset X", "value='3'")
                                     + attribute ("Offset Y", "value='4'") + "</ATTRIBUTES></EFFECT>");
    GradientEffect effect;
    ASSERT_TRUE (effect.LoadDataFromXml (*xml));
    ASSERT_EQ (effect.getNumberOfColours(), 3);
    // The second of three stops is the first one in between, at the same place 6 as in a gradient
    // made by hand.
    EXPECT_EQ (effect.getAttributeAt (6)->value.colour, KeyColour (4, 5, 6));
    EXPECT_EQ (effect.getAttributeAt (8)->value.x, 0.3);
    // There is no type 9, so the first one is taken instead.
    EXPECT_EQ (attributeOf (effect, "Gradient Type").value.x, 1);
    EXPECT_EQ (attributeOf (effect, "Canvas Width").value.x, 50);
    EXPECT_EQ (attributeOf (effect, "Offset Y").value.x, 4);

    EXPECT_TRUE (effect.LoadDataFromXml (*juce::parseXML ("<EFFECT><ATTRIBUTES><ATTRIBUTE/></ATTRIBUTES></EFFECT>")));
    // An element that holds no gradient is accepted, but leaves the colours as they were.
    EXPECT_EQ (effect.getNumberOfColours(), 3);
}

TEST (Textures, ComeFromPackagesToo)
{
    struct WhileOthersAreLate : Effect
    {
        WhileOthersAreLate() : Effect ({ "Late", "Late" }) {}
        // Raises the shared count of late reads in the middle of drawing the texture. The texture
        // itself came in time, so its picture must be the same with this effect as without.
        void render (Canvas&, const FrameContext&) override    { ++media::timesLate; }
    };

    const auto package = [] (const char* extension, QFFContentType type)
    {
        const auto file = temporaryFolder().getChildFile (juce::String ("quarters.") + extension);
        QFFFileWriter writer;
        // The data of the user goes in first, then the picture, and WriteFile comes last, as it
        // writes what was gathered until then.
        EXPECT_TRUE (writer.LoadUserData ({}, file.getFullPathName(), "", TzDownloadType::unknown, ""));
        writer.AddData (quarters().createInputStream(), "quarters.png", type);
        EXPECT_TRUE (writer.WriteFile());
        return file.getFullPathName();
    };

    // Previews stand for textures of four times their size, and go by the texture's name.
    const auto fill = makeEffect ("CG_ImageFillEffect", { { "Folder or TzD path", package ("tzTexture", QFFContentType::preview) },
                                                         { "Custom Pattern File", "quarters.tif" } });
    std::vector<uint32_t> pixels;

    for (const bool isOtherLate : { false, true })
    {
        if (isOtherLate)
            fill->GetEffectComposition()->GetLayerAt (0)->AddEffect (std::make_unique<WhileOthersAreLate>());

        pixels.assign (16 * 16, 0xffffffff);
        fill->render (pixels.data(), 16, 16);
        // The preview of 4 x 4 is drawn 16 wide, so its quarters are 8 x 8 each: red, lime, blue,
        // and nothing in the last corner. The name asked for ends in .tif and the one in the
        // package in .png, so the ending doesn't count.
        EXPECT_EQ (pixels[2], 0xffff0000) << isOtherLate;
        EXPECT_EQ (pixels[15], 0xff00ff00);
        EXPECT_EQ (pixels[15 * 16], 0xff0000ff);
        EXPECT_EQ (pixels[16 * 16 - 1] >> 24, 0u);
    }

    // Each letter shows it, and a large one takes long to read.
    EXPECT_TRUE (temporaryFolder().getChildFile ("quarters.tzTexture").deleteFile());
    pixels.assign (16 * 16, 0xffffffff);
    fill->render (pixels.data(), 16, 16);
    // The package is deleted by now, so this red can come just from what the effect has kept.
    EXPECT_EQ (pixels[2], 0xffff0000);

    const auto pattern = makeEffect ("Pattern Fill", { { "Folder or TzD path", package ("tzPattern", QFFContentType::source) },
                                                       { "Pattern File name", "quarters.png" } });

    // A window has no time for thousands of small tiles. What was left out comes later.
    for (const auto& [tileWidth, hasTime, copies] : { std::tuple (100.0, true, 1), { 50.0, false, 0 }, { 50.0, true, 2 } })
    {
        attributeOf (*pattern, "Tile Size").SetValue ({ true, tileWidth, 100 });
        // The lambda holds its own copy of the answer, since the hook is a global that outlives
        // this round of the loop.
        media::readersEndWhen = [isTooLate = ! hasTime] { return isTooLate; };
        std::fill (pixels.begin(), pixels.end(), 0xffffffff);
        pattern->render (pixels.data(), 16, 16);
        // A copy of the picture has 16 - 4 = 12 pixels that can be seen. Without time there are
        // none, and the next round with the same tile size must draw both copies, 24 pixels,
        // rather than keep the empty result.
        EXPECT_EQ (std::count_if (pixels.begin(), pixels.end(), [] (uint32_t p) { return p > 0xffffff; }), 12 * copies);
    }

    // The hook is global and would reach into the tests that run after this one.
    media::readersEndWhen = nullptr;
    // Two copies share 16 columns, so each has 8 x 16 pixels. A picture of 4 x 4 in the middle of
    // that begins at column (8 - 4) / 2 = 2 and row (16 - 4) / 2 = 6, with its red quarter.
    EXPECT_EQ (pixels[6 * 16 + 2], 0xffff0000);
}

TEST (Textures, CoverLettersOfAnyWidth)
{
    constexpr int width = 2600;
    const auto fill = makeEffect ("CG_ImageFillEffect", texture());
    fill->PrepareForGlyph ({});
    std::vector<uint32_t> pixels (width, 0xffffffff);
    fill->render (pixels.data(), width, 1);
    // The top row of the texture is red and lime without a gap, so a white pixel would be one that
    // the texture didn't reach.
    EXPECT_EQ (std::count (pixels.begin(), pixels.end(), 0xffffffff), 0);
}

// As a photograph that is enlarged, or a text that is looked at closely: it gets fewer pixels, but its own size.
TEST (Textures, AreEnlargedInAWindowToo)
{
    constexpr int enlarged = 9000;
    Canvas canvas (6000, 4, (short) 32);
    canvas.Fill (0xffffffff);
    // Not used by name, but it has to live until the picture is drawn.
    const media::Patience patience (media::Patience::in (60000));
    makeEffect ("CG_ImageFillEffect", texture())->render (canvas, { .scale = 4.0f / enlarged });

    // The four pixels of the texture are spread over 9000, so red ends at 4500: column 1000 lies
    // in it, and column 5700 in lime. The limits of 200 leave room for smoothing between the two.
    const juce::Colour left (canvas._frameData[1000]), right (canvas._frameData[5700]);
    EXPECT_GT (left.getRed() - left.getGreen(), 200);
    EXPECT_GT (right.getGreen() - right.getRed(), 200);
}

// The effects on a texture work once on each one, not again on every frame.
TEST (Textures, HaveEffectsOfTheirOwn)
{
    const auto fill = makeEffect ("CG_ImageFillEffect", texture());
    // A texture without effects saves no composition at all.
    EXPECT_EQ (fill->getXmlElement (1)->getChildByName ("COMPOSITION"), nullptr);
    auto& layer = *fill->GetEffectComposition()->GetLayerAt (0);
    layer.AddEffect (makeEffect ("ADBE Invert", {}));

    const auto loaded = makeEffect ("CG_ImageFillEffect", {});
    // Goes through a copy and its XML at once, so an effect that either of them loses is missed
    // below.
    loaded->LoadDataFromXml (*fill->CreateCopy()->getXmlElement (1));
    EXPECT_EQ (loaded->GetEffectComposition()->GetLayerAt (0)->GetNumberOfEffects(), 1);

    // Inverted red is cyan, and must still be cyan in the second frame, not inverted back.
    // Switching the effect off gives red again, and the value 3 turns green alone around, which
    // makes yellow. Both changes have to be noticed, although the texture stays the same.
    for (uint32_t expected : { 0xff00ffff, 0xff00ffff, 0xffff0000, 0xffffff00 })
    {
        if (expected == 0xffff0000)
            layer.GetEffectAt (0)->enabled = false;

        if (expected == 0xffffff00)
        {
            layer.GetEffectAt (0)->enabled = true;
            layer.GetEffectAt (0)->getAttributeAt (0)->SetValue (3);
        }

        std::vector<uint32_t> pixels (16, 0xffffffff);
        fill->render (pixels.data(), 4, 4);
        EXPECT_EQ (pixels[0], expected);
    }
}

// A text is shown at any zoom, and with fewer pixels when that takes long. Then it is written at its own size.
TEST (Textures, HaveTheirEffectsAtTheSizeThatIsDrawn)
{
    struct Noting : Effect
    {
        explicit Noting (float& noted) : Effect ({ "Noting", "Noting" }), scale (noted) {}
        void render (Canvas&, const FrameContext& frame) override    { scale = frame.scale; }

        // Refers to a variable of the test, as the effect itself belongs to the layer once it is
        // added.
        float& scale;
    };

    float drawnAt = 0;
    const auto fill = makeEffect ("CG_ImageFillEffect", texture());
    fill->GetEffectComposition()->GetLayerAt (0)->AddEffect (std::make_unique<Noting> (drawnAt));

    // Both sizes go through the same fill, so what was made for 4 must not be used again for 1.
    for (const float scale : { 4.0f, 1.0f })
    {
        std::vector<uint32_t> pixels (16, 0xffffffff);
        fill->render (pixels.data(), 4, 4, { .scale = scale });
        EXPECT_EQ (drawnAt, scale);
    }
}

TEST (Textures, WithinTexturesAreReadOnce)
{
    auto effect = std::make_unique<juce::XmlElement> ("EFFECT");

    for (int i = 0; i < 100'000; ++i)
        effect->prependChildElement (new juce::XmlElement ("UNKNOWN"));

    for (int depth = 0; depth < 20; ++depth)
    {
        auto outer = std::make_unique<juce::XmlElement> ("EFFECT");
        outer->setAttribute ("uniqname", "CG_ImageFillEffect");
        outer->createNewChildElement ("ATTRIBUTES");
        auto* layer = outer->createNewChildElement ("COMPOSITION")->createNewChildElement ("LAYER");
        layer->setAttribute ("sourceid", 1);
        // The outer element takes over the inner one, and then becomes the inner one of the next
        // round: 20 textures, each in the layer of another.
        layer->createNewChildElement ("EFFECTS")->addChildElement (effect.release());
        effect = std::move (outer);
    }

    // 50 << 20 bytes are 50 MB. Copying the 100,000 elements at each of 20 levels would make two
    // million of them, and reading them twice per level would double the work 20 times.
    const MemoryBudget budget (50 << 20);
    EXPECT_TRUE (makeEffect ("CG_ImageFillEffect", {})->LoadDataFromXml (*effect));
}

TEST (FlipFlops, ChooseSwatches)
{
    ColourFlipFlopEffect effect;
    const auto chosen = [&] (int glyph, int word) { effect.PrepareForGlyph ({ glyph, word }); return effect.currentSwatch; };

    // The braces are evaluated from left to right, so the letters come in order. Three swatches
    // take turns: letter 3 begins again at 0, and so does 21, as 21 = 7 * 3.
    EXPECT_EQ ((std::array { chosen (0, 0), chosen (1, 0), chosen (2, 0), chosen (3, 1), chosen (21, 1) }), (std::array { 0, 1, 2, 0, 0 }));
    effect.setFlipFlopOrder (EnumFlipFlopOrder::perWord);
    EXPECT_EQ (chosen (0, 1), 1);
    effect.setFlipFlopType ("");
    // Without an order there is no swatch to choose, which is -1.
    EXPECT_EQ (chosen (0, 1), -1);

    effect.RandFlipFlopType (7);
    auto digits = effect.getFlipFlopType().toStdString();
    effect.RandFlipFlopType (7);
    // The same number gives the same order again, and sorting shows that it has the digits 1 to 9
    // once each.
    EXPECT_EQ (effect.getFlipFlopType(), juce::String (digits));
    std::sort (digits.begin(), digits.end());
    EXPECT_EQ (digits, "123456789");

    for (int number : { 5, 6, 7, 5 })
        EXPECT_EQ (effect.updUserDefFlipFlopTypeArr (juce::String (number)), number);

    // Copies and files change them in turn, too: the one that the user typed last stays.
    ColourFlipFlopEffect first, read;
    first.updUserDefFlipFlopTypeArr ("321");
    read.LoadDataFromXml (*first.getXmlElement (1));
    const auto copied = first.CreateCopy();

    for (auto* later : { dynamic_cast<FlipFlopEffect*> (copied.get()), static_cast<FlipFlopEffect*> (&read) })
        EXPECT_EQ (later->updUserDefFlipFlopTypeArr ("4321"), 6);

    effect.setFlipFlopType (juce::String::repeatedString ("12", 1000));
    ColourFlipFlopEffect loaded;
    EXPECT_TRUE (loaded.LoadDataFromXml (*effect.getXmlElement (1)));
    // The order had 2000 digits, and is cut to 1000 when it is read.
    EXPECT_EQ (loaded.getFlipFlopType().length(), 1000);

    // Whole pictures in the chosen colour
    effect.currentSwatch = 0;
    effect.setFlipFlopEffect (EnumColorFlipFlopEffect::fill);
    EXPECT_EQ (pixelOf (effect, 0xff808080) & 0xffffff, 0xff0053u);
    effect.setFlipFlopEffect (EnumColorFlipFlopEffect::simpleColorize);
    // Colorizing keeps the brightness, so white stays white, whatever the swatch.
    EXPECT_EQ (pixelOf (effect, 0xffffffff), 0xffffffff);

    const auto copy = effect.CreateCopy();
    // The chosen swatch belongs to the letter being drawn, not to the settings: a copy begins
    // without one, though its XML is the same.
    EXPECT_EQ (static_cast<ColourFlipFlopEffect&> (*copy).currentSwatch, -1);
    EXPECT_EQ (copy->getXmlElement (1)->toString(), effect.getXmlElement (1)->toString());
}

TEST (FlipFlops, TexturesBelongToTheirSwatches)
{
    auto effect = std::make_unique<TextureFlipFlopEffect>();
    auto fill = std::make_unique<ImageFillEffect>();

    for (auto& [name, value] : texture())
        attributeOf (*fill, name).SetValue (value);

    effect->SetTextureFillEffectAtSwatch (std::move (fill), 2);
    const auto copy = effect->CreateCopy(), loaded = Effect::getEffectByName ("Texture Flip Flop");
    EXPECT_TRUE (loaded->LoadDataFromXml (*effect->getXmlElement (1)));
    // Gone before the others draw, which shows that they have textures of their own.
    effect.reset();

    for (auto* other : { copy.get(), loaded.get() })
    {
        auto& flipFlop = static_cast<TextureFlipFlopEffect&> (*other);
        EXPECT_EQ (flipFlop.GetTextureFillEffectAtSwatch (1), nullptr);
        flipFlop.currentSwatch = 1;
        // A swatch without a texture leaves the pixel alone.
        EXPECT_EQ (pixelOf (flipFlop, 0xffffffff), 0xffffffff);
        flipFlop.currentSwatch = 2;
        EXPECT_EQ (pixelOf (flipFlop, 0xffffffff), 0xffff0000);
    }

    auto& fillOfLoaded = *static_cast<TextureFlipFlopEffect&> (*loaded).GetTextureFillEffectAtSwatch (2);
    EXPECT_FALSE (fillOfLoaded.getAttributeAt (9)->shown);

    {
        const CountedParts parts;
        // Uses up the parts that may still be made while the count above is in force, so loading
        // finds none left for the texture and leaves its swatch empty.
        while (CountedParts::takeOne()) {}
        const auto tooMany = Effect::getEffectByName ("Texture Flip Flop");
        tooMany->LoadDataFromXml (*copy->getXmlElement (1));
        EXPECT_EQ (static_cast<TextureFlipFlopEffect&> (*tooMany).GetTextureFillEffectAtSwatch (2), nullptr);
    }

    // The user's own picture keeps its name while its drive is away.
    fillOfLoaded.SetPreviewLocation ("/media/away/Walls");
    fillOfLoaded.SetTextureName ("brick.png");
    // This effect already has a texture at swatch 2, which the loaded one has to replace, name
    // included.
    EXPECT_TRUE (copy->LoadDataFromXml (*loaded->getXmlElement (1)));
    EXPECT_TRUE (copy->getXmlElement (1)->toString().contains ("brick.png"));
}

TEST (TypeliftEffect, SharesTheAttributesOfItsTexture)
{
    TypeliftEffect effect;
    EXPECT_EQ (effect.getNumberOfAttribute(), 47);
    EXPECT_EQ (effect.getAttributeAt (7)->name, "Place Texture");
    EXPECT_EQ (effect.getAttributeAt (26)->name, "Offset");
    effect.getAttributeAt (8)->SetValue (60);
    // Both lists hold the same attribute, number 8 here and number 1 in the texture, so a change
    // by one way shows in the other.
    EXPECT_EQ (effect.GetTextureFillEffect().getAttributeAt (1)->value.x, 60);

    effect.enabled = false;
    // Reset touches neither the switch nor the 60 in the texture: the copies made afterwards are
    // still expected to have both.
    effect.Reset();
    effect.GetTextureFillEffect().GetEffectComposition()->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("ADBE Invert"));
    const auto copy = effect.CreateCopy(), loaded = Effect::getEffectByName (effect.GetUniqueEffectName());
    EXPECT_TRUE (loaded->LoadDataFromXml (*copy->getXmlElement (1)));

    for (auto* other : { copy.get(), loaded.get() })
    {
        auto& fill = static_cast<TypeliftEffect&> (*other).GetTextureFillEffect();
        EXPECT_FALSE (other->enabled);
        EXPECT_EQ (fill.getAttributeAt (1)->value.x, 60);
        EXPECT_EQ (fill.GetEffectComposition()->GetLayerAt (0)->GetNumberOfEffects(), 1);
    }
}

TEST (CurvesEffect, KeepsItsCurvesUntilReset)
{
    CurvesEffect effect;
    auto& red = effect.GetCurve (Red);
    std::fill (std::begin (red.table.outputval), std::end (red.table.outputval), 7.0);
    // The points are set to match the table, a level line at 7, since the points are what is
    // compared after loading.
    red.points = { { 0, 7 }, { 255, 7 } };
    auto &channel = attributeOf (effect, "Channel"), &input = attributeOf (effect, "Input");
    // 2 is red and 3 is green. The input of 30 is stored with the red curve, and choosing green
    // shows that curve's own input, 0. SetAttrValue is used so that the effect takes part in the
    // change.
    effect.SetAttrValue (channel, 2);
    effect.SetAttrValue (input, 30);
    effect.SetAttrValue (channel, 3);
    EXPECT_EQ (input.value.x, 0);
    EXPECT_EQ (effect.GetCurrentChannel(), Green);

    CurvesEffect loaded;
    EXPECT_TRUE (loaded.LoadDataFromXml (*effect.getXmlElement (1)));
    const auto copy = effect.CreateCopy();

    for (auto* other : { &loaded, static_cast<CurvesEffect*> (copy.get()), &effect })
    {
        EXPECT_EQ (other->GetCurve (Red).input, 30);
        EXPECT_EQ (other->GetCurve (Red).points, red.points);
        // Red 0x10 becomes 7 by the table, while 0x20 and 0x30 pass through curves that weren't
        // changed.
        EXPECT_EQ (pixelOf (*other, 0xff102030), 0xff072030);
        EXPECT_EQ (pixelOf (*other, 0xff102030), 0xff072030);      // in every frame
    }

    effect.Reset();
    // Seen through the reference from the beginning, so Reset empties the curve in place rather
    // than putting another there.
    EXPECT_TRUE (red.points.empty());
    EXPECT_EQ (pixelOf (effect, 0xff102030), 0xff102030);
}
