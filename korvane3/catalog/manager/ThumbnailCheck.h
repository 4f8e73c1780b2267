// Looks whether the pictures that the maker publishes for each product line are on this machine, and has the updates manager fetch those
// that are missing.
#pragma once

#include <toolkit/toolkit.h>

class TpkCheckingThread : public juce::Thread
{
public:
    explicit TpkCheckingThread (const juce::String& addressOfList);
    ~TpkCheckingThread() override;

    // The published list: an element for each folder of a line, with the number of its files and their names.
    struct Missing
    {
        int total = 0, count = 0;                                  // names given twice count twice
        std::map<juce::String, juce::String> folders;              // by "folder/file"
    };

    static Missing findMissing (const juce::XmlElement& list, const juce::File& productFolders);

private:
    void run() override;
    void report (const std::optional<Missing>&) const;             // message thread

    const juce::String address;
    JUCE_DECLARE_WEAK_REFERENCEABLE (TpkCheckingThread)
};

// Asks the updates manager for these files; it carries the request out on its own.
bool ConnectTofetchwarden (const std::map<juce::String, juce::String>& foldersByFile);
