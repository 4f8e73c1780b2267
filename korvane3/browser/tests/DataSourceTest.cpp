/*
 * Checks what a data source tells of the model's items, by row and column title, and how clicks on
 * an item's sound switches change its choice. The items go into the shared model first, and the
 * source reads them from there.
 */
#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/data/tests/TestLine.h>
#include <testkit/TestKit.h>

struct SoundItem : TestProductData
{
    int tracks = 2, choice = 1;

    int getNumberOfSounds() const override    { return tracks; }
    int getSoundChoice() const override       { return choice; }
    void setSoundChoice (int c) override      { choice = c; }
};

TEST (ThumbnailViewDataSource, ShowsItemsAndTheirSounds)
{
    auto& model = *KvDataModel::getInstance();
    auto items = std::make_unique<KvBatchItems>();
    items->add (makeItem ("silent"));
    items->add (makeItem ("loud"))->productData = std::make_unique<SoundItem>();
    // Moving the `unique_ptr` below hands over the list without moving its items, so this
    // reference stays good until they are released.
    auto& sounds = dynamic_cast<SoundItem&> (*(*items)[1]->productData);
    model.setPlayItemsList (std::move (items));

    KvThumbnailViewDataSource source;
    EXPECT_EQ (source.getDataForItem (0), nullptr);    // nothing before it was counted
    ASSERT_EQ (source.getNumOfItems(), 2);

    juce::StringArray texts;
    // A column for which the item has no text still gets an empty entry, so texts and titles keep
    // the same index.
    ASSERT_TRUE (source.getDataForRow (0, texts, { "Source Resolution", "", "File Name", "Artist(s)", "Disc ID" }));
    EXPECT_EQ (texts, juce::StringArray ("720 x 486", "", "silent", "", "Disc 3"));
    EXPECT_FALSE (source.getDataForRow (2, texts, { "File Name" }));
    EXPECT_EQ (source.getFolderItemName (0), "");

    struct Click { int tracks, before, clicked, after; };

    // Switches count from 0. Clicking switch 1 turns choice 1 into 2, and a second click turns 2
    // into 3. With a single track, switch 1 does nothing.
    for (const auto& c : { Click { 2, 1, 1, 2 }, Click { 2, 2, 1, 3 }, Click { 2, 3, 0, 1 }, Click { 1, 1, 0, 3 }, Click { 1, 3, 1, 3 },
                           Click { 0, 3, 0, 3 } })
    {
        sounds.tracks = c.tracks;
        sounds.choice = c.before;
        EXPECT_EQ (sounds.getSwitches ("Noisewell").size(), (size_t) c.tracks);
        // The result tells whether the choice has changed.
        EXPECT_EQ (sounds.useSwitch ("Noisewell", c.clicked), c.before != c.after);
        EXPECT_EQ (sounds.choice, c.after);
    }

    // The model is shared by all tests, so the list must not stay in it.
    model.releaseItems();
}
