// Copies a folder with all that it holds, hidden files too. When it fails or is stopped, the folders that it created are gone
// again, and what existed before stays.
#pragma once

#include <toolkit/toolkit.h>

class FolderCopy
{
public:
    enum Status : int { noSpace = 1, stopped = 2, failed = 3, done = 4 };

    // `worker` is asked whether to go on; `progress` gets fractions of the whole.
    FolderCopy (const juce::Thread& worker, std::function<void (double)> progress) : thread (worker), report (std::move (progress)) {}

    Status run (const juce::File& source, const juce::File& destination, bool checkSpace);
    juce::int64 requiredMegabytes() const    { return totalBytes >> 20; }

private:
    Status copyFolder (const juce::File& source, const juce::File& destination);
    Status copyFile (const juce::File& source, const juce::File& destination);

    const juce::Thread& thread;
    std::function<void (double)> report;
    juce::int64 totalBytes = 0, copiedBytes = 0;
    std::vector<juce::File> createdFolders;
};
