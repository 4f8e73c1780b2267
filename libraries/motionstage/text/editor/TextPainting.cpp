// How an editor shows its canvas. The text is drawn into a picture once after each change; the caret, the selection and dialogs that pass
// over it only need that picture again.
#include <motionstage/text/editor/CgTextEditor.h>
#include <platform/media/InTime.h>
#include <toolkit/ColoursAreTaken.h>

// Shows the editor on screen: the background, the text picture and the selection, then the caret
// or the hint for empty text over the children. The picture is kept between paints and made again
// when it was dropped or when its area or pixel scale changes. What alters the look of the text
// must therefore go through repaintText, while repaintCanvas is enough for things drawn over it.
// drawGlyphs serves both the screen and the output to files, which differ in the area, zoom and
// wishes they pass.
void CgTextEditor::repaintAll()
{
    if (isOnMessageThread())
        repaint();
}

void CgTextEditor::repaintText()
{
    textPicture = {};
    updateOverflow();
    repaintCanvas();
}

void CgTextEditor::repaintCanvas()
{
    if (isOnMessageThread())
        viewport->repaint();
}

void CgTextEditor::EffectValueChanged()
{
    repaintText();
}

void CgTextEditor::UsePreviewToDraw (bool usePreview)
{
    if (std::exchange (glyphWishes.usePreviewToDraw, usePreview) != usePreview)
        repaintText();
}

// Effects see the whole canvas, as they do in output; otherwise the part that is shown is enough.
juce::Image CgTextEditor::drawText (juce::Rectangle<int> area, float pixelScale)
{
    auto wishes = glyphWishes;
    wishes.shownGlyphs = &shownGlyphs;
    // Area and zoom grow by the same pixel scale: an area 400 wide at scale 2 and zoom 0.5 becomes
    // 800 pixels drawn at zoom 1.
    return drawGlyphs (getLayout().inStackingOrder(), (area.toFloat() * pixelScale).toNearestInt(), zoomFactor * pixelScale, wishes);
}

juce::Image CgTextEditor::drawGlyphs (const std::vector<WordSection>& glyphs, juce::Rectangle<int> area, float zoom,
                                      const GlyphWishes& wishes,
                                      const Progress& progress) const
{
    juce::Image image (juce::Image::ARGB, std::max (1, area.getWidth()), std::max (1, area.getHeight()), true, juce::SoftwareImageType());

    {
        // The inner block ends this Graphics before ApplyEffects works on the image.
        juce::Graphics g (image);
        g.setOrigin (-area.getPosition());
        // The box is in canvas coordinates, so the clip has to be set before the origin moves on
        // to the text.
        g.reduceClipRegion ((box * zoom).toNearestInt());
        g.setOrigin (((box.getPosition() + juce::Point (leftIndent, topIndent)) * zoom).toInt());
        int drawn = 0;

        for (CgTextEditorIterator glyph (glyphs, zoom); glyph.next();)
        {
            g.setColour (glyph->section->colour);
            glyph.draw (g, wishes);

            if (progress != nullptr && ! progress (++drawn))
                return {};
        }
    }

    ApplyEffects (image, zoom);
    return image;
}

void CgTextEditor::drawContent (juce::Graphics& g)
{
    const auto canvas = getCanvasArea();
    background.paint (g, canvas.withZeroOrigin(), zoomFactor);

    if (! hasRoom())
        return;

    // The area is relative to the canvas. With the canvas at -100, 0 and a view of 400 by 300
    // inside it, the area starts at 100, 0.
    const auto area = hasEnabledEffect() ? canvas.withZeroOrigin() : canvas.getIntersection (getLocalBounds()) - canvas.getPosition();

    const auto scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    // Read before drawing, so that the comparison further down notices anything that came late
    // meanwhile.
    const auto timesLate = media::timesLate.load();

    if (! textPicture.isValid() || textPictureArea != area || textPictureScale != scale)
    {
        constexpr int noticedMs = 300;
        const media::Patience patience (media::Patience::ofWindow (noticedMs));    // for textures of its effects. They come later
        // A step of 4 at scale 2 draws with scale 0.5. drawnScale remembers this, so the picture
        // can be stretched back to its size when shown.
        const auto drawAt = [&] (int step) { textPicture = drawText (area, drawnScale = scale / (float) step); };

        try
        {
            fewerPixels.draw (drawAt);
        }
        catch (const std::bad_alloc&)    // large pictures are refused when memory is short
        {
            constexpr int fewEnough = 8;
            drawAt (fewEnough);
        }

        textPictureArea = area;
        textPictureScale = scale;
    }

    g.setOpacity (1.0f);
    g.drawImageTransformed (textPicture, juce::AffineTransform::scale (1 / drawnScale).translated (area.getPosition()));

    const bool canBeFiner = fewerPixels.refine();

    if (canBeFiner)
        repaintCanvas();

    // The picture has been shown by now. Dropping it makes the next paint draw it anew, finer or
    // with what came late.
    if (canBeFiner || timesLate != media::timesLate)
        textPicture = {};

    if (selection.isEmpty() || ColoursAreTaken::now())
        return;

    const auto colour = background.status == checkerBoardBackground ? findColour (highlightColourId) : background.contrasting (0.75f);
    g.setColour (colour.withMultipliedAlpha (hasKeyboardFocus (true) ? 0.4f : 0.2f));
    g.reduceClipRegion ((box * zoomFactor).toNearestInt());
    g.setOrigin (getTextOrigin().toInt());

    // Takes each glyph that overlaps the selection, even partly: one from 4 to 6 is included for a
    // selection from 3 to 5.
    for (CgTextEditorIterator character (getLayout().inTextOrder(), zoomFactor); character.next();)
        if (character->end() > selection.getStart() && character->indexInText < selection.getEnd())
            character.drawSelection (g, selection.getStart(), selection.getEnd());
}

void CgTextEditor::paintOverChildren (juce::Graphics& g)
{
    if (settings.caretFlashState && settings.caretVisible && hasKeyboardFocus (false) && ! isReadOnly())
    {
        const auto caret = getCaretArea();
        g.setColour (background.status == checkerBoardBackground ? findColour (caretColourId) : background.contrasting (1.0f));
        // Leaves out the top eighth and keeps 0.8 of the height: a caret 40 high is drawn from 5
        // to 37.
        g.fillRect (caret.withTrimmedTop (caret.getHeight() / 8).withHeight (caret.getHeight() * 0.8f));
    }

    if (textToShowWhenEmpty.isEmpty() || ! isEmpty() || hasKeyboardFocus (false))
        return;

    g.setColour (colourForTextWhenEmpty);
    g.setFont (currentFont.withHeight (currentFont.getHeight() * zoomFactor));

    if (settings.multiLine)
        g.drawText (textToShowWhenEmpty, getLocalBounds(), juce::Justification::centred);
    else
        g.drawText (textToShowWhenEmpty, getBoxArea().withTrimmedLeft ((int) (leftIndent * zoomFactor)), juce::Justification::centredLeft);
}
