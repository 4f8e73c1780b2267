/*
 * Makes the snapshots that the edit history rests on. The factories return closures that refer to
 * the edited object, and each call of such a closure copies the present state into a KeptState,
 * whose restore writes the copy back and whose isCurrent compares it with the object. Nothing is
 * copied until the closure is called, and the objects have to outlive both closures and snapshots.
 */
#include <korvane3/editor/model/EditedValue.h>
#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <motionstage/packages/Fill.h>
#include <motionstage/scene/Composition.h>

static bool isSame (const std::unique_ptr<juce::XmlElement>& a, const std::unique_ptr<juce::XmlElement>& b)
{
    return a->isEquivalentTo (b.get(), false);
}

EditedValue EditedValues::ofEffect (Effect& effect)
{
    return [&effect]
    {
        // Both functions share this one copy, since std::function needs targets that can be
        // copied.
        const std::shared_ptr<const Effect> copy = effect.CreateCopy();
        return KeptState { [&effect, copy] { EffectLibrary::restore (effect, *copy); },
                           [&effect, copy] { return isSame (effect.getXmlElement (0), copy->getXmlElement (0)); } };
    };
}

// With its texture, which may be edited after the step that chose it.
EditedValue EditedValues::ofBlend (SourceInfoGroup& blends, Effect& effect)
{
    return [&]
    {
        const auto getState = [&]
        {
            const auto fill = Fill::of (&effect);
            return std::pair (blends.getDrawn (effect), fill ? fill->getPlace() : juce::String());
        };

        // The place of the fill is compared but not put back here: when it differs, a step keeps
        // the blend even if the one drawn is the same.
        return KeptState { [&, drawn = blends.getDrawn (effect)] { blends.putBack (effect, drawn); },
                           [getState, before = getState()] { return getState() == before; } };
    };
}

EditedValue EditedValues::ofGlyph (Layer& layer)
{
    return [&glyph = layer.glyphProperties]
    {
        return KeptState { [&glyph, kept = glyph] { glyph = kept; },
                           [&glyph, kept = glyph] { return isSame (glyph.GetXml(), kept.GetXml()); } };
    };
}

EditedValue EditedValues::ofTransformation (Layer& layer)
{
    return [&layer]
    {
        auto* fit = LayerUserData::of (layer);
        const auto preset = fit != nullptr ? std::pair (fit->scaleType, fit->transformationPresetName)
                                           : std::pair (kActualSize, juce::String());

        // The scale type and the preset name go back with the transformation, but that alone
        // decides in isCurrent whether anything has changed. Without user data there is nothing
        // more to restore.
        const auto restore = [&layer, fit, preset, kept = layer.transformation]
        {
            layer.transformation = kept;

            if (fit != nullptr)
                std::tie (fit->scaleType, fit->transformationPresetName) = preset;
        };

        return KeptState { restore,
                           [&layer, kept = layer.transformation] { return isSame (layer.transformation.GetXml(), kept.GetXml()); } };
    };
}

namespace
{
    struct LayerState
    {
        static auto fieldsOf (Layer& l)
        {
            // A tuple of references, so that this one list serves to read, compare and write the
            // fields.
            return std::tie (l.name, l.visible, l.blendMode, l.isTrackMatte, l.trackMatte, l.transformation.opacity.value);
        }

        explicit LayerState (Layer* l) : layer (l), sourceId (l->GetSourceId()), fields (fieldsOf (*l)) {}

        bool isCurrent() const    { return sourceId == layer->GetSourceId() && fields == fieldsOf (*layer); }

        void restore() const
        {
            layer->SetSourceId (sourceId);
            fieldsOf (*layer) = fields;
        }

        Layer* layer;
        int sourceId;
        std::tuple<juce::String, bool, BlendMode, bool, BlendMode, int> fields;
    };
}

EditedValue EditedValues::ofLayers (Composition& composition)
{
    return [&composition]
    {
        // Layers are known by pointer, so this puts back their values, but neither their order nor
        // whether they are in the composition.
        const std::vector<LayerState> kept (composition.GetAllLayers().begin(), composition.GetAllLayers().end());
        return KeptState { [kept] { std::for_each (kept.begin(), kept.end(), std::mem_fn (&LayerState::restore)); },
                           [kept] { return std::all_of (kept.begin(), kept.end(), std::mem_fn (&LayerState::isCurrent)); } };
    };
}
