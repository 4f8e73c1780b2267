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
