#include <testkit/TestKit.h>
#include <toolkit/ForeignName.h>
#include <toolkit/TypedPath.h>

using juce::File;
using juce::String;

TEST (ForeignName, LeadsBelowTheChosenFolderAndNowhereElse)
{
    const auto folder = test::temporaryFolder(), home = File::getSpecialLocation (File::userHomeDirectory);

    for (const auto* usable : { "Loops 1.5", "a", "~", "~x", "~$Report.docx", "a..b", "Größe: 3 %", "clip'\"&.mov" })
        EXPECT_EQ (ForeignName (String::fromUTF8 (usable)).in (folder).getParentDirectory(), folder) << usable;

    for (const auto* harmful : { "", ".", "..", "/", "/etc/passwd", "../x", "a/b", "a\\b", ".bashrc", "x\nthesis.odt", "x\x7f" })
        EXPECT_EQ (ForeignName (harmful).in (folder), File()) << harmful;

    EXPECT_EQ (ForeignName (String::repeatedString ("W", 300)).in (folder), File());
    EXPECT_EQ (ForeignName (String::repeatedString ("a/", 5000) + "a", ForeignName::path).in (folder), File());

    for (const auto* path : { "Sources\\clips/a.mov", "~/x" })
        EXPECT_TRUE (ForeignName (path, ForeignName::path).in (folder).isAChildOf (folder)) << path;

    for (const auto* path : { "", "/", "/etc", "a//b", "a/../../b", "..\\b", "a/.config/b", "a/" })
        EXPECT_FALSE (ForeignName (path, ForeignName::path).isUsable()) << path;

    for (const auto* title : { "", "+1 Titles", "+49.tzd", "~ Waves ~", "~Retro", "A-Z", "-6 dB.wav", "-~a", "1+1", "Why?", "[HD] Loops",
                               "Only $9.99", "$9.99", "5* Hotel", "*NEW*", "+100 Transitions (4K)", "+50 Titles & Lower Thirds",
                               "+100 Übergänge" })
        EXPECT_FALSE (ForeignName::isOrder (String::fromUTF8 (title))) << title;
}
