/*
 * Sets text as glyphs along a baseline and paints them from pictures. The juce::Font gives the
 * advances, while the face of the CgFont gives the characters to draw. Callers may then scale,
 * move or remove glyphs before draw() goes through them in order. For each one it gets a picture
 * from the cache, works out the transform from picture to canvas and picks a way to paint by size
 * and by the caller's wishes.
 */
#include <motionstage/text/CgGlyphArrangement.h>
#include <motionstage/text/ShownGlyphs.h>
#include <motionstage/text/TypefaceGlyphs.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <rasterdeck/CanvasFunctions.h>

void CgGlyphArrangement::addLineOfText (const juce::Font& font, const CgFont& cgFont, const juce::String& text, float xOffset,
                                        float yOffset)
{
    addCurtailedLineOfText (font, cgFont, text, xOffset, yOffset, 1.0e10f);
}

void CgGlyphArrangement::addCurtailedLineOfText (const juce::Font& font, const CgFont& cgFont, const juce::String& text, float xOffset,
                                                 float yOffset,
                                                 float maxWidthPixels)
{
    const auto& face = cgFont.GetFontFace();

    if (face == nullptr)
        return;

    // Both factors are shares of the height and are added to the advance: 0.1 of widening and an
    // advance of 0.5 at height 40 make 24 pixels, before the horizontal scale.
    const auto widening = cgFont.getTrackingFactor() + cgFont.getExtraKerningFactor();
    const auto ascent = TypefaceGlyphs::getAscent (font) * font.getHeight();
    auto pen = xOffset;

    for (auto at = text.getCharPointer(); ! at.isEmpty();)
    {
        const auto code = at.getAndAdvance();
        const auto* character = face->GetGlyphFor (code);

        // A character left out doesn't move the pen either, so no gap shows.
        if (character == nullptr)
            continue;

        auto& glyph = glyphs.emplace_back();
        glyph.x = pen;
        glyph.y = yOffset;
        // After getAndAdvance(), *at is the following character, or the closing zero at the end of
        // the text, so the advance can depend on the pair.
        glyph.w = (widening + TypefaceGlyphs::getAdvance (font, code, *at)) * cgFont.getHeight() * font.getHorizontalScale();
        glyph.font = font;
        glyph.fontHeight = cgFont.getHeight();
        glyph.fontAscent = ascent;
        glyph.rotationAngle = (float) cgFont.GetRotationAngle();
        // Each glyph shares ownership of the face, because `character` is a bare pointer into it.
        glyph.face = face;
        glyph.character = character;
        glyph.code = code;
        pen += glyph.w;

        // One pixel of tolerance: with a limit of 100, a glyph that ends at 100.8 stays, and one
        // that ends at 101.5 is taken back and ends the line.
        if (pen - xOffset > maxWidthPixels + 1)
        {
            glyphs.pop_back();
            break;
        }
    }
}

void CgGlyphArrangement::removeRangeOfGlyphs (int start, int num)
{
    const auto count = getNumGlyphs();
    const auto first = juce::jlimit (0, count, start);
    // Comparing with count - first avoids the sum first + num, which could overflow for a huge
    // num.
    const auto last = num < 0 || num > count - first ? count : first + num;
    glyphs.erase (glyphs.begin() + first, glyphs.begin() + last);
}

void CgGlyphArrangement::addGlyphArrangement (const CgGlyphArrangement& other)
{
    const auto added = other.glyphs;            // `other` may be this one
    glyphs.insert (glyphs.end(), added.begin(), added.end());
}

void CgGlyphArrangement::draw (juce::Graphics& g, const GlyphWishes& wishes) const
{
    for (size_t i = 0; i < glyphs.size(); ++i)
    {
        const auto& glyph = glyphs[i];
        glyph.draw (g, wishes);

        if (glyph.font.isUnderlined())
        {
            // The underline follows the descent: height 100 and ascent 80 give a thickness of 6,
            // with its top 12 below the baseline.
            const auto thickness = (glyph.fontHeight - glyph.fontAscent) * 0.3f;
            // A glyph on another baseline isn't a neighbour, so the last one of a line is measured
            // with 0 as its next character.
            const auto next = i + 1 < glyphs.size() && glyphs[i + 1].y == glyph.y ? glyphs[i + 1].code : 0;
            const auto advance = TypefaceGlyphs::getAdvance (glyph.font, glyph.code, next);
            g.fillRect (glyph.x, glyph.y + 2 * thickness, glyph.fontHeight * glyph.font.getHorizontalScale() * advance, thickness);
        }
    }
}

void CgPositionedGlyph::scale (float factor)
{
    for (auto* length : { &x, &y, &w, &fontHeight, &fontAscent })
        *length *= factor;
}

// Output waits for the rendered picture. Otherwise a rendered one is used if wanted and there,
// then a draft. With skipDraftImages the result may be an empty picture, which tells draw() to
// paint the outline.
static GlyphPicture pictureOf (const CgPositionedGlyph& glyph, const GlyphWishes& wishes)
{
    auto& cache = LYGlyphCache::GetInstance();
    const GlyphRequest request { glyph.face, (int) glyph.code, glyph.glyphIndex, glyph.wordIndex, wishes.renderSizeSuffix };

    if (wishes.waits)
        return cache.WaitForImage (request, wishes.haltRendering);

    auto picture = wishes.usePreviewToDraw ? cache.GetImageFor (request) : GlyphPicture();
    return picture.image.isValid() || wishes.skipDraftImages ? picture : cache.GetDraftImageFor (*glyph.face, (int) glyph.code);
}

void CgPositionedGlyph::draw (juce::Graphics& g, const GlyphWishes& wishes) const
{
    if (isWhitespace())
        return;

    const auto picture = pictureOf (*this, wishes);

    if (! picture.image.isValid())
    {
        if (wishes.skipDraftImages && ! wishes.waits)
            drawOutline (g);

        return;
    }

    // Pictures are drawn a little smaller than their em: it has always been so, and saved layouts count on it.
    const auto scale = fontHeight / (float) character->ppmSize * (1 - 0.23077f);
    const auto scaleX = scale * font.getHorizontalScale();
    const auto& box = character->box;

    // The turn is about the middle of the scaled box, and only then is the base point shifted to
    // the origin. A box of 200 by 100 at scale 0.5 turns about (50, 25).
    const auto toPen = juce::AffineTransform::scale (scaleX, scale)
                           .rotated (juce::degreesToRadians (rotationAngle), (float) box.getWidth() * scaleX * 0.5f,
                                     (float) box.getHeight() * scale * 0.5f)
                           .translated (-(float) character->baseX * scaleX, -(float) character->baseY * scale);

    // toPlace leaves out the glyph's position, so what is made from it holds wherever the glyph
    // stands; transform includes the position.
    const auto toPlace = picture.toBoxOf (*character).followedBy (toPen), transform = toPlace.translated (x, y);
    const auto area = picture.image.getBounds().toFloat().transformedBy (transform).getSmallestIntegerContainer();

    if (! g.clipRegionIntersects (area.expanded (1)))    // a text may go on far below the canvas
        return;

    // Images are drawn with the opacity of the current colour, which would otherwise make the
    // picture translucent.
    g.setOpacity (1.0f);

    // Whole, a letter of which the canvas shows only a corner could take all memory.
    constexpr float mostWhole = 1 << 26;    // pixels
    const auto whole = picture.image.getBounds().toFloat().transformedBy (toPlace);

    // The limit equals 8192 by 8192 pixels. Beyond it the picture is drawn straight to the canvas,
    // with no enlarged copy in between.
    if (whole.getWidth() * whole.getHeight() > mostWhole)
        return g.drawImageTransformed (picture.image, toPlace.translated (std::round (x), std::round (y)));

    if (wishes.shownGlyphs != nullptr)
    {
        // The position is rounded separately, so the same shown picture serves at any whole pixel.
        const auto& shown = wishes.shownGlyphs->get (picture.image, toPlace);
        return g.drawImageAt (shown.image, juce::roundToInt (x) + shown.position.x, juce::roundToInt (y) + shown.position.y);
    }

    if (wishes.interpolation == fastInterpolation)
        return g.drawImageTransformed (picture.image, transform);

    // Shrunk or enlarged smoothly first; what is left is to turn it.
    const auto width = std::max (1, juce::roundToInt ((float) picture.image.getWidth() * std::hypot (transform.mat00, transform.mat10)));
    // The length of a transformed axis is the size without the turn: a picture 400 wide, shrunk to
    // a quarter and turned by 90 degrees, still gives 100. At least 1 is kept, as tiny glyphs
    // would round to 0.
    const auto height = std::max (1, juce::roundToInt ((float) picture.image.getHeight() * std::hypot (transform.mat01, transform.mat11)));
    const auto resampled = CanvasFunctions::Rescale (picture.image, width, height, (FREE_IMAGE_FILTER) wishes.interpolation);
    // Undoes the resampling, so that the full transform can follow: 100 pixels are stretched back
    // to 400, and the quarter scale then leaves them at 100.
    const auto toPicture = juce::AffineTransform::scale ((float) picture.image.getWidth() / (float) width,
                                                         (float) picture.image.getHeight() / (float) height);
    g.drawImageTransformed (resampled, toPicture.followedBy (transform));
}

void CgPositionedGlyph::drawOutline (juce::Graphics& g) const
{
    g.fillPath (TypefaceGlyphs::getOutline (font, code),
                juce::AffineTransform::scale (fontHeight * font.getHorizontalScale(), fontHeight)
                    .rotated (juce::degreesToRadians (rotationAngle))
                    .translated (x, y));
}
