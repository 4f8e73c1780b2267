/*
 * Decides what a message to a row does. Widgets are bound to handlers by their ids, and a bound
 * widget comes before everything else; other messages fold the row, open its menu, or run the
 * command whose key matches. Menus and keys share the commands of getCommands, which are built
 * anew for each use so that they fit the current selection.
 */
#include <korvane3/editor/actions/RowAction.h>
#include <korvane3/editor/actions/EditorKeys.h>

void NotificationAction::on (const WidgetProperties& widget, Handler handler, bool selects)
{
    bindings[widget.GetWidgetUniqueId()] = { std::move (handler), selects };
    // The action must already be held by a shared pointer, so widgets can't be bound in a
    // constructor. Binding an id again replaces its handler.
    model.controller.UpdateControllerParameters (widget.GetWidgetUniqueId(), row, shared_from_this());
}

void NotificationAction::foldsWith (const WidgetProperties& arrow, bool selects)
{
    on (arrow, [this] (auto& message) { setOpen (message.toggleState); }, selects);
}

void NotificationAction::showsMenuWith (const WidgetProperties& button, std::function<EditorCommands()> getMenu)
{
    menus[button.GetWidgetUniqueId()] = getMenu;

    const auto show = [this, getMenu] (const K4TimeLineUIMessage& message)
    {
        // The binding has selected the owner just before, so the rows are brought up to date
        // first. The commands are fetched after that.
        model.refresh();

        if (auto* lit = dynamic_cast<juce::Button*> (message.sourceComponent))
            lit->setToggleState (true, juce::dontSendNotification);

        showMenu (getMenu(), message.sourceComponent);
    };

    // Every widget of that name in the first column opens the menu, but getMenuOf knows only the
    // id of the button that was passed.
    for (auto& widget : row.GetCombinationForColumn (0))
        if (widget->name == button.name)
            on (*widget, show);
}

void NotificationAction::setOpen (bool open)
{
    row.SetOpenState (open);
    model.refresh();
}

// What is selected already stays so with the others.
void NotificationAction::selectOwner()
{
    // For an effect's row the effect itself must be selected; its layer alone isn't enough.
    if (const auto* owner = LayerEffectInfo::around (&row))
        if (! (owner->effect != nullptr ? owner->effect->selected : owner->layer.selected))
            model.selectOnly (owner->layer, owner->effect);
}

static const EditorCommand* findCommand (const EditorCommands& commands, MessageType key)
{
    // A command comes before its submenu, and the first match wins. The result points into the
    // given list, which must outlive its use.
    for (auto& command : commands)
        if (const auto* found = command.key == key ? &command : findCommand (command.subMenu, key))
            return found;

    return nullptr;
}

BaseAction::Result NotificationAction::PerformAction (const K4TimeLineUIMessage& message)
{
    if (const auto found = bindings.find (message.widgetId); found != bindings.end())
    {
        // A widget that has another height was laid out, not used.
        if (found->second.selects && message.messageType != MessageType::heightChanged)
            selectOwner();

        found->second.handler (message);
    }
    else if (message.messageType == MessageType::doubleClick)
    {
        setOpen (! row.IsOpen());
    }
    else if (message.messageType == MessageType::rightClick)
    {
        // Selecting comes before getCommands, as most commands are possible or not depending on
        // the selection.
        selectOwner();
        model.refresh();
        showMenu (getCommands(), nullptr);
    }
    else if (message.messageType != MessageType::widgetChanged)
    {
        const auto commands = getCommands();

        // A menu greys out what isn't possible, but a key gets here regardless, so it is tested
        // again.
        if (const auto* command = findCommand (commands, message.messageType); command != nullptr && command->isPossible)
            command->run();
    }

    return {};
}

//---- Menus

// The row may be gone when the user has chosen, and with it this action.
juce::PopupMenu NotificationAction::makeMenu (const EditorCommands& commands)
{
    juce::PopupMenu menu;

    for (auto& command : commands)
    {
        if (command.caption.isEmpty())
        {
            menu.addSeparator();
        }
        else if (command.run == nullptr)
        {
            menu.addSubMenu (command.caption, makeMenu (command.subMenu), command.isPossible);
        }
        else
        {
            juce::PopupMenu::Item item (command.caption);
            item.isEnabled = command.isPossible;
            item.shortcutKeyDescription = KeyPressAction::describe (command.key, row.is ("Effect"));
            // The function is copied, since the list of commands is gone by the time the user
            // chooses.
            item.action = [action = weak_from_this(), run = command.run] { if (! action.expired()) run(); };
            menu.addItem (std::move (item));
        }
    }

    return menu;
}

void NotificationAction::showMenu (const EditorCommands& commands, juce::Component* button)
{
    const auto options = button != nullptr ? juce::PopupMenu::Options().withTargetComponent (button)
                                           : juce::PopupMenu::Options().withMousePosition();

    // This returns at once. The callback also comes when the menu is dismissed, so the button
    // doesn't stay lit, and the safe pointer is null if the button has been deleted meanwhile.
    makeMenu (commands).showMenuAsync (options, [lit = juce::Component::SafePointer (dynamic_cast<juce::Button*> (button))] (int)
    {
        if (lit != nullptr)
            lit.getComponent()->setToggleState (false, juce::dontSendNotification);
    });
}
