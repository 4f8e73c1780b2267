// The hub of one editor. It knows the action of every widget and row, runs it, brings the views up to date, and keeps the history.
// Its change listeners are the hosts of the editor. Message thread.
#pragma once

#include <toolkit/MessageBroadcaster.h>
#include <toolkit/StepHistory.h>
#include <triadframe/K4MvcModel.h>

class ViewRenderer;

class Controller : public MessageBroadcaster<K4TimeLineUIMessage>
{
public:
    Controller();
    ~Controller();

    void SetModel (K4MvcModel* m)                           { model = m; }
    K4MvcModel* GetModel() const                            { return model; }

    // A view of the model's rows; null for a type that there isn't. It may outlive the controller, and is empty then.
    std::unique_ptr<ViewRenderer> GetUIForModel (K4MvcModel&, MvcViewType);
    ViewRenderer* GetViewByType (MvcViewType) const;
    void DetachViewObserver (ViewRenderer&);                // views do so themselves when they go

    // Before the rows and what they show are replaced: history, actions and views let go of them.
    void Clear();

    //---- Actions. The id is a widget's, or the row's own. Nothing is registered without an action.
    void UpdateControllerParameters (juce::int64 id, Combination&, BaseAction::Ptr);
    void DeleteFromCombinationList (Combination&);          // with its widgets and the rows below it
    BaseAction* GetActionForCombinationWithID (juce::int64) const;
    Combination* GetCombinationWithID (juce::int64) const;  // of a registered row or widget

    bool PerformActionForWidget (const K4TimeLineUIMessage&);       // false: it has none
    bool PerformUIOperation (const CombinationInfo&);               // false: nothing came of it
    bool PerformKeyPressedAction (const juce::KeyPress&, Combination&);     // false: the key is someone else's
    void PerformActionOnUI (const K4UIActionInfo&);
    void NotifyTarget (const K4TimeLineUIMessage& message)  { sendSynchronousChangeMessage (message); }

    //---- History. It lies in the undo manager, so that the program's commands reach it; without one, in the controller's own.
    void SetUndoManager (StepHistory*);
    void AddToUndoRedoHistory (UndoRedoInfo);               // of a change that is made already
    void ClearHistory();

    // The program's commands go to the undo manager itself. Nothing calls these two.
    bool PerformUndo()                                      { return undoManager->undo(); }
    bool PerformRedo()                                      { return undoManager->redo(); }

private:
    class MvcUndoableAction;

    struct Registered
    {
        Combination* row;
        BaseAction::Ptr action;
    };

    bool run (BaseAction*, const K4TimeLineUIMessage&);

    K4MvcModel* model = nullptr;
    std::unordered_map<juce::int64, Registered> registered;
    std::vector<ViewRenderer*> views;

    StepHistory ownUndoManager;
    StepHistory* undoManager = &ownUndoManager;
    std::weak_ptr<bool> stepsAreValid;                      // held by the steps: while there are any, so is their undo manager

    JUCE_DECLARE_WEAK_REFERENCEABLE (Controller)
    JUCE_DECLARE_NON_COPYABLE (Controller)
};
