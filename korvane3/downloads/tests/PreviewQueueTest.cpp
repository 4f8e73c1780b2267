/*
 * Tests the queue that fetches preview movies into a folder of their own, against a local web
 * server whose answer depends on words in the requested path. The fixture empties that folder
 * first and holds the answers back until a test signals, so that rows can be checked and removed
 * while the first fetch is under way. Then messages are pumped until the queue is empty, and the
 * names left in the folder are compared. The later tests check which file an item gets and when an
 * unplayable one is deleted.
 */
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/preview/PlayedMedia.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <korvane3/shell/preferences/KvPrefPreviewComponent.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <testkit/WebServer.h>

using juce::String;
using test::ModalAnswers;
using Status = K3MovieDownloadStack::Status;

namespace
{
    struct PreviewQueue : Program
    {
        PreviewQueue()     { K3MovieDownloadStack::getDownloadFolder().deleteRecursively(); }
        // Lets handlers that still wait go on, else ending the server could take up to the 10
        // seconds of their wait.
        ~PreviewQueue()    { mayAnswer.signal(); }

        static K3MovieDownloadStack& queue()    { return *K3MovieDownloadStack::GetInstance(); }
        static Status statusOf (const char* id) { return queue().getMovieStreamAndDownloadStatus (*makeItem (id)->productData); }
        static juce::File keptFor (const String& id)    { return K3MovieDownloadStack::getKeptFile (*makeItem (id)->productData); }

        void add (std::initializer_list<String> ids)
        {
            for (const auto& id : ids)
                queue().AddToStack (server.address (id), keptFor (id).getFileName());
        }

        static String fetched()
        {
            juce::StringArray names;

            for (const auto& file : K3MovieDownloadStack::getDownloadFolder().findChildFiles (juce::File::findFiles, false))
                names.add (file.getFileName());

            names.sort (false);
            return names.joinIntoString (" ");
        }

        // Manual reset, so one signal lets this and later requests through. It is declared before
        // the server and so destroyed after it, as the server's handler waits on it.
        juce::WaitableEvent mayAnswer { true };
        test::WebServer server { [this] (auto& request)
        {
            mayAnswer.wait (10000);
            // 101 << 20 is 105906176 bytes. The movie for "half" announces an mdat atom of
            // 0x01010101, or 16843009, bytes and ends after these 8.
            const auto movie = request.path.contains ("large") ? std::string (101 << 20, 'm')
                             : request.path.contains ("half") ? "\1\1\1\1mdat" : "movie";
            return test::WebServer::Answer { movie, request.path.contains ("gone") ? 404 : 200, request.path.contains ("cut") ? 100 : 0 };
        } };
    };
}

TEST_F (PreviewQueue, GoesOnBehindWhatFailsOrIsRemoved)
{
    add ({ "first", "gone", "first", "unwanted", "cut", "half" });
    queue().AddToStack ("no address", "nowhere.mov");
    add ({ "last" });
    // The second "first" is not queued again, so 8 additions make 7 rows: first, gone, unwanted,
    // cut, half, nowhere, last.
    EXPECT_EQ (queue().getNumRows(), 7);
    EXPECT_TRUE (queue().IsDownloadsWindowVisible());
    EXPECT_EQ (statusOf ("first"), Status::running);
    EXPECT_EQ (statusOf ("gone"), Status::queued);

    // Row 2 is still waiting, row 0 is being fetched. Taking the latter away has to start the
    // next, though the server has not answered yet.
    queue().RemoveFromStack (2);
    EXPECT_EQ (statusOf ("unwanted"), Status::none);
    queue().RemoveFromStack (0);
    EXPECT_EQ (statusOf ("gone"), Status::running);

    mayAnswer.signal();
    ASSERT_TRUE (test::pumpUntil ([] { return queue().getNumRows() == 0; }));
    EXPECT_TRUE (test::pumpUntil ([] { return fetched() == "last Volume.mov"; }, 2000)) << fetched();
}

// Who runs through a list asks for hundreds, and a server may send a gigabyte in place of each.
TEST_F (PreviewQueue, EndsBehindWhatIsFarTooLargeForAPreview)
{
    add ({ "first", "large", "third", "fourth" });
    mayAnswer.signal();
    ASSERT_TRUE (test::pumpUntil ([] { return queue().getNumRows() == 0; }));
    // The large one stays, but the rows behind it are dropped: third and fourth leave no file.
    EXPECT_EQ (fetched(), "first Volume.mov large Volume.mov");
}

TEST_F (PreviewQueue, EndsWhenTheUserNoLongerWantsPreviewsKept)
{
    KvUserPreferences::getInstance()->general().streamOption = 2;
    add ({ "first", "second" });
    KvPrefPreviewComponent page;
    auto& streamOnly = *test::find<juce::ToggleButton> (page);

    // No comes first, as Yes empties the queue. setToggleState notifies only on a change, so the
    // second round needs the button to be off again after No.
    for (const auto& [answer, left, option] : { std::tuple ("No", 2, 2), std::tuple ("Yes", 0, 1) })
    {
        ModalAnswers answers { { ModalAnswers::click (answer) } };
        streamOnly.setToggleState (true, juce::sendNotification);
        page.update();
        EXPECT_EQ (queue().getNumRows(), left);
        EXPECT_EQ (KvUserPreferences::getInstance()->general().streamOption, option);
    }
}

TEST_F (PreviewQueue, KeepsFilesInItsFolderWhateverTheItemIsCalled)
{
    for (auto* id : { "../../x", "/etc/x", "~/x", "~root" })
        EXPECT_EQ (keptFor (id).getParentDirectory(), K3MovieDownloadStack::getDownloadFolder()) << id;
}

TEST_F (PreviewQueue, KeepsThoseOfSeveralVolumesApart)
{
    const auto other = makeItem ("same");
    other->productData->volumeName = "Other";
    ASSERT_TRUE (keptFor ("same").create());
    EXPECT_FALSE (K3MovieDownloadStack::getKeptFile (*other->productData).exists());

    const auto byEarlierVersion = K3MovieDownloadStack::getDownloadFolder().getChildFile ("same.mov");
    ASSERT_TRUE (byEarlierVersion.create());
    // A file named without its volume is still taken when there is none that has the volume in its
    // name.
    EXPECT_EQ (K3MovieDownloadStack::getKeptFile (*other->productData), byEarlierVersion);
}

TEST_F (PreviewQueue, FetchesAgainWhatCantBePlayed)
{
    const auto kept = K3MovieDownloadStack::getDownloadFolder().getChildFile ("x.mov"),
        usersOwn = test::temporaryFolder().getChildFile ("x.mov");

    for (const auto& file : { kept, usersOwn })
    {
        // Makes the folder too, which the fixture has deleted; replaceWithText does not.
        file.create();
        file.replaceWithText ("half of a movie");
        EXPECT_TRUE (test::pumpUntil ([&] { return ! PreviewMovie().load ({ .movie = file }); }));    // true: it may still come
    }

    EXPECT_FALSE (kept.exists());
    EXPECT_TRUE (usersOwn.exists());

    // Somebody else's catalog has a link to the user's films in that place.
    const auto folder = kept.getParentDirectory();
    // From here on kept leads through the link to usersOwn, so deleting the one would delete the
    // other.
    ASSERT_TRUE (folder.deleteRecursively() && usersOwn.getParentDirectory().createSymbolicLink (folder, false));
    EXPECT_TRUE (test::pumpUntil ([&] { return ! PreviewMovie().load ({ .movie = kept }); }));
    EXPECT_TRUE (usersOwn.exists() && ! K3MovieDownloadStack::isPlayable (kept)) << "it streams again";
    // Takes away the link, not what it points to.
    EXPECT_TRUE (folder.deleteFile());
}
