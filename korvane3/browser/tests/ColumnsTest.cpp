#include <korvane3/browser/list/KvDBListHeader.h>
#include <testkit/TestKit.h>

static juce::String shownIn (const KvDBListHeader& header)    { return header.getShownColumns().joinIntoString (" "); }

TEST (Columns, ListsOfALineLeaveEachOthersOrderAlone)
{
    const std::vector<HeaderInfo> ofMovies { { {}, 25 }, { "Noisewell" }, { "Description" }, { "Duration" }, { "File Name" } },
                                  ofSounds { { {}, 25 }, { "Description" }, { "Class" }, { "File Name" } };
    KvDBListHeader header;
    KvDBListHeader::Layout layout;
    const auto show = [&] (const std::vector<HeaderInfo>& columns)
    {
        header.writeLayout (layout);
        header.setColumns (columns, layout, 600);
        return shownIn (header);
    };

    EXPECT_EQ (show (ofMovies), " Noisewell Description Duration File Name");
    EXPECT_EQ (show (ofSounds), " Description Class File Name");
    EXPECT_EQ (show (ofMovies), " Noisewell Description Duration File Name");

    header.moveColumn (5, 1);    // the file names come first
    EXPECT_EQ (show (ofSounds), " File Name Description Class");
    EXPECT_EQ (show (ofMovies), " File Name Noisewell Description Duration");
}
