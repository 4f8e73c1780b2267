#include <markuporders/XmlCommands.h>
#include <platform/desktop/Signature.h>
#include <standin/Server.h>
#include <testkit/TestKit.h>
#include <fcntl.h>
#include <future>
#include <sys/file.h>
#include <sys/syscall.h>
#include <unistd.h>

using juce::File;
using juce::String;

// As where each can only remove what is his
static juce::String closedFolder;

extern "C" int renameat (int from, const char* name, int to, const char* newName) noexcept
{
    const auto isClosed = [] (int folder)
    {
        std::array<char, 4096> path {};
        return closedFolder.isNotEmpty() && readlink (("/proc/self/fd/" + std::to_string (folder)).c_str(), path.data(), path.size() - 1) > 0
            && closedFolder == path.data();
    };
    return isClosed (from) || isClosed (to) ? (errno = EPERM, -1) : (int) syscall (SYS_renameat, from, name, to, newName);
}

namespace
{
    // Folder N is the subfolder "N".
    struct Scripts : testing::Test, XmlCommands
    {
        File GetPathOnIndex (int index) override     { return root.getChildFile (String (index)); }
        File GetOtherPathOnIndex (int) override      { return hasOtherPlace ? root.getChildFile ("other") : File(); }
        String GetUrlOnIndex (int) override          { return server.address ("/files/"); }

        File put (const String& path, const String& text)
        {
            const auto file = root.getChildFile (path);
            EXPECT_TRUE (file.create() && file.replaceWithText (text));
            return file;
        }

        bool load (const String& elements)
        {
            return UnloadXmlFile(), LoadXmlFile (put ("script.xml", "<items>" + elements + "</items>"));
        }

        // The attributes of one whose file has these contents.
        static String download (const char* contents)    { return "operation='9' digest='" + desktop::digestOf (contents) + "' "; }

        bool run (const String& elements)     { return load (elements) && RunXmlFile(); }
        String textOf (const String& path)    { return root.getChildFile (path).loadFileAsString(); }
        bool has (const String& path)         { return root.getChildFile (path).exists(); }

        const File root = test::temporaryFolder();
        standin::Server server;
        bool hasOtherPlace = false;
    };
}

TEST_F (Scripts, WhatStandsInAnItemIsItsSubItemAndTheRootIsNone)
{
    ASSERT_TRUE (load ("<ITEM Name='a' OPERATION='9x' size='5000000000'><file name='b'/><item name='c'><item name='d'/></item></ITEM>"
                       "<update name='e' destLocation='999'><inner name='f'/></update>"));
    ASSERT_EQ (GetNumOfItems(), 3);
    EXPECT_EQ (items[0].name + items[0]._subItems.at (0).name + items[0]._subItems.at (1)._subItems.at (0).name + items[1].name
               + items[2].name, "abdef");
    EXPECT_TRUE (items[0].is (FileOperations::Download));
    EXPECT_EQ (items[0].size, 5000000000);
    EXPECT_EQ (items[1].size, -1);
    EXPECT_TRUE (isLaunchHandedOver());

    EXPECT_FALSE (load (""));
    EXPECT_FALSE (load ("<item"));
}

TEST_F (Scripts, FiltersDropTopLevelItems)
{
    const struct { const char* filter, * value, * left; } cases[] =
    {
        { "baseVersion", "3.0 Build 12", "ac" }, { "BASEVERSION", "3.1", "abc" }, { "osType", "1", "bc" }, { "osType", "01", "bc" },
        { "version", "2B", "ab" }, { "toFolder", "x", "abc" }, { "unknown", "", "abc" }
    };

    for (auto& c : cases)
    {
        load ("<item name='a' osType='1' baseVersion='3.0 build 12' toFolder='x'/><item name='b' baseVersion='3.0 Build 12_a'><item "
              "osType='1'/></item><item name='c' version='2b'/>");
        AddFilter (c.filter, c.value);
        EXPECT_EQ (std::accumulate (items.begin(), items.end(), String(), [] (auto names, auto& item) { return names + item.name; }),
                   c.left) << c.filter;
    }
}

TEST_F (Scripts, VersionsHaveAnOrder)
{
    const char* rising[] = { "", "3.0", "3.0 Build 9_z", "3.0 Build 10", "3.0 Build 10_a", "3.0 build 10_B", "3.10 Build 1", "3.9" };

    for (std::size_t i = 1; i < std::size (rising); ++i)
        EXPECT_TRUE (IsUpdateFound (rising[i - 1], rising[i]) && ! IsUpdateFound (rising[i], rising[i - 1])
                      && ! IsUpdateFound (rising[i], rising[i])) << rising[i];
}

TEST_F (Scripts, OperationsWorkOnTheFolderThatIsMeant)
{
    put ("1/deep/tools", "a file that only has the name");
    put ("1/tools/run", "program").setExecutePermission (true);
    put ("1/deep/er/note.txt", "note");
    put ("2/sub/tools/old", "stays");

    ASSERT_FALSE (run ("<item operation='8' name='tools.app' srcLocation='1' destLocation='9'/>"));    // there is none of that name
    ASSERT_TRUE (run ("<item operation='8' name='tools' srcLocation='1' destLocation='3'><item operation='6' name='made' srcLocation='1' "
                      "fromFolder='tools'/></item><item operation='10' name='tools' srcLocation='3' destLocation='4'><item operation='2' "
                      "name='tools' srcLocation='4' destLocation='2' toFolder='sub'/></item><item operation='1' name='note.txt' "
                      "srcLocation='1' destLocation='5' toFolder='a/b'/><item operation='3' name='no*.txt' srcLocation='5' "
                      "arg='renamed.txt'/><item operation='4' name='tools' srcLocation='1'/><item operation='4' name='gone' "
                      "srcLocation='1'/><item operation='4' srcLocation='1'/><item operation='7' name='empty' srcLocation='6'/><item "
                      "operation='77'/>"));

    EXPECT_EQ (textOf ("2/sub/tools/run") + textOf ("2/sub/tools/old") + textOf ("5/renamed.txt"), "programstaysnote");
    EXPECT_EQ (access (root.getChildFile ("2/sub/tools/run").getFullPathName().toRawUTF8(), X_OK), 0);
    EXPECT_TRUE (has ("2/sub/tools/made") && has ("1/deep/tools") && has ("6/empty"));
    EXPECT_FALSE (has ("4/tools") || has ("1/tools"));
    EXPECT_EQ (getMainProgress(), 1.0);
}

// Several updates are unpacked side by side, and each has its "1.tpk".
TEST_F (Scripts, TakeWhatCameWithThem)
{
    put ("1/a/1.tpk", "another's");
    put ("1/b/1.tpk", "own");
    ASSERT_TRUE (LoadXmlFile (put ("1/b/Run.xml", "<items><item operation='1' name='1.tpk' srcLocation='1' destLocation='2'/></items>")));
    EXPECT_TRUE (RunXmlFile());
    EXPECT_EQ (textOf ("2/1.tpk"), "own");
}

TEST_F (Scripts, AnyFailureEndsTheRun)
{
    put ("1/cut.zip", "PK");
    put ("1/self.xml", "<items><item operation='13' name='self.xml' srcLocation='1'/></items>");
    server.serve ("/files/short", "123");

    for (auto& failing : std::initializer_list<String> {
             "<item><item operation='1' name='missing' srcLocation='1' destLocation='2'/></item>",
             "<item operation='10' name='cut' srcLocation='1' destLocation='2'/>",
             "<item operation='11' name='cut.zip' srcLocation='1' destLocation='2'/>",
             "<item operation='12' name='cut.zip' srcLocation='1' destLocation='2' arg='none.app'/>",
             "<item operation='13' name='self.xml' srcLocation='1'/>",
             "<item " + download ("123") + "name='missing' destLocation='2'/>",
             "<item " + download ("123") + "name='short' size='9' destLocation='2'/>",
             "<item " + download ("124") + "name='short' size='3' destLocation='2'/>",
             "<item operation='9' name='short' destLocation='2'/>" })
    {
        EXPECT_FALSE (run (failing + "<item operation='6' name='later' srcLocation='2'/>")) << failing;
        EXPECT_EQ (GetPathOnIndex (2).getNumberOfChildFiles (File::findFiles), 0) << failing;
    }
}

TEST_F (Scripts, ANestedScriptRunsOnlyItsOwnItemsAndADownloadCanBeCancelled)
{
    server.serve ("/files/a b/one", "12345");
    server.serve ("/files/held", std::string (100000, 'x'));
    server.setFault ("/files/held", { .holdAt = 50000 });
    put ("1/inner.xml", "<items><item " + download ("12345") + "name='one' fromFolder='a b' size='10' destLocation='2'/></items>");

    ASSERT_TRUE (load ("<item operation='13' name='inner.xml' srcLocation='1'/><item " + download ("held")
                       + "displayName='Second' name='held' destLocation='2'/>"));
    auto result = std::async (std::launch::async, [this] { return RunXmlFile(); });
    EXPECT_TRUE (test::pumpUntil ([&] { return GetCurrentDownloadItemName() == "Second" && getItemProgress() > 0; }, 60000));
    EXPECT_EQ (GetCurrentDownloadItemNumber(), 2);
    IsCancelOperations (true);

    EXPECT_FALSE (result.get());
    EXPECT_EQ (textOf ("2/one"), "12345");
    EXPECT_EQ (GetPathOnIndex (2).getNumberOfChildFiles (File::findFiles), 1);
    EXPECT_EQ (server.requests ("/files/a b/").size(), 1u);
}

TEST_F (Scripts, AColleaguesHalfDownloadInASharedFolderKeepsNobodyOut)
{
    server.serve ("/files/one", "12345");
    put ("2/one_part", "his");
    const int his = open ((GetPathOnIndex (2).getFullPathName() + "/one_part").toRawUTF8(), O_RDONLY | O_CLOEXEC);
    ASSERT_EQ (flock (his, LOCK_EX), 0);    // as long as it is being fetched

    ASSERT_TRUE (load ("<item " + download ("12345") + "name='one' destLocation='2'/>"));
    EXPECT_TRUE (RunXmlFile());
    close (his);
    EXPECT_EQ (textOf ("2/one"), "12345");
    EXPECT_EQ (textOf ("2/one_part"), "his");
    EXPECT_EQ (GetPathOnIndex (2).getNumberOfChildFiles (File::findFilesAndDirectories), 2);
}

TEST_F (Scripts, AColleaguesFolderWithAFilesNameKeepsItOutOfNoSharedFolder)
{
    server.serve ("/files/one", "12345");
    put ("1/two", "2");

    for (const auto& [name, text] : std::map<String, String> { { "one", "12345" }, { "two", "2" } })
    {
        put ("2/" + name + "/his", "kept");

        if (chown (root.getChildFile ("2/" + name).getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can give a folder away.";

        EXPECT_TRUE (run (name == "one" ? "<item " + download ("12345") + "name='one' destLocation='2'/>"
                                        : String ("<item operation='1' name='two' srcLocation='1' destLocation='2'/>")));
        EXPECT_EQ (textOf ("2/" + name), text);
        EXPECT_EQ (textOf ("2/" + name + "(2)/his"), "kept");
    }
}

TEST_F (Scripts, WhatAColleagueKeepsOutOfASharedFolderComesToTheOtherPlace)
{
    server.serve ("/files/one", "12345");
    put ("1/pack/two", "2");
    put ("2/one/his", "kept");
    put ("2/pack", "kept");
    ASSERT_TRUE (run ("<item operation='8' name='pack' srcLocation='1' destLocation='1'/>"));

    for (auto* name : { "2/one", "2/pack" })
        if (chown (root.getChildFile (name).getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can give files away.";

    const juce::ScopedValueSetter<String> closed (closedFolder, root.getChildFile ("2").getFullPathName());
    hasOtherPlace = true;
    EXPECT_TRUE (run ("<item " + download ("12345") + "name='one' destLocation='2'/>"));
    EXPECT_TRUE (run ("<item operation='10' name='pack' srcLocation='1' destLocation='2'/>"));
    EXPECT_EQ (textOf ("other/one") + textOf ("other/pack/two"), "123452");
    EXPECT_EQ (textOf ("2/one/his") + textOf ("2/pack"), "keptkept");
}
