#include <korvane3/remixer/layers/LayerCommands.h>
#include <korvane3/remixer/layers/KvLayerComponent.h>
#include <korvane3/remixer/layers/KvVideoCompositionComponent.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::ModifierKeys;

namespace
{
    // What must be there for a command.
    enum Need { nothing, layersThatStay, oneLayer, oneLayerWithEffects, effectsToPaste, separator };

    struct Command
    {
        const char* caption;
        juce::KeyPress key;
        Need need;
        void (*run) (KvLayerComponent&);
    };

    template <VIDEOSETTINGS_MSG message>
    void tell (KvLayerComponent& panel)    { panel.notifyTarget (message); }

    void deleteLayers (KvLayerComponent& panel)
    {
        auto id = panel.getLayerId();
        panel.notifyTarget (SettingsMessage::deleteLayers, &id);
    }

    void clearEffects (KvLayerComponent& panel)
    {
        if (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Are you sure you want to remove all effect(s) applied to "
                                               + panel.getLayer().name + " Layer", Utilities::kButtonsOKCancel) == 1)
            panel.effects.deleteAllEffects();
    }

    const std::vector<Command>& getCommands()
    {
        constexpr int command = ModifierKeys::commandModifier, alt = ModifierKeys::altModifier;

        static const std::vector<Command> commands
        {
            { "Duplicate Layer(s)", { 'd', command, 0 }, nothing, tell<SettingsMessage::duplicateLayers> },
            { "Delete Layer", juce::KeyPress (juce::KeyPress::deleteKey), layersThatStay, deleteLayers },
            { "Rename Layer", {}, oneLayer, [] (KvLayerComponent& panel) { panel.renameLayer(); } },
            { nullptr, {}, separator, nullptr },
            { "Copy Layer Effects", { 'c', command | alt, 0 }, oneLayerWithEffects, tell<SettingsMessage::copyEffectsOfLayer> },
            { "Paste Layer Effects", { 'v', command | alt, 0 }, effectsToPaste, tell<SettingsMessage::pasteEffects> },
            { "Clear Layer Effects", {}, oneLayerWithEffects, clearEffects }
        };

        return commands;
    }

    // Nothing could be added to an empty list.
    bool doLayersStay (const KvLayerComponent& panel)
    {
        const auto* list = panel.getCompositionComponent();
        return list == nullptr || (int) list->GetSelectedLayerComps().size() < list->GetLayerComponents().size();
    }

    bool isPossible (KvLayerComponent& panel, Need need)
    {
        if (need == layersThatStay)
            return doLayersStay (panel);

        int selected = 1;
        bool nothingToPaste = true;

        if (need == effectsToPaste)
            panel.notifyTarget (SettingsMessage::isEffectClipboardEmpty, &nothingToPaste);
        else if (need != nothing)
            panel.notifyTarget (SettingsMessage::layerDragStarted, &selected);

        return need == effectsToPaste ? ! nothingToPaste : selected == 1 && (need != oneLayerWithEffects || ! panel.effects.isEmpty());
    }
}

void LayerCommands::showMenu (KvLayerComponent& panel)
{
    juce::PopupMenu menu;
    const juce::Component::SafePointer<KvLayerComponent> target (&panel);

    for (auto& command : getCommands())
    {
        if (command.need == separator)
        {
            menu.addSeparator();
            continue;
        }

        juce::PopupMenu::Item item (command.caption);
        item.isEnabled = isPossible (panel, command.need);
        item.shortcutKeyDescription = command.key.isValid() ? command.key.getTextDescription() : juce::String();
        item.action = [target, run = command.run]
        {
            if (target != nullptr)
                run (*target);
        };
        menu.addItem (std::move (item));
    }

    menu.showMenuAsync ({});
}

bool LayerCommands::perform (KvLayerComponent& panel, const juce::KeyPress& key)
{
    for (auto& command : getCommands())
        if (command.key.isValid() && command.key == key && isPossible (panel, command.need))
        {
            command.run (panel);
            return true;
        }

    return false;
}
