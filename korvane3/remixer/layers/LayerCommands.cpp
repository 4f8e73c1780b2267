/*
 * One table of commands serves both the menu and the keys. Each entry joins a name, what must be
 * there for it, and a function that gets the panel. isPossible() checks the need, partly by
 * messages whose receivers write their answer through a pointer. The menu greys out what isn't
 * possible, and perform() leaves such a key alone.
 */
#include <korvane3/remixer/layers/LayerCommands.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <korvane3/remixer/layers/LayerPanelList.h>
#include <widgetry/OncePerPress.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/lists/ItemMenuPlace.h>

const LayerCommands::Name& LayerCommands::nameOf (Shared command)
{
    // commandModifier is Cmd on a Mac and Ctrl elsewhere.
    constexpr int ctrl = juce::ModifierKeys::commandModifier, alt = juce::ModifierKeys::altModifier;

    // The enum Shared is the index into this array, so the rows must stand in its order. An empty
    // KeyPress is invalid, which keeps perform() from matching it.
    static const Name names[]
    {
        { "Duplicate Layer(s)",  { 'd', ctrl, 0 },                               "Ctrl+D" },
        { "Delete Layer",        juce::KeyPress (juce::KeyPress::deleteKey),     "Del" },
        { "Rename Layer",        {},                                             "" },
        { "Copy Layer Effects",  { 'c', ctrl | alt, 0 },                         "Ctrl+Alt+C" },
        { "Paste Layer Effects", { 'v', ctrl | alt, 0 },                         "Ctrl+Alt+V" },
        { "Clear Layer Effects", {},                                             "" }
    };

    return names[command];
}

bool LayerCommands::confirmClearEffects (const juce::String& layerName)
{
    // Any answer but 1 counts as a no.
    return Utilities::showErrorMessageDialog (TzDialogConfirmation,
                                              "Are you sure you want to remove all effect(s) applied to " + layerName + " Layer",
                                              Utilities::kButtonsOKCancel) == 1;
}

namespace
{
    // What must be there for a command.
    enum Need { nothing, layersThatStay, oneLayer, oneLayerWithEffects, effectsToPaste, separator };

    struct Command
    {
        LayerCommands::Name name;
        Need need;
        void (*run) (KvLayerComponent&);
    };

    // Makes a plain function of a message without data, so that it fits into the table next to the
    // functions written out below.
    template <VIDEOSETTINGS_MSG message>
    void tell (KvLayerComponent& panel)    { panel.notifyTarget (message); }

    void deleteLayers (KvLayerComponent& panel)
    {
        auto id = panel.getLayerId();
        oncePerPress (panel, [&] { panel.notifyTarget (SettingsMessage::deleteLayers, &id); });
    }

    void clearEffects (KvLayerComponent& panel)
    {
        if (LayerCommands::confirmClearEffects (panel.getLayer().name))
            panel.effects.deleteAllEffects();
    }

    void renameLayer (KvLayerComponent& panel)
    {
        ItemMenuPlace::whenClosed (panel, [] (auto& renamed) { renamed.renameLayer(); });
    }

    const std::vector<Command>& getCommands()
    {
        using LayerCommands::nameOf;

        // In the order of the menu. The separator has a null function, which never runs:
        // showMenu() skips it before it makes an item, and its empty key is not valid for
        // perform().
        static const std::vector<Command> commands
        {
            { nameOf (LayerCommands::duplicateLayers), nothing, tell<SettingsMessage::duplicateLayers> },
            { nameOf (LayerCommands::deleteLayers), layersThatStay, deleteLayers },
            { nameOf (LayerCommands::renameLayer), oneLayer, renameLayer },
            { {}, separator, nullptr },
            { nameOf (LayerCommands::copyEffects), oneLayerWithEffects, tell<SettingsMessage::copyEffectsOfLayer> },
            { nameOf (LayerCommands::pasteEffects), effectsToPaste, tell<SettingsMessage::pasteEffects> },
            { nameOf (LayerCommands::clearEffects), oneLayerWithEffects, clearEffects }
        };

        return commands;
    }

    // Nothing could be added to an empty list.
    bool doLayersStay (const KvLayerComponent& panel)
    {
        const auto* list = panel.getCompositionComponent();
        // Two of three selected layers may go, three of three may not. A panel without a list
        // isn't held back.
        return list == nullptr || (int) list->GetSelectedLayerComps().size() < list->GetLayerComponents().size();
    }

    bool isPossible (KvLayerComponent& panel, Need need)
    {
        if (need == layersThatStay)
            return doLayersStay (panel);

        // These values stand when nobody answers: a single layer is assumed, and nothing to paste.
        // The need "nothing" sends no message and passes because of this 1.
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
    // The menu is asynchronous, so the panel may be deleted before an item is chosen. The pointer
    // is null then, and the action does nothing.
    const juce::Component::SafePointer<KvLayerComponent> target (&panel);

    for (auto& command : getCommands())
    {
        if (command.need == separator)
        {
            menu.addSeparator();
            continue;
        }

        juce::PopupMenu::Item item (command.name.caption);
        // Found out while the menu is built; it isn't checked again when the item is chosen.
        item.isEnabled = isPossible (panel, command.need);
        item.shortcutKeyDescription = command.name.keyText;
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
    // A key whose command isn't possible now ends in false as well, just like an unknown key. The
    // need is checked last, so messages are sent only for a key that matches.
    for (auto& command : getCommands())
        if (command.name.key.isValid() && command.name.key == key && isPossible (panel, command.need))
        {
            command.run (panel);
            return true;
        }

    return false;
}
