/*
 * Sorts the same five items by one column after another and compares the order of their ids; an
 * entry without a record is added each time and has to end up last.
 */
#include <korvane3/browser/list/ColumnSorting.h>
#include <korvane3/data/tests/TestLine.h>
#include <testkit/TestKit.h>

TEST (Sorting, GoesByTheValueUnderTheTitle)
{
    struct Item { const char *id, *name; uint32_t frames; int width; };
    const Item items[] { { "5", "b", 300, 720 }, { "..", "", 0, 0 }, { "10", "A", 90, 1920 }, { "9", "c", 1200, 720 },
                         { "1", "a", 90, 640 } };

    struct Case { const char* column; bool forwards; const char* order; };

    // Equal values keep the order of the list in both directions: A and a tie, so 10 comes before
    // 1 even backwards. File names go by number, 9 before 10, and the way out of the folder leads
    // either way.
    for (const auto& c : { Case { "Description", true, ".. 10 1 5 9" }, Case { "Description", false, ".. 9 5 10 1" },
                           Case { "File Name", true, ".. 1 5 9 10" },
                           Case { "Duration", true, ".. 10 1 5 9" }, Case { "Source Resolution", false, ".. 10 5 9 1" } })
    {
        KvBatchItems list;

        for (const auto& item : items)
        {
            auto& data = dynamic_cast<TestProductData&> (*list.add (makeItem (item.id))->productData);
            data.itemName = item.name;
            data.frames = item.frames;
            data.width = item.width;
        }

        list.add (new KvBatchItemDS());    // without a record: stays last
        BrowserUtilities::sortOnColumnClicked (list, c.column, c.forwards);
        EXPECT_EQ (list.getLast()->productData, nullptr);
        list.removeLast();

        juce::StringArray order;

        for (auto* item : list)
            order.add (item->productData->itemId);

        EXPECT_EQ (order.joinIntoString (" "), c.order) << c.column;
    }
}
