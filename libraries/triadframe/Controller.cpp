/*
 * Turns what happens in an editor into actions and brings the result back to the screen. A message
 * is looked up by its id in one table, its action runs, and the result goes to the model's root
 * rows and then to the views. The table and the list of views hold bare pointers, so rows must be
 * deregistered before they go, and views detach themselves. The steps of the history share one
 * flag, which turns them all off once the history is cleared or the controller goes.
 */
#include <triadframe/Controller.h>
#include <triadframe/view/ViewRenderer.h>

Controller::Controller() = default;
Controller::~Controller()    { Clear(); }

void Controller::Clear()
{
    ClearHistory();
    registered.clear();

    // The list is emptied before the loop, so a view that detaches itself while it lets go of its
    // rows doesn't change what is being iterated.
    for (auto* view : std::exchange (views, {}))
        view->releaseRows();
}

//---- Views

std::unique_ptr<ViewRenderer> Controller::GetUIForModel (K4MvcModel& shown, MvcViewType type)
{
    if (type < layerTreeView || type > lastViewType)
        return nullptr;

    model = &shown;
    auto view = std::make_unique<ViewRenderer> (shown.GetMainCombination (type),
                                                type < layerOptionsView ? shown.GetCompositeLayerMainCombination() : nullptr,
                                                *this, type);
    views.push_back (view.get());
    return view;
}

ViewRenderer* Controller::GetViewByType (MvcViewType type) const
{
    const auto found = std::find_if (views.begin(), views.end(), [type] (auto* view) { return view->viewType == type; });
    return found != views.end() ? *found : nullptr;
}

void Controller::DetachViewObserver (ViewRenderer& view)    { std::erase (views, &view); }

void Controller::PerformActionOnUI (const K4UIActionInfo& update)
{
    if (update.changeKind != -1)
        for (auto* view : std::vector (views))
            if (auto* root = model->GetMainCombination (view->viewType))
                root->UpdateObserver (update);

    for (auto* view : views)
        view->UpdateObserver (update);
}

//---- Actions

void Controller::UpdateControllerParameters (juce::int64 id, Combination& row, BaseAction::Ptr action)
{
    if (action != nullptr)
        registered[id] = { &row, std::move (action) };
}

void Controller::DeleteFromCombinationList (Combination& top)
{
    // The visit includes the given row. It reads the ids from the rows themselves, so this has to
    // run while they still have their widgets and children.
    top.visit ([this] (Combination& row)
    {
        registered.erase (row.GetCombinationUniqueId());

        for (int column = 0; column < row.GetNumberOfColumns(); ++column)
            for (auto& widget : row.GetCombinationForColumn (column))
                registered.erase (widget->GetWidgetUniqueId());
    });
}

BaseAction* Controller::GetActionForCombinationWithID (juce::int64 id) const
{
    const auto found = registered.find (id);
    return found != registered.end() ? found->second.action.get() : nullptr;
}

Combination* Controller::GetCombinationWithID (juce::int64 id) const
{
    const auto found = registered.find (id);
    return found != registered.end() ? found->second.row : nullptr;
}

// An action may take its own row away, or have the host replace the whole editor.
bool Controller::run (BaseAction* action, const K4TimeLineUIMessage& message)
{
    if (action == nullptr)
        return false;

    // The action may erase its own table entry, so the shared pointer made for the call keeps it
    // alive until PerformAction returns. After that the controller is touched only if it still
    // exists.
    const juce::WeakReference<Controller> stillThere (this);
    const auto result = action->shared_from_this()->PerformAction (message);

    if (result && stillThere != nullptr)
        PerformActionOnUI (*result);

    return result.has_value();
}

bool Controller::PerformActionForWidget (const K4TimeLineUIMessage& message)
{
    const auto found = registered.find (message.widgetId);

    if (found == registered.end())
        return false;

    const juce::WeakReference<Controller> stillThere (this);
    // The row is held, and the entry isn't used after the run, since the action may erase it and
    // drop the row. A message with a row's own id finds no widget below, so nothing dependent
    // runs.
    const auto row = found->second.row->shared_from_this();
    run (found->second.action.get(), message);

    if (const auto* widget = row->GetWidgetPropertyWithId (message.widgetId))
        for (const auto id : widget->dependentWidgetIds)
            if (auto* dependent = stillThere != nullptr ? GetActionForCombinationWithID (id) : nullptr)
                if (const auto result = dependent->PerformDependentAction (message))
                    PerformActionOnUI (*result);

    return true;
}

bool Controller::PerformUIOperation (const CombinationInfo& operation)
{
    return model != nullptr && run (model->GetSelectionAction (operation.selectedItemType), { .payload = operation });
}

bool Controller::PerformKeyPressedAction (const juce::KeyPress& key, Combination& row)
{
    return model != nullptr && run (model->GetKeyPressedAction(), { .keyPress = key, .payload = &row });
}

//---- History

class Controller::MvcUndoableAction : public juce::UndoableAction
{
public:
    MvcUndoableAction (UndoRedoInfo s, std::shared_ptr<bool> valid) : step (std::move (s)), isValid (std::move (valid)) {}

    // The change is made before its step is added, so the first call, which comes from adding it,
    // only sets the flag. Later calls are redos.
    bool perform() override    { return ! std::exchange (wasPerformed, true) || run (step.redo); }
    bool undo() override       { return run (step.undo); }

private:
    bool run (const std::function<void()>& change) const
    {
        if (*isValid)
            change();

        return *isValid;
    }

    const UndoRedoInfo step;
    const std::shared_ptr<bool> isValid;
    bool wasPerformed = false;
};

void Controller::SetUndoManager (StepHistory* manager)
{
    if (manager == nullptr)
        manager = &ownUndoManager;

    // The old manager is cleared while undoManager still points to it; setting the same one again
    // keeps the history.
    if (manager != undoManager)
        ClearHistory();

    undoManager = manager;
}

void Controller::AddToUndoRedoHistory (UndoRedoInfo step)
{
    auto valid = stepsAreValid.lock();

    if (valid == nullptr)
        stepsAreValid = valid = std::make_shared<bool> (true);

    undoManager->beginNewTransaction ("MVC Action");
    undoManager->perform (new MvcUndoableAction (std::move (step), valid));
}

void Controller::ClearHistory()
{
    // Without a living step the lock gives null and the manager isn't touched, as it may be gone
    // by then.
    if (const auto valid = std::exchange (stepsAreValid, {}).lock())
    {
        *valid = false;
        undoManager->clearUndoHistory();
    }
}
