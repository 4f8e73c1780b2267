// Which items of a list have a row. A record that `isFolder` is the head of those behind it in its group, which have rows while it
// `isOpenedSet`. In a list without groups rows and places are the same.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

class FoldingRows
{
public:
    using GroupOf = std::function<juce::String (const KvProductData&)>;

    void setItems (KvBatchItems*, GroupOf);                     // also after a head was opened or closed; null: none
    void sort (const juce::String& column, bool forwards);      // the list. Heads stay heads, and members behind theirs

    int getNumRows() const                                      { return (int) places.size(); }

    int getPlace (int row) const
    {
        return juce::isPositiveAndBelow (row, getNumRows()) ? places[(size_t) row] : -1;
    }

    int getRow (int place) const;                               // -1: it is folded away

    bool isHead (int place) const                               { return ! getMembers (place).isEmpty(); }
    int getHead (int place) const;                              // -1: it is no member
    juce::Range<int> getMembers (int head) const;
    std::vector<int> unfold (const std::vector<int>& places) const;    // each head as its members, none twice

private:
    KvBatchItems* items = nullptr;
    GroupOf groupOf;
    std::vector<int> places;                                    // by row
    std::map<int, int> ends;                                    // of the members, by the place of their head
};
