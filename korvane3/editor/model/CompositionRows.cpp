/*
 * Builds and keeps the tree of rows for the layers of a composition, and tells the controller when
 * it has changed. The rows are made on the first request for them, and from then on refresh() lets
 * them follow the layers and effects. The composite layer is not in the composition's list of
 * layers, so it has a root row of its own and is handled separately throughout. After a change,
 * edited() brings the rows up to date, marks thumbnails as outdated and informs the host, in this
 * order.
 */
#include <korvane3/editor/model/CompositionRows.h>
#include <korvane3/editor/LayerRowThumbnails.h>
#include <korvane3/editor/actions/RowActions.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/editor/rows/EffectRows.h>
#include <korvane3/editor/rows/HeaderRows.h>
#include <korvane3/editor/rows/LayerRows.h>
#include <korvane3/editor/rows/OptionRows.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/editor/rows/TransformationRow.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/remixer/layers/InnerParameters.h>

// Starts with the row itself and goes up through its parents, so the nearest info counts. The
// callers here use the result without a test, so each row directly below the main one must have an
// info on itself or above it.
const LayerEffectInfo* LayerEffectInfo::around (const Combination* row)
{
    for (; row != nullptr; row = row->GetParentCombination())
        if (const auto* info = row->GetUserData<LayerEffectInfo>())
            return info;

    return nullptr;
}

K4CompositionModel::K4CompositionModel (Controller& c, Composition& shown, Family f, EditedText* t) : K4MvcModel (c), composition (shown),
    family (f), text (t)
{
    controller.SetModel (this);
}

K4CompositionModel::~K4CompositionModel()
{
    // Rendering for these rows is cancelled before they are cleared, and the controller lets go of
    // the model last.
    CombinationThumbRenderer::CancelRenderingForCombinationBelongsTo (controller);
    controller.Clear();
    controller.SetModel (nullptr);
}

//---- Rows

void K4CompositionModel::CreateParentCombinations()
{
    // Besides keeping the rows from being made twice, this stops a recursion: the calls at the end
    // ask for the main row, which leads back here. The main row must therefore be stored before
    // they run.
    if (mainCombination != nullptr)
        return;

    auto owners = getLayers();
    owners.push_back (&getCompositeLayer());

    for (auto* layer : owners)
        for (auto* effect : effectsOf (*layer).getAll())
            hideInnerParameters (*effect);

    auto& main = *(mainCombination = std::make_shared<CompositionMainHeaderCombination> (*this));
    compositeLayerMainCombination = std::make_shared<Combination>();

    ActionInterface::bind (ActionType::mainRow, main, *this);
    selectionAction = ActionInterface::GetActionWithType (ActionType::selection, main, *this);
    keyPressAction = ActionInterface::GetActionWithType (ActionType::keys, main, *this);

    // The options have to come before the composite layer's own row, because
    // GetCombinationForLayer takes the last one in this list.
    addOptionRows (*compositeLayerMainCombination);
    auto& compositeEffects = main.AddCombination (CreateCompositeLayerCombination::GetCompositeLayerAddEffectCombination (*this));
    compositeLayerMainCombination->AddCombination (CreateCompositeLayerCombination::GetCompositeLayerCombination (*this, compositeEffects));

    // Runs within refresh() and matches the rows to the current layers: a row belongs to the layer
    // in its info, and a layer without one gets a new row. The 1 leaves out the composite layer's
    // effect row added above. The function is stored in the main row itself, so it holds a
    // reference, as a shared pointer would keep the row alive for ever.
    main.follow = [this, &main]
    {
        RowParts::match (controller, main, 1, getLayers(),
                         [] (auto& row, auto* layer) { return &LayerEffectInfo::around (&row)->layer == layer; },
                         [this] (auto* layer) { return CreateLayerCombination::GetLayerCombination (*this, *layer); });
    };

    // Only this creates the rows of the layers, so the thumbnails can't be marked before it.
    refresh();
    UpdateThumbForAllLayers();
}

void K4CompositionModel::addOptionRows (Combination& area)    { area.AddCombination (OptionRows::GetMoreOptionsCombination (*this)); }

void K4CompositionModel::addRowsOfLayer (Combination& row, Layer& layer)
{
    row.AddCombination (CreateLayerCombination::CreateAddEffectCombination (*this, layer));

    if (ShouldShowTransformation())
        row.AddCombination (CreateTransformationCombination::GetTransformationCombination (*this, layer));

    CreateEffectsCombination::followEffects (*this, row, layer);
}

// The tree is built on demand, but the options give null until GetLayerOptionsCombination has made
// them, and so does any other type.
MainHeaderCombination* K4CompositionModel::GetMainCombination (MvcViewType type)
{
    if (type != layerTreeView)
        return type == layerOptionsView ? layerOptionsCombination.get() : nullptr;

    CreateParentCombinations();
    return mainCombination.get();
}

Combination* K4CompositionModel::GetCompositeLayerMainCombination()
{
    CreateParentCombinations();
    return compositeLayerMainCombination.get();
}

// Gives null for a layer that has no row yet, such as one added since the last refresh().
Combination* K4CompositionModel::GetCombinationForLayer (const Layer& layer)
{
    if (&layer == &getCompositeLayer())
        return GetCompositeLayerMainCombination()->GetCombinationList().back().get();

    for (auto& row : GetMainCombination (layerTreeView)->GetCombinationList())
        if (&LayerEffectInfo::around (row.get())->layer == &layer)
            return row.get();

    return nullptr;
}

// Replaces the row of the layer shown before, so a reference from an earlier call should not be
// kept.
MainHeaderCombination& K4CompositionModel::GetLayerOptionsCombination (Layer& layer)
{
    layerOptionsCombination = std::make_shared<LayerOptionsMainHeaderCombination> (*this, layer);
    return *layerOptionsCombination;
}

//---- Layers and effects

std::vector<Layer*> K4CompositionModel::getLayers() const
{
    // A list of its own, to which CreateParentCombinations can add the composite layer without
    // changing the composition.
    return { composition.GetAllLayers().begin(), composition.GetAllLayers().end() };
}

std::vector<Layer*> K4CompositionModel::getSelectedOwners() const
{
    // A selected composite layer hides any selection among the others: with it and two layers
    // selected, it alone is returned.
    return getCompositeLayer().selected ? std::vector { &getCompositeLayer() } : composition.GetSelectedLayers();
}

EffectList K4CompositionModel::effectsOf (Layer& layer) const
{
    // Only the composite layer can have effects on text, and only if the model was given a text.
    return { layer, &layer == &getCompositeLayer() && text != nullptr ? &text->getTextEditor() : nullptr };
}

void K4CompositionModel::deselectAll()
{
    composition.DeselectAllLayers();
    getCompositeLayer().selected = false;

    // Selection of effects is cleared here for the composite layer, including those that come from
    // the text.
    for (auto* effect : effectsOf (getCompositeLayer()).getAll())
        effect->selected = false;
}

void K4CompositionModel::selectOnly (Layer& layer, Effect* effect)
{
    deselectAll();
    layer.selected = true;

    if (effect != nullptr)
        effect->selected = true;
}

//---- After a change

void K4CompositionModel::refresh()
{
    // Roots that haven't been made yet are skipped. The tree on screen is recreated once, after
    // all the rows have followed.
    for (auto* root : std::initializer_list<Combination*> { compositeLayerMainCombination.get(), mainCombination.get(),
                                                            layerOptionsCombination.get() })
        if (root != nullptr)
            root->followAll();

    controller.PerformActionOnUI ({ ActionForUI::recreateTree });
}

// Only marks the picture as invalid and draws nothing. A layer without a row is passed over.
void K4CompositionModel::outdateThumbnail (const Layer& layer)
{
    if (auto* row = GetCombinationForLayer (layer))
        RowParts::thumbnailOf (*row).imageValid = false;
}

void K4CompositionModel::UpdateThumbForAllLayers()
{
    for (auto* layer : getLayers())
        outdateThumbnail (*layer);

    outdateThumbnail (getCompositeLayer());
    tellHost (0);
}

void K4CompositionModel::edited (const std::vector<Layer*>& changed, VIDEOSETTINGS_MSG request)
{
    // Must come first, so that a layer just added has a row whose thumbnail can be marked. The
    // composite layer is marked whichever layers changed, even if the list is empty.
    refresh();

    for (auto* layer : changed)
        outdateThumbnail (*layer);

    outdateThumbnail (getCompositeLayer());
    tellHost (request);
}

void K4CompositionModel::tellHost (int request, std::any payload)
{
    controller.PerformActionForWidget ({ .messageType = MessageType::notification,
                                         .widgetId = GetMainCombination (layerTreeView)->GetCombinationUniqueId(),
                                         .hostRequest = request, .payload = std::move (payload) });
}
