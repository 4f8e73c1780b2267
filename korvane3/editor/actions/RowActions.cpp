#include <korvane3/editor/actions/RowActions.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/editor/actions/EffectMenus.h>
#include <korvane3/editor/actions/EditorKeys.h>
#include <korvane3/editor/actions/EditorLayerCommands.h>
#include <korvane3/editor/actions/ClickAndDropAction.h>
#include <korvane3/editor/actions/RootRowAction.h>
#include <kit/KvEventHandler.h>

namespace
{
    using Model = K4CompositionModel;
    using Entry = EditorCommand (*) (Model&);
    using namespace EditorLayerCommands;

    // An action is its menu.
    template <Entry... entries>
    struct MenuAction : NotificationAction
    {
        using NotificationAction::NotificationAction;
        EditorCommands getCommands() override    { return { entries (model)... }; }
    };

    EditorCommand line (Model&)    { return {}; }

    juce::String productOf (const Model& model)
    {
        return model.currentBatchItem != nullptr && model.currentBatchItem->productData != nullptr
                   ? model.currentBatchItem->productData->productName : juce::String();
    }

    EditorCommand saveAs (Model& model, const juce::String& caption)
    {
        return { caption, model.canSaveFonts, [&model] { model.tellHost (SettingsMessage::saveAsNewFont); } };
    }

    EditorCommand save (Model& model)       { return saveAs (model, "Save " + productOf (model) + "..."); }
    EditorCommand saveMix (Model& model)    { return saveAs (model, "Save As New Font Mix..."); }
    EditorCommand share (Model&)            { return { "Send to Tz Fonts Playground...", false, [] {} }; }      // no such service is known

    EditorCommand manage (Model& model)
    {
        return { "Manage " + productOf (model) + "...", true, []
        {
            int page = 4;
            KvEventHandler::getInstance()->handleEvent (Event::showPreferences, &page);
        } };
    }

    // In the menus that stand above all layers it doesn't mean the composite layer.
    EditorCommand propertiesOfLayer (Model& model)
    {
        auto command = properties (model);
        command.isPossible = model.composition.GetSelectedLayers().size() == 1;
        return command;
    }

    using FontsMainLayerAction     = MenuAction<addLayer, duplicate, deleteLayers, replaceType, properties, renameLayer, line, copyEffects,
        pasteEffects, clearEffects>;
    using MyFontsLayerAction       = MenuAction<addLayer, duplicate, deleteLayers, properties, renameLayer, line, copyEffects, pasteEffects,
        clearEffects>;
    using CompositeLayerAction     = MenuAction<addLayer, properties, line, copyEffects, pasteEffects, clearEffects>;
    using MyFontsMoreOptionsAction = MenuAction<saveMix, share, line, addLayer, duplicate, deleteLayers, propertiesOfLayer, line,
        copyEffects, pasteEffects, clearEffects>;

    using MoreOptionsCombinationAction = MenuAction<save, manage, line, addLayer, duplicate, deleteLayers, replaceType,
        propertiesOfLayer, line,
                                                    copyEffects, pasteEffects, clearEffects>;

    template <typename Action>
    std::shared_ptr<NotificationAction> make (Combination& row, Model& model)    { return std::make_shared<Action> (row, model); }

    template <typename Usual, typename OfCustomFonts>
    std::shared_ptr<NotificationAction> makeOneOf (Combination& row, Model& model)
    {
        return model.family == Model::customFonts ? make<OfCustomFonts> (row, model) : make<Usual> (row, model);
    }
}

std::shared_ptr<NotificationAction> ActionInterface::GetActionWithType (ActionType type, Combination& row, Model& model)
{
    static const std::map<ActionType, std::shared_ptr<NotificationAction> (*) (Combination&, Model&)> makers
    {
        { ActionType::moreOptions,    makeOneOf<MoreOptionsCombinationAction, MyFontsMoreOptionsAction> },
        { ActionType::compositeLayer, make<CompositeLayerAction> },
        { ActionType::layer,          makeOneOf<FontsMainLayerAction, MyFontsLayerAction> },
        { ActionType::effect,         make<EffectSubHeaderAction> },
        { ActionType::selection,      make<LayerSelectionAction> },
        { ActionType::plain,          make<NotificationAction> },
        { ActionType::mainRow,        make<MainCombinationAction> },
        { ActionType::keys,           make<KeyPressAction> }
    };

    return makers.at (type) (row, model);
}

NotificationAction& ActionInterface::bind (ActionType type, Combination& row, Model& model)
{
    const auto action = GetActionWithType (type, row, model);
    model.controller.UpdateControllerParameters (row.GetCombinationUniqueId(), row, action);
    return *action;
}
