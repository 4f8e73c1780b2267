// Keeps a draft of the look that is being edited: at the first change, then at most every half minute. The drafts of a run go when
// it ends well, so those that are left are work that a crash would have lost. Message thread; another one writes.
#pragma once

#include <toolkit/toolkit.h>

class LettrifySettings;

class AutoSaveThread : juce::Thread, juce::Timer
{
public:
    AutoSaveThread() : Thread ("AutoSaveThread") {}
    ~AutoSaveThread() override    { stopThread (-1); }

    // The path without its time. Null: nothing is edited. Changes that still wait are saved first.
    void UpdateThread (LettrifySettings*, const juce::File& draftPath);
    void requestSave();

private:
    void save();
    void run() override;
    void timerCallback() override;

    LettrifySettings* settings = nullptr;
    juce::File draftPath;
    bool hasChanges = false;

    // The writing thread's while it runs
    std::unique_ptr<juce::XmlElement> preset;
    juce::String lettersFrom;
    juce::File target;
    std::shared_ptr<juce::File> earlier;    // the item's
};
