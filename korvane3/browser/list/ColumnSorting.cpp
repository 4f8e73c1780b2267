/*
 * Sorts a list of browser items in place by one column. Every item first gets an entry with a sort
 * key, so product data is read once per item and not at each comparison. A stable sort orders the
 * entries by place and then by key, and their pointers are written back over the same list.
 */
#include <korvane3/browser/list/ColumnSorting.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/records/ParentEntry.h>

using juce::String;

namespace
{
    // The number decides first and the text breaks ties. getKey fills one of the two and leaves
    // the other equal throughout the column, so one comparison serves both kinds.
    struct Key
    {
        double number = 0;
        String text;

        int compare (const Key& other) const
        {
            return number != other.number ? (number < other.number ? -1 : 1) : text.compareNatural (other.text);
        }
    };

    struct Entry
    {
        KvBatchItemDS* item;
        int place;        // at the top, sorted, at the end
        Key key;
    };

    Key getKey (const KvProductData& data, const String& column)
    {
        // An item without a name is sorted by its ID.
        if (column == "Description" || column == "Song Name")
            return { 0, data.getItemName().isNotEmpty() ? data.getItemName() : data.getItemID() };

        if (column == "Duration" || column == "Time")
            return { data.getSongLengthForComparison().getDoubleValue() };

        if (column == "Content Type" || column == "Class" || column == "Volume")
            return { 0, data.itemType.isNotEmpty() ? data.itemType : data.volumeName };

        if (column == "Source Resolution")
        {
            const auto* video = dynamic_cast<const KvVideoProductData*> (&data);
            // Width decides, then height: 1920 x 1080 gives 192001080, 1280 x 720 gives 128000720.
            // What isn't a video gets -1 and comes before them when sorting forwards.
            return { video != nullptr ? video->width * 100000.0 + video->height : -1 };
        }

        return { 0, data.getAttributeText (column) };
    }
}

void BrowserUtilities::sortOnColumnClicked (KvBatchItems& items, const String& column, bool forwards)
{
    std::vector<Entry> entries;
    entries.reserve ((size_t) items.size());

    for (auto* item : items)
    {
        const auto* data = item->productData.get();
        entries.push_back ({ item, data == nullptr ? 1 : ParentEntry::is (*data) ? -1 : 0,
                             data != nullptr ? getKey (*data, column) : Key() });
    }

    std::stable_sort (entries.begin(), entries.end(), [=] (const Entry& a, const Entry& b)
    {
        // Compared before the direction is looked at, so sorting backwards leaves the top and the
        // end where they are.
        if (a.place != b.place)
            return a.place < b.place;

        const int order = a.key.compare (b.key);
        // Equal keys give false both ways, as a strict ordering must, and so keep their order
        // backwards too.
        return forwards ? order < 0 : order > 0;
    });

    std::transform (entries.begin(), entries.end(), items.begin(), [] (auto& entry) { return entry.item; });
}
