// Between the fills of a preset and its lists of the packages that they draw.
#include <korvane3/presets/LYPresetData.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/TextureImporter.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>

using Layers = juce::OwnedArray<Layer>;

namespace
{
    // Of packages, also of one that a fill names by its id alone. Each is opened once, however many fills draw it.
    struct Versions
    {
        int of (const Fill& fill)
        {
            // A fill that knows its package gives the place itself; for the others the library is
            // asked by id, which may come back as an empty File.
            const juce::File package (fill.isFromPackage() ? fill.getPlace()
                                                           : LibraryFills::libraryOf (fill).GetFileWithUniqueId (LibraryFills::idOf (fill)));
            // The place is taken with -1 first, so one lookup tells whether the package is new
            // here and where its version goes.
            const auto [version, isNew] = known.try_emplace (package, -1);

            // All fills without a known package share the entry of the empty File, which stays at
            // -1 and never opens anything.
            if (isNew && package != juce::File())
                version->second = TextureImporter (package).GetTzXVersion();

            return version->second;
        }

        std::map<juce::File, int> known;
    };
}

// Empty for a null effect and for one that isn't a flip-flop, since the cast of either gives null;
// callers needn't check the type first.
static std::optional<Fill> swatchOf (const Effect* effect, size_t index)
{
    const auto* flipFlop = dynamic_cast<const TextureFlipFlopEffect*> (effect);
    return flipFlop != nullptr ? Fill::of (flipFlop->GetTextureFillEffectAtSwatch ((int) index)) : std::nullopt;
}

// Positions are counted as find() reads them back: the second effect of the third layer gets
// layerIndex 2 and effectIndex 1. The effect count starts again with each layer.
static void forEachEffect (const Layers& layers, const std::function<void (Effect&, TextureInfo)>& use)
{
    for (int i = 0; i < layers.size(); ++i)
        for (int m = 0; auto* effect : layers[i]->GetAllEffects())
            use (*effect, { .layerIndex = i, .effectIndex = m++, .effectUniqueName = effect->GetUniqueEffectName() });
}

void LYPresetData::CreateEffectInfoSet (const PresetParts& parts)
{
    // Without a composition the lists stay as they were; they are only cleared once there is
    // something to fill them from.
    if (parts.composition == nullptr)
        return;

    Versions versions;
    textureInfo.Clear();
    patternInfo.Clear();

    const auto note = [&] (Effect& effect, TextureInfo info)
    {
        if (const auto fill = Fill::of (&effect))
        {
            info.uniqueId = LibraryFills::idOf (*fill);
            info.contents = LibraryFills::contentsOf (*fill);

            // Patterns leave here, before blends and versions are looked at, and are recorded even
            // when their id is empty.
            if (fill->isPattern())
                return patternInfo.AddTextureItemToComposition (info);

            if (const auto blend = parts.sourceInfo != nullptr ? parts.sourceInfo->getXmlFor (&effect) : nullptr)
                info.dependencyXml = *blend;

            info.hasDependency = info.dependencyXml.has_value();
            info.textureVersion = versions.of (*fill);

            // A texture with neither id nor blend gets no record, so SetTzXPathForEffects later
            // leaves that fill alone.
            if (info.uniqueId.isNotEmpty() || info.hasDependency)
                textureInfo.AddTextureItemToComposition (info);
        }
        else if (dynamic_cast<TextureFlipFlopEffect*> (&effect) != nullptr)
        {
            // Swatches without a fill keep the defaults in their places, so index i means the same
            // swatch here and in pointAtPackages(). The record is added even if none has a fill.
            for (size_t i = 0; i < TextureInfo::numberOfSwatches; ++i)
                if (const auto swatch = swatchOf (&effect, i))
                {
                    info.swatchUniqueIds[i] = LibraryFills::idOf (*swatch);
                    info.swatchContents[i] = LibraryFills::contentsOf (*swatch);
                    info.swatchVersions[i] = versions.of (*swatch);
                }

            textureInfo.AddTextureItemToComposition (info);
        }
    };

    forEachEffect (parts.composition->GetAllLayers(), note);

    // wholeText in place of a layer marks these, and effectIndex is then the position in onText.
    for (int i = 0; auto* effect : parts.onText)
        note (*effect, { .layerIndex = TextureInfo::wholeText, .effectIndex = i++, .effectUniqueName = effect->GetUniqueEffectName() });

    if (parts.sets != nullptr)
        for (const auto& group : parts.sets->alternateGroups)
            forEachEffect (group.layers, [&] (Effect& effect, TextureInfo info)
            {
                // Effects of alternate groups are recorded by id and contents only; their blends
                // and versions aren't noted. A texture counts only if the effect is itself the
                // fill's texture.
                if (const auto fill = Fill::of (&effect); fill && (fill->isPattern() || fill->texture == &effect))
                {
                    info.uniqueId = LibraryFills::idOf (*fill);
                    info.contents = LibraryFills::contentsOf (*fill);
                    (fill->isPattern() ? patternInfo : textureInfo).AddTextureItemToAG (info, group.groupId);
                }
            });
}

static Effect* find (const TextureInfo& info, const Layers& layers, const std::vector<Effect*>& onText)
{
    // Indices come from a stored record and may fit nothing here: with three effects on the text,
    // index 3 gives null.
    if (info.layerIndex == TextureInfo::wholeText)
        return juce::isPositiveAndBelow (info.effectIndex, (int) onText.size()) ? onText[(size_t) info.effectIndex] : nullptr;

    // OwnedArray gives null for an index out of range, so a record for a layer that isn't there
    // ends in null too.
    const auto* layer = layers[info.layerIndex];
    return layer != nullptr ? layer->GetEffectAt (info.effectIndex) : nullptr;
}

static void pointAtPackages (const Layers& layers, const std::vector<Effect*>& onText, const std::vector<TextureInfo>& records,
                             bool arePatterns, SourceInfoGroup* blends)
{
    std::set<const Effect*> done;    // a stranger's preset can name one a million times, and each time a package would be opened

    for (const auto& info : records)
    {
        auto* effect = find (info, layers, onText);
        const auto fill = Fill::of (effect);

        // The first record for an effect wins. Null goes into the set as well, so later records
        // that find no effect stop here.
        if (! done.insert (effect).second)
            continue;

        // A position can hold a fill of the other kind than the list is for, and such a record
        // must not change it.
        if (fill && fill->isPattern() != arePatterns)
            continue;

        // A texture with a blend isn't pointed at a package: its stored XML goes to blends, or
        // nowhere when the caller passes none, as for groups.
        if (fill && ! info.hasDependency)
            LibraryFills::pointAt (*fill, info.uniqueId, info.contents);
        else if (fill && info.dependencyXml && blends != nullptr)
            blends->set (*effect, *info.dependencyXml);

        for (size_t i = 0; i < TextureInfo::numberOfSwatches; ++i)
            if (const auto swatch = swatchOf (effect, i))
                LibraryFills::pointAt (*swatch, info.swatchUniqueIds[i], info.swatchContents[i]);
    }
}

void LYPresetData::SetTzXPathForEffects (const PresetParts& parts) const
{
    // Blends are emptied once before both lists are gone through; clearing per list would drop
    // what the textures had just set.
    if (parts.sourceInfo != nullptr)
        parts.sourceInfo->clear();

    for (const auto* set : { &textureInfo, &patternInfo })
    {
        if (parts.composition != nullptr)
            pointAtPackages (parts.composition->GetAllLayers(), parts.onText, set->items, set == &patternInfo, parts.sourceInfo);

        // Records of a group that no longer exists are skipped. Groups get no text effects, so a
        // record marked wholeText finds nothing in them.
        for (const auto& [id, records] : set->groups)
            if (const auto* layers = parts.sets != nullptr ? parts.sets->GetGroupWithId (id) : nullptr)
                pointAtPackages (*layers, {}, records, set == &patternInfo, nullptr);
    }
}
