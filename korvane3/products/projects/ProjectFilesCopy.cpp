/*
 * Works through a list of files on a thread behind a progress window: they are copied from
 * packages, volumes or discs, unpacked from a container, or patched for a frame rate. run hands
 * the items in turn to handle, which may ask the user something. A question stops the run at its
 * item, which is handled again after the answer, and the sets agreedTo and skipped carry that
 * answer over. Problems are gathered in one list and shown when the window is gone.
 */
#include <korvane3/products/projects/ProjectFilesCopy.h>
#include <korvane3/batch/RendersLeftBehind.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/MoviePatch.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/preferences/AlertPlayer.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileOperationCheck.h>
#include <kit/files/FirstLines.h>
#include <platform/MadeFiles.h>
#include <platform/NotedWrites.h>
#include <platform/Sync.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/HardLinks.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFileReader.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

CopyListThread::CopyListThread (std::vector<CopyInfo> files) : KvThread ("Projects"), items (std::move (files)) {}

// True needs both a run to its end and an empty list of problems, so one file that was left out
// makes it false though the others were copied.
bool CopyListThread::runInWindow()
{
    progressWindow = std::make_unique<KvRenderProgressWindow>();
    progressWindow->setNumberOfProgressBars (2);
    progressWindow->setThread (this);
    const bool isComplete = progressWindow->runThread();

    // The thread can outlast the window's loop. It still uses progressWindow, so that isn't reset
    // here, and the object is handed on by shared_from_this, which throws unless a shared_ptr owns
    // it.
    if (isThreadRunning())
    {
        leaveWorkerBehind (shared_from_this(), *this, "copy");
        return false;
    }

    progressWindow.reset();

    if (isComplete && ! problems.isEmpty())    // not in the window: it has one message, and a question for a disc would replace it
    {
        constexpr int mostTold = 20;
        const AlertPlayer alert (AlertPlayer::kInsertDiscAlert);
        Utilities::showErrorMessageDialog (TzDialogRender, firstLines (problems, mostTold));
    }

    return isComplete && problems.isEmpty();
}

// currentIndex isn't set back here, so a run that is started again goes on where the last one
// stopped.
void CopyListThread::run()
{
    // Items that aren't shown don't count. Of five with the second not shown, the fourth has two
    // before it: "Copying 3 of 4", with the bar at 2 / 4 = 0.5. The total can't be 0 where it
    // divides, as the item itself is shown.
    const auto countShown = [this] (auto end)
    {
        return std::count_if (items.begin(), end, [this] (auto& item) { return isShown (item); });
    };
    const auto total = countShown (items.end());
    const desktop::OnlyDocuments written;

    for (; currentIndex < items.size() && ! threadShouldExit(); ++currentIndex)
    {
        const auto& item = items[currentIndex];
        outputFolder.set (item.getTarget().getParentDirectory().getFullPathName());
        sourceFolder.set (item.copyFrom);

        if (progressWindow != nullptr && isShown (item))
        {
            const auto before = countShown (items.begin() + (std::ptrdiff_t) currentIndex);
            progressWindow->setLeftMessage ("Copying " + String (before + 1) + " of " + String (total), 0);
            progressWindow->setProgress ((double) before / (double) total, 0);
            progressWindow->setLeftMessage (File (item.copyTo).getFileName(), 1);
            progressWindow->setProgress (0, 1);
        }

        // The return comes before currentIndex is raised, so the item that asked is the first one
        // next time. After failed the loop goes on, and the other files are still copied.
        if (handle (item) == ended)
            return;
    }

    if (! threadShouldExit())
        complete();
}

// The same item comes again: what the user keeps to himself in a package's folder may lie on a disc, too.
void CopyListThread::skipToNext()
{
    skipped.insert (std::exchange (asked, {}));
    progressWindow->setCancelled (1);    // his own files aren't missed, and others are reported
}

// Equal texts are kept once: ten clips missing from one volume in SendToAfterEffects give a single
// message, as it names only the volume.
CopyListThread::Outcome CopyListThread::report (const String& problem)
{
    problems.addIfNotAlreadyThere (problem);
    return failed;
}

CopyListThread::Outcome CopyListThread::reportMissing (const CopyInfo& item)
{
    return report ("Source File is Missing... " + item.getTarget().getFileName());
}

void CopyListThread::showPart (double fraction)
{
    if (progressWindow != nullptr)
        progressWindow->setProgress (fraction, 1);
}

// share is the part of the file's bar that copying may fill: with 0.9, a half copied file shows
// 0.5 * 0.9 = 0.45, and the last tenth is left for a patch. The checks come before the folder is
// made, so a file that is left out leaves no empty folder behind.
CopyListThread::Outcome CopyListThread::copy (const File& source, const CopyInfo& item, double share)
{
    if (! desktop::isFile (source) || ! isInLibrary (source, item.copyFrom))    // a pipe would be waited for
        return reportMissing (item);

    const auto target = item.getTarget();

    if (desktop::isOrderInSight (target) || ! desktop::isDocument (target, source))
        return leaveOut (target);

    sourceFolder.set (source.getParentDirectory().getFullPathName());

    try
    {
        if (! target.getParentDirectory().createDirectory())
            return report (target.getFullPathName() + " can't be written.");

        // The function returns false once the thread shall exit. A false from copyFile counts as
        // ended, which isn't told as a problem; what goes wrong on the drive arrives as
        // desktop::Error and is reported.
        return desktop::copyFile (source, target, [&] (double fraction) { showPart (fraction * share); return ! threadShouldExit(); })
                   ? done : ended;
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return report (target.getFullPathName() + " can't be written.");
    }
}

// The entry is looked up before anything is written, so a container that can't be loaded and an
// entry that isn't in it are both told as a missing file.
CopyListThread::Outcome CopyListThread::extract (const CopyInfo& item)
{
    QFFileReader package;
    const auto entry = package.LoadFile (item.copyFrom) ? package.Describe (item.fileName, item.contentType) : std::nullopt;

    if (! entry)
        return reportMissing (item);

    const auto target = item.getTarget();

    if (desktop::isOrderInSight (target) || ! desktop::isDocument (target, [&] { return std::make_unique<EntryStream> (*entry); }))
        return leaveOut (target);

    return target.getParentDirectory().createDirectory()
        && package.ExtractFileToLocation (item.fileName, target.getFullPathName(), item.contentType, true)
             ? done : report (target.getFullPathName() + " can't be written.");
}

// The first call keeps the place in asked and ends the run. If the user skips it, the next call
// returns done, and the item passes without a message. A caller that wants a skipped item told
// must look into skipped first, as askForDisc does.
CopyListThread::Outcome CopyListThread::askFor (const String& discOrFolder, const String& request)
{
    if (skipped.contains (discOrFolder))
        return done;

    asked = discOrFolder;

    if (progressWindow != nullptr)
        progressWindow->setErrorMessage (request);

    return ended;
}

CopyListThread::Outcome CopyListThread::askForDisc (const CopyInfo& item, const String& label)
{
    return skipped.contains (item.discId) ? report (item.getTarget().getFileName() + " wasn't copied, as you have skipped its disc.")
                                          : askFor (item.discId, "Please Insert " + label);
}

// Packages come from strangers, too, and he opens what he has collected.
CopyListThread::Outcome CopyListThread::leaveOut (const File& target)
{
    const bool isOrder = desktop::isOrderInSight (target);
    return report (target.getFileName() + (isOrder ? " isn't copied, as other programs would take its name for an order."
                                                   : " may be a program, and isn't copied."));
}

// A package names its discs itself, and can mean a drive of the user's. What he collects is often for somebody else.
bool CopyListThread::mayTakeFrom (const File& disc, const CopyInfo& item) const
{
    // agreedTo is filled when the question is put, not when it is answered. So after a skip the
    // disc is in both sets, and only the look into skipped keeps its files from being copied.
    return ! mayHoldUsersFiles (disc) || (agreedTo.contains (item.discId) && ! skipped.contains (item.discId));
}

CopyListThread::Outcome CopyListThread::copyFrom (const File& disc, const CopyInfo& item, double share)
{
    return mayTakeFrom (disc, item) ? copy (findBelow (disc, item.location), item, share) : askWhoseFilesTheyAre (item);
}

// A stranger's package can name many clips before the file that matters. So of more than fit each folder is named.
static String nameFiles (const juce::StringArray& files)
{
    constexpr int mostShown = 20;
    juce::StringArray folders, shown;
    std::vector<int> others;

    for (const auto& file : files)
    {
        // The slash in front gives a file at the top the folder "". Without it
        // upToLastOccurrenceOf would find no slash and return the whole name, so each such file
        // would count as a folder of its own.
        const auto folder = ("/" + file).upToLastOccurrenceOf ("/", false, false);

        // folders, shown and others grow together, so an index in one fits the other two. With 25
        // files, 24 of them in one folder, the first of these is shown with "and 23 more", and the
        // last file stands alone. Up to 20 files are listed one by one, even from the same folder.
        if (const int known = folders.indexOf (folder); files.size() > mostShown && known >= 0)
        {
            ++others[(size_t) known];
            continue;
        }

        folders.add (folder);
        shown.add (file);
        others.push_back (0);
    }

    for (int i = 0; i < shown.size(); ++i)
        if (const int more = others[(size_t) i]; more > 0)
            shown.set (i, shown[i] + ", and " + String (more) + " more in that folder");

    return firstLines (shown, mostShown);
}

CopyListThread::Outcome CopyListThread::askWhoseFilesTheyAre (const CopyInfo& item)
{
    const auto disc = Utilities::findDvdRoot (item.discId);
    // Sorted by rank, then by path, and without duplicates: 0 is a file that is there and called
    // like a document, 1 another that is there, 2 one that isn't.
    std::set<std::pair<int, String>> ranked;

    // The first ones are shown. A stranger's package can name any that aren't there or that nobody minds, and each in many ways.
    for (const auto& other : items)
        if (other.discId == item.discId)
        {
            const auto file = findBelow (disc, other.location);
            const bool isThere = file.existsAsFile();
            ranked.emplace (! isThere ? 2 : desktop::isCalledLikeDocument (file) ? 0 : 1,
                            isThere ? file.getRelativePathFrom (disc) : other.location);
        }

    juce::StringArray files;

    for (const auto& [rank, file] : ranked)
        files.add (file);

    agreedTo.insert (item.discId);
    return askFor (item.discId, "These files would be copied from your drive " + item.discId.quoted() + ":\n"
                                    + nameFiles (files) + "\nSkip them if they are your own.");
}

// An empty or relative path counts as not there, and no File is made of it, as File wants an
// absolute one.
static bool exists (const String& path)    { return File::isAbsolutePath (path) && File (path).exists(); }

static File findInPackage (const CopyInfo& item)
{
    return exists (item.copyFrom) ? findBelow (File (item.copyFrom), item.location + "/" + item.getTarget().getFileName()) : File();
}

bool CopyListThread::isKeptByUser (const File& inPackage, const CopyInfo& item)
{
    return skipped.contains (item.copyFrom) && mayBeAddedByUser (inPackage);
}

// The question names them all. It isn't asked again.
CopyListThread::Outcome CopyListThread::askWhetherToTake (const juce::StringArray& files, const String& place, const String& reason)
{
    // Put in before the answer is known, so agreedTo alone doesn't mean consent: copyLoose and
    // copyClip look into skipped as well.
    agreedTo.insert (place);
    return askFor (place, reason + ", and would be copied, too:\n" + nameFiles (files)
                              + "\nSkip them if they are your own, and for nobody else.");
}

// Hosts save beside a template what the user has made of it, and its description can foresee the names.
CopyListThread::Outcome CopyListThread::copyFromPackage (const File& installed, const CopyInfo& item, double share)
{
    const File package (item.copyFrom);

    // Files he has skipped don't get here, as copyLoose holds them back by isKeptByUser. So being
    // in agreedTo is enough for the copy.
    if (agreedTo.contains (item.copyFrom) || ! mayBeAddedByUser (installed))
        return copy (installed, item, share);

    juce::StringArray files;

    for (const auto& other : items)
        if (const auto file = other.copyFrom == item.copyFrom ? findInPackage (other) : File(); file.existsAsFile()
             && mayBeAddedByUser (file))
            files.addIfNotAlreadyThere (file.getRelativePathFrom (package));

    const auto volume = KorvaneDB::getVolumeAndVerForPreviewDiscID (package.getFileName()).name;
    return askWhetherToTake (files, item.copyFrom,
                             "These files may not have come with " + (volume.isNotEmpty() ? volume : package.getFileName()).quoted());
}

static bool isOfProgram (const File& file)    { return file.isAChildOf (File (Utilities::getProductSpecificFolder())); }

// In their places he may have put others. These are named first.
static void beginWithChanged (std::vector<File>& clips)
{
    const desktop::NotesOfAll notes;
    std::map<String, desktop::MadeFiles> made;    // to read those of a volume takes a while
    // Moves to the front what no volume's notes contain, also where there are no notes at all, and
    // keeps the order otherwise. The notes of a volume are read once and then found in the map.
    std::stable_partition (clips.begin(), clips.end(), [&] (auto& file)
    {
        return std::ranges::none_of (notes.findThings (file), [&] (auto& thing)
        {
            return made.try_emplace (thing, thing).first->second.contains (file);
        });
    });
}

// A clip of a volume. An earlier version may have installed it, and what the user keeps on a disc or among previews can have come along.
CopyListThread::Outcome CopyListThread::copyClip (const File& clip, const CopyInfo& item, double share)
{
    const String clips ("clips/");    // no drive can be called so
    const auto isDoubtful = [] (const CopyInfo& copied, const File& file)
    {
        return file.existsAsFile() && ! isOfProgram (file)
            && (copied.isOfOther || mayBeAddedByUser (file) || isExchangedByUser (file) || isTakenByUser (file));
    };

    // One key stands for all clips, so one question serves them. After a skip it is in both sets:
    // doubtful clips end as done, while the others are still copied. An empty clip isn't doubtful
    // and goes on to copy, which reports it as missing.
    if (! isInLibrary (clip) || ! isDoubtful (item, clip) || agreedTo.contains (clips))
        return skipped.contains (clips) && isDoubtful (item, clip) ? done : copy (clip, item, share);

    const File catalog (Utilities::getDefaultKorvane3CatalogPath());    // a long path, in which most of them lie
    juce::StringArray files;
    std::vector<File> doubtful;

    for (const auto& other : items)
        if (const File file (exists (other.copyFrom) ? other.copyFrom : String()); other.fileName.isEmpty() && isDoubtful (other, file))
            doubtful.push_back (file);

    beginWithChanged (doubtful);

    for (const auto& file : doubtful)
        files.addIfNotAlreadyThere (file.isAChildOf (catalog) ? file.getRelativePathFrom (catalog) : file.getFullPathName());

    return askWhetherToTake (files, clips, "These files of volumes may be your own");
}

//---- Collecting

CopyListThread::Outcome SourceCopyingThread::handle (const CopyInfo& item)
{
    return extractMode ? extractOrCopy (item) : copyLoose (item);
}

// Some packages name movies of other frame rates that they came without.
static std::vector<CopyInfo> withoutOtherRates (std::vector<CopyInfo> files)
{
    // They are dropped before the thread starts, so they are neither counted nor reported. If the
    // package's folder itself is missing the item stays, and copyLoose reports it.
    std::erase_if (files, [] (auto& item)
    {
        return item.id.endsWithIgnoreCase ("_mov") && File::isAbsolutePath (item.copyFrom) && File (item.copyFrom).isDirectory()
            && ! findInPackage (item).existsAsFile();
    });
    return files;
}

SourceCopyingThread::SourceCopyingThread (std::vector<CopyInfo> files, bool areFromContainer)
    : CopyListThread (areFromContainer ? std::move (files) : withoutOtherRates (std::move (files))), extractMode (areFromContainer),
      made ("collection " + juce::Uuid().toString())
{
}

SourceCopyingThread::~SourceCopyingThread()
{
    // -1 waits without a limit. The thread has to be done before its notes are forgotten, as it
    // may still add to them.
    stopThread (-1);
    made.forget();
}

void SourceCopyingThread::run()
{
    std::set<String> packages;

    // The set lets each package through once, however many items name it. The object is dropped at
    // once: what counts is the work of its constructor, which is done before the first file is
    // handled.
    for (const auto& item : getItems())
        if (exists (item.copyFrom) && File (item.copyFrom).isDirectory() && packages.insert (item.copyFrom).second)
            BroughtFiles (File (item.copyFrom + ".tzproject"));    // finds out what an earlier version has installed

    const desktop::NotedWrites noted (made);
    CopyListThread::run();
}

// The user pulls a stick out as soon as he reads that it is done. The folders above the files are new as well.
void SourceCopyingThread::complete()
{
    std::set<File> written;

    // Climbs from the file through its folders until a place is off the stick or in the set
    // already. For "P/Media/a.mov" and "P/Media/b.mov" the second adds only itself. At a root,
    // which is its own parent, the second insert fails and ends the loop.
    for (const auto& item : getItems())
        if (auto place = item.getTarget(); place.exists())
            while (desktop::isOnStick (place) && written.insert (place).second)
                place = place.getParentDirectory();

    if (! (std::ranges::all_of (written, desktop::writeOut) && desktop::SyncedTogether::waitFor (written)) && ! threadShouldExit())
        report ("The drive may not have all of the files. Collect them again.");
}

// The notes still change while the thread runs, so the answer is false until it has stopped.
bool SourceCopyingThread::hasMade (const File& file) const    { return ! isThreadRunning() && made.contains (file); }

CopyListThread::Outcome SourceCopyingThread::extractOrCopy (const CopyInfo& item)
{
    if (item.discId.isNotEmpty() && ! exists (item.copyFrom))
    {
        if (const auto disc = Utilities::findDvdRoot (item.discId); disc != File())
            return copyFrom (disc, item);

        // The number in the database goes before the package's own. If there is none, "Volume 2"
        // with discNo "3" gives "Volume 2 Disc 3", and the product's name is put in front unless
        // the label contains it.
        const auto number = item.discNo.isNotEmpty() ? NewKorvaneDB::GetSourceDiscNumOnDiscId (item.discId) : String();
        const auto label = item.volumeName + " Disc " + (number.isNotEmpty() ? number : item.discNo);
        return askForDisc (item, label.containsIgnoreCase (item.productName) ? label : item.productName + " : " + label);
    }

    if (item.fileName.isNotEmpty() && item.copyFrom.isNotEmpty())
        return extract (item);

    return copyClip (exists (item.copyFrom) ? File (item.copyFrom) : File(), item);
}

// A copyFrom that is a file is taken as a clip, and a folder as a package to look in. done can
// also come back when nothing was copied, so a caller that needs the file must look for the
// target.
CopyListThread::Outcome SourceCopyingThread::copyLoose (const CopyInfo& item, double share)
{
    if (! exists (item.copyFrom))
        return reportMissing (item);

    const File package (item.copyFrom);

    if (package.existsAsFile())
        return copyClip (package, item, share);

    const auto installed = findInPackage (item);
    // A file is held back if the user claimed it by skipping the package. It is then sought on the
    // disc instead; without a disc the item ends as done, since leaving it out was his choice.
    const bool isHeldBack = installed.existsAsFile() && isKeptByUser (installed, item);

    if (installed.existsAsFile() && ! isHeldBack)
        return copyFromPackage (installed, item, share);

    if (item.discId.isEmpty())
        return isHeldBack ? done : reportMissing (item);

    auto onDisc = item;

    if (isHeldBack)    // else it says so already
        onDisc.location = placeOnTemplatesDisc (item);

    if (const auto disc = Utilities::findDvdRoot (item.discId); disc != File())
        return copyFrom (disc, onDisc, share);

    return askForDisc (item, item.productName + " : " + item.volumeName + " Disc " + item.discNo);
}

//---- For After Effects

void SendToAfterEffects::sort (const File& file)
{
    (file.hasFileExtension ("mov") ? movieFileNames : otherFileNames).add (file.getFullPathName());
}

// Loose files are left where they lie, and sort only notes their paths; artwork (ai) is the
// exception and is copied. Entries of a container are unpacked first and then noted at their new
// place, with the project kept apart in aepFileName.
CopyListThread::Outcome SendToAfterEffects::handle (const CopyInfo& item)
{
    const auto missing = "This feature requires you to install the full Source Content of " + item.volumeName;
    auto source = exists (item.copyFrom) ? File (item.copyFrom) : File();

    if (item.discId.isNotEmpty() && source == File())
    {
        const auto disc = Utilities::findDvdRoot (item.discId);

        if (disc == File())
        {
            report (missing);
            return ended;
        }

        if (! mayTakeFrom (disc, item))
            return askWhoseFilesTheyAre (item);

        source = findBelow (disc, item.location);
    }
    else if (item.fileName.isNotEmpty() && source != File())
    {
        const auto outcome = extract (item);

        if (outcome == done && item.isProject)
            aepFileName = item.copyTo;
        else if (outcome == done && ! item.getTarget().hasFileExtension ("ai"))    // artwork is only copied
            sort (item.getTarget());

        return outcome;
    }

    if (! source.existsAsFile())
        return report (missing);

    if (source.hasFileExtension ("ai"))
        return copy (source, item);

    sort (source);
    return done;
}

//---- For one frame rate

// Where nothing is copied only movies change.
bool CopyingPartWithProgressThread::isShown (const CopyInfo& item) const
{
    return copyThenPatch || item.getTarget().hasFileExtension ("mov");
}

// The program was killed while it changed the movie.
static bool isLeft (const File& marker, const desktop::MadeFiles& made)
{
    // Both must hold: a marker that isn't in the notes is left alone, and one that is 20 minutes
    // old may belong to a change still going on, while one of 90 minutes counts as left.
    return made.contains (marker) && marker.getLastModificationTime() < juce::Time::getCurrentTime() - juce::RelativeTime::hours (1);
}

// An installed movie is none of what a collection has made.
static bool isChangedAlone (const File& movie)
{
    const desktop::NotedWrites::Unnoted own;
    return desktop::partFromHardLinks (movie);
}

// It is noted before it has its name.
static bool mark (const File& marker, desktop::MadeFiles& markers)
{
    const desktop::NotedWrites noted (markers);
    return desktop::UnfinishedFile::write (marker, "", 0);
}

CopyListThread::Outcome CopyingPartWithProgressThread::CopyHeaderAndFooter (const File& movie, const File& patch, const File& package)
{
    // For a copy this is an empty File, and the tests against it below leave out both the marking
    // and begun.
    const auto marker = copyThenPatch ? File() : MoviePatch::markerOf (movie);
    const auto blocks = MoviePatch::read (patch, movie.getSize());
    String problem;

    if (! blocks)
        return report (patch.getFileName() + " is damaged. " + movie.getFileName() + " was left as it is.");

    desktop::MadeFiles markers (MoviePatch::markers);

    if (marker.existsAsFile() && ! (isLeft (marker, markers) && markers.remove (std::set { marker })))
    {
        resultCode = inUse;
        return ended;
    }

    // Stands before the movie is made writable, so that every later return makes it read-only
    // again, failures included.
    const juce::ScopeGuard closing { [&] { movie.setReadOnly (true); } };
    // The order counts: the movie is parted from its hard links first, as the change would else
    // reach the same file under its other names. Only then is it made writable.
    const bool isWritable = isChangedAlone (movie) && desktop::makeWritable (movie, false)    // for the user alone
                         && KvFileUtils::PrepareFileForOprn (problem, eWriteAccess, movie.getFullPathName());

    if (isWritable && marker != File())
        begun = MoviePatch::begin (package, movie, patch);

    // An installed movie ends the run here, while a copy is only reported, so that the items after
    // it still get their turn.
    if (! isWritable || (marker != File() && ! mark (marker, markers)))
    {
        resultCode = notWritable;
        return copyThenPatch ? report (movie.getFullPathName() + " can't be written.") : ended;
    }

    // The copy has filled the bar to 0.9, and half of the patch gives 0.9 + 0.5 * 0.1 = 0.95. An
    // installed movie has the bar to itself.
    const bool isWritten = blocks->apply (movie, [this] (double fraction) { showPart (copyThenPatch ? 0.9 + fraction * 0.1 : fraction); });

    // Removed even if the patch failed: a marker that stayed would give inUse for the next hour.
    if (marker != File())
        markers.remove (std::set { marker });

    if (copyThenPatch)
        desktop::NotedWrites::add (movie, movie);

    return isWritten ? done : report (movie.getFullPathName() + " can't be written.");
}

CopyListThread::Outcome CopyingPartWithProgressThread::handle (const CopyInfo& item)
{
    constexpr double shareOfCopy = 0.9;
    const auto target = item.getTarget();

    // done without a target means that the user's own file was held back, so there is nothing to
    // patch.
    if (copyThenPatch)
        if (const auto outcome = copyLoose (item, shareOfCopy); outcome != done || ! target.existsAsFile())
            return outcome;

    if (! exists (item.copyFrom))
        return reportMissing (item);

    const File package (item.copyFrom);
    const auto movie = copyThenPatch ? target : findBelow (package, item.location + "/" + target.getFileName());
    const auto patch = findBelow (package, folderOfMovieHeaders + target.getFileNameWithoutExtension() + "_" + headerTag + ".mov");

    // A movie without a patch for this rate is no error and stays as it is.
    if (! target.hasFileExtension ("mov") || ! movie.existsAsFile() || ! patch.existsAsFile())
        return done;

    // An installed movie stays the package's. One of which nothing was noted is only changed in a copy, and one that the user has put in its
    // place not even there: the patch would spoil it.
    const File description (package.getFullPathName() + ".tzproject");
    BroughtFiles brought (description);

    if (copyThenPatch)
    {
        const auto installed = findInPackage (item);
        const auto isForOther = [&]    // templates may have been found again, which tells nothing of their clips
        {
            const auto blocks = MoviePatch::read (patch, movie.getSize());
            return ! blocks || blocks->changesFrames (movie);
        };
        const bool isKnown = ! brought.isEmpty() && ! brought.areFoundAgain();    // but for the times, which are new in a copied home
        const bool isChanged = isKnown && ! brought.isAsInstalled (installed) && ! brought.maySuit (installed);
        // If nothing is noted of the package, isKnown and so isChanged are false, and isForOther
        // decides by the frames. It is called last, so the patch is read only when the notes
        // haven't settled it.
        const bool isUsers = installed.existsAsFile() && ! brought.contains (installed) && (isChanged || isForOther());
        return isUsers ? done : CopyHeaderAndFooter (movie, patch, description);
    }

    if (! brought.contains (movie))
    {
        resultCode = notWritable;
        return ended;
    }

    const auto outcome = CopyHeaderAndFooter (movie, patch, description);
    // Comes after the change, whatever its outcome, so that the notes are of the movie as it is
    // now. begun is kept until it is known whether they were stored, and is told to stay if they
    // weren't.
    brought.add (movie);

    if (begun != nullptr && ! brought.isStored())
        begun->stay();

    begun.reset();
    return outcome;
}
