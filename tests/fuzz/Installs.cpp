#include <fuzz/Installs.h>
#include <fuzz/Inputs.h>
#include <korvane3/addons/PlugInInstallThread.h>
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/AutomaticInstall.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/patches/PatchUnpacking.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Folders.h>
#include <iostream>
#include <random>
#include <unistd.h>

using juce::File;
using juce::String;

//---- An install as bytes: what it is, then name and contents of each file, with zero bytes between them. "A.zip!b/c" is the file b/c
//---- in that archive. Names in containers begin with the number of their type.

namespace
{
    constexpr char end = '\0';

    struct Install
    {
        Bytes kind;
        std::vector<std::pair<Bytes, Bytes>> files;
    };

    Install parse (const Bytes& bytes)
    {
        Install install;
        std::istringstream in (bytes);
        std::getline (in, install.kind, end);

        for (Bytes name, contents; std::getline (in, name, end) && install.files.size() < 100;)
        {
            std::getline (in, contents, end);
            install.files.emplace_back (name, contents);
        }

        return install;
    }

    Bytes joined (const Install& install)
    {
        auto bytes = install.kind;

        for (const auto& [name, contents] : install.files)
            bytes += end + name + end + contents;

        return bytes;
    }

    // The files, with archives in place of what they hold.
    std::vector<std::pair<Bytes, Bytes>> packed (const Install& install)
    {
        std::vector<std::pair<Bytes, Bytes>> files;
        std::map<Bytes, juce::ZipFile::Builder> archives;

        for (const auto& [name, contents] : install.files)
            if (const auto mark = name.find ('!'); mark != Bytes::npos)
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

        return files;
    }

    File writeDisc (const Install& install, const File& folder)
    {
        const auto disc = folder.getChildFile ("./" + String::fromUTF8 (install.kind.data() + 1));

        for (const auto& [name, contents] : packed (install))
            if (const auto file = File (disc.getFullPathName() + "/" + String::fromUTF8 (name.c_str())); file.isAChildOf (disc))
                asFile (contents, file);

        return disc;
    }

    File writePackage (const Install& install, const File& file)
    {
        std::vector<ContainerEntry> entries;
        const auto files = packed (install);

        for (const auto& [name, contents] : files)
            if (name.size() > 1)
                entries.push_back ({ name.c_str() + 1, (QFFContentType) (name[0] - '0'), contents });

        return asContainer (entries, file);
    }
}

//---- The user's home

static File home()    { return File (std::getenv ("HOME")); }

// Where a volume goes if the user wishes so, beside his own films.
static File videos()    { return home().getChildFile ("Videos"); }

static void writeFilesOfUser()
{
    for (auto* name : { "thesis.odt", "Holiday/film.mov", "Videos/Holiday/film.mov", "Documents/Holiday/letter.odt", ".bashrc",
                        ".config/autostart/clock.desktop", ".ssh/id_rsa" })
        if (const auto file = home().getChildFile (name); ! file.exists())
            asFile ("the user's " + Bytes (name), file);
}

using Contents = std::map<String, Bytes>;

static void addFiles (const File& folder, const std::set<File>& left, Contents& contents)
{
    for (const auto& file : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
        if (! left.contains (file))
        {
            contents[file.getFullPathName()] = file.isDirectory() ? "" : bytesOf (file);

            if (file.isDirectory() && ! file.isSymbolicLink())
                addFiles (file, left, contents);
        }
}

// All but what is the program's.
static Contents filesOfUser()
{
    const auto data = home().getChildFile (".local/share");
    Contents contents;
    addFiles (home(), { home().getChildFile (".cache"), home().getChildFile (".config/Tessary"), data.getChildFile ("Tessary"),
                        data.getChildFile ("fonts"), File (Utilities::getDefaultKorvane3CatalogPath()),
                        File (Utilities::getProductSpecificFolder()), TzDPreferences::GetInstance()->getDefaultWatchFolder() }, contents);
    return contents;
}

static void compare (const Contents& before, const char* when)
{
    const auto after = filesOfUser();
    const auto harmed = std::find_if (before.begin(), before.end(), [&] (auto& file)
    {
        const auto found = after.find (file.first);
        return found == after.end() || found->second != file.second;
    });
    const auto added = std::find_if (after.begin(), after.end(), [&] (auto& file)
    {
        return ! before.contains (file.first) && ! file.first.startsWith (videos().getFullPathName() + "/");
    });

    if (harmed == before.end() && added == after.end())
        return;

    std::cerr << when << ", this has changed: " << (harmed != before.end() ? harmed->first : added->first) << std::endl;
    std::abort();
}

//---- Installing

static bool installVolume (const File& disc, const Contents& before)
{
    const auto found = KvAutomaticInstall::InstallFromDownldCnts (disc);

    if (! found)
        return false;

    auto job = PopulateCatalogManagerData (*found, videos().getFullPathName());
    CatalogThread installer;
    installer.populateDataList ({ &job });
    installer.run();
    compare (before, "After an install");

    if (job.completed)
        giveUpProduct (job.productRecord.volumeName, job.productRecord.version, true);

    return job.completed;
}

static bool installSongs (const File& package, const Contents& before)
{
    TzFontPatch unpacking (TzFontPatch::eContainerPackage, package);
    unpacking.run();
    compare (before, "After unpacking");
    const auto disc = unpacking.GetDecrpytedOutputFolderpath();
    const bool isInstalled = disc != File() && installVolume (disc, before);
    unpacking.removeWorkFolder();
    return isInstalled;
}

static bool installAddOn (const File& file, const Contents& before)
{
    const AddOnPackage package (file);
    PlugInInstallThread installer (package, { videos() });

    if (package.isSound)
        installer.startThread();

    while (installer.isThreadRunning())
    {
        if (installer.getDiscRequest().isNotEmpty())
            installer.answer (PlugInInstallThread::skipped);

        juce::MessageManager::getInstance()->runDispatchLoopUntil (1);
    }

    compare (before, "After an install");

    if (installer.hasInstalled() && ! package.isTemplate)
        PlugInInfoDB::UnInstallPlugIn (package.record);
    else if (installer.hasInstalled())
        KorvaneDB::UnInstallDownloadedContent (package.getStem() + ".tzproject");

    return installer.hasInstalled();
}

static bool installDownload (const File& package)
{
    TzDownloadInstallerThread installer ({ package });
    installer.run();
    BroughtFiles (package).removeAll();
    return ! installer.getInstalled().empty() && KorvaneDB::UnInstallDownloadedContent (package.getFileName());
}

static bool install (const Install& wanted, const File& folder, const Contents& before)
{
    const auto watched = TzDPreferences::GetInstance()->getDefaultWatchFolder();
    const auto package = [&] (const char* name) { return writePackage (wanted, folder.getChildFile (name)); };

    switch (wanted.kind.empty() ? 0 : wanted.kind[0])
    {
        case 'd':    return installVolume (writeDisc (wanted, folder), before);
        case 'm':    return installSongs (package ("New.tzmusic"), before);
        case 't':    return installAddOn (package ("New.tzproject"), before);
        case 'p':    return installAddOn (package ("New.tzplugin"), before);
        case 'w':    return installDownload (writePackage (wanted, watched.getChildFile ("New.tzd")));
        default:     return false;
    }
}

bool readInstall (const Bytes& bytes, const File& folder)
{
    const auto wasIn = File::getCurrentWorkingDirectory();
    writeFilesOfUser();
    home().setAsCurrentWorkingDirectory();    // where a menu starts the program
    const auto before = filesOfUser();
    const bool isInstalled = install (parse (bytes), folder, before);
    compare (before, "In the end");

    for (const auto& left : videos().findChildFiles (File::findFilesAndDirectories, false))
        if (left.getFileName() != "Holiday")
            left.deleteRecursively (false);

    wasIn.setAsCurrentWorkingDirectory();
    return isInstalled;
}

//---- Samples: the demo content, with a few letters in place of its media

static const Bytes idOfDisc = "NEW_D01";

static Bytes withoutMedia (const Bytes& contents, const String& name)
{
    return name.endsWithIgnoreCase (".xml") ? contents.substr (0, contents.find (end)) : Bytes ("media");
}

static Bytes sampleDisc (const File& disc, const Bytes& kind, const Bytes& before)
{
    Install install { kind, {} };
    const auto id = disc.getFileName();

    for (const auto& file : disc.findChildFiles (File::findFiles, true))
        if (install.files.size() < 12 || file.hasFileExtension ("xml"))
            install.files.emplace_back (before + file.getRelativePathFrom (disc).replace (id, idOfDisc.c_str()).toStdString(),
                                        String::fromUTF8 (withoutMedia (bytesOf (file), file.getFileName()).c_str())
                                            .replace (id, idOfDisc.c_str()).replace (" Demo", " New").toStdString());

    return joined (install);
}

static Bytes samplePackage (const File& file, const char* kind)
{
    Install install { kind, {} };
    QFFileReader reader;
    reader.LoadFile (file.getFullPathName());

    for (const auto& entry : reader.getContentDescription())
        if (install.files.size() < 12 || entry.contentType == QFFContentType::xml)
        {
            const auto name = entry.name.fromLastOccurrenceOf ("\\", false, false);
            const auto contents = entry.contentType == QFFContentType::xml ? documentIn (file, name.toRawUTF8()) : Bytes ("media");
            install.files.emplace_back (char ('0' + (int) entry.contentType) + entry.name.toStdString(), withoutMedia (contents, name));
        }

    return joined (install);
}

std::vector<Bytes> sampleInstalls (const File&)
{
    std::vector<Bytes> installs;

    for (auto* id : { "DEMO_SWP_D01", "DEMO_TXT_D01", "DEMO_UMB_D01", "DEMO_LHM_D01" })
        if (const auto disc = getDemoDiscs().getChildFile (id); disc.isDirectory())
            installs.push_back (sampleDisc (disc, "d" + idOfDisc, ""));

    if (! installs.empty())
        installs.push_back (sampleDisc (getDemoDiscs().getChildFile ("DEMO_SWP_D01"), "m", "1" + idOfDisc + ".zip!" + idOfDisc + "/"));

    for (auto& [pattern, kind] : { std::pair ("*.tzproject", "t"), { "*.tzplugin", "p" }, { "*.tzd", "w" } })
        for (const auto& file : demoFiles (pattern))
            installs.push_back (samplePackage (file, kind));

    return installs;
}

//---- Changes

static const Bytes harmfulNames[]
{
    "~", "~/.bashrc", "..", "../x", "../../thesis.odt", ".", "", "/proc/self/cwd", "/proc/self/cwd/thesis.odt", "thesis.odt",
    "x&#10;thesis.odt", "x\nthesis.odt", "UpdatesXML", "Holiday", "Documents", "Videos", "home", "Korvane3", "A:B", "a\\..\\b", "-1",
    "99999999999", Bytes (300, 'a')
};

// Where the value of any attribute begins and ends.
static std::pair<size_t, size_t> findValue (const Bytes& document, std::mt19937& random)
{
    std::vector<size_t> starts;

    for (auto at = document.find ("="); at != Bytes::npos; at = document.find ("=", at + 1))
        if (at + 1 < document.size() && (document[at + 1] == '"' || document[at + 1] == '\''))
            starts.push_back (at + 2);

    if (starts.empty())
        return {};

    const auto start = starts[random() % starts.size()], stop = document.find (document[start - 1], start);
    return { start, stop == Bytes::npos ? start : stop };
}

static void replaceAll (Bytes& text, const Bytes& from, const Bytes& to)
{
    for (auto at = text.find (from); at != Bytes::npos; at = text.find (from, at + to.size()))
        text.replace (at, from.size(), to);
}

// What a document calls something may be the name of a file, and of the disc.
static void renameEverywhere (Install& install, const Bytes& from, const Bytes& to)
{
    if (from.size() < 3)
        return;

    replaceAll (install.kind, from, to);

    for (auto& [name, contents] : install.files)
    {
        replaceAll (name, from, to);
        replaceAll (contents, from, to);
    }
}

Bytes changeInstall (const Bytes& bytes, unsigned seed, const std::function<Bytes (const Bytes&)>& changeBytes)
{
    std::mt19937 random (seed);
    auto install = parse (bytes);
    const auto& harmful = harmfulNames[random() % std::size (harmfulNames)];

    if (install.files.empty())
        return changeBytes (bytes);

    auto& [name, contents] = install.files[random() % install.files.size()];
    const auto [first, last] = findValue (contents, random);

    switch (random() % 10)
    {
        case 0:    renameEverywhere (install, idOfDisc, harmful); break;
        case 1:    name = name.substr (0, name.find_last_of ("/!") + 1) + harmful; break;
        case 2:    name.insert (std::min (name.size(), name.find_first_of ("/!") + 1), harmful + "/"); break;
        case 3:    install.files.emplace_back (name.substr (0, 1) + harmful, contents); break;
        case 4:    std::swap (contents, install.files[random() % install.files.size()].second); break;
        case 5:    contents = changeBytes (contents); break;
        case 6:
        case 7:    renameEverywhere (install, contents.substr (first, last - first), harmful); break;
        default:   contents.replace (first, last - first, harmful); break;
    }

    return joined (install);
}
