/*
 * Tests how a header divides its width, carries the user's order from one list to another and
 * decides which columns a stored layout may hide. The layout is passed in along with the columns
 * and written back from the header, so one layout can serve lists with different columns.
 */
#include <korvane3/browser/list/ColumnHeadings.h>
#include <testkit/TestKit.h>

static juce::String shownIn (const KvDBListHeader& header)    { return header.getShownColumns().joinIntoString (" "); }

TEST (Columns, ShareTheWidthAsFarAsTheirLeastWidthsAllow)
{
    KvDBListHeader header;
    header.setColumns ({ { {}, 20 }, { "Song Name", 280 }, { "Time", 50 }, { "Keywords", 100 } }, {}, 620, false);

    // The least widths add up to 450 of 620. An equal share of the 600 beside the state column
    // would be 200, less than the 280 of "Song Name", which therefore keeps its own; the other two
    // halve the remaining 320.
    for (const auto& [column, width] : { std::pair { "", 20 }, { "Song Name", 280 }, { "Time", 160 }, { "Keywords", 160 } })
        EXPECT_EQ (header.getPlaceOf (column).getWidth(), width) << column;
}

TEST (Columns, ListsOfALineLeaveEachOthersOrderAlone)
{
    const std::vector<HeaderInfo> ofMovies { { {}, 25 }, { "Noisewell" }, { "Description" }, { "Duration" }, { "File Name" } },
                                  ofSounds { { {}, 25 }, { "Description" }, { "Class" }, { "File Name" } };
    KvDBListHeader header;
    KvDBListHeader::Layout layout;
    const auto show = [&] (const std::vector<HeaderInfo>& columns)
    {
        // Written before the columns are replaced, or a move made in the last list would be lost.
        header.writeLayout (layout);
        header.setColumns (columns, layout, 600, false);
        return shownIn (header);
    };

    EXPECT_EQ (show (ofMovies), " Noisewell Description Duration File Name");
    EXPECT_EQ (show (ofSounds), " Description Class File Name");
    EXPECT_EQ (show (ofMovies), " Noisewell Description Duration File Name");

    // Id 5 is "File Name" only while the movies are shown; index 1 is the place behind the state
    // column.
    header.moveColumn (5, 1);    // the file names come first
    EXPECT_EQ (show (ofSounds), " File Name Description Class");
    EXPECT_EQ (show (ofMovies), " File Name Noisewell Description Duration");
}

TEST (Columns, AreHiddenOnlyWhereTheListCanDoWithoutThem)
{
    const KvDBListHeader::Layout hidden { { "Description", 0, 95 }, { "Noisewell", 0, 100 }, { "Duration", 0, 75 } };
    KvDBListHeader header;
    // All three are stored with 0, yet only "Duration" is to go. The others stay in the layout's
    // order, "Description" first.
    header.setColumns ({ { {}, 25 }, { "Noisewell" }, { "Description" }, { "Duration" } }, hidden, 600, false);
    EXPECT_EQ (shownIn (header), " Description Noisewell");

    // With `canBeHidden` the stored 0 counts for "Description" too.
    header.setColumns ({ { {}, 25 }, { "Noisewell" }, { .title = "Description", .canBeHidden = true }, { "Duration" } }, hidden, 600, false);
    EXPECT_EQ (shownIn (header), " Noisewell");
}
