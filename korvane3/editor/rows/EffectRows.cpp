#include <korvane3/editor/rows/EffectRows.h>
#include <korvane3/editor/actions/RowActions.h>
#include <korvane3/editor/actions/EffectMenus.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/rows/AttributeRows.h>
#include <korvane3/editor/rows/OptionRows.h>
#include <korvane3/editor/rows/PaintRoutines.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/editor/rows/SourceRows.h>
#include <korvane3/remixer/effects/EffectPresets.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/remixer/layers/InnerParameters.h>

using namespace MvcCommonFunctions;
using namespace RowParts;

static Combination::Ptr GetEffectCombination (Model& model, Layer& layer, Effect& effect)
{
    const auto made = std::make_shared<Combination>();
    auto& row = *made;
    row.SetIndent (0, &layer == &model.getCompositeLayer() ? 0 : indent);
    row.SetDragDescription ("Effect");
    row.SetIsDragAndDropEnabled (true);
    row.SetHasPopupMenuOnRightClick (true);
    row.SetUserData (std::make_unique<LayerEffectInfo> (layer, &effect));
    row.SetPaintRoutine<EffectSubHeaderPaintRoutine>();

    auto& action = static_cast<EffectSubHeaderAction&> (ActionInterface::bind (ActionType::effect, row, model));
    action.foldsWith (addArrow (row, 15), true);
    auto& onOff = addButton (row, "OnOffButton", "radio_Normal.png"_skin, "radio_Check.png"_skin);
    action.on (onOff, [&] (auto& message) { ChangeEffect (model, layer, effect, [&] { effect.enabled = message.toggleState; }); });
    addCaption (row, EffectPresets::nameOf (effect), SkinColour::EffectsSubHeadingTextColour);
    action.showsMenuWith (addMenuButton (row, "PresetBtn", "Presets of this effect"), [&action] { return action.getPresetCommands(); });
    auto& note = onTheRight (addCaption (row, {}, SkinColour::LabelTextColour, 105));    // left of the button

    if (auto library = OptionRows::GetBrowseLibraryCombination (model, layer, effect))
        row.AddCombination (std::move (library));

    row.follow = [&, numFixed = row.GetCombinationCount()]
    {
        row.SetIsCombinationSelected (effect.selected);
        onOff.toggleState = effect.enabled;

        const bool coversStroke = model.family == Model::customFonts && &layer != &model.getCompositeLayer()
                                   && layer.glyphProperties._sStrokeStyle._bIsEnabled && SourceRows::findCover (model, layer) == &effect;
        note.text = coversStroke ? "covers the stroke" : "";
        note.comboText = coversStroke ? SourceRows::wayToStroke : "";

        showParametersThatApply (effect);
        CreateAttributeCombination::matchParameters (model, row, numFixed, layer, effect);
    };

    return made;
}

void CreateEffectsCombination::followEffects (Model& model, Combination& parent, Layer& layer)
{
    auto& list = parent.AddCombination (std::make_shared<Combination>());
    list.SetHidden (true);

    list.follow = [&]
    {
        // Those that were built while it was open stay, and must go with their effects.
        if (parent.IsOpen() || list.GetCombinationCount() > 0)
            match (model.controller, list, 0, model.effectsOf (layer).getAll(),
                   [] (Combination& row, Effect* effect) { return row.GetUserData<LayerEffectInfo>()->effect == effect; },
                   [&] (Effect* effect) { return GetEffectCombination (model, layer, *effect); });
    };
}

Combination::Ptr CreateEffectsCombination::GetEffectHeaderCombination (Model& model, Layer& layer)
{
    const auto row = std::make_shared<Combination>();
    row->SetIndent (0, indent);
    row->SetOpenState (false);
    row->SetDragDescription ("EffectHeader");
    row->SetPaintRoutine<EffectMainHeaderPaintRoutine>();

    auto& action = ActionInterface::bind (ActionType::plain, *row, model);
    action.foldsWith (addArrow (*row, 3));
    addCaption (*row, "Effects", SkinColour::EffectsSelectionTextColour, 0, 2);
    offerEffects (model, layer, action, addMenuButton (*row, "AddFXBtn", "Add an effect", "Fx", 18),
                  AddEffectMenu::tile | AddEffectMenu::textureFill | AddEffectMenu::gradientFill | AddEffectMenu::flipFlops);
    followEffects (model, *row, layer);
    return row;
}

void CreateEffectsCombination::openEffectsOf (Model& model, Layer& layer)
{
    if (auto* row = model.GetCombinationForLayer (layer))
    {
        row->SetOpenState (true);
        row->followAll();

        for (auto& child : row->GetCombinationList())
            if (child->is ("EffectHeader"))
                child->SetOpenState (true);

        model.refresh();

        // The new one comes last, perhaps below what is in view.
        if (const auto effects = model.effectsOf (layer).getAll(); ! effects.empty())
            row->visit ([&] (Combination& each)
            {
                if (const auto* info = each.GetUserData<LayerEffectInfo>();
                    info != nullptr && info->effect == effects.back() && each.is ("Effect"))
                {
                    K4UIActionInfo show { ActionForUI::showRow, {} };

                    for (const auto& parameter : each.GetCombinationList())    // as far as there is room
                        show.rowIds.push_back (parameter->GetCombinationUniqueId());

                    show.rowIds.push_back (each.GetCombinationUniqueId());
                    model.controller.PerformActionOnUI (show);
                }
            });
    }
}

static EditorCommands commandsOf (const juce::PopupMenu& menu, const std::function<void (int)>& choose)
{
    EditorCommands commands;

    for (juce::PopupMenu::MenuItemIterator next (menu); next.next();)
    {
        if (const auto& item = next.getItem(); item.subMenu != nullptr)
            commands.push_back ({ .caption = item.text, .subMenu = commandsOf (*item.subMenu, choose) });
        else
            commands.push_back ({ item.text, true, [choose, id = item.itemID] { choose (id); } });
    }

    return commands;
}

void CreateEffectsCombination::offerEffects (Model& model, Layer& layer, NotificationAction& action,
                                             const WidgetProperties& button, int offer)
{
    const auto add = [&, offer] (int chosen)
    {
        if (const auto effect = AddEffectMenu::getEffect (chosen, offer); effect != nullptr
             && InsertEffects (model, { &layer }, { effect.get() }))
            openEffectsOf (model, layer);
    };

    action.showsMenuWith (button, [add, offer] { return commandsOf (AddEffectMenu::create (offer), add); });
}
