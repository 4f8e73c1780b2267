#include "Servers.h"
#include <linkpipe/queue/DownloadedFile.h>
#include <typeshelf/queue/DownloadsPanel.h>
#include <csignal>
#include <fstream>

using juce::File;
using juce::String;

struct Queue : Servers
{
    // Brings the named tab to the front as a side effect, since only the current tab's content can
    // be fetched. An unknown name gives index -1 and leaves no content to dereference, and a tab
    // that holds something else makes the cast throw.
    DownloadTable& table (const String& name)
    {
        auto& tabs = *test::find<juce::TabbedComponent> (panel);
        tabs.setCurrentTabIndex (tabs.getTabNames().indexOf (name));
        return dynamic_cast<DownloadTable&> (*tabs.getCurrentContentComponent());
    }

    static void clickMark (DownloadTable& list, int row)
    {
        // Calls the table's handler directly, so row and column arguments choose the cell, not the
        // position of the mouse event.
        list.cellClicked (row, DownloadTable::markColumn, test::mouseAt (list, 1, 1));
    }

    // The manager is a child of nobody here, and is known by the settings that it was started with.
    void killManager() const
    {
        int killed = 0;

        for (auto& process : File ("/proc").findChildFiles (File::findDirectories, false))
        {
            // The exe link of a process leads to its program file, which rules out the other
            // programs before their environment is read.
            if (process.getChildFile ("exe").getLinkedTarget() != desktop::Programs::file (desktop::Program::downloads))
                continue;

            std::ifstream environment (process.getChildFile ("environ").getFullPathName().toStdString());

            // The entries in environ end in a zero byte instead of a line break, so that is the
            // delimiter.
            for (std::string variable; std::getline (environment, variable, '\0');)
                if (variable == "KORVANE_SETTINGS=" + servers.getSettingsFile().getFullPathName().toStdString())
                    killed += kill (process.getFileName().getIntValue(), SIGKILL) == 0;
        }

        // With 0 the test would go on without a crash, and with 2 a manager of the same settings
        // would have been left over.
        EXPECT_EQ (killed, 1);
    }

    // The callbacks of the panel write to these members, so they are declared before it: they
    // exist when it is built and outlive it.
    String status;
    File opened, purchases = folder.getChildFile ("before");
    // The first callback reads the folder anew whenever it is called, so a test can change
    // purchases in the middle of a run.
    DQController panel { { [this] { return purchases; }, [] { return false; }, [] (bool) {}, [this] (auto& text) { status = text; },
                           [this] (auto& file) { opened = file; } } };
};

TEST_F (Queue, PurchasesArriveWholeThroughPausesAndACrash)
{
    std::string bytes[2] { std::string (300000, 0), std::string (200000, 0) };

    for (int i = 0; i < 2; ++i)
    {
        // Seeding with the index gives both files different contents that are the same in each
        // run.
        juce::Random (i).fillBitsRandomly (bytes[i].data(), bytes[i].size());
        servers.serve ("/shop/" + String (i), bytes[i]);
        // The title has a line break, the address an ampersand and the file name a parent folder.
        // Further down, the second purchase must read "Pack 1" and arrive as "1.tzd" directly in
        // the folder.
        servers.community.addPurchase ("ann@example.org", "Pack\n" + String (i), servers.address ("/shop/" + String (i) + "?a=1&b=2"),
                                       "../" + String (i) + ".tzd", juce::int64 (bytes[i].size()));
    }

    // This third purchase has a file address. The scan below must offer two rows, not three.
    servers.community.addPurchase ("ann@example.org", "Local", "file:///etc/passwd", "passwd", 1);
    // The files have 300000 and 200000 bytes, so neither can finish while its answer stops at
    // 100000.
    servers.setFault ("/shop/", { .holdAt = 100000 });
    panel.setSize (760, 200);
    DQController::ChangeNoOfDownloads (false);
    // A reference, because the waits below look at the queue again and again while it changes.
    const auto& items = DQConnection::GetInstance().getQueue();

    expectMessage ("Please Sign-In to Scan for Downloads.", [&] { panel.scanForNewItems(); });
    signIn ("ann@example.org");
    panel.scanForNewItems();
    EXPECT_EQ (status, "Scanning for new items...");
    auto& available = table ("Available Downloads");
    ASSERT_TRUE (until ([&] { return available.getNumRows() == 2; }));
    EXPECT_EQ (status, "Scan completed.");
    EXPECT_EQ (available.getText (1, 200), "Pack 1");
    purchases = folder;    // the user moves it

    clickMark (available, 0);
    clickMark (available, 1);
    EXPECT_EQ (available.getText (1, 300), "Moving to Download Queue");
    auto& queue = table ("Download Queue");
    ASSERT_TRUE (until ([&] { return items.size() == 2 && items[0].downloadedSize == 100000 && items[1].downloadedSize == 100000; }));

    // Pauses the first purchase. It must still be paused after the drag, the crash and the
    // restart, which is checked once the other has finished.
    clickMark (queue, 0);
    juce::SparseSet<int> second;
    // The end of a range is exclusive: { 1, 2 } is row 1 alone. Dropped on row 0, it puts 1.tzd
    // above 0.tzd.
    second.addRange ({ 1, 2 });
    queue.itemDropped ({ queue.getDragSourceDescription (second), &queue, queue.getRowPosition (0, true).getCentre() });
    EXPECT_EQ (queue.getText (0, 300), "1.tzd");
    test::picture (panel, "download-queue");

    const auto saved = desktop::Folders::settings().getChildFile ("DownloadQueue.xml");
    // SIGKILL leaves the manager no time to write, so the new order must be on disk before the
    // crash.
    ASSERT_TRUE (until ([&] { return saved.loadFileAsString().matchesWildcard ("*1.tzd*0.tzd*", false); }));
    // Counted before the crash, so that the wait below ends with a new request and not with an
    // earlier one.
    const auto before = servers.requests ("/shop/1").size();
    killManager();
    ASSERT_TRUE (until ([&] { return servers.requests ("/shop/1").size() > before; }));
    // Bytes 0 to 99999 had arrived, so the download goes on at offset 100000 instead of starting
    // again.
    EXPECT_EQ (servers.requests ("/shop/1").back().headers["Range"], "bytes=100000-");

    servers.setFault ("/shop/", {});
    ASSERT_TRUE (until ([&] { return items.size() == 1; }));
    // The one left is the paused purchase, now at row 0, and the next click resumes it.
    EXPECT_EQ (items[0].state, FPBDownloadItem::kePause);
    clickMark (queue, 0);
    auto& downloaded = table ("Downloaded");
    ASSERT_TRUE (until ([&] { return downloaded.getNumRows() == 2; }));

    for (int i = 0; i < 2; ++i)
    {
        juce::MemoryBlock arrived;
        folder.getChildFile (String (i) + ".tzd").loadFileAsData (arrived);
        EXPECT_TRUE (arrived.matches (bytes[i].data(), bytes[i].size()));
    }

    downloaded.cellDoubleClicked (0, 200, test::mouseAt (downloaded, 1, 1));
    EXPECT_EQ (opened, folder.getChildFile ("1.tzd"));

    const auto own = folder.getChildFile ("As its install calls it.tzd");
    ASSERT_TRUE (opened.moveFileTo (own));
    // The file is moved first and the list told afterwards. The same row must then open the new
    // name.
    DownloadedFile::renamed (opened, own);
    downloaded.cellDoubleClicked (0, 200, test::mouseAt (downloaded, 1, 1));
    EXPECT_EQ (opened, own);

    // Reversing keeps the size at 200000, so only a comparison of the contents can tell the new
    // download from the old.
    std::reverse (bytes[1].begin(), bytes[1].end());    // what had arrived was damaged
    servers.serve ("/shop/1", bytes[1]);
    downloaded.cellClicked (0, 200, test::mouseAt (downloaded, 1, 1, juce::ModifierKeys::rightButtonModifier));
    auto* menu = juce::Component::getCurrentlyModalComponent();
    ASSERT_NE (menu, nullptr);

    // The first Down highlights the first entry that can be chosen, the second Down the next one,
    // and Return picks it.
    for (const int key : { juce::KeyPress::downKey, juce::KeyPress::downKey, juce::KeyPress::returnKey })
        menu->keyPressed (juce::KeyPress (key));

    EXPECT_TRUE (until ([&]
    {
        // The count must stay at 2: the repeated download replaces its row instead of adding a
        // third.
        juce::MemoryBlock arrived;
        return folder.getChildFile ("1.tzd").loadFileAsData (arrived) && arrived.matches (bytes[1].data(), bytes[1].size())
            && downloaded.getNumRows() == 2;
    }));

    servers.setDown (true);
    expectMessage ("There was a problem retrieving data from the Tessary server. Please try again later.",
                   [&] { panel.scanForNewItems(); });
    EXPECT_EQ (status, "");
}

TEST_F (Queue, PurchasesAreOfferedToWhoHasBoughtThem)
{
    servers.community.addPurchase ("ann@example.org", "Hers", "http://a/hers.tzd", "hers.tzd", 1000);
    servers.community.addPurchase ("ann@example.org", "Both", "http://a/both.tzd", "both.tzd", 1000);
    servers.community.addPurchase ("bob@example.org", "Both", "http://a/both.tzd", "both.tzd", 1000);
    auto& offers = table ("Available Downloads");
    // The status is cleared at the end, or the next scan would be taken for completed by the text
    // of the last. A failed ASSERT leaves only this lambda, not the test.
    const auto scan = [&] { panel.scanForNewItems(); ASSERT_TRUE (until ([&] { return status == "Scan completed."; })); status = {}; };

    signIn ("ann@example.org");
    scan();
    EXPECT_TRUE (until ([&] { return offers.getNumRows() == 2; }));

    // The answer is held before its first byte, so the scan is still waiting when the user signs
    // out.
    servers.setFault ("/KorvaneWebService/", { .holdAt = 0 });
    panel.scanForNewItems();
    GeneralUtils::SignOutClicked();    // which ends it
    EXPECT_EQ (status, "");
    servers.setFault ("/KorvaneWebService/", {});

    signIn ("bob@example.org");
    // Checked before any scan of his own: the two offers found for the customer before him must
    // not show.
    EXPECT_EQ (offers.getNumRows(), 0);
    scan();
    EXPECT_TRUE (until ([&] { return offers.getNumRows() == 1; }));
    EXPECT_EQ (offers.getText (0, 200), "Both");

    // No scan follows this sign-in, so her offers must have been kept from the first one.
    signIn ("ann@example.org");
    EXPECT_EQ (offers.getText (0, 200), "Hers");
}

// He may have given the drive away, or chosen a folder that takes none, and another one since.
TEST_F (Queue, APurchaseGoesElsewhereWhenItsFolderIsOfNoUse)
{
    const auto hidden = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".wine/drive_c");
    // Two kinds of useless place: under /proc no folder can be made, while the other one exists
    // and must be turned down all the same.
    const std::pair<const char*, File> places[] { { "Pack 1", File ("/proc/no drive") }, { "Pack 2", hidden } };
    ASSERT_TRUE (hidden.createDirectory());
    servers.serve ("/shop/", std::string (1000, 'x'));

    for (const auto& [name, place] : places)
        servers.community.addPurchase ("ann@example.org", name, servers.address ("/shop/" + String (name).replace (" ", "")),
                                       String (name) + ".tzd", 1000);

    purchases = folder;
    panel.setSize (760, 200);
    signIn ("ann@example.org");
    panel.scanForNewItems();
    auto& available = table ("Available Downloads");
    ASSERT_TRUE (until ([&] { return available.getNumRows() == 2; }));

    for (const auto& [name, place] : places)
    {
        const auto& items = DQConnection::GetInstance().getQueue();
        const auto file = folder.getChildFile (String (name) + ".tzd");
        purchases = place;
        // Row 0 is Pack 1 the first time, and Pack 2 once Pack 1 has left the table.
        clickMark (table ("Available Downloads"), 0);
        // A purchase that can't be stored must wait in the queue, paused, instead of getting lost.
        // Resuming it then has to ask for the folder again.
        ASSERT_TRUE (until ([&] { return items.size() == 1 && items[0].state == FPBDownloadItem::kePause; })) << name;
        purchases = folder;
        clickMark (table ("Download Queue"), 0);
        EXPECT_TRUE (until ([&] { return file.getSize() == 1000 && items.empty(); })) << name;
    }
}

// Goes into the failure message: a leftover or a file cut short shows by its name and size.
// Subfolders are not entered.
static String namesIn (const File& folder)
{
    String names;

    for (const auto& file : folder.findChildFiles (File::findFilesAndDirectories, false))
        names << file.getFileName() << " " << file.getSize() << "\n";

    return names;
}

// He clicks about while the shop stumbles and the manager crashes.
TEST_F (Queue, EachPurchaseOfAHurriedCustomerComesWholeInTheEnd)
{
    constexpr int number = 5;
    std::array<std::string, number> bytes;
    auto& connection = DQConnection::GetInstance();
    const auto file = [&] (int i) { return folder.getChildFile (String (i) + ".tzd"); };
    purchases = folder;

    for (int i = 0; i < number; ++i)
    {
        // Sizes run from 200000 to 204000, all beyond the largest cut at 150000, so a cut hits any
        // of the files.
        bytes[size_t (i)].resize (size_t (200000 + 1000 * i));
        juce::Random (i).fillBitsRandomly (bytes[size_t (i)].data(), bytes[size_t (i)].size());
        servers.serve ("/shop/" + String (i), bytes[size_t (i)]);
        servers.community.addPurchase ("ann@example.org", "Pack " + String (i), servers.address ("/shop/" + String (i)),
                                       file (i).getFileName(), juce::int64 (bytes[size_t (i)].size()));
    }

    signIn ("ann@example.org");
    // Starts after signIn(), whose dialogs need their own answers and would be cancelled by it.
    // From here on, no message can block the walk.
    const ReadsNothing hurry;

    for (int walk = 0; walk < numberOfWalks(); ++walk)
    {
        // The walk number is the seed, so a failing walk repeats its choices, though not its exact
        // timing. Files and lists of the walk before are still there.
        juce::Random random (walk);
        String steps;
        panel.scanForNewItems();

        for (int step = 0; step < 50; ++step)
        {
            const auto place = "/shop/" + String (random.nextInt (number)), url = servers.address (place);
            // Three of the eleven are empty, so about one step in four clears the fault of its
            // file.
            const standin::Fault faults[] { {}, {}, {}, { .status = 500 }, { .cutAt = 1 }, { .cutAt = 150000 }, { .holdAt = 0 },
                                            { .holdAt = 120000 }, { .noRanges = true }, { .cutAt = 130000, .noLength = true },
                                            { .cutAt = 70000, .inChunks = true } };
            const int fault = random.nextInt (int (std::size (faults))), action = random.nextInt (12);
            steps << action << " " << place << " " << fault << "\n";
            servers.setFault (place, faults[fault]);

            // Resuming has 3 chances in 12 and moving to the queue 4, the others one each. The
            // limit may become 0, and a file may be swapped with itself.
            switch (action)
            {
                case 0:     panel.scanForNewItems(); break;
                case 1:     connection.RequestStopDownload (url); break;
                case 2:     connection.RequestPauseDownload (url); break;
                case 3:     connection.RequestSwapPosition (url, servers.address ("/shop/0")); break;
                case 4:     connection.SetMaxNoOfDownloads (random.nextInt (3)); break;
                case 5:
                case 6:
                case 7:     connection.RequestResumeDownload (url); break;
                default:    connection.RequestMoveToDownloadQueue (url);
            }

            // Without a connection there may be no manager to kill, and killManager() expects to
            // find exactly one.
            if (step == 25 && connection.isConnected())
                killManager();

            juce::MessageManager::getInstance()->runDispatchLoopUntil (random.nextInt (100));
        }

        for (int i = 0; i < number; ++i)
            servers.setFault ("/shop/" + String (i), {});

        // Checks a file and also pushes it on: a paused item is resumed, an offered one queued,
        // and one found in no list scanned for. The result rests on whether it was queued before
        // that push, so an item still in the queue never counts as whole.
        const auto isWhole = [&] (int i)
        {
            const auto url = servers.address ("/shop/" + String (i));
            const auto isIn = [&] (auto& list) { return std::ranges::count (list, url, &DownloadDescription::url) > 0; };

            const auto* item = connection.findInQueue (url);
            const bool isUnderWay = item != nullptr;

            if (isUnderWay && item->state == FPBDownloadItem::kePause)
                connection.RequestResumeDownload (url);
            else if (! isUnderWay && isIn (connection.getAvailable()))
                connection.RequestMoveToDownloadQueue (url);
            else if (! isUnderWay && ! isIn (connection.getDownloaded()))
                panel.scanForNewItems();

            juce::MemoryBlock arrived;
            return ! isUnderWay && file (i).loadFileAsData (arrived)
                && arrived.matches (bytes[size_t (i)].data(), bytes[size_t (i)].size());
        };

        // The walk may have left a limit of 0, with which nothing would finish.
        connection.SetMaxNoOfDownloads (number);
        EXPECT_TRUE (until ([&]
        {
            juce::MessageManager::getInstance()->runDispatchLoopUntil (100);
            int whole = 0;

            // Adds up instead of stopping at the first failure, so that all five get their push in
            // each round.
            for (int i = 0; i < number; ++i)
                whole += isWhole (i);

            // Exactly five entries in the folder: partial files and second copies must be gone
            // too.
            return whole == number && folder.getNumberOfChildFiles (File::findFilesAndDirectories) == number;
        })) << "in walk " << walk << "\n" << steps << namesIn (folder);
    }
}
