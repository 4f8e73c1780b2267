// Finds what an item is rendered from: the folder below which its renderer looks, and copies of files whose disc may have to leave
// the drive before the item is done. It asks for what is missing.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

class SourceFinder
{
public:
    ~SourceFinder()                                { letGo(); }

    // What the user must do first, or why the item can't be rendered; empty when its sources are there. Any thread.
    juce::String find (KvBatchItemDS&);
    const juce::String& getRoot() const            { return root; }

    void letGo();                                  // of the copies, once the item is rendered

private:
    juce::String findRoot (KvBatchItemDS&);
    juce::String copySources (KvItemSettings&, const KvProductData&);

    juce::String root;
    KvItemSettings* withCopies = nullptr;
};

// For sources that no disc has.
juce::String askToInstallAgain (const KvProductData&);
