// Into the folder of shared fonts, where one is looked at and rated, and out again.
#include "Roads.h"
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/downloads/community/SharedPresetPreview.h>
#include <korvane3/frame/KvItemPreview.h>
#include <testkit/Dialogs.h>
#include <typeshelf/tests/Servers.h>

using CommunityRoads = WithServers<Roads>;

TEST_F (CommunityRoads, ShowAndRateASharedFontAboveItsBrowser)
{
    constexpr auto volume = "V002: Gala";
    window().setSize (1200, 800);
    // The product id is worked out from the volume's name, so the preset belongs to the very
    // volume that is chosen below. Its owner is somebody other than the one who signs in.
    servers.community.addPreset ({ .uniqueId = "shared", .name = "Ember", .productId = PresetUtilities::getCommunityProductId (volume),
                                   .bytes = "font", .owner = "ann@example.org" });
    signIn ("bob@example.org");
    ASSERT_NE (choose (*KvDataModel::getInstance()->getRootItem(), volume), nullptr);
    auto& page = *KvGuiManager::GetCurrentBrowserUI();

    for (int i = 0; i < page.getItemPreview()->getNumOfItems(); ++i)
        if (auto& item = *page.getItemPreview()->getDataForItem (i); item.productData->itemId == "Community Fonts")
        {
            // The loop ends right here, because the item is a reference into the list that is
            // being walked, and opening it may replace that list.
            KvDataModel::getInstance()->getCurrentFacade()->openItem (item);
            break;
        }

    auto* browser = test::find<BaseController> (page);
    ASSERT_NE (browser, nullptr);
    ASSERT_TRUE (until ([&] { return browser->find ("shared") != nullptr; }));
    browser->DownloadPreviewImage ("shared");

    auto& preview = *test::find<TzImagePreviewComp> (page);
    EXPECT_EQ (named<juce::Button> (preview, "Download Preset Button").getTooltip(), "Download Font");
    test::picture (window(), "community-fonts");
    auto& stars = *test::find<RUiRatingComponent> (preview);
    // The callback is called directly, in place of a click on a star. The rating is a fractional
    // number that may arrive later, so the test waits until it passes a limit just below 4.
    stars.onRated (4);
    EXPECT_TRUE (until ([&] { return stars.GetRatingValue() > 3.9; }));

    browser->goBack (1);
    EXPECT_TRUE (until ([&] { return test::find<BaseController> (page) == nullptr; }));
}

TEST_F (CommunityRoads, TheProgramEndsDuringAnUploadOnlyWhenTheUserWantsThat)
{
    const auto font = folder.getChildFile ("Gold.tzfont");
    ASSERT_TRUE (font.replaceWithText ("font"));
    signIn ("ann@example.org");
    // The fault has to be set before the upload starts, so that the upload is still unfinished in
    // both rounds below.
    servers.setFault ("/", { .holdAt = 0 });
    ASSERT_TRUE (UploadManager::GetInstance().StartUpload ({ .file = font, .presetName = "Gold", .uniqueId = "gold" },
                                                           [] (auto&, auto&) { return true; }, [] (auto&) {}));

    // "No" comes first, since "Yes" ends the program: the count of ends goes from 0 to 1 during
    // one and the same upload.
    for (const bool wantsThat : { false, true })
    {
        const test::ModalAnswers answers ({ test::saying ("still being uploaded", wantsThat ? "Yes" : "No") });
        send (Event::closeMainWindow);
        EXPECT_EQ (ends, wantsThat ? 1 : 0);
    }
}
