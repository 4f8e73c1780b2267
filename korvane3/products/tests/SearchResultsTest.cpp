/*
 * Checks that a user's own lists treat an item as the line it comes from does: real demo items are
 * fetched with list(), then the kMyLists facade is asked for the cell, or for the player that must
 * repeat a transition.
 */
#include "LineRoad.h"
#include <korvane3/products/loops/LoopCell.h>
#include <korvane3/products/search/SearchResults.h>
#include <kit/ProductNumbers.h>

using UserLists = LineRoad;

TEST_F (UserLists, ShowEachItemAsItsLineDoes)
{
    auto& factory = *KvFacadeFactory::getInstance();
    auto& lists = *factory.getFacadeByType (kMyLists);
    const auto clips = list (*factory.getFacadeByType (kLayerbench), "Layerbench Demo", "1");
    KvDataModel::getInstance()->choose ({ .category = "Calm" });
    const auto songs = list (*factory.getFacadeByType (kStrumvault), "Strumvault Demo", "2");
    // Both lists must hold something before getFirst() is dereferenced below, so an empty one ends
    // the test here.
    ASSERT_GT (clips->size(), 0);
    ASSERT_GT (songs->size(), 0);

    EXPECT_NE (dynamic_cast<LoopCell*> (lists.newCell (*clips->getFirst()).get()), nullptr);
    EXPECT_NE (dynamic_cast<KvMyListsThumbnailCell*> (lists.newCell (*songs->getFirst()).get()), nullptr);
}

TEST_F (UserLists, RepeatTransitions)
{
    auto& factory = *KvFacadeFactory::getInstance();
    KvDataModel::getInstance()->choose ({ .category = "HD" });
    const auto clips = list (*factory.getFacadeByType (kSlidewisps), "Slidewisps Demo", "1");
    ASSERT_GT (clips->size(), 0);

    // It only has to outlive the playing, which is why stop() comes before the end of the test.
    juce::Component cell;
    auto& player = dynamic_cast<KvThumbnailViewport&> (*factory.getFacadeByType (kMyLists)->getBrowserUI()->getItemPreview()).inPlacePlayer;
    ASSERT_TRUE (player.play (*clips->getFirst(), cell, { 0, 0, 100, 60 }));
    EXPECT_TRUE (test::find<QTMovieComponent> (player)->isLooping());
    player.stop();
}
