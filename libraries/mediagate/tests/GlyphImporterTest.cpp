/*
 * Draws glyphs of different styles on a small canvas and looks at single pixels and the visible
 * bounds, then stores and reloads a style as XML. Picture does the drawing in its constructor, so
 * a test only makes one and reads its pixels and bounds. The first test changes one style step by
 * step, so its checks depend on the settings made above them and can't be reordered freely.
 */
#include <mediagate/GlyphImporter.h>
#include <mediagate/GlyphProperties.h>
#include <rasterdeck/Canvas.h>
#include <testkit/TestKit.h>

namespace
{
    struct Picture
    {
        explicit Picture (const GlyphProperties* style)
        {
            GlyphImporter importer;
            MediaAttribute source;
            source.width = 80;
            source.height = 60;
            EXPECT_TRUE (importer.initWithMedia (source));
            // Leftover colour that the importer has to clear: the corner pixel is expected to be 0
            // afterwards.
            canvas.Fill (0x12345678);
            importer.getFrameAtIndex (canvas, { .glyph = style });
            CanvasFunctions::GetVisibleBounds (canvas.getFrameBuffer(), 80, 60, x, y, width, height);
        }

        uint32_t at (int column, int row) const    { return canvas.getFrameBuffer()[row * 80 + column]; }

        Canvas canvas { 80, 60, (short) 32 };
        long x = 0, y = 0, width = 0, height = 0;
    };

    GlyphProperties circle()
    {
        GlyphProperties style;
        style._bIsCircle = true;
        style._FillStyle._cColour = juce::Colour (0x80ff8000);
        style._sStrokeStyle._bIsEnabled = false;
        return style;
    }
}

TEST (GlyphImporter, DrawsCentredInItsStyle)
{
    auto style = circle();
    const Picture filled (&style);
    EXPECT_EQ (filled.at (40, 30) >> 24, 0x80u);
    // Premultiplied by the alpha of 0x80, the red of 255 would be about 128 here.
    EXPECT_GT (filled.at (40, 30) >> 16 & 255, 250u);               // not premultiplied
    EXPECT_EQ (filled.at (0, 0), 0u);
    EXPECT_NEAR ((double) filled.width, 45, 1);                     // three quarters of the height
    EXPECT_NEAR ((double) filled.x + (double) filled.width / 2.0, 40, 1);

    // The outline is cut out of the fill, and nothing without one.
    style._sStrokeStyle._bIsEnabled = style._sStrokeStyle._bStencilStroke = true;
    style._sStrokeStyle._strokeType.setStrokeThickness (5);
    style._sStrokeStyle._fMultiplyFactor = 2;
    const Picture cut (&style);
    EXPECT_EQ (cut.at (40, 30), filled.at (40, 30));
    // An outline of 5 x 2 = 10 lies half inside the edge and so takes 5 from each side of the
    // circle.
    EXPECT_NEAR ((double) cut.width, 45 - 10, 2);

    style._FillStyle._bIsEnabled = false;
    // A stencil outline only takes away, so without a fill nothing is left to see.
    EXPECT_EQ (Picture (&style).at (40, 30), 0u);
    EXPECT_TRUE (GlyphImporter::ShouldReturnBlankCanvas (style));
    EXPECT_EQ (Picture (nullptr).at (40, 30), 0u);

    // Lengths of nearly nothing would never reach the end of the outline.
    style._sStrokeStyle._bStencilStroke = false;
    style._sStrokeStyle._bDashStroke = true;
    // 20000 lengths of 1e-5 cover a fifth of a pixel, on an outline about 141 long. The expected
    // width is that of an outline drawn in full, 5 beyond the edge on each side.
    for (const float length : { 0.0f, 1e-5f })
    {
        style._sStrokeStyle._fDashedLength.assign (20000, length);
        EXPECT_NEAR ((double) Picture (&style).width, 45 + 10, 1);
    }

    style = {};
    style._cCharToRender = "H";
    style._fFont = juce::Font ("DejaVu Sans", 50, juce::Font::plain);
    const Picture letter (&style);
    EXPECT_GT (letter.height, 30);
    EXPECT_NEAR ((double) letter.y + (double) letter.height / 2.0, 30, 1);
    EXPECT_GT (letter.at (40, 30) >> 24, 200u);                     // the bar
    // Between the uprights, above the bar.
    EXPECT_EQ (letter.at (40, 18), 0u);

    style._cCharToRender = {};
    EXPECT_EQ (Picture (&style).at (40, 30), 0u);
}

TEST (GlyphProperties, StoredAndLoaded)
{
    GlyphProperties style;
    style._fFont = juce::Font ("DejaVu Sans", 12.5f, juce::Font::bold);
    style._FillStyle = { false, juce::Colour (0x80102030) };
    style._sStrokeStyle._strokeType = { 2.5f, juce::PathStrokeType::beveled, juce::PathStrokeType::rounded };
    style._sStrokeStyle._bDashStroke = true;
    style._sStrokeStyle._fDashedLength = { 4, 2, 1 };

    const auto xml = style.GetXml();
    EXPECT_EQ (xml->getChildByName ("FontProperties")->getStringAttribute ("FontSize"), "12.5");
    EXPECT_EQ (xml->getChildByName ("StrokeProperties")->getStringAttribute ("DashStrokeValues"), "4,2,1");

    xml->setTagName ("GLYPHPROPERTIES");
    // The loader must accept a list that ends in a comma without taking it for a fourth length.
    xml->getChildByName ("StrokeProperties")->setAttribute ("DashStrokeValues", "4,2,1,");
    GlyphProperties loaded;
    ASSERT_TRUE (loaded.LoadFromXml (xml.get()));
    EXPECT_EQ (loaded._fFont, juce::Font ("DejaVu Sans", 12.0f, juce::Font::bold));     // a fraction of the size is dropped
    EXPECT_FALSE (loaded._FillStyle._bIsEnabled);
    EXPECT_EQ (loaded._FillStyle._cColour, style._FillStyle._cColour);
    EXPECT_EQ (loaded._sStrokeStyle._strokeType, style._sStrokeStyle._strokeType);
    EXPECT_EQ (loaded._sStrokeStyle._fDashedLength, style._sStrokeStyle._fDashedLength);

    EXPECT_TRUE (loaded.LoadFromXml (circle().GetXml().get()));
    EXPECT_TRUE (loaded._bIsCircle);

    xml->removeChildElement (xml->getChildByName ("FillProperties"), true);
    EXPECT_FALSE (loaded.LoadFromXml (xml.get()));
    // A failed load must not leave the circle of the load before.
    EXPECT_FALSE (loaded._bIsCircle);
    EXPECT_FALSE (loaded.LoadFromXml (nullptr));
}
