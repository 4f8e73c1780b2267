// Typefaces for tests of the type engine: an installed font with a look, and a font of glyph pictures.
#pragma once

#include <motionstage/effects/Effect.h>
#include <motionstage/scene/Project.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <motionstage/text/glyphs/TypeFaceCache.h>
#include <qffcodec/QFFFileWriter.h>
#include <testkit/TestKit.h>

namespace test
{
    // Tests that use it need this font installed, as they compare the number of its characters and
    // the bounds of its outlines. The height of 2048 enters their scale.
    inline const juce::Font dejaVu ("DejaVu Sans", "Bold", 2048);

    // A composition whose layers show the outlines of the glyphs, in white.
    class GlyphScene
    {
    public:
        explicit GlyphScene (int numberOfLayers = 1)
        {
            for (int i = 0; i < numberOfLayers; ++i)
            {
                auto* source = Project::GetInstance().AddSource (SOURCE_TYPE::glyphText);
                // The sources belong to the shared project, not to the composition, so they are
                // remembered for the destructor.
                sources.push_back (source);
                auto* layer = composition.AddLayer (source->id, Layer::plainLayer);
                layer->name = "Layer " + juce::String (i);
                layer->glyphProperties._fFont = dejaVu;
                layer->glyphProperties._FillStyle._cColour = juce::Colours::white;
                // A stroke would make the glyphs larger than the outlines they are compared with.
                layer->glyphProperties._sStrokeStyle._bIsEnabled = false;
            }
        }

        // Leaves nothing behind in the project for the next test. The composition is a member and
        // still exists while its sources are deleted.
        ~GlyphScene()
        {
            for (auto* source : sources)
                Project::GetInstance().DeleteSource (source);
        }

        // Keeps the effect's own class for the caller, who can go on changing it. The reference is
        // valid as long as the layer holds the effect.
        template <typename EffectClass>
        EffectClass& add (std::unique_ptr<EffectClass> effect, int layer = 0)
        {
            // Taken before the move, after which the pointer is empty; the effect itself stays
            // where it is.
            auto& added = *effect;
            composition.GetLayerAt (layer)->AddEffect (std::move (effect));
            return added;
        }

        std::shared_ptr<QFontFace> face() const
        {
            // A copy, because the cache hands the same face to everybody, and a composition set
            // there would change it for all. Call this again after changing an effect: a face
            // keeps the look it was given.
            auto result = std::make_shared<QFontFace> (*TypeFaceCache::GetFromFont (dejaVu));
            result->SetComposition (&composition);
            return result;
        }

        Composition composition { 1 };

    private:
        std::vector<Source*> sources;
    };

    // A font of squares: "A" in red, and "b", in blue, whose name has a blank. Its container also has the parts for a source "Fill": white,
    // larger ones for large text, and green ones at full size.
    struct PictureFont
    {
        // With another element name the font has no glyphs where they are looked for, which makes
        // a damaged font.
        explicit PictureFont (const juce::String& glyphsElement = "glyphs")
        {
            // The box of 80 x 60 is twice the size of the pictures that add() draws by default. Of
            // the image's path only the last part names a picture in the container.
            const auto shape = [] (const char* id, const char* image)
            {
                return juce::String ("<g id=\"") + id + "\"><image><shape system=\"/Volumes/Fonts/" + image
                     + "\"><ppm int=\"100\"/><bbox x=\"0\" y=\"0\" width=\"80\" height=\"60\"/>"
                       "<base x=\"10\" y=\"50\"/><delta x=\"64\" y=\"0\"/></shape></image></g>";
            };

            file.replaceWithText ("<font><header><upm>2048</upm><full_name>Squares</full_name><version>1.5</version><ascender>1600</"
                                  "ascender><descender>-5</descender></header>"
                                  "<globals><kerning/><unicode_mapping><m id=\"a\" unc=\"65\"/><m id=\"b\" "
                                  "unc=\"98\"/></unicode_mapping></globals><"
                                  + glyphsElement + ">" + shape ("a", "A.png") + shape ("b", "small%20b.png") + "</" + glyphsElement
                                  + "></font>");

            QFFFileWriter writer;
            // Says where the container goes, before any parts are added.
            EXPECT_TRUE (writer.LoadUserData ({}, container.getFullPathName(), "test", TzDownloadType::freecontent, {}));
            add (writer, "A.png", juce::Colours::red);
            add (writer, "small b.png", juce::Colours::blue);
            add (writer, "A_draft.png", juce::Colours::pink);

            // The part names are made of glyph, source and size: "A_Fill_512.png". White and green
            // share the name "A_Fill.png" and are told apart by their content type.
            for (const juce::String name : { "A", "small b" })
            {
                add (writer, name + "_Fill.png", juce::Colours::white);
                add (writer, name + "_Fill_512.png", juce::Colours::white, 2);
                add (writer, name + "_Fill.png", juce::Colours::green, 2, QFFContentType::source);
            }

            // The container is ready to be read only after this.
            EXPECT_TRUE (writer.WriteFile());
        }

        static void add (QFFFileWriter& writer, const juce::String& name, juce::Colour colour, int size = 1,
                         QFFContentType type = QFFContentType::preview)
        {
            juce::Image image (juce::Image::ARGB, 40 * size, 30 * size, true);
            // A filled rectangle in a transparent picture, so tests can check how the margin is
            // cropped. Size 2 moves it from 5, 4, 20, 10 to 10, 8, 40, 20.
            image.clear (juce::Rectangle<int> (5, 4, 20, 10) * size, colour);
            juce::MemoryOutputStream png;
            juce::PNGImageFormat().writeImageToStream (image, png);
            // The stream keeps its own copy of the data (true), since the block is a temporary and
            // the writer uses the stream later.
            writer.AddData (std::make_unique<juce::MemoryInputStream> (png.getMemoryBlock(), true), name, type);
        }

        // The folder is declared first because the other two are made from it.
        const juce::File folder = temporaryFolder(), file = folder.getChildFile ("Squares.xml"),
            container = folder.getChildFile ("LPreview.tzf");
    };
}
