// The action of a row of the layer editor. Who builds the row says what each of its widgets does; a derived class brings the commands
// that the row's menu and the keys offer.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

struct EditorCommand
{
    juce::String caption;                       // none: a line
    bool isPossible = true;
    std::function<void()> run;
    MessageType key = MessageType::widgetChanged;       // which of the editor's keys runs it too, if any
    std::vector<EditorCommand> subMenu;
};

using EditorCommands = std::vector<EditorCommand>;

class NotificationAction : public BaseAction
{
public:
    using Handler = std::function<void (const K4TimeLineUIMessage&)>;

    NotificationAction (Combination& r, K4CompositionModel& m) : BaseAction (r), model (m) {}

    // To use a widget selects the layer or the effect that it belongs to, unless it is said otherwise.
    void on (const WidgetProperties&, Handler, bool selects = true);
    void foldsWith (const WidgetProperties& arrow, bool selects = false);
    void showsMenuWith (const WidgetProperties& button, std::function<EditorCommands()>);       // and with all of that name in the row

    virtual EditorCommands getCommands()                { return {}; }      // as they are possible now
    EditorCommands getMenuOf (const WidgetProperties& button) const         { return menus.at (button.GetWidgetUniqueId())(); }

    Result PerformAction (const K4TimeLineUIMessage&) override;

protected:
    K4CompositionModel& model;

private:
    struct Binding
    {
        Handler handler;
        bool selects;
    };

    void selectOwner();
    void setOpen (bool);
    void showMenu (const EditorCommands&, juce::Component* button);
    juce::PopupMenu makeMenu (const EditorCommands&);

    std::map<juce::int64, Binding> bindings;
    std::map<juce::int64, std::function<EditorCommands()>> menus;
};
