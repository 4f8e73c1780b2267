#include <korvane3/data/records/PicturesOfDocument.h>
#include <kit/ProgramFolders.h>
#include <motionstage/packages/Fill.h>
#include <platform/desktop/Folders.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/tests/Documents.h>
#include <testkit/TestKit.h>

using juce::File;

static void save (const File& list, const File& savedAs, const juce::StringArray& formerFolders = {})
{
    juce::MemoryOutputStream contents;
    contents << "List";
    EXPECT_TRUE (PicturesOfDocument::notePlace (contents, savedAs, formerFolders));
    EXPECT_TRUE (list.create() && list.replaceWithData (contents.getData(), contents.getDataSize()));
}

// They are copied after the list, or belong to an item whose product isn't installed yet.
TEST (PicturesOfDocument, AreFoundThoughTheListWasSavedInItsNewPlaceBefore)
{
    const auto former = test::temporaryFolder().getChildFile ("Job"), now = former.getSiblingFile ("New machine/Job");
    const auto name = juce::String::fromUTF8 ("Gr\xc3\xbcn.png"), fromMac = juce::String::fromUTF8 ("Gru\xcc\x88n.png");
    const auto list = now.getChildFile ("Lists/Signs.k3b"), picture = former.getChildFile ("Pictures").getChildFile (name);
    const auto findPicture = [&]
    {
        const PicturesOfDocument pictures (list);
        return File (PicturesOfDocument::find (picture.getFullPathName()));
    };

    const auto before = former.getChildFile ("Lists/Signs.k3b");
    save (before, before);
    ASSERT_TRUE (now.getParentDirectory().createDirectory() && former.moveFileTo (now));

    for (int i = 0; i < 2; ++i)
    {
        save (list, list);
        EXPECT_EQ (findPicture(), picture);
    }

    const auto copied = now.getChildFile ("Pictures").getChildFile (name);

    for (const auto& copy : { copied.getSiblingFile (fromMac), copied })
    {
        ASSERT_TRUE (copy.create());
        EXPECT_EQ (findPicture(), copy);
    }

    ASSERT_TRUE (picture.create());    // the first one is there again
    EXPECT_EQ (findPicture(), picture);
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

    for (int i = 0; i < 20000; ++i)
        PicturesOfDocument::find (former.getChildFile (juce::String::fromUTF8 ("Gr\xc3\xbcn ") + juce::String (i)).getFullPathName());

    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 20);
    EXPECT_EQ (PicturesOfDocument::find (there.getFullPathName()), there.getFullPathName());
    EXPECT_EQ (PicturesOfDocument::find (former.getChildFile ("logo.png").getFullPathName()), there.getFullPathName()) << "it came along";
}

// Whoever sends a list can name any picture of the user's, and say that it was saved where he will open it. What came along with it is no
// secret of his.
TEST (PicturesOfDocument, OfTheUserAreToldUntilHeKnowsThatTheListDrawsThem)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), stick = desktop::Folders::volumeRoots().getFirst();
    const auto documents = File::getSpecialLocation (File::userDocumentsDirectory);

    for (const auto& [own, list] : { std::pair (home.getChildFile ("Pictures/me.png"), home.getChildFile ("Downloads/Offer/Signs.k3b")),
                                     { stick.getChildFile ("ONE/me.png"), stick.getChildFile ("OTHER/Offer/Signs.k3b") },
                                     { documents.getChildFile ("Passports/me.png"), documents.getChildFile ("Offer/Signs.k3b") },
                                     { home.getChildFile ("Jobs/Film/me.png"), home.getChildFile ("Jobs/Offer/Signs.k3b") },
                                     { home.getChildFile ("Downloads/me.png"), home.getChildFile ("Downloads/Signs.k3b") },
                                     { home.getChildFile ("Pictures/me.png"), home.getChildFile ("Signs.k3b") },
                                     { home.getChildFile (".cache/mail/me.png"), home.getChildFile (".cache/mail/Signs.k3b") },
                                     { stick.getChildFile ("ONE/Passports/me.png"), stick.getChildFile ("ONE/Signs.k3b") } })
    {
        const auto logo = list.getSiblingFile ("Offer/logo.png");
        const bool hasOwnFolder = list.getParentDirectory().getFileName() == "Offer";
        ASSERT_TRUE (own.create() && logo.create());

        for (const auto& savedAs : { list, File ("/home/somebody" + list.getFullPathName()) })
        {
            const auto findThoseOfUser = [&, own = own, list = list] (const File& document)
            {
                const PicturesOfDocument pictures (document);
                PicturesOfDocument::find ("/usr/bin/env");    // everybody has it
                PicturesOfDocument::find (savedAs.getSiblingFile (own.getRelativePathFrom (list.getParentDirectory())).getFullPathName());

                if (hasOwnFolder)
                    PicturesOfDocument::find (savedAs.getSiblingFile ("Offer/logo.png").getFullPathName());

                return pictures.getThoseOfUser();
            };

            save (list, savedAs);    // the second one comes in the place of the first
            EXPECT_EQ (findThoseOfUser (list), juce::StringArray (own.getFullPathName()));
            PicturesOfDocument::noteAsKnown (list);
            EXPECT_EQ (findThoseOfUser (list), juce::StringArray());

            const auto copy = list.getSiblingFile ("Signs for Anna.k3b");
            EXPECT_TRUE (list.copyFileTo (copy) && findThoseOfUser (copy).isEmpty() && copy.deleteFile());
        }

        EXPECT_TRUE (own.deleteFile() && list.deleteFile() && logo.getParentDirectory().deleteRecursively());
    }
}

// A drive wakes up, or he scans something to that name. And what he has packed shows his pictures, wherever it lies.
TEST (PicturesOfDocument, OfTheUserAreToldThoughTheyComeLaterOrAreInPackages)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), list = home.getChildFile ("Downloads/Later/Signs.k3b");
    const auto library = Utilities::getCatalogLocation().getChildFile ("Patterns");
    const auto own = library.getChildFile ("My/Anna.tzPattern"), packed = home.getChildFile ("Pictures/Anna.tzPattern"),
               standard = library.getChildFile ("Standard/Dots.tzPattern"), missing = home.getChildFile ("Pictures/scan.png");
    save (list, list);
    ASSERT_TRUE (own.create() && packed.create() && standard.create());

    for (const auto& [drawn, isOfUser] : { std::pair (own, true), { packed, true }, { standard, false }, { missing, true },
                                           { File ("/home/somebody/Pictures/logo.png"), false } })
    {
        const auto effect = Effect::getEffectByName ("Pattern Fill");
        const auto fill = *Fill::of (effect.get());
        const bool isPackage = Fill::isPackage (drawn.getFullPathName());
        fill.set ((isPackage ? drawn : drawn.getParentDirectory()).getFullPathName(), isPackage ? "source.png" : drawn.getFileName());

        const PicturesOfDocument pictures (list);
        PicturesOfDocument::relink ({ effect.get() });
        EXPECT_EQ (pictures.getThoseOfUser(), isOfUser ? juce::StringArray (drawn.getFullPathName()) : juce::StringArray());
        EXPECT_EQ (fill.getFile(), drawn);
    }

    // The first ones are shown, and others could stand before what is really there, or what is his alone.
    const auto onDrive = desktop::Folders::volumeRoots().getFirst().getChildFile ("WORK/passport.png");
    ASSERT_TRUE (onDrive.create());

    const auto sent = home.getChildFile ("Job/1.png"), sentToo = home.getChildFile ("Job/2.png");
    ASSERT_TRUE (sent.create() && sentToo.create());
    const auto namesOf = [] (auto... files) { return juce::StringArray { files.getFullPathName()... }; };

    for (const auto& [drawn, told] : { std::pair (namesOf (home.getChildFile ("Pictures/0.png"), packed),
                                                  namesOf (packed, home.getChildFile ("Pictures/0.png"))),
                                       { namesOf (File ("/etc/hostname"), onDrive), namesOf (onDrive, File ("/etc/hostname")) },
                                       { namesOf (sent, sentToo, onDrive), namesOf (sent, onDrive, sentToo) } })
    {
        const PicturesOfDocument pictures (list);

        for (const auto& picture : drawn)
            PicturesOfDocument::find (picture);

        EXPECT_EQ (pictures.getThoseOfUser(), told);
    }


    for (const auto& made : { onDrive, sent, list })
        EXPECT_TRUE (made.getParentDirectory().deleteRecursively());

    EXPECT_TRUE (own.deleteFile() && packed.deleteFile() && standard.deleteFile());
}

// He saves a stranger's list among his own pictures, and clears the stranger's folder away.
TEST (PicturesOfDocument, OfTheUserAreToldWhenTheyTakeThePlaceOfAStrangers)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), job = home.getChildFile ("Downloads/Sent"),
               saved = home.getChildFile ("Pictures/Signs.k3b");
    const auto sent = job.getChildFile ("photo.png"), own = saved.getSiblingFile ("photo.png"), logo = saved.getSiblingFile ("Job/logo.png");
    save (job.getChildFile ("Signs.k3b"), job.getChildFile ("Signs.k3b"));
    ASSERT_TRUE (sent.create());
    {
        const PicturesOfDocument pictures (job.getChildFile ("Signs.k3b"));
        PicturesOfDocument::find (sent.getFullPathName());
        pictures.noteMissing();
        EXPECT_EQ (pictures.getThoseOfUser(), juce::StringArray()) << "it came along";
    }

    save (saved, saved, { job.getFullPathName() });
    PicturesOfDocument::noteAsKnown (saved);
    ASSERT_TRUE (job.deleteRecursively() && own.create() && logo.create());

    for (const bool isTold : { false, true })
    {
        const PicturesOfDocument pictures (saved);

        for (const auto& named : { sent, job.getChildFile ("Job/logo.png") })    // the second one has always been his
            PicturesOfDocument::find (named.getFullPathName());

        EXPECT_EQ (pictures.getThoseOfUser(), isTold ? juce::StringArray() : juce::StringArray (own.getFullPathName()));
        PicturesOfDocument::noteTold (own.getFullPathName());
    }

    EXPECT_TRUE (saved.deleteFile() && own.deleteFile() && logo.getParentDirectory().deleteRecursively());
}

TEST (PicturesOfDocument, AreFoundWhereTheListWasOpenedBeforeItWasSavedElsewhere)
{
    const auto root = test::temporaryFolder();
    const auto job = root.getChildFile ("Backup/Job"), list = root.getChildFile ("Documents/Signs.k3b");
    const juce::StringArray former { job.getFullPathName(), "/home/another/Job" };
    save (list, list, former);
    const PicturesOfDocument pictures (list);
    const auto find = [] (const File& named) { return File (PicturesOfDocument::find (named.getFullPathName())); };

    // An item that was left out there names it as on the first machine.
    const auto paper = job.getChildFile ("Paper.png");
    ASSERT_TRUE (paper.create());
    EXPECT_EQ (find (File ("/home/another/Job/Paper.png")), paper);

    // The drive with the backup is away, and the picture lies where it always lay.
    const auto wall = root.getChildFile ("Pictures/Wall.png");
    ASSERT_TRUE (wall.create());
    EXPECT_EQ (find (root.getChildFile ("Backup/Pictures/Wall.png")), wall);

    // The job before had one of the same name.
    const auto deleted = list.getSiblingFile ("Paper.png");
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
    path.SetValue (before.getFullPathName());
    EXPECT_EQ (glass.value.x, 100);
    glass.SetValue ({ true, 40 });

    EXPECT_TRUE (PicturesOfDocument::changeIn (*effect, [&] (auto&) { return now.getFullPathName(); }));
    EXPECT_EQ (path.value.text, now.getFullPathName());
    EXPECT_EQ (glass.value.x, 40);
}
