#include <korvane3/catalog/manager/NewCatalogThread.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/MyProductsDB.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>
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

void NewCatalogThread::setProgress (double fraction)    { show ((current + fraction) / (count + 1)); }

//---- Moving

// Volumes of sounds share a folder. Those that play from a disc or the web have none.
std::vector<NewCatalogThread::Move> NewCatalogThread::findMoves() const
{
    std::vector<Move> moves;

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

        if (move.to == move.from || chosenFolder == move.from || chosenFolder.isAChildOf (move.from))
            return failed;

        if (const auto result = Utilities::copyDirectories (move.from, move.to, *this, true); result != FolderCopy::done)
            return (Status) result;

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
        if (! volumesToSkip.contains (folders[i].getFileName()) && KorvaneDB::isPreviewDiscExists (folders[i].getFileName()))
            restore (folders[i]);

        show ((i + 1.0) / folders.size());
    }

    // Textures lie in a folder of their own, which all products share.
    for (const auto& volume : KorvaneDB::getVolumes (ProductNames::getProductNameOnProductType (kGrainbench)))
        if (! volumesToSkip.contains (volume.previewDiscId) && textureFolderOf (volume.volumeName).isDirectory())
            restore (chosenFolder.getChildFile (volume.previewDiscId));
}

// Which qualities of the pictures are there: each needs the one before it.
static int findInstalledQuality (const File& folder)
{
    static constexpr std::pair<InstallationType, const char*> qualities[] { { kInstallLow, "Low" }, { kInstallMedium, "Med" }, { kInstallHigh, "High" }, { kInstallFull, "Full" } };
    int installed = 0;

    for (const auto& [type, name] : qualities)
    {
        if (! folder.getChildFile (name).isDirectory())
            break;

        installed = type;
    }

    return installed;
}

bool NewCatalogThread::restore (const File& folder)
{
    MyProductData volume;
    volume.previewDiscId = folder.getFileName();
    const auto [name, version] = KorvaneDB::getVolumeAndVerForPreviewDiscID (volume.previewDiscId);
    const auto product = KorvaneDB::isPreviewDiscExists (volume.previewDiscId).value_or (String());
    const auto line = ProductNames::getProductTypeOnProductName (product);

    if (name.isEmpty() || isUnsupportedEdition (line, name, version))
        return false;

    volume.volumeName = name;
    volume.version = version;
    volume.catalogFolder = folder.getFullPathName();
    volume.option = kPreviewsInstalled;

    if (const int quality = line == kCutoutia ? findInstalledQuality (folder) : 0; quality != 0)
        KorvaneDB::UpdateInstalledPreviewsType (name, version, quality);

    if (line == kPsalmhum || (line == kLayerhum && KorvaneDB::getVolNumberOnVolume (name) > 40))
        KorvaneDB::UpdateInstalledPreviewsType (name, version, 1);

    if (line == kTunecrate)
        KorvaneDB::UpdateInstalledPreviewsType (name, version, folder.getChildFile ("Source").exists() ? 1 : 2);

    if (isTemplateLine (line) && line != kQuickdeck)
        KorvaneDB::execute ("UPDATE Tz_Download_Contents SET source_folder_path = ? WHERE qff_file_name = ?", chosenFolder.getFullPathName(),
                            folder.getFileName() + ".tzproject");

    if (! MyProductsDB::addMyProduct (volume, {}))
        return false;

    restored[product].addIfNotAlreadyThere (name);
    return true;
}
