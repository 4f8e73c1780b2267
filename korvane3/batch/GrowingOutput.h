// The files of a render while they grow: in a hidden folder beside their place. They take their names when they are whole, and replace
// nothing: what has got such a name meanwhile keeps it. What isn't completed goes with the folder, once no copy of this is left.
#pragma once

#include <platform/MadeFiles.h>

class GrowingOutput
{
public:
    // Where to write what will be this file or folder. All of one output lie in one folder, or below it.
    juce::File startOf (const juce::File& output);

    // Gives all that was written its name. `output` becomes what the user finds; with another's file in its place it has the next number.
    // False: it isn't complete, and gone, or has none yet and gets it at the next start.
    bool complete (juce::String& output)       { return nameThoseWritten (output) && (discard(), true); }

    // The same while others follow: a film can take hours, and its matte may find the drive full.
    bool nameThoseWritten (juce::String& output);

    // A sequence waits for the passes that follow, with its sound beside it. Of a render that is ended half way its pictures get their
    // names, each of which is whole, and of the files beside them those that were noted here.
    void noteWhole();
    void nameSequences();
    void nameSoundOfThoseInSight();            // when it is cancelled: the user has seen pictures, and they stay
    void discard()                             { work.reset(); }
    bool isBegun() const                       { return work != nullptr; }
    const juce::File& getFolder() const        { return folder; }

    // With the names that the user knows
    juce::String correct (const juce::String& message) const;

    // The folder isn't in its place any more, with all that was written: he may have taken it to another drive, where nothing shows them.
    juce::String tellWhereTheyWent() const;    // mostly empty

private:
    juce::File folder;
    std::shared_ptr<desktop::WorkFolder> work;
    std::shared_ptr<std::set<juce::File>> whole = std::make_shared<std::set<juce::File>>();    // copies of this write on other threads
};

// Users pull a stick out as soon as the program says that it is done. So this waits until it has all of the folder. False: it can't.
bool hasReachedStick (const juce::File& folder);
