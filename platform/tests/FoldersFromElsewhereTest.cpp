/*
 * Checks that writing through a link in a folder taken over from elsewhere fails unless the link
 * leads to a place the user agreed to. takeOver names such folders with the agreed places, moved
 * carries an entry to a new path, forget drops it and closeHere shuts links on this machine;
 * ordinary file calls made afterwards show the effect. The entries lie in a list on disc in the
 * maker folder, so the tests also cut that list short or swap the folder. Reading through a link
 * and writing within the folder itself stay possible.
 */
#include <platform/InPlace.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/Trash.h>
#include <testkit/TestKit.h>
#include <toolkit/OutOfReach.h>
#include <fstream>

using juce::File;
namespace elsewhere = desktop::foldersFromElsewhere;

// A catalog from an archive, with links to the user's letters. One came with a second archive.
TEST (FoldersFromElsewhere, LeadNowhereWithoutTheUsersConsent)
{
    const auto folder = test::temporaryFolder(), catalog = folder.getChildFile ("Bob/catalog"), letters = folder.getChildFile ("Letters"),
               films = folder.getChildFile ("Films"), his = letters.getChildFile ("To Anna.xml"), link = catalog.getChildFile ("Filter");
    ASSERT_TRUE (catalog.createDirectory() && films.createDirectory() && his.create() && his.replaceWithText ("his"));
    ASSERT_TRUE (films.createSymbolicLink (catalog.getChildFile ("Films"), false));
    // Films is linked before this call and Filter after it, so the refusals below also cover a
    // link that appears once the folder is known.
    elsewhere::takeOver ({ catalog }, { films });
    ASSERT_TRUE (letters.createSymbolicLink (link, false));

    const auto behind = link.getChildFile (his.getFileName()), fresh = link.getChildFile ("new");
    EXPECT_FALSE (desktop::UnfinishedFile::write (behind, "x", 1));
    // Read directly after the failed write, since a later call could change errno.
    EXPECT_EQ (errno, ELOOP);
    // The chain stops at the first success, so it is false only if each of these attempts was
    // refused.
    EXPECT_FALSE (fresh.create() || fresh.createDirectory() || desktop::placeLink ("here", fresh) || fresh.isSymbolicLink());
    EXPECT_FALSE (behind.deleteFile() || desktop::moveToTrash (behind) || desktop::inPlace::removeTree (behind));
    // A move would take the letter out of Letters, so it counts as writing there although its goal
    // is in the catalog.
    EXPECT_FALSE (behind.moveFileTo (catalog.getChildFile ("mine")));

    const auto linked = catalog.getChildFile ("Letter.xml"), inFilms = catalog.getChildFile ("List"),
               listed = films.getChildFile ("List.xml");
    ASSERT_TRUE (his.createSymbolicLink (linked, false) && listed.create() && listed.createSymbolicLink (inFilms, false));
    EXPECT_FALSE (behind.appendText ("x") || linked.appendText ("x"));
    EXPECT_EQ (linked.loadFileAsString(), "his");
    EXPECT_TRUE (inFilms.appendText ("x") && listed.loadFileAsString() == "x" && listed.deleteFile());
    EXPECT_EQ (his.loadFileAsString(), "his");
    // Just the letter is left, so the refused calls haven't left a temporary file beside it
    // either.
    EXPECT_EQ (letters.getNumberOfChildFiles (File::findFilesAndDirectories), 1);

    // create also makes missing parents, so this covers new folders on this side of the link and
    // behind it.
    for (const auto* place : { "own/a", "Films/a", "Films/below/a" })
        EXPECT_TRUE (catalog.getChildFile (place).create() && catalog.getChildFile (place).deleteFile()) << place;

    // The way through his own folders doesn't matter, nor does that of the catalog itself.
    const auto moved = folder.getChildFile ("Moved"), stick = folder.getChildFile ("Stick");
    // stick leads back to the folder that it lies in, so stick/Moved and Moved are one folder
    // under two paths. The links in the catalog hold full paths and still lead to the same places
    // after the move.
    ASSERT_TRUE (catalog.moveFileTo (moved) && folder.createSymbolicLink (stick, false));
    elsewhere::moved (catalog, stick.getChildFile ("Moved"));
    const auto now = stick.getChildFile ("Moved");
    EXPECT_TRUE (now.getChildFile ("a").create() && now.getChildFile ("Films/a").create());
    EXPECT_FALSE (now.getChildFile ("Filter/a").create());

    // A second call for the same folder replaces the agreed places: with letters instead of films,
    // Filter opens and Films closes.
    elsewhere::takeOver ({ now }, { letters });
    EXPECT_TRUE (now.getChildFile ("Filter/a").create());
    EXPECT_FALSE (now.getChildFile ("Films/b").create());

    // It comes by another archive, in the place of a folder that wasn't there.
    const auto blends = folder.getChildFile ("Grainblend");
    elsewhere::takeOver ({ blends }, {});
    EXPECT_TRUE (blends.createDirectory() && blends.getChildFile ("a").create() && blends.deleteRecursively());
    constexpr int untilAskedAgain = 150;
    juce::Thread::sleep (untilAskedAgain);
    ASSERT_TRUE (letters.createSymbolicLink (blends, false));
    EXPECT_FALSE (blends.getChildFile ("b").create());

    // A link has taken the place of the empty folder to which he had agreed, and one goes by a path that is too long to be told.
    const auto empty = folder.getChildFile ("Empty"), far = now.getChildFile ("far");
    // A name of 200 characters stays below the usual limit of 255, and nine of them make about
    // 1800. Three such stretches come to some 5400, more than the 4096 that Linux takes in one
    // path.
    const juce::String longName = juce::String::repeatedString ("long", 50) + "/";
    auto deep = now;
    elsewhere::forget ({ now });
    ASSERT_TRUE (letters.createSymbolicLink (empty, false) && empty.createSymbolicLink (now.getChildFile ("Empty"), false));
    for (const auto* part : { "first", "second", "third" })    // each leads on from the end of the one before
    {
        const auto path = juce::String (part) + "/" + juce::String::repeatedString (longName, 9);
        ASSERT_TRUE (deep.getChildFile (path).createDirectory());
        // The short link lies in the catalog itself, so the next round starts from a brief path
        // and no call is given the whole length.
        const auto shorter = now.getChildFile (juce::String (part) + " end");
        ASSERT_TRUE (File::createSymbolicLink (shorter, deep.getChildFile (path).getFullPathName(), false));
        deep = shorter;
    }

    // far leads to up at the end of the third stretch, and up leads to the letters.
    ASSERT_TRUE (letters.createSymbolicLink (deep.getChildFile ("up"), false) && deep.getChildFile ("up").createSymbolicLink (far, false));
    elsewhere::takeOver ({ now }, { empty });
    EXPECT_EQ (desktop::behindLinks (far.getChildFile (his.getFileName())), his);
    // Agreeing to empty doesn't cover what it leads to now: Empty ends in Letters by way of empty
    // and is refused like far.
    EXPECT_FALSE (far.getChildFile ("b").create() || now.getChildFile ("Empty/b").create());

    const auto list = desktop::Folders::maker().getChildFile ("FoldersFromElsewhere.xml");
    ASSERT_TRUE (list.replaceWithText (list.loadFileAsString().substring (0, 90)));    // a loss of power
    // The list is cut off after 90 characters, yet the refusal stands, and afterwards the file
    // parses again.
    EXPECT_FALSE (now.getChildFile ("Empty/b").create());
    EXPECT_TRUE (juce::parseXML (list) != nullptr) << "the next start reads it";

    // What he agrees to for the place to which one moves isn't replaced by what held before. Another path leads there, too.
    elsewhere::takeOver ({ folder.getChildFile ("Moved") }, { films, letters });
    // Both paths have an entry by now: films and letters for Moved, empty for the path through
    // stick. The former must win.
    elsewhere::moved (now, folder.getChildFile ("Moved"));
    EXPECT_TRUE (now.getChildFile ("Films/b").create() && now.getChildFile ("Films/b").deleteFile());
    EXPECT_TRUE (elsewhere::contain (folder.getChildFile ("Moved")) && ! elsewhere::contain (now));
    elsewhere::takeOver ({ now }, {});
    // The entry for the path through stick agrees to nothing, and it closes Films for the other
    // path as well, although that one was agreed to.
    EXPECT_FALSE (folder.getChildFile ("Moved/Films/b").create());
    EXPECT_TRUE (elsewhere::tellWhyNot (now.getChildFile ("Films")).contains (" leads to " + films.getFullPathName() + ","));
    elsewhere::forget ({ now, folder.getChildFile ("Moved") });
    EXPECT_TRUE (now.getChildFile ("Films/b").create() && folder.getChildFile ("Letters/b").create());
}

// What is known stays so for the whole program, which then begins without it.
TEST (FoldersFromElsewhere, LeadNowhereUntilTheirListCanBeReadOrBeginsAnew)
{
    const auto folder = File::getSpecialLocation (File::userHomeDirectory).getChildFile ("Bob"), catalog = folder.getChildFile ("catalog"),
               letters = folder.getChildFile ("Letters"), link = catalog.getChildFile ("Filter"),
               list = desktop::Folders::maker().getChildFile ("FoldersFromElsewhere.xml");
    // Both files get the same text, so that neither is left whole to make up for the other.
    const auto write = [&] (const char* text)
    {
        for (const auto& file : { list, list.withFileExtension ("last") })
            std::ofstream (file.getFullPathName().toStdString()) << text;
    };
    const auto program = [&] (bool isAway)
    {
        // A new name for each try, because create also succeeds for a file that is already there.
        const auto canWriteIn = [] (const File& place) { return place.getChildFile (juce::Uuid().toString()).create().wasOk(); };
        // With a list that can't be read the link is closed and the catalog counts as taken over,
        // while its own files can still be written.
        bool isRight = canWriteIn (catalog) && ! canWriteIn (link) && elsewhere::contain (catalog);

        if (isAway)
        {
            const auto isList = [] (const char* path) { return std::strstr (path, "/FoldersFromElsewhere.") != nullptr; };
            const auto before = reachQuestion.exchange (isList);
            // What is on disc is whole again and names nothing, but with the list out of reach the
            // link has to stay closed and takeOver has to report failure.
            write ("<folders/>");
            isRight = isRight && ! canWriteIn (link) && ! elsewhere::takeOver ({ folder }, {});
            reachQuestion = before;
        }
        else
            isRight = isRight && elsewhere::takeOver ({ letters }, {});

        // The link must open at the end: in one case the list is back in reach and names nothing,
        // in the other takeOver has begun a new one without the catalog.
        std::_Exit (isRight && canWriteIn (link) ? 0 : 1);
    };

    ASSERT_TRUE (catalog.createDirectory() && letters.createDirectory());
    // The child runs this test again from its first line, so it has to accept the link that its
    // parent laid.
    ASSERT_TRUE (link.isSymbolicLink() || letters.createSymbolicLink (link, false));
    // This style starts the program anew for a death test, so the child knows nothing of what the
    // parent has read before.
    GTEST_FLAG_SET (death_test_style, "threadsafe");

    for (const bool isAway : { true, false })
    {
        write ("<folders><fol");
        EXPECT_EXIT (program (isAway), testing::ExitedWithCode (0), "") << isAway;
    }

    EXPECT_TRUE (folder.deleteRecursively() && list.deleteFile() && list.withFileExtension ("last").deleteFile());
}

// Another machine knows the same folder by another mark, as it does a copy.
TEST (FoldersFromElsewhere, LeadOnWhereHeAgreedWhenAnotherMachineClosesThem)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory).getChildFile ("Bob"), letters = home.getChildFile ("Letters"),
               maker = desktop::Folders::maker(), first = maker.getSiblingFile ("first"), copy = maker.getSiblingFile ("copy");
    const std::vector<File> libraries { home.getChildFile ("taken over"), home.getChildFile ("own") };
    ASSERT_TRUE (letters.createDirectory());

    for (const auto& library : libraries)
        ASSERT_TRUE (library.createDirectory() && letters.createSymbolicLink (library.getChildFile ("link"), false));

    const auto areOpen = [&]
    {
        constexpr int untilAskedAgain = 150;
        juce::Thread::sleep (untilAskedAgain);
        const auto isOpen = [] (const File& library) { return library.getChildFile ("link/a").create().wasOk(); };
        return std::pair (isOpen (libraries[0]), isOpen (libraries[1]));
    };
    ASSERT_TRUE (elsewhere::takeOver ({ libraries[0] }, { letters }));
    // The copy takes the place of the maker folder, with the same list in it, and so plays the
    // second machine. The original has to step aside first.
    ASSERT_TRUE (maker.copyDirectoryTo (copy) && maker.moveFileTo (first) && copy.moveFileTo (maker));

    EXPECT_TRUE (elsewhere::closeHere (libraries));
    EXPECT_EQ (elsewhere::getClosed().size(), 2u);
    EXPECT_EQ (areOpen(), std::pair (false, false));
    EXPECT_TRUE (elsewhere::takeOver ({ libraries[0] }, {}));    // he doesn't want it there
    // Deciding about a library takes it from the closed ones, even when no place was agreed to.
    EXPECT_EQ (elsewhere::getClosed(), std::vector { libraries[1] });

    for (const auto* list : { "FoldersFromElsewhere.xml", "FoldersFromElsewhere.last" })    // they share it
        ASSERT_TRUE (maker.getChildFile (list).copyFileTo (first.getChildFile (list)));

    ASSERT_TRUE (maker.moveFileTo (copy) && first.moveFileTo (maker));
    // Back on the first machine, the consent given there holds for one library, and the closing
    // done on the second doesn't count for the other.
    EXPECT_EQ (areOpen(), std::pair (true, true));
    EXPECT_TRUE (elsewhere::getClosed().empty());

    const auto now = home.getChildFile ("now");    // he agrees before it moves
    EXPECT_TRUE (elsewhere::closeHere ({ libraries[1] }) && elsewhere::takeOver ({ now }, { letters }) && libraries[1].moveFileTo (now));
    // This must not carry the closed state of the old path over the consent already given for the
    // new one.
    elsewhere::moved (libraries[1], now);
    EXPECT_TRUE (now.getChildFile ("link/b").create());
    elsewhere::forget ({ libraries[0], now });
    EXPECT_TRUE (elsewhere::getAll().empty());
    EXPECT_TRUE (copy.deleteRecursively() && home.deleteRecursively());
}
