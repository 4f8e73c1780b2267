/*
 * Follows downloaded packages through their whole life: built, scanned for, installed, listed,
 * moved, uninstalled, and put right after the program was killed. The Downloads fixture gives each
 * test a catalog and a temporary folder; write() builds packages there and install() runs the
 * installer in the calling thread. Tests that look at refusals, renames or files left out make a
 * TzDownloadInstallerThread themselves, and those about dialogs go through TzDownloadInstaller
 * with prepared answers. Some functions of the C library are replaced for the whole program and
 * steered by variables at file level, which tests set for a scope. A kill is played by a forked
 * child that ends itself, or by leaving the notes that a cut off job would have left.
 */
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/catalog/packages/PackageSettings.h>
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/downloads/BackgroundSearch.h>
#include <korvane3/downloads/CopyProgressDialog.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/downloads/PackageFonts.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/downloads/ScanRow.h>
#include <korvane3/downloads/WatchFolderDownloads.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/downloads/WatchFolderWindows.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileTime.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <platform/InPlace.h>
#include <platform/SamePeople.h>
#include <platform/UnfinishedFile.h>
#include <platform/ZeroEnded.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlaceMark.h>
#include <platform/desktop/Trash.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/NamedDrive.h>
#include <testkit/NewFont.h>
#include <testkit/SlowServer.h>
#include <testkit/Tags.h>
#include <csignal>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <sys/wait.h>
#include <unistd.h>

using juce::File;
using juce::String;
using namespace KorvaneDB;

// Root may write everywhere.
static std::string closedFolder;

// Takes the place of the C library's function for the whole program, as tests often run as root,
// for whom every folder is open.
extern "C" int access (const char* path, int mode) noexcept
{
    // Only a question about writing is refused, and only for exactly this path: folders inside it
    // count as open. All else goes to the kernel by a direct system call, since a call of access()
    // would end up here again. Real writes still succeed, because just the answer is changed.
    return (mode & W_OK) != 0 && path == closedFolder ? (errno = EACCES, -1) : (int) syscall (SYS_faccessat, AT_FDCWD, path, mode);
}

// While this is true, statfs() below reports no free space on any drive. Tests set it within a
// ScopedValueSetter, as it would otherwise spoil those that run after them.
static bool isDriveFull = false;

extern "C" int statfs (const char* path, struct statfs* drive) noexcept
{
    const auto result = (int) syscall (SYS_statfs, path, drive);
    // f_bavail counts the blocks that are free for ordinary users. The other fields and the result
    // stay as the kernel gave them.
    drive->f_bavail = isDriveFull ? 0 : drive->f_bavail;
    return result;
}

// Is called once, just before the next folder is made through mkdirat(). A test can let something
// happen in the middle of an install with it.
static std::function<void()> beforeNextFolder;

extern "C" int mkdirat (int folder, const char* name, mode_t mode) noexcept
{
    // exchange() empties the variable before the function runs. Folders that are made during the
    // call, also by another thread that it starts, don't call it again.
    if (const auto act = std::exchange (beforeNextFolder, {}))
        act();

    // A folder named "Closed" can't be made by anybody, root included, so a package of that name
    // finds no folder for its files.
    return std::string_view (name) == "Closed" ? (errno = EACCES, -1) : (int) syscall (SYS_mkdirat, folder, name, mode);
}

// Called before every rename() of the program while it is set, so a test can look at the notes of
// a job between its steps.
static std::function<void()> beforeEachMove;    // into the trash

extern "C" int rename (const char* from, const char* to) noexcept
{
    if (beforeEachMove != nullptr)
        beforeEachMove();

    // Without flags renameat2 does what rename() does, so an existing target is replaced. The
    // direct call keeps this function from calling itself.
    return (int) syscall (SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, 0);
}

namespace
{
    // The package that most tests install. At the top are folder F and song C; clips A and B lie
    // in the folder. Each kind of extra is there once: keywords with A, further files with B,
    // tracks with C. Only A and C name a preview.
    const String browser = R"(<browser>
        <folder id="F" displayname="Folder" type2="Swoopets">
          <content id="A" displayname="First" type2="Swoopets" previewfilename="a.mov" originalfps="25" frames="80">
            <keywords>fire, smoke</keywords>
          </content>
          <content id="B" type2="Swoopets"><additionalfilenames><name value="b1.ogg"/><name value="b2.ogg"/></additionalfilenames></content>
        </folder>
        <content id="C" displayname="Last" type2="Strumvault" song_length="2:07" previewfilename="c.ogg">
          <tracks><track id="1" name="Low,High" state="1"/><track id="2" name="Bells"/></tracks>
        </content>
      </browser>)";

    // As large, with the same items. Anybody can make one.
    const String browserOfTwin = browser.replace ("Last", "Lost");

    // Base of nearly all tests here. On top of the catalog it offers a folder of its own, a
    // builder for packages, and short ways to install and to compare.
    struct Downloads : TestCatalog
    {
        Downloads() : folder (test::temporaryFolder()) {}

        ~Downloads() override
        {
            // Both the object in memory and its file have to go, as either one would carry the
            // watch folders and settings of this test into the next.
            TzDPreferences::DeleteInstance();
            TzDPreferences::getFile().deleteFile();
        }

        // Builds a package in the fixture's folder with a preview, a thumbnail "a.jpg", the
        // description of its items and a list of places for its files. An empty text brings no
        // entry at all: without a description nothing can be installed, and without a list the
        // files go into the folder that is called like the package. An existing file of that name
        // is written over, which tests use to let another package take its place.
        File write (const String& name, const String& description, const String& list = {}, const String& preview = "preview",
                    const char* previewName = "a.mov") const
        {
            // The stream copies the text, as the writer takes it over and strings like the one
            // made from "picture" are gone when this call ends.
            const auto add = [&] (QFFFileWriter& writer, const String& text, const char* entry, QFFContentType type)
            {
                if (text.isNotEmpty())
                    writer.AddData (std::make_unique<juce::MemoryInputStream> (text.toRawUTF8(), text.getNumBytesAsUTF8(), true),
                                    entry, type);
            };

            QFFFileWriter writer;
            const auto file = folder.getChildFile (name);
            // The path given here is also the name that the package knows itself by. When a test
            // moves the file afterwards, it carries its first name along, and the installer goes
            // by that.
            EXPECT_TRUE (writer.LoadUserData ({}, file.getFullPathName(), gPresetProductID, TzDownloadType::freecontent, qffpassword));
            add (writer, preview, previewName, QFFContentType::preview);
            add (writer, "picture", "a.jpg", QFFContentType::thumbnail);
            add (writer, description, "Browser.xml", QFFContentType::xml);
            add (writer, list, "ExtractInfo.xml", QFFContentType::xml);
            EXPECT_TRUE (writer.WriteFile());
            return file;
        }

        // Calls run() directly instead of starting the thread, so everything has happened when it
        // returns, and no dialog of TzDownloadInstaller gets in between.
        static bool install (const File& package)
        {
            TzDownloadInstallerThread installer ({ package });
            installer.run();
            // The one package has to end up in exactly one of these lists. A sum of 0 would mean
            // that it vanished without a word to the user, 2 that he would be told twice.
            EXPECT_EQ (installer.getInstalled().size() + installer.getFailed().size() + installer.getMisnamed().size()
                           + size_t (installer.getRefusals().size()), 1u);
            return ! installer.getInstalled().empty();
        }

        // Joins the ids in the order of the list, so that one comparison such as "FC" checks which
        // items there are and how they are sorted.
        static String ids (const std::unique_ptr<KvBatchItems>& items)
        {
            String all;

            for (auto* item : *items)
                all << item->productData->getItemID();

            return all;
        }

        // Returns a copy, as the list that owns the record is often a temporary that dies with the
        // calling statement. The cast to a reference throws if the item is no download.
        static TzDownloadProductData downloadIn (const std::unique_ptr<KvBatchItems>& items, int index)
        {
            return dynamic_cast<const TzDownloadProductData&> (*(*items)[index]->productData);
        }

        // Adds up the rows of all tables that an install fills. Compared before and after, the sum
        // shows rows that were left over or entered twice.
        static int rows()
        {
            int all = 0;

            for (auto* table : { "Tz_Download_Contents", "Tz_Additional_Contents", "Tz_Audio_Tracks", "Tz_Content_Keywords",
                                 "Tz_Folder_Contents" })
                all += integerOf (SqlStatement ("SELECT count (*) FROM ").name (table));

            return all;
        }

        const File folder;
    };
}

TEST_F (Downloads, AreListedAsTheirPackageSays)
{
    ASSERT_TRUE (install (write ("Pack.tzd", browser)));
    // Without a list of places both files lie in the folder that has the name of the package
    // without its ending.
    EXPECT_EQ (folder.getChildFile ("Pack/a.mov").loadFileAsString(), "preview");
    EXPECT_EQ (folder.getChildFile ("Pack/a.jpg").loadFileAsString(), "picture");

    // Only the top level is listed, so A and B are missing here: they come when their folder is
    // asked for by package and id. With 2 instead of 3 nothing of this package is shown.
    EXPECT_EQ (ids (GetTzDownloadedContents (3)), "FC");
    EXPECT_EQ (ids (GetTzDownloadedContents (2)), "");
    const auto items = GetTzDownloadFolderItems ("Pack.tzd", "F");
    ASSERT_EQ (ids (items), "AB");

    const auto& clip = *items->getFirst()->productData;
    EXPECT_EQ (clip.getItemName(), "First");
    EXPECT_EQ (clip.getOwnLine(), kSwoopets);
    // 80 frames at 25 a second last 3.2 seconds. The last part counts the remaining 0.2 in
    // thirtieths, which makes 6.
    EXPECT_EQ (clip.getSongLengthInDisplayFormat(), "00:03:06");
    EXPECT_EQ (clip.catalogFolder, folder.getChildFile ("Pack/a.mov").getFullPathName());
    EXPECT_EQ (dynamic_cast<const TzDownloadProductData&> (*(*items)[1]->productData).additionalInfo.joinIntoString ("|"), "b1.ogg|b2.ogg");

    // The plus sign asks for both words. A has fire and smoke among its keywords but no water, so
    // the second search finds nothing.
    const auto found = getContentsOnSearch ("fire+smoke", 3), song = GetTzDownloadedContents (3);
    EXPECT_EQ (ids (found), "A");
    EXPECT_EQ (ids (getContentsOnSearch ("fire+water", 3)), "");
    EXPECT_EQ (song->getLast()->productData->getSongLengthInDisplayFormat(), "02:07:00");
    // "Low,High" is the name of one track, and the comma mustn't split it into two. With "Bells"
    // there are 2.
    EXPECT_EQ (dynamic_cast<const TzDownloadProductData&> (*song->getLast()->productData).tracks.size(), 2u);

    // Its preview and its thumbnail can have one name. Nothing of the user's is in the way then.
    TzDownloadInstallerThread installer ({ write ("Twin.tzd", browser, {}, "preview", "a.jpg") });
    installer.run();
    // The thumbnail wins over the preview of the same name. The list of renamed files stays empty,
    // as both came from the package itself.
    EXPECT_EQ (folder.getChildFile ("Twin/a.jpg").loadFileAsString(), "picture");
    EXPECT_EQ (installer.getRenamed().joinIntoString ({}), "");
}

TEST_F (Downloads, InstalledAgainOrRemovedLeaveNothingBehind)
{
    // Counted before anything is installed, so the last check holds whatever the test catalog has
    // in it from the start.
    const auto before = rows();
    const auto package = write ("Pack.tzd", browser);
    ASSERT_TRUE (install (package));
    const auto installed = rows();
    ASSERT_TRUE (install (package));
    // A second install has to replace the rows of the first one. If it added its own, each item
    // would be listed twice.
    EXPECT_EQ (rows(), installed);

    // Ids that another package has too stand for other things.
    ASSERT_TRUE (install (write ("More.tzd",
                                 "<browser><folder id='F'><content id='B' type2='Swoopets'><name "
                                 "value='more.ogg'/></content></folder><content id='C'><track name='Drums'/></content></browser>")));
    const auto both = GetTzDownloadedContents (3);
    // Both packages have a folder F and a song C, and neither hides the other. The songs are at 2
    // and 3, the one of the first package with two tracks, that of the second with one.
    ASSERT_EQ (ids (both), "FFCC");
    EXPECT_EQ (downloadIn (both, 2).tracks.size(), 2u);
    EXPECT_EQ (downloadIn (both, 3).tracks.size(), 1u);
    EXPECT_EQ (downloadIn (GetTzDownloadFolderItems ("More.tzd", "F"), 0).additionalInfo.joinIntoString ("|"), "more.ogg");
    // Only the first package has keywords. The hit must not spread to items of the other one that
    // share an id.
    EXPECT_EQ (ids (getContentsOnSearch ("'fire'", 3)), "A");
    EXPECT_TRUE (UnInstallDownloadedContent ("Pack.tzd"));
    // Removing one package leaves the namesakes of its items alone, as rows belong to a package
    // and an id together.
    EXPECT_EQ (ids (GetTzDownloadedContents (3)), "FC");
    EXPECT_EQ (ids (GetTzDownloadFolderItems ("More.tzd", "F")), "B");
    EXPECT_TRUE (UnInstallDownloadedContent ("More.tzd"));
    EXPECT_EQ (rows(), before);
}

TEST_F (Downloads, InAColleaguesFolderDontCountAsDamaged)
{
    const auto package = write ("Closed.tzd", browser);
    // Two things stand in the way: access() says that the folder is closed, and mkdirat() can't
    // make one called "Closed". A plain chmod wouldn't do for root.
    const juce::ScopedValueSetter<std::string> onlyHe (closedFolder, folder.getFullPathName().toStdString());
    TzDownloadInstallerThread installer ({ package });
    installer.run();
    // A closed folder is neither a success nor damage. A package in the list of failed ones would
    // be called broken, though a colleague could install it.
    EXPECT_TRUE (installer.getInstalled().empty() && installer.getFailed().empty());
    EXPECT_TRUE (installer.getRefusals().joinIntoString ({}).contains ("you may not write to " + folder.getFullPathName()));
}

TEST_F (Downloads, TellWhichFolderIsInTheWay)
{
    const File catalog (Utilities::getDefaultKorvane3CatalogPath());
    // Here create() makes a file, not a folder. It has the name that the package wants for its own
    // folder.
    const auto package = write ("Shores.tzd", browser), taken = folder.getChildFile ("Shores");
    ASSERT_TRUE (catalog.createDirectory() && taken.create());
    const juce::ScopedValueSetter<std::string> notNeeded (closedFolder, catalog.getFullPathName().toStdString());
    TzDownloadInstallerThread installer ({ package });
    installer.run();
    const auto told = installer.getRefusals().joinIntoString ({});
    // The catalog is closed as well, but no file goes there. The message has to name what was
    // really in the way.
    EXPECT_TRUE (installer.getFailed().empty()) << "it isn't damaged";
    EXPECT_TRUE (told.contains (taken.getFullPathName()) && ! told.contains (catalog.getFullPathName())) << told;
}

// Whoever uses a colleague's catalog can mostly not write there, and few downloads need that.
TEST_F (Downloads, ThatFindNoRoomArentRefusedForAClosedCatalog)
{
    const File catalog (Utilities::getDefaultKorvane3CatalogPath());
    ASSERT_TRUE (catalog.createDirectory());
    // The preview has 4000 bytes, more than a moment of free space in a small file would hide.
    const auto package = write ("Large.tzd", browser, {}, String::repeatedString ("film", 1000));
    const juce::ScopedValueSetter<std::string> onlyHe (closedFolder, catalog.getFullPathName().toStdString());
    TzDownloadInstallerThread installer ({ package });
    {
        // Two ways of being full together: the drive reports no space, and writing fails. The
        // package has to be told as one without room, although the catalog is closed too.
        const juce::ScopedValueSetter<bool> full (isDriveFull, true);
        const FullDrive writesFail;
        installer.run();
    }
    EXPECT_EQ (installer.getWithoutRoom(), std::vector { package });
    EXPECT_TRUE (installer.getRefusals().isEmpty());

    // Nor does one take what the program needs to start.
    const juce::ScopedValueSetter<bool> full (isDriveFull, true);
    // By now FullDrive is gone and writing would work, so it is the reported space alone that
    // stops the install before it has made a folder.
    TzDownloadInstallerThread next ({ package });
    next.run();
    EXPECT_EQ (next.getWithoutRoom(), std::vector { package });
    EXPECT_FALSE (folder.getChildFile ("Large").exists());
}

TEST_F (Downloads, OfPreviewsComeToWhoUsesAColleaguesCatalog)
{
    const File catalog = test::temporaryFolder(), own = Utilities::getCatalogLocation().getChildFile ("catalog");
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, catalog.getFullPathName()));
    TzDownloadProductData picture;
    picture.productType = kChapelvine;
    picture.itemId = "CV1_LARGE";

    const auto his = LayeredDocuments::of (picture);
    // While the colleague's catalog is open to the user, documents go there and not into a catalog
    // of his own.
    EXPECT_TRUE (his.isAChildOf (catalog));
    {
        const juce::ScopedValueSetter<std::string> onlyHe (closedFolder, catalog.getFullPathName().toStdString());
        // Once it is closed, the same path below it is used in the user's own catalog, so the
        // parts behind the catalog's name agree.
        EXPECT_EQ (LayeredDocuments::of (picture), own.getChildFile (his.getRelativePathFrom (catalog)));
        EXPECT_EQ (LayeredDocuments::folderOf (kChapelvine, {}).getParentDirectory(), own) << "no volume could be installed";
        EXPECT_EQ (K3MovieDownloadStack::getDownloadFolder().getParentDirectory(), own);

        // This works although the folder counts as closed, as access() gives another answer but
        // the file is made by the real system. It plays what the colleague has fetched himself.
        EXPECT_TRUE (his.create());
        // A document that is there already is read from the closed catalog. Only those still to be
        // written need a place of the user's own.
        EXPECT_EQ (LayeredDocuments::of (picture), his) << "what he has fetched serves both";
    }
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}));
}

// He has moved these folders to a drive that is away, or closed to others.
TEST_F (Downloads, OfPreviewsComeWhereAColleaguesLinksLeadNowhere)
{
    const File catalog = test::temporaryFolder(), own = Utilities::getCatalogLocation().getChildFile ("catalog");
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, catalog.getFullPathName()));

    // Each of the two folders becomes a link to "away", which is never made, so both links lead
    // nowhere. The user's own catalog has to be used, as with a closed one.
    for (const auto& folder : { LayeredDocuments::folderOf (kChapelvine, {}), K3MovieDownloadStack::getDownloadFolder() })
        EXPECT_TRUE (folder.isAChildOf (catalog) && catalog.getChildFile ("away").createSymbolicLink (folder, false));

    EXPECT_EQ (LayeredDocuments::folderOf (kChapelvine, {}).getParentDirectory(), own);
    EXPECT_EQ (K3MovieDownloadStack::getDownloadFolder().getParentDirectory(), own);
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}));
}

TEST_F (Downloads, InAFolderWhoseNameCantBeReadArentCalledDamaged)
{
    // \xfc is one byte of an older character set and no valid UTF-8, so the path can't be turned
    // into a String and back without loss.
    const auto package = desktop::inPlace::fileOf ("/home/anna/Entw\xfcrfe/Fireflies.tzd");
    // The message shows the letter that was probably meant, and blames the name. No such file
    // exists here, which must not matter for what is said.
    const auto told = String::fromUTF8 ("/home/anna/Entwürfe/Fireflies.tzd can't be opened, as its name");
    const test::ModalAnswers user ({ test::itEndsByItself, test::saying (told) });
    EXPECT_FALSE (TzDownloadInstaller::Install (package));
}

TEST_F (Downloads, ThatAreDamagedLeaveNothingHalfInstalled)
{
    const auto before = rows();
    // Each package has one defect: a missing end, one changed bit, no description, a description
    // without items, or one that breaks off in the middle.
    const auto cutOff = write ("Cut.tzd", browser), changed = write ("Changed.tzd", browser), silent = write ("Silent.tzd", {}),
        empty = write ("Empty.tzd", "<browser/>"),
               broken = write ("Broken.tzd", browser.dropLastCharacters (30));
    juce::MemoryBlock data;
    cutOff.loadFileAsData (data);
    cutOff.replaceWithData (data.getData(), data.getSize() - 100);
    // loadFileAsData() appends to what the block holds, so it is emptied before the second package
    // is read.
    data.reset();
    changed.loadFileAsData (data);
    // One bit 50 bytes before the end. The size stays right, so only a check of the contents can
    // notice it.
    data[data.getSize() - 50] ^= 1;
    changed.replaceWithData (data.getData(), data.getSize());

    for (const auto& package : { cutOff, changed, silent, empty, broken, folder.getChildFile ("missing.tzd") })
        EXPECT_FALSE (install (package)) << package.getFileName();

    // A file is in the way of a folder.
    const auto blocked = write ("Blocked.tzd", browser,
                                "<all><f type='3' Name='a.jpg' volumeName='New' destLocation='3'/><f type='2' Name='a.mov' "
                                "volumeName='Taken' destLocation='3'/></all>");
    // The list brings the thumbnail to the new folder "New" first. Then "Taken" can't be made, as
    // a file has that name, and what was already unpacked has to go again.
    folder.getChildFile ("Taken").create();
    EXPECT_FALSE (install (blocked));

    EXPECT_EQ (rows(), before);
    // No folder may be left, neither "New" nor one that is called like any of the damaged
    // packages.
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findDirectories), 0);
}

// Makes one line for the list of places. Tests turn it into one for the thumbnail by replacing '2'
// with '3', which would also change the destination if that were 2. Nothing is escaped, so a name
// can bring a character reference of XML.
static String entry (const char* name, const String& volume, int destination)
{
    return "<f type='2' Name='" + String (name) + "' volumeName='" + volume + "' destLocation='" + String (destination) + "'/>";
}

TEST_F (Downloads, AreUnpackedOnlyWhereTheyMayBe)
{
    const auto elsewhere = test::temporaryFolder().getChildFile ("outside");
    // Six lines, of which two are good: "Alpha" beside the package and "Beta" in the usual watch
    // folder, which is what 9 stands for. The others climb out of their place, give a full path,
    // or name a file that the package doesn't have.
    const auto entries = entry ("a.mov", "../outside", 3) + entry ("a.mov", elsewhere.getFullPathName(), 1)
                       + entry ("none.mov", "Alpha", 3) + entry ("a.mov", "Alpha", 3)
                       + entry ("a.mov", "Beta", 9) + entry ("a.mov", "..", 2);
    // Bad lines are skipped and don't make the install fail, so the good ones can be checked in
    // the same run.
    ASSERT_TRUE (install (write ("Pack.tzd", browser, "<all>" + entries + "</all>")));
    EXPECT_TRUE (folder.getChildFile ("Alpha/a.mov").existsAsFile());
    EXPECT_TRUE (TzDPreferences::GetInstance()->getDefaultWatchFolder().getChildFile ("Beta/a.mov").existsAsFile());
    EXPECT_FALSE (folder.getSiblingFile ("outside").exists());
    EXPECT_FALSE (elsewhere.exists());
    // The line with ".." and destination 2 would have ended in this folder or above the one for
    // looks.
    EXPECT_EQ (File (Utilities::getSkinSpecificFolder()).getChildFile ("Fonts").findChildFiles (File::findFiles, true, "a.mov").size(), 0);
}

TEST_F (Downloads, LieInThePlaceItselfWithoutAVolume)
{
    const auto presets = File (Utilities::getSkinSpecificFolder()).getChildFile ("Fonts/Standard");
    // Where a file goes when its line names no volume: 1 is the catalog, 2 the standard looks, 3
    // the folder of the package and 9 the usual watch folder.
    const std::pair<int, File> places[] { { 1, File (Utilities::getDefaultKorvane3CatalogPath()) }, { 2, presets }, { 3, folder },
                                          { 9, TzDPreferences::GetInstance()->getDefaultWatchFolder() } };

    for (const auto& [destination, place] : places)
    {
        const auto file = place.getChildFile ("a.mov");
        ASSERT_TRUE (install (write ("To" + String (destination) + ".tzd", browser, "<all>" + entry ("a.mov", {}, destination) + "</all>")));
        EXPECT_TRUE (file.existsAsFile()) << file.getFullPathName();
        file.deleteFile();    // two of them may be one place
    }

    // The user may call programs with all that is there, or in any folder there, and they would take this for an order.
    const auto orders = entry ("-rf.mov", {}, 3) + entry ("-rf.mov", "Order", 3) + entry ("a.jpg", "-rf", 3).replace ("'2'", "'3'");
    ASSERT_TRUE (install (write ("Order.tzd", browser, "<all>" + orders + "</all>", "preview", "-rf.mov")));
    // None of the three lines may leave a name that begins with a hyphen, whether it is that of a
    // file or of a folder.
    EXPECT_EQ (folder.findChildFiles (File::findFilesAndDirectories, true, "-rf*").size(), 0);
    // The thumbnail still comes into the package's own folder. Only its place in the folder "-rf"
    // was refused.
    EXPECT_TRUE (folder.getChildFile ("Order/a.jpg").existsAsFile());
}

// With the folder around it. A link of his own has its place.
TEST_F (Downloads, ComeIntoACatalogThatTheUserHasMovedToALargerDiskOnceHeHasSaidSo)
{
    const auto usual = Utilities::getDefaultKorvane3CatalogPath();
    const auto videos = folder.getChildFile ("Videos"), catalog = videos.getChildFile ("Kat/catalog"),
               larger = test::temporaryFolder().getChildFile ("Videos");
    // takeOver() notes the catalog as one that the user knows. Without that the question would
    // come at the first install already, and not only after the move.
    ASSERT_TRUE (catalog.createDirectory() && Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, catalog.getFullPathName())
                 && desktop::foldersFromElsewhere::takeOver ({ catalog }, {}));
    ASSERT_TRUE (install (write ("Before.tzd", browser, "<all>" + entry ("a.mov", "Before", 1) + "</all>")));
    // The folder above the catalog moves, and a link with its old name leads to the new place. The
    // path of the catalog stays the same, but now leads to another disk.
    ASSERT_TRUE (videos.moveFileTo (larger) && larger.createSymbolicLink (videos, false));

    const auto question = videos.getFullPathName() + " to " + larger.getFullPathName();
    const auto package = write ("New.tzd", browser, "<all>" + entry ("a.mov", "New", 1) + "</all>");

    // First he declines, and nothing may get through the link. Then he agrees, and the same
    // package is installed with the file at the far end.
    for (const bool isHis : { false, true })
    {
        const test::ModalAnswers answers ({ test::saying (question, isHis ? "Yes" : "No") });
        EXPECT_EQ (install (package), isHis);
        EXPECT_EQ (larger.getChildFile ("Kat/catalog/New/a.mov").existsAsFile(), isHis);
    }

    // All else there is open by now, too.
    ASSERT_TRUE (install (write ("Next.tzd", browser, "<all>" + entry ("a.mov", "Next", 1) + "</all>")));
    // The file that was installed before the move still counts as brought by its package, as its
    // path leads to it through the link.
    EXPECT_TRUE (BroughtFiles (folder.getChildFile ("Before.tzd")).contains (catalog.getChildFile ("Before/a.mov")));
    EXPECT_TRUE (catalog.getChildFile ("Before/a.mov").deleteFile());

    desktop::foldersFromElsewhere::forget ({ catalog });
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, usual);
}

// He sees it there, and may keep films and scripts of his own beside the previews.
TEST_F (Downloads, PutOnlyDocumentsIntoACatalogThatTheUserHasMoved)
{
    const auto usual = Utilities::getDefaultKorvane3CatalogPath();
    const auto catalog = folder.getChildFile ("Videos/@catalog");    // as he likes to call his folders
    ASSERT_TRUE (catalog.createDirectory() && Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, catalog.getFullPathName()));

    // The catalog is the user's visible folder here. A film arrives, but neither a build script
    // without an ending nor a name that begins with a hyphen does.
    for (const auto& [name, isBrought] : { std::pair ("a.mov", true), { "Makefile", false }, { "-rf.mov", false } })
    {
        // The prefix gives each package a harmless name of its own, so that the name of the file
        // decides and not that of the package. The install succeeds in all three cases, with the
        // file left out.
        ASSERT_TRUE (install (write ("Pack " + String (name) + ".tzd", browser, "<all>" + entry (name, {}, 1) + "</all>", "preview", name)));
        EXPECT_EQ (catalog.getChildFile (name).exists(), isBrought) << name;
    }

    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, usual));
}

TEST_F (Downloads, ThatBringTexturesComeToWhoUsesAColleaguesLibrary)
{
    const auto usual = getTextureFolder(), library = folder.getChildFile ("Team/Textures");
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName()));
    ASSERT_TRUE (library.getChildFile ("My").createDirectory());
    // create() makes a plain file where the folder for standard textures would be. Nothing can be
    // put into it, whoever runs the test.
    ASSERT_TRUE (getStandardTextureFolder().create());    // as closed to him as a folder that only a colleague can write to
    const auto texture = additionsTo (getStandardTextureFolder()).getChildFile ("a.mov");
    const auto package = write ("Pack.tzd", browser, "<all>" + entry ("a.mov", {}, 4) + "</all>");
    // The texture went to the place for additions instead, and the package knows about it, as the
    // next line removes it from there.
    EXPECT_TRUE (install (package) && texture.existsAsFile());
    EXPECT_TRUE (BroughtFiles (package).removeAll() && ! texture.exists());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()));
}

// Any other package can have called one of its own so. Texts go by the ids.
TEST_F (Downloads, BringTheirTexturesWhateverOthersCallTheirs)
{
    constexpr auto name = "Rare Oak.tzTexture";
    const auto list = "<all>" + entry (name, {}, 4) + "</all>";
    const auto strange = write ("Free.tzd", browser, list, "strange", name), bought = write ("Harbour.tzd", browser, list, "bought", name);
    // The second texture gets the name of its package in brackets, as the usual name is already
    // taken by the other one.
    const auto usual = getStandardTextureFolder().getChildFile (name), own = usual.getSiblingFile ("Rare Oak (Harbour).tzTexture");

    // The bought package comes twice. The second time it has to find its own texture under the
    // longer name, and neither take the usual one nor make a third.
    for (const auto& package : { strange, bought, bought })
        ASSERT_TRUE (install (package));

    // Both files are there with their own contents: "strange" under the usual name and "bought"
    // under the longer one.
    EXPECT_EQ (usual.loadFileAsString() + own.loadFileAsString(), "strangebought");
    EXPECT_TRUE (BroughtFiles (strange).removeAll() && ! usual.exists() && own.existsAsFile());
    EXPECT_TRUE (BroughtFiles (bought).removeAll() && ! own.exists());
}

TEST_F (Downloads, SayWhenOthersUseTheTexturesThatTheyReplace)
{
    const auto usual = getTextureFolder();
    const test::NamedDrive drive ("FILMS");
    const auto library = drive.folder.getChildFile ("Textures"), texture = library.getChildFile ("Standard/Oak.tzTexture");
    // Writes the same package with other contents for its texture, which is how a new edition
    // looks to the installer.
    const auto writeWith = [&] (const String& contents)
    {
        return write ("Harbour.tzd", browser, "<all>" + entry ("Oak.tzTexture", {}, 4) + "</all>", contents, "Oak.tzTexture");
    };
    ASSERT_TRUE (library.createDirectory() && Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName()));
    ASSERT_TRUE (install (writeWith ("first edition")) && texture.existsAsFile());
    // From here on the library counts as shared, so replacing something in it concerns other
    // people as well.
    sharedFolders::noteAsShared (library, true);
    {
        const test::ModalAnswers user ({ test::itEndsByItself,
                                         test::saying ("also on other computers that use " + library.getFullPathName(), "No") });
        // Goes through the installer with its dialogs, as the question is asked there. He
        // declines, and the first edition has to stay.
        TzDownloadInstaller::Install (writeWith ("the next edition"));
    }
    EXPECT_EQ (texture.loadFileAsString(), "first edition");
    // install() runs the worker alone, without that question, so now the new edition does replace
    // the old one.
    EXPECT_TRUE (install (folder.getChildFile ("Harbour.tzd")) && texture.loadFileAsString() == "the next edition");
    EXPECT_TRUE (BroughtFiles (folder.getChildFile ("Harbour.tzd")).removeAll());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()));
}

// The user would look for them there in vain once his library is back, and they were bought.
TEST_F (Downloads, WaitForTheDriveOfTheLibraryIntoWhichTheirTexturesGo)
{
    const auto usual = getTextureFolder();
    const auto package = write ("Harbour.tzd", browser, "<all>" + entry ("Oak.tzTexture", {}, 4) + "</all>", "bought", "Oak.tzTexture");
    test::NamedDrive drive ("FILMS");
    const auto library = drive.folder.getChildFile ("Textures"), texture = library.getChildFile ("Standard/Oak.tzTexture");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    ASSERT_TRUE (library.createDirectory() && Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName()));
    // Now another drive with the same name is in its place. The path of the library still exists
    // as a name, but it isn't the user's library.
    drive.exchange();    // by its backup
    TzDownloadInstallerThread installer ({ package });
    installer.run();
    const auto told = installer.getRefusals().joinIntoString ({});
    EXPECT_TRUE (told.contains ("Another drive of that name is connected") && installer.getFailed().empty()) << told;
    // Nothing was written to the backup, and the package isn't noted as offered, so a later scan
    // brings it up again.
    EXPECT_FALSE (texture.exists() || wasOffered (package));

    // With the first drive back the same package installs as usual, and its texture can be removed
    // again.
    drive.exchange (drive.first);
    EXPECT_TRUE (install (package) && texture.existsAsFile());
    EXPECT_TRUE (BroughtFiles (package).removeAll() && ! texture.exists());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()));
}

// There it would count as the user's own, and come before what he has bought.
TEST_F (Downloads, PutNothingIntoALibraryThatLiesBesideThem)
{
    const auto usual = getTextureFolder(), library = folder.getChildFile ("Textures");
    ASSERT_TRUE (library.createDirectory() && Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName()));
    // Two ways into the library: a line with the volume "Textures" beside the package, and a
    // package whose own folder would have that name. Both packages install, but the library has to
    // stay empty.
    EXPECT_TRUE (install (write ("Pack.tzd", browser, "<all>" + entry ("a.mov", "Textures", 3) + "</all>")));
    EXPECT_TRUE (install (write ("Textures.tzd", browser)));
    EXPECT_EQ (library.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()));
}

TEST_F (Downloads, PlantNothingThatOtherProgramsOrTheNextStartWouldRun)
{
    const File catalog (Utilities::getDefaultKorvane3CatalogPath());
    String list;

    // The names of the program's own folders in both spellings, one reached by a detour, and
    // hidden folders. Each is tried in the catalog and beside the package.
    for (auto* volume : { "UpdatesXML", "updatesxml", "Alpha/../UpdatesXML", "Movie Downloads", ".config", ".config/autostart" })
        list << entry ("a.mov", volume, 1) << entry ("a.mov", volume, 3);

    ASSERT_TRUE (install (write ("Pack.tzd", browser, "<all>" + list + "</all>")));
    // The package's own folder would be called like the one for updates, with no list involved.
    ASSERT_TRUE (install (write ("UpdatesXML.tzd", browser)));

    for (const auto& place : { catalog, folder })
        EXPECT_EQ (place.findChildFiles (File::findFiles, true, "a.mov").size(), 0) << place.getFullPathName();

    // A tool of the user's takes what lies beside it for its own, and may come there later.
    folder.getChildFile ("tool/tool.py").create();
    // The thumbnail is meant for the folder "tool", which belongs to the user. It has to end up in
    // a folder of that name within the package's own.
    list = entry ("a.jpg", "tool", 3).replace ("'2'", "'3'");

    // A file with this name makes Python take its folder for a package and run the file. It is
    // tried without a volume, in the user's folder, and in a folder "json", which would hide the
    // module of that name.
    for (auto* volume : { "", "tool", "json" })
        list << entry ("__init__.py", volume, 3);

    for (const int library : { 4, 5 })    // which can lie among his own files
        list << entry ("__init__.py", "", library);

    ASSERT_TRUE (install (write ("First.tzd", browser, "<all>" + list + "</all>", "strange", "__init__.py")));

    for (const auto& place : { folder, getTextureFolder(), getPatternFolder() })
        EXPECT_EQ (place.findChildFiles (File::findFiles, true, "__init__.py").size(), 0) << place.getFullPathName();

    // A harmless picture arrives, but apart from the user's tool. His folder gets nothing, not
    // even what couldn't do any harm.
    EXPECT_TRUE (folder.getChildFile ("First/tool/a.jpg").existsAsFile() && ! folder.getChildFile ("tool/a.jpg").exists());

    // So they do with some texts.
    for (const auto* name : { "test_notes.txt", "CMakeLists.txt", "wedding.srt" })
    {
        // These are texts by their ending, yet other programs act on them by name, so they are
        // left out wherever they should go.
        ASSERT_TRUE (install (write (String (name) + ".tzd", browser, "<all>" + entry (name, "tool", 3) + "</all>", "strange", name)));
        EXPECT_EQ (folder.findChildFiles (File::findFiles, true, name).size(), 0) << name;
    }

    // The desktop knows no such ending, and goes by the contents.
    for (const auto& [beginning, isProject] : { std::pair ("MZ", false), { "RIFX", true } })
    {
        const auto titles = entry ("Title.aep", "Titles", 3) + entry ("Title.aep", "Titles", 1);
        ASSERT_TRUE (install (write (String (beginning) + ".tzd", browser, "<all>" + titles + "</all>", beginning, "Title.aep")));

        for (const auto& place : { folder, catalog })
            EXPECT_EQ (place.getChildFile ("Titles/Title.aep").exists(), isProject) << beginning << " in " << place.getFullPathName();
    }
}

// The user may have put something into it since.
static bool makeFolderOfPackage (const File& folder)    { return desktop::MadeFiles ("package Former.tzd").makeFolder (folder); }

// Other programs take all pictures of a folder for those of one film.
TEST_F (Downloads, PutNothingAmongTheUsersOwnFiles)
{
    const auto trip = folder.getChildFile ("Trip"), own = folder.getChildFile ("Sea/Trip/shot_0006.png");
    // Writes a package with one picture for the given volume. The contents are the package's own
    // name, so files of different packages differ.
    const auto make = [&] (const char* name, const String& volume, const char* picture)
    {
        return write (name, browser, "<all>" + entry (picture, volume, 3) + "</all>", name, picture);
    };

    // Numbered pictures of the user's. A further number beside them would lengthen his series, for
    // instance shot_0004 and shot_0005 by a shot_0006 of the package.
    for (const auto* name : { "Trip/shot_0004.png", "Trip/shot_0005.png", "scan_0001.png" })
        folder.getChildFile (name).create();

    const auto sea = make ("Sea.tzd", "Trip", "shot_0006.png");
    // The picture goes to a folder "Trip" within the package's own folder. Installed again, it has
    // to find that place and not look for a third one.
    EXPECT_TRUE (install (sea) && install (sea) && own.existsAsFile());
    // Without a volume the picture would lie beside scan_0001.png, so it goes into the folder of
    // its package too.
    EXPECT_TRUE (install (make ("Bay.tzd", {}, "scan_0002.png")) && folder.getChildFile ("Bay/scan_0002.png").existsAsFile());
    EXPECT_EQ (trip.getNumberOfChildFiles (File::findFilesAndDirectories), 2);
    EXPECT_FALSE (folder.getChildFile ("scan_0002.png").exists());

    const auto to = test::temporaryFolder(), moved = to.getChildFile ("Sea/Trip/shot_0006.png");
    // When the watch folder moves, files in such an inner folder move along, and the package still
    // knows them in their new place.
    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (folder, to) && moved.existsAsFile() && ! own.exists());
    EXPECT_TRUE (BroughtFiles (to.getChildFile (sea.getFileName())).removeAll() && ! moved.exists());

    // Items look for their previews in the folder that is called like their package.
    const auto package = write ("Trip.tzd", browser);
    TzDownloadInstallerThread installer ({ package });
    installer.run();
    const auto told = installer.getRefusals().joinIntoString ({});
    EXPECT_TRUE (told.contains (trip.getFullPathName()) && installer.getFailed().empty()) << told;
    EXPECT_EQ (trip.getNumberOfChildFiles (File::findFilesAndDirectories), 2);
    // A copy of the package in the folder is a sign that the user unpacked it there himself, so
    // now its files may join the others.
    EXPECT_TRUE (package.copyFileTo (trip.getChildFile (package.getFileName())) && install (package)) << "it was unpacked with others there";
}

TEST_F (Downloads, ShareTheFolderOfTheirVolumeWithFilmsOfTheUsers)
{
    const auto make = [&] (const String& name, const String& volume)
    {
        const auto film = name + ".mov";
        // The pointers lead into film, which lives until write() has returned.
        return write (name + ".tzd", browser, "<all>" + entry (film.toRawUTF8(), volume, 3) + "</all>", name, film.toRawUTF8());
    };

    // Runs one round: a first package makes the folder, forget() changes what is known about it,
    // and a second package must still put its film there and not into an inner folder. The
    // packages are called like the volume with 1 and 2, so rounds don't disturb each other.
    const auto expectShared = [&] (const String& volume, const std::function<void (const File& first)>& forget)
    {
        const auto first = make (volume + " 1", volume), place = folder.getChildFile (volume);
        ASSERT_TRUE (install (first));
        forget (first);
        ASSERT_TRUE (install (make (volume + " 2", volume)));
        EXPECT_TRUE (place.getChildFile (volume + " 2.mov").existsAsFile()) << volume;
    };

    // Films of the user's that lie beside those of the packages. None of the names belongs to a
    // numbered series.
    const auto addFilms = [&] (const String& volume)
    {
        for (const auto* name : { "mine.mov", "cut.mov", "cut 2.mov" })
            folder.getChildFile (volume).getChildFile (name).create();
    };

    expectShared ("Harbour", [&] (auto&) { addFilms ("Harbour"); });

    expectShared ("Lakes", [&] (auto& first)    // it was uninstalled
    {
        addFilms ("Lakes");
        EXPECT_TRUE (BroughtFiles (first).removeAll() && UnInstallDownloadedContent (first.getFileName()));
    });

    expectShared ("Shores", [&] (auto& first)    // an earlier version of the program had installed it, and noted nothing
    {
        addFilms ("Shores");
        // Without the notes the folder looks like one of the user's. The installed film in it has
        // to be enough to know it again, so no folder "Shores 1" may appear.
        BroughtFiles (first).forget();
        EXPECT_TRUE (install (first) && ! folder.getChildFile ("Shores 1").exists());
    });

    expectShared ("Moors", [&] (auto& first)    // a still earlier one, and it was another edition
    {
        addFilms ("Moors");
        BroughtFiles (first).forget();
        // Now neither the notes nor the record of the install are left, and the film has other
        // contents, so its name alone speaks for the package.
        InstalledPackage::forget (first.getFileName());
        EXPECT_TRUE (folder.getChildFile ("Moors/Moors 1.mov").replaceWithText ("older"));
    });

    expectShared ("Dunes", [&] (auto& first)    // or a colleague's program
    {
        // The first package is gone from notes and catalog, as if another program had installed
        // it, but its film is still in the folder.
        BroughtFiles (first).forget();
        EXPECT_TRUE (UnInstallDownloadedContent (first.getFileName()));

        for (const auto* name : { "mine.mov", "Titles.xml", "Looks.xml", "Credits.txt" })    // his, and texts of earlier versions
            folder.getChildFile ("Dunes").getChildFile (name).create();
    });
}

// Where the user has a folder with the name that it wants, a package has one within its own.
TEST_F (Downloads, FindTheirOwnFolderAgainOnANewMachine)
{
    const auto sea = write ("Sea.tzd", browser, "<all>" + entry ("a.mov", "Trip", 3) + "</all>");
    ASSERT_TRUE (folder.getChildFile ("Trip/mine.mov").create() && install (sea));
    // Notes and catalog forget the package while its files stay, as when a folder is copied to a
    // new machine.
    BroughtFiles (sea).forget();
    ASSERT_TRUE (UnInstallDownloadedContent ("Sea.tzd"));

    QFFileReader reader;
    ASSERT_TRUE (reader.LoadFile (sea.getFullPathName()));
    PackageFiles cancelled (reader, folder);
    // Stops the unpacking at the first question whether to go on, before the owner of any folder
    // could be told.
    cancelled.goesOn = [] (double) { return false; };
    EXPECT_FALSE (cancelled.unpack());
    // A cancelled run must not report a folder of the user's that was in the way, as it hasn't
    // looked far enough to know.
    EXPECT_EQ (cancelled.getFolderOfUser(), File()) << "nobody knows yet whose it is";
    // A full run finds the inner folder again by what lies in it.
    EXPECT_TRUE (install (sea));
}

TEST_F (Downloads, ReplaceAndRemoveOnlyTheirOwnFiles)
{
    const auto first = write ("First.tzd", browser), preview = folder.getChildFile ("First/a.mov"),
        usersOwn = folder.getChildFile ("First/a.jpg");
    // The folder is noted as made by a package, so the installer may use it. The empty "a.jpg" in
    // it is a file of the user's.
    ASSERT_TRUE (makeFolderOfPackage (preview.getParentDirectory()) && usersOwn.create());
    ASSERT_TRUE (install (first));
    // The preview is changed after the install, so it is no longer what the package brought.
    preview.replaceWithText ("older");

    // A second package wants to put a file of the same name there. It isn't its own, so the
    // changed one stays.
    ASSERT_TRUE (install (write ("Second.tzd", browser, "<all>" + entry ("a.mov", "First", 3) + "</all>")));
    EXPECT_EQ (preview.loadFileAsString(), "older");
    TzDownloadInstallerThread again ({ first });
    again.run();
    // The first package may have its name back, but the changed file isn't lost: it gets a number,
    // and the user is told its new place.
    EXPECT_TRUE (again.getRenamed()[0].contains (folder.getChildFile ("First/a(2).mov").getFullPathName())) << again.getRenamed()[0];
    EXPECT_EQ (preview.loadFileAsString(), "preview");

    // Takes only what the package brought and nobody has changed since. The renamed file and the
    // empty picture stay, the latter never having been written over by the thumbnail.
    EXPECT_TRUE (BroughtFiles (first).removeAll());
    EXPECT_FALSE (preview.exists());
    EXPECT_EQ (folder.getChildFile ("First/a(2).mov").loadFileAsString(), "older") << "somebody has changed it";
    EXPECT_TRUE (usersOwn.existsAsFile() && usersOwn.getSize() == 0);
}

// The user has deleted the package that he bought, and a stranger's has its name.
TEST_F (Downloads, TakeNothingForGoodFromOthersOfTheirName)
{
    const auto package = write ("First.tzd", browser), film = folder.getChildFile ("First/a.mov");
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    trash.deleteRecursively();    // other tests have filled it

    // The second install of the same package finds its files unchanged, so nothing has to be put
    // into the trash.
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE (install (package));

    EXPECT_FALSE (trash.exists());

    {
        // Notes the new contents as brought by the package. The next install can't take the film
        // for a change by the user, but its contents differ from those in the package that now has
        // the name.
        BroughtFiles bought (package);
        film.replaceWithText ("bought");
        bought.add (film);
        bought.keep();
    }

    TzDownloadInstallerThread another ({ package });
    another.run();
    // The new file takes the place, and the former one can be had back from the trash under its
    // own name.
    EXPECT_EQ (film.loadFileAsString(), "preview");
    EXPECT_EQ (trash.getChildFile ("files/a.mov").loadFileAsString(), "bought");
    // The user is told as well, since one of his films may refer to the former file by this path.
    EXPECT_TRUE (another.getRenamed().joinIntoString ({}).contains ("of \"First.tzd\" before are in the trash")) << "he may use it in a film";
    trash.deleteRecursively();

    // One with other items comes, and is uninstalled. He may have uninstalled the first one before, and kept its files.
    enum { replaced, kept, keptWithAnother, keptAndCutOff };

    // Each round begins with the package installed. It is left so, or uninstalled with its files
    // kept, or another one of its name comes in between, or the program is killed while it is
    // installed again.
    for (const auto what : { replaced, kept, keptWithAnother, keptAndCutOff })
    {
        ASSERT_TRUE (install (write ("First.tzd", browser)));
        EXPECT_FALSE (trash.exists());
        // The twin has the same items, but an empty list, so it brings no files of its own and has
        // no claim to those that lie there.
        ASSERT_TRUE (what != keptWithAnother || install (write ("First.tzd", browserOfTwin, "<all/>")));
        EXPECT_TRUE (what == replaced || UnInstallDownloadedContent ("First.tzd"));

        // fork() is called in the last round only. The -1 in the others makes both branches fall
        // through, so parent and child exist just where they are needed.
        if (const auto killed = what == keptAndCutOff ? fork() : -1; killed == 0)    // while it is installed again
        {
            BroughtFiles again (package);
            // Notes that the ownership is open, and ends before it is settled. The next run has to
            // remember that these files were kept by the user.
            again.doubt (BroughtFiles::areKept);
            raise (SIGKILL);
        }
        else if (killed > 0)
            waitpid (killed, nullptr, 0);

        // A package with another item and no files. Its install and its removal must not take away
        // what the user has kept.
        ASSERT_TRUE (install (write ("First.tzd", "<browser><content id='X' type2='Swoopets'/></browser>", "<all/>")));
        EXPECT_TRUE (BroughtFiles (package).removeAll());
        // Files of a package that was still installed go to the trash with their folder. Those
        // that the user kept after an uninstall are still in their place.
        EXPECT_EQ ((what != replaced ? film : trash.getChildFile ("files/First/a.mov")).loadFileAsString(), "preview") << what;
        EXPECT_EQ (film.exists(), what != replaced) << what;
        EXPECT_TRUE (UnInstallDownloadedContent ("First.tzd") && film.getParentDirectory().deleteRecursively());
        trash.deleteRecursively();
    }

    // One of any name brings others in their places.
    const auto clip = folder.getChildFile ("Clips/a.mov");
    const auto list = "<all>" + entry ("a.mov", "Clips", 3) + "</all>";

    // Two packages want the place of the kept clip: one of another name, and one of the same name.
    // The last round has the clip changed by the user, in the others it is noted as the package's.
    for (const auto& [name, isChanged] : { std::pair (String ("Sampler.tzd"), false), { "First.tzd", false }, { "First.tzd", true } })
    {
        ASSERT_TRUE (install (write ("First.tzd", browser, list)) && UnInstallDownloadedContent ("First.tzd"));
        clip.replaceWithText ("bought");

        // Adds the new contents to the notes, so the clip counts as unchanged. Without it the clip
        // would look like a version of the user's.
        if (! isChanged)
            desktop::MadeFiles ("package First.tzd").add (clip);

        TzDownloadInstallerThread sampler ({ write (name, browser, list) });
        sampler.run();
        // In all rounds the clip stays, and the newcomer reports the path among the files that it
        // lacks.
        EXPECT_EQ (clip.loadFileAsString(), "bought") << name;
        EXPECT_TRUE (sampler.getLacking().joinIntoString ({}).contains (clip.getFullPathName())) << name;
        // As it never brought the clip, its removal doesn't touch it either.
        EXPECT_TRUE (BroughtFiles (folder.getChildFile (name)).removeAll() && clip.existsAsFile()) << name;
        EXPECT_TRUE (UnInstallDownloadedContent (name) && clip.getParentDirectory().deleteRecursively());
    }

    // He has kept what another one had brought to the same place, and that one goes with its files.
    ASSERT_TRUE (install (write ("Sampler.tzd", browser, list)) && install (write ("First.tzd", browser, list)));
    ASSERT_TRUE (UnInstallDownloadedContent ("First.tzd") && install (write ("First.tzd", browserOfTwin, "<all/>")));
    // One owner goes and the kept claim of the other remains, so the clip has to stay.
    EXPECT_TRUE (BroughtFiles (folder.getChildFile ("Sampler.tzd")).removeAll() && clip.existsAsFile());
    EXPECT_TRUE (UnInstallDownloadedContent ("Sampler.tzd") && UnInstallDownloadedContent ("First.tzd"));
    EXPECT_TRUE (clip.getParentDirectory().deleteRecursively());

    // If the same one comes again, all is as before.
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE (install (write ("First.tzd", browser)) && UnInstallDownloadedContent ("First.tzd"));

    EXPECT_FALSE (trash.exists());
    // After all that the package still owns its files, and its removal takes the folder with them.
    EXPECT_TRUE (BroughtFiles (package).removeAll());
    EXPECT_FALSE (film.getParentDirectory().exists());
}

TEST_F (Downloads, BringBackWhatTheyHadReplacedWhenTheProgramWasKilled)
{
    const auto package = write ("First.tzd", browser), film = folder.getChildFile ("First/a.mov"), own = film.getSiblingFile ("b.mov");
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    const auto unwritten = film.getSiblingFile ("c.mov");
    trash.deleteRecursively();
    ASSERT_TRUE (install (package));

    {
        BroughtFiles bought (package);

        // Three files of the package for three cases: one will be written over, one was changed by
        // the user before that, and one is moved away with nothing put in its place.
        for (const auto& file : { film, own, unwritten })
        {
            file.replaceWithText ("bought");
            // add() notes the file as it is at that moment, so the text has to be written first.
            bought.add (file);
        }

        bought.keep();
    }

    // From now on this file is the user's, as it differs from what was noted a moment ago.
    own.replaceWithText ("the user's version");

    // The child begins an install and kills itself. No destructor runs then, so its BroughtFiles
    // can neither keep nor undo what was done, and the parent finds the notes on the disk.
    if (const auto killed = fork(); killed == 0)
    {
        BroughtFiles strange (package);

        for (const auto& file : { film, own })
            strange.write (file, [&] { return desktop::UnfinishedFile::write (file, "strange", 7); });

        strange.moveAway (unwritten);
        raise (SIGKILL);
    }
    else
        waitpid (killed, nullptr, 0);

    // The state that the next start would find: two files replaced and one missing.
    EXPECT_EQ (film.loadFileAsString(), "strange");
    EXPECT_EQ (own.loadFileAsString(), "strange");
    EXPECT_FALSE (unwritten.exists());
    // Puts all back by means of the notes, and tells the user in one sentence what had happened.
    EXPECT_EQ (BroughtFiles::settle(), "The install of \"First.tzd\" was interrupted. What it had replaced is back.");
    EXPECT_EQ (film.loadFileAsString() + unwritten.loadFileAsString(), "boughtbought");
    EXPECT_EQ (own.loadFileAsString(), "the user's version");
    // What was moved aside has gone back to its place, so no copies are left in the trash.
    EXPECT_EQ (trash.findChildFiles (File::findFiles, true).size(), 0);
    // The notes are used up. A second start has nothing to do and nothing to say.
    EXPECT_TRUE (BroughtFiles::settle().isEmpty());
    // The package owns its film again, but the user's version stays his, and a removal will leave
    // it there.
    EXPECT_TRUE (BroughtFiles (package).contains (film) && ! BroughtFiles (package).contains (own));
    EXPECT_TRUE (BroughtFiles (package).removeAll() && own.deleteFile() && UnInstallDownloadedContent ("First.tzd"));
    trash.deleteRecursively();
}

// It was pulled out in the middle, or the program was killed, and the next start finds its backup.
TEST_F (Downloads, GiveTheUsersFileItsNameBackOnceItsStickIsThereAgain)
{
    // In the first round the drive goes away while the program runs and undoes its work, in the
    // second one the program is killed first.
    for (const bool isKilled : { false, true })
    {
        SCOPED_TRACE (isKilled);
        test::NamedDrive drive ("DATA");
        const auto package = drive.folder.getChildFile ("Packages/First.tzd"), project = package.getSiblingFile ("First/a.prproj"),
                   away = drive.folder.getSiblingFile ("away"), texture = getTextureFolder().getChildFile ("Standard/Oak.tzTexture");

        if (! drive.canBeMade)
            GTEST_SKIP() << "No drives can be made here.";

        // Writes one edition of two files: the project on the drive and the texture in the
        // library. The "first" is kept. Any other edition is cut off, by a kill or by moving the
        // drive away.
        const auto installEdition = [&] (const String& text)
        {
            BroughtFiles brought (package);

            for (const auto& file : { project, texture })
                EXPECT_TRUE (brought.write (file, [&] { return desktop::UnfinishedFile::write (file, text.toRawUTF8(), text.length()); }));

            // Ends the function for the first edition, after the notes have been stored.
            if (text == "first")
                return brought.keep();

            if (isKilled)
                raise (SIGKILL);

            // brought is still alive here. Its destructor will undo the install with the drive
            // already gone, so it can reach the texture but not the project.
            EXPECT_TRUE (drive.folder.moveFileTo (away));
        };

        installEdition ("first");
        desktop::noteDriveOf (package.getParentDirectory(), desktop::Drive::chosen);
        ASSERT_TRUE (project.replaceWithText ("weeks of work"));
        // The time of the changed project is needed later, to build a backup that agrees with it
        // in contents and time.
        const auto saved = *Utilities::getTimeOf (project);

        // The three ways: without a kill the parent installs, with one the child does, and the
        // parent waits for its end and then takes the drive away itself.
        if (! isKilled)
            installEdition ("second");
        else if (const auto killed = fork(); killed == 0)
            installEdition ("second");
        else
        {
            waitpid (killed, nullptr, 0);
            ASSERT_TRUE (drive.folder.moveFileTo (away));
        }

        // After a kill the texture is put back now, which the user hears. Without one the
        // destructor has done that already, and there is nothing to tell.
        EXPECT_EQ (BroughtFiles::settle(), isKilled ? "The install of \"First.tzd\" was interrupted. What it had replaced is back." : "");
        EXPECT_EQ (texture.loadFileAsString(), "first");

        // A backup of the drive: same path, same contents, same time. Only the drive itself tells
        // it from the first one.
        ASSERT_TRUE (project.create() && project.replaceWithText ("weeks of work") && Utilities::giveTime (project, saved));
        drive.exchange();
        // Nothing may be brought back on the backup, so its project stays and the note remains for
        // the right drive.
        EXPECT_EQ (BroughtFiles::settle(), "");
        EXPECT_EQ (project.loadFileAsString(), "weeks of work");

        // The backup makes way, and the folder of the first drive returns to its name.
        ASSERT_TRUE (drive.folder.deleteRecursively() && away.moveFileTo (drive.folder));
        drive.exchange (drive.first);
        // Now the rest is done, even after a start in between that couldn't do it, and the user is
        // told.
        EXPECT_EQ (BroughtFiles::settle(), "The install of \"First.tzd\" was interrupted. What it had replaced is back.");
        EXPECT_EQ (project.loadFileAsString(), "weeks of work");
        // Only the project is left in the folder, without a second copy under another name.
        EXPECT_EQ (project.getParentDirectory().getNumberOfChildFiles (File::findFiles), 1);
        EXPECT_TRUE (BroughtFiles (package).removeAll());
        desktop::noteDriveOf (package.getParentDirectory(), desktop::Drive::noLonger);
    }
}

// The next archive of whoever made the package can bring another link, to any folder of the user's.
TEST_F (Downloads, BringNothingBackToWhereALinkLeadsThatWasExchangedMeanwhile)
{
    const auto package = write ("First.tzd", browser), link = folder.getChildFile ("Films"), film = link.getChildFile ("a.mov");
    const auto before = folder.getChildFile ("before"), after = folder.getChildFile ("after");
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    ASSERT_TRUE (install (package) && before.createDirectory() && after.createDirectory());

    // All four cases: the install undoes itself or is killed, and the link leads to the same
    // folder or to another one when things are brought back.
    for (const bool isKilled : { false, true })
        for (const bool isExchanged : { false, true })
        {
            trash.deleteRecursively();
            ASSERT_TRUE (before.createSymbolicLink (link, true) && film.replaceWithText ("bought"));
            {
                // The film is noted under the path through the link, so the note alone doesn't say
                // in which folder it really lies.
                BroughtFiles bought (package);
                bought.add (film);
                bought.keep();
            }
            // Moves the film away and doesn't keep that, so it has to come back: by the
            // destructor, or after a kill by settle().
            const auto installAnother = [&]
            {
                BroughtFiles strange (package);
                EXPECT_TRUE (strange.moveAway (film));

                if (isKilled)
                    raise (SIGKILL);

                // Exchanged before the destructor runs. The same path now leads to the folder
                // "after".
                if (isExchanged)
                    after.createSymbolicLink (link, true);
            };

            juce::StringArray told;
            // Collects the files that couldn't go back, so that the test can compare them with the
            // trash.
            desktop::onStayingAway ([&] (auto& files) { told.addArray (files); });

            if (! isKilled)
                installAnother();
            else if (const auto killed = fork(); killed == 0)
                installAnother();
            else
            {
                waitpid (killed, nullptr, 0);
                // The child was killed before it could exchange the link, so the parent does it
                // here, before settle() looks.
                EXPECT_TRUE (! isExchanged || after.createSymbolicLink (link, true));
                EXPECT_EQ (BroughtFiles::settle().contains ("in the trash"), isExchanged);
            }

            desktop::onStayingAway ({});
            // The film returns only if the link still leads to the folder from which it came.
            EXPECT_EQ (before.getChildFile ("a.mov").existsAsFile(), ! isExchanged) << isKilled;
            // In no case may it appear in the other folder, which could be any of the user's.
            EXPECT_EQ (after.getNumberOfChildFiles (File::findFiles), 0) << isKilled;
            // If it stays away, the user gets its path in the trash. Otherwise nothing is
            // reported.
            EXPECT_EQ (told, isExchanged ? juce::StringArray (trash.getChildFile ("files/a.mov").getFullPathName()) : juce::StringArray());
            // Gives up the claim to the film, so the next round begins without a note of this one.
            BroughtFiles (package).leave ({ film });
            before.getChildFile ("a.mov").deleteFile();
        }

    EXPECT_TRUE (link.deleteFile() && BroughtFiles (package).removeAll() && UnInstallDownloadedContent ("First.tzd"));
    trash.deleteRecursively();
}

TEST_F (Downloads, LeaveTheUsersVersionInItsPlaceWhenTheyCannotBeInstalledAgain)
{
    const auto package = write ("First.tzd", browser, "<all>" + entry ("a.mov", "First", 3) + entry ("a.mov", "Last", 3) + "</all>");
    const auto film = folder.getChildFile ("First/a.mov"), last = folder.getChildFile ("Last");
    ASSERT_TRUE (install (package));
    film.replaceWithText ("the user's");
    // The folder "Last" becomes a file, so the install fails at its second place, when the film of
    // the first one has already been replaced.
    ASSERT_TRUE (last.deleteRecursively() && last.create().wasOk());    // no folder can be made there

    TzDownloadInstallerThread again ({ package });
    again.run();
    // No rename may be reported, as all was undone and his version has its name again.
    EXPECT_TRUE (again.getInstalled().empty() && again.getRenamed().isEmpty());
    EXPECT_EQ (film.loadFileAsString(), "the user's");
    // One file: neither the new film nor a numbered copy is left behind.
    EXPECT_EQ (film.getParentDirectory().getNumberOfChildFiles (File::findFiles), 1);

    last.deleteFile();
    ASSERT_TRUE (install (package));
    // This time the install succeeds, so his version moves to the numbered name for good.
    EXPECT_EQ (film.getSiblingFile ("a(2).mov").loadFileAsString(), "the user's") << "still his";

    // One file of the package has the name that his version gets for as long as the install takes.
    const auto bring = [&] (bool isWhole)
    {
        BroughtFiles brought (folder.getChildFile ("Pair.tzd"));

        for (const auto* name : { "b.mov", "b(2).mov" })
            EXPECT_TRUE (brought.write (last.getChildFile (name), [&]
            {
                return desktop::UnfinishedFile::write (last.getChildFile (name), "new", 3);
            }));

        if (isWhole)
            brought.keep();
    };

    bring (true);
    // The numbered name has to be free, as it is the one that the user's version of "b.mov" moves
    // to at first. Then the package writes its own file of that name.
    ASSERT_TRUE (last.getChildFile ("b(2).mov").deleteFile());
    last.getChildFile ("b.mov").replaceWithText ("the user's");
    bring (false);
    // Undone in the wrong order, his version would be lost under the package's "b(2).mov".
    EXPECT_EQ (last.getChildFile ("b.mov").loadFileAsString(), "the user's");
}

// A stranger's package, or the user, was there first.
TEST_F (Downloads, SayWhichOfTheirPlacesAreTaken)
{
    const auto second = write ("Second.tzd", browser, "<all>" + entry ("a.mov", "First", 3) + "</all>");
    const auto taken = folder.getChildFile ("First/a.mov");
    ASSERT_TRUE (makeFolderOfPackage (taken.getParentDirectory()));

    // "strange" has seven letters like "preview", so comparing sizes isn't enough. The third round
    // has the very file of the package, and then nothing is lacking.
    for (const auto* contents : { "another film", "strange", "preview" })    // the second one is as large
    {
        taken.replaceWithText (contents);
        TzDownloadInstallerThread installer ({ second });
        installer.run();
        EXPECT_EQ (installer.getInstalled().size(), 1u);
        EXPECT_EQ (installer.getLacking().joinIntoString ({}),
                   contents == String ("preview") ? String() : "Second.tzd: " + taken.getFullPathName());
        // In each round the file that was there first stays as it was.
        EXPECT_EQ (taken.loadFileAsString(), contents);
    }
}

TEST_F (Downloads, AreAddedToAFontOnlyWhenTheUserSaysSo)
{
    // One item that calls itself a font with the volume "Harbour". Tests derive others from it by
    // replacing the id or the name.
    const String font = "<browser><content id='F1' name='F' displayname='F' contentType='tzfont' type2='Tz Fonts' PID='24' VID='Harbour' "
                        "VDName='Harbour' Version='1'/></browser>";
    ASSERT_TRUE (install (write ("Harbour.tzd", font)));
    const auto free = write ("Free.tzd", font.replace ("F1", "F2"));

    {
        // The package is opened by the user, yet it wants to join a font that he has. He is asked,
        // and declines.
        const test::ModalAnswers user ({ test::itEndsByItself,
                                         test::saying ("\"Free.tzd\" says that it belongs to the font \"Harbour\", which you have", "No") });
        EXPECT_FALSE (TzDownloadInstaller::Install (free));
    }

    EXPECT_FALSE (KorvaneDB::IsDownloadedContentExistsInDB ("Free.tzd"));

    // A full scan gives two lists: packages that can be installed at once, and those that want to
    // join a font, which need a choice.
    const auto scan = [&]
    {
        WatchFolderScan all ({ folder }, true);
        all.run();
        return std::pair (all.getFound(), all.getFontsToChoose());
    };
    EXPECT_EQ (scan(), std::pair (std::vector<File>(), std::vector { free }));

    // A further one that he has bought comes from the download queue.
    const auto bought = write ("More.tzd", font.replace ("F1", "F3"));
    // adopt() notes the file as fetched by the download queue. Such a package goes to the first
    // list, although it names the same font.
    DownloadedFile::adopt ("shop/More", bought);
    EXPECT_EQ (scan(), std::pair (std::vector { bought }, std::vector { free }));
    ASSERT_TRUE (bought.deleteFile());

    // One that calls itself clips can have files for a font, too.
    const auto writeClips = [&] (const char* name, int destination)
    {
        // The folder for looks is named with "#" in front in this case, that for letters without
        // it.
        const auto* sameFolder = destination == 2 ? "#Harbour" : "Harbour";
        return write (name, "<browser><content id='C' type2='Swoopets'/></browser>",
                      "<all>" + entry ("a.mov", sameFolder, destination) + "</all>");
    };
    const auto inItsFolder = font.replace ("VID='Harbour'", "VID='#Harbour'");
    const std::vector strange { writeClips ("Clips 1.tzd", 1), writeClips ("Clips 2.tzd", 2),
                                write ("Dock.tzd", inItsFolder.replace ("F1", "F5")) };
    const auto beside = writeClips ("Clips 3.tzd", 3);
    // Destination 3 lies beside the package and doesn't touch the font, so that one is found like
    // any other. The rest need a choice, sorted by name.
    EXPECT_EQ (scan(), std::pair (std::vector { beside }, (std::vector { strange[0], strange[1], strange[2], free })));
    {
        const test::ModalAnswers user ({ test::itEndsByItself, test::saying ("\"Clips 2.tzd\" says that it belongs to the font", "No") });
        EXPECT_FALSE (TzDownloadInstaller::Install (strange[1]));
    }
    ASSERT_TRUE (strange[0].deleteFile() && strange[1].deleteFile() && strange[2].deleteFile() && beside.deleteFile());

    // Whoever starts the scan himself is asked.
    ASSERT_TRUE (TzDPreferences::GetInstance()->AddWatchFolder (folder));
    // Progress first, then one question for all packages that want to join fonts, then the
    // progress of the install.
    const test::ModalAnswers agreeing ({ test::itEndsByItself, test::saying ("These say that they belong to fonts that you have", "Yes"),
                                         test::itEndsByItself });
    TzDownloadInstaller::ScanAndInstall (false);
    EXPECT_TRUE (KorvaneDB::IsDownloadedContentExistsInDB ("Free.tzd"));

    // Then the catalog is lost. The other one is back already.
    execute ("DELETE FROM Tz_Download_Contents WHERE qff_file_name = 'Free.tzd'");
    EXPECT_EQ (scan(), std::pair (std::vector { free }, std::vector<File>()));

    // On a new computer nothing is known yet.
    const auto other = write ("Anchor.tzd", inItsFolder.replace ("F1", "F4"));
    execute ("DELETE FROM Tz_Download_Contents");
    BroughtFiles (folder.getChildFile ("Harbour.tzd")).removeAll();
    // The package was deleted above, so it is written anew, and the check makes sure that it has
    // the same path.
    ASSERT_EQ (writeClips ("Clips 1.tzd", 1), strange[0]);
    // With an empty catalog the font itself is known by its file, which lies in the folder, so
    // others still have to ask.
    EXPECT_EQ (scan().second, (std::vector { other, strange[0] }));
    ASSERT_TRUE (strange[0].deleteFile());

    // Nor does it matter how a browser has renamed the user's.
    const auto renamed = folder.getChildFile ("Harbour (1).tzd");
    ASSERT_TRUE (folder.getChildFile ("Harbour.tzd").moveFileTo (renamed));
    const auto [found, toChoose] = scan();
    // The font now has the name that a browser gives to a second copy. It still counts as the
    // font, and not as a stranger that wants to join it.
    EXPECT_EQ (toChoose, std::vector { other });
    EXPECT_EQ (std::ranges::count (found, renamed), 1);

    // No package is called like this one.
    const auto cove = font.replace ("Harbour", "Cove");
    // Neither of the two has the name of the font that they bring, so none can be told to be the
    // right one, and both are left to the user.
    const std::vector ofCove { write ("Bay.tzd", cove.replace ("F1", "F5")), write ("Tz Cove.tzd", cove.replace ("F1", "F6")) };
    EXPECT_EQ (scan().second, (std::vector { other, ofCove[0], ofCove[1] }));

    // The folder of this one has another name than the font.
    const auto ink = font.replace ("Harbour", "Ink, Bold");
    const auto further = write ("Paint.tzd", ink.replace ("F1", "F7"));
    write ("Ink, Bold.tzd", ink);
    // The package that is called like its font isn't among them, despite the comma and the space.
    // The one for the same font with another name is.
    EXPECT_EQ (scan().second, (std::vector { other, ofCove[0], further, ofCove[1] }));
}

// Saved lists and texts name it, and would look or sound different.
TEST_F (Downloads, TakeThePlaceOfAnUninstalledOneOnlyWhenTheUserSaysSo)
{
    const auto old = write ("Harbour.tzd", browser);
    // Nothing of the package is left in catalog or folder. Only the memory that it was installed
    // once remains.
    ASSERT_TRUE (install (old) && UnInstallDownloadedContent ("Harbour.tzd") && BroughtFiles (old).removeAll());
    const auto scan = [&]
    {
        WatchFolderScan all ({ folder }, true);
        all.run();
        return std::pair (all.getFound(), all.getSuccessors());
    };
    EXPECT_EQ (scan(), std::pair (std::vector { old }, std::vector<File>())) << "the same one again";

    // Same name and items, but another preview, so the contents differ from the one that he had.
    const auto other = write ("Harbour.tzd", browser, {}, "another");
    // It moves to the list of successors and isn't offered for a plain install.
    EXPECT_EQ (scan(), std::pair (std::vector<File>(), std::vector { other }));

    const String question = "You had another \"Harbour.tzd\". Lists and texts that you saved with it would use the new one";
    ASSERT_TRUE (TzDPreferences::GetInstance()->AddWatchFolder (folder));
    {
        // The answers serve both installs below: progress and "No" for the first, progress, "Yes"
        // and progress for the second.
        const test::ModalAnswers user ({ test::itEndsByItself, test::saying (question, "No"), test::itEndsByItself,
                                         test::saying (question, "Yes"), test::itEndsByItself });
        EXPECT_FALSE (TzDownloadInstaller::Install (other) || KorvaneDB::IsDownloadedContentExistsInDB ("Harbour.tzd"));
        EXPECT_TRUE (TzDownloadInstaller::Install (other));
    }

    ASSERT_TRUE (UnInstallDownloadedContent ("Harbour.tzd"));
    // Since he agreed, the later one is what the program remembers, and it comes back without a
    // question.
    EXPECT_EQ (scan(), std::pair (std::vector { other }, std::vector<File>())) << "now it is the one that he had";
}

// The program can end while a scan still reads, or while its result waits for a dialog.
TEST_F (Downloads, AreAskedAboutUntilTheUserHasHeardOfThem)
{
    const String font = "<browser><content id='F1' contentType='tzfont' type2='Tz Fonts' PID='24' VID='Harbour' Version='1'/></browser>";
    const auto old = write ("Shore.tzd", browser);
    // One font that is installed and one package that was uninstalled, so the folder can hold both
    // kinds of questions.
    ASSERT_TRUE (install (write ("Harbour.tzd", font)) && install (old) && UnInstallDownloadedContent ("Shore.tzd"));
    const auto cove = font.replace ("Harbour", "Cove");
    const std::vector fonts { write ("Free.tzd", font.replace ("F1", "F2")), write ("Bay.tzd", cove), write ("Tz Cove.tzd", cove) },
                      successors { write ("Shore.tzd", browser, {}, "a longer one") };

    // In the first round the scan finishes, but nobody is told, so the second scan has to find the
    // same packages again.
    for (const bool isTold : { false, true })
    {
        WatchFolderScan scan ({ folder }, false);
        scan.run();
        ASSERT_EQ (scan.getFontsToChoose(), fonts);
        ASSERT_EQ (scan.getSuccessors(), successors);

        // Without answers in the first round no dialog may appear. In the second one both
        // questions come, and he is only told, so nothing is wanted.
        const test::ModalAnswers user (! isTold ? std::vector<test::ModalAnswers::Answer>()
                                                : std::vector { test::saying ("You had other downloads of these names"),
                                                                test::saying ("These say that they belong to fonts") });
        EXPECT_TRUE (! isTold || TzDownloadInstaller::findWanted (scan, false).empty());
    }

    // Once he has heard of them, the quick look at the next start says that there is nothing new.
    EXPECT_FALSE (WatchFolderScan ({ folder }, false).mayFindAny());
}

// Nothing else tells why a font that he has just bought looks like a stranger's.
TEST_F (Downloads, SayWhenOthersHaveThePlacesOfTheirLooks)
{
    const auto list = "<all>" + entry ("a.mov", "Harbour", 2) + "</all>";
    // Both want the same place for a look. The stranger's is installed first and has other
    // contents.
    const auto strange = write ("Lucky.tzd", browser, list, "strange"), font = write ("Harbour.tzd", browser, list);
    const auto look = presetFolderOf ("Harbour").getChildFile ("a.mov");
    ASSERT_TRUE (install (strange));

    TzDownloadInstallerThread installer ({ font });
    installer.run();
    // The message names the path and the package that has it, so that the user can decide which
    // one to remove.
    EXPECT_EQ (installer.getLacking().joinIntoString ({}), "Harbour.tzd: " + look.getFullPathName() + " is of \"Lucky.tzd\"");

    // At first an uninstall leaves all files.
    ASSERT_TRUE (UnInstallDownloadedContent ("Lucky.tzd"));
    TzDownloadInstallerThread again ({ font });
    again.run();
    // After the uninstall the stranger's file is only a kept one, and the font may take its place.
    // The user learns where the other one has gone.
    EXPECT_TRUE (again.getRenamed().joinIntoString ({}).startsWith ("Files that you had kept of others")) << "and where they are";
    EXPECT_EQ (look.loadFileAsString(), "preview");
    // The stranger's removal doesn't take the file any more, as it now belongs to the font.
    EXPECT_TRUE (BroughtFiles (strange).removeAll() && look.existsAsFile());
    EXPECT_TRUE (BroughtFiles (font).removeAll() && ! look.exists());
}

// On many drives they are one file, and everywhere they would share a folder.
TEST_F (Downloads, AreToldFromOthersWhoseExtensionHasCapitals)
{
    ASSERT_TRUE (install (write ("Harbour.tzd", browser)));
    // Only the capitals of the ending differ. The name counts as the same, and the contents don't
    // match, so it is refused.
    EXPECT_FALSE (install (write ("Harbour.TZD", browser, {}, "strange")));
    EXPECT_TRUE (install (write ("Harbour.tzd", browser)));
}

// He has kept the files of one that had found them there.
TEST_F (Downloads, KeepTheirFilesWhenOthersThatFoundThemThereHaveGone)
{
    const auto list = "<all>" + entry ("a.mov", "Harbour", 2) + "</all>";
    const auto look = presetFolderOf ("Harbour").getChildFile ("a.mov");
    // The second package finds the same file in its place and shares it, with both noted as
    // owners.
    ASSERT_TRUE (install (write ("Harbour.tzd", browser, list)) && install (write ("Sample.tzd", browser, list)));
    ASSERT_TRUE (UnInstallDownloadedContent ("Sample.tzd"));

    const auto strange = write ("Lucky.tzd", browser, list, "strange");
    // A third one brings other contents for the place. The kept file stays, as the first package
    // is still installed with it.
    ASSERT_TRUE (install (strange));
    EXPECT_EQ (look.loadFileAsString(), "preview");
    // With these two removed the file is still there, because the user kept it when he uninstalled
    // the one that shared it.
    EXPECT_TRUE (BroughtFiles (strange).removeAll() && BroughtFiles (folder.getChildFile ("Harbour.tzd")).removeAll() && look.exists());
    // The last claim goes, and the file with it.
    EXPECT_TRUE (BroughtFiles (folder.getChildFile ("Sample.tzd")).removeAll() && ! look.exists());
}

// He has deleted its file, so that another one could bring its own.
TEST_F (Downloads, ThatComeAgainLeaveWhatOthersHavePutInTheirPlaces)
{
    const auto list = "<all>" + entry ("a.mov", "Harbour", 2) + "</all>";
    const auto look = presetFolderOf ("Harbour").getChildFile ("a.mov"), strange = write ("Lucky.tzd", browser, list, "a stranger's");
    ASSERT_TRUE (install (strange) && look.deleteFile());
    // The place is free since the user deleted the file there, so this package brings its own and
    // owns it from now on.
    ASSERT_TRUE (install (write ("Harbour.tzd", browser, list)));
    // The stranger's notes still name the path. The file there isn't the one that it brought, so
    // it may not be replaced.
    ASSERT_TRUE (install (strange));
    EXPECT_EQ (look.loadFileAsString(), "preview");
    // Nor may its removal delete the file. Only the present owner does, in the next line.
    EXPECT_TRUE (BroughtFiles (strange).removeAll() && look.exists());
    EXPECT_TRUE (BroughtFiles (folder.getChildFile ("Harbour.tzd")).removeAll() && ! look.exists());
}

// He has uninstalled them, and kept their files.
TEST_F (Downloads, StayWhereTheUserKeptThemWhenAnotherOneThatHasThemFails)
{
    const auto list = "<all>" + entry ("a.mov", "Harbour", 2) + "</all>";
    const auto look = presetFolderOf ("Harbour").getChildFile ("a.mov");
    ASSERT_TRUE (install (write ("Harbour.tzd", browser, list)) && UnInstallDownloadedContent ("Harbour.tzd"));
    const auto other = write ("Sample.tzd", browser, list);
    {
        // Unpacks without entering anything into the catalog. At the end of the scope the files
        // are undone, as after an install that failed at the last step.
        QFFileReader reader;
        ASSERT_TRUE (reader.LoadFile (other.getFullPathName()));
        PackageFiles files (reader, folder);
        EXPECT_TRUE (files.unpack());    // and the catalog can't take it
    }
    EXPECT_EQ (look.loadFileAsString(), "preview");
    // The kept file survived the undoing, and its first package can still remove it.
    EXPECT_TRUE (BroughtFiles (folder.getChildFile ("Harbour.tzd")).removeAll());
    EXPECT_FALSE (look.exists());
}

TEST_F (Downloads, ReplaceTheirOwnLooksWhichOthersHadBrought)
{
    const auto list = "<all>" + entry ("a.mov", "Harbour", 2) + "</all>";
    const auto look = presetFolderOf ("Harbour").getChildFile ("a.mov"), sample = write ("Sample.tzd", browser, list);
    ASSERT_TRUE (install (sample) && install (write ("Harbour.tzd", browser, list)));
    // The file gets a new time, and the other package notes it with that. The note of the first
    // owner is now out of date, though the contents are the same.
    look.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (1));
    desktop::MadeFiles (BroughtFiles (sample).getThing()).add (look);    // written anew, when it was installed again some other day
    ASSERT_TRUE (UnInstallDownloadedContent ("Sample.tzd"));

    // A stranger's can't replace the look, which the user has kept. The package whose own look it
    // is can, though its note doesn't fit any more.
    for (const auto& [package, shown] : { std::pair ("Lucky.tzd", "preview"), { "Harbour.tzd", "new" } })
    {
        ASSERT_TRUE (install (write (package, browser, list, "new")));
        EXPECT_EQ (look.loadFileAsString(), shown) << package;
    }
}

TEST_F (Downloads, AreInTheTreeUnderTheirOwnNamesWhateverOthersSay)
{
    // Three packages claim the same volume id: a font of another name, the right font, and one of
    // clips. Each brings an item A.
    for (const auto& [package, name, line] : { std::tuple ("Night.tzd", "Night Signs", 24), { "Harbour.tzd", "Harbour", 24 },
                                               { "Clips.tzd", "Harbour", 4 } })
        ASSERT_TRUE (install (write (package, String ("<browser><content id='A' VID='Harbour' Version='1' VName='") + name + "' PID='"
                                                  + String (line) + "' type2='" + (line == 24 ? "Tz Fonts" : "Swoopets")
                                                  + "'/></browser>")));

    juce::StringArray shown, lines;

    for (const auto& volume : getTzDVolumes ("Tz Fonts"))
        shown.add (volume.volumeDisplayName);

    for (const auto& volume : MyProductsDB::getMyProducts())
        lines.add (volume.productName);

    // Both fonts are listed by their own names, and the clips aren't among them.
    EXPECT_EQ (shown.joinIntoString (" "), "Night Signs Harbour");
    // Each line of products appears once, although two packages belong to the fonts.
    EXPECT_EQ (lines.joinIntoString (" "), "Swoopets Tz Fonts");
}

// Shops call their files otherwise.
TEST_F (Downloads, AreStillKnownAsBoughtUnderTheirOwnNames)
{
    const String address = "https://example.com/Order 7.tzd";
    const auto own = write ("Lanterns.tzd", browser), arrived = own.getSiblingFile ("Order 7.tzd");
    // The file arrives under the name that the shop gave it, while the package inside still knows
    // its own.
    ASSERT_TRUE (own.moveFileTo (arrived));
    DownloadedFile::adopt (address, arrived);
    ASSERT_TRUE (install (arrived));
    // The install gives the file its own name back. The note of the download has to follow, or the
    // purchase would look as if it were missing.
    EXPECT_EQ (DownloadedFile::find (address), own);
    EXPECT_TRUE (BroughtFiles (own).removeAll());
}

TEST_F (Downloads, SayThatTheyHaveTheirOwnNamesAgainAfterTheUserRenamedThem)
{
    const auto own = write ("Lanterns.tzd", browser), renamed = own.getSiblingFile ("Lampions.tzd");

    // The user renames the file in both rounds. Only in the second one is the package already
    // known as installed, and then he is told that the name has changed back.
    for (const bool isInstalled : { false, true })    // a web browser may have named the first one
    {
        ASSERT_TRUE (own.moveFileTo (renamed));
        TzDownloadInstallerThread installer ({ renamed });
        installer.run();
        EXPECT_TRUE (own.existsAsFile());
        EXPECT_EQ (installer.getRenamed().joinIntoString ({}).contains ("\"Lampions.tzd\" is called \"Lanterns.tzd\" again"), isInstalled);
    }

    EXPECT_TRUE (BroughtFiles (own).removeAll());
}

// The letters of a font lie in the library, and a disc can have its name.
TEST_F (Downloads, SayWhenAVolumeHasTheFolderOfTheirLetters)
{
    const auto font = write ("Harbour.tzd", browser, "<all>" + entry ("a.mov", "Harbour", 1) + "</all>");
    const auto letters = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Harbour");

    for (const auto state : { kVolumeOwned, kVolumeCatalogued })    // he has it, or had it once
    {
        // The volume has a folder for its previews that is called "Harbour", the very one to which
        // the font wants to bring its letters.
        addVolume (kSwoopets, "Loops", "1", state, { { "previewDiscId", "Harbour" } });
        TzDownloadInstallerThread installer ({ font });
        installer.run();
        // If the user has the volume, the folder is its own and the letters are left out, which is
        // reported. If it is merely listed, they may go there.
        EXPECT_EQ (installer.getLacking().joinIntoString ({}),
                   state == kVolumeOwned ? "Harbour.tzd: " + letters.getFullPathName() : String());
        EXPECT_EQ (letters.getChildFile ("a.mov").existsAsFile(), state == kVolumeCatalogued);
        // Makes room for the volume of the next round, which has the same name in another state.
        execute ("DELETE FROM All_Products_Table");
    }

    EXPECT_TRUE (BroughtFiles (font).removeAll());
}

// Both would be listed by the same name, and lead to his.
TEST_F (Downloads, AreNotCalledLikeTheFontLibraryOfTheUser)
{
    // Capitals don't make the name another one, so "my fonts" is refused. A further word does.
    for (const auto& [font, isRefused] : { std::pair ("my fonts", true), { "My Fonts 2", false } })
    {
        const auto package = write (font + String (".tzd"), "<browser><content id='F' type2='Tz Fonts' PID='24' VID='" + String (font)
                                                                + "' Version='1'/></browser>");
        TzDownloadInstallerThread installer ({ package });
        installer.run();
        EXPECT_EQ (installer.getInstalled().empty(), isRefused) << font;
        EXPECT_EQ (installer.getRefusals().joinIntoString ({}).contains ("its name is that of a part of your font library."), isRefused) << font;
    }
}

TEST_F (Downloads, TakeNoFileOfTheUsersForTheirOwn)
{
    // Puts a file with the text "mine" in the way, installs twice and removes. The second install
    // matters: by then the package has notes, and must not have noted his file.
    const auto expectKept = [] (const File& users, const File& package)
    {
        users.create();
        users.replaceWithText ("mine");

        for (int time = 0; time < 2; ++time)
            EXPECT_TRUE (install (package));

        EXPECT_TRUE (BroughtFiles (package).removeAll());
        EXPECT_EQ (users.loadFileAsString(), "mine") << users.getFullPathName();
    };

    // &#10; is a line break in XML. In a list with one path on each line the volume would put
    // "a.mov" on a line of its own, and so claim the user's file.
    expectKept (folder.getChildFile ("a.mov"), write ("Break.tzd", browser, "<all>" + entry ("a.mov", "x&#10;a.mov", 2)
                                                                            + entry ("a.mov", {}, 3) + "</all>"));

    // A package of that name brought one to another folder.
    const auto letters = write ("Letters.tzd", browser), elsewhere = test::temporaryFolder().getChildFile ("Letters.tzd");
    // The copy has the same name and contents, but lies in another folder. What the first one
    // brought says nothing about files beside the copy.
    ASSERT_TRUE (install (letters) && letters.copyFileTo (elsewhere) && makeFolderOfPackage (elsewhere.withFileExtension ({})));
    expectKept (elsewhere.getSiblingFile ("Letters/a.mov"), elsewhere);

    // A folder of his has the name with which the package was made.
    const auto saved = folder.getChildFile ("saved.tzd"), his = folder.getChildFile ("Odd.tzd/his.txt");
    // A folder of his has the name "Odd.tzd", which the package would take back. Neither may make
    // way, so the install fails with both in place.
    ASSERT_TRUE (write ("Odd.tzd", browser).moveFileTo (saved) && his.create());
    EXPECT_FALSE (install (saved));
    EXPECT_TRUE (his.existsAsFile() && saved.existsAsFile());

    // The looks of a volume lie in a folder of nearly the same name.
    write ("V900 Mine.tzd", browser);
    // The package's name differs from the volume's only by a colon, and the folders must still be
    // told apart.
    expectKept (presetFolderOf ("V900: Mine").getChildFile ("Gala.tzfont"), folder.getChildFile ("V900 Mine.tzd"));

    // He has painted in its only picture, and given that to whoever makes the package.
    const auto list = "<all>" + entry ("a.mov", "Sky", 3) + "</all>";
    const auto painted = folder.getChildFile ("Sky/a.mov");
    ASSERT_TRUE (install (write ("Sky.tzd", browser, list)) && painted.replaceWithText ("painted"));
    // A later time marks the picture as changed by the user, also on a drive with coarse times.
    ASSERT_TRUE (painted.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::minutes (1)));
    // The new edition brings exactly what he painted. Equal contents alone must not make his file
    // the package's.
    const auto next = write ("Sky.tzd", browser, list, "painted");
    EXPECT_TRUE (install (next) && BroughtFiles (next).removeAll());
    EXPECT_EQ (painted.loadFileAsString(), "painted");

    // In its project he has only linked the clip where it lies.
    const auto project = folder.getChildFile ("Day/a.prproj"), kept = project.getSiblingFile ("a(2).prproj");
    const auto withProject = write ("Day.tzd", browser, "<all>" + entry ("a.prproj", "Day", 3) + "</all>",
                                    "<FilePath>D:\\Q\\a.mov</FilePath>", "a.prproj");
    const auto linked = "<FilePath>" + project.getSiblingFile ("a.mov").getFullPathName() + "</FilePath>";
    // His project differs from the package's only in the path of the clip, which looks like a
    // change that a program could make. It still counts as his work.
    ASSERT_TRUE (install (withProject) && project.replaceWithText (linked) && install (withProject));
    // So it is kept under a numbered name when the package is installed again.
    EXPECT_EQ (kept.loadFileAsString(), linked);
}

// He has agreed to replace it, but anybody can make a package that is called like a bought one.
TEST_F (Downloads, AreInTheTrashWhenOthersOfTheirNamesReplaceThem)
{
    const auto watchFolder = TzDPreferences::GetInstance()->getDefaultWatchFolder(), bought = watchFolder.getChildFile ("First.tzd");
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    const auto strange = write ("First.tzd", browser);
    ASSERT_TRUE (bought.replaceWithText ("bought"));
    using test::ModalAnswers;
    // The dialogs up to a replacement: progress, where to put the package, whether to replace the
    // one there, and the progress of copying.
    const std::vector<ModalAnswers::Answer> replacing { test::itEndsByItself, ModalAnswers::click ("Copy"), ModalAnswers::click ("Yes"),
                                                        test::itEndsByItself };
    {
        auto refused = replacing;
        refused.push_back (ModalAnswers::click ("OK"));
        const ModalAnswers user (refused);
        const FullDrive full;
        // The drive runs full while the new package is copied, after he has agreed. The bought one
        // has to be back under its name.
        EXPECT_FALSE (TzDownloadInstaller::Install (strange));
    }
    EXPECT_EQ (bought.loadFileAsString(), "bought") << "the new one found no room";

    // A package without items replaces nothing, whether it comes from outside or lies in the watch
    // folder already under a numbered name.
    for (const auto& empty : { folder.getChildFile ("Empty/First.tzd"), bought.getSiblingFile ("First(2).tzd") })
    {
        auto refused = replacing;
        refused[1] = ModalAnswers::click ("Move");
        // One window of progress less is shown for the package that is in the watch folder
        // already.
        refused.insert (refused.end(), size_t (empty.isAChildOf (watchFolder) ? 1 : 2), test::itEndsByItself);
        refused.push_back (ModalAnswers::click ("OK"));
        const ModalAnswers user (refused);
        // write() puts each package into the same folder under its name, so the one from before is
        // put by as "kept" while the empty one is made.
        ASSERT_TRUE (strange.moveFileTo (folder.getChildFile ("kept")) && empty.getParentDirectory().createDirectory());
        ASSERT_TRUE (write ("First.tzd", "<browser/>").moveFileTo (empty) && folder.getChildFile ("kept").moveFileTo (strange));
        EXPECT_FALSE (TzDownloadInstaller::Install (empty));
        EXPECT_TRUE (empty.existsAsFile() && empty.deleteFile()) << "it has moved for nothing";
    }

    EXPECT_EQ (bought.loadFileAsString(), "bought") << "the new one holds nothing";
    {
        auto installed = replacing;
        // Runs while the last dialog is open. By then a note of the package that was set aside
        // must be on the disk, so the next start could bring it back.
        installed.push_back ([] (juce::Component&)
        {
            const auto begun = desktop::Folders::maker().getChildFile ("Begun");
            EXPECT_EQ (begun.getNumberOfChildFiles (File::findFiles, "package set aside-*"), 1) << "the program may be killed now";
        });
        const ModalAnswers user (installed);
        EXPECT_TRUE (TzDownloadInstaller::Install (strange));
    }
    EXPECT_TRUE (bought.hasIdenticalContentTo (strange));
    // The bought package had the numbered name while the new one was installed, and goes to the
    // trash with it.
    EXPECT_EQ (trash.getChildFile ("files/First(2).tzd").loadFileAsString(), "bought");
    {
        const auto yes = ModalAnswers::click ("Yes");
        const ModalAnswers user ({ test::itEndsByItself, yes, ModalAnswers::click ("Copy"), test::itEndsByItself, yes, test::itEndsByItself,
                                   test::itEndsByItself, test::itEndsByItself, ModalAnswers::click ("OK") });
        const auto alike = folder.getChildFile ("Empty/First.tzd");
        ASSERT_TRUE (strange.moveFileTo (folder.getChildFile ("kept")));
        // Fills the empty package with spaces to the size of the one that is installed. With the
        // same time as well, only the contents tell them apart.
        const auto missing = int (bought.getSize() - write ("First.tzd", "<browser/>").getSize());
        ASSERT_TRUE (write ("First.tzd", "<browser/>" + String::repeatedString (" ", missing)).moveFileTo (alike));
        ASSERT_TRUE (folder.getChildFile ("kept").moveFileTo (strange) && alike.getSize() == bought.getSize());
        ASSERT_TRUE (alike.setLastModificationTime (bought.getLastModificationTime()));
        // The new package is tried, found empty, and taken back. He keeps his own file, and the
        // installed one has its place.
        EXPECT_FALSE (TzDownloadInstaller::Install (alike));
        EXPECT_TRUE (alike.existsAsFile());
    }
    EXPECT_TRUE (bought.hasIdenticalContentTo (strange)) << "the new one holds nothing, and is as large and old";
    // The copy that was set aside for this attempt is deleted again, as the first one is back.
    EXPECT_FALSE (bought.getSiblingFile ("First(3).tzd").exists()) << "the copies that are needed no more";
    EXPECT_TRUE (BroughtFiles (bought).removeAll() && bought.deleteFile() && trash.deleteRecursively());
}

TEST_F (Downloads, SayWhenTheyTakeThePlaceOfOthersThatSomebodyElseMayUse)
{
    const test::NamedDrive drive ("FILMS");
    const auto there = drive.folder.getChildFile ("First.tzd");
    auto& settings = *TzDPreferences::GetInstance();
    // The watch folder lies on a drive that others may use, so a replacement concerns them too,
    // and the question has to say so.
    ASSERT_TRUE (there.replaceWithText ("bought") && settings.AddWatchFolder (drive.folder));
    settings.ChangeDefaultWatchFolder (drive.folder);
    {
        const test::ModalAnswers user ({ test::itEndsByItself, test::ModalAnswers::click ("Copy"),
                                         test::saying ("also for others who use its drive", "No") });
        EXPECT_FALSE (TzDownloadInstaller::Install (write ("First.tzd", browser)));
    }
    // He declined, so the package on the drive is untouched.
    EXPECT_EQ (there.loadFileAsString(), "bought");
}

// They come with the program, and the file window begins there.
TEST_F (Downloads, StayInTheInstallationWhenTheyAreTakenFromThere)
{
    const auto shipped = desktop::Folders::installation(),
        installed = File (juce::SystemStats::getEnvironmentVariable ("KORVANE_ROOT", {})).getChildFile ("Program");
    const juce::ScopeGuard asBefore { [&] { installed.deleteRecursively(); } };
    ASSERT_TRUE (installed.createDirectory());

    for (auto& entry : shipped.findChildFiles (File::findFilesAndDirectories, false))
        entry.createSymbolicLink (installed.getChildFile (entry.getFileName()), true);

    const auto sample = installed.getChildFile ("Own/Paper.tzd"),
               copy = TzDPreferences::GetInstance()->getDefaultWatchFolder().getChildFile ("Paper.tzd");
    ASSERT_TRUE (sample.getParentDirectory().createDirectory() && write ("Paper.tzd", browser).moveFileTo (sample));
    {
        using test::ModalAnswers;
        // He chooses to move the package. It comes with the program, so it is copied instead, and
        // both files exist at the end.
        const ModalAnswers user ({ test::itEndsByItself, ModalAnswers::click ("Move"), test::itEndsByItself, test::itEndsByItself });
        EXPECT_TRUE (TzDownloadInstaller::Install (sample));
    }
    EXPECT_TRUE (sample.existsAsFile() && copy.existsAsFile());
    EXPECT_TRUE (BroughtFiles (copy).removeAll() && copy.deleteFile());
}

// He had bought the one that makes way, or the new one is installed and only the end was missing.
TEST_F (Downloads, HaveTheirNameAgainWhenTheProgramWasKilledWhileOthersTookIt)
{
    const auto place = folder.getChildFile ("First.tzd"), other = folder.getChildFile ("First(2).tzd");
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    trash.deleteRecursively();
    ASSERT_TRUE (install (write ("First.tzd", browser)));
    const auto bought = juce::MD5 (place).toHexString();

    // Leaves the note that a killed program would have left, runs what the next start does, and
    // tells whether the bought package has its name again.
    const auto restart = [&]
    {
        desktop::BegunJob::leave ("package set aside", { place.getFullPathName(), other.getFullPathName() });
        TzDownloadInstaller::settle();
        return juce::MD5 (place).toHexString() == bought;
    };

    // The place is empty, so the one that was set aside simply goes back.
    ASSERT_TRUE (place.moveFileTo (other));
    EXPECT_TRUE (restart()) << "the new one was being copied";

    ASSERT_TRUE (place.moveFileTo (other) && write ("First.tzd", browserOfTwin) == place);
    // Size and time agree, so only the contents or the catalog can tell that the new one was never
    // installed.
    ASSERT_TRUE (place.setLastModificationTime (other.getLastModificationTime()) && place.getSize() == other.getSize());
    EXPECT_TRUE (restart()) << "the new one was being installed, and is as large and old";
    // The bought one is back, and the newcomer isn't lost: it gets the next free number.
    EXPECT_TRUE (folder.getChildFile ("First(3).tzd").existsAsFile() && ! other.exists() && ! trash.exists());

    // Here the new one was installed before the kill, so it stays, and the one set aside is what
    // has to go.
    ASSERT_TRUE (place.moveFileTo (other) && install (write ("First.tzd", browserOfTwin)));
    EXPECT_FALSE (restart());
    // It goes to the trash, where the user still finds it.
    EXPECT_EQ (juce::MD5 (trash.getChildFile ("files/First(2).tzd")).toHexString(), bought);
    EXPECT_TRUE (trash.deleteRecursively());

    // No package was set aside there.
    const auto users = test::temporaryFolder().getChildFile ("Thesis.odt");
    ASSERT_TRUE (users.create());

    // Notes that don't fit a package: one with two other documents, and one that would turn a
    // document into a package. Neither may move the user's file.
    for (const auto& to : { users.getSiblingFile ("Thesis(2).odt"), folder.getChildFile ("Third.tzd") })
    {
        desktop::BegunJob::leave ("package set aside", { to.getFullPathName(), users.getFullPathName() });
        TzDownloadInstaller::settle();
        EXPECT_TRUE (users.existsAsFile() && ! to.exists()) << to.getFullPathName();
    }
}

// Its watch folder moves into one where the user has a file of that name.
TEST_F (Downloads, TakeNoFileForTheirOwnThatWasThereBefore)
{
    const auto from = folder.getChildFile ("from"), to = folder.getChildFile ("to"), users = to.getChildFile ("First/a.mov");
    ASSERT_TRUE (from.createDirectory() && write ("First.tzd", browser).moveFileTo (from.getChildFile ("First.tzd")));
    // The package's clip is deleted, so its notes name a file that isn't there when the folder
    // moves.
    ASSERT_TRUE (install (from.getChildFile ("First.tzd")) && from.getChildFile ("First/a.mov").deleteFile());
    // The user has a file at the same place in the new folder. Another film of his lies in the
    // package's old folder, and stays.
    ASSERT_TRUE (users.create() && users.replaceWithText ("mine") && from.getChildFile ("First/film.mov").create());

    {
        bool isKept = false;
        // The message names the film that didn't move. By then the callback must have run, as the
        // new folder has to be stored before he takes his time to read.
        const test::ModalAnswers user ({ [&] (juce::Component& message)    // it stays, and the old folder may be a hidden one
        {
            EXPECT_TRUE (isKept) << "the program may be killed before he has read it";
            test::saying ("film.mov") (message);
        } });
        EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (from, to, [&] { isKept = true; }));
    }

    // The package's note of its clip mustn't pass to the user's file, which happens to have the
    // same path.
    EXPECT_TRUE (BroughtFiles (to.getChildFile ("First.tzd")).removeAll());
    EXPECT_EQ (to.findChildFiles (File::findFiles, true).size(), 2);    // and the package
    EXPECT_EQ (users.loadFileAsString(), "mine");
}

// Letters and textures are looked for there, wherever packages lie.
TEST_F (Downloads, LeaveTheLibraryInTheirWatchFolderWhereItIs)
{
    const auto from = folder.getChildFile ("from"), to = folder.getChildFile ("to"), usual = getTextureFolder();
    // The path of the library outlives the test, so it is set back however the test ends.
    const juce::ScopeGuard restored { [&] { Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()); } };
    // The library lies inside the watch folder that will move, which is the case at hand.
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, from.getChildFile ("Library/Textures").getFullPathName());
    const auto texture = getStandardTextureFolder().getChildFile ("a.mov");
    // One file goes into the library and one into the folder of the package, so both can be
    // followed.
    const auto list = "<all>" + entry ("a.mov", {}, 4) + entry ("a.mov", "First", 3) + "</all>";
    ASSERT_TRUE (getTextureFolder().createDirectory() && write ("First.tzd", browser, list).moveFileTo (from.getChildFile ("First.tzd")));
    ASSERT_TRUE (install (from.getChildFile ("First.tzd")) && texture.existsAsFile());

    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (from, to, [] {}));
    // The clip has moved with its package, while the texture stays, as the path of the library
    // still leads there.
    EXPECT_TRUE (to.getChildFile ("First/a.mov").existsAsFile() && ! from.getChildFile ("First").exists());
    EXPECT_TRUE (texture.existsAsFile() && ! to.getChildFile ("Library").exists());
    // The package removes both afterwards: the clip in the new folder and the texture in the old
    // one.
    EXPECT_TRUE (BroughtFiles (to.getChildFile ("First.tzd")).removeAll() && ! texture.exists());
}

// It is the watch folder of several people.
TEST_F (Downloads, OfAColleagueStayWhereHeLooksForThem)
{
    const auto installed = write ("Installed.tzd", browser), other = write ("Other.tzd", browser), to = test::temporaryFolder();
    ASSERT_TRUE (install (installed));

    // Gives the files to a user number that isn't the test's; the group stays, as it is -1. Only
    // root may do that.
    for (const auto& package : { installed, other })
        if (chown (package.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can give files away.";

    // Uninstalls through the list of the dialog: the rows are opened first, as the packages are
    // below their category. Ticked is the one by name, with its file to be deleted too.
    const auto uninstall = []
    {
        KvUninstallListModel list (kTzDownloads);

        for (auto* row : list.getRows())
            row->expanded = true;

        for (const auto* row : list.getRows())
            if (row->name == "Installed.tzd")
                list.tick (*row, true);

        const test::ModalAnswers user ({ test::itEndsByItself });
        return list.DeleteFromKorvane (true).isEmpty();
    };

    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (folder, to));
    // The installed package is copied, as the user needs it in the new folder. The colleague's
    // file stays, and the one that isn't installed isn't even copied.
    EXPECT_TRUE (installed.existsAsFile() && other.existsAsFile() && to.getChildFile (installed.getFileName()).existsAsFile());
    EXPECT_FALSE (to.getChildFile (other.getFileName()).exists());
    EXPECT_TRUE (uninstall() && installed.existsAsFile());
    EXPECT_FALSE (to.getChildFile (installed.getFileName()).exists());    // the copy is the user's

    // Installed again from the colleague's folder, an uninstall takes it from the catalog but
    // leaves his file.
    ASSERT_TRUE (install (installed) && uninstall());
    EXPECT_TRUE (installed.existsAsFile());

    const auto renamed = folder.getChildFile ("His(1).tzd");
    ASSERT_TRUE (write ("His.tzd", browser).moveFileTo (renamed) && chown (renamed.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) == 0);
    // The file has to have its own name for the install, but his can't be renamed. A copy gets
    // that name.
    EXPECT_TRUE (install (renamed) && renamed.existsAsFile() && folder.getChildFile ("His.tzd").existsAsFile());

    // He is still copying it when the user's arrives.
    const auto saved = folder.getChildFile ("Other(1).tzd");
    // write() makes the file new, and moves it to the saved name. The half one then belongs to the
    // colleague and is still growing.
    ASSERT_TRUE (write ("Other.tzd", browser).moveFileTo (saved) && other.replaceWithText ("half"));
    ASSERT_EQ (chown (other.getFullPathName().toRawUTF8(), 12345, gid_t (-1)), 0);
    EXPECT_FALSE (install (saved));
    EXPECT_EQ (other.loadFileAsString(), "half");
}

// He can lay any number there, and they are installed unasked.
TEST_F (Downloads, OfAColleagueDontFillTheDriveTogether)
{
    // Lowers the space that packages of others may take together to a million bytes, and keeps the
    // former value to restore it.
    const auto shared = RoomToUnpack::extraForOthers.exchange (1e6);
    const juce::ScopeGuard usual { [&] { RoomToUnpack::extraForOthers = shared; } };

    for (const auto& [name, isInstalled] : { std::pair ("One", true), { "Two", false }, { "Own", true } })
    {
        String list ("<list>");

        // 200 files of 4 KB make about 0.8 million bytes. The first package stays below the limit,
        // the second would bring the sum to 1.6 million and is refused. The third is the user's
        // own and isn't counted.
        for (int i = 0; i < 200; ++i)    // of 4 KB each on the drive
            list << "<file Name='a.mov' volumeName='" << name << i << "' destLocation='3' type='" << (int) QFFContentType::preview << "'/>";

        const auto package = write (name + String (".tzd"), "<browser><content id='" + String (name) + "' type2='Swoopets'/></browser>",
                                    list + "</list>");

        if (name != String ("Own") && chown (package.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can give files away.";

        EXPECT_EQ (install (package), isInstalled) << name;
    }
}

TEST_F (Downloads, VeryManyOfAColleagueAreAskedForAlthoughNewOnesInstallThemselves)
{
    auto& preferences = *TzDPreferences::GetInstance();
    ASSERT_TRUE (preferences.AddWatchFolder (folder));
    preferences.installsNewPackages = true;

    // From 0 to 100 there are 101 packages, one more than a hundred, all given to another user.
    // They needn't hold anything, as only their number matters.
    for (int i = 0; i <= 100; ++i)
        if (chown (write (String (i) + ".tzd", {}).getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can give files away.";

    const test::ModalAnswers user ({ test::saying ("101 of them are other users'", "No") });
    // Although new packages install themselves by his setting, the user is asked this time, and
    // says no.
    NewDownloads::getInstance()->ScanAndInstall (false);
    EXPECT_TRUE (test::pumpUntil ([] { return ! NewDownloads::getInstance()->GetIsThreadIsRunning(); }, 120000));
}

// Whoever has a list rendered may not sit here, and the next one would wait for his answer.
TEST_F (Downloads, AreNotAskedAboutWhileAListIsRenderedWithoutTheUser)
{
    auto& search = *NewDownloads::getInstance();
    const auto hasEnded = [&] { return ! search.GetIsThreadIsRunning(); };
    ASSERT_TRUE (TzDPreferences::GetInstance()->AddWatchFolder (folder));
    write ("Sample.tzd", browser);

    // Registers an ending for the time of the test. When such a document is opened, a scan begins,
    // and must not have ended after a second, as its question waits.
    const OpenedDocument list (".unattended", [&] (const File&)
    {
        search.ScanAndInstall (false);
        EXPECT_FALSE (test::pumpUntil (hasEnded, 1000));
    });
    const test::ModalAnswers user ({ test::saying ("Would you like to install now?", "No") });
    // Opens the document as from a command line. Once it is done, the question comes and is
    // answered, and the scan can end.
    OpenedDocument::open ("Night.unattended -r");
    EXPECT_TRUE (test::pumpUntil (hasEnded));
}

// The window waits at each start until it is known whether there are any.
TEST_F (Downloads, AreFoundAmongVeryManyNamesOfAColleague)
{
    const auto shared = test::temporaryFolder(), his = shared.getChildFile ("0.tzd"), own = write ("Own.tzd", browser);
    // So many names that reading each file would take too long for a start.
    constexpr int many = 21000;
    ASSERT_TRUE (his.create() && own.moveFileTo (shared.getChildFile ("Own.tzd")));

    if (chown (his.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can make files for others.";

    // Hard links make thousands of names for one file, all of the colleague's, without using space
    // or giving each one away.
    for (int i = 1; i < many; ++i)
        ASSERT_EQ (link (his.getFullPathName().toRawUTF8(), shared.getChildFile (String (i) + ".tzd").getFullPathName().toRawUTF8()), 0);

    WatchFolderScan scan ({ shared }, true);
    scan.run();
    // The user's own is found among the names, with ten of the others: only a few of a colleague's
    // are looked into, while his own can't be crowded out.
    EXPECT_EQ (scan.getFound().size(), 11u);
    EXPECT_NE (std::ranges::find (scan.getFound(), shared.getChildFile ("Own.tzd")), scan.getFound().end());
}

// One that another package had brought is theirs once that has gone.
TEST_F (Downloads, MoveToAnotherDriveWithTheFilesThatTheyShare)
{
    const auto to = test::unusedOnOtherDrive();
    const auto list = "<all>" + entry ("a.mov", "Clips", 3) + "</all>";

    // All three name the same clip. The first one brings it, the others find it there and share
    // it.
    for (auto* name : { "First.tzd", "Second.tzd", "Third.tzd" })
        ASSERT_TRUE (install (write (name, browser, list)));

    const auto first = folder.getChildFile ("First.tzd");
    // The first owner goes, but the clip stays for the two that remain, and has to move with them.
    ASSERT_TRUE (UnInstallDownloadedContent (first.getFileName()) && BroughtFiles (first).removeAll());

    // He has kept the files of one, and thrown away its package.
    for (auto* name : { "Sample.tzd", "Harbour.tzd", "Fourth.tzd" })
        ASSERT_TRUE (install (write (name, browser, "<all>" + entry ("a.mov", "Harbour", 3) + "</all>")));

    // A kept file whose package no longer exists. Two installed packages share it.
    ASSERT_TRUE (UnInstallDownloadedContent ("Sample.tzd") && folder.getChildFile ("Sample.tzd").deleteFile());

    // Of another one the package is still there.
    ASSERT_TRUE (install (write ("Kept.tzd", browser)) && UnInstallDownloadedContent ("Kept.tzd"));
    // Closes each message with 0, but leaves windows with a progress bar alone, as these end when
    // their work does.
    const test::ModalAnswers user ({ [] (juce::Component& dialog)
    {
        // Its progress ends by itself.
        if (test::findComponent (dialog, [] (auto& c) { return dynamic_cast<juce::ProgressBar*> (&c) != nullptr; }) == nullptr)
            dialog.exitModalState (0);
    } });
    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (folder, to) && to.getChildFile ("Clips/a.mov").existsAsFile());
    const auto clip = to.getChildFile ("Harbour/a.mov");
    // The file is needed in both places: the installed packages take it along, and for the one
    // that was uninstalled it was kept where it lies.
    EXPECT_TRUE (clip.existsAsFile() && folder.getChildFile ("Harbour/a.mov").existsAsFile());
    // The package file moves, but the clip that the user kept stays in its old place, with no
    // folder made in the new one.
    EXPECT_TRUE (folder.getChildFile ("Kept/a.mov").existsAsFile() && to.getChildFile ("Kept.tzd").existsAsFile());
    EXPECT_FALSE (to.getChildFile ("Kept").exists());
    EXPECT_TRUE (BroughtFiles (to.getChildFile ("Harbour.tzd")).removeAll() && clip.existsAsFile());
    // One of the two sharing packages removed leaves the clip, and the second takes it along.
    EXPECT_TRUE (BroughtFiles (to.getChildFile ("Fourth.tzd")).removeAll() && ! clip.exists());
    to.deleteRecursively();
}

// His projects still name that place, so he lets a link lead from there to the new one.
TEST_F (Downloads, AreNotAskedAboutWhereTheyLayBeforeAMove)
{
    const auto from = folder.getChildFile ("from"), to = folder.getChildFile ("to"), package = from.getChildFile ("First.tzd");
    ASSERT_TRUE (from.getChildFile ("First").createDirectory() && write ("First.tzd", browser).moveFileTo (package) && install (package));
    ASSERT_TRUE (TzDownloadInstaller::RelocateWatchFolder (from, to) && to.getChildFile ("First/a.mov").existsAsFile());
    // After the move the old folder becomes a link to the new one, so every old path still leads
    // to a file.
    ASSERT_TRUE (from.deleteRecursively() && to.createSymbolicLink (from, false));
    // Paths in the notes of the move must not look as if a link had led the files elsewhere.
    EXPECT_TRUE (BroughtFiles (to.getChildFile ("First.tzd")).findLedElsewhere().empty());
}

// The user has taken the clips to another drive, with a link in their place.
TEST_F (Downloads, MoveWithWhatLiesBehindALinkOfTheUsers)
{
    const auto from = folder.getChildFile ("from"), to = folder.getChildFile ("to"), link = from.getChildFile ("First");
    const auto drive = folder.getChildFile ("drive"), away = folder.getChildFile ("away");
    ASSERT_TRUE (from.createDirectory() && write ("First.tzd", browser).moveFileTo (from.getChildFile ("First.tzd")));
    // The folder of the package is moved to the drive, with a link in its place.
    ASSERT_TRUE (install (from.getChildFile ("First.tzd")) && link.moveFileTo (drive) && drive.createSymbolicLink (link, false));

    // The drive goes away, so the link leads nowhere, and the move has to be refused and not leave
    // the clips out.
    ASSERT_TRUE (drive.moveFileTo (away));
    {
        // He first confirms that the link is his, and then hears that its target can't be reached.
        const test::ModalAnswers user ({ test::saying (link.getFullPathName() + " to " + drive.getFullPathName(), "Yes"),
                                         test::saying (link.getFullPathName() + " can't be reached") });
        EXPECT_FALSE (TzDownloadInstaller::RelocateWatchFolder (from, to));
    }
    ASSERT_TRUE (away.moveFileTo (drive));
    // With the drive back no question comes, as the link was confirmed before. The clip itself
    // moves and not just the link.
    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (from, to) && to.getChildFile ("First/a.mov").existsAsFile());
    // The user's link remains, though the folder behind it has lost the clip.
    EXPECT_TRUE (link.isSymbolicLink() && ! drive.getChildFile ("a.mov").exists());
}

// Makes the folder and lets the link lead there. An older link is deleted first, but anything else
// with that name stays and makes this fail.
static bool leadTo (const File& place, const File& link)
{
    return place.createDirectory() && (! link.isSymbolicLink() || link.deleteFile()) && place.createSymbolicLink (link, false);
}

// Somebody's archive has the link to the watch folder, and leads it to the user's own folder later.
TEST_F (Downloads, ThatTheUserHasElsewhereNeitherMoveNorInstallWithAWatchFolder)
{
    const auto link = folder.getChildFile ("New"), music = folder.getChildFile ("Music"), to = folder.getChildFile ("to");
    const auto gold = music.getChildFile ("Gold.tzd");
    ASSERT_TRUE (leadTo (folder.getChildFile ("v1"), link));
    {
        // Plays the user in the file window: goes to the folder, enters the name of the link, and
        // confirms with 1. Then he is asked whether the link may lead where it does.
        const test::ModalAnswers user ({ [&] (juce::Component& dialog)
        {
            auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
            browser.setRoot (folder);
            browser.setFileName (link.getFileName());
            dialog.exitModalState (1);
        }, test::saying (link.getFullPathName() + " leads to " + folder.getChildFile ("v1").getFullPathName(), "Yes") });
        // The path of the link is returned and not that of its target, as the watch folder is to
        // follow the link.
        ASSERT_EQ (chooseWatchFolder(), link);
    }
    ASSERT_TRUE (write ("First.tzd", browser).moveFileTo (link.getChildFile ("First.tzd")) && install (link.getChildFile ("First.tzd")));
    // The link now leads to another folder of the user's, with a package that he never meant to
    // have installed.
    ASSERT_TRUE (leadTo (music, link) && write ("Gold.tzd", browserOfTwin).moveFileTo (gold));

    const auto question = link.getFullPathName() + " to " + music.getFullPathName();
    WatchFolderScan scan ({ link }, true);
    scan.run();
    // The scan itself sees the package through the link. The question comes only when something is
    // to be done with it.
    ASSERT_EQ (scan.getFound().size(), 1u);

    {
        const test::ModalAnswers user ({ test::saying (question, "No"), test::saying (question, "No") });
        // One "No" stops the move and the other one the install, so the package in his folder
        // stays there.
        EXPECT_FALSE (TzDownloadInstaller::RelocateWatchFolder (link, to));
        EXPECT_TRUE (TzDownloadInstaller::findWanted (scan, true).empty() && gold.existsAsFile());
    }
    // After "Yes" the link counts for its new target, and the package moves with the watch folder.
    const test::ModalAnswers user ({ test::saying (question, "Yes") });    // he has moved them there
    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (link, to) && to.getChildFile ("Gold.tzd").existsAsFile());
}

// It needn't be the one in which the package lies.
TEST_F (Downloads, BringNothingToAUsualWatchFolderThatLeadsElsewhereUntilTheUserSaysSo)
{
    auto& settings = *TzDPreferences::GetInstance();
    const auto usual = settings.getDefaultWatchFolder(), link = folder.getChildFile ("New"), music = folder.getChildFile ("Music");
    ASSERT_TRUE (leadTo (folder.getChildFile ("v1"), link));
    // The usual watch folder becomes the link, and where it leads now is noted as known.
    settings.replaceWatchFolder (usual, link);
    noteWatchFolder (link, true);
    ASSERT_TRUE (leadTo (music, link));
    // Both files are meant for the usual watch folder, which is not where the package lies.
    const auto entries = "<all>" + entry ("a.mov", "Beta", 9) + entry ("a.mov", "Gamma", 9) + "</all>";

    for (const bool isHis : { false, true })
    {
        const auto package = write (isHis ? "Second.tzd" : "First.tzd", browser, entries);
        const test::ModalAnswers user ({ test::saying (link.getFullPathName() + " to " + music.getFullPathName(), isHis ? "Yes" : "No") });
        EXPECT_TRUE (install (package));
        // Declined, nothing goes through the link; agreed, "Beta" and "Gamma" both appear behind
        // it.
        EXPECT_EQ (music.getNumberOfChildFiles (File::findFilesAndDirectories), isHis ? 2 : 0);
        // What may not go there lands in the folder of the package, so the install succeeds either
        // way.
        EXPECT_EQ (package.withFileExtension ({}).getChildFile ("Gamma/a.mov").existsAsFile(), ! isHis) << "where its items look, too";
    }

    settings.replaceWatchFolder (link, usual);
}

// The start has noted the folder, which he had chosen before.
TEST_F (Downloads, ThatTheUserHasElsewhereStayWhenTheirNamesakeInAWatchFolderGoes)
{
    const auto link = folder.getChildFile ("New"), first = folder.getChildFile ("v1"), music = folder.getChildFile ("Music");
    const auto package = link.getChildFile ("First.tzd"), own = music.getChildFile ("First.tzd");
    // Stores the watch folder and drops the object, so that the next access reads it from the file
    // as a start does.
    ASSERT_TRUE (leadTo (first, link) && TzDPreferences::GetInstance()->AddWatchFolder (link)
                  && TzDPreferences::GetInstance()->WritePreferenceToXML (TzDPreferences::getFile()));
    TzDPreferences::DeleteInstance();
    ASSERT_TRUE (TzDPreferences::GetInstance()->isWatchFolder (link));
    ASSERT_TRUE (write ("First.tzd", browser).moveFileTo (package) && install (package));
    // The link is led to another folder, where an identical copy of the package lies. By path and
    // contents it could be the installed one.
    ASSERT_TRUE (leadTo (music, link) && first.getChildFile ("First.tzd").copyFileTo (own));

    KvUninstallListModel list (kTzDownloads);

    for (auto* row : list.getRows())
        row->expanded = true;

    // Row 0 is the category, so row 1 is the package.
    list.tick (*list.getRows()[1], true);
    const test::ModalAnswers user ({ test::saying (link.getFullPathName() + " to " + music.getFullPathName(), "No"),
                                     test::itEndsByItself });
    // He said that the link isn't his doing, so the package leaves the catalog, but the file
    // behind the link stays.
    EXPECT_TRUE (list.DeleteFromKorvane (true).isEmpty() && own.existsAsFile());
}

TEST_F (Downloads, ThatDifferByCapitalsOnlyStayOnADriveThatTellsThemApart)
{
    const auto to = test::unusedOnOtherDrive();
    const std::pair packages (write ("Twin.tzd", browser), write ("twin.tzd", browser));
    const test::ModalAnswers user ({ test::ModalAnswers::click ("OK") });
    // The names differ only in capitals. One could take the place of the other in the new folder,
    // so nothing is moved at all.
    EXPECT_FALSE (TzDownloadInstaller::RelocateWatchFolder (folder, to));
    EXPECT_TRUE (packages.first.existsAsFile() && packages.second.existsAsFile());
    to.deleteRecursively();
}

// On many drives both names lead to the one file.
TEST_F (Downloads, MayHaveTheCapitalsOfTheirNameChanged)
{
    const auto package = write ("Twin.tzd", browser), renamed = folder.getChildFile ("TWIN.tzd");
    // A hard link gives one file two names, which is how a drive that ignores capitals looks to
    // the program.
    ASSERT_EQ (link (package.getFullPathName().toRawUTF8(), renamed.getFullPathName().toRawUTF8()), 0);
    EXPECT_TRUE (install (renamed));
    // The package is still entered under its own name, and its file wasn't set aside for itself.
    EXPECT_TRUE (IsDownloadedContentExistsInDB ("Twin.tzd"));
}

TEST_F (Downloads, TakeNoNameThatABrowserKeepsFree)
{
    const auto saved = folder.getChildFile ("Paper(1).tzd"), onStick = test::temporaryFolder().getChildFile ("Paper.tzd");
    ASSERT_TRUE (write ("Paper.tzd", browser).moveFileTo (saved) && saved.copyFileTo (onStick));

    // What browsers leave while they download: an empty file with the final name, and files with
    // an ending of their own.
    for (auto* name : { "Paper.tzd", "Paper.x7Ab.tzd.part", "Paper.tzd.crdownload" })
    {
        const auto awaited = folder.getChildFile (name);
        EXPECT_TRUE (awaited.create());
        // The package can't have its own name back as long as the download with that name is under
        // way.
        EXPECT_FALSE (install (saved)) << name;

        // When he opens it himself he is asked for another folder.
        TzDPreferences::GetInstance()->AddWatchFolder (folder);
        // The first Install offers only a choice of folder, which he cancels. In the second
        // attempt he wants the package moved, and hears why that can't be.
        const test::ModalAnswers user ({ test::itEndsByItself, test::ModalAnswers::click ("Cancel"), test::itEndsByItself,
                                         test::ModalAnswers::click ("Move"), test::saying ("A web browser"),
                                         test::saying ("is in the way") });
        EXPECT_FALSE (TzDownloadInstaller::Install (saved)) << name;

        TzDPreferences::GetInstance()->ChangeDefaultWatchFolder (folder);
        // Both ways into the folder are closed, by opening the package on the stick and by moving
        // its watch folder here.
        EXPECT_FALSE (TzDownloadInstaller::Install (onStick)) << name;
        EXPECT_FALSE (TzDownloadInstaller::RelocateWatchFolder (onStick.getParentDirectory(), folder)) << name;
        EXPECT_TRUE (saved.existsAsFile() && onStick.existsAsFile() && awaited.deleteFile()) << name;
    }

    // Another program's has that ending, too.
    const auto coming = folder.getChildFile ("Paper.tzd");
    ASSERT_TRUE (coming.replaceWithText ("his own"));
    EXPECT_FALSE (install (saved));
    // The name ends like a package, but the contents are some text. It stays, and the install
    // fails.
    EXPECT_EQ (coming.loadFileAsString(), "his own");

    juce::MemoryBlock whole;

    {
        // The user is copying one there.
        ASSERT_TRUE (saved.loadFileAsData (whole) && coming.replaceWithData (whole.getData(), whole.getSize() / 2));
        // Appends something ten times a second, so the file looks like one that is being copied.
        // The thread ends with the scope.
        const std::jthread copying ([coming] (const std::stop_token& end)
        {
            for (; ! end.stop_requested(); juce::Thread::sleep (100))
                coming.appendText ("part");
        });
        // Waits until the file is there, so the install meets it while it grows.
        EXPECT_TRUE (test::pumpUntil ([&] { return folder.getChildFile ("Paper.tzd").exists(); }));
        EXPECT_FALSE (install (saved));
        EXPECT_TRUE (saved.existsAsFile());
    }

    // A damaged one makes way, but no other one, which its program may go on with.
    juce::MemoryBlock other;
    // Half of another package, with an old time, so it doesn't look as if it were still being
    // written. It isn't a beginning of the one to be installed, and stays.
    ASSERT_TRUE (write ("Paper.tzd", browserOfTwin).loadFileAsData (other) && coming.replaceWithData (other.getData(), other.getSize() / 2)
                 && coming.setLastModificationTime (juce::Time (1000000000)));
    EXPECT_FALSE (install (saved));
    EXPECT_EQ (coming.getSize(), juce::int64 (other.getSize() / 2));

    auto forged = whole;    // anybody can copy its head
    // The last byte of the half is raised by one. The head agrees with the package, so the whole
    // part has to be compared.
    forged[(int) whole.getSize() / 2 - 1] = char (forged[(int) whole.getSize() / 2 - 1] + 1);
    ASSERT_TRUE (coming.replaceWithData (forged.getData(), forged.getSize() / 2) && coming.setLastModificationTime (juce::Time (1000000000)));
    EXPECT_FALSE (install (saved));
    // Now the half is exactly the beginning of the package. Nothing is lost if the whole one
    // replaces it, and the install goes through.
    ASSERT_TRUE (coming.replaceWithData (whole.getData(), whole.getSize() / 2));
    EXPECT_TRUE (install (saved) && folder.getChildFile ("Paper.tzd").existsAsFile());
}

// Another program than a browser fetches the user's, and will go on with it.
TEST_F (Downloads, ThatArentInstalledGiveBackTheNameThatTheyTook)
{
    const auto coming = folder.getChildFile ("Night.tzd"), gift = folder.getChildFile ("Gift.tzd");
    const auto film = folder.getChildFile ("Night/a.mov"), bought = test::temporaryFolder().getChildFile ("Night.tzd");
    juce::MemoryBlock whole;
    ASSERT_TRUE (write ("Night.tzd", browserOfTwin).moveFileTo (bought) && write ("Night.tzd", browser).moveFileTo (gift));
    // The name is taken by a first half of the package, which may be replaced. The clip in the way
    // belongs to the user and makes the install fail later.
    ASSERT_TRUE (gift.loadFileAsData (whole) && coming.replaceWithData (whole.getData(), whole.getSize() / 2) && film.create());
    ASSERT_TRUE (coming.setLastModificationTime (juce::Time (1000000000)));
    const auto half = juce::MD5 (coming).toHexString();

    // In the first round the folder "Night" is the user's. In the second another package of that
    // name is installed.
    for (const bool isNamesake : { false, true })    // or its folder would be one of the user's
    {
        ASSERT_TRUE (! isNamesake || (film.deleteFile() && install (bought)));
        TzDownloadInstallerThread installer ({ gift }, TzDownloadInstallerThread::othersStay);
        installer.run();
        // The half file was set aside for the install that failed. It has to be back, unchanged,
        // under its name.
        EXPECT_EQ (juce::MD5 (coming).toHexString(), half);
        EXPECT_TRUE (gift.existsAsFile() && installer.getFailed().empty());
        // The package may be noted as offered only when complete() has shown the message, in which
        // the two rounds differ.
        EXPECT_FALSE (wasOffered (gift)) << "the program can end before he hears of it";

        const test::ModalAnswers user ({ test::saying (isNamesake ? "so these aren't installed:\n\n" + gift.getFullPathName()
                                                                  : "\"Gift.tzd\", which calls itself \"Night.tzd\", can't be") });
        TzDownloadInstaller::complete (installer);
        EXPECT_TRUE (wasOffered (gift));
        gift.setLastModificationTime (juce::Time (1000000000));    // so it is offered again
    }
}

// The one is a colleague's, the other on a drive that doesn't tell capitals apart.
TEST_F (Downloads, ThatAreRefusedAreToldOnceByWhateverNameTheyAreFound)
{
    // Two packages that can't be noted by their own name: one can't be renamed, as it is a
    // colleague's, and the other is a second name for the same file.
    const auto his = folder.getChildFile ("His(1).tzd"), twin = write ("Twin.tzd", browser), loud = folder.getChildFile ("TWIN.tzd");
    ASSERT_TRUE (write ("His.tzd", browser).moveFileTo (his)
                  && link (twin.getFullPathName().toRawUTF8(), loud.getFullPathName().toRawUTF8()) == 0);

    // The folders that the packages want are the user's, so both are refused.
    for (const auto* film : { "His/a.mov", "Twin/a.mov" })    // the user's own
        ASSERT_TRUE (folder.getChildFile (film).create());

    if (chown (his.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    for (const auto& package : { his, loud })
    {
        TzDownloadInstallerThread installer ({ package }, TzDownloadInstallerThread::othersStay);
        installer.run();
        const test::ModalAnswers user ({ test::saying (package.getFileName().quoted() + ", which calls itself") });
        TzDownloadInstaller::complete (installer);
        // The note is found by the name under which the file lies, so the same refusal isn't told
        // at each start.
        EXPECT_TRUE (wasOffered (package)) << package.getFileName();
    }

    EXPECT_TRUE (his.existsAsFile() && ! folder.getChildFile ("His.tzd").exists());
}

// A scan has read half of each, and the rest has come by the time that the user reads of it.
TEST_F (Downloads, ThatWereStillBeingCopiedWhenTheyWereReadComeAgain)
{
    const auto package = write ("First.tzd", browser), namesake = test::temporaryFolder().getChildFile ("Lanterns.tzd");
    ASSERT_TRUE (install (write ("Lanterns.tzd", browser)) && write ("Lanterns.tzd", browserOfTwin).moveFileTo (namesake)
                  && namesake.setLastModificationTime (juce::Time (1000000000)));
    juce::MemoryBlock whole;
    // Half of the file is there when it is read, so it fails like a damaged one.
    ASSERT_TRUE (package.loadFileAsData (whole) && package.replaceWithData (whole.getData(), whole.getSize() / 2));
    TzDownloadInstallerThread installer ({ package });
    installer.run();
    EXPECT_EQ (installer.getFailed(), std::vector { package });
    // The rest arrives between the reading and the message. The file is no longer the one that
    // failed.
    ASSERT_TRUE (package.replaceWithData (whole.getData(), whole.getSize()));
    TzDownloadInstaller::complete (installer);
    // It isn't noted as offered, so the next scan tries the whole one.
    EXPECT_FALSE (wasOffered (package));

    WatchFolderScan scan ({ namesake.getParentDirectory() }, false);
    scan.run();
    // The file grows while the message is on the screen. Noting it as it is afterwards would hide
    // a version that nobody has looked at.
    const test::ModalAnswers user ({ [&] (juce::Component& message)
    {
        EXPECT_TRUE (namesake.appendText ("the rest"));
        test::saying ("You have other downloads of these names") (message);
    } });
    EXPECT_TRUE (TzDownloadInstaller::findWanted (scan, false).empty());
    EXPECT_FALSE (wasOffered (namesake));
}

TEST_F (Downloads, CanBeGivenUpWhenTheirServerDoesntSendThem)
{
    const auto drive = test::temporaryFolder().getChildFile ("Network drive"), package = drive.getChildFile ("Far.tzd");
    ASSERT_TRUE (drive.createDirectory() && write ("Far.tzd", browser).moveFileTo (package));
    // Lets reads from the network drive hang. The progress window must still take the click on
    // "Cancel", and it is the only dialog that is answered.
    test::isServerSlow = true;
    {
        const test::ModalAnswers user ({ test::ModalAnswers::click ("Cancel") });
        EXPECT_FALSE (TzDownloadInstaller::Install (package));
    }
    // Set back at once, as it holds for all tests.
    test::isServerSlow = false;
}

// A stranger's that is damaged has another name while it is read. The browser brings a bought one of its first name, or of the next.
TEST_F (Downloads, StayWhenTheyComeWhileAnotherIsInstalled)
{
    // Uses the display of the progress as a hook: as soon as the name of the package is free, a
    // file of that name is saved there, as a browser would.
    struct Browser : TzExternalProgressWnd
    {
        void SetMessage (const String&) override    {}
        void SetProgressValue (float) override      { if (! saved.exists()) saved.replaceWithText ("bought"); }

        File saved;
    };

    const auto bought = folder.getChildFile ("Paper.tzd"), strange = folder.getChildFile ("Paper(2).tzd");
    // The package calls itself "Gift" and has no description, so it is renamed while it is read
    // and then fails.
    ASSERT_TRUE (write ("Gift.tzd", {}).moveFileTo (bought));
    TzDownloadInstallerThread installer ({ bought });
    Browser browserOfUser;
    browserOfUser.saved = bought;
    installer.display = &browserOfUser;
    installer.run();
    EXPECT_EQ (bought.loadFileAsString(), "bought");
    // Its first name is taken by the bought one by then. It gets a number instead of replacing
    // that, and is reported by its new name.
    EXPECT_EQ (installer.getFailed(), std::vector { strange });
    EXPECT_TRUE (strange.existsAsFile() && ! wasOffered (bought));

    // He is asked whether to replace another one, and has time to think.
    const auto watchFolder = TzDPreferences::GetInstance()->getDefaultWatchFolder(), other = watchFolder.getChildFile ("First.tzd"),
               next = watchFolder.getChildFile ("First(2).tzd");
    ASSERT_TRUE (other.replaceWithText ("other"));
    // While he thinks about replacing the package, a file arrives with the very number that the
    // old one would be moved to.
    const test::ModalAnswers user ({ test::itEndsByItself, test::ModalAnswers::click ("Copy"), [&] (auto& question)
    {
        EXPECT_TRUE (next.replaceWithText ("bought"));
        test::ModalAnswers::click ("Yes") (question);
    }, test::itEndsByItself, test::itEndsByItself });
    EXPECT_TRUE (TzDownloadInstaller::Install (write ("First.tzd", browser)));
    // The arrival is untouched, so the number is chosen after his answer, or another one is taken.
    EXPECT_EQ (next.loadFileAsString(), "bought");
    EXPECT_TRUE (BroughtFiles (other).removeAll() && other.deleteFile() && next.deleteFile());
}

// Some take minutes to be read, and the program ends itself when it waits for too long.
TEST_F (Downloads, ThatAreReadWhenTheProgramEndsComeAgain)
{
    // Tells the installer to stop as soon as its progress reaches a given part, as the end of the
    // program would.
    struct End : TzExternalProgressWnd
    {
        void SetMessage (const String&) override    {}
        void SetProgressValue (float done) override
        {
            if (done >= when)
                work->signalThreadShouldExit();
        }

        juce::Thread* work = nullptr;
        float when = 0;
    };

    const auto package = write ("First.tzd", browser);

    for (const float when : { 0.1f, 0.5f })    // it is read, or unpacked
    {
        TzDownloadInstallerThread installer ({ package });
        End end;
        end.work = &installer;
        end.when = when;
        // The display has to be set before run(), since run() reports through it.
        installer.display = &end;
        installer.run();
        // No list holds the package: being stopped is neither success nor failure, and there is
        // nothing to tell.
        EXPECT_TRUE (installer.getInstalled().empty() && installer.getFailed().empty() && installer.getRefusals().isEmpty()) << when;
        // It isn't noted as offered and has left no folder, so the next start begins with it anew.
        EXPECT_FALSE (wasOffered (package) || package.withFileExtension ({}).exists()) << when;
    }

    EXPECT_TRUE (install (package));
}

// He agrees to install what a scan has found, and goes on working.
TEST_F (Downloads, ThatTheUserOpensStayWhenAScanBringsOthersOfTheirName)
{
    struct User : TzExternalProgressWnd
    {
        void SetMessage (const String&) override    {}
        void SetProgressValue (float done) override
        {
            // The user installs his package in the middle of the scan's install. As soon as the
            // name is in the catalog this isn't done again, although the progress goes on.
            if (done >= when && ! IsDownloadedContentExistsInDB ("First.tzd"))
                EXPECT_TRUE (install (bought));
        }

        float when = 0;
        File bought;
    };

    User user;
    user.bought = test::temporaryFolder().getChildFile ("First.tzd");
    ASSERT_TRUE (write ("First.tzd", browser).moveFileTo (user.bought));
    const auto strange = write ("First.tzd", browserOfTwin);

    // Once early, while the other package is still being read, and once late, when most of it is
    // done.
    for (const float when : { 0.1f, 0.7f })
    {
        user.when = when;
        TzDownloadInstallerThread installer ({ strange }, TzDownloadInstallerThread::othersStay);
        installer.display = &user;
        installer.run();
        // The package of the scan gives way and is reported as a namesake, and the files that it
        // had unpacked are gone.
        EXPECT_EQ (installer.getNamesakes(), std::vector { strange });
        EXPECT_EQ (findPackage ("First.tzd"), user.bought);
        EXPECT_FALSE (folder.getChildFile ("First/a.mov").exists());
        EXPECT_TRUE (UnInstallDownloadedContent ("First.tzd"));
    }
}

// The second one comes when the first one has seen that nothing is there yet, and has given the package its name.
TEST_F (Downloads, ThatAScanAndTheUserWantTogetherAreInstalledOnce)
{
    // An installer that is its own display. It signals when it has to wait for the first one, or
    // when it has ended, so the test can't hang if it never waits.
    struct Second : TzDownloadInstallerThread, TzExternalProgressWnd
    {
        explicit Second (const File& package) : TzDownloadInstallerThread ({ package }, othersStay)    { display = this; }
        void SetProgressValue (float) override                { }
        void SetMessage (const String& message) override      { if (message.startsWith ("Waiting")) waitsOrEnds.signal(); }
        void run() override                                   { TzDownloadInstallerThread::run(); waitsOrEnds.signal(); }

        juce::WaitableEvent waitsOrEnds;
    };

    const auto package = write ("First.tzd", browser), saved = folder.getChildFile ("First(1).tzd");

    for (const auto& opened : { package, saved })
    {
        ASSERT_TRUE (opened == package || package.moveFileTo (opened));
        TzDownloadInstallerThread first ({ opened }, TzDownloadInstallerThread::othersStay);
        Second second (opened);
        // Called in the middle of the first install, when its folder is about to be made. It
        // starts the second one and goes on only when that waits or has ended.
        beforeNextFolder = [&] { second.startThread(); second.waitsOrEnds.wait(); };
        first.run();
        // An empty hook shows that the second install did begin in between. Then it may take any
        // time to end.
        ASSERT_TRUE (beforeNextFolder == nullptr && second.waitForThreadToExit (-1));
        ASSERT_EQ (first.getInstalled(), std::vector { package });
        // The second one finds the package installed and reports it as such, so whoever asked for
        // it isn't told of a failure.
        ASSERT_EQ (second.getInstalled(), std::vector { package });
        EXPECT_TRUE (folder.getChildFile ("First/a.mov").existsAsFile());

        if (opened == saved)    // he has heard of it by that name, and is asked whether to have it again once he has seen it
        {
            using test::itEndsByItself;
            const test::ModalAnswers user ({ itEndsByItself, itEndsByItself, itEndsByItself, test::saying ("already installed", "No") });
            // The package had the browser's name when he opened it. That name still leads to the
            // installed one, without a question.
            EXPECT_TRUE (TzDownloadInstaller::Install (opened));
            TzDownloadInstaller::complete (first);
            // Under its own name it is a new request, so now he is asked whether to install it
            // again.
            EXPECT_TRUE (TzDownloadInstaller::Install (package));
        }

        EXPECT_TRUE (UnInstallDownloadedContent ("First.tzd") && BroughtFiles (package).removeAll());
        EXPECT_FALSE (folder.getChildFile ("First").exists());
    }
}

// It waits for its turn in a watch folder when he opens a stranger's, and nothing of the name is installed yet.
TEST_F (Downloads, ThatAScanBringsStayWhenTheUserIsOpeningOthersOfTheirName)
{
    const auto strange = test::temporaryFolder().getChildFile ("First.tzd"), bought = folder.getChildFile ("First.tzd");
    ASSERT_TRUE (write ("First.tzd", browserOfTwin).moveFileTo (strange) && write ("First.tzd", browser) == bought);
    const test::ModalAnswers user ({ test::itEndsByItself, [&] (auto& dialog)
    {
        // While the user is asked where to put the stranger's package, the scan installs the
        // bought one.
        EXPECT_TRUE (install (bought));
        test::ModalAnswers::click ("Copy") (dialog);
    }, test::itEndsByItself, test::itEndsByItself, test::saying ("You have other downloads of these names") });
    // He gets a message about other downloads of the name, and the installed package stays the one
    // of the scan.
    EXPECT_TRUE (TzDownloadInstaller::Install (strange));
    EXPECT_EQ (findPackage ("First.tzd"), bought);
    // The stranger's had been copied to the watch folder already. The copy stays there for him,
    // and the test removes it.
    EXPECT_TRUE (TzDPreferences::GetInstance()->getDefaultWatchFolder().getChildFile ("First.tzd").deleteFile());
}

// It was put by elsewhere, or its drive is away, so that nobody can compare it.
TEST_F (Downloads, AreNotCalledTheSameWhenTheFirstOneIsAway)
{
    const auto package = write ("First.tzd", browser), moved = test::temporaryFolder().getChildFile ("First.tzd"),
               strange = test::temporaryFolder().getChildFile ("First.tzd");
    ASSERT_TRUE (install (package) && package.moveFileTo (moved) && write ("First.tzd", browserOfTwin).moveFileTo (strange));
    // The sizes are the same, so that can't be the sign by which the two are told apart.
    ASSERT_EQ (moved.getSize(), strange.getSize());
    using test::itEndsByItself;
    {
        // The moved package is recognised as the installed one, although its first place is empty.
        // The stranger's is called another one.
        const test::ModalAnswers user ({ itEndsByItself, test::saying ("already installed", "No"), itEndsByItself,
                                         test::saying ("Another \"First.tzd\" is installed", "No") });
        EXPECT_TRUE (TzDownloadInstaller::Install (moved) && TzDownloadInstaller::Install (strange));
    }
    {
        // Without the record of the install nothing can be compared. The message then says only
        // where the installed one should be.
        InstalledPackage::forget ("First.tzd");    // an earlier version of the program has installed it
        const test::ModalAnswers user ({ itEndsByItself, test::saying ("where it isn't now", "No") });
        EXPECT_TRUE (TzDownloadInstaller::Install (strange));
    }
    // Having declined each time, he still has the package entered at its first place.
    EXPECT_EQ (findPackage ("First.tzd"), package);
}

TEST_F (Downloads, AreKnownFromOthersOfTheirNameWhenTheCatalogWasLost)
{
    const auto package = write ("First.tzd", browser), bought = test::temporaryFolder().getChildFile ("First.tzd");
    ASSERT_TRUE (install (package) && package.moveFileTo (bought) && write ("First.tzd", browserOfTwin) == package);
    // The connection has to be closed before the file is deleted, and a new, empty catalog takes
    // its place.
    Databasefunc::DestroyInstance();
    ASSERT_TRUE (Databasefunc::getCatalogFile().deleteFile() && Databasefunc::CreateCatalog());
    WatchFolderScan scan ({ folder, bought.getParentDirectory() }, false);
    scan.run();
    // The record of the install lies outside the catalog. By it the bought one is found in its new
    // folder, and the twin in the old place counts as a namesake.
    EXPECT_EQ (scan.getFound(), std::vector { bought });
    EXPECT_EQ (scan.getNamesakes(), std::vector { package });
}

// Those were refused while the first one was there, and lie before and behind it in the folder.
TEST_F (Downloads, ComeBeforeOthersOfNearlyTheirNameWhenTheCatalogWasLost)
{
    // Two names that are nearly the same: one with a space at the end and capitals, one in small
    // letters. Sorted by name they enclose the right one.
    const auto bought = write ("First.tzd", browser), alike = write ("FIRST .tzd", browserOfTwin);
    const auto inSmall = write ("first.tzd", browserOfTwin);
    ASSERT_TRUE (install (bought) && ! install (alike) && ! install (inSmall));
    Databasefunc::DestroyInstance();
    ASSERT_TRUE (Databasefunc::getCatalogFile().deleteFile() && Databasefunc::CreateCatalog());
    WatchFolderScan scan ({ folder }, false);
    scan.run();
    EXPECT_EQ (scan.getNamesakes(), std::vector { inSmall });
    TzDownloadInstallerThread installer (scan.getFound());
    installer.run();
    // The right one is installed although the catalog no longer knows it, and the one with the
    // space is refused once more.
    EXPECT_EQ (installer.getInstalled(), std::vector { bought });
    EXPECT_EQ (installer.getRefusals().size(), 1);
}

// On a new computer. The first one by name would have their places in the folder, and calls itself one of its own, too.
TEST_F (Downloads, ComeBeforeOthersWithFilesForTheirFolder)
{
    const auto ofOwn = entry ("a.mov", "Fireflies", 3);
    const auto strange = write ("Anchor.tzd", browserOfTwin, "<all>" + ofOwn + entry ("a.jpg", "Anchor", 3) + "</all>"),
               bought = write ("Fireflies.tzd", browser, "<all>" + ofOwn + "</all>");
    WatchFolderScan scan ({ folder }, false);
    scan.run();
    // By name the stranger's would come first and take "Fireflies/a.mov". The package that is
    // called like the folder goes ahead of it.
    EXPECT_EQ (scan.getFound(), (std::vector { bought, strange }));
}

// The shop calls it otherwise, and strangers' lie where the user keeps downloads: of its name, and of nearly the same.
TEST_F (Downloads, ThatAreOrderedComeBeforeOthersOfTheirName)
{
    const auto shared = test::temporaryFolder(), own = write ("Lanterns.tzd", browser), order = folder.getChildFile ("Order 7.tzd");
    ASSERT_TRUE (own.moveFileTo (order));
    // Notes the file as one from the shop, though its name says nothing of the package inside.
    DownloadedFile::adopt ("shop/Order 7", order);

    const auto strange = shared.getChildFile ("Lanterns.tzd"), alike = shared.getChildFile ("LANTERNS .tzd");
    ASSERT_TRUE (write ("Lanterns.tzd", browserOfTwin).moveFileTo (strange) && write ("LANTERNS .tzd", browserOfTwin).moveFileTo (alike));

    // The result must not depend on which watch folder is searched first.
    for (const auto& folders : { std::vector { shared, folder }, { folder, shared } })
    {
        WatchFolderScan scan (folders, true);
        scan.run();
        EXPECT_EQ (scan.getFound(), (std::vector { order, alike }));
        // The one with exactly the same name has lost against the order. The one of nearly the
        // same name is found, but behind it.
        EXPECT_EQ (scan.getNamesakes(), std::vector { strange });
    }

    // The shop had sent a part of it only, and he has fetched the whole one in a browser.
    juce::MemoryBlock whole;
    // The ordered file lacks its last 9 bytes, and a whole one lies beside it under the proper
    // name.
    ASSERT_TRUE (order.copyFileTo (own) && order.loadFileAsData (whole) && order.replaceWithData (whole.getData(), whole.getSize() - 9));
    DownloadedFile::adopt ("shop/Order 8", order);
    // It still counts as ordered, and that must not help a file that can't be read to the end.
    ASSERT_TRUE (DownloadedFile::isOrdered (order));
    WatchFolderScan scan ({ folder }, true);
    scan.run();
    EXPECT_EQ (scan.getFound(), std::vector { own });
}

// The user has put the bought one by elsewhere, and another has come into its place.
TEST_F (Downloads, LeaveAnotherPackageInTheirPlace)
{
    for (const bool isOther : { true, false })
    {
        const auto package = write ("First.tzd", browser);
        ASSERT_TRUE (install (package));
        // The time differs in both rounds, the contents only in the first. So the time alone
        // doesn't make it another package.
        write ("First.tzd", isOther ? browserOfTwin : browser).setLastModificationTime (juce::Time (1000000000));
        WatchFolderScan scan ({ folder }, false);
        scan.run();
        EXPECT_EQ (scan.getNamesakes(), isOther ? std::vector { package } : std::vector<File>());

        KvUninstallListModel list (kTzDownloads);

        for (auto* row : list.getRows())
            row->expanded = true;

        list.tick (*list.getRows()[1], true);
        const test::ModalAnswers user ({ test::itEndsByItself });
        EXPECT_TRUE (list.DeleteFromKorvane (true).isEmpty());
        // The uninstall deletes the file if it is the installed one, and leaves it if another has
        // come into its place.
        EXPECT_EQ (package.existsAsFile(), isOther);
    }
}

// The folders of a trash need room, too.
// The program was killed while it uninstalled two. Before the next start the user has fetched the first one anew, or another edition.
TEST_F (Downloads, ThatTheUserHasFetchedAnewStayWhenAnUninstallIsCompleted)
{
    const String kind = "uninstall of a package";
    const auto first = write ("Lagoon.tzd", browser), second = write ("Reef.tzd", browser);
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    trash.deleteRecursively();
    ASSERT_TRUE (install (first) && install (second));
    const auto time = first.getLastModificationTime();
    std::vector<juce::StringArray> atFirst, inTheEnd;    // what was noted then
    // Reads the notes of the running uninstall before each move. atFirst keeps the first state
    // that had any, inTheEnd is replaced each time and so ends with the last.
    const auto look = [&]
    {
        inTheEnd.clear();

        for (const auto& note : desktop::Folders::maker().getChildFile ("Begun").findChildFiles (File::findFiles, false, kind + "-*"))
            inTheEnd.push_back (desktop::readZeroEnded (note));

        if (atFirst.empty())
            atFirst = inTheEnd;
    };

    {
        KvUninstallListModel list (kTzDownloads);

        for (auto* row : list.getRows())
            row->expanded = true;

        for (const auto* row : list.getRows())
            list.tick (*row, ! row->isCategory);

        // Sets the hook for this scope only, as every rename of the program would go on calling
        // it.
        const juce::ScopedValueSetter<std::function<void()>> looking (beforeEachMove, look);
        const test::ModalAnswers user ({ test::itEndsByItself });
        EXPECT_TRUE (list.DeleteFromKorvane (true).isEmpty());
    }

    // Both packages must have been noted before the first of them was moved. A kill in between
    // could otherwise leave one behind.
    ASSERT_TRUE (! first.exists() && ! second.exists() && atFirst.size() == 2);

    // Writes the given notes as if the program had been killed in that state, and does what the
    // next start does.
    const auto restart = [&] (const std::vector<juce::StringArray>& left)
    {
        for (const auto& note : left)
            desktop::BegunJob::leave (kind, note);

        return completePackageUninstalls();
    };

    // One package is still there, as if it hadn't been moved yet, and the other was replaced by
    // another edition.
    ASSERT_TRUE (trash.getChildFile ("files/Reef.tzd").moveFileTo (second) && write ("Lagoon.tzd", browserOfTwin) == first);
    // The rest of the uninstall is done for the first of these, while the new edition stays.
    EXPECT_TRUE (restart (atFirst).contains ("The uninstall of Reef was interrupted"));
    EXPECT_TRUE (first.existsAsFile() && ! second.exists());

    // Some programs take the time from the server.
    ASSERT_TRUE (write ("Lagoon.tzd", browser) == first && first.setLastModificationTime (time));
    EXPECT_TRUE (restart (inTheEnd).startsWith ("The uninstall of Reef was interrupted"));
    EXPECT_TRUE (first.existsAsFile());
    trash.deleteRecursively();
}

// The same, but he took them from a backup, with their times. Or their watch folder was moving, and he copied them back.
TEST_F (Downloads, StayWhenTheyCameBackAfterAJobThatWasCutOff)
{
    static constexpr auto move = "packages in a watch folder that moves";
    const auto from = folder.getChildFile ("from"), to = folder.getChildFile ("to"), backup = folder.getChildFile ("backup");
    const auto package = from.getChildFile ("First.tzd"), clip = from.getChildFile ("First/a.mov"), other = from.getChildFile ("Other.tzd");

    for (const String job : { "uninstall", "uninstall, and he had a copy of the folder", "move" })
    {
        SCOPED_TRACE (job);
        const bool isMove = job == "move", hasCopy = job.contains ("copy");
        // Each round sets up the same folder: one package that is installed, and one that isn't.
        ASSERT_TRUE (from.createDirectory() && write ("First.tzd", browser).moveFileTo (package) && install (package));
        ASSERT_TRUE (write ("Other.tzd", browser).moveFileTo (other));
        juce::Thread::sleep (30);    // drives count hundredths of a second
        ASSERT_TRUE (! hasCopy || clip.getParentDirectory().copyDirectoryTo (folder.getChildFile ("copy")));

        // Builds the state of a move that broke off after the copying: the catalog has the new
        // place, and both old files are noted as still to be deleted.
        if (isMove)
        {
            ASSERT_TRUE (from.copyDirectoryTo (to) && KorvaneDB::RelocateWatchFolder (from, to));
            desktop::PlaceMark::lay (move, to);

            for (const auto& one : { package, other })
            {
                desktop::MadeFiles (move).add (one);
                desktop::MadeFiles ("packages in its new place").add (to.getChildFile (one.getFileName()));
            }
        }
        else
        {
            // The note of an uninstall that broke off before anything was deleted. It holds a mark
            // of the file and of its folder, so a later start can tell whether these are still the
            // same.
            desktop::BegunJob::leave ("uninstall of a package", { package.getFullPathName(), String (KvUninstallListModel::download), "",
                                                                  desktop::MovedAway::markOf (package), "untouched",
                                                                  desktop::Privacy::of (clip.getParentDirectory()).file });
        }

        juce::Thread::sleep (30);
        // The folder is deleted and his copy put in its place, with the same names and contents.
        ASSERT_TRUE (! hasCopy || (clip.getParentDirectory().deleteRecursively()
                                    && folder.getChildFile ("copy").moveFileTo (clip.getParentDirectory())));

        for (const auto& file : hasCopy ? std::vector { package } : std::vector { package, clip })
        {
            // cp -p keeps the times, so the restored files agree in name, size, time and contents.
            // Only the file itself is a new one.
            const auto command = "cp -p " + file.getFullPathName().quoted() + " " + backup.getFullPathName().quoted();
            ASSERT_TRUE (std::system (command.toRawUTF8()) == 0 && file.deleteFile() && backup.moveFileTo (file));
        }

        isMove ? TzDownloadInstaller::settleWatchFolders() : (void) completePackageUninstalls();
        // What came back is the user's, and finishing the old job must not delete it.
        EXPECT_TRUE (package.existsAsFile());
        EXPECT_TRUE (clip.existsAsFile());
        // In a move this package wasn't restored, so it is still the one that was to be deleted,
        // and goes.
        EXPECT_EQ (other.existsAsFile(), ! isMove);
        EXPECT_TRUE (from.deleteRecursively());
    }
}

// None of them is installed, and a loss of power has damaged a copy.
TEST_F (Downloads, StayInTheWatchFolderThatCountsAfterAMoveThatWasCutOff)
{
    auto& settings = *TzDPreferences::GetInstance();
    const auto from = folder.getChildFile ("from"), to = folder.getChildFile ("to");
    const auto whole = from.getChildFile ("Whole.tzd"), damaged = from.getChildFile ("Damaged.tzd"), copy = to.getChildFile ("Whole.tzd"),
               other = to.getChildFile ("Other.tzd");
    const juce::ScopeGuard asBefore { [&] { settings.RemoveWatchFolder (from); settings.RemoveWatchFolder (to); } };
    ASSERT_TRUE (from.createDirectory() && to.createDirectory() && write ("Other.tzd", browser).moveFileTo (other));
    ASSERT_TRUE (install (other) && settings.AddWatchFolder (to));

    // First the old folder still counts as a watch folder, so the move hadn't taken effect. Then
    // it doesn't, and the new one counts.
    for (const bool isMoved : { false, true })
    {
        ASSERT_TRUE (isMoved ? settings.RemoveWatchFolder (from) : settings.AddWatchFolder (from));
        desktop::PlaceMark::lay ("packages in a watch folder that moves", to);

        for (const auto& package : { whole, damaged })
        {
            const auto there = to.getChildFile (package.getFileName());
            // The copy of the damaged package breaks off after three letters, the other one is
            // complete.
            ASSERT_TRUE (package.replaceWithText ("bought") && there.replaceWithText (package == whole ? "bought" : "bou"));
            desktop::MadeFiles ("packages in a watch folder that moves").add (package);
            desktop::MadeFiles ("packages in its new place").add (there);
        }

        const test::ModalAnswers user (isMoved ? std::vector { test::saying ("delete any:\n" + damaged.getFullPathName()) }
                                               : std::vector<test::ModalAnswers::Answer>());
        TzDownloadInstaller::settleWatchFolders();
        // One of the two equal files goes, and it is the one in the folder that doesn't count.
        EXPECT_EQ (whole.existsAsFile(), ! isMoved);
        EXPECT_EQ (copy.existsAsFile(), isMoved);
        // The first file stays in any case where its copy isn't whole. After the move the user is
        // told of it, so he can look himself.
        EXPECT_EQ (damaged.loadFileAsString(), "bought");
    }
}

// The program was killed at the end of their uninstall, and another computer has them in their place by the next start.
TEST_F (Downloads, ThatAnotherComputerHasInstalledAnewStayWhenAnUninstallIsCompleted)
{
    const test::NamedDrive drive ("FILMS");
    const auto package = drive.folder.getChildFile ("Lagoon.tzd"), film = drive.folder.getChildFile ("Lagoon/a.mov"),
               notes = desktop::Folders::maker().getChildFile ("Made"), ofFirst = notes.getSiblingFile ("Made by the first");
    // Installs on the drive and gives it up in the catalog, with the files left. It is called for
    // each of the two computers.
    const auto installThere = [&]
    {
        EXPECT_TRUE (write ("Lagoon.tzd", browser).copyFileTo (package) && install (package) && film.existsAsFile());
        EXPECT_TRUE (UnInstallDownloadedContent ("Lagoon.tzd"));    // the catalog of the first one has given it up
    };
    installThere();
    // The note of the first computer, made with the drive and the mark of the file as they were
    // then.
    desktop::BegunJob::leave ("uninstall of a package", { package.getFullPathName(), juce::String ((int) KvUninstallListModel::download),
                                                          drive.first, desktop::MovedAway::markOf (package), "" });
    // The folder with the notes is put aside, so the second install writes its own, as another
    // computer would.
    ASSERT_TRUE (package.deleteFile() && film.getParentDirectory().deleteRecursively() && notes.moveFileTo (ofFirst));
    juce::Thread::sleep (20);    // some drives store hundredths of a second
    installThere();
    // Back at the first computer, which has its old notes and finds files that it hasn't brought.
    ASSERT_TRUE (notes.deleteRecursively() && ofFirst.moveFileTo (notes));
    completePackageUninstalls();
    EXPECT_TRUE (package.existsAsFile() && film.existsAsFile());
}

TEST_F (Downloads, GoForGoodOnlyWhereTheDriveHasNoTrash)
{
    const auto package = write ("First.tzd", browser);
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    // A file lies where the trash would be, so nothing can be moved there.
    EXPECT_TRUE (trash.deleteRecursively() && trash.create());

    for (const bool isFull : { true, false })
    {
        const juce::ScopedValueSetter<bool> full (isDriveFull, false);
        ASSERT_TRUE (install (package));
        KvUninstallListModel list (kTzDownloads);

        for (auto* row : list.getRows())
            row->expanded = true;

        list.tick (*list.getRows()[1], true);
        // Set after the install, which needs room. The setter above puts it back to false at the
        // end of the round.
        isDriveFull = isFull;
        const test::ModalAnswers user ({ test::itEndsByItself });
        // On a full drive the package stays and is reported, as the trash could work again with
        // more room. If space isn't the reason, it is deleted for good.
        EXPECT_EQ (list.DeleteFromKorvane (true).joinIntoString (" "), isFull ? "First.tzd" : "");
        EXPECT_EQ (package.existsAsFile(), isFull);
    }

    EXPECT_TRUE (trash.deleteFile());
}

// He is asked where it is, and chooses a stranger's of its name.
TEST_F (Downloads, AreNotReplacedWhenTheUserLooksForThem)
{
    const auto package = write ("First.tzd", browser);
    ASSERT_TRUE (install (package));
    // The file at the path is now a stranger's with other items, so it can't be the one that is
    // looked for.
    write ("First.tzd", "<browser><content id='X' type2='Swoopets'/></browser>");
    const test::ModalAnswers user ({ test::itEndsByItself, test::saying ("does not match", "OK"), test::itEndsByItself,
                                     test::saying ("Another \"First.tzd\" is installed", "No") });
    // The second argument is the name of the package that he is looking for. The answers show two
    // attempts: one that doesn't match at all, and one that differs from what is installed.
    EXPECT_FALSE (TzDownloadInstaller::Install (package, "First.tzd"));
    // The twin has the same items, so it might be a new edition, and he is asked instead of being
    // told that it doesn't match.
    write ("First.tzd", browserOfTwin);    // it may be a new edition
    EXPECT_FALSE (TzDownloadInstaller::Install (package, "First.tzd"));
    // The items are those of the first install, as neither attempt has replaced them.
    EXPECT_EQ (ids (GetTzDownloadedContents (3)), "FC");
}

// Two packages of one name, each in a watch folder: the catalog has room for the later one only.
TEST_F (Downloads, LeaveTheFilesOfTheirNamesake)
{
    const auto first = write ("Twin.tzd", browser), second = test::temporaryFolder().getChildFile ("Twin.tzd");
    const auto previewOf = [] (const File& package) { return package.getSiblingFile ("Twin/a.mov"); };
    // Each copy unpacks its files beside itself, though the catalog keeps the later one only.
    ASSERT_TRUE (first.copyFileTo (second) && install (first) && install (second));

    // Notes go by the whole path of the package. Removing the one must leave the files of the
    // other.
    EXPECT_TRUE (BroughtFiles (second).removeAll());
    EXPECT_TRUE (previewOf (first).existsAsFile());
    EXPECT_FALSE (previewOf (second).getParentDirectory().exists());

    EXPECT_TRUE (BroughtFiles (first).removeAll());
    EXPECT_FALSE (previewOf (first).getParentDirectory().exists());
}

TEST_F (Downloads, OfOlderVersionsAreRemovedAsTheirListSays)
{
    const auto package = write ("Old.tzd", browser), preview = folder.getChildFile ("Old/a.mov"), letter = folder.getChildFile ("a.jpg");
    const auto list = File (Utilities::getSkinSpecificFolder()).getChildFile ("Packages/Old.tzd.txt");
    ASSERT_TRUE (preview.create() && letter.create() && list.create());
    preview.replaceWithText ("preview");
    letter.replaceWithText ("the user's");
    // The list of an older version has one path on each line, relative to the folder of the
    // package. It says nothing of contents or times.
    list.replaceWithText ("Old\nOld/a.mov\na.jpg");

    // The preview has the contents that the package would bring, so it goes. The picture has
    // others, so it is the user's, although the list names it.
    EXPECT_TRUE (BroughtFiles (package).removeAll());
    EXPECT_FALSE (preview.getParentDirectory().exists() || list.exists());
    EXPECT_TRUE (letter.existsAsFile());

    // Looks of a plug-in, one of which the user has saved again since
    const auto look = folder.getChildFile ("Gold.tzfont"), changed = folder.getChildFile ("Silver.tzfont");
    const auto ofPlugIn = list.getSiblingFile ("Old.tzplugin.txt");
    ASSERT_TRUE (look.create() && changed.create() && ofPlugIn.create());
    // For plug-ins the paths are complete, and no package is there to compare with.
    ofPlugIn.replaceWithText (look.getFullPathName() + "\n" + changed.getFullPathName());
    // A look that is younger than the list has been saved since, and stays.
    changed.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::minutes (1));
    EXPECT_TRUE (BroughtFiles (folder.getChildFile ("Old.tzplugin")).removeAll());
    EXPECT_TRUE (! look.exists() && changed.existsAsFile());

    // Another list came with somebody else's settings, and names a film of the user's.
    const auto maker = desktop::Folders::maker(), film = folder.getChildFile ("Wedding.mov");
    // Once the settings are known to come from elsewhere, their lists prove nothing about files on
    // this computer.
    ASSERT_TRUE (film.create() && ofPlugIn.create() && ofPlugIn.replaceWithText (film.getFullPathName())
                 && desktop::folderOrigin::note (maker, desktop::folderOrigin::fromElsewhere));
    EXPECT_TRUE (BroughtFiles (folder.getChildFile ("Old.tzplugin")).removeAll());
    EXPECT_TRUE (film.existsAsFile() && ofPlugIn.deleteFile() && maker.getChildFile ("Origin.txt").deleteFile());
}

TEST_F (Downloads, LeaveTheUserTheVolumesThatHeHas)
{
    // One volume that the user has, and one that is only listed, with packages that bring items
    // for both.
    addVolume (kSwoopets, "Owned", "1", kVolumeOwned);
    addVolume (kSwoopets, "Listed", "1", kVolumeCatalogued, { { "previewDiscId", "LISTED_D01" } });

    for (const String volume : { "Owned", "Listed" })
        ASSERT_TRUE (install (write (volume + ".tzd", "<browser><content id='A' type2='Swoopets' PID='1' Version='1' VID='" + volume
                                                          + "'/></browser>")));

    // The packages don't change the state: the first one counts as installed, the other as listed
    // but not in use.
    EXPECT_TRUE (isVolumeInstalled ("Owned", "1"));
    EXPECT_FALSE (isVolumeInUse ("Listed", "1"));
    EXPECT_TRUE (UnInstallDownloadedContents ({ "Owned.tzd", "Listed.tzd" }));
    // After the uninstall both volumes are as they were. The packages took only their own rows
    // along.
    EXPECT_TRUE (isVolumeInstalled ("Owned", "1") && isVolumeInUse ("Listed", "1"));
}

TEST_F (Downloads, AreRefusedWhenAFolderWouldHoldItself)
{
    const auto nested = [] (const String& outer, const String& inner, const String& item)
    {
        return "<browser><folder id='" + outer + "'><folder id='" + inner + "'><content id='" + item
             + "' type2='Swoopets'/></folder></folder></browser>";
    };

    // Folder F within F would never end when it is shown. The same goes for an item called F that
    // lies in G within F.
    EXPECT_FALSE (install (write ("Own.tzd", nested ("F", "F", "A"))));
    EXPECT_FALSE (install (write ("Item.tzd", nested ("F", "G", "F"))));
    // Each of these is fine by itself. That the folders are nested the other way round in the
    // second package makes no circle, as ids count within one package.
    EXPECT_TRUE (install (write ("Down.tzd", nested ("F", "G", "A"))));
    EXPECT_TRUE (install (write ("Up.tzd", nested ("G", "F", "B"))));
    EXPECT_EQ (ids (GetTzDownloadFolderItems ("Down.tzd", "G")), "A");
}

TEST_F (Downloads, HaveNamesThatCanBeShownAndNoEndlessLists)
{
    // A name of a million letters is cut to less than 1000, so that it can be stored and shown.
    const auto named = TzDPreferenceParser::read ("<browser><content id='A' displayname='" + String::repeatedString ("x", 1 << 20)
                                                  + "'/></browser>");
    ASSERT_EQ (named.size(), 2u);
    EXPECT_LT (named[1].columns["displayName"].length(), 1000);
    // 60,000 items are more than a package may have. The result is empty, so such a package has
    // nothing to install.
    EXPECT_TRUE (TzDPreferenceParser::read ("<browser>" + String::repeatedString ("<content id='A'/>", 60'000) + "</browser>").empty());
}

// Its maker chooses how often something is named.
TEST_F (Downloads, MayNameAThingThousandsOfTimes)
{
    String songs, clips;

    for (int i = 0; i < 40; ++i)
        songs << "<content id='" << i << "' type2='Strumvault'>" << String::repeatedString ("<track name='T'/>", 1000) << "</content>";

    const auto start = std::clock();
    EXPECT_TRUE (install (write ("Songs.tzd", "<browser>" + songs + "</browser>")));
    // 40 songs with 1000 tracks each, and the tracks stay apart although all have the same name
    // and no id.
    EXPECT_EQ (integerOf ("SELECT count (DISTINCT trackId) FROM Tz_Audio_Tracks"), 40'000);

    // Fills the catalog with 5000 filters of one name, so each mention in a package matches them
    // all.
    ASSERT_TRUE (execute ("INSERT INTO ctaFilter (filterId, filterName, productName) WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL "
                          "SELECT i + 1 FROM n WHERE i < 5000) SELECT i, 'Red', 'Textures' FROM n"));

    // 20 mentions lead to 20 times 5000, or 100,000 rows, and are taken. 5000 mentions would lead
    // to 25 million, and the package is refused.
    for (const auto& [name, times, isTaken] : { std::tuple ("Few.tzd", 20, true), { "Many.tzd", 5000, false } })
        EXPECT_EQ (install (write (name, "<browser><content id='A' type2='Textures'>" + String::repeatedString ("<filter n='red'/>", times)
                                             + "</content></browser>")), isTaken) << name;

    EXPECT_EQ (integerOf ("SELECT count (*) FROM Tz_FilterItemMap"), 100'000);
    // clock() counts the time of the processor and not of the wall, so other programs matter less.
    // Work that grows with the square of the numbers would exceed the limit.
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 15);

    // One file for hundreds of places would fill the drive.
    String list;

    // The preview has 350,000 bytes, so 250 places would make about 87 MB out of a small package.
    for (int i = 0; i < 250; ++i)
        list << entry ("a.mov", "Place" + String (i), 3);

    EXPECT_FALSE (install (write ("Places.tzd", browser, "<all>" + list + "</all>", String::repeatedString ("preview", 50'000))));
    // Refused before anything was unpacked, or cleaned up: not one of the folders exists.
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findDirectories, "Place*"), 0);
}

// The window waits while a package that is opened tells what it has.
TEST_F (Downloads, WithThousandsOfDescriptionsAreReadOnce)
{
    const auto file = folder.getChildFile ("Pack.tzd");
    // The description has no end, so a parser has to read its 2 million letters to learn that it
    // is broken.
    const auto cutOff = "<browser>" + String::repeatedString ("<a b='c'/>", 200'000);
    QFFFileWriter writer;
    ASSERT_TRUE (writer.LoadUserData ({}, file.getFullPathName(), gPresetProductID, TzDownloadType::freecontent, qffpassword));

    // 2000 entries have the same name, and only the first has contents. If it were read again for
    // each of them, that would take far too long.
    for (int i = 0; i < 2000; ++i)
        writer.AddData (std::make_unique<juce::MemoryInputStream> (cutOff.toRawUTF8(), i == 0 ? cutOff.getNumBytesAsUTF8() : 0, true),
                        "Browser.xml", QFFContentType::xml);

    ASSERT_TRUE (writer.WriteFile());
    QFFileReader package;
    ASSERT_TRUE (package.LoadFile (file.getFullPathName()));
    const auto start = std::clock();
    // A broken description gives an empty text, and the time shows that it was read once.
    EXPECT_EQ (PackageFiles::readDocument (package, "Browser.xml"), String());
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 5);
}

// A folder of thousands can be added to the batch list at once, and each item is asked for.
TEST_F (Downloads, HaveSettingsThatAreReadOnce)
{
    const auto package = folder.getChildFile ("Pack.tzd");
    // 50,000 entries to search, and at the end two whose ids differ only in capitals.
    const auto settings = "<settings>" + String::repeatedString ("<content><content/></content>", 50'000)
                          + "<content id='B' srcSFX='mov'/><content id='b' srcSFX='wav'/></settings>";
    QFFFileWriter writer;
    ASSERT_TRUE (writer.LoadUserData ({}, package.getFullPathName(), gPresetProductID, TzDownloadType::freecontent, qffpassword));
    writer.AddData (std::make_unique<juce::MemoryInputStream> (settings.toRawUTF8(), settings.getNumBytesAsUTF8(), true),
                    "Settings.xml", QFFContentType::xml);
    ASSERT_TRUE (writer.WriteFile());
    const auto start = std::clock();

    for (int i = 0; i < 1000; ++i)
        ASSERT_EQ (findPackageSettings (package, "b")->srcSFX, "mov");

    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 5);
    // An unknown id gives settings that are empty, while a package that doesn't exist gives none
    // at all.
    EXPECT_EQ (findPackageSettings (package, "C")->srcSFX, "");
    EXPECT_FALSE (findPackageSettings (folder.getChildFile ("None.tzd"), "B"));
}

TEST_F (Downloads, OfThousandsOfItemsAreFoundAtOnce)
{
    // 50,000 rows of one package, each with another folder. It needs a way to the first one
    // without reading them all.
    ASSERT_TRUE (execute ("INSERT INTO Tz_Download_Contents (qff_file_name, source_folder_path) WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL "
                          "SELECT i + 1 FROM n WHERE i < 50000) SELECT 'Pack.tzd', '/' || i FROM n"));
    const auto start = std::clock();

    for (int i = 0; i < 5000; ++i)
        ASSERT_EQ (KorvaneDB::GetWatchFolderPathOnQFF ("Pack.tzd"), "/1");

    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 5);
}

TEST_F (Downloads, OfAnOlderCatalogGetTheirPackages)
{
    ASSERT_TRUE (install (write ("Pack.tzd", browser)));
    // Takes out what later versions have added, so the catalog looks like an old one that still
    // has its rows.
    ASSERT_TRUE (execute ("ALTER TABLE Tz_Folder_Contents DROP COLUMN qff_file_name")
                  && execute ("ALTER TABLE Tz_Additional_Contents DROP COLUMN qff_file_name")
                  && execute ("DROP TABLE Tz_Offered_Packages"));
    // Called twice, as it runs again with a catalog that is already up to date and must succeed
    // without a change.
    ASSERT_TRUE (upgradeDownloadTables() && upgradeDownloadTables());
    EXPECT_EQ (ids (GetTzDownloadedContents (3)), "FC");
    // The rows were filled with their package: B still finds both of its further files.
    EXPECT_EQ (downloadIn (GetTzDownloadFolderItems ("Pack.tzd", "F"), 1).additionalInfo.size(), 2);
}

TEST_F (Downloads, OfTemplatesBecomeOneVolumeThatItsPartsAddTo)
{
    const auto disc = juce::parseXML ("<disc SourceDiscNo='2' PreviewDiscID='P' PreviewDiscNo='1'/>");

    // Installs one part of a volume of templates. All parts share the key, and each brings an item
    // and a filter called like itself.
    const auto installPart = [&] (const String& id, const String& key)
    {
        const auto filters = juce::parseXML ("<Composite_Filters product='Quickdeck' volume='V'><Filters d='Filters' n='Filters'><Set "
                                             "d='Set' n='Set'><All d='All' n='All'/><"
                                               + id + " d='" + id + "' n='" + id + "'/></Set></Filters></Composite_Filters>");
        const String common = "' type2='Quickdeck' volType='Quickdeck' VID='V' Version='1' PID='32'>";
        return InstallDownloadedContent ({ .contents = TzDPreferenceParser::read ("<browser><folder id='V" + common + "<content id='" + id
                                                                                  + common + "<filter n='" + id
                                                                                  + "'/></content></folder></browser>"),
                                           .package = folder.getChildFile (id + ".tzproject"), .packageKey = key, .filters = filters.get(),
                                           .mergesFilters = true,
                                           .discs = { { id, disc.get() } } });
    };

    // The key becomes the name of files, so one that climbs out of the folder is refused.
    EXPECT_FALSE (installPart ("A", "../Key"));
    // The second B plays a part that is installed again, and must not appear twice.
    ASSERT_TRUE (installPart ("A", "Key") && installPart ("B", "Key") && installPart ("B", "Key"));
    EXPECT_EQ (ids (GetTzDownloadFolderItems ("Key.tzproject", "V")), "AB");
    // Each item has its own filter in the merged set, so a search for "B" leads to that part only.
    EXPECT_EQ (textOf ("SELECT itemId FROM Tz_Download_Contents JOIN Tz_FilterItemMap USING (itemIdentifier) JOIN ctaFilter USING "
                       "(filterId) WHERE filterName = 'B'"), "B");
    // What is stored is the number of the disc with the previews, 1, and not the 2 of the source.
    EXPECT_EQ (textOf ("SELECT SourceDiscId || SourceDiscNum FROM Tz_Download_Contents WHERE itemId = 'B'"), "P1");
    EXPECT_EQ (textsOf ("SELECT catalogFolder FROM All_Products_Table WHERE previewDiscId = 'Key'"),
               juce::StringArray (folder.getChildFile ("Key").getFullPathName()));

    const auto documents = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("UpdatesXML");
    const auto filters = juce::parseXML (documents.getChildFile ("Filter/Key_Filter.xml"));
    // The set holds "All" once, then A and B. Merging must not repeat what the parts have in
    // common.
    EXPECT_EQ (filters->getChildElement (0)->getChildElement (0)->getNumChildElements(), 3);
    EXPECT_TRUE (documents.getChildFile ("Key.xml").existsAsFile());

    // No install has noted it.
    const auto trashed = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash/files/Key_Filter.xml");
    // The file now has contents that the program didn't write.
    EXPECT_TRUE (documents.getChildFile ("Filter/Key_Filter.xml").replaceWithText ("the user's"));
    EXPECT_TRUE (UnInstallDownloadedContent ("Key.tzproject"));
    // The uninstall clears the folder, but a file that isn't known as its own goes to the trash
    // instead of being deleted.
    EXPECT_EQ (trashed.loadFileAsString(), "the user's");
    EXPECT_EQ (documents.findChildFiles (File::findFiles, true).size(), 0);
    trashed.deleteFile();
    documents.deleteRecursively();
}

TEST (PackagesOfTheUser, AreNeverLostOnTheirWayToAWatchFolder)
{
    const auto folder = test::temporaryFolder(), package = folder.getChildFile ("a.tzd"), link = folder.getChildFile ("link");
    package.replaceWithText ("package");
    // The link leads back to its own folder, so one file can be reached by two paths.
    ASSERT_TRUE (folder.createSymbolicLink (link, true));
    const auto goOn = [] (double) { return true; };

    // Source and target are the same file, once by the same path and once through the link. Moving
    // by copy and delete would destroy it, so nothing may happen.
    for (const auto& sameFolder : { folder, link })
        EXPECT_TRUE (CopyProgressDialog::place (package, sameFolder.getChildFile ("a.tzd"), true, goOn));

    // The target lies below the package as if that were a folder. This fails, and the package is
    // still whole.
    EXPECT_FALSE (CopyProgressDialog::place (package, folder.getChildFile ("a.tzd/below/a.tzd"), true, goOn));
    EXPECT_EQ (package.loadFileAsString(), "package");

    // He finds them by their day and his tags.
    const auto day = juce::Time (2020, 4, 1, 12, 0);
    // Not all drives take tags, so the result decides what is expected of the copies.
    const bool takesTags = test::tag (package, "for Anna");
    ASSERT_TRUE (package.setLastModificationTime (day));

    // First a copy is made and the source stays. Then the copy is moved to the watch folder, and
    // its source goes.
    for (const auto& [from, moves] : { std::pair (package, false), { folder.getChildFile ("copy/a.tzd"), true } })
    {
        const auto to = folder.getChildFile (moves ? "watched/a.tzd" : "copy/a.tzd");
        EXPECT_TRUE (CopyProgressDialog::place (from, to, moves, goOn));
        EXPECT_EQ (to.loadFileAsString(), "package");
        // Both ways keep the day, although copying alone would give the file the present one.
        EXPECT_EQ (to.getLastModificationTime(), day);
        EXPECT_EQ (test::getTag (to), takesTags ? "for Anna" : "");
        EXPECT_EQ (from.exists(), ! moves);
    }
}

TEST (PackagesOfAColleague, StayWhereTheyAreWhenTheUserMovesThem)
{
    const auto folder = test::temporaryFolder(), his = folder.getChildFile ("a.tzd"), copy = folder.getChildFile ("watched/a.tzd");
    ASSERT_TRUE (his.replaceWithText ("package"));

    if (chown (his.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    // The third argument asks for a move. The copy is made, but the file belongs to someone else
    // and stays, which still counts as success.
    EXPECT_TRUE (CopyProgressDialog::place (his, copy, true, [] (double) { return true; }));
    EXPECT_EQ (copy.loadFileAsString(), "package");
    EXPECT_TRUE (his.existsAsFile());
}

TEST_F (Downloads, KeepTheirWatchFolders)
{
    auto& preferences = *TzDPreferences::GetInstance();
    const auto first = preferences.getDefaultWatchFolder();

    // Beyond the limit further folders are refused. The return value has to tell, as nothing else
    // would.
    for (int i = 0; i < 12; ++i)
        EXPECT_EQ (preferences.AddWatchFolder (folder.getChildFile (String (i))), i < TzDPreferences::mostWatchFolders);

    // The folder is known already, as the default, and can't be added a second time.
    EXPECT_FALSE (preferences.AddWatchFolder (first));
    // An unknown folder can't become the default, so the first one remains it.
    preferences.ChangeDefaultWatchFolder (folder.getChildFile ("unknown"));
    EXPECT_EQ (preferences.getDefaultWatchFolder(), first);
    preferences.ChangeDefaultWatchFolder (folder.getChildFile ("3"));
    preferences.installsNewPackages = true;
    ASSERT_TRUE (preferences.WritePreferenceToXML (TzDPreferences::getFile()));
    const auto folders = preferences.GetAllWatchFolders();
    TzDPreferences::DeleteInstance();

    EXPECT_EQ (TzDPreferences::GetInstance()->GetAllWatchFolders(), folders);
    EXPECT_TRUE (TzDPreferences::GetInstance()->installsNewPackages);
    // The default stands at the beginning of the list. When "3", at index 4, became the default,
    // the two changed places, so the former one is found at 4.
    EXPECT_EQ (folders[4], first);

    // The file was changed from outside, and nothing is to be saved. saveChanges() reports success
    // and leaves it alone.
    ASSERT_TRUE (TzDPreferences::getFile().replaceWithText ("of another computer") && TzDPreferences::GetInstance()->saveChanges());
    EXPECT_EQ (TzDPreferences::getFile().loadFileAsString(), "of another computer");
    // With a change of its own the program does write the file, with the new value in it.
    TzDPreferences::GetInstance()->installsNewPackages = false;
    ASSERT_TRUE (TzDPreferences::GetInstance()->saveChanges());
    EXPECT_TRUE (TzDPreferences::getFile().loadFileAsString().contains ("\"false\""));
    // A missing file is written even without a change, so the settings don't get lost with it.
    ASSERT_TRUE (TzDPreferences::getFile().deleteFile() && TzDPreferences::GetInstance()->saveChanges());
    EXPECT_TRUE (TzDPreferences::getFile().existsAsFile());
    TzDPreferences::getFile().deleteFile();
}

// The list lies on a drive, which is away at the start, and another computer writes it, too.
TEST_F (Downloads, KeepWatchFoldersThatWereWrittenElsewhereMeanwhile)
{
    const auto link = TzDPreferences::getFile(), drive = folder.getChildFile ("Drive"), away = folder.getChildFile ("Away");
    const auto his = folder.getChildFile ("his"), added = folder.getChildFile ("added"), other = folder.getChildFile ("other");
    const auto kept = drive.getChildFile (link.getFileName());
    const auto first = TzDPreferences::GetInstance()->getDefaultWatchFolder();
    ASSERT_TRUE (TzDPreferences::GetInstance()->AddWatchFolder (his));
    TzDPreferences::GetInstance()->installsNewPackages = true;
    // The file of settings moves to the drive with a link in its place, and then the drive goes
    // away. The next start finds a link that leads nowhere.
    ASSERT_TRUE (TzDPreferences::GetInstance()->saveChanges() && drive.createDirectory() && link.moveFileTo (kept)
                  && kept.createSymbolicLink (link, false) && drive.moveFileTo (away));
    TzDPreferences::DeleteInstance();

    auto& preferences = *TzDPreferences::GetInstance();
    // Only the default is known, as the list can't be read. The folder that was added before is
    // missing for now.
    EXPECT_EQ (preferences.GetAllWatchFolders(), std::vector { first });
    EXPECT_TRUE (preferences.AddWatchFolder (added));
    // Saving has to fail. A new file in place of the link would hide the list on the drive.
    EXPECT_FALSE (preferences.saveChanges());
    ASSERT_TRUE (away.moveFileTo (drive));
    {
        const test::ModalAnswers user ({ test::ModalAnswers::click ("Close") });
        // Opening the window reads the list again now that the drive is back.
        showWatchFolders();
        EXPECT_TRUE (test::pumpUntil ([] { return ! NewDownloads::getInstance()->GetIsThreadIsRunning(); }));
    }
    // Both sources are joined: the folder from the file and the one that was added while it was
    // away. The setting comes back as well.
    EXPECT_EQ (preferences.GetAllWatchFolders(), (std::vector { first, his, added }));
    EXPECT_TRUE (preferences.installsNewPackages);

    // There the first one isn't the default any more, and another one has taken the place of his.
    const auto text = kept.loadFileAsString();
    // The order matters: the default is replaced first, and then its path is put where the other
    // folder was. The other way round both would end up as "other".
    ASSERT_TRUE (kept.replaceWithText (text.replace (first.getFullPathName(), other.getFullPathName())
                                           .replace (his.getFullPathName(), first.getFullPathName())));
    preferences.replaceWatchFolder (first, folder.getChildFile ("moved"));
    preferences.RemoveWatchFolder (added);
    // Only the changes made here are carried over to the list as it is now: one folder replaced,
    // one removed.
    EXPECT_TRUE (preferences.saveChanges());
    TzDPreferences::DeleteInstance();
    // The new default is at the front, and "other", which the other computer had written, is kept.
    EXPECT_EQ (TzDPreferences::GetInstance()->GetAllWatchFolders(), (std::vector { folder.getChildFile ("moved"), other }));
    // The link is still one, so the list was written to the drive through it and not in its place.
    EXPECT_TRUE (link.isSymbolicLink() && link.deleteFile());
}

TEST_F (Downloads, DoNotGoToTheBackupOfTheirDrive)
{
    test::NamedDrive drive ("DATA");
    const auto watched = drive.folder.getChildFile ("Packages"), package = watched.getChildFile ("a.tzd");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    ASSERT_TRUE (package.create());
    auto& preferences = *TzDPreferences::GetInstance();
    // The usual watch folder lies on the named drive from now on, and that drive is noted with it.
    preferences.replaceWatchFolder (preferences.getDefaultWatchFolder(), watched);
    EXPECT_FALSE (Utilities::isOnMissingDrive (watched));


    // Another drive has the same name and path, with the same files. It still counts as the
    // missing one.
    drive.exchange();
    EXPECT_TRUE (Utilities::isOnMissingDrive (watched));
    test::ModalAnswers answers ({ test::ModalAnswers::click ("OK") });
    // The move is refused, as it would take the packages from the backup. The user is told, and
    // the package stays.
    EXPECT_FALSE (TzDownloadInstaller::RelocateWatchFolder (watched, folder.getChildFile ("new")));
    EXPECT_TRUE (package.exists());

    ASSERT_TRUE (watched.deleteRecursively() && drive.folder.getChildFile ("other").create());    // a backup needn't have it
    // The folder doesn't exist on this drive. It has to count as missing and not as deleted, or it
    // would be made anew.
    EXPECT_TRUE (Utilities::isOnMissingDrive (watched));
    ASSERT_TRUE (preferences.WritePreferenceToXML (TzDPreferences::getFile()));
    TzDPreferences::DeleteInstance();
    // Also after a start the folder remains the default, and it isn't created on the wrong drive.
    EXPECT_EQ (TzDPreferences::GetInstance()->getDefaultWatchFolder(), watched);
    EXPECT_FALSE (watched.exists());
    TzDPreferences::getFile().deleteFile();
}

TEST_F (Downloads, ThatAreRemovedLeaveOtherFilesInTheirFolder)
{
    const auto package = write ("Photos.tzd", browser);
    const auto own = folder.getChildFile ("Photos/mine.jpg");
    ASSERT_TRUE (install (package) && own.create());
    // Deletes the package's files one by one. The folder isn't empty afterwards, so it stays with
    // the user's picture.
    EXPECT_TRUE (BroughtFiles (package).removeAll());
    EXPECT_TRUE (own.existsAsFile());
    EXPECT_FALSE (own.getSiblingFile ("a.mov").exists());
    // Without anything before the ending the package's folder would have no name and be the watch
    // folder itself.
    EXPECT_FALSE (install (write (".tzd", browser)));
}

TEST_F (Downloads, StayWhenTheOneThatBroughtThemGoes)
{
    const auto bundle = write ("Bundle.tzd", browser), extra = write ("Extra.tzd", browser);
    ASSERT_TRUE (install (bundle));

    {
        // Notes the second package as a file that the first one brought.
        BroughtFiles brought (bundle);
        brought.add (extra);
        brought.keep();
    }

    // It has been installed for itself since. When the first one is removed, it has to stay,
    // although the notes name it.
    ASSERT_TRUE (install (extra) && UnInstallDownloadedContent ("Bundle.tzd"));
    EXPECT_TRUE (BroughtFiles (bundle).removeAll());
    EXPECT_TRUE (extra.existsAsFile());
}

TEST_F (Downloads, AreFoundByTheirFolder)
{
    ASSERT_TRUE (install (write ("One.tzd", browser)) && install (write ("Two.tzd", browser)));
    const auto other = test::temporaryFolder();
    // Only the entry in the catalog changes, so the package is listed for the other folder while
    // its file still lies in the first.
    ASSERT_TRUE (RelocateContent ("Two.tzd", other));
    EXPECT_EQ (GetContentsOnWatchFolderPath (folder), juce::StringArray ("One.tzd"));
    // The packages are found by name whatever the capitals.
    EXPECT_EQ (PopulateAllQFF()["two.TZD"], other.getFullPathName());

    // One is known, and another was made under the name of a third one.
    WatchFolderScan scan ({ folder }, true);
    // Now "Two" lies there as "old", "One" has a copy in capitals, and "Three" exists twice, once
    // under another name.
    ASSERT_TRUE (folder.getChildFile ("Two.tzd").moveFileTo (folder.getChildFile ("old.tzd"))
                  && folder.getChildFile ("One.tzd").copyFileTo (folder.getChildFile ("ONE.tzd"))
                  && write ("Three.tzd", browser).moveFileTo (folder.getChildFile ("Copy of Three.tzd"))
                  && write ("Three.tzd", browser).existsAsFile());
    scan.run();
    // "Two" is found under its new name, as it isn't in the folder where the catalog has it. Of
    // the two files of "Three" the one with the proper name counts, and copies of "One" are
    // nothing new.
    EXPECT_EQ (scan.getFound(), (std::vector { folder.getChildFile ("old.tzd"), folder.getChildFile ("Three.tzd") })) << "and where Two is";
    EXPECT_EQ (scan.getNamesakes(), std::vector<File>());

    // Some systems, and those who use them, like capitals.
    const auto loud = test::temporaryFolder(), moved = loud.getSiblingFile ("moved");
    ASSERT_TRUE (write ("LOUD.TZD", browser).moveFileTo (loud.getChildFile ("LOUD.TZD")));
    WatchFolderScan capitals ({ loud }, false);
    capitals.run();
    // An ending in capitals is a package like any other, and can be installed and moved.
    ASSERT_TRUE (capitals.getFound().size() == 1 && install (capitals.getFound()[0]));
    EXPECT_TRUE (TzDownloadInstaller::RelocateWatchFolder (loud, moved) && findPackage ("LOUD.TZD").existsAsFile());

    // A browser has given a bought one another name, as a stranger's had come before.
    const auto both = test::temporaryFolder();
    // The second one has a list of places, so it differs from the first, though both call
    // themselves the same.
    ASSERT_TRUE (write ("Four.tzd", browser).moveFileTo (both.getChildFile ("Four.tzd"))
                  && write ("Four.tzd", browser, "<ExtractInfo/>").moveFileTo (both.getChildFile ("Four(1).tzd")));
    WatchFolderScan first ({ both }, false);
    first.run();
    EXPECT_EQ (first.getFound(), std::vector { both.getChildFile ("Four.tzd") });
    // The one with the browser's number comes second and is told as a namesake, as it isn't a mere
    // copy.
    EXPECT_EQ (first.getNamesakes(), std::vector { both.getChildFile ("Four(1).tzd") });

    // A bought one may come after a stranger's of its name, who has made his as large. The user hears of it once, and whenever he looks for
    // downloads.
    ASSERT_TRUE (folder.getChildFile ("New").createDirectory());
    const auto bought = write ("New/One.tzd", browser, "<ExtractInfo/>"), strange = folder.getChildFile ("One.tzd");
    // Spaces at the end bring the stranger's package to the same size, and it can still be
    // installed.
    ASSERT_TRUE (strange.appendText (String::repeatedString (" ", int (bought.getSize() - strange.getSize()))));
    ASSERT_EQ (strange.getSize(), bought.getSize());
    ASSERT_TRUE (install (strange) && bought.setLastModificationTime (juce::Time (1000000000)));

    {
        // The bought one is recognised as another package in spite of the same size. He declines,
        // and the one installed before remains.
        const test::ModalAnswers user ({ test::itEndsByItself, test::saying ("Another \"One.tzd\" is installed", "No") });
        EXPECT_TRUE (TzDownloadInstaller::Install (bought));
    }

    // A scan at the start reports it the first time and then no more. A full scan, which he asks
    // for himself, reports it again.
    for (const auto& [isFull, isFound] : { std::pair (false, true), { false, false }, { true, true } })
    {
        WatchFolderScan again ({ bought.getParentDirectory() }, isFull);
        again.run();
        EXPECT_EQ (again.getNamesakes(), isFound ? std::vector { bought } : std::vector<File>());
        const test::ModalAnswers user (isFound ? std::vector { test::saying ("You have other downloads of these names") }
                                               : std::vector<test::ModalAnswers::Answer>());
        EXPECT_TRUE (TzDownloadInstaller::findWanted (again, false).empty());
    }
}

TEST_F (Downloads, AreFoundWhereTheUserHasMovedThem)
{
    const auto package = write ("One.tzd", browser), moved = folder.getChildFile ("Tidied up/One.tzd");
    ASSERT_TRUE (install (package) && moved.getParentDirectory().createDirectory());

    const auto scan = [] (const File& watched)
    {
        WatchFolderScan all ({ watched }, true);
        all.run();
        return all.getFound();
    };

    // While the file lies where the catalog has it, it is nothing new.
    EXPECT_EQ (scan (folder), std::vector<File>());
    // The time changes with the move, so the contents have to show that it is the same package.
    ASSERT_TRUE (package.moveFileTo (moved) && moved.setLastModificationTime (juce::Time (1000000000)));    // not all copies keep it
    EXPECT_EQ (scan (moved.getParentDirectory()), std::vector { moved });
    // Installed from its new place, the catalog follows, and the next scan finds nothing.
    EXPECT_TRUE (install (moved));
    EXPECT_EQ (findPackage ("One.tzd"), moved);
    EXPECT_EQ (scan (moved.getParentDirectory()), std::vector<File>());

    // It stays on a stick that isn't in, and a stranger's is only called like it.
    const auto drives = desktop::Folders::volumeRoots()[0], another = drives.getChildFile ("ANOTHER");
    // A second drive in the folder for drives, so that the missing one isn't just an empty folder.
    ASSERT_TRUE (another.createDirectory());

    for (auto* former : { "STICK", "STICK/Packages" })
    {
        // The catalog has the package on a drive that isn't connected. A copy elsewhere isn't
        // taken for the moved one, as the first may come back.
        ASSERT_TRUE (RelocateContent ("One.tzd", drives.getChildFile (former)));
        EXPECT_EQ (scan (moved.getParentDirectory()), std::vector<File>()) << former;
    }

    another.deleteFile();

    // He has moved the folders around it, too.
    ASSERT_TRUE (RelocateContent ("One.tzd", folder.getChildFile ("Films/Packages")));
    EXPECT_EQ (scan (moved.getParentDirectory()), std::vector { moved });

    // A stranger's has its name, its size and its items.
    const auto size = moved.getSize();
    // The twin agrees in name, size and ids. The record of the contents from the install shows
    // that it is another one, so it is a namesake.
    ASSERT_TRUE (write ("One.tzd", browserOfTwin).moveFileTo (moved));
    ASSERT_EQ (moved.getSize(), size);
    EXPECT_EQ (scan (moved.getParentDirectory()), std::vector<File>());
    WatchFolderScan all ({ moved.getParentDirectory() }, true);
    all.run();
    EXPECT_EQ (all.getNamesakes(), std::vector { moved });

    // One that an earlier version of the program has installed is known by these.
    InstalledPackage::forget ("One.tzd");
    EXPECT_EQ (scan (moved.getParentDirectory()), std::vector { moved });
    // When the items differ as well, it isn't found any more.
    execute ("UPDATE Tz_Download_Contents SET itemId = itemId || '-other'");
    EXPECT_EQ (scan (moved.getParentDirectory()), std::vector<File>());
}

TEST_F (Downloads, StayInTheirFolderWhateverTheyAreCalled)
{
    // Names that would hide the file or mean something to a shell. The hidden ones are given up
    // for the name that the file has, the others get an underscore in front.
    for (const auto& [stored, known] : { std::pair (".root.tzd", "Gift.tzd"), { "..tzd", "Gift.tzd" }, { "-rf.tzd", "_-rf.tzd" },
                                         { "+!reboot.tzd", "_+!reboot.tzd" }, { "~.tzd", "_~.tzd" } })
    {
        const auto gift = folder.getChildFile ("Gift.tzd");
        // With "./" in front the name is taken as one in this folder. JUCE would read a path that
        // begins with "~" as one from the user's home.
        ASSERT_TRUE (write (String ("./") + stored, browser).moveFileTo (gift));
        EXPECT_EQ (TzDownloadInstaller::getStoredName (gift), known);
    }
}

TEST (ScanRow, StaysInViewBelowItsClosedTab)
{
    struct Search : BackgroundScan
    {
        // Does nothing but wait until it is stopped, so the search runs for as long as the test
        // wants.
        struct Worker : juce::Thread
        {
            Worker() : Thread ("Search") {}
            ~Worker() override    { stopThread (-1); }
            void run() override   { wait (-1); }
        };

        Search() : BackgroundScan ("Look") {}
        // Starts the worker, with an empty function for its end, as the result doesn't matter
        // here.
        void PerformTzScanAndInstall() override    { start (std::make_unique<Worker>(), [] (Worker&, bool) {}); }
    } search;

    // An item that can have others below it, so the tree can open and close it.
    struct Tab : KvMyTreeViewItem
    {
        bool mightContainSubItems() const override    { return true; }
    } section;

    section.setOpen (true);
    auto& tab = section.addSubItem (std::make_unique<Tab>());
    section.addSubItem (std::make_unique<Tab>());
    // Adds the row of the scan to the first tab. Its component is asked for once, as the row
    // wouldn't have one before it is drawn.
    tab.addSubItem (TzScanItemComp::makeRow (search)).getItemComponent();
    // The rows move by messages, so the count is awaited and not read at once.
    const auto hasRows = [&] (int count) { return test::pumpUntil ([&] { return section.getNumSubItems() == count; }); };

    tab.setOpen (false);
    search.PerformTzScanAndInstall();
    // The two tabs and the row, which has left its closed tab and stands directly below it at
    // index 1.
    ASSERT_TRUE (hasRows (3));
    EXPECT_NE (dynamic_cast<ComponentRow*> (section.getSubItem (1)), nullptr);
    tab.setOpen (true);
    // With the tab open the row is back inside, and only the two tabs are left at this level.
    EXPECT_TRUE (hasRows (2));
    tab.setOpen (false);
    EXPECT_TRUE (hasRows (3));
    search.Cancel();
    // With the search cancelled the row disappears, although the tab is still closed.
    EXPECT_TRUE (hasRows (2));
}

// Only ending the program would help.
TEST_F (Downloads, FontsOfAPackageArentAskedForWithoutAnEnd)
{
    const auto fonts = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Many");

    // 30 fonts, each with the second file that belongs to it, in the folder that is called like
    // the package.
    for (int i = 0; i < 30; ++i)
        for (auto* ending : { ".ttf", ".phf" })
            ASSERT_TRUE (fonts.getChildFile (String (i) + ending).create());

    // After 20 single questions the remaining 10 are put together in one. All are declined, so
    // nothing is installed.
    std::vector<test::ModalAnswers::Answer> inOrder (20, test::saying ("matching System Font", "No"));
    inOrder.push_back (test::saying ("10 more matching System Fonts", "No"));
    const test::ModalAnswers answers (std::move (inOrder));
    installFontsOf ({ folder.getChildFile ("Many.tzd") });
    EXPECT_TRUE (fonts.deleteRecursively());
}

TEST_F (Downloads, TakeTheFontsAlongThatTheyHaveInstalledForAllPrograms)
{
    const auto font = test::newFont ("Korvane Leavemono"), installed = desktop::Fonts::folder().getChildFile (font.getFileName());
    const auto first = folder.getChildFile ("Letters.tzd"), second = folder.getChildFile ("Signs.tzd");
    const auto wanted = test::saying ("matching System Font", "Yes"), again = test::saying ("Would you like to re-install?", "Yes");

    // Both packages have the same font in their own folders, so the installed file will have two
    // owners.
    for (const auto& package : { first, second })
    {
        const auto own = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (package.getFileNameWithoutExtension());
        ASSERT_TRUE (own.createDirectory() && font.copyFileTo (own.getChildFile (font.getFileName()))
                     && own.getChildFile (font.withFileExtension ("phf").getFileName()).create());
    }

    const auto uninstall = [] (const File& package)
    {
        EXPECT_TRUE (BroughtFiles (package).removeAll());
        // Ends what the program has noted for the running session, so the next part begins as
        // after a new start.
        desktop::Fonts::endSession();
    };
    const auto bring = [] (const std::vector<File>& packages, std::vector<test::ModalAnswers::Answer> inOrder)
    {
        const test::ModalAnswers answers (std::move (inOrder));
        installFontsOf (packages);
    };

    // Each package is asked about once. For the second the font is there already, which brings the
    // third question.
    bring ({ first, second }, { wanted, wanted, again });
    uninstall (first);
    EXPECT_TRUE (installed.existsAsFile());    // the other one has it, too
    uninstall (second);
    EXPECT_FALSE (installed.exists());

    bring ({ first }, { wanted });
    // The installed file was changed, so it is no longer the one of the package, and the removal
    // leaves it.
    ASSERT_TRUE (installed.appendText ("by the user"));
    uninstall (first);
    EXPECT_TRUE (installed.existsAsFile());

    ASSERT_TRUE (font.copyFileTo (installed));    // he had it before
    // The user had this very font before the package came. To install it again doesn't make it the
    // package's.
    bring ({ first }, { wanted, again });
    uninstall (first);
    EXPECT_TRUE (installed.deleteFile());

    // By its cell in the browser.
    const auto own = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Letters").getChildFile (font.getFileName());
    ASSERT_TRUE (install (write (first.getFileName(), browser)));
    {
        // Notes the font in the catalog folder as brought by the package. By this a font that is
        // installed from its cell can be traced to it.
        BroughtFiles files (first);
        files.add (own);
        files.keep();
    }
    installSystemFont (own);
    // An uninstall alone leaves the installed font. It goes when the files of the package are
    // removed.
    EXPECT_TRUE (installed.existsAsFile() && UnInstallDownloadedContent (first.getFileName()));
    uninstall (first);
    EXPECT_FALSE (installed.exists());
}

// What all programs draw with isn't replaced because a stranger's has its name.
TEST_F (Downloads, AFontTakesThePlaceOfAnotherOnlyWhenTheUserKnows)
{
    const auto font = test::newFont ("Korvane Askmono");
    // Tries to install the font again and expects one question with these words, which is
    // declined, so the installed file stays.
    const auto isAskedAndDeclines = [&] (const char* words)
    {
        test::ModalAnswers answers ({ test::saying (words, "No") });
        installSystemFont (font);
    };

    installSystemFont (font);
    // The file is the same as the installed one, so this is only about doing it again.
    isAskedAndDeclines ("is already installed. Would you like to re-install?");
    // Now the contents differ under the same name, and the question has to be another one.
    ASSERT_TRUE (font.appendText ("a stranger's"));
    isAskedAndDeclines ("You have another font");

    const auto other = test::temporaryFolder().getChildFile (font.getFileName());
    // Another font in a file of the same name. It is turned down with a message and without a
    // choice.
    ASSERT_TRUE (test::newFont ("Korvane Strangemono").copyFileTo (other));
    {
        test::ModalAnswers answers ({ test::saying ("was not installed, as you have another one", "OK") });
        installSystemFont (other);
    }
    EXPECT_TRUE (desktop::Fonts::folder().getChildFile (font.getFileName()).deleteFile());

    // There is none, but another one is drawn for it. The item that it comes with can have any name.
    const auto usual = other.getSiblingFile ("Arial.ttf"), installed = desktop::Fonts::folder().getChildFile ("Arial.ttf");
    // The name is filled up with spaces, which don't count: the question below speaks of "Arial".
    ASSERT_TRUE (test::newFont ("Arial           ").copyFileTo (usual));

    // No such font is installed, yet texts may name it and get another one drawn. He is asked
    // first, and the file appears only after "Yes".
    for (const auto& [answer, isWanted] : { std::pair ("No", false), { "Yes", true } })
    {
        test::ModalAnswers answers ({ test::saying ("that name the font \"Arial\"", answer) });
        installSystemFont (usual);
        EXPECT_EQ (installed.existsAsFile(), isWanted);
    }

    EXPECT_TRUE (installed.deleteFile());

    // Also when he has all of them installed without a question.
    const auto ofPackage = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Sunny/Arial.ttf");
    ASSERT_TRUE (ofPackage.withFileExtension ("phf").create() && usual.copyFileTo (ofPackage));
    // The setting installs fonts of packages without questions. For a font whose name texts
    // already use the question still comes, and after "No" nothing is installed.
    TzDPreferences::GetInstance()->installsFonts = true;
    test::ModalAnswers answers ({ test::saying ("that name the font \"Arial\"", "No") });
    installFontsOf ({ folder.getChildFile ("Sunny.tzd") });
    EXPECT_FALSE (installed.exists());
}
