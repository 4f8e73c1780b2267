/*
 * Checks how names from elsewhere and paths typed by the user become files. ForeignName must yield
 * a file below the given folder or, for a name it refuses, an empty File. typedFile reads what the
 * user wrote, where "~" does mean the home folder. The last test checks isOrder and withoutOrder,
 * which find and remove what other programs would read as an option, a command or a pattern.
 */
#include <testkit/TestKit.h>
#include <toolkit/ForeignName.h>
#include <toolkit/TypedPath.h>

using juce::File;
using juce::String;

TEST (ForeignName, LeadsBelowTheChosenFolderAndNowhereElse)
{
    const auto folder = test::temporaryFolder(), home = File::getSpecialLocation (File::userHomeDirectory);

    // An equal parent proves two things: the name was accepted, and it stayed one single name
    // directly in the folder. That includes "~", which must not lead home.
    for (const auto* usable : { "Loops 1.5", "a", "~", "~x", "~$Report.docx", "a..b", "Größe: 3 %", "clip'\"&.mov" })
        EXPECT_EQ (ForeignName (String::fromUTF8 (usable)).in (folder).getParentDirectory(), folder) << usable;

    // Refused are names that are empty, lead elsewhere, hold a separator of either kind or a
    // control character, or start with a dot and so would be hidden.
    for (const auto* harmful : { "", ".", "..", "/", "/etc/passwd", "../x", "a/b", "a\\b", ".bashrc", "x\nthesis.odt", "x\x7f" })
        EXPECT_EQ (ForeignName (harmful).in (folder), File()) << harmful;

    // Linux file systems commonly allow 255 bytes for a name and the system 4096 for a path. These
    // have 300 and 10001.
    EXPECT_EQ (ForeignName (String::repeatedString ("W", 300)).in (folder), File());
    EXPECT_EQ (ForeignName (String::repeatedString ("a/", 5000) + "a", ForeignName::path).in (folder), File());

    // As a path, a name may have several parts, and a backslash parts them like a slash.
    for (const auto* path : { "Sources\\clips/a.mov", "~/x" })
        EXPECT_TRUE (ForeignName (path, ForeignName::path).in (folder).isAChildOf (folder)) << path;

    // One bad part spoils the whole path: an empty one as in "a//b" or after the last slash, one
    // that leads upwards, or a hidden one.
    for (const auto* path : { "", "/", "/etc", "a//b", "a/../../b", "..\\b", "a/.config/b", "a/" })
        EXPECT_FALSE (ForeignName (path, ForeignName::path).isUsable()) << path;

    // A title is changed until it fits instead of being refused, so even these end up directly in
    // the folder.
    for (const auto* title : { "../x", "a/b", ".profile", "x\ny", "  Loops  " })
        EXPECT_EQ (ForeignName::adapted (title).in (folder).getParentDirectory(), folder) << title;
}

TEST (ForeignName, OfAnyKindIsNoHomeToTheToolkit)
{
    const auto folder = test::temporaryFolder(), home = File::getSpecialLocation (File::userHomeDirectory);
    // These go through juce::File alone, so the toolkit itself must take "~" as a plain name when
    // it is joined to a folder.
    EXPECT_EQ (folder.getChildFile ("~").getFullPathName(), folder.getFullPathName() + "/~");
    EXPECT_EQ (folder.getChildFile ("~/x").getParentDirectory(), folder.getChildFile ("~"));
    EXPECT_EQ (folder.getChildFile ("~.zip").withFileExtension ({}), folder.getChildFile ("~"));
    EXPECT_EQ (folder.getChildFile ("x").getSiblingFile ("~"), folder.getChildFile ("~"));

    EXPECT_EQ (typedFile ("~"), home);
    EXPECT_EQ (typedFile (" ~/Videos "), home.getChildFile ("Videos"));
    EXPECT_EQ (typedFile ("/srv"), File ("/srv"));
    EXPECT_EQ (typedFile ("file:///srv/My%20Films", folder), File ("/srv/My Films"));
    // Without a folder to start from, a relative path leads nowhere and gives an empty File.
    EXPECT_EQ (typedFile ("Videos"), File());
    EXPECT_EQ (typedFile ("Videos", folder), folder.getChildFile ("Videos"));
}

TEST (TypedPath, MayEndInABlankWhenTheFolderDoes)
{
    const auto folder = test::temporaryFolder(), clips = folder.getChildFile ("Clips"), others = folder.getChildFile ("Clips ");
    // Neither folder exists yet, so the blank at the end is taken for a slip in typing and
    // dropped.
    EXPECT_EQ (typedFile (others.getFullPathName()), clips);
    ASSERT_TRUE (clips.createDirectory() && others.createDirectory());
    // Now a folder with exactly that ending exists, so its blank is kept, while the one in front
    // still goes.
    EXPECT_EQ (typedFile (" " + others.getFullPathName()), others);
    EXPECT_EQ (typedFile (clips.getFullPathName()), clips);
    // With two blanks at the end no such folder exists, and all of them are dropped, not just one.
    EXPECT_EQ (typedFile (others.getFullPathName() + " "), clips);
}

// As the last words of "tar", "vim" or "rm -r" in a folder of the user's
TEST (ForeignName, TellsWhatOtherProgramsTakeForAnOrder)
{
    for (const auto* order : { "-rf", "-9Tn", "-@Tn", "--checkpoint-action=exec=reboot", "+!reboot", "+so a.mov", "+1!reboot", "+1so",
                               "+1 so a.mov", "+1 Ea;{touch,a}", "+1 Ea&mk", "+1 .call system('reboot').mov", "+1.call delete('thesis.odt')",
                               "$HOME", "~", "~+", "~www-data", "*", "*.mov", ">thesis.odt", "| reboot;.mov", "reboot|",
                               "subfile,,start,0,end,0,,:Thesis.mov", "concat:a.mov|b.mov", "@a.jpg", "%pipe%reboot;.pdf",
                               ":sout=#std{mux=ts,access=file,dst=Wedding.mov", "IMG_%04d.jpg", "River $(reboot).mov", "Lake `reboot`.mov",
                               "Pond \"; reboot; \".mov" })
    {
        EXPECT_TRUE (ForeignName::isOrder (order)) << order;
        // What is left after the removal is tested again, since taking away one sign could bring
        // another order to the front.
        EXPECT_FALSE (ForeignName::isOrder (ForeignName::withoutOrder (order))) << order;
    }

    // These look much like orders but are ordinary titles, and must stay as they are. "+1 Titles"
    // differs from "+1 so a.mov" only in what follows the number, and "$9.99" from "$HOME" in that
    // no variable's name follows the sign.
    for (const auto* title : { "", "+1 Titles", "+49.tzd", "+1.5 EV.png", "~ Waves ~", "~Retro", "A-Z", "-6 dB.wav", "-~a", "1+1", "Why?", "[HD] Loops",
                               "Only $9.99", "$9.99", "5* Hotel", "*NEW*", "+100 Transitions (4K)", "+50 Titles & Lower Thirds",
                               "+100 Übergänge", "Concat: The Film.mov", "data.csv", "file, old.txt", "50% Off", "100%dance",
                               ":30 Promo", "Rock `n` Roll", "\"Heroes\" & Villains", "12\" & 7\" Mixes",
                               "Live @ Home.mov", "12\" Vinyl.wav", "Rock`n Roll", "Part 2: The Sea.mov" })
        EXPECT_FALSE (ForeignName::isOrder (String::fromUTF8 (title))) << title;
}
