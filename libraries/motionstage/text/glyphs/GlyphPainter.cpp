/*
 * Draws one glyph at a time through a composition of its own. For each layer draw() opens a
 * channel on the character's text, its picture or a solid colour, gives these channels the
 * dimensions of the character's box, and has the composition rendered. Each drawing changes the
 * layers and effects, so a painter serves one thread at a time; others work with copies, which
 * share the textures.
 */
#include <mediagate/CGImageImporter.h>
#include <mediagate/GlyphImporter.h>
#include <mediagate/ImageImporter.h>
#include <mediagate/SolidImporter.h>
#include <motionstage/render/FontRenderer.h>
#include <motionstage/text/glyphs/GlyphPainter.h>

GlyphPainter::GlyphPainter (const GlyphSettings& s) : settings (s), composition (GlyphSettings::copyWithTextures (*s.composition))
{
    // The pictures don't come from the project's sources, which belong to all threads.
    for (auto* layer : composition->GetAllLayers())
    {
        // Kept by the index of the layer, on which draw() relies. A copied painter takes the list
        // from the other one, whose layers have -1 already.
        sourceIds.push_back (layer->GetSourceId());
        layer->SetSourceId (-1);
    }
}

GlyphPainter::GlyphPainter (const GlyphPainter& other)
    : settings (other.settings), composition (GlyphSettings::copyWithTextures (*other.composition)), sourceIds (other.sourceIds)
{
}

GlyphPainter::~GlyphPainter() = default;

static std::unique_ptr<InputChannel> channelFor (std::shared_ptr<Importer> importer, const MediaAttribute& media)
{
    // Null makes draw() leave the layer empty.
    if (! importer->initWithMedia (media))
        return nullptr;

    auto channel = std::make_unique<InputChannel>();
    channel->setImporter (std::move (importer));
    return channel;
}

static MediaAttribute describe (const SourceSettings& source, ImporterMediaType type, juce::Point<int> size = { -1, -1 })
{
    MediaAttribute media;
    media.mediaType = type;
    media.width = size.x;
    media.height = size.y;
    media.alphaType = source.alphaType;
    media.invertAlpha = source.invertAlpha;
    media.premulColor = source.preMulColor;
    media.solidColor = source.solidColor;
    return media;
}

std::unique_ptr<InputChannel> GlyphPainter::openText (Layer& layer, const QCharacter& character)
{
    constexpr float ofFontHeight = 1.3f;            // as the boxes of installed fonts are measured
    constexpr float fullDivisor = 8;                // outlines are given for pictures of an eighth of the size
    const auto divisor = settings.getDivisor();
    auto& style = layer.glyphProperties;
    style._cCharToRender = juce::String::charToString ((juce::juce_wchar) character.id);
    // A ppmSize of 100 gives 1.3 * 100 / 8 = 16.25 at divisor 8. Strokes get the factor 1 there, 2
    // at divisor 4 and 8 at full size.
    style._fFont.setHeight (ofFontHeight * (float) character.ppmSize / (float) divisor);
    style._sStrokeStyle._fMultiplyFactor = fullDivisor / (float) divisor;

    // One importer per layer, used again for the next glyph. The keys are addresses of this
    // painter's layers, so the copy constructor doesn't take the map over.
    auto& importer = textImporters[&layer];

    if (importer == nullptr)
        importer = std::make_shared<GlyphImporter>();

    // A box 5 pixels wide would come to 0 at divisor 8, so 1 is the least.
    return channelFor (importer, describe ({}, ImporterMediaTypeGlyph, { std::max (1, character.box.getWidth() / divisor),
                                                                         std::max (1, character.box.getHeight() / divisor) }));
}

std::unique_ptr<InputChannel> GlyphPainter::openPicture (const SourceSettings& source, const QCharacter& character,
                                                         const juce::String& renderSizeSuffix) const
{
    const auto entry = settings.pictures->find (GlyphSettings::namesOf (character, source, renderSizeSuffix), { settings.getEntryType() });

    if (! entry)
        return nullptr;

    auto media = describe (source, ImporterMediaTypeImage);
    media.filePath = entry->fileName;
    media._qffDesc = *entry;
    media._usesQFFDescriptor = true;

    if (entry->fileToAccess.endsWithIgnoreCase (".cgi"))
        return channelFor (std::make_shared<CGImageImporter>(), media);

    return channelFor (std::make_shared<ImageImporter>(), media);
}

// Pictures of an eighth or a quarter of the size are rounded to whole pixels. Their scale must be the same for all glyphs, as effects
// fit their textures to it.
static int fullLength (int boxLength, int length)
{
    // A length of 100 for a box of 805 has the divisor 8 and counts as 800, since 5 is within one
    // divisor. A length of 60 has the divisor 13; 780 is off by 25, so the box's 805 is taken.
    const auto divisor = juce::roundToInt ((double) boxLength / std::max (1, length));
    return std::abs (divisor * length - boxLength) <= divisor ? divisor * length : boxLength;
}

Canvas GlyphPainter::draw (const QCharacter& character, const juce::String& renderSizeSuffix, const GlyphPlace& place)
{
    juce::Point<int> size;
    std::vector<std::pair<Layer*, const SourceSettings*>> colours;

    const auto open = [&] (Layer& layer, std::unique_ptr<InputChannel> channel)
    {
        if (channel != nullptr)
        {
            // The last text or picture that could be opened gives the size that solid colours take
            // below.
            size = { (int) channel->getTrimmedWidth(), (int) channel->getTrimmedHeight() };
            channel->SetPseudoDimensions (fullLength (character.box.getWidth(), size.x), fullLength (character.box.getHeight(), size.y));
        }

        // Set even when null, or the layer would keep the channel of the glyph before.
        layer.SetInputChannel (std::move (channel));
    };

    for (int i = 0; i < (int) sourceIds.size(); ++i)
    {
        auto& layer = *composition->GetLayerAt (i);
        const auto found = settings.sources->find (sourceIds[(size_t) i]);

        // Done for layers without a source, too, and before rendering, as the place differs from
        // glyph to glyph.
        for (auto* effect : layer.GetAllEffects())
            effect->PrepareForGlyph (place);

        if (found == settings.sources->end())
            open (layer, nullptr);
        else if (found->second.type == SOURCE_TYPE::solid)
            colours.emplace_back (&layer, &found->second);
        else if (found->second.type == SOURCE_TYPE::glyphText)
            open (layer, openText (layer, character));
        else
            open (layer, openPicture (found->second, character, renderSizeSuffix));
    }

    // They have no size of their own.
    for (auto [layer, source] : colours)
        open (*layer, size.isOrigin() ? nullptr
                                      : channelFor (std::make_shared<SolidImporter>(), describe (*source, ImporterMediaTypeSolid, size)));

    // Users may switch everything off; but a picture that is missing is a fault.
    const auto& layers = composition->GetAllLayers();
    // Asked before the size is, so that a look with all layers off gives a canvas even if its
    // pictures are missing. It is also true when there are no layers.
    const bool showsNothing = std::none_of (layers.begin(), layers.end(), [] (auto* layer) { return layer->visible; });

    if (showsNothing)
        return Canvas (4, 4);

    // No text or picture could be opened; solid colours alone give no size.
    if (size.isOrigin())
        return {};

    FontRenderer renderer;
    double progress = 0;
    renderer.LoadComposition (composition.get());
    return renderer.Render (progress);
}
