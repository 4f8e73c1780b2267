/*
 * Holds the commands of the menus and the hidden ones, and finds them by id. The constructor walks
 * through menus and submenus once and fills a map of pointers, which getAllCommands(),
 * getCommandInfo() and perform() then read. Whether a command can be used isn't stored but worked
 * out at each request.
 */
#include <korvane3/shell/CommandTarget.h>
#include <korvane3/frame/ItemsInView.h>
#include <widgetry/ProgramState.h>

KvApplicationCommandTarget::KvApplicationCommandTarget()
    : menus { { "File", fileCommands() }, { "Edit", editCommands() }, { "Batch", batchCommands() }, { "Wizards", wizardCommands() },
              { "Window", windowCommands() }, { "Help", helpCommands() }, { "Korvane 3", programCommands() } },
      hidden (hiddenCommands())
{
    // The map points into these vectors. They are const, so the commands stay where they are.
    for (const auto& menu : menus)
        index (menu.commands);

    index (hidden);
}

void KvApplicationCommandTarget::index (const Commands& commands)
{
    for (const auto& command : commands)
    {
        // An id of 0 isn't entered, though its submenu is still walked. Of two commands with the
        // same id the later one would win.
        if (command.id != 0)
            byId[command.id] = &command;

        index (command.subMenu);
    }
}

void KvApplicationCommandTarget::getAllCommands (juce::Array<juce::CommandID>& ids)
{
    for (const auto& [id, command] : byId)
        ids.add (id);
}

// A preview that plays locks the menus, too, but it must hear its keys. Any other command pauses it first.
static bool areCommandsLocked()
{
    auto* player = isOnSettingsCard() ? getActivePlayer() : nullptr;
    return ! ProgramState::get().isMenuBarEnabled() && (player == nullptr || ! player->isMoviePlaying());
}

bool KvApplicationCommandTarget::canPerform (const Command& command)
{
    return ! areCommandsLocked() && command.action.isPossible() && command.isEnabled();
}

void KvApplicationCommandTarget::getCommandInfo (juce::CommandID id, juce::ApplicationCommandInfo& info)
{
    // Throws for an unknown id, whereas perform() returns false.
    const auto& command = *byId.at (id);
    info.setInfo (command.name, {}, "Korvane 3", 0);
    info.setActive (canPerform (command));

    for (const auto& key : command.keys)
        info.addDefaultKeypress (key.getKeyCode(), key.getModifiers());

    // With this flag perform() is called for the release of the key as well as the press.
    if (id == ePlayPause)
        info.flags |= juce::ApplicationCommandInfo::wantsKeyUpDownCallbacks;
}

bool KvApplicationCommandTarget::perform (const InvocationInfo& invocation)
{
    const auto found = byId.find (invocation.commandID);

    if (found == byId.end())
        return false;

    if (found->second->isInMenu())
        quietActivePlayer();

    found->second->action.run (invocation);
    return true;
}
