/*
 * Keeps done steps in `earlier` and undone ones in `later`, and moves them between the two in
 * go(). perform() adds a change to the last step or begins a new one; in that case goOn() first
 * empties `later`, turning what was kept into a step that leads back. Passages share their
 * actions, so a way back runs the same ones in the other direction.
 */
#include <toolkit/StepHistory.h>
#include <algorithm>
#include <numeric>

bool StepHistory::perform (juce::UndoableAction* made)
{
    std::unique_ptr<juce::UndoableAction> action (made);

    if (isGoing)    // nothing may become a step because another one is being undone
    {
        jassertfalse;
        return false;
    }

    // Done before the lists change: when it fails, "Redo" is still there.
    if (! action->perform())
        return false;

    if (isNew || earlier.empty())
    {
        goOn();
        earlier.push_back ({ { { std::make_shared<Actions>(), true } }, nextName, juce::Time (nextStepTime()) });
        isNew = isKept = false;
    }

    auto& step = earlier.back();
    step.units += action->getSizeInUnits();
    step.way.front().actions->push_back (std::move (action));
    forgetOldest();
    return true;
}

void StepHistory::beginNewTransaction (const juce::String& name)
{
    isNew = true;
    nextName = name;
}

// Ways back hold nothing of their own, and take no step's place.
void StepHistory::forgetOldest()
{
    constexpr int mostUnits = 30000, fewestSteps = 30;
    const auto isOfUser = [] (const Step& step) { return step.way.size() == 1 && step.way.front().isForth; };
    int units = std::accumulate (earlier.begin(), earlier.end(), 0, [] (int sum, auto& step) { return sum + step.units; });
    auto steps = std::count_if (earlier.begin(), earlier.end(), isOfUser);
    auto first = earlier.begin();

    // With 31 steps of the user and 40000 units, the oldest goes; at 30 it stops, even if more
    // than 30000 units are left.
    for (; units > mostUnits && steps > fewestSteps; ++first)
    {
        units -= first->units;
        steps -= isOfUser (*first) ? 1 : 0;
    }

    earlier.erase (earlier.begin(), first);
}

bool StepHistory::go (bool isForth)
{
    auto &from = isForth ? later : earlier, &to = isForth ? earlier : later;

    if (from.empty() || isGoing)
        return false;

    // Undoing a passage that is itself an undoing performs its actions from first to last; undoing
    // one that went forth takes them back from last to first.
    const auto pass = [isForth] (const Passage& passage)
    {
        const auto& actions = *passage.actions;
        return passage.isForth == isForth ? std::all_of (actions.begin(), actions.end(), [] (auto& action) { return action->perform(); })
                                          : std::all_of (actions.rbegin(), actions.rend(), [] (auto& action) { return action->undo(); });
    };
    const juce::ScopedValueSetter going (isGoing, true);
    const auto& way = from.back().way;
    beginNewTransaction();
    gone = juce::Time (nextStepTime());
    isKept = false;

    // After a failure the step may be half done, and its neighbours no longer fit, so both lists
    // are emptied.
    if (isForth ? std::all_of (way.begin(), way.end(), pass) : std::all_of (way.rbegin(), way.rend(), pass))
    {
        to.push_back (std::move (from.back()));
        from.pop_back();
    }
    else
        clearUndoHistory();

    return true;
}

// Nothing is copied for what was kept: the way back goes through the steps that led there. Those that it would undo and make again are left
// out, or it would double each time. It lies where they were undone, among the steps of another history that is undone as one with this.
void StepHistory::goOn()
{
    // The furthest undone step lies first: of C, B and A with B kept, C goes; with none kept, all
    // go.
    later.erase (later.begin(), std::find_if (later.begin(), later.end(), std::mem_fn (&Step::isKept)));
    std::vector<Passage> way;

    for (const auto& undone : later)
        for (auto passage = undone.way.rbegin(); passage != undone.way.rend(); ++passage)
            if (! way.empty() && way.back() == *passage)
                way.pop_back();
            else
                way.push_back ({ passage->actions, ! passage->isForth });

    // A and B then lie in `earlier` as if made again, and the step after them undoes B and A.
    // Undoing that one performs A and B, which leads to the kept state.
    std::move (later.rbegin(), later.rend(), std::back_inserter (earlier));
    later.clear();

    if (const int units = (int) way.size(); units > 0)
        earlier.push_back ({ std::move (way), {}, gone, units, isKept });
}

void StepHistory::goOnAfter (juce::Time step)
{
    if (canRedo() && getTimeOfRedoTransaction() < step)
        goOn();
}

void StepHistory::keepNow (bool alsoUndone)
{
    // The next change must begin a step of its own, or undoing it would go back past the kept
    // state.
    isNew = isKept = true;

    if (canUndo())
        earlier.back().isKept = true;

    // The front is the furthest one, so goOn() drops none of them.
    if (alsoUndone && canRedo())
        later.front().isKept = true;
}

void StepHistory::clearUndoHistory()
{
    earlier.clear();
    later.clear();
}

juce::StringArray StepHistory::getUndoDescriptions() const
{
    juce::StringArray names;

    for (auto step = earlier.rbegin(); step != earlier.rend(); ++step)
        names.add (step->name);

    return names;
}

juce::Time StepHistory::getTimeOfUndoTransaction() const    { return canUndo() ? earlier.back().time : juce::Time(); }
juce::Time StepHistory::getTimeOfRedoTransaction() const    { return canRedo() ? later.back().time : juce::Time (nextStepTime()); }
