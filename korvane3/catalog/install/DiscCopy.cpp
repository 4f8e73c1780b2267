/*
 * Brings the files of a volume from its disc to their places. The public copy first collects
 * folders and entries and settles the questions about links, other users and room, before it makes
 * the first folder. Then it passes the entries one by one to the other copy, which decides whether
 * each is written, left as it is or left out. Archives whose files need such decisions are
 * unpacked aside, and their files take the same way. The names from the volume's document have to
 * be taken before, as collecting uses them. The first status other than success ends the whole.
 */
#include <korvane3/catalog/install/DiscCopy.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <kit/files/MissingDrive.h>
#include <platform/FileMode.h>
#include <platform/FullDriveWatch.h>
#include <platform/NotedWrites.h>
#include <platform/Sync.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/UsersLinks.h>
#include <widgetry/dialogs/MessageDialog.h>

using desktop::foldersFromElsewhere::tellWhyNot;
using desktop::foldersFromElsewhere::withReason;
using juce::File;
namespace usersLinks = desktop::usersLinks;

static constexpr auto notInstalled = "24bit_Previews";
static constexpr auto noRoom = "The destination drive does not have enough disk space.";

static bool shouldEnd()    { return juce::Thread::currentThreadShouldExit(); }

// Among these others can have files of the same names, too. Previews lie in the volume's own folder, and are large.
static bool areOfMany (const FolderToCopy& folder)    { return folder.isShared || folder.to.isAChildOf (getPresetsFolder()); }

bool DiscCopy::isReadable (const File& file)
{
    // Reads the file to its end, as a scratch can lie anywhere in it. That is slow, so copy asks
    // this after an entry has failed. An empty file counts as readable.
    juce::FileInputStream in (file);
    std::vector<char> block (1 << 20);

    while (in.openedOk() && ! in.isExhausted())
        if (in.read (block.data(), (int) block.size()) <= 0)
            return false;

    return in.openedOk();
}

ProcedureStatus DiscCopy::copy (const std::vector<Folder>& wanted, const File& place)
{
    const desktop::OnlyDocuments written;
    report.say ("Checking disk space availability....");

    for (const auto& folder : wanted)
        if (const auto library = findLibraryAway (folder.to); library != File())
        {
            report.tellAfterwards (Utilities::tellFolderAway (library));
            return ProcedureStatus::Failed;
        }

    // Collecting stops early just when the thread has to end. The checks below need the complete
    // entries.
    for (const auto& folder : wanted)
        if (! collect (folder, folder.from, folder.to))
            return ProcedureStatus::UserCanceld;

    // placeTaken lets the caller tell a location that can't be used from other failures, which
    // have the same status.
    const auto refuse = [&]
    {
        report.remark ("Nothing was installed in " + place.getFullPathName() + ", as links lead out of it. "
                       "Please choose another location.");
        placeTaken = true;
        return ProcedureStatus::Failed;
    };

    // True for a folder that gets files and for those above it: a link at /a counts when something
    // goes to /a/b.
    const auto isOnTheWay = [&] (const File& led)    // it may have lain elsewhere, too
    {
        return std::ranges::any_of (folders, [&] (auto& folder) { return folder.first == led || folder.first.isAChildOf (led); });
    };
    std::vector<File> wantedPlaces;
    std::ranges::transform (wanted, std::back_inserter (wantedPlaces), &Folder::to);

    if (! areLinksUsers ({ &made, &madeForAll }, isOnTheWay) || (! areLibrariesUsers (wantedPlaces) && tellWhyNot (place).isNotEmpty()))
        return refuse();

    std::set<File> places;    // what many share holds things of others

    // The place gets in here as soon as one folder is the volume's own. Later, whether it is in
    // this set tells if the volume has anything of its own there.
    for (const auto& folder : wanted)
        if (! areOfMany (folder))
            places.insert ({ place, folder.to });

    for (const auto& own : places)
        if (! isFree (own))
        {
            report.remark (MadeForVolume::sayTaken (own));    // of several each has its own
            placeTaken = true;
            return ProcedureStatus::Failed;
        }

    made.noteIfOthersCame (place);

    if (! mayChangeForOthers (place))
    {
        report.remark ("Nothing was installed, as another Korvane may use what is there.");
        placeTaken = true;
        return ProcedureStatus::Failed;
    }

    // He agrees to each once.
    std::vector<File> doubtful, links;
    // Each link met is listed, but just those that he hasn't agreed to yet, or that there is a
    // reason against, are doubtful. The agreement is noted further down, when nothing can be
    // refused any more.
    const auto look = [&] (const File& folder)
    {
        if (! folder.isSymbolicLink())
            return;

        links.push_back (folder);

        if (! usersLinks::contain (folder) || tellWhyNot (folder).isNotEmpty())
            doubtful.push_back (folder);
    };

    // The place itself needn't be among the collected folders, so it is looked at separately.
    if (places.contains (place))
        look (place);

    for (const auto& [folder, wantedFolder] : folders)
        look (folder);

    if (! mayWriteBehind (doubtful, place))
        return refuse();

    // The caller has its say when the place is settled and before room is reckoned. A status other
    // than success ends the install with nothing copied.
    if (onPlaceFound != nullptr)
        if (const auto status = onPlaceFound(); status != ProcedureStatus::Success)
            return status;

    if (! hasRoom())
        return reportNoRoom (report);

    report.say ("Current item");
    // These files of the volume's own folders aren't overwritten by the copying. Those that the
    // disc brings with the same contents are gathered in cameAgain, and both sets are settled at
    // the end.
    kept = made.findGivenUp (places);

    // Folders and files together, so that onStart hears of them before the first is made. What is
    // in an archive is announced when it has been unpacked.
    for (const auto& [folder, wantedFolder] : folders)
        targets.insert (folder);

    for (const auto& entry : entries)
        targets.insert (entry.to);

    if (onStart != nullptr)
        onStart (targets);

    const desktop::SyncedTogether together;

    for (const auto& link : links)
        usersLinks::agreeToLink (link);    // if that can't be noted he is asked again

    for (const auto& [folder, wantedFolder] : folders)
        if (! notesOf (*wantedFolder).makeFolder (folder))
        {
            report.tellAfterwards (withReason ("The folder " + folder.getFullPathName() + " could not be created.", folder));
            return ProcedureStatus::Failed;
        }

    // Another machine may have installed the volume there, and its uninstall would take all.
    const bool isMadeAnew = made.isMadeAnew (place);
    // Has to be found out before the copying. Afterwards the files would be there and noted in any
    // case, and nothing would show whose they had been.
    const bool isOfOthers = MadeForVolume::mayBeOthers (place) && std::ranges::any_of (entries, [&] (auto& entry)
    {
        return entry.to.isAChildOf (place) && entry.to.existsAsFile() && (isMadeAnew || ! made.isNoted (entry.to));
    });

    if (places.contains (place))
        made.add (place);    // when all in it is the user's, nothing else tells who has installed the volume

    const char* announced = nullptr;

    for (const auto& entry : entries)
    {
        // Said when the text changes from one entry to the next. An entry without a text doesn't
        // count: A, none, A says A once, but A, B, A says three things.
        if (const auto* text = entry.folder->announcement; text != nullptr && std::exchange (announced, text) != text)
            report.say (text, "Current item");

        // What has been copied so far stays. The notes below aren't reached, so the place counts
        // as whole after the last entry and not before.
        if (const auto status = copy (entry); status != ProcedureStatus::Success)
            return status;
    }

    made.settleGivenUp (kept, cameAgain);
    made.noteAsWhole (place);

    if (isOfOthers)
        sharedFolders::noteAsShared (place, true);

    return ProcedureStatus::Success;
}

// Of a packed file, what it will need. One that can't be read is left out later.
static juce::int64 sizeOf (const juce::DirectoryEntry& entry)
{
    try
    {
        // The limit keeps the number within what the integer can hold. If the archive can't be
        // read, the size of the packed file is taken.
        if (entry.getFile().hasFileExtension ("zip"))
            return (juce::int64) std::min (desktop::Archive::unpackedSize (entry.getFile()), 1e15);
    }
    catch (const desktop::Error&)
    {
    }

    return entry.getFileSize();
}

void DiscCopy::takeNamesFrom (const juce::XmlElement& document)
{
    // "Loops/Rock Beat" gives two entries: "loops" for "Loops" and "rock beat" for "Rock Beat".
    // When a name comes in several spellings, the first one stays.
    for (int i = 0; i < document.getNumAttributes(); ++i)
        for (const auto& name : juce::StringArray::fromTokens (document.getAttributeValue (i), "/\\", {}))
            names.emplace (name.toLowerCase(), name);

    for (const auto* child : document.getChildIterator())
        takeNamesFrom (*child);
}

// Mostly the document names items, and their files have a suffix.
juce::String DiscCopy::getNameFor (const File& onDisc) const
{
    // With "Rock Beat" in the document, "rock beat.wav" on the disc becomes "Rock Beat.wav". A
    // name that the document doesn't have stays as it is on the disc.
    if (const auto whole = names.find (onDisc.getFileName()); whole != names.end())
        return whole->second;

    const auto item = names.find (onDisc.getFileNameWithoutExtension());
    return item != names.end() ? item->second + onDisc.getFileExtension() : onDisc.getFileName();
}

static constexpr auto leftOutAsOrders = "Files whose names other programs would take for orders were left out.";

bool DiscCopy::collect (const Folder& folder, const File& from, const File& to)
{
    // Noted even if nothing in it is wanted, so an empty folder is made, too.
    folders.emplace (to, &folder);

    if (desktop::isClosed (from))    // mostly a scratch
        report.tellLeftOut (from);

    // Not recursive: the levels are walked by hand, because each folder's name can change on the
    // way and some are left out.
    for (const auto& entry : juce::RangedDirectoryIterator (from, false, "*", File::findFilesAndDirectories | File::ignoreHiddenFiles))
    {
        const auto file = entry.getFile();

        if (shouldEnd())
            return false;

        if (file.getFileName() == notInstalled)
            continue;

        if (! entry.isDirectory() && ! desktop::isCalledLikeDocument (file) && ! file.hasFileExtension ("zip"))
        {
            juce::Logger::writeToLog (file.getFullPathName() + " is of no kind that volumes bring");
            continue;
        }

        // Has to be asked before whether it is a folder. A link to a folder looks like one, and
        // following it would lead off the disc.
        if (file.isSymbolicLink())
            report.tellLeftOut (file);
        else if (entry.isDirectory())
        {
            const auto place = to.getChildFile (getNameFor (file));

            // With the folder all that it holds is left out.
            if (desktop::isOrderInSight (place))
                report.remark (leftOutAsOrders);
            else if (! collect (folder, file, place))
                return false;
        }
        else if (folder.isWanted == nullptr || folder.isWanted (file))
        {
            const auto size = sizeOf (entry);

            if (file.hasFileExtension ("zip"))
            {
                // Archives are measured together: if 3 MB came as 5 and now 2 MB come as 4, then 9
                // MB are compared with what 5 MB may hold. One that is left out doesn't add to the
                // sums.
                const auto allPacked = packed + double (entry.getFileSize()), allUnpacked = unpacked + double (size);

                if (allUnpacked > desktop::Archive::mostIn (allPacked))
                {
                    report.tellLeftOut (file);
                    continue;
                }

                packed = allPacked;
                unpacked = allUnpacked;
            }

            const auto usual = to.getChildFile (getNameFor (file));
            entries.push_back ({ file, folder.isAnother != nullptr ? placeFor (folder, file, usual) : usual, size, &folder,
                                file.hasFileExtension ("zip") ? Entry::archive : Entry::plain });
            // An archive counts with its unpacked size, for the progress as well as for the room.
            total += size;
        }
    }

    return true;
}

bool DiscCopy::hasRoom() const
{
    struct Drive { File folder; juce::int64 needed = 0; };
    std::map<dev_t, Drive> drives;
    File folder;
    Drive* drive = nullptr;

    for (const auto& entry : entries)
    {
        // Neighbours mostly share a folder, so the drive is looked up when the folder changes. The
        // pointer stays valid, as a std::map doesn't move its elements when others are added.
        if (const auto parent = entry.to.getParentDirectory(); drive == nullptr || parent != folder)
        {
            folder = parent;
            drive = &drives[desktop::FullDriveWatch::driveOf (folder)];
            drive->folder = folder;
        }

        // What it replaces goes to the trash, which is mostly on the same drive.
        const bool isThere = entry.to.getSize() == entry.size || (keepExisting && entry.to.existsAsFile());
        // A file of 9 MB in place of one of 8 MB needs all 9. One of equal size is taken to be
        // there already and needs nothing.
        drive->needed += isThere ? 0 : entry.size;
    }

    return std::all_of (drives.begin(), drives.end(), [] (auto& entry)
    {
        const auto& [folder, needed] = entry.second;
        // A drive that gets nothing new passes even when it is full, so an install with everything
        // in place isn't stopped.
        return needed == 0 || (needed <= folder.getBytesFreeOnVolume() && ! desktop::FullDriveWatch::wouldEndIn (folder, needed));
    });
}

bool DiscCopy::isFree (const File& place) const
{
    std::map<File, juce::int64> coming;

    // The check of the place learns which files the disc brings, and how large. For others it gets
    // none, which keeps them apart from a file of size 0.
    for (const auto& entry : entries)
        coming[entry.to] = entry.size;

    return made.mayLieIn (place, [&] (auto& file)
    {
        const auto found = coming.find (file);
        return found != coming.end() ? found->second : MadeForVolume::none;
    });
}

// A disc may bring what the user has had all along. It needs no copy then, but his file stays his.
static bool isSame (const File& onDisc, const File& users)
{
    // A link is never the same, whatever it leads to. Files of equal size are read in full, so
    // callers ask this after the cheaper tests.
    return ! users.isSymbolicLink() && users.hasIdenticalContentTo (onDisc);
}

// The maker can have pressed the disc anew, with other files of the same names.
bool DiscCopy::mayChangeForOthers (const File& place) const
{
    std::map<const Folder*, File> usedByOthers;    // no file: by nobody else
    const auto findUsed = [&] (const Folder& folder)
    {
        // Folders within the place are judged by the place as a whole, and others by themselves.
        return sharedFolders::findShared (folder.to == place || folder.to.isAChildOf (place) ? place : folder.to);
    };
    const auto isReplaced = [&] (const Entry& entry)
    {
        const auto stays = [&] { return entry.folder->isShared ? ! sharedOfVolume.contains (entry.to) : ! made.mayWrite (entry.to); };
        // Cheap tests come first, as the last one may read both files. When the thread has to end
        // the rest is skipped, and the search soon runs out. Archives aren't looked into here.
        return ! shouldEnd() && entry.form == Entry::plain && usedByOthers[entry.folder] != File() && entry.to.existsAsFile() && ! stays()
            && ! (goesOn ? hasCome (entry) : isSame (entry.from, entry.to));
    };

    // Has to be filled before the search: asking the map for a folder that it lacks would add an
    // empty file, which means nobody else.
    for (const auto& [to, folder] : folders)
        if (! usedByOthers.contains (folder))
            usedByOthers[folder] = findUsed (*folder);

    // If existing files are kept nothing is replaced, and no question is needed. Otherwise the
    // first such file is enough to ask once for all.
    const auto replaced = keepExisting ? entries.end() : std::ranges::find_if (entries, isReplaced);
    return replaced == entries.end()
        || Utilities::showErrorMessageDialog (TzDialogNotification,
                                              "Another Korvane may use "
                                                  + desktop::asShown (FolderMove::placeToTell (usedByOthers[replaced->folder]))
                                                  + ", too. This disc has other files than are there, and what was made with them may look "
                                                    "or sound different on that computer, too. Do you want to replace them?",
                                              Utilities::kButtonsYesNoClicked) == 1;
}

desktop::MadeFiles& DiscCopy::notesOf (const Folder& folder) const
{
    if (folder.isShared)
        return madeForAll;

    return made;
}

// Before the install was interrupted. Any other file can be as large.
bool DiscCopy::hasCome (const Entry& entry) const
{
    // For a file noted by this install the size is enough, which saves reading the volume again.
    // One that is shared, not noted or among the earlier ones is compared by its contents.
    const bool isOfInstall = ! entry.folder->isShared && made.contains (entry.to) && ! earlier.contains (entry.to);
    return isOfInstall ? entry.to.getSize() == entry.size : isSame (entry.from, entry.to);
}

// A package that has brought the same one in another form may go, and take it along. What others have left is in texts of the user's.
File DiscCopy::placeFor (const Folder& folder, const File& onDisc, const File& usual) const
{
    const auto beside = besideOther (usual, made.getDisc());

    // With the usual name free, a file of this volume that already lies beside it is used again.
    // Otherwise a second install would bring the same file under both names.
    if (! usual.existsAsFile())
        return beside.existsAsFile() && sharedOfVolume.contains (beside) ? beside : usual;

    const bool isFree = sharedOfVolume.contains (usual) || isSame (onDisc, usual)
                     || (madeForAll.contains (usual) && holders.findFormer (usual).empty());
    // The usual name is used when there is no other, or when the file there is free to take and
    // the disc's isn't a different one. In the remaining cases the new file goes beside it.
    return beside == File() || (isFree && ! folder.isAnother (onDisc, usual)) ? usual : beside;
}

// Items take a look of the first kind where there are both, and texts the older one of two textures with one id.
void DiscCopy::moveHidingAway (const Entry& entry)
{
    // The earlier one goes if it belongs to this volume, no one holds it and both have the same
    // id. Without isAnother nothing is ever put beside, and this is skipped.
    if (const auto earlier = besideOther (entry.to, made.getDisc()); entry.folder->isAnother != nullptr
         && sharedOfVolume.contains (earlier) && ! holders.isHeld (earlier) && haveSameId (entry.to, earlier))
        others.moveAway (earlier, true);

    const auto other = entry.to.withFileExtension ("tzfont");

    // When "Blue.myfont" has come, a "Blue.tzfont" is in question, unless this install brings that
    // one as well.
    if (! entry.to.hasFileExtension ("myfont") || ! other.existsAsFile() || targets.contains (other))
        return;

    // It goes if former holders are found for it, or if this volume made it and no one holds it.
    // In other cases it stays and the user is told whose it is.
    if (const auto former = holders.findFormer (other); ! former.empty() || (made.contains (other) && ! holders.isHeld (other)))
        others.moveAway (other, entry.folder->isShared, former);
    else
        report.tellKept (other, holders.nameHolder (other));
}

File DiscCopy::findOtherLook (const Entry& entry) const
{
    // The reverse of moveHidingAway, asked before writing: if the look of the other kind belongs
    // to others, the new one must not come beside it. This matters while the target isn't there
    // yet.
    const auto* otherKind = entry.to.hasFileExtension ("tzfont") ? "myfont" : entry.to.hasFileExtension ("myfont") ? "tzfont" : nullptr;
    const auto other = otherKind != nullptr ? entry.to.withFileExtension (otherKind) : File();
    const bool isOfOthers = other.existsAsFile() && ! entry.to.exists() && ! targets.contains (other)
                         && (! made.contains (other) || holders.isHeld (other)) && holders.findFormer (other).empty();
    return isOfOthers ? other : File();
}

// Where others have files, too, each one of an archive counts as if it lay on the disc.
ProcedureStatus DiscCopy::copyUnpacked (const Entry& archive, const std::function<bool (double)>& goOn)
{
    // Has to live until the last entry is copied, since the entries below point into it.
    const desktop::WorkFolder work (archive.to);

    // Errors thrown here are caught in copy, which calls this within its try block and then looks
    // for the cause.
    if (! work.isThere())
        throw desktop::Error ((archive.from.getFullPathName() + " can't be unpacked").toStdString());

    if (! desktop::Archive::unpack (archive.from, work.get(), false, goOn))
        return ProcedureStatus::UserCanceld;

    std::vector<Entry> unpacked;
    std::set<File> places;

    for (const auto& file : work.get().findChildFiles (File::findFiles | File::ignoreHiddenFiles, true, "*", File::FollowSymlinks::no))
    {
        // getChildFile takes a name that begins with ~ for a path from the home folder. With ./ in
        // front it stays below the target's folder.
        const auto usual = archive.to.getParentDirectory().getChildFile ("./" + file.getRelativePathFrom (work.get()));
        // The size is 0 because the archive's own size is counted as a whole below. Otherwise the
        // progress would count the files twice.
        unpacked.push_back ({ file, archive.folder->isAnother != nullptr ? placeFor (*archive.folder, file, usual) : usual, 0,
                              archive.folder, Entry::unpacked });
        places.insert (unpacked.back().to);
    }

    // These names weren't known when the first announcement was made, and have to be told before
    // the files get to their places. merge comes after this, as it takes the names out of the set.
    if (onStart != nullptr)
        onStart (places);

    targets.merge (places);
    copied += archive.size;

    for (const auto& entry : unpacked)
        if (const auto status = copy (entry); status != ProcedureStatus::Success)
            return status;

    return ProcedureStatus::Success;
}

// It was unpacked on the same drive, and only gets its name there.
static void moveToPlace (const File& unpacked, const File& target)
{
    using desktop::NotedWrites;

    if (NotedWrites::makeFolder (target.getParentDirectory()).failed() || ! NotedWrites::mayReplace (unpacked, target))
        throw desktop::Error ((target.getFullPathName() + " can't be written").toStdString());

    // Noted before the move: if the program ends between the two there is a note without a file,
    // and not a file that nobody knows of.
    NotedWrites::add (unpacked, target);
    desktop::move (unpacked, target);

    // The folder is synced too, as the file's new name is kept in it.
    for (const auto& written : { target, target.getParentDirectory() })
        desktop::SyncedTogether::add (written);
}

ProcedureStatus DiscCopy::copy (const Entry& entry)
{
    const auto goOn = [&] (double fraction)
    {
        // With 50 of 200 MB copied and half of a file of 20 MB done, this is (50 + 10) / 200 =
        // 0.3. Without anything to copy it is 1.
        report.setProgress (total > 0 ? (double (copied) + fraction * double (entry.size)) / double (total) : 1.0);
        return ! shouldEnd();
    };

    const auto folder = entry.to.getParentDirectory();
    const bool keepsExisting = keepExisting || entry.folder->keepsExisting, isPacked = entry.form == Entry::archive;

    // Leaving a file out is a success, so the install goes on. Its size is counted all the same,
    // or the progress would stay short of the end.
    const auto leaveOut = [&] (const char* why)
    {
        juce::Logger::writeToLog (entry.from.getFullPathName() + " is left out: " + why);
        copied += entry.size;
        return ProcedureStatus::Success;
    };

    // An archive passes these tests by its own name. Its files are tested one by one if they come
    // through copyUnpacked.
    if (! isPacked && isOfOtherPack != nullptr && isOfOtherPack (entry.to) && ! entry.to.exists())
        return leaveOut ("its item is of another pack");

    constexpr auto isProgram = "it may be a program";

    if (! isPacked && ! desktop::isCalledLikeDocument (entry.to))
        return leaveOut (isProgram);

    if (! isPacked && desktop::isOrderInSight (entry.to))
    {
        report.remark (leftOutAsOrders);
        return leaveOut ("other programs would take its name for an order");
    }

    // Chooses between two reports: a file that this volume brought isn't renewed, and another one
    // is kept for whoever holds it.
    if (tellsOfKept && keepsExisting && ! isPacked && entry.to.existsAsFile() && ! isSame (entry.from, entry.to))
        made.contains (entry.to) ? report.tellNotRenewed (entry.to) : report.tellKept (entry.to, allHolders.nameHolder (entry.to));

    const bool isShared = entry.folder->isShared, isKept = ! isPacked && ! areOfMany (*entry.folder) && kept.contains (entry.to);
    const bool hasComeAgain = isKept && isSame (entry.from, entry.to);
    // There is nothing to write if existing files are kept, if an interrupted install had brought
    // this one, or if a file that was given up has come again unchanged.
    const bool isThere = ! isPacked && entry.to.existsAsFile()
                      && (keepsExisting || (goesOn && hasCome (entry)) || hasComeAgain);

    if (! isPacked && ! isThere && ! desktop::isDocument (entry.to, entry.from))    // which reads some: a disc can hold thousands
        return leaveOut (isProgram);

    const bool isFree = notesOf (*entry.folder).mayWrite (entry.to) && (isThere || ! isKept);
    const bool isOfOthers = isShared && ! sharedOfVolume.mayWrite (entry.to);
    const auto otherLook = findOtherLook (entry);
    // A file is in the way if it may not be written, belongs to others, is held, or has its other
    // look in use. An unnoted file of the user's, for instance, is in the way, and without former
    // holders it is taken: he is told, and it stays.
    const bool isInTheWay = ! isPacked && ! isThere
                         && (! isFree || isOfOthers || otherLook != File() || (entry.to.existsAsFile() && holders.isHeld (entry.to)));
    const bool isOwn = (isShared ? sharedOfVolume : made).contains (entry.to);
    // Where the folder has its own hasCome, the size alone decides. Otherwise the contents are
    // compared.
    const bool isSameThere = (isInTheWay || (isThere && ! isOwn && areOfMany (*entry.folder)))
                          && (entry.folder->hasCome ? entry.to.getSize() == entry.size : isSame (entry.from, entry.to));
    // Former holders are looked for just in folders that aren't shared, and when the contents
    // differ. If there are some, the file is written after all and noted as replaced.
    const bool mayTakeOver = isInTheWay && ! isSameThere && ! isKept && ! isShared;
    const auto former = mayTakeOver ? holders.findFormer (entry.to) : std::vector<juce::String>();
    const bool isTaken = isInTheWay && former.empty();

    if (const auto there = otherLook != File() ? otherLook : entry.to; isTaken && ! isSameThere)
        report.tellKept (there, holders.nameHolder (there));

    if (hasComeAgain)
        cameAgain.insert (entry.to);

    if (isSameThere)
    {
        // The volume uses this file though it didn't bring it, and that is noted. A shared one is
        // noted for the volume's share as well.
        others.need (entry.to, isShared);
        Holders::noteFound (made.getThing(), notesOf (*entry.folder).getThing(), entry.to);

        if (isShared)
            Holders::noteFound (made.getThing(), sharedOfVolume.getThing(), entry.to);
    }

    try
    {
        // Unpacking straight to the folder is quicker, but can't decide file by file. Where others
        // have files, or some have to be reported, kept or left to another pack, the way over the
        // work folder is taken.
        if (isPacked && (areOfMany (*entry.folder) || (tellsOfKept && keepsExisting) || ! kept.empty() || isOfOtherPack != nullptr))
            return copyUnpacked (entry, goOn);

        desktop::NotedWrites noted (notesOf (*entry.folder), former.empty() ? desktop::NotedWrites::kept : desktop::NotedWrites::replaced);
        noted.madeForOne = isShared ? &sharedOfVolume : nullptr;
        noted.makeWay = [&] (auto& written, auto& target) { return others.makeWay (written, target, isShared, former); };
        const auto write = [&]
        {
            // A file on the disc is copied with progress. An unpacked one is moved, which is one
            // step, so goOn is asked afterwards.
            if (entry.form != Entry::unpacked)
                return desktop::copyFile (entry.from, entry.to, goOn);

            moveToPlace (entry.from, entry.to);
            return goOn (1);
        };
        // If nothing is written, goOn still moves the progress and notices a cancel. False means
        // in each case that the user stopped it.
        const bool isComplete = isPacked             ? desktop::Archive::unpack (entry.from, folder, keepsExisting, goOn)
                              : isThere || isTaken   ? goOn (1) : write();

        // After the writing, so that an old look goes when the new one is in place. It doesn't go
        // if the new one was refused.
        if (isComplete && (! isTaken || isSameThere))
            moveHidingAway (entry);

        copied += entry.size;
        return isComplete ? ProcedureStatus::Success : ProcedureStatus::UserCanceld;
    }
    catch (const desktop::Error& error)
    {
        // The error is just logged. What it means for the install is found out below, from the
        // larger cause to the smaller: the disc, the location, this one file, and then the
        // writing.
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
    }

    if (! entry.from.getParentDirectory().isDirectory())    // the disc was taken out
        return ProcedureStatus::Failed;

    if (! folder.isDirectory())
    {
        // Tells the caller that the folder vanished, which the status alone doesn't show.
        locationLost = true;
        return ProcedureStatus::Failed;
    }

    // A damaged file costs that file and not the volume: it is reported, and the install goes on.
    if (! isReadable (entry.from))
    {
        report.tellLeftOut (entry.from);
        return ProcedureStatus::Success;
    }

    return reportUnwritten (report, entry.from, folder);
}

ProcedureStatus DiscCopy::reportNoRoom (InstallReport& report)
{
    report.tellAfterwards (noRoom);
    return ProcedureStatus::LowDiskSpace;
}

ProcedureStatus DiscCopy::reportUnwritten (InstallReport& report, const File& source, const File& folder)
{
    constexpr juce::int64 asGoodAsNone = 1 << 20;    // the half file has made room again
    // For a file of 3 MB the drive is full with less than 3 MB free, and for one of 10 KB with
    // less than 1 MB. With more room than that, the reason is looked for in the folder.
    const bool isFull = folder.getBytesFreeOnVolume() < juce::jmax (asGoodAsNone, source.getSize());

    if (isFull)
        return reportNoRoom (report);

    report.tellAfterwards (withReason (source.getFileName() + " could not be installed in " + folder.getFullPathName() + ".", folder));
    return ProcedureStatus::Failed;
}
