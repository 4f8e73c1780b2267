// Training videos, from the maker's server through the real updates manager into the browser.
#include "../updates/Publisher.h"
#include "Roads.h"
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/products/training/TrainingUpdates.h>
#include <platform/desktop/Programs.h>

using juce::String;

TEST_F (Roads, ListTrainingVideosOnceHoweverOftenTheyAreUpdated)
{
    window().setSize (1200, 800);
    Publisher maker;

    // Puts both trainings and their signed list on the server. Just the version of Masks can be
    // chosen; Titles stays at 1, so a second call with "2" makes an update for one of the two.
    const auto publish = [&] (const String& versionOfMasks)
    {
        String items;

        for (const auto& [id, software, version] : { std::tuple<String, String, String> { "Masks", "Framelark", versionOfMasks },
                                                     { "Titles", "Slides", "1" } })
        {
            // Each package also holds a second item of another type, which must not get into the
            // browser. The title contains the version, so the catalog shows which take was
            // installed.
            maker.put (maker.contents (id).getChildFile (id + "_TzT.xml"),
                       "<browser><content id='" + id + "' type1='16' title='All about " + id + ", take " + version + "' Version='" + version
                           + "' softwareUsed='" + software
                         + "' productUsed='Swoopets' Url1='" + maker.servers.address ("/" + id)
                         + "'/><content id='Smuggled' type1='1'/></browser>");
            items << "<item itemType='3' displayName='" << id << "' version='" << version << "'"
                  << maker.archive (id, "<item operation='2' name='" + id + "_TzT.xml' srcLocation='13' destLocation='13'/>", 13) << "/>";
        }

        maker.list ("Training.xml", items, desktop::SignedList::trainings);
    };

    // Runs a scan to its end with the given answers. It is over only when neither the thread nor
    // the separate updates program is running, and the answers have to stay in place until then.
    const auto update = [] (std::vector<test::ModalAnswers::Answer> answers)
    {
        const test::ModalAnswers user (std::move (answers));
        auto& updates = *TzTrainingUpdates::getInstance();
        KvStateManager::getInstance()->internetReachable = true;
        updates.PerformTzScanAndInstall();
        EXPECT_TRUE (test::pumpUntil ([&] { return ! updates.GetIsThreadIsRunning()
                                             && ! desktop::Programs::isRunning (desktop::Program::updates); }, 300000));
    };

    // The IDs are sorted, so the result doesn't depend on the order in which the browser shows
    // them. A training that was installed twice would appear twice.
    const auto listed = []
    {
        juce::StringArray ids;
        auto& items = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();

        for (int i = 0; i < items.getNumOfItems(); ++i)
            ids.add (items.getDataForItem (i)->productData->getItemID());

        ids.sort (false);
        return ids.joinIntoString (" ");
    };

    update ({ test::saying ("problem retrieving data") });    // the server has no list

    publish ("1");
    update ({});
    ASSERT_EQ (listed(), "Masks Titles");
    EXPECT_EQ (KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getDataForItem (0)->productData->productType, kTzTraining)
        << "or a double click opens no page";
    // The list hasn't changed since the last scan, so no dialog may come up. That is why no answer
    // is given.
    update ({});
    publish ("2");
    update ({ test::saying ("have been updated", "OK", "trainings-updated") });
    EXPECT_EQ (listed(), "Masks Titles");
    // The names of the packages themselves are left out. One row for each training remains, and
    // Masks has its new title instead of a second row.
    EXPECT_EQ (KorvaneDB::textsOf ("SELECT qff_file_name FROM Tz_Download_Contents WHERE qff_file_name NOT LIKE '%.tzd' ORDER BY 1")
                   .joinIntoString ("; "),
               "All about Masks, take 2; All about Titles, take 1");
    EXPECT_FALSE (UpdateFiles::trainings().exists());

    test::picture (window(), "trainings");
    auto* filters = findRow (*KvDataModel::getInstance()->getRootItem(), "TzTraining")->getSubItem (2)->getItemComponent();
    auto* software = test::find<juce::ComboBox> (*filters);
    // The two trainings name two programs, Framelark and Slides, and the box has one entry more.
    ASSERT_EQ (software->getNumItems(), 3);
    // The notification is sent at once, so the browser is already filtered when the next line
    // reads it.
    software->setText ("Slides", juce::sendNotificationSync);
    EXPECT_EQ (listed(), "Titles");
}
