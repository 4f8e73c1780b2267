// "Undo" and "Redo" on the settings card. Whatever an item is changed with, each change that has settled leaves a copy of the item as it
// was, and these lead from one to the other.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <deque>

size_t getDigest (const KvBatchItemDS&);         // of what a list stores of the item, but how the user looks at it, and the
                                                 // name of the preset that has its settings. Copies have another one

class SettingsHistory
{
public:
    explicit SettingsHistory (const KvBatchItemDS&);

    // What was changed since the last time is a step. While arrow keys move one layer, that is a single one.
    void note (const KvBatchItemDS&, const juce::Uuid& nudgedLayer = juce::Uuid::null());
    void accept (const KvBatchItemDS&);          // what the program did to the item by itself is none
    void keepNow()    { now.isKept = true; }     // with "OK": who takes back more, and goes on then, still has it as a step

    // Gives the item what it had before or after. The former settings come back: the card has them until it shows the others. Null: there
    // is no further step.
    std::unique_ptr<KvBatchItemDS> exchange (KvBatchItemDS&, bool redoes);
    size_t getDigestThen() const    { return now.digest; }    // of the item, when it last had what it has now

    bool canUndo() const    { return ! earlier.empty(); }
    bool canRedo() const    { return ! later.empty(); }

private:
    struct State
    {
        std::shared_ptr<const KvBatchItemDS> settings;
        size_t digest;
        bool isKept = false;
    };

    std::deque<State> earlier, later;            // the nearest last
    State now;
    juce::Uuid lastNudged = juce::Uuid::null();
};

// False: the item on the card has a history of its own, as texts do.
bool undoSettings (bool redoes);
bool noteSettings();                             // what was changed until now is a step. True: "Undo" will bring back what comes next

// A preview with buttons for that, on which the item is changed, too
struct StepsShown
{
    virtual ~StepsShown() = default;
    virtual bool isWithinStep() const = 0;              // "Undo" waits: masks are edited, or layers are changed for a while to be played
    virtual juce::Uuid getNudgedLayer() const = 0;      // by an arrow key, which was the last change; null: it wasn't
    virtual void showSteps (bool canUndo, bool canRedo) = 0;
};
