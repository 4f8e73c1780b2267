// Copies a folder with all that it holds, hidden files too. What the destination has already, as it is here, needs no copy. When it
// fails or is stopped, what it made is gone again, and all else stays, also what somebody has saved there meanwhile. Done means that the
// drive has everything, so that the original may go, but for files that somebody else keeps to himself. While desktop::OnlyDocuments lives
// it takes only those, and the original has to stay.
#pragma once

#include <toolkit/toolkit.h>

class FolderCopy
{
public:
    enum Status : int { noSpace = 1, stopped = 2, failed = 3, done = 4 };

    // `worker` is asked whether to go on; `progress` gets fractions of the whole.
    FolderCopy (const juce::Thread& worker, std::function<void (double)> progress) : thread (worker), report (std::move (progress)) {}

    bool takesLinks = true;    // a stranger's could lead what is written later to anywhere

    Status run (const juce::File& source, const juce::File& destination, bool checkSpace);
    juce::int64 requiredMegabytes() const    { return neededBytes >> 20; }
    juce::String tellWhyFailed() const;      // for the user; empty when it is unknown
    static juce::String sayInTheWay (const juce::File&);

private:
    struct Made
    {
        juce::File file;
        juce::int64 size = 0;    // of a file
        juce::Time written;
    };

    Status copyFolder (const juce::File& source, const juce::File& destination);
    Status copyFile (const juce::File& source, const juce::File& destination);
    void takeBack() const;

    const juce::Thread& thread;
    std::function<void (double)> report;
    juce::int64 totalBytes = 0, neededBytes = 0, copiedBytes = 0;
    std::vector<Made> made;
    juce::File from;
    juce::File twin;       // has another's name there: many drives don't tell capitals apart
    juce::File refused;    // its name or its size may be more than the drive takes
    juce::File inTheWay;
    bool mustStay = false;         // what is in the way
    bool isNameUnknown = false;    // the refused one's
    bool isUnsafe = false;
};
