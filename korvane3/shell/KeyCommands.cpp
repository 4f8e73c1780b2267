#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/browser/SearchField.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/dialogs/CustomDialog.h>
#include <widgetry/dialogs/MessageDialog.h>

// Typing presses and releases the space bar, too.
static bool isTyping()    { return dynamic_cast<juce::TextEditor*> (juce::Component::getCurrentlyFocusedComponent()) != nullptr; }

static void tellPlayer (const Command::Invocation& invocation)
{
    if (invocation.commandID > eShowLastFrame && ! isOnSettingsCard())
        return;

    const bool redoes = invocation.commandID == eRedo;

    if (isTyping() || ((redoes || invocation.commandID == eUndo) && undoSettings (redoes)))
        return;

    if (auto* player = getActivePlayer())
        player->globalMenuEvents (invocation.commandID, invocation);
}

// While a text has the keyboard it takes this key, too, but "Undo" of a layer gives that away.
static void redo (const Command::Invocation& invocation)
{
    auto usual = invocation;
    usual.commandID = eRedo;
    tellPlayer (usual);
}

static void openSearch()
{
    auto& search = KvGuiManager::getPanel<KvSearchComponent>();

    if (isOnSettingsCard())
        search.SetSearchSelection (true);    // it is open when the browser is shown again
    else
        search.open();
}

static void logAuthorIn()
{
    TzCustomDialog dialog ("Korvane 3 - Enter Zuvel Mode");
    dialog.addLabel ("Name:", { 64, 20, 76, 22 }, juce::Justification::centredLeft, 13);
    dialog.addLabel ("Password:", { 64, 46, 76, 22 }, juce::Justification::centredLeft, 13);
    auto& name = dialog.addTextBox ({ 142, 20, 143, 22 });
    auto& password = dialog.addTextBox ({ 142, 46, 143, 22 }, '*');
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

    if (dialog.run (340, 152) != 1)
        return;

    dialog.setVisible (false);
    const bool isAuthor = SavePresetLogin::getInstance().Login (name.getText(), password.getText());
    Utilities::showErrorMessageDialog (TzDialogNotification, isAuthor ? "Login Successful" : "Login Failed");
}

Commands hiddenCommands()
{
    using Key = juce::KeyPress;
    using Modifiers = juce::ModifierKeys;
    constexpr auto shift = Modifiers::shiftModifier;
    const auto altAnd = [] (int key) { return Key (key, Modifiers::altModifier, 0); };

    Commands commands
    {
        { 120, "Show or hide both panels", Key (Key::F7Key), toggleBothPanels },
        { 143, "Preset authoring", commandAnd ('j', shift), logAuthorIn },
        { 144, "Search", commandAnd ('f'), openSearch },
        { 145, "Redo by its other key", commandAnd ('z', shift), redo }
    };

    const struct { PlayerCommand id; const char* name; Key key; } playerCommands[]
    {
        { ePlayPause,              "Play or pause",            Key (Key::spaceKey) },
        { eShowFirstFrame,         "First frame",              Key (Key::homeKey) },
        { eShowLastFrame,          "Last frame",               Key (Key::endKey) },
        { eToggleMaskMode,         "Edit masks",               commandAnd (Key::tabKey) },
        { eIncrement10FramesAhead, "Ten frames ahead",         commandAnd (Key::rightKey, shift) },
        { eIncrement10FramesPrior, "Ten frames back",          commandAnd (Key::leftKey, shift) },
        { eNudgesOneFrameAhead,    "One frame ahead",          commandAnd (Key::rightKey) },
        { eNudgesOneFramePrior,    "One frame back",           commandAnd (Key::leftKey) },
        { eZoomIn,                 "Zoom in",                  commandAnd ('=') },
        { eZoomOut,                "Zoom out",                 commandAnd ('-') },
        { eZoomToFit,              "Zoom to fit",              commandAnd ('0') },
        { eSwapCheckerboardandReferenceImages, "Background",   commandAnd ('/') },
        { eUndo,                   "Undo",                     commandAnd ('z') },
        { eRedo,                   "Redo",                     commandAnd ('y') },
        { eTogglePan,              "Move the picture",         commandAnd ('h') },
        { eScale,                  "Scale layers",             altAnd ('s') },
        { eRotate,                 "Turn layers",              altAnd ('r') },
        { eToggleMasks,            "Show or hide masks",       commandAnd ('t') }
    };

    for (const auto& command : playerCommands)
        commands.push_back ({ command.id, command.name, command.key, tellPlayer });

    return commands;
}
