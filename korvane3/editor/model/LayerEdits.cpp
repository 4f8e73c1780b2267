/*
 * Turns edits of values, layers and effects into steps that can be undone. Values are kept before
 * a change and compared after it; lists are edited as an Arrangement, a second order beside the
 * real one, and then exchanged with it. Both end as Swaps, which record puts in the history as one
 * step for undo and redo. An edit first ends a drag that is still open, so that this becomes a
 * step of its own. The model's edited then has everything else follow.
 */
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/presets/AlternateSets.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/remixer/layers/InnerParameters.h>
#include <korvane3/remixer/layers/LayerMattes.h>

using MvcCommonFunctions::Model;

namespace
{
    // Exchanges how something is with how it was. Done twice it changes nothing, so it serves for undo and for redo.
    using Swap = std::function<void()>;

    // Undo and redo are copies of one step, so what is kept lies in a shared_ptr: with a copy
    // each, the one would not know what the other had put back.
    Swap swapOf (KeptValues others)
    {
        return [kept = std::make_shared<KeptValues> (std::move (others))]
        {
            const auto wanted = *kept;

            // All present states are kept before the first is restored, since restoring one value
            // may change another. With 1 kept and 3 present, the first call puts 1 and keeps 3,
            // the second puts 3 and keeps 1.
            for (auto& [value, state] : *kept)
                state = value();

            for (const auto& [value, state] : wanted)
                state.restore();
        };
    }

    KeptValues keep (const std::vector<EditedValue>& values)
    {
        KeptValues kept;

        for (const auto& value : values)
            kept.emplace_back (value, value());

        return kept;
    }

    // A step puts back only what it changed: the rest may become another between two steps, as a texture does that is edited.
    KeptValues changedSince (KeptValues before)
    {
        std::erase_if (before, [] (auto& each) { return each.second.isCurrent(); });
        return before;
    }

    // Has the same members as EffectList, so that Arrangement serves for both.
    struct LayerList
    {
        using Item = Layer;

        std::vector<Layer*> getAll() const         { return model->getLayers(); }
        std::unique_ptr<Layer> take (int index)    { return model->composition.TakeLayer (index); }

        void append (std::unique_ptr<Layer> layer)
        {
            model->composition.InsertLayerAt (std::move (layer), model->composition.GetAllLayers().size());
        }

        Model* model;
    };

    // The other order of a list, with the items that only that one has.
    template <typename List>
    struct Arrangement
    {
        using Item = typename List::Item;

        explicit Arrangement (List l) : list (l), order (l.getAll()) {}

        void insert (std::unique_ptr<Item> item, typename std::vector<Item*>::iterator place)
        {
            order.insert (place, item.get());
            out.push_back (std::move (item));
        }

        // An item that is not there, or null, gives the end, so what is inserted before it comes
        // last.
        auto find (const Item* item)    { return std::find (order.begin(), order.end(), item); }

        // What comes from above lands below the target, what comes from below above it; together, in their order.
        void move (const std::vector<Item*>& moved, Item& target)
        {
            if (moved.empty() || std::count (moved.begin(), moved.end(), &target) > 0)
                return;

            // Found before the erasing, while the first item still has its place. In A B C D,
            // moving A to C gives B C A D, and moving D to B gives A D B C. The target has to be
            // in the order.
            const bool comesFromAbove = find (moved.front()) < find (&target);

            for (auto* item : moved)
                std::erase (order, item);

            order.insert (find (&target) + (comesFromAbove ? 1 : 0), moved.begin(), moved.end());
        }

        bool isAnother() const    { return order != list.getAll(); }

        // Empties the list and fills it again in the other order, then holds the old one. With A B
        // in the list, N in out and B A N as the order, the list becomes B A N and the order A B;
        // the next call brings back A B and leaves N in out.
        void swap()
        {
            const auto wanted = std::exchange (order, list.getAll());

            // From the end, so that the indices of those still to be taken stay right.
            for (auto i = (int) order.size(); --i >= 0;)
                out.push_back (list.take (i));

            // Each wanted item has to be in out by now. Moving it leaves a null there, which is
            // erased below.
            for (auto* item : wanted)
                list.append (std::move (*std::find_if (out.begin(), out.end(), [item] (auto& each) { return each.get() == item; })));

            std::erase (out, nullptr);

            // What stays out is deselected, or it would still be selected when it comes back.
            for (auto& item : out)
                deselect (*item);
        }

        static void deselect (Effect& effect)    { effect.selected = false; }
        static void deselect (Layer& layer)      { layer.selected = false; layer.DeSelectAllEffects(); }

        List list;
        std::vector<Item*> order;
        std::vector<std::unique_ptr<Item>> out;
    };

    // Alternatives among the layers are known by their places. Swaps them at once.
    Swap moveAlternates (AlternateSets& sets, const std::vector<Layer*>& before, const std::vector<Layer*>& after)
    {
        auto moved = std::make_shared<AlternateSets>();
        moved->alternateSets = sets.alternateSets;
        moved->followLayers (before, after);
        const Swap swap = [&sets, moved] { std::swap (sets.alternateSets, moved->alternateSets); };
        // Runs once here, since the layers have changed places already; from then on the step runs
        // it with them.
        swap();
        return swap;
    }

    // The change has been made already, this only stores it. Each swap has to undo itself when run
    // again and to share its state between copies, as one step serves both ways.
    void record (Model& model, std::vector<Swap> swaps, std::vector<Layer*> changed)
    {
        const auto step = [&model, swaps = std::move (swaps), changed = std::move (changed)]
        {
            MvcCommonFunctions::GiveUpChange (model);    // of a drag that goes on: the step knows nothing of it

            for (auto& swap : swaps)
                swap();

            model.edited (changed);
        };

        model.controller.AddToUndoRedoHistory ({ step, step });
    }

    bool recordChanges (Model& model, Layer& layer, const KeptValues& before)
    {
        auto changed = changedSince (before);

        if (changed.empty())
            return false;

        record (model, { swapOf (std::move (changed)) }, { &layer });
        return true;
    }

    // True only if a step came of it. The gesture is over in any case, also when it changed
    // nothing.
    bool endGesture (Model& model)
    {
        const auto gesture = std::exchange (model.openGesture, {});
        return gesture && recordChanges (model, *gesture->layer, gesture->before);
    }

    template <typename Arrange>
    void arrangeLayers (Model& model, VIDEOSETTINGS_MSG request, Arrange arrange)
    {
        endGesture (model);
        const auto layers = std::make_shared<Arrangement<LayerList>> (LayerList { &model });
        arrange (*layers);

        if (! layers->isAnother())
            return;

        // Kept before showCuts and the swap, so that undo brings back the values as they were
        // under the old order.
        const auto mattes = EditedValues::ofLayers (model.composition);
        const auto before = keep ({ mattes });
        showCuts (model.composition, false);
        layers->swap();
        showCuts (model.composition, true);
        // The values go first: they are read from the layers in the composition, which must still
        // be those of the state that is being left.
        std::vector<Swap> swaps { swapOf (before), [layers] { layers->swap(); } };

        if (model.text != nullptr)    // what "layers" holds is the old order by now
            swaps.push_back (moveAlternates (model.text->getAlternates(), layers->order, model.getLayers()));

        // Undo and redo send the default, effectChanged; the request given goes out only now.
        record (model, std::move (swaps), {});
        model.edited ({}, request);
    }

    // All owners share one step, with a swap for each whose effects differ.
    template <typename Arrange>
    bool arrangeEffects (Model& model, const std::vector<Layer*>& owners, Arrange arrange)
    {
        endGesture (model);
        std::vector<Swap> swaps;

        for (auto* layer : owners)
        {
            const auto effects = std::make_shared<Arrangement<EffectList>> (model.effectsOf (*layer));
            arrange (*effects);

            if (effects->isAnother())
                swaps.emplace_back ([effects] { effects->swap(); })();
        }

        if (swaps.empty())
            return false;

        record (model, std::move (swaps), owners);
        model.edited (owners);
        return true;
    }
}

//---- Values

std::vector<EditedValue> MvcCommonFunctions::valuesOf (Model& model, Effect& effect)
{
    std::vector values { EditedValues::ofEffect (effect) };

    if (model.text != nullptr)
        values.push_back (EditedValues::ofBlend (model.text->getBlends(), effect));

    return values;
}

Layer& MvcCommonFunctions::findOwner (Model& model, const Effect& effect)
{
    for (auto* layer : model.getLayers())
        if (layer->GetEffectIndex (&effect) >= 0)
            return *layer;

    return model.getCompositeLayer();
}

// Has to be called before the value changes. While one widget drags from 10 over 20 to 30, its
// later calls return early and 10 stays kept, so that undo goes back to 10.
void MvcCommonFunctions::BeginChange (Model& model, Layer& layer, juce::int64 widgetId, const std::vector<EditedValue>& values)
{
    if (model.openGesture && model.openGesture->widgetId == widgetId)
        return;

    endGesture (model);
    model.openGesture = Model::Gesture { widgetId, &layer, keep (values) };
}

bool MvcCommonFunctions::ChangeMade (Model& model, Layer& layer, juce::int64 widgetId, bool isDone)
{
    // endGesture stands last, so that it runs only when the widget is done and the open gesture is
    // its own.
    const bool isStep = isDone && model.openGesture && model.openGesture->widgetId == widgetId && endGesture (model);
    model.edited ({ &layer });
    return isStep;
}

// Leaves no step and refreshes nothing; in record, edited follows.
void MvcCommonFunctions::GiveUpChange (Model& model)
{
    if (const auto gesture = std::exchange (model.openGesture, {}))
        for (const auto& [value, state] : changedSince (gesture->before))
            state.restore();
}

static void changeValues (Model& model, Layer& layer, const std::vector<EditedValue>& values, const std::function<void()>& change)
{
    endGesture (model);
    const auto before = keep (values);
    change();

    if (recordChanges (model, layer, before))
        model.edited ({ &layer });
    else
        model.refresh();
}

void MvcCommonFunctions::SetValue (Model& model, Layer& layer, const EditedValue& value, const std::function<void()>& change)
{
    changeValues (model, layer, { value }, change);
}

void MvcCommonFunctions::ChangeEffect (Model& model, Layer& layer, Effect& effect, const std::function<void()>& change)
{
    changeValues (model, layer, valuesOf (model, effect), change);
}

void MvcCommonFunctions::ChangeLayer (Model& model, Layer& layer, const std::function<void()>& change)
{
    // The states of all layers are kept, so the matte set here belongs to the same step. It is set
    // only if the cutting began or ended: hiding a layer with CutThroughBelow turns cuts() from
    // true to false.
    SetValue (model, layer, EditedValues::ofLayers (model.composition), [&]
    {
        const auto cuts = [&] { return layer.visible && layer.blendMode == CutThroughBelow; };
        const bool didCut = cuts();
        change();

        if (auto* below = model.composition.GetLayerAt (layer.index + 1); below != nullptr && cuts() != didCut)
            setMatteFrom (layer, *below);
    });
}

//---- Layers

void MvcCommonFunctions::InsertLayers (Model& model, std::vector<NewLayer> added, VIDEOSETTINGS_MSG request)
{
    arrangeLayers (model, request, [&] (auto& layers)
    {
        // Each one without a "before" goes to the very top, so A and then B end as B, A.
        for (auto& [layer, before] : added)
            layers.insert (std::move (layer), before != nullptr ? layers.find (before) : layers.order.begin());
    });
}

void MvcCommonFunctions::copyBlends (Model& model, const Layer& original, const Layer& copy)
{
    // Effects are paired by index, so the copy needs at least as many, in the same order.
    if (model.text != nullptr)
        for (int i = 0; i < original.GetNumberOfEffects(); ++i)
            model.text->getBlends().copyEntry (model.text->getBlends(), *original.GetEffectAt (i), *copy.GetEffectAt (i));
}

void MvcCommonFunctions::DeleteLayers (Model& model, const std::vector<Layer*>& deleted)
{
    arrangeLayers (model, SettingsMessage::deleteLayers, [&] (auto& layers)
    {
        // Leaving the order is enough: swap then keeps these layers in out, where the step owns
        // them.
        for (auto* layer : deleted)
            std::erase (layers.order, layer);
    });
}

void MvcCommonFunctions::MoveLayers (Model& model, const std::vector<Layer*>& moved, Layer& target)
{
    arrangeLayers (model, SettingsMessage::effectChanged, [&] (auto& layers) { layers.move (moved, target); });
}

//---- Effects

static void insertCopies (Model& model, Arrangement<EffectList>& effects, const std::vector<const Effect*>& originals,
                          const Effect* before, const SourceInfoGroup* blends, float heightOfLetters)
{
    // Each copy goes right before the same effect, so P and Q before X end as P Q X. Where
    // "before" is null or not in this list, they come last.
    for (const auto* effect : originals)
        if (effects.list.accepts (*effect))
        {
            auto copy = effect->CreateCopy();
            copy->selected = false;
            hideInnerParameters (*copy);
            effects.list.fit (*copy, heightOfLetters);

            if (model.text != nullptr)
                model.text->getBlends().copyEntry (blends != nullptr ? *blends : model.text->getBlends(), *effect, *copy);

            effects.insert (std::move (copy), effects.find (before));
        }
}

bool MvcCommonFunctions::InsertEffects (Model& model, const std::vector<Layer*>& owners, const std::vector<const Effect*>& added,
                                        const Effect* before,
                                        const SourceInfoGroup* blends, float heightOfLetters)
{
    return arrangeEffects (model, owners,
                           [&] (auto& effects) { insertCopies (model, effects, added, before, blends, heightOfLetters); });
}

void MvcCommonFunctions::ReplaceEffects (Model& model, const std::map<Layer*, std::vector<const Effect*>>& originals,
                                         const SourceInfoGroup& blends, float heightOfLetters)
{
    std::vector<Layer*> owners;

    for (const auto& [layer, effects] : originals)
        owners.push_back (layer);

    // next goes along with the owners, which were taken from the same map in the same order. The
    // cleared effects go out with the step, and a layer without originals ends up empty.
    arrangeEffects (model, owners, [&, next = originals.begin()] (auto& effects) mutable
    {
        effects.order.clear();
        insertCopies (model, effects, (next++)->second, nullptr, &blends, heightOfLetters);
    });
}

void MvcCommonFunctions::DeleteEffects (Model& model, const std::vector<Layer*>& owners, bool onlySelected)
{
    arrangeEffects (model, owners,
                    [=] (auto& effects) { std::erase_if (effects.order,
                                                         [=] (auto* effect) { return effect->selected || ! onlySelected; }); });
}

void MvcCommonFunctions::MoveEffects (Model& model, Layer& layer, const std::vector<Effect*>& moved, Effect& target)
{
    arrangeEffects (model, { &layer }, [&] (auto& effects) { effects.move (moved, target); });
}
