/*
 * Handles the clicks and drops that rows report. A click first marks items among their siblings,
 * then clears the selection of the whole model and puts back what was marked, so that effects of
 * two layers are never selected together. A drop moves layers, copies a transformation, or moves
 * or copies effects, depending on what was dragged and where it lands.
 */
#include <korvane3/editor/actions/LayerSelectionAction.h>
#include <korvane3/editor/model/MvcCommonFunctions.h>
#include <korvane3/editor/rows/EffectRows.h>

using namespace MvcCommonFunctions;

BaseAction::Result LayerSelectionAction::PerformAction (const K4TimeLineUIMessage& message)
{
    const auto& operation = std::any_cast<const CombinationInfo&> (message.payload);
    // Either can be null for a row outside any layer. A click needs the source only; a drop needs
    // both.
    const auto *source = LayerEffectInfo::around (operation.sourceRow), *target = LayerEffectInfo::around (operation.targetRow);
    const auto kind = operation.selectedItemType;

    if (source == nullptr)
        return {};

    if (operation.operation == CombinationInfo::select)
    {
        if (kind != SelectedItemType::other && kind != SelectedItemType::transformation)
            PerformSelectionAction (operation, *source);
    }
    else if (target != nullptr && kind == SelectedItemType::effect)
    {
        dropEffects (source->layer, *target);
    }
    else if (target != nullptr && &target->layer != &model.getCompositeLayer())
    {
        // All selected layers move, not just the dragged one. A transformation is copied only when
        // it lands on another row of its kind.
        if (kind == SelectedItemType::layer)
            MoveLayers (model, model.composition.GetSelectedLayers(), target->layer);
        else if (kind == SelectedItemType::transformation && operation.targetRow->is ("Transformation"))
            SetValue (model, target->layer, EditedValues::ofTransformation (target->layer), [=] { target->layer.transformation = source->layer.transformation; });
    }

    return {};
}

//---- Clicks

template <typename Item>
void LayerSelectionAction::click (const std::vector<Item*>& siblings, Item& clicked, CombinationInfo::ClickMode mode)
{
    const auto find = [&] (auto test) { return std::find_if (siblings.begin(), siblings.end(), test); };
    const auto end = find ([&] (auto* item) { return item == &clicked; });
    // The anchor may belong to another list or be deselected by now. The range then begins at the
    // first selected item, or at the clicked one if there is none.
    auto start = find ([this] (auto* item) { return item == anchor && item->selected; });

    if (start == siblings.end())
        start = find ([] (auto* item) { return item->selected; });

    if (mode != CombinationInfo::range || start == siblings.end())
        start = end;

    // The clicked item must be one of the siblings, or there is nothing to point to here. A range
    // keeps its start: after a click on item 1, a range to 4 selects 1 to 4, and a further range
    // to 0 selects 0 and 1.
    anchor = *start;

    if (mode == CombinationInfo::toggle)
        clicked.selected = ! clicked.selected;
    else
        for (auto item = siblings.begin(); item != siblings.end(); ++item)
            (*item)->selected = item >= std::min (start, end) && item <= std::max (start, end);
}

void LayerSelectionAction::PerformSelectionAction (const CombinationInfo& operation, const LayerEffectInfo& clicked)
{
    auto& layer = clicked.layer;

    // What is selected already is left alone here, so that several selected items stay together.
    if (operation.selectOnly && (clicked.effect != nullptr ? clicked.effect->selected : layer.selected))
        return;

    if (clicked.effect != nullptr)
    {
        const auto effects = model.effectsOf (layer);
        click (effects.getAll(), *clicked.effect, operation.clickMode);
        // The list is taken before selectOnly, which clears the effects. It may be empty after a
        // toggle; the layer then stays selected without effects.
        const auto selected = effects.getSelected();
        model.selectOnly (layer);

        for (auto* effect : selected)
            effect->selected = true;
    }
    else if (&layer == &model.getCompositeLayer())
    {
        model.selectOnly (layer);
    }
    else
    {
        click (model.getLayers(), layer, operation.clickMode);
        const auto selected = model.composition.GetSelectedLayers();
        // This also drops selected effects and the composite layer, which must not stay selected
        // beside other layers.
        model.deselectAll();

        for (auto* each : selected)
            each->selected = true;
    }

    model.refresh();
}

//---- Drops

void LayerSelectionAction::dropEffects (Layer& from, const LayerEffectInfo& target)
{
    const auto dragged = model.effectsOf (from).getSelected();
    auto& to = target.layer;

    // Within one layer effects are moved, and only onto another effect; a drop elsewhere in the
    // layer changes nothing.
    if (&from == &to)
    {
        if (target.effect != nullptr)
            MoveEffects (model, to, dragged, *target.effect);
    }
    else if (InsertEffects (model, { &to }, { dragged.begin(), dragged.end() }, target.effect))
    {
        if (&to == &model.getCompositeLayer())
            model.selectOnly (to);

        CreateEffectsCombination::openEffectsOf (model, to);
    }
}
