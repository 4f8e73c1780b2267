// While a background plays, its clips go round within the work area, as they do when it is rendered. Afterwards they have their
// whole length again.
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>

// Works by its scope: the constructor lends the first two layers the work area, the destructor
// gives back what they had. The composition is held by reference and must outlive the object. The
// settings are read once, so a work area that moves later has no effect.
class LoopedLayers
{
public:
    explicit LoopedLayers (const KvVideoItemSettings& settings) : composition (*settings.composition)
    {
        constexpr int numClips = 2;

        for (int i = 0; i < std::min (numClips, composition.GetAllLayers().size()); ++i)
        {
            auto& layer = *composition.GetLayerAt (i);
            // Noted before applyTo() overwrites it. The id, unlike a pointer, still serves if the
            // layer is deleted in the meantime: the destructor then finds nothing and goes on.
            before.emplace_back (layer.uniqueId, Range::of (layer));
            Range { (int) settings.inPoint, (int) settings.outPoint, settings.hasCrossDissolve, settings.crossDissolveNumFrames,
                    false }.applyTo (layer);
        }
    }

    ~LoopedLayers()
    {
        for (auto& [id, range] : before)
            if (auto* layer = composition.GetLayerWithUniqueID (id))
                range.applyTo (*layer);
    }

    JUCE_DECLARE_NON_COPYABLE (LoopedLayers)

private:
    // Both places that fill a Range do so by position, so the order of these fields matters.
    struct Range
    {
        int inPoint, outPoint;
        bool crossDissolve;
        int crossDissolveFrames;
        bool frameBlending;

        static Range of (const Layer& layer)
        {
            return { layer.inPoint, layer.outPoint, layer.crossDissolve, layer.crossDissolveFrames, layer.frameBlending };
        }

        void applyTo (Layer& layer) const
        {
            layer.inPoint = inPoint;
            layer.outPoint = outPoint;
            layer.crossDissolve = crossDissolve;
            layer.crossDissolveFrames = crossDissolveFrames;
            layer.frameBlending = frameBlending;
        }
    };

    Composition& composition;
    std::vector<std::pair<juce::Uuid, Range>> before;
};
