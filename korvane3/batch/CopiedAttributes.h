// The settings of one item of the batch list, to be given to others: all of them, or some parts. Each item keeps the name of its output.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <span>

class KvCopyPasteAttributes
{
public:
    static KvCopyPasteAttributes& getInstance();

    struct Part
    {
        const char *caption, *refusal;
        void (*give) (const KvBatchItemDS& from, KvBatchItemDS& to);
    };

    static std::span<const Part> getParts();

    void copySettings();                                  // of the active item
    void clear()                                          { copied = nullptr; }

    // Into the selected items. One of another kind is left alone, and the user hears so.
    void pasteSettings();
    void pasteParts (const std::vector<Part>&);

    bool canPasteInto (const KvBatchItemDS&) const;
    bool canPastePartsInto (const KvBatchItemDS&) const;  // only items with pictures have them

private:
    std::unique_ptr<KvBatchItemDS> copied;
};
