#include <korvane3/data/records/PicturesOfDocument.h>
#include <testkit/TestKit.h>

using juce::File;

// They are copied after the list, or belong to an item whose product isn't installed yet.
TEST (PicturesOfDocument, AreFoundThoughTheListWasSavedInItsNewPlaceBefore)
{
    const auto former = test::temporaryFolder().getChildFile ("Job"), now = former.getSiblingFile ("New machine/Job");
    const auto list = now.getChildFile ("Lists/Signs.k3b"), picture = former.getChildFile ("Pictures/Paper.png");
    const auto save = [&] (const File& document)
    {
        juce::MemoryOutputStream contents;
        contents << "List";
        EXPECT_TRUE (PicturesOfDocument::notePlace (contents, document));
        EXPECT_TRUE (document.create() && document.replaceWithData (contents.getData(), contents.getDataSize()));
    };
    const auto findPicture = [&]
    {
        const PicturesOfDocument pictures (list);
        return File (PicturesOfDocument::find (picture.getFullPathName()));
    };

    save (former.getChildFile ("Lists/Signs.k3b"));
    ASSERT_TRUE (now.getParentDirectory().createDirectory() && former.moveFileTo (now));

    for (int i = 0; i < 2; ++i)
    {
        save (list);
        EXPECT_EQ (findPicture(), picture);
    }

    const auto copied = now.getChildFile ("Pictures/Paper.png");
    ASSERT_TRUE (copied.create());
    EXPECT_EQ (findPicture(), copied);

    ASSERT_TRUE (picture.create());    // the first one is there again
    EXPECT_EQ (findPicture(), picture);
}

TEST (PicturesOfDocument, AreFoundWhereTheListWasOpenedBeforeItWasSavedElsewhere)
{
    const auto root = test::temporaryFolder();
    const auto job = root.getChildFile ("Backup/Job"), list = root.getChildFile ("Documents/Signs.k3b");
    const juce::StringArray former { job.getFullPathName(), "/home/another/Job" };
    juce::MemoryOutputStream contents;
    EXPECT_TRUE (PicturesOfDocument::notePlace (contents, list, former));
    EXPECT_TRUE (list.create() && list.replaceWithData (contents.getData(), contents.getDataSize()));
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
}
