// What travels between the rows of an editor, its controller and its actions. All are values.
#pragma once

#include <toolkit/toolkit.h>

#include <any>

class Combination;

enum MvcViewType : int
{
    layerTreeView = 1,
    layerOptionsView = 5,       // from here on without the rows above the tree
    lastViewType = 6
};

enum class MessageType
{
    widgetChanged = 0,
    addLayer = 1,
    duplicateLayers = 2,
    deleteLayers = 3,
    clearEffects = 7,
    copyEffects = 8,
    pasteEffects = 9,
    doubleClick = 11,
    rightClick = 12,
    notification = 14,          // on its way up to the host
    layerProperties = 20,
    replaceLayerType = 21,
    hostRequest = 22,           // of a custom widget
    effectWillChange = 30,      // a custom widget is about to change its effect,
    effectChanged = 32,         // and has done so
    heightChanged = 33,
    labelEdited = 37
};

// A change of a widget, a click on a row, or a key.
struct K4TimeLineUIMessage
{
    MessageType messageType = MessageType::widgetChanged;
    MvcViewType viewType = layerTreeView;
    juce::int64 widgetId = 0;                   // or the row's
    int hostRequest = 0;                        // what the host is told, or asked for
    bool dragPhase = true;                      // false: a step of a gesture that goes on

    double value = 0, minValue = 0, maxValue = 0;
    int intValue = 0;                           // the chosen id
    bool toggleState = false;
    juce::String text;
    juce::KeyPress keyPress;
    juce::Uuid uuid = juce::Uuid::null();

    std::any payload;
    juce::Component* sourceComponent = nullptr;
};

enum class ActionForUI
{
    nothing = 0,
    refreshRow = 2,             // its widgets
    recreateTree = 4,           // which rows there are, and all that they show
    expandOrCollapse = 5,
    heightChanged = 9,
    showRow = 10                // it is scrolled into view
};

// What the views must do after an action.
struct K4UIActionInfo
{
    ActionForUI rowUpdate = ActionForUI::nothing;
    std::vector<juce::int64> rowIds;
    int changeKind = -1;                        // for the root rows; -1: they aren't told
    juce::Uuid uuid = juce::Uuid::null();
};

enum class SelectedItemType { other = 1, compositeLayer = 2, layer = 3, effect = 4, transformation = 7 };

// A click that selects, or a drop.
struct CombinationInfo
{
    enum Operation { select = 1, drop };
    enum ClickMode { alone = 1, toggle, range };

    Operation operation = select;
    ClickMode clickMode = alone;
    SelectedItemType selectedItemType = SelectedItemType::other;
    bool selectOnly = false;                    // a row that is selected leaves the selection as it is: a drag or a menu begins
    Combination* sourceRow = nullptr;           // clicked or dragged
    Combination* targetRow = nullptr;           // dropped on
};

// One step of the history. It owns what is out of the composition, and knows no row.
struct UndoRedoInfo
{
    std::function<void()> undo, redo;
};
