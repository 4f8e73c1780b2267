// Typefaces of the type engine, and the cache that renders their glyphs.
#include <motionstage/effects/textures/ColourFlipFlopEffect.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/text/TypefaceGlyphs.h>
#include "EffectTable.h"
#include "GlyphFonts.h"

using namespace test;

// Lengths in the picture, whole.
static juce::Rectangle<float> visiblePart (const GlyphPicture& picture)
{
    // The image is cropped to what can be seen; its position says where that lies in the whole
    // picture.
    return picture.image.getBounds().toFloat() + picture.position.toFloat();
}

TEST (GlyphPictures, InstalledFontsAreDrawnAsTheirOutlines)
{
    const GlyphScene scene;
    const auto face = scene.face();
    EXPECT_EQ (face->getData().characters.size(), 152u);
    // A blank has no glyph and so no picture, but findLacking below doesn't count it as lacking.
    EXPECT_EQ (face->GetGlyphFor (' '), nullptr);
    // Code 0x80 is a usual one, but this font lacks it.
    EXPECT_TRUE (face->GetAllValidCharacters().containsChar ('z') && ! face->GetAllValidCharacters().containsChar (0x80));

    const auto text = juce::String::fromUTF8 ("Größe Ελλάδα Привет Łódź €");
    EXPECT_EQ (face->findLacking (text + juce::String::fromUTF8 ("日本")), juce::String::fromUTF8 ("日本"));

    // Level 3 is full size, level 2 a quarter and level 1 an eighth of it.
    for (const auto& [level, divisor] : { std::pair (1, 8), { 2, 4 }, { 3, 1 } })
    {
        face->SetRenderResolution (level);

        for (int letter : { (int) 'A', (int) 'g', (int) '.', 0x396, 0x416 })      // the last two are Greek and Cyrillic
        {
            const auto picture = LYGlyphCache::GetInstance().WaitForImage ({ face, letter });
            const auto& character = *face->GetGlyphFor ((juce::juce_wchar) letter);
            // Whole numbers, rounded down like the division.
            EXPECT_EQ (picture.wholeSize, juce::Point (character.box.getWidth() / divisor, character.box.getHeight() / divisor));

            // The pen stands at the base point.
            const auto outline = TypefaceGlyphs::getOutline (dejaVu, (juce::juce_wchar) letter).getBounds() * (1.3f * 2048);
            // An outline of height 1 becomes 1.3 * 2048 = 2662.4 high at full size, and 332.8 at
            // level 1. It is measured from the pen, so the base point is added to get its place in
            // the box.
            const auto expected = (outline + juce::Point (character.baseX, character.baseY).toFloat()) / (float) divisor;
            const auto found = visiblePart (picture);
            // Cropping goes by whole pixels and edges are smoothed, so a side may be off by a
            // little more than one.
            EXPECT_NEAR (found.getX(), expected.getX(), 1.6f) << letter << level;
            EXPECT_NEAR (found.getY(), expected.getY(), 1.6f) << letter << level;
            EXPECT_NEAR (found.getRight(), expected.getRight(), 1.6f) << letter << level;
            EXPECT_NEAR (found.getBottom(), expected.getBottom(), 1.6f) << letter << level;

            // As much ink as the outline covers.
            juce::Image reference (juce::Image::ARGB, picture.image.getWidth(), picture.image.getHeight(), true);
            juce::Graphics g (reference);
            g.setColour (juce::Colours::white);
            // Moved to the top left corner, because the reference has the size of the cropped
            // picture and not of the box.
            g.fillPath (TypefaceGlyphs::getOutline (dejaVu, (juce::juce_wchar) letter),
                        juce::AffineTransform::scale (1.3f * 2048 / (float) divisor).translated (-outline.getPosition() / (float) divisor));

            const auto ink = [] (const juce::Image& image)
            {
                double sum = 0;

                for (int y = 0; y < image.getHeight(); ++y)
                    for (int x = 0; x < image.getWidth(); ++x)
                        sum += image.getPixelAt (x, y).getFloatAlpha();

                return sum;
            };
            // The bounds alone wouldn't show whether the holes in "A" and "g" are open. The sum of
            // alpha does, within 3 percent.
            EXPECT_NEAR (ink (picture.image) / ink (reference), 1, 0.03) << letter << level;
        }
    }
}

TEST (GlyphPictures, FontsOfPicturesAreReadFromTheirContainers)
{
    const PictureFont font;
    const auto face = TypeFaceCache::GetFromFile (font.file);
    ASSERT_NE (face, nullptr);
    // The same object, not just an equal one: the cache shares its faces.
    EXPECT_EQ (face, TypeFaceCache::GetFromFile (font.file));
    EXPECT_EQ (face->getData().fullName, "Squares");
    // Only two letters are in the font; the blank and the line break come in addition.
    EXPECT_EQ (face->GetAllValidCharacters(), "Ab \n");
    // The name is decoded from "small%20b.png" and has lost its folder.
    EXPECT_EQ (face->GetGlyphFor ('b')->imageName, "small b.png");
    EXPECT_EQ (face->GetHashCodeForFont(), font.file.getFullPathName().hashCode64());

    auto& cache = LYGlyphCache::GetInstance();
    EXPECT_FALSE (cache.WaitForImage ({ face, 'A' }).image.isValid());      // no container yet
    // A failure is remembered, so callers can tell it from a picture that is still to come.
    EXPECT_TRUE (cache.HasFailed ({ face, 'A' }));

    face->SetLayerPreviewPath (font.container.getFullPathName());
    face->SetDraftPreviewPath (font.container.getFullPathName());
    const auto picture = cache.WaitForImage ({ face, 'b' });
    // The margin is gone from the image but kept in its position.
    EXPECT_EQ (visiblePart (picture), juce::Rectangle<float> (5, 4, 20, 10));
    EXPECT_EQ (picture.image.getPixelAt (0, 0), juce::Colours::blue);

    // In the box, which is twice as large as the picture.
    EXPECT_EQ (picture.image.getBounds().toFloat().transformedBy (picture.toBoxOf (*face->GetGlyphFor ('b'))),
               juce::Rectangle<float> (10, 8, 40, 20));

    // Drafts have names of their own, "A_draft.png". For "b" there is none, and the usual picture
    // doesn't take its place.
    EXPECT_EQ (cache.GetDraftImageFor (*face, 'A').image.getPixelAt (0, 0), juce::Colours::pink);
    EXPECT_FALSE (cache.GetDraftImageFor (*face, 'b').image.isValid());
}

TEST (GlyphPictures, FontsOfPicturesGetTheLookOfTheirComposition)
{
    const PictureFont font;
    auto& project = Project::GetInstance();
    auto* fill = project.AddSource (SOURCE_TYPE::image);
    // The source's name selects the parts in the container, here those with "_Fill".
    fill->sourceName = "Fill";
    Composition composition { 1 };
    auto* layer = composition.AddLayer (fill->id, Layer::plainLayer);

    // A copy, since the cached face must not get this composition.
    const auto face = std::make_shared<QFontFace> (*TypeFaceCache::GetFromFile (font.file));
    face->SetLayerPreviewPath (font.container.getFullPathName());
    face->SetComposition (&composition);

    auto& cache = LYGlyphCache::GetInstance();
    EXPECT_EQ (visiblePart (cache.WaitForImage ({ face, 'A' })), juce::Rectangle<float> (5, 4, 20, 10));
    // With the suffix the larger part is used, "A_Fill_512.png", which is drawn at twice the size.
    EXPECT_EQ (visiblePart (cache.WaitForImage ({ face, 'A', 0, 0, "_512" })), juce::Rectangle<float> (10, 8, 40, 20));
    face->SetImageTypeToBeRendered (QFontFace::sourceImages);
    // Same part name, but the content type for full size, which is green.
    EXPECT_EQ (cache.WaitForImage ({ face, 'A' }).image.getPixelAt (0, 0), juce::Colours::green);
    face->SetImageTypeToBeRendered (QFontFace::previewImages);

    // Each letter shows another part of a texture, but always the same one.
    juce::Image texture (juce::Image::RGB, 90, 64, true);

    // Each column has a grey of its own, so the colour of one pixel tells which part of the
    // texture a letter shows.
    for (int x = 0; x < 90; ++x)
        texture.clear ({ x, 0, 1, 64 }, juce::Colour::greyLevel ((float) x / 90));

    {
        // The block closes the file before the effect reads it.
        juce::FileOutputStream out (font.folder.getChildFile ("grey.png"));
        juce::PNGImageFormat().writeImageToStream (texture, out);
    }

    layer->AddEffect (makeEffect ("CG_ImageFillEffect",
                                  { { "Folder or TzD path", font.folder.getFullPathName() }, { "Custom Pattern File", "grey.png" },
                                    { "QFF Content Type", false }, { "Random Horizontal", true } }));
    const auto greyOf = [&] (int letter)
    {
        // Without this the second "A" could come from the cache and would say nothing about
        // chance.
        face->SetComposition (&composition);        // a new look, rendered anew
        return cache.WaitForImage ({ face, letter }).image.getPixelAt (0, 0).getRed();
    };
    const auto grey = greyOf ('A');
    EXPECT_NE (greyOf ('b'), grey);
    EXPECT_EQ (greyOf ('A'), grey);
    // The project outlives this test, so its source has to go.
    project.DeleteSource (fill);
}

TEST (GlyphPictures, DamagedFontsAreRefused)
{
    const PictureFont whole, withoutGlyphs ("other");
    EXPECT_EQ (TypeFaceCache::GetFromFile (withoutGlyphs.file), nullptr);
    EXPECT_EQ (TypeFaceCache::GetFromFile (whole.folder.getChildFile ("missing.xml")), nullptr);

    // One fault at a time: no end tag, no base point, a box far too wide, no units. The
    // replacement changes both glyphs where both have the text.
    for (const auto& [from, to] : { std::pair ("</font>", ""), { "<base x", "<base2 x" }, { "width=\"80\"", "width=\"2000000000\"" },
                                    { "<upm>2048</upm>", "" } })
    {
        const auto damaged = whole.folder.getChildFile ("damaged.xml");
        damaged.replaceWithText (whole.file.loadFileAsString().replace (from, to));
        EXPECT_EQ (TypeFaceCache::GetFromFile (damaged), nullptr) << from;
    }

    juce::MemoryBlock container;
    whole.container.loadFileAsData (container);
    const auto face = std::make_shared<QFontFace> (*TypeFaceCache::GetFromFile (whole.file));

    // Nothing at all, a few bytes, half, and everything but the last 10 bytes.
    for (size_t size : { (size_t) 0, (size_t) 20, container.getSize() / 2, container.getSize() - 10 })
    {
        // Each length has its own file name, so nothing known about an earlier path can answer for
        // it.
        const auto cut = whole.folder.getChildFile ("cut" + juce::String (size) + ".tzf");
        cut.replaceWithData (container.getData(), size);
        face->SetLayerPreviewPath (cut.getFullPathName());
        EXPECT_FALSE (LYGlyphCache::GetInstance().WaitForImage ({ face, 'A' }).image.isValid()) << size;
    }
}

TEST (GlyphPictures, EffectsVaryFromGlyphToGlyph)
{
    GlyphScene scene;
    auto& colours = scene.add (std::make_unique<ColourFlipFlopEffect>());
    colours.setFlipFlopEffect (EnumColorFlipFlopEffect::fill);

    auto& cache = LYGlyphCache::GetInstance();
    // Works out the colours from the effect's current settings, so it can be called again after
    // each change.
    const auto expectColours = [&]
    {
        // A new face each time, which takes over the look as it is now.
        const auto face = scene.face();
        const auto type = colours.getFlipFlopType();

        for (int glyph = 0; glyph < 25; ++glyph)
        {
            // 25 letters in words of five: glyph 14 is in word 2. An "l" is solid in its middle,
            // where the colour is read.
            const auto picture = cache.WaitForImage ({ face, 'l', glyph, glyph / 5 });
            const auto place = colours.getFlipFlopOrder() == EnumFlipFlopOrder::perGlyph ? glyph : glyph / 5;
            // The type is a row of digits that repeats, and each digit names a swatch counted from
            // 1. With "123", glyph 4 takes place 4 % 3 = 1, the digit 2 and so swatch 1. Per word,
            // glyph 14 takes place 2, the digit 3 and swatch 2.
            const auto digit = type.substring (place % type.length()).substring (0, 1).getIntValue();
            const auto found = picture.image.getPixelAt (picture.image.getWidth() / 2, picture.image.getHeight() / 2),
                expected = colours.getSwatchColor (digit - 1);
            EXPECT_NEAR (found.getRed(), expected.getRed(), 4) << type << " " << glyph;
            EXPECT_NEAR (found.getGreen(), expected.getGreen(), 4) << type << " " << glyph;
            EXPECT_NEAR (found.getBlue(), expected.getBlue(), 4) << type << " " << glyph;
        }
    };

    expectColours();                                // 1 2 3 1 2 3
    colours.setFlipFlopOrder (EnumFlipFlopOrder::perWord);
    expectColours();
    colours.setFlipFlopOrder (EnumFlipFlopOrder::perGlyph);
    colours.RandFlipFlopType (7);
    // Whatever digits the call has chosen, the expected colours are read from them.
    expectColours();

    colours.setFlipFlopType ({});                   // paints nothing
    // The check above would divide by the length 0 of this type, so one pixel inside the letter is
    // looked at. It keeps the white of its layer.
    EXPECT_EQ (cache.WaitForImage ({ scene.face(), 'l' }).image.getPixelAt (20, 40), juce::Colours::white);
}

TEST (GlyphPictures, TexturesCanBeCompositions)
{
    GlyphScene scene;
    auto* red = Project::GetInstance().AddSource (SOURCE_TYPE::solid);
    red->width = red->height = 50;
    red->solidColor = juce::Colours::red;

    Composition texture { 2 };
    texture.width = texture.height = 50;
    texture.AddLayer (red->id, Layer::plainLayer);
    // makeEffect returns the base class. The cast throws if the name belongs to another effect.
    auto& fill = dynamic_cast<ImageFillEffect&> (scene.add (makeEffect ("CG_ImageFillEffect", {})));
    fill.SetSourceComposition (&texture);

    const auto centreOf = [] (std::shared_ptr<QFontFace> face)
    {
        const auto picture = LYGlyphCache::GetInstance().WaitForImage ({ std::move (face), 'l' }).image;
        return picture.getPixelAt (picture.getWidth() / 2, picture.getHeight() / 2);
    };

    // Has to be made before the layers are deleted, or it would take over an empty texture.
    const auto face = scene.face();
    texture.DeleteAllLayers();                      // the face has its own copy
    EXPECT_GT (centreOf (face).getRed(), 250);
    EXPECT_LT (centreOf (face).getGreen(), 5);

    scene.composition.GetLayerAt (0)->visible = false;
    EXPECT_TRUE (centreOf (scene.face()).isTransparent());
    // An invisible layer gives an empty picture, which is a result and not a failure.
    EXPECT_FALSE (LYGlyphCache::GetInstance().HasFailed ({ scene.face(), 'l' }));
    Project::GetInstance().DeleteSource (red);
}

TEST (GlyphPictures, TheCacheKeepsToItsLimit)
{
    const GlyphScene scene;
    const auto face = scene.face();
    auto& cache = LYGlyphCache::GetInstance();
    constexpr size_t limit = 2000000;
    // The cache is shared by all tests, so the limit is raised again at the end.
    cache.SetGlyphCacheSize (limit);

    for (juce::juce_wchar c = 'A'; c <= 'Z'; ++c)
    {
        EXPECT_TRUE (cache.WaitForImage ({ face, (int) c }).image.isValid());
        // Asked for in every round, so "A" is never the one unused for longest. "B" is asked for
        // once and has to make room.
        cache.GetImageFor ({ face, 'A' });          // stays in use
        // Holds after each glyph, not only at the end.
        EXPECT_LE (cache.GetMemoryInUse(), limit);
    }

    EXPECT_TRUE (cache.HasRenderedImage ({ face, 'A' }));
    EXPECT_TRUE (cache.HasRenderedImage ({ face, 'Z' }));
    EXPECT_FALSE (cache.HasRenderedImage ({ face, 'B' }));

    cache.ReleaseAllImagesFor (*face, false);
    EXPECT_FALSE (cache.HasRenderedImage ({ face, 'Z' }));
    // 512 << 20 is 536,870,912, which gives later tests plenty of room.
    cache.SetGlyphCacheSize ((size_t) 512 << 20);
}

TEST (GlyphPictures, EveryFinishedGlyphIsAnnounced)
{
    struct Listener : LYGlyphCache::Listener
    {
        void changeListenerCallback (const std::vector<FinishedGlyph>& glyphs) override
        {
            for (auto& glyph : glyphs)
                finished[glyph.fontHash].insert (glyph.character);
        }

        std::map<juce::int64, std::set<int>> finished;
    };

    const GlyphScene scene;
    const auto face = scene.face();
    auto& cache = LYGlyphCache::GetInstance();
    Listener listener;
    cache.addChangeListener (&listener);
    // Halted before the requests, so that none of the seven letters can be finished before all are
    // waiting.
    cache.ShouldHaltRendering (true);

    for (auto letter : juce::String ("Korvane"))
        EXPECT_FALSE (cache.GetImageFor ({ face, (int) letter }).image.isValid());

    // Waiting comes back with an empty picture instead of blocking for good while rendering is
    // halted.
    EXPECT_FALSE (cache.WaitForImage ({ face, 'K' }).image.isValid());      // halted
    cache.ShouldHaltRendering (false);
    const std::set<int> letters { 'K', 'a', 'e', 'n', 'o', 'r', 'v' };
    EXPECT_TRUE (pumpUntil ([&]
    {
        const auto& all = listener.finished[face->GetHashCodeForFont()];
        // Both are sets, hence sorted as std::includes needs. Further glyphs may have been
        // announced, so it asks for a subset and not for equality.
        return std::includes (all.begin(), all.end(), letters.begin(), letters.end());
    }));
    // The listener is a local object and must not be called once it is gone.
    cache.removeChangeListener (&listener);

    // Glyphs of a look that is gone aren't rendered.
    cache.ShouldHaltRendering (true);
    // The face is a temporary and ends with this statement, before rendering goes on. Its request
    // must not keep the cache busy forever.
    cache.GetImageFor ({ scene.face(), 'X' });
    cache.ShouldHaltRendering (false);
    EXPECT_TRUE (pumpUntil ([&] { return cache.IsRenderingCompleted(); }));
}
