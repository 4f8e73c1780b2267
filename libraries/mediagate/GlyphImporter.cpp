/*
 * Draws one character or a circle, filled and stroked, in the middle of a canvas. Each request
 * builds the shape anew as a path, draws it with JUCE into a premultiplied image and copies that
 * to the canvas with straight alpha. Only the typeface is kept between requests, under the mutex.
 * A stencil stroke needs a second pass, which cuts it out of the finished fill.
 */
#include <mediagate/GlyphImporter.h>
#include <mediagate/GlyphProperties.h>
#include <platform/desktop/VeryFont.h>
#include <rasterdeck/Canvas.h>

static bool isVisible (const FillProperties& fill)
{
    return fill._bIsEnabled && fill._cColour.getAlpha() > 0;
}

static bool isVisible (const StrokeProperties& stroke)
{
    return stroke._bIsEnabled && stroke._cColour.getAlpha() > 0 && stroke._strokeType.getStrokeThickness() > 0;
}

bool GlyphImporter::ShouldReturnBlankCanvas (const GlyphProperties& style)
{
    // A stencil stroke only takes away from the fill, so without a visible fill it leaves nothing
    // to see.
    return ! isVisible (style._FillStyle) && (! isVisible (style._sStrokeStyle) || style._sStrokeStyle._bStencilStroke);
}

bool GlyphImporter::initWithMedia (const MediaAttribute& source)
{
    _mediaAttribute = source;
    _originalWidth = source.width;
    _originalHeight = source.height;
    return true;
}

juce::Path GlyphImporter::shapeOf (const GlyphProperties& style, int width, int height)
{
    juce::Path shape;

    if (style._bIsCircle)
    {
        // A canvas of 400 by 200 gives a diameter of 150. The circle may lie at the origin, as the
        // caller centres every shape by its bounds.
        const auto diameter = 0.75f * (float) std::min (width, height);
        shape.addEllipse (0, 0, diameter, diameter);
        return shape;
    }

    const std::scoped_lock lock (mutex);
    const auto& font = style._fFont;

    // Height and horizontal scale are no part of this comparison, because they are set on the font
    // below at every call.
    if (typeface == nullptr || typefaceName != font.getTypefaceName() || typefaceStyle != font.getTypefaceStyle())
    {
        typeface = desktop::VeryFont::open (font);
        typefaceName = font.getTypefaceName();
        typefaceStyle = font.getTypefaceStyle();
    }

    juce::Font own (typeface);
    own.setHeight (font.getHeight());
    own.setHorizontalScale (font.getHorizontalScale());

    juce::GlyphArrangement text;
    text.addLineOfText (own, style._cCharToRender, 0, 0);

    // Only the first glyph is used; text without one leaves the shape empty.
    if (text.getNumGlyphs() > 0)
        text.getGlyph (0).createPath (shape);

    return shape;
}

// An element of a stored project may hold any lengths, and JUCE walks along them until the shape ends.
static std::vector<float> dashLengths (const StrokeProperties& stroke, const juce::Path& shape)
{
    constexpr float mostDashes = 100000;
    std::vector<float> lengths;
    float total = 0;

    if (! stroke._bDashStroke)
        return lengths;

    for (const auto length : stroke._fDashedLength)
        total += lengths.emplace_back (length > 0 ? length * stroke._fMultiplyFactor : 0.0f);

    // Estimates the number of dashes without dividing by the total. A path of 1000 with lengths 10
    // and 5 gives 2030 against 1500000 and is dashed; with 0.005 twice it gives about 2000 against
    // 1000, and the empty result makes the stroke solid. Lengths that are all 0 end there too, as
    // nothing is less than 0.
    return (shape.getLength() + total) * (float) lengths.size() < mostDashes * total ? lengths : std::vector<float>();
}

static juce::Image draw (int width, int height, const std::function<void (juce::Graphics&)>& drawInto)
{
    juce::Image image (juce::Image::ARGB, width, height, true, juce::SoftwareImageType());
    juce::Graphics g (image);
    drawInto (g);
    return image;
}

// JUCE's pictures are premultiplied.
static void copy (const juce::Image& image, Canvas& out)
{
    const juce::Image::BitmapData data (image, juce::Image::BitmapData::readOnly);

    // Row by row, since an image's lines may be padded while the canvas's follow each other
    // directly. The image must not be larger than the canvas.
    for (int y = 0; y < data.height; ++y)
        std::memcpy (out.getFrameBuffer() + y * out.getWidth(), data.getLinePointer (y), (size_t) data.width * sizeof (uint32_t));

    out.unPremultiply();
}

void GlyphImporter::getFrameAtIndex (Canvas& out, const FrameRequest& request)
{
    if (request.glyph == nullptr || ShouldReturnBlankCanvas (*request.glyph))
        return out.Fill (0);

    const auto& style = *request.glyph;
    const auto& stroke = style._sStrokeStyle;
    const auto width = (int) out.getWidth(), height = (int) out.getHeight();
    const auto shape = shapeOf (style, width, height);
    const auto bounds = shape.getBounds();
    // The middle of the drawn shape meets the middle of the canvas, so baseline and side bearings
    // don't matter.
    const auto centred = juce::AffineTransform::translation ((float) width * 0.5f - bounds.getCentreX(),
                                                             (float) height * 0.5f - bounds.getCentreY());

    const auto drawFill = [&] (juce::Graphics& g)
    {
        g.setColour (style._FillStyle._cColour);
        g.fillPath (shape, centred);
    };

    const auto drawStroke = [&] (juce::Graphics& g)
    {
        auto type = stroke._strokeType;
        auto outline = shape;

        if (const auto lengths = dashLengths (stroke, shape); ! lengths.empty())
        {
            // createDashedStroke returns the dashes as outlines that already have a thickness.
            // They are made 1 thick here, and strokePath then widens them to the real thickness.
            type.setStrokeThickness (1.0f);
            type.createDashedStroke (outline, shape, lengths.data(), (int) lengths.size());
        }

        type.setStrokeThickness (stroke._strokeType.getStrokeThickness() * stroke._fMultiplyFactor);
        g.setColour (stroke._cColour);
        g.strokePath (outline, type, centred);
    };

    const bool cutsOut = isVisible (stroke) && stroke._bStencilStroke;

    copy (draw (width, height, [&] (juce::Graphics& g)
    {
        if (isVisible (style._FillStyle))
            drawFill (g);

        // Drawn after the fill, so that the stroke covers the edge of it.
        if (isVisible (stroke) && ! cutsOut)
            drawStroke (g);
    }), out);

    if (! cutsOut)
        return;

    // The stencil stroke gets a canvas of its own, so that its alpha can be taken out of the fill
    // instead of its colour being painted over it.
    Canvas hole (width, height, (short) 32);
    copy (draw (width, height, drawStroke), hole);

    blendFunction cutOut = nullptr;
    CanvasFunctions::SetBlendMode_32_LE (BlendSilhouetteAlpha, cutOut);
    CanvasFunctions::Blend_32_LE (out.getFrameBuffer(), width, height, hole.getFrameBuffer(), 100, cutOut, width, height, 0, 0, nullptr);
}
