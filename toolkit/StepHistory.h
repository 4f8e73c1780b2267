// What "Undo" and "Redo" go through. As with juce::UndoManager several changes can be one step, and who takes some back, and goes on then,
// has no "Redo" any more. But what he had kept stays within reach: one further step leads back to it.
#pragma once

#include <toolkit/StepTime.h>
#include <toolkit/toolkit.h>

class StepHistory
{
public:
    bool perform (juce::UndoableAction*);                   // takes it. A part of the last step, unless a new one was begun
    void beginNewTransaction (const juce::String& name = {});

    bool undo()                                             { return go (false); }
    bool redo()                                             { return go (true); }
    bool canUndo() const                                    { return ! earlier.empty(); }
    bool canRedo() const                                    { return ! later.empty(); }
    juce::StringArray getUndoDescriptions() const;          // the next one first
    juce::Time getTimeOfUndoTransaction() const;            // without one 0
    juce::Time getTimeOfRedoTransaction() const;            // without one now
    void clearUndoHistory();

    // How it is, or what "Redo" has as well, stays within reach, whatever is undone before the user goes on.
    void keepNow (bool alsoUndone = false);

    // A step was made in another history that is undone as one with this: "Redo" ends here, too, if it has older ones.
    void goOnAfter (juce::Time step);

private:
    using Actions = std::vector<std::unique_ptr<juce::UndoableAction>>;

    struct Passage
    {
        bool operator== (const Passage&) const = default;

        std::shared_ptr<Actions> actions;
        bool isForth;                                       // else they are undone
    };

    struct Step
    {
        std::vector<Passage> way;                           // of what the user did a single one
        juce::String name;
        juce::Time time;
        int units = 0;
        bool isKept = false;
    };

    bool go (bool isForth);
    void goOn();
    void forgetOldest();

    std::vector<Step> earlier, later;                       // the nearest last
    juce::String nextName;
    juce::Time gone;                                        // when a step was undone or made again last
    bool isKept = false;                                    // since then
    bool isNew = true, isGoing = false;
};
