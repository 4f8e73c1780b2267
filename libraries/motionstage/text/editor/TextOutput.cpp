// The text of an editor as pictures for files.
#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <rasterdeck/CanvasFunctions.h>

// Turns an editor's text into images for output and looks after the cached glyph images which that
// needs. Sections of the layout, either all of them or those in given character ranges, become
// glyph requests for the shared LYGlyphCache, and drawForOutput makes these requests ahead of the
// drawing done by drawGlyphs. Sharpening comes next and the background last, so the background
// itself isn't sharpened. Cancelling yields an invalid image, which the later steps hand on
// unchanged.
std::vector<GlyphRequest> CgTextEditor::getGlyphRequests (const std::vector<WordSection>& glyphs) const
{
    std::vector<GlyphRequest> requests;

    for (auto& glyph : glyphs)
    {
        const auto& face = glyph.section->getCgFont().GetFontFace();

        for (auto code : glyph.atom->getTrimmedText (passwordCharacter))
            if (face != nullptr && ! juce::CharacterFunctions::isWhitespace (code) && face->GetGlyphFor (code) != nullptr)
                requests.push_back ({ face, (int) code, glyph.glyphIndex, glyph.wordIndex, glyphWishes.renderSizeSuffix });
    }

    return requests;
}

// Each range is stacked by itself, and lies over those before it.
static std::vector<WordSection> glyphsOf (const TextLayout& layout, const std::vector<juce::Range<int>>& ranges)
{
    const auto all = layout.inStackingOrder();
    std::vector<WordSection> glyphs;

    // The ranges decide the order first, the stacking only within each range: for 5 to 8 and then
    // 0 to 3, the glyphs 5, 6 and 7 come before 0, 1 and 2. The end of a range is excluded, and a
    // glyph that lies in two ranges is added twice.
    for (auto range : ranges)
        std::copy_if (all.begin(), all.end(), std::back_inserter (glyphs),
                      [=] (const WordSection& glyph) { return range.contains (glyph.indexInText); });

    return glyphs;
}

// The images returned are dropped, as the calls are made only for their effect on the cache.
void CgTextEditor::PrepareGlyphs (juce::Range<int> characters) const
{
    for (auto& request : getGlyphRequests (glyphsOf (getLayout(), { characters })))
        LYGlyphCache::GetInstance().GetImageFor (request);
}

bool CgTextEditor::HasFailedGlyphs() const
{
    const auto requests = getGlyphRequests (getLayout().inStackingOrder());
    return std::any_of (requests.begin(), requests.end(), [] (auto& request) { return LYGlyphCache::GetInstance().HasFailed (request); });
}

// Collects the faces in a set, so that a face shared by many letters is released once. A face used
// for nothing but whitespace is not among them, because getGlyphRequests skips such characters.
// The final repaintText drops the picture that was drawn from the released images.
void CgTextEditor::UnloadResources (bool releaseDrafts)
{
    std::set<std::shared_ptr<const QFontFace>> faces;

    for (auto& request : getGlyphRequests (getLayout().inStackingOrder()))
        faces.insert (request.face);

    for (auto& face : faces)
        LYGlyphCache::GetInstance().ReleaseAllImagesFor (*face, releaseDrafts);

    repaintText();
}

// Returns an invalid image if there is no room or if cancel is set before or during the drawing.
// Both cancel and progress are used by reference until the call returns, so they must live that
// long.
juce::Image CgTextEditor::drawForOutput (const std::vector<WordSection>& glyphs, float zoom, const std::atomic<bool>& cancel,
                                         std::atomic<double>* progress) const
{
    if (! hasRoom() || cancel)
        return {};

    // All cores render ahead of the one that draws, but not so far that the cache would drop glyphs before they are drawn.
    constexpr size_t glyphsAhead = 32;
    const auto requests = getGlyphRequests (glyphs);
    size_t prepared = 0;

    // The count of prepared requests lives outside the lambda, so a later call goes on where the
    // last one stopped and no request is made twice. Counts beyond the end are cut to the number
    // of requests.
    const auto prepareUpTo = [&] (size_t count)
    {
        for (; prepared < std::min (count, requests.size()); ++prepared)
            LYGlyphCache::GetInstance().GetImageFor (requests[prepared]);
    };

    prepareUpTo (glyphsAhead);

    ShownGlyphs shown;
    // Changes a copy, since the editor's own wishes also serve the drawing on screen.
    auto wishes = glyphWishes;
    wishes.waits = true;
    wishes.haltRendering = &cancel;
    wishes.shownGlyphs = wishes.interpolation == fastInterpolation ? &shown : nullptr;

    // Fractions are cut off: a canvas 333 wide at zoom 0.5 gives 166 pixels.
    const juce::Rectangle<int> canvas ((int) ((float) canvasWidth * zoom), (int) ((float) canvasHeight * zoom));
    return drawGlyphs (glyphs, canvas, zoom, wishes, [&] (int drawn)
    {
        // After 10 drawn glyphs, requests up to the 42nd are made. Requests leave out whitespace
        // while the drawn count includes it, so the two numbers needn't refer to the same letter.
        prepareUpTo ((size_t) drawn + glyphsAhead);

        // This runs only after a glyph was drawn, so the size is never zero here. 5 of 20 glyphs
        // give 0.25.
        if (progress != nullptr)
            *progress = (double) drawn / (double) glyphs.size();

        // False makes drawGlyphs give up its partly drawn image and return an invalid one.
        return ! cancel;
    });
}

// A juce::Image shares its pixels when copied, so the caller's image is sharpened too. The callers
// here pass one that was just drawn and is used nowhere else.
juce::Image CgTextEditor::sharpened (juce::Image image) const
{
    if (! sharpenOutput || ! image.isValid())
        return image;

    const juce::Image::BitmapData data (image, juce::Image::BitmapData::readWrite);
    // The pixels are handled as one block of width times height, which needs rows without padding,
    // as ARGB software images have them.
    auto* pixels = (uint32_t*) data.data;
    CanvasFunctions::UnPremultiply (pixels, data.width, data.height);

    const auto width = (unsigned long) data.width, height = (unsigned long) data.height;
    // The mask writes into the image, so it reads from this copy. Otherwise it would take in
    // neighbours that are already sharpened.
    const std::vector<uint32_t> soft (pixels, pixels + width * height);
    CanvasFunctions::UnsharpenMask (soft.data(), width, height, pixels, width, height, sharpenSettings.radius, sharpenSettings.threshold,
                                    sharpenSettings.amount);

    CanvasFunctions::PremultiplyData (pixels, data.width, data.height);
    return image;
}

// Compares the mean brightness of the text, weighted by alpha, with that of the colour; less than
// 0.1 apart counts as hidden. With a coverage of 200, a brightness sum of 30 and a colour of 0.2,
// the difference is 10 and the limit 20: hidden. Fully transparent text gives 0 < 0, so it isn't.
static bool isHiddenOn (juce::Colour colour, const juce::Image& text)
{
    const juce::Image::BitmapData data (text, juce::Image::BitmapData::readOnly);
    double brightness = 0, coverage = 0;

    for (int y = 0; y < data.height; ++y)
        for (int x = 0; x < data.width; ++x)
            if (const auto pixel = data.getPixelColour (x, y); ! pixel.isTransparent())
            {
                brightness += pixel.getFloatAlpha() * pixel.getPerceivedBrightness();
                coverage += pixel.getFloatAlpha();
            }

    return std::abs (brightness - coverage * colour.getPerceivedBrightness()) < coverage * 0.1;
}

juce::Image CgTextEditor::overBackground (const juce::Image& text, bool withColour) const
{
    // Without colour only a valid background image is worth drawing; in other cases the text is
    // returned as it is.
    if (! text.isValid() || (! withColour && (background.status != imageBackground || ! background.image.isValid())))
        return text;

    juce::Image whole (juce::Image::ARGB, text.getWidth(), text.getHeight(), true, juce::SoftwareImageType());
    auto behind = background;

    // The canvas shows a checkerboard, not this colour: nobody sees there that the letters vanish on it.
    if (withColour && background.status == checkerBoardBackground && isHiddenOn (background.colour, text))
        behind.colour = background.colour.contrasting();

    behind.drawInto (whole, whole.getBounds(), withColour, glyphWishes.interpolation);
    juce::Graphics (whole).drawImageAt (text, 0, 0);
    return whole;
}

juce::Image CgTextEditor::GetRenderedImage (std::atomic<double>& progress, const std::atomic<bool>& cancel, bool withBackground) const
{
    return overBackground (sharpened (drawForOutput (getLayout().inStackingOrder(), 1, cancel, &progress)), withBackground);
}

// Unlike the other outputs, this one follows the editor's zoom and is neither sharpened nor put
// over a background.
juce::Image CgTextEditor::GetRenderedImageWithZoom (const std::atomic<bool>& cancel) const
{
    return drawForOutput (getLayout().inStackingOrder(), zoomFactor, cancel);
}

juce::Image CgTextEditor::GetPSDRenderedImage (const std::vector<juce::Range<int>>& characters, const std::atomic<bool>& cancel,
                                               bool withBackground) const
{
    return overBackground (sharpened (drawForOutput (glyphsOf (getLayout(), characters), 1, cancel)), withBackground);
}

juce::Image CgTextEditor::GetRenderedImageForCharAt (int from, int to, const std::atomic<bool>& cancel) const
{
    return sharpened (drawForOutput (glyphsOf (getLayout(), { { from, to } }), 1, cancel));
}

// At the usual spacing the rims of letters touch, which nobody sees, however many there are. So each place counts by itself.
static bool differsVisibly (const juce::Image& a, const juce::Image& b, size_t letters)
{
    constexpr int visible = 40;
    constexpr size_t partOfLetter = 18;
    const juce::Image::BitmapData first (a, juce::Image::BitmapData::readOnly), second (b, juce::Image::BitmapData::readOnly);
    const auto rowOf = [] (auto& image, int y) { return (const juce::PixelARGB*) image.getLinePointer (y); };
    size_t ink = 0;

    for (int y = 0; y < first.height; ++y)
        ink += (size_t) std::count_if (rowOf (first, y), rowOf (first, y) + first.width, [] (auto& p) { return p.getAlpha() > 0; });

    // The caller passes at least two letters, so this can't divide by zero. For 7200 inked pixels
    // and 4 letters it is 1800, which makes places of 43 by 43 pixels, and more than 100 differing
    // pixels in one of them count as visible. The added 1 keeps the side above zero if there is no
    // ink.
    const auto ofLetter = ink / letters;
    const int side = 1 + (int) std::sqrt ((double) ofLetter);
    std::map<std::pair<int, int>, size_t> places;

    // Both images are read at the same position, so they must have the same size.
    for (int y = 0; y < first.height; ++y)
        for (int x = 0; x < first.width; ++x)
            if (const auto &p = rowOf (first, y)[x], &q = rowOf (second, y)[x];
                p.getAlpha() > 0 && (std::abs (p.getRed() - q.getRed()) > visible || std::abs (p.getGreen() - q.getGreen()) > visible
                                     || std::abs (p.getBlue() - q.getBlue()) > visible))
                ++places[{ x / side, y / side }];

    return std::ranges::any_of (places, [&] (auto& place) { return place.second > ofLetter / partOfLetter; });
}

// Draws the glyphs in stacking order and in reverse. If that makes a visible difference, the range
// is returned as single letters in stacking order, otherwise whole. A cancelled drawing also
// returns it whole.
std::vector<juce::Range<int>> CgTextEditor::partOverlapping (juce::Range<int> range, const std::atomic<bool>& cancel) const
{
    auto glyphs = glyphsOf (getLayout(), { range });
    std::vector<juce::Range<int>> letters;

    for (const auto& glyph : glyphs)
        letters.push_back ({ glyph.indexInText, glyph.end() });

    if (letters.size() < 2)
        return { range };

    const auto stacked = drawForOutput (glyphs, 1, cancel);
    std::reverse (glyphs.begin(), glyphs.end());
    const auto reversed = drawForOutput (glyphs, 1, cancel);
    return stacked.isValid() && reversed.isValid() && differsVisibly (stacked, reversed, letters.size()) ? letters : std::vector { range };
}
