/*
 * Tests the manager from outside: clients connect to its port over real sockets, send numbered
 * requests, and check the replies and the files that arrive from a local server. Each Manager test
 * begins without a list, and with a server that stops after four bytes, so downloads stay under
 * way until the test lifts the hold. Manager and clients share the test's thread, so replies come
 * in only while messages are pumped, as waitFor and pumpUntil do. A manager saves its list as it
 * goes, and several tests start another one to see what is remembered.
 */
#include <fetchqueue/DownloadManager.h>
#include <platform/DamagedFile.h>
#include <platform/FileMode.h>
#include <platform/MadeFiles.h>
#include <platform/SettingsFile.h>
#include <platform/tests/SilentDrive.h>
#include <standin/Server.h>
#include <testkit/NamedDrive.h>
#include <sys/fsuid.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <climits>

using juce::File;
using juce::String;
using enum DownloadDescription::DownloadItemState;

static constexpr auto secret = "open sesame";

// A drive that tells of its files, and carries out nothing: any folder called "Stalled".
static std::atomic<bool> isDriveStalled { false };
// Counts the calls that have begun to wait and never goes down: it tells when transfers have
// reached the drive, not how many still hang there.
static std::atomic<int> waitingForDrive { 0 };

// Takes the place of the C library's flock in this program. A transfer that locks a file in such a
// folder hangs, while other locks go straight on to the kernel.
extern "C" __attribute__ ((weak)) int flock (int handle, int operation) noexcept
{
    std::array<char, PATH_MAX> path {};
    // readlink adds no terminating zero. The array starts as zeros and its last byte is withheld,
    // so strstr finds an end.
    std::ignore = readlink (("/proc/self/fd/" + std::to_string (handle)).c_str(), path.data(), path.size() - 1);

    if (isDriveStalled && std::strstr (path.data(), "/Stalled/") != nullptr)
    {
        constexpr int longestWaitMs = 20000;
        ++waitingForDrive;

        for (int ms = 0; isDriveStalled; ++ms)
        {
            // If the message thread itself came here, the test could never get as far as ending
            // the stall. After some 20 seconds the wait therefore ends by itself and fails the
            // test.
            if (ms > longestWaitMs)
            {
                isDriveStalled = false;
                ADD_FAILURE() << "the queue waits for the drive";
            }

            usleep (1000);
        }
    }

    return int (syscall (SYS_flock, handle, operation));
}

// Speaks through the toolkit's own frames, and with packets made by hand.
struct Client : juce::InterprocessConnection
{
    // With true, callbacks come on the message thread, so replies needs no lock. The secret has to
    // be the first message, before anything is asked.
    explicit Client (int port) : InterprocessConnection (true, 0xf2b49e2c)
    {
        EXPECT_TRUE (connectToSocket ("127.0.0.1", port, 60000));
        sendMessage ({ secret, std::strlen (secret) });
    }

    // The base class can call back from its own thread until it is disconnected, which must happen
    // while this class's overrides still exist.
    ~Client() override    { disconnect(); }

    void connectionMade() override {}
    void connectionLost() override {}
    void messageReceived (const juce::MemoryBlock& packet) override    { replies.push_back (DMMessage::readReply (packet)); }

    // A packet is the code, one more number, the length of what follows, and the text. Swapping
    // (108) has a count of 2 before its keys, and those four bytes belong to the length: 10 bytes
    // of keys give 14.
    void ask (int code, const String& text = {})
    {
        juce::MemoryOutputStream out;

        for (const int number : { code, 77, int (text.getNumBytesAsUTF8()) + (code == 108 ? 4 : 0) })
            out.writeInt (number);

        if (code == 108)
            out.writeInt (2);

        out << text;
        sendMessage (out.getMemoryBlock());
    }

    // Gives the first reply with that code, and forgets it together with all that came before. Of
    // 114, 121 and 105, waiting for 121 leaves just 105, so replies must be waited for in the
    // order in which they come. A timeout gives "no reply", which differs from the empty text of
    // an empty list.
    String waitFor (int code)
    {
        const auto find = [&] { return std::ranges::find (replies, code, &DMMessage::code); };

        if (! test::pumpUntil ([&] { return find() != replies.end(); }, 60000))
            return "no reply";

        const auto text = find()->text;
        replies.erase (replies.begin(), find() + 1);
        return text;
    }

    // Field 1 of a completion is the path of the file, whose name can differ from the one in the
    // address. If no completion comes, that field is empty and so is the result, and the caller's
    // comparison fails.
    String fetch (const String& url, const File& folder)
    {
        ask (120, "Shown\n" + url + "\n" + folder.getFullPathName() + "\n\n0\n");
        return File (DMMessage { 0, waitFor (121) }.getFields()[1]).loadFileAsString();
    }

    // The queue's names and states, once all that was asked before is done.
    String queue()
    {
        // Waiting for this reply first throws away older queue lists, which would show a former
        // state. Earlier errors go with them, so a test that wants one waits for it before it
        // calls this.
        ask (116);
        waitFor (116);
        ask (105);
        String states;

        for (auto& fields : DMMessage { 0, waitFor (105), 99 }.getRecords (11))
            states << fields[1] << (fields[6] == "2" ? "-paused " : fields[6] == "4" ? "-waits " : "-runs ");

        return states.trim();
    }

    std::vector<DMMessage> replies;
};

struct Manager : testing::Test
{
    // The list's file outlives a manager, so what an earlier test left must go first. What is
    // served at "/" also answers addresses below it, and the hold after 4 of 10 bytes keeps
    // downloads unfinished.
    Manager()
    {
        DownloadItemManager::getFile().deleteFile();
        server.serve ("/", "0123456789");
        server.setFault ("/", { .holdAt = 4 });
        start();
    }

    void start()
    {
        // The old manager writes the list as it goes, and the new one reads it as it comes.
        // Without this line the new one would be made first, and read the list before the old one
        // had saved it.
        manager.reset();
        manager = std::make_unique<DownloadManager> (secret, [this] { hasQuit = true; });
        ASSERT_NE (manager->getPort(), 0);
    }

    String url (const String& name) const          { return server.address ("/" + name); }
    String enlisting (const String& name) const    { return "Shown\n" + url (name) + "\n" + folder.getFullPathName() + "\n\n0\n"; }

    standin::Server server;
    // Not made here: in most tests the first download has to bring the folder into being.
    const File folder = test::temporaryFolder().getChildFile ("new");
    std::unique_ptr<DownloadManager> manager;
    bool hasQuit = false;
};

TEST_F (Manager, RunsAsManyAsMayAndRemembersThem)
{
    auto client = std::make_unique<Client> (manager->getPort());

    for (auto* name : { "a", "b", "c", "d" })
        client->ask (120, enlisting (name));

    // Each step goes on from the one before. A limit of 0 leaves the three places as they are.
    // Pausing b lets d run, and resuming b sends d back to wait, as places are given by order in
    // the list. Swapping with an unknown key changes nothing. Asking for a again by 112 leaves it
    // in its place, by 120 puts it last.
    const struct { int code; String text, queue; } steps[] {
        { 122, "0",                         "a-runs b-runs c-runs d-waits" },
        { 106, url ("b"),                   "a-runs b-paused c-runs d-runs" },
        { 107, url ("b"),                   "a-runs b-runs c-runs d-waits" },
        { 122, "1\n",                       "a-runs b-waits c-waits d-waits" },
        { 108, url ("a") + "\n" + url ("c"), "c-runs b-waits a-waits d-waits" },
        { 108, url ("a") + "\nnothing",     "c-runs b-waits a-waits d-waits" },
        { 110, url ("c"),                   "b-runs a-waits d-waits" },
        { 112, enlisting ("a"),             "b-runs a-waits d-waits" },
        { 120, enlisting ("a"),             "b-runs d-waits a-waits" },
        { 106, url ("d"),                   "b-runs d-paused a-waits" } };

    for (auto& step : steps)
    {
        client->ask (step.code, step.text);
        EXPECT_EQ (client->queue(), step.queue) << step.code << " " << step.text;
    }

    EXPECT_FALSE (folder.getChildFile ("c_part").exists());
    client.reset();
    EXPECT_TRUE (test::pumpUntil ([&] { return hasQuit; }, 60000));
    start();
    // The pause of d is remembered, but not the limit of 1: with three places again, a runs beside
    // b.
    EXPECT_EQ (Client (manager->getPort()).queue(), "b-runs d-paused a-runs");
}

TEST_F (Manager, ReportsProgressCompletionAndErrors)
{
    Client client (manager->getPort()), other (manager->getPort());
    // Answers go to those who are connected at that moment. This round trip makes sure that the
    // second client is, before the first asks for anything.
    other.queue();
    const auto name = String::fromUTF8 ("Größe 1.tzd");
    client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url ("a") + "\n123\n1\n10\n" + name + "\nP7\n");
    EXPECT_EQ (other.waitFor (116), "Shown\n" + name + "\n" + url ("a") + "\n" + folder.getFullPathName() + "\n10\n\n2\n3\n0\n1\nP7\n");
    EXPECT_TRUE (server.requests().empty());

    client.ask (117, url ("a"));
    // 4 of 10 bytes make 0.40000. Earlier reports can tell of less, so they are taken one by one
    // until one fits; the asterisk stands for a field that varies.
    EXPECT_TRUE (test::pumpUntil ([&] { return other.waitFor (114).matchesWildcard (url ("a") + "\n0.40000\n*\n10\n4\n", false); }, 60000));
    server.setFault ("/", {});
    EXPECT_EQ (other.waitFor (121), url ("a") + "\n" + folder.getChildFile (name).getFullPathName() + "\n1,P7");
    EXPECT_EQ (folder.getChildFile (name).loadFileAsString(), "0123456789");

    server.setFault ("/", { .holdAt = 4 });
    server.setFault ("/gone", { .status = 404 });
    client.ask (112, enlisting ("b c"));
    client.ask (112, enlisting ("gone"));
    // While b c may still come, the failure of gone is put down to its server, and b c keeps
    // running.
    EXPECT_EQ (client.waitFor (111), "Korvane disconnected from the download server.");
    EXPECT_EQ (client.queue(), "b c-runs gone-paused");

    server.setDown (true);
    EXPECT_EQ (client.waitFor (111), "Korvane disconnected from the download server.");    // the running one is cut off
    client.ask (107, url ("gone"));
    // Now b c is paused as well and nothing else can come, so a server out of reach is taken for a
    // missing connection.
    EXPECT_EQ (client.waitFor (111), "Your machine is not connected to internet. Please check your connection and retry.");
    EXPECT_EQ (client.queue(), "b c-paused gone-paused");

    server.setDown (false);
    server.setFault ("/", {});
    // The key is the encoded address, though the item was enlisted with a plain space.
    client.ask (107, url ("b%20c"));
    EXPECT_TRUE (client.waitFor (121).startsWith (url ("b%20c")));
    EXPECT_FALSE (folder.getChildFile ("gone").exists());
}

TEST_F (Manager, AnAddressWithoutAnAnswerHoldsUpNothingThatComes)
{
    juce::StreamingSocket slow;
    ASSERT_TRUE (slow.createListener (0, "127.0.0.1"));
    std::atomic<bool> isOver { false };
    // Promises a million bytes and sends one every 20 ms, which would take more than five hours,
    // so this download is busy but never done. The loop ends when the other side closes or isOver
    // is set, and it must end before the join.
    std::thread sender ([&]
    {
        const std::unique_ptr<juce::StreamingSocket> reader (slow.waitForNextConnection());
        const std::string head = "HTTP/1.1 200 OK\r\nContent-Length: 1000000\r\n\r\n";
        reader->write (head.data(), (int) head.size());

        while (! isOver && reader->write ("x", 1) > 0)
            juce::Thread::sleep (20);
    });

    Client client (manager->getPort());
    const auto enlist = [&] (int port, const String& name)
    {
        client.ask (112, "Shown\nhttp://127.0.0.1:" + String (port) + "/" + name + "\n" + folder.getFullPathName() + "\n\n0\n");
    };
    enlist (slow.getBoundPort(), "slow");

    for (int i = 0; i < 5; ++i)
        client.waitFor (114);

    // Port 1 is taken to have no server. As slow is still sending, the failure pauses silent
    // alone.
    enlist (1, "silent");
    EXPECT_EQ (client.waitFor (111), "Korvane disconnected from the download server.");
    EXPECT_EQ (client.queue(), "slow-runs silent-paused");
    isOver = true;
    sender.join();

    // With a single place, next can start only when those before it have failed and given the
    // place up.
    client.ask (122, "1\n");
    enlist (1, "dead");
    client.ask (120, enlisting ("next"));    // it waits for the first
    server.setFault ("/", {});
    EXPECT_TRUE (client.waitFor (121).startsWith (url ("next")));
}

TEST_F (Manager, WhateverSizeTheShopNamesAnItemIsFetchedAndFetchedAgain)
{
    Client client (manager->getPort());
    const auto file = folder.getChildFile ("a");
    server.setFault ("/", {});
    client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url ("a") + "\n123\n1\n12\na\nP7\n");

    // The shop says 12 bytes, but 10, 15 and 20971520 come. Each 117 sends the item back to the
    // queue, and the new content takes the old one's place under the same name.
    for (const auto& content : { std::string ("0123456789"), std::string ("another edition"), std::string (20 << 20, 'x') })    // far more
    {
        server.serve ("/", content);
        client.ask (117, url ("a"));
        EXPECT_TRUE (client.waitFor (121).startsWith (url ("a")));
        EXPECT_TRUE (file.loadFileAsString().toStdString() == content);
    }

    // The new one may be damaged, or less than he has bought: the first one is in the trash, or beside it where there is none.
    auto earlier = folder.findChildFiles (File::findFiles, false);
    earlier.addArray (File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash/files")
                          .findChildFiles (File::findFiles, false));
    EXPECT_TRUE (std::ranges::any_of (earlier, [] (auto& one) { return one.loadFileAsString() == "0123456789"; }));
}

TEST_F (Manager, TheUsersOwnFileKeepsItsName)
{
    Client client (manager->getPort());
    // The user's file has the name a.zip, so the purchase goes to a (2).zip. Its second fetch must
    // go there too, which keeps the count of files at 2.
    const auto mine = folder.getChildFile ("a.zip"), bought = folder.getChildFile ("a (2).zip");
    const auto offer = "Shown\n" + folder.getFullPathName() + "\n" + url ("a") + "\n123\n1\n10\na.zip\nP7\n";
    folder.createDirectory();
    mine.replaceWithText ("mine");
    server.setFault ("/", {});
    client.ask (123, offer);

    for (int i = 0; i < 2; ++i)    // the second time it replaces what it brought itself
    {
        client.ask (117, url ("a"));
        EXPECT_EQ (client.waitFor (121), url ("a") + "\n" + bought.getFullPathName() + "\n1,P7");
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 2);
    }

    EXPECT_EQ (mine.loadFileAsString(), "mine");
    // Older lists of offers are still among the replies, and waitFor would take the first of them.
    // The empty answer to the new offer means that what is already there isn't offered again.
    client.replies.clear();
    client.ask (123, offer);
    EXPECT_EQ (client.waitFor (116), "");

    const auto moved = test::temporaryFolder().getChildFile ("a.zip");
    ASSERT_TRUE (bought.moveFileTo (moved));
    // Notes the new place in the record of made files, so that the purchase is still known after
    // it has left the folder it was fetched to.
    desktop::MadeFiles::forEach ([&] (auto& made) { made.moved (bought, moved); });
    client.ask (123, offer);
    EXPECT_EQ (client.waitFor (116), "");

    // Who fetches it again has the first one meanwhile, and if he gives that up.
    const auto isThere = [&] { return client.waitFor (115).contains (moved.getParentDirectory().getFullPathName()); };
    // The second fetch can't succeed now. The downloaded list has to name the first file's folder
    // all the same, both while the item is back in the queue and after it is cancelled.
    server.setFault ("/", { .status = 404 });
    client.replies.clear();
    client.ask (117, url ("a"));
    EXPECT_TRUE (isThere());
    client.ask (110, url ("a"));
    EXPECT_TRUE (isThere());
    EXPECT_EQ (client.queue(), "");

    moved.deleteFile();
    client.ask (123, offer);
    EXPECT_TRUE (client.waitFor (116).contains (url ("a")));    // what is lost can be had again
}

// In the folder of sticks, or by a link of the user's.
TEST_F (Manager, APurchaseOnADriveThatIsntConnectedIsntLost)
{
    // Unplugging is played by moving the whole folder FILMS away from where drives appear. The
    // link then leads nowhere, so a drive is tried both by its own path and by way of the user's
    // folder.
    const auto stick = desktop::Folders::volumeRoots()[0].getChildFile ("FILMS"), unplugged = test::temporaryFolder().getChildFile ("FILMS"),
        link = folder.getChildFile ("Packages");
    ASSERT_TRUE (stick.getChildFile ("Packages").createDirectory() && folder.createDirectory()
                  && stick.getChildFile ("Packages").createSymbolicLink (link, true));
    server.setFault ("/", {});
    Client client (manager->getPort());
    int number = 0;

    for (const auto& place : { stick.getChildFile ("Packages"), link })
    {
        const auto name = String (++number) + ".zip";
        // Makes the same offer again and gives the list of offers that results. Clearing first
        // keeps an older list from being taken for the answer.
        const auto scan = [&]
        {
            client.replies.clear();
            client.ask (123, "Shown\n" + place.getFullPathName() + "\n" + url (name) + "\n123\n1\n10\n" + name + "\nP7\n");
            return client.waitFor (116);
        };
        scan();
        client.ask (117, url (name));
        EXPECT_TRUE (client.waitFor (121).startsWith (url (name)));

        // While the drive is away its file can't be seen, but doesn't count as lost, so nothing is
        // offered. When the drive is back and the file is gone from it, the offer returns.
        ASSERT_TRUE (stick.moveFileTo (unplugged));
        EXPECT_EQ (scan(), "") << place.getFullPathName();
        ASSERT_TRUE (unplugged.moveFileTo (stick) && place.getChildFile (name).deleteFile());
        EXPECT_TRUE (scan().contains (url (name)));
        client.ask (110, url (name));
    }

    EXPECT_TRUE (stick.deleteRecursively());
}

// A web browser fetches another of that name, and would put it in the place of this one.
TEST_F (Manager, AddressesThatEndInOneNameAreAllFetched)
{
    Client client (manager->getPort());
    client.ask (122, "2\n");

    for (auto* place : { "oak", "ash", "elm" })
    {
        server.serve ("/" + String (place) + "/", std::string ("bark of ") + place);
        client.ask (120, enlisting (String (place) + "/Bark.tzTexture.zip"));
    }

    // Names are settled on enlisting, also for the one that still waits for a place. The number
    // goes before the double extension, so all three still end in .tzTexture.zip.
    EXPECT_EQ (client.queue(), "Bark.tzTexture.zip-runs Bark (2).tzTexture.zip-runs Bark (3).tzTexture.zip-waits");
    server.setFault ("/", {});
    std::set<String> arrived;

    // The order of arrival varies, so the contents are compared as a set. A file that had been
    // overwritten by a namesake would leave fewer than three.
    for (int i = 0; i < 3; ++i)
        arrived.insert (File (DMMessage { 0, client.waitFor (121) }.getFields()[1]).loadFileAsString());

    EXPECT_EQ (arrived, (std::set<String> { "bark of ash", "bark of elm", "bark of oak" }));
}

TEST_F (Manager, ANameThatABrowserKeepsFreeIsntTaken)
{
    Client client (manager->getPort());
    // A browser writes to a.zip.crdownload until it has all of a.zip. The name therefore counts as
    // taken, although no a.zip exists yet.
    ASSERT_TRUE (folder.createDirectory() && folder.getChildFile ("a.zip.crdownload").create());
    server.setFault ("/", {});
    client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url ("a") + "\n123\n1\n10\na.zip\nP7\n");
    client.ask (117, url ("a"));
    EXPECT_EQ (client.waitFor (121), url ("a") + "\n" + folder.getChildFile ("a (2).zip").getFullPathName() + "\n1,P7");

    // A colleague's that was left there long ago keeps nobody out.
    const auto left = folder.getChildFile ("b.zip.crdownload");
    ASSERT_TRUE (left.create() && left.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (2)));

    // The -1 leaves the group as it is, and a change of owner doesn't touch the modification time,
    // so the file is another user's and still two days old.
    if (chown (left.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give a file away.";

    client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url ("b") + "\n123\n1\n10\nb.zip\nP7\n");
    client.ask (117, url ("b"));
    EXPECT_EQ (client.waitFor (121), url ("b") + "\n" + folder.getChildFile ("b.zip").getFullPathName() + "\n1,P7");
}

TEST_F (Manager, TheUsersOwnFileIsNoBeginningOfADownload)
{
    Client client (manager->getPort());
    // A download called diary is written to diary_part until it is complete. That file is the
    // user's here, so the download has to begin in diary (2)_part.
    const auto mine = folder.getChildFile ("diary_part"), begun = folder.getChildFile ("diary (2)_part");
    const auto hasBegun = [&] { return begun.getSize() == 4; };
    folder.createDirectory();
    mine.replaceWithText ("mine");

    for (int i = 0; i < 2; ++i)    // the second time it goes on with what it has
    {
        client.ask (120, enlisting ("diary"));
        // In the second round the file has its 4 bytes already. Waiting for an answer first makes
        // sure that the request was carried out before the size is looked at.
        client.queue();
        EXPECT_TRUE (test::pumpUntil (hasBegun, 60000));
    }

    client.ask (110, url ("diary"));
    client.queue();
    EXPECT_FALSE (begun.exists());

    // Another address with the same name, after the cancelled download has given up its file. It
    // gets diary (2)_part in turn, which makes two such files with the user's.
    client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url ("a") + "\n123\n1\n10\ndiary\nP7\n");
    client.ask (117, url ("a"));
    EXPECT_TRUE (test::pumpUntil (hasBegun, 60000));
    EXPECT_EQ (mine.loadFileAsString(), "mine");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles, "*_part"), 2);
}

TEST_F (Manager, ManyOffersInARowAreAnsweredTogether)
{
    Client client (manager->getPort());
    constexpr int offers = 200;

    for (int i = 1; i <= offers; ++i)
        client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url (String (i)) + "\n123\n1\n10\na\nP7\n");

    // An offer just notes that lists are due, and a tick sends them, so 200 offers bring a few
    // lists instead of 200. The replies are looked through in place, because waitFor would drop
    // the very ones that are to be counted.
    const auto isWhole = [&] (auto& reply) { return reply.code == 116 && reply.count == offers; };
    EXPECT_TRUE (test::pumpUntil ([&] { return std::ranges::any_of (client.replies, isWhole); }, 60000));
    EXPECT_LT (std::ranges::count (client.replies, 116, &DMMessage::code), 20);
}

TEST_F (Manager, ThePartsOfAPresetAreAnsweredTogether)
{
    Client client (manager->getPort());
    constexpr int parts = 200;

    for (int i = 1; i <= parts; ++i)
        client.ask (120, enlisting (String (i)));

    // The same for the queue list, which 120 makes due. The bound of 20 leaves room for several
    // ticks while the requests come in, and is still far below one list for each part.
    const auto isWhole = [&] (auto& reply) { return reply.code == 105 && reply.count == parts; };
    EXPECT_TRUE (test::pumpUntil ([&] { return std::ranges::any_of (client.replies, isWhole); }, 60000));
    EXPECT_LT (std::ranges::count (client.replies, 105, &DMMessage::code), 20);
}

TEST_F (Manager, NothingComesToTheBackupOfADrive)
{
    test::NamedDrive drive ("DATA");
    const auto watched = drive.folder.getChildFile ("Packages");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    Client client (manager->getPort());
    server.setFault ("/", {});
    // The drive is noted first and exchanged afterwards, so the path now leads to another drive of
    // the same name than the one that was chosen.
    desktop::noteDriveOf (watched, desktop::Drive::chosen);
    drive.exchange();

    for (const auto* name : { "a", "b" })
        client.ask (120, "Shown\n" + url (name) + "\n" + watched.getFullPathName() + "\n\n0\n");

    EXPECT_EQ (client.waitFor (111), "a can't be saved in " + watched.getFullPathName()
                                         + ". Please connect the drive of that folder, or choose the folder anew, and resume the "
                                           "download.");
    // Both lack the same folder, so the failure of one pauses the other with it. Not even an empty
    // folder may be made on the other drive.
    EXPECT_EQ (client.queue(), "a-paused b-paused");
    EXPECT_FALSE (watched.exists());

    desktop::noteDriveOf (watched, desktop::Drive::chosen);    // it has taken the first one's place
    client.ask (107, url ("a"));
    EXPECT_TRUE (client.waitFor (121).startsWith (url ("a")));
    EXPECT_TRUE (watched.getChildFile ("a").existsAsFile());
}

TEST_F (Manager, ASilentDriveOnWhichSomethingLiesHoldsNothingUp)
{
    server.setFault ("/", {});
    folder.createDirectory();
    const auto drive = test::mountNetworkDrive (folder);
    // Leaves an item in the list whose file is on that drive. The manager that starts next has to
    // read this list while the drive is silent.
    EXPECT_EQ (Client (manager->getPort()).fetch (url ("a"), drive), "0123456789");

    test::silenceDrive();
    start();
    Client client (manager->getPort());
    EXPECT_EQ (client.fetch (url ("b"), folder), "0123456789");
    test::isDriveSilent = false;

    // What is cancelled meanwhile goes once the drive answers.
    const auto part = drive.getChildFile ("c_part");
    EXPECT_TRUE (test::pumpUntil ([&] { return drive.isDirectory(); }));
    // The hold for all addresses was lifted at the start. c gets one of its own, so that it is
    // partly written when the drive falls silent.
    server.setFault ("/c", { .holdAt = 4 });
    client.ask (120, "Shown\n" + url ("c") + "\n" + drive.getFullPathName() + "\n\n0\n");
    EXPECT_TRUE (test::pumpUntil ([&] { return part.getSize() == 4; }));
    test::silenceDrive();
    client.ask (110, url ("c"));
    EXPECT_EQ (client.queue(), "");
    test::isDriveSilent = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return drive.isDirectory() && ! part.exists(); }));
    // The variable outlives this test, so it is emptied for those that follow.
    test::mountedDrive = File();
}

TEST_F (Manager, ADriveThatTakesNothingMoreHoldsUpNoOther)
{
    Client client (manager->getPort());
    const auto stalled = folder.getChildFile ("Stalled"), dropped = stalled.getChildFile ("dropped_part");
    server.setFault ("/", {});
    isDriveStalled = true;

    for (const auto* name : { "kept", "dropped" })
        client.ask (120, "Shown\n" + url (name) + "\n" + stalled.getFullPathName() + "\n\n0\n");

    // Both transfers now hang in flock. Pausing, resuming and cancelling must show in the queue
    // all the same, although neither transfer can go on.
    ASSERT_TRUE (test::pumpUntil ([] { return waitingForDrive == 2; }, 60000));
    client.ask (106, url ("kept"));
    client.ask (107, url ("kept"));
    EXPECT_EQ (client.queue(), "kept-runs dropped-runs");
    client.ask (110, url ("dropped"));
    EXPECT_EQ (client.queue(), "kept-runs");
    EXPECT_EQ (client.fetch (url ("b"), folder), "0123456789");
    // flock ends the stall by itself after some 20 seconds. That it still lasts shows that b came
    // past the two hanging transfers, not after them.
    EXPECT_TRUE (isDriveStalled);

    isDriveStalled = false;
    EXPECT_TRUE (client.waitFor (121).startsWith (url ("kept")));
    EXPECT_EQ (stalled.getChildFile ("kept").loadFileAsString(), "0123456789");
    EXPECT_TRUE (test::pumpUntil ([&] { return ! dropped.exists(); }));
}

TEST_F (Manager, AFolderThatCannotBeMadeHoldsUpNoOther)
{
    Client client (manager->getPort());
    const auto closed = test::temporaryFolder().getChildFile ("file/Downloaded");
    // This makes "file" a plain file, so no folder can be made below it.
    ASSERT_TRUE (closed.getParentDirectory().create());
    client.ask (120, enlisting ("a"));
    client.ask (120, "Shown\n" + url ("b") + "\n" + closed.getFullPathName() + "\n\n0\n");
    EXPECT_TRUE (client.waitFor (111).startsWith ("b can't be saved in " + closed.getFullPathName()));
    EXPECT_EQ (client.queue(), "a-runs b-paused");
}

TEST_F (Manager, TellsThatADriveIsFull)
{
    Client client (manager->getPort());
    server.setFault ("/", {});

    // The shop's size is nearly 1000 terabytes, more than the drive should have free, whatever the
    // server would really send.
    for (auto* name : { "a", "b", "c" })
        client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url (name) + "\n123\n1\n999999999999999\n" + name + "\nP7\n");

    for (auto* name : { "a", "b", "c" })
        client.ask (117, url (name));

    const auto told = client.waitFor (111);    // of the one that fails first
    EXPECT_TRUE (told.contains (" has no room in " + folder.getFullPathName())) << told;
    EXPECT_EQ (client.queue(), "a-paused b-paused c-paused");
    EXPECT_EQ (std::ranges::count (client.replies, 111, &DMMessage::code), 0) << "one message does for all";
}

TEST_F (Manager, NothingComesWhereProgramsKeepTheirSettings)
{
    Client client (manager->getPort());
    const File home (String (std::getenv ("HOME")));
    server.setFault ("/", {});

    // The hidden folder itself, a detour to it by "..", a path that enters the program's own
    // folder and leaves it again, and the program's folder names below a foreign one. In the last
    // pair the folder is the home itself and the file's name is hidden, which brings another
    // message.
    const std::pair<const char*, const char*> places[] {
        { ".config/autostart", "a.desktop" }, { "Downloads/../.config/autostart", "a.desktop" },
        { ".config/Tessary/../autostart", "a.desktop" }, { ".config/autostart/Tessary/Korvane3", "a.desktop" }, { "", ".bashrc" } };

    for (auto& [place, name] : places)
    {
        client.ask (120, "Shown\n" + url (name) + "\n" + home.getFullPathName() + "/" + place + "\n\n0\n");
        const auto told = client.waitFor (111);
        EXPECT_TRUE (told.contains (*place != 0 ? "keep their settings in hidden folders" : "disconnected from the download server")) << told;
        EXPECT_FALSE (home.getChildFile (place).getChildFile (name).exists());
    }
}

// The user can keep them elsewhere, by a link.
TEST_F (Manager, TheProgramsOwnFoldersTakeDownloadsWhereverTheyLie)
{
    const auto synced = File (String (std::getenv ("HOME"))).getChildFile (".sync/settings"), own = desktop::Folders::settings();
    server.setFault ("/", {});
    Client client (manager->getPort());
    // The settings move to another hidden folder and a link takes their place, so downloads must
    // be accepted by the link's path and by the real one. The last line of the test puts the
    // folder back for the tests that follow.
    ASSERT_TRUE (synced.getParentDirectory().createDirectory() && own.moveFileTo (synced) && synced.createSymbolicLink (own, false));
    EXPECT_EQ (client.fetch (url ("a"), own.getChildFile ("TzDownloads")), "0123456789");
    EXPECT_EQ (client.fetch (url ("b"), synced.getChildFile ("TzDownloads")), "0123456789");
    ASSERT_TRUE (synced.getChildFile ("TzDownloads").deleteRecursively() && own.deleteFile() && synced.moveFileTo (own));
}

TEST_F (Manager, NothingComesThatWouldBeRun)
{
    Client client (manager->getPort());
    server.setFault ("/", {});
    server.serve ("/start.tzrun", "#!/bin/sh\nreboot\n");
    client.ask (120, enlisting ("start.tzrun"));
    // The client hears the same text as for a server that fails, and no file of that name may be
    // left.
    EXPECT_EQ (client.waitFor (111), "Korvane disconnected from the download server.");
    EXPECT_FALSE (folder.getChildFile ("start.tzrun").exists());
}

TEST_F (Manager, ADamagedListComesBackOrIsToldOf)
{
    const auto list = DownloadItemManager::getFile(), kept = list.getSiblingFile ("DownloadQueue (damaged).xml");
    const auto last = desktop::lastSettings (list);
    {
        Client client (manager->getPort());
        client.ask (120, enlisting ("a"));
        EXPECT_EQ (client.queue(), "a-runs");
        EXPECT_EQ (desktop::FileMode (last).get(), 0600u);    // it tells where purchases can be fetched
    }

    for (const bool hasLast : { true, false })
    {
        // The manager must be gone before the file is damaged, or it would save a whole list over
        // it on leaving. In the first round the last good copy brings a back. In the second that
        // copy is deleted too, so the queue begins empty and the client is told.
        manager.reset();
        ASSERT_TRUE (list.replaceWithText ("<DownloadQueue><item descr") && (hasLast || last.deleteFile()));
        start();
        EXPECT_EQ (kept.loadFileAsString(), "<DownloadQueue><item descr");
        Client client (manager->getPort());
        EXPECT_EQ (client.queue(), hasLast ? "a-runs" : "");
        // The error is sent after the queue list, so queue() has left it among the replies.
        EXPECT_TRUE (hasLast || client.waitFor (111).endsWith ("is kept as " + kept.getFullPathName() + "."));
        EXPECT_TRUE (kept.deleteFile());
    }

    // While all is known that it held, nothing begins anew, nor when other files can't be read.
    Client client (manager->getPort());
    client.ask (120, enlisting ("b"));
    client.queue();
    const auto shared = juce::parseXML (list);
    const DownloadDescription ofOther { .url = url ("on another computer") };
    // An item that stands in the shared file but not in this manager's queue. The next request for
    // the queue saves the list, and so lets the manager take note of it.
    shared->createNewChildElement ("item")->setAttribute ("description", ofOther.GetItemDescription());
    ASSERT_TRUE (shared->writeTo (list));
    client.queue();
    ASSERT_TRUE (list.replaceWithText ("<DownloadQueue><item descr") && last.deleteFile());
    const auto preferences = list.getSiblingFile ("Other.xml");
    ASSERT_TRUE (preferences.create());
    desktop::setAside (preferences);
    EXPECT_EQ (client.queue(), "b-runs");
    // An error would come right behind the queue list. Once the reply to this later request is
    // there, a missing error is certain and not merely late.
    client.ask (115);
    const auto count = [&] (int code) { return std::ranges::count (client.replies, code, &DMMessage::code); };
    EXPECT_TRUE (test::pumpUntil ([&] { return count (115) > 0; }, 60000) && count (111) == 0);
    EXPECT_TRUE (kept.deleteFile() && list.loadFileAsString().contains (ofOther.url));
}

// By a link, on a drive that is away at the start.
TEST_F (Manager, AListThatTheUserKeepsElsewhereStaysThere)
{
    const auto link = DownloadItemManager::getFile(), drive = test::temporaryFolder().getChildFile ("Drive");
    const auto kept = drive.getChildFile ("List.xml"), away = drive.getSiblingFile ("Away");
    // The client leaves at the end of each call, which saves the queue once more. The manager
    // stays, as its quit callback just sets a flag here.
    const auto add = [&] (const char* name)
    {
        Client client (manager->getPort());
        client.ask (120, enlisting (name));
        return client.queue();
    };

    EXPECT_EQ (add ("a"), "a-runs");
    manager.reset();
    // The list goes to the drive, a link takes its place, and the drive goes away, so the link
    // leads nowhere when the manager starts. It must neither replace the link nor make the file
    // where the drive should be.
    ASSERT_TRUE (drive.createDirectory() && link.moveFileTo (kept) && kept.createSymbolicLink (link, false) && drive.moveFileTo (away));
    start();
    EXPECT_EQ (add ("b"), "b-runs");
    EXPECT_TRUE (link.isSymbolicLink() && ! kept.exists());

    ASSERT_TRUE (away.moveFileTo (drive));
    EXPECT_EQ (add ("a"), "b-runs a-runs");
    start();
    EXPECT_EQ (add ("c"), "b-runs a-runs c-runs");
    EXPECT_TRUE (link.isSymbolicLink() && kept.loadFileAsString().contains (url ("c")));

    // Another computer adds one.
    const auto item = "<item description=\"Shown&#10;o&#10;" + url ("o") + "&#10;" + folder.getFullPathName()
                    + "&#10;0&#10;&#10;2&#10;0&#10;0&#10;0&#10;&#10;\"/>";
    ASSERT_TRUE (kept.replaceWithText (kept.loadFileAsString().replace ("</Down", item + "</Down")));
    {
        Client client (manager->getPort());
        // o is in the file by now, but isn't shown before the next start. c is cancelled while the
        // file is out of reach, so the file still holds both. The manager then has to tell what
        // was removed here, c, from what was added elsewhere, o.
        EXPECT_EQ (client.queue(), "b-runs a-runs c-runs");
        ASSERT_TRUE (drive.moveFileTo (away));
        client.ask (110, url ("c"));
        EXPECT_EQ (client.queue(), "b-runs a-runs");
        ASSERT_TRUE (away.moveFileTo (drive));
    }
    start();
    EXPECT_EQ (Client (manager->getPort()).queue(), "b-runs a-runs o-paused");

    // And one that the user then adds here, too. Earlier versions have written such ones twice.
    const auto other = item.replace ("/o&", "/p&").replace ("&#10;o&", "&#10;p&");
    ASSERT_TRUE (kept.replaceWithText (kept.loadFileAsString().replace ("</Down", other + "</Down")));
    {
        Client client (manager->getPort());
        client.queue();
        client.ask (120, enlisting ("p"));
        EXPECT_EQ (client.queue(), "b-runs a-runs o-paused p-runs");
    }
    // b, a, o and p: enlisting p here takes the place of the entry from elsewhere and doesn't
    // stand beside it.
    EXPECT_EQ (juce::parseXML (kept)->getNumChildElements(), 4);
    manager.reset();
    // p is now there twice, first as it runs here and then as the paused one. The first of them
    // counts.
    ASSERT_TRUE (kept.replaceWithText (kept.loadFileAsString().replace ("</Down", other + "</Down")));
    start();
    EXPECT_EQ (Client (manager->getPort()).queue(), "b-runs a-runs o-paused p-runs");
}

TEST_F (Manager, TellsNoMoreThanAClientTakes)
{
    manager.reset();
    juce::XmlElement list ("DownloadQueue");

    // 1200 names of 9999 letters make one list of about 12 million. They are written while no
    // manager is there to save its own list over them.
    for (int i = 0; i < 1200; ++i)
        list.createNewChildElement ("item")->setAttribute (
            "description", DownloadDescription { .displayName = String::repeatedString ("x", 9999), .url = url (String (i)),
                                                 .type = DownloadDescription::keAvailableForDownload }.GetItemDescription());

    ASSERT_TRUE (list.writeTo (DownloadItemManager::getFile()));
    start();
    // Here LocalLink receives in place of Client, so the reply has to be one that this link
    // accepts. It need not hold all 1200 items, but must arrive with at least one.
    const auto link = LocalLink::connectTo (manager->getPort(), secret);
    ASSERT_NE (link, nullptr);
    int told = 0;
    link->onMessage = [&] (auto& packet) { told = DMMessage::readReply (packet).count.value_or (0); };
    link->send (DMMessage { DMMessage::availableList }.CreateMessagePacket());
    EXPECT_TRUE (test::pumpUntil ([&] { return told > 0; }, 60000));
}

TEST_F (Manager, LongOffersLeaveTheUsersQueueAsItIs)
{
    constexpr int offers = 800;
    {
        Client client (manager->getPort());
        client.ask (120, enlisting ("a"));

        for (int i = 1; i <= offers; ++i)
        {
            // 45000 letters an offer in the file make 36 million for all 800.
            client.ask (123, String::repeatedString ("&", 9000) + "\n"    // each takes five letters in the list's file
                                 + folder.getFullPathName() + "\n" + url (String (i)) + "\n123\n1\n10\na\nP7\n");
            // Pumps for a moment after each, so that the manager can carry them out as they come
            // instead of meeting them all at the end.
            juce::MessageManager::getInstance()->runDispatchLoopUntil (1);
        }

        EXPECT_EQ (client.queue(), "a-runs");
    }

    start();
    Client client (manager->getPort());
    EXPECT_EQ (client.queue(), "a-runs");
    client.ask (116);
    // The latest offer has to last, as does the user's own download. Nothing is asked of the older
    // offers.
    EXPECT_TRUE (client.waitFor (116).contains (url (String (offers)) + "\n"));
}

TEST_F (Manager, WhatIsSharedLeavesPurchasesInTheQueue)
{
    constexpr int shared = 900;
    {
        Client client (manager->getPort());
        client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url ("a") + "\n123\n1\n10\na\nP7\n");
        client.ask (117, url ("a"));

        for (int i = 1; i <= shared; ++i)
        {
            client.ask (120, String::repeatedString ("&", 9000) + enlisting (String (i)));    // each takes five letters in the list's file
            juce::MessageManager::getInstance()->runDispatchLoopUntil (1);
        }

        // Marks the end: requests are carried out in order, so a list of offers that names this
        // one shows that the 900 before it are done.
        client.ask (123, "Shown\n" + folder.getFullPathName() + "\n" + url ("end") + "\n123\n1\n10\nb\nP8\n");
        const auto isLast = [] (auto& reply) { return reply.code == 116 && reply.text.contains ("/end\n"); };
        ASSERT_TRUE (test::pumpUntil ([&] { return std::ranges::any_of (client.replies, isLast); }, 60000));
    }

    start();
    Client client (manager->getPort());
    // The purchase still stands first after 900 shared items with some 40 million letters in the
    // file, and the last of those is there too.
    EXPECT_TRUE (client.queue().startsWith ("a-runs"));
    client.ask (105);
    EXPECT_TRUE (client.waitFor (105).contains (url (String (shared)) + "\n"));
}

TEST_F (Manager, AnItemThatIsCalledDownloadedIsFetchedToItsEnd)
{
    Client client (manager->getPort());
    client.ask (120, enlisting ("a"));
    EXPECT_TRUE (test::pumpUntil ([&] { return folder.getChildFile ("a_part").getSize() == 4; }, 60000));
    // 118 takes the item out of the queue while its transfer is held at 4 bytes. The transfer
    // mustn't be given up with it: once the hold is lifted, the whole file has to arrive.
    client.ask (118, url ("a"));
    EXPECT_EQ (client.queue(), "");
    server.setFault ("/", {});
    EXPECT_TRUE (test::pumpUntil ([&] { return folder.getChildFile ("a").loadFileAsString() == "0123456789"; }, 60000));
}

// The service hasn't been told of a purchase by then, and what was shared isn't in its library.
TEST_F (Manager, WhatArrivesAsTheProgramEndsIsToldAtItsNextStart)
{
    server.setFault ("/", {});
    {
        Client client (manager->getPort());
        // The only client wants no reports, so the completion isn't told although the file is
        // there. It has to be remembered until the next start.
        client.ask (113);
        client.ask (120, enlisting ("a"));
        EXPECT_TRUE (test::pumpUntil ([&] { return folder.getChildFile ("a").existsAsFile(); }, 60000));
    }

    start();

    for (const bool isNew : { true, false })
    {
        Client client (manager->getPort());

        // Type 0 and no extra data give "0,". The second client finds the item in the downloaded
        // list, but isn't told of a completion again.
        if (isNew)
            EXPECT_EQ (client.waitFor (121), url ("a") + "\n" + folder.getChildFile ("a").getFullPathName() + "\n0,");

        client.ask (115);
        EXPECT_TRUE (client.waitFor (115).contains (url ("a")));
        EXPECT_EQ (std::ranges::count (client.replies, 121, &DMMessage::code), 0);
    }

    // One request in all: the restart told of the file and didn't fetch it a second time.
    EXPECT_EQ (server.requests().size(), 1u);
}

TEST_F (Manager, OnlyWhoSaysTheSecretIsServed)
{
    juce::MemoryOutputStream request;
    const auto addFrame = [&] (const String& body, juce::uint32 magicNumber = 0xf2b49e2c)
    {
        request.writeInt (int (magicNumber));
        request.writeInt (int (body.getNumBytesAsUTF8()));
        request << body;
    };
    const auto enlist = DMMessage { DMMessage::enlist, enlisting ("stolen") }.CreateMessagePacket();
    const auto order = String::fromUTF8 (enlist.begin(), int (enlist.getSize()));

    // A page's script, an order without the secret, a wrong one before it, and one that never ends.
    request << "POST / HTTP/1.1\r\nContent-Length: 9999\r\n\r\n";

    for (int i = 0; i < 9; ++i)
    {
        request << "x";
        addFrame (order);
    }

    std::vector<juce::MemoryBlock> attempts { request.getMemoryBlock() };

    // No secret at all, one that differs in a capital, and one with a letter too many. The empty
    // text adds no frame, so there the order comes first.
    for (const String said : { "", "open Sesame", "open sesame!" })
    {
        request.reset();

        if (said.isNotEmpty())
            addFrame (said);

        addFrame (order);
        attempts.push_back (request.getMemoryBlock());
    }

    for (auto& attempt : attempts)
    {
        juce::StreamingSocket stranger;
        ASSERT_TRUE (stranger.connect ("127.0.0.1", manager->getPort(), 60000));
        stranger.write (attempt.getData(), int (attempt.getSize()));

        // A socket that is ready to read and then gives no byte was closed by the other side. One
        // that is merely silent isn't ready.
        const auto isCutOff = [&] { char byte; return stranger.waitUntilReady (true, 0) != 0 && stranger.read (&byte, 1, false) <= 0; };
        EXPECT_TRUE (test::pumpUntil (isCutOff, 60000));
    }

    juce::OwnedArray<juce::StreamingSocket> silent;

    // These connect and say nothing. The client that comes after them must be served without
    // waiting for their secret.
    for (int i = 0; i < 100; ++i)
        ASSERT_TRUE (silent.add (new juce::StreamingSocket())->connect ("127.0.0.1", manager->getPort(), 60000));

    EXPECT_EQ (Client (manager->getPort()).queue(), "");
    EXPECT_TRUE (server.requests().empty());
}

TEST_F (Manager, AClientThatTalksNonsenseHarmsNoOther)
{
    Client client (manager->getPort()), other (manager->getPort());
    other.queue();
    // 0x69 is 105. The answer goes to all clients, so the other one can wait for it.
    client.sendMessage ({ "\x69", 1 });    // the missing bytes count as 0: it asks for the queue
    EXPECT_NE (other.waitFor (105), "no reply");

    for (const int length : { -1, 5000, 200 })    // a frame: too long, unfinished, or whole with nonsense in it
    {
        // 52 words are 208 bytes. Without the 8 for magic number and length 200 remain, so that
        // length makes a whole frame, while 5000 promises more than is sent. The length is also
        // the seed, so each run sends the same nonsense.
        std::array<juce::int32, 52> words;
        juce::Random (length).fillBitsRandomly (words.data(), sizeof (words));
        words[0] = juce::int32 (0xf2b49e2c);
        words[1] = length;
        words[2] = 104;
        juce::StreamingSocket rude;
        ASSERT_TRUE (rude.connect ("127.0.0.1", manager->getPort(), 60000));
        // The secret is said properly first, so the nonsense comes from an accepted client.
        const juce::int32 head[] { juce::int32 (0xf2b49e2c), int (std::strlen (secret)) };
        rude.write (head, sizeof (head));
        rude.write (secret, head[1]);
        rude.write (words.data(), sizeof (words));
        other.queue();
    }

    server.setFault ("/", {});
    other.ask (120, enlisting ("a"));
    EXPECT_NE (other.waitFor (121), "no reply");
    EXPECT_FALSE (hasQuit);
}

TEST (LocalLink, TellsTheSecretToNoOtherUser)
{
    if (getuid() != 0)
        GTEST_SKIP() << "only root can make another user's socket";

    // On Linux a socket belongs to the file system user id of the thread that makes it, so this
    // listener is another user's although it lives in the same process. connectTo has to notice
    // the owner and give no link, even though the secret is the same.
    setfsuid (12345);
    const LocalLink::Listener strangersListener (secret, [] (auto) {});
    setfsuid (0);

    ASSERT_NE (strangersListener.getPort(), 0);
    EXPECT_EQ (LocalLink::connectTo (strangersListener.getPort(), secret), nullptr);
}
