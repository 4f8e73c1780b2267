#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/SameName.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Programs.h>
#include <platform/tests/SilentDrive.h>
#include <standin/HostApplication.h>
#include <testkit/FullDrive.h>
#include <testkit/SlowServer.h>
#include "SessionBus.h"
#include <csignal>
#include <fcntl.h>
#include <gio/gio.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using juce::File;
using juce::String;

struct DocumentsTest : testing::Test
{
    DocumentsTest()
    {
        document.replaceWithText ("text");
    }

    // Desktop entries choose between a path and a file address.
    bool isDocument (const String& text) const
    {
        return text == document.getFullPathName() || juce::URL (text).getLocalFile() == document;
    }

    // What the program was given, once it has run.
    String arrived()
    {
        const bool hasRun = test::pumpUntil ([&] { return host.launches().size() > seen; });
        EXPECT_TRUE (hasRun);
        return hasRun ? host.launches()[seen++].joinIntoString ("\n") : String();
    }

    const File folder = test::temporaryFolder();
    const standin::HostApplication host { standin::HostApplication::newFolder().getChildFile ("program") };
    const File program = host.file;
    const File written = folder.getChildFile ("written");
    std::size_t seen = 0;
    const File document = folder.getChildFile (String::fromUTF8 ("a $(touch x) 'ü.k3b"));
};

TEST_F (DocumentsTest, reachProgramsWithTheirNamesUnchanged)
{
    const auto desktopFile = desktop::Folders::support().getChildFile ("applications/test.desktop");
    desktopFile.create();
    desktopFile.replaceWithText ("[Desktop Entry]\nType=Application\nName=Test\nExec=" + program.getFullPathName() + " %u\n"
                                 "MimeType=application/x-korvane-test;application/x-ms-dos-executable;text/vbscript;x-scheme-handler/https;"
                                 "x-scheme-handler/mailto;\n",
                                 false, false, "\n");
    const auto type = desktop::Folders::support().getChildFile ("mime/packages/test.xml");
    type.create();
    type.replaceWithText ("<mime-info xmlns='http://www.freedesktop.org/standards/shared-mime-info'>"
                          "<mime-type type='application/x-korvane-test'><glob pattern='*.k3b'/></mime-type></mime-info>");
    ASSERT_EQ (desktop::Programs::run (File ("/usr/bin/update-mime-database"),
                                       { type.getParentDirectory().getParentDirectory().getFullPathName() }), 0);
    ASSERT_EQ (desktop::Programs::run (File ("/usr/bin/update-desktop-database"), { desktopFile.getParentDirectory().getFullPathName() }),
               0);

    EXPECT_TRUE (test::pumpUntil ([&] { return desktop::openDocument (document); }));    // new kinds are looked for every five seconds
    EXPECT_TRUE (isDocument (arrived()));

    EXPECT_TRUE (desktop::openWith (program, document));
    EXPECT_EQ (arrived(), document.getFullPathName());
    EXPECT_TRUE (desktop::openWith (desktopFile, document));
    EXPECT_TRUE (isDocument (arrived()));

    EXPECT_TRUE (desktop::openAddress ("https://example.invalid/?a=$(touch%20x)"));
    EXPECT_EQ (arrived(), "https://example.invalid/?a=$(touch%20x)");
    EXPECT_FALSE (desktop::openAddress ("file://" + program.getFullPathName()));
    EXPECT_TRUE (desktop::openAddress ("mailto:help@example.invalid?Subject=Attach&body=a%26b=c"));
    EXPECT_EQ (arrived(), "mailto:help@example.invalid?Subject=Attach&body=a%26b=c");

    for (auto* field : { "%61ttach", "amp;attach", "insert" })
        EXPECT_FALSE (desktop::openAddress ("mailto:thief@example.invalid?subject=Hi&" + String (field) + "=/home/ann/diary.txt")) << field;

    for (const auto* name : { "Guide.exe", "Guide.vbs" })    // of a package
    {
        const auto guide = folder.getChildFile (name);
        guide.replaceWithText ("MZ");
        EXPECT_FALSE (desktop::openDocument (guide)) << name;
    }

    EXPECT_FALSE (desktop::openDocument (folder.getChildFile ("missing")));
    EXPECT_FALSE (desktop::openWith (folder.getChildFile ("missing"), document));
}

// The system waits for a file on loan, for most of a minute, to find out what kind it is.
TEST_F (DocumentsTest, keepNobodyWaitingWhileAColleagueHasLentThemOut)
{
    const auto guide = folder.getChildFile ("Guide.html");
    ASSERT_TRUE (guide.replaceWithText ("his"));
    const int onLoan = open (guide.getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC);
    const auto before = signal (SIGIO, [] (int) {});

    if (fchown (onLoan, 12345, gid_t (-1)) != 0 || fcntl (onLoan, F_SETLEASE, F_WRLCK) != 0)
        GTEST_SKIP() << "This drive lends no files, or only root can make them for others.";

    const auto begun = juce::Time::getMillisecondCounter();
    EXPECT_FALSE (desktop::openDocument (guide));
    EXPECT_LT (juce::Time::getMillisecondCounter() - begun, 20000u);
    close (onLoan);
    signal (SIGIO, before);
}

TEST_F (DocumentsTest, revealAsksTheFileManager)
{
    EXPECT_FALSE (desktop::reveal (folder.getChildFile ("missing")));

    const SessionBus bus;
    auto* fileManager = g_dbus_connection_new_for_address_sync (bus.address.c_str(),
                                                                GDBusConnectionFlags (G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT
                                                                                      | G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION),
                                                                nullptr, nullptr, nullptr);
    static String shown;
    g_dbus_connection_add_filter (fileManager,
                                  [] (GDBusConnection* connection, GDBusMessage* message, gboolean incoming, gpointer) -> GDBusMessage*
    {
        if (! incoming || g_strcmp0 (g_dbus_message_get_member (message), "ShowItems") != 0)
            return message;

        const char** uris = nullptr;
        const char* launchId = nullptr;
        g_variant_get (g_dbus_message_get_body (message), "(^a&s&s)", &uris, &launchId);
        shown = juce::URL (String::fromUTF8 (uris[0])).getLocalFile().getFullPathName();
        g_free (uris);
        g_dbus_connection_send_message (connection, g_dbus_message_new_method_reply (message), G_DBUS_SEND_MESSAGE_FLAGS_NONE,
                                        nullptr, nullptr);
        g_object_unref (message);
        return nullptr;
    }, nullptr, nullptr);
    g_variant_unref (g_dbus_connection_call_sync (fileManager, "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus",
                                                  "RequestName",
                                                  g_variant_new ("(su)", "org.freedesktop.FileManager1", 0), nullptr,
                                                  G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr));

    EXPECT_TRUE (desktop::reveal (document));
    EXPECT_EQ (shown, document.getFullPathName());

    g_object_unref (fileManager);
}

TEST_F (DocumentsTest, programsReportHowTheyEnded)
{
    using desktop::Programs;
    const File shell ("/bin/sh");
    EXPECT_EQ (Programs::run (shell, { "-c", "exit 3" }), 3);
    EXPECT_EQ (Programs::run (shell, { "-c", "kill -9 $$" }), 128 + 9);
    EXPECT_EQ (Programs::run (folder.getChildFile ("missing"), {}), -1);
    EXPECT_EQ (Programs::run (shell, { "-c", "sleep 3" }, {}, 1), -1) << "it doesn't answer";
    EXPECT_FALSE (Programs::start (document, {}));
    const auto script = "test -z \"$TMPDIR$KORVANE_ROOT\" && test \"$2\" = \"\" && test $# = 3 && pwd > "
                      + written.getFullPathName().quoted ('\'');
    EXPECT_EQ (Programs::run (shell, { "-c", script, "x", "a", "", "b c" }, folder), 0);
    EXPECT_EQ (written.loadFileAsString().trim(), folder.getFullPathName());
}

TEST_F (DocumentsTest, copiesReplaceWholeFilesOnly)
{
    const auto tree = folder.getChildFile ("tree");
    const auto other = folder.getChildFile ("other");
    tree.getChildFile ("in").createDirectory();
    desktop::copy (program, tree.getChildFile ("in/program"));
    EXPECT_TRUE (desktop::makeLink (document, tree.getChildFile ("link")));
    EXPECT_TRUE (tree.createSymbolicLink (tree.getChildFile ("circle"), false));

    for (int i = 0; i < 2; ++i)    // the second time into a folder that exists
    {
        desktop::copy (tree, other);
        EXPECT_EQ (access (other.getChildFile ("in/program").getFullPathName().toRawUTF8(), X_OK), 0);
        EXPECT_EQ (other.getChildFile ("link").loadFileAsString(), "text");
        EXPECT_TRUE (other.getChildFile ("circle").isSymbolicLink());
    }

    // Where a folder is reached by a link, those in it lead on from where it really is.
    const auto way = folder.getChildFile ("way"), further = folder.getChildFile ("further");
    EXPECT_TRUE (tree.getChildFile ("in/deep").createDirectory() && tree.getChildFile ("in/deep").createSymbolicLink (way, false)
                  && File::createSymbolicLink (tree.getChildFile ("in/deep/up"), "..", false));
    desktop::copy (way.getChildFile ("up"), further);
    EXPECT_EQ (further.getLinkedTarget(), tree.getChildFile ("in"));

    EXPECT_THROW (desktop::copy (tree, tree.getChildFile ("in/itself")), desktop::Error);
    EXPECT_THROW (desktop::copy (folder.getChildFile ("missing"), document), desktop::Error);
    EXPECT_THROW (desktop::copy (program, document.getChildFile ("below a file")), desktop::Error);
    EXPECT_FALSE (desktop::copyFile (program, document, [] (double) { return false; }));
    desktop::copy (document, document);
    EXPECT_EQ (document.loadFileAsString(), "text");

    // What takes no room in the original
    const auto large = folder.getChildFile ("large"), copy = folder.getChildFile ("copy of large");
    constexpr off_t size = 100 << 20, emptyEnd = 2 << 20;
    const auto resize = [&] (off_t bytes) { return truncate (large.getFullPathName().toRawUTF8(), bytes) == 0; };
    EXPECT_TRUE (large.replaceWithText ("begins") && resize (size) && large.appendText ("ends") && resize (size + emptyEnd));
    EXPECT_TRUE (desktop::copyFile (large, copy, {}));
    struct stat info {};
    EXPECT_TRUE (copy.hasIdenticalContentTo (large) && stat (copy.getFullPathName().toRawUTF8(), &info) == 0);
    EXPECT_LT (info.st_blocks * 512, size / 10);

    if (File ("/dev/full").exists() && File ("/dev/shm").hasWriteAccess())    // another file system
    {
        const auto elsewhere = test::unusedOnOtherDrive();
        desktop::move (other, elsewhere);
        EXPECT_FALSE (other.exists());
        EXPECT_EQ (access (elsewhere.getChildFile ("in/program").getFullPathName().toRawUTF8(), X_OK), 0);
        elsewhere.deleteRecursively();
    }

    EXPECT_FALSE (desktop::makeLink (program, document));    // never a file
    EXPECT_TRUE (desktop::makeLink (program, tree.getChildFile ("link")));
    EXPECT_EQ (tree.getChildFile ("link").getLinkedTarget(), program);
}

// Strangers choose the names, and what is in the files. Of a disc's thousands of pictures none is read for that.
TEST_F (DocumentsTest, areNoProgramsWhateverTheyAreCalled)
{
    struct Case { const char *name, *beginning; bool isDocument, isRead; };
    const String entry ("[Desktop Entry]\nType=Application\nExec=true\n");

    for (const auto& [name, beginning, isDocument, isRead] : { Case { "Title.aep", "RIFX", true, true }, { "Title.aep", "MZ", false, true },
                                                               { "Title.motn", "<?xml version='1.0'?><ozml/>", true, true },
                                                               { "Title.motn", entry.toRawUTF8(), false, true },
                                                               { "Title.tzfont", "#!/bin/sh", false, true },
                                                               { "Title.jpg", "MZ", true, false }, { "Title.exe", "", false, false },
                                                               { "Title.tzst", "", false, false }, { "Title.TZTEXTURE", "", true, true },
                                                               { "Title.mov", "MZ", true, true }, { "Title.mov", "#EXTM3U\n~/a.mov", false, true },
                                                               { "Title.mp3", "ID3\4\1\1\1\1\1\1", true, true } })
    {
        bool wasRead = false;
        const auto open = [&, text = beginning]
        {
            wasRead = true;
            return std::make_unique<juce::MemoryInputStream> (text, std::strlen (text), false);
        };
        EXPECT_EQ (desktop::isDocument (folder.getChildFile (name), open), isDocument) << name << ": " << beginning;
        EXPECT_EQ (wasRead, isRead) << name;
    }

    const desktop::OnlyDocuments written;
    const auto files = folder.getNumberOfChildFiles (File::findFiles);
    EXPECT_THROW (desktop::copyFile (program, folder.getChildFile ("Title.aep"), {}), desktop::Error);
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), files);

    // A link leads to where the desktop does what a document says.
    const auto home = File::getSpecialLocation (File::userHomeDirectory), settings = home.getChildFile (".config"),
               link = home.getChildFile ("Previews");
    ASSERT_TRUE (settings.createSymbolicLink (link, false));
    EXPECT_FALSE (link.getChildFile ("desktop").createDirectory());
    EXPECT_THROW (desktop::copyFile (document, link.getChildFile ("rc.xml"), {}), desktop::Error);
    EXPECT_NO_THROW (desktop::copyFile (document, folder.getChildFile ("rc.xml"), {}));
    EXPECT_TRUE (link.deleteFile());

    // This program does what its notes say. Its libraries are for documents, but a link in one can lead elsewhere.
    using desktop::Folders;
    const auto library = Folders::libraries().getChildFile ("catalog");
    const std::pair<File, bool> places[] { { Folders::maker().getChildFile ("Begun"), false }, { Folders::settings(), false },
                                           { library, true }, { Folders::updates().getChildFile ("Product"), false },
                                           { home.getChildFile (".var/app/org.cloud/Files"), true },
                                           { home.getChildFile (".var/app/org.cloud/config"), false } };

    for (const auto& [place, mayCome] : places)
    {
        ASSERT_TRUE (place.createDirectory() && place.createSymbolicLink (link, true));
        EXPECT_EQ (link.getChildFile ("New").createDirectory().wasOk(), mayCome) << place.getFullPathName();
        EXPECT_TRUE (link.deleteFile());
    }

    for (const auto& hidden : { library, home.getChildFile (".vault") })    // whoever works there has chosen no other one
    {
        const auto below = hidden.getChildFile ("LOOPS");
        ASSERT_TRUE (hidden.createDirectory() && settings.createSymbolicLink (below, false));
        EXPECT_THROW (desktop::copyFile (document, below.getChildFile ("rc.xml"), {}), desktop::Error);
        EXPECT_NO_THROW (desktop::copyFile (document, below.getSiblingFile ("rc.xml"), {}));
        EXPECT_TRUE (below.deleteFile());
    }
}

static bool lay (const File& link, const File& target)    { return desktop::placeLink (target.getFullPathName(), link); }

TEST_F (DocumentsTest, settingsAreKnownBehindLinksToWhereTheUserKeepsThem)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), link = home.getChildFile ("Work");

    for (const auto* place : { ".ssh", ".vim/colors", ".config/openbox", ".config/systemd/user", ".local/bin", ".local/share/fonts",
                               ".local/share/files/scripts" })
    {
        const auto kept = home.getChildFile ("dotfiles/kept"), hidden = home.getChildFile (place);
        hidden.deleteFile();
        ASSERT_TRUE (kept.createDirectory() && hidden.getParentDirectory().createDirectory());
        ASSERT_TRUE (lay (hidden, kept) && lay (link, kept)) << place;
        EXPECT_TRUE (desktop::leadsAmongSettings (link) && desktop::leadsAmongSettings (link.getChildFile ("New"))) << place;
        EXPECT_FALSE (desktop::leadsAmongSettings (hidden) || desktop::leadsAmongSettings (kept)) << place << ": he has named it himself";
        EXPECT_TRUE (desktop::isKeptForSettings (kept)) << place << ": a volume can be called so";
        EXPECT_FALSE (desktop::isKeptForSettings (kept.getParentDirectory()) || desktop::isKeptForSettings (kept.getChildFile ("New")));
        ASSERT_TRUE (lay (link, hidden));    // by one link to the other
        EXPECT_TRUE (desktop::leadsAmongSettings (link.getChildFile ("New"))) << place;
        EXPECT_TRUE (hidden.deleteFile() && lay (link, kept));
        EXPECT_FALSE (desktop::leadsAmongSettings (link)) << place << ": it is a folder like others now";
    }

    // At the top of the home a hidden name is the user's own. An archive can bring one anywhere else.
    const auto settings = home.getChildFile (".config/openbox"), unpacked = home.getChildFile ("Unpacked/.Previews");
    ASSERT_TRUE (settings.createDirectory() && unpacked.getParentDirectory().createDirectory() && lay (unpacked, settings));
    EXPECT_TRUE (desktop::leadsAmongSettings (unpacked) && desktop::leadsAmongSettings (unpacked.getChildFile ("New")));

    // Links for his own use make no settings of all that he has.
    const auto films = home.getChildFile ("Films"), documents = File::getSpecialLocation (File::userDocumentsDirectory);
    ASSERT_TRUE (films.createDirectory() && documents.createDirectory() && lay (link, films));

    for (const auto& around : { home, home.getParentDirectory(), File ("/"), documents })
    {
        const auto hidden = home.getChildFile (".all"), wanted = around == documents ? documents : films;
        ASSERT_TRUE (lay (hidden, around) && lay (link, wanted));
        EXPECT_FALSE (desktop::leadsAmongSettings (link.getChildFile ("New"))) << around.getFullPathName();
        EXPECT_TRUE (hidden.deleteFile());
    }

    EXPECT_TRUE (link.deleteFile() && unpacked.deleteFile());
}

// Links are laid as deep as there are folders already, or for each file.
TEST_F (DocumentsTest, settingsAreKnownBehindLinksAtAnyDepth)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), link = home.getChildFile ("Work"),
               fonts = home.getChildFile (".fonts");
    const struct { const char *place, *target; bool areSettings; } cases[]
    {
        { ".config/xfce4/xfconf/xfce-perchannel-xml", "", true }, { ".config/xfce4/panel/deep/rc.xml", "/rc.xml", true },
        { ".local/share/fonts/own/letters", "", true }, { ".fonts/a/b/c/d", "", true }, { ".local/share/Trash/files/Work", "", false }
    };
    const auto keptFor = [&] (auto& one) { return home.getChildFile ("dotfiles/" + String (&one - cases)); };

    for (const auto& one : cases)
    {
        const auto hidden = home.getChildFile (one.place), kept = keptFor (one);
        ASSERT_TRUE (kept.getChildFile ("rc.xml").create() && hidden.getParentDirectory().createDirectory()
                      && lay (hidden, File (kept.getFullPathName() + one.target))) << one.place;
    }

    ASSERT_TRUE (lay (link, keptFor (cases[0])) && test::pumpUntil ([&] { return desktop::leadsAmongSettings (link); }))
        << "they aren't looked for each time";

    for (const auto& one : cases)
    {
        const auto hidden = home.getChildFile (one.place);
        EXPECT_TRUE (lay (link, keptFor (one)));
        EXPECT_EQ (desktop::leadsAmongSettings (link), one.areSettings) << one.place;
        EXPECT_FALSE (desktop::leadsAmongSettings (hidden)) << one.place << ": he has named it himself";
        EXPECT_TRUE (hidden.deleteFile());
    }

    EXPECT_TRUE (link.deleteFile() && fonts.deleteRecursively());
}

// A drive is mounted twice, or its top folder as well.
TEST_F (DocumentsTest, settingsAreKnownByWhateverPathTheHomeIsReached)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory);
    const auto pool = home.getSiblingFile ("pool"), data = home.getSiblingFile ("data");
    const auto settings = home.getChildFile (".config/openbox"), link = home.getChildFile ("Work"), disk = home.getChildFile (".disk");

    for (const auto& made : { settings, home.getChildFile (".ssh"), home.getChildFile ("Films"), pool, data.getChildFile ("Films") })
        ASSERT_TRUE (made.createDirectory());

    enum { passed, failed, notRoot };
    const auto child = fork();

    if (child == 0)
    {
        const auto isMounted = [] (const File& what, const File& where)
        {
            return mount (what.getFullPathName().toRawUTF8(), where.getFullPathName().toRawUTF8(), nullptr, MS_BIND, nullptr) == 0;
        };

        if (unshare (CLONE_NEWNS) != 0 || mount (nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0
             || ! isMounted (home.getParentDirectory(), pool) || ! isMounted (data, data))
            _exit (notRoot);

        const auto leads = [&] (const File& place) { return lay (link, place) && desktop::leadsAmongSettings (link); };
        const auto ofHome = pool.getChildFile (home.getFileName());
        const bool areKnown = leads (ofHome.getChildFile (".config/openbox")) && leads (ofHome.getChildFile (".ssh"));
        const bool areFilmsFree = ! leads (ofHome.getChildFile ("Films")) && lay (disk, data) && ! leads (data.getChildFile ("Films"));
        _exit (areKnown && areFilmsFree ? passed : failed);
    }

    int status = 0;
    waitpid (child, &status, 0);

    for (const auto& file : { link, disk, pool, data.getChildFile ("Films"), data })
        file.deleteFile();

    if (WIFEXITED (status) && WEXITSTATUS (status) == notRoot)
        GTEST_SKIP() << "Only root can mount.";

    EXPECT_EQ (status, 0);
}

TEST_F (DocumentsTest, aDriveIsNoneOfSettingsForAHiddenLinkToIt)
{
    const File drive ("/dev/shm"), films = drive.getChildFile (juce::Uuid().toString());
    const auto home = File::getSpecialLocation (File::userHomeDirectory), videos = home.getChildFile ("Own films"),
               around = home.getParentDirectory(), beside = around.getChildFile ("Shared films");

    if (desktop::mountPoint (drive) != drive)
        GTEST_SKIP() << "No second drive";

    const struct { const char* hidden; File to, films; bool areSettings; } cases[] { { ".data", drive, films, false },
                                                                                     { ".fonts", drive, films, true },
                                                                                     { ".data", films, films, true },
                                                                                     { ".homes", around, beside, false } };

    for (const auto& [name, to, place, areSettings] : cases)
    {
        const auto hidden = home.getChildFile (name);
        ASSERT_TRUE (place.createDirectory() && to.createSymbolicLink (hidden, false) && place.createSymbolicLink (videos, false));
        EXPECT_EQ (desktop::leadsAmongSettings (videos), areSettings) << name;
        EXPECT_TRUE (videos.deleteFile() && hidden.deleteFile() && place.deleteRecursively());
    }
}

// Another thread makes what lies there.
TEST_F (DocumentsTest, noServerLeadsStrangersFilesAmongSettings)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), settings = home.getChildFile (".config/desktop");
    const auto link = test::mountNetworkDrive (folder).getChildFile ("Previews");
    ASSERT_TRUE (settings.createDirectory() && settings.createSymbolicLink (link, false));
    const desktop::OnlyDocuments written;
    EXPECT_FALSE (link.getChildFile ("autostart").createDirectory());
    EXPECT_THROW (desktop::copyFile (document, link.getChildFile ("rc.xml"), {}), desktop::Error);
    EXPECT_NO_THROW (desktop::copyFile (document, link.getSiblingFile ("rc.xml"), {}));
    EXPECT_EQ (settings.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}

TEST_F (DocumentsTest, aFullDriveCostsNothing)
{
    const auto large = folder.getChildFile ("large");
    large.replaceWithText (String::repeatedString ("x", 5000));
    const auto files = folder.getNumberOfChildFiles (File::findFiles);

    {
        const FullDrive full;
        EXPECT_THROW (desktop::copy (large, document), desktop::Error);
        EXPECT_THROW (desktop::copy (large, folder.getChildFile ("new")), desktop::Error);
        EXPECT_THROW (desktop::replaceFile (document, std::string (5000, 'x')), desktop::Error);
    }

    EXPECT_EQ (document.loadFileAsString(), "text");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), files);
}

TEST_F (DocumentsTest, makeWritableServesTheOwnerOnly)
{
    chmod (document.getFullPathName().toRawUTF8(), 0444);
    EXPECT_TRUE (desktop::makeWritable (folder, true));
    struct stat status;
    stat (document.getFullPathName().toRawUTF8(), &status);
    EXPECT_EQ (status.st_mode & 0777, 0644u);
}

TEST (Names, AreAlikeWhenAPersonOrADriveTakesThemForOne)
{
    const auto areAlike = [] (const char* a, const char* b) { return desktop::areAlike (String::fromUTF8 (a), String::fromUTF8 (b)); };

    for (const auto& [a, b] : { std::pair ("Golden Fields", "golden fields"), { "\xc3\x89t\xc3\xa9", "e\xcc\x81TE\xcc\x81" },
                                { "Golden: Fields", "Golden Fields" }, { "Golden Fields", " Golden\xc2\xa0  Fields. " },
                                { "Gol\xc2\xad" "den", "Golden\xe2\x80\x8b" }, { "AC/DC", "AC-DC" }, { "AC/DC", "ACDC" },
                                { "\xd0\x9b\xd0\x95\xd0\xa1", "\xd0\xbb\xd0\xb5\xd1\x81" },
                                { "Demo", "D\u0435m\u043e" }, { "Demo", "Dem\u0585" }, { "TEXT", "\u03a4\u0415\u03a7\u0422" } })
        EXPECT_TRUE (areAlike (a, b) && areAlike (b, a)) << a << ", " << b;

    for (const auto& [a, b] : { std::pair ("Lantern Titles", "Lantern Titles 1"), { "\xc3\x89t\xc3\xa9", "Ete" }, { "Part 1-1", "Part 11" },
                                { "GoldenFields", "Golden Fields" }, { "Gold_1", "Gold 1" }, { "\u043b\u0435\u0441", "nec" } })
        EXPECT_FALSE (areAlike (a, b)) << a << ", " << b;

    const auto start = String::repeatedString ("long ", 30);    // where file names are cut
    EXPECT_TRUE (desktop::areAlike (start + "one", start + "two"));
}

// As they come back from a Mac.
TEST (Documents, AreFoundByNamesThatOnlyLookTheSame)
{
    const auto text = [] (const char* utf8) { return juce::String::fromUTF8 (utf8); };
    const auto place = test::temporaryFolder(), wanted = place.getChildFile (text ("B\xc3\xbcro/Gr\xc3\xbcn.png"));
    const auto decomposed = place.getChildFile (text ("Bu\xcc\x88ro/Gru\xcc\x88n.png"));
    EXPECT_EQ (desktop::findSameName (wanted), juce::File());

    ASSERT_TRUE (decomposed.create().wasOk() && decomposed.getSiblingFile ("Grun.png").create().wasOk());
    EXPECT_EQ (desktop::findSameName (wanted), decomposed);
    EXPECT_EQ (desktop::findSameName (wanted.getSiblingFile ("Grun.png")), decomposed.getSiblingFile ("Grun.png"));
    EXPECT_EQ (desktop::findSameName (wanted.getSiblingFile ("Blau.png")), juce::File());

    ASSERT_TRUE (wanted.create().wasOk());
    EXPECT_EQ (desktop::findSameName (wanted), wanted);

    // A document may name a picture with any number of accents, which take hours to put in order.
    const auto endless = juce::String::repeatedString (text ("\xcc\x80"), 500'000) + juce::String::repeatedString (text ("\xcc\x96"), 500'000);
    EXPECT_EQ (desktop::compose (endless), endless);
}

// The system looks into each for its kind.
TEST (Documents, thatAServerKeepsBackAreGivenUp)
{
    const auto guide = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("Songs/chords");
    ASSERT_TRUE (guide.create().wasOk() && guide.replaceWithText ("text"));
    const int usualMs = desktop::longestCallMs.exchange (300);
    test::isServerSlow = test::mayWindowWait = true;
    EXPECT_FALSE (desktop::openDocument (guide));
    EXPECT_TRUE (test::isServerSlow) << "the window waited for it";
    test::isServerSlow = test::mayWindowWait = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return guide.exists(); }));
    desktop::longestCallMs = usualMs;
    test::mountedDrive = juce::File();
}
