#include <korvane3/editor/rows/AttributeRows.h>
#include <korvane3/editor/actions/RowActions.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/remixer/effects/ShownParameters.h>
#include <korvane3/remixer/effects/attributes/KvAttributeComponent.h>

using namespace MvcCommonFunctions;
using CreateAttributeCombination::Edited;

static bool isBeingChanged (const Model& model, juce::int64 widgetId)
{
    return model.openGesture && model.openGesture->widgetId == widgetId;
}

static void hear (Model& model, const Edited& edited, const K4TimeLineUIMessage& message)
{
    switch (message.messageType)
    {
        case MessageType::effectWillChange:
            return BeginChange (model, edited.layer, message.widgetId, edited.values);

        case MessageType::effectChanged:
            if (edited.store != nullptr && isBeingChanged (model, message.widgetId))
                edited.store();

            return (void) ChangeMade (model, edited.layer, message.widgetId, message.dragPhase);

        case MessageType::hostRequest:
            return model.tellHost (message.hostRequest, message.payload);

        default:
            return model.refresh();
    }
}

Combination::Ptr CreateAttributeCombination::GetAttributeCombination (Model& model, Attribute& attribute, Edited edited, int depth)
{
    constexpr int firstName = 28, perGroup = 12, arrowWidth = 14;
    const int nameX = firstName + depth * perGroup;

    const auto made = std::make_shared<Combination>();
    auto& row = *made;
    row.SetIndent (0, &edited.layer == &model.getCompositeLayer() ? 0 : RowParts::indent);
    row.SetUserData (std::make_unique<AttributeInfo> (attribute));

    auto& widget = row.AddWidget (0, WidgetKind::custom, attribute.name);
    widget.compWidth = widget.compHeight = -1;

    auto owned = KvAttributeComponent::getAttributeComponent (attribute);
    auto& editor = *owned;
    editor.SetWidgetId (widget.GetWidgetUniqueId());
    editor.SetController (model.controller);
    editor.SetStartPosition (nameX - row.GetIndent (0));
    widget.SetCustomComponent (std::move (owned));

    auto& action = ActionInterface::bind (ActionType::plain, row, model);
    action.on (widget, [&model, edited] (auto& message) { hear (model, edited, message); });

    if (attribute.isGroupStart)
        action.foldsWith (RowParts::addArrow (row, nameX - arrowWidth - row.GetIndent (0)));

    row.follow = [&, load = edited.load]
    {
        if (load != nullptr && ! isBeingChanged (model, widget.GetWidgetUniqueId()))
            load();

        editor.UpdateUI();
        row.SetHeight (editor.getComponentHeight() + 1);
        row.SetHidden (editor.getComponentHeight() == 0);
    };

    return made;
}

static void matchGroup (Model& model, Combination& parent, int numFixed, const std::vector<ShownParameter>& parameters,
                        const Edited& edited, int depth)
{
    const auto isRowOf = [] (Combination& row, const ShownParameter& p) { return row.GetUserData<AttributeInfo>()->isOf (*p.attribute); };
    const auto makeRow = [&] (const ShownParameter& p)
    {
        return CreateAttributeCombination::GetAttributeCombination (model, *p.attribute, edited, depth);
    };

    RowParts::match (model.controller, parent, numFixed, parameters, isRowOf, makeRow);

    for (int i = numFixed; auto& parameter : parameters)
        matchGroup (model, *parent.GetCombinationAtIndex (i++), 0, parameter.members, edited, depth + 1);
}

void CreateAttributeCombination::matchParameters (Model& model, Combination& effectRow, int numFixed, Layer& layer, Effect& effect)
{
    matchGroup (model, effectRow, numFixed, getShownParameters (effect), { layer, valuesOf (model, effect) }, 0);
}
