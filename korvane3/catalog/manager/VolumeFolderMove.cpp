#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/manager/VolumeFolderMove.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>
#include <kit/files/FirstLines.h>
#include <kit/files/MissingDrive.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/NotedWrites.h>
#include <platform/SamePeople.h>
#include <platform/Sync.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/ShownNames.h>
#include <widgetry/dialogs/MessageDialog.h>

using desktop::MadeFiles;
using juce::File;
using juce::String;

static String previewDiscOf (const MyProductData& volume)
{
    return KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).previewDiscId;
}

// Volumes of sound effects share one folder. The user can have one of that name, too, in which the volume's lies.
bool InstalledFolder::isVolumeFolder (const File& folder) const
{
    const auto disc = previewDiscOf (job.productRecord);
    return folder.getFileName() == disc
        || (folder.getFileName().equalsIgnoreCase ("Noisewell") && ! folder.getChildFile (disc).isDirectory());
}

static bool isInCatalog (const File& folder)
{
    return KorvaneDB::exists (SqlStatement ("SELECT 1 FROM All_Products_Table WHERE productInfo IN (1, 3) AND catalogFolder = ?",
                                            folder.getFullPathName()));
}

static bool isSame (const File& original, const File& copy)    // a stranger can choose sizes and times, too
{
    return original.isSymbolicLink() ? FolderMove::isCopied (original, copy)
         : copy.isSymbolicLink()     ? FolderMove::isCopied (copy, original) : copy.hasIdenticalContentTo (original);
}

// Projects of the user's may need what an earlier copy has, and a new one can fail halfway. So it stays, and only gets what it lacks. Files
// that the program has put into both places may have changed in the first, or have come from another disc of that name: those in the copy
// go to the trash. Any other that differs is the user's, or the catalog is wrong about where the volume lies, and means a folder that is
// only called like it: then this is no copy. Nor is what he had kept before he got this one.
static bool makeWayInCopy (const MadeForVolume& made, const File& source, const File& copy, FilesOfOthers& others, bool& areOthers)
{
    const MadeFiles givenUp (MadeForVolume::listOfGivenUp (made.getDisc()));
    std::vector<File> inTheWay;

    for (const auto& file : copy.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
        if (const auto original = source.getChildFile (file.getRelativePathFrom (copy));
            ! desktop::isOfFileManager (file) && ! sharedFolders::isNoteAsShared (file) && ! isSame (original, file))
        {
            if (! made.contains (source) || ! made.contains (file) || givenUp.contains (file) || ! original.existsAsFile())
                return false;

            areOthers = areOthers || ! HostProjects::areSame (file, original, copy);
            inTheWay.push_back (file);
        }

    if (! inTheWay.empty() && sharedFolders::isNotedAsShared (copy))    // another machine uses them as they are
        return false;

    return std::ranges::all_of (inTheWay, [&] (auto& file)
    {
        desktop::makeWritable (file.getParentDirectory(), false);    // a copy from a disc is protected
        return others.moveToTrash (file);
    });
}

// A server's folder can have two paths, and nothing else tells that they are one: a move would delete what it takes for the original.
static bool isOtherPathTo (const File& folder, const File& place)
{
    desktop::makeWritable (place, false);    // a copy from a disc is protected
    const desktop::WorkFolder mark (place.getChildFile ("mark"));
    return ! mark.isThere() || folder.getChildFile (mark.get().getFileName()).exists();    // else nobody knows
}

// Else it can't go there, and projects of the user's may need what he has in that place.
static bool isAllNoted (const File& place, const MadeFiles& made, const MadeFiles& copies)
{
    std::set<File> noted;

    for (const auto* notes : { &made, &copies })
        for (const auto& file : notes->getFiles())
            noted.insert (file);

    const auto entries = place.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no);
    return std::ranges::all_of (entries, [&] (auto& entry)
    {
        return desktop::isOfFileManager (entry) || sharedFolders::isNoteAsShared (entry) || noted.contains (entry);
    });
}

// The copy is often for somebody else.
static String tellCopied (const std::vector<File>& ofUser, const File& source, const File& copy)
{
    constexpr int mostNamed = 5;
    juce::StringArray paths;

    for (const auto& file : ofUser)
        if (const auto copied = copy.getChildFile (file.getRelativePathFrom (source)); copied.existsAsFile())
            paths.add (copied.getFullPathName());

    return paths.isEmpty() ? String() : "These files are yours, and were copied along with the volume:\n" + firstLines (paths, mostNamed);
}

// The volume may have come into a folder with all his letters, or he has it from a colleague's catalog, or has made it anew himself.
static bool mayTakeAlong (const File& folder, const std::vector<File>& ofUser, bool isDoubtful, const String& happens)
{
    constexpr int mostNamed = 5;
    const auto place = FolderMove::placeToTell (folder);
    juce::StringArray paths;

    for (const auto& file : ofUser)
        paths.add (place.getChildFile (file.getRelativePathFrom (folder)).getFullPathName());

    const auto like = paths.isEmpty() ? String() : ":\n" + firstLines (paths, mostNamed);
    const auto what = isDoubtful ? desktop::asShown (place) + " may have been there before the volume, or somebody else "
                                   "may use it, too. All that is in it"
                                 : "All that is in " + desktop::asShown (place);
    return Utilities::showErrorMessageDialog (TzDialogNotification,
                                              what + " would " + happens + ", also what is yours" + like + "\n\nDo you want to continue?",
                                              Utilities::kButtonsYesNoClicked) == 1;
}

// The user, or a tool that looks for doubles, has put a link in a preview's place. Links aren't copied, and the volume would play from the
// copy.
static File findLinkThatIsMissed (const File& folder, const File& copy, const MadeFiles& made)
{
    File found;
    bool hasFiles = false;

    for (const auto& file : folder.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no))
        if (! file.isSymbolicLink())
            hasFiles = hasFiles || (file.existsAsFile() && ! desktop::isOfFileManager (file) && ! sharedFolders::isNoteAsShared (file));
        else if (file.exists() && ! copy.getChildFile (file.getRelativePathFrom (folder)).exists()
                  && ! FolderMove::leadsToArrived (file, file))
        {
            if (made.isNoted (file))
                return file;

            found = file;
        }

    return hasFiles ? File() : found;    // others are the user's own
}

ProcedureStatus InstalledFolder::relocate (bool removeSource)
{
    auto& volume = job.productRecord;
    const File current (volume.catalogFolder), newParent (Utilities::besidesLinksIn (current, File (job.installPath)));

    if (volume.catalogFolder.isEmpty() || Utilities::isSameFolder (current, newParent))
        return ProcedureStatus::Failed;

    if (Utilities::isSameFolder (current.getParentDirectory(), newParent))
        return ProcedureStatus::Success;

    const auto discId = previewDiscOf (volume);
    const auto source = isVolumeFolder (current) ? current : current.getChildFile (discId), destination = newParent.getChildFile (discId);

    // Volumes of one disc lie in one folder, which has come there with the first of them.
    if (discId.isNotEmpty() && destination.isDirectory() && isInCatalog (destination))
    {
        volume.catalogFolder = destination.getFullPathName();
        return ProcedureStatus::Success;
    }

    if (discId.isEmpty() || ! source.isDirectory() || Utilities::overlap (source, destination))
        return ProcedureStatus::Failed;

    if (desktop::isOnNamesake (source))    // mostly a backup
    {
        report.tellAfterwards (Utilities::tellFolderAway (source));
        return ProcedureStatus::Failed;
    }

    if (removeSource && MadeForVolume::isDisc (source))
    {
        report.tellAfterwards (source.getFullPathName() + " is a disc, and stays where it is. Choose \"Copy Files\" instead.");
        return ProcedureStatus::Failed;
    }

    if (removeSource && ! desktop::FileMode (source).isOfUser())
    {
        report.tellAfterwards (source.getFullPathName() + " is somebody else's, and stays where it is. Choose \"Copy Files\" instead.");
        return ProcedureStatus::Failed;
    }

    for (const auto& folder : { File (job.installPath), File (job.installPath).getChildFile (discId) })
        if (desktop::leadsAmongSettings (folder)    // an archive can have brought the link
             || (folder != File (job.installPath) && desktop::isKeptForSettings (folder)))
        {
            report.tellAfterwards (desktop::tellSettings (folder));
            return ProcedureStatus::Failed;
        }

    if (const auto trouble = Utilities::tellMissingDrive (newParent); trouble.isNotEmpty())
    {
        report.tellAfterwards (trouble);
        return ProcedureStatus::Failed;
    }

    if (const auto trouble = FolderMove::tellNoRoomForNotes(); trouble.isNotEmpty())
    {
        report.tellAfterwards (trouble);
        return ProcedureStatus::Failed;
    }

    const File library (Utilities::getDefaultKorvane3CatalogPath());
    const auto drives = desktop::numbersOfMounts ({ source, newParent });

    const auto isAgreed = [&]
    {
        if (sharedFolders::isNotedAsShared (source) && MadeForVolume (discId).isOnlyAssigned (source))    // he is asked below
            return true;

        return source.isAChildOf (library) ? sharedFolders::mayTakeFromOtherMachines (source, library) : sharedFolders::mayTakeFromFormer (source);
    };

    if (removeSource)
        MadeForVolume (discId).noteIfOthersCame (source);

    if (removeSource && ! (isAgreed() && sharedFolders::mayTakeFromOthers (source)))
    {
        report.tellAfterwards (source.getFullPathName() + " stays where it is.");
        return ProcedureStatus::Failed;
    }

    MadeForVolume made (discId);
    MadeFiles copies (FilesOfOthers::getNameOfCopy (destination));    // one elsewhere may be in use by now
    FilesOfOthers others (made);
    bool areOthers = false;
    const juce::ScopeGuard unlessKept { [&]
    {
        if (! others.bringBack (made))
            report.remark (MadeForVolume::outOfWay);
    } };

    made.noteIfOthersCame (destination);

    if (! FolderMove::isFree (destination)
         && (! desktop::FileMode (destination).isFolder() || ! isAllNoted (destination, made, copies)
              || (removeSource && isOtherPathTo (source, destination))
              || ! makeWayInCopy (made, source, destination, others, areOthers)))
    {
        report.tellAfterwards (MadeForVolume::sayTaken (destination));
        return ProcedureStatus::Failed;
    }

    const MadeFiles found (MadeForVolume::listOfUsers (discId));

    if ((made.isNoted (source) || found.isNoted (source)) && ! areLinksUsers ({ &made, &found })
         && (made.leadsElsewhere (source) || found.leadsElsewhere (source)))
    {
        report.tellAfterwards (source.getFullPathName() + " leads to " + desktop::behindLinks (source).getFullPathName()
                               + " now, where nothing of " + volume.volumeName + " lies.");
        return ProcedureStatus::Failed;
    }

    if (made.isInAnother (source) && ! found.isNoted (source))    // the user has made it himself since
    {
        report.tellAfterwards (source.getFullPathName() + " holds little or nothing of " + volume.volumeName
                               + " any more, and stays where it is.");
        return ProcedureStatus::Failed;
    }

    // Behind a link in somebody else's catalog may lie the user's own folder, also one of the volume's name. What has files of the install's is
    // the one that was made.
    const auto inLibrary = source.isAChildOf (library) ? desktop::behindLinks (library).getChildFile (source.getRelativePathFrom (library))
                                                       : source;
    const bool leadsElsewhere = desktop::behindLinks (source) != inLibrary && ! made.isInPlace (source);
    const bool leavesSource = removeSource && (source.isSymbolicLink() || leadsElsewhere);
    removeSource = removeSource && ! leavesSource;
    const auto ofUser = made.findUsersFiles (source);
    const bool isWholeNoted = made.isWholeNoted (source), wasNoted = ! made.isEmpty() || found.isNoted (source);    // not by earlier versions

    const bool isDoubtful = (desktop::mayBeShared (source) && ! made.contains (source))
                         || (made.heldOthers (source) && (! ofUser.empty() || ! isWholeNoted));

    // A copy is often for somebody else. Where the notes tell which files are his, he is told of them afterwards.
    const bool isAnybodys = isDoubtful || (wasNoted && ! isWholeNoted);
    const bool mustAsk = removeSource ? isAnybodys || ! ofUser.empty()
                                      : isAnybodys && ! leavesSource && ! MadeForVolume::isDisc (source)
                                            && MadeForVolume::findOtherThanPreviews (source, { discId }) != File();

    if (mustAsk
         && ! mayTakeAlong (source, ofUser, isDoubtful, removeSource ? "move along" : "be copied"))
    {
        report.tellAfterwards (source.getFullPathName() + (removeSource ? " stays where it is." : " was not copied."));
        return ProcedureStatus::Failed;
    }

    if (desktop::numbersOfMounts ({ source, newParent }) != drives)    // one was exchanged while a question stood
    {
        report.tellAfterwards ("The drive was pulled out or exchanged. " + source.getFullPathName()
                               + (removeSource ? " stays where it is." : " was not copied."));
        return ProcedureStatus::Failed;
    }

    report.say ("Installing previews for " + volume.volumeName + "...", "Current item");
    const bool wasShared = sharedFolders::isNotedAsShared (destination);
    const bool wasThere = destination.isDirectory() && ! made.isNoted (destination) && ! copies.isNoted (destination);
    newParent.createDirectory();
    auto status = ProcedureStatus::Success;

    const auto copyTo = [&] (const File& place)
    {
        if (const auto link = findLinkThatIsMissed (source, place, made); link != File())
        {
            report.tellAfterwards (source.getFullPathName() + (removeSource ? " stays where it is" : " was not copied") + ", as files of "
                                   + volume.volumeName + " are only links there, like " + link.getFileName() + ", and would be missing in "
                                   "the new place. Please replace the links by the files to which they lead.");
            return false;
        }

        FolderCopy copying (thread, [this] (double fraction) { thread.setProgress (fraction); });
        copying.takesLinks = false;    // a stranger's may be among them
        status = (ProcedureStatus) copying.run (source, place, true);

        if (const auto why = copying.tellWhyFailed(); status == ProcedureStatus::Failed && why.isNotEmpty())
            report.remark (why);

        return status == ProcedureStatus::Success;
    };

    // The user's own files are copied, too. Those copies are his: he may delete the folder from which they come.
    auto& notes = MadeForVolume::isMounted (source) && ! isDriveOfUsers (source) ? static_cast<MadeFiles&> (made) : copies;

    // So a part must not look like the whole, also when the program is killed.
    const auto copyAsWhole = [&]
    {
        const desktop::WorkFolder work (destination);
        const auto whole = work.get().getChildFile (destination.getFileName());

        if (! work.isThere() || ! copyTo (whole))
            return false;

        notes.add (whole, destination);

        for (const auto& file : whole.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no))
            notes.add (file, destination.getChildFile (file.getRelativePathFrom (whole)));

        return desktop::inPlace::rename (whole, destination) && desktop::sync (newParent);
    };

    const auto addMissing = [&]
    {
        const desktop::NotedWrites noted (notes);
        return copyTo (destination);
    };

    const auto makeCopy = [&]
    {
        if (! (FolderMove::isFree (destination) ? copyAsWhole() : addMissing()))
            return false;

        if (areOthers)
            report.remark (MadeForVolume::outOfWay);

        others.keep();    // from here on the source may go
        return true;
    };

    const bool isThere = removeSource && FolderMove::isFree (destination)
                             ? FolderMove::move (source, destination, copyTo)
                             : makeCopy() && (! removeSource || FolderMove::leaveFor (destination, source));

    if (! isThere && status == ProcedureStatus::Success)
        status = ProcedureStatus::Failed;

    if (status == ProcedureStatus::LowDiskSpace)
        report.tellAfterwards ("The destination drive does not have enough disk space.");

    if (status != ProcedureStatus::Success)
        return status;

    if (leavesSource)
        report.remark (source.getFullPathName() + " is a link. The files in " + desktop::behindLinks (source).getFullPathName()
                       + " were copied, and are still there, too.");

    if (removeSource)
    {
        report.remark (FolderMove::tellWhatStayed (source));
        report.remark (FolderMove::tellOfProjects (destination));
        report.remark (FolderMove::tellUsersFiles (ofUser, source, destination, "volume"));    // his projects may look for them there

        if (! isWholeNoted)    // in a folder that he has assigned nothing tells whose the files are
            report.remark ("All that was in " + source.getFullPathName() + " is in " + destination.getFullPathName()
                           + " now, also what you may have put there yourself.");
    }
    else
    {
        MadeFiles::forEach ([&] (auto& made) { made.copied (source, destination); });
        HostProjects::follow (source, destination);
        report.remark (FolderMove::tellWhatCopyLacks (source, destination));
        report.remark (tellCopied (ofUser, source, destination));

        if (desktop::isOnStick (destination))    // which may be a friend's
            report.remark (volume.volumeName + " plays from " + destination.getFullPathName() + " from now on, and an uninstall removes it there.");

        if (! isWholeNoted && ! MadeForVolume::isDisc (source))
            report.remark ("All that is in " + source.getFullPathName() + " was copied, also what you may have put there yourself.");
    }

    if (! wasShared)    // this place is his alone
        sharedFolders::findNoteAsShared (destination).deleteFile();

    if (wasThere)    // the user may go on using it
        MadeFiles (made.getThing()).noteAsOthers (destination);

    volume.catalogFolder = destination.getFullPathName();
    return status;
}

void InstalledFolder::leaveCopyToUser() const
{
    MadeFiles (FilesOfOthers::getNameOfCopy (File (job.productRecord.catalogFolder))).forget();
}

static String tellOfUnchanged (const std::vector<File>& projects, const File& former)
{
    constexpr int mostNamed = 5;
    juce::StringArray names;

    for (const auto& project : projects)
        names.add (project.getFullPathName());

    return names.isEmpty() ? String() : "These projects may be your work, and weren't changed. They may still look for clips in "
                                        + former.getFullPathName() + ":\n" + firstLines (names, mostNamed);
}

bool InstalledFolder::assignFolder()
{
    const auto disc = previewDiscOf (job.productRecord);
    const File chosen (job.installPath), folder = isVolumeFolder (chosen) ? chosen : chosen.getChildFile (disc);

    if (disc.isEmpty() || ! MadeForVolume::arePreviewsIn (folder, disc, BroughtFiles::ofPackages()))
    {
        report.tellAfterwards ("The chosen folder does not hold the previews of " + job.productRecord.volumeName + ". If you have renamed "
                               "their folder, please call it " + disc.quoted() + " again.");
        return false;
    }

    if (! mayLeadOutOfVolume (folder, disc))
    {
        report.tellAfterwards (folder.getFullPathName() + " isn't used for " + job.productRecord.volumeName + ".");
        return false;
    }

    if (const auto& former = job.productRecord.catalogFolder; File::isAbsolutePath (former) && File (former) != folder)
        report.remark (tellOfUnchanged (HostProjects::followAssigned (File (former), folder), File (former)));

    MadeForVolume (disc).tellOthersOfUse (folder);
    MadeForVolume::noteAsUsers (folder, disc);
    job.productRecord.catalogFolder = folder.getFullPathName();
    return true;
}

// All is as it was before the install: this may have begun from a disc that is only called like that of the user's volume.
ProcedureStatus InstalledFolder::RemoveCatalogFolder()
{
    auto& volume = job.productRecord;
    report.say ("Aborting Installation...", {});

    const File folder (job.installPath);
    const auto disc = volume.previewDiscId;    // another pressing can have its name and version
    const desktop::BegunJob begun (removing, { disc, job.installPath, volume.volumeName, volume.version,
                                               desktop::numberOfLibrarysDrive (folder), desktop::Privacy::of (folder).file });
    MadeForVolume made (disc);
    const auto hasKept = [&]
    {
        const auto files = made.getFiles();
        return std::any_of (files.begin(), files.end(), [&] (auto& file) { return made.isKept (file); });
    };

    juce::StringArray owned (disc);
    const bool isOwned = MyProductsDB::isMyProduct (owned);
    const auto cameBack = made.findChangedSinceNoted ({ folder });    // he may have paused it for days
    made.keepEarlier();
    const bool wasThere = isOwned || hasKept();

    if (! wasThere)    // else it goes to the trash at most
    {
        made.leaveKept (cameBack);
        made.leaveToOthers (folder);
    }

    const auto removal = wasThere ? made.removeFrom (folder, MadeForVolume::stays) : MadeForVolume::Removal { made.remove (folder), {} };

    made.removeFonts (MadeForVolume::stays);

    if (! wasThere && ! cameBack.empty())
        report.remark (MadeForVolume::tellOfUsersFiles (folder));

    if (! FilesOfOthers::giveUp (made, folder))
        report.remark (MadeForVolume::outOfWay);

    if (! removal.isComplete)
        return ProcedureStatus::Failed;

    if (! isOwned || made.findEarlierPlace() != folder)
        made.leaveToUser (folder);

    desktop::noteDriveOf (folder, desktop::Drive::noLonger);    // what he had there before can be on another one of that name

    if (folder.isDirectory() && made.findEarlierPlace() == folder)
        desktop::noteDriveOf (folder, desktop::Drive::inUse);    // the catalog doesn't name it while the volume plays from the web

    if (MadeForVolume::findHidden (disc) == folder)    // it may have played from the web before
        MadeForVolume::noteHidden (disc, {});

    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (volume.volumeName, volume.version, volume.catalogFolder, option);

    if (! isOfDisc (volume.volumeName, disc)
         || (volume.catalogFolder.isNotEmpty() && volume.catalogFolder != job.installPath))    // an earlier install, elsewhere
        return ProcedureStatus::Success;

    volume.catalogFolder.clear();
    const bool isStored = isOwned && made.playAsEarlier (volume) ? MyProductsDB::updateMyProduct (volume)
                                                                 : MyProductsDB::removeMyProduct (volume);
    return isStored ? ProcedureStatus::Success : ProcedureStatus::Failed;
}
