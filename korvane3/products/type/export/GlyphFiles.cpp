/*
 * Draws glyphs through the shared glyph cache, brings them to the wanted size and writes them as
 * flat pictures or layered documents. The constructor makes a private copy of the font's face with
 * the whole look and, for layered documents, one more for each usable layer. prepare starts
 * requests early, and render later waits for the same ones. Both ways of writing then add room
 * around the letter, apply the text's effects and sharpen. The destructor gives the cached
 * pictures of these faces back.
 */
#include <korvane3/products/type/export/GlyphFiles.h>
#include <korvane3/products/type/TextRenderer.h>
#include <korvane3/products/type/glyphs/WholeGlyph.h>
#include <mediagate/OutputSettings.h>
#include <motionstage/packages/PackagePictures.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <motionstage/text/output/PSDImageIterator.h>
#include <motionstage/text/output/PSDRenderer.h>

using juce::Image;

// Pairs what the document has to know of a layer, such as its name, blending and opacity, with a
// face that draws this layer alone.
struct FontCharacterExporter::LayerFace
{
    PSDImageIterator::LayerImage description;
    std::shared_ptr<const QFontFace> face;
};

// Up to a quarter of the full size, glyphs are drawn at that size.
static constexpr int quarterSize = 512;

// Reads isSmall, so that member has to be set before the constructor calls this.
std::shared_ptr<QFontFace> FontCharacterExporter::faceWith (const Composition* look, const juce::File& pictures) const
{
    constexpr int quarter = 2, full = 3;
    auto copy = std::make_shared<QFontFace> (*wanted.text.getFace());    // other texts of the font keep theirs
    copy->SetComposition (look);
    copy->SetLayerPreviewPath (pictures.getFullPathName());
    copy->SetImageTypeToBeRendered (isSmall ? QFontFace::previewImages : QFontFace::sourceImages);
    copy->SetRenderResolution (isSmall ? quarter : full);
    return copy;
}

// How far the effects on the whole text reach beyond a letter. The letters' own pictures have an empty frame, in which usual shadows lie.
static int findRoom (const CgTextEditor& effects, int unitSize)
{
    // Measured by trial: a filled square of 64 pixels stands in the middle of an empty picture,
    // 600 pixels from each edge, and the effects are applied to it.
    constexpr int farthest = 600, side = 64;
    const int usualFrame = unitSize / 20;

    if (effects.GetNoOfEffects() == 0)
        return 0;

    Image sample (Image::ARGB, side + 2 * farthest, side + 2 * farthest, true, juce::SoftwareImageType());
    juce::Graphics (sample).fillRect (farthest, farthest, side, side);
    effects.ApplyEffects (sample, 1);

    const Image::BitmapData data (sample, Image::BitmapData::readOnly);
    int first = farthest;

    // Finds the pixel that lies nearest to an edge, whichever edge it is, so one number serves all
    // four sides.
    for (int y = 0; y < data.height; ++y)
        for (int x = 0; x < data.width; ++x)
            if (data.getPixelColour (x, y).getAlpha() > 0)
                first = std::min ({ first, x, y, data.width - 1 - x, data.height - 1 - y });

    // If a shadow comes within 555 pixels of an edge, the reach is 45. At a unit size of 512 the
    // usual frame is 25, so the room is 45; a reach of 20 would give 0. When the effects touch the
    // edge, first is 0 and no room is given.
    const int reach = farthest - first;
    return reach > usualFrame && first > 0 ? reach : 0;    // some fill the whole picture, however large it is
}

// The members are initialised in the order of their declaration, and this list depends on it: room
// is measured with effects, and faceWith needs wanted and isSmall.
FontCharacterExporter::FontCharacterExporter (const GlyphExport& e, const juce::File& pictures)
    : wanted (e), isSmall (e.text.isSystemFont() ? e.unitSize <= quarterSize : ! e.text.needsSources()), effects (LettrifyRenderer::editorForOutput (e.text)),
      room (e.isForLiveType ? 0 : findRoom (effects, e.unitSize)),
      face (faceWith (e.text.composition->GetAllLayers().isEmpty() ? nullptr : LettrifyRenderer::lookForOutput (e.text).get(), pictures))
{
    // Leaves layers empty, which RenderAsLayeredPSD takes as the sign to write the flat picture as
    // the one layer.
    if (wanted.isForLiveType || wanted.output.outputFormat != kFormatLayeredDocument || e.text.composition->GetAllLayers().isEmpty())
        return;

    const auto look = LettrifyRenderer::lookForOutput (e.text);

    // Runs backwards because layers holds the lowest first. A layer that lookOfLayer gives no look
    // for is left out.
    for (int i = look->GetAllLayers().size(); --i >= 0;)
    {
        LayerFace layer;

        if (const auto single = PSDImageIterator::lookOfLayer (*look, i, true, layer.description))
        {
            layer.face = faceWith (single.get(), pictures);
            layers.push_back (std::move (layer));
        }
    }
}

FontCharacterExporter::~FontCharacterExporter()
{
    // The faces are copies made for this export, so nobody else will ask for their pictures, while
    // the cache itself lives on.
    auto& cache = LYGlyphCache::GetInstance();
    cache.ReleaseAllImagesFor (*face, false);

    for (const auto& layer : layers)
        cache.ReleaseAllImagesFor (*layer.face, false);
}

//---- Drawing

static GlyphRequest requestFor (const std::shared_ptr<const QFontFace>& face, int code, int index, bool isSmall)
{
    // prepare and render both build their requests here. If they differed, the picture drawn ahead
    // would not be the one that is waited for.
    return { face, code, index, 0, isSmall && face->getData().filePath.isNotEmpty() ? LettrifySettings::largerPreviews : "" };
}

void FontCharacterExporter::prepare (int code, int index)
{
    auto& cache = LYGlyphCache::GetInstance();
    cache.GetImageFor (requestFor (face, code, index, isSmall));

    for (const auto& layer : layers)
        cache.GetImageFor (requestFor (layer.face, code, index, isSmall));
}

Image FontCharacterExporter::render (const std::shared_ptr<const QFontFace>& drawn, int code, int index)
{
    const auto* character = drawn->GetGlyphFor ((juce::juce_wchar) code);

    if (character == nullptr || character->box.isEmpty())
        return {};

    // cancel is set from exitSignalSent on another thread, which is why it is atomic and handed
    // over by address.
    const auto whole = wholeGlyph (LYGlyphCache::GetInstance().WaitForImage (requestFor (drawn, code, index, isSmall), &cancel));

    if (! whole.isValid())
        return {};

    constexpr int smallest = 4;
    // With a glyph size of 600 and a unit size of 256, a box of 300 by 5 becomes 128 by 2, and the
    // minimum raises that to 128 by 4.
    const auto scale = (double) wanted.unitSize / wanted.text.getGlyphSize();
    const int width = std::max (smallest, (int) (character->box.getWidth() * scale)),
        height = std::max (smallest, (int) (character->box.getHeight() * scale));
    const auto filter = (FREE_IMAGE_FILTER) juce::jlimit (0, (int) FILTER_LANCZOS3, wanted.output.fontScalingQuality);
    // A picture that already fits isn't resampled, which would only soften it.
    const bool fits = whole.getWidth() == width && whole.getHeight() == height;
    return fits ? whole : CanvasFunctions::Rescale (whole, width, height, filter);
}

Image FontCharacterExporter::RenderCharacter (int code, int index)    { return render (face, code, index); }

Image FontCharacterExporter::sharpened (const Image& image) const
{
    const auto [radius, threshold, amount] = LettrifyItemOutputSettings::GetSharpenValues (wanted.output.imageQuality);

    if (! image.isValid() || wanted.output.imageQuality == ImageQuality::smooth)
        return image;

    // Two canvases are needed: the mask works out a pixel from its neighbours, so it must not read
    // values that it has already changed.
    auto soft = PackagePictures::canvasOf (image);
    Canvas sharp (soft);
    soft.UnsharpenMask (sharp.getFrameBuffer(), sharp.getWidth(), sharp.getHeight(), radius, threshold, amount);
    return PackagePictures::imageOf (sharp);
}

// All get as much, so that they still stand on one line.
Image FontCharacterExporter::withRoom (const Image& letter) const
{
    if (room == 0 || ! letter.isValid())
        return letter;

    // With a room of 45, a letter of 100 by 120 gets a picture of 190 by 210 and stands at 45, 45.
    Image larger (Image::ARGB, letter.getWidth() + 2 * room, letter.getHeight() + 2 * room, true, juce::SoftwareImageType());
    juce::Graphics (larger).drawImageAt (letter, room, room);
    return larger;
}

//---- Files

bool FontCharacterExporter::RenderImageFormats (int code, int index, const juce::File& path, const ImageSequenceOutputSettings& format)
{
    // The room has to come before the effects, which can't draw beyond the picture's edge.
    // Sharpening follows them, so it works on shadows and outlines too.
    auto glyph = withRoom (RenderCharacter (code, index));

    if (! glyph.isValid())
        return false;

    ApplyEffects (glyph);
    glyph = sharpened (glyph);

    // The caller passes the same settings for all glyphs, so the name and resolution go into a
    // copy.
    auto settings = format;
    settings._outputFileName = path.getFullPathName();
    settings._dpi = wanted.text.resolution;

    // Soft edges and shadows would become solid.
    if (CgTextRenderer::isOpaque (settings))
    {
        Image onBlack (Image::ARGB, glyph.getWidth(), glyph.getHeight(), true, juce::SoftwareImageType());
        juce::Graphics g (onBlack);
        g.fillAll (juce::Colours::black);
        g.drawImageAt (glyph, 0, 0);
        glyph = onBlack;
    }

    return CgTextRenderer::writePicture (glyph, settings);
}

// Builds the document from the bottom up: shadows of the whole letter first, then the layers of
// the look, with the flat picture beside them. The file is written at the very end, so a layer
// that can't be drawn leaves none.
bool FontCharacterExporter::RenderAsLayeredPSD (int code, int index, const juce::File& file, const std::function<void (double)>& progress)
{
    const auto glyph = withRoom (RenderCharacter (code, index));

    if (! glyph.isValid())
        return false;

    const auto withEffects = [&] (const CgTextEditor& text, const Image& picture)
    {
        // Copies of a juce::Image share their pixels, and the effects draw into them. Without
        // createCopy the glyph would already carry all effects when the shadows are made from it.
        auto copy = picture.createCopy();
        text.ApplyEffects (copy, 1);
        return copy;
    };
    const auto flat = withEffects (effects, glyph);
    PSDRenderer document (flat.getWidth(), flat.getHeight(), 72);
    document.SetFlatImage (flat);

    if (layers.empty())
        document.AddLayer (sharpened (flat), "Normal", 100, true, juce::String::charToString ((juce::juce_wchar) code));

    CgTextEditor ofLayers;
    ofLayers.CopyFrom (effects);

    // With several layers, each would cast the shadow of its own part onto those beneath. The
    // shadows are therefore taken out of the layers' effects and drawn from the whole glyph. A
    // single layer keeps its shadow.
    if (layers.size() > 1)
    {
        const PSDImageIterator::WholeShadows shadows (effects);
        shadows.removeFrom (ofLayers);

        // Goes from the last effect to the first, as the document gets its lowest layer first.
        // Each round starts from a fresh copy, because leaveAlone strips the others.
        for (auto shadow = shadows.effects.rbegin(); shadow != shadows.effects.rend(); ++shadow)
        {
            CgTextEditor alone;
            alone.CopyFrom (effects);
            shadows.leaveAlone (alone, *shadow);
            document.AddLayer (withEffects (alone, glyph), "Normal", 100, true, effects.GetEffectAt (*shadow)->GetEffectName());
        }
    }

    for (size_t i = 0; i < layers.size(); ++i)
    {
        const auto& [layer, layerFace] = layers[i];
        const auto picture = withRoom (render (layerFace, code, index));

        if (! picture.isValid())
            return false;

        document.AddLayer (sharpened (withEffects (ofLayers, picture)), layer.blendName, layer.opacity, layer.isVisible, layer.name);
        // Three layers report 1/3, 2/3 and 1. Without layers nothing is reported, and the caller
        // fills the bar itself.
        progress ((double) (i + 1) / (double) layers.size());
    }

    return document.SaveToFile (file);
}
