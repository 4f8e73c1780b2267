/*
 * Compares what desktop::asShown() makes of texts and paths with what a user should read: line
 * breaks become spaces, and long texts lose their middle.
 */
#include <platform/InPlace.h>
#include <platform/desktop/ShownNames.h>
#include <testkit/TestKit.h>

using juce::File;
using juce::String;

TEST (ShownNames, AreInOneLineThatCanBeReadAsAWhole)
{
    // Cut to 10, it keeps five characters from each end around the dots, so both the a and the b
    // remain.
    const auto endless = String::repeatedString ("x", 5000);
    // The single byte fc is an ü in Latin-1 but not valid in UTF-8, so the path can't be taken as
    // it is.
    const auto unreadable = desktop::inPlace::fileOf ("/home/anna/Entw\xfcrfe/Gala.k3b");
    const std::pair<String, String> cases[]
    {
        { desktop::asShown (String ("Saved.\r\n\nGo on?\n.k3b")), "Saved.   Go on? .k3b" },
        { desktop::asShown (String::fromUTF8 ("a\xc2\x85" "b\xe2\x80\xa8" "c")), "a b c" },
        { desktop::asShown ("a" + endless + "b", 10), "axxxx...xxxxb" },
        { desktop::asShown (File ("/home/anna/Two\nlines")), "/home/anna/Two lines" },
        { desktop::asShown (unreadable), String::fromUTF8 ("/home/anna/Entwürfe/Gala.k3b") },
        { desktop::asShown (unreadable.getParentDirectory()), String::fromUTF8 ("/home/anna/Entwürfe") },
        { desktop::asShown (unreadable.getChildFile ("New/List")), String::fromUTF8 ("/home/anna/Entwürfe/Gala.k3b/New/List") },
        { desktop::asShown (File ("/home/not in UTF-8/2f61/b")), "/home/not in UTF-8/2f61/b" }
    };

    for (const auto& [shown, expected] : cases)
        EXPECT_EQ (shown, expected);
}
