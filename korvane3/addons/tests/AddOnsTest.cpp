/*
 * Exercises the install, restore, move and uninstall of add-on packages from end to end, on real
 * files and a catalog database. A test writes or picks a package and installs it on the calling
 * thread, or through the program's event with scripted dialog answers. It then compares file
 * listings, row counts, texts and messages. Three C library functions are replaced for the whole
 * program and steered by variables, so that a folder can look closed, a drive full, or the process
 * die at a chosen file name. A seeded random walk mixes such actions and checks that no content is
 * lost.
 */
#include <korvane3/addons/PlugInInfoDialog.h>
#include <korvane3/addons/PlugInPages.h>
#include <korvane3/addons/PlugInXmlComponent.h>
#include <korvane3/addons/tests/Contents.h>
#include <korvane3/addons/tests/MinuteLater.h>
#include <korvane3/addons/uncalled/PlugInEventNotifier.h>
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/MoviePatch.h>
#include <korvane3/catalog/refill/CatalogRefill.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/system/DesktopRequests.h>
#include <markupscan/ForeignXml.h>
#include <platform/FileMode.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/UsersLinks.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/NamedDrive.h>
#include <testkit/NewFont.h>
#include <testkit/NewHome.h>
#include <csignal>
#include <fcntl.h>
#include <random>
#include <sched.h>
#include <sys/mount.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <sys/wait.h>
#include <unistd.h>

using juce::File;
using juce::String;
using test::ModalAnswers;
using test::saying;

// Root may write everywhere.
static const char* closedFolder = "a colleague's";

// Takes the place of the C library's function for the whole program, so library code that asks for
// write access gets this answer, too. What isn't refused goes straight to the kernel, as a call of
// access() here would come back to this function. AT_FDCWD keeps the meaning of relative paths.
extern "C" int access (const char* path, int mode) noexcept
{
    // The name may stand anywhere in the path, so the folder counts as closed together with what
    // lies below it. A question for R_OK | W_OK is refused as well, since the W_OK bit is set in
    // it, while a question whether the path exists (mode 0) is passed on.
    const bool isClosed = (mode & W_OK) != 0 && std::strstr (path, closedFolder) != nullptr;
    // The comma sets errno before -1 is returned, as callers expect of a failed call.
    return isClosed ? (errno = EACCES, -1) : (int) syscall (SYS_faccessat, AT_FDCWD, path, mode);
}

// On the drive of the hosts' templates
static std::optional<unsigned long> megabytesFree;

// The kernel fills in the true numbers first, and then the free blocks are replaced if a test has
// set megabytesFree and the path leads into the hosts' folder. Other paths keep their true
// numbers, so the library of the same install still finds room while the hosts' drive looks full.
extern "C" int statfs (const char* path, struct statfs* drive) noexcept
{
    const auto result = (int) syscall (SYS_statfs, path, drive);

    // f_bavail counts blocks and not bytes, hence the division by the block size. With 499
    // megabytes and blocks of 4096 bytes it becomes 499 * 1048576 / 4096 = 127744. Without a value
    // in megabytesFree the true number stays.
    if (megabytesFree && std::strstr (path, "Motion Templates.localized") != nullptr)
        drive->f_bavail = *megabytesFree * (1 << 20) / (unsigned long) drive->f_bsize;

    // The kernel's result is handed on unchanged, so a path that doesn't exist still fails as
    // usual.
    return result;
}

// The program ends when it would give a file this name.
static std::string lastFile;

// SIGKILL can't be caught, so no destructor or exit handler tidies up, and the files stay as they
// are at that moment. Here that is just before the rename, with the new file complete under its
// former name. The variable is set in forked children alone, so the test that waits for them lives
// on.
extern "C" int renameat (int folder, const char* from, int target, const char* to) noexcept
{
    // The whole of the given target is compared, not its last part. So this strikes where a caller
    // passes a bare name together with the descriptor of a folder, as in "Packages.list", and not
    // where it passes a full path.
    return lastFile == to ? kill (getpid(), SIGKILL) : (int) syscall (SYS_renameat, folder, from, target, to);
}

namespace
{
    // Looked up anew at each call, so that it follows the home that is in force at that moment,
    // instead of keeping the one from the start of the program.
    static File home()    { return File::getSpecialLocation (File::userHomeDirectory); }

    // The fixture for the install tests. Its helpers are static where they can be, as the random
    // walk and free functions further down use them without being tests themselves. write() needs
    // the folder of the running test and therefore an object.
    struct AddOns : test::NewHome, TestCatalog
    {
        // Both bases and the folder are complete before this body runs, and the destructor's body
        // runs before they go. So the settings object lives wholly within one test, and the next
        // test starts with a new one.
        AddOns() : folder (test::temporaryFolder())    { TzDPreferences::GetInstance(); }    // it notes where the watch folders lie
        ~AddOns() override    { TzDPreferences::DeleteInstance(); }

        static File sample (const String& name)    { return getDemoDiscs().getSiblingFile ("Samples").getChildFile (name); }

        // Tests find what was put here in its "files" subfolder, under the former name, or under a
        // similar one when two files of one name have come. Many of them delete the whole trash at
        // their end, as later checks count what lies in it.
        static File getTrash()    { return home().getChildFile (".local/share/Trash"); }

        // All that an install could leave behind, but for the log, the database itself, and the notes of what has gone.
        static String traces()
        {
            // Gathers full paths from three roots. One root can lie within another, so a path is
            // added once. Links aren't followed, which keeps the walk inside the roots. Only files
            // count, so an empty folder that stays behind doesn't show here, nor does a file with
            // changed contents. Whatever went to the trash counts as gone.
            juce::StringArray all;

            for (const auto& place : { File (Utilities::getSkinSpecificFolder()), Utilities::getCatalogLocation(), home() })
                for (const auto& file : place.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
                    if (! file.getFileName().startsWith ("Korvane.db") && ! file.hasFileExtension ("txt;log")
                         && file.getFileName() != "Former textures.xml" && file.getFileName() != "Packages.list"
                         && ! file.isAChildOf (place.getChildFile (".cache")) && ! file.isAChildOf (getTrash()))
                        all.addIfNotAlreadyThere (file.getFullPathName());

            // Folders are listed in no particular order, so without sorting two equal states could
            // give different texts. Tests compare the result of a call before an action with that
            // of one after it by ==.
            all.sort (false);
            return all.joinIntoString ("\n");
        }

        // Adds up the rows of six tables, so that one number before and after an action tells
        // whether an uninstall took back what the install wrote. It doesn't tell in which table
        // something is left.
        static int rows()
        {
            // The name of a table can't be bound as a parameter of an SQL statement, hence the
            // call of name() in place of a question mark.
            int all = 0;

            for (auto* table : { "Tz_Download_Contents", "Tz_Folder_Contents", "Tz_Content_Keywords", "Plug_In_Table", "All_Products_Table",
                                 "Tz_FilterItemMap" })
                all += KorvaneDB::integerOf (SqlStatement ("SELECT count (*) FROM ").name (table));

            return all;
        }

        using Entries = std::vector<std::tuple<String, String, QFFContentType>>;

        // With a description and a wizard that suffice.
        File write (const String& name, Entries entries, const String& recordedName = {}, const std::vector<File>& members = {}) const
        {
            // Goes behind the entries of the caller. A test that brings a PlugIn.xml of its own
            // relies on the earlier of two entries with one name being read. The name is put in
            // without escaping and must hold no apostrophe. "Gold.tzplugin" gives the plugInName
            // "Gold".
            entries.emplace_back ("PlugIn.xml", "<PlugIn plugInName='" + name.upToLastOccurrenceOf (".", false, false) + "'/>",
                                  QFFContentType::xml);
            // Three components are enough for the plug-ins here. Template packages that a test
            // installs by themselves bring their own wizard with four children, and that comes
            // before this one in the package.
            entries.emplace_back ("Wizard.xml", "<Wizard Text='Title'><Component/><Component/><Component/></Wizard>", QFFContentType::xml);
            const auto file = folder.getChildFile (recordedName.isNotEmpty() ? recordedName : name);
            QFFFileWriter writer;
            // Here and below it is EXPECT and not ASSERT, as the ASSERT macros of gtest leave the
            // function without a value, which doesn't compile in one that returns something. A
            // failure is noted, and the function goes on.
            EXPECT_TRUE (writer.LoadUserData ({}, file.getFullPathName(), gPresetProductID, TzDownloadType::freeplugin, qffpassword));

            // The last argument of the stream makes it keep a copy of the text, so the writer may
            // hold it for as long as it likes, whatever becomes of the String.
            for (const auto& [entry, text, type] : entries)
                writer.AddData (std::make_unique<juce::MemoryInputStream> (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), entry, type);

            // Real files go in under their bare names as source entries. In this way a collection
            // gets its member packages, and other packages get pictures or fonts that would be
            // awkward to write as text.
            for (const auto& member : members)
                writer.AddData (std::make_unique<juce::FileInputStream> (member), member.getFileName(), QFFContentType::source);

            EXPECT_TRUE (writer.WriteFile());

            if (recordedName.isNotEmpty())
                EXPECT_TRUE (file.moveFileTo (folder.getChildFile (name)));

            return folder.getChildFile (name);
        }

        // Runs the installer's run() right here instead of starting its thread, so the result is
        // there on return and a test needs no waiting. A package that isn't sound is never run,
        // and hasInstalled() then tells of a thread that did nothing. The message is overwritten
        // whatever the outcome, so a test may use one String for several installs.
        static bool install (const File& file, const PlugInInstallThread::Place& place = {}, String* message = nullptr,
                             bool isCancelled = false)
        {
            const AddOnPackage package (file);
            PlugInInstallThread thread (package, place);
            // Set before run(), so this is a user who has cancelled before the first step. The
            // tests expect false and no trace of the package then.
            thread.isCancelled = isCancelled;

            if (package.isSound)
                thread.run();

            if (message != nullptr)
                *message = thread.getMessage();

            return thread.hasInstalled();
        }

        // The last ones in the list.
        static bool uninstallTemplates (bool withFiles = true)
        {
            // Ticks the last row of the list, which therefore must have one. The result is true if
            // the uninstall has nothing to report.
            KvUninstallListModel installed (kQuickdeck);
            installed.tick (*installed.getRows().back(), true);
            // With files, a window appears that closes by itself and needs one such answer.
            // Without them no window is expected, so the list of answers is empty.
            ModalAnswers watch (std::vector<ModalAnswers::Answer> (withFiles ? 1 : 0, test::itEndsByItself));
            return installed.DeleteFromKorvane (withFiles).isEmpty();
        }

        // Goes through the pages; a button may take a while to appear.
        static void pressNext (juce::Component::SafePointer<juce::Component> window, juce::StringArray captions, const String& pictureName)
        {
            // The chain ends here: either the captions are used up, or the window is gone, in
            // which case the SafePointer has become null. Captions that are left over then raise
            // no failure here. The test notices by its results.
            if (window == nullptr || captions.isEmpty())
                return;

            // A button that exists already but is hidden or disabled doesn't count, so the search
            // goes on until the page has made it usable.
            auto* button = dynamic_cast<juce::Button*> (test::findComponent (*window, [&] (auto& c)
            {
                auto* b = dynamic_cast<juce::Button*> (&c);
                return b != nullptr && b->isVisible() && b->isEnabled() && b->getButtonText() == captions[0];
            }));

            if (button != nullptr)
            {
                // The picture is taken before the click, while the page is still there.
                if (pictureName.isNotEmpty())
                    test::picture (*window, pictureName + captions[0]);

                // Caption and click go together. If the button wasn't found, the caption stays at
                // the front and is looked for again. If it was, the next round looks for the next
                // one. triggerClick() only posts the click, so it takes effect after this function
                // has returned.
                captions.remove (0);
                button->triggerClick();
            }

            // Comes back after 20 milliseconds with copies of its arguments. It must return in
            // between, as the window needs the message loop to handle the click and to show the
            // next page.
            juce::Timer::callAfterDelay (20, [=] { pressNext (window, captions, pictureName); });
        }

        // Gives an answer that starts the chain. For { "Next", "Done" } it presses Next as soon as
        // that can be pressed, and then Done on whichever page has it.
        static ModalAnswers::Answer press (juce::StringArray captions, String pictureName = {})
        {
            return [=] (juce::Component& window) { pressNext (&window, captions, pictureName); };
        }

        // The posted click on the box has to be handled before Continue is clicked, hence the
        // pumping in between. Otherwise Continue would still belong to a licence that nobody has
        // agreed to.
        static void agree (juce::Component& dialog)
        {
            test::picture (dialog, "addon-licence");
            test::find<juce::ToggleButton> (dialog)->triggerClick();
            test::pumpPosted();
            ModalAnswers::click ("Continue") (dialog);
        }

        // The answers are in force until this returns, one for each window in the order in which
        // the windows come. The event gets a pointer to the local path, which lasts, as the event
        // is handled within this call.
        static void open (const File& package, std::vector<ModalAnswers::Answer> given)
        {
            ModalAnswers answers (std::move (given));
            auto path = package.getFullPathName();
            KvEventHandler::getInstance()->handleEvent (Event::installPlugIn, &path);
        }

        // Each name is followed by a bar, so an empty list gives an empty text, and a single
        // plug-in "A" gives "A|". A missing, additional or moved name shows at once in a
        // comparison.
        static String listedPlugIns()
        {
            String names;
            const auto items = KorvaneDB::GetTzDownloadedContents (KorvaneDB::plugInTypes, "PlugIns");

            for (const auto* item : *items)
                names << item->productData->getItemName() << "|";

            return names;
        }

        const File folder;
        // Empty actions for seven events about the tree, the panes and the downloads. As a member
        // they are in force for the whole test, also while an install runs within it.
        const EventActions tree { { Event::reloadProductTree, [] {} }, { Event::redrawProductTree, [] {} },
                                  { Event::showProductTree, [] {} }, { Event::hideProductTree, [] {} },
                                  { Event::showBatchPane, [] {} }, { Event::showSettingsPreview, [] {} },
                                  { Event::refreshDownloads, [] {} } };
    };
}

// Takes one plug-in through its whole life: cancelled, installed, refused under its own name, lost
// from the catalog, restored and uninstalled. The file is a copy with " (1)" in its name, as
// browsers call a second download, and the installed package is still expected under the plain
// name.
TEST_F (AddOns, APlugInGoesThroughItsOwnPagesAndLeavesWithoutATrace)
{
    // Taken before anything is opened. The cancelled install is measured against it, and so is the
    // state after the uninstall at the very end.
    const auto before = traces();
    const int rowsBefore = rows();
    const auto package = sample ("PlugIn/Woodland Looks.tzplugin"), copy = folder.getChildFile ("Woodland Looks (1).tzplugin");
    ASSERT_TRUE (package.copyFileTo (copy));

    // The licence is agreed to and the wizard then cancelled. Even so nothing may have been
    // written.
    open (copy, { agree, press ({ "Cancel" }, "addon-wizard-cancel") });
    EXPECT_EQ (traces(), before);

    // Collects the identifiers for which a guide is to be shown. Joined with blanks they must be
    // "4101", so showing it twice would fail, too, as "4101 4101".
    juce::StringArray guides;
    const EventActions guide { { Event::showPlugInGuide, [&] (EventData plugIn) { guides.add (*plugIn.as<String>()); } } };
    open (copy, { agree, press ({ "Next", "Done" }, "addon-wizard-") });
    EXPECT_EQ (guides.joinIntoString (" "), "4101");

    EXPECT_EQ (listedPlugIns(), "Getting Started|Birch Bark|Moss Cushion|");
    // Asked for in other letters than it was installed with, as the lookup is to ignore case.
    const auto plugIn = PlugInManager::GetPlugInData ("WOODLAND looks");
    ASSERT_TRUE (plugIn);
    EXPECT_EQ (plugIn->identifier, 4101);
    EXPECT_TRUE (plugIn->getPackage().existsAsFile() && plugIn->getUserGuide().existsAsFile());
    EXPECT_EQ (plugIn->getPackageName(), "Woodland Looks.tzplugin");
    // A second plug-in with the same number but another name. The key of the first must still come
    // from its name. The stranger goes right away, as the list of installed plug-ins and the count
    // of rows at the end leave no place for it.
    ASSERT_TRUE (PlugInInfoDB::AddPlugInData ({ 4101, "A stranger's", "1", {}, folder.getFullPathName() }));
    EXPECT_EQ (plugIn->getKey(), "Woodland Looks") << "its guide isn't the stranger's";
    ASSERT_TRUE (PlugInInfoDB::UnInstallPlugIn (*PlugInManager::GetPlugInData ("A stranger's")));

    // Three packages that may not go in now, each with its own words: the very same one, another
    // one with the same name, and one that calls itself Sunny Looks but whose file is named like
    // the installed one.
    open (package, { saying ("The Woodland Looks Plug-In is already installed. Please un-install") });
    open (write ("Woodland Looks.tzplugin", {}), { saying ("Another Woodland Looks Plug-In is installed. Please un-install") });
    open (write ("Woodland Looks.tzplugin", { { "PlugIn.xml", "<PlugIn plugInName='Sunny Looks'/>", QFFContentType::xml } }),
          { saying ("The Plug-In Sunny Looks would take the place of Woodland Looks") });

    {
        ModalAnswers answers ({ [] (auto& dialog) { test::picture (dialog, "addon-info"); ModalAnswers::click ("OK") (dialog); } });
        PlugInInfoDialog::show (plugIn->getPackage());
    }

    // The catalog is lost; the package brings it back
    ASSERT_TRUE (KorvaneDB::UnInstallDownloadedContent (plugIn->getPackageName()));

    {
        // The restore shows the licence and the pages again, just as the first install did. The
        // expected list of contents below is the same as after that.
        ModalAnswers answers ({ agree, press ({ "Next", "Done" }) });
        KvEventHandler::getInstance()->handleEvent (Event::restorePlugIns);
    }

    EXPECT_EQ (PlugInManager::GetRestoredPlugIns(), std::vector<std::string> { "Woodland Looks" });
    EXPECT_EQ (listedPlugIns(), "Getting Started|Birch Bark|Moss Cushion|");

    // ASSERT, since front() of an empty list would be undefined. One row also shows that the
    // restore hasn't entered the plug-in a second time.
    KvUninstallListModel installed (kPlugIns);
    ASSERT_EQ (installed.getRows().size(), 1u);
    installed.tick (*installed.getRows().front(), true);
    ModalAnswers watch ({ test::itEndsByItself });
    EXPECT_TRUE (installed.DeletePlugIns().isEmpty());
    // Compared with the state before the first opening, so this covers the cancelled, the first
    // and the restored install together.
    EXPECT_EQ (traces(), before);
    EXPECT_EQ (rows(), rowsBefore);
}

// A package that asks for a forbidden place has to fail as a whole. The same builder then makes a
// harmless package that is cancelled, meets a full drive, and at last goes in, which shows that
// the refusals were due to the names and not to the way in which the package is made.
TEST_F (AddOns, OfAHostileOrBrokenPlugInNothingIsLeft)
{
    // The good file stands first. If the second is refused while copying, the first has to be
    // taken back, and a trace of good.txt would show that it wasn't.
    const auto listing = [] (const String& attributes) { return "<ExtractInfo><File type='2' Name='good.txt' destLocation='8'/><File "
                                                                "type='2' " + attributes + "/></ExtractInfo>"; };
    const String browser = "<browser><content id='A' displayname='A' type2='PlugIns'/></browser>";

    // Entries for both files are in each package, so a refusal can't come from a missing entry.
    // evil.txt has 4000 bytes.
    const auto make = [&] (const String& name, const String& list)
    {
        return write (name, { { "ExtractInfo.xml", list, QFFContentType::xml }, { "Browser.xml", browser, QFFContentType::xml },
                              { "good.txt", "good", QFFContentType::preview },
                              { "evil.txt", String::repeatedString ("evil", 1000), QFFContentType::preview } });
    };

    const auto before = traces();
    const int rowsBefore = rows();

    // In turn a file name with a parent step, a hidden name, "..", the name of a folder that the
    // catalog uses itself, and an absolute path, the last three as the volume name.
    for (auto* hostile : { "Name='../evil.txt' destLocation='8'", "Name='.profile' destLocation='1'",
                           "Name='evil.txt' volumeName='..' destLocation='3'",
                           "Name='evil.txt' volumeName='UpdatesXML' destLocation='9'", "Name='evil.txt' volumeName='/tmp' destLocation='2'" })
    {
        EXPECT_FALSE (install (make ("Hostile.tzplugin", listing (hostile)))) << hostile;
        EXPECT_EQ (traces(), before) << hostile;
    }

    // A folder can be called like a link in the system's root.
    const auto sound = make ("Sound.tzplugin", listing ("Name='evil.txt' volumeName='bin' destLocation='3'"));
    // The package is sound, but the user has cancelled, so nothing may be left.
    EXPECT_FALSE (install (sound, {}, nullptr, true));
    EXPECT_EQ (traces(), before);

    {
        // The full drive lasts until the end of this block, so only this one install meets it.
        // Declared const and otherwise unused, as its lifetime is all that matters.
        String message;
        const FullDrive drive;
        EXPECT_FALSE (install (sound, {}, &message));
        EXPECT_TRUE (message.startsWith ("Sound.tzplugin could not be installed")) << message;
    }

    EXPECT_EQ (traces(), before);
    EXPECT_EQ (rows(), rowsBefore);
    // With room on the drive and without a cancel the same package goes in, although its folder is
    // called "bin".
    EXPECT_TRUE (install (sound));
    EXPECT_EQ (listedPlugIns(), "A|");

    // Without its pages it can't be shown
    QFFFileWriter writer;
    // Written without write(), which would add the description and the wizard. This package has no
    // entries at all, and opening it must end in the message about an invalid or corrupt file.
    const auto bare = folder.getChildFile ("Bare.tzplugin");
    ASSERT_TRUE (writer.LoadUserData ({}, bare.getFullPathName(), gPresetProductID, TzDownloadType::freeplugin, qffpassword)
                  && writer.WriteFile());
    open (bare, { saying ("is either an invalid Tz Download file or is corrupt") });
}

// Whoever looks at its folder in a terminal would run what the "config" of a repository says.
TEST_F (AddOns, APlugInBringsNoSettingsOfOtherPrograms)
{
    // The four names that may arrive. They are also added to the other list below, so that one
    // loop can check both kinds.
    const juce::StringArray documents { "Guide.pdf", "Sounds.wav", "Terms.txt", "More.tzd" };
    String list;
    Entries entries;
    juce::StringArray names { "HEAD", "config", "run.sh", "--checkpoint-action=exec=sh a.jpg" };
    names.addArray (documents);

    // Every name is asked for in two places, and each has an entry of its own. So a file that is
    // missing afterwards was left out on purpose, and not for lack of contents.
    for (const auto& name : names)
    {
        list << "<File type='2' Name='" << name << "' destLocation='8'/><File type='2' Name='" << name << "' destLocation='9'/>";
        entries.emplace_back (name, "text", QFFContentType::preview);
    }

    entries.emplace_back ("ExtractInfo.xml", "<ExtractInfo>" + list + "</ExtractInfo>", QFFContentType::xml);
    const AddOnPackage package (write ("Tools.tzplugin", entries));
    // The install succeeds as a whole. Unwanted files are left out one by one and don't make the
    // package fail.
    ASSERT_TRUE (install (package.file));

    // Each of the eight names is looked for in both places and must exist exactly if it is among
    // the documents.
    for (const auto& folder : { File (package.record.path), File (Utilities::getSkinSpecificFolder()).getChildFile ("Presets") })
        for (const auto& name : names)
            EXPECT_EQ (folder.getChildFile (name).exists(), documents.contains (name)) << name;
}

// He has chosen one of his own folders for downloads.
TEST_F (AddOns, APlugInPutsNoPicturesAmongTheUsers)
{
    // The settings belong to the program and not to this test, so the watch folder that is
    // exchanged here is put back in the last line.
    auto& settings = *TzDPreferences::GetInstance();
    const auto usual = settings.getDefaultWatchFolder(), his = folder.getChildFile ("Scans");
    ASSERT_TRUE (his.getChildFile ("scan_0001.png").create());
    settings.replaceWatchFolder (usual, his);
    // Neither file names a destination, so the installer has to decide by the kind of file.
    const auto package = write ("Scenes.tzplugin",
        { { "ExtractInfo.xml", "<ExtractInfo><File type='2' Name='scan_0002.png'/><File type='2' Name='More.tzd'/></ExtractInfo>",
            QFFContentType::xml },
          { "scan_0002.png", "picture", QFFContentType::preview }, { "More.tzd", "package", QFFContentType::preview } });
    // The package for the program arrives in the watch folder, while the picture must not. The
    // next check finds it in the folder of the plug-in itself, so it wasn't simply dropped.
    EXPECT_TRUE (install (package) && his.getChildFile ("More.tzd").existsAsFile() && ! his.getChildFile ("scan_0002.png").exists());
    EXPECT_TRUE (File (AddOnPackage (package).record.path).getChildFile ("scan_0002.png").existsAsFile());
    settings.replaceWatchFolder (his, usual);
}

// The watch folder was a real one when it was noted. Then a link to Music takes its place, and the
// installer has to ask before it writes through it.
TEST_F (AddOns, APlugInAsksBeforeItComesToAWatchFolderThatLeadsElsewhereByNow)
{
    auto& settings = *TzDPreferences::GetInstance();
    const auto usual = settings.getDefaultWatchFolder(), link = folder.getChildFile ("New"), music = folder.getChildFile ("Music");
    ASSERT_TRUE (link.createDirectory() && music.createDirectory());
    settings.replaceWatchFolder (usual, link);
    noteWatchFolder (link, true);
    // The file on which createSymbolicLink() is called is the target, and its argument is the
    // place of the link. Here "New" becomes a link to "Music". The empty folder has to go first,
    // as the second argument forbids replacing anything.
    ASSERT_TRUE (link.deleteFile() && music.createSymbolicLink (link, false));
    const auto package = write ("Sounds.tzplugin",
        { { "ExtractInfo.xml", "<ExtractInfo><File type='2' Name='More.tzd'/></ExtractInfo>", QFFContentType::xml },
          { "More.tzd", "package", QFFContentType::preview } });

    // First No, then Yes. The other way round the file would be there already when No is tested.
    // The install succeeds both times, as a refused watch folder concerns the one file and not the
    // plug-in.
    for (const bool isHis : { false, true })
    {
        const test::ModalAnswers user ({ test::saying (link.getFullPathName() + " to " + music.getFullPathName(), isHis ? "Yes" : "No") });
        EXPECT_TRUE (install (package));
        EXPECT_EQ (music.getChildFile ("More.tzd").existsAsFile(), isHis);
    }

    settings.replaceWatchFolder (link, usual);
}

// Covers two cases: a delivered file that the user has changed is moved aside when the package
// comes again, and a file of his that was there first keeps its place. In both the message must
// say where his file is.
TEST_F (AddOns, APlugInThatComesAgainSaysWhereTheUsersVersionIs)
{
    const auto package = write ("Looks.tzplugin",
        { { "ExtractInfo.xml", "<ExtractInfo><File type='2' Name='Look.txt' volumeName='Looks' destLocation='3'/></ExtractInfo>",
            QFFContentType::xml },
          { "Look.txt", "plain", QFFContentType::preview } });
    ASSERT_TRUE (install (package));
    // getNonexistentSibling() gives the next free name, and the file's own name if that is free.
    // So it has to be asked once the file exists, and gives "Look(2).txt" here.
    const auto look = File (AddOnPackage (package).record.path).getChildFile ("Looks/Look.txt"), renamed = look.getNonexistentSibling();
    ASSERT_TRUE (look.existsAsFile() && look.replaceWithText ("the user's"));

    String message;
    // Look.txt is the user's now and differs from what was delivered, so it gets the free name
    // before the package's file is written.
    ASSERT_TRUE (install (package, {}, &message));
    EXPECT_TRUE (message.contains (renamed.getFullPathName())) << message;
    EXPECT_EQ (renamed.loadFileAsString(), "the user's");

    // Or that his has the place.
    const auto taken = presetFolderOf ("Harbour").getChildFile ("Look.txt");
    // No package has brought this file. The installer may neither replace nor rename it, and
    // leaves out its own instead.
    ASSERT_TRUE (taken.create() && taken.replaceWithText ("the user's"));
    ASSERT_TRUE (install (write ("More.tzplugin",
        { { "ExtractInfo.xml", "<ExtractInfo><File type='2' Name='Look.txt' volumeName='Harbour' destLocation='2'/></ExtractInfo>",
            QFFContentType::xml },
          { "Look.txt", "plain", QFFContentType::preview } }), {}, &message));
    EXPECT_TRUE (message.contains (taken.getFullPathName())) << message;
    EXPECT_EQ (taken.loadFileAsString(), "the user's");
}

// The program's own copy can be the only one that the user has.
TEST_F (AddOns, APlugInTakesNothingForGoodFromAnotherOfItsName)
{
    // Installs an edition of Gold that differs in one text, and deletes the download. From then on
    // the copy that the program has made for itself is the last one.
    const auto installWith = [&] (const String& look)
    {
        const auto package = write ("Gold.tzplugin",
            { { "ExtractInfo.xml", "<ExtractInfo><File type='2' Name='Look.txt' volumeName='Looks' destLocation='3'/></ExtractInfo>",
                QFFContentType::xml },
              { "Look.txt", look, QFFContentType::preview } });
        String message;
        // The download is deleted only if the install has succeeded, so a failure leaves it for a
        // look.
        EXPECT_TRUE (install (package, {}, &message) && package.deleteFile());
        return message;
    };
    EXPECT_EQ (installWith ("bought"), "");
    // Kept as a path. The file behind it changes below, and the sum is there to recognise the
    // first edition wherever it lies later.
    const auto own = PlugInManager::GetPlugInData ("Gold")->getPackage();
    const auto bought = juce::MD5 (own).toHexString();

    // The catalog was lost.
    ASSERT_TRUE (PlugInInfoDB::UnInstallPlugIn (*PlugInManager::GetPlugInData ("Gold")));
    // The record is gone but the files aren't, so the installer can't tell by the catalog whose
    // they are. It has to put the former package and its text into the trash and say so.
    EXPECT_TRUE (installWith ("a stranger's").contains ("in the trash"));
    EXPECT_NE (juce::MD5 (own).toHexString(), bought);
    EXPECT_EQ (juce::MD5 (getTrash().getChildFile ("files/Gold.tzplugin")).toHexString(), bought);
    EXPECT_EQ (getTrash().getChildFile ("files/Look.txt").loadFileAsString(), "bought");
    getTrash().deleteRecursively();

    // It brings less, and the drive has no trash.
    const auto texture = own.getSiblingFile ("Looks/Old.txt");
    // BroughtFiles lists what a package has brought, by the path of the package. The texture is
    // added to the list of the bought edition by hand, as the next edition won't contain it.
    BroughtFiles brought (own);
    ASSERT_TRUE (texture.replaceWithText ("bought") && PlugInInfoDB::UnInstallPlugIn (*PlugInManager::GetPlugInData ("Gold")));
    brought.add (texture);
    brought.keep();
    installWith ("another stranger's");
    // An ordinary file takes the place of the trash folder, so nothing can be moved there.
    EXPECT_TRUE (getTrash().deleteRecursively() && getTrash().create());
    // removeAll() still succeeds, but a file that can't go to the trash has to stay where it is
    // and isn't deleted outright.
    EXPECT_TRUE (BroughtFiles (own).removeAll());
    EXPECT_EQ (texture.loadFileAsString(), "bought");
    // The file in the trash's place would be in the way of later tests.
    EXPECT_TRUE (getTrash().deleteFile());
}

// It brings a package that is called like a bought one, and comes first when the catalog was lost.
TEST_F (AddOns, APlugInComesBackWhateverAnotherOneHasBrought)
{
    // Free carries a package named Gold.tzplugin among its files. After the catalog is lost both
    // lie below the folder of plug-ins, and the real Gold has to be restored from its own copy and
    // not from the one in Free's folder.
    ASSERT_TRUE (install (write ("Gold.tzplugin", { { "Look.txt", "bought", QFFContentType::preview } })));
    const auto own = PlugInManager::GetPlugInData ("Gold")->getPackage();
    const auto bought = juce::MD5 (own).toHexString();
    // The inner write() replaces the first Gold.tzplugin in the test's folder with one of other
    // contents. The bought one survives as the program's own copy.
    ASSERT_TRUE (install (write ("Free.tzplugin",
        { { "ExtractInfo.xml", "<ExtractInfo><File type='1' Name='Gold.tzplugin' destLocation='8'/></ExtractInfo>", QFFContentType::xml } },
        {}, { write ("Gold.tzplugin", {}) })));
    ASSERT_TRUE (PlugInManager::getPlugInsFolder().getChildFile ("Free/Gold.tzplugin").existsAsFile());

    for (auto* name : { "Gold", "Free" })
        ASSERT_TRUE (PlugInInfoDB::UnInstallPlugIn (*PlugInManager::GetPlugInData (name)));

    {
        // Two plug-ins come back, so two wizards need an answer. Neither package has a licence,
        // hence no agree here.
        ModalAnswers answers ({ press ({ "Next", "Done" }), press ({ "Next", "Done" }) });
        KvEventHandler::getInstance()->handleEvent (Event::restorePlugIns);
    }

    // Free is restored first. This is the order that could go wrong, as the package in its folder
    // has the name of the one that follows.
    EXPECT_EQ (PlugInManager::GetRestoredPlugIns(), (std::vector<std::string> { "Free", "Gold" }));
    EXPECT_EQ (juce::MD5 (own).toHexString(), bought);
}

// Earlier versions noted nothing of their own copy of a package, which can be the only one.
TEST_F (AddOns, APlugInOfAnEarlierVersionComesBack)
{
    // Puts a package where the program keeps its own copies, without any note of it, as if an
    // earlier version had done so.
    const auto package = write ("Gold.tzplugin", {}), own = PlugInManager::getPlugInsFolder().getChildFile ("Gold/Gold.tzplugin");
    // create() makes the folders above the file, too, which the copying needs.
    ASSERT_TRUE (own.create() && package.copyFileTo (own));
    // The package to install is here the program's own copy. A cancelled install tidies up after
    // itself and must not take its own source along.
    EXPECT_FALSE (install (own, {}, nullptr, true));
    EXPECT_TRUE (own.existsAsFile());
    EXPECT_TRUE (install (package));

    // Another edition, and there is a list of what the earlier one had unpacked.
    ASSERT_TRUE (PlugInInfoDB::UnInstallPlugIn (*PlugInManager::GetPlugInData ("Gold")));
    // The empty list means that something is noted for this name, but the old copy isn't in it. So
    // it is treated differently from the case before.
    const auto list = File (Utilities::getSkinSpecificFolder()).getChildFile ("Packages/Gold.tzplugin.txt");
    ASSERT_TRUE (list.create());
    // write() has put the new edition under the same path, so package in the comparison below
    // already means the new one. The former own copy is expected in the trash.
    EXPECT_TRUE (install (write ("Gold.tzplugin", { { "New.txt", "new", QFFContentType::thumbnail } })));
    EXPECT_TRUE (own.hasIdenticalContentTo (package) && getTrash().getChildFile ("files/Gold.tzplugin").existsAsFile());
    getTrash().deleteRecursively();
    own.getParentDirectory().deleteRecursively();
}

// Fonts of one maker share their textures.
TEST_F (AddOns, APlugInLeavesWhatOthersNeedToo)
{
    const auto before = traces();
    const auto texture = getStandardTextureFolder().getChildFile ("Wood.tzTexture");
    // Goes through all rows and ticks exactly those with the given name, which unticks the others.
    // The list is made anew for each uninstall, as the rows change.
    const auto uninstall = [] (const String& name)
    {
        KvUninstallListModel installed (kPlugIns);

        for (const auto* row : installed.getRows())
            installed.tick (*row, row->name == name + ".tzplugin");

        ModalAnswers watch ({ test::itEndsByItself });
        EXPECT_TRUE (installed.DeletePlugIns().isEmpty());
    };

    // Three plug-ins bring the same texture to one shared folder. Each has an entry in the
    // browser, which gives it something for the list of contents.
    for (const String name : { "Sampler", "Whole", "More" })
        EXPECT_TRUE (install (write (name + ".tzplugin",
            { { "ExtractInfo.xml", "<ExtractInfo><File type='2' Name='Wood.tzTexture' destLocation='4'/></ExtractInfo>",
                QFFContentType::xml },
              { "Browser.xml", "<browser><content id='" + name + "' type2='PlugIns'/></browser>", QFFContentType::xml },
              { "Wood.tzTexture", "wood", QFFContentType::preview } })));

    // After each of the first two uninstalls another plug-in still needs the texture, the first
    // time even two. With the last one it goes.
    for (auto* name : { "Sampler", "Whole" })
    {
        uninstall (name);
        EXPECT_TRUE (texture.existsAsFile()) << name;
    }

    uninstall ("More");
    EXPECT_FALSE (texture.existsAsFile());
    EXPECT_EQ (traces().replace (folder.getFullPathName(), ""), before);
    getTrash().deleteRecursively();
}

// Two pictures on a page show the same large image. Decoded at three bytes a pixel it takes
// 27,000,000 bytes, and the page is to show it once and do without it the second time.
TEST_F (AddOns, PicturesOfAPageDontUseUpTheMemory)
{
    juce::Image large (juce::Image::RGB, 3000, 3000, false);
    large.clear (large.getBounds(), juce::Colours::red);
    const auto file = folder.getChildFile ("Large.png");
    juce::FileOutputStream out (file);
    ASSERT_TRUE (juce::PNGImageFormat().writeImageToStream (large, out));
    // The stream stays open until the end of the test, so its buffer has to be written out before
    // the package reads the file.
    out.flush();
    const AddOnPackage package (write ("Large.tzplugin", {}, {}, { file }));
    PlugInUIData page;

    // The pictures lie at x 0 to 40 and 50 to 90, with a gap between them. The pixels that are
    // examined below, 20 and 70, lie in the middle of each.
    for (const int x : { 0, 50 })
        page.children.push_back ({ .type = PlugInUIData::picture, .fileName = file.getFileName(), .contentType = QFFContentType::source,
                                   .bounds = { x, 0, 40, 40 } });

    PlugInXmlComponent content (package.reader, page);
    content.setSize (100, 40);
    const auto shown = test::picture (content);
    EXPECT_EQ (shown.getPixelAt (20, 20), juce::Colours::red);
    // Expects something else than red, whatever the component draws in place of a picture that it
    // doesn't load.
    EXPECT_NE (shown.getPixelAt (70, 20), juce::Colours::red);
}

// The window waits for them.
TEST_F (AddOns, PagesDontTakeWhatTheyNameAThousandTimes)
{
    juce::Image large (juce::Image::RGB, 4000, 4000, false);
    juce::MemoryOutputStream out;
    ASSERT_TRUE (juce::PNGImageFormat().writeImageToStream (large, out));
    const auto broken = folder.getChildFile ("Broken.png"), terms = folder.getChildFile ("Terms.txt");
    // The picture lacks its last 20 bytes. So the decoder has nearly all of the data to work
    // through before it can find it broken, and would do so again for each item that names it.
    ASSERT_TRUE (broken.replaceWithData (out.getData(), out.getDataSize() - 20));
    // 100000 words of 90 letters and a blank, 9.1 megabytes of text that would have to be laid out
    // for each mention.
    ASSERT_TRUE (terms.replaceWithText (String::repeatedString (String::repeatedString ("w", 90) + " ", 100000)));

    // 900 items name the same text, and one caption by itself is 5 * 1048576 characters long.
    // Either could keep the window from appearing for a long time.
    const auto page = "<Page>" + String::repeatedString ("<Item ItemType='2' FileName='Terms.txt' Type='1'/>", 900)
                    + "<Item ItemType='1' Text='" + String::repeatedString ("Word ", 1 << 20) + "'/></Page>";
    const auto file = write ("Large.tzplugin", { { "License.xml", page, QFFContentType::xml } }, {}, { broken, terms });
    // Measures work and not the time on the clock, so that a busy machine doesn't make the test
    // fail. The one limit at the end covers both the dialog and the component below.
    const auto start = desktop::secondsOfWork();
    open (file, { [] (auto& dialog) { test::picture (dialog); ModalAnswers::click ("Cancel") (dialog); } });

    const AddOnPackage package (file);
    PlugInUIData pictures;
    // resize() fills the list with 900 copies of the one picture.
    pictures.children.resize (900, { .type = PlugInUIData::picture, .fileName = broken.getFileName(), .contentType = QFFContentType::source });
    const PlugInXmlComponent content (package.reader, pictures);
    EXPECT_LT (desktop::secondsOfWork() - start, 20);
}

// The display name in the description has more than five million characters. The package may be
// opened, but the name that it reports has to be cut to less than a thousand.
TEST_F (AddOns, NamesOfPackagesCanBeShown)
{
    const auto name = "'" + String::repeatedString ("Name ", 1 << 20) + "'";
    const AddOnPackage package (write ("Long.tzproject", { { "PlugIn.xml", "<PlugIn plugInName='Long' ProductDisplayName=" + name + "/>",
                                                             QFFContentType::xml } }));
    EXPECT_LT (package.detail.newProductName.length(), 1000);
}

// Follows a collection of two template packages: cancelled, without room, installed twice,
// uninstalled by two routes. At the end come packages and places that must be refused.
TEST_F (AddOns, TemplatesAreInstalledWholeAndAgainAndNeverInPart)
{
    const auto place = folder.getChildFile ("Templates");
    const PlugInInstallThread::Place where { place, false, true, kInstallFull };
    const auto collection = sample ("Collection/Shore Templates.tzprojects");
    const auto before = traces();
    const int rowsBefore = rows();

    EXPECT_FALSE (install (collection, where, nullptr, true));

    {
        const FullDrive drive;
        EXPECT_FALSE (install (collection, where));
    }

    EXPECT_EQ (traces(), before);
    EXPECT_EQ (rows(), rowsBefore);
    // Even the folder that was chosen for the templates must be gone again, as it didn't exist
    // before the install.
    EXPECT_FALSE (place.exists());

    // The second round installs over the first with the same expectations. Rows, sources or
    // records that were added instead of replaced would show as doubled numbers.
    for (int time : { 1, 2 })
    {
        String message;
        ASSERT_TRUE (install (collection, where, &message)) << time << message;
        EXPECT_EQ (message, "");
        // The folder is called like the collection without its ending, and the members share it.
        const auto package = place.getChildFile ("Shore Templates"),
            tide = package.getChildFile ("Tide Title/Tide Title Sources/ST01_HD24.motn");
        EXPECT_TRUE (tide.existsAsFile() && package.getChildFile ("Sand Backdrop/Sand Backdrop Sources/Media/ST02.mov").existsAsFile());
        // The project lies in the Sources folder. Beside that folder is a link to it, and the link
        // has to lead to the very file.
        EXPECT_EQ (package.getChildFile ("Tide Title/ST01_HD24.motn").getLinkedTarget(), tide);
        // The member packages are unpacked for the install and must not stay among the templates.
        EXPECT_TRUE (package.findChildFiles (File::findFiles, true, "*.tzproject").isEmpty());

        const auto project = juce::parseXML (package.getChildFile ("TzProject.xml"));
        // The two members have one description between them, with the sources and projects of
        // both.
        EXPECT_EQ (project->getChildByName ("Sources")->getNumChildElements(), 8);
        EXPECT_EQ (project->getChildByName ("Projects")->getNumChildElements(), 2);

        // The host finds the template, and the template its clip
        const auto themes =
            File::getSpecialLocation (File::userMoviesDirectory).getChildFile ("Motion Templates.localized/Generators.localized");
        // The host has a copy of the project in its own folder. The path in that copy must lead to
        // the clip in the library, as the clip isn't looked for beside the copy.
        const auto forHost = themes.getChildFile ("Shore Templates.localized/Tide Title/Tide Title Sources/ST01_HD24.motn");
        EXPECT_TRUE (forHost.loadFileAsString().contains ("<pathURL>" + package.getFullPathName()
                                                          + "/Tide Title/Tide Title Sources/Media/ST01.mov</pathURL>"));

        EXPECT_EQ (KorvaneDB::integerOf ("SELECT count (*) FROM Tz_Download_Contents WHERE qff_file_name = 'Shore Templates.tzproject'"),
                   3);
        EXPECT_EQ (KorvaneDB::integerOf ("SELECT count (*) FROM Tz_Folder_Contents WHERE itemId = 'Shore Templates for Motion 5'"), 2);
        EXPECT_EQ (KorvaneDB::textOf ("SELECT catalogFolder FROM All_Products_Table WHERE volumeName = 'Shore Templates for Motion 5'"),
                   package.getFullPathName());

        const auto record = juce::parseXML (
            File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("UpdatesXML/Shore Templates.xml"));
        // The saved document lists the two items below one folder. Here, too, a second install
        // must not append them again.
        const auto* recorded = record->getChildByName ("volume")->getChildByName ("parent")->getChildByName ("folder");
        EXPECT_EQ (recorded->getNumChildElements(), 2);
    }

    // The list has two rows, and the last is the one for the templates.
    KvUninstallListModel installed (kQuickdeck);
    ASSERT_EQ (installed.getRows().size(), 2u);
    installed.tick (*installed.getRows().back(), true);

    {
        ModalAnswers watch ({ test::itEndsByItself });
        EXPECT_TRUE (installed.DeleteFromKorvane (true).isEmpty());
    }

    EXPECT_EQ (traces(), before);
    EXPECT_EQ (rows(), rowsBefore);
    EXPECT_FALSE (place.getChildFile ("Shore Templates").exists());

    // From the list of all volumes, too
    ASSERT_TRUE (install (collection, where));

    {
        ModalAnswers watch ({ test::itEndsByItself });
        // The other way to get rid of them, by the name and version of the volume. It has to leave
        // as little as the list does.
        giveUpProduct ("Shore Templates for Motion 5", "1", true);
    }

    EXPECT_EQ (traces(), before);
    EXPECT_EQ (rows(), rowsBefore);
    EXPECT_FALSE (place.getChildFile ("Shore Templates").exists());

    // Everything but the path in PlugIn.xml is in order. That path climbs out of the folder of the
    // templates, so the package must fail before it has made that folder.
    const auto hostile = write ("Hostile.tzproject", { { "PlugIn.xml", "<PlugIn MovieHeaderPath='../../x'/>", QFFContentType::xml },
                                                       { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>",
                                                         QFFContentType::xml },
                                                       { "TzProject.xml", "<TzProject/>", QFFContentType::xml } });
    EXPECT_FALSE (install (hostile, where));
    EXPECT_FALSE (place.getChildFile ("Hostile").exists());

    // A folder of that name that is somebody else's stays as it is
    const auto taken = folder.getChildFile ("Taken/Lantern Titles");
    // A folder with the name of the templates that holds a letter and nothing of theirs. After the
    // refusal it must still have just that one entry.
    taken.getChildFile ("letter.txt").create();
    String message;
    EXPECT_FALSE (install (sample ("Templates/Lantern Titles.tzproject"), { taken.getParentDirectory() }, &message));
    EXPECT_TRUE (message.contains ("holds something else")) << message;
    EXPECT_EQ (taken.getNumberOfChildFiles (File::findFilesAndDirectories), 1);

    // The folder is empty and would do by its contents, but access() above reports folders with
    // this name as closed. The message has to say which one it is.
    const auto empty = folder.getChildFile ("a colleague's/Lantern Titles");
    ASSERT_TRUE (empty.createDirectory());
    EXPECT_FALSE (install (sample ("Templates/Lantern Titles.tzproject"), { empty.getParentDirectory() }, &message));
    EXPECT_TRUE (message.contains (empty.getFullPathName())) << message;
}

// The package lies in a folder above the templates. Neither the install nor the clean-up after the
// uninstall may mistake it for one of their files.
TEST_F (AddOns, TemplatesGoThoughTheirPackageLiesInAFolderAboveThem)
{
    const auto package = folder.getChildFile ("Lantern Titles.tzproject"), place = folder.getChildFile ("Below");
    ASSERT_TRUE (sample ("Templates/Lantern Titles.tzproject").copyFileTo (package) && install (package, { place }) && uninstallTemplates());
    EXPECT_FALSE (place.getChildFile ("Lantern Titles").exists());
    EXPECT_TRUE (package.existsAsFile());
}

// At the next log-in the desktop would show the whole home in place of a folder that is gone.
TEST_F (AddOns, TemplatesLeaveTheUsersEmptyFoldersWhereTheyWere)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), own = folder.getChildFile ("Own/Lantern Titles");
    ASSERT_TRUE (own.createDirectory() && install (package, { own.getParentDirectory() }));
    // More than three files show that the install really went into the user's empty folder, so
    // that leaving it empty again is an achievement of the uninstall.
    EXPECT_GT (own.findChildFiles (File::findFiles, true).size(), 3);
    EXPECT_TRUE (uninstallTemplates() && own.isDirectory());
    EXPECT_EQ (own.getNumberOfChildFiles (File::findFilesAndDirectories), 0);

    // A package called Templates that is installed into the home would use the home's own
    // Templates folder. It is refused although that folder may be empty or missing.
    const auto home = File::getSpecialLocation (File::userHomeDirectory), ofDesktop = home.getChildFile ("Templates");
    String message;
    EXPECT_FALSE (install (write ("Templates.tzproject",
        { { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml } }), { home }, &message));
    EXPECT_TRUE (message.contains (ofDesktop.getFullPathName())) << message;
}

// Three files become the user's: a new film, and two recordings in the places of delivered clips.
// After the uninstall exactly these may be left, whether the program has notes of what it
// installed or not.
TEST_F (AddOns, TemplatesLeaveTheFilmsThatTheUserMadeWithThem)
{
    for (const bool isOfOlderVersion : { false, true })    // which noted nothing
    {
        const auto place = folder.getChildFile (isOfOlderVersion ? "Old" : "New");
        const auto film = place.getChildFile ("Lantern Titles/My film.prproj");
        String message;
        ASSERT_TRUE (install (sample ("Templates/Lantern Titles.tzproject"), { place }, &message)) << message;
        EXPECT_GT (film.getParentDirectory().findChildFiles (File::findFiles, true).size(), 3);
        film.replaceWithText ("film");
        // A set, so that the order in which the folder is listed doesn't matter in the comparison
        // at the end.
        std::set<File> own { film };
        juce::Thread::sleep (1001);    // times on drives are compared by the second

        // Into the places of clips the user copies what he has recorded before, be it years ago.
        for (const auto& [clip, age] : { std::pair ("Previews/LT01_Preview_8.mov", juce::RelativeTime::hours (1)),
                                         { "Lantern Title/Lantern Title Sources/LT01.mov", juce::RelativeTime::days (1000) } })
        {
            // The old file is deleted first, so that his recording is a new file and not the
            // delivered one with other contents. One is dated an hour back and one 1000 days, thus
            // both are older than the install, and a later date alone can't give them away.
            const auto recorded = film.getSiblingFile (clip);
            EXPECT_TRUE (recorded.deleteFile() && recorded.replaceWithText ("recorded")) << clip;
            recorded.setLastModificationTime (juce::Time::getCurrentTime() - age);
            own.insert (recorded);
        }

        // The notes of the files that the program made lie here. Without them the uninstall has to
        // judge by the files themselves.
        if (isOfOlderVersion)
            desktop::Folders::maker().getChildFile ("Made").deleteRecursively();

        EXPECT_TRUE (uninstallTemplates());
        const auto left = place.findChildFiles (File::findFiles, true);
        EXPECT_EQ (std::set<File> (left.begin(), left.end()), own);
    }
}

// The library is moved to another folder. The project in it and the copy in the host's folder,
// which isn't moved, must both name the clips in the new place.
TEST_F (AddOns, TemplatesFindTheirClipsAfterTheLibraryHasMoved)
{
    const auto before = traces();
    const auto place = folder.getChildFile ("Here"), moved = folder.getChildFile ("There");
    ASSERT_TRUE (install (sample ("Templates/Lantern Titles.tzproject"), { place })
                 && install (sample ("Collection/Shore Templates.tzprojects"), { place, false, true, kInstallFull }));
    ASSERT_TRUE (FolderMove::move (place, moved, {}));

    const auto own = moved.getChildFile ("Lantern Titles/Lantern Title/Lantern Title Sources/LT01_HD24.prproj");
    const auto ofHost = File::getSpecialLocation (File::userMoviesDirectory)
                            .getChildFile ("Motion Templates.localized/Generators.localized")
                            .getChildFile ("Shore Templates.localized/Tide Title/Tide Title Sources/ST01_HD24.motn");
    // Looks for the path between ">" and "<", so that it has to be the whole contents of an
    // element and not the beginning of a longer path.
    const auto names = [] (const File& project, const File& clip)
    {
        return clip.existsAsFile() && project.loadFileAsString().contains (">" + clip.getFullPathName() + "<");
    };
    EXPECT_TRUE (names (own, own.getSiblingFile ("LT01.mov")));
    EXPECT_TRUE (names (ofHost, moved.getChildFile ("Shore Templates/Tide Title/Tide Title Sources/Media/ST01.mov")));

    // They are still as delivered, also when their times don't tell.
    String told[2];
    const juce::Time other (2020, 1, 1, 1, 1);
    // Both projects were rewritten by the move and now also get a time that fits no note. The
    // second install has to recognise them by their contents, or else it would take them for the
    // user's work.
    ASSERT_TRUE (own.setLastModificationTime (other) && ofHost.setLastModificationTime (other));
    EXPECT_TRUE (install (sample ("Templates/Lantern Titles.tzproject"), { moved }, &told[0])
                 && install (sample ("Collection/Shore Templates.tzprojects"), { moved, false, true, kInstallFull }, &told[1]));
    EXPECT_EQ (told[0] + told[1], "");
    // A file with "(2)" in its name would show that the installer has put a supposed version of
    // the user's aside.
    EXPECT_FALSE (own.getSiblingFile ("LT01_HD24(2).prproj").exists() || ofHost.getSiblingFile ("ST01_HD24(2).motn").exists());

    KvUninstallListModel installed (kQuickdeck);

    // Ticks both sets of templates in one go. Rows that are categories are skipped, as they only
    // hold others.
    for (const auto* row : installed.getRows())
        if (! row->isCategory)
            installed.tick (*row, true);

    ModalAnswers watch ({ test::itEndsByItself });
    EXPECT_TRUE (installed.DeleteFromKorvane (true).isEmpty());
    EXPECT_EQ (traces(), before);
    EXPECT_EQ (moved.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}

// It has files in their places.
TEST_F (AddOns, TemplatesKeepTheirProjectsOnADriveThatTakesNoLinks)
{
    // A place on another drive. The guard deletes it even if an ASSERT or the skip leaves the test
    // early.
    const auto place = folder.getChildFile ("Here"), stick = test::unusedOnOtherDrive();
    const juce::ScopeGuard tidying { [&] { stick.deleteRecursively(); } };
    ASSERT_TRUE (install (sample ("Templates/Lantern Titles.tzproject"), { place }));
    ASSERT_TRUE (place.getChildFile ("Lantern Titles/Lantern Title/LT01_HD24.prproj").isSymbolicLink());
    bool isOtherDrive = false;
    // The callback is asked to copy where a plain rename isn't possible. That it was called shows
    // that there is a second drive, and its true reports that the copying went well.
    ASSERT_TRUE (FolderMove::move (place, stick, [&] (const File& copy) { desktop::copy (place, copy); return isOtherDrive = true; }));

    if (! isOtherDrive)
        GTEST_SKIP() << "No second drive";

    const auto project = stick.getChildFile ("Lantern Titles/Lantern Title/LT01_HD24.prproj");
    const auto clip = project.getSiblingFile ("Lantern Title Sources/LT01.mov");
    // In the library there was a link here. On the new drive it is a file of its own, so its paths
    // have to lead into the Sources folder beside it, where the clips are.
    EXPECT_TRUE (! project.isSymbolicLink() && clip.existsAsFile());
    EXPECT_TRUE (project.loadFileAsString().contains (">" + clip.getFullPathName() + "<")) << project.loadFileAsString();
    EXPECT_TRUE (uninstallTemplates());
    EXPECT_EQ (stick.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}

// Or it would be the template of the next one.
TEST_F (AddOns, TemplatesAreNotSavedOverByAFilm)
{
    // The path of the package names the list of brought files by which protect() knows what was
    // delivered. The package itself needn't lie there.
    const auto place = folder.getChildFile ("Templates"), package = place.getChildFile ("Shore Templates.tzproject");
    ASSERT_TRUE (install (sample ("Collection/Shore Templates.tzprojects"), { place }));
    const auto project = place.getChildFile ("Shore Templates/Tide Title/Tide Title Sources/ST01_HD24.motn");
    // Protected means that no write bit is set: 0444 & 0222 is 0, while 0644 & 0222 leaves 0200.
    const auto isProtected = [&] { return (desktop::FileMode (project).get() & 0222) == 0; };
    EXPECT_TRUE (isProtected());

    desktop::FileMode (project).set (0644);    // the library has moved to another drive
    // The contents are still those of the install, so the file is protected again.
    HostProjects::protect (project, package);
    EXPECT_TRUE (isProtected());

    desktop::FileMode (project).set (0644);
    project.replaceWithText ("film");          // with an earlier version
    HostProjects::protect (project, package);
    // Now it is the user's film, and he must be able to save it.
    EXPECT_FALSE (isProtected());
}

// The library lies on a drive to which it was copied since, and this machine has noted nothing of it.
TEST_F (AddOns, TemplatesOfAnotherMachineTakeNoFilmAwayForGood)
{
    // The notes are gone, so nothing tells the installer which clip is the user's. The uninstall
    // and the second install may then move files to the trash, but his recording has to be found
    // there.
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Shared");
    const auto trash = getTrash();

    // The first round uninstalls, the second installs again over what is there.
    for (const bool isInstalledAgain : { false, true })
    {
        ASSERT_TRUE (install (package, { place }));
        const auto description = place.getChildFile ("Lantern Titles/TzProject.xml");
        const auto clip = place.getChildFile ("Lantern Titles/Lantern Title/Lantern Title Sources/LT01.mov");
        EXPECT_TRUE (clip.deleteFile() && clip.replaceWithText ("recorded this morning"));
        clip.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::hours (1));
        // Sets the time that the file has already. The system still renews the time of its last
        // change, so by that the description is as new as the clip.
        description.setLastModificationTime (description.getLastModificationTime());    // it came to its place when the clip did
        desktop::Folders::maker().getChildFile ("Made").deleteRecursively();

        String message;
        EXPECT_TRUE (isInstalledAgain ? install (package, { place }, &message) : uninstallTemplates());
        EXPECT_EQ (message.contains (clip.getFullPathName()), isInstalledAgain) << message;
        // On the second install just the one clip that differs goes to the trash. The uninstall
        // can be sure of nothing and puts several files there, so the number isn't 1.
        EXPECT_EQ (trash.findChildFiles (File::findFiles, true, "*.mov;*.jpg").size() == 1, isInstalledAgain);    // the others are the same
        const auto films = trash.findChildFiles (File::findFiles, true, "LT01.mov");
        EXPECT_EQ (films.size(), 1);
        EXPECT_EQ (films.getFirst().loadFileAsString(), "recorded this morning");
        // After the uninstall the place of the clip is empty, and after the second install the
        // delivered clip is back in it.
        EXPECT_EQ (clip.existsAsFile(), isInstalledAgain);
        trash.deleteRecursively();
    }

    EXPECT_TRUE (uninstallTemplates());
    EXPECT_FALSE (place.getChildFile ("Lantern Titles").exists());
    trash.deleteRecursively();
}

// He copied his library, which gave all files the same time, and the program found the templates there.
TEST_F (AddOns, TemplatesThatWereFoundAgainStayWithTheUsersFilms)
{
    // The templates are in no table and have no notes, but lie on the drive and are adopted from
    // there. As it isn't certain what in that folder is the user's, an uninstall has to leave it
    // alone.
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Copied");
    const auto templates = place.getChildFile ("Lantern Titles"), description = templates.getChildFile ("TzProject.xml");
    const auto clip = templates.getChildFile ("Lantern Title/Lantern Title Sources/LT01.mov");
    ASSERT_TRUE (install (package, { place }));
    EXPECT_TRUE (clip.deleteFile() && clip.replaceWithText ("the user's film"));
    // The description gets the time of the clip, as if one copying had written both.
    description.setLastModificationTime (clip.getLastModificationTime());
    desktop::Folders::maker().getChildFile ("Made").deleteRecursively();
    // Empties the table of contents, so that the program doesn't know the templates until it finds
    // them by the name of their folder.
    EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM Tz_Download_Contents"));

    const auto found = FoundVolume::withDisc (templates.getFileName());
    ASSERT_TRUE (found && found->ownIn (templates));

    const auto project = clip.getSiblingFile ("LT01_HD24.prproj");    // which he may have worked in
    EXPECT_TRUE (desktop::FileMode (project).set (0644));
    HostProjects::protect (project, place.getChildFile (package.getFileName()));
    // The other bits of the mode, such as the kind of file, are masked out. A project in a folder
    // that was found may be his work, so it must stay writable.
    EXPECT_EQ (desktop::FileMode (project).get() & 0777, 0644u);
    EXPECT_TRUE (uninstallTemplates());
    EXPECT_EQ (clip.loadFileAsString(), "the user's film");
    EXPECT_TRUE (description.existsAsFile());
    EXPECT_TRUE (MadeForVolume::tellOfUsersFiles (templates).startsWith ("There are still files in " + templates.getFullPathName()));

    String message;
    // The free name beside the clip, written out here: his film moves to "LT01(2).mov" when the
    // delivered clip comes back.
    const auto film = clip.getSiblingFile ("LT01(2).mov");
    ASSERT_TRUE (install (package, { place }, &message));
    EXPECT_TRUE (message.contains (film.getFullPathName())) << message;
    // After a real install the program knows its own files again. So this time the clip goes, and
    // the film that was put aside stays.
    EXPECT_TRUE (uninstallTemplates());
    EXPECT_EQ (film.loadFileAsString(), "the user's film");
    EXPECT_FALSE (clip.exists());
    templates.deleteRecursively();
}

// Whoever has sent them says in their description that the user's text is theirs, and has a link to it in their folder, or in its place.
TEST_F (AddOns, TemplatesTakeNothingAlongThatTheirDescriptionNamesBehindALink)
{
    // The description is made to claim a document of the user's that is reached by a link. Whoever
    // uninstalls by the description must not follow it.
    const auto place = folder.getChildFile ("Sent"), templates = place.getChildFile ("Lantern Titles"),
               description = templates.getChildFile ("TzProject.xml");
    const auto documents = folder.getChildFile ("Documents"), thesis = documents.getChildFile ("Thesis.odt");

    for (const bool areFound : { false, true })    // else an earlier version has installed them, which noted nothing
    {
        SCOPED_TRACE (areFound);
        ASSERT_TRUE (install (sample ("Templates/Lantern Titles.tzproject"), { place }));
        desktop::Folders::maker().getChildFile ("Made").deleteRecursively();

        if (areFound)
        {
            EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM Tz_Download_Contents"));
            const auto found = FoundVolume::withDisc (templates.getFileName());
            ASSERT_TRUE (found && found->ownIn (templates));
            const auto other = place.getChildFile ("L");
            // The folder of the templates itself becomes a link, to the same folder under another
            // name. So in this round there is a link both in their place and within them.
            ASSERT_TRUE (templates.moveFileTo (other) && other.createSymbolicLink (templates, false));
        }

        // "W" in the folder of the templates leads to the documents.
        ASSERT_TRUE (documents.createDirectory() && thesis.replaceWithText ("years")
                     && documents.createSymbolicLink (templates.getChildFile ("W"), false));
        // Adds the document to the sources of the description, in the folder "W". The ASSERT below
        // makes sure that the replacement has really found the end of the list.
        const auto text = description.loadFileAsString().replace ("</Sources>",
                                                                  "<Source FileName='Thesis.odt' ExtractLocation='W'/></Sources>");
        ASSERT_TRUE (text.contains ("Thesis") && description.deleteFile() && description.replaceWithText (text));
        // The result isn't examined, as an uninstall that has something to report is also right
        // here. What counts is the document.
        uninstallTemplates();
        EXPECT_EQ (thesis.loadFileAsString(), "years");
        // Templates that were found keep their files at an uninstall, so their description stays.
        // Those that were installed lose it.
        EXPECT_EQ (description.existsAsFile(), areFound);
        place.deleteRecursively();
    }

    getTrash().deleteRecursively();
}

// An earlier version gave all files the time of the move, and left the paths in projects as they were.
TEST_F (AddOns, TemplatesThatAnEarlierVersionMovedKeepTheUsersWorkInTheirProjects)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Moved");
    const auto templates = place.getChildFile ("Lantern Titles"),
               project = templates.getChildFile ("Lantern Title/Lantern Title Sources/LT01_HD24.prproj");
    // Makes the state that such a version would leave: paths that point to the former place,
    // perhaps some work of the user's, renewed files, and no notes.
    const auto moveByEarlierVersion = [&] (const String& work)
    {
        ASSERT_TRUE (install (package, { place }));
        const auto moved = project.loadFileAsString().replace (place.getFullPathName(), "/home/user/Former") + work;
        ASSERT_TRUE (moved.contains ("Former/") && project.deleteFile() && project.replaceWithText (moved));
        // Copying the description and moving the copy over it gives it the time of now, like the
        // project that was just written.
        const auto description = templates.getChildFile ("TzProject.xml"), copied = templates.getSiblingFile ("copied");
        ASSERT_TRUE (description.copyFileTo (copied) && copied.moveFileTo (description));
        desktop::Folders::maker().getChildFile ("Made").deleteRecursively();
    };

    // The project differs from the delivered one by its paths alone. That isn't work of the
    // user's, so it is replaced without a word.
    moveByEarlierVersion ("");
    String message;
    ASSERT_TRUE (install (package, { place }, &message));
    EXPECT_EQ (message, "") << "he has not worked in it";

    moveByEarlierVersion ("<!-- his titles -->");
    // Determined before the install, while the project still has its place, so that it is the name
    // to which the user's version will go.
    const auto renamed = project.getNonexistentSibling();
    ASSERT_TRUE (install (package, { place }, &message));
    EXPECT_TRUE (message.contains (renamed.getFullPathName())) << message;
    EXPECT_TRUE (renamed.loadFileAsString().endsWith ("<!-- his titles -->"));

    moveByEarlierVersion ("<!-- his titles -->");
    EXPECT_TRUE (uninstallTemplates());
    // This time there is no new version to make room for. The project with his titles stays under
    // its own name, and the clip beside it goes.
    EXPECT_TRUE (project.loadFileAsString().endsWith ("<!-- his titles -->"));
    EXPECT_FALSE (project.getSiblingFile ("LT01.mov").exists());
    templates.deleteRecursively();
    getTrash().deleteRecursively();
}

// The location came with an archive, as a link, and the next one has another link in its place.
TEST_F (AddOns, TemplatesThatComeAgainLeaveAFolderAloneToWhichTheirPathLeadsByNow)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), first = folder.getChildFile ("v1"),
               link = folder.getChildFile ("T"), documents = folder.getChildFile ("Documents"), his = documents.getChildFile ("Lantern Titles/TzProject.xml");
    // deleteFile() removes the link and not its target, and is content if there is nothing to
    // remove. So this works for the first link, too.
    const auto leadTo = [&] (const File& place) { return link.deleteFile() && place.createSymbolicLink (link, false); };
    ASSERT_TRUE (first.createDirectory() && leadTo (first) && install (package, { link }));
    ASSERT_TRUE (his.create() && his.replaceWithText ("his") && leadTo (documents));
    String message;
    {
        // The user is asked because the link now leads to another folder than at the first
        // install, and says No.
        const test::ModalAnswers answers ({ test::saying (link.getFullPathName() + " to " + documents.getFullPathName(), "No") });
        EXPECT_FALSE (install (package, { link }, &message));
    }
    EXPECT_TRUE (message.contains ("holds something else")) << message;
    EXPECT_EQ (his.loadFileAsString(), "his");
    // His one file is the only one in there, so the installer wrote nothing before it gave up.
    EXPECT_EQ (documents.findChildFiles (File::findFiles, true).size(), 1);
    // The link has to lead back to the first folder, as the uninstall looks for the templates by
    // the path under which they were installed.
    EXPECT_TRUE (leadTo (first) && uninstallTemplates() && link.deleteFile());
}

// He has a text of his own among them, and so their folder stays when he uninstalls them. Then an archive brings a link into it.
TEST_F (AddOns, TemplatesThatComeAgainFollowNoLinkInTheFolderThatTheyHadLeft)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Left"),
               templates = place.getChildFile ("Lantern Titles"), link = templates.getChildFile ("Lantern Title");
    // The user's text keeps the folder of the templates alive, while the folder within it goes.
    // Its name is free for a link then.
    ASSERT_TRUE (install (package, { place }) && templates.getChildFile ("Mine.txt").create() && uninstallTemplates() && ! link.exists());

    // One target lies outside the templates and one within them, so staying below their folder
    // isn't enough to be let through.
    for (const auto& target : { folder.getChildFile ("Documents"), templates.getChildFile ("Y") })    // this one can be a link next time
    {
        ASSERT_TRUE (target.createDirectory() && target.createSymbolicLink (link, false));
        EXPECT_FALSE (install (package, { place }));
        EXPECT_EQ (target.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
        // A failed install must not clear the link away, either.
        EXPECT_TRUE (link.isSymbolicLink() && link.deleteFile());
    }

    EXPECT_TRUE (install (package, { place }) && uninstallTemplates());
    getTrash().deleteRecursively();
}

// He has uninstalled what lay there. An archive can have brought the link, too.
TEST_F (AddOns, TemplatesComeBehindALinkInTheirPlaceWithTheUsersConsent)
{
    // There is a link in the place of the templates before the first install. Unlike one that
    // appears within their folder, it may be used once the user has agreed.
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Shelf"),
               link = place.getChildFile ("Lantern Titles");

    for (const auto& target : { folder.getChildFile ("larger"), place.getChildFile ("Holiday") })    // his films can lie beside it, too
    {
        SCOPED_TRACE (target.getFileName());
        ASSERT_TRUE (place.createDirectory() && target.createDirectory() && target.createSymbolicLink (link, false));

        // No comes first and has to leave the target empty, as Yes could otherwise find files
        // there.
        for (const bool isWanted : { false, true })
        {
            const test::ModalAnswers answers ({ test::saying (link.getFullPathName() + " to " + target.getFullPathName(),
                                                              isWanted ? "Yes" : "No") });
            EXPECT_EQ (install (package, { place }), isWanted);
            EXPECT_EQ (target.getChildFile ("TzProject.xml").existsAsFile(), isWanted);
        }

        // The uninstall goes through the link and empties the folder behind it, but leaves the
        // link itself, which was there before the templates.
        EXPECT_TRUE (uninstallTemplates() && link.isSymbolicLink() && ! target.getChildFile ("TzProject.xml").exists());
        EXPECT_TRUE (link.deleteFile());
    }
}

// An archive has brought the link, and it leads to his own films.
TEST_F (AddOns, TemplatesThatComeAgainStayOutOfAFolderBesideThemToWhichTheirsLeadsByNow)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Videos"),
               link = place.getChildFile ("Lantern Titles"), holiday = place.getChildFile ("Holiday"),
               his = holiday.getChildFile ("TzProject.xml");
    // The real templates are moved aside under another name, and stay there until the end of the
    // test.
    ASSERT_TRUE (install (package, { place }) && link.moveFileTo (folder.getChildFile ("moved")));
    ASSERT_TRUE (his.create() && his.replaceWithText ("his") && holiday.createSymbolicLink (link, false));

    // The second attempt shows that the refused first one has left no note that would let the next
    // one in.
    for (int i = 0; i < 2; ++i)
    {
        const auto refuse = test::saying (link.getFullPathName() + " to " + holiday.getFullPathName(), "No");
        // The same question is answered twice, as it may come up more than once in one install.
        const test::ModalAnswers answers ({ refuse, refuse });
        EXPECT_FALSE (install (package, { place }));
        EXPECT_EQ (his.loadFileAsString(), "his");
        EXPECT_EQ (holiday.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
    }

    // Puts the real templates back into their place, so that the uninstall finds what it has
    // installed.
    EXPECT_TRUE (link.deleteFile() && folder.getChildFile ("moved").moveFileTo (link) && uninstallTemplates());
}

// The disk to which his link led is lost.
TEST_F (AddOns, TemplatesComeAgainToTheNewDiskBehindTheUsersLink)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), link = folder.getChildFile ("Templates"),
               first = folder.getChildFile ("first"), second = folder.getChildFile ("second");
    // The first install goes through the user's link to the first disk.
    ASSERT_TRUE (first.createDirectory() && first.createSymbolicLink (link, false) && install (package, { link }));
    // The first disk is gone with all its contents, and the link now leads to an empty folder.
    // Nothing there can be harmed, and no answer is given here, so the install has to do without a
    // question.
    ASSERT_TRUE (link.deleteFile() && first.deleteRecursively() && second.createDirectory() && second.createSymbolicLink (link, false));
    String message;
    EXPECT_TRUE (install (package, { link }, &message)) << message;
    EXPECT_TRUE (second.getChildFile ("Lantern Titles/TzProject.xml").existsAsFile());
    EXPECT_TRUE (uninstallTemplates() && ! second.getChildFile ("Lantern Titles").exists() && link.deleteFile());
}

// Many ways in which an installed file can differ from the delivered one, each followed by another
// install. Real work has to be put aside and named, whereas files that only have other times must
// raise no message.
TEST_F (AddOns, TemplatesThatComeAgainSayWhereTheUsersVersionIs)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Again");
    String message;
    ASSERT_TRUE (install (package, { place }, &message));
    EXPECT_EQ (message, "");
    // Links aren't followed or counted as the file itself here, so that the project that is edited
    // is the one in the Sources folder and not the way to it.
    const auto project = place.findChildFiles (File::findFiles, true, "*.prproj", File::FollowSymlinks::no).getFirst();
    project.replaceWithText ("weeks of work");
    const auto renamed = project.getNonexistentSibling();
    ASSERT_TRUE (install (package, { place }, &message));
    EXPECT_TRUE (message.contains (renamed.getFullPathName())) << message;
    EXPECT_EQ (renamed.loadFileAsString(), "weeks of work");
    EXPECT_NE (project.loadFileAsString(), "weeks of work");

    // In these he has only linked a film of his own, also from where it lies with the template. Its host has its own copy of some.
    const auto ofCollection = sample ("Collection/Shore Templates.tzprojects"), shore = folder.getChildFile ("Shore");
    ASSERT_TRUE (install (ofCollection, { shore, false, true, kInstallFull }));
    const auto ofHost = File::getSpecialLocation (File::userMoviesDirectory)
                            .getChildFile ("Motion Templates.localized/Generators.localized")
                            .getChildFile ("Shore Templates.localized/Tide Title/Tide Title Sources/ST01_HD24.motn");
    const auto folderOfProject = project.getParentDirectory().getFullPathName();
    const auto media = shore.getChildFile ("Shore Templates/Tide Title/Tide Title Sources/Media").getFullPathName();

    // Each row gives a file, a path in it and what the user has made of it. The second and third
    // stay below the folder of the template, so a path that merely begins like the delivered one
    // isn't enough to count as unchanged.
    for (const auto& [edited, before, now] : { std::tuple (project, folderOfProject, String ("/home/user/Graded")),
                                               { project, folderOfProject, folderOfProject + "/Graded" },
                                               { ofHost, media, media + "/Graded" } })
    {
        const auto linked = edited.loadFileAsString().replace (before, now);
        // The names from earlier rounds still exist, so this gives the next number each time, for
        // example "(3)" after "(2)" was used.
        const auto next = edited.getNonexistentSibling();
        ASSERT_TRUE (linked.contains ("Graded/") && edited.deleteFile() && edited.replaceWithText (linked));
        // The third file belongs to the collection and its host, the first two to the other
        // package.
        ASSERT_TRUE (edited == ofHost ? install (ofCollection, { shore, false, true, kInstallFull }, &message)
                                      : install (package, { place }, &message));
        EXPECT_TRUE (message.contains (next.getFullPathName())) << message;
        EXPECT_EQ (next.loadFileAsString(), linked) << now;
    }

    // A copy of the whole home can give all files the time at which it was made.
    for (const auto& file : place.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
        file.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::days (1));

    // The projects are as delivered and just have a time in the future. Contents decide, so there
    // is nothing to report.
    ASSERT_TRUE (install (package, { place }, &message));
    EXPECT_EQ (message, "");

    // Who keeps one copy of a film that the package has as well keeps his own.
    const auto film = place.findChildFiles (File::findFiles, true, "LT01.mov", File::FollowSymlinks::no).getFirst();
    // The film has the delivered contents but a time of its own. The install may accept it as it
    // is, but the uninstall must not take it.
    ASSERT_TRUE (film.setReadOnly (false) && film.setLastModificationTime (juce::Time (2020, 1, 1, 1, 1)));
    ASSERT_TRUE (install (package, { place }, &message));
    EXPECT_EQ (message, "");
    EXPECT_TRUE (uninstallTemplates() && film.existsAsFile());
    EXPECT_EQ (place.findChildFiles (File::findFiles, true, "*.jpg;*.mov", File::FollowSymlinks::no).size(), 1) << "the others have gone";
}

// A host saves his film beside the template's project, and there it finds the clips.
TEST_F (AddOns, TemplatesComeBackToWhereTheUsersFilmHasStayed)
{
    // What the user has saved among the templates must neither keep the uninstall from taking the
    // rest nor the next install from bringing it back.
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Back");
    ASSERT_TRUE (install (package, { place }));
    const auto clip = place.findChildFiles (File::findFiles, true, "LT01.mov", File::FollowSymlinks::no).getFirst();
    const auto film = clip.getSiblingFile ("Wedding.prproj");
    ASSERT_TRUE (film.replaceWithText ("weeks of work") && uninstallTemplates() && film.existsAsFile() && ! clip.exists());
    ASSERT_TRUE (install (package, { place }));
    EXPECT_TRUE (clip.existsAsFile());

    // What he has put into a clip's place since isn't theirs.
    String message;
    // Here the clip's place was empty when he put his file there, so that file isn't a changed
    // version of theirs. It keeps its name, and the package's clip is left out.
    ASSERT_TRUE (uninstallTemplates() && clip.replaceWithText ("his own"));
    EXPECT_TRUE (install (package, { place }, &message));
    EXPECT_TRUE (message.startsWith ("These files are yours, and were not replaced:") && message.endsWith ("LT01.mov")) << message;
    EXPECT_TRUE (uninstallTemplates());
    // Both files are read in one go, first the clip and then the film, so the text shows that
    // neither was touched.
    EXPECT_EQ (clip.loadFileAsString() + film.loadFileAsString(), "his ownweeks of work");
}

// As in a copied home: none of the files is known by its time, and an uninstall leaves them all.
TEST_F (AddOns, TemplatesComeAgainAmongTheirOwnFilesThatHaveLostTheirTimes)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Copied");
    const auto findAll = [&] { return place.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no); };
    ASSERT_TRUE (install (package, { place }));
    const int numInstalled = findAll().size();

    // Each file gets a time 10 seconds after the one before, so they don't even agree with each
    // other. Links are passed over. A file that was protected is opened for the change and
    // protected again, so that the time is the only difference.
    for (auto time = juce::Time::getCurrentTime(); const auto& file : findAll())
    {
        const bool mayWrite = file.hasWriteAccess();
        time += juce::RelativeTime::seconds (10);
        EXPECT_TRUE (file.isSymbolicLink()
                     || (file.setReadOnly (false) && file.setLastModificationTime (time) && file.setReadOnly (! mayWrite)));
    }

    // Not expected to succeed in removing them, as the line below shows by what is left.
    uninstallTemplates();
    const auto left = findAll();
    ASSERT_GT (left.size(), 3);
    const auto clip = place.findChildFiles (File::findFiles, true, "LT01.mov").getFirst();
    // One clip is really exchanged. The install has to pick out this one among many that only look
    // altered.
    ASSERT_TRUE (clip.setReadOnly (false) && clip.replaceWithText ("his own"));

    {
        // A failure in the middle must leave the folder just as it was, including the files that
        // it would have replaced.
        const FullDrive drive;
        EXPECT_FALSE (install (package, { place }));
    }

    EXPECT_EQ (findAll(), left);
    String message;
    EXPECT_TRUE (install (package, { place }, &message)) << message;
    EXPECT_TRUE (message.startsWith ("These files are yours, and were not replaced:") && message.endsWith ("LT01.mov")) << message;
    // The user's clip counts in place of the delivered one, so the number is the same as after the
    // first install.
    EXPECT_EQ (findAll().size(), numInstalled);
    EXPECT_TRUE (uninstallTemplates());
    // By now the program has new notes of its files, and the uninstall takes them all but his.
    EXPECT_EQ (findAll(), juce::Array<File> (clip));
    getTrash().deleteRecursively();
}

// They may have been bought, and their package needn't be there any more.
TEST_F (AddOns, TemplatesTakeNothingForGoodFromOthersOfTheirName)
{
    // Builds and installs an edition of Dunes whose film and plans depend on the first argument.
    // Two editions therefore differ in Film.mov and both Plan.aep files, and agree in the picture.
    const auto installOf = [&] (const String& film, const File& place, String& message, const String& last = "last")
    {
        const auto package = write ("Dunes.tzproject",
            { { "PlugIn.xml", "<PlugIn plugInName='Dunes' MovieHeaderPath='Thumbnails'/>", QFFContentType::xml },    // which they have
              { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
              { "TzProject.xml", "<TzProject><Sources><Source ID='1' FileName='Film.mov'/><Source ID='2' FileName='Last.mov'/>"
                                 "<Source ID='3' FileName='a.jpg' ExtractLocation='Thumbnails'/><Source ID='4' FileName='Plan.aep' "
                                 "ExtractLocation='Sub'/><Source ID='5' FileName='Plan.aep'/></Sources></TzProject>",    // its link's place
                QFFContentType::xml },
              { "Browser.xml", "<browser><content id='D1' displayname='Dune' type2='Quickdeck'/></browser>", QFFContentType::xml },
              { "Film.mov", film, QFFContentType::source }, { "Last.mov", last, QFFContentType::source },
              { "a.jpg", "picture", QFFContentType::source }, { "Plan.aep", "plan " + film, QFFContentType::source } });
        // The drive is full from here on, but only for an edition whose last film is longer than
        // 1000 characters. The package is written before, so the lack of room strikes the install
        // alone.
        const auto drive = last.length() > 1000 ? std::make_unique<FullDrive>() : nullptr;
        return install (package, { place }, &message) && package.deleteFile();
    };
    const auto place = folder.getChildFile ("Templates"), elsewhere = folder.getChildFile ("Elsewhere");
    const auto trash = getTrash();
    String message;

    // The same edition twice replaces nothing of value, so there is no message.
    for (int i = 0; i < 2; ++i)
    {
        ASSERT_TRUE (installOf ("bought", place, message));
        EXPECT_EQ (message, "");
    }

    // He gives it up, or there is no room for all of it.
    EXPECT_FALSE (installOf ("strange", place, message, String::repeatedString ("too large ", 200)));
    EXPECT_EQ (place.getChildFile ("Dunes/Film.mov").loadFileAsString(), "bought");
    EXPECT_TRUE (trash.findChildFiles (File::findFiles, true).isEmpty());

    ASSERT_TRUE (installOf ("b", place, message));    // it begins like theirs
    EXPECT_TRUE (message.contains ("in the trash")) << message;
    EXPECT_EQ (trash.getChildFile ("files/Film.mov").loadFileAsString(), "bought");
    // Both plans have one name and come from different folders. The pattern allows for the second
    // one to be renamed in the trash.
    EXPECT_EQ (trash.findChildFiles (File::findFiles, true, "Plan*.aep").size(), 2);
    trash.deleteRecursively();

    // A package without any sources. Its description would replace the one that lists the bought
    // films, so that has to go to the trash, too.
    const auto empty = write ("Dunes.tzproject",
        { { "PlugIn.xml", "<PlugIn plugInName='Dunes'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
          { "TzProject.xml", "<TzProject><Sources/></TzProject>", QFFContentType::xml },
          { "Browser.xml", "<browser><content id='D1' displayname='Dune' type2='Quickdeck'/></browser>", QFFContentType::xml } });
    ASSERT_TRUE (install (empty, { place }, &message) && empty.deleteFile());
    EXPECT_TRUE (trash.getChildFile ("files/TzProject.xml").loadFileAsString().contains ("Film.mov"));
    trash.deleteRecursively();

    // The same name in another place. The templates at the first place stay there, and the message
    // has to tell where they are.
    ASSERT_TRUE (installOf ("stranger", elsewhere, message));
    EXPECT_TRUE (message.contains (place.getFullPathName())) << message;

    EXPECT_TRUE (uninstallTemplates());
    // The uninstall concerns the place that was used last. The files at the first one are left,
    // with the contents of the edition that was installed there.
    EXPECT_EQ (place.getChildFile ("Dunes/Film.mov").loadFileAsString(), "b");
    EXPECT_FALSE (elsewhere.getChildFile ("Dunes").exists());
}

// A package of gigabytes is read once more when the catalog has them.
TEST_F (AddOns, TemplatesStayWhenTheProgramIsKilledRightAfterTheirInstall)
{
    // Installs an edition with the given film, and is called in the child as well as in the test
    // itself.
    const auto installOf = [&] (const String& film)
    {
        return install (write ("Dunes.tzproject",
            { { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
              { "TzProject.xml", "<TzProject><Sources><Source ID='1' FileName='Film.mov'/></Sources></TzProject>", QFFContentType::xml },
              { "Browser.xml", "<browser><content id='D1' type2='Quickdeck'/></browser>", QFFContentType::xml },
              { "Film.mov", film, QFFContentType::source } }), { folder.getChildFile ("Templates") });
    };
    ASSERT_TRUE (installOf ("film"));
    // Closes the database before the process is split. SQLite doesn't allow a connection to be
    // carried over a fork, so the child has to open its own.
    Databasefunc::DestroyInstance();

    if (const int killed = fork(); killed == 0)
    {
        // The child ends just before the list of packages gets its name. The files of the new
        // edition are expected to have their places by then.
        lastFile = "Packages.list";
        installOf ("film of a new edition");
        // Reached if the signal didn't come. It leaves the child without running the test
        // framework's end or any destructor a second time.
        _exit (0);
    }
    else
    {
        int status = 0;
        waitpid (killed, &status, 0);
        // An ordinary end would mean that no file of that name was written by then, and the test
        // would prove nothing.
        ASSERT_TRUE (WIFSIGNALED (status));
    }

    // Does what the program does about an install that was cut short. Nothing may be reported, and
    // the new film must be in its place and not the former one.
    EXPECT_EQ (BroughtFiles::settle(), "");
    EXPECT_EQ (folder.getChildFile ("Templates/Dunes/Film.mov").loadFileAsString(), "film of a new edition");
}

// Both would have one row in the list of what can be uninstalled, and go together.
TEST_F (AddOns, TemplatesJoinNoOthersOfTheirName)
{
    String message;
    // Takes the name of the item apart from the files. Two packages can thus share a name while
    // their items tell whether they are the same templates.
    const auto installOf = [&] (const String& item, const std::map<String, String>& files, const File& place)
    {
        Entries entries { { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
                          { "Browser.xml", "<browser><content id='" + item + "' type2='Quickdeck'/></browser>", QFFContentType::xml } };
        String sources;

        for (const auto& [name, text] : files)
        {
            entries.emplace_back (name, text, QFFContentType::source);
            // The name of each file serves as the identifier of its source, too, which keeps them
            // distinct.
            sources << "<Source ID='" << name << "' FileName='" << name << "'/>";
        }

        entries.emplace_back ("TzProject.xml", "<TzProject><Sources>" + sources + "</Sources></TzProject>", QFFContentType::xml);
        const auto package = write ("Dunes.tzproject", entries);
        return install (package, { place }, &message) && package.deleteFile();
    };
    const auto place = folder.getChildFile ("Templates"), elsewhere = folder.getChildFile ("Elsewhere");
    const auto trash = getTrash();
    const std::map<String, String> bought { { "Film.mov", "bought" }, { "Dune.prproj", "<FilePath>C:\\Film.mov</FilePath>" } };

    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE (installOf ("D1", bought, place)) << message;

    // Not even the folder of the trash may have been made, as the second install found its own
    // files unchanged.
    EXPECT_FALSE (trash.exists());

    // Another item under the same name is refused, be it for the folder of the installed templates
    // or for a new one. The message has to point to the uninstall.
    for (const auto& there : { place, elsewhere })
    {
        EXPECT_FALSE (installOf ("Free", { { "Other.mov", "a stranger's" } }, there));
        EXPECT_TRUE (message.contains ("Uninstall")) << message;
        EXPECT_FALSE (there.getChildFile ("Dunes/Other.mov").exists());
    }

    // It knows the names of the items, too.
    const auto project = place.getChildFile ("Dunes/Dune.prproj").loadFileAsString();
    // A stranger who knows the item's name gets in, but whatever he replaces is kept in the trash.
    ASSERT_TRUE (installOf ("D1", { { "Dune.prproj", "a stranger's" } }, place)) << message;
    EXPECT_EQ (trash.getChildFile ("files/Dune.prproj").loadFileAsString(), project);
    trash.deleteRecursively();

    // Like the helper of the fixture, but with the result checked here, as the calls below don't
    // look at it.
    const auto uninstall = [] (bool withFiles)
    {
        KvUninstallListModel installed (kQuickdeck);
        installed.tick (*installed.getRows().back(), true);
        ModalAnswers watch (withFiles ? std::vector<ModalAnswers::Answer> { test::itEndsByItself } : std::vector<ModalAnswers::Answer>());
        EXPECT_TRUE (installed.DeleteFromKorvane (withFiles).isEmpty());
    };

    // He has uninstalled them, and kept their files, as his projects need them. When they come again, they are as before.
    for (int i = 0; i < 3; ++i)
    {
        ASSERT_TRUE (installOf ("D1", bought, place)) << message;
        uninstall (false);
    }

    // The templates are out of the catalog, but their files are in the way. Another Film.mov may
    // not replace the one that the user has kept.
    EXPECT_FALSE (installOf ("D1", { { "Film.mov", "a stranger's" } }, place));
    EXPECT_TRUE (message.contains ("Film.mov is in the way")) << message;
    EXPECT_EQ (place.getChildFile ("Dunes/Film.mov").loadFileAsString(), "bought");
    EXPECT_EQ (trash.findChildFiles (File::findFiles, true, "Film*").size(), 0);
    // A stranger without a Film.mov finds no conflict and may use the folder.
    ASSERT_TRUE (installOf ("Free", { { "Other.mov", "a stranger's" } }, place)) << message;
    uninstall (true);
    EXPECT_FALSE (place.getChildFile ("Dunes").exists());
    // The uninstall empties the folder, including the bought film that was left there earlier.
    // That goes to the trash and isn't lost.
    EXPECT_EQ (trash.findChildFiles (File::findFiles, true, "Film.mov").size(), 1);
    trash.deleteRecursively();

    // Their discs can have names that are too long for the trash. These keep nothing else out of it.
    ASSERT_TRUE (installOf ("D1", bought, place)) << message;
    const auto film = place.getChildFile ("Dunes/My film.mov");
    film.replaceWithText ("film");

    {
        BroughtFiles brought (place.getChildFile ("Dunes.tzproject"));

        // 251 letters and ".mov" make 255, the longest name that common file systems take. The
        // trash writes a note with a longer ending for each file, so these names can't be used
        // there unchanged.
        for (auto* letter : { "a", "b", "c", "d" })
        {
            const auto header = film.getSiblingFile (String::repeatedString (letter, 251) + ".mov");
            EXPECT_TRUE (header.create());
            brought.add (header);
        }

        brought.keep();
    }

    uninstall (true);
    // The four files with long names and the bought Film.mov. The user's own film isn't among
    // them, as the next line shows.
    EXPECT_EQ (trash.findChildFiles (File::findFiles, true, "*.mov").size(), 5);
    EXPECT_EQ (film.getParentDirectory().findChildFiles (File::findFilesAndDirectories, true), juce::Array<File> (film));
}

// The first member can describe the others, and a new edition may have more of them.
// All are kept until the end. Each member by itself is harmless.
TEST_F (AddOns, ACollectionOfTemplatesDoesntUseUpTheMemory)
{
    // Makes three members whose documents are filled up with the given number of blanks. The
    // blanks mean nothing, so only the size differs between the two calls.
    const auto installAll = [&] (juce::int64 bytes)
    {
        std::vector<File> members;

        for (const String name : { "Reefs", "Corals", "Sponges" })
            members.push_back (write (name + ".tzproject",
                                      { { "TzProject.xml", "<TzProject/>", QFFContentType::xml },
                                        { "Browser.xml", "<browser><content id='" + name + "' type2='Quickdeck'/>"
                                                             + String::repeatedString (" ", (int) bytes) + "</browser>", QFFContentType::xml } }));

        const auto wizard = "<Wizard><Component/><Component/><Component/><Component/></Wizard>";
        return install (write ("Reefs.tzprojects", { { "Wizard.xml", wizard, QFFContentType::xml } }, {}, members),
                        { folder.getChildFile ("Templates") });
    };
    // Each document has a third of what is allowed for one, and the tags around the blanks push
    // the sum of the three over it. The limit must therefore count for the collection as a whole.
    EXPECT_FALSE (installAll (xml::largestForeignDocument / 3));
    EXPECT_FALSE (folder.getChildFile ("Templates/Reefs").exists());
    // The same collection with one blank goes in, so the refusal above was due to the size.
    EXPECT_TRUE (installAll (1));
}

TEST_F (AddOns, ACollectionOfTemplatesIsInstalledAgainWhateverItsMembersSay)
{
    const Entries wizard { { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml } };
    std::vector<File> members;

    // Without items the member gets no Browser.xml at all, which is a member that says nothing of
    // its contents.
    const auto addMember = [&] (const String& name, const String& items)
    {
        const auto source = "<Source ID='" + name + "' FileName='" + name + ".mov'/>";
        Entries entries { { name + ".mov", "film", QFFContentType::source },
                          { "TzProject.xml", "<TzProject><Sources>" + source + "</Sources></TzProject>", QFFContentType::xml } };

        if (items.isNotEmpty())
            entries.emplace_back ("Browser.xml", "<browser>" + items + "</browser>", QFFContentType::xml);

        members.push_back (write (name + ".tzproject", entries));
    };
    const auto installAll = [&]
    {
        String message;
        // Written anew at each call with the members that there are by then, so the last install
        // is a larger edition of the same collection.
        const auto package = write ("Reefs.tzprojects", wizard, {}, members);
        EXPECT_TRUE (install (package, { folder.getChildFile ("Templates") }, &message)) << message;
    };
    addMember ("Reefs", "<content id='R1' type2='Quickdeck'/>");
    addMember ("Corals", {});
    installAll();
    // The same collection again, although one of its members can't be recognised by an item.
    installAll();
    // The new member has an item that the installed collection doesn't know. It must be accepted
    // as an addition, since the first item still agrees.
    addMember ("Sponges", "<content id='R2' type2='Quickdeck'/>");
    installAll();
    EXPECT_TRUE (folder.getChildFile ("Templates/Reefs/Sponges.mov").existsAsFile());
}

// The package names the folder in which they lie beside it.
TEST_F (AddOns, TemplatesBringTheHeadsOfTheirFilmsAndNoOtherFilms)
{
    // The package lies on a disc, next to a folder with the heads of its films. These are copied
    // along with the templates, but nothing else from there.
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_DRF_D01"), heads = disc.getChildFile ("Extras/Headers"),
               place = folder.getChildFile ("Templates");
    const juce::ScopeGuard takingItOut { [&] { disc.deleteRecursively(); } };
    ASSERT_TRUE (getDemoDiscs().getChildFile ("DEMO_DRF_D01").copyDirectoryTo (disc));
    const auto bought = heads.getNumberOfChildFiles (File::findFiles);
    const auto key = folder.getChildFile ("id_rsa");
    // Adds a film that the package doesn't know, and a link with the ending of a film that leads
    // to a secret file. Neither may come along.
    ASSERT_TRUE (bought > 0 && heads.getChildFile ("Holidays.mov").replaceWithText ("a film of the user's") && key.replaceWithText ("secret")
                  && key.createSymbolicLink (heads.getChildFile ("key.mov"), true));

    String message;
    ASSERT_TRUE (install (disc.getChildFile ("DEMO_DRF_D01.tzproject"), { place }, &message)) << message;
    // The number is the one from before the two were added.
    EXPECT_EQ (place.getChildFile ("DEMO_DRF_D01/Extras/Headers").getNumberOfChildFiles (File::findFiles), bought);
}

// That noted nothing, and then a copy of the home gave all files other times.
TEST_F (AddOns, TemplatesOfAnOlderVersionTakeTheirPlaceAgain)
{
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_DRF_D01"), place = folder.getChildFile ("Templates"),
               templates = place.getChildFile ("DEMO_DRF_D01"), clip = templates.getChildFile ("Previews/DR01_Preview_4.mov");
    const juce::ScopeGuard takingItOut { [&] { disc.deleteRecursively(); } };
    ASSERT_TRUE (getDemoDiscs().getChildFile ("DEMO_DRF_D01").copyDirectoryTo (disc));
    const auto installAgain = [&] { return install (disc.getChildFile ("DEMO_DRF_D01.tzproject"), { place }); };

    // The pairs build on each other. First the files go with the uninstall, then they stay, and in
    // the third round they are installed over and get other times. Files are expected to be left
    // in the second and third round.
    for (const auto& [withFiles, isCopied] : { std::pair (true, false), { false, false }, { true, true } })
    {
        ASSERT_TRUE (installAgain());
        desktop::Folders::maker().getChildFile ("Made").deleteRecursively();

        // Only in the last round, and without the description, which then is older than all the
        // rest.
        for (const auto& file : templates.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
            if (isCopied && file.getFileName() != "TzProject.xml")
                file.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::days (1));

        EXPECT_TRUE (uninstallTemplates (withFiles));
        EXPECT_EQ (templates.exists(), isCopied || ! withFiles);
    }

    // The folder is from no known install, and its times fit nothing. So it is treated as the
    // user's, and the install has to give way.
    EXPECT_FALSE (installAgain()) << "what is left may be the user's";
    EXPECT_TRUE (clip.existsAsFile() && templates.deleteRecursively());
    ASSERT_TRUE (installAgain());
    // What the program would offer when the disc is put in. It must recognise the installed
    // templates as those of this disc.
    const auto offered = KvAutomaticInstall::GetQuickdeck (disc.getChildFile ("DEMO_DRF_D01.tzproject"));
    ASSERT_TRUE (offered && offered->inCatalog);
    EXPECT_EQ (findOtherDisc (*offered), "") << "it is the one that he has";
    EXPECT_TRUE (uninstallTemplates());
    EXPECT_FALSE (templates.exists());
}

// He has sent his finished work to whoever made them.
TEST_F (AddOns, TemplatesDontTakeOverAFolderOfTheUsersWithTheSameFiles)
{
    const auto place = folder.getChildFile ("Videos"), film = place.getChildFile ("Wedding/church.mov"),
               project = film.getSiblingFile ("Wedding.prproj");
    // The same names and contents as in the package below, but made by the user in a folder of
    // that name.
    ASSERT_TRUE (film.create() && film.replaceWithText ("bells") && project.replaceWithText ("<Project/>"));
    // Read-only files look like those that the installer protects. This alone must not make them
    // pass for its own.
    ASSERT_TRUE (film.setReadOnly (true) && project.setReadOnly (true));
    const auto templates = write ("Wedding.tzproject",
        { { "PlugIn.xml", "<PlugIn plugInName='Wedding'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
          { "TzProject.xml", "<TzProject><Sources><Source ID='1' FileName='church.mov'/><Source ID='2' FileName='Wedding.prproj'/></Sources>"
                             "</TzProject>", QFFContentType::xml },
          { "church.mov", "bells", QFFContentType::source }, { "Wedding.prproj", "<Project/>", QFFContentType::source } });
    EXPECT_FALSE (install (templates, { place }));
    // Once his files have gone the same package goes in, so it was they that stood in the way.
    EXPECT_TRUE (film.deleteFile() && project.deleteFile() && install (templates, { place }));
}

// The program itself changes the ends of installed films.
TEST_F (AddOns, TemplatesWithHeadsOfAnotherFrameRateAreNoOthers)
{
    // A film whose beginning and end were exchanged by the program differs from the delivered one.
    // It must not count as another edition, nor as the user's work.
    const auto place = folder.getChildFile ("Templates"), film = place.getChildFile ("Dunes/Film.mov");
    const auto package = write ("Dunes.tzproject",
        { { "PlugIn.xml", "<PlugIn plugInName='Dunes' MovieHeaderPath='Extras/Headers'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
          { "TzProject.xml", "<TzProject><Sources><Source ID='1' FileName='Film.mov'/></Sources></TzProject>", QFFContentType::xml },
          { "Film.mov", "head " + String::repeatedString ("sand ", 50000) + "foot", QFFContentType::source } });
    String message;
    ASSERT_TRUE (install (package, { place }, &message)) << message;

    {
        // Plays the part of the program when it fits a film to another frame rate, and adds the
        // outcome to the list of brought files.
        BroughtFiles brought (place.getChildFile ("Dunes.tzproject"));
        const auto heads = place.getChildFile ("Dunes/Extras/Headers/Film_24.mov");
        brought.makeFolder (heads.getParentDirectory());
        juce::MemoryOutputStream pieces;

        // Each piece is an offset, a length and that many bytes. The film has 250009 bytes, so the
        // first piece starts at 250005, puts "foot of 24" over "foot" and makes the film 6 bytes
        // longer. The second replaces "head" at the start.
        for (const auto& [offset, text] : { std::pair ((int) film.getSize() - 4, String ("foot of 24")), { 0, "HEAD" } })
            EXPECT_TRUE (pieces.writeInt (offset) && pieces.writeInt (text.length()) && pieces.write (text.toRawUTF8(), (size_t) text.length()));

        ASSERT_TRUE (heads.replaceWithData (pieces.getData(), pieces.getDataSize()) && film.setReadOnly (false));
        // The film is protected after the install and was made writable just before. The check
        // shows that the piece was placed behind the last blank.
        ASSERT_TRUE (MoviePatch::read (heads, film.getSize())->apply (film) && film.loadFileAsString().endsWith (" foot of 24"));
        // Notes the film in its new state. Without it the next install would see a change that
        // nobody has told it of.
        brought.add (film);
        brought.keep();
    }

    ASSERT_TRUE (install (package, { place }, &message)) << message;
    EXPECT_EQ (message, "");
    // The delivered head is back in lower case, and the changed film wasn't worth keeping in the
    // trash.
    EXPECT_TRUE (film.loadFileAsString().startsWith ("head"));
    EXPECT_FALSE (getTrash().getChildFile ("files/Film.mov").exists());
}

// The product name in the package belongs to no known host. The rows that the install writes for
// it must still be found by the uninstall, down to the last one.
TEST_F (AddOns, TemplatesForAHostThatIsNotKnownYetCanBeUninstalled)
{
    const auto package = write (
        "Dunes.tzproject",
        { { "PlugIn.xml", "<PlugIn ProductName='Quickdeck for Newcomers' VolumeName='Dunes 1'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
          { "TzProject.xml", "<TzProject/>", QFFContentType::xml },
          { "Browser.xml", "<browser><content id='D1' displayname='Dune' type2='Quickdeck for Newcomers'/></browser>",
            QFFContentType::xml } });
    const int before = rows();
    ASSERT_TRUE (install (package, { folder }));
    EXPECT_GT (rows(), before);

    KvUninstallListModel installed (kQuickdeck);
    // ASSERT, as the row that is ticked next has to be the one of this package and not some other
    // last row.
    ASSERT_EQ (installed.getRows().back()->name, "Dunes");
    installed.tick (*installed.getRows().back(), true);
    ModalAnswers watch ({ test::itEndsByItself });
    EXPECT_TRUE (installed.DeleteFromKorvane (true).isEmpty());
    EXPECT_EQ (rows(), before);
    EXPECT_FALSE (folder.getChildFile ("Dunes").exists());
}

// A copy of the installed folder passes for the install of an older version.
TEST_F (AddOns, TemplatesReplaceNoFilmInACopyOfTheirFolder)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject");
    const auto place = folder.getChildFile ("Templates"), films = folder.getChildFile ("Films");
    ASSERT_TRUE (install (package, { place }) && films.createDirectory());
    // The copy has the same files as the real templates, including the description, but the
    // program didn't make it.
    ASSERT_TRUE (place.getChildFile ("Lantern Titles").copyDirectoryTo (films.getChildFile ("Lantern Titles")));
    const auto film = films.findChildFiles (File::findFiles, true, "*.prproj", File::FollowSymlinks::no).getFirst();
    film.replaceWithText ("made in the template's own project");
    // A minute ahead, so that his project is certainly newer than the files around it.
    film.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::minutes (1));

    EXPECT_TRUE (uninstallTemplates());

    String message;
    // The real templates are uninstalled by now, and still the copy isn't taken for a place where
    // they may be renewed.
    EXPECT_FALSE (install (package, { films }, &message));
    EXPECT_TRUE (message.endsWith ("Please choose another location.")) << message;
    EXPECT_EQ (film.loadFileAsString(), "made in the template's own project");
}

TEST_F (AddOns, TemplatesThatWereInstalledAgainStayWhenTheDriveOfTheFormerOnesIsBack)
{
    // The templates are given up while their drive is away, which leaves a task for later.
    // Meanwhile they are installed in another place. When the drive comes back, the task may
    // concern only the files on it.
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Templates");
    const auto drive = folder.getChildFile ("drive"), away = folder.getChildFile ("away");
    const auto numFilesIn = [] (const File& templates) { return templates.findChildFiles (File::findFiles, true).size(); };
    ASSERT_TRUE (drive.createDirectory() && install (package, { drive }) && drive.moveFileTo (away));

    const auto said = giveUpProduct ("Lantern Titles 1", "1", true).joinIntoString ({});
    EXPECT_TRUE (said.contains ("you are asked about the previews there when the program starts with that drive")) << said;
    // Installed first and the drive brought back afterwards, so that both copies exist when the
    // task is carried out.
    ASSERT_TRUE (install (package, { place }) && away.moveFileTo (drive));
    const int before = numFilesIn (place);
    removeAwaitedPreviews();
    EXPECT_EQ (numFilesIn (place), before);
    // The files on the drive have gone, while the number at the new place is unchanged.
    EXPECT_EQ (numFilesIn (drive), 0);
}

// What lies beside them among the downloads says that it is a part of them, too.
TEST_F (AddOns, TemplatesTakeNothingFromAPackageBesideThemThatTheyHaveThemselves)
{
    const auto bought = folder.getChildFile ("Lantern Titles.tzproject"), place = folder.getChildFile ("Templates");
    ASSERT_TRUE (sample ("Templates/Lantern Titles.tzproject").copyFileTo (bought) && install (bought, { place }));
    // Maps the relative path of each file to the sum of its contents, which shows replaced files
    // as well as added ones. The description is left out, as it may grow by the other part.
    const auto filesIn = [] (const File& templates)
    {
        std::map<String, String> files;

        for (const auto& file : templates.findChildFiles (File::findFiles, true))
            if (file.getFileName() != "TzProject.xml")
                files[file.getRelativePathFrom (templates)] = juce::MD5 (file).toHexString();

        return files;
    };
    const auto item = [] { return KorvaneDB::textOf ("SELECT displayName FROM Tz_Download_Contents WHERE itemId = 'LT01'"); };
    // Kept as it is after the first install. The one file that the other package may add is put in
    // below.
    auto expected = filesIn (place);
    ASSERT_EQ (item(), "01 Lantern Title");

    // All sources of the strange package ask for the folder in which the real clips lie.
    const auto source = [] (const char* id, const char* name)
    {
        return "<Source ID='" + String (id) + "' FileName='" + name + "' Category='1' ExtractLocation='Lantern Title/Lantern Title "
               "Sources'/>";
    };
    // The sum of the three letters of "new", without a file.
    expected["Lantern Titles/Lantern Title/Lantern Title Sources/New.mov"] = juce::MD5 ("new", 3).toHexString();

    for (const String film : { "new", "strange" })    // by then another part may have brought what has its name
    {
        // Tries four ways: a known name under a new identifier, a known identifier with a new
        // name, the name of the project, and something really new. Only the last may have an
        // effect. The project and the item with known identifiers must be ignored as well.
        write ("Wallpapers.tzproject",
               { { "PlugIn.xml", "<PlugIn plugInName='Wallpapers' ProductName='Quickdeck for Adobe Premiere Pro' VolumeName='Lantern "
                                 "Titles 1'/>", QFFContentType::xml },
                 { "TzProject.xml", "<TzProject><Sources>" + source ("x", "LT01.mov") + source ("LT01_Clip", "Strange.mov")
                                        + source ("y", "LT01_HD24.prproj") + source ("z", "New.mov") + "</Sources>"
                                        "<Projects><Project ID='LT01' FileName='New.prproj'/></Projects></TzProject>",
                   QFFContentType::xml },
                 { "Browser.xml", "<browser><folder id='Lantern Titles 1'><content id='LT01' displayname='strange'/></folder></browser>",
                   QFFContentType::xml },
                 { "LT01.mov", "strange", QFFContentType::source }, { "Strange.mov", "strange", QFFContentType::source },
                 { "LT01_HD24.prproj", "strange", QFFContentType::source }, { "New.mov", film, QFFContentType::source } });

        ASSERT_TRUE (install (bought, { place }));
        // In the second round New.mov is already there, and the "strange" one may not replace it.
        EXPECT_EQ (filesIn (place), expected);
        EXPECT_FALSE (place.getChildFile ("Lantern Titles/TzProject.xml").loadFileAsString().contains ("New.prproj"));
    }

    EXPECT_EQ (item(), "01 Lantern Title");
}

// A disc that comes with templates is called like them, and holds their other parts. On one that the user has burned anybody's may lie.
TEST_F (AddOns, TemplatesTakeTheirOtherPartsFromTheirOwnDisc)
{
    const auto place = folder.getChildFile ("Templates"), clip = place.getChildFile ("Far/Media/far.mov");
    // Gives the description with one source, far.mov, whose other attributes are up to the caller.
    const auto describe = [] (const String& source)
    {
        return std::tuple (String ("TzProject.xml"), "<TzProject><Sources><S FileName='far.mov' Category='1' ExtractLocation='Media' "
                                                         + source + "/></Sources></TzProject>", QFFContentType::xml);
    };
    // The first package names a disc for its clip and doesn't contain it. The second contains a
    // file of that name, and lies beside the first on the disc.
    const std::vector packages
    {
        write ("Far.tzproject", { describe ("id='1' SourceDiscID='FAR_D02' PreviewDiscID='Far'"),
                                  { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>",
                                    QFFContentType::xml } }),
        write ("Other.tzproject", { describe ("id='2'"), { "far.mov", "a film", QFFContentType::source } })
    };

    // Gives this process its own view of the mounts, and cuts the tie by which they would show
    // outside. That needs rights which a usual test run doesn't have, so the test is skipped
    // without them.
    if (unshare (CLONE_NEWNS) != 0 || mount (nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";

    for (auto* name : { "Far", "BACKUP_2026" })
    {
        const auto disc = desktop::Folders::volumeRoots()[0].getChildFile (name);
        // For a tmpfs the first argument is only a label. So the mount names an optical drive as
        // its device, and the folder looks like an inserted disc.
        ASSERT_TRUE (place.createDirectory() && disc.createDirectory()
                     && mount ("/dev/sr0", disc.getFullPathName().toRawUTF8(), "tmpfs", 0, nullptr) == 0);

        for (const auto& package : packages)
            EXPECT_TRUE (package.copyFileTo (disc.getChildFile (package.getFileName())));

        EXPECT_TRUE (install (disc.getChildFile ("Far.tzproject"), { .folder = place, .option = kInstallWithSources }));
        // The neighbour may supply the clip if the disc has the name of the templates, and not on
        // a disc with some other name.
        EXPECT_EQ (clip.existsAsFile(), String (name) == "Far") << name;
        EXPECT_TRUE (InstalledPackage ("Far.tzproject").isKnown()) << "else a stranger's of that name passes for it";
        // The mount has to be released before its folder can be deleted.
        EXPECT_TRUE (place.deleteRecursively() && umount (disc.getFullPathName().toRawUTF8()) == 0 && disc.deleteFile());
    }
}

// Zoo claims the same volume as the bought templates and lies in the same folder. The user is
// asked, and the answer decides on its film alone.
TEST_F (AddOns, TemplatesBringWhatLiesBesideThemOnceTheUserSaysSo)
{
    const auto bought = folder.getChildFile ("Lantern Titles.tzproject");
    const auto strange = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Lantern Titles/strange.mov");
    ASSERT_TRUE (sample ("Templates/Lantern Titles.tzproject").copyFileTo (bought));
    write ("Zoo.tzproject",
           { { "PlugIn.xml", "<PlugIn plugInName='Zoo' ProductName='Quickdeck for Adobe Premiere Pro' VolumeName='Lantern Titles 1'/>",
               QFFContentType::xml },
             { "TzProject.xml", "<TzProject><Sources><Source ID='x' FileName='strange.mov' Category='1'/></Sources></TzProject>",
               QFFContentType::xml },
             { "strange.mov", "strange", QFFContentType::source } });
    const String question = "These lie beside \"Lantern Titles.tzproject\", and say that they are parts of the same templates:\n\n"
                            "Zoo.tzproject\n\n";

    // No comes first, so that the film can't be there from a round in which it was allowed.
    for (auto* answer : { "No", "Yes" })
    {
        open (bought, { agree, saying (question, answer), press ({ "Install" }) });
        // The bought templates are installed whatever the answer.
        EXPECT_TRUE (strange.getSiblingFile ("TzProject.xml").existsAsFile());
        EXPECT_EQ (strange.existsAsFile(), String (answer) == "Yes");
        EXPECT_TRUE (uninstallTemplates());
    }
}

// The neighbour has a path that climbs out of the folder. As it counts as a part of the same
// templates the install fails, and the message must name it and not the package that was opened.
TEST_F (AddOns, TemplatesAreNotBlamedForAPackageBesideThem)
{
    const auto bought = folder.getChildFile ("Lantern Titles.tzproject"), place = folder.getChildFile ("Templates");
    ASSERT_TRUE (sample ("Templates/Lantern Titles.tzproject").copyFileTo (bought) && place.createDirectory());
    write ("Free.tzproject",
           { { "PlugIn.xml", "<PlugIn plugInName='Free' ProductName='Quickdeck for Adobe Premiere Pro' VolumeName='Lantern Titles 1'/>",
               QFFContentType::xml },
             { "TzProject.xml", "<TzProject><Sources><Source ID='x' FileName='x.mov' ExtractLocation='../../x'/></Sources></TzProject>",
               QFFContentType::xml } });

    String message;
    EXPECT_FALSE (install (bought, { place }, &message));
    EXPECT_TRUE (message.contains ("\"Free.tzproject\", which lies beside it")) << message;

    // Where a web page can have put it, it doesn't count.
    const auto downloads = desktop::Folders::downloads();
    // The same two files, but in the folder of downloads. There the neighbour is passed over, and
    // the bought package goes in.
    ASSERT_TRUE (bought.getParentDirectory().copyDirectoryTo (downloads));
    EXPECT_TRUE (install (downloads.getChildFile (bought.getFileName()), { place }, &message)) << message;
    EXPECT_TRUE (downloads.deleteRecursively());
}

// Heads for other frame rates are written into films. They come on the disc of a package, beside it.
TEST_F (AddOns, TemplatesTakeNoMovieHeadersOutOfAPackage)
{
    const auto place = folder.getChildFile ("Templates");
    // Both packages say that they belong to the volume Dunes 1, and both contain a film and a head
    // for it. They differ in which of the two their description asks for.
    const auto make = [&] (const String& name, const String& source)
    {
        return write (name + ".tzproject",
            { { "PlugIn.xml", "<PlugIn plugInName='" + name + "' ProductName='Quickdeck for Sony Vegas Pro' VolumeName='Dunes 1'/>",
                QFFContentType::xml },
              { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
              { "TzProject.xml", "<TzProject><Sources><Source ID='" + name + "' " + source + "/></Sources></TzProject>",
                QFFContentType::xml },
              { "Film.mov", "film", QFFContentType::source }, { "Film_25.mov", "head", QFFContentType::source } });
    };
    // Written first, so that it lies beside Dunes when that is installed. Its path has a backslash
    // and a small letter, which must not hide that it means the folder of heads.
    make ("Free", "FileName='Film_25.mov' ExtractLocation='extras\\Headers'");
    EXPECT_TRUE (install (make ("Dunes", "FileName='Film.mov'"), { place }));
    EXPECT_TRUE (place.getChildFile ("Dunes/Film.mov").existsAsFile());
    // Looked for in the whole place, as it may have landed under some other folder.
    EXPECT_EQ (place.findChildFiles (File::findFiles, true, "Film_25.mov").size(), 0);
}

TEST_F (AddOns, TemplatesWithCountlessEntriesAreNotTakenOneByOne)
{
    // More than a million empty projects in ten megabytes of text. Reading them is allowed, but
    // work that grows with the square of their number would take far longer than the limit.
    const auto projects = "<TzProject><Projects>" + String::repeatedString ("<Project/>", 1 << 20) + "</Projects></TzProject>";
    const auto package = write ("Dunes.tzproject",
                                { { "Wizard.xml", "<Wizard><Item/><Item/><Item/><Item/></Wizard>", QFFContentType::xml },
                                  { "PlugIn.xml", "<PlugIn plugInName='Dunes' VolumeName='Dunes'/>", QFFContentType::xml },
                                  { "TzProject.xml", projects, QFFContentType::xml } });
    EXPECT_TRUE (AddOnPackage (package).isSound);
    const auto start = juce::Time::getMillisecondCounter();
    // Whether it succeeds is left open. Only the time counts here.
    install (package, { folder.getChildFile ("Templates") });
    // The counter is unsigned, so the difference is right even if it starts again from 0 in
    // between.
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 60000u);
}

// Else that would be empty.
TEST_F (AddOns, TemplatesDontTakeThePlaceOfOthersThatTheyNameAsTheirVolume)
{
    // Two volumes that the user has: a font that was downloaded, known by its rows alone, and
    // bought templates.
    addRow ("Tz_Download_Contents", { { "itemId", "H1" }, { "qff_file_name", "Harbour.tzd" }, { "VID", "Harbour" }, { "Version", "1" },
                                      { "PID", (int) kTzFonts } });
    addVolume (LineRoles::templates, "Bought Titles", "1", kVolumeOwned, { { "previewDiscId", "Journey" } });

    // The third name differs from the bought one in its case and by a full stop at the end, and
    // has to count as the same. Each pair also tells whom the message must name.
    for (const auto& [volume, owner] : { std::pair<String, String> ("Harbour", "Harbour.tzd"), { "Bought Titles", "Bought Titles" },
                                           { "bought titles.", "Bought Titles" } })
    {
        const auto product = String ((int) LineRoles::templates);
        const auto package = write (
            "Trip.tzproject",
            { { "PlugIn.xml", "<PlugIn ProductName='Quickdeck for Adobe Premiere Pro' VolumeName='Trip'/>", QFFContentType::xml },
              { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
              { "filter.xml", "<Composite_Filters product='Quickdeck for Adobe Premiere Pro' volume='" + volume + "'/>",
                QFFContentType::xml },
              { "TzProject.xml", "<TzProject/>", QFFContentType::xml },
              { "Browser.xml", "<browser><content id='T1' displayname='Trip' PID='" + product + "' VID='" + volume
                                   + "' Version='1'/></browser>", QFFContentType::xml } });
        String message;
        EXPECT_FALSE (install (package, { folder }, &message)) << volume;
        EXPECT_TRUE (message.contains ("it would take the place of " + owner.quoted())) << message;
    }

    // The font's volume is still listed after the refused installs.
    EXPECT_TRUE (KorvaneDB::IsTzDVolume ("Harbour", "1"));
}

// A package says itself of which line it is.
TEST_F (AddOns, TemplatesLeaveNoVolumeBehindWhateverLineTheyName)
{
    // The package names one product in its description and another in its filters and its browser.
    // The uninstall has to find the rows of both.
    const int before = rows();
    const auto package = write (
        "Trip.tzproject",
        { { "PlugIn.xml", "<PlugIn ProductName='Quickdeck for Adobe Premiere Pro' VolumeName='Holiday'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
          { "filter.xml", "<Composite_Filters product='Swoopets' volume='Holiday'/>", QFFContentType::xml },
          { "TzProject.xml", "<TzProject/>", QFFContentType::xml },
          { "Browser.xml", "<browser><content id='T1' displayname='Trip' type2='Swoopets' PID='1' VID='Holiday' Version='1'/></browser>",
            QFFContentType::xml } });
    ASSERT_TRUE (install (package, { folder }));
    EXPECT_GT (rows(), before);
    EXPECT_TRUE (KorvaneDB::UnInstallDownloadedContent (package.getFileName()));
    EXPECT_EQ (rows(), before);
}

// The notice that a move is expected to give. It is shared by the test below and the helper after
// it.
static constexpr auto tellsOfProjects = "Projects that you have made from templates may ask where their clips are now.";

// Compares the whole catalog as a text after three installs, after a move, and after the database
// was deleted and built again from what was saved.
TEST_F (AddOns, TemplatesAreMovedAndComeBackWithALostCatalog)
{
    const auto place = folder.getChildFile ("Templates");
    // Five queries in words instead of row numbers. Filters and items are joined by their
    // identifiers but shown by their names, as a rebuilt database may number them differently.
    // Each query is sorted, so the order of the rows doesn't matter.
    const auto catalogued = []
    {
        const SqlStatement statements[]
        {
            "SELECT itemId || '|' || displayName || '|' || VID || '|' || VType || '|' || ifnull (SourceDiscId, '') || '|' || "
            "preview_file_name || '|' || source_folder_path || '|' || qff_file_name FROM Tz_Download_Contents ORDER BY 1",
            "SELECT itemId || '>' || childItemId || '|' || qff_file_name FROM Tz_Folder_Contents ORDER BY 1",
            "SELECT keywords FROM Tz_Content_Keywords ORDER BY 1",
            "SELECT d.itemId || '=' || f.filterName FROM Tz_FilterItemMap m JOIN ctaFilter f ON f.filterId = m.filterId JOIN "
            "Tz_Download_Contents d ON d.itemIdentifier = m.itemIdentifier ORDER BY 1",
            "SELECT volumeName || '|' || version || '|' || productInfo || '|' || catalogFolder FROM All_Products_Table ORDER BY 1"
        };
        String all;

        for (const auto& statement : statements)
            all << KorvaneDB::textsOf (statement).joinIntoString ("\n") << "\n\n";

        return all;
    };

    for (auto* package : { "Templates/Lantern Titles.tzproject", "Elements/Paper Scraps.tzproject",
                           "Collection/Shore Templates.tzprojects" })
        ASSERT_TRUE (install (sample (package), { place, false, false, kInstallFull })) << package;

    // Moved, volume by volume
    const auto listed = catalogued(), elsewhere = folder.getChildFile ("Elsewhere").getFullPathName();
    EXPECT_TRUE (listed.contains ("Tide")) << listed;
    // The list is complete before pointers to its elements are taken in the second loop. Adding to
    // it afterwards could move the elements and leave the queue pointing to nothing.
    std::vector<CatalogManagerData> jobs;

    for (const auto& volume : MyProductsDB::getMyProducts())
        jobs.push_back ({ .productRecord = volume, .installPath = elsewhere, .jobKind = kJobMove });

    CatalogThread mover;
    CatalogThread::Jobs queue;

    for (auto& job : jobs)
        queue.push_back (&job);

    mover.populateDataList (queue);
    // Called directly, like the installer elsewhere, so that the move is finished on return.
    mover.run();
    noteCompletedJobs (jobs);
    EXPECT_EQ (mover.getNotice(), tellsOfProjects);
    // The former list with the new folder in it. So the move may change paths and nothing else.
    EXPECT_EQ (catalogued(), listed.replace (place.getFullPathName(), elsewhere));

    // Another package calls its volume like one of these
    const String line ("Quickdeck for Adobe Premiere Pro"), product ((int) ProductNames::getProductTypeOnProductName (line));
    // It has the name of an installed volume, but another version and other items. Both have to
    // come back as two volumes.
    const auto namesake = write (
        "Trip.tzproject",
        { { "PlugIn.xml", "<PlugIn ProductName='" + line + "' VolumeName='Lantern Titles 1'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
          { "filter.xml", "<Composite_Filters product='" + line + "' volume='Lantern Titles 1'/>", QFFContentType::xml },
          { "TzProject.xml", "<TzProject/>", QFFContentType::xml },
          { "Browser.xml", "<browser><content id='T1' displayname='Trip' PID='" + product + "' VID='Lantern Titles 1' Version='2'/>"
                           "</browser>", QFFContentType::xml } });
    ASSERT_TRUE (install (namesake, { place, false, false, kInstallFull }));
    const auto before = catalogued();

    // Lost with the database
    SavedOwnership::save();
    // The connection is closed before its file is deleted, and CreateCatalog() then starts with an
    // empty one.
    Databasefunc::DestroyInstance();
    Databasefunc::getCatalogFile().deleteFile();
    ASSERT_TRUE (Databasefunc::CreateCatalog());
    ModalAnswers watch ({ test::itEndsByItself });
    checkAndUpdateIfProductNeedToRestore();
    EXPECT_EQ (catalogued(), before);
}

// Does one job of the catalog manager on the volume Paper Scraps, and returns the folder that the
// catalog names for it afterwards. The volume has to be installed, as its record is used without a
// check. For a move the notice is known, so told counts for the other kinds.
static File changeWhereTheyLie (InstallJobKind kind, PlayOption option, const File& chosen, const String& told = {})
{
    CatalogManagerData job { .productRecord = *MyProductsDB::getMyProduct ("Paper Scraps"), .installPath = chosen.getFullPathName(),
                             .jobKind = kind };
    job.productRecord.previewDiscId = "Paper Scraps";
    job.productRecord.option = option;
    CatalogThread thread;
    // The thread gets a pointer to the local job, which outlives the run below.
    thread.populateDataList ({ &job });
    thread.run();
    EXPECT_EQ (thread.getNotice(), kind == kJobMove ? tellsOfProjects : told);
    return File (MyProductsDB::getMyProduct ("Paper Scraps")->catalogFolder);
}

// Gives the volume up with its files, and returns what the user is told. Callers compare how that
// begins to see whether files went to the trash or stayed.
static String giveUpTemplates()
{
    ModalAnswers watch ({ test::itEndsByItself });
    return giveUpProduct ("Paper Scraps", "1", true).joinIntoString ({});
}

// The user changes his mind, or has moved their folder himself.
TEST_F (AddOns, TemplatesAreAssignedTheirFolder)
{
    const auto place = folder.getChildFile ("Templates"), moved = folder.getChildFile ("Archive/Paper Scraps");
    ASSERT_TRUE (install (sample ("Elements/Paper Scraps.tzproject"), { place, false, false, kInstallFull }));

    // Choosing previews on the web hides the folder instead of deleting it. Assigning the hidden
    // folder brings it back under its former name.
    changeWhereTheyLie (kJobNothing, kPreviewsOnWeb, {});
    const auto hidden = MadeForVolume::findHidden ("Paper Scraps");
    EXPECT_EQ (changeWhereTheyLie (kJobAssignFolder, kPreviewsInstalled, hidden), place.getChildFile ("Paper Scraps"));

    // Now the user has taken the hidden folder elsewhere, which the catalog can't know.
    ASSERT_TRUE (moved.getParentDirectory().createDirectory() && hidden.moveFileTo (moved));
    // He names the folder above. The result is the folder of the templates within it.
    EXPECT_EQ (changeWhereTheyLie (kJobAssignFolder, kPreviewsInstalled, moved.getParentDirectory()), moved);
    EXPECT_EQ (KorvaneDB::findPackage ("Paper Scraps.tzproject").withFileExtension ({}), moved);

    const auto told = giveUpTemplates();
    // A folder that was assigned may hold anything of his, so its files stay when the volume is
    // given up.
    EXPECT_TRUE (told.startsWith ("There are still files in " + moved.getFullPathName())) << told;
    EXPECT_TRUE (moved.getChildFile ("TzProject.xml").existsAsFile());
}

// He moves it again and again, and works in one of its projects meanwhile.
TEST_F (AddOns, TemplatesFindTheirClipsInAnAssignedFolder)
{
    auto place = folder.getChildFile ("Templates/Paper Scraps");
    ASSERT_TRUE (install (sample ("Elements/Paper Scraps.tzproject"), { place.getParentDirectory(), false, false, kInstallFull }));
    const String name ("Paper Scrap/Paper Scrap Sources/PS01_HD24.prproj");
    // Reads the project below the current place. It refers to the variable, which is set to the
    // new folder at the end of each round.
    const auto pathsIn = [&] { return place.getChildFile (name).loadFileAsString(); };
    String told;

    for (auto* next : { "Archive", "Templates", "A stick" })
    {
        const auto now = folder.getChildFile (next).getChildFile (place.getFileName()), project = now.getChildFile (name);
        // At the start of each round the paths still fit the place. So the round before must have
        // rewritten them.
        ASSERT_TRUE (pathsIn().contains ("<FilePath>" + place.getFullPathName()));
        ASSERT_TRUE (now.getParentDirectory().createDirectory() && place.moveFileTo (now));

        // In the last round the project has got work of the user's. The notice has to name it,
        // together with the folder in which it still looks for its clips.
        if (next == String ("A stick"))
        {
            project.setReadOnly (false);
            ASSERT_TRUE (project.appendText ("<!-- his titles -->"));
            told = "These projects may be your work, and weren't changed. They may still look for clips in " + place.getFullPathName()
                 + ":\n" + project.getFullPathName();
        }

        const auto before = project.loadFileAsString();
        EXPECT_EQ (changeWhereTheyLie (kJobAssignFolder, kPreviewsInstalled, now.getParentDirectory(), told), now);
        // The project is left as it was exactly if the notice names it, and rewritten otherwise.
        EXPECT_EQ (project.loadFileAsString() == before, told.isNotEmpty());
        place = now;
    }
}

// After a copy the catalog names the new folder. Giving the volume up empties that, and the folder
// from which it was copied keeps all its files.
TEST_F (AddOns, TemplatesLeaveTheCopyThatTheUserHasMade)
{
    const auto place = folder.getChildFile ("Templates"), stick = folder.getChildFile ("Stick");
    ASSERT_TRUE (install (sample ("Elements/Paper Scraps.tzproject"), { place, false, false, kInstallFull }));
    const auto count = [] (const File& where) { return where.findChildFiles (File::findFiles, true).size(); };
    const int installed = count (place);
    EXPECT_EQ (changeWhereTheyLie (kJobCopy, kPreviewsInstalled, stick), stick.getChildFile ("Paper Scraps"));
    EXPECT_TRUE (giveUpTemplates().startsWith (MadeForVolume::inTrash));
    EXPECT_EQ (count (place), installed);
    EXPECT_EQ (count (stick), 0);
}

// He has deleted theirs. What he has in its place is called like one of their files, and one of his folders is still empty.
TEST_F (AddOns, TemplatesLeaveAFolderThatTheUserHasMadeInPlaceOfTheirs)
{
    // The folder in the place of the templates has one file with the name of their description,
    // and folders without a file. The notes of the program name such a path, but these are other
    // files.
    const auto place = folder.getChildFile ("Notes"), backup = folder.getChildFile ("Backup"), his = place.getChildFile ("Paper Scraps"),
               letter = his.getChildFile ("TzProject.xml"), next = his.getChildFile ("2027/January");
    String message;
    const auto installAgain = [&]
    {
        return install (sample ("Elements/Paper Scraps.tzproject"), { place, false, false, kInstallFull }, &message);
    };
    ASSERT_TRUE (installAgain());
    const auto installed = place.findChildFiles (File::findFiles, true).size();
    juce::Thread::sleep (20);    // some drives store hundredths of a second
    ASSERT_TRUE (his.moveFileTo (backup) && letter.create() && letter.replaceWithText ("his") && next.createDirectory());

    EXPECT_FALSE (installAgain());
    EXPECT_TRUE (message.contains ("holds something else")) << message;
    const auto disk = folder.getChildFile ("Disk");
    ASSERT_TRUE (disk.createDirectory());
    // Even a mere copy is declined, as it would carry off files that aren't the templates. The job
    // leaves the volume where it is and says so.
    EXPECT_EQ (changeWhereTheyLie (kJobCopy, kPreviewsInstalled, disk,
                                   his.getFullPathName() + " holds little or nothing of Paper Scraps any more, and stays where it is."), his);
    giveUpTemplates();
    EXPECT_EQ (letter.loadFileAsString(), "his");
    // Clearing up after an uninstall removes empty folders, but this one wasn't made by the
    // program.
    EXPECT_TRUE (next.isDirectory());
    EXPECT_EQ (his.findChildFiles (File::findFiles, true).size(), 1);
    EXPECT_EQ (backup.findChildFiles (File::findFiles, true).size(), installed);
    getTrash().deleteRecursively();
}

// All folders are new then, and he had worked in a project.
TEST_F (AddOns, TemplatesComeAgainAfterTheirBackupIsBack)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject"), place = folder.getChildFile ("Documents"),
               templates = place.getChildFile ("Lantern Titles"), backup = folder.getChildFile ("Backup");
    ASSERT_TRUE (install (package, { place }));
    const auto project = templates.findChildFiles (File::findFiles, true, "*.prproj").getFirst();
    juce::Thread::sleep (20);
    // The folder goes away and a copy of it comes back, so each file and folder is new to the
    // system although the contents are the same.
    ASSERT_TRUE (project.replaceWithText ("weeks of work") && templates.moveFileTo (backup) && backup.copyDirectoryTo (templates));
    const auto renamed = project.getNonexistentSibling();
    String message;
    // The install still recognises the rest as its own, and puts only the project with the work
    // aside.
    EXPECT_TRUE (install (package, { place }, &message)) << message;
    EXPECT_EQ (renamed.loadFileAsString(), "weeks of work");
    EXPECT_TRUE (renamed.deleteFile() && uninstallTemplates());
    EXPECT_FALSE (templates.getChildFile ("TzProject.xml").exists());
    getTrash().deleteRecursively();
}

// Or of a disk that is found by its place
TEST_F (AddOns, TemplatesStayOnTheBackupOfTheirStick)
{
    // Once a place among the mounted volumes and once one somewhere else, as the two may be
    // recognised in different ways.
    for (const auto& place : { desktop::Folders::volumeRoots().getFirst().getChildFile ("DATA"), test::unusedOnOtherDrive() })
    {
        test::NamedDrive drive (place);

        if (! drive.canBeMade)
            GTEST_SKIP() << "No drives can be made here.";

        ASSERT_TRUE (install (sample ("Elements/Paper Scraps.tzproject"), { drive.folder, false, false, kInstallFull }));
        const auto count = [&] { return drive.folder.findChildFiles (File::findFiles, true).size(); };
        const int installed = count();
        // Another drive is now mounted at the same path, with the same files on it. The path alone
        // would lead to the wrong one.
        drive.exchange();
        const auto told = giveUpProduct ("Paper Scraps", "1", true).joinIntoString ({});
        EXPECT_TRUE (told.contains ("can't be reached")) << place.getFullPathName() << ": " << told;
        // Must do nothing while the other drive is there, and keep the task for the right one.
        removeAwaitedPreviews();
        EXPECT_EQ (count(), installed);
        // With the first drive back the task is carried out, and its files go.
        drive.exchange (drive.first);
        removeAwaitedPreviews();
        EXPECT_EQ (count(), 0);
    }
}

// The catalog belongs to somebody else, and the folder for its documents can't be used in one way
// or another. The install has to succeed each time, and its document must be saved somewhere that
// this user can write to.
TEST_F (AddOns, TemplatesComeToWhoUsesAColleaguesCatalog)
{
    const auto before = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kDefaultCatalogPath);
    const auto catalog = folder.getChildFile ("his"), documents = catalog.getChildFile ("UpdatesXML");
    // create() makes an ordinary file here, although the program expects a folder of that name.
    ASSERT_TRUE (documents.create() && Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, catalog.getFullPathName()));
    // Installs, checks the saved document and takes the templates out of the catalog again, so
    // that it can be called for each case in turn.
    const auto isInstalled = [&]
    {
        return install (sample ("Elements/Paper Scraps.tzproject"), { folder.getChildFile ("Templates"), false, false, kInstallFull })
            && SavedDocument::placeOf ("Paper Scraps").existsAsFile()    // else they wouldn't come back with a catalog that is made anew
            && KorvaneDB::UnInstallDownloadedContent ("Paper Scraps.tzproject");
    };

    {
        // For this block access() reports the path below "his" as closed and not the usual name.
        // The third argument is what the variable gets back afterwards.
        const juce::ScopedValueSetter<const char*> onlyHe (closedFolder, "his/UpdatesXML", closedFolder);
        EXPECT_TRUE (isInstalled());
    }
    EXPECT_TRUE (isInstalled() && documents.existsAsFile()) << "anybody may write into that file";

    // Nothing is written by his link to where only the user can.
    const auto diary = folder.getChildFile ("diary");
    ASSERT_TRUE (diary.createDirectory() && documents.deleteFile() && diary.createSymbolicLink (documents, false));
    ASSERT_EQ (chmod (diary.getFullPathName().toRawUTF8(), 0700), 0);
    ASSERT_EQ (chmod (catalog.getFullPathName().toRawUTF8(), 0777), 0);

    // Changes the owner of the link itself and not of its target, and leaves the group alone. Then
    // the link belongs to neither the user nor the system, and must not be followed.
    if (lchown (documents.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) == 0)    // as root only
        EXPECT_TRUE (isInstalled());

    // Checked whether or not the owner could be changed.
    EXPECT_EQ (diary.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
    EXPECT_TRUE (diary.deleteRecursively() && isInstalled()) << "the link leads nowhere";

    // The catalog came from elsewhere, and its link leads to a document of his that is called like their filters.
    const auto letters = folder.getChildFile ("letters"), his = letters.getChildFile ("Paper Scraps_Filter.xml");
    ASSERT_TRUE (his.create() && his.replaceWithText ("<letter/>") && documents.deleteRecursively() && documents.createDirectory()
                 && letters.createSymbolicLink (documents.getChildFile ("Filter"), false));
    EXPECT_TRUE (isInstalled());
    // His document had the name of a file that the install writes. It has been replaced, but is
    // kept in the trash.
    EXPECT_EQ (getTrash().getChildFile ("files/Paper Scraps_Filter.xml").loadFileAsString(), "<letter/>");
    // This path is a setting of the program, so it is put back for the tests that follow.
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, before);
}

// With the folder around both, and his own link has its place.
TEST_F (AddOns, ComeIntoLibrariesThatTheUserHasMovedToALargerDiskOnceHeHasSaidSo)
{
    const auto before = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kDefaultCatalogPath),
               texturesBefore = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto videos = folder.getChildFile ("Videos"), catalog = videos.getChildFile ("catalog"),
               textures = videos.getChildFile ("Textures"), larger = test::temporaryFolder().getChildFile ("Videos");
    ASSERT_TRUE (catalog.createDirectory() && textures.createDirectory()
                 && Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, catalog.getFullPathName())
                 && Utilities::WritePathsToPreferences (Utilities::kTexturePath, textures.getFullPathName())
                 && desktop::foldersFromElsewhere::takeOver ({ catalog, textures }, {}));
    ASSERT_TRUE (videos.moveFileTo (larger) && larger.createSymbolicLink (videos, false));
    const auto scraps = sample ("Elements/Paper Scraps.tzproject");
    const PlugInInstallThread::Place where { catalog, false, false, kInstallFull };

    // The first answer is No, and the install has to fail with a message about it. After Yes the
    // same install goes in.
    for (const bool isHis : { false, true })
    {
        String message;
        const ModalAnswers answers ({ saying (videos.getFullPathName() + " to " + larger.getFullPathName(), isHis ? "Yes" : "No") });
        EXPECT_EQ (install (scraps, where, &message), isHis) << message;
        EXPECT_EQ (message.contains ("you haven't agreed"), ! isHis) << message;
        // An ordinary folder can be made below the library exactly if the user has agreed.
        EXPECT_EQ (textures.getChildFile ("mine").createDirectory().wasOk(), isHis);
    }

    // The path leads to the larger disk directly and not by the link, which shows where the files
    // really are.
    EXPECT_TRUE (larger.getChildFile ("catalog/Paper Scraps").isDirectory());
    EXPECT_TRUE (KorvaneDB::UnInstallDownloadedContent (scraps.getFileName()));
    desktop::foldersFromElsewhere::forget ({ catalog, textures });
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, before);
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, texturesBefore);
}

// They have a link above each project, which is neither changed nor copied.
TEST_F (AddOns, TemplatesLeaveNothingBehindWhenTheyMove)
{
    // Goes through a copy, a move back and a move to another drive, and looks at what is left of
    // the folder before.
    const auto place = folder.getChildFile ("Templates"), otherDrive = test::unusedOnOtherDrive();
    ASSERT_TRUE (install (sample ("Elements/Paper Scraps.tzproject"), { place, false, false, kInstallFull }));
    ASSERT_TRUE (otherDrive.createDirectory());
    const auto copy = changeWhereTheyLie (kJobCopy, kPreviewsInstalled, folder.getChildFile ("Stick"));
    // The volume lies on the stick after the copy, and the first folder still has its files. The
    // move has to cope with that.
    EXPECT_EQ (changeWhereTheyLie (kJobMove, kPreviewsInstalled, place), place.getChildFile ("Paper Scraps"));
    EXPECT_FALSE (copy.exists());
    // On another drive the folder can't just be renamed. It is copied, and the former one has to
    // be deleted with its links.
    EXPECT_EQ (changeWhereTheyLie (kJobMove, kPreviewsInstalled, otherDrive), otherDrive.getChildFile ("Paper Scraps"));
    EXPECT_FALSE (place.getChildFile ("Paper Scraps").exists());
    EXPECT_TRUE (giveUpTemplates().startsWith (MadeForVolume::inTrash));
    EXPECT_TRUE (otherDrive.getNumberOfChildFiles (File::findFilesAndDirectories) == 0 && otherDrive.deleteFile());
}

// He uninstalls them and keeps their files, and has them in another place for a while.
TEST_F (AddOns, TemplatesComeBackToAPlaceWhereTheirFilesWereKept)
{
    const auto installIn = [&] (const char* name)
    {
        return install (sample ("Elements/Paper Scraps.tzproject"), { folder.getChildFile (name), false, false, kInstallFull });
    };
    ASSERT_TRUE (installIn ("First"));
    // The files stay, in contrast to giveUpTemplates().
    giveUpProduct ("Paper Scraps", "1", false);
    KorvaneDB::UnInstallDownloadedContent ("Paper Scraps.tzproject");
    ASSERT_TRUE (installIn ("Second"));
    EXPECT_TRUE (giveUpTemplates().startsWith (MadeForVolume::inTrash));
    EXPECT_FALSE (folder.getChildFile ("Second/Paper Scraps").exists());
    EXPECT_TRUE (folder.getChildFile ("First/Paper Scraps/TzProject.xml").exists());
    // The kept files are from the install before last, and must still be known as the templates'
    // own. The line below then takes them away with the rest.
    EXPECT_TRUE (installIn ("First"));
    EXPECT_TRUE (giveUpTemplates().startsWith (MadeForVolume::inTrash));
}

// The wizard offers the place that was chosen last, and the catalog names one for all parts.
TEST_F (AddOns, FurtherPartsOfTemplatesGoWhereTheFirstOneIs)
{
    // The name, the identifier of the sources and the item are given apart. So a test can make a
    // real further part, or one that claims to be another.
    const auto writePart = [&] (const String& name, const String& id, const String& item)
    {
        const auto entry = [] (const char* file, const String& text) { return std::tuple (String (file), text, QFFContentType::xml); };
        const auto film = name + ".mov";
        return write (name + ".tzproject",
                      { entry ("PlugIn.xml", "<PlugIn plugInName='" + name + "' ProductName='Quickdeck' VolumeName='Set' IsQDKSingle='1'/>"),
                        entry ("Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>"),
                        entry ("Browser.xml", "<browser><folder id='Set'><content id='" + item + "' displayname='" + name
                                                  + "' type2='Quickdeck'/></folder></browser>"),
                        entry ("TzProject.xml", "<TzProject><Sources><S id='" + id + "' FileName='" + film + "'/><S id='" + id
                                                    + "_' FileName='calendar.py'/><S id='" + id
                                                    + "-' FileName='Title.aep'/></Sources><Projects><P ID='"
                                                    + id + "' FileName='" + name + ".prproj'/></Projects></TzProject>"),
                        { film, "a film", QFFContentType::source }, { "calendar.py", "script", QFFContentType::source },
                        { "Title.aep", "MZ", QFFContentType::source } });
    };

    const auto first = writePart ("First", "first", "A");
    // The first part is deleted after its install, so that it doesn't lie beside the second one.
    ASSERT_TRUE (install (first, { folder.getChildFile ("Place") }) && first.deleteFile());
    writePart ("Beside", "first", "A");
    // The second part is opened without naming a place, and has to end up in the folder of the
    // first. The last answer confirms the list of files that were left out.
    open (writePart ("Second", "second", "B"), { ModalAnswers::click ("Yes"), ModalAnswers::click ("Yes"), press ({ "Install" }),
                                                     saying ("other programs could run them:\ncalendar.py\nTitle.aep", "OK") });
    EXPECT_TRUE (folder.getChildFile ("Place/Set/Second.mov").existsAsFile());
    EXPECT_FALSE (folder.getChildFile ("Place/Set/calendar.py").exists()) << "scripts of the user's near it would run that";
    EXPECT_FALSE (folder.getChildFile ("Place/Set/Title.aep").exists()) << "the desktop goes by its contents";

    const auto description = folder.getChildFile ("Place/Set/TzProject.xml").loadFileAsString();

    for (auto* described : { "First.mov", "First.prproj", "Second.mov", "Second.prproj" })
        EXPECT_TRUE (description.contains (described)) << description;

    // Beside has the identifiers of the first part. It is the same as a part that is there
    // already, and so adds nothing.
    EXPECT_FALSE (description.contains ("Beside")) << "it says that it is the first one";
    // Rows with a positive identifier are the items. The folder that holds them is looked at by
    // the next query.
    EXPECT_EQ (KorvaneDB::textsOf ("SELECT displayName FROM Tz_Download_Contents WHERE qff_file_name = 'Set.tzproject' AND itemIdentifier "
                                   "> 0 ORDER BY itemId"), juce::StringArray ("First", "Second"));
    EXPECT_EQ (KorvaneDB::textOf ("SELECT isHavingChildItems FROM Tz_Download_Contents WHERE itemId = 'Set'"), "1");

    // One that is called like all of them, and has their items, is none of them.
    open (writePart ("Set", "first", "A"), { saying ("Another \"Set\" is installed", "No") });
}

// Anybody can say that his package is a part of theirs.
TEST_F (AddOns, TemplatesKeepTheirDescriptionsWhenAPartOfThemFails)
{
    const auto entry = [] (const char* file, const String& text) { return std::tuple (String (file), text, QFFContentType::xml); };
    const Entries set { entry ("PlugIn.xml", "<PlugIn ProductName='Quickdeck' VolumeName='Set' IsQDKSingle='1'/>"),
                        entry ("Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>") };
    const auto writePart = [&] (const String& name, const String& film, int numTimes)
    {
        // The same item twice in one browser makes the install of that part fail at its entry into
        // the catalog, which is late enough for files to have been written.
        const auto item = "<content id='One' type2='Quickdeck' displayname='" + name + "' PID='" + String ((int) LineRoles::templates)
                        + "' VID='Set' Version='1'/>";
        auto entries = set;
        entries.insert (entries.end(), {
            entry ("Browser.xml", "<browser>" + String::repeatedString (item, numTimes) + "</browser>"),
            entry ("filter.xml", "<Composite_Filters product='Quickdeck' volume='Set'/>"),
            entry ("TzProject.xml", "<TzProject><Sources><S id='One' FileName='" + film + "'/></Sources></TzProject>"),
            { film, "a film", QFFContentType::source } });
        return write (name + ".tzproject", entries);
    };
    const auto place = folder.getChildFile ("Place");
    // All XML files of the templates and of the catalog with their paths and texts. Two equal
    // results mean that no description was added, changed or lost.
    const auto documents = [&]
    {
        String all;

        for (const auto& root : { place, File (Utilities::getDefaultKorvane3CatalogPath()) })
            for (const auto& file : root.findChildFiles (File::findFiles, true, "*.xml", File::FollowSymlinks::no))
                all << file.getFullPathName() << " " << file.loadFileAsString() << "\n";

        return all;
    };

    ASSERT_TRUE (install (writePart ("Bought", "Bought.mov", 1), { place }));
    const auto before = documents();
    ASSERT_TRUE (before.contains ("Bought.mov") && before.contains ("displayname=\"Bought\"")) << before;

    // The first member could be installed, the second fails. What the first has changed in the
    // shared descriptions has to be undone, too.
    const auto strange = write ("Gift.tzprojects", set, {}, { writePart ("Gift", "Gift.mov", 1), writePart ("More", "More.mov", 2) });
    EXPECT_FALSE (install (strange, { place }));
    EXPECT_EQ (documents(), before);
    // The list of brought files must still name the description, or a later uninstall of the
    // bought templates would leave it.
    EXPECT_TRUE (BroughtFiles (place.getChildFile ("Set.tzproject")).contains (place.getChildFile ("Set/TzProject.xml")));
}

// The user has uninstalled all, and only the first part is known.
TEST_F (AddOns, AFurtherPartIsNotCalledAnotherOne)
{
    const std::pair<const char*, String> packages[] { { "Set", "You had another \"Set\"." },
                                                      { "Set Two", "\"Set Two\" says that it is a part of \"Set\", which you had." } };

    for (const auto& [name, question] : packages)
    {
        const auto package = write (
            String (name) + ".tzproject",
            { { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
              { "PlugIn.xml", "<PlugIn HasParts='1' CatFolderName='Set'/>", QFFContentType::xml } });
        // Notes the package as installed and then as gone, which leaves the memory of a former one
        // without a real install. For this the first argument is the common name and not that of
        // the file.
        ASSERT_TRUE (InstalledPackage::note ("Set.tzproject", package, "of the first part"));
        InstalledPackage::forget ("Set.tzproject");
        open (package, { saying (question, "No") });
    }
}

// Of a new user the first package makes the folder of fonts.
TEST_F (AddOns, TemplatesLeaveTheFontThatOthersNeed)
{
    const auto font = test::newFont ("Korvane Sharedmono"), fonts = desktop::Fonts::folder();
    const auto installed = fonts.getChildFile (font.getFileName());
    // Deleting the folder lets the package below make it. A folder that a package has made is one
    // that it may also remove.
    fonts.deleteRecursively();

    const auto templates = folder.getChildFile ("Other"), letters = folder.getChildFile ("Letters"),
               download = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Harbour");
    // Four owners of the same font, each with the place where its file lies and a function that
    // enters the owner in the catalog. They differ in whether they are volumes or mere downloads,
    // and in the folder in which the font is looked for.
    const std::pair<File, std::function<void()>> others[]
    {
        { templates.getChildFile ("Fonts"),
          [&] { addVolume (LineRoles::templates, "Other", "1", kVolumeOwned, { { "catalogFolder", templates.getFullPathName() } }); } },
        { letters, [&] { addVolume (kTzFonts, "Letters", "1", kVolumeOwned, { { "catalogFolder", letters.getFullPathName() } }); } },
        { download, [&] { KorvaneDB::execute ("INSERT INTO Tz_Download_Contents (PID, VID, Version, isInstalled, source_folder_path, "
                                              "qff_file_name) VALUES (?, 'Harbour', '1', 1, ?, 'Harbour.tzd')", (int) kTzFonts,
                                              folder.getFullPathName()); } },
        { folder.getChildFile ("Plain/Fonts"),    // without filters they are no volume
          [&] { KorvaneDB::execute ("INSERT INTO Tz_Download_Contents (PID, VID, Version, isInstalled, source_folder_path, qff_file_name) "
                                    "VALUES (?, 'Harbour', '1', 1, ?, 'Plain.tzproject')", (int) LineRoles::templates,
                                    folder.getFullPathName()); } }
    };

    for (const auto& [place, own] : others)
    {
        BroughtFiles brought (folder.getChildFile ("First.tzproject"));
        ASSERT_TRUE (brought.makeFolder (installed.getParentDirectory()) && font.copyFileTo (installed));
        brought.add (installed);
        brought.keep();
        // The other copy has another file name, so it must be recognised by what is in it.
        ASSERT_TRUE (place.createDirectory() && font.copyFileTo (place.getChildFile ("Called otherwise" + font.getFileExtension())));
        // Entered after the font was brought, as the package that goes away has to ask at that
        // moment who else needs it.
        own();
        EXPECT_TRUE (brought.removeAll());
        // Fonts leave at the end of a session, so the check makes sense only after this.
        desktop::Fonts::endSession();
        EXPECT_TRUE (installed.existsAsFile()) << place.getFullPathName();
        EXPECT_TRUE (place.deleteRecursively());
    }

    installed.deleteFile();
}

// Strangers can call theirs like the bought one, in the same file or in another.
TEST_F (AddOns, TemplatesGetTheirOwnFontOnceTheOthersOfItsNameHaveGone)
{
    const auto bought = test::newFont ("Korvane Inkymono"), fonts = desktop::Fonts::folder();
    const auto strange = test::temporaryFolder().getChildFile (bought.getFileName()), otherFormat = strange.withFileExtension ("otf");
    // The bytes at the end make another file with the same font name inside. The third file is the
    // same as the second but for its ending.
    ASSERT_TRUE (bought.copyFileTo (strange) && strange.appendText ("a stranger's") && strange.copyFileTo (otherFormat));

    const auto bring = [&] (const String& name, const File& font)
    {
        const auto entry = [] (const char* file, const String& text) { return std::tuple (String (file), text, QFFContentType::xml); };
        const auto package = write (name + ".tzproject",
            { entry ("PlugIn.xml", "<PlugIn ProductName='Quickdeck' VolumeName='" + name + "'/>"),
              entry ("Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>"),
              entry ("Browser.xml", "<browser><content id='" + name + "' type2='Quickdeck' displayname='" + name + "' PID='"
                                        + String ((int) LineRoles::templates) + "' VID='" + name + "' Version='1'/></browser>"),
              entry ("TzProject.xml", "<TzProject><Sources><S id='F' FileName='" + font.getFileName()
                                          + "' ExtractLocation='Fonts'/></Sources></TzProject>") }, {}, { font });
        // The package installs in any case. What comes back is the message about a font of that
        // name that was there first.
        String told;
        EXPECT_TRUE (install (package, { folder.getChildFile ("Place") }, &told)) << told;
        return told;
    };
    const auto uninstall = [] (const String& name)
    {
        KvUninstallListModel installed (kQuickdeck);

        // Compares the beginning of the name, so "Odd" would also take "Odder". The tests below
        // therefore uninstall Odder first.
        for (const auto* row : installed.getRows())
            if (! row->isCategory && row->name.startsWith (name))
                installed.tick (*row, true);

        const ModalAnswers watch ({ test::itEndsByItself });
        // Collects what happens to fonts while it exists, so it has to be there before the
        // uninstall and be asked before the session ends.
        const LeavingFonts leaving;
        EXPECT_TRUE (installed.DeleteFromKorvane (true).isEmpty()) << name;
        const auto told = leaving.tell();
        desktop::Fonts::endSession();
        return told;
    };
    // Compares the contents of the file in the folder of fonts, as the name may be the same for
    // both.
    const auto isInUse = [&] (const File& font) { return fonts.getChildFile (font.getFileName()).hasIdenticalContentTo (font); };

    // Both strangers share one font, and the bought templates come last and have to wait. When Odd
    // goes as the last owner of the strange font, the bought one takes its place, and the user is
    // told that texts may look different.
    for (const auto& font : { strange, otherFormat })
    {
        EXPECT_EQ (bring ("Odd", font), "");
        EXPECT_EQ (bring ("Odder", font), "");
        EXPECT_TRUE (bring ("Bought", bought).contains ("you have another one of that name"));
        EXPECT_EQ (uninstall ("Odder"), "");
        EXPECT_TRUE (isInUse (font)) << "the first one has it, too";
        EXPECT_TRUE (uninstall ("Odd").contains ("look different:\nKorvane Inkymono"));
        EXPECT_TRUE (isInUse (bought));
        // One file in the folder, so the strange font in the other format hasn't stayed beside the
        // bought one.
        EXPECT_EQ (fonts.getNumberOfChildFiles (File::findFiles), 1);
        uninstall ("Bought");
        EXPECT_EQ (fonts.getNumberOfChildFiles (File::findFiles), 0);
    }

    // Whoever has the same one last takes it along, though he has only found it.
    bring ("Odd", strange);
    // Here both bring the same file, so the second finds it there already. It must still be
    // counted as an owner.
    bring ("Bought", strange);
    uninstall ("Odd");
    EXPECT_TRUE (isInUse (strange));
    uninstall ("Bought");
    EXPECT_EQ (fonts.getNumberOfChildFiles (File::findFiles), 0);
}

// Goes through the program's own page, then through the questions about namesakes, and at last
// through installs that need another disc. Those run on a real thread, as they wait for an answer
// while the test goes on.
TEST_F (AddOns, TemplatesGoThroughTheProgramsPageAndAskForOtherDiscs)
{
    const auto package = sample ("Templates/Lantern Titles.tzproject");
    open (package, { agree, press ({ "Install" }, "addon-templates-") });
    EXPECT_EQ (KorvaneDB::textOf ("SELECT displayName FROM Tz_Download_Contents WHERE itemId = 'LT01'"), "01 Lantern Title");
    const auto installed = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Lantern Titles/Lantern Title/Lantern Title "
                                                                                           "Sources");
    EXPECT_TRUE (installed.getChildFile ("LT01_HD24.prproj")
                     .loadFileAsString()
                     .contains ("<FilePath>" + installed.getChildFile ("LT01.mov").getFullPathName() + "</FilePath>"));

    open (package, { saying ("The Quickdeck : Lantern Titles 1 is already installed. Do you want to re-install?", "Cancel") });

    // Anybody can call his like the bought ones.
    const auto strange = write ("Lantern Titles.tzproject",
                                { { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
                                  { "Browser.xml", "<browser><content id='LT01' type2='Quickdeck'/></browser>", QFFContentType::xml } });
    // The path is found by going up from the Sources folder: first to the template, then to
    // Lantern Titles, then to the folder that holds it.
    open (strange, { saying ("Another \"Lantern Titles\" is installed in " + installed.getParentDirectory().getParentDirectory()
                                 .getParentDirectory().getFullPathName(), "No") });
    // The small letters give another file, but the name has to count as the same.
    const auto part = write ("lantern titles.tzproject",
                             { { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
                               { "PlugIn.xml", "<PlugIn HasParts='1' CatFolderName='Lantern Titles'/>", QFFContentType::xml } });
    open (part, { saying ("\"lantern titles\" says that it is a part of \"Lantern Titles\", which is installed already.", "No") });

    // Or his looks to a font that the user has.
    ASSERT_TRUE (KorvaneDB::execute ("INSERT INTO Tz_Download_Contents (PID, VID, Version, isInstalled, qff_file_name) VALUES (?, "
                                     "'Harbour', '1', 1, 'Harbour.tzd')", (int) kTzFonts));
    open (write ("Looks.tzproject",
                 { { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml },
                   { "Browser.xml", "<browser><content id='L' type2='Tz Fonts' VID='Harbour'/></browser>", QFFContentType::xml } }),
          { saying ("\"Looks.tzproject\" says that it belongs to the font \"Harbour\", which you have", "No") });

    {
        // From a disc, which has another name than the templates
        ModalAnswers asked ({ saying ("The Quickdeck : Lantern Titles 1 is already installed. Do you want to re-install?", "Cancel") });
        // This route starts from the package on a disc and not from an opened file. It has to ask
        // the same question.
        InstallProduct (*KvAutomaticInstall::GetQuickdeck (package), kPreviewsInstalled);
    }

    // Both sources belong to the second disc called FAR. The first names the product and the
    // volume that show up in the request.
    const String project = "<TzProject><Sources><S id='1' FileName='far.mov' ExtractLocation='Media' SourceDiscID='FAR' SourceDiscNo='2' "
                           "PreviewDiscID='NEAR' VolumeName='V' ProductID='P'/><S id='2' FileName='Title.aep' SourceDiscID='FAR' "
                           "SourceDiscNo='2' PreviewDiscID='NEAR'/></Sources></TzProject>";
    const auto far = write ("Far.tzproject", { { "TzProject.xml", project, QFFContentType::xml },
                                               { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>",
                                                 QFFContentType::xml } });
    const AddOnPackage opened (far);
    // The place in which the clip will be looked for once the disc is in: a folder for the disc,
    // and in it the Sources.
    const auto disc = desktop::Folders::volumeRoots()[0].getChildFile ("FAR/Sources/far.mov");

    // It only lies beside them, and stands in for no clip of another disc.
    write ("Free.tzproject", { { "TzProject.xml", "<TzProject><Sources><S id='1' FileName='strange.mov'/><S id='2' FileName='FAR.mov' "
                                                  "ExtractLocation='Media'/></Sources></TzProject>", QFFContentType::xml },
                               { "far.mov", "strange", QFFContentType::source }, { "strange.mov", "strange", QFFContentType::source } });

    // Without the disc only its clips are missing.
    for (const auto answer : { PlugInInstallThread::cancelled, PlugInInstallThread::isInserted })
    {
        PlugInInstallThread thread (opened, { folder });
        thread.startThread();
        // Keeps the message loop going until the thread asks. The ASSERT ends the test if the
        // request never comes.
        ASSERT_TRUE (test::pumpUntil ([&] { return thread.getDiscRequest().isNotEmpty(); }));
        // Put together from ProductID, VolumeName and SourceDiscNo of the description.
        EXPECT_EQ (thread.getDiscRequest(), "Please insert P : V disc 2");

        if (answer == PlugInInstallThread::isInserted)
        {
            disc.create();
            disc.replaceWithText ("far");
            // The contents begin like a program although the ending is that of a project, so this
            // file is left out even when the disc is there.
            disc.getSiblingFile ("Title.aep").replaceWithText ("MZ");
        }

        thread.answer (answer);
        ASSERT_TRUE (test::pumpUntil ([&] { return ! thread.isThreadRunning(); }));
        EXPECT_TRUE (thread.hasInstalled()) << thread.getMessage();
        // Reading a file that doesn't exist gives an empty text, which covers the round without
        // the disc.
        EXPECT_EQ (folder.getChildFile ("Far/Media/far.mov").loadFileAsString(), answer == PlugInInstallThread::isInserted ? "far" : "");
        EXPECT_FALSE (folder.getChildFile ("Far/TzProject.xml").loadFileAsString().contains ("strange.mov"));
        EXPECT_EQ (thread.getMessage().contains ("left out, as other programs could run them:\nTitle.aep"),
                   answer == PlugInInstallThread::isInserted);
        EXPECT_FALSE (folder.getChildFile ("Far/Title.aep").exists());
    }

    const auto root = disc.getParentDirectory().getParentDirectory();
    root.deleteRecursively();

    {
        // "Skip previously installed items": what he has put in their places stays, and no disc is asked for.
        const auto film = folder.getChildFile ("Far/Media/far.mov");
        // Both files exist now, so nothing is wanted from the disc. Title.aep is empty, as its
        // being there is enough.
        ASSERT_TRUE (film.replaceWithText ("his") && folder.getChildFile ("Far/Title.aep").create());
        PlugInInstallThread thread (opened, { .folder = folder, .keepExisting = true });
        thread.startThread();
        // Ends at a request as well, so that a wrong question shows as a failure below and not as
        // a wait without end.
        ASSERT_TRUE (test::pumpUntil ([&] { return ! thread.isThreadRunning() || thread.getDiscRequest().isNotEmpty(); }));
        EXPECT_EQ (thread.getDiscRequest(), "");
        EXPECT_EQ (film.loadFileAsString(), "his");
        // If the thread should be waiting after all, this lets it end before it is destroyed.
        thread.answer (PlugInInstallThread::cancelled);
    }

    // Any templates can name a drive of the user's.
    const File drive ("/dev/shm"), film = drive.getChildFile ("Sources/far.mov");

    if (desktop::mountPoint (drive) != drive)
        GTEST_SKIP() << "No second drive";

    // The folder of the disc becomes a link to a drive that is really mounted. A file fits the
    // wanted path, but it is behind the link and belongs to the user.
    ASSERT_TRUE (drive.createSymbolicLink (root, true) && film.create() && folder.getChildFile ("Far").deleteRecursively());
    PlugInInstallThread thread (opened, { folder });
    thread.startThread();
    ASSERT_TRUE (test::pumpUntil ([&] { return thread.getWantedDisc().isNotEmpty(); }));
    // The disc is still wanted, although the path would lead to a file.
    EXPECT_EQ (thread.getWantedDisc(), "FAR");
    thread.answer (PlugInInstallThread::skipped);
    ASSERT_TRUE (test::pumpUntil ([&] { return ! thread.isThreadRunning(); }));
    EXPECT_FALSE (folder.getChildFile ("Far/Media/far.mov").exists());
    EXPECT_TRUE (root.deleteFile() && film.getParentDirectory().deleteRecursively());
}

TEST_F (AddOns, TemplatesForHostsFollowNoLinkThatAnArchiveHasBrought)
{
    // Links in the folders of the hosts could lead the templates to some folder of the user's. The
    // install succeeds and leaves out what would go through them, and the message names the link.
    const auto movies = File::getSpecialLocation (File::userMoviesDirectory),
               themes = movies.getChildFile ("Motion Templates.localized/Generators.localized"),
               link = themes.getChildFile ("Shore Templates.localized"), ofUser = test::temporaryFolder();
    ASSERT_TRUE (themes.createDirectory() && ofUser.createSymbolicLink (link, true));
    String message;
    EXPECT_TRUE (install (sample ("Collection/Shore Templates.tzprojects"), { folder, false, true }, &message)) << message;
    EXPECT_TRUE (message.contains (link.getFullPathName().quoted() + " is a link")) << message;
    // Nothing was written behind the link.
    EXPECT_EQ (ofUser.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
    EXPECT_TRUE (link.deleteFile());

    // Those for older and newer hosts bring a picture of their category, too.
    const auto older = File (CocoaK3Utils::GetUserLibraryPath()).getChildFile ("Final Cut Studio/Motion/Templates.localized"),
               category = older.getChildFile ("Waves.localized");
    const auto member = write (
        "Waves.tzproject",
        { { "TzProject.xml", "<TzProject><Sources><S id='a' FileName='a.mov' Category='1' VolumeName='Waves' ProductID='Quickdeck'/>"
                             "</Sources></TzProject>", QFFContentType::xml },
          { "a.mov", "film", QFFContentType::source },
          { "Waves.localized.png", "picture", QFFContentType::thumbnail } });
    const auto collection = write (
        "Waves M4M5_INS.tzprojects",
        { { "PlugIn.xml", "<PlugIn ProductName='Quickdeck for Motion' VolumeName='Waves 1'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml } }, {}, { member });

    ASSERT_TRUE (older.createDirectory() && ofUser.createSymbolicLink (category, false));

    // With the link first, then without it. The second round shows that the same picture does
    // arrive in an ordinary folder.
    for (const bool isLink : { true, false })
    {
        EXPECT_TRUE (install (collection, { folder, false, true }, &message)) << message;
        EXPECT_EQ (message.contains (category.getFullPathName().quoted() + " is a link"), isLink) << message;
        EXPECT_EQ (category.getChildFile ("Waves.localized.png").existsAsFile(), ! isLink);
        // The link is removed at the end of the first round, which clears the place for the
        // second.
        EXPECT_TRUE (! isLink || category.deleteFile());
    }
}

TEST_F (AddOns, TemplatesForHostsNeedNoMoreRoomThanTheyTake)
{
    const auto forHosts = File::getSpecialLocation (File::userMoviesDirectory).getChildFile ("Motion Templates.localized");

    // The free space is set for the hosts' folder alone. With none the templates still go into the
    // library, and only the copies for the host are missing.
    for (const auto& [free, isEnough] : { std::pair (0ul, false), { 499ul, true } })    // for 1 MB
    {
        // Puts the former value back at the end of the round, even if an expectation fails.
        const juce::ScopedValueSetter<std::optional<unsigned long>> drive (megabytesFree, free);
        String message;
        EXPECT_TRUE (install (sample ("Collection/Shore Templates.tzprojects"), { folder, false, true }, &message)) << message;
        EXPECT_EQ (message.contains ("low disk space"), ! isEnough) << message;
        EXPECT_EQ (forHosts.findChildFiles (File::findFiles, true, "*.motn").isEmpty(), ! isEnough);
    }

    EXPECT_TRUE (uninstallTemplates());
}

// The user has moved the hosts' folder to a drive, with a link in its place.
TEST_F (AddOns, TemplatesForHostsGoWhenTheirDriveIsBack)
{
    // Goes through six cases: the drive connected, away, or away with another install in between,
    // each with the link made before or after the first install.
    const auto forHosts = File::getSpecialLocation (File::userMoviesDirectory).getChildFile ("Motion Templates.localized");
    const auto drive = folder.getChildFile ("drive"), moved = drive.getChildFile ("Templates"), away = folder.getChildFile ("away");
    const auto package = sample ("Collection/Shore Templates.tzprojects");
    const auto own = moved.getChildFile ("Generators.localized/My own/A.motn");
    const auto filesOnDrive = [&] { return moved.findChildFiles (File::findFiles, true); };
    // In force for the whole test, since the question may come in whichever round is the first to
    // meet the link.
    const test::Agreeing user;    // he is asked once whether the link is his
    const auto uninstall = []
    {
        return giveUpProduct ("Shore Templates for Motion 5", "1", true).joinIntoString ({});
    };
    forHosts.deleteRecursively();

    for (const auto& [isConnected, isInstalledAgain] : { std::pair (true, false), { false, false }, { false, true } })
        for (const bool wasLinkThere : { false, true })
        {
            // Names the case in the message of a failure, as the same lines run for all of them.
            SCOPED_TRACE (String (isConnected ? "connected" : "away") + (isInstalledAgain ? ", again" : "")
                          + (wasLinkThere ? ", link" : ""));
            ASSERT_TRUE (drive.createDirectory());
            ASSERT_TRUE (! wasLinkThere || (moved.createDirectory() && moved.createSymbolicLink (forHosts, false)));
            ASSERT_TRUE (install (package, { folder, false, true }));
            // Without a link at first, the folder that the install has made is moved to the drive,
            // and the link is put in its place.
            ASSERT_TRUE (wasLinkThere || (forHosts.moveFileTo (moved) && moved.createSymbolicLink (forHosts, false)));
            // The user's own template lies among those of the package and has to survive. More
            // than two files show that the package's are there, too.
            ASSERT_TRUE (own.create() && own.replaceWithText ("own") && filesOnDrive().size() > 2);
            ASSERT_TRUE (isConnected || drive.moveFileTo (away));
            const auto said = uninstall();
            EXPECT_EQ (said.contains (forHosts.getFullPathName() + " can't be reached"), ! isConnected) << said;

            if (! isConnected)
            {
                // With the drive still away this may do nothing, and above all must not forget the
                // task.
                removeAwaitedPreviews();
                ASSERT_TRUE (away.moveFileTo (drive));

                if (isInstalledAgain)
                {
                    const int before = filesOnDrive().size();
                    String message;
                    EXPECT_TRUE (install (package, { folder, false, true }, &message));
                    EXPECT_EQ (message, "");
                    removeAwaitedPreviews();
                    // The files were installed again and are wanted. The task from before must not
                    // take them.
                    EXPECT_EQ (filesOnDrive().size(), before);
                    uninstall();
                }

                removeAwaitedPreviews();
            }

            // In each case the user's template is all that is left on the drive.
            EXPECT_EQ (filesOnDrive(), juce::Array<File> (own));
            EXPECT_TRUE (forHosts.isSymbolicLink() && forHosts.deleteFile() && drive.deleteRecursively());
        }
}

TEST_F (AddOns, TemplatesForOlderAndNewerHostsGoToEachOfThem)
{
    const File movies = File::getSpecialLocation (File::userMoviesDirectory), newer = movies.getChildFile ("Motion Templates.localized");
    const auto older =
        File (CocoaK3Utils::GetUserLibraryPath()).getChildFile ("Final Cut Studio/Motion/Templates.localized/Waves.localized");
    // Says for each file where the host looks for it. The endings and the marks _V4 and _V5
    // decide, and b_WE.mov follows the transition whose name it shares. The last one gets a folder
    // of its own and a new name in it.
    const struct { const char* name; File placed; } files[]
    {
        { "a_V4.motn", older.getChildFile ("Sea/Sources/a_V4.motn") },
        { "a_V5.motn", newer.getChildFile ("Generators.localized/Waves.localized/Sea/Sources/a_V5.motn") },
        { "b.motr", newer.getChildFile ("Transitions.localized/Waves.localized/Sea/Sources/b.motr") },
        { "b_WE.mov", newer.getChildFile ("Transitions.localized/Waves.localized/Sea/Sources/b_WE.mov") },
        { "c.fcpproject", movies.getChildFile ("Final Cut Projects/Waves 1/Sea/c/currentVersion.fcpproject") }
    };

    Entries entries;
    String sources;

    for (const auto& file : files)
    {
        entries.emplace_back (file.name, String ("<pathURL>/x/") + file.name + "</pathURL>", QFFContentType::source);
        sources << "<S id='" << file.name << "' FileName='" << file.name
                << "' Category='1' ExtractLocation='Sea/Sources' VolumeName='Waves' ProductID='Quickdeck'/>";
    }

    // The user may call a program with all names there, and it would take this one for an order.
    entries.emplace_back ("-rf.motn", "order", QFFContentType::source);
    sources << "<S id='o' FileName='-rf.motn' Category='1' VolumeName='Waves' ProductID='Quickdeck'/>"
            << "<S id='p' FileName='b.motr' ExtractLocation='Sea/-rf' Category='1' VolumeName='Waves' ProductID='Quickdeck'/>";

    // The host's list of themes has more in it than these know of
    const auto themes = newer.getChildFile ("templateThemes");
    // A list with a comment, an inner list and a further entry. These show whether the program
    // adds to the text or writes it anew and loses what it doesn't know.
    const String usersThemes = "<?xml version='1.0'?><!-- mine --><plist><array><string>My</string><array><string>Inner</string></array>"
                               "</array><dict><key>x</key></dict></plist>";
    EXPECT_TRUE (themes.create() && themes.replaceWithText (usersThemes));
    // The package's list has another root, an entry that is no text, and an additional attribute.
    // From all this only the names of the themes may be taken.
    entries.emplace_back ("templateThemes", "<jnlp codebase='http://x/'><array><string>My</string><integer>x</integer>"
                                            "<string odd='1'>Waves</string></array></jnlp>",
                          QFFContentType::source);

    // The collection has its member in an archive
    entries.emplace_back ("TzProject.xml", "<TzProject><Sources>" + sources + "</Sources></TzProject>", QFFContentType::xml);
    // The collection gets the archive as its member, so the package has to be unpacked twice.
    const auto member = write ("Waves.tzproject", entries), archive = member.withFileExtension ("zip");
    juce::ZipFile::Builder zip;
    zip.addFile (member, 9);
    {
        juce::FileOutputStream out (archive);
        ASSERT_TRUE (zip.writeToStream (out, nullptr));
    }

    const auto collection = write (
        "Waves M4M5_INS.tzprojects",
        { { "PlugIn.xml", "<PlugIn ProductName='Quickdeck for Motion' VolumeName='Waves 1'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml } },
        {}, { archive });
    // The same item twice makes this member fail, after the first one of the broken collection has
    // been handled.
    const Entries twice { { "TzProject.xml", "<TzProject/>", QFFContentType::xml },
                          { "Browser.xml", "<browser><content id='W'/><content id='W'/></browser>", QFFContentType::xml } };
    const auto broken = write (
        "Broken M4M5_INS.tzprojects",
        { { "PlugIn.xml", "<PlugIn ProductName='Quickdeck for Motion' VolumeName='Waves 1'/>", QFFContentType::xml },
          { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>", QFFContentType::xml } },
        {}, { archive, write ("Twice.tzproject", twice) });
    String message;
    EXPECT_FALSE (install (broken, { folder, false, true }));
    // A collection that failed has left the user's list alone.
    EXPECT_EQ (themes.loadFileAsString(), usersThemes);
    ASSERT_TRUE (install (collection, { folder, false, true }, &message)) << message;
    // Both are named, the file whose name begins with a dash and the one whose folder does.
    EXPECT_TRUE (message.startsWith ("These files were left out") && message.endsWith (":\n-rf.motn\nSea/-rf/b.motr")) << message;

    for (const auto& place : { movies, folder })    // he may do so in the folder that he has chosen for them, too
        EXPECT_EQ (place.findChildFiles (File::findFilesAndDirectories, true, "-rf*").size(), 0) << place.getFullPathName();

    for (const auto& file : files)
        EXPECT_TRUE (file.placed.existsAsFile()) << file.placed.getFullPathName();

    const auto installed = folder.getChildFile ("Waves M4M5_INS/Sea/Sources");
    // The copy for the host names the media in the library. The path that the package had in it is
    // gone but for the name of the file.
    EXPECT_EQ (files[0].placed.loadFileAsString(),
               "<pathURL>" + installed.getChildFile ("Media/a_V4.motn").getFullPathName() + "</pathURL>");
    EXPECT_FALSE (newer.getChildFile ("Generators.localized/Waves.localized/Sea/Sources/a_V4.motn").exists());
    // "Waves" is put at the end of the first list. "My" was there already and isn't added twice,
    // and comment and inner list stay where they were.
    EXPECT_EQ (themes.loadFileAsString(), usersThemes.replace ("</array><dict>", "<string>Waves</string></array><dict>"));

    // What can't be added to without changing more of it stays as it is: one in another encoding, or behind a link.
    const auto elsewhere = folder.getChildFile ("themes");
    const auto inLatin = usersThemes.replace ("'1.0'", "'1.0' encoding='ISO-8859-1'");

    // The first round has the list in place with another encoding, the second has a link to a
    // proper list elsewhere. In both the install succeeds, reports the list and leaves its bytes
    // alone.
    for (const bool isLink : { false, true })
    {
        const auto& list = isLink ? elsewhere : themes;
        const auto text = isLink ? usersThemes : inLatin;
        EXPECT_TRUE (themes.deleteFile() && list.replaceWithText (text) && (! isLink || list.createSymbolicLink (themes, false)));
        ASSERT_TRUE (install (collection, { folder, false, true }, &message));
        EXPECT_TRUE (message.contains ("themes could not be added to " + themes.getFullPathName().quoted())) << message;
        EXPECT_EQ (list.loadFileAsString(), text);
        EXPECT_EQ (themes.isSymbolicLink(), isLink);
    }

    // The first list would be opened by the program for whatever the package's begins like.
    EXPECT_TRUE (themes.deleteFile() && install (collection, { folder, false, true }));
    // Without a list the program makes one. The first line is skipped in the comparison, and the
    // root is the usual one and not that of the package.
    EXPECT_EQ (themes.loadFileAsString().fromFirstOccurrenceOf ("\n", false, false),
               "<plist version=\"1.0\"><array><string>My</string><string>Waves</string></array></plist>\n");
    themes.deleteFile();
}

// Each member by itself is harmless.
TEST_F (AddOns, ASmallCollectionCantFillTheDrive)
{
    // Eight letters five million times over, about 42 megabytes in each of the two members. Being
    // the same throughout, they shrink to almost nothing in an archive.
    const auto silence = String::repeatedString ("silence ", 5 << 20);
    std::vector<File> archives;

    for (auto* name : { "Waves", "More" })
    {
        const auto member = write (String (name) + ".tzproject",
                                   { { "a.mov", silence, QFFContentType::source },
                                     { "TzProject.xml",
                                       "<TzProject><Sources><S id='a.mov' FileName='a.mov' Category='1' ExtractLocation='Sea' "
                                       "VolumeName='Waves' ProductID='Quickdeck'/></Sources></TzProject>",
                                       QFFContentType::xml } });
        archives.push_back (member.withFileExtension ("zip"));
        juce::ZipFile::Builder zip;
        zip.addFile (member, 9);
        juce::FileOutputStream out (archives.back());
        ASSERT_TRUE (zip.writeToStream (out, nullptr));
        // The unpacked package isn't needed any more. Only its archive goes into the collection.
        member.deleteFile();
    }

    const auto collection = write ("Waves.tzprojects",
                                   { { "PlugIn.xml", "<PlugIn ProductName='Quickdeck for Motion' VolumeName='Waves 1'/>",
                                       QFFContentType::xml },
                                     { "Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>",
                                       QFFContentType::xml } },
                                   {}, archives);
    // Makes sure that the collection as a file is less than a megabyte, so its size gives no hint
    // of the 84 megabytes within.
    ASSERT_LT (collection.getSize(), 1 << 20);
    String message;
    EXPECT_FALSE (install (collection, { folder, false, true }, &message));
    EXPECT_TRUE (message.contains ("could not be installed")) << message;
}

// The page has a choice between All and Some, and six boxes that count for Some. Their ticks are
// added up to a number that the model keeps.
TEST_F (AddOns, LetTheUserChooseWhichPreviewsCome)
{
    String items = "<Item ItemType='1' Text='Title' Y='60'/><Item ItemType='10' Text='All'/><Item ItemType='10' Text='Some'/>";

    for (auto* name : { "A", "B", "C", "D", "E", "F" })
        items << "<Item ItemType='8' Text='" << name << "' Y='100' Width='50' Height='20'/>";

    const AddOnPackage package (write ("Choice.tzplugin",
                                       { { "Wizard.xml", "<Wizard><Component>" + items + "</Component><Component/><Component/></Wizard>",
                                           QFFContentType::xml } }));
    ASSERT_TRUE (package.isSound);
    auto& model = *KvDataModel::getInstance();

    // Each row has the number in the model before, whether Some is chosen, the boxes that are
    // ticked and the number expected after. All six together are 63 = 1 + 2 + 4 + 8 + 16 + 32, C
    // and F are 5, and A, B and E are 56.
    for (const auto& [before, some, ticked, expected] : { std::tuple (0, false, "", 63), { 2, false, "", 0 }, { 0, true, "CF", 1 + 4 },
                                                          { 1, true, "ABE", 16 + 32 + 8 } })
    {
        model.SetPreviewsTypeToInstall (before);
        PlugInIntroTab page (package, package.wizard.children[0]);

        // Looks for a button by its caption and gives null if the page doesn't have it, which the
        // first check below makes use of.
        const auto button = [&] (const String& name)
        {
            return dynamic_cast<juce::Button*> (test::findComponent (page, [&] (auto& c)
            {
                auto* b = dynamic_cast<juce::Button*> (&c);
                return b != nullptr && b->getButtonText() == name;
            }));
        };

        EXPECT_EQ (button ("A") != nullptr, before == 1);
        // Without A and B the other boxes move up, from 100 to 40.
        EXPECT_EQ (button ("C")->getY(), before == 1 ? 100 : 40);
        EXPECT_FALSE (button ("C")->isEnabled());
        // The page has to react at once, as the next line looks at the outcome. Hence the
        // synchronous notification.
        button (some ? "Some" : "All")->setToggleState (true, juce::sendNotificationSync);
        EXPECT_EQ (button ("C")->isEnabled(), some);

        // Goes through the text letter by letter up to its end, so an empty one ticks nothing.
        for (auto* name = ticked; *name != 0; ++name)
            button (String::charToString (*name))->setToggleState (true, juce::dontSendNotification);

        // Leaving the page writes the choice into the model. Before this the number is still the
        // former one.
        EXPECT_TRUE (page.willDeSelect (false));
        EXPECT_EQ (model.GetPreviewsTypeToInstall(), expected) << ticked;
    }
}

//---- In whatever order

namespace
{
    // Templates of one name, of several editions, and parts of one volume, which share a folder and some files.
    struct TemplateWalk
    {
        // The same seed gives the same walk. The trash is emptied, as what lies there from an
        // earlier walk would be taken for something that must not get lost.
        TemplateWalk (const AddOns& f, int s) : fixture (f), seed (s), random ((unsigned) s)    { AddOns::getTrash().deleteRecursively(); }

        // Clears catalog, folders and notes, so that the next walk in the same test begins with
        // nothing.
        ~TemplateWalk()
        {
            if (juce::SystemStats::getEnvironmentVariable ("SHOW", {}).isNotEmpty())
                std::cout << steps.joinIntoString ("\n") << std::endl;

            for (const String volume : { "Dunes", "Set" })
                KorvaneDB::UnInstallDownloadedContent (volume + ".tzproject");

            for (const auto& place : places)
                place.deleteRecursively();

            desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
        }

        // One random action, then the rules: no contents that existed in the folders or the trash
        // may be gone from both, the user's own files have to stay outside the trash, and what was
        // delivered must still be there.
        void step()
        {
            const auto before = lookInto (places), trashBefore = lookInto ({ AddOns::getTrash() });
            // Of 12 numbers 0 to 5 install, with 5 meant to fail, 6 and 7 uninstall with the
            // files, 8 without them, and 9 to 11 are the user's doing.
            const int action = pick (12);

            if (action < 6)
                install (action == 5, before);
            else if (action < 9)
                uninstall (action < 8);
            else
                return use (action, before);

            const auto now = lookInto (places), trash = lookInto ({ AddOns::getTrash() });

            // Contents are compared and not paths, so a file may have been renamed or moved to the
            // trash. That of the trash itself counts, too, since an install could push out
            // something there.
            for (const auto* earlier : { &before, &trashBefore })
                for (const auto& [path, what] : *earlier)
                    expect (isIn (now, what) || isIn (trash, what), what + " is gone for good, from " + path);

            // The user's files begin with "mine". An install or uninstall may rename them, but not
            // throw them away.
            for (const auto& [path, what] : before)
                expect (! what.startsWith ("mine") || isIn (now, what), what + " is in the trash, from " + path);

            for (const auto& [volume, files] : delivered)
                for (const auto& [path, what] : files)
                    expect (isThere (now, path, what), volume + " lacks " + what + " in " + path);

            // Makes room in time between this step and the next, as otherwise files from both
            // could have the same time and be taken for each other.
            makeMinuteOlder (places);
        }

        juce::StringArray steps;

    private:
        // The plain remainder of the generator's number. The distributions of the standard library
        // may differ between systems, and the same seed would then give another walk.
        int pick (int count)    { return int (random() % (unsigned) count); }

        // Adds the seed and the steps so far to the message, which is all that is needed to go
        // through the same walk again.
        void expect (bool isSo, const String& fault) const
        {
            EXPECT_TRUE (isSo) << fault << "\nin walk " << seed << ":\n" << steps.joinIntoString ("\n");
        }

        // Maps paths to texts. The pattern keeps to films, plans and pictures, whose contents are
        // unique here. Links are passed over, so that no file is counted by two names.
        static Contents lookInto (const std::vector<File>& folders)
        {
            Contents found;

            for (const auto& folder : folders)
                for (const auto& file : folder.findChildFiles (File::findFiles, true, "*.mov;*.aep;*.jpg", File::FollowSymlinks::no))
                    if (! file.isSymbolicLink())
                        found[file.getFullPathName()] = file.loadFileAsString();

            return found;
        }

        // Writes a random edition and installs it. The checks afterwards depend on the outcome: a
        // refused install must have changed nothing, and a successful one is entered in delivered.
        void install (bool isToFail, const Contents& before)
        {
            const String name = std::array { "Dunes", "One", "Two" }[(size_t) pick (3)];
            // Dunes stands alone, while One and Two are parts of the volume Set and share its
            // folder.
            const bool isPart = name != "Dunes";
            // In one of four cases Dunes comes with the item of a stranger, which may lead to a
            // refusal.
            const String volume = isPart ? "Set" : name, item = isPart || pick (4) > 0 ? name : "Other";
            const int version = pick (3);
            const auto former = KorvaneDB::findPackage (volume + ".tzproject").getParentDirectory();
            // A further part goes where the volume lies already. Otherwise one of the first two
            // places is drawn.
            const auto place = isPart && former != File() ? former : places[(size_t) pick (2)];    // as the wizard has it
            Contents files;

            // Shared.mov has contents that the parts can have in common, and two other files may
            // have. The elements of a braced list are evaluated in order, so the random numbers
            // are drawn in the same order on each system.
            for (const auto& [path, isCommon] : { std::pair (name + ".mov", false), { "Shared.mov", true }, { "Sub/Plan.aep", pick (2) == 0 },
                                                  { "Thumbnails/" + name + ".jpg", pick (2) == 0 } })
                if (pick (5) > 0)
                    files[path] = (isCommon ? "common " : name + " ") + String (version) + String::repeatedString (".", pick (3)) + " " + path;

            const auto entry = [] (const char* file, const String& text) { return std::tuple (String (file), text, QFFContentType::xml); };
            AddOns::Entries entries { entry ("Wizard.xml", "<Wizard><Component/><Component/><Component/><Component/></Wizard>") };
            String sources;

            entries.push_back (entry ("PlugIn.xml", isPart ? "<PlugIn ProductName='Quickdeck' VolumeName='Set' IsQDKSingle='1'/>"
                                                            : "<PlugIn ProductName='Quickdeck for Motion' VolumeName='Dunes for Motion 5'/>"));

            for (const auto& [path, text] : files)
            {
                const auto file = path.fromLastOccurrenceOf ("/", false, false), folder = path.upToLastOccurrenceOf ("/", false, false);
                entries.emplace_back (file, text, QFFContentType::source);
                sources << "<S id='" << file << "' FileName='" << file << "' ExtractLocation='" << (path == file ? String() : folder)
                        << "' VolumeName='Dunes' ProductID='Quickdeck'/>";
            }

            const auto content = "<content id='" + item + "' type2='Quickdeck'/>";
            entries.push_back (entry ("TzProject.xml", "<TzProject><Sources>" + sources + "</Sources></TzProject>"));
            // An item that comes twice makes the install fail once it gets to the catalog.
            entries.push_back (entry ("Browser.xml", "<browser>" + content + (isToFail ? content : String()) + "</browser>"));
            const auto package = fixture.write (name + ".tzproject", entries);
            const PlugInInstallThread::Place where { place, pick (6) == 0, pick (2) == 0 };

            // One install in four is cut short instead. Its outcome can be either of two, so it
            // has checks of its own.
            if (pick (4) == 0)
                return kill (package, where, volume, files, before);

            String message;
            const bool isInstalled = AddOns::install (package, where, &message);
            EXPECT_TRUE (package.deleteFile());
            steps.add (name + (isToFail ? " fails" : "") + " in " + place.getFileName() + (isInstalled ? "" : ", refused") + ": "
                       + message.replace ("\n", " "));
            const auto now = lookInto (places);

            if (! isInstalled)
            {
                // Nothing may be missing or changed, and in the next loop nothing may have been
                // added.
                for (const auto& [path, what] : before)
                    expect (isThere (now, path, what), "after an install that failed " + path + " is no more " + what);

                for (const auto& [path, what] : now)
                    expect (before.contains (path), "an install that failed has left " + path);

                return;
            }

            // A new edition of Dunes replaces the former one as a whole. Parts add to what the
            // others have brought, so there the list is kept.
            if (! isPart)
                delivered[volume].clear();

            // Drops what this install has rightly replaced, such as a common file of another
            // edition. Otherwise the next step would miss it.
            std::erase_if (delivered[volume], [&] (auto& one) { return ! isThere (now, one.first, one.second); });

            // A file of the package that isn't in its place must have met another one there before
            // the install. If the place was empty, there is no excuse.
            for (const auto& [path, text] : files)
                if (const auto file = place.getChildFile (volume).getChildFile (path).getFullPathName(); isThere (now, file, text))
                    delivered[volume][file] = text;
                else
                    expect (before.contains (file), volume + " lacks " + file);    // it was to stay
        }

        // The program ends when it would give one of its files a name.
        void kill (const File& package, const PlugInInstallThread::Place& where, const String& volume, const Contents& files,
                   const Contents& before)
        {
            // Four moments to die at: at a film, at a plan, at the description, or at the list of
            // packages.
            const String last = std::array { "Shared.mov", "Plan.aep", "TzProject.xml", "Packages.list" }[(size_t) pick (4)];
            // As in the test of the killed install above, the database is closed before the
            // process is split.
            Databasefunc::DestroyInstance();
            int status = 0;

            if (const int killed = fork(); killed == 0)
            {
                lastFile = last.toStdString();
                AddOns::install (package, where);
                _exit (0);
            }
            else
                waitpid (killed, &status, 0);

            EXPECT_TRUE (package.deleteFile());
            // settle() runs while the text of the step is put together. So the checks below see
            // the state that the program makes of the interrupted install.
            steps.add (package.getFileName() + " in " + where.folder.getFileName() + (WIFSIGNALED (status) ? " is killed at " : " ends, with ")
                       + last + ": " + BroughtFiles::settle().replace ("\n", " "));
            const auto now = lookInto (places);
            // The folders have to show either the state before, file by file, or the new edition
            // complete. A mixture is a failure, unless the child ended by itself.
            const auto isAsBefore = std::ranges::all_of (before, [&] (auto& one) { return isThere (now, one.first, one.second); });
            const auto isNew = std::ranges::all_of (files, [&] (auto& one)
            {
                return isThere (now, where.folder.getChildFile (volume).getChildFile (one.first).getFullPathName(), one.second);
            });
            expect (isAsBefore || isNew || ! WIFSIGNALED (status), "an install that was killed has left something of both");

            // Which of the two it was doesn't matter. What isn't there any more isn't expected
            // later.
            for (auto& [name, own] : delivered)
                std::erase_if (own, [&] (auto& one) { return ! isThere (now, one.first, one.second); });
        }

        void uninstall (bool withFiles)
        {
            const String volume = pick (2) == 0 ? "Dunes" : "Set";

            // Nothing is noted as a step if the volume isn't installed, although the random number
            // has been used up.
            if (! KorvaneDB::IsDownloadedContentExistsInDB (volume + ".tzproject"))
                return;

            steps.add (volume + (withFiles ? " goes with its files" : " goes, its files stay"));
            KvUninstallListModel installed (kQuickdeck);

            for (const auto* row : installed.getRows())
                if (row->name == volume)
                    installed.tick (*row, true);

            ModalAnswers watch (withFiles ? std::vector<ModalAnswers::Answer> { test::itEndsByItself } : std::vector<ModalAnswers::Answer>());
            EXPECT_TRUE (installed.DeleteFromKorvane (withFiles).isEmpty());
            EXPECT_FALSE (KorvaneDB::IsDownloadedContentExistsInDB (volume + ".tzproject"));
            // Nothing is promised of this volume any more, also where its files were to stay.
            delivered.erase (volume);
        }

        // The user, in the same folders.
        void use (int action, const Contents& before)
        {
            // The running number makes each text unique, so a lost one can't hide behind another.
            // Its length varies by up to 89 dots.
            const auto mine = "mine " + String (++made) + String::repeatedString (".", pick (90));

            if (before.empty())
                return;

            // In one of five cases all files and folders get new times, as after copying a home.
            // They lie as many days ahead as there are steps and differ by a millisecond from file
            // to file, and the contents stay.
            if (pick (5) == 0)
            {
                steps.add ("The home is a copy now");

                for (const auto& place : places)
                    for (const auto& file : place.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no))
                        Utilities::giveTime (file, { std::time (nullptr) + 86400 * steps.size(), ++made * 1000000 });

                return;
            }

            // The folder is drawn in any case and deleted in one of eight. The user did that
            // himself, so its files are no longer expected.
            if (const auto gone = places[(size_t) pick (2)].getChildFile ("Dunes"); pick (8) == 0)
            {
                steps.add ("The user deletes " + gone.getFullPathName());
                gone.deleteRecursively();
                std::erase_if (delivered["Dunes"], [&] (auto& one) { return File (one.first).isAChildOf (gone); });
                return makeMinuteOlder (places);
            }

            const File any (std::next (before.begin(), pick ((int) before.size()))->first);
            // With 9 he writes a new file beside an existing one, under a name that a package may
            // want as well. With 10 he overwrites one, and with 11 he deletes one.
            const auto file = action == 9 ? any.getSiblingFile (std::array { "Shared.mov", "One.mov", "Plan.aep", "Film.mov" }[(size_t) pick (4)])
                                          : any;

            // A new file that would hit an existing one is no new file, so nothing is done. A link
            // counts even if it leads nowhere.
            if (action == 9 && (file.exists() || file.isSymbolicLink()))
                return;

            steps.add ((action == 11 ? "The user deletes " : "The user writes " + mine + " to ") + file.getFullPathName());
            // The former file is deleted first. So his is a new one, also where the delivered file
            // was protected.
            EXPECT_TRUE (action == 11 ? file.deleteFile() : file.deleteFile() && file.replaceWithText (mine));

            // The path is the user's now, whichever volume had put a file there.
            for (auto& [volume, files] : delivered)
                files.erase (file.getFullPathName());

            makeMinuteOlder (places);
        }

        const AddOns& fixture;
        const int seed;
        std::mt19937 random;
        // Packages go to the first two. The third is where the hosts' copies land, and is only
        // looked into. The members are set up in the order of their declaration, so the fixture
        // has to stand before this one.
        const std::vector<File> places { fixture.folder.getChildFile ("Here"), fixture.folder.getChildFile ("There"),
                                         File::getSpecialLocation (File::userMoviesDirectory).getChildFile ("Motion Templates.localized") };
        std::map<String, Contents> delivered;    // by volume
        int made = 0;
    };
}

// WALKS=1000 looks for more, beginning with the walk FIRST. SHOW=1 tells all steps.
TEST_F (AddOns, TemplatesTakeNothingForGoodInWhateverOrder)
{
    // Without the variable the number is 0, and two walks are made.
    const int walks = juce::jmax (2, juce::SystemStats::getEnvironmentVariable ("WALKS", {}).getIntValue());
    const int first = juce::jmax (1, juce::SystemStats::getEnvironmentVariable ("FIRST", {}).getIntValue());

    // The seeds follow each other, for example 40 to 49 for FIRST=40 and WALKS=10. The first
    // failure ends it, as its steps are what matters.
    for (int seed = first; seed < first + walks && ! HasFailure(); ++seed)
    {
        // Made anew in each round, so that its destructor clears up before the next walk begins.
        TemplateWalk walk (*this, seed);

        for (int i = 0; i < 60 && ! HasFailure(); ++i)
            walk.step();
    }
}

// The descriptions come in mixed case, with broken numbers and unknown elements. This fixes what
// the reader makes of them.
TEST (PlugInDescriptions, AreReadAsTheyStand)
{
    const auto page = PlugInXmlParser::read ("<Item TEXT='T' width='800'><Component><Item itemtype='1' text='a' x='4.9'/><item "
                                             "ItemType='8' Red='1' Green='2'/><Strange/><Component/></Component></Item>");
    ASSERT_TRUE (page && page->children.size() == 1);
    EXPECT_EQ (page->caption + String (page->bounds.getWidth()), "T800");
    const auto& items = page->children[0].children;
    // The unknown element is dropped. The two items and the inner component remain.
    ASSERT_EQ (items.size(), 3u);
    EXPECT_EQ (items[0].bounds.getX(), 4);
    // Red and green without blue make no colour.
    EXPECT_FALSE (items[1].colour);
    // The type 8 is a check box, and find() has to return the very element and not a copy.
    EXPECT_EQ (page->children[0].find (PlugInUIData::checkBox), &items[1]);
    EXPECT_FALSE (PlugInXmlParser::read ("") || PlugInXmlParser::read ("<a>"));
    // Of 50000 items the first thousand are kept, and the page isn't rejected.
    EXPECT_EQ (PlugInXmlParser::read ("<a>" + String::repeatedString ("<Item/>", 50000) + "</a>")->children.size(), 1000u);
}

// Projects name their clips by the paths of the machine on which they were made. The folder has an
// ampersand in its name, so each case also shows that paths are escaped on their way into the
// document.
TEST (HostProjects, PointToTheMediaOnThisMachine)
{
    const auto folder = test::temporaryFolder().getChildFile ("A & B"), project = folder.getChildFile ("p.xml");
    const auto path = folder.getFullPathName().replace ("&", "&amp;");

    // Writes the text as a project, lets it be rewritten for one of the two hosts and returns what
    // is in the file then.
    const auto rewritten = [&] (bool isMotion, const String& text)
    {
        project.create();
        project.replaceWithText (text);
        EXPECT_TRUE (isMotion ? HostProjects::UpdateProjectFileForMotion (project, folder)
                              : HostProjects::UpdateProjectFileForAdobePremiere (project));
        return project.loadFileAsString();
    };

    // The path is replaced up to the name of the file, and %20 becomes a blank. The last element
    // isn't closed and stays as it is.
    EXPECT_EQ (rewritten (true, "<a><pathURL>file:///x/My%20Clip.mov</pathURL>b<pathURL>c"),
               "<a><pathURL>" + path + "/My Clip.mov</pathURL>b<pathURL>c");
    EXPECT_EQ (rewritten (true, "<pathURL>file:///x/%2E%2E%2Fletter.mov</pathURL>"), "<pathURL>" + path + "/letter.mov</pathURL>")
        << "the host would read it as a path of the user's";
    EXPECT_EQ (rewritten (true, "no media"), "no media");

    const String film = "<pathURL>file://" + test::temporaryFolder().getChildFile ("own.mov").getFullPathName() + "</pathURL>";
    ASSERT_TRUE (test::temporaryFolder().getChildFile ("own.mov").create() && project.replaceWithText (film));
    // With the last argument true a path to a file that exists on this machine is left alone.
    EXPECT_TRUE (HostProjects::UpdateProjectFileForMotion (project, folder, true));
    EXPECT_EQ (project.loadFileAsString(), film) << "the user has put it into the template";
    EXPECT_EQ (
        rewritten (false,
                   "<P><FilePath>C:\\M\\a.mov</FilePath><ActualMediaFilePath>/m/b.mov</ActualMediaFilePath><FilePath>C:\\M</FilePath></P>"),
        "<P><FilePath>" + path + "/a.mov</FilePath><ActualMediaFilePath>" + path
            + "/b.mov</ActualMediaFilePath><FilePath>C:\\M</FilePath></P>");
    // A separator at the end doesn't belong to the name. The relative path keeps its own kind of
    // separator and then points to the folder of the project.
    EXPECT_EQ (rewritten (false, "<FilePath>/home/me/Wedding.mov/</FilePath><RelativePath>..\\Films\\Wedding.mov\\</RelativePath>"),
               "<FilePath>" + path + "/Wedding.mov</FilePath><RelativePath>.\\Wedding.mov</RelativePath>");
    // The separators are written as character references here, in decimal and in hexadecimal. They
    // have to be recognised before the name is split off.
    EXPECT_EQ (rewritten (false, "<FilePath>D:\\..&#47;..&#x2f;Pictures&#47;logo.png</FilePath>"), "<FilePath>" + path + "/logo.png</FilePath>");
    // Places that look like a path but aren't one: a comment, an instruction, an empty element and
    // an element whose name only begins like it. The attribute with "/>" in it must not end the
    // tag too early.
    const String noPath = "<?x <!-- ?><!DOCTYPE P><!-- <FilePath ' --><FilePath/><FilePaths>/a/b.png</FilePaths>";
    EXPECT_EQ (rewritten (false, noPath + "<FilePath Version='/>'>/home/me/logo.png</FilePath >"),
               noPath + "<FilePath Version='/>'>" + path + "/logo.png</FilePath >");
    // Here the path would come out of an entity that the document declares itself. The declaration
    // is spoiled on purpose, so that no path gets through unseen.
    EXPECT_EQ (rewritten (false, "<!DOCTYPE P [<!ENTITY e '&#60;FilePath>/home/me/logo.png&#60;/FilePath>'>]><P>&e;</P>").substring (0, 9),
               "<!dOCTYPE") << "no host opens it";
    EXPECT_EQ (rewritten (false, "<P><RelativePath>..\\..\\M\\a.mov</RelativePath><RelativePath>./M/b.mov</RelativePath></P>"),
               "<P><RelativePath>.\\a.mov</RelativePath><RelativePath>./b.mov</RelativePath></P>") << "where the folder is taken elsewhere";
    EXPECT_FALSE (HostProjects::UpdateProjectFileForMotion (folder.getChildFile ("none"), folder));

    // Puts both paths into the same little document and compares the two as an installed and a
    // fresh project. The temporary texts last until the call is over.
    const auto isSame = [&] (const String& installed, const char* fresh)
    {
        const auto text = [] (const String& media) { return "<P><FilePath>" + media.toStdString() + "</FilePath></P>"; };
        return HostProjects::areSame ({ text (installed).data(), text (installed).size() }, { text (fresh).data(), text (fresh).size() },
                                      project, folder);
    };
    EXPECT_TRUE (isSame (path + "/p.xml", "C:\\M\\p.xml"));
    EXPECT_TRUE (isSame ("D:\\A &amp; B\\p.xml", "/m/p.xml")) << "the library was on another machine";
    EXPECT_TRUE (isSame ("/home/former/A &amp; B/p.xml", "/m/p.xml")) << "an earlier version has moved it";
    const auto copy = folder.getSiblingFile ("copy/A & B/p.xml"), stick = desktop::Folders::volumeRoots().getFirst().getChildFile ("Away");
    ASSERT_TRUE (copy.create());

    // In these the folder before the name isn't the one in which the project lies or could have
    // lain. The fourth path exists on this machine, and the fifth is on a volume that may come
    // back.
    for (const auto& users : juce::StringArray ("/home/user/Graded/p.xml", path + "/Graded/p.xml", "D:\\A &amp; B\\Graded\\p.xml",
                                                copy.getFullPathName().replace ("&", "&amp;"),
                                                stick.getFullPathName() + "/A &amp; B/p.xml"))
        EXPECT_FALSE (isSame (users, "/m/p.xml")) << "the user's own film: " << users;
    EXPECT_FALSE (isSame (path + "/p.xml", "</P>/p.xml") || isSame (path + "/p.xml", "&/p.xml")) << "no host could open it";
}

TEST (HostProjects, ArePackedAgainWhenTheirHostPacksThem)
{
    // The project comes compressed, as its host writes it. After the rewriting it must be
    // compressed again, and a comparison has to look through the compression.
    const auto folder = test::temporaryFolder(), project = folder.getChildFile ("Tide.prproj"), installed = folder.getChildFile ("installed.prproj");
    const juce::MemoryBlock text ("<P><FilePath>/m/a.mov</FilePath></P>", 36);
    {
        juce::FileOutputStream file (project);
        // The compressor writes its last block when it is destroyed, which happens at the end of
        // this statement. The file stream follows at the end of the block.
        juce::GZIPCompressorOutputStream (file, -1, juce::GZIPCompressorOutputStream::windowBitsGZIP).write (text.getData(), text.getSize());
    }
    ASSERT_TRUE (project.copyFileTo (installed) && HostProjects::UpdateProjectFileForAdobePremiere (installed));
    juce::FileInputStream packed (installed);
    // Reading it in the gzip format would give nothing of use if the program had written plain
    // text.
    EXPECT_EQ (juce::GZIPDecompressorInputStream (&packed, false, juce::GZIPDecompressorInputStream::gzipFormat).readEntireStreamAsString(),
               "<P><FilePath>" + folder.getFullPathName() + "/a.mov</FilePath></P>");
    EXPECT_TRUE (HostProjects::areSame (installed, project, folder)) << "else it would count as the user's work";
    installed.setReadOnly (false);
}

TEST (HostProjects, NameTheMediaOfACopiedHomeWhateverTimeTheyHave)
{
    // The project is in the notes, but its time no longer fits them. Its paths still have to
    // follow from the former home to the new one.
    const auto project = test::temporaryFolder().getChildFile ("Tide.motn");
    ASSERT_TRUE (project.replaceWithText ("<pathURL>/home/former/Tide.mov</pathURL>"));
    desktop::MadeFiles made ("volume Tide");
    made.add (project);
    // Set after the project was noted, so that the note and the file disagree.
    project.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::days (1));
    HostProjects::follow (File ("/home/former"), File ("/home/new"));
    EXPECT_EQ (project.loadFileAsString(), "<pathURL>/home/new/Tide.mov</pathURL>");
    // Changing the paths must not make it pass for an untouched file of the program. It could hold
    // work of the user's.
    EXPECT_FALSE (made.contains (project));
    made.forget();
}

// An archive can lay a link in the place of a folder, and the user has a project of that name and size there.
TEST (HostProjects, BehindLinksNameOtherMediaOnlyWhereTheUserHasAgreed)
{
    // The project is noted in a folder that is then moved away and replaced by a link to it, so
    // the noted path leads to the same file by another way.
    const auto place = test::temporaryFolder(), folder = place.getChildFile ("Tide"), elsewhere = place.getChildFile ("Films");
    const auto project = folder.getChildFile ("Tide.motn");
    desktop::MadeFiles made ("volume Tide");
    ASSERT_TRUE (made.makeFolder (folder) && project.replaceWithText ("<pathURL>/home/former/Tide.mov</pathURL>"));
    made.add (project);
    ASSERT_TRUE (folder.moveFileTo (elsewhere) && elsewhere.createSymbolicLink (folder, false));

    // The first round runs before the user has agreed, and the paths must stay. He agrees at its
    // end, so the second round may change them. The name in the list is the home that is expected
    // in the file.
    for (const auto* home : { "former", "new" })
    {
        HostProjects::follow (File ("/home/former"), File ("/home/new"));
        EXPECT_EQ (project.loadFileAsString(), "<pathURL>/home/" + String (home) + "/Tide.mov</pathURL>");
        ASSERT_TRUE (desktop::usersLinks::agreeTo (folder));
    }

    made.forget();
}

// Events go from target to target in the order in which these were added, until one clears the
// flag.
TEST (PlugInEvents, ReachTheTargetsUntilOneStopsThem)
{
    struct Target : PlugInEventTarget
    {
        explicit Target (bool stop) : stops (stop) {}
        void plugInEvent (int notification, void*, bool& goesOn) override    { heard += notification; goesOn = ! stops; }
        // Set once for each target: it either lets the event pass or holds it.
        const bool stops;
        // Adds up the numbers of the events, so a target that is called twice for one event shows
        // a doubled value.
        int heard = 0;
    };

    Target first (false), second (true), third (false);
    PlugInEventNotifier notifier;
    // Without targets nobody stops the event, so the result is true.
    EXPECT_TRUE (notifier.notifyPlugInEventTarget (1, nullptr));

    // The first is added twice on purpose and must still be called once.
    for (auto* target : { &first, &first, &second, &third })
        notifier.addPlugInEventTarget (*target);

    EXPECT_FALSE (notifier.notifyPlugInEventTarget (2, nullptr));
    // Packs the three sums into one number: 2 * 100 for the first, 2 * 10 for the second, which
    // heard the event and stopped it, and 0 for the third. A first target that was called twice
    // would give 420.
    EXPECT_EQ (first.heard * 100 + second.heard * 10 + third.heard, 220);
}
