#include <korvane3/data/records/PicturesOfDocument.h>
#include <testkit/TestKit.h>

using juce::File;

// They are copied after the list, or belong to an item whose product isn't installed yet.
TEST (PicturesOfDocument, AreFoundThoughTheListWasSavedInItsNewPlaceBefore)
{
    const auto former = test::temporaryFolder().getChildFile ("Job"), now = former.getSiblingFile ("New machine/Job");
    const auto name = juce::String::fromUTF8 ("Gr\xc3\xbcn.png"), fromMac = juce::String::fromUTF8 ("Gru\xcc\x88n.png");
    const auto list = now.getChildFile ("Lists/Signs.k3b"), picture = former.getChildFile ("Pictures").getChildFile (name);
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

    const auto copied = now.getChildFile ("Pictures").getChildFile (name);

    for (const auto& copy : { copied.getSiblingFile (fromMac), copied })
    {
        ASSERT_TRUE (copy.create());
        EXPECT_EQ (findPicture(), copy);
    }

    ASSERT_TRUE (picture.create());    // the first one is there again
    EXPECT_EQ (findPicture(), picture);
}
