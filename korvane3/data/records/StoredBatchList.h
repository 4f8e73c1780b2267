// A batch list as it stood when this was made, ready to be written: any thread can do that while the user goes on with the items.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

class StoredBatchList
{
public:
    // With the thumbnails that are loaded. Message thread.
    explicit StoredBatchList (const std::vector<KvBatchItemDS*>&, const LeftOutItems& = {});

    size_t getSize() const    { return size; }                        // about that of the file

    bool writeTo (juce::OutputStream&) const;
    bool writeTo (const juce::File&) const;                           // the old file stays when it fails

private:
    void add (KvBatchItemDS&);

    struct Thumbnail { size_t place; juce::Image image; };            // goes in before this byte of the texts

    juce::MemoryOutputStream texts;
    std::vector<Thumbnail> thumbnails;
    size_t size = 0;
    bool isWhole = true;
};
