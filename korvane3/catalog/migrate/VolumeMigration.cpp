#include <korvane3/catalog/migrate/VolumeMigration.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/InstalledSinceBackup.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/FileJobs.h>
#include <kit/files/FirstLines.h>
#include <kit/files/RealFolders.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/PlaceMark.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

//---- Finding

MigrateInfoThread::MigrateInfoThread (const MigrateCatalogInfo& info, TzThreadWithProgressWindow& shownIn)
    : KvThread (" "),
      catalog (info.migrateOption == kMigrateFromApplication ? File (info.path).getChildFile ("catalog") : File (info.path)),
      window (shownIn)
{
}

// This catalog may have been told of it by another disc of that name.
static bool isToBeImported (const SavedDocument& document)
{
    const bool isPack = ProductLine::named (document.product).install.growsByPacks;
    return document.isToBeImported() || (document.isUsable() && MadeForVolume::isOnlyTold (document.getDiscId())
                                          && isToldOtherwise (document.getDiscId(), document.file, isPack));
}

// This catalog knows only the volumes that were installed here; the older one has kept the documents of its own.
static std::optional<FoundVolume> describe (const String& disc, const std::vector<SavedDocument>& documents)
{
    const auto document = std::find_if (documents.begin(), documents.end(), [&] (auto& d) { return d.getDiscId() == disc; });

    if (document == documents.end() || ! isToBeImported (*document))
        return FoundVolume::withDisc (disc);

    return CatalogImport().read (document->file) == ProcedureStatus::Success ? FoundVolume::in (*document) : std::nullopt;
}

void MigrateInfoThread::run()
{
    window.setLeftMessage ("Scanning " + catalog.getFullPathName(), 0);
    const auto documents = SavedDocument::findIn ({ catalog });
    auto folders = catalog.findChildFiles (File::findDirectories, false);
    folders.removeIf (leadsElsewhere);
    folders.sort();

    for (int i = 0; i < folders.size() && ! threadShouldExit(); ++i)
    {
        const auto path = folders[i].getFullPathName();

        if (const auto volume = describe (folders[i].getFileName(), documents); volume
             && ! MyProductsDB::isMyProduct (volume->name, volume->version))
            found.push_back ({ volume->name, volume->version, volume->previewDiscId, path,
                               File::descriptionOfSizeInBytes ((juce::int64) Utilities::getFolderSize (path, true)) });

        window.setProgress ((i + 1.0) / folders.size(), 0);
    }

    hasEnded = ! threadShouldExit();
}

//---- Taking over

// They may be a stranger's, so only those of the chosen volumes come into this catalog.
void MigrateThread::importDocuments()
{
    std::set<String> discs;

    // Saved work finds a volume by its name. Who installs one from its disc is asked.
    for (const auto& volume : volumes)
    {
        discs.insert (volume.previewDiscId);

        if (! MyProductsDB::getMyProduct (volume.volumeName) && hasOtherLetters (volume.previewDiscId, File (volume.folder)))
            namesOfFormer.insert (volume.volumeName);
    }

    const auto standsForFormer = [this] (const SavedDocument& document)
    {
        if (namesOfFormer.contains (document.volume))
            return true;

        ProductDetail volume;
        volume.productName = document.product;
        volume.volumeName = document.volume;
        volume.previewDiscId = document.getDiscId();
        const auto former = findFormerVolume (volume, document.file);
        return former && ! former->equalsIgnoreCase (document.getDiscId());    // of the same disc he can have another pressing
    };

    const auto documents = volumes.empty() ? std::vector<SavedDocument>()
                                           : SavedDocument::findIn ({ File (volumes.front().folder).getParentDirectory() });
    isFromCatalog = ! documents.empty();

    for (const auto& document : documents)
    {
        const auto filters = SavedDocument::filtersOf (document.file);
        const auto import = [&]
        {
            MadeForVolume::forgetTold (document.getDiscId());
            return importCatalogDocument (document.file, filters) == ProcedureStatus::Success;
        };

        if (! threadShouldExit() && discs.contains (document.getDiscId()) && standsForFormer (document))
            namesOfFormer.insert (document.volume);
        else if (! threadShouldExit() && discs.contains (document.getDiscId()) && isToBeImported (document)
             && NamesInUse::findAlike (document.getDiscId(), document.volume).isEmpty() && Databasefunc::Instance()->inTransaction (import)
             && SavedDocument::keep (document.getDiscId(), document.file, filters))
            Utilities::WriteToPBLogFile (document.file);
    }
}

void MigrateThread::run()
{
    const desktop::StrangersFiles taken;
    importDocuments();

    for (; current < volumes.size() && ! threadShouldExit(); ++current)
    {
        window.setLeftMessage ("Migrating " + volumes[current].volumeName, 0);
        window.setRightMessage (String (current + 1) + " of " + String (volumes.size()), 0);
        setProgress (0);

        if (const auto refusal = findRefusal (volumes[current]); refusal.isNotEmpty())
            refused.add (refusal);
        else if (const auto error = migrate (volumes[current]); error.isNotEmpty())
            return window.setErrorMessage (error);

        window.setProgress (double (current + 1) / double (volumes.size()), 0);
    }

    if (! copied.empty())
        findLeftBehind();
}

// The user's own files were copied with the previews, and he may delete the older catalog now.
static void leaveCopyToUser (MadeForVolume& made, const File& folder, const String& previewDiscId)
{
    made.leaveKept (made.findNotedIn ({ folder }));
    MadeForVolume::noteAsFound (folder, previewDiscId);
}

static constexpr auto kind = "migration";

static String markOf (const String& previewDiscId)    { return "migration of " + previewDiscId; }

// He may have laid a link from one place to the other since. Half a copy can be as large as the whole after a loss of power.
static bool isCopyOf (const File& original, const File& file)
{
    return ! Utilities::isSameFolder (original, file) && FolderMove::isCopied (original, file) && FolderMove::haveSamePart (original, file);
}

// A crash cut the copy off. It goes, but for what has no original any more. Should two sticks of one name have changed places, the
// originals lie where it was, and all stays.
void settleMigrations()
{
    desktop::BegunJob::settle (kind, [] (auto& note)
    {
        const File source (note[1]), folder (note[2]);
        const auto mark = markOf (note[0]);
        MadeForVolume made (note[0]);

        if (const auto volume = FoundVolume::withDisc (note[0]); volume && MyProductsDB::isMyProduct (volume->name, volume->version))
        {
            leaveCopyToUser (made, folder, note[0]);
            desktop::PlaceMark::remove (mark);
            return true;
        }

        if (Utilities::isOnMissingDrive (source) || ! desktop::answers (folder))
            return false;    // a later start knows what has an original

        const auto ofUser = made.findChangedSinceNoted ({ folder });
        auto staying = made.findNotedIn ({ folder });
        std::erase_if (staying, [&] (auto& file) { return file.isDirectory() || ! file.exists() || made.isKept (file); });
        const bool isDoubtful = ! staying.empty() && (! desktop::PlaceMark::isThere (mark) || made.cameAgainTo (folder));

        if (isDoubtful)
            made.leave (made.findNotedIn ({ folder }));
        else
        {
            std::erase_if (staying, [&] (auto& file)
            {
                return ! ofUser.contains (file) && isCopyOf (source.getChildFile (file.getRelativePathFrom (folder)), file);
            });
            made.leave (staying);

            if (! made.takeBackCopy (folder))
                return false;
        }

        desktop::PlaceMark::remove (mark);

        if (isDoubtful)
            Utilities::showErrorMessageDialog (TzDialogNotification, "The migration of " + source.getFullPathName() + " to "
                                                + folder.getFullPathName() + " was interrupted. All files stay in both folders, as other "
                                                "drives may have these names now, or somebody else may use them. Please look which one is "
                                                "complete before you delete any.");

        return true;
    });
}

static const ProgramStep settling { ProgramStep::beforeWindow, settleMigrations };

String MigrateThread::findRefusal (const OldKorvaneProductData& old) const
{
    if (const auto alike = NamesInUse::findAlike (old.previewDiscId, old.volumeName); alike.isNotEmpty())
        return old.volumeName + " can't be added: its name, or that of its folder," + NamesInUse::tellAlike (alike);

    if (namesOfFormer.contains (old.volumeName))
        return "You had another " + old.volumeName.quoted() + ", which lists and texts that you saved may need. Please install this one "
               "from its disc if you want it in that place.";

    return {};
}

String MigrateThread::migrate (const OldKorvaneProductData& old)
{
    const File source (old.folder), folder (target != File() ? target.getChildFile (old.previewDiscId) : source);
    const bool isCopied = ! Utilities::isSameFolder (source, folder);
    MadeForVolume made (old.previewDiscId);

    // Templates of this name would have their files there. They needn't be a volume.
    const bool isOfTemplates = folder.exists() && KorvaneDB::IsDownloadedContentExistsInDB (old.previewDiscId + ".tzproject");

    const auto sizeOfComing = [&] (const File& file)
    {
        const auto original = source.getChildFile (file.getRelativePathFrom (folder));
        return original.existsAsFile() ? original.getSize() : MadeForVolume::none;
    };

    if (isCopied && (isOfTemplates || ! made.mayLieIn (folder, sizeOfComing)))
        return MadeForVolume::sayTaken (folder);

    if (isCopied && folder.exists() && ! mayLeadOutOfVolume (folder, old.previewDiscId, WritesThere::now))
        return old.volumeName + " wasn't copied, as links lead out of " + folder.getFullPathName() + ". Please choose another location.";

    std::optional<desktop::BegunJob> begun;
    std::optional<desktop::PlaceMark> mark;

    if (isCopied)
    {
        made.noteAsKept();    // templates don't tell whether he has kept theirs
        begun.emplace (kind, juce::StringArray (old.previewDiscId, source.getFullPathName(), folder.getFullPathName()));
        mark.emplace (markOf (old.previewDiscId), target);
    }

    String whyFailed;
    File kept;    // when he uninstalled it: his projects use that. The same needs no copy
    const auto copy = [&]
    {
        const desktop::OnlyDocuments written;    // it may be a stranger's. What else the user has there stays, and he is told
        desktop::NotedWrites noted (made);
        noted.makeWay = [&] (auto&, auto& there)
        {
            kept = there.exists() ? there : File();
            return kept == File();
        };
        return Utilities::copyDirectories (source, folder, *this, true, &whyFailed);
    };

    const auto status = isCopied ? copy() : FolderCopy::done;

    if (kept != File())
        whyFailed = FolderCopy::sayInTheWay (kept);

    if (status == FolderCopy::stopped)
        return {};

    if (status == FolderCopy::noSpace)
        return "The destination drive does not have enough disk space.";

    if (const auto volume = FoundVolume::withDisc (old.previewDiscId); status == FolderCopy::done && volume
         && volume->ownIn (isCopied ? folder : source, false))    // he may have laid a link in its new place
    {
        if (isCopied)
        {
            leaveCopyToUser (made, folder, old.previewDiscId);
            lacking.add (FolderMove::tellWhatCopyLacks (source, folder));
            copied.insert (source);
            leftBehind = "What else lies in " + source.getParentDirectory().getFullPathName() + " wasn't copied, and is still there.";
        }
        else if (! isFromCatalog)
            MadeForVolume::noteAsUsers (folder, old.previewDiscId);

        ++migrated;
        return {};
    }

    if (status == FolderCopy::done && isCopied)
        made.takeBackCopy (folder);

    return desktop::foldersFromElsewhere::withReason (("Migration of " + old.volumeName + " failed. " + whyFailed).trim(), target);
}

//---- What stays in the older catalog

// Where this one has a volume, or what else is called like that. What it uses in the older catalog itself has no copy.
static File findHere (const String& name, const File& older)
{
    const auto places = KorvaneDB::textsOf ("SELECT catalogFolder FROM All_Products_Table WHERE previewDiscId = ? AND option = 1", name);
    const auto place = File::isAbsolutePath (places[0]) ? File (places[0])
                                                        : File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (name);
    return desktop::answers (place) && ! Utilities::liesWithin (place, older) ? place : File();
}

// Tools that look for doubles replace one of them with a link, which would lead nowhere without the older catalog.
static bool isCopyHere (const File& original, const File& file, const File& older)
{
    return FolderMove::haveSamePart (original, file) && ! Utilities::liesWithin (file, older);
}

// The user may have put a film of his own in the place of a preview. A folder that isn't here at all counts as one.
static void findLacking (const File& original, const File& copy, const File& older, juce::Array<File>& lacking)
{
    if (original.isSymbolicLink() || desktop::isOfFileManager (original) || juce::Thread::currentThreadShouldExit())
        return;

    if (original.isDirectory() && copy.exists())
        for (const auto& entry : original.findChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles, false))
            findLacking (entry, copy.getChildFile (entry.getFileName()), older, lacking);
    else if (! original.exists())    // it was listed: a name in another encoding than UTF-8 leads nowhere
        lacking.add (original);
    else if (original.isDirectory() ? ! FolderMove::isFree (original)
                                    : original.getSize() > 0 && ! isCopyHere (original, copy, older))    // a pipe would be waited for
        lacking.add (original);
}

// He may give it up now. Volumes that he had already weren't offered, and other things of his can lie beside them.
void MigrateThread::findLeftBehind()
{
    constexpr int mostNamed = 5;
    const auto older = copied.begin()->getParentDirectory();
    window.setLeftMessage ("Looking for what else is in " + older.getFullPathName(), 0);

    const auto ofProgram = FolderMove::getFoldersOfProgram();
    juce::Array<File> lacking;

    for (const auto& entry : older.findChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles, false))
        if (const auto name = entry.getFileName(); ! copied.contains (entry) && ! ofProgram.contains (name))
            findLacking (entry, findHere (name, older), older, lacking);

    // Installs put a volume's document, and its pictures, into folders that volumes share.
    auto shared = File (Utilities::getProductSpecificFolder()).findChildFiles (File::findDirectories, false);
    shared.add (File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("UpdatesXML"));
    lacking.removeIf ([&] (auto& file)
    {
        const auto isIn = [&] (auto& folder) { return isCopyHere (file, folder.getChildFile (file.getFileName()), older); };
        return file.existsAsFile() && std::ranges::any_of (shared, isIn);
    });

    juce::StringArray names;

    for (const auto& file : lacking)
        names.add (file.getRelativePathFrom (older));

    names.sortNatural();

    if (! threadShouldExit())
        leftBehind = names.isEmpty() ? String()
                                     : "These are still only in " + older.getFullPathName() + ":\n" + firstLines (names, mostNamed);
}
