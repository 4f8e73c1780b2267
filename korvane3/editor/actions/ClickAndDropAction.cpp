/*
 * Carries out clicks and drops on the rows of layers and effects. PerformAction() finds the layer
 * and effect around the source and target rows, then either changes the selection or moves and
 * copies what was dragged. The selected flags of the items decide what is selected; order and
 * anchor, kept from click to click, add the sequence of selection and the start of a range. Since
 * those flags can change elsewhere, click() brings order into line with them before using it.
 */
#include <korvane3/editor/actions/ClickAndDropAction.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/rows/EffectRows.h>

using namespace MvcCommonFunctions;

BaseAction::Result LayerSelectionAction::PerformAction (const K4TimeLineUIMessage& message)
{
    const auto& operation = std::any_cast<const CombinationInfo&> (message.payload);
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
        // Effects may be dropped on the composite layer, unlike layers and transformations, so
        // this case comes before the test that excludes it.
        dropEffects (source->layer, *target, operation.targetRow->is ("Layer"));
    }
    else if (target != nullptr && &target->layer != &model.getCompositeLayer())
    {
        if (kind == SelectedItemType::layer)
            MoveLayers (model, model.composition.GetSelectedLayers(), target->layer);
        else if (kind == SelectedItemType::transformation && operation.targetRow->is ("Transformation"))
            SetValue (model, target->layer, EditedValues::ofTransformation (target->layer),
                      [=] { target->layer.transformation = source->layer.transformation; });
    }

    return {};
}

//---- Clicks

template <typename Item>
void LayerSelectionAction::click (const std::vector<Item*>& siblings, Item& clicked, CombinationInfo::ClickMode mode)
{
    // Remembered items are looked up by address among the siblings, and flags are read from the
    // sibling found. A remembered item that no longer exists is therefore dropped without being
    // dereferenced.
    const auto find = [&] (const void* wanted) { return std::find (siblings.begin(), siblings.end(), wanted); };
    const auto isSelected = [&] (const void* item) { return find (item) != siblings.end() && (*find (item))->selected; };

    // Commands select, too.
    std::erase_if (order, [&] (auto* item) { return ! isSelected (item); });
    std::copy_if (siblings.begin(), siblings.end(), std::back_inserter (order),
                  [this] (auto* item) { return item->selected && std::count (order.begin(), order.end(), item) == 0; });

    if (mode == CombinationInfo::toggle)
    {
        clicked.selected = ! clicked.selected;
        clicked.selected ? order.push_back (&clicked) : (void) std::erase (order, &clicked);
        // The anchor falls back to the item selected before: after toggling A on, C on and C off,
        // it is A.
        anchor = order.empty() ? nullptr : order.back();
        return;
    }

    if (mode != CombinationInfo::range || order.empty())
        anchor = &clicked;
    else if (! isSelected (anchor))
        anchor = order.back();

    // Works in both directions: among A B C D, with the anchor at D, a range click on B selects B
    // to D. The anchor stays, so the next range click starts from D again. The clicked item has to
    // be one of the siblings, or the range would run past their end.
    const auto [first, last] = std::minmax ({ find (anchor), find (&clicked) });

    for (auto* item : siblings)
        item->selected = false;

    for (order.clear(); auto* item : std::span (first, last + 1))
    {
        item->selected = true;
        order.push_back (item);
    }
}

void LayerSelectionAction::PerformSelectionAction (const CombinationInfo& operation, const LayerEffectInfo& clicked)
{
    auto& layer = clicked.layer;

    // Leaves a selection of several items as it is when the row concerned is already part of it.
    if (operation.selectOnly && (clicked.effect != nullptr ? clicked.effect->selected : layer.selected))
        return;

    if (clicked.effect != nullptr)
    {
        // click() works on the effects of this layer alone. Its result is noted before
        // selectOnly() changes the selection, and is set again afterwards; layers are treated
        // likewise below.
        const auto effects = model.effectsOf (layer);
        click (effects.getAll(), *clicked.effect, operation.clickMode);
        const auto selected = effects.getSelected();
        model.selectOnly (layer);

        for (auto* effect : selected)
            effect->selected = true;
    }
    else if (&layer == &model.getCompositeLayer())
    {
        // Has to be read before selectOnly() changes the flag.
        const bool staysSelected = operation.clickMode != CombinationInfo::toggle || ! layer.selected;
        model.selectOnly (layer);
        layer.selected = staysSelected;
    }
    else
    {
        click (model.getLayers(), layer, operation.clickMode);
        const auto selected = model.composition.GetSelectedLayers();
        model.deselectAll();

        for (auto* each : selected)
            each->selected = true;
    }

    model.refresh();
}

//---- Drops

// Within a layer they are moved; the row of a custom font's layer takes copies of its own effects, too.
void LayerSelectionAction::dropEffects (Layer& from, const LayerEffectInfo& target, bool isOnLayerRow)
{
    const auto dragged = model.effectsOf (from).getSelected();
    auto& to = target.layer;

    if (&from == &to && target.effect != nullptr)
        MoveEffects (model, to, dragged, *target.effect);
    else if (&from == &to && ! (isOnLayerRow && model.family == Model::customFonts))
        return;
    else if (InsertEffects (model, { &to }, { dragged.begin(), dragged.end() }, target.effect))
    {
        if (&to == &model.getCompositeLayer())
            model.selectOnly (to);

        // Reached only if InsertEffects() succeeded, so a refused drop opens nothing.
        CreateEffectsCombination::openEffectsOf (model, to);
    }
}
