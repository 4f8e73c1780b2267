/*
 * Walks through the ranges of a text and renders one layer of the document with each GetNextImage.
 * For separate layers the constructor makes a copy of the text for each layer of the look that
 * isn't left out, and partShadows moves the drop shadows of the whole text into further copies
 * below them. partsOf then lists, for each range, which copy draws which letters. Without such
 * copies the given editor renders each range at once. Ask IsRenderingCompleted before each
 * GetNextImage, which doesn't check the index itself.
 */
#include <motionstage/text/glyphs/GlyphLook.h>
#include <motionstage/text/output/PSDImageIterator.h>

// The text of each layer has a copy of the whole look: those of a stranger's look with a thousand layers would fill the memory.
static bool canBeParted (const Composition& look)
{
    constexpr size_t mostCopies = 100'000;
    const auto& layers = look.GetAllLayers();
    size_t parts = 0;

    for (const auto* layer : layers)
        parts += 1 + (size_t) layer->GetNumberOfEffects();

    // Every copy holds all layers and effects, hence the product. 100 layers with 9 effects each
    // make 1000 parts and 100,000 copies, which is just allowed; 101 such layers are too many.
    return parts * (size_t) layers.size() <= mostCopies;
}

PSDImageIterator::PSDImageIterator (const CgTextEditor& e, std::vector<juce::Range<int>> r, bool perLayer, bool visibleOnly)
    : editor (e), ranges (std::move (r)), visibleLayersOnly (visibleOnly)
{
    const auto face = editor.GetCgFont().GetFontFace();
    const auto look = face == nullptr ? nullptr : face->GetLook();

    if (perLayer && look != nullptr && look->settings.composition != nullptr && canBeParted (*look->settings.composition))
        for (int i = 0; i < look->settings.composition->GetAllLayers().size(); ++i)
            texts.push_back (showOnly (*look->settings.composition, i));

    // Taken before shadows are appended, as this number is where they begin in texts.
    layersOfLook = texts.size();

    // A single rendered layer keeps its shadow, since there is no other that it could darken.
    if (std::ranges::count_if (texts, [] (auto& text) { return text.editor != nullptr; }) > 1)
        partShadows();
}

PSDImageIterator::~PSDImageIterator() = default;

// Whether a layer that cuts through those below it still does so when they lie in layers of the document.
static bool cutsVisibly (const Composition& look, int layer)
{
    // The last index is the lowest layer. Counted are the visible cutting layers directly below
    // this one, without the lowest. With none below, only the lowest layer itself counts as
    // cutting visibly. Of two cutting layers above a normal one, the upper has one other and gives
    // true, the lower has no run and gives false.
    const auto last = look.GetAllLayers().size() - 1;
    int others = 0, run = 0;

    for (int i = layer + 1; i <= last && look.GetLayerAt (i)->visible && look.GetLayerAt (i)->blendMode == CutThroughBelow; ++i)
    {
        ++run;
        others += i == last ? 0 : 1;
    }

    return run == 0 ? layer == last : others % 2 != 0;
}

std::unique_ptr<Composition> PSDImageIterator::lookOfLayer (const Composition& look, int shown, bool visibleLayersOnly,
                                                            LayerImage& description)
{
    const auto& layer = *look.GetLayerAt (shown);
    description.name = layer.name;
    description.opacity = layer.getOpacityForFrame (0);
    description.isVisible = layer.visible;

    // The lowest one that is seen would blend with the document's background.
    if (std::any_of (look.GetAllLayers().begin() + shown + 1, look.GetAllLayers().end(), [] (auto* below) { return below->visible; }))
        description.blendName = Layer::GetStringForBlendMode (layer.blendMode);

    // The description is filled in by now, so even a layer that is left out has its name.
    if (visibleLayersOnly && ! layer.visible)
        return {};

    // Must be settled before the loop below, which reads description.isVisible to decide whether
    // the layer directly above cuts this one.
    if (layer.blendMode == BlendSilhouetteAlpha || (layer.blendMode == CutThroughBelow && layer.visible && ! cutsVisibly (look, shown)))
        description.isVisible = false;

    auto single = GlyphSettings::copyWithTextures (look);

    for (int i = 0; i < single->GetAllLayers().size(); ++i)
    {
        auto& each = *single->GetLayerAt (i);

        // Layers above may cut this one.
        const bool cutsThis = i < shown && each.visible
                           && ((each.blendMode == BlendSilhouetteAlpha && layer.blendMode != BlendSilhouetteAlpha)
                                || (each.blendMode == CutThroughBelow && i == shown - 1 && description.isVisible));
        // With a silhouette at 0, a cutting layer at 1 and normal ones at 2 and 3, all visible,
        // layer 2 is drawn with 0 and 1, but layer 3 only with 0: a silhouette reaches all below
        // it, the other kind just the next.
        each.visible = i == shown || cutsThis;
    }

    auto& own = *single->GetLayerAt (shown);
    // The document's layer carries the opacity already. Left in the look as well, 50 percent would
    // become 25.
    own.transformation.opacity = AnimatedValue<int> { 100 };

    if (own.blendMode == BlendSilhouetteAlpha)
        own.blendMode = BlendNormal;

    return single;
}

PSDImageIterator::LayerText PSDImageIterator::showOnly (const Composition& look, int shown) const
{
    // A layer that is left out keeps its entry, without an editor, so the entries follow the order
    // of the composition.
    LayerText text;

    if (const auto single = lookOfLayer (look, shown, visibleLayersOnly, text.description))
    {
        text.editor = std::make_unique<CgTextEditor>();
        text.editor->CopyFrom (editor);
        text.editor->SetCompositionToAllFonts (single.get());
    }

    return text;
}

// "Shadow Only" of a shadow that the whole text casts on what lies behind it. Null: the effect casts none.
static Attribute* shadowOnlyOf (Effect& effect)
{
    constexpr int shadowOnly = 5;
    return effect.enabled && effect.GetUniqueEffectName() == "ADBE Drop Shadow" ? effect.getAttributeAt (shadowOnly) : nullptr;
}

PSDImageIterator::WholeShadows::WholeShadows (const CgTextEditor& text)
{
    std::vector<int> shadows;

    for (int i = 0; i < text.GetNoOfEffects(); ++i)
        if (const auto* shadowOnly = shadowOnlyOf (*text.GetEffectAt (i)))
        {
            // Leaves effects empty, so that nothing is taken from the layers and no shadow texts
            // are made.
            if (shadowOnly->isOn ({}))    // nothing else is seen
                return;

            shadows.push_back (i);
        }

    effects = std::move (shadows);
}

// The numbers were found in another text, so the layer must be a copy with the same effects in the
// same order.
void PSDImageIterator::WholeShadows::removeFrom (CgTextEditor& layer) const
{
    for (const int shadow : effects)
        layer.GetEffectAt (shadow)->enabled = false;
}

// A later one is cast by the earlier ones, too, and lies below them.
void PSDImageIterator::WholeShadows::leaveAlone (CgTextEditor& text, int shadow) const
{
    // With shadows at 1 and 3, the text for 1 has 3 switched off, while the text for 3 keeps 1.
    shadowOnlyOf (*text.GetEffectAt (shadow))->SetValue (true);

    for (const int later : effects)
        if (later > shadow)
            text.GetEffectAt (later)->enabled = false;
}

void PSDImageIterator::partShadows()
{
    const WholeShadows shadows (editor);

    // Before the shadow texts are appended, or this would switch off their shadows, too.
    for (const auto& text : texts)
        if (text.editor != nullptr)
            shadows.removeFrom (*text.editor);

    for (const int shadow : shadows.effects)
    {
        auto& text = texts.emplace_back();
        text.description.name = editor.GetEffectAt (shadow)->GetEffectName();
        text.editor = std::make_unique<CgTextEditor>();
        text.editor->CopyFrom (editor);
        shadows.leaveAlone (*text.editor, shadow);
    }
}

double PSDImageIterator::getProgress() const
{
    // In the second of 4 ranges, with 1 of 2 parts done, this gives 1.5 / 4 = 0.375. The maximum
    // prevents a division by zero before the first parts are listed.
    const auto partsDone = (double) partIndex / (double) std::max ((size_t) 1, parts.size());
    return ranges.empty() ? 1 : (rangeIndex + partsDone) / (double) ranges.size();
}

// Ranges can be single glyphs, which would keep one core busy.
void PSDImageIterator::prepareGlyphs() const
{
    constexpr int rangesAhead = 8;

    // Called at the start of each range, so the window moves on by one: 0 to 7, then 1 to 8.
    for (int i = rangeIndex; i < std::min (rangeIndex + rangesAhead, (int) ranges.size()); ++i)
        for (auto& text : texts)
            if (text.editor != nullptr)
                text.editor->PrepareGlyphs (ranges[(size_t) i]);
}

std::vector<PSDImageIterator::Part> PSDImageIterator::partsOf (juce::Range<int> range, const std::atomic<bool>& cancel) const
{
    const auto firstShadow = texts.begin() + (std::ptrdiff_t) layersOfLook;
    // Only layers that are drawn and switched on count. With fewer than two, no rim can come
    // between faces, and the range stays whole.
    const auto seen = std::count_if (texts.begin(), firstShadow, [] (auto& text)
                                     { return text.editor != nullptr && text.description.isVisible; });
    std::vector<Part> lowestFirst;

    const auto add = [&] (auto first, auto last, juce::Range<int> characters)
    {
        // Backwards, because texts has the topmost first. The pointers stay valid since texts
        // doesn't grow after the constructor.
        while (last != first)
            lowestFirst.push_back ({ &*--last, characters });
    };

    // Shadows come first, as the lowest, and once for the whole range. With one shadow, two layers
    // and letters in two groups there are 1 + 2 * 2 = 5 parts.
    add (firstShadow, texts.end(), range);

    for (const auto letters : seen > 1 ? editor.partOverlapping (range, cancel) : std::vector { range })
        add (texts.begin(), firstShadow, letters);

    return lowestFirst;
}

PSDImageIterator::LayerImage PSDImageIterator::GetNextImage (const std::atomic<bool>& cancel)
{
    const auto range = ranges[(size_t) rangeIndex];
    LayerImage layer;

    if (! isPerLayer())
    {
        layer.image = editor.GetRenderedImageForCharAt (range.getStart(), range.getEnd(), cancel);
        ++rangeIndex;
    }
    else
    {
        if (partIndex == 0)
        {
            parts = partsOf (range, cancel);
            prepareGlyphs();
        }

        const auto& [text, characters] = parts[partIndex];
        // Copies the flags of the description, too, so those for first and last are set
        // afterwards.
        layer = text->description;
        layer.isFirstOfRange = partIndex == 0;
        layer.isLastOfRange = ++partIndex == parts.size();

        if (text->editor != nullptr)
            layer.image = text->editor->GetRenderedImageForCharAt (characters.getStart(), characters.getEnd(), cancel);

        if (layer.isLastOfRange)
        {
            partIndex = 0;
            ++rangeIndex;
        }
    }

    // The whole range, even when this part draws only some of its letters: the caller takes names
    // and markers from it.
    layer.characters = range;
    return layer;
}
