/*
 * Moves the installed previews to a chosen folder, or finds volumes again whose folders lie there.
 * A move lists the folders, copies them all, writes the new default path, updates the volumes'
 * records, and only then deletes the old folders. If a copy or the path fails, the copies in newly
 * made folders are deleted and the old ones stay in use. The index of the current folder serves
 * both the progress and that cleanup.
 */
#include <korvane3/catalog/manager/NewCatalogThread.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/data/queries/MyProductsDB.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>
#include <kit/files/RealFolders.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

void NewCatalogThread::run()
{
    if (option == moveInstalled)
        status = moveUserCatalogs();
    else
        repairUserCatalog();
}

// The extra one in the divisor leaves room for the deletion at the end. Halfway through the second
// of 3 folders this gives 1.5 / 4 = 0.375.
void NewCatalogThread::setProgress (double fraction)    { show ((current + fraction) / (count + 1)); }

//---- Moving

// Volumes of sounds share a folder. Those that play from a disc or the web have none.
std::vector<NewCatalogThread::Move> NewCatalogThread::findMoves() const
{
    std::vector<Move> moves;

    // The reference points into the vector, so it holds only until the next call. Whether the
    // target exists is read before copying, as the cleanup must spare folders that were there
    // already.
    const auto add = [&] (const File& folder) -> Move&
    {
        const auto known = std::find_if (moves.begin(), moves.end(), [&] (auto& move) { return move.from == folder; });

        if (known != moves.end())
            return *known;

        const auto target = chosenFolder.getChildFile (folder.getFileName());
        return moves.emplace_back (Move { folder, target, {}, target.exists() });
    };

    for (const auto& volume : MyProductsDB::getMyProducts())
        if (volume.option == kPreviewsInstalled && ! volume.isDownloaded && File::isAbsolutePath (volume.catalogFolder) && File (volume.catalogFolder).isDirectory())
            add (File (volume.catalogFolder)).volumes.push_back (volume);

    const File catalog (Utilities::getDefaultKorvane3CatalogPath());

    for (const auto& name : KorvaneDB::getListOfKorvaneCacheFolderNames())
        add (catalog.getChildFile (name));

    return moves;
}

NewCatalogThread::Status NewCatalogThread::copy (std::vector<Move>& moves)
{
    double needed = 0;

    for (const auto& move : moves)
    {
        if (threadShouldExit())
            return stopped;

        needed += Utilities::getFolderSize (move.from.getFullPathName(), true);
    }

    if (double (chosenFolder.getBytesFreeOnVolume()) <= needed)
        return noSpace;

    for (current = 0; current < count; ++current)
    {
        const auto& move = moves[(size_t) current];

        // The old folder is deleted after the move, and a copy inside it would go with it.
        if (Utilities::overlap (move.from, move.to))
            return failed;

        if (const auto result = Utilities::copyDirectories (move.from, move.to, *this, true); result != FolderCopy::done)
            return (Status) result;

        // This folder is complete, so it is counted before leaving: the cleanup goes through the
        // folders before the current index.
        if (threadShouldExit())
            return ++current, stopped;
    }

    return done;
}

NewCatalogThread::Status NewCatalogThread::moveUserCatalogs()
{
    auto moves = findMoves();
    count = (int) moves.size();

    if (moves.empty())
        return nothingToMove;

    auto result = copy (moves);

    if (result == done && ! Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, chosenFolder.getFullPathName()))
        result = failed;

    if (result != done)
    {
        for (int i = 0; i < current; ++i)    // a copy that failed has cleaned up after itself
            if (const auto& copied = moves[(size_t) i]; ! copied.existed)
                copied.to.deleteRecursively();

        return result;
    }

    for (auto& move : moves)
    {
        bool isUsed = false;

        for (auto& volume : move.volumes)
        {
            volume.catalogFolder = move.to.getFullPathName();
            // The update stands first in the condition, so it runs for each volume even after one
            // has failed. One failure is enough to keep the old folder.
            isUsed = ! MyProductsDB::updateMyProduct (volume) || isUsed;
        }

        if (isUsed)    // the catalog still names the old folder
            continue;

        desktop::makeWritable (move.from, true);
        move.from.deleteRecursively();
    }

    show (1);
    return done;
}

//---- Finding volumes again

void NewCatalogThread::repairUserCatalog()
{
    auto folders = chosenFolder.findChildFiles (File::findDirectories, false);
    folders.sort();

    for (int i = 0; i < folders.size() && ! threadShouldExit(); ++i)
    {
        if (! volumesToSkip.contains (folders[i].getFileName()))
            restore (folders[i]);

        show ((i + 1.0) / folders.size());
    }
}

void NewCatalogThread::restore (const File& folder)
{
    // The folder's name is taken for the disc's. A volume counts as restored only if ownIn
    // succeeds.
    if (const auto volume = FoundVolume::withDisc (folder.getFileName()); volume && volume->ownIn (folder))
        restored[volume->product].addIfNotAlreadyThere (volume->name);
}
