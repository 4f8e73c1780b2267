#include <korvane3/preview/canvas/TransformationHistory.h>

TransformationHistory::Placement TransformationHistory::Placement::of (const Layer& layer)
{
    const auto& t = layer.transformation;
    Placement placement { t.position.value, t.scale.value, t.rotationZ.value };

    if (const auto* data = LayerUserData::of (layer))
    {
        placement.scaleType = data->scaleType;
        placement.presetName = data->transformationPresetName;
    }

    return placement;
}

TransformationHistory::Placement TransformationHistory::Placement::of (const RemixerModelUI& model)
{
    return { model.translation.as<double>(), model.scale.as<double>(), model.rotation };
}

void TransformationHistory::Placement::applyTo (Layer& layer) const
{
    auto& t = layer.transformation;
    t.position.value = position;
    t.scale.value = scale;
    t.rotationZ.value = rotation;

    if (auto* data = LayerUserData::of (layer))
    {
        data->scaleType = scaleType;
        data->transformationPresetName = presetName;
    }
}

void TransformationHistory::add (const Step& step)
{
    if (step.before == step.after)
        return;

    steps.resize (done);

    if (step.isNudge && done > 0 && steps.back().isNudge && steps.back().layerId == step.layerId)
        steps.back().after = step.after;
    else
        steps.push_back (step);

    done = steps.size();
}

const TransformationHistory::Step* TransformationHistory::undo()    { return done > 0 ? &steps[--done] : nullptr; }
const TransformationHistory::Step* TransformationHistory::redo()    { return done < steps.size() ? &steps[done++] : nullptr; }

void TransformationHistory::clear()
{
    steps.clear();
    done = 0;
}
