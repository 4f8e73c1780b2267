/*
 * Looks a pressed key up in a fixed table that holds one command for selected effects and one for
 * layers. The command goes through the controller to the row of a selected effect, or else to that
 * of the first selected owner. Menus read the same table the other way round, so they show the
 * keys that work.
 */
#include <korvane3/editor/actions/EditorKeys.h>
#include <korvane3/remixer/layers/LayerCommands.h>

namespace
{
    // An EditorCommand without a key has this value too, so describe must not look it up: such a
    // command of a layer would be shown with Ctrl+C, whose forLayers is none.
    constexpr auto none = MessageType::widgetChanged;

    struct Key
    {
        juce::KeyPress key;
        const char* description;
        MessageType forEffects, forLayers;      // the first one counts while effects are selected
        int ignored = 0;                        // modifiers that may be held as well

        bool isPressedBy (const juce::KeyPress& k) const
        {
            // A table entry without a text character accepts whatever character comes with the
            // key. With alt ignored, Ctrl+Alt+Shift+N becomes Ctrl+Shift+N and still matches.
            return key == juce::KeyPress (k.getKeyCode(), k.getModifiers().withoutFlags (ignored), k.getTextCharacter());
        }
    };

    const std::vector<Key>& getKeys()
    {
        using enum MessageType;
        using juce::KeyPress;
        constexpr int ctrl = juce::ModifierKeys::commandModifier, alt = juce::ModifierKeys::altModifier,
            shift = juce::ModifierKeys::shiftModifier;

        const auto keyOf = [] (LayerCommands::Shared command, MessageType effects, MessageType layers) -> Key
        {
            return { LayerCommands::nameOf (command).key, LayerCommands::nameOf (command).keyText, effects, layers };
        };

        // The first match counts, for keys and for descriptions. Paste is therefore described by
        // the shared key text on layers and by Ctrl+V on effects, though Ctrl+V is sent for both.
        static const std::vector<Key> keys
        {
            keyOf (LayerCommands::deleteLayers,    clearEffects, deleteLayers),
            keyOf (LayerCommands::duplicateLayers, none,         duplicateLayers),
            keyOf (LayerCommands::copyEffects,     none,         copyEffects),
            keyOf (LayerCommands::pasteEffects,    none,         pasteEffects),
            { { 'n', ctrl | shift, 0 },        "Ctrl+Shift+N", none,         addLayer, alt },
            { { 'r', ctrl, 0 },                "Ctrl+R",       none,         replaceLayerType },
            { { KeyPress::returnKey, alt, 0 }, "Alt+Enter",    none,         layerProperties, ctrl | shift },
            { { 'c', ctrl, 0 },                "Ctrl+C",       copyEffects,  none },
            { { 'v', ctrl, 0 },                "Ctrl+V",       pasteEffects, pasteEffects }
        };

        return keys;
    }
}

juce::String KeyPressAction::describe (MessageType command, bool forEffects)
{
    for (auto& key : getKeys())
        if (command != none && command == (forEffects ? key.forEffects : key.forLayers))
            return key.description;

    return {};
}

Combination* KeyPressAction::findSelectedEffect() const
{
    Combination* found = nullptr;

    row.visit ([&] (Combination& each)
    {
        if (each.is ("Effect") && each.IsCombinationSelected())
            found = &each;
    });

    return found;
}

BaseAction::Result KeyPressAction::PerformAction (const K4TimeLineUIMessage& message)
{
    const auto& keys = getKeys();
    const auto key = std::find_if (keys.begin(), keys.end(), [&] (auto& each) { return each.isPressedBy (message.keyPress); });

    if (key == keys.end())
        return {};

    const auto send = [this] (MessageType command, const Combination& target)
    {
        model.controller.PerformActionForWidget ({ .messageType = command, .widgetId = target.GetCombinationUniqueId() });
    };

    const auto owners = model.getSelectedOwners();

    // A key without a command for effects falls through to the layers, so Ctrl+R still works while
    // an effect is selected. Adding a layer needs no selection and then goes to the composite
    // layer's row.
    if (auto* effect = findSelectedEffect(); effect != nullptr && key->forEffects != none)
        send (key->forEffects, *effect);
    else if (! owners.empty() || key->forLayers == MessageType::addLayer)
        send (key->forLayers, *model.GetCombinationForLayer (owners.empty() ? model.getCompositeLayer() : *owners.front()));

    return K4UIActionInfo();
}
