/*
 * Drives the community browsers as a customer would, from lists, filters and menus to pictures,
 * ratings, comments and downloads, against local servers that can be told to fail, stall or break
 * off. The Browser fixture fills the community with a few presets; open() must come before its
 * other helpers, which all work on the browser chosen there. Loading and downloading go on in the
 * background, so a test starts something, lets until() run and then looks at the result. Hooks
 * such as isInstalled and isSound replace what the program would find out about the machine and
 * its files. The tests named Replies hand text straight to the parsers, without a server.
 */
#include "Servers.h"
#include <netfetch/WebDownloads.h>
#include <typeshelf/browser/CommunityBrowsers.h>
#include <typeshelf/browser/CommunityGrid.h>
#include <widgetry/grid/RUiThumbnailCell.h>
#include <ctime>
#include <filesystem>

using juce::File;
using juce::String;
using test::ModalAnswers;
using State = BaseController::State;

static const String serverProblem = "There was a problem retrieving data from the Tessary server. Please try again later.";

// The ids of the listed presets are single letters, so that a whole list with its order can be
// compared as one string such as "BACD".
struct Browser : Servers
{
    Browser()
    {
        // The browsing choices are kept outside the controllers, so without this a filter from one
        // test would change the lists of the next.
        GeneralUtils::browsing() = {};
        auto& shared = servers.community;
        shared.addPreset ({ "T1", "Rust", "Texture", "tzTexture", "rust", "bob@example.org" });
        shared.addPreset ({ "T2", "Moss", "Texture", "tzTexture", "moss", "bob@example.org" });
        // The numbers make the orders distinct: with 9, 1, 5 and no downloads, A, B, C and D sort
        // as ACBD. A has one rating of 3 and B one of 5. A needs both textures, B only the first,
        // and D one that doesn't exist.
        shared.addPreset ({ "A", "Salt & <Pepper>", "F", "tzfont", "aaa", "bob@example.org", "T1,T2", "", { { "x", 3 } }, {}, 9 });
        shared.addPreset ({ "B", "Brass", "F", "tzfont", "bbb", "ann@example.org", "T1", "", { { "x", 5 } }, {}, 1 });
        shared.addPreset ({ "C", "Chalk", "F", "tzfont", "ccc", "bob@example.org", "", "DSGBKV0001,DSGBK01201356758752800", {}, {}, 5 });
        shared.addPreset ({ "D", "Dust", "F", "tzfont", "ddd", "bob@example.org", "unknown" });
    }

    // Runs before the destructor of Servers, so the controllers are gone before the servers they
    // talk to.
    ~Browser() override    { deleteCommunityBrowsers(); }

    // Paths and callback are set before the product id, because choosing the product is what loads
    // the list.
    void open (BaseController& toOpen)
    {
        browser = &toOpen;
        browser->presetDownloadPath = folder;
        browser->dependencyDownloadPath = folder.getChildFile ("Textures");
        // Keeps the order of arrival, with paths relative to the test's folder, for example
        // "Textures/T1.tzTexture".
        browser->onPresetDownloaded = [this] (const File& file, bool) { arrived.add (file.getRelativePathFrom (folder)); };
        browser->setSize (900, 420);
        browser->SetTzFontsProductId ("F");
    }

    // Waits for the loading to end before it reads, so it can directly follow anything that starts
    // a new request.
    String listed() const
    {
        EXPECT_TRUE (until ([this] { return ! browser->isLoading(); }));
        String ids;

        for (auto& preset : browser->getPresets())
            ids << preset.uniqueId;

        return ids;
    }

    // Finds the box by its entries, of which only the first three are looked at: a box is
    // recognised only by one of these. The synchronous notification makes the choice take effect
    // before this returns.
    void choose (const String& entry) const
    {
        auto& box = dynamic_cast<juce::ComboBox&> (*test::findComponent (*browser, [&] (auto& c)
        {
            auto* combo = dynamic_cast<juce::ComboBox*> (&c);
            return combo != nullptr
                && std::ranges::any_of (std::array { 0, 1, 2 }, [&] (int i) { return combo->getItemText (i) == entry; });
        }));
        box.setText (entry, juce::sendNotificationSync);
    }

    void tick (const String& filter) const
    {
        // Only sets the tick. Where the panel has a "Filter Now" button, the list changes after
        // applyFilters().
        named<juce::ToggleButton> (browser->filterPanel, filter).setToggleState (true, juce::sendNotificationSync);
    }

    void applyFilters() const                 { named<juce::Button> (browser->filterPanel, "Filter Now").onClick(); }
    // The preset has to be in the list that is loaded, since the result of find() is dereferenced.
    State stateOf (const String& id) const    { return browser->getState (*browser->find (id)); }

    // Returns the enabled entries, joined by commas, without opening the menu. An entry named in
    // the second argument is also carried out on the spot, so a dialog that it opens needs its
    // answer queued beforehand.
    String menuOf (int cell, const String& entryToUse = {}) const
    {
        const auto menu = test::find<CommunityGrid> (*browser)->getMenu (cell);
        juce::StringArray entries;

        for (juce::PopupMenu::MenuItemIterator i (menu); i.next();)
        {
            if (i.getItem().isEnabled)
                entries.add (i.getItem().text);

            if (i.getItem().text == entryToUse)
                i.getItem().action();
        }

        return entries.joinIntoString (",");
    }

    // Null until open() has been called. The controllers belong to their own classes and are
    // deleted in the destructor.
    BaseController* browser = nullptr;
    juce::StringArray arrived;
};

TEST_F (Browser, SortsFiltersAndPages)
{
    // The first list is asked for while the servers are down, which must leave an empty list and a
    // problem to show. Nothing is retried until GetPresetList() is called.
    servers.setDown (true);
    open (*BrowserController::GetInstance());
    EXPECT_EQ (listed(), "");
    EXPECT_EQ (browser->getProblem(), serverProblem);

    servers.setDown (false);
    browser->GetPresetList();
    EXPECT_EQ (listed(), "BACD");
    EXPECT_EQ (browser->find ("A")->presetName, "Salt & <Pepper>");
    EXPECT_FALSE (named<juce::Button> (browser->filterPanel, "Deleted").getParentComponent()->isVisible());

    auto& cells = *test::find<RUiBrowserListBox> (*browser);
    // The cell is painted again and again until a pixel has real colour, which shows that the
    // thumbnail has been fetched and drawn.
    ASSERT_TRUE (until ([&] { return test::picture (*cells.findCell (4)).getPixelAt (80, 40).getSaturation() > 0.4f; }));
    test::picture (*browser, "community-fonts");

    choose ("Date");
    // Sent while the answer for "Date" may still be under way. The list must follow the last
    // choice, whichever answer comes last.
    choose ("Downloads");    // the answer to the first comes too late
    EXPECT_EQ (listed(), "ACBD");

    DownloadPreviewInfo previewed;
    browser->onPreview = [&] (auto& info) { previewed = info; };
    // With two to a page, the order ACBD puts B and D on the second page. The grid has three cells
    // because the first isn't a preset, so cell 1 is B.
    choose ("2");
    test::find<RUiPageComponent> (*browser)->onPageChosen (2);
    EXPECT_EQ (cells.getComponentMatrix().getNumCells(), 3);
    cells.onChosen (1, RUiBrowserListBox::Choice::byClick);
    EXPECT_EQ (previewed.preset.uniqueId, "B");
    EXPECT_EQ (previewed.file.getFileName(), "B_2.png");
    previewed = {};
    // The preview is announced again, now with the other picture, and the file may still have to
    // be fetched, hence the wait.
    browser->SetShowPosterImage (true);
    EXPECT_TRUE (until ([&] { return previewed.file.getFileName() == "B_1.png" && previewed.file.existsAsFile(); }));
    // The handler refers to a local variable, while the controller lives on until the fixture is
    // destroyed.
    browser->onPreview = nullptr;

    tick ("All");
    tick ("");    // the group
    applyFilters();
    // Still sorted by downloads, 9 before 1. Of these two only B, rated 5, passes the limit of
    // four stars below; A has 3.
    EXPECT_EQ (listed(), "AB");
    choose ("4 Stars & Up");
    applyFilters();
    EXPECT_EQ (listed(), "B");
    choose ("Rating");
    listed();
    // The document sent holds the filter and the sorting but nothing about stars, so that limit is
    // applied to the list after it has arrived.
    EXPECT_EQ (servers.community.requests ("getlist_Presets").back().field ("XMLdoc"),
               "<xDoc><productid>F</productid><filterby>8</filterby><installedproducts></installedproducts><sortby>rating</sortby></xDoc>");
}

TEST (Replies, BringNoMoreThanAWindowCanShow)
{
    // 100000 repetitions go far beyond each limit tested here.
    const auto many = [] (const char* text) { return String::repeatedString (text, 100000); };
    const auto presets = FontPresetData::parseList ("<x ><n>" + many ("long") + "</n><dp>" + many ("DSGBK001,") + "</dp></x>");
    ASSERT_EQ (presets.size(), 1u);
    // The name of 400000 letters is cut to 300, which is 75 times "long".
    EXPECT_EQ (presets[0].presetName, String::repeatedString ("long", 75));
    EXPECT_LT (presets[0].dependencyList.length(), 20000);
    // Of the 100000 presets in the reply, the first 20000 are the most that is kept.
    EXPECT_EQ (FontPresetData::parseList (many ("<x ><u>1</u></x>")).size(), 20000u);
    EXPECT_LT (FontPresetData::parseList ("path=\"http://a/" + many ("b/") + "\"<x ><p>1</p></x>")[0].presetUrl.length(), 2001);

    EXPECT_TRUE (WebService::isWebAddress ("https://a/" + String::repeatedString ("b", 3000)));
    EXPECT_FALSE (WebService::isWebAddress ("https://a/" + many ("b")));

    // The ending decides, also behind a path. For a file that the desktop could run, or one
    // without an ending, the name comes back empty.
    for (const auto& [name, isTaken] : { std::pair ("Pack.tzd", true), { "/shop/Pack.zip", true }, { "Film.desktop", false },
                                         { "start.sh", false }, { "Makefile", false } })
        EXPECT_EQ (WebService::nameOfDownload (name).isNotEmpty(), isTaken) << name;

    const auto filters = many ("<filter name='All' value='1'/>");
    EXPECT_EQ (FilterStructure::parseList ("<xDoc >" + filters + "</xDoc>").size(), 1000u);
    // Filters inside <exclusive> are left out altogether, not just counted against the limit of
    // 1000.
    EXPECT_EQ (FilterStructure::parseList ("<xDoc ><exclusive>" + filters + "</exclusive></xDoc>").size(), 0u);
}

TEST (Replies, KeepNobodyWaitingWhoHasLeft)
{
    // About 20 million characters, enough for the parser to be still busy when the worker is
    // destroyed at the end of the block.
    const auto reply = String::repeatedString ("<x ><n>" + String::repeatedString ("long", 500) + "</n></x>", 10000);
    const auto start = std::clock();    // a busy machine may take its time
    {
        ServiceWorker worker;
        worker.run ([reply] { return FontPresetData::parseList (reply); }, [] (auto&) {});
        juce::Thread::sleep (100);
    }
    // std::clock() counts the processor time of the process and not the time that passes, so the
    // sleep costs next to nothing. What is measured is how soon the parsing gives up.
    EXPECT_LT (double (std::clock() - start) / CLOCKS_PER_SEC, 1.0);
}

// With the status of success.
TEST_F (Servers, AServiceThatIsOutOfOrderHasSaidNothing)
{
    signIn ("ann@example.org");
    const auto& customer = *GeneralUtils::GetCustomerInstance();
    const FontPresetManager presets (customer);
    const WebDownloads purchases (customer);

    for (const std::string reply : { "Rate limit exceeded.", R"({"error":"busy"})", "<Fault><Reason>Overload</Reason></Fault>",
                                     "<b>Fatal error</b>: Allowed memory size exhausted",
                                     R"(<xDoc path="" productid=""><error>Server too busy</error></xDoc>)",
                                     R"(<xDoc path=""><result><error>Database timeout</error></result></xDoc>)" })
    {
        SCOPED_TRACE (reply);
        int error = 0;
        // One reply for every call to the service, so that each function below has to recognise by
        // itself that it holds no answer.
        servers.serve ("/KorvaneWebService/", reply);
        EXPECT_FALSE (Customer::DoLogin ("ann@example.org", "se=cret&1", error, {}));
        EXPECT_EQ (error, Customer::unusableReply);    // and not the password's fault
        EXPECT_FALSE (presets.GetPresetList (0, FontPresetManager::keAge, "F", {}));
        EXPECT_FALSE (presets.GetDependeciesOnUniqueId ("A"));
        // The result is an optional: empty means that the service didn't say, which is different
        // from a false that it did say.
        EXPECT_FALSE (presets.CheckFileAvailabilityOnUniqueId ("A"));
        EXPECT_FALSE (presets.SetRatingForFonts ("1", 5));
        EXPECT_FALSE (purchases.ScanForNewDownloads());
        // Here the failure doesn't show as a missing result but as one that is marked refused.
        EXPECT_TRUE (purchases.GetDownloadFileInfo ("1", true)->isRefused);
    }

    int error = 0;
    // The counterpart to the loop: "Try again later" in the text doesn't make this an outage. The
    // login fails with error 0, which leaves the fault with the password.
    servers.serve ("/KorvaneWebService/", "<xDoc path=\"\"><error>Wrong password. Try again later.</error></xDoc>");
    EXPECT_FALSE (Customer::DoLogin ("ann@example.org", "wrong", error, {}));
    EXPECT_EQ (error, 0);

    // Three outcomes are told apart: no statement gives an empty optional, "yes" or "1" gives
    // true, and a reported failure gives false.
    for (const auto& [reply, isThere] : { std::pair ("<xDoc path=\"\"></xDoc>", std::optional<bool>()), { "<xDoc>yes</xDoc>", true },
                                          { "1", true }, { "<xDoc path=\"\"><error>failed</error></xDoc>", false } })
    {
        servers.serve ("/KorvaneWebService/", reply);
        EXPECT_EQ (presets.CheckFileAvailabilityOnUniqueId ("A"), isThere) << reply;
    }
}

TEST_F (Browser, APictureThatBrokeOffIsFetchedAgain)
{
    auto& images = BrowserController::GetInstance()->images;
    // The filler is also the character that ends a GIF, so the part that was cut off ends with it
    // as well. The JPEG has an end mark early on, before its last scan, and a note after the real
    // one. Looking for the mark anywhere, or only in the last bytes, would therefore judge
    // wrongly.
    const std::string lines (2000, ';');

    for (const auto& [name, whole] : { std::pair ("a.png", "\x89PNG IDAT" + lines + "IEND"), { "a.gif", "GIF89a" + lines + std::string ("\0;", 2) },
                                       { "a.jpg", "\xff\xd8 a small one: \xff\xda \xff\xd9 \xff\xda" + lines + "\xff\xd9 a note" } })
    {
        const auto path = String ("/cut/") + name, address = servers.address (path);
        // A file kept from before would satisfy want() without any request.
        images.fileOf (address).deleteFile();
        servers.serve (path, whole);
        // Without a length, the transfer itself doesn't show that the reply is too short; only the
        // content can.
        servers.setFault (path, { .cutAt = 1000, .noLength = true });
        EXPECT_FALSE (images.want (address));
        ASSERT_TRUE (until ([&] { return ! servers.requests (path).empty(); }));
        servers.setFault (path, {});
        // The break may be noticed later than the server sees the request, so failed pictures are
        // released anew on each round and not just once.
        EXPECT_TRUE (until ([&] { images.tryFailedAgain(); return images.want (address); })) << name;
        EXPECT_EQ (images.fileOf (address).getSize(), juce::int64 (whole.size())) << name;
    }
}

TEST_F (Browser, KeptPicturesDontFillTheDrive)
{
    auto& images = BrowserController::GetInstance()->images;
    const auto old = images.fileOf ("old.png");    // of an earlier session
    // Leaves the big file as the only one there. It has to exist before the browser is opened, to
    // count as left over.
    old.getParentDirectory().deleteRecursively();
    old.create();
    // Sets a length of 2 GiB without writing the content; many file systems take up no room for
    // it.
    std::filesystem::resize_file (old.getFullPathName().toStdString(), 2ull << 30);
    open (*BrowserController::GetInstance());
    listed();
    browser->ForceDownload ("A");
    // Checked without waiting: the old file has to be gone by the time ForceDownload() returns.
    EXPECT_FALSE (old.exists());
    EXPECT_TRUE (until ([&] { return images.fileOf ("A_1.png").existsAsFile(); }));
}

// The service can name the same one for all, and ids of any length.
TEST_F (Browser, APictureOfThousandsOfPresetsIsShownAtOnce)
{
    // All 5000 presets share one thumbnail, so a single arrival concerns the whole list. Their ids
    // differ only after 1000 equal letters: looking up each by comparing ids could take up to 5000
    // x 5000 x 1000 steps.
    std::string list = "<xDoc path=\"" + servers.address ("/presets/").toStdString() + "\" productid=\"F\">";

    for (int i = 0; i < 5000; ++i)
        list += "<x ><u>" + std::string (1000, 'a') + std::to_string (i) + "</u><t>one.png</t></x>";

    servers.serve ("/KorvaneWebService/", list + "</xDoc>");
    open (*BrowserController::GetInstance());
    listed();
    ASSERT_EQ (browser->getPresets().size(), 5000u);
    // Processor time again, so that other programs on the machine don't spoil the measurement.
    const auto start = std::clock();
    test::find<CommunityGrid> (*browser)->pictureArrived (browser->getPresets()[0].thumbnailUrl);
    EXPECT_LT (double (std::clock() - start) / CLOCKS_PER_SEC, 3.0);
}

TEST_F (Browser, RatesCommentsAndChangesOnlyHisOwn)
{
    open (*BrowserController::GetInstance());
    listed();
    EXPECT_EQ (menuOf (1), "Refresh");
    signIn ("ann@example.org");
    // Nothing here asks for the list: signing in reloads it by itself.
    EXPECT_EQ (listed(), "BACD");
    EXPECT_EQ (menuOf (0), "");
    // Cell 1 is B, which belongs to ann, so she may delete and rename it. Cell 2 is A, which is
    // bob's.
    EXPECT_EQ (menuOf (1), "Refresh,Delete,Rename,Download Again");
    EXPECT_EQ (menuOf (2), "Refresh,Download Again");

    juce::Component& cell = *test::find<RUiBrowserListBox> (*browser)->findCell (2);
    cell.mouseUp (test::mouseAt (cell, cell.getWidth() - 16, cell.getHeight() - 10));    // its fourth star
    ASSERT_TRUE (until ([&] { return browser->find ("A")->myRating == 4; }));
    // The average of the 3 it had and the new 4.
    EXPECT_EQ (browser->find ("A")->rating, 3.5);
    {
        const ModalAnswers answers ({ [] (juce::Component& dialog)
        {
            named<juce::TextEditor> (dialog, "Comments").setText ("Hot & <b>");
            test::picture (dialog, "comment");
            ModalAnswers::click ("Post Comment") (dialog);
        } });
        EXPECT_TRUE (browser->UploadComments ("A", "Family"));
    }

    ASSERT_TRUE (until ([&] { return browser->find ("A")->commentCount == 1; }));
    EXPECT_EQ (servers.community.findPreset ("A")->comments[0], "Hot & <b>");

    // A isn't hers. The browser passes the wish on, the service refuses, and the customer is told.
    expectMessage (serverProblem, [&] { browser->RenameFont ("A", "Mine"); });
    EXPECT_FALSE (FontPresetManager (GeneralUtils::GetCustomerInstance()).SetRatingForFonts ("unknown", 3));
    browser->RenameFont ("B", "Bronze");
    ASSERT_TRUE (until ([&] { return browser->find ("B")->presetName == "Bronze"; }));
    {
        // Deleting asks for confirmation first, so the answer has to be in place before the entry
        // is carried out.
        const ModalAnswers answers ({ ModalAnswers::click ("OK") });
        menuOf (1, "Delete");
    }

    ASSERT_TRUE (until ([&] { return browser->find ("B") == nullptr; }));

    // The last value makes this account an administrator's, for whom the "Deleted" filter lists
    // what customers no longer see.
    servers.community.addAccount ({ "root@example.org", "se=cret&1", "", "", true });
    signIn ("root@example.org");
    tick ("Deleted");
    applyFilters();
    EXPECT_EQ (listed(), "B");
    EXPECT_EQ (menuOf (1, "Undo Delete"), "Refresh,Undo Delete,Delete Permanently");
    // Looked up at the server, since the list shown here need not have changed yet.
    EXPECT_TRUE (until ([&] { return ! servers.community.findPreset ("B")->isDeleted; }));
}

TEST_F (Browser, WhatWasWrittenWhileTheServiceIsDownIsThereForAnotherTry)
{
    open (*BrowserController::GetInstance());
    signIn ("ann@example.org");
    listed();

    const std::pair<const char*, std::function<void()>> forms[]
    {
        { "Post Comment", [&] { browser->UploadComments ("A", "Family"); } },
        { "Send", [&] { browser->HandleSendFilterSuggestion(); } }
    };

    for (const auto& [button, openForm] : forms)
    {
        SCOPED_TRACE (button);
        String shown;
        // Makes an answer that notes what the field already holds, appends some words and presses
        // a button. The noted text shows whether a draft was kept from the time before.
        const auto add = [&] (const char* words, const char* thenPress)
        {
            return [=, &shown] (juce::Component& dialog)
            {
                auto& field = *test::find<juce::TextEditor> (dialog);
                shown = field.getText();
                field.setText (shown + words);
                ModalAnswers::click (thenPress) (dialog);
            };
        };

        {
            bool isTold = false;
            servers.setDown (true);
            // The first answer sends the form, the second closes the message about the failure.
            // The server comes back only after that message, so the first try can't succeed late.
            const ModalAnswers answers ({ add ("Long", button), [&] (auto& message) { isTold = true; message.exitModalState (0); } });
            openForm();
            EXPECT_TRUE (until ([&] { return isTold; }));
            servers.setDown (false);
        }
        {
            const ModalAnswers answers ({ add ("er", button) });
            openForm();
            // The form opens with the text of the failed try. With "er" added, "Longer" is sent.
            EXPECT_EQ (shown, "Long");
        }

        // The draft is dropped only when the service has taken the text, so the form is opened and
        // cancelled until its field is empty.
        EXPECT_TRUE (until ([&, &openIt = openForm]    // it has arrived
        {
            const ModalAnswers answers ({ add ("", "Cancel") });
            openIt();
            return shown.isEmpty();
        }));
    }

    EXPECT_EQ (servers.community.findPreset ("A")->comments[0], "Longer");
}

TEST_F (Browser, APresetComesAfterAllThatItNeedsOrNotAtAll)
{
    signIn ("ann@example.org");
    open (*BrowserController::GetInstance());
    listed();
    // T2 counts as present on the machine from here on, so only T1 has to be fetched for A and B.
    browser->downloads.isInstalled = [] (auto& id, bool) { return id == "T2"; };

    expectMessage ("You need Grainbench volume 1, Grainbench volume 12 installed on your machine to download this font.",
                   [&] { browser->DownloadFont ("C"); });
    // The texture that D needs is unknown to the service. D must then not be fetched without it,
    // nor be left in a state of waiting.
    expectMessage (serverProblem, [&] { browser->DownloadFont ("D"); });
    EXPECT_EQ (stateOf ("D"), State::notDownloaded);

    // T1 stalls after its first byte, which keeps A and B waiting while the settings are changed.
    servers.setFault ("/presets/T1.tzTexture.zip", { .holdAt = 1 });
    browser->DownloadFont ("A");
    browser->DownloadFont ("B");
    ASSERT_TRUE (until ([&] { return servers.community.requests ("get_Info_On_Identifier").size() == 3
                               && ! servers.requests ("/presets/T1.tzTexture.zip").empty(); }));
    EXPECT_EQ (browser->getStateTip (*browser->find ("A")), "Downloading Textures");
    // From the first arrival on, everything counts as installed. As T1 is the first file to come,
    // this is the moment when the presets may follow it.
    browser->downloads.isInstalled = [&] (auto& id, bool) { return id == "T2" || ! arrived.isEmpty(); };
    // The folder changes while the downloads wait. Both files still arrive in the old one, so the
    // destination is settled at the click.
    browser->presetDownloadPath = folder.getChildFile ("Other family");
    servers.setFault ("/presets/T1.tzTexture.zip", {});
    // Three files for two presets: the texture they share comes once, and before both.
    ASSERT_TRUE (until ([&] { return arrived.size() == 3; }));
    EXPECT_EQ (arrived[0], "Textures/T1.tzTexture");
    EXPECT_TRUE (arrived.contains ("Downloaded/A.tzfont") && arrived.contains ("Downloaded/B.tzfont"));
    EXPECT_TRUE (servers.requests ("/presets/T2.tzTexture.zip").empty());

    browser->presetDownloadPath = folder;
    EXPECT_EQ (stateOf ("A"), State::downloaded);
    // A forced download brings a bad file over a good one. The earlier copy must survive, the
    // packed file must be removed, and the count stays at 9 + 1 = 10.
    servers.serve ("/presets/A.tzfont.zip", "damaged");
    browser->downloads.isSound = [] (auto& file, auto&) { return file.loadFileAsString() != "damaged"; };
    expectMessage (serverProblem, [&] { browser->DownloadFont ("A", true); });
    EXPECT_EQ (folder.getChildFile ("Downloaded/A.tzfont").loadFileAsString(), "aaa");
    EXPECT_FALSE (folder.getChildFile ("Downloaded/A.tzfont.zip").exists());
    EXPECT_EQ (servers.community.findPreset ("A")->downloads, 10);

    browser->downloads.isInstalled = [] (auto&, bool) { return false; };
    servers.serve ("/presets/T1.tzTexture.zip", "damaged");
    // T2 hangs while T1 turns out damaged. A can't be completed any more, so the queue has to let
    // go of T2 too, without waiting for it.
    servers.setFault ("/presets/T2.tzTexture.zip", { .holdAt = 1 });
    juce::StringArray repeated;
    std::set<String> awaited;
    // Called with an id when an address is noted and with an empty one when it is taken back. An
    // empty set at the end means that no note was left behind.
    browser->downloads.noteRepeated = [&] (auto& url, auto& id)
    {
        repeated.add (id);
        id.isEmpty() ? (void) awaited.erase (url) : (void) awaited.insert (url);
    };
    expectMessage (serverProblem, [&] { browser->DownloadFont ("A", true); });
    EXPECT_TRUE (until ([] { return DQConnection::GetInstance().getQueue().empty(); }));    // nor does the other texture come
    EXPECT_TRUE (repeated.contains ("T1") && repeated.contains ("T2") && awaited.empty());
}

// The server packs none of these, and has one address for several.
TEST_F (Browser, WhatCameFromAnAddressStaysWhenItHasAnotherOneByThen)
{
    auto& shared = servers.community;
    // X1 and X2 have the same file name and therefore the same address, but different content.
    shared.addPreset ({ .uniqueId = "X1", .name = "Sunset", .fileType = "tzTexture", .bytes = "X1", .fileName = "Sunset.tzTexture" });
    shared.addPreset ({ .uniqueId = "X2", .name = "Sunset", .fileType = "tzTexture", .bytes = "X2", .fileName = "Sunset.tzTexture" });

    for (auto* id : { "E1", "E2" })
        shared.addPreset ({ .uniqueId = id, .name = id, .productId = "F", .bytes = id, .children = String (id).replace ("E", "X"),
                            .fileName = String (id) + ".tzfont" });

    signIn ("ann@example.org");
    open (*BrowserController::GetInstance());
    listed();
    // X1 counts as installed once something has arrived, while X2 never does. The content of a
    // sound file equals its id here.
    browser->downloads.isInstalled = [&] (auto& id, bool) { return id == "X1" && ! arrived.isEmpty(); };
    browser->downloads.isSound = [] (auto& file, auto& id) { return file.loadFileAsString() == id; };
    const auto texture = folder.getChildFile ("Textures/Sunset.tzTexture"), look = folder.getChildFile ("Downloaded/E1.tzfont");

    browser->DownloadFont ("E1");
    ASSERT_TRUE (until ([&] { return arrived.size() == 2; }));
    EXPECT_EQ (texture.loadFileAsString() + look.loadFileAsString(), "X1E1");

    // The shared address still delivers X1's content, which isn't sound for X2. E2 must fail, and
    // the texture that E1 uses must stay as it was.
    expectMessage (serverProblem, [&] { browser->DownloadFont ("E2"); });    // its texture isn't there
    EXPECT_EQ (texture.loadFileAsString(), "X1");

    servers.serve ("/presets/Sunset.tzTexture", "X2");
    browser->DownloadFont ("E2");
    ASSERT_TRUE (until ([&] { return arrived.size() == 4; }));
    EXPECT_EQ (texture.loadFileAsString(), "X1");
    // X2 got a name of its own next to X1. The list of arrivals tells which, as the third entry
    // after X1 and E1.
    EXPECT_EQ (folder.getChildFile (arrived[2]).loadFileAsString(), "X2");

    servers.serve ("/presets/E1.tzfont", "exchanged");
    expectMessage (serverProblem, [&] { browser->DownloadFont ("E1", true); });
    EXPECT_EQ (look.loadFileAsString(), "E1");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles, "*.zip"), 0);
}

// What has arrived of a file stays for as long as the queue has it, and a preset may need two hundred.
TEST_F (Browser, FilesThatBreakOffDontFillTheDrive)
{
    constexpr int number = 20, most = 4;
    juce::StringArray ids;

    for (int i = 0; i < number; ++i)
    {
        ids.add ("X" + String (i));
        servers.community.addPreset ({ ids[i], ids[i], "Texture", "tzTexture", std::string (1000, 'x'), "bob@example.org" });
        // Each transfer breaks off after 900 bytes, so each texture that is started leaves a part
        // behind.
        servers.setFault ("/presets/" + ids[i] + ".tzTexture.zip", { .cutAt = 900 });
    }

    servers.community.addPreset ({ "E", "Endless", "F", "tzfont", "eee", "bob@example.org", ids.joinIntoString (",") });
    signIn ("ann@example.org");
    open (*BrowserController::GetInstance());
    listed();
    browser->DownloadFont ("E");
    const auto& queue = DQConnection::GetInstance().getQueue();
    const auto isPaused = [] (auto& item) { return item.state == DownloadDescription::kePause; };
    // The queue has given up for now but has kept its entries, which is why it must not be empty.
    EXPECT_TRUE (until ([&] { return ! queue.empty() && std::ranges::all_of (queue, isPaused); }));
    // Of twenty textures at most four may have been started, so the parts on the drive stay few
    // however many a preset needs.
    EXPECT_LE (folder.getChildFile ("Textures").getNumberOfChildFiles (File::findFiles, "*_part"), most);
    EXPECT_EQ (stateOf ("E"), State::downloading);    // it goes on with a click
}

TEST_F (Browser, BlendsAreFilteredByWhatIsHereAndProjectsComeFromTheirOwnAddress)
{
    signIn ("ann@example.org");
    open (*GBKBrowserController::GetInstance());
    listed();
    browser->DownloadFont ("C");
    ASSERT_TRUE (until ([&] { return stateOf ("C") == State::downloaded; }));
    tick ("Items not downloaded");
    applyFilters();
    // The list BACD without C, which is the one that has been downloaded.
    EXPECT_EQ (listed(), "BAD");

    GeneralUtils::browsing().filterMode = 2;
    // The mode was changed behind the panel's back, so the panel has to be built anew. In this
    // mode a tick takes effect without "Filter Now".
    browser->filterPanel.refresh();
    tick ("Downloaded Mix");
    EXPECT_EQ (listed(), "C");
    test::picture (*browser, "community-mix");

    // The content differs from the "bbb" that B has among the presets, so the file itself shows
    // which address was used.
    servers.serve ("/projects/B.tzfont.zip", "project");
    open (*AfterEffectsBrowserController::GetInstance());
    listed();
    EXPECT_EQ (menuOf (0), "Refresh");
    browser->DownloadFont ("B");
    EXPECT_TRUE (until ([&] { return folder.getChildFile ("Downloaded/B.tzfont").loadFileAsString() == "project"; }));
}

// Whatever the servers do while he clicks about: what he wants is there in the end, and whole.
TEST_F (Browser, AHurriedCustomerGetsWhatHeWantsThoughTheServersStumble)
{
    juce::StringArray ids;

    for (int i = 0; i < 8; ++i)
    {
        ids.add ("P" + String (i));
        // Each preset consists of 50000 times its own letter, P0 of a, P1 of b, so a mixture or a
        // part can be told from a whole file. Every second one needs both textures.
        servers.community.addPreset ({ ids[i], ids[i], "G", "tzfont", std::string (50000, char ('a' + i)), "ann@example.org",
                                       i % 2 == 0 ? "T1,T2" : "" });
    }

    signIn ("ann@example.org");
    const ReadsNothing hurry;

    for (int walk = 0; walk < numberOfWalks(); ++walk)
    {
        // The number of the walk is the seed, so the choices of a failed walk can be drawn again.
        // The timing still varies.
        juce::Random random (walk);
        String steps;
        juce::StringArray places;
        folder.deleteRecursively();
        open (*BrowserController::GetInstance());
        browser->SetTzFontsProductId ("G");
        // Only sizes are compared: 50000 for the presets, and 4 for the textures, whose contents
        // "rust" and "moss" have four letters each.
        browser->downloads.isSound = [] (auto& file, auto& id) { return file.getSize() == (id.startsWithChar ('P') ? 50000 : 4); };

        for (int step = 0; step < 60; ++step)
        {
            const auto id = ids[random.nextInt (ids.size())];
            const auto place = juce::StringArray ("/", "/presets/", "/presets/" + id + ".tzfont.zip", "/presets/T1.tzTexture.zip",
                                                  "/KorvaneWebService/")[random.nextInt (5)];
            // Two of the eleven entries are no fault, so a place that was disturbed can also
            // recover during the walk.
            const standin::Fault faults[] { {}, {}, { .status = 500 }, { .status = 404 }, { .cutAt = 1 }, { .cutAt = 20000 },
                                            { .holdAt = 0 }, { .holdAt = 30000 }, { .noRanges = true },
                                            { .cutAt = 30000, .noLength = true }, { .cutAt = 100, .inChunks = true } };
            // Seven of the twelve actions have a case of their own. The other five start a
            // download, of which one in four is forced.
            const int fault = random.nextInt (int (std::size (faults))), action = random.nextInt (12);
            steps << action << id << " " << place << fault << "\n";
            servers.setFault (place, faults[fault]);
            places.add (place);
            auto& queue = DQConnection::GetInstance();

            switch (action)
            {
                case 0:     browser->GetPresetList(); break;
                case 1:     browser->ForceDownload (id); break;
                case 2:     browser->DownloadPreviewImage (id); break;
                case 3:     browser->SetTzFontsProductId (random.nextBool() ? "F" : "G"); break;
                case 4:     browser->SetRatingForFont (id, 3); break;
                // The address is copied into a String of its own, since the entry that it comes
                // from may leave the queue during the call.
                case 5:     if (! queue.getQueue().empty()) queue.RequestStopDownload (String (queue.getQueue().front().url)); break;
                case 6:     if (! queue.getQueue().empty()) queue.RequestPauseDownload (String (queue.getQueue().back().url)); break;
                default:    browser->DownloadFont (id, random.nextInt (4) == 0);
            }

            test::pumpPosted();
            // Runs the message loop for up to 59 ms, so that replies arrive between the steps at
            // changing moments.
            juce::MessageManager::getInstance()->runDispatchLoopUntil (random.nextInt (60));
        }

        for (const auto& place : places)
            servers.setFault (place, {});

        // The walk may have ended on product F, where none of the wanted presets is listed.
        browser->SetTzFontsProductId ("G");
        listed();

        const auto isWhole = [&] (const String& id)
        {
            // Stands for a customer who clicks again. As until() repeats the check, a download
            // that was stopped, paused or failed gets further tries.
            if (stateOf (id) != State::downloaded)
                browser->DownloadFont (id);

            const auto letter = char ('a' + ids.indexOf (id));
            return folder.getChildFile ("Downloaded/" + id + ".tzfont").loadFileAsString() == String (std::string (50000, letter));
        };

        EXPECT_TRUE (until ([&]
        {
            // Exactly eight files means that no unfinished parts and no second copies under other
            // names are left. The check stops at the first preset that isn't whole, so they are
            // asked for one after another.
            return std::ranges::all_of (ids, isWhole) && folder.getChildFile ("Downloaded").getNumberOfChildFiles (File::findFiles) == 8;
        })) << "in walk " << walk << "\n" << steps;
    }
}
