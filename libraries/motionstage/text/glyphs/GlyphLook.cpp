/*
 * Draws the glyphs of a face, either as ready pictures from the container or through painters that
 * work on copies of a composition. SetComposition() copies the composition, the ones its textures
 * show and the settings of its sources. RenderCharacter() takes an idle painter or a copy of the
 * first one, draws without a lock and puts the painter back for the next call; `mutex` guards the
 * idle ones and `loading` the first. Where textures begin is worked out once per look, from seeds
 * that the font determines.
 */
#include <mediagate/StillConversion.h>
#include <motionstage/effects/textures/FlipFlopEffect.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/effects/textures/TypeliftEffect.h>
#include <motionstage/scene/Project.h>
#include <motionstage/text/glyphs/GlyphPainter.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <rasterdeck/CgRandom.h>

//---- Copies of compositions

template <typename Visit>
static void eachEffect (const Composition& composition, Visit visit, const Layer* only = nullptr)
{
    for (auto* layer : composition.GetAllLayers())
        if ((layer->layerType == Layer::plainLayer || layer->layerType == Layer::videoLayer)     // others aren't copied
             && (only == nullptr || layer == only))
            for (auto* effect : layer->GetAllEffects())
                visit (*effect);
}

static std::vector<ImageFillEffect*> texturesIn (const Composition& composition, const Layer* only = nullptr)
{
    // Original and copy must list their fills in the same order, as copyWithTextures() pairs them
    // by index.
    std::vector<ImageFillEffect*> fills;

    eachEffect (composition, [&] (Effect& effect)
    {
        if (auto* fill = dynamic_cast<ImageFillEffect*> (&effect))
            fills.push_back (fill);
        else if (auto* body = dynamic_cast<TypeliftEffect*> (&effect))
            fills.push_back (&body->GetTextureFillEffect());
        else if (auto* swatches = dynamic_cast<TextureFlipFlopEffect*> (&effect))
            for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
                if (auto* swatch = swatches->GetTextureFillEffectAtSwatch (i))
                    fills.push_back (swatch);
    }, only);

    return fills;
}

static std::unique_ptr<Composition> copyOfLayer (const Composition& original, const Layer& layer)
{
    auto copy = std::make_unique<Composition> (original.id);
    static_cast<CompositionSettings&> (*copy) = original;
    auto own = std::make_unique<Layer> (layer);
    own->SetSourceId (layer.GetSourceId());
    copy->InsertLayerAt (std::move (own), 0);
    return copy;
}

std::unique_ptr<Composition> GlyphSettings::copyWithTextures (const Composition& original, const Layer* only)
{
    auto copy = only != nullptr ? copyOfLayer (original, *only) : original.CreateCopy();
    const auto from = texturesIn (original, only), to = texturesIn (*copy);

    for (size_t i = 0; i < std::min (from.size(), to.size()); ++i)
        to[i]->ShareTextureOf (*from[i]);

    return copy;
}

void GlyphSettings::SetComposition (const Composition* original)
{
    composition = nullptr;
    textures = nullptr;
    sources = nullptr;

    if (original == nullptr)
        return;

    auto copy = copyWithTextures (*original);
    auto shown = std::make_shared<std::vector<std::unique_ptr<Composition>>>();
    auto media = std::make_shared<std::map<int, SourceSettings>>();

    for (auto* fill : texturesIn (*copy))
        if (const auto* texture = fill->GetSourceComposition())
        {
            // Each copy sits behind its own unique_ptr, so the plain pointers stay good while the
            // vector grows. `textures` must be kept as long as the composition whose fills refer
            // to it.
            shown->push_back (texture->CreateCopy());
            fill->SetSourceComposition (shown->back().get());
        }

    // Copied by value, so that drawing needn't ask the project. Layers with the same source share
    // one entry; a layer whose source isn't found gets none and is left empty when drawn.
    for (auto* layer : copy->GetAllLayers())
        if (const auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId()))
            media->emplace (source->id, *source);

    composition = std::move (copy);
    textures = std::move (shown);
    sources = std::move (media);
}

//---- Pictures

juce::StringArray GlyphSettings::namesOf (const QCharacter& character, const SourceSettings& source, const juce::String& renderSizeSuffix)
{
    // For "a.png", a source named Fill and the suffix "_2x" this gives a_Fill_2x.png, then
    // a_Fill_2x.cgi. A name without a dot is taken whole.
    const auto name = character.imageName.upToLastOccurrenceOf (".", false, false) + "_" + source.sourceName + renderSizeSuffix;
    return { name + ".png", name + ".cgi" };
}

GlyphPicture GlyphPicture::from (Canvas whole)
{
    if (whole.getWidth() < 1 || whole.getHeight() < 1)
        return {};

    long x = 0, y = 0, width = 0, height = 0;
    CanvasFunctions::GetVisibleBounds (whole.getFrameBuffer(), whole.getWidth(), whole.getHeight(), x, y, width, height);

    GlyphPicture picture;
    // Taken before the canvas is cut. If 60 x 40 pixels from (10, 5) are visible on 100 x 80, the
    // sides grow by -10, -5, -30 and -35, and `position` remembers where the rest lay.
    picture.wholeSize = { (int) whole.getWidth(), (int) whole.getHeight() };
    picture.position = { (int) x, (int) y };
    whole.growBounds (-x, -y, x + width - whole.getWidth(), y + height - whole.getHeight());
    picture.image = Utility::toImage (std::move (whole));
    return picture;
}

GlyphLook::GlyphLook (const GlyphSettings& s) : settings (s)
{
    if (settings.composition != nullptr)
        eachEffect (*settings.composition, [&] (Effect& effect)
        {
            if (const auto* varied = dynamic_cast<FlipFlopEffect*> (&effect); varied != nullptr && varied->enabled)
                variations.push_back (varied);
        });
}

GlyphLook::~GlyphLook() = default;

juce::int64 GlyphLook::GetVariant (int glyphIndex, int wordIndex) const
{
    juce::int64 variant = 0;

    // Each effect adds a digit, to a base of one more than the swatches: with three swatches,
    // picks of 0 and 2 give 1, then 1 * 4 + 3 = 7. Without variations it stays 0, and one picture
    // does for all glyphs of a character.
    for (const auto* varied : variations)
        variant = variant * (FlipFlopEffect::numberOfSwatches + 1) + varied->getSwatchFor (glyphIndex, wordIndex) + 1;

    return variant;
}

// The first one only loads the textures, for all others.
std::unique_ptr<GlyphPainter> GlyphLook::takePainter (const std::function<void (GlyphPainter&)>& loadTextures)
{
    // This lock ends with the if statement, so idle painters can be taken and returned while
    // another thread is loading.
    if (const std::scoped_lock lock (mutex); ! idlePainters.empty())
    {
        auto painter = std::move (idlePainters.back());
        idlePainters.pop_back();
        return painter;
    }

    // Held during the copying below, too, so that UnloadResources() can't delete the first painter
    // meanwhile. That one is stored after loading: if loading throws, the next caller begins anew.
    const std::scoped_lock lock (loading);

    if (firstPainter == nullptr)
    {
        auto first = std::make_unique<GlyphPainter> (settings);
        loadTextures (*first);
        firstPainter = std::move (first);
    }

    return std::make_unique<GlyphPainter> (*firstPainter);
}

GlyphPicture GlyphLook::RenderCharacter (const GlyphRequest& request)
{
    const auto* found = settings.font->find (request.character);

    if (found == nullptr)
        return {};

    const auto& character = *found;

    if (settings.composition == nullptr)
        return settings.pictures->read ({ character.imageName, character.imageName.upToLastOccurrenceOf (".", false, false) + ".jpg" },
                                        { QFFContentType::preview });

    // A little below the lowest glyph, so that what ends at the base line covers all of them.
    constexpr int roomBelow = 200;
    const GlyphPlace place { request.glyphIndex, request.wordIndex,
                             (double) (character.baseY + settings.font->maxBaselineDescenderDifference + roomBelow),
                             GetTextureOffset (character, request.renderSizeSuffix) };

    auto painter = takePainter ([&] (GlyphPainter& first) { first.draw (character, request.renderSizeSuffix, place); });
    auto picture = GlyphPicture::from (painter->draw (character, request.renderSizeSuffix, place));

    // A painter is made just when none is idle, so the list grows no longer than the number of
    // threads that have drawn at once.
    const std::scoped_lock lock (mutex);
    idlePainters.push_back (std::move (painter));
    return picture;
}

void GlyphLook::UnloadResources()
{
    // Both are locked together, which scoped_lock does without deadlock. A painter at work isn't
    // in the list and joins it again afterwards.
    const std::scoped_lock lock (mutex, loading);
    idlePainters.clear();
    firstPainter = nullptr;
}

//---- Textures begin elsewhere on each glyph

struct GlyphLook::TextureOffsets
{
    explicit TextureOffsets (const GlyphSettings&);

    std::map<int, juce::Point<int>> places;
    juce::Point<float> percent { 1, 1 };            // what a picture is of its character's box
};

// As far as the first glyph's picture is wide and high. Saved texts depend on these numbers.
GlyphLook::TextureOffsets::TextureOffsets (const GlyphSettings& settings)
{
    const auto& characters = settings.font->characters;
    juce::Point<int> range;
    bool hasTexture = false;

    eachEffect (*settings.composition, [&] (Effect& effect)
    {
        if (const auto* fill = dynamic_cast<ImageFillEffect*> (&effect))
            hasTexture = hasTexture || fill->GetPreviewLocation().isNotEmpty();
    });

    if (hasTexture && ! characters.empty() && ! settings.sources->empty())
    {
        const auto& first = characters.begin()->second;
        const auto picture = settings.pictures->read (GlyphSettings::namesOf (first, settings.sources->begin()->second),
                                                      { settings.getEntryType() });

        if (picture.image.isValid() && ! first.box.isEmpty())
        {
            // For a picture of 100 x 50 and a box of 800 x 400, `percent` is 12.5 both ways and
            // the range 800 x 400. Don't shorten this to the size of the box: floats that are cut
            // to whole numbers can give one less, and saved texts would change.
            const auto whole = picture.wholeSize * 100;
            percent = { (float) whole.x / (float) first.box.getWidth(), (float) whole.y / (float) first.box.getHeight() };
            range = { (int) ((float) whole.x / percent.x), (int) ((float) whole.y / percent.y) };
        }
    }

    const auto largest = settings.font->getMaximumSize();
    CgRandom horizontal, vertical;
    // The same font gives the same seeds and so the same places; widths of 800 and 801 both give
    // 400. Each character takes one number from each generator in the order of the map, so another
    // order would move the textures.
    horizontal.seedgen ((unsigned long) largest.x / 2);
    vertical.seedgen ((unsigned long) largest.y / 2);

    for (auto& [code, character] : characters)
    {
        const auto x = (int) horizontal.uniform (0, (unsigned) range.x);
        places[code] = { x, (int) vertical.uniform (0, (unsigned) range.y) };
    }
}

juce::Point<double> GlyphLook::GetTextureOffset (const QCharacter& character, const juce::String& renderSizeSuffix) const
{
    // Threads that come meanwhile wait; afterwards the offsets are read without a lock. This needs
    // a composition and at least one character in the font.
    std::call_once (offsetsAreMade, [this] { offsets = std::make_unique<TextureOffsets> (settings); });
    const auto& places = offsets->places;
    const auto own = places.find (character.id);       // a letter that isn't listed shares another's
    // With 95 places, an unlisted id of 1000 takes the one at index 50.
    const auto place = (own != places.end() ? own : std::next (places.begin(), character.id % (int) places.size()))->second.toDouble();

    const auto larger = renderSizeSuffix.isNotEmpty() && settings.imageType != QFontFace::sourceImages ? 2.0 : 1.0;
    // From the character's box to the picture: 400 at 12.5 percent is 50 pixels, or 100 when
    // `larger` is 2.
    return { place.x * offsets->percent.x / 100 * larger, place.y * offsets->percent.y / 100 * larger };
}
