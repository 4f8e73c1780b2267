#include <kit/system/DesktopRequests.h>
#include <kit/system/SystemInformation.h>
#include <kit/web/K3URLDownload.h>
#include <kit/web/WebLinks.h>
#include <kit/web/WebNames.h>
#include <kit/web/uncalled/SongNames.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/SignedList.h>
#include <standin/Signing.h>
#include <testkit/TestKit.h>
#include <testkit/WebServer.h>

using juce::File;
using juce::String;
using test::WebServer;

static WebServer::Answer page (const WebServer::Request& request)
{
    if (request.path == "/missing")    return { "<html>Not found</html>", 404 };
    if (request.path == "/gate")       return { "<?xml version='1.0'?>\n<!DOCTYPE html><html>Welcome to our hotel</html>" };
    if (request.path == "/cut")        return { "half", 200, 100 };
    if (request.path == "/slow")       juce::Thread::sleep (300);

    return { String::repeatedString ("text ", 100000) };
}

struct Download : K3URLDownload
{
    enum State { running, complete, failed };

    Download (const String& address, const File& file, TransferLimit limit = TransferLimit::list()) : K3URLDownload (limit)
    {
        SetURL (address);
        SetDowloadDestination (file.getParentDirectory().getFullPathName(), file.getFileName());
    }

    void DownloadComplete() override           { state = complete; }
    void DownloadFailedWithError() override    { state = failed; }

    State state = running;
};

TEST (K3URLDownload, onlyAWholeFileTakesTheName)
{
    const WebServer server (page);
    const auto folder = test::temporaryFolder();
    const auto file = folder.getChildFile ("file");

    const std::tuple<const char*, Download::State, const char*> cases[]
    {
        { "missing", Download::failed, "old" }, { "cut", Download::failed, "old" }, { "gate", Download::failed, "old" },
        { "good", Download::complete, "text " }
    };

    file.replaceWithText ("old");

    for (auto& [path, state, beginning] : cases)
    {
        Download download (server.address (path), file);
        EXPECT_TRUE (download.StartDownload());
        EXPECT_TRUE (test::pumpUntil ([&] { return download.state != Download::running; }));
        EXPECT_EQ (download.state, state) << path;
        EXPECT_EQ (download.GetDownloadProgress(), state == Download::complete ? 1.0 : 0.0);
        EXPECT_TRUE (file.loadFileAsString().startsWith (beginning)) << path;
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 1);
    }
}

TEST (K3URLDownload, aCancelledOneIsSilentAndKeepsNobodyWaiting)
{
    const WebServer server (page);
    const auto folder = test::temporaryFolder();
    Download download (server.address ("slow"), folder.getChildFile ("file"));
    EXPECT_FALSE (download.CancelDownload());
    EXPECT_TRUE (download.StartDownload());

    const auto start = juce::Time::getMillisecondCounter();
    EXPECT_TRUE (download.CancelDownload());
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 100u);

    juce::Thread::sleep (500);
    test::pumpPosted();
    EXPECT_EQ (download.state, Download::running);
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 0);

    for (auto* address : { "", "no address", "file:///etc/passwd" })
        EXPECT_FALSE (Download (address, folder.getChildFile ("file")).StartDownload()) << address;
}

TEST (CocoaK3Utils, aWebPageIsReadAsText)
{
    const WebServer server ([] (auto& request) { return request.path == "/a%20b?c=1" ? WebServer::Answer { String::fromUTF8 ("Größe") }
                                                                                     : WebServer::Answer { "No", 404 }; });
    EXPECT_EQ (CocoaK3Utils::GetContentsOfURL (server.address ("a%20b?c=1")), String::fromUTF8 ("Größe"));
    EXPECT_EQ (CocoaK3Utils::GetContentsOfURL (server.address ("missing")), "");
    EXPECT_EQ (CocoaK3Utils::GetContentsOfURL ("http://127.0.0.1:1/"), "");
}

TEST (KvPathsManager, linksComeFromTheDocumentThatPathsXmlNames)
{
    // The program's folder of this test, so that the build's stays as it is.
    const auto program = File (String::fromUTF8 (std::getenv ("KORVANE_ROOT"))).getChildFile ("Program");
    const auto resources = program.getChildFile ("Korvane 3.0.app/Contents/Resources");
    resources.createDirectory();
    const String document = "<Paths><Other><WebLinks><submitbugurl>  http://bugs  </submitbugurl><SubmitBug/>"
                            "<NWXPreviewsURL a=\"1\" b=\"http://one\"/><NWXPreviewsURL a=\"2\" "
                            "b=\"http://two\"/><TzFontVideoURL>http://video</TzFontVideoURL>"
                            "</WebLinks></Other><FeatureRequestURL>http://outside</FeatureRequestURL></Paths>";
    const WebServer server ([&] (auto&) { return WebServer::Answer { document }; });
    resources.getChildFile ("links.xml").replaceWithText (document);

    for (auto& pointer : { "<AllPathsXmlPath>links.xml</AllPathsXmlPath>" + String(),
                           "<allpathsxmlpath path=\"" + server.address ("links") + "\"/>" })
    {
        resources.getChildFile ("Paths.xml").replaceWithText (pointer);
        auto& links = *KvPathsManager::getInstance();
        EXPECT_TRUE (links.TzDownloadContentURL.isNotEmpty());
        links.loadAllPathsFromXML();
        EXPECT_TRUE (test::pumpUntil ([&] { return links.SubmitBugURL == "http://bugs"; }));
        EXPECT_EQ (links.FeatureRequestURL, "");
        EXPECT_EQ (links.GetSupportURL(), "http://video");
        EXPECT_EQ (links.getNWXPreviewsUrl (2), "http://two");
        EXPECT_EQ (links.getNWXPreviewsUrl (3), "");
        KvPathsManager::destroyInstance();
    }

    program.deleteRecursively();
}

TEST (KvPathsManager, linksThatAnybodyCouldHaveWrittenDontCount)
{
    const auto list = test::temporaryFolder().getChildFile ("links.xml");
    list.replaceWithText ("<All><WebLinks><SubmitBugURL>http://bugs</SubmitBugURL></WebLinks></All>");
    const WebServer server ([&] (auto&) { return WebServer::Answer { list.loadFileAsString() }; });
    installation::linksDocument.set (server.address ("links").replace ("127.0.0.1", "0.0.0.0"));    // this machine, but not by its name
    auto& links = *KvPathsManager::getInstance();

    links.waitForAllPaths();
    EXPECT_EQ (links.SubmitBugURL, "");
    standin::signList (list, desktop::SignedList::links);
    links.waitForAllPaths();
    EXPECT_EQ (links.SubmitBugURL, "http://bugs");

    KvPathsManager::destroyInstance();
    installation::linksDocument.set ({});
}

TEST (KvPathsManager, linksThatAGateKeptBackComeWithTheNextAttempt)
{
    constexpr const char* answers[] { "<!DOCTYPE html><html>Welcome to our hotel</html>", "<Fault><Reason>Busy</Reason></Fault>",
                                      "<All><WebLinks><SubmitBugURL>http://bugs</SubmitBugURL></WebLinks></All>" };
    std::atomic<int> attempt = 0;
    const WebServer server ([&] (auto&) { return WebServer::Answer { answers[attempt] }; });
    installation::linksDocument.set (server.address ("links"));
    auto& links = *KvPathsManager::getInstance();

    for (; attempt < 2; ++attempt)
    {
        links.loadAllPathsFromXML();
        EXPECT_TRUE (test::pumpUntil ([&] { return links.haveFailed(); }));
    }

    links.loadAllPathsFromXML();
    EXPECT_FALSE (links.haveFailed());
    EXPECT_TRUE (test::pumpUntil ([&] { return links.SubmitBugURL == "http://bugs"; }));
    EXPECT_FALSE (links.haveFailed());

    KvPathsManager::destroyInstance();
    installation::linksDocument.set ({});
}

TEST (WebNames, textsFitAWebAddress)
{
    EXPECT_EQ (Utilities::getSpaceCharsForUrl ("a b\nc d", false), "a%20b<br>c%20d");
    EXPECT_EQ (Utilities::getSpaceCharsForUrl ("SlowRedRiver", true), "Slow%20Red%20River");
    EXPECT_EQ (Utilities::getSpaceCharsForUrl ("River", true), "River");
}

TEST (WebNames, aSongIsAskedForUnderEachOfItsNames)
{
    int questions = 0;
    const WebServer server ([&] (auto& request)
    {
        ++questions;
        return WebServer::Answer { request.path == "/names?volume=LHM7&sname=RedRiver&slength=:60" ? "LHM7_RedRiver\n" : "unknown" };
    });
    auto& links = *KvPathsManager::getInstance();
    links.LHMWebNamesURL = server.address ("names?volume=");
    links.LHMPreviewsURL = "http://previews/";

    EXPECT_EQ (Utilities::getLhmWebUrl ("LHM7: RedRiver", "1:00"), "http://previews/LHM7_RedRiver.mp3");
    EXPECT_EQ (questions, 3);
    EXPECT_EQ (Utilities::getLhmWebUrl ("LHM7: Unknown", "1:00"), "");
    EXPECT_EQ (questions, 3 + 6);
    KvPathsManager::destroyInstance();
}

TEST (WebNames, musicCategoriesHaveOtherNamesOnTheWeb)
{
    const std::tuple<const char*, int, const char*> cases[]
    {
        { "01_Classical_I", 1, "classical1_0" }, { "07_Corporate_Industrial_III", 1, "corporateindustrial3_0" },
            { "08_Atmospheric", 1, "atmospheric_0" },
        { "09_Hi-Tech", 1, "hitech_0" }, { "13_Miscellaneous", 1, "misc_0" }, { "28_Bonus_Remix_II", 1, "bonusremixes2_0" },
        { "13_Miscellaneous", 2, "" }, { "02_Americana", 2, "Americana_track_" }, { "03_Americana", 2, "" }, { "", 1, "" }
    };

    for (auto& [folder, volume, expected] : cases)
        EXPECT_EQ (Utilities::getStrumvaultCategoryNameForWeb (folder, volume), expected) << folder;
}

TEST (Web, IsThereBehindAProxyToo)
{
    const auto before = installation::probedHost();
    installation::probedHost.set ("nowhere.invalid");

    for (auto* name : { "https_proxy", "HTTPS_PROXY", "http_proxy", "all_proxy", "ALL_PROXY" })    // of the machine that tests
        unsetenv (name);

    EXPECT_FALSE (Utilities::isConnectedToInternet());

    for (const auto* proxy : { "http://ann:secret@127.0.0.1:3128/", "127.0.0.1:3128", "socks5h://127.0.0.1:1080" })
    {
        setenv ("https_proxy", proxy, 1);
        EXPECT_TRUE (Utilities::isConnectedToInternet()) << proxy;
    }

    unsetenv ("https_proxy");
    installation::probedHost.set (before);
}
