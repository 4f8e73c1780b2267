// Two histories that are undone as one: a step in one of them ends what was undone before in the other, too. juce::UndoManager forgets
// such steps only for another one, so an empty one that is named for it stands in their place.
#pragma once

namespace UndoneSteps
{
    inline constexpr auto forgotten = "forgotten";

    inline bool exist (const juce::UndoManager& history)
    {
        return history.canRedo() && history.getRedoDescription() != forgotten;
    }

    inline void forgetBefore (juce::Time step, juce::UndoManager& history)
    {
        if (! exist (history) || history.getTimeOfRedoTransaction() >= step)
            return;

        struct Nothing : juce::UndoableAction
        {
            bool perform() override          { return true; }
            bool undo() override             { return true; }
            int getSizeInUnits() override    { return 0; }
        };

        history.beginNewTransaction (forgotten);
        history.perform (new Nothing);
        history.undo();
    }
}
