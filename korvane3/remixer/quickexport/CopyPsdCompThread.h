// Copies the layered document or the artwork that an item was made from into a folder of the user's, while a dialog waits for it.
#pragma once

#include <toolkit/toolkit.h>

class CopyPsdCompThread : public juce::Thread
{
public:
    CopyPsdCompThread() : Thread ("CopyPsdComp") {}
    ~CopyPsdCompThread() override    { stopThread (-1); }

    // The source may lie in a ZIP archive under its file name: `fromArchive` says that it must, otherwise only when there is no such
    // file. Without a target name it keeps its own. Before the thread starts.
    void SetParameters (const juce::File& source, const juce::File& destinationFolder, bool fromArchive, const juce::File& archive,
                        const juce::String& targetName);

    bool isCopied() const            { return copied; }    // once it has ended. Otherwise an earlier file of that name is as it was

private:
    void run() override;

    juce::File source, archive, target;
    bool fromArchive = false;
    std::atomic<bool> copied { false };
};
