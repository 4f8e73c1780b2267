/*
 * Checks how pictures named in a list are found after the list or its folder has moved, and which
 * of them the user has to be told about. The helper save writes a small list with its notes on
 * place and pictures behind the content; a PicturesOfDocument opened on that list then answers the
 * static find for its thread, and collects what is to be told. What noteTold, noteAsSaved and
 * noteChosen record outlives that object, so the order of saving, reading and repainting decides
 * each result. The tests work on real files in temporary folders, the home folder and on volumes,
 * and several of them clear these away at their end.
 */
#include <korvane3/data/records/DrawnItem.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/ProgramFolders.h>
#include <motionstage/packages/Fill.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/tests/Documents.h>
#include <testkit/NamedDrive.h>
#include <future>

using juce::File;

namespace
{
    // An item that has nothing but the given files as its pictures. The vector is const, so a test
    // that needs the same item again builds another from it.
    struct Drawing : TestItemSettings, DrawnItem
    {
        explicit Drawing (std::vector<File> all) : pictures (std::move (all)) {}
        juce::Image drawThumbnail (int) const override                                                        { return {}; }
        void forEachOtherPicture (const std::function<void (const File&)>& use) const override                { std::ranges::for_each (pictures, use); }

        const std::vector<File> pictures;
    };
}

// Writes the file at list, but notes savedAs as its place; the two differ where a list is to look
// as if it came from elsewhere. The digest is taken of "List" alone, before notePlace adds its
// notes to the stream, so it stands for the content without them. What formerEnd holds comes from
// an earlier reading, or is made up by the test.
static void save (const File& list, const File& savedAs, const juce::StringArray& formerEnd = {}, std::vector<File> pictures = {})
{
    juce::MemoryOutputStream contents;
    contents << "List";
    PicturesOfDocument::Drawn drawn;
    drawn.add (Drawing (std::move (pictures)));
    const auto digest = desktop::digestOf (contents.toString().toStdString());
    EXPECT_TRUE (PicturesOfDocument::notePlace (contents, savedAs, drawn, formerEnd, digest));
    EXPECT_TRUE (list.create() && list.replaceWithData (contents.getData(), contents.getDataSize()));
}

// The bytes needn't be an image, as the tests only compare whether two files hold the same. The
// closing zero is written too, so "logo" makes a file of 5 bytes.
static void paint (const File& picture, const char* pixels)    { ASSERT_TRUE (picture.create() && picture.replaceWithData (pixels, std::strlen (pixels) + 1)); }

// They are copied after the list, or belong to an item whose product isn't installed yet.
TEST (PicturesOfDocument, AreFoundThoughTheListWasSavedInItsNewPlaceBefore)
{
    const auto former = test::temporaryFolder().getChildFile ("Job"), now = former.getSiblingFile ("New machine/Job");
    // Both names look the same: the first has one character for the u with its dots, the second a
    // plain u followed by a combining mark. Compared byte by byte they differ.
    const auto name = juce::String::fromUTF8 ("Gr\xc3\xbcn.png"), fromMac = juce::String::fromUTF8 ("Gru\xcc\x88n.png");
    const auto list = now.getChildFile ("Lists/Signs.k3b"), picture = former.getChildFile ("Pictures").getChildFile (name);
    const auto findPicture = [&]
    {
        // The object isn't used by name, but it has to live while find is called: find is static
        // and goes by the one that is open on this thread.
        const PicturesOfDocument pictures (list);
        return File (PicturesOfDocument::find (picture.getFullPathName()));
    };

    const auto before = former.getChildFile ("Lists/Signs.k3b");
    paint (picture, "logo");
    save (before, before, {}, { picture });
    ASSERT_TRUE (picture.deleteFile() && now.getParentDirectory().createDirectory() && former.moveFileTo (now));

    // Each round saves the list in its new place without any picture, and hands on only the end
    // that was read from it. The former folder has to survive that twice, as the copies below are
    // found through it. Until they exist, find gives back the path as it was named.
    for (int i = 0; i < 2; ++i)
    {
        const auto end = PicturesOfDocument (list).getEnd();
        save (list, list, end);
        EXPECT_EQ (findPicture(), picture);
    }

    const auto copied = now.getChildFile ("Pictures").getChildFile (name);

    // The first round has only the copy with the combining mark, which must do for the other
    // spelling. In the second both are there, and the one with the exact name is taken.
    for (const auto& copy : { copied.getSiblingFile (fromMac), copied })
    {
        paint (copy, "logo");
        EXPECT_EQ (findPicture(), copy);
    }

    paint (picture, "logo");    // the first one is there again
    EXPECT_EQ (findPicture(), picture);
}

// An item that is rendered meanwhile keeps its own.
TEST (PicturesOfDocument, AreFoundForTheThreadThatReadsAlone)
{
    const auto former = test::temporaryFolder().getChildFile ("Job"), now = former.getSiblingFile ("Copy");
    const auto logo = former.getChildFile ("logo.png"), list = now.getChildFile ("Signs.k3b");
    paint (logo, "logo");
    // The list lies in Copy but says that it was saved in Job. So Job/logo.png is looked for as
    // Copy/logo.png, and that one is taken although the first still exists.
    save (list, former.getChildFile ("Signs.k3b"), {}, { logo });
    paint (now.getChildFile ("logo.png"), "logo");

    const PicturesOfDocument pictures (list);
    const auto find = [&] { return PicturesOfDocument::find (logo.getFullPathName()); };
    // std::launch::async makes find run on another thread, where no PicturesOfDocument is open, so
    // the path comes back unchanged. With the default policy it could run on this thread within
    // get(), and the check would mean nothing.
    EXPECT_EQ (std::async (std::launch::async, find).get(), logo.getFullPathName());
    EXPECT_EQ (find(), now.getChildFile ("logo.png").getFullPathName());
}

// The window waits while a list is read, and a stranger's can name any number.
TEST (PicturesOfDocument, ThatAreMissingByTheThousandEndTheSearchForThem)
{
    const auto folder = test::temporaryFolder(), list = folder.getChildFile ("Signs.k3b"), there = folder.getChildFile ("logo.png");

    for (int i = 0; i < 5000; ++i)
        ASSERT_TRUE (folder.getChildFile (juce::String (i)).create());

    ASSERT_TRUE (there.create());
    const File former ("/nowhere/Job");
    save (list, former.getChildFile ("Signs.k3b"));
    const PicturesOfDocument pictures (list);
    const auto start = std::clock();

    // None of these 20000 names exists in the folder of more than 5000 files. Going through the
    // folder for each would take over 100 million comparisons of names, so the search has to be
    // limited in some way. The two checks after the time show that the limit doesn't cost the
    // pictures that are there.
    for (int i = 0; i < 20000; ++i)
        PicturesOfDocument::find (former.getChildFile (juce::String::fromUTF8 ("Gr\xc3\xbcn ") + juce::String (i)).getFullPathName());

    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 20);
    EXPECT_EQ (PicturesOfDocument::find (there.getFullPathName()), there.getFullPathName());
    EXPECT_EQ (PicturesOfDocument::find (former.getChildFile ("logo.png").getFullPathName()), there.getFullPathName()) << "it came along";
}

// Reads the list as if it were opened once: it looks for one picture, which must be found at
// expected, and returns those that the user would be told of. The result is taken before noteTold,
// which ends the telling for later readings. So a second call with the same list and unchanged
// pictures can give nothing where the first gave one. The program in /usr/bin is looked for as
// well, and no caller expects it in the result.
static juce::StringArray findThoseOfUser (const File& list, const File& named, const File& expected)
{
    PicturesOfDocument pictures (list);
    EXPECT_EQ (PicturesOfDocument::find (named.getFullPathName()), expected.getFullPathName());
    PicturesOfDocument::find ("/usr/bin/env");    // everybody has it
    const auto ofUser = pictures.getThoseOfUser();
    pictures.noteTold();
    return ofUser;
}

// Whoever sends a list can name any picture of the user's, and say that it was saved where he will open it, or that he chose the picture. One
// with which the list was saved is no secret of his, wherever he unpacks both.
TEST (PicturesOfDocument, OfTheUserAreToldUntilHeKnowsThatTheListDrawsThem)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), stick = desktop::Folders::volumeRoots().getFirst();

    for (const auto& [own, list] : { std::pair (home.getChildFile ("Pictures/me.png"), home.getChildFile ("Downloads/Offer/Signs.k3b")),
                                     { stick.getChildFile ("ONE/me.png"), stick.getChildFile ("OTHER/Offer/Signs.k3b") },
                                     { home.getChildFile ("Downloads/me.png"), home.getChildFile ("Downloads/Signs.k3b") },
                                     { home.getChildFile ("me.png"), home.getChildFile ("Signs.k3b") } })
        for (const auto& savedAs : { list, File ("/home/somebody" + list.getFullPathName()) })
        {
            // Drawn lies to savedAs as own lies to list. With a home of /home/u, the first pair
            // and the foreign savedAs, own is ../../Pictures/me.png from the list, so drawn is
            // /home/somebody/home/u/Pictures/me.png. Looked for from the list's real folder, that
            // leads to /home/u/Pictures/me.png again.
            const auto logo = list.getSiblingFile ("logo.png"), drawn = savedAs.getSiblingFile (own.getRelativePathFrom (list.getParentDirectory()));
            paint (logo, "logo");
            save (list, savedAs, {}, { logo });
            paint (own, "me");
            // The logo is noted in the list with the same bytes that lie there, so nothing is
            // told. The next line asks for a picture of which the list says nothing, and that one
            // is told.
            EXPECT_EQ (findThoseOfUser (list, savedAs.getSiblingFile ("logo.png"), logo), juce::StringArray());
            EXPECT_EQ (findThoseOfUser (list, drawn, own), juce::StringArray (own.getFullPathName()));

            // What was told holds for the content and not for the name of the file: a copy of the
            // list under another name tells nothing again.
            const auto copy = list.getSiblingFile ("Signs for Anna.k3b");
            EXPECT_TRUE (list.copyFileTo (copy) && findThoseOfUser (copy, drawn, own).isEmpty() && copy.deleteFile());

            paint (own, "my passport");
            EXPECT_EQ (findThoseOfUser (list, drawn, own), juce::StringArray (own.getFullPathName())) << "another one has its name now";

            // Now the list does note own, but with the bytes "my passport", and the file holds
            // others by the time it is read. As noteAsSaved isn't called, the list's word alone
            // doesn't make the picture the user's choice, and it is told.
            save (list, savedAs, {}, { own });
            paint (own, "my child");
            EXPECT_EQ (findThoseOfUser (list, drawn, own), juce::StringArray (own.getFullPathName())) << "nobody here has chosen it";
            EXPECT_TRUE (own.deleteFile() && list.deleteFile() && logo.deleteFile());
        }
}

// Whoever gets a list of his can copy what it says of its pictures, and hide them in another one. Folders have any name, also of several lines.
TEST (PicturesOfDocument, OfTheUserAreToldWhateverAnotherListSaysOfThem)
{
    const auto folder = test::temporaryFolder(), own = folder.getChildFile ("me.png"), given = folder.getChildFile ("Given.k3b"),
               sent = folder.getChildFile ("Sent.k3b");
    paint (own, "me");
    save (given, given, {}, { own });
    EXPECT_EQ (findThoseOfUser (given, own, own), juce::StringArray());

    juce::MemoryBlock list;
    ASSERT_TRUE (given.loadFileAsData (list));
    // Puts "Other" in the place of the 4 bytes "List" and leaves the notes behind them as they
    // were. The digest among them was taken of "List", so they no longer belong to this content,
    // and what they say of own must not count.
    list.removeSection (0, 4);
    list.insert ("Other", 5, 0);
    ASSERT_TRUE (sent.replaceWithData (list.getData(), list.getSize()));
    EXPECT_EQ (findThoseOfUser (sent, own, own), juce::StringArray (own.getFullPathName()));

    // His own list comes back, with a link in the place of its picture.
    const auto back = folder.getChildFile ("Back/Given.k3b"), passport = folder.getChildFile ("passport.png"), link = back.getSiblingFile ("me.png");
    paint (passport, "my passport");
    PicturesOfDocument::noteAsSaved (given);
    // In JUCE the link is made at the argument and leads to the file it is called on, so
    // Back/me.png leads to passport.png. While own exists it is found and nothing is told. Once it
    // is away the link is taken, and the user is told the path of the passport and not that of the
    // link.
    ASSERT_TRUE (back.create() && given.copyFileTo (back) && passport.createSymbolicLink (link, true));
    EXPECT_EQ (findThoseOfUser (back, own, own), juce::StringArray());
    ASSERT_TRUE (own.moveFileTo (folder.getChildFile ("away.png")));
    EXPECT_EQ (findThoseOfUser (back, own, link), juce::StringArray (passport.getFullPathName()));
    ASSERT_TRUE (folder.getChildFile ("away.png").moveFileTo (own));

    // Or of their folder, and he puts it where the first one was.
    const auto job = folder.getChildFile ("Job/Job.k3b"), photo = job.getSiblingFile ("photos/IMG_1.png"), photos = photo.getParentDirectory(),
               privately = folder.getChildFile ("Private/IMG_1.png");
    paint (photo, "the shop");
    save (job, job, {}, { photo });
    PicturesOfDocument::noteAsSaved (job);
    // The photos' folder moves to Shared, and a link takes its place. The bytes behind the link
    // are those that were saved, so nothing is told. Then the link is turned to Private, where a
    // file of the same name holds something else, and the real path of that one is told.
    ASSERT_TRUE (photos.moveFileTo (folder.getChildFile ("Shared")) && folder.getChildFile ("Shared").createSymbolicLink (photos, true));
    EXPECT_EQ (findThoseOfUser (job, photo, photo), juce::StringArray()) << "it is the same";
    paint (privately, "my child");
    ASSERT_TRUE (privately.getParentDirectory().createSymbolicLink (photos, true));
    EXPECT_EQ (findThoseOfUser (job, photo, photo), juce::StringArray (privately.getFullPathName()));

    // The folder's name has a line break, followed by text with the path of own. That is part of a
    // place and must not be taken for a note about the picture, even after noteAsSaved.
    save (sent, folder.getChildFile ("Offer\n*" + own.getFullPathName() + "/Sent.k3b"));
    PicturesOfDocument::noteAsSaved (sent);
    EXPECT_EQ (findThoseOfUser (sent, own, own), juce::StringArray (own.getFullPathName()));
}

// He saves a stranger's list among his own pictures, and clears the stranger's folder away; or has something else under that name one day.
TEST (PicturesOfDocument, OfTheUserNeverTakeThePlaceOfAStrangersUnsaid)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory);
    const auto sent = home.getChildFile ("Downloads/Sent/photo.png"), saved = home.getChildFile ("Pictures/Signs.k3b"),
               own = saved.getSiblingFile ("photo.png");

    // In the first round the list notes the sent picture, so reading it tells nothing. In the
    // second it was saved without any, so the picture is told once. Both ways must end alike when
    // the list is saved among the user's own pictures.
    for (const bool wasTold : { false, true })
    {
        const auto list = sent.getSiblingFile ("Signs.k3b");
        paint (sent, "photo");
        save (list, list, {}, wasTold ? std::vector<File>() : std::vector { sent });
        // The block ends the reading before the list is saved elsewhere. Its end is taken after
        // noteTold, as for a user who already knows what the list draws.
        const auto end = [&]
        {
            PicturesOfDocument pictures (list);
            PicturesOfDocument::find (sent.getFullPathName());
            EXPECT_EQ (pictures.getThoseOfUser().isEmpty(), ! wasTold);
            pictures.noteTold();
            return pictures.getEnd();
        }();
        save (saved, saved, end, { sent });
        PicturesOfDocument::noteAsSaved (saved);
        // Own has the name of the sent picture and lies beside the saved list, but with other
        // bytes. It must not be taken, neither while the sent one is there nor when it is missing:
        // find goes on giving the old path, and nothing is told. Only a new file at that old path
        // is told.
        paint (own, "me");
        EXPECT_EQ (findThoseOfUser (saved, sent, sent), juce::StringArray());
        ASSERT_TRUE (sent.deleteFile());
        EXPECT_EQ (findThoseOfUser (saved, sent, sent), juce::StringArray()) << "it is missing";
        paint (sent, wasTold ? "me" : "my child");
        EXPECT_EQ (findThoseOfUser (saved, sent, sent), juce::StringArray (sent.getFullPathName()));
    }

    EXPECT_TRUE (sent.getParentDirectory().deleteRecursively() && saved.deleteFile() && own.deleteFile());
}

// He takes a stranger's look as his default. After a restart it still isn't he who has chosen its picture.
TEST (PicturesOfDocument, OfAStrangerStayHisInDefaults)
{
    const auto folder = test::temporaryFolder(), list = folder.getChildFile ("Signs.k3b"), image = folder.getChildFile ("image.png");
    const Drawing look ({ image });
    juce::XmlElement defaults ("DefaultSettings");
    paint (image, "photo");
    save (list, list, {}, { image });
    EXPECT_EQ (findThoseOfUser (list, image, image), juce::StringArray());

    // Its drive is away for a session.
    for (const bool isThere : { true, false })
    {
        const auto away = folder.getChildFile ("away.png");
        ASSERT_TRUE (isThere || image.moveFileTo (away));
        defaults.deleteAllChildElements();
        PicturesOfDocument::storeThoseOfOthers (look, defaults);
        // Stands for the restart, where the picture in the defaults is noted as chosen like any
        // other. The stored elements were written before that, and reading them afterwards has to
        // undo it, or the passport further down would pass for the user's own work.
        PicturesOfDocument::noteChosen (image);
        PicturesOfDocument::readThoseOfOthers (defaults);
        ASSERT_TRUE (isThere || away.moveFileTo (image));
    }

    juce::OwnedArray<KvBatchItemDS> items;
    items.add (new KvBatchItemDS())->itemSettings = std::make_unique<Drawing> (look.pictures);
    EXPECT_EQ (PicturesOfDocument::findUntold (items), juce::StringArray());
    paint (image, "my passport");
    EXPECT_EQ (PicturesOfDocument::findUntold (items), juce::StringArray (image.getFullPathName()));
}

// All cards of a camera have one name, and so have their first pictures.
TEST (PicturesOfDocument, OfAnotherCardAreTold)
{
    const auto card = desktop::Folders::volumeRoots().getFirst().getChildFile ("EOS_DIGITAL"), photo = card.getChildFile ("DCIM/IMG_0001.png");
    const auto list = test::temporaryFolder().getChildFile ("Signs.k3b");
    ASSERT_TRUE (photo.create());
    paint (photo, "beach");
    save (list, list, {}, { photo });
    PicturesOfDocument::noteAsSaved (list);

    // The list was saved with "beach". The same bytes under the same path are not told, while
    // "office" under that path is. In both cases find gives the card's path, so only the telling
    // shows the difference.
    for (const auto& [picture, isTold] : { std::pair ("beach", false), { "office", true } })
    {
        paint (photo, picture);
        const PicturesOfDocument pictures (list);
        EXPECT_EQ (File (PicturesOfDocument::find (photo.getFullPathName())), photo);
        EXPECT_EQ (pictures.getThoseOfNewPlace().contains (photo.getFullPathName()), isTold) << picture;
    }

    card.deleteRecursively();
}

// It is exchanged while the list is open.
static void expectToldOfThoseOnOther (const File& place)
{
    test::NamedDrive stick (place);

    if (! stick.canBeMade)
        GTEST_SKIP() << "needs root";

    const auto list = test::temporaryFolder().getChildFile ("Signs.k3b");

    for (auto* name : { "DCIM/IMG_0001.png", "Logos/logo.png" })
    {
        const auto photo = stick.folder.getChildFile (name);
        juce::OwnedArray<KvBatchItemDS> items;
        items.add (new KvBatchItemDS())->itemSettings = std::make_unique<Drawing> (std::vector { photo });
        const auto isTold = [&] { return PicturesOfDocument::findExchanged (items).contains (photo.getFullPathName()); };

        // The picture is chosen as "beach" on the first stick. Another stick with the same picture
        // isn't told, nor is a new picture on the first stick. Both together, another stick and
        // other bytes, are told until noteChosen accepts them. The last exchange puts the first
        // stick back for the next name.
        paint (photo, "beach");
        PicturesOfDocument::noteChosen (photo);
        stick.exchange ("3333-CCCC");
        EXPECT_FALSE (isTold()) << "the same picture";
        stick.exchange (test::NamedDrive::first);
        paint (photo, "better beach");
        EXPECT_FALSE (isTold()) << "he has worked on it";

        stick.exchange();
        EXPECT_TRUE (isTold());
        PicturesOfDocument::noteChosen (photo);
        EXPECT_FALSE (isTold()) << "he has agreed";
        stick.exchange (test::NamedDrive::first);
    }

    // While the list is closed, or open without any stick
    const auto logo = stick.folder.getChildFile ("Logos/logo.png");
    juce::OwnedArray<KvBatchItemDS> items;
    items.add (new KvBatchItemDS())->itemSettings = std::make_unique<Drawing> (std::vector { logo });
    paint (logo, "logo");
    save (list, list, {}, { logo });
    PicturesOfDocument::noteAsSaved (list);

    // The logo is deleted once for each stick and painted only at the end of the first inner
    // round. So the first reading finds nothing and tells nothing, though the open list notices
    // the picture when it appears; the second reading finds it at once. On the first stick the new
    // bytes are the user's own work, and neither way tells them.
    for (const auto& [number, isTold] : { std::pair (test::NamedDrive::first, false), { test::NamedDrive::second, true } })
    {
        stick.exchange (number);
        ASSERT_TRUE (logo.deleteFile());

        for (const bool isThere : { false, true })
        {
            const PicturesOfDocument pictures (list);
            PicturesOfDocument::find (logo.getFullPathName());
            EXPECT_EQ (pictures.getThoseOfNewPlace().size(), isThere && isTold);

            if (! isThere)
            {
                paint (logo, "another logo");
                EXPECT_EQ (PicturesOfDocument::findExchanged (items).size(), isTold);
            }
        }
    }
}

// A camera's card, or the backup of a disk that is found by its place
TEST (PicturesOfDocument, AreToldWhenAnotherStickHasTheirNames)
{
    for (const auto& place : { desktop::Folders::volumeRoots().getFirst().getChildFile ("EOS_DIGITAL"), test::unusedOnOtherDrive() })
    {
        SCOPED_TRACE (place.getFullPathName());
        expectToldOfThoseOnOther (place);
    }
}

// A list that is saved while another stick has the name, or none, goes on to mean the first one's until the user knows better.
TEST (PicturesOfDocument, StayThoseOfTheirStickUntilTheUserIsToldOfOthers)
{
    test::NamedDrive stick ("PHOTOS");

    if (! stick.canBeMade)
        GTEST_SKIP() << "needs root";

    const auto list = test::temporaryFolder().getChildFile ("Signs.k3b"), logo = stick.folder.getChildFile ("Logos/logo.png");
    juce::OwnedArray<KvBatchItemDS> items;
    items.add (new KvBatchItemDS())->itemSettings = std::make_unique<Drawing> (std::vector { logo });
    const auto put = [&] (const char* number, const char* picture)
    {
        stick.exchange (number);
        paint (logo, picture);
    };
    const auto saveAs = [&] (const File& file, const juce::StringArray& end = {})
    {
        save (file, file, end, { logo });
        PicturesOfDocument::noteAsSaved (file);
    };
    // Opens the list, looks for the logo and counts what would be told. Only with isReading is the
    // user really told; otherwise the count leaves everything as it was, and can be repeated.
    const auto countTold = [&] (const File& file, bool isReading)
    {
        PicturesOfDocument pictures (file);
        PicturesOfDocument::find (logo.getFullPathName());
        const int told = pictures.getThoseOfNewPlace().size();

        if (isReading)
            pictures.noteTold();

        return told;
    };

    put (test::NamedDrive::first, "logo");
    saveAs (list);
    EXPECT_EQ (countTold (list, false), 0);

    put (test::NamedDrive::second, "another logo");
    // Saving while the second stick is in doesn't yet accept its logo: it is told on reading, and
    // also while the list is open. Only the reading with noteTold ends both.
    saveAs (list);
    EXPECT_EQ (countTold (list, false), 1) << "saved while it was in";
    EXPECT_EQ (PicturesOfDocument::findExchanged (items).size(), 1);
    EXPECT_EQ (countTold (list, true), 1);
    EXPECT_EQ (PicturesOfDocument::findExchanged (items).size(), 0) << "he was told";
    put (test::NamedDrive::first, "better logo");
    EXPECT_EQ (PicturesOfDocument::findExchanged (items).size(), 0) << "the right one is back";

    saveAs (list);
    ASSERT_TRUE (logo.deleteFile());
    auto end = PicturesOfDocument (list).getEnd();
    // Takes the lines on choices and editions out of the end, so that the copies below can't learn
    // from them which stick was meant.
    end.strings.removeIf ([] (auto& line) { return PicturesOfDocument::isChoice (line) || PicturesOfDocument::isEdition (line); });

    for (const auto& formerEnd : { end, juce::StringArray() })    // it was opened, or made just now
    {
        // The copy of the first round exists when the second begins, so getNonexistentSibling
        // gives another name: "Signs (2).k3b", then "Signs (3).k3b". Each copy is saved without
        // the logo being there, and must still mean the first stick's.
        const auto copy = list.getNonexistentSibling();    // saved while the stick is away
        ASSERT_TRUE (! logo.exists() || logo.deleteFile());
        saveAs (copy, formerEnd);
        put (test::NamedDrive::first, "best logo");
        EXPECT_EQ (countTold (copy, false), 0);
        put (test::NamedDrive::second, "another logo");
        EXPECT_EQ (countTold (copy, true), 1);
        saveAs (copy);
        EXPECT_EQ (countTold (copy, false), 0) << "he went on with it";
        // Puts the first stick back and reads the first list as a user who is told, so that the
        // next round doesn't begin with the second stick accepted. The count itself doesn't
        // matter.
        put (test::NamedDrive::first, "best logo");
        countTold (list, true);
    }
}

// He keeps a job's photos on another disk, and works on them there. Somebody who returns the job can have put a link there as well.
TEST (PicturesOfDocument, BehindLinksAreTheUsersWhereTheyLedWhenHeSaved)
{
    for (const auto* name : { "Job.k3b", "Lists/Job.k3b" })
        for (const bool isLink : { true, false })
        {
            SCOPED_TRACE (name + juce::String (isLink ? ", his own link" : ", a folder"));
            const auto root = test::temporaryFolder().getChildFile (juce::Uuid().toString());
            const auto list = root.getChildFile ("Job").getChildFile (name), photos = root.getChildFile ("Job/photos"),
                       photo = photos.getChildFile ("IMG_1.png"), disk = root.getChildFile ("Disk"), away = root.getChildFile ("Away"),
                       privately = root.getChildFile ("Private/IMG_1.png");
            juce::OwnedArray<KvBatchItemDS> items;
            items.add (new KvBatchItemDS())->itemSettings = std::make_unique<Drawing> (std::vector { photo });
            // Adds up both ways in which an open list asks: pictures he was never told of, and
            // pictures that were exchanged.
            const auto countAsked = [&]
            {
                return PicturesOfDocument::findUntold (items).size() + PicturesOfDocument::findExchanged (items).size();
            };

            ASSERT_TRUE (list.create() && disk.getChildFile ("photos").createDirectory());
            ASSERT_TRUE (isLink ? disk.getChildFile ("photos").createSymbolicLink (photos, true) : photos.createDirectory().wasOk());
            paint (photo, "the shop");
            paint (privately, "my child");
            save (list, list, {}, { photo });
            PicturesOfDocument::noteAsSaved (list);

            // The photo is changed after saving, which is his right. With his own link, moving the
            // disk leaves the link leading nowhere, and reading the list then must neither tell
            // anything nor forget where it led. With a plain folder, the disk is empty and its
            // move must change nothing.
            paint (photo, "the shop at night");
            ASSERT_TRUE (disk.moveFileTo (away));
            EXPECT_EQ (findThoseOfUser (list, photo, photo), juce::StringArray());
            ASSERT_TRUE (away.moveFileTo (disk));
            EXPECT_EQ (countAsked(), 0) << "its disk came later";
            EXPECT_EQ (findThoseOfUser (list, photo, photo), juce::StringArray());
            EXPECT_EQ (countAsked(), 0);

            // While the list is open; and it is saved so.
            ASSERT_TRUE (isLink || photos.moveFileTo (away));
            ASSERT_TRUE (privately.getParentDirectory().createSymbolicLink (photos, true));
            EXPECT_EQ (countAsked(), 1);

            // Saving while the link leads to Private isn't the user's consent. The private picture
            // is still told on the next reading, by its real path, and only then do the questions
            // end.
            save (list, list, {}, { photo });
            PicturesOfDocument::noteAsSaved (list);
            EXPECT_EQ (findThoseOfUser (list, photo, photo), juce::StringArray (privately.getFullPathName()));
            EXPECT_EQ (countAsked(), 0) << "he was told";
        }
}

// He works on his pictures, and puts others in their place in the copy of a job.
TEST (PicturesOfDocument, ThatTheUserHasChosenAreHisToChange)
{
    const auto job = test::temporaryFolder().getChildFile ("Job"), list = job.getChildFile ("Signs.k3b"), logo = job.getChildFile ("logo.png");
    paint (logo, "logo");
    save (list, list, {}, { logo });
    PicturesOfDocument::noteAsSaved (list);
    paint (logo, "better logo");
    EXPECT_EQ (findThoseOfUser (list, logo, logo), juce::StringArray());

    const auto next = job.getSiblingFile ("Next job"), other = next.getChildFile ("logo.png");
    ASSERT_TRUE (job.copyDirectoryTo (next));
    // The copied list still notes the logo by its path in Job. The file beside the copy now
    // differs both from what was saved, "logo", and from what lies in Job, "better logo".
    paint (other, "another's logo");

    {
        const auto copied = job.getSiblingFile ("Copied job");
        ASSERT_TRUE (job.copyDirectoryTo (copied));
        const PicturesOfDocument pictures (copied.getChildFile ("Signs.k3b"));
        EXPECT_EQ (File (PicturesOfDocument::find (logo.getFullPathName())), copied.getChildFile ("logo.png"));
        EXPECT_EQ (pictures.getThoseOfNewPlace(), juce::StringArray()) << "the better logo is in both";
    }

    // The same is to be seen when he has only taken the list along, so he is told once.
    for (const int times : { 1, 0 })
    {
        PicturesOfDocument pictures (next.getChildFile ("Signs.k3b"));
        EXPECT_EQ (File (PicturesOfDocument::find (logo.getFullPathName())), other);
        EXPECT_EQ (pictures.getThoseOfNewPlace().size(), times);
        EXPECT_EQ (pictures.getThoseOfUser(), juce::StringArray());
        pictures.noteTold();
    }

    // He saves it there, with the logo of this job, which is put away later.
    const auto saved = next.getChildFile ("More signs.k3b");
    // The list lies in Next job but notes the logo of Job, which is handed over as a former
    // folder. When that logo is put away, the one beside the list has the same name and could be
    // taken for it. It must not be: find keeps the path in Job, though nothing is there.
    save (saved, saved, { job.getFullPathName() }, { logo });
    PicturesOfDocument::noteAsSaved (saved);
    const auto archived = job.getSiblingFile ("archived.png");
    ASSERT_TRUE (logo.moveFileTo (archived));

    for (int i = 0; i < 2; ++i)
    {
        EXPECT_EQ (findThoseOfUser (saved, logo, logo), juce::StringArray()) << "another's logo";
        auto end = PicturesOfDocument (saved).getEnd();
        // Without the lines on choices, saving again can't simply hand them on. The second round
        // shows that the list still means the absent logo.
        end.strings.removeIf (PicturesOfDocument::isChoice);
        save (saved, saved, end, { logo });    // while his own is away
        PicturesOfDocument::noteAsSaved (saved);
    }

    ASSERT_TRUE (archived.moveFileTo (logo));

    // Earlier versions noted nothing but the folder.
    const auto old = job.getChildFile ("Old.k3b");
    juce::MemoryOutputStream contents;
    const auto folder = job.getFullPathName();
    // This older end is read from behind: the mark, before it the length as 4 bytes, and before
    // that the folder. For "/tmp/Job" that makes 8 + 4 + 4 = 16 bytes. The length counts UTF-8
    // bytes, not characters, or names beyond ASCII would be cut wrongly.
    contents.write (folder.toRawUTF8(), folder.getNumBytesAsUTF8());
    contents.writeIntBigEndian ((int) folder.getNumBytesAsUTF8());
    contents << "K3PL";
    ASSERT_TRUE (old.replaceWithData (contents.getData(), contents.getDataSize()));

    // With nothing but a folder noted, the logo is told at first. After noteAsSaved it is the
    // user's, and he may change it to "best logo" without being asked. A link in its place is
    // still told, as the bytes then come from another file.
    for (const bool isKnown : { false, true })
    {
        EXPECT_EQ (findThoseOfUser (old, logo, logo).isEmpty(), isKnown);
        PicturesOfDocument::noteAsSaved (old);
        paint (logo, "best logo");
    }

    const auto passport = job.getSiblingFile ("passport.png");
    paint (passport, "my passport");
    ASSERT_TRUE (logo.moveFileTo (archived) && passport.createSymbolicLink (logo, true));
    EXPECT_EQ (findThoseOfUser (old, logo, logo), juce::StringArray (passport.getFullPathName())) << "it came back with a link";
    ASSERT_TRUE (logo.deleteFile() && archived.moveFileTo (logo));

    // Somebody else's settings come to an item with his picture.
    const auto settings = job.getChildFile ("Wide.k3s");
    save (settings, settings);
    PicturesOfDocument pictures (settings);
    // The item had this picture before the settings came, so passOver has to come before relink.
    // Relinking would otherwise count the logo among the pictures that the settings brought.
    pictures.passOver (Drawing ({ logo }));
    PicturesOfDocument::relink (Drawing ({ logo }));
    EXPECT_EQ (pictures.getThoseOfUser(), juce::StringArray());
}

// He has renamed a job's folder while its list was open, and later begins the next job with a copy of it.
TEST (PicturesOfDocument, BesideACopiedListAreTakenThoughItsFolderWasRenamedBefore)
{
    const auto job = test::temporaryFolder().getChildFile ("Ben"), renamed = job.getSiblingFile ("Ben1"), next = job.getSiblingFile ("Cid");
    const auto photo = job.getChildFile ("photo.png"), list = renamed.getChildFile ("titles.k3b"), other = next.getChildFile ("photo.png");
    paint (photo, "Ben");
    save (job.getChildFile ("titles.k3b"), job.getChildFile ("titles.k3b"), {}, { photo });
    ASSERT_TRUE (job.moveFileTo (renamed));
    // The list names the photo by its path in Ben, which is gone, and no former end is handed
    // over. That Ben1 was Ben must therefore be known from elsewhere than formerEnd, or the photo
    // in Ben1 would not be found.
    save (list, list, {}, { photo });    // over the one that moved
    PicturesOfDocument::noteAsSaved (list);
    const auto find = [&] (const File& document)
    {
        const PicturesOfDocument pictures (document);
        const File found (PicturesOfDocument::find (photo.getFullPathName()));
        // In Ben1 the photo is the one that was saved, and nothing is told. In Cid the file beside
        // the list has other bytes: it is taken all the same, and told.
        EXPECT_EQ (pictures.getThoseOfNewPlace(), found == other ? juce::StringArray (other.getFullPathName()) : juce::StringArray());
        return found;
    };

    EXPECT_EQ (find (list), renamed.getChildFile ("photo.png"));
    ASSERT_TRUE (renamed.copyDirectoryTo (next));
    paint (other, "Cid, who is another");
    EXPECT_EQ (find (next.getChildFile ("titles.k3b")), other);
}

// The first ones are shown, and others could stand before what is his alone.
TEST (PicturesOfDocument, OfTheUserAreToldBeforeThoseThatCameWithTheList)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), list = home.getChildFile ("Downloads/Later/lists/Signs.k3b");
    const auto passport = desktop::Folders::volumeRoots().getFirst().getChildFile ("WORK/passport.png"), sent = home.getChildFile ("Job/1.png"),
               sentToo = home.getChildFile ("Job/2.png"), beside = list.getSiblingFile ("1.png"),
               deleted = home.getChildFile (".local/share/Trash/files/me.png"),
               along = home.getChildFile ("Downloads/Later/media/1.png"), scan = home.getChildFile ("Downloads/Scan.png");
    save (list, list);

    for (const auto& picture : { passport, sent, sentToo, beside, deleted, along, scan })
        paint (picture, picture.getFullPathName().toRawUTF8());

    const PicturesOfDocument pictures (list);

    // They are looked for in an order that differs from the one expected: the system's file and
    // the one beside the list come first here, but last among the 8 told, at 7 and 6. The
    // passport, the deleted picture and the scan belong within the first four.
    for (const auto& picture : { File ("/etc/hostname"), beside, deleted, sent, sentToo, passport, along, scan })
        PicturesOfDocument::find (picture.getFullPathName());

    const auto told = pictures.getThoseOfUser();

    for (const auto& own : { passport, deleted, scan })
        EXPECT_LT (told.indexOf (own.getFullPathName()), 4) << own.getFullPathName();

    EXPECT_EQ (told[6], beside.getFullPathName());
    EXPECT_EQ (told[7], "/etc/hostname");

    // Whole folders are removed here. For the list it is its folder that stands in the row, so
    // that Downloads/Later goes, with both lists and media.
    for (const auto& made : { passport, sent, list.getParentDirectory(), deleted, scan })
        EXPECT_TRUE (made.getParentDirectory().deleteRecursively());
}

// What he has packed shows his pictures, wherever it lies.
TEST (PicturesOfDocument, OfTheUserAreToldThoughTheyAreInPackages)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), list = home.getChildFile ("Downloads/Later/Signs.k3b");
    const auto library = Utilities::getCatalogLocation().getChildFile ("Patterns");
    const auto own = library.getChildFile ("My/Anna.tzPattern"), packed = home.getChildFile ("Pictures/Anna.tzPattern"),
               standard = library.getChildFile ("Standard/Dots.tzPattern");
    save (list, list);

    // A package of his own is told whether it lies in the library or among his pictures; one from
    // the library's Standard folder isn't. What is told is the path of the package and not
    // "source.png", the name within it. Relinking leaves the fill with the package it had.
    for (const auto& [drawn, isOfUser] : { std::pair (own, true), { packed, true }, { standard, false } })
    {
        paint (drawn, "pattern");
        const auto effect = Effect::getEffectByName ("Pattern Fill");
        const auto fill = *Fill::of (effect.get());
        fill.set (drawn.getFullPathName(), "source.png");

        const PicturesOfDocument pictures (list);
        PicturesOfDocument::relink ({ effect.get() });
        EXPECT_EQ (pictures.getThoseOfUser(), isOfUser ? juce::StringArray (drawn.getFullPathName()) : juce::StringArray());
        EXPECT_EQ (fill.getFile(), drawn);
        EXPECT_TRUE (drawn.deleteFile());
    }

    EXPECT_TRUE (list.getParentDirectory().deleteRecursively());
}

TEST (PicturesOfDocument, AreFoundWhereTheListWasOpenedBeforeItWasSavedElsewhere)
{
    const auto root = test::temporaryFolder();
    const auto job = root.getChildFile ("Backup/Job"), list = root.getChildFile ("Documents/Signs.k3b");
    const auto paper = job.getChildFile ("Paper.png"), wall = root.getChildFile ("Pictures/Wall.png");
    paint (paper, "paper");
    paint (wall, "wall");
    // The end names two former places: the backup of the job and its folder on the first machine.
    // What was beside the list in one of them may be looked for in the other.
    save (list, list, { job.getFullPathName(), "/home/another/Job" }, { paper, wall });
    const PicturesOfDocument pictures (list);
    const auto find = [] (const File& named) { return File (PicturesOfDocument::find (named.getFullPathName())); };

    // An item that was left out there names it as on the first machine.
    EXPECT_EQ (find (File ("/home/another/Job/Paper.png")), paper);

    // The drive with the backup is away, and the picture lies where it always lay.
    EXPECT_EQ (find (root.getChildFile ("Backup/Pictures/Wall.png")), wall);

    // The job before had one of the same name.
    const auto deleted = list.getSiblingFile ("Paper.png");
    // A path in the list's present folder isn't looked for in former ones. Backup/Job has a
    // Paper.png too, but taking it would show a picture of another job in place of a missing one.
    EXPECT_EQ (find (deleted), deleted);
}

// A document that the user chooses for an overlay brings opacities of its own. In another folder it is the same, with his.
TEST (PicturesOfDocument, ThatHaveMovedLeaveTheirEffectsAsTheyAre)
{
    const auto before = test::temporaryFolder().getChildFile ("Frame.psd"), now = before.getSiblingFile ("Moved.psd");
    std::vector<LayerData> layers;

    for (int i = 0; i < 6; ++i)
        layers.push_back (test::plainLayer ({ 2, 2 }, 0xff808080));

    ASSERT_TRUE (PSDWriter().exportImage (*test::document (2, 2, std::move (layers)), before) && before.copyFileTo (now));
    const auto effect = Effect::getEffectByName ("Tz_Overlay");
    auto &path = *effect->getAttributeAt (0), &glass = *effect->getAttributeAt (4);
    // Choosing the document fills in its opacity, 100, which the user then sets to 40. The order
    // matters: the 40 has to be there before changeIn, so that the check can tell his value from
    // the document's.
    path.SetValue (before.getFullPathName());
    EXPECT_EQ (glass.value.x, 100);
    glass.SetValue ({ true, 40 });

    // The function gives the new path for the old one, and changeIn returns true as there was
    // something to change. Only the path may differ afterwards; a reload that set the opacity
    // again would bring back 100.
    EXPECT_TRUE (PicturesOfDocument::changeIn (*effect, [&] (auto&) { return now.getFullPathName(); }));
    EXPECT_EQ (path.value.text, now.getFullPathName());
    EXPECT_EQ (glass.value.x, 40);
}
