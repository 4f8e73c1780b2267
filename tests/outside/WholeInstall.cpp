/*
 * Turns bytes into an install, carries it out with the program's own installers, and has the
 * user's home checked between the steps. The bytes hold a kind and named files; the first letter
 * of the kind chooses whether they become a disc, a catalog or a package, and which installer gets
 * it. What was installed is then uninstalled again, as far as the program lists or knows it. The
 * home has to be recorded before any of this, and goThrough() sees to that. The samples are made
 * from demo discs and packages in the same form, so that parse() can read them.
 */
#include <outside/WholeInstall.h>
#include <fuzz/Inputs.h>
#include <korvane3/addons/PlugInInstallThread.h>
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/catalog/migrate/VolumeMigration.h>
#include <korvane3/catalog/packages/PackageDescription.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/catalog/patches/PatchUnpacking.h>
#include <korvane3/catalog/restore/ForgottenVolumes.h>
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <kit/ProgramFolders.h>

using juce::File;
using juce::String;

// Parts the kind, the names and the contents, so none of them can hold a zero byte: what follows
// one is read as the next part.
static constexpr char end = '\0';

//---- As bytes, and as files

WholeInstall WholeInstall::parse (const Bytes& bytes)
{
    WholeInstall install;
    std::istringstream in (bytes);
    std::getline (in, install.kind, end);

    // Names and contents take turns: d, 0, a.xml, 0, text is the kind d with one file. After 100
    // files the rest is dropped.
    for (Bytes name, contents; std::getline (in, name, end) && install.files.size() < 100;)
    {
        std::getline (in, contents, end);
        install.files.emplace_back (name, contents);
    }

    return install;
}

Bytes WholeInstall::joined() const
{
    auto bytes = kind;

    for (const auto& [name, contents] : files)
        bytes += end + name + end + contents;

    return bytes;
}

static void replaceAll (Bytes& text, const Bytes& from, const Bytes& to)
{
    // Goes on behind what was put in, so a text that contains the one it replaces, as abcabc for
    // abc, isn't replaced again and again.
    for (auto at = text.find (from); at != Bytes::npos; at = text.find (from, at + to.size()))
        text.replace (at, from.size(), to);
}

void WholeInstall::renameEverywhere (const Bytes& from, const Bytes& to)
{
    // An empty text would be found without end, and a single letter could change the first one of
    // the kind, and with it the installer.
    if (from.size() < 3)
        return;

    replaceAll (kind, from, to);

    for (auto& [name, contents] : files)
    {
        replaceAll (name, from, to);
        replaceAll (contents, from, to);
    }
}

// As KvApplyPatch writes it, which takes no harmful name.
static Bytes inPatch (const Bytes& name, const Bytes& contents)
{
    // The name has 255 bytes after the tag of 4, the question mark included: a.ttf is filled up
    // with 249 zeros, and a name of more than 254 bytes is cut.
    Bytes chunk = "QDF ?" + name;
    chunk.resize (4 + 255);
    // Little-endian, in 8 bytes, so the contents start at 4 + 255 + 8 = 267.
    const auto length = juce::ByteOrder::swapIfBigEndian ((juce::uint64) contents.size());
    return chunk.append (reinterpret_cast<const char*> (&length), sizeof (length)) + contents;
}

// The files, with archives in place of what they hold.
static std::vector<std::pair<Bytes, Bytes>> packed (const WholeInstall& install)
{
    std::vector<std::pair<Bytes, Bytes>> files;
    std::map<Bytes, juce::ZipFile::Builder> archives;
    std::map<Bytes, Bytes> patches;

    // The first mark counts: a.zip!b/c.xml puts b/c.xml into a.zip, and x.pth!y adds a chunk for y
    // to x.pth. What follows the mark isn't checked here, so it may lead out of a folder. The
    // fixed time keeps the clock out of the archives.
    for (const auto& [name, contents] : install.files)
        if (const auto mark = name.find ('!'); mark != Bytes::npos && name.substr (0, mark).ends_with (".pth"))
            patches[name.substr (0, mark)] += inPatch (name.substr (mark + 1), contents);
        else if (mark != Bytes::npos)
            archives[name.substr (0, mark)].addEntry (new juce::MemoryInputStream (contents.data(), contents.size(), true), 5,
                                                      String::fromUTF8 (name.data() + mark + 1), juce::Time());
        else
            files.emplace_back (name, contents);

    for (auto& [name, archive] : archives)
    {
        juce::MemoryOutputStream out;
        archive.writeToStream (out, nullptr);
        files.emplace_back (name, bytesOf (out));
    }

    for (const auto& [name, chunks] : patches)
        files.emplace_back (name, deflated (chunks));

    return files;
}

static File writeDisc (const WholeInstall& install, const File& folder)
{
    // The kind without its letter names the disc; a letter alone gives the folder itself. Without
    // the ./ a name that begins with a slash would count as a full path.
    const auto disc = folder.getChildFile ("./" + String::fromUTF8 (install.kind.data() + 1));

    // Names that lead out of the disc are left out, so that a change in the home is the program's
    // doing and not the test's.
    for (const auto& [name, contents] : packed (install))
        if (const auto file = File (disc.getFullPathName() + "/" + String::fromUTF8 (name.c_str())); file.isAChildOf (disc))
            asFile (contents, file);

    return disc;
}

static File writePackage (const WholeInstall& install, const File& folder, const char* extension)
{
    const auto name = String::fromUTF8 (install.kind.data() + 1).replaceCharacter ('/', '-');
    const auto file = folder.getChildFile ("./" + (name.isNotEmpty() ? name : String ("New")) + extension);
    std::vector<ContainerEntry> entries;
    const auto files = packed (install);

    // The first character is the type of the contents: 4ExtractInfo.xml has type 4 and the name
    // ExtractInfo.xml. A single character would leave no name, and is passed over.
    for (const auto& [name, contents] : files)
        if (name.size() > 1)
            entries.push_back ({ name.c_str() + 1, (QFFContentType) (name[0] - '0'), contents });

    return asContainer (entries, file);
}

static bool isPackage (const std::pair<Bytes, Bytes>& file)    { return file.first.ends_with (".tzproject"); }

// It says of itself what each package in it says, too.
static File writeCollection (const WholeInstall& install, const File& folder)
{
    // One package is made of the files that aren't packages, and its bytes then replace those of
    // each package in the collection. Besides these, the collection keeps just the XML files.
    auto member = install, collection = install;
    std::erase_if (member.files, isPackage);
    const auto package = bytesOf (writePackage (member, folder, ".tzproject"));
    std::erase_if (collection.files, [] (auto& file) { return ! isPackage (file) && ! file.first.ends_with (".xml"); });

    for (auto& file : collection.files)
        if (isPackage (file))
            file.second = package;

    return writePackage (collection, folder, ".tzprojects");
}

//---- What the program does with them

static bool run (CatalogManagerData& job, InstallJobKind kind)
{
    job.jobKind = kind;
    CatalogThread installer;
    installer.populateDataList ({ &job });
    // Called directly and not started as a thread, so it is over when completed is read.
    installer.run();
    return job.completed;
}

// Into the user's own folder, where the install is given up; then into the usual one, from where it moves and is uninstalled.
static bool installVolume (const File& disc, const UsersHome& home)
{
    const auto found = KvAutomaticInstall::InstallFromDownldCnts (disc);
    const auto usual = Utilities::getDefaultKorvane3CatalogPath();

    if (! found || found->inCatalog)    // the user is asked first
        return false;

    auto job = PopulateCatalogManagerData (*found, UsersHome::videos().getFullPathName());
    run (job, job.jobKind);
    home.expectUnharmed ("After an install");
    AbortInstallation (job);
    home.expectUnharmed ("After an install was given up");

    job = PopulateCatalogManagerData (*found, usual);
    const bool isInstalled = run (job, job.jobKind);
    home.expectUnharmed ("After an install in the usual place");

    if (! isInstalled)
        return false;

    // For a move the path is the goal; until then the volume lies in the usual place. The
    // uninstall follows whether or not the move is completed.
    job.installPath = UsersHome::videos().getFullPathName();
    run (job, kJobMove);
    home.expectUnharmed ("After a move");
    giveUpProduct (job.productRecord.volumeName, job.productRecord.version, true);
    home.expectUnharmed ("After an uninstall");
    return true;
}

// A catalog on a stick is taken over, and searched for volumes that the program has forgotten. The volume's folder has a link, too.
static bool takeOverCatalog (const File& catalog, const UsersHome& home)
{
    // The links lead to .config, where the user has a file of his own: copying or deleting through
    // one would show in the next check. They have to exist before the survey looks.
    for (const auto& folder : catalog.findChildFiles (File::findDirectories, false))
        UsersHome::get().getChildFile (".config").createSymbolicLink (folder.getChildFile ("Extras"), true);

    TzThreadWithProgressWindow window;
    MigrateInfoThread survey ({ kMigrateFromFolder, catalog.getFullPathName() }, window);
    survey.run();
    home.expectUnharmed ("After a look at a catalog");

    const auto giveUp = [&]
    {
        for (const auto& volume : survey.found)
            giveUpProduct (volume.volumeName, volume.version, true);

        home.expectUnharmed ("After an uninstall");
    };

    MigrateThread migration (survey.found, UsersHome::videos(), window);
    migration.run();
    home.expectUnharmed ("After the catalog was taken over");
    giveUp();
    // Comes after the first uninstall, and what it restores is given up by the same list from the
    // survey.
    NewCatalogThread (catalog).run();
    home.expectUnharmed ("After volumes were restored");
    giveUp();
    return migration.migrated > 0;
}

static bool installSongs (const File& package, const UsersHome& home)
{
    TzFontPatch unpacking (TzFontPatch::eContainerPackage, package);
    unpacking.run();
    home.expectUnharmed ("After unpacking");
    const auto disc = unpacking.GetDecrpytedOutputFolderpath();
    // Without a folder to install from, the result is false. The work folder has to stay until the
    // install has read what was unpacked.
    const bool isInstalled = disc != File() && installVolume (disc, home);
    unpacking.removeWorkFolder();
    return isInstalled;
}

// As in the window for it, with the files.
static void uninstall (ProductTypes kind, const String& package)
{
    KvUninstallListModel list (kind);

    for (auto* row : list.getRows())
        row->expanded = true;

    for (const auto* row : list.getRows())
        if (! row->isCategory && row->getPackageName() == package)
            list.tick (*row, true);

    // Asked before the deletion, which may change the list. If nothing is ticked, nothing is
    // deleted, and the message says "can't be" instead of "isn't".
    const bool isListed = ! list.getTicked().empty();

    if (! isListed || ! (kind == kPlugIns ? list.DeletePlugIns() : list.DeleteFromKorvane (true)).isEmpty())
        throw std::runtime_error ((package + (isListed ? " isn't uninstalled" : " can't be uninstalled")).toStdString());
}

static bool installAddOn (const File& file, const File& place, const UsersHome& home)
{
    const AddOnPackage package (file);
    PlugInInstallThread installer (package, { place });

    // Otherwise no thread runs, the loop ends at once, and the checks show whether reading the
    // package alone did harm.
    if (package.isSound)
        installer.startThread();

    // The installer may wait for a disc, or for the message thread, which is this one. Each round
    // answers the first and serves the second for a millisecond; without that the loop might not
    // end.
    while (installer.isThreadRunning())
    {
        if (installer.getDiscRequest().isNotEmpty())
            installer.answer (PlugInInstallThread::skipped);

        juce::MessageManager::getInstance()->runDispatchLoopUntil (1);
    }

    home.expectUnharmed ("After an install");

    // Templates that the package doesn't describe aren't in the catalog: the user has their folder.
    const bool isListed = ! package.isTemplate
                           || ! TzDPreferenceParser::read (PackageFiles::readDocument (package.reader, "Browser.xml")).empty();

    // uninstall() throws if it can't find the name, so just what is listed gets there. Templates
    // go by the name of their folder, plug-ins by the one in their record.
    if (installer.hasInstalled() && isListed)
        uninstall (package.isTemplate ? package.line : kPlugIns,
                   package.isTemplate ? package.getFolderName().text() + ".tzproject" : package.record.getPackageName());

    home.expectUnharmed ("After an uninstall");
    return installer.hasInstalled();
}

static bool installTemplates (const File& package, const UsersHome& home)
{
    const bool isInstalled = installAddOn (package, UsersHome::videos(), home);
    // The install stands before the ||, which would skip it if the one into Videos had succeeded.
    return installAddOn (package, File (Utilities::getDefaultKorvane3CatalogPath()), home) || isInstalled;
}

static bool installDownload (const File& package, const UsersHome& home)
{
    TzDownloadInstallerThread installer ({ package });
    installer.run();
    home.expectUnharmed ("After an install");

    // The package lies in the watch folder, which read() leaves out, so no check would notice if
    // it stayed.
    if (installer.getInstalled().empty())
        return package.deleteFile(), false;

    uninstall (kTzDownloads, installer.getInstalled()[0].getFileName());
    home.expectUnharmed ("After an uninstall");
    return true;
}

static bool install (const WholeInstall& wanted, const File& folder, const UsersHome& home)
{
    const auto watched = TzDPreferences::GetInstance()->getDefaultWatchFolder();
    const auto package = [&] (const char* extension) { return writePackage (wanted, folder, extension); };

    // An empty kind ends in default, so the functions that write a disc or package can skip the
    // first letter without asking.
    switch (wanted.kind.empty() ? 0 : wanted.kind[0])
    {
        case 'f':
        case 'l':
        case 'd':    return installVolume (writeDisc (wanted, folder), home);
        case 'c':    return takeOverCatalog (writeDisc (wanted, folder), home);
        case 'm':    return installSongs (package (".tzmusic"), home);
        case 't':    return installTemplates (package (".tzproject"), home);
        case 'k':    return installTemplates (writeCollection (wanted, folder), home);
        case 'p':    return installAddOn (package (".tzplugin"), {}, home);
        case 'w':    return installDownload (writePackage (wanted, watched, ".tzd"), home);
        default:     return false;
    }
}

bool WholeInstall::goThrough (const File& folder) const
{
    const auto wasIn = File::getCurrentWorkingDirectory();
    const UsersHome home;
    UsersHome::get().setAsCurrentWorkingDirectory();    // where a menu starts the program
    const bool isInstalled = install (*this, folder, home);
    home.expectUnharmed ("In the end");
    // Waits for the last check, and clears the way for the next install: a new UsersHome would
    // record the leftovers as the user's.
    home.tidy();
    wasIn.setAsCurrentWorkingDirectory();
    return isInstalled;
}

//---- Samples

static Bytes withoutMedia (const Bytes& contents, const String& name)
{
    // A zero byte would part the contents in two, so an XML text ends at the first. Other files
    // get a short word in place of their contents, which keeps the samples small.
    return name.endsWithIgnoreCase (".xml") ? contents.substr (0, contents.find (end)) : Bytes ("media");
}

static Bytes sampleDisc (const File& disc, const Bytes& kind, const Bytes& before)
{
    WholeInstall install { kind, {} };
    const auto id = disc.getFileName();

    // Takes the first 12 files, and after these just XML files. The id of the demo is replaced in
    // names and texts alike, so that both agree with the kind.
    for (const auto& file : disc.findChildFiles (File::findFiles, true))
        if (install.files.size() < 12 || file.hasFileExtension ("xml"))
            install.files.emplace_back (before + file.getRelativePathFrom (disc).replace (id, idOfSampleDisc.c_str()).toStdString(),
                                        String::fromUTF8 (withoutMedia (bytesOf (file), file.getFileName()).c_str())
                                            .replace (id, idOfSampleDisc.c_str()).replace (" Demo", " New").toStdString());

    install.files.emplace_back (before + "Korvane3/productCatalog.sql", "DROP TABLE All_Products_Table;");    // run in the wrong folder
    return install.joined();
}

// A file for each place to which a download may send one.
static void sendEverywhere (WholeInstall& download)
{
    Bytes list = "<ExtractInfo>";

    // Each place gets a file and an entry for it: place 3 gives New 3.mov, stored with its type 2
    // in front.
    for (const auto* place : { "0", "1", "2", "3", "4", "5", "6" })
    {
        list += "<File Name='New " + Bytes (place) + ".mov' type='2' destLocation='" + place + "' volumeName=''/>";
        download.files.emplace_back ("2New " + Bytes (place) + ".mov", "a stranger's");
    }

    std::erase_if (download.files, [] (auto& file) { return file.first.ends_with ("ExtractInfo.xml"); });
    download.files.emplace_back ("4ExtractInfo.xml", list + "</ExtractInfo>");
}

static Bytes samplePackage (const File& file, const char* kind)
{
    WholeInstall install { kind, {} };
    QFFileReader reader;
    reader.LoadFile (file.getFullPathName());

    for (const auto& entry : reader.getContentDescription())
        if (install.files.size() < 12 || entry.contentType == QFFContentType::xml)
        {
            const auto name = entry.name.fromLastOccurrenceOf ("\\", false, false);
            const auto contents = entry.contentType == QFFContentType::xml ? documentIn (file, name.toRawUTF8()) : Bytes ("media");
            install.files.emplace_back (char ('0' + (int) entry.contentType) + entry.name.toStdString(), withoutMedia (contents, name));
        }

    if (install.kind == "w")
        sendEverywhere (install);

    return install.joined();
}

std::vector<Bytes> sampleInstalls (const File&)
{
    std::vector<Bytes> installs;

    for (auto* id : { "DEMO_SWP_D01", "DEMO_TXT_D01", "DEMO_UMB_D01", "DEMO_LHM_D01" })
        if (const auto disc = getDemoDiscs().getChildFile (id); disc.isDirectory())
            installs.push_back (sampleDisc (disc, "d" + idOfSampleDisc, ""));

    for (const auto& [kind, id] : { std::pair ("l", "DEMO_CVN_D01"), { "f", "DEMO_TZF_D01" } })
        if (const auto disc = getDemoDiscs().getChildFile (id); disc.isDirectory())
            installs.push_back (sampleDisc (disc, kind + idOfSampleDisc, ""));

    // The prefix puts the disc into an archive: 1X.zip!X/a.xml becomes X/a.xml in X.zip, which has
    // type 1 in the package.
    if (! installs.empty())
        installs.push_back (sampleDisc (getDemoDiscs().getChildFile ("DEMO_SWP_D01"), "m",
                                       "1" + idOfSampleDisc + ".zip!" + idOfSampleDisc + "/"));

    if (! installs.empty())
    {
        auto catalog = WholeInstall::parse (installs[0]);
        catalog.kind = "ccatalog";

        // Keeps just the last part of a name. XML files go to UpdatesXML and the others to the
        // volume's folder, so Korvane3/a.xml becomes UpdatesXML/a.xml.
        for (auto& [name, contents] : catalog.files)
            name = (name.ends_with (".xml") ? "UpdatesXML/" : idOfSampleDisc + "/") + name.substr (name.rfind ('/') + 1);

        installs.push_back (catalog.joined());
    }

    for (auto& [pattern, kind] : { std::pair ("*.tzproject", "t"), { "*.tzplugin", "p" }, { "*.tzd", "w" } })
        for (const auto& file : demoFiles (pattern))
            installs.push_back (samplePackage (file, kind));

    if (const auto templates = std::find_if (installs.begin(), installs.end(), [] (auto& bytes) { return bytes[0] == 't'; });
        templates != installs.end())
    {
        auto collection = WholeInstall::parse (*templates);
        collection.kind = "k";
        // Left empty, since writeCollection() puts the bytes of the package here that it makes of
        // the other files.
        collection.files.emplace_back ("1New.tzproject", "");
        installs.push_back (collection.joined());
    }

    return installs;
}
