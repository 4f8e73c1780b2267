#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/downloads/PackageTurn.h>
#include <kit/ProgramFolders.h>
#include <kit/files/MissingDrive.h>
#include <kit/files/RealFolders.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <platform/Crowd.h>
#include <platform/FileMode.h>
#include <platform/FullDriveWatch.h>
#include <platform/InPlace.h>
#include <platform/SharedFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/Signature.h>
#include <platform/media/OpenedMovie.h>
#include <toolkit/OutOfReach.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

void PackageThread::say (const String& inDisplay, const String& inWindow)
{
    if (display != nullptr)
        display->SetMessage (inDisplay);
    else if (window != nullptr)
        window->setLeftMessage (inWindow, 0);
}

//---- Scan

// The catalog names a place where it isn't any more: the user has moved it. While that drive is away it is still there.
static bool isGone (const File& installed)
{
    return installed != File() && ! installed.exists() && ! Utilities::isFileOnMissingDrive (installed);
}

// Most have been seen before, and need not be read.
std::vector<File> WatchFolderScan::getCandidates (const File& folder) const
{
    std::vector<File> files;

    if (! desktop::answers (folder))
        return files;

    const auto packages = folder.findChildFiles (File::findFiles | File::ignoreHiddenFiles, false, pattern);
    std::vector<File> candidates (packages.begin(), packages.end());
    desktop::leaveOutCrowd (candidates);

    for (const auto& file : candidates)
    {
        if (! KorvaneDB::wasOffered (file) || (isFull && KorvaneDB::findPackage (file.getFileName()) != file))
            files.push_back (file);
    }

    // "X.tzd" before its copy "X (1).tzd"
    std::sort (files.begin(), files.end(),
               [] (auto& a, auto& b) { return a.getFileNameWithoutExtension() < b.getFileNameWithoutExtension(); });
    return files;
}

bool WatchFolderScan::mayFindAny() const
{
    return std::any_of (folders.begin(), folders.end(), [this] (auto& folder) { return ! getCandidates (folder).empty(); });
}

// To read a package can take minutes, and a program that ends doesn't wait for so long: whoever is told to stop must judge none by this.
using GoesOn = std::function<bool()>;

static bool isWhole (const File& package, const GoesOn& goesOn)
{
    QFFileReader reader;
    return reader.LoadFile (package.getFullPathName()) && reader.ValidateCheckSum (true, goesOn);
}

// One that is just being copied there isn't: it changes while it is read, or soon after.
static bool isDamaged (const File& package, const GoesOn& goesOn)
{
    const auto written = package.getLastModificationTime();
    const auto isAsBefore = [&] { return package.getLastModificationTime() == written; };
    const bool isNew = written > juce::Time::getCurrentTime() - juce::RelativeTime::minutes (1);

    if (isWhole (package, goesOn))
        return false;

    for (int tenths = 0; isNew && tenths < 30 && isAsBefore() && goesOn(); ++tenths)
        juce::Thread::sleep (100);

    return isAsBefore();
}

// Nobody else's package is the rest of a download that the user may still go on with, however it begins.
static bool isPartOf (const File& part, const File& whole, const GoesOn& goesOn)
{
    if (! desktop::FileMode (part).isFile() || part.getSize() > whole.getSize())
        return false;

    constexpr size_t atOnce = 1 << 20;
    juce::FileInputStream of (part), ofWhole (whole);
    std::vector<char> text (atOnce), other (atOnce);
    bool isSame = of.openedOk() && ofWhole.openedOk();

    while (isSame && ! of.isExhausted() && goesOn())
    {
        const int length = of.read (text.data(), (int) atOnce);
        isSame = length > 0 && ofWhole.read (other.data(), length) == length && std::equal (text.begin(), text.begin() + length, other.begin());
    }

    return isSame && of.isExhausted();
}

static bool areSame (const File& a, const File& b, const GoesOn& goesOn)
{
    return a.getSize() == b.getSize() && desktop::digestOf (a, goesOn) == desktop::digestOf (b, goesOn);
}

// Whatever the case of its name. Nothing: the catalog has none.
static std::optional<InstalledPackage> findInstalled (const String& name, const juce::StringPairArray& all)
{
    if (KorvaneDB::IsDownloadedContentExistsInDB (name))
        return InstalledPackage (name);

    const int place = all.getAllKeys().indexOf (name, true);
    return place >= 0 ? std::optional<InstalledPackage> (all.getAllKeys()[place]) : std::nullopt;
}

static std::vector<TzDownloadParserContent> readContents (const QFFileReader& reader)
{
    return TzDPreferenceParser::read (PackageFiles::readDocument (reader, "Browser.xml"));
}

static bool namesFontOfUser (const File& package)
{
    QFFileReader reader;
    return reader.LoadFile (package.getFullPathName()) && PackageFiles::findFontOfUser (reader).isNotEmpty();
}

static String withoutEnding (const String& package)    { return package.upToLastOccurrenceOf (".", false, false); }

// Two fonts can share it, as not all that a name can have is in that of a folder.
static String nameInLibrary (const String& font)
{
    return font.isEmpty() ? font : presetFolderOf (font).getParentDirectory().getFileName();
}

WatchFolderScan::Volume WatchFolderScan::readVolume (const KorvaneDB::SeenPackage& seen, const String& name)
{
    QFFileReader reader;
    Volume volume { .seen = seen, .package = name };

    if (! reader.LoadFile (seen.file.getFullPathName()))
        return volume;

    const auto line = ProductNames::getProductNameOnProductType (LineRoles::fonts);

    for (const auto& named : PackageFiles::readVolumes (reader))
        volume.all.insert (named.toLowerCase());

    for (const auto& named : PackageFiles::readVolumes (reader, PackageFiles::ofFonts))
        volume.inLibrary.insert (nameInLibrary (named).toLowerCase());

    for (const auto& content : readContents (reader))
    {
        const auto named = content.columns["VID"];
        volume.all.insert (named.toLowerCase());

        if (volume.font.isEmpty() && content.columns["type2"] == line)
            volume.font = nameInLibrary (named);
    }

    volume.all.erase (String());
    return volume;
}

std::set<String> WatchFolderScan::getNamesOfFound()
{
    std::set<String> names;

    for (const auto& file : found)
        names.insert (withoutEnding (volumes[file].package).toLowerCase());

    return names;
}

// What comes first has its name, and keeps out what is called nearly the same. So when the catalog was lost, the user's own come as they did
// before, then what he has ordered, and then all others. Any package can say that it belongs to another one's volume, or has files for its
// folder.
void WatchFolderScan::sortAsInstalled (const std::map<String, size_t>& places)
{
    const auto before = InstalledPackage::getNames();
    std::vector<std::pair<int, size_t>> order;
    std::vector<File> sorted;
    const auto names = getNamesOfFound();
    const auto isByItself = [&] (const Volume& volume)
    {
        const auto own = withoutEnding (volume.package).toLowerCase();
        return (volume.all.empty() || volume.all.contains (own))
            && std::ranges::none_of (volume.all, [&] (auto& name) { return name != own && names.contains (name); });
    };

    for (const auto& [name, place] : places)
    {
        const int known = before.indexOf (name, true);
        const int behind = (DownloadedFile::isOrdered (found[place]) ? 0 : 2) + (isByItself (volumes[found[place]]) ? 0 : 1);
        order.emplace_back (known >= 0 ? known : before.size() + behind, place);
    }

    std::ranges::sort (order);
    std::ranges::transform (order, std::back_inserter (sorted), [&] (auto& one) { return found[one.second]; });
    found = std::move (sorted);
}

// On a new computer the user's font comes together with what says that it belongs to that. When none is called like it, nobody knows which
// one is his.
void WatchFolderScan::chooseFontsOfOthers()
{
    const auto nameOf = [] (const String& package) { return nameInLibrary (withoutEnding (package)).toLowerCase(); };
    std::set<String> names;
    std::multiset<String> fonts;

    for (const auto& file : found)
    {
        names.insert (nameOf (volumes[file].package));

        if (const auto& font = volumes[file].font; font.isNotEmpty())
            fonts.insert (font.toLowerCase());
    }

    std::erase_if (found, [&] (auto& file)
    {
        const auto& package = volumes[file].package;
        const auto font = volumes[file].font.toLowerCase(), own = nameOf (package);
        const auto isOfAnother = [&] (auto& name) { return name != own && fonts.count (name) > size_t (name == font); };
        const bool isOfOther = ((font.isNotEmpty() && font != own && names.contains (font)) || isOfAnother (font)
                                 || std::ranges::any_of (volumes[file].inLibrary, isOfAnother))
                            && ! DownloadedFile::isOrdered (file) && ! InstalledPackage (package).isKnown();

        if (isOfOther)
        {
            fontsToChoose.push_back (file);
            passedOver.push_back (volumes[file].seen);
        }

        return isOfOther;
    });
}

void WatchFolderScan::findPackages (std::map<String, size_t>& places)
{
    const auto known = KorvaneDB::PopulateAllQFF();
    const auto goesOn = [this] { return ! threadShouldExit(); };
    const desktop::AllowanceForOthers allowance (60);    // one package can have gigabytes, and thousands of names
    juce::Logger::writeToLog ("Scanning started....");

    for (size_t i = 0; i < folders.size() && ! threadShouldExit(); ++i)
    {
        const auto tell = [&] { say ("Scanning Folders, " + String (found.size()) + " item(s) found.",
                                     "Scanning " + folders[i].getFullPathName()); };
        tell();

        for (const auto& file : getCandidates (folders[i]))
        {
            if (threadShouldExit())
                return;

            if (! allowance.hasTimeFor (file))    // the next scan goes on with them
                continue;

            const KorvaneDB::SeenPackage seen (file);
            const auto name = TzDownloadInstaller::getStoredName (file);

            const auto installed = findInstalled (name, known);
            const auto likeness = installed ? installed->compare (file, goesOn) : InstalledPackage::other;

            if (threadShouldExit())
                return;

            // Of those of earlier versions size and items tell.
            const bool isIt = likeness == InstalledPackage::same
                           || (likeness == InstalledPackage::similar && KorvaneDB::isCopyOfOffered (file));

            const auto wasInstalled = [&] (auto& package)    // the catalog may be lost
            {
                const InstalledPackage before (TzDownloadInstaller::getStoredName (package));    // which can differ in capitals
                return before.compare (package, goesOn) == InstalledPackage::same;
            };

            const auto mustBeChosen = [&]
            {
                return namesFontOfUser (file) && ! DownloadedFile::isOrdered (file) && ! wasInstalled (file);
            };

            if (installed && ! (isIt && isGone (installed->place)))
            {
                if (likeness == InstalledPackage::other)
                {
                    namesakes.push_back (file);
                    passedOver.push_back (seen);
                }
                else
                    KorvaneDB::noteAsOffered (seen);    // the next start need not read it
            }
            else if (! installed && InstalledPackage (name).isFollowedBy (file, goesOn))
            {
                if (threadShouldExit())
                    return;

                if (std::ranges::none_of (successors, [&] (auto& other) { return areSame (file, other, goesOn); }))
                {
                    successors.push_back (file);

                    if (mustBeChosen())
                        fontsToChoose.push_back (file);
                }

                passedOver.push_back (seen);
            }
            else if (! installed && mustBeChosen())
            {
                if (threadShouldExit())
                    return;

                fontsToChoose.push_back (file);
                passedOver.push_back (seen);
            }
            else if (const auto [place, isNew] = places.emplace (name.toLowerCase(), found.size()); isNew)
            {
                found.push_back (file);
                volumes[file] = readVolume (seen, name);
            }
            else
            {
                // The first one may have been cut off, or can't be given the name that this one has. Anybody can use that of a bought one.
                auto& first = found[place->second];
                const bool areOne = areSame (file, first, goesOn);
                const auto isBought = [&] (auto& package) { return DownloadedFile::isOrdered (package) && isWhole (package, goesOn); };
                const auto isSounder = [&]
                {
                    return file.getFileName() == name && first.getFileName() != name ? isWhole (file, goesOn) : ! isWhole (first, goesOn);
                };
                const auto isPreferred = [&]
                {
                    const bool isFileBought = ! areOne && isBought (file);
                    return areOne || isFileBought == isBought (first) ? isSounder() : isFileBought;
                };
                const bool isBetter = ! wasInstalled (first) && (wasInstalled (file) || isPreferred());
                const auto& other = isBetter ? first : file;
                const bool isAnother = ! areOne && isWhole (other, goesOn);

                if (threadShouldExit())
                    return;

                if (isAnother)    // a browser has renamed a bought one, for instance
                    namesakes.push_back (other);

                passedOver.push_back (isBetter ? volumes[first].seen : seen);

                if (isBetter)
                {
                    first = file;
                    volumes[file] = readVolume (seen, name);
                }
            }

            tell();
        }

        if (const auto done = (double) (i + 1) / (double) folders.size(); display != nullptr)
            display->SetProgressValue ((float) done);
        else if (window != nullptr)
            window->setProgress (done, 0);
    }
}

void WatchFolderScan::run()
{
    std::map<String, size_t> places;    // in what was found, by name
    findPackages (places);
    sortAsInstalled (places);    // also after a cancel: he may have those that were found by then
    chooseFontsOfOthers();

    if (threadShouldExit())
        return;

    juce::Logger::writeToLog ("Scanning watch folder completed ");

    if (found.empty() && display != nullptr && isFull)
    {
        display->SetMessage ("Scan Complete, No items found!");
        display->SetProgressValue (-1);
        wait (2500);
    }
}

//---- Install

TzDownloadInstallerThread::TzDownloadInstallerThread (std::vector<File> toInstall, Consent c)
    : packages (std::move (toInstall)), consent (c), defaultWatchFolder (TzDPreferences::GetInstance()->getDefaultWatchFolder()),
      foldersOfPackages (std::make_shared<FoldersOfPackages>())
{
}

void TzDownloadInstallerThread::showStage (double stage)
{
    const auto ofAll = ((double) index + stage) / (double) packages.size();

    if (display != nullptr)
        return display->SetProgressValue ((float) ofAll);

    if (window != nullptr)
        window->setProgress (ofAll, 0);

    if (window != nullptr && packages.size() > 1)
        window->setProgress (stage, 1);
}

void TzDownloadInstallerThread::run()
{
    BroughtFiles::settle();    // one that failed on a full drive could not note that its files are back
    const desktop::StrangersFiles brought;
    areLibrariesUsers();    // if not, each package tells why it can't come there

    for (; index < packages.size() && ! threadShouldExit(); ++index)
    {
        const auto& package = packages[index];
        showStage (0.1);
        const desktop::FullDriveWatch drive;

        if (const auto left = installInTurn (package); left != File() && ! threadShouldExit())
        {
            const bool hasRunFull = drive.hasRunFull();
            (hasRunFull ? withoutRoom : failed).push_back (left);

            if (! hasRunFull)
                passOver (left);
        }

        showStage (1);
    }

    for (const auto& package : installed)
        KorvaneDB::noteAsOffered (package);
}

// A scan goes by the name in its folder. That of a colleague's stays, and on many drives one with other capitals leads to the same file.
void TzDownloadInstallerThread::passOver (const File& package)
{
    passedOver.push_back (found);

    if (package != found.file)
    {
        passedOver.push_back (found);
        passedOver.back().file = package;
    }
}

File TzDownloadInstallerThread::installInTurn (const File& listed)
{
    const auto name = listed.getFileName();

    while (true)
    {
        const auto file = PackageTurn::findNow (listed), own = file.getSiblingFile (TzDownloadInstaller::getStoredName (file));
        const PackageTurn turn (own, [this] { return ! threadShouldExit(); },
                                [&] { say ("Waiting for " + name, name + " is being installed already"); });

        if (threadShouldExit())
            return file;

        if (PackageTurn::findNow (listed) != file)    // it was renamed while this one waited
            continue;

        found = file;
        say ("Installing Item(s) " + String (index + 1) + "/" + String (packages.size()), "Installing " + name);
        return installUnderOwnName (file, own);
    }
}

// It has both names: neither is a link to the other.
static bool isSameFile (const File& a, const File& b)
{
    return desktop::FileMode (a).isFile() && desktop::FileMode (b).isFile() && a.getFileIdentifier() == b.getFileIdentifier();
}

// Items find their package by the name that it was made with; a web browser may have saved it under another. To read a package can take
// minutes, and what comes into the folder meanwhile keeps its name.
File TzDownloadInstallerThread::installUnderOwnName (const File& file, const File& own)
{
    if (Utilities::isSameFolder (own, file))    // many drives don't tell capitals apart
        return install (own) ? File() : file;

    // A part of the same one makes way, but not a colleague's, who may be copying it.
    const GoesOn goesOn = [this] { return ! threadShouldExit(); };
    const bool isDamagedOne = desktop::FileMode (own).isOfUser() && isPartOf (own, file, goesOn) && isDamaged (own, goesOn);

    if (threadShouldExit())
        return file;

    const bool mayMakeWay = ! DownloadedFile::isAwaited (own) && (isDamagedOne || ! own.exists());
    const auto aside = mayMakeWay && own.exists() ? desktop::renameToFree (own, own) : File();
    const auto putBack = [&] { if (aside != File()) desktop::renameToFree (aside, own); };

    // A colleague's keeps its name, too, where his file can have a second one: he may look for it, or be copying it still.
    const bool isLinked = mayMakeWay && aside == File() && ! desktop::FileMode (file).isOfUser() && desktop::inPlace::link (file, own);

    if (! mayMakeWay || ! (isLinked || desktop::renameUnlessTaken (file, own)))
    {
        juce::Logger::writeToLog (file.getFullPathName() + " is not installed: it can't be given its name, " + own.getFileName());
        putBack();
        misnamed.push_back (file);
        passOver (file);
        return {};
    }

    if (! isLinked)
        PackageTurn::noteRenamed (file, own);

    const bool wasKnown = KorvaneDB::IsDownloadedContentExistsInDB (own.getFileName());
    const auto before = installed.size();
    const bool isDealtWith = install (own);

    if (installed.size() > before)
    {
        if (! isLinked)
            DownloadedFile::renamed (file, own);

        if (! isLinked && wasKnown)    // the user may have renamed it himself
            renamed.add (file.getFileName().quoted() + " is called " + own.getFileName().quoted()
                         + " again: its items are found by that name.");

        return {};
    }

    const auto takeLinkAway = [&] { return isSameFile (own, file) && desktop::inPlace::remove (own) ? file : File(); };
    const auto back = isLinked ? takeLinkAway() : desktop::renameToFree (own, file);
    const auto left = back != File() ? back : own;
    putBack();

    if (! isLinked)
        PackageTurn::noteRenamed (file, left);

    std::ranges::replace (namesakes, own, left);

    for (auto& package : passedOver)
        if (package.file == own)
            package.file = left;

    return isDealtWith ? File() : left;
}

// The user looks for it under the name that it has again. One that is refused for now is offered again.
void TzDownloadInstallerThread::refuse (const File& package, const String& why, bool isForNow)
{
    const auto name = found.file.getFileName(), own = package.getFileName();
    refusals.add (name.quoted() + (name != own ? ", which calls itself " + own.quoted() + "," : String()) + " can't be installed" + why);

    if (! isForNow)
        passOver (package);
}

// A colleague's, in which he has laid packages for others, or his library. It may lie in a folder that both can write to.
bool TzDownloadInstallerThread::refuseWhereClosed (const File& package, const File& closed)
{
    if (closed == File())
        return false;

    const auto folder = package.getParentDirectory();
    const bool isBesidePackage = closed == folder || closed.isAChildOf (folder);
    refuse (package, String (", as ") + (closed.isDirectory() ? "you may not write to " : "its folder would have the name of ")
                         + desktop::foldersFromElsewhere::withReason (closed.getFullPathName() + ".", closed)
                         + (isBesidePackage ? " Please choose it in File > Install Downloaded Content..., and another watch folder for it."
                                            : ""));
    return true;
}

bool TzDownloadInstallerThread::refuseAmongSettings (const File& package)
{
    const auto folder = package.getParentDirectory();

    if (! desktop::leadsAmongSettings (folder))
        return false;

    refuse (package, ". " + desktop::tellSettings (folder));
    return true;
}

// Its items would look for their previews there.
bool TzDownloadInstallerThread::refuseBesideFilms (const File& package, const File& folder)
{
    if (folder == File())
        return false;

    refuse (package, ", as its folder would be " + folder.getFullPathName() + ", where you have files of your own. Please give that folder "
                     "another name, and choose the package in File > Install Downloaded Content...");
    return true;
}

bool TzDownloadInstallerThread::refuseWhileAway (const File& package, const File& library)
{
    if (library != File())
        refuse (package, " now. " + Utilities::tellFolderAway (library), true);

    return library != File();
}

bool TzDownloadInstallerThread::install (const File& file)
{
    const auto fail = [&] (const char* why)
    {
        juce::Logger::writeToLog (file.getFullPathName() + " is not installed: " + why);
        return false;
    };

    if (file.getFileName().startsWithChar ('.'))
        return fail ("it has no name");

    QFFileReader package;
    const bool isLoaded = package.LoadFile (file.getFullPathName());
    const GoesOn goesOn = [this] { return ! threadShouldExit(); };
    auto digest = std::async (std::launch::async, [&]    // in one reading
    {
        media::readersEndWhen = std::not_fn (goesOn);
        return isLoaded ? desktop::digestOf (file, goesOn) : String();
    });

    const bool isSound = isLoaded && package.ValidateCheckSum (true, goesOn);
    digest.wait();

    if (threadShouldExit())
        return fail ("the program ends, or the user has enough");

    if (! isSound && attemptOfThread != 0)    // it may well be a good one
    {
        refuse (file, " now, as its drive doesn't answer.", true);
        return true;
    }

    if (! isSound)
        return fail ("it is damaged");

    if (package.GetVersionNumber() > newestVersion)
        return fail ("it needs a later program");

    showStage (0.4);
    const bool isProject = file.hasFileExtension ("tzproject");    // its own installer tells the catalog
    const ContentInstall content { .contents = TzDPreferenceParser::read (PackageFiles::readDocument (package, "Browser.xml")),
                                   .package = file,
                                   .type = package.GetTzDownloadType(),
                                   .digest = digest.get() };

    if (! isProject && std::none_of (content.contents.begin(), content.contents.end(), [] (auto& entry) { return entry.isItem; }))
        return fail ("it doesn't say what it holds");

    if (const auto alike = isProject ? String() : NamesInUse::findAlike (content); alike.isNotEmpty())
    {
        refuse (file, ": its name" + NamesInUse::tellAlike (alike));
        return true;
    }

    showStage (0.5);
    const auto name = content.getNameInRows();
    const auto isAnotherInstalled = [&]
    {
        return KorvaneDB::IsDownloadedContentExistsInDB (name)
            && ! InstalledPackage (name).hasDigest (content.digest).value_or (! KorvaneDB::areOthersInstalled (content));
    };

    // While gigabytes are installed the user may open another of this name.
    const auto isNamesake = [&]
    {
        const bool isIt = consent == othersStay && ! isProject && isAnotherInstalled();

        if (isIt)
        {
            namesakes.push_back (file);
            passOver (file);
        }

        return isIt;
    };

    if (isNamesake())
        return true;

    // A scan and the user have wanted the same one, and the other was first.
    if (const InstalledPackage there (name); consent == othersStay && ! isProject && there.place == file
         && there.hasDigest (content.digest).value_or (false))
    {
        installed.push_back (file);
        return true;
    }

    const desktop::FullDriveWatch drive;
    PackageFiles files (package, defaultWatchFolder);
    files.goesOn = [&] (double) { return goesOn(); };
    files.foldersOfPackages = foldersOfPackages;

    // He may have uninstalled the one that is known by this name, and kept its files.
    if (! isProject && ! KorvaneDB::IsDownloadedContentExistsInDB (name))
        files.doubtEarlierOnes (BroughtFiles::areKept);
    else if (! isProject && isAnotherInstalled())
        files.doubtEarlierOnes();

    const bool isUnpacked = files.unpack();

    if (! isUnpacked && threadShouldExit())
        return fail ("the program ends, or the user has enough");

    if (! isUnpacked)
        return refuseWhileAway (file, files.getLibraryAway()) || refuseBesideFilms (file, files.getFolderOfUser())
            || refuseAmongSettings (file) || (! drive.hasRunFull() && refuseWhereClosed (file, files.getClosedFolder()))
            || fail ("its files can't be written");

    showStage (0.7);

    if (isNamesake())
        return true;

    if (! isProject && ! KorvaneDB::InstallDownloadedContent (content))
    {
        desktop::FullDriveWatch::lookAt (Utilities::getCatalogLocation());
        return fail ("the catalog can't take it");
    }

    files.keep();
    PackageTurn::noteNew (file);
    installed.push_back (file);
    renamed.add (files.tellRenamed());
    renamed.removeEmptyStrings();
    lacking.addArray (files.tellTakenPlaces());

    if (! isProject && (content.type == TzDownloadType::tzexclusive || content.type == TzDownloadType::pluginexclusive))
        exclusive.push_back (file);

    return true;
}
