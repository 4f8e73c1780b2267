/*
 * Keeps the placements of a layer before and after each change in a list, where the first "done"
 * steps are in force and the rest can be done again. undo() and redo() only move that border and
 * hand out a pointer; the caller then changes the layer with Step::applyTo(). This also writes
 * into the step, so it has to be called on the step in the list and not on a copy, and before the
 * next add() or clear(), which can invalidate the pointer.
 */
#include <korvane3/preview/canvas/TransformationHistory.h>

TransformationHistory::Placement TransformationHistory::Placement::of (const Layer& layer)
{
    const auto& t = layer.transformation;
    Placement placement { t.position.value, t.scale.value, t.rotationZ.value, t.opacity.value };

    if (const auto* data = LayerUserData::of (layer))
    {
        placement.scaleType = data->scaleType;
        placement.presetName = data->transformationPresetName;
    }

    return placement;
}

TransformationHistory::Placement TransformationHistory::Placement::of (const RemixerModelUI& model)
{
    // A model has no opacity, so it stays empty here and applyTo() keeps the layer's own.
    return { model.translation.as<double>(), model.scale.as<double>(), model.rotation };
}

void TransformationHistory::Placement::applyTo (Layer& layer) const
{
    auto& t = layer.transformation;
    t.position.value = position;
    t.scale.value = scale;
    t.rotationZ.value = rotation;
    t.opacity.value = opacity.value_or (t.opacity.value);

    if (auto* data = LayerUserData::of (layer))
    {
        data->scaleType = scaleType;
        data->transformationPresetName = presetName;
    }
}

bool TransformationHistory::Placement::isSamePlaceAs (const Placement& other) const
{
    return position == other.position && scale == other.scale && rotation == other.rotation && opacity == other.opacity;
}

void TransformationHistory::Step::applyTo (Layer& layer, bool isUndone)
{
    auto& from = isUndone ? after : before;
    auto& to = isUndone ? before : after;
    const auto now = Placement::of (layer);

    // The layer was changed in between. What this step didn't alter keeps its present value: if a
    // move from x 0 to 10 is undone after the rotation went from 0 to 30, x returns to 0, the
    // rotation stays 30, and doing it again keeps the 30.
    if (now != from)
    {
        const auto wanted = to;
        const auto keep = [&] (auto value)
        {
            if (from.*value == wanted.*value)
                to.*value = now.*value;
        };

        keep (&Placement::position);
        keep (&Placement::scale);
        keep (&Placement::rotation);
        keep (&Placement::opacity);

        // A mixture of old and present values no longer matches the preset recorded with the step.
        if (to != wanted)
        {
            to.scaleType = kActualSize;
            to.presetName = "Custom";
        }

        from = now;
    }

    to.applyTo (layer);
}

void TransformationHistory::add (const Step& step)
{
    if (step.before == step.after)
        return;

    // A new step ends the chance to redo those that were undone.
    steps.resize (done);

    // Three presses of an arrow leave one step, with the placement before the first and after the
    // third.
    if (step.isNudge && done > 0 && steps.back().isNudge && steps.back().layerId == step.layerId)
        steps.back().after = step.after;
    else
        steps.push_back (step);

    done = steps.size();
}

TransformationHistory::Step* TransformationHistory::undo()    { return done > 0 ? &steps[--done] : nullptr; }
TransformationHistory::Step* TransformationHistory::redo()    { return done < steps.size() ? &steps[done++] : nullptr; }

void TransformationHistory::clear()
{
    steps.clear();
    done = 0;
}
