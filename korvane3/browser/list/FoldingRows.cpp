/*
 * Folds a flat list of items into rows. A place is an index into the list, a row is an index into
 * places, and ends maps each head to the place behind its last member. setItems builds both from
 * the list's present order and each head's isOpenedSet; they hold only for that order, so sort
 * finishes by calling setItems.
 */
#include <korvane3/browser/list/FoldingRows.h>
#include <korvane3/browser/list/ColumnSorting.h>

void FoldingRows::setItems (KvBatchItems* list, GroupOf group)
{
    items = list;
    groupOf = std::move (group);
    places.clear();
    ends.clear();

    const auto groupAt = [this] (int place)
    {
        // The search for a group's end can ask for the place behind the last item, so the list
        // must give null there; the empty name then ends the run.
        const auto* item = (*items)[place];
        return item != nullptr && item->productData != nullptr && groupOf != nullptr ? groupOf (*item->productData) : juce::String();
    };

    for (int place = 0; items != nullptr && place < items->size(); ++place)
    {
        places.push_back (place);
        const auto* data = (*items)[place]->productData.get();
        const auto name = data != nullptr && data->isFolder ? groupAt (place) : juce::String();
        int end = place + 1;

        while (name.isNotEmpty() && groupAt (end) == name && ! (*items)[end]->productData->isFolder)
            ++end;

        if (end > place + 1)
        {
            // With members at 1 and 2, head 0 gets the end 3. Closed, it makes the loop resume at
            // 3; open, it lets 1 and 2 become rows.
            ends[place] = end;
            place = data->isOpenedSet ? place : end - 1;
        }
    }
}

void FoldingRows::sort (const juce::String& column, bool forwards)
{
    if (items == nullptr)
        return;

    KvBatchItems tops;
    std::map<KvBatchItemDS*, KvBatchItems> members;

    for (int place = 0; place < items->size(); ++place)
    {
        if (const int head = getHead (place); head >= 0)
            members[(*items)[head]].add ((*items)[place]);
        else
            tops.add ((*items)[place]);
    }

    BrowserUtilities::sortOnColumnClicked (tops, column, forwards);
    auto* next = items->begin();

    for (auto*& top : tops)
    {
        // Looked up before top is set to null, since top is the key.
        const auto own = members.find (top);
        *next++ = std::exchange (top, nullptr);

        if (own == members.end())
            continue;

        BrowserUtilities::sortOnColumnClicked (own->second, column, forwards);

        for (auto*& member : own->second)
            *next++ = std::exchange (member, nullptr);
    }

    setItems (items, groupOf);
}

int FoldingRows::getRow (int place) const
{
    const auto found = std::lower_bound (places.begin(), places.end(), place);
    return found != places.end() && *found == place ? (int) (found - places.begin()) : -1;
}

int FoldingRows::getHead (int place) const
{
    // With ends { 0: 3, 5: 8 }, place 6 finds head 5, as 6 < 8. Place 5 finds head 0, but 5 < 3
    // fails: -1.
    const auto behind = ends.lower_bound (place);
    return behind != ends.begin() && place < std::prev (behind)->second ? std::prev (behind)->first : -1;
}

juce::Range<int> FoldingRows::getMembers (int head) const
{
    const auto found = ends.find (head);
    return found != ends.end() ? juce::Range<int> (head + 1, found->second) : juce::Range<int>();
}

std::vector<int> FoldingRows::unfold (const std::vector<int>& chosen) const
{
    // The set sorts and drops repeats: head 0 chosen together with its member 2 gives 1 and 2,
    // without the head.
    std::set<int> all;

    for (const int place : chosen)
    {
        const auto meant = isHead (place) ? getMembers (place) : juce::Range<int> (place, place + 1);

        for (int i = meant.getStart(); i < meant.getEnd(); ++i)
            all.insert (i);
    }

    return { all.begin(), all.end() };
}
