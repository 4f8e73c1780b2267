/*
 * Checks two things that need a partner over the network: purchases in the download queue while
 * customers sign in and out, and the requests to the companion program. The first test holds
 * downloads back on a test server, changes the customer meanwhile, and reads from the reports to
 * the shop for whom each purchase was completed. Its steps build on each other, since the counts
 * of queued, finished and reported downloads add up over the whole test. The second test lets
 * RZClientConnection try a port where nobody listens, then starts a Companion there that notes
 * each packet as hexadecimal text.
 */
#include <korvane3/downloads/community/CustomerAccount.h>
#include <korvane3/downloads/community/uncalled/RZClientConnection.h>
#include <linkpipe/queue/LocalLink.h>
#include <typeshelf/tests/Servers.h>

using juce::String;
using test::ModalAnswers;

// Starts the account when a test begins and ends it afterwards, so that nobody stays signed in for
// the next one.
struct SigningOut : Servers
{
    SigningOut()              { CustomerAccount::start(); }
    ~SigningOut() override    { CustomerAccount::end(); }
};

TEST_F (SigningOut, PausesPurchasesUntilTheCustomerIsBack)
{
    auto& manager = DQConnection::GetInstance();
    const auto bought = servers.address ("/shop/bought"), free = servers.address ("/shop/free");
    servers.serve ("/shop/", "0123456789");
    // The server stops after 4 of the 10 bytes. Downloads stay in the queue that way, and the
    // customer can change while they are under way.
    servers.setFault ("/shop/", { .holdAt = 4 });
    signIn ("ann@example.org");
    EXPECT_EQ (CustomerAccount::getName(), "Ann Lee");

    manager.SendEnlistAsAvailableMessage ({ .name = "bought", .url = bought, .destination = folder.getFullPathName(),
                                            .purchaseType = DownloadDescription::kePurchased, .extraData = "7" });
    manager.RequestMoveToDownloadQueue (bought);
    manager.SendEnlistMessage ("Free", free, folder);
    ASSERT_TRUE (until ([&] { return manager.getQueue().size() == 2; }));

    // Gives one answer to the question that signOut() asks, and checks that "Cancel" leaves the
    // customer signed in while "SignOut" doesn't.
    const auto signOut = [] (const String& answer)
    {
        const ModalAnswers answers ({ ModalAnswers::click (answer) });
        CustomerAccount::signOut();
        EXPECT_EQ (GeneralUtils::isUserLoggedIn(), answer == "Cancel");
    };
    signOut ("Cancel");
    signOut ("SignOut");

    const auto his = servers.address ("/shop/his");    // and the others aren't
    signIn ("bob@example.org");
    manager.SendEnlistAsAvailableMessage ({ .name = "his", .url = his, .destination = folder.getFullPathName(),
                                            .purchaseType = DownloadDescription::kePurchased, .extraData = "9\tbob" });
    manager.RequestMoveToDownloadQueue (his);
    ASSERT_TRUE (until ([&] { return manager.getQueue().size() == 3; }));
    signOut ("SignOut");

    manager.SendEnlistMessage ("Later", servers.address ("/shop/later"), folder);    // listed once the pause is done
    ASSERT_TRUE (until ([&] { return manager.getQueue().size() == 4; }));
    // From here on the server sends all. Two downloads finish, the free ones, while both purchases
    // wait for their customers, as nobody is signed in.
    servers.setFault ("/shop/", {});
    ASSERT_TRUE (until ([&] { return manager.getDownloaded().size() == 2; }));
    EXPECT_FALSE (folder.getChildFile ("bought").exists());

    signIn ("ann@example.org");
    ASSERT_TRUE (until ([&] { return ! servers.community.requests ("setdownloadstatus").empty(); }));
    // The 7 comes from extraData, which this purchase was enlisted with. The report is made only
    // now, with its customer back.
    EXPECT_EQ (servers.community.requests ("setdownloadstatus")[0].field ("XMLdoc"),
               "<xDoc><id>7</id><downloadstatus>complete</downloadstatus></xDoc>");
    EXPECT_EQ (folder.getChildFile ("bought").loadFileAsString(), "0123456789");

    const auto late = servers.address ("/shop/late");    // it comes while nobody is signed in, or somebody else
    CustomerAccount::signOut();
    // The later setting concerns this one address, so it stops at 4 bytes while the others go on.
    servers.setFault ("/shop/late", { .holdAt = 4 });
    manager.SendEnlistAsAvailableMessage ({ .name = "late", .url = late, .destination = folder.getFullPathName(),
                                            .purchaseType = DownloadDescription::kePurchased, .extraData = "8\tann" });
    manager.RequestMoveToDownloadQueue (late);
    signIn ("bob@example.org");
    // The second report is for the purchase with "9\tbob": the name behind the tab says whose it
    // is, and this customer has just signed in.
    ASSERT_TRUE (until ([&] { return servers.community.requests ("setdownloadstatus").size() == 2; }));
    EXPECT_EQ (servers.community.requests ("setdownloadstatus")[1].field ("customerid"), "bob");
    EXPECT_TRUE (folder.getChildFile ("his").exists());
    CustomerAccount::signOut();    // asks nothing, as he takes none of hers with him
    servers.setFault ("/shop/late", {});
    // All five are downloaded now, but the report for the last one is still missing, as its
    // customer isn't signed in.
    ASSERT_TRUE (until ([&] { return manager.getDownloaded().size() == 5; }));
    // Signing in somebody else first shows that the report waits for the right customer: it is the
    // third, and it carries her id.
    signIn ("bob@example.org");
    signIn ("ann@example.org");
    ASSERT_TRUE (until ([&] { return servers.community.requests ("setdownloadstatus").size() == 3; }));
    EXPECT_EQ (servers.community.requests ("setdownloadstatus")[2].field ("customerid"), "ann");
}

// Plays the program at the other end. Each packet that arrives is added to heard, and connection
// gives the test a way to send replies.
struct Companion : juce::InterprocessConnectionServer
{
    struct Connection : juce::InterprocessConnection
    {
        // Callbacks come on the message thread, as the first argument is true, so the test can
        // read heard without a lock while it pumps messages. The number has to be the one that the
        // client's link uses.
        explicit Connection (juce::StringArray& h) : InterprocessConnection (true, 0xf2b49e2c), heard (h) {}
        ~Connection() override    { disconnect(); }

        void connectionMade() override {}
        void connectionLost() override {}
        void messageReceived (const juce::MemoryBlock& packet) override
        {
            // Bytes in groups of four, so that each 32-bit number of a request is one word of the
            // text, lowest byte first.
            heard.add (String::toHexString (packet.getData(), int (packet.getSize()), 4));
        }

        juce::StringArray& heard;
    };

    ~Companion() override    { stop(); }
    // The server keeps ownership through the unique_ptr and hands out the bare pointer. A further
    // connection would replace and delete the one before.
    juce::InterprocessConnection* createConnectionObject() override    { return (connection = std::make_unique<Connection> (heard)).get(); }

    juce::StringArray heard;
    std::unique_ptr<Connection> connection;
};

TEST (Companion, GetsItsRequestsOnceItListens)
{
    const standin::ReservedPort port;
    // With a pause of 1 ms the five attempts are over quickly. Nothing listens on the reserved
    // port yet.
    RZClientConnection client (port.number, 1);
    EXPECT_FALSE (client.SendRZWizardRequest (107));
    EXPECT_TRUE (client.SendInstallRequest());
    // Refused because the install request is still pending, though its first attempt has already
    // failed.
    EXPECT_FALSE (client.SendPreferencesRequest());
    ASSERT_TRUE (test::pumpUntil ([&] { return client.SendInstallSelectedRequest ({ "a", "b" }); }, 60000));    // the first was given up

    Companion companion;
    ASSERT_TRUE (companion.beginWaitingForSocket (port.number, "127.0.0.1"));
    ASSERT_TRUE (test::pumpUntil ([&] { return companion.heard.size() == 1; }, 60000));
    // Command 104 is 0x68; then 8 bytes follow, which are the count 2 and the text "a\nb\n". Only
    // this request arrives, as the first was dropped.
    EXPECT_EQ (companion.heard[0], "68000000 08000000 02000000 610a620a");

    // Ticks the box of the dialog before OK is pressed, as only then does the client send its next
    // request.
    const ModalAnswers answers ({ [] (juce::Component& dialog)
    {
        test::find<juce::ToggleButton> (dialog)->setToggleState (true, juce::dontSendNotification);
        ModalAnswers::click ("OK") (dialog);
    } });
    // 0x6e is 110, the reply for a busy companion. The length 4 is given because the text has
    // zeros in it.
    companion.connection->sendMessage ({ "\x6e\0\0\0", 4 });
    ASSERT_TRUE (test::pumpUntil ([&] { return companion.heard.size() == 2; }, 60000));
    // 0x6f is 111, the request to come to the top. It has neither size nor items.
    EXPECT_EQ (companion.heard[1], "6f000000");
}
